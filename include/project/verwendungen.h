// Who uses the number of a row or a cost centre: to be asked before it is deleted, exchanged or copied.
// Fields that hold one say so where they are declared (ledgerstore/nummern.h), formulas and texts of settings
// where they are read. What nothing reads yet is not asked: the liquidity preview's own rows.
#pragma once

#include "ledgerstore/nummern.h"
#include "objectdb/ptobject.h"
#include "project/export.h"
#include "utilbox/ptstring.h"

#include <vector>

inline namespace zerna {

class TBasisKostKreis;

enum class Nummernart { Zeile, Stelle };

// A number that a text names; 0 is none.
struct Nennung {
    Nummernart art;
    std::uint32_t nummer;
    std::int32_t kreis = -1; // 0 "KOST 1", 1 "KOST 2", -1 the unit that the text belongs to
    Role rolle = Role::Basis;
};

struct Verwendung {
    Ref<PtObject> record; // that holds the number
    Role rolle;
    PtString name; // for messages: "Umlagezeile 9110"
};

// Adds those of a number of the unit, also by the client's other unit. What belongs to the number itself,
// such as its postings, is told by one record of each class. A range of numbers uses none of them, unless it
// holds no other. Of a model they are its own: units that follow it are not asked. Fails where a formula or a
// setting can't be read, for it may use the number, too.
ZERNA_API Status GetVerwendungen(TBasisKostKreis& kreis, Nummernart art, std::uint32_t nummer,
                                 std::vector<Verwendung>& out);
// For a row or cost centre that is deleted: what belongs to its number goes with it, lines that show it go,
// and presets are 0 again. Values and comments are for who keeps them, and what rests on it stays.
Status GibNummerFrei(TBasisKostKreis& kreis, Nummernart art, std::uint32_t nummer);

} // namespace zerna
