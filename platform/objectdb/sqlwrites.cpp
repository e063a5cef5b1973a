/*
 * Packs the statements of a transaction into a block of bytes and runs them later, in the order
 * they came. Begin opens a statement, its values follow, and End closes it and hands the block to
 * a second thread once it has reached BlockSize. One block can be written while the next fills. A
 * failure in the thread therefore comes back from a later End or Finish, not from the statement's
 * own End. What never filled a block runs in Finish, on the calling thread.
 */
#include "objectdb/sqlwrites.h"

#include <sqlite3.h>

#include <cstring>
#include <system_error>
#include <utility>

inline namespace zerna {

namespace {

constexpr std::size_t BlockSize = 100'000; // some hundred records

// Copies the bytes out because items lie packed, without alignment. With a 4-byte int and 8-byte
// sizes, the text "abc" takes 1 byte for the item, 4 for the parameter, 8 for the length and 3 for
// itself: 16.
template<class V> V Take(std::string_view& items) {
    V value;
    std::memcpy(&value, items.data(), sizeof value);
    items.remove_prefix(sizeof value);
    return value;
}

std::string_view TakeText(std::string_view& items) {
    const auto length = Take<std::size_t>(items);
    const std::string_view text = items.substr(0, length);
    items.remove_prefix(length);
    return text;
}

int RunOne(sqlite3_stmt* statement) {
    sqlite3_step(statement);
    // The step's own result can be ignored, since the reset answers the failure of the last step
    // again.
    if (const int failed = sqlite3_reset(statement)) return failed;
    const bool writes = !sqlite3_stmt_readonly(statement); // a savepoint does not
    const bool isGone = writes && sqlite3_changes64(sqlite3_db_handle(statement)) == 0;
    return isGone ? SQLITE_NOTFOUND : SQLITE_OK;
}

} // namespace

// Texts need not be copied: they stay until all has run.
int SqlWrites::Run(std::string_view items) {
    sqlite3_stmt* statement = nullptr;
    while (!items.empty()) {
        const auto item = Take<Item>(items);
        const int parameter = Take<int>(items);
        std::string_view text;
        switch (item) {
        case Item::Begin:
            statement = Take<sqlite3_stmt*>(items);
            break;
        case Item::Null:
            sqlite3_bind_null(statement, parameter);
            break;
        case Item::Int:
            sqlite3_bind_int64(statement, parameter, Take<std::int64_t>(items));
            break;
        case Item::Real:
            sqlite3_bind_double(statement, parameter, Take<double>(items));
            break;
        case Item::Text:
            text = TakeText(items);
            // Even an empty text points into the block, so SQLite binds an empty text and not
            // NULL.
            sqlite3_bind_text64(statement, parameter, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
            break;
        case Item::Bytes:
            text = TakeText(items);
            sqlite3_bind_blob64(statement, parameter, text.data(), text.size(), SQLITE_STATIC);
            break;
        case Item::End:
            if (const int failed = RunOne(statement)) return failed;
        }
    }
    return SQLITE_OK;
}

int SqlWrites::End() {
    Add(Item::End, 0);
    if (m_next.size() < BlockSize) return SQLITE_OK;
    if (!HasThread()) return Finish();
    // This failure belongs to the block before. Wait has then cleared m_next too, together with
    // the statement just ended.
    if (const int failed = Wait()) return failed;
    // Wait has left m_current empty, so the swap also empties m_next. It must come before
    // SetState, which lets the thread read m_current.
    std::swap(m_current, m_next);
    SetState(State::Writing);
    return SQLITE_OK;
}

int SqlWrites::Finish() {
    int failed = Wait();
    if (!failed) failed = Run(m_next);
    m_next.clear();
    return failed;
}

// A block that the thread already has still runs; only its result is ignored.
void SqlWrites::Drop() {
    (void)Wait();
    m_next.clear();
}

// --- the other thread

bool SqlWrites::HasThread() {
    if (m_thread.joinable()) return true;
    try {
        m_thread = std::thread([this] { Work(); });
    } catch (const std::system_error&) {
        return false; // the machine has none left
    }
    return true;
}

void SqlWrites::Work() {
    std::unique_lock lock(m_mutex);
    for (;;) {
        m_changed.wait(lock, [this] { return m_state != State::Waiting; });
        if (m_state == State::Ended) return;
        lock.unlock();
        // Runs without the mutex: as long as the state is Writing, the caller leaves m_current
        // alone.
        const int failed = Run(m_current);
        lock.lock();
        m_failed = failed;
        m_state = State::Waiting;
        m_changed.notify_all();
    }
}

void SqlWrites::SetState(State state) {
    const std::lock_guard lock(m_mutex);
    m_state = state;
    m_changed.notify_all();
}

// Until it has written what it was given.
int SqlWrites::Wait() {
    // Only the caller's side changes m_current, so this needs no lock. Empty means that no block
    // was handed over since the last Wait.
    if (m_current.empty()) return SQLITE_OK;
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_state == State::Waiting; });
    m_current.clear();
    if (m_failed) m_next.clear();
    return std::exchange(m_failed, SQLITE_OK);
}

SqlWrites::~SqlWrites() {
    if (!m_thread.joinable()) return;
    // Has to come before Ended: a thread still busy with a block would afterwards overwrite Ended
    // with Waiting, and join would never return.
    Drop();
    SetState(State::Ended);
    m_thread.join();
}

} // namespace zerna
