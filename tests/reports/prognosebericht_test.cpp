/*
 * Runs two forecast reports over small sets of actual and planned values and compares their lines,
 * heads, titles and chart points as text. A test posts values and sets the forecast date, which
 * parts the months that are over from those to come; then it makes a report, sets its options and
 * reads it. After a change of values, date or months counted back, Init runs again before the
 * report is read. The Zeilen overload that takes a Ref does this itself, while the one that takes
 * the report reads what is there, which is enough after the trend was hidden or shown.
 */
#include "reports/prognosebericht.h"

#include "betrieb.h"
#include "fwcore/xmltree.h"
#include "utilbox/graphlist.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Costs of 110 a month up to March, where 100 were planned for each month of the year.
class Prognosen : public Berichtstest {
protected:
    using Berichtstest::Berichtstest;

    // Posts actual values for exactly as many months as the forecast date covers. The first month
    // is already the beginning of the year, hence the shift by prognosemonat - 1: 3 leads from
    // January to March.
    void MakeKosten(std::int32_t prognosemonat = 3, std::int32_t jahr = 2024) {
        Kostenarten({400});
        Stelle(10);
        Setze(10, 400, Monate(static_cast<std::size_t>(prognosemonat), 110), Wertindex::Ist, jahr);
        Setze(10, 400, Monate(12, 100), Wertindex::Plan, jahr);
        SetPrognose(TMonatJahr::Verschoben(Wj(jahr)->GetBeginn(), prognosemonat - 1));
    }
    void SetPrognose(const PtDate& monat) {
        // The date has to be the last day of its month, so callers may pass any day. A failed
        // ASSERT_EQ ends only this helper, not the test that called it.
        ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, TMonatJahr::LetzterTag(monat)), 0);
    }
    // The date passed to the report lies in May 2023, but the columns follow the forecast date:
    // after MakeKosten they begin with January 2024.
    template<class Bericht> Ref<Bericht> Neuer(const char* zeilen = "400", const char* stellen = "10") {
        return MakeRef<Bericht>(host.Kreis(), Auswertung(zeilen, stellen, nullptr).Get(), PtDate(2023, 5, 31),
                                0);
    }
    // "lfd. Ist 110 220 . ." of each line that is seen, with a dot for a cell that shows nothing.
    static std::vector<PtString> Zeilen(TKostFlexReportDescr& bericht) {
        std::vector<PtString> texte;
        for (const auto& zeile : bericht.Zeilen()) {
            // Heads of groups, hidden lines and empty ones are left out, so the number of texts
            // can be smaller than the report's own count of rows.
            if (zeile->IsGruppenkopf() || zeile->IsHide() || zeile->IsEmpty()) continue;
            PtString& text = texte.emplace_back(zeile->GetBezeichnung());
            // A cell without a value is either one that can't be worked out, ***, or simply blank,
            // a dot. A 0 is a value and is written as such.
            for (const auto& zelle : zeile->Zellen())
                text += " " + (!zelle.HasWert()
                                   ? PtString(zelle.IsNichtBerechenbar() ? "***" : ".")
                                   : PtString(zelle.wert) +
                                         (zelle.status & TKostFlexReportLine::Zelle::Prozent ? "%" : ""));
        }
        return texte;
    }
    static std::vector<PtString> Zeilen(const Ref<TPrognosezeilenReportDescr>& bericht) {
        EXPECT_EQ(bericht->Init(), 0);
        return Zeilen(*bericht);
    }
    // The lines that stand out in a column.
    static std::vector<PtString> Graue(TKostFlexReportDescr& bericht, std::size_t wertspalte) {
        // The column counts from 0 among the value columns, so 11 is December in a calendar year.
        // It must exist in each line, as it is used as an index without a check.
        std::vector<PtString> namen;
        for (const auto& zeile : bericht.Zeilen())
            if (zeile->Zellen()[wertspalte].status & TKostFlexReportLine::Zelle::Grau)
                namen.push_back(zeile->GetBezeichnung());
        return namen;
    }
    // Both lines of each value column.
    static std::vector<PtString> Koepfe(TKostFlexReportDescr& bericht) {
        std::vector<PtString> koepfe;
        for (std::int32_t col = bericht.GetAnzahlTextSpalten(); col < bericht.GetAnzahlSpalten(); ++col) {
            PtString oben, unten;
            EXPECT_EQ(bericht.GetHeadLine(2, col, oben), 0);
            EXPECT_EQ(bericht.GetHeadLine(3, col, unten), 0);
            koepfe.push_back(oben + " " + unten);
        }
        return koepfe;
    }
    static PtString Titel(TKostFlexReportDescr& bericht) {
        PtString text;
        EXPECT_EQ(bericht.GetUeberschrift1(text), 0);
        return text;
    }
};

