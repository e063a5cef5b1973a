#include "installation.h"

const Command vouchersCommand{"vouchers", "", "",
                              {},         "", [](const Arguments&) { throw Failure{"not written yet"}; }};
