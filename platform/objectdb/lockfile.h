// Record locks between the logins that work on one database. They stand in a table beside the database that
// every login maps into its memory; an entry counts only while its login holds a byte of that file of its
// own, so the system frees the locks of a process the moment it dies.
#pragma once

#include "utilbox/export.h"
#include "utilbox/status.h"

#include <array>
#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

inline namespace zerna {

// From weak to strong. `ReadNoDelete` goes with the first three modes of other logins, `Read` with the first
// two, `Write` with the first one, and the three last with none.
enum class LockMode : std::int32_t {
    ReadNoDelete = 0x476,
    Read = 0x834,
    Write = 0x1014,
    UnitWrite = 0x2004,
    ProjectWrite = 0x4000,
    Exclusive = 0x8000,
};

struct LockInfo {
    LockMode mode;
    std::uint32_t anzahl;
    std::int16_t login;

    bool operator==(const LockInfo&) const = default;
};

// One login on one database. Its own locks never stand in its way. A forked child that does not start another
// program keeps the login of its parent alive.
class PLATFORM_API LockFile {
public:
    // Uses "<database>.locks" and makes it when it is missing. The path must be free of links: a login that
    // comes by another name does not see these locks.
    static Status Open(const std::string& database, std::unique_ptr<LockFile>& out);
    ~LockFile();
    LockFile(const LockFile&) = delete;
    LockFile& operator=(const LockFile&) = delete;

    // Counted, never waits for another login to give back its lock. Locked, with a message, also where
    // another process was stopped in the middle of a change.
    Status Lock(std::int32_t record, LockMode mode);
    // `Failed` when this login holds no such lock.
    Status UnLock(std::int32_t record, LockMode mode);

    // How many locks of all modes this login holds on the record.
    std::uint32_t Count(std::int32_t record) const;
    // Whether this login holds a lock of this mode on any record.
    bool Holds(LockMode mode) const;
    // Whether another login holds the record with `Write` or above.
    bool IsForeign(std::int32_t record) const;
    // The locks of every login on the record.
    std::vector<LockInfo> Holders(std::int32_t record) const;

    // Writers queue here before they begin a transaction and leave when it has begun: the database itself
    // lets in whoever asks at the right moment, and a busy writer would keep the others out.
    Status BeginWriting(std::chrono::milliseconds longest);
    void EndWriting();
    // Whose transaction is open, and a message about it for those who waited in vain.
    void SetWriting(bool writing);
    void BlameWriter() const;

private:
    struct Entry;
    struct Table;
    class TableLock;

    LockFile(const std::string& database, int file)
        : m_database(database)
        , m_file(file) {}
    Status Enter();
    Status TakeTable() const;
    void Blame(std::size_t place) const;
    bool IsInPlace() const;
    bool IsAlive(std::int16_t login) const;
    bool IsExcluded(std::int32_t record, LockMode mode) const;

    std::string m_database;
    int m_file;
    Table* m_table = nullptr;
    std::int16_t m_login = 0;
    std::unordered_map<std::int32_t, Entry*> m_own; // by record
    std::array<std::uint32_t, 6> m_held{};          // own locks by mode
    mutable bool m_isStuck = false;                 // the table could not be had last time
};

} // namespace zerna
