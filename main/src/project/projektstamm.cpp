// Master data of both units as the host's other programs know them: they ask the project, by unit and number.
#include "project/tkostprojectimp.h"

#include "costcentres/kostcategories.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/tmandant.h"
#include "fwcore/wuerfel.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/rechte.h"
#include "rows/kontenbereiche.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

namespace {

// Shared answer for a unit that can't be used and for writes that don't go through. GetKostArt and
// GetKostenStelle return the same -2 for a number they can't find.
constexpr std::int32_t nichtMoeglich = -2;
constexpr std::int32_t fibukonto = 2, zeileKost1 = 4, zeileKost2 = 5; // kinds of TIdentifikation
constexpr std::int32_t kategorien = 0x100;
constexpr std::int32_t rechteNichtKopiert = 3; // of the installation's protocol

} // namespace

// --- rows and cost centres

Status TKostProjectImp::AddKostArt(std::int32_t kreis, std::int32_t& nummer, PtString& name,
                                   std::int32_t fixProzent, double fix) {
    // Here any kreis other than 0 means the second unit, whereas IsMasterDataPresent and
    // GetKontenbereiche take only 1 for it.
    TKostKreis* const ziel = GetKostKreis(kreis != 0);
    if (!ziel || ziel->IsNew()) return nichtMoeglich;
    JointUnitOfWork unit = MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return nichtMoeglich;
    Ref<TKostZeile> zeile;
    if (!ziel->GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer, TKostZeile::Kostenart).Ok())
        return Status::Failed;
    const auto art = zeile.As<TKostArt>();
    const Status described = EditObject(*art, [&] {
        art->SetBezeichnung(name);
        art->SetFixPercent(fixProzent != 0);
        art->SetFix(fix);
    });
    return described.Ok() && unit.Commit().Ok() ? Status::Done : Status(nichtMoeglich);
}

Status TKostProjectImp::GetKostArt(std::int32_t kreis, std::int32_t& nummer, PtString& name) {
    name = {};
    if (nummer == 0) return Status::Failed;
    TKostKreis* const quelle = GetKostKreis(kreis != 0);
    // A missing or new unit counts as Done with an empty name, so callers have to look at the name
    // and not at the status alone.
    if (!quelle || quelle->IsNew()) return Status::Done;
    Ref<TKostZeile> zeile;
    if (!quelle->GetZeile(zeile.Out(), nummer).Ok()) return -2;
    // The row exists but is of another type, which the answer carries: type 2 gives -5, and -3
    // minus the answer gives the type back.
    if (!zeile->IsKostenart()) return -3 - zeile->GetType();
    name = zeile->GetBezeichnung(-1);
    return Status::Done;
}

Status TKostProjectImp::AddKostenStelle(std::int32_t kreis, KontoNummer& nummer, PtString& name,
                                        PtString& verantwortlich, std::int16_t vortrag) {
    TKostKreis* const ziel = GetKostKreis(kreis != 0);
    if (!ziel || ziel->IsNew()) return nichtMoeglich;
    // Asked before the unit of work opens, so a refusal changes no data and only puts an error in
    // the queue.
    if (IsKStNichtAnlegenProjekt()) {
        GetMessageQueue().Error() << "Die Kostenstellen-Anlage durch andere Projekte ist nicht gestattet.";
        return Status::Failed;
    }
    JointUnitOfWork unit = MitModellen(First::Own);
    if (!unit.Begun().Ok()) return nichtMoeglich;
    Ref<TKostStelle> stelle;
    const auto kst = static_cast<std::int32_t>(nummer.ToUInt32());
    if (!ziel->GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), kst).Ok()) return Status::Failed;
    Status added = EditObject(*stelle, [&] {
        if (stelle->GetBezeichnung(-1).IsEmpty()) stelle->SetBezeichnung(name); // unless it has one already
        stelle->SetVortrag(vortrag != 0);
        stelle->SetVerantwortlicher(verantwortlich);
    });
    // The mark is set before the commit and its result is dropped: failing to set it doesn't keep
    // the cost centre from being saved.
    if (added.Ok()) (void)ziel->SetNewMasterData(true);
    if (added.Ok()) added = unit.Commit();
    return added.Ok() ? Status::Done : Status(nichtMoeglich);
}

