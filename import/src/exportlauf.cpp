/*
 * Collects the records of an export and hands them to an Exportdatei one by one. Schreibe chooses
 * between three ways: single vouchers, sums of vouchers where a format for balances names
 * neighbours, and otherwise monthly balances of rows at cost centres. The first two get their
 * vouchers from JeBeleg or JeStelle, the third takes values from the fiscal year's WerteContent.
 * Each way reuses one Exportsatz, so it must set again whatever differs between two records.
 */
#include "exportlauf.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/periode.h"
#include "import/buchungexport.h"
#include "objectdb/readfailure.h"
#include "postings/buchungsstapel.h"
#include "postings/eingabepuffer.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "values/belegliste.h"
#include "values/kostumlage.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <map>

inline namespace zerna {

using namespace imports;

namespace {

using Block = TKostElementWerte::Block;

// By number.
std::vector<std::uint32_t> Zeilen(TKostKreis& kreis, bool mitStatistik) {
    // ExportSalden intersects this list, so the numbers must ascend; they come in the order of
    // Alle().
    std::vector<std::uint32_t> nummern;
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle())
        if (zeile->IsKostenart() || (mitStatistik && zeile->IsStatistik()))
            nummern.push_back(zeile->GetNummer());
    return nummern;
}

// The cost centres that pass on what is posted on their allocation rows, by row.
std::map<std::uint32_t, std::uint32_t> Geber(TKostKreis& kreis) {
    std::map<std::uint32_t, std::uint32_t> geber;
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle())
        if (const auto umlage = zeile.As<TKostUmlage>(); umlage && IsBebuchbar(*umlage))
            geber[umlage->GetNummer()] = umlage->GetQuelleKstNr();
    return geber;
}

// What a month has of a kind, Belegwert::Gesamt also for none.
double WertOf(const Block& werte, std::int32_t art, std::int32_t monat) {
    // Months count from 0 here, while TPeriode in SchreibeMonate gets them from 1.
    const auto wert = [&](std::size_t zeile) { return werte[zeile][static_cast<std::size_t>(monat)]; };
    switch (art) {
    case Belegwert::Fix:
        return wert(TKostElementWerte::ZeileFix);
    case Belegwert::Variabel:
        return wert(TKostElementWerte::ZeileVariabel);
    case Belegwert::Menge:
        return wert(TKostElementWerte::ZeileMenge);
    default:
        return wert(TKostElementWerte::ZeileFix) + wert(TKostElementWerte::ZeileVariabel);
    }
}

} // namespace

Exportlauf::Exportlauf(TKostWJ& wj, const Buchungsformat& format, const PtDate& von, const PtDate& bis)
    : m_wj(wj)
    , m_kreis(*wj.GetKreis())
    , m_format(format)
    , m_mitIst(format.Enthaelt(Importfeld::Betrag) || format.Enthaelt(Importfeld::Menge))
    , m_mitPlan(format.Enthaelt(Importfeld::PlanBetrag))
    , m_von(von)
    , m_bis(bis) {}

Status Exportlauf::Schreibe(Exportdatei& datei) {
    Status written = !m_format.salden           ? ExportBelege(datei)
                     : m_format.NenntNachbarn() ? ExportBelegSalden(datei)
                                                : ExportSalden(datei);
    if (written.Ok()) written = MeldeUnverteilte();
    // Asked before the test for an empty file, so that a failed read isn't taken for NichtsDa.
    written |= AnswerFailedReadOf(*m_kreis.GetMandantBase());
    return written.Ok() && datei.Anzahl() == 0 ? Status(TKostBuchungExport::NichtsDa) : written;
}

// They are in no figure yet, and not in the file.
Status Exportlauf::MeldeUnverteilte() const {
    std::map<std::uint32_t, double> betraege;
    // A user who may see some cost centres only gets no warning: the amounts aren't read, and the
    // map stays empty.
    const Status read =
        Sichtbeschraenkung(*m_kreis.GetMandantBase())
            ? Status()
            : TKostBuchungsstapelWJ(m_wj, TKostBuchungsstapelWJ::Keine).GetUnverteilte(m_bis, betraege);
    if (std::ranges::any_of(betraege, [](const auto& each) { return !IsGleich(each.second, 0); }))
        GetMessageQueue().Warn() << "Es fehlen Buchungen ohne Kostenstelle, die noch nicht verteilt sind.";
    return read;
}

// --- vouchers

