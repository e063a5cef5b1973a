// What the lines of a scorecard show, and what they are compared with.
#include "analyses/balancedscorecard.h"
#include "values/jahr.h"

using testing::ElementsAre;

namespace {

using Karte = TKostBalancedScoreCard;

// Gives the two fixtures derived from it a scorecard and helpers that add a line and turn it into
// a short text. Lines are added before Aktualisiere, and a change of month needs another
// Aktualisiere before the texts are read.
class Kartenwerte : public Jahr {
protected:
    using Jahr::Jahr;

    // Any day names the month, as its last day is what the project gets. Column 0 in Zeige is then
    // this month, column 1 the month before.
    void Prognose(const PtDate& monat) {
        EXPECT_EQ(host.Project().SetPrognoseDatum(2, TMonatJahr::LetzterTag(monat)), 0);
    }
    // A new line in the first group, with limits of 5 and 10 percent.
    VxGUID Linie(const char* art, const char* code1, const char* code2, bool kleinerIstBesser = true) {
        VxGUID id;
        EXPECT_EQ(karte->AddNewBSCLine(0, id), 0);
        EXPECT_EQ(karte->SetDefinition(art, code1, code2, id, false), 0);
        EXPECT_EQ(karte->SetMinMax(true, kleinerIstBesser, 5, 10, 0, id), 0);
        return id;
    }
    // A figure and what it is compared with, "-" for none, and "!" or "!!" beyond the limits.
    static std::string Zeige(const Karte& karte, const Karte::Zeile& zeile, std::int32_t monat = 0) {
        std::string text;
        // Both calls write the same state, so the mark is that of the comparison, which is read
        // last. States run from -1 to 2, and the added 1 turns them into "?", nothing, " !" and "
        // !!"; another state would read outside the table.
        std::int32_t zustand = 0;
        for (const std::int32_t was : {Karte::Wert, Karte::Vergleich}) {
            double wert = 0;
            bool geringfuegig = false;
            const Status status = karte.GetWert(wert, zustand, geringfuegig, zeile, was, monat);
            text += status.Ok() ? PtString(wert).Utf8() : "-";
            if (was == Karte::Wert) text += " ";
        }
        constexpr const char* marken[] = {"?", "", " !", " !!"};
        return text + marken[zustand + 1];
    }
    std::string Zeige(const VxGUID& id, std::int32_t monat = 0) const { return Zeige(*karte, id, monat); }

    Ref<Karte> karte = MakeRef<Karte>(nullptr, &host.Project());
};

// Fiscal years from July to June, the second half of 2023, and 2024. Each month has its own number, 2307 that
// of July 2023.
class KurzesJahr : public Kartenwerte {
protected:
    KurzesJahr()
        : Kartenwerte(Wirtschaftsjahre{{{2022, 7, 1}, {2023, 6, 30}},
                                       {{2023, 7, 1}, {2023, 12, 31}},
                                       {{2024, 1, 1}, {2024, 12, 31}}}) {
        Kostenarten({4400});
        Stelle(10);
        // The year passed to Setze is not the calendar year of all its months: July 2022 to June
        // 2023 goes in as 2023, the short half year as 2024 and the calendar year 2024 as 2025.
        Setze(10, 4400, {2207, 2208, 2209, 2210, 2211, 2212, 2301, 2302, 2303, 2304, 2305, 2306},
              Wertindex::Ist, 2023);
        Setze(10, 4400, {2307, 2308, 2309, 2310, 2311, 2312}, Wertindex::Ist, 2024);
        Setze(10, 4400, {2401, 2402, 2403, 2404, 2405, 2406, 2407, 2408}, Wertindex::Ist, 2025);
        Setze(10, 4400, {0, 0, 0, 0, 0, 7}, Wertindex::Plan, 2024);
        Setze(10, 4400, {8}, Wertindex::Plan, 2025);
    }
};

// For March 2024, month 3 of its fiscal year, the value a year before is 2303, month 9 of a year
// that began in July. July 2023 follows June with 2306, which has no comparison because June 2022
// lies before the first fiscal year.
TEST_F(KurzesJahr, EachMonthIsAskedInItsOwnFiscalYear) {
    const VxGUID vorjahr = Linie("Kost 1", "4400", "10"), plan = Linie("Kost 1", "4400", "10");
    EXPECT_EQ(karte->SetComparsionValue(true, 0, vorjahr), 0);
    const struct {
        PtDate monat;
        const char* mitVorjahr;
        const char* vormonat;
    } faelle[] = {
        {{2024, 8, 1}, "2408 2308", "2407 2307"}, {{2024, 3, 1}, "2403 2303", "2402 2302"},
        {{2024, 1, 1}, "2401 2301", "2312 2212"}, {{2023, 12, 1}, "2312 2212", "2311 2211"},
        {{2023, 7, 1}, "2307 2207", "2306 -"},    {{2023, 6, 1}, "2306 -", "2305 -"},
        {{2022, 7, 1}, "2207 -", "- -"},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.mitVorjahr);
        Prognose(fall.monat);
        EXPECT_EQ(karte->Aktualisiere(true), 0);
        EXPECT_EQ(Zeige(vorjahr), fall.mitVorjahr);
        EXPECT_EQ(Zeige(vorjahr, 1), fall.vormonat);
    }
    // The two columns now lie in different fiscal years, and each takes its plan from its own:
    // 2401 against the 8 of January, 2312 against the 7 of December.
    Prognose({2024, 1, 1});
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_EQ(Zeige(plan), "2401 8 !!");
    EXPECT_EQ(Zeige(plan, 1), "2312 7 !!");
}

