/*
 * Checks one fiscal year in two passes and collects what is wrong as findings, without mending
 * anything. PruefeJahr first has the vouchers and batches read and matched, then runs through the
 * stored values, which arrive sorted by cost centre, row and kind. Wertepruefung gathers the
 * entries of one row in m_reihe and hands it on to Monatsabgleich when the next row begins. Both
 * passes append to the same list of findings, and the months are compared with the postings of the
 * voucher check, so that check has to come first. A failed or stopped read ends the year early.
 */
#include "jahrespruefung.h"

#include "befundtext.h"
#include "fwcore/periode.h"
#include "monatsabgleich.h"
#include "objectdb/ptallset.h"
#include "objectdb/readfailure.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"

inline namespace zerna {

using namespace reconciliation;

namespace {

// Goes through the stored values by cost centre, row and kind, and hands the actual ones on to be compared.
class Wertepruefung {
public:
    Wertepruefung(TKostWJ& wj, const Stammnummern& nummern, Monatsabgleich& monate,
                  std::vector<Befund>& befunde)
        : m_wj(wj)
        , m_nummern(nummern)
        , m_monate(monate)
        , m_befunde(befunde)
        , m_records(wj.GetWerteContent()->Werte().Records(wj.GetRecord()->Base())) {}

    Status Pruefe(bool zahlen);

private:
    Status PruefeStellen();
    void Nimm(const KostZeileWert& wert, bool zahlen);
    void PruefeZahlen(const KostZeileWert& wert);
    void BeendeReihe();
    void BeendeStelle();
    void MeldeOhneKostenart(std::int32_t eintraege);

    // The reference points into m_befunde and holds only until the next finding is added, so the
    // remaining fields have to be set at once.
    Befund& Melde(Befundart art, const PtString& text);
    PtString LetzteAenderung(std::uint32_t zeile, std::uint16_t wertart);
    bool HatBelege(std::uint32_t KostBeleg::*feld, std::uint32_t nummer);

    TKostWJ& m_wj;
    const Stammnummern& m_nummern;
    Monatsabgleich& m_monate;
    std::vector<Befund>& m_befunde;
    PtAllSet<KostWerteKSt> m_records;
    Istreihe m_reihe;                           // that is being read
    std::int32_t m_eintraege = 0;               // of its cost centre
    std::vector<std::uint16_t> m_ohneKostenart; // the kinds of those without a row, which come first
    std::map<std::pair<bool, std::uint32_t>, bool> m_hatBelege; // by what was asked for
};

Status Wertepruefung::Pruefe(bool zahlen) {
    Status read = PruefeStellen();
    read |= m_records.Scan(
        &KostWerteKSt::m_setZeileWert,
        [&](const KostWerteKSt& record, const KostZeileWert& wert) {
            // The numbers ascend, so a new one means that the cost centre before it is complete.
            // At the start m_reihe has cost centre 0 and nothing gathered, so closing that one
            // reports nothing.
            if (record.m_ulKSt != m_reihe.kst) {
                BeendeStelle();
                m_reihe.kst = record.m_ulKSt;
            }
            Nimm(wert, zahlen);
        },
        &KostZeileWert::m_ulZeile, &KostZeileWert::m_wArt, &KostZeileWert::m_dWerte);
    // No change of number follows the last cost centre. Without this call its last row would be
    // neither compared nor reported.
    BeendeStelle();
    return read;
}

// Also those that have no values left. Cost centre 0 holds the rows of the liquidity preview.
Status Wertepruefung::PruefeStellen() {
    std::vector<std::uint32_t> fehlende;
    const auto pruefe = [&](const KostWerteKSt& record) {
        if (record.m_ulKSt && !m_nummern.Stelle(record.m_ulKSt)) fehlende.push_back(record.m_ulKSt);
    };
    const Status read = PtQuery<KostWerteKSt>()
                            .Set(&KostWerteKSt::m_ulTopfWj, m_wj.TopfId())
                            .SortBy(&KostWerteKSt::m_ulKSt)
                            .Scan(m_wj.GetRecord()->Base(), pruefe, &KostWerteKSt::m_ulKSt);
    // HatBelege runs a query of its own, so it is asked after the scan and not from inside it.
    for (const std::uint32_t kst : fehlende) {
        Befund& befund =
            Melde(Befundart::StelleFehlt, Jahrestext(m_wj) + "  -> Zu den Monatssalden der Kostenstelle " +
                                              kst + " existiert kein Kostenstellenstamm.");
        // Melde has filled in m_reihe.kst, which is still 0 because no value has been read yet.
        befund.kst = kst;
        befund.behebbar = !HatBelege(&KostBeleg::m_KostenStelle, kst);
    }
    return read;
}

void Wertepruefung::Nimm(const KostZeileWert& wert, bool zahlen) {
    ++m_eintraege;
    if (wert.m_ulZeile != m_reihe.zeile) {
        BeendeReihe();
        m_reihe.zeile = wert.m_ulZeile;
    }
    if (wert.m_ulZeile == 0) m_ohneKostenart.push_back(wert.m_wArt);
    // The kind packs two numbers: the remainder by 16 tells fixed, variable or quantity, the
    // quotient tells actual values from the plans. Kind 18, for example, has the quotient 1 and
    // the remainder 2, which is the quantity.
    const std::size_t art = wert.m_wArt % 16;
    // Only the months are copied. The carry-forward that lies behind them in m_dWerte is not
    // compared with vouchers.
    if (wert.m_wArt / 16 == Wertindex::Ist && art < TKostElementWerte::Zeilen)
        for (std::size_t monat = 0; monat < m_reihe.werte.size(); ++monat)
            m_reihe.werte[monat][art] = wert.m_dWerte[monat];
    // This may mark months in m_reihe, so it has to come after BeendeReihe has cleared the row
    // before.
    if (zahlen) PruefeZahlen(wert);
}

// Decides by the master data what becomes of the gathered row, then clears it for the next one.
// Cost centre 0 and row 0 are not compared; row 0 is reported by BeendeStelle. A row number above
// LetzteNummer that has no record is passed over without a finding.
void Wertepruefung::BeendeReihe() {
    const std::uint32_t kst = m_reihe.kst, zeile = m_reihe.zeile;
    // PruefeStellen has already reported this cost centre, so its rows add no finding of their
    // own.
    if (kst && zeile && !m_nummern.Stelle(kst)) {
        if (HatBelege(&KostBeleg::m_KostenStelle, kst)) m_monate.ZaehleMit(m_reihe); // they stay
    } else if (kst && zeile) {
        if (m_nummern.Zeile(zeile))
            m_monate.Vergleiche(m_reihe);
        else if (zeile <= TKostZeilenVerwaltung::LetzteNummer)
            Melde(Befundart::ZeileFehlt, Saldentext(m_wj, kst) + "  -> Zu den Monatssalden der Zeile " +
                                             zeile + " existiert kein Zeilenstamm.")
                .behebbar = !HatBelege(&KostBeleg::m_KostenArt, zeile);
    }
    m_reihe = {};
    // The cost centre outlives the reset, because further rows of it may follow and BeendeStelle
    // still names it in its texts.
    m_reihe.kst = kst;
}

void Wertepruefung::BeendeStelle() {
    // This also sets m_reihe.zeile back to 0, so the findings below carry the row 0 that their
    // values were stored under.
    BeendeReihe();
    const auto anzahl = static_cast<std::int32_t>(m_ohneKostenart.size());
    // Entries without a row come first, so their index is their position as well: with 2 of them
    // among 12 entries the texts say 1 von 12 and 2 von 12.
    for (std::int32_t i = 0; i < anzahl; ++i) {
        const std::uint16_t art = m_ohneKostenart[static_cast<std::size_t>(i)];
        Melde(Befundart::OhneKostenart, Saldentext(m_wj, m_reihe.kst) + " / Werteposition: " + (i + 1) +
                                            " von " + m_eintraege + LetzteAenderung(0, art) +
                                            " -> Werte für ungültige Kostenart gefunden.")
            .wertart = art;
    }
    if (anzahl)
        Melde(Befundart::OhneKostenart, Saldentext(m_wj, m_reihe.kst) + " -> Es wurden " + anzahl +
                                            " Werte für ungültige Kostenarten gefunden.");
    m_ohneKostenart.clear();
    m_eintraege = 0;
}

void Wertepruefung::PruefeZahlen(const KostZeileWert& wert) {
    static constexpr const char* arten[] = {"(fix)", "(variabel)", "(Menge)"};
    for (std::int32_t monat = 0; monat < KostZeileWert::Perioden; ++monat) {
        if (IsZahl(wert.m_dWerte[monat])) continue;
        const std::int32_t index = wert.m_wArt / 16;
        const auto art = static_cast<std::size_t>(wert.m_wArt % 16);
        const bool isMonat = monat < TKostElementWerte::Monate;
        // The comparison then reports no difference for this month on top of this finding.
        if (isMonat && index == Wertindex::Ist) m_reihe.keineZahl[static_cast<std::size_t>(monat)] = true;
        const PtString plan = index == Wertindex::Ist    ? PtString("in den Istwerten")
                              : index == Wertindex::Plan ? PtString("im Originalplan")
                                                         : PtString("im Alternativplan ") + (index - 1);
        // The index counts from 0 and TPeriode from 1. From Monate on it is the carry-forward,
        // which belongs to no month.
        const PtString periode =
            isMonat ? Monatstext(TPeriode(monat + 1, m_wj.GetBeginn(), m_wj.GetEnde()).Datum())
                    : PtString("Vortrag");
        Befund& befund = Melde(Befundart::KeineZahl,
                               Saldentext(m_wj, m_reihe.kst) + " / Zeile: " + wert.m_ulZeile +
                                   " / Periode: " + periode + LetzteAenderung(wert.m_ulZeile, wert.m_wArt) +
                                   " -> Wert " + plan + " aus ungültigem Zahlenbereich " +
                                   (art < std::size(arten) ? arten[art] : "") + " gefunden.");
        befund.wertart = wert.m_wArt;
        befund.monat = monat;
    }
}

// --- what all of them use

Befund& Wertepruefung::Melde(Befundart art, const PtString& text) {
    return m_befunde.emplace_back(
        Befund{.art = art, .text = text, .kst = m_reihe.kst, .zeile = m_reihe.zeile});
}

// Searches in a copy of m_records, since Pruefe may be in the middle of scanning the original, and
// that scan asks only for row, kind and values. Gives the first entry of exactly this row and
// kind, or an empty text if there is none.
PtString Wertepruefung::LetzteAenderung(std::uint32_t zeile, std::uint16_t wertart) {
    Ref<KostWerteKSt> record;
    if (!PtAllSet<KostWerteKSt>(m_records).Search(record.Out(), m_wj.TopfId(), m_reihe.kst).Ok()) return {};
    for (const KostZeileWert& wert : record->Entries(zeile, wertart, wertart))
        return ", letzte Änderung: " + StrmFmt(wert.m_dateChangeDate, 2).Text() +
               (wert.m_strChangeUser.IsEmpty() ? PtString() : "/" + wert.m_strChangeUser);
    return {};
}

// Somewhere in the unit there are vouchers that name the row or cost centre: then its record was lost, and
// its values, also those of a year that has only a plan, are worth something.
bool Wertepruefung::HatBelege(std::uint32_t KostBeleg::*feld, std::uint32_t nummer) {
    // A number is looked up once; later calls find the entry and skip the query. The flag keeps a
    // row and a cost centre of the same number apart.
    const auto [found, neu] = m_hatBelege.try_emplace({feld == &KostBeleg::m_KostenArt, nummer});
    if (neu) {
        std::vector<std::uint32_t> jahre;
        for (const Ref<TKostWJ>& wj : m_wj.GetKreis()->AlleWJ()) jahre.push_back(wj->TopfId());
        PtOnDemandSet<KostBeleg> belege;
        const Status asked = PtQuery<KostBeleg>()
                                 .Among(&KostBeleg::m_TopfIDWJ, jahre)
                                 .Set(feld, nummer)
                                 .First(1)
                                 .Run(m_wj.GetRecord()->Base(), belege);
        // A query that fails counts as if there were vouchers, so that values are not offered for
        // removal on an answer nobody got.
        found->second = !asked.Ok() || !belege.IsEmpty();
    }
    return found->second;
}

} // namespace

Status reconciliation::PruefeJahr(TKostWJ& wj, const Stammnummern& nummern, bool zahlen, Befunde& out) {
    Jahresbelege alle(wj);
    Belegabgleich belege(wj, nummern, alle, out.alle);
    {
        TProgress anzeige(Pruefungstext("Buchungsstapel", wj), 2, 0);
        if (const Status read = alle.Lies(); !read.Ok()) return read;
        if (!anzeige.Step()) return Status::Stopped;
        belege.Pruefe();
        if (!anzeige.Step()) return Status::Stopped;
    }
    TProgress anzeige(Pruefungstext("Monatssalden der Kostenstellen", wj), 1, 0);
    // Its constructor takes the list of postings from belege, so it is made only after
    // belege.Pruefe().
    Monatsabgleich monate(wj, nummern, belege, out);
    if (const Status read = Wertepruefung(wj, nummern, monate, out.alle).Pruefe(zahlen); !read.Ok())
        return read;
    // Postings without values and manual allocation rows can be judged only when all rows have
    // been seen. After a failed read this is skipped, since values that were not read would look
    // missing.
    monate.Beende();
    return anzeige.Step() ? FailedReadOf(wj.GetRecord()->Base()) : Status(Status::Stopped);
}

} // namespace zerna
