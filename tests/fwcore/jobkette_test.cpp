/*
 * Checks that job chains keep their jobs in order, are stored under client, project and name, and
 * lose a job when its report is deleted. Job makes single jobs, and Arten reads a chain back as
 * the kinds of its jobs. Chains are opened anew before they are read, so the tests see what was
 * stored.
 */
#include "fwcore/jobkette.h"
#include "ledgerstore/auswschema.h"
#include "testing/testhost.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

Ref<TAuswertProp> Job(std::int32_t art, const PtObject* bericht = nullptr) {
    TAuswertType typ{PtReference(bericht)};
    Ref<TAuswertProp> job;
    EXPECT_EQ(TAuswertVerw().Create(nullptr, 0, 18, &typ, art, "Job", job.Out()), 0);
    return job;
}

// Positions begin at 1, and the first Get that fails ends the walk. The count must then agree with
// GetNum.
std::vector<std::int32_t> Arten(const TJobkette& kette) {
    std::vector<std::int32_t> arten;
    Ref<TAuswertProp> job;
    for (std::int32_t i = 1; kette.Get(job.Out(), i).Ok(); ++i) arten.push_back(job->jobArt);
    EXPECT_EQ(std::ssize(arten), kette.GetNum());
    return arten;
}

} // namespace

TEST(Jobkette, KeepsItsJobsInOrderUntilTheirReportIsDeleted) {
    TestHost host;
    const auto bericht = MakeRef<AuswSchema>(host.Base());
    const auto modellbericht = MakeRef<AuswSchema>(host.Kanzlei());
    ASSERT_EQ(bericht->Store(), 0);
    ASSERT_EQ(modellbericht->Store(), 0);
    {
        TJobkette kette(host.Mandant(), "Monat", 18);
        EXPECT_EQ(kette.Insert(*Job(1), 1), 0);
        EXPECT_EQ(kette.Insert(*Job(3, modellbericht.Get()), 2), 0);
        // Goes in before the job at position 2, which moves to 3.
        EXPECT_EQ(kette.Insert(*Job(2, bericht.Get()), 2), 0);
        // With three jobs the positions 1 to 4 are allowed, so 5 and 0 are refused.
        EXPECT_EQ(kette.Insert(*Job(9), 5), Status::EndOfSet);
        EXPECT_EQ(kette.Insert(*Job(9), 0), Status::EndOfSet);

        // Only gives the next position, 4. The chain still has three jobs afterwards.
        std::int32_t position = 0;
        EXPECT_EQ(TAuswertVerw().CanInsert(&kette, Job(1).Get(), position), 0);
        EXPECT_EQ(position, 4);
    }
    EXPECT_THAT(Arten(TJobkette(host.Mandant(), "Monat", 18)), ElementsAre(1, 2, 3));
    ASSERT_EQ(bericht->Delete(), 0);
    // Job 3 stays, as its report is the model in the other base.
    EXPECT_THAT(Arten(TJobkette(host.Mandant(), "Monat", 18)), ElementsAre(1, 3));
}

TEST(Jobkette, ChainsOfAProjectAreListedAndDeletedTogether) {
    TestHost host;
    EXPECT_EQ(JK_Auftraege::DeleteAuftraege(host.Mandant(), 18), Status::Gone);
    for (const char* name : {"Quartal", "Öffnung", "Monat"})
        EXPECT_EQ(TJobkette(host.Mandant(), name, 18).Insert(*Job(1), 1), 0);
    EXPECT_EQ(TJobkette(host.Mandant(), "Bilanz", 6).Insert(*Job(1), 1), 0);
    // A chain that was opened but never got a job does not appear in the list.
    TJobkette(host.Mandant(), "nur geöffnet", 18);

    // Ö is sorted like O. By its bytes Öffnung would come last.
    EXPECT_THAT(TJobkette::EnumJobketten(host.Mandant(), 18), ElementsAre("Monat", "Öffnung", "Quartal"));
    EXPECT_EQ(JK_Auftraege::DeleteAuftraege(host.Mandant(), 18), 0);
    EXPECT_THAT(TJobkette::EnumJobketten(host.Mandant(), 18), IsEmpty());
    EXPECT_THAT(TJobkette::EnumJobketten(host.Mandant(), 6), ElementsAre("Bilanz"));
}
