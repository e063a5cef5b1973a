/*
 * Translates the formula text of a row or column into steps in postfix order, and computes those
 * steps for one cell on a stack. The reader descends from sums through products to factors, and
 * each level appends its operator once both operands are in the list, so precedence and brackets
 * are settled by the order alone. Rechne then needs no knowledge of the syntax: it walks the
 * steps, asks the caller for referenced values and hands an empty value on through the arithmetic.
 */
#include "fwcore/ansichtsformel.h"

#include "utilbox/rounding.h"

#include <charconv>
#include <string>
#include <string_view>

inline namespace zerna {

class Formelleser {
public:
    using Schritt = Ansichtsformel::Schritt;
    using Bezug = Ansichtsformel::Bezug;

    Formelleser(std::string_view text, std::vector<Schritt>& schritte)
        : m_rest(text)
        , m_schritte(schritte) {}

    // A closing "%" becomes a multiplication of the whole result: "Col[1]/Col[2]%" with 1 and 4
    // yields 0.25 * 100 = 25. Anything but blanks after that makes the text invalid.
    bool Lies() {
        if (!Summe()) return false;
        if (Nimm("%")) {
            m_schritte.push_back({Schritt::Zahl, 100});
            m_schritte.push_back({Schritt::Mal});
        }
        return m_rest.find_first_not_of(' ') == std::string_view::npos;
    }

private:
    // Leading blanks go even when the piece does not follow; nothing else is consumed then, so the
    // caller can try the next alternative.
    bool Nimm(std::string_view stueck) {
        m_rest.remove_prefix(std::min(m_rest.find_first_not_of(' '), m_rest.size()));
        if (!m_rest.starts_with(stueck)) return false;
        m_rest.remove_prefix(stueck.size());
        return true;
    }
    // Skips no blanks itself and relies on a preceding Nimm for that. The sign in "Row[-3]" is
    // read here, and decimals need a point whatever the locale.
    template<class N> bool Zahl(N& zahl) {
        const char* const anfang = m_rest.data();
        const auto [ende, fehler] = std::from_chars(anfang, anfang + m_rest.size(), zahl);
        m_rest.remove_prefix(static_cast<std::size_t>(ende - anfang));
        return fehler == std::errc();
    }

    struct Zeichen {
        std::string_view text;
        Schritt::Art art;
    };
    // Operands with one of two signs between them, from left to right.
    bool Kette(const Zeichen (&zeichen)[2], bool (Formelleser::*operand)()) {
        if (!(this->*operand)()) return false;
        for (;;) {
            const bool erstes = Nimm(zeichen[0].text);
            if (!erstes && !Nimm(zeichen[1].text)) return true;
            if (!(this->*operand)()) return false;
            // Appending after each second operand groups from the left: "7-2-1" becomes 7 2 Minus
            // 1 Minus, which is 4 and not 6.
            m_schritte.push_back({zeichen[erstes ? 0 : 1].art});
        }
    }
    bool Summe() { return Kette({{"+", Schritt::Plus}, {"-", Schritt::Minus}}, &Formelleser::Produkt); }
    bool Produkt() { return Kette({{"*", Schritt::Mal}, {"/", Schritt::Durch}}, &Formelleser::Faktor); }
    bool Faktor() {
        if (Nimm("(")) return Summe() && Nimm(")");
        if (Nimm("-")) return Faktor() && Fertig({Schritt::Negativ});
        // The four parts are left on the stack in the order of the text, which Rechne relies on.
        // The last Summe takes all it can, so "sonst 2+3" means 5.
        if (Nimm("wenn"))
            return Summe() && Nimm("<") && Summe() && Nimm("dann") && Summe() && Nimm("sonst") && Summe() &&
                   Fertig({Schritt::Wahl});
        return Verweis() || (Zahl(m_zahl) && Fertig({Schritt::Zahl, m_zahl}));
    }
    bool Verweis() {
        constexpr struct {
            std::string_view name;
            Bezug::Art art;
            bool mitNummer;
        } verweise[] = {{"Col[", Bezug::Spalte, true},
                        {"Row[", Bezug::Zeile, true},
                        {"Tab", Bezug::Tabelle, false},
                        {"VglZ", Bezug::Vergleichszeile, false},
                        {"VglB", Bezug::Vergleichsbereich, false},
                        {"DurchZ", Bezug::Durchschnitt, false}};
        for (const auto& verweis : verweise) {
            if (!Nimm(verweis.name)) continue;
            std::int32_t nummer = 0;
            if (verweis.mitNummer && !(Zahl(nummer) && Nimm("]"))) return false;
            return Fertig({Schritt::Wert, 0, {verweis.art, nummer}});
        }
        return false;
    }
    bool Fertig(const Schritt& schritt) {
        m_schritte.push_back(schritt);
        return true;
    }

    std::string_view m_rest;
    std::vector<Schritt>& m_schritte;
    double m_zahl = 0;
};

Ansichtsformel::Ansichtsformel(const PtString& text) {
    if (text.IsEmpty()) return;
    // The reader holds only a view of this string, so it has to outlive Lies.
    const std::string gelesen(text.Utf8());
    // A failed reading may leave some steps behind; the single Fehler replaces them. Such a
    // formula is not IsEmpty, unlike one from an empty text.
    if (!Formelleser(gelesen, m_schritte).Lies()) m_schritte = {{Schritt::Fehler}};
}

std::optional<double> Ansichtsformel::Rechne(const Wertgeber& wert) const {
    using Zwischenwert = std::optional<double>;
    std::vector<Zwischenwert> stapel;
    const auto nimm = [&stapel] {
        const Zwischenwert oberster = stapel.back();
        stapel.pop_back();
        return oberster;
    };
    const auto verknuepft = [](Schritt::Art art, const Zwischenwert& a, const Zwischenwert& b) {
        if (!a || !b) return Zwischenwert();
        // Nothing divided by nothing shows 0, whereas 5 / 0 stays empty.
        if (art == Schritt::Durch && IsNull(*b)) return IsNull(*a) ? Zwischenwert(0) : Zwischenwert();
        return Zwischenwert(art == Schritt::Plus    ? *a + *b
                            : art == Schritt::Minus ? *a - *b
                            : art == Schritt::Mal   ? *a * *b
                                                    : *a / *b);
    };
    for (const Schritt& schritt : m_schritte) {
        switch (schritt.art) {
        case Schritt::Zahl:
            stapel.emplace_back(schritt.zahl);
            break;
        case Schritt::Wert:
            stapel.push_back(wert(schritt.bezug));
            break;
        case Schritt::Negativ:
            if (stapel.back()) *stapel.back() = -*stapel.back();
            break;
        case Schritt::Wahl: {
            // Popped in reverse of the order in which Faktor had them appended; swapping these
            // names would swap the branches.
            const Zwischenwert sonst = nimm(), dann = nimm(), rechts = nimm(), links = nimm();
            // Both branches are already computed here, so wert is asked for the references of
            // either. An empty value in the branch not taken does no harm.
            stapel.push_back(!links || !rechts ? Zwischenwert() : *links < *rechts ? dann : sonst);
            break;
        }
        case Schritt::Fehler:
            return std::nullopt;
        default:
            // The right operand lies on top: for "7-2", b is 2 and a is 7.
            const Zwischenwert b = nimm(), a = nimm();
            stapel.push_back(verknuepft(schritt.art, a, b));
        }
    }
    return stapel.empty() ? std::nullopt : stapel.back();
}

} // namespace zerna
