// A client whose file was damaged is checked and mended by commands, and scripts go by their exit codes.
#include "damage.h"
#include "kommandos.h"

// Every test starts with two vouchers in January 2025: 100,10 on row 4000 and cost centre 100, and
// -70 on row 8000 and cost centre 110. The tests then damage the database behind the program's
// back and look at what check reports, what --mend repairs and what it leaves alone.
class Abstimmprogramm : public Kommandos {
protected:
    Abstimmprogramm() {
        for (const char* const posted : {"4000 100 100,10", "8000 110 -70"})
            Good("\"$host\" post " + std::string(posted) + " --date 01.2025 --data \"$data\"");
    }
};

TEST_F(Abstimmprogramm, TellsScriptsWhetherAllAgrees) {
    // The && is the point here: "backup" may appear only as long as check exits with 0.
    Check({{R"("$host" check --data . && echo backup)", 0, "backup"}});
    const std::string sound = Posted("4000");
    (void)Ask("UPDATE KostWerteKSt_m_setZeileWert SET m_dWerte_0 = 7 WHERE m_ulZeile = 4000");
    // The order matters. The second check finds the same difference, so the first has changed
    // nothing. Unit 2 agrees, because the damage lies in the other unit. The month is closed
    // before --mend, which has to work in a closed month and leave it closed, as the last command
    // shows.
    Check({
        {R"("$host" check --data .)", 1,
         "Differenz zwischen Betragssaldo 7,00 und Summe der Buchungen 100,10."},
        {R"("$host" check --data .)", 1, "--mend repairs it"},
        {R"("$host" check --unit 2 --data .)", 0, "agree"},
        {R"("$host" close 01.2025 --data .)", 0, ""},
        {R"("$host" check --mend --data .)", 0, "Dieser Fehler wurde korrigiert."},
        {R"("$host" check --data .)", 0, "Vouchers, batches and values agree."},
        {R"("$host" post 4000 100 1 --date 01.2025 --data .)", 1, ""}, // the month is still closed
    });
    // Mending goes from the vouchers to the values: the vouchers are as before, and the stored 7
    // is 100.1 again.
    EXPECT_EQ(Posted("4000"), sound);
    EXPECT_EQ(Ask("SELECT m_dWerte_0 FROM KostWerteKSt_m_setZeileWert WHERE m_ulZeile = 4000"), "100.1\n");
}

// What an index leaves out would look lost, and its values would go.
TEST_F(Abstimmprogramm, MakesIndexesAnewFirst) {
    // Runs a command while the index ignores all rows. Writing to sqlite_master changes a
    // definition without rebuilding the content. With "WHERE 0" added, the command's changes don't
    // reach the index; with the condition taken away again, the index claims to be complete but
    // still has its old entries.
    const auto pastTheIndex = [&](const std::string& command) {
        const std::string index = " WHERE name = \"KostBelegWerteIndex\"",
                          change = "PRAGMA writable_schema = ON; UPDATE sqlite_master SET sql = ";
        Ask(change + "sql || \" WHERE 0\"" + index);
        Good(command);
        Ask(change + "replace(sql, \" WHERE 0\", \"\")" + index);
    };
    // The voucher of 5 is now in the table but not in the index. A sum taken by way of the index
    // would miss it, so the index has to be made anew before values are compared with vouchers.
    pastTheIndex(R"("$host" post 4000 100 5 --date 01.2025 --data "$data")");
    const std::string posted = Posted("4000");
    Check({{R"("$host" check --data . && echo backup)", 1, "--mend makes indexes anew"},
           {R"("$host" check --mend --data .)", 0, "Ihre Indizes wurden neu angelegt."},
           {R"("$host" check --data .)", 0, "agree"}});
    EXPECT_EQ(Posted("4000"), posted);

    // Values that are out of their order belong elsewhere.
    const auto sortValues = [&](const std::string& from, const std::string& to) {
        Ask("PRAGMA writable_schema = ON; UPDATE sqlite_master SET sql = replace(sql, \"" + from + "\", \"" +
            to + "\") WHERE name = \"KostWerteKSt_m_setZeileWert\"");
    };
    // REINDEX sorts by the definition of the moment. Running it while owner is declared DESC, and
    // then taking DESC back, leaves entries in descending order under a definition that promises
    // an ascending one.
    sortValues("(owner,", "(owner DESC,");
    Ask("REINDEX");
    sortValues("(owner DESC,", "(owner,");
    // Even --mend must stop here, before it compares anything, because lookups in a wrong order
    // would miss values that exist.
    Check({{R"("$host" check --mend --data .)", 1, "nothing was checked"}});
    // Sorts by the right definition again, so that the loop below starts without this damage.
    Ask("REINDEX");

    // One that knows a voucher which the table lacks, or has otherwise, tells of a lost or wrong one.
    for (const std::string change : {"m_KostenStelle = 100", "id = 4711"}) {
        pastTheIndex(R"(sqlite3 "$data/mandant3.db" "UPDATE KostBeleg SET )" + change +
                     R"( WHERE m_KostenArt = 8000")");
        // The same command runs twice because each line looks for one text. An index that
        // contradicts its table is not simply made anew, as the table may be the one that is
        // wrong.
        Check({{R"("$host" check --mend --data .)", 1, "Die Datei ist beschädigt."},
               {R"("$host" check --mend --data .)", 1, "nothing was checked"}});
        // Brings the index in line with the changed table, so the next round sees only its own
        // damage.
        Ask("REINDEX");
    }
}

