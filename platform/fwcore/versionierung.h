// Brings the data of a database up to the program's version, in numbered steps that a module registers. Each
// step keeps a record of how it went, and the database remembers how far it has come.
#pragma once

#include "fwcore/tobject.h"
#include "objectdb/ptallset.h"

#include <map>

inline namespace zerna {

// How a step went the last time. Lies in the manager's database.
struct PLATFORM_API DatenbankUpdateInfo : PtObject {
    using PtObject::PtObject;

    enum : std::int32_t { Offen = 0, Gelungen = 1, Gescheitert = 2 };

    PtString m_strTitel;
    std::int32_t m_nProjektart = 0;
    std::int32_t m_nStatus = Offen;
    PtDate m_dateStart{0};
    PtTime m_timeStart{0, 0, 0};
    PtDate m_dateEnde{0};
    PtTime m_timeEnde{0, 0, 0};

    // Null without manager.
    static Ref<DatenbankUpdateInfo> GetUpdateInfo(const PtString& titel, std::int32_t projektart);
    // A start forgets how the step went before.
    void SetStartMarkierung();
    void SetEndeMarkierung();
    void SetStatus(std::int32_t status);

    template<class V> static void Fields(V& v) {
        v.Field("m_strTitel", &DatenbankUpdateInfo::m_strTitel);
        v.Field("m_nProjektart", &DatenbankUpdateInfo::m_nProjektart);
        v.Field("m_nStatus", &DatenbankUpdateInfo::m_nStatus);
        v.Field("m_dateStart", &DatenbankUpdateInfo::m_dateStart);
        v.Field("m_timeStart", &DatenbankUpdateInfo::m_timeStart);
        v.Field("m_dateEnde", &DatenbankUpdateInfo::m_dateEnde);
        v.Field("m_timeEnde", &DatenbankUpdateInfo::m_timeEnde);
        v.Index("DatenbankUpdateInfoIndex", Unique::Yes, &DatenbankUpdateInfo::m_nProjektart,
                &DatenbankUpdateInfo::m_strTitel);
    }
};

class PLATFORM_API TProjektDbVersionierung : public TObject {
public:
    struct Schritt {
        PtString titel;
        PtString beschreibung;
    };

    explicit TProjektDbVersionierung(std::int32_t projektart)
        : m_projektart(projektart) {}

    // By number.
    const std::map<std::int32_t, Schritt>& Schritte();
    // Runs the steps that the database has not been through, and remembers the highest up to which all
    // succeeded. Failed when one of them did not.
    Status Run(PtBase& base);

protected:
    // Registers the steps.
    virtual void BuildUpVersionierungen() = 0;
    void AddDbVersionierung(const PtString& titel, std::int32_t nummer, const PtString& beschreibung) {
        m_schritte[nummer] = {titel, beschreibung};
    }
    // Runs every step above the version, each framed by its DatenbankUpdateInfo. One that has nothing to do
    // in this database may leave it alone.
    virtual Status OnVersionierung(PtBase& base, std::int32_t version) = 0;

private:
    Status RunOpenSteps(PtBase& base);

    std::int32_t m_projektart;
    std::map<std::int32_t, Schritt> m_schritte;
};

} // namespace zerna
