// Twelve months of allocations, against storing the same results by hand: each month by itself on both sides.

#include "comparison.h"
#include "mandantenjahr.h"

#include "utilbox/ptdate.h"
#include "values/kostumlagen.h"

#include <memory>

namespace {

// Builds one client with 500 cost centres and 200 allocation rows, then times the allocations of
// twelve months against writing their results with SQL. Both sides work on the database of the one
// client that Mandant() returns, so NimmZurueck must take the allocation rows' values away before
// an iteration of either. The other side first runs the allocation once and reads its results into
// memory. From then on it just writes them back, with one transaction per month to match the month
// by month runs of LegeUm.
constexpr std::uint32_t Stellen = 500, Umlagen = 200, Gegenseitige = 20;
constexpr std::uint32_t Kosten = 10, Stunden = 20, ErsteUmlage = 1000;

// Every cost centre has costs and hours. The first ones give theirs away by the hours of the others.
class Umlagemandant : public Mandant2024 {
public:
    Umlagemandant() {
        // Opened before the first row and committed after the last allocation, so the whole setup
        // is one unit of work.
        UnitOfWork unit(m_host.Base());
        (void)NeueZeile(Kosten);
        (void)NeueZeile(Stunden);
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            (void)NeueStelle(kst);
            const auto werte = NeueWerte(kst);
            double monate[12];
            // Costs and hours get the same numbers, different for each centre and month: centre 3
            // has 30.25 in January and 41.25 in December. None of them is zero, so every centre
            // has costs to give and hours to receive by.
            for (int monat = 0; monat < 12; ++monat) monate[monat] = kst * 10 + monat + 0.25;
            werte->SetValueRange(Kosten, Wertindex::Art(Wertindex::Ist, 1), monate, 12, "anna", 0);
            werte->SetValueRange(Stunden, Wertindex::Art(Wertindex::Ist, 2), monate, 12, "anna", 0);
            Check(werte->Store().Ok(), "storing values");
        }
        // The allocations come last because they name the two rows and take cost centres 1 to 200
        // as their sources.
        for (std::uint32_t i = 0; i < Umlagen; ++i) Lege(i);
        Check(unit.Commit().Ok(), "the unit of work");
    }

    void LegeUm() {
        for (std::int32_t monat = 1; monat <= 12; ++monat) {
            // Declared inside the loop, so that each month starts with an empty log.
            std::vector<KUmlProtoEintr> protokoll;
            bool periodenSumme = false;
            Check(TKostUmlagen(Kreis()).Do(protokoll, {2024, monat, 1}, Wertindex::Ist, periodenSumme).Ok(),
                  "the allocation");
        }
    }
    // Deletes rows 1000 to 1199 from the cost centres' values. This clears up after both sides,
    // since Schreibe writes under the same row numbers that LegeUm does.
    void NimmZurueck() {
        const auto loesche = [](TKostWerteKSt& werte) {
            Status deleted;
            // A failed deletion does not end the loop; the statuses are joined into one for
            // ChangeAll.
            for (std::uint32_t i = 0; i < Umlagen; ++i) deleted |= werte.DeleteKoA(ErsteUmlage + i);
            return deleted;
        };
        Check(Werte().Werte().ChangeAll(loesche).Ok(), "taking the allocations back");
    }

private:
    // Row i gets the number 1000 + i and gives away the costs of cost centre i + 1 by hours: i = 0
    // makes row 1000 from centre 1, i = 199 makes row 1199 from centre 200.
    void Lege(std::uint32_t i) {
        Ref<TKostUmlage> umlage;
        Check(TKostUmlagen(Kreis())
                  .CreateKostUmlage(umlage.Out(), static_cast<std::int32_t>(ErsteUmlage + i))
                  .Ok(),
              "a row");
        Verteilregel regel;
        regel.bezugszeile = Stunden;
        regel.basis = Verteilregel::Mengen;
        // True for the last twenty, i from 180 to 199.
        const bool isGegenseitig = i >= Umlagen - Gegenseitige;
        Check(EditObject(*umlage,
                         [&] {
                             umlage->SetUmlVerfahren(isGegenseitig ? TKostUmlage::Simultan
                                                                   : TKostUmlage::NachBezugswerten);
                             // Integer division puts twenty rows into each step: 0 to 19 into step
                             // 1, 180 to 199 into step 10. The simultaneous rows thus have step 10
                             // to themselves, which holds only while Gegenseitige matches this 20.
                             umlage->SetStufe(1 + i / 20);
                             Check(umlage->SetQuelleKstNr(i + 1).Ok(), "its source");
                             umlage->SetQuelleZeileNr(Kosten);
                             umlage->SetUmlageProps(PtDate(0), regel);
                         })
                  .Ok(),
              "an allocation row");
    }
};

