/*
 * Builds the forms in which a year's actual, plan or statistical values are entered month by
 * month, either for one cost centre with its rows as lines or for one row with its cost centres as
 * lines. The report type picks both the kind of value and the direction, and nearly all methods
 * branch on these two. BereiteVor finds the year and its columns, BeginneZeilen loads the values
 * and counts the blocks, and BaueWeiter makes one block per step. An entry goes through
 * SetRowColWert, which checks it, writes it, and reads and calculates the line again. The year in
 * m_wj is shared by these steps, so BereiteVor has to succeed before them.
 */
#include "reports/schnellerfassung.h"

#include "erfassungsart.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtseinstellungen.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

using namespace reports;

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using sSpalte = TKostSpaltenSchema::sSpalte;

// reihe is the attribute a row must have to take values, and BaueReihe skips others. zeilen is the
// scheme used if no other one names the rows, and spalten the number of the built-in month
// columns.
constexpr Eingabeart ist{.name = "Ist",
                         .werte = "Istwerte",
                         .reihe = TKostZeile::Kostenart,
                         .zeilen = TKostLayoutSchema::NurKostenarten,
                         .spalten = 1100};
constexpr Eingabeart plan{.name = "Plan",
                          .werte = "Planwerte",
                          .reihe = TKostZeile::Kostenart,
                          .zeilen = TKostLayoutSchema::NurKostenarten,
                          .spalten = 1104};
// The carry-forward puts a column in front of the months, which shifts their index by one; MonatOf
// takes that back.
constexpr Eingabeart statistik{.name = "Statistikwerte",
                               .werte = "Statistikwerte",
                               .reihe = TKostZeile::Statistik,
                               .zeilen = TKostLayoutSchema::Statistikzeilen,
                               .spalten = 1105,
                               .mitVortrag = true};

// linien says what the lines within a block are, and schema is the setting for the scheme that
// picks them. Blocks per cost centre therefore store a scheme of rows, and blocks per row one of
// cost centres.
constexpr Richtung jeStelle{.name = "KSt",
                            .linien = TKostLayoutSchema::Zeilen,
                            .schema = "koaschema",
                            .auswahl = reportdefs::EinstellungKostenstelle};
constexpr Richtung jeKostenart{.name = "KoA",
                               .linien = TKostLayoutSchema::Stellen,
                               .schema = "kstschema",
                               .auswahl = reportdefs::EinstellungKostenart,
                               .mitNummern = true};

// The reference must not be null, so callers first make sure that the object was found or chosen.
template<class T> PtString NummerUndName(const Ref<T>& objekt, std::int32_t sprache) {
    return PtString(objekt->GetNummer()) + " " + objekt->GetBezeichnung(sprache);
}

} // namespace

// berichtsart has to be one of the types in the table. The result refers to a static table and so
// stays valid.
const Erfassungsart& Erfassungsart::Of(std::int32_t berichtsart) {
    static constexpr std::pair<Berichtsart, Erfassungsart> arten[] = {
        {SchnellerfassungKStIst, {ist, jeStelle}},
        {SchnellerfassungKoAIst, {ist, jeKostenart}},
        {SchnellerfassungKStPlan, {plan, jeStelle}},
        {SchnellerfassungKoAPlan, {plan, jeKostenart}},
        {SchnellerfassungKStStatistik, {statistik, jeStelle}},
        {SchnellerfassungKoAStatistik, {statistik, jeKostenart}},
    };
    return std::ranges::find(arten, berichtsart, [](const auto& art) { return art.first; })->second;
}

// m_alle holds the fallback schemes, rows first and cost centres second. Quelle uses the scheme
// type as index, so this order has to match the values of Zeilen and Stellen.
TKostReportSchnellerfassung::TKostReportSchnellerfassung(TKostKreis& kreis, TKostAuswertung* auswertung,
                                                         const PtDate& datum, std::int32_t simulation,
                                                         std::int32_t berichtsart)
    : TKostFlexReportDescr(kreis, auswertung, datum, simulation, berichtsart)
    , m_art(Erfassungsart::Of(berichtsart))
    , m_alle{MakeRef<TKostLayoutSchema>(m_art.eingabe.zeilen, TKostLayoutSchema::Zeilen, kreis),
             MakeRef<TKostLayoutSchema>(TKostLayoutSchema::AlleStellen, TKostLayoutSchema::Stellen, kreis)} {
    SetShowNumbers(m_art.richtung.mitNummern);
    SetNoEmptyLines(false); // they wait for values
}

