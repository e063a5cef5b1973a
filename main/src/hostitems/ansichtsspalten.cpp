/*
 * Turns the settings of a predefined view into the columns of the data cube. BaueSpalten puts the
 * text column first and branches by kind of report: scheme columns go through Gruppe, Spalte,
 * Formel and Definition, the others get their months from AddMonate or from the liquidity preview.
 * Columns end up in the view through AddSpalte, whose count of columns so far is also what
 * formulas are numbered by. WaehleStelle finally picks a cost centre for rows that name none.
 */
#include "ansichtsaufbau.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/periode.h"
#include "fwcore/wuerfel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtsarten.h"
#include "reports/liquiditaetsvorschau.h"
#include "wuerfelcodes.h"

#include <algorithm>

inline namespace zerna {

using namespace hostitems;

namespace {

using ColumnDef = TWuerfelAnsicht::ColumnDef;

// Of sums over a year, which end with it where it is shorter.
constexpr std::int32_t letzterMonat = 12;
constexpr std::size_t hoechstensJeStelle = 5;

TKostKreis& KreisOf(const TControlInterface& quelle, const QZXMLItem* wunsch) {
    // The settings may name another Kostkreis of the same project. A number that is missing or
    // finds nothing falls back to that of the source.
    TKostKreis* const gewuenscht =
        wunsch ? quelle.GetKreis().GetProject()->GetKostKreis(wunsch->GetInt("kostkreisnr", -1)) : nullptr;
    return gewuenscht ? *gewuenscht : quelle.GetKreis();
}

PtDate Wuerfeldatum(const TDataInterface& quelle) {
    return quelle.wuerfel ? quelle.wuerfel->GetBereichsDatum(quelle.bereich) : PtDate(0);
}

std::int32_t Textbreite(std::int32_t art) {
    switch (art) {
    case Kostenstellenliste:
    case Kostenstellenuebersicht:
        return 19;
    case Prognosebericht:
    case Liquiditaetsvorschau:
        return 25;
    default:
        return 18;
    }
}

// Up to the forecast date where it lies in the year.
std::int32_t LetzterIstmonat(const TKostWJ& wj, const PtDate& prognose) {
    // With a forecast date in period 5 of the year this gives 5, for other years 12.
    return wj.IsInWJ(prognose) ? wj.PeriodeOf(prognose).Nummer() : letzterMonat;
}

// By its own month, so that the heading follows the cube.
const char* Monatstitel(const WerteDefinition& definition) {
    return definition.periodenModus == 2 ? "- {Per:mm.jj}" : "{Per:mm.jjjj}";
}

bool IsBerechnet(std::uint16_t art) {
    // ArtIstAbweichung is named separately because its second operand is not read from the column:
    // Formel makes it from the first.
    return art == ArtIstAbweichung || HatZweiOperanden(art);
}

// How far actual values are from the plan says so by itself, whatever kind of value it names.
TKostSpaltenSchema::Operand ErsterOperand(const TKostSpaltenSchema::sSpalte& spalte) {
    TKostSpaltenSchema::Operand op = spalte.op[0];
    if (spalte.art == ArtIstAbweichung) op.wertart = Wertart::Ist;
    return op;
}

} // namespace

Status TControlInterface::LoadDefaultSpaltenDefinition(const PtString& ansicht, TWuerfelAnsicht& ziel) {
    // Each call works with a builder of its own, so rows and columns share only what is stored in
    // the view and the source.
    return Ansichtsaufbau(*this, ansicht, ziel).BaueSpalten();
}

Status TControlInterface::LoadDefaultZeilenDefinition(const PtString& ansicht, TWuerfelAnsicht& ziel) {
    return Ansichtsaufbau(*this, ansicht, ziel).BaueZeilen();
}

// The initialisers build on each other in the order of the members: the Kostkreis and the
// alternative are read from m_wunsch, and m_calc needs the Kostkreis.
Ansichtsaufbau::Ansichtsaufbau(TControlInterface& quelle, const PtString& name, TWuerfelAnsicht& ansicht)
    : m_quelle(quelle)
    , m_ansicht(ansicht)
    , m_wunsch(ansicht.Einstellungen().GetRootItem())
    , m_art(ControlReportConst(name))
    , m_kreis(KreisOf(quelle, m_wunsch))
    , m_alternative(Zahl("simulation"))
    , m_calc(m_kreis, Wuerfeldatum(quelle)) {
    // A root without items counts as no settings, so that later tests for null cover both cases.
    if (m_wunsch && m_wunsch->Count() == 0) m_wunsch = nullptr;
    m_gewuenscht = TKostAuswertungen(m_kreis).GetAndConfigFromXML(m_auswertung, m_wunsch, m_art).Ok();
}

bool Ansichtsaufbau::IsGrafik() const {
    return m_art == Kostenstellenliste || m_art == Planungsdokument || m_art == Istwertedokument;
}

Status Ansichtsaufbau::BaueSpalten() {
    // Emptied first because AddSpalte appends at the current count. With the text in column 0,
    // values start at 1, which leaves 0 free to mean "not found" in FindOperand.
    m_ansicht.SetColCount(0);
    ColumnDef text;
    text.art = ColumnDef::Text;
    text.vorkomma = Textbreite(m_art);
    text.nachkomma = -1;
    m_ansicht.SetColumnFormat(0, text);
    // Has to be there before the columns, since AddSpalte enters their numbers in variant 0.
    if (IsGrafik()) m_ansicht.CreateGrafikVariante("Grafik").art = "3D Balkendiagramm";

    Status gebaut;
    switch (m_art) {
    case Kostenstellenliste:
        gebaut = SchemaSpalten();
        break;
    case Kostenstellenuebersicht:
        // Returns without WaehleStelle, because each value column here carries its own cost
        // centre.
        return Stellenspalten();
    case Prognosebericht:
        gebaut = Prognosespalten();
        break;
    case Liquiditaetsvorschau:
        gebaut = Liquidspalten();
        break;
    case Planungsdokument:
    case Istwertedokument:
        gebaut = Jahresspalten();
        break;
    default:
        // Takes the text column away again, so an unknown view is left without columns.
        m_ansicht.SetColCount(0);
        return Status::Failed;
    }
    // Done even if the columns failed; the status returned is still theirs.
    WaehleStelle();
    return gebaut;
}

void Ansichtsaufbau::AddSpalte(const ColumnDef& spalte, bool inGrafik) {
    const std::int32_t nummer = m_ansicht.GetColCount();
    m_ansicht.SetColumnFormat(nummer, spalte);
    if (inGrafik && IsGrafik()) m_ansicht.GetGrafikVarianteAt(0).spalten.push_back(nummer);
}

// --- of a column scheme

Status Ansichtsaufbau::SchemaSpalten() {
    if (!m_auswertung || !m_auswertung->Spalten()) return Status::Failed;
    const std::vector<sSpalte>& spalten = m_auswertung->Spalten()->Spalten();
    // Gruppe returns one column for each of the scheme, blank ones included, so the same index
    // fits both lists. Formulas are worked out before the first column is added, as FindOperand
    // counts from the present end of the view.
    const std::vector<ColumnDef> gruppe = Gruppe(spalten);
    for (std::size_t i = 0; i < gruppe.size(); ++i) AddSpalte(gruppe[i], spalten[i].grafik != 0);
    return Status::Done;
}

Status Ansichtsaufbau::Stellenspalten() {
    if (!m_auswertung || !m_auswertung->Spalten() || !m_auswertung->Stellen()) return Status::Failed;
    std::vector<sSpalte> spalten = m_auswertung->Spalten()->Spalten();
    // Blank columns go before the cut, so that they don't use up the five places. Operands are
    // looked for in what is left: a calculated column whose operand was cut off gets no formula
    // and turns blank.
    std::erase_if(spalten, [](const sSpalte& spalte) { return spalte.art == ArtLeer; });
    const bool gruppiert = m_kreis.IsKStGrouping();
    spalten.resize(std::min(spalten.size(), gruppiert ? hoechstensJeStelle : 1));
    if (spalten.empty()) return Status::Failed;
    // With one column for each centre the heading has room for the centre only, so the title of
    // the value moves to the description of the view.
    if (!gruppiert) {
        const auto titel = Spalte(spalten.front(), spalten).titel;
        m_ansicht.SetReportDesc((titel[0] + " " + titel[1]).Trim());
    }

    // Initialize is called on a copy and not on the scheme that the report definition holds.
    const Ref<TKostLayoutSchema> stellen = m_auswertung->Stellen()->Kopie();
    if (const Status entfaltet = stellen->Initialize(m_art, PtDate(0), PtDate(0)); !entfaltet.Ok())
        return entfaltet;
    for (const TKostLayoutSchema::sListInfo& stelle : stellen->GetListIncl()) {
        if (stelle.nummer == 0) continue;
        // Built anew for each centre because the numbers in the formulas depend on how many
        // columns the view already has.
        std::vector<ColumnDef> gruppe = Gruppe(spalten);
        for (ColumnDef& spalte : gruppe) {
            spalte.definition.kst = stelle.nummer;
            spalte.titel = {{"", "", gruppiert ? spalte.titel[0] : "", gruppiert ? spalte.titel[1] : ""}};
        }
        PtString name = m_kreis.GetStellenBezeichnung(stelle.nummer, true, -1);
        if (name.IsEmpty()) name = m_kreis.GetStellenBezeichnung(stelle.nummer, false, -1);
        gruppe.front().titel[0] = stelle.nummer;
        gruppe.front().titel[1] = name;
        for (const ColumnDef& spalte : gruppe) AddSpalte(spalte, false);
    }
    return Status::Done;
}

std::vector<ColumnDef> Ansichtsaufbau::Gruppe(const std::vector<sSpalte>& spalten) const {
    std::vector<ColumnDef> gruppe;
    for (const sSpalte& spalte : spalten) gruppe.push_back(Spalte(spalte, spalten));
    return gruppe;
}

ColumnDef Ansichtsaufbau::Spalte(const sSpalte& spalte, const std::vector<sSpalte>& gruppe) const {
    ColumnDef neu;
    neu.vorkomma = spalte.vorkomma;
    neu.nachkomma = spalte.nachkomma;
    neu.potenz = spalte.potenz;
    neu.titel = m_calc.CalcSpUeb(spalte, -1).zeilen;
    neu.formel = Formel(spalte, gruppe);
    const bool berechnet = IsBerechnet(spalte.art);
    const std::optional<WerteDefinition> definition = Definition(ErsterOperand(spalte));
    const bool gezeigt = spalte.art != ArtLeer && spalte.art != ArtZweiteZeile;
    // A blank column keeps its place and its titles, so the numbers of the columns behind it don't
    // shift. A calculated column needs a definition for its first operand and a formula; one of
    // them alone is not enough.
    if (!gezeigt || !definition || (berechnet && neu.formel.IsEmpty())) {
        neu.art = ColumnDef::Leer;
        return neu;
    }
    neu.definition = *definition;
    // Only without a title from the scheme does the second line show the month. Columns calculated
    // from two operands have no single month to name; for ArtIstAbweichung both sides share one.
    const bool eigenerTitel =
        spalte.nurTitel || !spalte.stdTitel[0].IsEmpty() || !spalte.stdTitel[1].IsEmpty();
    if (!eigenerTitel && (!berechnet || spalte.art == ArtIstAbweichung))
        neu.titel[1] = Monatstitel(*definition);
    return neu;
}

PtString Ansichtsaufbau::Formel(const sSpalte& spalte, const std::vector<sSpalte>& gruppe) const {
    switch (spalte.art) {
    case ArtZeilenProzent:
        return "Tab / VglZ %";
    case ArtGesamtProzent:
        return "Tab / VglB %";
    case ArtDurchschnitt:
        return "Tab / DurchZ";
    default:
        if (!IsBerechnet(spalte.art)) return {};
    }
    const Operand links = ErsterOperand(spalte);
    Operand rechts = spalte.op[1];
    if (spalte.art == ArtIstAbweichung) {
        // Compares the actual value with the plan of the same amount, period and month, so only
        // the kind of value differs.
        rechts = links;
        rechts.wertart = Wertart::Plan;
    }
    const std::int32_t nummern[] = {FindOperand(links, gruppe), FindOperand(rechts, gruppe)};
    // Both operands must be shown as columns of the group. If one is not, the empty formula makes
    // Spalte return a blank column.
    if (!nummern[0] || !nummern[1]) return {};
    const PtString a = PtString("Col[") + nummern[0] + "]", b = PtString("Col[") + nummern[1] + "]";
    switch (spalte.art) {
    case ArtAddition:
        return a + " + " + b;
    case ArtSubtraktion:
        return a + " - " + b;
    case ArtMultiplikation:
        return a + " * " + b;
    case ArtDivision:
        return a + " / " + b;
    case ArtProzent:
        return a + " / " + b + " %";
    default:
        return Abweichungsformel(a, b);
    }
}

std::int32_t Ansichtsaufbau::FindOperand(const Operand& op, const std::vector<sSpalte>& gruppe) const {
    const auto zeigt = [&](const sSpalte& spalte) {
        const Operand& da = spalte.op[0];
        // Only plain value columns can be referred to, and only those that Definition accepts, as
        // others stay blank. The alternative is not compared for actual values. Of several equal
        // columns the first is taken.
        return spalte.art == ArtWert && da.wertart == op.wertart && da.betrag == op.betrag &&
               da.zeitraum == op.zeitraum && da.monat == op.monat && da.offset == op.offset &&
               (op.wertart == Wertart::Ist || AlternativeOf(da) == AlternativeOf(op)) && Definition(da);
    };
    const auto found = std::ranges::find_if(gruppe, zeigt);
    return found == gruppe.end()
               ? 0
               : m_ansicht.GetColCount() + static_cast<std::int32_t>(found - gruppe.begin());
}

std::optional<WerteDefinition> Ansichtsaufbau::Definition(const Operand& op) const {
    const bool ganzesJahr = op.zeitraum == ZeitJahr;
    const auto wertart = WuerfelcodeOf(wuerfelwertarten, op.wertart);
    const auto betrag = WuerfelcodeOf(wuerfelbetraege, op.betrag);
    // A whole year is looked up as the running year and gets month 12 further down, which makes it
    // the sum up to the last month.
    const auto* const zeit =
        std::ranges::find(wuerfelperioden, ganzesJahr ? std::int32_t{ZeitLaufendesJahr} : op.zeitraum,
                          &Wuerfelperiode::zeitraum);
    if (!wertart || !betrag || zeit == std::end(wuerfelperioden)) return std::nullopt;
    // Which year that is changes with the month of the cube.
    constexpr std::int32_t jeJahr = 12;
    // An offset of -12 stays a whole year away whatever the month, but -1 is the year before in
    // the first month and the same year later on. Such columns have no fixed definition.
    if (ganzesJahr && op.monat == MonatAuswertung && op.offset % jeJahr != 0) return std::nullopt;

    WerteDefinition definition;
    definition.periodenModus = zeit->modus;
    definition.unterModus = zeit->unterModus;
    definition.wertArt = *wertart;
    definition.betragsArt = *betrag;
    definition.planIndex = AlternativeOf(op);
    if (op.monat == MonatAuswertung && !ganzesJahr) {
        // The shift must fit into eight signed bits: 127 passes, 200 would turn into -56 and is
        // refused. An offset of 0 leaves the period as it is by default.
        if (op.offset != static_cast<std::int8_t>(op.offset)) return std::nullopt;
        if (op.offset) definition.periode = {0, op.offset, WerteDefinition::TagVersatz};
        return definition;
    }
    PtDate monat(0);
    Ref<TKostWJ> wj, dieses;
    if (!m_calc.GetDateAW(monat, op).Ok() || !m_kreis.GetKostWJAt(monat, wj.Out()).Ok() ||
        !m_kreis.GetKostWJAt(m_calc.GetDatum(), dieses.Out()).Ok()) {
        // Nothing is there, which can be asked for. So many years away there is none.
        const auto jahre = static_cast<std::int32_t>(m_kreis.AlleWJ().size());
        definition.jahrVersatz = op.offset < 0 ? -jahre : jahre;
        return definition;
    }
    // The year is stored as a distance from that of the cube: year number 7 seen from 9 gives -2.
    // The period is then a fixed number within that year.
    definition.jahrVersatz = wj->GetNummer() - dieses->GetNummer();
    definition.periode = {0, ganzesJahr ? letzterMonat : wj->PeriodeOf(monat).Nummer(), 0};
    return definition;
}

// --- a column for each month

void Ansichtsaufbau::AddMonate(const TKostWJ& wj, const WerteDefinition& definition) {
    ColumnDef spalte;
    spalte.vorkomma = 8;
    spalte.nachkomma = 0;
    spalte.titel[0] = "{Per:MM jjjj}";
    spalte.definition = definition;
    // Goes by the periods of the year itself, so a short year gets fewer columns. Only the period
    // changes from one to the next; the rest comes from the definition passed in.
    for (std::int32_t monat = 1; monat <= wj.GetAnzahlPerioden(); ++monat) {
        spalte.definition.periode = {0, monat, 0};
        AddSpalte(spalte, true);
    }
}

// Its rows say which kind of value, and whether of the month or up to it.
Status Ansichtsaufbau::Prognosespalten() {
    Ref<TKostWJ> wj;
    if (const Status found = m_kreis.GetKostWJAt(m_calc.GetDatum(), wj.Out()); !found.Ok()) return found;
    WerteDefinition definition;
    definition.betragsArt = 1;
    definition.unterModus = 4;
    definition.planIndex = m_alternative;
    AddMonate(*wj, definition);
    return Status::Done;
}

Status Ansichtsaufbau::Jahresspalten() {
    const bool isPlan = m_art == Planungsdokument;
    const std::int32_t davor = Zahl("anzahlvorjahr"), danach = isPlan ? Zahl("anzahlplanjahr") : 0;
    // With two years before and one after, the range is -2 to 1. "ohneaktjahr" starts it at 1,
    // which drops the earlier years too; without years after it has no effect.
    const std::int32_t erstes = danach && Zahl("ohneaktjahr") ? 1 : -davor;
    Ref<TKostWJ> dieses;
    if (const Status found = m_kreis.GetKostWJAt(m_calc.GetDatum(), dieses.Out()); !found.Ok()) return found;
    // Only years that exist get columns, in the order of the list; gaps in the range are passed
    // over.
    for (const Ref<TKostWJ>& wj : m_kreis.AlleWJ()) {
        const std::int32_t versatz = wj->GetNummer() - dieses->GetNummer();
        if (versatz >= erstes && versatz <= danach) AddJahr(*wj, versatz);
    }
    return Status::Done;
}

void Ansichtsaufbau::AddJahr(const TKostWJ& wj, std::int32_t versatz) {
    const bool isPlan = m_art == Planungsdokument;
    WerteDefinition definition;
    definition.periodenModus = 0;
    definition.unterModus = 4;
    definition.betragsArt = 1;
    definition.wertArt = static_cast<std::int32_t>(isPlan ? AddWertart::Plan : AddWertart::Ist);
    definition.planIndex = m_alternative;
    definition.jahrVersatz = versatz;
    AddMonate(wj, definition);

    // Starts as date 0 because the result of the query is not looked at.
    PtDate prognose(0);
    (void)m_kreis.GetProject()->GetPrognoseDatum(prognose);
    ColumnDef gesamt;
    gesamt.vorkomma = 8;
    gesamt.nachkomma = 0;
    gesamt.titel[0] = "Gesamt";
    gesamt.definition = definition;
    gesamt.definition.periodenModus = 2;
    // The total of actual values ends with the forecast month in the year that holds it, while a
    // plan runs to month 12.
    gesamt.definition.periode = {0, isPlan ? letzterMonat : LetzterIstmonat(wj, prognose), 0};
    // Unlike the months, the total is kept out of the graphic.
    AddSpalte(gesamt, false);
}

// The months are those of the preview itself.
Status Ansichtsaufbau::Liquidspalten() {
    if (!TControlInterface::DarfLiquid(m_kreis)) return Status::Failed;
    // The function handed to the source owns a copy, so it does not depend on the settings of the
    // view staying as they are.
    const auto wunsch = std::shared_ptr<QZXMLItem>(m_wunsch ? m_wunsch->Clone() : nullptr);
    m_quelle.SetLiquidansicht([wunsch](TKostLiquidReportDescr& vorschau) {
        (void)vorschau.SetPrintMod(vxPrintMod::ReportFile);
        // Whoever has settings names all sums that are to show their lines.
        const bool ohneWunsch = !wunsch;
        vorschau.SetJKOptions(false, false, ohneWunsch, ohneWunsch, ohneWunsch);
        (void)vorschau.FillReportByXML(wunsch.get());
    });
    // Fetched only after the setup function is in place. The number of its value columns then
    // decides how many months the view gets.
    TKostLiquidReportDescr* const vorschau = m_quelle.GetLiquidRep(m_alternative);
    if (!vorschau) return Status::Failed;

    ColumnDef spalte;
    spalte.vorkomma = 8;
    spalte.nachkomma = 0;
    spalte.titel[0] = "{Per:MM jjjj}";
    spalte.definition.periodenModus = liquidmodus;
    spalte.definition.unterModus = liquidUnterModus;
    spalte.definition.betragsArt = 1;
    spalte.definition.planIndex = m_alternative;
    for (std::int32_t monat = 1; monat <= vorschau->AnzahlWertspalten(); ++monat) {
        spalte.definition.periode = {0, monat, 0};
        AddSpalte(spalte, false);
    }
    return Status::Done;
}

// --- the cost centre of rows without

void Ansichtsaufbau::WaehleStelle() const {
    const std::int32_t nr = m_kreis.GetKostKreisNr();
    KontoNummer gewaehlte;
    std::int32_t kreis = 0;
    // Read before the end of the method overwrites it; the choice made so far has the first claim.
    m_ansicht.GetDefaultKSt(gewaehlte, kreis);

    std::uint32_t gesamt = 0, zuletzt = 0, zeile = 0;
    std::int32_t trend = 0, zweiter = 0;
    if (!m_kreis.GetGesamtKSt(gesamt).Ok()) gesamt = 0;
    if (m_art == Kostenstellenliste) m_kreis.GetDefaultNrListeKSt(zuletzt);
    if (m_art == Prognosebericht) m_kreis.GetDefaultNrPrognose(zuletzt, zeile, trend, zweiter);
    if (m_art == Istwertedokument || m_art == Liquiditaetsvorschau)
        m_kreis.GetDefaultNrMonate(zuletzt, zeile);

    // In order of preference: the view's own choice if it belongs to this Kostkreis, the total,
    // the one used last for this kind of report, then the centres as listed. Sources without an
    // answer put in 0.
    std::vector<std::uint32_t> moegliche{kreis == nr ? gewaehlte.ToUInt32() : 0, gesamt, zuletzt};
    for (const auto& stelle : m_kreis.GetStellenVerwaltung()->Alle())
        moegliche.push_back(stelle->GetNummer());
    const auto found = std::ranges::find_if(moegliche, [this](std::uint32_t nummer) {
        Ref<TKostStelle> stelle;
        // Skips the zeros and numbers that no longer lead to a cost centre. For 0, 100, 250 with
        // no centre 100, it takes 250.
        return nummer && m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok();
    });
    // Without a usable centre the view gets -1, together with the number of this Kostkreis.
    m_ansicht.SetDefaultKSt(found == moegliche.end() ? KontoNummer(-1) : KontoNummer(*found), nr);
}

} // namespace zerna
