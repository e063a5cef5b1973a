/*
 * Constructs the StoredClass objects of the posting, distribution and consolidation records.
 */
#include "ledgerstore/kostbuchungsstapel.h"

inline namespace zerna {

const StoredClass<KostBeleg> kostBeleg("KostBeleg");
const StoredClass<KostBuchungsStapel> kostBuchungsStapel("KostBuchungsStapel");
// Its own Fields covers just two dates, so the base class is named too.
const StoredClass<KostDauerBuchungsStapel, KostBuchungsStapel>
    kostDauerBuchungsStapel("KostDauerBuchungsStapel");
const StoredClass<Kostverteilung> kostverteilung("Kostverteilung");
const StoredClass<KostVerteilValidity> kostVerteilValidity("KostVerteilValidity");
// KostKonsEntry::Fields spells this name in SQL.
const StoredClass<KostKonsMandant> kostKonsMandant("KostKonsMandant");

} // namespace zerna
