/*
 * Enters one plan value or actual quantity for a cell given by cost centre, row, period, year and
 * alternative. SetPlanErfassWert runs the checks in turn, builds a Planeingabe and hands it to
 * Entwerfe for an area or else to Schreibe. Beside this stands the selection of a mask: a cost
 * centre and a year, with at most one lock on their values. Set and SetActiveWjID give up that
 * lock when the selection moves, and Schreibe relies on this when it borrows the locked values.
 */
#include "planning/infoplan.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/tmandant.h"
#include "planeingabe.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"

inline namespace zerna {

using namespace planning;

TKostInfoPlan::TKostInfoPlan(TKostKreis& kreis)
    : m_kreis(kreis) {}

TKostInfoPlan::~TKostInfoPlan() {
    (void)UnLockObject();
}

Ref<TKostWJ> TKostInfoPlan::FindWJ(std::int32_t jahr) const {
    Ref<TKostWJ> wj;
    (void)m_kreis.GetKostWJ(jahr, wj.Out());
    return wj;
}

// What belongs to no cost centre is for who may see all of them together.
Status TKostInfoPlan::PruefeStelle(std::uint32_t kst) const {
    // GetGesamtKSt writes the number of the total into kst; when it fails, the constant takes its
    // place. Only a zero goes this way, so a real number is looked up as given.
    if (!kst && !m_kreis.GetGesamtKSt(kst).Ok()) kst = TKostStelleExt::Gesamt;
    Ref<TKostStelle> stelle;
    const Status found = m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst));
    return found.Ok() ? PruefeSicht(*m_kreis.GetMandantBase(), *stelle) : found;
}

// --- the selection of a mask

Status TKostInfoPlan::Set(std::uint32_t kst, std::uint32_t zeile) {
    (void)m_kreis.GetProject()->GetMandant()->RefreshLoaded();
    Ref<TKostStelle> stelle;
    Ref<TKostZeile> reihe;
    const bool hatStelle = m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok();
    const bool hatZeile = m_kreis.GetZeile(reihe.Out(), static_cast<std::int32_t>(zeile)).Ok();
    // Both lookups run before the return, so a mask with two wrong numbers gets both messages.
    // After a failure the selection and its lock are as before. The row is only checked, not kept.
    if (!hatStelle) GetMessageQueue().Error() << "Die Kostenstelle Nr: " << kst << " wurde nicht gefunden.";
    if (!hatZeile) GetMessageQueue().Error() << "Die Kostenart Nr: " << zeile << " wurde nicht gefunden.";
    if (!hatStelle || !hatZeile) return Status::Failed;
    if (m_kst != kst) (void)UnLockObject();
    m_kst = kst;
    return Status::Done;
}

void TKostInfoPlan::SetActiveWjID(std::int32_t jahr) {
    if (m_jahr != jahr) (void)UnLockObject();
    m_jahr = jahr;
}

Status TKostInfoPlan::LockObject() {
    if (!m_kst) return OhneAuswahl;
    const Ref<TKostWJ> wj = GetActiveWj();
    if (!wj) return OhneJahr;
    // A lock already held is enough: both setters drop it on a change, so it still belongs to this
    // cost centre and year.
    return m_gesperrte ? Status(Status::Done)
                       : wj->GetWerteContent()->LockQZWerteKSt(m_kst, m_gesperrte.Out(), true);
}

Status TKostInfoPlan::UnLockObject() {
    if (!m_gesperrte) return OhneJahr;
    return std::exchange(m_gesperrte, {})->UnLockObject();
}

// --- entering values

