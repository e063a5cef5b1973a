// What a run over all master data of a unit shares, be it a copy, an alignment with a model or a file.
#pragma once

#include "project/basiskostkreis.h"
#include "rows/kontenbereiche.h"

#include <functional>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

inline namespace zerna {

namespace models {

class ZERNA_API Stammlauf {
public:
    explicit Stammlauf(TBasisKostKreis& unit)
        : kreis(unit)
        , konten(unit) {}

    // The user has the unit for himself, or the whole project: else nothing is copied or corrected.
    bool IsGesperrt() const;

    // Names what a file says that nobody can read: such a file is refused as a whole.
    Status Unlesbar(const PtString& element, const PtString& text) const;
    Status Fehlt(const PtString& element) const;
    // Names a word that a newer program may have written, and passes over it.
    void Unbekannt(const PtString& element, const PtString& text) const;

    // What a thing says about others of its kind has to wait until they are there. It is then done in the
    // order of their numbers.
    void Danach(std::uint32_t nummer, std::function<Status()> schritt);
    Status Nachholen();

    // The account ranges of a cost type, as they were when somebody asked for the first ones.
    const std::vector<Ref<TKontenbereich>>& KontenOf(std::uint32_t zeile);

    TBasisKostKreis& kreis;
    // One for all rows, because each new one reads the ranges of the whole unit.
    TKontenbereiche konten;
    // For messages: "Zeile 4100".
    PtString wovon;

private:
    std::multimap<std::uint32_t, std::function<Status()>> m_danach;
    std::optional<std::unordered_map<std::uint32_t, std::vector<Ref<TKontenbereich>>>> m_kontenJeZeile;
};

} // namespace models

} // namespace zerna
