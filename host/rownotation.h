// How files and tables write the rows of a unit: their kind and settings as words, and the formula of a key
// figure as people write it, "4000-4999 - 5000-5999".
#pragma once

#include "datafile.h"

#include "rows/kostart.h"
#include "values/rechentree.h"

#include <array>

// By TKostZeile::Type.
inline constexpr std::array<const char*, 5> RowKinds{"Kostenart", "Kennzahl", "Umlage", "Statistik", "Text"};
// The first word of each is what rows have that say nothing.
inline const std::vector<PtString> RowSigns{"normal", "umgekehrt"};
inline const std::vector<PtString> RowWarnings{"keine", "darüber", "darunter"};
// By TKostArt::GetKumType.
inline const std::vector<PtString> RowsSummedOver{"alles", "Monate", "Kostenstellen", "nichts"};

// Numbers of rows, "4000-4999" without blanks for the sum of several, and constants, which have a decimal
// comma ("100,0"); between them + - * / and parentheses. Anything else is Refused.
TKostRechenNode ReadFormula(const PtString& text);
// The same formula again; in the system's own notation where this one can't say it.
PtString FormulaText(const TKostRechenTree& formula);
// What else a file may say of a row, with the names of its columns.
PtString SettingsText(const TKostZeile& row);