class PrognosenAbJuli : public Prognosen {
protected:
    PrognosenAbJuli()
        : Prognosen(7) {}
};

// Four months, and a whole year.
class PrognosenNachKurzemJahr : public Prognosen {
protected:
    // The year before has only the months from September to December, followed by a full calendar
    // year.
    PrognosenNachKurzemJahr()
        : Prognosen(Wirtschaftsjahre{{{2023, 9, 1}, {2023, 12, 31}}, GanzesJahr({2024, 1, 1})}) {}
};

} // namespace

TEST_F(Prognosen, ShowWhatWasAndWhatMayBecome) {
    MakeKosten();
    const auto bericht = Neuer<TKostPrognoseReportDescr>();
    // After March 330 were spent where 300 were planned. Carrying on at that rate gives 100 * 330
    // / 300 = 110 a month and 1320 for the year; keeping to the plan leaves (1200 - 330) / 9,
    // about 97 a month. For costs the higher figure is the negative forecast and the lower one the
    // positive. The running lines add unrounded months, 427 and then 523, and so end at exactly
    // 1200. Planfortschreibung adds the planned 100 a month to the 330 and ends at 1230.
    EXPECT_THAT(
        Zeilen(bericht),
        ElementsAre(
            "Ist 110 110 110 . . . . . . . . .", "Plan 100 100 100 100 100 100 100 100 100 100 100 100",
            "negative Prognose . . . 110 110 110 110 110 110 110 110 110",
            "positive Prognose . . . 97 97 97 97 97 97 97 97 97", // 870 are left
            "Trend (linear) . . . 110 110 110 110 110 110 110 110 110",
            "Abweichung 10 10 10 . . . . . . . . .", //
            "Abweichung % 10% 10% 10% . . . . . . . . .", "lfd. Ist 110 220 330 . . . . . . . . .",
            "lfd. Plan 100 200 300 400 500 600 700 800 900 1000 1100 1200",
            "lfd. neg. Prognose . . . 440 550 660 770 880 990 1100 1210 1320",
            "lfd. pos. Prognose . . . 427 523 620 717 813 910 1007 1103 1200",
            "Planfortschreibung . . . 430 530 630 730 830 930 1030 1130 1230",
            "lfd. Trend . . . 440 550 660 770 880 990 1100 1210 1320",
            "lfd. Abweichung 10 20 30 . . . . . . . . .", "lfd. Abw. % 10% 10% 10% . . . . . . . . ."));
    EXPECT_EQ(Koepfe(*bericht).front(), "Januar 2024");
    // Only the last month stands out, where the running lines show what the whole year may come
    // to.
    EXPECT_THAT(Graue(*bericht, 11), ElementsAre("lfd. Plan", "lfd. neg. Prognose", "lfd. pos. Prognose",
                                                 "Planfortschreibung", "lfd. Trend"));
    EXPECT_THAT(Graue(*bericht, 10), IsEmpty());
}

