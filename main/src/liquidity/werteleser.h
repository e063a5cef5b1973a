// Values of rows over the ends of fiscal years.
#pragma once

#include "monatsreihe.h"
#include "project/kostwj.h"
#include "rows/wertart.h"

#include <span>

inline namespace zerna {

class TKostKreis;

namespace liquidity {

class Werteleser {
public:
    struct Frage {
        std::uint32_t zeile = 0;
        std::uint32_t kst = 0; // 0 for the rows of the preview
        std::int32_t wertart = Wertart::Plan;
        std::int32_t alternative = 0;
        bool mengen = false;
    };

    // Of the fiscal years that the unit has now.
    explicit Werteleser(TKostKreis& kreis);

    // All of them together; without months where there is none.
    Zeitraum Jahre() const;
    // The fiscal year that a month lies in, or none of any length.
    Zeitraum JahrOf(TMonatJahr monat) const;

    // Adds the months of a period, so many times.
    void Addiere(Monatsreihe& out, const Frage& frage, const Zeitraum& zeitraum, double mal = 1) const;
    // A month of several cost centres.
    std::vector<double> JeStelle(const Frage& frage, std::span<const std::uint32_t> stellen,
                                 TMonatJahr monat) const;

private:
    struct Jahr {
        Ref<TKostWJ> wj;
        Zeitraum monate;
    };
    // Where a month stands among the answers.
    struct Ort {
        const Jahr* jahr = nullptr; // none without fiscal year
        std::int32_t wertart = 0;
        std::int32_t platz = 0;
    };

    const Jahr* Find(TMonatJahr monat) const;
    Ort OrtOf(std::int32_t wertart, TMonatJahr monat) const;

    std::vector<Jahr> m_jahre;
    TMonatJahr m_prognose; // the forecast date
};

} // namespace liquidity
} // namespace zerna
