// The accounts, wage types and other sources behind a row of a report, each with its part of every cell. They
// are read once for each cost centre and fiscal year. A report shows them as lines before the row, see
// TKostFlexReportDescr::AddSalden.
#pragma once

#include "corestore/kontonummer.h"
#include "reportdefs/spaltencalc.h"
#include "reportdefs/zelladresse.h"
#include "values/kontowerte.h"

#include <map>
#include <span>
#include <unordered_map>

inline namespace zerna {

class Kontensalden {
public:
    // Unit and calculator are those of the report, and outlive it.
    Kontensalden(TKostKreis& kreis, const TKostSpaltenCalc& calc, std::int32_t sprache)
        : m_kreis(kreis)
        , m_calc(calc)
        , m_sprache(sprache) {}

    struct Saldo {
        PtString bezeichnung = {};
        // By cell, as TKostSpaltenCalc::CalcAnteil wants them; null where it has no part.
        std::vector<TKostErgebnis::Werteblock> werte = {};
    };
    // What is behind the cells of a row, by the number that orders the lines. Only sums of actual values have
    // anything behind them.
    std::map<std::uint32_t, Saldo> Of(std::span<const Zelladresse> zellen);

private:
    // The values of a fiscal year by line.
    struct Summe {
        PtString bezeichnung;
        std::shared_ptr<TKostElementWerte::Block> werte;
    };
    using Jahreswerte = std::map<std::uint32_t, Summe>;

    bool IstSumme(const TKostSpaltenCalc::Spalte& spalte) const;
    std::vector<std::uint32_t> Stellen(const Zelladresse& zelle) const;
    std::vector<Kontowert> Read(std::uint32_t kst, TKostWJ& wj) const;
    Jahreswerte Read(const Zelladresse& zelle);
    void Add(Jahreswerte& summen, std::uint32_t kst, std::uint32_t zeile, TKostWJ& wj, bool alsVortrag);
    const PtString& BezeichnungOf(const Kontowert& wert);
    PtString Kontoname(const KontoNummer& konto) const;

    TKostKreis& m_kreis;
    const TKostSpaltenCalc& m_calc;
    std::int32_t m_sprache;
    std::unordered_map<std::uint64_t, std::vector<Kontowert>> m_gelesen; // by cost centre and year
    std::map<std::pair<std::uint32_t, std::int32_t>, PtString> m_namen;  // by line and origin
};

} // namespace zerna
