/*
 * Writes vouchers, balances and lists to text files and checks the lines, the warnings and the
 * status that comes back. Format lays down the columns, Lade or Setze fills the books, Exportiere
 * or ExportiereSalden writes, and Datei reads the result. Reading and writing share the settings
 * of the latest Format call, so a test that loads with one set of columns has to call Format again
 * before it writes others. Some tests take the written file into a second client, or load it
 * again, and compare the figures.
 */
#include "import/buchungexport.h"

#include "fwcore/kostbuchung.h"
#include "importfall.h"
#include "reconciliation/abstimmung.h"
#include "rows/kontenbereiche.h"
#include "utilbox/textfile.h"
#include "values/belegliste.h"
#include "values/kostumlage.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::UnorderedElementsAre;

namespace {

// Adds the way out to the fixture that loads files. Zeile is brought in with using, as the
// overload below would otherwise hide the one that makes rows.
class Export : public Import {
protected:
    using Import::Import;
    using Jahr::Zeile;

    Status Exportiere(const PtDate& datum = {2024, 12, 31}, bool kumuliert = true, bool salden = false,
                      bool mitMenge = false) {
        const auto neuer = MakeRef<TKostBuchungExport>();
        neuer->m_salden = salden;
        const Status result = neuer->Export(ziel, datum, kumuliert, einstellungen, abschnitt, mitMenge, 0);
        zeilen = neuer->GetZeilen();
        return result;
    }
    Status ExportiereSalden(const PtDate& datum = {2024, 12, 31}, bool kumuliert = true) {
        return Exportiere(datum, kumuliert, true);
    }
    std::vector<PtString> Datei() const {
        std::vector<PtString> text;
        TextReader geschriebene;
        // A missing file gives one telling line, so it cannot pass for an empty file, which gives
        // none.
        if (!geschriebene.Open(ziel).Ok()) return {"is not there"};
        for (PtString line; geschriebene.ReadLine(line);) text.push_back(line);
        return text;
    }
    // The first line of a file without head.
    PtString Zeile(const std::string& spalten, std::initializer_list<const char*> weitere = {}) {
        // This replaces the current format, so a Lade that follows reads by these columns. Call it
        // when there is data to write, because front() needs at least one line.
        Format(spalten, weitere);
        EXPECT_EQ(Exportiere(), 0);
        return Datei().front();
    }

    const Path ziel = host.folders.Folder(19) / "ausgabe/belege.csv";
};

// What rows have at every cost centre, month by month.
Monate AlleWerte(TKostWJ& wj, std::initializer_list<std::uint32_t> zeilen) {
    Monate alle;
    for (const std::uint32_t zeile : zeilen)
        for (const std::uint32_t kst : {10u, 20u}) {
            Ref<TKostErgebnis> werte;
            (void)wj.GetWerteContent()->GetErgebnisWerte(werte.Out(), zeile, kst, {});
            for (std::int32_t reihe = 0; reihe < TKostElementWerte::Zeilen; ++reihe)
                for (std::int32_t monat = 0; monat < TKostElementWerte::Monate; ++monat) {
                    // The zero goes in before the question, so a row without values fills its
                    // places as well. Two results then have the same length and can be compared
                    // place by place.
                    double& wert = alle.emplace_back(0);
                    if (werte) (void)werte->GetElementWert(wert, reihe, monat);
                }
        }
    return alle;
}

} // namespace

class HinUndZurueck : public Export {
protected:
    HinUndZurueck() {
        host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
        host.kurse.tabelle.kurse.push_back({Key(9), KursArt::Aktuell, {2024, 1, 1}, 1.25});
        Format("Kostenart Kostenstelle Betrag Menge DatumBuch DatumBeleg BelegNummer Text Art Waehrung "
               "GegenKSt");
        EXPECT_EQ(Lade("400;10;1.000,50;0;05.01.2024;03.01.2024;=R1;\"Monitor 19\"\" groß; neu\";1;;\n"
                       "400;10;-20;0;05.01.2024;;'0815;\"\"\"Sonderposten\"\"\";2;;\n"
                       "400;20;30;7,5;31.12.2024;;;-Gutschrift Łódź;3;;\n"
                       "410;20;125;0;15.06.2024;;;''24er Jahrgang;1;USD;\n"
                       "420;10;-5000;12;29.02.2024;;;;1;;\n"
                       "410;10;60;0;05.03.2024;;;Umbuchung;1;;20\n"
                       "900;20;0;8;05.03.2024;;;;4;;\n"),
                  0);
    }

