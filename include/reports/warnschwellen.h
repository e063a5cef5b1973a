// From which deviations on reports warn: two percentages, 0 for none, and an amount that counts at all.
#pragma once

#include "reportdefs/berichtszeile.h"

#include <array>

inline namespace zerna {

class QZXMLItem;
class TKostKreis;

class ZERNA_API Warnschwellen {
public:
    // Those of the unit.
    explicit Warnschwellen(const TKostKreis& kreis);

    // Failed for what they are already.
    Status Set(double erste, double zweite, double mindestbetrag);
    // The usual ones where nobody has set any.
    void NimmUebliche();
    std::array<double, 2> Prozente() const { return {m_erste, m_zweite}; }

    // Which of the two percentages a deviation reaches, 0 for none. From nothing it is more than any. The
    // smallest amount is one of the unit's currency, the rate that of the others.
    std::uint32_t Stufe(double ist, double mit, double kurs) const;
    static void Faerbe(TKostFlexReportLine::Zelle& zelle, std::uint32_t stufe);

    // "(Grenzwerte: 2,00% / 8,00%)"
    PtString Text(TKostKreis& kreis, std::int32_t sprache) const;

    // What the settings of a report name; `nurGesetzte` leaves out those that are 0.
    void Read(const QZXMLItem& einstellungen, bool nurGesetzte);
    void Schreibe(QZXMLItem& einstellungen) const;

private:
    double m_erste = 0, m_zweite = 0, m_mindestbetrag = 0;
};

} // namespace zerna
