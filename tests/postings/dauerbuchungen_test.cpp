// Templates, the postings of a month that are made from them, and the next fiscal year.
#include "buchungen.h"
#include "utilbox/numbers.h"

#include <random>
#include <set>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// Adds a recurring batch to the fixture and the helpers that post a month from it. Templates are
// entered through stapel like ordinary vouchers, while miete goes on naming the recurring batch
// when a test points stapel elsewhere.
class Dauerbuchungen : public Buchungen {
protected:
    Dauerbuchungen() { stapel = miete = Stapel("Miete", TKostBuchungsstapelWJ::Dauer); }

    // Uses a fresh list for each call and leaves the batch it made in neuer, which is empty when
    // nothing was made.
    Status BucheMonat(const PtDate& monat) {
        return TKostBuchungsstapelWJ(*Wj()).DoDauerbuchungsstapel(Periode(monat), neuer.Out(), *miete);
    }
    // Of a batch, as an accountant reads them.
    static std::vector<std::string> Belege(TKostBuchungsstapel& aus) {
        // Reads the stored set in its own order, so comparisons cover the sequence too. A line has
        // day.month, cost type, cost centre and amount, as in "1.3 400 10 1200".
        std::vector<std::string> belege;
        for (const Ref<KostBeleg>& beleg : aus.GetRecord().m_setKostBelege) {
            const PtDate datum = beleg->m_BelegDatum;
            belege.push_back((PtString(datum.m_bTag) + "." + datum.m_bMonat + " " + beleg->m_KostenArt + " " +
                              beleg->m_KostenStelle + " " + ConvertFTOA(beleg->m_Betrag))
                                 .Utf8());
        }
        return belege;
    }
    static std::vector<std::string> Namen(TKostWJ& wj) {
        std::vector<std::string> namen;
        TKostBuchungsstapelWJ liste(wj, TKostBuchungsstapelWJ::Dauer);
        for (const Ref<TKostBuchungsstapel>& each : Walk<TKostBuchungsstapel>(liste))
            namen.push_back(each->GetRecord().m_ObjektBezeichnung.Utf8());
        return namen;
    }
    // The last month taken over is kept only in the recurring kind of record, hence the cast. It
    // is empty until a first month has been posted.
    PtDate LetzteUebernahme() {
        return RecordAs<KostDauerBuchungsStapel>(&miete->GetRecord())->m_LetzteUebernahme;
    }

    Ref<TKostBuchungsstapel> miete, neuer;
};

TEST_F(Dauerbuchungen, ArePostedOnceAMonth) {
    Buche({400, 10, 1200});
    Buche({410, 20, 3, Belegwert::Menge});
    ASSERT_EQ(BucheMonat({2024, 3, 1}), 0);
    // The new batch is named after the template and the month, and that name is what later
    // prevents a second posting. Its vouchers are dated the first of the month, while the
    // templates keep their own 5.3.
    EXPECT_EQ(neuer->GetRecord().m_ObjektBezeichnung, "Miete DB: 3.2024");
    EXPECT_THAT(Belege(*neuer), ElementsAre("1.3 400 10 1200", "1.3 410 20 3"));
    EXPECT_THAT(Maerz(400, 10), ElementsAre(360, 840, 0));
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 0, 3));
    EXPECT_TRUE(neuer->IsAktuell());
    EXPECT_THAT(Belege(*miete), ElementsAre("5.3 400 10 1200", "5.3 410 20 3"));

    ASSERT_EQ(BucheMonat({2024, 2, 1}), 0);
    // Going back to February posts it but does not move the last month taken over, which stays at
    // the later March.
    EXPECT_EQ(LetzteUebernahme(), PtDate(2024, 3, 1));
    EXPECT_EQ(Frage(400, 10).monate, Monate({0, 1200, 1200}));

    // Nor again once the first ones are journalised.
    EXPECT_EQ(BucheMonat({2024, 2, 1}), TKostBuchungsstapelWJ::NameVergeben);
    EXPECT_FALSE(neuer);
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(neuer.Out(), "Miete DB: 2.2024"), 0);
    ASSERT_EQ(neuer->Journalisiere(), 0);
    // An ordinary name is free again once its batch is in the journal. A recurring month stays
    // taken, or the rent would be posted twice.
    EXPECT_EQ(BucheMonat({2024, 2, 1}), TKostBuchungsstapelWJ::NameVergeben);
    EXPECT_EQ(Frage(400, 10).monate, Monate({0, 1200, 1200}));
    EXPECT_EQ(host.log.Texts().back(), "Buchungsstapelbezeichnung ist bereits verwendet.");
    EXPECT_EQ(BucheMonat({2025, 1, 1}), -1);
}

