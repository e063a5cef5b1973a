// Models as files: a unit goes out, comes back, and is the same.
#include "costcentres/stellenverwaltung.h"
#include "liquidity/liquiditaetszeilen.h"
#include "modell.h"
#include "models/kostschema.h"
#include "objectdb/ptallset.h"
#include "project/change.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/filesystemtool.h"

#include <gmock/gmock.h>

#include <filesystem>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;

namespace {

using Kopf = TKostschemaImport::sModellHeader;

// As somebody writes it by hand, with what older and newer programs have.
constexpr const char* gartenbau = R"(<Stammdatenmodelle><Modell>
  <ModellDaten>
    <Nr>7</Nr><Name>Garten &amp; "Landschaft"</Name><Typ>Kostenträger</Typ><Kontenrahmen>SKR 04</Kontenrahmen>
    <Gesamtbereich>900</Gesamtbereich><PlnKostRgType>1</PlnKostRgType><BeschGrdKoA>4000</BeschGrdKoA>
    <KeineNullWerte>1</KeineNullWerte><StdFmtZln> kursiv </StdFmtZln><StdFmtErgZln>bunt</StdFmtErgZln>
    <WarnungAW1>3</WarnungAW1><WarnungAW2>7,5</WarnungAW2><BetragAW>50</BetragAW>
  </ModellDaten>
  <Kostenstellenstamm>
    <Kostenstelle><Nr>100</Nr><Name>Gärtnerei; Süd</Name></Kostenstelle>
    <Kostenstelle><Nr>110</Nr><Name>Büro</Name><Verantwortlicher>Jens</Verantwortlicher></Kostenstelle>
    <AutoBereich><Nr>900</Nr><Name>GESAMT</Name></AutoBereich>
  </Kostenstellenstamm>
  <Zeilenstamm>
    <Kostenartenzeile><Nr>4000</Nr><Name>Löhne</Name>
      <Konten><Konto><Typ>FIBU</Typ><Von>4000</Von><Bis>4099</Bis></Konto></Konten></Kostenartenzeile>
    <Textzeile><Nr>5000</Nr><Name>Übriges</Name></Textzeile>
  </Zeilenstamm>
  <Verteilungsstamm/>
  <Auswertungsstamm/>
</Modell></Stammdatenmodelle>)";

// A word that only newer programs know, which a file may be named for.
constexpr const char* unbekannt = "<StdFmtErgZln>bunt</StdFmtErgZln>";

// Each test has its own host and temporary folder. It writes XML there, imports it through
// TKostschemaImport into the models that suche finds, and then looks at the model, at its exported
// text or at the host's log. The helpers check with EXPECT, so a failed read or write is reported
// but the test goes on.
class Modelldateien : public testing::Test {
protected:
    Path Ordner() const { return ordner.Folder(); }
    PtString Datei(const char* name) const {
        PtBlob bytes;
        EXPECT_EQ(TFileSystemTool::ReadBytes(Ordner() / name, bytes), 0) << name;
        return bytes.Text();
    }
    void Schreibe(const char* name, const PtString& text) const {
        EXPECT_EQ(TFileSystemTool::WriteBytes(Ordner() / name, {text.Utf8().data(), text.Utf8().size()}), 0);
    }
    // Replaces the first occurrence and leaves the rest. The text is taken by value, so variants
    // can be nested or built from the same source. A pattern that isn't there fails the test, so a
    // change to the sample can't leave a variant quietly unaltered.
    static PtString Mit(PtString text, const char* statt, const char* neu) {
        const std::string all = text.Utf8();
        const std::size_t at = all.find(statt);
        EXPECT_NE(at, std::string::npos) << statt;
        return all.substr(0, at) + neu + all.substr(at + std::string_view(statt).size());
    }

