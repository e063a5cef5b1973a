/*
 * Checks the scorecard in two ways: through commands that load its lines from CSV files, and
 * directly through the classes that build one from a template. In the first test the stored
 * scorecard lives on from command to command, so a refused file is followed by a look at what was
 * there before. Later the stored text is damaged to see which commands refuse to work with it and
 * which one replaces it. The second test needs no shell and counts usable lines in each template.
 */
#include "analyses/balancedscorecards.h"
#include "kommandos.h"
#include "kosthost.h"

// What the scorecard shows comes from a file, as a whole or not at all.
TEST_F(Kommandos, SetWhatTheScorecardShows) {
    const std::string head =
        "Gruppe;Bezeichnung;Quelle;Nummer;Kostenstelle;Grenzen;Besser;Geringfügig;Vergleich\n";
    // The limits are quoted because the semicolon between them also separates the columns. The
    // first line sets 880 against 1000, which is -12,00 %; with more being better, that lies
    // beyond the second limit of 10 and is marked with !!.
    Write("card.csv", head + "Ertrag;;KOST 1;8000;100;\"5;10\";mehr;;1000\n"
                             "Ertrag;Stahl;KOST 1;4000;;10;weniger;50;1000\n"
                             "Ertrag;Stahl im Vorjahr;KOST 1;4000;;10;weniger;50;Vorjahr\n");
    Write("wrong.csv", head + "Ertrag;;KOST 3;8000;;;;;\n"
                              "Ertrag;;KOST 1;8100;;;;;\n"
                              "Ertrag;;KOST 1;8000;300;;;;\n"
                              "Ertrag;;Kennzahl;3060;;;;;\n"
                              "Ertrag;;KOST 1;8000;;5 %;;;\n"
                              "Ertrag;;KOST 1;4000;;;besser;;\n"
                              "Ertrag;;KOST 1;100;;;;;Budget\n"
                              "Ertrag;;KOST 1;8000;100;;;;0,00\n");
    Write("groups.csv", head + "A;;KOST 1;8000;;;;;\nB;;KOST 1;8000;;;;;\nC;;KOST 1;8000;;;;;\n"
                               "D;;KOST 1;8000;;;;;\nE;;KOST 1;8000;;;;;\n");
    // Vermögen comes back after Neu, yet its heading is expected once, at the place where it first
    // appeared.
    Write("order.csv", head + "Vermögen;;KOST 1;8000;;;;;\nNeu;;KOST 1;4000;;;;;\n"
                              "Vermögen;;KOST 1;4000;;;;;\nRentabilität;;KOST 1;8000;;;;;\n");
    Write("empty.csv", head);
    Write("nameless.csv", head + ";;KOST 1;8000;;;;;\n");
    // The two postings supply the amounts 880 and 1020 that the later cases compare, so they have
    // to come before any file is loaded. The last case shows that the refused files left the lines
    // of card.csv in place.
    Check({
        {R"("$host" analysis scorecard --data .)", 0, "Vermögen\n  Eigenkapital"}, // as it is shipped
        {R"("$host" analysis scorecard --data .)", 0, "None of these figures is there for "},
        {R"("$host" post 8000 100 880 "Verkauf" --date 01.2025 --data .)", 0, ""},
        {R"("$host" post 4000 110 1020 "Stahl" --date 01.2025 --data .)", 0, ""},
        {R"("$host" forecast 01.2025 --data .)", 0, ""},
        {R"("$host" analysis scorecard --lines order.csv --data . | grep ^[NRV] | xargs)", 0,
         "Vermögen Neu Rentabilität\n"},
        {R"("$host" analysis scorecard --lines card.csv --data .)", 0,
         "!!880,00      1.000    -12,00 %        2"},
        {R"("$host" analysis scorecard --data .)", 0, "  Stahl im Vorjahr"},
        {R"("$host" analysis scorecard --data .)", 0, "  Erlöse, Fertigung"},
        {R"("$host" analysis scorecard --lines wrong.csv --data .)", 1,
         "Line 2: \"KOST 3\" is none of KOST 1"},
        {R"("$host" analysis scorecard --lines wrong.csv --data .)", 1, "Line 3: there is no row 8100"},
        {R"("$host" analysis scorecard --lines wrong.csv --data .)", 1,
         "Line 4: there is no cost centre 300"},
        {R"("$host" analysis scorecard --lines wrong.csv --data .)", 1, "Line 5: there is no Kennzahl 3060"},
        {R"("$host" analysis scorecard --lines wrong.csv --data .)", 1, "Line 6: \"5 %\" is no amount"},
        {R"("$host" analysis scorecard --lines wrong.csv --data .)", 1, "Line 7: \"besser\" is none of mehr"},
        {R"("$host" analysis scorecard --lines wrong.csv --data .)", 1, "Line 8: \"Budget\" is no amount"},
        {R"("$host" analysis scorecard --lines wrong.csv --data .)", 1, "Line 9: \"Vergleich\" can't be 0"},
        {R"("$host" analysis scorecard --lines groups.csv --data .)", 1,
         "Line 6: a scorecard has four groups"},
        {R"("$host" analysis scorecard --lines empty.csv --data .)", 1, "the file has no lines"},
        {R"("$host" analysis scorecard --lines nameless.csv --data .)", 1, "Line 2: \"Gruppe\" is missing"},
        {R"("$host" analysis scorecard --data .)", 0, "!!880,00"},
    });
    // The text breaks off inside a tag, so it can't be read as XML any more. Without a WHERE the
    // statement hits every stored scorecard.
    Ask("UPDATE KostBalancedScoreCard SET m_strXML = \"<BalancedScoreCardItem><Gro\"");
    // A valid file such as card.csv repairs the damage, and only after it does emptying the unit
    // succeed; groups.csv is refused here as before and must not overwrite anything. The cases
    // with rechte.ini stand at the end because the file restricts every command that follows, and
    // the second one adds to the section the first one began.
    Check({
        {R"("$host" analysis scorecard --data .)", 1, "Die Scorecard 0 ist nicht lesbar."},
        {R"("$host" analysis scorecard --lines groups.csv --data .)", 1, "the scorecard stays as it was"},
        {R"("$host" empty --unit 2 --yes --data .)", 1, "Die Scorecard 0 ist nicht lesbar."},
        {R"("$host" exchange --data .)", 1, "nothing was exchanged"},
        {R"("$host" analysis scorecard --lines groups.csv --data . 2>&1 | grep -c "no scorecard")", 1, "0\n"},
        {R"("$host" analysis scorecard --lines card.csv --data .)", 0, "!!880,00      1.000"},
        {R"("$host" empty --unit 2 --yes --data .)", 0, ""},
        {R"("$host" analysis scorecard --date 01.2025 --data .)", 2, "--date doesn't go with scorecard"},
        {R"(printf "[$(id -un)]\nControlling=1\n" >rechte.ini; "$host" analysis scorecard --data .)", 1,
         "a scorecard is about all cost centres, and you may not see all of them"},
        {R"(printf "KOST/Berechtigung für alle Kostenstellen=1\n" >>rechte.ini
            "$host" analysis scorecard --data .)",
         1, "\"Kuvestra\" und \"Berechtigung für alle Kostenstellen\""},
    });
}