TEST_F(Dauerbuchungen, ArePostedAgainOnceAllOfThemWereDeleted) {
    Buche({400, 10, 1200});
    ASSERT_EQ(BucheMonat({2024, 3, 1}), 0);
    const Ref<TKostBuchungsstapel> geloeschter = neuer;
    const TKostBuchungsstapelWJ liste(*Wj(), TKostBuchungsstapelWJ::Dauer);
    EXPECT_TRUE(geloeschter->IsAusDauerstapel() && !miete->IsAusDauerstapel());
    EXPECT_TRUE(liste.HasDauerbuchungen(Periode({2024, 3, 1}), *miete));
    // Deleting the vouchers is enough to free the month, and the same name can be used again
    // without a second batch of that name appearing.
    ASSERT_EQ(geloeschter->DeleteStapel(), 0);
    EXPECT_FALSE(liste.HasDauerbuchungen(Periode({2024, 3, 1}), *miete));
    ASSERT_EQ(BucheMonat({2024, 3, 1}), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(360, 840, 0));
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(neuer.Out(), "Miete DB: 3.2024"), 0)
        << "the only one";
}

// What a mask, an account or a counter-posting made of them is not worked out again.
TEST_F(Dauerbuchungen, AreWhatTheTemplatesHold) {
    host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
    KostEingabePuffer dollar = Eingabe({410, 10, 100});
    dollar.WaehrungsID.Aendere("9");
    // 100 dollars at 1.25 make 80 in the values. Posting has to copy the finished amount along
    // with currency, rate and link, because converting again could give another result.
    dollar.Kurs.Aendere(1.25);
    dollar.Kontrollsumme.Aendere(5000);
    dollar.Link = "vertrag.pdf";
    const Ref<TKostBelegI> vorlage = Neu(dollar);
    // Set after the input was worked out and before the voucher is stored, so only a copy of the
    // stored record can bring the 4210 into the new batch.
    vorlage->GetRecord().m_dKonto = 4210; // that it was entered with
    ASSERT_EQ(vorlage->Buche(), 0);
    KostEingabePuffer umbuchung = Umbuchung({400, 10, 50}, 20);
    ASSERT_EQ(Neu(umbuchung)->Buche(), 0);

    ASSERT_EQ(BucheMonat({2024, 3, 1}), 0);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 80, 0));
    EXPECT_THAT(Maerz(400, 10), ElementsAre(-15, -35, 0));
    EXPECT_THAT(Maerz(400, 20), ElementsAre(15, 35, 0));
    // 80 from the dollar voucher and -50 from the transfer. The counter voucher's +50 is left out,
    // as it would cancel the transfer, and the 5000 typed in has no effect.
    EXPECT_EQ(neuer->GetRecord().m_Kontrollsumme, 30);
    Ref<TKostBelegI> beleg;
    ASSERT_EQ(MakeRef<TKostBuchBelege>(*neuer)->GetFirst(beleg.OutObject()), 0);
    EXPECT_EQ(beleg->GetRecord().m_WaehrungsBetrag, 100);
    EXPECT_EQ(beleg->GetRecord().m_Waehrung, Key(9));
    EXPECT_EQ(beleg->GetRecord().m_dKonto, 4210);
    EXPECT_EQ(beleg->GetRecord().m_Link, "vertrag.pdf");
    // Deleting the posted batch takes the counter vouchers along, so cost centre 20 returns to
    // zero, while both templates stay.
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).DeleteBuchungsstapel(*neuer), 0);
    EXPECT_THAT(Maerz(400, 20), ElementsAre(0, 0, 0));
    EXPECT_EQ(miete->GetCountBelege(), 2);
}

