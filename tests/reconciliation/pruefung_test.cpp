/*
 * Damages a small, consistent set of vouchers and balances and checks what the reconciliation says
 * about it, and that it says nothing where all agrees. The fixture adds an allocation run and a
 * distribution by key to the company of Abstimmung. The tests post more or change the closed file
 * by SQL, then compare the code and the lines of the answer. Steps build on each other, as they
 * share one file and the batch held in stapel.
 */
#include "damage.h"
#include "postings/verteilung.h"
#include "postings/verteilungslauf.h"
#include "schaeden.h"
#include "values/kostumlagen.h"

namespace {

using testing::HasSubstr;
using testing::IsEmpty;

class Pruefung : public Abstimmung {
protected:
    using Abstimmung::Abstimmung;

    // Gives 70 % of row 400 of cost centre 10 to 20 and 30 % to 30, up to March. The source has
    // 1050 there, 1000 from R1 and 50 from the transfer P2, so 20 gets 735 and 30 gets 315.
    Ref<TKostUmlage> Umlage() {
        const auto umlage = Zeile<TKostUmlage>(210, TKostZeile::Umlage);
        Aendere(umlage, [](TKostUmlage& neu) {
            neu.SetUmlVerfahren(TKostUmlage::NachProzent);
            EXPECT_EQ(neu.SetQuelleKstNr(10), 0);
            neu.SetQuelleZeileNr(400);
            neu.SetKstBezuege({{20, 0, 70}, {30, 0, 30}}, PtDate(0));
        });
        std::vector<KUmlProtoEintr> protokoll;
        bool periodenSumme = false;
        EXPECT_EQ(TKostUmlagen(host.Kreis()).Do(protokoll, {2024, 3, 31}, Wertindex::Ist, periodenSumme), 0);
        EXPECT_EQ(Frage(210, 20).monate.back(), 735);
        return umlage;
    }
    // What the accounting posted without a cost centre.
    void Verteile() {
        Ref<TKostVerteilung> schluessel;
        ASSERT_EQ(TKostVerteilungen(host.Kreis())
                      .CreateKostVerteilung(schluessel.Out(), 4100, TKostVerteilung::Fibukonto),
                  0);
        Aendere(schluessel, [](TKostVerteilung& neu) { neu.SetKstBezuege({{10}, {20}, {30}}, PtDate(0)); });
        ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).AddBuchungsstapel(stapel.Out(), "Übergabe",
                                                                 Periode({2024, 3, 1}), Fibu),
                  0);
        KostEingabePuffer eingabe = Eingabe({410, 0, 100});
        // Cleared instead of left at 0, so that the key of account 4100 has something to divide.
        eingabe.KostenStelle.Aendere({});
        eingabe.Herkunft = Fibu;
        eingabe.Konto.Aendere("4100");
        Erfasse("F1", eingabe);
        std::vector<sProtoVerteilEntry> protokoll;
        std::vector<Ref<TKostBuchungsstapel>> journal;
        // Afterwards stapel is the batch handed back here, no longer the one that F1 went to.
        ASSERT_EQ(
            TKostBuchungsstapelWJ(*Wj()).MakeVerteilung(protokoll, {2024, 3, 31}, stapel.Out(), journal), 0);
        // One voucher for each cost centre of the key.
        EXPECT_EQ(stapel->GetCountBelege(), 3);
    }
    void ErwarteNichts() {
        const Antwort antwort = Stimme();
        EXPECT_EQ(antwort.code, 0);
        EXPECT_THAT(antwort.zeilen, IsEmpty());
    }
};

// The pair holds the first days of two fiscal years. The first year ends on the last day before
// the second, so October 2023 and January 2024 give a short year from 1 October to 31 December
// 2023. The second has to contain January to April 2024.
class Jahre : public Pruefung, public testing::WithParamInterface<std::pair<PtDate, PtDate>> {
protected:
    Jahre()
        : Pruefung(Wirtschaftsjahre{
              {GetParam().first, TMonatJahr::LetzterTag(TMonatJahr::Verschoben(GetParam().second, -1))},
              GanzesJahr(GetParam().second)}) {}
};

