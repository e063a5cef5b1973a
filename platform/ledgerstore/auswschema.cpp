/*
 * Constructs one StoredClass object per record type of the report definitions.
 */
#include "ledgerstore/auswschema.h"

inline namespace zerna {

const StoredClass<AuswSchema> auswSchema("AuswSchema");
const StoredClass<KostBerichtskategorie> kostBerichtskategorie("KostBerichtskategorie");
// The SQL conditions in AuswSchemaArtStelle::Fields select from this name, so both must change
// together.
const StoredClass<AuswSchemaArtStellen> auswSchemaArtStellen("AuswSchemaArtStellen");
const StoredClass<AuswSchemaArtStelle> auswSchemaArtStelle("AuswSchemaArtStelle");
const StoredClass<AuswSchemaSpalten> auswSchemaSpalten("AuswSchemaSpalten");
const StoredClass<AuswSchemaSpalte> auswSchemaSpalte("AuswSchemaSpalte");

} // namespace zerna
