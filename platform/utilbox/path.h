// Name of a file or folder. "\" and "/" are the same, and joining never doubles or misses a separator.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <concepts>
#include <optional>
#include <string>
#include <string_view>

inline namespace zerna {

class PLATFORM_API Path {
public:
    Path() = default;
    Path(const PtString& text);
    // Whatever makes a text makes a path, also a number: clients / 1001 / "self.cfg".
    template<std::convertible_to<PtString> T>
    Path(const T& text)
        : Path(PtString(text)) {}

    // With "/" as separator.
    const PtString& Text() const { return m_text; }
    // For calls of the operating system.
    const char* Native() const { return m_text.Utf8().c_str(); }
    bool IsEmpty() const { return m_text.IsEmpty(); }

    // What stands before the last separator; empty without one.
    Path Folder() const;
    PtString Name() const;
    // From the last point of the name on: ".csv"; empty without one.
    PtString Extension() const;

    friend PLATFORM_API Path operator/(const Path& folder, const Path& name);
    bool operator==(const Path&) const = default;

    // A name that comes from outside, below the folder; none when it would lead out of it or names a device.
    static std::optional<Path> Within(const Path& folder, const PtString& name);
    // The text without the characters that no file name may hold.
    static PtString Clean(const PtString& name);

private:
    PtString m_text;
};

} // namespace zerna
