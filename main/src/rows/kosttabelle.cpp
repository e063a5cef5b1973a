/*
 * Decides which rows a table shows, in which order and with which summary figures. Filter,
 * ExtendFilter and SetSuchString change the stored conditions and then rebuild the list; IsListed
 * and Sortiertext judge the single row. The remaining methods work on the rows of the Kreis
 * through its Zeilenverwaltung.
 */
#include "rows/kosttabelle.h"

#include "rows/zeilenverwaltung.h"

inline namespace zerna {

TStammVerwaltung<TKostZeile, KostZeile>& TKostTabelle::Verwaltung() const {
    return *m_kreis.GetZeilenVerwaltung();
}

// --- what the list shows

Status TKostTabelle::Filter(std::int32_t arten, std::uint32_t von, std::uint32_t bis) {
    // Kinds that this table does not permit are masked out, whatever the caller asks for.
    m_filter = arten & m_erlaubt;
    m_von = von;
    // Both limits at 0 mean no limit, so the upper one becomes the largest number.
    m_bis = von || bis ? bis : 0xFFFFFFFF;
    m_suche = {};
    return Rebuild();
}

std::int32_t TKostTabelle::ExtendFilter(std::int32_t art, bool zeigen) {
    // Kind 2 gives bit 4. An unknown or forbidden kind gives 0 and leaves filter, search and list
    // as they were.
    const std::int32_t bit = art >= 0 && art <= TKostZeile::Text ? 1 << art & m_erlaubt : 0;
    if (!bit) return m_filter;
    m_filter = zeigen ? m_filter | bit : m_filter & ~bit;
    // Hiding the last visible kind brings all permitted ones back, so the filter cannot become
    // empty that way.
    if (!m_filter) m_filter = m_erlaubt;
    m_suche = {};
    (void)Rebuild();
    return m_filter;
}

std::int32_t TKostTabelle::SetSuchString(const PtString& text) {
    const StammSuche suche = StammSuche::Of(text.Trim());
    // The same search after trimming spares the rebuild.
    if (suche == m_suche) return 1;
    m_suche = suche;
    return Rebuild();
}

bool TKostTabelle::IsListed(const TKostZeile& zeile) const {
    const std::uint32_t nummer = zeile.GetNummer();
    if (nummer < m_von || nummer > m_bis || !m_suche.Finds(nummer, zeile.GetBezeichnung(-1))) return false;
    if (!m_ohneProzentual && !m_ohneWaehrung) return true;
    const auto* const art = dynamic_cast<const TKostArt*>(&zeile);
    // Both switches concern cost rows; rows of other classes stay listed.
    return !art || !((m_ohneProzentual && art->IsProzPlanung()) ||
                     (m_ohneWaehrung && !art->GetWaehrungISO().IsEmpty()));
}

PtString TKostTabelle::Sortiertext(const TKostZeile& zeile) const {
    // In the remaining order the text is empty, so it adds nothing to the sorting.
    return m_schluessel == NachName  ? zeile.GetBezeichnung(-1)
           : m_schluessel == NachArt ? PtString(zeile.GetType())
                                     : PtString();
}

// --- all rows

Status TKostTabelle::CreateZeile(TKostZeile*& out, std::int32_t nummer, std::int32_t art) {
    return m_kreis.GetZeilenVerwaltung()->CreateZeile(out, nummer, art);
}

void TKostTabelle::GetStatistik(std::int32_t& kostenarten, std::int32_t& kennzahlen, std::int32_t& umlagen,
                                std::int32_t& statistik, std::int32_t& texte) {
    // The order must follow the values of GetType, which serve as index. The counters are added to
    // and not reset, so the caller has to start them at 0.
    std::int32_t* const anzahl[] = {&kostenarten, &kennzahlen, &umlagen, &statistik, &texte};
    for (const Ref<TKostZeile>& zeile : Walk<TKostZeile>(*this)) ++*anzahl[zeile->GetType()];
}

std::vector<StammAenderung> TKostTabelle::GetDataChanges(const PtDate& seit, std::int32_t sortierung) const {
    // Indexed by m_ulType, so a new kind of row needs its name here in the same place.
    static constexpr const char* arten[] = {"KoA", "Erg", "Uml", "Stat", "Text"};
    std::vector<const KostZeile*> records;
    for (const Ref<TKostZeile>& zeile : Verwaltung().Alle()) records.push_back(zeile->GetRecord());
    return StammProtokoll(records, seit, sortierung, 3,
                          [](const KostZeile& record) { return arten[record.m_ulType]; });
}

Status TKostTabelle::ResetCashProps() {
    const Status reset = m_kreis.GetZeilenVerwaltung()->ChangeAll(
        [](const TKostArt& art) {
            // Rows with neither bank nor payment key are left out and so not changed needlessly.
            return art.IsKostenart() && (art.GetBankId() || !art.GetZahlschluessel().IsEmpty());
        },
        [](TKostArt& art) {
            (void)art.SetBankId(0);
            (void)art.SetZahlschluessel({});
        });
    // The list is rebuilt with all kinds even if the change failed, but the failure of the change
    // is what gets returned.
    const Status shown = Filter(AlleArten);
    return reset.Ok() ? shown : reset;
}

} // namespace zerna
