// The single payments that detail plans tell of: assets, loans and customers' projects, of the unit and its
// subsidiaries.
#pragma once

#include "liquidity/liquiditaet.h"
#include "monatsreihe.h"
#include "planning/detailplan.h"
#include "toechter.h"

#include <map>

inline namespace zerna {
namespace liquidity {

class Detailposten {
public:
    // Both outlive it.
    Detailposten(TKostKreis& kreis, const std::vector<Tochter>& toechter)
        : m_kreis(kreis)
        , m_toechter(toechter) {}

    // Reads the plans, unless nobody changed them.
    void Lies(std::int32_t alternative, const Zeitraum& zeitraum);

    // Empty for lines that have none.
    const std::vector<TKostDetailItemInfo>& Posten(Liquiditaetsart art, TMonatJahr monat) const;
    // What one of them adds to its line.
    static double Zahlung(Liquiditaetsart art, const TKostDetailItemInfo& posten) {
        const bool rate = art == Liquiditaetsart::Tilgung || art == Liquiditaetsart::ErhalteneTilgung;
        return rate ? posten.tilgung : posten.betrag;
    }
    // What is owed at the end of a month, less what others owe.
    double Restschuld(TMonatJahr monat) const { return m_restschuld[monat]; }
    // Something is planned for the line, in whatever month.
    bool Hat(Liquiditaetsart art) const;

private:
    using Plaene = std::vector<Ref<TKostDetailPlan>>;
    // What they were read for.
    struct Stand {
        std::int32_t alternative;
        bool mitDarlehen;
        std::uint64_t aenderungen; // here and at the subsidiaries

        bool operator==(const Stand&) const = default;
    };

    Stand Aktueller(std::int32_t alternative) const;
    void LiesEigene(const Stand& stand);
    void LiesToechter(std::int32_t alternative);
    void Addiere(TKostDetailPlan& plan, const Zeitraum& zeitraum);

    TKostKreis& m_kreis;
    const std::vector<Tochter>& m_toechter;
    Plaene m_eigene, m_fremde;
    std::optional<Stand> m_stand;
    std::map<std::pair<Liquiditaetsart, TMonatJahr>, std::vector<TKostDetailItemInfo>> m_posten;
    Monatsreihe m_restschuld;
};

} // namespace liquidity
} // namespace zerna
