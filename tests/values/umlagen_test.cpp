// Allocation rows and their run: who gives what to whom.
#include "modell.h"
#include "project/kostkreis.h"
#include "utilbox/rounding.h"
#include "values/jahr.h"
#include "values/kostumlagen.h"

#include <random>

namespace {

using Eintrag = KUmlProtoEintr;

// Each test stores its rows with Lege, runs them for one month with Fuehre and reads a row back
// with Verteilt. A giver's amount is negative and a receiver's positive, so the five figures add
// up to 0 as long as nobody beyond cost centre 5 receives.
class Umlagen : public Jahr {
protected:
    // Rows 10 to 30 are costs, 90 are hours; cost centres 1 to 5.
    Umlagen() {
        Kostenarten({10, 20, 30});
        Zeile(90, TKostZeile::Statistik);
        for (std::int32_t kst = 1; kst <= 5; ++kst) Stelle(kst);
    }

    // The tests fill this by position, so the order of the members matters: {201, NachProzent, 0,
    // 1, 20, ...} is row 201 on level 0, which gives row 20 of cost centre 1. Receivers and rule
    // can be left out.
    struct Umlage {
        std::int32_t nummer;
        std::int32_t verfahren;
        std::uint32_t stufe, quelle, quellzeile;
        // A receiver is a cost centre, the end of a range or 0, and a share: {1, 4, 1} means one
        // part for each of 1 to 4, {2, 0, 60} means 60 for cost centre 2 alone.
        std::vector<Empfaenger> empfaenger{};
        Verteilregel regel{};
    };
    Ref<TKostUmlage> Lege(const Umlage& umlage) {
        const auto zeile = Zeile<TKostUmlage>(umlage.nummer, TKostZeile::Umlage);
        Aendere(zeile, [&](TKostUmlage& neu) {
            // The method goes first because the answer for the source depends on it: a cost centre
            // has room for one manual row, and SetQuelleKstNr answers -2 to a second one.
            neu.SetUmlVerfahren(umlage.verfahren);
            neu.SetStufe(umlage.stufe);
            EXPECT_EQ(neu.SetQuelleKstNr(umlage.quelle), 0);
            neu.SetQuelleZeileNr(umlage.quellzeile);
            // PtDate(0) is the beginning of all validity, so rule and receivers hold for whatever
            // month is run, until a later validity replaces them.
            neu.SetUmlageProps(PtDate(0), umlage.regel);
            neu.SetKstBezuege(umlage.empfaenger, PtDate(0));
        });
        return zeile;
    }
    // Without a basis the quantities of the reference row are the weights. With 0 its amounts are,
    // except that a statistics row still counts by its quantities.
    static Verteilregel Nach(std::uint32_t zeile, std::int32_t basis = Verteilregel::Mengen) {
        Verteilregel regel;
        regel.bezugszeile = zeile;
        regel.basis = basis;
        return regel;
    }

    Status Fuehre(const PtDate& datum = {2024, 1, 31}, std::int32_t index = Wertindex::Ist) {
        // Emptied first, so that an index such as protokoll[3] counts from the start of the latest
        // run.
        protokoll.clear();
        return TKostUmlagen(host.Kreis()).Do(protokoll, datum, index, periodenSumme);
    }
    // What an allocation row has for each cost centre in a month.
    std::vector<double> Verteilt(std::uint32_t zeile, std::size_t monat = 0,
                                 std::int32_t wertart = Wertart::Ist) {
        std::vector<double> werte;
        for (std::uint32_t kst = 1; kst <= 5; ++kst) {
            Monate monate = Frage(zeile, kst, wertart).monate;
            // An answer can hold fewer than twelve months, or none if there are no values. Filling
            // up with zeros keeps monate[monat] in range for months 0 to 11 and makes "no values"
            // compare equal to 0.
            monate.resize(12);
            werte.push_back(Gerundet(monate[monat]));
        }
        return werte;
    }

    std::vector<Eintrag> protokoll;
    bool periodenSumme = false;
};

using testing::ElementsAre;

// Row 200 names no receivers, so whoever has a quantity in row 90 takes part: 30 and 10 hours
// split the 1000 into 1000 * 30 / 40 = 750 and 250. Row 201 gives 60 and 30 percent of 100, so 10
// stay with the source and it loses only 90.
TEST_F(Umlagen, SpreadByReferenceValuesAndPercentages) {
    Setze(1, 10, {1000, 500});
    // The last argument picks the part of the value: 0 is the fixed one, 1 the variable one, 2 the
    // quantity.
    Setze(1, 20, {100}, Wertindex::Ist, 2024, 0);
    Setze(2, 90, {30}, Wertindex::Ist, 2024, 2);
    Setze(3, 90, {10}, Wertindex::Ist, 2024, 2);
    Lege({200, TKostUmlage::NachBezugswerten, 0, 1, 10, {}, Nach(90)});
    Lege({201, TKostUmlage::NachProzent, 0, 1, 20, {{2, 0, 60}, {4, 0, 30}}});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-1000, 750, 250, 0, 0));
    EXPECT_THAT(Verteilt(201), ElementsAre(-90, 60, 0, 30, 0));
    // February has 500 in row 10, but the run was for January and must not touch the month after.
    EXPECT_THAT(Verteilt(200, 1), ElementsAre(0, 0, 0, 0, 0));

    // A row logs its source, then its receivers, then the sum. Two receivers make four entries, so
    // 0 to 3 belong to row 200 and 4 to 7 to row 201.
    ASSERT_EQ(protokoll.size(), 8);
    EXPECT_EQ(protokoll[0].wer.nummer, 200);
    EXPECT_EQ(protokoll[0].betrag.variabel, 1000);
    EXPECT_EQ(protokoll[1].anteil, 75);
    EXPECT_EQ(protokoll[3].betrag.Gesamt(), 1000);
}

