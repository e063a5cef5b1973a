// The figures of several fiscal years as somebody computes them on one long sheet of months: in whole cents,
// anew for each question, and without a thought for where a year ends until the very last.
#pragma once

#include "rows/wertart.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <map>
#include <utility>
#include <vector>

// The caller fills the public members, jahre first, since the length of the stored series depends
// on it, and then asks Antworte. That one settles which forecast applies and whether a sum is
// forecast as one series (Vorschau) or added up from the answers for its parts. Alle supplies the
// months of the whole sheet to Vorschau.
class Monatsblatt {
public:
    // Fixed and variable amount, quantity; in hundredths.
    using Werte = std::array<std::int64_t, 3>;
    using Reihe = std::vector<Werte>; // of months

    // Years follow each other without a gap: with 12, 8 and 12 months they begin at 0, 12 and 20.
    // None may be longer than twelve, the length of an answer.
    struct Jahr {
        int beginn, monate; // as places on the sheet
    };
    // A part of a sum: rows of a cost centre (0 the one that is asked for), or a constant for each month.
    struct Glied {
        int mal = 1;
        // Both ends belong to the range. With von at 0 there are no rows, and the part is just its
        // constant.
        std::uint32_t von = 0, bis = 0, kst = 0;
        std::int64_t konstante = 0;
    };
    struct Frage {
        std::uint32_t zeile, kst;
        std::int32_t wertart;
        // Whether a sum is forecast as one series instead of adding up the forecasts of its parts:
        // the first flag counts for areas, the second for key figures.
        bool eigeneReihe = false, eigeneReiheKennzahl = false;
        int vormonate = 0;
    };

    std::vector<Jahr> jahre;
    // Counted from the start of the sheet, so this is also the place of the first month to come.
    int vergangen = 0; // months up to the forecast date
    // A key figure may contain others but not itself, not even through another one, as the sums
    // are built by recursion.
    std::map<std::uint32_t, std::vector<Glied>> kennzahlen;
    // Areas share their numbers with the cost centres and are looked up first.
    std::map<std::uint32_t, std::vector<std::uint32_t>> bereiche;
    std::uint32_t ersteMengenzeile = 0, letzteMengenzeile = 0;
    std::map<std::uint32_t, std::uint32_t> prozentVon; // rows that are planned in percent of another one
    // The forecasts that are preset, by row, and by cost centre or area and kind.
    std::map<std::uint32_t, std::int32_t> vorgabeZeile;
    // Should hold concrete kinds, not standard forecasts again, since Antworte looks here just
    // once for a question.
    std::map<std::pair<std::uint32_t, std::int32_t>, std::int32_t> vorgabeStelle;

    // The stored ones, by cost centre, row, and actual or plan.
    Reihe& Stelle(std::uint32_t kst, std::uint32_t zeile, std::int32_t wertart) {
        // Creates a missing series and adds months with zeros up to the end of the sheet. The
        // reference stays valid while other series are added, as a std::map leaves its elements in
        // place.
        Reihe& reihe = m_werte[{kst, zeile, wertart}];
        reihe.resize(static_cast<std::size_t>(Laenge()));
        return reihe;
    }

    // Needs at least one year.
    int Laenge() const { return jahre.back().beginn + jahre.back().monate; }
    bool HatIstwerteAb(int monat) const {
        return std::ranges::any_of(m_werte, [&](const auto& eintrag) {
            const auto& [wo, reihe] = eintrag;
            // A series may be shorter than the sheet until Stelle is called for it, so the place
            // is checked before it is used.
            return std::get<2>(wo) == Wertart::Ist && monat < std::ssize(reihe) &&
                   std::any_of(reihe.begin() + monat, reihe.end(),
                               [](const Werte& werte) { return werte != Werte{}; });
        });
    }

    // --- the sheet is cut