TEST_F(Dauerbuchungen, ThatAMonthCannotTakeAreNamedAndLeftOut) {
    for (const std::uint32_t kst : {10u, 20u}) Buche({410, kst, 100});
    // Cost centre 30 is settled up to the end of February. Its template can still be entered, but
    // March cannot post it.
    Aendere(Stelle(30), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 2, 29}); });
    Buche({410, 30, 700});
    Setze(20, 410, {1});
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(20, werte.Out(), false), 0);
    {
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
        // Two obstacles with different outcomes: the settled centre's voucher is left out and
        // gives the 1 returned, while the one whose values are locked is made and waits, which
        // does not count as left out.
        EXPECT_EQ(BucheMonat({2024, 3, 1}), 1);
    }
    EXPECT_THAT(host.log.Texts(),
                Contains("Diese Dauerbuchung wurde ausgelassen: Bel.Dat. 01.03.2024  Bel.Nr. R1  KSt/KTr 30  "
                         "KoA 410  Betr. 700,00  Wertart: Betrag  Herkunft: Controlling"));
    EXPECT_THAT(Belege(*neuer), ElementsAre("1.3 410 10 100", "1.3 410 20 100"));
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 100, 0));
    EXPECT_FALSE(neuer->IsAktuell()); // cost centre 20 was somebody else's
    // The waiting voucher needs no second run of the month; updating the new batch is enough once
    // the lock is gone.
    EXPECT_EQ(neuer->AktualisiereStapel(), 0);
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 100, 0));
}

TEST_F(Dauerbuchungen, OfAMonthAreMadeAsAWhole) {
    for (int i = 0; i < 4; ++i) Buche({410, 10, 100});
    host.progress.StopAt(50);
    // Nothing may remain of a stopped month, neither batch nor values nor the date of the last
    // one. A batch left behind would hold the name and block the next attempt.
    EXPECT_EQ(BucheMonat({2024, 3, 1}), Status::Stopped);
    host.progress.StopAt(1000);
    EXPECT_FALSE(neuer);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 0, 0));
    EXPECT_TRUE(LetzteUebernahme().IsEmpty());
    EXPECT_EQ(BucheMonat({2024, 3, 1}), 0);

    TKostBuchungsstapelWJ liste(*Wj(), TKostBuchungsstapelWJ::Dauer);
    // The same by place in the list of recurring batches: 0 is the only one here, and 1 is
    // reported by its position.
    EXPECT_EQ(liste.DoDauerbuchungsstapel(Periode({2024, 4, 1}), neuer.Out(), 0), 0);
    EXPECT_EQ(liste.DoDauerbuchungsstapel(Periode({2024, 4, 1}), neuer.Out(), 1), -1);
    EXPECT_EQ(host.log.Texts().back(), "Kann Buchungsstapel nicht finden, Position 1");
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 400, 400}));
}

TEST_F(Dauerbuchungen, GoAlongIntoTheNextFiscalYear) {
    Buche({400, 10, 1200});
    KostEingabePuffer umbuchung = Umbuchung({400, 10, 50}, 20);
    ASSERT_EQ(Neu(umbuchung)->Buche(), 0);
    ASSERT_EQ(BucheMonat({2024, 3, 1}), 0);
    Aendere(Stelle(30), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 2, 29}); });
    Buche({410, 30, 700}); // may be posted again by then
    Stapel("Leasing", TKostBuchungsstapelWJ::Dauer);
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 0, 0, false), 0);

    const Ref<TKostWJ> wj2025 = Wj(2025);
    EXPECT_THAT(Namen(*wj2025), ElementsAre("Leasing", "Miete"));
    TKostBuchungsstapelWJ neue(*wj2025, TKostBuchungsstapelWJ::Dauer);
    Ref<TKostBuchungsstapel> kopie;
    // "Leasing" sorts before "Miete", so the last one is the copy of miete.
    ASSERT_EQ(neue.GetLast(kopie.OutObject()), 0);
    EXPECT_EQ(Belege(*kopie), Belege(*miete));
    EXPECT_EQ(RecordAs<KostDauerBuchungsStapel>(&kopie->GetRecord())->m_LetzteUebernahme, PtDate(2024, 3, 1));
    // Copied templates do not count as postings, so the new year is still regarded as unused.
    EXPECT_FALSE(wj2025->IsBebucht());
    const TPeriode januar = wj2025->PeriodeOf({2025, 1, 1});
    // The 1 is again the template for cost centre 30, copied along but left out. The transfer
    // reaches January with its counter voucher, which gives the 50 on cost centre 20.
    EXPECT_EQ(neue.DoDauerbuchungsstapel(januar, neuer.Out(), *kopie), 1);
    EXPECT_EQ(Frage(400, 20, Wertart::Ist, PeriodeWert::Monat, 0, 0, 1, 2025).monate, Monate({50}));

    // Each year changes its own, until they are copied again.
    ASSERT_EQ(neue.DeleteBuchungsstapel(0), 0);
    ASSERT_EQ(kopie->DeleteStapel(), 0);
    EXPECT_EQ(miete->GetCountBelege(), 3);
    {
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(kopie->GetRecord().Id().id, LockMode::Write), 0);
        // One locked batch stops the copying as a whole, so "Leasing" is not brought back either
        // until the lock is gone.
        EXPECT_EQ(host.Kreis().CopyDauerbuchungsstapel(2), Status::Locked);
    }
    EXPECT_THAT(Namen(*wj2025), ElementsAre("Miete"));
    EXPECT_EQ(host.Kreis().CopyDauerbuchungsstapel(2), 0);
    EXPECT_THAT(Namen(*wj2025), ElementsAre("Leasing", "Miete"));
    EXPECT_EQ(host.Kreis().CopyDauerbuchungsstapel(0), -1);
    // Copying needs a list opened for recurring batches and a year other than its own; otherwise
    // nothing changes.
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).CopyDauerbuchungsstapel(*wj2025), -1);
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj(), TKostBuchungsstapelWJ::Dauer).CopyDauerbuchungsstapel(*Wj()), -1);
    EXPECT_THAT(Namen(*Wj()), ElementsAre("Leasing", "Miete"));
}

