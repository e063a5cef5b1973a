// Cost-accounting units, which are the "KOST 1" and "KOST 2" of a client or a model, and their fiscal years.
#pragma once

#include "corestore/key.h"
#include "corestore/mandant.h"
#include "ledgerstore/kostproperty.h"
#include "ledgerstore/nummern.h"
#include "ledgerstore/stempel.h"

inline namespace zerna {

// The settings of a report of the unit, or other texts of it.
struct PLATFORM_API KostKreisProperty : KostProperty {
    using KostProperty::KostProperty;
};

// A fiscal year. Both units of a client hold the same years in the same positions.
struct PLATFORM_API KostWj : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulFlags = 0;
    double m_dVerteilSchluessel[12] = {}; // shares of the default planning key, first month of the year first
    PtDate m_dateBeginn{0};               // first and last month; the day does not count
    PtDate m_dateEnde{0};
    PtOnDemand<Topf> m_odTopf;                      // the key of all data of the year
    std::map<std::uint32_t, PtBlob> m_mapKommentar; // comment report by plan alternative + 1
    PtTexte m_mapPropDataExt;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &KostWj::m_ulFlags);
        v.Field("m_dVerteilSchluessel", &KostWj::m_dVerteilSchluessel);
        v.Field("m_dateBeginn", &KostWj::m_dateBeginn);
        v.Field("m_dateEnde", &KostWj::m_dateEnde);
        v.Ref("m_odTopf", &KostWj::m_odTopf, Owned::Yes);
        v.Texts("m_mapKommentar", &KostWj::m_mapKommentar);
        v.Texts("m_mapPropDataExt", &KostWj::m_mapPropDataExt);
    }
};

struct PLATFORM_API KostKreis : PtObject, Stempel {
    using PtObject::PtObject;

