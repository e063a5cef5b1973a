/*
 * Turns a finished report into texts for a grid of cells. Cells are addressed as "line-column",
 * which ReadZellort splits, and columns are shifted where the kind of report has a column of marks
 * in front: with one such column, grid column 3 is report column 2. The report is asked anew on
 * each call, as nothing is cached here.
 */
#include "berichtsraster.h"

#include "berichtsanfrage.h"
#include "zeilenformat.h"

#include <algorithm>

inline namespace zerna {

using namespace hostitems;

StrmFmt Berichtsraster::Ueberschrift(const PtString&) const {
    PtString text;
    (void)m_bericht.GetUeberschrift1(text);
    return text;
}

StrmFmt Berichtsraster::Vergleich(const PtString&) const {
    if (m_bericht.m_nTyp != Abweichungsanalyse) return {};
    TKostFlexReportDescr::Spalteneigenschaften spalte;
    (void)m_bericht.GetSpalteProps(0, spalte);
    // A blank is an answer, unlike the unset text that other kinds of reports get.
    if (spalte.wertart == Wertart::Ist) return " ";
    const PtString name = WorteOf(spalte.wertart).lang;
    return name.IsEmpty() ? StrmFmt() : StrmFmt(" " + name);
}

StrmFmt Berichtsraster::Breite(const PtString& spalte) const {
    if (IsMarke(spalte.ToInt())) return "2";
    std::int32_t breite = 0, dezimalen = 0, stil = 0;
    m_bericht.GetSpaltenFormat(Berichtsspalte(spalte.ToInt()), breite, dezimalen, stil);
    // Negative decimals add nothing: width 10 with 2 decimals gives 12, with -1 it stays 10.
    return PtString(breite + std::max(dezimalen, 0));
}

StrmFmt Berichtsraster::Ausrichtung(const PtString& spalte) const {
    if (IsMarke(spalte.ToInt())) return "center";
    constexpr std::int32_t rechts = 2;
    std::int32_t breite = 0, dezimalen = 0, stil = 0;
    m_bericht.GetSpaltenFormat(Berichtsspalte(spalte.ToInt()), breite, dezimalen, stil);
    return stil == rechts ? "right" : "left";
}

// --- cells

StrmFmt Berichtsraster::Zelltext(const PtString& ort) const {
    const auto stelle = ReadZellort(ort);
    if (!stelle) return {};
    const auto [index, rasterspalte] = *stelle;
    Ref<Zeile> zeile;
    // The line is fetched before the column of marks is turned away, so GetLineAt also gets its
    // call with the flag for grid column 0 there.
    if (!m_bericht.GetLineAt(zeile.Out(), index, rasterspalte == 0).Ok() || IsMarke(rasterspalte)) return {};
    const std::int32_t spalte = Berichtsspalte(rasterspalte);
    // Lines with a number show their value cell, even if that is empty. The text is the way for
    // lines without a number and columns without such a cell.
    const Zeile::Zelle* const zelle = zeile->nummer ? zeile->Wertzelle(spalte) : nullptr;
    if (zelle) return Zahl(*zeile, *zelle, spalte);
    PtString text;
    (void)zeile->GetWert(spalte, text);
    return text;
}

TGraphList Berichtsraster::Grafik() const {
    TGraphList grafik;
    m_bericht.RefreshGraphicList(grafik, GraphTypeInfo::AsReport);
    return grafik;
}

StrmFmt Berichtsraster::Grafiktext(const PtString& ort) const {
    if (!HatSerien()) return Zelltext(ort);
    const auto stelle = ReadZellort(ort);
    if (!stelle) return {};
    const auto [serie, spalte] = *stelle;
    // Builds the whole chart again for each cell. Column 0 is the name of the series and column 1
    // its first value, hence the shift by one below.
    const TGraphList grafik = Grafik();
    if (spalte == 0) return grafik.GetLegend(serie);
    double wert = 0;
    PtString monat;
    return grafik.GetValue(spalte - 1, serie, wert, monat).Ok() ? Zahl(wert, 2) : PtString();
}

// English numbers have two decimals whatever the column asks for.
PtString Berichtsraster::Zahl(double wert, std::int32_t dezimalen) const {
    return m_englischeZahlen ? StrmFmt(wert, NumberForm::English, 2).Text()
                             : StrmFmt(wert, NumberForm::Screen, dezimalen).Text();
}

PtString Berichtsraster::Zahl(const Zeile& zeile, const Zeile::Zelle& zelle, std::int32_t spalte) const {
    if (!zelle.HasWert()) return {};
    std::int32_t breite = 0, dezimalen = 0, stil = 0;
    // Asks for the format by line as well, since the decimals may differ from those of the column.
    m_bericht.GetSpaltenFormatEx(zeile, spalte, breite, dezimalen, stil);
    return Zahl(zelle.wert, dezimalen) + (zelle.status & Zeile::Zelle::Prozent ? "%" : "");
}

StrmFmt Berichtsraster::Zellmarke(const PtString& ort) const {
    constexpr auto rot = Zeile::Zelle::Rot, gelb = Zeile::Zelle::Gelb, grau = Zeile::Zelle::Grau;
    const auto stelle = ReadZellort(ort);
    Ref<Zeile> zeile;
    if (!stelle || !m_bericht.GetLineAt(zeile.Out(), stelle->first, false).Ok()) return {};
    if (IsMarke(stelle->second)) {
        const std::int32_t marke = m_bericht.GetMarke(*zeile);
        return marke ? StrmFmt(PtString(marke)) : StrmFmt();
    }
    const auto farbe = static_cast<std::uint32_t>(zeile->GetColorSpalte(Berichtsspalte(stelle->second)));
    // Red and yellow go before grey, and red before yellow where both are set.
    if (!(farbe & (rot | gelb))) return farbe & grau ? StrmFmt("Grey") : StrmFmt();
    // The multiplication binds tighter than the &, so this cuts out a four-bit field. It holds the
    // kind of row plus one, which is why the right side adds one too.
    const bool isKennzahl =
        (zeile->format & 0xF * Zeile::Zeilenart) == (TKostZeile::Ergebnis + 1) * Zeile::Zeilenart;
    return PtString(isKennzahl ? "Light" : "") + (farbe & rot ? "Red" : "Yellow");
}

// Reports on cost centres head each of them, the others their rows, and the area comparison both.
bool Berichtsraster::IsUeberschrift(const Zeile& zeile) const {
    if (zeile.IsGruppenkopf()) return true;
    return MerkmaleOf(m_bericht.m_nTyp).kopfJeStelle ? zeile.IsStelle() : zeile.IsReihe();
}

// The order decides for lines that are several things at once: a heading that also changes the
// page is reported as a heading. A line that cannot be fetched gets the plain format, while a
// malformed address gets no answer. The qualified calls are needed because this method hides the
// function of the same name.
StrmFmt Berichtsraster::Zeilenformat(const PtString& ort) const {
    const auto stelle = ReadZellort(ort);
    if (!stelle) return {};
    Ref<Zeile> zeile;
    if (!m_bericht.GetLineAt(zeile.Out(), stelle->first, false).Ok())
        return hostitems::Zeilenformat(false, false, false);
    if (IsUeberschrift(*zeile)) return PtString(Ueberschriftformat);
    if (zeile->IsChangePage()) return PtString(Seitenumbruch);
    return hostitems::Zeilenformat(zeile->IsBold(), zeile->IsItalic(), zeile->IsExtra());
}

} // namespace zerna
