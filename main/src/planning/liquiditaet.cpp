// Credit limit and current account lie with each fiscal year. The liquidity preview has them as one series.
#include "planning/detailiteminfo.h"
#include "planning/infoplan.h"
#include "planning/liquiplananteil.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"

#include <algorithm>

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

// By one member after the other.
template<class T, class... M> int OrdneNach(const T& a, const T& b, M T::*... felder) {
    int ergebnis = 0;
    ((ergebnis = ergebnis ? ergebnis : Ordne(a.*felder, b.*felder)), ...);
    return ergebnis;
}

} // namespace

int TKostLiquiPlanAnteil::Compare(const TSortableItem* other, std::int32_t key) const {
    using Anteil = TKostLiquiPlanAnteil;
    const auto* const anderer = dynamic_cast<const Anteil*>(other);
    if (!anderer) return 0;
    switch (key) {
    case NachBetrag:
        return OrdneNach(*this, *anderer, &Anteil::betrag);
    case NachZeilenname:
        return OrdneNach(*this, *anderer, &Anteil::zeilenname, &Anteil::kst);
    case NachStellenname:
        return OrdneNach(*this, *anderer, &Anteil::stellenname);
    case NachZeile:
        return OrdneNach(*this, *anderer, &Anteil::zeile);
    case NachStelle:
        return OrdneNach(*this, *anderer, &Anteil::kst);
    case NachDatum:
        return OrdneNach(*this, *anderer, &Anteil::datum);
    case NachAnteil:
        return OrdneNach(*this, *anderer, &Anteil::anteil);
    case NachProzent:
        return OrdneNach(*this, *anderer, &Anteil::prozent);
    default:
        return OrdneNach(*this, *anderer, &Anteil::datum, &Anteil::zeile, &Anteil::kst);
    }
}

int TKostDetailItemInfo::Compare(const TSortableItem* other, std::int32_t key) const {
    using Info = TKostDetailItemInfo;
    const auto* const andere = dynamic_cast<const Info*>(other);
    if (!andere) return 0;
    switch (key) {
    case NachBetrag:
        return OrdneNach(*this, *andere, &Info::betrag);
    case NachName: {
        const int rueckwaerts = andere->name.Compare(name, -1, TextMode::IgnoreCase);
        return Ordne(rueckwaerts ? rueckwaerts : name.Compare(andere->name), 0);
    }
    case NachZeile:
        return OrdneNach(*this, *andere, &Info::zeile);
    case NachStelle:
        return OrdneNach(*this, *andere, &Info::kst);
    case NachAufnahme:
        return OrdneNach(*this, *andere, &Info::aufnahme);
    case NachEnde:
        return OrdneNach(*this, *andere, &Info::ende);
    case NachMandant:
        return OrdneNach(*this, *andere, &Info::mandant);
    case NachTilgung:
        return OrdneNach(*this, *andere, &Info::tilgung);
    case NachRestschuld:
        return OrdneNach(*this, *andere, &Info::restschuld);
    default:
        return OrdneNach(*this, *andere, &Info::mandant, &Info::kst, &Info::zeile);
    }
}
