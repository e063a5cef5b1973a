/*
 * Works out in how many months invoices are paid, as twelve shares of 100. The payments of the
 * unit's own client and of its readable subsidiaries are added up by month first and turned into
 * shares only at the end, so larger clients weigh more. The formula of a key figure picks the
 * accounts that count.
 */
#include "liquidity/zahlungsstatistik.h"

#include "fwcore/fibuproject.h"
#include "fwcore/monatjahr.h"
#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "toechter.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <numeric>

inline namespace zerna {

namespace {

using Kontenbereich = std::pair<KontoNummer, KontoNummer>;

// "kto[1200] + kto[1400-1499]"
std::vector<Kontenbereich> KontenIn(const PtString& formel) {
    std::vector<Kontenbereich> konten;
    std::int32_t ende = 0;
    for (std::int32_t beginn = 0; (beginn = formel.Find("kto[", ende, TextMode::IgnoreCase)) >= 0;) {
        ende = formel.Find("]", beginn) + 1;
        // A missing bracket makes Find return -1 and `ende` 0. The search stops there and keeps
        // the ranges found so far.
        if (ende == 0) break;
        WerteDefinition definition;
        TIdentifikation von, bis;
        if (ScanFrom(formel.Mid(beginn, ende - beginn), definition, von, bis).Ok())
            konten.emplace_back(von.konto, bis.konto);
    }
    return konten;
}

// The invoices of the last two fiscal years, or of the current one where the accounting has not come to the
// date yet.
Status Frage(ZahlungsFrage& frage, const TFibuProject& fibu, const Zahlungsauswahl& auswahl) {
    std::int32_t jahr = 0;
    PtDate ende(0);
    frage.forderungen = auswahl.forderungen;
    frage.bis = TMonatJahr::LetzterTag(auswahl.bis);
    // The date lies in a fiscal year, so the one before it is the start. Otherwise GetWJ sets the
    // end to that of the current year.
    if (fibu.FindWJ(auswahl.bis, jahr).Ok())
        --jahr;
    else if (!fibu.GetCurrentWJ(jahr).Ok() || !fibu.GetWJ(jahr, frage.von, frage.bis).Ok())
        return Status::Failed;
    // Further years move only the start back, at most to year 0: from year 4, three more lead to
    // year 1. The end of that year isn't needed.
    const Status found = fibu.GetWJ(std::max(jahr - auswahl.weitereJahre, 0), frage.von, ende);
    frage.perioden = std::min(TMonatJahr(frage.bis) - TMonatJahr(frage.von) + 1, 12);
    return found;
}

// What was paid of a client's invoices. Who has no accounting has none.
void Addiere(std::array<double, 12>& anteile, TMandant& mandant, const TIdentifikation& kennzahl,
             const Zahlungsauswahl& auswahl) {
    Ref<TFibuProject> fibu;
    ZahlungsFrage frage;
    std::vector<ZahlungsZeile> zeilen;
    if (!mandant.GetProject(TFibuProject::Art, fibu.Out()).Ok() || !Frage(frage, *fibu, auswahl).Ok() ||
        !fibu->GetZahlungsstatistik(frage, zeilen).Ok())
        return;
    const std::vector<Kontenbereich> konten = KontenIn(fibu->GetFormel(kennzahl));
    for (const ZahlungsZeile& zeile : zeilen) {
        const auto enthaelt = [&](const Kontenbereich& bereich) {
            return !(zeile.konto < bereich.first) && !(bereich.second < zeile.konto);
        };
        // A formula that yields no ranges lets all accounts count.
        if (!konten.empty() && std::ranges::none_of(konten, enthaelt)) continue;
        // What is paid at once is paid within a month, too.
        for (std::size_t periode = 0; periode < zeile.betraege.size(); ++periode)
            anteile[std::min(std::max<std::size_t>(periode, 1), anteile.size()) - 1] +=
                zeile.betraege[periode];
    }
}

} // namespace

Status BerechneZahlungsStatistik(std::array<double, 12>& anteile, TKostKreis& kreis,
                                 const Zahlungsauswahl& auswahl) {
    anteile = {};
    const std::vector<liquidity::Tochter> toechter = liquidity::LiesToechter(kreis);
    // One unreadable subsidiary stops it all, as shares without its payments would look complete.
    if (std::ranges::count(toechter, nullptr, &liquidity::Tochter::projekt)) return Status::Failed;
    TIdentifikation kennzahl;
    kennzahl.SetKennzahl(kreis.GetProject()->IsCompact() ? 4 : 3, auswahl.kennzahl);
    Addiere(anteile, *kreis.GetProject()->GetMandant(), kennzahl, auswahl);
    // Subsidiaries that are units of the same client share his accounting, which would count
    // twice.
    for (const liquidity::Tochter& tochter : toechter)
        if (TMandant& mandant = *tochter.projekt->GetMandant();
            !liquidity::IsEigener(mandant.GetMandantNr(), kreis))
            Addiere(anteile, mandant, kennzahl, auswahl);
    // Without payments there is nothing to form shares of.
    if (IsNull(std::accumulate(anteile.begin(), anteile.end(), 0.0))) return Status::Failed;

    // What rounding leaves counts as paid late by customers, and early by the company.
    if (!auswahl.forderungen) std::ranges::reverse(anteile);
    std::ranges::copy(Verteilt(100, anteile, 1), anteile.begin());
    // Back in the order of months, so that the first share is the first month again.
    if (!auswahl.forderungen) std::ranges::reverse(anteile);
    return Status::Done;
}

} // namespace zerna
