// The way to write values: one unit of work on those of a fiscal year, be it a single month or a plan for
// thousands of cost centres. The values of a cost centre are locked when they are first needed, and stored
// together. Leaving it without Commit takes all of it back, and nothing of a unit of work around it.
//
//     Wertelauf lauf(wj);
//     TKostWerteKSt* const werte = lauf.Werte(kst);
//     if (!werte) return Status::Locked;
//     const Status planned = werte->Aendere(zeile, Wertindex::Plan, DestProjektion, [&](auto& neue) {
//         for (std::size_t monat = 0; monat < 12; ++monat) fixanteil.Teile(betraege[monat], neue, monat);
//     });
//     return planned.Ok() ? lauf.Commit() : planned;
#pragma once

#include "objectdb/ptbase.h"
#include "project/export.h"

#include <functional>
#include <memory>
#include <unordered_map>

inline namespace zerna {

class TKostWerteKSt;
class TKostWJ;
struct KostWerteKSt;

class ZERNA_API Wertelauf {
public:
    // The fiscal year outlives it.
    explicit Wertelauf(TKostWJ& wj);
    ~Wertelauf();
    Wertelauf(const Wertelauf&) = delete;
    Wertelauf& operator=(const Wertelauf&) = delete;

    TKostWJ& GetWJ() const { return m_wj; }

    // The values of a cost centre, to be changed in memory. Lent; null where somebody else has them, which
    // with `melden` the user is told.
    TKostWerteKSt* Werte(std::uint32_t kst, bool melden = true);
    // The same where the cost centre may be gone.
    TKostWerteKSt* Werte(const Ref<KostWerteKSt>& record);
    // Those that the caller holds locked, and keeps.
    TKostWerteKSt* Leihe(const Ref<TKostWerteKSt>& werte);
    // Those of every cost centre that has any, up to the first failure.
    Status Alle(const std::function<Status(TKostWerteKSt& werte)>& change);
    // Stores what changed, for who has to look at the stored values.
    Status Speichere();

    // After a failure that left something half done nothing of the run will be kept.
    Status Scheitere(Status failure);
    // Why nothing of the run will be kept, if so.
    Status Failure() const { return m_failure; }
    // The first failure, if there was one.
    Status Commit();

private:
    struct Sperre; // the values of a cost centre, held locked

    TKostWerteKSt* Halte(std::uint32_t kst, std::unique_ptr<Sperre> sperre, bool melden);

    TKostWJ& m_wj;
    std::unordered_map<std::uint32_t, std::unique_ptr<Sperre>> m_werte;
    Status m_failure;
    UnitOfWork m_unit; // ends first: what is unsaved then goes with the locks
};

} // namespace zerna
