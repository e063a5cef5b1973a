#include "planwerte.h"

#include "fwcore/periode.h"
#include "fwcore/waehrung.h"
#include "postings/buchungslauf.h"
#include "postings/eingabepuffer.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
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

bool IsMenge(const TKostZeile& zeile, const Importsatz& satz) {
    return zeile.IsStatistik() || satz.wertart == Belegwert::Menge;
}

bool IsIstmenge(const TKostZeile& zeile, const Importsatz& satz) {
    return zeile.IsStatistik() && satz.wertart == istMenge;
}

} // namespace

Planwertimport::Planwertimport(Importlauf& lauf, std::int32_t alternative, const Alternativplan& plan)
    : m_lauf(lauf)
    , m_alternative(alternative)
    , m_kursart(plan.kursart)
    , m_kommentare(lauf.kreis) {}

void Planwertimport::Uebernimm(Importsatz& satz) {
    const Ref<TKostWJ> wj = m_lauf.Jahr(satz.buchungsdatum, satz);
    if (!wj) return;
    satz.betraege.resize(std::max(satz.betraege.size(), monate));
    satz.BegrenzeAuf(wj->GetAnzahlPerioden());
    Ref<TKostZeile> zeile;
    if (m_lauf.kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(satz.koa)).Ok()) {
        PruefeZeile(*zeile, satz);
        if (!IsMenge(*zeile, satz)) RechneUm(AlsKostenart(*zeile), *wj, satz);
    } else {
        satz.Vermisse("Zeile", satz.koa);
    }
    if (!m_lauf.PruefeKostenstelle(satz) || !zeile || satz.verworfen) return;
    TKostWerteKSt* const werte = m_lauf.Werte(*wj, satz);
    if (!werte) return;
    Skaliere(*zeile, satz);
    const std::span imJahr(satz.betraege.data(), static_cast<std::size_t>(wj->GetAnzahlPerioden()));
    if (IsIstmenge(*zeile, satz) && AendertGeschlossene(*wj, *werte, satz.koa, 0, imJahr)) {
        satz.fehlerhaft = true;
        return;
    }
    Schreibe(*werte, *zeile, satz);
    SchreibeKommentare(*wj, satz);
}

void Planwertimport::PruefeZeile(const TKostZeile& zeile, Importsatz& satz) const {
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
    const auto kursart = static_cast<KursArt>(static_cast<std::int32_t>(KursArt::Plan) + m_kursart);
    Key schluessel;
    double kurs = 0;
    if (m_lauf.waehrung->GetWaehrungsIDFromISOCode(waehrung, schluessel).Ok() &&
        m_lauf.waehrung->GetKurs(schluessel, kursart, datum, kurs).Ok())
        return kurs;
    satz.Verwirf(PtString("Zu der ") + seite + "-Währung (" + waehrung + ") ist kein Plankurs " +
                 (m_kursart ? PtString(m_kursart + 1) + " " : PtString()) + "vorhanden.");
    return std::nullopt;
}

void Planwertimport::RechneUm(const TKostArt* art, const TKostWJ& wj, Importsatz& satz) const {
    const PtString ziel = art && art->GetPlaneingabeWaehrung() ? art->GetWaehrungISO() : PtString();
    if (!m_lauf.waehrung || satz.waehrung == ziel) return;
    for (std::int32_t monat = 0; monat < wj.GetAnzahlPerioden(); ++monat) {
        const PtDate datum = TPeriode(monat + 1, wj.GetBeginn(), wj.GetEnde()).Datum();
        const auto von = satz.waehrung.IsEmpty() ? 1 : Plankurs(satz.waehrung, "Quell", datum, satz);
        const auto nach = !von || ziel.IsEmpty() ? 1 : Plankurs(ziel, "Ziel", datum, satz);
        if (!von || !nach) return;
        satz.betraege[static_cast<std::size_t>(monat)] *= *nach / *von;
    }
}

// --- writing

void Planwertimport::Skaliere(const TKostZeile& zeile, Importsatz& satz) const {
    const bool umkehren = m_lauf.format.vorzeichenumkehr && zeile.GetVorzUmkehr();
    for (std::size_t periode = 0; periode < satz.betraege.size(); ++periode) {
        double& betrag = satz.betraege[periode];
        betrag = Gerundet(m_lauf.Skaliert(umkehren && periode < monate ? -betrag : betrag));
    }
}

// The carry-forward stays unless the file has a column for it.
void Planwertimport::Schreibe(TKostWerteKSt& werte, const TKostZeile& zeile, Importsatz& satz) const {
    const std::int32_t index =
        IsIstmenge(zeile, satz) ? Wertindex::Ist : Wertindex::OfAlternative(m_alternative);
    const Status written = werte.Aendere(satz.koa, index, DestImport, [&](auto& neue) {
        const Fixanteil fixanteil = Fixanteil::Of(zeile);
        for (std::size_t periode = 0; periode < satz.betraege.size(); ++periode) {
            const double betrag = satz.betraege[periode];
            if (IsMenge(zeile, satz))
                neue[TKostElementWerte::ZeileMenge][periode] = betrag;
            else if (satz.wertart == Belegwert::Fix)
                neue[TKostElementWerte::ZeileFix][periode] = betrag;
            else if (satz.wertart == Belegwert::Variabel)
                neue[TKostElementWerte::ZeileVariabel][periode] = betrag;
            else
                fixanteil.Teile(betrag, neue, periode);
        }
    });
    satz.importiert = satz.importiert || written.Ok();
    satz.fehlerhaft = satz.fehlerhaft || !written.Ok();
}

void Planwertimport::SchreibeKommentare(TKostWJ& wj, Importsatz& satz) {
    if (std::ranges::all_of(satz.kommentare, &PtString::IsEmpty)) return;
    m_lauf.Speichere(wj, satz.kst);
    m_kommentare.SetWJ(&wj);
    m_kommentare.SetKStNr(satz.kst);
    if (m_kommentare.SetKommentare(satz.kommentare, satz.koa, m_alternative) < 0)
        satz.Beanstande("Die Kommentare konnten nicht gespeichert werden.");
}

} // namespace zerna
