// A client's project: it opens, makes its units, and lets one workstation write while no other has it open.
#include "kosthost.h"

#include "andererplatz.h"

#include <gmock/gmock.h>

#include <algorithm>

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::Property;

namespace {

class ProjektSperre : public testing::Test {
protected:
    // What another workstation may do with the project meanwhile.
    Status Andere(LockMode mode) {
        // Tries the lock and gives it back at once, so a question doesn't get in the way of the
        // next step. Only a lock that was obtained may be released.
        const std::int32_t id = host.Project().GetRecord()->Id().id;
        const Status locked = m_andere->Lock(id, mode);
        if (locked.Ok()) (void)m_andere->UnLock(id, mode);
        return locked;
    }

    KostHost host;
    // Built from host, so it has to stay declared behind it.
    std::unique_ptr<LockFile> m_andere = host.OtherLogin();
};

} // namespace

TEST(Project, OpensOnAnEmptyClientAndAgainAsItWas) {
    KostHost host;
    // The first pass makes the units in an empty database, the second finds them after the
    // restart. Had they been made twice, more than two would be counted at the end.
    for (int times = 0; times < 2; ++times) {
        TKostKreis* const first = host.Project().GetKostKreis(0);
        TKostKreis* const second = host.Project().GetKostKreis(1);
        ASSERT_TRUE(first && second);
        EXPECT_EQ(first->GetRecord()->m_strBezeichnung, "KOST 1");
        EXPECT_EQ(second->GetRecord()->m_strBezeichnung, "KOST 2");
        EXPECT_NE(first->TopfId(), second->TopfId());
        EXPECT_FALSE(host.Project().GetKostKreis(2));
        host.Restart();
    }
    EXPECT_EQ(PtAllSet<KostKreis>(host.Base()).GetNum(), 2);
    EXPECT_THAT(host.log.Entries(), IsEmpty());
}

TEST(Project, IsWhatTheClientsDatabaseHolds) {
    KostHost host;
    KostProjekt* const record = host.Project().GetRecord();
    ASSERT_TRUE(record);
    // A fresh project starts at 0, which differs from the -1 of a project without a record.
    EXPECT_EQ(host.Project().GetAktWJ(), 0);
    record->m_lAktWJ = 2;
    ASSERT_EQ(record->Store(), 0);
    host.Restart();
    EXPECT_EQ(host.Project().GetAktWJ(), 2);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST(Project, StandsWithoutItsRecordAndTellsWhy) {
    KostHost host;
    Ref<KostProjekt> record;
    // Fetches the record past the project and deletes it there, so the project learns of the loss
    // only when it is asked.
    ASSERT_EQ(PtAllSet<KostProjekt>(host.Base()).Get(record.Out(), 0, Seek::Start), 0);
    ASSERT_EQ(record->Delete(), 0);
    EXPECT_EQ(host.Project().GetRecord(), nullptr);
    EXPECT_EQ(host.Project().GetAktWJ(), -1);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre(Property(&PtString::Utf8, EndsWith("Fehler beim Laden des Kostprojekts-2017"))));
}

TEST(Project, MakesTheUnitThatIsLostAndKeepsTheOther) {
    for (const std::int32_t verloren : {0, 1}) {
        KostHost host;
        // The pot of the remaining unit is noted before the restart. If repairing the project gave
        // it a new one, it would lose its tie to whatever is filed under the old number.
        const std::uint32_t topf = host.Kreis(1 - verloren).TopfId();
        ASSERT_EQ(host.Kreis(verloren).GetRecord()->Delete(), 0);
        host.Restart();
        EXPECT_EQ(host.Kreis(0).GetBez(), "KOST 1");
        EXPECT_EQ(host.Kreis(1).GetBez(), "KOST 2");
        EXPECT_EQ(host.Kreis(1 - verloren).TopfId(), topf);
        const char* const meldung =
            "Der Kostkreis 2 von Mandant 10010 war defekt. Bitte prüfen Sie das Controlling-Projekt.";
        // Counts 1 when the second unit was lost and 0 when the first was, so verloren serves as
        // the expected number. The first unit is replaced without this message.
        EXPECT_EQ(std::ranges::count_if(host.log.Texts(),
                                        [&](const PtString& text) { return text.EndsWith(meldung); }),
                  verloren);
    }
}

