// The stored values of a fiscal year by cost centre, row and kind, and how they are written.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostwerte.h"
#include "project/export.h"
#include "values/elementwerte.h"
#include "values/fixanteil.h"

#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

inline namespace zerna {

class TKostKreis;
class TKostWJ;
struct KostBeleg;
template<class T> class PtAllSet;

// Why a value was written. What somebody planned for one cost centre counts as posted.
enum eKostDestVal : std::int16_t {
    DestBuchung = 0,
    DestKopie = 1,
    DestImport = 2,
    DestProjektion = 3,
    DestVerteilung = 4, // of the plan of an area
    // What members of a group have. It marks all that it writes, so that the next run knows its own.
    DestKonsolidierung = 5,
};

// Which stored values a kind is: 0 actual, 1 plan, n + 1 alternative n.
class Wertindex {
public:
    static constexpr std::int32_t Ist = 0, Plan = 1;
    static constexpr std::int32_t OfAlternative(std::int32_t alternative) { return alternative + 1; }
    // With 0 fixed, 1 variable, 2 quantity.
    static constexpr std::uint16_t Art(std::int32_t index, std::int32_t zeile) {
        return static_cast<std::uint16_t>(index * 16 + zeile);
    }
};

// What a voucher adds to the values of its cost centre.
struct ZERNA_API Buchungswert {
    // The fixed and the variable amount of a month, and its quantity.
    using Werte = std::array<double, TKostElementWerte::Zeilen>;

    // The voucher as it was posted. `monat` see below.
    static Buchungswert Of(const KostBeleg& beleg, TKostKreis& kreis, std::int32_t monat);
    // A total without a percentage is fixed up to the limit of its cost type, so its parts depend on what the
    // month has.
    bool HatGrenze() const;
    void SucheGrenze(TKostKreis& kreis);
    // What comes on top of what the month has.
    Werte Auf(const Werte& bisher) const;

    std::uint32_t kst = 0;
    std::uint32_t zeile = 0;
    std::int32_t monat = 0; // of the fiscal year, from 0
    std::int32_t wertart = 0;
    double betrag = 0; // a quantity for value type 4
    double menge = 0;
    Fixanteil fix; // of a total
};

// The values of one cost centre, to be changed in memory; see Wertelauf. Who changes a row gets what it shows
// and gives back what it shall show, with all months and the carry-forward. How that is stored follows from
// it: an alternative that depends on the plan follows it where they are equal, and an entered zero stays one.
class ZERNA_API TKostWerteKSt : public TObject {
public:
    using Block = TKostElementWerte::Block;

    // The year outlives its values.
    TKostWerteKSt(TKostWJ& wj, Ref<KostWerteKSt> record)
        : m_wj(wj)
        , m_record(std::move(record)) {}

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    const KostWerteKSt* GetRecord() const { return m_record.Get(); }

    // --- a row, as a Wertindex shows it

    // None where nothing is stored.
    std::optional<Block> GetWerte(std::uint32_t zeile, std::int32_t index) const;
    // It has months of its own, and not only a carry-forward.
    bool HasMonate(std::uint32_t zeile, std::int32_t index) const;
    // `change` gets them, or zeros, and alters what it wants.
    template<class F>
    Status Aendere(std::uint32_t zeile, std::int32_t index, eKostDestVal aenderungsart, F change) {
        Block werte = GetWerte(zeile, index).value_or(Block{});
        change(werte);
        return SetWerte(zeile, index, aenderungsart, werte);
    }
    Status SetWerte(std::uint32_t zeile, std::int32_t index, eKostDestVal aenderungsart, const Block& werte);
    // Of a copied alternative, which may be about to depend on the plan or to end it.
    Status SetKopie(std::uint32_t zeile, std::int32_t index, const Block& werte, bool abhaengig);
    Status DeleteWerte(std::uint32_t zeile, std::int32_t index);
    Status DeleteKoA(std::uint32_t zeile);
    Status DeleteSimulation(std::int32_t alternative);

    // One period of a kind, and the first ones of a kind of amount (0 fixed, 1 variable, 2 quantity).
    Status SetVal(std::uint32_t zeile, std::uint16_t art, std::uint16_t periode, double wert, bool addieren,
                  eKostDestVal aenderungsart);
    Status SetValRange(std::uint32_t zeile, std::uint16_t betragsart, std::int32_t index, const double* werte,
                       std::int32_t anzahl, eKostDestVal aenderungsart);

    // Fixed, variable and quantity.
    Status SetVortrag(std::uint32_t zeile, std::int32_t index, const std::array<double, 3>& vortrag);
    // Takes it from all rows but some, which are ascending.
    void ResetVortrag(std::span<const std::uint32_t> ausser = {});
    bool HasVortrag() const { return m_record->HasValue(TKostElementWerte::Vortrag); }

    // Adds what a voucher brings, or takes it back.
    void Buche(Buchungswert wert, bool zurueck);
    // Which parts of a month's amount are fixed and variable. The whole stays, else nothing changes.
    void Teile(std::uint32_t zeile, std::int32_t monat, const Buchungswert::Werte& werte);

    // --- what there is

    // In the first months of the year, or brought forward into them; of a row, or any (0).
    bool HasWerteBis(std::int32_t monate, std::uint32_t zeile = 0) const;
    // The rows with values, ascending.
    Status GetFirstKoA(std::uint32_t& zeile) const { return m_record->GetFirstKoA(zeile); }
    Status GetNextKoA(std::uint32_t nach, std::uint32_t& zeile) const {
        return m_record->GetNextKoA(nach, zeile);
    }
    struct Eintrag {
        std::uint32_t zeile;
        std::int32_t index;
        bool operator==(const Eintrag&) const = default;
    };
    // By row, the plan before its alternatives.
    std::vector<Eintrag> GetEintraege() const;

    // --- the record. Whatever happens to it, the year is no longer brought forward

    Status Speichere();
    Status Loesche();

private:
    template<class F> Status DeleteEintraege(F welche);
    bool IsAbhaengig(std::int32_t index) const;
    std::span<const KostZeileWert> Arten(std::uint32_t zeile, std::int32_t index) const;
    std::optional<Block> GetGespeicherte(std::uint32_t zeile, std::int32_t index) const;
    // What an alternative inherits if it depends on the plan.
    std::optional<Block> GetPlan(std::uint32_t zeile, bool abhaengig) const;
    // The alternatives with entries of their own that depend on the plan.
    std::vector<std::int32_t> GetAbhaengige(std::uint32_t zeile) const;
    Status Setze(std::uint32_t zeile, std::int32_t index, eKostDestVal aenderungsart, const Block& werte,
                 bool abhaengig, bool neu);
    Status EroeffneMit(const Block& werte, std::uint32_t zeile, std::int32_t index, const Block& bisher);
    void Schreibe(std::uint32_t zeile, std::int32_t index, eKostDestVal aenderungsart, const Block& werte);
    // `change` gets the actual values of a month.
    template<class F> void AendereMonat(std::uint32_t zeile, std::int32_t monat, F change);

    TKostWJ& m_wj;
    Ref<KostWerteKSt> m_record;
};

class ZERNA_API TKostWerteKStContent : public TContent {
public:
    // The year outlives its values.
    explicit TKostWerteKStContent(TKostWJ& wj)
        : m_wj(wj) {}

    // The values of a cost centre; with `anlegen` a missing record is made. Failed for an area and for a
    // number that nobody has, 1 without record. `refresh` reads what others wrote.
    Status GetWerteKSt(std::uint32_t kst, TKostWerteKSt*& out, bool refresh, bool anlegen);
    // By cost centre.
    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override;
    PtAllSet<KostWerteKSt> Records(PtBase& base) const;

    // Changes the values of every cost centre that has any, in a Wertelauf of its own.
    Status ChangeAll(const std::function<Status(TKostWerteKSt& werte)>& change);

    // Writes how many values each cost centre has, and how many of them are zeros, to a file of the logs.
    Status Statistic();

private:
    PtBase* Base() const;

    TKostWJ& m_wj;
};

} // namespace zerna