// Beside them 2024 is planned, with 200 a month, and 2025 is no fiscal year.
TEST_F(Prognosen, RollOnOverTheEndOfTheYear) {
    // Leaves October to December 2023 to come, so nine of the next twelve months lie in 2024.
    MakeKosten(9, 2023);
    Setze(10, 400, Monate(12, 200), Wertindex::Plan);
    const auto bericht = Neuer<TKostForecastReportDescr>();
    // The first column sums up the months that are over, then come twelve months and a percentage.
    // 990 of 900 is a rate of 1.1, which is applied to the plans of both years: 110 and later 220.
    // The running lines start afresh behind the first column and end at 2310 of 2100, that is 10%.
    EXPECT_THAT(Zeilen(bericht),
                ElementsAre("Monatswerte . . . . . . . . . . . . . .",
                            "Plan . 100 100 100 200 200 200 200 200 200 200 200 200 .",
                            "Forecast . 110 110 110 220 220 220 220 220 220 220 220 220 .",
                            "Trend (proz.) . 110 110 110 220 220 220 220 220 220 220 220 220 .",
                            "lfd. Werte . . . . . . . . . . . . . .", "Ist 990 . . . . . . . . . . . . .",
                            "Plan 900 100 200 300 500 700 900 1100 1300 1500 1700 1900 2100 .",
                            "Forecast . 110 220 330 550 770 990 1210 1430 1650 1870 2090 2310 10%",
                            "Trend (proz.) . 110 220 330 550 770 990 1210 1430 1650 1870 2090 2310 10%",
                            "Abweichung 90 . . . . . . . . . . . . .", //
                            "Abw. % 10% . . . . . . . . . . . . ."));
    EXPECT_THAT(Koepfe(*bericht), testing::IsSupersetOf({"Jan 2023 - Sep 2023", "Oktober 2023", "Abw. %"}));

    Setze(10, 400, Monate(10, 220));
    SetPrognose({2024, 10, 1});
    // Only November and December are left before the last fiscal year ends. The other ten months
    // stay blank, and the percentage covers those two alone, 440 of 400.
    EXPECT_THAT(Zeilen(bericht), testing::IsSupersetOf({"Plan . 200 200 . . . . . . . . . . .",
                                                        "Forecast . 220 440 . . . . . . . . . . 10%"}));
    // Running out of months in the middle is no reason for a warning; only when none is left to
    // forecast, as after December, one is logged.
    EXPECT_THAT(host.log.Texts(Severity::Warning), IsEmpty());
    SetPrognose({2024, 12, 1});
    EXPECT_EQ(bericht->Init(), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning), testing::SizeIs(1)) << "the next year is missing";
}

TEST_F(Prognosen, CountMonthsOfTheYearBefore) {
    MakeKosten();
    Setze(10, 400, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 130, 140}, Wertindex::Ist, 2023);
    Setze(10, 400, Monate(12, 100), Wertindex::Plan, 2023);
    const auto bericht = Neuer<TKostPrognoseReportDescr>();
    // November and December add 270 to the 330 and 200 to the planned 300, so the rate is 600 /
    // 500 and the forecast 120 a month. Their sum gets a column of its own in front, while the
    // running lines still begin anew in January.
    bericht->SetVormonate(2);
    // 600 of 500.
    EXPECT_THAT(Zeilen(bericht),
                testing::IsSupersetOf({"Ist . 110 110 110 . . . . . . . . .",
                                       "negative Prognose . . . . 120 120 120 120 120 120 120 120 120",
                                       "lfd. Ist 270 110 220 330 . . . . . . . . .",
                                       "lfd. Plan 200 100 200 300 400 500 600 700 800 900 1000 1100 1200",
                                       "lfd. Abweichung 70 10 20 30 . . . . . . . . .",
                                       "lfd. Abw. % 35% 10% 10% 10% . . . . . . . . ."}));
    EXPECT_EQ(Koepfe(*bericht).front(), "Nov 2023 - Dez 2023");
    // The count is cut down to the twelve months of the year before. A negative one, as below,
    // counts as none, and the extra column disappears.
    bericht->SetVormonate(40);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_EQ(Koepfe(*bericht).front(), "Jan 2023 - Dez 2023");
    bericht->SetVormonate(-1);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_EQ(Koepfe(*bericht).front(), "Januar 2024");

    Kostenarten({500});
    Kennzahl(950, "Division(Z400,Z500)", "<neurechnen>true</neurechnen>");
    const auto rollierend = Neuer<TKostForecastReportDescr>();
    rollierend->SetVormonate(2);
    // This report has no separate column for the earlier months. They go into the first one: 270 +
    // 330 = 600 against 500, a deviation of 20%.
    EXPECT_THAT(Zeilen(rollierend), testing::IsSupersetOf({"Ist 600 . . . . . . . . . . . . .",
                                                           "Abweichung 100 . . . . . . . . . . . . .",
                                                           "Abw. % 20% . . . . . . . . . . . . ."}));
    EXPECT_EQ(Koepfe(*rollierend).front(), "Nov 2023 - Mrz 2024");
    const auto verhaeltnis = Neuer<TKostForecastReportDescr>("950");
    verhaeltnis->SetVormonate(2);
    ASSERT_EQ(verhaeltnis->Init(), 0);
    EXPECT_EQ(Koepfe(*verhaeltnis).front(), "Jan 2024 - Mrz 2024"); // it can't be added to another year's
}

