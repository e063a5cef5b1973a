/*
 * Turns an evaluation, which brings schemes for columns, rows and cost centres, into report lines
 * that callers fetch one by one. Init copies and expands the schemes, makes the columns and then
 * builds just far enough for the first line; BaueWeiter adds later lines step by step when BaueBis
 * or Zeilen needs them. CalcLine fills in the figures through the shared calculator m_calc, so a
 * line can exist before it has values. A failed read empties the whole report and stays in
 * m_lesefehler until the next Init. Settings and XML requests choose evaluation, cost centre and
 * row scheme beforehand.
 */
#include "reportdefs/flexreport.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/monatjahr.h"
#include "fwcore/qzmanager.h"
#include "fwcore/waehrung.h"
#include "fwcore/xmltree.h"
#include "objectdb/readfailure.h"
#include "project/kostkreis.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtseinstellungen.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using sSpalte = TKostSpaltenSchema::sSpalte;
using Zelle = TKostFlexReportLine::Zelle;

constexpr std::int32_t sichtbareSchritte = 60;

// In headings of a limited width.
PtString Gekuerzt(const PtString& text, std::int32_t breite) {
    // The result is at most breite - 1 characters long. With a breite of 28, a text of 27 stays
    // whole, while one of 28 is cut to 26 and gets a full stop. A cut that already ends in a full
    // stop gets no second one. Below 2 there is no room to shorten, so the text comes back
    // unchanged.
    if (breite < 2 || text.Length() < breite) return text;
    const PtString kurz = text.Left(breite - 2);
    return kurz.EndsWith(".") ? kurz : kurz + ".";
}

std::int32_t Zellstatus(const Zellwert& zelle) {
    switch (zelle.art) {
    case Zellwert::Nichts:
        return Zelle::OhneWert;
    case Zellwert::Prozent:
        return Zelle::Prozent;
    case Zellwert::NichtBerechenbar:
        return Zelle::NichtBerechenbar;
    default:
        return 0;
    }
}

} // namespace

// A report type without a hostspalte of its own starts with 0. Language and currency are only
// defaults here, taken from the workstation and the project; SetSprache and SetWaehrung replace
// them.
TKostFlexReportDescr::TKostFlexReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung,
                                           const PtDate& datum, std::int32_t simulation,
                                           std::int32_t berichtsart)
    : m_kreis(kreis)
    , m_calc(kreis, datum)
    , m_auswertung(Ref<TKostAuswertung>::Hold(auswertung))
    , m_simulation(simulation)
    , m_hostspalte(MerkmaleOf(berichtsart).hostspalte.value_or(0))
    , m_ohneLeere(kreis.IsNoemptyLines())
    , m_kommentare(kreis, m_calc) {
    m_nTyp = berichtsart;
    if (QZManager* const manager = GetCurrentQZManager()) m_sprache = manager->Arbeitsplatz().GetSprache();
    Ref<TWaehrung> waehrung;
    (void)kreis.GetProject()->GetWaehrung(waehrung.Out());
    if (waehrung) m_waehrung = waehrung->GetHauswaehrung(); // null for a currency without rates
}

TKostFlexReportDescr::~TKostFlexReportDescr() {
    // Lines handed out by Reiche or GetLineAt are counted references and can outlive the report,
    // so they have to be told that it is gone.
    Leere();
}

void TKostFlexReportDescr::SetAuswertung(TKostAuswertung* auswertung) {
    // A null argument keeps the present evaluation; whoever wants to remove it has to clear
    // m_auswertung directly.
    if (auswertung) m_auswertung = Ref<TKostAuswertung>::Hold(auswertung);
}

void TKostFlexReportDescr::SetSprache(std::int32_t sprache) {
    // The language is also written to the workstation, so the change reaches beyond this report.
    m_sprache = sprache;
    if (QZManager* const manager = GetCurrentQZManager()) manager->Arbeitsplatz().SetSprache(sprache);
}

void TKostFlexReportDescr::SetWaehrung(const Key& waehrung, double kurs) {
    // Cells that are already filled are not touched; they take the new rate only when they are
    // calculated again.
    m_waehrung = waehrung;
    m_calc.SetKurs(kurs);
}

PtString TKostFlexReportDescr::Uebersetzt(const char* text) const {
    return m_kreis.GetProject()->GetTranslation(text, m_sprache);
}

std::pair<PtString, PtString> TKostFlexReportDescr::Monatskopf(const PtDate& datum) const {
    // Expects the formatted date to end in one separator and the year. From nine characters with a
    // year of four, the first four remain as the month.
    const PtString monat = StrmFmt(datum, m_sprache == 0 ? 42 : 11).Text(), jahr = datum.m_sJahr;
    return {monat.Left(monat.Length() - jahr.Length() - 1), jahr};
}

PtString TKostFlexReportDescr::MitMonat(const PtString& was) const {
    const PtDate& datum = m_calc.GetDatum();
    return was + " " + Uebersetzt("per") + " " + datum.m_bMonat + "." + datum.m_sJahr;
}

// --- building

void TKostFlexReportDescr::Leere() {
    // Lines are told to leave before the list lets go of them, because callers may still hold
    // some. m_lesefehler is left alone on purpose: IsGelesen empties the report and still has to
    // report the error afterwards. Only Init resets it.
    for (const Ref<Zeile>& zeile : m_zeilen) zeile->LeaveReport();
    m_zeilen.clear();
    m_spalten.clear();
    m_kommentare.Vergiss();
    m_salden.reset();
    m_reihen.clear();
    m_letzteReihe = nullptr;
    m_offenerBereich = false;
    m_begonnen = false;
    m_schritte = m_schritt = 0;
    m_stelleImBericht = -1;
    m_grafikAb = 0;
    m_zweiterTitel = {};
}

const TKostLayoutSchema* TKostFlexReportDescr::Zeilenquelle() const {
    return m_auswertung ? m_auswertung->Zeilen() : nullptr;
}
const TKostLayoutSchema* TKostFlexReportDescr::Stellenquelle() const {
    return m_auswertung ? m_auswertung->Stellen() : nullptr;
}
const TKostSpaltenSchema* TKostFlexReportDescr::Spaltenquelle() const {
    // Columns set for this report take precedence over those of the evaluation. The result is null
    // when there are neither.
    return m_eigeneSpalten ? m_eigeneSpalten.Get() : m_auswertung ? m_auswertung->Spalten() : nullptr;
}