    // Takes a fresh importer for each file, so nothing carries over from one import to the next
    // but the models themselves. Callers pass number 0 and an empty name when the file's own
    // header is not to be compared with the entry.
    Status Importiere(const Kopf& eintrag, bool ersetzen = true) {
        return TKostschemaImport(suche.Get()).ImportSchema(Ordner(), eintrag, ersetzen);
    }
    // The status is dropped, so a test that isn't sure the model is there has to check the
    // reference before using it.
    Ref<TModellKostKreis> Modell(std::uint32_t nummer) {
        Ref<TModellKostKreis> modell;
        (void)suche->Get(modell.Out(), nummer);
        return modell;
    }
    std::vector<Kopf> Verzeichnis() {
        std::vector<Kopf> liste;
        EXPECT_EQ(TKostschemaImport::ImportHeaderFile(Ordner(), liste), 0);
        return liste;
    }
    // Writes a unit or a model into a tree in memory, so that two of them can be compared as text
    // without touching the folder.
    static PtString Text(TBasisKostKreis& kreis) {
        QZXMLTree tree("Modell");
        PtString text;
        EXPECT_EQ(TKostschemaExport::Kostkreis2XML(kreis, *tree.GetRootItem()), 0);
        EXPECT_EQ(tree.WriteText(text), 0);
        return text;
    }

    // Must stay before suche: members are initialised in the order of their declaration, and suche
    // is made from the host's Kanzlei(). On the way out suche goes first, while the host is still
    // there.
    KostHost host;
    const TemporaryFolder ordner;
    Ref<TModellSuche> suche = MakeRef<TModellSuche>(host.Kanzlei());
};

} // namespace

TEST_F(Modelldateien, ComeBackAsTheyWere) {
    // Line breaks around the number are what an editor may leave behind; the 7 must be read all
    // the same.
    Schreibe("hand.xml", Mit(gartenbau, "<Nr>7</Nr>", "<Nr>\n7\n</Nr>"));
    ASSERT_EQ(Importiere({0, {}, "hand.xml"}), 0);
    const Ref<TModellKostKreis> modell = Modell(7);
    ASSERT_TRUE(modell);
    EXPECT_EQ(modell->GetBez(), "Garten & \"Landschaft\"");
    EXPECT_TRUE(modell->IsTraegerRng());
    // The file has " kursiv " with a space on either side, which still has to be understood as 1.
    EXPECT_EQ(modell->GetFmtZeilen(), 1);
    EXPECT_EQ(modell->GetFmtErgZeilen(), 3) << "an unknown word changes nothing";
    EXPECT_THAT(host.log.Texts(), IsEmpty());

    ASSERT_EQ(TKostschemaExport(*modell).ExportSchema(Ordner()), 0);
    // The first export is the yardstick, not the handwritten file, whose layout and unknown word
    // are its own. Importing this export and exporting again must give the same bytes.
    const PtString erste = Datei("Modell7.xml");
    // The entry comes from the folder's list here, so it carries the real number and name, and the
    // import also has to find that they match the file.
    ASSERT_EQ(Importiere(Verzeichnis().front()), 0);
    ASSERT_EQ(TKostschemaExport(*Modell(7)).ExportSchema(Ordner()), 0);
    EXPECT_EQ(Datei("Modell7.xml"), erste);

    // ... and into a client's unit.
    TKostKreis& kreis = host.Kreis();
    QZXMLTree datei;
    ASSERT_EQ(datei.ReadText(erste), 0);
    // Held until the end of the test, so it covers both filling the unit and saving it.
    const RecordLock lock(kreis.GetRecord());
    // Wants the Modell element and not the root above it. No search for models is needed for this,
    // unlike for ImportSchema, which refuses to work without one.
    ASSERT_EQ(TKostschemaImport().XML2Kostkreis(*datei.GetRootItem()->SearchSubItem("Modell"), kreis), 0);
    ASSERT_EQ(kreis.SaveDBObj(), 0);
    // The unit takes over the settings but keeps its own name.
    EXPECT_EQ(kreis.GetBez(), "KOST 1");
    std::uint32_t gesamt = 0, plankosten = 0;
    EXPECT_EQ(kreis.GetGesamtKSt(gesamt), 0);
    // The return value is the kind, 1 as in PlnKostRgType, and the number handed out is 4000 as in
    // BeschGrdKoA.
    EXPECT_EQ(kreis.GetPlankostenRng(plankosten), 1);
    EXPECT_THAT((std::vector{gesamt, plankosten}), ElementsAre(900, 4000));
    // Number and name differ between unit and model, so the comparison starts at the first <Typ>
    // and leaves out what stands before it.
    const auto ohneKopf = [](const PtString& text) { return text.Mid(text.Find("<Typ>")); };
    EXPECT_EQ(ohneKopf(Text(kreis)), ohneKopf(Text(*modell)));
}

