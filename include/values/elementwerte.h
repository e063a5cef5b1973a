// The values of a row for one fiscal year: fixed amounts, variable amounts and quantities, each for twelve
// periods and the carry-forward. No values is something else than zeros.
#pragma once

#include "fwcore/tobject.h"
#include "project/export.h"
#include "values/wertesicht.h"

#include <array>
#include <memory>

inline namespace zerna {

class ZERNA_API TKostElementWerte {
public:
    enum Zeile : std::int32_t { ZeileFix, ZeileVariabel, ZeileMenge };
    static constexpr std::int32_t Zeilen = 3;
    static constexpr std::int32_t Monate = 12;
    static constexpr std::int32_t Vortrag = 12; // its place behind the months
    static constexpr std::int32_t Perioden = 13;
    using Reihe = std::array<double, Perioden>;
    using Block = std::array<Reihe, Zeilen>;

    TKostElementWerte() = default;
    explicit TKostElementWerte(const Block& werte)
        : m_leer(false)
        , m_werte(werte) {}

    bool HasWerte() const { return !m_leer; }
    // Meaningless without values.
    const Block& Werte() const { return m_werte; }
    // Zeros where there were none.
    Block& Anlegen();
    void Reset() { m_leer = true; }

    // 0 and Failed without values.
    Status GetElementWert(double& out, std::int32_t zeile, std::int32_t periode) const;
    // Failed for a zero where there are no values.
    Status SetElementWert(double wert, std::int32_t zeile, std::int32_t periode);
    void RundeWerte();
    // To whole cents.
    void RundeBetraege();
    // The same for one period. The whole amount is what people check: rounded by itself, the variable part
    // could take a cent from it.
    static void SetzeGerundet(Block& werte, std::size_t periode, double fixer, double gesamt);
    // Multiplies fixed and variable values, in whole cents.
    void Skaliere(double faktor);
    // Multiplies and divides all values by constants, unrounded.
    void Multipliziere(double mal, double durch);

    // Cell by cell on the rows that `zeilen` names. Without values on the other side a product and a quotient
    // have none either.
    void Addiere(const TKostElementWerte& y, std::uint16_t zeilen);
    void Addiere(const Block& y);
    void Subtrahiere(const TKostElementWerte& y, std::uint16_t zeilen);
    void Multipliziere(const TKostElementWerte& y, std::uint16_t zeilen);
    // 0 where the divisor is.
    void Dividiere(const TKostElementWerte& y, std::uint16_t zeilen);
    // Percent: x of y, and x percent of y.
    void Prozent(const TKostElementWerte& y, std::uint16_t zeilen);
    void Zuschlag(const TKostElementWerte& y, std::uint16_t zeilen);

    // An operand of a formula stands for some rows (`zeilen`). As a part of a sum everything counts once in
    // the rows that the formula computes: where these are amounts, a quantity only if there is nothing else.
    void AlsSummand(std::uint16_t zeilen, std::uint16_t ergebnis);
    // As a factor or divisor it works on every row: the whole amount, on quantities the quantity.
    void AlsFaktor(std::uint16_t zeilen);

    // Turns monthly values into a view of them.
    void Zeige(PeriodeWert sicht);

private:
    template<class F> void Verknuepfe(const TKostElementWerte& y, std::uint16_t zeilen, F rechne);
    // The rows of a selection; the others are 0.
    void Behalte(std::uint16_t zeilen);

    bool m_leer = true;
    Block m_werte;
};

// The answer to a question for values. It never changes.
class ZERNA_API TKostErgebnis : public TObject {
public:
    using Werteblock = std::shared_ptr<const TKostElementWerte::Block>;

    TKostErgebnis(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative, Werteblock werte)
        : m_zeile(zeile)
        , m_kst(kst)
        , m_alternative(alternative)
        , m_werte(std::move(werte)) {}

    Status LockObject() override { return Status::Failed; }
    Status UnLockObject() override { return Status::Failed; }

    std::uint32_t GetZeile() const { return m_zeile; }
    std::uint32_t GetKSt() const { return m_kst; }
    std::int32_t GetAlternative() const { return m_alternative; }

    bool HasWerte() const { return m_werte != nullptr; }
    // Null without values.
    const Werteblock& Werte() const { return m_werte; }
    // 0 and Failed without values.
    Status GetElementWert(double& out, std::int32_t zeile, std::int32_t periode) const {
        out = m_werte ? (*m_werte)[static_cast<std::size_t>(zeile)][static_cast<std::size_t>(periode)] : 0;
        return m_werte ? Status::Done : Status::Failed;
    }
    TKostElementWerte Kopie() const { return m_werte ? TKostElementWerte(*m_werte) : TKostElementWerte(); }

private:
    std::uint32_t m_zeile;
    std::uint32_t m_kst;
    std::int32_t m_alternative;
    Werteblock m_werte;
};

} // namespace zerna
