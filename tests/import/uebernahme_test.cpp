// A client of another accounting program comes into an empty one, from a database like that program's.
#include "import/uebernahme.h"

#include "fwcore/sqlsource.h"
#include "postings/belege.h"
#include "reports/berichte.h"
#include "reports/betrieb.h"
#include "utilbox/failedread.h"
#include "utilbox/filesystemtool.h"

#include <optional>

using testing::Contains;
using testing::ElementsAre;

namespace {

// Client 4711 has a fiscal year, a short one and one from July to June. Two of his three units have postings.
constexpr const char* fremdprogramm = R"(
CREATE TABLE V_VELMORA_Applications_ReWe_Wirtschaftsjahre (
    WirtschaftsjahrId, ManNr INTEGER, Kanzlei INTEGER, ZeitraumVon, ZeitraumBis, KrKennzeichen);
INSERT INTO V_VELMORA_Applications_ReWe_Wirtschaftsjahre VALUES
    (33, 4711, 0, '2024-07-01', '2025-06-30', 2), (31, 4711, 0, '2023-01-01', '2023-12-31', 1),
    (32, 4711, 0, '2024-01-01 00:00:00', '2024-06-30 00:00:00', 1), (39, 4712, 0, '2025-07-01', '2026-06-30', 1);

CREATE TABLE tTempMandantenBrowser (dlNr INTEGER, dsKurzname, idPerson, dbKanzlei, diPapierkorb);
INSERT INTO tTempMandantenBrowser VALUES (4711, 'Gärtner', 5, 0, 0), (4712, 'anderer', 6, 0, 0),
    (4711, 'gelöscht', 7, 0, 1);
CREATE TABLE KOSTKKK (KKk_Id, KKk_Bez, Ps_Id INTEGER);
INSERT INTO KOSTKKK VALUES (70, 'Kostenstellen', 5), (80, 'Kostenträger', 5), (90, 'alt', 5), (91, 'fremd', 6);
CREATE TABLE KOSTKKS (KKk_Id INTEGER, KKs_Nr, KKs_Bez, KKs_Projekt, KKs_BisDatum);
INSERT INTO KOSTKKS VALUES
    (70, '000100', 'Gärtnerei "Süd"; groß', '', NULL), (70, '000123456789', 'Neun Stellen', '0', NULL),
    (70, '200', 'Neubau', '1', '2024-03-31'), (80, '0001000', 'Auftrag 1', NULL, NULL);

CREATE TABLE vzMandantenWJ (WJ_ID INTEGER, KKr_Id);
INSERT INTO vzMandantenWJ VALUES (33, 4), (31, 3);
CREATE TABLE Zeilenart (Za_Id, Za_Bezeichnung);
INSERT INTO Zeilenart VALUES (1, 'Konten'), (2, 'Zwischensumme'), (3, 'Überschrift');
CREATE TABLE Auswertungsposition (
    Ap_Id, Ap_Nr, Ap_Bezeichnung, Ap_Vorzeichen, Ap_Basis1_Id, Ap_Basis2_Id, Ap_SummenArt, Za_Id);
INSERT INTO Auswertungsposition VALUES
    (11, '50', 'Umsatzerlöse aus Lieferungen und Leistungen', '1', NULL, 0, 0, 1),
    (12, '90', 'Kosten', '0', 0, 0, 0, 3), (13, '100', 'Löhne & Gehälter', '0', 11, 0, 0, 1),
    (14, '200', 'Miete', '0', 99, 0, 0, 1), (15, '850', 'Summe Kosten', '0', 11, 0, 1, 2),
    (16, '300', 'anderer Rahmen', '0', 0, 0, 0, 1);
CREATE TABLE KOSTAFO (Ap_Id, Kr_Id INTEGER, Fo_Formel);
INSERT INTO KOSTAFO VALUES (11, 4, '8000-8999'), (13, 4, '4 100:4199,4250;'), (14, 4, '4200'), (16, 3, '1-9999');
CREATE TABLE AuswertungsZelle (Ap_Id, Ad_Id);
INSERT INTO AuswertungsZelle VALUES
    (11, 1), (12, 1), (13, 1), (14, 1), (15, 1), (11, 2), (13, 2), (15, 2), (16, 3);

CREATE TABLE V_VELMORA_Applications_ReWe_Kostbuchungen (
    WirtschaftsjahrId INTEGER, KostenkreisId INTEGER, Monat, KostenstelleNr, KostenartNr, Betrag, Haben, Belegdatum,
    BelegNr, Buchungstext, Zustand, Herkunft INTEGER, Buchungskreis);
INSERT INTO V_VELMORA_Applications_ReWe_Kostbuchungen VALUES
    (31, 70, 1, '100', 4110, 1234.56, 0, '2023-01-31', 'R 1', 'Löhne; "Süd"', 0, 55, 1),
    (31, 70, 12, '000123456789', 4250, 19.99, 0, '2023-12-05', '=7', 'Monitor 19"', 0, 55, 1),
    (31, 70, 13, '100', 4200, 800, 0, '2023-12-31', '', 'Abschluss', 0, 55, 1),
    (31, 70, 1, '100', 4110, 5000, 0, '2023-01-31', '', 'andere Herkunft', 0, 54, 1),
    (32, 70, 3, '000200', 4200, 100.1, 0, NULL, 'R 2', 'im letzten Monat', 0, 55, 1),
    (32, 70, 6, '000200', 4200, -0.1, 1, '2024-06-02', 'G 1', 'Gutschrift danach', 0, 55, 1),
    (33, 70, 1, '100', 8400, -9999.95, 1, '2024-07-15', 'A 1', '''Verkauf''', 0, 55, 1),
    (33, 70, 12, '100', 4110, 0.07, 0, '2025-06-30', 'A 2', 'Rest', 0, 55, 1),
    (33, 80, 2, '1000', 4110, 12.5, 0, '2024-08-31', 'A 3', 'Auftrag', 0, 55, 1);
)";

