/*
 * Checks the settings that say which cost centres of which member clients go into a consolidated
 * unit, and to which cost centre there. The fixture makes settings objects for the host's unit,
 * fills them through Add and asks them for their members and targets. Several tests save one
 * object and read the result through another, which shows what was really stored. Objects alive at
 * the same time work on the same stored settings, and the one opened first is the one that may
 * save, so it matters where an object's block ends.
 */
#include "consolidation/konsolidierung.h"

#include "kosthost.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Konsolidierungseinstellungen : public testing::Test {
protected:
    Ref<TKostKonsolidierung> Einstellungen() { return MakeRef<TKostKonsolidierung>(host.Kreis()); }

    // A range of cost centres of a member, who is made where he is missing.
    static Ref<TKostKonsMandant> Add(TKostKonsolidierung& wo, std::uint32_t mandant, KostKonsEntry werte) {
        Ref<TKostKonsMandant> neuer;
        // A status from 0 up will do, since a number that is already a member is handed out again:
        // the second Add for 4711 below extends the first.
        EXPECT_GE(wo.AddMandant(neuer.Out(), mandant), 0);
        KostKonEntry* eintrag = nullptr;
        neuer->AddEntry(eintrag);
        // The unit comes first, because overlaps are looked for within a unit and a new entry
        // starts in unit 0. With the unit set last, {1, 100, 199} beside {0, 100, 199} would be
        // refused.
        EXPECT_EQ(eintrag->SetKreis(werte.Kreis), 0);
        EXPECT_EQ(eintrag->SetVonKSt(werte.VonKSt), 0);
        // The end has to follow the start: an entry without a start refuses it.
        EXPECT_EQ(eintrag->SetBisKSt(werte.BisKSt), 0);
        if (werte.DestKSt) {
            EXPECT_EQ(eintrag->SetDestKSt(werte.DestKSt), 0);
        }
        return neuer;
    }
    static std::vector<std::uint32_t> Nummern(const TKostKonsolidierung& wo) {
        std::vector<std::uint32_t> nummern;
        for (const Ref<TKostKonsMandant>& mandant : wo.Alle()) nummern.push_back(mandant->GetNummer());
        return nummern;
    }
    static std::uint32_t Ziel(const TKostKonsMandant& mandant, std::int32_t kreis, std::uint32_t kst) {
        std::uint32_t ziel = 0;
        const bool found = mandant.GetDestKSt(ziel, kreis, kst).Ok();
        // A target of 0 stands for none, so status and number have to tell the same.
        EXPECT_EQ(found, ziel != 0);
        return ziel;
    }

    KostHost host;
};

TEST_F(Konsolidierungseinstellungen, AreFoundAgain) {
    {
        const auto neue = Einstellungen();
        EXPECT_THAT(Nummern(*neue), IsEmpty());
        // Set before the members are added, so 4712 takes it as his own way; the change to
        // Dynamisch further down does not reach him.
        neue->SetKStMapping(KStZuordnung::Fest);
        // The higher number goes in first; the list read later is sorted by number.
        Add(*neue, 4712, {0, 100, 199, 900});
        Add(*neue, 4711, {1, 300, 399, 0});
        Add(*neue, 4711, {0, 1, 50, 901});
        neue->SetGlobalKStMapping(true);
        neue->SetKStMapping(KStZuordnung::Dynamisch);
        ASSERT_EQ(neue->Save2DB(false), 0);
        ASSERT_EQ(neue->Save2DB(false), 0) << "again, and nobody is there twice";
    }
    // The object that saved is gone by now, so what the next one shows has to come from the stored
    // settings.
    host.Restart();
    const auto gelesene = Einstellungen();
    ASSERT_THAT(Nummern(*gelesene), ElementsAre(4711, 4712));
    EXPECT_TRUE(gelesene->IsGlobalKStMapping());
    const TKostKonsMandant& zweiter = *gelesene->Alle()[1];
    // The global way counts here: 900 + 150 = 1050.
    EXPECT_EQ(Ziel(zweiter, 0, 150), 1050u);
    gelesene->SetGlobalKStMapping(false);
    EXPECT_EQ(Ziel(zweiter, 0, 150), 900u) << "his own way was stored, too";
    EXPECT_TRUE(gelesene->Alle()[0]->IsKostkreis(0));
    EXPECT_TRUE(gelesene->Alle()[0]->IsKostkreis(1));
    PtString datum, user;
    bool nurAnlage = false;
    zweiter.GetChangeDate(datum, nurAnlage);
    EXPECT_EQ(datum, "15.03.2024");
    // The second save had nothing to change, so it does not turn the date of making into one of
    // changing.
    EXPECT_TRUE(nurAnlage);
}

