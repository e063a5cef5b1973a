#include "schaeden.h"

namespace {

using testing::HasSubstr;
using testing::IsEmpty;

class Pruefung : public Abstimmung {};

TEST_F(Pruefung, FindsNothingWhereAllAgrees) {
    const Antwort antwort = Stimme();
    EXPECT_EQ(antwort.code, 0);
    EXPECT_THAT(antwort.zeilen, IsEmpty());
}

class Schadensfall : public Pruefung, public testing::WithParamInterface<Schaden> {};

TEST_P(Schadensfall, IsNamedAndNothingElse) {
    Beschaedige(GetParam().sql);
    for (int mal = 0; mal < 2; ++mal) { // the first check leaves all as it is
        const Antwort antwort = Stimme();
        EXPECT_EQ(antwort.code, GetParam().antwort);
        std::vector<testing::Matcher<std::string>> meldungen;
        for (const std::string& meldung : GetParam().meldungen) meldungen.push_back(HasSubstr(meldung));
        EXPECT_THAT(antwort.zeilen, testing::ElementsAreArray(meldungen));
    }
}

INSTANTIATE_TEST_SUITE_P(Alle, Schadensfall, testing::ValuesIn(Schaeden()),
                         [](const auto& schaden) { return std::string(schaden.param.name); });

} // namespace
