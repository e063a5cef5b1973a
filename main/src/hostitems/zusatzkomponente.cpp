/*
 * Makes an object in the managed host, calls its functions and removes it at the end, all through
 * the ManagedBridge and by an id chosen here. An empty id means that there is no object.
 */
#include "zusatzkomponente.h"

#include "fwcore/managedbridge.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace hostitems;

Zusatzkomponente::Zusatzkomponente(const PtString& paket, const PtString& klasse) {
    ManagedBridge* const bridge = ManagedBridge::Current();
    if (!bridge) return;
    const PtString id = bridge->CreateNewGuid(), name = "Velmora.Plugins." + paket;
    // The id is kept only if creation succeeds, which is what Exists relies on.
    if (bridge->NetCreate("velmora-netcreate://Velmora?assembly=" + name + "?class=" + name + "." + klasse +
                          "?id=" + id))
        m_id = id;
}

Zusatzkomponente::~Zusatzkomponente() {
    ManagedBridge* const bridge = ManagedBridge::Current();
    if (Exists() && bridge) bridge->RemoveNetObject(m_id);
}

std::optional<PtString> Zusatzkomponente::Rufe(const PtString& funktion, std::vector<PtString> argumente) {
    ManagedBridge* const bridge = ManagedBridge::Current();
    PtString fehler;
    if (!Exists() || !bridge) return std::nullopt;
    // The bridge gets the arguments as a list of our own; what stands first in it after the call
    // is the answer.
    if (bridge->CallNetFunction(m_id, funktion, argumente, fehler))
        return argumente.empty() ? PtString() : argumente.front();
    if (!fehler.IsEmpty()) GetMessageQueue().Error() << fehler;
    return std::nullopt;
}

} // namespace zerna
