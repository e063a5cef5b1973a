/*
 * Checks an entered posting step by step and fills its derived fields in place, in the buffer that
 * the caller hands over. Pruefe() drives it: the giving cost centre or the account first, then
 * cost type and cost centre, then the counter side, and last amounts, size and date, since later
 * steps read what earlier ones wrote. Failures gather in m_result, while the marks stay on the
 * fields. FuelleSalden() relies on two flags that Pruefe() sets, so it has to come after it.
 * RechneUm() can also run alone, as it reports by its return value and leaves m_result as it is.
 */
#include "belegpruefung.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/fibuproject.h"
#include "fwcore/qzmanager.h"
#include "fwcore/waehrung.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kontenbereiche.h"
#include "rows/kostart.h"
#include "rows/wertart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "values/kostumlagen.h"
#include "values/wertecontent.h"

inline namespace zerna {

using namespace postings;

namespace {

constexpr std::int32_t falscherWert = 1, keineKostenart = -10, keineKostenstelle = -20;
// Stands for a text that can't be read as a number. It differs from 0, so that Find() answers
// "unknown" and not "nothing entered".
constexpr std::uint32_t niemand = 0xFFFFFFFF;

bool Fehlt(double betrag) {
    return IsGleich(betrag, 0);
}

} // namespace

// Voucher and buffer are held by reference, as is the unit taken from the voucher's year, so they
// have to outlive this object.
Belegpruefung::Belegpruefung(TKostBelegI& beleg, KostEingabePuffer& eingabe, Melden melden)
    : m_beleg(beleg)
    , m_eingabe(eingabe)
    , m_melden(melden)
    , m_kreis(*beleg.GetWJ().GetKreis()) {}

// m_result starts at 0 with the object and is not reset here, so a second run on the same object
// would inherit the failures of the first.
Status Belegpruefung::Pruefe(bool datumWarnung) {
    for (Feld* const feld : m_eingabe.Felder()) feld->Remove(Feld::Fehler);
    // Comes before the checks, because they ask which fields have changed: RechneUm(), for one,
    // tolerates a missing rate as long as the currency carries no Geaendert.
    if (m_beleg.IsAendern()) VergleicheMitBeleg();

    // Has to run before PruefeUmlagezeile(), which looks up the row number that this step writes
    // into KostenArt.
    if (m_eingabe.Umlagezeile) Merke(PruefeGeber());
    if (IsSelbstErfasst(m_eingabe.Herkunft)) Merke(PruefeKonto());
    Merke(m_eingabe.Umlagezeile ? PruefeUmlagezeile() : PruefeKostenart());
    Merke(PruefeKostenstelle(Seite::Eigene, m_eingabe.KostenStelle, m_eingabe.KostenStelleBez));
    // Taken before the counter side and the amounts are checked, so a missing amount doesn't hide
    // the balance of a valid cost type and cost centre.
    m_hatSaldo = m_result == 0;
    if (m_eingabe.pErweiterung && !m_eingabe.Umlagezeile) {
        KostEingabeErweiterung& gegen = *m_eingabe.pErweiterung;
        Merke(PruefeGegenart());
        Merke(PruefeKostenstelle(Seite::Gegen, gegen.GegenKostenStelle, gegen.GegenKostenStelleBez));
        PruefeWertart(gegen.GegenWertart, " (Umbuchungsfeld)");
        // The counter balance also needs the own side to be right, since m_result covers both by
        // now.
        m_hatGegensaldo = m_result == 0;
    }
    m_eingabe.Umlagezeile ? PruefeUmlagewerte() : PruefeWerte();
    // Comes after the amounts, because Betrag may have been calculated just now from a price or a
    // rate.
    PruefeGroesse();
    if (!m_beleg.GetBuchungsstapel().IsDauerstapel()) PruefeBelegdatum(datumWarnung);
    return m_result;
}

// A field that was set to what the voucher has is not changed. Who changes a posting of another program makes
// it one of cost accounting, unless it is still to be distributed by where it came from.
void Belegpruefung::VergleicheMitBeleg() {
    const KostBeleg& beleg = m_beleg.GetRecord();
    const auto vergleiche = [](Feld& feld, double neu, double bisher) {
        if (feld.Is(Feld::Gesetzt) && IsGleich(neu, bisher)) feld.Remove(Feld::Geaendert);
    };
    KostEingabePuffer& e = m_eingabe;
    vergleiche(e.Konto, e.Konto.wert.ToDouble(), beleg.m_dKonto);
    vergleiche(e.KostenArt, e.KostenArt.wert.ToDouble(), beleg.m_KostenArt);
    // A voucher without foreign currency is compared by its home amount, as RechneUm() gives both
    // amounts the same value in that case.
    vergleiche(e.WaehrungsBetrag, e.WaehrungsBetrag.wert,
               beleg.m_Waehrung.IsSet() ? beleg.m_WaehrungsBetrag : beleg.m_Betrag);
    vergleiche(e.WaehrungsID, e.WaehrungsID.wert.ToInt(), beleg.m_Waehrung.Value());
    vergleiche(e.Wertart, e.Wertart.wert, beleg.m_WerteArt);
    vergleiche(e.Betrag, e.Betrag.wert, beleg.m_Betrag);
    // Account or cost type, if set but not new, still counts as the one that was entered.
    for (Eingabefeld<PtString>* const feld : {&e.Konto, &e.KostenArt})
        if (feld->Is(Feld::Gesetzt) && !feld->IsNeu()) feld->Add(Feld::Eingegeben);
    const bool betragNeu =
        e.Betrag.IsNeu() || e.WaehrungsBetrag.IsNeu() || e.WaehrungsID.IsNeu() || e.Wertart.IsNeu();
    // With amount, account and cost type as they were, the posting keeps its origin, even if other
    // fields have changed.
    if (!betragNeu && !e.Konto.IsNeu() && !e.KostenArt.IsNeu()) return;
    // Still without cost centre, so it waits for its distribution and stays with the program that
    // it came from.
    if (Nummer(e.KostenStelle.wert) == 0) return;
    // The origin is asked here because the next line overwrites it. Marked as changed, the cost
    // type can then be taken by PruefeKostenart() as entered in place of the account.
    if (betragNeu && !IsSelbstErfasst(e.Herkunft)) e.KostenArt.Add(Feld::Gesetzt | Feld::Geaendert);
    e.Herkunft = Kostenrechnung;
}

// --- marks and messages

void Belegpruefung::Falsch(Feld& feld, const PtString& text) {
    // The mark is set in every mode; m_melden decides just about the message. m_result is not
    // touched, so the caller has to return a failure or go through FalscherWert().
    feld.Add(Feld::Fehler);
    if (m_melden == Melden::Alles || (m_melden == Melden::Gesetzte && feld.Is(Feld::Gesetzt)))
        GetMessageQueue().Error() << text;
}

void Belegpruefung::FalscherWert(Feld& feld, const PtString& text) {
    Falsch(feld, text);
    // Keeps the codes for unknown numbers: after an unknown cost type (-10) a missing amount
    // leaves -10 and doesn't turn it into 1.
    if (m_result != keineKostenart && m_result != keineKostenstelle) m_result = falscherWert;
}

// The last failure wins: an unknown cost type (-10) followed by an unknown cost centre (-20)
// leaves -20. A success doesn't clear an earlier failure.
void Belegpruefung::Merke(Status status) {
    if (!status.Ok()) m_result = status;
}

// Turns the outcome of Find() into mark, message and status. The caller's own code `unbekannt` is
// returned just for a number that doesn't exist; a missing or unbookable one gives Status::Failed.
// The sentences are built for feminine nouns ("Keine", "bebuchbare"), which `was` has to fit.
Status Belegpruefung::MeldeFund(Fund fund, Feld& feld, const PtString& nummer, const char* was,
                                std::int32_t unbekannt) {
    switch (fund) {
    case Gefunden:
        return Status::Done;
    case OhneNummer:
        Falsch(feld, PtString("Keine ") + was + " eingegeben.");
        return Status::Failed;
    case NichtBebuchbar:
        Falsch(feld, "Eingegebene Nummer " + nummer + " ist keine bebuchbare " + was + ".");
        return Status::Failed;
    case Unbekannt:
        break;
    }
    Falsch(feld, "Eingegebene Nummer " + nummer + " konnte nicht als " + was + " gefunden werden.");
    return unbekannt;
}

Status Belegpruefung::MeldeKostenart(Fund fund, Eingabefeld<PtString>& feld) {
    const std::int32_t herkunft = m_eingabe.Herkunft;
    const bool meldetSender = herkunft == Kanzlei || herkunft == Fibu || herkunft == Lohn;
    // For these three origins a missing cost type still fails, but without mark or message. An
    // unknown or unbookable one is reported as usual.
    if (fund == OhneNummer && meldetSender) return Status::Failed;
    return MeldeFund(fund, feld, feld.wert, "Kostenart", keineKostenart);
}

// --- numbers

std::uint32_t Belegpruefung::Nummer(const PtString& text) {
    return text.IsEmpty() ? 0 : ParseNumber32(text).value_or(niemand);
}

// A row that exists but is no cost type gives NichtBebuchbar with `out` null, so callers may test
// `out` alone.
Belegpruefung::Fund Belegpruefung::Find(const PtString& nummer, Ref<TKostArt>& out) const {
    const std::uint32_t zahl = Nummer(nummer);
    if (zahl == 0) return OhneNummer;
    Ref<TKostZeile> zeile;
    if (!m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(zahl)).Ok()) return Unbekannt;
    out = zeile->IsKostenart() ? zeile.As<TKostArt>() : nullptr;
    return out ? Gefunden : NichtBebuchbar;
}