// Rows that clients share lie in the file of the firm.
TEST_F(Abstimmprogramm, KeepsWhatIsPlannedWhereTheFileOfAModelIsDamaged) {
    // Client 20 plans 5 on row 4000 of the shared model. Then both indexes of the firm's file are
    // rebuilt under a condition that leaves out row 4000, and the condition is removed again.
    // Looked up through them, the row seems not to exist, although the table still has it.
    Good(R"(cd "$data" && "$host" model make 7 Muster --data . &&
            "$host" create 20 Teilhaber --from 01.2025 --data . &&
            "$host" model share 7 --client 20 --data . &&
            "$host" plan 4000 100 5 --date 01.2025 --client 20 --data . &&
            for index in KreisIndexZeile KreisIndexTypeZeile; do
                change="PRAGMA writable_schema = ON; UPDATE sqlite_master SET sql = "
                sqlite3 kanzlei.db "$change sql || ' WHERE m_ulNummer <> 4000' WHERE name = '$index'"
                sqlite3 kanzlei.db "REINDEX $index"
                sqlite3 kanzlei.db "$change replace(sql, ' WHERE m_ulNummer <> 4000', '') WHERE name = '$index'"
            done)");
    const std::string planned = R"(sqlite3 "$data/mandant4.db" "SELECT * FROM KostWerteKSt_m_setZeileWert")",
                      before = Good(planned);
    // The message names kanzlei.db, so the damage is looked for in the shared file as well as in
    // that of the client.
    Check({{R"("$host" check --client 20 --data .)", 1, "kanzlei.db: Die Datei ist beschädigt."},
           {R"("$host" check --mend --client 20 --data .)", 1, "Es wurde nichts geprüft."}});
    // Had --mend believed the indexes, the plan would have belonged to no row. It must be there
    // unchanged.
    EXPECT_EQ(Good(planned), before);
}

// Nor does anything write over pages that may hold records.
TEST_F(Abstimmprogramm, LeavesDamagedPagesAsTheyAre) {
    const DamagedPage page((shell.Data() / "mandant3.db").Native(), "KostBelegWerteIndex");
    // The sum is taken after the page was damaged, so it proves that check and --mend left the
    // damaged file byte for byte as it was.
    const std::string file = R"(md5sum "$data/mandant3.db")", before = Good(file);
    Check({{R"("$host" check --data . && echo backup)", 1, "Die Datei ist beschädigt."},
           {R"("$host" check --mend --data .)", 1, "nothing was checked"}});
    EXPECT_EQ(Good(file), before);
}

TEST_F(Abstimmprogramm, CallsNoClientSoundWhoseFiscalYearsCannotBeRead) {
    // One case puts a number into the begin that is no date, the other a text into the end.
    for (const char* const change : {"m_dateBeginn = 123456", "m_dateEnde = \"2030-12-31\""}) {
        const std::string sound = Ask("SELECT id, m_dateBeginn, m_dateEnde FROM KostWj");
        (void)Ask("CREATE TABLE sound AS SELECT * FROM KostWj; UPDATE KostWj SET " + std::string(change));
        // Commands that only read must refuse as well as those that write, all with the same
        // message.
        for (const char* const command :
             {"check", "check --mend", "liquidity", "list years", "year --from 01.2030",
              "post 4000 100 1 --date 01.2025", "delete --year 2025 --yes"})
            Check({{"\"$host\" " + std::string(command) + " --data .", 1, "Ein Wirtschaftsjahr hat keinen"}});
        (void)Ask("REPLACE INTO KostWj SELECT * FROM sound; DROP TABLE sound");
        EXPECT_EQ(Ask("SELECT id, m_dateBeginn, m_dateEnde FROM KostWj"), sound);
        Check({{R"("$host" check --data .)", 0, "agree"}});
    }
}

