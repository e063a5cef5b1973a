// A consolidation from its request to its answer: who takes part in which fiscal year, and one unit of work
// for each year of the group. What can't be read leaves the year as it was, what settings exclude is left
// out.
#pragma once

#include "toechter.h"

inline namespace zerna {
namespace consolidation {

class Gruppenstamm;
class Planuebernahme;

class Konsolidierungslauf {
public:
    // The unit and its members outlive it.
    Konsolidierungslauf(TKostKreis& kreis, const std::vector<Ref<TKostKonsMandant>>& mandanten,
                        const Konsolidierungsauftrag& auftrag);

    // Negative where something with values was left out, or a year stayed as it was.
    Status Laufe();
    // Some year didn't stay as it was.
    bool HatGeschrieben() const { return m_geschrieben; }
    // Those who take part in a fiscal year. The log names the others.
    Status FindeTeilnehmer(std::vector<Ref<TKostKonsMandant>>& out);
    // What it really does: a check brings no plan and makes nothing.
    const Konsolidierungsauftrag& Auftrag() const { return m_auftrag; }

private:
    // A unit of a member, and its fiscal year that goes into one of the group.
    struct Teilnahme {
        Mitglied mitglied;
        Jahrespaar jahre;
    };

    Status Beginne();
    // Whether all lists of the group and its members were read to their ends.
    Status Gelesen() const;
    Status FindeJahre();
    Status PruefeAlternativen() const;
    void MeldeAuftrag() const;

    std::vector<Teilnahme> FindeTeilnahmen(TKostWJ& wj);
    void Vermisse(const Mitglied& mitglied, const std::vector<Ref<TKostWJ>>& jahre, const TKostWJ& wj);

    // Names what none of them can add up.
    Gruppenstamm StammFuer(const std::vector<Teilnahme>& teilnahmen);
    // What earlier runs brought of a unit: the index of values, see Wertindex, and the month; a plan has
    // none.
    using Fruehere = std::map<Tochterkreis, std::set<std::pair<std::int32_t, std::int32_t>>>;
    static Fruehere FindeFruehere(TKostWJ& wj, const Konsolidierungsauftrag& monate,
                                  const Planuebernahme& ohneBelege);
    std::set<Tochterkreis> MeldeGeloeschte(TKostWJ& wj, const Fruehere& fruehere) const;
    static std::vector<PtString> NenneEhemalige(const TKostWJ& wj, const std::vector<Teilnahme>& teilnahmen,
                                                Fruehere fruehere);
    Status KonsolidiereJahr(TKostWJ& wj);
    Status Uebernimm(TKostWJ& wj, std::vector<Teilnahme>& teilnahmen, Planuebernahme& plan);
    Status PruefeJahr(TKostWJ& wj);
    // The next member's turn; Stopped once the user asked for it.
    Status Zeige(const Teilnahme& teilnahme);

    TKostKreis& m_kreis;
    const std::vector<Ref<TKostKonsMandant>>& m_mandanten;
    Konsolidierungsauftrag m_auftrag;
    Laufprotokoll m_protokoll;
    std::vector<Ref<TKostWJ>> m_jahre;
    std::vector<std::unique_ptr<Tochter>> m_toechter;
    std::size_t m_schritt = 0; // of the progress
    bool m_geschrieben = false;
};

} // namespace consolidation
} // namespace zerna
