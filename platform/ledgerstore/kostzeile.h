// The rows of a unit, how allocation rows spread their values over cost centres, and which accounts feed
// which cost type.
#pragma once

#include "ledgerstore/nummern.h"
#include "ledgerstore/stempel.h"

inline namespace zerna {

// The record of a liquidity row, and the base of all other rows.
struct PLATFORM_API KostZeile : PtObject, Stempel {
    using PtObject::PtObject;

    std::uint32_t m_ulFlags = 0;
    std::uint32_t m_ulTopfKostKreis = 0;
    std::uint32_t m_ulNummer = 0;
    PtString m_strBezeichnung;
    PtString m_strKurzBez;
    std::uint32_t m_ulType = 0;       // kind of row
    std::uint32_t m_ulVerglZeile = 0; // comparison row; type 17: display position within its group, from 1
    PtString m_strZahlschluessel;     // payment key of the cash management
    std::uint32_t m_ulBankId = 0;     // KostBankVerbindung::m_ulNummer
    PtTexte m_mapPropDataExt;
    PtTexte m_mapPropFremdspracheBez;
    PtTexte m_mapPropFremdspracheKurzBez;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &KostZeile::m_ulFlags);
        v.Field("m_ulTopfKostKreis", &KostZeile::m_ulTopfKostKreis);
        v.Field("m_ulNummer", &KostZeile::m_ulNummer);
        v.Field("m_strBezeichnung", &KostZeile::m_strBezeichnung);
        v.Field("m_strKurzBez", &KostZeile::m_strKurzBez);
        v.Field("m_ulType", &KostZeile::m_ulType);
        v.Field("m_ulVerglZeile", &KostZeile::m_ulVerglZeile,
                Zeilennummer(Role::Basis).Where("m_ulType <> 17"));
        v.Field("m_strZahlschluessel", &KostZeile::m_strZahlschluessel);
        v.Field("m_ulBankId", &KostZeile::m_ulBankId);
        v.Texts("m_mapPropDataExt", &KostZeile::m_mapPropDataExt);
        v.Texts("m_mapPropFremdspracheBez", &KostZeile::m_mapPropFremdspracheBez);
        v.Texts("m_mapPropFremdspracheKurzBez", &KostZeile::m_mapPropFremdspracheKurzBez);
        Stempel::Fields(v);
        NumberIndex(v, "KreisIndexZeile");
        v.Index("KreisIndexTypeZeile", Unique::No, &KostZeile::m_ulTopfKostKreis, &KostZeile::m_ulType,
                &KostZeile::m_ulNummer);
        v.Partition(&KostZeile::m_ulTopfKostKreis);
    }

protected:
    // One index, which each kind of row knows under a name of its own.
    template<class V> static void NumberIndex(V& v, const char* name) {
        v.Index(name, Unique::Yes, &KostZeile::m_ulTopfKostKreis, &KostZeile::m_ulNummer);
    }
};

// A cost-type, statistics or text row.
struct PLATFORM_API Kostenart : KostZeile {
    using KostZeile::KostZeile;

    std::int32_t m_nDefaultPrognose = 0; // preset forecast, a code of value kinds
    PtString m_strKontoTaxonomie;
    double m_dUeberZuschlag = 0; // on plan values, percent
    double m_dFix = 0;           // fixed share: percent, or an amount a month
    std::uint32_t m_ulFlags2 = 0;
    double m_dSteuersatz = 0;              // VAT percent before the first dated rate
    double m_dLiquidSofort = 0;            // immediate payment share minus 100
    double m_dLiquidMonat[12] = {};        // payment shares of the following months
    std::uint32_t m_ulStatZeileSaison = 0; // code of the planning key

