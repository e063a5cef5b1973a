/*
 * Lays the amounts of the financial accounting over the stored actual values of one cost centre.
 * ReadPerioden maps the months of the own year to accounting periods, ReadKonten reads the
 * accounts of each cost type for them and lets a Kontosammlung split and sum the amounts, and Read
 * puts the sums into a copy of the block below. Both lists are cached in mutable members: the
 * periods are read once, the accounts again whenever the state of the master data differs.
 * Requests for other cost centres or other kinds of value pass through unchanged.
 */
#include "kompaktwerte.h"

#include "fwcore/periode.h"
#include "fwcore/tmandant.h"
#include "fwcore/wuerfel.h"
#include "kontosammlung.h"
#include "postings/eingabepuffer.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kontenbereiche.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"
#include "wertabfrage.h"

#include <algorithm>

inline namespace zerna {

using namespace values;

namespace {

constexpr std::int32_t fibukonto = 2; // a kind of TIdentifikation
constexpr std::int32_t abschluss[] = {13, 14};

} // namespace

std::vector<Fibuperiode> Kompaktwerte::ReadPerioden() const {
    std::vector<Fibuperiode> perioden;
    const TMandant* const mandant = m_wj.GetKreis()->GetProject()->GetMandant();
    const auto wuerfel = MakeRef<TWuerfel>();
    // Without a mandant the loop doesn't run, the list stays empty, and Read falls back to what is
    // stored.
    for (std::int32_t monat = 0; mandant && monat < m_wj.GetAnzahlPerioden(); ++monat) {
        const PtDate datum = TPeriode(monat + 1, m_wj.GetBeginn(), m_wj.GetEnde()).Datum();
        const std::uint32_t bereich =
            wuerfel->LoadBereich(mandant->GetMandantNr(), datum, mandant->KostKreise());
        PtDate beginn(0), ende(0);
        Ref<TDataInterface> jahr;
        if (!wuerfel->GetBereichsWj(bereich, beginn, ende).Ok() ||
            !wuerfel->GetDataInterface(bereich, "Finanzbuchhaltung", jahr.Out()).Ok())
            continue;
        TPeriode periode;
        periode.SetPeriode(datum, beginn);
        perioden.push_back({jahr, periode.Nummer(), datum, monat});
        // If a year of twelve months ends here, index 11 gets its own entry and then those of 13
        // and 14, all with the same monat.
        if (!datum.SameMonth(ende)) continue;
        for (const std::int32_t nummer : abschluss)
            perioden.push_back({jahr, nummer, TPeriode(nummer, beginn, ende).Datum(), monat});
    }
    return perioden;
}

const std::vector<Fibuperiode>& Kompaktwerte::Perioden() const {
    if (!m_perioden) m_perioden = ReadPerioden();
    return *m_perioden;
}

std::vector<Kontowert> Kompaktwerte::ReadKonten() const {
    Kontosammlung sammlung;
    if (Perioden().empty()) return {};
    TKontenbereiche bereiche(*m_wj.GetKreis(), &m_wj);
    for (const Ref<TKostZeile>& zeile : m_wj.GetKreis()->GetZeilenVerwaltung()->Alle()) {
        if (!zeile->IsKostenart()) continue;
        Buchungswert wert{Stelle, zeile->GetNummer(), 0, Belegwert::Gesamt, 0, 0, Fixanteil::Of(*zeile)};
        for (const auto& [von, bis] : bereiche.GetFibukonten(zeile->GetNummer())) {
            std::vector<TIdentifikation> konten;
            // Years that were read together know the same accounts.
            (void)Perioden().front().jahr->GetIdentListFromTo({fibukonto, von}, {fibukonto, bis}, konten);
            for (const TIdentifikation& konto : konten) {
                for (const Fibuperiode& periode : Perioden()) {
                    WerteDefinition monat;
                    monat.periode = PtDate(0, periode.nummer, 0);
                    wert.monat = periode.monat;
                    // A period without a readable value adds nothing. Closing entries share the
                    // monat of the last month, so Verdichtet adds them to it.
                    if (periode.jahr->GetWert(konto, monat, wert.betrag).Ok())
                        sammlung.Add(wert, Fibu, konto.konto.ToDouble());
                }
            }
        }
    }
    return sammlung.Verdichtet();
}

const std::vector<Kontowert>& Kompaktwerte::Konten() const {
    // The + 1 keeps a state of 0 apart from the initial m_stand, so the first call reads in any
    // case.
    const std::uint64_t stand = m_werte.Abfrage().Stammdatenstand() + 1;
    if (stand != m_stand) m_konten = ReadKonten();
    m_stand = stand;
    return m_konten;
}

bool Kompaktwerte::IsAusFibu(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    return !Perioden().empty() &&
           m_wj.GetKreis()->GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok() &&
           zeile->IsKostenart();
}

Wertquelle::Werteblock Kompaktwerte::Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const {
    Werteblock darunter = Darunter().Read(kst, zeile, index);
    if (kst != Stelle || index != Wertindex::Ist) return darunter;
    // The search needs the accounts sorted by row, as Verdichtet leaves them.
    const auto konten = std::ranges::equal_range(Konten(), zeile, {}, &Kontowert::zeile);
    // A row without accounts keeps its stored values, unless it is a cost type that the accounting
    // covers: then zeros replace them.
    if (konten.empty() && (!darunter || !IsAusFibu(zeile))) return darunter;
    const auto werte = std::make_shared<TKostElementWerte::Block>();
    if (darunter) *werte = *darunter;
    constexpr std::size_t betraege[] = {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel};
    // The same index picks the series of the block and the part of an account's amount, so both
    // must agree on fixed and variable.
    for (const std::size_t art : betraege) {
        TKostElementWerte::Reihe& reihe = (*werte)[art];
        const std::span monate(reihe.data(), std::size_t{TKostElementWerte::Monate});
        std::ranges::fill(monate, 0.0);
        for (const Kontowert& konto : konten)
            monate[static_cast<std::size_t>(konto.monat)] += konto.werte[art];
        for (double& wert : monate) wert = GerundetAuf(wert, 6); // as exact as stored ones
    }
    return werte;
}

std::vector<std::uint32_t> Kompaktwerte::EigeneZeilen(std::uint32_t kst) const {
    std::vector<std::uint32_t> zeilen;
    if (kst != Stelle) return zeilen;
    // Equal rows are neighbours, so a look at the last one is enough to name each once.
    for (const Kontowert& konto : Konten())
        if (zeilen.empty() || zeilen.back() != konto.zeile) zeilen.push_back(konto.zeile);
    return zeilen;
}

} // namespace zerna
