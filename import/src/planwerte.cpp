/*
 * Writes the values of a record into one plan alternative or, for statistics rows of kind 14, into
 * the actual quantities. Uebernimm checks row, currency and cost centre, and goes on to scaling,
 * summing and writing if the record has not been rejected. Schreibe writes the sums that m_summen
 * holds for the place, not the record alone, and lets closed months keep their old values. Closed
 * months and hidden detail plans are gathered on the way and told by Melde, which therefore
 * belongs behind the last record.
 */
#include "planwerte.h"

#include "fwcore/periode.h"
#include "fwcore/waehrung.h"
#include "postings/buchungslauf.h"
#include "postings/eingabepuffer.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"
#include "values/wertekst.h"

#include <algorithm>

inline namespace zerna {

using namespace imports;

namespace {

constexpr std::int32_t istMenge = 14; // of statistics rows
constexpr std::size_t monate = TKostElementWerte::Monate;

// Null for rows of other kinds.
const TKostArt* AlsKostenart(const TKostZeile& zeile) {
    return zeile.IsKostenart() ? dynamic_cast<const TKostArt*>(&zeile) : nullptr;
}

std::size_t Perioden(const TKostWJ& wj) {
    return static_cast<std::size_t>(wj.GetAnzahlPerioden());
}

bool IsMenge(const TKostZeile& zeile, const Importsatz& satz) {
    return zeile.IsStatistik() || satz.wertart == Belegwert::Menge;
}

bool IsIstmenge(const TKostZeile& zeile, const Importsatz& satz) {
    return zeile.IsStatistik() && satz.wertart == istMenge;
}

// A statistics row with kind 1 is filed as a quantity, but with 14 it keeps 14, so that planned
// and actual quantities have separate sums. A cost type with kind 2 keeps 2.
std::int32_t Wertart(const TKostZeile& zeile, const Importsatz& satz) {
    return IsMenge(zeile, satz) && !IsIstmenge(zeile, satz) ? Belegwert::Menge : satz.wertart;
}

} // namespace

Planwertimport::Planwertimport(Importlauf& lauf, std::int32_t alternative, const Alternativplan& plan)
    : m_lauf(lauf)
    , m_alternative(alternative)
    , m_kursart(plan.kursart)
    , m_summen(lauf.format)
    , m_kommentare(lauf.kreis) {}

void Planwertimport::Uebernimm(Importsatz& satz) {
    const Ref<TKostWJ> wj = m_lauf.Jahr(satz.buchungsdatum, satz);
    if (!wj) return;
    // Months that the file leaves out become 0, and the later loops can index each period. A
    // carry-forward behind them stays.
    satz.betraege.resize(std::max(satz.betraege.size(), monate));
    satz.BegrenzeAuf(wj->GetAnzahlPerioden());
    Ref<TKostZeile> zeile;
    if (m_lauf.kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(satz.koa)).Ok()) {
        PruefeZeile(*zeile, satz);
        if (!IsMenge(*zeile, satz)) RechneUm(AlsKostenart(*zeile), *wj, satz);
    } else {
        satz.Vermisse("Zeile", satz.koa);
    }
    // The cost centre is checked first in this condition, so its objection is told even if the row
    // has been refused already.
    if (!m_lauf.PruefeKostenstelle(satz) || !zeile || satz.verworfen) return;
    TKostWerteKSt* const werte = m_lauf.Werte(*wj, satz.kst);
    if (!werte) return;
    // The order counts: the sums take amounts that are converted, scaled and rounded, and a
    // rejected record has left before it could add to them.
    Skaliere(*zeile, satz);
    m_summen.Merke({wj.Get(), satz.koa, satz.kst}, Wertart(*zeile, satz), satz.betraege, satz);
    Schreibe(*wj, *werte, *zeile, satz);
    if (!IsMenge(*zeile, satz)) NotiereDetailplan(*wj, satz);
    SchreibeKommentare(*wj, satz);
}

void Planwertimport::Melde() const {
    PtString monate;
    for (const PtDate& monat : m_geschlossene) AddPart(monate, StrmFmt(monat, 5).Text(), ", ");
    if (!monate.IsEmpty())
        GetMessageQueue().Warn() << "Geschlossene Monate behalten ihre Planwerte, die Datei hat andere: "
                                 << monate;
    TKostDetailPlanMngr::MeldeVerdeckte(m_verdeckte, "der Datei");
}