    // Another client with the same rows and cost centres and nothing in it.
    Ref<TKostWJ> Leerer() {
        andere = host.AddMandant(4711, "Leer GmbH");
        EXPECT_EQ(andere->GetProject(18, project.Out()), 0);
        EXPECT_EQ(project->CreateWj({2024, 1, 1}, {2024, 12, 31}, nullptr, 0, 0, false), 0);
        TKostKreis& kreis = *project->GetKostKreis(0);
        for (const std::uint32_t nummer : {400, 410, 420, 900}) {
            Ref<TKostZeile> zeile, neue;
            EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)), 0);
            EXPECT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(neue.Out(), static_cast<std::int32_t>(nummer),
                                                               zeile->GetType()),
                      0);
            // The settings for fixed shares and signs belong to the row and are not in the file,
            // so the rows of the empty client need the same ones for the figures to match.
            const auto art = zeile.As<TKostArt>();
            Aendere(neue.As<TKostArt>(), [&](TKostArt& neu) {
                neu.SetFix(art->GetFix());
                neu.SetVorzUmkehr(art->GetVorzUmkehr());
            });
            Aendere(neue.As<TKostArt>(), [&](TKostArt& neu) { neu.SetFixPercent(art->IsFixPercent()); });
        }
        Ref<TKostStelle> stelle;
        for (const std::int32_t kst : {10, 20})
            EXPECT_EQ(kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), kst), 0);
        Ref<TKostWJ> wj;
        EXPECT_EQ(kreis.GetKostWJ(0, wj.Out()), 0);
        return wj;
    }
    Status Importiere(const char* bezeichnung) {
        // The import gets the client number itself, so the current client can stay the one that
        // was exported.
        const auto import = MakeRef<TKostBuchungImport>();
        import->m_mandant = 4711;
        return import->ImportBuchungen(ziel, bezeichnung, PtDate(0), einstellungen, abschnitt, 0, -1, zeilen,
                                       saetze);
    }

    Ref<TMandant> andere;
    Ref<TKostProjectImp> project;
};

// A format that reads files of DOS writes them, too.
TEST_F(Export, KeepsTheCodeOfTheFormat) {
    Format("Kostenart Kostenstelle Betrag DatumBuch Text", {"ConvertToAnsi=YES"});
    // The escape \x81 ends before the l, which is no hexadecimal digit. It is the ü of DOS code
    // pages such as 850, and the result is compared as bytes, since a text reader could convert
    // it.
    ASSERT_EQ(Lade("410;10;5;05.03.2024;M\x81ller\n"), 0);
    ASSERT_EQ(Exportiere(), 0);
    PtBlob bytes;
    ASSERT_EQ(TFileSystemTool::ReadBytes(ziel, bytes), 0);
    // A voucher's DatumBuch goes out as the first of its month: 05.03. becomes 01.03.
    EXPECT_EQ(bytes.Bytes(), "410;10;5,00;01.03.2024;M\x81ller\r\n");
}

TEST_F(HinUndZurueck, VouchersComeBackAsTheyWere) {
    Format(
        "Kostenart Kostenstelle Betrag Menge DatumBuch DatumBeleg BelegNummer Text Art Waehrung Integration "
        "FremdktoKA KoABez",
        {"Vorzeichenumkehr=YES", "ScaleBetrag=0.01", "Ignorerows=2", "Datumformat=ddmmyy"});
    ASSERT_EQ(Exportiere(), 0);
    EXPECT_EQ(zeilen, 9);
    const std::vector<PtString> hin = Datei();
    // Amounts are divided by the scale, so 30 becomes 3000. DatumBeleg falls back on the loaded
    // day, 31.12., while DatumBuch shows the first of the month. A text that starts with - or '
    // gets an apostrophe in front, which the import takes off again.
    EXPECT_THAT(hin, Contains("400;20;3000;0;011224;311224;;'-Gutschrift Łódź;3;EUR;KOST;;"));
    // The sign turns at this row: -5000 goes out as 500000, while the 30 above keeps its sign.
    EXPECT_THAT(hin, Contains("420;10;500000;0;010224;290224;;;1;EUR;KOST;;"));
    EXPECT_THAT(hin, Contains("410;20;12500;0;010624;150624;;''24er Jahrgang;1;USD;KOST;;"));

    const Ref<TKostWJ> leeres = Leerer();
    ASSERT_EQ(Importiere("Lauf"), 0);
    EXPECT_EQ(AlleWerte(*leeres, {400, 410, 420}), AlleWerte(*Wj(), {400, 410, 420}));

    // The second client becomes the current one and writes over the same file; equal lines show
    // that nothing got lost or doubled on the way.
    ASSERT_EQ(host.Manager().SetCurrentMandantNr(4711), 0);
    ASSERT_EQ(Exportiere(), 0);
    EXPECT_EQ(Datei(), hin);
}

