/*
 * Parses a settings file into sections and answers lookups from memory. A heading chooses the
 * section that the following pairs go to; pairs before the first heading are dropped. Parsing and
 * Set both go through Open and Add, which fold names to small letters for the lookup and keep the
 * first spelling for listing.
 */
#include "cfgsvc/initext.h"

#include "utilbox/textfile.h"

inline namespace zerna {

namespace {

// The parser trims before it calls this, so blanks inside the quotes stay. The size test keeps a
// lone quote from counting as a pair.
PtString Unquoted(const PtString& value) {
    const std::string& text = value.Utf8();
    const bool quoted =
        text.size() >= 2 && text.front() == text.back() && (text.front() == '"' || text.front() == '\'');
    return quoted ? PtString(text.substr(1, text.size() - 2)) : value;
}

} // namespace

IniText::IniText(const Path& file) {
    TextReader reader;
    if (!reader.Open(file).Ok()) return;
    // Stays valid while Open adds sections, since an unordered_map does not move its elements when
    // it grows.
    Section* section = nullptr;
    for (PtString line; reader.ReadLine(line);) {
        const std::string text = line.Trim().Utf8();
        const std::size_t equals = text.find('=');
        // Without "]" the count npos - 1 takes the whole rest of the line as the name.
        if (text.starts_with('['))
            section = &Open(PtString(text.substr(1, text.find(']') - 1)).Trim());
        else if (section && !text.starts_with(';') && equals != std::string::npos)
            section->Add(PtString(text.substr(0, equals)).Trim(),
                         Unquoted(PtString(text.substr(equals + 1)).Trim()));
    }
}

void IniText::Set(const PtString& section, const PtString& key, const PtString& value) {
    // Add leaves an existing value alone; the assignment is what lets Set replace it.
    Open(section).Add(key, value) = value;
}

// A key with an empty value yields an empty text, not nullopt.
std::optional<PtString> IniText::Find(const PtString& section, const PtString& key) const {
    const auto found = m_sections.find(section.ToLower());
    if (found == m_sections.end()) return std::nullopt;
    const auto value = found->second.values.find(key.ToLower());
    if (value == found->second.values.end()) return std::nullopt;
    return value->second;
}

std::vector<PtString> IniText::Sections() const {
    std::vector<PtString> names;
    for (const auto& [folded, section] : m_sections) names.push_back(section.name);
    return names;
}

std::vector<PtString> IniText::Keys(const PtString& section) const {
    const auto found = m_sections.find(section.ToLower());
    return found == m_sections.end() ? std::vector<PtString>() : found->second.keys;
}

PtString& IniText::Section::Add(const PtString& key, const PtString& value) {
    const auto [place, isNew] = values.try_emplace(key.ToLower(), value);
    if (isNew) keys.push_back(key);
    return place->second;
}

IniText::Section& IniText::Open(const PtString& name) {
    return m_sections.try_emplace(name.ToLower(), Section{name}).first->second;
}

} // namespace zerna