// The year is made in autumn, and its first rent is paid in January.
TEST_F(Dauerbuchungen, OfANewYearAreThoseThatTheYearBeforeHasByThen) {
    // The order of entry matters, as the copy is addressed by place later: 1200, 80, 5, 300 and 9
    // stand at 0 to 4.
    const Ref<TKostBelegI> werkstatt = Buche({400, 10, 1200}), alt = Buche({410, 10, 80});
    Buche({410, 20, 5});
    const Ref<TKostBelegI> laden = Buche({400, 20, 300});
    Buche({410, 10, 9});
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 0, 0, false), 0);
    const Ref<TKostWJ> wj2025 = Wj(2025);
    // Opens a new list each time, so batches taken over in the meantime are found. The result is
    // empty if the year has none of that name.
    const auto von2025 = [&](const char* name) {
        Ref<TKostBuchungsstapel> gefundener;
        TKostBuchungsstapelWJ liste(*wj2025, TKostBuchungsstapelWJ::Dauer);
        for (const Ref<TKostBuchungsstapel>& each : Walk<TKostBuchungsstapel>(liste))
            if (each->GetRecord().m_ObjektBezeichnung == name) gefundener = each;
        return gefundener;
    };

    // Entered in the new year: another rent for the store, an end, and something of its own.
    const Ref<TKostBuchungsstapel> kopie = von2025("Miete");
    Ref<TKostBelegI> beleg;
    const auto belege = MakeRef<TKostBuchBelege>(*kopie);
    // Place 3 is the store's 300, which becomes 333, and place 4 is the 9, which is ended. From
    // here on both belong to 2025 and must not be overwritten or come back.
    ASSERT_EQ(belege->GetAt(beleg.OutObject(), 3), 0);
    ASSERT_EQ(Aendere(*beleg, {400, 20, 333}), 0);
    ASSERT_EQ(belege->GetAt(beleg.OutObject(), 4), 0);
    ASSERT_EQ(beleg->Loesche(), 0);
    ASSERT_EQ(belege->GetNew(beleg.Out()), 0);
    KostEingabePuffer eigene = Eingabe({410, 10, 77});
    ASSERT_EQ(beleg->UpdateEingabe(eigene), 0);
    ASSERT_EQ(beleg->Buche(), 0);

    // In the old one until December.
    ASSERT_EQ(Aendere(*werkstatt, {400, 10, 1200.5}), 0);
    ASSERT_EQ(Aendere(*laden, {400, 20, 301}), 0);
    ASSERT_EQ(alt->Loesche(), 0);
    stapel = Stapel("Leasing", TKostBuchungsstapelWJ::Dauer);
    Buche({410, 20, 250});

    TKostBuchungsstapelWJ liste(*wj2025, TKostBuchungsstapelWJ::Dauer);
    const auto buche = [&](const PtDate& monat) {
        const TPeriode periode = wj2025->PeriodeOf(monat);
        EXPECT_EQ(liste.DoDauerbuchungsstapel(periode, neuer.Out(), *kopie), 0);
        return Belege(*neuer);
    };
    // Posting first catches up with 2024. The 80 is gone and 1200 has become 1200.5, which moves
    // it to the end; 333 and 77 stay, the 301 is ignored and the deleted 9 does not return.
    EXPECT_THAT(buche({2025, 1, 1}),
                ElementsAre("1.1 410 20 5", "1.1 400 20 333", "1.1 410 10 77", "1.1 400 10 1200.5"));
    EXPECT_THAT(Belege(*von2025("Leasing")), ElementsAre("5.3 410 20 250"));

    // From then on it has its own.
    stapel = miete;
    // Once January is posted, 2025 no longer follows, so this 1000 must not turn up and February
    // has the same four.
    Buche({410, 10, 1000});
    EXPECT_THAT(buche({2025, 2, 1}), SizeIs(4));
}