TEST_F(Prognosen, AddMonthsOfTheYearBeforeToAllThatAddsUp) {
    MakeKosten();
    Setze(10, 400, Monate(12, 100), Wertindex::Ist, 2023);
    Kostenarten({500});
    // Row 500 thus has 6 since January and 4 in the two months before, while row 400 has 330 and
    // 200.
    for (const std::int32_t jahr : {2023, 2024}) Setze(10, 500, Monate(12, 2), Wertindex::Ist, jahr);
    // Whether earlier months can be added depends on the term. Products are added month by month,
    // 3 * 220 + 2 * 200 = 1060. A sum gives 540 whether it is recomputed or not. A recomputed
    // quotient stays at 330 / 6 = 55 rather than 530 / 10 = 53, and a sum that contains such a
    // quotient leaves the earlier months out as well: 330 + 55 = 385.
    const struct {
        const char* term;
        bool neurechnen;
        const char* ist; // 330 since January, and 200 before
    } faelle[] = {
        {"Multiplikation(Z400,Z500)", false, "1060"},
        {"Addition(Z400@10,Z500)", false, "540"},
        {"Addition(Z400,Z500)", true, "540"},
        {"Division(Z400,Z500)", true, "55"}, // as it is since January
        {"Addition(Z400,Z903)", true, "385"},
    };
    // The rows are numbered in the order of the cases. The last term refers to Z903, so the
    // quotient has to stay the fourth case.
    std::int32_t nummer = 900;
    for (const auto& [term, neurechnen, ist] : faelle) {
        Kennzahl(nummer, term, neurechnen ? "<neurechnen>true</neurechnen>" : "");
        // The number may go up only here, after Kennzahl has used it for the row that the report
        // is to show.
        const auto bericht = Neuer<TKostForecastReportDescr>(PtString(nummer++).Utf8().c_str());
        bericht->SetVormonate(2);
        EXPECT_THAT(Zeilen(bericht), testing::Contains(PtString("Ist ") + ist + " . . . . . . . . . . . . ."))
            << term;
    }
}

TEST_F(PrognosenNachKurzemJahr, CountNoMoreMonthsThanItHas) {
    MakeKosten();
    Setze(10, 400, Monate(4, 50), Wertindex::Ist, 2023);
    const auto bericht = Neuer<TKostPrognoseReportDescr>();
    // Six months are asked for and four exist: 4 * 50 = 200, with no entry in the log.
    bericht->SetVormonate(6);
    EXPECT_THAT(Zeilen(bericht), testing::Contains("lfd. Ist 200 110 220 330 . . . . . . . . ."));
    EXPECT_EQ(Koepfe(*bericht).front(), "Sep 2023 - Dez 2023");
    EXPECT_THAT(host.log.Texts(), testing::IsEmpty());
    // Its own months, up to the last one.
    SetPrognose({2023, 12, 1});
    // The forecast date now lies in the short year, so the report has four columns instead of
    // twelve. That year is over, and its forecast is blank throughout.
    EXPECT_THAT(Zeilen(bericht),
                testing::IsSupersetOf({"lfd. Ist 50 100 150 200", "lfd. neg. Prognose . . . ."}));
}

