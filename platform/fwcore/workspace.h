// Settings of the workspace that reports ask for: the language, and the fine control of a running task.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <map>
#include <optional>
#include <utility>

inline namespace zerna {

class PLATFORM_API TWorkspace {
public:
    // -1 German, the standard; 0 English. Others change nothing.
    std::int32_t GetSprache() const { return m_sprache; }
    void SetSprache(std::int32_t sprache) {
        if (sprache == -1 || sprache == 0) m_sprache = sprache;
    }

    // What the running task prescribes to a report; none while nothing is prescribed.
    std::optional<PtString> GetFeinsteuerung(const PtString& bericht, const PtString& key) const {
        const auto found = m_feinsteuerung.find({bericht.Utf8(), key.Utf8()});
        return found == m_feinsteuerung.end() ? std::nullopt : std::optional(found->second);
    }
    void SetFeinsteuerung(const PtString& bericht, const PtString& key, const PtString& wert) {
        m_feinsteuerung[{bericht.Utf8(), key.Utf8()}] = wert;
    }
    void EndFeinsteuerung() { m_feinsteuerung.clear(); }

private:
    std::int32_t m_sprache = -1;
    std::map<std::pair<std::string, std::string>, PtString> m_feinsteuerung; // by report and key
};

} // namespace zerna