// Each gives all it has to the other and to a third one.
TEST_F(Umlagen, PassOnMutuallyUntilNothingIsLeft) {
    Setze(1, 10, {1000});
    Setze(2, 10, {500});
    Lege({200, TKostUmlage::Simultan, 1, 1, 10, {{2, 0, 50}, {3, 0, 50}}});
    Lege({201, TKostUmlage::Simultan, 1, 2, 10, {{1, 0, 20}, {4, 0, 80}}});
    ASSERT_EQ(Fuehre(), 0);
    // x = 1000 + 0.2 y, y = 500 + 0.5 x
    const double x = 1100 / 0.9, y = 500 + x / 2;
    const std::vector<double> erste = Verteilt(200), zweite = Verteilt(201);
    // Solving the two equations gives x = 1222.22 and y = 1111.11, so cost centre 3 ends with
    // 611.11 and cost centre 4 with 888.89.
    EXPECT_NEAR(erste[2], x / 2, 0.02);
    EXPECT_NEAR(zweite[3], y * 0.8, 0.02);
    // The limit is tighter here: rounding may shift a cent between receivers, but the 1000 and 500
    // must arrive in full at the two that pass nothing on.
    EXPECT_NEAR(erste[2] + zweite[3], 1500, 0.001);
    // Cost centre 1 gives 1222.22 and gets 222.22 back from cost centre 2, which uses up its own
    // 1000.
    EXPECT_NEAR(1000 + erste[0] + zweite[0], 0, 0.001);
}

TEST_F(Umlagen, GiveAwayEachCostTypeOnceAndWhatCameFromOthers) {
    // The sum runs over rows 10 to 30 and so takes in row 20 as well. Row 201 gives away row 10 of
    // cost centre 2 on the level before, so row 202 finds only the 200 of row 20.
    Kennzahl(50, "Summe(Z10,Z30)");
    Setze(1, 10, {100});
    Setze(2, 10, {1000});
    Setze(2, 20, {200});
    Lege({200, TKostUmlage::NachProzent, 1, 1, 10, {{2, 0, 100}}});
    Lege({201, TKostUmlage::NachProzent, 2, 2, 10, {{3, 0, 100}}}); // 1000 and the 100 of cost centre 1
    Lege({202, TKostUmlage::NachProzent, 3, 2, 50, {{4, 0, 100}}}); // what is new in the sum: 200
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-100, 100, 0, 0, 0));
    EXPECT_THAT(Verteilt(201), ElementsAre(0, -1100, 1100, 0, 0));
    EXPECT_THAT(Verteilt(202), ElementsAre(0, -200, 0, 200, 0));
}

// Also where they are computed from hours, or have a constant.
TEST_F(Umlagen, GiveAwayAKeyFigureOnce) {
    // For cost centre 1 this is 100 hours times 5, so 500. Row 200 gives 60 percent, 300, and row
    // 201 on the next level gives the whole rest, 200.
    Kennzahl(50, "Multiplikation(Z90,K5)");
    // Row 51 contains row 50: 500 + 7 = 507. The 500 are gone by the time level 3 is reached, so
    // only the 7 of row 20 go to cost centre 5.
    Kennzahl(51, "Addition(Z50,Z20)");
    // The constant is given away like any cost: 300 + 100 = 400, of which 240 go on level 1 and
    // 160 on level 2.
    Kennzahl(52, "Addition(Z10,K100)");
    Setze(1, 90, {100}, Wertindex::Ist, 2024, 2);
    Setze(1, 20, {7});
    Setze(2, 10, {300});
    Lege({200, TKostUmlage::NachProzent, 1, 1, 50, {{3, 0, 60}}});
    Lege({201, TKostUmlage::NachProzent, 2, 1, 50, {{4, 0, 100}}});
    Lege({202, TKostUmlage::NachProzent, 3, 1, 51, {{5, 0, 100}}});
    Lege({203, TKostUmlage::NachProzent, 1, 2, 52, {{3, 0, 60}}});
    Lege({204, TKostUmlage::NachProzent, 2, 2, 52, {{4, 0, 100}}});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-300, 0, 300, 0, 0));
    EXPECT_THAT(Verteilt(201), ElementsAre(-200, 0, 0, 200, 0));
    EXPECT_THAT(Verteilt(202), ElementsAre(-7, 0, 0, 0, 7));
    EXPECT_THAT(Verteilt(203), ElementsAre(0, -240, 240, 0, 0));
    EXPECT_THAT(Verteilt(204), ElementsAre(0, -160, 0, 160, 0));
}

