// A client with scorecards.
#pragma once

#include "analyses/balancedscorecards.h"
#include "kosthost.h"
#include "project/change.h"
#include "utilbox/filesystemtool.h"

using Karte = TKostBalancedScoreCard;

// Each test gets a fixture object of its own and with it a fresh host. The helpers check every
// status with EXPECT, so a failed lookup is reported but the test goes on, perhaps with an empty
// reference.
class Scorecards : public testing::Test {
protected:
    // As the host opens it.
    Ref<Karte> Finde(std::uint32_t nummer) {
        Ref<Karte> karte;
        EXPECT_EQ(TKostBalancedScoreCards(&host.Project()).Find(nummer, karte.Out()), 0) << nummer;
        return karte;
    }
    // A kopieVon of -1 copies no card, and an empty vorlage means that no file is used.
    Ref<Karte> Neue(std::uint32_t nummer, const PtString& name = {}, std::int32_t kopieVon = -1,
                    const Path& vorlage = {}) {
        Ref<Karte> karte;
        EXPECT_EQ(TKostBalancedScoreCards(&host.Project())
                      .CreateBalancedScoreCard(nummer, name, kopieVon, vorlage, karte.Out()),
                  0)
            << nummer;
        return karte;
    }
    // Numbers and names in the order of the list.
    std::vector<PtString> Liste() {
        TKostBalancedScoreCards karten(&host.Project());
        // The list has to be filtered before it is walked; until then it has no first card.
        EXPECT_EQ(karten.Filter(), 0);
        std::vector<PtString> liste;
        for (const Ref<Karte>& karte : Walk<Karte>(karten))
            liste.push_back(karte->GetNummer() + (" " + karte->GetBezeichnung()));
        return liste;
    }
    static std::vector<PtString> Gruppen(const Karte& karte) {
        std::vector<PtString> namen(Karte::Gruppen);
        for (std::int32_t i = 0; i < Karte::Gruppen; ++i)
            EXPECT_EQ(karte.GetGroupName(namen[static_cast<std::size_t>(i)], i), 0);
        return namen;
    }
    // The definitions of a group's lines.
    static std::vector<PtString> Zellen(const Karte& karte, std::int32_t gruppe) {
        std::vector<PtString> zellen(static_cast<std::size_t>(karte.GetCodeCount(gruppe)));
        for (std::size_t i = 0; i < zellen.size(); ++i)
            EXPECT_EQ(karte.GetDefinitionString(zellen[i], {gruppe, static_cast<std::int32_t>(i)}), 0);
        return zellen;
    }
    Path Datei(const PtString& name, const PtString& text) {
        const Path datei = host.folders.Folder(21) / name;
        // The name may contain folders, as those of the templates do, and they must exist before
        // the file is written.
        EXPECT_EQ(TFileSystemTool::MakePath(datei.Folder()), 0);
        // The length is that of the UTF-8 bytes, which is more than the number of characters where
        // there are umlauts.
        EXPECT_EQ(TFileSystemTool::WriteBytes(datei, {text.Utf8().data(), text.Utf8().size()}), 0);
        return datei;
    }

    KostHost host;
};

// The text of a card with groups of the given content.
inline PtString Text(std::initializer_list<const char*> gruppen, const char* version = "2") {
    PtString text = "<BalancedScoreCardItem>";
    if (*version) text += PtString("<Version>") + version + "</Version>";
    text += "<Groups>";
    for (const char* gruppe : gruppen)
        text += PtString("<BalancedScoreCardGroupItem>") + gruppe + "</BalancedScoreCardGroupItem>";
    return text + "</Groups></BalancedScoreCardItem>";
}
