/*
 * Lists and deletes filed reports, either in the folders below CMSROOT or in a list held in
 * memory. Both kinds sort reports by user and client and answer alike: NotFound for an unknown
 * user, an empty list for a known one without reports of that client. The folder variant builds
 * each report anew from the disk on every call, with its path relative to the root, and Loeschen
 * puts the root in front again.
 */
#include "fwcore/berichtsablage.h"

#include "cfgsvc/destinations.h"
#include "fwcore/link.h"
#include "fwcore/xmltree.h"
#include "utilbox/textdate.h"

#include <algorithm>
#include <filesystem>

inline namespace zerna {

template<> Port<Berichtsablage>* Port<Berichtsablage>::s_newest = nullptr;

Berichtsablage& Berichtsablage::Current() {
    return CurrentOr<Berichtsordner>();
}

namespace {

Path Root() {
    return CDestinationManager::GetValue("CMSROOT");
}

// Sorted, so that the first is always the same.
std::vector<PtString> Names(const Path& folder) {
    std::vector<PtString> names;
    std::error_code fault;
    // On an error the iterator becomes equal to end, so a folder that is absent or can't be read
    // yields no names, and one that fails midway yields those found so far.
    for (std::filesystem::directory_iterator entry(folder.Native(), fault), end; entry != end;
         entry.increment(fault))
        names.push_back(PtString(entry->path().filename().string()));
    std::sort(names.begin(), names.end());
    return names;
}

bool IsFolder(const Path& path) {
    std::error_code fault;
    return std::filesystem::is_directory(path.Native(), fault);
}

Bericht ReadBericht(const PtString& ordner) {
    Bericht bericht;
    bericht.ordner = ordner;
    bericht.link = Link().Add("file", ordner);
    QZXMLTree inhalt;
    // A folder without a readable "content.xml" is still listed, with link and folder but no area
    // or date.
    if (!inhalt.ReadFile(Root() / ordner / "content.xml").Ok()) return bericht;
    bericht.bereich = inhalt.Get("bereich");
    bericht.datum = ReadDate(inhalt.Get("datum"));
    return bericht;
}

} // namespace

std::vector<PtString> Berichtsordner::Benutzer() {
    return Names(Root());
}

Status Berichtsordner::Berichte(const PtString& user, std::uint32_t mandant, std::vector<Bericht>& out) {
    out.clear();
    const std::optional<Path> korb = Path::Within(Root(), user);
    // Only the user's own folder decides this; if just the client's folder is absent, Names
    // returns nothing and the answer is Done.
    if (!korb || !IsFolder(*korb)) return Status::NotFound;
    const Path akte = Path(user) / mandant;
    for (const PtString& name : Names(Root() / akte)) {
        const Path eintrag = akte / name;
        if (IsFolder(Root() / eintrag))
            out.push_back(ReadBericht(eintrag.Text()));
        else
            out.push_back({"file://" + (Root() / eintrag).Text(), {}, {}});
    }
    return Status::Done;
}

Status Berichtsordner::Loeschen(const Bericht& bericht) {
    const std::optional<Path> ordner = Path::Within(Root(), bericht.ordner);
    if (!ordner) return Status::Failed;
    std::error_code fault;
    const bool any = std::filesystem::remove_all(ordner->Native(), fault) > 0;
    // Has to come before any is used: on an error remove_all returns the largest number, which
    // would pass for something removed. A folder that is not there is no error but counts 0, hence
    // Gone.
    if (fault) return Status::Storage;
    return any ? Status::Done : Status::Gone;
}

std::vector<PtString> BerichtsListe::Benutzer() {
    std::vector<PtString> users;
    for (const auto& [user, korb] : m_koerbe) users.push_back(user);
    return users;
}

Status BerichtsListe::Berichte(const PtString& user, std::uint32_t mandant, std::vector<Bericht>& out) {
    out.clear();
    const auto korb = m_koerbe.find(user);
    if (korb == m_koerbe.end()) return Status::NotFound;
    for (const auto& [besitzer, bericht] : korb->second) {
        if (besitzer == mandant) out.push_back(bericht);
    }
    return Status::Done;
}

Status BerichtsListe::Loeschen(const Bericht& bericht) {
    if (bericht.ordner.IsEmpty()) return Status::Failed;
    // Noted before the search, so Geloescht also shows requests that end in Gone.
    m_geloescht.push_back(bericht);
    for (auto& [user, korb] : m_koerbe) {
        // Removes all equal reports of this user, whatever their client, and stops at the first
        // user who had one.
        if (std::erase_if(korb, [&](const auto& eintrag) { return eintrag.second == bericht; }))
            return Status::Done;
    }
    return Status::Gone;
}

} // namespace zerna
