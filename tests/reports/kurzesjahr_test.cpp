/*
 * Compares fiscal years of unequal length in cost reports. Each fixture sets up a company's years
 * and monthly figures in its constructor, and the tests ask for columns that lie 12 or 24 months
 * back. One test calls the column calculation directly, the other reads values and comment marks
 * from a finished list.
 */
#include "betrieb.h"
#include "reports/kostenstellenliste.h"
#include "values/kommentare.h"

using testing::ElementsAre;

namespace {

// A company that began in September 2023, had a year of four months, and one from January to December.
class ErstesJahr : public Berichtstest {
protected:
    ErstesJahr()
        : Berichtstest(Wirtschaftsjahre{{{2023, 9, 1}, {2023, 12, 31}}, GanzesJahr({2024, 1, 1})}) {
        Stelle(10);
        Kostenarten({100});
        Setze(10, 100, {10, 20, 30, 40}, Wertindex::Ist, 2023);
        Setze(10, 100, Monate(12, 100));
    }
};

// One that moved the end of its year from June to December, so that two years end in 2024.
class ZweiJahresenden : public Berichtstest {
protected:
    ZweiJahresenden()
        : Berichtstest(Wirtschaftsjahre{
              GanzesJahr({2023, 7, 1}), {{2024, 7, 1}, {2024, 12, 31}}, GanzesJahr({2025, 1, 1})}) {
        Stelle(10);
        Kostenarten({100});
        Setze(10, 100, Monate(12, 10), Wertindex::Ist, 2023);
        // These are July to December 2024. The year before them is filled as 2023, although half
        // of it lies in 2024. The totals 120, 600 and 12000 show which year a cell came from.
        Setze(10, 100, Monate(6, 100));
        Setze(10, 100, Monate(12, 1000), Wertindex::Ist, 2025);
    }
};

} // namespace

// Whole years are fiscal years; months, quarters and running years are those of a year ago, if there were
// any.
TEST_F(ErstesJahr, IsWhatTheNextIsComparedWith) {
    // For October 2024 the month is October 2023 with 20, and the running year is 10 + 20 = 30.
    // March 2023 lies before the first year and gives 0.
    const struct {
        PtDate datum;
        double jahr, monat, quartal, laufend;
    } faelle[] = {
        {{2024, 3, 31}, 100, 0, 0, 0},
        {{2024, 10, 31}, 100, 20, 40, 30},
    };
    for (const auto& fall : faelle) {
        const TKostSpaltenCalc calc(host.Kreis(), fall.datum);
        const auto vorjahr = [&](std::uint16_t zeitraum) {
            // Quarter columns count their offset in quarters, the others in months.
            const std::int16_t jahr = zeitraum == ZeitQuartal ? -4 : -12;
            return calc.CalcSpalte(Spalte(ArtWert, Wertart::Ist, zeitraum, jahr), 0, 100, 10).wert;
        };
        SCOPED_TRACE(+fall.datum.m_bMonat);
        EXPECT_EQ(vorjahr(ZeitJahr), fall.jahr);
        EXPECT_EQ(vorjahr(ZeitMonat), fall.monat);
        EXPECT_EQ(vorjahr(ZeitQuartal), fall.quartal);
        EXPECT_EQ(vorjahr(ZeitLaufendesJahr), fall.laufend);
        EXPECT_EQ(calc.CalcSpUeb(Spalte(ArtWert, Wertart::Ist, ZeitJahr, -12), -1).zeilen[1], "-12.23");
    }
}

TEST_F(ZweiJahresenden, HaveTheirOwnTotalsAndComments) {
    constexpr std::int32_t ganzesJahr = 12, istwerte = -1;
    const Ref<TKostWJ> kurzes = Wj(2024);
    ASSERT_EQ(TKostKommentare(host.Kreis(), 10, kurzes.Get()).SetKommentar("kurz", 100, ganzesJahr, istwerte),
              0);
    const auto auswertung = Auswertung(
        "100", "10",
        Spalten({Spalte(ArtWert, Wertart::Ist, ZeitJahr, -24), Spalte(ArtWert, Wertart::Ist, ZeitJahr, -12),
                 Spalte(ArtWert, Wertart::Ist, ZeitJahr)}));
    // Twelve calendar months before February 2025 lie in the year that ended in June 2024, and 24
    // lie before the first year. Both dates must still give the same cells, so the steps go by
    // fiscal year.
    for (const PtDate& datum : {PtDate(2025, 2, 28), PtDate(2025, 11, 30)}) {
        TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), datum, 0);
        bericht.SetWithComment(true);
        ASSERT_EQ(bericht.Init(), 0);
        std::vector<std::pair<double, bool>> zellen;
        for (const auto& zeile : bericht.Zeilen())
            if (zeile->HatAdresse())
                for (const auto& zelle : zeile->Zellen()) zellen.emplace_back(zelle.wert, zelle.kommentar);
        EXPECT_THAT(zellen,
                    ElementsAre(std::pair(120.0, false), std::pair(600.0, true), std::pair(12000.0, false)));
    }
}
