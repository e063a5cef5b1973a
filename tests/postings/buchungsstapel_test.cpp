/*
 * Drives batches of cost vouchers through entry, posting, journalising, repair, listing, moving
 * and deletion, and compares three things afterwards: the returned status, the state numbers
 * stored in batch and voucher, and the monthly values by cost type and cost centre. A voucher can
 * be entered without touching the values; updating it or its batch adds it to them, and only then
 * can the batch be journalised. The tests share the fixture's current batch, stapel, which the
 * posting helpers write to, so pointing it at another batch redirects what follows. Failing paths
 * are checked for what they leave behind as well as for their status.
 */
#include "buchungen.h"

#include "objectdb/ptallset.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

using Buchungsstapel = Buchungen;

TEST_F(Buchungsstapel, AreJournalisedOnceAllIsPosted) {
    // Buche() on a voucher only enters it, whereas the fixture's Buche(posten) also brings it into
    // the values. So the amount 1 waits while 2, 3 and 4 are posted, and this single waiting
    // voucher is enough to hold up the whole journal run.
    ASSERT_EQ(Neu(Eingabe({410, 20, 1}))->Buche(), 0);
    for (const Posten& posten : {Posten{410, 10, 2}, Posten{400, 20, 3}, Posten{400, 10, 4}}) Buche(posten);
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 0, 0));
    EXPECT_NE(stapel->Journalisiere(), 0);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Der Buchungsstapel März ist nicht aktualisiert. Bitte aktualisieren "
                            "Sie diesen Buchungsstapel und starten Sie die Journalisierung erneut."));
    EXPECT_EQ(stapel->AktualisiereStapel(), 0);
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 1, 0));
    EXPECT_EQ(stapel->Journalisiere(), 0);

    // Journalising also rearranges the set. Entered as 410/20, 410/10, 400/20, 400/10 with amounts
    // 1 to 4, the vouchers now stand as 400/10, 400/20, 410/10, 410/20, which reads 4, 3, 2, 1.
    std::vector<double> betraege;
    for (const Ref<KostBeleg>& beleg : stapel->GetRecord().m_setKostBelege) {
        betraege.push_back(beleg->m_Betrag);
        EXPECT_EQ(beleg->m_Aktualisiert, 7);
    }
    EXPECT_THAT(betraege, ElementsAre(4, 3, 2, 1));
    EXPECT_EQ(stapel->GetRecord().m_JournalNr, 1);
    // A journalised batch is final: it takes no further voucher and cannot be deleted, and the 1
    // posted in March, the third month, stays in the values.
    EXPECT_NE(Neu(Eingabe({410, 10, 5}))->BucheUndAktualisiere(), 0);
    EXPECT_NE(stapel->DeleteStapel(), 0);
    EXPECT_EQ(Frage(410, 20).monate, Monate({0, 0, 1}));

    stapel = Stapel("März"); // the journal does not take the name
    // An empty batch can be journalised as well and still uses up a number, so the next one is 2.
    EXPECT_EQ(stapel->Journalisiere(), 0);
    EXPECT_EQ(stapel->GetRecord().m_JournalNr, 2);
}

// An earlier version appended the vouchers again before it took them out.
TEST_F(Buchungsstapel, AreMendedWhereJournalisingWasCutShort) {
    const Ref<TKostBelegI> beleg = Buche({400, 10, 4});
    // Builds by hand what an interrupted run leaves: the same voucher twice in the set and the
    // batch in state 6, between posted (1) and journalised (7). Journalising again has to drop the
    // duplicate before it completes the state.
    KostBuchungsStapel& record = stapel->GetRecord();
    record.m_setKostBelege.Append(beleg->GetRecord());
    record.m_Buchungsstatus = 6;
    ASSERT_EQ(record.Store(), 0);
    EXPECT_EQ(stapel->Journalisiere(), 0);
    EXPECT_EQ(stapel->GetCountBelege(), 1);
    EXPECT_EQ(record.m_Buchungsstatus, 7);
}