// It is March 2024, the accounting has closed 2023.
class Firma : public Kartenwerte {
protected:
    Firma() {
        Kostenarten({4400, 5100});
        Stelle(10);
        Setze(10, 4400, {500, 0, 0}, Wertindex::Ist);
        Setze(10, 4400, {500, 10000, 10000}, Wertindex::Plan);
        Setze(10, 5100, {0, 0, 120}, Wertindex::Ist);

        Rechnungswesen::Stammdaten& stamm = host.fibu.stamm[10010];
        stamm.jahre = {{{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 12, 31}}};
        stamm.namen = {{{1, 20}, "Verbindlichkeiten"},
                       {{2, 4210}, "Miete"},
                       {Kennzahl(0), "Analyse"},
                       {Kennzahl(3011), "Umsatzrendite"},
                       {Kennzahl(3012), "Ohne Werte"}};
        stamm.grenzen = {{Kennzahl(3011), {false, 20, 40, 0}}};
        // Postings, given as month, account and amount, are added up: December 2023 has 100 + 20 =
        // 120 on 4210. In a series the later month replaces the earlier, so the balance ends at
        // 95000 with month 13, which holds the closing entries.
        host.fibu.jahre[{10010, {2023, 1, 1}}] = {
            {{12, 4210, 100}, {13, 4210, 20}},
            {{{1, 20}, AddWertart::Ist, {{3, 70000}, {11, 80000}, {12, 90000}, {13, 95000}}}}};
        host.fibu.jahre[{10010, {2024, 1, 1}}] = {
            {{1, 4210, 100}, {3, 4210, 130}},
            {{{1, 20}, AddWertart::Ist, {{1, 50000}, {2, 120000}, {3, 70000}}},
             {Kennzahl(3011), AddWertart::Ist, {{2, 8}, {3, 7}}},
             {Kennzahl(3011), AddWertart::Plan, {{3, 10}}}}};
        Prognose({2024, 3, 1});
    }
    static TIdentifikation Kennzahl(std::int32_t nummer) {
        TIdentifikation zelle;
        zelle.SetKennzahl(3, nummer);
        return zelle;
    }
};

