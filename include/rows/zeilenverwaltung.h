// Turns row numbers into rows, and makes new ones. Rows once asked for stay at hand: a look into a hash map
// finds them.
#pragma once

#include "fwcore/tcontent.h"
#include "project/export.h"
#include "rows/kostzeile.h"

#include <unordered_map>

class TBasisKostKreis;

class ZERNA_API TKostZeilenVerwaltung : public TContent {
public:
    // The unit owns its administration.
    explicit TKostZeilenVerwaltung(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    Status Get(TKostZeile*& out, std::int32_t nummer);
    Status Step(std::int32_t& position, TObject*& out) override;

private:
    TBasisKostKreis& m_kreis;
    std::unordered_map<std::uint32_t, Ref<TKostZeile>> m_rows;
};
