/*
 * Turns one entered plan value into changes of a row's block of fixed, variable and quantity
 * values. Planreihe finds out how the row is planned, the key functions give monthly weights, and
 * Planeingabe::Setze writes a carry-forward, a month or a year. A year's value is usually reduced
 * by what the closed months hold; Teile splits the rest over the open ones, and each part goes
 * through SetzeMonat like a single month's entry. The block is changed in memory only.
 */
#include "planeingabe.h"

#include "fwcore/periode.h"
#include "planning/planschluessel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <numeric>

inline namespace zerna {

using namespace planning;

namespace {

constexpr std::size_t fix = TKostElementWerte::ZeileFix, variabel = TKostElementWerte::ZeileVariabel,
                      menge = TKostElementWerte::ZeileMenge;

bool HatBeideVorzeichen(std::span<const double> werte) {
    const auto [kleinster, groesster] = std::ranges::minmax(werte);
    return kleinster < 0 && groesster > 0;
}

} // namespace

Planreihe::Planreihe(TKostKreis& kreis, const Planzelle& zelle) {
    if (!kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(zelle.zeile)).Ok()) return;
    const auto* const art = dynamic_cast<const TKostArt*>(zeile.Get());
    // Set before the check for cost types, as it concerns statistic rows. If the row isn't found,
    // the defaults stay.
    jeMonat = zeile->IsStatistik() && art && art->GetKumulierungsverbotJahr();
    if (!zeile->IsKostenart()) return;
    kostenart = art;
    prozentual = kostenart->IsProzPlanung();
    inWaehrung = !prozentual && kostenart->GetPlaneingabeWaehrung();
    umkehr = zelle.kst != 0 && kostenart->GetVorzUmkehr();
}

// --- planning keys

Monatswerte planning::GespeicherteAnteile(const TKostWJ& wj, const TKostPlanschluessel& schluessel) {
    Monatswerte anteile{};
    for (std::size_t monat = 0; monat < anteile.size(); ++monat)
        wj.GetVerteilungsSchluessel(anteile[monat], static_cast<std::int32_t>(monat),
                                    schluessel.GetDBIndex());
    return anteile;
}

std::optional<Monatswerte> planning::AnteileNachSchluessel(TKostWJ& wj, const TKostZeile& zeile,
                                                           const Planzelle& zelle) {
    TKostKreis& kreis = *wj.GetKreis();
    const TKostPlanschluessel* const schluessel = kreis.GetPlanschluessel(&zeile);
    if (!schluessel) return {};
    // The weights are the planned quantities of the key's row in the same alternative and cost
    // centre. Without such a row or values there are none, and the stored ones don't step in.
    if (schluessel->IsVerteilSchlZeile() && !kreis.IsPlanIgnore()) {
        Wertfrage frage;
        frage.wertart = Wertart::Plan;
        frage.alternative = zelle.alternative;
        Ref<TKostErgebnis> mengen;
        const std::uint32_t nummer = schluessel->GetVertSchluessel();
        if (!nummer || !wj.GetWerteContent()->GetErgebnisWerte(mengen.Out(), nummer, zelle.kst, frage).Ok() ||
            !mengen->HasWerte())
            return {};
        Monatswerte anteile{};
        std::copy_n((*mengen->Werte())[menge].begin(), anteile.size(), anteile.begin());
        return anteile;
    }
    return GespeicherteAnteile(wj, *schluessel);
}

std::optional<Monatswerte> planning::Schluesselanteile(TKostWJ& wj, const TKostArt& zeile,
                                                       const Planzelle& zelle) {
    constexpr std::int32_t wieKreis = 0, keineUebernahme = 3, nachSchluessel = 2;
    const std::int32_t uebernahme = zeile.GetUebernahme();
    // Under wieKreis the setting of the TKostKreis decides alone; otherwise the row must itself
    // ask for distribution by key.
    const bool folgt = uebernahme == wieKreis
                           ? wj.GetKreis()->IsPlanVertSchluessel()
                           : uebernahme != keineUebernahme && zeile.GetUeberVerteilung() == nachSchluessel;
    return folgt ? AnteileNachSchluessel(wj, zeile, zelle) : std::nullopt;
}

bool planning::IsOffen(const TKostWJ& wj, std::int32_t periode) {
    // The year is as open as its last month, and a negative period asks for the first. Periods
    // count from one in the call below, so month 0 asks for period 1.
    const std::int32_t monat = periode == Planzelle::Jahr ? wj.GetAnzahlPerioden() - 1 : std::max(periode, 0);
    return wj.IsErlaubtePlanungsPeriode({monat + 1, wj.GetBeginn(), wj.GetEnde()}, true);
}

double planning::Rundungseinheit(std::int32_t code) {
    constexpr std::array einheiten{1.0, 10.0, 100.0, 1000.0};
    // Code 2 gives 100; codes outside the table give 0.01.
    return code >= 0 && code < std::ssize(einheiten) ? einheiten[static_cast<std::size_t>(code)] : 0.01;
}

std::vector<double> planning::AufSumme(double summe, std::span<const double> bisher, double einheit) {
    const std::vector<double> gleiche(bisher.size(), 1);
    const double bisherige = std::accumulate(bisher.begin(), bisher.end(), 0.0);
    if (!HatBeideVorzeichen(bisher) || IsNull(summe))
        return Verteilt(summe, IsNull(bisherige) ? gleiche : bisher, einheit);
    // Of 100 and -40, a new sum of 80 makes 110 and -30, as the difference of 20 is shared
    // equally. Scaling by 80/60 would make about 133 and -53.
    std::vector<double> neue = Verteilt(Gerundet(summe - bisherige), gleiche, einheit);
    std::ranges::transform(neue, bisher, neue.begin(),
                           [](double teil, double wert) { return OhneRest(wert + teil); });
    return neue;
}