TEST_F(Modelldateien, AreTakenWithoutWhatTheyRestOnAndSaySo) {
    const std::pair<const char*, const char*> stellen[] = {
        {"<Verteilungsstamm/>",
         "<Verteilungsstamm><Verteilung><Typ>FIBU</Typ><KontoLohnart>4000</KontoLohnart>"
         "<Bezugszeile>4711</Bezugszeile></Verteilung></Verteilungsstamm>"},
        {"<Name>Löhne</Name>", "<Name>Löhne</Name><Prozentplanung>4711</Prozentplanung>"},
    };
    // Each pass starts from the untouched sample, and the second replaces the model of the first.
    // The result tells of the missing reference, yet the model is there with both its lines, 4000
    // and 5000.
    for (const auto& [ganz, ohne] : stellen) {
        Schreibe("hand.xml", Mit(gartenbau, ganz, ohne));
        EXPECT_EQ(Importiere({0, {}, "hand.xml"}), TKostschemaImport::BezugFehlt) << ohne;
        ASSERT_TRUE(Modell(7));
        EXPECT_EQ(Modell(7)->GetZeilenVerwaltung()->GetNum(), 2);
    }
}

TEST_F(Modelldateien, AreListedInTheirFolder) {
    // Exported with 12 first, so the order 7, 12 expected below can't come from the order of
    // writing. Nor can it come from sorting as text, which would put "12" before "7".
    for (const std::uint32_t nummer : {12u, 7u}) {
        const Ref<TModellKostKreis> modell = NeuesModell(host, nummer);
        (void)modell->SetName("Modell " + PtString(nummer));
        ASSERT_EQ(TKostschemaExport(*modell).ExportSchema(Ordner()), 0);
    }
    // Reads the list from the folder again at each call, so it shows what the last export left
    // there.
    const auto gelistet = [&] {
        std::vector<PtString> texte;
        for (const Kopf& kopf : Verzeichnis())
            texte.push_back(PtString(kopf.nummer) + " " + kopf.name + " " + kopf.dateiName);
        return texte;
    };
    EXPECT_THAT(gelistet(), ElementsAre("7 Modell 7 Modell7.xml", "12 Modell 12 Modell12.xml"));
    const Ref<TModellKostKreis> modell = Modell(7);
    (void)modell->SetName("Neu");
    // Exporting number 7 again must replace its entry and not add a second one.
    ASSERT_EQ(TKostschemaExport(*modell).ExportSchema(Ordner()), 0);
    EXPECT_THAT(gelistet(), ElementsAre("7 Neu Modell7.xml", "12 Modell 12 Modell12.xml"));

    // What can't be read is not written over.
    const PtString verzeichnis = Datei("Modellimport.xml"), datei = Datei("Modell7.xml");
    // Two kinds of damage: a list cut off in the middle, and one that is whole but has lost the
    // number of an entry, as Mit renames the first "Nr=".
    for (const PtString& schaden :
         {verzeichnis.Left(verzeichnis.Length() / 2), Mit(verzeichnis, "Nr=", "Nummer=")}) {
        Schreibe("Modellimport.xml", schaden);
        (void)modell->SetName("Noch neuer");
        EXPECT_NE(TKostschemaExport(*modell).ExportSchema(Ordner()), 0);
        EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("Modellimport.xml ist fehlerhaft."));
        EXPECT_EQ(Datei("Modellimport.xml"), schaden);
        // The model has a new name by now, so its file would differ had it been written. The
        // export therefore has to find the list unreadable before it writes the model.
        EXPECT_EQ(Datei("Modell7.xml"), datei);
    }
    std::vector<Kopf> liste;
    // Without its file name the entry for 12 is of no use. It is left out and the result says so,
    // while the entry for 7 is still listed.
    Schreibe("Modellimport.xml", Mit(verzeichnis, "<DateiName>Modell12.xml</DateiName>", ""));
    EXPECT_EQ(TKostschemaImport::ImportHeaderFile(Ordner(), liste), TKostschemaImport::EintragUnvollstaendig);
    EXPECT_EQ(liste.size(), 1u);
    // There is no such folder, which counts as an empty list and not as an error. The vector still
    // holds one entry from the call before, so this also shows that it is cleared.
    EXPECT_EQ(TKostschemaImport::ImportHeaderFile(Ordner() / "leer", liste), 0);
    EXPECT_THAT(liste, IsEmpty());
}

