// Cost centres that take the quantities of statistics rows from a lead cost centre, one month at a time.

#include "project/kostwj.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/monatjahr.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "values/leitkopie.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"

#include <algorithm>
#include <map>

// Copies the quantities of one month from lead cost centres to those that name them, and reports
// what happened to each. CopyLeitKSt groups the followers by lead, then for each lead reads the
// quantities from the source year and writes them to this year through a Wertelauf of their own.
// One unit of work encloses all leads, and the report reaches the caller only after it is
// committed. A locked follower is skipped and changes the final status, whereas a failed write
// ends the run.
inline namespace zerna {

namespace {

constexpr auto mengen = TKostElementWerte::ZeileMenge;

// The cost centres that name a lead cost centre, by its number.
std::map<std::uint32_t, std::vector<Ref<TKostStelle>>> Gefuehrte(TKostKreis& kreis) {
    std::map<std::uint32_t, std::vector<Ref<TKostStelle>>> gefuehrte;
    // Lead number 0 means that there is none, which is also how Loese removes a lead.
    for (const Ref<TKostStelle>& stelle : kreis.GetStellenVerwaltung()->Alle())
        if (stelle->GetLeitKst() != 0 && !stelle->IsBereich())
            gefuehrte[stelle->GetLeitKst()].push_back(stelle);
    return gefuehrte;
}

void Loese(const Ref<TKostStelle>& stelle) {
    GetMessageQueue().Error() << "Kostenstelle: " << stelle->GetLeitKst()
                              << " existiert nicht. Es wird versucht diese als LeitKSt aus Kostenstelle "
                              << stelle->GetNummer()
                              << " zu entfernen. Bitte prüfen Sie den Kostenstellenstamm.";
    (void)EditObject(*stelle, [&] { stelle->SetLeitKst(0); });
}

Status Melde(const char* hindernis) {
    GetMessageQueue().Error() << hindernis;
    return Status::Failed;
}

// How a run copies.
struct Auftrag {
    PtDate datum;
    std::int32_t monat; // of the year that is written
    bool ersetzen;      // also where there is a quantity already
};

// The quantities of a lead cost centre in a month, which lies in this fiscal year of its unit.
Leitkopie ReadMengen(TKostKreis& kreis, const TKostStelle& leitstelle, TKostWJ& wj, const PtDate& monat) {
    // The index is worked out anew because the source may begin its fiscal year in another month
    // than the target: June is 5 in a year from January but 2 in a year from April. A month
    // outside this year would give no usable index.
    const auto index = static_cast<std::size_t>(wj.MonatOf(monat));
    Leitkopie kopie{leitstelle.GetNummer(), leitstelle.GetBezeichnung(-1), {}};
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle()) {
        if (!zeile->IsStatistik()) continue;
        const TKostElementWerte::Block* werte = nullptr;
        wj.GetWerteContent()->GetErgebnisWerte(zeile->GetNummer(), {&kopie.nummer, 1}, {}, {&werte, 1});
        // Without values the row is still listed, with a quantity of 0 that Schreibe then passes
        // over.
        const double menge = werte ? (*werte)[mengen][index] : 0;
        kopie.zeilen.push_back({zeile->GetNummer(), zeile->GetBezeichnung(-1), menge, {}});
    }
    return kopie;
}

// Without values the cost centre is settled.
Status Schreibe(Leitkopie& kopie, const TKostStelle& stelle, TKostWerteKSt* werte, const Auftrag& auftrag) {
    Status written;
    for (Leitkopie::Zeile& zeile : kopie.zeilen) {
        // A zero at the lead is not copied, so it doesn't clear a follower's quantity even when
        // replacing.
        if (IsNull(zeile.menge)) continue;
        const char* status = "abger.";
        if (werte) {
            written |= werte->Aendere(zeile.nummer, Wertindex::Ist, DestBuchung, [&](auto& neue) {
                // If the follower has 5 and the lead 8, the 5 stays and is reported as "Wert"
                // without replacing; with replacing it becomes 8 and "OK".
                double& menge = neue[mengen][static_cast<std::size_t>(auftrag.monat)];
                const bool bleibt = !auftrag.ersetzen && !IsNull(menge);
                status = bleibt ? "Wert" : "OK";
                if (!bleibt) menge = zeile.menge;
            });
        }
        zeile.stellen.push_back({stelle.GetNummer(), stelle.GetBezeichnung(-1), status});
    }
    return written;
}

// Who is at work at another place keeps its values; `ausgelassen` then says so.
Status Kopiere(Leitkopie& kopie, const std::vector<Ref<TKostStelle>>& stellen, TKostWJ& nach,
               const Auftrag& auftrag, Status& ausgelassen) {
    if (std::ranges::all_of(kopie.zeilen, [](const auto& zeile) { return IsNull(zeile.menge); }))
        return Status::Done;
    Wertelauf lauf(nach);
    for (const Ref<TKostStelle>& stelle : stellen) {
        // Settled cost centres are sorted out before their values are requested, so a null pointer
        // without settlement means that the values could not be had. Only that cost centre is left
        // out and the loop goes on.
        const bool abgerechnet = stelle->IsAbgerechnetPer(auftrag.datum);
        TKostWerteKSt* const werte = abgerechnet ? nullptr : lauf.Werte(stelle->GetNummer(), false);
        if (!werte && !abgerechnet) {
            GetMessageQueue().Error()
                << "Konnte die Werte für Kostenstelle: " << stelle->GetNummer()
                << " nicht übernehmen. Objekt ist vermutlich durch einen anderen Arbeitsplatz gesperrt.";
            ausgelassen = Status::Locked;
        } else if (const Status written = Schreibe(kopie, *stelle, werte, auftrag); !written.Ok()) {
            return written;
        }
    }
    return lauf.Commit();
}

} // namespace

