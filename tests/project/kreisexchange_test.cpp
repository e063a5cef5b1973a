// A client's two units change places: everybody goes on reading the same data.
#include "modell.h"
#include "zweikreise.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Exchanges the two units of a project and compares what is read before and after. Erwarte is the
// way for refusals: it takes the contents first, makes the call, then demands the status,
// unchanged contents and a text in the log. The tests that succeed read Zahlen for both units
// beforehand and expect the results crosswise, while Nennungen shows which unit each reference
// names now and Waisen that no record lost its owner.
class Tauschtest : public ZweiKreise {
protected:
    void Erwarte(Status code, const char* meldung) {
        const std::set<std::string> vorher = Inhalt();
        EXPECT_EQ(host.Project().ExchangeKostKreis(), code);
        EXPECT_THAT(Geaendert(vorher), IsEmpty()) << meldung;
        EXPECT_THAT(testing::PrintToString(host.log.Texts()), HasSubstr(meldung));
    }
};

} // namespace

TEST_F(Tauschtest, GivesEachUnitThePlaceOfTheOther) {
    const auto selbst = MakeRef<KostKonsMandant>(host.Base()); // a member of his own consolidation
    selbst->m_TopfKK = host.Kreis(1).TopfId();
    selbst->m_ulNummer = host.Mandant().GetMandantNr();
    selbst->m_setEntries = {{0, 1, 99, 0}};
    ASSERT_EQ(selbst->Store(), 0);
    // Taken before the exchange, since they are the expected values afterwards. Entry 2 holds 1007
    // in one unit and 2009 in the other; with equal numbers the crosswise comparison would succeed
    // without any exchange.
    const std::vector<Monate> erste = Zahlen(0), zweite = Zahlen(1);
    EXPECT_EQ(erste[2], Monate(12, 1007));
    EXPECT_EQ(zweite[2], Monate(12, 2009));
    ASSERT_EQ(host.Project().ExchangeKostKreis(), 0);
    EXPECT_EQ(selbst->m_setEntries.front().Kreis, 1);
    host.Restart();

    EXPECT_EQ(Zahlen(1), erste);
    EXPECT_EQ(Zahlen(0), zweite);
    EXPECT_THAT(Nennungen(), ElementsAre("ko2[10][1]", "ko1[10][1]", "2", "1", "18 in 118", "118 in 18"));
    EXPECT_TRUE(HasKommentar());
    // Names stay with the place: unit 0 is still KOST 1, though its entry 2 is now 2009.
    EXPECT_EQ(host.Kreis(0).GetBez(), "KOST 1");
    EXPECT_EQ(host.Kreis(1).GetBez(), "KOST 2");
    EXPECT_TRUE(host.Project().IsLiquidVorschauKost2()) << "with its data";
    PtDate monat(0);
    EXPECT_EQ(host.Project().GetDateGesperrt(monat), 0);
    EXPECT_EQ(monat, PtDate(2024, 1, 1)) << "stays closed";
    EXPECT_THAT(TJobkette::EnumJobketten(host.Mandant(), 18), IsEmpty());
    EXPECT_EQ(host.berichte.Geloescht().size(), 1u);
    EXPECT_THAT(Waisen(host), IsEmpty());
}

TEST_F(Tauschtest, TwiceChangesNothing) {
    // Done before the contents are taken: what the first exchange removes or changes for good
    // would otherwise count as a difference after the second.
    EXPECT_EQ(JK_Auftraege::DeleteAuftraege(host.Mandant(), 18), 0); // they don't come back
    EXPECT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    const std::set<std::string> vorher = Inhalt();
    ASSERT_EQ(host.Project().ExchangeKostKreis(), 0);
    // Shows that one exchange does change records; two calls that do nothing would pass the last
    // check as well.
    EXPECT_FALSE(Geaendert(vorher).empty());
    ASSERT_EQ(host.Project().ExchangeKostKreis(), 0);
    EXPECT_THAT(Geaendert(vorher), IsEmpty());
}

TEST_F(Tauschtest, IsRefusedWhileSomebodyWouldReadOtherData) {
    const Ref<TMandant> gruppe = host.AddMandant(20, "Gruppe");
    const auto mitglied = MakeRef<KostKonsMandant>(gruppe->GetBase());
    mitglied->m_ulNummer = host.Mandant().GetMandantNr();
    mitglied->m_setEntries = {{}};
    ASSERT_EQ(mitglied->Store(), 0);
    Erwarte(Status::Failed, "Die Konsolidierung von Mandant 20");
    ASSERT_EQ(mitglied->Delete(), 0);

    EXPECT_EQ(host.Project().UnLockProject(0), 0);
    const auto login = host.OtherLogin();
    ASSERT_EQ(login->Lock(host.Project().GetRecord()->Id().id, LockMode::Read), 0);
    Erwarte(-2, "Sperren");
}

TEST_F(Tauschtest, NeedsTheRightToSeeAllCostCentres) {
    LogInBerta({1});
    Erwarte(Status::Failed, "Sie dürfen nicht alle sehen");
}

TEST_F(Tauschtest, IsAllOrNothingWhenTheProcessDies) {
    const std::vector<Monate> erste = Zahlen(0), zweite = Zahlen(1);
    // Once LassSterben is through, the result has to be the whole exchange, with the same
    // references as in the undisturbed case.
    LassSterben([&] { return host.Project().ExchangeKostKreis(); });
    EXPECT_EQ(Zahlen(1), erste);
    EXPECT_EQ(Zahlen(0), zweite);
    EXPECT_THAT(Nennungen(), ElementsAre("ko2[10][1]", "ko1[10][1]", "2", "1", "18 in 118", "118 in 18"));
    EXPECT_THAT(Waisen(host), IsEmpty());
}

// Formulas of a model are those of other clients, too.
TEST_F(Tauschtest, IsRefusedWhereAModelNamesAUnit) {
    const auto modell = NeuesModell(host);
    // Row 79 (80 - 1) gets a formula without a unit and the exchange works; row 80 gets one with
    // unit 0 and the next exchange is refused.
    for (const std::int32_t quelle : {-1, 0}) {
        Ref<TKostZeile> zeile;
        ASSERT_EQ(modell->GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 80 + quelle, TKostZeile::Ergebnis),
                  0);
        SetzeFormel(*zeile.As<TKostKennZahl>(), quelle);
        Folge(host.Kreis(1), *modell, StammZeilen);
        if (quelle == 0)
            Erwarte(Status::Failed, "Die Formel der Ergebniszeile 80 nennt einen Kostkreis");
        else
            EXPECT_EQ(host.Project().ExchangeKostKreis(), 0) << "it names none";
    }
}
