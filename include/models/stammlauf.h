// What a run over all master data of a unit shares, be it a copy, an alignment with a model or a file.
#pragma once

#include "project/basiskostkreis.h"
#include "rows/kontenbereiche.h"
#include "values/formelstufen.h"

#include <functional>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

inline namespace zerna {

namespace models {

class ZERNA_API Stammlauf {
public:
    explicit Stammlauf(TBasisKostKreis& unit);

    // Failed, with a message, where the user hasn't got the unit or the whole project for himself, or where
    // there are some already. `was` is as "des Zeilenstammes".
    Status BereitFuerKopie(const char* was, bool istLeer) const;
    Status BereitFuerAbgleich(const char* was, bool nurPruefen) const;

    // Names what a file says that nobody can read: such a file is refused as a whole.
    Status Unlesbar(const PtString& element, const PtString& text) const;
    Status Fehlt(const PtString& element) const;
    // Names a word that a newer program may have written, and passes over it.
    void Unbekannt(const PtString& element, const PtString& text) const;
    // Whether the unit has any of the rows or cost centres that a thing rests on; 0 names none. Those that it
    // hasn't are named: figures would be wrong without a word.
    bool HatZeilen(const PtString& element, std::uint32_t von, std::uint32_t bis = 0);
    bool HatStellen(const PtString& element, std::uint32_t von, std::uint32_t bis = 0);
    bool HatAlleBezuege() const { return m_hatAlleBezuege; }
    // Names a thing where there is one already, and passes over it. `was` is as "Zeile".
    Status Mehrfach(const PtString& was) const;

    // What a thing says about others of its kind has to wait until they are there. It is then done in the
    // order of their numbers.
    void Danach(std::uint32_t nummer, std::function<Status()> schritt);
    Status Nachholen();

    // The number that the value of a category has here. A missing value is made.
    Status KategorieOf(std::int32_t type, const PtString& name, std::uint32_t& nummer);

    // The account ranges of a cost type, as they were when somebody asked for the first ones.
    const std::vector<Ref<TKontenbereich>>& KontenOf(std::uint32_t zeile);

    TBasisKostKreis& kreis;
    // There were no rows when the run began.
    const bool istNeu;
    // One for all rows, because each new one reads the ranges of the whole unit.
    TKontenbereiche konten;
    // And one that knows how many formulas build on each other.
    Formelstufen stufen;
    // For messages: "Zeile 4100".
    PtString wovon;

private:
    bool IsGesperrt() const;
    template<class V> bool Hat(V& verwaltung, const PtString& element, std::uint32_t von, std::uint32_t bis);

    bool m_hatAlleBezuege = true;
    std::multimap<std::uint32_t, std::function<Status()>> m_danach;
    std::map<std::pair<std::int32_t, PtString>, std::uint32_t> m_kategorien;
    std::optional<std::unordered_map<std::uint32_t, std::vector<Ref<TKontenbereich>>>> m_kontenJeZeile;
};

} // namespace models

} // namespace zerna
