// What a client's cost accounting hands to the host's other programs.
#include "costcentres/kostenstelle.h"
#include "fwcore/link.h"
#include "fwcore/qzmanager.h"
#include "fwcore/tmandant.h"
#include "hostitems/controlinterface.h"
#include "hostitems/kddeitem.h"
#include "hostitems/kostansichten.h"
#include "postings/schnittstellen.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/rechte.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

// Makes the object for a known id and hands it over as a raw pointer; other ids go to the base
// class. In a compact project the posting interface returns Done without setting out, so Done
// alone doesn't promise an object.
Status TKostProjectImp::GetInterface(const TInterface& key, TObject*& out) {
    constexpr std::int32_t kostBuchung = 18, ansichten = 38, berichtsdaten = 41;
    switch (key.id) {
    case kostBuchung:
        if (!IsCompact()) out = NeueKostBuchung(*this).Release(); // else nothing can be posted
        return Status::Done;
    case ansichten:
        // Only the plain key means this tree of views; one with a type or kind is left to the base
        // class.
        if (key.typ || key.art) return TKostProject::GetInterface(key, out);
        out = new TKostAnsichten(*this);
        return Status::Done;
    case berichtsdaten:
        out = new KDDEItem(*this);
        return Status::Done;
    default:
        return TKostProject::GetInterface(key, out);
    }
}

// The cube shows all cost centres, whatever it is asked for.
Status TKostProjectImp::GetDataInterface(PtDate& datum, const TInterface& key, TObject*& out) {
    // The two ids have to stay consecutive, as the number of the unit is worked out from them: 39
    // - 39 = 0 and 40 - 39 = 1.
    constexpr std::int32_t kost1 = 39, kost2 = 40;
    out = nullptr;
    const bool istKost = key == TInterface{0, 0, kost1} || key == TInterface{0, 0, kost2};
    if (!istKost || !m_record || !GetMandant()) return Status::Failed;
    const PtBase& base = m_record->Base();
    // Since the cube filters nothing, all of this has to hold: the right to the client, both
    // single rights, and no restriction of view. If one fails, the user gets the message and no
    // object.
    if (!QrvGetMandantRight(base, GetMandant()->GetMandantNr(), recht::Controlling) ||
        !HatRecht(base, recht::Kuvestra) || !HatRecht(base, recht::AlleStellenImWuerfel) ||
        Sichtbeschraenkung(base)) {
        GetMessageQueue().Error() << "Sie dürfen die Werte aller Kostenstellen nicht sehen. Dazu gehören im "
                                     "Controlling die Rechte \"Kuvestra\" und \"Berechtigung für alle "
                                     "Kostenstellen\".";
        return Status::Failed;
    }
    TKostKreis* const kreis = GetKostKreis(key.id - kost1);
    if (!kreis) return Status::Failed;
    out = new TControlInterface(*kreis, datum);
    return Status::Done;
}

// Gives 1 or 0. The client number is the caller's and may be another than the project's own, whose
// database is used for the look-up.
std::int32_t TKostProjectImp::HasQRVRight(std::uint32_t mandant, const char* attribut) {
    if (!GetMandant() || !attribut) return 0;
    const PtBase& base = GetMandant()->GetBase();
    return QrvGetMandantRight(base, mandant, recht::Controlling) &&
           HatRecht(base, {recht::Controlling, attribut});
}

void TKostProjectImp::HandleControllingLink(std::int32_t kreis, std::int32_t simulation,
                                            std::int32_t workItem, const PtString& zusatz) {
    const QZManager* const manager = GetCurrentQZManager();
    if (!manager) return;
    Link link;
    // Values that say nothing are left out: client 0, a negative simulation and work item 0.
    // Simulation 0 is a real one and does go in. The addition is put behind the finished link as
    // it stands.
    if (const std::uint32_t mandant = manager->GetCurrentMandantNr()) link.Add("mandant", mandant);
    link.Add("kreis", kreis);
    if (simulation >= 0) link.Add("simulation", simulation);
    if (workItem) link.Add("WOID", workItem);
    (void)manager->HandleLink(link.Text() + zusatz);
}

// Both batches, or none.
Status TKostProjectImp::GetKostDirektstapel(const VxGUID& guid, std::int32_t art, const PtDate& datum,
                                            const PtString& name, TKostDirektStapel*& out) {
    // Cleared first, so that each early return leaves null behind.
    out = nullptr;
    if (!m_record || IsCompact()) return Status::Failed;
    // Opened before the first batch. A return before Commit leaves everything uncommitted, so the
    // batch of unit 0 doesn't stay alone if unit 1 fails.
    UnitOfWork unit(m_record->Base());
    std::array<Ref<TKostBuchungsstapel>, 2> stapel;
    for (const std::int32_t nr : {0, 1}) {
        // An unusable unit is no error: its place stays null, and the other one can still be
        // posted to.
        if (!IsUsable(nr)) continue;
        Ref<TKostWJ> wj;
        if (const Status found = m_kreise[nr]->GetKostWJAt(datum, wj.Out()); !found.Ok()) return found;
        // One locked period is enough to refuse both units.
        if (!wj->IsErlaubteBuchungsPeriode(wj->PeriodeOf(datum), false)) {
            GetMessageQueue().Error() << "Das Buchungsdatum ist im Controlling gesperrt.";
            return Status::Failed;
        }
        const Status made = wj->GetBuchungsStapel(guid, datum, name, art, stapel[nr].Out());
        if (!made.Ok()) return made;
    }
    // Reached if neither unit is usable; there is nothing to commit then.
    if (!stapel[0] && !stapel[1]) return Status::Failed;
    const Status made = unit.Commit();
    // Handed out only after the commit, so the caller never holds batches that were not stored.
    if (made.Ok()) out = NeuerKostDirektStapel(*this, stapel).Release();
    return made;
}

} // namespace zerna
