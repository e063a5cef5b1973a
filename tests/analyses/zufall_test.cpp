// The analyses of companies made at random, figure by figure: from the sheet of paper that has those of each
// month. It knows nothing of units, years and columns, and computes each figure anew.
#include "analyses/balancedscorecard.h"
#include "analyses/breakeven.h"
#include "analyses/saisonkurve.h"
#include "reports/blattfirma.h"

#include <numeric>

namespace {

using Karte = TKostBalancedScoreCard;
using Groesse = TKostBreakEvenInfo::Groesse;
using Figur = std::optional<double>;

class Analysezufall : public Blattfirma {
protected:
    Analysezufall() { m_isoliert = false; }

    // Months count from the first one of all.
    PtDate Datum(int monat) {
        return TMonatJahr::Verschoben(host.Kreis().AlleWJ().front()->GetBeginn().Monat(), monat);
    }
    // None where there is no fiscal year.
    Figur Monatswert(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart, int monat) {
        // NimmJahr goes first, since the next line reads m_jahr. Month 14 of a year that begins at
        // 12 becomes the range 2 to 2.
        if (monat < 0) return std::nullopt;
        NimmJahr(monat + 1);
        return Summe(zeile, kst, wertart, monat - m_jahr.beginn, monat - m_jahr.beginn);
    }
    // A series that begins with a month, beside the months of a year. Those of another sign than the whole
    // are 0.
    Monate Reihe(std::uint32_t zeile, std::uint32_t kst, int erster, const Monatsblatt::Jahr& jahr) {
        Monate werte(static_cast<std::size_t>(jahr.monate));
        // Each month goes to the place it has in the given year; adding 120 keeps the remainder
        // from being negative. With a year that begins at 24, month 15 goes to (15 - 24 + 120) %
        // 12 = 3. Places beyond a short year are dropped, and a series that would begin before
        // month 0 stays all 0.
        for (int monat = erster; erster >= 0 && monat < erster + 12; ++monat)
            if (const int platz = (monat - jahr.beginn + 120) % 12; platz < jahr.monate)
                werte[static_cast<std::size_t>(platz)] = *Monatswert(zeile, kst, Wertart::Ist, monat);
        // Summed before any month is set to 0, so all of them are measured against the same sign.
        // Of 100, -30 and 200 the whole is 270, and only -30 goes.
        const double alle = Summe(werte);
        for (double& wert : werte)
            if (wert * alle < 0) wert = 0;
        return werte;
    }
    // Compares the monthly values of each series first and then the curve mixed from them. An
    // ASSERT that fails leaves only this function, so the calling test goes on with its next
    // curve.
    void PruefeKurve(TKostSaisonkurve& kurve, std::uint32_t kst, const Monatsblatt::Jahr& jahr) {
        const Status gelesen = kurve.GetBasicValues();
        // Foreign signs are no failure here: the random figures may contain them, and Reihe sets
        // the same months to 0.
        ASSERT_TRUE(gelesen.Ok() || gelesen == TKostSaisonkurve::FremdeVorzeichen) << gelesen;
        double gewichte = 0, wert = 0;
        Monate anteile(static_cast<std::size_t>(jahr.monate));
        for (std::int32_t reihe = 1; reihe <= TKostSaisonkurve::Reihen; ++reihe) {
            // Series n gets weight n, so the weights differ and series mixed up with each other
            // would show in the curve.
            ASSERT_EQ(kurve.SetdGewichtung(reihe, reihe), 0);
            // Series 1 is the twelve months before the planned year, or before the end of what is
            // over if that is earlier. With a year from 24 and 18 months over, it begins at 6 and
            // series 2 at -6, which Reihe leaves at 0.
            const int erster = std::min(jahr.beginn, m_blatt.vergangen) - 12 * reihe;
            const Monate werte = Reihe(kurve.GetulKoA(), kst, erster, jahr);
            const double alle = Summe(werte);
            // A series that comes to 0 adds neither shares nor weight, which also avoids the
            // division by 0 below.
            if (alle != 0) gewichte += reihe;
            for (std::size_t i = 0; i < werte.size(); ++i) {
                // The curve counts its months from 1, the vector from 0.
                ASSERT_EQ(kurve.GetdMonValue(wert, reihe, static_cast<std::int32_t>(i) + 1), 0);
                EXPECT_DOUBLE_EQ(wert, werte[i]) << "series " << reihe << ", month " << i + 1;
                if (alle != 0) anteile[i] += werte[i] / alle * reihe;
            }
        }
        for (std::size_t i = 0; i < anteile.size(); ++i) {
            ASSERT_EQ(kurve.GetdKurve(wert, static_cast<std::int32_t>(i) + 1), 0);
            const double erwartet = gewichte == 0 ? 0 : anteile[i] / gewichte * 100;
            EXPECT_NEAR(wert, erwartet, 0.06) << "month " << i + 1; // the last one has the rest of rounding
        }
    }

