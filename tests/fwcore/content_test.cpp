/*
 * Checks first, last, next, previous, indexed and counted access in TContent on top of a subclass
 * that supplies only a forward Step. Jahr is that subclass, and Nummer turns every move into one
 * number that can be compared. The host's place lives in the Jahr between moves, so the
 * expectations in a test depend on their order.
 */
#include "fwcore/tcontent.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct Monat : TObject {
    explicit Monat(int n)
        : nummer(n) {}
    int nummer;
};

// A year of which some months are missing, with a closing entry at its end.
struct Jahr : TContent {
    // position comes in as the place to try and goes out one past the entry handed out: 0 gives
    // month 0 and leaves 1, then 1 skips the gaps, gives month 3 and leaves 4.
    Status Step(std::int32_t& position, TObject*& out) override {
        out = nullptr;
        for (; position < 6; ++position) {
            if (position == 1 || position == 2) continue;
            out = position == 5 ? new TObject : new Monat(position);
            ++position;
            return Status::Done;
        }
        return Status::EndOfSet;
    }
};

// Gives the month's number, 99 if the move found an object that is no Monat, or else the status as
// a number.
template<class... Args> int Nummer(Jahr& jahr, Status (TContent::*move)(TObject*&, Args...), Args... args) {
    Ref<Monat> monat;
    const Status found = (jahr.*move)(monat.OutObject(), args...);
    return found.Ok() ? monat ? monat->nummer : 99 : int{found};
}

} // namespace

TEST(Content, TheHostWalksBothWaysOverGaps) {
    Jahr jahr;
    EXPECT_EQ(Nummer(jahr, &TContent::GetPrev), Status::EndOfSet);
    EXPECT_EQ(Nummer(jahr, &TContent::GetFirst), 0);
    EXPECT_EQ(Nummer(jahr, &TContent::GetNext), 3);
    EXPECT_EQ(Nummer(jahr, &TContent::GetPrev), 0);
    EXPECT_EQ(Nummer(jahr, &TContent::GetPrev), Status::EndOfSet);
    EXPECT_EQ(Nummer(jahr, &TContent::GetLast), 99);
    EXPECT_EQ(Nummer(jahr, &TContent::GetNext), Status::EndOfSet);
    // The failed GetNext left the place on the closing entry, so one step back is month 4.
    EXPECT_EQ(Nummer(jahr, &TContent::GetPrev), 4);

    EXPECT_EQ(jahr.GetNum(), 4);
    // GetAt counts entries, not positions: 0, 3, 4 and the closing one have the indexes 0 to 3.
    EXPECT_EQ(Nummer(jahr, &TContent::GetAt, 2), 4);
    EXPECT_EQ(Nummer(jahr, &TContent::GetAt, 4), Status::EndOfSet);
    EXPECT_EQ(Nummer(jahr, &TContent::GetAt, -1), Status::EndOfSet);
}

TEST(Content, OurOwnWalkLeavesTheHostsPlaceAlone) {
    Jahr jahr;
    ASSERT_EQ(Nummer(jahr, &TContent::GetFirst), 0);
    std::vector<int> nummern;
    // The closing entry is no Monat, so this walk passes over it.
    for (const Ref<Monat>& monat : Walk<Monat>(jahr)) nummern.push_back(monat->nummer);
    EXPECT_THAT(nummern, ElementsAre(0, 3, 4));
    EXPECT_EQ(Nummer(jahr, &TContent::GetNext), 3);
}
