/*
 * Calculates loans month by month, from amount, interest rates, instalments and special repayments
 * to what is paid and what is left. Tilgungsplan drives Laufend, which carries the balance and the
 * accrued interest from one month to the next. If an instalment has to be calculated,
 * Darlehen::Raten asks RateBis for the one that repays the loan by its end. RateBis tests
 * candidates by building whole plans through EndeMit, so plan and instalment depend on each other,
 * and EndeMit has to break the circle.
 */
#include "planning/darlehen.h"

#include <algorithm>
#include <array>
#include <utility>

inline namespace zerna {

namespace {

// A repayment that would leave less than this leaves nothing.
constexpr double kleinsterRest = 1;

constexpr Zahlweise::Termine monatlich{1, 12}, quartalsweise{3, 12}, jaehrlich{12, 12};

constexpr Zahlweise::Termine Halbjaehrlich(std::int32_t monat) {
    return {6, monat};
}

constexpr std::uint32_t andere = 99;
// Interest dates come before those of the repayment. The last digit of a code is the repayment,
// the tens are the interest: 12 is half-yearly repayment with monthly interest. The entry for
// andere has to stay last, as Of falls back on it.
constexpr std::array<Zahlweise, 26> zahlweisen{{
    {0, "monatlich", monatlich, monatlich},
    {1, "vierteljährlich", quartalsweise, quartalsweise},
    {2, "halbjährlich 06/12", Halbjaehrlich(6), Halbjaehrlich(6)},
    {3, "halbjährlich 03/09", Halbjaehrlich(3), Halbjaehrlich(3)},
    {4, "jährlich", jaehrlich, jaehrlich},
    {5, "halbjährlich 01/07", Halbjaehrlich(1), Halbjaehrlich(1)},
    {6, "halbjährlich 02/08", Halbjaehrlich(2), Halbjaehrlich(2)},
    {7, "halbjährlich 04/10", Halbjaehrlich(4), Halbjaehrlich(4)},
    {8, "halbjährlich 05/11", Halbjaehrlich(5), Halbjaehrlich(5)},
    {11, "quart., Zins mtl.", monatlich, quartalsweise},
    {12, "halbj.06/12, Zins mtl.", monatlich, Halbjaehrlich(6)},
    {13, "halbj.03/09, Zins mtl.", monatlich, Halbjaehrlich(3)},
    {14, "jährlich, Zins mtl.", monatlich, jaehrlich},
    {15, "halbj.01/07, Zins mtl.", monatlich, Halbjaehrlich(1)},
    {16, "halbj.02/08, Zins mtl.", monatlich, Halbjaehrlich(2)},
    {17, "halbj.04/10, Zins mtl.", monatlich, Halbjaehrlich(4)},
    {18, "halbj.05/11, Zins mtl.", monatlich, Halbjaehrlich(5)},
    {20, "monatlich, Zins quart.", quartalsweise, monatlich},
    {22, "halbj.06/12, Zins quart.", quartalsweise, Halbjaehrlich(6)},
    {23, "halbj.03/09, Zins quart.", quartalsweise, Halbjaehrlich(3)},
    {24, "jährlich, Zins quart.", quartalsweise, jaehrlich},
    {25, "", quartalsweise, Halbjaehrlich(1)},
    {26, "", quartalsweise, Halbjaehrlich(2)},
    {27, "", quartalsweise, Halbjaehrlich(4)},
    {28, "", quartalsweise, Halbjaehrlich(5)},
    {andere, "", monatlich, monatlich},
}};

// What holds in this month, from its own or an earlier one on.
double Gueltig(const std::map<TMonatJahr, double>& werte, TMonatJahr monat) {
    // A value that starts in the month itself counts already, and before the first one it is 0.
    // With 4 from January and 3 from July on, June has 4 and July 3.
    const auto spaeter = werte.upper_bound(monat);
    return spaeter == werte.begin() ? 0 : std::prev(spaeter)->second;
}

// A loan while it is repaid, month by month.
class Laufend {
public:
    explicit Laufend(const Darlehen& darlehen)
        : m_darlehen(darlehen)
        , m_zahlweise(Zahlweise::Of(darlehen.zahlweise))
        , m_raten(darlehen.Raten())
        , m_endetFest(darlehen.EndetFest())
        , m_rest(Gerundet(darlehen.betrag)) {}

    double Rest() const { return m_rest; }

    DarlehenRate Zahle(TMonatJahr monat) {
        DarlehenRate rate{monat, DarlehenRate::OhneZahlung, m_rest, 0, 0};
        // Interest accrues on the balance before this month's repayment and is rounded only when
        // paid: 6 % on 100000 is 6 / 1200 * 100000 = 500.
        m_offen += m_darlehen.ZinssatzIm(monat) / 1200 * m_rest;
        const bool zinstermin = m_zahlweise.zins.Hat(monat);
        if (zinstermin) ZahleZins(rate);
        rate.tilgung = TilgungIm(monat);
        m_rest = Gerundet(m_rest - rate.tilgung);
        // The plan stops at a balance of 0, so interest accrued since the last date has to be paid
        // now, or it would be missing.
        if (m_rest == 0 && !zinstermin) ZahleZins(rate);
        if (zinstermin || rate.tilgung > 0) rate.art = DarlehenRate::Zahlung;
        return rate;
    }

private:
    void ZahleZins(DarlehenRate& rate) {
        rate.zins = Gerundet(m_offen);
        m_seitRate += rate.zins;
        m_offen = 0;
    }

    double TilgungIm(TMonatJahr monat) {
        if (m_endetFest && monat == m_darlehen.ende) return m_rest;
        const auto sondertilgung = m_darlehen.sondertilgungen.find(monat);
        double tilgung = sondertilgung == m_darlehen.sondertilgungen.end() ? 0 : sondertilgung->second;
        if (m_darlehen.art != Darlehen::Faelligkeit && m_zahlweise.tilgung.Hat(monat)) {
            const double rate = Gueltig(m_raten, monat);
            const double zins = m_darlehen.art == Darlehen::Annuitaet ? m_seitRate : 0;
            // An annuity of 1000 with 500 of interest repays 500. If the interest is higher than
            // the instalment, nothing is repaid, but the debt doesn't grow either.
            tilgung += std::max(rate - zins, 0.0);
            // Interest that is paid once for several instalments is covered by as many.
            const std::int32_t weitere = m_zahlweise.zins.alle / m_zahlweise.tilgung.alle - 1;
            // Quarterly interest with monthly instalments gives 3 / 1 - 1 = 2 further ones.
            // Interest of 1500 and a rate of 600 leave 900 to the next instalment and 300 to the
            // third, which repays 300. If interest is paid as often as instalments or more often,
            // nothing is carried over.
            m_seitRate = std::max(std::min(m_seitRate - rate, weitere * rate), 0.0);
        }
        tilgung = Gerundet(std::max(tilgung, 0.0));
        // This also caps the last instalment at the balance: 500 on a balance of 300 repays 300,
        // and on 500.40 it repays all of it. In a month without repayment even a tiny balance
        // stays.
        return tilgung > 0 && m_rest - tilgung < kleinsterRest ? m_rest : tilgung;
    }

    const Darlehen& m_darlehen;
    const Zahlweise& m_zahlweise;
    const std::map<TMonatJahr, double> m_raten;
    const bool m_endetFest;
    double m_rest;
    double m_offen = 0;    // interest that has accrued
    double m_seitRate = 0; // ... that was paid since the last instalment: the next one covers it
};

// How many instalments are due until a month, and when the last one is.
struct Ratentermine {
    Ratentermine(const Darlehen& darlehen, TMonatJahr bis) {
        const Zahlweise::Termine& tilgung = Zahlweise::Of(darlehen.zahlweise).tilgung;
        for (TMonatJahr monat = darlehen.aufnahme; monat <= bis; monat += 1) {
            if (!tilgung.Hat(monat)) continue;
            ++anzahl;
            letzter = monat;
        }
    }

    std::int32_t anzahl = 0;
    TMonatJahr letzter;
};

// When an instalment has repaid all of it.
TMonatJahr EndeMit(double rate, Darlehen darlehen) {
    // Without an end HatRechnerischeRate is false, so the plan below takes the given rate and
    // doesn't call RateBis again, which would go round in circles.
    darlehen.ende = {};
    darlehen.restschuld = false;
    darlehen.raten = {{{}, rate}};
    darlehen.sondertilgungen.clear();
    const Tilgungsplan plan(darlehen);
    const DarlehenRate& letzte = plan.Monate().back();
    // If a balance is left when the plan stops, the rate is too small, and the far date counts as
    // too late.
    return letzte.Restschuld() > 0 ? TMonatJahr(9999, 12) : letzte.monat;
}

std::int32_t JahrOf(const DarlehenRate& rate) {
    return rate.monat.Datum().m_sJahr;
}

} // namespace

const Zahlweise& Zahlweise::Of(std::uint32_t code) {
    const auto found = std::ranges::find(zahlweisen, code, &Zahlweise::code);
    return found == zahlweisen.end() ? zahlweisen.back() : *found;
}

const Zahlweise* Zahlweise::Find(std::uint32_t tilgung, std::uint32_t zins) {
    // These two pairs have no code with tens: monthly for both is 0 and not 10, quarterly for both
    // is 1 and not 21.
    const bool zusammen = (tilgung == 0 && zins == 1) || (tilgung == 1 && zins == 2); // in the same months
    const auto found = std::ranges::find_if(zahlweisen, [&](const Zahlweise& each) {
        return each.code % 10 == tilgung && each.code / 10 == (zusammen ? 0 : zins);
    });
    return found == zahlweisen.end() || found->code == andere ? nullptr : &*found;
}

double Darlehen::ZinssatzIm(TMonatJahr monat) const {
    return Gueltig(zinssaetze, monat);
}

bool Darlehen::HatRechnerischeRate() const {
    const bool ohneRate = std::ranges::all_of(raten, [](const auto& rate) { return rate.second <= 0; });
    // An entered instalment that starts only after the loan also needs a calculated one, for the
    // months before it. Without entries ohneRate is true, so begin is not read.
    return art != Faelligkeit && !restschuld && betrag > 0 && !aufnahme.IsEmpty() && ende > aufnahme &&
           (ohneRate || raten.begin()->first > aufnahme);
}

bool Darlehen::EndetFest() const {
    // The last case is an end before the first instalment date: with yearly dates in December, a
    // loan from January to October is repaid in full in October.
    return art == Faelligkeit || restschuld ||
           (HatRechnerischeRate() && Ratentermine(*this, ende).anzahl == 0);
}

bool Darlehen::WirdGetilgt() const {
    if (EndetFest()) return ende >= aufnahme;
    return std::ranges::any_of(Raten(), [](const auto& rate) { return rate.second > 0; });
}

std::map<TMonatJahr, double> Darlehen::Raten() const {
    if (art == Faelligkeit) return {};
    std::map<TMonatJahr, double> alle = raten;
    // The empty month sorts before all others, so Gueltig finds the calculated instalment until
    // the first entered one starts.
    if (HatRechnerischeRate() && !EndetFest()) alle[{}] = RateBis(ende);
    return alle;
}

double Darlehen::RateBis(TMonatJahr letzter) const {
    const Ratentermine termine(*this, letzter);
    const std::int32_t alle = Zahlweise::Of(zahlweise).tilgung.alle;
    const double zins = art == Annuitaet ? ZinssatzIm(aufnahme) / 1200 * alle : 0;
    // What the amount, and instalments of 1, have grown to in the end.
    double schuld = betrag, einser = 0;
    for (std::int32_t i = 0; i < std::max(termine.anzahl, 1); ++i) {
        schuld *= 1 + zins;
        einser = einser * (1 + zins) + 1;
    }
    // For 1000 at 12 % and 2 monthly instalments the debt grows to 1020.10 and the instalments of
    // 1 to 2.01, which gives 507.51.
    const double uebliche = Gerundet(schuld / einser);
    const bool isGetilgt = art != Faelligkeit && betrag > 0 && !aufnahme.IsEmpty() && termine.anzahl > 0;
    // The formula knows only the first interest rate and assumes interest on the instalment dates,
    // so a real plan has to confirm its result.
    if (!isGetilgt || EndeMit(uebliche, *this) == termine.letzter) return uebliche;
    // In cents, the smallest one that is enough.
    std::int64_t zuWenig = 0, genug = 1;
    const auto reicht = [&](std::int64_t cent) {
        return EndeMit(static_cast<double>(cent) / 100, *this) <= termine.letzter;
    };
    while (!reicht(genug)) zuWenig = std::exchange(genug, 2 * genug);
    // zuWenig is too little and genug is enough, from the doubling above on, so halving the
    // distance ends at the smallest sufficient cent.
    while (genug - zuWenig > 1) {
        const std::int64_t mitte = (zuWenig + genug) / 2;
        (reicht(mitte) ? genug : zuWenig) = mitte;
    }
    return static_cast<double>(genug) / 100;
}

void DarlehenRate::Addiere(const DarlehenRate& spaetere) {
    monat = spaetere.monat;
    tilgung = Gerundet(tilgung + spaetere.tilgung);
    zins = Gerundet(zins + spaetere.zins);
}

Tilgungsplan::Tilgungsplan(const Darlehen& darlehen)
    : m_aufnahme{darlehen.aufnahme, DarlehenRate::Aufnahme, Gerundet(darlehen.betrag), 0, darlehen.disagio} {
    if (darlehen.aufnahme.IsEmpty()) return;
    Laufend laufend(darlehen);
    // One entry for each month without gaps, paid or not, because Find uses the distance from the
    // first month as index. The limit ends the plan of a loan that its instalments never repay.
    for (TMonatJahr monat = darlehen.aufnahme; laufend.Rest() > 0 && m_monate.size() < HoechstensMonate;
         monat += 1)
        m_monate.push_back(laufend.Zahle(monat));
}

const DarlehenRate* Tilgungsplan::Find(TMonatJahr monat) const {
    const auto index = static_cast<std::size_t>(monat - m_aufnahme.monat); // large before the first one
    return index < m_monate.size() ? &m_monate[index] : nullptr;
}

std::vector<DarlehenRate> Tilgungsplan::Jahre() const {
    if (m_aufnahme.monat.IsEmpty()) return {};
    // Starting from m_aufnahme puts the disagio into the interest of the first year.
    std::vector<DarlehenRate> jahre{m_aufnahme};
    for (const DarlehenRate& monat : m_monate) {
        if (JahrOf(monat) != JahrOf(jahre.back())) jahre.push_back({monat.monat, {}, monat.stand, 0, 0});
        jahre.back().Addiere(monat);
    }
    for (DarlehenRate& jahr : jahre) jahr.art = DarlehenRate::Jahr;
    // The other years end with December anyway, as the months have no gaps; only the last may stop
    // earlier.
    jahre.back().monat = TMonatJahr(JahrOf(jahre.back()), 12);
    return jahre;
}

DarlehenRate Tilgungsplan::Gesamt() const {
    DarlehenRate gesamt = m_aufnahme;
    for (const DarlehenRate& monat : m_monate) gesamt.Addiere(monat);
    gesamt.art = DarlehenRate::Gesamt;
    return gesamt;
}

} // namespace zerna
