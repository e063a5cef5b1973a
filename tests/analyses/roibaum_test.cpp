/*
 * Checks the return on investment that TROIBaum works out for a date from cumulated monthly
 * figures. Jahr opens a fiscal year in the host's accounting and remembers its start, under which
 * Buche and BucheMonate store their series, so it has to be called before them. Baum builds a
 * fresh tree, calculates it and returns four of its figures as texts. A missing figure reads
 * "***", while without a fiscal year or the right to the figures the texts are empty.
 */
#include "analyses/roibaum.h"

#include "kosthost.h"

#include <gmock/gmock.h>

#include <vector>

using Knoten = ROIKnoten;
using testing::ElementsAre;

namespace {

class ROIBaum : public testing::Test {
protected:
    using Werte = std::map<std::int32_t, double>; // by month in the fiscal year; 13 with closing entries

    void Jahr(const PtDate& beginn, const PtDate& ende) {
        m_beginn = beginn;
        host.fibu.stamm[mandant].jahre.push_back({beginn, ende});
        // The subscript creates an empty entry, so the year exists in the accounting even while no
        // figure is booked.
        host.fibu.jahre[{mandant, beginn}];
    }
    void Buche(std::int32_t schema, std::int32_t nummer, AddWertart art, Werte werte) {
        TIdentifikation zelle;
        zelle.SetKennzahl(schema, nummer);
        host.fibu.jahre[{mandant, m_beginn}].reihen.push_back({zelle, art, std::move(werte)});
    }
    // Sales of 100 in each month, up to the month as actual ones, and a result of 10 in 100.
    void BucheMonate(std::int32_t bis, std::int32_t monate, std::int32_t schema = 3) {
        const auto reihe = [](std::int32_t zahl, double betrag) {
            Werte werte;
            // Values are cumulated: with 100 a month, month 3 holds 300.
            for (std::int32_t monat = 1; monat <= zahl; ++monat) werte[monat] = monat * betrag;
            return werte;
        };
        for (const auto& [nummer, betrag] : {std::pair(3060, 100), std::pair(3081, 10)}) {
            Buche(schema, nummer, AddWertart::Ist, reihe(bis, betrag));
            Buche(schema, nummer, AddWertart::Plan, reihe(monate, 2 * betrag));
            // The trend has a single value, in the last month of the year: 3 * 12 * 100 = 3600 for
            // the sales of a full year.
            Buche(schema, nummer, AddWertart::Trend, {{monate, 3 * monate * betrag}});
        }
        // Capital lies under schema 0, grows by 400 a month and has no plan, hence the "0,00" in
        // the plan column.
        Buche(0, 420, AddWertart::Ist, reihe(bis, 400));
    }

    // Return, capital turnover, sales and capital as a report shows them.
    std::vector<PtString> Baum(const PtDate& datum, AddWertart art = AddWertart::Ist,
                               bool hochgerechnet = false, TROIBaum::Spalte spalte = TROIBaum::Ist,
                               std::int32_t alternative = 0) {
        const auto baum = MakeRef<TROIBaum>(host.Project(), datum, alternative);
        baum->CalcKennzahlen(art, hochgerechnet);
        std::vector<PtString> texte;
        for (const std::int32_t knoten :
             {Knoten::ROI, Knoten::Kapitalumschlag, Knoten::Umsatz, Knoten::Gesamtkapital})
            texte.push_back(baum->GetKennzahlString(knoten, spalte));
        return texte;
    }

    KostHost host;
    const std::uint32_t mandant = host.Mandant().GetMandantNr();

private:
    PtDate m_beginn{0};
};

constexpr bool hochgerechnet = true;

} // namespace

