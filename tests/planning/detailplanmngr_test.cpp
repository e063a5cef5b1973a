/*
 * Exercises the manager of detail plans against a project held by the fixture: plans are written,
 * then listed, copied, deleted or reorganised, and the outcome is read back from the manager, from
 * the plan rows and from the log. Plans get in by two ways, through the plan objects with their
 * checks, or as bare records that can also be in states those objects might not produce. A row
 * carries its own note of how it is planned, and much of what is tested is whether that note
 * agrees with the plans stored. The log builds up within a test, so expectations on its texts
 * depend on the order of the steps before them.
 */
#include "erfassung.h"
#include "ledgerstore/kostdetailplanung.h"
#include "modell.h"
#include "planning/artikelplan.h"
#include "planning/detailplanmngr.h"
#include "planning/projektplan.h"
#include "project/geteilt.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class Detailplaene : public Planerfassung {
protected:
    using Artikelplan = Ref<TKostDetailArtikelplan>;

    // Builds a new manager on each call, so nothing held by an earlier manager object carries over
    // into the next expectation.
    TKostDetailPlanMngr Manager() { return TKostDetailPlanMngr(*Wj()); }
    // Uses EXPECT rather than ASSERT because a function with a return value can't contain a fatal
    // assertion. A failure is therefore recorded while the code goes on to the conversion. For a
    // place already planned this yields the stored plan, which is how later tests read amounts
    // back.
    Artikelplan Detail(Detailplanart art, const TKostDetailPlan::Ort& ort, std::int32_t jahr = 2024) {
        Ref<TKostDetailPlan> detail;
        EXPECT_EQ(TKostDetailPlanMngr::CreateDetailPlan(detail.Out(), art, *Wj(jahr), ort, true), 0);
        return detail.As<TKostDetailArtikelplan>();
    }
    // DeInit belongs to storing and its result matters: it is where a plan of a second kind for
    // the same row is refused. A failed ASSERT here leaves this helper but not the calling test,
    // which runs on.
    void Plane(Detailplanart art, const TKostDetailPlan::Ort& ort, std::int32_t jahr = 2024,
               double betrag = 100) {
        const Artikelplan detail = Detail(art, ort, jahr);
        ASSERT_EQ(detail->CreateDummy(1, "Öl", {betrag}), 0);
        ASSERT_EQ(detail->DeInit(), 0);
    }
    // As any program may have stored it: the plan itself, and an item.
    void Speichere(std::uint32_t art, std::uint32_t zeile, std::uint32_t alternative, std::uint32_t topf,
                   const std::vector<PtString>& einstellungen = {},
                   const std::vector<std::uint32_t>& nummern = {0, 5}) {
        for (const std::uint32_t nummer : nummern) {
            const auto satz = MakeRef<KostDetailplanung>(host.Base());
            satz->m_TopfWj = topf;
            satz->m_ulKoANummer = zeile;
            satz->m_ulKStNummer = 1;
            // Alternative and item share one number: item 5 of alternative 1 becomes 100000005,
            // and alternative 0 leaves the item number as it is. The product is 32 bits wide and
            // unsigned, so it would wrap from alternative 43 on.
            satz->m_ulNummer = alternative * 100'000'000 + nummer;
            satz->m_ulType = art;
            satz->m_strBezeichnung = "Satz " + PtString(art);
            satz->m_setBasics = einstellungen;
            ASSERT_EQ(satz->Store(), 0);
        }
    }
    // "Zeile/KSt Art Alternativen", with the year of those that have one.
    std::vector<std::string> Liste(const Detailplanauswahl& auswahl = {}) {
        std::vector<std::string> liste;
        for (const KostDPlanInfo& info : Manager().GetPlaene(auswahl))
            liste.push_back((PtString(info.zeile) + "/" + PtString(info.kst) + " " +
                             PtString(static_cast<std::int32_t>(info.art)) + " " +
                             PtString(info.alternativen) +
                             (info.ende.IsEmpty() ? PtString() : " " + PtString(info.ende.m_sJahr)))
                                .Utf8());
        return liste;
    }
    // Kind of plan, base row, kind of detail plan and dependent row.
    std::vector<std::int64_t> Planinfo(std::uint32_t zeile) {
        // Widened to 64 bits on return, as the kind of detail plan can be -1 while the row numbers
        // are unsigned.
        std::int32_t planart = 0, detail = 0;
        std::uint32_t basis = 0, abhaengige = 0;
        Art(static_cast<std::int32_t>(zeile),
            [&](TKostArt& art) { (void)art.GetPlanInfo(planart, basis, detail, abhaengige, 1); });
        return {planart, basis, detail, abhaengige};
    }
    void SetzePlaninfo(std::int32_t zeile, std::int32_t planart, std::uint32_t basis, std::int32_t detail,
                       std::uint32_t abhaengige) {
        Art(zeile, [&](TKostArt& art) { (void)art.SetPlanInfo(planart, basis, detail, abhaengige); });
    }
};

} // namespace

