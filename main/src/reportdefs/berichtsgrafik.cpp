// A report as the values of a chart. Which lines and columns it takes, and which of them become series,
// depends on the kind of report.
#include "project/kostkreis.h"
#include "reportdefs/flexreport.h"
#include "utilbox/graphlist.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Zeile = TKostFlexReportLine;

// Falls back to the full name where a line or cost centre has no short one.
PtString Kurzname(const Zeile& zeile, TKostKreis& kreis, std::int32_t sprache) {
    const PtString kurz = zeile.IsStelle() ? kreis.GetStellenBezeichnung(zeile.nummer, true, sprache)
                                           : kreis.GetZeilenBezeichnung(zeile.nummer, true, sprache);
    return kurz.IsEmpty() ? zeile.GetBezeichnung() : kurz;
}

// What can't be computed is no amount, though its cell holds one.
double Grafikwert(const Zeile::Zelle& zelle) {
    return zelle.IsNichtBerechenbar() ? 0 : zelle.wert;
}

} // namespace

// `col` counts the text columns too: with two of them, column 3 is value column 1. A column
// without a name for charts, or outside the value columns, gives false and an empty name.
std::int32_t TKostFlexReportDescr::GetGraphicCol(std::int32_t col, PtString& name) const {
    const std::int32_t wertspalte = col - static_cast<std::int32_t>(Textspalten().size());
    const bool vorhanden = wertspalte >= 0 && wertspalte < AnzahlWertspalten();
    name = vorhanden ? m_spalten[static_cast<std::size_t>(wertspalte)].grafik : PtString();
    return !name.IsEmpty();
}

const TKostFlexReportLine::Zelle& TKostFlexReportDescr::Grafikzelle(const Zeile& zeile,
                                                                    const Wertspalte& spalte) const {
    // The index is the distance from the start of m_spalten, so `spalte` must be an element of
    // that vector and not a copy. Cells stand in the same order as the columns.
    return zeile.Zellen()[static_cast<std::size_t>(&spalte - m_spalten.data())];
}

// The line becomes one point on the axis, and each column a series with its own legend.
void TKostFlexReportDescr::ZeigeGrafik(TGraphList& liste, std::int32_t punkt, const PtString& name,
                                       const Zeile& zeile, const std::vector<const Wertspalte*>& spalten) {
    for (std::int32_t serie = 0; const Wertspalte* const spalte : spalten) {
        liste.SetLegend(serie, spalte->grafik);
        liste.SetValue(punkt, Grafikwert(Grafikzelle(zeile, *spalte)), name, serie++);
    }
}

