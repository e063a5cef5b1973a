// Which detail plans a unit has, and what is done with many of them.
#pragma once

#include "planning/detailplan.h"

// The plans of a row at a cost centre: in a fiscal year, or of a kind that runs on over all of them.
struct KostDPlanInfo {
    std::uint32_t zeile = 0;
    std::uint32_t kst = 0;
    Detailplanart art = Detailplanart::Umsatz;
    PtDate ende{0};                 // of the fiscal year; empty for kinds that run on
    std::uint32_t alternativen = 0; // a bit for each that has a plan
    std::uint32_t offene = 0;       // ... that was not taken over yet

    bool operator==(const KostDPlanInfo&) const = default;
};

// Which plans are meant. Financing plans that come from contracts are left out of lists.
struct Detailplanauswahl {
    std::optional<Detailplanart> art = {};
    bool nurDiesesJahr = false;
};

class ZERNA_API TKostDetailPlanMngr : public TObject {
public:
    // Of the unit of a fiscal year, which outlives it.
    explicit TKostDetailPlanMngr(TKostWJ& wj)
        : m_wj(wj) {}

    // By row, cost centre and year.
    std::vector<KostDPlanInfo> GetPlaene(const Detailplanauswahl& auswahl = {}) const;
    // Names all that were not taken over yet.
    void MeldeOffene() const;
    bool HasDetailPlanung(std::uint32_t kst) const;
    bool HasDetailPlanung(std::uint32_t kst, std::uint32_t zeile, std::int32_t alternative) const;

    // The plan that there is, or an empty one of the kind that its row says. NotFound where neither tells a
    // kind.
    Status GetDetailPlan(TKostDetailPlan*& out, TKostWJ& wj, const TKostDetailPlan::Ort& ort,
                         bool nurEigene = false) const;
    // Of a kind, with what is stored of it.
    static Status CreateDetailPlan(TKostDetailPlan*& out, Detailplanart art, TKostWJ& wj,
                                   const TKostDetailPlan::Ort& ort, bool nurEigene = false);

private:
    TKostWJ& m_wj;
};