TEST_F(Detailplaene, AreListedByRowCostCentreAndYear) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 2), 0);
    // Stored out of order on purpose: the listing has to sort by row and cost centre by itself.
    Plane(Detailplanart::Kosten, {20, 2, 0}, 2023);
    Plane(Detailplanart::Kosten, {20, 1, 2});
    Plane(Detailplanart::Kosten, {20, 1, 0});
    Plane(Detailplanart::Umsatz, {11, 1, 0});
    Speichere(3, 40, 0, host.Kreis().TopfId());
    // Remembers the change counter, to show further down that listing writes nothing.
    const auto stand = host.Base().Changes<KostDetailplanung>();
    // The number after the kind has one bit per alternative: row 20 of cost centre 1 is planned in
    // alternatives 0 and 2, so 1 + 4 = 5. Row 40 shows no year because its records were stored
    // under the id of the unit instead of a year.
    EXPECT_THAT(Liste(), ElementsAre("11/1 0 1 2024", "20/1 4 5 2024", "20/2 4 1 2023", "40/1 3 1"));
    EXPECT_THAT(Liste({.art = Detailplanart::Kosten}), ElementsAre("20/1 4 5 2024", "20/2 4 1 2023"));
    // Drops the plan of 2023, but keeps row 40, which isn't tied to a year.
    EXPECT_THAT(Liste({.nurDiesesJahr = true}), ElementsAre("11/1 0 1 2024", "20/1 4 5 2024", "40/1 3 1"));
    EXPECT_EQ(host.Base().Changes<KostDetailplanung>(), stand);
    ASSERT_EQ(host.Project().SetTresoVia(true), 0);
    // With this setting on, financing plans disappear from the list unless contracts are asked for
    // too. The records themselves are still there, as the next expectation shows.
    EXPECT_THAT(Liste({.art = Detailplanart::Finanzierung}), IsEmpty());
    EXPECT_THAT(Liste({.art = Detailplanart::Finanzierung, .mitVertraegen = true}), ElementsAre("40/1 3 1"));

    // The cost centre comes first here, then row and alternative, whereas a plan's place starts
    // with the row.
    EXPECT_TRUE(Manager().HasDetailPlanung(1, 20, 2));
    EXPECT_TRUE(Manager().HasDetailPlanung(1, 40, 0));
    EXPECT_FALSE(Manager().HasDetailPlanung(2, 20, 0)); // only in the year before
    // Without a row the question is wider: the plan of 2023 counts as well.
    EXPECT_TRUE(Manager().HasDetailPlanung(2));
    Manager().MeldeOffene();
    // The plan of 2023 is reported too, while the financing plan in row 40 is not. The alternative
    // is named only where it isn't 0.
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Es gibt nicht übernommene Detailplanungen (siehe Klammern in der Übersicht).",
                            " Zeile 11 KSt 1 ist noch nicht übernommen.",
                            " Zeile 20 KSt 1 ist noch nicht übernommen.",
                            " Zeile 20 KSt 1 Alternativplan 2 ist noch nicht übernommen.",
                            " Zeile 20 KSt 2 ist noch nicht übernommen."));
}

