// The forecast reports of companies made at random, cell by cell: from the figures that a sheet of paper has
// for each month, see Monatsblatt.
#include "blattfirma.h"
#include "reports/prognosebericht.h"
#include "reports/prognosevergleich.h"
#include "reports/zielerreichung.h"

#include <numeric>

namespace {

// Works out from the monthly sheet what a cell has to show and compares it with the cell of the
// report. Settings such as m_isoliert and m_vormonate are kept in members for the expected sums
// and also handed to the report; both sides must get the same values, or the comparison means
// nothing.
class Prognosezufall : public Blattfirma {
protected:
    // Of the year before.
    double Vorjahr(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart) {
        double summe = 0;
        for (const Monatsblatt::Jahr& jahr : m_blatt.jahre) {
            // The year before is the one that ends exactly where m_jahr begins. If there is none,
            // the sum stays 0.
            if (jahr.beginn + jahr.monate != m_jahr.beginn) continue;
            // Summe works on m_jahr, so the earlier year takes its place during the call. It has
            // to be put back before the loop goes on, as the condition above compares with m_jahr
            // again.
            const Monatsblatt::Jahr dieses = std::exchange(m_jahr, jahr);
            // Takes the last m_vormonate months, at most the whole year: 3 months of a year of 12
            // are the indices 9 to 11.
            summe =
                Summe(zeile, kst, wertart, jahr.monate - std::min(m_vormonate, jahr.monate), jahr.monate - 1);
            m_jahr = dieses;
        }
        return summe;
    }
    // Dividing by the absolute plan keeps the sign of the deviation when the plan is negative:
    // -150 against -200 gives +25, not -25. The plan has to differ from 0.
    static double Prozent(double wert, double plan) { return (wert - plan) / std::abs(plan) * 100; }

    // Nothing for a cell that shows nothing.
    using Erwartet = std::optional<double>;
    // An empty cell and a cell with 0 are different results: first it is checked whether there is
    // a value at all, then how close it is. The trace names row, cost centre and column, since one
    // test compares very many cells.
    void Vergleiche(const TKostFlexReportLine& zeile, std::size_t spalte, const Erwartet& erwartet,
                    double genau = 0.52) {
        const auto& zelle = zeile.Zellen()[spalte];
        SCOPED_TRACE(testing::Message() << zeile.GetBezeichnung().Utf8() << ", row " << zeile.zeile << " of "
                                        << zeile.kst << ", column " << spalte);
        EXPECT_EQ(zelle.HasWert(), erwartet.has_value());
        if (erwartet) {
            EXPECT_NEAR(zelle.wert, *erwartet, genau);
        }
    }
};

// Each string is a selection of its own, so the tests that loop over them build one report per
// row.
constexpr const char* zeilen[] = {"1", "3", "4", "900"};

// Applies to every TEST_P of this fixture, also to those defined further down. The end of the
// range is excluded, so each test runs with the parameters 0 to 11.
INSTANTIATE_TEST_SUITE_P(Firma, Prognosezufall, testing::Range(0, 12));

} // namespace