TEST_F(Buchungsstapel, AreWalkedFromEndToEnd) {
    for (const double betrag : {1, 2, 3}) Buche({410, 10, betrag});
    const auto belege = MakeRef<TKostBuchBelege>(*stapel);
    using Schritt = Status (TContent::*)(TObject*&);
    // Returns the amount of the voucher reached, or the status if there is none. The amounts are
    // all positive, so -1 cannot be mistaken for one.
    const auto gehe = [&](Schritt wohin) {
        Ref<TKostBelegI> beleg;
        const Status found = (belege.Get()->*wohin)(beleg.OutObject());
        return found.Ok() ? beleg->GetRecord().m_Betrag : static_cast<double>(found);
    };
    EXPECT_EQ(gehe(&TContent::GetLast), 3);
    // Running off an end does not move the position: after this failure the walk still stands on
    // 3, so the next step back gives 2. The same holds at the front, where it stays on 1 and then
    // goes on to 2.
    EXPECT_EQ(gehe(&TContent::GetNext), -1);
    EXPECT_EQ(gehe(&TContent::GetPrev), 2);
    EXPECT_EQ(gehe(&TContent::GetPrev), 1);
    EXPECT_EQ(gehe(&TContent::GetPrev), -1);
    EXPECT_EQ(gehe(&TContent::GetNext), 2);

    Ref<TObject> keiner;
    // A list opened with Keine holds no batches, so first, last and position 0 must all fail
    // instead of handing out an object.
    TKostBuchungsstapelWJ leer(*Wj(), TKostBuchungsstapelWJ::Keine);
    EXPECT_EQ(leer.GetFirst(keiner.Out()), -1);
    EXPECT_EQ(leer.GetLast(keiner.Out()), -1);
    EXPECT_EQ(leer.GetAt(keiner.Out(), 0), -1);
}

TEST_F(Buchungsstapel, AreListedByNameStateOrMonth) {
    for (const char* name : {"Abd", "abc"}) Stapel(name);
    TKostBuchungsstapelWJ liste(*Wj());
    // The new batch is put into stapel, so the voucher entered next lands in "b" and leaves it
    // with something waiting, which is what sets its state apart from the others.
    ASSERT_EQ(liste.AddBuchungsstapel(stapel.Out(), "b", Periode({2024, 4, 1}), Kostenrechnung), 0);
    ASSERT_EQ(Neu(Eingabe({410, 10, 1}))->Buche(), 0);
    const auto sortiert = [&](std::int32_t sortierung, bool absteigend) {
        std::vector<PtString> namen;
        liste.SortiereStapel(sortierung, absteigend);
        for (const Ref<TKostBuchungsstapel>& each : Walk<TKostBuchungsstapel>(liste))
            namen.push_back(each->GetRecord().m_ObjektBezeichnung);
        return namen;
    };
    // Names are ordered without regard to case: "abc" comes before "Abd", though a comparison by
    // character code would put the capital first.
    EXPECT_THAT(sortiert(TKostBuchungsstapelWJ::NachName, false), ElementsAre("abc", "Abd", "b", "März"));
    EXPECT_THAT(sortiert(TKostBuchungsstapelWJ::NachName, true), ElementsAre("März", "b", "Abd", "abc"));
    // Where state or month is equal, the name decides. Descending order turns this second key
    // round too, so the March batches then come as März, Abd, abc.
    EXPECT_THAT(sortiert(TKostBuchungsstapelWJ::NachStatus, false), ElementsAre("b", "abc", "Abd", "März"));
    EXPECT_THAT(sortiert(TKostBuchungsstapelWJ::NachDatum, false), ElementsAre("abc", "Abd", "März", "b"));
    EXPECT_THAT(sortiert(TKostBuchungsstapelWJ::NachDatum, true), ElementsAre("b", "März", "Abd", "abc"));
}

