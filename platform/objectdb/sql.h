// The only way to SQLite. A connection keeps its statements prepared and lends them out; values are always
// bound.
#pragma once

#include "objectdb/ptobjectid.h"
#include "objectdb/sqlwrites.h"
#include "utilbox/export.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

inline namespace zerna {

// A value on its way into a statement.
class SqlValue {
public:
    void PutNull() { m_value = std::monostate(); }
    void Put(std::int64_t value) { m_value = value; }
    void Put(double value) { m_value = value; }
    void Put(std::string_view text) { m_value = std::string(text); }
    void PutBytes(std::string_view bytes) { Put(bytes); }
    void PutReference(PtObjectId id) { id.id ? Put(std::int64_t{id.id}) : PutNull(); }

    bool IsNull() const { return m_value.index() == 0; }
    std::int64_t Int() const { return Number<std::int64_t>(); }
    double Real() const { return Number<double>(); }
    std::string_view Text() const {
        const auto* text = std::get_if<std::string>(&m_value);
        return text ? std::string_view(*text) : std::string_view();
    }
    std::string_view Bytes() const { return Text(); }
    PtObjectId Reference() const { return {static_cast<std::int32_t>(Int()), 0}; }

    const auto& Content() const { return m_value; }

private:
    template<class N> N Number() const {
        if (const auto* number = std::get_if<std::int64_t>(&m_value)) return static_cast<N>(*number);
        if (const auto* number = std::get_if<double>(&m_value)) return static_cast<N>(*number);
        return 0;
    }

    std::variant<std::monostate, std::int64_t, double, std::string> m_value;
};

// A statement on loan: goes back, reset, at the end of its scope. Parameters count from 1, columns from 0.
class PLATFORM_API SqlStatement {
public:
    SqlStatement(SqlStatement&& other) noexcept;
    ~SqlStatement();

    void BindNull(int parameter);
    void Bind(int parameter, std::int64_t value);
    void Bind(int parameter, double value);
    void Bind(int parameter, std::string_view text);
    // For a text that stays as it is until the statement has run.
    void BindLasting(int parameter, std::string_view text);
    void BindBytes(int parameter, std::string_view bytes);
    void Bind(int parameter, const SqlValue& value);

    // The next row. False at the end and after a failure, which Result tells apart and FailedRead remembers.
    bool Step();
    Status Result() const { return m_result; }
    // For a row that holds what no program has written: logs what, and counts as a read that failed.
    void Refuse(const PtString& what) const;
    // Runs a statement that answers no rows.
    Status Run();
    void Reset();

    // How many each row has.
    int Columns() const;
    enum class Type { Null, Int, Real, Text };
    Type Kind(int column) const;
    bool IsNull(int column) const { return Kind(column) == Type::Null; }
    std::int64_t Int(int column) const;
    double Real(int column) const;
    std::string_view Text(int column) const;
    // The number of a record; 0, and refused, for one that no record can have.
    std::int32_t Number(int column) const;

private:
    friend class SqlConnection;
    struct Prepared {
        sqlite3_stmt* statement = nullptr;
        bool lent = false;
        std::vector<std::string> texts; // bound ones, by parameter: they keep their memory from run to run
    };
    SqlStatement(class SqlConnection& connection, Prepared* prepared, sqlite3_stmt* own, Status result);
    SqlStatement(SqlConnection& connection, SqlWrites& later);
    bool Advance();

    SqlConnection* m_connection;
    Prepared* m_prepared = nullptr; // null for a statement that nobody else may use again
    sqlite3_stmt* m_statement = nullptr;
    SqlWrites* m_later = nullptr; // where the values wait, for a statement that runs later
    Status m_result;
};

class PLATFORM_API SqlConnection {
public:
    SqlConnection() = default;
    ~SqlConnection();
    SqlConnection(const SqlConnection&) = delete;
    SqlConnection& operator=(const SqlConnection&) = delete;

    // Waits that long for another process to finish writing. Messages name a copy as what it is a copy of.
    Status Open(const std::string& file, std::chrono::milliseconds longestWait,
                const std::string& copyOf = {});

    // A statement by its text.
    SqlStatement Prepare(const std::string& sql);
    // A statement that `owner` needs again and again: the text is made once for each purpose.
    SqlStatement Prepare(const void* owner, int purpose, const std::function<std::string()>& sql);
    Status Run(const std::string& sql) { return Prepare(sql).Run(); }
    // The same for statements of a transaction that answer nothing, and fail only with the storage: they run
    // while the caller goes on. Whatever he asks next waits for them; if one failed, all do until the
    // transaction is taken back.
    SqlStatement PrepareLater(const void* owner, int purpose, const std::function<std::string()>& sql);
    Status RunLater(const std::string& sql);
    // Several statements, which answer no rows and are not needed again.
    Status Script(const std::string& sql);

    // The pages in memory are read again, also one that was found damaged.
    void ForgetPages();
    // Writes what the open transaction changed, so that its commit needs next to no room.
    Status Flush();
    // Rows that the last statement changed.
    std::int64_t Changed() const;
    // False also after SQLite has taken back a transaction on its own.
    bool InTransaction() const;
    // Takes the transaction back, if there still is one.
    void Rollback();
    // Tells of each deleted row of a table with numbers.
    void OnDelete(std::function<void(const char* table, std::int64_t id)> deleted);

    // An order of texts, and a condition on two texts, that queries can name.
    void AddCollation(const char* name, int (*compare)(std::string_view, std::string_view));
    void AddCondition(const char* name, bool (*holds)(std::string_view, std::string_view));

    // Names a failure of SQLite; a fault of the storage is logged.
    Status Failure(int code);

private:
    friend class SqlStatement;
    struct Key {
        const void* owner;
        int purpose;
        bool operator==(const Key&) const = default;
    };
    struct KeyHash {
        std::size_t operator()(const Key& key) const {
            return std::hash<const void*>()(key.owner) * 31 + static_cast<std::size_t>(key.purpose);
        }
    };
    bool Wait(int tries);
    Status FinishWrites() { return Written(m_writes.Finish()); }
    Status Written(int code);
    Status StorageFailure(int code, const char* text) const;
    void Report(const PtString& fault) const;
    SqlStatement Lend(SqlStatement::Prepared& prepared, const std::string& sql);
    SqlStatement Collect(SqlStatement::Prepared& prepared, const std::function<std::string()>& sql);

    sqlite3* m_database = nullptr;
    std::string m_file;
    std::chrono::milliseconds m_longestWait{0};
    std::chrono::steady_clock::time_point m_waitingSince;
    std::unordered_map<std::string, SqlStatement::Prepared> m_byText;
    std::unordered_map<Key, SqlStatement::Prepared, KeyHash> m_byOwner;
    std::function<void(const char*, std::int64_t)> m_deleted;
    SqlWrites m_writes;
    Status m_lost;  // why some of them never came into the database
    int m_lent = 0; // statements that somebody holds
};

} // namespace zerna
