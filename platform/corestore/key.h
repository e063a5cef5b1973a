// The key of a currency or an evaluation scheme. 0 is the home currency, or none; 1 Euro, 2 DM, 3 Schilling.
#pragma once

#include "objectdb/columntype.h"

#include <cstdint>

inline namespace zerna {

class Key {
public:
    explicit Key(std::int32_t value = 0)
        : m_value(value) {}

    std::int32_t Value() const { return m_value; }
    PtString Text() const { return m_value; }
    bool IsSet() const { return m_value != 0; }

    bool operator==(const Key&) const = default;

private:
    std::int32_t m_value;
};

template<> struct ColumnType<Key> {
    static constexpr const char* Sql = "INTEGER";
    static void Write(auto&& to, Key key) { to.Put(std::int64_t{key.Value()}); }
    static void Read(const auto& from, Key& key) { key = Key(static_cast<std::int32_t>(from.Int())); }
};

} // namespace zerna