// --- values

Status Planeingabe::Setze(Block& werte, std::int32_t periode) const {
    if (periode == Planzelle::Vortrag) {
        if (!IsMenge(art)) return Status::Failed;
        werte[menge][TKostElementWerte::Vortrag] = wert;
        return Status::Done;
    }
    if (periode == Planzelle::Jahr) return SetzeJahr(werte);
    return periode >= 0 && periode < Planzelle::Jahr ? SetzeMonat(werte, static_cast<std::size_t>(periode))
                                                     : Status(Status::Failed);
}

Status Planeingabe::SetzeMonat(Block& werte, std::size_t monat) const {
    switch (art) {
    case Planwert::Betrag:
        if (prozentual) {
            // A percentage has no fixed part; zeroing it keeps the sum of both rows equal to the
            // value.
            werte[fix][monat] = 0;
            werte[variabel][monat] = wert;
        } else {
            fixanteil.Teile(wert, werte, monat);
        }
        return Status::Done;
    case Planwert::Fixanteil:
        if (prozentual) return Status::Failed;
        SetzeFixanteil(werte, monat);
        return Status::Done;
    case Planwert::Menge:
    case Planwert::Istmenge:
        werte[menge][monat] = wert;
        return Status::Done;
    default:
        return Status::Failed;
    }
}

void Planeingabe::SetzeFixanteil(Block& werte, std::size_t monat) const {
    // The total stays and the variable part takes the difference, even after the warning: with 100
    // in total, 120 fixed leaves -20 variable. For a negative total the comparison turns round.
    const double gesamt = Monatsbetrag(werte, monat);
    if (gesamt < 0 ? wert < gesamt : wert > gesamt)
        GetMessageQueue().Warn() << "Der Fixbetrag übersteigt den Gesamtbetrag!";
    werte[fix][monat] = wert;
    werte[variabel][monat] = Gerundet(gesamt - wert);
}

// As the open months have it now, else by the planning key, else evenly.
std::vector<double> Planeingabe::Teile(double rest, const Monatswerte& bisher, double geschlossen) const {
    const auto offene = [&](const Monatswerte& werte) { return std::span(werte).subspan(von, bis - von); };
    const auto summe = [&](const Monatswerte& werte) {
        const auto monate = offene(werte);
        return std::accumulate(monate.begin(), monate.end(), 0.0);
    };
    const bool istMenge = art == Planwert::Menge;
    // The present distribution serves as a pattern if the open months have both signs, or if
    // neither their sum nor that of the whole year is zero.
    const bool istVerteilt = HatBeideVorzeichen(offene(bisher)) ||
                             (!IsNull(summe(bisher)) && !IsNull(summe(bisher) + geschlossen));
    if (!istMenge && !neuVerteilen && istVerteilt) return AufSumme(rest, offene(bisher), einheit);
    // A key whose weights fall only on closed months can't take the rest, so it is passed over.
    if (!istMenge && schluessel && summe(*schluessel) > 0)
        return Verteilt(rest, offene(*schluessel), einheit);
    // Quantities skip both patterns and are split evenly to 0.01, whatever einheit is.
    return Verteilt(rest, std::vector<double>(bis - von, 1), istMenge ? 0.01 : einheit);
}

// Closed months stay as they are, and what is left of the value goes to the others.
Status Planeingabe::SetzeJahr(Block& werte) const {
    if (von >= bis || (art != Planwert::Betrag && art != Planwert::Menge)) return Status::Failed;
    // Here the value is no sum, so every open month gets it whole.
    if (jeMonat || (art == Planwert::Betrag && prozentual)) {
        for (std::size_t monat = von; monat < bis; ++monat) (void)SetzeMonat(werte, monat);
        return Status::Done;
    }
    Monatswerte bisher{};
    for (std::size_t monat = 0; monat < bis; ++monat)
        bisher[monat] = art == Planwert::Menge ? werte[menge][monat] : Monatsbetrag(werte, monat);
    const double geschlossen = OhneRest(std::accumulate(bisher.begin(), bisher.begin() + von, 0.0));
    // With 300 in closed months, 200 or -400 for the year is refused. Where auchKleiner allows
    // 200, the open months share -100.
    if (!auchKleiner && (wert * geschlossen < 0 || IsKleiner(std::abs(wert), std::abs(geschlossen))))
        return TKostInfoPlan::ZuKlein;
    const double rest = OhneRest(wert - geschlossen);
    std::vector<double> teile = Teile(Gerundet(rest), bisher, geschlossen);
    // If rounding makes 10 of 10.004, the last month takes the remaining 0.004, so that the months
    // still add up to the value.
    teile.back() = OhneRest(teile.back() + rest - Gerundet(rest)); // quantities may have more decimals
    // SetzeMonat writes wert, so a copy carries each month's part and keeps the other settings.
    Planeingabe monatlich = *this;
    for (std::size_t monat = von; monat < bis; ++monat) {
        monatlich.wert = teile[monat - von];
        (void)monatlich.SetzeMonat(werte, monat);
    }
    return Status::Done;
}

} // namespace zerna
