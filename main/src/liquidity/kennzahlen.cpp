/*
 * Fetches the key figures of the preview for one month and adds them up over the unit's client and
 * its subsidiaries. SetKennzahlen empties the result and calls Addiere for one client after
 * another; each call adds values and notes which figures exist. Kennzahlfrage turns a month into
 * the year offset and period that the accounting expects. Missing data gives a warning and a
 * status, but does not stop the other clients.
 */
#include "liquidity/kennzahlen.h"

#include "consolidation/konsolidierung.h"
#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"
#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/mandanten.h"
#include "project/tkostprojectimp.h"
#include "toechter.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

WerteDefinition Kennzahlfrage(const TWuerfel& wuerfel, std::uint32_t bereich, const PtDate& monat) {
    constexpr std::int32_t mitAbschluss = 15;
    WerteDefinition frage;
    PtDate beginn(0), ende(0);
    // Steps back year by year until one starts no later than the month: for a month two fiscal
    // years earlier the offset drops by two. It also ends where GetNextWj finds no further year.
    while (wuerfel.GetNextWj(bereich, beginn, ende, frage.jahrVersatz).Ok() &&
           TMonatJahr(monat) < TMonatJahr(beginn))
        --frage.jahrVersatz; // where no year is left there are no values
    if (TMonatJahr(ende) < TMonatJahr(monat)) ++frage.jahrVersatz;
    TPeriode periode;
    periode.SetPeriode(monat, beginn);
    frage.periodenModus = 2;
    frage.betragsArt = 1;
    frage.wertArt = static_cast<std::int32_t>(AddWertart::Ist);
    // The last month of the fiscal year is asked for with the period mitAbschluss instead of its
    // own number.
    frage.periode = {0, ende.SameMonth(monat) ? mitAbschluss : periode.Nummer(), 0};
    return frage;
}

namespace {

Status Addiere(Liquiditaetskennzahlen& out, TKostKreis& kreis, std::uint32_t mandant, const PtDate& monat,
               TWuerfel& wuerfel) {
    constexpr Status fehlt = 1;
    std::uint32_t kreise = 0;
    (void)kreis.GetProject()->GetFibuBuKreisKost(kreise);
    const std::uint32_t bereich = wuerfel.LoadBereich(mandant, monat, kreise);
    Ref<TDataInterface> daten;
    const PtString wessen = NenneMandant(" des Mandanten ", mandant, " eines anderen Mandanten") + " für " +
                            StrmFmt(monat, 7).Text();
    // Without data this client adds nothing, and out stays as the clients before it left it.
    if (!bereich || !wuerfel.GetDataInterface(bereich, "Kennzahlen", daten.Out()).Ok()) {
        GetMessageQueue().Warn() << "Es gibt keine Daten des Rechnungswesens" << wessen << ".";
        return fehlt;
    }
    // Set as soon as one client has data, whether or not a single figure is found.
    out.gefragt = true;
    const WerteDefinition frage = Kennzahlfrage(wuerfel, bereich, monat);
    Status result;
    for (Liquiditaetskennzahl* const kennzahl : out.Alle()) {
        TIdentifikation zelle;
        zelle.SetKennzahl(kreis.GetProject()->IsCompact() ? 4 : 3, kennzahl->nummer);
        double wert = 0;
        const Status gelesen = daten->GetWert(zelle, frage, wert);
        // A figure counts as set up if any client knows it, even without a value for the month.
        // vorhanden, in contrast, needs a real value.
        kennzahl->angelegt |= gelesen.Ok() || gelesen == TDataInterface::NichtsDa;
        if (gelesen.Ok()) {
            kennzahl->wert += wert;
            kennzahl->vorhanden = true;
            // The first client that has both a value and a name gives the name; later ones don't
            // overwrite it.
            if (kennzahl->name.IsEmpty())
                (void)daten->GetTextValue(zelle, kennzahl->name,
                                          TDataInterface::TextSpaltenDefinition::Bezeichnung);
        } else if (kennzahl->nummer <= Liquiditaetskennzahlen::LetztePflicht) {
            // Only the mandatory figures are reported, also when they are set up but empty. The
            // loop goes on, so one run names all that are missing for the client.
            GetMessageQueue().Warn() << "Es fehlt die Kennzahl " << kennzahl->nummer << wessen << ".";
            result = fehlt;
        }
    }
    return result;
}

} // namespace

std::vector<Liquiditaetskennzahl*> Liquiditaetskennzahlen::Alle() {
    // These pointers lead into the object itself. They are valid only while it stays in place and
    // bestaende doesn't change its size.
    std::vector<Liquiditaetskennzahl*> alle{&kontostand};
    for (Liquiditaetskennzahl& bestand : bestaende) alle.push_back(&bestand);
    return alle;
}

Status SetKennzahlen(Liquiditaetskennzahlen& out, TKostKreis& kreis, const PtDate& monat, TWuerfel& wuerfel) {
    out = {};
    // The own client goes first, so that its names win over those of the subsidiaries.
    Status result = Addiere(out, kreis, kreis.GetProject()->GetMandant()->GetMandantNr(), monat, wuerfel);
    for (const auto& [nummer, stellen] : GetTochtermandanten(kreis))
        if (!liquidity::IsEigener(nummer, kreis)) result |= Addiere(out, kreis, nummer, monat, wuerfel);
    // Substitute names come last, because Addiere fills in a name only where it is still empty.
    for (Liquiditaetskennzahl* const kennzahl : out.Alle())
        if (kennzahl->name.IsEmpty()) kennzahl->name = "Kennzahl " + PtString(kennzahl->nummer);
    return result;
}

} // namespace zerna
