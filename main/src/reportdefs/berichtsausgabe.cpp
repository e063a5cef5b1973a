// A report as a text file, and as the values of a chart.
#include "fwcore/periode.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/flexreport.h"
#include "utilbox/csvfield.h"
#include "utilbox/graphlist.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textfile.h"
#include "values/kommentare.h"

#include <algorithm>

namespace {

using Zeile = TKostFlexReportLine;

constexpr char trenner = ';';

PtString Textfeld(const PtString& text) {
    return CsvField(NoFormula(text), trenner);
}

// Headings of digits would become numbers and dates.
PtString Kopffeld(const PtString& text) {
    const bool wieZahl = !text.IsEmpty() && text.Utf8()[0] >= '0' && text.Utf8()[0] <= '9';
    return wieZahl ? CsvField("'" + text, trenner) : Textfeld(text);
}

PtString Wertfeld(const Zeile::Zelle& zelle, std::int32_t dezimalen) {
    if (!zelle.HasWert()) return zelle.status == Zeile::Zelle::NichtBerechenbar ? "***" : "";
    return StrmFmt(zelle.wert, NumberForm::File, dezimalen).Text() +
           (zelle.status & Zeile::Zelle::Prozent ? "%" : "");
}

} // namespace

Status TKostFlexReportDescr::WriteFile(const Path& datei) {
    TextWriter ausgabe;
    if (const Status opened = ausgabe.Open(datei); !opened.Ok()) return opened;
    const bool nummern = std::exchange(m_mitNummern, true);
    PtString titel, alternative, text;
    (void)GetUeberschrift(titel);
    if (InSimulation(alternative)) titel += " (" + alternative + ")";
    ausgabe.Line(Textfeld(titel));
    const bool mitZweitem = m_nTyp >= Kostenartenuebersicht && m_nTyp <= Liquiditaetsvorschau;
    ausgabe.Line(mitZweitem ? Textfeld(m_zweiterTitel) : PtString());

    const bool mitGruppe =
        std::ranges::any_of(Zeilen(), [](const auto& zeile) { return zeile->IsGruppenkopf(); });
    const auto mitNotiz = [&](std::int32_t wertspalte) {
        return m_mitKommentaren && IsWithComment(wertspalte);
    };
    for (std::int32_t kopf = 4 - GetHeadLineCount(); kopf < 4; ++kopf) {
        PtString zeile = mitGruppe ? ";;" : "";
        for (std::int32_t col = 0; col < GetAnzahlSpalten(); ++col) {
            (void)GetHeadLine(kopf, col, text);
            zeile += (col ? ";" : "") + Kopffeld(text);
            if (mitNotiz(col - GetAnzahlTextSpalten())) zeile += kopf == 3 ? ";Notiz" : ";";
        }
        ausgabe.Line(zeile);
    }

    PtString gruppe = mitGruppe ? ";;" : "";
    for (const Ref<Zeile>& zeile : m_zeilen) {
        if (zeile->IsGruppenkopf()) {
            gruppe = PtString(zeile->GetNummer()) + ";" + Textfeld(zeile->bezeichnung) + ";";
            continue;
        }
        if (zeile->IsHide() || zeile->IsEmpty() || zeile->IsChangePage()) continue;
        PtString ausgegeben = gruppe;
        for (std::int32_t col = 0; col < GetAnzahlSpalten(); ++col) {
            std::int32_t breite = 0, dezimalen = 0, stil = 0;
            GetSpaltenFormat(col, breite, dezimalen, stil);
            const Zeile::Zelle* const zelle = zeile->Wertzelle(col);
            if (!zelle) (void)zeile->GetWert(col, text);
            ausgegeben += (col ? ";" : "") + (zelle ? Wertfeld(*zelle, dezimalen) : Textfeld(text));
            const std::int32_t wertspalte = col - GetAnzahlTextSpalten();
            if (mitNotiz(wertspalte)) ausgegeben += ";" + Textfeld(Notiz(*zeile, wertspalte));
        }
        ausgabe.Line(ausgegeben);
    }
    m_mitNummern = nummern;
    return ausgabe.Commit();
}