    std::uint32_t m_ulFlags = 0;
    std::uint32_t m_ulFlags2 = 0;
    PtString m_strBasisModell; // "Basis:BWA" or "Basis:Kost": where the rows were taken from
    PtString m_strKontenrahmen;
    std::uint32_t m_ulModellVersion = 0; // version of the model last aligned with
    std::int32_t m_nFmtZeilen = 0;       // 0 plain, 1 italic, 2 bold, 3 bold with spacing
    std::int32_t m_nFmtErgZeilen = 3;    // the same for result rows
    PtString m_strBezeichnung;
    std::uint32_t m_ulVerteilSchlZeile = 0; // row that the default planning key takes its shares from
    std::uint32_t m_ulPlankostenZeile = 0;
    double m_dPlanZuschlag = 0; // on projected plan amounts, percent
    PtDate m_dateBuchungsmonat{0};
    PtDate m_dateGesperrt{0};      // no postings or plan entries up to and in this month
    PtString m_strBezeichnungAW;   // in the deviation analysis
    double m_dSchwellenAW[3] = {}; // first and second warning percentage, smallest amount
    PtDate m_datePrognose{0};      // forecast date that was set explicitly
    std::uint32_t m_ulPrognose = 0;
    double m_dKontokorrentZins[2] = {}; // current account and overdraft, percent a year
    // Cost centres, rows and definitions that reports and entry begin with. Pairs: cost centre, row.
    std::uint32_t m_ulDefaultNrListeKSt = 0;
    std::uint32_t m_ulDefaultNrListeZeile = 0;
    std::uint32_t m_ulDefaultNrMonate[2] = {};
    std::uint32_t m_ulDefaultNrPlan[3] = {};
    std::uint32_t m_ulDefaultNrStatistik[2] = {};
    std::uint32_t m_ulDefaultNrPrognose[2] = {};
    std::uint32_t m_ulGesamtKSt = 0; // area that stands for the whole unit
    std::int32_t m_nLiqMonate = 0;   // months of the liquidity preview; 0 is 12
    std::uint32_t m_ulDefaultNrAuswKStLi = 0;
    std::uint32_t m_ulDefaultNrAuswKStUeb = 0;
    std::uint32_t m_ulDefaultNrAuswKStUebKtoLA = 0;
    std::uint32_t m_ulDefaultNrAuswKoALi = 0;
    std::uint32_t m_ulDefaultNrAuswKoAUeb = 0;
    std::uint32_t m_ulDefaultNrAuswExcelExport = 0;
    Key m_Waehrung{1};
    std::uint32_t m_ulGlobalStamm = 0; // which master data lie with the model
    std::uint32_t m_ulIsModell = 0;    // number of this model; 0 for a client's unit
    std::uint32_t m_ulModell = 0;      // number of the model that the unit is based on
    PtOnDemand<Topf> m_odTopf;
    PtOwnedSet<KostWj> m_setWJ{*this}; // oldest first
    PtOwnedSet<KostKreisProperty> m_setProperties{*this};
    PtTexte m_mapPropDataExt;
    PtTexte m_mapPropFremdspracheBez;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &KostKreis::m_ulFlags);
        v.Field("m_ulFlags2", &KostKreis::m_ulFlags2);
        v.Field("m_strBasisModell", &KostKreis::m_strBasisModell);
        v.Field("m_strKontenrahmen", &KostKreis::m_strKontenrahmen);
        v.Field("m_ulModellVersion", &KostKreis::m_ulModellVersion);
        v.Field("m_nFmtZeilen", &KostKreis::m_nFmtZeilen);
        v.Field("m_nFmtErgZeilen", &KostKreis::m_nFmtErgZeilen);
        v.Field("m_strBezeichnung", &KostKreis::m_strBezeichnung);
        v.Field("m_ulVerteilSchlZeile", &KostKreis::m_ulVerteilSchlZeile, Zeilennummer(Role::Basis));
        v.Field("m_ulPlankostenZeile", &KostKreis::m_ulPlankostenZeile, Zeilennummer(Role::Basis));
        v.Field("m_dPlanZuschlag", &KostKreis::m_dPlanZuschlag);
        v.Field("m_dateBuchungsmonat", &KostKreis::m_dateBuchungsmonat);
        v.Field("m_dateGesperrt", &KostKreis::m_dateGesperrt);
        v.Field("m_strBezeichnungAW", &KostKreis::m_strBezeichnungAW);
        v.Field("m_dSchwellenAW", &KostKreis::m_dSchwellenAW);
        v.Field("m_datePrognose", &KostKreis::m_datePrognose);
        v.Field("m_ulPrognose", &KostKreis::m_ulPrognose);
        v.Field("m_dKontokorrentZins", &KostKreis::m_dKontokorrentZins);
        v.Field("m_ulDefaultNrListeKSt", &KostKreis::m_ulDefaultNrListeKSt, Stellennummer(Role::Choice));
        v.Field("m_ulDefaultNrListeZeile", &KostKreis::m_ulDefaultNrListeZeile, Zeilennummer(Role::Choice));
        v.Field("m_ulDefaultNrMonate", &KostKreis::m_ulDefaultNrMonate, Stellennummer(Role::Choice),
                Zeilennummer(Role::Choice));
        v.Field("m_ulDefaultNrPlan", &KostKreis::m_ulDefaultNrPlan);
        v.Field("m_ulDefaultNrStatistik", &KostKreis::m_ulDefaultNrStatistik, Stellennummer(Role::Choice),
                Zeilennummer(Role::Choice));
        v.Field("m_ulDefaultNrPrognose", &KostKreis::m_ulDefaultNrPrognose, Stellennummer(Role::Choice),
                Zeilennummer(Role::Choice));
        v.Field("m_ulGesamtKSt", &KostKreis::m_ulGesamtKSt, Stellennummer(Role::Basis));
        v.Field("m_nLiqMonate", &KostKreis::m_nLiqMonate);
        v.Field("m_ulDefaultNrAuswKStLi", &KostKreis::m_ulDefaultNrAuswKStLi);
        v.Field("m_ulDefaultNrAuswKStUeb", &KostKreis::m_ulDefaultNrAuswKStUeb);
        v.Field("m_ulDefaultNrAuswKStUebKtoLA", &KostKreis::m_ulDefaultNrAuswKStUebKtoLA);
        v.Field("m_ulDefaultNrAuswKoALi", &KostKreis::m_ulDefaultNrAuswKoALi);
        v.Field("m_ulDefaultNrAuswKoAUeb", &KostKreis::m_ulDefaultNrAuswKoAUeb);
        v.Field("m_ulDefaultNrAuswExcelExport", &KostKreis::m_ulDefaultNrAuswExcelExport);
        v.Field("m_Waehrung", &KostKreis::m_Waehrung);
        v.Field("m_ulGlobalStamm", &KostKreis::m_ulGlobalStamm);
        v.Field("m_ulIsModell", &KostKreis::m_ulIsModell);
        v.Field("m_ulModell", &KostKreis::m_ulModell);
        v.Ref("m_odTopf", &KostKreis::m_odTopf, Owned::Yes);
        v.Owns("m_setWJ", &KostKreis::m_setWJ, Stored::Apart);
        v.Owns("m_setProperties", &KostKreis::m_setProperties);
        v.Texts("m_mapPropDataExt", &KostKreis::m_mapPropDataExt);
        v.Texts("m_mapPropFremdspracheBez", &KostKreis::m_mapPropFremdspracheBez);
        Stempel::Fields(v);
        v.Index("ModellIndex", Unique::AboveZero, &KostKreis::m_ulIsModell);
        v.Partition(&KostKreis::m_odTopf);
    }
};

namespace LedgerstoreStDbTools {

// The model that a unit is based on, from the accounting firm's database. NotFound without model.
PLATFORM_API Status Getm_odModell(PtBase& kanzlei, const KostKreis& kreis, Ref<KostKreis>& out);

} // namespace LedgerstoreStDbTools

} // namespace zerna