// December is month 6: a result of 60 on sales of 600 is 10 percent, 600 / 2400 gives a turnover
// of 0.25, together 2.5 percent. Extrapolation multiplies turnover and return by 12 / 6 but leaves
// the sales at 600.
TEST_F(ROIBaum, ComparesTheYearUpToTheMonthWithItsPlan) {
    Jahr({2024, 7, 1}, {2025, 6, 30});
    BucheMonate(6, 12);
    const PtDate dezember(2024, 12, 31);
    EXPECT_THAT(Baum(dezember), ElementsAre("2,50 %", "0,25", "600,00", "2.400,00"));
    EXPECT_THAT(Baum(dezember, AddWertart::Ist, false, TROIBaum::Plan),
                ElementsAre("5,00 %", "0,50", "1.200,00", "0,00"))
        << "on the capital that there is";
    EXPECT_THAT(Baum(dezember, AddWertart::Ist, false, TROIBaum::Abweichung),
                ElementsAre("-2,50 %", "-0,25", "-600,00", "2.400,00"));
    EXPECT_THAT(Baum(dezember, AddWertart::Ist, hochgerechnet),
                ElementsAre("5,00 %", "0,50", "600,00", "2.400,00"));
}

// There is no capital of December yet.
TEST_F(ROIBaum, ForecastsTheYearOnTheCapitalOfTheMonth) {
    Jahr({2024, 1, 1}, {2024, 12, 31});
    BucheMonate(3, 12);
    const PtDate maerz(2024, 3, 31);
    // Trend sales of 3600 stand against the capital of March, 3 * 400 = 1200, so the turnover is
    // 3. The plan column likewise takes the 2400 of the whole year.
    const std::vector<PtString> trend{"30,00 %", "3,00", "3.600,00", "1.200,00"};
    EXPECT_EQ(Baum(maerz, AddWertart::Trend), trend);
    EXPECT_EQ(Baum(maerz, AddWertart::Trend, hochgerechnet), trend) << "it is a year's already";
    EXPECT_THAT(Baum(maerz, AddWertart::Trend, false, TROIBaum::Plan),
                ElementsAre("20,00 %", "2,00", "2.400,00", "0,00"));
    // No series of this kind is booked; the capital is still there because it is taken from the
    // actual values.
    EXPECT_THAT(Baum(maerz, AddWertart::NegativePrognose), ElementsAre("***", "***", "***", "1.200,00"));
}

TEST_F(ROIBaum, EndsAShortYearWithItsOwnLastMonth) {
    Jahr({2024, 1, 1}, {2024, 6, 30});
    BucheMonate(3, 6);
    // The trend is found in month 6: 3 * 6 * 100 = 1800 on 1200 gives 1.5. Extrapolated by 12 / 6
    // it becomes 3, since six months aren't a year's figure yet.
    EXPECT_THAT(Baum({2024, 3, 31}, AddWertart::Trend),
                ElementsAre("15,00 %", "1,50", "1.800,00", "1.200,00"));
    EXPECT_THAT(Baum({2024, 3, 31}, AddWertart::Trend, hochgerechnet),
                ElementsAre("30,00 %", "3,00", "1.800,00", "1.200,00"));
}

TEST_F(ROIBaum, HasTheClosingEntriesInTheLastMonth) {
    Jahr({2023, 7, 1}, {2024, 6, 30});
    Buche(3, 3060, AddWertart::Ist, {{11, 1100}, {12, 1200}, {13, 1000}});
    Buche(3, 3081, AddWertart::Ist, {{11, 110}, {12, 120}, {13, 50}});
    Buche(0, 420, AddWertart::Ist, {{11, 500}, {12, 500}, {13, 250}});
    EXPECT_THAT(Baum({2024, 5, 31}), ElementsAre("22,00 %", "2,20", "1.100,00", "500,00"));
    // Month 13 replaces month 12: 50 on 1000 is 5 percent, and 1000 / 250 is 4. Dates with month
    // 13 or 14 and day 0 lead to the same year end.
    for (const PtDate& ende : {PtDate(2024, 6, 30), PtDate(2024, 14, 0)})
        EXPECT_THAT(Baum(ende), ElementsAre("20,00 %", "4,00", "1.000,00", "250,00"));
    EXPECT_THAT(Baum({2024, 13, 0}, AddWertart::Ist, hochgerechnet),
                ElementsAre("20,00 %", "4,00", "1.000,00", "250,00"));
}

