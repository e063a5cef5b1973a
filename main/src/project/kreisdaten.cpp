// Who uses the data of a unit from outside: key figures of the other one, scorecards, other clients, jobs and
// filed reports.
#include "kreisdaten.h"

#include "analyses/balancedscorecards.h"
#include "fwcore/berichtsablage.h"
#include "fwcore/changelog.h"
#include "fwcore/jobkette.h"
#include "fwcore/qzmanager.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/mandanten.h"
#include "project/tkostprojectimp.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "userguard/userguard.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

namespace {

// The settings of a consolidation in this database name the unit of a client, or any of his (-1).
Status Konsolidiert(PtBase& base, std::uint32_t mandant, std::int32_t kreis, bool& out) {
    PtOnDemandSet<KostKonsMandant> einstellungen;
    const Status read =
        PtQuery<KostKonsMandant>().Set(&KostKonsMandant::m_ulNummer, mandant).Run(base, einstellungen);
    const auto nennt = [&](const KostKonsEntry& eintrag) { return kreis == -1 || eintrag.Kreis == kreis; };
    // Filled from whatever settings were loaded, even if the read failed; a false can be relied on
    // only together with a good status.
    out = false;
    for (const Ref<KostKonsMandant>& einer : einstellungen)
        out |= std::ranges::any_of(einer->m_setEntries, nennt);
    return read;
}

} // namespace

PtString project::Kreisname(std::int32_t nr) {
    // Units count from 0, their names from 1: unit 0 is "KOST 1".
    return PtString("KOST ") + (nr + 1);
}

void project::Protokolliere(const TMandant& mandant, const PtString& kreis, const PtString& text) {
    ChangeLogEntry eintrag;
    eintrag.mandant = mandant.GetMandantNr();
    eintrag.objektart = "Kostkreis";
    eintrag.objekt = kreis;
    eintrag.text = text;
    ChangeLog::Write(eintrag);
}

void project::CopyMonate(const KostKreis& von, KostKreis& nach) {
    nach.m_dateBuchungsmonat = von.m_dateBuchungsmonat;
    nach.m_dateGesperrt = von.m_dateGesperrt;
    nach.m_datePrognose = von.m_datePrognose;
    nach.m_ulPrognose = von.m_ulPrognose;
}

void project::ClearCaches(TKostProjectImp& projekt) {
    // Both units must exist, as the pointers are used unchecked. The returned number of a year
    // with an outdated carry-forward is of no interest here.
    for (const std::int32_t nr : {0, 1}) (void)projekt.GetKostKreis(nr)->ClearCacheMap();
}

Status project::DeleteAuftraege(TMandant& mandant) {
    constexpr std::int32_t kostenrechnung = TKostProjectImp::ProgrammOf(0);
    const Status deleted = JK_Auftraege::DeleteAuftraege(mandant, kostenrechnung);
    // Jobs that are already gone are as good as deleted; other errors reach the caller.
    return deleted.IsGone() ? Status() : deleted;
}

Status project::DeleteVorhandeneBerichte(TKostProjectImp& projekt) {
    const Status deleted = projekt.DeleteBerichte();
    // GetBerichte answers Failed where there is no manager, no client or nothing to list, and that
    // must not stop the caller. Other errors are passed on.
    return deleted == Status::Failed ? Status() : deleted;
}

Status project::FindKonsolidierer(const TMandant& mandant, std::int32_t kreis, std::vector<PtString>& out) {
    const std::uint32_t nummer = mandant.GetMandantNr();
    return FuerAlleMandanten("Vielleicht konsolidiert er diesen.", [&](const TMandant& anderer) {
        // Asked about all units (-1), the client's own settings don't count; asked about one unit
        // they do, since his other unit may consolidate it.
        if (kreis == -1 && anderer.GetMandantNr() == nummer) return Status(Status::Done);
        bool konsolidiert = false;
        const Status asked = Konsolidiert(anderer.GetBase(), nummer, kreis, konsolidiert);
        // Noted before the status is returned, so a hit is kept even if the rest of that client
        // could not be read.
        if (konsolidiert)
            out.push_back(NenneMandant("Mandant ", anderer.GetMandantNr(), "einem anderen Mandanten"));
        return asked;
    });
}

namespace {

// Also those that get them through others.
std::vector<PtString> KennzahlenAus(TKostKreis& kreis, std::int32_t quelle) {
    // Works in two passes over the key figures. The first notes the numbers of those whose formula
    // names the other unit, the second takes these and those whose formula refers to a noted one.
    // If 10 names the unit and 20 uses 10, the first pass notes 10 and the second names both.
    std::vector<Ref<TKostKennZahl>> alle;
    std::vector<std::uint32_t> lesende;
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle())
        if (const auto kennzahl = zeile.As<TKostKennZahl>()) alle.push_back(kennzahl);
    for (const auto& kennzahl : alle)
        if (kennzahl->GetLesbareFormel().NenntKreis(quelle)) lesende.push_back(kennzahl->GetNummer());
    std::vector<PtString> namen;
    if (lesende.empty()) return namen;
    for (const auto& kennzahl : alle)
        if (std::ranges::count(lesende, kennzahl->GetNummer()) ||
            kennzahl->GetLesbareFormel().CheckForZeile(lesende, kreis, nullptr))
            namen.push_back("Ergebniszeile " + PtString(kennzahl->GetNummer()) + " von " +
                            project::Kreisname(kreis.GetKostKreisNr()));
    return namen;
}

} // namespace

