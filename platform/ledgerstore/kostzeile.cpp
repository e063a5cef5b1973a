/*
 * Defines one StoredClass constant for each record type of the header. Kostenart, KostKennziffer
 * and Kostumlage derive from KostZeile and pass it as second argument, while the others stand
 * alone.
 */
#include "ledgerstore/kostzeile.h"

inline namespace zerna {

const StoredClass<KostZeile> kostZeile("KostZeile");
const StoredClass<Kostenart, KostZeile> kostenart("Kostenart");
const StoredClass<KostKennziffer, KostZeile> kostKennziffer("KostKennziffer");
const StoredClass<Kostumlage, KostZeile> kostumlage("Kostumlage");
const StoredClass<KostUmlValidity> kostUmlValidity("KostUmlValidity");
const StoredClass<KostKstBezug> kostKstBezug("KostKstBezug");
const StoredClass<KostKontenbereich> kostKontenbereich("KostKontenbereich");
const StoredClass<KostKStZuschlag> kostKStZuschlag("KostKStZuschlag");

} // namespace zerna
