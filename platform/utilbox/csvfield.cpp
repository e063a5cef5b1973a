#include "utilbox/csvfield.h"

PtString CsvField(const PtString& text, char separator) {
    const char special[] = {separator, '"', '\r', '\n', '\0'};
    if (text.Utf8().find_first_of(special) == std::string::npos) return text;
    PtString doubled = text;
    doubled.Replace("\"", "\"\"");
    return "\"" + doubled + "\"";
}

PtString NoFormula(const PtString& text) {
    const bool formula = text.Utf8().find_first_of("=+-@\t") == 0;
    return formula ? "'" + text : text;
}
