/*
 * Pairs the rows and cost centres of one member unit with those of the group, creates missing ones
 * where the run allows it, and leaves the pairs in the member for the transfer of values. Ordne
 * works in a fixed order: targets of cost centres first, since questions about a row's values are
 * asked over them, then the rows, then the cost centres, whose messages depend on the rows that
 * were paired. Much of what stays out is collected in lists and named in a summary after each
 * half. MitWerten decides there whether a gap also counts as missing values.
 */
#include "stammabgleich.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/monatjahr.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"
#include "toechter.h"

#include <algorithm>

inline namespace zerna {
namespace consolidation {

Stammabgleich::Stammabgleich(Gruppenstamm& gruppe, Mitglied& mitglied, const Jahrespaar& jahre)
    : m_gruppe(gruppe)
    , m_mitglied(mitglied)
    , m_jahre(jahre)
    , m_herkunft("aus " + Kreisname(mitglied.Herkunft())) {}

void Stammabgleich::Ordne() {
    // Has to come before the rows: it fills m_zugeordnete, and with that list still empty HatWerte
    // would find no values for any row.
    const std::vector<Ziel> ziele = FindeZiele();
    for (const Ref<TKostZeile>& zeile : m_mitglied.kreis.GetZeilenVerwaltung()->Alle()) OrdneZeile(*zeile);
    MeldeZeilen();
    // A cost centre that fails here stays in m_zugeordnete too, so its values counted while the
    // rows were sorted out.
    for (const Ziel& ziel : ziele)
        if (OrdneStelle(ziel))
            m_mitglied.stellen.push_back({ziel.stelle->GetNummer(), ziel.nummer, ziel.stelle->IsVortrag()});
        else
            m_ausgelassene.push_back(ziel.stelle->GetNummer());
    MeldeStellen();
}

std::vector<std::uint32_t> Stammabgleich::MitWerten(std::span<const std::uint32_t> zeilen,
                                                    std::span<const std::uint32_t> stellen,
                                                    bool nurPlan) const {
    // A copy, so that one question without actual values doesn't change the run. With nurPlan in a
    // run that takes no plan values, neither kind is looked at and the answer is empty.
    Konsolidierungsauftrag auftrag = m_gruppe.Auftrag();
    auftrag.ist &= !nurPlan;
    return StellenMitWerten(m_mitglied, *m_jahre.von, auftrag, m_jahre.erstes, zeilen, stellen);
}

bool Stammabgleich::HatWerte(std::uint32_t zeile, bool nurPlan) const {
    return !MitWerten({&zeile, 1}, m_zugeordnete, nurPlan).empty();
}

// --- rows

void Stammabgleich::OrdneZeile(const TKostZeile& zeile) {
    const std::uint32_t nummer = zeile.GetNummer();
    const bool statistik = zeile.IsStatistik() && m_gruppe.IsSummierbar(nummer);
    // No run brings them, so a check agrees without them.
    if (zeile.IsStatistik() && m_gruppe.IsStrittig(nummer) && !m_gruppe.Auftrag().pruefen && HatWerte(nummer))
        m_gruppe.Protokoll().Vermisse();
    if (!statistik && !zeile.IsKostenart() && !zeile.IsUmlagezeile()) return;
    const Ref<TKostZeile> ziel = FindeOderLegeAn(zeile);
    if (!ziel) return;
    // The kinds have to match, but this looks at the target alone: an allocation row of the member
    // may go to a cost type of the group.
    if (statistik ? ziel->IsStatistik() : ziel->IsKostenart()) {
        // Values change sign where just one of the two rows reverses it. A refused plan still
        // leaves the pair in place for the actual values.
        m_mitglied.zeilen.push_back({.nummer = nummer,
                                     .statistik = statistik,
                                     .umkehren = zeile.GetVorzUmkehr() != ziel->GetVorzUmkehr(),
                                     .plan = PruefePlan(zeile, *ziel)});
    } else if (ziel->IsUmlagezeile() || ziel->IsKostenart()) {
        // The group has allocations of its own.
        if (!zeile.IsUmlagezeile() && HatWerte(nummer)) m_andereArt.push_back(nummer);
    } else {
        // What is left is a target of yet another kind, such as a statistics row under the number
        // of a cost type. It is named even without values.
        m_gruppe.Protokoll().Melde(
            "Die Zeile " + PtString(nummer) + " " + m_herkunft +
            " hat im Konsolidierungskreis eine abweichende Zeilenart und kann deshalb nicht konsolidiert "
            "werden. Bitte passen Sie gegebenenfalls den Zeilenstamm an und wiederholen Sie danach die "
            "Konsolidierung.");
        if (HatWerte(nummer)) m_gruppe.Protokoll().Vermisse();
    }
}

Ref<TKostZeile> Stammabgleich::FindeOderLegeAn(const TKostZeile& zeile) {
    Ref<TKostZeile> ziel = m_gruppe.Zeile(zeile.GetNummer());
    if (ziel) return ziel;
    if (!m_gruppe.Auftrag().anlageKoA) {
        m_fehlendeZeilen.push_back(zeile.GetNummer());
        return ziel;
    }
    // Null again where creation fails. That counts as missing without a look at the row's values.
    ziel = m_gruppe.LegeAn(zeile);
    const PtString wer = "Die Zeile " + PtString(zeile.GetNummer()) + " " + m_herkunft;
    if (ziel)
        m_gruppe.Protokoll().Notiere(wer + " wurde automatisch angelegt.");
    else
        m_gruppe.Protokoll().Vermisse(wer + " konnte nicht automatisch angelegt werden.");
    return ziel;
}

// Only amounts in the same currency add up, and only where the group keeps amounts.
bool Stammabgleich::PruefePlan(const TKostZeile& zeile, const TKostZeile& ziel) {
    const auto* const eigene = dynamic_cast<const TKostArt*>(&zeile);
    const auto& andere = static_cast<const TKostArt&>(ziel);
    // Empty unless plan values are entered in a currency of the row's own. A member's row in USD
    // thus fits a group's row in USD, but not one that gives the empty text; two empty ones fit.
    const auto waehrung = [](const TKostArt* art) {
        const bool fremd = art && art->GetPlaneingabeWaehrung() && !art->IsProzPlanung();
        return fremd ? art->GetWaehrungISO() : PtString();
    };
    // Percent planning is tested first, since the currency text of such a row is empty and the
    // comparison could miss it.
    const char* const grund =
        andere.IsProzPlanung() ? "Im Konsolidierungskreis wird sie in Prozent einer anderen Zeile geplant."
        : waehrung(eigene) != waehrung(&andere) ? "Die Währungseinstellungen sind nicht übereinstimmend."
                                                : nullptr;
    // A plan that doesn't fit stays out in a run without plan values, too, but then no message is
    // needed.
    if (!grund || !m_gruppe.Auftrag().plan) return !grund;
    if (HatWerte(zeile.GetNummer(), true))
        m_gruppe.Protokoll().Vermisse("Die Planwerte der Zeile " + PtString(zeile.GetNummer()) + " " +
                                      m_herkunft + " werden nicht übernommen. " + grund);
    return false;
}

void Stammabgleich::MeldeZeilen() {
    Laufprotokoll& protokoll = m_gruppe.Protokoll();
    if (!m_fehlendeZeilen.empty()) {
        protokoll.Melde("Es fehlen " + Aufzaehlung(m_fehlendeZeilen, "Zeilen") + " " + m_herkunft +
                        " (automatische Anlage inaktiv).");
        if (!MitWerten(m_fehlendeZeilen, m_zugeordnete).empty()) protokoll.Vermisse();
    }
    if (!m_andereArt.empty())
        protokoll.Vermisse("Es fehlen die Werte von " + Aufzaehlung(m_andereArt, "Zeilen") + " " +
                           m_herkunft + ", die im Konsolidierungskreis eine andere Zeilenart haben.");
}

// --- cost centres

std::vector<Stammabgleich::Ziel> Stammabgleich::FindeZiele() {
    std::vector<Ziel> ziele;
    for (const Ref<TKostStelle>& stelle : m_mitglied.kreis.GetStellenVerwaltung()->Alle()) {
        if (stelle->IsBereich()) continue;
        std::uint32_t nummer = 0;
        const bool found =
            m_mitglied.einstellungen.GetDestKSt(nummer, m_mitglied.kreisNr, stelle->GetNummer()).Ok();
        (found ? m_zugeordnete : m_ohneZiel).push_back(stelle->GetNummer());
        if (found) ziele.push_back({stelle, nummer});
    }
    return ziele;
}

bool Stammabgleich::OrdneStelle(const Ziel& ziel) {
    const Ref<TKostStelle> stelle = m_gruppe.Stelle(ziel.nummer);
    if (!stelle) return LegeAn(ziel);
    if (stelle->IsBereich()) {
        m_gruppe.Protokoll().Melde("Die Kostenstelle " + PtString(ziel.nummer) +
                                   " ist im Konsolidierungskreis ein Bereich und kann deshalb nicht "
                                   "konsolidiert werden. - Ursprung: " +
                                   Ursprung(ziel) + " (automatische Anlage inaktiv).");
        return false;
    }
    const Konsolidierungsauftrag& auftrag = m_gruppe.Auftrag();
    // Benenne changes the group, so it has to stand behind the test that this run is no check.
    if (auftrag.abgleichBez && !auftrag.pruefen && m_gruppe.Benenne(*stelle, ziel.stelle->GetBezeichnung(-1)))
        m_benannte.push_back(ziel.nummer);
    return true;
}

bool Stammabgleich::LegeAn(const Ziel& ziel) {
    Laufprotokoll& protokoll = m_gruppe.Protokoll();
    const PtString wer = "Die Kostenstelle " + PtString(ziel.nummer);
    // Lies before the start of the member's year. A cost centre closed by then isn't created; one
    // that the group has already doesn't come through here and is paired all the same.
    const PtDate vorjahr = TMonatJahr::Verschoben(m_jahre.von->GetBeginn().Monat(), -1);
    if (!m_gruppe.Auftrag().anlageKSt) {
        protokoll.Melde(wer + " fehlt - Ursprung: " + Ursprung(ziel) + " (automatische Anlage inaktiv).");
    } else if (ziel.stelle->IsAbgerechnetPer(vorjahr)) {
        m_gesperrte.push_back(ziel.stelle->GetNummer());
    } else if (m_gruppe.LegeAn(*ziel.stelle, ziel.nummer)) {
        protokoll.Notiere(wer + " wurde automatisch angelegt. - Ursprung: " + Ursprung(ziel));
        return true;
    } else {
        protokoll.Melde(wer + " konnte nicht automatisch angelegt werden. - Ursprung: " + Ursprung(ziel));
    }
    return false;
}

PtString Stammabgleich::Ursprung(const Ziel& ziel) const {
    // Units count from 0 inside and from 1 in messages: kreisNr 0 reads as Kost 1.
    return "Mandant " + PtString(m_mitglied.Mandant()) + " Kost " + PtString(m_mitglied.kreisNr + 1) +
           " KSt " + PtString(ziel.stelle->GetNummer());
}

void Stammabgleich::MeldeStellen() {
    Laufprotokoll& protokoll = m_gruppe.Protokoll();
    if (!m_gesperrte.empty())
        protokoll.Melde(Aufzaehlung(m_gesperrte, "Kostenstellen") + " " + m_herkunft +
                        " wurden nicht automatisch angelegt, da sie bereits im Vorjahr gesperrt sind.");
    if (!m_benannte.empty())
        protokoll.Notiere("Es wurden die Bezeichnungen von " + Aufzaehlung(m_benannte, "Kostenstellen") +
                          " " + m_herkunft + " abgeglichen.");
    std::vector<std::uint32_t> zeilen;
    // Just the paired rows are asked about below; the others were dealt with when the rows were
    // reported.
    for (const Zeilenpaar& paar : m_mitglied.zeilen) zeilen.push_back(paar.nummer);
    if (!MitWerten(zeilen, m_ausgelassene).empty()) protokoll.Vermisse();
    if (const auto ohneZiel = MitWerten(zeilen, m_ohneZiel); !ohneZiel.empty()) {
        protokoll.Melde("Es fehlen die Werte von " + Aufzaehlung(ohneZiel, "Kostenstellen") + " " +
                        m_herkunft + ", die zu keiner Kostenstelle der Konsolidierung gehören.");
        // No run brings them, so the group agrees with its members without them.
        if (!m_gruppe.Auftrag().pruefen) protokoll.Vermisse();
    }
}

} // namespace consolidation
} // namespace zerna
