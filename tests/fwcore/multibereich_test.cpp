/*
 * Checks how a text of number ranges becomes pairs of begin and end, and which entries end that
 * list or drop out of it.
 */
#include "fwcore/multibereich.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

TEST(TMultiBereich, ReadsTheRangesThatAUserWrote) {
    EXPECT_THAT(TMultiBereich::Read("100-102;200, 300"),
                ElementsAre(Pair(100, 102), Pair(200, 200), Pair(300, 300)));
    EXPECT_THAT(TMultiBereich::Read(" 7 - 9 ;; 4294967295"),
                ElementsAre(Pair(7, 9), Pair(4294967295, 4294967295)));
    EXPECT_THAT(TMultiBereich::Read(""), IsEmpty());
}

// A begin of 0 counts as none, so reading stops at 0-50 just as at alle, and the 200 behind it is
// lost. Reversed or open ranges are only skipped.
TEST(TMultiBereich, EndsAtARangeWithoutBeginAndDropsReversedOnes) {
    EXPECT_THAT(TMultiBereich::Read("100;0-50;200"), ElementsAre(Pair(100, 100)));
    EXPECT_THAT(TMultiBereich::Read("100;alle;200"), ElementsAre(Pair(100, 100)));
    EXPECT_THAT(TMultiBereich::Read("102-100;200-;300"), ElementsAre(Pair(300, 300)));
}
