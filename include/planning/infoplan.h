// What users plan by hand: single months, whole years and the plan of an area. Masks and grids read and write
// their cells here, so that an entered number is the one that all reports show.
//
// A cell says itself what it is about. The selection of a mask only holds its cost centre locked.
#pragma once

#include "costcentres/kostenstelle.h"
#include "fwcore/tobject.h"
#include "planning/liquiditaetsreihe.h"
#include "project/export.h"
#include "values/elementwerte.h"
#include "values/fixanteil.h"

#include <array>
#include <map>
#include <optional>
#include <span>
#include <vector>

inline namespace zerna {

class TKostKommentare;
class TKostKreis;
class TKostWerteKSt;
class TKostWJ;
class TKostZeile;
namespace planning {
struct Figur;
struct Planeingabe;
struct Planreihe;
struct Zeitpunkt;
} // namespace planning

// What a column of a mask shows. Only the plan, its fixed part and quantities can be entered, and for a year
// its change against the year before.
enum class Planwert : std::int32_t {
    Betrag = 0, // as it is entered: a percentage of the base row, an amount in foreign currency
    Fixanteil = 1,
    Ist = 2,
    Originalplan = 3,
    PositivePrognose = 4,
    NegativePrognose = 5,
    Trend = 6,
    Menge = 7,
    Istmenge = 8,
    Originalmenge = 9,
    Planschluessel = 10,
    ZumVorjahr = 11, // in percent
    Abweichung = 12, // of the mask's second column from its first
    AbweichungProzent = 13,
    BetragInHauswaehrung = 14,
    IstVorjahr = 15,
    PlanVorjahr = 16,
    Kurs = 17,
};

struct ZERNA_API Planzelle {
    // Periods beside the months, which count from 0.
    static constexpr std::int32_t Jahr = 12, Vortrag = -1, Gesamt = -12;

    std::uint32_t zeile = 0;
    std::uint32_t kst = 0;
    std::int32_t jahr = 0; // position of the fiscal year
    std::int32_t periode = 0;
    std::int32_t alternative = 0; // 0 is the plan itself

    bool IsMonat() const { return periode >= 0 && periode < Jahr; }
    Planzelle In(std::int32_t anderePeriode) const {
        Planzelle zelle = *this;
        zelle.periode = anderePeriode;
        return zelle;
    }
};

// How a year's value is entered.
struct Planoptionen {
    bool abPrognose = false;   // keeps the months up to the forecast date, and not only those that are closed
    bool neuVerteilen = false; // whatever the months have now
    bool auchAbgelaufen = false; // in an alternative that is closed up to a date behind the year
};

// By what the plan of an area is shared among its cost centres, and among the months of each. The codes are
// the host's.
enum class Planbezug : std::int32_t { Ist = 0, Plan = 1, IstVorjahr = 2, PlanVorjahr = 3, Gleich = 4 };
enum class Monatsanteil : std::int32_t {
    WieBereich = 0,
    Ist = 1,
    Plan = 2,
    IstVorjahr = 3,
    PlanVorjahr = 4,
    Planschluessel = 5,
    Gleich = 6,
};

class ZERNA_API TKostInfoPlan : public TObject {
public:
    // Why a value was refused.
    enum Grund : std::int32_t {
        OhneWJ = -2,  // there is no such year
        ZuKlein = -3, // months that are closed have more, or the opposite
        Gesperrt = -5,
        NochNichtGueltig = -10, // the alternative begins behind the year
        Abgeschlossen = -11,    // ... is closed for it
        Risikosimulation = -12,
    };

    // The unit outlives it.
    explicit TKostInfoPlan(TKostKreis& kreis);
    ~TKostInfoPlan() override;

    // --- the selection of a mask

    // Failed for a row or cost centre that there is not; the log names it.
    Status Set(std::uint32_t kst, std::uint32_t zeile);
    void SetActiveWjID(std::int32_t jahr);
    Ref<TKostWJ> GetActiveWj() const { return FindWJ(m_jahr); }
    // Keeps others from the values of the cost centre in that year until another one is selected.
    static constexpr std::int32_t OhneAuswahl = -2, OhneJahr = -3;
    Status LockObject() override;
    Status UnLockObject() override;

    // --- values

    // A mask has four columns.
    Status SetSpalteWertart(std::int32_t spalte, Planwert art);
    Status GetSpalteWertart(std::int32_t spalte, Planwert& art) const;
    Status GetPlanErfassSpalteWert(double& wert, std::int32_t spalte, const Planzelle& zelle);
    // Revenues are positive. Failed, with 0, for what there is not in this period.
    Status GetWert(double& wert, Planwert art, const Planzelle& zelle);
    static constexpr bool IsProzent(Planwert art) {
        return art == Planwert::ZumVorjahr || art == Planwert::AbweichungProzent;
    }
    // An alternative shows other monthly values than the plan.
    bool HasSimulationWerte(const Planzelle& zelle);

    // Stores it at once. Closed months take none. A year's value is shared among the others, and all add up
    // to it.
    Status SetPlanErfassWert(double wert, Planwert art, const Planzelle& zelle,
                             const Planoptionen& optionen = {});

    // --- comments on the plan, periods 0 to 12

    Status GetKommentar(PtString& text, const Planzelle& zelle);
    Status SetKommentar(const PtString& text, const Planzelle& zelle);
    Status DeleteKommentare(const Planzelle& zelle);
    // Says where they come from.
    Status CopyKommentare(const Planzelle& zelle, std::int32_t nachAlternative);
    bool AreCommentsAvailable(const Planzelle& zelle);

    // Who planned the row last: "H24.12.2025*" with "*" for the first time, "vor Stand 3/2005" where nobody
    // knows.
    Status GetAenderungsdaten(PtString& text, PtString& user, const Planzelle& zelle);
    // Moves what older databases know of that to the values. Failed where something was left behind.
    Status KonvertierePlanobjekte(std::uint32_t mandant);

    // --- the plan of an area

    // While it is on, areas take plan amounts in memory. SaveCurrentPlan hands them down. Months for which
    // nothing was entered show what their cost centres have.
    Status SetCacheOnly(bool an);
    using Stellenliste = std::vector<TKostStellenItemExt>;
    struct Summen {
        double positive = 0, negative = 0;

        void Add(double betrag) { (betrag > 0 ? positive : negative) += betrag; }
    };
    // The cost centres of an area by number, with the amounts that they are to share by: those of the row, or
    // of another one. Who is settled before the year has none. Those that the user may not see are left out,
    // and nothing can be handed down then.
    Summen GetBerSumPosNegAndFillKStVal(Stellenliste& out, const Planzelle& bereich, Planbezug bezug,
                                        std::uint32_t bezugszeile = 0);
    // The same of the cost centres from one number to another. -1 leaves an end open.
    Summen GetBerIntVal(const Planzelle& bereich, Planbezug bezug, std::int32_t von, std::int32_t bis,
                        std::uint32_t bezugszeile = 0);
    // Hands down what was entered for the area in a month or in the whole year, all of it or nothing. It is
    // shared by the amounts of the list, which may be changed before; cost centres without one end up with no
    // plan there. Closed months stay as each of them has them. `ersatzweise`: where there was nothing to go
    // by, the months of a year have equal parts.
    Status SaveCurrentPlan(const Planzelle& bereich, const Stellenliste& stellen, Monatsanteil monate,
                           std::int32_t rundung, bool& ersatzweise);
    // Forgets what was entered.
    void RefreshCurrentPlan(const Planzelle& bereich);

    // --- liquidity: monthly series from a month of the active year on, over the ends of years

    // Read for the operations that follow, and stored with what they set. What could not be stored stays.
    Status PrepareLiquidWJs();
    Status UnLockLiquidWJs();
    // 6 the credit limit, which goes on behind the last year, 7 the current account.
    void GetLiquidWerte(std::span<double> werte, std::int32_t abMonat, std::int32_t art) const;
    // Month -1 is the last one of the year before.
    Status GetKreditlimit(double& wert, std::int32_t monat) const;
    // What lies behind the last year is left out.
    Status SetKontoKorrent(std::span<const double> werte, std::int32_t abMonat);
    Status SetLiquidWert(double wert, std::int32_t monat, std::int32_t art);

    // Row, cost centre, year and alternative.
    using Plan = std::array<std::uint32_t, 4>;

private:
    using Block = TKostElementWerte::Block;
    using Entwurf = std::map<std::size_t, double>; // what was entered for an area, by month

    Ref<TKostWJ> FindWJ(std::int32_t jahr) const;
    bool IsBereich(std::uint32_t kst) const;
    // The user may see it; the log tells where he may not. There are rows without cost centre, too.
    Status PruefeStelle(std::uint32_t kst) const;
    // Null for a cell that the user may not see.
    Ref<TKostWJ> SichtbaresWJ(const Planzelle& zelle) const;
    Ref<TKostKommentare> KommentareOf(const Planzelle& zelle) const;
    // How many months of the year lie before the forecast.
    std::int32_t MonateBisPrognose(const TKostWJ& wj) const;

    Status GetVortrag(double& wert, Planwert art, const Planzelle& zelle, TKostWJ& wj);
    Status GetEingegebenen(double& wert, Planwert art, const Planzelle& zelle, TKostWJ& wj);
    Status GetSchluesselanteil(double& wert, const Planzelle& zelle, TKostWJ& wj);
    // As an area is about to have it, too.
    Status GetFigur(double& wert, const planning::Figur& figur, const Planzelle& zelle, TKostWJ& wj,
                    const planning::Zeitpunkt& zeit);
    planning::Figur FigurDesJahres(const TKostWJ& wj) const;
    Status GetVorjahreswert(double& wert, const Planzelle& zelle) const;
    Status GetAenderungZumVorjahr(double& wert, const Planzelle& zelle);
    Status GetAbweichung(double& wert, Planwert art, const Planzelle& zelle, TKostWJ& wj);
    Status GetPlankurs(double& wert, const Planzelle& zelle, const TKostWJ& wj) const;

    Status PruefeAlternative(const Planzelle& zelle, const Planoptionen& optionen, const TKostWJ& wj) const;
    Status RechneVorjahr(planning::Planeingabe& eingabe, const planning::Planreihe& reihe,
                         const Planzelle& zelle);
    Status Schreibe(const planning::Planeingabe& eingabe, const Planzelle& zelle, TKostWJ& wj);

    // The months of an area with what was entered for it; none where nothing may be.
    std::optional<Block> GetEntwurf(const Planzelle& zelle) const;
    Status Entwerfe(const planning::Planeingabe& eingabe, const Planzelle& zelle);
    // How the year of a cost centre is shared among its months; Failed where there is nothing to go by.
    Status SetMonthlyAllocationKeys(std::vector<double>& anteile, const Planzelle& stelle, TKostWJ& wj,
                                    Monatsanteil monate);
    std::vector<std::vector<double>> Verteile(const Block& plan, const Planzelle& bereich,
                                              const Stellenliste& stellen,
                                              const std::vector<double>& gewichte, Monatsanteil monate,
                                              double einheit, bool& ersatzweise);

    // So many months from the first one of the active year.
    TMonatJahr Liquiditaetsmonat(std::int32_t monat) const;

    TKostKreis& m_kreis;
    std::array<Planwert, 4> m_spalten{Planwert::Betrag, Planwert::Fixanteil, Planwert::Menge,
                                      Planwert::Menge};
    std::uint32_t m_kst = 0;
    std::int32_t m_jahr = -1;
    Ref<TKostWerteKSt> m_gesperrte;
    std::optional<std::map<Plan, Entwurf>> m_entwuerfe; // none unless areas are planned
    std::optional<Liquiditaetsreihe> m_liquide;         // while it is prepared
};

} // namespace zerna
