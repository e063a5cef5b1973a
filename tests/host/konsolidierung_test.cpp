// A holding that adds up two companies, by commands and a file that a person writes.
#include "kommandos.h"

// The tests run consolidate on client 30 and compare what it stores with the postings of its
// members, 10010 and 20. The fixture gives both members values in 01.2025, while client 30 gets
// fiscal years but no rows or cost centres. A list read with --members is remembered, and later
// commands without that option work with it. So the commands within a test build on each other and
// can't be reordered.
class Holding : public Kommandos {
protected:
    Holding() {
        // The order of these two calls matters: databases are numbered as clients are created, so
        // client 30 gets mandant5.db, which Stored() opens by that name.
        Good(R"("$host" create 20 "Laden GmbH" --from 01.2025 --years 2 --data "$data")");
        Good(R"("$host" create 30 "Holding" --from 01.2025 --years 2 --data "$data")");
        Write("rows.csv", "Nummer;Bezeichnung;Art;Formel\n4000;Material;Kostenart;\n");
        Write("cost-centres.csv", "Nummer;Bezeichnung\n100;Theke\n110;Lager\n");
        Good(R"("$host" import rows "$data/rows.csv" --client 20 --data "$data")");
        Good(R"("$host" import cost-centres "$data/cost-centres.csv" --client 20 --data "$data")");
        // Each amount is different, so a sum shows who is in it: cost centre 100 has 100,10 + 20 =
        // 120,10 and 110 has 7 + 3 = 10.
        for (const char* const posted : {"4000 100 100,10 --client 10010", "4000 110 7 --client 10010",
                                         "4000 100 20 --client 20", "4000 110 3 --client 20"})
            Good("\"$host\" post " + std::string(posted) + " --date 01.2025 --data \"$data\"");
    }
    // Actual values by cost centre.
    std::string Stored() {
        return Good(
            R"(sqlite3 "$data/mandant5.db" "SELECT m_KostenStelle, sum(m_Betrag) FROM KostBeleg GROUP BY 1")");
    }
};

TEST_F(Holding, IsTheSumOfItsMembers) {
    Write("all.csv", "Mandant\n10010\n20\n");
    Write("mapped.csv", "Mandant;Kreis;Kostenstellen;Ziel\n10010;KOST 1;100-199;500\n20;;\"100;110\";5100\n");
    Write("moved.csv", "Mandant;Kostenstellen;Ziel\n10010;;\n20;100-199;5100-5199\n");
    // Without --create the second command fails, as client 30 has nothing to put the values into.
    // Its list is kept all the same: the third command names no file and adds up both members.
    Check({
        {R"("$host" consolidate 01.2025 --client 30 --data .)", 1, "this unit has no members yet"},
        {R"("$host" consolidate 01.2025 --members all.csv --client 30 --data .)", 1,
         "not all of it was consolidated: the messages above tell why"},
        {R"("$host" consolidate 01.2025 --create --client 30 --data .)", 0,
         "01.2025 is the sum of the members."},
    });
    EXPECT_EQ(Stored(), "100|120.1\n110|10.0\n");
    EXPECT_THAT(Good(R"("$host" vouchers 4000 100 --date 01.2025 --members --client 30 --data "$data")"),
                testing::AllOf(testing::ContainsRegex("4000 +100,10 +10010\n"),
                               testing::ContainsRegex("4000 +20,00 +20\n"),
                               testing::ContainsRegex("Sum +120,10\n")));
    // Exit code 2 stands for a wrong command line, 1 for a command that could not do its work or
    // found a difference. The holding has the years 2025 and 2026, so 01.2027 is outside. One
    // posting of 1 in February is enough to make the check from January to March fail.
    Check({
        {R"("$host" consolidate 03.2025 --check --plan --client 30 --data .)", 2, "it takes no --plan"},
        {R"("$host" consolidate 03.2025 --from 04.2025 --client 30 --data .)", 2, "--from is a later month"},
        {R"("$host" consolidate 01.2027 --from 12.2026 --client 30 --data .)", 1,
         "no fiscal year has this date"},
        {R"("$host" consolidate 03.2025 --from 01.2025 --client 30 --check --data .)", 0,
         "01.2025 to 03.2025 agrees with the members."},
        {R"("$host" post 4000 100 1 --date 02.2025 --client 20 --data .)", 0, ""},
        {R"("$host" consolidate 03.2025 --from 01.2025 --client 30 --check --data .)", 1,
         "01.2025 to 03.2025 does not agree with the members"},
        {R"("$host" consolidate 01.2025 --members mapped.csv --create --client 30 --data .)", 0, ""},
    });
    // A new list replaces the old values instead of adding to them, so 100 and 110 are gone. Cost
    // centre 500 has 100,10 + 7 = 107,10 of client 10010, and 5100 has 20 + 3 = 23 of client 20.
    EXPECT_EQ(Stored(), "500|107.1\n5100|23.0\n");
    Check({{R"("$host" consolidate 01.2025 --members moved.csv --create --client 30 --data .)", 0, ""}});
    // A range as target moves each cost centre by the same distance: 100 becomes 5100 and 110
    // becomes 5110. An empty target leaves the numbers of client 10010 alone.
    EXPECT_EQ(Stored(), "100|100.1\n110|7.0\n5100|20.0\n5110|3.0\n");
    Write("one.csv", "Mandant\n10010\n");
    // Dropping client 20 is reported with exit code 1, but the shorter list holds, so the next run
    // succeeds with client 10010 alone.
    Check({{R"("$host" consolidate 01.2025 --members one.csv --client 30 --data .)", 1,
            "KOST 1 von Mandant 20 wird nicht mehr konsolidiert"},
           {R"("$host" consolidate 01.2025 --client 30 --data .)", 0, "01.2025 is the sum of the members."}});
    EXPECT_EQ(Stored(), "100|100.1\n110|7.0\n");
}