TEST_P(Jahre, AgreeWhateverWasPostedAndRun) {
    // Both must carry forward before UpdateVortrag2 runs, or there would be no opening value to
    // compare.
    for (const std::int32_t kst : {10, 20}) {
        Ref<TKostStelle> stelle;
        ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), kst), 0);
        Aendere(stelle, [](TKostStelle& neu) { neu.SetVortrag(true); });
    }
    // The first month of the unit, and statistics without vouchers.
    const Ref<TKostWJ> erstes = Wj(2023);
    ASSERT_EQ(
        TKostBuchungsstapelWJ(*erstes).AddBuchungsstapel(
            stapel.Out(), "Erster", TPeriode(1, erstes->GetBeginn(), erstes->GetEnde()), Kostenrechnung),
        0);
    // Posted while 400 still has 30 % fixed costs, which makes 75 fixed and 175 variable.
    Erfasse("E1", Eingabe({400, 10, 250}));
    // How much was fixed counts as it was posted, whatever the cost type says by now.
    Erfasse("T1", Eingabe({420, 20, 200, Belegwert::Fix}));
    Erfasse("T2", Eingabe({420, 20, 800, Belegwert::Variabel}));
    // This has to follow the posting: at 60 % fixed, E1 would leave 100 variable instead of 175.
    // For 420 the 60 is an amount, not a percentage.
    for (const std::int32_t art : {400, 420}) Aendere(Art(art), [](TKostArt& neu) { neu.SetFix(60); });
    Setze(10, 700, {0, 0, 12}, Wertindex::Ist, 2024, 2);
    Umlage();
    Verteile();
    TKostBuchungsstapelWJ dauer(*Wj(), TKostBuchungsstapelWJ::Dauer);
    ASSERT_EQ(dauer.DoDauerbuchungsstapel(Periode({2024, 4, 1}), stapel.Out(), 0), 0);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    Ref<TKostWerteKSt> werte;
    double eroeffnet = 0;
    ASSERT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
    // Kind 1 is the variable part, 70 % of the 250 of E1, so the opening value keeps the share of
    // the day of posting.
    EXPECT_EQ(werte->GetRecord()->GetValue(eroeffnet, 400, 1, TKostElementWerte::Vortrag), 0);
    EXPECT_EQ(eroeffnet, 175);
    ErwarteNichts();
    host.Restart();
    ErwarteNichts();
}

INSTANTIATE_TEST_SUITE_P(Beginn, Jahre,
                         testing::Values(std::pair(PtDate{2023, 1, 1}, PtDate{2024, 1, 1}),
                                         std::pair(PtDate{2022, 7, 1}, PtDate{2023, 7, 1}),
                                         std::pair(PtDate{2023, 10, 1}, PtDate{2024, 1, 1})));

// The months that it ran by itself are no vouchers' business, unless somebody posted in them.
TEST_F(Pruefung, LeavesWhatRunsWroteOnARowThatIsManualNow) {
    const Ref<TKostUmlage> umlage = Umlage();
    // The values of the run stay in March, although no voucher explains them and the row is manual
    // now.
    Aendere(umlage, [](TKostUmlage& neu) { neu.SetUmlVerfahren(TKostUmlage::Manuell); });
    ErwarteNichts();
    // J1 moves to row 210 together with its 300 in January, so vouchers and balances still agree.
    Beschaedige({Beleg("J1", "m_KostenArt = 210"), Wertsatz(10, 410, 1, "m_dWerte_0 = 0"),
                 Wertsatz(10, 210, 1, "m_dWerte_0 = 300")});
    ErwarteNichts();
    // The batch is still one of January, so the voucher does not make March a month somebody
    // posted in. Otherwise the values of the run would be reported as well.
    Beschaedige({Beleg("J1", "m_Buchungsdatum = '2024-03-00'")});
    EXPECT_THAT(Stimme().zeilen, testing::ElementsAre(HasSubstr("von der Buchung mit der Beleg-Nr. J1")));
    Beschaedige({Beleg("J1", "m_Buchungsdatum = '2024-01-00'")});
    // The variable part of the 735 is 514.5, so 736 upsets the row across its cost centres. Then
    // 10, 20 and 30 each get a line for fixed and one for variable costs, 3 * 2 = 6.
    Beschaedige({Wertsatz(20, 210, 1, "m_dWerte_2 = 736")});
    EXPECT_EQ(Stimme().zeilen.size(), 6) << "each cost centre in March";

    // What a lost cost centre has there still counts.
    Beschaedige(
        {Wertsatz(20, 210, 1, "m_dWerte_2 = 514.5"), "DELETE FROM Kostenstelle WHERE m_ulNummer = 20"});
    // With 514.5 the row balances again. The lost cost centre may have findings elsewhere, but
    // none about row 210.
    EXPECT_THAT(Stimme().zeilen, testing::Each(Not(HasSubstr("Zeile: 210"))));
}

