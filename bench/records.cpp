// Records against the same work written by hand with the SQLite C interface and prepared statements.

#include "comparison.h"
#include "hand.h"

#include "objectdb/ptallset.h"
#include "utilbox/temporaryfolder.h"

namespace {

// 20 fields of the usual kinds.
struct Satz : PtObject {
    using PtObject::PtObject;
    // The defaults fill the whole record, so only m_ulNummer has to be set. PlainSatz repeats the
    // same contents, and the two must stay equal for the comparison to be fair.
    std::uint32_t m_ulTopf = 7;
    std::uint32_t m_ulNummer = 0;
    PtString m_strText[4] = {"Bezeichnung der Zeile", "kurz", "", "ein längerer Kommentar zu diesem Satz"};
    std::uint32_t m_ulFlags[4] = {1, 0, 0x80000000, 4711};
    std::int32_t m_nArt[4] = {1, 2, 3, 4};
    double m_dWert[4] = {1.5, 100, -3.25, 0};
    // The day 0 is intended: PlainSatz holds the same date as "2024-01-00".
    PtDate m_dateVon{2024, 1, 0}, m_dateBis{2024, 12, 31};

    // Names each member for the visitor. An array takes one column for each element, from
    // m_strText_0 to m_strText_3 for instance, which brings the eight names to 20 columns. The SQL
    // in Columns depends on these names.
    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopf", &Satz::m_ulTopf);
        v.Field("m_ulNummer", &Satz::m_ulNummer);
        v.Field("m_strText", &Satz::m_strText);
        v.Field("m_ulFlags", &Satz::m_ulFlags);
        v.Field("m_nArt", &Satz::m_nArt);
        v.Field("m_dWert", &Satz::m_dWert);
        v.Field("m_dateVon", &Satz::m_dateVon);
        v.Field("m_dateBis", &Satz::m_dateBis);
        // Topf is the same in all records, so their numbers must differ within a database. The
        // keyed search goes through this index.
        v.Index("SatzIndex", Unique::Yes, &Satz::m_ulTopf, &Satz::m_ulNummer);
    }
};

struct Wert {
    std::uint32_t m_ulZeile = 0;
    std::uint16_t m_wArt = 0;
    PtString m_strUser = "mueller";
    double m_dWerte[13] = {};

    // Row and kind together identify a value within its set. The references that std::tie returns
    // avoid a copy.
    static auto Keys(auto& value) { return std::tie(value.m_ulZeile, value.m_wArt); }
    template<class V> static void Fields(V& v) {
        v.Field("m_ulZeile", &Wert::m_ulZeile);
        v.Field("m_wArt", &Wert::m_wArt);
        v.Field("m_strUser", &Wert::m_strUser);
        v.Field("m_dWerte", &Wert::m_dWerte);
    }
};

struct Werte : PtObject {
    using PtObject::PtObject;
    std::uint32_t m_ulTopfWj = 0;
    std::uint32_t m_ulKSt = 0;
    // The set is tied to its owner on construction. Its values lie in a table of their own,
    // Werte_m_setWerte, whose column owner holds the id of the record, as the join further down
    // shows.
    PtValues<Wert> m_setWerte{*this};

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfWj", &Werte::m_ulTopfWj);
        v.Field("m_ulKSt", &Werte::m_ulKSt);
        v.Values("m_setWerte", &Werte::m_setWerte);
        v.Index("WerteIndex", Unique::Yes, &Werte::m_ulTopfWj, &Werte::m_ulKSt);
    }
};

// Registered before main starts, whereas the databases are opened only when a comparison runs.
const StoredClass<Satz> satz("Satz");
const StoredClass<Werte> werte("Werte");

const TemporaryFolder folder;

Ref<PtBase> Open(const std::string& name) {
    Ref<PtBase> base;
    Check(PtBase::Open(folder.Folder() / name, base).Ok(), "opening a database");
    return base;
}