    void StreicheErstesJahr() {
        // At least one more year must follow. The series are brought to full length before the
        // year is removed, as otherwise a short one might have fewer months than are erased.
        const int monate = jahre.front().monate;
        for (auto& [wo, reihe] : m_werte) {
            reihe.resize(static_cast<std::size_t>(Laenge()));
            reihe.erase(reihe.begin(), reihe.begin() + monate);
        }
        jahre.erase(jahre.begin());
        for (Jahr& jahr : jahre) jahr.beginn -= monate;
        // With a first year of twelve months, 14 becomes 2 and 5 becomes 0.
        vergangen = std::clamp(vergangen - monate, 0, Laenge());
    }
    // A year is the last one from now on, with so many months.
    void EndeMit(std::size_t jahr, int monate) {
        jahre.resize(jahr + 1);
        // Cuts with the shorter of both lengths first. When a year grows from 8 to 12 months, the
        // first months of the dropped next year would otherwise turn into its last four; so they
        // start at zero.
        jahre.back().monate = std::min(monate, jahre.back().monate);
        for (auto& [wo, reihe] : m_werte) reihe.resize(static_cast<std::size_t>(Laenge()));
        jahre.back().monate = monate;
        vergangen = std::min(vergangen, Laenge());
    }
    // Parts of key figures that name the cost centre remain and find zeros from now on.
    void StreicheStelle(std::uint32_t kst) {
        std::erase_if(m_werte, [&](const auto& eintrag) { return std::get<0>(eintrag.first) == kst; });
        std::erase_if(vorgabeStelle, [&](const auto& vorgabe) { return vorgabe.first.first == kst; });
        for (auto& [bereich, stellen] : bereiche) std::erase(stellen, kst);
    }

    // Twelve months.
    Reihe Antworte(Frage frage, const Jahr& jahr) {
        // Months of this year up to the forecast date; 0 or less if it has not begun by then.
        const int ab = vergangen - jahr.beginn;
        // A year of 8 months is still forecast with ab at 8, but shows actual values from 9 on,
        // and its plan at 0. The new question drops the flags and vormonate, which have no meaning
        // for stored values.
        if (frage.wertart > Wertart::Soll && (ab > jahr.monate || ab <= 0))
            frage = {frage.zeile, frage.kst, ab > 0 ? Wertart::Ist : Wertart::Plan};
        const auto bereich = bereiche.find(frage.kst);
        const auto kennzahl = kennzahlen.find(frage.zeile);
        const bool isEinfach = frage.wertart <= Wertart::Plan;
        // An area decides before a key figure does. A plain row of a single cost centre has no
        // parts and is a series of its own.
        const bool isEigene = bereich != bereiche.end()      ? frage.eigeneReihe
                              : kennzahl != kennzahlen.end() ? frage.eigeneReiheKennzahl
                                                             : true;
        const std::int32_t wertart = Vorgabe(frage);
        // The preset of an area holds for its cost centres. For a key figure the question goes on
        // as it was, because a part may name another cost centre with a preset of its own.
        if (bereich != bereiche.end()) frage.wertart = wertart;
        // An area without a preset is still a standard forecast here, so it is added up even if
        // its own series was asked for.
        if (isEinfach || (isEigene && !Wertart::IsStandardprognose(wertart))) {
            frage.wertart = wertart == Wertart::FlexiblePrognose ? VorgabeZeile(frage.zeile) : wertart;
            return Vorschau(frage, jahr);
        }
        Reihe summe(12);
        if (bereich != bereiche.end()) {
            for (const std::uint32_t kst : bereich->second) {
                // Keeps eigeneReiheKennzahl, so that within an area each cost centre can still
                // forecast a key figure as one series.
                Frage einzelne = frage;
                einzelne.kst = kst;
                Add(summe, Antworte(einzelne, jahr));
            }
            return summe;
        }
        // A plain row has left above, so the key figure has been found here.
        for (const Glied& glied : kennzahl->second) {
            if (glied.konstante) Add(summe, Konstanten(glied, frage, jahr), glied.mal);
            for (std::uint32_t zeile = glied.von; zeile && zeile <= glied.bis; ++zeile) {
                Frage einzelne = frage;
                einzelne.zeile = zeile;
                if (glied.kst) einzelne.kst = glied.kst;
                Add(summe, AlsBetrag(Antworte(einzelne, jahr), zeile), glied.mal);
            }
        }
        return summe;
    }

private:
    // An area without one leaves it to its cost centres.
    std::int32_t Vorgabe(const Frage& frage) const {
        // A concrete kind passes unchanged.
        if (!Wertart::IsStandardprognose(frage.wertart)) return frage.wertart;
        const auto vorgabe = vorgabeStelle.find({frage.kst, frage.wertart});
        if (vorgabe != vorgabeStelle.end()) return vorgabe->second;
        return bereiche.contains(frage.kst) ? frage.wertart : std::int32_t{Wertart::Fortschreibung};
    }
    std::int32_t VorgabeZeile(std::uint32_t zeile) const {
        // A row in percent follows the preset of its base, and one of its own is ignored.
        if (const auto basis = prozentVon.find(zeile); basis != prozentVon.end()) zeile = basis->second;
        const auto vorgabe = vorgabeZeile.find(zeile);
        return vorgabe == vorgabeZeile.end() ? std::int32_t{Wertart::Fortschreibung} : vorgabe->second;
    }

