// German order in one walk over both texts: the first different letter decides, and only between texts of the
// same letters the first different accent, then the first different case, then the bytes.
#include "utilbox/characters.h"
#include "utilbox/ptstring.h"

#include <algorithm>
#include <utf8proc.h>

inline namespace zerna {

namespace {

constexpr auto options =
    static_cast<utf8proc_option_t>(UTF8PROC_DECOMPOSE | UTF8PROC_STRIPMARK | UTF8PROC_CASEFOLD);

// A stroke through a letter is an accent to people, but not to the tables of Unicode.
constexpr std::u32string_view struck = U"øłđ";
constexpr std::u32string_view plain = U"old";

struct Letter {
    char32_t base;
    bool accent;
    bool upper;
};

class Letters {
public:
    explicit Letters(std::string_view text)
        : m_rest(text) {}

    bool AtEnd() const { return m_rest.empty() && !m_second; }
    Letter Take() {
        if (m_second) return {std::exchange(m_second, U'\0'), true, false};
        const char32_t character = TakeCharacter(m_rest);
        const char32_t lower = LowerCase(character);
        const char32_t base = lower < 0x80 ? lower : Base(lower);
        return {base, base != lower, lower != character};
    }

private:
    // The letter without its accent; of ß the first s, the second one follows.
    char32_t Base(char32_t lower) {
        if (const std::size_t place = struck.find(lower); place != struck.npos) return plain[place];
        utf8proc_int32_t letters[4] = {};
        int boundary = 0;
        const utf8proc_ssize_t count = utf8proc_decompose_char(static_cast<utf8proc_int32_t>(lower), letters,
                                                               std::size(letters), options, &boundary);
        if (count < 1) return lower;
        m_second = static_cast<char32_t>(letters[1]);
        return static_cast<char32_t>(letters[0]);
    }

    std::string_view m_rest;
    char32_t m_second = U'\0';
};

bool ContinuesCharacter(std::string_view text, std::size_t byte) {
    return byte < text.size() && !BeginsCharacter(text[byte]);
}

// Where the texts begin to differ, at the start of a character.
std::size_t SamePart(std::string_view a, std::string_view b) {
    const auto differs = std::mismatch(a.begin(), a.end(), b.begin(), b.end()).first;
    auto end = static_cast<std::size_t>(differs - a.begin());
    while (end > 0 && (ContinuesCharacter(a, end) || ContinuesCharacter(b, end))) --end;
    return end;
}

} // namespace

int CompareGerman(std::string_view a, std::string_view b) {
    const std::size_t same = SamePart(a, b);
    Letters left(a.substr(same));
    Letters right(b.substr(same));
    int accents = 0;
    int cases = 0;
    while (!left.AtEnd() && !right.AtEnd()) {
        const Letter l = left.Take();
        const Letter r = right.Take();
        if (l.base != r.base) return l.base < r.base ? -1 : 1;
        if (accents == 0) accents = l.accent - r.accent;
        if (cases == 0) cases = l.upper - r.upper;
    }
    if (!left.AtEnd() || !right.AtEnd()) return left.AtEnd() ? -1 : 1;
    if (accents != 0) return accents;
    return cases != 0 ? cases : a.compare(b);
}

} // namespace zerna