TEST_P(Prognosezufall, GivesTheForecastReport) {
    enum Art { Wert, Abweichung, Prozente };
    // Indexed by the merkmal of a report line, so the order has to match that of the report. The
    // first seven are for single months, the other eight add up from the start of the year;
    // Fortschreibung occurs only among the latter.
    const struct {
        Art art;
        std::int32_t wertart;
        bool laufend;
    } linien[] = {
        {Wert, Wertart::Ist, false},
        {Wert, Wertart::Plan, false},
        {Wert, Wertart::NegativePrognose, false},
        {Wert, Wertart::PositivePrognose, false},
        {Wert, Wertart::LinearerTrend, false},
        {Abweichung, 0, false},
        {Prozente, 0, false},
        {Wert, Wertart::Ist, true},
        {Wert, Wertart::Plan, true},
        {Wert, Wertart::NegativePrognose, true},
        {Wert, Wertart::PositivePrognose, true},
        {Wert, Wertart::Fortschreibung, true},
        {Wert, Wertart::LinearerTrend, true},
        {Abweichung, 0, true},
        {Prozente, 0, true},
    };
    for (const char* const reihe : zeilen) {
        m_isoliert = Wuerfle(1);
        // About half of the runs go without earlier months, so that the report is also checked
        // without the column for them.
        m_vormonate = Wuerfle(1) ? Wuerfle(12) : 0;
        SCOPED_TRACE(testing::Message() << "isolated " << m_isoliert << ", months before " << m_vormonate
                                        << ", actual months " << m_istmonate << " of " << m_jahr.monate);
        const auto bericht = MakeRef<TKostPrognoseReportDescr>(
            host.Kreis(), Auswertung(reihe, "1,2,90", nullptr).Get(), m_datum, m_alternative);
        bericht->SetSeparat(m_isoliert);
        bericht->SetVormonate(m_vormonate);
        ASSERT_EQ(bericht->Init(), 0);
        // 0 or 1, both the number of extra columns and the offset of the first month. The first
        // year on the sheet has nothing before it and gets no such column, even if months were
        // asked for.
        const std::size_t vorn = m_vormonate && m_jahr.beginn > 0;
        for (const auto& zeile : bericht->Zeilen()) {
            if (!zeile->zeile) continue;
            const auto& linie = linien[zeile->merkmal];
            ASSERT_EQ(zeile->Zellen().size(), vorn + static_cast<std::size_t>(m_jahr.monate));
            // Only meant for lines that are not of the kind Wert, as everything except Abweichung
            // is turned into a percentage.
            const auto rechne = [&](double ist, double plan) {
                return linie.art == Abweichung ? ist - plan : Prozent(ist, plan);
            };
            if (vorn) {
                const double ist = Vorjahr(zeile->zeile, zeile->kst, Wertart::Ist),
                             plan = Vorjahr(zeile->zeile, zeile->kst, Wertart::Plan);
                Erwartet wert;
                if (linie.laufend && linie.art != Wert) wert = rechne(ist, plan);
                // Earlier months have actual and planned values but no forecast. The comparison
                // relies on Ist and Plan coming before the forecast kinds in Wertart, whose lines
                // stay empty here, like all those for single months.
                if (linie.laufend && linie.art == Wert && linie.wertart <= Wertart::Plan)
                    wert = linie.wertart == Wertart::Ist ? ist : plan;
                Vergleiche(*zeile, 0, wert);
            }
            for (int monat = 0; monat < m_jahr.monate; ++monat) {
                const auto summe = [&](std::int32_t wertart) {
                    return Summe(zeile->zeile, zeile->kst, wertart, linie.laufend ? 0 : monat, monat);
                };
                const bool vergangen = monat < m_istmonate;
                Erwartet wert;
                // Deviations need actual values and end with the past months. The plan is shown
                // throughout, actual values only for past months and forecasts only for later
                // ones: with 3 actual months, Ist fills the months 0 to 2 and a forecast starts at
                // 3.
                if (linie.art != Wert) {
                    if (vergangen) wert = rechne(summe(Wertart::Ist), summe(Wertart::Plan));
                } else if (linie.wertart == Wertart::Plan || vergangen == (linie.wertart == Wertart::Ist)) {
                    wert = summe(linie.wertart);
                }
                Vergleiche(*zeile, vorn + static_cast<std::size_t>(monat), wert);
            }
        }
    }
}

TEST_P(Prognosezufall, GivesTheRollingForecast) {
    constexpr std::int32_t ohne = -1;
    const std::pair<std::int32_t, bool> linien[] = {{ohne, false},
                                                    {Wertart::RollierendeFortschreibung, false},
                                                    {Wertart::RollierendNegativ, false},
                                                    {Wertart::RollierenderTrend, false},
                                                    {ohne, false},
                                                    {Wertart::Ist, true},
                                                    {Wertart::RollierendeFortschreibung, true},
                                                    {Wertart::RollierendNegativ, true},
                                                    {Wertart::RollierenderTrend, true}};
    // Months from the first one without actual values to the end of the last year. If that year
    // ends at month 36 and 30 are over, 6 are left and the other 6 of the twelve columns must be
    // empty.
    const int uebrig = m_blatt.jahre.back().beginn + m_blatt.jahre.back().monate - m_blatt.vergangen;
    const int monate = std::min(12, uebrig);
    for (const char* const reihe : zeilen) {
        m_isoliert = Wuerfle(1);
        const auto bericht = MakeRef<TKostForecastReportDescr>(
            host.Kreis(), Auswertung(reihe, "1,2,90", nullptr).Get(), m_datum, m_alternative);
        bericht->SetSeparat(m_isoliert);
        ASSERT_EQ(bericht->Init(), 0);
        for (const auto& zeile : bericht->Zeilen()) {
            if (!zeile->zeile) continue;
            const auto bisher = [&](std::int32_t wertart) {
                return Summe(zeile->zeile, zeile->kst, wertart, 0, m_istmonate - 1);
            };
            const double ist = bisher(Wertart::Ist), plan = bisher(Wertart::Plan);
            const auto linie = static_cast<std::size_t>(zeile->merkmal);
            // The first column holds the current year so far, and only in the lines for running
            // totals and their deviations.
            Erwartet erste;
            if (linie == 5) erste = ist;
            if (linie == 6) erste = plan;
            if (linie == 9) erste = ist - plan;
            if (linie == 10) erste = Prozent(ist, plan);
            Vergleiche(*zeile, 0, erste);
            const auto [wertart, laufend] =
                linie < std::size(linien) ? linien[linie] : std::pair(ohne, false);
            // Month 0 is the first one still to come here, unlike in bisher, where months count
            // from the start of the fiscal year.
            const auto summe = [&](std::int32_t art, int monat) {
                return Summe(zeile->zeile, zeile->kst, art, laufend ? 0 : monat, monat);
            };
            // The test against Ist leaves out ohne, which is -1, as well as the actual values,
            // which have only the first column.
            for (int monat = 0; monat < 12; ++monat)
                Vergleiche(*zeile, static_cast<std::size_t>(monat) + 1,
                           wertart > Wertart::Ist && monat < monate ? Erwartet(summe(wertart, monat))
                                                                    : Erwartet());
            Vergleiche(*zeile, 13,
                       linie == 7 || (linie == 8 && monate)
                           ? monate ? Erwartet(Prozent(summe(wertart, monate - 1),
                                                       summe(Wertart::RollierendeFortschreibung, monate - 1)))
                                    : Erwartet()
                           : Erwartet());
        }
    }
}

