// The units of a client as a whole.
#include "kommandos.h"

// Exchanging and emptying units is tried first without --yes, which only tells what would happen,
// and then with it. The listings taken before the exchange serve as the expected text for unit 2
// afterwards. The job chain is put in by SQL so that the preview has one to name.
TEST_F(Kommandos, EmptyUnitsAndLetThemChangePlaces) {
    Good("sqlite3 \"$data/mandant3.db\" \"INSERT INTO Jobkette (id, m_nProjekt, m_strName) VALUES (9999, 18, "
         "'Monat')\"");
    // Check() gets pointers into these strings, so they have to be variables that outlive the
    // call.
    const std::string rows = List("rows"), costCentres = List("cost-centres");
    // In the command with changed rights, the exit code is saved before rechte.ini is put back;
    // otherwise the result of mv would hide the refusal.
    Check({
        {R"("$host" exchange --data .)", 0,
         "Job chains that go:\n  Monat\n\"KOST 1\" and \"KOST 2\" would change places"},
        {R"("$host" list rows --data .)", 0, rows.c_str()},
        {R"("$host" exchange --yes --data .)", 0, "The units have changed places"},
        {R"("$host" list rows --unit 2 --data .)", 0, rows.c_str()},
        {R"("$host" list cost-centres --unit 2 --data .)", 0, costCentres.c_str()},
        {R"("$host" empty --data .)", 2, "say --unit 1, --unit 2 or --all"},
        {R"("$host" empty --unit 2 --data .)", 0, "nothing has changed yet"},
        {R"("$host" list rows --unit 2 --data .)", 0, rows.c_str()},
        {R"(mv rechte.ini all.ini
            printf "[$(id -un)]\nControlling=1\nControlling/Schreiben=1\n" >rechte.ini
            "$host" empty --all --yes --data .; code=$?
            mv all.ini rechte.ini; exit $code)",
         1, "you may not see all of them"},
        {R"("$host" empty --all --yes --data .)", 0, "Deleted all data of both units and the scorecards"},
    });
    EXPECT_EQ(Ask("SELECT (SELECT count(*) FROM KostZeile) + (SELECT count(*) FROM Kostenstelle)"), "0\n");

    // It is as a new client, in the fiscal years that there are.
    Import("rows", "Nummer;Bezeichnung;Art;Formel\n4000;Material;Kostenart;\n");
    Import("cost-centres", "Nummer;Bezeichnung;Verantwortlich;Mitglieder\n100;Fertigung;;\n");
    // The posting in 2026 shows that emptying both units took their data but not the fiscal years.
    Check({{R"("$host" post 4000 100 12,50 --date 15.03.2026 --data .)", 0, "Posted 12,50"},
           {R"("$host" report Kostenstellenliste --cents --data .)", 0, "12,50"}});
}

// Also without --yes: nobody is told that something could be done that will be refused.
TEST_F(Kommandos, LeaveTheUnitsOfAMemberInTheirPlaces) {
    Good("\"$host\" create 21 Gruppe --data \"$data\"");
    // The membership is written straight into the database of client 21, so no consolidation has
    // to run first. Within the raw string, the backslashes are for the shell, which turns each \"
    // into a plain quote.
    Good(R"(sqlite3 "$data/mandant4.db" "INSERT INTO KostKonsMandant (id, m_TopfKK, m_ulNummer, m_setEntries)
            SELECT 9999, m_odTopf, 10010, '[{\"Kreis\":0}]' FROM KostKreis LIMIT 1")");
    constexpr const char* grund = "Die Konsolidierung von Mandant 21";
    // Who has rights for client 10010 only is refused too, but the message doesn't give away the
    // number 21.
    Check({{R"("$host" exchange --client 10010 --data .)", 1, grund},
           {R"("$host" exchange --client 10010 --yes --data .)", 1, grund},
           {R"(cp rechte.ini all.ini; printf "[$(id -un)/10010]\n*=1\n" >rechte.ini
               "$host" exchange --data .; code=$?
               mv all.ini rechte.ini; exit $code)",
            1, "Die Konsolidierung von einem anderen Mandanten"}});
}
