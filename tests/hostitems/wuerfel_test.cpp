/*
 * Puts questions to the cells of a cost accounting cube and checks both the status and the value
 * of each answer. Small builders turn a month, an offset or an amount kind into a WerteDefinition;
 * Open loads the area of a fiscal year and hands out its interface, and Wert asks that. An open
 * interface isn't a snapshot: its date moves with its area, and changed rights, plans and rates
 * show in its next answers. Several tests therefore ask the same cell before and after a change.
 */
#include "fwcore/waehrung.h"
#include "wuerfel.h"

#include "hostitems/controlinterface.h"
#include "reports/betrieb.h"
#include "reports/liquiditaetsvorschau.h"

using testing::ElementsAre;

namespace {

// The first says that a cell is empty, as in a year that doesn't exist, the second that it can't
// be computed or may not be seen. Wert starts with -1, so the 0 expected beside them is written by
// the interface.
constexpr std::int32_t nichtsDa = TDataInterface::NichtsDa, unmoeglich = TDataInterface::Unmoeglich;

// Mode and sub mode choose the period: 0 and 4 a month, 2 and 4 the year up to a month, 1 and 0 a
// quarter, 2 and 1 a monthly average. Month 0 stands for the month the cube is on.
WerteDefinition Periode(std::int32_t modus, std::int32_t unterModus, std::int32_t monat = 0,
                        std::int32_t jahr = 0, AddWertart art = AddWertart::Ist) {
    WerteDefinition frage;
    frage.periodenModus = modus;
    frage.unterModus = unterModus;
    frage.periode = {0, monat, 0};
    frage.jahrVersatz = jahr;
    frage.wertArt = static_cast<std::int32_t>(art);
    return frage;
}
WerteDefinition Monat(std::int32_t monat, AddWertart art = AddWertart::Ist, std::int32_t jahr = 0) {
    return Periode(0, 4, monat, jahr, art);
}
WerteDefinition Laufend(std::int32_t monat, AddWertart art = AddWertart::Ist, std::int32_t jahr = 0) {
    return Periode(2, 4, monat, jahr, art);
}
// The month counts from the forecast date: with a forecast date at the end of March, 1 is April.
WerteDefinition Liquid(std::int32_t monat, std::int32_t alternative = 0) {
    WerteDefinition frage = Periode(0, 6, monat);
    frage.planIndex = alternative;
    return frage;
}
// TagVersatz in the third place turns the month into an offset, counted in units of the mode: -12
// goes back twelve months, but -4 with mode 1 goes back four quarters.
WerteDefinition Versetzt(std::int32_t versatz, std::int32_t modus = 0, std::int32_t unterModus = 4) {
    WerteDefinition frage = Periode(modus, unterModus);
    frage.periode = {0, versatz, WerteDefinition::TagVersatz};
    return frage;
}
WerteDefinition InBetrag(WerteDefinition frage, std::int32_t art) {
    frage.betragsArt = art;
    return frage;
}

using Antwort = std::pair<std::int32_t, double>;

class Kostwuerfel : public MitWuerfel<Betrieb> {
protected:
    // This makes April 2024 the first month still to come. It is an EXPECT because a fatal
    // assertion can't be used in a constructor.
    Kostwuerfel() { EXPECT_EQ(host.Project().SetPrognoseDatum(2, {2024, 3, 31}), 0); }
};

// A kst of 0 asks for all cost centres together.
struct Fall {
    const char* was;
    std::uint32_t zeile, kst;
    WerteDefinition frage;
    Antwort antwort;
};

} // namespace