Belegpruefung::Fund Belegpruefung::Find(const PtString& nummer, Ref<TKostUmlage>& out) const {
    const std::uint32_t zahl = Nummer(nummer);
    if (zahl == 0) return OhneNummer;
    Ref<TKostZeile> zeile;
    if (!m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(zahl)).Ok()) return Unbekannt;
    out = zeile.As<TKostUmlage>();
    // Just rows with the manual method can be posted to. For an allocation row with another method
    // `out` stays set although the answer is NichtBebuchbar, so callers that need a bookable row
    // have to test the result.
    return out && out->GetUmlVerfahren() == TKostUmlage::Manuell ? Gefunden : NichtBebuchbar;
}

Belegpruefung::Fund Belegpruefung::Find(const PtString& nummer, Ref<TKostStelle>& out) const {
    const std::uint32_t zahl = Nummer(nummer);
    if (zahl == 0) return OhneNummer;
    if (!m_kreis.GetStelle(out.Out(), static_cast<std::int32_t>(zahl)).Ok()) return Unbekannt;
    // An area is found but can't be posted to; `out` is set in that case too.
    return out->IsBereich() ? NichtBebuchbar : Gefunden;
}

// An account that was entered gives the cost type.
Status Belegpruefung::PruefeKonto() {
    Eingabefeld<PtString>& konto = m_eingabe.Konto;
    // An account that is not new leaves the cost type alone, so one that was entered directly is
    // not overwritten.
    if (!konto.IsNeu()) return Status::Done;
    konto.Remove(Feld::Unberuehrt);
    // Account and cost type share the mark Eingegeben: an emptied account hands it to the cost
    // type, a filled one takes it and clears the cost type, which is then derived below.
    if (konto.wert.IsEmpty()) {
        m_eingabe.KostenArt.Add(Feld::Eingegeben);
    } else {
        konto.Add(Feld::Eingegeben);
        m_eingabe.KostenArt.Set({});
        m_eingabe.KostenArt.Remove(Feld::Eingegeben);
        m_eingabe.KostenArtBez = {};
    }
    m_eingabe.KontoBez = {};
    // An account of 0 is no error here; the derivation is skipped.
    if (konto.wert.ToDouble() == 0) return Status::Done;

    Ref<TFibuProject> fibu;
    QZManager* const manager = GetCurrentQZManager();
    // The account is looked up in the accounts of the voucher's year, which also fills its name.
    // If the manager, the project or the year can't be had, this test is passed over and the cost
    // type is derived all the same.
    if (manager && manager->GetFibuProject(fibu.Out()).Ok() &&
        fibu->SetWJ(m_beleg.GetWJ().GetBeginn()).Ok() &&
        !fibu->GetKonto(konto.wert.ToDouble(), m_eingabe.KontoBez).Ok()) {
        Falsch(konto, "Eingegebene Nummer " + konto.wert + " konnte nicht als Konto gefunden werden.");
        return falscherWert;
    }
    return LeiteKostenartAb();
}