TEST_F(Buchungsstapel, WaitForWhoEditsThem) {
    ASSERT_EQ(Neu(Eingabe({410, 10, 1}))->Buche(), 0);
    {
        // The other login lives only as long as this block and its lock goes with it, which is why
        // the same call succeeds right after the brace.
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(stapel->GetRecord().Id().id, LockMode::Write), 0);
        EXPECT_EQ(stapel->AktualisiereStapel(), Status::Locked);
    }
    EXPECT_THAT(host.log.Texts(), ElementsAre("Fehler beim Sperren des Buchungsstapels \"März\". Vermutlich "
                                              "wird der Stapel an einem anderen Platz bearbeitet."));
    EXPECT_EQ(stapel->AktualisiereStapel(), 0);

    const Ref<TKostBelegI> beleg = Buche({410, 20, 1}); // that somebody is changing
    {
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(beleg->GetRecord().Id().id, LockMode::Write), 0);
        // One locked voucher stops the whole batch. Neither journalising nor deleting may leave a
        // part done, so value and voucher state are checked to be those from before.
        EXPECT_EQ(stapel->Journalisiere(), Status::Locked);
        EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).DeleteBuchungsstapel(*stapel), Status::Locked);
    }
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 1, 0));
    EXPECT_EQ(beleg->GetRecord().m_Aktualisiert, 1);
    EXPECT_EQ(stapel->Journalisiere(), 0);
}

// Each step leaves what it has done so far, or nothing, and can be taken up again.
TEST_F(Buchungsstapel, CanBeStoppedAndTakenUpAgain) {
    for (int i = 0; i < 4; ++i) ASSERT_EQ(Neu(Eingabe({410, 10, 1}))->Buche(), 0);
    // Counts the vouchers in state 1, the posted ones. Each has the amount 1, so the count is also
    // the sum that the values must show.
    const auto gebuchte = [&] {
        double anzahl = 0;
        for (const Ref<KostBeleg>& beleg : stapel->GetRecord().m_setKostBelege)
            anzahl += beleg->m_Aktualisiert == 1;
        return anzahl;
    };
    // Updating may stop half way, since each voucher and its value go together: with two posted,
    // March shows 2. The batch stays in state 0 until the last one is in, and a second call does
    // the rest.
    host.progress.StopAt(50);
    EXPECT_EQ(stapel->AktualisiereStapel(), Status::Stopped);
    EXPECT_LT(gebuchte(), 4);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, gebuchte(), 0));
    EXPECT_EQ(stapel->GetRecord().m_Buchungsstatus, 0);
    host.progress.StopAt(1000);
    EXPECT_EQ(stapel->AktualisiereStapel(), 0);

    host.progress.StopAt(50);
    // Deleting and journalising, unlike updating, are taken back as a whole when stopped: four
    // vouchers, their values and state 1 remain. A half journalised batch could be neither
    // corrected nor posted further.
    EXPECT_EQ(stapel->DeleteStapel(), Status::Stopped);
    EXPECT_EQ(stapel->GetCountBelege(), 4);
    EXPECT_EQ(stapel->Journalisiere(), Status::Stopped);
    EXPECT_EQ(gebuchte(), 4);
    EXPECT_EQ(stapel->GetRecord().m_Buchungsstatus, 1);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 4, 0));
    host.progress.StopAt(1000);
    EXPECT_EQ(stapel->Journalisiere(), 0);
}

