// Answers what report files ask about a report that was made. A text that is not set is no answer.
#pragma once

#include "reportdefs/flexreport.h"
#include "utilbox/strmfmt.h"

namespace hostitems {

class Berichtsraster {
public:
    Berichtsraster(TKostFlexReportDescr& bericht, bool englischeZahlen)
        : m_bericht(bericht)
        , m_englischeZahlen(englischeZahlen) {}

    StrmFmt FixeSpalten(const PtString&) const { return PtString(m_bericht.GetAnzahlTextSpalten()); }
    StrmFmt Kopfzeilenzahl(const PtString&) const { return PtString(m_bericht.GetHeadLineCount()); }
    StrmFmt Ueberschrift(const PtString&) const;
    // What the deviation analysis shows besides actual values.
    StrmFmt Vergleich(const PtString&) const;
    // From which deviations on the report warns.
    template<std::size_t welche> StrmFmt Schwelle(const PtString&) const {
        const auto schwellen = m_bericht.GetWarnschwellen();
        return (schwellen ? Zahl((*schwellen)[welche], 2) : PtString()) + " %";
    }
    // Of a column.
    StrmFmt Breite(const PtString& spalte) const;
    StrmFmt Ausrichtung(const PtString& spalte) const;
    template<std::int32_t zeile> StrmFmt Kopfzeile(const PtString& spalte) const {
        PtString text;
        (void)m_bericht.GetHeadLine(4 - m_bericht.GetHeadLineCount() + zeile, spalte.ToInt(), text);
        return text;
    }
    // Of a cell.
    StrmFmt Zelltext(const PtString& ort) const;
    // "Formatkombination" with letters for bold (F), italic (K), underlined (U) and set apart (A).
    StrmFmt Zeilenformat(const PtString& ort) const;

private:
    using Zeile = TKostFlexReportLine;

    bool IsUeberschrift(const Zeile& zeile) const;
    PtString Zahl(double wert, std::int32_t dezimalen) const;
    PtString Zahl(const Zeile& zeile, const Zeile::Zelle& zelle, std::int32_t spalte) const;

    TKostFlexReportDescr& m_bericht;
    bool m_englischeZahlen;
};

} // namespace hostitems