// What an old program brought along without posting it is no fault.
TEST_F(Pruefung, KnowsBatchesOfOldPrograms) {
    // R3 has 700, split into 500 fixed and 200 variable. Both are taken out, so the balances agree
    // with a voucher that was not counted.
    const std::vector<std::string> nichtInWerten = {Beleg("R3", "m_Aktualisiert = 0"),
                                                    Wertsatz(10, 420, 0, "m_dWerte_2 = 0"),
                                                    Wertsatz(10, 420, 1, "m_dWerte_2 = 0")};
    Beschaedige(nichtInWerten);
    EXPECT_EQ(Stimme().code, KostAbstimm::Behebbar);
    // Only the name of the batch changes, and the same state passes.
    Beschaedige({Stapelsatz("März", "m_ObjektBezeichnung = 'Dosimport 03'")});
    ErwarteNichts();
}

TEST_F(Pruefung, LooksForValuesThatAreNoNumbersWhereItIsAskedTo) {
    // 9e999 is beyond the range of a double. It replaces a plan value, which no voucher is
    // compared with, so only the search for invalid numbers meets it.
    Beschaedige({Wertsatz(10, 430, 17, "m_dWerte_0 = 9e999")});
    for (const bool zahlen : {false, true})
        EXPECT_EQ(KostAbstimm(host.Kreis(), false).DoWJs(zahlen, KostAbstimm::AlleJahre),
                  zahlen ? KostAbstimm::Behebbar : 0);
}

// What can't be read is no finding, and mends nothing.
TEST_F(Pruefung, EndsAtDamagedPages) {
    stapel = Stapel("Kasse");
    for (std::uint32_t i = 1000; i < 1200; ++i) { // on many pages
        // A cost type of its own for each voucher makes KostZeile grow too, which is damaged
        // below.
        Kostenarten({static_cast<std::int32_t>(i)});
        Erfasse("K", Eingabe({i, 10, 1}));
    }
    stapel.Clear(); // which would keep the file open
    for (const char* const tabelle :
         {"KostBeleg", "KostBelegWerteIndex", "KostBuchungsStapel_m_setKostBelege",
          "KostWerteKSt_m_setZeileWert", "KostZeile"}) {
        SCOPED_TRACE(tabelle);
        const std::string datei = host.Base().File().Native();
        host.Close();
        // The optional lets the damage end on demand: reset puts the page back, and like the
        // damage itself this has to happen while the base is closed.
        std::optional<DamagedPage> seite(std::in_place, datei, tabelle);
        host.Reopen();
        // Correction is switched on, as the point is that a check that could not read everything
        // changes nothing.
        const Antwort antwort = Stimme(true);
        EXPECT_EQ(antwort.code, Status::Storage);
        EXPECT_THAT(antwort.zeilen, testing::Not(IsEmpty()));
        host.Close();
        seite.reset();
        host.Reopen();
        ErwarteNichts();
    }
}

class Schadensfall : public Pruefung, public testing::WithParamInterface<Schaden> {};

// Number and order of the findings have to match, so an additional line fails the test as well.
TEST_P(Schadensfall, IsNamedAndNothingElse) {
    Beschaedige(GetParam().sql);
    for (int mal = 0; mal < 2; ++mal) { // the first check leaves all as it is
        const Antwort antwort = Stimme();
        EXPECT_EQ(antwort.code, GetParam().antwort);
        std::vector<testing::Matcher<std::string>> meldungen;
        for (const std::string& meldung : GetParam().meldungen) meldungen.push_back(HasSubstr(meldung));
        EXPECT_THAT(antwort.zeilen, testing::ElementsAreArray(meldungen));
    }
}

// GoogleTest builds the test's name from this, so it must be unique within the table and have no
// blanks.
INSTANTIATE_TEST_SUITE_P(Alle, Schadensfall, testing::ValuesIn(Schaeden()),
                         [](const auto& schaden) { return std::string(schaden.param.name); });

} // namespace
