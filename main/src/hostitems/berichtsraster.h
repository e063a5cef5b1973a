// Answers what report files ask about a report that was made. A text that is not set is no answer.
#pragma once

#include "reportdefs/flexreport.h"
#include "utilbox/graphlist.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

namespace hostitems {

class Berichtsraster {
public:
    Berichtsraster(TKostFlexReportDescr& bericht, bool englischeZahlen)
        : m_bericht(bericht)
        , m_englischeZahlen(englischeZahlen) {}

    StrmFmt FixeSpalten(const PtString&) const {
        return PtString(m_bericht.GetAnzahlTextSpalten() + Markenspalten());
    }
    std::int32_t Spaltenzahl() const { return m_bericht.GetAnzahlSpalten() + Markenspalten(); }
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
        if (IsMarke(spalte.ToInt())) return {};
        (void)m_bericht.GetHeadLine(4 - m_bericht.GetHeadLineCount() + zeile, Berichtsspalte(spalte.ToInt()),
                                    text);
        return text;
    }
    // Of a cell.
    StrmFmt Zelltext(const PtString& ort) const;
    // The liquidity preview shows its chart in place of its lines: each series with its name and its months.
    std::int32_t Grafikzeilen() const {
        return HatSerien() ? Grafik().GetSeriesCount() : m_bericht.GetRowCount();
    }
    StrmFmt Grafiktext(const PtString& ort) const;
    // "Red" and "Yellow", in key figures "LightRed" and "LightYellow"; in the column of marks the number that
    // the report gives the line.
    StrmFmt Zellmarke(const PtString& ort) const;
    // "Formatkombination" with letters for bold (F), italic (K), underlined (U) and set apart (A).
    StrmFmt Zeilenformat(const PtString& ort) const;

private:
    using Zeile = TKostFlexReportLine;

    // Some kinds of reports have a column of marks here, before their own.
    std::int32_t Markenspalten() const { return MerkmaleOf(m_bericht.m_nTyp).marken; }
    bool IsMarke(std::int32_t spalte) const { return spalte == 0 && Markenspalten(); }
    std::int32_t Berichtsspalte(std::int32_t spalte) const { return spalte - Markenspalten(); }
    bool IsUeberschrift(const Zeile& zeile) const;
    bool HatSerien() const { return m_bericht.m_nTyp == Liquiditaetsvorschau; }
    TGraphList Grafik() const;
    PtString Zahl(double wert, std::int32_t dezimalen) const;
    PtString Zahl(const Zeile& zeile, const Zeile::Zelle& zelle, std::int32_t spalte) const;

    TKostFlexReportDescr& m_bericht;
    bool m_englischeZahlen;
};

} // namespace hostitems

} // namespace zerna
