/*
 * Checks the variance report TKostMonateReportDescr by comparing its rows, marks, titles and
 * columns with expected text. Tests of Abweichungen take a report from Analyse, change its
 * settings, call Init to build the rows, and read them with Geprueft, Namen or Titel. A checked
 * row reads as number, state, values: state 1 is close to the plan, 2 and 3 are bad by the first
 * and second percentage, 4 and 5 are good by as much, and 0 is not judged. A value with ! or !! is
 * marked for the first or second percentage. The fixtures at the end run the same report in
 * unusual fiscal years.
 */
#include "reports/abweichungsanalyse.h"

#include "betrieb.h"
#include "fwcore/xmltree.h"

using testing::ElementsAre;

namespace {

// The forecast date is in March.
class Abweichungen : public Betrieb {
protected:
    // Expected rows run from January to March because of this date, although Analyse dates its
    // reports 31 January.
    Abweichungen() { EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0); }

    // The report comes back without rows. Callers change its settings first and then call Init
    // themselves, since its result is part of what they test.
    Ref<TKostMonateReportDescr> Analyse(const char* zeilen, const char* stellen) {
        return MakeRef<TKostMonateReportDescr>(host.Kreis(), Auswertung(zeilen, stellen, nullptr).Get(),
                                               PtDate(2024, 1, 31), 0);
    }
    // Of its lines.
    static std::vector<PtString> Namen(TKostMonateReportDescr& bericht) {
        // Headings, comments and blank lines count as lines too, so a comparison also shows their
        // order and where one is missing.
        std::vector<PtString> namen;
        for (const auto& zeile : bericht.Zeilen()) namen.push_back(zeile->GetBezeichnung());
        return namen;
    }
    // The first entry names the report and its cost centre, the second holds the thresholds and
    // what kind of values is shown.
    static std::vector<PtString> Titel(TKostMonateReportDescr& bericht) {
        std::vector<PtString> titel(2);
        EXPECT_EQ(bericht.GetUeberschrift(titel[0]), 0);
        EXPECT_EQ(bericht.GetUeberschrift1(titel[1]), 0);
        return titel;
    }
    Ref<TKostStelle> GetStelle(std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), nummer), 0);
        return stelle;
    }
};

// A company that began in September 2023, and had a year of four months.
class AbweichungenImKurzenJahr : public Berichtstest {
protected:
    AbweichungenImKurzenJahr()
        : Berichtstest(Wirtschaftsjahre{{{2023, 9, 1}, {2023, 12, 31}}, GanzesJahr({2024, 1, 1})}) {}
};

// Without a fiscal year there is no period that a report could show.
class AbweichungenOhneJahr : public Berichtstest {
protected:
    AbweichungenOhneJahr()
        : Berichtstest(Wirtschaftsjahre{}) {}
};

// Fiscal years begin in July here, so the first month column is July and not January.
class AbweichungenAbJuli : public Berichtstest {
protected:
    AbweichungenAbJuli()
        : Berichtstest(7) {}
};

} // namespace

