/*
 * Keeps a path as text in which the constructor has turned each "\" into "/", so splitting and
 * joining look for one separator only. All of it works on the text and never asks the file system.
 * Within checks a foreign name part by part before operator/ joins it to the folder.
 */
#include "utilbox/path.h"

#include <algorithm>

inline namespace zerna {

namespace {

// Whether Windows opens a device under this name, whatever its extension.
bool IsDevice(std::string_view name) {
    // Only what stands before the first point or blank counts, so "con.txt" is a device, while
    // "COMMON" is none.
    const std::string stem = PtString(name.substr(0, name.find_first_of(". "))).ToUpper().Utf8();
    if (stem == "CON" || stem == "PRN" || stem == "AUX" || stem == "NUL") return true;
    const bool port = stem.starts_with("COM") || stem.starts_with("LPT");
    return port && stem.size() == 4 && stem[3] >= '0' && stem[3] <= '9';
}

// Whether the part names something inside its folder.
bool IsInside(std::string_view part) {
    // Rules out "." and "..", and also the empty parts that come from a leading, doubled or
    // trailing separator.
    const bool named = part.find_first_not_of(". ") != std::string_view::npos;
    const bool plain = std::none_of(part.begin(), part.end(),
                                    [](char c) { return c == ':' || static_cast<unsigned char>(c) < ' '; });
    return named && plain && !IsDevice(part);
}

} // namespace

Path::Path(const PtString& text) {
    std::string slashes = text.Utf8();
    std::replace(slashes.begin(), slashes.end(), '\\', '/');
    m_text = std::move(slashes);
}

Path Path::Folder() const {
    const std::string& text = m_text.Utf8();
    const std::size_t separator = text.rfind('/');
    if (separator == std::string::npos) return {};
    // At least one character stays, so the folder of "/a" is "/" and not empty.
    return PtString(text.substr(0, std::max<std::size_t>(separator, 1)));
}

PtString Path::Name() const {
    const std::string& text = m_text.Utf8();
    // Without a separator rfind gives npos, and npos + 1 is 0, which takes the whole text.
    return text.substr(text.rfind('/') + 1);
}

PtString Path::Extension() const {
    const std::string name = Name().Utf8();
    const std::size_t point = name.rfind('.');
    return point == std::string::npos ? PtString() : PtString(name.substr(point));
}

Path operator/(const Path& folder, const Path& name) {
    if (folder.IsEmpty()) return name;
    if (name.IsEmpty()) return folder;
    std::string_view left = folder.m_text.Utf8();
    std::string_view right = name.m_text.Utf8();
    // For the root nothing is left here, and the separator added below makes "/a" from "/" and
    // "a".
    left = left.substr(0, left.find_last_not_of('/') + 1);
    right.remove_prefix(std::min(right.find_first_not_of('/'), right.size()));
    return PtString(std::string(left) + '/' + std::string(right));
}

std::optional<Path> Path::Within(const Path& folder, const PtString& name) {
    const Path inner(name);
    std::string_view rest = inner.m_text.Utf8();
    while (true) {
        const std::size_t end = rest.find('/');
        // One bad part rejects the whole name: "a/../b" fails at its second part.
        if (!IsInside(rest.substr(0, end))) return std::nullopt;
        if (end == std::string_view::npos) return folder / inner;
        rest.remove_prefix(end + 1);
    }
}

PtString Path::Clean(const PtString& name) {
    constexpr std::string_view forbidden = "\\/:*?\"<>|";
    std::string clean = name.Utf8();
    std::erase_if(clean, [=](char c) { return forbidden.find(c) != std::string_view::npos; });
    return clean;
}

} // namespace zerna
