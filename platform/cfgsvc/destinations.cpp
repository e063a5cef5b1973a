/*
 * Maps folder keys and names to paths below two roots, and translates stored paths between their
 * full form and one that begins with a macro. The static lookups ask the Destinations that is
 * current at the time of the call, and take the caller's fallback when there is none or its answer
 * is empty. Resolve and Shorten build on GetValue, so a macro whose folder is unknown is skipped.
 */
#include "cfgsvc/destinations.h"

#include "utilbox/filesystemtool.h"

inline namespace zerna {

template<> Port<Destinations>* Port<Destinations>::s_newest = nullptr;

Path InstalledFolders::Folder(std::int32_t key) const {
    switch (key) {
    case 14:
    case 21:
    case 33:
        return m_shipped;
    case 6:
    case 19:
        return m_data;
    default:
        return {};
    }
}

Path InstalledFolders::Named(const PtString& name) const {
    if (name == "PLAVPATH") return m_shipped;
    if (name == "CMSROOT") return m_data / "berichte";
    return {};
}

// TemporaryFolder is the first base, so it is constructed before InstalledFolders receives paths
// below its folder.
TemporaryFolders::TemporaryFolders()
    : InstalledFolders(TemporaryFolder::Folder() / "installation", TemporaryFolder::Folder() / "daten") {
    // Keys 19 and 21 stand for one root each, so the two cover both directories.
    for (std::int32_t key : {19, 21}) (void)TFileSystemTool::MakePath(Folder(key));
}

namespace {

// The texts that stand for a folder at the beginning of stored paths.
constexpr const char* macros[] = {"CMSROOT", "PLAVPATH"};

PtString Macro(const char* name) {
    return PtString("$(") + name + ")";
}

} // namespace

Path CDestinationManager::Get(std::int32_t key, const PtString& fallback) {
    const Destinations* destinations = Destinations::Current();
    const Path folder = destinations ? destinations->Folder(key) : Path();
    return folder.IsEmpty() ? Path(fallback) : folder;
}

PtString CDestinationManager::GetValue(const PtString& name, const PtString& fallback) {
    const Destinations* destinations = Destinations::Current();
    const Path folder = destinations ? destinations->Named(name) : Path();
    return folder.IsEmpty() ? fallback : (folder / "/").Text();
}

PtString CDestinationManager::Resolve(const PtString& text) {
    for (const char* name : macros) {
        const PtString folder = GetValue(name);
        if (!folder.IsEmpty() && text.StartsWith(Macro(name), TextMode::IgnoreCase))
            return (Path(folder) / text.Mid(Macro(name).Length())).Text();
    }
    return text;
}

PtString CDestinationManager::Shorten(const PtString& text) {
    const PtString path = Path(text).Text();
    // GetValue ends the folder with a separator, so "/d/berichte2/x" does not match
    // "/d/berichte/", while "/d/berichte/x" becomes "$(CMSROOT)x". CMSROOT is tried first, so a
    // report folder inside the installation still gets its own macro.
    for (const char* name : macros) {
        const PtString folder = GetValue(name);
        if (!folder.IsEmpty() && path.StartsWith(folder, TextMode::IgnoreCase))
            return Macro(name) + path.Mid(folder.Length());
    }
    return text;
}

} // namespace zerna