namespace {

// Somebody may have deleted them while the report was open.
Status PruefeStelle(TKostKreis& kreis, const TKostStelle& gewaehlte) {
    // Fetched again by number, since the object held by the report would still exist after a
    // deletion. A cost centre that still exists must also pass the check of the user's rights.
    Ref<TKostStelle> stelle;
    if (kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(gewaehlte.GetNummer())).Ok())
        return PruefeSicht(*kreis.GetMandantBase(), gewaehlte);
    GetMessageQueue().Error() << "Die Kostenstelle " << gewaehlte.GetNummer() << " gibt es nicht mehr.";
    return Status::Failed;
}
Status PruefeZeile(TKostKreis& kreis, const TKostZeile& gewaehlte) {
    Ref<TKostZeile> zeile;
    const Status found = kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(gewaehlte.GetNummer()));
    if (found.Ok()) return found;
    GetMessageQueue().Error() << "Die Zeile " << gewaehlte.GetNummer() << " gibt es nicht mehr.";
    return Status::Failed;
}

} // namespace

Status TKostFlexReportDescr::EntfalteQuellen() {
    const TKostSpaltenSchema* const spalten = Spaltenquelle();
    const TKostLayoutSchema *const zeilen = Zeilenquelle(), *const stellen = Stellenquelle();
    // Everything below works on copies, so neither the expansion nor the two decimals of m_mitCent
    // change the schemes that the evaluation holds.
    m_spaltenschema = spalten ? spalten->Kopie() : nullptr;
    m_zeilenschema = zeilen ? zeilen->Kopie() : nullptr;
    m_stellenschema = stellen ? stellen->Kopie() : nullptr;
    m_reihenliste.clear();
    m_stellenliste.clear();
    // Columns are required. Rows and cost centres may each come from a scheme or from one fixed
    // object. The lists were cleared before this, so a failure leaves nothing of an earlier run in
    // them.
    if (!spalten || !(zeilen || m_zeile) || !(stellen || m_stelle)) return Status::Failed;
    if (m_stelle && !PruefeStelle(m_kreis, *m_stelle).Ok()) return Status::Failed;
    if (m_zeile && !PruefeZeile(m_kreis, *m_zeile).Ok()) return Status::Failed;
    // m_mitCent stands in the loop condition: without it no column is touched.
    for (std::int32_t i = 0; m_mitCent && i < std::ssize(m_spaltenschema->Spalten()); ++i)
        (void)m_spaltenschema->ChangeSpalte(i, [](sSpalte& spalte) { spalte.nachkomma = 2; });

    Status expanded;
    if (m_zeile) {
        sListInfo& info = m_reihenliste.emplace_back();
        info.nummer = m_zeile->GetNummer();
        info.attribut = m_zeile->GetType();
    } else {
        // The choice of rows does not depend on a period, hence the empty dates. The cost centres
        // below do need one, because they may be selected by settlement.
        expanded = m_zeilenschema->Initialize(m_nTyp, PtDate(0), PtDate(0));
        m_reihenliste = m_zeilenschema->GetListIncl();
    }
    // The columns decide the period, so they have to be copied before the cost centres are
    // expanded.
    PtDate von(0), bis(0);
    (void)m_calc.CalcDateMinMaxAw(m_spaltenschema->Spalten(), von, bis);
    if (NurEineStelle()) {
        sListInfo& info = m_stellenliste.emplace_back();
        info.nummer = m_stelle->GetNummer();
        info.attribut = m_stelle->IsBereich();
    } else if (expanded.Ok()) {
        expanded = m_stellenschema->Initialize(m_nTyp, von, bis);
        m_stellenliste = m_stellenschema->GetListIncl();
    }
    // Folding relies on members standing directly before their area, as SetHideRange walks upwards
    // from the head. AddParentBefore turns this order round and WithoutRange leaves out the head,
    // so a single such entry switches folding off for the whole report.
    constexpr std::uint32_t anders = TKostLayoutSchema::AddParentBefore | TKostLayoutSchema::WithoutRange;
    m_faltbar =
        IsGegliedert() && m_stellenschema->GetKStSelection() == 0 && !m_stellenschema->ContainsItems(anders);
    return expanded;
}

std::vector<sListInfo> TKostFlexReportDescr::GezeigteStellen() const {
    std::vector<sListInfo> stellen = m_stellenliste;
    // A document cannot be unfolded later, so members of folded areas are left out of it. Areas
    // themselves stay, and m_stellenliste keeps the complete list.
    if (m_druck == vxPrintMod::ReportFile)
        std::erase_if(stellen, [](const sListInfo& stelle) {
            return !stelle.IsBereich() && stelle.flags & TKostLayoutSchema::Detailed &&
                   !(stelle.flags & TKostLayoutSchema::Expanded);
        });
    return stellen;
}

Status TKostFlexReportDescr::Init() {
    Leere();
    // Leere does not reset this, so an error from an earlier run would otherwise stick and make
    // IsGelesen fail for good.
    m_lesefehler = Status::Done;
    (void)m_kreis.GetProject()->GetMandant()->RefreshLoaded();
    if (const Status bereit = BereiteVor(); !bereit.Ok()) return bereit;
    const Status expanded = EntfalteQuellen();
    // Asked before the status of the expansion: if data could not be read, that is the error the
    // caller should get, not what followed from it.
    if (!IsGelesen()) return m_lesefehler;
    if (!expanded.Ok()) return expanded;
    // The columns must exist before any line is built, because cells are matched to m_spalten by
    // index.
    for (const sSpalte& spalte : m_spaltenschema->Spalten()) m_spalten.push_back(MakeWertspalte(spalte));
    if (NummernNachSchema()) SetShowNumbers(m_spaltenschema->IsNrSpalte());
    if (const Status built = BaueSpalten(); !built.Ok()) return built;
    // The headings take as many lines as the tallest column needs. A report without value columns
    // gets two.
    m_kopfzeilen = m_spalten.empty() ? 2 : 1;
    for (const Wertspalte& spalte : m_spalten)
        m_kopfzeilen = std::max(m_kopfzeilen, spalte.ueberschrift.anzahl);
    m_schritte = BeginneZeilen();
    m_begonnen = true;
    // Only the first line is built here, so that the title of the first page is known before
    // anybody fetches a line. Building it may read data, so the error is returned last.
    if (BaueBis(0)) SetGruppentitel(0);
    return m_lesefehler;
}