// --- what it consists of

const TKostLayoutSchema* TKostReportSchnellerfassung::Quelle(const TKostLayoutSchema* derDefinition,
                                                             std::int32_t typ) const {
    // The user's own scheme wins if it is of the wanted type, then the definition's, then the one
    // with everything. There is thus always a scheme, and callers use the result without a test
    // for null.
    if (m_layout && m_layout->GetType() == typ) return m_layout.Get();
    return derDefinition ? derDefinition : m_alle[static_cast<std::size_t>(typ)].Get();
}

// Returns a copy that the caller owns, and only for schemes numbered below the built-in ones. For
// a built-in scheme out is null and the status Failed, which SchreibeEinstellungen turns into a 0.
Status TKostReportSchnellerfassung::GetLayout(TKostLayoutSchema*& out) const {
    const bool zeilen = m_art.richtung.linien == TKostLayoutSchema::Zeilen;
    const TKostLayoutSchema& schema = zeilen ? *Zeilenquelle() : *Stellenquelle();
    out = schema.GetNummer() < TKostLayoutSchema::ErstesEingebautes ? schema.Kopie().Release() : nullptr;
    return out ? Status::Done : Status::Failed;
}

Status TKostReportSchnellerfassung::BereiteVor() {
    // Without a business year there are no months to enter, so the report stops here.
    if (!m_kreis.GetKostWJAt(m_calc.GetDatum(), m_wj.Out()).Ok()) return Status::Failed;
    // The report counts its months from the beginning of the year, whatever day it was opened for.
    m_calc.SetDatum(m_wj->GetBeginn());
    // Values are shown as they are entered: in home currency, with the sign of their row.
    m_calc.SetKurs(1);
    m_calc.SetIgnoreVorzUmkehr(false);
    m_monate = Monatsspalten();
    return Status::Done;
}

// The definition's scheme says whether numbers are shown. Its columns give way to those that take values.
Ref<TKostSpaltenSchema> TKostReportSchnellerfassung::Monatsspalten() const {
    constexpr std::uint16_t alleStellen = 15; // what was entered comes back as it was
    const TKostSpaltenSchema* const vorlage = TKostFlexReportDescr::Spaltenquelle();
    Ref<TKostSpaltenSchema> schema =
        vorlage ? vorlage->Kopie() : MakeRef<TKostSpaltenSchema>(m_art.eingabe.spalten, 0);
    while (!schema->Spalten().empty()) (void)schema->RemoveSpalte(0);
    // The built-in columns match the number of periods, so a short year gets fewer months. Each is
    // copied and adjusted before it goes into the scheme, and the built-in ones remain unchanged.
    for (sSpalte spalte : EingebauteSpalten(m_art.eingabe.spalten, m_wj->GetAnzahlPerioden())) {
        spalte.nachkomma = alleStellen;
        spalte.op[0].wertart = IsIst() ? Wertart::Ist : Wertart::Plan;
        if (m_mengen) spalte.op[0].betrag = BetragMenge;
        schema->AddSpalte() = spalte;
    }
    return schema;
}

Status TKostReportSchnellerfassung::BaueSpalten() {
    // Without a carry-forward the columns are right as they are.
    if (!m_art.eingabe.mitVortrag) return Status::Done;
    // What the year opens with is all up to its first month without that month. The first year has one, too.
    Wertspalte& vortrag = m_spalten.front();
    sSpalte spalte = vortrag.bereit->spalte;
    spalte.art = ArtSubtraktion;
    spalte.op[0].offset = 0;
    // The second operand is copied after the offset is set, so both ask for the same month and
    // kind of value and differ in their period alone. If 500 have come together up to January and
    // January itself has 120, the carry-forward is 500 - 120 = 380.
    spalte.op[1] = spalte.op[0];
    spalte.op[1].zeitraum = ZeitMonat;
    // The column was changed after it had been prepared, so it has to be prepared again.
    vortrag.bereit = Bereite(spalte);
    vortrag.ueberschrift.zeilen[0] = Uebersetzt("Vortrag");
    return Status::Done;
}

