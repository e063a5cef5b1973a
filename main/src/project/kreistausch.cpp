// "KOST 1" and "KOST 2" change places. Their data stay where they are, for the project's record names the
// other unit in each place. What moves is what belongs to a place, and whatever names a unit by its number
// names the other one.
#include "project/tkostprojectimp.h"

#include "analyses/balancedscorecards.h"
#include "analyses/breakeven.h"
#include "consolidation/beitraege.h"
#include "costcentres/kostenstelle.h"
#include "kreisdaten.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "planning/risiken.h"
#include "planning/risikosimulation.h"
#include "postings/buchungsstapel.h"
#include "postings/herkunftstext.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "project/properties.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

// Exchanges the two units of a project. ExchangeKostKreis checks and locks, then runs a fixed list
// of steps inside one unit of work, each only if those before went well. The early steps move
// risks and comments between the years and turn unit numbers round in formulas, scorecards,
// consolidation and carry-forwards. TauscheStellung swaps the references in the project record as
// the last change before the commit, so the steps before it still find each unit in its old place.
inline namespace zerna {

using namespace postings;
using namespace project;

namespace {

// Tells a project record that couldn't be stored apart from other failures of the exchange.
constexpr std::int32_t nichtGespeichert = -3;

// --- risks

Status Verlege(const TKostRisiko& risiko, const TKostWJ& nach) {
    // Both kinds of effects go to the new year first; the risk's own record follows only if they
    // did.
    Status moved;
    for (const auto typ :
         {TKostRisikoAuswirkungContainer::Eintritt, TKostRisikoAuswirkungContainer::Massnahmen})
        if (moved.Ok()) moved = TKostRisikoAuswirkungContainer(risiko, typ).SwitchWJ(nach);
    Risiko& record = *risiko.GetDBObj();
    return moved.Ok() ? ChangeRecord(&record, [&] { record.m_ulTopfWj = nach.TopfId(); }) : moved;
}

// With the comment reports.
Status VerlegeRisiken(TKostWJ& von, TKostWJ& nach) {
    Ref<TKostRisikoSchadensSkala> skala;
    Status moved = von.GetRisikoSchadensSkala(skala.Out());
    // Any other error is kept and stops the risks below from moving.
    if (moved == Status::Failed) moved = Status::Done; // there is none
    if (skala)
        moved = ChangeRecord(skala->GetDBObj(), [&] { skala->GetDBObj()->m_ulTopfWj = nach.TopfId(); });
    TKostRisikoContainer risiken(von);
    for (const Ref<TKostRisiko>& risiko : Walk<TKostRisiko>(risiken))
        if (moved.Ok()) moved = Verlege(*risiko, nach);
    // Equal comments need no write. Unlike the risks, which only go from von to nach, the comments
    // are swapped both ways.
    if (!moved.Ok() || von.GetRecord()->m_mapKommentar == nach.GetRecord()->m_mapKommentar) return moved;
    // A copy, because von's map is overwritten before nach receives it.
    const auto berichte = von.GetRecord()->m_mapKommentar;
    moved = ChangeRecord(von.GetRecord(),
                         [&] { von.GetRecord()->m_mapKommentar = nach.GetRecord()->m_mapKommentar; });
    return moved.Ok() ? ChangeRecord(nach.GetRecord(), [&] { nach.GetRecord()->m_mapKommentar = berichte; })
                      : moved;
}

// --- what names a unit by its number

Status TauscheFormeln(TKostKreis& kreis) {
    Status changed;
    // Rows of a model are left alone. PruefeTausch has already refused the exchange if one of
    // their formulas names a unit.
    if (kreis.IsGlobalStamm(StammZeilen)) return changed;
    for (const Ref<TKostZeile>& zeile : std::vector(kreis.GetZeilenVerwaltung()->Alle()))
        if (const auto kennzahl = zeile.As<TKostKennZahl>(); kennzahl && changed.Ok())
            changed = kennzahl->TauscheKreise();
    return changed;
}

Status TauscheScorecards(TKostProjectImp& project) {
    TKostBalancedScoreCards karten(&project);
    Status changed = karten.ConvertToThis(); // that of an older program names units, too
    (void)karten.Filter();
    for (const Ref<TKostBalancedScoreCard>& karte : Walk<TKostBalancedScoreCard>(karten))
        if (changed.Ok()) changed = karte->TauscheKreise();
    return changed;
}

// What is consolidated from this client tells of which unit it is.
Status TauscheHerkunft(TKostProjectImp& project) {
    const TMandant& mandant = *project.GetMandant();
    // Only this client's units change places; texts and contributions of other clients stay as
    // they are.
    const auto isEigener = [&](const std::optional<Tochterkreis>& kreis) {
        return kreis && kreis->mandant == mandant.GetMandantNr();
    };
    const auto tausche = [&](PtString& text) {
        const auto kreis = Tochterkreis::In(text);
        // Text() is the form in which the unit stands in the text, so just that part is replaced
        // and the rest is kept.
        if (isEigener(kreis)) (void)text.Replace(kreis->Text(), kreis->Anderer().Text());
    };
    PtOnDemandSet<KostBuchungsStapel> alle;
    Status changed = PtQuery<KostBuchungsStapel>()
                         .Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Konsolidierung)
                         .Run(mandant.GetBase(), alle);
    for (const Ref<KostBuchungsStapel>& stapel : alle) {
        // A batch whose description doesn't name a unit of this client is skipped together with
        // its vouchers.
        if (!isEigener(Tochterkreis::In(stapel->m_ObjektBezeichnung))) continue;
        if (changed.Ok()) changed = ChangeRecord(stapel.Get(), [&] { tausche(stapel->m_ObjektBezeichnung); });
        for (const Ref<KostBeleg>& beleg : stapel->m_setKostBelege)
            if (changed.Ok()) changed = ChangeRecord(beleg.Get(), [&] { tausche(beleg->m_BuchungsText); });
    }
    for (const std::int32_t nr : {0, 1})
        for (const Ref<TKostWJ>& wj : project.GetKostKreis(nr)->AlleWJ()) {
            // The unit is part of the key, so the contributions are gathered under new keys and
            // stored as a whole. An entry for this client's unit 0 moves to unit 1 and the other
            // way round, while keys of other clients are taken over unchanged.
            consolidation::Beitraege beitraege;
            for (const auto& [von, perioden] : consolidation::LiesBeitraege(*wj))
                beitraege[{isEigener(von.first) ? von.first.Anderer() : von.first, von.second}] = perioden;
            if (changed.Ok()) changed = consolidation::MerkeBeitraege(*wj, beitraege);
        }
    return changed;
}

// A client may be a member of his own consolidation.
Status TauscheKonsolidierung(TKostProjectImp& project) {
    const TMandant& mandant = *project.GetMandant();
    PtOnDemandSet<KostKonsMandant> eigene;
    Status changed = PtQuery<KostKonsMandant>()
                         .Set(&KostKonsMandant::m_ulNummer, mandant.GetMandantNr())
                         .Run(mandant.GetBase(), eigene);
    for (const Ref<KostKonsMandant>& record : eigene)
        if (changed.Ok())
            changed = ChangeRecord(record.Get(), [&] {
                // The comparison turns 0 into 1 and 1 into 0.
                for (KostKonsEntry& eintrag : record->m_setEntries) eintrag.Kreis = eintrag.Kreis == 0;
            });
    return changed.Ok() ? TauscheHerkunft(project) : changed;
}

template<class R> Status TauscheVortraege(const TMandant& mandant) {
    PtOnDemandSet<R> vortraege[2];
    Status changed;
    // Both units are read before anything is written. If unit 0 were changed first, the query for
    // unit 1 would find its records as well and turn them back.
    for (const std::int32_t nr : {0, 1})
        changed |= Vortraege<R>(mandant, nr).Run(mandant.GetBase(), vortraege[nr]);
    for (const std::int32_t nr : {0, 1})
        for (const Ref<R>& vortrag : vortraege[nr])
            if (changed.Ok())
                changed = ChangeRecord(vortrag.Get(),
                                       [&] { vortrag->m_wProjNr = TKostProjectImp::ProgrammOf(1 - nr); });
    return changed;
}

// --- what belongs to a place

void TauscheMonate(KostKreis& a, KostKreis& b) {
    // CopyMonate copies from its first argument to its second, so a third record has to hold the
    // months of a while they are overwritten.
    const auto merker = MakeRef<KostKreis>(a.Base());
    CopyMonate(a, *merker);
    CopyMonate(b, a);
    CopyMonate(*merker, b);
}

void BenenneUm(KostKreis& record, std::int32_t nach) {
    // Only a name that is still the standard one of the old place changes. With nach = 1, a record
    // called Kreisname(0) becomes Kreisname(1); a name the user chose stays with its data.
    if (record.m_strBezeichnung == Kreisname(1 - nach)) record.m_strBezeichnung = Kreisname(nach);
}

// Works in one direction only: zweiter moves to the first place and so takes the text that was
// kept there.
void CopyEigenschaft(const KostKreis& von, KostKreis& nach) {
    constexpr std::uint32_t gemeinsame = 30;
    const auto text = [](const KostKreis& kreis) {
        const auto property = FindProperty(kreis.m_setProperties, gemeinsame);
        // A missing property reads as an empty text, so when neither record has one nothing is
        // written.
        return property ? property->m_strWert : PtString();
    };
    if (!(text(von) == text(nach))) PutProperty(nach, nach.m_setProperties, gemeinsame, text(von));
}

Status TauscheStellung(TKostProjectImp& project) {
    // The names erster and zweiter mean the places before the exchange: erster goes to place 1 and
    // zweiter to place 0.
    KostKreis &erster = *project.GetKostKreis(0)->GetRecord(),
              &zweiter = *project.GetKostKreis(1)->GetRecord();
    KostProjekt& record = *project.GetRecord();
    // The changes are nested because the months are swapped between the two records, so both must
    // be open for change at once.
    Status stored = ChangeRecord(&erster, [&] {
        return ChangeRecord(&zweiter, [&] {
            TauscheMonate(erster, zweiter);
            BenenneUm(erster, 1);
            BenenneUm(zweiter, 0);
            CopyEigenschaft(erster, zweiter);
            zweiter.m_Waehrung = erster.m_Waehrung; // that of the project
        });
    });
    if (!stored.Ok()) return stored;
    stored = ChangeRecord(&record, [&] {
        std::swap(record.m_odKostKreis1, record.m_odKostKreis2);
        // The flag is flipped, not set: if the preview was on it goes off, and the reverse, just
        // as its unit changes place.
        record.m_ulFlags ^= 0x1; // the liquidity preview stays with its data
    });
    return stored.Ok() ? stored : Status(nichtGespeichert);
}

} // namespace

