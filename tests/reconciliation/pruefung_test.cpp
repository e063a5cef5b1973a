#include "schaeden.h"

namespace {

using testing::IsEmpty;

class Pruefung : public Abstimmung {};

TEST_F(Pruefung, FindsNothingWhereAllAgrees) {
    const Antwort antwort = Stimme();
    EXPECT_EQ(antwort.code, 0);
    EXPECT_THAT(antwort.zeilen, IsEmpty());
    if (const char* const ziel = std::getenv("SCHAEDEN_DB")) {
        const std::string f = host.Base().File().Native();
        host.Close();
        EXPECT_EQ(std::system(("cp " + f + " " + ziel).c_str()), 0);
        host.Reopen();
    }
}

} // namespace
