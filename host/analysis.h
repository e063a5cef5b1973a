// The analyses that "zerna-host analysis" shows and sets, each in a file of its own.
#pragma once

#include "installation.h"

struct Analysis {
    const char* name;
    void (*run)(Installation&);
};

void AnalyseROI(Installation&);
