// Risks from text files, and the plan alternatives that count them in.
#pragma once

#include "takelines.h"

// Each line is a change of the plan. Those of a risk take the place of the ones that it had in the unit.
ImportResult ImportRisks(TKostKreis& unit, const PtString& file);

// The risks of both units with what they come to.
void ListRisks(Installation& installation);

// Gives a risk simulation these risks ("1-5;8") of all fiscal years in place of those that it had, with the
// measures against them or without.
void ChooseRisks(TKostProjectImp& project, std::int32_t alternative, const PtString& risks, bool measures);
// "1;2 with measures, of 1"; empty for an alternative with values of its own.
PtString ChosenRisks(TKostProjectImp& project, std::int32_t alternative);
