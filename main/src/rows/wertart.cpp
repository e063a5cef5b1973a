#include "rows/wertart.h"

std::int32_t GetSpalteConstIPS(const PtString& name) {
    static constexpr struct {
        const char* name;
        std::int32_t code;
    } wertarten[] = {{"Ist", 0},        {"Plan", 1},      {"Soll", 2},   {"negProg", 3},      {"posProg", 4},
                     {"Trend(lin)", 5}, {"PlanFort.", 6}, {"Trend%", 7}, {"Flex. Progn.", 8}, {"TrendØ", 13}};
    for (const auto& wertart : wertarten) {
        if (name == wertart.name) return wertart.code;
    }
    return -1;
}
