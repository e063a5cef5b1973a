// What users wrote about values: which cells of a report carry a mark, and the way from a mark to its text. A
// comment belongs to a cost centre, a row, a month or year, and to actual values or one plan.
#include "fwcore/periode.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "reportdefs/flexreport.h"

#include <algorithm>
#include <tuple>

bool TKostFlexReportDescr::IsKommentierbar(const TKostSpaltenSchema::sSpalte& spalte) const {
    return spalte.art == ArtWert && spalte.op[0].zeitraum <= ZeitJahr &&
           (m_calc.EqualsIPS(spalte, Wertart::Ist) || m_calc.EqualsIPS(spalte, Wertart::Plan));
}

bool TKostFlexReportDescr::IsWithComment(std::int32_t wertspalte) const {
    if (wertspalte < 0 || wertspalte >= AnzahlWertspalten()) return false;
    const auto& spalte = m_spalten[static_cast<std::size_t>(wertspalte)].bereit.spalte;
    return IsKommentierbar(spalte) && m_calc.EqualsIPS(spalte, Wertart::Ist);
}

const KommentarKoAPeriode* TKostFlexReportDescr::FindeKommentar(const Zeile& zeile,
                                                                const Wertspalte& wertspalte) {
    const TKostSpaltenSchema::sSpalte& spalte = wertspalte.bereit.spalte;
    const TKostSpaltenCalc::Frage& frage = wertspalte.bereit.frage[0];
    if (!IsKommentierbar(spalte) || !frage.erlaubt) return nullptr;
    const auto [eintrag, neu] = m_kommentare.try_emplace(zeile.kst);
    if (neu) {
        for (const Ref<TKostWJ>& wj : m_kreis.AlleWJ()) {
            std::vector<KommentarKoAPeriode> jahr;
            (void)TKostKommentare(m_kreis, zeile.kst, wj.Get())
                .GetAllKommentare(jahr, -1, false, false, true);
            eintrag->second.insert(eintrag->second.end(), jahr.begin(), jahr.end());
        }
    }
    constexpr std::int32_t istwerte = -1;
    const std::int32_t gesucht = m_calc.EqualsIPS(spalte, Wertart::Ist) ? istwerte : frage.alternative;
    const PtDate monat = Spaltenmonat(spalte).Monat();
    const auto gefunden = std::ranges::find_if(eintrag->second, [&](const KommentarKoAPeriode& kommentar) {
        return kommentar.koa == wertspalte.ZeileFuer(zeile) && kommentar.simulation == gesucht &&
               kommentar.datum.Monat() == monat;
    });
    return gefunden == eintrag->second.end() ? nullptr : &*gefunden;
}

PtString TKostFlexReportDescr::Notiz(const Zeile& zeile, const Wertspalte& wertspalte) {
    PtString text;
    if (const KommentarKoAPeriode* const stelle = FindeKommentar(zeile, wertspalte))
        (void)TKostKommentare(m_kreis, zeile.kst, wertspalte.bereit.frage[0].wj.Get())
            .GetKommentar(text, stelle->koa, stelle->periode, stelle->simulation);
    return text;
}

// Comments on plans are marked in print only.
void TKostFlexReportDescr::MarkiereKommentare(Zeile& zeile) {
    auto zelle = zeile.Zellen().begin();
    for (const Wertspalte& spalte : m_spalten) {
        const bool gezeigt =
            m_druck == vxPrintMod::Print || m_calc.EqualsIPS(spalte.bereit.spalte, Wertart::Ist);
        (zelle++)->kommentar = gezeigt && FindeKommentar(zeile, spalte);
    }
}

void TKostFlexReportDescr::KommentareGeaendert(std::uint32_t kst) {
    m_kommentare.erase(kst);
    if (!m_mitKommentaren) return;
    for (const Ref<Zeile>& zeile : m_zeilen)
        if (zeile->kst == kst) MarkiereKommentare(*zeile);
}

std::vector<TKostFlexReportDescr::Zellkommentar> TKostFlexReportDescr::GetReportCommentList() {
    std::vector<Zellkommentar> kommentare;
    for (const Ref<Zeile>& zeile : Zeilen())
        for (std::size_t i = 0; i < m_spalten.size(); ++i)
            if (const auto* const stelle =
                    zeile->Zellen()[i].kommentar ? FindeKommentar(*zeile, m_spalten[i]) : nullptr)
                kommentare.push_back({zeile->kst, *stelle});
    std::ranges::sort(kommentare, {}, [](const Zellkommentar& kommentar) {
        const KommentarKoAPeriode& stelle = kommentar.stelle;
        return std::tuple(kommentar.kst, stelle.koa, stelle.datum, stelle.simulation);
    });
    // Several columns may show the same value.
    const auto doppelte = std::ranges::unique(kommentare);
    kommentare.erase(doppelte.begin(), doppelte.end());
    return kommentare;
}
