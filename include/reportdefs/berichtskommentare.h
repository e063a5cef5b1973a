// The way from a value in a report to what users wrote about it. A comment belongs to a cost centre, a row, a
// month or year, and to actual values or one plan. Those of a cost centre are read once.
#pragma once

#include "reportdefs/spaltencalc.h"
#include "reportdefs/zelladresse.h"
#include "values/kommentare.h"

#include <unordered_map>

class ZERNA_API Berichtskommentare {
public:
    // Unit and calculator are those of the report, and outlive it.
    Berichtskommentare(TKostKreis& kreis, const TKostSpaltenCalc& calc)
        : m_kreis(kreis)
        , m_calc(calc) {}

    // Users may comment on what the column shows.
    bool IsKommentierbar(const TKostSpaltenSchema::sSpalte& spalte) const;
    // Where the comment on a value stands; null for none.
    const KommentarKoAPeriode* Find(const Zelladresse& wo);
    // Empty without comment.
    PtString Text(const Zelladresse& wo);

    // They are read anew when they are asked for: those of one cost centre, or all.
    void Vergiss(std::uint32_t kst) { m_jeStelle.erase(kst); }
    void Vergiss() { m_jeStelle.clear(); }

private:
    const std::vector<KommentarKoAPeriode>& AlleOf(std::uint32_t kst);

    TKostKreis& m_kreis;
    const TKostSpaltenCalc& m_calc;
    std::unordered_map<std::uint32_t, std::vector<KommentarKoAPeriode>> m_jeStelle;
};
