// What ten times as large a firm or chart costs: ten times as much where all of it is asked, and nothing more
// where a report shows one cost centre, or the sum of all with no more values.

#include "bericht.h"
#include "comparison.h"
#include "mandantenjahr.h"

#include "models/modellsuche.h"
#include "objectdb/ptallset.h"
#include "project/mandanten.h"
#include "reports/kostenstellenliste.h"
#include "values/formelstufen.h"

#include <map>
#include <memory>

namespace {

// --- clients

// An installation that is closed while others are measured.
class Firm {
public:
    // The loop adds one client fewer than asked for, because the host brings one itself: for 50 it
    // adds 49. Asked checks the total.
    explicit Firm(std::uint32_t clients) {
        for (std::uint32_t i = 1; i < clients; ++i) {
            (void)m_host.AddMandant(i, "Kunde " + PtString(i));
            // Closed again at once, so that making 500 clients doesn't hold 500 databases open.
            m_host.Manager().CloseMandant(i);
        }
        m_host.Close();
    }
    TestHost& Host() { return m_host; }

private:
    TestHost m_host;
};

// Who shares a model, or consolidates somebody, stands in the database of each client.
Side Asked(std::uint32_t clients) {
    // Firms are kept by size until the program ends, since making hundreds of databases is far
    // slower than asking them.
    static std::map<std::uint32_t, std::unique_ptr<Firm>> firms;
    std::unique_ptr<Firm>& firm = firms[clients];
    if (!firm) firm = std::make_unique<Firm>(clients);
    firm->Host().Reopen();
    // This pointer owns nothing. Its deleter closes the host once the last copy of the lambda
    // below is gone, while the Firm itself stays in the map, ready for the next Reopen.
    const std::shared_ptr<TestHost> open(&firm->Host(), [](TestHost* host) { host->Close(); });
    // `open` is captured by name though the body doesn't use it. With a default capture it would
    // be left out, and the host would close as soon as Asked returns.
    return {[clients, open] {
                std::uint32_t asked = 0;
                const auto ask = [&](const TMandant& client) {
                    // The body is empty on purpose: walking through the set is what makes each
                    // client's database deliver its records.
                    for (const Ref<KostKreis>& unit : PtAllSet<KostKreis>(client.GetBase())) (void)unit;
                    ++asked;
                    return Status();
                };
                // Asking comes first and && compares afterwards, when `asked` has its final value.
                // A client left out would make the count too small.
                Check(FuerAlleMandanten("", ask).Ok() && asked == clients, "asking all clients");
            },
            static_cast<double>(clients)};
}

// Each side passes its number of clients along, so the two are compared by the cost of one client.
// An even cost gives about 1.
const Comparison clients(
    "a question to 500 clients, against one to 50", 1.2, [] { return Asked(500); }, [] { return Asked(50); });

// --- master data

// Lines as an import takes them: each tenth adds up the nine before it.
class Chart {
public:
    Chart() { InitQZExtentDll(); }

    // In a unit of its own.
    void Begin() {
        // The number goes up with each call, so every run imports into an empty unit, though the
        // units before it remain in the same database.
        Check(TModellSuche(m_host.Kanzlei()).CreateModell(m_unit.Out(), ++m_number).Ok(), "a unit");
    }

    // Needs a Begin() before it, because m_unit refers to nothing until then.
    void TakeRows(std::uint32_t lines) {
        UnitOfWork all(m_host.Kanzlei());
        // One object for the whole import, handed to each formula by pointer, so it must outlive
        // the loop. What it gathers for one formula is there for the next.
        Formelstufen stufen(*m_unit);
        for (std::uint32_t i = 1; i <= lines; ++i) {
            // Row 20 adds up 11 to 19. The rows of a sum have lower numbers, so they are there
            // already when its formula is set.
            const bool sum = i % 10 == 0;
            Ref<TKostZeile> row;
            Check(m_unit->GetZeilenVerwaltung()
                      ->CreateZeile(row.Out(), static_cast<std::int32_t>(i),
                                    sum ? TKostZeile::Ergebnis : TKostZeile::Kostenart)
                      .Ok(),
                  "a row");
            const auto fill = [&] {
                row->SetBezeichnung("Zeile " + PtString(i));
                Zeilenbereich missing;
                // For the nine plain rows `!sum` is true and the rest is skipped, which matters
                // because only a row made as Ergebnis is taken as a TKostKennZahl.
                Check(
                    !sum ||
                        row.As<TKostKennZahl>()->SetFormel(Sum(i - 9, i - 1), *m_unit, missing, &stufen).Ok(),
                    "its formula");
            };
            Check(EditObject(*row, fill).Ok(), "saving it");
        }
        Check(all.Commit().Ok(), "the rows");
    }

