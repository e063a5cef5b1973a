// Reports as Excel workbooks: what is sent, what the workbook holds, and what its file is called.
#include "betrieb.h"
#include "fwcore/excelworkbook.h"
#include "reports/kostenartenuebersicht.h"
#include "reports/kostenstellenliste.h"
#include "utilbox/filesystemtool.h"
#include "workbook.h"

using testing::ElementsAre;
using testing::HasSubstr;

// Gives each test a temporary folder and a small cost centre list for March 2024. Exports go
// either to the fixed path ziel or to a name that the report chooses through Datei.
class Mappe : public Betrieb {
protected:
    Ref<TKoLiReportDescr> Liste(const char* stellen = "10,20") {
        const auto auswertung = Auswertung(
            "100,200", stellen, Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtIstAbweichung, 0)}));
        auto bericht = MakeRef<TKoLiReportDescr>(host.Kreis(), auswertung.Get(), maerz, 0);
        EXPECT_EQ(bericht->Init(), 0);
        return bericht;
    }
    // Its name in the folder of exports.
    PtString Datei(TKostFlexReportDescr& bericht, const PtString& zusatz = {}) {
        // The argument works both ways: it goes in as the folder and comes back as the full path.
        // A file is created under that name, so a second call for the same report finds it taken.
        PtString datei = ordner.Folder().Text();
        EXPECT_EQ(bericht.GetExcelExportFile(datei, zusatz, 0, 0, false), 0);
        return datei;
    }

    static constexpr PtDate maerz{2024, 3, 31};
    const TemporaryFolder ordner;
    // Built from ordner, so it has to stay declared below it: members are initialised in the order
    // of declaration.
    const PtString ziel = (ordner.Folder() / "bericht.xlsx").Text();
};

TEST_F(Mappe, ExcelGetsTheReportCommandByCommand) {
    const auto bericht = Liste();
    ASSERT_EQ(bericht->DoExcelExport(0, ziel), 0);
    std::vector<std::string> befehle;
    for (const ExcelRecorder::Command& befehl : host.excel.commands) {
        std::string& zeile = befehle.emplace_back(befehl.name);
        for (const std::string& text : befehl.arguments) zeile += "|" + text;
    }
    const std::vector<std::string> erwartet = {
        "Initialize|" + ziel.Utf8() + "|0|0|0|de-DE",
        "SetTitles|Kostenstellenliste||",
        "SetHead|März 2024|1|10010|Muster GmbH",
        "SetAuswertungRange|7|4|2|2|14",
    };
    // The opening commands are compared word for word, the rows and cells in between are not. The
    // last command must be LoadAuswertung, and no conversation may remain open.
    EXPECT_EQ(std::vector(befehle.begin(), befehle.begin() + 4), erwartet);
    EXPECT_EQ(befehle.back(), "LoadAuswertung");
    EXPECT_TRUE(host.excel.open.empty());
}

TEST_F(Mappe, HoldsNumbersAndTextsWhateverNamesHold) {
    // Three names that a spreadsheet could misread: a formula, markup with quotes and a line
    // break, and a plain number. Each must arrive as text, with the line break turned into one
    // space.
    Benenne(Zeile(110, TKostZeile::Kostenart), "=1+1");
    Benenne(Zeile(120, TKostZeile::Kostenart), "<Lohn & \"Gehalt\">\r\n2024");
    Benenne(Zeile(130, TKostZeile::Kostenart), "4711");
    Setze(10, 110, {0, 0, -1234.5});
    const auto auswertung =
        Auswertung("100-130", "10", Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtIstAbweichung, 0)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), maerz, 0);
    bericht.SetMitCent(true);
    ASSERT_EQ(bericht.Init(), 0);
    // Has to exist before the export, whose file ReadSheet opens afterwards.
    const ExcelWorkbook excel;
    ASSERT_EQ(bericht.DoExcelExport(0, ziel), 0);
    // Quotes mark a text, bare values are numbers. So the row number 110 is a number, while the
    // name "4711" stays a text. A deviation can be either: 0.2 in row 100, but "***" in row 110.
    const Cells erwartet = {
        {"A1", "\"Kostenstellenliste\""},
        {"A2", "\"10010 Muster GmbH, KOST 1, März 2024\""},
        {"E4", "\"Ist\""},
        {"F4", "\"Ist-Abw\""},
        {"E5", "\"03.2024\""},
        {"F5", "\"03.2024\""},
        {"A6", "10"},
        {"B6", "\"Fertigung\""},
        {"C7", "100"},
        {"D7", "\"Umsatz\""},
        {"E7", "1200"},
        {"F7", "0.2"},
        {"C8", "110"},
        {"D8", "\"=1+1\""},
        {"E8", "-1234.5"},
        {"F8", "\"***\""},
        {"C9", "120"},
        {"D9", "\"<Lohn & \"Gehalt\"> 2024\""},
        {"E9", "0"},
        {"F9", "0"},
        {"C10", "130"},
        {"D10", "\"4711\""},
        {"E10", "0"},
        {"F10", "0"},
    };
    EXPECT_EQ(ReadSheet(ziel), erwartet);
}