Status Belegpruefung::LeiteKostenartAb() {
    constexpr std::int32_t ausFibu = 0, alleArten = -1;
    Eingabefeld<PtString>& konto = m_eingabe.Konto;
    // 0 is read below as "no cost type assigned", which is why the status of the call is not
    // asked.
    std::uint32_t zeile = 0;
    (void)m_beleg.GetBelege().Konten().GetZeilenNummer(zeile, konto.wert.ToDouble(), 0, ausFibu, alleArten,
                                                       0);
    if (zeile == 0) {
        Falsch(konto, "Dem Konto " + konto.wert + " ist keine Kostenart zugeordnet.");
        return falscherWert;
    }
    m_eingabe.KostenArt.Set(zeile);
    // Without this PruefeKostenart(), which runs next, could take the derived cost type for one
    // entered by hand and clear the account that it came from.
    m_eingabe.KostenArt.Remove(Feld::Geaendert);
    return Status::Done;
}

Status Belegpruefung::PruefeKostenart() {
    KostEingabePuffer& e = m_eingabe;
    if (e.KostenArt.IsNeu() && IsSelbstErfasst(e.Herkunft)) { // it was entered in place of an account
        e.KontoBez = {};
        // The counterpart of PruefeKonto(): an emptied cost type hands the mark to the account, a
        // filled one clears the account.
        if (e.KostenArt.wert.IsEmpty()) {
            e.Konto.Add(Feld::Eingegeben);
        } else {
            e.KostenArt.Add(Feld::Eingegeben);
            e.Konto.Aendere({});
            e.Konto.Remove(Feld::Eingegeben);
        }
    }
    // Cleared before the search, so that a number that isn't found doesn't keep the name of the
    // former one.
    e.KostenArtBez = {};
    Ref<TKostArt> art;
    const Fund fund = Find(e.KostenArt.wert, art);
    if (fund != Gefunden) return MeldeKostenart(fund, e.KostenArt);
    e.KostenArtBez = art->GetBezeichnung(-1);
    e.FixProzent = art->IsFixPercent();
    e.FixAnteil = art->GetFix();
    // The counter side follows the own cost type until it is changed itself. PruefeGegenart() runs
    // later and checks the copied number.
    if (e.pErweiterung && !e.pErweiterung->GegenKostenArt.Is(Feld::Geaendert))
        e.pErweiterung->GegenKostenArt.Set(e.KostenArt.wert);
    return Status::Done;
}

