// Questions for values: a report of all rows and cost centres, month by month, actual and planned.

#include "comparison.h"
#include "mandantenjahr.h"

#include <sqlite3.h>

#include <memory>
#include <unordered_map>

namespace {

using Block = TKostElementWerte::Block;

// Every cell by itself.
double Bericht(Mandantenjahr& jahr) {
    // Asks anew for each month, although one result holds all twelve: that is 12 questions for
    // each row, cost centre and kind of value, and the price of a question is what this measures.
    TKostWerteContent& werte = jahr.Werte();
    double summe = 0, wert = 0;
    Ref<TKostErgebnis> ergebnis;
    for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
        for (const std::uint32_t kst : jahr.Stellen()) {
            for (std::int32_t monat = 0; monat < 12; ++monat) {
                for (const std::int32_t wertart : Wertarten) {
                    (void)werte.GetErgebnisWerte(ergebnis.Out(), zeile, kst, {.wertart = wertart});
                    // The result is empty where there are no values. `wert` is added only after a
                    // successful read, since it may still hold the number of the cell before.
                    if (ergebnis &&
                        ergebnis->GetElementWert(wert, TKostElementWerte::ZeileVariabel, monat).Ok())
                        summe += wert;
                }
            }
        }
    }
    return summe;
}

// One row for all cost centres at a time.
double Bericht(TKostWerteContent& werte, const std::vector<std::uint32_t>& stellen) {
    double summe = 0;
    // Must be as long as `stellen`: the answer for a cost centre stands at its place in the list.
    std::vector<const Block*> bloecke(stellen.size());
    for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
        for (const std::int32_t wertart : Wertarten) {
            werte.GetErgebnisWerte(zeile, stellen, {.wertart = wertart}, bloecke);
            for (const Block* block : bloecke) {
                // A null block means no values for that cost centre. The test sits in the loop
                // condition, so such a block is passed over without being read.
                for (std::size_t monat = 0; block && monat < 12; ++monat)
                    summe += (*block)[TKostElementWerte::ZeileVariabel][monat];
            }
        }
    }
    return summe;
}

// The key for one finished result. It has no month, since a Block holds all twelve.
struct Schluessel {
    std::uint32_t zeile, kst;
    std::int32_t wertart;
    bool operator==(const Schluessel&) const = default;
};
struct Streuung {
    std::size_t operator()(const Schluessel& key) const {
        // The kind of value takes the lowest bits, the cost centre starts at bit 2 and the row at
        // bit 34, so a full 32-bit cost centre doesn't run into the row. Row 1, cost centre 1 and
        // kind 0 give 2^34 + 4. Overlaps would only cost time, as equality decides.
        return std::hash<std::uint64_t>()((std::uint64_t{key.zeile} << 34) ^ (std::uint64_t{key.kst} << 2) ^
                                          static_cast<std::uint64_t>(key.wertart));
    }
};
using Tabelle = std::unordered_map<Schluessel, Block, Streuung>;

Tabelle Fertige(Mandantenjahr& jahr) {
    Tabelle tabelle;
    std::vector<const Block*> bloecke(jahr.Stellen().size());
    for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
        for (const std::int32_t wertart : Wertarten) {
            jahr.Werte().GetErgebnisWerte(zeile, jahr.Stellen(), {.wertart = wertart}, bloecke);
            for (std::size_t i = 0; i < bloecke.size(); ++i) {
                // Copies the block, because the pointers are overwritten by the next question.
                // Nothing is entered where there is no result, so readers must expect missing
                // keys.
                if (bloecke[i]) tabelle[{zeile, jahr.Stellen()[i], wertart}] = *bloecke[i];
            }
        }
    }
    return tabelle;
}

Side Zellenweise(std::uint32_t stellen) {
    Mandantenjahr& jahr = Jahr(stellen);
    // One report ahead of the run, so that loading and first computing are done and the run meets
    // a year already in memory.
    benchmark::DoNotOptimize(Bericht(jahr));
    return {[&jahr] { benchmark::DoNotOptimize(Bericht(jahr)); }, jahr.Fragen()};
}

const Comparison zellen(
    "a report cell by cell, against a table of finished results", 2, [] { return Zellenweise(1000); },
    []() -> Side {
        Mandantenjahr& jahr = Jahr();
        // Shared, so that copying the lambda doesn't copy the whole table.
        auto tabelle = std::make_shared<Tabelle>(Fertige(jahr));
        return {[&jahr, tabelle] {
                    double summe = 0;
                    for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
                        for (const std::uint32_t kst : jahr.Stellen()) {
                            for (std::size_t monat = 0; monat < 12; ++monat) {
                                for (const std::int32_t wertart : Wertarten) {
                                    // find and not [], which would enter an empty block for each
                                    // missing key and make the table grow while it is measured.
                                    const auto found = tabelle->find({zeile, kst, wertart});
                                    if (found != tabelle->end())
                                        summe += found->second[TKostElementWerte::ZeileVariabel][monat];
                                }
                            }
                        }
                    }
                    benchmark::DoNotOptimize(summe);
                },
                jahr.Fragen()};
    });