Status TKostFlexReportDescr::InitStructure() {
    // The flag has to cover both Init and BaueAlle, as CalcLine asks for it while lines are built.
    // The former value comes back on failure, too.
    const bool vorher = std::exchange(m_nurStruktur, true);
    Status built = Init();
    if (built.Ok()) built = BaueAlle();
    m_nurStruktur = vorher;
    return built;
}

Status TKostFlexReportDescr::DeInit() {
    Leere();
    return Status::Done;
}

TKostFlexReportDescr::Wertspalte TKostFlexReportDescr::MakeWertspalte(const sSpalte& spalte) const {
    Wertspalte neu{Bereite(spalte), m_calc.CalcSpUeb(spalte, m_sprache)};
    // The chart label joins the first two heading lines with a space; columns outside charts keep
    // it empty.
    if (spalte.grafik) neu.grafik = neu.ueberschrift.zeilen[0] + " " + neu.ueberschrift.zeilen[1];
    return neu;
}

std::int32_t TKostFlexReportDescr::Vorkommastellen(const sSpalte& spalte) {
    const bool mitVorzeichen = spalte.art == ArtIstAbweichung || spalte.art == ArtZeilenProzent ||
                               spalte.art == ArtGesamtProzent || spalte.art == ArtProzent ||
                               spalte.art == ArtAbweichung || spalte.art == ArtZweiteZeile;
    // The bool adds one place for the sign in columns that show deviations or percentages.
    return spalte.vorkomma + mitVorzeichen;
}

std::int32_t TKostFlexReportDescr::Breite(const sSpalte& spalte) {
    const std::int32_t stellen = Vorkommastellen(spalte);
    // Adds room for the separators between groups of three digits, at half a character each and
    // rounded up: 7 digits have two separators and give 8, 10 digits have three and give 12. Empty
    // columns get no extra room.
    return stellen == 0 || spalte.art == ArtLeer ? stellen : stellen + ((stellen - 1) / 3 + 1) / 2;
}

const TKostSpaltenCalc::Reihe& TKostFlexReportDescr::FindReihe(std::uint32_t nummer) {
    // Each row is prepared once and kept until Leere, as many lines and columns ask for the same
    // one.
    const auto [reihe, neu] = m_reihen.try_emplace(nummer);
    if (neu) reihe->second = m_calc.BereiteZeile(nummer);
    return reihe->second;
}

Zelladresse TKostFlexReportDescr::AdresseOf(const Zeile& zeile, std::size_t wertspalte) const {
    // A row or cost centre fixed in the column outweighs that of the line, and 0 means not fixed.
    // A column with kst 100 thus shows cost centre 100 in each line.
    const Wertspalte& spalte = m_spalten[wertspalte];
    return {spalte.bereit.get(), spalte.zeile ? spalte.zeile : zeile.zeile,
            spalte.kst ? spalte.kst : zeile.kst};
}

Zelle TKostFlexReportDescr::Zeige(const Zellwert& wert, const Spalte& spalte) const {
    Zelle zelle{wert.art == Zellwert::Nichts ? 0 : wert.wert, Zellstatus(wert)}; // charts show it, too
    // In a document an amount of nothing stays blank.
    if (m_druck == vxPrintMod::ReportFile && zelle.status == 0 && spalte.spalte.art == ArtWert &&
        IsGleich(wert.wert, 0))
        zelle.status = Zelle::OhneWert;
    return zelle;
}

Zellwert TKostFlexReportDescr::RechneGenau(const Zelladresse& wo) {
    // Changes a copy of the column, since the prepared one is shared by all lines.
    Spalte genau = *wo.spalte;
    genau.spalte.nachkomma = TKostSpaltenCalc::Ungerundet;
    return m_calc.CalcSpalte(genau, ReiheOf(wo.zeile), wo.kst);
}

template<class F> Zelle TKostFlexReportDescr::RechneWieGezeigt(const Zeile& zeile, Zelladresse wo, F rechne) {
    // Only columns without decimals are switched to two; others keep their own setting. wo then
    // points to a local copy of the column, so rechne must not keep the address after it returns.
    if (!(zeile.format & Zeile::ZweiDezimalen) || !wo.spalte || wo.spalte->spalte.nachkomma != 0)
        return rechne(wo);
    Spalte spalte = *wo.spalte;
    spalte.spalte.nachkomma = 2;
    wo.spalte = &spalte;
    return rechne(wo);
}

void TKostFlexReportDescr::RechneZellen(Zeile& zeile) {
    const std::span<Zelle> zellen = zeile.Zellen();
    for (std::size_t i = 0; i < zellen.size(); ++i)
        zellen[i] = RechneWieGezeigt(zeile, AdresseOf(zeile, i),
                                     [this](const Zelladresse& wo) { return RechneZelle(wo); });
}

void TKostFlexReportDescr::CalcLine(Zeile& zeile) {
    // Lines without an address have nothing to calculate. While only the structure is wanted,
    // values are skipped unless the report needs them to decide on its lines.
    if (!zeile.HatAdresse() || (m_nurStruktur && !StrukturBrauchtWerte())) return;
    // The calculator has to be told about the new line before its first cell. Comments are marked
    // last, when the cells are filled.
    m_calc.BeginneZeile();
    RechneZellen(zeile);
    if (m_mitKommentaren) MarkiereKommentare(zeile);
}

// --- lines of cost centres and rows

TKostFlexReportLine& TKostFlexReportDescr::AddStelle(const sListInfo& info) {
    Zeile& zeile = AddZeile();
    zeile.nummer = info.nummer;
    // The kind is stored as a multiple of Stellenart within format: once for a plain cost centre,
    // twice for an area.
    zeile.format = Zeile::Stellenart * (info.IsBereich() ? 2 : 1);
    return zeile;
}

