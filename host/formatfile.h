// How text files of postings and balances are laid out: the section of a settings file that --format and
// --section name.
#pragma once

#include "command.h"

#include "import/buchungsformat.h"

struct FormatSection {
    Path file; // absolute: the system looks for names without folder beside its data
    PtString section;
    Buchungsformat format;
};

// Ends the program for settings that the system would pass over without a word.
FormatSection ReadFormatSection(const Arguments& arguments);
// With its folder. Ends the program where there is none.
Path ExistingFile(const PtString& file);