// A missing figure is shown as "-" and gets no mark, while 0 is judged like other figures: 0
// against 10000 is 100 percent short, and 120 against 0 is marked although no percentage can be
// formed. 4711 is not among the cost types.
TEST_F(Firma, AFigureOfZeroIsJudgedAndAMissingOneIsNot) {
    const VxGUID umsatz = Linie("Kost 1", "4400", "10", false), material = Linie("Kost 1", "5100", ""),
                 rendite = Linie("Kennzahlen", "3011", "3", false), leer = Linie("Kennzahlen", "3012", "3"),
                 miete = Linie("Finanzbuchhaltung", "4210", ""), fremd = Linie("Kost 1", "4711", "10");
    VxGUID neu;
    // This line gets no definition, which gives it the state -1 and a "?", unlike the defined
    // lines without values.
    EXPECT_EQ(karte->AddNewBSCLine(0, neu), 0);
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_EQ(Zeige(umsatz), "0 10000 !!") << "no revenue where some was planned";
    EXPECT_EQ(Zeige(umsatz, 1), "0 10000 !!");
    EXPECT_EQ(Zeige(material), "120 0 !!") << "costs that nobody planned";
    EXPECT_EQ(Zeige(material, 1), "0 0");
    EXPECT_EQ(Zeige(rendite), "7 10 !!");
    EXPECT_EQ(Zeige(rendite, 1), "8 -") << "without plan";
    EXPECT_EQ(Zeige(leer), "- -");
    EXPECT_EQ(Zeige(miete), "130 -");
    EXPECT_EQ(Zeige(miete, 1), "- -");
    EXPECT_EQ(Zeige(fremd), "- -");
    EXPECT_EQ(Zeige(neu), "- -?");
    EXPECT_EQ(Zeige(neu, 2), "- -?");

    // In a client's first year there is nothing to compare with.
    Prognose({2023, 3, 1});
    EXPECT_EQ(karte->SetComparsionValue(true, 0, material), 0);
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_EQ(Zeige(material), "0 -");
}

TEST_F(Firma, TheAccountingTellsItsNamesAndLimits) {
    const VxGUID rendite = Linie("Kennzahlen", "3011", "3", false), umsatz = Linie("Kost 1", "4400", "10");
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    PtString name, text, zusatz;
    bool individuell = false;
    EXPECT_EQ(karte->GetNames(name, text, zusatz, individuell, rendite), 0);
    EXPECT_EQ(text + "/" + zusatz, "Umsatzrendite/Analyse");

    // The variables start with values other than the expected ones, so that one left untouched by
    // the call is noticed.
    bool kleinerIstBesser = true;
    double grenze1 = 0, grenze2 = 0, geringfuegig = 1;
    EXPECT_EQ(karte->GetLimitsDW(kleinerIstBesser, grenze1, grenze2, geringfuegig, rendite), 0);
    EXPECT_THAT((std::vector{kleinerIstBesser ? 1.0 : 0, grenze1, grenze2, geringfuegig}),
                ElementsAre(0, 20, 40, 0));
    EXPECT_EQ(karte->GetLimitsDW(kleinerIstBesser, grenze1, grenze2, geringfuegig, umsatz), 0);
    EXPECT_THAT((std::vector{grenze1, grenze2}), ElementsAre(0, 0));

    // 30 percent below plan: beyond the limits of its own, between those of the accounting.
    EXPECT_EQ(Zeige(rendite), "7 10 !!");
    // False as the first argument switches to the accounting's limits and to its direction as
    // well: the true for smaller is better has no effect here, or 7 against 10 would get no mark.
    EXPECT_EQ(karte->SetMinMax(false, true, 5, 10, 0, rendite), 0);
    EXPECT_EQ(Zeige(rendite), "7 10 !");

    EXPECT_FALSE(karte->TestForKennzahl());
    host.fibu.stamm[10010].namen[Kennzahl(3000)] = "Bankguthaben";
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_TRUE(karte->TestForKennzahl());
}

