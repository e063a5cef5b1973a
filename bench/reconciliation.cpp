// The check of a fiscal year with a million vouchers, against SQL that adds them up by month, compares that
// with the stored values and looks for each voucher in the batches.

#include "comparison.h"
#include "importmandant.h"

#include "reconciliation/kostabstimm.h"

namespace {

Side Ours() {
    Gebucht().Kreis().SetUsed();
    return {[] {
        Check(KostAbstimm(Gebucht().Kreis(), false).DoWJs(true, KostAbstimm::AlleJahre).Ok(),
              "a check that finds nothing");
    }};
}

std::string Monatswerte() {
    std::string monate;
    for (int monat = 1; monat <= 12; ++monat)
        monate += " WHEN " + std::to_string(monat) + " THEN sum(m_dWerte_" + std::to_string(monat - 1) + ")";
    return "CASE monat" + monate + " END";
}

Side ByHand() {
    const auto hand = std::make_shared<Hand>(Gebucht().File());
    const std::vector<sqlite3_stmt*> fragen{
        hand->Prepare(
            ("SELECT count(*) FROM (SELECT summe, " + Monatswerte() +
             " AS wert FROM (SELECT m_TopfIDWJ, m_KostenStelle, m_KostenArt, "
             "CAST(substr(m_Buchungsdatum, 6, 2) AS INTEGER) AS monat, sum(m_Betrag) AS summe FROM KostBeleg "
             "WHERE m_Aktualisiert BETWEEN 1 AND 99 GROUP BY 1, 2, 3, 4) LEFT JOIN KostWerteKSt ON "
             "m_ulTopfWj "
             "= m_TopfIDWJ AND m_ulKSt = m_KostenStelle LEFT JOIN KostWerteKSt_m_setZeileWert ON owner = id "
             "AND m_ulZeile = m_KostenArt AND m_wArt < 2 GROUP BY m_TopfIDWJ, m_KostenStelle, m_KostenArt, "
             "monat) WHERE wert IS NULL OR abs(summe - wert) >= 0.001")
                .c_str()),
        hand->Prepare("SELECT count(*) FROM KostBeleg WHERE NOT EXISTS (SELECT 1 FROM "
                      "KostBuchungsStapel_m_setKostBelege WHERE member = KostBeleg.id)")};
    return {[hand, fragen] {
        for (sqlite3_stmt* const frage : fragen) {
            Check(sqlite3_step(frage) == SQLITE_ROW && sqlite3_column_int(frage, 0) == 0,
                  "SQL that finds nothing");
            sqlite3_reset(frage);
        }
    }};
}

const Comparison jahr("a year with a million vouchers checked, against SQL", 2, Ours, ByHand);

} // namespace
