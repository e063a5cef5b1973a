#include "installation.h"

const Command postCommand{"post", "", "", {}, "", [](const Arguments&) { throw Failure{"not written yet"}; }};
