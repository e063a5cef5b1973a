#include "installation.h"

const Command createCommand{"create", "", "",
                            {},       "", [](const Arguments&) { throw Failure{"not written yet"}; }};