Status TKostProjectImp::GetKostenStelle(std::int32_t kreis, KontoNummer& nummer, PtString& name,
                                        std::int32_t& abgerechnet, std::int32_t ohneBereiche,
                                        const PtDate& datum) {
    name = {};
    abgerechnet = 0;
    if (nummer.IsNone()) return Status::Failed;
    TKostKreis* const quelle = GetKostKreis(kreis != 0);
    if (!quelle) return Status::Done;
    Ref<TKostStelle> stelle;
    if (!quelle->GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer.ToUInt32())).Ok()) return -2;
    // With ohneBereiche 0 a range is answered like a cost centre: its name comes back, and
    // abgerechnet stays 0 because of the test below.
    if (stelle->IsBereich() && ohneBereiche) return -3;
    abgerechnet = !stelle->IsBereich() && stelle->IsAbgerechnetPer(datum);
    name = stelle->GetBezeichnung(-1);
    return Status::Done;
}

bool TKostProjectImp::AreRequiredDataAvailable(const PtString& was, std::int32_t kreis, const PtDate&) {
    if (!(was.ToLower() == "kostenstellen")) return false;
    // -1 asks both units, 0 or 1 just that one; a value such as 2 matches neither and gives false.
    // One unit with an entry is enough.
    return std::ranges::any_of(std::array{0, 1}, [&](std::int32_t nr) {
        TKostKreis* const quelle = kreis == nr || kreis == -1 ? GetKostKreis(nr) : nullptr;
        return quelle && !quelle->GetStellenVerwaltung()->Alle().empty();
    });
}

std::int32_t TKostProjectImp::IsMasterDataPresent(std::int32_t& kreis, std::int32_t was, std::int32_t zeilen,
                                                  std::int32_t stellen, bool auchAnderer) {
    const std::int32_t nr = kreis == 1;
    TKostKreis* const quelle = GetKostKreis(nr);
    if (!quelle) return -1;
    const std::int32_t vorhanden = quelle->IsMasterDataPresent(was, zeilen, stellen);
    if (!(was & kategorien)) return vorhanden;
    if (quelle->GetKostCategoriesMgmt()->IsRelevant()) return vorhanden | kategorien;
    // The other unit steps in only with auchAnderer and only when the categories of the asked one
    // aren't relevant. Then kreis is changed for the caller: asked with 0, it comes back as 1. The
    // remaining bits still describe the unit that was asked.
    TKostKreis* const anderer = auchAnderer ? GetKostKreis(1 - nr) : nullptr;
    if (!anderer || !anderer->GetKostCategoriesMgmt()->IsRelevant()) return vorhanden;
    kreis = 1 - nr;
    return vorhanden | kategorien;
}

// --- accounts

TKontenbereiche* TKostProjectImp::GetKontenbereiche(std::int32_t kreis, const PtDate& datum) {
    TKostKreis* const quelle = GetKostKreis(kreis == 1);
    return quelle ? quelle->GetKontenbereiche(datum) : nullptr;
}

// Finds the row an account belongs to and, if konten is given, the accounts the ledger lists in
// that row's ranges. The row is the main result: if the ledger can't be reached, konten stays as
// it was and the answer is still that of the first lookup.
Status TKostProjectImp::GetKontoZuordnung(const TIdentifikation& konto, TIdentifikation& zeile,
                                          TPtrList* konten, const PtDate& datum, std::int32_t kreis) {
    TKontenbereiche* const zuordnung = GetKontenbereiche(kreis, datum);
    if (!zuordnung || konto.art != fibukonto) return Status::Failed;
    std::uint32_t nummer = 0;
    const Status found = zuordnung->GetZeilenNummer(nummer, konto.konto.ToDouble(), 0, 0, -1, 0);
    if (!found.Ok()) return found;
    zeile.art = kreis == 1 ? zeileKost2 : zeileKost1;
    zeile.zeile = nummer;
    if (!konten) return found;

    const auto wuerfel = MakeRef<TWuerfel>();
    const std::uint32_t bereich =
        wuerfel->LoadBereich(GetMandant()->GetMandantNr(), datum, GetMandant()->KostKreise());
    Ref<TDataInterface> fibu;
    if (!bereich || !wuerfel->GetDataInterface(bereich, "Finanzbuchhaltung", fibu.Out()).Ok()) return found;
    // A row can hold several ranges, von and bis being the ends of each. The ledger is asked once
    // per range and its status is dropped, so a range that can't be read doesn't change the
    // answer.
    for (const auto& [von, bis] : zuordnung->GetFibukonten(nummer)) {
        std::vector<TIdentifikation> darin;
        (void)fibu->GetIdentListFromTo({fibukonto, von}, {fibukonto, bis}, darin);
        // Each entry is allocated separately and handed over by pointer; this method keeps none of
        // them.
        for (const TIdentifikation& eines : darin) konten->AddTail(new TIdentifikation(eines));
    }
    return found;
}

