// Amounts that lie over the stored ones, as those of an allocation before it writes them.
#pragma once

#include "values/wertecontent.h"
#include "values/wertquelle.h"

#include <map>
#include <set>
#include <tuple>

class Auflage : public Wertauflage {
public:
    using Wertauflage::Wertauflage;

    // A variable amount of a month, in addition to what is there or in place of it.
    void Setze(std::uint32_t kst, std::uint32_t zeile, std::size_t monat, double betrag, bool dazu,
               std::int32_t index = Wertindex::Ist) {
        m_betraege[{kst, zeile, index}][monat] = {betrag, dazu};
        SetGeaendert(kst);
    }

    Werteblock Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const override {
        Werteblock darunter = Darunter().Read(kst, zeile, index);
        const auto eigene = m_betraege.find({kst, zeile, index});
        if (eigene == m_betraege.end()) return darunter;
        const auto werte = std::make_shared<TKostElementWerte::Block>();
        if (darunter) *werte = *darunter;
        for (const auto& [monat, betrag] : eigene->second) {
            double& wert = (*werte)[TKostElementWerte::ZeileVariabel][monat];
            wert = betrag.dazu ? wert + betrag.wert : betrag.wert;
        }
        return werte;
    }

    std::vector<std::uint32_t> EigeneZeilen(std::uint32_t kst) const override {
        std::set<std::uint32_t> zeilen;
        for (const auto& [wo, betraege] : m_betraege) {
            if (std::get<0>(wo) == kst) zeilen.insert(std::get<1>(wo));
        }
        return {zeilen.begin(), zeilen.end()};
    }

private:
    struct Betrag {
        double wert = 0;
        bool dazu = false;
    };
    // By cost centre, row and kind; then by month.
    std::map<std::tuple<std::uint32_t, std::uint32_t, std::int32_t>, std::map<std::size_t, Betrag>>
        m_betraege;
};
