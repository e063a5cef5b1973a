/*
 * Turns the column definitions of a report into cells, each a value with a kind that says how to
 * read it. CalcDateMinMaxAw fixes the range of months, and Bereite resolves the operands of a
 * column into Frage objects that carry a copy of that range, so the range has to be set first.
 * BereiteZeile gathers what is needed of a row. CalcSpalte then computes the cell through Rechne
 * and CalcBasicVal and leaves sign, unit and rounding to Gezeigt. Const methods rewrite the last
 * answer in m_letzte, so one object serves one thread at a time.
 */
#include "reportdefs/spaltencalc.h"

#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostzeile.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Spalte = TKostSpaltenCalc::Spalte;
using Frage = TKostSpaltenCalc::Frage;
using sSpalte = TKostSpaltenSchema::sSpalte;

constexpr std::int32_t monateJeQuartal = 3;

// Rounds up, so that a short last quarter counts: 12 periods give 14 / 3 = 4 quarters, 7 periods
// give 9 / 3 = 3, the third with a single month.
std::int32_t Quartale(const TKostWJ& wj) {
    return (wj.GetAnzahlPerioden() + monateJeQuartal - 1) / monateJeQuartal;
}

PeriodeWert SichtOf(std::uint16_t zeitraum) {
    // Indexed by the number of the period constant, so the table has to keep the order of those
    // constants. A number past its end is read as a month.
    constexpr PeriodeWert sichten[] = {PeriodeWert::Monat,  PeriodeWert::Jahr,    PeriodeWert::Jahr,
                                       PeriodeWert::Gesamt, PeriodeWert::Quartal, PeriodeWert::Mittel,
                                       PeriodeWert::Rest};
    return zeitraum < std::size(sichten) ? sichten[zeitraum] : PeriodeWert::Monat;
}

// A value of a month, or of another period that it stands for.
double Lies(const TKostElementWerte::Block& werte, std::uint16_t betrag, std::int32_t monat) {
    // The month is not checked here; CalcBasicVal and CalcAnteil turn away an index from Monate up
    // before they call. An amount that is neither a single part nor a quantity falls to the
    // default, fixed plus variable.
    const auto lies = [&](std::size_t element) { return werte[element][static_cast<std::size_t>(monat)]; };
    switch (betrag) {
    case BetragFix:
        return lies(TKostElementWerte::ZeileFix);
    case BetragVariabel:
        return lies(TKostElementWerte::ZeileVariabel);
    case BetragMenge:
        return lies(TKostElementWerte::ZeileMenge);
    default:
        return lies(TKostElementWerte::ZeileFix) + lies(TKostElementWerte::ZeileVariabel);
    }
}

PtDate Monatsersten(const PtDate& datum, std::int32_t spaeter) {
    return (TMonatJahr(datum) += spaeter).Datum(1);
}

} // namespace

// The columns of one report can draw on several fiscal years, so the log is opened in the content
// of each year and EndFunctionLog has to close it there again.
void TKostSpaltenCalc::BeginFunctionLog(const PtString& kennung) const {
    for (const Ref<TKostWJ>& wj : m_kreis.AlleWJ()) wj->GetWerteContent()->BeginFunctionLog(kennung);
}
void TKostSpaltenCalc::EndFunctionLog() const {
    for (const Ref<TKostWJ>& wj : m_kreis.AlleWJ()) wj->GetWerteContent()->EndFunctionLog();
}

// --- time

Ref<TKostWJ> TKostSpaltenCalc::WjAt(const PtDate& datum) const {
    // The status is dropped on purpose: callers test the reference, which is empty where no fiscal
    // year covers the date.
    Ref<TKostWJ> wj;
    (void)m_kreis.GetKostWJAt(datum, wj.Out());
    return wj;
}

PtDate TKostSpaltenCalc::Prognosedatum() const {
    PtDate datum(0);
    (void)m_kreis.GetProject()->GetPrognoseDatum(datum);
    return datum;
}

