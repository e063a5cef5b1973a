#include "cfgsvc/settings.h"

inline namespace zerna {

template<> Port<SettingsSource>* Port<SettingsSource>::s_newest = nullptr;

namespace {

std::optional<PtString> Setting(const PtString& section, const PtString& key, const Path& file) {
    SettingsSource* source = SettingsSource::Current();
    return source ? source->Find(file, section, key) : std::nullopt;
}

} // namespace

std::optional<PtString> IniFiles::Find(const Path& file, const PtString& section, const PtString& key) {
    const Path full = file.Folder().IsEmpty() ? m_dataFolder / file : file;
    return m_files.try_emplace(full.Text(), full).first->second.Text().Find(section, key);
}

PtString GetIniEinstellung(const PtString& section, const PtString& key, const PtString& fallback,
                           const Path& file, std::int32_t longest) {
    const PtString text = Setting(section, key, file).value_or(fallback);
    return longest < 0 ? text : text.Left(longest);
}

std::int32_t GetIniWert(const PtString& section, const PtString& key, std::int32_t fallback,
                        const Path& file) {
    const std::optional<PtString> text = Setting(section, key, file);
    return text ? text->ToInt() : fallback;
}

} // namespace zerna
