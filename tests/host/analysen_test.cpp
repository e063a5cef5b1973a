/*
 * Asks for analyses that can't be given and checks the reason and the exit code: 2 for a wrong
 * request, 1 where figures or rights are missing.
 */
#include "kommandos.h"

// The order counts: the third command must run before the fourth writes the key figures, and the
// rights come last. The figures filed for January still answer for March, and 90 of 900 are the
// 10,00 %.
TEST_F(Kommandos, TellWhyThereIsNoAnalysis) {
    Check({
        {R"("$host" analysis wishes --data .)", 2, "there is no analysis \"wishes\""},
        {R"("$host" analysis roi --values Soll --data .)", 2,
         "--values is one of \"lfd. Jahr\", \"Jahr (hoch"},
        {R"("$host" analysis roi --date 03.2025 --data .)", 1,
         "the accounting has no key figures for 03.2025"},
        {R"(mkdir -p 10010/fibu
            printf 'Jahr;01.01.2025;31.12.2025\n' >10010/fibu/stamm.csv
            printf 'Kennzahl;3;3060;0;;;900\nKennzahl;3;3081;0;;;90\n' >10010/fibu/2025-01.csv
            "$host" analysis roi --date 03.2025 --data .)",
         0, "Umsatzrendite              10,00 %"},
        {R"(printf "[$(id -un)]\nControlling=1\n" >rechte.ini; "$host" analysis roi --date 03.2025 --data .)",
         1, "a return on investment is that of all cost centres, and you may not see all of them"},
    });
}