// Resolves an operand to its month. The start is the evaluation month, or the first or last month
// of its fiscal year, and the offset is added in months. On failure the result stays the zero date
// it is given first.
Status TKostSpaltenCalc::GetDateAW(PtDate& out, const Operand& op) const {
    out = PtDate(0);
    if (op.zeitraum == ZeitQuartal) return QuartalsEnde(out, op);
    PtDate monat = m_datum;
    if (op.monat != MonatAuswertung) {
        const Ref<TKostWJ> wj = WjAt(m_datum);
        if (!wj) return Status::Failed;
        monat = op.monat == MonatErster ? wj->GetBeginn() : wj->GetEnde();
    }
    out = TMonatJahr::Verschoben(monat, op.offset);
    // Twelve-month steps miss when a fiscal year is short, so whole years are counted by year
    // number instead. An offset of -Monate asks for the year numbered one lower; if the shifted
    // month is not in it, the end of that year is taken.
    if (op.zeitraum == ZeitJahr && op.offset % TKostElementWerte::Monate == 0) {
        const Ref<TKostWJ> wj = JahrImAbstand(op.offset / TKostElementWerte::Monate);
        if (wj && !wj->IsInWJ(out)) out = wj->GetEnde();
    }
    return Status::Done;
}

// The year before is the fiscal year before, also where one of them is short.
Ref<TKostWJ> TKostSpaltenCalc::JahrImAbstand(std::int32_t jahre) const {
    const Ref<TKostWJ> dieses = WjAt(m_datum);
    Ref<TKostWJ> anderes;
    // Relies on neighbouring fiscal years having consecutive numbers. The result is empty if
    // either year is not found.
    if (dieses) (void)m_kreis.GetWJviaID(dieses->GetNummer() + jahre, anderes.Out());
    return anderes;
}

// A quarter of the fiscal year ends with its third month; the last one ends with the year.
Status TKostSpaltenCalc::QuartalsEnde(PtDate& out, const Operand& op) const {
    Ref<TKostWJ> wj = WjAt(m_datum);
    if (!wj) return Status::Failed;
    // Quarters count from 0 within wj. The offset starts at the first quarter, at that of the
    // evaluation month or at the last one, depending on op.monat.
    std::int32_t quartal = op.offset;
    if (op.monat == MonatAuswertung) quartal += wj->PeriodeOf(m_datum).Index() / monateJeQuartal;
    if (op.monat == MonatLetzter) quartal += Quartale(*wj) - 1;
    // Walks from year to year until the quarter lies within one, as years may differ in length.
    // Forwards the quarters of the year being left are taken off, backwards those of the year just
    // entered are added. With four quarters, 5 becomes 1 in the next year; -1 becomes 2 in a
    // previous year of 7 periods.
    while (quartal < 0 || quartal >= Quartale(*wj)) {
        const bool zurueck = quartal < 0;
        if (!zurueck) quartal -= Quartale(*wj);
        const Ref<TKostWJ> bisher = wj;
        const Status found =
            zurueck ? m_kreis.GetPrevWJ(bisher.Get(), wj.Out()) : m_kreis.GetNextWJ(bisher.Get(), wj.Out());
        if (!found.Ok()) return Status::Failed;
        if (zurueck) quartal += Quartale(*wj);
    }
    // The third month lies two after the first: quarter 1 of a year that begins in January is 0 +
    // 3 + 2 months later, June. In a year of 7 periods quarter 2 would end past the year, so the
    // end of the year is used.
    const PtDate ende = TMonatJahr::Verschoben(wj->GetBeginn(), quartal * monateJeQuartal + 2);
    out = std::min(ende.Monat(), wj->GetEnde().Monat()) == ende.Monat() ? ende : wj->GetEnde();
    return Status::Done;
}

