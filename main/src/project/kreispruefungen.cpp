// What the host asks before it lets its users do something, and what it reports on changes.

#include "project/basiskostkreis.h"

#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/link.h"
#include "fwcore/qzmanager.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/stammprotokoll.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/auswertung.h"
#include "rows/kontenbereiche.h"
#include "rows/kosttabelle.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"
#include "values/rechentree.h"
#include "values/wertecontent.h"

namespace {

constexpr std::int32_t zeilenAufgabe = 1066; // work item that shows the rows

// " Zeile 10 ->  Zeile 20"
PtString Text(const std::vector<Zeilenbezug>& pfad) {
    PtString text;
    for (const Zeilenbezug& bezug : pfad) {
        // Units count from 0 but are shown from 1: kreis 0 with row 10 gives "Kost 1 / Zeile 10".
        // A kreis of -1 stands for a reference without a unit, and only the row is shown.
        const PtString kreis = bezug.kreis == -1 ? PtString() : "Kost " + PtString(bezug.kreis + 1) + " /";
        AddPart(text, kreis + " Zeile " + bezug.zeile, " -> ");
    }
    return text;
}

} // namespace

// Returns true when there is no cycle. With melden false the result is the same, but nothing is
// told or opened.
bool TBasisKostKreis::CheckAllErgZeilen(bool melden) {
    const std::optional<Zyklus> zyklus = Zyklus::Find(*this);
    if (!zyklus || !melden) return !zyklus;
    const LogGroup zusammen;
    GetMessageQueue().SetTitle("Folgende Ergebniszeilen bilden einen Zyklus:");
    // A cycle through percentage planning has a kostenart and is told as that pair of rows; any
    // other is told as its path.
    if (zyklus->kostenart)
        GetMessageQueue().Error() << "Die Ergebniszeile " << zyklus->basis
                                  << " wird für die prozentuale Planung der Zeile " << zyklus->kostenart
                                  << " als Basiszeile verwendet. ";
    else
        GetMessageQueue().Error() << Text(zyklus->pfad);
    Link link;
    // Only a TKostKreis with a project can add the client to the link; for other units the link
    // carries just the work item. Whether the host follows it doesn't change the result.
    const auto* const kreis = dynamic_cast<const TKostKreis*>(this);
    if (kreis && kreis->GetProject()) link.Add("mandant", kreis->GetProject()->GetMandant()->GetMandantNr());
    if (QZManager* const manager = GetCurrentQZManager())
        (void)manager->HandleLink(link.Add("WOID", zeilenAufgabe));
    return false;
}

// Both was and the result are sums of the bits below, and a kind that isn't asked for is never
// looked up. With was = 5, rows and reports are checked; if only reports exist, the result is 4.
// The arguments zeilen and stellen narrow just the rows and the cost centres.
std::int32_t TBasisKostKreis::IsMasterDataPresent(std::int32_t was, std::int32_t zeilen,
                                                  std::int32_t stellen) {
    enum {
        Zeilen = 1,
        Stellen = 2,
        Auswertungen = 4,
        Zeilenschemen = 8,
        Stellenschemen = 16,
        Spaltenschemen = 32,
        Konten = 64
    };
    std::int32_t vorhanden = 0;
    if (was & Zeilen) {
        TKostTabelle tabelle(*this, zeilen);
        (void)tabelle.Filter(zeilen);
        if (tabelle.GetCount()) vorhanden |= Zeilen;
    }
    if (was & Stellen) {
        TKostStellen menge(*this, TKostStellen::AlleArten, PtDate(0));
        (void)menge.Filter(stellen);
        if (menge.GetCount()) vorhanden |= Stellen;
    }
    if (was & Auswertungen && !TKostAuswertungen(*this).Alle().empty()) vorhanden |= Auswertungen;
    if (was & Zeilenschemen && !TKostLayoutSchemen(*this, TKostLayoutSchema::Zeilen).Alle().empty())
        vorhanden |= Zeilenschemen;
    if (was & Stellenschemen && !TKostLayoutSchemen(*this, TKostLayoutSchema::Stellen).Alle().empty())
        vorhanden |= Stellenschemen;
    if (was & Spaltenschemen && !TKostSpaltenSchemen(*this).Alle().empty()) vorhanden |= Spaltenschemen;
    if (was & Konten && TKontenbereiche(*this).GetNum()) vorhanden |= Konten;
    return vorhanden;
}