    template<class V> static void Fields(V& v) {
        v.Field("m_nDefaultPrognose", &Kostenart::m_nDefaultPrognose);
        v.Field("m_strKontoTaxonomie", &Kostenart::m_strKontoTaxonomie);
        v.Field("m_dUeberZuschlag", &Kostenart::m_dUeberZuschlag);
        v.Field("m_dFix", &Kostenart::m_dFix);
        v.Field("m_ulFlags2", &Kostenart::m_ulFlags2);
        v.Field("m_dSteuersatz", &Kostenart::m_dSteuersatz);
        v.Field("m_dLiquidSofort", &Kostenart::m_dLiquidSofort);
        v.Field("m_dLiquidMonat", &Kostenart::m_dLiquidMonat);
        v.Field("m_ulStatZeileSaison", &Kostenart::m_ulStatZeileSaison);
        NumberIndex(v, "KreisIndexKA");
    }
};

struct PLATFORM_API KostKennziffer : KostZeile {
    using KostZeile::KostZeile;

    PtString m_strFormel;    // in the old notation, which only the conversion reads
    PtString m_strFormelXML; // empty for the built-in empty formula

    template<class V> static void Fields(V& v) {
        v.Field("m_strFormel", &KostKennziffer::m_strFormel);
        v.Field("m_strFormelXML", &KostKennziffer::m_strFormelXML);
        NumberIndex(v, "KreisIndexKKZ");
    }
};

// A receiver of an allocation row, a distribution key or one of their validities.
struct PLATFORM_API KostKstBezug : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulNummer = 0;    // cost centre, or the first of an interval
    std::uint32_t m_ulNummerBis = 0; // the last of the interval, 0 for a single one
    double m_dGewicht = 1;           // weight, or percentage

    template<class V> static void Fields(V& v) {
        v.Field("m_ulNummer", &KostKstBezug::m_ulNummer, Stellennummer(Role::Basis).UpTo("m_ulNummerBis"));
        v.Field("m_ulNummerBis", &KostKstBezug::m_ulNummerBis);
        v.Field("m_dGewicht", &KostKstBezug::m_dGewicht);
        v.Index("KostKstBezugNummerIndex", Unique::No, v.Owner(), &KostKstBezug::m_ulNummer);
    }
};

// Settings of an allocation row from a date on, in place of all of its own.
struct PLATFORM_API KostUmlValidity : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulFlags = 0;
    PtDate m_dateGueltigAb{0};
    std::uint32_t m_ulBezugsZeile = 0;
    std::int32_t m_nNachBereich = 0;
    std::uint32_t m_ulBereich = 0;
    PtOwnedSet<KostKstBezug> m_setKostKstBezug{*this};

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &KostUmlValidity::m_ulFlags);
        v.Field("m_dateGueltigAb", &KostUmlValidity::m_dateGueltigAb);
        v.Field("m_ulBezugsZeile", &KostUmlValidity::m_ulBezugsZeile, Zeilennummer(Role::Basis));
        v.Field("m_nNachBereich", &KostUmlValidity::m_nNachBereich);
        v.Field("m_ulBereich", &KostUmlValidity::m_ulBereich,
                Stellennummer(Role::Basis).Where("m_nNachBereich <> 0"));
        v.Owns("m_setKostKstBezug", &KostUmlValidity::m_setKostKstBezug);
    }
};

// An allocation row.
struct PLATFORM_API Kostumlage : KostZeile {
    using KostZeile::KostZeile;

    std::uint32_t m_ulStufe = 0;       // level; allocations run by level and number
    std::uint32_t m_ulQuelleZeile = 0; // whose values are allocated
    std::uint32_t m_ulQuelleKSt = 0;
    std::uint32_t m_ulBezugsZeile = 0; // row whose values are the shares
    double m_dIBL = 0;                 // internal price of a quantity unit
    std::int32_t m_nNachBereich = 0;   // 1: the cost centres of m_ulBereich receive
    std::uint32_t m_ulBereich = 0;
    PtOwnedSet<KostKstBezug> m_setKostKstBezug{*this};
    PtOwnedSet<KostUmlValidity> m_setUmlValidity{*this}; // by date

