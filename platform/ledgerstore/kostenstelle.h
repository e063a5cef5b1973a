// Cost centres, cost units and areas of a unit, and the values of their categories.
#pragma once

#include "corestore/sharedrecords.h"
#include "ledgerstore/nummern.h"
#include "ledgerstore/stempel.h"

inline namespace zerna {

struct PLATFORM_API Kostenstelle : PtObject, Stempel {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfKostKreis = 0;
    std::uint32_t m_ulNummer = 0;
    PtString m_strBezeichnung;
    PtString m_strKurzBez;
    std::uint32_t m_ulFlags = 0;
    std::uint32_t m_ulType = 0;                       // 0 plain, any other value an area
    PtOnDemandSet<Kostenstelle> m_setChildKST{*this}; // members of an explicit area, by number
    PtString m_strVerantwortlicher;                   // a user who may see the cost centre
    std::vector<PtString> m_setAllowedUser;           // further ones, sorted
    std::uint32_t m_ulLeitKst = 0;
    std::uint32_t m_ulUmlageZeile = 0; // manual allocation row whose source it is
    PtDate m_dateAbgerechnet{0};       // settlement month
    PtDate m_dateStart{0};
    PtString m_strKommentar;
    std::uint32_t m_ulKostCategory[10] = {}; // KostCategory::m_ulNummer by type
    std::int32_t BereichAutoFilterIndex = 0; // how an automatic area selects
    PtOnDemand<Notiz> m_odNotiz;             // the multiple selection of an automatic area
    std::uint16_t m_wKStPrognose[4] = {0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF}; // its own forecasts, 0xFFFF none
    PtTexte m_mapPropDataExt;
    PtTexte m_mapPropFremdspracheBez;
    PtTexte m_mapPropFremdspracheKurzBez;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfKostKreis", &Kostenstelle::m_ulTopfKostKreis);
        v.Field("m_ulNummer", &Kostenstelle::m_ulNummer);
        v.Field("m_strBezeichnung", &Kostenstelle::m_strBezeichnung);
        v.Field("m_strKurzBez", &Kostenstelle::m_strKurzBez);
        v.Field("m_ulFlags", &Kostenstelle::m_ulFlags);
        v.Field("m_ulType", &Kostenstelle::m_ulType);
        v.Refs("m_setChildKST", &Kostenstelle::m_setChildKST);
        v.Field("m_strVerantwortlicher", &Kostenstelle::m_strVerantwortlicher);
        v.Values("m_setAllowedUser", &Kostenstelle::m_setAllowedUser);
        v.Field("m_ulLeitKst", &Kostenstelle::m_ulLeitKst, Stellennummer(Role::Choice));
        v.Field("m_ulUmlageZeile", &Kostenstelle::m_ulUmlageZeile, Zeilennummer(Role::Choice));
        v.Field("m_dateAbgerechnet", &Kostenstelle::m_dateAbgerechnet);
        v.Field("m_dateStart", &Kostenstelle::m_dateStart);
        v.Field("m_strKommentar", &Kostenstelle::m_strKommentar);
        v.Field("m_ulKostCategory", &Kostenstelle::m_ulKostCategory);
        v.Field("BereichAutoFilterIndex", &Kostenstelle::BereichAutoFilterIndex);
        v.Ref("m_odNotiz", &Kostenstelle::m_odNotiz, Owned::Yes);
        v.Field("m_wKStPrognose", &Kostenstelle::m_wKStPrognose);
        v.Texts("m_mapPropDataExt", &Kostenstelle::m_mapPropDataExt);
        v.Texts("m_mapPropFremdspracheBez", &Kostenstelle::m_mapPropFremdspracheBez);
        v.Texts("m_mapPropFremdspracheKurzBez", &Kostenstelle::m_mapPropFremdspracheKurzBez);
        Stempel::Fields(v);
        v.Index("KreisIndexKst", Unique::Yes, &Kostenstelle::m_ulTopfKostKreis, &Kostenstelle::m_ulNummer);
        v.Index("KreisIndexTypeKst", Unique::No, &Kostenstelle::m_ulTopfKostKreis, &Kostenstelle::m_ulType,
                &Kostenstelle::m_ulNummer);
        v.Partition(&Kostenstelle::m_ulTopfKostKreis);
    }
};

// A value that cost centres can have in one of ten categories.
struct PLATFORM_API KostCategory : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfMandant = 0; // partition of the unit, in spite of its name
    std::uint32_t m_ulType = 0;        // category, 0 to 9
    std::uint32_t m_ulNummer = 0;
    std::int32_t m_nPosition = 0;
    PtString m_strBezeichnung;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfMandant", &KostCategory::m_ulTopfMandant);
        v.Field("m_ulType", &KostCategory::m_ulType);
        v.Field("m_ulNummer", &KostCategory::m_ulNummer);
        v.Field("m_nPosition", &KostCategory::m_nPosition);
        v.Field("m_strBezeichnung", &KostCategory::m_strBezeichnung);
        v.Index("KostCategoryMandantIndex", Unique::Yes, &KostCategory::m_ulTopfMandant,
                &KostCategory::m_ulType, &KostCategory::m_ulNummer);
        v.Partition(&KostCategory::m_ulTopfMandant);
    }
};

} // namespace zerna
