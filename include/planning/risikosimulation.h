// Risk simulations: plan alternatives that show another plan with what chosen risks change in it.
#pragma once

#include "planning/risikodaten.h"
#include "project/export.h"
#include "values/elementwerte.h"

#include <map>
#include <vector>

inline namespace zerna {

class TKostProjectImp;
class TKostWJ;
class TKostZeile;

// A risk of a fiscal year in a simulation, and which of its impacts count.
struct Risikowahl {
    std::uint32_t risiko = 0;
    bool eintritt = true;
    bool massnahmen = false;

    bool operator==(const Risikowahl&) const = default;
};

// Which risks count in a plan alternative. Changes are stored at once, save for SwitchWJ.
class ZERNA_API TKostRisikoSimulation : public TDatensatz<Risikosimulation> {
public:
    using TDatensatz::TDatensatz;

    // Of all fiscal years.
    std::int32_t GetElementeCount() const { return m_record->m_setElemente.Count(); }

    // Years may be those of either unit. They are in the order in which they were chosen.
    std::vector<Risikowahl> GetSimulationsItems(const TKostWJ& wj) const;
    // Adds a risk, or changes which of its impacts count.
    Status SetSimulationsItem(const TKostWJ& wj, const Risikowahl& wahl);
    // Failed for a risk that is not in it.
    Status DeleteSimulationsItem(const TKostWJ& wj, std::uint32_t risiko);
    // Those of a fiscal year that is deleted, by its partition.
    Status DeleteAllItems(std::uint32_t topfWj);
    // Gives those of a year to another one, when the units change places.
    void SwitchWJ(const TKostWJ& von, const TKostWJ& nach);
};

class ZERNA_API TKostRisikoSimulationen : public TRisikoliste<TKostRisikoSimulation, Risikosimulation> {
public:
    explicit TKostRisikoSimulationen(TKostProjectImp& project);

    // That of an alternative, by its number. Failed, with the one that is there, for a number that is taken.
    Status CreateSimulation(TKostRisikoSimulation*& out, std::int32_t nummer) const;
};

// What the risks of a simulation change in the plan of a fiscal year, read once for all of its figures.
class Risikowirkungen {
public:
    Risikowirkungen(const TKostWJ& wj, std::int32_t simulation);

    // The cost centre has any.
    bool HasStelle(std::uint32_t kst) const;
    // The rows of a cost centre that have any, between two numbers, ascending.
    std::vector<std::uint32_t> Zeilen(std::uint32_t kst, std::uint32_t von, std::uint32_t bis) const;
    bool HasZeile(std::uint32_t kst, std::uint32_t zeile) const { return m_wirkungen.contains({kst, zeile}); }
    // Changes the plan of a row, where it is a cost type.
    void WendeAn(const TKostZeile& zeile, std::uint32_t kst, TKostElementWerte::Block& plan) const;

private:
    struct Wirkung {
        std::size_t monat; // of the fiscal year
        bool prozentual;
        double wert;
    };
    using Ort = std::pair<std::uint32_t, std::uint32_t>; // cost centre and row

    std::map<Ort, std::vector<Wirkung>> m_wirkungen;
};

} // namespace zerna