bool TKostKreis::LiegenGesperrteDatenVor(std::uint32_t zeile) {
    // Stays at date 0 when there is no project or the project can't tell the date.
    PtDate gesperrt(0);
    if (m_project) (void)m_project->GetDateGesperrt(gesperrt);
    return std::ranges::any_of(AlleWJ(), [&](const Ref<TKostWJ>& wj) {
        // A year matters if its first month isn't after the locked one and its values have an
        // entry for the row.
        return wj->GetBeginn().Monat() <= gesperrt.Monat() && wj->GetWerteContent()->IsPersEntry(zeile);
    });
}

bool TBasisKostKreis::CheckForKontozuordnungFeinsteuerung(bool leise) {
    return TKontenbereiche(*this).CheckForFeinsteuerung(leise);
}
bool TKostKreis::CheckForKontozuordnungFeinsteuerung(bool leise) {
    // The master data's ranges are checked first, then those of each year with an assignment of
    // its own. No hit ends the loop, so a caller who isn't leise can learn of all of them.
    bool found = TBasisKostKreis::CheckForKontozuordnungFeinsteuerung(leise);
    for (const Ref<TKostWJ>& wj : AlleWJ())
        if (wj->HasKontoZuordnung()) found |= TKontenbereiche(*this, wj.Get()).CheckForFeinsteuerung(leise);
    return found;
}

Status TKostKreis::SetBereicheChanged() {
    // Nothing to do without a project, without copied user rights, or when the mark is set
    // already; this spares a second write.
    if (!m_project || !m_project->IsCopyKStUserRights() || m_project->IsKStUserRightsChanged())
        return Status::Done;
    return m_project->SetKStUserRightsChanged(true);
}

// A compact project takes the next row from the row administration, so werte may be null there.
// Otherwise the values decide, and null values mean Failed.
Status TKostKreis::GetNextKoA(const TKostWerteKSt* werte, std::uint32_t nach, std::uint32_t& zeile) {
    if (!m_project || !m_project->IsCompact())
        return werte ? werte->GetNextKoA(nach, zeile) : Status(Status::Failed);
    std::int32_t naechste = 1;
    const Status found = GetZeilenVerwaltung()->GetPrevNextNr(nach, naechste);
    // On failure the caller's zeile stays as it was.
    if (found.Ok()) zeile = static_cast<std::uint32_t>(naechste);
    return found;
}

bool TKostKreis::IsCompactAllowed() {
    if (IsNew()) return true;
    bool erlaubt = true;
    // Each finding is told and the check goes on, so the user sees all obstacles at once.
    const auto melde = [&](const PtString& befund) {
        GetMessageQueue().Error() << "In Kostkreis " << GetKostKreisNr() + 1 << befund;
        erlaubt = false;
    };
    for (const Ref<TKostWJ>& wj : AlleWJ()) {
        if (wj->IsBebucht())
            melde(" wurden im Wirtschaftsjahr " + StrmFmt(wj->GetBeginn(), 2).Text() + " - " +
                  StrmFmt(wj->GetEnde(), 2).Text() + " Buchungen gefunden.");
    }
    const auto& stellen = GetStellenVerwaltung()->Alle();
    if (stellen.size() > 1) melde(" wurden mehr als eine Kostenstelle gefunden.");
    // One cost centre is allowed if its number is 1 and it isn't a range; having none is fine,
    // too. With number 5 only the first message comes, even for a range.
    if (stellen.size() == 1 && stellen.front()->GetNummer() != 1)
        melde(" hat die Kostenstelle nicht die Nummer 1.");
    else if (stellen.size() == 1 && stellen.front()->IsBereich())
        melde(" ist die Kostenstelle mit Nummer 1 ein Bereich.");
    return erlaubt;
}

void TBasisKostKreis::GetDataChanges(std::vector<StammAenderung>& out, const PtDate& seit) const {
    // An empty seit lets every record through, and a change on the very day of seit still counts.
    if (!m_record || (!seit.IsEmpty() && m_record->m_dateChangeDate < seit)) return;
    StammAenderung zeile = AenderungOf(*m_record, 1, "Koststamm", 0, {});
    zeile.nummer = {};
    out.push_back(zeile);
}