namespace {

// Its own lines, or those that users made for it.
bool HatLiquiditaetsvorschau(const TKostKreis& kreis, std::uint32_t zeile) {
    PtString name;
    if (TBasisKostKreis::GetSpezialZeileBezeichnung(name, zeile).Ok()) return true;
    const Stammort ort = kreis.GetStammort(StammZeilen);
    PtOnDemandSet<KostZeile> zeilen;
    return ort && zeile > TKostZeilenVerwaltung::LetzteNummer &&
           PtQuery<KostZeile>()
               .Set(&KostZeile::m_ulTopfKostKreis, ort.topf)
               .Set(&KostZeile::m_ulNummer, zeile)
               .Run(*ort.base, zeilen)
               .Ok() &&
           !zeilen.IsEmpty();
}

// The rows of the liquidity preview have plan amounts without cost centre. Actual quantities of cost types
// are posted.
bool NimmtWert(const TKostKreis& kreis, const Planreihe& reihe, const Planzelle& zelle, Planwert art) {
    if (!reihe.zeile) return zelle.kst == 0 && !IsMenge(art) && HatLiquiditaetsvorschau(kreis, zelle.zeile);
    // Actual quantities are settled here, before the wider rule below, which would let a cost type
    // pass for them too.
    if (art == Planwert::Istmenge) return reihe.zeile->IsStatistik();
    return reihe.kostenart || reihe.zeile->IsUmlagezeile() || (reihe.zeile->IsStatistik() && IsMenge(art));
}

bool NimmtPeriode(const TKostWJ& wj, const Planzelle& zelle) {
    if (zelle.periode == Planzelle::Vortrag)
        return wj.GetNummer() == 1; // later years open with the one before
    // Periods count from 0: a short year of 6 takes 0 to 5 and the year as a whole.
    return zelle.periode == Planzelle::Jahr || (zelle.IsMonat() && zelle.periode < wj.GetAnzahlPerioden());
}

} // namespace

Status TKostInfoPlan::PruefeAlternative(const Planzelle& zelle, const Planoptionen& optionen,
                                        const TKostWJ& wj) const {
    const TKostProjectImp& projekt = *m_kreis.GetProject();
    Alternativplan plan;
    if (projekt.GetSimulationProp(plan, zelle.alternative) != zelle.alternative ||
        !m_kreis.IsSimulationSichtbar(zelle.alternative))
        return Status::Failed;
    const PtDate ende = wj.GetEnde();
    // A plan that starts on or after the end of the year has no part in it: with a year ending on
    // 31 December, a start on the following 1 January is refused.
    if (!plan.von.IsEmpty() && plan.von >= ende) return NochNichtGueltig;
    if (!plan.bis.IsEmpty() && plan.bis.Monat() >= ende.Monat() && !optionen.auchAbgelaufen)
        return Abgeschlossen;
    return projekt.IsSimulationRisikosimulation(zelle.alternative) ? Status(Risikosimulation) : Status();
}

std::int32_t TKostInfoPlan::MonateBisPrognose(const TKostWJ& wj) const {
    PtDate prognose(0);
    (void)m_kreis.GetProject()->GetPrognoseDatum(prognose);
    return wj.MonateBis(prognose);
}

// A change against the year before becomes the amount that it leads to, which says nothing about percentages
// of another row or amounts in foreign currency.
Status TKostInfoPlan::RechneVorjahr(Planeingabe& eingabe, const Planreihe& reihe, const Planzelle& zelle) {
    double vorjahr = 0;
    if (zelle.periode != Planzelle::Jahr || reihe.prozentual || reihe.inWaehrung ||
        !GetVorjahreswert(vorjahr, zelle).Ok() || IsNull(vorjahr))
        return Status::Failed;
    eingabe.art = Planwert::Betrag;
    eingabe.auchKleiner = true;
    // A previous value of 2000 and an entry of 5 give 2000 * 1.05 = 2100, which is then rounded to
    // the unit.
    eingabe.wert = GerundetAufEinheit(vorjahr * (1 + eingabe.wert / 100), eingabe.einheit);
    return Status::Done;
}

