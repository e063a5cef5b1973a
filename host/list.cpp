#include "installation.h"

const Command listCommand{"list", "", "", {}, "", [](const Arguments&) { throw Failure{"not written yet"}; }};
