// The clients of a consolidation's members, open and kept from being emptied as long as the run reads them,
// and which of their fiscal years belongs to one of the group.
#pragma once

#include "laufprotokoll.h"
#include "mitglied.h"

#include "fwcore/tmandant.h"
#include "project/stufensperre.h"

#include <set>
#include <span>

inline namespace zerna {
namespace consolidation {

class Tochter {
public:
    explicit Tochter(const TKostKonsMandant& einstellungen)
        : m_einstellungen(einstellungen)
        , m_sperre(LockMode::ProjectWrite) {}

    // Fails, and says why, where the user can't read all of it.
    Status Oeffne();
    // Finds the units that take part. One that is the group, or adds it up in its turn, is left out and
    // named.
    Status WaehleKreise(TKostKreis& gruppe, Laufprotokoll& protokoll);

    // Warns of units of another member that this one adds up, too.
    void MeldeDoppelte(const Tochter& andere) const;

    std::uint32_t Nummer() const { return m_einstellungen.GetNummer(); }
    const Ref<TKostProjectImp>& Projekt() const { return m_projekt; }
    const std::vector<Mitglied>& Kreise() const { return m_kreise; }
    // Batches that wait to be posted, here or in the financial accounting, in the months of a run.
    void MeldeOffeneStapel(TKostWJ& wj, const Konsolidierungsauftrag& auftrag,
                           Laufprotokoll& protokoll) const;

private:
    const TKostKonsMandant& m_einstellungen;
    Ref<TMandant> m_mandant;
    Ref<TKostProjectImp> m_projekt;
    StufenSperre m_sperre;
    std::vector<Mitglied> m_kreise;
    std::set<PtObjectId> m_enthaltene; // units that these add up, perhaps through others
};

// Names the units of a member that are the group, or add it up in their turn, and answers Failed where there
// is one, or where it can't be read.
Status PruefeAufKreis(const TKostKonsMandant& einstellungen, TKostKreis& gruppe);
// Where the settings of members lie. They are the unit's own, whoever else has the same cost centres.
Stammort MitgliederOrt(const TKostKreis& kreis);
// The stored ones, by number, whether the unit is consolidated or not.
Status LiesMitglieder(const Stammort& ort, PtOnDemandSet<KostKonsMandant>& out);
// None for a currency that nobody knows.
std::optional<Key> HauswaehrungOf(TKostProjectImp& projekt);
bool HasWaehrungVon(TKostProjectImp& projekt, const TKostKreis& gruppe);
// The years of a unit that have months in common with one of the group.
std::vector<Ref<TKostWJ>> JahreIn(TKostKreis& kreis, const TKostWJ& gruppenjahr);
// They end with the same month, and one begins later only where it is the first of its unit.
bool PassenZusammen(const TKostWJ& a, const TKostWJ& b);

// Those of some cost centres that have values, of these rows, which the run would bring. `eroeffnet` counts
// what was carried forward, too.
std::vector<std::uint32_t> StellenMitWerten(const Mitglied& mitglied, TKostWJ& wj,
                                            const Konsolidierungsauftrag& auftrag, bool eroeffnet,
                                            std::span<const std::uint32_t> zeilen,
                                            std::span<const std::uint32_t> stellen);

} // namespace consolidation
} // namespace zerna