// The number of the row or cost centre that the form is for, or 0 if none is chosen. Other methods
// also use it as a yes or no: a form without a selection takes no entries.
std::uint32_t TKostReportSchnellerfassung::Auswahl() const {
    if (m_art.richtung.IsJeKostenart()) return m_zeile ? m_zeile->GetNummer() : 0;
    return m_stelle ? m_stelle->GetNummer() : 0;
}

// Returns how many steps BaueWeiter will get, one per block. The values are loaded first because
// the lines are calculated from them while being built.
std::int32_t TKostReportSchnellerfassung::BeginneZeilen() {
    LiesAlle();
    m_seiteJeGruppe = Auswahl() || !m_kreis.IsChPgAusw();
    if (!Auswahl() && m_spaltenschema->IsWaechter()) return 0; // nothing has values in an empty form
    return static_cast<std::int32_t>(m_art.richtung.IsJeKostenart() ? Reihen().size() : Stellen().size());
}

void TKostReportSchnellerfassung::BaueWeiter(std::int32_t schritt) {
    const auto index = static_cast<std::size_t>(schritt);
    if (!m_zeilen.empty()) AddZeile(); // parts two blocks
    // The head is the row or cost centre of the block, and the lines run over the other of the
    // two.
    if (m_art.richtung.IsJeKostenart()) {
        AddReihenkopf(Reihen()[index]).seite = Zeile::Gruppenkopf;
        for (const sListInfo& stelle : Stellen()) BaueStelle(stelle, Reihen()[index].nummer);
    } else {
        AddStelle(Stellen()[index]).seite = Zeile::Gruppenkopf;
        for (const sListInfo& reihe : Reihen()) BaueReihe(reihe, Stellen()[index].nummer);
    }
}

void TKostReportSchnellerfassung::BaueReihe(const sListInfo& reihe, std::uint32_t kst) {
    Ref<TKostZeile> zeile;
    // Sums, texts and rows of another kind take no entries and get no line, and neither does a row
    // that can't be found.
    if (reihe.attribut != m_art.eingabe.reihe ||
        !m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(reihe.nummer)).Ok())
        return;
    Zeile& linie = AddReihe(reihe);
    // The notes are bits in merkmal. The sign reversal is also shown as a star after the name,
    // since what is entered there counts with the opposite sign.
    linie.merkmal = Hinweise(*zeile, kst);
    if (linie.merkmal & Umkehr) linie.bezeichnung = linie.GetBezeichnung() + "*";
    Fuelle(linie, kst, reihe.nummer);
    AddSeitenwechsel(reihe);
}

// Areas have no values of their own, so they get no line to enter any.
void TKostReportSchnellerfassung::BaueStelle(const sListInfo& stelle, std::uint32_t reihe) {
    if (!stelle.IsBereich()) Fuelle(AddStelle(stelle), stelle.nummer, reihe);
}

void TKostReportSchnellerfassung::Fuelle(Zeile& zeile, std::uint32_t kst, std::uint32_t reihe) {
    // In a form without a selection both numbers stay 0. The line then has no address, and
    // SetRowColWert turns it down.
    zeile.kst = Auswahl() ? kst : 0;
    zeile.zeile = Auswahl() ? reihe : 0;
    CalcLine(zeile);
}

std::int32_t TKostReportSchnellerfassung::Hinweise(const TKostZeile& reihe, std::uint32_t kst) const {
    std::int32_t hinweise = reihe.GetVorzUmkehr() ? Umkehr : 0;
    const auto* const kostenart = dynamic_cast<const TKostArt*>(&reihe);
    // The further notes concern planning per cost centre alone, so other forms report just the
    // sign reversal. The bits combine: a reversed row planned in percent has both Umkehr and
    // InProzent.
    if (m_nTyp != SchnellerfassungKStPlan || !kostenart) return hinweise;
    if (kostenart->GetPlaneingabeWaehrung()) hinweise |= InWaehrung;
    if (kostenart->IsProzPlanung()) hinweise |= InProzent;
    if (HatDetailplan(reihe.GetNummer(), kst)) hinweise |= MitDetailplan;
    return hinweise;
}

// --- entering