    void TakeCostCentres(std::uint32_t lines) {
        UnitOfWork all(m_host.Kanzlei());
        for (std::uint32_t i = 1; i <= lines; ++i) {
            // The same pattern as for rows: place 20 is an area with the members 11 to 19, which
            // were made before it.
            const bool area = i % 10 == 0;
            Ref<TKostStelle> place;
            Check(m_unit->GetStellenVerwaltung()
                      ->CreateKostStelle(place.Out(), static_cast<std::int32_t>(i))
                      .Ok(),
                  "a cost centre");
            const auto fill = [&] {
                place->SetBereich(area);
                place->SetBezeichnung("Stelle " + PtString(i));
            };
            Check(EditObject(*place, fill).Ok(), "saving it");
            TKostStelle::Intervall obstacle;
            // Members are set after the area has been saved as one. A TKostStellen is built for
            // each area, so its cost counts towards the import: 2,000 times for 20,000 places.
            Check(!area || TKostStellen(*m_unit, TKostStellen::AlleArten, PtDate(0))
                               .SetMitglieder(*place, {{i - 9, i - 1}}, obstacle)
                               .Ok(),
                  "its members");
        }
        Check(all.Commit().Ok(), "the cost centres");
    }

private:
    // Builds a sum with two operands, the first and the last row, not one for each row. Sum(11,
    // 19) holds just the rows 11 and 19 as the ends of the range.
    static TKostRechenNode Sum(std::uint32_t from, std::uint32_t to) {
        TKostRechenNode sum;
        sum.wert.art = TKostOperand::Term;
        sum.operation = TKostRechenNode::Summe;
        for (const std::uint32_t row : {from, to}) {
            // The art goes in through the reference that emplace_back returns, and the next line
            // reaches the same operand through back().
            sum.operanden.emplace_back().wert.art = TKostOperand::Zeile;
            sum.operanden.back().wert.zeile = row;
        }
        return sum;
    }