Status Exportlauf::ExportBelege(Exportdatei& datei) {
    const auto geber = Geber(m_kreis);
    Exportsatz satz;
    // Who gives follows from who gets: an import takes it from there.
    const auto schreibe = [&] {
        // If cost centre 10 is the giver of an allocation row, what is posted on that row at 10 is
        // left out, and at 20 it is handed on. Rows that aren't in the map are handed on for each
        // cost centre.
        const auto umlage = geber.find(satz.koa);
        if (umlage == geber.end() || umlage->second != satz.kst) datei.Schreibe(satz);
    };
    const Belegfrage frage{
        .zeilen = m_kreis.Belegzeilen({}), .von = m_von, .bis = m_bis, .art = Belegfrage::Alle};
    Status result;
    // Neighbours are looked up for a whole list of vouchers, and a compact project answers with
    // one list. Otherwise the scan will do, which needs no list.
    if (m_kreis.GetProject()->IsCompact() || m_format.NenntNachbarn())
        result = JeStelle(frage, [&](TKostBelegContainer& liste) {
            for (const Ref<TAbstractBeleg>& beleg : liste.GetList()) {
                satz.Lies(*beleg);
                schreibe();
            }
        });
    else
        result = JeBeleg(frage, [&](const KostBeleg& beleg) {
            satz.Lies(beleg);
            schreibe();
        });
    return result;
}

Status Exportlauf::JeBeleg(const Belegfrage& frage, const std::function<void(const KostBeleg&)>& each) {
    const std::vector<std::uint32_t> stellen = m_kreis.Belegstellen({});
    TProgress anzeige("Belege exportieren", static_cast<std::int32_t>(stellen.size()), 100);
    auto naechste = stellen.begin();
    bool weiter = true;
    const auto zeige = [&](const KostBeleg& beleg) {
        // Moves the bar past each cost centre that the vouchers have left behind: with 10, 20 and
        // 30, a first voucher at 30 makes two steps. This fits only while both come by ascending
        // number.
        for (; naechste != stellen.end() && *naechste < beleg.m_KostenStelle; ++naechste)
            weiter = weiter && anzeige.Step();
        // The callback returns nothing that could end the scan, so after a stop the remaining
        // vouchers are just passed over.
        if (weiter) each(beleg);
    };
    PtQuery<KostBeleg> abfrage;
    // The caller can rely only on the members listed in the scan. If Exportsatz is to read another
    // one, it must be added there.
    Status result = m_kreis.GetBelegabfrage(frage, abfrage);
    if (result.Ok())
        result = abfrage.Scan(*m_kreis.GetMandantBase(), zeige, &KostBeleg::m_KostenArt,
                              &KostBeleg::m_KostenStelle, &KostBeleg::m_dKonto, &KostBeleg::m_Buchungsdatum,
                              &KostBeleg::m_BelegDatum, &KostBeleg::m_BelegNr, &KostBeleg::m_Betrag,
                              &KostBeleg::m_WaehrungsBetrag, &KostBeleg::m_Waehrung, &KostBeleg::m_WerteArt,
                              &KostBeleg::m_BuchungsText, &KostBeleg::m_Menge);
    return weiter ? result : Status(Status::Stopped);
}

Status Exportlauf::JeStelle(const Belegfrage& frage, const std::function<void(TKostBelegContainer&)>& each) {
    if (m_kreis.GetProject()->IsCompact()) { // the financial accounting answers for all of them
        TKostBelegContainer liste;
        const Status found = m_kreis.GetBelege(frage, liste);
        if (found.Ok()) each(liste);
        return found;
    }
    PtQuery<KostBeleg> abfrage;
    Status result = m_kreis.GetBelegabfrage(frage, abfrage);
    for (const std::uint32_t kst : m_kreis.Belegstellen({})) {
        PtOnDemandSet<KostBeleg> belege;
        // Sets the cost centre on a copy of the query, so that the conditions don't add up. After
        // an error or a stop no query runs, belege stays empty and the loop passes on.
        if (result.Ok())
            result =
                PtQuery(abfrage).Set(&KostBeleg::m_KostenStelle, kst).Run(*m_kreis.GetMandantBase(), belege);
        if (belege.IsEmpty()) continue;
        // New for each cost centre, so that just its vouchers are held here.
        TKostBelegContainer liste;
        for (const Ref<KostBeleg>& beleg : belege)
            liste.GetList().push_back(MakeRef<TKostBelegInfo>(beleg.Get()));
        // Without another unit nobody has one.
        if (m_kreis.LoadBelegNeighbourKSt(liste) == Status::Stopped) result |= Status::Stopped;
        if (result.Ok()) each(liste);
    }
    return result;
}

