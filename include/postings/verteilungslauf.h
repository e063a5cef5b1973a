// What the distribution of a month tells: for each account, wage type and cost type who received how much.
// See TKostBuchungsstapelWJ::MakeVerteilung.
#pragma once

#include "project/export.h"
#include "utilbox/ptstring.h"

#include <vector>

inline namespace zerna {

struct ZERNA_API sProtoVerteilKSt {
    std::uint32_t ulKSt = 0;
    PtString strKSt{};
    double dBezugswert = 0; // of the reference row
    double dGewichtung = 0;
    double dAnteil = 0; // percent
    double dBetrag = 0;
    bool nFehler = false; // could not be posted, which ended the run
};

struct ZERNA_API sProtoVerteilEntry {
    enum Status : std::int16_t {
        Verteilt = 0,
        OhneEmpfaenger = 2, // nobody is there, or has a value in the reference row
        HebtSichAuf = 3,    // weights of both signs add up to nothing
    };

    std::int32_t nQuelle = 0; // 0 financial accounting, 1 payroll
    std::uint32_t nStufe = 0; // of its distribution key
    double dKonto = 0;
    double dUnterkonto = 0; // where the unit tells them apart
    std::uint32_t ulKostenArt = 0;
    PtString strKostenArt{};
    double dBetrag = 0;      // to be distributed
    double dFixProzent = -1; // of the cost type, -1 for another share
    Status nStatus = Verteilt;
    std::uint32_t ulBezugsZeile = 0;
    PtString strBezugsZeile{};
    std::vector<sProtoVerteilKSt> lstKSt{};
};

} // namespace zerna
