// The stored values of a fiscal year by cost centre, row and kind, and how they are written.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostwerte.h"
#include "project/export.h"
#include "values/elementwerte.h"

#include <functional>
#include <vector>

class TKostKreis;
class TKostWJ;
template<class T> class PtAllSet;

// Why a value was written. What somebody planned for one cost centre counts as posted.
enum eKostDestVal : std::int16_t {
    DestBuchung = 0,
    DestKopie = 1,
    DestImport = 2,
    DestProjektion = 3,
    DestVerteilung = 4, // of the plan of an area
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

// An entered zero of an alternative, which twelve zeros would turn into the plan's values.
constexpr double EingegebeneNull = 0.002;

// What a voucher adds to the values of its cost centre.
struct Buchungswert {
    std::uint32_t kst = 0;
    std::uint32_t zeile = 0;
    std::int32_t monat = 0; // of the fiscal year, from 0
    std::int32_t wertart = 0;
    double betrag = 0; // a quantity for value type 4
    double menge = 0;
    // How much of a total is fixed: a percentage, or without one (-1) up to a limit that the month has.
    double fixProzent = -1;
    double fixGrenze = 0;
};

// How much of an amount is fixed where a month has fixed costs up to a limit. The balances are those of the
// month so far; what is taken back leaves the variable costs first.
ZERNA_API double BerechneFixWert(double betrag, double variabel, double fix, double grenze);

// The values of one cost centre, for writing.
class ZERNA_API TKostWerteKSt : public TObject {
public:
    explicit TKostWerteKSt(KostWerteKSt* record)
        : m_record(Ref<KostWerteKSt>::Hold(record)) {}

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    KostWerteKSt* GetRecord() const { return m_record.Get(); }

    // Adds what a voucher brings, or takes it back.
    void Buche(const Buchungswert& wert, bool zurueck);

    Status SetVal(std::uint32_t zeile, std::uint16_t art, std::uint16_t periode, double wert, bool addieren,
                  const PtString& user, std::int16_t aenderungsart, const PtDate& datum = PtDate::Today());
    // The first periods of one kind (`betragsart` 0 fixed, 1 variable, 2 quantity). In an alternative that is
    // `abhaengig` on the plan, values that equal the plan's follow it from then on, and zeros stay zeros.
    Status SetValRange(std::uint32_t zeile, std::uint16_t betragsart, std::int32_t index, bool abhaengig,
                       const double* werte, std::int32_t anzahl, eKostDestVal aenderungsart);
    Status SetVortrag(std::uint32_t zeile, std::uint16_t art, double wert);
    Status ResetVortrag();
    bool HasVortrag() const { return m_record && m_record->HasValue(TKostElementWerte::Vortrag); }

    bool HasWert(std::uint32_t zeile) const;
    // The rows with values, ascending.
    Status GetFirstKoA(std::uint32_t& zeile) const;
    Status GetNextKoA(std::uint32_t nach, std::uint32_t& zeile) const;

    Status DeleteSimulation(std::int32_t alternative, TransKontext* = nullptr);

private:
    void ErbeVortrag(std::uint32_t zeile, std::int32_t index);

    Ref<KostWerteKSt> m_record;
};

// A change that the copy of an alternative makes on the way.
struct PlanAenderung {
    PtString kreis; // "KOST 1" or "KOST 2"
    std::uint32_t zeile = 0;
    double prozent = 0;
    bool mengen = false; // of quantities, too
};

// How an alternative is copied into another one.
struct PlanKopie {
    std::int32_t von = 0;
    std::int32_t nach = 0;
    // The target keeps only what differs from the plan.
    bool abhaengig = false;
    // A row that the source lacks is taken from the plan.
    bool ersatzweisePlan = false;
    // So many months come from the actual values; -1 none, and rows planned in percent are copied as they
    // are.
    std::int32_t istMonate = -1;
    const std::vector<PlanAenderung>* aenderungen = nullptr;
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

    // By cost centre.
    PtAllSet<KostWerteKSt> Records(PtBase& base) const;

    // --- all cost centres at once, in one unit of work

    // Calls `change` for every record, locked, and stores it.
    Status ChangeAll(const std::function<Status(TKostWerteKSt& werte)>& change);
    Status DeleteSimulation(std::int32_t alternative);

    // Writes how many values each cost centre has, and how many of them are zeros, to a file of the logs.
    Status Statistic();

private:
    PtBase* Base() const;

    TKostWJ& m_wj;
};