TEST_F(Abweichungen, MarkWhatIsTooFarFromThePlan) {
    Kostenarten({400});
    // An example: 1,050 against 1,000 is 5 % over, between 2 and 8, hence state 2; but with a
    // smallest amount of 100 the difference of 50 is too little, and the state is 1. The total
    // decides first: 800 and 1,200 around a plan of 1,000 even out, so March has no mark although
    // it is 20 % over. With 900 in place of 800 the total is 3.3 % over, and then March gets its
    // !!.
    const struct {
        Monate ist, plan;
        double erste, zweite, mindestbetrag;
        const char* zeile;
    } faelle[] = {
        {{1050}, {1000}, 2, 8, 100, "400 1 1050 1050 0 0"},
        {{1050}, {1000}, 2, 8, 10, "400 2 !1050 !1050 0 0"},
        {{1100}, {1000}, 2, 8, 10, "400 3 !!1100 !!1100 0 0"},
        {{950}, {1000}, 2, 8, 10, "400 4 950 950 0 0"},
        {{900}, {1000}, 2, 8, 10, "400 5 900 900 0 0"},
        {{500}, {}, 2, 8, 10, "400 3 !!500 !!500 0 0"},
        {{-500}, {}, 2, 8, 10, "400 5 -500 -500 0 0"},
        // Some months are too high, and others make up for it.
        {{1000, 900, 1200}, {1000, 1000, 1000}, 2, 8, 10, "400 2 !3100 1000 900 !!1200"},
        {{1000, 800, 1200}, {1000, 1000, 1000}, 2, 8, 10, "400 1 3000 1000 800 1200"},
        // Without one of the percentages the other one counts.
        {{1050}, {1000}, 0, 8, 10, "400 1 1050 1050 0 0"},
        {{1100}, {1000}, 0, 8, 10, "400 3 !!1100 !!1100 0 0"},
        {{1100}, {1000}, 2, 0, 10, "400 2 !1100 !1100 0 0"},
        {{500}, {}, 2, 0, 10, "400 2 !500 !500 0 0"},
        {{1100}, {1000}, 0, 0, 10, "400 1 1100 1100 0 0"},
        // To a computer, 1,100.10 is a little less than 100 above 1,000.10, and 81.60 less than 2 % above 80.
        {{1100.10}, {1000.10}, 2, 8, 100, "400 3 !!1100 !!1100 0 0"},
        {{81.60}, {80}, 2, 8, 0, "400 2 !82 !82 0 0"},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.zeile);
        // Both sets of values are zeroed first, as a case may give one month or no plan at all,
        // and what the case before it left in the other months would count.
        Setze(10, 400, {0, 0, 0});
        Setze(10, 400, {0, 0, 0}, Wertindex::Plan);
        Setze(10, 400, fall.ist);
        Setze(10, 400, fall.plan, Wertindex::Plan);
        // A new report for each case, so that no threshold is left from the one before. The result
        // of SetSchwellen is dropped below because it is Failed when nothing changes, as with
        // values that are already set.
        const auto bericht = Analyse("400", "10");
        (void)bericht->SetSchwellen(fall.erste, fall.zweite, fall.mindestbetrag);
        ASSERT_EQ(bericht->Init(), 0);
        EXPECT_THAT(Geprueft(*bericht), ElementsAre(fall.zeile));
    }
}

// A gross profit of 1,800 in place of 1,400 is bad only for those who say so.
TEST_F(Abweichungen, AreGoodOrBadAsKeyFiguresSay) {
    const std::pair<std::int32_t, const char*> faelle[] = {
        {0, "900 0 1800 600 600 600"}, {1, "900 3 !!1800 !!600 !!600 !!600"}, {-1, "900 5 1800 600 600 600"}};
    Ref<TKostZeile> rohertrag;
    ASSERT_EQ(host.Kreis().GetZeile(rohertrag.Out(), 900), 0);
    // The plan is exceeded by 400 of 1,400, or 28.6 %, which is beyond both percentages. With 1
    // that is bad (state 3), with -1 good (state 5, no marks), and with 0 it is not judged.
    for (const auto& [warnung, zeile] : faelle) {
        Aendere(rohertrag.As<TKostKennZahl>(), [&](TKostKennZahl& neu) { (void)neu.SetWarnState(warnung); });
        const auto bericht = Analyse("900", "10");
        ASSERT_EQ(bericht->Init(), 0);
        EXPECT_THAT(Geprueft(*bericht), ElementsAre(zeile));
        // Fetching the line again with true works it out anew, which must lead to the same state
        // and marks and not add to them.
        Ref<TKostFlexReportLine> nochmal;
        ASSERT_EQ(bericht->GetLineAt(nochmal.Out(), 1, true), 0);
        EXPECT_THAT(Geprueft(*bericht), ElementsAre(zeile));
    }
    // More revenue than planned is no reason to warn.
    Ref<TKostZeile> umsatz;
    ASSERT_EQ(host.Kreis().GetZeile(umsatz.Out(), 100), 0);
    const auto erloese = Analyse("100", "10");
    // The order matters: the second round leaves the row as one that is not revenue, and the
    // report after the loop relies on it to begin with state 3.
    for (const auto& [erloes, zeile] : {std::pair(true, "100 5 3300 1000 1100 1200"),
                                        std::pair(false, "100 3 !!3300 !!1000 !!1100 !!1200")}) {
        Aendere(umsatz.As<TKostArt>(), [&](TKostArt& neu) { neu.SetErloes(erloes); });
        ASSERT_EQ(erloese->Init(), 0);
        EXPECT_THAT(Geprueft(*erloese), ElementsAre(zeile));
    }
    // What is booked in the meantime counts, and takes back marks, too.
    const auto bericht = Analyse("100", "10");
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Geprueft(*bericht), ElementsAre("100 3 !!3300 !!1000 !!1100 !!1200"));
    // These are the very amounts of the plan, 2,900 in all. The report isn't initialised again:
    // only fetching the line brings in the new values and clears the marks.
    Setze(10, 100, {900, 1000, 1000});
    Ref<TKostFlexReportLine> zeile;
    ASSERT_EQ(bericht->GetLineAt(zeile.Out(), 1, true), 0);
    EXPECT_THAT(Geprueft(*bericht), ElementsAre("100 1 2900 900 1000 1000"));
}

