// Models of 20,000 rows with their accounts and 5,000 cost centres: as files against a tree of the same
// items, copied and aligned against storing the same records by hand.

#include "comparison.h"
#include "hand.h"

#include "costcentres/stellenverwaltung.h"
#include "models/abschnitte.h"
#include "models/kostschema.h"
#include "project/entry.h"
#include "rows/kontenbereiche.h"
#include "rows/zeilenverwaltung.h"
#include "testing/testhost.h"
#include "utilbox/temporaryfolder.h"

#include <cstring>
#include <memory>

namespace {

// Times four kinds of work on a model: writing it to XML, reading it back, copying it into an
// empty one and aligning a renamed copy with it. Firm builds the source model and supplies fresh
// targets through New. Each Side is set up outside the timed part; where its run changes a target,
// its prepare puts a new one in place first. Setup, prepare and run share that target through a
// shared pointer. Stored is the counterpart by hand for copying, aligning and reading.
constexpr std::uint32_t ManyRows = 20'000;

// Returns a callback that works for rows and cost centres alike, since it needs only the two
// setters. The number makes the long name differ from item to item; the short one is the same for
// them all.
auto Named(std::uint32_t number) {
    return [number](auto& thing) {
        thing.SetBezeichnung("Löhne und Gehälter " + PtString(number));
        thing.SetKurzBez("Löhne");
        return Status();
    };
}

// A model of so many rows, and a quarter as many cost centres.
class Firm {
public:
    explicit Firm(std::uint32_t rows)
        : m_rows(rows) {
        InitQZExtentDll();
        UnitOfWork unit(m_host.Kanzlei());
        m_model = New();
        TKontenbereiche accounts(*m_model);
        // Row i gets the accounts from i * 10 to i * 10 + 9, so row 3 has 30 to 39 and row 4
        // begins at 40: the ranges touch but do not overlap.
        for (std::uint32_t i = 1; i <= rows; ++i) {
            Check(m_model->GetZeilenVerwaltung()->CreateZeile(i, TKostZeile::Kostenart, Named(i)).Ok(),
                  "a row");
            Ref<TKontenbereich> range;
            Check(accounts.CreateKontenbereich(i, 0, i * 10, i * 10 + 9, range.Out()).Ok(), "its accounts");
        }
        for (std::uint32_t i = 1; i <= rows / 4; ++i)
            Check(m_model->GetStellenVerwaltung()->CreateKostStelle(i, Named(i)).Ok(), "a cost centre");
        Check(unit.Commit().Ok(), "the model");
    }

