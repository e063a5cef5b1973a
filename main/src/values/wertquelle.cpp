/*
 * Joins the values of an alternative with the plan beneath them, and manages overlays that lie as
 * a linked chain over the stored values. A new overlay becomes the source of the query and passes
 * questions on to the one below; its end takes it out of the chain wherever it lies.
 */
#include "values/wertquelle.h"

#include "planerbe.h"
#include "values/wertecontent.h"
#include "wertabfrage.h"

#include <algorithm>
#include <iterator>

inline namespace zerna {

using namespace values;

Wertquelle::Werteblock Wertquelle::LeseWerte(std::uint32_t kst, std::uint32_t zeile, std::int32_t index,
                                             bool abhaengig) const {
    Werteblock eigene = Read(kst, zeile, index);
    if (index <= Wertindex::Plan) return eigene;
    Werteblock plan = abhaengig ? Read(kst, zeile, Wertindex::Plan) : nullptr;
    if (!eigene) return plan;
    return std::make_shared<TKostElementWerte::Block>(
        planerbe::Gezeigt(*eigene, plan ? *plan : TKostElementWerte::Block{}));
}

// --- what lies over the stored values

std::uint64_t Wertauflage::s_changes = 0;

Wertauflage::Wertauflage(TKostWerteContent& werte)
    : m_abfrage(werte.Abfrage())
    , m_darunter(std::exchange(m_abfrage.Quelle(), this)) {
    SetGeaendert(Alle);
}

Wertauflage::~Wertauflage() {
    // New overlays go on top, so whatever lies above this one is an overlay too and the cast
    // holds.
    Wertquelle** link = &m_abfrage.Quelle();
    while (*link != this) link = &static_cast<Wertauflage*>(*link)->m_darunter;
    *link = m_darunter;
    m_abfrage.VergissWerte();
    ++s_changes;
}

void Wertauflage::SetGeaendert(std::uint32_t kst) {
    m_geaenderte.push_back(kst);
    ++s_changes;
}

void Wertauflage::Update(const std::function<void(std::uint32_t kst)>& changed) {
    m_darunter->Update(changed);
    // The list is emptied before the calls, so a centre marked during them is kept for the next
    // Update.
    std::ranges::for_each(std::exchange(m_geaenderte, {}), changed);
}

std::vector<std::uint32_t> Wertauflage::Zeilen(std::uint32_t kst, std::uint32_t von,
                                               std::uint32_t bis) const {
    const std::vector<std::uint32_t> darunter = m_darunter->Zeilen(kst, von, bis), eigene = EigeneZeilen(kst);
    std::vector<std::uint32_t> zeilen;
    // Needs both lists sorted; `bis` itself is included.
    std::set_union(darunter.begin(), darunter.end(), std::ranges::lower_bound(eigene, von),
                   std::ranges::upper_bound(eigene, bis), std::back_inserter(zeilen));
    return zeilen;
}

} // namespace zerna