    static void Add(Reihe& summe, const Reihe& andere, int mal = 1) {
        // The second series must have at least as many months as the sum.
        for (std::size_t i = 0; i < summe.size(); ++i)
            for (std::size_t art = 0; art < 3; ++art) summe[i][art] += mal * andere[i][art];
    }
    // In a sum quantities of statistics count as amounts, too.
    Reihe AlsBetrag(Reihe reihe, std::uint32_t zeile) const {
        // Works on a copy, so the stored quantity row keeps its amounts. The fixed part is left as
        // it is.
        if (zeile >= ersteMengenzeile && zeile <= letzteMengenzeile)
            for (Werte& werte : reihe) werte[1] = werte[2];
        return reihe;
    }

    // What a row has in all months of the sheet.
    Reihe Alle(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart) {
        // Areas and key figures are added up from stored rows here, without any forecast. A
        // constant counts once for each cost centre of an area: 5 a month becomes 10 with two of
        // them.
        Reihe summe(static_cast<std::size_t>(Laenge()));
        if (const auto bereich = bereiche.find(kst); bereich != bereiche.end()) {
            for (const std::uint32_t einzelne : bereich->second) Add(summe, Alle(zeile, einzelne, wertart));
            return summe;
        }
        const auto kennzahl = kennzahlen.find(zeile);
        // Just the plan is stored in percent; actual values of such a row are amounts already.
        if (kennzahl == kennzahlen.end() && wertart == Wertart::Plan && prozentVon.contains(zeile))
            return AusProzenten(Stelle(kst, zeile, wertart), Alle(prozentVon.at(zeile), kst, wertart));
        if (kennzahl == kennzahlen.end()) return Stelle(kst, zeile, wertart);
        for (const Glied& glied : kennzahl->second) {
            for (Werte& werte : summe) werte[1] += glied.mal * glied.konstante;
            for (std::uint32_t eine = glied.von; eine && eine <= glied.bis; ++eine)
                Add(summe, AlsBetrag(Alle(eine, glied.kst ? glied.kst : kst, wertart), eine), glied.mal);
        }
        return summe;
    }

    // A whole amount is rounded, and its variable part is what the fixed one leaves of it.
    static Reihe AusProzenten(Reihe reihe, const Reihe& basis) {
        for (std::size_t i = 0; i < reihe.size(); ++i) {
            // 50 percent are stored as 5000, which gives 0.5. This must be read first, as the
            // variable amount takes its place below.
            const double anteil = static_cast<double>(reihe[i][1]) / 10'000;
            reihe[i][0] = Gerundet(anteil * static_cast<double>(basis[i][0]));
            // Base amounts of 1 cent fixed and 1 cent variable give 1 and 0 at 50 percent,
            // together the correct 1; rounded one by one they would give 2.
            reihe[i][1] = Gerundet(anteil * static_cast<double>(basis[i][0] + basis[i][1])) - reihe[i][0];
        }
        return reihe;
    }

    // The months from one on, 0 where the sheet has none.
    static Reihe Ausschnitt(const Reihe& reihe, int erster, int monate = 12) {
        // The first month may lie before the sheet. On one of 20 months, twelve from 12 on are
        // eight values and four zeros.
        Reihe teil(static_cast<std::size_t>(monate));
        for (int i = 0; i < monate; ++i)
            if (erster + i >= 0 && erster + i < std::ssize(reihe))
                teil[static_cast<std::size_t>(i)] = reihe[static_cast<std::size_t>(erster + i)];
        return teil;
    }

