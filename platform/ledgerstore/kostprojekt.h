// The cost-accounting project of a client, with its plan alternatives.
#pragma once

#include "corestore/mandant.h"
#include "ledgerstore/kostproperty.h"

inline namespace zerna {

struct KostKreis;

// An option of the dashboard.
struct PLATFORM_API KostGadgetProperty : KostProperty {
    using KostProperty::KostProperty;
};

struct PLATFORM_API KostAlternativPlan : PtObject {
    using PtObject::PtObject;

    std::uint16_t m_wFlags = 0;
    std::int32_t m_nID = 0; // 1 to 30; 0 only for a head entry of the plan itself
    PtString m_strBezeichnung;
    PtString m_strKurzBez;
    PtDate m_dateVon{0};
    PtDate m_dateBis{0};
    bool m_bRisikosimulation = false;
    std::uint32_t m_ulRisikosimulation = 0; // alternative that the simulation builds on, 0 the plan
    PtTexte m_mapPropFremdspracheBez;
    PtTexte m_mapPropFremdspracheKurzBez;

    template<class V> static void Fields(V& v) {
        v.Field("m_wFlags", &KostAlternativPlan::m_wFlags);
        v.Field("m_nID", &KostAlternativPlan::m_nID);
        v.Field("m_strBezeichnung", &KostAlternativPlan::m_strBezeichnung);
        v.Field("m_strKurzBez", &KostAlternativPlan::m_strKurzBez);
        v.Field("m_dateVon", &KostAlternativPlan::m_dateVon);
        v.Field("m_dateBis", &KostAlternativPlan::m_dateBis);
        v.Field("m_bRisikosimulation", &KostAlternativPlan::m_bRisikosimulation);
        v.Field("m_ulRisikosimulation", &KostAlternativPlan::m_ulRisikosimulation);
        v.Texts("m_mapPropFremdspracheBez", &KostAlternativPlan::m_mapPropFremdspracheBez);
        v.Texts("m_mapPropFremdspracheKurzBez", &KostAlternativPlan::m_mapPropFremdspracheKurzBez);
    }
};

struct PLATFORM_API KostProjekt : MandantenProjektVj {
    using MandantenProjektVj::MandantenProjektVj;

    std::uint32_t m_ulFlags = 0;
    PtOnDemand<KostKreis> m_odKostKreis1; // "KOST 1"; none until the project is first initialised
    PtOnDemand<KostKreis> m_odKostKreis2;
    std::int32_t m_lAktWJ = 0; // position of the current fiscal year in the lists of both units
    PtTexte m_mapPropDataExt;
    PtTexte m_mapPropFremdspracheProps; // whether a language is on
    PtOwnedSet<KostGadgetProperty> m_setGadgetProperties{*this};
    PtOwnedSet<KostAlternativPlan> m_setAlternativPlaene{*this}; // by m_nID

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &KostProjekt::m_ulFlags);
        v.Ref("m_odKostKreis1", &KostProjekt::m_odKostKreis1);
        v.Ref("m_odKostKreis2", &KostProjekt::m_odKostKreis2);
        v.Field("m_lAktWJ", &KostProjekt::m_lAktWJ);
        v.Texts("m_mapPropDataExt", &KostProjekt::m_mapPropDataExt);
        v.Texts("m_mapPropFremdspracheProps", &KostProjekt::m_mapPropFremdspracheProps);
        v.Owns("m_setGadgetProperties", &KostProjekt::m_setGadgetProperties);
        v.Owns("m_setAlternativPlaene", &KostProjekt::m_setAlternativPlaene, Stored::Apart);
    }
};

} // namespace zerna
