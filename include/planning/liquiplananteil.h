// What a plan amount contributes to liquidity in a month: a line of the liquidity preview's list.
#pragma once

#include "project/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptrlist.h"
#include "utilbox/ptstring.h"

class ZERNA_API TKostLiquiPlanAnteil : public TSortableItem {
public:
    // Codes of the host.
    enum Schluessel : std::int32_t {
        NachBetrag = 0,
        NachZeilenname = 1,
        NachStellenname = 2,
        NachZeile = 4,
        NachStelle = 5,
        NachDatum = 7,
        NachAnteil = 22,
        NachProzent = 23,
    };

    // By any other key: by month, row and cost centre.
    int Compare(const TSortableItem* other, std::int32_t key) const override;

    PtDate datum{0};
    PtString stellenname;
    PtString zeilenname;
    std::uint32_t kst = 0;
    std::uint32_t zeile = 0;
    double betrag = 0;  // of the plan
    double anteil = 0;  // what of it is paid
    double prozent = 0; // ... of the amount
    double brutto = 0;  // ... with tax
};
