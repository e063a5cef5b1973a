// Rows and cost centres of the group, as all members of a fiscal year meet them: what it lacks is made after
// the first member that has it.
#pragma once

#include "laufprotokoll.h"
#include "mitglied.h"

#include <set>

inline namespace zerna {
namespace consolidation {

class Gruppenstamm {
public:
    // All outlive it.
    Gruppenstamm(TKostKreis& kreis, const Konsolidierungsauftrag& auftrag, Laufprotokoll& protokoll);

    const Konsolidierungsauftrag& Auftrag() const { return m_auftrag; }
    Laufprotokoll& Protokoll() const { return m_protokoll; }

    // Quantities are added up where every unit allows it, so all of them are asked first.
    void MerkeStatistik(TKostKreis& kreis);
    void MeldeVerbotene() const;
    bool IsSummierbar(std::uint32_t statistikzeile) const { return !m_verbotene.contains(statistikzeile); }
    // One unit forbids what another one allows.
    bool IsStrittig(std::uint32_t statistikzeile) const {
        return m_verbotene.contains(statistikzeile) && m_erlaubte.contains(statistikzeile);
    }

    // Null where there is none.
    Ref<TKostZeile> Zeile(std::uint32_t nummer) const;
    Ref<TKostStelle> Stelle(std::uint32_t nummer) const;
    // Null where it can't be made. An allocation becomes a cost type, which shows what it brought.
    Ref<TKostZeile> LegeAn(const TKostZeile& vorlage) const;
    Ref<TKostStelle> LegeAn(const TKostStelle& vorlage, std::uint32_t nummer) const;
    // Answers whether the name changed. The first member that comes to a cost centre names it.
    bool Benenne(TKostStelle& stelle, const PtString& name);

private:
    TKostKreis& m_kreis;
    const Konsolidierungsauftrag& m_auftrag;
    Laufprotokoll& m_protokoll;
    std::set<std::uint32_t> m_erlaubte, m_verbotene; // statistics rows
    std::set<std::uint32_t> m_benannte;              // cost centres
};

} // namespace consolidation
} // namespace zerna
