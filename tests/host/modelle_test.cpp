// Master data that several clients have alike, on the command line.
#include "kommandos.h"

using testing::HasSubstr;

TEST_F(Kommandos, GiveClientsTheSameMasterData) {
    Check({
        {R"("$host" model make 7 Handwerk --data .)", 0, "Model 7, Handwerk, is ready."},
        {R"("$host" model make 7 Handwerk --data .)", 1, "there is a model 7 already"},
        {R"("$host" model make 1000 Handwerk --data .)", 2, "models have the numbers 1 to 999"},
        {R"("$host" model make 8 --data .)", 2, "NAME is missing"},
        {R"("$host" model copy --data .)", 2, "NUMBER is missing"},
        {R"("$host" model copy 7 --data .)", 1, "the unit has rows or cost centres already"},
        {R"("$host" model compare --data .)", 2, "the unit has no model"},
        {R"("$host" model compare 7 --data .)", 0, "No differences from model 7"},
        {R"("$host" export model ../models --model 7 --data .)", 0, "written to ../models"},
        {R"("$host" export model ../models --model 9 --data .)", 1, "there is no model 9"},
        {R"("$host" import model ../models/Modell7.xml --data .)", 1, "--replace puts it in the place"},
        {R"("$host" import model ../models/Modell7.xml --replace --data .)", 0, "Imported"},
        {R"("$host" create 20 Kopie --data . && "$host" model copy 7 --client 20 --data .)", 0,
         "KOST 1 has a copy of model 7, Handwerk."},
        {R"("$host" create 30 Teilhaber --data . &&
            "$host" model share 7 --own-cost-centres --client 30 --data .)",
         0, "KOST 1 shares model 7, Handwerk."},
    });
    // What one changes in the shared rows all of them have, and cost centres are each one's own.
    Write("rows.csv", "Nummer;Bezeichnung\n4000;Holz\n");
    Write("cost-centres.csv", "Nummer;Bezeichnung\n100;Tischlerei\n");
    Good(R"(cd "$data" && "$host" import rows rows.csv --client 30 --data .)");
    Good(R"(cd "$data" && "$host" import cost-centres cost-centres.csv --client 30 --data .)");
    Check({
        {R"("$host" model compare --client 20 --data .)", 0,
         "Die Bezeichnung von Zeile 4000 Material unterscheidet sich von der des Modells: Holz.\n"},
        {R"("$host" model align --client 20 --data .)", 0, "Das wurde korrigiert."},
        {R"("$host" model compare --client 20 --data .)", 0, "No differences"},
        {R"("$host" list rows --client 20 --data .)", 0, "Holz"},
        {R"("$host" list cost-centres --client 20 --data .)", 0, "Fertigung"},
        {R"("$host" list cost-centres --client 30 --data .)", 0, "Tischlerei"},
        {R"("$host" list models --data .)", 0, "Handwerk"},
    });
}

// The example's own client, one that shares its master data and one that has a copy of them, by a file.
TEST(Modelle, MakeTheSameReportsOfTheSamePostings) {
    const Shell shell;
    setenv("source", Path(ZERNA_SOURCE).Native(), 1);
    const auto [code, output, errors] = shell.Run(R"(set -e
        "$source/scripts/example-client" "$host" "$data" >/dev/null 2>&1
        files=$data/files
        for client in 20010 20020; do
            run() { "$host" "$@" --client $client --data "$data/firm" >/dev/null 2>&1; }
            postings() { run import postings "$files/$1.csv" --section $2 --format "$files/formats.ini" --date 01.2025; }
            postings plan Plan
            for plan in detail-plan staff machines coating loans; do
                run import detail-plans "$files/$plan.csv" --date 01.2025
            done
            postings postings Buchungen
            postings quantities Mengen
            run allocate --year --date 01.2025
            run allocate --year --date 01.2025 --plan
            run forecast 06.2025
            mkdir -p "$data/firm/$client/fibu"
            cp "$files/accounting.csv" "$data/firm/$client/fibu/stamm.csv"
            cp "$files/accounting-2025.csv" "$data/firm/$client/fibu/2025-01.csv"
            run liquidity --payment-statistics --credit-limit 250000 --interest "9,5;14"
        done
        reports() {
            "$host" report --data "$data" | sed '1,2d;/^$/,$d' | while read -r name; do
                "$host" report "$name" --client $1 --data "$2" | sed '1s/.*, //'
            done
        }
        cd "$data"
        reports 10010 . >own
        reports 20010 firm >shared
        reports 20020 firm >copied
        test $(grep -c . own) -gt 1000
        diff own shared
        diff own copied)");
    EXPECT_EQ(code, 0) << output << errors;
}
