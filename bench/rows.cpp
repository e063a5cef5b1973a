// The rows of a unit against one pass over them that reads the same file by hand.

#include "comparison.h"
#include "hand.h"

#include "corestore/mandant.h"
#include "project/modellkostkreis.h"
#include "rows/kontenbereiche.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/temporaryfolder.h"

#include <memory>
#include <unordered_map>

namespace {

// Both sides of the first comparison check that they end up with this many rows, so neither can
// look fast by reading less.
constexpr std::uint32_t Many = 20000;

// It stands above the comparisons because objects at namespace scope are made in order and
// destroyed in reverse, so the folder is there before a comparison and outlives it.
const TemporaryFolder folder;

// Keeps the database and the model over its record together, so a lambda that captures a Unit by
// value holds on to both.
struct Unit {
    Ref<PtBase> base;
    Ref<TModellKostKreis> kreis;
};

// The file must have been filled before. The default name is the one that Filled() uses, so
// callers without a name call Filled() first.
Unit Open(const PtString& name = "unit") {
    Unit unit;
    Ref<KostKreis> record;
    Check(PtBase::Open(folder.Folder() / name, unit.base).Ok(), "opening a database");
    // Make stores exactly one KostKreis in each file, so the first one from the start is the right
    // one.
    Check(PtAllSet<KostKreis>(*unit.base).Get(record.Out(), 0, Seek::Start).Ok(), "finding the unit");
    unit.kreis = MakeRef<TModellKostKreis>(record.Get());
    return unit;
}

// A unit in a file of its own. `describe` tells what its rows are, by their place.
template<class Record>
std::string Make(const PtString& name, std::uint32_t count,
                 const std::function<void(Record&, std::uint32_t)>& describe) {
    Ref<PtBase> base;
    Ref<Topf> topf;
    Check(PtBase::Open(folder.Folder() / name, base).Ok(), "opening a database");
    // One unit of work spans the partition, the unit and all rows, so a file with 20,000 rows is
    // committed once and not row by row.
    UnitOfWork unit(*base);
    Check(TopfManager(*base).CreateKanzleiTopf(topf).Ok(), "making a partition");
    const auto kreis = MakeRef<KostKreis>(*base);
    // The unit points at the partition and each row below carries the partition's id. Rows are
    // found through this pair, also by the hand-written SELECT.
    kreis->m_odTopf.SetReference(topf.Get());
    Check(kreis->Store().Ok(), "storing the unit");
    // Places count from 1, so `describe` can use them directly as row numbers.
    for (std::uint32_t i = 1; i <= count; ++i) {
        const auto zeile = MakeRef<Record>(*base);
        zeile->m_ulTopfKostKreis = topf->Id();
        describe(*zeile, i);
        Check(zeile->Store().Ok(), "storing a row");
    }
    Check(unit.Commit().Ok(), "the unit of work");
    // The path is copied into a string before `base` goes out of scope, so callers can open the
    // file anew by its name.
    return std::string(base->File().Native());
}

// With cost types, made once.
std::string Filled() {
    // The static makes the file on the first call, whichever comparison that comes from. Later
    // calls only return the path.
    static const std::string file = Make<Kostenart>("unit", Many, [](Kostenart& art, std::uint32_t i) {
        // Numbers run from 10 to 200,000 in tens. The lookup of known rows at the end counts in
        // the same steps and relies on them.
        art.m_ulNummer = i * 10;
        art.m_strBezeichnung = "Löhne und Gehälter " + PtString(i);
        art.m_strKurzBez = "Löhne";
        // Only each tenth row carries extra properties, 2,000 of the 20,000, so most rows have an
        // empty map to read.
        if (i % 10 == 0) art.m_mapPropDataExt.Set(1, "Plan:2;BaseKoA:4711");
    });
    return file;
}

// Checks key figures that each add up all those before their hundred.
Side Zyklussuche(std::uint32_t kennzahlen) {
    // The count is part of the name, so the large and the small side get files of their own.
    const PtString name = "formeln" + PtString(kennzahlen);
    (void)Make<KostKennziffer>(name, kennzahlen, [](KostKennziffer& kennzahl, std::uint32_t i) {
        const auto zeile = [](std::uint32_t nummer) {
            return "<Term><Operation>Wert</Operation><Definition><Typ>Zeile</Typ><Zeile>" + PtString(nummer) +
                   "</Zeile></Definition></Term>";
        };
        kennzahl.m_ulType = 1;
        kennzahl.m_ulNummer = i;
        // The operands are row 1 and the last full hundred before i. For i = 250 that is 249 / 100
        // * 100 = 200, for i = 200 it is 100, and within the first hundred it is 0. The second
        // operand is thus less than i, and no formula leads back to itself.
        kennzahl.m_strFormelXML = "<Formeldefinition><Formel><Term><Operation>Summe</Operation><Operanden>" +
                                  zeile(1) + zeile((i - 1) / 100 * 100) +
                                  "</Operanden></Term></Formel></Formeldefinition>";
    });
    // Open(name) runs when the lambda is made, so opening the database is not part of what the
    // lambda does when called.
    return {[unit = Open(name)] { Check(unit.kreis->CheckAllErgZeilen(false), "a unit without circles"); },
            static_cast<double>(kennzahlen)};
}

// Gives each row its accounts anew, as an import of rows does.
Side Kontenzuordnung(std::uint32_t zeilen) {
    const PtString name = "konten" + PtString(zeilen);
    (void)Make<Kostenart>(name, zeilen, [](Kostenart& art, std::uint32_t i) { art.m_ulNummer = i; });
    return {[zeilen, unit = Open(name)] {
                // A single unit of work for all rows, committed at the end, so the cost of a
                // commit doesn't hide the cost of each assignment.
                UnitOfWork all(*unit.base);
                TKontenbereiche konten(*unit.kreis);
                for (std::uint32_t i = 1; i <= zeilen; ++i) {
                    Ref<TKontenbereich> neu;
                    // The database stays open between runs, so from the second run on the accounts
                    // of the run before are still there and have to go first.
                    Check(konten.DeleteBereichePerNummer(i).Ok(), "taking accounts away");
                    // Row i gets the ten accounts from i * 10 to i * 10 + 9, so row 7 gets 70 to
                    // 79 and row 8 starts at 80. No two rows overlap.
                    Check(konten.CreateKontenbereich(i, 0, i * 10, i * 10 + 9, neu.Out()).Ok(),
                          "giving accounts");
                }
                Check(all.Commit().Ok(), "the unit of work");
            },
            static_cast<double>(zeilen)};
}

// The same fields, as one would write them without a layer.
struct PlainZeile {
    // The array sizes follow the column list of Select: 10 whole numbers, then 16 amounts, then 10
    // texts. A column added there must go into its group and raise the size here.
    std::uint32_t numbers[10] = {};
    double amounts[16] = {};
    std::string texts[10];
};
// The order of columns is a contract with Read, which goes by position. The inner SELECT yields
// one partition because the file holds one unit.
constexpr const char* Select =
    "SELECT m_ulNummer, m_ulFlags, m_ulTopfKostKreis, m_ulType, m_ulVerglZeile, m_ulBankId, "
    "m_nDefaultPrognose, m_ulFlags2, m_ulStatZeileSaison, version, m_dUeberZuschlag, m_dFix, m_dSteuersatz, "
    "m_dLiquidSofort, m_dLiquidMonat_0, m_dLiquidMonat_1, m_dLiquidMonat_2, m_dLiquidMonat_3, "
    "m_dLiquidMonat_4, m_dLiquidMonat_5, m_dLiquidMonat_6, m_dLiquidMonat_7, m_dLiquidMonat_8, "
    "m_dLiquidMonat_9, m_dLiquidMonat_10, m_dLiquidMonat_11, m_strBezeichnung, m_strKurzBez, "
    "m_strZahlschluessel, m_mapPropDataExt, m_mapPropFremdspracheBez, m_mapPropFremdspracheKurzBez, "
    "m_strKontoTaxonomie, m_dateCreateDate, m_dateChangeDate, m_strChangeUser FROM KostZeile "
    "WHERE m_ulTopfKostKreis = (SELECT m_odTopf FROM KostKreis) ORDER BY m_ulNummer";

// One index runs on through all three loops: columns 0 to 9 are numbers, 10 to 25 amounts and 26
// to 35 texts.
std::unique_ptr<PlainZeile> Read(sqlite3_stmt* row) {
    auto zeile = std::make_unique<PlainZeile>();
    int i = 0;
    for (std::uint32_t& number : zeile->numbers)
        number = static_cast<std::uint32_t>(sqlite3_column_int64(row, i++));
    for (double& amount : zeile->amounts) amount = sqlite3_column_double(row, i++);
    for (std::string& text : zeile->texts) {
        // SQLite gives a null pointer for NULL, which becomes an empty text. The length is asked
        // after the text, since fetching the text may convert the value, and only then does the
        // index move on.
        const auto* content = reinterpret_cast<const char*>(sqlite3_column_text(row, i));
        text.assign(content ? content : "", static_cast<std::size_t>(sqlite3_column_bytes(row, i++)));
    }
    return zeile;
}

const Comparison open(
    "opening a unit with 20000 rows", 2,
    []() -> Side {
        // Makes the file while the side is set up. Otherwise the first preparation would fail for
        // want of a unit.
        Filled();
        auto unit = std::make_shared<Unit>();
        // Both lambdas share one Unit through the pointer. Preparing drops the old one before it
        // opens the file again, so each run starts with a unit whose rows nobody has asked for.
        return {[=] { Check(unit->kreis->GetZeilenVerwaltung()->Alle().size() == Many, "reading all rows"); },
                Many,
                [=] {
                    *unit = {};
                    *unit = Open();
                }};
    },
    []() -> Side {
        // The lambdas share the outer pointer, and each preparation puts a fresh Hand into it that
        // the next run then finds.
        auto hand = std::make_shared<std::unique_ptr<Hand>>();
        auto rows = std::make_shared<std::unordered_map<std::uint32_t, std::unique_ptr<PlainZeile>>>();
        return {[=] {
                    sqlite3_stmt* select = (*hand)->Prepare(Select);
                    // The loop ends on an error just as at the last row. The count below tells the
                    // two apart.
                    while (sqlite3_step(select) == SQLITE_ROW) {
                        auto zeile = Read(select);
                        // Taken out first, because the row pointer is moved away in the next
                        // statement.
                        const std::uint32_t nummer = zeile->numbers[0];
                        rows->emplace(nummer, std::move(zeile));
                    }
                    Check(rows->size() == Many, "reading all rows by hand");
                },
                Many,
                [=] {
                    // emplace leaves existing numbers alone, so without this a second run would
                    // keep the old rows and still pass the check. It also keeps freeing them out
                    // of the run.
                    rows->clear();
                    *hand = std::make_unique<Hand>(Filled());
                }};
    });

// The larger unit fits the processor's cache less well. A search that began anew for each row would give 10.
const Comparison zyklen(
    "looking for circles among 5,000 key figures, against 500", 3, [] { return Zyklussuche(5000); },
    [] { return Zyklussuche(500); });

// Ten times as many cost ten times as much. Looking through all accounts for each row would give 10.
const Comparison konten(
    "accounts given to 50,000 rows, against 5,000", 2, [] { return Kontenzuordnung(50'000); },
    [] { return Kontenzuordnung(5'000); });

// As many rows as a report shows, again and again.
const Limit known("a known row by its number", 30, []() -> Side {
    Filled();
    return {[unit = Open()] {
                Ref<TKostZeile> zeile;
                // From 10 to 3000 in tens are 300 lookups, the count given below. The unit stays
                // open, so rows read by the first run may serve the later ones.
                for (std::int32_t nummer = 10; nummer <= 3000; nummer += 10)
                    Check(unit.kreis->GetZeile(zeile.Out(), nummer).Ok(), "finding a row");
            },
            300};
});

} // namespace