TEST_F(Buchungsstapel, AreMendedWhereVouchersAreGone) {
    // Deletes the record itself instead of going through the voucher, so the batch keeps a
    // reference to something that no longer exists.
    ASSERT_EQ(Buche({400, 10, 4})->GetRecord().Delete(), 0);
    Buche({410, 10, 2});
    EXPECT_EQ(stapel->Journalisiere(), 100);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Es existieren nicht referenzierte Belege (-2017). Bitte rufen Sie das "
                            "Abstimmprogramm auf!",
                            "Der Buchungsstapel März ist nicht aktualisiert. Bitte aktualisieren "
                            "Sie diesen Buchungsstapel und starten Sie die Journalisierung erneut."));
    const auto belege = MakeRef<TKostBuchBelege>(*stapel);
    Ref<TKostBelegI> letzter;
    // Reading gets past the dead reference and still finds the voucher of 2, so a damaged batch
    // can be looked at before it is mended.
    EXPECT_EQ(belege->GetLast(letzter.OutObject()), 0);
    EXPECT_EQ(letzter->GetRecord().m_Betrag, 2);
    // Takes the dead references out of the set. After that the batch counts as posted again and
    // can be journalised.
    EXPECT_EQ(belege->Reo2017(), 0);
    EXPECT_EQ(host.log.Texts(Severity::Info).back(), "Der Buchungsstapel: März wurde korrigiert.");
    EXPECT_EQ(stapel->Journalisiere(), 0);

    // Mending works on a journalised batch too, and leaves it in state 7 even when no voucher
    // remains.
    ASSERT_EQ(letzter->GetRecord().Delete(), 0); // in the journal, too
    EXPECT_EQ(belege->Reo2017(), 0);
    EXPECT_EQ(stapel->GetCountBelege(), 0);
    EXPECT_EQ(stapel->GetRecord().m_Buchungsstatus, 7);
}

TEST_F(Buchungsstapel, OfATransferAreFoundInTheList) {
    const VxGUID guid = VxGUID::New();
    Ref<TKostBuchungsstapel> april, maerz, gefunden;
    // One transfer may fill several months, so both batches carry the same GUID and even the same
    // name. April is made first to show that the search goes by month and not by order of
    // creation.
    ASSERT_EQ(Wj()->GetBuchungsStapel(guid, {2024, 4, 1}, "Lohn", Lohn, april.Out()), 0);
    ASSERT_EQ(Wj()->GetBuchungsStapel(guid, {2024, 3, 1}, "Lohn", Lohn, maerz.Out()), 0);
    Ref<TKostBelegI> beleg;
    ASSERT_EQ(MakeRef<TKostBuchBelege>(*april)->GetNew(beleg.Out(), false, "7#1"), 0);
    KostEingabePuffer eingabe = Eingabe({410, 10, 1});
    ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
    ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);

    TKostBuchungsstapelWJ liste(*Wj(), TKostBuchungsstapelWJ::Erzeugte);
    ASSERT_EQ(liste.FindStapelWithGUID(gefunden.Out(), guid), 0);
    EXPECT_EQ(gefunden->GetRecord().Id(), maerz->GetRecord().Id()); // the earliest
    // A voucher's foreign ID is looked up within one batch only. Having found the March batch by
    // GUID, a caller must still go to April for "7#1".
    EXPECT_EQ(gefunden->GetBelegWithID(beleg.Out(), "7#1"), -1);
    EXPECT_EQ(april->GetBelegWithID(beleg.Out(), "7#1"), 0);
    EXPECT_EQ(liste.CountBelege(), 1);
    // Success here does not mean journalised: a transferred batch is passed over and keeps state
    // 1.
    EXPECT_EQ(april->Journalisiere(), 0); // its sender may still replace it
    EXPECT_EQ(april->GetRecord().m_Buchungsstatus, 1);

    liste.SetStatus(TKostBuchungsstapelWJ::Erzeugte, {2024, 4, 1}, true);
    EXPECT_EQ(liste.GetNum(), 2);
    // Sorting sets the list up anew and drops the wider range chosen above, so only the April
    // batch is left of the two.
    liste.SortiereStapel(TKostBuchungsstapelWJ::NachName, true); // of one month again
    EXPECT_EQ(liste.GetNum(), 1);
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithGUID(gefunden.Out(), guid), -1);
}

