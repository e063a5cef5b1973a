// The check of a fiscal year with a million vouchers, against SQL that adds them up by month, compares that
// with the stored values and looks for each voucher in the batches.

#include "comparison.h"
#include "importmandant.h"

#include "reconciliation/kostabstimm.h"

namespace {

// Checks the whole client for differences in two ways, and both must find none. Our side calls
// SetUsed once during setup and runs KostAbstimm each time; the other steps two prepared queries
// that count the deviations.
Side Ours() {
    Gebucht().Kreis().SetUsed();
    return {[] {
        Check(KostAbstimm(Gebucht().Kreis(), false).DoWJs(true, KostAbstimm::AlleJahre).Ok(),
              "a check that finds nothing");
    }};
}

Side ByHand() {
    const auto hand = std::make_shared<Hand>(Gebucht().File());
    std::string werte;
    // Months count from 1 and columns from 0: WHEN 3 THEN m_dWerte_2.
    for (int monat = 1; monat <= 12; ++monat)
        werte += " WHEN " + std::to_string(monat) + " THEN m_dWerte_" + std::to_string(monat - 1);
    // The month is cut from the date, so '2024-03-05' gives 3. total() yields 0 where no stored
    // value matches, while sum() would yield NULL and the comparison would drop that group. The
    // tolerance absorbs rounding in the sums.
    const std::string summen =
        "SELECT count(*) FROM (SELECT m_TopfIDWJ, m_KostenStelle, m_KostenArt, "
        "CAST(substr(m_Buchungsdatum, 6, 2) AS INTEGER) AS monat, sum(m_Betrag) AS summe FROM KostBeleg "
        "NOT INDEXED GROUP BY 1, 2, 3, 4) WHERE abs(summe - (SELECT total(CASE monat" +
        werte +
        " END) FROM KostWerteKSt JOIN KostWerteKSt_m_setZeileWert ON owner = id WHERE m_ulTopfWj = "
        "m_TopfIDWJ AND m_ulKSt = m_KostenStelle AND m_ulZeile = m_KostenArt AND m_wArt < 2)) >= 0.001";
    const std::vector<sqlite3_stmt*> fragen{
        hand->Prepare(summen.c_str()),
        hand->Prepare("SELECT count(*) FROM KostBeleg WHERE NOT EXISTS (SELECT 1 FROM "
                      "KostBuchungsStapel_m_setKostBelege WHERE member = KostBeleg.id)")};
    return {[hand, fragen] {
        for (sqlite3_stmt* const frage : fragen) {
            // A count always returns one row, so success means a row that holds 0.
            Check(sqlite3_step(frage) == SQLITE_ROW && sqlite3_column_int(frage, 0) == 0,
                  "SQL that finds nothing");
            sqlite3_reset(frage);
        }
    }};
}

const Comparison jahr("a year with a million vouchers checked, against SQL", 2, Ours, ByHand);

} // namespace
