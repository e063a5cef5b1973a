// Units that are emptied, one by one or both.
#include "zweikreise.h"

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// Empties one unit or the whole project and checks that the rest reads as before. The constructor
// gives both units settings that differ from those of a new one, so ErwarteNeu can tell a reset
// unit from an untouched one. What the first unit keeps for both has to outlive it as long as the
// second has data, so the order in which the units are emptied decides when it goes. Refusals are
// judged by comparing Inhalt before and after.
class Leerung : public ZweiKreise {
protected:
    Leerung() {
        for (const std::int32_t nr : {0, 1}) {
            TKostKreis& kreis = host.Kreis(nr);
            KostKreis& record = *kreis.GetRecord();
            // Sets bits 2, 10 and 11. ErwarteNeu wants only bit 3 afterwards, so one of them left
            // over fails the test: 0x8 with 0x4 would be 0xC.
            record.m_ulFlags |= 0xC04;
            record.m_ulGesamtKSt = 1;
            record.m_strBezeichnung = "Werk";
            record.m_mapPropFremdspracheBez.Set(1, "Plant");
            EXPECT_EQ(record.Store(), 0);
            EXPECT_EQ(kreis.SetKostKreisProperty(40, "x"), 0);
            EXPECT_EQ(kreis.SetPlanhochrechnung(Planmethode::Keine, 3), 0);
            Liquiditaetswerte werte;
            werte.kreditlimit.fill(500);
            EXPECT_EQ(Wj(2024, nr)->SetLiquiditaet(werte), 0);
            EXPECT_EQ(Wj(2024, nr)->SetVerteilungsSchluessel(werte.kreditlimit.data(), 0), 0);
        }
        EXPECT_EQ(host.Project().SetZeileSteuer(10, 1), 0);
    }

    // Who holds numbers that the emptied unit had.
    void ErwarteNeu(std::int32_t nr) {
        const KostKreis& record = *host.Kreis(nr).GetRecord();
        EXPECT_EQ(record.m_ulFlags & 0x7FFFFFFF, 0x8u); // the highest bit comes with the first carry-forward
        EXPECT_EQ(record.m_ulFlags2, 0x80000082u);
        EXPECT_EQ(record.m_strBezeichnung, PtString("KOST ") + (nr + 1));
        EXPECT_EQ(record.m_ulGesamtKSt, 0u);
        EXPECT_EQ(record.m_dPlanZuschlag, 0);
        EXPECT_TRUE(record.m_mapPropFremdspracheBez.empty());
        EXPECT_TRUE(record.m_setProperties.IsEmpty());
        ASSERT_EQ(host.Kreis(nr).AlleWJ().size(), 2u);
        EXPECT_EQ(Wj(2024, nr)->GetLiquiditaet(), Liquiditaetswerte());
        // Starts at 1, so the 0 below has to come from the call.
        double anteil = 1;
        Wj(2024, nr)->GetVerteilungsSchluessel(anteil, 0, 0);
        EXPECT_EQ(anteil, 0);
        EXPECT_FALSE(host.Kreis(nr).HasDaten());
    }
    // Asks the 2024 year of the second unit, also after the first was emptied, and turns the
    // answer into a Status: 0 for a month that takes postings, Failed for a closed one.
    Status Buchungsmonat(const PtDate& monat) {
        const Ref<TKostWJ> wj = Wj(2024, 1);
        return wj->IsErlaubteBuchungsPeriode(wj->PeriodeOf(monat), false) ? Status::Done : Status::Failed;
    }
};

} // namespace

TEST_F(Leerung, OfTheSecondUnitLeavesTheFirst) {
    std::vector<Monate> zahlen = Zahlen(0);
    ASSERT_EQ(host.Project().DeleteKostKreis(1, 1), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning), ElementsAre("Ergebniszeile 81 von KOST 1 verliert Werte.",
                                                               "Scorecard \"Ziele\" verliert Werte."));
    // Entries 0 to 5 must survive as they were; from index 6 on, empty months are expected.
    std::fill(zahlen.begin() + 6, zahlen.end(), Monate()); // key figure 81 shows the other unit
    EXPECT_EQ(Zahlen(0), zahlen);
    host.Restart();
    ErwarteNeu(1);
    EXPECT_EQ(Zahlen(0), zahlen);
    EXPECT_TRUE(HasKommentar());
    EXPECT_FALSE(host.Project().IsLiquidVorschauKost2());
    EXPECT_THAT(Nennungen(), ElementsAre("ko1[10][1]", "ko2[10][1]", "1", "", "18 in 18"));
    EXPECT_THAT(TJobkette::EnumJobketten(host.Mandant(), 18), IsEmpty());
    EXPECT_THAT(host.berichte.Geloescht(), testing::SizeIs(1));
    // Only the two things that the warnings named may still turn up here; a list without any entry
    // passes, too.
    EXPECT_THAT(Waisen(host),
                Each(testing::AnyOf(HasSubstr("Ergebniszeile 81"), HasSubstr("Scorecard \"Ziele\""))));
}