TEST_F(Buchungsstapel, HaveANameOfTheirOwnInAnOpenMonth) {
    TKostBuchungsstapelWJ liste(*Wj());
    Ref<TKostBuchungsstapel> neu;
    const auto add = [&](const char* name, const PtDate& datum) {
        return liste.AddBuchungsstapel(neu.Out(), name, Periode(datum), Kostenrechnung);
    };
    // A name is taken for the whole year and not just for its month, so "März" is refused in
    // April. A missing name and a month outside the fiscal year give the plain -1 instead.
    EXPECT_EQ(add("März", {2024, 4, 1}), TKostBuchungsstapelWJ::NameVergeben);
    EXPECT_EQ(add("", {2024, 4, 1}), -1);
    EXPECT_EQ(add("Januar 2025", {2025, 1, 1}), -1);
    EXPECT_EQ(add("April", {2024, 4, 1}), 0);
    EXPECT_EQ(liste.RenameBuchungsstapel("März", *neu), TKostBuchungsstapelWJ::NameVergeben);
    EXPECT_EQ(liste.RenameBuchungsstapel("Mai", *neu), 0);
    // Recurring batches have names of their own kind, so a second "März" can exist beside the
    // ordinary one.
    Stapel("März", TKostBuchungsstapelWJ::Dauer);

    // Makes April the current month and closes those up to March. A list that is already open
    // shows this only after Refresh, when the renamed April batch is all that is left.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 4, 1}, {2024, 3, 1}), 0);
    EXPECT_EQ(add("Neu", {2024, 3, 1}), -1);
    liste.Refresh();
    EXPECT_EQ(liste.GetNum(), 1); // March is closed
    EXPECT_EQ(liste.DeleteBuchungsstapel(*stapel), -1);
    EXPECT_THAT(host.log.Texts(),
                Contains("Der Buchungsstapel: März wurde nicht gelöscht. Das Buchungsdatum liegt in "
                         "einer gesperrten Periode."));
    // Nothing can be added through a list that shows the journal, even though April is open and
    // the name is free.
    liste.SetStatus(TKostBuchungsstapelWJ::Journal, PtDate(0), false);
    EXPECT_EQ(add("Neu", {2024, 4, 1}), -1);
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj(), TKostBuchungsstapelWJ::Keine).GetNum(), 0);
}

// As the runs of the system and other programs make theirs, whatever the list shows.
TEST_F(Buchungsstapel, AreMadeOfEveryKind) {
    using Art = TKostBuchungsstapel;
    const VxGUID guid = VxGUID::New();
    TKostBuchungsstapelWJ liste(*Wj(), TKostBuchungsstapelWJ::Journal);
    const auto lege = [&](const TKostBuchungsstapel::Vorgabe& vorgabe) {
        Ref<TKostBuchungsstapel> neu;
        const Status made = liste.LegeStapelAn(neu.Out(), vorgabe);
        if (made.Ok()) {
            EXPECT_EQ(neu->GetRecord().m_Buchungsstatus, 1);
            EXPECT_EQ(neu->GetRecord().m_sArt, vorgabe.art);
            EXPECT_EQ(neu->GetRecord().m_Herkunft, vorgabe.herkunft);
            EXPECT_TRUE(neu->IsGUID(vorgabe.guid));
        }
        return made;
    };
    const TPeriode maerz = Periode({2024, 3, 1}), april = Periode({2024, 4, 1});
    // Distributions may repeat their name from month to month, while "Fibu" further down is
    // refused in April because March has it.
    EXPECT_EQ(lege({"Verteilung", maerz, Art::Verteilung}), 0);
    EXPECT_EQ(lege({"Verteilung", april, Art::Verteilung}), 0);
    EXPECT_EQ(lege({"Konsolid. Mand.4711(2) 3/24", maerz, Art::Konsolidierung}), 0);
    EXPECT_EQ(lege({"Abschreibungen März 2024", maerz, Art::Abschreibung, Kostenrechnung}), 0);
    EXPECT_EQ(lege({"Fibu", maerz, Art::Uebergabe, Fibu, guid}), 0);
    EXPECT_EQ(lege({"Fibu", april, Art::Uebergabe, Fibu}), TKostBuchungsstapelWJ::NameVergeben);
    EXPECT_EQ(lege({"Abschreibungen Januar 2025", Periode({2025, 1, 1}), Art::Abschreibung}), Status::Failed);

    EXPECT_EQ(liste.DeleteStapelPerDate({2024, 3, 1}, Kostenrechnung, Art::Abschreibung, ""), 1);
    EXPECT_EQ(liste.DeleteStapelPerDate({2024, 3, 1}, Kostenrechnung, Art::Konsolidierung, ""), 1);
    // Five were made and two deleted by kind, which leaves both distributions and the transfer.
    // The consolidation was created without an origin and is still found under Kostenrechnung, its
    // default.
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj(), TKostBuchungsstapelWJ::Erzeugte).GetNum(), 3);
}