// Fixed and variable amounts travel apart, and with them what has no vouchers.
TEST_F(HinUndZurueck, BalancesComeBackAsTheyWere) {
    // 0.004 is less than a cent and goes out as 0,00, so the original figures are rounded before
    // they are compared.
    Setze(10, 410, {0, 0.004, 7});
    const Ref<TKostWJ> leeres = Leerer();
    Format("Kostenart Kostenstelle Betrag Buchungsmonat Buchungsjahr", {"ArtAllgem=2"});
    ASSERT_EQ(ExportiereSalden(), 0);
    // Has to be read in before the variable amounts are written, since both go to the same file.
    ASSERT_EQ(Importiere("Fix"), 0);
    Format("Kostenart Kostenstelle Betrag Menge Buchungsmonat Buchungsjahr", {"ArtAllgem=3"});
    ASSERT_EQ(ExportiereSalden(), 0);
    EXPECT_THAT(Datei(), Contains("900;20;0,00;8,00;3;2024"));
    ASSERT_EQ(Importiere("Variabel"), 0);
    Monate werte = AlleWerte(*Wj(), {400, 410, 420, 900});
    std::ranges::for_each(werte, Runde); // to cents
    EXPECT_EQ(AlleWerte(*leeres, {400, 410, 420, 900}), werte);
}

// --- what stands in a column

TEST_F(Export, WritesAmountsAndQuantitiesByTheirScale) {
    Format("Kostenart Kostenstelle Betrag Menge DatumBuch");
    ASSERT_EQ(Lade("410;10;1234,5;0;05.03.2024\n"), 0);
    // The scale divides and decides on the decimals: 1234,5 by 0.01 is 123450 without decimals, by
    // 1000 it is 1,234500. An empty scale works like 1, and a negative one turns the sign.
    const struct {
        const char *skalierung, *betrag;
    } faelle[] = {
        {"ScaleBetrag=", "1234,50;0,00"},          {"ScaleBetrag=1", "1234,50;0,00"},
        {"ScaleBetrag=0.1", "12345,0;0,0"},        {"ScaleBetrag=0.01", "123450;0"},
        {"ScaleBetrag=1000", "1,234500;0,000000"}, {"ScaleBetrag=-1", "-1234,50;0,00"},
    };
    for (const auto& [skalierung, betrag] : faelle)
        EXPECT_EQ(Zeile("Betrag Menge", {skalierung}), betrag) << skalierung;
    Format("Kostenart Kostenstelle Menge DatumBuch");
    ASSERT_EQ(Lade("410;10;7,5;05.02.2024\n"), 0);
    Format("Menge", {"ScaleBetrag=-1"});
    ASSERT_EQ(Exportiere({2024, 2, 1}, false), 0);
    EXPECT_THAT(Datei(), ElementsAre("-7,50"));
}

// 1.000 USD are 800 EUR where nobody says that they are Dollars.
TEST_F(Export, NamesTheCurrencyOfAForeignAmountOrConvertsIt) {
    host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
    host.kurse.tabelle.kurse.push_back({Key(9), KursArt::Aktuell, {2024, 1, 1}, 1.25});
    Format("Kostenart Kostenstelle Betrag DatumBuch Waehrung");
    ASSERT_EQ(Lade("410;10;1000;05.03.2024;USD\n"), 0);
    EXPECT_EQ(Zeile("Betrag"), "800,00");
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_EQ(Zeile("Betrag", {"WaehrungAllgem=USD"}), "800,00");
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        ElementsAre("Die Beträge sind in EUR. Ein Import mit demselben Format hält sie für USD, weil es "
                    "keine Spalte \"Waehrung\" hat."));
    EXPECT_EQ(Zeile("Betrag Waehrung DatumBeleg"), "1000,00;USD;05.03.2024");
    const PtString ohneTag =
        "Fremdwährungsbeträge stehen ohne DatumBeleg in der Datei. Ein Import rechnet sie mit "
        "dem Kurs vom Ersten des Monats um.";
    EXPECT_THAT(host.log.Texts(Severity::Warning), Not(Contains(ohneTag)));
    EXPECT_EQ(Zeile("Betrag Waehrung"), "1000,00;USD");
    EXPECT_THAT(host.log.Texts(Severity::Warning), Contains(ohneTag));
    // Balances go out in EUR, already converted, even where the voucher was in USD.
    Format("Betrag Waehrung");
    ASSERT_EQ(ExportiereSalden(), 0);
    EXPECT_THAT(Datei(), ElementsAre("800,00;EUR"));
}

