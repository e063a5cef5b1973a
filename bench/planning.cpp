// Planning by hand, against storing the same values in the same tables.

#include "comparison.h"
#include "mandantenjahr.h"

#include "planning/infoplan.h"

namespace {

// Compares planning through TKostInfoPlan with plain updates of the value table, once for a whole
// area and once for a single cost centre. Both sides work on the one client that MitBereich makes,
// and draw their amounts from the one counter in Betrag. The plan object is made during setup and
// reused by the runs.
constexpr std::uint32_t Bereich = 200'000, Stellen = 1000, Zeile = 1;

Mandantenjahr& MitBereich() {
    static Mandantenjahr jahr(Stellen);
    // The comma expression adds the area and then yields true, so the static runs AddBereich
    // exactly once, after the client exists. The area holds the cost centres 1 to 1000.
    static const bool isReady = (jahr.AddBereich(Bereich, 0, Stellen), true);
    Check(isReady, "the area");
    return jahr;
}

// Each time another amount, because what stays the same is not stored.
double Betrag() {
    static double betrag = 1'200'000;
    // The first amount is 1,212,000, which is 101,000 a month.
    return betrag += 12'000;
}

// The months of a row as the plan of the first cost centres.
void Schreibe(std::uint32_t stellen, double betrag) {
    static Hand hand(MitBereich().File());
    static sqlite3_stmt* const werte = [] {
        std::string monate;
        // The numbered parameter ?3 stands in all twelve assignments, so the monthly amount is
        // bound once.
        for (int monat = 0; monat < 12; ++monat) monate += ", m_dWerte_" + std::to_string(monat) + " = ?3";
        return hand.Prepare(("UPDATE KostWerteKSt_m_setZeileWert SET m_dateChangeDate = '2024-03-15', "
                             "m_strChangeUser = 'anna'" +
                             monate +
                             " WHERE owner = (SELECT id FROM KostWerteKSt WHERE m_ulKSt = ?1) AND m_ulZeile "
                             "= ?2 AND m_wArt = ?4")
                                .c_str());
    }();
    // Takes the write lock at once. The updates up to COMMIT form one transaction, so the disk is
    // waited for once and not for every cost centre.
    hand.Run("BEGIN IMMEDIATE");
    for (std::uint32_t kst = 1; kst <= stellen; ++kst) {
        for (const std::int32_t art : {0, 1}) {
            sqlite3_bind_int64(werte, 1, kst);
            sqlite3_bind_int64(werte, 2, Zeile);
            sqlite3_bind_double(werte, 3, betrag / 12);
            sqlite3_bind_int(werte, 4, Wertindex::Art(Wertindex::Plan, art));
            Check(sqlite3_step(werte) == SQLITE_DONE, "a plan by hand");
            sqlite3_reset(werte);
        }
    }
    hand.Run("COMMIT");
}

// The list of cost centres goes through two calls: the first receives it empty, and
// SaveCurrentPlan gets it afterwards. The amount must be entered before saving, and the && leaves
// the saving out if it is refused.
void PlaneBereich(TKostInfoPlan& plan) {
    const Planzelle jahr{Zeile, Bereich, 0, Planzelle::Jahr};
    TKostInfoPlan::Stellenliste stellen;
    bool ersatzweise = false;
    (void)plan.SetCacheOnly(true);
    (void)plan.GetBerSumPosNegAndFillKStVal(stellen, jahr, Planbezug::Plan);
    Check(plan.SetPlanErfassWert(Betrag(), Planwert::Betrag, jahr).Ok() &&
              plan.SaveCurrentPlan(jahr, stellen, Monatsanteil::WieBereich, 4, ersatzweise).Ok(),
          "the plan of the area");
}

const Comparison bereich(
    "a year planned for an area of 1,000, against storing it", 3,
    []() -> Side {
        const auto plan = MakeRef<TKostInfoPlan>(MitBereich().Kreis());
        return {[plan] { PlaneBereich(*plan); }};
    },
    []() -> Side { return {[] { Schreibe(Stellen, Betrag()); }}; });

const Comparison einzelner(
    "one plan value entered, against a commit by hand", 2,
    []() -> Side {
        const auto plan = MakeRef<TKostInfoPlan>(MitBereich().Kreis());
        double gezeigt = 0;
        // Reads the cell once before timing starts, so the runs measure the entry alone.
        Check(plan->GetWert(gezeigt, Planwert::Betrag, {Zeile, 1}).Ok(), "the mask that shows it");
        return {[plan] {
            Check(plan->SetPlanErfassWert(Betrag(), Planwert::Betrag, {Zeile, 1}).Ok(), "a plan value");
        }};
    },
    []() -> Side { return {[] { Schreibe(1, Betrag()); }}; });

} // namespace