TEST_F(Buchungsstapel, GoWithTheirValuesByMonthAndBeginningOfTheirName) {
    for (const char* name : {"Miete", "Miete Juni", "miete Juni", "Mie", "M*"}) {
        stapel = Stapel(name);
        Buche({410, 10, 1});
    }
    TKostBuchungsstapelWJ liste(*Wj());
    // The day does not matter, only the month. The beginning of the name is compared with case, so
    // "Miete" and "Miete Juni" go, while "miete Juni" and the shorter "Mie" stay.
    EXPECT_EQ(liste.DeleteStapelPerDate({2024, 3, 9}, Kostenrechnung, 0, "Miete"), 2);
    // The asterisk is an ordinary character here. Read as a wildcard, it would also take "Mie" and
    // the fixture's "März".
    EXPECT_EQ(liste.DeleteStapelPerDate({2024, 3, 9}, Kostenrechnung, 0, "M*"), 1);
    EXPECT_EQ(liste.DeleteStapelPerDate({2024, 4, 9}, Kostenrechnung, 0, ""), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 2, 0));
    // An empty beginning fits any name: "miete Juni", "Mie" and the fixture's own batch, which has
    // no vouchers, make three.
    EXPECT_EQ(liste.DeleteStapelPerDate({2024, 3, 9}, Kostenrechnung, 0, ""), 3);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 0, 0));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST_F(Buchungsstapel, MoveTheirPostingsToAnotherCostCentre) {
    Buche({400, 10, 100});
    Buche({400, 20, 10});
    ASSERT_EQ(stapel->Journalisiere(), 0);
    TKostBuchungsstapelWJ liste(*Wj());
    // Journalised postings move as well, and the batch stays journalised. Cost centre 20 then has
    // 10 + 100 = 110, split 30 to 70 into 33 and 77.
    EXPECT_EQ(liste.ReplaceKSt(10, 20), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(0, 0, 0));
    EXPECT_THAT(Maerz(400, 20), ElementsAre(33, 77, 0));
    EXPECT_EQ(stapel->GetCountBelege(20, 0), 2);
    EXPECT_EQ(stapel->GetRecord().m_Buchungsstatus, 7);
    EXPECT_THAT(
        host.log.Texts(Severity::Info),
        ElementsAre(
            "In Kost Buchungsstapel \"März\" für Mrz 2024 wurden alle 1 gefundenen Buchungen umgestellt."));
    EXPECT_EQ(liste.ReplaceKSt(10, 20), 0);
    EXPECT_EQ(host.log.Texts().back(),
              "Es wurden in Kost keine Buchungsstapel mit Buchungen auf Kostenstelle 10 gefunden.");

    // Nor do those that wait move where nothing can be posted.
    stapel = Stapel("Offene");
    ASSERT_EQ(Neu(Eingabe({410, 10, 5}))->Buche(), 0);
    Stelle(30, {10, 20});
    // The target is checked before anything moves, so 0, the combined centre 30 and the unknown 99
    // leave the waiting voucher on cost centre 10.
    for (const std::uint32_t ziel : {0u, 30u, 99u}) EXPECT_EQ(liste.ReplaceKSt(10, ziel), -1) << ziel;
    EXPECT_EQ(host.log.Texts().back(), "Eingegebene Nummer 99 ist keine bebuchbare Kostenstelle.");
    EXPECT_EQ(stapel->GetCountBelege(10, 0), 1);
}