TEST_F(Abweichungen, FollowThePlanAlternativeOfTheReport) {
    Alternativplan ausbau;
    ausbau.name = "Ausbau";
    ASSERT_EQ(host.Project().CreateSimulation(ausbau, 1), 0);
    // The alternative adds up to 3,300, just as the actual values do, so the state is 1. Against
    // the plan's own 2,900 it would be 3. January is 1,000 against 900 but stays unmarked, since
    // the total is in order.
    Setze(10, 100, {900, 1000, 1400}, Wertindex::OfAlternative(1));
    const auto bericht = Analyse("100,200", "10");
    bericht->SetSimulation(1);
    ASSERT_EQ(bericht->Init(), 0);
    // Row 200 was given nothing in the alternative and is still judged as close to its plan;
    // measured against no plan at all it would have state 3.
    EXPECT_THAT(Geprueft(*bericht), ElementsAre("100 1 3300 1000 1100 1200", "200 1 1500 400 500 600"));
    // Who may not see it learns nothing from marks, either.
    host.users.LogIn("Berta");
    // She is granted all cost centres but not the alternatives. Her rows keep their actual values
    // and fall back to state 0, so that not even the state tells how the alternative compares.
    host.users.Grant("Berta", "KOST/Berechtigung für alle Kostenstellen");
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Geprueft(*bericht), ElementsAre("100 0 3300 1000 1100 1200", "200 0 1500 400 500 600"));
}

// The smallest amount is one of the unit's currency.
TEST_F(Abweichungen, AreTheSameInEveryCurrency) {
    const auto bericht = Analyse("100", "10");
    // The factor halves what is shown, 3,300 becoming 1,650, while the state and the marks are
    // those of the report without a currency.
    bericht->SetWaehrung(Key{2}, 0.5);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Geprueft(*bericht), ElementsAre("100 3 !!1650 !!500 !!550 !!600"));
}

