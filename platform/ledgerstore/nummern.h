// Rows and cost centres are named by their numbers. A field that holds one says so, and what it is to the
// record: see objectdb/recordnumber.h.
#pragma once

#include "objectdb/recordnumber.h"

inline namespace zerna {

constexpr NamedRecord Zeilennummer(Role role) {
    return {"KostZeile", role};
}
constexpr NamedRecord Stellennummer(Role role) {
    return {"Kostenstelle", role};
}

} // namespace zerna