// Needs pErweiterung to be set, which Pruefe() tests before the call.
Status Belegpruefung::PruefeGegenart() {
    KostEingabeErweiterung& gegen = *m_eingabe.pErweiterung;
    Ref<TKostArt> art;
    const Fund fund = Find(gegen.GegenKostenArt.wert, art);
    gegen.GegenKostenArtBez = art ? art->GetBezeichnung(-1) : PtString();
    return MeldeKostenart(fund, gegen.GegenKostenArt);
}

// In an allocation posting the field KostenArt holds the number of the allocation row, so it is
// searched as TKostUmlage and not as a cost type.
Status Belegpruefung::PruefeUmlagezeile() {
    Ref<TKostUmlage> zeile;
    const Fund fund = Find(m_eingabe.KostenArt.wert, zeile);
    m_eingabe.KostenArtBez = fund == Gefunden ? zeile->GetBezeichnung(-1) : PtString();
    return MeldeKostenart(fund, m_eingabe.KostenArt);
}

// Serves the three sides of a posting. `name` has to be the name field in m_eingabe that belongs
// to `seite`, because the message below reads it from there.
Status Belegpruefung::PruefeKostenstelle(Seite seite, Eingabefeld<PtString>& feld, PtString& name) {
    name = {};
    Ref<TKostStelle> stelle;
    const Fund fund = Find(feld.wert, stelle);
    // A posting of another program may come without cost centre and is distributed later.
    const bool spaeter = seite != Seite::Geber && !IsSelbstErfasst(m_eingabe.Herkunft);
    // On the own side just a missing number may wait, on the counter side an unknown one too. The
    // giving cost centre gets no such respite.
    if (spaeter && (fund == OhneNummer || (fund == Unbekannt && seite == Seite::Gegen))) return Status::Done;
    if (fund != Gefunden) return MeldeFund(fund, feld, feld.wert, "Kostenstelle", keineKostenstelle);
    // Filled before the check for settled cost centres, whose message shows the name.
    name = stelle->GetBezeichnung(-1);
    const KostBuchungsStapel& stapel = m_beleg.GetBuchungsstapel().GetRecord();
    const bool schonGeprueft = stapel.m_sArt == TKostBuchungsstapel::Konsolidierung; // by the subsidiary
    if (schonGeprueft || !stelle->IsAbgerechnetPer(stapel.m_Buchungsdatum)) return Status::Done;
    Falsch(feld, "Abgerechnete Kostenstellen können nicht bebucht werden: " +
                     TKostBelegI::GetBuchungsInfoText(m_eingabe, static_cast<std::int32_t>(seite)));
    return Status::Failed;
}