TEST_F(Abweichungen, LeaveOutCostCentresWithoutValues) {
    Benenne(Stelle(15), "Baustelle");
    // Both get a comment, but only 10 has values. If 15 were not left out, its name and a second
    // "Halle 2" would turn up in the list.
    for (const std::int32_t nummer : {10, 15})
        Aendere(GetStelle(nummer), [](TKostStelle& stelle) { EXPECT_EQ(stelle.SetKommentar("Halle 2"), 0); });
    ASSERT_EQ(host.Kreis().SetPrintKStMemo(true), 0);
    const auto bericht = Analyse("100", "10,15,20");
    ASSERT_EQ(bericht->Init(), 0);
    // The comment follows the name of its cost centre, and an empty line parts one cost centre
    // from the next. 20 has no comment and therefore no line for one.
    EXPECT_THAT(Namen(*bericht), ElementsAre("Fertigung", "Halle 2", "Umsatz", "", "Vertrieb", "Umsatz"));

    // Who asks for one gets it.
    const auto eine = Analyse("100", "10");
    // The chosen cost centre takes the place of the evaluation's selection, which names only 10,
    // and is shown even though it has no values.
    eine->SetKostenstelle(GetStelle(15).Get());
    ASSERT_EQ(eine->Init(), 0);
    EXPECT_THAT(Namen(*eine), ElementsAre("Baustelle", "Halle 2", "Umsatz"));
    EXPECT_THAT(Titel(*eine), ElementsAre("Abweichungsanalyse 15 Baustelle", "(Grenzwerte: 2,00% / 8,00%)"));
}

// Nothing was booked where the plan has something: that is no empty line.
TEST_F(Abweichungen, KeepRowsThatHaveOnlyAPlan) {
    Kostenarten({400, 500});
    Setze(10, 400, {1000}, Wertindex::Plan);
    const auto bericht = Analyse("400,500", "10");
    bericht->SetNoEmptyLines(true);
    ASSERT_EQ(bericht->Init(), 0);
    // Both rows remain in the report, and only their marks tell them apart: 400 has none, because
    // its plan of 1,000 counts as content, while 500 has neither value and gets the "-". State 5
    // is 0 against 1,000, or 100 % below.
    EXPECT_THAT(Geprueft(*bericht), ElementsAre("400 5 0 0 0 0", "500 1 0 0 0 0"));
    EXPECT_THAT(Marken(*bericht), ElementsAre("G", "", "-"));
}

TEST_F(Abweichungen, RememberWhatTheyShowedLast) {
    Ref<TKostLayoutSchema> zeilen;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Zeilen).CreateLayoutSchema(7, zeilen.Out()),
              0);
    // The scheme asks for row 200 while the evaluation has row 100, so a report that shows
    // "Material" must have read the scheme.
    Aendere(zeilen, [](TKostLayoutSchema& neu) { neu.AddTail({200, 0, 0}); });
    const auto bericht = Analyse("100", "10");
    bericht->SetZeilenSchema(zeilen.Get());
    bericht->SetKostenstelle(GetStelle(20).Get());
    bericht->SetIndividualUeberschrift("Budgetkontrolle");
    EXPECT_EQ(bericht->SetSchwellen(2.5, 10, 0.5), 0);
    // The second call changes nothing and says so by failing. The reports read back below use this
    // to show that their thresholds are already these three values.
    EXPECT_EQ(bericht->SetSchwellen(2.5, 10, 0.5), Status::Failed);
    ASSERT_EQ(bericht->WriteXMLData(), 0);

    // Each call makes a new report without an evaluation, so whatever it shows comes from the
    // stored data. It reads for the user who is logged in at that moment.
    const auto gelesen = [&] {
        auto neu = MakeRef<TKostMonateReportDescr>(host.Kreis(), nullptr, PtDate(2024, 1, 31), 0);
        EXPECT_EQ(neu->ReadXMLData(), 0);
        EXPECT_EQ(neu->SetSchwellen(2.5, 10, 0.5), Status::Failed);
        EXPECT_EQ(neu->Init(), 0);
        return neu;
    };
    EXPECT_THAT(Titel(*gelesen()),
                ElementsAre("Budgetkontrolle 20 Vertrieb", "(Grenzwerte: 2,50% / 10,00%)"));
    EXPECT_THAT(Namen(*gelesen()), ElementsAre("Vertrieb", "Material"));
    // She may not see the stored cost centre 20. Her report opens with one that she may see, but
    // keeps the stored row scheme.
    LogInBerta({10});
    EXPECT_THAT(Namen(*gelesen()), ElementsAre("Fertigung", "Material"));
}

