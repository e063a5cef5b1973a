// Balanced scorecards of a client.
#pragma once

#include "objectdb/storedclass.h"

inline namespace zerna {

struct PLATFORM_API KostBalancedScoreCard : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfMandant = 0;
    std::uint32_t m_ulNummer = 0; // 0 the client's standard card
    PtString m_strBezeichnung;
    PtString m_strXML; // groups, codes and measures

    // A visitor learns of the members only through these calls, so a new member needs its line
    // here.
    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfMandant", &KostBalancedScoreCard::m_ulTopfMandant);
        v.Field("m_ulNummer", &KostBalancedScoreCard::m_ulNummer);
        v.Field("m_strBezeichnung", &KostBalancedScoreCard::m_strBezeichnung);
        v.Field("m_strXML", &KostBalancedScoreCard::m_strXML);
        // The number is unique only within a client: clients 1 and 2 may both have a card 0, but
        // neither can have two.
        v.Index("KostBSCMandantIndex", Unique::Yes, &KostBalancedScoreCard::m_ulTopfMandant,
                &KostBalancedScoreCard::m_ulNummer);
        v.Partition(&KostBalancedScoreCard::m_ulTopfMandant, Deleted::WithClient);
    }
};

} // namespace zerna
