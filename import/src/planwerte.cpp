#include "planwerte.h"

#include "fwcore/periode.h"
#include "fwcore/waehrung.h"
#include "postings/eingabepuffer.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "values/wertekst.h"

#include <algorithm>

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

} // namespace

Planwertimport::Planwertimport(Importlauf& lauf, std::int32_t alternative, const Alternativplan& plan)
    : m_lauf(lauf)
    , m_alternative(alternative)
    , m_abhaengig(plan.abhaengig)
    , m_kursart(plan.kursart)
    , m_kommentare(lauf.kreis) {}

void Planwertimport::Uebernimm(Importsatz& satz) {
    const Ref<TKostWJ> wj = m_lauf.Jahr(satz.buchungsdatum, satz);
    if (!wj) return;
    satz.betraege.resize(std::max(satz.betraege.size(), monate));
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
    for (std::size_t monat = 0; monat < monate; ++monat) {
        const PtDate datum =
            TPeriode(static_cast<std::int32_t>(monat) + 1, wj.GetBeginn(), wj.GetEnde()).Datum();
        const auto von = satz.waehrung.IsEmpty() ? 1 : Plankurs(satz.waehrung, "Quell", datum, satz);
        const auto nach = !von || ziel.IsEmpty() ? 1 : Plankurs(ziel, "Ziel", datum, satz);
        if (!von || !nach) return;
        satz.betraege[monat] *= *nach / *von;
    }
}

// --- writing

void Planwertimport::Schreibe(TKostWerteKSt& werte, const TKostZeile& zeile, Importsatz& satz) const {
    const bool umkehren = m_lauf.format.vorzeichenumkehr && zeile.GetVorzUmkehr();
    const TKostArt* const art = AlsKostenart(zeile);
    const bool prozent = art && art->IsFixPercent();
    std::vector<double> fix, variabel;
    for (std::size_t periode = 0; periode < satz.betraege.size(); ++periode) {
        const double betrag = satz.betraege[periode];
        const double wert = Gerundet(m_lauf.Skaliert(umkehren && periode < monate ? -betrag : betrag));
        fix.push_back(prozent ? Gerundet(art->GetFixProzent() * wert / 100) : art ? art->GetFix() : 0);
        variabel.push_back(Gerundet(wert - fix.back()));
        satz.betraege[periode] = wert;
    }
    // The carry-forward stays unless the file has a column for it.
    const auto schreibe = [&](std::int32_t betragsart, const std::vector<double>& betraege) {
        const bool ist = zeile.IsStatistik() && satz.wertart == istMenge;
        const Status written =
            werte.SetValRange(satz.koa, static_cast<std::uint16_t>(betragsart),
                              ist ? Wertindex::Ist : Wertindex::OfAlternative(m_alternative), m_abhaengig,
                              betraege.data(), static_cast<std::int32_t>(betraege.size()), DestImport);
        satz.importiert = satz.importiert || written.Ok();
        satz.fehlerhaft = satz.fehlerhaft || !written.Ok();
    };
    if (IsMenge(zeile, satz)) return schreibe(TKostElementWerte::ZeileMenge, satz.betraege);
    switch (satz.wertart) {
    case Belegwert::Fix:
        return schreibe(TKostElementWerte::ZeileFix, satz.betraege);
    case Belegwert::Variabel:
        return schreibe(TKostElementWerte::ZeileVariabel, satz.betraege);
    default:
        schreibe(TKostElementWerte::ZeileFix, fix);
        return schreibe(TKostElementWerte::ZeileVariabel, variabel);
    }
}

void Planwertimport::SchreibeKommentare(TKostWJ& wj, Importsatz& satz) {
    if (std::ranges::all_of(satz.kommentare, &PtString::IsEmpty)) return;
    m_lauf.Speichere(wj, satz.kst);
    m_kommentare.SetWJ(&wj);
    m_kommentare.SetKStNr(satz.kst);
    if (m_kommentare.SetKommentare(satz.kommentare, satz.koa, m_alternative) < 0)
        satz.Beanstande("Die Kommentare konnten nicht gespeichert werden.");
}
