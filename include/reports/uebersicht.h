// What the overviews have in common. They put rows against cost centres, so that one of them goes down the
// page and the other across it. Of whatever goes across they show the same few values, each in a column: the
// first ones of the column scheme, or a single one that the user chooses in their place.
#pragma once

#include "reportdefs/flexreport.h"

inline namespace zerna {

class ZERNA_API TUebersichtReportDescr : public TKostFlexReportDescr {
public:
    using sSpalte = TKostSpaltenSchema::sSpalte;

    // Shows this in place of the column scheme: value kind, amount and period of the first operand count. The
    // first call begins with those of the scheme, which it writes into `spalte`, and so does any with
    // `neuLesen`. Failed where nothing changed.
    Status SetSpalte(sSpalte& spalte, bool neuLesen = false);

    std::int32_t PrintAllCols() override { return 1; }
    std::int32_t ShowInfoCol() override { return 1; }
    PtString GetUeberschriftGraphik() override { return Grafiktitel({}); }

protected:
    using TKostFlexReportDescr::TKostFlexReportDescr;

    // What is shown of each row or cost centre: this many columns of the scheme, or the user's own.
    virtual std::vector<sSpalte> Ansichten() const;
    virtual std::size_t MeisteAnsichten() const = 0;
    virtual bool ZeigtEigeneSpalte() const { return m_eigeneSpalte.has_value(); }
    bool NummernNachSchema() const override {
        return TKostFlexReportDescr::NummernNachSchema() && !ZeigtEigeneSpalte();
    }
    bool KuerztUeberschriften() const override { return true; }

    // What all columns show, where it is the same.
    void SetZweitenTitel(const std::vector<sSpalte>& ansichten);
    PtString Grafiktitel(const PtString& vorJedemWort) const;
    // What charts show, for their title; null where that depends on the column.
    virtual const TKostSpaltenSchema::Operand* Grafikwert() const {
        return ZeigtEigeneSpalte() ? &m_eigeneSpalte->op[0] : nullptr;
    }

private:
    std::optional<sSpalte> m_eigeneSpalte;
};

} // namespace zerna
