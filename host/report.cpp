#include "installation.h"

const Command reportCommand{"report", "", "",
                            {},       "", [](const Arguments&) { throw Failure{"not written yet"}; }};