// Whatever is wrong with a file is said, and the model that is there stays as it was.
TEST_F(Modelldateien, AreRefusedAsAWhole) {
    Schreibe("gut.xml", gartenbau);
    ASSERT_EQ(Importiere({0, {}, "gut.xml"}), 0);
    // Taken after the good import; each refused file below is measured against this text.
    const PtString vorher = Text(*Modell(7)), gut = gartenbau;
    Schreibe("kurz.xml", gut.Left(gut.Length() / 2));
    Schreibe("leer.xml", "<Stammdatenmodelle/>");
    // Both tags are renamed, so the XML stays well-formed and what is wrong is just that the lines
    // are missing.
    Schreibe("ohnezeilen.xml", Mit(Mit(gut, "<Zeilenstamm>", "<Zeilen>"), "</Zeilenstamm>", "</Zeilen>"));
    // The third character is the letter O and not a zero, so this is no account number.
    Schreibe("falsch.xml", Mit(gut, "<Von>4000</Von>", "<Von>41O0</Von>"));
    // One more than the highest number a model may have, 999.
    Schreibe("tausend.xml", Mit(gut, "<Nr>7</Nr>", "<Nr>1000</Nr>"));
    ASSERT_EQ(TFileSystemTool::MakePath(Ordner() / "darin"), 0);
    // Each row has the entry to import, the expected result and a piece of the message. The last
    // two rows use the good file, but their entries say 8 instead of 7, or a shortened name, and
    // either is enough for result 6.
    const struct {
        Kopf eintrag;
        std::int32_t result;
        const char* meldung;
    } faelle[] = {
        {{0, {}, "fehlt.xml"}, -2, "fehlt.xml existiert nicht!"},
        {{0, {}, "../gut.xml"}, -2, "liegt nicht im Ordner"},
        {{0, {}, "/etc/passwd"}, -2, "/etc/passwd"},
        {{0, {}, "kurz.xml"}, -3, "beinhaltet kein zulässiges Stammdatenmodell"},
        {{0, {}, "leer.xml"}, -4, "wurde kein Stammdatenmodell gefunden!"},
        {{0, {}, "ohnezeilen.xml"}, 8, "Die XML-Datei wurde manuell verändert."},
        {{0, {}, "falsch.xml"}, 5, "Die XML-Datei ist fehlerhaft."},
        {{0, {}, "tausend.xml"}, 7, "zwischen 1 und 999"},
        {{8, "Garten & \"Landschaft\"", "gut.xml"}, 6, "stimmt nicht mit den Angaben"},
        {{7, "Garten", "gut.xml"}, 6, "stimmt nicht mit den Angaben"},
    };
    // The newest message has to be the one for this row. After each refusal the model's text must
    // be as before and there must still be one model, so nothing may be stored before the whole
    // file has been checked.
    for (const auto& [eintrag, result, meldung] : faelle) {
        SCOPED_TRACE(eintrag.dateiName);
        EXPECT_EQ(Importiere(eintrag), result);
        EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr(meldung));
        EXPECT_EQ(Text(*Modell(7)), vorher);
        EXPECT_EQ(suche->GetNum(), 1);
    }
    // The file is good, but number 7 is taken and replacing is not allowed.
    EXPECT_EQ(Importiere({0, {}, "gut.xml"}, false), TKostschemaImport::NummerVergeben);
    EXPECT_EQ(TKostschemaImport().ImportSchema(Ordner(), {0, {}, "gut.xml"}), TKostschemaImport::OhneSuche);
}