// The cost centre that gives names the allocation row. Who enters a row in its place means the one whose
// costs it passes on.
Status Belegpruefung::PruefeGeber() {
    KostEingabePuffer& e = m_eingabe;
    // Just the row was entered: its named source becomes the cost centre. If both are new, the
    // cost centre counts and the row is looked up again from it.
    if (e.KostenArt.IsNeu() && !e.UmlageKSt.IsNeu()) {
        Ref<TKostUmlage> umlage;
        if (Find(e.KostenArt.wert, umlage) != Gefunden) return Status::Done; // as the next check tells
        e.UmlageKSt.Aendere(umlage->GetGenannteQuelle());
    }
    // The row is found anew from the cost centre below, so an entered number doesn't survive if
    // FindManuelle() gives another one.
    e.KostenArt.wert = {};
    e.KostenArt.Remove(Feld::Gesetzt);
    const Status geprueft = PruefeKostenstelle(Seite::Geber, e.UmlageKSt, e.UmlageKStBez);
    Ref<TKostStelle> stelle;
    // A cost centre that exists but was refused, being settled for instance, still gets its row;
    // the refusal is kept in `geprueft` and returned afterwards.
    if (Find(e.UmlageKSt.wert, stelle) != Gefunden) return geprueft;
    const std::uint32_t zeile = TKostUmlagen(m_kreis).FindManuelle(*stelle);
    e.KostenArt.wert = zeile;
    if (zeile) return geprueft;
    Falsch(e.UmlageKSt, "Der eingegebenen Kostenstelle ist keine manuelle Umlagezeile zugeordnet.");
    return falscherWert;
}

// --- amounts

void Belegpruefung::PruefeUmlagewerte() {
    KostEingabePuffer& e = m_eingabe;
    switch (e.Wertart.wert) {
    case Belegwert::MengeMalIBL:
    case Belegwert::MengeMalPreis:
        PruefeMenge();
        break;
    case Belegwert::Betrag:
        PruefeUmlagebetrag();
        break;
    default:
        // Leaves before the loop below, so a wrong kind doesn't set the three fields.
        return FalscherWert(e.Wertart, "Ungültige Wertart eingegeben, zulässig 5 Menge x IBL-Preis, "
                                       "6 Menge x manueller Preis, 7 Betrag.");
    }
    // Set after the checks: in the mode Gesetzte an empty field that was not set before is marked,
    // but not reported in this run.
    for (Feld* const feld : {&e.Menge, &e.Preis, &e.Betrag}) feld->Add(Feld::Gesetzt);
}