TEST_F(Detailplaene, OfAllKindsGoWithTheirAlternative) {
    const std::uint32_t jahr = Wj()->TopfId(), kreis = host.Kreis().TopfId();
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    constexpr std::uint32_t zeilen[] = {10, 11, 20, 30, 40, 50, 60};
    Kostenarten({50, 60});
    // One row per kind, taken by index. Kinds 0, 1 and 4 are stored under a year, the others under
    // the unit, so that copying and deleting an alternative is tested for both.
    for (std::uint32_t art = 0; art < 7; ++art)
        Speichere(art, zeilen[art], 1, art == 0 || art == 1 || art == 4 ? jahr : kreis);
    // Row 40 also gets a plan in alternative 0, which must survive the deletion of the
    // alternatives.
    Speichere(4, 40, 0, jahr);
    SetzePlaninfo(50, TKostArt::Detailplan, 0, 5, 0);

    Planvorlage vorlage{.von = 1};
    Alternativplan folgt;
    ASSERT_EQ(host.Project().CreateSimulation(folgt, 2, vorlage), 0);
    // Alternative 2 was made from alternative 1, so both bits are set: 2 + 4 = 6. Row 40 adds
    // alternative 0 and comes to 7.
    EXPECT_THAT(Liste(), ElementsAre("10/1 0 6 2024", "11/1 1 6 2024", "20/1 2 6", "30/1 3 6",
                                     "40/1 4 7 2024", "50/1 5 6", "60/1 6 6"));
    vorlage.von = 0; // it goes on showing those of the plan
    ASSERT_EQ(host.Project().CreateSimulation(folgt, 3, vorlage), 0);
    EXPECT_FALSE(Manager().HasDetailPlanung(1, 40, 3));

    ASSERT_EQ(host.Project().DeleteSimulation(1), 0);
    // Alternative 2 still plans row 50, so the row must keep its kind. It falls back to -1 only
    // when the last plan has gone with alternative 2.
    EXPECT_EQ(Planinfo(50)[2], 5);
    ASSERT_EQ(host.Project().DeleteSimulation(2), 0);
    EXPECT_THAT(Liste(), ElementsAre("40/1 4 1 2024"));
    EXPECT_EQ(Planinfo(50)[2], -1);
}

TEST_F(Detailplaene, LetGoOfTheirRowWithTheirYear) {
    Plane(Detailplanart::Kosten, {20, 1, 0}, 2023);
    // Row 20 is now planned in both years, row 40 in the deleted one alone. That difference
    // decides which row loses its kind.
    for (const std::uint32_t zeile : {20, 40}) Plane(Detailplanart::Kosten, {zeile, 1, 0});
    ASSERT_EQ(host.Project().DeleteWJ(1), 0);
    EXPECT_THAT(Planinfo(20), ElementsAre(3, 0, 4, 0)) << "planned in the year before";
    EXPECT_THAT(Planinfo(40), ElementsAre(0, 0, -1, 0));
}

TEST_F(Detailplaene, OfAnAlternativeBecomeThoseOfThePlan) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    for (const std::int32_t jahr : {2023, 2024}) {
        Plane(Detailplanart::Kosten, {20, 1, 0}, jahr, 100);
        Plane(Detailplanart::Kosten, {20, 1, 1}, jahr, 200);
    }
    // Cost centre 2 has no plan in the alternative, so its own must stay untouched by the
    // takeover.
    Plane(Detailplanart::Kosten, {20, 2, 0});
    ASSERT_EQ(host.Project().Simulation2Original(1, 1, false), 0);
    const auto betrag = [&](std::uint32_t kst, std::int32_t jahr) {
        return Detail(Detailplanart::Kosten, {20, kst, 0}, jahr)
            ->GetWerte(TKostDetailArtikelplan::Umsatz, *Wj(jahr))[0];
    };
    // Only cost centre 1 in 2024 takes over the 200 of the alternative. The year before keeps its
    // 100 although an alternative plan exists there too.
    EXPECT_EQ(betrag(1, 2024), 200);
    EXPECT_EQ(betrag(1, 2023), 100);
    EXPECT_EQ(betrag(2, 2024), 100);
}