// A file says nothing of settings that are as in any new model.
TEST_F(Modelldateien, LeaveNoSettingOfTheModelBefore) {
    Schreibe("neu.xml", R"(<Stammdatenmodelle><Modell><ModellDaten><Nr>7</Nr><Name>Neu</Name></ModellDaten>
        <Kostenstellenstamm/><Zeilenstamm/><Verteilungsstamm/><Auswertungsstamm/></Modell></Stammdatenmodelle>)");
    // Has settings that neu.xml doesn't mention, which would show if they stayed behind.
    Schreibe("alt.xml", Mit(gartenbau, "<Kontenrahmen>",
                            "<Kommune>1</Kommune><AdHocAuswertung>x"
                            "</AdHocAuswertung><Kontenrahmen>"));
    ASSERT_EQ(Importiere({0, {}, "neu.xml"}), 0);
    const PtString neu = Text(*Modell(7));
    ASSERT_EQ(Importiere({0, {}, "alt.xml"}), 0);
    // Makes sure that the second file did leave its mark; otherwise the comparison at the end
    // would prove nothing.
    EXPECT_TRUE(Modell(7)->IsKommune());
    ASSERT_EQ(Importiere({0, {}, "neu.xml"}), 0);
    // An import that wrote just what the file mentions would leave Kommune set here.
    EXPECT_EQ(Text(*Modell(7)), neu);
}

TEST_F(Modelldateien, TellWhatTheModelHasNoMore) {
    Schreibe("m.xml", gartenbau);
    ASSERT_EQ(Importiere({0, {}, "m.xml"}), 0);
    // To the import this is no renumbering: 5000 is gone and 5100 is new. No unit shares the
    // model, so the old line is dropped with a warning, and 4000 and 5100 make the two lines
    // counted below.
    Schreibe("m.xml", Mit(gartenbau, "<Nr>5000</Nr>", "<Nr>5100</Nr>"));
    ASSERT_EQ(Importiere({0, {}, "m.xml"}), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                Contains("Die Zeile 5000, Übriges gibt es im Modell nicht mehr."));
    EXPECT_EQ(Modell(7)->GetZeilenVerwaltung()->Alle().size(), 2u);
}

// Units that share a model go on with the new one, with the rights that users have there, and with all that
// they may have values on.
TEST_F(Modelldateien, TakeThePlaceOfAModel) {
    Schreibe("m.xml", gartenbau);
    ASSERT_EQ(Importiere({0, {}, "m.xml"}), 0);
    TKostKreis& kreis = host.Kreis();
    // From here on a unit shares the model, which is why lines and cost centres missing from the
    // next file have to stay.
    Folge(kreis, *Modell(7));
    Ref<TKostStelle> stelle;
    ASSERT_EQ(kreis.GetStelle(stelle.Out(), 100), 0);
    // This right hangs on cost centre 100, which the next file renames. It survives if the cost
    // centre is updated in place, and would be lost with one that is deleted and made anew.
    ASSERT_EQ(stelle->SetAllowedUsers({"Berta"}), 0);

    // Cost centre 100 gets another name, while 4000 and 110 are given new numbers and so count as
    // missing, with 4100 and 120 as new ones.
    Schreibe("m.xml",
             Mit(Mit(Mit(gartenbau, "Gärtnerei; Süd", "Gärtnerei"), "<Nr>4000</Nr>", "<Nr>4100</Nr>"),
                 "<Nr>110</Nr>", "<Nr>120</Nr>"));
    ASSERT_EQ(Importiere({0, {}, "m.xml"}), 0);
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        IsSupersetOf(
            {"Die Kostenstelle 110, Büro fehlt in der Datei und bleibt, denn das Modell wird geteilt.",
             "Die Zeile 4000, Löhne fehlt in der Datei und bleibt, denn das Modell wird geteilt."}));
    ASSERT_EQ(kreis.GetStelle(stelle.Out(), 110), 0);
    EXPECT_EQ(stelle->GetVerantwortlicher(), "Jens");
    ASSERT_EQ(kreis.GetStelle(stelle.Out(), 100), 0);
    EXPECT_EQ(stelle->GetBezeichnung(-1), "Gärtnerei");
    EXPECT_TRUE(stelle->ExistUserRight());
    EXPECT_EQ(host.Sql("SELECT 1"), "1");

    host.Restart();
    // Counted after a restart: 4000 was kept, 4100 came in and 5000 was in both files, which makes
    // three.
    EXPECT_EQ(host.Kreis().GetZeilenVerwaltung()->Alle().size(), 3u);
}

