// Compares the months of rows that people post on with what their vouchers give. Both come in the order of
// cost centres and rows, so they are read side by side.
#pragma once

#include "befund.h"
#include "belegabgleich.h"
#include "stammnummern.h"
#include "values/wertekst.h"

#include <map>
#include <span>

inline namespace zerna {

class TKostWJ;

namespace reconciliation {

// The actual values of a row at a cost centre.
struct Istreihe {
    static constexpr std::size_t Monate = TKostElementWerte::Monate;

    std::uint32_t kst = 0, zeile = 0;
    std::array<Buchungswert::Werte, Monate> werte{};
    std::array<bool, Monate> keineZahl{}; // which is a finding already
};

class Monatsabgleich {
public:
    // All of them outlive it.
    Monatsabgleich(TKostWJ& wj, const Stammnummern& nummern, const Belegabgleich& belege, Befunde& befunde)
        : m_wj(wj)
        , m_nummern(nummern)
        , m_belege(belege)
        , m_befunde(befunde)
        , m_offene(belege.GetPosten()) {}

    void Vergleiche(const Istreihe& reihe);
    // Of a cost centre whose record is gone: only what it has on manual allocation rows counts.
    void ZaehleMit(const Istreihe& reihe);
    // What has vouchers and no values at all, and what only the whole row can tell.
    void Beende();

private:
    using Werte = Buchungswert::Werte;
    using Postenliste = std::span<const Posten>;

    struct Soll {
        Werte werte{};
        bool hatBelege = false;
        bool teilt = true; // fixed and variable amounts don't depend on the order of posting
    };
    // Of a manual allocation row at all cost centres.
    struct Umlagemonat {
        bool hatBelege = false;
        double betrag = 0, menge = 0;
        Befunde befunde;
    };

    bool IsManuell(std::uint32_t zeile) const;
    Postenliste Nimm(std::uint64_t platz);
    void VergleicheOhneWerte(std::uint64_t bis);
    void VergleicheReihe(const Istreihe& reihe, Postenliste posten);
    Umlagemonat& Zaehle(const Istreihe& reihe, std::int32_t monat);
    void VergleicheMonat(const Istreihe& reihe, std::int32_t monat, Postenliste posten, Befunde& out) const;
    Soll Rechne(Postenliste posten, bool bisher) const;
    std::vector<PtString> Unterschiede(const Werte& ist, const Soll& soll) const;

    TKostWJ& m_wj;
    const Stammnummern& m_nummern;
    const Belegabgleich& m_belege;
    Befunde& m_befunde;
    Postenliste m_offene;
    std::map<std::pair<std::uint32_t, std::int32_t>, Umlagemonat> m_umlagen; // by row and month
};

} // namespace reconciliation
} // namespace zerna
