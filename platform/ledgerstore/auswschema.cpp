#include "ledgerstore/auswschema.h"

const StoredClass<AuswSchema> auswSchema("AuswSchema");
const StoredClass<KostBerichtskategorie> kostBerichtskategorie("KostBerichtskategorie");
const StoredClass<AuswSchemaArtStellen> auswSchemaArtStellen("AuswSchemaArtStellen");
const StoredClass<AuswSchemaArtStelle> auswSchemaArtStelle("AuswSchemaArtStelle");
const StoredClass<AuswSchemaSpalten> auswSchemaSpalten("AuswSchemaSpalten");
const StoredClass<AuswSchemaSpalte> auswSchemaSpalte("AuswSchemaSpalte");