TEST_F(Export, FillsTheColumnsOfTheFormat) {
    Aendere(Art(410), [](TKostArt& art) { art.SetBezeichnung("Miete; warm\nkalt"); });
    const Path firma = host.folders.Folder(19) / "10010/firma.ini";
    Format("Kostenart Kostenstelle Betrag DatumBuch DatumBeleg FremdktoKA Text");
    ASSERT_EQ(Lade("410;10;5;05.03.2024;07.02.2024;4210;\"1\"\" Rohr\"\n"), 0);
    // A semicolon or line break inside a name would split the line, so they become a comma and a
    // space. Columns that have no value stay as empty fields, which keeps the later ones in place.
    // With an empty date format the two dates are blank, and month and year have to come from
    // their own columns.
    const struct {
        const char *spalten, *zeile;
        std::initializer_list<const char*> weitere = {};
    } faelle[] = {
        {"Kost Kostenart Integration FremdktoKA Kostenstelle", "1;410;KOST;4210;10"},
        {"KoABez KStBez Text", "Miete, warm kalt;;\"1\"\" Rohr\""},
        {"DatumBuch DatumBeleg", "01.03.2024;07.02.2024"},
        {"DatumBuch DatumBeleg", "01.03.24;07.02.24", {"Datumformat=dd.mm.YY"}},
        {"DatumBuch DatumBeleg Buchungsmonat Buchungsjahr", ";;3;2024", {"Datumformat="}},
        {"PlanBetrag GegenKSt Prozent1 KStAndererKostKreis Kostenart", ";;;;410"},
        {"Kostenart", "410", {"ZeileFormat=4####"}}, // is for balances
    };
    for (const auto& [spalten, zeile, weitere] : faelle) EXPECT_EQ(Zeile(spalten, weitere), zeile) << spalten;

    host.settings.Set(firma, "Format99", "Nummer", "4711;5");
    // Each Format call takes the next number, so the section is called Format99, as in firma.ini.
    // Of the three sources one is found: {MandantNr} stands for 10010. The semicolon in its value
    // 4711;5 turns into a comma.
    formate = 98;
    EXPECT_EQ(Zeile("IniWert0 Kostenart IniWert1 IniWert2",
                    {"Ini0=Berater;Nummer;/nirgends.ini",
                     ("Ini1=Berater;Nummer;" + host.folders.Folder(19).Text() + "/{MandantNr}/firma.ini")
                         .Utf8()
                         .c_str(),
                     "Ini2=x;Nummer"}),
              ";410;4711,5;");

    // Nothing else of the machine leaves it with an export.
    for (const PtString& fremde :
         {PtString("/etc/dienst/firma.ini"), host.folders.Folder(19).Text() + "/../firma.ini"}) {
        // The value is there under the right section, so the place of the file is the reason for
        // the empty column. The second path begins with the data folder but leaves it by "..", and
        // is refused as well.
        host.settings.Set(fremde, "Format" + PtString(formate + 1), "Nummer", "geheim");
        EXPECT_EQ(Zeile("IniWert0 Kostenart", {("Ini0=Berater;Nummer;" + fremde).Utf8().c_str()}), ";410")
            << fremde;
        const std::vector<PtString> warnungen = host.log.Texts(Severity::Warning);
        ASSERT_FALSE(warnungen.empty());
        EXPECT_TRUE(warnungen.back().StartsWith("Werte aus " + fremde)) << warnungen.back();
    }
    // Set again for the next number, since a Zeile call uses one up. Without a known data folder
    // there is none to compare with, and the column stays empty.
    host.settings.Set("/etc/dienst/firma.ini", "Format" + PtString(formate + 1), "Nummer", "geheim");
    const InstalledFolders ohne({}, {}); // nobody says which folder is the data folder
    EXPECT_EQ(Zeile("IniWert0 Kostenart", {"Ini0=Berater;Nummer;/etc/dienst/firma.ini"}), ";410");
}

// --- which months

class ExportAbJuli : public Export {
protected:
    // The fiscal year begins in July, so June 2024 belongs to the year before and June 2025 ends
    // this one.
    ExportAbJuli()
        : Export(7) {}
};

TEST_F(ExportAbJuli, TakesAMonthOrTheFiscalYearUpToIt) {
    Format("Kostenart Kostenstelle Betrag DatumBuch");
    ASSERT_EQ(Lade("410;10;1;05.07.2024\n410;10;2;05.12.2024\n410;10;4;05.01.2025\n410;10;8;30.06.2025\n"
                   "410;10;16;30.06.2024\n"),
              0);
    // The day does not count: the 31st and even day 0 mean January. Accumulated up to January 2025
    // the lines run from July 2024 on, so 1, 2 and 4 are in, while 8 comes later and 16 is of the
    // year before.
    const struct {
        PtDate datum;
        bool kumuliert;
        std::vector<PtString> zeilen;
    } faelle[] = {
        {{2025, 1, 31}, false, {"01.01.2025;4,00"}},
        {{2025, 1, 0}, true, {"01.07.2024;1,00", "01.12.2024;2,00", "01.01.2025;4,00"}},
        {{2025, 6, 30}, false, {"01.06.2025;8,00"}},
        {{2024, 6, 1}, false, {"01.06.2024;16,00"}},
    };
    for (const auto& [datum, kumuliert, erwartete] : faelle) {
        SCOPED_TRACE(datum.m_bMonat);
        Format("DatumBuch Betrag");
        EXPECT_EQ(Exportiere(datum, kumuliert), 0);
        EXPECT_EQ(Datei(), erwartete);
        EXPECT_EQ(ExportiereSalden(datum, kumuliert), 0);
        EXPECT_EQ(Datei(), erwartete);
    }
}

