/*
 * Pins reading and writing of text files line by line, in a temporary folder. The reader settles
 * on one encoding for the whole file before it hands out lines. The writer keeps its lines out of
 * sight until Commit and prefers Windows-1252, going over to UTF-8 when a character does not fit.
 */
#include "utilbox/textfile.h"

#include "utilbox/filesystemtool.h"
#include "utilbox/temporaryfolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::ElementsAreArray;
using Tool = TFileSystemTool;

namespace {

class TextFiles : public testing::Test {
protected:
    // Must stay declared before the path below, which is built from it when the members are
    // initialised.
    TemporaryFolder temporary;
    Path file = temporary.Folder() / "plan.csv";

    // Writes the bytes as they are and reads them back as lines, so a test can state the exact
    // encoding.
    std::vector<PtString> Lines(std::string_view bytes, TextCode code = TextCode::Erkannt) const {
        EXPECT_EQ(Tool::WriteBytes(file, {bytes.data(), bytes.size()}), Status::Done);
        TextReader reader;
        EXPECT_EQ(reader.Open(file, code), Status::Done);
        std::vector<PtString> lines;
        for (PtString line; reader.ReadLine(line);) lines.push_back(line);
        return lines;
    }
};

TEST_F(TextFiles, LinesEndWithOrWithoutCarriageReturn) {
    // A line break ends a line and does not begin another: "\r\n" is one empty line, an empty file
    // has none. A carriage return not followed by a line feed belongs to the text.
    const struct {
        std::string_view bytes;
        std::vector<PtString> lines;
    } cases[] = {
        {"", {}},
        {"\r\n", {""}},
        {"a;b\r\n\r\nc", {"a;b", "", "c"}},
        {"a\rb\nc\n", {"a\rb", "c"}},
    };
    for (const auto& [bytes, lines] : cases) EXPECT_THAT(Lines(bytes), ElementsAreArray(lines));
    EXPECT_EQ(Lines(std::string(200'000, 'x')).front().Length(), 200'000);
}

TEST_F(TextFiles, TheCodeIsSettledOnceForTheWholeFile) {
    EXPECT_THAT(Lines("\xEF\xBB\xBFGrö\nße"), ElementsAre("Grö", "ße"));
    // The first line alone would be valid UTF-8, but F6 in the second is not. The whole file is
    // then read in the other code, and C3 B6 turns into two characters.
    EXPECT_THAT(Lines("Gr\xC3\xB6\nGr\xF6"), ElementsAre("GrÃ¶", "Grö"))
        << "one bad byte: all is Windows-1252";
    // The literal is split because the e would otherwise be taken as a further digit of the hex
    // escape.
    EXPECT_THAT(Lines("Gr\x94\xE1"
                      "e",
                      TextCode::Oem),
                ElementsAre("Größe"));
}

TEST_F(TextFiles, AFileWithZeroBytesIsNoText) {
    // The length is given because the text holds a zero, at which a plain C string would end.
    EXPECT_EQ(Tool::WriteBytes(file, {"a\0b", 3}), Status::Done);
    TextReader reader;
    PtString line;
    EXPECT_EQ(reader.Open(file), Status::Failed);
    EXPECT_FALSE(reader.ReadLine(line));
    EXPECT_EQ(reader.Open(temporary.Folder() / "fehlt"), Status::Failed);
}

TEST_F(TextFiles, WrittenLinesAppearAtCommit) {
    TextWriter writer;
    EXPECT_EQ(writer.Open(file), Status::Done);
    writer.Line("Größe;12 €");
    writer.Line("\"zwei\nZeilen\"");
    // Nothing stands under the final name before Commit, so nobody can pick up half a file.
    EXPECT_FALSE(Tool::ExistFile(file));
    EXPECT_EQ(writer.Commit(), Status::Done);
    PtBlob bytes;
    EXPECT_EQ(Tool::ReadBytes(file, bytes), Status::Done);
    // Lines end in CR LF, while the break inside the quoted field stays a bare line feed. The euro
    // sign is the single byte 80 in Windows-1252.
    EXPECT_EQ(bytes.Bytes(), "Gr\xF6\xDF"
                             "e;12 \x80\r\n\"zwei\nZeilen\"\r\n");
    EXPECT_EQ(writer.Open(temporary.Folder() / "fehlt/plan.csv"), Status::Storage);
}

TEST_F(TextFiles, OneCharacterThatWindowsLacksMakesAllOfItUtf8) {
    // Ł is not in Windows-1252. In the first pass it comes after 9,000 lines that would have
    // fitted, so the code has to change for lines already handed over. In the second pass it is
    // the first line.
    std::vector<PtString> lines(10'000, "Größe");
    lines.insert(lines.begin() + 9'000, "Łódź");
    for (const bool isFirst : {false, true}) {
        if (isFirst) std::swap(lines.front(), lines[9'000]);
        TextWriter writer;
        EXPECT_EQ(writer.Open(file), Status::Done);
        for (const PtString& line : lines) writer.Line(line);
        EXPECT_EQ(writer.Commit(), Status::Done);
        TextReader reader;
        EXPECT_EQ(reader.Open(file), Status::Done);
        std::vector<PtString> read;
        for (PtString line; reader.ReadLine(line);) read.push_back(line);
        EXPECT_EQ(read, lines);
    }
    // Both passes write the same file, so one file is expected in the folder.
    EXPECT_EQ(Tool::Files(temporary.Folder(), "*").size(), 1u) << "no draft is left";
}

} // namespace
