// Bytes. A text is kept with one zero byte behind it, which its size counts.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <cstddef>
#include <string>

inline namespace zerna {

class PLATFORM_API PtBlob {
public:
    PtBlob() = default;
    PtBlob(const void* bytes, std::size_t count) { Assign(bytes, count); }

    static PtBlob FromText(const PtString& text) { return {text.Utf8().c_str(), text.Utf8().size() + 1}; }
    // The text up to the first zero byte or the end.
    PtString Text() const { return std::string_view(m_bytes).substr(0, m_bytes.find('\0')); }

    std::size_t Size() const { return m_bytes.size(); }
    const std::string& Bytes() const { return m_bytes; }
    void Assign(const void* bytes, std::size_t count) {
        m_bytes.assign(static_cast<const char*>(bytes), count);
    }
    void Clear() { m_bytes.clear(); }

    bool operator==(const PtBlob&) const = default;

private:
    std::string m_bytes;
};

} // namespace zerna