TEST_F(PrognosenAbJuli, BeginWithTheFiscalYear) {
    // The second month is now August, and the year's columns run over the turn of the calendar
    // year.
    MakeKosten(2, 2023);
    const auto bericht = Neuer<TKostPrognoseReportDescr>();
    EXPECT_THAT(Zeilen(bericht), testing::Contains("lfd. Ist 110 220 . . . . . . . . . ."));
    EXPECT_EQ(Koepfe(*bericht).front(), "Juli 2023");
    EXPECT_EQ(Koepfe(*bericht).back(), "Juni 2024");
}

// Revenues are kept below 0; a row of quantities shows these; and nothing was planned for a third.
TEST_F(Prognosen, AreShownAsTheirRowIs) {
    MakeKosten();
    Aendere(Zeile(800, TKostZeile::Kostenart), [](TKostArt& erloese) { erloese.SetVorzUmkehr(true); });
    // Turned for show, these are 90, 120 and 0 against plans of 100, 100 and -100. In the third
    // month the deviation is 0 - (-100) = 100, and it is divided by the size of the plan, which
    // gives 100% and not -100%.
    Setze(10, 800, {-90, -120, 0});
    Setze(10, 800, {-100, -100, 100}, Wertindex::Plan);
    Zeile(700, TKostZeile::Statistik);
    Setze(10, 700, {7, 8, 9}, Wertindex::Ist, 2024, 2);
    Kostenarten({500});
    Setze(10, 500, {5});
    const auto zeilen = [&](const char* reihe) { return Zeilen(Neuer<TKostPrognoseReportDescr>(reihe)); };
    EXPECT_THAT(zeilen("800"), testing::IsSupersetOf({"Ist 90 120 0 . . . . . . . . .",
                                                      "Abweichung -10 20 100 . . . . . . . . .",
                                                      "Abweichung % -10% 20% 100% . . . . . . . . ."}));
    EXPECT_THAT(zeilen("700"), testing::Contains("Ist 7 8 9 . . . . . . . . ."));
    // Without a plan there is a deviation but no percentage: these cells are blank and not ***.
    EXPECT_THAT(zeilen("500"), testing::IsSupersetOf({"Abweichung 5 0 0 . . . . . . . . .",
                                                      "Abweichung % . . . . . . . . . . . ."}));
}

// One cost centre spends more than planned and the other one less: an area is what both come to, or has a
// forecast of its own.
TEST_F(Prognosen, OfAreasMayComeFromTheirOwnMonths) {
    MakeKosten();
    Stelle(20);
    Stelle(90, {10, 20});
    Setze(20, 400, {80, 80, 80});
    Setze(20, 400, Monate(12, 100), Wertindex::Plan);
    const auto bericht = Neuer<TKostPrognoseReportDescr>("400", "90");
    // As a whole the area has spent 570 of 600, a rate that would lead to 190 a month. Using up
    // the plan takes (2400 - 570) / 9 = 203, which is more and therefore the negative forecast.
    EXPECT_THAT(Zeilen(bericht),
                testing::Contains("negative Prognose . . . 203 203 203 203 203 203 203 203 203")); // 1830 / 9
    EXPECT_EQ(bericht->GetBezeichnung(), "Prognose *");
    // Now the forecasts of both cost centres are added: 110 for 10, which goes on as before, and
    // (1200 - 240) / 9 = 107 for 20, which may still use up its plan. That makes 217. The asterisk
    // in the name goes with the separate forecast only.
    bericht->SetSeparat(false);
    EXPECT_THAT(Zeilen(bericht),
                testing::Contains("negative Prognose . . . 217 217 217 217 217 217 217 217 217"));
    EXPECT_EQ(bericht->GetBezeichnung(), "Prognose");
}

