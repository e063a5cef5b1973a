// The bridge to managed add-on components of the host, which export charts and tables into files of their
// own. It makes one, and calls its functions with texts. Where nobody made a bridge there are no components.
#pragma once

#include "corestore/vxguid.h"
#include "utilbox/export.h"
#include "utilbox/port.h"

#include <vector>

inline namespace zerna {

class ManagedBridge;
template<> PLATFORM_API Port<ManagedBridge>* Port<ManagedBridge>::s_newest;

class PLATFORM_API ManagedBridge : public Port<ManagedBridge> {
public:
    virtual PtString CreateNewGuid() { return PtString(VxGUID::New().Digits()); }
    // A component, as a text describes it: "velmora-netcreate://Velmora?assembly=...?class=...?id=...", the
    // id being a new one.
    virtual bool NetCreate(const PtString& beschreibung) = 0;
    // The component may put others in place of the arguments; where it answers something, that is the first
    // one. False with the text of the error.
    virtual bool CallNetFunction(const PtString& id, const PtString& funktion,
                                 std::vector<PtString>& argumente, PtString& fehler) = 0;
    // An unknown one is as good as removed.
    virtual void RemoveNetObject(const PtString& id) = 0;
};

// Remembers what was asked, in order, and answers as it was told to.
class PLATFORM_API BridgeRecorder : public ManagedBridge {
public:
    // "ExportBericht(10010;0)"; "create(...)" and "remove(...)" for the component itself.
    std::vector<PtString> calls;
    std::map<PtString, PtString> answers; // by function; others leave their arguments as they are
    std::map<PtString, PtString> errors;  // by function, "create" among them, of those that fail

    bool NetCreate(const PtString& beschreibung) override;
    bool CallNetFunction(const PtString& id, const PtString& funktion, std::vector<PtString>& argumente,
                         PtString& fehler) override;
    void RemoveNetObject(const PtString& id) override;
};

} // namespace zerna