// A lead cost centre may follow another one, so each is read when those before it are stored.
Status TKostWJ::CopyLeitKSt(const PtDate& datum, bool ersetzen, std::vector<Leitkopie>& protokoll,
                            std::int32_t kreisNr) {
    TKostKreis* const kreis = kreisNr == -1 ? m_kreis : m_kreis->GetProject()->GetKostKreis(kreisNr);
    if (!kreis) return Melde("Wirtschaftsjahr ohne Kostkreis!");
    const Auftrag auftrag{datum, MonatOf(datum), ersetzen};
    Ref<TKostWJ> quelle;
    // The month is found by calendar, since the source unit may cut its fiscal years differently.
    const PtDate monat = TMonatJahr::Verschoben(GetBeginn().Monat(), auftrag.monat);
    if (auftrag.monat < 0 || !kreis->GetKostWJAt(monat, quelle.Out()).Ok()) return Status::Failed;
    const auto gefuehrte = Gefuehrte(*kreis);
    if (gefuehrte.empty()) return Melde("Keine Kostenstellen mit Leitkostenstelle gefunden.");

    // Collected here first, so the caller's list stays untouched when the run fails or is stopped.
    std::vector<Leitkopie> kopien;
    Status ausgelassen;
    UnitOfWork unit(GetRecord()->Base());
    TProgress progress("Leitkostenstelle kopieren", static_cast<std::int32_t>(gefuehrte.size()), 0);
    // The map yields leads by ascending number. If 20 follows 10 and 30 follows 20, group 10 first
    // stores into 20, and group 20 then passes the new quantity on to 30.
    for (const auto& [nummer, stellen] : gefuehrte) {
        Ref<TKostStelle> leitstelle;
        if (kreis->GetStelle(leitstelle.Out(), static_cast<std::int32_t>(nummer)).Ok()) {
            kopien.push_back(ReadMengen(*kreis, *leitstelle, *quelle, monat));
            const Status copied = Kopiere(kopien.back(), stellen, *this, auftrag, ausgelassen);
            if (!copied.Ok()) return copied;
        } else {
            std::ranges::for_each(stellen, Loese);
        }
        // Stopping leaves before the unit of work is committed.
        if (!progress.Step()) return Status::Stopped;
    }
    if (const Status stored = unit.Commit(); !stored.Ok()) return stored;
    std::ranges::move(kopien, std::back_inserter(protokoll));
    return ausgelassen;
}

} // namespace zerna
