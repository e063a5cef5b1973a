/*
 * Tries out plan alternatives, numbered variants that are stored beside the plan, from their
 * creation to the point where one becomes the plan or is deleted. Setze writes to the plan or,
 * under an index from OfAlternative, to one variant, and Plan reads back what is shown for a
 * number, 0 being the plan itself. A dependent alternative shows the plan wherever it has no
 * values of its own, an independent one shows only its own. Some tests ask again after
 * host.Restart().
 */
#include "jahr.h"
#include "values/kommentare.h"

using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Alternativen : public Jahr {
protected:
    TKostProjectImp& Projekt() { return host.Project(); }

    // Without von the alternative begins with no values. With it, it takes over what that number
    // shows. No short name is given, so the list has to make one from the number.
    void Neu(std::int32_t id, bool abhaengig, std::int32_t von = Planvorlage::Keine) {
        Alternativplan plan;
        plan.name = "Variante " + PtString(id);
        plan.abhaengig = abhaengig;
        Planvorlage vorlage;
        vorlage.von = von;
        EXPECT_EQ(Projekt().CreateSimulation(plan, id, vorlage), 0);
    }
    // Zeros at the end are cut off: 50 and 0 come back as 50, a row of zeros as empty. An empty
    // answer therefore doesn't tell entered zeros from missing values.
    Monate Plan(std::int32_t alternative, std::uint32_t zeile = 10, std::uint32_t kst = 1) {
        return Frage(zeile, kst, Wertart::Plan, PeriodeWert::Monat, alternative).monate;
    }
};

} // namespace

TEST_F(Alternativen, AreListedBehindThePlan) {
    Neu(7, true);
    Neu(3, false);
    // 3 is taken, and 0 belongs to the plan. The numbers for alternatives run from 1 to 30.
    EXPECT_EQ(Projekt().CreateSimulation({}, 3), Status::Duplicate);
    EXPECT_EQ(Projekt().CreateSimulation({}, 31), Status::Failed);
    EXPECT_EQ(Projekt().CreateSimulation({}, 0), Status::Failed);
    host.Restart();
    ASSERT_EQ(Projekt().GetPlanAlternativeCount(), 3);
    const struct {
        std::int32_t id;
        bool abhaengig;
        const char* name;
        const char* kurz;
    } faelle[] = {{0, true, "Originalplan", "Orig."},
                  {3, false, "Variante 3", "Altern.3"},
                  {7, true, "Variante 7", "Altern.7"}};
    for (std::int32_t position = 0; position < 3; ++position) {
        std::int32_t id = -1;
        bool abhaengig = false;
        PtString name, kurz;
        EXPECT_EQ(Projekt().GetPlanAlternativeAtPos(position, id, abhaengig), 0);
        EXPECT_EQ(Projekt().GetPlanAlternativeBezAtPos(position, id, name, kurz), 0);
        EXPECT_EQ(std::tuple(id, abhaengig, name, kurz),
                  std::tuple(faelle[position].id, faelle[position].abhaengig, PtString(faelle[position].name),
                             PtString(faelle[position].kurz)));
    }
    PtString name, kurz;
    EXPECT_EQ(Projekt().SetSimulationFremdsprache(0, "Option 3", "Opt.", 3), 0);
    EXPECT_EQ(Projekt().GetSimulationBez(3, name, kurz, 0), 3);
    EXPECT_EQ(name, "Option 3");
    EXPECT_EQ(Projekt().GetSimulationBez(0, name, kurz, 0), 0);
    EXPECT_EQ(name, "Original plan");
    EXPECT_EQ(Projekt().GetSimulationBez(5, name, kurz, -1), -1);
    EXPECT_EQ(name, "< neu >");
}

