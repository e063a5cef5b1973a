// The rows of a unit by number: the one place that makes them.
#pragma once

#include "project/stammverwaltung.h"
#include "rows/kostzeile.h"

class ZERNA_API TKostZeilenVerwaltung : public TStammVerwaltung<TKostZeile, KostZeile> {
public:
    // Higher numbers belong to the rows of the liquidity preview.
    static constexpr std::int32_t LetzteNummer = 99'999'999;

    // The unit owns its administration.
    explicit TKostZeilenVerwaltung(TBasisKostKreis& kreis)
        : TStammVerwaltung(kreis, StammZeilen, "KreisIndexZeile", LetzteNummer) {}

    // A new row of a kind (TKostZeile::Type; others give a cost type). Failed for a number that is taken or
    // none.
    Status CreateZeile(TKostZeile*& out, std::int32_t nummer, std::int32_t art);

private:
    Ref<TKostZeile> Make(KostZeile& record) override;
};