Umlagemandant& Mandant() {
    // Built on the first call, whichever side makes it, and kept until the program ends.
    static Umlagemandant mandant;
    return mandant;
}

// One stored line of results. Owner, row and kind tell Schreibe which line to write; the months
// count from 0.
struct Ergebnis {
    std::int64_t besitzer;
    std::int32_t zeile, art;
    double monate[12];
};

std::vector<Ergebnis> Ergebnisse() {
    Mandant().LegeUm();
    Hand hand(Mandant().File());
    // Rows from 1000 up are the allocations, so the costs and hours in rows 10 and 20 stay out.
    // The literal has to follow ErsteUmlage.
    sqlite3_stmt* const werte =
        hand.Prepare("SELECT owner, m_ulZeile, m_wArt, m_dWerte_0, m_dWerte_1, m_dWerte_2, m_dWerte_3, "
                     "m_dWerte_4, m_dWerte_5, m_dWerte_6, m_dWerte_7, m_dWerte_8, m_dWerte_9, m_dWerte_10, "
                     "m_dWerte_11 FROM KostWerteKSt_m_setZeileWert WHERE m_ulZeile >= 1000");
    std::vector<Ergebnis> ergebnisse;
    while (sqlite3_step(werte) == SQLITE_ROW) {
        Ergebnis& each = ergebnisse.emplace_back();
        each.besitzer = sqlite3_column_int64(werte, 0);
        each.zeile = sqlite3_column_int(werte, 1);
        each.art = sqlite3_column_int(werte, 2);
        // The months stand behind owner, row and kind: month 0 in column 3, month 11 in column 14.
        for (int monat = 0; monat < 12; ++monat) each.monate[monat] = sqlite3_column_double(werte, monat + 3);
    }
    // 200 rows and 500 cost centres make 100,000 pairs. Fewer lines than half of that would make
    // the comparison meaningless.
    Check(ergebnisse.size() > 50'000, "results");
    return ergebnisse;
}

void Schreibe(const std::vector<Ergebnis>& ergebnisse) {
    Hand hand(Mandant().File());
    // After NimmZurueck the first month inserts the lines. The other eleven meet them as conflicts
    // and set just their own column and the change date, so the months written before are kept.
    for (int monat = 0; monat < 12; ++monat) {
        const std::string spalte = "m_dWerte_" + std::to_string(monat);
        const std::string sql = "INSERT INTO KostWerteKSt_m_setZeileWert (owner, m_ulZeile, m_wArt, "
                                "m_dateCreateDate, m_dateChangeDate, " +
                                spalte +
                                ") VALUES (?1, ?2, ?3, '2024-03-15', '2024-03-15', ?4) ON CONFLICT DO UPDATE "
                                "SET m_dateChangeDate = excluded.m_dateChangeDate, " +
                                spalte + " = excluded." + spalte;
        // A column name cannot be a bound parameter, so each month needs a statement of its own.
        sqlite3_stmt* const wert = hand.Prepare(sql.c_str());
        hand.Run("BEGIN IMMEDIATE");
        for (const Ergebnis& each : ergebnisse) {
            sqlite3_bind_int64(wert, 1, each.besitzer);
            sqlite3_bind_int(wert, 2, each.zeile);
            sqlite3_bind_int(wert, 3, each.art);
            sqlite3_bind_double(wert, 4, each.monate[monat]);
            Check(sqlite3_step(wert) == SQLITE_DONE, "a value by hand");
            // SQLite takes new bindings only after a reset.
            sqlite3_reset(wert);
        }
        hand.Run("COMMIT");
    }
}

const Comparison umlagen(
    "twelve months of 200 allocation rows, against storing them", 5,
    []() -> Side {
        return {[] { Mandant().LegeUm(); }, 1, [] { Mandant().NimmZurueck(); }};
    },
    []() -> Side {
        // Collected when this side is made, so the allocation behind it is not measured.
        static const std::vector<Ergebnis> ergebnisse = Ergebnisse();
        return {[] { Schreibe(ergebnisse); }, 1, [] { Mandant().NimmZurueck(); }};
    });

} // namespace
