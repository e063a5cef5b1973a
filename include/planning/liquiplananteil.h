// What plans contribute to liquidity in a month: lines of the liquidity preview's lists.
#pragma once

#include "project/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptrlist.h"
#include "utilbox/ptstring.h"

inline namespace zerna {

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

// Rows of the preview that list single items of detail plans.
struct Liquizeile {
    enum : std::uint32_t {
        Investitionen = 100'000'031,
        Darlehensaufnahme = 100'000'032,
        Tilgung = 100'000'033,
        GewaehrteDarlehen = 100'000'090,
        ErhalteneTilgung = 100'000'100,
        Anzahlungen = 100'000'110, // of customers
    };
};

// An asset that is bought, a loan that is taken up or repaid, or what a customer pays for his project.
class ZERNA_API TKostDetailItemInfo : public TSortableItem {
public:
    // Codes of the host.
    enum Schluessel : std::int32_t {
        NachBetrag = 0,
        NachName = 2, // the last one first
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
    double vorsteuer = 0; // in it
    PtDate aufnahme{0};
    PtDate ende{0};
    double restschuld = 0;
    double tilgung = 0;
};

} // namespace zerna
