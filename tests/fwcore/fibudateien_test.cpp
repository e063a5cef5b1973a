/*
 * Lets FibuDateien read files that the tests write into temporary folders: stamm.csv for years,
 * accounts and open items, one file named after the first month of each fiscal year for its
 * postings, and a folder of vouchers for each month. Data are read when they are asked for, so a
 * test writes first and asks then. A file that cannot be read yields nothing and leaves a message
 * in log.
 */
#include "cfgsvc/destinations.h"
#include "fwcore/fibudateien.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/logsink.h"
#include "utilbox/textfile.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class FibuDateienTest : public testing::Test {
protected:
    // Puts the file where FibuDateien looks for client 1001. The name may contain folders, as for
    // vouchers, so the path is made first. A failed ASSERT leaves only this method, and the test
    // goes on.
    void Write(const Path& name, const std::vector<PtString>& lines) {
        const Path file = CDestinationManager::Get(19) / 1001 / "fibu" / name;
        ASSERT_TRUE(TFileSystemTool::MakePath(file.Folder()).Ok());
        TextWriter writer;
        ASSERT_TRUE(writer.Open(file).Ok());
        for (const PtString& line : lines) writer.Line(line);
        ASSERT_TRUE(writer.Commit().Ok());
    }

    TemporaryFolders folders;
    LogRecorder log;
    FibuDateien dateien;
};

TEST_F(FibuDateienTest, ReadsWhatTheAccountingProgramWrites) {
    // The years are out of order on purpose, and the reader has to sort them. A year without a
    // currency gets Key(1), and empty fields at the end of a line do no harm.
    Write("stamm.csv", {"# Musterfirma", "Jahr;01.01.2024;31.12.2024", "Jahr;01.01.2023;31.12.2023;2;;",
                        "Kreis;1;0", "Kreis;3;1", "Stapel;01.01.2024;11", "Konto;4100;Löhne", "",
                        "Kennzahl;3;3001;Forderungen;kto[1400-1499]", "Grenze;3;3001;1;5;12,5;;",
                        "Posten;1400;119,00;05.03.2024;", "Posten;1600;-50;05.03.2024;07.03.2024"});
    Write("2024-01.csv", {"Buchung;3;4100;1234,56;1200;05.03.2024;L-7;Lohn März;3", "Buchung;13;4100;-0,56",
                          "Kennzahl;3;3001;1;100;;300;;;;;;;;;;1300,5", "Bilanz;20;0;7"});

    const auto stamm = dateien.GetStammdaten(1001);
    ASSERT_TRUE(stamm);
    ASSERT_EQ(stamm->jahre.size(), 2u);
    EXPECT_EQ(stamm->jahre[0].beginn, PtDate(2023, 1, 1)) << "in order";
    EXPECT_EQ(stamm->jahre[0].waehrung, Key(2));
    EXPECT_EQ(stamm->jahre[1].waehrung, Key(1));
    EXPECT_THAT(stamm->jahre[1].offeneStapel, ElementsAre(11));
    // Circle n has bit n - 1: circles 1 and 3 give 0b101. Only circle 3 is marked with 1 in its
    // second field, hence 0b100.
    EXPECT_EQ(stamm->kreise, 0b101u);
    EXPECT_EQ(stamm->kostKreise, 0b100u);
    EXPECT_EQ(stamm->namen.at({2, 4100}), "Löhne");
    TIdentifikation forderungen;
    forderungen.SetKennzahl(3, 3001);
    EXPECT_EQ(stamm->formeln.at(forderungen), "kto[1400-1499]");
    EXPECT_EQ(stamm->grenzen.at(forderungen), (Rechnungswesen::Grenzen{true, 5, 12.5, 0}));
    ASSERT_EQ(stamm->posten.size(), 2u);
    EXPECT_TRUE(stamm->posten[0].zahlung.IsEmpty());
    EXPECT_EQ(stamm->posten[1].betrag, -50);

    const auto jahr = dateien.GetJahresdaten(1001, {2024, 1, 1});
    ASSERT_TRUE(jahr);
    ASSERT_EQ(jahr->buchungen.size(), 2u);
    const Rechnungswesen::Buchung& lohn = jahr->buchungen[0];
    EXPECT_EQ(lohn.periode, 3);
    EXPECT_EQ(lohn.betrag, 1234.56);
    EXPECT_EQ(lohn.gegenkonto, KontoNummer(1200));
    EXPECT_EQ(lohn.text, "Lohn März");
    EXPECT_EQ(lohn.kreis, 3);
    // The second posting names no circle and falls into circle 1. Its period 13 is valid too,
    // while 16 is refused in the next test.
    EXPECT_EQ(jahr->buchungen[1].kreis, 1);
    ASSERT_EQ(jahr->reihen.size(), 2u);
    EXPECT_EQ(jahr->reihen[0].art, AddWertart::Plan);
    // Values are counted from the field after the 1 that stands for Plan. An empty field leaves
    // its period out instead of giving zero, so only 1, 3 and 13 appear.
    EXPECT_EQ(jahr->reihen[0].werte, (std::map<std::int32_t, double>{{1, 100}, {3, 300}, {13, 1300.5}}));

    // No file was written for 2023. That counts as a year without postings, not as an error, and
    // nothing is logged.
    const auto leer = dateien.GetJahresdaten(1001, {2023, 1, 1});
    ASSERT_TRUE(leer);
    EXPECT_TRUE(leer->buchungen.empty());
    EXPECT_THAT(log.Texts(), ElementsAre());
}