// The year after next is there, too, and has another rent already.
TEST_F(Dauerbuchungen, OfTheYearAfterNextFollowBothYearsBefore) {
    const Ref<TKostBelegI> werkstatt = Buche({400, 10, 1200});
    for (const std::int16_t jahr : {2025, 2026})
        ASSERT_EQ(host.Project().CreateWj({jahr, 1, 1}, {jahr, 12, 31}, nullptr, 0, 0, false), 0);
    TKostBuchungsstapelWJ liste(*Wj(2026), TKostBuchungsstapelWJ::Dauer);
    Ref<TKostBuchungsstapel> kopie;
    ASSERT_EQ(liste.GetAt(kopie.OutObject(), 0), 0);
    Ref<TKostBelegI> beleg;
    const auto belege = MakeRef<TKostBuchBelege>(*kopie);
    ASSERT_EQ(belege->GetAt(beleg.OutObject(), 0), 0);
    ASSERT_EQ(Aendere(*beleg, {400, 10, 1500}), 0);

    ASSERT_EQ(Aendere(*werkstatt, {400, 10, 1300}), 0);
    Buche({410, 20, 250});
    ASSERT_EQ(host.Kreis().UebernimmDauerbuchungen(3), 0);
    // The 1500 was changed in 2026 itself and withstands the 1300. The 250 was entered in 2024
    // only after both years existed, so it must pass through 2025 to get here.
    EXPECT_THAT(Belege(*kopie), ElementsAre("5.3 400 10 1500", "5.3 410 20 250"));
}

// Nothing was posted in the next one yet, so it still follows.
TEST_F(Dauerbuchungen, OfAYearThatIsDeletedGoOnInTheNextOne) {
    Buche({400, 10, 1200});
    for (const std::int32_t jahr : {2025, 2026})
        ASSERT_EQ(host.Project().CreateWj({jahr, 1, 1}, {jahr, 12, 31}, nullptr, 0, 0, false), 0);
    Buche({410, 20, 250});
    const Ref<TKostWJ> wj2026 = Wj(2026);
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    // Lets go of the batches of 2024 before their year is deleted.
    miete.Clear();
    stapel.Clear();
    ASSERT_EQ(host.Project().DeleteWJs(0, host.Project().GetWJAnzahl() - 1), 0);
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 0, 0, true), 0);
    ASSERT_EQ(host.Kreis().UebernimmDauerbuchungen(1), 0);
    Ref<TKostBuchungsstapel> bleibende;
    TKostBuchungsstapelWJ liste(*wj2026, TKostBuchungsstapelWJ::Dauer);
    ASSERT_EQ(liste.GetLast(bleibende.OutObject()), 0);
    // The 250 was entered after 2026 had been made and is there although its year is gone. The
    // 2025 made anew has no templates, and taking over must not read this as a deletion of those
    // in 2026.
    EXPECT_THAT(Belege(*bleibende), ElementsAre("5.3 400 10 1200", "5.3 410 20 250"));
}