TEST_F(ROIBaum, ReadsTheKeyFiguresOfCompactProjects) {
    Jahr({2024, 1, 1}, {2024, 12, 31});
    BucheMonate(3, 12, 4);
    // The figures are booked under schema 4, which isn't read until the project is compact; the
    // capital has schema 0 in both cases.
    EXPECT_THAT(Baum({2024, 3, 31}), ElementsAre("***", "***", "***", "1.200,00"));
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);
    EXPECT_THAT(Baum({2024, 3, 31}), ElementsAre("2,50 %", "0,25", "300,00", "1.200,00"));
}

TEST_F(ROIBaum, ShowsWhatIsMissing) {
    const std::vector<PtString> nichts(4), unbekannt(4, "***");
    EXPECT_EQ(Baum({2024, 3, 31}), nichts) << "without accounting and fiscal year";
    Jahr({2024, 1, 1}, {2024, 12, 31});
    EXPECT_EQ(Baum({2024, 3, 31}), unbekannt) << "the accounting has no key figures";
    BucheMonate(3, 12);
    EXPECT_EQ(Baum({2024, 4, 30}), unbekannt) << "nothing is booked yet";
    EXPECT_EQ(Baum({2025, 1, 31}), nichts);

    const auto baum = MakeRef<TROIBaum>(host.Project(), PtDate(2024, 3, 31), 0);
    baum->CalcKennzahlen(AddWertart::Ist, false);
    EXPECT_EQ(baum->GetKennzahlString(Knoten::Deckungsbeitrag, TROIBaum::Ist), "***");
    // As a number the missing figure is 0, so it takes GetKennzahlString to tell it from a true
    // zero.
    EXPECT_EQ(baum->GetKennzahlDouble(Knoten::Deckungsbeitrag, TROIBaum::Ist), 0);
    // Just outside the 14 nodes and 3 columns the text is empty and not "***".
    for (const auto& [knoten, spalte] :
         {std::pair(-1, 0), std::pair(14, 0), std::pair(0, -1), std::pair(0, 3)})
        EXPECT_EQ(baum->GetKennzahlString(knoten, spalte), "");
    EXPECT_FALSE(baum->TestForKennzahl());
    TIdentifikation rendite;
    rendite.SetKennzahl(3, 3460);
    host.fibu.stamm[mandant].namen[rendite] = "ROI";
    EXPECT_TRUE(MakeRef<TROIBaum>(host.Project(), PtDate(2024, 3, 31), 0)->TestForKennzahl());
}

TEST_F(ROIBaum, HasNoFiguresWithoutTheRightToThem) {
    Jahr({2024, 1, 1}, {2024, 12, 31});
    BucheMonate(3, 12);
    const PtDate maerz(2024, 3, 31);
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    host.users.Grant("Berta", "Controlling");
    EXPECT_EQ(Baum(maerz), std::vector<PtString>(4)) << "she doesn't see all cost centres";
    host.users.Grant("Berta", "KOST/Berechtigung für alle Kostenstellen");
    EXPECT_THAT(Baum(maerz), ElementsAre("2,50 %", "0,25", "300,00", "1.200,00"));
    EXPECT_THAT(Baum(maerz, AddWertart::Ist, false, TROIBaum::Plan, 2),
                ElementsAre("***", "***", "***", "0,00"))
        << "nor plan alternatives";
    // The trend is withheld together with the plan alternative, whereas the actual values below
    // are the same as without one.
    EXPECT_THAT(Baum(maerz, AddWertart::Trend, false, TROIBaum::Ist, 2),
                ElementsAre("***", "***", "***", "1.200,00"));
    EXPECT_THAT(Baum(maerz, AddWertart::Ist, false, TROIBaum::Ist, 2),
                ElementsAre("2,50 %", "0,25", "300,00", "1.200,00"));
}
