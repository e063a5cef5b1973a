// Allocation rows from text files.
#pragma once

#include "takelines.h"

// The ways in which an allocation row spreads, by TKostUmlage::Verfahren.
extern const std::vector<PtString> allocationMethods;

ImportResult ImportAllocations(TKostKreis& unit, const PtString& file);