TEST_F(Export, WritesBalancesThatHaveAValueInAColumn) {
    // January adds up to 13 with the fixed 3 of the next line; ArtAllgem 2 takes the 3, and
    // ArtAllgem 3 takes the 10. The -0.002 of February still makes a line, written as 0,00 without
    // a sign, but 0.0004 makes none.
    Setze(10, 400, {10, -0.002, 0.0004});
    Setze(10, 400, {3}, Wertindex::Ist, 2024, 0);
    Setze(20, 410, {0, 5}, Wertindex::Plan);
    Setze(20, 900, {0, 7}, Wertindex::Ist, 2024, 2);
    // A line needs a value in one of the columns asked for: the planned 5 of row 410 appears when
    // PlanBetrag is a column, and the 7 when Menge is. ZeileFormat builds the number, so 70###
    // turns 400 into 70400.
    const struct {
        const char* spalten;
        std::vector<PtString> zeilen;
        std::initializer_list<const char*> weitere = {};
    } faelle[] = {
        {"Kostenart Kostenstelle Buchungsmonat Betrag", {"400;10;1;13,00", "400;10;2;0,00"}},
        {"Kostenart Betrag", {"400;3,00"}, {"ArtAllgem=2"}},
        {"Kostenart Betrag PlanBetrag Waehrung Text",
         {"400;13,00;0,00;EUR;", "400;0,00;0,00;EUR;", "410;0,00;5,00;EUR;"}},
        {"Kostenart Menge", {"900;7,00"}},
        {"Kostenart Betrag", {"70400;10,00", "70400;0,00"}, {"ArtAllgem=3", "ZeileFormat=70###"}},
        {"Kostenart Betrag", {}, {"ZeileFormat=####"}},
        {"Kostenart Kostenstelle", {}},
    };
    for (const auto& [spalten, erwartete, weitere] : faelle) {
        Format(spalten, weitere);
        // With nothing to write the status says so, yet the file is there and empty.
        EXPECT_EQ(ExportiereSalden(), erwartete.empty() ? TKostBuchungExport::NichtsDa : 0) << spalten;
        EXPECT_EQ(Datei(), erwartete) << spalten;
    }
}

// The financial accounting posts into both units. What was posted by hand has no account.
class Nachbarn : public Export {
protected:
    Nachbarn() {
        for (const std::int32_t nr : {0, 1})
            EXPECT_EQ(EditObject(host.Kreis(nr), [&] { host.Kreis(nr).SetUsed(); }), 0);
        Zeile<TKostArt>(410, TKostZeile::Kostenart, 1);
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis(1).GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 70), 0);
        Aendere(stelle, [](TKostStelle& neu) { neu.SetBezeichnung("Projekt"); });
        Ref<TKostDirektStapel> direkt;
        EXPECT_EQ(host.Project().GetKostDirektstapel(VxGUID::New(), Fibu, {2024, 3, 1}, "FIBU", direkt.Out()),
                  0);
        // Each of the two vouchers is posted twice, to cost centre 10 in unit 0 and to 70 in unit
        // 1. The common number makes the one the neighbour of the other.
        for (const std::uint32_t beleg : {801u, 802u})
            for (const std::int32_t kreis : {0, 1})
                EXPECT_EQ(direkt->AktualisiereBuchung(beleg, {2024, 3, 5}, 4210, 0, "R", 410, kreis ? 70 : 10,
                                                      "", 5000, 1, "", nullptr, kreis, 1),
                          0);
        direkt.Clear();
        Format("Kostenart Kostenstelle Betrag DatumBuch");
        EXPECT_EQ(Lade("410;10;500;05.03.2024\n"), 0);
    }
};

TEST_F(Nachbarn, StandBesideVouchersAndTheirSums) {
    Format("Betrag FremdktoKA KStAndererKostKreis KStAndererKostKreisBez");
    ASSERT_EQ(Exportiere(), 0);
    EXPECT_THAT(Datei(), testing::UnorderedElementsAre("5000,00;4210;70;Projekt", "5000,00;4210;70;Projekt",
                                                       "500,00;;;"));
    // Balances are kept apart by account and neighbour as well, so the 500 posted by hand has its
    // own line, and twice 5000 becomes 10000.
    Format("DatumBuch Kostenart FremdktoKA Kostenstelle KStAndererKostKreis Betrag");
    ASSERT_EQ(ExportiereSalden(), 0);
    EXPECT_THAT(Datei(), ElementsAre("01.03.2024;410;;10;;500,00", "01.03.2024;410;4210;10;70;10000,00"));
}

