// A line of a plan's file. Amounts are written like "1234,50", with more decimals where they are needed, and
// read by the rule for imported postings.
#pragma once

#include "planning/detailplan.h"

inline namespace zerna {

class ZERNA_API Planzeile {
public:
    // `wo` begins all messages about it.
    Planzeile(Detailplanart art, std::vector<PtString> felder, PtString wo);

    // Empty for a field that the line lacks.
    const PtString& Text(const PtString& spalte) const;
    // 0 for an empty field. None for what is no number; the log tells of it.
    std::optional<double> Betrag(const PtString& spalte) const;
    std::optional<std::uint32_t> Nummer(const PtString& spalte) const;
    // "M05.2025"; the empty month for an empty field.
    std::optional<PtDate> Monat(const PtString& spalte) const;
    // Twelve columns, "Menge01" to "Menge12".
    std::optional<Detailwerte::Reihe> Monate(const char* spalte) const;
    // Tells that something in it can't be taken.
    Status Beanstande(const PtString& was) const;
    // ... or that nothing follows from it while this column is empty.
    void Vermisse(const char* spalte) const;

    static PtString AlsBetrag(double wert);
    static PtString AlsMonat(const PtDate& monat);
    // Also from "05.2025" and dates, as people and spreadsheets write them. None for what is no month.
    static std::optional<PtDate> AusMonat(const PtString& text);
    static void Schreibe(std::vector<PtString>& felder, const Detailwerte::Reihe& monate);

private:
    Detailplanart m_art;
    std::vector<PtString> m_felder;
    PtString m_wo;
};

} // namespace zerna
