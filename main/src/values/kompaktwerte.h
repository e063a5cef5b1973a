// The actual amounts of a compact project. The financial accounting keeps them, on the accounts that feed the
// cost types, so they lie over the stored values of the one cost centre that there is.
#pragma once

#include "values/kontowerte.h"
#include "values/wertquelle.h"

inline namespace zerna {

namespace values {

class Kompaktwerte : public Wertauflage {
public:
    static constexpr std::uint32_t Stelle = 1;

    // Year and values outlive it.
    Kompaktwerte(TKostWJ& wj, TKostWerteContent& werte)
        : Wertauflage(werte)
        , m_wj(wj)
        , m_werte(werte) {}

    // By row, account and month. Closing entries are those of the last month.
    const std::vector<Kontowert>& Konten() const;

    Werteblock Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const override;

protected:
    std::vector<std::uint32_t> EigeneZeilen(std::uint32_t kst) const override;

private:
    std::vector<Kontowert> ReadKonten() const;
    // Amounts from before the project was compact don't count, even where no account has any.
    bool IsAusFibu(std::uint32_t nummer) const;

    TKostWJ& m_wj;
    TKostWerteContent& m_werte;
    mutable std::vector<Kontowert> m_konten;
    mutable std::uint64_t m_stand = 0; // of the master data that they were read with
};

} // namespace values

} // namespace zerna