// Nobody knows whether he shares it.
TEST_F(Modelldateien, KeepWhatAClientMayHaveWhoCannotBeRead) {
    Schreibe("m.xml", gartenbau);
    ASSERT_EQ(Importiere({0, {}, "m.xml"}), 0);
    // The path has to be fetched while the host is open, as the client's file is removed after it
    // has been closed.
    const std::string datei = host.AddMandant(20, "Kunde")->GetBase().File().Native();
    host.Close();
    std::filesystem::remove(datei);
    host.Reopen();
    // The old search was made from the host as it was before closing, so it has to be replaced
    // before the next import.
    suche = MakeRef<TModellSuche>(host.Kanzlei());
    Schreibe("m.xml", Mit(Mit(gartenbau, "Gärtnerei; Süd", "Gärtnerei"), "<Nr>4000</Nr>", "<Nr>4100</Nr>"));
    ASSERT_EQ(Importiere({0, {}, "m.xml"}), 0);
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        Contains("Die Zeile 4000, Löhne fehlt in der Datei und bleibt, denn das Modell wird geteilt."));
}

// What says how stored values are read stays as it is while units may have some, and the rest is replaced.
TEST_F(Modelldateien, DontChangeHowValuesOfUnitsAreRead) {
    const PtString vorher =
        Mit(Mit(gartenbau, unbekannt, ""), "<Textzeile>",
            "<Kostenartenzeile><Nr>4200</Nr><Name>Material</Name></Kostenartenzeile>"
            "<Kostenartenzeile><Nr>4300</Nr><Name>Miete</Name></Kostenartenzeile><Textzeile>");
    Schreibe("m.xml", vorher);
    ASSERT_EQ(Importiere({0, {}, "m.xml"}), 0);
    Folge(host.Kreis(), *Modell(7));
    // Three changes touch how stored values are read: 4200 turns to planning in percent, 4300
    // becomes another kind of line, and cost centre 110 becomes a Bereich. The new name for 100,
    // added below, is harmless and must go through.
    PtString nachher =
        Mit(vorher, "<Name>Material</Name>", "<Name>Neu</Name><Prozentplanung>4000</Prozentplanung>");
    nachher = Mit(nachher, "<Kostenartenzeile><Nr>4300</Nr><Name>Miete</Name></Kostenartenzeile>",
                  "<Statistikzeile><Nr>4300</Nr><Name>Pacht</Name></Statistikzeile>");
    nachher = Mit(
        nachher,
        "<Kostenstelle><Nr>110</Nr><Name>Büro</Name><Verantwortlicher>Jens</Verantwortlicher></Kostenstelle>",
        "<Bereich><Nr>110</Nr><Name>Alle</Name></Bereich>");
    Schreibe("m.xml", Mit(nachher, "Gärtnerei; Süd", "Gärtnerei"));
    // The import goes through for the rest, and the result says that some things were left as they
    // were.
    EXPECT_EQ(Importiere({0, {}, "m.xml"}), TKostschemaImport::NichtAlles);
    constexpr const char* const geteilt = " ist in der Datei anders), denn das Modell wird geteilt.";
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        ElementsAre(
            PtString("Die Kostenstelle 110, Büro bleibt, wie sie ist (\"Kostenstelle oder Bereich\"") +
                geteilt,
            PtString("Die Zeile 4200, Material bleibt, wie sie ist (\"Planung in Prozent\"") + geteilt,
            PtString("Die Zeile 4300, Miete bleibt, wie sie ist (\"Art der Zeile\"") + geteilt));
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 110), 0);
    EXPECT_FALSE(stelle->IsBereich());
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 100), 0);
    EXPECT_EQ(stelle->GetBezeichnung(-1), "Gärtnerei");
    Ref<TKostZeile> zeile;
    ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), 4300), 0);
    EXPECT_TRUE(zeile->IsKostenart());
    ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), 4200), 0);
    EXPECT_FALSE(zeile.As<TKostArt>()->IsProzPlanung());
    // The file also has a new name for 4200. The line is kept as a whole, so not even that is
    // taken over.
    EXPECT_EQ(zeile->GetBezeichnung(-1), "Material");

    // A number that can't be read must stop the import, and the log has to quote the word so that
    // it can be found in the file.
    Schreibe("m.xml", Mit(vorher, "<Nr>4200</Nr>", "<Nr>viel</Nr>"));
    EXPECT_NE(Importiere({0, {}, "m.xml"}), 0);
    EXPECT_THAT(host.log.Texts(), Contains(testing::Property(&PtString::Utf8, HasSubstr("viel"))));
}