TEST_F(Alternativen, ShowThePlanWhereTheySayNothingElse) {
    Kostenarten({10, 20, 30});
    Stelle(1);
    Setze(1, 10, {100, 200, 300}, Wertindex::Plan);
    Setze(1, 20, {7}, Wertindex::Plan);
    Neu(3, true);
    const std::int32_t index = Wertindex::OfAlternative(3);
    EXPECT_THAT(Plan(3), ElementsAre(100, 200, 300));
    Setze(1, 10, {100, 250, 300}, index);
    EXPECT_THAT(Plan(3), ElementsAre(100, 250, 300));
    Setze(1, 10, {0, 0, 0}, index); // entered zeros stay zeros
    EXPECT_THAT(Plan(3), IsEmpty());
    Setze(1, 10, {100, 200, 300}, index); // follows the plan again
    // Shows only if the alternative gave up its own values when they became equal to the plan's.
    // Had it kept 100, 200 and 300, the new plan wouldn't appear.
    Setze(1, 10, {1, 2, 3, 4}, Wertindex::Plan);
    EXPECT_THAT(Plan(3), ElementsAre(1, 2, 3, 4));
    Setze(1, 10, {9}, index);
    EXPECT_THAT(Plan(3), ElementsAre(9, 2, 3, 4)) << "what is not named stays";
    // Puts the 1 of the plan back, so alternative 4, copied from this one below, begins with 1, 2,
    // 3 and 4.
    Setze(1, 10, {1}, index);

    // An alternative of its own keeps its values, and none where it has none.
    Neu(4, false, 3);
    Setze(1, 10, {9}, Wertindex::Plan);
    Setze(1, 30, {5}, Wertindex::Plan);
    EXPECT_THAT(Plan(4), ElementsAre(1, 2, 3, 4));
    EXPECT_THAT(Plan(4, 20), ElementsAre(7));
    EXPECT_THAT(Plan(4, 30), IsEmpty());
    EXPECT_THAT(Plan(3, 30), ElementsAre(5));
    Neu(30, false);
    Setze(1, 10, {8}, Wertindex::OfAlternative(30));
    host.Restart();
    EXPECT_THAT(Plan(30), ElementsAre(8)) << "the last number";
}

TEST_F(Alternativen, LookTheSameAfterTheyBeginOrEndToDependOnThePlan) {
    Kostenarten({10, 20, 30});
    Stelle(1);
    Setze(1, 10, {100, 200}, Wertindex::Plan);
    Setze(1, 20, {7}, Wertindex::Plan);
    Setze(1, 30, {8}, Wertindex::Plan);
    Neu(3, true);
    Setze(1, 10, {50, 0}, Wertindex::OfAlternative(3));
    Setze(1, 30, {0}, Wertindex::OfAlternative(3));
    // Independent first, which must bring in the 7 that came from the plan, then dependent, where
    // the zeros in rows 10 and 30 must go on hiding the plan's 200 and 8, then independent once
    // more.
    for (const bool abhaengig : {false, true, false}) {
        Alternativplan plan;
        EXPECT_EQ(Projekt().GetSimulationProp(plan, 3), 3);
        plan.abhaengig = abhaengig;
        ASSERT_EQ(Projekt().SetSimulationProp(plan, 3), 0);
        EXPECT_THAT(Plan(3), ElementsAre(50)) << abhaengig;
        EXPECT_THAT(Plan(3, 20), ElementsAre(7)) << abhaengig;
        EXPECT_THAT(Plan(3, 30), IsEmpty()) << abhaengig;
        EXPECT_THAT(Plan(0, 30), ElementsAre(8));
    }
}