// Gives the first and last date of the operand's period. Except for a single month, a fiscal year
// has to exist at the date found, even for ZeitGesamt, whose start is the zero date and so leaves
// the past open.
Status TKostSpaltenCalc::CalcAuswZeitraum(const Operand& op, PtDate& von, PtDate& bis, bool rest) const {
    PtDate datum(0);
    const Status found = GetDateAW(datum, op);
    von = bis = datum;
    if (op.zeitraum == ZeitMonat) return found;
    const Ref<TKostWJ> wj = WjAt(datum);
    if (!wj) return Status::Failed;
    switch (op.zeitraum) {
    case ZeitGesamt:
        von = PtDate(0);
        return Status::Done;
    case ZeitQuartal:
        // The date is already the end of the quarter, so going back by its place in the quarter
        // finds the start: period index 5 goes back 5 % 3 = 2 months, index 6 at the end of a
        // short year none.
        von = Monatsersten(datum, -(wj->PeriodeOf(datum).Index() % monateJeQuartal));
        return Status::Done;
    case ZeitRestjahr:
        // After the last month nothing is left of the year. Otherwise rest chooses the side: the
        // months after the date up to the end of the year, or those from its beginning up to the
        // date.
        if (datum.SameMonth(wj->GetEnde())) return Status::Failed;
        von = rest ? Monatsersten(datum, 1) : wj->GetBeginn();
        if (rest) bis = wj->GetEnde();
        return Status::Done;
    case ZeitJahr:
        bis = wj->GetEnde();
        break;
    default:
        break;
    }
    von = wj->GetBeginn();
    return Status::Done;
}

PtDate TKostSpaltenCalc::GetSpaltenmonat(const Operand& op) const {
    PtDate datum(0);
    if (!GetDateAW(datum, op).Ok()) return datum;
    if (op.zeitraum != ZeitLaufendesJahr && op.zeitraum != ZeitJahr)
        return {datum.m_sJahr, datum.m_bMonat, 1};
    const Ref<TKostWJ> wj = WjAt(datum);
    // Month 13 marks a column of a year, so it cannot be mistaken for one of the calendar months
    // and sorts behind them.
    return wj ? PtDate(wj->GetEnde().m_sJahr, 13, 1) : PtDate(0);
}

// Starts from the evaluation month and widens the range by the date of the first operand of each
// column; a column without a date is passed over. The range is also kept in m_von and m_bis for
// Bereite. True means that it reaches beyond the evaluation month.
bool TKostSpaltenCalc::CalcDateMinMaxAw(const std::vector<sSpalte>& spalten, PtDate& von, PtDate& bis) {
    m_von = m_bis = m_datum;
    for (const sSpalte& spalte : spalten) {
        PtDate datum(0);
        if (!GetDateAW(datum, spalte.op[0]).Ok()) continue;
        m_von = std::min(m_von, datum);
        m_bis = std::max(m_bis, datum);
    }
    von = m_von = m_von.Monat();
    bis = m_bis = m_bis.Monat();
    return von != m_datum.Monat() || bis != m_datum.Monat();
}

// --- what is asked

Frage TKostSpaltenCalc::Bereite(const Operand& op, const PtDate& datum, std::int32_t alternative,
                                const PtDate& ab) const {
    Frage frage;
    frage.faktor = m_kurs;
    frage.vormonate = m_vormonate;
    frage.von = m_von;
    frage.bis = m_bis;
    frage.wertart = op.wertart;
    frage.betrag = op.betrag;
    frage.alternative = alternative == Operand::EigeneAlternative ? m_kreis.GetSimulation() : alternative;
    // Actual values need no permission; the others depend on whether their alternative is visible.
    // CalcBasicVal fails where this is false.
    frage.erlaubt = op.wertart == Wertart::Ist || m_kreis.IsSimulationSichtbar(frage.alternative);
    frage.wj = WjAt(datum);
    if (!frage.wj) return frage;
    frage.werte = frage.wj->GetWerteContent();
    const std::int32_t monat = frage.wj->PeriodeOf(datum).Index();
    frage.sicht = SichtOf(op.zeitraum);
    // The index has to fit the view chosen above: the last period for a year, a quarter number for
    // a quarter, the following month for the rest of the year. Period index 7 is thus asked as
    // quarter 2 or as rest from 8.
    frage.monat = op.zeitraum == ZeitJahr       ? frage.wj->GetAnzahlPerioden() - 1
                  : op.zeitraum == ZeitQuartal  ? monat / monateJeQuartal
                  : op.zeitraum == ZeitRestjahr ? monat + 1
                                                : monat;
    // With a start of its own the accumulation counts from ab, and versatz keeps where ab lies in
    // the year: index 8 with ab three months earlier gives month 3 and offset 5.
    if (!ab.IsEmpty() && (op.zeitraum == ZeitLaufendesJahr || op.zeitraum == ZeitMittelwert)) {
        frage.monat = TMonatJahr(datum) - TMonatJahr(ab);
        frage.versatz = monat - frage.monat;
    }

    // Rolling kinds lie in the year of the forecast date, whichever year the month is in.
    const PtDate prognose = Prognosedatum();
    // 0 is the month right after the forecast date, -1 the forecast month itself. The coming
    // months thus fill 0 to Monate - 1; for the past ones Monate is added, which puts the forecast
    // month in the last place.
    const std::int32_t dahinter = TMonatJahr(datum) - TMonatJahr(prognose) - 1;
    if (frage.wertart & Wertart::NaechsteMonate) {
        // Outside the rolling window the question falls back to an ordinary kind, actual up to the
        // forecast month and plan beyond the window, and keeps the year and index found above.
        if (dahinter < 0 || dahinter >= TKostElementWerte::Monate) {
            frage.wertart = dahinter < 0 ? Wertart::Ist : Wertart::Plan;
            return frage;
        }
        frage.monat = dahinter;
    } else if (frage.wertart & Wertart::LetzteMonate) {
        const std::int32_t index = dahinter + TKostElementWerte::Monate;
        if (index < 0 || index >= TKostElementWerte::Monate) {
            frage.wertart &= ~Wertart::LetzteMonate;
            return frage;
        }
        frage.monat = index;
    } else {
        return frage;
    }
    frage.wj = WjAt(prognose);
    frage.werte = frage.wj ? frage.wj->GetWerteContent() : nullptr;
    return frage;
}