std::int32_t TKostReportSchnellerfassung::MonatOf(std::int32_t wertspalte) const {
    // With a carry-forward 1 is subtracted: column 0 becomes -1, column 1 the first month 0, and
    // in a year of 12 periods column 13 becomes 12, the total. Without it, column and month are
    // the same.
    return wertspalte - m_art.eingabe.mitVortrag;
}

// Months count from 0, so the number of periods is the first index after the last month. The
// carry-forward at -1 is no total.
bool TKostReportSchnellerfassung::IsSumme(std::int32_t monat) const {
    return monat >= m_wj->GetAnzahlPerioden();
}

// A carry-forward is open as long as the first month is.
TPeriode TKostReportSchnellerfassung::Periode(std::int32_t monat) const {
    // Periods count from 1. Both -1 and 0 give period 1, and 11 gives period 12.
    return {std::max(monat, 0) + 1, m_wj->GetBeginn(), m_wj->GetEnde()};
}

// Actual values follow the rules for posting, others those for planning. melden asks for a message
// on refusal: a single entry wants one, while LeereJahr just skips closed months.
bool TKostReportSchnellerfassung::IsOffen(std::int32_t monat, bool melden) const {
    const TPeriode periode = Periode(monat);
    return IsIst() ? m_wj->IsErlaubteBuchungsPeriode(periode, melden)
                   : m_wj->IsErlaubtePlanungsPeriode(periode, melden);
}

bool TKostReportSchnellerfassung::NimmtWerte(std::uint32_t kst, std::int32_t monat, bool melden) const {
    Ref<TKostStelle> stelle;
    // A cost centre that is missing or may not be seen is refused without a message, even if
    // melden is set.
    if (!m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() || !DarfSehen(*stelle))
        return false;
    // Settlement blocks actual values only, and up to a certain period, so the answer can change
    // from month to month. For other values the period isn't formed at all, which matters for a
    // total, whose index lies beyond the last month.
    const bool abgerechnet = IsIst() && stelle->IsAbgerechnetPer(Periode(monat).Datum());
    if (!stelle->IsBereich() && !abgerechnet) return true;
    if (melden)
        GetMessageQueue().Error() << (abgerechnet ? "Abgerechnete Kostenstellen können nicht bebucht werden: "
                                                  : "Bereiche haben keine eigenen Werte: ")
                                  << NummerUndName(stelle, m_sprache);
    return false;
}

bool TKostReportSchnellerfassung::HatVortrag(std::uint32_t kst) const {
    Ref<TKostStelle> stelle;
    return m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() &&
           (stelle->IsBereich() || stelle->IsVortrag());
}

bool TKostReportSchnellerfassung::NimmtEingabe(const Zeile& zeile, std::int32_t monat) const {
    // Refused for cost centres that carry nothing forward, as a value entered here would belong to
    // none of the year's months.
    if (monat < 0 && !HatVortrag(zeile.kst)) {
        GetMessageQueue().Error() << "Die Werte der Kostenstelle " << zeile.kst
                                  << " werden nicht vorgetragen.";
        return false;
    }
    if (IsSumme(monat) && IsIst()) {
        GetMessageQueue().Error() << "Die Summe folgt aus den Monaten.";
        return false;
    }
    // A total isn't one month that could be open or closed, so that test is skipped for it. The
    // cost centre is still checked. A carry-forward goes through the test with the first month's
    // period.
    return (IsSumme(monat) || IsOffen(monat, true)) && NimmtWerte(zeile.kst, monat, true);
}

Status TKostReportSchnellerfassung::SetRowColWert(std::int32_t row, std::int32_t col, double wert) {
    Ref<Zeile> zeile;
    // row counts from 0 but GetLineAt from 1, hence the added 1. Lines without an address, such as
    // heads and separators, are turned down here.
    if (row < 0 || col < 0 || col >= AnzahlWertspalten() || !GetLineAt(zeile.Out(), row + 1, false).Ok() ||
        !zeile->HatAdresse())
        return Status::Failed;
    const std::int32_t monat = MonatOf(col);
    const Zeile::Zelle& zelle = zeile->Zellen()[static_cast<std::size_t>(col)];
    // An unchanged value isn't written and gives Failed. A cell that can't be calculated counts as
    // new whatever number it holds, so that even an equal value can be entered there.
    const bool isNeu = zelle.IsNichtBerechenbar() || zelle.wert != wert;
    const Status entered =
        isNeu && NimmtEingabe(*zeile, monat) ? Schreibe(*zeile, monat, wert) : Status(Status::Failed);
    // Done after a refusal, too: the line goes back to what is stored, and after a success its
    // total follows the new value.
    LiesLinie(*zeile);
    CalcLine(*zeile);
    return entered;
}

