/*
 * Checks how format descriptions in import.ini turn into a Buchungsformat, and which names and
 * values such a description may hold. Tests write key/value pairs into a settings map, let
 * ReadFormatDescription read the section back by file and section name, and compare the resulting
 * fields. The lookup and validation functions are called directly, without a section. GoogleTest
 * builds a new fixture for each test, so settings made in one test, including its Default section,
 * don't reach the next.
 */
#include "import/buchungsformat.h"

#include "cfgsvc/settings.h"

#include <gmock/gmock.h>

using testing::Each;
using testing::ElementsAre;
using testing::SizeIs;

namespace {

class Formate : public testing::Test {
protected:
    // Expects ReadFormatDescription to return code and hands back the format even if it doesn't,
    // because the ASSERT macros can't be used in a function that returns a value.
    Buchungsformat Read(std::initializer_list<std::pair<const char*, const char*>> werte,
                        bool mitMenge = false, std::int32_t code = 0) {
        // A new section per call keeps keys from an earlier Read in the same test out of this one;
        // only Default is shared.
        const PtString abschnitt = "Format" + PtString(++anzahl);
        for (const auto& [key, wert] : werte) settings.Set("import.ini", abschnitt, key, wert);
        Buchungsformat format;
        EXPECT_EQ(ReadFormatDescription("import.ini", abschnitt, format, mitMenge), code);
        return format;
    }