// --- who may have it, and when it is there

TEST_F(Nachbarn, AreLeftOutWithAllElseThatTheirUserMayNotSee) {
    Aendere(Stelle(40), [](TKostStelle& stelle) { stelle.SetVerantwortlicher("Petra"); });
    // A value without a voucher: it appears among the balances and is missing among the vouchers.
    Setze(40, 400, {6});
    Format("Kostenart Kostenstelle Betrag DatumBuch");
    ASSERT_EQ(Lade("410;40;1;05.03.2024\n", -1, PtDate(0), "Petra"), 0);
    host.users.LogIn("Petra");
    host.users.Grant("Petra", "Controlling");

    Format("Kostenart Kostenstelle Betrag");
    EXPECT_EQ(Exportiere(), 0);
    EXPECT_THAT(Datei(), ElementsAre("410;40;1,00"));
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("Es fehlen Belege von Kostenstellen, die Sie nicht sehen dürfen."));
    EXPECT_EQ(ExportiereSalden(), 0);
    EXPECT_THAT(Datei(), ElementsAre("400;40;6,00", "410;40;1,00"));
    EXPECT_EQ(host.log.Texts(Severity::Warning).back(),
              "Es fehlen Kostenstellen, die Sie nicht sehen dürfen.");
    // With the neighbour's column the 6 of row 400 is missing, as there is no voucher that could
    // name a neighbour.
    Format("Kostenart KStAndererKostKreis Betrag");
    EXPECT_EQ(ExportiereSalden(), 0);
    EXPECT_THAT(Datei(), ElementsAre("410;;1,00"));

    // Who sees one side of a posting need not see the other.
    for (const std::int32_t kst : {10, 20}) {
        Ref<TKostStelle> stelle;
        ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), kst), 0);
        Aendere(stelle, [](TKostStelle& neu) { neu.SetVerantwortlicher("Petra"); });
    }
    // Cost centre 70 of the other unit stays hidden, so its column is empty, but the 10000 are not
    // withheld. They do not merge with the 500 either.
    EXPECT_EQ(ExportiereSalden(), 0);
    EXPECT_THAT(Datei(), ElementsAre("410;;500,00", "410;;1,00", "410;;10000,00"));
}

TEST_F(Export, ReplacesAFileWhenAllOfItIsWritten) {
    const auto alte = [&] {
        EXPECT_EQ(TFileSystemTool::MakePath(ziel.Folder()), 0);
        EXPECT_EQ(TFileSystemTool::WriteBytes(ziel, {"alte", 4}), 0);
    };
    Format("Kostenart Betrag", {"Ignorerows=3"});
    EXPECT_EQ(Exportiere(), TKostBuchungExport::NichtsDa); // makes the folder
    EXPECT_THAT(Datei(), ElementsAre("", "", "Kostenart;Betrag"));
    alte();
    // A missing quantity column is reported, but the file is written all the same, so the old
    // content is gone.
    EXPECT_EQ(Exportiere({2024, 3, 1}, false, false, true), MengeFehlt);
    EXPECT_THAT(Datei(), ElementsAre("", "", "Kostenart;Betrag"));

    Format("Kostenart Kostenstelle Betrag DatumBuch");
    ASSERT_EQ(Lade("410;10;5;05.03.2024\n410;20;5;05.03.2024\n"), 0);
    // The next three exports fail before they are complete: no fiscal year, a stop, no settings
    // file. The old file must survive all three, and no partial file may lie beside it.
    alte();
    EXPECT_EQ(Exportiere({2031, 3, 1}), -1); // no fiscal year
    host.progress.StopAt(1);
    EXPECT_EQ(Exportiere(), Status::Stopped);
    host.progress.StopAt(1000);
    EXPECT_EQ(TFileSystemTool::DeleteFile(einstellungen), 0);
    EXPECT_EQ(Exportiere(), TKostBuchungExport::OhneEinstellungen);
    EXPECT_THAT(Datei(), ElementsAre("alte"));
    EXPECT_THAT(TFileSystemTool::Files(ziel.Folder(), "*"), ElementsAre(ziel.Name()));

    EXPECT_EQ(TFileSystemTool::WriteBytes(einstellungen, PtBlob::FromText("x")), 0);
    // The target's folder is an existing file here, so it cannot be made.
    EXPECT_EQ(MakeRef<TKostBuchungExport>()->Export(ziel / "belege.csv", {2024, 3, 1}, false, einstellungen,
                                                    abschnitt, false, 0),
              TKostBuchungExport::NichtSchreibbar);
}