// --- their sums

Status Exportlauf::ExportBelegSalden(Exportdatei& datei) {
    // The sums of all cost centres gather here before the first line is written, and the lines
    // follow the order of the key. Vouchers with the same key become one line: 100 and 50 give
    // 150.
    std::map<TKostBelegContainer::Saldenschluessel, double> salden;
    const Status found =
        JeStelle({.zeilen = m_kreis.Belegzeilen({}), .von = m_von, .bis = m_bis},
                 [&](const TKostBelegContainer& liste) { (void)liste.GetKStKTrSaldo(salden); });
    Exportsatz satz;
    for (const auto& [schluessel, summe] : salden) {
        satz.buchungsdatum = schluessel.datum;
        satz.konto = schluessel.konto;
        satz.koa = schluessel.zeile;
        satz.kst = schluessel.kst;
        satz.nachbar = schluessel.nachbar;
        satz.betrag = summe;
        datei.Schreibe(satz);
    }
    return found;
}

// --- balances

Status Exportlauf::ExportSalden(Exportdatei& datei) {
    const std::vector<std::uint32_t> stellen = m_kreis.Belegstellen({});
    const std::vector<std::uint32_t> zeilen = Zeilen(m_kreis, m_format.Enthaelt(Importfeld::Menge));
    TProgress anzeige("Salden ermitteln", static_cast<std::int32_t>(stellen.size()), 100);
    Exportsatz satz;
    for (const std::uint32_t kst : stellen) {
        satz.kst = kst;
        std::vector<std::uint32_t> seine;
        // Leaves the rows that have values at this cost centre: 100, 200, 300 and 200, 400 give
        // 200. Both ranges must be ascending.
        std::ranges::set_intersection(zeilen, m_wj.GetWerteContent()->GetZeilenMitWerten(kst),
                                      std::back_inserter(seine));
        for (const std::uint32_t zeile : seine) {
            satz.koa = zeile;
            SchreibeMonate(satz, datei);
        }
        if (!anzeige.Step()) return Status::Stopped;
    }
    return Status::Done;
}

// Each that has a value in one of the columns.
void Exportlauf::SchreibeMonate(Exportsatz& satz, Exportdatei& datei) {
    const std::optional<Block> ist = m_mitIst ? Werte(satz, Wertart::Ist) : std::nullopt,
                               plan = m_mitPlan ? Werte(satz, Wertart::Plan) : std::nullopt;
    if (!ist && !plan) return;
    // A value without its column doesn't count. Otherwise a month with nothing but a quantity
    // would give a line without a figure in a format that has no Menge.
    const auto hat = [&](Importfeld feld, double wert) {
        return !IsGleich(wert, 0) && m_format.Enthaelt(feld);
    };
    // Both ends are included. That both dates lie in the fiscal year, as the constructor demands,
    // keeps the month inside the block.
    for (std::int32_t monat = m_wj.MonatOf(m_von); monat <= m_wj.MonatOf(m_bis); ++monat) {
        const double betrag = ist ? WertOf(*ist, m_format.art, monat) : 0,
                     menge = ist ? WertOf(*ist, Belegwert::Menge, monat) : 0,
                     planbetrag = plan ? WertOf(*plan, m_format.art, monat) : 0;
        if (!hat(Importfeld::Betrag, betrag) && !hat(Importfeld::Menge, menge) &&
            !hat(Importfeld::PlanBetrag, planbetrag))
            continue;
        satz.buchungsdatum = TPeriode(monat + 1, m_wj.GetBeginn(), m_wj.GetEnde()).Datum();
        // All three are set for each month, also to 0, so that nothing of an earlier month or row
        // stays in the record.
        satz.betrag = betrag;
        satz.menge = menge;
        satz.planbetrag = planbetrag;
        datei.Schreibe(satz);
    }
}

std::optional<Block> Exportlauf::Werte(const Exportsatz& satz, std::int32_t wertart) const {
    // If this is still null after the call, there is nothing for the row at this cost centre. The
    // answer is a copy, so actual and planned values can be held side by side.
    const Block* werte = nullptr;
    m_wj.GetWerteContent()->GetErgebnisWerte(satz.koa, {&satz.kst, 1}, {.wertart = wertart}, {&werte, 1});
    return werte ? std::optional(*werte) : std::nullopt;
}

} // namespace zerna
