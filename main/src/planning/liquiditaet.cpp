// The series of the liquidity preview, counted from the active year, and the lines of its lists.
#include "planning/infoplan.h"
#include "planning/liquiplananteil.h"

#include <algorithm>

inline namespace zerna {

TMonatJahr TKostInfoPlan::Liquiditaetsmonat(std::int32_t monat) const {
    const Ref<TKostWJ> wj = GetActiveWj();
    if (!wj) return {};
    TMonatJahr gezaehlter(wj->GetBeginn());
    // The count may run past the end of the year: with a start in October, 5 is March of the next
    // calendar year.
    return gezaehlter += monat;
}

Status TKostInfoPlan::PrepareLiquidWJs() {
    // A series that is already there is kept, together with entries not yet saved, so repeated
    // calls do no harm to them.
    if (!m_liquide) m_liquide.emplace(m_kreis);
    return Status::Done;
}

Status TKostInfoPlan::UnLockLiquidWJs() {
    if (!m_liquide) return Status::Failed;
    const Status saved = m_liquide->Speichere();
    // After a failed save the series stays, so its entries are not lost and the call can be
    // repeated.
    if (saved.Ok()) m_liquide.reset();
    return saved;
}

void TKostInfoPlan::GetLiquidWerte(std::span<double> werte, std::int32_t abMonat, std::int32_t art) const {
    std::ranges::fill(werte, 0);
    // A negative start counts as 0, so the first value then belongs to month 0 and not to abMonat;
    // SetKontoKorrent does the same.
    TMonatJahr monat = Liquiditaetsmonat(std::max(abMonat, 0));
    for (double& wert : werte) {
        if (m_liquide) wert = m_liquide->Get(static_cast<Liquiditaetsreihe::Art>(art), monat);
        monat += 1;
    }
}

Status TKostInfoPlan::GetKreditlimit(double& wert, std::int32_t monat) const {
    const TMonatJahr gefragter = Liquiditaetsmonat(monat);
    const bool gibt = m_liquide && m_liquide->Hat(gefragter);
    // A limit of 0 and a month that the series lacks both give 0; only the status tells them
    // apart.
    wert = gibt ? m_liquide->Get(Liquiditaetsreihe::Kreditlimit, gefragter) : 0;
    return gibt ? Status::Done : Status::Failed;
}

Status TKostInfoPlan::SetKontoKorrent(std::span<const double> werte, std::int32_t abMonat) {
    // Tested up front because the results of the single Set calls are dropped: a month that is not
    // taken neither stops the others nor is reported.
    if (!m_liquide || !GetActiveWj()) return Status::Failed;
    TMonatJahr monat = Liquiditaetsmonat(std::max(abMonat, 0));
    for (const double wert : werte) {
        (void)m_liquide->Set(Liquiditaetsreihe::Kontokorrent, monat, wert);
        monat += 1;
    }
    return Status::Done;
}

Status TKostInfoPlan::SetLiquidWert(double wert, std::int32_t monat, std::int32_t art) {
    if (!m_liquide) return 1;
    // A negative month is refused here, not moved to 0 as in the calls for a series, where it
    // would overwrite the value of another month.
    if (monat < 0) return Status::Failed;
    return m_liquide->Set(static_cast<Liquiditaetsreihe::Art>(art), Liquiditaetsmonat(monat), wert);
}

// --- lines of the preview's list

namespace {

template<class T> int Ordne(const T& a, const T& b) {
    // Needs nothing but the operator <, so it serves numbers, texts and dates alike.
    return a < b ? -1 : b < a ? 1 : 0;
}

// By the first field that differs.
template<class T, class... Feld> int OrdneNach(const T& a, const T& b, Feld T::*... felder) {
    // The fold runs through the fields from left to right. Once ergebnis is not 0 it is kept, and
    // later fields are no longer compared.
    int ergebnis = 0;
    ((ergebnis = ergebnis ? ergebnis : Ordne(a.*felder, b.*felder)), ...);
    return ergebnis;
}

} // namespace

int TKostLiquiPlanAnteil::Compare(const TSortableItem* other, std::int32_t key) const {
    const auto* const anderer = dynamic_cast<const TKostLiquiPlanAnteil*>(other);
    // An item of another type counts as equal, whatever the key.
    if (!anderer) return 0;
    const auto ordneNach = [&](auto... felder) { return OrdneNach(*this, *anderer, felder...); };
    using Anteil = TKostLiquiPlanAnteil;
    switch (key) {
    case NachBetrag:
        return ordneNach(&Anteil::betrag);
    case NachZeilenname:
        // Among equal row names the cost centre decides, which gives the lines of one row an order
        // of their own.
        return ordneNach(&Anteil::zeilenname, &Anteil::kst);
    case NachStellenname:
        return ordneNach(&Anteil::stellenname);
    case NachZeile:
        return ordneNach(&Anteil::zeile);
    case NachStelle:
        return ordneNach(&Anteil::kst);
    case NachDatum:
        return ordneNach(&Anteil::datum);
    case NachAnteil:
        return ordneNach(&Anteil::anteil);
    case NachProzent:
        return ordneNach(&Anteil::prozent);
    default:
        return ordneNach(&Anteil::datum, &Anteil::zeile, &Anteil::kst);
    }
}

int TKostDetailItemInfo::Compare(const TSortableItem* other, std::int32_t key) const {
    const auto* const anderes = dynamic_cast<const TKostDetailItemInfo*>(other);
    if (!anderes) return 0;
    const auto ordneNach = [&](auto... felder) { return OrdneNach(*this, *anderes, felder...); };
    using Info = TKostDetailItemInfo;
    switch (key) {
    case NachBetrag:
        return ordneNach(&Info::betrag);
    case NachName: {
        const int ohneSchreibweise = anderes->name.Compare(name, -1, TextMode::IgnoreCase);
        return Ordne(ohneSchreibweise ? ohneSchreibweise : name.Compare(anderes->name), 0);
    }
    case NachZeile:
        return ordneNach(&Info::zeile);
    case NachStelle:
        return ordneNach(&Info::kst);
    case NachAufnahme:
        return ordneNach(&Info::aufnahme);
    case NachEnde:
        return ordneNach(&Info::ende);
    case NachMandant:
        return ordneNach(&Info::mandant);
    case NachTilgung:
        return ordneNach(&Info::tilgung);
    case NachRestschuld:
        return ordneNach(&Info::restschuld);
    default:
        // A key not listed above orders by these three in turn: zeile decides only where mandant
        // and kst are equal.
        return ordneNach(&Info::mandant, &Info::kst, &Info::zeile);
    }
}

} // namespace zerna
