// How late customers pay, and how late a company pays its suppliers, as the invoices of its financial
// accounting tell.
#pragma once

#include "project/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/status.h"

#include <array>
#include <cstdint>

inline namespace zerna {

class TKostKreis;

struct Zahlungsauswahl {
    std::int32_t kennzahl = 3001; // the accounts in its formula; all where it has none
    bool forderungen = true;      // else payables
    // Invoices up to the end of this month, from the begin of the fiscal year before, or of one further back.
    PtDate bis{0};
    std::int32_t weitereJahre = 0;
};

// What was paid within a month, two, and so on, the last one also later: whole percentages that make up 100.
// The invoices of a consolidated unit are those of its subsidiaries, too. Failed where no invoice was paid
// yet, and where a subsidiary can't be read.
ZERNA_API Status BerechneZahlungsStatistik(std::array<double, 12>& anteile, TKostKreis& kreis,
                                           const Zahlungsauswahl& auswahl);

} // namespace zerna
