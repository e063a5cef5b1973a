// Where the value engine reads the values of a fiscal year: the stored ones, and whatever lies over them for
// some rows and months. What a source has is seen by every figure that rests on it.
#pragma once

#include "values/elementwerte.h"

#include <functional>
#include <vector>

inline namespace zerna {

class TKostWerteContent;
namespace values {
class Wertabfrage;
}

class ZERNA_API Wertquelle {
public:
    using Werteblock = TKostErgebnis::Werteblock;

    Wertquelle() = default;
    Wertquelle(const Wertquelle&) = delete;
    Wertquelle& operator=(const Wertquelle&) = delete;
    virtual ~Wertquelle() = default;

    // The rows of a cost centre that have values, between two numbers, ascending.
    virtual std::vector<std::uint32_t> Zeilen(std::uint32_t kst, std::uint32_t von,
                                              std::uint32_t bis) const = 0;
    // The own values of a row, see Wertindex; null where there are none.
    virtual Werteblock Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const = 0;
    // Takes over what changed since the last call and names the cost centres; `Alle` stands for all of them.
    static constexpr std::uint32_t Alle = 0xFFFFFFFF;
    virtual void Update(const std::function<void(std::uint32_t kst)>& changed) = 0;

    // The same as Read, but an alternative that is `abhaengig` inherits the plan's.
    Werteblock LeseWerte(std::uint32_t kst, std::uint32_t zeile, std::int32_t index, bool abhaengig) const;
};

// Lies over the values of a year while it lives: the amounts of an allocation that are not written yet, for
// one. Several may lie over each other.
class ZERNA_API Wertauflage : public Wertquelle {
public:
    // The values outlive it.
    explicit Wertauflage(TKostWerteContent& werte);
    ~Wertauflage() override;

    // Counts up with every change of any of them, because figures may rest on other years and units.
    static std::uint64_t Changes() { return s_changes; }

    std::vector<std::uint32_t> Zeilen(std::uint32_t kst, std::uint32_t von, std::uint32_t bis) const override;
    void Update(const std::function<void(std::uint32_t kst)>& changed) override;

protected:
    // The rows of a cost centre that it may have values for, ascending. What it has for them says Read, which
    // adds to the values beneath or takes their place.
    virtual std::vector<std::uint32_t> EigeneZeilen(std::uint32_t kst) const = 0;
    const Wertquelle& Darunter() const { return *m_darunter; }
    // To be called after each change.
    void SetGeaendert(std::uint32_t kst);

private:
    static std::uint64_t s_changes;

    values::Wertabfrage& m_abfrage;
    Wertquelle* m_darunter;
    std::vector<std::uint32_t> m_geaenderte;
};

} // namespace zerna
