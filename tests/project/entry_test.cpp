#include "project/entry.h"

#include "project/tkostprojectimp.h"
#include "project/versionierung.h"
#include "project/workitems.h"
#include "reportdefs/kostauswertverw.h"
#include "testing/testhost.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::Property;

namespace {

// A host that has started the module.
struct StartedHost : TestHost {
    StartedHost() { InitQZExtentDll(); }
    ~StartedHost() { DeInitQZExtentDll(); }

    // The host and the module, started again.
    void Restart() {
        TestHost::Restart();
        InitQZExtentDll();
    }
    Ref<TKostProjectImp> Projekt() {
        Ref<TKostProjectImp> projekt;
        EXPECT_EQ(Mandant().GetProject(18, projekt.Out()), 0);
        return projekt;
    }
    template<class T> Ref<T> Service(std::int32_t typ, std::int32_t id) {
        Ref<T> service;
        EXPECT_EQ(Manager().GetInterface({typ, 0, id}, service.OutObject()), 0);
        return service;
    }
};

} // namespace

TEST(Entry, StartsAndEndsAsOftenAsTheHostLikes) {
    EXPECT_EQ(fnTest(), 27);
    DeInitQZExtentDll();
    EXPECT_EQ(GetGKost(), nullptr);
    InitQZExtentDll();
    const TGlobalKost* global = GetGKost();
    EXPECT_NE(global, nullptr);
    InitQZExtentDll();
    EXPECT_EQ(GetGKost(), global);
    DeInitQZExtentDll();
    EXPECT_EQ(GetGKost(), nullptr);
}

TEST(Entry, AProcessIsInTheTableOnce) {
    TZERNABase table;
    EXPECT_EQ(table.LookUpCurrent(), nullptr);
    table.InitNewTask();
    const TZERNADLLTask* task = table.LookUpCurrent();
    ASSERT_NE(task, nullptr);
    table.InitNewTask();
    EXPECT_EQ(table.LookUpCurrent(), task);
    table.DeinitNewTask();
    EXPECT_EQ(table.LookUpCurrent(), nullptr);
}

TEST(Entry, HandsOutItsServicesToBothPrograms) {
    StartedHost host;
    for (const std::int32_t typ : {18, 118}) {
        EXPECT_TRUE(host.Service<TKostAuswertVerwImpl>(typ, 33));
        EXPECT_TRUE(host.Service<TWorkItemDictionaryItem18>(typ, 70));
        EXPECT_TRUE(host.Service<TKostDbVersionierung>(typ, 550));
    }
    EXPECT_EQ(host.Service<TObject>(18, 70), host.Service<TObject>(118, 70));
    Ref<TObject> unknown;
    EXPECT_EQ(host.Manager().GetInterface({18, 0, 34}, unknown.Out()), Status::Failed);
}

TEST(Projekt, IsWhatTheClientsDatabaseHolds) {
    StartedHost host;
    Ref<TKostProjectImp> projekt = host.Projekt();
    ASSERT_TRUE(projekt->GetRecord());
    EXPECT_EQ(projekt->GetAktWJ(), 0);
    projekt->GetRecord()->m_lAktWJ = 2;
    ASSERT_EQ(projekt->GetRecord()->Store(), 0);
    projekt.Clear();
    host.Restart();
    EXPECT_EQ(host.Projekt()->GetAktWJ(), 2);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST(Projekt, StandsWithoutItsRecordAndTellsWhy) {
    StartedHost host;
    Ref<KostProjekt> record;
    ASSERT_EQ(PtAllSet<KostProjekt>(host.Base()).Get(record.Out(), 0, Seek::Start), 0);
    ASSERT_EQ(record->Delete(), 0);
    EXPECT_EQ(host.Projekt()->GetRecord(), nullptr);
    EXPECT_EQ(host.Projekt()->GetAktWJ(), -1);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre(Property(&PtString::Utf8, EndsWith("Fehler beim Laden des Kostprojekts-2017"))));
}
