// Report definitions, each made of a row scheme, a cost-centre scheme and a column scheme, which it names by
// number.
#pragma once

#include "ledgerstore/nummern.h"
#include "ledgerstore/stempel.h"

inline namespace zerna {

struct PLATFORM_API AuswSchema : PtObject, Stempel {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfKostKreis = 0;
    std::int32_t m_lNr = 0;
    PtString m_strBezeichnung;
    PtTexte m_mapPropFremdspracheBez;
    std::uint32_t m_ulFlags = 0;
    std::int32_t m_nDruckVariante = 0;
    std::uint32_t m_ulAuswSchemaKostArtenID = 0; // numbers of the schemes, 0 none
    std::uint32_t m_ulAuswSchemaKostStellenID = 0;
    std::uint32_t m_ulAuswSchemaSpaltenID = 0;
    std::vector<std::uint32_t> m_setKategorien; // KostBerichtskategorie::m_ulNummer

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfKostKreis", &AuswSchema::m_ulTopfKostKreis);
        v.Field("m_lNr", &AuswSchema::m_lNr);
        v.Field("m_strBezeichnung", &AuswSchema::m_strBezeichnung);
        v.Texts("m_mapPropFremdspracheBez", &AuswSchema::m_mapPropFremdspracheBez);
        v.Field("m_ulFlags", &AuswSchema::m_ulFlags);
        v.Field("m_nDruckVariante", &AuswSchema::m_nDruckVariante);
        v.Field("m_ulAuswSchemaKostArtenID", &AuswSchema::m_ulAuswSchemaKostArtenID);
        v.Field("m_ulAuswSchemaKostStellenID", &AuswSchema::m_ulAuswSchemaKostStellenID);
        v.Field("m_ulAuswSchemaSpaltenID", &AuswSchema::m_ulAuswSchemaSpaltenID);
        v.Values("m_setKategorien", &AuswSchema::m_setKategorien);
        Stempel::Fields(v);
        v.Index("AuswSchemaNrIndex", Unique::Yes, &AuswSchema::m_ulTopfKostKreis, &AuswSchema::m_lNr);
        v.Partition(&AuswSchema::m_ulTopfKostKreis);
    }
};

// A category of report definitions.
struct PLATFORM_API KostBerichtskategorie : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfKostKreis = 0;
    std::uint32_t m_ulNummer = 0;
    PtString m_strBezeichnung;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfKostKreis", &KostBerichtskategorie::m_ulTopfKostKreis);
        v.Field("m_ulNummer", &KostBerichtskategorie::m_ulNummer);
        v.Field("m_strBezeichnung", &KostBerichtskategorie::m_strBezeichnung);
        v.Index("KostBerichtskategorieNrIndex", Unique::Yes, &KostBerichtskategorie::m_ulTopfKostKreis,
                &KostBerichtskategorie::m_ulNummer);
        v.Partition(&KostBerichtskategorie::m_ulTopfKostKreis);
    }
};

// A line of a row or cost-centre scheme: an item, or in an interval scheme an interval.
struct PLATFORM_API AuswSchemaArtStelle : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulArtStelleID = 0; // row or cost centre, 0 an empty line
    std::int32_t m_nArt = 0;           // 1 row, 2 cost centre, 0 interval
    std::int32_t m_nVon = 0;
    std::int32_t m_nBis = 0;
    std::uint32_t m_ulFormat = 0;
    std::uint32_t m_ulFlags = 0; // how an area is expanded

    template<class V> static void Fields(V& v) {
        v.Field("m_ulArtStelleID", &AuswSchemaArtStelle::m_ulArtStelleID,
                Zeilennummer(Role::Choice).Where("m_nArt = 1"),
                Stellennummer(Role::Choice).Where("m_nArt = 2"));
        v.Field("m_nArt", &AuswSchemaArtStelle::m_nArt);
        v.Field("m_nVon", &AuswSchemaArtStelle::m_nVon,
                Zeilennummer(Role::Choice)
                    .UpTo("m_nBis")
                    .Where("m_nArt = 0 AND owner IN (SELECT id FROM AuswSchemaArtStellen WHERE m_iTyp = 0)"),
                Stellennummer(Role::Choice)
                    .UpTo("m_nBis")
                    .Where("m_nArt = 0 AND owner IN (SELECT id FROM AuswSchemaArtStellen WHERE m_iTyp = 1)"));
        v.Field("m_nBis", &AuswSchemaArtStelle::m_nBis);
        v.Field("m_ulFormat", &AuswSchemaArtStelle::m_ulFormat);
        v.Field("m_ulFlags", &AuswSchemaArtStelle::m_ulFlags);
    }
};

// A row scheme or a cost-centre scheme.
struct PLATFORM_API AuswSchemaArtStellen : PtObject, Stempel {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfKostKreis = 0;
    std::int32_t m_iTyp = 0; // 0 rows, 1 cost centres
    std::int32_t m_lNr = 0;
    PtString m_strBezeichnung;
    std::uint32_t m_ulFlags = 0;
    PtOwnedSet<AuswSchemaArtStelle> m_setArtStelle{*this};

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfKostKreis", &AuswSchemaArtStellen::m_ulTopfKostKreis);
        v.Field("m_iTyp", &AuswSchemaArtStellen::m_iTyp);
        v.Field("m_lNr", &AuswSchemaArtStellen::m_lNr);
        v.Field("m_strBezeichnung", &AuswSchemaArtStellen::m_strBezeichnung);
        v.Field("m_ulFlags", &AuswSchemaArtStellen::m_ulFlags);
        v.Owns("m_setArtStelle", &AuswSchemaArtStellen::m_setArtStelle);
        Stempel::Fields(v);
        v.Index("ASASTypIndex", Unique::Yes, &AuswSchemaArtStellen::m_ulTopfKostKreis,
                &AuswSchemaArtStellen::m_iTyp, &AuswSchemaArtStellen::m_lNr);
        v.Partition(&AuswSchemaArtStellen::m_ulTopfKostKreis);
    }
};

