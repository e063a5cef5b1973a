// An evaluation that a client has set up: a job in one of his chains, or the settings of an analysis that is
// no report, such as the rows of his break-even analysis.
#pragma once

#include "corestore/sharedrecords.h"
#include "fwcore/tobject.h"
#include "objectdb/ptallset.h"

inline namespace zerna {

class TMandant;

// What a job evaluates.
struct TAuswertType {
    PtReference bericht; // the definition of the report; none for evaluations without one
};

class PLATFORM_API TAuswertProp : public TObject {
public:
    std::int32_t jobArt = 0; // decides the order in a chain
    PtString name;
    TAuswertType typ;

    // The settings of an evaluation, which are empty until they are saved: of the client or "KOST 1" (18), or
    // of "KOST 2" (118). Failed, and null, where they can't be read.
    static Status CreateProperty(TMandant& mandant, std::uint16_t projekt, std::int32_t auswertung,
                                 TAuswertProp*& out);
    // Empty for one that is not there. Numbers have a decimal point.
    PtString GetProperty(const PtString& einstellung) const;
    void SetProperty(const PtString& einstellung, const PtString& wert) { m_neue[einstellung] = wert; }
    // Stores what was set since; others keep what somebody else gave them meanwhile.
    Status Save();
    // Stores others in place of all.
    Status Ersetze(const std::map<PtString, PtString>& werte);
    // Deletes all of them.
    Status Drop();
    // That they are stored in; null for a job.
    AuswertProp* GetRecord() const { return m_record.Get(); }

private:
    Ref<AuswertProp> m_record; // null for a job
    std::map<PtString, PtString> m_neue;
};

} // namespace zerna
