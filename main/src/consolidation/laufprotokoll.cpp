/*
 * Sends each distinct error to the message queue once, and holds notes back until Beende learns
 * whether the work succeeded.
 */
#include "laufprotokoll.h"

#include "utilbox/messagequeue.h"

#include <utility>

inline namespace zerna {
namespace consolidation {

void Laufprotokoll::Melde(const PtString& text) {
    if (m_gemeldet.insert(text).second) GetMessageQueue().Error() << text;
}

void Laufprotokoll::Beende(bool gelungen) {
    // The exchange empties the list after a failure too, so notes of failed work don't turn up
    // after the next success.
    for (const PtString& notiz : std::exchange(m_notizen, {}))
        if (gelungen) GetMessageQueue().Info() << notiz;
}

PtString Aufzaehlung(const std::vector<std::uint32_t>& nummern, const char* was) {
    constexpr std::size_t gezeigte = 9;
    PtString text = PtString(nummern.size()) + " " + was + " (";
    for (std::size_t i = 0; i < nummern.size() && i < gezeigte; ++i) text += PtString(nummern[i]) + ";";
    return text + (nummern.size() > gezeigte ? "...)" : ")");
}

} // namespace consolidation
} // namespace zerna
