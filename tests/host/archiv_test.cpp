// Last year's data in a folder that can only be read.
#include "kommandos.h"

#include <unistd.h>

// The archive is of an older program. Root, who may write everywhere, asks without that right.
TEST_F(Kommandos, ReadAnArchiveAndChangeNothing) {
    // The data have to exist before the folder loses its write permission.
    Good(R"("$host" post 4000 100 120,50 Leim --date 01.2025 --data "$data")");
    Good(R"("$host" model make 1 Werk --data "$data")");
    // The listing shows names, sizes and times besides the checksums, so a file that was added or
    // merely rewritten would be noticed, too.
    const std::string
        report = R"("$host" report Kostenstellenliste --date 01.2025 --cost-centre 900 --data "$data")",
        files = R"(cd "$data" && ls -l && md5sum * && cd -)", expected = Good(report);
    EXPECT_THAT(expected, testing::HasSubstr("Material"));
    // Makes the files look older by their schema number and an empty version table. The capital X
    // keeps the folder searchable without making files executable.
    Good(
        R"(for file in "$data"/*.db; do sqlite3 "$file" "UPDATE file_info SET value = 0 WHERE name = 'schema'"; done
            sqlite3 "$data/mandant3.db" "DELETE FROM DatenbankVersion"
            chmod -R a=rX "$data")");
    // Mode bits don't stop root, so root gives up the capability that overrides them.
    const std::string before = Good(files),
                      reader = geteuid() == 0
                                   ? "setpriv --inh-caps=-dac_override --bounding-set=-dac_override "
                                   : "";
    EXPECT_EQ(Good(reader + report), expected);
    // Exports beside the folder, as nothing can be written inside it.
    Good(reader + R"("$host" export model "$data.models" --model 1 --data "$data")");
    const auto [code, output, errors] =
        shell.Run(reader + R"("$host" post 4000 100 1 Leim --date 01.2025 --data "$data")");
    EXPECT_EQ(code, 1);
    EXPECT_THAT(errors, testing::HasSubstr("can only be read"));
    EXPECT_EQ(Good(files), before);

    // Cuts the file short, which needs write permission for a moment.
    Good(
        R"(chmod u+w "$data/mandant3.db" && truncate -s 100000 "$data/mandant3.db" && chmod a-w "$data/mandant3.db")");
    const auto [damaged, nothing, fault] = shell.Run(reader + report);
    EXPECT_EQ(damaged, 1);
    EXPECT_THAT(fault, testing::HasSubstr("/mandant3.db: ")) << "not the copy that was made to read it";
    // Entries of a folder without write permission can't be deleted by an ordinary user.
    Good(R"(chmod -R u+w "$data")");
}