TEST_F(Firma, APlanThatWasEnteredOnTheCardIsShown) {
    const VxGUID rendite = Linie("Kennzahlen", "3011", "3", false), bilanz = Linie("Bilanz", "20", "");
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_EQ(Zeige(bilanz), "70000 -") << "the balance sheet has no plan";
    EXPECT_FALSE(karte->HasValidPlan(bilanz));
    // 65000 becomes the line's own plan. 70000 lies 7.7 percent above it, between 5 and 10, which
    // gives one mark.
    EXPECT_EQ(karte->SetComparsionValue(false, 65000, bilanz), 0);
    EXPECT_EQ(Zeige(bilanz), "70000 65000 !");
    EXPECT_TRUE(karte->HasValidPlan(bilanz));
    EXPECT_EQ(karte->SetComparsionValue(true, 65000, bilanz), 0);
    EXPECT_EQ(Zeige(bilanz), "70000 70000") << "as a year before";
    EXPECT_FALSE(karte->HasValidPlan(bilanz));

    EXPECT_EQ(karte->SetComparsionValue(false, 7.7, rendite), 0);
    EXPECT_EQ(Zeige(rendite), "7 7.7 !");
    double abweichung = 0;
    std::int32_t zustand = 0;
    bool geringfuegig = false;
    // The deviation is a percentage of the comparison, rounded to two places: (7 - 7.7) / 7.7
    // gives -9.09.
    EXPECT_EQ(karte->GetWert(abweichung, zustand, geringfuegig, rendite, Karte::Abweichung, 0), 1);
    EXPECT_EQ(abweichung, -9.09);
    // An amount of 0 means no plan of its own, so the 10 of the accounting returns; a plan of zero
    // can't be entered this way.
    EXPECT_EQ(karte->SetComparsionValue(false, 0, rendite), 0);
    EXPECT_EQ(Zeige(rendite), "7 10 !!") << "that of the accounting again";
}

TEST_F(Firma, ClosingEntriesCountInTheLastMonth) {
    const VxGUID bilanz = Linie("Bilanz", "20", ""), miete = Linie("Finanzbuchhaltung", "4210", "");
    // Without a plan the amount decides alone: 50000 and 95000 stay below 100000, the 120000 of
    // February doesn't.
    EXPECT_EQ(karte->SetMinMax(true, true, 0, 0, 100000, bilanz), 0);
    // From January, column 1 reaches back into the closed year and must include month 13; without
    // it the texts would show 90000 and 100.
    Prognose({2024, 1, 1});
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_EQ(Zeige(bilanz) + ", " + Zeige(bilanz, 1), "50000 -, 95000 -");
    EXPECT_EQ(Zeige(miete) + ", " + Zeige(miete, 1), "100 -, 120 -");
    Prognose({2024, 2, 1});
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_EQ(Zeige(bilanz), "120000 - !!") << "of at most 100,000";
}

TEST_F(Firma, TheAccountingMayBeginTheYearLater) {
    host.fibu.jahre.erase({10010, {2024, 1, 1}});
    const VxGUID bilanz = Linie("Bilanz", "20", ""), vorjahr = Linie("Bilanz", "20", "");
    EXPECT_EQ(karte->SetComparsionValue(true, 0, vorjahr), 0);
    Prognose({2024, 1, 1});
    for (const bool istBekannt : {true, false}) {
        // In the first round just the figures of 2024 are missing, in the second the year itself
        // is no longer listed. Both times December 2023 must still be found.
        if (!istBekannt) host.fibu.stamm[10010].jahre.pop_back();
        EXPECT_EQ(karte->Aktualisiere(true), 0);
        EXPECT_EQ(Zeige(bilanz) + ", " + Zeige(bilanz, 1), "- -, 95000 -");
    }
    Prognose({2024, 3, 1});
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_EQ(Zeige(vorjahr), "- 70000");
}

