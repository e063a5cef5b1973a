/*
 * Looks the name up among the registered handlers; an unknown one leaves the answer untouched.
 */
#include "fwcore/ddeitem.h"

inline namespace zerna {

Status QZDDEItem::Ask(const PtString& name, const PtString& request, StrmFmt& answer) {
    const auto found = m_handlers.find(name);
    return found == m_handlers.end() ? Status(Status::NotFound) : found->second(name, request, answer);
}

} // namespace zerna
