// How vouchers and batches that runs have made tell where they come from. Their texts are a format: a group's
// vouchers lead back to its members by them, and lost vouchers find their batch again.
#pragma once

#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <optional>

inline namespace zerna {
namespace postings {

// What a distribution posts, and its batches.
inline constexpr const char* Verteilungstext = "Verteilung";

// A unit of a member of the group: "Mand.4711", and its second one "Mand.4711(2)".
struct Tochterkreis {
    std::uint32_t mandant = 0;
    std::int32_t kreisNr = 0; // 0 or 1

    auto operator<=>(const Tochterkreis&) const = default;

    // The client's other unit.
    Tochterkreis Anderer() const { return {mandant, 1 - kreisNr}; }
    PtString Text() const;
    // The one that the text names.
    static std::optional<Tochterkreis> In(const PtString& text);
};

// Where a consolidation took a value from: "Konsolid.,Mand.4711(2),KSt.300".
struct Tochterstelle {
    Tochterkreis kreis;
    std::uint32_t kst = 0; // 0 for the number that the voucher has

    PtString Text() const;
    // None for the text of another voucher.
    static std::optional<Tochterstelle> Lies(const PtString& text);
};

// The batch of a month: "Konsolid. Mand.4711(2) 01.2024".
PtString Konsolidierungsstapel(const Tochterkreis& kreis, const PtDate& monat);
// None for the name of another batch.
std::optional<Tochterkreis> LiesKonsolidierungsstapel(const PtString& name);

} // namespace postings
} // namespace zerna
