// The figures of cost accounting as the host's data cube reads them: any row, cost centre, period and kind of
// value. Cells are computed as those of reports, so both show the same. Each view gets an interface of its
// own, and what it sets there concerns no other one.
//
//     Ref<TDataInterface> kost;
//     wuerfel->GetDataInterface(bereich, "Kost 1", kost.Out());
//     WerteDefinition plan;
//     plan.wertArt = static_cast<std::int32_t>(AddWertart::Plan);
//     kost->GetWert({4, {}, 100, 10}, plan, wert); // row 100 of cost centre 10, in the cube's month
//
// A cell belongs to the unit that it names (4 "KOST 1", 5 "KOST 2"), whichever unit the interface is for.
#pragma once

#include "fwcore/datainterface.h"
#include "project/export.h"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>

inline namespace zerna {

class TKostKreis;
class TKostLiquidReportDescr;
class TKostProjectImp;

class ZERNA_API TControlInterface : public TDataInterface {
public:
    // Rows from here on are lines of the liquidity preview that no row of the unit stands for.
    static constexpr std::uint32_t ErsteLiquidzeile = 100'000'000;

    // The date is the cube's, for as long as there is none.
    TControlInterface(TKostKreis& kreis, const PtDate& datum);
    ~TControlInterface() override;

    TKostKreis& GetKreis() const { return m_kreis; }

    // --- what a view sets when it is laid out

    // Of names: -1 German, 0 English.
    void SetSprache(std::int32_t sprache) { m_sprache = sprache; }
    std::int32_t GetSprache() const { return m_sprache; }
    // Prepares each liquidity preview before it is computed: its months, how they are taken, which lines it
    // shows. Those that there are are computed anew.
    void SetLiquidansicht(std::function<void(TKostLiquidReportDescr&)> ansicht);
    // The preview of a plan alternative, up to date, lent until the next question. Null when it can't be
    // computed, and for users without right on the financial accounting or on alternatives.
    TKostLiquidReportDescr* GetLiquidRep(std::int32_t alternative);
    static bool DarfLiquid(const TKostKreis& kreis);

    // --- cells, by number. Who names no row walks the rows, who names one but no cost centre the cost
    // centres

    Status GetFirst(TIdentifikation& zelle) override;
    Status GetNext(TIdentifikation& zelle) override;
    Status GetPrev(TIdentifikation& zelle) override;
    Status GetIdentList(const TIdentifikation& muster, std::vector<TIdentifikation>& out) override;
    // The rows between both, or the cost centres where they name different ones.
    Status GetIdentListFromTo(const TIdentifikation& von, const TIdentifikation& bis,
                              std::vector<TIdentifikation>& out) override;

    // What the definition leaves open comes from the cube, and the cost centre of a cell without one from the
    // definition, else all count together. An offset in months goes by the calendar, one in quarters counts
    // quarters. (2, 1) is the monthly average of the year so far. Amounts are in the cube's currency.
    //
    // NichtsDa where there is nothing, also for forecasts of months that are over; Unmoeglich for what can't
    // be computed, asked for or seen; Failed for a single month's actual value behind the forecast date.
    Status GetWert(const TIdentifikation& zelle, const WerteDefinition& definition, double& wert) override;
    void SetDefinitionen(std::vector<WerteDefinition> definitionen) override;
    void GetWerte(const TIdentifikation& zelle, std::span<Antwort> werte) override;
    TPeriode GetPeriode(const TIdentifikation& zelle, const WerteDefinition& definition) override;
    Status GetTextValue(const TIdentifikation& zelle, PtString& text, TextSpaltenDefinition spalte) override;

    // "Planung", "Istwerte", "Prognose", "Liquiditätsvorschau", "KStInfo" and "KStUebersicht", as the
    // settings of the view describe them.
    Status LoadDefaultSpaltenDefinition(const PtString& ansicht, TWuerfelAnsicht& ziel) override;
    Status LoadDefaultZeilenDefinition(const PtString& ansicht, TWuerfelAnsicht& ziel) override;
    bool HasPrjProp(const PtString& ansicht, std::int32_t was) override;
    Status ManipulatePrjProp(const PtString& ansicht, std::int32_t was, TWuerfelAnsicht& ziel,
                             void* fenster) override;

private:
    struct Einheit; // what is kept for the cells of a unit
    struct Frage;   // what a definition asks for in the cube's month, of any row
    struct Vorschau {
        Ref<TKostLiquidReportDescr> bericht;
        Status gerechnet;
        std::optional<std::uint64_t> stand; // of the databases when it was
        double kurs = 0;
        bool gelesen = false;
    };

    // Null for other kinds of cells.
    TKostKreis* KreisOf(const TIdentifikation& zelle) const;
    Einheit* EinheitOf(const TIdentifikation& zelle);
    // The one that the preview works on.
    TKostKreis* GetLiquidkreis() const;
    Status Schritt(TIdentifikation& zelle, std::int32_t schritt) const;
    // Into the cube's currency; 0 without a rate.
    double GetKurs() const;
    // With what it leaves open.
    WerteDefinition Ergaenzt(const WerteDefinition& definition) const;
    Frage Bereite(Einheit& einheit, const WerteDefinition& frage) const;
    void BereiteAlle(Einheit& einheit);
    // Of the databases, the cube's month and its currency, and of who asks.
    struct Stand {
        std::uint64_t daten = 0;
        PtDate monat{0};
        double kurs = 0;
        bool mitAlternativen = false; // he may see them

        bool operator==(const Stand&) const = default;
    };
    Stand StandOf(const Einheit& einheit) const;
    Status GetLiquidwert(const TIdentifikation& zelle, const WerteDefinition& frage, double& wert);
    // The empty date for one that the preview doesn't have.
    PtDate GetLiquidmonat(const WerteDefinition& frage);
    Status GetLiquidtext(std::uint32_t zeile, PtString& text, TextSpaltenDefinition spalte);

    Ref<TKostProjectImp> m_project;
    TKostKreis& m_kreis;
    PtDate m_datum;
    std::int32_t m_sprache = -1;
    std::array<std::unique_ptr<Einheit>, 2> m_einheiten;
    std::function<void(TKostLiquidReportDescr&)> m_liquidansicht;
    std::map<std::int32_t, Vorschau> m_liquid; // by plan alternative
};

} // namespace zerna