    // Another one, without master data.
    Ref<TModellKostKreis> New() {
        // The counter goes up before use, so the firm's own model is number 1 and later ones get
        // 2, 3 and so on, without repeating a number.
        Ref<TModellKostKreis> model;
        Check(TModellSuche(m_host.Kanzlei()).CreateModell(model.Out(), ++m_number).Ok(), "a new model");
        return model;
    }
    TModellKostKreis& Model() { return *m_model; }
    // Rows plus a quarter as many cost centres: 20,000 rows make 25,000 items. The account ranges
    // are not counted. Times are divided by this number.
    double Items() const { return m_rows * 1.25; }
    std::string File() { return m_host.Kanzlei().File().Native(); }

private:
    TestHost m_host;
    std::uint32_t m_rows;
    std::uint32_t m_number = 0;
    Ref<TModellKostKreis> m_model;
};

// Here unit is the target model, not a unit of work. Its record stays locked until the copy has
// returned.
Status Copy(TBasisKostKreis& unit, TBasisKostKreis& model) {
    const RecordLock lock(unit.GetRecord());
    return unit.CopyData(model, TBasisKostKreis::KopiereAlles);
}

// --- files

const TemporaryFolder folder;

QZXMLTree Tree(Firm& firm) {
    QZXMLTree tree("Modell");
    Check(TKostschemaExport::Kostkreis2XML(firm.Model(), *tree.GetRootItem()).Ok(), "writing the model");
    return tree;
}

const Comparison written(
    "a model with 25,000 items written, against a bare tree", 2,
    []() -> Side {
        return {[firm = std::make_shared<Firm>(ManyRows)] {
            Check(Tree(*firm).WriteFile(folder.Folder() / "model.xml").Ok(), "writing the file");
        }};
    },
    []() -> Side {
        Firm firm(ManyRows);
        // The export happens once, during setup. The runs keep only the tree; the firm ends with
        // this function.
        return {[tree = std::make_shared<QZXMLTree>(Tree(firm))] {
            // The copy is made within the timed run, so this side also pays for building the
            // nodes, as the other does when it exports.
            const QZXMLTree same(tree->GetRootItem()->Clone());
            Check(same.WriteFile(folder.Folder() / "tree.xml").Ok(), "writing the tree");
        }};
    });

// --- copies

Side Copied(std::uint32_t rows) {
    auto firm = std::make_shared<Firm>(rows);
    // A pointer to the reference, because the lambdas capture copies: prepare can replace the
    // model and the run sees the new one. Without a prepare before it, the run would find an empty
    // reference.
    auto unit = std::make_shared<Ref<TModellKostKreis>>();
    return {[=] { Check(Copy(**unit, firm->Model()).Ok(), "copying the model"); }, firm->Items(),
            [=] { *unit = firm->New(); }};
}

// All names are others.
Side Aligned(std::uint32_t rows) {
    auto firm = std::make_shared<Firm>(rows);
    auto unit = std::make_shared<Ref<TModellKostKreis>>();
    const auto rename = [=] {
        *unit = firm->New();
        // Spans the copy and the renaming, so both are committed together before the timed part
        // begins. UpdateData then finds another name in every row and cost centre, while the short
        // names still agree.
        UnitOfWork all((*unit)->GetRecord()->Base());
        Check(Copy(**unit, firm->Model()).Ok(), "copying the model");
        for (const Ref<TKostZeile>& row : (*unit)->GetZeilenVerwaltung()->Alle())
            Check(EditObject(*row, [&] { row->SetBezeichnung("anders"); }).Ok(), "another name");
        for (const Ref<TKostStelle>& stelle : (*unit)->GetStellenVerwaltung()->Alle())
            Check(EditObject(*stelle, [&] { stelle->SetBezeichnung("anders"); }).Ok(), "another name");
        Check(all.Commit().Ok(), "the unit");
    };
    return {[=] {
                const LogRecorder told;
                const RecordLock lock((*unit)->GetRecord());
                Check((*unit)->UpdateData(firm->Model(), models::Abgleich::Alles, false).Ok(), "aligning it");
            },
            firm->Items(), rename};
}

// The rows of a table once more, in another partition.
void Store(Hand& hand, const std::string& table, std::int64_t from, std::int64_t to) {
    // The table name is joined into the text because a placeholder can stand only for a value. The
    // new partition must differ from the old one, or the select could meet the rows that are being
    // inserted.
    sqlite3_stmt* const select =
        hand.Prepare(("SELECT * FROM " + table + " WHERE m_ulTopfKostKreis = ?").c_str());
    sqlite3_bind_int64(select, 1, from);
    const int columns = sqlite3_column_count(select);
    // One placeholder for each column: three columns give "?,?,?".
    std::string places = "?";
    for (int i = 1; i < columns; ++i) places += ",?";
    sqlite3_stmt* const insert = hand.Prepare(("INSERT INTO " + table + " VALUES (" + places + ")").c_str());
    while (sqlite3_step(select) == SQLITE_ROW) {
        // Columns count from 0 and parameters from 1, hence i + 1. The loop starts at 1, so the
        // first parameter stays unbound and is inserted as NULL, for which SQLite assigns a new
        // number if that column is the integer primary key.
        for (int i = 1; i < columns; ++i) {
            if (std::strcmp(sqlite3_column_name(select, i), "m_ulTopfKostKreis") == 0)
                sqlite3_bind_int64(insert, i + 1, to);
            else
                sqlite3_bind_value(insert, i + 1, sqlite3_column_value(select, i));
        }
        Check(sqlite3_step(insert) == SQLITE_DONE, "storing by hand");
        // Makes the statement ready for the next row. Bindings survive a reset, so the first
        // parameter remains NULL.
        sqlite3_reset(insert);
    }
    sqlite3_reset(select);
}

Side Stored() {
    auto firm = std::make_shared<Firm>(ManyRows);
    // Raised before each run, so the first one writes to 1,000,001 and no run meets the rows of an
    // earlier one.
    auto partition = std::make_shared<std::int64_t>(1'000'000);
    return {[=] {
                // Opened inside the run, so opening the file and preparing the statements count in
                // the time, besides the one transaction for the three tables.
                Hand hand(firm->File());
                hand.Run("BEGIN");
                for (const char* const table : {"KostZeile", "KostKontenbereich", "Kostenstelle"})
                    Store(hand, table, firm->Model().TopfId(), *partition);
                hand.Run("COMMIT");
            },
            firm->Items(), [=] { ++*partition; }};
}

const Comparison read(
    "a model with 25,000 items read, against a tree and storing", 2,
    []() -> Side {
        auto firm = std::make_shared<Firm>(ManyRows);
        auto unit = std::make_shared<Ref<TModellKostKreis>>();
        Check(Tree(*firm).WriteFile(folder.Folder() / "model.xml").Ok(), "writing the file");
        return {[=] {
                    QZXMLTree tree;
                    Check(tree.ReadFile(folder.Folder() / "model.xml").Ok(), "reading the file");
                    const RecordLock lock((*unit)->GetRecord());
                    Check(TKostschemaImport().XML2Kostkreis(*tree.GetRootItem(), **unit).Ok(),
                          "reading the model");
                },
                1, [=] { *unit = firm->New(); }};
    },
    []() -> Side {
        // Reads the model.xml that the other side wrote during its setup, so that side must be set
        // up first, as Holds does. The prepare of Stored has to be passed on too, or each run
        // would store into the same partition.
        const Side stored = Stored();
        return {[=] {
                    QZXMLTree tree;
                    Check(tree.ReadFile(folder.Folder() / "model.xml").Ok(), "reading the tree");
                    stored.run();
                },
                1, stored.prepare};
    });

const Comparison copied(
    "a model of 20,000 rows copied, against storing it by hand", 3, [] { return Copied(ManyRows); }, Stored);
const Comparison aligned(
    "a unit of 20,000 rows aligned, against storing it by hand", 4, [] { return Aligned(ManyRows); }, Stored);
// Both sides are divided by their own number of items, so work that grows in step with the rows
// gives a ratio near 1. The limit lets an item cost half as much again in the larger model.
const Comparison copiedMore(
    "20,000 rows copied, against 2,000", 1.5, [] { return Copied(ManyRows); },
    [] { return Copied(ManyRows / 10); });
const Comparison alignedMore(
    "20,000 rows aligned, against 2,000", 1.5, [] { return Aligned(ManyRows); },
    [] { return Aligned(ManyRows / 10); });

} // namespace
