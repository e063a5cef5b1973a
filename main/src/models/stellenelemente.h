// How cost centres and areas stand in files.
#pragma once

#include "costcentres/kostcategories.h"
#include "costcentres/kostenstelle.h"
#include "elemente.h"

inline namespace zerna {

namespace models {

// Differences of cost centres from those of a model, which are told one by one.
enum Stellengruppe : std::int32_t {
    Stellenname = 1,
    Stellenkurzname,
    Verantwortlicher,
    Stellennotiz,
    Abgerechnet,
    Startdatum,
    Vortrag,
    Leitkostenstelle,
};

// Settings of an area stand only in the items of areas. Whether it is an automatic one is known before they
// are read.
const Elemente<TKostStelle>& Stellenelemente();

PtString KommentarOf(const TKostStelle& stelle);

// What an area selects by, as names. A condition on values that are gone must not go with them, or the area
// would select more: then the numbers stand for names that nobody has.
PtString Auswahlnamen(const TKostCategories& werte, const PtString& nummern);

// Gives an area its members, as soon as all cost centres are there. Those that can't be had are told by their
// names, as far as these are known.
void MerkeMitglieder(Stammlauf& lauf, std::uint32_t bereich, std::vector<std::uint32_t> nummern,
                     std::map<std::uint32_t, PtString> namen = {});

} // namespace models

} // namespace zerna