// Row 20 is planned as a tenth of row 10. Whichever goes first, the sum has the other one still to give.
TEST_F(Umlagen, GiveAwaySharesOfOtherRows) {
    Ref<TKostZeile> zeile;
    ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), 20), 0);
    Aendere(zeile.As<TKostArt>(), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
    });
    Kennzahl(50, "Summe(Z10,Z30)");
    for (const std::uint32_t kst : {1u, 2u}) {
        Setze(kst, 10, {1000}, Wertindex::Plan);
        // This is a percentage, not an amount: 10 percent of the 1000 in row 10 makes 100, so the
        // sum in row 50 is 1100.
        Setze(kst, 20, {10}, Wertindex::Plan);
    }
    // Cost centre 1 gives row 10 first, which leaves 100 of the sum. Cost centre 2 gives row 20
    // first, which leaves 1000. Giving away row 10 must not count as giving away row 20, although
    // the one is computed from the other.
    Lege({200, TKostUmlage::NachProzent, 1, 1, 10, {{3, 0, 100}}});
    Lege({201, TKostUmlage::NachProzent, 2, 1, 50, {{4, 0, 100}}});
    Lege({202, TKostUmlage::NachProzent, 1, 2, 20, {{3, 0, 100}}});
    Lege({203, TKostUmlage::NachProzent, 2, 2, 50, {{4, 0, 100}}});
    ASSERT_EQ(Fuehre({2024, 1, 31}, Wertindex::Plan), 0);
    EXPECT_THAT(Verteilt(200, 0, Wertart::Plan), ElementsAre(-1000, 0, 1000, 0, 0));
    EXPECT_THAT(Verteilt(201, 0, Wertart::Plan), ElementsAre(-100, 0, 0, 100, 0));
    EXPECT_THAT(Verteilt(202, 0, Wertart::Plan), ElementsAre(0, -100, 100, 0, 0));
    EXPECT_THAT(Verteilt(203, 0, Wertart::Plan), ElementsAre(0, -1000, 0, 1000, 0));
}

// On the first level each row gives the values of its source row, whatever others gave.
TEST_F(Umlagen, OfTheFirstLevelDontSeeEachOther) {
    Setze(1, 10, {100});
    Setze(2, 10, {50});
    Lege({200, TKostUmlage::NachProzent, 0, 1, 10, {{2, 0, 50}}});
    // Cost centre 2 gets 50 from row 200 but gives only its own 50, not 100, since both rows are
    // on level 0.
    Lege({201, TKostUmlage::NachProzent, 0, 2, 10, {{3, 0, 100}}});
    Lege({202, TKostUmlage::NachProzent, 1, 1, 10, {{4, 0, 100}}}); // the other half
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-50, 50, 0, 0, 0));
    EXPECT_THAT(Verteilt(201), ElementsAre(0, -50, 50, 0, 0));
    EXPECT_THAT(Verteilt(202), ElementsAre(-50, 0, 0, 50, 0));
}

TEST_F(Umlagen, ChargeQuantitiesAndSurchargesAtAPrice) {
    // For a price row the source's quantity is the price, 2.5 here. Cost centre 2 has a quantity
    // of 10 and pays 10 * 2.5 = 25.
    Setze(1, 90, {2.5}, Wertindex::Ist, 2024, 2);
    Setze(2, 90, {10}, Wertindex::Ist, 2024, 2);
    Setze(3, 10, {200});
    Setze(1, 10, {40});
    Lege({200, TKostUmlage::Verrechnungspreis, 5, 1, 90, {{2}}, Nach(90)});
    // With amounts as the reference the same 2.5 is a percentage: 200 * 2.5 / 100 = 5 as a
    // surcharge.
    Lege({201, TKostUmlage::Verrechnungspreis, 5, 1, 90, {{3}}, Nach(10, 0)});
    // Price rows go before this one whatever their level: they are on level 5 and this is on level
    // 1, and still only 40 - 25 - 5 = 10 are left to give.
    Lege({202, TKostUmlage::NachProzent, 1, 1, 10, {{4, 0, 100}}}); // 40 less the 30 that were charged
    Lege({203, TKostUmlage::Verrechnungspreis, 5, 1, 90, {{5}}});   // of what?
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-25, 25, 0, 0, 0));
    EXPECT_THAT(Verteilt(201), ElementsAre(-5, 0, 5, 0, 0));
    EXPECT_THAT(Verteilt(202), ElementsAre(-10, 0, 0, 10, 0));
    EXPECT_THAT(Verteilt(203), ElementsAre(0, 0, 0, 0, 0));
    // One receiver makes three entries a row, so entry 3 is the first one of row 201.
    EXPECT_EQ(protokoll[0].anteilName, "Verr.Preis");
    EXPECT_EQ(protokoll[1].einheit, "");
    EXPECT_EQ(protokoll[3].anteilName, "Zuschl.");
}

