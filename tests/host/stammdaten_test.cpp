// What files of rows and cost centres say, and what reports make of it.
#include "kommandos.h"

using testing::HasSubstr;
using testing::StartsWith;

// The ledger has revenue with a minus. The plan is written without, and is missed by a tenth.
TEST_F(Kommandos, ShowRevenueThatIsBookedAsCreditAsPeopleReadIt) {
    // Both revenue rows are umgekehrt, so a posting of -900 reads as 900, and Rohertrag is
    // computed from figures as they are read: 900 - 300 = 600. The last column makes 8990 the base
    // of the percentages: 300 / 900 = 33,3% for Material.
    Import("rows", "Nummer;Bezeichnung;Art;Formel;Vorzeichen;Warnung;Summe über;Vergleichszeile\n"
                   "8000;Erlöse;;;umgekehrt;;;8990\n"
                   "8990;Umsatz;Kennzahl;8000-8899;umgekehrt;darunter;;8990\n"
                   "4000;Material;;;;;;8990\n"
                   "100;Rohertrag;Kennzahl;8990 - 4000-4999;;darunter;;8990\n"
                   "20;Mitarbeiter;Statistik;;;;Kostenstellen;\n"
                   "30;Stück;Statistik;;;;;\n");
    // Vorzeichenumkehr may turn the plan only for rows that are umgekehrt: the report below
    // expects 1.000 for 8000, with the sign of its actual figures, while the 300 of 4000 stay a
    // cost. With Betrag12 twelve months stand side by side from column 3 on.
    Write("formats.ini", "[Journal]\nMaxPos=4\nDatumformat=dd.mm.yyyy\n"
                         "DatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\n"
                         "[Plan]\nMaxPos=3\nKostenart=1\nKostenstelle=2\nBetrag=3\nBetrag12=YES\n"
                         "Vorzeichenumkehr=YES\n");
    // February has 3 heads on cost centre 100 and 2 on 110, so 900, which takes in both, shows 5.
    // Their total to date stays blank, since the same heads in two months don't make 10, whereas 7
    // and 8 Stück do make 15.
    Write("journal.csv", "01.01.2025;8000;110;-900\n01.02.2025;8000;110;-900\n"
                         "01.01.2025;4000;100;300\n01.02.2025;4000;100;300\n"
                         "01.01.2025;20;100;3\n01.02.2025;20;100;3\n"
                         "01.01.2025;20;110;2\n01.02.2025;20;110;2\n"
                         "01.01.2025;30;100;7\n01.02.2025;30;100;8\n");
    Write("plan.csv", "8000;110;1000;1000;0;0;0;0;0;0;0;0;0;0\n4000;100;300;300;0;0;0;0;0;0;0;0;0;0\n");
    Check({{R"("$host" import postings journal.csv --format formats.ini --section Journal --data .)", 0, ""},
           {R"("$host" import postings plan.csv --format formats.ini --section Plan --date 01.2025 --data .)",
            0, ""},
           {R"("$host" forecast 02.2025 --data .)", 0, ""}});
    // The month comes first, then the total to date, each as actual, plan, difference, difference
    // in per cent and share of 8990: 600 against 700 is -100 or -14,3%, and 600 / 900 is 66,7%.
    EXPECT_THAT(Good(R"("$host" report Kostenstellenliste --cost-centre 900 --data "$data")"),
                HasSubstr("  20  Mitarbeiter        5               5\n"
                          "  30  Stück              8               8                               15       "
                          "           15\n"
                          " 100  Rohertrag        600      700   -100   -14,3%    66,7%          1.200       "
                          " 1.400   -200   "
                          "-14,3%    66,7%\n"
                          "\n"
                          "4000  Material         300      300      0     0,0%    33,3%            600       "
                          "   600      0     "
                          "0,0%    33,3%\n"
                          "8000  Erlöse           900    1.000   -100   -10,0%   100,0%          1.800       "
                          " 2.000   -200   "
                          "-10,0%   100,0%\n"
                          "8990  Umsatz           900    1.000   -100   -10,0%   100,0%          1.800       "
                          " 2.000   -200   "
                          "-10,0%   100,0%\n"));
    // Here the total stands before the single months. The marks show what falls short of its plan:
    // 600 is below 700, and 1.800 below 2.000. Material meets its 300 exactly and has none.
    EXPECT_THAT(Good(R"("$host" report Abweichungsanalyse --cost-centre 900 --data "$data")"),
                HasSubstr("  20  Mitarbeiter                5        5\n"
                          "  30  Stück             15       7        8\n"
                          " 100  Rohertrag    !!1.200   !!600    !!600\n"
                          "\n"
                          "4000  Material         600     300      300\n"
                          "8000  Erlöse       !!1.800   !!900    !!900\n"
                          "8990  Umsatz       !!1.800   !!900    !!900\n"));
}

