/*
 * Answers queries for settings through the current SettingsSource, or through NoSettings while the
 * host made none. Both GetIni functions use the fallback only for a missing key, not for an empty
 * value. IniFiles looks the key up in parsed files that it keeps by path.
 */
#include "cfgsvc/settings.h"

#include "utilbox/messagequeue.h"

inline namespace zerna {

template<> Port<SettingsSource>* Port<SettingsSource>::s_newest = nullptr;

namespace {

class NoSettings : public SettingsSource {
public:
    NoSettings() {
        GetMessageQueue().Warn()
            << "Der Host hat keine SettingsSource gemacht, also ist jede Einstellung leer.";
    }
    std::optional<PtString> Find(const Path&, const PtString&, const PtString&) override { return {}; }

    // Serves while the host made nothing else.
    static SettingsSource& OrCurrent() { return CurrentOr<NoSettings>(); }
};

std::optional<PtString> Setting(const PtString& section, const PtString& key, const Path& file) {
    return NoSettings::OrCurrent().Find(file, section, key);
}

} // namespace

std::optional<PtString> IniFiles::Find(const Path& file, const PtString& section, const PtString& key) {
    const Path full = file.Folder().IsEmpty() ? m_dataFolder / file : file;
    // The full path is the map's key, so a bare name and the same file given with the data folder
    // share one IniFile, which rereads the file after a change.
    return m_files.try_emplace(full.Text(), full).first->second.Text().Find(section, key);
}

PtString GetIniEinstellung(const PtString& section, const PtString& key, const PtString& fallback,
                           const Path& file, std::int32_t longest) {
    const PtString text = Setting(section, key, file).value_or(fallback);
    // The limit cuts the fallback too; 0 gives an empty text, a negative number means no limit.
    return longest < 0 ? text : text.Left(longest);
}

std::int32_t GetIniWert(const PtString& section, const PtString& key, std::int32_t fallback,
                        const Path& file) {
    const std::optional<PtString> text = Setting(section, key, file);
    return text ? text->ToInt() : fallback;
}

} // namespace zerna