TEST_F(Umlagen, ChooseReceivers) {
    for (const std::uint32_t zeile : {10u, 20u, 30u}) Setze(1, zeile, {400});
    Stelle(50, {2, 3});
    // Closed before the month of the run, so cost centre 6 gets nothing. The log mentions it all
    // the same, for row 202, which names it, and for row 200, which takes everybody.
    Aendere(Stelle(6), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2023, 12, 31}); });
    Verteilregel alle, bereich;
    alle.automatisch = true;
    bereich.nachBereich = true;
    bereich.bereich = 50;
    Lege({200, TKostUmlage::NachBezugswerten, 1, 1, 30, {}, alle});
    Lege({201, TKostUmlage::NachBezugswerten, 0, 1, 10, {}, bereich});
    // Cost centre 1 is the source and drops out of the range 1 to 4, 6 is closed and 50 is an
    // area. That leaves one part each for 2, 3 and 4 and two for 5: 400 / 5 = 80 and 160.
    Lege({202, TKostUmlage::NachBezugswerten, 0, 1, 20, {{1, 4, 1}, {5, 0, 2}, {6, 0, 1}, {50}}});
    // An area can't be a source. The row is reported and stays empty, but the run goes on and
    // succeeds.
    Lege({203, TKostUmlage::NachBezugswerten, 0, 50, 10, {{1}}});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(host.log.Texts(), testing::Contains(testing::ResultOf(
                                      [](const PtString& text) { return std::string(text.Utf8()); },
                                      testing::HasSubstr("(Zeile 203) sind keine Bereiche"))));
    EXPECT_THAT(Verteilt(201), ElementsAre(-400, 200, 200, 0, 0));
    EXPECT_THAT(Verteilt(202), ElementsAre(-400, 80, 80, 80, 160));
    EXPECT_THAT(Verteilt(203), ElementsAre(0, 0, 0, 0, 0));
    EXPECT_THAT(Verteilt(200), ElementsAre(-400, 100, 100, 100, 100));
    EXPECT_EQ(std::ranges::count(protokoll, Eintrag::Abgerechnet, &Eintrag::typ), 2);
}

// Others who share the row may have named somebody before all of them received.
TEST_F(Umlagen, GiveToAllWhereOnlyOthersHaveWhoIsNamed) {
    Folge(host.Kreis(), *NeuesModell(host));
    Stelle(1);
    // The rows come from the shared model from here on, while the cost centres are the unit's own.
    // So a row can name one that this unit doesn't have, as 77 below.
    host.Kreis().SetLocalStamm(StammKostenstellen);
    Kostenarten({10});
    Setze(1, 10, {400});
    Verteilregel alle;
    alle.automatisch = true;
    // Nobody who is named exists here, so automatisch decides and the 400 go to 2, 3, 4 and 5 in
    // equal parts.
    Lege({200, TKostUmlage::NachBezugswerten, 0, 1, 10, {{77}}, alle});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-400, 100, 100, 100, 100));
}

TEST_F(Umlagen, TellWhatASourceGivesToItself) {
    Setze(1, 10, {1000});
    // The source belongs to the area and takes a share itself: 1000 / 2 = 500 come back, so its
    // column shows -1000 + 500 = -500. The log keeps both figures apart.
    Stelle(50, {1, 3});
    Verteilregel bereich;
    bereich.nachBereich = true;
    bereich.bereich = 50;
    Lege({200, TKostUmlage::NachBezugswerten, 0, 1, 10, {}, bereich});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-500, 0, 500, 0, 0));
    std::vector<double> betraege;
    for (const Eintrag& eintrag : protokoll) betraege.push_back(eintrag.betrag.Gesamt());
    EXPECT_THAT(betraege, ElementsAre(1000, 500, 500, 1000));
}

