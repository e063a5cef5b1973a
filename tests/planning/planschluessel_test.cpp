// Planning keys of a unit: kept, chosen by rows, and removed with their shares.
#include "andererplatz.h"
#include "kosthost.h"

#include "planning/planschluessel.h"
#include "project/kostwj.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A key has a position in the list and a code of its own. Reading and removing go by position,
// which shifts when an earlier key is removed; rows and stored shares name the code. Codes lists
// the codes in order of position, with the standard key, code 0, in front.
class Planschluessel : public testing::Test {
protected:
    TKostKreis& Unit() { return host.Kreis(); }
    std::vector<std::int32_t> Codes() {
        std::vector<std::int32_t> codes;
        for (std::int32_t i = 0; i < Unit().GetPlanschluesselCount(); ++i)
            codes.push_back(Unit().GetPlanschluessel(i)->GetDBIndex());
        return codes;
    }

    KostHost host;
};

} // namespace

TEST_F(Planschluessel, TakeTheFirstFreeCodeUpToTen) {
    EXPECT_THAT(Codes(), ElementsAre(0));
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(Unit().AddPlanschluessel(true));
    EXPECT_THAT(Codes(), ElementsAre(0, 205, 305, 405));
    // Position 2 is code 305. The next new key takes that code again but goes to the end of the
    // list, so 305 then follows 405.
    EXPECT_EQ(Unit().RemovePlanschluessel(2), 0);
    for (int i = 0; i < 7; ++i) ASSERT_TRUE(Unit().AddPlanschluessel(true));
    EXPECT_THAT(Codes(), ElementsAre(0, 205, 405, 305, 505, 605, 705, 805, 905, 1005));
    EXPECT_FALSE(Unit().AddPlanschluessel(true));
    // The standard key cannot be removed, and position 10 is one past the last of the ten.
    EXPECT_EQ(Unit().RemovePlanschluessel(0), Status::Failed);
    EXPECT_EQ(Unit().RemovePlanschluessel(10), Status::Failed);
    EXPECT_FALSE(Unit().GetPlanschluessel(10) || Unit().GetPlanschluessel(-1));

    const auto other = host.OtherLogin();
    ASSERT_EQ(Unit().RemovePlanschluessel(9), 0);
    // There is room for a key now, but the unit's record is locked elsewhere. A key that cannot be
    // saved must not stay in the list either, so the count remains 9.
    ASSERT_EQ(other->Lock(Unit().GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_FALSE(Unit().AddPlanschluessel(true));
    EXPECT_EQ(Unit().GetPlanschluesselCount(), 9);
}

TEST_F(Planschluessel, AreThereAgain) {
    Unit().GetRecord()->m_ulFlags2 |= 0x4000; // smoothing, which the keys take the place of
    ASSERT_EQ(Unit().GetRecord()->Store(), 0);
    TKostPlanschluessel& standard = *Unit().GetPlanschluessel(0);
    standard.SetBezeichnung("gleichmäßig");
    standard.SetVerteilSchlZeile(true);
    standard.SetVertSchluessel(900);
    standard.SetVerteilung(true);
    TKostPlanschluessel& heizung = *Unit().AddPlanschluessel(false);
    // The list is stored as tagged text, so angle brackets and ampersands in a name have to
    // survive writing and reading.
    heizung.SetBezeichnung("Heizung <Öl & Gas>");
    heizung.SetVerteilSchlZeile(true);
    heizung.SetVertSchluessel(99'999'999);
    ASSERT_EQ(Unit().SavePlanschluessel(), 0);

    host.Restart();
    EXPECT_THAT(Codes(), ElementsAre(0, 205));
    const TKostPlanschluessel &erster = *Unit().GetPlanschluessel(0), &zweiter = *Unit().GetPlanschluessel(1);
    EXPECT_EQ(erster.GetBezeichnung(), "Saisonkurve"); // its name is not kept
    EXPECT_TRUE(erster.IsVerteilSchlZeile() && erster.GetVerteilung());
    EXPECT_EQ(erster.GetVertSchluessel(), 900u);
    EXPECT_EQ(zweiter.GetBezeichnung(), "Heizung <Öl & Gas>");
    EXPECT_TRUE(zweiter.IsVerteilSchlZeile());
    EXPECT_EQ(zweiter.GetVertSchluessel(), 99'999'999u);
    EXPECT_TRUE(Unit().IsPlanVertSchluessel());
    // Saving a standard key that distributes by a row has replaced the smoothing flag set at the
    // start.
    EXPECT_FALSE(Unit().IsPlanVertGlaettung());

    Unit().GetPlanschluessel(0)->SetVerteilSchlZeile(false);
    ASSERT_EQ(Unit().SavePlanschluessel(), 0);
    // The key still has 900 as its row, but without the switch the record gets 0.
    EXPECT_EQ(Unit().GetRecord()->m_ulVerteilSchlZeile, 0u);
}

TEST_F(Planschluessel, AreReadFromWhatIsThere) {
    const std::pair<const char*, std::vector<std::int32_t>> faelle[] = {
        {"", {0}},
        {"<listeplanschluessel><planschluessel><dbindex>305</dbindex></planschluessel></listeplanschluessel>",
         {0, 305}},
    };
    for (const auto& [text, codes] : faelle) {
        ASSERT_EQ(Unit().SetKostKreisProperty(28, text), 0);
        // Reads the list anew from the text just stored. The standard key comes first even if the
        // text is empty or does not name it, and a key without a name gets the default one.
        Unit().InitPlanschluesselList();
        EXPECT_EQ(Codes(), codes) << text;
    }
    EXPECT_EQ(Unit().GetPlanschluessel(1)->GetBezeichnung(), "Saisonkurve");
}

TEST_F(Planschluessel, AreChosenByCostTypes) {
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(Unit().AddPlanschluessel(true));
    // A row gets the key whose code it names. An unknown code, no code, a statistics row and a
    // null row lead to the standard key, so in these cases the caller still has a key to work
    // with.
    const struct {
        std::int32_t art;
        std::uint32_t code;
        std::int32_t schluessel;
    } faelle[] = {
        {TKostZeile::Kostenart, 305, 305},
        {TKostZeile::Kostenart, 405, 0}, // none has it
        {TKostZeile::Kostenart, 0, 0},
        {TKostZeile::Statistik, 305, 0},
    };
    std::int32_t nummer = 100;
    for (const auto& [art, code, schluessel] : faelle) {
        Ref<TKostZeile> zeile;
        ASSERT_EQ(Unit().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer++, art), 0);
        zeile.As<TKostArt>()->SetStatZeileSaison(code);
        EXPECT_EQ(Unit().GetPlanschluessel(zeile.Get())->GetDBIndex(), schluessel) << code;
    }
    EXPECT_EQ(Unit().GetPlanschluessel(nullptr)->GetDBIndex(), 0);
}

// Rows would follow a key that nobody chose for them.
TEST_F(Planschluessel, LeaveTheirNumberToTheRowsThatStillHaveIt) {
    for (int i = 0; i < 9; ++i) ASSERT_TRUE(Unit().AddPlanschluessel(true));
    Ref<TKostZeile> miete;
    ASSERT_EQ(Unit().GetZeilenVerwaltung()->CreateZeile(miete.Out(), 100, TKostZeile::Kostenart), 0);
    // The choice has to be saved to count, since it is the rows' codes that keep a number from
    // being given out again.
    const auto waehle = [&](std::uint32_t code) {
        ASSERT_EQ(miete->LockObject(), 0);
        miete.As<TKostArt>()->SetStatZeileSaison(code);
        ASSERT_EQ(miete->SaveDBObj(), 0);
        ASSERT_EQ(miete->UnLockObject(), 0);
    };
    waehle(305);
    // Position 2 is removed twice because 405 moves up when 305 goes.
    for (int i = 0; i < 2; ++i) ASSERT_EQ(Unit().RemovePlanschluessel(2), 0); // 305 and 405
    // 305 would be the first free code, but the row still names it, so the new key gets 405. The
    // row itself falls back to the standard key.
    ASSERT_TRUE(Unit().AddPlanschluessel(true));
    EXPECT_THAT(Codes(), ElementsAre(0, 205, 505, 605, 705, 805, 905, 1005, 405));
    EXPECT_EQ(Unit().GetPlanschluessel(miete.Get())->GetDBIndex(), 0);
    // Nine keys leave room for one more, but the one free code is 305, which the row still names.
    // The refusal says so in the log.
    EXPECT_FALSE(Unit().AddPlanschluessel(true));
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Für einen neuen Planschlüssel ist kein Platz, weil Zeilen noch "
                            "entfernte Planschlüssel nennen."));
    // Once the row has given up 305, the code can be used again.
    waehle(0);
    ASSERT_TRUE(Unit().AddPlanschluessel(true));
    EXPECT_EQ(Codes().back(), 305);
}

