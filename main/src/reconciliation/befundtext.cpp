/*
 * Puts together the German phrases that findings and log lines are made of. The texts for places
 * nest: Jahrestext names unit and year, Stapeltext and Saldentext begin with it, and the longer
 * Saldentext adds row and period to the shorter one. In the same way Ganzertext continues
 * Belegtext. Nothing here keeps state or changes a record.
 */
#include "befundtext.h"

#include "fwcore/periode.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

using namespace reconciliation;

PtString reconciliation::Jahrestext(const TKostWJ& wj) {
    return wj.GetKreis()->GetBez(-1) + " / " + wj.GetBeginn().m_sJahr;
}

PtString reconciliation::Stapeltext(const TKostWJ& wj, const PtString& stapel) {
    return Jahrestext(wj) + " / Buchungsstapel: " + stapel;
}

PtString reconciliation::Saldentext(const TKostWJ& wj, std::uint32_t kst) {
    return Jahrestext(wj) + " / Monatssalden der Kostenstelle " + kst;
}

PtString reconciliation::Saldentext(const TKostWJ& wj, std::uint32_t kst, std::uint32_t zeile,
                                    std::int32_t monat) {
    // Months count from 0 here and periods from 1: in a year that begins in January, monat 2 is
    // period 3, March.
    const TPeriode periode(monat + 1, wj.GetBeginn(), wj.GetEnde());
    return Saldentext(wj, kst) + " / Zeile: " + zeile + " / Periode: " + periode.Nummer() + " (" +
           Monatstext(periode.Datum()) + ") ";
}

PtString reconciliation::Belegtext(const KostBeleg& beleg) {
    return beleg.m_BelegNr.Trim() + " (Text: " + beleg.m_BuchungsText +
           ", Betrag: " + Betragstext(beleg.m_Betrag);
}

PtString reconciliation::Ganzertext(const KostBeleg& beleg) {
    return Belegtext(beleg) + ", Buchungsdatum: " + Monatstext(beleg.m_Buchungsdatum) +
           ", Kostenstelle: " + beleg.m_KostenStelle + ", Kostenart: " + beleg.m_KostenArt;
}

PtString reconciliation::Monatstext(const PtDate& datum) {
    return StrmFmt(datum, 9).Text();
}

PtString reconciliation::Buchungsdatum(const PtDate& datum) {
    return "Das Buchungsdatum " + StrmFmt(datum, 7).Text();
}

PtString reconciliation::Betragstext(double betrag) {
    return StrmFmt(betrag, NumberForm::Screen, 2).Text();
}

PtString reconciliation::Pruefungstext(const char* was, const TKostWJ& wj) {
    // Two C strings can't be added, so one of them has to be a PtString.
    return was + PtString(" in Wirtschaftsjahr ") + wj.GetBeginn().m_sJahr + " werden geprüft";
}

} // namespace zerna