Spalte TKostSpaltenCalc::Bereite(const sSpalte& spalte, std::int32_t alternative) const {
    Spalte bereit{spalte, {}, {}};
    // Takes the operand by value, as the caller goes on changing its copy. The alternative of the
    // report applies only where the operand names none of its own.
    const auto frage = [&](Operand op) {
        PtDate von(0), bis(0);
        if (!CalcAuswZeitraum(op, von, bis, false).Ok()) return Frage();
        return Bereite(op, bis, op.alternative == Operand::EigeneAlternative ? alternative : op.alternative);
    };
    // One operand serves twice here, first as actual and then as plan, so both questions cover the
    // same period.
    if (spalte.art == ArtIstAbweichung) {
        Operand op = spalte.op[0];
        op.wertart = Wertart::Ist;
        bereit.frage[0] = frage(op);
        op.wertart = Wertart::Plan;
        bereit.plan = frage(op);
        return bereit;
    }
    bereit.frage[0] = frage(spalte.op[0]);
    if (HatZweiOperanden(spalte.art)) bereit.frage[1] = frage(spalte.op[1]);
    return bereit;
}

Status TKostSpaltenCalc::CalcBasicVal(double& wert, std::uint32_t zeile, std::uint32_t kst,
                                      const Frage& frage) const {
    wert = 0;
    if (!frage.erlaubt) return Status::Failed;
    // No fiscal year or an index beyond the block is not an error: the cell counts as 0.
    if (!frage.werte || frage.monat >= TKostElementWerte::Monate) return Status::Done;
    // Only the last question is remembered, together with its status, so a repeated failure is not
    // asked again either. Every part of the key has to be compared, else a cell would show the
    // value of another row or area.
    if (m_letzte.kst != kst || m_letzte.zeile != zeile || m_letzte.werte != frage.werte ||
        m_letzte.frage != frage) {
        m_letzte = {frage.werte, zeile, kst, frage, {}, {}};
        m_letzte.gefragt = frage.werte->GetErgebnisWerte(m_letzte.ergebnis.Out(), zeile, kst, frage);
    }
    const Status gefragt = m_letzte.gefragt;
    constexpr std::int32_t keineWerte = 1;
    // NichtSummierbar still has its value read below and is passed on with it, while the status
    // for no values becomes a plain 0.
    if (!gefragt.Ok() && gefragt != NichtSummierbar)
        return gefragt == keineWerte ? Status::Done : Status::Failed;
    if (!m_letzte.ergebnis || !m_letzte.ergebnis->HasWerte()) return gefragt;
    wert = Lies(*m_letzte.ergebnis->Werte(), frage.betrag, frage.monat);
    return gefragt;
}

