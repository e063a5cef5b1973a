// What a group shows after a consolidation, and what it says about what is missing.
#include "gruppe.h"

#include "values/belegliste.h"

using testing::ElementsAre;
using testing::IsEmpty;

class Konsolidierungslauf : public Gruppe {};

TEST_F(Konsolidierungslauf, ShowsTheSumOfTheMembers) {
    BeginneAlle();
    a.Buche({2024, 1, 0}, 100, 400, 100.10);
    a.Buche({2024, 3, 0}, 100, 400, 50);
    b.Buche({2024, 1, 0}, 100, 400, 20.05);
    b.Buche({2024, 2, 0}, 200, 410, 7);
    for (int mal = 0; mal < 2; ++mal) {
        EXPECT_EQ(Konsolidiere(), 0);
        EXPECT_THAT(host.log.Texts(), IsEmpty());
        EXPECT_EQ(gruppe.Betraege({2024, 1, 0}, 100, 400), (Monate{120.15, 0, 50}));
        EXPECT_EQ(gruppe.Betraege({2024, 1, 0}, 200, 410), (Monate{0, 7}));
    }
}
