/*
 * Writes the name of a cell and the choice of its value as text and reads them back. The table of
 * fields serves printing, reading and overloading alike, so a plain number field is added in one
 * place. For reading, a Scanner takes pieces off the front of the text while ReadCell and
 * ReadFields follow the grammar. ScanFrom accepts the result only when nothing is left over.
 */
#include "fwcore/wertedefinition.h"

#include <charconv>
#include <string>
#include <string_view>
#include <tuple>

inline namespace zerna {

namespace {

// The measure for "not set". A field given its default on purpose, such as wertart=5, looks the
// same as one never given: it is not printed and overrides nothing.
const WerteDefinition unset;

struct Field {
    std::string_view name;
    std::int32_t WerteDefinition::*member;

    bool IsSetIn(const WerteDefinition& definition) const { return definition.*member != unset.*member; }
};

// Names must be in lower case, because the Scanner lowers the text before comparing. PrintTo
// writes the fields in this order.
constexpr Field fields[] = {
    {"periodenmodus", &WerteDefinition::periodenModus}, {"betragsart", &WerteDefinition::betragsArt},
    {"jahrversatz", &WerteDefinition::jahrVersatz},     {"wertart", &WerteDefinition::wertArt},
    {"untermodus", &WerteDefinition::unterModus},       {"planindex", &WerteDefinition::planIndex},
};

std::string CellText(const TIdentifikation& von, const TIdentifikation& bis) {
    const auto number = [](const KontoNummer& nummer) { return nummer.Text().Utf8(); };
    if (von.art == 6) return "kz[" + std::to_string(von.schema) + "," + std::to_string(von.kennzahl) + "]";
    if (von.IsKost())
        return (von.art == 4 ? "ko1[" : "ko2[") + number(von.zeile) + "][" + number(von.kst) + "]";
    // Account kinds 3, 7 and 8 are also written as "kto[" and so come back as 2; the ordering
    // treats them as the same.
    if (von.art != 1 && !von.IsKonto()) return {};
    // An end equal to the start is no range: 4400 to 4400 is written as one number.
    const bool isRange = !bis.konto.IsNone() && !(bis.konto == von.konto);
    return (von.art == 1 ? "bil[" : "kto[") + number(von.konto) +
           (isRange ? "-" + number(bis.konto) : std::string()) + "]";
}

// Takes one piece after the other from the front of a text, whatever its case.
class Scanner {
public:
    explicit Scanner(const PtString& text)
        : m_text(text.ToLower().Utf8())
        , m_rest(m_text) {}
    // m_rest points into m_text, so a copy would look into the text of the original.
    Scanner(const Scanner&) = delete;
    Scanner& operator=(const Scanner&) = delete;

    bool IsAtEnd() const { return m_rest.empty(); }
    // Takes nothing on a mismatch, so callers can try one alternative after the other.
    bool Take(std::string_view piece) {
        if (!m_rest.starts_with(piece)) return false;
        m_rest.remove_prefix(piece.size());
        return true;
    }
    // Accepts a leading minus, but no plus sign or blanks. A number too large for its type fails,
    // and nothing is taken then.
    template<class N> bool Number(N& number) {
        const char* begin = m_rest.data();
        const auto [end, fault] = std::from_chars(begin, begin + m_rest.size(), number);
        if (fault != std::errc()) return false;
        m_rest.remove_prefix(static_cast<std::size_t>(end - begin));
        return true;
    }
    bool Number(KontoNummer& nummer) {
        std::int64_t number = 0;
        if (!Number(number)) return false;
        nummer = static_cast<double>(number);
        return true;
    }

private:
    // Must stay before m_rest, which is initialised from it.
    std::string m_text;
    std::string_view m_rest;
};

bool ReadRange(Scanner& scanner, TIdentifikation& von, TIdentifikation& bis) {
    if (!scanner.Number(von.konto)) return false;
    bis = von;
    // In "4400-4499" the first number ends at the dash, as a minus counts only in front. After a
    // dash a number is required, so "kto[4400-]" fails.
    return !scanner.Take("-") || scanner.Number(bis.konto);
}

std::int32_t ReadKind(Scanner& scanner) {
    const struct {
        std::string_view name;
        std::int32_t art;
    } kinds[] = {{"bil[", 1}, {"kto[", 2}, {"ko1[", 4}, {"ko2[", 5}, {"kz[", 6}};
    for (const auto& kind : kinds) {
        if (scanner.Take(kind.name)) return kind.art;
    }
    return 0;
}

bool ReadCell(Scanner& scanner, TIdentifikation& von, TIdentifikation& bis) {
    von.art = ReadKind(scanner);
    if (von.art == 0) return false;
    if (von.art == 1 || von.art == 2) return ReadRange(scanner, von, bis) && scanner.Take("]");

    // For a unit, "][" closes the row and opens the cost centre in one piece, so one "]" remains
    // in either form: "ko1[10]" and "ko1[10][200]" both end alike.
    const bool read = von.art == 6
                          ? scanner.Number(von.schema) && scanner.Take(",") && scanner.Number(von.kennzahl)
                          : scanner.Number(von.zeile) && (!scanner.Take("][") || scanner.Number(von.kst));
    bis = von;
    return read && scanner.Take("]");
}

bool ReadField(Scanner& scanner, WerteDefinition& definition) {
    for (const Field& field : fields) {
        if (scanner.Take(field.name)) return scanner.Take("=") && scanner.Number(definition.*field.member);
    }
    if (scanner.Take("kst=")) return scanner.Number(definition.kst);
    // The equals sign is part of the piece, which keeps "periode" apart from "periodenmodus".
    if (scanner.Take("periode=")) return scanner.Number(definition.periode.m_bMonat);
    // Eight bits, as the offset lies in the month of the date: -128 to 127, anything beyond fails.
    // The day marks it as an offset, and Versatz() turns the month back into a signed number. An
    // offset of 0 counts as not set.
    std::int8_t offset = 0;
    if (!scanner.Take("versatz=") || !scanner.Number(offset)) return false;
    definition.periode = {0, offset, WerteDefinition::TagVersatz};
    return true;
}

bool ReadFields(Scanner& scanner, WerteDefinition& definition) {
    if (!scanner.Take("{")) return true;
    // At least one field must follow the brace, so "{}" fails.
    do {
        if (!ReadField(scanner, definition)) return false;
    } while (scanner.Take(","));
    return scanner.Take("}");
}

} // namespace

bool operator<(const TIdentifikation& a, const TIdentifikation& b) {
    const auto keys = [](const TIdentifikation& id) {
        // The four account kinds become 2, so that the same account under different kinds compares
        // as equal.
        return std::tuple(id.IsKonto() ? 2 : id.art, id.schema, id.kennzahl, id.konto, id.zeile, id.kst);
    };
    return keys(a) < keys(b);
}

void WerteDefinition::Overload(const WerteDefinition& other) {
    for (const Field& field : fields) {
        // With wertArt 1 here and 5 in the other, 1 stays; with 0 in the other, it becomes 0.
        if (field.IsSetIn(other)) this->*field.member = other.*field.member;
    }
    if (!other.kst.IsNone()) kst = other.kst;
    // Taken whole, since the day tells whether the month is a period or an offset.
    if (other.periode.m_bMonat != 0) periode = other.periode;
}

PtString PrintTo(const WerteDefinition& definition, const TIdentifikation& von, const TIdentifikation& bis) {
    std::string list;
    const auto add = [&list](std::string_view name, const std::string& value) {
        // The first field opens the brace, so a definition with nothing set leaves the bare cell.
        // Key figure 12 of scheme 3 with wertArt 1 and offset -1 gives
        // "kz[3,12]{wertart=1,versatz=-1}".
        list.append(list.empty() ? "{" : ",").append(name).append("=").append(value);
    };
    for (const Field& field : fields) {
        if (field.IsSetIn(definition)) add(field.name, std::to_string(definition.*field.member));
    }
    if (!definition.kst.IsNone()) add("kst", definition.kst.Text().Utf8());
    // Asked first, because an offset has a month other than 0 as well.
    if (definition.IsVersatz())
        add("versatz", std::to_string(definition.Versatz()));
    else if (definition.periode.m_bMonat != 0)
        add("periode", std::to_string(definition.periode.m_bMonat));
    return CellText(von, bis) + (list.empty() ? list : list + "}");
}

Status ScanFrom(const PtString& text, WerteDefinition& definition, TIdentifikation& von,
                TIdentifikation& bis) {
    definition = {};
    von = {};
    bis = {};
    Scanner scanner(text);
    if (ReadCell(scanner, von, bis) && ReadFields(scanner, definition) && scanner.IsAtEnd())
        return Status::Done;
    // A failure may come after some parts were filled in, so all three are emptied again.
    definition = {};
    von = {};
    bis = {};
    return Status::Failed;
}

} // namespace zerna
