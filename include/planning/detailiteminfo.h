// What an asset or a loan of a detail plan contributes to a month of the liquidity preview: a line of its
// list.
#pragma once

#include "project/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptrlist.h"
#include "utilbox/ptstring.h"

// Rows of the preview that detail plans fill.
enum Liquiditaetszeile : std::uint32_t {
    LiquiditaetInvestition = 100'000'031,
    LiquiditaetAufnahme = 100'000'032,
    LiquiditaetTilgung = 100'000'033,
    // ... of loans that are granted
    LiquiditaetGewaehrt = 100'000'090,
    LiquiditaetRueckzahlung = 100'000'100,
};

class ZERNA_API TKostDetailItemInfo : public TSortableItem {
public:
    // Codes of the host.
    enum Schluessel : std::int32_t {
        NachBetrag = 0,
        NachName = 2, // backwards
        NachZeile = 4,
        NachStelle = 5,
        NachAufnahme = 7,
        NachEnde = 8,
        NachMandant = 11,
        NachTilgung = 21,
        NachRestschuld = 22,
    };

    // By any other key: by client, cost centre and row.
    int Compare(const TSortableItem* other, std::int32_t key) const override;

    std::uint32_t mandant = 0;
    std::uint32_t kst = 0;
    std::uint32_t zeile = 0;
    std::uint32_t nummer = 0;
    PtString name;
    double betrag = 0;
    // Of loans that are repaid.
    PtDate aufnahme{0};
    PtDate ende{0};
    double restschuld = 0; // after the repayment
    double tilgung = 0;
};