// --- kinds of columns

TKostSpaltenCalc::Reihe TKostSpaltenCalc::BereiteZeile(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    // A row that is not found keeps its number but not the mark of being present, which Vergleich
    // and Rechne test.
    if (!m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok()) return {nummer};
    return {nummer,
            zeile->GetVerglZeileNr(),
            true,
            zeile->IsStatistik(),
            !m_ohneUmkehr && zeile->GetVorzUmkehr(),
            zeile->GetWarnState()};
}

Zellwert TKostSpaltenCalc::IstAbweichung(const Spalte& spalte, std::uint32_t zeile, std::uint32_t kst) const {
    double ist = 0, plan = 0;
    Status computed = CalcBasicVal(ist, zeile, kst, spalte.frage[0]);
    if (computed.Ok()) computed = CalcBasicVal(plan, zeile, kst, spalte.plan);
    if (!computed.Ok()) return {0, Zellwert::NichtBerechenbar};
    if (IsNull(plan)) return {0, IsNull(ist) ? Zellwert::Prozent : Zellwert::NichtBerechenbar};
    // Dividing by the absolute plan keeps the sign of the change: 50 against -100 gives 150 / 100,
    // so +150 percent.
    return {(ist - plan) / std::abs(plan) * 100, Zellwert::Prozent};
}

Zellwert TKostSpaltenCalc::Vergleich(const Spalte& spalte, const Reihe& zeile, std::uint32_t kst) const {
    const std::uint16_t art = spalte.spalte.art;
    const std::uint32_t nummer = art == ArtZeilenProzent ? zeile.vergleich : spalte.spalte.bezugsZeile;
    if (nummer == 0) return {-1, Zellwert::Nichts};
    const Reihe bezug = BereiteZeile(nummer);
    if (!bezug.vorhanden) return {};
    Frage frage = spalte.frage[0];
    // An average over a statistical row divides by its quantity, so the question for the base may
    // differ from that for the value.
    if (art == ArtDurchschnitt && bezug.statistik) frage.betrag = BetragMenge;
    double wert = 0, basis = 0;
    Status computed = CalcBasicVal(wert, zeile.nummer, kst, spalte.frage[0]);
    computed |= CalcBasicVal(basis, nummer, kst, frage);
    double anteil = IsGleich(basis, 0) ? 0 : wert / basis;
    const bool minus = zeile.umkehr && spalte.frage[0].betrag != BetragMenge;
    // Gezeigt leaves these kinds unsigned, so the sign is settled here: it turns when exactly one
    // of the two is shown reversed. 30 over -120 with only the row reversed becomes +0.25.
    if (minus != (bezug.umkehr && frage.betrag != BetragMenge)) anteil = -anteil; // as both are shown
    if (art != ArtDurchschnitt) anteil *= 100;
    return {anteil, !computed.Ok()           ? Zellwert::NichtBerechenbar
                    : IsGleich(basis, 0)     ? Zellwert::Nichts
                    : art == ArtDurchschnitt ? Zellwert::Betrag
                                             : Zellwert::Prozent};
}

Zellwert TKostSpaltenCalc::GesamtProzent(const Spalte& spalte, std::uint32_t zeile, std::uint32_t kst) const {
    if (spalte.spalte.basisBereich == 0) return {-1, Zellwert::NichtBerechenbar};
    double wert = 0, gesamt = 0;
    Status computed = CalcBasicVal(wert, zeile, kst, spalte.frage[0]);
    // The same question for the same row, put to the base area, gives the whole: 25 of 200 are
    // 12.5 percent.
    computed |= CalcBasicVal(gesamt, zeile, spalte.spalte.basisBereich, spalte.frage[0]);
    return {IsGleich(gesamt, 0) ? 0 : wert / gesamt * 100,
            computed.Ok() ? Zellwert::Prozent : Zellwert::NichtBerechenbar};
}