TEST_F(Planschluessel, GoWithTheirSharesInAllYearsOrStay) {
    for (const std::int32_t jahr : {2023, 2024})
        ASSERT_EQ(Unit().CreateWJ({jahr, 1, 1}, {jahr, 12, 31}, false, false), 0);
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(Unit().AddPlanschluessel(true));
    const double anteile[12] = {50, 50};
    const std::vector<Ref<TKostWJ>>& jahre = Unit().AlleWJ();
    for (const Ref<TKostWJ>& wj : jahre) {
        // The shares of key 205 lie under the ids 201 to 205 and have to go together. Here each
        // has 50 + 50 and a rest of 1, which is 101 a year and 202 for both years.
        for (std::int32_t id = 201; id <= 205; ++id) ASSERT_EQ(wj->SaveSaisonkurveWJ(anteile, 1, id), 0);
        ASSERT_EQ(wj->SetVerteilungsSchluessel(anteile, 305), 0);
    }
    const auto summe = [&](std::int32_t id) {
        double betrag = 0;
        for (const Ref<TKostWJ>& wj : jahre) {
            double werte[12] = {}, rest = 0;
            EXPECT_EQ(wj->LoadSaisonkurveWJ(werte, rest, id), 0);
            betrag += werte[0] + werte[1] + rest;
        }
        return betrag;
    };
    {
        // The second year cannot be written, so the removal has to fail as a whole: the first year
        // keeps its shares, too, and the sum stays at 202.
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(jahre[1]->GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_NE(Unit().RemovePlanschluessel(1), 0);
    }
    EXPECT_THAT(Codes(), ElementsAre(0, 205, 305));
    EXPECT_EQ(summe(205), 202);
    // Reads the list from the database again, since the key must still be there and not just in
    // memory.
    Unit().InitPlanschluesselList();
    EXPECT_THAT(Codes(), ElementsAre(0, 205, 305));

    EXPECT_EQ(Unit().RemovePlanschluessel(1), 0);
    for (std::int32_t id = 201; id <= 205; ++id) EXPECT_EQ(summe(id), 0) << id;
    // The other key keeps its shares of 100 in each of the two years.
    EXPECT_EQ(summe(305), 200);
    Unit().InitPlanschluesselList();
    EXPECT_THAT(Codes(), ElementsAre(0, 305));
}

namespace {

// Cost types 101, 102 and so on whose codes are from an older database, beside the statistics rows that they
// name.
class AltePlanschluessel : public Planschluessel {
protected:
    AltePlanschluessel() {
        for (const std::int32_t nummer : {205, 300, 4711}) Zeile(nummer, TKostZeile::Statistik);
    }
    Ref<TKostArt> Zeile(std::int32_t nummer, std::int32_t art) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(Unit().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer, art), 0);
        return zeile.As<TKostArt>();
    }
    void AddKostenarten(const std::vector<std::uint32_t>& codes) {
        for (const std::uint32_t code : codes) {
            const auto art = Zeile(101 + static_cast<std::int32_t>(m_arten.size()), TKostZeile::Kostenart);
            // Writes the code into the record directly, as the old database would have it, and not
            // through the row's setter. Numbers go on from 101 over repeated calls.
            static_cast<Kostenart&>(*art->GetRecord()).m_ulStatZeileSaison = code;
            EXPECT_EQ(art->GetRecord()->Store(), 0);
            m_arten.push_back(art);
        }
    }
    // Runs over the cost types of the whole database and not just those of the given unit, so the
    // unit has to pick out its own.
    Status Konvertiere(TBasisKostKreis& kreis) {
        PtOnDemandSet<Kostenart> alle;
        EXPECT_EQ(PtQuery<Kostenart>().Run(host.Base(), alle), 0);
        return kreis.KonvertierePlanschluessel(alle);
    }
    std::vector<std::uint32_t> Gewaehlte() const {
        std::vector<std::uint32_t> codes;
        for (const auto& art : m_arten) codes.push_back(art->GetStatZeileSaison());
        return codes;
    }

    std::vector<Ref<TKostArt>> m_arten;
};

} // namespace

