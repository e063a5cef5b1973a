/*
 * Checks which update steps run again after a failure, an interruption or in another database. Run
 * passes the version reached to OnVersionierung, which runs the later steps and marks each in
 * DatenbankUpdateInfo. The next Run works out its version from those marks, so they link one run
 * to the next.
 */
#include "fwcore/versionierung.h"
#include "testing/testhost.h"

#include <gmock/gmock.h>

#include <set>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Four steps, as a module has them. What it ran stands in `ran`.
struct Umstellung : TProjektDbVersionierung {
    Umstellung()
        : TProjektDbVersionierung(18) {}

    void BuildUpVersionierungen() override {
        for (const std::int32_t nummer : {1, 2, 3, 4}) AddDbVersionierung(Titel(nummer), nummer, "");
    }
    // A step in notHere leaves no mark at all, and an interrupted one has a start without an end.
    // Status 1 means done, 2 failed. The method returns Done in each case, so a Failed from Run
    // can only stem from the marks.
    Status OnVersionierung(PtBase&, std::int32_t version) override {
        ran.clear();
        for (std::int32_t nummer = version + 1; nummer <= 4; ++nummer) {
            if (notHere.contains(nummer)) continue;
            ran.push_back(nummer);
            const Ref<DatenbankUpdateInfo> info = DatenbankUpdateInfo::GetUpdateInfo(Titel(nummer), 18);
            info->SetStartMarkierung();
            if (nummer == interrupted) continue;
            info->SetEndeMarkierung();
            info->SetStatus(failing.contains(nummer) ? 2 : 1);
        }
        return Status::Done;
    }
    static PtString Titel(std::int32_t nummer) { return "Schritt " + PtString(nummer); }

    std::set<std::int32_t> failing, notHere;
    std::int32_t interrupted = 0;
    std::vector<std::int32_t> ran;
};

} // namespace

// Step 4 succeeded in the first run, yet it is repeated because 3 before it failed. In the second
// run 4 never reaches its end mark, which counts like a failure. The last list is empty because
// OnVersionierung is called with version 4 and clears it.
TEST(Versionierung, RepeatsAFailedStepAndAllBehindIt) {
    TestHost host;
    Umstellung umstellung;
    umstellung.failing = {3};
    EXPECT_EQ(umstellung.Run(host.Base()), Status::Failed);
    EXPECT_THAT(umstellung.ran, ElementsAre(1, 2, 3, 4));
    host.Restart();

    umstellung.failing = {};
    umstellung.interrupted = 4;
    EXPECT_EQ(umstellung.Run(host.Base()), Status::Failed);
    EXPECT_THAT(umstellung.ran, ElementsAre(3, 4));

    umstellung.interrupted = 0;
    EXPECT_EQ(umstellung.Run(host.Base()), 0);
    EXPECT_THAT(umstellung.ran, ElementsAre(4));
    EXPECT_EQ(umstellung.Run(host.Base()), 0);
    EXPECT_THAT(umstellung.ran, IsEmpty());
}

// Some steps concern one database only. How they went there does not hold the others up.
TEST(Versionierung, EachDatabaseHasItsOwnVersion) {
    TestHost host;
    Umstellung umstellung;
    // The failed mark of step 1 belongs to the manager's base. In the other base step 1 leaves no
    // mark, and the version still rises to 4.
    umstellung.failing = {1};
    EXPECT_EQ(umstellung.Run(host.Manager().Base()), Status::Failed);
    umstellung.notHere = {1};
    EXPECT_EQ(umstellung.Run(host.Base()), 0);
    EXPECT_THAT(umstellung.ran, ElementsAre(2, 3, 4));
    EXPECT_EQ(umstellung.Run(host.Base()), 0);
    EXPECT_THAT(umstellung.ran, IsEmpty());
}