TEST_F(Detailplaene, GoOnInTheNextYear) {
    Plane(Detailplanart::Kosten, {20, 1, 0}, 2023);
    Plane(Detailplanart::Kosten, {40, 1, 0}, 2023);
    Plane(Detailplanart::Kosten, {40, 1, 0}, 2024, 1);
    // The result reports that a plan was already there, yet the copying doesn't stop at it: row 20
    // is still copied and raised by 3 percent, 100 to 103, while row 40 keeps its existing 1.
    EXPECT_EQ(
        Manager().CopyAll({.art = Detailplanart::Kosten}, *Wj(2023), *Wj(), 0, {.preise = {.prozent = 3}}),
        TKostDetailPlan::SchonDa);
    EXPECT_EQ(Detail(Detailplanart::Kosten, {20, 1, 0})->GetWerte(TKostDetailArtikelplan::Umsatz, *Wj())[0],
              103);
    EXPECT_EQ(Detail(Detailplanart::Kosten, {40, 1, 0})->GetWerte(TKostDetailArtikelplan::Umsatz, *Wj())[0],
              1);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Die Kostenplanung KSt 1 Kostenart 40 konnte nicht in das Folgejahr (01.2024 - "
                            "12.2024) kopiert werden, da dort bereits eine Kostenplanung existiert."));
}

// Rows that follow others, as they say themselves or as older plans do.
TEST_F(Detailplaene, OfFollowingRowsAreThoseOfTheOthers) {
    // Row 40 names row 20 as its base, so a plan requested for 40 is located at 20.
    SetzePlaninfo(40, TKostArt::Detailplan, 20, 4, 0);
    EXPECT_EQ(Detail(Detailplanart::Kosten, {40, 1, 0})->GetOrt().zeile, 20u);

    Speichere(0, 11, 0, Wj()->TopfId(), {"ZeileWE:10"});
    Speichere(0, 10, 0, Wj()->TopfId(), {"Zeile:11"}, {0});
    // The second pass opens the plan again after an item was added and stored, to show that the
    // link between both rows outlasts saving.
    for (const std::uint32_t nummer : {6, 7}) {
        Ref<TKostDetailPlan> detail;
        ASSERT_EQ(Manager().GetDetailPlan(detail.Out(), *Wj(), {10, 1, 0}), 0);
        EXPECT_EQ(detail->GetOrt().zeile, 11u);
        EXPECT_EQ(detail.As<TKostDetailUmsatz>()->GetZeileWE(), 10u);
        EXPECT_TRUE(detail->CreateAbstract(nummer));
        ASSERT_EQ(detail->DeInit(), 0);
    }
}

TEST_F(Detailplaene, OfAnAlternativeAreInThePreviewLikeThoseOfThePlan) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    Speichere(6, 11, 0, host.Kreis().TopfId(), {"Liquiditaet:1"});
    std::vector<Ref<TKostDetailPlan>> alle;
    // Asks for alternative 1 although the plan is stored in alternative 0. Record 0 is the plan
    // itself, which leaves one item.
    ASSERT_EQ(Manager().GetAlle(alle, Detailplanart::Kundenprojekt, 1), 0);
    ASSERT_EQ(alle.size(), 1u);
    EXPECT_EQ(alle[0]->Items().size(), 1u);
    EXPECT_TRUE(alle[0].As<TKostDetailProjektPlng>()->IsInLiquiditaet());
}

