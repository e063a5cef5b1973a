// Texts as fields of files that spreadsheets open.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

// In quotes when it holds the separator, a quote or a line break.
PLATFORM_API PtString CsvField(const PtString& text, char separator = ';');
// Puts "'" before a text that a spreadsheet would run as a formula. For texts, never for values.
PLATFORM_API PtString NoFormula(const PtString& text);
