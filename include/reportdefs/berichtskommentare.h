// The way from a value in a report to what users wrote about it. A comment belongs to a cost centre, a row, a
// month or year, and to actual values or one plan. Those of a cost centre are read once.
#pragma once

#include "reportdefs/spaltencalc.h"
#include "reportdefs/zelladresse.h"
#include "values/kommentare.h"

#include <map>

inline namespace zerna {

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
    void Vergiss(std::uint32_t kst) {
        std::erase_if(m_gelesen, [&](const auto& gelesen) { return gelesen.first.first == kst; });
    }
    void Vergiss() { m_gelesen.clear(); }

private:
    const std::vector<KommentarKoAPeriode>& AlleOf(std::uint32_t kst, TKostWJ& wj);

    TKostKreis& m_kreis;
    const TKostSpaltenCalc& m_calc;
    // By cost centre and fiscal year. Of two years that end in the same calendar year one is short.
    std::map<std::pair<std::uint32_t, std::int32_t>, std::vector<KommentarKoAPeriode>> m_gelesen;
};

} // namespace zerna
