/*
 * Converts amounts between currencies by way of the Euro. Each currency has a factor in units for
 * one Euro, either fixed in the table below or taken from the rates that Kursquelle delivers.
 * ClearKursCache loads and sorts those rates, and ProEuro searches them by halving, so both must
 * use the order of Reihenfolge. Umgerechnet joins two factors, and GetKurs and CalcFromTo build on
 * it.
 */
#include "fwcore/waehrung.h"

#include <algorithm>
#include <tuple>

inline namespace zerna {

namespace {

// The Euro and the currencies that it replaced.
constexpr struct {
    std::int32_t schluessel;
    const char* kuerzel;
    const char* isoCode;
    double proEuro;
} festeWaehrungen[] = {
    {1, "EUR", "EUR", 1.0},
    {2, "DM", "DEM", 1.95583},
    {3, "ATS", "ATS", 13.7603},
};

// 0 for a currency whose rate moves.
double FesterKurs(const Key& waehrung) {
    for (const auto& feste : festeWaehrungen)
        if (feste.schluessel == waehrung.Value()) return feste.proEuro;
    return 0;
}

auto Reihenfolge(const Kurs& kurs) {
    return std::tuple(kurs.waehrung.Value(), kurs.art, kurs.ab);
}

} // namespace

// The pointer leads into m_tabelle and is void after ClearKursCache.
const Waehrung* TWaehrung::Find(const Key& waehrung) const {
    const auto found = std::ranges::find(m_tabelle.waehrungen, OhneNull(waehrung), &Waehrung::schluessel);
    return found == m_tabelle.waehrungen.end() ? nullptr : &*found;
}

PtString TWaehrung::GetKuerzel(const Key& waehrung) const {
    const Waehrung* found = Find(waehrung);
    return found ? found->kuerzel : PtString();
}
PtString TWaehrung::GetISOCode(const Key& waehrung) const {
    const Waehrung* found = Find(waehrung);
    return found ? found->isoCode : PtString();
}

Key TWaehrung::GetWaehrungsID(const PtString& kuerzel) const {
    const auto found = std::ranges::find(m_tabelle.waehrungen, kuerzel, &Waehrung::kuerzel);
    return found == m_tabelle.waehrungen.end() ? Key() : found->schluessel;
}
// On NotFound the caller's key stays as it was.
Status TWaehrung::GetWaehrungsIDFromISOCode(const PtString& isoCode, Key& waehrung) const {
    const auto found = std::ranges::find(m_tabelle.waehrungen, isoCode, &Waehrung::isoCode);
    if (found == m_tabelle.waehrungen.end()) return Status::NotFound;
    waehrung = found->schluessel;
    return Status::Done;
}

bool TWaehrung::IsFixerKurs(const Key& waehrung) const {
    const Key fremd = OhneNull(waehrung);
    // Both sides must be fixed against the Euro. If the home currency's own rate moves, only the
    // home currency itself counts as fixed.
    return fremd == m_haus || (FesterKurs(fremd) != 0 && FesterKurs(m_haus) != 0);
}

Status TWaehrung::GetKurs(const Key& waehrung, KursArt art, PtDate datum, double& kurs) const {
    // The rate is one home unit converted: with the Euro as home, key 2 gives 1 / 1.0 * 1.95583 =
    // 1.95583.
    const std::optional<double> proHaus = Umgerechnet(1, m_haus, waehrung, art, datum);
    kurs = proHaus.value_or(0);
    return proHaus ? Status::Done : Status::NotFound;
}

Status TWaehrung::CalcFromTo(const Key& von, const Key& nach, double wert, double& ergebnis) const {
    const std::optional<double> umgerechnet = Umgerechnet(wert, von, nach, KursArt::Aktuell, PtDate::Today());
    if (!umgerechnet) return Status::NotFound;
    ergebnis = *umgerechnet;
    return Status::Done;
}

void TWaehrung::ClearKursCache() {
    m_tabelle = Kursquelle::Lesen();
    // Lesen replaces the whole table, so the fixed currencies are added again each time. They come
    // last, and in a search by key or name an equal entry from the source wins.
    for (const auto& feste : festeWaehrungen)
        m_tabelle.waehrungen.push_back({Key(feste.schluessel), feste.kuerzel, feste.isoCode});
    // Stable, so of several rates with the same currency, kind and date the one read last stays
    // last, and ProEuro picks it.
    std::ranges::stable_sort(m_tabelle.kurse, {}, Reihenfolge);
}

double TWaehrung::ProEuro(const Key& waehrung, KursArt art, PtDate datum) const {
    // A fixed rate holds for every kind and date, whatever the source says.
    if (const double fester = FesterKurs(waehrung)) return fester;
    // Finds the first rate after the date; the one before it is the latest up to the date. With
    // rates of 1 January and 1 March, 15 February gets the January one.
    const auto spaeter =
        std::ranges::upper_bound(m_tabelle.kurse, std::tuple(waehrung.Value(), art, datum), {}, Reihenfolge);
    if (spaeter == m_tabelle.kurse.begin()) return 0;
    const Kurs& letzter = *std::prev(spaeter);
    // The entry before may belong to another currency or kind when this one has no rate that
    // early.
    return letzter.waehrung == waehrung && letzter.art == art ? letzter.proEuro : 0;
}

std::optional<double> TWaehrung::Umgerechnet(double wert, const Key& von, const Key& nach, KursArt art,
                                             PtDate datum) const {
    const Key quelle = OhneNull(von);
    const Key ziel = OhneNull(nach);
    // Needs no rate, so even a currency without one converts to itself.
    if (quelle == ziel) return wert;
    const double quelleProEuro = ProEuro(quelle, art, datum);
    const double zielProEuro = ProEuro(ziel, art, datum);
    if (quelleProEuro == 0 || zielProEuro == 0) return std::nullopt;
    // Through the Euro: 195.583 DM / 1.95583 = 100 EUR, times 13.7603 = 1376.03 ATS.
    return wert / quelleProEuro * zielProEuro;
}

} // namespace zerna