void Planwertimport::NotiereDetailplan(TKostWJ& wj, const Importsatz& satz) {
    // The planned places of a year are read once, at its first record.
    const auto [found, neu] = m_detailplaene.try_emplace(&wj);
    if (neu) found->second = TKostDetailPlanMngr(wj).GetGeplante(m_alternative);
    if (found->second.contains({satz.koa, satz.kst})) m_verdeckte.emplace(satz.koa, satz.kst);
}

void Planwertimport::PruefeZeile(const TKostZeile& zeile, Importsatz& satz) const {
    // The tests do not stop at the first hit, so one row may give several reasons. Allocation rows
    // pass if the format imports total costs.
    const bool mitUmlagen = m_lauf.format.art == Belegwert::Gesamt;
    if (!zeile.IsKostenart() && !zeile.IsStatistik() && !(mitUmlagen && zeile.IsUmlagezeile()))
        satz.Verwirf("Die Zeile " + PtString(satz.koa) +
                     " ist weder eine Statistikzeile noch eine Kostenart" +
                     (mitUmlagen ? " noch eine Umlagezeile" : "") +
                     ". Die Werte können daher nicht importiert werden.");
    if (const TKostArt* const art = AlsKostenart(zeile); art && art->IsProzPlanung())
        satz.Verwirf("Die Kostenart " + PtString(satz.koa) +
                     " wird prozentual geplant. Die Werte können daher nicht importiert werden.");
    if (!Belegwert::IsKostenart(satz.wertart) && !zeile.IsStatistik())
        satz.Verwirf("Ungültige Wertart " + PtString(satz.wertart) +
                     ", zulässig 1 Gesamtkosten, 2 fix, 3 variabel, 4 Menge.");
}

// --- currencies: from that of the file to that in which the row is planned

std::optional<double> Planwertimport::Plankurs(const PtString& waehrung, const char* seite,
                                               const PtDate& datum, Importsatz& satz) const {
    // m_kursart counts from 0, the message from 1: with 1 it speaks of "Plankurs 2", with 0 it
    // gives no number.
    const auto kursart = static_cast<KursArt>(static_cast<std::int32_t>(KursArt::Plan) + m_kursart);
    Key schluessel;
    double kurs = 0;
    if (m_lauf.waehrung && m_lauf.waehrung->GetWaehrungsIDFromISOCode(waehrung, schluessel).Ok() &&
        m_lauf.waehrung->GetKurs(schluessel, kursart, datum, kurs).Ok())
        return kurs;
    satz.Verwirf(PtString("Zu der ") + seite + "-Währung (" + waehrung + ") ist kein Plankurs " +
                 (m_kursart ? PtString(m_kursart + 1) + " " : PtString()) + "vorhanden.");
    return std::nullopt;
}

void Planwertimport::RechneUm(const TKostArt* art, const TKostWJ& wj, Importsatz& satz) const {
    // An empty target stands for the home currency. Below, an empty currency on either side has
    // the rate 1.
    const PtString ziel = art && art->GetPlaneingabeWaehrung() ? art->GetWaehrungISO() : PtString();
    if (satz.waehrung == ziel) return;
    for (std::int32_t monat = 0; monat < wj.GetAnzahlPerioden(); ++monat) {
        const PtDate datum = TPeriode(monat + 1, wj.GetBeginn(), wj.GetEnde()).Datum();
        const auto von = satz.waehrung.IsEmpty() ? 1 : Plankurs(satz.waehrung, "Quell", datum, satz);
        // If the source rate is missing, the target rate is not asked for, so that the month gives
        // one reason.
        const auto nach = !von || ziel.IsEmpty() ? 1 : Plankurs(ziel, "Ziel", datum, satz);
        // Earlier months may be converted already. That has no effect, since Plankurs has rejected
        // the record and its amounts are not written.
        if (!von || !nach) return;
        // With a source rate of 2 and a target rate of 4, 100 become 100 * 4 / 2 = 200.
        satz.betraege[static_cast<std::size_t>(monat)] *= *nach / *von;
    }
}

// --- writing

void Planwertimport::Skaliere(const TKostZeile& zeile, Importsatz& satz) const {
    const bool umkehren = m_lauf.format.vorzeichenumkehr && zeile.GetVorzUmkehr() && !IsMenge(zeile, satz);
    for (std::size_t periode = 0; periode < satz.betraege.size(); ++periode) {
        double& betrag = satz.betraege[periode];
        // Behind the months stands the carry-forward, which keeps its sign: where the sign is
        // turned, 250 in a month become -250, but 250 carried forward stay 250.
        betrag = Gerundet(m_lauf.Skaliert(umkehren && periode < monate ? -betrag : betrag));
    }
}