TEST_F(Alternativen, BecomeThePlanInBothUnitsOrNot) {
    Kostenarten({10, 20, 30});
    Stelle(1);
    Setze(1, 10, {100}, Wertindex::Plan);
    Setze(1, 20, {7}, Wertindex::Plan);
    Neu(3, false);
    Setze(1, 10, {55}, Wertindex::OfAlternative(3));
    {
        // While another login holds this record, the whole step is refused and the plan keeps its
        // 100. The lock ends with other at the end of the block.
        const auto other = host.OtherLogin();
        const PtObjectId kreis = host.Kreis().GetRecord()->Id();
        ASSERT_EQ(other->Lock(kreis.id, LockMode::Write), 0);
        EXPECT_EQ(Projekt().Simulation2Original(3, -1, false), -2);
        EXPECT_THAT(Plan(0), ElementsAre(100));
    }
    const auto kommentar = [&] {
        PtString text;
        (void)TKostKommentare(host.Kreis(), 1, Wj().Get()).GetKommentar(text, 10, 0, 0);
        return text;
    };
    ASSERT_EQ(TKostKommentare(host.Kreis(), 1, Wj().Get()).SetKommentar("Messe", 10, 0, 0), 0);
    // With true, rows the alternative says nothing about keep the plan, and the comment stays.
    // With false, further down, the plan is replaced as a whole: row 20 becomes empty and the
    // comment goes.
    ASSERT_EQ(Projekt().Simulation2Original(3, -1, true), 0);
    EXPECT_THAT(Plan(0), ElementsAre(55));
    EXPECT_THAT(Plan(0, 20), ElementsAre(7));
    EXPECT_EQ(kommentar(), "Messe");
    ASSERT_EQ(Projekt().Simulation2Original(3, -1, false), 0);
    EXPECT_THAT(Plan(0, 20), IsEmpty());
    EXPECT_EQ(kommentar(), "") << "it was about the plan before";

    Projekt().SetSimulation(3);
    // -1 asks for the alternative chosen by SetSimulation. Deleting that one leads back to 0, the
    // plan.
    EXPECT_THAT(Plan(-1), ElementsAre(55));
    ASSERT_EQ(Projekt().DeleteSimulation(3), 0);
    EXPECT_EQ(Projekt().GetSimulation(), 0);
    EXPECT_EQ(Projekt().GetPlanAlternativeCount(), 1);
    EXPECT_EQ(Projekt().DeleteSimulation(3), Status::Failed);
    Neu(3, false);
    EXPECT_THAT(Plan(3), IsEmpty());
}

// What a year brings forward is no value of its own: the plan stays where the alternative says nothing.
TEST_F(Alternativen, LeaveThePlanWhereTheyOnlyBringSomethingForward) {
    Kostenarten({10});
    Aendere(Stelle(1), [](TKostStelle& stelle) { stelle.SetVortrag(true); });
    for (const std::int32_t jahr : {2023, 2024}) Setze(1, 10, Monate(12, 100), Wertindex::Plan, jahr);
    Neu(1, false);
    // The alternative gets values in 2023 alone. What is then carried into the next year must not
    // count as a value, or the plan's 100 a month would be overwritten there.
    Setze(1, 10, Monate(12, 10), Wertindex::OfAlternative(1), 2023);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    ASSERT_EQ(Projekt().Simulation2Original(1, 1, true, 0), 0);
    EXPECT_EQ(Plan(0), Monate(12, 100));
}