TKostFlexReportLine& TKostFlexReportDescr::AddStellenwerte(const sListInfo& info) {
    Zeile& zeile = AddStelle(info);
    zeile.kst = info.nummer;
    if (!m_faltbar || !(info.flags & TKostLayoutSchema::Detailed)) return zeile;
    const bool offen = info.flags & TKostLayoutSchema::Expanded;
    // The two head bits are set in opposite ways for an area and its members: when expanded, the
    // area gets Kopf and the members OffenerKopf, when folded it is the reverse.
    zeile.format |= info.IsBereich() ? (offen ? Zeile::Kopf : Zeile::OffenerKopf)
                                     : Zeile::Mitglied | (offen ? Zeile::OffenerKopf : Zeile::Kopf);
    return zeile;
}

TKostFlexReportLine& TKostFlexReportDescr::AddReihenkopf(const sListInfo& info) {
    Zeile& zeile = AddZeile();
    zeile.nummer = info.nummer;
    // The 1 is added so that a row of attribut 0 still differs from a line without any kind.
    zeile.format = Zeile::Zeilenart * static_cast<std::uint32_t>(info.attribut + 1);
    return zeile;
}

TKostFlexReportLine& TKostFlexReportDescr::AddReihe(const sListInfo& info) {
    Zeile& zeile = AddReihenkopf(info);
    zeile.format |= info.format;
    // For a numbered row the page break is a line of its own, made by AddSeitenwechsel; leaving
    // the bit here would break twice. Text lines have no number and keep it.
    if (info.nummer) zeile.format &= ~std::uint32_t{TKostLayoutSchema::Seitenvorschub};
    // Rows before a result are its members. A result becomes a head only if there were members
    // since the last one, so two results in a row give one head, not two.
    if (info.attribut != TKostZeile::Ergebnis) {
        zeile.format |= Zeile::Mitglied;
        m_offenerBereich = true;
    } else if (std::exchange(m_offenerBereich, false)) {
        zeile.format |= info.flags & TKostLayoutSchema::Warnung ? Zeile::OffenerKopf : Zeile::Kopf;
    }
    // Without a row number a text line has nothing to calculate.
    if (info.attribut == TKostZeile::Text)
        zeile.seite = Zeile::OhneNummer;
    else
        zeile.zeile = info.nummer;
    return zeile;
}

void TKostFlexReportDescr::AddMemo(std::uint32_t kst) {
    Ref<TKostStelle> stelle;
    PtString text;
    // Only print modes up to Print show memos, and only if the unit asks for them. A missing cost
    // centre or an empty text adds no line.
    if (!m_kreis.IsPrintKStMemo() || m_druck > vxPrintMod::Print ||
        !m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok())
        return;
    (void)stelle->GetKommentar(text);
    if (text.IsEmpty()) return;
    Zeile& memo = AddZeile();
    // With number 0 the memo would be a boundary for SortPerCol and split the lines that are
    // sorted together.
    memo.nummer = 1;
    memo.bezeichnung = text;
    memo.seite = Zeile::NichtTeilen | Zeile::OhneNummer;
}

std::size_t TKostFlexReportDescr::AddSalden(Zeile& reihe) {
    constexpr std::int32_t hoechstensZeichen = 27;
    // reihe has to be the last line in m_zeilen, as its position is taken from the size of the
    // list.
    const auto anfang = std::ssize(m_zeilen) - 1;
    std::vector<Zelladresse> adressen;
    for (std::size_t i = 0; i < m_spalten.size(); ++i) adressen.push_back(AdresseOf(reihe, i));
    // Made when first needed and kept until Leere, so rows without balances to show cost nothing.
    if (!m_salden) m_salden.emplace(m_kreis, m_calc, m_sprache);
    for (const auto& [nummer, saldo] : m_salden->Of(adressen)) {
        Zeile& zeile = AddZeile();
        zeile.nummer = nummer;
        zeile.bezeichnung =
            m_kreis.IsKommune() ? saldo.bezeichnung : Gekuerzt(saldo.bezeichnung, hoechstensZeichen + 1);
        zeile.format = Zeile::Mitglied | (reihe.format & Zeile::ZweiDezimalen);
        zeile.seite = Zeile::OhneNummer;
        for (std::size_t i = 0; i < adressen.size(); ++i) {
            // This balance has no share in the column, so the cell stays as AddZeile made it.
            if (!saldo.werte[i]) continue;
            // Decimals follow the row and not the balance line, so that the parts are shown in the
            // same way as their sum.
            zeile.Zellen()[i] = RechneWieGezeigt(reihe, adressen[i], [&](const Zelladresse& wo) {
                return Zeige(m_calc.CalcAnteil(*wo.spalte, ReiheOf(wo.zeile), *saldo.werte[i]), *wo.spalte);
            });
        }
        // Balances without a value in any column are dropped at once. The line is still the last
        // one here, so nothing else goes with it.
        const bool zeigtEtwas = std::ranges::any_of(zeile.Zellen(), &Zelle::HasWert);
        if (!zeigtEtwas) EntferneAb(m_zeilen.size() - 1);
    }
    // Moves the row behind its balances: from A, R, S1, S2 it makes A, S1, S2, R, and the function
    // returns 2. reihe stays valid, since the list holds references and not the lines themselves.
    std::rotate(m_zeilen.begin() + anfang, m_zeilen.begin() + anfang + 1, m_zeilen.end());
    const std::size_t anzahl = m_zeilen.size() - static_cast<std::size_t>(anfang) - 1;
    reihe.format |= TKostLayoutSchema::Fett;
    if (anzahl) reihe.format |= Zeile::Immer; // else they would seem to belong to the next row
    return anzahl;
}

void TKostFlexReportDescr::AddSeitenwechsel(const sListInfo& info) {
    // The line counts as a member, so it does not stop SetHideRange on its way up through a group.
    if (info.nummer && info.format & TKostLayoutSchema::Seitenvorschub)
        AddZeile().format = std::uint32_t{Zeile::Mitglied} | TKostLayoutSchema::Seitenvorschub;
}

void TKostFlexReportDescr::EntferneAb(std::size_t index) {
    // As in Leere, the lines are told first because callers may hold them.
    for (std::size_t i = index; i < m_zeilen.size(); ++i) m_zeilen[i]->LeaveReport();
    m_zeilen.resize(index);
}

// --- lines as their readers get them