Side Zeilenweise() {
    Mandantenjahr& jahr = Jahr();
    // Warms up the year as Zellenweise does, but with the questions that this side asks.
    benchmark::DoNotOptimize(Bericht(jahr.Werte(), jahr.Stellen()));
    return {[&jahr] { benchmark::DoNotOptimize(Bericht(jahr.Werte(), jahr.Stellen())); }};
}

const Comparison zeilen("a report row by row, against a loop over the same numbers", 5, Zeilenweise,
                        []() -> Side {
                            auto bloecke = std::make_shared<std::vector<Block>>();
                            // Puts the blocks one after another in a vector, in the order of the
                            // table. No searching is left, only the adding, which is about the
                            // least that a report can cost.
                            for (const auto& [key, block] : Fertige(Jahr())) bloecke->push_back(block);
                            return {[bloecke] {
                                double summe = 0;
                                for (const Block& block : *bloecke) {
                                    for (std::size_t monat = 0; monat < 12; ++monat)
                                        summe += block[TKostElementWerte::ZeileVariabel][monat];
                                }
                                benchmark::DoNotOptimize(summe);
                            }};
                        });

// The sums of cost centres, areas and months that a report shows, as a database computes them.
Side Datenbank() {
    Mandantenjahr& jahr = Jahr();
    std::shared_ptr<sqlite3> database;
    sqlite3* opened = nullptr;
    // Opens the file of the year a second time, for reading only, next to the connection that the
    // installation has.
    Check(sqlite3_open_v2(jahr.File().c_str(), &opened, SQLITE_OPEN_READONLY, nullptr) == SQLITE_OK,
          "opening by hand");
    // From here the pointer owns the connection and closes it when the last copy of the lambda is
    // gone.
    database.reset(opened, sqlite3_close);
    return {[database] {
        sqlite3_stmt* rows = nullptr;
        // m_wArt / 16 is a division of whole numbers, so kinds from 16 to 31 fall into one group.
        // The three grouping columns come first and the months after them.
        Check(sqlite3_prepare_v2(
                  database.get(),
                  "SELECT m_ulZeile, m_ulKSt, m_wArt / 16, SUM(m_dWerte_0), SUM(m_dWerte_1), "
                  "SUM(m_dWerte_2), SUM(m_dWerte_3), SUM(m_dWerte_4), SUM(m_dWerte_5), SUM(m_dWerte_6), "
                  "SUM(m_dWerte_7), SUM(m_dWerte_8), SUM(m_dWerte_9), SUM(m_dWerte_10), "
                  "SUM(m_dWerte_11) FROM KostWerteKSt JOIN KostWerteKSt_m_setZeileWert ON owner = id "
                  "GROUP BY m_ulZeile, m_ulKSt, m_wArt / 16",
                  -1, &rows, nullptr) == SQLITE_OK,
              "the question");
        double summe = 0;
        while (sqlite3_step(rows) == SQLITE_ROW) {
            // The first three columns are row, cost centre and kind, so month 0 is column 3 and
            // month 11 is column 14.
            for (int monat = 0; monat < 12; ++monat) summe += sqlite3_column_double(rows, monat + 3);
        }
        // Each run prepares its own statement and has to give it back, because sqlite3_close
        // refuses while one is still open.
        sqlite3_finalize(rows);
        benchmark::DoNotOptimize(summe);
    }};
}

// Zeilenweise has its year in memory before it starts, while the database adds up its tables in
// each run. Hence a limit far below 1.
const Comparison geladen("a report of a loaded year, against the database", 0.05, Zeilenweise, Datenbank);

const Comparison laden(
    "a report with loading the year, against the database", 1,
    []() -> Side {
        Mandantenjahr& jahr = Jahr();
        return {[&jahr] {
            // A content of its own for each run, so it starts without the results that
            // jahr.Werte() has gathered.
            TKostWerteContent werte(jahr.Wj());
            benchmark::DoNotOptimize(Bericht(werte, jahr.Stellen()));
        }};
    },
    Datenbank);

const Comparison buchung(
    "a report after one posting, against one without", 2,
    []() -> Side {
        Mandantenjahr& jahr = Jahr();
        Side side = Zellenweise(1000);
        // Added to the finished side, so the run is the same as on the other side and only the
        // posting before it differs.
        side.prepare = [&jahr] {
            Ref<TKostWerteKSt> werte;
            // Lock, change, save and unlock have to follow in this order. A single value of cost
            // centre 7 changes, and the report then shows how much has to be computed again for
            // it.
            Check(jahr.Werte().LockQZWerteKSt(7, werte.Out(), false).Ok(), "locking values");
            (void)werte->SetVal(1, 1, 0, 1, true, DestBuchung);
            Check(jahr.Werte().SaveQZWerteKSt(7).Ok(), "saving values");
            (void)jahr.Werte().UnLockQZWerteKSt(werte.Get());
        };
        return side;
    },
    [] { return Zellenweise(1000); });