TEST_F(Abweichungen, ShowNoCostCentreThatTheirUserMayNotSee) {
    const Ref<TKostStelle> vertrieb = GetStelle(20);
    LogInBerta({10});
    // In a selection the hidden cost centres are passed over without an error. One that is chosen
    // by itself makes Init fail, further down.
    const auto bericht = Analyse("100", "10,20,90");
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Namen(*bericht), ElementsAre("Fertigung", "Umsatz"));
    bericht->SetKostenstelle(vertrieb.Get());
    EXPECT_EQ(bericht->Init(), Status::Failed);
    // The rows of the first, successful Init must be gone, or a failed report would still show
    // them.
    EXPECT_EQ(bericht->GetRowCount(), 0);
}

TEST_F(Abweichungen, TitleWorkbooksAfterTheirOnlyCostCentre) {
    const TemporaryFolder ordner;
    // The titles are the arguments of the second command sent to Excel. The list is cleared first,
    // because otherwise the index 1 would find the export before this one.
    const auto titel = [&](TKostMonateReportDescr& bericht) {
        host.excel.commands.clear();
        EXPECT_EQ(bericht.Init(), 0);
        EXPECT_EQ(bericht.DoExcelExport(0, (ordner.Folder() / "bericht.xlsx").Text()), 0);
        return host.excel.commands.at(1).arguments;
    };
    const auto bericht = Analyse("100", "10,20");
    const std::string grenzwerte = "(Grenzwerte: 2,00% / 8,00%)";
    // With two cost centres to show, the title names neither; number and name appear once a single
    // one is chosen.
    EXPECT_THAT(titel(*bericht), ElementsAre("Abweichungsanalyse", grenzwerte, ""));
    bericht->SetKostenstelle(GetStelle(20).Get());
    EXPECT_THAT(titel(*bericht), ElementsAre("Abweichungsanalyse 20 Vertrieb", grenzwerte, ""));
}

TEST_F(Abweichungen, AreDrawnByMonthWithOneChartForAllDefinitions) {
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(5, auswertung.Out()), 0);
    const auto bericht = Analyse("100", "10");
    ASSERT_EQ(bericht->Init(), 0);
    PtString name;
    // Column 2 is the total, which would dwarf the months in a chart, and so it is refused with 0.
    EXPECT_EQ(bericht->GetGraphicCol(2, name), 0); // the year
    EXPECT_EQ(bericht->GetGraphicCol(3, name), 1);
    EXPECT_EQ(name, "01.2024");
    bericht->SetAuswertung(auswertung.Get());
    Ref<TChartData> chart;
    EXPECT_EQ(bericht->GetChartData(chart.Out()), 1);
    // The selection stays 6 although evaluation 5 is set, so the chart doesn't depend on which
    // evaluation is open.
    EXPECT_EQ(chart->GetSelection1(), 6u);
}

// A plan has all months, and is marked up to the forecast date.
TEST_F(Abweichungen, FollowADocument) {
    QZXMLItem wunsch("Property");
    wunsch.AddItem("istplan", "1");
    wunsch.AddItem("warnprozent1", "2.5");
    wunsch.AddItem("warnprozent2", "20");
    wunsch.AddItem("mindestbetrag", "0"); // as it was
    const auto bericht = Analyse("100,300", "10");
    // The document has no cost centre, and filling the report from it drops this choice: the title
    // below names 10 again.
    bericht->SetKostenstelle(GetStelle(20).Get());
    EXPECT_EQ(bericht->FillReportByXML(&wunsch), 0);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Titel(*bericht),
                ElementsAre("Abweichungsanalyse 10 Fertigung", "(Grenzwerte: 2,50% / 20,00%) Plan"));
    EXPECT_EQ(bericht->GetWarnschwellen(), (std::array{2.5, 20.0}));
    // The plan is shown, but the marks come from the actual values: January 1,000 against 900 is
    // 11 %, February 1,100 against 1,000 is 10 %, March 1,200 against 1,000 is exactly 20 % and
    // gets the second mark. April lies after the forecast date and has none.
    EXPECT_THAT(Geprueft(*bericht), ElementsAre("100 2 !3900 !900 !1000 !!1000 1000 0 0 0 0 0 0 0 0",
                                                "300 0 0 0 0 0 0 0 0 0 0 0 0 0 0"));
}