// ... as they would without the file: it has neither links of detail plans nor planning keys and preview
// lines.
TEST_F(Modelldateien, ChangeNothingWhereTheyAreReadStraightBack) {
    Schreibe("m.xml", Mit(gartenbau, unbekannt, ""));
    ASSERT_EQ(Importiere({0, {}, "m.xml"}), 0);
    // Adds a line straight to the model, since the file can't carry what is set on these. The cast
    // to a reference throws if the new line were of another class, so a wrong kind can't pass
    // unnoticed.
    const auto lege = [&](std::int32_t nummer, const std::function<void(TKostArt&)>& fuelle) {
        EXPECT_EQ(Modell(7)->GetZeilenVerwaltung()->CreateZeile(static_cast<std::uint32_t>(nummer),
                                                                TKostZeile::Kostenart,
                                                                [&](TKostZeile& neue) {
                                                                    fuelle(dynamic_cast<TKostArt&>(neue));
                                                                    return Status();
                                                                }),
                  0);
    };
    constexpr std::int32_t umsatz = 0, projekte = 6;
    // The links of detail plans go both ways: 8000 names 8100 as its detail line, and 8100 names
    // 8000 as its base. The pair 8200 and 8300 does the same with the other kind.
    lege(8000, [](TKostArt& art) { (void)art.SetPlanInfo(TKostArt::Detailplan, 0, umsatz, 8100); });
    lege(8100, [](TKostArt& art) { (void)art.SetPlanInfo(TKostArt::Detailplan, 8000, umsatz, 0); });
    lege(8200, [](TKostArt& art) { (void)art.SetPlanInfo(TKostArt::Detailplan, 0, projekte, 8300); });
    lege(8300, [](TKostArt& art) { (void)art.SetPlanInfo(TKostArt::Detailplan, 8200, projekte, 0); });
    lege(8400, [](TKostArt& art) {
        (void)art.SetBaseLineDep(TKostArt::Prozentual, 8000, nullptr);
        (void)art.SetBankId(3);
    });
    lege(8500, [](TKostArt& art) { art.SetStatZeileSaison(205); });
    Ref<TObject> posten;
    ASSERT_EQ(TKostLiqZeilen(*Modell(7), TKostLiqSonst::Finanzposten).CreateLiqZeile(posten.Out(), "Kaution"),
              0);

    // Reads the stored line records and not the model's objects, with the values that the file
    // doesn't carry. They are sorted, so the order in which the set hands them out doesn't matter.
    const auto zeilen = [&] {
        std::vector<PtString> alle;
        for (const Ref<KostZeile>& zeile : PtAllSet<KostZeile>(host.Kanzlei())) {
            const auto* const art = RecordAs<Kostenart>(zeile.Get());
            alle.push_back(PtString(zeile->m_ulNummer) + " " + zeile->m_strBezeichnung + " " +
                           zeile->m_ulType + " " + zeile->m_mapPropDataExt.Text(1) + " " + zeile->m_ulBankId +
                           " " + (art ? art->m_ulStatZeileSaison : 0));
        }
        std::ranges::sort(alle, {}, &PtString::Utf8);
        return alle;
    };
    const std::vector<PtString> vorher = zeilen();
    EXPECT_THAT(vorher, Contains("8100  0 Plan:3;BaseKoA:8000;Detail:0 0 0"));
    ASSERT_EQ(vorher.size(), 9u);
    ASSERT_EQ(TKostschemaExport(*Modell(7)).ExportSchema(Ordner()), 0);
    // The first pass imports while no unit shares the model, the second after two units have
    // joined it. Both ways through the import must leave the records alike.
    for (const bool geteilt : {false, true}) {
        for (const std::int32_t kreis : {0, 1})
            if (geteilt) Folge(host.Kreis(kreis), *Modell(7));
        EXPECT_EQ(Importiere(Verzeichnis().front()), 0);
        EXPECT_EQ(zeilen(), vorher);
    }
    // What the file can't express must not be reported as missing or different either.
    EXPECT_THAT(host.log.Texts(Severity::Warning), IsEmpty());
}
