/*
 * Checks the text form of a question for a value, that is, which cells are meant and how they are
 * to be evaluated. PrintTo and ScanFrom have to undo each other, and a text that cannot be read
 * must leave nothing behind. Overload lays one definition over another, field by field, and rests
 * on the difference between unset and 0.
 */
#include "fwcore/wertedefinition.h"

#include <gtest/gtest.h>

namespace {

TIdentifikation Kennzahl(std::int32_t schema, std::int32_t nummer) {
    TIdentifikation zelle;
    zelle.SetKennzahl(schema, nummer);
    return zelle;
}

TEST(WerteDefinition, ItsTextFormReadsBackTheSame) {
    const TIdentifikation konto{2, 1400};
    const TIdentifikation bisKonto{2, 1499};
    const TIdentifikation zeile{5, {}, 4711, 100};
    const WerteDefinition nichts;
    WerteDefinition vorjahr;
    vorjahr.periodenModus = 0;
    vorjahr.jahrVersatz = -1;
    // Day 0 makes the month an absolute period, printed as periode=12. Day 1 makes it an offset
    // from the current month, printed as versatz=-2.
    vorjahr.periode = {0, 12, 0};
    vorjahr.kst = 815;
    WerteDefinition vormonat;
    vormonat.periode = {0, -2, 1};

    // Only fields that are set are printed, and without any the braces disappear. A range whose
    // end is empty or equals its begin shrinks to one number.
    const struct {
        WerteDefinition definition;
        TIdentifikation von, bis;
        const char* text;
    } cases[] = {
        {nichts, konto, {}, "kto[1400]"},
        {nichts, konto, konto, "kto[1400]"},
        {nichts, konto, bisKonto, "kto[1400-1499]"},
        {nichts, {1, 20}, {}, "bil[20]"},
        {nichts, {4, {}, 4711, 100}, {}, "ko1[4711][100]"},
        {vormonat, zeile, {}, "ko2[4711][100]{versatz=-2}"},
        {vorjahr, Kennzahl(3, 3081), {}, "kz[3,3081]{periodenmodus=0,jahrversatz=-1,kst=815,periode=12}"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(PrintTo(c.definition, c.von, c.bis).Utf8(), c.text);

        WerteDefinition definition;
        TIdentifikation von, bis;
        // Reading ignores case, while printing gives lower case again, so the text must come back
        // exactly.
        ASSERT_TRUE(ScanFrom(PtString(c.text).ToUpper(), definition, von, bis).Ok());
        EXPECT_EQ(PrintTo(definition, von, bis).Utf8(), c.text);
        // The end takes the kind of the begin even where the text names no end.
        EXPECT_EQ(bis.art, von.art);
    }
}

TEST(WerteDefinition, ATextOfAnotherFormGivesNothing) {
    for (const char* text :
         {"", "kto[", "kto[1400", "kto[abc]", "kto[1400]x", "1400][1]", "kto[kz[3,1]", "kz[3]",
          "kto[1400]{jahrversatz}", "kto[1400]{farbe=3}", "kto[1400]{wertart=1"}) {
        SCOPED_TRACE(text);
        WerteDefinition definition;
        // The outputs are filled beforehand so that leftovers would show. The last text does name
        // wertart=1 but lacks its brace, so even a value already read has to be dropped.
        definition.wertArt = 1;
        TIdentifikation von{2, 4711}, bis{2, 4711};
        EXPECT_EQ(ScanFrom(text, definition, von, bis), Status::Failed);
        EXPECT_EQ(von.art, 0);
        EXPECT_EQ(definition.wertArt, WerteDefinition().wertArt);
    }
}

TEST(WerteDefinition, OverloadTakesOnlyWhatIsSet) {
    WerteDefinition definition;
    definition.periodenModus = 0;
    definition.wertArt = 1;
    definition.kst = 100;
    definition.periode = {0, 6, 0};

    WerteDefinition other;
    // 0 is a value like any other and replaces the 1. Fields that other leaves unset, such as kst
    // and the period, keep what they had.
    other.wertArt = 0;
    other.jahrVersatz = -1;
    definition.Overload(other);
    EXPECT_EQ(definition.periodenModus, 0);
    EXPECT_EQ(definition.wertArt, 0);
    EXPECT_EQ(definition.jahrVersatz, -1);
    EXPECT_EQ(definition.kst, KontoNummer(100));
    EXPECT_EQ(definition.periode, PtDate(0, 6, 0));

    other.periode = {0, -2, 1};
    definition.Overload(other);
    EXPECT_EQ(definition.periode, PtDate(0, -2, 1)) << "two months before the cube's, wherever that stands";
    other.periode = {0, 13, 0};
    definition.Overload(other);
    EXPECT_EQ(definition.periode, PtDate(0, 13, 0));
}

} // namespace
