// Statements of a transaction that write and answer nothing, on their way into the database. They and their
// values wait as plain numbers and texts. When many have come together another thread runs them, in their
// order, while the next ones come; nobody else may use the connection meanwhile.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

struct sqlite3_stmt;

inline namespace zerna {

class SqlWrites {
public:
    SqlWrites() = default;
    ~SqlWrites();
    SqlWrites(const SqlWrites&) = delete;
    SqlWrites& operator=(const SqlWrites&) = delete;

    void Begin(sqlite3_stmt* statement) { Add(Item::Begin, 0, statement); }
    void PutNull(int parameter) { Add(Item::Null, parameter); }
    void Put(int parameter, std::int64_t value) { Add(Item::Int, parameter, value); }
    void Put(int parameter, double value) { Add(Item::Real, parameter, value); }
    void Put(int parameter, std::string_view text) { Add(Item::Text, parameter, text.size(), text); }
    void PutBytes(int parameter, std::string_view bytes) { Add(Item::Bytes, parameter, bytes.size(), bytes); }

    // Both answer SQLite's code, SQLITE_NOTFOUND for a row that is gone. What stands behind a statement that
    // fails is not written.
    int End();    // of the statement and its values
    int Finish(); // comes back when all of them are written
    // Forgets those that nobody has begun to write.
    void Drop();
    bool IsEmpty() const { return m_next.empty() && m_current.empty(); }

private:
    enum class Item : char { Begin, Null, Int, Real, Text, Bytes, End };
    enum class State { Waiting, Writing, Ended };

    template<class... V> void Add(Item item, int parameter, const V&... content) {
        Append(item);
        Append(parameter);
        (Append(content), ...);
    }
    template<class V> void Append(const V& value) {
        m_next.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void Append(std::string_view text) { m_next.append(text); }

    static int Run(std::string_view items);
    bool HasThread();
    void Work();
    void SetState(State state);
    int Wait();

    std::string m_next;    // comes together
    std::string m_current; // the thread reads it while it writes
    std::thread m_thread;
    std::mutex m_mutex; // of what follows
    std::condition_variable m_changed;
    State m_state = State::Waiting;
    int m_failed = 0;
};

} // namespace zerna
