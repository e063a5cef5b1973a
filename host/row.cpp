#include "installation.h"

const Command rowCommand{"row", "", "", {}, "", [](const Arguments&) { throw Failure{"not written yet"}; }};