TEST_F(Detailplaene, AreWhatTheirRowsSay) {
    const std::uint32_t jahr = Wj()->TopfId();
    Kostenarten({50, 60, 61, 70});
    // Older sales plans name the row of their cost of goods, and have a record there.
    Speichere(0, 11, 0, jahr, {"ZeileWE:10"});
    Speichere(0, 10, 0, jahr, {"Zeile:11"}, {0});
    Speichere(6, 60, 0, host.Kreis().TopfId());
    SetzePlaninfo(60, TKostArt::Detailplan, 0, 6, 61);
    SetzePlaninfo(61, TKostArt::Detailplan, 60, 6, 0);
    // Two kinds for one row in different years, which the reorganisation has to settle: the
    // earlier year wins, so kind 1 replaces 4 in what the row says.
    Speichere(4, 20, 0, jahr);
    Speichere(1, 20, 0, Wj(2023)->TopfId());
    // Rows 50 and 70 claim a detail plan without having one. Row 50 is cleared altogether, while
    // row 70 keeps its base row 11 and returns to planning by that row.
    SetzePlaninfo(50, TKostArt::Detailplan, 0, 4, 0);
    SetzePlaninfo(70, TKostArt::Detailplan, 11, 0, 0);

    EXPECT_EQ(Manager().CheckAndReorg(true), 0);
    EXPECT_THAT(Planinfo(11), ElementsAre(3, 0, 0, 10));
    EXPECT_THAT(Planinfo(10), ElementsAre(3, 11, 0, 0));
    EXPECT_THAT(Planinfo(60), ElementsAre(3, 0, 6, 61));
    EXPECT_THAT(Planinfo(61), ElementsAre(3, 60, 6, 0));
    EXPECT_THAT(Planinfo(20), ElementsAre(3, 0, 1, 0)); // that of the first year
    EXPECT_THAT(Planinfo(30), ElementsAre(2, 10, -1, 0));
    EXPECT_THAT(Planinfo(50), ElementsAre(0, 0, -1, 0));
    EXPECT_THAT(Planinfo(70), ElementsAre(1, 11, -1, 0));
    // Row 10 now follows row 11 and no longer counts as planned by itself, despite the record
    // stored there.
    EXPECT_FALSE(Manager().HasDetailPlanung(1, 10, 0));
    const auto texte = host.log.Texts(Severity::Warning);
    EXPECT_THAT(texte,
                ElementsAre("Kostenart 10 wurde als Wareneinsatz für Umsatzdetailplanungen auf Kostenart "
                            "11 festgelegt.",
                            "In Kostenart 11 wurde der Typ für Detailplanungen auf Umsatzplanung "
                            "festgelegt.",
                            "In Kostenart 20 wurde der Typ für Detailplanungen auf Personalplanung "
                            "festgelegt.",
                            "In Kostenart 50 wurde der Typ Kostenplanung für Detailplanungen gelöscht.",
                            "In Kostenart 70 wurde der Typ Umsatzplanung für Detailplanungen gelöscht."));
    ASSERT_EQ(host.log.Texts().size(), 1u);
    EXPECT_THAT(host.log.Texts()[0].Utf8(), HasSubstr("Kostenart 20 wurden verschiedene Detailplanungen "));
    // A second run finds nothing left to correct, so the warnings must stay the same.
    EXPECT_EQ(Manager().CheckAndReorg(false), 0);
    EXPECT_EQ(host.log.Texts(Severity::Warning), texte);

    SetzePlaninfo(50, TKostArt::Detailplan, 0, 4, 0); // without plans so far
    ASSERT_EQ(Manager().DeletePerKSt(1), 0);
    // No plan of row 50 was deleted, so its kind stays. Rows whose plans went are reset: row 10
    // keeps its base row 11, row 61 loses its base too.
    EXPECT_THAT(Planinfo(50), ElementsAre(3, 0, 4, 0));
    EXPECT_FALSE(Manager().HasDetailPlanung(1));
    EXPECT_THAT(Planinfo(10), ElementsAre(1, 11, -1, 0));
    EXPECT_THAT(Planinfo(61), ElementsAre(0, 0, -1, 0));
}