TEST_F(Leerung, OfTheFirstUnitLeavesWhatItKeepsForBoth) {
    const Monate mitRisiken = Zahlen(1)[2];
    ASSERT_EQ(host.Project().DeleteKostKreis(0, 0), 0);
    host.Restart();
    ErwarteNeu(0);
    EXPECT_EQ(Zahlen(1)[2], mitRisiken);
    EXPECT_TRUE(HasKommentar());
    EXPECT_EQ(Buchungsmonat({2024, 1, 1}), Status::Failed) << "stays closed";
    std::uint32_t steuer = 1;
    std::int32_t verrechnung = 0;
    EXPECT_EQ(host.Project().GetZeileSteuer(steuer, verrechnung), 0);
    EXPECT_EQ(steuer, 0u) << "was a row of the emptied unit";
    EXPECT_TRUE(host.berichte.Geloescht().empty());

    // The second unit goes last, and with it the comment and the closed month that outlived the
    // first.
    ASSERT_EQ(host.Project().DeleteKostKreis(1, 0), 0); // now nobody needs it any more
    EXPECT_FALSE(HasKommentar());
    EXPECT_EQ(Buchungsmonat({2024, 1, 1}), 0);
    EXPECT_FALSE(host.Project().HasAlternative(Simulation));
    EXPECT_EQ(PtAllSet<Risikokategorie>(host.Base()).GetNum(), 0);
    EXPECT_THAT(Waisen(host), Each(HasSubstr("Scorecard \"Ziele\"")));
}

TEST_F(Leerung, OfTheProjectLeavesNoRecordInAnyPartition) {
    ASSERT_EQ(host.Project().DeleteProjectData(0), 0);
    host.Restart();
    for (const std::int32_t nr : {0, 1}) ErwarteNeu(nr);
    // Goes through the class registry instead of a list of names, so a new partitioned table is
    // covered by itself; those whose first class has no partition may keep records.
    for (const auto& table : ClassInfo::Tables()) {
        if (!table->classes.front()->partition.empty()) {
            EXPECT_EQ(PtAllSet<PtObject>::Make(host.Base(), table->name)->GetNum(), 0) << table->name;
        }
    }
    EXPECT_THAT(Waisen(host), IsEmpty());
    Zeile(10, TKostZeile::Kostenart); // and the unit is used again
    Stelle(1);
    Setze(0, Wertindex::Ist, 5);
    EXPECT_EQ(Zahlen(0).front(), Monate(12, 5));
}

TEST_F(Leerung, IsRefusedAsAWhole) {
    const std::set<std::string> vorher = Inhalt();
    EXPECT_EQ(host.Project().DeleteKostKreis(2, 0), Status::Failed);
    {
        const auto login = host.OtherLogin();
        ASSERT_EQ(login->Lock(host.Project().GetRecord()->Id().id, LockMode::Read), 0);
        EXPECT_EQ(host.Project().DeleteProjectData(0), -2);
    }
    EXPECT_THAT(Geaendert(vorher), IsEmpty());
    LogInBerta({1});
    // Taken anew after the login, so that what LogInBerta changes isn't held against the refused
    // deletion.
    const std::set<std::string> mitRecht = Inhalt();
    EXPECT_EQ(host.Project().DeleteKostKreis(0, 0), Status::Failed);
    EXPECT_THAT(Geaendert(mitRecht), IsEmpty());
}

TEST_F(Leerung, IsAllOrNothingWhenTheProcessDies) {
    // What is begun has to be finished: no row at all may be left, not merely a consistent rest.
    LassSterben([&] { return host.Project().DeleteProjectData(0); });
    EXPECT_EQ(PtAllSet<KostZeile>(host.Base()).GetNum(), 0);
    EXPECT_THAT(Waisen(host), IsEmpty());
}
