/*
 * Keeps the stored values of cost centres in sorted stores, one per centre, and hands out blocks
 * of them without copying. Update compares the database's change counters with those seen last,
 * then does nothing, reads all records anew or replaces the stores whose record has another
 * version. Add needs ascending input, and the searches in Find and Zeilen rest on that order. A
 * filled store is replaced rather than changed, so blocks given out by Read stay valid.
 */
#include "wertespeicher.h"

#include "objectdb/ptallset.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

using namespace values;

namespace {

using Block = TKostElementWerte::Block;

} // namespace

// The kind holds two numbers: 35 is index 2 (35 / 16) and row 3 (35 % 16) of the block. Only the
// last key is compared, so values out of order would enter a key twice and break the search by
// halving.
void Wertespeicher::Speicher::Add(const KostZeileWert& wert) {
    const Schluessel key{wert.m_ulZeile, wert.m_wArt / 16};
    const std::size_t zeile = wert.m_wArt % 16;
    if (zeile >= TKostElementWerte::Zeilen) return;
    // They come by row and kind.
    if (schluessel.empty() || schluessel.back() != key) {
        schluessel.push_back(key);
        // Starts at zero, so rows of the block that have no record read as 0. Both vectors grow
        // together: a key and its block share a position.
        werte.emplace_back() = {};
    }
    std::ranges::copy(wert.m_dWerte, werte.back()[zeile].begin());
}

const Block* Wertespeicher::Speicher::Find(std::uint32_t zeile, std::int32_t index) const {
    const Schluessel key{zeile, index};
    const auto found = std::ranges::lower_bound(schluessel, key);
    return found != schluessel.end() && *found == key
               ? &werte[static_cast<std::size_t>(found - schluessel.begin())]
               : nullptr;
}

void Wertespeicher::ReadAll(PtBase& base) {
    m_stellen.clear();
    PtAllSet<KostWerteKSt> records = m_werte.Records(base);
    // A centre without values gets an empty store too, which lets IsSameYear compare the number of
    // records with the size of the map.
    for (const Ref<KostWerteKSt>& record : records)
        m_stellen[record->m_ulKSt] = {record, record->Version(), std::make_shared<Speicher>()};
    Speicher* speicher = nullptr;
    std::uint32_t kst = 0;
    (void)records.Scan(
        &KostWerteKSt::m_setZeileWert,
        [&](const KostWerteKSt& owner, const KostZeileWert& wert) {
            if (!speicher || owner.m_ulKSt != kst) {
                kst = owner.m_ulKSt;
                const auto stelle = m_stellen.find(kst);
                speicher = stelle == m_stellen.end() ? nullptr : stelle->second.speicher.get();
            }
            if (speicher) speicher->Add(wert);
        },
        &KostZeileWert::m_ulZeile, &KostZeileWert::m_wArt, &KostZeileWert::m_dWerte);
    m_gelesen = true;
}

// No cost centre has come or gone.
bool Wertespeicher::IsSameYear(PtBase& base) const {
    // Both tests are needed: if one record goes and another comes, the number stays the same, but
    // the one that went is no longer stored.
    return std::ranges::all_of(m_stellen,
                               [](const auto& stelle) { return stelle.second.record->IsStored(); }) &&
           static_cast<std::size_t>(m_werte.Records(base).GetNum()) == m_stellen.size();
}

void Wertespeicher::Update(const std::function<void(std::uint32_t kst)>& changed) {
    PtBase* const base = m_wj.GetKreis()->GetMandantBase();
    if (!base) return;
    const std::uint64_t stand = base->Changes<KostWerteKSt>();
    if (m_gelesen && stand == m_stand) return;
    const std::uint64_t mitglieder = base->MemberChanges<KostWerteKSt>();
    if (!m_gelesen || (mitglieder != m_mitglieder && !IsSameYear(*base))) {
        ReadAll(*base);
        changed(Alle);
    } else {
        for (auto& [kst, stelle] : m_stellen) {
            if (stelle.record->Version() == stelle.version) continue;
            stelle.version = stelle.record->Version();
            // Emptying the old store instead would pull the values from under results that still
            // point into it.
            stelle.speicher = std::make_shared<Speicher>();
            for (const KostZeileWert& wert : stelle.record->m_setZeileWert) stelle.speicher->Add(wert);
            changed(kst);
        }
    }
    m_mitglieder = mitglieder;
    m_stand = base->Changes<KostWerteKSt>();
}

const Wertespeicher::Speicher* Wertespeicher::Find(std::uint32_t kst) const {
    const auto found = m_stellen.find(kst);
    return found == m_stellen.end() ? nullptr : found->second.speicher.get();
}

Wertquelle::Werteblock Wertespeicher::Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const {
    const auto stelle = m_stellen.find(kst);
    if (stelle == m_stellen.end()) return nullptr;
    const std::shared_ptr<Speicher>& speicher = stelle->second.speicher;
    const Block* const werte = speicher->Find(zeile, index);
    // Points to the block but shares ownership of the whole store.
    return werte ? Werteblock(speicher, werte) : nullptr;
}

std::vector<std::uint32_t> Wertespeicher::Zeilen(std::uint32_t kst, std::uint32_t von,
                                                 std::uint32_t bis) const {
    std::vector<std::uint32_t> zeilen;
    const Speicher* const speicher = Find(kst);
    if (!speicher) return zeilen;
    const auto& alle = speicher->schluessel;
    for (auto key = std::ranges::lower_bound(alle, von, {}, &Speicher::Schluessel::zeile);
         key != alle.end() && key->zeile <= bis; ++key) {
        // The keys of a row lie next to each other, one per index, so a look at the last entry
        // keeps the result sorted and free of duplicates.
        if (zeilen.empty() || zeilen.back() != key->zeile) zeilen.push_back(key->zeile);
    }
    return zeilen;
}

bool Wertespeicher::IsPersEntry(std::uint32_t zeile) const {
    return std::ranges::any_of(m_stellen, [&](const auto& stelle) {
        return stelle.second.speicher->Find(zeile, Wertindex::Plan) != nullptr;
    });
}

} // namespace zerna