TEST_F(AltePlanschluessel, BecomeKeysOfTheirRows) {
    Unit().GetPlanschluessel(0)->SetVerteilSchlZeile(true);
    Unit().GetPlanschluessel(0)->SetVertSchluessel(300);
    ASSERT_EQ(Unit().SavePlanschluessel(), 0);
    // 102 names a cost type, 999 nothing. 205 is a row here, whichever key is made on the way.
    AddKostenarten({4711, 4711, 102, 999, 205, 300});
    {
        const auto anderer = host.OtherLogin();
        // The fifth row is locked, so the conversion fails, and the rows before it must keep their
        // old codes and no new key may remain.
        ASSERT_EQ(anderer->Lock(m_arten[4]->GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_NE(Konvertiere(Unit()), 0);
        EXPECT_THAT(Gewaehlte(), ElementsAre(4711, 4711, 102, 999, 205, 300));
        EXPECT_THAT(Codes(), ElementsAre(0));
    }
    for (const int mal : {1, 2}) {
        // Both rows with 4711 share one new key, 205. The old 205 means the statistics row of that
        // number and not this key, so it gets 305. Row 300 is what the standard key already uses,
        // so its code becomes 0, as do 102 and 999, which name no statistics row.
        ASSERT_EQ(Konvertiere(Unit()), 0);
        // After the first run the codes mean keys. A second one must not take 205 for the
        // statistics row again.
        EXPECT_THAT(Gewaehlte(), ElementsAre(205, 205, 0, 0, 305, 0)) << mal;
    }
    Unit().InitPlanschluesselList();
    EXPECT_THAT(Codes(), ElementsAre(0, 205, 305));
    const TKostPlanschluessel& neuer = *Unit().GetPlanschluessel(1);
    EXPECT_EQ(neuer.GetBezeichnung(), "Zeile 4711");
    EXPECT_TRUE(neuer.IsVerteilSchlZeile());
    EXPECT_EQ(neuer.GetVertSchluessel(), 4711u);
}

TEST_F(AltePlanschluessel, GiveWayWhereThereAreTen) {
    for (int i = 0; i < 9; ++i) ASSERT_TRUE(Unit().AddPlanschluessel(true));
    AddKostenarten({205, 4711, 305});
    ASSERT_EQ(Konvertiere(host.Kreis(1)), 0) << "the other unit, which has none of them";
    EXPECT_THAT(Gewaehlte(), ElementsAre(205, 4711, 305));
    ASSERT_EQ(Konvertiere(Unit()), 0);
    // With ten keys there is no place for one by row 4711, so that cost type goes back to the
    // standard key. 305 is a key as well and stays.
    EXPECT_THAT(Gewaehlte(), ElementsAre(205, 0, 305)) << "205 is a key already";

    // A model has no keys.
    ASSERT_EQ(Konvertiere(*MakeRef<TModellKostKreis>(Unit().GetRecord())), 0);
    EXPECT_THAT(Gewaehlte(), ElementsAre(0, 0, 0));
}

TEST(PlanschluesselAnZweiPlaetzen, KeepWhatTheOtherOneMade) {
    // The other place saves a list in which 205 has a new name, 305 is gone and 405 is new, while
    // this one still has its own state in memory.
    AndererPlatz anderer([](TBasisKostKreis& kreis) {
        return kreis.SetKostKreisProperty(
            28, "<listeplanschluessel>"
                "<planschluessel><bezeichnung>Heizung</bezeichnung><dbindex>205</dbindex></planschluessel>"
                "<planschluessel><bezeichnung>Strom</bezeichnung><dbindex>405</dbindex></planschluessel>"
                "</listeplanschluessel>");
    });
    KostHost host;
    TKostKreis& kreis = host.Kreis();
    const auto gezeigt = [&] {
        PtString text;
        for (std::int32_t i = 1; i < kreis.GetPlanschluesselCount(); ++i)
            text += PtString(kreis.GetPlanschluessel(i)->GetDBIndex()) + " " +
                    kreis.GetPlanschluessel(i)->GetBezeichnung() + " ";
        return text;
    };
    for (const char* const name : {"Gas", "Wasser"}) {
        kreis.AddPlanschluessel(false)->SetBezeichnung(name);
        ASSERT_EQ(kreis.SavePlanschluessel(), 0);
    }
    TKostPlanschluessel& gas = *kreis.GetPlanschluessel(1);
    // This change and the key after it are not saved yet when the other place writes its list.
    gas.SetVertSchluessel(900);
    kreis.AddPlanschluessel(false)->SetBezeichnung("Miete"); // 405, too

    ASSERT_TRUE(anderer.Arbeitet(host.Base()));
    // Saving merges both lists. 205 takes the other's name but keeps the row 900 set here, 305
    // goes because the other place removed it, and 405 is Strom, so Miete moves to the free 305.
    EXPECT_EQ(kreis.SavePlanschluessel(), 0);
    EXPECT_EQ(gezeigt(), "205 Heizung 405 Strom 305 Miete ");
    // The merge has to update the key in place, since callers may still hold a reference to it.
    EXPECT_EQ(kreis.GetPlanschluessel(1), &gas);
    host.Restart();
    // The standard key and the three merged ones have been stored, together with the row 900.
    EXPECT_EQ(host.Kreis().GetPlanschluesselCount(), 4);
    EXPECT_EQ(host.Kreis().GetPlanschluessel(1)->GetVertSchluessel(), 900u);
}