Ref<Satz> NewSatz(PtBase& base, std::uint32_t nummer) {
    auto record = MakeRef<Satz>(base);
    record->m_ulNummer = nummer;
    return record;
}

// Stores the numbers from 0 to count - 1 in one unit of work, so the cost of the commit is spread
// over all the records.
void StoreRecords(PtBase& base, std::uint32_t count) {
    UnitOfWork unit(base);
    for (std::uint32_t i = 0; i < count; ++i) Check(NewSatz(base, i).Get()->Store().Ok(), "storing a record");
    Check(unit.Commit().Ok(), "the unit of work");
}

// A database that holds `count` records, made once.
Ref<PtBase> Filled(std::uint32_t count) {
    // Several comparisons share these databases, so their runs must only read from them. The
    // reference to the map entry lets the assignment below keep the new base for later callers.
    static std::map<std::uint32_t, Ref<PtBase>> bases;
    Ref<PtBase>& base = bases[count];
    if (!base) {
        base = Open("filled" + std::to_string(count));
        StoreRecords(*base, count);
    }
    return base;
}

// The same fields, as one would write them without a layer.
struct PlainSatz {
    std::int64_t id = 0;
    std::uint32_t topf = 7, nummer = 0;
    std::string text[4] = {"Bezeichnung der Zeile", "kurz", "", "ein längerer Kommentar zu diesem Satz"};
    std::uint32_t flags[4] = {1, 0, 0x80000000, 4711};
    std::int32_t art[4] = {1, 2, 3, 4};
    double wert[4] = {1.5, 100, -3.25, 0};
    std::string von = "2024-01-00", bis = "2024-12-31";
};

// The id and the 20 fields, 21 names in all. Insert binds and Read fetches by position, so a
// change of order here has to be made in both of them, and a new column also needs a placeholder
// in StoreByHand.
constexpr const char* Columns =
    "id, m_ulTopf, m_ulNummer, m_strText_0, m_strText_1, m_strText_2, m_strText_3, m_ulFlags_0, m_ulFlags_1,"
    " m_ulFlags_2, m_ulFlags_3, m_nArt_0, m_nArt_1, m_nArt_2, m_nArt_3, m_dWert_0, m_dWert_1, m_dWert_2, "
    "m_dWert_3,"
    " m_dateVon, m_dateBis";

