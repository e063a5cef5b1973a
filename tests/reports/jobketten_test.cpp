/*
 * Checks where a report may go in a chain of jobs, and that the manager of report definitions
 * answers to its own interface key. The fixture fetches that manager from the host, and the jobs
 * put into the chains are created through it.
 */
#include "reportdefs/kostauswertverw.h"

#include "kosthost.h"

using Arten = std::vector<std::int32_t>;

class Jobketten : public testing::Test {
protected:
    Jobketten() { EXPECT_EQ(host.Manager().GetInterface({18, 0, 33}, verwaltung.OutObject()), 0); }

    Ref<TAuswertProp> Job(std::int32_t art) {
        Ref<TAuswertProp> job;
        EXPECT_EQ(verwaltung->Create(&host.Mandant(), 0, 18, nullptr, art, "Bericht", job.Out()), 0);
        return job;
    }

    KostHost host;
    Ref<TAuswertVerw> verwaltung;
};

TEST_F(Jobketten, KeepReportsInTheOrderOfTheirKinds) {
    // The position counts from 1 and is the first entry whose kind is 0 or not smaller than the
    // new one, else the end. Kind 3 goes before the 9 in {1, 9, 2}. The same kind at that place
    // refuses it with -1, except for 6, which may repeat.
    const struct {
        Arten kette;
        std::int32_t art;
        Status erlaubt;
        std::int32_t position;
    } faelle[] = {
        {{}, 3, 0, 1},        {{1, 2, 4}, 3, 0, 3}, {{1, 2, 3}, 3, -1, 3},
        {{2, 5}, 1, 0, 1},    {{1, 4}, 1, -1, 1},   {{1, 6, 6}, 6, 0, 2},
        {{1, 2}, 6, 0, 3},    {{1, 2}, 9, 0, 3},    {{1, 9, 2}, 3, 0, 2}, // arranged by its user
        {{2, 1, 3}, 4, 0, 4}, {{9, 4}, 4, 0, 1},    {{0, 1}, 2, 0, 1},
    };
    std::int32_t nummer = 0;
    for (const auto& fall : faelle) {
        SCOPED_TRACE(++nummer);
        TJobkette kette(host.Mandant(), PtString(nummer), 18);
        // Appends without asking CanInsert, so that unsorted chains can be built too.
        for (const std::int32_t art : fall.kette) ASSERT_EQ(kette.Insert(*Job(art), kette.GetNum() + 1), 0);
        std::int32_t position = 0;
        EXPECT_EQ(verwaltung->CanInsert(&kette, Job(fall.art).Get(), position), fall.erlaubt);
        EXPECT_EQ(position, fall.position);
    }
}

TEST_F(Jobketten, AreAskedForByTheirOwnKey) {
    Ref<TObject> gefunden;
    EXPECT_EQ(verwaltung->GetInterface(verwaltung->GetInterfaceId(), gefunden.Out()), 0);
    EXPECT_EQ(gefunden.Get(), verwaltung.Get());
    EXPECT_EQ(verwaltung->GetInterface({18, 0, 70}, gefunden.Out()), Status::Failed);
    EXPECT_TRUE(KostListeProp().UseSelektion(0));
}
