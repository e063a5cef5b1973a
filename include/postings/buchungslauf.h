// One unit of work on the postings of a fiscal year, be it a single voucher or a file of a million: a
// Wertelauf that also locks the batches, and stores them with many vouchers at once.
#pragma once

#include "values/wertekst.h"
#include "values/wertelauf.h"

#include <map>
#include <set>
#include <span>

inline namespace zerna {

struct KostBuchungsStapel;

// Actual quantities without vouchers stay as they are in closed months, too. Tells the user if some would
// not.
ZERNA_API bool AendertGeschlossene(const TKostWJ& wj, const TKostWerteKSt& werte, std::uint32_t zeile,
                                   std::int32_t vonMonat, std::span<const double> mengen);

class ZERNA_API Buchungslauf {
public:
    // The fiscal year outlives it.
    explicit Buchungslauf(TKostWJ& wj);
    ~Buchungslauf();
    Buchungslauf(const Buchungslauf&) = delete;
    Buchungslauf& operator=(const Buchungslauf&) = delete;

    TKostWJ& GetWJ() const { return m_werte.GetWJ(); }

    TKostWerteKSt* Werte(std::uint32_t kst) { return m_werte.Werte(kst); }
    // Adds what a voucher brings to the values, or takes it back. Locked where somebody else has them.
    Status Buche(const Buchungswert& wert, bool zurueck);
    // The actual quantities of a statistics row from a month on, 0 the first. They have no vouchers and take
    // the place of those before. Refused where they change a closed month.
    Status SetMengen(std::uint32_t zeile, std::uint32_t kst, std::int32_t vonMonat,
                     std::span<const double> mengen, eKostDestVal aenderungsart);
    // The batch is about to change in memory. Refused where it is journalised or somebody else edits it.
    Status Aendere(KostBuchungsStapel& stapel);
    // Stores what changed in the batch, for who has to look into its stored list.
    Status Speichere(KostBuchungsStapel& stapel);

    Status Scheitere(Status failure) { return m_werte.Scheitere(failure); }
    Status Failure() const { return m_werte.Failure(); }
    Status Commit();

private:
    struct Stapelsperre;

    void TeileNeu();

    std::unordered_map<KostBuchungsStapel*, std::unique_ptr<Stapelsperre>> m_stapel;
    // The rows, by cost centre, of which a total was taken back that is fixed up to a limit, with its months.
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::set<std::int32_t>> m_zuTeilen;
    Wertelauf m_werte; // ends first: what is unsaved then goes with the locks
};

} // namespace zerna