TEST_F(Kostwuerfel, AnswersEachCellAsReportsShowIt) {
    Aendere(Zeile(400, TKostZeile::Kostenart), [](TKostArt& neu) { neu.SetVorzUmkehr(true); });
    Setze(10, 400, {0, 0, -300});
    Setze(10, 400, {0, 0, 5}, Wertindex::Ist, 2024, 2);
    // 133 employees in each of three months are not 399, so the running year is refused while the
    // average stays 133.
    Aendere(Zeile(500, TKostZeile::Statistik), [](TKostArt& neu) { neu.SetKumulierungsverbotJahr(true); });
    Setze(10, 500, {133, 133, 133}, Wertindex::Ist, 2024, 2);
    // Each of these two needs the other, so the cube has to notice the circle and refuse instead
    // of recursing without end.
    Kennzahl(901, "Addition(Z902,K1)");
    Kennzahl(902, "Addition(Z901,K1)");
    const auto prognose = AddWertart::NegativePrognose;
    // Account 100 has 1000, 1100 and 1200 from January to March, thus 3300 for the quarter and the
    // running year, and 1100 on average. The year before has 800 in March, and no more than that
    // in its whole first quarter. The forecast date lies in March, so April has no actual figure
    // yet, and March has no forecast any more.
    const Fall faelle[] = {
        {"what is not set comes from the cube", 100, 10, {}, {0, 1200}},
        {"also the rest of a period", 100, 10, Periode(0, 5), {0, 1200}},
        {"February", 100, 10, Monat(2), {0, 1100}},
        {"a key figure", 900, 10, {}, {0, 600}},
        {"a quantity", 300, 10, {}, {0, 8}},
        {"the running year", 100, 10, Laufend(3), {0, 3300}},
        {"the quarter", 100, 10, Periode(1, 0), {0, 3300}},
        {"a month on average", 100, 10, Periode(2, 1), {0, 1100}},
        {"the same month last year", 100, 10, Versetzt(-12), {0, 800}},
        {"the month of that year", 100, 10, Monat(3, AddWertart::Ist, -1), {0, 800}},
        {"a year that there is not", 100, 10, Monat(3, AddWertart::Ist, 1), {nichtsDa, 0}},
        {"the quarter before", 100, 10, Versetzt(-1, 1, 0), {nichtsDa, 0}},
        {"four quarters before", 100, 10, Versetzt(-4, 1, 0), {0, 800}},
        {"without cost centre all of them", 100, 0, {}, {0, 1270}},
        {"a reversed amount", 400, 10, {}, {0, 300}},
        {"but not its quantity", 400, 10, InBetrag({}, 4), {0, 5}},
        {"nothing posted", 200, 20, {}, {nichtsDa, 0}},
        {"employees", 500, 10, {}, {0, 133}},
        {"who can't be added up", 500, 10, Laufend(3), {unmoeglich, 0}},
        {"but have an average", 500, 10, Periode(2, 1), {0, 133}},
        {"a key figure in a circle", 901, 10, {}, {unmoeglich, 0}},
        {"a period that there is not", 100, 10, Periode(0, 3), {unmoeglich, 0}},
        {"a month that is still to come", 100, 10, Monat(4), {Status::Failed, 0}},
        {"its plan", 100, 10, Monat(4, AddWertart::Plan), {0, 1000}},
        {"no forecast of what is over", 100, 10, Monat(3, prognose), {nichtsDa, 0}},
        {"nor of its total", 100, 10, Laufend(3, prognose), {nichtsDa, 0}},
    };
    const auto kost = Open({2024, 3, 31});
    for (const Fall& fall : faelle)
        EXPECT_EQ(Wert(kost, fall.zeile, fall.kst, fall.frage), fall.antwort) << fall.was;
    // The last argument says whose cells are meant: 4, the default, are the rows of KOST 1, and 5
    // those of KOST 2.
    EXPECT_EQ(Wert(kost, 100, 10, {}, 2), Antwort(Status::Failed, 0)) << "an account";
    EXPECT_EQ(Wert(kost, 100, 10, {}, 5), Antwort(nichtsDa, 0)) << "of KOST 2, with its row";

    // Made without an area of the cube, the interface takes its month from the date given, hence
    // February's 1100. Sub mode 5, which the cube answered above, is refused here.
    const Ref<TDataInterface> ohneWuerfel = MakeRef<TControlInterface>(host.Kreis(), PtDate(2024, 2, 29));
    EXPECT_EQ(Wert(ohneWuerfel, 100, 10, Periode(0, 4)), Antwort(0, 1100));
    EXPECT_EQ(Wert(ohneWuerfel, 100, 10, Periode(0, 5)), Antwort(unmoeglich, 0));
}

