/*
 * Defines ManagedBridge's port pointer and the recorder, which logs each request as text and then
 * looks up the prepared result by function name.
 */
#include "fwcore/managedbridge.h"

#include "utilbox/textlist.h"

inline namespace zerna {

template<> Port<ManagedBridge>* Port<ManagedBridge>::s_newest = nullptr;

bool BridgeRecorder::NetCreate(const PtString& beschreibung) {
    calls.push_back("create(" + beschreibung + ")");
    return !errors.contains("create");
}

bool BridgeRecorder::CallNetFunction(const PtString&, const PtString& funktion,
                                     std::vector<PtString>& argumente, PtString& fehler) {
    PtString alle;
    for (std::size_t i = 0; i < argumente.size(); ++i) alle += (i ? ";" : "") + argumente[i];
    // Logged before the errors are looked up, so failing calls appear too.
    calls.push_back(funktion + "(" + alle + ")");
    if (const auto error = errors.find(funktion); error != errors.end()) {
        fehler = error->second;
        return false;
    }
    // The answer replaces the whole list, so two arguments become one. An error for the same
    // function takes precedence.
    if (const auto answer = answers.find(funktion); answer != answers.end()) argumente = {answer->second};
    return true;
}

void BridgeRecorder::RemoveNetObject(const PtString& id) {
    calls.push_back("remove(" + id + ")");
}

} // namespace zerna