// A fair in March and September.
TEST_F(Firma, CardsOfOlderProgramsAreConvertedOnce) {
    // The limits come as a finished piece of XML, since which of them a line has decides how it is
    // converted.
    const auto zeile = [](const char* art, const char* code1, const char* grenzen, const char* mehr = "") {
        return PtString("<BalancedScoreCardCodeItem><Type>") + art + "</Type><Code1>" + code1 +
               "</Code1><Code2>10</Code2><Target>1</Target>" + grenzen + mehr +
               "</BalancedScoreCardCodeItem>";
    };
    constexpr const char* alle =
        "<Limit1>5</Limit1><Limit2>10</Limit2><SmallAmountLimit>60000</SmallAmountLimit>";
    const auto record = MakeRef<KostBalancedScoreCard>(host.Base());
    record->m_ulTopfMandant = host.Mandant().GetMandantID();
    record->m_strXML = "<BalancedScoreCardItem><Groups><BalancedScoreCardGroupItem><Codes>" +
                       zeile("Kost 1", "5100", alle) + zeile("Bilanz", "20", alle) +
                       zeile("Bilanz", "20", "<SmallAmountLimit>60000</SmallAmountLimit>") +
                       zeile("Bilanz", "20", alle, "<NoPlan>true</NoPlan>") +
                       "</Codes></BalancedScoreCardGroupItem></Groups></BalancedScoreCardItem>";
    ASSERT_EQ(record->Store(), 0);
    const auto zeigeAlle = [&](const Karte& alte) {
        std::vector<std::string> texte;
        for (std::int32_t i = 0; i < 4; ++i) {
            bool mitVorjahr = false, eigene = false, kleinerIstBesser = false;
            double plan = 0, grenze1 = 0, grenze2 = 0, betrag = 0;
            EXPECT_EQ(alte.GetComparsionValue(mitVorjahr, plan, {0, i}), 0);
            EXPECT_EQ(alte.GetMinMax(eigene, kleinerIstBesser, grenze1, grenze2, betrag, {0, i}), 0);
            texte.push_back((PtString(betrag) + "/" + plan + ": ").Utf8() + Zeige(alte, {0, i}));
        }
        return texte;
    };
    const auto alte = MakeRef<Karte>(record.Get(), &host.Project());
    EXPECT_EQ(alte->Aktualisiere(false), 0);
    // Before the colon stand amount limit and plan. In a balance line with percentages the 60000
    // moves from limit to plan, and 70000 is 16.7 percent above it. It stays a limit for costs,
    // where 120 is too little to be marked, for the line without percentages, and for the one with
    // NoPlan, which is compared with the year before.
    const auto umgestellt = ElementsAre("60000/0: 120 0", "0/60000: 70000 60000 !!", "60000/0: 70000 - !!",
                                        "60000/0: 70000 70000");
    EXPECT_THAT(zeigeAlle(*alte), umgestellt);

    // The converted text is back in the record together with its version, so the next card made
    // from it takes the amounts as they stand.
    EXPECT_NE(record->m_strXML.Find("<Version>2</Version>"), -1);
    const auto neue = MakeRef<Karte>(record.Get(), &host.Project());
    // Percentages and an amount in a balance line are just what was converted above. If that
    // happened a second time, the text would begin with "0/500".
    EXPECT_EQ(neue->SetMinMax(true, true, 5, 10, 500, {0, 1}), 0);
    EXPECT_EQ(neue->SetComparsionValue(false, 0, {0, 1}), 0);
    EXPECT_EQ(neue->Aktualisiere(true), 0);
    EXPECT_EQ(zeigeAlle(*neue)[1], "500/0: 70000 - !!") << "a limit that was set since stays one";
}

TEST_F(Firma, WhoMayNotSeeAllCostCentresGetsNoFigures) {
    const VxGUID umsatz = Linie("Kost 1", "4400", "10"), material = Linie("Kost 1", "5100", "10"),
                 miete = Linie("Finanzbuchhaltung", "4210", "");
    // The lines are made before the login, so it is the reading that is refused. The right KOST
    // alone isn't enough, and the line of the accounting stays empty as well.
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    EXPECT_EQ(karte->Aktualisiere(true), 0);
    EXPECT_EQ(Zeige(umsatz), "- -");
    EXPECT_EQ(Zeige(material), "- -");
    EXPECT_EQ(Zeige(miete), "- -");
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Eine Scorecard zeigt alle Kostenstellen, und Sie dürfen nicht alle sehen."));
}

} // namespace