TEST_F(Holding, TakesBackWhatKeepsAFiscalYear) {
    Write("one.csv", "Mandant\n20\n");
    // The consolidated value counts as a posting of client 30, so its year 2026 can't be deleted
    // until undo has taken that one posting back.
    Check({
        {R"("$host" post 4000 100 5 --date 01.2026 --client 20 --data .)", 0, ""},
        {R"("$host" consolidate 01.2026 --members one.csv --create --client 30 --data .)", 0, ""},
        {R"("$host" delete --year 2026 --yes --client 30 --data .)", 1, "liegen Buchungen vor"},
        {R"("$host" undo "Konsolid. Mand.20 01.2026" --client 30 --data .)", 0, "postings: 1"},
        {R"("$host" delete --year 2026 --yes --client 30 --data .)", 0, ""},
    });
}

// Somebody forgot which client is the holding.
TEST_F(Holding, ReleasesAMemberThatWasMadeAGroup) {
    Write("members.csv", "Mandant\n10010\n20\n");
    Write("wrong.csv", "Mandant\n30\n10010\n");
    Write("none.csv", "Mandant\n");
    // Client 30 already contains client 20, so client 20 can't take in client 30 as well. The
    // refused file leaves client 20 without members, also without 10010 from its second line.
    Check({
        {R"("$host" consolidate 01.2025 --members members.csv --create --client 30 --data .)", 0, ""},
        {R"("$host" consolidate 01.2025 --members wrong.csv --client 20 --data .)", 1,
         "KOST 1 von Mandant 30 kann nicht konsolidiert werden"},
        {R"("$host" consolidate 01.2025 --client 20 --data .)", 1, "this unit has no members yet"},
        {R"("$host" consolidate 01.2025 --client 30 --check --data .)", 0, "agrees with the members"},
    });
    Write("wrong.csv", "Mandant\n10010\n");
    // With 10010 in client 20, client 30 no longer agrees with its members. An empty list takes
    // those values out again but keeps client 20's own postings, so client 30 agrees without a new
    // consolidation.
    Check({
        {R"("$host" consolidate 01.2025 --members wrong.csv --client 20 --data .)", 0, "is the sum"},
        {R"("$host" consolidate 01.2025 --client 30 --check --data .)", 1, "does not agree"},
        {R"("$host" consolidate 01.2025 --members none.csv --client 20 --data .)", 0,
         "This unit has no members any more, and nothing of them in 01.2025."},
        {R"("$host" consolidate 01.2025 --client 30 --check --data .)", 0, "agrees with the members"},
        {R"("$host" consolidate 01.2025 --client 20 --data .)", 1, "this unit has no members yet"},
    });
}

TEST_F(Holding, KeepsItsMembersWhereAFileIsWrong) {
    Write("all.csv", "Mandant\n10010\n20\n");
    Write("one.csv", "Mandant\n10010\n");
    // The closed January stops the whole range, and the list in one.csv isn't taken over either.
    // Closing at 12.2024 moves the limit back before January, so the files below are refused for
    // their own faults.
    Check({{R"("$host" consolidate 01.2025 --members all.csv --create --client 30 --data .)", 0, ""},
           {R"("$host" close 01.2025 --client 30 --data .)", 0, ""},
           {R"("$host" consolidate 02.2025 --from 01.2025 --members one.csv --client 30 --data .)", 1,
            "nothing was consolidated, and the members stay as they were"},
           {R"("$host" close 12.2024 --client 30 --data .)", 0, ""}});
    const struct {
        const char* lines;
        const char* fault;
    } files[] = {
        {"11;;;\n", "Line 2: there is no client 11"},
        {"20;KOST 3;;\n", "Line 2: \"KOST 3\" is none of KOST 1, KOST 2"},
        {"20;;199-100;\n", "Line 2: \"199-100\" ends before it begins"},
        {"20;;100-199;500-510\n", "Line 2: \"Ziel\" is one cost centre"},
        {"20;;100-199;50-149\n", "Line 2: \"Ziel\" is one cost centre"},
        {"20;;100-199;500\n20;;200-299;\n", "client 20 has lines that put cost centres into one"},
        {"20;;100-199;\n20;;150;\n", "cost centres of client 20 stand in two lines"},
        {"30;;;\n", "KOST 1 von Mandant 30 kann nicht konsolidiert werden"},
    };
    for (const auto& [lines, fault] : files) {
        Write("wrong.csv", "Mandant;Kreis;Kostenstellen;Ziel\n" + std::string(lines));
        Check({{R"("$host" consolidate 01.2025 --members wrong.csv --client 30 --data .)", 1, fault}});
    }
    // This would fail if one of the refused files had replaced the list of both members.
    Check({{R"("$host" consolidate 01.2025 --client 30 --check --data .)", 0, "agrees with the members"}});
}
