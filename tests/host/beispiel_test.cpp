// The way of a new user, from an empty folder to printed reports on the example client.
#include "shell.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

class Beispiel : public testing::Test {
protected:
    // The commands run in a shell that inherits the environment, so this is how they learn where
    // the sources are.
    Beispiel() { setenv("source", source.Native(), 1); }

    // A failed command is recorded with its error output, and the test goes on with what was
    // printed.
    std::string Good(const std::string& command) const {
        const auto [code, output, errors] = shell.Run(command);
        EXPECT_EQ(code, 0) << command << '\n' << errors;
        return output;
    }
    std::string Print(const std::string& command) const {
        return Good("\"$host\" " + command + " --date 06.2025 --data \"$data\"");
    }
    std::string Expected(const std::string& file) const {
        return Good("cat \"$source/tests/host/expected/" + file + "\"");
    }
    // Compares the example with the files of expected output. It is called after a plain run and
    // after interrupted ones, so both must end in the same figures. Ids of vouchers are taken out
    // before comparing.
    void ExpectReports() const {
        const struct {
            const char* command;
            const char* expected;
        } reports[] = {
            {"report Kostenstellenliste --cost-centre 100 --non-empty", "cost-centre-list.txt"},
            {"report Kostenartenübersicht --rows '4990;5990;6190;6990;8200'", "cost-type-overview.txt"},
            {"report Kostenartenübersicht --rows '4990;5990;5995' --unit 2", "products.txt"},
            {"analysis roi", "return-on-investment.txt"},
        };
        for (const auto& each : reports) EXPECT_EQ(Print(each.command), Expected(each.expected));
        EXPECT_EQ(WithoutId(Print("vouchers 5990 110")), Expected("vouchers.txt"));
        EXPECT_EQ(Good(R"("$host" report Liquiditätsvorschau --data "$data")"), Expected("liquidity.txt"));
        EXPECT_EQ(Good(R"("$host" analysis scorecard --data "$data")"), Expected("scorecard.txt"));
    }

    const Path source = ZERNA_SOURCE;
    const Shell shell;
};

} // namespace

TEST_F(Beispiel, LeadsFromAnEmptyFolderToReports) {
    // The count of lines is caught together with the error stream, so it is found wherever the
    // script prints it.
    EXPECT_THAT(Good(R"("$source/scripts/example-client" "$host" "$data" 2>&1)"),
                HasSubstr("Lines read: 5130, imported: 5130, refused: 0"));
    ExpectReports();

    EXPECT_THAT(Good(R"("$host" report Abweichungsanalyse --cost-centre 900 --data "$data")"),
                HasSubstr("!"));

    // A file has the rows behind the sums where somebody asks for them.
    const auto countRows = [&](const std::string& details) {
        Good("\"$host\" report Liquiditätsvorschau --data \"$data\" --output \"$data/../vorschau.csv\" " +
             details);
        return std::stoi(Good(R"(grep -a -c '^[0-9]' "$data/../vorschau.csv" || true)"));
    };
    // Without --details no line begins with a digit, so the count shows the added rows alone.
    EXPECT_EQ(countRows(""), 0);
    EXPECT_GT(countRows("--details"), 0);

    // A second time it leaves alone what users have done since.
    Good(R"("$host" post 5100 110 0,50 Nachtrag --date 30.06.2025 --data "$data")");
    EXPECT_EQ(Good(R"("$source/scripts/example-client" "$host" "$data")"), "");
    EXPECT_THAT(Good(R"("$host" vouchers 5100 110 --date 06.2025 --data "$data")"), HasSubstr("Nachtrag"));
}

TEST_F(Beispiel, IsWholeAfterAnInterruptedRun) {
    // KILL can't be caught, so the script gets no chance to tidy up. Whether it was still running
    // at 0.1 or 0.3 seconds depends on the machine, which is why the result is ignored. The run
    // after that has to complete whatever state it finds.
    for (const char* const seconds : {"0.1", "0.3"})
        (void)shell.Run(std::string("timeout -s KILL ") + seconds +
                        R"( "$source/scripts/example-client" "$host" "$data")");
    Good(R"("$source/scripts/example-client" "$host" "$data")");
    ExpectReports();
}

TEST_F(Beispiel, TravelsAsTextIntoAnEmptyClient) {
    Good(R"("$source/scripts/example-client" "$host" "$data")");
    // Moves the example through text files into a second folder, $data.other. Rows and cost
    // centres go first, because the postings name them. Then vouchers and balances of each year
    // are exported and imported in turn. The allocations are imported before allocate runs at the
    // end.
    Good(R"(set -e
        cd "$data/.."
        files=$data/files; other=$data.other
        travel() { # WHAT SECTION YEAR
            "$host" export $1 $1-$3.csv --format "$files/formats.ini" --section $2 --year --date 12.$3 --data "$data"
            "$host" import postings $1-$3.csv --format "$files/formats.ini" --section $2 --data "$other"
        }
        "$host" create 20 "Muster Gartenmöbel GmbH" --from 01.2024 --years 2 --data "$other"
        "$host" import rows "$files/rows.csv" --data "$other"
        "$host" import cost-centres "$files/cost-centres.csv" --data "$other"
        for year in 2024 2025; do
            travel vouchers Buchungen $year
            travel balances Mengen $year # of rows without vouchers
        done
        "$host" import allocations "$files/allocations.csv" --data "$other"
        "$host" import rows "$files/results.csv" --data "$other"
        "$host" allocate --year --date 01.2025 --data "$other")");
    // Both commands leave the folder open as $folder, so the same text runs once on the example
    // and once on its copy. The format file comes from the example both times.
    for (const std::string command :
         {R"("$host" report Kostenartenübersicht --cents --date 12.2025 --data "$folder")",
          R"("$host" export balances balances.csv --format "$data/files/formats.ini" --section Buchungen \
             --year --date 12.2025 --data "$folder" && cat balances.csv)"}) {
        const std::string there = Good("folder=$data; cd \"$data/..\"; " + command);
        // Two empty outputs would be equal, too, so this makes sure that there is something to
        // compare.
        EXPECT_THAT(there, HasSubstr("5100"));
        // Compared as a truth value, so that a failure names the command and doesn't print both
        // outputs.
        EXPECT_TRUE(Good("folder=$data.other; cd \"$data/..\"; " + command) == there) << command;
    }
}

// People type what stands there, one block after the other, from a clone in which "./run" was.
TEST_F(Beispiel, IsWhatTheReadmeGoesOnWith) {
    // Runs the commands of the README as they stand. awk prints the lines between "```sh" and the
    // next fence, without the fences. The README names a voucher by the number 114, which sed
    // replaces by a search for the voucher; the search is in single quotes and so runs only when
    // the commands do. The link puts the built program where the README expects it, and HOME
    // points into the test folder.
    const std::string output = Good(R"sh(set -e
        mkdir -p "$data/build"; cd "$data"
        ln -s "$(dirname "$host")" build/release
        "$source/scripts/example-client" "$host" build/example 2>/dev/null
        id='$(zerna-host find eiche --date 01.2025 | grep -o "^[0-9]*[0-9]")'
        awk '/^```sh$/ {isCommand = 1; next} /^```/ {isCommand = 0} isCommand' "$source/README.md" |
            sed "s/ 114/ $id/" >commands
        export HOME=$PWD
        . ./commands)sh");
    EXPECT_THAT(output, HasSubstr("5100  6.240,80")) << "a voucher of the reader's own client";
    EXPECT_THAT(output, HasSubstr("!!90.304")) << "of the example";
}