    // Forecasts have a constant in each month that they show, and sums of twelve months twelve times.
    Reihe Konstanten(const Glied& glied, const Frage& frage, const Jahr& jahr) const {
        const Reihe jede(static_cast<std::size_t>(Laenge()), {0, glied.konstante, 0});
        // Sums over twelve months get smaller where the window reaches beyond the sheet: a
        // constant of 5 gives 60 in full, and 50 if two months are missing.
        if (frage.wertart >= Wertart::JahressummeIst) return Summen(jede);
        const int erster = frage.wertart & Wertart::NaechsteMonate ? vergangen : jahr.beginn;
        return ImJahr(Ausschnitt(jede, erster), frage.wertart, jahr);
    }
    static Reihe ImJahr(Reihe reihe, std::int32_t wertart, const Jahr& jahr) {
        // Shortening and lengthening again clears what lies behind the year: with 8 months the
        // last four places become 0. Kinds that run across years keep them.
        if (!Wertart::IsUeberJahre(wertart)) reihe.resize(static_cast<std::size_t>(jahr.monate));
        reihe.resize(12);
        return reihe;
    }
    // Each month shows twelve; the last one those up to the forecast date.
    Reihe Summen(const Reihe& reihe) const {
        Reihe summen(12);
        // With vergangen at 24 the first window covers the places 1 to 12 and the last one 12 to
        // 23.
        for (int i = 0; i < 12; ++i)
            for (const Werte& werte : Ausschnitt(reihe, vergangen - 23 + i))
                for (std::size_t art = 0; art < 3; ++art)
                    summen[static_cast<std::size_t>(i)][art] += werte[art];
        return summen;
    }

    // Takes the row as one series, even if it is a sum, so a trend is computed from the added
    // months and not from the trends of the parts.
    Reihe Vorschau(const Frage& frage, const Jahr& jahr) {
        const Reihe ist = Alle(frage.zeile, frage.kst, Wertart::Ist),
                    plan = Alle(frage.zeile, frage.kst, Wertart::Plan);
        // Stored values may be asked for in a year that has not begun, where the difference is
        // negative.
        const auto ab = static_cast<std::size_t>(std::max(vergangen - jahr.beginn, 0));
        const bool isRollierend = frage.wertart & Wertart::NaechsteMonate;
        Reihe neue =
            Ausschnitt(frage.wertart == Wertart::Ist ? ist : plan, isRollierend ? vergangen : jahr.beginn);
        neue = ImJahr(neue, frage.wertart, jahr);
        const Reihe bisher = Ausschnitt(ist, jahr.beginn);
        switch (frage.wertart) {
        case Wertart::Ist:
        case Wertart::Plan:
        case Wertart::RollierendeFortschreibung:
            return neue;
        case Wertart::JahressummeIst:
            return Summen(ist);
        case Wertart::JahressummePlan:
            return Summen(plan);
        }
        // Forecasts within the year show actual values up to the forecast date. Antworte has made
        // sure that these are no more months than the year has. Rolling ones begin behind that
        // date and have none.
        if (!isRollierend) std::copy_n(bisher.begin(), ab, neue.begin());
        if (frage.wertart == Wertart::Fortschreibung) return neue;
        if (frage.wertart == Wertart::LinearerTrend || frage.wertart == Wertart::Durchschnitt) {
            Setze(neue, ist, frage, jahr, ab);
            // Setze fills twelve places, so the ones behind a short year are cleared again.
            return ImJahr(neue, frage.wertart, jahr);
        }
        if (prozentVon.contains(frage.zeile))
            FolgeBasis(neue, frage, jahr, isRollierend ? 0 : ab);
        else
            Rechne(neue, ist, plan, frage, jahr, isRollierend ? 0 : ab);
        return neue;
    }

