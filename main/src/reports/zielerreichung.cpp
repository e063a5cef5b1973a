/*
 * Compares actual and forecast values with the plan and marks rows that miss it. MakeSpalten
 * chooses the columns and turns finished periods into actual ones; BaueSpalten then pairs each
 * column to be checked with a matching plan question. RechneZellen uses these pairs to colour
 * cells and flag the line, and ZeigeGrafik splits the same deviation into three series. Thresholds
 * and forecast names come from the kreis, and the thresholds can be overridden by the report's
 * settings.
 */
#include "reports/zielerreichung.h"

#include "fwcore/monatjahr.h"
#include "fwcore/xmltree.h"
#include "grafikfarben.h"
#include "project/kostkreis.h"
#include "utilbox/graphlist.h"
#include "utilbox/rounding.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <limits>

inline namespace zerna {

namespace {

using sSpalte = TKostSpaltenSchema::sSpalte;

// The built-in columns that it has, and where some of them stand.
constexpr std::uint32_t jeMonat = 1101, jeQuartal = 1102;
// RechneZellen and ZeigeGrafik use these places as indexes without a check, so the schemas by
// month and by quarter both have to begin with these three columns.
enum Spaltenplatz : std::size_t { Faktor = 0, Jahresplan = 1, Jahresprognose = 2 };

constexpr std::int32_t monateJeQuartal = 3;

bool IsVomJahr(const sSpalte& spalte) {
    return spalte.op[0].zeitraum == ZeitJahr || spalte.op[0].zeitraum == ZeitLaufendesJahr;
}

// How many months of the fiscal year are over when a month or quarter is.
std::int32_t EndeOf(const sSpalte& spalte, const Prognosejahr& jahr) {
    const std::int32_t index = spalte.op[0].offset + 1;
    // Offset 0 is the first period: a quarter there ends after 3 months. In a fiscal year of 11
    // months, the fourth quarter ends after 11, not 12.
    return spalte.op[0].zeitraum == ZeitQuartal ? std::min(index * monateJeQuartal, jahr.monate) : index;
}

} // namespace

TKostKoAPrognoseReportDescr::TKostKoAPrognoseReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung,
                                                         const PtDate& datum, std::int32_t simulation)
    : TKoAReportDescr(kreis, auswertung, datum, simulation, Zielerreichung)
    , m_schwellen(kreis)
    , m_namen(kreis) {}

Status TKostKoAPrognoseReportDescr::SetIstPlan(std::int32_t wertart) {
    // Stores the new kind in any case and compares the old one with it. Failed means that it was
    // the same.
    return std::exchange(m_prognose, wertart) == wertart ? Status::Failed : Status::Done;
}

// --- columns

Status TKostKoAPrognoseReportDescr::BereiteVor() {
    MakeSpalten();
    return Status::Done;
}

void TKostKoAPrognoseReportDescr::MakeSpalten() {
    m_spaltenwahl.Clear();
    const Prognosejahr jahr(m_kreis);
    // Without a fiscal year the column choice stays empty.
    if (!jahr.wj) return;
    // The report date is moved to the last month with actual values: with a start in January and 3
    // such months, to March. Without any it stays in the first month.
    SetDateAuswertung(TMonatJahr::Verschoben(jahr.wj->GetBeginn(), std::max(jahr.istmonate - 1, 0)));
    m_spaltenwahl = MakeRef<TKostSpaltenSchema>(m_quartale ? jeQuartal : jeMonat, jahr.monate);
    m_spaltenwahl->SetIstPlan(m_prognose);
    for (std::int32_t i = 0; i < std::ssize(m_spaltenwahl->Spalten()); ++i) {
        (void)m_spaltenwahl->ChangeSpalte(i, [&](sSpalte& spalte) {
            std::int32_t& wertart = spalte.op[0].wertart;
            // Actual and plan columns stay as the schema has them; only forecasts are looked at.
            if (wertart <= Wertart::Plan) return;
            // A period becomes actual only when all its months are. With 4 actual months the first
            // quarter (ending at 3) shows actual values, while the second (ending at 6) stays a
            // forecast. Columns for the year stay forecasts in any case.
            if (IsVomJahr(spalte) || EndeOf(spalte, jahr) > jahr.istmonate) {
                wertart = m_wahl.Frage(wertart, Wertart::EigeneReiheKennzahl);
            } else {
                wertart = Wertart::Ist;
                // The title belonged to the forecast and would be wrong above actual values.
                spalte.titel[0] = {};
            }
        });
    }
}