TEST_F(Kostwuerfel, AnAreaHasWhoWasOpenThen) {
    Aendere(Stelle(50), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 3, 1}); });
    // Centre 60 is a range that holds nothing but centre 50, so its answers show whether 50 still
    // counts.
    Aendere(Stelle(60), [](TKostStelle& offene) {
        offene.SetBereich(true);
        offene.SetTraegerFkt(6);
        offene.SetIntervall(true);
        offene.SetIntervalle({{50, 50}});
    });
    Setze(50, 100, {0, 700, 30});
    const auto kost = Open({2024, 3, 31});
    // The month asked for decides, not the date of the area: 50 is closed from 1 March, so its 700
    // of February count and its 30 of March don't.
    EXPECT_EQ(Wert(kost, 100, 60, Monat(2)), Antwort(0, 700));
    EXPECT_EQ(Wert(kost, 100, 60, Monat(3)), Antwort(nichtsDa, 0));
}

// The forecast date is the last month of the year, whose total is what was reached.
TEST_F(Kostwuerfel, AFinishedYearHasAForecast) {
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2024, 12, 31}), 0);
    const auto kost = Open({2024, 12, 31});
    // 3300 is 1000 + 1100 + 1200 from January to March. Only the total up to December is answered
    // like this; up to November, a running year that is over has no forecast.
    for (const auto art : {AddWertart::NegativePrognose, AddWertart::PositivePrognose,
                           AddWertart::NegativePrognoseIsoliert, AddWertart::Planfortschreibung})
        EXPECT_EQ(Wert(kost, 100, 10, Laufend(12, art)), Antwort(0, 3300)) << static_cast<int>(art);
    EXPECT_EQ(Wert(kost, 100, 10, Laufend(11, AddWertart::NegativePrognose)), Antwort(nichtsDa, 0));
}

TEST_F(Kostwuerfel, AnOffsetCrossesTheYear) {
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2024, 12, 31}), 0);
    const auto kost = Open({2023, 11, 30});
    EXPECT_EQ(Wert(kost, 100, 10, Versetzt(3)), Antwort(0, 1100)) << "February, not December";
    // This is more than a comparison. Opening December loads the same area of 2023 again and moves
    // its date, also for the interface opened before, so three months on is now March with 1200.
    EXPECT_EQ(Open({2023, 12, 31})->bereich, kost->bereich);
    EXPECT_EQ(Wert(kost, 100, 10, Versetzt(3)), Antwort(0, 1200)) << "it moves with the cube";
    // 2024 is an area of its own. kost stays on December 2023 and finds January's 1000 one month
    // on, while spaeter starts from January and finds February's 1100.
    const auto spaeter = Open({2024, 1, 31});
    EXPECT_EQ(Wert(kost, 100, 10, Versetzt(1)), Antwort(0, 1000)) << "another area moves nobody else";
    EXPECT_EQ(Wert(spaeter, 100, 10, Versetzt(1)), Antwort(0, 1100));
}

TEST_F(Kostwuerfel, AnAreaKeepsItsYearWhenOthersComeBeforeIt) {
    const auto kost = Open({2024, 3, 31});
    // The new year goes in front of the others, so an area that remembered its year by position
    // would now answer 800, the figure of 2023.
    ASSERT_EQ(host.Project().CreateWj({2022, 1, 1}, {2022, 12, 31}, nullptr, 0, 0, true), 0);
    EXPECT_EQ(Wert(Open({2023, 3, 31}), 100, 10, {}), Antwort(0, 800));
    EXPECT_EQ(Wert(kost, 100, 10, {}), Antwort(0, 1200));
}

