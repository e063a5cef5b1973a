// What the cash management keeps: bank accounts, bank transactions by week, key figures and corrections.
#pragma once

#include "ledgerstore/nummern.h"
#include "objectdb/storedclass.h"

inline namespace zerna {

struct PLATFORM_API KostBankVerbindung : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulFlags = 0;    // 0x1 default bank
    std::uint32_t m_ulPosition = 0; // in lists of the host
    std::uint32_t m_ulTopf = 0;
    std::uint32_t m_ulNummer = 0; // rows refer to it
    PtString m_strBezeichnung;
    PtString m_strFibukonto;
    PtTexte m_mapPropDataExt;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &KostBankVerbindung::m_ulFlags);
        v.Field("m_ulPosition", &KostBankVerbindung::m_ulPosition);
        v.Field("m_ulTopf", &KostBankVerbindung::m_ulTopf);
        v.Field("m_ulNummer", &KostBankVerbindung::m_ulNummer);
        v.Field("m_strBezeichnung", &KostBankVerbindung::m_strBezeichnung);
        v.Field("m_strFibukonto", &KostBankVerbindung::m_strFibukonto);
        v.Texts("m_mapPropDataExt", &KostBankVerbindung::m_mapPropDataExt);
        v.Index("IndexKostBankVerbindung", Unique::No, &KostBankVerbindung::m_ulTopf,
                &KostBankVerbindung::m_ulNummer);
        v.Partition(&KostBankVerbindung::m_ulTopf);
    }
};

struct KostDataExtension {
    std::uint32_t m_ulNummer = 0;
    PtString m_strText;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulNummer", &KostDataExtension::m_ulNummer);
        v.Field("m_strText", &KostDataExtension::m_strText);
    }
};

// The share of a row that goes through a bank account.
struct KostBankAufteilung {
    std::uint32_t m_ulZeile = 0;
    std::uint32_t m_ulBank = 0; // KostBankVerbindung::m_ulNummer
    double m_dAnteil = 0;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulZeile", &KostBankAufteilung::m_ulZeile, Zeilennummer(Role::Owner));
        v.Field("m_ulBank", &KostBankAufteilung::m_ulBank);
        v.Field("m_dAnteil", &KostBankAufteilung::m_dAnteil);
    }
};

// A calendar week of a fiscal year, or a cash key figure of a unit.
struct PLATFORM_API KostCashKW : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopf = 0;
    std::uint32_t m_ulNummer = 0;                      // week or key figure
    std::vector<KostDataExtension> m_setTransaktionen; // bank transactions of a week
    std::vector<KostBankAufteilung> m_setBankAufteilung;
    std::vector<KostDataExtension> m_setDetails; // of a key figure

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopf", &KostCashKW::m_ulTopf);
        v.Field("m_ulNummer", &KostCashKW::m_ulNummer);
        v.Values("m_setTransaktionen", &KostCashKW::m_setTransaktionen);
        v.Values("m_setBankAufteilung", &KostCashKW::m_setBankAufteilung);
        v.Values("m_setDetails", &KostCashKW::m_setDetails);
        v.Index("IndexKostCashKW", Unique::No, &KostCashKW::m_ulTopf, &KostCashKW::m_ulNummer);
        v.Partition(&KostCashKW::m_ulTopf);
    }
};

struct KostChashKorrektur {
    PtDate m_dateDatum{0};
    PtString m_strText;
    double m_dBetrag = 0;

    template<class V> static void Fields(V& v) {
        v.Field("m_dateDatum", &KostChashKorrektur::m_dateDatum);
        v.Field("m_strText", &KostChashKorrektur::m_strText);
        v.Field("m_dBetrag", &KostChashKorrektur::m_dBetrag);
    }
};

// The cash corrections of a unit.
struct PLATFORM_API KostCashExtended : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopf = 0;
    std::vector<KostChashKorrektur> m_setKorrekturen;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopf", &KostCashExtended::m_ulTopf);
        v.Values("m_setKorrekturen", &KostCashExtended::m_setKorrekturen);
        v.Index("KostCashExtendedIndex", Unique::No, &KostCashExtended::m_ulTopf);
        v.Partition(&KostCashExtended::m_ulTopf);
    }
};

} // namespace zerna
