/*
 * Asks the system for the process id and the host name.
 */
#include "utilbox/process.h"

#include <climits>
#include <unistd.h>

inline namespace zerna {

std::uintptr_t CurrentProcess() {
    return static_cast<std::uintptr_t>(getpid());
}

PtString ComputerName() {
    // The spare zero byte ends even a name that is cut.
    char name[HOST_NAME_MAX + 1] = {};
    gethostname(name, HOST_NAME_MAX);
    return name;
}

} // namespace zerna
