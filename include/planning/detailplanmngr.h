// Which detail plans a unit has, and what is done with many of them.
#pragma once

#include "planning/jahresplan.h"

#include <functional>
#include <set>
#include <span>
#include <utility>

inline namespace zerna {

// The plans of a row at a cost centre: in a fiscal year, or of a kind that runs on over all of them.
struct KostDPlanInfo {
    std::uint32_t zeile = 0;
    std::uint32_t kst = 0;
    Detailplanart art = Detailplanart::Umsatz;
    PtDate ende{0};                 // of the fiscal year; empty for kinds that run on
    std::uint32_t alternativen = 0; // a bit for each that has a plan
    std::uint32_t offene = 0;       // ... that was not taken over yet
    std::uint32_t geplante = 0;     // ... that this fiscal year was planned by, though changes may wait
    std::uint32_t zeileWE = 0;      // the cost of goods of a sales plan

    bool Hat(std::int32_t alternative) const { return alternativen >> alternative & 1; }
    bool operator==(const KostDPlanInfo&) const = default;
};

// Which plans are meant.
struct Detailplanauswahl {
    std::optional<Detailplanart> art = {};
    bool nurDiesesJahr = false;
    bool mitVertraegen = false; // financing plans that come from contracts, too, which lists leave out
};

// For which year and alternative a file is read. Without them, it says so itself.
struct Detailplanimport {
    TKostWJ* wj = nullptr;
    std::optional<std::int32_t> alternative = {};
    bool uebernehmen = false; // into the plan values, too
    bool ersetzen = false;    // the items that the plan has; without, a plan that is there stays
};

class ZERNA_API TKostDetailPlanMngr : public TObject {
public:
    using Leser = TKostDetailPlan::Leser;

    // Of the unit of a fiscal year, which outlives it.
    explicit TKostDetailPlanMngr(TKostWJ& wj)
        : m_wj(wj) {}

    // By row, cost centre and year.
    std::vector<KostDPlanInfo> GetPlaene(const Detailplanauswahl& auswahl = {}) const;
    // Names all that were not taken over yet.
    void MeldeOffene() const;
    // ... and those that were taken over at a planned exchange rate that was corrected since. For who has
    // changed rates, or can't know whether somebody did.
    void MeldeAlteKurse() const;
    // Rows and cost centres whose plan comes from one in this year, also those of the cost of goods.
    using Geplante = std::set<std::pair<std::uint32_t, std::uint32_t>>;
    Geplante GetGeplante(std::int32_t alternative) const;
    // The log names plans that no longer say what is planned, because others' values took their place.
    static void MeldeVerdeckte(const Geplante& verdeckte, const char* wessen);
    // In any year and alternative.
    bool HasDetailPlanung(std::uint32_t kst) const;
    // In this year, of the alternative's own.
    bool HasDetailPlanung(std::uint32_t kst, std::uint32_t zeile, std::int32_t alternative) const;

    // The plan that there is, or an empty one of the kind that its row says. NotFound where neither tells a
    // kind.
    Status GetDetailPlan(TKostDetailPlan*& out, TKostWJ& wj, const TKostDetailPlan::Ort& ort,
                         bool nurEigene = false) const;
    // Failed where its row, cost centre or year is gone.
    Status GetDetailPlanFromInfo(TKostDetailPlan*& out, const KostDPlanInfo& info, std::int32_t alternative,
                                 bool nurEigene = false, Leser leser = Leser::Nutzer) const;
    // Of a kind, with what is stored of it.
    static Status CreateDetailPlan(TKostDetailPlan*& out, Detailplanart art, TKostWJ& wj,
                                   const TKostDetailPlan::Ort& ort, bool nurEigene = false,
                                   Leser leser = Leser::Nutzer);

    // All plans of a kind together, for the liquidity preview, whoever may see them: an alternative's own, or
    // else the plan's, of the cost centres that `nimm` takes. The log names those that can't be read.
    Status GetAlle(std::vector<Ref<TKostDetailPlan>>& out, Detailplanart art, std::int32_t alternative,
                   const std::function<bool(std::uint32_t kst)>& nimm = {}) const;

    // --- many at once

    // The plans of a year for another one, where a plan that has items stays as it is. The log tells of it,
    // and the answer is that of the first one. Kinds that run on need no copy.
    Status CopyAll(const Detailplanauswahl& auswahl, TKostWJ& von, TKostWJ& nach, std::int32_t alternative,
                   const Vorjahresuebernahme& wie) const;
    // What an alternative has of its own takes the place of what another one has: in all years, or only in
    // this one.
    Status CopySimulation(std::int32_t von, std::int32_t nach, bool nurDiesesJahr) const;
    // The plan itself (0) stays.
    Status DeleteSimulation(std::int32_t alternative) const;
    // All plans of a cost centre, with what they have planned.
    Status DeletePerKSt(std::uint32_t kst) const;
    // Those of this year alone, which is about to go.
    Status DeleteJahr() const;
    // Plans months that the year has got, from this one on, as far as plans were taken over: loans, assets
    // and salaries run on. 0 is a new year, which gets all that runs on.
    Status PlaneNeueMonate(std::int32_t abMonat) const;
    // Lets `plane` do so for each. What belongs to a row or cost centre that is gone or settled stays behind,
    // and the log names it.
    static Status PlaneAlle(const std::vector<KostDPlanInfo>& plaene,
                            const std::function<Status(const KostDPlanInfo&)>& plane);
    // Whether all of them can be read, with their items.
    Status PruefeSaetze() const;
    // Lets each row say how it is planned. With `melden` the user also reads what only he can put right.
    Status CheckAndReorg(bool melden) const;

    // --- files, see detailplandatei.h. The log tells what could not be done, which stops no other file

    // Each plan that an alternative has into a file of its own in a folder, whose name ends with "/".
    Status Export(const Path& ordner, const std::vector<KostDPlanInfo>& plaene,
                  std::int32_t alternative) const;
    // A file, or all in a folder, whose name ends with "/". Hands out the new plans.
    Status Import(const Path& quelle, const Detailplanimport& wie,
                  std::vector<Ref<TKostDetailPlan>>& neue) const;

private:
    // All plans of a row.
    using Zeilenplaene = std::span<const KostDPlanInfo>;

    TKostKreis& Kreis() const;
    std::vector<KostDPlanInfo> Alle() const;
    Status CopyEinen(const KostDPlanInfo& info, TKostWJ& nach, std::int32_t alternative,
                     const Vorjahresuebernahme& wie) const;
    Status Loesche(const PtQuery<KostDetailplanung>& saetze) const;
    Status PlaneNeueMonate(const KostDPlanInfo& info, std::int32_t abMonat) const;
    Status DetailPlanTypeToKoA(Zeilenplaene plaene, bool melden) const;
    Status BindeWE(std::uint32_t nummer, std::uint32_t erloese, bool melden) const;
    // Of rows that `nimm` takes, and of those that follow them.
    Status GibZeilenFrei(bool melden, const std::function<bool(std::uint32_t zeile)>& nimm) const;

    TKostWJ& m_wj;
};

} // namespace zerna