void Belegpruefung::PruefeUmlagebetrag() {
    KostEingabePuffer& e = m_eingabe;
    // A newly entered home amount stands as it is; otherwise it is converted from the currency
    // amount, before the next line tests it.
    if (!e.Betrag.IsNeu() && e.IsInWaehrung()) PruefeWaehrung();
    if (Fehlt(e.Betrag.wert)) FalscherWert(e.Betrag, "Kein Buchungsbetrag eingegeben");
    e.Betrag.Add(Feld::Sichtbar);
    e.Betrag.Remove(Feld::NurLesen);
    for (Feld* const feld : {&e.Menge, &e.Preis}) {
        feld->Remove(Feld::Sichtbar);
        feld->Add(Feld::NurLesen);
    }
}

void Belegpruefung::PruefeMenge() {
    KostEingabePuffer& e = m_eingabe;
    if (Fehlt(e.Menge.wert)) FalscherWert(e.Menge, "Keine Menge eingegeben");
    e.Menge.Remove(Feld::NurLesen);
    e.Menge.Add(Feld::Sichtbar);
    e.Preis.Add(Feld::Sichtbar);
    if (e.Wertart.wert == Belegwert::MengeMalIBL) {
        Ref<TKostUmlage> zeile;
        // The price comes from the row and is read-only, so whatever stood in the field is
        // replaced; without a bookable row it becomes 0.
        e.Preis.Set(Find(e.KostenArt.wert, zeile) == Gefunden ? zeile->GetIBL() : 0);
        e.Preis.Add(Feld::NurLesen);
        // While somebody is typing it is none of his fields.
        if (zeile && Fehlt(e.Preis.wert) && m_melden != Melden::Gesetzte)
            FalscherWert(e.Preis, "In der Umlagezeile fehlt der IBL-Preis.");
    } else {
        e.Preis.Remove(Feld::NurLesen);
        if (Fehlt(e.Preis.wert)) FalscherWert(e.Preis, "Keinen Preis eingegeben");
    }
    // The amount is derived and thus read-only: a quantity of 4 at a price of 12.5 gives 50.
    e.Betrag.wert = Gerundet(e.Preis.wert * e.Menge.wert);
    e.Betrag.Add(Feld::NurLesen | Feld::Sichtbar);
}

void Belegpruefung::PruefeWerte() {
    KostEingabePuffer& e = m_eingabe;
    // In foreign currency the currency amount is the one required, and Betrag follows from the
    // conversion. Otherwise Betrag itself has to be there.
    if (e.IsInWaehrung()) {
        if (Fehlt(e.WaehrungsBetrag.wert))
            FalscherWert(e.WaehrungsBetrag, "Keinen Buchungsbetrag eingegeben");
        PruefeWaehrung();
    } else if (Fehlt(e.Betrag.wert)) {
        FalscherWert(e.Betrag, "Kein Betrag eingegeben");
    }
    PruefeWertart(e.Wertart, "");
}

// `feld` is appended to the message, to tell the counter side from the own one. In a compact
// project just quantities pass.
void Belegpruefung::PruefeWertart(Eingabefeld<std::int32_t>& wertart, const char* feld) {
    if (!Belegwert::IsKostenart(wertart.wert))
        FalscherWert(wertart, PtString("Ungültige Wertart eingegeben, zulässig 1 Gesamtkosten, 2 fix, "
                                       "3 variabel, 4 Menge") +
                                  feld + ".");
    else if (wertart.wert != Belegwert::Menge && m_kreis.GetProject()->IsCompact())
        FalscherWert(wertart, PtString("Die Beträge der Kostenarten führt die Finanzbuchhaltung. Gebucht "
                                       "werden können nur Mengen (Wertart 4)") +
                                  feld + ".");
}

