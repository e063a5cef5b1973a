// A consolidation from its request to its answer: who takes part in which fiscal year, which rows and cost
// centres go where, what is made for them, and one unit of work for each year of the group.
#pragma once

#include "mitglied.h"

inline namespace zerna {
namespace consolidation {

class Konsolidierungslauf {
public:
    // All outlive it.
    Konsolidierungslauf(TKostKreis& kreis, const std::vector<Ref<TKostKonsMandant>>& mandanten,
                        const Konsolidierungsauftrag& auftrag);

    // Negative where something with values was left out, or a year stayed as it was.
    Status Laufe();

private:
    TKostKreis& m_kreis;
    const std::vector<Ref<TKostKonsMandant>>& m_mandanten;
    const Konsolidierungsauftrag& m_auftrag;
};

} // namespace consolidation
} // namespace zerna