Status TKostKoAPrognoseReportDescr::BaueSpalten() {
    m_pruefspalten.clear();
    const bool hatIstmonate = Prognosejahr(m_kreis).istmonate > 0;
    for (std::size_t i = 0; i < m_spalten.size(); ++i) {
        // A copy, because its kind is switched to plan below while the displayed column has to
        // keep its own.
        sSpalte spalte = m_spalten[i].bereit->spalte;
        std::int32_t& wertart = spalte.op[0].wertart;
        // Forecasts are checked in columns for the year only. Actual values are checked there as
        // well, and in single periods if m_mitMonaten is set, but not before there is an actual
        // month.
        const bool geprueft =
            wertart == Wertart::Ist ? hatIstmonate && (IsVomJahr(spalte) || m_mitMonaten) : IsVomJahr(spalte);
        if (spalte.art != ArtWert || wertart == Wertart::Plan || !geprueft) continue;
        wertart = Wertart::Plan;
        // The number is the place in m_spalten and among the cells of a line, so the pairs hold
        // only until the columns are built anew.
        m_pruefspalten.push_back({i, Bereite(spalte)->frage[0]});
    }
    m_seitentitel = {};
    if (Reihen().size() == 1)
        m_zweiterTitel = m_kreis.GetZeilenBezeichnung(Reihen()[0].nummer, false, m_sprache);
    AddPart(m_zweiterTitel, m_schwellen.Text(m_kreis, m_sprache), " ");
    return Status::Done;
}

// --- what is marked

void TKostKoAPrognoseReportDescr::RechneZellen(Zeile& zeile) {
    // Comes first, since everything below changes cells that the base class fills.
    TKoAReportDescr::RechneZellen(zeile);
    const std::span<Zeile::Zelle> zellen = zeile.Zellen();
    const Zeile::Zelle& plan = zellen[Jahresplan];
    // A factor needs a plan to relate to. Without one it is left blank if the forecast is 0, too,
    // and otherwise shown as not calculable.
    if (IsNull(plan.wert) && !plan.IsNichtBerechenbar()) // there is no target
        zellen[Faktor].status =
            IsNull(zellen[Jahresprognose].wert) ? Zeile::Zelle::OhneWert : Zeile::Zelle::NichtBerechenbar;
    // A line can be calculated again, and marks from the last time would otherwise stay.
    zeile.format &= ~std::uint32_t{AlleWarnungen};
    // The sign tells which direction is bad: above 0 means exceeding the plan, below 0 falling
    // short of it. Rows with 0 are never marked.
    const std::int32_t warnung = ReiheOf(zeile.zeile).warnung;
    if (!warnung) return;
    std::uint32_t hoechste = 0;
    for (const Pruefspalte& spalte : m_pruefspalten) {
        double wert = 0, geplant = 0;
        Status read =
            m_calc.CalcBasicVal(wert, zeile.zeile, zeile.kst, m_spalten[spalte.nr].bereit->frage[0]);
        read |= m_calc.CalcBasicVal(geplant, zeile.zeile, zeile.kst, spalte.plan);
        // With warnung 1, a value of 120 against a plan of 100 goes on to be graded, while 80 is
        // skipped; with -1 it is the other way round. If either value can't be read, the column
        // stays unmarked.
        if (!read.Ok() || (wert - geplant) * warnung <= 0) continue;
        const std::uint32_t stufe = m_schwellen.Stufe(wert, geplant, m_calc.GetKurs());
        Warnschwellen::Faerbe(zellen[spalte.nr], stufe);
        // The factor has no check of its own and takes the colour of the forecast for the year.
        if (spalte.nr == Jahresprognose) Warnschwellen::Faerbe(zellen[Faktor], stufe);
        hoechste = std::max(hoechste, stufe);
    }
    // The line gets a single flag, that of its worst column.
    if (hoechste) zeile.format |= hoechste == 1 ? ErsteSchwelle : ZweiteSchwelle;
}

std::int32_t TKostKoAPrognoseReportDescr::GetMarke(const Zeile& zeile) const {
    Ref<TKostStelle> stelle;
    // Only lines of a cost centre can have a mark, and only while a standard forecast is shown, as
    // the index below is counted from the first of these.
    if (!zeile.kst || !Wertart::IsStandardprognose(m_prognose) ||
        !m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(zeile.kst)).Ok())
        return 0;
    return stelle->GetDefaultPrognose(m_prognose - Wertart::Standardprognose) * Prognosemarke;
}

