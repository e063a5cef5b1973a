#pragma once

#include "installation.h"

// Takes the file of a detail plan, or a folder of them, with the plan values that follow from it.
void ImportDetailPlans(Installation& installation, const Arguments& arguments);
