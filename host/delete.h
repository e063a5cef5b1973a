// What "delete" does in files of their own.
#pragma once

#include "installation.h"

// The fiscal year that --year names; without --yes it only tells what would go.
void DeleteYear(Installation& installation);
