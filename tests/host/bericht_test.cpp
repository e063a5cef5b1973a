#include "shell.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// A workshop in its first fiscal year, with postings in two months.
class Bericht : public testing::Test {
protected:
    Bericht() {
        const auto made = shell.Run(R"(set -e
"$host" create 10010 "Muster GmbH" --from 01.2025 --data "$data"
cd "$data/.."
cat >rows.csv <<END
Nummer;Bezeichnung;Art;Formel
4000;Materialeinsatz;Kostenart;
4100;Löhne und Gehälter der Fertigung;Kostenart;
4900;Summe Kosten;Kennzahl;4000-4899
END
cat >stellen.csv <<END
Nummer;Bezeichnung;Verantwortlich;Mitglieder
100;Fräserei;Anna Beck;
200;Montage;;
900;Werk;;100-899
END
"$host" import rows rows.csv --data "$data"
"$host" import cost-centres stellen.csv --data "$data"
while read row stelle betrag datum text; do
    "$host" post $row $stelle $betrag "$text" --date $datum --data "$data"
done <<END
4000 100 500 15.01.2025 Stahlblech
4000 100 1234,50 03.02.2025 Stahlblech
4000 100 -34,50 12.02.2025 Gutschrift
4000 200 80 20.02.2025 Schrauben
4100 200 2000 28.02.2025 Februar
END)");
        EXPECT_EQ(made.code, 0) << made.errors;
    }

    Shell::Result Run(const std::string& command) const {
        return shell.Run("cd \"$data/..\"\n\"$host\" " + command + " --data \"$data\"");
    }

    const Shell shell;
};

} // namespace

TEST_F(Bericht, PrintsAReportAsWideAsTheTerminal) {
    const auto whole = Run("report Kostenstellenliste --date 02.2025 --cost-centre '100;900'");
    EXPECT_EQ(whole.output, "");
    EXPECT_THAT(whole.errors, IsEmpty());
}
