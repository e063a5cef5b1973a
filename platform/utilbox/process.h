// This process and the computer it runs on.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <cstdint>

inline namespace zerna {

// Never 0.
PLATFORM_API std::uintptr_t CurrentProcess();
PLATFORM_API PtString ComputerName();

} // namespace zerna
