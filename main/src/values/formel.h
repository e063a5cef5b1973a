// The formula of a key figure made ready for computing: a flat list of steps over a stack of values.
#pragma once

#include "values/elementwerte.h"
#include "values/rechentree.h"

inline namespace zerna {

class TKostKennZahl;
class TKostKreis;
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
    // It holds for totals as for their parts.
    bool IsLinear() const { return m_linear; }
    // The same for sums of months.
    bool GiltFuerZeitraeume() const;
    bool KannIst() const { return m_ergebnis & TKostRechenTree::Ist; }
    bool KannPlan() const { return m_ergebnis & TKostRechenTree::Plan; }

    // 0 or -2 with the result, else a failure.
    std::int32_t Rechne(Wertabfrage& abfrage, std::uint32_t kst, const Wertfrage& frage,
                        TKostElementWerte& ergebnis) const;

private:
    // What the term around a value asks of it.
    struct Rolle {
        PeriodeWert sicht = PeriodeWert::Monat;
        std::uint16_t ergebnis = AlleZeilen; // the rows that are computed
        bool isFaktor = false;               // or divisor: it works on all of them
    };
    struct Schritt {
        TKostRechenNode::Operation operation;
        TKostOperand operand; // of a value, or the first of a range
        Rolle rolle;
        std::uint32_t bis = 0;     // last row of a range
        std::size_t operanden = 0; // how many it takes from the stack
        bool jahreswerte = false;  // a comparison of totals
        double mal = 1, durch = 1; // what its result is multiplied and divided by
    };
    using Stapel = std::vector<TKostElementWerte>;
    struct Lauf;

    void Uebersetze(const TKostRechenNode& node, Rolle rolle, TKostKreis& kreis);
    void UebersetzeOperanden(const TKostRechenNode& node, const Rolle& rolle, TKostKreis& kreis);

    std::int32_t Lies(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const;
    static std::int32_t Zeile(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte);
    static std::int32_t Summe(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte);
    void Zahl(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const;
    static void Verknuepfe(const Schritt& schritt, Stapel& stapel);
    static void Waehle(TKostElementWerte* operanden);
    static void Vergleiche(const Schritt& schritt, TKostElementWerte* operanden);

    std::vector<Schritt> m_schritte;
    std::uint16_t m_ergebnis;
    bool m_neurechnen;
    bool m_punktrechnung; // or it names a cost centre
    bool m_quotient;      // or product of rows
    bool m_linear;
    bool m_nurZahlen; // no amounts of rows
    bool m_vorzeichenUmkehr;
    bool m_unlesbar;
};

} // namespace values

} // namespace zerna