Zellwert TKostSpaltenCalc::Verknuepfung(const Spalte& spalte, std::uint32_t zeile, std::uint32_t kst) const {
    double a = 0, b = 0;
    Status computed = CalcBasicVal(a, zeile, kst, spalte.frage[0]);
    computed |= CalcBasicVal(b, zeile, kst, spalte.frage[1]);
    const auto art = [&](std::int32_t gelungen) {
        return computed.Ok() ? gelungen : std::int32_t{Zellwert::NichtBerechenbar};
    };
    // A percentage of zero has no meaning unless both are zero, which counts as 0 percent.
    // ArtDivision in contrast yields an amount of 0.
    const std::int32_t prozent = IsNull(b) && !IsNull(a) ? Zellwert::NichtBerechenbar : Zellwert::Prozent;
    switch (spalte.spalte.art) {
    case ArtAddition:
        return {a + b, art(Zellwert::Betrag)};
    case ArtSubtraktion:
        return {a - b, art(Zellwert::Betrag)};
    case ArtMultiplikation:
        return {a * b, art(Zellwert::Betrag)};
    case ArtDivision:
        return {IsNull(b) ? 0 : a / b, art(Zellwert::Betrag)};
    case ArtProzent:
        return {IsNull(b) ? 0 : a / b * 100, art(prozent)};
    default:
        return {IsNull(b) ? 0 : (a - b) / std::abs(b) * 100, art(prozent)};
    }
}

Zellwert TKostSpaltenCalc::Abweichung(const Zellwert& wert, const Zellwert& mit, std::uint16_t art,
                                      std::int32_t dezimalen) {
    // Works on two finished cells and rounds again, as the difference of rounded values can carry
    // new binary digits. 110 against 100 gives 10 as a difference and 10 percent otherwise.
    if (wert.art == Zellwert::NichtBerechenbar || mit.art == Zellwert::NichtBerechenbar)
        return {0, Zellwert::NichtBerechenbar};
    const double differenz = wert.wert - mit.wert;
    if (art == ArtSubtraktion) return {ErgebnisGerundetAuf(differenz, dezimalen), Zellwert::Betrag};
    if (IsNull(mit.wert)) return {};
    return {ErgebnisGerundetAuf(differenz / std::abs(mit.wert) * 100, dezimalen), Zellwert::Prozent};
}

Zellwert TKostSpaltenCalc::Basiswert(const Spalte& spalte, std::uint32_t zeile, std::uint32_t kst) const {
    double wert = 0;
    const Status computed = CalcBasicVal(wert, zeile, kst, spalte.frage[0]);
    // A quantity of zero leaves the cell blank; InMengen turns that back into a visible 0 for
    // statistical rows.
    const bool leer = spalte.spalte.op[0].betrag == BetragMenge && IsNull(wert);
    return {wert, leer ? Zellwert::Nichts : computed.Ok() ? Zellwert::Betrag : Zellwert::NichtBerechenbar};
}

Zellwert TKostSpaltenCalc::Rechne(const Spalte& spalte, const Reihe& zeile, std::uint32_t kst) const {
    switch (spalte.spalte.art) {
    case ArtWert:
        return Basiswert(spalte, zeile.nummer, kst);
    case ArtIstAbweichung:
        return IstAbweichung(spalte, zeile.nummer, kst);
    case ArtZeilenProzent:
    case ArtZweiteZeile:
    case ArtDurchschnitt:
        return zeile.vorhanden ? Vergleich(spalte, zeile, kst) : Zellwert();
    case ArtGesamtProzent:
        return GesamtProzent(spalte, zeile.nummer, kst);
    default:
        return Verknuepfung(spalte, zeile.nummer, kst);
    }
}

