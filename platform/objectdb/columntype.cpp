#include "objectdb/columntype.h"

#include <cstdio>

DateText::DateText(PtDate date) {
    length = 0;
    if (date == PtDate(0)) return;
    const int written =
        std::snprintf(text, sizeof text, "%04d-%02d-%02d", date.m_sJahr, date.m_bMonat, date.m_bTag);
    length = static_cast<std::size_t>(written);
}

PtDate DateText::Parse(std::string_view text) {
    int parts[3] = {};
    const char* at = text.data();
    const char* const end = at + text.size();
    for (int& part : parts) {
        const auto [behind, error] = std::from_chars(at, end, part);
        if (error != std::errc()) break;
        at = behind + (behind != end);
    }
    return {parts[0], parts[1], parts[2]};
}
