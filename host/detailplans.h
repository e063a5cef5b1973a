#pragma once

#include "installation.h"

// Takes the file of a detail plan, or a folder of them, with the plan values that follow from it.
void ImportDetailPlans(Installation& installation, const Arguments& arguments);
// Writes all that the unit has into a folder.
void ExportDetailPlans(Installation& installation, const Arguments& arguments);