Status TKostReportSchnellerfassung::GetRowColWert(std::int32_t row, std::int32_t col, double& wert) {
    // Set before the checks, so that the caller gets 0 on failure.
    wert = 0;
    Ref<Zeile> zeile;
    if (row < 0 || col < 0 || col >= AnzahlWertspalten() || !GetLineAt(zeile.Out(), row + 1, false).Ok())
        return Status::Failed;
    wert = zeile->Zellen()[static_cast<std::size_t>(col)].wert;
    return Status::Done;
}

// Clears the open months within one unit of work. Being stopped or failing in a month returns
// before the commit. If the first 3 of 12 periods are closed, the other 9 are cleared; if no month
// is open, the result is Failed and nothing is committed.
Status TKostReportSchnellerfassung::LeereJahr(std::uint32_t nummer) {
    UnitOfWork unit(m_wj->GetRecord()->Base());
    TProgress progress(PtString(m_art.eingabe.werte) + " löschen...", m_wj->GetAnzahlPerioden(), 0);
    Status cleared = Status::Failed; // where no month is open
    for (std::int32_t monat = 0; !IsSumme(monat); ++monat) {
        if (!progress.Step()) return Status::Stopped;
        // Per row, nummer is the number of a row, so there is no single cost centre to be checked
        // here.
        const bool nimmtWerte = m_art.richtung.IsJeKostenart() || NimmtWerte(nummer, monat, false);
        if (!nimmtWerte || !IsOffen(monat, false)) continue;
        cleared = LeereMonat(nummer, monat);
        if (!cleared.Ok()) return cleared;
    }
    return cleared.Ok() ? unit.Commit() : cleared;
}

Status TKostReportSchnellerfassung::DeleteAllWerteWJ(std::uint32_t nummer) {
    // Needs a year found by BereiteVor and, for a form per cost centre, one that the user may see.
    if (!m_wj || (!m_art.richtung.IsJeKostenart() && !SichtbareStelle(nummer))) return Status::Failed;
    const Status cleared = LeereJahr(nummer);
    // The values are loaded and the lines calculated again whatever the outcome, so that the form
    // shows what is stored.
    LiesAlle();
    (void)CalcSum(0);
    return cleared;
}

Status TKostReportSchnellerfassung::CalcSum(std::int32_t index) {
    if (index < 0 || index >= GetRowCount()) return Status::Failed;
    for (std::int32_t i = index; i < (index ? index + 1 : GetRowCount()); ++i)
        CalcLine(*m_zeilen[static_cast<std::size_t>(i)]);
    return Status::Done;
}

// --- how it is shown

std::int32_t TKostReportSchnellerfassung::ShowInfoCol() {
    // This is the one form in which Hinweise sets more than the sign reversal.
    return m_nTyp == SchnellerfassungKStPlan;
}

std::int32_t TKostReportSchnellerfassung::HasActionHead(std::int32_t aktion, std::int32_t bereich,
                                                        std::int32_t art, bool gesperrt) {
    if (bereich != 0) return 0;
    return m_art.richtung.IsJeKostenart() ? aktion == 4 : IsStellenaktion(aktion, art, gesperrt);
}

std::span<const TKostFlexReportDescr::Textspalte> TKostReportSchnellerfassung::Textspalten() const {
    // The table is static because the returned span refers to it beyond this call.
    static constexpr Textspalte jeKostenart[] = {{Textspalte::Nummer, 9}, {Textspalte::Bezeichnung, 25}};
    if (m_art.richtung.IsJeKostenart() && GetShowNumbers()) return jeKostenart;
    return TKostFlexReportDescr::Textspalten();
}

