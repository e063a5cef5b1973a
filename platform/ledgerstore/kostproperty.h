// A numbered text that a project or a unit owns. A number should occur once; if not, the first counts.
#pragma once

#include "objectdb/storedclass.h"

inline namespace zerna {

struct PLATFORM_API KostProperty : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulID = 0;
    PtString m_strWert;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulID", &KostProperty::m_ulID);
        v.Field("m_strWert", &KostProperty::m_strWert);
    }
};

} // namespace zerna
