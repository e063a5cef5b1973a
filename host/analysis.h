// The analyses that "zerna-host analysis" shows and sets, each in a file of its own.
#pragma once

#include "installation.h"

struct Analysis {
    const char* name;
    void (*run)(Installation&);
    std::vector<PtString> options; // those of the command that it knows, beside --client
};

void AnalyseROI(Installation&);
void AnalyseBreakEven(Installation&);
void AnalyseSeason(Installation&);
void AnalyseScorecard(Installation&);

// "07.2025-06.2026"
PtString MonthsText(const PtDate& from, const PtDate& to);