// What people enter, correct, delete and post in three fiscal years, and what each then has of the one
// before.
class Dauerjahre : public Dauerbuchungen, public testing::WithParamInterface<std::uint32_t> {
protected:
    using Ort = std::pair<std::int32_t, std::string>; // year and batch
    // One template as the model expects it. Numbers start at 1, so herkunft 0 means that the year
    // entered it itself. A copy with betrag equal to uebernommen is untouched and still follows;
    // {103, 2, 1, 102} was changed by its own year and does not.
    struct Vorlage {
        std::int32_t betrag, nummer;
        std::int32_t herkunft = 0, uebernommen = 0; // that of the year before, and its amount by then
    };

    Ref<TKostBuchungsstapel> Finde(const Ort& ort) {
        TKostBuchungsstapelWJ liste(*Wj(ort.first), TKostBuchungsstapelWJ::Dauer);
        for (const Ref<TKostBuchungsstapel>& each : Walk<TKostBuchungsstapel>(liste))
            if (each->GetRecord().m_ObjektBezeichnung == PtString(ort.second)) return each;
        return {};
    }
    // The amount serves as the key, which works because each entry and correction draws a new one.
    // If it is missing, the failure is recorded and a substitute voucher returned, since the
    // callers use the result at once.
    Ref<TKostBelegI> Finde(const Ort& ort, std::int32_t betrag) {
        const auto belege = MakeRef<TKostBuchBelege>(*Finde(ort));
        Ref<TKostBelegI> beleg;
        for (std::int32_t i = 0; belege->GetAt(beleg.OutObject(), i).Ok(); ++i)
            if (beleg->GetRecord().m_Betrag == betrag) return beleg;
        ADD_FAILURE() << betrag << " is lost in " << ort.first << " " << ort.second;
        return Buche({});
    }

    void GebeEin(const Ort& ort, std::int32_t betrag) {
        stapel = Finde(ort);
        if (!stapel) return;
        Buche({410, 10, static_cast<double>(betrag)});
        m_soll[ort].push_back({betrag, ++m_nummer});
    }
    // The voucher has to be found by its old amount before the model takes the new one.
    // uebernommen stays as it was, and this difference is what marks a copy as changed by its own
    // year.
    void Korrigiere(const Ort& ort, Vorlage& vorlage, std::int32_t betrag) {
        EXPECT_EQ(Aendere(*Finde(ort, vorlage.betrag), {410, 10, static_cast<double>(betrag)}), 0);
        vorlage.betrag = betrag;
    }
    void Loesche(const Ort& ort, std::size_t welche) {
        std::vector<Vorlage>& vorlagen = m_soll[ort];
        EXPECT_EQ(Finde(ort, vorlagen[welche].betrag)->Loesche(), 0);
        vorlagen.erase(vorlagen.begin() + static_cast<std::ptrdiff_t>(welche));
    }
    // The model catches up first because posting does so too. Only then is the month counted, and
    // from that point Folge leaves this batch alone.
    void BucheMonat(const Ort& ort) {
        Folge(ort.first);
        const TPeriode periode = Wj(ort.first)->PeriodeOf({ort.first, ++m_gebuchte[ort], 1});
        EXPECT_EQ(
            TKostBuchungsstapelWJ(*Wj(ort.first)).DoDauerbuchungsstapel(periode, neuer.Out(), *Finde(ort)),
            0);
        EXPECT_EQ(neuer->GetCountBelege(), std::ssize(m_soll[ort]));
    }
    void MacheJahr() {
        const auto neues = static_cast<std::int16_t>(++m_letztes);
        ASSERT_EQ(host.Project().CreateWj({neues, 1, 1}, {neues, 12, 31}, nullptr, 0, 0, false), 0);
        Folge(neues);
    }
    void Handle() {
        if (m_letztes < 2026 && Bis(8) == 0) return MacheJahr();
        const Ort ort{2024 + Bis(static_cast<std::size_t>(m_letztes) - 2023), Bis(2) ? "Miete" : "Leasing"};
        // At least 1, as Bis divides by its limit. For an empty batch the place is not used,
        // because the only choice then is to enter something.
        const std::size_t anzahl = m_soll[ort].size(), welche = Bis(std::max<std::size_t>(anzahl, 1));
        // Of seven draws two enter, two correct, and one each deletes, posts a month or takes over
        // from the year before.
        const std::uint32_t was = anzahl ? Bis(7) : 0;
        if (was < 2) return GebeEin(ort, ++m_betrag);
        if (was < 4) return Korrigiere(ort, m_soll[ort][welche], ++m_betrag);
        if (was == 4) return Loesche(ort, welche);
        if (was == 5) return BucheMonat(ort);
        EXPECT_EQ(host.Kreis().UebernimmDauerbuchungen(m_letztes - 2023), 0);
        Folge(m_letztes);
    }