// A column: a value, or two operands and how they are joined.
struct PLATFORM_API AuswSchemaSpalte : PtObject {
    using PtObject::PtObject;

    std::uint16_t m_wWertart = 0;         // what is shown
    std::uint16_t m_wIstPlan[2] = {};     // actual, plan, target or a forecast
    std::uint16_t m_wPlanIdx[2] = {};     // 0 the report's own alternative, 1 plan, n + 1 alternative n
    std::uint16_t m_wBetragMenge[2] = {}; // 0 total, 1 fixed, 2 variable, 3 quantity
    std::uint16_t m_wPeriode[2] = {};     // length of time
    std::uint16_t m_wMonat[2] = {};       // 0 evaluation month, 1 first, 2 last month of the year
    std::int16_t m_sMonatOffset[2] = {};  // periods added to it
    std::uint16_t m_wVorkomma = 8;        // digits before and after the decimal point
    std::uint16_t m_wNachkomma = 0;
    std::uint16_t m_wPotenz = 0; // divided by 10 to this power
    std::uint16_t m_wGrafik = 0; // 1 feeds the chart
    PtString m_strTitel1;        // lines of the heading
    PtString m_strTitel2;
    PtString m_strStdTitel1; // lines 3 and 4; when set, the heading is exactly these four
    PtString m_strStdTitel2;
    PtString m_strText1; // kept, unused
    PtString m_strText2;
    PtTexte m_mapPropFremdspracheTitel1;
    PtTexte m_mapPropFremdspracheTitel2;

    template<class V> static void Fields(V& v) {
        v.Field("m_wWertart", &AuswSchemaSpalte::m_wWertart);
        v.Field("m_wIstPlan", &AuswSchemaSpalte::m_wIstPlan);
        v.Field("m_wPlanIdx", &AuswSchemaSpalte::m_wPlanIdx);
        v.Field("m_wBetragMenge", &AuswSchemaSpalte::m_wBetragMenge);
        v.Field("m_wPeriode", &AuswSchemaSpalte::m_wPeriode);
        v.Field("m_wMonat", &AuswSchemaSpalte::m_wMonat);
        v.Field("m_sMonatOffset", &AuswSchemaSpalte::m_sMonatOffset);
        v.Field("m_wVorkomma", &AuswSchemaSpalte::m_wVorkomma);
        v.Field("m_wNachkomma", &AuswSchemaSpalte::m_wNachkomma);
        v.Field("m_wPotenz", &AuswSchemaSpalte::m_wPotenz);
        v.Field("m_wGrafik", &AuswSchemaSpalte::m_wGrafik);
        v.Field("m_strTitel1", &AuswSchemaSpalte::m_strTitel1);
        v.Field("m_strTitel2", &AuswSchemaSpalte::m_strTitel2);
        v.Field("m_strStdTitel1", &AuswSchemaSpalte::m_strStdTitel1);
        v.Field("m_strStdTitel2", &AuswSchemaSpalte::m_strStdTitel2);
        v.Field("m_strText1", &AuswSchemaSpalte::m_strText1);
        v.Field("m_strText2", &AuswSchemaSpalte::m_strText2);
        v.Texts("m_mapPropFremdspracheTitel1", &AuswSchemaSpalte::m_mapPropFremdspracheTitel1);
        v.Texts("m_mapPropFremdspracheTitel2", &AuswSchemaSpalte::m_mapPropFremdspracheTitel2);
    }
};

// A column scheme.
struct PLATFORM_API AuswSchemaSpalten : PtObject, Stempel {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfKostKreis = 0;
    std::int32_t m_lNr = 0;
    PtString m_strBezeichnung;
    std::uint32_t m_ulFlags = 0;
    std::int32_t m_nFormat = 0;              // paper: 0 A4 landscape, 1 A4 portrait, 2 and 3 the same in A3
    std::uint32_t m_ulBasisBereich = 0;      // area that is 100 %
    std::uint32_t m_ulVergleichsZeile = 0;   // row of comparison columns
    std::uint32_t m_ulDurchschnittZeile = 0; // row of average columns
    PtOwnedSet<AuswSchemaSpalte> m_setSpalten{*this};

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfKostKreis", &AuswSchemaSpalten::m_ulTopfKostKreis);
        v.Field("m_lNr", &AuswSchemaSpalten::m_lNr);
        v.Field("m_strBezeichnung", &AuswSchemaSpalten::m_strBezeichnung);
        v.Field("m_ulFlags", &AuswSchemaSpalten::m_ulFlags);
        v.Field("m_nFormat", &AuswSchemaSpalten::m_nFormat);
        v.Field("m_ulBasisBereich", &AuswSchemaSpalten::m_ulBasisBereich, Stellennummer(Role::Basis));
        v.Field("m_ulVergleichsZeile", &AuswSchemaSpalten::m_ulVergleichsZeile, Zeilennummer(Role::Basis));
        v.Field("m_ulDurchschnittZeile", &AuswSchemaSpalten::m_ulDurchschnittZeile,
                Zeilennummer(Role::Basis));
        v.Owns("m_setSpalten", &AuswSchemaSpalten::m_setSpalten);
        Stempel::Fields(v);
        v.Index("ASSPNrIndex", Unique::Yes, &AuswSchemaSpalten::m_ulTopfKostKreis, &AuswSchemaSpalten::m_lNr);
        v.Partition(&AuswSchemaSpalten::m_ulTopfKostKreis);
    }
};

} // namespace zerna
