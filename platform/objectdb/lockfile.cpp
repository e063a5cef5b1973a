// The table is a hash table of chained entries, one for each record and login. A process may be killed
// between any two of its steps, so each change is a single store that leaves every chain whole; what can be
// lost is the room of one entry, until the next login that finds itself alone starts the table anew.
#include "objectdb/lockfile.h"

#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

#include <algorithm>
#include <atomic>
#include <cassert>
#include <cerrno>
#include <csignal>
#include <cstddef>
#include <cstring>
#include <fcntl.h>
#include <limits>
#include <numeric>
#include <sys/mman.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

inline namespace zerna {

namespace {

constexpr std::array allModes{LockMode::ReadNoDelete, LockMode::Read,         LockMode::Write,
                              LockMode::UnitWrite,    LockMode::ProjectWrite, LockMode::Exclusive};

std::size_t IndexOf(LockMode mode) {
    const auto at = std::ranges::find(allModes, mode);
    assert(at != allModes.end());
    return at - allModes.begin();
}

// Bytes of the file that are locked; their contents mean nothing. Login n holds byte n.
constexpr off_t tableByte = 0;
constexpr std::int16_t lastLogin = std::numeric_limits<std::int16_t>::max();
// The queue of the writers; whoever has the first place begins.
constexpr off_t firstPlace = lastLogin + 1;
constexpr off_t places = 8;
constexpr off_t lastPlace = firstPlace + places - 1;

struct flock Bytes(short type, off_t first, off_t count = 1) {
    struct flock bytes {};
    bytes.l_type = type;
    bytes.l_whence = SEEK_SET;
    bytes.l_start = first;
    bytes.l_len = count;
    return bytes;
}

// Locks that belong to the opened file, not to the process: two logins of one process exclude each other too.
bool Change(int file, int command, short type, off_t byte) {
    struct flock bytes = Bytes(type, byte);
    while (fcntl(file, command, &bytes) != 0)
        if (errno != EINTR) return false;
    return true;
}
bool Take(int file, off_t byte) {
    return Change(file, F_OFD_SETLK, F_WRLCK, byte);
}
void GiveBack(int file, off_t byte) {
    Change(file, F_OFD_SETLK, F_UNLCK, byte);
}
bool IsTaken(int file, off_t first, off_t count = 1) {
    struct flock bytes = Bytes(F_WRLCK, first, count);
    return fcntl(file, F_OFD_GETLK, &bytes) != 0 || bytes.l_type != F_UNLCK;
}

// Tries again and again until it succeeds or the time is over.
template<class F> bool Await(std::chrono::steady_clock::time_point end, F attempt) {
    using namespace std::chrono_literals;
    for (auto pause = 50us; !attempt(); pause = std::min(2 * pause, 1000us)) {
        if (std::chrono::steady_clock::now() >= end) return false;
        std::this_thread::sleep_for(pause);
    }
    return true;
}

// Gives the file blocks on the disk: writing to mapped memory without them would end the process.
bool Allocate(int file, std::size_t from, std::size_t to) {
    int error;
    do error = posix_fallocate(file, static_cast<off_t>(from), static_cast<off_t>(to - from));
    while (error == EINTR);
    return error == 0;
}

} // namespace

struct LockFile::Entry {
    std::atomic<std::uint32_t> next;
    std::atomic<std::int32_t> record;
    std::atomic<std::int16_t> login;
    std::array<std::atomic<std::uint32_t>, allModes.size()> anzahl; // by mode

    // Strengths are 0, 1, 2, and 3 for the three last. Two modes that reach 3 together exclude each other.
    bool Excludes(LockMode wanted) const {
        const std::size_t least = 3 - std::min<std::size_t>(IndexOf(wanted), 3);
        return std::any_of(anzahl.begin() + least, anzahl.end(),
                           [](std::uint32_t held) { return held != 0; });
    }
};

struct LockFile::Table {
    static constexpr std::uint32_t thisLayout = 0x4c4b0003;
    static constexpr std::uint32_t firstRoom = 1 << 8;
    static constexpr std::uint32_t largestRoom = 1 << 22;

    std::atomic<std::uint32_t> layout;
    std::atomic<std::uint32_t> room;   // entries that have blocks on the disk
    std::atomic<std::uint32_t> used;   // entries from here on were never used
    std::atomic<std::uint32_t> unused; // chain of those given back
    // Processes, for those who wait for them: the one that changes the table, and the one that writes the
    // database.
    std::atomic<std::int32_t> holder;
    std::atomic<std::int32_t> writer;
    // Few, because a firm has such a file for each of its clients.
    static constexpr int chainBits = 12;
    std::array<std::atomic<std::uint32_t>, 1 << chainBits> chains;
    // All are mapped from the start, so none moves when the file grows. Number 0 stands for none.
    std::array<Entry, largestRoom> entries;

    static std::size_t Size(std::uint32_t room) { return offsetof(Table, entries) + room * sizeof(Entry); }

    // Makes an empty table, also of a damaged one. Keeps the file's blocks, because the disk may be full.
    bool Renew(int file) {
        if (ftruncate(file, Size(firstRoom)) != 0 || !Allocate(file, 0, Size(firstRoom))) return false;
        std::memset(static_cast<void*>(this), 0, Size(0));
        layout = thisLayout;
        room = firstRoom;
        used = 1;
        return true;
    }

    std::atomic<std::uint32_t>& Chain(std::int32_t record) {
        return chains[static_cast<std::uint32_t>(record) * 2654435769U >> (32 - chainBits)];
    }

    // Null when the disk is full.
    Entry* Add(int file, std::int32_t record, std::int16_t login) {
        const std::uint32_t number = TakeUnused(file);
        if (number == 0) return nullptr;
        Entry& entry = entries[number];
        entry.record = record;
        entry.login = login;
        for (std::atomic<std::uint32_t>& anzahl : entry.anzahl) anzahl = 0;
        std::atomic<std::uint32_t>& chain = Chain(record);
        entry.next = chain.load();
        chain = number;
        return &entry;
    }

    template<class F> void RemoveIf(std::atomic<std::uint32_t>& chain, F isUnwanted) {
        std::atomic<std::uint32_t>* link = &chain;
        while (const std::uint32_t number = *link) {
            Entry& entry = entries[number];
            if (!isUnwanted(entry)) {
                link = &entry.next;
                continue;
            }
            *link = entry.next.load();
            entry.next = unused.load();
            unused = number;
        }
    }

private:
    std::uint32_t TakeUnused(int file) {
        if (const std::uint32_t number = unused) {
            unused = entries[number].next.load();
            return number;
        }
        if (used == room) {
            if (room == largestRoom || !Allocate(file, Size(room), Size(2 * room))) return 0;
            room = 2 * room;
        }
        return used++;
    }
};

// Keeps the others out of the table for the moment of one change.
class LockFile::TableLock {
public:
    explicit TableLock(const LockFile& login)
        : m_login(login)
        , m_result(login.TakeTable()) {}
    ~TableLock() {
        if (!m_result.Ok()) return;
        // Nobody shall blame us for what the next one does. Before we have entered the table may lack its
        // blocks.
        if (m_login.m_login) m_login.m_table->holder = 0;
        GiveBack(m_login.m_file, tableByte);
    }
    TableLock(const TableLock&) = delete;
    TableLock& operator=(const TableLock&) = delete;
    Status Result() const { return m_result; }

private:
    const LockFile& m_login;
    Status m_result;
};

// Locked where a process was stopped in the middle of a change.
Status LockFile::TakeTable() const {
    using namespace std::chrono_literals;
    bool failed = false;
    const auto attempt = [&] {
        const bool taken = Take(m_file, tableByte);
        failed = !taken && errno != EAGAIN && errno != EACCES;
        return taken || failed;
    };
    const std::chrono::milliseconds longest =
        m_isStuck ? 10ms : 5s; // who waited in vain asks only whether it goes on
    const bool done = Await(std::chrono::steady_clock::now() + longest, attempt);
    if (!done && !m_isStuck) Blame(offsetof(Table, holder));
    m_isStuck = !done;
    if (!done || failed) return done ? Status::Storage : Status::Locked;
    if (m_table) m_table->holder = getpid();
    return Status::Done;
}

// Reads the file, because a login that still enters has no table.
void LockFile::Blame(std::size_t place) const {
    std::int32_t process = 0;
    const bool isKnown =
        pread(m_file, &process, sizeof process, static_cast<off_t>(place)) == sizeof process && process > 0 &&
        kill(process, 0) == 0;
    GetMessageQueue().Error() << "Die Datenbank " << m_database << " ist gesperrt: "
                              << (isKnown ? "Der Prozess " + PtString(process)
                                          : PtString("Ein anderes Programm"))
                              << " gibt sie nicht frei.";
}

Status LockFile::Open(const std::string& database, std::unique_ptr<LockFile>& out) {
    out.reset();
    const int file = open((database + ".locks").c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0666);
    if (file < 0) return Status::Storage;
    std::unique_ptr<LockFile> login(new LockFile(database, file));
    // Whoever may write the database may lock its records. Only the owner of the file can, and need, say so.
    struct stat state;
    if (stat(database.c_str(), &state) == 0) (void)fchmod(file, (state.st_mode & 0666) | 0600);
    TFileSystemTool::GiveToOwnerOf(database, database + ".locks");

    const Status entered = login->Enter();
    if (entered.Ok()) out = std::move(login);
    return entered;
}

// What is left in the table counts no more.
LockFile::~LockFile() {
    if (m_table) munmap(m_table, sizeof(Table));
    close(m_file);
}

Status LockFile::Enter() {
    const TableLock table(*this);
    if (!table.Result().Ok()) return table.Result();
    void* memory = mmap(nullptr, sizeof(Table), PROT_READ | PROT_WRITE, MAP_SHARED, m_file, 0);
    if (memory == MAP_FAILED) return Status::Storage;
    m_table = static_cast<Table*>(memory);

    const bool alone = !IsTaken(m_file, 1, lastLogin);
    if (alone && !m_table->Renew(m_file)) return Status::Storage;
    if (m_table->layout != Table::thisLayout) {
        GetMessageQueue().Error() << "Die Datenbank " << m_database
                                  << " ist gesperrt: Eine andere Programmversion arbeitet damit.";
        return Status::Locked;
    }
    m_table->holder = getpid();

    m_login = 1;
    while (!Take(m_file, m_login))
        if (m_login++ == lastLogin) return Status::Storage;
    // The last login of this number may have left entries, which would count again.
    for (std::atomic<std::uint32_t>& chain : m_table->chains)
        m_table->RemoveIf(chain, [this](const Entry& entry) { return entry.login == m_login; });
    return Status::Done;
}

Status LockFile::Lock(std::int32_t record, LockMode mode) {
    if (record <= 0) return Status::Failed;
    const TableLock table(*this);
    if (!table.Result().Ok()) return table.Result();
    if (!IsInPlace()) return Status::Storage;
    if (IsExcluded(record, mode)) return Status::Locked;

    Entry*& own = m_own[record];
    if (!own) own = m_table->Add(m_file, record, m_login);
    if (!own) {
        m_own.erase(record);
        return Status::Storage;
    }
    ++own->anzahl[IndexOf(mode)];
    ++m_held[IndexOf(mode)];
    return Status::Done;
}

Status LockFile::UnLock(std::int32_t record, LockMode mode) {
    const auto own = m_own.find(record);
    if (own == m_own.end() || own->second->anzahl[IndexOf(mode)] == 0) return Status::Failed;
    --own->second->anzahl[IndexOf(mode)];
    --m_held[IndexOf(mode)];
    if (Count(record) != 0) return Status::Done;
    const TableLock table(*this);
    if (!table.Result().Ok()) return Status::Done; // the entry locks nothing and will serve again
    m_table->RemoveIf(m_table->Chain(record), [&](const Entry& entry) { return &entry == own->second; });
    m_own.erase(own);
    return Status::Done;
}

std::uint32_t LockFile::Count(std::int32_t record) const {
    const auto own = m_own.find(record);
    if (own == m_own.end()) return 0;
    return std::accumulate(own->second->anzahl.begin(), own->second->anzahl.end(), 0U);
}

bool LockFile::Holds(LockMode mode) const {
    return m_held[IndexOf(mode)] != 0;
}

bool LockFile::IsForeign(std::int32_t record) const {
    // Own entries cannot go away meanwhile; those of others are read only while the table is locked.
    std::uint32_t number = m_table->Chain(record);
    while (number != 0 && m_table->entries[number].login == m_login) number = m_table->entries[number].next;
    if (number == 0) return false;

    const TableLock table(*this);
    return !table.Result().Ok() || IsExcluded(record, LockMode::Read); // by `Write` and above
}

std::vector<LockInfo> LockFile::Holders(std::int32_t record) const {
    std::vector<LockInfo> holders;
    const TableLock table(*this);
    if (!table.Result().Ok()) return holders;
    for (std::uint32_t number = m_table->Chain(record); number != 0;) {
        const Entry& entry = m_table->entries[number];
        number = entry.next;
        if (entry.record != record || !IsAlive(entry.login)) continue;
        for (std::size_t mode = 0; mode < allModes.size(); ++mode)
            if (entry.anzahl[mode] != 0) holders.push_back({allModes[mode], entry.anzahl[mode], entry.login});
    }
    return holders;
}

Status LockFile::BeginWriting(std::chrono::milliseconds longest) {
    if (!IsInPlace()) return Status::Storage;
    if (!IsTaken(m_file, firstPlace, places) && Take(m_file, firstPlace)) return Status::Done;

    const auto end = std::chrono::steady_clock::now() + longest;
    // Who waits moves up place by place, so nobody who comes later gets past.
    for (off_t place = lastPlace; place >= firstPlace; --place) {
        const bool taken = Await(end, [&] { return Take(m_file, place); });
        GiveBack(m_file, place + 1);
        if (taken) continue;
        BlameWriter();
        return Status::Locked;
    }
    return Status::Done;
}

void LockFile::EndWriting() {
    GiveBack(m_file, firstPlace);
}

void LockFile::SetWriting(bool writing) {
    std::int32_t own = getpid(); // the next one may have begun already
    if (writing)
        m_table->writer = own;
    else
        m_table->writer.compare_exchange_strong(own, 0);
}
void LockFile::BlameWriter() const {
    Blame(offsetof(Table, writer));
}

// Somebody may have deleted the file as a left-over. Logins that come later would not see these locks.
bool LockFile::IsInPlace() const {
    struct stat state;
    return fstat(m_file, &state) == 0 && state.st_nlink != 0;
}

bool LockFile::IsAlive(std::int16_t login) const {
    return login == m_login || IsTaken(m_file, login);
}

// Whether another login holds a lock that excludes this mode. Takes out what dead ones left, so the table
// must be locked.
bool LockFile::IsExcluded(std::int32_t record, LockMode mode) const {
    bool excluded = false;
    m_table->RemoveIf(m_table->Chain(record), [&](const Entry& entry) {
        if (entry.record != record || entry.login == m_login || !entry.Excludes(mode)) return false;
        const bool alive = IsAlive(entry.login);
        excluded |= alive;
        return !alive;
    });
    return excluded;
}

} // namespace zerna
