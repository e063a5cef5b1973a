// What hinders the allocations of a month, and that they then stay as they were.
#include "kommandos.h"

#include "damage.h"

using testing::HasSubstr;

TEST_F(Kommandos, AllocateWholeOpenMonthsOrNothing) {
    for (const char* const month : {"02", "03", "04"})
        Good(std::string(R"("$host" post 4000 110 1000 --date 15.)") + month + R"(.2025 --data "$data")");
    Import("allocations",
           "Nummer;Verfahren;Kostenstelle;Zeile;Empfänger\n9000;nach Prozent;110;4000;100=40\n");
    // The columns count months from 0, so these are February to April.
    const auto allocated = [&] {
        return Ask("SELECT m_dWerte_1, m_dWerte_2, m_dWerte_3 FROM KostWerteKSt_m_setZeileWert "
                   "WHERE m_ulZeile = 9000 AND m_dWerte_2 >= 0");
    };
    const char* const year = R"("$host" allocate --year --date 03.2025 --data .)";
    int room = 8; // on the disk, in blocks
    const auto isFull = [&] {
        return shell.Run("cd \"$data\" && (ulimit -f " + std::to_string(room) + "; " + year + ")").code != 0;
    };
    // The limit grows by 8 blocks until the allocation gets through. Each attempt before that
    // breaks off and must leave no amount behind; the check after the loop proves that there was
    // at least one.
    for (; room < 1000 && isFull(); room += 8) ASSERT_EQ(allocated(), "") << room;
    EXPECT_GT(room, 8);
    EXPECT_EQ(allocated(), "400.0|400.0|400.0\n");
    for (const char* const table : {"KostZeile", "KostWerteKSt_m_setZeileWert"}) {
        const DamagedPage page((shell.Data() / "mandant3.db").Native(), table);
        Check({{year, 1, "nothing was allocated"}});
    }
    // Closing March closes January and February too. The later 500 raise April to 40 % of 1500,
    // which is 600, while the closed months keep 400.
    Check({{R"("$host" allocate --date 03.2025 --data .)", 0, "400,00"},
           {R"("$host" close 03.2025 --data .)", 0, ""},
           {R"("$host" post 4000 110 500 --date 15.04.2025 --data .)", 0, ""},
           {R"("$host" allocate --date 03.2025 --data .)", 1,
            "03.2025 is closed; \"zerna-host close 02.2025\" opens it"},
           {year, 0, "Closed, and left as they are: 01.2025, 02.2025, 03.2025"}});
    EXPECT_EQ(allocated(), "400.0|400.0|600.0\n");
    // No cost centre lies in 700-799, and the failed run must not clear what the last one
    // allocated.
    Import("allocations", "Nummer;Empfänger\n9000;700-799=10\n");
    Check({{year, 1, "Keine Kostenstelle empfängt etwas"}});
    EXPECT_EQ(allocated(), "400.0|400.0|600.0\n");
}