// What an earlier run wrote stays, in all rows.
TEST_F(Umlagen, ChangeNothingWhereNobodyReceives) {
    Setze(1, 10, {100});
    Setze(2, 10, {30});
    Setze(3, 20, {7});
    // Nothing is wrong with row 199, and its level comes before that of row 200. It shows that a
    // failing row holds back the others too.
    Lege({199, TKostUmlage::NachProzent, 0, 3, 20, {{4, 0, 100}}});
    const auto zeile = Lege({200, TKostUmlage::NachBezugswerten, 1, 1, 10, {{2}}, Nach(10, 0)});
    ASSERT_EQ(Fuehre(), 0);
    // Changed after the first run: had a later one written row 199, the check in the loop would
    // find 8 instead of 7.
    Setze(3, 20, {8});
    const struct {
        std::int32_t verfahren;
        std::vector<Empfaenger> empfaenger;
        std::uint32_t bezugszeile;
        const char* grund;
    } faelle[] = {
        {TKostUmlage::NachBezugswerten,
         {{400, 499}},
         10,
         "Keine Kostenstelle empfängt etwas, es wird nichts umgelegt."},
        {TKostUmlage::NachBezugswerten,
         {{1, 1}},
         10,
         "Keine Kostenstelle empfängt etwas, es wird nichts umgelegt."},
        {TKostUmlage::NachBezugswerten,
         {{2}},
         90,
         "Die Bezugszeile 90 hat in diesem Monat keine Werte, nach denen die Empfänger etwas bekommen."},
        {TKostUmlage::NachProzent,
         {{2}, {4}},
         0,
         "Sie verteilt nach Prozent, nennt aber keine Prozentsätze."},
        {TKostUmlage::NachProzent, {{2, 5}}, 0, "Sie verteilt nach Prozent, nennt aber keine Prozentsätze."},
    };
    // Each case gives row 200 settings that have to fail: a range without cost centres, the source
    // as the only receiver, a reference row without values, and percentages missing for single
    // cost centres or for a range.
    for (const auto& fall : faelle) {
        Aendere(zeile, [&](TKostUmlage& neu) {
            neu.SetUmlVerfahren(fall.verfahren);
            neu.SetUmlageProps(PtDate(0), Nach(fall.bezugszeile, 0));
            neu.SetKstBezuege(fall.empfaenger, PtDate(0));
        });
        // Earlier cases have left their messages, so the size of the log before the run tells
        // where the first new one stands.
        const std::size_t gemeldet = host.log.Texts().size();
        EXPECT_EQ(Fuehre(), -1) << fall.grund;
        ASSERT_GT(host.log.Texts().size(), gemeldet);
        EXPECT_EQ(host.log.Texts()[gemeldet], PtString("Umlagezeile 200: ") + fall.grund);
        EXPECT_THAT(Verteilt(200), ElementsAre(-100, 100, 0, 0, 0));
        EXPECT_THAT(Verteilt(199), ElementsAre(0, 0, -7, 7, 0));
    }
    // Row 200 still has the settings of the last case, which failed a moment ago. Only the amount
    // at the source makes the difference.
    Setze(1, 10, {0}); // so there is nothing that nobody could receive
    EXPECT_EQ(Fuehre(), 0);
}

// Nobody drove a car this month: there is nothing to charge.
TEST_F(Umlagen, ChargeNobodyWhereNothingWasUsed) {
    Setze(1, 90, {3}, Wertindex::Ist, 2024, 2); // the price of a kilometre
    Setze(1, 10, {100});
    // The price is there, but 2 and 3 have no quantity. For an allocation by reference values that
    // is an error. A price row charges nothing instead, and all 100 stay for row 201.
    Lege({200, TKostUmlage::Verrechnungspreis, 1, 1, 90, {{2}, {3}}, Nach(90)});
    Lege({201, TKostUmlage::NachProzent, 2, 1, 10, {{2, 0, 100}}});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(201), ElementsAre(-100, 100, 0, 0, 0));
}

TEST_F(Umlagen, CountStatisticsByTheirQuantities) {
    Setze(1, 10, {100});
    Setze(2, 90, {30}, Wertindex::Ist, 2024, 2);
    Setze(3, 90, {10}, Wertindex::Ist, 2024, 2);
    // Basis 0 asks for amounts, but row 90 is a statistics row, so its quantities count: 30 and 10
    // make 75 and 25.
    Lege({200, TKostUmlage::NachBezugswerten, 0, 1, 10, {}, Nach(90, 0)});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-100, 75, 25, 0, 0));
}

TEST_F(Umlagen, LeaveClosedMonthsAlone) {
    Setze(1, 10, {100, 100});
    Setze(1, 10, {100, 100}, Wertindex::Plan);
    Lege({200, TKostUmlage::NachProzent, 0, 1, 10, {{2, 0, 100}}});
    // After this January is closed and February open, for the actual values as well as for the
    // plan. A refused run must leave January without amounts.
    ASSERT_EQ(host.Kreis().SetBuMonate({2024, 2, 1}, {2024, 1, 0}), 0);
    for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan}) {
        EXPECT_EQ(Fuehre({2024, 1, 31}, index), -1);
        EXPECT_EQ(Fuehre({2024, 2, 29}, index), 0);
        const std::int32_t wertart = index == Wertindex::Ist ? Wertart::Ist : Wertart::Plan;
        EXPECT_THAT(Verteilt(200, 0, wertart), ElementsAre(0, 0, 0, 0, 0));
        EXPECT_THAT(Verteilt(200, 1, wertart), ElementsAre(-100, 100, 0, 0, 0));
    }
}

// Else whoever makes the alternative later finds amounts in it.
TEST_F(Umlagen, AreRefusedForAnAlternativeThatThereIsNot) {
    Setze(1, 10, {100}, Wertindex::Plan);
    Lege({200, TKostUmlage::NachProzent, 0, 1, 10, {{2, 0, 100}}});
    for (const std::int32_t index : {-1, Wertindex::OfAlternative(3)})
        EXPECT_EQ(Fuehre({2024, 1, 31}, index), -1) << index;
    EXPECT_EQ(host.Project().Simulation2Original(0, -1, false, 3), -1);
    EXPECT_EQ(host.Project().Simulation2Original(3, -1, false), -1);
    EXPECT_EQ(host.Kreis().BerechnePlanzahlen(1, 0, nullptr, 3), -1);
    ASSERT_EQ(host.Project().CreateSimulation({}, 3), 0);
    // None of the refused calls above may have left anything behind that the new alternative would
    // now show.
    EXPECT_THAT(Frage(200, 2, Wertart::Plan, PeriodeWert::Monat, 3).monate, testing::IsEmpty());
    EXPECT_EQ(Fuehre({2024, 1, 31}, Wertindex::OfAlternative(3)), 0);
}