Status TKostProjectImp::SetKontoZuordnung(const TIdentifikation& konto, TIdentifikation& zeile,
                                          const PtDate& datum, std::int32_t kreis) {
    TKostKreis* const ziel = GetKostKreis(kreis);
    if (!ziel || konto.art != fibukonto) return Status::Failed;
    // The right and the target row are both checked before the assignment is touched, so these
    // refusals leave it as it was.
    if (!HatRecht(m_record->Base(), recht::Zeilenstamm)) {
        GetMessageQueue().Error()
            << "Es liegt keine Benutzerberechtigung für den Zeilenstamm in Zade/Zozuroduduv vor.";
        return Status::Failed;
    }
    const std::uint32_t nummer = zeile.zeile.ToUInt32();
    Ref<TKostZeile> neue;
    // Number 0 takes the account out of its range and needs no row; any other number needs an
    // existing Kostenart. The result of GetZeile is dropped because a null neue says enough to
    // pick the message.
    if (nummer) (void)ziel->GetZeile(neue.Out(), static_cast<std::int32_t>(nummer));
    if (nummer && (!neue || !neue->IsKostenart())) {
        GetMessageQueue().Error() << (neue ? "Die eingegebene Zeile ist keine Kostenart!"
                                           : "Die eingegebene Zeile existiert nicht!");
        return Status::Failed;
    }
    TKontenbereiche& zuordnung = *GetKontenbereiche(kreis, datum);
    const double welches = konto.konto.ToDouble();
    std::uint32_t bisher = 0;
    const Status changed = nummer ? zuordnung.MoveKonto(0, welches, nummer)
                                  : zuordnung.DeleteBereichPerKonto(0, welches, bisher);
    // On success zeile is left as given. On failure it gets the row that the lookup still finds
    // for the account, so the caller can show what really applies.
    if (changed.Ok()) return changed;
    (void)zuordnung.GetZeilenNummer(bisher, welches, 0, 0, -1, 0);
    zeile.zeile = bisher;
    return changed;
}

std::int32_t TKostProjectImp::CheckFibuBuKreisKost() const {
    // True without a client, or when each bit of Kreise is also in KostKreise. With Kreise 0b0110
    // and KostKreise 0b0010, bit 0b0100 is left over and the answer is 0.
    return !GetMandant() || !(GetMandant()->Kreise() & ~GetMandant()->KostKreise());
}

Status TKostProjectImp::GetFibuBuKreisKost(std::uint32_t& kreise) const {
    kreise = 0;
    if (!GetMandant()) return Status::Failed;
    if (!GetMandant()->Kreise()) return -2;
    kreise = GetMandant()->KostKreise();
    return Status::Done;
}

// --- user rights

Status TKostProjectImp::SetAllowedUsersFromRangeToKSt() {
    // The answers tell the cases apart: Failed when copying is switched off, -2 when the change
    // flag isn't set, -3 when no user is restricted, -4 when m_sperre stands at Schreiben and the
    // copy isn't tried, -5 when it was tried and failed. Only the last two are logged.
    if (!IsCopyKStUserRights()) return Status::Failed;
    if (!IsKStUserRightsChanged()) return -2;
    const PtBase& base = m_record->Base();
    if (std::ranges::none_of(GetAllUsers(base),
                             [&](const PtString& user) { return TKostStelle::IsEingeschraenkt(base, user); }))
        return -3;
    const bool isGesperrt = m_sperre.Get() == StufenSperre::Schreiben;
    if (!isGesperrt && CopyUserRights().Ok()) return Status::Done;
    Protokolliere(
        rechteNichtKopiert,
        "Die Benutzerrechte konnten nicht von den Bereichen in die Kostenstellen kopiert werden, da "
        "das Sperren aller Kostenstellen nicht möglich war.");
    return isGesperrt ? -4 : -5;
}

Status TKostProjectImp::CopyUserRights() {
    JointUnitOfWork unit = MitModellen(First::Shared);
    Status copied = unit.Begun();
    for (const std::int32_t nr : {0, 1}) {
        TKostKreis* const kreis = GetKostKreis(nr);
        if (kreis && copied.Ok()) copied = kreis->GetStellenVerwaltung()->SetAllowedUsersFromRangeToKSt();
    }
    // The flag is reset only after both units took the rights over, and within the same unit of
    // work. If it were reset after a failure, the next call would end with -2 and not try again.
    if (copied.Ok()) copied = SetKStUserRightsChanged(false);
    return copied.Ok() ? unit.Commit() : copied;
}

} // namespace zerna
