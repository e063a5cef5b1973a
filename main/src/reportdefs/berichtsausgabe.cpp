// A report as a text file, and as the values of a chart. Every line of the file has the same fields, so that
// a spreadsheet finds each value in its column.
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/flexreport.h"
#include "utilbox/csvfield.h"
#include "utilbox/graphlist.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textfile.h"

#include <algorithm>

namespace {

using Zeile = TKostFlexReportLine;

constexpr char trenner = ';';

PtString Textfeld(PtString text) {
    text.Replace("\r\n", "\n");
    return CsvField(NoFormula(text), trenner);
}

// An empty cell is a blank.
PtString Textzelle(const PtString& text) {
    return text.IsEmpty() ? " " : Textfeld(text);
}

// Headings of digits would become numbers and dates.
PtString Kopfzelle(const PtString& text) {
    const bool wieZahl = !text.IsEmpty() && text.Utf8()[0] >= '0' && text.Utf8()[0] <= '9';
    return wieZahl ? CsvField("'" + text, trenner) : Textzelle(text);
}

PtString Wertzelle(const Zeile::Zelle& zelle, NumberForm form, std::int32_t dezimalen) {
    if (!zelle.HasWert()) return zelle.status == Zeile::Zelle::NichtBerechenbar ? "***" : "";
    return StrmFmt(zelle.wert, form, dezimalen).Text() + (zelle.status & Zeile::Zelle::Prozent ? "%" : "");
}

// How a kind of report draws its lines.
struct Grafikart {
    bool serieJeZeile = false; // instead of one for each column
    bool blockweise = false;   // only what was read since the chart before
    bool mitNummer = false;
    bool ganzerName = false;
};

std::optional<Grafikart> GrafikartOf(std::int32_t berichtsart) {
    switch (berichtsart) {
    case Kostenstellenliste:
        return Grafikart{.blockweise = true};
    case Kostenartenliste:
    case KostenartenlisteKategorien:
        return Grafikart{.blockweise = true, .mitNummer = true};
    case Kostenartenuebersicht:
    case KostenartenuebersichtKategorien:
        return Grafikart{.mitNummer = true};
    case Kostenstellenuebersicht:
    case KostenstellenuebersichtMitKonten:
    case KostenstellenuebersichtKategorien:
        return Grafikart{.serieJeZeile = true};
    case Abweichungsanalyse:
    case Planungsdokument:
    case AdHocAuswertung:
    case Istwertedokument:
        return Grafikart{.serieJeZeile = true, .ganzerName = true};
    default:
        return std::nullopt;
    }
}

} // namespace

PtString TKostFlexReportDescr::Kopfzeile(std::int32_t zeile, const Dateiform& form) {
    PtString felder, text;
    const std::int32_t texte = GetAnzahlTextSpalten(), erste = 4 - GetHeadLineCount();
    for (std::int32_t col = 0; col < GetAnzahlSpalten(); ++col) {
        (void)GetHeadLine(zeile, col, text);
        felder += (col ? ";" : "") + Kopfzelle(text);
        if (!form.mitNotizen || col < texte) continue;
        const Wertspalte& spalte = m_spalten[static_cast<std::size_t>(col - texte)];
        felder += zeile == erste && IsKommentierbar(spalte.bereit.spalte) ? ";Notiz" : ";";
    }
    return felder;
}

PtString TKostFlexReportDescr::Datenzeile(Zeile& zeile, const Dateiform& form) {
    PtString felder, text;
    for (std::int32_t col = 0; zeile.GetWert(col, text).Ok(); ++col)
        felder += (col ? ";" : "") + Textzelle(text);
    auto zelle = zeile.Zellen().begin();
    for (const Wertspalte& spalte : m_spalten) {
        felder += ";" + (form.englisch ? Wertzelle(*zelle, NumberForm::English, 2)
                                       : Wertzelle(*zelle, NumberForm::File, spalte.bereit.spalte.nachkomma));
        if (form.mitNotizen) felder += ";" + Textfeld(Notiz(zeile, spalte));
        ++zelle;
    }
    return felder;
}

