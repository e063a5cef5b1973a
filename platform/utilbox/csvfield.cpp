/*
 * Writes single fields and splits lines into them again. CsvFields needs one pass and remembers
 * only the character before and whether it is inside quotes.
 */
#include "utilbox/csvfield.h"

#include <utility>

inline namespace zerna {

PtString CsvField(const PtString& text, char separator) {
    // The zero ends the list for find_first_of, which takes it as a C string.
    const char special[] = {separator, '"', '\r', '\n', '\0'};
    if (text.Utf8().find_first_of(special) == std::string::npos) return text;
    PtString doubled = text;
    doubled.Replace("\"", "\"\"");
    return "\"" + doubled + "\"";
}

std::optional<std::vector<PtString>> CsvFields(const PtString& line, char separator) {
    std::vector<PtString> fields;
    std::string field;
    bool quoted = false;
    // As if a separator stood before the line, so that a quote can open the first field.
    char previous = separator;
    for (const char c : line.Utf8()) {
        const bool opens = !quoted && (previous == separator || previous == '"');
        if (c == '"' && (quoted || opens)) {
            // A doubled quote closes the field and opens it again, and the reopening adds the one
            // quote that is meant: "a""b" gives a"b.
            if (opens && previous == '"') field += c;
            quoted = opens;
        } else if (c == separator && !quoted) {
            fields.emplace_back(std::exchange(field, {}));
        } else {
            field += c;
        }
        previous = c;
    }
    // No separator follows the last field, so an empty line gives one empty field.
    fields.emplace_back(field);
    return quoted ? std::nullopt : std::optional(fields);
}

PtString NoFormula(const PtString& text) {
    const bool formula = text.Utf8().find_first_of("=+-@\t") == 0;
    return formula ? "'" + text : text;
}

} // namespace zerna