PtString TKostFlexReportDescr::Notiz(const Zeile& zeile, std::int32_t wertspalte) const {
    const Wertspalte& spalte = m_spalten[static_cast<std::size_t>(wertspalte)];
    const TKostSpaltenCalc::Frage& frage = spalte.bereit.frage[0];
    if (!frage.wj) return {};
    constexpr std::int32_t ganzesJahr = 12, istwerte = -1;
    PtString text;
    (void)TKostKommentare(m_kreis, zeile.kst, frage.wj.Get())
        .GetKommentar(text, spalte.zeile ? spalte.zeile : zeile.zeile,
                      spalte.bereit.spalte.op[0].zeitraum == ZeitMonat ? frage.monat : ganzesJahr, istwerte);
    return text;
}

// --- charts

void TKostFlexReportDescr::RefreshGraphicList(TGraphList& liste, GraphTypeInfo art) {
    // Reports on rows draw a series for each line, the others one for each column.
    const bool serieJeZeile = art == GraphTypeInfo::LegendPerLine || m_nTyp == Kostenstellenuebersicht ||
                              m_nTyp == KostenstellenuebersichtMitKonten || m_nTyp == Abweichungsanalyse ||
                              m_nTyp == Planungsdokument || m_nTyp == AdHocAuswertung ||
                              m_nTyp == Istwertedokument;
    const bool blockweise = m_nTyp == Kostenstellenliste || m_nTyp == Kostenartenliste;
    const bool mitNummer = m_nTyp == Kostenartenliste || m_nTyp == Kostenartenuebersicht;
    std::vector<std::int32_t> spalten;
    for (std::int32_t i = 0; i < AnzahlWertspalten(); ++i)
        if (!m_spalten[static_cast<std::size_t>(i)].grafik.IsEmpty()) spalten.push_back(i);

    std::int32_t zeilen = 0;
    for (std::int32_t i = blockweise ? m_grafikAb : 0; i <= m_stelleImBericht; ++i) {
        const Zeile& zeile = *m_zeilen[static_cast<std::size_t>(i)];
        if (zeile.nummer == 0 || !(zeile.format & TKostLayoutSchema::Grafik)) continue;
        PtString name = zeile.kurzBez.IsEmpty() ? zeile.bezeichnung : zeile.kurzBez;
        if (mitNummer) name = PtString(zeile.GetNummer()) + " " + name;
        if (serieJeZeile) liste.SetLegend(zeilen, name);
        for (std::int32_t s = 0; s < std::ssize(spalten); ++s) {
            const auto spalte = static_cast<std::size_t>(spalten[static_cast<std::size_t>(s)]);
            const double wert = zeile.Zellen()[spalte].wert;
            if (serieJeZeile) {
                liste.SetValue(s, wert, m_spalten[spalte].grafik, zeilen);
            } else {
                liste.SetLegend(s, m_spalten[spalte].grafik);
                liste.SetValue(zeilen, wert, name, s);
            }
        }
        ++zeilen;
    }
    m_grafikAb = m_stelleImBericht + 1;
}

Status TKostFlexReportDescr::GetChartData(TChartData*& out) {
    out = nullptr;
    const std::uint32_t topf = m_kreis.TopfId(), key = static_cast<std::uint32_t>(m_nTyp) + 1000 * GetNrAW();
    if (m_chart && (m_chart->GetIdentifikation() != topf || m_chart->GetSelection1() != key)) m_chart.Clear();
    Status result;
    TChartDataContent* const alle = m_kreis.GetChartDataContent();
    if (!m_chart && alle && !alle->Get(m_chart.Out(), topf, key).Ok()) {
        if (!alle->CreateDataObj(m_chart.Out(), topf, key).Ok()) return Status::Failed;
        result = 1;
    }
    out = Ref(m_chart).Release();
    return out ? result : Status(Status::Failed);
}

Status TKostFlexReportDescr::SaveChartData() {
    if (!m_chart) return Status::Failed;
    if (const Status locked = m_chart->LockObject(); !locked.Ok()) return locked;
    const Status saved = m_chart->SaveDBObj(nullptr);
    (void)m_chart->UnLockObject();
    return saved;
}