TEST_F(FibuDateienTest, ALineThatCannotBeReadSpoilsTheWholeFile) {
    for (const char* line :
         {"Buchung;3;4100;1.234,56", "Buchung;3;4100;inf", "Buchung;3;4100", "Buchung;16;4100;1",
          "Buchung;3;;1", "Buchung;3;4100;1;;31.x.2024", "Buchung;3;4100;1;;;;;32", "Notiz;3",
          "Konto;4100;Löhne", "Bilanz;20;0;sieben"}) {
        SCOPED_TRACE(line);
        Write("2024-01.csv", {"Buchung;1;4100;1", line});
        EXPECT_FALSE(dateien.GetJahresdaten(1001, {2024, 1, 1}));
        EXPECT_THAT(log.Texts().back().Utf8(), HasSubstr("2024-01.csv, Zeile 2"));
    }
    // Here a year lacks its end, is too long or ends before it begins, and a batch belongs to no
    // year in the file.
    for (const char* line : {"Jahr;01.01.2024", "Jahr;01.01.2024;31.12.2025", "Jahr;01.01.2024;31.12.2023",
                             "Stapel;01.01.2020;3", "Kreis;0;1", "Kreis;1", "Grenze;3;3001",
                             "Grenze;3;3001;2", "Buchung;3;4100;1"}) {
        SCOPED_TRACE(line);
        Write("stamm.csv", {"Konto;4100;Löhne", line});
        EXPECT_FALSE(dateien.GetStammdaten(1001));
        EXPECT_THAT(log.Texts().back().Utf8(), HasSubstr("stamm.csv, Zeile 2"));
    }
}

TEST_F(FibuDateienTest, NoticesThatAFileHasChanged) {
    EXPECT_FALSE(dateien.GetStammdaten(1001));
    Write("stamm.csv", {"Konto;4100;Löhne"});
    const auto first = dateien.GetStammdaten(1001);
    ASSERT_TRUE(first);
    // Compares the pointers, so the same object must come back as long as the file is unchanged.
    EXPECT_EQ(dateien.GetStammdaten(1001), first) << "read once";
    Write("stamm.csv", {"Konto;4100;Lohn"});
    EXPECT_EQ(dateien.GetStammdaten(1001)->namen.at({2, 4100}), "Lohn");
    // A changed file is read into a new object, so the one already handed out stays as it was.
    EXPECT_EQ(first->namen.at({2, 4100}), "Löhne") << "who holds the old data keeps them";
}

TEST_F(FibuDateienTest, HandsOutTheOriginalOfAVoucher) {
    Write("belege/2024-03/7-815.pdf", {"Rechnung"});
    const Path ziel = CDestinationManager::Get(19) / "beleg.pdf";
    // Without a target the call only tells whether the original exists and copies nothing.
    EXPECT_TRUE(dateien.GetOriginal(1001, {2024, 3, 5}, "7-815", {}).Ok());
    // The month of the date chooses the folder, so the same number is not found in April.
    EXPECT_EQ(dateien.GetOriginal(1001, {2024, 4, 5}, "7-815", ziel), Status::NotFound);
    Write("andere.pdf", {"keine Rechnung"});
    // From belege/2024-03 this number would lead to the andere.pdf just written, so the file
    // exists and it is the number that must be refused.
    EXPECT_EQ(dateien.GetOriginal(1001, {2024, 3, 5}, "../../andere", {}), Status::NotFound);
    EXPECT_FALSE(TFileSystemTool::ExistFile(ziel));
    EXPECT_TRUE(dateien.GetOriginal(1001, {2024, 3, 5}, "7-815", ziel).Ok());
    EXPECT_TRUE(TFileSystemTool::ExistFile(ziel));
}

} // namespace