TEST_F(Kommandos, NameWhatFeedsARowAndHowCostCentresAreClassified) {
    Import("rows", "Nummer;Konten;Vorzeichen;Vergleichszeile;Prozent von\n"
                   "4000;\"5100-5199;5300\";;8000;8000\n"
                   "8000;4400;umgekehrt;;\n");
    EXPECT_THAT(
        List("rows"),
        HasSubstr("4000  Material   Kostenart                         5100-5199;5300  Vergleichszeile "
                  "8000, Prozent von 8000\n"
                  "8000  Erlöse     Kostenart                         4400            Vorzeichen "
                  "umgekehrt\n"));
    // A category is found whatever its case: region=Süd goes to the Region that the line before
    // made, and is listed with the capital.
    Import("cost-centres", "Nummer;Kategorien\n100;\"Region=Nord;Sparte=Holz\"\n110;region=Süd\n");
    // The cell replaces all categories of a cost centre, so 100 gives up Nord and Holz. 110 is not
    // in this file and keeps what it had.
    Import("cost-centres", "Nummer;Kategorien\n100;\"Sparte=Metall;Region=Süd\"\n900;\n");
    EXPECT_THAT(List("cost-centres"),
                HasSubstr("        100  Fertigung  Anna Abel             Region=Süd;Sparte=Metall\n"
                          "        110  Lager                            Region=Süd\n"
                          "        900  Werk                    100-199\n"));
    Good(R"("$host" post 4000 110 70 --date 15.01.2025 --data "$data")");
    // The posting on 110 is found by its Region=Süd. The refusal still offers Nord and Holz, which
    // no cost centre has any more: a value stays defined when its last user gives it up.
    Check({{R"("$host" report "Kategorien KSt-Übersicht" --categories "Region=Süd" --data .)", 0, "Material"},
           {R"("$host" report "Kategorien KSt-Übersicht" --categories "Region=West" --data .)", 1,
            "there are \"Region=Nord;Süd;Sparte=Holz;Metall\""}});

    Write("rows.csv", "Nummer;Vorzeichen;Warnung;Summe über;Vergleichszeile\n"
                      "4000;minus;;;\n"
                      "8000;;darunter;;\n"
                      "100;;;Monate;\n"
                      "8100;;;;77\n");
    // One bad part refuses the whole line: Filiale=A would do by itself, but stands beside a Süd
    // without its category.
    Write("more.csv", "Nummer;Kategorien\n100;Nord\n110;\"Region=Nord;Region=Süd\"\n"
                      "900;\"Filiale=A;Süd\"\n");
    EXPECT_THAT(shell.Run(R"("$host" import rows "$data/rows.csv" --data "$data")").errors,
                StartsWith("Line 2: \"minus\" is none of normal, umgekehrt\n"
                           "Line 3: only a Kennzahl says which side is a warning\n"
                           "Line 4: only a Statistik says what it is summed over\n"
                           "Line 5: there is no row 77\n"));
    EXPECT_THAT(shell.Run(R"("$host" import cost-centres "$data/more.csv" --data "$data")").errors,
                StartsWith("Line 2: \"Nord\" is no category like Region=Nord\n"
                           "Line 3: a cost centre has one Region\n"
                           "Line 4: \"Süd\" is no category like Region=Nord\n"));
    // What a refused line had made is gone, and may be made by the next.
    Write("more.csv", "Nummer;Kategorien\n100;\"Filiale=A;Süd\"\n110;Filiale=B\n");
    (void)shell.Run(R"("$host" import cost-centres "$data/more.csv" --data "$data")");
    EXPECT_THAT(List("cost-centres"), HasSubstr("        110  Lager                            Filiale=B\n"));
}