TEST_F(Buchungsstapel, OfAClosedMonthLeaveTheValuesAsTheyAre) {
    const Ref<TKostBelegI> gebucht = Buche({410, 10, 100});
    const Ref<TKostBelegI> offen = Neu(Eingabe({410, 10, 7}));
    ASSERT_EQ(offen->Buche(), 0);
    // Swaps the April batch in so that Buche writes to it; the second exchange puts March back and
    // keeps April for the check at the end.
    const auto maerz = std::exchange(stapel, Stapel("April", TKostBuchungsstapelWJ::Buchbare, {2024, 4, 1}));
    Buche({410, 10, 3});
    const auto april = std::exchange(stapel, maerz);
    ASSERT_EQ(host.Project().SetBuMonate({2024, 4, 1}, {2024, 3, 1}), 0);
    constexpr std::int32_t geschlossen = TKostBelegI::MonatGeschlossen;
    TKostBuchungsstapelWJ liste(*Wj());
    // The ways in which a voucher or its value could change. They run one after the other on the
    // same data, so if one of them got through, the checks of those after it would fail as well.
    const std::pair<const char*, std::function<Status()>> wege[] = {
        {"a new voucher",
         [&] {
             return Neu(Eingabe({410, 20, 1}))->BucheUndAktualisiere();
         }},
        {"one that waits", [&] { return offen->Aktualisiere(); }},
        {"its batch", [&] { return stapel->AktualisiereStapel(); }},
        {"taking it back", [&] { return gebucht->DeAktualisiere(); }},
        {"deleting it", [&] { return gebucht->Loesche(); }},
        {"all of its cost centre", [&] { return stapel->DeleteBuchungenPerNumber(10, 0); }},
        {"another cost centre", [&] { return liste.ReplaceKSt(10, 20); }},
        {"a change",
         [&] {
             return Aendere(*gebucht, {410, 10, 50});
         }},
    };
    std::int32_t mal = 0;
    for (const auto& [was, tue] : wege) {
        EXPECT_EQ(tue(), geschlossen) << was;
        const std::vector<PtString> gesagt = host.log.Texts();
        // The log is not emptied between the ways, so the count must rise by exactly one: a
        // refusal is reported once, not once per voucher.
        EXPECT_EQ(std::ranges::count(gesagt, "Buchungsdatum liegt in gesperrter Periode."), ++mal) << was;
        EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 100, 0)) << was;
        EXPECT_EQ(stapel->GetCountBelege(10, 0), 2) << was;
    }
    EXPECT_EQ(april->GetCountBelege(10, 0), 1)
        << "where one month is closed, postings of open ones stay, too";
    // With no month closed any more, the refused voucher of 7 is still waiting and is posted now:
    // 100 + 7 = 107.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 4, 1}, PtDate(0)), 0);
    EXPECT_EQ(stapel->AktualisiereStapel(), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 107, 0));
}

TEST_F(Buchungsstapel, OfRecurringPostingsNeverReachTheValues) {
    stapel = Stapel("Miete", TKostBuchungsstapelWJ::Dauer);
    const Ref<TKostBelegI> beleg = Buche({400, 10, 100});
    EXPECT_THAT(Maerz(400, 10), ElementsAre(0, 0, 0));
    // Updating a template succeeds without doing anything. State 100 marks the batch as recurring
    // and keeps it out of the usual course from waiting to posted.
    EXPECT_EQ(beleg->Aktualisiere(), 0);
    EXPECT_EQ(stapel->GetRecord().m_Buchungsstatus, 100);
    EXPECT_EQ(Aendere(*beleg, {400, 10, 50}), 0);
    EXPECT_EQ(stapel->GetRecord().m_Kontrollsumme, 50);
    EXPECT_EQ(stapel->DeleteBuchungenPerNumber(10, 0), 0);
    EXPECT_EQ(stapel->GetCountBelege(), 0);
    EXPECT_EQ(stapel->DeleteBuchungenPerNumber(10, 2), -1);
}

