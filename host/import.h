// What commands on imported files have in common.
#pragma once

#include "utilbox/path.h"

class Arguments;
class Installation;

// How the postings of a file are known: its name without the extension.
PtString ImportName(const Path& file);

// For the plan of a fiscal year.
void ImportComment(Installation& installation, const Arguments& arguments);