// The carry-forward stays unless the file has a column for it.
void Planwertimport::Schreibe(const TKostWJ& wj, TKostWerteKSt& werte, const TKostZeile& zeile,
                              Importsatz& satz) {
    // An empty result means that no account brought this kind. The series then stays as it is and
    // is not set to 0.
    const auto summe = [&](std::int32_t wertart) {
        return m_summen.Summe({&wj, satz.koa, satz.kst}, wertart);
    };
    const bool istmengen = IsIstmenge(zeile, satz);
    const std::vector<double> gesamt = summe(Belegwert::Gesamt),
                              mengen = summe(istmengen ? istMenge : Belegwert::Menge);
    const std::pair<std::size_t, std::vector<double>> reihen[] = {
        {TKostElementWerte::ZeileFix, summe(Belegwert::Fix)},
        {TKostElementWerte::ZeileVariabel, summe(Belegwert::Variabel)}};
    // Actual quantities are refused as a whole if they touch closed months. Plan values go on, and
    // their closed months are put back at the end.
    if (istmengen && AendertGeschlossene(wj, werte, satz.koa, 0, std::span(mengen).first(Perioden(wj)))) {
        satz.fehlerhaft = true;
        return;
    }
    const std::int32_t index = istmengen ? Wertindex::Ist : Wertindex::OfAlternative(m_alternative);
    const Status written = werte.Aendere(satz.koa, index, DestImport, [&](auto& neue) {
        // The copy has to be made before the first change, as closed months are restored from it.
        const auto bisher = neue;
        const Fixanteil fixanteil = Fixanteil::Of(zeile);
        for (std::size_t periode = 0; periode < satz.betraege.size(); ++periode) {
            // The total is split first, and parts from other accounts come on top. A total of 1000
            // split into 400 and 600, with a fixed part of 50, gives 450 and 600. Without a total,
            // a part replaces what was there.
            if (!gesamt.empty()) fixanteil.Teile(gesamt[periode], neue, periode);
            for (const auto& [reihe, teil] : reihen)
                if (!teil.empty())
                    neue[reihe][periode] = teil[periode] + (gesamt.empty() ? 0 : neue[reihe][periode]);
            if (!mengen.empty()) neue[TKostElementWerte::ZeileMenge][periode] = mengen[periode];
        }
        BehalteGeschlossene(wj, bisher, neue);
    });
    constexpr std::int32_t alleMonateGeschlossen = 2;
    // In a year whose months are all closed even a successful write does not count as imported.
    satz.importiert = satz.importiert || (written.Ok() && wj.ClosedState() != alleMonateGeschlossen);
    satz.fehlerhaft = satz.fehlerhaft || !written.Ok();
}

void Planwertimport::BehalteGeschlossene(const TKostWJ& wj, const TKostElementWerte::Block& bisher,
                                         TKostElementWerte::Block& neue) {
    const std::int32_t geschlossene = wj.GeschlosseneMonate();
    for (std::int32_t monat = 0; monat < geschlossene; ++monat) {
        const auto each = static_cast<std::size_t>(monat);
        // exchange puts the old value back and yields the new one. A month is noted for the
        // message if the two differ, so a file that repeats the old values causes none.
        for (std::size_t reihe = 0; reihe < neue.size(); ++reihe)
            if (std::exchange(neue[reihe][each], bisher[reihe][each]) != bisher[reihe][each])
                m_geschlossene.insert(TPeriode(monat + 1, wj.GetBeginn(), wj.GetEnde()).Datum().Monat());
    }
}

void Planwertimport::SchreibeKommentare(TKostWJ& wj, Importsatz& satz) {
    // Without any text the stored comments are left alone, so an import cannot empty them.
    if (std::ranges::all_of(satz.kommentare, &PtString::IsEmpty)) return;
    m_lauf.Speichere(wj, satz.kst);
    m_kommentare.SetWJ(&wj);
    m_kommentare.SetKStNr(satz.kst);
    const Status stored = m_kommentare.SetKommentare(satz.kommentare, satz.koa, m_alternative);
    if (stored < 0) m_lauf.Beanstande(stored, "Die Kommentare konnten nicht gespeichert werden.", satz);
}

} // namespace zerna
