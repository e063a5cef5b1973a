// The actual values of members as vouchers of the group: a batch for each unit and month. A check compares
// what would be posted with the vouchers that are there.
#pragma once

#include "mitglied.h"
#include "postings/buchungslauf.h"

inline namespace zerna {
namespace consolidation {

// Those of a fiscal year, in the months that the run is for.
class Istuebernahme {
public:
    // Both outlive it.
    Istuebernahme(TKostWJ& wj, const Konsolidierungsauftrag& auftrag)
        : m_wj(wj)
        , m_auftrag(auftrag) {}

    // The batches of earlier runs, with their values. Names one that has to stay.
    Status LoescheFruehere();
    // Fails where the year has to stay as it was.
    Status Uebernimm(Buchungslauf& lauf, const Mitglied& mitglied, const Jahrespaar& jahre);
    // The same without writing. Names each difference, and answers Failed where there is one.
    Status Pruefe(const Mitglied& mitglied, const Jahrespaar& jahre);

private:
    TKostWJ& m_wj;
    const Konsolidierungsauftrag& m_auftrag;
};

} // namespace consolidation
} // namespace zerna