// Gathers the obstacles to an exchange and tells each, instead of ending at the first. Only a
// failed search for consolidating clients returns at once.
Status TKostProjectImp::PruefeTausch() {
    if (!GetKostKreis(0) || !GetMandant()) return Status::Failed;
    std::vector<PtString> konsolidierer;
    if (const Status asked = FindKonsolidierer(*GetMandant(), -1, konsolidierer); !asked.Ok()) return asked;
    for (const PtString& einer : konsolidierer)
        GetMessageQueue().Error() << "Die Konsolidierung von " << einer
                                  << " würde danach den anderen Kostkreis lesen.";
    bool frei = konsolidierer.empty();
    for (const Ref<TKostKreis>& kreis : m_kreise) {
        // A unit's own rows are no obstacle, since TauscheFormeln can rewrite them. Those of a
        // model belong to others as well and must not name a unit.
        if (!kreis->IsGlobalStamm(StammZeilen)) continue;
        for (const Ref<TKostZeile>& zeile : kreis->GetZeilenVerwaltung()->Alle()) {
            const auto kennzahl = zeile.As<TKostKennZahl>();
            if (!kennzahl || !kennzahl->GetRechenTree().NenntKreise()) continue;
            GetMessageQueue().Error() << "Die Formel der Ergebniszeile " << kennzahl->GetNummer()
                                      << " nennt einen Kostkreis und gehört einem Modell.";
            frei = false;
        }
    }
    TKostBalancedScoreCards karten(this);
    (void)karten.Filter();
    // The &= keeps asking after an unreadable card, so that each can give its own message.
    for (const Ref<TKostBalancedScoreCard>& karte : Walk<TKostBalancedScoreCard>(karten))
        frei &= karte->IsLesbar(); // it says so itself
    return frei ? Status::Done : Status::Failed;
}

