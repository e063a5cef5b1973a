/*
 * Checks the comparison of forecast methods and its flexible variant on the shared test company,
 * with actual values up to March 2024. The fixture sets the forecast date, then Neu builds a
 * report from a choice of rows and cost centres and initialises it. The tests read the finished
 * lines as text, group numbers or chart legends, and one sends the settings through XML into a
 * second report. When settings of a report change, Init has to run again before its lines are
 * read.
 */
#include "reports/prognosevergleich.h"

#include "betrieb.h"
#include "utilbox/graphlist.h"

using testing::ElementsAre;

namespace {

// Actual values count up to March. The sales of Fertigung are 3,300 then, with 2,900 planned up to March and
// 1,000 for April.
class Prognosemethoden : public Betrieb {
protected:
    Prognosemethoden() { EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0); }

    // ASSERT_EQ only compiles in functions that return void, so a failing Init is merely recorded
    // here and the report is still returned.
    template<class Bericht = TKostPrognoseVglReportDescr>
    Ref<Bericht> Neu(const char* zeilen, const char* stellen) {
        auto bericht = MakeRef<Bericht>(host.Kreis(), Auswertung(zeilen, stellen, nullptr).Get(),
                                        PtDate(2024, 3, 31), 0);
        EXPECT_EQ(bericht->Init(), 0);
        return bericht;
    }
    // Of its groups.
    static std::vector<std::uint32_t> Stellen(TKostFlexReportDescr& bericht) {
        std::vector<std::uint32_t> stellen;
        for (const auto& zeile : bericht.Zeilen())
            if (zeile->IsGruppenkopf()) stellen.push_back(zeile->nummer);
        return stellen;
    }
    static std::vector<PtString> Legenden(TKostFlexReportDescr& bericht) {
        TGraphList grafik;
        bericht.RefreshGraphicList(grafik, GraphTypeInfo::AsReport);
        std::vector<PtString> legenden;
        for (std::int32_t i = 0; i < grafik.GetSeriesCount(); ++i) legenden.push_back(grafik.GetLegend(i));
        return legenden;
    }
};

} // namespace

TEST_F(Prognosemethoden, StandBesideThePlanOfTheYear) {
    // For Umsatz the progress is 3300 actual plus 1000 still planned, 4300. The negative forecast
    // stretches the plan by the result so far: 3900 * 3300 / 2900 = 4438. Row 900 follows from its
    // rows, 1900 + 538 = 2438; its own 28.6% would give 2443.
    EXPECT_THAT(
        Text(*Neu("100,900", "10")),
        ElementsAre("Prognosevergleich", "",
                    ";; ; ;Plan;Planfortschr.;neg. Progn.;pos. Progn.; ;Ist-Ab;PlanFo. - Plan; ;neg. Progn.; "
                    ";pos. Progn.; ",
                    ";; ; ;'01.24-12.24;'01.24-12.24;'01.24-12.24;'01.24-12.24; ;'-03.24;'= Ist-Abw.; ;'- "
                    "Plan; ;'- Plan; ",
                    "10;Fertigung;100;Umsatz;3900;4300;4438;3900;;13,8%;400;10,3%;538;13,8%;0;0,0%",
                    "10;Fertigung;900;Rohertrag;1900;2300;2438;1900;;28,6%;400;21,1%;538;28,3%;0;0,0%"));
}

