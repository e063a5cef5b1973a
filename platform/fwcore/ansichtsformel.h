// The formulas of a view's rows and columns, read once and computed for each cell:
//
//     Col[2]         column 2 of the same row
//     Row[-3]        three rows above, in the same column
//     Tab            what the cell shows without formula
//     VglZ, VglB, DurchZ     the same of another cell, which the row names: "VglZ:=Ko1[4000][10];VglB:=..."
//     wenn a < b dann c sonst d
//
// with numbers, + - * / and brackets; a "%" at the end shows hundredths. What rests on an empty cell is
// empty.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

inline namespace zerna {

class PLATFORM_API Ansichtsformel {
public:
    struct Bezug {
        enum Art : std::uint8_t { Spalte, Zeile, Tabelle, Vergleichszeile, Vergleichsbereich, Durchschnitt };

        Art art = Tabelle;
        std::int32_t nummer = 0;
    };
    using Wertgeber = std::function<std::optional<double>(Bezug)>;

    Ansichtsformel() = default;
    // A text that is no formula makes each cell empty.
    explicit Ansichtsformel(const PtString& text);

    bool IsEmpty() const { return m_schritte.empty(); }
    std::optional<double> Rechne(const Wertgeber& wert) const;

private:
    friend class Formelleser;

    // In the order of computing: operands first.
    struct Schritt {
        enum Art : std::uint8_t { Zahl, Wert, Plus, Minus, Mal, Durch, Negativ, Wahl, Fehler };

        Art art = Zahl;
        double zahl = 0;
        Bezug bezug = {};
    };

    std::vector<Schritt> m_schritte;
};

} // namespace zerna
