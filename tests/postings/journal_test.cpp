// The journal of a month is opened again.
#include "buchungen.h"

using testing::Contains;
using testing::ElementsAre;

// Oeffne reopens March here, and Stapelliste shows the effect as one text per batch. The inherited
// stapel is the batch that Buche fills, so a test moves on to another batch by assigning it.
class Journal : public Buchungen {
protected:
    // Status, journal number and vouchers of the batches of March by name.
    std::vector<std::string> Stapelliste() {
        std::vector<std::string> liste;
        TKostBuchungsstapelWJ alle(*Wj(), TKostBuchungsstapelWJ::Alle, {2024, 3, 1});
        for (const Ref<TKostBuchungsstapel>& each : Walk<TKostBuchungsstapel>(alle)) {
            const KostBuchungsStapel& record = each->GetRecord();
            liste.push_back((record.m_ObjektBezeichnung + ": " + record.m_Buchungsstatus + ", " +
                             record.m_JournalNr + ", " + each->GetCountBelege())
                                .Utf8());
        }
        return liste;
    }
    // The new distribution batch goes into stapel through Out(), so this voucher and those booked
    // later land there until stapel is set again.
    Ref<TKostBuchungsstapel> Verteilung(double betrag) {
        EXPECT_EQ(
            TKostBuchungsstapelWJ(*Wj()).LegeStapelAn(
                stapel.Out(), {"Verteilung", Periode({2024, 3, 1}), TKostBuchungsstapel::Verteilung, Fibu}),
            0);
        Buche({410, 20, betrag});
        return stapel;
    }
    Status Oeffne() { return Wj()->OpenJournalisierteBuchStapel({2024, 3, 31}); }
};

TEST_F(Journal, IsOpenedForAMonthAndKeepsThePlacesOfItsBatches) {
    const Ref<TKostBelegI> beleg = Buche({410, 10, 100});
    Buche({400, 10, 7});
    ASSERT_EQ(stapel->Journalisiere(), 0);
    ASSERT_EQ(Verteilung(30)->Journalisiere(), 0);
    Verteilung(50); // runs again, and was not journalised
    stapel = Stapel("Offene");
    Buche({410, 10, 1});
    ASSERT_EQ(Oeffne(), 0);
    // A journalised batch leaves an empty one behind that keeps status 7 and the journal number,
    // while its vouchers come back in a batch of status 1 with the same number. Opening also
    // deletes the distribution of 50 that was still open, so cost centre 20 shows 30 and not 80.
    // Cost centre 10 has the 100 and the 1 of "Offene".
    EXPECT_THAT(Stapelliste(), ElementsAre("<leer>März: 7, 1, 0", "<leer>Verteilung: 7, 2, 0",
                                           "März: 1, 1, 2", "Offene: 1, 0, 1", "Verteilung: 1, 2, 1"));
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 101, 0));
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 30, 0));
    EXPECT_THAT(host.log.Texts(Severity::Info),
                ElementsAre("Der Buchungsstapel \"März\" wurde geöffnet.",
                            "Der Buchungsstapel \"Verteilung\" wurde geöffnet.",
                            "Der Verteilungsstapel \"Verteilung\" wurde gelöscht."));
    EXPECT_EQ(Aendere(*beleg, {410, 10, 60}), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 61, 0));

    ASSERT_EQ(Oeffne(), 0); // the places stay, and the distribution is open by now
    EXPECT_THAT(Stapelliste(), ElementsAre("<leer>März: 7, 1, 0", "<leer>Verteilung: 7, 2, 0",
                                           "März: 1, 1, 2", "Offene: 1, 0, 1"));
}

TEST_F(Journal, GivesBatchesBackUnderANameThatNoOtherHas) {
    for (int i = 0; i < 2; ++i) {
        Buche({410, 10, 1});
        ASSERT_EQ(stapel->Journalisiere(), 0);
        stapel = Stapel("März");
    }
    Stapel("<leer>März");
    ASSERT_EQ(Oeffne(), 0);
    // Reopened batches step past names in use: an open "März" exists, so journal 1 becomes "März
    // (2)" and journal 2 "März (3)". The empty places only avoid the open "<leer>März"; both have
    // status 7 and can share "(2)".
    EXPECT_THAT(Stapelliste(),
                ElementsAre("<leer>März: 1, 0, 0", "<leer>März (2): 7, 1, 0", "<leer>März (2): 7, 2, 0",
                            "März: 1, 0, 0", "März (2): 1, 1, 1", "März (3): 1, 2, 1"));
    EXPECT_THAT(host.log.Texts(Severity::Info), Contains("Der Buchungsstapel \"März (3)\" wurde geöffnet."));
}

TEST_F(Journal, StaysAsItIsFromTheFirstBatchOnThatCannotBeOpened) {
    Buche({410, 10, 1});
    ASSERT_EQ(stapel->Journalisiere(), 0);
    stapel = Stapel("Lohn");
    Buche({410, 10, 2});
    const Ref<TKostBelegI> letzter = Buche({410, 10, 3});
    ASSERT_EQ(stapel->Journalisiere(), 0);
    const std::vector<std::string> vorher = Stapelliste();

    ASSERT_EQ(host.Project().SetBuMonate({2024, 4, 1}, {2024, 3, 1}), 0);
    EXPECT_EQ(Oeffne(), Status::Failed);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Buchungsdatum liegt in gesperrter Periode."));
    EXPECT_EQ(Stapelliste(), vorher);
    ASSERT_EQ(host.Project().SetBuMonate({2024, 4, 1}, PtDate(0)), 0);
    {
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(letzter->GetRecord().Id().id, LockMode::Write), 0);
        EXPECT_EQ(Oeffne(), Status::Locked);
    }
    // Batches are opened by journal number, each for itself: März stays open although Lohn failed
    // at the voucher that the other login holds. Both vouchers of Lohn must still show 7 in
    // memory, also the first, which is not locked.
    EXPECT_THAT(Stapelliste(), ElementsAre("<leer>März: 7, 1, 0", "Lohn: 7, 2, 2", "März: 1, 1, 1"));
    EXPECT_EQ(stapel->GetRecord().m_setKostBelege.Count(), 2);
    for (const Ref<KostBeleg>& beleg : stapel->GetRecord().m_setKostBelege)
        EXPECT_EQ(beleg->m_Aktualisiert, 7);
    EXPECT_THAT(host.log.Texts(Severity::Info), ElementsAre("Der Buchungsstapel \"März\" wurde geöffnet."));
    EXPECT_EQ(Oeffne(), 0);
    EXPECT_THAT(Stapelliste(),
                ElementsAre("<leer>Lohn: 7, 2, 0", "<leer>März: 7, 1, 0", "Lohn: 1, 2, 2", "März: 1, 1, 1"));
}