TEST_F(Abstimmprogramm, LeavesToPeopleWhatOnlyTheyKnow) {
    (void)Ask("UPDATE KostBeleg SET m_KostenArt = 4001 WHERE m_KostenArt = 4000");
    // The output ends with a line break, which has to go before the id can stand in a command.
    const std::string id = Ask("SELECT id FROM KostBeleg WHERE m_KostenArt = 4001");
    // The voucher names a row that doesn't exist. Nothing in the data tells which row was meant,
    // so --mend has to leave it and say so.
    Check({
        {R"("$host" check --data .)", 1, "existiert die Kostenart (4001) nicht."},
        {R"("$host" check --mend --data .)", 1, "some of this only people can put right, see above"},
    });
    // Naming the right row by hand is what --mend can't do; afterwards it succeeds.
    const std::string correct = "\"$host\" correct " + id.substr(0, id.size() - 1) + " --row 4000 --data .";
    Check({
        {correct.c_str(), 0, ""},
        {R"("$host" check --mend --data .)", 0, ""},
        {R"("$host" check --data .)", 0, "agree"},
    });
}

// Its amount waits in the figures until somebody deletes it.
TEST_F(Abstimmprogramm, FindsAndDeletesWhatHasNeitherBatchNorMonth) {
    std::string id = Ask("SELECT id FROM KostBeleg WHERE m_KostenArt = 4000");
    id.pop_back();
    (void)Ask("DELETE FROM KostBuchungsStapel_m_setKostBelege WHERE member = " + id);
    // The strings have names because the table of Check takes C strings, whose memory must last
    // through the call.
    const std::string remove = "\"$host\" delete " + id + " --data .",
                      correct = "\"$host\" correct " + id + " --amount 7 --data .", named = "(Id " + id + ")",
                      line = id + "  ";
    // As long as the year is right, --mend can find a batch for the voucher, so delete refuses and
    // points there.
    Check({{remove.c_str(), 1, "is in no batch; \"zerna-host check --mend\" gives it one"}});
    // Three ways to be in the wrong year: one that doesn't exist, a later one, and one that begins
    // at the same time but has a different m_odTopf.
    const std::string begin = "(SELECT min(m_dateBeginn) FROM KostWj)",
                      other = "(SELECT min(m_odTopf) FROM KostWj WHERE m_dateBeginn > " + begin + ")",
                      otherUnit = "(SELECT max(m_odTopf) FROM KostWj WHERE m_dateBeginn = " + begin + ")";
    for (const std::string& year : {std::string("77777"), other, otherUnit}) {
        SCOPED_TRACE(year);
        (void)Ask("UPDATE KostBeleg SET m_TopfIDWJ = " + year + " WHERE id = " + id);
        // Now --mend has nothing to go by. It names the voucher by its id, find still lists it,
        // and correct refuses, which leaves deleting as the way out.
        Check({{R"("$host" check --mend --data .)", 1, named.c_str()},
               {R"("$host" find 100,10 --data .)", 0, line.c_str()},
               {correct.c_str(), 1, "is in no batch and no month; delete it and post it again"}});
        // The failed attempts must not have taken the amount out of the values.
        EXPECT_EQ(Ask("SELECT m_dWerte_0 FROM KostWerteKSt_m_setZeileWert WHERE m_ulZeile = 4000"),
                  "100.1\n");
    }
    // Deleting is allowed now, although it was refused while the voucher still had its year. After
    // that --mend and check find the rest in order.
    Check({{remove.c_str(), 0, "Deleted 100,10: 4000, 100"},
           {remove.c_str(), 1, "there is no voucher"},
           {R"("$host" check --mend --data .)", 0, "Dieser Fehler wurde korrigiert."},
           {R"("$host" check --data .)", 0, "agree"}});
    EXPECT_EQ(Ask("SELECT m_dWerte_0 FROM KostWerteKSt_m_setZeileWert WHERE m_ulZeile = 4000"), "0.0\n");
}