TEST_F(Umlagen, WeighOnlyTheSignThatOutweighs) {
    Setze(1, 10, {100});
    Setze(2, 20, {300});
    Setze(3, 20, {100});
    Setze(4, 20, {-400});
    // The positive values, 300 + 100, weigh as much as the negative one, and the positive side
    // wins the tie. So 2 gets 100 * 300 / 400 = 75, 3 gets 25 and 4 nothing. All three together
    // add up to 0, which nothing can be divided by.
    Lege({200, TKostUmlage::NachBezugswerten, 0, 1, 10, {}, Nach(20, 0)});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-100, 75, 25, 0, 0));
}

TEST_F(Umlagen, FollowTheSettingsOfTheirMonth) {
    Setze(1, 10, {100, 100, 100});
    const auto zeile = Lege({200, TKostUmlage::NachBezugswerten, 0, 1, 10, {{2}}});
    const PtDate februar{2024, 2, 1}, maerz{2024, 3, 1}, anfang(0);
    Aendere(zeile, [&](TKostUmlage& neu) {
        // March is created before February, so periods needn't be made in the order of their
        // dates. February then gets other receivers and March is switched off, while January keeps
        // cost centre 2.
        neu.CreateNewValidityPerDate(maerz, &anfang);
        neu.CreateNewValidityPerDate(februar);
        neu.SetKstBezuege({{3}, {4}}, februar);
        Verteilregel aus;
        aus.inaktiv = true;
        neu.SetUmlageProps(maerz, aus);
    });
    // After a restart the runs have to work with the settings as they were stored.
    host.Restart();
    for (const std::int32_t monat : {1, 2, 3}) ASSERT_EQ(Fuehre({2024, monat, 0}), 0);
    EXPECT_THAT(Verteilt(200, 0), ElementsAre(-100, 100, 0, 0, 0));
    EXPECT_THAT(Verteilt(200, 1), ElementsAre(-100, 0, 50, 50, 0));
    EXPECT_THAT(Verteilt(200, 2), ElementsAre(0, 0, 0, 0, 0));
}

// The stored level says so.
TEST_F(Umlagen, RunBehindAllOthersOnlyWhileTheyAreMutual) {
    // A mutual row is stored with 1000 added to its level, which puts it behind the others.
    // GetStufe takes them off again, and a change of the method adds or removes them.
    const auto zeile = Lege({200, TKostUmlage::Simultan, 3, 1, 10, {{2}}});
    const auto gespeichert = [&] { return static_cast<const Kostumlage*>(zeile->GetRecord())->m_ulStufe; };
    EXPECT_EQ(gespeichert(), 1003);
    zeile->SetUmlVerfahren(TKostUmlage::NachProzent);
    EXPECT_EQ(gespeichert(), 3);
    zeile->SetUmlVerfahren(TKostUmlage::Simultan);
    EXPECT_EQ(gespeichert(), 1003);
    EXPECT_EQ(zeile->GetStufe(), 3);
    // Files tell the level as it is read.
    zeile->SetStufe(0);
    // GetStufe answers 0 here, not 1000, so writing it back keeps the 1000 without adding them
    // twice.
    zeile->SetStufe(static_cast<std::uint32_t>(zeile->GetStufe()));
    EXPECT_EQ(gespeichert(), 1000);
}

// Carry-forwards stand behind the months.
TEST_F(Umlagen, OfAClosingPeriodAreThoseOfTheLastMonth) {
    // Index 11 is December with 100, index 12 the 500 brought along. Month 13 of the run counts as
    // December, and the 500 must not be given away.
    Setze(1, 10, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 100, 500});
    Lege({200, TKostUmlage::NachProzent, 0, 1, 10, {{2, 0, 100}}});
    ASSERT_EQ(Fuehre({2024, 13, 0}), 0);
    EXPECT_THAT(Verteilt(200, 11), ElementsAre(-100, 100, 0, 0, 0));
}

