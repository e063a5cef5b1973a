// Dates that users and files write, by their patterns. Those that people read are StrmFmt's.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

inline namespace zerna {

// Reads a date by a pattern like "TT.MM.JJJJ" or "yyyymmdd": J or Y year, M month, T or D day. With
// separators in the pattern a part ends at the next other character, whatever it is; without, it is as long
// as its letters.
// "." means "TT.MM.JJJJ", and a year of one or two digits lies between 1971 and 2070.
// The empty text is the empty date; when a part is missing, the date becomes empty and the answer is Failed.
PLATFORM_API Status ConvertStringToDate(const PtString& text, const PtString& pattern, PtDate& date);
// Writes a date so that the same pattern reads it. A year has four digits, but two for "YY" and "JJ", and
// wherever no separator tells how many there are. Without pattern the text is empty.
PLATFORM_API PtString ConvertDateToString(const PtDate& date, const PtString& pattern);

// Reads back what StrmFmt wrote in its styles 2, 3, 5, 7 and 40, day 0 included; else the empty date.
PLATFORM_API PtDate ReadDate(const PtString& text);

} // namespace zerna