    // Up to a year, each has what the one before has, save for what it changed, ended or posted itself.
    void Folge(std::int32_t bis) {
        // Years go upwards so that 2026 already sees what 2025 has just received.
        for (std::int32_t jahr = 2025; jahr <= bis; ++jahr)
            for (const char* const name : {"Leasing", "Miete"}) {
                std::vector<Vorlage>& eigene = m_soll[{jahr, name}];
                const std::vector<Vorlage>& vorlagen = m_soll[{jahr - 1, name}];
                const bool folgt = m_gebuchte[{jahr, name}] == 0;
                // Drops copies whose template was deleted in the year before, unless this year
                // changed them. Its own entries have no herkunft and stay.
                std::erase_if(eigene, [&](const Vorlage& each) {
                    return folgt && each.herkunft && each.betrag == each.uebernommen &&
                           !std::ranges::count(vorlagen, each.herkunft, &Vorlage::nummer);
                });
                for (const Vorlage& neue : vorlagen) {
                    // Looked up before the push_back below, which may invalidate it; that branch
                    // does not use it any more.
                    const auto kopie = std::ranges::find(eigene, neue.nummer, &Vorlage::herkunft);
                    // The insertion succeeds only the first time a year meets a template, and then
                    // it is copied. One that is known but has no copy left was deleted by this
                    // year and is not brought back. An untouched copy takes over the new amount:
                    // 101/101 becomes 102/102.
                    const bool isNeu = m_bekannte.insert({jahr, neue.nummer}).second;
                    if (!folgt) continue;
                    if (isNeu)
                        eigene.push_back({neue.betrag, ++m_nummer, neue.nummer, neue.betrag});
                    else if (kopie != eigene.end() && kopie->betrag == kopie->uebernommen)
                        kopie->betrag = kopie->uebernommen = neue.betrag;
                }
            }
    }
    void Vergleiche() {
        for (const auto& [ort, vorlagen] : m_soll) {
            // Compared as sets, because taking over a changed amount moves it to the end. No two
            // templates of a batch share an amount, so nothing is lost by this.
            std::set<std::int32_t> ist, soll;
            const Ref<TKostBuchungsstapel> dauer = Finde(ort);
            // A batch that does not exist counts as empty, which is right as long as the model
            // expects nothing in it either.
            for (std::int32_t i = 0; dauer && i < dauer->GetCountBelege(); ++i) {
                Ref<KostBeleg> beleg;
                ASSERT_EQ(dauer->GetRecord().m_setKostBelege.Get(beleg.Out(), i), 0);
                ist.insert(static_cast<std::int32_t>(beleg->m_Betrag));
            }
            for (const Vorlage& each : vorlagen) soll.insert(each.betrag);
            EXPECT_EQ(ist, soll) << ort.first << " " << ort.second;
        }
    }

private:
    // Gives 0 up to grenze - 1; grenze must not be 0.
    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }

    // Seeded with the test parameter alone, so a failing sequence comes out the same when it is
    // run again.
    std::mt19937 m_zufall{GetParam()};
    std::map<Ort, std::vector<Vorlage>> m_soll;
    std::map<Ort, std::int32_t> m_gebuchte;                     // months
    std::set<std::pair<std::int32_t, std::int32_t>> m_bekannte; // what a year has seen of the one before
    std::int32_t m_letztes = 2024, m_nummer = 0, m_betrag = 100;
};
// The end is exclusive, so the seeds are 1 to 8.
INSTANTIATE_TEST_SUITE_P(Zufall, Dauerjahre, testing::Range(1u, 9u));

TEST_P(Dauerjahre, FollowEachOtherUntilTheyArePosted) {
    Stapel("Leasing", TKostBuchungsstapelWJ::Dauer);
    // Stops at the first failure: once model and program differ, later steps would only repeat it.
    // The trace names the step at which it happened.
    for (int schritt = 0; schritt < 40 && !HasFailure(); ++schritt) {
        SCOPED_TRACE(schritt);
        Handle();
        Vergleiche();
    }
}