// Matches a text that contains this part, compared as UTF-8; together with Contains it looks for a
// message anywhere in the log.
auto Mit(const char* teil) {
    return testing::Property(&PtString::Utf8, testing::HasSubstr(teil));
}

// Fixture with a client that starts without fiscal years, rows, cost centres or active units, next
// to a foreign database that Fremd() rebuilds on demand. Tests choose units with Waehle(), run the
// import with Uebernimm() and compare the result with Bestand(), or with Summen(), which reads the
// foreign postings directly.
class Uebernahme : public Berichtstest {
protected:
    // The client itself gets no fiscal years, while the financial accounting knows three; the
    // import has to create the client's from these. Fremd() can run here because the members it
    // needs, the folder and the path, are initialised by now.
    Uebernahme()
        : Berichtstest(Wirtschaftsjahre{}) {
        host.fibu.stamm[10010].jahre = jahre;
        Fremd("");
    }

    // The other program's database, after somebody changed it.
    void Fremd(const std::string& aenderung) {
        // The reading connection is closed before its file is deleted, and it is opened again once
        // the new content is committed.
        quelle.reset();
        // On the first call there is no file yet; the deletion has to answer 0 for that as well.
        EXPECT_EQ(TFileSystemTool::DeleteFile(datenbank), 0);
        SqlConnection fremde;
        EXPECT_EQ(fremde.Open(datenbank.Native(), {}), 0);
        // Tables and change go into one transaction. The change may be one statement without a
        // final semicolon, such as "DROP TABLE KOSTKKS", or several separated by semicolons. Since
        // the whole script runs anew, changes of earlier calls do not add up.
        EXPECT_EQ(fremde.Script("BEGIN;" + (fremdprogramm + aenderung) + ";COMMIT"), 0);
        quelle.emplace(datenbank);
    }
    // Returns a new object on each call, so nothing is remembered in it. What Waehle() stores has
    // to reach a later Uebernimm() through the folder, which is the same one for the whole test.
    Ref<TUebSourceMandant> Mandant(TUebSourceType::Schritte schritte = {}) const {
        return MakeRef<TUebSourceMandant>(MakeRef<TUebSourceType>("Kelvo-Marintha", std::move(schritte)),
                                          4711, ordner.Folder());
    }
    std::vector<ControlUebernahmeKK> Kreise() {
        std::vector<ControlUebernahmeKK> kreise;
        EXPECT_EQ(TControlUebernahme(host.Project(), Mandant().Get()).GetKostkreise(kreise), 0);
        return kreise;
    }
    // The status is handed back instead of being checked, because some tests expect the choice to
    // be refused.
    Status Waehle(const std::vector<ControlUebernahmeKK>& kreise) {
        return TControlUebernahme(host.Project(), Mandant().Get()).SafeUebernahmeOpts(kreise);
    }
    // Without this choice the import asks for Modell743.xml and ends with NotFound. A failing
    // ASSERT_EQ leaves just this helper, and the calling test continues.
    void WaehleLeeresModell() {
        std::vector<ControlUebernahmeKK> kreise = Kreise();
        for (ControlUebernahmeKK& kreis : kreise) kreis.modell = ControlUebernahmeKK::Leer;
        ASSERT_EQ(Waehle(kreise), 0);
    }
    // Step names are entered under "Controlling". Without names the map stays empty, which is how
    // the tests ask for the whole import.
    Status Uebernimm(std::int32_t option = 0, const std::vector<PtString>& schritte = {}) {
        TUebParam param;
        TUebSourceType::Schritte alle;
        if (!schritte.empty()) alle["Controlling"] = schritte;
        return host.Project().DoUebernahme(Mandant(alle).Get(), param, option);
    }
    // Years, rows, cost centres and units that are in use.
    std::vector<std::size_t> Bestand() {
        // Rows and cost centres are counted in unit 0, years and active units in the whole
        // project. After a complete import this gives 3, 5, 4, 2; an untouched client gives four
        // zeros.
        TKostKreis& kreis = host.Kreis();
        return {static_cast<std::size_t>(host.Project().GetWJAnzahl()),
                kreis.GetZeilenVerwaltung()->Alle().size(), kreis.GetStellenVerwaltung()->Alle().size(),
                static_cast<std::size_t>(host.Project().GetActiveKostKreisCount())};
    }
    // What the other program's postings come to, by month.
    Monate Summen(std::int64_t jahr, std::uint32_t kst, const char* konten) {
        // Starts with twelve zeros and drops the zeros at the end, to have the same shape as the
        // months that Frage() returns. A posting in January alone gives one element, and a cost
        // centre without postings gives an empty list.
        Monate monate(12);
        // min(Monat, 12) books month 13 into month 12, and GROUP BY 1 adds both up in one row; as
        // two rows, the later would overwrite the earlier in merke. Adding 0 turns '000200' into
        // the number 200, so leading zeros do not matter. Postings of another origin, such as the
        // 5000 with Herkunft 54, are left out.
        const PtString sql =
            "SELECT min(Monat, 12), sum(Betrag) FROM V_VELMORA_Applications_ReWe_Kostbuchungen"
            " WHERE WirtschaftsjahrId = ? AND KostenstelleNr + 0 = ? AND KostenkreisId = 70"
            " AND Herkunft = 55 AND KostenartNr IN (" +
            PtString(konten) + ") GROUP BY 1";
        const auto merke = [&](const SqlSource::Zeile& zeile) {
            // Months count from 1, the vector from 0.
            monate[static_cast<std::size_t>(zeile[0].ToInt()) - 1] = zeile[1].ToDouble();
            return Status();
        };
        EXPECT_EQ(quelle->Read(sql, {jahr, kst}, merke), 0);
        while (!monate.empty() && monate.back() == 0) monate.pop_back();
        return monate;
    }

