/*
 * Reads a text of numbers and ranges into pairs of first and last, taking each piece off the front
 * of a view. "1-3; 5, 9-7" gives (1,3) and (5,5), as a reversed range is dropped.
 */
#include "fwcore/multibereich.h"

#include <algorithm>
#include <charconv>
#include <limits>

inline namespace zerna {

namespace {

void Skip(std::string_view& text, std::string_view characters) {
    // Where nothing else follows, the search gives npos, which min cuts down to the whole text.
    text.remove_prefix(std::min(text.find_first_not_of(characters), text.size()));
}

// Takes the number off that the text begins with; 0 without one.
std::uint32_t TakeNumber(std::string_view& text) {
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    // A number too large for 32 bits counts as the largest one, its digits taken off all the same.
    return error == std::errc::result_out_of_range ? std::numeric_limits<std::uint32_t>::max() : number;
}

} // namespace

std::vector<std::pair<std::uint32_t, std::uint32_t>> TMultiBereich::Read(const PtString& text) {
    std::vector<std::pair<std::uint32_t, std::uint32_t>> bereiche;
    std::string_view rest = text.Utf8();
    while (true) {
        Skip(rest, ";, ");
        const std::uint32_t von = TakeNumber(rest);
        // A zero, the end or any other character ends the reading: "1;x;3" gives only (1,1).
        if (von == 0) return bereiche;
        std::uint32_t bis = von;
        Skip(rest, " ");
        if (rest.starts_with('-')) {
            Skip(rest, "- ");
            bis = TakeNumber(rest);
        }
        if (bis >= von) bereiche.emplace_back(von, bis);
    }
}

} // namespace zerna
