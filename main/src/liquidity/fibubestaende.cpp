/*
 * Sums key figures of the financial accounting over the unit's client and its subsidiaries for the
 * end of a month. Lies fills the account balance and the list of open items and keeps them until
 * another month is asked for; Kontostand with a month asks afresh and leaves them alone. Both go
 * through Wert, which adds up the clients one by one. Lies also reports gaps to the message queue.
 */
#include "fibubestaende.h"

#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {
namespace liquidity {

namespace {

// Figures up to 3002 are expected of everybody, and the code tests this with <=. A new optional
// figure therefore needs a higher number.
constexpr std::int32_t forderungen = 3001, verbindlichkeiten = 3002;
constexpr std::int32_t kennzahlen[] = {forderungen, verbindlichkeiten, 3005, 3006, 3007, 3008, 3009};

} // namespace

Fibubestaende::Fibubestaende(TKostKreis& kreis, const std::vector<Tochter>& toechter)
    : m_kreis(kreis)
    , m_mandanten{kreis.GetProject()->GetMandant()->GetMandantNr()}
    , m_wuerfel(MakeRef<TWuerfel>()) {
    // The unit's own client has to stay in front: Wert recognises it by that place and needs it to
    // come first.
    for (const Tochter& tochter : toechter) m_mandanten.push_back(tochter.mandant);
}

Ref<TDataInterface> Fibubestaende::Kennzahlen(std::uint32_t mandant, TMonatJahr monat) const {
    std::uint32_t kreise = 0;
    (void)m_kreis.GetProject()->GetFibuBuKreisKost(kreise);
    Ref<TDataInterface> interface;
    // The accounting areas are those of the unit's project, for subsidiaries as well. Where
    // nothing can be loaded the result is null, and callers check for that.
    const std::uint32_t bereich = m_wuerfel->LoadBereich(mandant, monat.Datum(1), kreise);
    if (bereich) (void)m_wuerfel->GetDataInterface(bereich, "Kennzahlen", interface.Out());
    return interface;
}

// Of all clients that have it. What not everybody has must be known to the unit's own accounting.
std::optional<double> Fibubestaende::Wert(std::int32_t kennzahl, TMonatJahr monat, PtString* name) const {
    constexpr std::int32_t schema = 3, kompaktschema = 4, mitAbschluss = 14;
    TIdentifikation zelle;
    zelle.SetKennzahl(m_kreis.GetProject()->IsCompact() ? kompaktschema : schema, kennzahl);
    std::optional<double> summe;
    for (const std::uint32_t mandant : m_mandanten) {
        const Ref<TDataInterface> zahlen = Kennzahlen(mandant, monat);
        if (!zahlen) continue;
        PtDate von(0), bis(0);
        (void)m_wuerfel->GetBereichsWj(zahlen->bereich, von, bis);
        // Months count from the start of the fiscal year: if it runs from April to March, June is
        // period 3. The last month gets 14 instead of 12.
        const std::int32_t periode = monat == TMonatJahr(bis) ? mitAbschluss : monat - TMonatJahr(von) + 1;
        WerteDefinition definition;
        definition.periodenModus = 2;
        definition.betragsArt = 1;
        definition.wertArt = definition.unterModus = 0;
        definition.periode = {0, periode, 0};
        double wert = 0;
        const bool eigener = mandant == m_mandanten.front();
        // An optional figure counts for a subsidiary only once the own client, asked first, has
        // given a value. If 3005 is missing there, the subsidiaries' 3005 is ignored, while their
        // 3001 would still be added.
        const bool zaehlt = eigener || summe || kennzahl <= verbindlichkeiten;
        if (zahlen->GetWert(zelle, definition, wert).Ok() && zaehlt) summe = summe.value_or(0) + wert;
        // The name comes from the own accounting only, even if there is no value.
        if (eigener && name)
            (void)zahlen->GetTextValue(zelle, *name, TDataInterface::TextSpaltenDefinition::Bezeichnung);
    }
    return summe;
}

void Fibubestaende::Lies(TMonatJahr monat) {
    // This also keeps the messages below from being repeated for the same month.
    if (monat == m_monat) return;
    m_monat = monat;
    m_kontostand = Kontostand(monat);
    m_bestaende.clear();
    bool fehlt = !m_kontostand;
    for (const std::int32_t kennzahl : kennzahlen) {
        PtString name;
        const std::optional<double> wert = Wert(kennzahl, monat, &name);
        const bool hatJeder = kennzahl <= verbindlichkeiten;
        // Only 3001 and 3002, and 3000 above, make the figures incomplete. Optional ones may be
        // missing without a message.
        fehlt |= hatJeder && !wert;
        if (name.IsEmpty()) name = "Kennzahl " + PtString(kennzahl);
        m_bestaende.push_back({kennzahl, name, wert.value_or(0), wert || hatJeder, kennzahl == forderungen});
    }
    // A client without any accounting for the month is named by itself. That explains the gap, so
    // the general hint about setting up key figures is dropped.
    for (const std::uint32_t mandant : m_mandanten) {
        if (Kennzahlen(mandant, monat)) continue;
        GetMessageQueue().Error() << "Die Finanzbuchhaltung des Mandanten " << mandant << " hat für "
                                  << StrmFmt(monat.Datum(), 7).Text()
                                  << " keine Werte. Sie fehlen in der Liquiditätsvorschau.";
        fehlt = false; // of all others, as far as anybody knows
    }
    if (fehlt)
        GetMessageQueue().Error()
            << "Startsaldo, Forderungs- und Verbindlichkeitssaldo werden über die Datawarehouse-Kennzahlen "
               "3000, 3001 und 3002 ermittelt. Diese Kennzahlen sind noch nicht vollständig angelegt. Sie "
               "können die Kennzahlen importieren und gleichzeitig Ihre Controlling-Kennzahlen "
               "aktualisieren. Dazu müssen Sie im Datawarehouse auf dem Verzeichniseintrag "
               "Controlling-Kennzahlen über die rechte Maustaste den Import der Controlling-Kennzahlen "
               "starten.";
}

} // namespace liquidity
} // namespace zerna
