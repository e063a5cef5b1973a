// Reads that failed (see FailedRead), as they concern one database. Of others only those count that all
// clients share: one client's damaged file says nothing about the next one. Whoever looks at several clients
// asks for each.
#pragma once

#include "utilbox/export.h"
#include "utilbox/status.h"

inline namespace zerna {

class PtBase;

// The first one since somebody answered for it; 0 when there is none.
PLATFORM_API Status FailedReadOf(const PtBase& base);
// After the answer all databases are read anew.
PLATFORM_API Status AnswerFailedReadOf(const PtBase& base);

} // namespace zerna