namespace {

class Kurzjahr : public MitWuerfel<Berichtstest> {
protected:
    // The first year has only eight months, the second runs from September 2023 to August 2024.
    // Amounts are listed from the start of the fiscal year, so the four times 1000 lie in
    // September to December 2023.
    Kurzjahr()
        : MitWuerfel<Berichtstest>(
              Wirtschaftsjahre{{{2023, 1, 1}, {2023, 8, 31}}, {{2023, 9, 1}, {2024, 8, 31}}}) {
        EXPECT_EQ(host.Project().SetPrognoseDatum(2, {2024, 8, 31}), 0);
        Kostenarten({100});
        Stelle(10);
        Setze(10, 100, {1, 2, 3, 4, 5, 6, 7, 8}, Wertindex::Ist, 2023);
        Setze(10, 100, {1000, 1000, 1000, 1000}, Wertindex::Ist, 2024);
    }
};

} // namespace

TEST_F(Kurzjahr, HasNoMonthsOfTheNextOne) {
    // Sums and averages stop at August: 1 to 8 make 36, and the average is 36 / 8 = 4.5, not 36 /
    // 12. The last quarter has just July and August, 7 + 8 = 15. A month or quarter named beyond
    // the end is empty, whereas an offset goes on into the next year. Month 13 answers with the
    // last month, 8.
    const Fall faelle[] = {
        {"its sum", 100, 10, Laufend(12), {0, 36}},
        {"all since the beginning", 100, 10, Periode(2, 0, 12), {0, 36}},
        {"its average", 100, 10, Periode(2, 1, 12), {0, 4.5}},
        {"a month behind it", 100, 10, Monat(9), {nichtsDa, 0}},
        {"closing entries lie in the last one", 100, 10, Monat(13), {0, 8}},
        {"the last quarter", 100, 10, Periode(1, 0, 9), {0, 15}},
        {"a quarter behind it", 100, 10, Periode(1, 0, 12), {nichtsDa, 0}},
        {"the year behind", 100, 10, Laufend(12, AddWertart::Ist, 1), {0, 4000}},
        {"the month behind August", 100, 10, Versetzt(1), {0, 1000}},
        {"the quarter behind", 100, 10, Versetzt(1, 1, 0), {0, 3000}},
    };
    const auto kost = Open({2023, 8, 31});
    for (const Fall& fall : faelle)
        EXPECT_EQ(Wert(kost, fall.zeile, fall.kst, fall.frage), fall.antwort) << fall.was;
    EXPECT_EQ(Wert(Open({2023, 13, 0}), 100, 10, {}), Antwort(0, 8)) << "a cube on its closing entries";
    const auto spaeter = Open({2023, 9, 30});
    EXPECT_EQ(Wert(spaeter, 100, 10, Versetzt(-1, 1, 0)), Antwort(0, 15)) << "two months are a quarter, too";
}

TEST_F(Kostwuerfel, CountsAmountsInTheCurrencyOfTheArea) {
    const Key dollar(840);
    // The client's accounting year gives the area its currency, here dollars, for which there is
    // no rate yet. Amounts are refused until there is one, quantities are not.
    host.fibu.stamm[host.Mandant().GetMandantNr()].jahre = {{{2024, 1, 1}, {2024, 12, 31}, dollar}};
    host.fibu.jahre[{host.Mandant().GetMandantNr(), {2024, 1, 1}}] = {};
    Kennzahl(910, "Division(Z200,Z100)");
    const auto kost = Open({2024, 3, 31});
    EXPECT_EQ(Wert(kost, 100, 10, {}), Antwort(unmoeglich, 0)) << "no rate, no value";
    EXPECT_EQ(Wert(kost, 300, 10, {}), Antwort(0, 8));
    EXPECT_EQ(Wert(kost, 100'000'011, 0, Liquid(1)), Antwort(unmoeglich, 0));

    host.kurse.tabelle = {{{dollar, "$", "USD"}}, {{dollar, KursArt::Aktuell, {2024, 1, 1}, 1.5}}};
    Ref<TWaehrung> waehrung;
    // Rates are cached in each currency, and cells were already asked for without one. If the
    // caches stayed, the new table could go unnoticed.
    for (const Key& haus : {Key(1), dollar})
        if (host.Manager().GetWaehrung(haus, waehrung.Out()).Ok()) waehrung->ClearKursCache();
    // At a rate of 1.5, 1200 becomes 1800 and the planned 500 become 750. In a quotient the rate
    // cancels out: 600 / 1200 is 0.5 in either currency.
    EXPECT_EQ(Wert(kost, 100, 10, {}), Antwort(0, 1800));
    EXPECT_EQ(Wert(kost, 300, 10, {}), Antwort(0, 8)) << "hours are hours everywhere";
    EXPECT_EQ(Wert(kost, 910, 10, {}), Antwort(0, 0.5)) << "and so are shares";
    EXPECT_EQ(Wert(kost, 200, 0, Liquid(1)), Antwort(0, 750)) << "500 in April";

    EXPECT_EQ(EditObject(host.Kreis(), [&] { (void)host.Kreis().SetWaehrungsSL(dollar.Value()); }), 0);
    // Index 1 is KOST 2, though the currency was set on KOST 1.
    const auto kost2 = MakeRef<TControlInterface>(*host.Project().GetKostKreis(1), PtDate(2024, 3, 31));
    EXPECT_EQ(kost2->waehrung, dollar) << "what KOST 1 has counts for both";
}