    // As the other row is expected to differ from its plan. Fixed costs stay until the end of the year.
    void FolgeBasis(Reihe& neue, Frage frage, const Jahr& jahr, std::size_t ab) {
        const bool isRollierend = frage.wertart & Wertart::NaechsteMonate;
        frage.zeile = prozentVon.at(frage.zeile);
        // The base is forecast from its cost centres or parts, whatever was asked for the row that
        // depends on it.
        frage.eigeneReihe = frage.eigeneReiheKennzahl = false;
        const Reihe plan = Ausschnitt(Alle(frage.zeile, frage.kst, Wertart::Plan),
                                      isRollierend ? vergangen : jahr.beginn),
                    prognose = Antworte(frage, jahr);
        // With a base planned at 100 and expected at 110, a planned 50 becomes 55. Where the base
        // has no plan there is no ratio, and the row keeps its own plan.
        for (std::size_t i = ab; i < neue.size(); ++i)
            for (std::size_t art = isRollierend ? 0 : 1; art < 3; ++art)
                if (plan[i][art] != 0)
                    neue[i][art] =
                        Gerundet(static_cast<double>(neue[i][art]) * static_cast<double>(prognose[i][art]) /
                                 static_cast<double>(plan[i][art]));
    }

    // Months of the year before that count, too.
    int Vormonate(const Frage& frage, const Jahr& jahr) const {
        if (frage.wertart == Wertart::Durchschnitt || frage.wertart == Wertart::ProzentTrend ||
            frage.wertart == Wertart::PositivePrognose || jahr.beginn == 0)
            return 0;
        // No more than the year before has: of 12 months asked for, a year of 8 gives 8.
        for (const Jahr& vorher : jahre)
            if (vorher.beginn + vorher.monate == jahr.beginn) return std::min(frage.vormonate, vorher.monate);
        return 0;
    }

    // Half a cent goes up, also where a double has a little less than that.
    static std::int64_t Gerundet(double wert) { return std::llround(wert + std::copysign(1e-6, wert)); }

    // The average, or a straight line.
    void Setze(Reihe& neue, const Reihe& ist, const Frage& frage, const Jahr& jahr, std::size_t ab) {
        const int vor = Vormonate(frage, jahr);
        // The months of the year before come first, then those of this year up to the forecast
        // date. There is at least one, as Antworte sends no forecast here without a past month.
        const Reihe punkte = Ausschnitt(ist, jahr.beginn - vor, vor + static_cast<int>(ab));
        const Reihe diesjaehrige = Ausschnitt(ist, jahr.beginn);
        // Without actual values in this year the forecast is 0, even if the months before have
        // some.
        const bool hasWerte = std::ranges::any_of(diesjaehrige.begin(), diesjaehrige.begin() + jahr.monate,
                                                  [](const Werte& eine) { return eine != Werte{}; });
        const auto n = static_cast<double>(punkte.size());
        for (std::size_t art = 0; art < 3; ++art) {
            double summe = 0, momente = 0;
            for (std::size_t x = 0; x < punkte.size(); ++x) {
                summe += static_cast<double>(punkte[x][art]);
                momente += static_cast<double>(punkte[x][art]) * static_cast<double>(x);
            }
            // Least squares over the places 0 to n-1. For 100, 110 and 120 the sum is 330 and the
            // moments are 350, so the slope is 12 * (350 - 330) / (3 * 8) = 10. A single point
            // would divide by zero.
            const double steigung = frage.wertart == Wertart::Durchschnitt || punkte.size() < 2
                                        ? 0
                                        : 12 * (momente - summe * (n - 1) / 2) / (n * (n * n - 1));
            for (std::size_t monat = ab; monat < neue.size(); ++monat) {
                // Distance from the middle of the points: month 3 after those three lies 2 behind
                // it, which gives 110 + 2 * 10 = 130.
                const double x = static_cast<double>(monat) + vor - (n - 1) / 2;
                neue[monat][art] = hasWerte ? Gerundet(summe / n + steigung * x) : 0;
            }
        }
    }