// A sum that lacks what could not be read looks like any other: the report gives up all of its figures.
bool TKostFlexReportDescr::IsGelesen() {
    // An earlier error keeps the answer false without a second message. A new one is reported
    // once, then the report is emptied; callers must not use lines or indexes from before the
    // call.
    const Status fehler = AnswerFailedReadOf(*m_kreis.GetMandantBase());
    if (fehler.Ok()) return m_lesefehler.Ok();
    GetMessageQueue().Error() << "Die Auswertung zeigt nichts, weil nicht alle Daten gelesen werden konnten.";
    Leere();
    m_lesefehler = fehler;
    return false;
}

// Whether there is a line at an index, which is built when it is its turn.
bool TKostFlexReportDescr::BaueBis(std::int32_t index) {
    while (index >= std::ssize(m_zeilen) && m_schritt < m_schritte) BaueWeiter(m_schritt++);
    // IsGelesen has to be asked first, because it may empty m_zeilen and so change the size. A
    // step may add no line or several, so an index can be missing even after the last step.
    return IsGelesen() && index >= 0 && index < std::ssize(m_zeilen);
}

const TKostFlexReportDescr::Zeilenliste& TKostFlexReportDescr::Zeilen() {
    // If the user stops the progress, m_schritt keeps its place and the next call goes on from
    // there.
    if (m_schritt == m_schritte) return m_zeilen;
    TProgress progress("Auswertung berechnen", m_schritte - m_schritt, sichtbareSchritte);
    while (m_schritt < m_schritte && progress.Step()) BaueWeiter(m_schritt++);
    (void)IsGelesen();
    return m_zeilen;
}

Status TKostFlexReportDescr::BaueAlle() {
    (void)Zeilen();
    // After a failed read both counters are 0, so that case does not look like a stop and gets its
    // own error below. A report that was never begun gives Failed.
    if (m_schritt < m_schritte) return Status::Stopped;
    return m_begonnen || !m_lesefehler.Ok() ? m_lesefehler : Status(Status::Failed);
}

void TKostFlexReportDescr::SetSeitentitel(const PtString& gruppe, const PtString& verantwortlicher) {
    m_zweiterTitel = verantwortlicher.IsEmpty() ? gruppe : gruppe + " (" + verantwortlicher + ")";
}

// A group head becomes a title where each group has a page. Compact projects have one cost centre,
// which needs none.
void TKostFlexReportDescr::SetGruppentitel(std::int32_t index) {
    const Zeile& zeile = *m_zeilen[static_cast<std::size_t>(index)];
    if (!zeile.IsGruppenkopf() || !m_seiteJeGruppe) return;
    // Clears the title only for the first line, where the single cost centre would stand.
    if (index == 0 && zeile.IsStelle() && m_kreis.GetProject()->IsCompact()) return SetSeitentitel({}, {});
    const std::uint32_t nummer = zeile.GetNummer(); // a total has none
    SetSeitentitel((nummer ? PtString(nummer) + " " : PtString()) + zeile.GetBezeichnung(),
                   zeile.GetKStVerantw());
}

// The caller gets a counted reference of its own, or null on failure. The title is set on the way,
// so GetUeberschrift1 belongs to the line fetched last through here.
Status TKostFlexReportDescr::Reiche(std::int32_t index, TFlexReportLine*& out) {
    out = nullptr;
    if (!BaueBis(index)) return Status::Failed;
    SetGruppentitel(index);
    out = Ref<TFlexReportLine>(m_zeilen[static_cast<std::size_t>(index)]).Release();
    return Status::Done;
}

Status TKostFlexReportDescr::GetFirst(TFlexReportLine*& out) {
    m_stelleImBericht = 0;
    return GetNext(out);
}
Status TKostFlexReportDescr::GetNext(TFlexReportLine*& out) {
    const Status found = Reiche(m_stelleImBericht, out);
    // The position moves only on success: a call after the last line fails and stays there.
    if (found.Ok()) ++m_stelleImBericht;
    return found;
}
Status TKostFlexReportDescr::GetPrev(TFlexReportLine*& out) {
    return BaueBis(m_stelleImBericht) ? Reiche(m_stelleImBericht--, out) : GetLast(out);
}
Status TKostFlexReportDescr::GetLast(TFlexReportLine*& out) {
    m_stelleImBericht = GetRowCount() - 1;
    return Reiche(m_stelleImBericht, out);
}

Status TKostFlexReportDescr::GetLineAt(Zeile*& out, std::int32_t index, bool rechnen) {
    out = nullptr;
    if (!BaueBis(index)) return Status::Failed;
    // This reference keeps the line alive while CalcLine reads data; if that fails, IsGelesen
    // empties the report and out stays null.
    Ref<Zeile> zeile = m_zeilen[static_cast<std::size_t>(index)];
    if (rechnen) CalcLine(*zeile);
    if (!IsGelesen()) return m_lesefehler;
    out = zeile.Release();
    return Status::Done;
}

Status TKostFlexReportDescr::GetWert(std::int32_t index, std::int32_t col, double& wert,
                                     std::int32_t& status) {
    return BaueBis(index) ? m_zeilen[static_cast<std::size_t>(index)]->GetWert(col, wert, status)
                          : Status(Status::Failed);
}

Status TKostFlexReportDescr::SortPerCol(std::int32_t wertspalte, std::int32_t richtung) {
    // Sorting needs all lines, so a stopped or failed build leaves the order as it is.
    if (const Status built = BaueAlle(); !built.Ok()) return built;
    if (m_zeilen.empty()) return Status::Failed;
    if (!IsColSortable(wertspalte) || wertspalte < 0 || wertspalte >= AnzahlWertspalten()) return -2;
    // 1 sorts downwards and 0 upwards. Other values change nothing and still count as done.
    if (richtung != 0 && richtung != 1) return Status::Done;
    const auto wert = [&](const Ref<Zeile>& zeile) {
        return zeile->Zellen()[static_cast<std::size_t>(wertspalte)].wert;
    };
    const auto before = [&](const Ref<Zeile>& a, const Ref<Zeile>& b) {
        return richtung == 1 ? wert(a) > wert(b) : wert(a) < wert(b);
    };
    // Within groups. Texts and the gaps that only print shows keep their places.
    const auto grenze = [](const Ref<Zeile>& zeile) {
        return zeile->IsGruppenkopf() || (zeile->nummer == 0 && !(zeile->seite & Zeile::NurGedruckt));
    };
    // Takes one stretch between two boundaries at a time. Its lines with an address are collected,
    // sorted and put back into the places of such lines: sorted downwards, 5, text, 9 becomes 9,
    // text, 5. Equal values keep their order.
    for (auto von = m_zeilen.begin(); von != m_zeilen.end();) {
        const auto bis = std::find_if(von, m_zeilen.end(), grenze);
        std::vector<Ref<Zeile>> sortierte;
        std::copy_if(von, bis, std::back_inserter(sortierte),
                     [](const auto& zeile) { return zeile->HatAdresse(); });
        std::ranges::stable_sort(sortierte, before);
        auto naechste = sortierte.begin();
        for (; von != bis; ++von)
            if ((*von)->HatAdresse()) *von = *naechste++;
        // Skips all boundaries that follow each other, so heads and gaps never move.
        von = std::find_if_not(bis, m_zeilen.end(), grenze);
    }
    return Status::Done;
}

