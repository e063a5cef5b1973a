// One row of one cost centre by kind of value: what is stored, target values, and the forecasts. Forecasts
// take an area or a key figure as well, which then have months of their own.

#include "wertabfrage.h"

#include "costcentres/stellenverwaltung.h"
#include "funktionslog.h"
#include "fwcore/monatjahr.h"
#include "fwcore/waehrung.h"
#include "planning/risikosimulation.h"
#include "project/kostwj.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/wertart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <cmath>
#include <numeric>

inline namespace zerna {

using namespace values;

namespace {

using Werte = TKostElementWerte;
using Block = Werte::Block;
using Reihe = Werte::Reihe;

constexpr std::size_t fix = Werte::ZeileFix, variabel = Werte::ZeileVariabel, menge = Werte::ZeileMenge;

const Block leer{};

// Gives a reference, not a copy: either to the given block, which must live as long as the result
// is used, or to the shared block of zeros.
const Block& OderLeer(const Block* werte) {
    return werte ? *werte : leer;
}

// What some answers say together: a failure, or that their values must not be added up. Neither must then
// those that follow from them.
std::int32_t CodeOf(std::initializer_list<const Antwort*> antworten) {
    std::int32_t code = 0;
    for (const Antwort* antwort : antworten) {
        // A failure ends the search at once and so wins over a milder negative code found before
        // it.
        if (antwort->IsFehler()) return antwort->code;
        if (antwort->code < 0) code = antwort->code;
    }
    return code;
}

// Of what rests on sums, whose last bits must not decide where half a cent goes.
double InCent(double wert) {
    return ErgebnisGerundetAuf(wert, 2);
}

// The least-squares line through values at 0, 1, 2 ...
struct Gerade {
    double a = 0, b = 0;
    double At(std::size_t x) const { return a + b * static_cast<double>(x); }
};
// For 10, 12, 14 the means are 1 and 12 and the variance of x is 5/3 - 1 = 2/3. The slope is 4/3 /
// (2/3) = 2 and the start 12 - 2 * 1 = 10, so At(3) gives 16. A single value has no variance; the
// slope stays 0 and the line is level.
Gerade LinRegression(const std::vector<double>& y) {
    const auto n = static_cast<double>(y.size());
    double summeX = 0, summeY = 0, quadrate = 0;
    for (std::size_t x = 0; x < y.size(); ++x) {
        summeX += static_cast<double>(x);
        summeY += y[x];
        quadrate += static_cast<double>(x * x);
    }
    const double mitteX = summeX / n, mitteY = summeY / n;
    const double varianz = quadrate / n - mitteX * mitteX;
    double b = 0;
    if (!IsNull(varianz)) {
        for (std::size_t x = 0; x < y.size(); ++x) b += (y[x] - mitteY) * (static_cast<double>(x) - mitteX);
        b = b / n / varianz;
    }
    return {mitteY - b * mitteX, b};
}

// Moves the months of a year; what comes in from outside is 0.
void Verschiebe(Block& werte, std::int32_t monate) {
    for (Reihe& reihe : werte) {
        // Read from a copy, as the row is overwritten while it is being moved. With `monate` = -1
        // February takes January's value and January becomes 0. Periods behind the twelve months
        // stay as they are.
        const Reihe before = reihe;
        for (std::int32_t monat = 0; monat < Werte::Monate; ++monat) {
            const std::int32_t von = monat + monate;
            const bool isImJahr = von >= 0 && von < Werte::Monate;
            reihe[static_cast<std::size_t>(monat)] = isImJahr ? before[static_cast<std::size_t>(von)] : 0;
        }
    }
}

// How the months so far compare with their plan, and what that means for those to come.
//
// A forecast may carry the deviation on in proportion, or expect that the rest of the year makes up for it.
class Hochrechnung {
public:
    enum Art { Keine, Proportional, Ausgleichend };

    // Fixed and variable amounts deviate together, quantities by themselves.
    void Beginne(std::size_t zeile) {
        // The rows must come in the order fixed, variable, quantity: the variable row then finds
        // the sums of both amounts, and the quantity row starts from nothing.
        if (zeile == menge) *this = Hochrechnung();
    }
    void AddVergangen(std::size_t zeile, const Block& ist, const Block& plan, std::size_t von,
                      std::size_t bis) {
        for (std::size_t monat = von; monat < bis; ++monat) {
            // Slot 0 is for fixed amounts, slot 1 for variable ones. Quantities use slot 1 as
            // well, which is free again after Beginne.
            m_ist[zeile == fix ? 0 : 1] += ist[zeile][monat];
            m_plan[zeile == fix ? 0 : 1] += plan[zeile][monat];
        }
    }
    void AddGeplant(const Reihe& plan, std::size_t von, std::size_t bis) {
        for (std::size_t monat = von; monat < bis; ++monat) m_gesamt += plan[monat];
    }

    bool IsPlanmaessig() const {
        // Equal totals are enough: 50 more fixed and 50 less variable than planned is no deviation
        // that a forecast would carry on.
        return (IsGleich(m_ist[0], m_plan[0]) && IsGleich(m_ist[1], m_plan[1])) || IsGleich(Ist(), Plan());
    }
    double Abweichung() const { return Ist() - Plan(); }

    // Of the months from `ab` on. An amount changes its variable part, where it has one. A year that is
    // planned to come to nothing has no side that could.
    void Korrigiere(Block& werte, std::size_t zeile, std::size_t ab, Art art) const {
        if (IsNull(m_gesamt)) return;
        const auto wert = [&](std::size_t monat) {
            return zeile == menge ? werte[menge][monat] : werte[fix][monat] + werte[variabel][monat];
        };
        // The part of the year's plan that may be corrected. Open months whose amount has the
        // opposite sign keep their value, so they are taken out: a year of 1200 with an open month
        // of -100 leaves 1300. This has to be summed up before the loop below changes any month.
        double gleichgerichtet = m_gesamt;
        for (std::size_t monat = ab; zeile != menge && monat < Werte::Monate; ++monat) {
            if (wert(monat) * m_gesamt < 0) gleichgerichtet -= wert(monat);
        }
        const std::optional<double> faktor = Faktor(art, gleichgerichtet);
        if (!faktor) return;
        for (std::size_t monat = ab; monat < Werte::Monate; ++monat) {
            if (wert(monat) * m_gesamt <= 0) continue;
            const double neu = InCent(*faktor * wert(monat));
            // With 60 fixed, 40 variable and a factor of 1.2 the new amount is 120; the fixed part
            // stays at 60 and the variable part becomes 60. Without a variable part the fixed one
            // takes the whole amount.
            if (zeile == menge)
                werte[menge][monat] = neu;
            else if (IsGleich(werte[variabel][monat], 0))
                werte[fix][monat] = neu;
            else
                werte[variabel][monat] = InCent(neu - werte[fix][monat]);
        }
    }

private:
    double Ist() const { return m_ist[0] + m_ist[1]; }
    double Plan() const { return m_plan[0] + m_plan[1]; }

    // The factor for the open months, or nothing if the plan is to stand: no kind of correction,
    // no plan so far to compare with, or no rest over which a deviation could be spread.
    std::optional<double> Faktor(Art art, double gleichgerichtet) const {
        if (art == Proportional) {
            if (IsGleich(Plan(), 0)) return {};
            double faktor = Ist() / Plan();
            // If the plan so far and the year have opposite signs, the ratio would push the wrong
            // way. Planned -100 and actual -80 is 20 more than planned, with a ratio of 0.8; a
            // positive year has to rise as well, so the factor becomes 2 - 0.8 = 1.2.
            if (Plan() * m_gesamt < 0) faktor = 2 - faktor;
            // Fewer months carry the change, so each has to take more of it. With a ratio of 1.2,
            // a year of 1200 and 1300 that may be corrected, the factor is 0.2 * 1200 / 1300 + 1,
            // about 1.185.
            if (!IsGleich(m_gesamt, gleichgerichtet) && !IsNull(gleichgerichtet))
                faktor = (faktor - 1) * m_gesamt / gleichgerichtet + 1;
            return faktor;
        }
        // What is planned for the months to come. With 1200 for the year, 300 planned and 360
        // actual so far, 900 are left and the factor is 1 - 60 / 900, about 0.933. The rest then
        // comes to 840, and the year to 1200 again.
        const double rest = gleichgerichtet - Plan();
        if (art == Keine || IsNull(rest)) return {};
        return 1 - Abweichung() / rest;
    }

    double m_ist[2] = {}, m_plan[2] = {};
    double m_gesamt = 0;
};

// What depends on another row changes as the forecast of that row differs from its plan.
void FolgeBasis(Block& werte, std::size_t ersteReihe, std::size_t ab, const Block& plan,
                const Block& prognose) {
    for (std::size_t reihe = ersteReihe; reihe < werte.size(); ++reihe) {
        for (std::size_t i = ab; i < Werte::Perioden; ++i) {
            if (!IsGleich(plan[reihe][i], 0))
                werte[reihe][i] = Gerundet(werte[reihe][i] * prognose[reihe][i] / plan[reihe][i]);
        }
    }
}

// Where the row doesn't say what is worse than planned, more is.
bool IsUnguenstig(const Zeileninfo& zeile, double abweichung) {
    return zeile.zeile->GetWarnState() == -1 ? abweichung < 0 : abweichung > 0;
}

// The negative forecast takes the worse turn either way: a bad deviation goes on, a good one is
// lost again. The positive one expects a bad deviation to be made up for and leaves the plan alone
// after a good one. `Keine` makes Korrigiere change nothing.
Hochrechnung::Art ArtOf(std::int32_t wertart, bool unguenstig) {
    switch (wertart) {
    case Wertart::ProzentTrend:
    case Wertart::FlexiblePrognose:
    case Wertart::RollierenderTrend:
        return Hochrechnung::Proportional;
    case Wertart::NegativePrognose:
        return unguenstig ? Hochrechnung::Proportional : Hochrechnung::Ausgleichend;
    case Wertart::PositivePrognose:
        return unguenstig ? Hochrechnung::Ausgleichend : Hochrechnung::Keine;
    case Wertart::RollierendNegativ:
        return unguenstig ? Hochrechnung::Proportional : Hochrechnung::Keine;
    default:
        return Hochrechnung::Keine;
    }
}

} // namespace

// Settles which kind is really meant, lets NachWertart answer that and moves the months last. The
// answer is finished with the question as it was asked, not with the one that was put in its
// place.
Antwort Wertabfrage::Einfach(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const Funktionslog::Messung messung(m_log);
    // The offset is taken out here because the answer is built from further questions made from
    // this one; they would be moved as well, and the result once more.
    Wertfrage einfach = frage.OhneVersatz();
    if (Wertart::IsStandardprognose(frage.wertart))
        einfach.wertart =
            m_stellen[stelle].stelle->GetDefaultPrognose(frage.wertart - Wertart::Standardprognose);
    // Must come after the preset of the cost centre has been looked up, since that may itself be
    // the flexible forecast.
    if (einfach.wertart == Wertart::FlexiblePrognose) einfach.wertart = Zeilenprognose(zeile);
    Antwort antwort = NachWertart(zeile, stelle, einfach);
    if (!frage.versatz || !antwort.Werte()) return antwort;
    Werte werte = antwort.ergebnis->Kopie();
    Verschiebe(werte.Anlegen(), frage.versatz);
    return Fertig(werte, zeile, stelle, frage, antwort.code);
}

// The forecast that the row is preset to; one that depends on another row follows that.
std::int32_t Wertabfrage::Zeilenprognose(const Zeileninfo& zeile) {
    if (!zeile.art || !zeile.art->IsKostenart()) return Wertart::Fortschreibung;
    if (!zeile.basis) return zeile.art->GetDefaultPrognose();
    const Zeileninfo* const basis = FindZeile(zeile.basis);
    // The kind stays flexible, so Prognose also puts its question to the other row as a flexible
    // one, and that row settles its own forecast.
    if (!basis || basis->formel) return Wertart::FlexiblePrognose;
    if (basis->zeile->IsText()) return -1;
    return basis->art && basis->art->IsKostenart() ? basis->art->GetDefaultPrognose()
                                                   : Wertart::Fortschreibung;
}

// Expects a kind that Einfach has settled already; one without a case here is answered as a
// failure.
Antwort Wertabfrage::NachWertart(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    switch (frage.wertart) {
    case Wertart::Ist:
    case Wertart::Plan:
        return Gespeichert(zeile, stelle, frage);
    case Wertart::Soll:
        return Soll(zeile, stelle, frage);
    case Wertart::NegativePrognose:
    case Wertart::PositivePrognose:
    case Wertart::Fortschreibung:
    case Wertart::ProzentTrend:
    case Wertart::FlexiblePrognose:
        return Prognose(zeile, stelle, frage);
    case Wertart::LinearerTrend:
        return Trend(zeile, stelle, frage);
    case Wertart::Durchschnitt:
        return Durchschnitt(zeile, stelle, frage);
    case Wertart::RollierendeFortschreibung:
    case Wertart::RollierendNegativ:
    case Wertart::RollierendPositiv:
    case Wertart::RollierenderTrend:
        return Rollierend(zeile, stelle, frage);
    case Wertart::JahressummeIst:
    case Wertart::JahressummePlan:
        return Jahressummen(zeile, stelle, frage);
    default:
        return {Status::Failed, {}};
    }
}

// The answer is a reference to one held elsewhere. Year numbers count from 1 but GetKostWJ from 0,
// hence the - 1. A year that can't be had gives an empty answer, not a failure, so its months
// count as missing.
const Antwort& Wertabfrage::InJahr(std::int32_t abstand, const Zeileninfo& zeile, std::uint32_t stelle,
                                   const Wertfrage& frage) {
    static const Antwort nichts;
    if (abstand == 0) return Antworte(zeile, stelle, frage);
    Ref<TKostWJ> wj;
    if (!m_kreis.GetKostWJ(m_wj.GetNummer() - 1 + abstand, wj.Out()).Ok()) return nichts;
    return FindBei(AbfrageOf(*wj), zeile.zeile->GetNummer(), m_stellen[stelle].nummer, frage);
}

// Of actual or planned values, from a month on that is counted from the begin of this year: fiscal years
// follow each other, however short they are.
Antwort Wertabfrage::ZwoelfMonate(const Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage,
                                  std::int32_t wertart, std::int32_t erster) {
    Werte werte;
    std::int32_t code = 0;
    for (const Ref<TKostWJ>& wj : m_kreis.AlleWJ()) {
        // Where the year begins within the twelve months, possibly before them. With years of
        // twelve months and `erster` = 3 this year begins at -3, so its months 3 to 11 fill places
        // 0 to 8; the next begins at 9, and its months 0 to 2 fill places 9 to 11.
        const std::int32_t beginn = TMonatJahr(wj->GetBeginn()) - TMonatJahr(m_wj.GetBeginn()) - erster;
        const std::int32_t von = std::max(beginn, 0);
        const std::int32_t bis = std::min(beginn + wj->GetAnzahlPerioden(), Werte::Monate);
        // Years wholly outside are not even asked, so a failure in them can't spoil the result. A
        // failure in a year that does reach in makes the whole answer fail.
        if (von >= bis) continue;
        const Antwort& antwort =
            InJahr(wj->GetNummer() - m_wj.GetNummer(), zeile, stelle, frage.Als(wertart));
        if (antwort.IsFehler()) return {antwort.code, {}};
        if (antwort.code < 0) code = antwort.code;
        for (std::size_t reihe = 0; antwort.Werte() && reihe < Werte::Zeilen; ++reihe)
            std::copy_n((*antwort.Werte())[reihe].begin() + (von - beginn), bis - von,
                        werte.Anlegen()[reihe].begin() + von);
    }
    return Fertig(werte, zeile, stelle, frage, code);
}

// Not more than the year before has.
Wertabfrage::Vormonate Wertabfrage::ReadVormonate(const Zeileninfo& zeile, std::uint32_t stelle,
                                                  const Wertfrage& frage) {
    Ref<TKostWJ> wj;
    if (frage.vormonate <= 0 || !m_kreis.GetKostWJ(m_wj.GetNummer() - 2, wj.Out()).Ok()) return {};
    const std::int32_t monate = wj->GetAnzahlPerioden();
    // The number complained about is remembered, so the same setting is reported once and not
    // again for each row and cost centre.
    if (frage.vormonate > monate && std::exchange(m_gemeldeteVormonate, frage.vormonate) != frage.vormonate)
        GetMessageQueue().Error("wertec") << "Die Anzahl der Vormonate ist zu groß.";
    // The months `von` to `bis` are the last ones of that year: of 12 months and 3 wanted they are
    // 9 to 11, as `bis` is not included. If more are wanted than there are, `von` stops at 0.
    return {InJahr(-1, zeile, stelle, frage.Als(Wertart::Ist)),
            InJahr(-1, zeile, stelle, frage.Als(Wertart::Plan)),
            static_cast<std::size_t>(std::max(monate - frage.vormonate, 0)),
            static_cast<std::size_t>(monate)};
}

// --- stored values

TKostErgebnis::Werteblock Wertabfrage::LesePlan(std::uint32_t kst, std::uint32_t zeile,
                                                std::int32_t alternative) const {
    return m_quelle->LeseWerte(kst, zeile, Wertindex::OfAlternative(BasisOf(alternative)),
                               IsAbhaengig(alternative));
}

// Reads the stored block and then, as far as each applies, turns percentages into amounts, applies
// risks, converts the currency and scales. The order matters, since each step works on the result
// of the one before.
Antwort Wertabfrage::Gespeichert(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const bool plan = frage.wertart == Wertart::Plan;
    const std::uint32_t kst = m_stellen[stelle].nummer, nummer = zeile.zeile->GetNummer();
    const TKostErgebnis::Werteblock gespeichert =
        plan ? LesePlan(kst, nummer, frage.alternative) : m_quelle->Read(kst, nummer, Wertindex::Ist);
    const Risikowirkungen* const risiken = RisikenOf(frage);
    const bool mitRisiken = risiken && zeile.zeile->IsKostenart() && risiken->HasZeile(kst, nummer);
    // A risk may give values to a row that has none stored, so an empty block alone doesn't end it
    // here.
    if (!gespeichert && !mitRisiken) return {};
    const bool prozentual = plan && zeile.basis && zeile.planart == TKostArt::Prozentual;
    const bool skaliert = frage.faktor != 1;
    // With nothing to change, the stored block itself goes into the answer and no copy is made.
    if (!prozentual && !mitRisiken && !skaliert && !(plan && zeile.waehrung))
        return Fertig(gespeichert, zeile, stelle, frage);

    Werte werte(gespeichert ? *gespeichert : leer);
    if (prozentual) {
        // Asked without the factor, which is applied once at the end; otherwise a factor of 2
        // would count four times.
        const Antwort& basis = Find(zeile.basis, kst, frage.Unskaliert());
        if (basis.IsFehler()) return {basis.code, {}};
        const Zeileninfo* const basiszeile = FindZeile(zeile.basis);
        const double vorzeichen = basiszeile && basiszeile->zeile->GetVorzUmkehr() ? -1 : 1;
        const Block& basisplan = OderLeer(basis.Werte());
        Block& block = werte.Anlegen();
        // What was carried forward is an amount already.
        for (std::size_t i = 0; i < Werte::Monate; ++i) {
            // The percentage is stored as the variable value. 20 percent of 500 fixed and 300
            // variable gives 100 fixed and 160 in total. The sign is turned if the other row is
            // shown with its sign reversed.
            const double anteil = vorzeichen / 100 * block[variabel][i];
            Werte::SetzeGerundet(block, i, anteil * basisplan[fix][i],
                                 anteil * (basisplan[fix][i] + basisplan[variabel][i]));
        }
    }
    // Risks change amounts, in the currency that the row is planned in.
    if (mitRisiken) risiken->WendeAn(*zeile.zeile, kst, werte.Anlegen());
    // Percentages are left out: they were taken from an answer of the other row, which has been
    // through its own conversion.
    if (plan && zeile.waehrung && !prozentual) RechneWaehrungUm(zeile, frage.alternative, werte.Anlegen());
    if (skaliert) werte.Skaliere(frage.faktor);
    return Fertig(werte, zeile, stelle, frage);
}

// At the planned rate of each month. A month without rate counts nothing.
void Wertabfrage::RechneWaehrungUm(Zeileninfo& zeile, std::int32_t alternative, Block& werte) {
    // Divides by the rate: 110 at a rate of 1.1 becomes 100. Months behind the end of a short year
    // have a rate of 0 and so come to 0 as well.
    const Monatswerte kurse = Plankurse(zeile, alternative);
    for (std::size_t monat = 0; monat < kurse.size(); ++monat) {
        const double fixer = werte[fix][monat], gesamt = fixer + werte[variabel][monat], kurs = kurse[monat];
        Werte::SetzeGerundet(werte, monat, kurs == 0 ? 0 : fixer / kurs, kurs == 0 ? 0 : gesamt / kurs);
    }
}

// Gives the monthly amounts that the percentages of `zeile` refer to, in the currency that `zeile`
// is planned in. Without planned values of the other row `out` stays 0 and the result is still
// Done; only an unknown row or a failed answer is a failure.
Status Wertabfrage::ReadPlanbasis(Monatswerte& out, std::uint32_t zeile, std::uint32_t basis,
                                  std::uint32_t kst, std::int32_t alternative) {
    out = {};
    const Antwort plan = Beantworte(basis, kst, {alternative, PeriodeWert::Monat, Wertart::Plan});
    const Zeileninfo* const basiszeile = FindZeile(basis);
    if (!basiszeile || plan.IsFehler()) return Status::Failed;
    if (!plan.Werte()) return Status::Done;
    Zeileninfo* const geplante = FindZeile(zeile);
    Monatswerte kurse;
    // A row without a currency of its own is left unchanged by a rate of 1. Otherwise the amount
    // is multiplied by the rate, the reverse of RechneWaehrungUm.
    kurse.fill(1);
    if (geplante && geplante->waehrung) kurse = Plankurse(*geplante, alternative);
    const double vorzeichen = basiszeile->zeile->GetVorzUmkehr() ? -1 : 1;
    for (std::size_t i = 0; i < out.size(); ++i)
        out[i] = vorzeichen * kurse[i] * ((*plan.Werte())[fix][i] + (*plan.Werte())[variabel][i]);
    return Status::Done;
}

Wertabfrage::Monatswerte Wertabfrage::Plankurse(Zeileninfo& zeile, std::int32_t alternative) {
    const KursArt art = AlternativeOf(alternative).kursart;
    Monatswerte kurse{};
    for (std::int32_t monat = 0; monat < m_monate; ++monat) {
        double& kurs = kurse[static_cast<std::size_t>(monat)];
        if (zeile.waehrung->IsSet())
            (void)m_waehrung->GetKurs(*zeile.waehrung, art, TMonatJahr::Verschoben(m_wj.GetBeginn(), monat),
                                      kurs);
        if (!IsGleich(kurs, 0)) continue;
        // Set to exactly 0, as RechneWaehrungUm compares with 0 exactly and would divide by a rate
        // that is merely close to it.
        kurs = 0;
        // The flag stays with the row, so a missing rate is reported for the first month and not
        // for each one.
        if (!std::exchange(zeile.kursFehlt, true))
            GetMessageQueue().Warn() << "Für die Währung " << zeile.art->GetWaehrungISO() << " der Zeile "
                                     << zeile.zeile->GetNummer() << " fehlt ein Plankurs.";
    }
    return kurse;
}

// --- target values: the variable plan follows the level of activity

Antwort Wertabfrage::Soll(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const Antwort plan = Antworte(zeile, stelle, frage.Als(Wertart::Plan));
    std::uint32_t bezug = 0;
    const std::int32_t modus = m_kreis.GetPlankostenRng(bezug);
    // Without planned values, in mode 2 or without a row to measure activity by, the target is the
    // plan itself.
    if (!plan.Werte() || modus == 2 || bezug == 0) return plan;
    // Mode 1 measures activity over the whole unit, any other mode that gets here by the cost
    // centre alone.
    const std::optional<std::uint32_t> fuer = modus == 1 ? std::nullopt : std::optional(stelle);
    const Monatswerte grad = Beschaeftigungsgrad(bezug, fuer, frage.Unskaliert());
    Werte werte = plan.ergebnis->Kopie();
    for (std::size_t monat = 0; monat < Werte::Monate; ++monat) {
        // Only the variable part follows activity: 80 hours instead of 100 planned turn 500 into
        // 400. Fixed amounts and quantities stay as planned.
        double& wert = werte.Anlegen()[variabel][monat];
        wert = Gerundet(wert * grad[monat]);
    }
    return Fertig(werte, zeile, stelle, frage, plan.code);
}

// Actual against planned quantities of a row, for one cost centre or the whole unit, which is added up only
// once.
Wertabfrage::Monatswerte Wertabfrage::Beschaeftigungsgrad(std::uint32_t zeile,
                                                          std::optional<std::uint32_t> stelle,
                                                          const Wertfrage& frage) {
    // Has to come before the look into m_grade: the answer rests on other cost centres even when
    // the result is already known.
    m_fremd |= !stelle;
    // The factor of the question is not part of the key, so callers ask unscaled.
    const std::pair key(zeile, frage.alternative);
    if (const auto known = m_grade.find(key);
        !stelle && known != m_grade.end() && known->second.stand == m_fremdStand)
        return known->second.werte;

    Monatswerte ist{}, plan{}, grad;
    bool vollstaendig = true;
    const auto add = [&](std::uint32_t nummer, std::int32_t wertart, Monatswerte& summe) {
        const Antwort& antwort = Find(zeile, nummer, frage.Als(wertart));
        if (const Block* const werte = antwort.Werte()) {
            for (std::size_t monat = 0; monat < summe.size(); ++monat) summe[monat] += (*werte)[menge][monat];
        } else {
            vollstaendig = false;
        }
    };
    for (std::size_t i = 0; i < m_stellen.size(); ++i) {
        // For the whole unit areas are skipped and only single cost centres are added up.
        if (stelle ? i != *stelle : m_stellen[i].bereich) continue;
        add(m_stellen[i].nummer, Wertart::Ist, ist);
        add(m_stellen[i].nummer, Wertart::Plan, plan);
    }
    grad.fill(1);
    // A single cost centre lacking actual or planned values keeps 1 in all months, so its target
    // equals its plan. For the whole unit such centres just add nothing. Months without planned
    // quantity keep 1 too.
    for (std::size_t monat = 0; monat < grad.size() && (vollstaendig || !stelle); ++monat) {
        if (!IsGleich(plan[monat], 0)) grad[monat] = ist[monat] / plan[monat];
    }
    if (!stelle && !m_zeitraum) m_grade[key] = {m_fremdStand, grad};
    return grad;
}

// --- forecasts

Antwort Wertabfrage::Prognose(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    // Months before `ab` are over and show actual values; from `ab` on the forecast begins. A
    // negative month counts as 0, so the whole year is then forecast.
    const auto ab = static_cast<std::size_t>(std::max(PrognoseMonat(), 0));
    const Antwort ist = Antworte(zeile, stelle, frage.Als(Wertart::Ist));
    const Antwort plan = Antworte(zeile, stelle, frage.Als(Wertart::Plan));
    const std::int32_t code = CodeOf({&ist, &plan});
    if (Antwort::IsFehler(code)) return {code, {}};
    if (!ist.Werte() && !plan.Werte()) return {};
    const Block &istWerte = OderLeer(ist.Werte()), &planWerte = OderLeer(plan.Werte());
    // Starts as a copy of the plan and has the months so far overwritten, so what no later step
    // touches is still the plan.
    Werte werte(planWerte);
    Block& block = werte.Anlegen();
    for (std::size_t reihe = 0; reihe < block.size(); ++reihe)
        std::copy_n(istWerte[reihe].begin(), ab, block[reihe].begin());
    if (frage.wertart == Wertart::Fortschreibung) return Fertig(werte, zeile, stelle, frage, code);

    // A row that depends on another follows that row's forecast instead of its own deviation. Its
    // fixed part stays as planned, since FolgeBasis starts at the variable row.
    if (zeile.basis) {
        const Antwort basisPlan =
            Find(zeile.basis, m_stellen[stelle].nummer, frage.Unskaliert().Als(Wertart::Plan));
        const Antwort basisPrognose = Find(zeile.basis, m_stellen[stelle].nummer, frage.Unskaliert());
        for (const Antwort* antwort : {&basisPlan, &basisPrognose}) {
            if (antwort->IsFehler()) return {antwort->code, {}};
        }
        if (basisPlan.Werte() && basisPrognose.Werte())
            FolgeBasis(block, variabel, ab, *basisPlan.Werte(), *basisPrognose.Werte());
        return Fertig(werte, zeile, stelle, frage, code);
    }

    // Only the negative forecast looks at months of the year before.
    const Vormonate vorjahr =
        frage.wertart == Wertart::NegativePrognose ? ReadVormonate(zeile, stelle, frage) : Vormonate();
    const Block &istVorjahr = OderLeer(vorjahr.ist.Werte()), &planVorjahr = OderLeer(vorjahr.plan.Werte());
    Hochrechnung hochrechnung;
    for (std::size_t reihe = 0; reihe < block.size(); ++reihe) {
        hochrechnung.Beginne(reihe);
        hochrechnung.AddVergangen(reihe, istWerte, planWerte, 0, ab);
        hochrechnung.AddVergangen(reihe, istVorjahr, planVorjahr, vorjahr.von, vorjahr.bis);
        // The earlier months are in the plan so far, so they must be in the total as well: taking
        // one from the other in Faktor then leaves just the months to come.
        hochrechnung.AddGeplant(planVorjahr[reihe], vorjahr.von, vorjahr.bis);
        hochrechnung.AddGeplant(planWerte[reihe], 0, Werte::Monate);
        // The fixed row is only added up; the correction waits for the variable row, when both
        // amounts are known. Without planned values there is nothing to correct.
        if (reihe == fix || !plan.Werte() || hochrechnung.IsPlanmaessig()) continue;
        hochrechnung.Korrigiere(block, reihe, ab,
                                ArtOf(frage.wertart, IsUnguenstig(zeile, hochrechnung.Abweichung())));
    }
    return Fertig(werte, zeile, stelle, frage, code);
}

// The next twelve months, which reach into the years behind.
Antwort Wertabfrage::Rollierend(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const std::int32_t prognosemonat = std::max(PrognoseMonat(), 0);
    const auto ab = static_cast<std::size_t>(prognosemonat);
    const Antwort ist = Antworte(zeile, stelle, frage.Als(Wertart::Ist));
    const Antwort plan = Antworte(zeile, stelle, frage.Als(Wertart::Plan));
    const Antwort folgende = ZwoelfMonate(zeile, stelle, frage, Wertart::Plan, prognosemonat);
    const std::int32_t code = CodeOf({&ist, &plan, &folgende});
    if (Antwort::IsFehler(code)) return {code, {}};
    if (!ist.Werte() && !plan.Werte() && !folgende.Werte()) return {};
    Werte werte(OderLeer(folgende.Werte()));
    Block& block = werte.Anlegen();
    if (frage.wertart == Wertart::RollierendPositiv)
        GetMessageQueue().Error() << "Der positive Forecast wird nicht unterstützt";
    // The positive forecast has been reported as not supported and is answered with the plain plan
    // of the next twelve months.
    if (frage.wertart == Wertart::RollierendeFortschreibung || frage.wertart == Wertart::RollierendPositiv)
        return Fertig(werte, zeile, stelle, frage, code);

    if (zeile.basis) {
        const std::uint32_t kst = m_stellen[stelle].nummer;
        const Antwort basisPrognose = Find(zeile.basis, kst, frage);
        const Zeileninfo* const basis = FindZeile(zeile.basis);
        const Antwort basisPlan =
            basis ? ZwoelfMonate(*basis, stelle, frage, Wertart::Plan, prognosemonat) : Antwort();
        if (basisPrognose.IsFehler() || basisPlan.IsFehler()) return {Status::Failed, {}};
        // Here the fixed part follows the other row too, and from the first month on. Both blocks
        // of the other row start at the same month as this one, so their places match.
        if (basisPrognose.Werte())
            FolgeBasis(block, fix, 0, OderLeer(basisPlan.Werte()), *basisPrognose.Werte());
        return Fertig(werte, zeile, stelle, frage, code);
    }

    const Vormonate vorjahr = ReadVormonate(zeile, stelle, frage);
    Hochrechnung hochrechnung;
    for (std::size_t reihe = 0; reihe < block.size(); ++reihe) {
        hochrechnung.Beginne(reihe);
        hochrechnung.AddVergangen(reihe, OderLeer(ist.Werte()), OderLeer(plan.Werte()), 0, ab);
        hochrechnung.AddVergangen(reihe, OderLeer(vorjahr.ist.Werte()), OderLeer(vorjahr.plan.Werte()),
                                  vorjahr.von, vorjahr.bis);
        // Only the months ahead, without those behind: the kinds that get here are carried on in
        // proportion or not at all, and the rest that a compensating forecast needs isn't used.
        hochrechnung.AddGeplant(block[reihe], 0, Werte::Monate);
        if (reihe == fix || hochrechnung.IsPlanmaessig()) continue;
        hochrechnung.Korrigiere(block, reihe, 0,
                                ArtOf(frage.wertart, IsUnguenstig(zeile, hochrechnung.Abweichung())));
    }
    return Fertig(werte, zeile, stelle, frage, code);
}

// The line through the months so far goes on.
Antwort Wertabfrage::Trend(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const auto ab = static_cast<std::size_t>(std::max(PrognoseMonat(), 0));
    const Antwort ist = Antworte(zeile, stelle, frage.Als(Wertart::Ist));
    if (!ist.Werte()) return ist;
    const Vormonate vorjahr = ReadVormonate(zeile, stelle, frage);
    Werte werte;
    Block& block = werte.Anlegen();
    for (std::size_t reihe = 0; reihe < block.size(); ++reihe) {
        const Reihe& vorher = OderLeer(vorjahr.ist.Werte())[reihe];
        const Reihe& dieses = (*ist.Werte())[reihe];
        // The months from the year before come first, so time runs on through the turn of the
        // year. With 3 of them and `ab` = 4 the line rests on places 0 to 6, and month 4 of this
        // year is place 3 + 4 = 7.
        std::vector<double> bisher(vorher.begin() + static_cast<std::ptrdiff_t>(vorjahr.von),
                                   vorher.begin() + static_cast<std::ptrdiff_t>(vorjahr.bis));
        const std::size_t vormonate = bisher.size();
        bisher.insert(bisher.end(), dieses.begin(), dieses.begin() + static_cast<std::ptrdiff_t>(ab));
        const Gerade gerade = LinRegression(bisher);
        for (std::size_t monat = 0; monat < Werte::Monate; ++monat)
            block[reihe][monat] = monat < ab ? dieses[monat] : InCent(gerade.At(vormonate + monat));
    }
    return Fertig(werte, zeile, stelle, frage, ist.code);
}

// Months so far keep their actual values and the others get their mean: 10, 20 and 30 make each
// later month 20. Each row of the block has a mean of its own.
Antwort Wertabfrage::Durchschnitt(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const auto ab = static_cast<std::ptrdiff_t>(std::max(PrognoseMonat(), 0));
    const Antwort ist = Antworte(zeile, stelle, frage.Als(Wertart::Ist));
    if (!ist.Werte()) return ist;
    Werte werte;
    for (std::size_t reihe = 0; reihe < Werte::Zeilen; ++reihe) {
        const Reihe& bisher = (*ist.Werte())[reihe];
        Reihe& neu = werte.Anlegen()[reihe];
        double summe = 0;
        for (std::ptrdiff_t monat = 0; monat < ab; ++monat) summe += bisher[static_cast<std::size_t>(monat)];
        std::copy_n(bisher.begin(), ab, neu.begin());
        std::fill(neu.begin() + ab, neu.begin() + Werte::Monate, InCent(summe / static_cast<double>(ab)));
    }
    return Fertig(werte, zeile, stelle, frage, ist.code);
}

// Each month shows the twelve months that end there, the last one before the forecast first.
Antwort Wertabfrage::Jahressummen(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const std::int32_t wertart = frage.wertart == Wertart::JahressummeIst ? Wertart::Ist : Wertart::Plan;
    // With the forecast starting at month 5 this is -7: `bisher` covers the months -7 to 4 and
    // `vorher` the twelve before, -19 to -8. Both may reach into several years, which ZwoelfMonate
    // puts together.
    const std::int32_t letzte = PrognoseMonat() - Werte::Monate;
    const Antwort vorher = ZwoelfMonate(zeile, stelle, frage, wertart, letzte - Werte::Monate);
    const Antwort bisher = ZwoelfMonate(zeile, stelle, frage, wertart, letzte);
    const std::int32_t code = CodeOf({&vorher, &bisher});
    if (Antwort::IsFehler(code)) return {code, {}};
    if (!vorher.Werte() && !bisher.Werte()) return {};
    Werte werte;
    for (std::size_t reihe = 0; reihe < Werte::Zeilen; ++reihe) {
        const auto davor = OderLeer(vorher.Werte())[reihe].begin(),
                   danach = OderLeer(bisher.Werte())[reihe].begin();
        // The sum slides from one block into the next. Place 3 takes places 4 to 11 of the earlier
        // months and 0 to 3 of the later ones, 8 + 4 = 12; place 11 takes the later twelve alone.
        for (std::ptrdiff_t i = 0; i < Werte::Monate; ++i)
            werte.Anlegen()[reihe][static_cast<std::size_t>(i)] =
                std::accumulate(davor + i + 1, davor + Werte::Monate, 0.0) +
                std::accumulate(danach, danach + i + 1, 0.0);
    }
    return Fertig(werte, zeile, stelle, frage, code);
}

} // namespace zerna
