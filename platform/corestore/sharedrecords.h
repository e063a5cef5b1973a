// Small records that several programs of the host share with cost accounting.
#pragma once

#include "objectdb/storedclass.h"

#include <map>

inline namespace zerna {

// The source that a transfer program hands along with a posting.
using DbBase = PtObject;

// A memo. That of an automatic area holds its multiple selection, as XML.
struct PLATFORM_API Notiz : PtObject {
    using PtObject::PtObject;

    PtString m_strText;

    template<class V> static void Fields(V& v) { v.Field("m_strText", &Notiz::m_strText); }
};

// The posting of the financial accounting that a voucher came from.
struct PLATFORM_API FibuBuchung : PtObject {
    using PtObject::PtObject;

    double m_dKonto = 0;

    template<class V> static void Fields(V& v) { v.Field("m_dKonto", &FibuBuchung::m_dKonto); }
};

// What a managed component keeps for a unit.
struct PLATFORM_API UniversalNetStore : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopf = 0;
    PtString m_strName; // the component's key
    PtBlob m_Daten;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopf", &UniversalNetStore::m_ulTopf);
        v.Field("m_strName", &UniversalNetStore::m_strName);
        v.Field("m_Daten", &UniversalNetStore::m_Daten);
        v.Index("UniversalNetStoreIndex", Unique::Yes, &UniversalNetStore::m_ulTopf,
                &UniversalNetStore::m_strName);
        v.Partition(&UniversalNetStore::m_ulTopf);
    }
};

// Chart settings of a report.
struct PLATFORM_API ChartData : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulIdentifikation = 0; // the unit's partition
    std::uint32_t m_ulSelection1 = 0;     // kind of report + 1000 * number of its definition
    std::uint32_t m_ulSelection2 = 0;
    PtString m_strXML;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulIdentifikation", &ChartData::m_ulIdentifikation);
        v.Field("m_ulSelection1", &ChartData::m_ulSelection1);
        v.Field("m_ulSelection2", &ChartData::m_ulSelection2);
        v.Field("m_strXML", &ChartData::m_strXML);
        v.Index("ChartDataIndex", Unique::Yes, &ChartData::m_ulIdentifikation, &ChartData::m_ulSelection1,
                &ChartData::m_ulSelection2);
        v.Partition(&ChartData::m_ulIdentifikation);
    }
};

// Settings of one evaluation of the client.
struct PLATFORM_API AuswertProp : PtObject {
    using PtObject::PtObject;

    std::uint16_t m_wProjNr = 0;             // 18 client or "KOST 1", 118 "KOST 2"
    std::int32_t m_nAuswertung = 0;          // kind of evaluation
    std::map<PtString, PtString> m_mapWerte; // by name; numbers with a decimal point

    template<class V> static void Fields(V& v) {
        v.Field("m_wProjNr", &AuswertProp::m_wProjNr);
        v.Field("m_nAuswertung", &AuswertProp::m_nAuswertung);
        v.Texts("m_mapWerte", &AuswertProp::m_mapWerte);
        v.Index("AuswertPropIndex", Unique::Yes, &AuswertProp::m_wProjNr, &AuswertProp::m_nAuswertung);
    }
};

} // namespace zerna
