// One unit of work on the postings of a fiscal year, be it a single voucher or a file of a million. A batch
// and the values of a cost centre are locked when they are first needed, and stored with many vouchers at
// once. Leaving it without Commit takes all of it back, and nothing of a unit of work around it.
#pragma once

#include "objectdb/ptbase.h"
#include "project/export.h"

#include <memory>
#include <unordered_map>

class TKostWJ;
class TKostWerteKSt;
struct KostBuchungsStapel;

class ZERNA_API Buchungslauf {
public:
    // The fiscal year outlives it.
    explicit Buchungslauf(TKostWJ& wj);
    ~Buchungslauf();
    Buchungslauf(const Buchungslauf&) = delete;
    Buchungslauf& operator=(const Buchungslauf&) = delete;

    TKostWJ& GetWJ() const { return m_wj; }

    // The values of a cost centre, to be changed in memory. Lent; null where somebody else has them, which
    // the user is told.
    TKostWerteKSt* Werte(std::uint32_t kst);
    // The batch is about to change in memory. Refused where it is journalised or somebody else edits it.
    Status Aendere(KostBuchungsStapel& stapel);
    // Stores what changed in the batch, for who has to look into its stored list.
    Status Speichere(KostBuchungsStapel& stapel);

    // After a failure that left something half done nothing of the run will be kept.
    Status Scheitere(Status failure);
    // Why nothing of the run will be kept, if so.
    Status Failure() const { return m_failure; }
    // The first failure, if there was one.
    Status Commit();

private:
    struct Wertesperre; // the values of a cost centre, held locked
    struct Stapelsperre;

    TKostWJ& m_wj;
    std::unordered_map<std::uint32_t, std::unique_ptr<Wertesperre>> m_werte;
    std::unordered_map<KostBuchungsStapel*, std::unique_ptr<Stapelsperre>> m_stapel;
    Status m_failure;
    UnitOfWork m_unit; // ends first: what is unsaved then goes with the locks
};