TEST_P(Prognosezufall, GivesTheComparisonOfMethods) {
    // The settings of this report are not rolled, so the expected sums have to be fixed to the
    // matching case.
    m_isoliert = false;
    for (const bool flexibel : {false, true}) {
        // They are about the year of their date, also where that is over or still to come.
        const int versatz = Wuerfle(1) ? 0 : Wuerfle(30) - 15;
        // Keeps the month on the sheet: with 10 months over and an offset of -15 it becomes 1
        // rather than -5.
        const int monat = std::clamp(m_blatt.vergangen + versatz, 1,
                                     m_blatt.jahre.back().beginn + m_blatt.jahre.back().monate);
        const PtDate datum = TMonatJahr::Verschoben(m_datum.Monat(), monat - m_blatt.vergangen);
        // Has to come before the sums, since jahr and bisher take their limits from m_jahr and
        // m_istmonate. The date of the report moves by the same number of months.
        NimmJahr(monat);
        SCOPED_TRACE(testing::Message() << "month " << monat << ", forecast from " << m_blatt.vergangen);
        const auto auswertung = Auswertung("1-4,900", "1,2,90", nullptr);
        const Ref<TKostPrognoseVglReportDescr> bericht =
            flexibel
                ? MakeRef<TKostPrognoseMixReportDescr>(host.Kreis(), auswertung.Get(), datum, m_alternative)
                : MakeRef<TKostPrognoseVglReportDescr>(host.Kreis(), auswertung.Get(), datum, m_alternative);
        ASSERT_EQ(bericht->Init(), 0);
        for (const auto& zeile : bericht->Zeilen()) {
            if (!zeile->zeile) continue;
            const auto jahr = [&](std::int32_t wertart) {
                return Summe(zeile->zeile, zeile->kst, wertart, 0, m_jahr.monate - 1);
            };
            const auto bisher = [&](std::int32_t wertart) {
                return Summe(zeile->zeile, zeile->kst, wertart, 0, m_istmonate - 1);
            };
            const double plan = jahr(Wertart::Plan), fort = jahr(Wertart::Fortschreibung),
                         negativ = jahr(Wertart::NegativePrognose), positiv = jahr(Wertart::PositivePrognose),
                         ist = Prozent(bisher(Wertart::Ist), bisher(Wertart::Plan));
            const double flex = jahr(Wertart::FlexiblePrognose);
            // In the order of the columns. An empty entry is the gap between the methods and the
            // comparisons and must have no value in the report either.
            const std::vector<Erwartet> zellen =
                flexibel ? std::vector<Erwartet>{flex,    plan,    fort,
                                                 negativ, positiv, jahr(Wertart::LinearerTrend),
                                                 {},      ist,     flex - plan}
                         : std::vector<Erwartet>{plan,
                                                 fort,
                                                 negativ,
                                                 positiv,
                                                 {},
                                                 ist,
                                                 fort - plan,
                                                 Prozent(fort, plan),
                                                 negativ - plan,
                                                 Prozent(negativ, plan),
                                                 positiv - plan,
                                                 Prozent(positiv, plan)};
            ASSERT_EQ(zeile->Zellen().size(), zellen.size());
            // The wider tolerance is for all columns, including the differences and percentages.
            for (std::size_t i = 0; i < zellen.size(); ++i) Vergleiche(*zeile, i, zellen[i], 1.02);
        }
    }
}