TEST(Project, TellsWhichUnitsAreInUse) {
    KostHost host;
    TKostProjectImp& project = host.Project();
    EXPECT_FALSE(project.IsSKR51Kfz(0));
    EXPECT_EQ(project.GetActiveKostKreisCount(), 0);
    EXPECT_EQ(host.Kreis(1).SetSKR51Kfz(true), 0);
    EXPECT_EQ(host.Kreis(1).SetTraegerRng(true), 0);
    host.Kreis(1).SetUsed();
    EXPECT_EQ(project.GetActiveKostKreisCount(), 1);
    // Only unit 1 was set up. The numbers -1 and 2 lie outside the range and have to answer no
    // instead of reading past the units.
    for (const std::int32_t nr : {-1, 0, 1, 2}) {
        EXPECT_EQ(project.IsUsable(nr), nr == 1) << nr;
        EXPECT_EQ(project.IsTraegerRng(nr), nr == 1) << nr;
        EXPECT_EQ(project.IsSKR51Kfz(nr), nr == 1) << nr;
    }
    EXPECT_EQ(project.GetKostKreisNr(&host.Kreis(1)), 1);
    // A second object on the same record isn't one of the project's units: it is the object that
    // is looked up, not the record behind it.
    EXPECT_EQ(project.GetKostKreisNr(MakeRef<TKostKreis>(&project, host.Kreis(1).GetRecord()).Get()), -1);
    EXPECT_FALSE(project.GetKostKreis(-1) || project.GetKostKreis(2));
    EXPECT_EQ(project.Deinit(), 0);
    EXPECT_FALSE(project.GetKostKreis(0));
}

// As the conversion of a database does.
TEST(Project, ReadsTheUnitsOfARecordWithoutTheClient) {
    KostHost host;
    KostProjekt* const record = host.Project().GetRecord();
    // Without a client the project can read units but doesn't make missing ones, so at this point
    // it has none.
    const auto ohneKreise = MakeRef<TKostProjectImp>(nullptr, record);
    EXPECT_FALSE(ohneKreise->GetKostKreis(0));
    EXPECT_EQ(ohneKreise->CreateSimulation({}, 1, {.von = 0}), Status::Failed);
    EXPECT_EQ(ohneKreise->Simulation2Original(1, -1, false, 0), Status::Failed);
    // Asking through the host makes the units and stores them. A new project object is needed
    // afterwards to see them.
    EXPECT_EQ(host.Kreis().GetBez(), "KOST 1");
    const auto project = MakeRef<TKostProjectImp>(nullptr, record);
    ASSERT_TRUE(project->GetKostKreis(1));
    EXPECT_EQ(project->GetKostKreis(1)->GetBez(), "KOST 2");
}

