// The rows of a unit by number: the one place that makes them, and what is done to all of them at once.
#pragma once

#include "project/stammverwaltung.h"
#include "rows/kostart.h"

#include <functional>

inline namespace zerna {

class TKostKennZahl;

class ZERNA_API TKostZeilenVerwaltung : public TStammVerwaltung<TKostZeile, KostZeile> {
public:
    // Higher numbers belong to the rows of the liquidity preview.
    static constexpr std::int32_t LetzteNummer = 99'999'999;

    // The unit owns its administration.
    explicit TKostZeilenVerwaltung(TBasisKostKreis& kreis)
        : TStammVerwaltung(kreis, StammZeilen, "KreisIndexZeile", LetzteNummer) {}

    // A new row of a kind (TKostZeile::Type; others give a cost type). Failed for a number that is taken or
    // none, Duplicate where another workstation took it at the same time.
    Status CreateZeile(TKostZeile*& out, std::int32_t nummer, std::int32_t art);
    // A row that `fuelle` describes before it is stored. None is made where it answers a failure.
    Status CreateZeile(std::uint32_t nummer, std::int32_t art,
                       const std::function<Status(TKostZeile&)>& fuelle);

    // Which values those between two numbers have (see Wertzeilen): statistics have quantities, key figures
    // what they compute, texts none.
    std::uint16_t GetWertzeilen(std::uint32_t von, std::uint32_t bis);

    // Changes and saves the cost-type, statistics and text rows that `welche` names, as one unit of work.
    // Rows that somebody is editing stay as they are; the answer is then the first refusal.
    Status ChangeAll(const std::function<bool(const TKostArt&)>& welche,
                     const std::function<void(TKostArt&)>& change);
    // How each cost type that counts for liquidity, a revenue row or not, is paid in a plan alternative.
    Status SetLiqKeyForAllKoA(double sofort, const double* monate, bool erloes, std::int32_t alternative);
    // What the rows keep for a plan alternative, unless others share them. That of the plan is never deleted.
    Status CopySimulation(std::int32_t von, std::int32_t nach);
    Status DeleteSimulation(std::int32_t alternative);

    // The formulas that an old database holds in its own notation. All are tried; the answer is the first
    // failure.
    Status KonvertiereKennzahlen();

    // The cost types whose plan follows that of another row.
    std::vector<Ref<TKostArt>> Abhaengige();
    // Failed, with the number of the cost type, where a key figure uses one of those that are planned by it.
    Status CheckErgZlnForProzPln(const TKostKennZahl& kennzahl, std::uint32_t& zeile,
                                 const std::vector<Ref<TKostArt>>& abhaengige);

    // Notes in the unit that its names can be searched with umlauts, which they always can. SetLangCode
    // answers Failed also when it has just done so.
    Status SetLangCode();
    Status SetLangCodeConv();

private:
    Ref<TKostZeile> Make(KostZeile& record) override;
    // Null where the number is taken or none.
    Ref<KostZeile> NewRecord(std::uint32_t nummer, std::int32_t art);
};

} // namespace zerna