TEST_F(Mappe, WhatFailsLeavesNoWorkbook) {
    const struct {
        const char* befehl;
        ExcelRecorder::Answer antwort;
        const char* meldung;
    } faelle[] = {
        {"Initialize", {Status::Done, 3}, nullptr},
        {"SetTitles", {Status::Done, 7}, "Verbindungsfehler 7 beim Übertragen des Titels."},
        {"AddZeile", {Status::Done, 7}, "Verbindungsfehler 7 beim Übertragen der Zeile mit dem Index 0."},
        {"SetWert", {Status::Failed}, "Interner Kommunikationsfehler."},
        {"LoadAuswertung", {Status::Done, 1, "Die Platte ist voll."}, "Die Platte ist voll."},
    };
    const auto bericht = Liste();
    for (const auto& fall : faelle) {
        host.excel.answers = {{fall.befehl, fall.antwort}};
        // Asked for anew in each round, because the failed export deletes the file that was
        // created to reserve the name.
        const PtString datei = Datei(*bericht);
        EXPECT_TRUE(TFileSystemTool::ExistFile(datei));
        const std::size_t vorher = host.log.Entries().size();
        EXPECT_EQ(bericht->DoExcelExport(0, datei), -2) << fall.befehl;
        EXPECT_FALSE(TFileSystemTool::ExistFile(datei)) << fall.befehl;
        ASSERT_EQ(host.log.Entries().size(), vorher + (fall.meldung ? 1 : 0));
        if (fall.meldung) {
            EXPECT_THAT(host.log.Entries().back().text.Utf8(), HasSubstr(fall.meldung));
        }
    }

    // Another one that lay there stays.
    ASSERT_EQ(TFileSystemTool::WriteBytes(ziel, {"alt", 3}), 0);
    EXPECT_EQ(bericht->DoExcelExport(0, ziel), -2);
    EXPECT_EQ(TFileSystemTool::FileSize(ziel), 3);
}

// Its template took the place of last month's workbook when the export began.
TEST_F(Mappe, TakesTheOldFilesPlaceOnlyWhenItIsComplete) {
    host.settings.Set("excel.ini", "DDE", "Delay", "1");
    const Path vorlagen = host.folders.Folder(14) / "Kost";
    ASSERT_EQ(TFileSystemTool::MakePath(vorlagen), 0);
    ASSERT_EQ(TFileSystemTool::WriteBytes(vorlagen / "VX_KAuswertung.xlsm", {"Makros", 6}), 0);
    const auto ohneSpalten = Auswertung("100", "10", nullptr);
    TKoLiReportDescr bericht(host.Kreis(), ohneSpalten.Get(), maerz, 0);
    // Without columns the report cannot be built, which makes every export below fail.
    EXPECT_NE(bericht.Init(), 0);
    const PtString datei = Datei(bericht);
    EXPECT_EQ(bericht.DoExcelExport(0, datei), -2);
    EXPECT_FALSE(TFileSystemTool::ExistFile(datei));

    ASSERT_EQ(TFileSystemTool::WriteBytes(datei, {"alt", 3}), 0);
    PtString ersetzte = ordner.Folder().Text();
    // The 1 allows an existing file to be replaced: the same name comes back, now with the 6 bytes
    // of the template instead of the old 3.
    ASSERT_EQ(bericht.GetExcelExportFile(ersetzte, "", 0, 1, false), 0);
    ASSERT_EQ(ersetzte, datei);
    EXPECT_EQ(TFileSystemTool::FileSize(datei), 6);
    EXPECT_EQ(bericht.DoExcelExport(0, datei), -2);
    // The failed export has to put the old content back, not just delete the template. The size
    // tells them apart.
    EXPECT_EQ(TFileSystemTool::FileSize(datei), 3);
    EXPECT_EQ(bericht.WriteFile(datei), Status::Failed);
    EXPECT_EQ(TFileSystemTool::FileSize(datei), 3);
}

TEST_F(Mappe, IsCalledAfterItsReport) {
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(5, auswertung.Out()), 0);
    Aendere(auswertung, [](TKostAuswertung& neu) { neu.SetBezeichnung("Ist/Plan: \"Werk\"\n*"); });
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), maerz, 0);
    // Characters that file names cannot hold are dropped and the line break becomes a space. With
    // the one before the date that makes two spaces.
    EXPECT_EQ(Path(Datei(bericht)).Name(), "IstPlan Werk  03.2024.xlsx");
    EXPECT_EQ(Path(Datei(bericht, "Bank")).Name(), "IstPlan Werk  Bank 03.2024.xlsx");
    PtString datei = ordner.Folder().Text();
    // The first call of Datei already created this file. Without leave to replace it the result is
    // 1 and the path is emptied.
    EXPECT_EQ(bericht.GetExcelExportFile(datei, "", 0, 0, false), 1);
    EXPECT_EQ(datei, "");

    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 10), 0);
    bericht.SetKostenstelle(stelle.Get());
    host.settings.Set("mirsamdi.ini", "Kost", "Export", ordner.Folder().Text());
    // With true the folder comes from the settings, followed by the client's number and "kost".
    // The chosen cost centre adds its number in brackets.
    EXPECT_EQ(bericht.GetExcelExportFile(datei, "", 0, 0, true), 0);
    EXPECT_EQ(datei, (ordner.Folder() / "10010/kost/IstPlan Werk  (10) 03.2024.xlsx").Text());

    // An installation with macros of its own.
    host.settings.Set("excel.ini", "DDE", "Delay", "1");
    EXPECT_EQ(bericht.GetExcelExportFile(datei, "", 1, 0, true), -2) << "no template";
    const Path vorlagen = host.folders.Folder(14) / "Kost";
    ASSERT_EQ(TFileSystemTool::MakePath(vorlagen), 0);
    ASSERT_EQ(TFileSystemTool::WriteBytes(vorlagen / "VX_KAuswertung.xlsm", {"Makros", 6}), 0);
    // With macros the name also begins with the kind of report and ends in xlsm, and the file
    // starts as a copy of the template, hence the 6 bytes.
    EXPECT_EQ(bericht.GetExcelExportFile(datei, "", 1, 0, true), 0);
    EXPECT_EQ(Path(datei).Name(), "Kostenstellenliste IstPlan Werk  (10) 03.2024.xlsm");
    EXPECT_EQ(TFileSystemTool::FileSize(datei), 6);
}
