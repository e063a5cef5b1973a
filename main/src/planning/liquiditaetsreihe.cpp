/*
 * Keeps two monthly series, credit limits and current account values, in memory for the fiscal
 * years of a TKostKreis and finds them by calendar month. Each year holds a working copy and the
 * values as last loaded or stored. Set changes only the working copy, and Speichere finds the
 * changed months by comparing both.
 */
#include "planning/liquiditaetsreihe.h"

#include "project/change.h"
#include "project/kostkreis.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Werte = Liquiditaetswerte;

constexpr Werte::Monate Werte::*FeldOf(Liquiditaetsreihe::Art art) {
    return art == Liquiditaetsreihe::Kreditlimit ? &Werte::kreditlimit : &Werte::kontokorrent;
}

} // namespace

Liquiditaetsreihe::Liquiditaetsreihe(TKostKreis& kreis)
    : m_kreis(kreis) {
    for (const Ref<TKostWJ>& wj : kreis.AlleWJ()) {
        const Werte werte = wj->GetLiquiditaet();
        m_jahre.push_back({wj, werte, werte});
    }
}

std::optional<Liquiditaetsreihe::Platz> Liquiditaetsreihe::Find(TMonatJahr monat) const {
    const auto jahr =
        std::ranges::find_if(m_jahre, [&](const Jahr& each) { return each.wj->IsInWJ(monat.Datum()); });
    if (jahr == m_jahre.end()) return std::nullopt;
    return Platz{static_cast<std::size_t>(jahr - m_jahre.begin()),
                 static_cast<std::size_t>(monat - TMonatJahr(jahr->wj->GetBeginn()))};
}

double Liquiditaetsreihe::Get(Art art, TMonatJahr monat) const {
    const TMonatJahr letzter = m_jahre.empty() ? TMonatJahr() : TMonatJahr(m_jahre.back().wj->GetEnde());
    // A credit limit goes on after the last year with the value of its last month, while the other
    // kind gives 0 there.
    const auto platz = Find(art == Kreditlimit ? std::min(monat, letzter) : monat);
    return platz ? (m_jahre[platz->jahr].werte.*FeldOf(art))[platz->monat] : 0;
}

Status Liquiditaetsreihe::Set(Art art, TMonatJahr monat, double wert) {
    const auto platz = Find(monat);
    if (!platz) return Status::Failed;
    (m_jahre[platz->jahr].werte.*FeldOf(art))[platz->monat] = wert;
    return Status::Done;
}

Status Liquiditaetsreihe::Speichere() {
    UnitOfWork unit(*m_kreis.GetMandantBase());
    Status stored = unit.Begun();
    std::vector<Werte> neue;
    for (const Jahr& jahr : m_jahre) {
        // Reads the year afresh and puts only the months changed here into it, so that other
        // months keep what was stored since loading. Unchanged years get an entry too, as the last
        // loop pairs neue with m_jahre by index.
        Werte& werte = neue.emplace_back(jahr.wj->GetLiquiditaet());
        if (jahr.werte == jahr.gespeicherte || !stored.Ok()) continue;
        for (const auto feld : {&Werte::kreditlimit, &Werte::kontokorrent})
            for (std::size_t monat = 0; monat < (werte.*feld).size(); ++monat)
                if ((jahr.werte.*feld)[monat] != (jahr.gespeicherte.*feld)[monat])
                    (werte.*feld)[monat] = (jahr.werte.*feld)[monat];
        stored = jahr.wj->SetLiquiditaet(werte);
    }
    if (stored.Ok()) stored = unit.Commit();
    // Both copies move on only after the commit; a failure leaves the changes pending.
    for (std::size_t i = 0; stored.Ok() && i < m_jahre.size(); ++i)
        m_jahre[i].werte = m_jahre[i].gespeicherte = neue[i];
    return stored;
}

} // namespace zerna