// By how many percent the plan is missed or exceeded, in three series: what lies within the first threshold,
// what goes beyond it, and what goes beyond the second one.
void TKostKoAPrognoseReportDescr::ZeigeGrafik(TGraphList& liste, std::int32_t punkt, const PtString& name,
                                              const Zeile& zeile, const std::vector<const Wertspalte*>&) {
    constexpr double nie = std::numeric_limits<double>::infinity();
    const auto [ersteSchwelle, zweiteSchwelle] = m_schwellen.Prozente();
    // A threshold that isn't set must never be reached, so it becomes infinite.
    const double zweite = IsNull(zweiteSchwelle) ? nie : zweiteSchwelle;
    // Without a first threshold the second takes its place, which leaves the middle series empty.
    // The first is also kept from exceeding the second, so that no part is counted twice.
    const double erste = IsNull(ersteSchwelle) ? zweite : std::min(ersteSchwelle, zweite);

    const auto& reihe = ReiheOf(zeile.zeile);
    const std::span<const Zeile::Zelle> zellen = zeile.Zellen();
    const double plan = zellen[Jahresplan].wert * (reihe.umkehr ? -1 : 1);
    // The factor is forecast to plan, so 1.12 becomes 12 percent. A cell without a value is drawn
    // as 0.
    const double abweichung = zellen[Faktor].HasWert() ? GerundetAuf((zellen[Faktor].wert - 1) * 100, 0) : 0;
    // A planned loss that grows by a tenth is 110 % of the plan, and no better.
    const double richtung = (plan < 0 ? -1 : 1) * (reihe.warnung ? reihe.warnung : 1);
    // Above 0 if the deviation is for the worse, whichever direction that is for this row.
    const double schlechter = abweichung * richtung;
    // Rows without a warning direction go into the first series entirely.
    const double bis = reihe.warnung ? erste : nie;
    // With thresholds of 2 and 8, a deviation of 12 for the worse is split into 2, 6 and 4, which
    // add up to 12 again. One of 5 for the better stays whole in the first series as -5.
    const double teile[] = {std::min(schlechter, bis), std::max(std::min(schlechter, zweite) - bis, 0.0),
                            std::max(schlechter - std::max(zweite, bis), 0.0)};
    constexpr const char* legenden[] = {"innerhalb der Grenzwerte", "über 1. Grenzwert", "über 2. Grenzwert"};
    for (std::int32_t serie = 0; serie < 3; ++serie) {
        liste.SetLegend(serie, Uebersetzt(legenden[serie]));
        // Multiplying by richtung once more restores the original sign, so bars point up when the
        // factor is above 1.
        liste.SetValue(punkt, teile[serie] * richtung, name, serie);
    }
}

std::vector<ChartSerie> TKostKoAPrognoseReportDescr::Serien() const {
    // In the order of the series that ZeigeGrafik fills: within the thresholds, beyond the first,
    // beyond the second.
    return {{reports::gut}, {reports::gelb}, {reports::schlecht}};
}

// --- texts

PtString TKostKoAPrognoseReportDescr::GetBezeichnung() {
    // The general word remains for other kinds of forecast, because Get leaves the text untouched
    // when the index is out of range.
    PtString prognose = Uebersetzt(WorteOf(m_prognose).methode);
    (void)m_namen.Get(prognose, m_prognose - Wertart::Standardprognose);
    return GetStdReportName(m_sprache) + " (" + prognose + ")";
}

Status TKostKoAPrognoseReportDescr::GetUeberschrift(PtString& text) {
    text = GetBezeichnung();
    if (Reihen().size() > 1) AddPart(text, m_seitentitel, " ");
    return Status::Done;
}

// --- settings

void TKostKoAPrognoseReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    TKoAReportDescr::ReadEinstellungen(einstellungen);
    const auto an = [&](const char* name, bool sonst) { return einstellungen.GetInt(name, sonst) != 0; };
    m_prognose = einstellungen.GetInt("istplan", Wertart::Standardprognose);
    m_wahl.isoliert = an("prognoseisoliert", true);
    m_quartale = an("quartale", false);
    m_mitMonaten = an("markierungmonate", false);
    m_stellenwahl = static_cast<std::uint32_t>(einstellungen.GetInt("kstschema", 0));
    // Starts again from the thresholds of the kreis, so that values missing in the settings fall
    // back to those and not to the ones last used. A stored 0 counts here and switches a threshold
    // off.
    m_schwellen = Warnschwellen(m_kreis);
    m_schwellen.Read(*einstellungen.GetRootItem(), false);
    // The names are taken from the kreis, not from these settings.
    m_namen = Standardprognosen(m_kreis);
}

void TKostKoAPrognoseReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    TKoAReportDescr::SchreibeEinstellungen(einstellungen);
    einstellungen.AddItem("istplan", m_prognose);
    einstellungen.AddItem("prognoseisoliert", m_wahl.isoliert ? "1" : "0");
    m_schwellen.Schreibe(einstellungen);
    einstellungen.AddItem("kstschema", m_stellenwahl);
    einstellungen.AddItem("markierungmonate", m_mitMonaten ? "1" : "0");
    // Can be left out when off, since reading takes a missing entry as off. An entry such as
    // prognoseisoliert has to be written either way, because it is on when missing.
    if (m_quartale) einstellungen.AddItem("quartale", "1");
    m_namen.Schreibe(einstellungen);
}

// An option that the document doesn't name is off, whatever was used last.
Status TKostKoAPrognoseReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    const Status filled = TKoAReportDescr::FillReportByXML(wunsch);
    // Without a document the present options stay as they are.
    if (!wunsch) return filled;
    const auto an = [&](const char* name) { return wunsch->GetInt(name, 0) == 1; };
    m_prognose = wunsch->GetInt("istplan", Wertart::Standardprognose);
    m_wahl.isoliert = an("prognoseisoliert");
    m_quartale = an("quartale");
    m_mitMonaten = an("markierungmonate");
    // Unlike the options above, thresholds that are missing or 0 keep their present values.
    m_schwellen.Read(*wunsch, true);
    return filled;
}

} // namespace zerna
