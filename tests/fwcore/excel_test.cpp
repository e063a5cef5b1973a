/*
 * Sends report commands through TExcelTransaction and checks what arrives, first at an
 * ExcelRecorder that only notes them and answers as told, then at an ExcelWorkbook that turns them
 * into a real file. The Workbook fixture sends a small report with Initialize first, then titles,
 * head, columns, rows and values. LoadAuswertung comes last, as it writes the file, which the
 * tests then read back as cells or unpack to look at its XML.
 */
#include "fwcore/exceltransaction.h"
#include "fwcore/excelworkbook.h"
#include "utilbox/filesystemtool.h"
#include "workbook.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

using Texts = std::vector<std::string>;

TEST(ExcelTransaction, SendsCommandsAndReturnsTheAnswer) {
    ExcelRecorder excel;
    // Only AddZeile has a prepared answer, so SetTitles shows what a command without one gets:
    // code 0 and an empty reply.
    excel.answers["AddZeile"] = {Status::Done, 7, "Zeile fehlt"};
    {
        TExcelTransaction transaction("Controlling");
        EXPECT_THAT(excel.open, ElementsAre("Controlling"));
        Texts arguments = {"a", "b"};
        // Code and reply start with values that no answer has, so the checks fail if the call
        // leaves them untouched.
        std::int32_t code = -1;
        std::string reply = "alt";
        EXPECT_TRUE(transaction.DdeTransaction("SetTitles", arguments, code, reply).Ok());
        EXPECT_EQ(code, 0);
        EXPECT_EQ(reply, "");
        EXPECT_TRUE(transaction.DdeTransaction("AddZeile", arguments, code, reply).Ok());
        EXPECT_EQ(code, 7);
        EXPECT_EQ(reply, "Zeile fehlt");
    }
    // The end of the transaction's scope has closed the connection.
    EXPECT_TRUE(excel.open.empty());
    EXPECT_THAT(excel.commands, ElementsAre(ExcelRecorder::Command{"SetTitles", {"a", "b"}},
                                            ExcelRecorder::Command{"AddZeile", {"a", "b"}}));
}

TEST(ExcelTransaction, MakesTextsSafeToSend) {
    ExcelRecorder excel;
    const TExcelTransaction transaction("Controlling");
    // A run of control characters becomes one blank, so \r\n gives one and not two. A text that
    // begins with = or - gets an apostrophe, and the third case shows that a control character in
    // front does not hide the minus. An empty text stays empty.
    for (const auto& [text, sent] : {std::pair{"Umsätze\r\n2024\t", "Umsätze 2024 "},
                                     {"=1+1", "'=1+1"},
                                     {"\x01-Summe", "'-Summe"},
                                     {"", ""}}) {
        PtString changed = text;
        transaction.Substitute(changed);
        EXPECT_EQ(changed.Utf8(), sent);
    }
}

// The sheet of a workbook as Excel finds it.
class Workbook : public testing::Test {
protected:
    // Returns the code that the command was answered with. It expects the transfer itself to
    // succeed, so commands that make DdeTransaction fail have to be sent without it. The -1 keeps
    // an unset code from passing for success.
    std::int32_t Send(const std::string& command, Texts arguments) {
        std::int32_t code = -1;
        EXPECT_TRUE(transaction.DdeTransaction(command, arguments, code, reply).Ok()) << command;
        return code;
    }
    // Takes the file name when it is called, so a test that changes file must do so before. The
    // language decides how numbers in later SetWert texts are read.
    void SendReport(const std::string& language = "de-DE") {
        EXPECT_EQ(Send("Initialize", {file.Text().Utf8(), "0", "0", "0", language}), 0);
        EXPECT_EQ(Send("SetTitles", {"Kostenstellenliste", "", "Plan B"}), 0);
        EXPECT_EQ(Send("SetHead", {"März 2024", "1", "1001", "'@Muster"}), 0);
        EXPECT_EQ(Send("SetAuswertungRange", {"2", "4", "1", "0", "0"}), 0);
        // With the third argument true, a column takes texts that read as numbers as numbers, and
        // with the fourth true it takes them as percentages. Column 1 therefore keeps 2024 as a
        // text, and column 3 turns 12,5 into 0.125.
        EXPECT_EQ(Send("AddSpalte", {"0", "right", "true", "false", "8", "0"}), 0);
        EXPECT_EQ(Send("AddSpalte", {"1", "left", "false", "false", "20", "0"}), 0);
        EXPECT_EQ(Send("AddSpalte", {"2", "right", "true", "false", "9", "2"}), 0);
        EXPECT_EQ(Send("AddSpalte", {"3", "right", "true", "true", "5", "1"}), 0);
        EXPECT_EQ(Send("AddZeile", {"0", "false", "false", "false"}), 0);
        EXPECT_EQ(Send("AddZeile", {"1", "true", "false", "true"}), 0);
    }
    // Sends one SetWert for each text, with columns counted from 0. Row 0 holds the column
    // headings and lands in row 5 of the sheet.
    void SetLine(const std::string& row, const Texts& texts) {
        for (std::size_t i = 0; i < texts.size(); ++i)
            EXPECT_EQ(Send("SetWert", {row, std::to_string(i), texts[i]}), 0);
    }
    Cells Load() {
        EXPECT_EQ(Send("LoadAuswertung", {}), 0);
        return ReadSheet(file);
    }

