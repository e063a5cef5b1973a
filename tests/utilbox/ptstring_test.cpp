/*
 * Pins a UTF-8 string whose positions and lengths count characters. Cutting, searching, comparing,
 * pattern matching and changing case must treat umlauts as single letters. Comparison is exact
 * unless IgnoreCase is asked for, while sorting follows German order and patterns ignore case by
 * themselves.
 */
#include "utilbox/ptstring.h"

#include <algorithm>
#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(PtString, CountsCharactersNotBytes) {
    // Positions start at 0: the ö is 1, "für" begins at 6 and "März" at 10. Counting bytes would
    // shift whatever follows the first umlaut.
    const PtString text = "Löhne für März";
    EXPECT_EQ(text.Length(), 14);
    EXPECT_EQ(text.Left(5), "Löhne");
    EXPECT_EQ(text.Right(4), "März");
    EXPECT_EQ(text.Mid(6, 3), "für");
    EXPECT_EQ(text.At(1), "ö");
    EXPECT_EQ(text.Find("März"), 10);
    // The search begins at the blank before "März", so the r of "für" at 8 is passed over and the
    // position still counts from the start of the text.
    EXPECT_EQ(text.Find("r", 9), 12);
    EXPECT_EQ(text.Find("MÄRZ"), -1);
    EXPECT_EQ(text.Find("MÄRZ", 0, TextMode::IgnoreCase), 10);
}

TEST(PtString, GivesWhatIsThereWhenACutLiesOutside) {
    // Four characters, so 4 is the first position outside. Cuts are shortened to what exists, and
    // negative counts or positions give an empty text instead of an error.
    const PtString text = "Büro";
    EXPECT_EQ(text.Left(9), "Büro");
    EXPECT_EQ(text.Right(9), "Büro");
    EXPECT_EQ(text.Mid(2, 9), "ro");
    EXPECT_EQ(text.Mid(4), "");
    EXPECT_EQ(text.Left(0), "");
    EXPECT_EQ(text.Left(-1), "");
    EXPECT_EQ(text.Right(-1), "");
    EXPECT_EQ(text.At(-1), "");
    EXPECT_EQ(text.At(4), "");
}

TEST(PtString, WritesNumbersSoThatTheyReadBackTheSame) {
    EXPECT_EQ(PtString(std::uint8_t{3}), "3");
    // This is -(2^53 + 1), which a double cannot hold, so whole numbers must not be written by way
    // of one.
    EXPECT_EQ(PtString(std::int64_t{-9007199254740993}), "-9007199254740993");
    // Written without exponent and with as many digits as reading back needs: 0.1 + 0.2 is not the
    // double 0.3 and takes 17 digits. Negative zero loses its sign, which the comparison below
    // accepts because both zeros are equal.
    const struct {
        double number;
        const char* text;
    } cases[] = {{4711.0, "4711"},
                 {12.5, "12.5"},
                 {1e15, "1000000000000000"},
                 {-0.0, "0"},
                 {0.1 + 0.2, "0.30000000000000004"},
                 {-1e-7, "-0.0000001"}};
    for (const auto& [number, text] : cases) {
        EXPECT_EQ(PtString(number), text);
        EXPECT_EQ(PtString(text).ToDouble(), number);
    }
    // The largest double and the negative one closest to zero: neither end of the range may
    // overflow or vanish on the way.
    for (const double extreme : {1.7976931348623157e308, -5e-324})
        EXPECT_EQ(PtString(extreme).ToDouble(), extreme);
}

TEST(PtString, ComparesExactlyOrWithoutCase) {
    const PtString name = "Müller GmbH";
    EXPECT_NE(name.Compare("MÜLLER GMBH"), 0);
    EXPECT_EQ(name.Compare("MÜLLER GMBH", -1, TextMode::IgnoreCase), 0);
    EXPECT_NE(name.Compare("Muller GmbH", -1, TextMode::IgnoreCase), 0);
    // Only the first 7 characters count, "Müller " with its blank, and they agree.
    EXPECT_EQ(name.Compare("Müller & Co", 7), 0);
    EXPECT_LT(name.Compare("müller gmbh & co", -1, TextMode::IgnoreCase), 0);
    EXPECT_TRUE(name.StartsWith("MÜ", TextMode::IgnoreCase));
    EXPECT_FALSE(name.StartsWith("MÜ"));
    EXPECT_TRUE(name.EndsWith("GmbH"));
    EXPECT_FALSE(PtString("mbH").EndsWith("GmbH"));
    EXPECT_FALSE(PtString("Mü").StartsWith("Müller"));
    EXPECT_TRUE(name.Contains("ÜLLER", TextMode::IgnoreCase));
}

