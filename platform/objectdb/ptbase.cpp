/*
 * Opens SQLite files, brings their schema in line with the class descriptions and runs nested
 * units of work on them. Open first searches a process-wide list of open bases; a new base passes
 * through OpenFile, Prepare and CreateSchema before it is entered there. Units form a stack in
 * m_levels: Enter pushes a level, Leave folds it into the next outer one or commits, and
 * AbortLevel pops it and lets Undo bring the records in memory back. Of these levels only the
 * outermost ends the transaction, and m_doomed carries out to it what cannot be undone in part.
 */
#include "objectdb/ptbase.h"

#include "objectdb/readcopy.h"
#include "objectdb/readfailure.h"
#include "utilbox/failedread.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/fingerprint.h"
#include "utilbox/messagequeue.h"
#include "utilbox/ptstring.h"

#include <algorithm>
#include <cassert>
#include <chrono>
#include <filesystem>
#include <optional>
#include <sys/stat.h>
#include <utility>

inline namespace zerna {

namespace {

// Files of a later version are refused.
constexpr std::int64_t FileVersion = 1;
constexpr std::chrono::seconds LongestWait{60};

constexpr const char* DeleteTrigger = "_delete"; // behind the name of its table

// Device and number of a file: no other has them as long as it is open.
using FileIdentity = std::pair<dev_t, ino_t>;
// Empty where stat fails, as for a file that does not exist yet. Open then compares with no open
// base and goes on to create one.
std::optional<FileIdentity> IdentityOf(const Path& file) {
    struct stat state {};
    if (stat(file.Native(), &state) != 0) return {};
    return FileIdentity(state.st_dev, state.st_ino);
}

struct OpenBase {
    PtBase* base;
    std::optional<FileIdentity> identity; // none where a copy is open in place of the file
};
// The pointers own nothing: Open enters a base once it is fully open, and the destructor takes it
// out again. New ones go to the end, which ByNumber relies on when it searches backwards.
std::vector<OpenBase>& OpenBases() {
    static auto* bases = new std::vector<OpenBase>; // outlives every other static object
    return *bases;
}

// For references the position is part of the key, so one member can stand in a list twice; the
// second index finds the owners of a member. For values the first keyCount columns join the owner
// in the key: columns a and b with a keyCount of 1 give PRIMARY KEY (owner, a).
std::string ListTable(const ListInfo& list) {
    if (list.kind == ListInfo::Kind::References)
        return "CREATE TABLE IF NOT EXISTS " + list.table +
               " (owner INTEGER, position REAL, member INTEGER, PRIMARY KEY (owner, position, member)) "
               "WITHOUT ROWID;"
               "CREATE INDEX IF NOT EXISTS " +
               list.table + "_member ON " + list.table + " (member, owner);";
    std::string columns, keys;
    for (std::size_t i = 0; i < list.columns.size(); ++i) {
        columns += ", " + list.columns[i].name + " " + list.columns[i].ops->sql;
        if (i < list.keyCount) keys += ", " + list.columns[i].name;
    }
    return "CREATE TABLE IF NOT EXISTS " + list.table + " (owner INTEGER" + columns + ", PRIMARY KEY (owner" +
           keys + ")) WITHOUT ROWID;";
}

// What a deleted record takes along.
std::string Cascade(const TableInfo& table) {
    std::string steps;
    // Classes that share a table can bring the same step, which would then stand in the trigger
    // more than once.
    const auto add = [&](const std::string& step) {
        if (steps.find(step) == std::string::npos) steps += step;
    };
    for (const ClassInfo* info : table.classes) {
        for (const ReferenceInfo& reference : info->references) {
            if (reference.owned == Owned::Yes)
                add(" DELETE FROM " + reference.member().table->name + " WHERE id = old." + reference.name +
                    ";");
        }
        for (const ListInfo& list : info->lists) {
            // The members have to go before the rows of the list, because the subselect finds them
            // through those rows.
            if (list.owned == Owned::Yes)
                add(" DELETE FROM " + list.member().table->name + " WHERE id IN (SELECT member FROM " +
                    list.table + " WHERE owner = old.id);");
            add(" DELETE FROM " + list.table + " WHERE owner = old.id;");
        }
    }
    // A table whose records take nothing along gets no trigger.
    if (steps.empty()) return {};
    return "CREATE TRIGGER IF NOT EXISTS " + table.name + DeleteTrigger + " AFTER DELETE ON " + table.name +
           " BEGIN" + steps + " END;";
}

std::string Indexes(const TableInfo& table) {
    std::string text;
    std::vector<std::vector<std::string>> known;
    for (const ClassInfo* info : table.classes) {
        for (const IndexInfo& index : info->indexes) {
            // Several names may stand for one index.
            if (std::find(known.begin(), known.end(), index.keys) != known.end()) continue;
            // Only the key columns are compared, so the first index met for them settles the name
            // and whether it is unique.
            known.push_back(index.keys);
            std::string keys;
            for (const std::string& key : index.keys) keys += (keys.empty() ? "" : ", ") + key;
            // AboveZero makes a partial index on the last key. Keys a and b give UNIQUE (a, b)
            // WHERE b > 0: two rows with a = 5 and b = 0 may stand side by side, two with a = 5
            // and b = 3 may not.
            text += std::string("CREATE ") + (index.unique == Unique::No ? "" : "UNIQUE ") +
                    "INDEX IF NOT EXISTS " + index.name + " ON " + table.name + " (" + keys + ")" +
                    (index.unique == Unique::AboveZero ? " WHERE " + index.keys.back() + " > 0" : "") + ";";
        }
    }
    if (table.children)
        text +=
            "CREATE INDEX IF NOT EXISTS " + table.name + "_owner ON " + table.name + " (owner, position);";
    return text;
}

// The records of a derived class under its own name, for people and other tools.
std::string Views(const TableInfo& table) {
    std::string text;
    for (const ClassInfo* info : table.classes) {
        // Only classes with a super get a view.
        if (!info->super) continue;
        std::string columns = "id";
        for (const Column& column : info->columns) columns += ", " + column.name;
        text += "CREATE VIEW IF NOT EXISTS " + info->name + " AS SELECT " + columns + " FROM " + table.name +
                " WHERE class = '" + info->name + "';";
    }
    return text;
}

// IF NOT EXISTS leaves a table that is already there as it is, so columns new to it must come from
// AddMissingColumns. The indexes follow the table because they name its columns.
std::string TableText(const TableInfo& table) {
    std::string text =
        "CREATE TABLE IF NOT EXISTS " + table.name + " (id INTEGER PRIMARY KEY, version INTEGER";
    if (table.IsMixed()) text += ", class TEXT";
    if (table.children) text += ", owner INTEGER, position REAL";
    for (const Column& column : table.columns) text += ", " + column.name + " " + column.ops->sql;
    return text + ");" + Indexes(table) + Views(table);
}

} // namespace

// The vectors get one entry for each table known at this moment and are indexed by its number. A
// table registered after a base was made would have no place in them.
PtBase::PtBase()
    : m_changes(ClassInfo::Tables().size())
    , m_deletions(m_changes.size())
    , m_memberChanges(m_changes.size())
    , m_tableVersions(m_changes.size())
    , m_tablesWritten(m_changes.size()) {}

// Also runs for a base whose opening failed; it was not entered yet, so erase_if finds nothing.
// Failed reads are closed under the name of the file itself, even where a copy was open.
PtBase::~PtBase() {
    std::erase_if(OpenBases(), [this](const OpenBase& each) { return each.base == this; });
    FailedRead::Close(m_file.Native());
}

// The count starts at 1 for the maker, and Ref::Take in Open takes that one over. Nothing may
// touch the base after this call if it was the last user.
void PtBase::Forget() {
    if (--m_uses == 0) delete this;
}

// The newest one: somebody may still hold a record of a file that was closed for everybody else.
PtBase* PtBase::ByNumber(std::int32_t number) {
    const std::vector<OpenBase>& bases = OpenBases();
    const auto found = std::find_if(bases.rbegin(), bases.rend(),
                                    [&](const OpenBase& each) { return each.base->m_number == number; });
    return found == bases.rend() ? nullptr : found->base;
}

// The same for all files of a folder while one of them is open.
std::int32_t PtBase::FolderNumber() const {
    const auto folder = [](const PtBase& base) {
        return std::filesystem::absolute(base.m_file.Native()).parent_path();
    };
    std::error_code ignored;
    // A folder without an open file gets the highest upper part in use plus 0x10000: with 0x00001
    // and 0x10002 open elsewhere, the answer is 0x20000. While a file is being opened it is not in
    // the list itself, so its own m_number of 0 does not count.
    std::int32_t free = 0;
    for (const auto& [base, identity] : OpenBases()) {
        const std::int32_t number = base->m_number & ~0xFFFF;
        // A path that cannot be compared counts as a different folder, as equivalent answers false
        // on an error.
        if (std::filesystem::equivalent(folder(*base), folder(*this), ignored)) return number;
        free = std::max(free, number + 0x10000);
    }
    return free;
}

// Null for tables that no class describes, such as file_info and table_versions.
const TableInfo* PtBase::FindTable(std::string_view name) {
    for (const auto& table : ClassInfo::Tables()) {
        if (table->name == name) return table.get();
    }
    return nullptr;
}

Status PtBase::AnswerFailedRead() {
    const Status failed = FailedRead::AnswerAll();
    if (failed.Ok()) return failed;
    // The failures of all databases were answered at once, so all open bases have to forget what
    // they read, not just the one that asked.
    for (const OpenBase& each : OpenBases()) each.base->ForgetRead();
    return failed;
}

// A failure is passed over if it is closed or lies in the file of another open base that has a
// client number. So a failed read in the file of client 17 does not stop a unit for client 18,
// while one in a base without a client number stops units everywhere.
Status FailedReadOf(const PtBase& base) {
    const auto concerns = [&](const FailedRead::Failure& failure) {
        return !failure.isClosed && std::ranges::none_of(OpenBases(), [&](const OpenBase& other) {
            return other.base != &base && other.base->Mandant() &&
                   other.base->File().Native() == failure.database;
        });
    };
    const auto found = std::ranges::find_if(FailedRead::All(), concerns);
    return found == FailedRead::All().end() ? Status() : found->status;
}

// Answers for the failure as well, so the next attempt can go ahead. It belongs where no level is
// open; inside a unit FailedReadOf only looks, and the failure stays until the unit is over.
Status AnswerFailedReadOf(const PtBase& base) {
    const Status failed = FailedReadOf(base);
    if (!failed.Ok()) (void)PtBase::AnswerFailedRead();
    return failed;
}

// The lock is asked for by number alone, so a record that is not in memory can be edited
// elsewhere, too.
bool PtBase::IsEdited(PtObjectId record) const {
    PtObject* const loaded = FindLoaded(record.id);
    return m_locks->IsForeign(record.id) || (loaded && IsUnsaved(*loaded));
}

// Returns holding references, so the records stay in memory while the caller goes through them,
// even if others let go of them.
std::vector<Ref<PtObject>> PtBase::Loaded() const {
    std::vector<Ref<PtObject>> records;
    m_records.ForEach([&](PtObject& record) { records.push_back(Ref<PtObject>::Hold(&record)); });
    return records;
}

bool PtBase::IsExclusive() const {
    return m_locks->Holds(LockMode::ProjectWrite);
}
Status PtBase::RefreshLoaded() {
    return NoticeForeignWrites();
}

// --- opening

Status PtBase::Open(const Path& file, Ref<PtBase>& out, std::int16_t number) {
    out.Clear();
    // A firm has thousands of them, so none is asked for its file again. One that was replaced meanwhile
    // stays the same by its name: two connections would share the log that lies beside it.
    const std::optional<FileIdentity> wanted = IdentityOf(file);
    for (const auto& [base, identity] : OpenBases()) {
        // The identity finds the same file through another path or link, the name finds one that
        // was replaced on disk. A base with a copy has no identity and is found by its name only.
        if (!wanted || !(identity == wanted || base->m_file == file)) continue;
        out = Ref<PtBase>::Hold(base);
        return Status::Done;
    }
    const auto base = Ref<PtBase>::Take(new PtBase);
    // On failure the local reference is the only one, so the base is destroyed on return and out
    // stays empty.
    if (const Status opened = base->OpenFile(file, number); !opened.Ok()) {
        (void)FailedRead::Answer(file.Native());
        return opened;
    }
    // The identity is taken only now because a new file did not exist when wanted was asked for.
    OpenBases().push_back({base.Get(), base->m_copy ? std::nullopt : IdentityOf(file)});
    out = base;
    return Status::Done;
}

// An empty file is one for SQLite, too.
Status PtBase::RequireContent() {
    SqlStatement content = m_sql.Prepare("SELECT 1 FROM sqlite_master WHERE name = 'file_info'");
    // No row with an Ok result means that the table is missing; a failed read is passed on as it
    // is and not reported as an empty file.
    if (content.Step() || !content.Result().Ok()) return content.Result();
    return Lost("ist leer");
}

Status PtBase::Lost(const char* how) const {
    GetMessageQueue().Error() << "Die Datenbank " << m_file.Text() << " " << how
                              << ". Bitte holen Sie sie aus einer Sicherung.";
    return Status::Storage;
}

Status PtBase::OpenFile(const Path& file, std::int16_t number) {
    // Set before anything can fail: the messages of Lost and the destructor use it.
    m_file = file;
    // Has to be asked before the connection is opened, which may create the file.
    const bool isNew = !TFileSystemTool::ExistFile(file);
    if (isNew && number == MadeBefore) return Lost("fehlt");
    if (ReadCopy::IsNeeded(file)) {
        m_copy = std::make_unique<ReadCopy>();
        if (const Status made = m_copy->Make(file); !made.Ok()) return made;
    }
    const Path& used = m_copy ? m_copy->File() : file;
    // The name of the file goes along even where the copy is opened, since FailedReadOf and the
    // destructor know the database by that name.
    if (const Status opened = m_sql.Open(used.Native(), LongestWait, file.Native()); !opened.Ok())
        return opened;
    if (isNew) TFileSystemTool::GiveToOwnerOf(file.Folder(), file);
    if (number == MadeBefore)
        if (const Status there = RequireContent(); !there.Ok()) return there;
    // Collations and functions belong to the connection and are not stored in the file, so they
    // are registered at each opening, and before Prepare: SQLite refuses to run statements that
    // use unknown ones.
    m_sql.AddCollation("GERMAN", &CompareGerman);
    m_sql.AddCondition("matches", [](std::string_view text, std::string_view pattern) {
        return MatchesPattern(text, pattern);
    });
    m_sql.OnDelete([this](const char* table, std::int64_t id) {
        if (const TableInfo* info = FindTable(table)) RowDeleted(*info, static_cast<std::int32_t>(id));
    });
    // With WAL, readers go on while one process writes; FULL syncs the log at each commit. A
    // negative cache size counts in KiB, so this is 64 MiB. Without recursive triggers, a delete
    // trigger that removes rows of its own table would not fire again for those, and what they own
    // would stay behind.
    for (const char* setting : {"PRAGMA journal_mode = WAL", "PRAGMA synchronous = FULL",
                                "PRAGMA cache_size = -65536", "PRAGMA recursive_triggers = ON"}) {
        if (const Status set = m_sql.Run(setting); !set.Ok()) return set;
    }
    // Under one name, whatever links lead to the file.
    std::error_code ignored;
    const std::string name = std::filesystem::canonical(used.Native(), ignored);
    if (const Status locks = LockFile::Open(name, m_locks); !locks.Ok()) return locks;
    return Prepare(number);
}

// Makes the tables of a new file, and those that an older one lacks.
Status PtBase::Prepare(std::int16_t number) {
    // A new file answers 0 here. The inner block ends the statement before CreateSchema writes.
    std::int64_t version = 0;
    {
        SqlStatement stored = m_sql.Prepare("PRAGMA user_version");
        if (!stored.Step()) return stored.Result();
        version = stored.Int(0);
    }
    // Must come before CreateSchema, which would otherwise change a file whose layout this program
    // does not know.
    if (version > FileVersion) {
        GetMessageQueue().Error() << "Datenbank " << m_file.Text()
                                  << " stammt von einer neueren Programmversion (" << version << ").";
        return Status::Storage;
    }
    if (const Status made = CreateSchema(number); !made.Ok()) return made;
    SqlStatement stored = m_sql.Prepare("SELECT value FROM file_info WHERE name = 'number'");
    if (!stored.Step()) return stored.Result().Ok() ? Status::Storage : stored.Result();
    // The file keeps only its own number, and the part for the folder is added anew at each
    // opening: a stored 3 in folder 0x10000 becomes 0x10003, which is 65539. The same file can
    // therefore have another number in the next run.
    m_number = FolderNumber() + stored.Number(0);
    // A statement that is still open would hold on to the state of the file it began to read.
    stored.Reset();
    return NoticeForeignWrites();
}

namespace {

// CreateSchema also takes the fingerprint of this text, so any change to it, even in the order of
// tables or columns, makes existing files go through the schema steps again.
std::string SchemaText() {
    std::string text =
        "CREATE TABLE IF NOT EXISTS file_info (name TEXT PRIMARY KEY, value INTEGER) WITHOUT ROWID;"
        "CREATE TABLE IF NOT EXISTS table_versions (name TEXT PRIMARY KEY, version INTEGER)"
        " WITHOUT ROWID;";
    for (const auto& table : ClassInfo::Tables()) {
        text += TableText(*table);
        for (const ClassInfo* info : table->classes) {
            for (const ListInfo& list : info->lists) {
                // Children carry owner and position in their own table and need none for the list.
                if (list.kind != ListInfo::Kind::Children) text += ListTable(list);
            }
        }
        text += Cascade(*table);
    }
    return text;
}

// Starts at 1 because 0 asks for a free number. It looks only at bases open in this process: with
// 0x10001 and 0x10002 open, folder 0x10000 gets 3.
std::int32_t FreeNumber(std::int32_t folder) {
    std::int32_t number = 1;
    while (PtBase::IsNumberOpen(folder + number)) ++number;
    return number;
}

} // namespace

Status PtBase::CreateSchema(std::int16_t number) {
    // Built once per process, at the first opening, so all classes must be registered by then.
    static const std::string schema = SchemaText();
    static const std::int64_t fingerprint = Fingerprint(schema);
    const auto isCurrent = [&] {
        // Asked first because a query on file_info cannot be prepared in a file that has no such
        // table.
        if (!m_sql.Prepare("SELECT 1 FROM sqlite_master WHERE name = 'file_info'").Step()) return false;
        SqlStatement stored = m_sql.Prepare("SELECT value FROM file_info WHERE name = 'schema'");
        return stored.Step() && stored.Int(0) == fingerprint;
    };
    if (isCurrent()) return Status::Done;

    // Takes the write lock at once, so the second isCurrent sees a state that no other process can
    // change before the commit.
    Status result = m_sql.Run("BEGIN IMMEDIATE");
    if (!result.Ok()) return result;
    if (!isCurrent()) { // another process was not faster
        // The order matters. Old views and triggers must go first, as IF NOT EXISTS would keep
        // them unchanged; missing columns must be there before the script makes indexes that may
        // name them. After a failure the later steps still run, but the whole is rolled back.
        result = DropDerived();
        result |= AddMissingColumns();
        result |= m_sql.Script(schema);
        // OR IGNORE lets an older file keep its number and next_id, while the fingerprint is
        // replaced.
        result |= m_sql.Script("INSERT OR IGNORE INTO file_info VALUES ('number', " +
                               std::to_string(number ? number : FreeNumber(FolderNumber())) +
                               "), ('next_id', 1);"
                               "INSERT OR REPLACE INTO file_info VALUES ('schema', " +
                               std::to_string(fingerprint) +
                               "); PRAGMA user_version = " + std::to_string(FileVersion));
    }
    if (result.Ok()) result = m_sql.Run("COMMIT");
    if (!result.Ok()) Rollback();
    return result;
}

// Our views and triggers hold no data and follow from the tables. People may have views of their own.
Status PtBase::DropDerived() {
    // Only names that follow from the present classes are dropped; any other view or trigger
    // stays.
    std::unordered_set<std::string> ours;
    for (const auto& table : ClassInfo::Tables()) {
        ours.insert(table->name + DeleteTrigger);
        for (const ClassInfo* info : table->classes) ours.insert(info->name);
    }
    std::string script;
    SqlStatement rows =
        m_sql.Prepare("SELECT type, name FROM sqlite_master WHERE type IN ('view', 'trigger')");
    while (rows.Step()) {
        const std::string name(rows.Text(1));
        if (ours.contains(name)) script += "DROP " + std::string(rows.Text(0)) + " " + name + ";";
    }
    if (!rows.Result().Ok()) return rows.Result();
    // SQLite does not drop anything while a statement still reads, which is also why the loop only
    // collects the text.
    rows.Reset();
    return m_sql.Script(script);
}

Status PtBase::AddMissingColumns() {
    std::string script;
    for (const auto& table : ClassInfo::Tables()) {
        SqlStatement rows = m_sql.Prepare("SELECT name FROM pragma_table_info('" + table->name + "')");
        std::vector<std::string> stored;
        while (rows.Step()) stored.emplace_back(rows.Text(0));
        // No columns means that the table does not exist yet; the schema script makes it complete.
        // Columns that no class has any more are left alone.
        if (stored.empty()) continue;
        for (const Column& column : table->columns) {
            if (std::find(stored.begin(), stored.end(), column.name) == stored.end())
                script +=
                    "ALTER TABLE " + table->name + " ADD COLUMN " + column.name + " " + column.ops->sql + ";";
        }
    }
    return m_sql.Script(script);
}

// --- transactions and levels

// Also for who is in one already.
Status PtBase::BeginTransaction() {
    if (m_begun) return m_sql.InTransaction() ? Status::Done : Status::Storage; // SQLite may take it back
    if (m_copy && !Upkeep::IsUnderWay()) {
        GetMessageQueue().Error() << "Die Datenbank " << m_file.Text()
                                  << " kann nur gelesen werden. Es wurde nichts geändert.";
        return Status::Storage;
    }
    // Who waits longest writes next: SQLite alone would let a busy writer in again and again.
    if (const Status turn = m_locks->BeginWriting(LongestWait); !turn.Ok()) return turn;
    const Status begun = m_sql.Run("BEGIN IMMEDIATE");
    // The turn only orders who asks SQLite next. Once BEGIN IMMEDIATE has succeeded, SQLite's own
    // lock keeps other writers out.
    m_locks->EndWriting();
    if (begun == Status::Locked) m_locks->BlameWriter();
    if (!begun.Ok()) return begun;
    m_begun = true;
    m_locks->SetWriting(true);
    // What an earlier transaction prepared or wrote must not count for this one: WriteVersions
    // goes by m_tablesWritten, and EndTransaction skips it when m_prepared is set.
    m_prepared = false;
    std::fill(m_tablesWritten.begin(), m_tablesWritten.end(), false);
    // Only behind the lock is this final, as nobody else can write until the commit. If it fails,
    // the transaction is given up, since changes would rest on outdated records.
    const Status noticed = NoticeForeignWrites();
    if (!noticed.Ok()) Rollback();
    for (Level& level : m_levels) level.firstId = m_nextId; // of deferred units
    return noticed;
}

// Counts up the version of each table written in this transaction, say from 7 to 8, inside the
// same transaction, so others see the new number together with the data. next_id is stored only if
// something was written.
Status PtBase::WriteVersions() {
    Status result;
    bool wrote = false;
    for (const auto& table : ClassInfo::Tables()) {
        if (!m_tablesWritten[table->number]) continue;
        wrote = true;
        SqlStatement version = m_sql.Prepare("INSERT INTO table_versions VALUES (?1, ?2)"
                                             " ON CONFLICT (name) DO UPDATE SET version = ?2");
        version.Bind(1, std::string_view(table->name));
        version.Bind(2, ++m_tableVersions[table->number]);
        result |= version.Run();
    }
    if (wrote) {
        SqlStatement next = m_sql.Prepare("UPDATE file_info SET value = ?1 WHERE name = 'next_id'");
        next.Bind(1, std::int64_t{m_nextId});
        result |= next.Run();
    }
    return result;
}

Status PtBase::PrepareCommit() {
    // An inner level commits nothing itself, and without a transaction there is nothing to write.
    if (!m_begun || m_levels.size() > 1) return Status::Done;
    Status result = WriteVersions();
    if (result.Ok()) result = m_sql.Flush();
    m_prepared = result.Ok();
    return NoteFailure(result);
}

// After a failure m_begun stays set and the transaction open; Leave then aborts the level, which
// rolls it back. When PrepareCommit has succeeded, the versions are not written again, or they
// would count up twice.
Status PtBase::EndTransaction() {
    if (!m_begun) return Status::Done;
    Status result = m_prepared ? Status() : WriteVersions();
    if (result.Ok()) result = m_sql.Run("COMMIT");
    if (result.Ok()) EndWriting();
    return result;
}

void PtBase::Rollback() {
    m_sql.Rollback();
    EndWriting();
}

void PtBase::EndWriting() {
    m_begun = false;
    m_locks->SetWriting(false);
}

Status PtBase::BeginUnit(TransKontext*) {
    return Enter(Join::Level);
}
Status PtBase::CommitUnit() {
    return Leave();
}
Status PtBase::AbortUnit() {
    return AbortLevel();
}

// What is written next may rest on what could not be read.
Status PtBase::Blocked() {
    if (m_doomed) return Status::Doomed;
    if (m_levels.empty()) return AnswerFailedReadOf(*this);
    return m_levels.back().begun.Ok() ? FailedReadOf(*this) : m_levels.back().begun;
}

// Hands back what it got, so callers can return it directly. Storage dooms all levels at once, and
// only the end of the outermost one lifts that.
Status PtBase::NoteFailure(Status failure) {
    if (failure.Ok() || m_levels.empty()) return failure;
    m_levels.back().failure |= failure;
    if (failure == Status::Storage) m_doomed = true;
    return failure;
}

Status PtBase::Enter(Join join) {
    if (const Status blocked = Blocked(); !blocked.Ok()) return blocked;
    const bool opens = m_levels.empty();
    Status begun = join == Join::Deferred ? Status() : BeginTransaction();
    // The number is that of the levels open before this one: with one open, the name is level1.
    // Leave and AbortLevel pop their level first and so arrive at the same name.
    if (begun.Ok() && !opens && join == Join::Savepoint)
        begun = m_sql.Run("SAVEPOINT level" + std::to_string(m_levels.size()));
    if (!begun.Ok()) return NoteFailure(begun);
    // The outermost unit is entered as a plain level whatever was asked for, since the transaction
    // itself does the work of a savepoint there.
    OpenLevel(opens ? Join::Level : join, Status::Done);
    return Status::Done;
}

void PtBase::OpenLevel(Join join, Status begun) {
    Level level;
    level.join = join;
    level.begun = begun;
    level.firstId = m_nextId;
    // Locked, waived and new records may hold changes that are not in the file. Undo could not
    // read those back, so they are copied now.
    for (PtObject* record : m_locked) RememberUnsaved(level, *record);
    for (const auto& [record, count] : m_waived) RememberUnsaved(level, *record);
    for (PtObject* record = m_firstNew; record; record = record->m_newBehind) RememberUnsaved(level, *record);
    m_levels.push_back(std::move(level));
}

Status PtBase::Leave() {
    if (m_levels.empty()) return Status::Failed;
    if (const Status blocked = Blocked(); !blocked.Ok()) {
        (void)AbortLevel();
        // Only once the outermost level is gone may the failed read be answered; before that, the
        // outer units have to meet it as well.
        if (m_levels.empty()) (void)AnswerFailedReadOf(*this);
        return blocked;
    }
    if (m_levels.size() == 1) {
        // The failure is noted first because AbortLevel returns what the level has recorded.
        if (const Status ended = EndTransaction(); !ended.Ok()) {
            (void)NoteFailure(ended);
            return AbortLevel();
        }
        for (PtObject* record : m_levels.back().touched) record->m_touched = false;
        m_levels.pop_back();
        return Status::Done;
    }
    Level level = std::move(m_levels.back());
    m_levels.pop_back();
    if (level.join == Join::Savepoint) {
        if (const Status released = m_sql.Run("RELEASE level" + std::to_string(m_levels.size()));
            !released.Ok())
            return NoteFailure(released);
    }
    Level& outer = m_levels.back();
    outer.wrote |= level.wrote;
    // Swapped so that the smaller set is merged into the larger one. For firstStored, merge keeps
    // the outer entry where both have one, which is the older state. The level's unsaved copies
    // are dropped, as the outer level has its own from its beginning.
    if (outer.touched.size() < level.touched.size()) outer.touched.swap(level.touched);
    outer.touched.merge(level.touched);
    outer.firstStored.merge(level.firstStored);
    return Status::Done;
}

Status PtBase::AbortLevel() {
    if (m_levels.empty()) return Status::Failed;
    Level level = std::move(m_levels.back());
    m_levels.pop_back();
    const Status failure = level.failure.Ok() ? Status(Status::Failed) : level.failure;
    const bool outermost = m_levels.empty();
    if (outermost) {
        Rollback();
        m_doomed = false;
    } else if (level.join == Join::Savepoint) {
        // ROLLBACK TO undoes the changes but leaves the savepoint open, so it has to be released,
        // too. If either fails, part of the level may still be in the transaction, and the whole
        // unit must go.
        const std::string name = "level" + std::to_string(m_levels.size());
        if (!m_doomed && m_sql.InTransaction() &&
            !(m_sql.Run("ROLLBACK TO " + name).Ok() && m_sql.Run("RELEASE " + name).Ok()))
            m_doomed = true;
    } else if (level.wrote) {
        // A joined level has no savepoint to go back to; its rows can only be taken back together
        // with the transaction.
        m_doomed = true;
    }
    if (!outermost) {
        // What stays touched is given back once more when the outer level is aborted.
        Level& outer = m_levels.back();
        outer.touched.insert(level.touched.begin(), level.touched.end());
        outer.wrote |= m_doomed && level.wrote; // it is still in the file
        if (level.join != Join::Savepoint) outer.failure |= failure;
    }
    Undo(std::move(level));
    return failure;
}

void PtBase::Undo(Level level) {
    // Held before anything is reloaded, because reloading one record may release the last
    // reference to another whose bare pointer is still to come.
    std::vector<Ref<PtObject>> touched;
    for (PtObject* record : level.touched) touched.push_back(Ref<PtObject>::Hold(record));
    level.touched.clear();
    if (m_levels.empty()) {
        for (const auto& record : touched) record->m_touched = false;
    }
    // First the state of the file, then the unsaved contents on top; the other way round, Reload
    // could overwrite them.
    for (const auto& record : touched) Reload(*record, level);
    for (Unsaved& copy : level.unsaved) GiveBack(copy);
    // What nobody holds came back, too.
    for (const auto& table : ClassInfo::Tables()) {
        // Rollback does not clear m_tablesWritten, only the next BeginTransaction does, so it
        // still tells here which tables were concerned.
        if (!level.wrote || !m_tablesWritten[table->number]) continue;
        MembersChanged(*table);
    }
}

UnitOfWork::UnitOfWork(PtBase& base, Join join)
    : m_base(base)
    , m_begun(base.Enter(join)) {
    // A level is opened even so, because Commit and the destructor will end one. It carries the
    // failure, which Blocked then gives to whatever is tried in this scope.
    if (!m_begun.Ok()) base.OpenLevel(Join::Level, m_begun);
}

UnitOfWork::~UnitOfWork() {
    // Ends the innermost level of the base, so units on one base have to end in the reverse order
    // of their beginning.
    if (m_open) (void)m_base.AbortLevel();
}

Status UnitOfWork::Commit() {
    if (!m_open) return Status::Failed;
    // Cleared before Leave, which takes the level off the stack even when it fails; the destructor
    // would otherwise abort the next outer one.
    m_open = false;
    return m_base.Leave();
}

} // namespace zerna
