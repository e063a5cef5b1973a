// What a consolidation tells: each thing once, though it goes through several fiscal years, and what it made
// only when that stays. It remembers whether something with values was left out.
#pragma once

#include "utilbox/ptstring.h"

#include <set>
#include <vector>

inline namespace zerna {
namespace consolidation {

class Laufprotokoll {
public:
    void Melde(const PtString& text);
    // The same for what is missing in the group now.
    void Vermisse(const PtString& text) {
        m_unvollstaendig = true;
        Melde(text);
    }
    void Vermisse() { m_unvollstaendig = true; }
    bool IsUnvollstaendig() const { return m_unvollstaendig; }

    // Something was made, or changed. The fiscal year that it belongs to decides whether anybody hears of it.
    void Notiere(const PtString& text) { m_notizen.push_back(text); }
    void Beende(bool gelungen);

private:
    std::set<PtString> m_gemeldet;
    std::vector<PtString> m_notizen;
    bool m_unvollstaendig = false;
};

// How many there are, and the first of them: "12 Zeilen (100;200;...)".
PtString Aufzaehlung(const std::vector<std::uint32_t>& nummern, const char* was);

} // namespace consolidation
} // namespace zerna