void TKostFlexReportDescr::SetHideRange(std::int32_t index) {
    // The sign says what to do and the amount says where: a negative index sets Kopf on the
    // members, another clears both head bits. Index 0 has no negative form, but a head there has
    // no lines above it anyway.
    const std::int32_t kopf = std::abs(index);
    if (kopf >= GetRowCount() ||
        !(m_zeilen[static_cast<std::size_t>(kopf)]->format & (Zeile::Kopf | Zeile::OffenerKopf)))
        return;
    // Members stand directly above their head, so the first line that is not one ends the group.
    for (std::int32_t i = kopf - 1; i >= 0 && m_zeilen[static_cast<std::size_t>(i)]->format & Zeile::Mitglied;
         --i) {
        std::uint32_t& format = m_zeilen[static_cast<std::size_t>(i)]->format;
        format &= ~std::uint32_t{Zeile::Kopf | Zeile::OffenerKopf};
        if (index < 0) format |= Zeile::Kopf;
    }
}

// --- columns

std::span<const TKostFlexReportDescr::Textspalte> TKostFlexReportDescr::Textspalten() const {
    // Static, because the returned span points into these arrays after the call.
    static constexpr Textspalte mitNummer[] = {{Textspalte::Nummer, 8}, {Textspalte::Bezeichnung, 25}},
                                ohne[] = {{Textspalte::Bezeichnung, 25, 18}};
    return m_mitNummern ? std::span<const Textspalte>(mitNummer) : ohne;
}

void TKostFlexReportDescr::GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                                            std::int32_t& stil) {
    constexpr std::int32_t links = 0, rechts = 2, textspalte = -1;
    const bool dokument = m_druck == vxPrintMod::ReportFile;
    const std::span<const Textspalte> texte = Textspalten();
    // These values also answer an unknown column: width and decimals 0, style -1.
    breite = dezimalen = 0;
    stil = -1;
    if (col < 0 || col >= GetAnzahlSpalten()) return;
    if (col < std::ssize(texte)) {
        const Textspalte& text = texte[static_cast<std::size_t>(col)];
        breite = dokument ? text.imDokument : text.breite;
        // -1 marks a text column, so it cannot be taken for a value column with 0 decimals.
        dezimalen = textspalte;
        stil = text.inhalt == Textspalte::Nummer ? rechts : links;
        return;
    }
    const sSpalte& spalte = m_spalten[static_cast<std::size_t>(col) - texte.size()].bereit->spalte;
    // A document leaves out the room for separators unless its report type shows them.
    breite = dokument && !MerkmaleOf(m_nTyp).tausender ? Vorkommastellen(spalte) : Breite(spalte);
    dezimalen = spalte.nachkomma;
    stil = rechts;
}

void TKostFlexReportDescr::GetSpaltenFormatEx(const Zeile& zeile, std::int32_t col, std::int32_t& breite,
                                              std::int32_t& dezimalen, std::int32_t& stil) {
    GetSpaltenFormat(col, breite, dezimalen, stil);
    // Has to agree with RechneWieGezeigt, which calculates these lines with two decimals in
    // columns that have none. Text columns carry -1 and stay unchanged.
    if (dezimalen == 0 && zeile.format & Zeile::ZweiDezimalen) dezimalen = 2;
}

const PtString& TKostFlexReportDescr::Wertspalte::Benenne(std::size_t kopfzeile, const PtString& nummer,
                                                          const PtString& name, const PtString& kurz) {
    // Fills two heading lines, kopfzeile and the one below it, so kopfzeile must not be the last.
    // If there is a short name it replaces the long one, and kurzname remembers its line.
    ueberschrift.zeilen[kopfzeile] = nummer;
    nummernkopf = static_cast<std::int32_t>(kopfzeile);
    if (!kurz.IsEmpty()) kurzname = static_cast<std::int32_t>(kopfzeile) + 1;
    return ueberschrift.zeilen[kopfzeile + 1] = kurz.IsEmpty() ? name : kurz;
}

Status TKostFlexReportDescr::GetHeadLine(std::int32_t zeile, std::int32_t col, PtString& text) {
    text = {};
    const std::int32_t wertspalte = col - GetAnzahlTextSpalten();
    const std::int32_t eigene = zeile - 4 + m_kopfzeilen;
    if (wertspalte >= 0 && wertspalte < AnzahlWertspalten() && eigene >= 0 && eigene < 4) {
        const Wertspalte& spalte = m_spalten[static_cast<std::size_t>(wertspalte)];
        text = spalte.ueberschrift.zeilen[static_cast<std::size_t>(eigene)];
        std::int32_t breite = 0, dezimalen = 0, stil = 0;
        GetSpaltenFormat(col, breite, dezimalen, stil);
        // The width includes the decimals. Lines that the column marks as whole are never cut.
        if (KuerztUeberschriften() && m_druck != vxPrintMod::PrintFullHeadings && !spalte.IsGanz(eigene))
            text = Gekuerzt(text, breite + dezimalen);
    }
    if (m_druck == vxPrintMod::Print && text.IsEmpty()) text = " ";
    return Status::Done;
}

std::int32_t TKostFlexReportDescr::GetPaperFmt() {
    const TKostSpaltenSchema* const spalten = Spaltenquelle();
    return spalten ? spalten->GetFormat() : 0;
}