    // This overload would hide the Summe of the base class that adds up rows of the sheet, hence
    // the using-declaration after it.
    static double Summe(const Monate& werte) { return std::accumulate(werte.begin(), werte.end(), 0.0); }
    using Blattfirma::Summe;
    // A figure that is missing on one side only is a failure too; the values are compared when
    // both are there. The tolerance lets pass what rounding to hundredths takes away, at most
    // 0.005.
    static void Vergleiche(std::int32_t was, const Figur& gezeigt, const Figur& erwartet) {
        EXPECT_EQ(gezeigt.has_value(), erwartet.has_value()) << "figure " << was;
        if (gezeigt && erwartet) {
            EXPECT_NEAR(*gezeigt, *erwartet, 0.0051) << "figure " << was;
        }
    }
};

constexpr std::uint32_t zeilen[] = {1, 3, 4, 900}, stellen[] = {1, 2, 90};

// Range leaves out its end, so each TEST_P runs with the parameters 0 to 4.
INSTANTIATE_TEST_SUITE_P(Firma, Analysezufall, testing::Range(0, 5));

} // namespace

// One card serves all combinations. Each adds a line of its own, and the id from AddNewBSCLine
// ties the definition, the comparison and the later queries to that line.
TEST_P(Analysezufall, ScorecardsShowEachMonthBesideThatOfItsOwnYear) {
    const auto karte = MakeRef<Karte>(nullptr, &host.Project());
    karte->SetSimulation(m_alternative);
    for (const std::uint32_t zeile : zeilen) {
        for (const std::uint32_t kst : stellen) {
            for (const bool mitVorjahr : {false, true}) {
                SCOPED_TRACE(testing::Message() << "row " << zeile << " of " << kst << ", month "
                                                << m_blatt.vergangen << ", year before " << mitVorjahr);
                VxGUID id;
                ASSERT_EQ(karte->AddNewBSCLine(0, id), 0);
                ASSERT_EQ(karte->SetDefinition("Kost 1", zeile, kst, id, false), 0);
                ASSERT_EQ(karte->SetComparsionValue(mitVorjahr, 0, id), 0);
                for (const int monat : {0, 1}) {
                    const auto zeigt = [&](Karte::Was was) {
                        double wert = 0;
                        std::int32_t zustand = 0;
                        bool geringfuegig = false;
                        const Status status = karte->GetWert(wert, zustand, geringfuegig, id, was, monat);
                        // Both 0 and 1 come with a value; any other status counts as no figure,
                        // which Vergleiche then expects of the sheet as well.
                        return status == 0 || status == 1 ? Figur(wert) : std::nullopt;
                    };
                    // The card counts months back from the last one that is over: with 18 months
                    // over, 0 is month 17 and 1 is month 16.
                    const int dieser = m_blatt.vergangen - 1 - monat;
                    const Figur ist = Monatswert(zeile, kst, Wertart::Ist, dieser);
                    // In the first year dieser - 12 is negative, and Monatswert then gives none,
                    // so no deviation is expected either.
                    const Figur mit = mitVorjahr ? Monatswert(zeile, kst, Wertart::Ist, dieser - 12)
                                                 : Monatswert(zeile, kst, Wertart::Plan, dieser);
                    Vergleiche(Karte::Wert, zeigt(Karte::Wert), ist);
                    Vergleiche(Karte::Vergleich, zeigt(Karte::Vergleich), mit);
                    // Dividing by the absolute value keeps the sign of the change: from -100 to 80
                    // is +180 %. Where mit has a value, ist has one too, because its month is
                    // never the earlier of the two.
                    Vergleiche(Karte::Abweichung, zeigt(Karte::Abweichung),
                               mit ? Figur((*ist - *mit) / std::abs(*mit) * 100) : std::nullopt);
                }
            }
        }
    }
}

