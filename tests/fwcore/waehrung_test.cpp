/*
 * Checks currency conversion, the choice of a rate by kind and date, and the reading of rates from
 * a text file. TWaehrung knows the euro and the currencies fixed to it by itself and gets the
 * others from a source, either a KursListe or a KursDatei. The source is never handed over, so it
 * has to exist before a TWaehrung asks for rates. Rates are cached, so later changes to the source
 * stay unseen until ClearKursCache.
 */
#include "fwcore/waehrung.h"
#include "utilbox/clock.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/logsink.h"
#include "utilbox/temporaryfolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Key 0 stands for the home currency, whichever that is. Dollar and franken are known only through
// the source.
const Key haus(0), euro(1), mark(2), schilling(3), dollar(4), franken(5);

// The -1 shows that GetKurs writes its result even when it finds nothing: it must then be 0
// together with NotFound.
double KursAm(const TWaehrung& waehrung, const Key& fremd, KursArt art, PtDate datum) {
    double kurs = -1;
    const Status found = waehrung.GetKurs(fremd, art, datum, kurs);
    EXPECT_EQ(found, kurs == 0 ? Status::NotFound : Status::Done);
    return kurs;
}

} // namespace

class TWaehrungTest : public testing::Test {
protected:
    // A rate tells how many foreign units one euro buys, and it holds from its date on. The dollar
    // rate of March stands before that of January, so the latest has to be found by date and not
    // by position.
    TWaehrungTest() {
        m_quelle.tabelle = {{{dollar, "$", "USD"}, {franken, "sfr", "CHF"}},
                            {{dollar, KursArt::Aktuell, {2024, 3, 1}, 1.25},
                             {dollar, KursArt::Aktuell, {2024, 1, 1}, 1.10},
                             {dollar, KursArt::Plan, {2024, 1, 1}, 1.20},
                             {franken, KursArt::Aktuell, {2024, 2, 1}, 0.95}}};
    }

    // Conversion uses the rates of today, which is fixed here. On 15 March 2024 the dollar rate of
    // 1 March applies, 1.25.
    FixedClock m_heute{{2024, 3, 15}};
    KursListe m_quelle;
};

TEST_F(TWaehrungTest, ConvertsAtFixedAndAtTodaysRates) {
    struct Case {
        Key home, von, nach;
        double wert, ergebnis;
    };
    for (const Case& c : {
             Case{euro, mark, haus, 195.583, 100},
             Case{euro, haus, schilling, 100, 1376.03},
             Case{mark, haus, schilling, 195.583, 1376.03},
             Case{euro, dollar, haus, 125, 100},
             Case{dollar, haus, franken, 125, 95},
             Case{euro, haus, euro, 0.1, 0.1},
         }) {
        double ergebnis = 0;
        EXPECT_TRUE(TWaehrung(c.home).CalcFromTo(c.von, c.nach, c.wert, ergebnis).Ok());
        EXPECT_DOUBLE_EQ(ergebnis, c.ergebnis) << c.von.Value() << " to " << c.nach.Value();
    }
    // Unlike GetKurs, a conversion that fails leaves the result as it was.
    double unberuehrt = 7;
    EXPECT_EQ(TWaehrung(euro).CalcFromTo(haus, Key(99), 1, unberuehrt), Status::NotFound);
    EXPECT_EQ(unberuehrt, 7);
}

// On 29 February the January rate still holds, since the next begins on 1 March. A kind without
// rates does not fall back on another, so Plan2 finds nothing. Fixed rates hold for any kind and
// date. With the dollar at home the stored rate is turned round: 1 / 1.25 = 0.8.
TEST_F(TWaehrungTest, FindsTheLatestRateOfItsKindUpToTheDate) {
    const TWaehrung waehrung(euro);
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Aktuell, {2023, 12, 31}), 0);
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Aktuell, {2024, 1, 1}), 1.10);
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Aktuell, {2024, 2, 29}), 1.10);
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Aktuell, {2025, 1, 1}), 1.25);
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Plan, {2024, 3, 1}), 1.20);
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Plan2, {2024, 3, 1}), 0);
    EXPECT_EQ(KursAm(waehrung, franken, KursArt::Aktuell, {2024, 1, 31}), 0);
    EXPECT_EQ(KursAm(waehrung, mark, KursArt::Plan3, {1999, 1, 1}), 1.95583);
    EXPECT_EQ(KursAm(waehrung, haus, KursArt::Plan3, {1999, 1, 1}), 1);
    EXPECT_DOUBLE_EQ(KursAm(TWaehrung(dollar), euro, KursArt::Aktuell, {2024, 3, 1}), 0.8);
}