    // The order of these members matters: file is built from folder, and transaction is built
    // after excel and destroyed before it.
    TemporaryFolder folder;
    Path file = folder.Folder() / "report.xlsx";
    ExcelWorkbook excel;
    TExcelTransaction transaction{"Controlling"};
    std::string reply;
};

TEST_F(Workbook, HoldsNumbersAsNumbersAndTextsAsTexts) {
    SendReport();
    // The apostrophe marks a text and does not reach the cell, so '-01.2024 arrives as -01.2024.
    SetLine("0", {"Nr", "Name", "'-01.2024", "%"});
    SetLine("1", {"4711", "2024", "-1.234,50", "12,5"});
    // Column 0 takes numbers, yet 007 stays a text, as a number would lose its zeros. The stars
    // and the date are no numbers either and are kept as they came.
    SetLine("2", {"007", "'=Summe", "***", "05.03.2024"});
    const auto cells = Load();
    // The empty second title takes no row, so Plan B moves up to A2. The head is put together in
    // A3 from its four arguments, and row 4 stays empty.
    const Cells expected = {
        {"A1", "\"Kostenstellenliste\""},
        {"A2", "\"Plan B\""},
        {"A3", "\"1001 @Muster, KOST 1, März 2024\""},
        {"A5", "\"Nr\""},
        {"B5", "\"Name\""},
        {"C5", "\"-01.2024\""},
        {"D5", "\"%\""},
        {"A6", "4711"},
        {"B6", "\"2024\""},
        {"C6", "-1234.5"},
        {"D6", "0.125"},
        {"A7", "\"007\""},
        {"B7", "\"=Summe\""},
        {"C7", "\"***\""},
        {"D7", "\"05.03.2024\""},
    };
    EXPECT_EQ(cells, expected);
}

TEST_F(Workbook, HoldsNumbersWhateverLanguageTheHostSpeaks) {
    // Lives until the test ends, so the file is also written under the host's German number
    // format. The cells must still have a decimal point.
    const GermanNumbers host;
    SendReport();
    SetLine("1", {"4711", "Umsatz", "-1.234,50", "12,5"});
    const auto cells = Load();
    EXPECT_EQ(cells.at("C6"), "-1234.5");
    EXPECT_EQ(cells.at("D6"), "0.125");
}

TEST_F(Workbook, ReadsEnglishNumbers) {
    SendReport("en-US");
    // In English the comma parts thousands, so 1,234.50 is a number, but 1,5 has no three digits
    // behind its comma and stays a text.
    SetLine("1", {"4711", "Sales", "1,234.50", "1,5"});
    const auto cells = Load();
    EXPECT_EQ(cells.at("C6"), "1234.5");
    EXPECT_EQ(cells.at("D6"), "\"1,5\"");
}