// Whole amounts in print, so that a year fits on a page.
void TKostReportSchnellerfassung::GetSpaltenFormat(std::int32_t col, std::int32_t& breite,
                                                   std::int32_t& dezimalen, std::int32_t& stil) {
    // The base class sets the format of all columns. Below, width and decimals are replaced for
    // value columns alone, so text columns keep theirs.
    TKostFlexReportDescr::GetSpaltenFormat(col, breite, dezimalen, stil);
    if (col < GetAnzahlTextSpalten() || col >= GetAnzahlSpalten()) return;
    const bool gedruckt = m_druck == vxPrintMod::Print;
    breite = gedruckt ? 8 : 15;
    dezimalen = gedruckt ? 0 : 2;
}

PtString TKostReportSchnellerfassung::GetStdReportName(std::int32_t sprache) {
    // The two parts are translated separately and joined by a hyphen, as in
    // "Ist-Schnellerfassung".
    TKostProjectImp& projekt = *m_kreis.GetProject();
    return projekt.GetTranslation(m_art.eingabe.name, sprache) + "-" +
           projekt.GetTranslation("Schnellerfassung", sprache);
}

PtString TKostReportSchnellerfassung::GetBezeichnung() {
    const PtString name = GetStdReportName(m_sprache);
    // Beyond this line a row or cost centre is chosen, so the reference used below isn't null. The
    // result reads like "Plan-Schnellerfassung für KSt 100 Vertrieb".
    if (!Auswahl()) return name;
    return name + " " + Uebersetzt("für") + " " + Uebersetzt(m_art.richtung.name) + " " +
           (m_art.richtung.IsJeKostenart() ? NummerUndName(m_zeile, m_sprache)
                                           : NummerUndName(m_stelle, m_sprache));
}

// --- settings

void TKostReportSchnellerfassung::ReadEinstellungen(const QZXMLTree& einstellungen) {
    // Both keys depend on the direction, so forms per cost centre and per row keep separate
    // settings. A missing entry reads as 0, which means no scheme or no selection.
    const std::int32_t schema = einstellungen.GetInt(m_art.richtung.schema, 0),
                       auswahl = einstellungen.GetInt(m_art.richtung.auswahl, 0);
    if (schema > 0)
        (void)TKostLayoutSchemen(m_kreis, m_art.richtung.linien)
            .Get(static_cast<std::uint32_t>(schema), m_layout.Out());
    if (auswahl <= 0) return;
    if (m_art.richtung.IsJeKostenart())
        (void)m_kreis.GetZeile(m_zeile.Out(), auswahl);
    else
        m_stelle = SichtbareStelle(static_cast<std::uint32_t>(auswahl));
}

void TKostReportSchnellerfassung::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    // schema stays null for a built-in scheme, and 0 is then written, which ReadEinstellungen
    // passes over. The selection is written only if there is one.
    Ref<TKostLayoutSchema> schema;
    (void)GetLayout(schema.Out());
    einstellungen.AddItem(m_art.richtung.schema, schema ? schema->GetNummer() : 0);
    if (Auswahl()) einstellungen.AddItem(m_art.richtung.auswahl, Auswahl());
}

Status TKostReportSchnellerfassung::FillReportByXML(const QZXMLItem* wunsch) {
    const Status filled = TKostFlexReportDescr::FillReportByXML(wunsch);
    // The user's scheme has to go before the sources are asked below, because Quelle would prefer
    // it to the one in the document.
    m_layout.Clear();
    m_zeile.Clear();
    m_stelle.Clear();
    const bool jeKostenart = m_art.richtung.IsJeKostenart();
    // The form is for the first row or cost centre that the document names. The scheme is expanded
    // on a copy to find it, which leaves the source untouched. If expanding fails, the selection
    // stays empty and that status is returned.
    const Ref<TKostLayoutSchema> schema = (jeKostenart ? Zeilenquelle() : Stellenquelle())->Kopie();
    const Status expanded = schema->Initialize(m_nTyp, m_calc.GetDatum(), m_calc.GetDatum());
    if (!expanded.Ok()) return expanded;
    if (!jeKostenart)
        (void)m_kreis.GetStelle(m_stelle.Out(), static_cast<std::int32_t>(schema->GetErsteStelle()));
    else if (!schema->GetListIncl().empty())
        (void)m_kreis.GetZeile(m_zeile.Out(), static_cast<std::int32_t>(schema->GetListIncl()[0].nummer));
    return filled;
}

} // namespace zerna
