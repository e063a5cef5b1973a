// Vouchers are posted at random, and reports of every kind show random columns of them. Behind each cell
// there are vouchers that add up to it, or there is no list.

#include "betrieb.h"
#include "postings/belege.h"
#include "reports/berichte.h"
#include "reports/uebersicht.h"
#include "values/belegliste.h"
#include "values/kostumlage.h"

#include <random>

namespace {

// The loops and draws below count cost centres from 1 to Stellen. Number 1 is the source of the
// allocation, the others can receive it.
constexpr std::int32_t Stellen = 4, Umlage = 200;
constexpr std::array Arten{100, 110, 120};

// The parameter is the seed, and its parity also picks the fiscal year: odd seeds begin it in
// January, even ones in July.
class Belegzufall : public Berichtstest, public testing::WithParamInterface<std::uint32_t> {
protected:
    // The order matters: rows and cost centres exist before vouchers are posted, and carried
    // forward values are updated after the last of them. Checks here are EXPECT, since ASSERT
    // can't be used in a constructor.
    Belegzufall()
        : Berichtstest(GetParam() % 2 ? 1 : 7) // the month in which fiscal years begin
        , m_zufall(GetParam()) {
        for (const std::int32_t art : Arten) Zeile(art, TKostZeile::Kostenart);
        Aendere(Art(Arten[0]), [](TKostArt& art) { art.SetFix(30); });
        // This row shows its values with the opposite sign, which is why the test compares amounts
        // without their sign in its second check.
        Aendere(Art(Arten[1]), [](TKostArt& art) { art.SetVorzUmkehr(true); });
        for (std::int32_t kst = 1; kst <= Stellen; ++kst)
            Aendere(Stelle(kst), [&](TKostStelle& stelle) { stelle.SetVortrag(kst <= 2); });
        Aendere(Zeile<TKostUmlage>(Umlage, TKostZeile::Umlage), [](TKostUmlage& umlage) {
            umlage.SetUmlVerfahren(TKostUmlage::Manuell);
            EXPECT_EQ(umlage.SetQuelleKstNr(1), 0);
        });
        // Groups may hold groups: 11 contains 10 and 4, and so the values of 1, 3 and 4.
        Stelle(10, {1, 3});
        Stelle(11, {10, 4});
        for (const std::int32_t funktion : {6, 7}) // what is settled on the report's date, and what is not
            Aendere(Stelle(14 + funktion), [&](TKostStelle& bereich) {
                bereich.SetBereich(true);
                bereich.SetTraegerFkt(funktion);
            });
        Zeile(300, TKostZeile::Statistik);
        Setze(1, 300, Monate(12, 5), Wertindex::Ist, 2024, 2);
        Setze(2, 100, Monate(12, 70), Wertindex::Plan);
        // The terms get the numbers from 400 on, in their order here. Z400 in the fourth one is
        // thus the first key figure, and inserting a term ahead of it would change what it refers
        // to.
        std::int32_t nummer = 400;
        for (const char* const term :
             {"Addition(Z100,Z110)", "Multiplikation(Addition(Z100,Z120),K-1)", "Subtraktion(Z100,Z110)",
              "Addition(Z100,Z400)", "Addition(Z100,K25)", "Addition(Z100,Z300)", "Addition(Z100,Z200)",
              "Summe(Z100,Z199)", "Summe(Z100,Z300)", "Wenn(Kleiner(Z100,Z110),Z100,Z120)"})
            Kennzahl(nummer++, term, Bis(2) ? "<neurechnen>true</neurechnen>" : "");
        for (const char* const wert : {"fix", "variabel", "Betrag", "Menge"})
            Kennzahl(nummer++, "Addition(Z100,Z110)", std::string("<FixVarMenge>") + wert + "</FixVarMenge>");
        for (int i = 0; i < 80; ++i) Buche();
        for (const std::int32_t kst : {3, 4}) { // which can't be posted on from then on
            Ref<TKostStelle> stelle;
            EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), kst), 0);
            // They are settled on 1 June and 1 July 2024.
            Aendere(stelle, [&](TKostStelle& neu) { neu.SetAbgerechnet(true, {2024, kst + 3, 1}); });
        }
        EXPECT_EQ(host.Kreis().UpdateVortrag2(0, true, true), 0);
        EXPECT_EQ(host.Project().SetBuMonate({2024, 10, 1}, PtDate(0)), 0); // the forecast begins there
    }

    // Gives 0 to grenze - 1; grenze must not be 0. Each draw moves the generator on, so adding or
    // removing one changes all later data of the same seed.
    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    std::uint16_t Eine(std::size_t grenze) { return static_cast<std::uint16_t>(Bis(grenze)); }

    Ref<TKostArt> Art(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        return zeile.As<TKostArt>();
    }

    // Posts one voucher in a batch of its own, in 2023 or 2024. It returns nothing because
    // ASSERT_EQ leaves the function, which ends this voucher only and not the constructor's loop.
    void Buche() {
        const Ref<TKostWJ> wj = Wj(2023 + static_cast<std::int32_t>(Bis(2)));
        const TPeriode periode(static_cast<std::int32_t>(1 + Bis(12)), wj->GetBeginn(), wj->GetEnde());
        // About one voucher in five is an allocation. Batch, input buffer and fields must all
        // agree on that.
        const bool umlage = Bis(5) == 0;
        Ref<TKostBuchungsstapel> stapel;
        ASSERT_EQ(TKostBuchungsstapelWJ(*wj, umlage ? TKostBuchungsstapelWJ::Umlagen
                                                    : TKostBuchungsstapelWJ::Buchbare)
                      .AddBuchungsstapel(stapel.Out(), "S" + PtString(++m_stapel), periode, Kostenrechnung),
                  0);
        KostEingabePuffer eingabe(false, umlage);
        eingabe.BelegDatum.Aendere(periode.Datum());
        eingabe.KostenStelle.Aendere(PtString(1 + Bis(Stellen)));
        if (umlage) {
            eingabe.UmlageKSt.Aendere("1");
            // Draws 2 to 4, so that cost centre 1 never allocates to itself.
            eingabe.KostenStelle.Aendere(PtString(2 + Bis(Stellen - 1)));
            eingabe.Wertart.Aendere(std::int32_t{Belegwert::MengeMalPreis});
            eingabe.Menge.Aendere(1 + Bis(9));
            eingabe.Preis.Aendere(12.5);
        } else {
            eingabe.KostenArt.Aendere(PtString(Arten[Bis(Arten.size())]));
            eingabe.Wertart.Aendere(static_cast<std::int32_t>(1 + Bis(4)));
            // Between 0.01 and 300.00, in whole cents.
            eingabe.SetBetrag((1 + Bis(30'000)) / 100.0);
        }
        Ref<TKostBelegI> beleg;
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()), 0);
        ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
        ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    }

    sSpalte Zufallsspalte() {
        // Ist stands here three times and so makes up half of the draws.
        constexpr std::array wertarten{
            Wertart::Ist,           Wertart::Ist, Wertart::Ist, Wertart::Plan, Wertart::Fortschreibung,
            Wertart::JahressummeIst};
        // The last argument runs from -6 to 2. The subtraction is unsigned and wraps round for
        // draws below 6; the cast to 16 bits turns that back into a negative number.
        sSpalte spalte = Spalte(ArtWert, wertarten[Bis(wertarten.size())], Eine(ZeitRestjahr + 1),
                                static_cast<std::int16_t>(Bis(9) - 6));
        // Half of the columns take the total amount outright, and two thirds the month of the
        // report, so that enough cells can be explained by vouchers.
        spalte.op[0].betrag = Bis(2) ? std::uint16_t{BetragGesamt} : Eine(BetragMenge + 1);
        spalte.op[0].monat = Bis(3) ? std::uint16_t{MonatAuswertung} : Eine(MonatLetzter + 1);
        spalte.nachkomma = 2;
        return spalte;
    }

    // Of all rows and cost centres, or of one where a report has lists for one only.
    Ref<TKostFlexReportDescr> Bericht(std::int32_t art) {
        const auto auswertung = Auswertung("100-499", "1-99", Spalten({Zufallsspalte(), Zufallsspalte()}));
        Ref<TKostFlexReportDescr> bericht;
        // The 28th exists in every month, whichever is drawn.
        const PtDate datum(2024, static_cast<std::int32_t>(1 + Bis(12)), 28);
        EXPECT_EQ(CreateBericht(host.Kreis(), art, auswertung.Get(), datum, 0, bericht.Out()), 0);
        if (art == Kostenartenliste) bericht->SetZeile(EineZeile().Get());
        if (art == Kostenstellenliste) bericht->SetKostenstelle(EineStelle().Get());
        // This report has its columns set one by one, so both are drawn anew for it.
        if (art == Kostenartenuebersicht) {
            sSpalte spalte = Zufallsspalte();
            (void)bericht.As<TUebersichtReportDescr>()->SetSpalte(spalte);
            spalte = Zufallsspalte();
            (void)bericht.As<TUebersichtReportDescr>()->SetSpalte(spalte);
        }
        EXPECT_EQ(bericht->Init(), 0);
        return bericht;
    }
    Ref<TKostZeile> EineZeile() {
        const auto& alle = host.Kreis().GetZeilenVerwaltung()->Alle();
        return alle[Bis(alle.size())];
    }
    Ref<TKostStelle> EineStelle() {
        const auto& alle = host.Kreis().GetStellenVerwaltung()->Alle();
        return alle[Bis(alle.size())];
    }

private:
    // Seeded once, and shared by the set-up and by the reports drawn in the test.
    std::mt19937 m_zufall;
    std::int32_t m_stapel = 0;
};

} // namespace