TEST(Scorecard, IsMadeOfEveryTemplateThatIsShipped) {
    KostHost host;
    TKostBalancedScoreCards cards(&host.Project());
    std::uint32_t number = 0;
    for (const PtString name : {"Standard-BSC", "Risikomanagement/Risikoueberwachung"}) {
        // Scheme 3 uses the plain file and scheme 4 the one ending in _compact, so Standard-BSC
        // stands for Standard-BSC.xml and Standard-BSC_compact.xml.
        for (const std::int32_t scheme : {3, 4}) {
            const PtString file = name + (scheme == 4 ? "_compact.xml" : ".xml");
            Ref<TKostBalancedScoreCard> card;
            // A result other than 0 ends the test here, before the loops below use the card.
            ASSERT_EQ(cards.CreateBalancedScoreCard(
                          ++number, name, -1, Path(ZERNA_SOURCE) / "shipped/import/kost/bsc-vorlagen" / file,
                          card.Out()),
                      0)
                << file;
            std::int32_t judged = 0, ofScheme = 0;
            for (std::int32_t group = 0; group < TKostBalancedScoreCard::Gruppen; ++group) {
                for (std::int32_t i = 0; i < card->GetCodeCount(group); ++i) {
                    const auto& line = *card->GetBSCLine({group, i});
                    // The comparison counts as 0 or 1, so a line is added only if it has both
                    // limits and a definition.
                    judged += line.HasGrenzen() && !line.definition.IsEmpty();
                    // For scheme 4 this counts definitions that begin with kz[4, and so notices a
                    // template filled with figures of the other scheme.
                    ofScheme += line.definition.StartsWith("kz[" + PtString(scheme) + ",");
                }
            }
            EXPECT_GE(judged, 8) << file;
            EXPECT_GE(ofScheme, 7) << file;
        }
    }
}