TEST_F(Prognosen, AreAboutTheResultOfAllUnlessSomebodyChooses) {
    MakeKosten();
    Benenne(Stelle(20), "Vertrieb");
    Benenne(Zeile(800, TKostZeile::Kostenart), "Erlöse");
    Kennzahl(900, "Subtraktion(Z800,Z400)");
    Kennzahl(950, "Division(Z900,Z800)");
    // A new report for each call, with no selection passed in, so that its title shows just what
    // was stored or set as a default.
    const auto gelesen = [&] {
        auto bericht = MakeRef<TKostPrognoseReportDescr>(host.Kreis(), nullptr, PtDate(2024, 1, 31), 0);
        (void)bericht->ReadXMLData();
        EXPECT_EQ(bericht->Init(), 0);
        return bericht;
    };
    // With nothing stored, the total and the row 900 are taken, though the quotient 950 has a
    // higher number. A default set for the cost circle comes before that, and a choice that was
    // written comes before the default.
    EXPECT_EQ(Titel(*gelesen()), "GESAMT / 900");
    ASSERT_EQ(host.Kreis().SetDefaultNrPrognose(20, 400, 0, 0), 0);
    EXPECT_EQ(Titel(*gelesen()), "20 Vertrieb / 400");

    const auto gewaehlt = Neuer<TKostPrognoseReportDescr>("800", "20");
    Ref<TKostStelle> vertrieb;
    ASSERT_EQ(host.Kreis().GetStelle(vertrieb.Out(), 20), 0);
    gewaehlt->SetKostenstelle(vertrieb.Get());
    gewaehlt->SetHideTrend(true);
    ASSERT_EQ(gewaehlt->Init(), 0);
    // Stores the cost centre, the row and the hidden trend, which the reports made by gelesen then
    // read back.
    ASSERT_EQ(gewaehlt->WriteXMLData(), 0);
    EXPECT_EQ(Titel(*gelesen()), "20 Vertrieb / 800 Erlöse");
    EXPECT_FALSE(gelesen()->IsGrafikmodus(TKostPrognoseReportDescr::MitTrend));
    LogInBerta({10});
    // With cost centre 10 alone for this user, the title changes to 10, while the row remains 800.
    EXPECT_EQ(Titel(*gelesen()), "10 / 800 Erlöse"); // neither the total nor what was chosen
}

TEST_F(Prognosen, FollowADocument) {
    MakeKosten();
    Stelle(20);
    Zeile(100, TKostZeile::Text);
    Kostenarten({500, 600});
    const auto bericht = [&](const char* zeilen, const char* stellen) {
        QZXMLItem wunsch("Property");
        wunsch.AddItem("auswahl", "1");
        wunsch.AddItem("vormonateprognose", "1");
        for (const auto& [name, liste] : {std::pair("koa", zeilen), {"kst", stellen}}) {
            // An empty list leaves out both entries, so the document says nothing about that side
            // and the report has to choose for itself.
            if (!*liste) continue;
            wunsch.AddItem(PtString(name) + "modus", "2");
            wunsch.AddItem(PtString(name) + "liste", liste);
        }
        auto neu = MakeRef<TKostPrognoseReportDescr>(host.Kreis(), nullptr, PtDate(2024, 1, 31), 0);
        (void)neu->SetPrintMod(vxPrintMod::ReportFile);
        EXPECT_EQ(neu->FillReportByXML(&wunsch), 0);
        return neu;
    };
    const auto koepfe = [](const Ref<TKostPrognoseReportDescr>& neu) {
        EXPECT_EQ(neu->Init(), 0);
        std::vector<PtString> namen;
        for (const auto& zeile : neu->Zeilen())
            if (zeile->IsGruppenkopf()) namen.push_back(PtString(zeile->nummer) + zeile->GetBezeichnung());
        return namen;
    };
    EXPECT_THAT(koepfe(bericht("400", "10;20")), ElementsAre("10/ 400", "20/ 400"));
    // Of several rows only the first is used, while several cost centres each get a group of their
    // own, as above.
    EXPECT_THAT(koepfe(bericht("500-600", "10")),
                ElementsAre("10/ 500")); // the first, and none that it doesn't name
    // Without a row in the document the report takes 400 and passes over 100, which is only a
    // text.
    EXPECT_THAT(koepfe(bericht("", "20")), ElementsAre("20/ 400"));
    // The long number in front is that of the line for the total, followed directly by its name.
    EXPECT_THAT(koepfe(bericht("500", "")), ElementsAre("1000000000GESAMT / 500"));
    EXPECT_EQ(bericht("100", "10")->Init(), Status::Failed); // a text
    // Nobody could bring the trend back there.
    const auto ohneTrend = bericht("400", "10");
    // Of the fifteen lines the two of the trend are gone. The head of the group, which Zeilen
    // leaves out, makes the count 14.
    EXPECT_EQ(Zeilen(ohneTrend).size(), 13u);
    EXPECT_EQ(ohneTrend->GetRowCount(), 14);
    EXPECT_EQ(Koepfe(*ohneTrend).front(), "Dez 2023 - Dez 2023");
}