    // The same periods as the foreign years 31, 32 and 33; the middle one has six months.
    const std::vector<Rechnungswesen::Jahr> jahre{
        {{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 6, 30}}, {{2024, 7, 1}, {2025, 6, 30}}};
    const TemporaryFolder ordner;
    // Built from ordner, so it has to stay declared after it.
    const Path datenbank = ordner.Folder() / "fremd.db";
    // Optional, so that Fremd() can close the connection while it replaces the file.
    std::optional<SqliteSource> quelle;
    // With the files that are shipped.
    const InstalledFolders installation{Path(ZERNA_SOURCE) / "shipped", host.folders.Folder(19)};
    IniFiles einstellungen{host.folders.Folder(19)};
};

} // namespace

TEST_F(Uebernahme, BringsThePostingsOfAllFiscalYears) {
    WaehleLeeresModell();
    ASSERT_EQ(Uebernimm(), 0) << testing::PrintToString(host.log.Texts());
    // The four cost centres are 100, 200, 123456789 and the total 1000 that the import adds. The
    // five rows are those of evaluations 1 and 2; position 16 appears in evaluation 3 alone and is
    // missing. Of the three units, "alt" has no target.
    EXPECT_THAT(Bestand(), ElementsAre(3, 5, 4, 2));
    // One index drives both sides: 0 is year 2023 here and WirtschaftsjahrId 31 there. The year
    // from July 2024 to June 2025 is index 2 and is asked for as 2025, the year in which it ends.
    // The accounts repeat the formulas in KOSTAFO, for instance 4100 to 4199 and 4250 for row
    // 1000.
    for (const std::int32_t jahr : {0, 1, 2})
        for (const std::uint32_t kst : {100u, 200u, 123456789u})
            for (const auto& [zeile, konten] :
                 {std::pair{500u, "8400"}, {1000u, "4110, 4250"}, {2000u, "4200"}})
                EXPECT_EQ(Frage(zeile, kst, Wertart::Ist, PeriodeWert::Monat, 0, 0, 1, 2023 + jahr).monate,
                          Summen(31 + jahr, kst, konten))
                    << jahr << " " << kst << " " << zeile;

    Ref<TKostFlexReportDescr> bericht;
    const auto auswertung =
        Auswertung("500-8500", "100-1000,123456789", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    ASSERT_EQ(CreateBericht(host.Kreis(), Kostenstellenuebersicht, auswertung.Get(), {2023, 12, 31}, 0,
                            bericht.Out()),
              0);
    ASSERT_EQ(bericht->Init(), 0);
    // The report covers December alone: the 1234.56 of January do not appear, 19.99 is shown as
    // 20, and the 800 posted in month 13 count as December. GESAMT adds the centres up, 800 + 20 =
    // 820.
    EXPECT_THAT(Text(*bericht),
                ElementsAre("Kostenstellenübersicht", "Ist per 12.2023", " ; ;'100;'200;'1000;'123456789",
                            " ; ;Gärtner.;Neubau;GESAMT;Neun St.",
                            "500;Umsatzerlöse aus Lieferungen und Leistungen;0;0;0;0", " ;Kosten;;;;",
                            "1000;Löhne & Gehälter;0;0;20;20", "2000;Miete;800;0;800;0",
                            "8500;Summe Kosten;800;0;820;20"));

    // Texts are what they were, but for what ends a column.
    Ref<TKostBuchungsstapel> stapel;
    ASSERT_EQ(
        TKostBuchungsstapelWJ(*Wj(2023)).FindStapelWithName(stapel.Out(), "KEM Import FIBU-Import 01.2023"),
        0);
    // January 2023 has a single posting of origin 55, R 1, so the first voucher must be that one.
    const Ref<KostBeleg> beleg = *stapel->GetRecord().m_setKostBelege.begin();
    // The semicolon of the foreign text has become a comma, while its quotation marks are still
    // there.
    EXPECT_EQ(beleg->m_BuchungsText, "Löhne, \"Süd\"");
    EXPECT_EQ(beleg->m_BelegDatum, PtDate(2023, 1, 31));
}

TEST_F(Uebernahme, MakesRowsOfTheEvaluations) {
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateStandard(), 0);
    WaehleLeeresModell();
    // Two steps are enough here: the first converts the master data and the second brings them
    // into the client. Postings are not needed.
    ASSERT_EQ(Uebernimm(0, {"ConvertStammData", "Firmenimport"}), 0);
    const auto zeile = [&](std::int32_t nummer) {
        Ref<TKostZeile> gefunden;
        EXPECT_EQ(host.Kreis().GetZeile(gefunden.Out(), nummer), 0) << nummer;
        return gefunden;
    };
    // Foreign numbers are multiplied by ten here, so position 50 becomes row 500 and 850 becomes
    // 8500. Ap_Vorzeichen '1' turns into the reversed sign, and the kind "Überschrift" into a text
    // row.
    EXPECT_EQ(zeile(500)->GetBezeichnung(-1), "Umsatzerlöse aus Lieferungen und Leistungen");
    EXPECT_TRUE(zeile(500)->GetVorzUmkehr());
    EXPECT_TRUE(zeile(900)->IsText());
    // Ap_Basis1_Id refers to the id of a position, not to its number: 11 is the position numbered
    // 50 and therefore row 500. Row 2000 refers to 99, which does not exist, and gets 0.
    EXPECT_EQ(zeile(1000)->GetVerglZeileNr(), 500u);
    EXPECT_EQ(zeile(2000)->GetVerglZeileNr(), 0u) << "it was compared with what is in no evaluation";
    // Position 15 is a subtotal; it becomes a key figure that runs from its base, row 500, to row
    // 2000, the last one before it.
    EXPECT_EQ(zeile(8500).As<TKostKennZahl>()->GetRechenTree().ToString(), "Z[500].fv .. Z[2000].fv");

    Ref<TKostLayoutSchema> bab;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Zeilen).Get(1, bab.Out()), 0);
    EXPECT_EQ(bab->GetBezeichnung(), "BAB");
    // Evaluation 1 lists positions 11 to 15, hence five entries; the last one is the subtotal,
    // which is set in bold with a gap.
    EXPECT_EQ(bab->Eintraege().size(), 5u);
    EXPECT_EQ(bab->Eintraege().back().format, TKostLayoutSchema::Fett | TKostLayoutSchema::Abstand);

    Ref<TKostStelle> neubau, gesamt;
    ASSERT_EQ(host.Kreis().GetStelle(neubau.Out(), 200), 0);
    PtDate ab(0);
    // Cost centre 200 is marked as a project with the end date 2024-03-31. It carries its values
    // forward and counts as settled as of March 2024, which is stored as a month with day 0.
    EXPECT_TRUE(neubau->IsVortrag() && neubau->GetAbgerechnet(ab));
    EXPECT_EQ(ab, PtDate(2024, 3, 0));
    // Centre 1000 has no counterpart in KOSTKKS for this unit; it is the total that the import
    // creates by itself.
    ASSERT_EQ(host.Kreis().GetStelle(gesamt.Out(), 1000), 0);
    EXPECT_TRUE(gesamt->IsAutomatisch());
}