TEST_P(Analysezufall, BreakEvenAnalysesTakeAllKindsOfValues) {
    // The position in this table is the number passed to SetnPlanIst, so the order of the rows
    // matters.
    const struct {
        std::int32_t wertart;
        bool ganzesJahr;
    } wahlen[] = {{Wertart::Ist, false},
                  {Wertart::Plan, false},
                  {Wertart::Plan, true},
                  {Wertart::NegativePrognose, true},
                  {Wertart::PositivePrognose, true},
                  {Wertart::LinearerTrend, true},
                  {Wertart::Fortschreibung, true}};
    const auto analyse =
        MakeRef<TKostBreakEvenInfo>(host.Kreis(), m_alternative, TKostBreakEvenInfo::NurZeilen);
    analyse->SetulZeileMenge(Menge);
    analyse->SetulZeileUmsatz(Umgekehrt);
    analyse->SetulZeileVarKosten(2);
    analyse->SetulZeileFixKosten(1);
    for (std::int32_t wahl = 0; wahl < std::ssize(wahlen); ++wahl) {
        const int monat = Wuerfle(m_blatt.jahre.back().beginn + m_blatt.jahre.back().monate - 1);
        // Selects the fiscal year of the drawn month before summe reads its beginning and length
        // from m_jahr.
        NimmJahr(monat + 1);
        analyse->SetdateAW(Datum(monat));
        ASSERT_EQ(analyse->SetnPlanIst(wahl, 0), 0);
        for (const std::uint32_t kst : stellen) {
            SCOPED_TRACE(testing::Message() << "choice " << wahl << " of " << kst << ", month " << monat + 1
                                            << ", forecast from " << m_blatt.vergangen);
            ASSERT_EQ(analyse->SetulKSt(kst, 0), 0);
            // Called again for each kst, after the settings and before the first Get.
            ASSERT_EQ(analyse->DataExchange(), 0);
            const auto summe = [&](std::uint32_t zeile) {
                // Either the whole fiscal year or its beginning up to the chosen month: month 14
                // of a year that begins at 12 gives 0 to 2.
                const int bis = wahlen[wahl].ganzesJahr ? m_jahr.monate - 1 : monat - m_jahr.beginn;
                std::int32_t wertart = wahlen[wahl].wertart;
                // A statistic by itself takes more for worse, but here few pieces go with low revenue.
                if (zeile == Menge && wertart == Wertart::NegativePrognose)
                    wertart = Wertart::PositivePrognose;
                else if (zeile == Menge && wertart == Wertart::PositivePrognose)
                    wertart = Wertart::NegativePrognose;
                return Summe(zeile, kst, wertart, 0, bis);
            };
            const double menge = summe(Menge), umsatz = summe(Umgekehrt), variabel = summe(2), fix = summe(1),
                         beitrag = umsatz - variabel;
            // Without a positive contribution no revenue covers the fixed costs, so the last two
            // figures have to be missing.
            const bool lohnt = beitrag > 0;
            // With 50 pieces, revenue 1000, variable costs 600 and fixed costs 200, the price is
            // 20, the contribution 400 or 40 %, the profit 200, the break-even revenue 200 / (1 -
            // 0.6) = 500 and the margin (1 - 200 / 400) * 100 = 50 %.
            const std::pair<Groesse, Figur> figuren[] = {
                {Groesse::Menge, menge},
                {Groesse::StkPreis, umsatz / menge},
                {Groesse::Umsatz, umsatz},
                {Groesse::VarKosten, variabel},
                {Groesse::FixKosten, fix},
                {Groesse::Gewinn, beitrag - fix},
                {Groesse::ProzDeckung, beitrag / umsatz * 100},
                {Groesse::BreakUmsatz, lohnt ? Figur(fix / (1 - variabel / umsatz)) : std::nullopt},
                {Groesse::SiSpanne, lohnt ? Figur((1 - fix / beitrag) * 100) : std::nullopt}};
            for (const auto& [groesse, erwartet] : figuren) {
                double wert = 0;
                const Status found = analyse->Get(groesse, wert, 0);
                Vergleiche(groesse, found.Ok() ? Figur(wert) : std::nullopt, erwartet);
            }
        }
    }
}

TEST_P(Analysezufall, SeasonalCurvesRestOnWholeYearsThatAreOver) {
    for (std::int32_t nummer = 0; const Monatsblatt::Jahr& jahr : m_blatt.jahre) {
        const Ref<TKostWJ> wj = Wj(2023 + nummer++);
        for (const bool ausDiesemJahr : {false, true}) {
            // The curve is either for this year or for the twelve months after it: a short year of
            // 7 months from 0 gives a planned one from 7.
            const Monatsblatt::Jahr geplant =
                ausDiesemJahr ? Monatsblatt::Jahr{jahr.beginn + jahr.monate, 12} : jahr;
            for (const std::uint32_t zeile : zeilen) {
                for (const std::uint32_t kst : stellen) {
                    SCOPED_TRACE(testing::Message()
                                 << "from month " << geplant.beginn + 1 << ", row " << zeile << " of " << kst
                                 << ", so far " << m_blatt.vergangen);
                    // A new curve for each combination, so no weights or values carry over from
                    // the one before.
                    TKostSaisonkurve kurve(*wj, kst, ausDiesemJahr);
                    // Has to precede PruefeKurve, which asks the curve for this row to find the
                    // same one on the sheet.
                    ASSERT_EQ(kurve.SetulKoA(zeile), 0);
                    PruefeKurve(kurve, kst, geplant);
                }
            }
        }
    }
}