TEST_F(Buchungsstapel, AndTheirVouchersAreReachedByPlace) {
    const Ref<TKostBelegI> erster = Buche({410, 10, 1}), zweiter = Neu(Eingabe({410, 20, 2}));
    ASSERT_EQ(zweiter->Buche(), 0);
    const auto belege = MakeRef<TKostBuchBelege>(*stapel);
    // Places count from 0 in order of entry, and a waiting voucher has one like any other.
    EXPECT_EQ(belege->GetBuchungsPos(zweiter->GetRecord()), 1);
    PtOnDemandSet<KostBeleg> gefundene;
    EXPECT_EQ(belege->GetBuchungsliste(410, 20, Belegwert::Gesamt, gefundene), 0);
    EXPECT_EQ(gefundene.Count(), 1);
    // Fills the set with the whole batch in place of the single match, so the second voucher is
    // now found at 1, its place in the batch.
    belege->LoadInOndemandSet(gefundene);
    EXPECT_EQ(gefundene.Find(zweiter->GetRecord()), 1);

    TKostBuchungsstapelWJ liste(*Wj());
    std::vector<Ref<TKostBuchungsstapel>> mitKst;
    EXPECT_EQ(liste.FindeBuchungenMitKSt(99, mitKst), Status::Failed);
    EXPECT_EQ(liste.AktualisiereBuchungsstapel(1), Status::Failed);
    EXPECT_EQ(liste.AktualisiereBuchungsstapel(0), 0);
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 2, 0));
    EXPECT_EQ(liste.DeleteBuchungsstapel(0), 0);
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 0, 0));
    EXPECT_EQ(liste.GetNum(), 0);
}

TEST_F(Buchungsstapel, AreDeletedTogetherOrNotAtAll) {
    Buche({400, 10, 100});
    const Ref<TKostBuchungsstapel> maerz = stapel;
    stapel = Stapel("Nachtrag");
    Buche({400, 10, 50});
    ASSERT_EQ(Neu(Umbuchung({410, 10, 7}, 20))->BucheUndAktualisiere(), 0);
    const Ref<TKostBuchungsstapel> nachtrag = stapel;
    stapel = Stapel("April", TKostBuchungsstapelWJ::Buchbare, {2024, 4, 1});
    const Ref<TKostBelegI> letzter = Buche({400, 20, 30});
    const std::vector<Ref<TKostBuchungsstapel>> alle{maerz, nachtrag, stapel};
    // The five are 100, 50, the transfer of 7 with its counter voucher, and 30. March on 400/10
    // holds 100 + 50 = 150.
    const auto sindNochDa = [&] {
        EXPECT_EQ(PtAllSet<KostBeleg>(host.Base()).GetNum(), 5); // one of them is a counter voucher
        EXPECT_EQ(Frage(400, 10).monate, Monate({0, 0, 150}));
        EXPECT_EQ(Frage(410, 20).monate, Monate({0, 0, 7}));
        EXPECT_EQ(Frage(400, 20).monate, Monate({0, 0, 0, 30}));
    };

    TKostBuchungsstapelWJ liste(*Wj());
    {
        const auto anderer = host.OtherLogin();
        // The locked voucher belongs to the last batch in the vector, so the two before it are
        // already dealt with when the lock is met and have to come back.
        ASSERT_EQ(anderer->Lock(letzter->GetRecord().Id().id, LockMode::Write), 0);
        EXPECT_EQ(liste.DeleteBuchungsstapel(alle), Status::Locked);
    }
    sindNochDa();
    ASSERT_EQ(host.Project().SetBuMonate({2024, 4, 1}, {2024, 3, 1}), 0);
    // April alone could be deleted, but one closed month among the batches keeps them all.
    EXPECT_EQ(liste.DeleteBuchungsstapel(alle), Status::Failed) << "March is closed";
    sindNochDa();

    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, {2024, 2, 1}), 0);
    liste.Refresh();
    EXPECT_EQ(liste.DeleteBuchungsstapel(alle), 0);
    EXPECT_EQ(liste.GetNum(), 0);
    EXPECT_EQ(PtAllSet<KostBeleg>(host.Base()).GetNum(), 0);
    for (const std::uint32_t kst : {10u, 20u})
        for (const std::uint32_t koa : {400u, 410u}) EXPECT_EQ(Frage(koa, kst).monate, Monate());
}