// A controller looks at the plan itself, as it runs up over the year. Marked is where more was spent by then.
TEST_F(Abweichungen, ShowThePlanOrTheTargetOfTheRunningYear) {
    const auto bericht = Analyse("100,200", "10");
    bericht->SetSpalte(Spalte(ArtWert, Wertart::Plan, ZeitLaufendesJahr));
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Titel(*bericht), ElementsAre("Abweichungsanalyse 10 Fertigung",
                                             "(Grenzwerte: 2,00% / 8,00%) Plan / lfd. Jahr"));
    // There is no column for the total here, as the last month already holds it. Both sides are
    // added up before they are compared: 1,000 to 900, 2,100 to 1,900 and 3,300 to 2,900 are each
    // more than 8 % over. Row 200 reaches 1,500 of 1,500 by March, and its state is 1.
    EXPECT_THAT(Geprueft(*bericht),
                ElementsAre("100 3 !!900 !!1900 !!2900 3900 3900 3900 3900 3900 3900 3900 3900 3900",
                            "200 1 500 1000 1500 2000 2000 2000 2000 2000 2000 2000 2000 2000"));
}

TEST_F(AbweichungenImKurzenJahr, ShowItsMonths) {
    Stelle(10);
    Kostenarten({100});
    Setze(10, 100, {1000, 1200, 4000}, Wertindex::Ist, 2023);
    Setze(10, 100, {1000, 1000, 1000, 1000}, Wertindex::Plan, 2023);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2023, 10, 31}), 0);
    TKostMonateReportDescr bericht(host.Kreis(), Auswertung("100", "10", nullptr).Get(), {2024, 1, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // The forecast date picks the year 2023 although the report is dated 2024. The 4,000 of
    // November lie after it and are left out: 2,200 against 2,000 is 10 % over, and October with
    // 20 % has the mark.
    EXPECT_THAT(Geprueft(bericht), ElementsAre("100 3 !!2200 1000 !!1200"));
    // Two leading columns, the total and four months. Column 2 is therefore the total, and column
    // 6 the last month, December.
    EXPECT_EQ(bericht.GetAnzahlSpalten(), 7);
    PtString monat, jahr;
    for (const auto& [col, kopf] : {std::pair(2, "Gesamt 2023"), {6, "Dezember 2023"}}) {
        EXPECT_EQ(bericht.GetHeadLine(2, col, monat), 0);
        EXPECT_EQ(bericht.GetHeadLine(3, col, jahr), 0);
        EXPECT_EQ(monat + " " + jahr, kopf);
    }
}

TEST_F(AbweichungenOhneJahr, HaveNothingToShow) {
    Stelle(10);
    Kostenarten({100});
    TKostMonateReportDescr bericht(host.Kreis(), Auswertung("100", "10", nullptr).Get(), {2024, 1, 31}, 0);
    // Init has to fail and leave no rows, rather than show an empty year.
    EXPECT_EQ(bericht.Init(), Status::Failed);
    EXPECT_EQ(bericht.GetRowCount(), 0);
}

// A row that has quantities only.
TEST_F(AbweichungenAbJuli, EndWithTheForecastDate) {
    Zeile(300, TKostZeile::Statistik);
    Stelle(10);
    Stelle(20); // without values
    Setze(10, 300, {7, 7, 8, 9}, Wertindex::Ist, 2023, 2);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2023, 9, 30}), 0);
    TKostMonateReportDescr bericht(host.Kreis(), Auswertung("300", "10,20", nullptr).Get(), {2024, 1, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // July to September add up to 22. The 9 of October is after the forecast date, and cost centre
    // 20 has no values and no row.
    EXPECT_THAT(Geprueft(bericht), ElementsAre("300 0 22 7 7 8"));
}
