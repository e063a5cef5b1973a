/*
 * Checks texts at the edge of the program: bytes of files decoded and encoded again, and fields
 * made fit for a CSV line or a spreadsheet.
 */
#include "utilbox/csvfield.h"
#include "utilbox/edgetext.h"

#include <gtest/gtest.h>

TEST(EdgeText, RecognisesTheCodeOfAFile) {
    EXPECT_EQ(FromFile("B\xFCro \x80 12"), "Büro € 12");
    EXPECT_EQ(FromFile("Büro € 12"), "Büro € 12");
    EXPECT_EQ(FromFile("\xEF\xBB\xBFMiete"), "Miete");
    EXPECT_EQ(FromFile("Bu\xCC\x88ro"), "Büro") << "two dots as a character of their own";
    // ü is C3 BC in UTF-8; read as Windows-1252 these are Ã and ¼.
    EXPECT_EQ(FromFile("Büro B\xFCro"), "BÃ¼ro Büro") << "one broken byte: the whole is Windows-1252";
    EXPECT_EQ(FromOem("B\x81ro Stra\xE1"
                      "e \x8E"),
              "Büro Straße Ä");
}

TEST(EdgeText, WritesWindows1252WhereThatHasAllCharacters) {
    EXPECT_EQ(ToFile("Büro € – „A“"), "B\xFCro \x80 \x96 \x84"
                                      "A\x93");
    // Ω is missing in Windows-1252, so the whole text becomes UTF-8 with its mark in front.
    EXPECT_EQ(ToFile("Büro € – „Ω“"), "\xEF\xBB\xBF"
                                      "Büro € – „Ω“");
    std::string all;
    // Includes the bytes to which Windows-1252 assigns no character; they must survive the round
    // trip too.
    for (int byte = 1; byte < 256; ++byte) all += static_cast<char>(byte);
    EXPECT_EQ(ToFile(FromFile(all)), all);
}

TEST(CsvField, QuotesWhatWouldBreakTheLine) {
    EXPECT_EQ(CsvField("Miete"), "Miete");
    EXPECT_EQ(CsvField("Miete; Strom"), "\"Miete; Strom\"");
    EXPECT_EQ(CsvField("Miete; Strom", '\t'), "Miete; Strom");
    EXPECT_EQ(CsvField("1\" Rohr"), "\"1\"\" Rohr\"");
    EXPECT_EQ(CsvField("Zeile 1\nZeile 2"), "\"Zeile 1\nZeile 2\"");
}

TEST(CsvField, KeepsTextsFromRunningAsFormulas) {
    // The first character decides, so an equals sign further in changes nothing.
    for (const char* text : {"=1+1", "+49 911", "-", "@A1", "\tx"})
        EXPECT_EQ(NoFormula(text), "'" + PtString(text));
    for (const char* text : {"Miete = 100", ""}) EXPECT_EQ(NoFormula(text), text);
}
