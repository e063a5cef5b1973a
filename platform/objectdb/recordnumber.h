// Records name others by the numbers that people know. A field that holds one says so where it is declared,
// so that a database can be asked who uses a number:
//     v.Field("m_ulZeile", &KostBankAufteilung::m_ulZeile, NamedRecord{"KostZeile", Role::Owner});
// An array says it for each of its elements.
#pragma once

#include "objectdb/ptobjectid.h"

#include <cstdint>
#include <string_view>

inline namespace zerna {

// What the named record is to the one that holds its number.
enum class Role : std::uint8_t {
    Owner,  // what is stored here is a part of what it has
    Basis,  // results rest on it
    Choice, // it is shown, or preset; another one would do
};

struct NamedRecord {
    const char* of; // its class
    Role role;
    // Other columns of the declaration, null without:
    const char* last = nullptr;  // ends the range that begins here; a single number repeats itself or has 0
    const char* where = nullptr; // says in SQL when the field holds such a number
    const char* unit = nullptr;  // tells whose the number is, where that is not the partition of the record

    constexpr NamedRecord UpTo(const char* column) const { return {of, role, column, where, unit}; }
    constexpr NamedRecord Where(const char* condition) const { return {of, role, last, condition, unit}; }
    constexpr NamedRecord In(const char* column) const { return {of, role, last, where, column}; }
};

// Who names a record in a partition.
struct NumberQuestion {
    std::string_view of; // its class
    std::uint32_t number = 0;
    std::uint32_t partition = 0;
    std::int32_t unit = 0;
    bool isOwn = true; // the partition belongs to that unit; else only fields that tell the unit count
};

struct NumberUse {
    PtObjectId record; // that holds the number
    Role role;
};

} // namespace zerna