// That is how postings find the row of who gives.
TEST_F(Umlagen, AreKnownToTheirSourceWhileTheyAreManual) {
    Ref<TKostStelle> quelle;
    ASSERT_EQ(host.Kreis().GetStelle(quelle.Out(), 1), 0);
    const auto manuelle = Lege({300, TKostUmlage::Manuell, 1, 1, 10});
    const auto zeile = Lege({200, TKostUmlage::NachProzent, 1, 1, 10, {{2, 0, 100}}});
    const auto wird = [](std::int32_t verfahren, std::uint32_t kst, std::int32_t antwort) {
        // Captured by copy, because the returned function is called when the parameters of this
        // one are gone.
        return [=](TKostUmlage& neu) {
            neu.SetUmlVerfahren(verfahren);
            EXPECT_EQ(neu.SetQuelleKstNr(kst), antwort);
        };
    };
    // Row 300 is already the manual row of cost centre 1, so a second one is refused. For cost
    // centre 2 the same change works.
    Aendere(zeile, wird(TKostUmlage::Manuell, 1, -2));
    Aendere(zeile, wird(TKostUmlage::Manuell, 2, 0));
    EXPECT_EQ(quelle->GetUmlageZeile(), 300) << "is that of another row";
    Aendere(zeile, wird(TKostUmlage::NachProzent, 1, 0));
    // Once row 300 is no longer manual the cost centre must forget it, which frees the place for
    // row 200.
    Aendere(manuelle, wird(TKostUmlage::NachProzent, 1, 0));
    EXPECT_EQ(quelle->GetUmlageZeile(), 0);
    Aendere(zeile, wird(TKostUmlage::Manuell, 1, 0));
    EXPECT_EQ(quelle->GetUmlageZeile(), 200) << "though it was the source before";
}

