// Texts as fields of files that spreadsheets open.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <optional>
#include <vector>

inline namespace zerna {

// In quotes when it holds the separator, a quote or a line break.
PLATFORM_API PtString CsvField(const PtString& text, char separator = ';');
// The fields of a line. In quotes they may hold the separator, and quotes that are doubled. None where a
// quote is not closed.
PLATFORM_API std::optional<std::vector<PtString>> CsvFields(const PtString& line, char separator = ';');
// Puts "'" before a text that a spreadsheet would run as a formula. For texts, never for values.
PLATFORM_API PtString NoFormula(const PtString& text);

} // namespace zerna
