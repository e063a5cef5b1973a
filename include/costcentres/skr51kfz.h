// Cost centres of a car dealer whose unit follows the chart of accounts SKR51. The eight digits of their
// numbers say brand, location, origin, sales channel and cost unit, and from these follow a cost centre's
// name and its first five categories. Brands and locations are the unit's own, all else is read from files
// that come with the installation or from the makers.
#pragma once

#include "fwcore/tobject.h"
#include "project/export.h"
#include "utilbox/ptstring.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

inline namespace zerna {

class TBasisKostKreis;
class TKostKreis;

class ZERNA_API TKostSKR51Kfz : public TObject {
public:
    // The parts of a number from the left, which are also the categories that show them.
    enum Teil : std::int32_t { Marke, Standort, Herkunft, Absatzkanal, Kostentraeger, Teile };
    static const char* NameOf(std::int32_t teil);

    // Why something can't be told. The user knows it from the log.
    static constexpr std::int32_t NichtLesbar = -2, FalschesFormat = -3, KeineNummer = -4,
                                  NichtDefiniert = -5, KeineMarke = -6;

    using Texte = std::map<std::int32_t, PtString>; // by number
    // What the user enters. Brand 0 stands for what is the same for all brands.
    struct Stamm {
        Texte marken;
        Texte schluessel; // the makers' keys by brand, four digits
        Texte standorte;
    };

    // The unit owns it.
    explicit TKostSKR51Kfz(TKostKreis& kreis)
        : m_kreis(kreis) {}

    // Reads all of it anew. What is asked for later reads it when another brand or location is there; files
    // that changed since are not noticed.
    Status Initialize();

    Status GetStandardMap(Stamm& out) const;
    // No brand, no maker's key or no location is there yet.
    bool IsEmpty_BasicSettings() const;
    // Stored at once. 1 where something was added only, 2 where something has another text or none any more.
    // NichtDefiniert where something is missing or can't be stored.
    std::int32_t SetStandardMap(const Stamm& neuer);

    // "Alpha.Nordstadt.Neuwagen.Flotte.Verkauf". KeineNummer for a number that hasn't got eight digits.
    Status GetKStBezeichnung(std::uint32_t nummer, PtString& name);
    // Five values, 0 for a part that the number leaves open.
    Status GetKStKostCategories(std::uint32_t nummer, std::vector<std::uint32_t>& werte);
    static bool IsNummer(std::uint32_t nummer) { return nummer >= 10'000'000 && nummer <= 99'999'999; }
    // Once a unit's first five categories are those of SKR51, a number says the values of its cost centre,
    // and nobody else does.
    static bool SagtKategorien(const TBasisKostKreis& kreis, std::uint32_t nummer);

    // All values that a category can have.
    using Werte = std::vector<std::pair<std::int32_t, PtString>>;
    Status GetKostCategoriesBaseData(std::int32_t teil, Werte& out);
    // Numbers that a dealer could use, in ascending order and from as many brands, locations and origins as
    // there is room for.
    Status GetBeispielnummern(std::size_t hoechstens, std::vector<std::uint32_t>& out);

    // For databases of older programs: reads the brands and locations of several clients from a file. The
    // text by client number is that of the unit's property. Answers how many there are, Failed without file.
    static std::int32_t GetDataToConvert(std::map<std::uint32_t, PtString>& out);
    static constexpr std::uint32_t Einstellung = 40; // of the unit

private:
    using Merkmale = std::array<Texte, Teile>;

    PtString GetEinstellung() const;
    Status Bereit();
    void LiesHersteller(std::int32_t marke, Merkmale& merkmale) const;
    const Texte& TexteOf(std::int32_t marke, std::int32_t teil) const;
    std::uint32_t WertOf(std::int32_t marke, std::int32_t teil, std::int32_t nummer) const;
    Status Zerlege(std::uint32_t nummer, std::array<std::int32_t, Teile>& teile);

    TKostKreis& m_kreis;
    std::optional<PtString> m_gelesen; // the property that the rest was read for
    Stamm m_stamm;
    std::map<std::int32_t, Merkmale> m_merkmale; // by brand
};

} // namespace zerna
