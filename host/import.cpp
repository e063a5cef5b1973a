#include "installation.h"

const Command importCommand{"import", "", "",
                            {},       "", [](const Arguments&) { throw Failure{"not written yet"}; }};