TEST_F(Kostwuerfel, StandsOnItsMonthInBothAccountings) {
    const std::uint32_t mandant = host.Mandant().GetMandantNr();
    // March is the ninth month of a year that starts in July, but the third of the cost accounting
    // year. Month 0 has to follow the latter, which gives 1000 + 1100 + 1200 for the running year.
    host.fibu.stamm[mandant].jahre = {{{2023, 7, 1}, {2024, 6, 30}, Key()}};
    host.fibu.jahre[{mandant, {2023, 7, 1}}] = {};
    const auto kost = Open({2024, 3, 31});
    EXPECT_EQ(Wert(kost, 100, 10, {}), Antwort(0, 1200)) << "March, the ninth month of the other year";
    EXPECT_EQ(Wert(kost, 100, 10, Laufend(0)), Antwort(0, 3300));
    // The other way to ask: definitions are set first and then answered together for a cell, in a
    // vector that already has a place for each of them.
    std::vector<TDataInterface::Antwort> werte(1);
    kost->SetDefinitionen({Monat(0)});
    kost->GetWerte({4, {}, 100, 10}, werte);
    EXPECT_EQ(werte[0].wert, 1200);
}

TEST_F(Kostwuerfel, EachViewHasItsOwnLiquidityPreview) {
    Alternativplan vorsicht;
    ASSERT_EQ(host.Project().CreateSimulation(vorsicht, 3), 0);
    Setze(10, 200, {0, 0, 0, 750}, Wertindex::OfAlternative(3));
    // Two interfaces on the same area and month. The view is changed on one of them only, whose
    // trend gives 700 for April where the plan gives 500.
    const auto plan = Open({2024, 3, 31}), trend = Open({2024, 3, 31});
    trend.As<TControlInterface>()->SetLiquidansicht([](TKostLiquidReportDescr& bericht) {
        bericht.SetPrognose(Wertart::LinearerTrend, false);
        bericht.SetAnzahlWertSpalten(2);
    });
    EXPECT_EQ(Wert(plan, 200, 0, Liquid(1)), Antwort(0, 500));
    EXPECT_EQ(Wert(trend, 200, 0, Liquid(1)), Antwort(0, 700));
    EXPECT_EQ(Wert(plan, 200, 0, Liquid(1)), Antwort(0, 500)) << "the other one doesn't change it";
    EXPECT_EQ(Wert(plan, 200, 0, Liquid(1, 3)), Antwort(0, 750)) << "an alternative";
    // The own plan is asked for once more, because a preview computed for alternative 3 must not
    // be taken for that of 0.
    EXPECT_EQ(Wert(plan, 200, 0, Liquid(1)), Antwort(0, 500));
    EXPECT_EQ(Wert(plan, 200, 0, Liquid(13)), Antwort(nichtsDa, 0)) << "no such month";
    // This view was cut to two value columns, so it has no third month.
    EXPECT_EQ(Wert(trend, 200, 0, Liquid(3)), Antwort(nichtsDa, 0));
    EXPECT_EQ(Wert(plan, 4711, 0, Liquid(1)), Antwort(nichtsDa, 0)) << "no such line";
    EXPECT_EQ(Wert(plan, 200, 0, Liquid(1), 5), Antwort(nichtsDa, 0)) << "a row of KOST 2";
    Setze(10, 200, {0, 0, 0, 900}, Wertindex::Plan);
    EXPECT_EQ(Wert(plan, 200, 0, Liquid(1)), Antwort(0, 900)) << "what was planned since";
    // Month 1 would now be January 2025, for which the fixture has no fiscal year.
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2024, 12, 31}), 0);
    EXPECT_EQ(Wert(plan, 200, 0, Liquid(1)), Antwort(unmoeglich, 0)) << "there is no year behind";
}

