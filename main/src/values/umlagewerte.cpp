/*
 * Gathers fixed and variable amounts of one month per cost centre and row and lays them over the
 * stored values. Add collects the amounts, and Read then answers with the stored block in which
 * this month's two amounts are replaced. GetAenderungen compares the same two sides and lists the
 * rows where they differ. Verbirg blanks out rows of a single cost centre for a while without
 * touching what was gathered, so Get and Summe still count them. The rows must be ascending,
 * because Platz searches them by halves.
 */
#include "umlagewerte.h"

#include "planerbe.h"
#include "project/kostwj.h"
#include "values/wertecontent.h"
#include "wertabfrage.h"

#include <algorithm>

inline namespace zerna {

using namespace values;

namespace {

using Block = TKostElementWerte::Block;

bool IsGleich(const Umlagebetrag& a, const Umlagebetrag& b) {
    return IsNull(a.fix - b.fix) && IsNull(a.variabel - b.variabel);
}

// The alternative keeps only what differs from the plan.
bool IsAbhaengig(Wertabfrage& abfrage, std::int32_t index) {
    // Brings the query up to date before it is asked. The plan and the indexes before it never
    // count as dependent.
    abfrage.Aktualisiere();
    return index > Wertindex::Plan && abfrage.IsAbhaengig(index - 1);
}

} // namespace

Umlagewerte::Umlagewerte(TKostWJ& wj, std::vector<std::uint32_t> zeilen, std::int32_t monat,
                         std::int32_t index)
    : Wertauflage(*wj.GetWerteContent())
    , m_zeilen(std::move(zeilen))
    , m_monat(static_cast<std::size_t>(monat))
    , m_index(index)
    , m_abhaengig(IsAbhaengig(wj.GetWerteContent()->Abfrage(), index)) {}

// With rows 10, 20 and 30, row 20 gives 1, and row 25 gives 3, the size, which means not found.
std::size_t Umlagewerte::Platz(std::uint32_t zeile) const {
    const auto found = std::ranges::lower_bound(m_zeilen, zeile);
    return static_cast<std::size_t>((found != m_zeilen.end() && *found == zeile ? found : m_zeilen.end()) -
                                    m_zeilen.begin());
}

// The row has to be one of those given to the constructor, as its place is used as the index. A
// zero amount creates no entry.
void Umlagewerte::Add(std::uint32_t kst, std::uint32_t zeile, const Umlagebetrag& betrag) {
    if (betrag == Umlagebetrag()) return;
    std::vector<Umlagebetrag>& betraege = m_betraege[kst];
    betraege.resize(m_zeilen.size());
    Umlagebetrag& summe = betraege[Platz(zeile)] += betrag;
    // Rounded after each addition, so that tiny fractions don't pile up.
    summe = {Gerundet(summe.fix), Gerundet(summe.variabel)};
    SetGeaendert(kst);
}

Umlagebetrag Umlagewerte::Get(std::uint32_t kst, std::uint32_t zeile) const {
    const auto found = m_betraege.find(kst);
    return found == m_betraege.end() ? Umlagebetrag() : found->second[Platz(zeile)];
}

Umlagebetrag Umlagewerte::Summe(std::uint32_t kst) const {
    Umlagebetrag summe;
    if (const auto found = m_betraege.find(kst); found != m_betraege.end())
        for (const Umlagebetrag& betrag : found->second) summe += betrag;
    return summe;
}

void Umlagewerte::Verbirg(std::uint32_t kst, std::span<const std::uint32_t> zeilen) {
    // The cost centre shown again and the one hidden now both read differently, so both are
    // marked, the former before its number is overwritten.
    if (!m_verborgene.empty()) SetGeaendert(m_verborgeneKst);
    if (!zeilen.empty()) SetGeaendert(kst);
    m_verborgeneKst = kst;
    // Only a view is kept: the caller's numbers must live until the next call.
    m_verborgene = zeilen;
}

// --- what lies beneath, as it is shown

Block Umlagewerte::Plan(std::uint32_t kst, std::uint32_t zeile) const {
    const Werteblock plan = m_abhaengig ? Darunter().Read(kst, zeile, Wertindex::Plan) : nullptr;
    return plan ? *plan : Block{};
}

Block Umlagewerte::Stand(std::uint32_t kst, std::uint32_t zeile) const {
    const Werteblock werte = Darunter().LeseWerte(kst, zeile, m_index, m_abhaengig);
    return werte ? *werte : Block{};
}

Umlagebetrag Umlagewerte::Im(const Block& werte) const {
    return {werte[TKostElementWerte::ZeileFix][m_monat], werte[TKostElementWerte::ZeileVariabel][m_monat]};
}

std::vector<Umlagewerte::Aenderung> Umlagewerte::GetAenderungen(std::uint32_t kst) const {
    std::vector<Aenderung> aenderungen;
    for (const std::uint32_t zeile : m_zeilen) {
        const Umlagebetrag betrag = Get(kst, zeile);
        // A row that got nothing counts as zero, so 100 stored and nothing added yields a change
        // to 0.
        if (!IsGleich(betrag, Im(Stand(kst, zeile)))) aenderungen.push_back({zeile, betrag});
    }
    return aenderungen;
}

// --- for the engine

Wertquelle::Werteblock Umlagewerte::Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const {
    Werteblock darunter = Darunter().Read(kst, zeile, index);
    if (index != m_index) return darunter;
    // Hidden rows need not be among m_zeilen.
    const bool verborgen = kst == m_verborgeneKst && std::ranges::binary_search(m_verborgene, zeile);
    if (!verborgen && Platz(zeile) == m_zeilen.size()) return darunter;
    const Umlagebetrag betrag = verborgen ? Umlagebetrag() : Get(kst, zeile);
    Block werte = Stand(kst, zeile);
    double& menge = werte[TKostElementWerte::ZeileMenge][m_monat];
    // With equal amounts the block beneath goes out as it is, even if null. A hidden row that
    // still has a quantity needs a new block nevertheless.
    if (IsGleich(betrag, Im(werte)) && !(verborgen && menge != 0)) return darunter;
    if (verborgen) menge = 0;
    werte[TKostElementWerte::ZeileFix][m_monat] = betrag.fix;
    werte[TKostElementWerte::ZeileVariabel][m_monat] = betrag.variabel;
    return std::make_shared<Block>(planerbe::Eigene(werte, m_abhaengig, Plan(kst, zeile),
                                                    darunter ? std::optional(*darunter) : std::nullopt));
}

// Amounts that cancelled out, such as 5 and -5, leave no row here.
std::vector<std::uint32_t> Umlagewerte::EigeneZeilen(std::uint32_t kst) const {
    std::vector<std::uint32_t> zeilen;
    if (const auto found = m_betraege.find(kst); found != m_betraege.end())
        for (std::size_t i = 0; i < m_zeilen.size(); ++i)
            if (found->second[i] != Umlagebetrag()) zeilen.push_back(m_zeilen[i]);
    return zeilen;
}

} // namespace zerna
