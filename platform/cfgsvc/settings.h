// The settings of installation, workstation and client, asked by file, section and key.
#pragma once

#include "cfgsvc/initext.h"
#include "utilbox/port.h"

#include <cstdint>

inline namespace zerna {

class SettingsSource;
template<> PLATFORM_API Port<SettingsSource>* Port<SettingsSource>::s_newest;

class PLATFORM_API SettingsSource : public Port<SettingsSource> {
public:
    virtual std::optional<PtString> Find(const Path& file, const PtString& section, const PtString& key) = 0;
};

// Settings files; a name without folder lies in the data folder.
class PLATFORM_API IniFiles : public SettingsSource {
public:
    explicit IniFiles(const Path& dataFolder)
        : m_dataFolder(dataFolder) {}
    std::optional<PtString> Find(const Path& file, const PtString& section, const PtString& key) override;

private:
    Path m_dataFolder;
    std::unordered_map<PtString, IniFile> m_files;
};

class PLATFORM_API SettingsMap : public SettingsSource {
public:
    void Set(const Path& file, const PtString& section, const PtString& key, const PtString& value) {
        m_files[file.Text()].Set(section, key, value);
    }
    std::optional<PtString> Find(const Path& file, const PtString& section, const PtString& key) override {
        return m_files[file.Text()].Find(section, key);
    }

private:
    std::unordered_map<PtString, IniText> m_files;
};

// The text of a setting, at most its first `longest` characters; the fallback when the key is missing.
PLATFORM_API PtString GetIniEinstellung(const PtString& section, const PtString& key,
                                        const PtString& fallback, const Path& file,
                                        std::int32_t longest = -1);
// The number that the text of a setting begins with, 0 for other text; the fallback when the key is missing.
PLATFORM_API std::int32_t GetIniWert(const PtString& section, const PtString& key, std::int32_t fallback,
                                     const Path& file);

} // namespace zerna
