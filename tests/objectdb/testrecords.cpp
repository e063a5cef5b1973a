/*
 * Declares each record class under its name; Bankkonto also names its base Konto.
 */
#include "testrecords.h"

const StoredClass<Notizzettel> notizzettel("Notizzettel");
const StoredClass<Beleg> beleg("Beleg");
const StoredClass<Vermerk> vermerk("Vermerk");
const StoredClass<Konto> konto("Konto");
const StoredClass<Bankkonto, Konto> bankkonto("Bankkonto");