TEST_P(Prognosezufall, GivesTheTargetsThatAreReached) {
    m_auchBereiche = false;
    for (const std::int32_t wertart :
         {Wertart::NegativePrognose, Wertart::PositivePrognose, Wertart::LinearerTrend,
          Wertart::Fortschreibung, Wertart::ProzentTrend}) {
        m_isoliert = Wuerfle(1);
        const bool quartale = Wuerfle(1);
        SCOPED_TRACE(testing::Message()
                     << "kind " << wertart << ", isolated " << m_isoliert << ", quarters " << quartale
                     << ", actual months " << m_istmonate << " of " << m_jahr.monate);
        const auto bericht = MakeRef<TKostKoAPrognoseReportDescr>(
            host.Kreis(), Auswertung("1-4,900", "1,2,90", nullptr).Get(), m_datum, m_alternative);
        (void)bericht->SetIstPlan(wertart);
        (void)bericht->SetIsoliert(m_isoliert);
        (void)bericht->SetQuartal(quartale);
        ASSERT_EQ(bericht->Init(), 0);
        for (const auto& zeile : bericht->Zeilen()) {
            if (!zeile->zeile) continue;
            const auto summe = [&](std::int32_t art, int von, int bis) {
                // Cutting off at the end of the year lets callers ask for 0 to 11 or for a full
                // quarter in a short year too: with 8 months the last quarter is 6 to 7.
                return Summe(zeile->zeile, zeile->kst, art, von, std::min(bis, m_jahr.monate - 1));
            };
            const double plan = summe(Wertart::Plan, 0, 11), prognose = summe(wertart, 0, 11);
            const double ist = summe(Wertart::Ist, 0, m_istmonate - 1);
            // The first column is a ratio, not a percentage, and needs a much finer tolerance. It
            // is checked here, so its entry in zellen is a mere placeholder and the loop below
            // starts at 1.
            Vergleiche(*zeile, 0, prognose / plan, 0.0051);
            std::vector<Erwartet> zellen{{}, plan, prognose};
            if (quartale) {
                const double bisher = summe(Wertart::Plan, 0, m_istmonate - 1);
                zellen.insert(zellen.end(), {{}, ist, bisher, Prozent(ist, bisher)});
                // A quarter shows actual values only once all its months are over. With 7 actual
                // months, the quarters from 0 and 3 do, while the one from 6 shows the chosen
                // forecast kind as a whole. The minimum lets a shortened last quarter count as
                // complete.
                for (int monat = 0; monat < m_jahr.monate; monat += 3)
                    zellen.insert(zellen.end(), {{},
                                                 summe(Wertart::Plan, monat, monat + 2),
                                                 summe(std::min(monat + 3, m_jahr.monate) <= m_istmonate
                                                           ? std::int32_t{Wertart::Ist}
                                                           : wertart,
                                                       monat, monat + 2)});
            } else {
                // Without quarters the actual values come straight after the forecast, in column
                // 3; with quarters a gap precedes them and they are in column 4. The check of the
                // marks at the end depends on this.
                zellen.insert(zellen.end(), {ist, {}});
                for (int monat = 0; monat < m_jahr.monate; ++monat)
                    zellen.push_back(
                        summe(monat < m_istmonate ? std::int32_t{Wertart::Ist} : wertart, monat, monat));
            }
            ASSERT_EQ(zeile->Zellen().size(), zellen.size());
            for (std::size_t i = 1; i < zellen.size(); ++i) Vergleiche(*zeile, i, zellen[i]);
            if (zeile->zeile != 1 && zeile->zeile != Umgekehrt) continue;
            // Costs above the plan and revenue below it, from 2 and from 8 percent on.
            const auto marke = [&](double wert, double geplant) {
                const double schlechter = Prozent(wert, geplant) * (zeile->zeile == 1 ? 1 : -1);
                // A deviation under 100 is never marked, whatever its percentage. Costs of 5300
                // against 5000 are 6 percent worse and give 1; 1090 against 1000 are 9 percent
                // worse but only 90 apart and give 0.
                return schlechter < 2 || std::abs(wert - geplant) < 100 ? 0u : schlechter < 8 ? 1u : 2u;
            };
            const auto gezeigt = [&](std::size_t spalte) {
                // The mark is in the top two bits of the status. The cast to unsigned makes the
                // shift fill up with zeros, so the result is 0 to 3 even if the highest bit is
                // set.
                return static_cast<std::uint32_t>(zeile->Zellen()[spalte].status) >> 30;
            };
            EXPECT_EQ(gezeigt(0), marke(prognose, plan));
            EXPECT_EQ(gezeigt(2), marke(prognose, plan));
            EXPECT_EQ(gezeigt(quartale ? 4 : 3), marke(ist, summe(Wertart::Plan, 0, m_istmonate - 1)));
        }
    }
}