TEST_F(ProjektSperre, IsTakenInSteps) {
    TKostProjectImp& project = host.Project();
    // Unlocking what was never locked counts as success, so callers needn't keep track.
    EXPECT_EQ(project.UnLockProject(0), 0);
    EXPECT_EQ(project.LockProject(0), 0);
    // Level 0 lets others in to read and keeps them from writing. Level 1 below shuts out the
    // readers too.
    EXPECT_EQ(Andere(LockMode::ReadNoDelete), 0);
    EXPECT_EQ(Andere(LockMode::ProjectWrite), Status::Locked);
    // The second call finds the lock in place and succeeds. It isn't counted: a single
    // UnLockProject further down ends everything.
    EXPECT_EQ(project.LockProject(1) | project.LockProject(1), 0);
    EXPECT_EQ(Andere(LockMode::ReadNoDelete), Status::Locked);
    // Asking for level 0 while holding level 1 steps down, and others may read again.
    EXPECT_EQ(project.LockProject(0), 0);
    EXPECT_EQ(Andere(LockMode::ReadNoDelete), 0);
    EXPECT_EQ(Andere(LockMode::ProjectWrite), Status::Locked);
    EXPECT_EQ(project.UnLockProject(0), 0);
    EXPECT_EQ(Andere(LockMode::ProjectWrite), 0);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST_F(ProjektSperre, TellsWhoIsInTheWay) {
    const std::int32_t id = host.Project().GetRecord()->Id().id;
    ASSERT_EQ(m_andere->Lock(id, LockMode::ReadNoDelete), 0);
    // Making units needs the project alone. With a reader beside it the call gives up and leaves
    // no units, but the same project can try again later.
    EXPECT_FALSE(host.Project().GetKostKreis(0)) << "units were made beside another workstation";
    const auto meldungen = host.log.Texts();
    ASSERT_EQ(meldungen.size(), 3u);
    EXPECT_EQ(meldungen[0], "Fehler beim Sperren des Kostprojekts: -2101");
    for (const std::size_t holder : {1u, 2u})
        EXPECT_TRUE(meldungen[holder].StartsWith("Lock: Leselock (kein Löschen) Anzahl: 1 Login: "));

    ASSERT_EQ(m_andere->UnLock(id, LockMode::ReadNoDelete), 0);
    EXPECT_TRUE(host.Project().GetKostKreis(0));
    // The lock taken to make the units has to end with that work, or this workstation would keep
    // the others out without anyone having asked for it.
    EXPECT_EQ(Andere(LockMode::ProjectWrite), 0) << "the lock was kept";
}

TEST_F(ProjektSperre, StaysWithItsHolderWhileUnitsAreMade) {
    // The counterpart: here the caller already held the lock, and making the units mustn't release
    // it along with its own.
    ASSERT_EQ(host.Project().LockProject(1), 0);
    EXPECT_EQ(host.Kreis().GetBez(), "KOST 1");
    EXPECT_EQ(Andere(LockMode::ReadNoDelete), Status::Locked);
}

TEST_F(ProjektSperre, EndsWithWhatWasOnlyEnteredUnderIt) {
    TKostKreis& kreis = host.Kreis();
    ASSERT_EQ(host.Project().LockProject(1) | kreis.LockObject(), 0);
    EXPECT_EQ(kreis.SetName("Werk Süd"), 0);
    // The name was entered but never stored. When the lock ends the entry is dropped, and the unit
    // shows again what the database holds.
    EXPECT_EQ(host.Project().UnLockProject(0), 0);
    EXPECT_EQ(kreis.GetBez(), "KOST 1");
}

TEST_F(ProjektSperre, KeepsWhatIsEnteredWhileOthersLookAtIt) {
    KostKreis& record = *host.Kreis().GetRecord();
    ASSERT_EQ(host.Project().LockProject(1), 0);
    {
        const RecordLock lock(&record);
        record.m_strBezeichnung = "Werk Süd";
        // While the record is locked here, reading it again must not wipe out the entry in
        // progress. The entry goes only when the lock ends with the block.
        EXPECT_EQ(record.Refresh(), 0);
        EXPECT_EQ(record.m_strBezeichnung, "Werk Süd");
    }
    EXPECT_EQ(record.m_strBezeichnung, "KOST 1") << "it was not stored";
}

TEST(Project, ShowsWhatOthersWroteOnceItIsLockedForWriting) {
    AndererPlatz andere([](TBasisKostKreis& kreis) {
        kreis.GetRecord()->m_strBezeichnung = "Werk Süd";
        return kreis.GetRecord()->Store();
    });
    KostHost host;
    EXPECT_EQ(host.Kreis().GetBez(), "KOST 1");
    EXPECT_EQ(host.Project().LockProject(0), 0);
    ASSERT_TRUE(andere.Arbeitet(host.Base()));
    // A lock for reading doesn't fetch anything, so the unit still shows the old name although the
    // other workstation has already stored the new one.
    EXPECT_EQ(host.Kreis().GetBez(), "KOST 1");
    // Taking the write lock reads the record again. Without that the next store from here would
    // overwrite the other's name with the old one.
    EXPECT_EQ(host.Project().LockProject(1), 0);
    EXPECT_EQ(host.Kreis().GetBez(), "Werk Süd");
}
