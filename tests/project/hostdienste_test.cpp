/*
 * Checks what passes between cost accounting and its host: the catalogue of functions, the links
 * that open the program, and the rights of the user who is logged in. The catalogue is read
 * without a host. The other tests set the current client or user in a KostHost first, then compare
 * the opened links or the answers.
 */
#include "kosthost.h"
#include "project/workitems.h"

#include <gmock/gmock.h>

#include <map>

using testing::ElementsAre;
using testing::Pair;
using testing::UnorderedElementsAre;

TEST(WorkItemCatalogue, OffersTheFunctionsOfCostAccounting) {
    TWorkItemDictionaryItem18 katalog;
    std::map<PtString, std::int32_t> gruppen;
    std::map<TWorkItem::Typ, std::int32_t> arten;
    std::vector<std::int32_t> verborgene;
    std::int32_t anzahl = 0, eigene = 0;
    // Runs until the first null item, so anzahl ends as the count. The types and the groups must
    // both add up to it, as in 25 + 15 + 34 = 74.
    for (; const TWorkItem* item = katalog.GetItemAt(anzahl); ++anzahl) {
        ++gruppen[item->gruppe];
        ++arten[item->typ];
        if (!item->angeboten) verborgene.push_back(item->id);
        EXPECT_FALSE(item->beschreibung.IsEmpty()) << item->id;
        std::int32_t start = -1;
        EXPECT_EQ(katalog.GetSpecialFunction(item->id, start), 0);
        eigene += start == 2;
    }
    EXPECT_EQ(anzahl, 74);
    EXPECT_EQ(eigene, 32);
    EXPECT_THAT(verborgene, ElementsAre(1023, 1087));
    EXPECT_THAT(gruppen, UnorderedElementsAre(
                             Pair("", 1), Pair("Infos / Auswertungen", 11), Pair("Controlling-Werkzeuge", 12),
                             Pair("Premium-Auswertungen", 11), Pair("Planung", 9), Pair("Istdaten", 10),
                             Pair("Verarbeitung", 9), Pair("Stammdaten", 11)));
    EXPECT_THAT(arten, ElementsAre(Pair(TWorkItem::Typ::Funktion, 25), Pair(TWorkItem::Typ::Erfassung, 15),
                                   Pair(TWorkItem::Typ::Auswertung, 34)));
    EXPECT_EQ(katalog.GetItemAt(0)->titel, "Info");
    EXPECT_EQ(katalog.GetItem(1069)->link, "velmora://Controlling ?mandant=$(MANDANT)");
    EXPECT_FALSE(katalog.HasItem(1066)); // the host's own
    std::int32_t start = -1;
    // An id that the catalogue lacks is answered with 0 as well, and start goes from -1 to 0. The
    // return value alone doesn't tell whether an item exists.
    EXPECT_EQ(katalog.GetSpecialFunction(1066, start), 0);
    EXPECT_EQ(start, 0);
}

TEST(HostServices, OpenTheCurrentClient) {
    KostHost host;
    TKostProjectImp::HandleControllingLink(1, -1, 0, "");
    TKostProjectImp::HandleControllingLink(0, 0, 1005, "?Action=Info");
    // Without a current client the link loses its mandant part. Likewise -1 as second argument
    // leaves out simulation, and 0 as third leaves out WOID.
    ASSERT_EQ(host.Manager().SetCurrentMandantNr(0), 0);
    TKostProjectImp::HandleControllingLink(0, -1, 0, "");
    EXPECT_THAT(host.links.Opened(),
                ElementsAre("velmora://Controlling?mandant=10010?kreis=1",
                            "velmora://Controlling?mandant=10010?kreis=0?simulation=0?WOID=1005?Action=Info",
                            "velmora://Controlling?kreis=0"));
}

TEST(HostServices, KnowTheRightsOfTheUser) {
    KostHost host;
    // An area counts only together with "Controlling" itself: Berta has the area alone and gets 0,
    // Carl has both and gets 1.
    host.users.Grant("Berta", "Controlling/Planung");
    host.users.Grant("Carl", "Controlling");
    host.users.Grant("Carl", "Controlling/Planung");
    EXPECT_EQ(host.Project().HasQRVRight(10010, "Planung"), 1); // Anna
    host.users.LogIn("Berta");
    EXPECT_EQ(host.Project().HasQRVRight(10010, "Planung"), 0); // not for the client
    host.users.LogIn("Carl");
    EXPECT_EQ(host.Project().HasQRVRight(10010, "Planung"), 1);
    EXPECT_EQ(host.Project().HasQRVRight(10010, "Lohn"), 0);
}
