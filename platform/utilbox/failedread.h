// Reading goes on after a failure: a list or file that can't be read to its end just ends. So whoever reads
// rows or lines notes here what failed, and whoever shows, keeps or sends on what he got asks behind it
// whether all of it was there. Data that were read before count as well, so databases are asked by PtBase,
// which then reads them anew.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

inline namespace zerna {

class PLATFORM_API FailedRead {
public:
    static void Note(Status result) { first |= result; }
    // The same for data that no program of ours can have written, with a message that says which. A fault
    // that many reads meet is told once.
    static Status Refuse(const PtString& what);
    // The first one since somebody answered for it; 0 when there is none.
    static Status Get() { return first; }
    static Status Answer();

private:
    static Status first;
};

} // namespace zerna
