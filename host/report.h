// What commands on figures have in common.
#pragma once

#include "installation.h"

#include "costcentres/kostenstelle.h"
#include "project/kostwj.h"

// Ends the program for a closing period, which has neither figures nor postings of its own.
void CheckIsMonth(const PtDate& date);
// The month that figures are asked for: --date, or the last one that has actual values.
PtDate ReportDate(const Arguments& arguments, TKostKreis& unit);

inline constexpr const char* noFiscalYear = "there is no fiscal year yet; \"zerna-host year\" makes one";
// The fiscal year of a date. Ends the program where there is none.
Ref<TKostWJ> FindYear(TKostKreis& unit, const PtDate& date);
// The command that opens a closed month again.
PtString OpeningCommand(const PtDate& month);
// Ends the program where a month is closed, and says how to open it.
void RequireOpen(const TKostWJ& year, const PtDate& month);
// By its number. Ends the program for one that there is not.
Ref<TKostStelle> FindCostCentre(TKostKreis& unit, const PtString& number);
// There is a cost centre of this number, and the user may see it.
bool IsVisible(TKostKreis& unit, std::uint32_t costCentre);
// Ends the program for one that the user may not see.
void CheckIsVisible(TKostKreis& unit, const TKostStelle& costCentre);
// Those of a list like "100-199;210", of rows or cost centres (TKostLayoutSchema::Typ). Ends the program
// where a part of it names none: a total without it would look as if it were right.
std::vector<std::uint32_t> FindNumbers(const PtString& numbers, std::int32_t of, TKostKreis& unit,
                                       const PtDate& date);