TEST_F(Prognosemethoden, IncludeTheOneThatARowIsPresetTo) {
    Ref<TKostZeile> umsatz;
    ASSERT_EQ(host.Kreis().GetZeile(umsatz.Out(), 100), 0);
    // With this preset the flexible forecast of Umsatz equals the negative one, so the last column
    // shows 4438 - 3900 = 538.
    Aendere(umsatz.As<TKostArt>(), [](TKostArt& neu) { neu.SetDefaultPrognose(Wertart::NegativePrognose); });
    const auto bericht = Neu<TKostPrognoseMixReportDescr>("100,900", "10");
    EXPECT_THAT(
        Text(*bericht),
        ElementsAre("Flexible Prognose", "",
                    ";; ; ;flex. Progn.;Plan;Planfortschr.;neg. Progn.;pos. Progn.;Trend (lin.); "
                    ";Ist-Ab;flex. Progn.",
                    ";; ; ;'01.24-12.24;'01.24-12.24;'01.24-12.24;'01.24-12.24;'01.24-12.24;'01.24-12.24; "
                    ";'-03.24;'- Plan",
                    "10;Fertigung;100;Umsatz;4438;3900;4300;4438;3900;18600;;13,8%;538",
                    "10;Fertigung;900;Rohertrag;2438;1900;2300;2438;1900;7200;;28,6%;538"));
}

// Sales has no plan.
TEST_F(Prognosemethoden, NeedAPlanToBeComparedWith) {
    EXPECT_THAT(Stellen(*Neu("100,200", "10,20,90")), ElementsAre(10, 90));
    EXPECT_THAT(Stellen(*Neu<TKostPrognoseMixReportDescr>("100,200", "10,20,90")), ElementsAre(10, 20, 90));
    const auto eine = Neu("100,200", "10,90");
    Ref<TKostStelle> vertrieb;
    ASSERT_EQ(host.Kreis().GetStelle(vertrieb.Out(), 20), 0);
    // Chosen by itself, cost centre 20 replaces the selection 10,90 and is shown even without a
    // plan. Neu has already built the lines, so a second Init must rebuild them.
    eine->SetKostenstelle(vertrieb.Get());
    ASSERT_EQ(eine->Init(), 0);
    EXPECT_THAT(Stellen(*eine), ElementsAre(20));
}

TEST_F(Prognosemethoden, AreTheSeriesOfItsChart) {
    // Only the four method columns become series; the columns of differences and percentages do
    // not.
    EXPECT_THAT(Legenden(*Neu("100", "10")),
                ElementsAre("Plan 01.24-12.24", "Planfortschr. 01.24-12.24", "neg. Progn. 01.24-12.24",
                            "pos. Progn. 01.24-12.24"));
}

TEST_F(Prognosemethoden, RememberRowsAndCostCentre) {
    Ref<TKostLayoutSchema> zeilen;
    for (const std::uint32_t nummer : {3, 7}) {
        ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Zeilen)
                      .CreateLayoutSchema(nummer, zeilen.Out()),
                  0);
        // The same reference is filled in both passes, so after the loop it holds layout 7 with
        // row 200.
        Aendere(zeilen, [&](TKostLayoutSchema& neu) { neu.AddTail({nummer == 7 ? 200u : 100u, 0, 0}); });
    }
    const auto bericht = Neu("100", "10");
    const auto gelesen = [&] {
        // Made without an evaluation, this report has to get its rows and cost centre through
        // ReadXMLData.
        auto neu = MakeRef<TKostPrognoseVglReportDescr>(host.Kreis(), nullptr, PtDate(2024, 3, 31), 0);
        EXPECT_EQ(neu->ReadXMLData(), 0);
        EXPECT_EQ(neu->Init(), 0);
        std::vector<std::uint32_t> nummern;
        for (const auto& zeile : neu->Zeilen()) nummern.push_back(zeile->nummer);
        return nummern;
    };
    // Before anything is written, the report comes up with cost centre 10 and row 100, the one in
    // layout 3.
    EXPECT_THAT(gelesen(), ElementsAre(10, 100));
    Ref<TKostStelle> werk;
    ASSERT_EQ(host.Kreis().GetStelle(werk.Out(), 90), 0);
    bericht->SetKostenstelle(werk.Get());
    bericht->SetZeilenSchema(zeilen.Get());
    ASSERT_EQ(bericht->WriteXMLData(), 0);
    EXPECT_THAT(gelesen(), ElementsAre(90, 200));
}