TEST_F(Konsolidierungseinstellungen, MapCostCentres) {
    const auto einstellungen = Einstellungen();
    const auto mandant = Add(*einstellungen, 4711, {0, 1000, 1999, 100});
    const auto zielOf = [&](KStZuordnung zuordnung, std::uint32_t kst) {
        mandant->SetKStMapping(zuordnung);
        return Ziel(*mandant, 0, kst);
    };
    EXPECT_EQ(zielOf(KStZuordnung::Gleich, 1500), 1500u);
    EXPECT_EQ(zielOf(KStZuordnung::Fest, 1500), 100u);
    // Dynamisch adds the whole number to the target, 100 + 1500, and not the distance from the
    // start of the range, which would give 600.
    EXPECT_EQ(zielOf(KStZuordnung::Dynamisch, 1500), 1600u);
    // One past the end: 1999 still belongs to the range.
    EXPECT_EQ(zielOf(KStZuordnung::Gleich, 2000), 0u);
    EXPECT_EQ(Ziel(*mandant, 1, 1500), 0u) << "of the other unit";
    EXPECT_TRUE(mandant->IsKStValid(1500));
    KostKonEntry* eintrag = nullptr;
    ASSERT_EQ(mandant->GetAt(eintrag, 0), 0);
    // 999'999'000 + 1500 = 1'000'000'500 has ten digits, so there is no target at all instead of a
    // cut one.
    ASSERT_EQ(eintrag->SetDestKSt(999'999'000), 0);
    EXPECT_EQ(zielOf(KStZuordnung::Dynamisch, 1500), 0u) << "more than nine digits";
}

