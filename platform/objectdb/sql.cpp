/*
 * Wraps a SQLite connection and its statements. SqlConnection keeps prepared statements by text or
 * by owner and purpose, and lends them as SqlStatement objects, which give them back when they
 * end. Writes asked for through PrepareLater and RunLater may be collected; they are carried out
 * before the next statement is lent, so that it sees them. A failure among them stays in m_lost
 * until Rollback. SQLite's codes become a Status, and those that are neither conflicts nor locks
 * are also reported. No statement may outlive its connection.
 */
#include "objectdb/sql.h"

#include "utilbox/failedread.h"
#include "utilbox/messagequeue.h"

#include <sqlite3.h>

#include <algorithm>
#include <limits>
#include <thread>
#include <type_traits>

inline namespace zerna {

SqlStatement::SqlStatement(SqlConnection& connection, Prepared* prepared, sqlite3_stmt* own, Status result)
    : m_connection(&connection)
    , m_prepared(prepared)
    , m_statement(own)
    , m_result(result) {
    // Counts the statements in use, by which Collect decides whether writes may wait. One without
    // a handle merely carries its failed result and is not counted.
    if (own) ++connection.m_lent;
}

// Has no handle of its own: what is bound goes to the collected writes, and Run closes the entry.
SqlStatement::SqlStatement(SqlConnection& connection, SqlWrites& later)
    : m_connection(&connection)
    , m_later(&later) {}

// The count of lent statements stays as it is, because the emptied source returns at once in its
// destructor.
SqlStatement::SqlStatement(SqlStatement&& other) noexcept
    : m_connection(other.m_connection)
    , m_prepared(std::exchange(other.m_prepared, nullptr))
    , m_statement(std::exchange(other.m_statement, nullptr))
    , m_later(other.m_later)
    , m_result(other.m_result) {}

SqlStatement::~SqlStatement() {
    if (!m_statement) return;
    --m_connection->m_lent;
    // A statement that serves once belongs to this object alone and ends with it.
    if (!m_prepared) {
        sqlite3_finalize(m_statement);
        return;
    }
    // Resetting ends the read, which could otherwise keep its lock on the file, and makes the kept
    // statement ready for the next one.
    sqlite3_reset(m_statement);
    m_prepared->lent = false;
}

void SqlStatement::BindNull(int parameter) {
    if (m_later) return m_later->PutNull(parameter);
    sqlite3_bind_null(m_statement, parameter);
}
void SqlStatement::Bind(int parameter, std::int64_t value) {
    if (m_later) return m_later->Put(parameter, value);
    sqlite3_bind_int64(m_statement, parameter, value);
}
void SqlStatement::Bind(int parameter, double value) {
    if (m_later) return m_later->Put(parameter, value);
    sqlite3_bind_double(m_statement, parameter, value);
}

void SqlStatement::Bind(int parameter, std::string_view text) {
    if (m_later) return m_later->Put(parameter, text);
    if (m_prepared) {
        // SQLite gets a pointer to this string and makes no copy of its own, so the text must stay
        // in place until the parameter is bound anew. Parameters count from 1: ?1 stands in the
        // first string.
        std::string& kept = m_prepared->texts[static_cast<std::size_t>(parameter) - 1];
        kept = text;
        return BindLasting(parameter, kept);
    }
    // A statement that serves once has no such strings, so SQLite copies the text. A view without
    // data is replaced by an empty text, as a null pointer would be bound as NULL.
    sqlite3_bind_text64(m_statement, parameter, text.data() ? text.data() : "", text.size(), SQLITE_TRANSIENT,
                        SQLITE_UTF8);
}

// The caller's text is not copied when the statement runs directly: it must stay unchanged until
// the statement has run for the last time with it.
void SqlStatement::BindLasting(int parameter, std::string_view text) {
    if (m_later) return m_later->Put(parameter, text);
    sqlite3_bind_text64(m_statement, parameter, text.data() ? text.data() : "", text.size(), SQLITE_STATIC,
                        SQLITE_UTF8);
}

void SqlStatement::BindBytes(int parameter, std::string_view bytes) {
    if (m_later) return m_later->PutBytes(parameter, bytes);
    sqlite3_bind_blob64(m_statement, parameter, bytes.data() ? bytes.data() : "", bytes.size(),
                        SQLITE_TRANSIENT);
}

void SqlStatement::Bind(int parameter, const SqlValue& value) {
    // An empty value becomes NULL; for the others the type of the content picks the overload.
    std::visit(
        [&](const auto& content) {
            if constexpr (std::is_same_v<std::decay_t<decltype(content)>, std::monostate>)
                BindNull(parameter);
            else
                Bind(parameter, content);
        },
        value.Content());
}

// False means the end of the rows or a failure; Result tells which. Unlike Run, this also notes a
// failure as a failed read of the file.
bool SqlStatement::Step() {
    const bool found = Advance();
    FailedRead::Note(m_result, m_connection->m_file);
    return found;
}

void SqlStatement::Refuse(const PtString& what) const {
    // Report is silent once a failed read is noted for the file. Noting first would swallow this
    // very message.
    m_connection->Report(what);
    FailedRead::Note(Status::Storage, m_connection->m_file);
}

bool SqlStatement::Advance() {
    // After a failure no further step is made until Reset.
    if (!m_result.Ok()) return false;
    const int code = sqlite3_step(m_statement);
    if (code == SQLITE_ROW) return true;
    if (code != SQLITE_DONE) m_result = m_connection->Failure(code);
    return false;
}

Status SqlStatement::Run() {
    if (m_later) return m_connection->Written(m_later->End());
    // Goes through all rows, so that a statement which returns some is carried out to its end.
    while (Advance()) {
    }
    // Taken before Reset, which sets the result back to Done.
    const Status result = m_result;
    Reset();
    return result;
}

void SqlStatement::Reset() {
    if (!m_statement) return;
    sqlite3_reset(m_statement);
    m_result = Status::Done;
}

int SqlStatement::Columns() const {
    return sqlite3_column_count(m_statement);
}
SqlStatement::Type SqlStatement::Kind(int column) const {
    switch (sqlite3_column_type(m_statement, column)) {
    case SQLITE_NULL:
        return Type::Null;
    case SQLITE_INTEGER:
        return Type::Int;
    case SQLITE_FLOAT:
        return Type::Real;
    default:
        // Bytes count as text too.
        return Type::Text;
    }
}
std::int64_t SqlStatement::Int(int column) const {
    return sqlite3_column_int64(m_statement, column);
}
double SqlStatement::Real(int column) const {
    return sqlite3_column_double(m_statement, column);
}

std::string_view SqlStatement::Text(int column) const {
    // One look at the column for both; safe because a connection serves one thread. The content serves texts
    // too, and its length is asked behind it, because a number is converted.
    sqlite3_value* value = sqlite3_column_value(m_statement, column);
    const void* content = sqlite3_value_blob(value);
    // NULL and empty content both come out as an empty view. A view that isn't empty holds until
    // the next step or reset.
    if (!content) return {};
    return {static_cast<const char*>(content), static_cast<std::size_t>(sqlite3_value_bytes(value))};
}

std::int32_t SqlStatement::Number(int column) const {
    // Valid numbers go from 1 to 2147483647. For 0, a negative or a larger one the failure is
    // noted and 0 returned, which Materialise takes for no record.
    const std::int64_t number = Int(column);
    if (number > 0 && number <= std::numeric_limits<std::int32_t>::max())
        return static_cast<std::int32_t>(number);
    Refuse("Kein Datensatz kann die Nummer " + PtString(number) + " haben.");
    return 0;
}

namespace {

// For each list that a query makes for itself SQLite takes the memory of many pages at once and gives it back
// right behind it, which takes the system longer than the query. Has no effect where a host began SQLite
// before.
void TakePagesOneByOne() {
    [[maybe_unused]] static const int done = sqlite3_config(SQLITE_CONFIG_PAGECACHE, nullptr, 0, 0);
}

} // namespace

SqlConnection::~SqlConnection() {
    // Collected writes are dropped, not carried out. The kept statements must end before the
    // connection, because sqlite3_close refuses while one exists.
    m_writes.Drop();
    for (auto& [text, prepared] : m_byText) sqlite3_finalize(prepared.statement);
    for (auto& [key, prepared] : m_byOwner) sqlite3_finalize(prepared.statement);
    sqlite3_close(m_database);
}

Status SqlConnection::Open(const std::string& file, std::chrono::milliseconds longestWait,
                           const std::string& copyOf) {
    // Must come before the first opening, which starts SQLite; after that the setting is no longer
    // accepted.
    TakePagesOneByOne();
    // Messages and failed reads go by this name, so for a copy they concern the database it was
    // made from.
    m_file = copyOf.empty() ? file : copyOf;
    m_longestWait = longestWait;
    const int code = sqlite3_open_v2(
        file.c_str(), &m_database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    // SQLite can leave a handle even when opening fails; it stays in m_database, and the
    // destructor closes it.
    if (code != SQLITE_OK) return Failure(code);
    // Codes now carry details above the lowest byte, which is why Failure and Ursache mask them.
    sqlite3_extended_result_codes(m_database, 1);
    // SQLite's own way of waiting sleeps up to 100 ms, while the lock is free again and again.
    sqlite3_busy_handler(
        m_database,
        [](void* self, int tries) {
            return static_cast<int>(static_cast<SqlConnection*>(self)->Wait(tries));
        },
        this);
    return Status::Done;
}

bool SqlConnection::Wait(int tries) {
    const auto now = std::chrono::steady_clock::now();
    // SQLite counts the tries for each lock anew, so 0 begins a new wait.
    if (tries == 0) m_waitingSince = now;
    if (now - m_waitingSince >= m_longestWait) return false;
    // The pause grows from 100 to 1000 microseconds, which the tenth try reaches, and stays there.
    // When the time is up, SQLite gives up with a busy code, which becomes Locked.
    std::this_thread::sleep_for(std::chrono::microseconds(std::min(100 * (tries + 1), 1000)));
    return true;
}

SqlStatement SqlConnection::Prepare(const std::string& sql) {
    return Lend(m_byText[sql], sql);
}

SqlStatement SqlConnection::Prepare(const void* owner, int purpose, const std::function<std::string()>& sql) {
    SqlStatement::Prepared& prepared = m_byOwner[{owner, purpose}];
    // The text is put together only when a statement has to be prepared; a ready one makes Lend
    // ignore the empty string.
    const bool ready = prepared.statement && !prepared.lent;
    return Lend(prepared, ready ? std::string() : sql());
}

Status SqlConnection::Script(const std::string& sql) {
    // Collected writes come first, so that the script finds them done.
    if (const Status written = FinishWrites(); !written.Ok()) return written;
    const int code = sqlite3_exec(m_database, sql.c_str(), nullptr, nullptr, nullptr);
    return code == SQLITE_OK ? Status() : Failure(code);
}

SqlStatement SqlConnection::PrepareLater(const void* owner, int purpose,
                                         const std::function<std::string()>& sql) {
    return Collect(m_byOwner[{owner, purpose}], sql);
}

Status SqlConnection::RunLater(const std::string& sql) {
    return Collect(m_byText[sql], [&] { return sql; }).Run();
}

SqlStatement SqlConnection::Collect(SqlStatement::Prepared& prepared,
                                    const std::function<std::string()>& sql) {
    // Who holds a statement may look at its rows.
    if (m_lent || !prepared.statement || !m_lost.Ok()) return Lend(prepared, sql());
    // A statement gets here when it has been prepared before; the first write of its kind goes
    // through Lend and runs directly.
    m_writes.Begin(prepared.statement);
    return {*this, m_writes};
}

Status SqlConnection::Written(int code) {
    // The failure is kept and returned from then on, even when a later code is fine, so that a
    // unit with a lost write can't pass for complete.
    if (code != SQLITE_OK)
        m_lost = StorageFailure(code,
                                code == SQLITE_NOTFOUND ? "changed row is gone" : sqlite3_errmsg(m_database));
    return m_lost;
}

void SqlConnection::Rollback() {
    // Comes before the question below, because InTransaction also counts collected writes as an
    // open transaction.
    m_writes.Drop();
    m_lost = Status::Done;
    // After a full disk SQLite has done it already.
    if (InTransaction()) (void)Run("ROLLBACK");
}

SqlStatement SqlConnection::Lend(SqlStatement::Prepared& prepared, const std::string& sql) {
    // On failure the caller gets a statement without a handle, whose steps find nothing and whose
    // Result tells why.
    if (const Status written = FinishWrites(); !written.Ok()) return {*this, nullptr, nullptr, written};
    // The usual case: the kept statement is free and serves again without being prepared.
    if (prepared.statement && !prepared.lent) {
        prepared.lent = true;
        return {*this, &prepared, prepared.statement, Status::Done};
    }
    sqlite3_stmt* statement = nullptr;
    const int code = sqlite3_prepare_v3(m_database, sql.c_str(), static_cast<int>(sql.size()),
                                        SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
    if (code != SQLITE_OK) return {*this, nullptr, nullptr, Failure(code)};
    // Somebody is walking over the rows of the kept one: this one serves once.
    if (prepared.lent) return {*this, nullptr, statement, Status::Done};
    const int parameters = sqlite3_bind_parameter_count(statement);
    // One string per parameter, made in full number at once: SQLite points into them, so they must
    // not move later.
    prepared = {statement, true, std::vector<std::string>(static_cast<std::size_t>(parameters))};
    return {*this, &prepared, statement, Status::Done};
}

void SqlConnection::ForgetPages() {
    sqlite3_db_release_memory(m_database);
}

Status SqlConnection::Flush() {
    // Collected writes have to reach SQLite before it can put its changed pages into the file.
    if (const Status written = FinishWrites(); !written.Ok()) return written;
    const int code = sqlite3_db_cacheflush(m_database);
    return code == SQLITE_OK ? Status() : Failure(code);
}

std::int64_t SqlConnection::Changed() const {
    return sqlite3_changes64(m_database);
}
bool SqlConnection::InTransaction() const {
    // Collected writes count as a transaction although SQLite hasn't seen them yet. Otherwise its
    // autocommit mode tells, which is off between BEGIN and the end.
    return !m_writes.IsEmpty() || !sqlite3_get_autocommit(m_database);
}

void SqlConnection::OnDelete(std::function<void(const char* table, std::int64_t id)> deleted) {
    // Kept in the connection, because SQLite's hook passes on no more than a pointer. The function
    // runs in the middle of the deleting statement and must not use this connection to change or
    // read anything.
    m_deleted = std::move(deleted);
    sqlite3_update_hook(
        m_database,
        [](void* self, int operation, const char*, const char* table, sqlite3_int64 id) {
            if (operation == SQLITE_DELETE) static_cast<SqlConnection*>(self)->m_deleted(table, id);
        },
        this);
}

void SqlConnection::AddCollation(const char* name, int (*compare)(std::string_view, std::string_view)) {
    // The comparing function itself travels as the user pointer and is cast back on each call. It
    // must order texts consistently, since indexes rely on it.
    sqlite3_create_collation(m_database, name, SQLITE_UTF8, reinterpret_cast<void*>(compare),
                             [](void* order, int lengthA, const void* a, int lengthB, const void* b) {
                                 return reinterpret_cast<int (*)(std::string_view, std::string_view)>(order)(
                                     {static_cast<const char*>(a), static_cast<std::size_t>(lengthA)},
                                     {static_cast<const char*>(b), static_cast<std::size_t>(lengthB)});
                             });
}

void SqlConnection::AddCondition(const char* name, bool (*holds)(std::string_view, std::string_view)) {
    // Declared deterministic, so SQLite may reuse a result: the function must give the same answer
    // for the same two texts.
    sqlite3_create_function_v2(
        m_database, name, 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, reinterpret_cast<void*>(holds),
        [](sqlite3_context* context, int, sqlite3_value** arguments) {
            const auto text = [&](int i) {
                // NULL arrives as an empty text. The text is asked for before its length, because
                // a number is converted by that.
                const auto* content = reinterpret_cast<const char*>(sqlite3_value_text(arguments[i]));
                return std::string_view(content ? content : "",
                                        static_cast<std::size_t>(sqlite3_value_bytes(arguments[i])));
            };
            const auto condition =
                reinterpret_cast<bool (*)(std::string_view, std::string_view)>(sqlite3_user_data(context));
            sqlite3_result_int(context, condition(text(0), text(1)));
        },
        nullptr, nullptr, nullptr);
}

// A fault that many reads meet is told once.
void SqlConnection::Report(const PtString& fault) const {
    if (FailedRead::Get(m_file).Ok()) GetMessageQueue().Error() << "Datenbank " << m_file << ": " << fault;
}

Status SqlConnection::Failure(int code) {
    // The lowest byte holds the basic code: 2067 for a violated unique key is 8 * 256 + 19, and 19
    // is SQLITE_CONSTRAINT. Conflicts and locks are returned without a message; whoever called
    // decides about them.
    switch (code & 0xFF) {
    case SQLITE_CONSTRAINT:
        return Status::Duplicate;
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
        return Status::Locked;
    default:
        // Without memory for a connection there is no handle to ask, so the general text for the
        // code serves.
        return StorageFailure(code, m_database ? sqlite3_errmsg(m_database) : sqlite3_errstr(code));
    }
}

namespace {

// What people can do something about.
const char* Ursache(int code) {
    switch (code & 0xFF) {
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
        return ". Die Datei ist beschädigt. Bitte holen Sie sie aus einer Sicherung.";
    case SQLITE_FULL:
    case SQLITE_IOERR:
    case SQLITE_CANTOPEN:
    case SQLITE_READONLY:
        return ". Der Datenträger ist voll, oder die Datei kann nicht gelesen und geschrieben werden.";
    default:
        return "";
    }
}

} // namespace

Status SqlConnection::StorageFailure(int code, const char* text) const {
    // The message can be left out when a failed read is already noted for the file; the status is
    // returned in either case.
    Report(PtString(text) + " (Fehler " + code + ")" + Ursache(code));
    return Status::Storage;
}

} // namespace zerna
