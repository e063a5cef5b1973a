// Where an installation keeps its folders: shipped files, client data, logs.
#pragma once

#include "utilbox/path.h"
#include "utilbox/port.h"
#include "utilbox/temporaryfolder.h"

#include <cstdint>

inline namespace zerna {

class Destinations;
template<> PLATFORM_API Port<Destinations>* Port<Destinations>::s_newest;

class PLATFORM_API Destinations : public Port<Destinations> {
public:
    // Empty for a key or name that it does not know.
    virtual Path Folder(std::int32_t key) const = 0;
    virtual Path Named(const PtString& name) const = 0;
};

// What is shipped and what users enter are two folders.
class PLATFORM_API InstalledFolders : public Destinations {
public:
    InstalledFolders(const Path& shipped, const Path& data)
        : m_shipped(shipped)
        , m_data(data) {}
    Path Folder(std::int32_t key) const override;
    Path Named(const PtString& name) const override;

private:
    Path m_shipped;
    Path m_data;
};

// An empty installation that lasts as long as its scope.
class PLATFORM_API TemporaryFolders : private TemporaryFolder, public InstalledFolders {
public:
    TemporaryFolders();
    using InstalledFolders::Folder;
};

class PLATFORM_API CDestinationManager {
public:
    // Folder of a destination: 6 logs and statistics, 14 Excel templates, 19 client data, 21 installation,
    // 33 translations.
    static Path Get(std::int32_t key, const PtString& fallback = {});
    // "PLAVPATH", the installation, and "CMSROOT", the root of filed reports, each with a separator at its
    // end.
    static PtString GetValue(const PtString& name, const PtString& fallback = {});
    // "$(PLAVPATH)" and "$(CMSROOT)" at the beginning of a text to their folders, and back.
    static PtString Resolve(const PtString& text);
    static PtString Shorten(const PtString& text);
};

} // namespace zerna