Status TKostInfoPlan::SetPlanErfassWert(double wert, Planwert art, const Planzelle& zelle,
                                        const Planoptionen& optionen) {
    const Ref<TKostWJ> wj = FindWJ(zelle.jahr);
    if (!wj) return OhneWJ;
    // Actual quantities belong to no alternative, so its check is passed over; Schreibe likewise
    // files them under Wertindex::Ist.
    if (art != Planwert::Istmenge) {
        if (const Status erlaubt = PruefeAlternative(zelle, optionen, *wj); !erlaubt.Ok()) return erlaubt;
    }
    if (const Status sichtbar = PruefeStelle(zelle.kst); !sichtbar.Ok()) return sichtbar;
    if (IsZuGross(wert)) {
        GetMessageQueue().Error() << "Der Wert ist zu groß.";
        return Status::Failed;
    }
    const Planreihe reihe(m_kreis, zelle);
    if (!NimmtWert(m_kreis, reihe, zelle, art) || !NimmtPeriode(*wj, zelle) || !IsOffen(*wj, zelle.periode))
        return Status::Failed;

    Planeingabe eingabe{wert, art, reihe.prozentual};
    eingabe.einheit = Rundungseinheit(m_kreis.PlanR());
    // This has to come before the sign is turned: RechneVorjahr reads the entry as a percentage,
    // and turning 5 into -5 first would make a rise a fall.
    if (art == Planwert::ZumVorjahr) {
        if (const Status computed = RechneVorjahr(eingabe, reihe, zelle); !computed.Ok()) return computed;
    }
    if (reihe.umkehr && !IsMenge(art)) eingabe.wert = -eingabe.wert;
    if (reihe.kostenart && zelle.kst) eingabe.fixanteil = Fixanteil::Of(*reihe.kostenart);
    if (zelle.periode == Planzelle::Jahr) {
        // With 3 closed months and 5 up to the forecast, von is 5, or 3 without abPrognose. A
        // forecast before the year cannot pull von below the closed months.
        const std::int32_t bleibende = optionen.abPrognose ? MonateBisPrognose(*wj) : 0;
        eingabe.von = static_cast<std::size_t>(std::max(bleibende, wj->GeschlosseneMonate()));
        eingabe.bis = static_cast<std::size_t>(wj->GetAnzahlPerioden());
        eingabe.jeMonat = reihe.jeMonat;
        eingabe.neuVerteilen = optionen.neuVerteilen;
        if (reihe.kostenart) eingabe.schluessel = Schluesselanteile(*wj, *reihe.kostenart, zelle);
    }
    return IsBereich(zelle.kst) ? Entwerfe(eingabe, zelle) : Schreibe(eingabe, zelle, *wj);
}

Status TKostInfoPlan::Schreibe(const Planeingabe& eingabe, const Planzelle& zelle, TKostWJ& wj) {
    Wertelauf lauf(wj);
    const bool hatGesperrt = m_gesperrte && zelle.kst == m_kst && zelle.jahr == m_jahr;
    // Values that LockObject holds are borrowed, others are fetched by lauf; a null pointer from
    // either is answered with Gesperrt.
    TKostWerteKSt* const werte = hatGesperrt ? lauf.Leihe(m_gesperrte) : lauf.Werte(zelle.kst);
    if (!werte) return Gesperrt;
    const bool isIst = eingabe.art == Planwert::Istmenge;
    const std::int32_t index = isIst ? Wertindex::Ist : Wertindex::OfAlternative(zelle.alternative);
    // The block of the row is read, changed and written back as a whole; where none is stored, it
    // starts empty. Commit follows only if both steps worked.
    Block neue = werte->GetWerte(zelle.zeile, index).value_or(Block{});
    Status entered = eingabe.Setze(neue, zelle.periode);
    if (entered.Ok()) entered = werte->SetWerte(zelle.zeile, index, DestBuchung, neue);
    return entered.Ok() ? lauf.Commit() : entered;
}

} // namespace zerna