void Belegpruefung::PruefeWaehrung() {
    // The conversion runs in any case, because it fills Betrag and the currency names; its failure
    // counts just when nothing failed before.
    if (const Status umgerechnet = RechneUm(); m_result == 0) Merke(umgerechnet);
}

void Belegpruefung::PruefeGroesse() {
    for (Eingabefeld<double>* const feld : {&m_eingabe.Betrag, &m_eingabe.Menge})
        if (IsZuGross(feld->wert)) FalscherWert(*feld, "Der Wert ist zu groß.");
}

void Belegpruefung::PruefeBelegdatum(bool datumWarnung) {
    Eingabefeld<PtDate>& datum = m_eingabe.BelegDatum;
    // Months are compared, not days: a voucher of the 28th in a batch of the 15th of the same
    // month brings no warning.
    const bool spaeter = datum.wert.Monat() > m_beleg.GetBuchungsstapel().GetRecord().m_Buchungsdatum.Monat();
    if (datum.wert.IsEmpty()) return FalscherWert(datum, "Kein Belegdatum eingegeben.");
    // A later month is a mere warning and leaves m_result alone, while a missing date is an error.
    if (spaeter && datumWarnung && datum.Is(Feld::Gesetzt) && !datum.Is(Feld::NurLesen) &&
        m_melden != Melden::Nichts)
        GetMessageQueue().Warn() << "Das Belegdatum sollte kleiner oder gleich dem Buchungsdatum sein.";
}

Ref<TWaehrung> Belegpruefung::Waehrungen(const TKostBelegI& beleg) {
    Ref<TWaehrung> waehrungen;
    (void)beleg.GetWJ().GetKreis()->GetProject()->GetWaehrung(waehrungen.Out());
    return waehrungen;
}

// Works in two directions: either the currency amount is given and Betrag follows, or, with
// FolgtHausbetrag(), the home amount leads. The rate tells how much foreign currency one unit of
// home currency is worth.
Status Belegpruefung::RechneUm() {
    KostEingabePuffer& e = m_eingabe;
    e.Flags &= ~KostEingabePuffer::FreierKurs;
    // A quantity has no currency, so whatever was chosen is set back to 0.
    if (e.Wertart.wert == Belegwert::Menge) e.WaehrungsID.Set("0");
    if (Fehlt(e.WaehrungsBetrag.wert)) e.Betrag.Set(0);
    // Leaves before the currency names are cleared, so they stay as they are.
    if (e.Flags & KostEingabePuffer::OhneUmrechnung) return Status::Done;
    e.WaehrungKuerzel = e.HauswaehrungKuerzel = {};
    const Key fremd(e.WaehrungsID.wert.ToInt());
    if (!fremd.IsSet()) {
        // Without foreign currency both amounts are the same number; the question is just which of
        // them is copied.
        e.FolgtHausbetrag() ? e.WaehrungsBetrag.Set(e.Betrag.wert) : e.Betrag.Set(e.WaehrungsBetrag.wert);
        return Status::Done;
    }

    const Ref<TWaehrung> waehrungen = Waehrungen(m_beleg);
    const bool bekannt = waehrungen && waehrungen->CheckWaehrung(fremd);
    const bool fest = bekannt && waehrungen->IsFixerKurs(fremd);
    if (bekannt) {
        e.WaehrungKuerzel = waehrungen->GetKuerzel(fremd);
        e.HauswaehrungKuerzel = waehrungen->GetKuerzel(waehrungen->GetHauswaehrung());
        if (!fest) e.Flags |= KostEingabePuffer::FreierKurs;
    }
    const bool folgt = e.FolgtHausbetrag();
    // Takes the stored home amount, so that an unchanged posting is neither asked for a rate nor
    // calculated anew at another one.
    if (!folgt && IsUmgerechnet(fremd)) {
        e.Betrag.Set(m_beleg.GetRecord().m_Betrag);
        return Status::Done;
    }
    const double bisheriger = e.GetBelegkurs();
    // An empty rate is replaced by that of the voucher just when Folgebetrag is set; an entered
    // rate goes first.
    double kurs = Fehlt(e.Kurs.wert) && e.Folgebetrag ? bisheriger : e.Kurs.wert;
    // For a fixed currency one home unit is converted, and the result replaces an entered rate. A
    // free one just has to be known.
    const bool gilt = fest ? waehrungen->CalcFromTo(Key(), fremd, 1, kurs).Ok()
                           : bekannt || (folgt && !Fehlt(bisheriger)); // it was known once
    if (!gilt) {
        Falsch(e.WaehrungsID, "Fehlerhafte WährungsID");
        e.Betrag.Set(0);
        return falscherWert;
    }
    if (Fehlt(kurs)) {
        // In the quieter modes a missing rate is let pass while the currency is unchanged; Betrag
        // then stays as it is.
        if (!e.WaehrungsID.Is(Feld::Geaendert) && m_melden != Melden::Alles) return Status::Done;
        Falsch(e.Kurs, "Kein Kurs eingegeben.");
        return falscherWert;
    }
    e.SetBelegkurs(kurs);
    // The rate can't be 0 here, as the test above has left by then. 110 in foreign currency at a
    // rate of 1.1 gives 100 in home currency.
    folgt ? e.SetBetrag(e.Betrag.wert) : e.Betrag.Set(Gerundet(e.WaehrungsBetrag.wert / kurs));
    return Status::Done;
}

