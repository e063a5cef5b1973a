/*
 * Picks the fiscal years around a key date and lays out report columns for them. The constructor
 * settles the list of years once, in the order in which the unit hands them out, and the other
 * methods only read it. Spalten gives its columns as offsets from the first year, whose begin
 * Beginn returns, so the two results belong together.
 */
#include "dokumentjahre.h"

#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtsarten.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {

using namespace hostitems;

Dokumentjahre::Dokumentjahre(TKostKreis& kreis, const PtDate& stichtag, const QZXMLItem* wunsch)
    : m_kreis(kreis)
    , m_stichtag(stichtag) {
    // Without an item each wish counts as 0, which leaves just the year of the date.
    const auto zahl = [&](const char* name) { return wunsch ? wunsch->GetInt(name, 0) : 0; };
    const std::int32_t davor = std::max(zahl("anzahlvorjahr"), 0);
    const std::int32_t danach = std::max(zahl("anzahlplanjahr"), 0);
    const bool ohneAktuelles = zahl("ohneaktjahr") == 1;

    Ref<TKostWJ> aktuelles;
    // If neither the date nor the unit yields a year, the list stays empty and Beginn falls back
    // to the date.
    if (!kreis.GetKostWJAt(stichtag, aktuelles.Out()).Ok() && !kreis.GetKostWJAktuell(aktuelles.Out()).Ok())
        return;
    const std::int32_t nummer = aktuelles->GetNummer();
    for (const Ref<TKostWJ>& wj : kreis.AlleWJ()) {
        const std::int32_t abstand = wj->GetNummer() - nummer;
        // The middle year goes only if years are wanted on exactly one side. With 1 before and 1
        // behind it stays, or there would be a gap; with 0 and 0 it stays as the only one.
        const bool weggelassen = abstand == 0 && ohneAktuelles && (davor > 0) != (danach > 0);
        if (abstand >= -davor && abstand <= danach && !weggelassen) m_jahre.push_back(wj);
    }
    // Reached when the middle year was left out but the wanted neighbours don't exist.
    if (m_jahre.empty()) m_jahre.push_back(aktuelles);
}

PtDate Dokumentjahre::Beginn() const {
    return m_jahre.empty() ? m_stichtag : m_jahre.front()->GetBeginn();
}

Ref<TKostSpaltenSchema> Dokumentjahre::Spalten(std::int32_t art, std::int32_t alternative,
                                               std::int32_t sprache) const {
    const bool istwerte = art == Istwertedokument;
    auto schema = MakeRef<TKostSpaltenSchema>(1000u, 0);
    const auto spalte = [&](std::uint16_t zeitraum, std::int32_t monat, const PtString& titel) -> auto& {
        TKostSpaltenSchema::sSpalte& neu = schema->AddSpalte();
        neu.op[0].wertart = istwerte ? Wertart::Ist : Wertart::Plan;
        neu.op[0].alternative = alternative;
        neu.op[0].zeitraum = zeitraum;
        neu.op[0].monat = MonatErster;
        neu.op[0].offset = static_cast<std::int16_t>(monat);
        neu.titel[0] = titel;
        neu.nurTitel = true;
        return neu;
    };
    std::int32_t erster = 0; // month of the year, counted from the begin of the first one
    std::int32_t jahr = 0; // the same for whole years, which count twelve months each, however short they are
    for (const Ref<TKostWJ>& wj : m_jahre) {
        const std::int32_t monate = wj->GetAnzahlPerioden();
        const TPeriode heute = wj->PeriodeOf(m_stichtag);
        // A date in month 5 of 12 shows five months and makes the other seven empty columns. In
        // the last month the year counts as complete.
        const bool angebrochen = istwerte && wj->IsInWJ(m_stichtag) && heute.Nummer() < monate;
        const std::int32_t gezeigt = angebrochen ? heute.Nummer() : monate;
        for (std::int32_t i = 0; i < monate; ++i) {
            const PtDate monat = TMonatJahr::Verschoben(wj->GetBeginn().Monat(), i);
            auto& neu = spalte(ZeitMonat, erster + i, StrmFmt(monat, sprache == 0 ? 43 : 9).Text());
            if (i < gezeigt)
                neu.grafik = 1;
            else
                neu.art = ArtLeer;
        }
        // If the first year has 12 months and the second is cut at month 5, its total gets offset
        // 12 + 5 - 1 = 16. A complete second year gets 12, even after a first year of six months.
        spalte(angebrochen ? ZeitLaufendesJahr : ZeitJahr, angebrochen ? erster + gezeigt - 1 : jahr,
               m_kreis.GetProject()->GetTranslation("Gesamt", sprache));
        erster += monate;
        jahr += 12;
    }
    return schema;
}

} // namespace zerna
