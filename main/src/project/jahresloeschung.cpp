// Fiscal years that go, and those that end earlier or later: in both units or in none. All that may speak
// against it is asked before anything changes.
#include "project/tkostprojectimp.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"
#include "kreisdaten.h"
#include "objectdb/ptallset.h"
#include "planning/detailplanmngr.h"
#include "postings/dauerbuchungen.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "utilbox/messagequeue.h"
#include "values/istmengen.h"
#include "values/vortragsgrundlage.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <limits>
#include <utility>

inline namespace zerna {

namespace {

using Jahre = std::vector<Ref<TKostWJ>>;

constexpr std::int32_t alle = std::numeric_limits<std::int32_t>::max();

// Of a unit's years those from one position on and before another one.
Jahre Ausschnitt(TKostKreis& kreis, std::int32_t von, std::int32_t bis) {
    const Jahre& jahre = kreis.AlleWJ();
    const auto anzahl = static_cast<std::int32_t>(jahre.size());
    von = std::clamp(von, 0, anzahl);
    return {jahre.begin() + von, jahre.begin() + std::clamp(bis, von, anzahl)};
}

Status LehneAb(const PtString& grund) {
    GetMessageQueue().Error() << grund;
    return Status::Failed;
}

bool HatEingegebeneMengen(TKostWJ& wj, std::int32_t abMonat) {
    const auto isEingegeben = [&](const KostZeileWert& wert) {
        return istmengen::IsEingegeben(wert, abMonat);
    };
    for (const Ref<KostWerteKSt>& werte : wj.GetWerteContent()->Werte().Records(wj.GetRecord()->Base()))
        if (std::ranges::any_of(werte->m_setZeileWert, isEingegeben)) return true;
    return false;
}

// From a month on, 0 the first. Quantities and allocated amounts have no vouchers. In a compact project the
// financial accounting keeps the amounts.
bool HatIstwerte(TKostWJ& wj, std::int32_t abMonat = 0) {
    const bool hatBetraege = !wj.GetKreis()->GetProject()->IsCompact() &&
                             wj.GetWerteContent()->GetLetzterIstmonat(false) >= abMonat;
    return hatBetraege || HatEingegebeneMengen(wj, abMonat);
}

// Why years with actual values stay: those behind a year that is changed, or the last one itself.
struct Ablehnung {
    const char* mitBuchungen;
    const char* ohneBuchungen;
};
constexpr Ablehnung folgejahr{
    "Im Folgejahr liegen Buchungen vor, diese müssen gelöscht werden.",
    "Im Folgejahr liegen Istwerte ohne Buchungen vor, diese müssen gelöscht werden."};
constexpr Ablehnung letztesJahr{
    "Im letzten Wirtschaftsjahr liegen Buchungen vor, diese müssen zuerst gelöscht werden.",
    "Im letzten Wirtschaftsjahr liegen Istwerte ohne Buchungen vor, diese müssen zuerst gelöscht werden."};

// Whether the last years, from a position on, can go without a loss of actual values.
Status PruefeIstwerte(TKostProjectImp& project, std::int32_t von, const Ablehnung& grund) {
    Jahre jahre;
    for (const std::int32_t nr : {0, 1})
        std::ranges::copy(Ausschnitt(*project.GetKostKreis(nr), von, alle), std::back_inserter(jahre));
    if (std::ranges::any_of(jahre, [](const auto& wj) { return wj->IsBebucht(); }))
        return LehneAb(grund.mitBuchungen);
    if (std::ranges::any_of(jahre, [](const auto& wj) { return HatIstwerte(*wj); }))
        return LehneAb(grund.ohneBuchungen);
    return Status::Done;
}

// The same for the months that a shorter year would lose.
Status PruefeUeberzaehlige(TKostWJ& wj, std::int32_t abMonat) {
    constexpr const char* kuerzer = "Eine Einschränkung des Wirtschaftsjahres ist nicht möglich! ";
    if (wj.IsBebucht(abMonat, wj.GetAnzahlPerioden() - 1))
        return LehneAb(kuerzer +
                       PtString("Löschen Sie zunächst alle Buchungen aus den überzähligen Monaten."));
    if (HatIstwerte(wj, abMonat))
        return LehneAb(kuerzer + PtString("In den überzähligen Monaten liegen Istwerte ohne Buchungen vor."));
    return Status::Done;
}

// Where the user chose the month up to which actual values count in forecasts it never stays outside of the
// years. Just before the first one none do.
Status HaltePrognosemonat(TKostKreis& kreis) {
    PtDate bisher(0);
    if (kreis.GetPrognoseDatum(bisher) != Prognosemodus::Datum) return Status::Done;
    const Jahre& jahre = kreis.AlleWJ();
    if (jahre.empty()) return kreis.SetPrognoseDatum(Prognosemodus::Buchungsmonat, PtDate(0));
    const PtDate davor = TMonatJahr::Verschoben(jahre.front()->GetBeginn().Monat(), -1);
    const PtDate neuer = std::clamp(bisher, TMonatJahr::LetzterTag(davor), jahre.back()->GetEnde());
    return neuer == bisher ? Status(Status::Done) : kreis.SetPrognoseDatum(Prognosemodus::Datum, neuer);
}

// The year that becomes the first one keeps what it has of those before: what they close with, and what
// recurs by now, by way of those between.
Status MacheZumErsten(TKostKreis& kreis, std::int32_t erstes) {
    if (std::cmp_greater_equal(erstes, kreis.AlleWJ().size())) return Status::Done; // none stays
    for (const Ref<TKostWJ>& wj : Ausschnitt(kreis, 1, erstes + 1))
        if (const Status kept = BeginneDauerbuchungen(*wj); !kept.Ok()) return kept;
    return kreis.AlleWJ()[static_cast<std::size_t>(erstes)]->MerkeVorjahr();
}

} // namespace

Status TKostProjectImp::ChangeWJ(std::int32_t position, PtDate, PtDate ende) {
    Ref<TKostWJ> jahre[2];
    for (const std::int32_t nr : {0, 1}) {
        if (!GetKostKreis(nr) || !GetKostKreis(nr)->GetKostWJ(position, jahre[nr].Out()).Ok())
            return Status::Failed;
    }
    if (ende.SameMonth(jahre[0]->GetEnde())) return Status::Done;
    if (const Status moeglich = TKostWJ::PruefeGrenzen(jahre[0]->GetBeginn(), ende); !moeglich.Ok())
        return moeglich;
    TPeriode letzte;
    letzte.SetPeriode(ende, jahre[0]->GetBeginn());
    const std::int32_t monate = letzte.Nummer(), bisherige = jahre[0]->GetAnzahlPerioden();

    return Allein([&] {
        Status darf = PruefeGesamtsicht(m_record->Base(), "Ein geändertes Wirtschaftsjahr betrifft");
        if (darf.Ok()) darf = PruefeIstwerte(*this, position + 1, folgejahr);
        for (const Ref<TKostWJ>& wj : jahre)
            if (darf.Ok()) darf = PruefeUeberzaehlige(*wj, monate);
        if (darf.Ok()) darf = PruefeGeschlossene(std::min(ende.Monat(), jahre[0]->GetEnde().Monat()), ende);
        if (!darf.Ok()) return darf;
        return LoescheJahre(position + 1, alle, [&] {
            Status changed;
            for (const Ref<TKostWJ>& wj : jahre) {
                if (changed.Ok()) changed = wj->ResetPlanwerte(monate);
                if (changed.Ok())
                    changed = ChangeRecord(wj->GetRecord(), [&] { wj->GetRecord()->m_dateEnde = ende; });
                if (changed.Ok() && monate > bisherige)
                    changed = TKostDetailPlanMngr(*wj).PlaneNeueMonate(bisherige);
            }
            return changed;
        });
    });
}

Status TKostProjectImp::DeleteWJs(std::int32_t von, std::int32_t bis) {
    return Allein([&] {
        const Status darf = PruefeLoeschung(von, bis);
        return darf.Ok() ? LoescheJahre(von, bis, [] { return Status(); }) : darf;
    });
}

Status TKostProjectImp::PruefeLoeschung(std::int32_t von, std::int32_t bis) {
    if (!GetKostKreis(0)) return Status::Failed;
    const Status darf = PruefeGesamtsicht(m_record->Base(), "Ein gelöschtes Wirtschaftsjahr betrifft");
    if (!darf.Ok()) return darf;
    const Jahre davor = Ausschnitt(*m_kreise[0], 0, von), danach = Ausschnitt(*m_kreise[0], bis, alle);
    if (!davor.empty() && !danach.empty())
        return LehneAb("Nur die ersten oder die letzten Wirtschaftsjahre können gelöscht werden.");
    if (!davor.empty()) {
        const Status ohneIstwerte = PruefeIstwerte(*this, von, letztesJahr);
        const PtDate ende = davor.back()->GetEnde();
        return ohneIstwerte.Ok() ? PruefeGeschlossene(ende, ende) : ohneIstwerte;
    }
    if (danach.empty()) return Status::Done;
    if (danach.front()->IsGeschlossen())
        return LehneAb("Es bliebe kein Wirtschaftsjahr, in dem gebucht werden kann. Öffnen Sie zunächst das "
                       "folgende.");
    // What they close with is what the next one opens with, for good.
    for (const Ref<TKostKreis>& kreis : m_kreise)
        if (!GiltVortragsgrundlage(*kreis) ||
            !std::ranges::all_of(Ausschnitt(*kreis, von, bis), &TKostWJ::IsVortragUpToDate,
                                 &Ref<TKostWJ>::operator*))
            return LehneAb("Die Vorträge im Controlling sind nicht aktuell. Diese sollten über das "
                           "Pflegeprogramm neu berechnet werden.");
    return Status::Done;
}

// What lies behind a month goes, and the posting month moves to the new end from behind it.
Status TKostProjectImp::PruefeGeschlossene(const PtDate& bleibtBis, const PtDate& neuesEnde) {
    PtDate ende(0), buchungsmonat(0), geschlossenBis(0);
    (void)GetEndDateLastWJ(ende);
    (void)GetBuchungsmonat(buchungsmonat);
    (void)GetDateGesperrt(geschlossenBis);
    const PtDate geschlossen = std::min(geschlossenBis.Monat(), ende.Monat());
    const bool rueckt = buchungsmonat.Monat() > neuesEnde.Monat();
    if (geschlossen <= bleibtBis.Monat() && !(rueckt && geschlossen >= neuesEnde.Monat()))
        return Status::Done;
    return LehneAb(
        "Monate, die wegfallen oder in die der Buchungsmonat zurückgehen müsste, sind abgeschlossen. "
        "Öffnen Sie diese zunächst.");
}

Status TKostProjectImp::LoescheJahre(std::int32_t von, std::int32_t bis,
                                     const std::function<Status()>& dabei) {
    Jahre gehende;
    for (const Ref<TKostKreis>& kreis : m_kreise)
        std::ranges::copy(Ausschnitt(*kreis, von, bis), std::back_inserter(gehende));
    const Status changed = AendereJahre([&] {
        for (const Ref<TKostKreis>& kreis : m_kreise) {
            const Status kept = von == 0 ? MacheZumErsten(*kreis, bis) : Status();
            if (!kept.Ok()) return kept;
        }
        TProgress anzeige("Wirtschaftsjahre löschen", static_cast<std::int32_t>(gehende.size()), 0);
        for (const Ref<TKostWJ>& wj : gehende) {
            if (!anzeige.Step()) return Status(Status::Stopped);
            if (const Status deleted = wj->DeleteDBObj(); !deleted.Ok()) return deleted;
        }
        Status kept = dabei();
        if (kept.Ok() && !gehende.empty())
            kept = project::MerkeVerwaisteBerichte(*m_record, gehende.front()->GetBeginn(),
                                                   gehende.back()->GetEnde());
        for (const Ref<TKostKreis>& kreis : m_kreise) {
            // A year that follows later on is opened anew.
            for (const Ref<TKostWJ>& wj : Ausschnitt(*kreis, von - 1, von))
                if (kept.Ok()) kept = wj->SetAndStoreVortragUpToDate(false);
            if (kept.Ok()) kept = kreis->HalteBuchungsmonat();
            if (kept.Ok()) kept = HaltePrognosemonat(*kreis);
        }
        return kept;
    });
    if (changed.Ok()) project::LoescheVerwaisteBerichte(*this);
    return changed;
}

} // namespace zerna
