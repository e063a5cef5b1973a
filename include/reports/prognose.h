// What forecast reports have in common: which months have happened and which are forecast, and what users
// choose for the forecasts.
#pragma once

#include "project/kostwj.h"
#include "rows/wertart.h"

inline namespace zerna {

class QZXMLItem;
class TKostKreis;

// The fiscal year that the forecast date lies in, or else the first one: its months up to that date have
// actual values.
struct ZERNA_API Prognosejahr {
    explicit Prognosejahr(TKostKreis& kreis);

    PtDate datum{0}; // of the forecast
    Ref<TKostWJ> wj; // null for a unit without any
    std::int32_t monate = 0;
    std::int32_t istmonate = 0;
};

struct ZERNA_API Prognosewahl {
    static constexpr std::int32_t MeisteVormonate = 12;

    bool isoliert = true;       // areas and key figures are forecast from their own months
    std::int32_t vormonate = 0; // of the year before, which count, too

    bool operator==(const Prognosewahl&) const = default;

    // As a document asks for it; `sonst` is what it doesn't name.
    static Prognosewahl Read(const QZXMLItem* wunsch, const Prognosewahl& sonst);
    static std::int32_t Vormonate(std::int32_t gewuenschte);
    // How a kind of value is asked for. Only forecasts can be isolated.
    std::int32_t Frage(std::int32_t wertart, std::int32_t marken = Wertart::Marken) const;
};

} // namespace zerna
