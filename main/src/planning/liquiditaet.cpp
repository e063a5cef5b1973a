// Credit limit and current account lie with each fiscal year. The liquidity preview has them as one series.
#include "planning/infoplan.h"
#include "planning/liquiplananteil.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::int32_t kreditlimit = 6, kontokorrent = 7;

} // namespace

// --- the years that it is about

Status TKostInfoPlan::PrepareLiquidWJs() {
    const std::vector<Ref<TKostWJ>> jahre = LiquidWJs();
    for (const Ref<TKostWJ>& wj : jahre) {
        const Status prepared = wj->PrepareLiquid();
        if (prepared.Ok()) continue;
        for (const Ref<TKostWJ>& eines : jahre) (void)eines->UnPrepareLiquid();
        return prepared;
    }
    return Status::Done;
}

Status TKostInfoPlan::UnLockLiquidWJs() {
    Status saved;
    for (const Ref<TKostWJ>& wj : LiquidWJs()) saved |= wj->SaveAndUnPrepareLiquid();
    return saved;
}

std::vector<Ref<TKostWJ>> TKostInfoPlan::AbWJ(std::int32_t jahr) const {
    const auto& alle = m_kreis.AlleWJ();
    return m_jahr < 0 || jahr >= std::ssize(alle) ? std::vector<Ref<TKostWJ>>()
                                                  : std::vector(alle.begin() + std::max(jahr, 0), alle.end());
}
std::vector<Ref<TKostWJ>> TKostInfoPlan::LiquidWJs() const {
    return AbWJ(m_jahr - 1);
}

std::vector<std::pair<Ref<TKostWJ>, std::int32_t>> TKostInfoPlan::Monatsfolge(std::int32_t abMonat) const {
    std::vector<std::pair<Ref<TKostWJ>, std::int32_t>> monate;
    for (const Ref<TKostWJ>& wj : AbWJ(m_jahr)) {
        for (std::int32_t monat = std::max(abMonat, 0); monat < wj->GetAnzahlPerioden(); ++monat)
            monate.emplace_back(wj, monat);
        abMonat = 0;
    }
    return monate;
}

// --- series

void TKostInfoPlan::GetLiquidWerte(std::span<double> werte, std::int32_t abMonat, std::int32_t art) const {
    std::ranges::fill(werte, 0);
    const auto monate = Monatsfolge(abMonat);
    const std::size_t anzahl = std::min(monate.size(), werte.size());
    for (std::size_t i = 0; i < anzahl; ++i) {
        double jahreswerte[TKostElementWerte::Monate];
        (void)monate[i].first->GetLiquidWerte(jahreswerte, art);
        werte[i] = jahreswerte[monate[i].second];
    }
    if (art == kreditlimit && anzahl) std::ranges::fill(werte.subspan(anzahl), werte[anzahl - 1]);
}

Status TKostInfoPlan::GetKreditlimit(double& wert, std::int32_t monat) const {
    wert = 0;
    const Ref<TKostWJ> wj = FindWJ(monat < 0 ? m_jahr - 1 : m_jahr);
    if (!wj) return Status::Failed;
    if (monat < 0) monat += wj->GetAnzahlPerioden();
    if (monat < 0 || monat >= wj->GetAnzahlPerioden()) return Status::Failed;
    double jahreswerte[TKostElementWerte::Monate];
    const Status read = wj->GetLiquidWerte(jahreswerte, kreditlimit);
    wert = jahreswerte[monat];
    return read;
}

Status TKostInfoPlan::SetKontoKorrent(std::span<const double> werte, std::int32_t abMonat) {
    const auto monate = Monatsfolge(abMonat);
    if (monate.empty()) return Status::Failed;
    Status written;
    for (std::size_t i = 0; i < std::min(monate.size(), werte.size()); ++i)
        written |= monate[i].first->SetLiquidWert(werte[i], monate[i].second, kontokorrent);
    return written;
}

Status TKostInfoPlan::SetLiquidWert(double wert, std::int32_t monat, std::int32_t art) {
    const auto monate = Monatsfolge(0);
    if (monat < 0 || monat >= std::ssize(monate)) return Status::Failed;
    const auto& [wj, imJahr] = monate[static_cast<std::size_t>(monat)];
    return wj->SetLiquidWert(wert, imJahr, art);
}

// --- lines of the preview's list

namespace {

template<class T> int Ordne(const T& a, const T& b) {
    return a < b ? -1 : b < a ? 1 : 0;
}

// By the first field that differs.
template<class T, class... Feld> int OrdneNach(const T& a, const T& b, Feld T::*... felder) {
    int ergebnis = 0;
    ((ergebnis = ergebnis ? ergebnis : Ordne(a.*felder, b.*felder)), ...);
    return ergebnis;
}

} // namespace

int TKostLiquiPlanAnteil::Compare(const TSortableItem* other, std::int32_t key) const {
    const auto* const anderer = dynamic_cast<const TKostLiquiPlanAnteil*>(other);
    if (!anderer) return 0;
    const auto ordneNach = [&](auto... felder) { return OrdneNach(*this, *anderer, felder...); };
    using Anteil = TKostLiquiPlanAnteil;
    switch (key) {
    case NachBetrag:
        return ordneNach(&Anteil::betrag);
    case NachZeilenname:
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
        return ordneNach(&Info::mandant, &Info::kst, &Info::zeile);
    }
}

} // namespace zerna
