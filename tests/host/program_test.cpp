/*
 * Starts the built program through the system's shell and judges it by exit code, standard output
 * and standard error. Shell exports the two variables, sends both streams to files in its
 * temporary folder and reads them back. Runs of one Shell therefore share the data folder, while
 * each run overwrites the stream files of the one before.
 */
#include "utilbox/temporaryfolder.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <sys/wait.h>

using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Runs commands of a shell in which $host is the program and $data a folder that is not there yet.
struct Shell {
    struct Result {
        int code;
        std::string output;
        std::string errors;
    };

    Result Run(const std::string& command) const {
        setenv("host", ZERNA_HOST, 1);
        setenv("data", (folder.Folder() / "my data").Native(), 1);
        const Path output = folder.Folder() / "output", errors = folder.Folder() / "errors";
        // The braces make the redirections cover a whole sequence of commands, and the newline
        // ends the last one, since the shell takes } as the end of a group only where a command
        // could start.
        const std::string line =
            "{ " + command + "\n} >'" + output.Text().Utf8() + "' 2>'" + errors.Text().Utf8() + "'";
        const int state = std::system(line.c_str());
        return {WEXITSTATUS(state), Read(output), Read(errors)};
    }

private:
    static std::string Read(const Path& file) {
        std::ifstream stream(file.Native());
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    TemporaryFolder folder;
};

} // namespace

TEST(Program, MakesAnExampleOnceAndTellsHowToLookIntoIt) {
    const Shell shell;
    const auto first = shell.Run(R"("$host" "$data")");
    EXPECT_EQ(first.code, 0);
    EXPECT_THAT(first.errors, IsEmpty());
    EXPECT_THAT(first.output, HasSubstr("Mandant 10010, Muster GmbH"));
    EXPECT_EQ(shell.Run(R"("$host" "$data")").output, first.output);

    // The hint is run just as printed, from here to the end of the output; without the check
    // below, npos would make substr throw.
    const std::size_t command = first.output.find("sqlite3 ");
    ASSERT_NE(command, std::string::npos);
    EXPECT_THAT(shell.Run(first.output.substr(command)).output, HasSubstr("KostProjekt"));
}

TEST(Program, KeepsResultsApartFromMessages) {
    struct Case {
        const char* command;
        int code;
        const char* text;
    };
    // The last case deletes databases its own first run made, so it stands where no later case
    // needs them.
    const Case cases[] = {
        {R"("$host" --help)", 0, "Usage: "},
        {R"("$host")", 2, "Usage: "},
        {R"("$host" --unknown)", 2, "Usage: "},
        {R"("$host" a b)", 2, "Usage: "},
        {R"("$host" /dev/null)", 1, "zerna-host: cannot open /dev/null\n"},
        {R"("$host" --help >/dev/full)", 1, "zerna-host: cannot write the output\n"},
        {R"("$host" "$data" >/dev/null; rm "$data"/mandant*.db; "$host" "$data")", 1,
         "zerna-host: cannot open client 10010\n"},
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