    // The plan of the months to come, as those so far were above or below theirs.
    void Rechne(Reihe& neue, const Reihe& ist, const Reihe& plan, const Frage& frage, const Jahr& jahr,
                std::size_t ab) {
        const int vor = Vormonate(frage, jahr);
        const bool isRollierend = frage.wertart & Wertart::NaechsteMonate;
        // Amounts and quantities get a factor each; fixed and variable amounts are judged by their
        // sum.
        for (const bool isMenge : {false, true}) {
            const auto wert = [&](const Werte& werte) { return isMenge ? werte[2] : werte[0] + werte[1]; };
            std::int64_t bisher = 0, geplant = 0, gesamt = 0, entgegen = 0;
            for (int monat = jahr.beginn - vor; monat < vergangen; ++monat) {
                bisher += wert(ist[static_cast<std::size_t>(monat)]);
                geplant += wert(plan[static_cast<std::size_t>(monat)]);
            }
            for (std::size_t monat = ab; monat < neue.size(); ++monat) gesamt += wert(neue[monat]);
            // Within a year the total covers the past months as well; a rolling forecast has just
            // the twelve to come.
            if (!isRollierend) gesamt += geplant;
            // On plan so far, or nothing planned in total: the plan stays as it is.
            if (bisher == geplant || gesamt == 0) continue;
            // Amounts with the opposite sign of the total, such as a credit among costs. They keep
            // their plan, so the other months have to carry the whole change.
            for (std::size_t monat = ab; monat < neue.size() && !isMenge; ++monat)
                if ((wert(neue[monat]) < 0) != (gesamt < 0)) entgegen += wert(neue[monat]);
            const auto faktor =
                Faktor(frage.wertart, static_cast<double>(bisher), static_cast<double>(geplant),
                       static_cast<double>(gesamt), static_cast<double>(gesamt - entgegen));
            for (std::size_t monat = ab; monat < neue.size(); ++monat) {
                Werte& werte = neue[monat];
                if (wert(werte) == 0 || (wert(werte) < 0) != (gesamt < 0)) continue;
                // The variable part takes the change: 40 fixed and 60 variable with a factor of
                // 1.1 become 40 and 70. A month without a variable part changes the fixed one.
                const std::int64_t neuer = Gerundet(faktor * static_cast<double>(wert(werte)));
                if (isMenge)
                    werte[2] = neuer;
                else if (werte[1] == 0)
                    werte[0] = neuer;
                else
                    werte[1] = neuer - werte[0];
            }
        }
    }
    // More than planned is bad.
    static double Faktor(std::int32_t wertart, double bisher, double geplant, double gesamt, double gleiche) {
        const bool isSchlecht = bisher > geplant, isNegativ = wertart == Wertart::NegativePrognose;
        const bool gleichtAus =
            (isNegativ && !isSchlecht) || (wertart == Wertart::PositivePrognose && isSchlecht);
        // The months to come make up for the difference. Of 1200 planned, 300 were due and 330
        // came: 1 - 30 / 900 brings the other 900 down to 870, and the year ends at 1200. With
        // nothing left to come the factor is 1.
        if (gleichtAus) return gleiche == geplant ? 1 : 1 - (bisher - geplant) / (gleiche - geplant);
        const bool folgt = wertart == Wertart::ProzentTrend || wertart == Wertart::RollierenderTrend ||
                           (isSchlecht && (isNegativ || wertart == Wertart::RollierendNegativ));
        // No ratio without a plan so far; the months to come then stay as planned.
        if (!folgt || geplant == 0) return 1;
        // With opposite signs the ratio is mirrored, so that more stays more: -90 instead of -100
        // is 10 percent above, and a positive total rises by 1.1 instead of falling to 0.9.
        const double faktor = geplant * gesamt < 0 ? 2 - bisher / geplant : bisher / geplant;
        // Spreads the change of the total over the months that are scaled. A total of 1000 made of
        // 1250 and -250 gets 1.08 instead of 1.1, and 1350 - 250 is the 1100 wanted. The divisor
        // is not 0, as it is at least as large as the total.
        return (faktor - 1) * gesamt / gleiche + 1;
    }

    // By cost centre, row, and actual or plan. Sums are not kept here, so a change shows in the
    // next answer.
    std::map<std::tuple<std::uint32_t, std::uint32_t, std::int32_t>, Reihe> m_werte;
};
