/*
 * Checks what TFibuProject answers about fiscal years, accounts, open batches, payments and
 * vouchers. The books do not come from files: the tests fill host.fibu, and the project that the
 * fixture fetches from the manager reads from there. What a test changes in stamm therefore shows
 * in the answers that follow.
 */
#include "corestore/sharedrecords.h"
#include "fwcore/fibuproject.h"
#include "testing/testhost.h"
#include "utilbox/filesystemtool.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class FibuProject : public testing::Test {
protected:
    FibuProject() {
        // Position 0 is 2023 and position 1 is 2024. Only 2024 has open batches, with 11 in the
        // list twice.
        stamm.jahre = {{{2023, 1, 1}, {2023, 12, 31}},
                       {{2024, 1, 1}, {2024, 12, 31}, Key(1), {1, 11, 11, 13}}};
        stamm.namen = {{{2, 1200}, "Bank"}};
        EXPECT_TRUE(host.Manager().GetFibuProject(fibu.Out()).Ok());
    }

    TestHost host;
    // Refers to the entry inside host, so host must be declared before it.
    Rechnungswesen::Stammdaten& stamm = host.fibu.stamm[10010];
    Ref<TFibuProject> fibu;
};

TEST_F(FibuProject, KnowsFiscalYearsAccountsAndOpenBatches) {
    EXPECT_TRUE(fibu->SetWJ({2024, 1, 1}).Ok());
    // SetWJ wants the exact first day of a year, whereas FindWJ takes a day within it, up to the
    // last.
    EXPECT_EQ(fibu->SetWJ({2024, 2, 1}), Status::NotFound);

    std::int32_t position = -1;
    EXPECT_TRUE(fibu->FindWJ({2024, 12, 31}, position).Ok());
    EXPECT_EQ(position, 1);
    EXPECT_EQ(fibu->FindWJ({2025, 1, 1}, position), Status::NotFound);
    PtDate beginn{0}, ende{0};
    EXPECT_TRUE(fibu->GetWJ(0, beginn, ende).Ok());
    EXPECT_EQ(ende, PtDate(2023, 12, 31));
    EXPECT_EQ(fibu->GetWJ(2, beginn, ende), Status::EndOfSet);

    // A day after the last year gives the last year there is: 2031 yields position 1.
    for (const auto& [heute, jahr] : {std::pair{PtDate(2023, 5, 1), 0}, {PtDate(2031, 1, 1), 1}}) {
        host.clock.Set(heute);
        EXPECT_TRUE(fibu->GetCurrentWJ(position).Ok());
        EXPECT_EQ(position, jahr);
    }

    PtString name = "alt";
    EXPECT_TRUE(fibu->GetKonto(1200, name).Ok());
    EXPECT_EQ(name, "Bank");
    // An unknown account also empties the name, so no caller goes on with an old one.
    EXPECT_EQ(fibu->GetKonto(1201, name), Status::NotFound);
    EXPECT_EQ(name, "");

    // Both bounds are included and double numbers count twice: 2 to 11 finds the two entries with
    // 11, and 0 to 15 finds all four.
    EXPECT_EQ(fibu->CountOffeneStapel({2024, 1, 1}, 0, 15), 4);
    EXPECT_EQ(fibu->CountOffeneStapel({2024, 1, 1}, 2, 11), 2);
    EXPECT_EQ(fibu->CountOffeneStapel({2023, 1, 1}, 0, 15), 0);
}

