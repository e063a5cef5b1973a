/*
 * Checks the start and end of the global state, a project asked for without that start, and what
 * hosts get through their managers and units. Starts aren't counted: a second one changes nothing,
 * and one end undoes both, for the global object as for the entry in the task table. Data belongs
 * to a host and its database, so two hosts that use equal numbers must not meet.
 */
#include "modell.h"

#include "project/versionierung.h"
#include "project/workitems.h"
#include "reportdefs/kostauswertverw.h"
#include "rows/kostzeile.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Property;

namespace {

struct ServiceHost : KostHost {
    template<class T> Ref<T> Service(std::int32_t typ, std::int32_t id) {
        Ref<T> service;
        // EXPECT and not ASSERT, because ASSERT returns without a value and so fits only functions
        // that return void. After a failure the caller still gets the reference, and its own
        // EXPECT_TRUE reports an empty one.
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

TEST(Entry, AForgottenStartIsLogged) {
    TestHost host;
    Ref<TKostProjectImp> project;
    EXPECT_EQ(host.Mandant().GetProject(18, project.Out()), Status::Failed);
    EXPECT_THAT(host.log.Texts(), ElementsAre(Property(&PtString::Utf8, HasSubstr("InitQZExtentDll"))));
}

// Both have a client 10010 and a model 7, in files with the same names.
TEST(Entry, TwoInstallationsInOneProcessKeepTheirDataApart) {
    KostHost erste, zweite;
    const auto benenne = [](KostHost& host, const char* name) {
        const Ref<TModellKostKreis> modell = NeuesModell(host);
        Ref<TKostZeile> zeile;
        ASSERT_EQ(modell->GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 400, TKostZeile::Kostenart), 0);
        ASSERT_EQ(EditObject(*zeile, [&] { zeile->SetBezeichnung(name); }), 0);
        Folge(host.Kreis(), *modell, StammZeilen);
    };
    // Filled in the opposite order of their construction, so a lookup that took the same host for
    // both would give a wrong name below.
    benenne(zweite, "Zweite");
    benenne(erste, "Erste");
    for (auto& [host, name] : {std::pair{&erste, "Erste"}, std::pair{&zweite, "Zweite"}}) {
        EXPECT_EQ(&host->Kreis().GetRecord()->Base(), &host->Base());
        Ref<TKostZeile> zeile;
        ASSERT_EQ(host->Kreis().GetZeile(zeile.Out(), 400), 0);
        EXPECT_EQ(zeile->GetBezeichnung(-1), name);
    }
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
    ServiceHost host;
    for (const std::int32_t typ : {18, 118}) {
        EXPECT_TRUE(host.Service<TKostAuswertVerwImpl>(typ, 33));
        EXPECT_TRUE(host.Service<TWorkItemDictionaryItem18>(typ, 70));
        EXPECT_TRUE(host.Service<TKostDbVersionierung>(typ, 550));
    }
    // One dictionary serves both types, so a second object made for 118 would fail here.
    EXPECT_EQ(host.Service<TObject>(18, 70), host.Service<TObject>(118, 70));
    Ref<TObject> unknown;
    EXPECT_EQ(host.Manager().GetInterface({18, 0, 34}, unknown.Out()), Status::Failed);
}