    template<class V> static void Fields(V& v) {
        v.Field("m_ulStufe", &Kostumlage::m_ulStufe);
        v.Field("m_ulQuelleZeile", &Kostumlage::m_ulQuelleZeile, Zeilennummer(Role::Basis));
        v.Field("m_ulQuelleKSt", &Kostumlage::m_ulQuelleKSt, Stellennummer(Role::Basis));
        v.Field("m_ulBezugsZeile", &Kostumlage::m_ulBezugsZeile, Zeilennummer(Role::Basis));
        v.Field("m_dIBL", &Kostumlage::m_dIBL);
        v.Field("m_nNachBereich", &Kostumlage::m_nNachBereich);
        v.Field("m_ulBereich", &Kostumlage::m_ulBereich,
                Stellennummer(Role::Basis).Where("m_nNachBereich <> 0"));
        v.Owns("m_setKostKstBezug", &Kostumlage::m_setKostKstBezug);
        v.Owns("m_setUmlValidity", &Kostumlage::m_setUmlValidity);
        NumberIndex(v, "KreisIndexUml");
    }
};

// Accounts that feed a cost type.
struct PLATFORM_API KostKontenbereich : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfKostKreis = 0; // of the unit, or of a fiscal year with account ranges of its own
    std::uint32_t m_ulNummer = 0;        // cost type
    std::int32_t m_nIntegrationsKz = 0;  // source: 0 FIBU, 1 LOHN, 2 EXTERN, 3 KANZLEI
    double m_dKontoVon = 0;
    double m_dKontoBis = 0;
    PtString m_Extra; // fine control as XML

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfKostKreis", &KostKontenbereich::m_ulTopfKostKreis);
        v.Field("m_ulNummer", &KostKontenbereich::m_ulNummer, Zeilennummer(Role::Owner));
        v.Field("m_nIntegrationsKz", &KostKontenbereich::m_nIntegrationsKz);
        v.Field("m_dKontoVon", &KostKontenbereich::m_dKontoVon);
        v.Field("m_dKontoBis", &KostKontenbereich::m_dKontoBis);
        v.Field("m_Extra", &KostKontenbereich::m_Extra);
        v.Index("KostKontenbereichIX", Unique::No, &KostKontenbereich::m_ulTopfKostKreis,
                &KostKontenbereich::m_nIntegrationsKz, &KostKontenbereich::m_dKontoVon);
        v.Index("KostKontenbereichNummerIX", Unique::No, &KostKontenbereich::m_ulTopfKostKreis,
                &KostKontenbereich::m_ulNummer);
        v.Partition(&KostKontenbereich::m_ulTopfKostKreis);
    }
};

// Surcharge on the plan values of a cost type for an interval of cost centres.
struct PLATFORM_API KostKStZuschlag : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfKostKreis = 0;
    std::uint32_t m_ulNummer = 0; // cost type
    std::uint32_t m_ulKStVon = 0;
    std::uint32_t m_ulKStBis = 0;
    double m_dZuschlag = 0; // percent

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfKostKreis", &KostKStZuschlag::m_ulTopfKostKreis);
        v.Field("m_ulNummer", &KostKStZuschlag::m_ulNummer, Zeilennummer(Role::Owner));
        v.Field("m_ulKStVon", &KostKStZuschlag::m_ulKStVon, Stellennummer(Role::Owner).UpTo("m_ulKStBis"));
        v.Field("m_ulKStBis", &KostKStZuschlag::m_ulKStBis);
        v.Field("m_dZuschlag", &KostKStZuschlag::m_dZuschlag);
        v.Index("KostKStZuschlagNummerIX", Unique::No, &KostKStZuschlag::m_ulTopfKostKreis,
                &KostKStZuschlag::m_ulNummer, &KostKStZuschlag::m_ulKStVon);
        v.Partition(&KostKStZuschlag::m_ulTopfKostKreis);
    }
};

} // namespace zerna
