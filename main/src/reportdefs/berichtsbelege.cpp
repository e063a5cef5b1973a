#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/flexreport.h"
#include "rows/kostzeile.h"
#include "values/belegliste.h"

namespace {

// Vouchers add up to actual amounts and quantities of a time.
bool IstSumme(const TKostSpaltenSchema::sSpalte& spalte, bool kompakt) {
    const TKostSpaltenSchema::Operand& op = spalte.op[0];
    const bool ist = op.Grundart() == Wertart::Ist ||
                     (op.Grundart() == Wertart::Fortschreibung && op.zeitraum == ZeitMonat);
    return spalte.art == ArtWert && ist && (op.betrag == BetragGesamt || op.betrag == BetragMenge) &&
           op.zeitraum != ZeitMittelwert && !(op.zeitraum == ZeitGesamt && kompakt);
}

} // namespace

std::int32_t TKostFlexReportDescr::GetBelege(const Zeile& zeile, std::int32_t wertspalte,
                                             TKostBelegContainer& belege, double konto) {
    if (!HatBelege() || !zeile.HatAdresse() || wertspalte < 0 || wertspalte >= AnzahlWertspalten()) return -1;
    const Zelladresse wo = AdresseOf(zeile, static_cast<std::size_t>(wertspalte));
    const bool kompakt = m_kreis.GetProject()->IsCompact();
    if (!wo.spalte || !IstSumme(wo.spalte->spalte, kompakt)) return -1;
    TKostSpaltenSchema::sSpalte spalte; // in full, also where the report shows thousands
    spalte.op[0] = wo.spalte->spalte.op[0];
    spalte.op[0].alternative = TKostSpaltenSchema::Operand::EigeneAlternative;
    spalte.nachkomma = 2;
    Ref<TKostZeile> reihe;
    (void)m_kreis.GetZeile(reihe.Out(), static_cast<std::int32_t>(wo.zeile));
    const bool mengen = spalte.op[0].betrag == BetragMenge || (reihe && reihe->IsStatistik());

    Belegfrage frage;
    frage.art = mengen ? Belegfrage::NurMengen : Belegfrage::OhneMengen;
    frage.konto = konto;
    (void)m_calc.CalcAuswZeitraum(spalte.op[0], frage.von, frage.bis, true);
    if (const Status found = m_kreis.GetAllBelege(wo.kst, wo.zeile, frage, belege); !found.Ok()) return found;
    belege.von = frage.von;
    belege.bis = frage.bis;

    const auto wert = [&](std::int32_t wertart) {
        spalte.op[0].wertart = wertart;
        return m_calc.CalcSpalte(spalte, wo.Alternative(), wo.zeile, wo.kst).wert;
    };
    belege.bezugswert = wert(Wertart::Plan);
    belege.RechneSaldo();
    if (konto == -1) belege.saldo = wert(Wertart::Ist);
    if (!kompakt) belege.SortBelege(true, TKostBelegContainer::Betrag, true);
    if (IsGelesen()) return belege.GetCount();
    belege.GetList().clear();
    return m_lesefehler;
}