// Excel takes 32,767 characters in a cell, a rare one counted as two.
TEST_F(Workbook, CutsTextsThatNoCellHolds) {
    const auto repeated = [](const std::string& text, int times) {
        std::string all;
        for (int i = 0; i < times; ++i) all += text;
        return all;
    };
    SendReport();
    SetLine("1", {"1", repeated("ä", 40'000)});
    // Each of these characters counts as two, so 16,383 of them take 32,766 places. The last place
    // stays free, as half a character cannot fill it.
    SetLine("2", {"2", repeated("😀", 20'000)});
    const auto cells = Load();
    EXPECT_EQ(cells.at("B6"), "\"" + repeated("ä", 32'767) + "\"");
    EXPECT_EQ(cells.at("B7"), "\"" + repeated("😀", 16'383) + "\"");
}

// On A4, with the names on each page and beside the values on the screen.
TEST_F(Workbook, PrintsAWideReportOnSeveralPages) {
    // Writes the report, unpacks it and joins three attributes of the sheet: paper size, pages in
    // width and the number of columns that stay in view. An attribute that is missing gives an
    // empty text, hence the two blanks in the first expectation.
    const auto layout = [&] {
        Load();
        const TemporaryFolder unpacked;
        Unpack(file, unpacked);
        QZXMLTree sheet;
        EXPECT_EQ(sheet.ReadFile(unpacked.Folder() / "xl/worksheets/sheet1.xml"), 0);
        const QZXMLItem* const page = sheet.GetRootItem()->QuerySubItem("pageSetup").at(0);
        const QZXMLItem* const pane = sheet.GetRootItem()->QuerySubItem("pane").at(0);
        return (page->GetParam("paperSize") + " " + page->GetParam("fitToWidth") + " " +
                pane->GetParam("xSplit"))
            .Utf8();
    };
    SendReport();
    EXPECT_EQ(layout(), "9  2");
    SendReport();
    // Adds 60 columns to the four of the report, which then needs three pages side by side.
    for (int i = 4; i < 64; ++i) Send("AddSpalte", {std::to_string(i), "right", "true", "false", "9", "0"});
    EXPECT_EQ(layout(), "9 3 2");
}

TEST_F(Workbook, DrawsAChartOnASheetOfItsOwn) {
    TGraphList values;
    values.SetLegend(0, "Ist");
    values.SetLegend(1, "=Plan");
    values.SetValue(0, 12.5, "<Material & Löhne>", 0);
    values.SetValue(0, 13, "<Material & Löhne>", 1);
    values.SetValue(1, -7, "Umsatz\n2024", 1);
    // The chart is set before Initialize is sent and has to survive it.
    excel.SetChart("März", values);
    SendReport();
    Load();
    // Each legend heads a column and each point has a row, with the labels in column A. Point 1
    // has a value only for legend 1, so B3 is missing and not zero. The line end in a label
    // becomes a blank.
    const Cells expected = {{"B1", "\"Ist\""}, {"C1", "\"=Plan\""}, {"A2", "\"<Material & Löhne>\""},
                            {"B2", "12.5"},    {"C2", "13"},        {"A3", "\"Umsatz 2024\""},
                            {"C3", "-7"}};
    EXPECT_EQ(ReadSheet(file, 2), expected);
}

// Names that are copied from a word processor have vertical tabs for its line ends.
TEST_F(Workbook, DrawsAChartThatExcelCanRead) {
    TGraphList values;
    values.SetLegend(0, "Ist\v2024");
    values.SetValue(0, 12.5, "Material\vHolz", 0);
    excel.SetChart("Werk\v1", values);
    SendReport();
    Load();
    const TemporaryFolder unpacked;
    Unpack(file, unpacked);
    PtBlob chart;
    EXPECT_EQ(TFileSystemTool::ReadBytes(unpacked.Folder() / "xl/charts/chart1.xml", chart), 0);
    // XML 1.0 does not allow a vertical tab, not even escaped, so one left in a legend, label or
    // title would make the chart unreadable.
    EXPECT_THAT(chart.Bytes(), AllOf(HasSubstr("Ist 2024"), HasSubstr("Material Holz"), HasSubstr("Werk 1"),
                                     Not(HasSubstr("\v"))));
}

TEST_F(Workbook, RefusesWhatIsOutOfTurnOrIncomplete) {
    EXPECT_NE(Send("SetTitles", {"a", "b", "c"}), 0) << "before Initialize";
    EXPECT_NE(Send("LoadAuswertung", {}), 0);
    EXPECT_NE(Send("Initialize", {"report.xlsm", "0", "0", "0", "de-DE"}), 0) << "macros";
    SendReport();
    // The text for the cell is missing here, and the next command is one that the workbook does
    // not know.
    EXPECT_NE(Send("SetWert", {"0", "0"}), 0);
    EXPECT_NE(Send("Drucke", {}), 0);
    EXPECT_FALSE(TFileSystemTool::ExistFile(file)) << "nothing is written before LoadAuswertung";
}

TEST_F(Workbook, SaysWhyThereIsNoFile) {
    std::int32_t code = 0;
    Texts none;
    SendReport();
    // An Excel sheet ends at row 1,048,576. SetWert still accepts the row, and the report fails as
    // a whole when it is to be written.
    SetLine("2000000", {"zu weit unten"});
    EXPECT_EQ(transaction.DdeTransaction("LoadAuswertung", none, code, reply), Status::Failed);
    EXPECT_EQ(reply, "Der Bericht passt nicht auf ein Tabellenblatt.");

    // The folder fehlt does not exist and is not made for the report. The new name counts only
    // because SendReport sends Initialize again.
    file = folder.Folder() / "fehlt" / "report.xlsx";
    SendReport();
    EXPECT_EQ(transaction.DdeTransaction("LoadAuswertung", none, code, reply), Status::Storage);
    EXPECT_EQ(reply, "Die Datei " + file.Text().Utf8() + " kann nicht geschrieben werden.");
}

} // namespace