TEST_F(Prognosen, HideTheirTrend) {
    MakeKosten();
    Stelle(20);
    const auto bericht = Neuer<TKostPrognoseReportDescr>("400", "10,20");
    const std::size_t alle = Zeilen(bericht).size();
    // Returns the former setting, here that the trend was shown. Two trend lines for each of the
    // two cost centres make four fewer, without a new Init.
    EXPECT_FALSE(bericht->SetHideTrend(true));
    EXPECT_EQ(Zeilen(*bericht).size(), alle - 4);
    for (const PtString& zeile : Zeilen(*bericht)) EXPECT_FALSE(zeile.Contains("Trend"));
    EXPECT_TRUE(bericht->SetHideTrend(false));
    EXPECT_EQ(Zeilen(*bericht).size(), alle);
}

TEST_F(Prognosen, AreDrawnByMonthOrForTheYear) {
    MakeKosten();
    const auto bericht = Neuer<TKostPrognoseReportDescr>();
    // "Ist 01.2024: 110" for each point of the series, of which the first and the last one count here.
    const auto punkte = [](TKostFlexReportDescr& gezeichnet) {
        EXPECT_EQ(gezeichnet.Init(), 0);
        TGraphList liste;
        gezeichnet.RefreshGraphicList(liste, GraphTypeInfo::AsReport);
        std::vector<PtString> texte;
        for (std::int32_t serie = 0; serie < liste.GetSeriesCount(); ++serie) {
            PtString& text = texte.emplace_back(liste.GetLegend(serie));
            // A point without a value is passed over, so Ist has no December and the forecasts
            // have no January.
            for (const std::int32_t punkt : {0, liste.GetPointCount() - 1}) {
                double wert = 0;
                PtString name;
                if (liste.GetValue(punkt, serie, wert, name).Ok()) text += ", " + name + ": " + wert;
            }
        }
        return texte;
    };
    EXPECT_THAT(punkte(*bericht),
                ElementsAre("Ist, 01.2024: 110", "Plan, 01.2024: 100, 12.2024: 100",
                            "negative Prognose, 12.2024: 110", testing::_, "Trend (linear), 12.2024: 110"));
    // Now there are two points, the running values up to March and what is expected for the year:
    // 330 beside 1320, or 1230 if the rest goes as planned. Hiding the trend takes its series out
    // of the chart, too.
    bericht->SetGrafikmodus(true, TKostPrognoseReportDescr::Jahreserwartungen);
    bericht->SetHideTrend(true);
    EXPECT_THAT(punkte(*bericht), ElementsAre("lfd. Ist, per Mrz 2024: 330",
                                              "lfd. Plan, per Mrz 2024: 300, Jahreserwartungen: 1200",
                                              "lfd. neg. Prognose, Jahreserwartungen: 1320", testing::_,
                                              "Planfortschreibung, Jahreserwartungen: 1230"));
    // The first point sums up January to March, the second the nine months to come: 9 * 110 = 990
    // against 900. With no fiscal year after 2024, it ends in December.
    EXPECT_THAT(punkte(*Neuer<TKostForecastReportDescr>()),
                ElementsAre("Ist, Jan 2024 - Mrz 2024: 330",
                            "Plan, Jan 2024 - Mrz 2024: 300, Apr 2024 - Dez 2024: 900",
                            "Forecast, Apr 2024 - Dez 2024: 990", "Trend (proz.), Apr 2024 - Dez 2024: 990"));
    Ref<TChartData> chart;
    EXPECT_EQ(bericht->GetChartData(chart.Out()), 1);
    EXPECT_EQ(chart->GetSelection1(), 7u);
}