// All cost centres carry their values into a second year.
Mandantenjahr& MitFolgejahr() {
    // A year of its own and not the shared one from Jahr(), because the second year and the
    // carry-forward would change what the other comparisons read.
    static Mandantenjahr jahr(1000);
    // Runs once, after `jahr` has been made. The lambda needs no capture, since `jahr` is static
    // too.
    static const bool isReady = [] {
        TKostKreis& kreis = jahr.Kreis();
        UnitOfWork unit(*kreis.GetMandantBase());
        // Goes through a copy of the list, so changing the records can't disturb the loop.
        for (const Ref<TKostStelle>& stelle : std::vector(kreis.GetStellenVerwaltung()->Alle()))
            Check(ChangeRecord(stelle->GetKostenstelle(), [&] { stelle->SetVortrag(true); }).Ok(),
                  "a cost centre");
        // Comes after the loop, so the cost centres already carry their values forward when the
        // second year is made.
        Check(kreis.CreateWJ({2025, 1, 1}, {2025, 12, 31}, false, false).Ok(), "the second year");
        return unit.Commit().Ok();
    }();
    // Stands outside the static, so a failed commit is reported on each call and not just on the
    // first.
    Check(isReady, "the second year");
    return jahr;
}

TKostWerteKStContent& Folgewerte() {
    // Index 0 is the year that the installation began with and 1 the one that MitFolgejahr() adds.
    return MitFolgejahr().Kreis().AlleWJ()[1]->GetWerteContent()->Werte();
}
// Only what changes is stored, so both sides begin with a year that brought nothing along.
void NimmVortraegeWeg() {
    Check(Folgewerte()
              .ChangeAll([](TKostWerteKSt& each) {
                  each.ResetVortrag();
                  return Status();
              })
              .Ok(),
          "taking the carry-forward away");
}

const Comparison vortrag(
    "bringing a year forward, against storing what it brings", 1.5,
    []() -> Side {
        // Fetching the unit here builds both years during setup. The preparation then empties the
        // second year before each run, or there would be nothing left to store.
        TKostKreis& kreis = MitFolgejahr().Kreis();
        return {[&kreis] { Check(kreis.UpdateVortrag2(0, false, true).Ok(), "the carry-forward"); }, 1,
                NimmVortraegeWeg};
    },
    []() -> Side {
        struct Vortrag {
            std::uint32_t zeile;
            std::int32_t index;
            std::array<double, 3> werte;
        };
        // Brings the year forward once, so that the loop below finds entries to note down for the
        // other side.
        Check(MitFolgejahr().Kreis().UpdateVortrag2(0, false, true).Ok(), "the carry-forward");
        auto vortraege = std::make_shared<std::unordered_map<std::uint32_t, std::vector<Vortrag>>>();
        const auto lies = [&](TKostWerteKSt& each) {
            for (const auto& [zeile, index] : each.GetEintraege()) {
                // Copies the block, of which three numbers are kept: the Vortrag column of its
                // first three lines.
                const Block werte = *each.GetWerte(zeile, index);
                constexpr std::size_t platz = TKostElementWerte::Vortrag;
                (*vortraege)[each.GetRecord()->m_ulKSt].push_back(
                    {zeile, index, {werte[0][platz], werte[1][platz], werte[2][platz]}});
            }
            // ChangeAll serves here only to visit each record. Nothing is changed.
            return Status();
        };
        Check(Folgewerte().ChangeAll(lies).Ok(), "reading the carry-forward");
        return {[vortraege] {
                    const auto schreibe = [&](TKostWerteKSt& each) {
                        Status stored;
                        // A cost centre without an entry gets an empty list from [] and is left as
                        // it is. What remains in the run is setting and storing, without working
                        // out the figures.
                        for (const auto& [zeile, index, werte] : (*vortraege)[each.GetRecord()->m_ulKSt])
                            stored |= each.SetVortrag(zeile, index, werte);
                        return stored;
                    };
                    Check(Folgewerte().ChangeAll(schreibe).Ok(), "storing the carry-forward");
                },
                1, NimmVortraegeWeg};
    });

// Both sides pass their number of questions along, so the cost of one cell is compared. It should
// hardly depend on how many cost centres there are.
const Comparison wachstum(
    "a cell among 5,000 cost centres, against one among 100", 1.5, [] { return Zellenweise(5000); },
    [] { return Zellenweise(100); });

} // namespace