TEST(PtString, SortsInGermanOrder) {
    // Umlauts and accents sort with their base letter and ß as ss. Only when texts are otherwise
    // equal do they decide, and after them case with the small letter first: "Muller", "müller",
    // "Müller". So "Bär" still stands before "Barren".
    const std::vector<PtString> sorted = {
        "",     "1. Ebene",  "10",       "4711",  "Apfel",  "apfelkuchen", "Bar",      "Bär",      "Barren",
        "Café", "Masse",     "Maße",     "Mast",  "Muller", "müller",      "Müller",   "Müllerin", "Ofen",
        "Öl",   "Oldenburg", "Sørensen", "Sosse", "Straße", "strasse 1",   "Übertrag", "Umlage",   "Zoll"};
    std::vector<PtString> shuffled = sorted;
    // std::sort may leave equal elements in whatever order it likes, so the exact result also
    // shows that no two of these texts count as equal.
    std::reverse(shuffled.begin(), shuffled.end());
    std::sort(shuffled.begin(), shuffled.end());
    EXPECT_EQ(shuffled, sorted);
}

TEST(PtString, MatchesPatternsWithoutCaseButWithUmlauts) {
    // The pattern must cover the whole text, and ? stands for exactly one character. In "aXbXc"
    // the star has to reach past the first X, because "*X?" leaves room for only one character
    // behind the X it settles on.
    const struct {
        const char* text;
        const char* pattern;
        bool fits;
    } cases[] = {
        {"Büromaterial", "BÜRO*", true},
        {"Büromaterial", "buro*", false},
        {"Büromaterial", "*material", true},
        {"Büromaterial", "b?ro*al", true},
        {"Büromaterial", "Büro", false},
        {"", "*", true},
        {"", "?", false},
        {"", "", true},
        {"4711", "4?1", false},
        {"aXbXc", "*X?", true},
        {"aaaaaaaaaaaaaaab", "*a*a*a*a*c", false},
        {"a", "a**", true},
    };
    for (const auto& [text, pattern, fits] : cases)
        EXPECT_EQ(PtString(text).Matches(pattern), fits) << text << " ~ " << pattern;
}

TEST(PtString, ChangesCaseWithUmlautsAndKeepsSharpS) {
    EXPECT_EQ(PtString("Größe Café").ToUpper(), "GRÖßE CAFÉ");
    EXPECT_EQ(PtString("ÄRGER").ToLower(), "ärger");
    EXPECT_EQ(PtString("übrige Kosten").UpperFirst(), "Übrige Kosten");
    EXPECT_EQ(PtString().UpperFirst(), "");
}

TEST(PtString, EditsAndTakesApart) {
    PtString text = "a--b--";
    // Inserted text is not searched again, or replacing "-" by "--" would never end. The answer is
    // the number of places changed.
    EXPECT_EQ(text.Replace("-", "--"), 4);
    EXPECT_EQ(text, "a----b----");
    EXPECT_EQ(text.Remove("--"), 4);
    EXPECT_EQ(text, "ab");
    // An empty search text matches nowhere, so nothing changes.
    EXPECT_EQ(text.Replace("", "x"), 0);
    EXPECT_EQ(PtString(" \t Miete \r\n").Trim(), "Miete");
    EXPECT_EQ(PtString(" \n").Trim(), "");
    // Empty fields are kept, also at both ends: three separators always make four fields, and an
    // empty text is one empty field.
    EXPECT_THAT(PtString(";4711;;").Split(';'), ElementsAre("", "4711", "", ""));
    EXPECT_THAT(PtString("Miete").Split(';'), ElementsAre("Miete"));
    EXPECT_THAT(PtString().Split(';'), ElementsAre(""));
    EXPECT_EQ(PtString("Name=A KSt=-12.5 Art=1").NumberAfter("KSt="), PtString("-12.5"));
    // A key with no number behind it gives an empty text, a missing key gives nullopt.
    EXPECT_EQ(PtString("KSt=").NumberAfter("KSt="), PtString());
    EXPECT_EQ(PtString("Name=A").NumberAfter("KSt="), std::nullopt);
}