TEST_F(Export, NamesWhatIsNotDistributedYet) {
    TKontenbereiche konten(host.Kreis());
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(konten.CreateKontenbereich(410, 0, 4200, 4299, bereich.Out()), 0);
    Format("Kostenart Kostenstelle Betrag DatumBuch Integration FremdktoKA");
    // The 7 comes from the financial accounting and has no cost centre, so it is left out; the
    // status is still 0, and the warning alone tells of it.
    ASSERT_EQ(Lade("410;10;5;05.03.2024;;\n410;0;7;05.03.2024;FIBU;4210\n"), 0);
    EXPECT_EQ(Exportiere(), 0);
    EXPECT_THAT(Datei(), ElementsAre("410;10;5,00;01.03.2024;KOST;"));
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("Es fehlen Buchungen ohne Kostenstelle, die noch nicht verteilt sind."));
}

TEST_F(Export, WritesWhatIsAllocatedByHandOnceAndAnImportTakesIt) {
    const auto umlage = Zeile<TKostUmlage>(700, TKostZeile::Umlage, 0);
    const auto preis = [&](double neuer) { Aendere(umlage, [&](TKostUmlage& neu) { neu.SetIBL(neuer); }); };
    Aendere(umlage, [](TKostUmlage& neu) {
        neu.SetUmlVerfahren(TKostUmlage::Manuell);
        EXPECT_EQ(neu.SetQuelleKstNr(10), 0);
    });
    preis(12.5);
    Format("Kostenart Kostenstelle Betrag Menge DatumBuch Art");
    // The first line gives its amount, the second a quantity alone, which is multiplied by the
    // price: 2 at 12.5 are 25. Cost centre 20 receives 90 + 25 = 115, and the source 10 is
    // relieved of the same sum and of 5 units.
    ASSERT_EQ(Lade("700;20;90;3;05.03.2024;1\n700;20;0;2;05.03.2024;1\n"), 0);
    EXPECT_EQ(Frage(700, 20).monate, Monate({0, 0, 115}));
    EXPECT_EQ(Frage(700, 10).monate, Monate({0, 0, -115}));
    EXPECT_EQ(Menge(700, 10), Monate({0, 0, -5}));

    ASSERT_EQ(Exportiere(), 0);
    const std::vector<PtString> hin = Datei();
    EXPECT_THAT(hin,
                UnorderedElementsAre("700;20;90,00;3,00;01.03.2024;7", "700;20;25,00;2,00;01.03.2024;5"));
    // With the new price the 2 units would cost 198. The import has to keep the 25 of the file,
    // and as the first vouchers are still there, 115 doubles to 230.
    preis(99);
    ASSERT_EQ(Lade((hin[0] + "\n" + hin[1] + "\n").Utf8(), -1, PtDate(0), "Zurück"), 0);
    EXPECT_EQ(Frage(700, 20).monate, Monate({0, 0, 230})) << "as it was allocated then";
    EXPECT_EQ(Menge(700, 10), Monate({0, 0, -10}));
    EXPECT_THAT(Stapel(),
                ElementsAre("Lauf Import 03.2024 Umlagen: 2, 115", "Zurück Import 03.2024 Umlagen: 2, 115"));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    host.Kreis().SetUsed();
    EXPECT_THAT(Stimme(host, host.Kreis()).zeilen, IsEmpty());

    EXPECT_EQ(Lade("700;;5;0;05.03.2024;1\n700;20;5;0;05.03.2024;2\n"), -2);
    EXPECT_EQ(fehlerhafte, 2) << "without who receives it, and in part";
    Ref<TKostStelle> empfaenger;
    ASSERT_EQ(host.Kreis().GetStelle(empfaenger.Out(), 20), 0);
    // An allocation changes its source as well, so being responsible for the receiver 20 is not
    // enough to post it.
    Aendere(empfaenger, [](TKostStelle& neu) { neu.SetVerantwortlicher("Petra"); });
    host.users.LogIn("Petra");
    host.users.Grant("Petra", "Controlling");
    EXPECT_EQ(Lade("700;20;5;0;05.03.2024;1\n"), -2);
    EXPECT_EQ(host.log.Texts().back(), "Sie dürfen die Kostenstelle 10 nicht sehen.");
}

