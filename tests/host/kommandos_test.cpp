#include "shell.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::IsEmpty;

TEST(Kommandos, KeepResultsApartFromMessages) {
    struct Case {
        const char* command;
        int code;
        const char* text;
    };
    const Case cases[] = {
        {R"("$host" --help)", 0, "Usage: "},
        {R"("$host")", 2, "Usage: "},
        {R"("$host" unknown)", 2, "there is no command \"unknown\""},
        {R"("$host" --help >/dev/full)", 1, "zerna-host: cannot write the output\n"},
    };
    const Shell shell;
    for (const Case& each : cases) {
        SCOPED_TRACE(each.command);
        const auto [code, output, errors] = shell.Run(each.command);
        EXPECT_EQ(code, each.code);
        EXPECT_THAT(code == 0 ? output : errors, HasSubstr(each.text));
        EXPECT_THAT(code == 0 ? errors : output, IsEmpty());
    }
}
