// The formula of a key figure as a tree of terms: how it is stored and shown, and which rows it uses. The
// value engine computes it.
#pragma once

#include "project/export.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"
#include "values/wertesicht.h"

#include <optional>
#include <vector>

inline namespace zerna {

class QZXMLItem;
class TBasisKostKreis;
class TKostZeile;
struct Nennung;

// What a leaf of a formula stands for: the values of a row, or a number.
struct ZERNA_API TKostOperand {
    enum Art { Zeile = 0, Term = 1, Konstante = 2, AnzahlMonate = 3 };

    Art art = Term;
    std::int32_t kreis = -1; // -1 the unit that asks, 0 "KOST 1", 1 "KOST 2"
    std::uint32_t zeile = 0;
    std::uint32_t kst = 0;                  // 0 the cost centre asked for
    PeriodeWert sicht = PeriodeWert::Monat; // Monat: as asked for
    std::int32_t wertart = -1;              // 0 actual, 1 plan, -1 as asked for
    double konstante = 0;                   // of months: the factor of each
    std::uint16_t zeilen = AlleZeilen;      // which values count

    // Failed for a term, which writes itself.
    Status ToXml(QZXMLItem& parent) const;
    // Failed where something can't be read; the rest is there.
    Status FromXml(const QZXMLItem& item);
    PtString ToString() const;

    // The unit whose rows it names in a formula of another. Null where there is none; a model does not know
    // whose it will be.
    TBasisKostKreis* KreisOf(TBasisKostKreis& formelkreis) const;
};

class ZERNA_API TKostRechenNode {
public:
    enum Operation {
        Addition,
        Subtraktion,
        Multiplikation,
        Division,
        Summe, // of the rows between two
        Prozent,
        Zuschlag,
        Wert,
        Wenn,
        Dann,
        Sonst,
        Kleiner,
        KleinerGleich,
        Gleich,
        Ungleich,
        GroesserGleich,
        Groesser,
    };

    TKostOperand wert;
    Operation operation = Wert;
    std::vector<TKostRechenNode> operanden;

    bool IsVergleich() const { return operation >= Kleiner; }

    Status ToXml(QZXMLItem& parent) const;
    // `ergebnis` are the rows that the formula computes.
    Status FromXml(const QZXMLItem& item, std::uint16_t ergebnis);
    PtString ToString() const;

    // The number that it comes to where it holds constants only.
    std::optional<double> AlsKonstante() const;
    // One operand that is multiplied and divided by constants.
    struct Skalierung {
        const TKostRechenNode* was;
        double mal, durch;
    };
    std::optional<Skalierung> AlsSkalierung() const;

    // It only adds and subtracts rows of the cost centre asked for, which may be scaled.
    bool IsOnlySimpleOperation() const { return !IsPunktrechnung() && !NenntKostenstelle(); }
    // Rows are multiplied or divided by each other.
    bool IsPunktrechnung() const;
    bool NenntKostenstelle() const;
    // The same without constants that are added, so that the sum of its results is the result of the sums.
    bool IsLinear() const;
};

// A row that a formula uses, with the unit that it names (-1 none).
struct Zeilenbezug {
    std::uint32_t zeile = 0;
    std::int32_t kreis = -1;

    bool operator==(const Zeilenbezug&) const = default;
};

// A way from rows of a unit to one that can't be computed, as a rule because it leads back to itself.
struct ZERNA_API Zyklus {
    std::vector<Zeilenbezug> pfad; // ends with that row
    // Its formula doesn't lead back, but has more than `TKostRechenTree::MaxStufen` below it.
    bool zuTief = false;
    // The cost type on it whose plan is a percentage of a base row; 0 where key figures alone form the
    // circle.
    std::uint32_t kostenart = 0;
    std::uint32_t basis = 0;

    // Among all key figures and cost types of a unit. Nothing where each of them can be computed.
    static std::optional<Zyklus> Find(TBasisKostKreis& kreis);
    // Tells the user.
    void Melde() const;
};

class ZERNA_API TKostRechenTree {
public:
    // The result is computed from computed values of cost centres, not added up from them.
    bool neurechnen = false;
    // Rows that the formula computes, and for which values: actual 1, plan 2.
    static constexpr std::uint16_t Ist = 1, Plan = 2;
    std::uint16_t ergebnis = AlleZeilen | Ist | Plan;
    std::vector<TKostRechenNode> terme; // which are added
    // What was read last is no formula, so there is nothing to compute.
    bool unlesbar = false;
    // So many formulas may build on each other. Each one takes its part of the stack while it is computed.
    static constexpr std::int32_t MaxStufen = 200;

    // The item "Formeldefinition". Failed for anything else, which leaves an empty formula.
    Status FromXml(const QZXMLItem* root);
    Status ToXml(QZXMLItem& root) const;
    PtString ToString() const;

    bool IsOnlySimpleOperation() const;
    // The rows and cost centres that it names by themselves: a range of rows names none.
    std::vector<Nennung> GetNennungen() const;
    // It names one of the project's units: 0 "KOST 1", 1 "KOST 2".
    bool NenntKreis(std::int32_t nr) const;
    bool NenntKreise() const { return NenntKreis(0) || NenntKreis(1); }
    // What names a unit names the other one from now on.
    void TauscheKreise();
    // Adds the rows whose vouchers add up to the values, all with the same sign. Else -2 for another unit, a
    // term that vouchers can't follow or a row that counts twice, -4 for a cost centre of its own, -5 for
    // plan values.
    Status KostenartenlisteFuerBelege(TBasisKostKreis& kreis, std::vector<std::uint32_t>& arten) const;
    // Whether it uses a row of the chain, also through other key figures, or one that leads back to itself.
    // `gefunden` gets the rows on the way there.
    bool CheckForZeile(const std::vector<std::uint32_t>& kette, TBasisKostKreis& kreis,
                       std::vector<Zeilenbezug>* gefunden) const;
};

// The rows of the unit that the values of a row come from in the end: itself, or all that a key figure uses,
// also through others. By number.
ZERNA_API std::vector<std::uint32_t> Grundzeilen(const TKostZeile& zeile, TBasisKostKreis& kreis);

} // namespace zerna