Status TKostProjectImp::GetLeser(std::int32_t nr, std::vector<PtString>& out) {
    if (!GetMandant()) return Status::Failed;
    // For 0 the other unit is 1 and for 1 it is 0. With another value, such as -1, there is no
    // other unit: key figures are left out, while scorecards and consolidations are still asked.
    TKostKreis* const anderer = nr == 0 || nr == 1 ? GetKostKreis(1 - nr) : nullptr;
    if (anderer) std::ranges::move(KennzahlenAus(*anderer, nr), std::back_inserter(out));
    TKostBalancedScoreCards karten(this);
    if (anderer) (void)karten.Filter();
    for (const Ref<TKostBalancedScoreCard>& karte : Walk<TKostBalancedScoreCard>(karten))
        if (std::ranges::count(karte->GetNennungen(), nr, &Nennung::kreis))
            out.push_back("Scorecard \"" + karte->GetBezeichnung() + "\"");
    std::vector<PtString> konsolidierer;
    const Status asked = project::FindKonsolidierer(*GetMandant(), nr, konsolidierer);
    for (const PtString& einer : konsolidierer) out.push_back("Die Konsolidierung von " + einer);
    // The names found so far stay in the list even if this fails; they are appended to what the
    // caller already had in it.
    return asked;
}

// --- filed reports

Status TKostProjectImp::GetBerichte(std::vector<Bericht>& out) const {
    const QZManager* const manager = GetCurrentQZManager();
    if (!manager || !GetMandant()) return Status::Failed;
    // Reports are filed by user, and without a user name they are looked up under "Lokal". The
    // same name has to be used when filing, or they are not found.
    const PtString user = QrvGetUserName(manager->Base());
    const Status found = manager->Ablage().Berichte(user.IsEmpty() ? PtString("Lokal") : user,
                                                    GetMandant()->GetMandantNr(), out);
    // The store is asked by user and client alone, so reports of other areas have to be dropped
    // here, or DeleteBerichte would delete them as well.
    std::erase_if(out, [](const Bericht& bericht) { return bericht.bereich != "Controllingbericht"; });
    // An end without results becomes Failed, which DeleteVorhandeneBerichte in turn takes for
    // nothing to do.
    return found.IsEnd() ? Status(Status::Failed) : found;
}

Status TKostProjectImp::DeleteBerichte() {
    std::vector<Bericht> berichte;
    // Starts with the status of the listing, so a failed listing is still reported after the
    // reports it did yield were deleted.
    Status deleted = GetBerichte(berichte);
    for (const Bericht& bericht : berichte) {
        const Status done = Berichtsablage::Current().Loeschen(bericht);
        // One that has vanished meanwhile counts as deleted. Other failures are logged and
        // collected, and the loop goes on with the next report.
        if (done.Ok() || done.IsGone()) continue;
        GetMessageQueue().Error() << "Der Bericht " << bericht.ordner << " konnte nicht gelöscht werden.";
        deleted |= done;
    }
    return deleted;
}

namespace {

constexpr std::uint32_t verwaisteBerichte = 15; // among the texts of a project

} // namespace

Status project::MerkeVerwaisteBerichte(KostProjekt& record, const PtDate& von, const PtDate& bis) {
    // Year and month of both dates make four parts: January 2020 to December 2021 is kept as
    // "2020;1;2021;12". The day is lost, and the reader has to expect the same order.
    const auto text = [](const PtDate& datum) { return PtString(datum.m_sJahr) + ";" + datum.m_bMonat; };
    return ChangeRecord(&record,
                        [&] { record.m_mapPropDataExt.Set(verwaisteBerichte, text(von) + ";" + text(bis)); });
}

void project::LoescheVerwaisteBerichte(TKostProjectImp& projekt) {
    KostProjekt& record = *projekt.GetRecord();
    const std::vector<PtString> teile = record.m_mapPropDataExt.Text(verwaisteBerichte).Split(';');
    // No note gives no four parts, so there is nothing to do. In a read-only database the note
    // could not be removed, so it waits for a later opening.
    if (teile.size() != 4 || !projekt.GetMandant() || record.Base().IsReadOnly()) return;
    // Takes two neighbouring parts, so 0 gives the first month and 2 the last, each as its first
    // day.
    const auto monat = [&](std::size_t i) { return PtDate(teile[i].ToInt(), teile[i + 1].ToInt(), 1); };
    // Started before the note is removed: should the removal fail, the deletion is started again
    // next time instead of being forgotten.
    projekt.GetMandant()->StarteBerichteLoeschen("Controllingbericht", monat(0), monat(2));
    (void)ChangeRecord(&record, [&] { record.m_mapPropDataExt.Remove(verwaisteBerichte); });
}

} // namespace zerna
