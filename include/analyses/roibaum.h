// The return on investment of a client and what it comes from, as a tree: actual value or forecast beside the
// plan, and the difference. The figures are key figures of the financial accounting, asked of the data cube.
#pragma once

#include "analyses/roirechnung.h"
#include "fwcore/wuerfel.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

class TKostProjectImp;

// What is compared with the plan, as users choose it: the year up to now, which may be brought to twelve
// months, or a forecast of the whole year.
struct ROIWertart {
    const char* name;
    AddWertart art;
    bool hochgerechnet = false;
};
inline constexpr ROIWertart roiWertarten[] = {
    {"lfd. Jahr", AddWertart::Ist},
    {"Jahr (hochgerechnet)", AddWertart::Ist, true},
    {"negative Prognose", AddWertart::NegativePrognose},
    {"positive Prognose", AddWertart::PositivePrognose},
    {"Planfortschreibung", AddWertart::Planfortschreibung},
    {"Trend", AddWertart::Trend},
};

class ZERNA_API TROIBaum : public TObject {
public:
    enum Spalte : std::int32_t { Ist, Plan, Abweichung };

    // For the month of a date. Without the right to all cost centres there are no figures, and without that
    // to plan alternatives only actual ones; the log tells the user.
    TROIBaum(TKostProjectImp& project, const PtDate& datum, std::int32_t alternative);

    void CalcKennzahlen(AddWertart wertart, bool hochgerechnet);

    // None where the accounting has no figure, or nothing can be computed.
    ROIWert GetKennzahl(std::int32_t knoten, std::int32_t spalte) const;
    double GetKennzahlDouble(std::int32_t knoten, std::int32_t spalte) const {
        return GetKennzahl(knoten, spalte).value_or(0);
    }
    // "***" for none; empty without fiscal year, and for a node or column that there is not.
    PtString GetKennzahlString(std::int32_t knoten, std::int32_t spalte,
                               NumberForm form = NumberForm::Screen) const;

    // The accounting is one that computes a return on investment, too.
    bool TestForKennzahl() const;

private:
    ROIWert Frage(std::int32_t schema, std::int32_t kennzahl, const PtDate& monat, AddWertart art) const;
    ROIWerte Lies(const PtDate& monat, AddWertart art) const;

    PtDate m_datum;
    std::int32_t m_alternative;
    std::int32_t m_schema; // of the key figures that are no balances
    bool m_planSichtbar = false;
    Ref<TWuerfel> m_wuerfel = MakeRef<TWuerfel>();
    std::uint32_t m_bereich = 0;
    Ref<TDataInterface> m_daten; // null without accounting
    std::array<ROIWerte, 3> m_spalten;
};

} // namespace zerna