// The financial accounting keeps the postings, so there is one cost centre only.
TEST(KompakterExport, TakesThePostingsOfTheFinancialAccountingOnce) {
    KostHost host;
    const std::uint32_t mandant = host.Mandant().GetMandantNr();
    host.fibu.stamm[mandant].jahre = {{{2024, 1, 1}, {2024, 12, 31}}};
    // The accounts 4200 and 4210 lie in the range 4200 to 4299 set below; 4300 does not, so the 32
    // must not appear.
    host.fibu.jahre[{mandant, {2024, 1, 1}}].buchungen = {{1, 4200, 8}, {2, 4210, 16}, {2, 4300, 32}};
    ASSERT_EQ(host.Project().CreateWj({2024, 1, 1}, {2024, 12, 31}, nullptr, 0, 0, false), 0);
    for (const std::int32_t kreis : {0, 1}) {
        Ref<TKostStelle> stelle;
        ASSERT_EQ(host.Kreis(kreis).GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 1), 0);
    }
    Ref<TKostZeile> zeile;
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(host.Kreis().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 10, TKostZeile::Kostenart), 0);
    ASSERT_EQ(TKontenbereiche(host.Kreis()).CreateKontenbereich(10, 0, 4200, 4299, bereich.Out()), 0);
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);

    const Path einstellungen = host.folders.Folder(19) / "export.ini",
               ziel = host.folders.Folder(19) / "aus.csv";
    ASSERT_EQ(TFileSystemTool::WriteBytes(einstellungen, PtBlob::FromText("x")), 0);
    for (const auto& [key, wert] : {std::pair("MaxPos", "2"), {"FremdktoKA", "1"}, {"Betrag", "2"}})
        host.settings.Set(einstellungen, "Fibu", key, wert);
    for (const bool salden : {false, true}) {
        const auto neuer = MakeRef<TKostBuchungExport>();
        neuer->m_salden = salden;
        ASSERT_EQ(neuer->Export(ziel, {2024, 2, 1}, true, einstellungen, "Fibu", false, 0), 0);
        PtBlob text;
        ASSERT_EQ(TFileSystemTool::ReadBytes(ziel, text), 0);
        // Both units have the cost centre, yet each posting stands there once. The balances leave
        // the account empty.
        EXPECT_EQ(text.Bytes(), salden ? ";8,00\r\n;16,00\r\n" : "4200;8,00\r\n4210;16,00\r\n");
    }
}

// --- lists that the host has

TEST_F(Export, WritesAListInItsOrderWithItsSumLines) {
    TKostBelegContainer liste;
    const auto zeile = [&](Belegwerte werte) {
        liste.GetList().push_back(MakeRef<TKostBelegInfoExt>(std::move(werte)));
    };
    Aendere(Art(410), [](TKostArt& art) { art.SetBezeichnung("Miete"); });
    zeile({.buchungsdatum = {2024, 12, 31},
           .kst = 10,
           .kostenart = 410,
           .betrag = 80,
           .prozent = 12.5,
           .betrag2 = 10,
           .prozent2 = 100});
    // A sum line is marked by its row number, which lies 1,000,000,000 above the real one. The
    // listing prints S U M M E in place of the name and leaves the number and the percentages out.
    zeile(
        {.buchungsdatum = {2024, 12, 0}, .kst = 10, .kostenart = 1'000'000'410, .betrag = 80, .betrag2 = 10});
    zeile({.text = "abgegeben", .kst = 10, .kostenart = 410, .betrag = -80});
    const auto neuer = MakeRef<TKostBuchungExport>();
    EXPECT_EQ(neuer->ExportUmlageWerte(ziel, liste, 0, {2024, 3, 1}, true), 0);
    EXPECT_THAT(Datei(), ElementsAre("DatumBuch;Kostenart;KoABez;Betrag;Prozent1;Betrag2;Prozent2",
                                     "31.12.24;410;Miete;80,00;12,50%;10,00;100,00%",
                                     ";;S U M M E;80,00;;10,00;", "diverse;410;Miete;-80,00;;;"));
    // With false the cost centre takes the place of the row, and the text goes into the last
    // column. The count of 3 does not include the head.
    EXPECT_EQ(neuer->ExportUmlageWerte(ziel, liste, 0, {2024, 3, 1}, false), 0);
    EXPECT_EQ(Datei().back(), "diverse;10;;-80,00;;;abgegeben");
    EXPECT_EQ(neuer->GetZeilen(), 3);

    Format("Kostenstelle Betrag");
    // By a format without Ignorerows the list has no head, and the sum line goes out like the
    // others.
    EXPECT_EQ(neuer->ExportBelegListe(ziel, einstellungen, abschnitt, liste, false, 0, {2024, 3, 1}), 0);
    EXPECT_THAT(Datei(), ElementsAre("10;80,00", "10;80,00", "10;-80,00"));
    EXPECT_EQ(neuer->ExportBelegListe(ziel, einstellungen, abschnitt, liste, true, 0, {2024, 3, 1}),
              MengeFehlt);
    EXPECT_EQ(Datei().size(), 3u);
}
