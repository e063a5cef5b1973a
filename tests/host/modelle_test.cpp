// Master data that several clients have alike, on the command line.
#include "kommandos.h"

using testing::HasSubstr;
using testing::Not;

// A model is made from the master data of a unit, and other clients either copy it or share it. A
// copy stays as it is until align brings it up to date, while sharing clients work on the model
// itself. Client 20 is the copy and client 30 the sharer, so a change made through client 30 must
// show up as a difference in client 20.
TEST_F(Kommandos, GiveClientsTheSameMasterData) {
    // The order counts: model 7 must exist before it is refused as a duplicate, compared, exported
    // and read back from the exported file. Client 10010 is the source of the model but isn't tied
    // to it, so compare needs the number there.
    Check({
        {R"("$host" model make 7 Handwerk --data .)", 0, "Model 7, Handwerk, is ready."},
        {R"("$host" model make 7 Handwerk --data .)", 1, "there is a model 7 already"},
        {R"("$host" model make 1000 Handwerk --data .)", 2, "models have the numbers 1 to 999"},
        {R"("$host" model make 8 --data .)", 2, "NAME is missing"},
        {R"("$host" model make 8 "" --data .)", 2, "NAME is missing"},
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
    // Client 30 has renamed row 4000 in the model, so the copy differs until it is aligned. Cost
    // centre 100 was renamed for client 30 alone because of --own-cost-centres, and client 20
    // still lists Fertigung. After its copy, client 20 needs no model number for compare and
    // align.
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

// A client's own cost types keep their accounts, and nobody is told otherwise.
TEST_F(Kommandos, TellWhatAnAlignmentLeaves) {
    // Client 20 has a copy and can add a row of its own to it. Client 30 shares the model, so what
    // it imports below changes the model that client 20 is aligned with.
    Good(R"("$host" model make 7 Handwerk --data "$data" && "$host" create 20 Kopie --data "$data" &&
            "$host" model copy 7 --client 20 --data "$data" && "$host" create 30 Teilhaber --data "$data" &&
            "$host" model share 7 --client 30 --data "$data")");
    // Row 4500 takes ten accounts out of the middle of the range that the model is about to give
    // to row 4000.
    Write("own.csv", "Nummer;Bezeichnung;Art;Konten\n4500;Eigenes;Kostenart;4500-4509\n");
    Write("shared.csv", "Nummer;Konten\n4000;4000-4999\n8000;8000-8999\n");
    Good(R"(cd "$data" && "$host" import rows own.csv --client 20 --data . &&
            "$host" import rows shared.csv --client 30 --data .)");
    // Both output streams are joined, so the expectations below find their text whichever stream
    // it was written to.
    const std::string aligned = Good(R"("$host" model align --client 20 --data "$data" 2>&1)");
    EXPECT_THAT(aligned,
                HasSubstr("FIBU 4000 - 4999\nStammdaten:\nDas wurde korrigiert, soweit die Konten frei "
                          "sind.\n"));
    // Nobody else holds accounts from 8000 to 8999, so here the message comes without the
    // restriction that row 4000 gets.
    EXPECT_THAT(aligned, HasSubstr("FIBU 8000 - 8999\nStammdaten:\nDas wurde korrigiert.\n"));
    EXPECT_THAT(aligned, HasSubstr("Left as they are: formulas"));
    // Of 4000-4999 the copy gets what row 4500 leaves free: 4000-4499 and 4510-4999.
    EXPECT_THAT(Good(R"("$host" list rows --client 20 --data "$data")"), HasSubstr("4000-4499;4510-4999"));
}

// What one client enters there, all of them have, and nobody could get rid of it.
TEST_F(Kommandos, DeleteFromAModelWhatNoneOfItsClientsUses) {
    Good(R"(cd "$data" && "$host" model make 7 Handwerk --data . &&
            for client in 20 30; do
                "$host" create $client Teilhaber --from 01.2025 --data . &&
                "$host" model share 7 --client $client --data .
            done)");
    Write("typo.csv", "Nummer;Bezeichnung;Art\n8205;Erlöhse;Kostenart\n");
    Write("other.csv", "Nummer;Bezeichnung\n555;Versuch\n");
    // The row and the cost centre come in through client 20 and are used by client 30, so deleting
    // them has to look at both. Client 20 can't delete them for itself, and --model 7 is refused
    // while client 30 has the posting. Once that voucher is gone, the same commands succeed. The
    // awk part picks the voucher's number from the first column of the find output.
    Check({
        {R"("$host" import rows typo.csv --client 20 --data . &&
            "$host" import cost-centres other.csv --client 20 --data .)",
         0, ""},
        {R"("$host" post 8205 555 10 --date 15.01.2025 --client 30 --data .)", 0, ""},
        {R"("$host" delete --row 8205 --client 20 --yes --data .)", 1, "\"--model 7\" deletes it there"},
        {R"("$host" delete --row 8205 --model 7 --yes --data .)", 1, "Mandant 30, KOST 1 (Werte, Buchungen"},
        {R"("$host" delete --cost-centre 555 --model 7 --yes --data .)", 1,
         "Mandant 30, KOST 1 (Werte, Buchungen"},
        {R"("$host" delete --unused --model 7 --data .)", 2, "only a --row or a --cost-centre"},
        {R"("$host" delete $("$host" find 10 --client 30 --data . | awk '/8205/ {print $1}') --client 30 --data .)",
         0, ""},
        {R"("$host" delete --unused --client 20 --data .)", 1, "\"--cost-centre NUMBER --model 7\""},
        {R"("$host" delete --row 8205 --model 7 --data .)", 0, "Would delete row 8205 Erlöhse"},
        {R"("$host" delete --row 8205 --model 7 --yes --data . 2>&1)", 0,
         "Deleted row 8205 Erlöhse\nWas sich ändert, gilt für alle, die das Modell teilen: Mandant 20, KOST "
         "1; "
         "Mandant 30, KOST 1."},
        {R"("$host" delete --cost-centre 555 --model 7 --yes --data .)", 0, "Deleted cost centre 555"},
        {R"("$host" report Kostenstellenliste --date 01.2025 --client 30 --data .)", 0, ""},
        {R"("$host" check --client 30 --data .)", 0, ""},
    });
    // Client 30 never deleted the row itself; it is gone there because the model has lost it.
    EXPECT_THAT(Good(R"("$host" list rows --client 30 --data "$data")"), Not(HasSubstr("8205")));
}

// One of them may be busy for a minute.
TEST_F(Kommandos, LetOthersChangeModelsWhileClientsAreAskedForADeletion) {
    Write("typo.csv", "Nummer;Bezeichnung\n8205;Erlöhse\n");
    // The voucher is deleted again because a posting on row 8205 would make the deletion below
    // fail for another reason than the one tested.
    Good(R"(cd "$data" && "$host" model make 7 Handwerk --data . &&
            "$host" create 20 Teilhaber --from 01.2025 --data . && "$host" model share 7 --client 20 --data . &&
            "$host" import rows typo.csv --client 20 --data . &&
            "$host" post 8205 100 10 --date 15.01.2025 --client 20 --data . &&
            "$host" delete $("$host" find 10 --client 20 --data . | awk '/8205/ {print $1}') --client 20 --data .)");
    // The first shell locks the client's database for 3 seconds, and the deletion starts 0.2
    // seconds later and has to wait for it. At about 1.7 seconds, sqlite3 asks for the write lock
    // on kanzlei.db. It has no waiting time set and would fail at once if the deletion held that
    // lock while waiting. The last wait hands on the deletion's exit code.
    Good(R"(cd "$data"
        file=mandant$(sqlite3 manager.db 'SELECT m_nDatenbank FROM Mandant WHERE m_ulNummer = 20').db
        (echo 'BEGIN IMMEDIATE;'; sleep 3; echo 'COMMIT;') | sqlite3 "$file" &
        sleep 0.2
        "$host" delete --row 8205 --model 7 --yes --data . &
        sleep 1.5
        sqlite3 kanzlei.db 'BEGIN IMMEDIATE; COMMIT;' && wait $!)");
    EXPECT_THAT(Good(R"("$host" list rows --client 20 --data "$data")"), Not(HasSubstr("8205")));
}

TEST_F(Kommandos, EndTheSharingOfAUnitThatIsEmptied) {
    // Emptying must end the sharing and must not empty the model. Otherwise the next deletion
    // would reach the rows that other clients use.
    Good(R"(cd "$data" && "$host" model make 7 Handwerk --data . &&
            "$host" create 20 Teilhaber --from 01.2025 --data . &&
            "$host" model share 7 --client 20 --data . &&
            "$host" empty --unit 1 --yes --client 20 --data .)");
    EXPECT_THAT(Good(R"("$host" list rows --client 20 --data "$data")"), Not(HasSubstr("Material")));
    // The comparison still finds row 4000 in the model and misses it only in the unit. As the unit
    // is empty and tied to no model, it can take a copy.
    Check({{R"("$host" model leave --client 20 --data .)", 1, "the unit shares no model"},
           {R"("$host" model compare 7 --client 20 --data .)", 0, "4000, Material existiert nicht"},
           {R"("$host" model copy 7 --client 20 --data .)", 0, "has a copy of model 7"}});
}

// A receiver that only one of them has would keep all others from allocating any month.
TEST_F(Kommandos, AllocateInASharedModelToItsOwnCostCentresOnly) {
    Good(R"(cd "$data" && "$host" model make 7 Handwerk --data . &&
            "$host" create 20 Teilhaber --from 01.2025 --data . &&
            "$host" model share 7 --own-cost-centres --client 20 --data .)");
    // With --own-cost-centres these two belong to client 20 only, and the model knows nothing of
    // 555 and 556.
    Write("own.csv", "Nummer;Bezeichnung\n555;Eigene\n556;Zweite\n");
    Good(R"("$host" import cost-centres "$data/own.csv" --client 20 --data "$data")");
    const std::string head = "Nummer;Bezeichnung;Verfahren;Kostenstelle;Zeile;Empfänger\n";
    // The first three cases name a cost centre that the model lacks: as receiver, within a range
    // of receivers, and as sender. The range 550-560 would match 555 and 556 of client 20, but
    // that doesn't count. The last case uses 100 and 110 and goes through.
    for (const auto& [receivers, code, text] :
         std::initializer_list<std::tuple<const char*, int, const char*>>{
             {"100;4000;555=100", 1, "das hat keine Kostenstelle 555."},
             {"100;4000;550-560=50", 1, "das hat keine Kostenstelle 550 - 560."},
             {"555;4000;110=100", 1, "das hat keine Kostenstelle 555."},
             {"100;4000;110=100", 0, ""}}) {
        Write("allocations.csv", head + "9100;Umlage;nach Prozent;" + receivers + "\n");
        Check({{R"("$host" import allocations allocations.csv --client 20 --data .)", code, text}});
    }

    // A line that is refused leaves nothing behind, also in the client's own data.
    Write("manual.csv", head + "9110;Hausmeister;manuelle Umlage;555;4000;\n");
    // A manual allocation is also noted at its cost centre, in m_ulUmlageZeile. That field is in
    // the client's database and not in the model, so it has to be checked separately after the
    // refusal.
    Check({{R"("$host" import allocations manual.csv --client 20 --data .)", 1,
            "das hat keine Kostenstelle 555."},
           {R"(sqlite3 mandant4.db 'SELECT count(*) FROM Kostenstelle WHERE m_ulUmlageZeile <> 0')", 0,
            "0\n"}});
}

// The other way round: one of them has cost centres of his own, and lacks those that the others name.
TEST_F(Kommandos, AllocateWithoutTheCostCentresThatOnlyOthersHave) {
    Write("own.csv", "Nummer;Bezeichnung\n555;Filiale\n560;Halle\n");
    Write("area.csv", "Nummer;Bezeichnung;Mitglieder\n560;Werkstatt;100-110\n");
    // This returns the result instead of insisting on success, since one of the calls below is
    // meant to fail. The command text ends with the option --client, to which the number is added.
    const auto allocate = [this](const std::string& client, const std::string& lines) {
        Write("allocations.csv", "Nummer;Bezeichnung;Verfahren;Kostenstelle;Zeile;Empfänger\n" + lines);
        return shell.Run(R"(cd "$data" && "$host" import allocations allocations.csv --data . --client )" +
                         client);
    };
    // Client 20 shares the cost centres too, so 555 and 560 enter the model. Client 30 has its
    // own: 555 is missing there, and 560 is an area made up of 100 to 110.
    Good(R"(cd "$data" && "$host" model make 7 Handwerk --data . &&
            for client in 20 30; do "$host" create $client Teilhaber --from 01.2025 --data .; done
            "$host" model share 7 --client 20 --data . &&
            "$host" model share 7 --own-cost-centres --client 30 --data . &&
            "$host" import cost-centres own.csv --client 20 --data . &&
            "$host" import cost-centres area.csv --client 30 --data . &&
            "$host" post 4000 100 1000 --date 01.2025 --client 30 --data . &&
            "$host" post 8000 100 -300 --date 01.2025 --client 30 --data .)");
    // The rows cover a sender that client 30 lacks (9100), a receiver that it lacks (9110), and
    // its area 560 as receiver (9120) and as sender (9130). Row 9150 is the manual one that is
    // needed further down.
    EXPECT_EQ(allocate("20", "9100;Umlage Filiale;nach Prozent;555;4000;100=100\n"
                             "9110;Umlage Fertigung;nach Prozent;100;4000;\"110=60;555=40\"\n"
                             "9120;Erlöse;nach Prozent;100;8000;560=100\n"
                             "9130;Umlage Halle;nach Prozent;560;4000;100=100\n"
                             "9150;Hausmeister;manuelle Umlage;110;4000;\n")
                  .code,
              0);
    const auto [code, output, errors] =
        shell.Run(R"("$host" allocate --date 01.2025 --client 30 --data "$data")");
    // Receivers that are missing give a warning but don't stop the month. Of the 1000 on cost
    // centre 100, 60 percent go to 110, which makes 600,00, and the share of 555 goes to nobody.
    EXPECT_EQ(code, 0) << errors;
    EXPECT_THAT(output, HasSubstr("600,00"));
    EXPECT_THAT(errors,
                HasSubstr("Umlagezeile 9110: Empfänger, die es hier nicht gibt, bekommen nichts: 555."));
    // Number 560 does exist in client 30, but as an area it can't receive anything and is reported
    // like a missing one.
    EXPECT_THAT(errors,
                HasSubstr("Umlagezeile 9120: Empfänger, die es hier nicht gibt, bekommen nichts: 560."));

    // A cost centre has one manual row, whoever of them made it.
    EXPECT_THAT(allocate("30", "9160;Zweiter;manuelle Umlage;110;4000;\n").errors,
                HasSubstr("Die Kostenstelle Nummer 110 wird in der Umlagezeile 9150 verwendet."));
    EXPECT_EQ(allocate("30", "9170;Kantine;manuelle Umlage;100;4000;\n").code, 0);
    // Each client posts on the manual row that the other one made, so such a row works for both
    // although client 30 has its own cost centres.
    Check({{R"("$host" post 9150 100 25 --date 01.2025 --client 30 --data .)", 0, "25,00: 9150 Hausmeister"},
           {R"("$host" post 9170 110 25 --date 01.2025 --client 20 --data .)", 0, "25,00: 9170 Kantine"}});
}

// Both find the unit empty, and wait for the same database.
TEST_F(Kommandos, GiveAUnitOnlyOneModel) {
    Good(R"("$host" model make 7 Handwerk --data "$data" && "$host" model make 8 Handel --data "$data" &&
            "$host" create 20 Neu --data "$data")");
    // The lock of one second holds up both share commands, so each has begun before either can
    // write. The one that comes second must look again whether the unit is still empty. A plain
    // wait returns 0, so the refusal of one command doesn't make Good() fail.
    const std::string both = Good(R"(cd "$data"
        (echo 'BEGIN IMMEDIATE;'; sleep 1; echo 'COMMIT;') | sqlite3 mandant4.db &
        sleep 0.2
        "$host" model share 7 --client 20 --data . 2>&1 &
        "$host" model share 8 --client 20 --data . 2>&1 &
        wait)");
    // Which of the two comes first is left to chance, so the number of the model isn't part of the
    // expected text.
    EXPECT_THAT(both, HasSubstr("KOST 1 shares model"));
    EXPECT_THAT(both, HasSubstr("the unit has rows or cost centres already"));
}

TEST_F(Kommandos, ListEachOfTheModelsThatAreWrittenAtOnce) {
    Good(R"("$host" model make 7 Handwerk --data "$data" && "$host" model make 8 Handel --data "$data")");
    // Both exports add their model to the same Modellimport.xml. The lock on kanzlei.db brings
    // them together, and if each wrote the list from what it had read before, the later one would
    // drop the other's entry.
    const std::string list = Good(R"(cd "$data"
        (echo 'BEGIN IMMEDIATE;'; sleep 1; echo 'COMMIT;') | sqlite3 kanzlei.db &
        sleep 0.2
        "$host" export model ../models --model 7 --data . 2>&1 &
        "$host" export model ../models --model 8 --data . 2>&1 &
        wait
        cat ../models/Modellimport.xml)");
    EXPECT_THAT(list, HasSubstr("<DateiName>Modell7.xml"));
    EXPECT_THAT(list, HasSubstr("<DateiName>Modell8.xml"));
}

TEST_F(Kommandos, AskWhoMayUseModels) {
    // The name becomes part of a section heading in rechte.ini, so the line break at its end has
    // to go.
    const std::string user = Good("id -un | tr -d '\\n'");
    // The model and its file are made before the rights are cut down, as the commands below need
    // both to exist.
    Good(
        R"("$host" model make 7 Handwerk --data "$data" && "$host" export model "$data/../models" --model 7 --data "$data")");
    Write("rechte.ini", "[" + user + "]\nControlling=1\nKOST/Berechtigung für alle Kostenstellen=1\n");
    // This user sees every cost centre but may not write: comparing works and aligning doesn't.
    Check({{R"("$host" model compare 7 --data .)", 0, "No differences"},
           {R"("$host" model align 7 --data .)", 1, "may not change this data"}});
    // Now it is the other way round: the user may write but doesn't see every cost centre. Even
    // compare is refused then, as a model shows them all.
    Write("rechte.ini", "[" + user + "]\nControlling=1\nControlling/Schreiben=1\n");
    for (const char* const command :
         {"export model ../more --model 7", "import model ../models/Modell7.xml --replace",
          "model make 8 Handel", "model compare 7"}) {
        const auto [code, output, errors] =
            shell.Run("cd \"$data\" && \"$host\" " + std::string(command) + " --data .");
        EXPECT_EQ(code, 1) << command;
        EXPECT_EQ(errors, "zerna-host: a model has all cost centres, and you may not see all of them\n");
    }
    Write("rechte.ini", "[" + user + "/10010]\n*=1\n");
    // Full rights for client 10010 alone don't reach the models, neither for changing nor for
    // looking.
    Check({{R"("$host" model make 8 Handel --data .)", 1, "may not change models"},
           {R"("$host" model compare 7 --data .)", 1, "may not see models"},
           {R"("$host" model copy 7 --data .)", 1, "may not see models"}});
}

// Master data that several share are the firm's, so a right for one client doesn't do.
TEST_F(Kommandos, AskWhoMayChangeWhatClientsShare) {
    const std::string user = Good("id -un | tr -d '\\n'");
    Good(R"(cd "$data" && "$host" model make 7 Handwerk --data . && for client in 20 30; do
            "$host" create $client "Teilhaber $client" --from 01.2025 --data . &&
            "$host" model share 7 --client $client --own-cost-centres --data .; done)");
    Write("rows.csv", "Nummer;Bezeichnung\n4000;Holz\n");
    Write("percent.csv", "Nummer;Bezeichnung;Prozent von\n4000;Holz;8000\n8000;Umsatz;\n");
    Write("new.csv", "Nummer;Bezeichnung;Prozent von\n4010;Leim;8000\n");
    Write("cost-centres.csv", "Nummer;Bezeichnung\n100;Tischlerei\n");
    // With this format, an import of postings can also add a row that is missing, which here means
    // adding it to the model.
    Write("formats.ini", "[Neu]\nMaxPos=4\nDatumformat=dd.mm.yyyy\nDatumBuch=1\nKostenart=2\nKostenstelle=3\n"
                         "Betrag=4\nAnlageKoA=YES\n");
    Write("neu.csv", "07.01.2025;4020;100;12\n");
    Write("alt.csv", "08.01.2025;4020;100;12\n");
    const std::string posted = R"(cd "$data" && "$host" import postings )";
    const std::string asNew = R"(.csv --format formats.ini --section Neu --client 20 --data . 2>&1)";
    // Row 4020 is new to the first file, so the import changes the model and says whom that
    // concerns. The second file finds the row there and has nothing to announce, so the order of
    // the two matters.
    EXPECT_THAT(Good(posted + "neu" + asNew), HasSubstr("gilt für alle, die das Modell teilen"));
    EXPECT_THAT(Good(posted + "alt" + asNew), Not(HasSubstr("gilt für alle")));
    // A new name for a shared row is accepted with a notice, but a new base for the percentage of
    // row 4000 is refused. The same file runs twice to check two parts of one message. Its other
    // line is imported all the same, and a row that is new, like 4010, may come with a base.
    Check({
        {R"("$host" import rows rows.csv --client 20 --data . 2>&1)", 0,
         "Was sich ändert, gilt für alle, die das Modell teilen: Mandant 20, KOST 1; Mandant 30, KOST 1."},
        {R"("$host" import rows percent.csv --client 20 --data .)", 1,
         "Line 2: Die Zeile 4000, Holz wird geteilt (Mandant 20, KOST 1; Mandant 30, KOST 1)"},
        {R"("$host" import rows percent.csv --client 20 --data .)", 1, "\"zerna-host model leave\" gives"},
        {R"("$host" list rows --client 30 --data .)", 0, "Umsatz"}, // of the other line
        {R"("$host" import rows new.csv --client 20 --data .)", 0, "imported: 1"},
    });
    Write("rechte.ini", "[" + user + "/20]\n*=1\n");
    Write("mehr.csv", "09.01.2025;4020;100;12\n");
    // Row 4030 doesn't exist yet, so this file can't be imported without changing the model.
    Write("mehr-neu.csv", "09.01.2025;4030;100;12\n");
    EXPECT_THAT(Good(posted + "mehr" + asNew), HasSubstr("imported: 1")); // needs nothing new
    // The refusal must leave neither postings nor row 4030 behind. The exclamation mark turns
    // round the result of the whole pipe, so the command succeeds if grep finds nothing. Cost
    // centres may still be imported, since client 20 has its own and they aren't part of the
    // model.
    Check({
        {R"("$host" import postings mehr-neu.csv --format formats.ini --section Neu --client 20 --data .)", 1,
         "may not change master data of a model, so nothing was imported"},
        {R"("$host" find 12 --client 20 --data . && ! "$host" list rows --client 20 --data . | grep 4030)", 0,
         ""},
        {R"("$host" import rows rows.csv --client 20 --data .)", 1, "may not change master data of a model"},
        {R"("$host" import cost-centres cost-centres.csv --client 20 --data .)", 0, "imported: 1"},
    });
}

// The example's own client, one that shares its master data and one that has a copy of them, by a file.
TEST(Modelle, MakeTheSameReportsOfTheSamePostings) {
    const Shell shell;
    // The script below is started from the source tree, and the shell gets that path through the
    // environment.
    setenv("source", Path(ZERNA_SOURCE).Native(), 1);
    // Clients 20010 and 20020 go through the same imports, allocations and forecast as the
    // example, in this order because the later steps calculate with the values of the earlier
    // ones. The function reports takes the names from the list of reports and cuts the first line
    // of each up to its last comma, where the clients would differ. The count of more than 1000
    // lines is needed because diff is also content with two empty files. After leaving the model,
    // client 20010 must still report the same.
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
        diff own copied
        "$host" model leave --client 20010 --data firm
        reports 20010 firm >left
        diff own left
        "$host" check --client 20010 --data firm)");
    // On a failure the output contains the lines in which the reports differ, as diff writes them
    // there.
    EXPECT_EQ(code, 0) << output << errors;
}