Status TKostProjectImp::ExchangeKostKreis() {
    if (!GetKostKreis(0) || !GetMandant()) return Status::Failed;
    const TMandant& mandant = *GetMandant();
    const Status darf = PruefeGesamtsicht(m_record->Base(), "Der Tausch der Kostkreise betrifft");
    if (!darf.Ok()) return darf;
    project::Protokolliere(mandant, {}, "getauscht");
    if (!LockProject(1).Ok()) return keineSperre;
    // Asked under the lock, so that what is checked here still holds when the steps run.
    if (const Status frei = PruefeTausch(); !frei.Ok()) return frei;

    UnitOfWork unit(m_record->Base());
    Status exchanged = unit.Begun();
    // The order matters at the end: TauscheStellung must follow whatever looks up units by their
    // place, and the commit must be last, for a failed step then leaves the exchange uncommitted.
    const std::function<Status()> schritte[] = {
        [&] { return ExchangeRisikoData(); },
        [&] { return TauscheFormeln(*m_kreise[0]); },
        [&] { return TauscheFormeln(*m_kreise[1]); },
        [&] { return TauscheScorecards(*this); },
        [&] { return TKostBreakEvenInfo::TauscheSettings(*this); },
        [&] { return TauscheKonsolidierung(*this); },
        [&] { return TauscheVortraege<AuswertEinzelVortrag>(mandant); },
        [&] { return TauscheVortraege<AuswertSammelVortrag>(mandant); },
        [&] { return DeleteAuftraege(*GetMandant()); },
        [&] { return TauscheStellung(*this); },
        [&] { return unit.Commit(); },
    };
    for (const auto& schritt : schritte)
        if (exchanged.Ok()) exchanged = schritt();
    if (!exchanged.Ok()) return exchanged;
    // The steps swapped the references in the project's record, so cached objects may still show
    // the old order. They go before carry-forwards and reports are handled.
    ClearCaches(*this);
    (void)UpdateVortrag(0, 0);
    return DeleteVorhandeneBerichte(*this);
}