TEST_F(Kostwuerfel, ShowsNothingWithoutTheRights) {
    Alternativplan vorsicht;
    ASSERT_EQ(host.Project().CreateSimulation(vorsicht, 3), 0);
    host.users.LogIn("Berta");
    // A right is granted only after Open has failed without it. Each pass thus has just the rights
    // listed before its own, which shows that no three of them suffice in this order.
    for (const char* const recht :
         {"Controlling", "Controlling/Kuvestra", "Controlling/Berechtigung für alle Kostenstellen",
          "KOST/Berechtigung für alle Kostenstellen"}) {
        EXPECT_FALSE(Open({2024, 3, 31})) << "without " << recht;
        host.users.Grant("Berta", recht);
    }
    const auto kost = Open({2024, 3, 31});
    ASSERT_TRUE(kost);
    EXPECT_EQ(Wert(kost, 100, 10, {}), Antwort(0, 1200));
    WerteDefinition alternative = Monat(3, AddWertart::Plan);
    alternative.planIndex = 3;
    // Alternatives need a further right, for quantities as well as amounts. The interface stays
    // open across the grant and answers the same question afterwards.
    EXPECT_EQ(Wert(kost, 100, 10, alternative), Antwort(unmoeglich, 0));
    EXPECT_EQ(Wert(kost, 300, 10, alternative), Antwort(unmoeglich, 0));
    host.users.Grant("Berta", "Controlling/Planung | Alternativpläne anzeigen");
    EXPECT_EQ(Wert(kost, 100, 10, alternative), Antwort(0, 1000));

    PtString text;
    // This row belongs to financial accounting and needs that right for its name as well as its
    // amounts; a refused name comes back empty.
    const TIdentifikation einnahmen{4, {}, 100'000'011};
    EXPECT_EQ(Wert(kost, 100'000'011, 0, Liquid(1)), Antwort(unmoeglich, 0));
    EXPECT_NE(kost->GetTextValue(einnahmen, text, TDataInterface::TextSpaltenDefinition::Bezeichnung), 0);
    EXPECT_EQ(text, "");
    host.users.Grant("Berta", "FIBU");
    EXPECT_EQ(Wert(kost, 100'000'012, 0, Liquid(1)), Antwort(0, 1500));
    EXPECT_EQ(kost->GetTextValue(einnahmen, text, TDataInterface::TextSpaltenDefinition::Bezeichnung), 0);
    EXPECT_EQ(text, "Summe Planeinnahmen");

    // Berta asks first, so the preview of alternative 3 has been computed when Carla comes. She
    // lacks the right to alternatives and must not get it from there.
    EXPECT_EQ(Wert(kost, 200, 0, Liquid(1, 3)).first, 0);
    host.users.LogIn("Carla");
    host.users.Grant("Carla", "FIBU");
    EXPECT_EQ(Wert(kost, 200, 0, Liquid(1, 3)), Antwort(unmoeglich, 0)) << "though it is computed";
}

