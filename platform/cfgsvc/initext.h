// What a settings file says: "[section]" and "key=value", found without case, the first of equal ones counts.
// Blanks around names and values and one pair of quotes around a value do not belong to it; ";" opens a
// comment only as the first character of a line.
#pragma once

#include "utilbox/filewatch.h"

#include <optional>
#include <unordered_map>
#include <vector>

inline namespace zerna {

class PLATFORM_API IniText {
public:
    IniText() = default;
    // A file that is missing or no text says nothing.
    explicit IniText(const Path& file);

    void Set(const PtString& section, const PtString& key, const PtString& value);
    std::optional<PtString> Find(const PtString& section, const PtString& key) const;
    std::vector<PtString> Sections() const;
    // As they are written, in their order.
    std::vector<PtString> Keys(const PtString& section) const;

private:
    struct Section {
        PtString name;
        std::unordered_map<PtString, PtString> values = {}; // by key in small letters
        std::vector<PtString> keys = {};

        // The value that counts: the first one.
        PtString& Add(const PtString& key, const PtString& value);
    };
    Section& Open(const PtString& name);

    std::unordered_map<PtString, Section> m_sections; // by name in small letters
};

// A settings file that others may change: it is read once, and again when it has changed.
class PLATFORM_API IniFile {
public:
    explicit IniFile(const Path& file)
        : m_file(file) {}
    const IniText& Text() {
        if (m_file.HasChanged()) m_text = IniText(m_file.File());
        return m_text;
    }

private:
    FileWatch m_file;
    IniText m_text;
};

} // namespace zerna
