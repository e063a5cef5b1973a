// The allocation rows of a unit, and the run that computes them for a month: first those with transfer
// prices, then all others by level, and at last those that give to each other, until nothing is left to pass
// on.
#pragma once

#include "project/stammcontent.h"
#include "values/kostumlage.h"

#include <vector>

inline namespace zerna {

class TKostStelle;
class TKostWJ;

struct ZERNA_API Umlagebetrag {
    double fix = 0, variabel = 0;

    double Gesamt() const { return fix + variabel; }
    bool operator==(const Umlagebetrag&) const = default;
    Umlagebetrag& operator+=(const Umlagebetrag& anderer) {
        fix += anderer.fix;
        variabel += anderer.variabel;
        return *this;
    }
    Umlagebetrag operator-() const { return {-fix, -variabel}; }
};

// What a run tells of a row: who was left out, its head, then who received what, and the total.
struct ZERNA_API KUmlProtoEintr {
    enum Typ : std::int32_t { Kopf = 0, Empfaenger = 1, Summe = 2, Abgerechnet = 3 };
    // A row or a cost centre; 0 for none.
    struct Name {
        std::uint32_t nummer = 0;
        PtString bezeichnung;
    };

    Typ typ = Kopf;
    Name wer; // of the head the allocation row, else the cost centre
    Umlagebetrag betrag{};

    // Of the head
    Name quellzeile{}, quellstelle{}, bezugszeile{};
    // What the source row has, where something else was allocated.
    bool weichtAb = false;
    Umlagebetrag quellwert{};
    std::int32_t stufe = 0;
    PtString verfahren = " ";       // "SLV" and "VPV" for mutual ones and transfer prices
    PtString anteilName = "Anteil"; // what the shares of the receivers are

    // Of a receiver
    bool automatisch = false;
    double bezugswert = 0;
    double gewicht = 0;
    double anteil = 0;

    PtString einheit = "%"; // of the share, none for a price
};

class ZERNA_API TKostUmlagen : public TStammContent {
public:
    // The unit outlives its list.
    explicit TKostUmlagen(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    // By number.
    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return static_cast<std::int32_t>(Alle().size()); }
    std::vector<Ref<TKostUmlage>> Alle() const;
    // Failed where no allocation row has the number.
    Status Get(std::int32_t nummer, TKostUmlage*& out) const;
    Status CreateKostUmlage(TKostUmlage*& out, std::int32_t nummer);
    // The manual row that passes on what a cost centre has, 0 without. One row doesn't count.
    std::uint32_t FindManuelle(const TKostStelle& quelle, std::uint32_t ausser = 0) const;

    // Computes the month of a date and writes it as a whole, in place of what an earlier run wrote. `index`
    // says which values, see Wertindex. `periodenSumme` tells whether a row weighs by values of the whole
    // year, which is why other months may have to run again. Failed, and all is as before, for a closed month
    // and where nobody receives what a row has to give. A unit that shares rows and has cost centres of its
    // own may lack some that they name: it does without, and a warning names those that would receive.
    Status Do(std::vector<KUmlProtoEintr>& protokoll, const PtDate& datum, std::int32_t index,
              bool& periodenSumme);

private:
    TBasisKostKreis& m_kreis;
};

} // namespace zerna