TEST_F(Kostwuerfel, WalksRowsAndCostCentres) {
    const auto kost = Open({2024, 3, 31});
    // The member pointer chooses whether row or cost centre numbers are collected.
    const auto nummern = [](const std::vector<TIdentifikation>& zellen, KontoNummer TIdentifikation::*was) {
        std::vector<std::uint32_t> gefunden;
        for (const TIdentifikation& zelle : zellen) gefunden.push_back((zelle.*was).ToUInt32());
        return gefunden;
    };
    std::vector<TIdentifikation> zellen;
    // What the cell leaves open is listed: without a row the rows, with a row its cost centres.
    // With both given nothing is left to list, and the call fails.
    EXPECT_EQ(kost->GetIdentList({4}, zellen), 0);
    EXPECT_THAT(nummern(zellen, &TIdentifikation::zeile), ElementsAre(100, 200, 300, 900));
    EXPECT_EQ(kost->GetIdentList({4, {}, 100}, zellen), 0);
    EXPECT_THAT(nummern(zellen, &TIdentifikation::kst), ElementsAre(10, 20, 90));
    EXPECT_NE(kost->GetIdentList({4, {}, 100, 10}, zellen), 0);
    // The bounds are included but need not exist, as 150 and 15 show. With the same cost centre at
    // both ends the rows are walked, with different ones the cost centres.
    EXPECT_EQ(kost->GetIdentListFromTo({4, {}, 150, 10}, {4, {}, 300, 10}, zellen), 0);
    EXPECT_THAT(nummern(zellen, &TIdentifikation::zeile), ElementsAre(200, 300));
    EXPECT_THAT(nummern(zellen, &TIdentifikation::kst), ElementsAre(10, 10));
    EXPECT_EQ(kost->GetIdentListFromTo({4, {}, 100, 15}, {4, {}, 300, 90}, zellen), 0);
    EXPECT_THAT(nummern(zellen, &TIdentifikation::kst), ElementsAre(20, 90));

    // GetFirst goes one level down, first to row 100, later from row 200 to its centre 10, and
    // fails below that. GetNext stays on its level.
    TIdentifikation zelle{4};
    EXPECT_EQ(kost->GetFirst(zelle), 0);
    EXPECT_EQ(kost->GetNext(zelle), 0);
    EXPECT_EQ(zelle.zeile, KontoNummer(200));
    EXPECT_EQ(kost->GetFirst(zelle), 0);
    EXPECT_EQ(zelle.kst, KontoNummer(10));
    EXPECT_NE(kost->GetFirst(zelle), 0);
    // Without a row, the cost centres themselves are walked. 90 is the last; the failed step
    // leaves the cell there, so GetPrev arrives at 20.
    zelle = {4, {}, {}, 90};
    EXPECT_NE(kost->GetNext(zelle), 0);
    EXPECT_EQ(kost->GetPrev(zelle), 0);
    EXPECT_EQ(zelle.kst, KontoNummer(20));

    using Spalte = TDataInterface::TextSpaltenDefinition;
    // If a cell has both numbers, Bezeichnung names the row and Kostenstelle the cost centre.
    // Without a row, Bezeichnung names the cost centre.
    const struct {
        TIdentifikation zelle;
        Spalte spalte;
        const char* text;
    } texte[] = {
        {{4, {}, 100, 10}, Spalte::Bezeichnung, "Umsatz"},
        {{4, {}, 100, 10}, Spalte::Kostenstelle, "Fertigung"},
        {{4, {}, {}, 10}, Spalte::Bezeichnung, "Fertigung"},
        {{4, {}, 100, 10}, Spalte::Nummer, "100"},
        {{4, {}, 100, 10}, Spalte::Art, "Konto"},
        {{4, {}, 100'000'039}, Spalte::Zeilenart, "Summe"},
        {{4, {}, 100'000'040}, Spalte::Zeilenart, "Endsumme"},
        {{4, {}, 100'000'050}, Spalte::Zeilenart, "Konto"},
        {{4, {}, 100'000'070}, Spalte::Zeilenart, "Endsumme"},
    };
    for (const auto& fall : texte) {
        PtString text;
        EXPECT_EQ(kost->GetTextValue(fall.zelle, text, fall.spalte), 0) << fall.text;
        EXPECT_EQ(text, fall.text);
    }
    PtString text;
    EXPECT_EQ(kost->GetTextValue({4, {}, 4711}, text, Spalte::Bezeichnung), Status::NotFound);
    EXPECT_EQ(kost->GetTextValue({5, {}, 100}, text, Spalte::Bezeichnung), Status::NotFound);
}
