// Whatever way values and vouchers come in, the check finds nothing.
#include "abstimmung.h"
#include "consolidation/gruppe.h"
#include "import/importfall.h"
#include "reports/salden.h"

namespace {

using testing::IsEmpty;

// Each test runs once for every start value given below, which Import receives.
class Dateien : public Import, public testing::WithParamInterface<std::int32_t> {
protected:
    Dateien()
        : Import(GetParam()) {
        host.Kreis().SetUsed();
    }
};

// Closing periods of other programs belong to the last month.
TEST_P(Dateien, AndTransfersAgreeWithWhatTheyPosted) {
    Format("Kostenart Kostenstelle Betrag Menge DatumBuch");
    // The lines cover a negative amount, a missing amount and a quantity with decimals, 3.125,
    // each of which has to agree with what is posted.
    EXPECT_EQ(Lade("400;10;1000;5;05.01.2024\n410;20;-7,77;0;31.12.2024\n900;10;0;3,125;05.12.2024\n"), 0);
    // No calendar has months 13 to 15, so only the batch carries them, while its voucher is dated
    // 31 December.
    for (const std::int32_t periode : {13, 14, 15}) {
        Ref<TKostBuchungsstapel> stapel;
        ASSERT_EQ(Wj()->GetBuchungsStapel(VxGUID::New(), {2024, periode, 1}, "Abschluss", Fibu, stapel.Out()),
                  0);
        KostEingabePuffer eingabe;
        eingabe.BelegDatum.Aendere({2024, 12, 31});
        eingabe.KostenArt.Aendere(410);
        eingabe.KostenStelle.Aendere(10);
        eingabe.Wertart.Aendere(static_cast<std::int32_t>(Belegwert::Gesamt));
        // The month serves as the amount too: 13 + 14 + 15 = 42, so a closing batch that went
        // missing would show in the sum below.
        eingabe.SetBetrag(periode);
        Ref<TKostBelegI> beleg;
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()), 0);
        ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0) << testing::PrintToString(host.log.Texts());
        ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    }
    EXPECT_EQ(Frage(410, 10).monate.back(), 42);
    EXPECT_THAT(Stimme(host, host.Kreis()).zeilen, IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Beginn, Dateien, testing::Values(1, 7));

TEST_F(Gruppe, AgreesWithWhatItsMembersHave) {
    BeginneAlle();
    a.Zeile(700, TKostZeile::Statistik);
    gruppe.Zeile(700, TKostZeile::Statistik);
    a.Buche({2024, 1, 1}, 100, 400, 1000);
    b.Buche({2024, 1, 1}, 100, 400, 200, Belegwert::Gesamt);
    b.Buche({2024, 2, 1}, 200, 410, 3, Belegwert::Menge);
    a.Setze({2024, 1, 1}, 100, 700, {12.345}, Wertindex::Ist, 2);
    a.Setze({2024, 1, 1}, 100, 410, {50, 60});
    EXPECT_EQ(Konsolidiere(), 0);
    // 1000 from a and 200 from b make 1200 in January.
    EXPECT_EQ(gruppe.Betraege({2024, 1, 1}, 100, 400), Monate({1200}));
    // The test posts nothing to the group itself, yet its values must pass the check like those of
    // its members.
    for (const Firma* const firma : {&gruppe, &a, &b}) {
        firma->Kreis().SetUsed();
        EXPECT_THAT(Stimme(host, firma->Kreis()).zeilen, IsEmpty()) << firma->Nummer();
    }
}

TEST_F(KompakteSalden, AgreeWithNoVouchers) {
    EXPECT_EQ(EditObject(host.Kreis(), [&] { host.Kreis().SetUsed(); }), 0);
    // Without values the check would have nothing to compare, so this makes sure that there are
    // some.
    EXPECT_NE(Frage(4000, 1).monate, Monate());
    EXPECT_THAT(Stimme(host, host.Kreis()).zeilen, IsEmpty());
    // Asked again after a restart, so that what was stored counts too.
    host.Restart();
    EXPECT_THAT(Stimme(host, host.Kreis()).zeilen, IsEmpty());
}

} // namespace
