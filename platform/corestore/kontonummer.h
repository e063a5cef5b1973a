// The number of an account, a row or a cost centre, up to 15 digits.
#pragma once

#include "objectdb/columntype.h"
#include "utilbox/rounding.h"

#include <cmath>
#include <cstdint>
#include <limits>

inline namespace zerna {

class KontoNummer {
public:
    // -1 says that none was found.
    KontoNummer(double nummer = 0)
        : m_nummer(nummer) {}

    double ToDouble() const { return m_nummer; }
    // Without fraction; 0 for what does not fit.
    std::uint32_t ToUInt32() const {
        const std::int64_t whole = Whole();
        return whole < 0 || whole > std::numeric_limits<std::uint32_t>::max()
                   ? 0
                   : static_cast<std::uint32_t>(whole);
    }
    PtString Text() const { return Whole(); }
    bool IsNone() const { return IsGleich(m_nummer, 0); }

    bool operator==(const KontoNummer& other) const { return IsGleich(m_nummer, other.m_nummer); }
    bool operator<(const KontoNummer& other) const { return IsKleiner(m_nummer, other.m_nummer); }

private:
    // Arithmetic may have left a number just below the whole one that it equals.
    std::int64_t Whole() const {
        const double fitting = std::abs(m_nummer) < 1e18 ? m_nummer : 0;
        return static_cast<std::int64_t>(fitting + std::copysign(0.0005, fitting));
    }

    double m_nummer;
};

template<> struct ColumnType<KontoNummer> {
    static constexpr const char* Sql = ColumnType<double>::Sql;
    static void Write(auto&& to, const KontoNummer& nummer) {
        ColumnType<double>::Write(to, nummer.ToDouble());
    }
    static void Read(const auto& from, KontoNummer& nummer) {
        double value;
        ColumnType<double>::Read(from, value);
        nummer = value;
    }
};

} // namespace zerna