// Draws 160 reports per seed and asks for the vouchers behind each value. A negative count means
// that there is no list.
TEST_P(Belegzufall, FindsVouchersThatAddUpToEachCell) {
    std::int32_t erklaert = 0, abgelehnt = 0;
    for (int lauf = 0; lauf < 40; ++lauf) {
        for (const std::int32_t art :
             {Kostenstellenliste, Kostenartenliste, Kostenstellenuebersicht, Kostenartenuebersicht}) {
            const Ref<TKostFlexReportDescr> bericht = Bericht(art);
            for (const auto& zeile : bericht->Zeilen()) {
                for (std::int32_t spalte = 0; spalte < bericht->AnzahlWertspalten(); ++spalte) {
                    TKostBelegContainer belege;
                    const std::int32_t anzahl = bericht->GetBelege(*zeile, spalte, belege);
                    // A count of 0 adds to neither number but is still checked: a cell without
                    // vouchers has to be 0.
                    anzahl > 0 ? ++erklaert : abgelehnt += anzahl < 0;
                    if (anzahl < 0) continue;
                    const double zelle = zeile->Zellen()[static_cast<std::size_t>(spalte)].wert;
                    // First the balance as the list came, with the sign of the row; then the one
                    // worked out anew from its vouchers, where only the size must agree.
                    EXPECT_NEAR(belege.saldo, zelle, 0.001);
                    belege.RechneSaldo(); // which rows may show with the opposite sign
                    const Zelladresse wo = bericht->AdresseOf(*zeile, static_cast<std::size_t>(spalte));
                    const auto& op = wo.spalte->spalte.op[0];
                    ASSERT_NEAR(std::abs(belege.saldo), std::abs(zelle), 0.001)
                        << art << ": row " << wo.zeile << " of " << wo.kst << ", period " << op.zeitraum
                        << ", amount " << op.betrag << ", kind " << op.wertart << ", from "
                        << belege.von.m_sJahr << "-" << +belege.von.m_bMonat << " to " << belege.bis.m_sJahr
                        << "-" << +belege.bis.m_bMonat;
                }
            }
        }
    }
    // Without these limits the test would also pass if nearly every cell were refused, or none.
    EXPECT_GT(erklaert, 500);
    EXPECT_GT(abgelehnt, 500);
}
// The end of the range is not included: the seeds are 1 to 4, two for each beginning of the fiscal
// year.
INSTANTIATE_TEST_SUITE_P(Laeufe, Belegzufall, testing::Range(1u, 5u));
