/*
 * Holds what detail plans of one fiscal year have in common. An item gives its values as a series
 * of fixed length, in which only as many entries count as the year has periods. The plan adds up
 * the series of its items and checks monthly columns read from a file. For the way into another
 * year, MonatIn matches months by the calendar and Nachfolger supplies the item to be filled.
 */
#include "planning/jahresplan.h"

#include "planeingabe.h"
#include "planning/planzeile.h"
#include "project/kostwj.h"

#include <algorithm>
#include <functional>

inline namespace zerna {

Detailwerte::Reihe TKostDetailJahresitem::GetWerte(std::int32_t art) const {
    Reihe werte{};
    for (std::size_t monat = 0; monat < m_monate; ++monat)
        werte[monat] = GetWert(art, static_cast<std::int32_t>(monat));
    return werte;
}

std::vector<double> TKostDetailJahresitem::Verteile(double wert, const Reihe& bisher, double einheit) const {
    return planning::AufSumme(wert, std::span(bisher).first(m_monate), einheit);
}

void TKostDetailJahresitem::SetzeOderVerteile(Reihe& reihe, std::int32_t monat, double wert) const {
    if (monat == Jahr)
        std::ranges::copy(Verteile(wert, reihe, 1), reihe.begin());
    else
        Setze(reihe, monat, wert);
}

TKostDetailJahresitem::Reihe TKostDetailJahresitem::ImJahr(Reihe reihe) const {
    std::fill(reihe.begin() + static_cast<std::ptrdiff_t>(m_monate), reihe.end(), 0.0);
    return reihe;
}

double Vorjahresaenderung::Auf(double wert) const {
    constexpr std::array einheiten{0.01, 1.0, 10.0, 100.0, 1000.0};
    const double neu = wert + wert * prozent / 100;
    const bool hatEinheit = rundung > 0 && rundung < std::ssize(einheiten);
    const double gerundet =
        GerundetAufEinheit(neu, hatEinheit ? einheiten[static_cast<std::size_t>(rundung)] : 0.01);
    // 300 raised by 10 percent is 330; rounded to thousands it would vanish, so the unrounded 330
    // is returned instead of 0.
    return IsNull(gerundet) ? neu : gerundet;
}

std::size_t TKostDetailJahresplan::Monate() const {
    return static_cast<std::size_t>(GetWJ().GetAnzahlPerioden());
}

std::optional<Detailwerte::Reihe> TKostDetailJahresplan::LiesMonate(const Planzeile& zeile,
                                                                    const char* spalte) const {
    const std::optional<Detailwerte::Reihe> werte = zeile.Monate(spalte);
    // In a year of 6 periods a value for the seventh month refuses the whole column, while zeros
    // there pass.
    if (!werte || std::all_of(werte->begin() + static_cast<std::ptrdiff_t>(Monate()), werte->end(), IsNull))
        return werte;
    (void)zeile.Beanstande("Das Wirtschaftsjahr hat nur " + PtString(Monate()) + " Monate, und " + spalte +
                           " hat Werte für weitere.");
    return std::nullopt;
}

TKostDetailPlan::Monatswerte TKostDetailJahresplan::GetWerte(std::int32_t art, const TKostWJ&) {
    Monatswerte summen{};
    for (const Ref<TKostDetailJahresitem>& item : Alle<TKostDetailJahresitem>())
        std::ranges::transform(summen, item->GetWerte(art), summen.begin(), std::plus());
    return summen;
}

std::int32_t TKostDetailJahresplan::MonatIn(const TKostDetailJahresplan& anderer, std::int32_t monat) const {
    // If this year starts in July and the other in January, month 0 becomes (7 + 0 + 12 - 1) % 12
    // = 6, the other's July. The added 12 keeps the difference from going negative when the starts
    // are swapped.
    return (GetWJ().GetBeginn().m_bMonat + monat + 12 - anderer.GetWJ().GetBeginn().m_bMonat) % 12;
}

Ref<TKostDetailItem> TKostDetailJahresplan::Nachfolger(const TKostDetailItem& altes, bool mitKommentar) {
    auto neues = Ref<TKostDetailItem>::Hold(Get(altes.GetNummer()));
    // An item that already has this number is reused, and nothing but its texts is overwritten
    // here.
    if (!neues) neues = CreateAbstract(altes.GetNummer());
    neues->SetBezeichnung(altes.GetBezeichnung());
    if (mitKommentar) neues->SetKommentar(altes.GetKommentar());
    return neues;
}

} // namespace zerna