TEST_F(FibuProject, TellsHowLateInvoicesArePaid) {
    const PtDate rechnung{2024, 3, 1};
    // Each item has its account, amount, invoice date and payment date, with PtDate(0) for unpaid.
    // The amounts for 1400 mostly double, so a wrong sum tells which item went astray.
    stamm.posten = {
        {1400, 100, rechnung, {2024, 3, 1}},  {1400, 200, rechnung, {2024, 3, 31}},
        {1400, 400, rechnung, {2024, 4, 1}},  {1400, 800, rechnung, {2024, 6, 1}},
        {1400, 1600, rechnung, PtDate(0)},    {1400, 3200, rechnung, {2025, 1, 2}},
        {1400, 7, {2023, 12, 31}, PtDate(0)}, {1300, 50, rechnung, {2024, 2, 20}},
        {1600, -30, rechnung, {2024, 3, 2}},
    };
    std::vector<ZahlungsZeile> zeilen;
    // With two steps there are four sums: paid by the invoice date, within 30 days, from 31 days
    // on, and later than the last step.
    ASSERT_TRUE(fibu->GetZahlungsstatistik({{2024, 1, 1}, {2024, 12, 31}, 2, true}, zeilen).Ok());
    ASSERT_EQ(zeilen.size(), 2u);
    EXPECT_EQ(zeilen[0].konto, KontoNummer(1300));
    EXPECT_THAT(zeilen[0].betraege, ElementsAre(50, 0, 0, 0)) << "paid in advance";
    EXPECT_THAT(zeilen[1].betraege, ElementsAre(100, 200, 400, 800)) << "30, 31 and 92 days";
    // Open are the unpaid 1600 and the 3200 paid only in 2025, after the period asked for. The 7
    // is left out, as its invoice is from 2023.
    EXPECT_EQ(zeilen[1].offen, 4800);

    ASSERT_TRUE(fibu->GetZahlungsstatistik({{2024, 1, 1}, {2024, 12, 31}, 1, false}, zeilen).Ok());
    ASSERT_EQ(zeilen.size(), 1u);
    // Without the last flag account 1600 is listed instead, with its sign turned: -30 paid after
    // one day becomes 30 in the second sum.
    EXPECT_THAT(zeilen[0].betraege, ElementsAre(0, 30, 0));
}

TEST_F(FibuProject, FindsOriginalsByBatchAndNumberOrByPosting) {
    const VxGUID stapel = VxGUID::New();
    const auto buchung = MakeRef<FibuBuchung>(host.Base());
    ASSERT_TRUE(buchung->Store().Ok());
    host.fibu.originale[stapel.Text() + "-815"] = "Rechnung";
    // A posting is found by the number of its base and its own id, so it has to be stored before
    // its key can be built.
    host.fibu.originale[PtString(buchung->Id().base) + "-" + buchung->Id().id] = "Quittung";

    const Path ziel = host.folders.Folder(19) / "beleg.pdf";
    EXPECT_TRUE(fibu->GetBelegDokument({2024, 3, 1}, stapel, 815, {}).Ok());
    EXPECT_FALSE(TFileSystemTool::ExistFile(ziel));
    EXPECT_EQ(fibu->GetBelegDokument({2024, 3, 1}, stapel, 816, ziel), Status::NotFound);
    EXPECT_TRUE(fibu->GetBelegDokument({2024, 3, 1}, *buchung, ziel).Ok());
    PtBlob bytes;
    EXPECT_TRUE(TFileSystemTool::ReadBytes(ziel, bytes).Ok());
    EXPECT_EQ(bytes.Text(), "Quittung");
}

TEST_F(FibuProject, BelongsToTheClient) {
    stamm.kreise = 0b111;
    stamm.kostKreise = 0b101;
    EXPECT_EQ(host.Mandant().Kreise(), 0b111u);
    EXPECT_EQ(host.Mandant().KostKreise(), 0b101u);

    const Ref<TMandant> ohne = host.AddMandant(10020, "Ohne Buchhaltung");
    Ref<TFibuProject> none;
    // Nobody entered books for 10020, so it has no project 6, and asking for its circles gives 0
    // rather than an error.
    EXPECT_EQ(ohne->GetProject(6, none.Out()), Status::NotFound);
    EXPECT_EQ(ohne->KostKreise(), 0u);
}

} // namespace