Status TKostFlexReportDescr::WriteFile(const Path& datei) {
    if (const Status built = BaueAlle(); !built.Ok()) return built;
    TextWriter ausgabe;
    if (const Status opened = ausgabe.Open(datei); !opened.Ok()) return opened;
    SetShowNumbers(true);
    PtString titel, alternative;
    (void)GetUeberschrift(titel);
    if (InSimulation(alternative)) titel += " (" + alternative + ")";
    ausgabe.Line(Textfeld(titel));
    const bool uebersicht = m_nTyp >= Kostenartenuebersicht && m_nTyp <= Liquiditaetsvorschau;
    ausgabe.Line(uebersicht ? Textfeld(m_zweiterTitel) : PtString());

    bool fremdsprachig = false;
    m_kreis.GetProject()->GetSprachProps(0, fremdsprachig);
    const Dateiform form{m_mitKommentaren && !uebersicht && m_nTyp != Bereichsvergleich,
                         fremdsprachig && m_sprache == 0};
    // Lines of a group begin with its number and name.
    PtString gruppe =
        std::ranges::any_of(m_zeilen, [](const auto& zeile) { return zeile->IsGruppenkopf(); }) ? ";;" : "";
    for (std::int32_t zeile = 4 - GetHeadLineCount(); zeile < 4; ++zeile)
        ausgabe.Line(gruppe + Kopfzeile(zeile, form));
    for (const Ref<Zeile>& zeile : m_zeilen) {
        if (zeile->IsGruppenkopf()) {
            const std::uint32_t nummer = zeile->GetNummer();
            gruppe = (nummer ? PtString(nummer) : " ") + ";" + Textzelle(zeile->bezeichnung) + ";";
        } else if (!zeile->IsHide() && !zeile->IsEmpty() && !zeile->IsChangePage()) {
            ausgabe.Line(gruppe + Datenzeile(*zeile, form));
        }
    }
    return ausgabe.Commit();
}

// --- charts

std::int32_t TKostFlexReportDescr::GetGraphicCol(std::int32_t col, PtString& name) const {
    const std::int32_t wertspalte = col - (m_mitNummern ? 2 : 1);
    const bool vorhanden = wertspalte >= 0 && wertspalte < AnzahlWertspalten();
    name = vorhanden ? m_spalten[static_cast<std::size_t>(wertspalte)].grafik : PtString();
    return !name.IsEmpty();
}

PtString TKostFlexReportDescr::Kurzname(const Zeile& zeile) const {
    const PtString kurz = zeile.zeile ? m_kreis.GetZeilenBezeichnung(zeile.zeile, true, m_sprache)
                                      : m_kreis.GetStellenBezeichnung(zeile.kst, true, m_sprache);
    return kurz.IsEmpty() ? zeile.bezeichnung : kurz;
}

bool TKostFlexReportDescr::IsNetChart() const {
    switch (m_nTyp) {
    case Prognosebericht:
    case Liquiditaetsvorschau:
    case Zielerreichung:
    case RollierenderForecast:
    case Prognosevergleich:
    case Prognosemix:
        return true;
    default:
        return GrafikartOf(m_nTyp) && m_nTyp != Planungsdokument && m_nTyp != Istwertedokument;
    }
}

void TKostFlexReportDescr::RefreshGraphicList(TGraphList& liste, GraphTypeInfo art) {
    const std::optional<Grafikart> wie = GrafikartOf(m_nTyp);
    if (!wie) return;
    std::vector<const Wertspalte*> spalten;
    for (const Wertspalte& spalte : m_spalten)
        if (!spalte.grafik.IsEmpty()) spalten.push_back(&spalte);
    // As a pie: one column, with a slice for each line.
    const bool nurErste = art == GraphTypeInfo::LegendPerLine && m_nTyp == Kostenstellenliste;
    if (nurErste && !spalten.empty()) spalten.resize(1);
    if (spalten.empty()) return;

    const bool teilweise = BaueBis(m_stelleImBericht);
    const std::int32_t bis = teilweise ? m_stelleImBericht : GetRowCount();
    std::int32_t nr = 0;
    for (std::int32_t i = wie->blockweise ? m_grafikAb : 0; i < bis; ++i) {
        const Zeile& zeile = *m_zeilen[static_cast<std::size_t>(i)];
        if (zeile.nummer == 0 || !(zeile.format & TKostLayoutSchema::Grafik)) continue;
        PtString name = wie->ganzerName ? zeile.bezeichnung : Kurzname(zeile);
        if (wie->mitNummer) name = PtString(zeile.GetNummer()) + " " + name;
        if (wie->serieJeZeile || nurErste) liste.SetLegend(nr, name);
        for (std::int32_t s = 0; s < std::ssize(spalten); ++s) {
            const Wertspalte& spalte = *spalten[static_cast<std::size_t>(s)];
            const double wert = zeile.Zellen()[static_cast<std::size_t>(&spalte - m_spalten.data())].wert;
            if (wie->serieJeZeile || nurErste) {
                liste.SetValue(s, wert, nurErste ? name : spalte.grafik, nr);
            } else {
                liste.SetLegend(s, spalte.grafik);
                liste.SetValue(nr, wert, name, s);
            }
        }
        ++nr;
    }
    m_grafikAb = teilweise ? bis : 0;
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
    if (!m_chart || !m_chart->LockObject().Ok()) return Status::Failed;
    const Status saved = m_chart->SaveDBObj(nullptr);
    (void)m_chart->UnLockObject();
    return saved;
}