TEST_F(Konsolidierungseinstellungen, RefuseWhatCannotBe) {
    const auto einstellungen = Einstellungen();
    const auto mandant = Add(*einstellungen, 4711, {0, 100, 199, 0});
    Add(*einstellungen, 4711, {1, 100, 199, 0}); // the other unit has its own
    KostKonEntry* neuer = nullptr;
    mandant->AddEntry(neuer);
    // The status argument is worked out before the body runs, so the range compared here is the
    // one left after the change. The status goes on to the outer expectation: 0 for taken, 1 for
    // an overlap, Failed for a number that cannot be.
    const auto erwarte = [&](Status status, std::initializer_list<std::uint32_t> vonBis) {
        EXPECT_EQ(std::vector({neuer->Werte().VonKSt, neuer->Werte().BisKSt}), std::vector(vonBis));
        return status;
    };
    EXPECT_EQ(erwarte(neuer->SetBisKSt(5), {0, 0}), Status::Failed) << "before it begins";
    EXPECT_EQ(erwarte(neuer->SetVonKSt(1'000'000'000), {0, 0}), Status::Failed);
    // 150 lies within 100 to 199 of the first entry, as the new one is still in unit 0.
    EXPECT_EQ(erwarte(neuer->SetVonKSt(150), {0, 0}), 1);
    // The end moves up with the start, so the range is 50 to 50 and not 50 to 0.
    EXPECT_EQ(erwarte(neuer->SetVonKSt(50), {50, 50}), 0);
    // Both ends belong to a range: 50 to 100 would share 100 with the first entry, 50 to 99 stops
    // just before it.
    EXPECT_EQ(erwarte(neuer->SetBisKSt(100), {50, 50}), 1);
    EXPECT_EQ(erwarte(neuer->SetBisKSt(99), {50, 99}), 0);
    EXPECT_EQ(erwarte(neuer->SetBisKSt(49), {50, 99}), Status::Failed);
    EXPECT_EQ(erwarte(neuer->SetVonKSt(120), {50, 99}), 1) << "a refused change changes nothing";
    EXPECT_EQ(erwarte(neuer->SetVonKSt(0), {50, 99}), Status::Failed);
    // 50 to 99 is free in unit 1, too; a start at 100 then runs into the range that is there.
    EXPECT_EQ(neuer->SetKreis(1), 0);
    EXPECT_EQ(neuer->SetVonKSt(100), 1);
    EXPECT_THAT(host.log.Texts(Severity::Error),
                testing::Contains(PtString("Überschneidung an Position 2 gefunden.")));
}

TEST_F(Konsolidierungseinstellungen, AreWalkedAndLoseEmptyMembers) {
    const auto einstellungen = Einstellungen();
    Ref<TKostKonsMandant> mandant;
    EXPECT_EQ(einstellungen->GetFirst(mandant.Out()), Status::Failed);
    EXPECT_EQ(einstellungen->GetNext(mandant.Out()), 1);
    EXPECT_FALSE(mandant);
    for (const std::uint32_t nummer : {3u, 1u, 2u}) Add(*einstellungen, nummer, {0, 1, 9, 0});
    EXPECT_EQ(einstellungen->AddMandant(mandant.Out(), 7), 0); // without cost centres

    std::vector<std::uint32_t> besuchte;
    for (Status found = einstellungen->GetFirst(mandant.Out()); found.Ok();
         found = einstellungen->GetNext(mandant.Out()))
        besuchte.push_back(mandant->GetNummer());
    // Sorted by number whatever the order of adding, and 7, who has no range, is not visited.
    EXPECT_THAT(besuchte, ElementsAre(1, 2, 3));
    EXPECT_EQ(mandant->GetNummer(), 3u) << "the last one again";
    EXPECT_EQ(einstellungen->GetMandant(mandant.Out(), 3), 1) << "where the cursor stands";
    EXPECT_EQ(einstellungen->GetPrev(mandant.Out()), 0);
    EXPECT_EQ(einstellungen->GetPrev(mandant.Out()), 0);
    EXPECT_EQ(einstellungen->GetPrev(mandant.Out()), Status::Failed);
}

TEST_F(Konsolidierungseinstellungen, AreSavedByTheFirstWhoOpensThem) {
    const auto erste = Einstellungen();
    Add(*erste, 4711, {0, 1, 9, 0});
    ASSERT_EQ(erste->Save2DB(false), 0);
    const auto zweite = Einstellungen();
    EXPECT_THAT(Nummern(*zweite), ElementsAre(4711));
    Add(*zweite, 4712, {0, 1, 9, 0});
    EXPECT_EQ(zweite->Save2DB(false), Status::Failed);

    Ref<TKostKonsMandant> mandant;
    // May be 1 as well, where the cursor already stands on this member.
    ASSERT_GE(erste->GetMandant(mandant.Out(), 4711), 0);
    ASSERT_EQ(mandant->RemoveEntry(0), 0);
    ASSERT_EQ(erste->Save2DB(false), 0);
    EXPECT_THAT(Nummern(*Einstellungen()), IsEmpty()) << "who has no cost centres left is gone";
}

// Whoever is missing in the list would be deleted.
TEST_F(Konsolidierungseinstellungen, AreOnlySavedWhereAllWereRead) {
    {
        const auto neue = Einstellungen();
        for (const std::uint32_t nummer : {4711u, 4712u}) Add(*neue, nummer, {0, 1, 9, 0});
        ASSERT_EQ(neue->Save2DB(false), 0);
    }
    host.Restart();
    const auto setze = [&](const char* bereiche) { // as another program does it
        // A connection of its own, so the row changes without the settings class taking part.
        SqlConnection andere;
        ASSERT_EQ(andere.Open(host.Base().File().Native(), {}), 0);
        SqlStatement statement =
            andere.Prepare("UPDATE KostKonsMandant SET m_setEntries = ? WHERE m_ulNummer = 4712");
        statement.Bind(1, std::string_view(bereiche));
        EXPECT_EQ(statement.Run(), 0);
    };
    // Cut-off JSON: the ranges of 4712 cannot be read, though his row is still there.
    setze("[{");
    {
        const auto halbe = Einstellungen();
        EXPECT_LT(halbe->Save2DB(false), 0);
        setze("[{\"Kreis\": 0, \"VonKSt\": 1, \"BisKSt\": 9}]"); // the disk recovers
        // Still refused with the row repaired: the list of this object comes from the reading that
        // failed.
        EXPECT_LT(halbe->Save2DB(false), 0);
    }
    EXPECT_THAT(Nummern(*Einstellungen()), ElementsAre(4711, 4712));
}

TEST_F(Konsolidierungseinstellungen, TellWhoChangedThemWhen) {
    const auto einstellungen = Einstellungen();
    Add(*einstellungen, 4711, {0, 1, 9, 0});
    ASSERT_EQ(einstellungen->Save2DB(false), 0);
    std::vector<StammAenderung> zeilen;
    einstellungen->GetDataChanges(zeilen, {2024, 3, 16}, 0);
    EXPECT_THAT(zeilen, IsEmpty());
    // The date asked for counts itself: what was made on the 15th shows from the 15th on, but not
    // from the 16th.
    einstellungen->GetDataChanges(zeilen, {2024, 3, 15}, 0);
    ASSERT_EQ(zeilen.size(), 1u);
    EXPECT_EQ(zeilen[0].nummer, "4711");
    EXPECT_EQ(zeilen[0].angelegt, "15.03.2024");
}

} // namespace