// The plans of all units rest on what a shared row says. So it stays as it is, whatever one of them plans or
// plans no more, and each may plan it by another kind.
TEST_F(Detailplaene, LeaveSharedRowsToOthers) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    {
        // The lock is held for the copying alone and released with the block, before the unit
        // starts to follow the model.
        const RecordLock lock(modell->GetRecord());
        ASSERT_EQ(modell->CopyData(host.Kreis(), TBasisKostKreis::KopiereZeilen), 0);
    }
    Folge(host.Kreis(), *modell, StammZeilen);
    // The plan is stored, but the row is shared, so it doesn't take on kind 4, not even through
    // the reorganisation.
    Plane(Detailplanart::Kosten, {40, 1, 0});
    EXPECT_EQ(Manager().CheckAndReorg(true), 0);
    EXPECT_THAT(Planinfo(40), ElementsAre(0, 0, -1, 0)) << "who shares it later may plan it otherwise";
    SetzePlaninfo(20, TKostArt::Detailplan, 0, 3, 0); // while nobody else shares it
    Folge(host.Kreis(1), *modell, StammZeilen);
    const Artikelplan umsatz = Detail(Detailplanart::Umsatz, {11, 1, 0});
    ASSERT_EQ(umsatz.As<TKostDetailUmsatz>()->SetZeileWE(10), WirdGeteilt)
        << "others plan cost of goods by themselves";
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("KOST 2"));
    const auto pruefeZeilen = [&] {
        EXPECT_THAT(Planinfo(11), ElementsAre(0, 0, -1, 0));
        EXPECT_THAT(Planinfo(20), ElementsAre(3, 0, 3, 0));
    };
    Plane(Detailplanart::Umsatz, {11, 1, 0});
    Plane(Detailplanart::Kosten, {20, 1, 0});
    pruefeZeilen();
    // The shared row 20 says kind 3, but this unit plans it by kind 4. A further cost centre has
    // to get the kind the unit already uses, not the one in the row.
    for (const auto& [zeile, art] :
         {std::pair(11u, Detailplanart::Umsatz), std::pair(20u, Detailplanart::Kosten)}) {
        Ref<TKostDetailPlan> weiterer;
        ASSERT_EQ(Manager().GetDetailPlan(weiterer.Out(), *Wj(), {zeile, 2, 0}), 0);
        EXPECT_EQ(weiterer->GetArt(), art);
    }
    // Creating the plan and its item still succeeds. The clash with the sales plan of cost centre
    // 1 shows up when the plan is stored.
    const Artikelplan kosten = Detail(Detailplanart::Kosten, {11, 2, 0});
    ASSERT_EQ(kosten->CreateDummy(1, "Öl", {100}), 0);
    EXPECT_EQ(kosten->DeInit(), Status::Failed) << "one unit plans a row by one kind";
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("eines anderen Detailplan-Typs"));

    const std::size_t gemeldet = host.log.Texts(Severity::Warning).size();
    EXPECT_EQ(Manager().CheckAndReorg(true), 0);
    pruefeZeilen();
    // Deleting a unit's last plans would normally reset its rows. Here they have to stay
    // unchanged, and the reorganisation afterwards must not add a warning.
    ASSERT_EQ(Manager().DeletePerKSt(1), 0);
    EXPECT_FALSE(Manager().HasDetailPlanung(1));
    EXPECT_EQ(Manager().CheckAndReorg(true), 0);
    pruefeZeilen();
    EXPECT_EQ(host.log.Texts(Severity::Warning).size(), gemeldet);
}