void TKostFlexReportDescr::RefreshGraphicList(TGraphList& liste, GraphTypeInfo art) {
    const std::optional<Grafikart>& wie = MerkmaleOf(m_nTyp).grafik;
    if (!wie) return;
    std::vector<const Wertspalte*> spalten;
    // The column number advances for skipped columns too, to stay in step with m_spalten.
    for (std::int32_t col = GetAnzahlTextSpalten(); const Wertspalte& spalte : m_spalten)
        if (PtString name; GetGraphicCol(col++, name)) spalten.push_back(&spalte);
    // A pie has room for one value per line, so only the first column is kept.
    const bool nurErste = art == GraphTypeInfo::LegendPerLine && wie->alsKuchen;
    if (nurErste && !spalten.empty()) spalten.resize(1);
    if (spalten.empty()) return;

    const bool teilweise = BaueBis(m_stelleImBericht);
    // Read after BaueBis, which may have added lines.
    const std::int32_t bis = teilweise ? m_stelleImBericht : GetRowCount();
    // A report shown in blocks goes on where the last chart ended. The limit keeps the start from
    // lying behind the end, which would make the range counted below invalid.
    const std::int32_t von = std::min(wie->blockweise ? m_grafikAb : 0, bis);
    const auto benenne = [&](const Zeile& zeile) {
        const PtString name = wie->ganzerName ? zeile.GetBezeichnung() : Kurzname(zeile, m_kreis, m_sprache);
        return wie->mitNummer ? PtString(zeile.GetNummer()) + " " + name : name;
    };
    // Lines of several groups have the same names.
    const bool mitGruppe = std::count_if(m_zeilen.begin() + von, m_zeilen.begin() + bis,
                                         [](const auto& zeile) { return zeile->IsGruppenkopf(); }) > 1;
    PtString gruppe;
    std::int32_t nr = 0;
    for (std::int32_t i = von; i < bis; ++i) {
        const Zeile& zeile = *m_zeilen[static_cast<std::size_t>(i)];
        // This comes before the lines are filtered, so that a group head which isn't charted
        // itself still gives its name to the lines after it, as in "North: Wages".
        if (mitGruppe && zeile.IsGruppenkopf()) gruppe = benenne(zeile) + ": ";
        if (zeile.nummer == 0 || !(zeile.format & TKostLayoutSchema::Grafik) ||
            zeile.seite & Zeile::Verborgen)
            continue;
        const PtString name = gruppe + benenne(zeile);
        // Here the roles are swapped compared with ZeigeGrafik: the line is series `nr` and the
        // columns are its points. A pie is filled the same way, with the name of the line at its
        // single point.
        if (wie->serieJeZeile || nurErste) {
            liste.SetLegend(nr, name);
            for (std::int32_t s = 0; s < std::ssize(spalten); ++s) {
                const Wertspalte& spalte = *spalten[static_cast<std::size_t>(s)];
                // With mitLuecken a cell without a value sets no point. `s` still counts its
                // column, so the later values stay in their places.
                const Zeile::Zelle& zelle = Grafikzelle(zeile, spalte);
                if (!wie->mitLuecken || zelle.HasWert())
                    liste.SetValue(s, Grafikwert(zelle), nurErste ? name : spalte.grafik, nr);
            }
        } else {
            ZeigeGrafik(liste, nr, name, zeile, spalten);
        }
        // Counts charted lines only, so skipped lines leave no gaps.
        ++nr;
    }
    m_grafikAb = teilweise ? bis : 0;
}

Status TKostFlexReportDescr::GetChartData(TChartData*& out) {
    out = nullptr;
    const std::uint32_t definition = MerkmaleOf(m_nTyp).einChart ? 0 : GetNrAW();
    // Type 12 with definition 3 gives the key 3012, while types with a single chart for all
    // definitions use just 12. Keys stay distinct as long as types are below 1000.
    const std::uint32_t topf = m_kreis.TopfId(), key = static_cast<std::uint32_t>(m_nTyp) + 1000 * definition;
    // The chart at hand may belong to a report that was set differently before.
    if (m_chart && (m_chart->GetIdentifikation() != topf || m_chart->GetSelection1() != key)) m_chart.Clear();
    Status result;
    TChartDataContent* const alle = m_kreis.GetChartDataContent();
    if (!m_chart && alle && !alle->Get(m_chart.Out(), topf, key).Ok()) {
        if (!alle->CreateDataObj(m_chart.Out(), topf, key).Ok()) return Status::Failed;
        // Tells the caller that the chart is new.
        result = 1;
    }
    // Series are renewed for a chart already at hand too; an empty list leaves its series alone.
    if (std::vector<ChartSerie> serien = Serien(); m_chart && !serien.empty())
        m_chart->SetSeries(std::move(serien));
    // The caller gets a reference of its own and has to release it, while m_chart keeps the chart
    // for SaveChartData.
    out = Ref(m_chart).Release();
    return out ? result : Status(Status::Failed);
}

// Works only after GetChartData has provided a chart. The lock is given back whether saving
// succeeded or not, and the result is that of saving.
Status TKostFlexReportDescr::SaveChartData() {
    if (!m_chart || !m_chart->LockObject().Ok()) return Status::Failed;
    const Status saved = m_chart->SaveDBObj(nullptr);
    (void)m_chart->UnLockObject();
    return saved;
}

} // namespace zerna
