// Who made a record and who changed it last. The first store dates the making; whoever saves a change stamps
// it.
#pragma once

#include "objectdb/storedclass.h"

inline namespace zerna {

struct Stempel {
    PtDate m_dateCreateDate{0};
    PtDate m_dateChangeDate{0};
    PtString m_strChangeUser;

    template<class V> static void Fields(V& v) {
        v.Created("m_dateCreateDate", &Stempel::m_dateCreateDate);
        v.Field("m_dateChangeDate", &Stempel::m_dateChangeDate);
        v.Field("m_strChangeUser", &Stempel::m_strChangeUser);
    }
};

} // namespace zerna
