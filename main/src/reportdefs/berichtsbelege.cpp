/*
 * Finds the vouchers behind one value of a report and hands them over with their period, a balance
 * and the plan value to compare with. GetBelege first asks ZeigtBelegsumme whether the column can
 * be a sum of vouchers at all, then has PruefeBelegsumme compute the cell again from its lines,
 * and fetches vouchers only if both agree. It returns their count, -1 if the cell can't have
 * vouchers or has no valid period, or the status of the step that failed.
 */
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/flexreport.h"
#include "rows/kostzeile.h"
#include "values/belegliste.h"

inline namespace zerna {

// Vouchers add up to actual amounts and quantities of a time.
bool TKostFlexReportDescr::ZeigtBelegsumme(const TKostSpaltenSchema::sSpalte& spalte) const {
    // Only the first operand is looked at. A column for a single month passes without being of the
    // actual kind if EqualsIPS finds it equal to that.
    const TKostSpaltenSchema::Operand& op = spalte.op[0];
    const bool ist =
        op.Grundart() == Wertart::Ist || (op.zeitraum == ZeitMonat && m_calc.EqualsIPS(spalte, Wertart::Ist));
    return spalte.art == ArtWert && ist && (op.betrag == BetragGesamt || op.betrag == BetragMenge) &&
           op.zeitraum != ZeitMittelwert && !(op.zeitraum == ZeitGesamt && m_kreis.GetProject()->IsCompact());
}

// A key figure may make something else of its cost types than their sum, which only the figures tell: it
// takes the fixed costs, for instance, or quantities that were entered without vouchers.
Status TKostFlexReportDescr::PruefeBelegsumme(const Zelladresse& wo,
                                              const TKostSpaltenCalc::Frage& frage) const {
    std::vector<std::uint32_t> zeilen;
    if (const Status followed = m_kreis.GetBelegzeilen(wo.zeile, zeilen); !followed.Ok()) return followed;
    // The cell is compared with the sum of its lines: 100 passes with lines of 60 and 40, but not
    // with 60 and 30. Signs are dropped, so -100 passes as well.
    double zelle = 0, summe = 0;
    Status computed = m_calc.CalcBasicVal(zelle, wo.zeile, wo.kst, frage);
    for (const std::uint32_t nummer : zeilen) {
        Ref<TKostZeile> zeile;
        (void)m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
        // Only cost types have vouchers that are quantities.
        if (frage.betrag == BetragMenge && !(zeile && zeile->IsKostenart())) continue;
        double wert = 0;
        computed |= m_calc.CalcBasicVal(wert, nummer, wo.kst, frage);
        summe += wert;
    }
    // This also stands for a value that could not be computed, since such a cell can't be
    // compared.
    constexpr std::int32_t keineSumme = -2;
    const bool isSumme = IsGleich(std::abs(Gerundet(zelle)), std::abs(Gerundet(summe)));
    return computed.Ok() && isSumme ? Status() : Status(keineSumme);
}

std::int32_t TKostFlexReportDescr::GetBelege(const Zeile& zeile, std::int32_t wertspalte,
                                             TKostBelegContainer& belege, double konto) {
    // The range is checked before the column number is cast to an unsigned index.
    if (!HatBelege() || !zeile.HatAdresse() || wertspalte < 0 || wertspalte >= AnzahlWertspalten()) return -1;
    const Zelladresse wo = AdresseOf(zeile, static_cast<std::size_t>(wertspalte));
    if (!wo.spalte || !ZeigtBelegsumme(wo.spalte->spalte)) return -1;
    const TKostSpaltenCalc::Reihe& reihe = ReiheOf(wo.zeile);
    TKostSpaltenSchema::sSpalte spalte; // in full and in home currency, whatever the report shows
    TKostSpaltenSchema::Operand& op = spalte.op[0];
    op = wo.spalte->spalte.op[0];
    op.alternative = TKostSpaltenSchema::Operand::EigeneAlternative;
    // A statistical line is asked for quantities whatever its column shows. This also decides the
    // kind of vouchers in frage.art below.
    if (reihe.statistik) op.betrag = BetragMenge;
    spalte.nachkomma = 2;
    // Each call changes op, which is part of spalte. The period is computed from op further down,
    // so that has to happen while it still says Ist, before the call for Plan.
    const auto bereite = [&](std::int32_t wertart) {
        op.wertart = wertart;
        Spalte bereit = m_calc.Bereite(spalte, wo.Alternative());
        // Undoes the scaling of the column, so that amounts compare with those of the vouchers.
        bereit.frage[0].faktor = 1;
        return bereit;
    };
    const Spalte ist = bereite(Wertart::Ist);
    if (const Status summe = PruefeBelegsumme(wo, ist.frage[0]); !summe.Ok()) return summe;

    Belegfrage frage;
    if (!m_calc.CalcAuswZeitraum(op, frage.von, frage.bis, true).Ok()) return -1;
    frage.art = op.betrag == BetragMenge ? Belegfrage::NurMengen : Belegfrage::OhneMengen;
    frage.konto = konto;
    frage.berichtVon = ist.frage[0].von;
    frage.berichtBis = ist.frage[0].bis;
    if (const Status found = m_kreis.GetAllBelege(wo.kst, wo.zeile, frage, belege); !found.Ok()) return found;
    belege.von = frage.von;
    belege.bis = frage.bis;
    belege.bezugswert = m_calc.CalcSpalte(bereite(Wertart::Plan), reihe, wo.kst).wert;
    belege.RechneSaldo();
    // Without a single account the balance is the computed value of the cell. It is set after
    // RechneSaldo so that it is the one that remains.
    if (konto == -1) belege.saldo = m_calc.CalcSpalte(ist, reihe, wo.kst).wert;
    if (!m_kreis.GetProject()->IsCompact()) belege.SortBelege(true, TKostBelegContainer::Betrag, true);
    // If something could not be read on the way, the list is emptied, and the caller gets the
    // error instead of a partial list.
    if (IsGelesen()) return belege.GetCount();
    belege.GetList().clear();
    return m_lesefehler;
}

} // namespace zerna
