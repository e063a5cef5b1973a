// What a fixed asset loses in value, month by month. Plain arithmetic on the asset's terms, which knows no
// plan, no database and no clock.
#pragma once

#include "fwcore/monatjahr.h"
#include "project/export.h"
#include "utilbox/rounding.h"

#include <functional>
#include <map>
#include <vector>

inline namespace zerna {

// The codes are stored.
enum class AfaArt : std::int32_t { Linear = 0, Verbrauch = 1, Degressiv = 2 };
// From when on the useful life counts, however late in the half-year or year the asset is bought: its first
// month makes up for those before.
enum class AfaBeginn : std::int32_t { Monat = 0, Halbjahr = 1, Jahr = 2 };

struct Anlagegut {
    TMonatJahr anschaffung = {}; // without it there are no months
    double betrag = 0;           // what it costs; below 0 what an earlier purchase costs less
    AfaArt art = AfaArt::Linear;
    AfaBeginn beginn = AfaBeginn::Monat;
    double nutzdauer = 0;      // months, or the quantity of its whole life; without it nothing is written off
    double degressivProz = 25; // a year
    std::map<TMonatJahr, double> sonderabschreibungen = {}; // beside the regular ones
};

// Of a month, or of a year or a whole life, which are dated by their last month.
struct ZERNA_API AbschreibRate {
    TMonatJahr monat;
    double buchwert = 0; // before
    double regulaer = 0;
    double sonder = 0;

    void AddAbschreibung(const AbschreibRate& andere);
    double Restwert() const { return Gerundet(buchwert - regulaer - sonder); }
};

// Calendar years, each dated December.
ZERNA_API std::vector<AbschreibRate> Jahressummen(const std::vector<AbschreibRate>& monate);

class ZERNA_API Abschreibungsplan {
public:
    // What was used in a month.
    using Verbrauch = std::function<double(TMonatJahr)>;

    // By consumption and without quantities, all is used up in the first month. What is left after 360 months
    // stays.
    explicit Abschreibungsplan(const Anlagegut& gut, const Verbrauch& verbrauch = {});

    // From the purchase until nothing is left.
    const std::vector<AbschreibRate>& Monate() const { return m_monate; }
    // Null before and after these.
    const AbschreibRate* Find(TMonatJahr monat) const;
    std::vector<AbschreibRate> Jahre() const { return Jahressummen(m_monate); }
    AbschreibRate Gesamt() const;

private:
    AbschreibRate m_kauf;
    std::vector<AbschreibRate> m_monate;
};

} // namespace zerna