TEST_F(TWaehrungTest, SeesNewRatesOnlyAfterTheCacheWasCleared) {
    TWaehrung waehrung(euro);
    // The rate is added before the first question and is still not seen, so the table had been
    // read by then.
    m_quelle.tabelle.kurse.push_back({dollar, KursArt::Aktuell, {2024, 3, 10}, 1.5});
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Aktuell, PtDate::Today()), 1.25);
    waehrung.ClearKursCache();
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Aktuell, PtDate::Today()), 1.5);
}

TEST_F(TWaehrungTest, KnowsItsCurrencies) {
    const TWaehrung waehrung(euro);
    EXPECT_EQ(waehrung.GetKuerzel(haus), "EUR");
    EXPECT_EQ(waehrung.GetKuerzel(mark), "DM");
    EXPECT_EQ(waehrung.GetISOCode(mark), "DEM");
    EXPECT_EQ(waehrung.GetISOCode(Key(99)), "");
    EXPECT_EQ(waehrung.GetWaehrungsID("$"), dollar);
    EXPECT_EQ(waehrung.GetWaehrungsID("Taler"), Key(0));
    EXPECT_FALSE(waehrung.CheckWaehrung(Key(99)));

    Key gefunden(7);
    EXPECT_EQ(waehrung.GetWaehrungsIDFromISOCode("XXX", gefunden), Status::NotFound);
    EXPECT_TRUE(waehrung.GetWaehrungsIDFromISOCode("CHF", gefunden).Ok());
    EXPECT_EQ(gefunden, franken);

    // A rate is fixed only when both sides are tied to the euro or are the same currency. So the
    // euro is not fixed for a dollar home, though the dollar is for itself.
    EXPECT_TRUE(waehrung.IsFixerKurs(schilling));
    EXPECT_FALSE(waehrung.IsFixerKurs(dollar));
    EXPECT_TRUE(TWaehrung(dollar).IsFixerKurs(haus));
    EXPECT_FALSE(TWaehrung(dollar).IsFixerKurs(euro));
}

TEST(KursDatei, ReadsWhatItUnderstandsAndReportsTheRest) {
    const TemporaryFolder folder;
    const Path file = folder.Folder() / "kurse.txt";
    const PtString text = "# Kurse der Kanzlei\r\n"
                          "Waehrung;4;$;USD\r\n"
                          "\r\n"
                          "Kurs;USD;0;01.03.2024;1,0834\r\n"
                          "Kurs;USD;2;01.01.2024;1.1\r\n"
                          "Waehrung;1;X;XXX\r\n"
                          "Waehrung;4;Fr;CHF\r\n"
                          "Kurs;CHF;0;01.03.2024;0,95\r\n"
                          "Kurs;USD;1;01.03.2024;1,1\r\n"
                          "Kurs;USD;0;31.02.2024;1,1\r\n"
                          "Kurs;USD;0;01.13.2024;1,1\r\n"
                          "Kurs;USD;0;01.03.2024;0\r\n"
                          "Kurs;USD;0;01.04.2024";
    ASSERT_TRUE(TFileSystemTool::WriteBytes(file, PtBlob(text.Utf8().data(), text.Utf8().size())).Ok());
    LogRecorder log;
    const KursDatei quelle(file);
    const TWaehrung waehrung(euro);

    EXPECT_EQ(waehrung.GetWaehrungsID("$"), dollar);
    EXPECT_EQ(waehrung.GetKuerzel(euro), "EUR");
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Aktuell, {2024, 12, 1}), 1.0834);
    EXPECT_EQ(KursAm(waehrung, dollar, KursArt::Plan, {2024, 12, 1}), 1.1);
    std::vector<std::string> errors;
    for (const PtString& line : log.Texts()) errors.push_back(line.Utf8());
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Zeile 6 "), HasSubstr("Zeile 7 "), HasSubstr("Zeile 8 "),
                                    HasSubstr("Zeile 9 "), HasSubstr("Zeile 10 "), HasSubstr("Zeile 11 "),
                                    HasSubstr("Zeile 12 "), HasSubstr("Zeile 13 ")));
}

// A missing file is not an error: the built-in currencies still work and nothing is logged.
TEST(KursDatei, NeedNotExist) {
    LogRecorder log;
    const KursDatei quelle("/nirgends/kurse.txt");
    EXPECT_TRUE(TWaehrung(euro).CheckWaehrung(mark));
    EXPECT_TRUE(log.Entries().empty());
}