std::int32_t TKostFlexReportDescr::SetColWidth(std::int32_t breite) {
    // The width is taken over only for report types that have such a column; others return their
    // value unchanged.
    if (MerkmaleOf(m_nTyp).hostspalte) m_hostspalte = breite;
    return m_hostspalte;
}

Status TKostFlexReportDescr::GetSpalteProps(std::int32_t wertspalte, Spalteneigenschaften& out) const {
    out = {};
    if (wertspalte < 0 || wertspalte >= AnzahlWertspalten()) return Status::Failed;
    const sSpalte& spalte = m_spalten[static_cast<std::size_t>(wertspalte)].bereit->spalte;
    out = {spalte.art, spalte.op[0].wertart, spalte.op[0].zeitraum, m_calc.GetSpaltenmonat(spalte.op[0])};
    return Status::Done;
}

// --- texts

PtString TKostFlexReportDescr::GetStdReportName(std::int32_t sprache) {
    return m_kreis.GetProject()->GetTranslation(ControlReportName(m_nTyp), sprache);
}

// What users call the report: its own title, or the name or number of its definition.
PtString TKostFlexReportDescr::Eigenname(const PtString& vorNummer) const {
    // Falls from the report's own title to the name of the evaluation and then to its number. An
    // empty result means that there is none of these, and the callers use the standard name.
    if (!m_titel.IsEmpty()) return m_kreis.GetProject()->GetTranslation(m_titel, m_sprache);
    if (!GetNrAW()) return {};
    const PtString name = m_auswertung->GetBezeichnung(m_sprache);
    return name.IsEmpty() ? vorNummer + Uebersetzt("Nr") + ". " + GetNrAW() : name;
}

Status TKostFlexReportDescr::GetUeberschrift(PtString& text) {
    text = Eigenname(Uebersetzt("Auswertung"));
    if (text.IsEmpty()) text = GetStdReportName(m_sprache);
    return Status::Done;
}

PtString TKostFlexReportDescr::GetDateititel() {
    PtString titel;
    (void)GetUeberschrift(titel);
    return titel;
}

Status TKostFlexReportDescr::GetUeberschrift1(PtString& text) {
    text = m_zweiterTitel;
    return Status::Done;
}

PtString TKostFlexReportDescr::GetBezeichnung() {
    const PtString name = GetStdReportName(m_sprache), eigener = Eigenname({});
    return eigener.IsEmpty() ? name : name + ": " + eigener;
}

PtString TKostFlexReportDescr::GetKreisBez() const {
    return m_kreis.GetBez();
}

PtString TKostFlexReportDescr::GetUeberschriftGraphik() {
    return MitMonat(Uebersetzt("Kostenstellenbezeichnung"));
}

Status TKostFlexReportDescr::GetMandant(TMandant*& out) {
    // The caller receives a counted reference and has to release it.
    out = Ref<TMandant>::Hold(m_kreis.GetProject()->GetMandant()).Release();
    return out ? Status::Done : Status::Failed;
}

std::int32_t TKostFlexReportDescr::GetAlternative(std::int32_t nummer, PtString& name) const {
    PtString kurz;
    // The project has to answer with the very number that was asked for; any other answer counts
    // as no alternative and gives 0.
    const bool vorhanden =
        nummer > 0 && m_kreis.GetProject()->GetSimulationBez(nummer, name, kurz, m_sprache) == nummer;
    return vorhanden ? nummer : 0;
}

std::int32_t TKostFlexReportDescr::InSimulation(PtString& name) {
    return GetAlternative(m_simulation, name);
}

Status TKostFlexReportDescr::GetAdditionalInformation(PtString& text) {
    text = {};
    return Status::Failed;
}

// --- settings

bool TKostFlexReportDescr::DarfSehen(const TKostStelle& stelle) const {
    PtBase* const base = m_kreis.GetMandantBase();
    // Without a base nobody is restricted. The leading :: is needed, since the member of the same
    // name would hide the free function.
    return !base || ::DarfSehen(*base, stelle);
}

Ref<TKostStelle> TKostFlexReportDescr::SichtbareStelle(std::uint32_t nummer) const {
    Ref<TKostStelle> stelle;
    const Status found = m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer));
    // Null stands for a missing cost centre as well as for one the user may not see; callers
    // cannot tell the two apart.
    return found.Ok() && DarfSehen(*stelle) ? stelle : nullptr;
}

Ref<TKostStelle> TKostFlexReportDescr::ErsteStelle() const {
    const auto& alle = m_kreis.GetStellenVerwaltung()->Alle();
    const auto erste = std::ranges::find_if(alle, [&](const auto& stelle) { return DarfSehen(*stelle); });
    return erste == alle.end() ? nullptr : *erste;
}

Ref<TKostStelle> TKostFlexReportDescr::Gesamtstelle() const {
    std::uint32_t nummer = 0;
    // If there is no total or the user may not see it, the first visible cost centre steps in.
    // Null is left only if none is visible.
    const Ref<TKostStelle> gesamt = m_kreis.GetGesamtKSt(nummer).Ok() ? SichtbareStelle(nummer) : nullptr;
    return gesamt ? gesamt : ErsteStelle();
}

Ref<TKostStelle> TKostFlexReportDescr::AlleStellen() const {
    std::uint32_t nummer = 0;
    // The fixed number Gesamt is tried only when the unit names no total of its own; otherwise
    // Gesamtstelle decides.
    const Ref<TKostStelle> alle =
        m_kreis.GetGesamtKSt(nummer).Ok() ? nullptr : SichtbareStelle(TKostStelleExt::Gesamt);
    return alle ? alle : Gesamtstelle();
}

std::vector<Ref<TKostStelle>> TKostFlexReportDescr::SichtbareMitglieder(std::uint32_t bereich) {
    const Ref<TKostStelle> stelle = SichtbareStelle(bereich);
    if (!stelle) return {};
    PtDate von(0), bis(0); // for areas that select by settlement
    (void)m_calc.CalcDateMinMaxAw(m_spaltenschema->Spalten(), von, bis);
    std::vector<Ref<TKostStelle>> mitglieder = stelle->GetKStChilds(m_kreis, von, bis);
    std::erase_if(mitglieder, [this](const auto& mitglied) { return !DarfSehen(*mitglied); });
    return mitglieder;
}

