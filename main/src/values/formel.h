// The formula of a key figure made ready for computing: a flat list of steps over a stack of values.
#pragma once

#include "values/elementwerte.h"
#include "values/rechentree.h"

class TKostKennZahl;
struct Wertfrage;

namespace values {

class Wertabfrage;

class Formel {
public:
    // `abfrage` tells whose rows are compared with the opposite sign.
    Formel(const TKostKennZahl& kennzahl, Wertabfrage& abfrage);

    bool IsNeuBerechnen() const { return m_neurechnen; }
    // Its totals can't be added up from those of cost centres.
    bool IsPunktrechnung() const { return m_punktrechnung; }
    bool KannIst() const { return m_ergebnis & TKostRechenTree::Ist; }
    bool KannPlan() const { return m_ergebnis & TKostRechenTree::Plan; }

    // 0 or -2 with the result, else a failure.
    std::int32_t Rechne(Wertabfrage& abfrage, std::uint32_t kst, const Wertfrage& frage,
                        TKostElementWerte& ergebnis) const;

private:
    // One side of a comparison.
    struct Seite {
        bool isKonstante = false;
        double konstante = 0;
        bool umgekehrt = false;
    };
    struct Schritt {
        TKostRechenNode::Operation operation;
        TKostOperand operand;      // of a value, or the first of a range
        std::uint32_t bis = 0;     // last row of a range
        std::size_t operanden = 0; // how many it takes from the stack
        bool jahreswerte = false;  // a comparison of totals
        Seite seiten[2] = {};
    };
    using Stapel = std::vector<TKostElementWerte>;
    struct Lauf;

    void Uebersetze(const TKostRechenNode& node, PeriodeWert sicht, Wertabfrage& abfrage);
    Seite SeiteOf(const TKostRechenNode& node, Wertabfrage& abfrage) const;

    std::int32_t Zeile(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const;
    std::int32_t Summe(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const;
    void Monate(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const;
    void Konstante(const Schritt& schritt, TKostElementWerte& werte) const;
    void Verknuepfe(const Schritt& schritt, Stapel& stapel) const;
    static void Waehle(TKostElementWerte* operanden);
    static void Vergleiche(const Schritt& schritt, TKostElementWerte* operanden);

    std::vector<Schritt> m_schritte;
    std::uint16_t m_ergebnis;
    bool m_neurechnen;
    bool m_punktrechnung;
    bool m_vorzeichenUmkehr;
    bool m_unlesbar;
};

} // namespace values