    SettingsMap settings;
    std::int32_t anzahl = 0;
};

TEST_F(Formate, TakeFromTheDefaultsWhatTheyDontSay) {
    settings.Set("import.ini", "Default", "Separator", "TAB");
    settings.Set("import.ini", "Default", "MaxPos", "5");
    settings.Set("import.ini", "Default", "Kostenart", "1"); // columns are a format's own
    settings.Set("import.ini", "Default", "Betrag12", "YES");
    const Buchungsformat leer = Read({});
    EXPECT_EQ(leer.trenner, '\t');
    EXPECT_THAT(leer.spalten, testing::AllOf(SizeIs(5), Each(Importfeld::Keines)));
    EXPECT_FALSE(leer.zwoelfBetraege);

    // Kostenart and Kost both claim column 2. Positions count from 1, so Kostenart lands at index
    // 1, and Kost doesn't displace it.
    const Buchungsformat eigenes =
        Read({{"Separator", ";"}, {"MaxPos", "3"}, {"Kostenart", "2"}, {"Kost", "2"}});
    EXPECT_EQ(eigenes.trenner, ';');
    EXPECT_THAT(eigenes.spalten, ElementsAre(Importfeld::Keines, Importfeld::Kostenart, Importfeld::Keines));
    EXPECT_TRUE(FormatContains(&eigenes, 2));
    EXPECT_FALSE(FormatContains(&eigenes, 1));
    EXPECT_FALSE(FormatContains(nullptr, 1));
}

TEST_F(Formate, KeepColumnsWithinTheirLimits) {
    EXPECT_THAT(Read({{"MaxPos", "80"}}).spalten, SizeIs(50));
    EXPECT_THAT(Read({{"MaxPos", "-3"}}).spalten, SizeIs(0));
    // With mitMenge set, column 49 is the last one accepted for Menge; 50 already yields
    // MengeFehlt.
    Read({{"Menge", "50"}}, true, MengeFehlt);
    Read({{"Menge", "49"}}, true, 0);
    EXPECT_THAT(Read({{"MaxPos", "2"}, {"Fixedsize", "YES"}, {"EndPos1", "4"}, {"EndPos2", "9"}}).enden,
                ElementsAre(4, 9));
    EXPECT_THAT(Read({{"MaxPos", "2"}, {"Fixedsize", "yes"}, {"EndPos1", "4"}}).enden, SizeIs(0));
}

TEST_F(Formate, KnowTheirNumbersAndSwitches) {
    const struct {
        // The thousands separator follows from the decimal one: "." gives ",", while empty or
        // unknown input such as "x" falls back to "," and ".".
        const char *wert, *dezimal, *tausender;
    } faelle[] = {{",", ",", "."}, {".", ".", ","}, {"", ",", "."}, {"x", ",", "."}};
    for (const auto& fall : faelle) {
        const Buchungsformat format = Read({{"Dezimal", fall.wert}});
        EXPECT_EQ(format.dezimalzeichen + format.tausenderzeichen, PtString(fall.dezimal) + fall.tausender);
    }
    // Accepted spellings depend on the key: "yes" turns on Salden but leaves AnlageKSt off.
    EXPECT_TRUE(Read({{"Salden", "yes"}}).salden);
    EXPECT_TRUE(Read({{"Ausgleichsbuchungen", "1"}}).ausgleichsbuchungen);
    EXPECT_TRUE(Read({{"Ausgleichsbuchungen", "YES"}}).ausgleichsbuchungen);
    EXPECT_FALSE(Read({{"AnlageKSt", "yes"}}).legeKostenstellenAn);
    EXPECT_EQ(GetDataEntry(1) + GetDataEntry(24) + GetDataEntry(55), "KostUnterKontoKStType");
    // Numbers just outside 1 to 55 give an empty name; the joined text is empty only if both are.
    EXPECT_EQ(GetDataEntry(0) + GetDataEntry(56), "");
    for (const char* const bekannt : {"Kostenstelle", "kostenart", "MaxPos", "EndPos12"})
        EXPECT_TRUE(IsFormatangabe(bekannt)) << bekannt;
    EXPECT_FALSE(IsFormatangabe("Kostenstele"));
    // The first entry must spell out std::tuple, since the loop's element type is deduced from it
    // and the braced entries convert to it.
    for (const auto& [name, wert, gilt] : {std::tuple("Ist", "yes", false),
                                           {"Ist", "NO", true},
                                           {"betrag", "vier", false},
                                           {"Betrag", "4", true},
                                           {"KStNull", "-1", true},
                                           {"MaxPos", "-", false},
                                           {"Betrag12", "yes", true},
                                           {"Text", "", true}})
        EXPECT_EQ(IsFormatwert(name, wert), gilt) << name << "=" << wert;
    // The value is written with a decimal comma, with no Dezimal key set.
    EXPECT_EQ(Read({{"ScaleBetrag", "0,01"}}).skalierung, 0.01);
}

TEST_F(Formate, TellWhatAnImportDoesNotLookAt) {
    // Joins the reported names, each followed by a space. A bare braced list can't be deduced for
    // an auto parameter, so callers name the type Werte.
    const auto ungenutzt = [&](auto werte) {
        PtString namen;
        for (const PtString& name : Read(werte).Ungenutzte()) namen += name + " ";
        return namen;
    };
    using Werte = std::initializer_list<std::pair<const char*, const char*>>;
    // Behind the last column, and in one column with another field.
    EXPECT_EQ(
        ungenutzt(Werte{{"MaxPos", "3"}, {"Betrag", "1"}, {"Waehrung", "15"}, {"Text", "2"}, {"Menge", "2"}}),
        "Text Waehrung ");
    // A month without year, and what only plan values or only postings have.
    EXPECT_EQ(ungenutzt(Werte{{"MaxPos", "3"}, {"Betrag", "1"}, {"Buchungsmonat", "2"}, {"Kommentar", "3"}}),
              "Buchungsmonat Kommentar ");
    // Betrag12 reverses the verdict: Kommentar in column 3 is now used, while Menge is reported
    // although column 2 is in range and its own.
    EXPECT_EQ(ungenutzt(Werte{
                  {"MaxPos", "3"}, {"Betrag", "1"}, {"Menge", "2"}, {"Kommentar", "3"}, {"Betrag12", "YES"}}),
              "Menge ");
}

} // namespace