    // Declared before m_unit, so the unit is released while the host still exists.
    TestHost m_host;
    std::uint32_t m_number = 0;
    Ref<TModellKostKreis> m_unit;
};

// Takes the import as a pointer to a member, so rows and cost centres share one setup. Begin() is
// the preparation and has to come before each run; it stays outside the import itself.
Side Imported(void (Chart::*take)(std::uint32_t), std::uint32_t lines) {
    const auto chart = std::make_shared<Chart>();
    return {[=] { ((*chart).*take)(lines); }, static_cast<double>(lines), [=] { chart->Begin(); }};
}

const Comparison rows(
    "20,000 rows imported, against 2,000", 1.2, [] { return Imported(&Chart::TakeRows, 20'000); },
    [] { return Imported(&Chart::TakeRows, 2'000); });
const Comparison costCentres(
    "20,000 cost centres imported, against 2,000", 1.2,
    [] { return Imported(&Chart::TakeCostCentres, 20'000); },
    [] { return Imported(&Chart::TakeCostCentres, 2'000); });

// --- a report

// Only one of them has values.
class Stellenplan : public Mandant2024 {
public:
    // MitWerten is the number of the one cost centre with values and also the one the report asks
    // for, so a plan needs at least 100 cost centres.
    static constexpr std::uint32_t Zeilenzahl = 2000, MitWerten = 100;

    explicit Stellenplan(std::uint32_t stellen) {
        UnitOfWork unit(Base());
        // All 2,000 rows go into this one object, which is stored once after the loops.
        const auto werte = NeueWerte(MitWerten);
        const double betraege[12] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
        for (std::uint32_t zeile = 1; zeile <= Zeilenzahl; ++zeile) {
            (void)NeueZeile(zeile);
            werte->SetValueRange(zeile, Wertindex::Art(Wertindex::Ist, 0), betraege, 12, "anna", 0);
        }
        // These cost centres get no values, save number 100, so a larger plan differs only in its
        // master data.
        for (std::uint32_t kst = 1; kst <= stellen; ++kst) (void)NeueStelle(kst);
        Check(werte->Store().Ok() && unit.Commit().Ok(), "the unit of work");
    }
};

// Its first answers after master data have changed.
Side Einzelne(std::uint32_t stellen) {
    static std::map<std::uint32_t, std::unique_ptr<Stellenplan>> plaene;
    std::unique_ptr<Stellenplan>& plan = plaene[stellen];
    if (!plan) plan = std::make_unique<Stellenplan>(stellen);
    // Captures the plan itself and not the pointer in the map. It lives on the heap until the
    // program ends, so the reference stays good.
    const auto run = [&plan = *plan] {
        constexpr std::int32_t monate = 12;
        const auto spalten = MakeRef<TKostSpaltenSchema>(1001u, monate);
        const auto bericht =
            NeuerBericht<TKoLiReportDescr>(plan.Kreis(), "1-" + PtString(plan.Zeilenzahl),
                                           PtString(plan.MitWerten), *spalten, {2024, 12, 31});
        // A report that missed the cost centre would be quick and show nothing but zeros. This
        // makes sure that it found the values.
        Check(ReadSummen(*bericht, monate)[0] != 0, "its values");
    };
    // Clearing the cache before each run keeps a run from being answered by the one before. The
    // count is 1 because the report is compared as a whole, however many cost centres there are.
    return {run, 1, [&plan = *plan] { plan.Werte().ClearCacheMap(); }};
}

// Each row has values in ten of them, whose number makes no difference to the totals.
class Unternehmen : public Mandant2024 {
public:
    // Ten values for each of 2,000 rows are 20,000 in all, for any number of cost centres.
    static constexpr std::uint32_t Zeilenzahl = 2000, Wertezahl = 10 * Zeilenzahl;

    explicit Unternehmen(std::uint32_t stellen) {
        UnitOfWork unit(Base());
        for (std::uint32_t zeile = 1; zeile <= Zeilenzahl; ++zeile) (void)NeueZeile(zeile);
        const double betraege[12] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
        for (std::uint32_t kst = 1; kst <= stellen; ++kst) {
            (void)NeueStelle(kst);
            const auto werte = NeueWerte(kst);
            // Deals the 20,000 places out in turn. With 500 cost centres the first takes 0, 500,
            // 1000 and so on, which are 40 rows: 1, 51, 101. With 5,000 it takes 0, 5000, 10000
            // and 15000, which are the rows 1, 501, 1001 and 1501. Each place is taken once, so
            // every row has ten values either way.
            for (std::uint32_t i = kst - 1; i < Wertezahl; i += stellen)
                werte->SetValueRange(i / 10 + 1, Wertindex::Art(Wertindex::Ist, 0), betraege, 12, "anna", 0);
            Check(werte->Store().Ok(), "storing values");
        }
        Check(unit.Commit().Ok(), "the unit of work");
    }
};

Side Gesamt(std::uint32_t stellen) {
    static std::map<std::uint32_t, std::unique_ptr<Unternehmen>> alle;
    std::unique_ptr<Unternehmen>& eines = alle[stellen];
    if (!eines) eines = std::make_unique<Unternehmen>(stellen);
    const auto run = [&werte = eines->Werte()] {
        for (std::uint32_t zeile = 1; zeile <= Unternehmen::Zeilenzahl; ++zeile) {
            Ref<TKostErgebnis> summe;
            double dezember = 0;
            (void)werte.GetErgebnisWerte(summe.Out(), zeile, TKostStelleExt::Gesamt, {});
            // Index 11 is December, where each of the ten cost centres has 12, so the total must
            // be 120. These are small whole numbers, so comparing for equality is exact.
            Check(summe && summe->GetElementWert(dezember, 0, 11).Ok() && dezember == 120, "a total");
        }
    };
    return {run, 1, [&werte = eines->Werte()] { werte.ClearCacheMap(); }};
}

// The values are the same in number but lie in ten times as many records, so some growth is
// expected. Growth in step with the cost centres would give about 10.
const Comparison unternehmen(
    "totals of 2,000 rows for 5,000 cost centres, against 500", 5, [] { return Gesamt(5'000); },
    [] { return Gesamt(500); });

const Comparison bericht(
    "a report on one of 20,000 cost centres, against one of 200", 1.5, [] { return Einzelne(20'000); },
    [] { return Einzelne(200); });

} // namespace