TEST_F(Kommandos, SayWhenARowIsPaidAndWithHowMuchTax) {
    // Gives the part of a listed row from Liquidität or Steuersatz on, whichever comes first. A
    // missing word is npos, larger than any position, so std::min passes it over; with neither,
    // line.size() wins and the text is empty. Zahlung isn't searched for and has to stand behind
    // one of the two.
    const auto settings = [&](const char* row) {
        std::istringstream rows(List("rows"));
        std::string line;
        while (std::getline(rows, line) && !line.starts_with(row)) {
        }
        const std::size_t begin = line.find("Liquidität"), tax = line.find("Steuersatz");
        return line.substr(std::min({begin, tax, line.size()}));
    };
    // A rate counts from its month on, so 4000 has 19 % until June 2025, then 16,5 %, then 19 %
    // again. The payment shares must make 100, here 33,5 + 50 + 16,5, and are named by months
    // later or by months of the year.
    Import("rows", "Nummer;Liquidität;Steuersatz;Zahlung\n"
                   "4000;;\"19;07.2025=16,5;01.2026=19\";\"sofort=33,5;1=50;12=16,5\"\n"
                   "8000;Einnahme;7;\"März=50;September=50\"\n"
                   "100;;;\n");
    EXPECT_EQ(settings("4000"), "Steuersatz 19;07.2025=16,5;01.2026=19, Zahlung sofort=33,5;1=50;12=16,5");
    EXPECT_EQ(settings("8000"), "Liquidität Einnahme, Steuersatz 7, Zahlung März=50;September=50");
    Import("rows", "Nummer;Zahlung\n8000;\n");
    EXPECT_EQ(settings("8000"), "Liquidität Einnahme, Steuersatz 7") << "the other columns stay";
    // With keine the tax rate goes as well, although the file has no column for it, as a row that
    // is not paid can't have one.
    Import("rows", "Nummer;Liquidität\n8000;keine\n4000;\n");
    EXPECT_EQ(settings("8000"), "Liquidität keine");

    const struct {
        const char* line;
        const char* refusal;
    } refused[] = {
        {"4000;Kosten;;", "\"Kosten\" is none of Ausgabe, Einnahme, keine"},
        {"100;;7;", "only a Kostenart is paid"},
        {"8000;keine;7;", "a row that is not paid has neither VAT nor payment terms"},
        {"4000;;sieben;", "\"sieben\" has no percentage from 0 to 100"},
        {"4000;;\"19;16\";", "\"19;16\" says not from which month on 16 % counts"},
        {"4000;;\"19;13.2025=16\";", "\"13.2025\" is a closing period, and nothing begins there"},
        {"4000;;;1=90", "\"1=90\" makes 90 %, and not 100"},
        {"4000;;;13=100", "\"13\" is neither \"sofort\", nor 1 to 12 months later, nor a month"},
        {"4000;;;\"1=50;Juli=50\"", "\"1=50;Juli=50\" mixes months of the year with later ones"},
        {"4000;;;100", "\"\" is neither \"sofort\", nor 1 to 12 months later, nor a month"},
    };
    for (const auto& each : refused) {
        Write("rows.csv", std::string("Nummer;Liquidität;Steuersatz;Zahlung\n") + each.line + "\n");
        EXPECT_THAT(shell.Run(R"("$host" import rows "$data/rows.csv" --data "$data")").errors,
                    StartsWith("Line 2: " + std::string(each.refusal) + "\n"));
    }
}

// An accounting firm keeps the books of two clients. The user sees one of them, later one of its cost
// centres.
TEST_F(Kommandos, LetACustomersStaffSeeHisFiguresOnly) {
    Good(R"("$host" create 20 "Kunde Nord" --from 01.2025 --data "$data")");
    // The sections of rechte.ini are named after the account that runs the test. The line break
    // has to go, or it would split the heading.
    const std::string user = Good("id -un | tr -d '\n'");
    Write("rechte.ini", "[" + user + "/20]\n*=1\n");
    EXPECT_EQ(List("clients"), "Client  Name\n"
                               "------  ----------\n"
                               "    20  Kunde Nord\n");
    // A client that the user may not see is answered like one that doesn't exist, so its number
    // gives nothing away.
    constexpr const char* unknown = "there is no client 10010; see \"zerna-host list clients\"";
    Check({{R"("$host" list years --data .)", 0, "31.12.2025"}, // it is the only one
           {R"("$host" list rows --client 10010 --data .)", 1, unknown},
           {R"("$host" report --client 10010 --data .)", 1, unknown},
           {R"("$host" import rows rows.csv --client 10010 --data .)", 1, unknown},
           {R"("$host" import rows rows.csv --data .)", 0, "imported: 3"},
           {R"("$host" create 30 Neu --data .)", 1, "may not change this data"}});

    // Everything of one client, and one cost centre of the other.
    Write("rechte.ini", "[" + user + "]\nControlling=1\n[" + user + "/10010]\nControlling/Schreiben=1\n[" +
                            user + "/20]\nKOST/Berechtigung für alle Kostenstellen=1\n");
    // Without --client there is now a choice of two, which ends with 2, while a missing right ends
    // with 1. In 10010 the user may write, but closing, forecasting and a new year concern all
    // cost centres, and he may not see them all. In 20 he has the right on all of them, but may
    // not write.
    Check(
        {{R"("$host" list rows --data .)", 2, "which client?"},
         {R"("$host" post 4000 100 5 --date 15.03.2025 --client 10010 --data .)", 1,
          "you may not see cost centre 100"},
         {R"("$host" plan 4000 100 5 --date 03.2025 --client 20 --data .)", 1, "there is no cost centre 100"},
         {R"("$host" import rows rows.csv --client 20 --data .)", 1, "may not change this data"},
         {R"("$host" close 01.2025 --client 10010 --data .)", 1, "you may not see all of them"},
         {R"("$host" forecast 01.2025 --client 10010 --data .)", 1, "you may not see all of them"},
         {R"("$host" year --client 10010 --data .)", 1, "you may not see all of them"}});
}