bool TKostFlexReportDescr::IsStellenaktion(std::int32_t aktion, std::int32_t art, bool gesperrt) {
    const bool betrifft = aktion == 3 || (aktion == 5 && art >= 0 && art <= 2) ||
                          (aktion == 6 && (art == 0 || art == 2 || art == 3));
    return betrifft && !gesperrt;
}

std::optional<PtString> TKostFlexReportDescr::Vorgabe(const PtString& key) const {
    QZManager* const manager = GetCurrentQZManager();
    // Without a manager or a name for the fine control there is no preset, and callers fall back
    // on the stored settings.
    if (!manager || m_feinsteuerung.IsEmpty()) return std::nullopt;
    return manager->Arbeitsplatz().GetFeinsteuerung(m_feinsteuerung, key);
}

void TKostFlexReportDescr::NimmStandard() {
    Ref<TKostAuswertung> standard;
    if (TKostAuswertungen(m_kreis).GetDefault(standard.Out(), m_nTyp).Ok()) SetAuswertung(standard.Get());
}

Status TKostFlexReportDescr::ReadXMLData() {
    // The default comes first, so that the stored settings can still choose another evaluation.
    if (!m_auswertung) NimmStandard();
    PtString text;
    const Status stored = MerkmaleOf(m_nTyp).einstellungen
                              ? m_kreis.GetKostKreisProperty(static_cast<std::uint32_t>(m_nTyp), text)
                              : Status(Status::Failed);
    QZXMLTree einstellungen;
    // A text that cannot be parsed is replaced by an empty tree, so no half-read settings take
    // effect. ReadEinstellungen runs in any case; the returned status only says whether something
    // was stored.
    if (stored.Ok() && !einstellungen.ReadText(text).Ok()) einstellungen = QZXMLTree();
    ReadEinstellungen(einstellungen);
    return stored;
}

void TKostFlexReportDescr::ReadAuswertung(const QZXMLTree& einstellungen) {
    const std::optional<PtString> vorgabe = Vorgabe("auswertung");
    // A preset outweighs the stored number. If the number is 0 or unknown, the present evaluation
    // stays.
    const std::int32_t nummer = vorgabe ? vorgabe->ToInt() : einstellungen.GetInt("auswertungsnummer", 0);
    Ref<TKostAuswertung> auswertung;
    if (nummer > 0 &&
        TKostAuswertungen(m_kreis).Get(static_cast<std::uint32_t>(nummer), auswertung.Out()).Ok())
        SetAuswertung(auswertung.Get());
}

Ref<TKostStelle> TKostFlexReportDescr::ReadStelle(const QZXMLTree& einstellungen) const {
    // Without a stored number the present cost centre is looked up again, so one that was deleted
    // or hidden meanwhile gives null.
    const std::int32_t bisher = m_stelle ? static_cast<std::int32_t>(m_stelle->GetNummer()) : 0;
    return SichtbareStelle(
        static_cast<std::uint32_t>(einstellungen.GetInt(reportdefs::EinstellungKst, bisher)));
}

Ref<TKostLayoutSchema> TKostFlexReportDescr::ReadZeilenschema(const QZXMLTree& einstellungen) const {
    const std::optional<PtString> vorgabe = Vorgabe("zeilenschema");
    const std::int32_t nummer = vorgabe ? vorgabe->ToInt() : einstellungen.GetInt("koaschema", 0);
    TKostLayoutSchemen schemen(m_kreis, TKostLayoutSchema::Zeilen);
    Ref<TKostLayoutSchema> benanntes;
    if (nummer > 0 && schemen.Get(static_cast<std::uint32_t>(nummer), benanntes.Out()).Ok()) return benanntes;
    // Without a usable number the first row scheme is taken; the result is null if there is none.
    Ref<TObject> erstes;
    std::int32_t position = 0;
    (void)schemen.Step(position, erstes.Out());
    return erstes.As<TKostLayoutSchema>();
}

Status TKostFlexReportDescr::ReadWunsch(const QZXMLItem* wunsch, Ref<TKostLayoutSchema>& zeilen) {
    Ref<TKostAuswertung> auswahl;
    const Status asked = TKostAuswertungen(m_kreis).GetAndConfigFromXML(auswahl, wunsch, m_nTyp);
    // zeilen is always overwritten, with null if the request gave no evaluation or one without
    // rows.
    zeilen = Ref<TKostLayoutSchema>::Hold(auswahl ? auswahl->Zeilen() : nullptr);
    if (auswahl && auswahl->Stellen()) {
        // Of several the first. Another than those that were asked for would look as if it were right.
        (void)auswahl->Stellen()->Initialize(m_nTyp, m_calc.GetDatum(), m_calc.GetDatum());
        (void)m_kreis.GetStelle(m_stelle.Out(),
                                static_cast<std::int32_t>(auswahl->Stellen()->GetErsteStelle()));
    }
    return asked;
}

Status TKostFlexReportDescr::WriteXMLData() {
    // A report under fine control does not write its settings back.
    return IsFeingesteuert() ? Status(Status::Failed) : SpeichereEinstellungen();
}

Status TKostFlexReportDescr::SpeichereEinstellungen() {
    if (!MerkmaleOf(m_nTyp).einstellungen) return Status::Failed;
    QZXMLTree einstellungen;
    SchreibeEinstellungen(*einstellungen.GetRootItem());
    PtString text;
    const Status written = einstellungen.WriteText(text);
    // Stored under the report type as key, the same one that ReadXMLData uses.
    return written.Ok() ? m_kreis.SetKostKreisProperty(static_cast<std::uint32_t>(m_nTyp), text) : written;
}

Status TKostFlexReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    if (!m_auswertung) (void)ReadXMLData();
    Ref<TKostAuswertung> gewuenscht = m_auswertung;
    const Status filled = TKostAuswertungen(m_kreis).GetAndConfigFromXML(gewuenscht, wunsch, m_nTyp);
    // SetAuswertung ignores null, so a request that ends without an evaluation has to be cleared
    // here, or the old one would stay.
    if (!gewuenscht) m_auswertung.Clear();
    SetAuswertung(gewuenscht.Get());
    return filled;
}

} // namespace zerna
