// Detail plans, from which plan values are computed: a header, and an item for each employee, loan, asset or
// product.
#pragma once

#include "ledgerstore/nummern.h"
#include "objectdb/storedclass.h"

inline namespace zerna {

// An interest rate, an instalment or another value from a month on.
struct KostDetailwert {
    std::uint16_t m_wArt = 0;
    PtDate m_dateDatum{0};
    double m_dWert = 0; // percent a year, or amount

    bool operator==(const KostDetailwert&) const = default;

    template<class V> static void Fields(V& v) {
        v.Field("m_wArt", &KostDetailwert::m_wArt);
        v.Field("m_dateDatum", &KostDetailwert::m_dateDatum);
        v.Field("m_dWert", &KostDetailwert::m_dWert);
    }
};

// A payment of a customer's project.
struct KostDetailwertX {
    PtString m_strText;
    PtDate m_dateDatum{0};
    std::int16_t m_sArt = 0; // 0 revenue, else payment received
    double m_dBetrag = 0;

    bool operator==(const KostDetailwertX&) const = default;

    template<class V> static void Fields(V& v) {
        v.Field("m_strText", &KostDetailwertX::m_strText);
        v.Field("m_dateDatum", &KostDetailwertX::m_dateDatum);
        v.Field("m_sArt", &KostDetailwertX::m_sArt);
        v.Field("m_dBetrag", &KostDetailwertX::m_dBetrag);
    }
};

struct PLATFORM_API KostDetailplanung : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulFlags = 0;
    std::uint32_t m_TopfWj = 0; // of the fiscal year, or of the unit for plans that run over years
    std::uint32_t m_ulKoANummer = 0;
    std::uint32_t m_ulKStNummer = 0;
    std::uint32_t m_ulNummer = 0; // plan alternative * 100,000,000 + item; item 0 is the header
    std::uint32_t m_ulType = 0; // 0 sales, 1 personnel, 2 investment, 3 financing, 4 costs, 5 granted loans,
                                // 6 customer projects
    PtString m_strBezeichnung;
    PtString m_strKommentar;
    std::vector<PtString> m_setBasics; // settings "key:value"
    double m_dWerte[5][12] = {};       // rows of values by month; what each row holds depends on the type
    std::vector<KostDetailwert> m_setDetailwert;
    std::vector<KostDetailwertX> m_setDetailwertX;
    double m_dKonto = 0; // of a loan or asset

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &KostDetailplanung::m_ulFlags);
        v.Field("m_TopfWj", &KostDetailplanung::m_TopfWj);
        v.Field("m_ulKoANummer", &KostDetailplanung::m_ulKoANummer, Zeilennummer(Role::Owner));
        v.Field("m_ulKStNummer", &KostDetailplanung::m_ulKStNummer, Stellennummer(Role::Owner));
        v.Field("m_ulNummer", &KostDetailplanung::m_ulNummer);
        v.Field("m_ulType", &KostDetailplanung::m_ulType);
        v.Field("m_strBezeichnung", &KostDetailplanung::m_strBezeichnung);
        v.Field("m_strKommentar", &KostDetailplanung::m_strKommentar);
        v.Values("m_setBasics", &KostDetailplanung::m_setBasics);
        v.Field("m_dWerte", &KostDetailplanung::m_dWerte);
        v.Values("m_setDetailwert", &KostDetailplanung::m_setDetailwert);
        v.Values("m_setDetailwertX", &KostDetailplanung::m_setDetailwertX);
        v.Field("m_dKonto", &KostDetailplanung::m_dKonto);
        v.Index("KostDetailplanungIdx", Unique::No, &KostDetailplanung::m_TopfWj,
                &KostDetailplanung::m_ulKoANummer, &KostDetailplanung::m_ulKStNummer,
                &KostDetailplanung::m_ulNummer);
        v.Index("KostDetailplanungKStIdx", Unique::No, &KostDetailplanung::m_TopfWj,
                &KostDetailplanung::m_ulKStNummer);
        v.Partition(&KostDetailplanung::m_TopfWj);
    }
};

} // namespace zerna