TEST_F(Kommandos, PreviewTheLiquidityOfTheUnitThatHasThePlan) {
    // The liquidity command decides whose figures the report shows, as report itself is given no
    // unit. A refused interest must not switch it over, and grep ends with 1 while it finds no
    // line. After the valid call Material has 1200 / 12 = 100 a month.
    Check({
        {R"("$host" import rows rows.csv --unit 2 --data .
            "$host" import cost-centres cost-centres.csv --unit 2 --data .
            "$host" plan 4000 100 1200 --date 01.2026 --year --unit 2 --data .)",
         0, ""},
        {R"("$host" liquidity --unit 2 --interest '9;8' --data .)", 2, "not less than within"},
        {R"("$host" report Liquiditätsvorschau --details --data . | grep "Material .*100")", 1, ""},
        {R"("$host" liquidity --unit 2 --data .)", 0, "KOST 2\n"},
        {R"("$host" report Liquiditätsvorschau --details --data . | grep "Material .*100")", 0, ""},
    });
}

// Nobody has paid a supplier yet.
TEST_F(Kommandos, TakeThePaymentStatisticsThatThereAre) {
    Good("mkdir -p \"$data/10010/fibu\"");
    // The only settled item is on 1200, the account of Forderungen, so there is a payment by a
    // customer, but none by the company.
    Write("10010/fibu/stamm.csv", "Jahr;01.01.2025;31.12.2025\n"
                                  "Kennzahl;3;3001;Forderungen;kto[1200]\n"
                                  "Posten;1200;100,00;05.03.2025;28.04.2025\n");
    Write("10010/fibu/2025-01.csv", "Kennzahl;3;3001;0;0;0;0;0;0;700\n");
    // The refused call also names a credit limit that would do, and grep must not find its 777:
    // the options of a call are kept together or not at all. The 700 of Forderungen are expected
    // as 350 and 350.
    Check({
        {R"("$host" forecast 06.2025 --data .)", 0, ""},
        {R"("$host" liquidity --payment-statistics --data .)", 1,
         "the accounting has no invoices that the company paid"},
        {R"("$host" liquidity --credit-limit 777 --interest "9;8" --data .)", 2, "not less than within"},
        {R"("$host" liquidity --data . | grep 777)", 1, ""},
        {R"("$host" report Liquiditätsvorschau --data . | grep Forderungen)", 0, "  350       350"},
    });
}

// By the chart SKR51 the number says it, and one whose brand nobody defined stands in no other one's way.
TEST_F(Kommandos, CostCentresOfACarDealerKeepWhatTheirNumbersSay) {
    Import("cost-centres", "Nummer;Kategorien\n100;Marke=Alpha\n");
    Ask("UPDATE KostKreis SET m_ulFlags = m_ulFlags | 0xC00");
    Ask("INSERT INTO KostKreisProperty (id, version, owner, position, m_ulID, m_strWert) "
        "SELECT 99999, 1, min(id), 1.0, 40, \"1;Marke;1;Alpha;0034\" FROM KostKreis");
    // A number with a known brand supplies the name and category that the file leaves empty. A
    // name of its own is kept, and a Marke in the file has to agree with the number: Alpha does,
    // Beta doesn't.
    Write("dealer.csv",
          "Nummer;Bezeichnung;Kategorien\n11050207;;\n31050207;;\n11050307;Eigener Name;Marke=Alpha\n"
          "11050407;;Marke=Beta\n");
    // Each entry below looks for one message, so the import runs twice, and the second run meets
    // the cost centres that the first one made.
    const char* const import = R"("$host" import cost-centres dealer.csv --data .)";
    Check({{import, 1, "Line 3: the number has an unknown brand"},
           {import, 1, "Line 5: its number says another Marke"}});
    EXPECT_THAT(List("cost-centres"), AllOf(HasSubstr("11050207  Alpha."),
                                            HasSubstr("11050307  Eigener Name"), Not(HasSubstr("31050207"))));
    // The condition leaves out the cost centres with three digits. Both others have category 1,
    // whether the file names the brand or only the number says it.
    EXPECT_EQ(Ask("SELECT m_ulNummer, m_ulKostCategory_0 FROM Kostenstelle WHERE m_ulNummer > 1000"),
              "11050207|1\n11050307|1\n");
}