// With the sign, the unit and the decimals of the column.
double TKostSpaltenCalc::Gezeigt(double wert, const sSpalte& wie, bool umkehr) {
    if (umkehr) {
        const bool menge = wie.op[0].betrag == BetragMenge;
        const bool produkt = wie.art == ArtMultiplikation || wie.art == ArtDivision;
        const bool eineMenge = menge != (wie.op[1].betrag == BetragMenge);
        const bool betrag = wie.art == ArtWert || wie.art == ArtIstAbweichung || wie.art == ArtAddition ||
                            wie.art == ArtSubtraktion || wie.art == ArtAbweichung;
        // A product turns its sign only if one factor is an amount and the other a quantity; with
        // two amounts both signs would cancel out. Percentages are left alone.
        if ((betrag && !menge) || (produkt && eineMenge)) wert = -wert;
    }
    constexpr double zehnHoch[] = {1, 10, 100, 1000};
    // Scaling comes before rounding, so the decimals refer to the unit shown: 1234567 with potenz
    // 3 and one decimal becomes 1234.6. Larger powers are held at 1000.
    if (wie.potenz) wert /= zehnHoch[std::min<std::size_t>(wie.potenz, 3)];
    if (wie.nachkomma == Ungerundet) return wert;
    const std::int32_t dezimalen = std::min<std::int32_t>(wie.nachkomma, 15);
    const bool gespeichert = wie.art == ArtWert && wie.op[0].zeitraum == ZeitMonat;
    return gespeichert ? GerundetAuf(wert, dezimalen) : ErgebnisGerundetAuf(wert, dezimalen);
}

// A row of quantities shows them in every column.
Zellwert TKostSpaltenCalc::InMengen(Spalte spalte, const Reihe& zeile, std::uint32_t kst) const {
    // The column is a copy because it is rewritten. All its operands have to become quantities,
    // else CalcSpalte would call this method again without end.
    const auto stelleUm = [](auto& was) { was.betrag = BetragMenge; };
    for (Frage* const frage : {&spalte.frage[0], &spalte.frage[1], &spalte.plan}) stelleUm(*frage);
    for (Operand& op : spalte.spalte.op) stelleUm(op);
    Zellwert zelle = CalcSpalte(spalte, zeile, kst);
    if (zelle.art == Zellwert::Nichts && IsNull(zelle.wert)) zelle.art = Zellwert::Betrag;
    return zelle;
}

Zellwert TKostSpaltenCalc::CalcSpalte(const Spalte& spalte, const Reihe& zeile, std::uint32_t kst) const {
    const sSpalte& wie = spalte.spalte;
    if (wie.art == ArtLeer) return {};
    // The second operand counts only for kinds that use it; a leftover setting there must not send
    // the row through InMengen.
    const bool inMengen =
        wie.op[0].betrag == BetragMenge && (!HatZweiOperanden(wie.art) || wie.op[1].betrag == BetragMenge);
    if (zeile.statistik && !inMengen) return InMengen(spalte, zeile, kst);
    const Zellwert zelle = Rechne(spalte, zeile, kst);
    return {Gezeigt(zelle.wert, wie, zeile.umkehr), zelle.art};
}

Zellwert TKostSpaltenCalc::CalcAnteil(const Spalte& spalte, const Reihe& zeile,
                                      const TKostElementWerte::Block& werte) const {
    const Frage& frage = spalte.frage[0];
    if (frage.monat >= TKostElementWerte::Monate) return {};
    // Takes values handed in instead of asking for them, so the factor and the view, otherwise
    // part of the question, are applied here to a copy. Zeige has to run before Lies, since
    // frage.monat is an index within that view.
    TKostElementWerte anteil(werte);
    if (frage.faktor != 1) anteil.Skaliere(frage.faktor);
    anteil.Zeige(frage.sicht);
    const bool mengen = zeile.statistik || frage.betrag == BetragMenge;
    const std::uint16_t betrag = mengen ? std::uint16_t{BetragMenge} : frage.betrag;
    // As exact as stored values are, whatever many additions left in a double.
    const double wert = GerundetAuf(Lies(anteil.Werte(), betrag, frage.monat), 6);
    if (IsGleich(wert, 0)) return {};
    // The sign is decided here too, as a statistical row shows quantities while the column may
    // still say amount.
    return {Gezeigt(wert, spalte.spalte, zeile.umkehr && !mengen), Zellwert::Betrag};
}

bool TKostSpaltenCalc::EqualsIPS(const sSpalte& spalte, std::int32_t wertart) const {
    std::int32_t art = spalte.op[0].Grundart();
    // A projection is actual up to the forecast month and plan after it, so its date decides which
    // of the two it equals.
    if (art == Wertart::Fortschreibung) {
        PtDate datum(0);
        (void)GetDateAW(datum, spalte.op[0]);
        art = datum.Monat() > Prognosedatum().Monat() ? Wertart::Plan : Wertart::Ist;
    }
    return art == wertart;
}

} // namespace zerna
