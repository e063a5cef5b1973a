#include "kosthost.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::Property;

TEST(Project, OpensOnAnEmptyClientAndAgainAsItWas) {
    KostHost host;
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
    ASSERT_EQ(PtAllSet<KostProjekt>(host.Base()).Get(record.Out(), 0, Seek::Start), 0);
    ASSERT_EQ(record->Delete(), 0);
    EXPECT_EQ(host.Project().GetRecord(), nullptr);
    EXPECT_EQ(host.Project().GetAktWJ(), -1);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre(Property(&PtString::Utf8, EndsWith("Fehler beim Laden des Kostprojekts-2017"))));
}