// Whatever fails, in whichever step.
TEST_F(Uebernahme, LeavesTheClientAsItWasWhenAStepFails) {
    // No choice has been stored yet, so the import wants the model file and stops where that is
    // missing.
    EXPECT_EQ(Uebernimm(), Status::NotFound);
    EXPECT_THAT(host.log.Texts(), Contains(Mit("Modell743.xml fehlt.")));
    WaehleLeeresModell();
    // Each case damages the foreign data in another place and names the step that has to stop as
    // well as part of its message. The last one moves G 1 to month 7 of year 32, which has just
    // six months.
    const struct {
        const char *schaden, *schritt, *meldung;
    } faelle[] = {
        {"DROP TABLE KOSTKKS", "ConvertStammData", "Die Kostenstellen des Fremdprogramms"},
        {"DROP TABLE KOSTAFO", "ConvertStammData", "Keine Standardauswertung"},
        {"DELETE FROM vzMandantenWJ WHERE WJ_ID = 33", "ConvertStammData", "Kein Kostenrechnungsrahmen"},
        {"DROP TABLE V_VELMORA_Applications_ReWe_Kostbuchungen", "BewegungsdatenConvert",
         "Die Buchungen des"},
        {"UPDATE V_VELMORA_Applications_ReWe_Kostbuchungen SET Monat = 7 WHERE BelegNr = 'G 1'",
         "BewegungsdatenConvert", "G 1, Gutschrift danach"},
    };
    for (const auto& [schaden, schritt, meldung] : faelle) {
        SCOPED_TRACE(schaden);
        // Rebuilds the database first, so each case has its own damage and no other.
        Fremd(schaden);
        EXPECT_LT(Uebernimm(), 0);
        EXPECT_THAT(host.log.Texts(), Contains(Mit(meldung)));
        EXPECT_THAT(host.log.Texts(), Contains(Mit(schritt)));
        EXPECT_THAT(host.log.Texts().back(), Mit("Der Mandant bleibt, wie er war."));
        // Holds also for the cases that fail in BewegungsdatenConvert, when the master data have
        // been converted already.
        EXPECT_THAT(Bestand(), ElementsAre(0, 0, 0, 0));
    }
    // Takes the last damage away, so that the lock below is the sole reason for the failure.
    Fremd("");
    {
        const auto anderer = host.OtherLogin();
        // The lock is on unit 1, so an import that had filled unit 0 before noticing it would show
        // up in Bestand(). It is released at the end of this block, together with the login.
        ASSERT_EQ(anderer->Lock(host.Kreis(1).GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_LT(Uebernimm(), 0);
        EXPECT_THAT(Bestand(), ElementsAre(0, 0, 0, 0));
    }
    // With no client left in the financial accounting, the failure comes as late as
    // BewegungsdatenImport, after the conversion steps.
    host.fibu.stamm.clear();
    EXPECT_LT(Uebernimm(), 0);
    EXPECT_THAT(host.log.Texts(), Contains(Mit("BewegungsdatenImport")));
    EXPECT_THAT(Bestand(), ElementsAre(0, 0, 0, 0));
    // Reads everything from the files again, which shows that no part of a failed import was
    // stored and merely hidden in memory.
    host.Restart();
    EXPECT_THAT(Bestand(), ElementsAre(0, 0, 0, 0));

    host.fibu.stamm[10010].jahre = jahre;
    // The same import succeeds once its cause of failure is gone, so the failed runs have left
    // nothing behind that blocks it.
    EXPECT_EQ(Uebernimm(), 0);
}

TEST_F(Uebernahme, NamesWhatItLeavesOut) {
    // A cost centre number has to consist of digits, at most nine of them: 123456789 is taken
    // over, while A1 and the ten digits of 1234567890 are not. Account 9000 is covered by no
    // formula in KOSTAFO, so posting R 1 finds no row.
    Fremd("INSERT INTO KOSTKKS VALUES (70, 'A1', 'Buchstabe', '', NULL), (70, '1234567890', 'zu lang', '', "
          "NULL);"
          "UPDATE V_VELMORA_Applications_ReWe_Kostbuchungen SET KostenartNr = 9000 WHERE BelegNr = 'R 1';");
    // Removes July 2024 to June 2025 from the financial accounting, which leaves the postings of
    // year 33 without a fiscal year.
    host.fibu.stamm[10010].jahre.pop_back();
    WaehleLeeresModell();
    // Leaving something out is not a failure that undoes the import: the rest is stored, and the
    // status says that it is incomplete.
    EXPECT_EQ(Uebernimm(), TControlUebernahme::Unvollstaendig);
    EXPECT_THAT(Bestand(), ElementsAre(2, 5, 4, 2));
    for (const char* meldung :
         {"Die Kostenstelle A1, Buchstabe kann nicht", "1234567890, zu lang",
          "Für Fibukonto 9000 wurde keine Zuordnung", "kein Wirtschaftsjahr für Buchungsdatum 07.2024"})
        EXPECT_THAT(host.log.Texts(), Contains(Mit(meldung)));
    // The other posting of the same cost centre and year, 800 of account 4200, has arrived
    // although R 1 was left out.
    EXPECT_EQ(Frage(2000, 100, Wertart::Ist, PeriodeWert::Monat, 0, 0, 1, 2023).monate,
              Summen(31, 100, "4200"));
}

TEST_F(Uebernahme, ReadsOnlyWhatItWrote) {
    WaehleLeeresModell();
    // Converts without importing anything.
    EXPECT_EQ(Uebernimm(0, {"ConvertStammData", "BewegungsdatenConvert"}), 0);
    // Runs the importing steps alone. An unknown step name is no error, and what the earlier run
    // converted is not picked up: afterwards there are three years, but no rows, cost centres or
    // units.
    EXPECT_EQ(Uebernimm(0, {"Firmenimport", "etwas anderes", "BewegungsdatenImport"}), 0);
    EXPECT_THAT(Bestand(), ElementsAre(3, 0, 0, 0));
}

TEST_F(Uebernahme, RemembersWhichUnitsAreChosen) {
    // Writes each unit as "source name target model", for example "80 Kostenträger 1 0". A target
    // of -1 means nowhere, and targets count from 0.
    const auto ziele = [&] {
        std::vector<PtString> texte;
        for (const ControlUebernahmeKK& kreis : Kreise())
            texte.push_back(PtString(kreis.quelle) + " " + kreis.name + " " + PtString(kreis.ziel) + " " +
                            PtString(std::int32_t{kreis.modell}));
        return texte;
    };
    // This is the proposal before anything is stored: units with postings get the next free
    // target, "alt" has none and gets -1. Unit 91 belongs to another person and is not listed.
    EXPECT_THAT(ziele(), ElementsAre("70 Kostenstellen 0 0", "80 Kostenträger 1 0", "90 alt -1 0"));
    std::vector<ControlUebernahmeKK> kreise = Kreise();
    kreise[0].ziel = ControlUebernahmeKK::Nirgends;
    // Unit 80 already has target 1, so this makes two sources for one target. The message counts
    // from 1 and therefore speaks of Kostkreis 2.
    kreise[2] = {90, "alt", 1, ControlUebernahmeKK::Leer};
    EXPECT_LT(Waehle(kreise), 0);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Der Kostkreis 2 kann nicht mehrfach importiert werden."));
    EXPECT_EQ(ziele().front(), "70 Kostenstellen 0 0") << "nothing was stored";
    // Frees target 1 for unit 90, after which the same choice is accepted.
    kreise[1].ziel = ControlUebernahmeKK::Nirgends;
    EXPECT_EQ(Waehle(kreise), 0);
    EXPECT_THAT(ziele(), ElementsAre("70 Kostenstellen -1 0", "80 Kostenträger -1 0", "90 alt 1 2"));

    // With option 1 the client stays untouched: Bestand() is still empty below, although this run
    // succeeds. The next run shows that a chosen unit which has vanished from the source is
    // noticed all the same.
    EXPECT_EQ(Uebernimm(1), 0);
    Fremd("DELETE FROM KOSTKKK WHERE KKk_Id = 90");
    EXPECT_EQ(Uebernimm(1), TControlUebernahme::KreisFehlt);
    EXPECT_THAT(Bestand(), ElementsAre(0, 0, 0, 0));

    // The client's own data have nothing to do with it.
    Fremd("DROP TABLE KOSTKKK;"
          "CREATE VIEW KOSTKKK AS SELECT abs(-9223372036854775807 - 1) AS KKk_Id, '' AS KKk_Bez, 5 AS Ps_Id");
    // abs() of the smallest 64-bit integer overflows in SQLite, so the query can be prepared but
    // fails while its rows are read. That must come back as an error and not as an empty list of
    // units.
    EXPECT_LT(TControlUebernahme(host.Project(), Mandant().Get()).GetKostkreise(kreise), 0);
    EXPECT_TRUE(FailedRead::All().empty());
    Fremd("");

    // A damaged file is no reason to propose something else.
    const Path datei = ordner.Folder() / "uebernahme4711.xml";
    // Cuts the stored choice off in the middle of a tag. Neither the import nor a new choice may
    // go on as if nothing had been stored.
    ASSERT_EQ(TFileSystemTool::WriteBytes(datei, PtBlob::FromText("<Ueber")), 0);
    EXPECT_LT(Uebernimm(1), 0);
    EXPECT_LT(Waehle(kreise), 0);
}

// The firm's own clients are in other tables.
TEST_F(Uebernahme, FindsClientsOfTheFirm) {
    // Three persons have number 4711. Person 4 is dropped because the file is in the bin, which
    // leaves 6 and 7; the first of them is taken with a warning. Year 31 gets Kanzlei -1 to belong
    // to a client of the firm.
    Fremd(
        "CREATE TABLE Person_v4 (Ps_Nr INTEGER, Ps_KurzName, Ps_Id);"
        "CREATE TABLE Akten (Ps_Id, AVN_Id, Akt_Papierkorb, flIDMit);"
        "CREATE TABLE Aktenvorlagen_Namen (AVN_Id, AVN_Aktentyp);"
        "INSERT INTO Person_v4 VALUES (4711, 'gelöscht', 4), (4711, 'Gärtner', 6), (4711, 'zweiter', 7);"
        "INSERT INTO Aktenvorlagen_Namen VALUES (1, 2), (2, 3);"
        "INSERT INTO Akten VALUES (4, 1, 1, NULL), (5, 2, 0, NULL), (6, 1, 0, NULL), (7, 1, 0, NULL);"
        "UPDATE V_VELMORA_Applications_ReWe_Wirtschaftsjahre SET Kanzlei = -1 WHERE WirtschaftsjahrId = 31");
    // Number and folder are the same as in Mandant(); the name of the source type is what leads to
    // the other tables.
    const auto type = MakeRef<TUebSourceType>("Kelvo-Marintha (Kanzleimandanten)");
    const auto mandant = MakeRef<TUebSourceMandant>(type, 4711, ordner.Folder());
    TControlUebernahme uebernahme(host.Project(), mandant.Get());
    std::vector<ControlUebernahmeKK> kreise;
    EXPECT_EQ(uebernahme.GetKostkreise(kreise), 0);
    ASSERT_EQ(kreise.size(), 1u);
    // The only unit of person 6; those of person 5 must not appear.
    EXPECT_EQ(kreise[0].name, "fremd");
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("Mandantennummer 4711 nicht eindeutig. Verwende erstes Vorkommen!"));
    std::uint32_t rahmen = 0;
    EXPECT_EQ(uebernahme.Kontenrahmen(rahmen), 0);
    // The chart of accounts comes from year 31, the one year marked with Kanzlei -1, whose entry
    // in vzMandantenWJ is 3.
    EXPECT_EQ(rahmen, 3u);
}

TEST_F(Uebernahme, TakesOnlyAccountsThatAFormulaNames) {
    // Accounts are expected as "from-to" pairs, and a null pointer stands for a formula that is
    // refused. Semicolon and comma both separate, empty parts are skipped, and a single account
    // becomes a range of its own. One bad part spoils the whole formula: "5000;4000-" does not
    // even keep 5000.
    const struct {
        const char *formel, *konten;
    } faelle[] = {
        {"4000-4999;5000", "4000-4999 5000-5000 "},
        {";5000,", "5000-5000 "},
        {"4000-4999-5999", nullptr},
        {"5000;4000-", nullptr},
        {"4999-4000", nullptr},
        {"400x", nullptr},
    };
    for (const auto& [formel, konten] : faelle) {
        SCOPED_TRACE(formel);
        // Position 14 is the rent, whose accounts are examined. The number 1200 has four digits,
        // and with such a number among the positions none is multiplied by ten.
        Fremd("UPDATE KOSTAFO SET Fo_Formel = '" + std::string(formel) + "' WHERE Ap_Id = 14;" +
              "UPDATE Auswertungsposition SET Ap_Nr = '1200' WHERE Ap_Id = 15;");
        // The log grows over all cases, so the messages of this one are counted from here.
        const std::size_t vorher = host.log.Texts().size();
        QZXMLItem zeilen("Zeilenstamm"), auswertungen("Auswertungsstamm");
        ASSERT_EQ(
            TControlUebernahme(host.Project(), Mandant().Get()).UebernahmeZeilen(zeilen, auswertungen, {}),
            0);
        // Sorted by number the positions are 50, 90, 100, 200 and 1200, which puts the rent at
        // index 3.
        const QZXMLItem& miete = *zeilen.Items()[3];
        EXPECT_EQ(miete.Get("Nr"), "200") << "long numbers stay";
        PtString text;
        for (const QZXMLItem* const konto : miete.QuerySubItem("Konto"))
            text += konto->Get("Von") + "-" + konto->Get("Bis") + " ";
        EXPECT_EQ(text, konten ? konten : "");
        // A refused formula leaves exactly one message, an accepted one none.
        EXPECT_EQ(host.log.Texts().size(), vorher + (konten ? 0 : 1));
    }
}
