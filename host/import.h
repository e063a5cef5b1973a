// What commands on imported files have in common.
#pragma once

#include "utilbox/path.h"

// How the postings of a file are known: its name without the extension.
PtString ImportName(const Path& file);