TEST_F(Alternativen, BeginWithChangedValues) {
    Kostenarten({10, 20, 30});
    Stelle(1);
    // With the 9000 of the next line, March comes to 100.05, and 10 % more is 110.055, so 110.06.
    // Rounding each part on its own could give -9789.95 and 9900, which is 110.05.
    Setze(1, 10, {100, 200, -8899.95}, Wertindex::Plan);
    Setze(1, 10, {0, 0, 9000}, Wertindex::Plan, 2024, TKostElementWerte::ZeileFix);
    Setze(1, 20, {100}, Wertindex::Plan);
    // 3.5 % on 1029 makes 1065.015, which no double holds exactly. It still has to be rounded up
    // to 1065.02.
    Setze(1, 30, {1029, 1029}, Wertindex::Plan);
    Setze(1, 10, {100}, Wertindex::Plan, 2023);
    ASSERT_EQ(Projekt().SetBuMonate({2024, 3, 1}, PtDate(0)), 0);
    // The 50 % are for another centre and must not reach this one. vorlage only gets the address
    // of the list, which has to live until CreateSimulation is done.
    const std::vector<PlanAenderung> aenderungen = {
        {"KOST 2", 10, 50, false}, {"KOST 1", 10, 10, false}, {"KOST 1", 30, 3.5, false}};
    Planvorlage vorlage;
    vorlage.von = 0;
    vorlage.aenderungen = &aenderungen;
    ASSERT_EQ(Projekt().CreateSimulation({}, 5, vorlage), 0);
    EXPECT_THAT(Plan(5), ElementsAre(110, 220, DoubleNear(110.06, 1e-9))) << "10 % on 100.05";
    EXPECT_THAT(Frage(10, 1, Wertart::Plan, PeriodeWert::Monat, 5, 0, 1, 2023).monate, ElementsAre(100))
        << "a year that is over";
    EXPECT_THAT(Plan(5, 20), ElementsAre(100));
    EXPECT_THAT(Plan(5, 30), ElementsAre(1065.02, 1065.02)) << "whole cents";
}

TEST_F(Alternativen, TakeTheirTermsOfPaymentAlong) {
    // All is paid at once in the plan, after a month in alternative 3.
    const double sofort[12] = {100}, spaeter[12] = {0, 100}, monat[12] = {100}, keiner[12] = {};
    const auto art = Zeile(10, TKostZeile::Kostenart);
    const auto sofortAnteil = [&](std::int32_t alternative) {
        double anteil = 0, monate[12];
        std::int32_t feste = 0;
        EXPECT_EQ(art->GetLiquidKey(anteil, monate, feste, alternative, 0), 0);
        return anteil;
    };
    // Looks at the first month only: 100 where all is paid at once, 0 where it comes a month
    // later.
    const auto verteilung = [&](std::int32_t welche, std::int32_t alternative) {
        std::array<double, 12> anteile{};
        EXPECT_EQ(Projekt().GetIstVerteilung(welche, anteile.data(), alternative), 0);
        return anteile[0];
    };
    Aendere(art, [&](TKostArt& neu) { neu.SetLiquidKey(100, keiner, 0, 0); });
    Neu(3, false);
    Aendere(art, [&](TKostArt& neu) { neu.SetLiquidKey(0, monat, 0, 3); });
    for (const std::int32_t welche : {0, 6}) {
        ASSERT_EQ(Projekt().StoreIstVerteilung(welche, sofort, true, true, 0), 0);
        ASSERT_EQ(Projekt().StoreIstVerteilung(welche, spaeter, true, true, 3), 0);
    }
    Neu(4, false, 3);
    Neu(5, false, 0);
    EXPECT_THAT((std::array{sofortAnteil(0), sofortAnteil(4), sofortAnteil(5)}), ElementsAre(100, 0, 100));
    for (const std::int32_t welche : {0, 6})
        EXPECT_THAT((std::array{verteilung(welche, 4), verteilung(welche, 5)}), ElementsAre(0, 100));

    // A new alternative under an old number begins like the plan.
    ASSERT_EQ(Projekt().DeleteSimulation(4), 0);
    Neu(4, false);
    EXPECT_EQ(sofortAnteil(4), 100);
    EXPECT_EQ(verteilung(0, 4), 100);

    {
        const auto other = host.OtherLogin(); // edits the row
        // A locked row is enough to refuse the step, since its terms of payment would change too.
        // The plan keeps its share of 100 until the step succeeds below.
        ASSERT_EQ(other->Lock(art->GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_NE(Projekt().Simulation2Original(3, -1, false), 0);
        EXPECT_EQ(sofortAnteil(0), 100);
    }
    ASSERT_EQ(Projekt().Simulation2Original(3, -1, false), 0);
    EXPECT_EQ(sofortAnteil(0), 0);
}
