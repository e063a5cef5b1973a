/*
 * Looks up the comments stored for cost centres and shows where a report has them. AlleOf reads
 * all comments of a cost centre and year once into m_gelesen, and Find matches a cell against that
 * list by row, simulation and month. Text, the marks on the cells and the list for the report all
 * ask Find, so they agree on which cell has a comment. After a change KommentareGeaendert has to
 * run, or the old list goes on answering.
 */
#include "reportdefs/berichtskommentare.h"

#include "project/kostkreis.h"
#include "reportdefs/flexreport.h"

#include <algorithm>
#include <tuple>

inline namespace zerna {

bool Berichtskommentare::IsKommentierbar(const TKostSpaltenSchema::sSpalte& spalte) const {
    return spalte.art == ArtWert && spalte.op[0].zeitraum <= ZeitJahr &&
           (m_calc.EqualsIPS(spalte, Wertart::Ist) || m_calc.EqualsIPS(spalte, Wertart::Plan));
}

const std::vector<KommentarKoAPeriode>& Berichtskommentare::AlleOf(std::uint32_t kst, TKostWJ& wj) {
    // The entry stays even when nothing was found, so a cost centre without comments is read once
    // too. Find hands out pointers into this list, which end with the entry.
    const auto [eintrag, neu] = m_gelesen.try_emplace({kst, wj.GetNummer()});
    if (neu)
        (void)TKostKommentare(m_kreis, kst, &wj).GetAllKommentare(eintrag->second, -1, false, false, true);
    return eintrag->second;
}

const KommentarKoAPeriode* Berichtskommentare::Find(const Zelladresse& wo) {
    // The column is tested before it is used, and the year before it is dereferenced for AlleOf;
    // Text relies on both after a hit.
    if (!wo.spalte || !IsKommentierbar(wo.spalte->spalte) || !wo.spalte->frage[0].erlaubt ||
        !wo.spalte->frage[0].wj)
        return nullptr;
    constexpr std::int32_t istwerte = -1;
    // Comments on actual values are kept under simulation -1, those on plans under the alternative
    // of the cell.
    const std::int32_t gesucht =
        m_calc.EqualsIPS(wo.spalte->spalte, Wertart::Ist) ? istwerte : wo.Alternative();
    const PtDate monat = m_calc.GetSpaltenmonat(wo.spalte->spalte.op[0]).Monat();
    const std::vector<KommentarKoAPeriode>& alle = AlleOf(wo.kst, *wo.spalte->frage[0].wj);
    const auto gefunden = std::ranges::find_if(alle, [&](const KommentarKoAPeriode& kommentar) {
        return kommentar.koa == wo.zeile && kommentar.simulation == gesucht &&
               kommentar.datum.Monat() == monat;
    });
    return gefunden == alle.end() ? nullptr : &*gefunden;
}

PtString Berichtskommentare::Text(const Zelladresse& wo) {
    PtString text;
    if (const KommentarKoAPeriode* const stelle = Find(wo))
        (void)TKostKommentare(m_kreis, wo.kst, wo.spalte->frage[0].wj.Get())
            .GetKommentar(text, stelle->koa, stelle->periode, stelle->simulation);
    return text;
}

// --- marks on the cells of a report

bool TKostFlexReportDescr::IsWithComment(std::int32_t wertspalte) const {
    if (wertspalte < 0 || wertspalte >= AnzahlWertspalten()) return false;
    const auto& spalte = m_spalten[static_cast<std::size_t>(wertspalte)].bereit->spalte;
    return m_kommentare.IsKommentierbar(spalte) && m_calc.EqualsIPS(spalte, Wertart::Ist);
}

// Comments on plans are marked in print only.
void TKostFlexReportDescr::MarkiereKommentare(Zeile& zeile) {
    const std::span<Zeile::Zelle> zellen = zeile.Zellen();
    for (std::size_t i = 0; i < zellen.size(); ++i) {
        const Zelladresse wo = AdresseOf(zeile, i);
        // Print needs no test of the column here, as Find answers null for an address without one.
        const bool gezeigt =
            m_druck == vxPrintMod::Print || (wo.spalte && m_calc.EqualsIPS(wo.spalte->spalte, Wertart::Ist));
        zellen[i].kommentar = gezeigt && m_kommentare.Find(wo);
    }
}

void TKostFlexReportDescr::KommentareGeaendert(std::uint32_t kst) {
    // Forgotten first, or the marks below would come from the old list; and even without marks,
    // because Text goes through it too.
    m_kommentare.Vergiss(kst);
    if (!m_mitKommentaren) return;
    // Lines with cost centre 0 are marked again whichever one has changed.
    for (const Ref<Zeile>& zeile : m_zeilen)
        if (zeile->HatAdresse() && (zeile->kst == kst || zeile->kst == 0)) MarkiereKommentare(*zeile);
}

std::vector<TKostFlexReportDescr::Zellkommentar> TKostFlexReportDescr::GetReportCommentList() {
    std::vector<Zellkommentar> kommentare;
    for (const Ref<Zeile>& zeile : Zeilen()) {
        const std::span<const Zeile::Zelle> zellen = zeile->Zellen();
        for (std::size_t i = 0; i < zellen.size(); ++i) {
            if (!zellen[i].kommentar) continue;
            const Zelladresse wo = AdresseOf(*zeile, i);
            if (const auto* const stelle = m_kommentare.Find(wo)) kommentare.push_back({wo.kst, *stelle});
        }
    }
    // The later unique drops only neighbours, so the sort has to bring equal comments together.
    std::ranges::sort(kommentare, {}, [](const Zellkommentar& kommentar) {
        const KommentarKoAPeriode& stelle = kommentar.stelle;
        return std::tuple(kommentar.kst, stelle.koa, stelle.datum, stelle.simulation);
    });
    // Several columns may show the same value.
    const auto doppelte = std::ranges::unique(kommentare);
    kommentare.erase(doppelte.begin(), doppelte.end());
    return kommentare;
}

} // namespace zerna
