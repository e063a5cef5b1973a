/*
 * Tests how eight-digit cost centre numbers of a car dealer are split into brand, location,
 * origin, sales channel and cost unit, and turned into names and categories. Brands and locations
 * come from a property of the unit, the other parts from CSV files that the tests rewrite. After a
 * file has changed, Initialize reads it again and answers whether it could be used. Problems go to
 * the host's log, so many tests compare the last message or the number of messages.
 */
#include "autohaus.h"
#include "costcentres/kostenstelle.h"
#include "costcentres/stellenverwaltung.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

namespace {

using Skr51 = TKostSKR51Kfz;

class Autohaus : public testing::Test {
protected:
    Autohaus() { WirdAutohaus(host); }

    // Asks the unit for the object on each call, so a test works with what the unit hands out at
    // that moment.
    Ref<Skr51> Kfz() {
        Ref<Skr51> kfz;
        EXPECT_EQ(host.Kreis().Get_SKR51Kfz(kfz.Out()), 0);
        return kfz;
    }
    void Stamm(const PtString& text) {
        EXPECT_EQ(host.Kreis().SetKostKreisProperty(Skr51::Einstellung, text), 0);
    }
    PtString Stamm() {
        PtString text;
        EXPECT_EQ(host.Kreis().GetKostKreisProperty(Skr51::Einstellung, text), 0);
        return text;
    }
    // Ignores the status on purpose: for an undefined number the name is simply empty.
    PtString Name(std::uint32_t nummer) {
        PtString name;
        (void)Kfz()->GetKStBezeichnung(nummer, name);
        return name;
    }
    // The latest message in the log, or an empty text when there is none yet.
    std::string Meldung() { return host.log.Texts().empty() ? "" : host.log.Texts().back().Utf8(); }

    KostHost host;
};

} // namespace

