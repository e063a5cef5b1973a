// Vouchers and accounts as what they add to the values. Each amount is split into fixed and variable costs as
// it was when it was posted, so that the parts of a row make up the whole.
#include "values/kontowerte.h"

#include "kompaktwerte.h"
#include "kontosammlung.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <tuple>

inline namespace zerna {

using namespace values;

void Kontosammlung::Add(const Buchungswert& wert, std::int32_t herkunft, double konto) {
    // The running totals belong to one row. If amounts of row 5 come, then of row 7, then of 5
    // again, the second batch of 5 starts from zero and may be split differently.
    if (wert.zeile != m_zeile) m_bisher = {};
    m_zeile = wert.zeile;
    // The month is an index, so it must lie between 0 and Monate - 1.
    Buchungswert::Werte& bisher = m_bisher[static_cast<std::size_t>(wert.monat)];
    const Buchungswert::Werte neue = wert.Auf(bisher);
    for (std::size_t i = 0; i < neue.size(); ++i) bisher[i] += neue[i];
    m_werte.push_back({wert.zeile, herkunft, konto, wert.monat, neue});
}

std::vector<Kontowert> Kontosammlung::Verdichtet() {
    const auto ort = [](const Kontowert& wert) {
        return std::tuple(wert.zeile, wert.herkunft, wert.konto, wert.monat);
    };
    // The loop compares with the last sum only, so equal places have to be neighbours: 10 and 5 at
    // one place become a single 15.
    std::ranges::stable_sort(m_werte, {}, ort);
    std::vector<Kontowert> summen;
    for (const Kontowert& wert : m_werte) {
        if (summen.empty() || ort(summen.back()) != ort(wert)) {
            summen.push_back(wert);
            continue;
        }
        for (std::size_t i = 0; i < wert.werte.size(); ++i) summen.back().werte[i] += wert.werte[i];
    }
    return summen;
}

std::vector<Kontowert> TKostWerteContent::GetKontowerte(std::uint32_t kst, std::uint32_t zeile) const {
    // The accounts are copied, so the filter leaves the cached list as it is. A zeile of 0 means
    // all rows.
    if (m_kompakt) {
        auto konten = kst == Kompaktwerte::Stelle ? m_kompakt->Konten() : std::vector<Kontowert>();
        std::erase_if(konten, [&](const Kontowert& wert) { return zeile && wert.zeile != zeile; });
        return konten;
    }
    TKostKreis& kreis = *m_wj.GetKreis();
    // Add wants the amounts of a row together, which is why the scan is sorted by m_KostenArt.
    Kontosammlung sammlung;
    PtBase* const base = kreis.GetMandantBase();
    if (!base) return {};
    (void)GebuchteBelege(kst, zeile)
        .SortBy(&KostBeleg::m_KostenArt)
        .Scan(
            *base,
            [&](const KostBeleg& beleg) {
                const std::int32_t monat = m_wj.MonatOf(beleg.m_Buchungsdatum);
                // A negative month means that the date has no place in this year, and it could not
                // serve as an index.
                if (monat >= 0)
                    sammlung.Add(Buchungswert::Of(beleg, kreis, monat), beleg.m_Herkunft, beleg.m_dKonto);
            },
            &KostBeleg::m_KostenArt, &KostBeleg::m_Herkunft, &KostBeleg::m_dKonto,
            &KostBeleg::m_Buchungsdatum, &KostBeleg::m_WerteArt, &KostBeleg::m_Betrag, &KostBeleg::m_Menge,
            &KostBeleg::m_FixProzent);
    return sammlung.Verdichtet();
}

} // namespace zerna