// The voucher has this amount already, converted at a rate that it doesn't keep. Who enters a rate, or
// another amount in home currency, wants it anew.
bool Belegpruefung::IsUmgerechnet(const Key& fremd) const {
    const KostBeleg& beleg = m_beleg.GetRecord();
    const Eingabefeld<double>& eigener = m_eingabe.Betrag;
    // Take a voucher of 110 foreign and 100 home: with an empty rate and both amounts unchanged
    // this holds, but with 120 foreign it fails and a rate is needed.
    return fremd == beleg.m_Waehrung && Fehlt(m_eingabe.Kurs.wert) &&
           IsGleich(m_eingabe.WaehrungsBetrag.wert, beleg.m_WaehrungsBetrag) &&
           (!eigener.IsNeu() || IsGleich(eigener.wert, beleg.m_Betrag));
}

// --- balances

void Belegpruefung::FuelleSalden() {
    // Allocation rows and standing batches get 0 as balance, as does a side whose flag Pruefe()
    // has not set.
    const bool gefragt = !m_eingabe.Umlagezeile && !m_beleg.GetBuchungsstapel().IsDauerstapel();
    m_eingabe.Saldo =
        gefragt && m_hatSaldo ? Saldo(m_eingabe.KostenArt.wert, m_eingabe.KostenStelle.wert) : 0;
    if (!m_eingabe.pErweiterung) return;
    KostEingabeErweiterung& gegen = *m_eingabe.pErweiterung;
    gegen.GegenSaldo =
        gefragt && m_hatGegensaldo ? Saldo(gegen.GegenKostenArt.wert, gegen.GegenKostenStelle.wert) : 0;
}

// Adds fixed and variable costs from the first month up to the batch's period: period 3 takes the
// months 0, 1 and 2, so six values. Without results the balance is 0.
double Belegpruefung::Saldo(const PtString& koa, const PtString& kst) const {
    Ref<TKostErgebnis> werte;
    const Status gefragt =
        m_beleg.GetWJ().GetWerteContent()->GetErgebnisWerte(werte.Out(), Nummer(koa), Nummer(kst), {});
    double saldo = 0;
    if (!gefragt.Ok()) return saldo;
    for (std::int32_t monat = 0; monat < m_beleg.GetBuchungsstapel().GetPeriode().Nummer(); ++monat) {
        for (const std::int32_t zeile : {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel}) {
            double wert = 0;
            (void)werte->GetElementWert(wert, zeile, monat);
            saldo += wert;
        }
    }
    return saldo;
}

} // namespace zerna