// 31'050'207 splits into 3, 1, 05, 02 and 07. Categories keep the place value, so 05 becomes
// 50'000 and 02 becomes 200. Location 0 becomes 10, as 0 stands for no category. The channel
// "Flotte" belongs to brand 3 alone and carries the brand in front: 30'000'200. An unknown brand
// is an error, while other unknown parts leave gaps in the name.
TEST_F(Autohaus, NumbersSayWhatACostCentreIs) {
    const struct {
        std::uint32_t nummer;
        const char* name;
        std::vector<std::uint32_t> kategorien;
        std::int32_t status = 0;
    } faelle[] = {
        {31'050'207, "Alpha.Nordstadt.Neuwagen.Flotte.Verkauf", {3, 1, 50'000, 30'000'200, 7}},
        {11'050'207, "Beta.Nordstadt.Neuwagen.Privatkunden.Verkauf", {1, 1, 50'000, 200, 7}},
        {10'060'207, "Beta.Zentrale.Gebrauchtwagen.Privatkunden.Verkauf", {1, 10, 60'000, 200, 7}},
        {31'090'207, "Alpha.Nordstadt.#RES#.Flotte.Verkauf", {3, 1, 0, 30'000'200, 7}},
        {12'050'100, "Beta..Neuwagen..", {1, 0, 50'000, 0, 0}},
        {21'050'207, "", {}, Skr51::NichtDefiniert},
        {9'999'999, "", {}, Skr51::KeineNummer},
        {100'000'000, "", {}, Skr51::KeineNummer},
    };
    for (int durchgang = 0; durchgang < 2; ++durchgang) { // looking something up doesn't make it known
        for (const auto& fall : faelle) {
            // Both start with old contents, so the comparison also proves that a failed call
            // empties them.
            PtString name = "alt";
            std::vector<std::uint32_t> kategorien{4711};
            EXPECT_EQ(Kfz()->GetKStBezeichnung(fall.nummer, name), fall.status) << fall.nummer;
            EXPECT_EQ(name, fall.name);
            EXPECT_EQ(Kfz()->GetKStKostCategories(fall.nummer, kategorien), fall.status) << fall.nummer;
            EXPECT_EQ(kategorien, fall.kategorien) << fall.nummer;
        }
    }
    PtString name;
    EXPECT_EQ(host.Kreis().Get_SKR51Kfz_KStBezeichnung(11'050'207, name), 0);
    EXPECT_EQ(name, Name(11'050'207));
}

TEST_F(Autohaus, CategoriesHaveTheValuesThatNumbersCanHave) {
    const auto werte = [&](std::int32_t teil) {
        Skr51::Werte out;
        EXPECT_EQ(Kfz()->GetKostCategoriesBaseData(teil, out), 0);
        return out;
    };
    EXPECT_THAT(werte(Skr51::Marke), ElementsAre(Pair(1, "Beta"), Pair(3, "Alpha")));
    // Location 0 keeps its place at the front although its value is 10.
    EXPECT_THAT(werte(Skr51::Standort), ElementsAre(Pair(10, "Zentrale"), Pair(1, "Nordstadt")));
    EXPECT_THAT(werte(Skr51::Herkunft),
                ElementsAre(Pair(50'000, "Neuwagen"), Pair(60'000, "Gebrauchtwagen")));
    EXPECT_THAT(werte(Skr51::Absatzkanal),
                ElementsAre(Pair(200, "Privatkunden"), Pair(30'000'200, "Flotte")));

    // What a single brand has comes first among the cost units.
    SchreibeSkr51(host, Installation, "0012_Alpha.csv",
                  "5;Kostenträger;08;Modell X\n5;Kostenträger;11;Leasing\n");
    // The file was rewritten after the fixture had set up the dealer, so it has to be read again.
    ASSERT_EQ(Kfz()->Initialize(), 0);
    // Cost unit 11 belongs to brand 3 and becomes 30'000'011, ahead of the general 7. Number 08
    // from the same file isn't offered.
    EXPECT_THAT(werte(Skr51::Kostentraeger), ElementsAre(Pair(30'000'011, "Leasing"), Pair(7, "Verkauf")));
}

TEST_F(Autohaus, NewCostCentresAreNamedByTheirNumbers) {
    TKostStellenVerwaltung& stellen = *host.Kreis().GetStellenVerwaltung();
    Ref<TKostStelle> neue;
    ASSERT_EQ(stellen.CreateKostStelle(neue.Out(), 31'050'207), 0);
    EXPECT_EQ(neue->GetBezeichnung(-1), "Alpha.Nordstadt.Neuwagen.Flotte.Verkauf");
    EXPECT_EQ(neue->GetKostCategory(0), 0u) << "nobody has made the categories yet";

    // A number with the wrong length is still created, but without a name and with a message in
    // the log.
    ASSERT_EQ(stellen.CreateKostStelle(neue.Out(), 1234), 0);
    EXPECT_EQ(neue->GetBezeichnung(-1), "");
    EXPECT_THAT(Meldung(), HasSubstr("8-stellig"));
    // An eight-digit number with an unknown brand is refused altogether, and the number stays
    // free.
    EXPECT_EQ(stellen.CreateKostStelle(neue.Out(), 41'050'207), Skr51::NichtDefiniert);
    EXPECT_TRUE(stellen.IsFreeNr(41'050'207));
    EXPECT_THAT(Meldung(), HasSubstr("die Marke '4' nicht definiert"));
}

TEST_F(Autohaus, ABrandWithoutMakersKeyKeepsNobodyElseWaiting) {
    // Beta has no maker's key and Gamma has one of five digits. Both are reported, but neither
    // keeps Alpha from getting the names of its own file.
    Stamm("1;Marke;1;Beta;\n1;Marke;2;Gamma;12345\n1;Marke;3;Alpha;12\n2;Standort;1;Nordstadt");
    EXPECT_EQ(Name(11'050'207), "Beta.Nordstadt.Neuwagen.Privatkunden.Verkauf");
    EXPECT_EQ(Name(31'050'207), "Alpha.Nordstadt.Neuwagen.Flotte.Verkauf");
    // Two lookups have run by now, yet each faulty brand was reported once.
    ASSERT_EQ(host.log.Texts().size(), 2);
    EXPECT_THAT(host.log.Texts()[0].Utf8(), HasSubstr("Markenkurzbezeichnung 'Beta' nicht definiert"));
    EXPECT_THAT(host.log.Texts()[1].Utf8(), HasSubstr("Markenkurzbezeichnung 'Gamma' nicht definiert"));
}

TEST_F(Autohaus, FilesThatCannotBeReadAreNamedForWhatTheyAre) {
    const char* const standard = "Kfz-Standardmerkmale.csv";
    const struct {
        const char* inhalt;
        std::int32_t status;
        const char* meldung;
    } faelle[] = {{"", Skr51::NichtLesbar, "hat keinen Inhalt."},
                  {"3;Herkunft;7a;Neuwagen\n", Skr51::FalschesFormat, "Das Format lautet: 'KRM-ID;KRM-Typ;"},
                  {"3;Herkunft;;Neuwagen\n", Skr51::FalschesFormat, "hat das falsche Format"}};
    for (const auto& fall : faelle) {
        SchreibeSkr51(host, Installation, standard, fall.inhalt);
        EXPECT_EQ(Kfz()->Initialize(), fall.status) << fall.inhalt;
        EXPECT_THAT(Meldung(), HasSubstr(fall.meldung));
    }
    ASSERT_EQ(TFileSystemTool::DeleteFile(Skr51Datei(host, Installation, standard)), 0);
    const std::size_t vorher = host.log.Texts().size();
    EXPECT_EQ(Kfz()->Initialize(), Skr51::NichtLesbar);
    // Exactly one message is added, the one about the standard file.
    EXPECT_EQ(host.log.Texts().size(), vorher + 1) << "the makers' keys are there";
    EXPECT_THAT(Meldung(), HasSubstr("Kfz-Standardmerkmale.csv' konnte nicht geöffnet werden."));
    EXPECT_FALSE(Kfz()->IsEmpty_BasicSettings());
    // Without brands and locations the unit doesn't depend on the file, so its absence is no
    // longer an error.
    Stamm("");
    EXPECT_EQ(Kfz()->Initialize(), 0) << "nobody needs the file yet";
    EXPECT_TRUE(Kfz()->IsEmpty_BasicSettings());
}

TEST_F(Autohaus, ComesWithCharacteristics) {
    const Path datei = Skr51Datei(host, Installation, "Kfz-Standardmerkmale.csv");
    // Puts the shipped file in place of the one written for the tests; the name below must come
    // out the same.
    ASSERT_EQ(TFileSystemTool::CopyFile(Path(ZERNA_SOURCE) /
                                            "shipped/import/kost/skr51-kfz-branche/Kfz-Standardmerkmale.csv",
                                        datei),
              0);
    EXPECT_EQ(Kfz()->Initialize(), 0);
    EXPECT_EQ(Name(31'050'207), "Alpha.Nordstadt.Neuwagen.Flotte.Verkauf");
}

TEST_F(Autohaus, TellsWhatTheUserChanged) {
    // Reads the current settings, applies one change and writes them back. The answer is 0 when
    // nothing counts as changed, 1 when something was only added and 2 when something existing
    // became different.
    const auto mit = [&](auto aendere) {
        Skr51::Stamm stamm;
        EXPECT_EQ(Kfz()->GetStandardMap(stamm), 0);
        aendere(stamm);
        return Kfz()->SetStandardMap(stamm);
    };
    const PtString anfang = "1;Marke;1;Beta;0034\n1;Marke;3;Alpha;0012\n2;Standort;0;Zentrale\n"
                            "2;Standort;1;Nordstadt";
    EXPECT_EQ(mit([](Skr51::Stamm&) {}), 0);
    EXPECT_EQ(Stamm(), anfang);
    // Keys are stored with four digits, so "12" equals the stored "0012" and counts as no change.
    EXPECT_EQ(mit([](Skr51::Stamm& s) { s.schluessel[3] = "12"; }), 0);
    EXPECT_EQ(mit([](Skr51::Stamm& s) { s.standorte[5] = "Hafen"; }), 1);
    EXPECT_EQ(Stamm(), anfang + "\n2;Standort;5;Hafen");
    // Erasing an entry answers 0, although "Hafen" is gone from the text afterwards; an existing
    // location with its name emptied answers 2 and is dropped as well.
    EXPECT_EQ(mit([](Skr51::Stamm& s) { s.standorte.erase(5); }), 0);
    EXPECT_EQ(mit([](Skr51::Stamm& s) { s.standorte[0] = "Haupthaus"; }), 2);
    EXPECT_EQ(mit([](Skr51::Stamm& s) { s.standorte[1] = ""; }), 2);
    EXPECT_EQ(mit([](Skr51::Stamm& s) { s.schluessel[3] = "13"; }), 2);
    EXPECT_EQ(Stamm(), "1;Marke;1;Beta;0034\n1;Marke;3;Alpha;0013\n2;Standort;0;Haupthaus");
    // With key 0013 the file of maker 0012 no longer applies to Alpha, so channel 02 falls back
    // from "Flotte" to the general "Privatkunden".
    EXPECT_EQ(Name(30'050'207), "Alpha.Haupthaus.Neuwagen.Privatkunden.Verkauf") << "another maker";
}

TEST_F(Autohaus, RefusesWhatCannotBeStored) {
    const PtString anfang = Stamm();
    // Every broken rule has a message of its own. Brand 0 alone doesn't count as a brand, each
    // brand needs a key and each key a brand, names may contain neither semicolon nor line break,
    // and brand and location have one digit each.
    const struct {
        Skr51::Stamm stamm;
        std::vector<const char*> meldungen;
    } faelle[] = {
        {{{{1, "Beta"}}, {{1, "34"}}, {}}, {"mindestens eine"}},
        {{{{0, "Alle"}}, {{0, "0000"}}, {{1, "Nord"}}}, {"mindestens eine"}},
        {{{{1, "Beta"}, {2, "Gamma"}}, {{1, "34"}, {3, "35"}}, {{0, "Nord"}}},
         {"jede eingegebene Markenkurzbezeichnung", "jeden eingegebenen Herstellerschlüssel"}},
        {{{{1, "Beta;Gamma"}}, {{1, "34"}}, {{1, "No\nrd"}}}, {"'Beta;Gamma' darf", "'No\nrd' darf"}},
        {{{{1, "Beta"}}, {{1, "12345"}}, {{1, "Nord"}}}, {"'12345' ist keine vierstellige Nummer"}},
        {{{{1, "Beta"}}, {{1, "0"}}, {{1, "Nord"}}}, {"'0000' ist keine vierstellige Nummer"}},
        {{{{12, "Beta"}}, {{12, "34"}}, {{10, "Nord"}}},
         {"'Beta' hat die Nummer 12", "'Nord' hat die Nummer 10"}},
    };
    for (const auto& fall : faelle) {
        const std::size_t vorher = host.log.Texts().size();
        EXPECT_EQ(Kfz()->SetStandardMap(fall.stamm), Skr51::NichtDefiniert);
        // The exact number matters: an additional message would fail as well as one too few.
        ASSERT_EQ(host.log.Texts().size(), vorher + fall.meldungen.size()) << fall.meldungen[0];
        for (std::size_t i = 0; i < fall.meldungen.size(); ++i)
            EXPECT_THAT(host.log.Texts()[vorher + i].Utf8(), HasSubstr(fall.meldungen[i]));
    }
    EXPECT_EQ(Stamm(), anfang);

    Stamm("1;Marke;Alpha;1;12"); // as somebody else may have written it
    Skr51::Stamm stamm;
    // Name and number are swapped in the property, so nothing is taken from it. New settings can
    // replace it all the same, and they count as an addition.
    EXPECT_EQ(Kfz()->GetStandardMap(stamm), Skr51::FalschesFormat);
    EXPECT_THAT(stamm.marken, IsEmpty());
    EXPECT_EQ(Kfz()->SetStandardMap({{{1, "Beta"}}, {{1, "34"}}, {{1, "Nord"}}}), 1);
}

TEST_F(Autohaus, OlderDatabasesGetBrandsAndLocationsFromAFile) {
    std::map<std::uint32_t, PtString> mandanten;
    // The file isn't there yet.
    EXPECT_EQ(Skr51::GetDataToConvert(mandanten), Status::Failed);
    SchreibeSkr51(host, Mandantendaten, "Kfz-Marke-Standort.csv",
                  "Mandant;KRM-ID;KRM-Typ;Teil-KSt;Teil-Bez;Herstellerschlüssel\r\n"
                  "4711;1;Marke;1;Alpha;12\r\n"
                  "010;;Marke;2;Beta;13\r\n"
                  "47x;2;Standort;3;Südstadt\r\n"
                  "4711;2;Standort;3;Nordstadt\r\n"
                  "\r\n"
                  "5;1;Marke;1;Alpha;12\r\n");
    // Two clients are found, 10 and 4711. "010" is read as 10, and the lines of one client are
    // joined without the client's column, even when others stand between them. "47x" is no number
    // and is reported; the line after the blank one isn't taken up.
    EXPECT_EQ(Skr51::GetDataToConvert(mandanten), 2);
    EXPECT_THAT(mandanten, ElementsAre(Pair(10, ";Marke;2;Beta;13"),
                                       Pair(4711, "1;Marke;1;Alpha;12\n2;Standort;3;Nordstadt")));
    EXPECT_THAT(Meldung(), HasSubstr("'47x'"));
}
