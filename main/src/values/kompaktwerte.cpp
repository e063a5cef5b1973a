#include "kompaktwerte.h"

#include "fwcore/datainterface.h"
#include "kontosammlung.h"
#include "postings/eingabepuffer.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kontenbereiche.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"
#include "wertabfrage.h"

#include <algorithm>

inline namespace zerna {

using namespace values;

namespace {

constexpr std::int32_t fibukonto = 2; // a kind of TIdentifikation
constexpr std::int32_t abschluss[] = {13, 14};

} // namespace

std::vector<Kontowert> Kompaktwerte::ReadKonten() const {
    Kontosammlung sammlung;
    TDataInterface* const fibu = m_werte.Fibu();
    if (!fibu) return {};
    const std::int32_t letzte = m_wj.GetAnzahlPerioden();
    std::vector<std::int32_t> perioden;
    for (std::int32_t periode = 1; periode <= letzte; ++periode) perioden.push_back(periode);
    perioden.insert(perioden.end(), std::begin(abschluss), std::end(abschluss));

    TKontenbereiche bereiche(*m_wj.GetKreis(), &m_wj);
    for (const Ref<TKostZeile>& zeile : m_wj.GetKreis()->GetZeilenVerwaltung()->Alle()) {
        if (!zeile->IsKostenart()) continue;
        Buchungswert wert{Stelle, zeile->GetNummer(), 0, Belegwert::Gesamt, 0, 0, Fixanteil::Of(*zeile)};
        for (const auto& [von, bis] : bereiche.GetFibukonten(zeile->GetNummer())) {
            std::vector<TIdentifikation> konten;
            (void)fibu->GetIdentListFromTo({fibukonto, von}, {fibukonto, bis}, konten);
            for (const TIdentifikation& konto : konten) {
                for (const std::int32_t periode : perioden) {
                    WerteDefinition monat;
                    monat.periode = PtDate(0, periode, 0);
                    wert.monat = std::min(periode, letzte) - 1;
                    if (fibu->GetWert(konto, monat, wert.betrag).Ok())
                        sammlung.Add(wert, Fibu, konto.konto.ToDouble());
                }
            }
        }
    }
    return sammlung.Verdichtet();
}

const std::vector<Kontowert>& Kompaktwerte::Konten() const {
    const std::uint64_t stand = m_werte.Abfrage().Stammdatenstand() + 1;
    if (stand != m_stand) m_konten = ReadKonten();
    m_stand = stand;
    return m_konten;
}

bool Kompaktwerte::IsAusFibu(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    return m_werte.Fibu() && m_wj.GetKreis()->GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok() &&
           zeile->IsKostenart();
}

Wertquelle::Werteblock Kompaktwerte::Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const {
    Werteblock darunter = Darunter().Read(kst, zeile, index);
    if (kst != Stelle || index != Wertindex::Ist) return darunter;
    const auto konten = std::ranges::equal_range(Konten(), zeile, {}, &Kontowert::zeile);
    if (konten.empty() && (!darunter || !IsAusFibu(zeile))) return darunter;
    const auto werte = std::make_shared<TKostElementWerte::Block>();
    if (darunter) *werte = *darunter;
    constexpr std::size_t betraege[] = {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel};
    for (const std::size_t art : betraege) {
        TKostElementWerte::Reihe& reihe = (*werte)[art];
        const std::span monate(reihe.data(), std::size_t{TKostElementWerte::Monate});
        std::ranges::fill(monate, 0.0);
        for (const Kontowert& konto : konten)
            monate[static_cast<std::size_t>(konto.monat)] += konto.werte[art];
        for (double& wert : monate) wert = GerundetAuf(wert, 6); // as exact as stored ones
    }
    return werte;
}

std::vector<std::uint32_t> Kompaktwerte::EigeneZeilen(std::uint32_t kst) const {
    std::vector<std::uint32_t> zeilen;
    if (kst != Stelle) return zeilen;
    for (const Kontowert& konto : Konten())
        if (zeilen.empty() || zeilen.back() != konto.zeile) zeilen.push_back(konto.zeile);
    return zeilen;
}

} // namespace zerna
