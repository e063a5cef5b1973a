// The actual amounts of a compact project. The financial accounting keeps them, on the accounts that feed the
// cost types, so they lie over the stored values of the one cost centre that there is.
#pragma once

#include "fwcore/datainterface.h"
#include "values/kontowerte.h"
#include "values/wertquelle.h"

#include <optional>

inline namespace zerna {

namespace values {

// A month of the fiscal year, or closing entries behind it, as the financial accounting counts them: it may
// have other fiscal years.
struct Fibuperiode {
    Ref<TDataInterface> jahr;
    std::int32_t nummer = 0; // in it
    PtDate datum{0};
    std::int32_t monat = 0; // of the own year, 0 the first
};

class Kompaktwerte : public Wertauflage {
public:
    static constexpr std::uint32_t Stelle = 1;

    // Year and values outlive it.
    Kompaktwerte(TKostWJ& wj, TKostWerteContent& werte)
        : Wertauflage(werte)
        , m_wj(wj)
        , m_werte(werte) {}

    // Without the months that the accounting doesn't have. Closing entries follow the month that its year
    // ends with.
    const std::vector<Fibuperiode>& Perioden() const;
    // By row, account and month.
    const std::vector<Kontowert>& Konten() const;

    Werteblock Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const override;

protected:
    std::vector<std::uint32_t> EigeneZeilen(std::uint32_t kst) const override;

private:
    std::vector<Fibuperiode> ReadPerioden() const;
    std::vector<Kontowert> ReadKonten() const;
    // Amounts from before the project was compact don't count, even where no account has any.
    bool IsAusFibu(std::uint32_t nummer) const;

    TKostWJ& m_wj;
    TKostWerteContent& m_werte;
    mutable std::optional<std::vector<Fibuperiode>> m_perioden; // read once, as the accounting itself
    mutable std::vector<Kontowert> m_konten;
    mutable std::uint64_t m_stand = 0; // of the master data that they were read with
};

} // namespace values

} // namespace zerna
