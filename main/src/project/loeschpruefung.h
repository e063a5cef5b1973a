// What stands against deleting a row, a cost centre or a model. All of it is asked before the first change,
// and the user reads it in one line.
#pragma once

#include "project/verwendungen.h"

inline namespace zerna {

class TKostStelle;
class TKostZeile;

namespace project {

class Loeschpruefung {
public:
    Loeschpruefung(TBasisKostKreis& kreis, TKostStelle& stelle);
    Loeschpruefung(TBasisKostKreis& kreis, TKostZeile& zeile);

    // Of a model: refuses what a unit that shares it uses. To be asked first, for it opens their clients.
    Status PruefeTeilhaber();
    Status Run();
    // For the answer of the steps behind it: the user is told where one found something in use.
    Status NachZugriff(Status deleted) const;

private:
    Status Lehne(const PtString& grund) const;
    Status LehneZugriff(const PtString& wer) const;
    std::vector<PtString> GetOffene() const;
    bool HatSatz(const char* klasse) const;
    Status RaeumeWerte(); // of a client's unit
    bool HatWerte() const;
    bool HatFibuwerte() const;
    bool HatEroeffnung() const;
    void SammleAngewiesene();
    void SammleUmgelegte();
    void SammleBereiche();

    TBasisKostKreis& m_kreis;
    TKostStelle* const m_stelle = nullptr; // or
    TKostZeile* const m_zeile = nullptr;
    const Nummernart m_art;
    const std::uint32_t m_nummer;
    std::vector<Verwendung> m_verwendungen;
    std::vector<PtString> m_hindernisse; // who would have another figure
    bool m_frei = false;                 // nothing needs it
};

// Whether the user may, and master data of a kind are the unit's own: those of a model are deleted there. 0
// asks for the unit as a whole, which must not be a model that others share.
Status PruefeBesitz(TBasisKostKreis& kreis, std::uint32_t stammdaten);

} // namespace project

} // namespace zerna