void Insert(sqlite3_stmt* insert, const PlainSatz& record) {
    // Parameters count from 1, so the index goes up before each use. Read counts from 0 and raises
    // it afterwards.
    int i = 0;
    sqlite3_bind_int64(insert, ++i, record.id);
    sqlite3_bind_int64(insert, ++i, record.topf);
    sqlite3_bind_int64(insert, ++i, record.nummer);
    // SQLITE_STATIC makes SQLite use the text in place without copying it, so the record must stay
    // unchanged until the step is done.
    for (const std::string& text : record.text)
        sqlite3_bind_text(insert, ++i, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
    // Bound with 64 bits because 0x80000000 is 2,147,483,648, which is too large for a signed
    // 32-bit value and would come out negative.
    for (const std::uint32_t flags : record.flags) sqlite3_bind_int64(insert, ++i, flags);
    for (const std::int32_t art : record.art) sqlite3_bind_int64(insert, ++i, art);
    for (const double wert : record.wert) sqlite3_bind_double(insert, ++i, wert);
    for (const std::string* date : {&record.von, &record.bis})
        sqlite3_bind_text(insert, ++i, date->data(), static_cast<int>(date->size()), SQLITE_STATIC);
    Check(sqlite3_step(insert) == SQLITE_DONE, "inserting by hand");
    sqlite3_reset(insert);
}

void Read(sqlite3_stmt* row, PlainSatz& record) {
    // The view points into SQLite's own memory and ends with the next step or reset; assigning it
    // to a std::string makes the copy that lasts. A NULL column gives a null pointer, which is
    // read as empty text.
    const auto text = [&](int i) {
        const auto* content = reinterpret_cast<const char*>(sqlite3_column_text(row, i));
        return std::string_view(content ? content : "",
                                static_cast<std::size_t>(sqlite3_column_bytes(row, i)));
    };
    int i = 0;
    record.id = sqlite3_column_int64(row, i++);
    record.topf = static_cast<std::uint32_t>(sqlite3_column_int64(row, i++));
    record.nummer = static_cast<std::uint32_t>(sqlite3_column_int64(row, i++));
    for (std::string& field : record.text) field = text(i++);
    for (std::uint32_t& flags : record.flags)
        flags = static_cast<std::uint32_t>(sqlite3_column_int64(row, i++));
    for (std::int32_t& art : record.art) art = static_cast<std::int32_t>(sqlite3_column_int64(row, i++));
    for (double& wert : record.wert) wert = sqlite3_column_double(row, i++);
    record.von = text(i++);
    record.bis = text(i++);
}

constexpr std::uint32_t Many = 20000;

Side StoreOurs(std::uint32_t count) {
    // Gives each run a file of its own, so storing starts from an empty database and the numbers
    // from 0 on do not collide with those of an earlier run.
    static int run = 0;
    // Empty until prepare has opened a database. The extra pointer lets the run see the base that
    // prepare puts in.
    auto base = std::make_shared<Ref<PtBase>>();
    return {[=] { StoreRecords(**base, count); }, static_cast<double>(count),
            [=] {
                const std::string name = "store" + std::to_string(++run);
                *base = Open(name);
            }};
}

Side StoreByHand() {
    static int run = 0;
    auto hand = std::make_shared<std::unique_ptr<Hand>>();
    return {[=] {
                (*hand)->Run("BEGIN IMMEDIATE");
                // The statement belongs to a database that changes from run to run, so it is
                // prepared again each time, within the timed part.
                sqlite3_stmt* insert =
                    (*hand)->Prepare((std::string("INSERT INTO Satz (version, ") + Columns +
                                      ") VALUES (1,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?)")
                                         .c_str());
                PlainSatz record;
                for (std::uint32_t i = 0; i < Many; ++i) {
                    // Ids start at 1 and numbers at 0, so record 0 gets id 1.
                    record.id = i + 1;
                    record.nummer = i;
                    Insert(insert, record);
                }
                (*hand)->Run("COMMIT");
            },
            Many,
            [=] {
                const std::string name = "hand" + std::to_string(++run);
                // Opening the base first creates the tables that the insert needs. The reference
                // is dropped at once, and Hand then opens the same file.
                Open(name);
                *hand = std::make_unique<Hand>((folder.Folder() / name).Native());
            }};
}

const Comparison store(
    "storing records of 20 fields", 1.5, [] { return StoreOurs(Many); }, StoreByHand);

const Comparison load(
    "loading records of 20 fields", 1.5,
    []() -> Side {
        return {[base = Filled(Many)] {
                    std::uint64_t sum = 0;
                    // The sum uses every record, and DoNotOptimize keeps the compiler from
                    // dropping the loop along with it.
                    for (const Ref<Satz>& record : PtAllSet<Satz>(*base)) sum += record->m_ulNummer;
                    benchmark::DoNotOptimize(sum);
                },
                Many};
    },
    []() -> Side {
        auto hand = std::make_shared<Hand>(Filled(Many)->File().Native());
        sqlite3_stmt* rows =
            hand->Prepare((std::string("SELECT ") + Columns + " FROM Satz ORDER BY id").c_str());
        // The body does not mention hand, so [=] alone would not capture it, and it would end with
        // the setup while rows still refers to it.
        return {[=, keep = hand] {
                    std::uint64_t sum = 0;
                    while (sqlite3_step(rows) == SQLITE_ROW) {
                        // Allocates one object for each row, to match the other side, where each
                        // record is an object as well.
                        const auto record = std::make_unique<PlainSatz>();
                        Read(rows, *record);
                        sum += record->nummer;
                    }
                    sqlite3_reset(rows);
                    benchmark::DoNotOptimize(sum);
                },
                Many};
    });

// 500 cost centres, 300 rows, 40 % of the pairs filled, 3 value kinds.
Ref<PtBase> Year() {
    static Ref<PtBase> base;
    if (base) return base;
    base = Open("year");
    UnitOfWork unit(*base);
    for (std::uint32_t kst = 1; kst <= 500; ++kst) {
        const auto record = MakeRef<Werte>(*base);
        record->m_ulTopfWj = 1;
        record->m_ulKSt = kst;
        for (std::uint32_t zeile = 1; zeile <= 300; ++zeile) {
            // Rows 1 and 2 of cost centre 1 give 20 and 27, so the first is kept and the second
            // skipped. Two of any five neighbouring rows stay, which makes 120 of 300, and 500
            // cost centres times 120 rows times 3 kinds are the 180,000 values checked below.
            if ((zeile * 7 + kst * 13) % 5 >= 2) continue;
            for (std::uint16_t art = 0; art < 3; ++art) {
                Wert wert;
                wert.m_ulZeile = zeile;
                wert.m_wArt = art;
                // Row 1 of cost centre 1 gets 1.01, 2.01 and so on up to 13.01.
                for (int i = 0; i < 13; ++i) wert.m_dWerte[i] = kst + zeile * 0.01 + i;
                record->m_setWerte.Put(wert);
            }
        }
        Check(record->Store().Ok(), "storing values");
    }
    Check(unit.Commit().Ok(), "the unit of work");
    return base;
}

// Both sides copy into this same plain form, so the target costs them the same.
struct Block {
    std::uint32_t kst, zeile, art;
    double werte[13];
};

const Comparison year(
    "loading the values of a fiscal year", 1.5,
    []() -> Side {
        return {[base = Year()] {
            std::vector<Block> blocks;
            // The order is set before the scan. The members listed last are the fields asked for;
            // m_strUser is not among them, and the query by hand leaves it out too.
            PtAllSet<Werte> all(*base);
            (void)all.SortByIndex("WerteIndex");
            (void)all.Scan(
                &Werte::m_setWerte,
                [&](const Werte& owner, const Wert& wert) {
                    // The reference is good only until the next emplace_back, which may move the
                    // blocks, so it is filled at once.
                    Block& block = blocks.emplace_back();
                    block.kst = owner.m_ulKSt;
                    block.zeile = wert.m_ulZeile;
                    block.art = wert.m_wArt;
                    std::copy_n(wert.m_dWerte, 13, block.werte);
                },
                &Wert::m_ulZeile, &Wert::m_wArt, &Wert::m_dWerte);
            Check(blocks.size() == 180000, "reading the year");
        }};
    },
    []() -> Side {
        auto hand = std::make_shared<Hand>(Year()->File().Native());
        // Joins the values to their owners and returns them by cost centre, row and kind. The
        // condition on the year names the only one that Year stores.
        sqlite3_stmt* rows = hand->Prepare(
            "SELECT m_ulKSt, m_ulZeile, m_wArt, m_dWerte_0, m_dWerte_1, m_dWerte_2, m_dWerte_3, m_dWerte_4, "
            "m_dWerte_5,"
            " m_dWerte_6, m_dWerte_7, m_dWerte_8, m_dWerte_9, m_dWerte_10, m_dWerte_11, m_dWerte_12"
            " FROM Werte JOIN Werte_m_setWerte ON owner = id WHERE m_ulTopfWj = 1 ORDER BY m_ulKSt, "
            "m_ulZeile, m_wArt");
        return {[=, keep = hand] {
            std::vector<Block> blocks;
            while (sqlite3_step(rows) == SQLITE_ROW) {
                Block& block = blocks.emplace_back();
                block.kst = static_cast<std::uint32_t>(sqlite3_column_int64(rows, 0));
                block.zeile = static_cast<std::uint32_t>(sqlite3_column_int64(rows, 1));
                block.art = static_cast<std::uint32_t>(sqlite3_column_int64(rows, 2));
                // The first three columns are the keys, so the values begin at column 3 and end at
                // 15.
                for (int i = 0; i < 13; ++i) block.werte[i] = sqlite3_column_double(rows, i + 3);
            }
            sqlite3_reset(rows);
            Check(blocks.size() == 180000, "reading the year by hand");
        }};
    });

// Has no other side: the limit is 50 nanoseconds for each reference followed.
const Limit reference("a loaded record by its reference", 50, []() -> Side {
    const auto base = Filled(Many);
    auto references = std::make_shared<std::vector<PtOnDemand<Satz>>>();
    auto records = std::make_shared<std::vector<Ref<Satz>>>();
    for (const Ref<Satz>& record : PtAllSet<Satz>(*base)) {
        references->emplace_back(record.Get());
        records->push_back(record);
    }
    // The body does not use keepLoaded, but its references hold the records in memory. Without
    // them a Get might have to load a record, and the time would no longer be that of a loaded
    // one.
    return {[references, keepLoaded = records] {
                std::uint64_t sum = 0;
                for (const PtOnDemand<Satz>& one : *references) {
                    Ref<Satz> record;
                    (void)one.Get(record.Out());
                    sum += record->m_ulNummer;
                }
                benchmark::DoNotOptimize(sum);
            },
            Many};
});

constexpr std::uint32_t Searched = 100000;
constexpr std::uint32_t Searches = 5000;
// Scatters the searches over the table instead of walking along the index: 0, 7919, 15838, and for
// 13 the product 102,947 becomes 2947. As 7919 shares no factor with 100,000, no number repeats
// within the 5,000 searches, and the products stay far below the 32-bit limit.
std::uint32_t Spread(std::uint32_t i) {
    return i * 7919 % Searched;
}

const Comparison search(
    "a keyed search among 100,000 records", 1.5,
    []() -> Side {
        return {[base = Filled(Searched)] {
                    std::uint64_t sum = 0;
                    PtAllSet<Satz> all(*base);
                    (void)all.SortByIndex("SatzIndex");
                    for (std::uint32_t i = 0; i < Searches; ++i) {
                        Ref<Satz> record;
                        // The 7 is the default of m_ulTopf, and Filled has stored every number
                        // below 100,000, so each search must find a record.
                        Check(all.Search(record.Out(), 7u, Spread(i)).Ok(), "the search");
                        sum += record->m_ulNummer;
                    }
                    benchmark::DoNotOptimize(sum);
                },
                Searches};
    },
    []() -> Side {
        auto hand = std::make_shared<Hand>(Filled(Searched)->File().Native());
        sqlite3_stmt* row = hand->Prepare(
            (std::string("SELECT ") + Columns + " FROM Satz WHERE m_ulTopf = ? AND m_ulNummer = ?").c_str());
        return {[=, keep = hand] {
                    std::uint64_t sum = 0;
                    for (std::uint32_t i = 0; i < Searches; ++i) {
                        sqlite3_bind_int64(row, 1, 7);
                        sqlite3_bind_int64(row, 2, Spread(i));
                        // The index is unique, so there is one row at most and a second step is
                        // not needed.
                        Check(sqlite3_step(row) == SQLITE_ROW, "the search by hand");
                        const auto record = std::make_unique<PlainSatz>();
                        Read(row, *record);
                        sum += record->nummer;
                        // Has to come before the next round, since SQLite refuses to bind to a
                        // statement that still stands on a row.
                        sqlite3_reset(row);
                    }
                    benchmark::DoNotOptimize(sum);
                },
                Searches};
    });

// Our own code on both sides, divided by the number of records. If the cost of one record did not
// depend on how many there are, the ratio would be near 1; the limit allows half as much again at
// a thousand times the size.
const Comparison growth(
    "storing one of 1,000,000 records against one of 1,000", 1.5, [] { return StoreOurs(1000000); },
    [] { return StoreOurs(1000); });

} // namespace
