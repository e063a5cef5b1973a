// Carry-forwards of a client's reports, deleted or exchanged together with the unit that they belong to.
#pragma once

#include "objectdb/storedclass.h"

inline namespace zerna {

// What both kinds have in common.
struct PLATFORM_API AuswertVortrag : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_dwFirmNr = 0; // client number
    std::uint16_t m_wProjNr = 0;  // 18 "KOST 1", 118 "KOST 2", 119 only while the units are exchanged
    std::uint16_t m_wJahr = 0;

protected:
    template<class V> static void Fields(V& v, const char* index) {
        v.Field("m_dwFirmNr", &AuswertVortrag::m_dwFirmNr);
        v.Field("m_wProjNr", &AuswertVortrag::m_wProjNr);
        v.Field("m_wJahr", &AuswertVortrag::m_wJahr);
        v.Index(index, Unique::No, &AuswertVortrag::m_dwFirmNr, &AuswertVortrag::m_wProjNr);
    }
};

struct PLATFORM_API AuswertEinzelVortrag : AuswertVortrag {
    using AuswertVortrag::AuswertVortrag;

    std::uint16_t m_wTyp = 0;

    template<class V> static void Fields(V& v) {
        AuswertVortrag::Fields(v, "AuswertEinzelVortragIndex");
        v.Field("m_wTyp", &AuswertEinzelVortrag::m_wTyp);
    }
};

struct PLATFORM_API AuswertSammelVortrag : AuswertVortrag {
    using AuswertVortrag::AuswertVortrag;

    std::uint16_t m_wVortragNr = 0;

    template<class V> static void Fields(V& v) {
        AuswertVortrag::Fields(v, "AuswertSammelVortragIndex");
        v.Field("m_wVortragNr", &AuswertSammelVortrag::m_wVortragNr);
    }
};

} // namespace zerna
