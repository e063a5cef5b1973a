// A key figure: a row whose values are not posted but computed by a formula over other rows.
#pragma once

#include "rows/kostzeile.h"
#include "utilbox/ptblob.h"
#include "values/rechentree.h"

inline namespace zerna {

class Formelstufen;
class QZXMLTree;

// Numbers of rows, from the first to the last.
struct Zeilenbereich {
    std::uint32_t von = 0;
    std::uint32_t bis = 0;
};

class ZERNA_API TKostKennZahl : public TKostZeile {
public:
    // The unit outlives its rows.
    TKostKennZahl(KostKennziffer* record, TBasisKostKreis& kreis)
        : TKostZeile(record)
        , m_kreis(kreis) {}

    // Where areas compute it anew from now on, they do so with all key figures that rest on it: what can't be
    // added up can't be part of a sum either. When it can be added up again, so can they.
    Status SaveDBObj(TransKontext* = nullptr) override;
    Status DeleteDBObj(TransKontext* = nullptr) override;

    std::int32_t GetWarnState() const override { return Has(WarnungMinus) ? -1 : Has(WarnungPlus) ? 1 : 0; }
    // Answers the state before.
    std::int32_t SetWarnState(std::int32_t state);
    // Fixed and variable values get the opposite sign.
    bool IsVorzeichenumkehr() const { return Has(VorzeichenUmkehr); }
    Status SetVorzeichenumkehr(bool an);

    // Empty, and refused as unreadable (see FailedRead), where the stored text is no formula.
    const TKostRechenTree& GetRechenTree() const;
    // The same without refusal: for who looks through all formulas, so that a damaged one can be replaced.
    const TKostRechenTree& GetLesbareFormel() const;
    // As XML; one that sums up two rows to be chosen where there is none yet.
    Status GetXmlFormelBlob(PtBlob& out) const;
    // Failed for a text that is no formula.
    Status SetXmlFormelBlob(const PtBlob& formel);
    Status SetXmlFormel(const QZXMLTree& formel);
    // From a term that says only rows, constants and what is done with them: which values of the rows count
    // and whether areas compute it anew follows from the rows. ZeileFehlt names those that there are not,
    // FuehrtZurueck refuses a formula that uses its own key figure, ZuTief one by which too many would build
    // on each other. Who sets many hands in the `stufen` for all of them.
    static constexpr std::int32_t ZeileFehlt = -2, FuehrtZurueck = -3, ZuTief = -4;
    Status SetFormel(TKostRechenNode term, TBasisKostKreis& kreis, Zeilenbereich& fehlende,
                     Formelstufen* stufen = nullptr);
    // Stores the formula so that it reads the same data after the units have changed places.
    Status TauscheKreise();
    // Stores what an old database holds in its own notation, unless the key figure has a formula already.
    Status KonvertiereFormel(TBasisKostKreis& kreis);

    // For an area the formula is computed on its totals; else the results of its cost centres are added up.
    bool IsNeuBerechnen() const { return GetRechenTree().neurechnen; }
    bool IsOnlySimpleOperation() const { return GetRechenTree().IsOnlySimpleOperation(); }
    bool IsNichtNeuberAndHasPunkRechn() const { return !IsOnlySimpleOperation() && !IsNeuBerechnen(); }

    std::vector<Nennung> GetNennungen() const override;
    // Failed where the formula uses a row of the chain, or leads back to itself. `gefunden` gets the rows on
    // the way.
    Status CheckErgZlnForProzPlan(std::vector<std::uint32_t> kette, TBasisKostKreis& kreis,
                                  std::vector<Zeilenbezug>* gefunden = nullptr) const;

private:
    // Bits of the row's flags.
    static constexpr std::uint32_t WarnungMinus = 0x4, WarnungPlus = 0x8, VorzeichenUmkehr = 0x10;

    const PtString& Formel() const;
    Status Speichere(const TKostRechenTree& formel);
    bool WarNeuBerechnen() const;
    Status StelleAbhaengigeUm() const;

    TBasisKostKreis& m_kreis;
    mutable TKostRechenTree m_tree;
    mutable PtString m_gelesen; // the formula that the tree was made of
};

} // namespace zerna
