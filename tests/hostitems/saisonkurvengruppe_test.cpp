/*
 * Asks a report document for its seasonal curve one item at a time and compares the answers with a
 * curve saved beforehand. The fixture posts amounts for 2023, Speichere derives the curve from
 * them and saves it, and Saison puts a single question to the item group. An Init question chooses
 * the curve that later questions read, so the tests repeat it after changing the item, the year or
 * the user.
 */
#include "analyses/saisonkurve.h"
#include "berichtsdatei.h"
#include "fwcore/gui.h"

namespace {

class SaisonkurveInBerichten : public Berichtsdatei {
protected:
    SaisonkurveInBerichten() {
        Item("<kostkreisnr>0</kostkreisnr>");
        Setze(10, 100, {0, 5000, 2000, 1000, 0, 0, 0, 0, 0, 0, 1000.6, 999.4}, Wertindex::Ist, 2023);
        // Parentheses make twelve zeros. With nothing on cost centre 20, the months of centre 10
        // make up the total of 10,000, of which 5,000 are 50,0 percent.
        Setze(20, 100, Monate(12, 0), Wertindex::Ist, 2023);
    }
    void Speichere() {
        TKostSaisonkurve kurve(*Wj());
        ASSERT_EQ(kurve.SetulKoA(100), 0);
        ASSERT_EQ(kurve.GetBasicValues(), 0);
        ASSERT_EQ(kurve.SetdGewichtung(1.5, 1), 0);
        ASSERT_EQ(kurve.SetdGewichtung(0, 3), 0);
        ASSERT_EQ(kurve.SetdMonValue(4, 3, 0), 0);
        ASSERT_EQ(kurve.SaveData(), 0);
    }
    PtString Saison(const PtString& anfrage) { return Frage("Saisonkurve", anfrage); }
};

} // namespace

TEST_F(SaisonkurveInBerichten, IsAskedForBitByBit) {
    EXPECT_EQ(Saison("Nummer"), "  ");
    Speichere();
    EXPECT_EQ(Saison("Init-PropID="), "");
    EXPECT_EQ(Saison("Nummer"), "  ");
    EXPECT_EQ(Saison("Init-PropID=17"), "-");
    // December has 999.4 of 10,000, which is 9.994 percent: 10,0 with one decimal as VJ1Mon12Proz,
    // 9,99 with two as Mon12. Zeros come back as two blanks, be they amounts, shares or weights.
    const std::pair<const char*, const char*> fragen[] = {
        {"Nummer", "100"},        {"Bezeichnung", "Umsatz"},
        {"MonBez05", "Mai"},      {"MonBez5", "Mai"},
        {"MonBez12", "Dezember"}, {"MonBez13", "März"},
        {"MonBez0", "  "},        {"VJ1Mon2", "5.000"},
        {"VJ1Mon11", "1.001"},    {"VJ1Mon1", "  "},
        {"VJ1Mon2Proz", "50,0"},  {"VJ1Mon12Proz", "10,0"},
        {"VJ1Gew", "1,50"},       {"VJ3Gew", "  "},
        {"VJ4Gew", "  "},         {"VJ0Mon2", "  "},
        {"Mon2", "50,00"},        {"Mon12", "9,99"},
        {"Mon05", "  "},          {"Mon1", "  "},
        {"Jahr", "  "},
    };
    for (const auto& [frage, antwort] : fragen) EXPECT_EQ(Saison(frage), antwort) << frage;

    PictureRecorder zeichner;
    SchreibeDatei();
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-Saisonkurve-PropID=17"),
              (ordner.Folder() / "grafik_17.bmp").Text());
    EXPECT_EQ(zeichner.pictures.size(), 1u);
    // When the picture fails, "-" replaces the path, the same sign that Init gives on success.
    zeichner.answer = Status::Storage;
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-Saisonkurve-PropID=17"), "-");
}

TEST_F(SaisonkurveInBerichten, SpeaksEnglishInEnglishFiles) {
    Speichere();
    ASSERT_EQ(host.Project().SetSprachProps(0, true), 0);
    Schreibe("<kopf englisch=\"1\"/><Property ID=\"17\"><kostkreisnr>0</kostkreisnr></Property>");
    Saison("Init-PropID=17");
    EXPECT_EQ(Saison("MonBez12"), "December");
    EXPECT_EQ(Saison("VJ1Mon2"), "5,000");
    EXPECT_EQ(Saison("Mon2"), "50.00");
}

// People may post in another year already.
TEST_F(SaisonkurveInBerichten, IsThatOfTheForecastsYear) {
    Speichere();
    // The posting month is put into the other year each time, 2023 for 2024 and the reverse, so
    // only the forecast date explains the answer.
    for (const std::int32_t jahr : {2024, 2023}) {
        ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {jahr, 12, 31}), 0);
        ASSERT_EQ(host.Project().SetBuMonate({2024 + 2023 - jahr, 1, 1}, PtDate(0)), 0);
        Saison("Init-PropID=17");
        EXPECT_EQ(Saison("Nummer"), jahr == 2024 ? "100" : "0");
    }
}

TEST_F(SaisonkurveInBerichten, IsThatOfTheLastInit) {
    Speichere();
    Saison("Init-PropID=17");
    for (const char* const kreis : {"1", "2", "-1"}) { // "KOST 2" has no curve, and there are no others
        Item(PtString("<kostkreisnr>") + kreis + "</kostkreisnr>");
        EXPECT_EQ(Saison("Init-PropID=17"), PtString(kreis) == "1" ? "-" : "");
        // A failed Init also drops the curve read before: two answers of two blanks each.
        EXPECT_EQ(Saison("Nummer") + Saison("MonBez1"), PtString(kreis) == "1" ? "0Januar" : "    ");
    }
    Item("");
    Saison("Init-PropID=17");
    EXPECT_EQ(Saison("Nummer"), "100");
    LogInBerta({10});
    Saison("Init-PropID=17");
    EXPECT_EQ(Saison("Nummer") + Saison("VJ1Mon2") + Saison("Mon2"), "      ");
}