// Moves the risk data from the unit in place 0 to the one in place 1, which becomes "KOST 1"
// afterwards. It opens its own unit of work, which lies inside that of ExchangeKostKreis when
// called from there.
Status TKostProjectImp::ExchangeRisikoData() {
    if (!GetKostKreis(0)) return Status::Failed;
    const std::vector<Ref<TKostWJ>> jahre = m_kreise[0]->AlleWJ();
    const std::uint32_t nach = m_kreise[1]->TopfId();
    // Each year needs its counterpart, because GetOtherWJ() is dereferenced below. This is settled
    // before the first change.
    if (std::ranges::any_of(jahre, [](const auto& wj) { return !wj->GetOtherWJ(); })) {
        GetMessageQueue().Error() << "Die Kostkreise haben nicht dieselben Wirtschaftsjahre.";
        return Status::Failed;
    }
    UnitOfWork unit(m_record->Base());
    Status moved = unit.Begun();
    TProgress anzeige("Passe Risikodaten an", static_cast<std::int32_t>(jahre.size()), 1);
    TKostRisikoSimulationen simulationen(*this);
    for (const Ref<TKostRisikoSimulation>& simulation : Walk<TKostRisikoSimulation>(simulationen))
        if (moved.Ok())
            moved = EditObject(*simulation, [&] {
                // A simulation can refer to several years, so each pair is switched before its
                // project partition is set to the other unit's.
                for (const Ref<TKostWJ>& wj : jahre) simulation->SwitchWJ(*wj, *wj->GetOtherWJ());
                simulation->GetDBObj()->m_ulTopfProject = nach;
            });
    TKostRisikoKategorien kategorien(*this);
    for (const Ref<TKostRisikoKategorie>& kategorie : Walk<TKostRisikoKategorie>(kategorien))
        if (moved.Ok())
            moved = EditObject(*kategorie, [&] { kategorie->GetDBObj()->m_ulTopfProject = nach; });
    for (const Ref<TKostWJ>& wj : jahre) {
        (void)anzeige.Step();
        if (moved.Ok()) moved = VerlegeRisiken(*wj, *wj->GetOtherWJ());
    }
    if (moved.Ok()) moved = unit.Commit();
    // Told for any failure after the unit of work was opened, whichever step it came from.
    if (!moved.Ok())
        GetMessageQueue().Error() << "Risiken und Kommentare konnten nicht zum anderen Kostkreis wechseln.";
    return moved;
}

} // namespace zerna