TEST_F(Umlagen, ChangeNothingWhereSomethingIsInTheWay) {
    Setze(1, 10, {100});
    Setze(3, 10, {1});
    Lege({200, TKostUmlage::NachProzent, 0, 1, 10, {{2, 0, 50}, {3, 0, 50}}});
    {
        const auto andere = host.OtherLogin();
        Ref<TKostWerteKSt> werte;
        ASSERT_EQ(Werte().GetQZWerteKSt(3, werte.Out(), false), 0);
        // The other login holds a receiver, not the source. If cost centre 3 can't be written, 1
        // and 2 mustn't be either, or the row would no longer add up to 0. The lock ends with the
        // login at the end of the block.
        ASSERT_EQ(andere->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_NE(Fuehre(), 0);
        EXPECT_THAT(host.log.Texts(), testing::Contains("Kann Kostwerteobjekt KSt: 3 nicht sperren."));
    }
    EXPECT_THAT(Verteilt(200), ElementsAre(0, 0, 0, 0, 0));
    // There is no row 99 to give from. That makes the whole run fail, so row 200 stays empty
    // although nobody holds its values any more.
    Lege({201, TKostUmlage::NachProzent, 0, 1, 99, {{2, 0, 100}}});
    EXPECT_EQ(Fuehre(), -1);
    EXPECT_THAT(Verteilt(200), ElementsAre(0, 0, 0, 0, 0));
    EXPECT_EQ(Fuehre({2030, 1, 1}), -1);
}

// Four cost centres give to each other and to a fifth, which keeps what it gets. What each hands on is the
// solution of x = own costs + what the others hand to it.
TEST_F(Umlagen, AgreeWithTheEquationsOfMutualAllocation) {
    std::mt19937 zufall(7);
    for (std::int32_t versuch = 0; versuch < 5; ++versuch) {
        double eigene[4], anteile[4][5];
        for (std::uint32_t von = 0; von < 4; ++von) {
            eigene[von] = zufall() % 1'000'000 / 100.0;
            Setze(von + 1, 10, {eigene[von]});
            std::vector<Empfaenger> empfaenger;
            double summe = 0;
            for (std::uint32_t nach = 0; nach < 5; ++nach) {
                // Weights from 1 to 9, and 0 for the giver itself. The row gets them as they are,
                // while the check divides them by their sum, so a mutual row has to scale its
                // shares itself.
                summe += anteile[von][nach] = nach == von ? 0 : static_cast<double>(1 + zufall() % 9);
                if (nach != von) empfaenger.push_back({nach + 1, 0, anteile[von][nach]});
            }
            for (double& anteil : anteile[von]) anteil /= summe;
            Lege({200 + versuch * 10 + static_cast<std::int32_t>(von), TKostUmlage::Simultan, 1, von + 1, 10,
                  empfaenger});
        }
        double gesamt[4] = {};
        // Repeated substitution solves the equations. It settles because the fifth gets at least 1
        // part in 28 (1 against three times 9) and gives nothing back, so at most 27/28 of an
        // amount goes round again.
        for (int runde = 0; runde < 1000; ++runde) {
            for (int nach = 0; nach < 4; ++nach) {
                gesamt[nach] = eigene[nach];
                for (int von = 0; von < 4; ++von) gesamt[nach] += anteile[von][nach] * gesamt[von];
            }
        }
        ASSERT_EQ(Fuehre(), 0);
        for (std::uint32_t von = 0; von < 4; ++von) {
            const auto nummer = static_cast<std::uint32_t>(200 + versuch * 10) + von;
            const std::vector<double> werte = Verteilt(nummer);
            for (std::uint32_t nach = 0; nach < 5; ++nach) {
                const double erwartet = gesamt[von] * (nach == von ? -1 : anteile[von][nach]);
                EXPECT_NEAR(werte[nach], erwartet, 0.2) << nummer << " an " << nach + 1;
            }
            Ref<TKostUmlage> zeile;
            ASSERT_EQ(TKostUmlagen(host.Kreis()).Get(static_cast<std::int32_t>(nummer), zeile.Out()), 0);
            // Switched off, or the rows of this attempt would give away the costs of the next one,
            // which makes new rows for the same four sources.
            Aendere(zeile, [](TKostUmlage& neu) {
                Verteilregel aus;
                aus.inaktiv = true;
                neu.SetUmlageProps(PtDate(0), aus);
            });
        }
    }
}

// Whatever rows there are: nothing is lost, a second run changes nothing, and without the rows all is as
// before. In the plan, too, and in an alternative that inherits from it.
TEST_F(Umlagen, KeepEveryCent) {
    std::mt19937 zufall(20241223);
    const auto bis = [&](std::uint32_t ende) { return static_cast<std::uint32_t>(zufall() % ende); };
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    Kennzahl(50, "Summe(Z10,Z30)");
    for (std::uint32_t kst = 1; kst <= 5; ++kst) {
        for (const std::uint32_t zeile : {10u, 20u, 30u, 90u}) {
            for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan}) {
                Monate monate;
                for (int monat = 0; monat < 12; ++monat) monate.push_back(bis(100'000) / 100.0);
                Setze(kst, zeile, monate, index, 2024, zeile == 90 ? 2 : static_cast<std::int32_t>(bis(2)));
            }
        }
    }
    std::vector<Ref<TKostUmlage>> zeilen;
    for (std::int32_t nummer = 200; nummer < 220; ++nummer) {
        constexpr std::int32_t verfahren[] = {TKostUmlage::NachBezugswerten, TKostUmlage::NachProzent,
                                              TKostUmlage::Simultan, TKostUmlage::Verrechnungspreis};
        constexpr std::uint32_t quellen[] = {10, 20, 30, 50};
        const std::int32_t wie = verfahren[bis(4)];
        Verteilregel regel;
        // Half of the rows have no reference, a quarter use row 90 with either basis and a quarter
        // the amounts of the key figure.
        if (bis(2)) regel = bis(2) ? Nach(90, static_cast<std::int32_t>(bis(2))) : Nach(50, 0);
        regel.automatisch = bis(3) == 0 && wie != TKostUmlage::NachProzent;
        regel.periode = static_cast<std::int32_t>(bis(4));
        // The first receiver has a share of at least 2, so a row by percentages has something to
        // go by. The others get 0 to 29, and the number of the first is skipped so that it isn't
        // in the list twice.
        std::vector<Empfaenger> empfaenger{{1 + bis(5), 0, static_cast<double>(2 + bis(30))}};
        for (std::uint32_t kst = 1; kst <= 5; ++kst)
            if (bis(2) && kst != empfaenger[0].kst)
                empfaenger.push_back({kst, 0, static_cast<double>(bis(30))});
        // Elements in braces are evaluated from left to right, so the draws keep their order and
        // the seed makes the same rows each time.
        zeilen.push_back(Lege({nummer, wie, bis(4), 1 + bis(5), quellen[bis(4)], empfaenger, regel}));
    }
    for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan, Wertindex::OfAlternative(1)}) {
        const PtDate datum(2024, static_cast<std::int32_t>(1 + bis(12)), 1);
        // Five entries for each row, in the order of the cost centres. Index 0 is the actual
        // values, and for an alternative the index less 1 is its number.
        const auto staende = [&] {
            std::vector<Ergebnis> alle;
            for (std::uint32_t nummer = 200; nummer < 220; ++nummer)
                for (std::uint32_t kst = 1; kst <= 5; ++kst)
                    alle.push_back(Frage(nummer, kst, index ? Wertart::Plan : Wertart::Ist,
                                         PeriodeWert::Monat, std::max(index - 1, 0)));
            return alle;
        };
        ASSERT_EQ(Fuehre(datum, index), 0);
        const std::vector<Ergebnis> einmal = staende();
        for (std::size_t i = 0; i < einmal.size(); i += 5) {
            double summe = 0;
            for (std::size_t kst = 0; kst < 5; ++kst)
                for (const double betrag : einmal[i + kst].monate) summe += betrag;
            EXPECT_NEAR(summe, 0, 0.001) << "Zeile " << 200 + i / 5 << " Index " << index;
        }
        // The second run finds the amounts of the first and must replace them, neither adding to
        // them nor giving them away again.
        ASSERT_EQ(Fuehre(datum, index), 0);
        EXPECT_EQ(staende(), einmal) << index;
    }
    for (const Ref<TKostUmlage>& zeile : zeilen)
        Aendere(zeile, [](TKostUmlage& neu) {
            // Read first, so that only the flag changes and the rest of the rule stays.
            Verteilregel regel = neu.GetUmlageProps(PtDate(0));
            regel.inaktiv = true;
            neu.SetUmlageProps(PtDate(0), regel);
        });
    // The month of the earlier run was drawn at random, so all twelve are run to clear whichever
    // has amounts.
    for (std::int32_t monat = 1; monat <= 12; ++monat) ASSERT_EQ(Fuehre({2024, monat, 1}), 0);
    for (std::uint32_t nummer = 200; nummer < 220; ++nummer)
        for (std::uint32_t kst = 1; kst <= 5; ++kst)
            EXPECT_THAT(Frage(nummer, kst).monate, testing::IsEmpty());
}

} // namespace
