// One open database: the manager's, the accounting firm's or a client's. It keeps one object for each record
// in memory, runs the units of work, and notices what other processes write.
#pragma once

#include "objectdb/loadedrecords.h"
#include "objectdb/ptobject.h"
#include "objectdb/sql.h"
#include "objectdb/storedclass.h"
#include "utilbox/path.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

inline namespace zerna {

class ReadCopy;
class TransKontext;

// A `Savepoint` stands for itself: its abort undoes only what it did, and the outer unit goes on. A
// `Deferred` unit keeps others from writing only from its first change on.
enum class Join { Level, Savepoint, Deferred };

class PLATFORM_API PtBase {
public:
    // Opens or creates the file; the same file twice is the same object. A new file gets the number, which
    // tells its records from those of others; 0 takes a free one. `MadeBefore` refuses one that is missing or
    // has lost its content, and tells the user: it must not come back empty.
    static constexpr std::int16_t MadeBefore = -1;
    static Status Open(const Path& file, Ref<PtBase>& out, std::int16_t number = 0);

    ~PtBase();
    PtBase(const PtBase&) = delete;
    PtBase& operator=(const PtBase&) = delete;

    // Opens a unit of work, or joins the open one whatever the context is.
    Status BeginUnit(TransKontext* kontext = nullptr);
    // Only the opener's call writes.
    Status CommitUnit();
    // Ends this level and answers the first failure in it, Failed when there was none. A level that wrote
    // something dooms the whole.
    Status AbortUnit();
    bool InUnit() const { return !m_levels.empty(); }

    // Shows what other processes wrote since the last lock, unit or refresh.
    Status RefreshLoaded();
    // Counts up with every change to records of the class, also by aborts and other processes.
    template<class T> std::uint64_t Changes() const { return ChangesOf(*ClassOf<T>().table); }
    // The same for records of all classes: what is computed from several looks here first.
    std::uint64_t Changes() const { return m_allChanges; }
    // Counts up only when records of the class come or go: what keeps a list of them looks here.
    template<class T> std::uint64_t MemberChanges() const {
        return m_memberChanges[ClassOf<T>().table->number];
    }
    // Deletes every record of a year's or unit's partition with what it owns, save for those that stay until
    // the client's data are deleted.
    Status DeletePartition(std::uint32_t topf);
    // Only those that are deleted with this.
    Status DeletePartition(std::uint32_t topf, Deleted with);
    // Adds the records that name another one by its number, as the file holds them; of those that belong to
    // it, one for each field that says so.
    Status FindUses(const NumberQuestion& question, std::vector<NumberUse>& out);
    // Lets go of the number of a record that is deleted: what belongs to it is deleted, too, lines that show
    // it go, and presets are 0 again. What rests on it stays, and so do lists with tables of their own, which
    // are for who keeps them.
    Status ReleaseNumber(const NumberQuestion& question);
    // Reads all of the file; Storage, with a message, where something in it contradicts the rest.
    Status CheckFile();
    // The same, but makes indexes anew where they alone are wrong: their tables have all that they need. For
    // who has read nothing yet.
    Status MendFile();
    // Nothing can be changed: the file, or its folder, is protected.
    bool IsReadOnly() const { return m_copy != nullptr; }
    // This login holds a `ProjectWrite` lock here.
    bool IsExclusive() const;

    // The first read that failed since somebody answered for it, see FailedRead; after the answer all
    // databases are read anew. No unit of work begins or is committed before.
    static Status AnswerFailedRead();

    // All records in memory.
    std::vector<Ref<PtObject>> Loaded() const;
    // Another login has locked the record to change it, or somebody in this process did and has not stored
    // it.
    bool IsEdited(PtObjectId record) const;

    // Of the file, and above its 16 bits that of its folder: installations number their files alike.
    std::int32_t Number() const { return m_number; }
    static bool IsNumberOpen(std::int32_t number) { return ByNumber(number) != nullptr; }
    const Path& File() const { return m_file; }
    // The number of the client whose data it holds, 0 for none: users may have rights for him alone.
    std::uint32_t Mandant() const { return m_mandant; }
    void SetMandant(std::uint32_t nummer) { m_mandant = nummer; }

    // Called by Ref only.
    void Remember() { ++m_uses; }
    void Forget();

private:
    friend class PtObject;
    friend PLATFORM_API void CopyFields(const PtObject& from, PtObject& to);
    friend class PtReference;
    friend class StoredList;
    friend class ReferenceList;
    friend class ValueList;
    friend class ClassInfo;
    friend class RecordCursor;
    friend class QueryText;
    friend class UnitOfWork;
    friend class JointUnitOfWork;

    // What a record held that was locked or not stored yet when a level began.
    struct Parts {
        std::vector<PtReference> references;
        std::vector<std::unique_ptr<StoredList>> lists;
    };
    struct Unsaved {
        Ref<PtObject> record;
        bool changed = false;
        std::string fields;
        Parts parts;
    };
    struct Level {
        Join join = Join::Level;
        Status begun;
        bool wrote = false;
        Status failure;
        std::vector<Unsaved> unsaved;
        std::unordered_set<PtObject*> touched;
        // What records held when they were stored for the first time, should that be taken back.
        std::unordered_map<PtObject*, Parts> firstStored;
        std::int32_t firstId = 0; // of the records made since
    };
    // A record whose writing is under way.
    struct Written {
        Ref<PtObject> record;
        std::string image;
        bool changed;
    };

    PtBase();

    // Opening
    Status OpenFile(const Path& file, std::int16_t number);
    Status RequireContent();
    Status Lost(const char* how) const;
    Status Prepare(std::int16_t number);
    Status CreateSchema(std::int16_t number);
    Status DropDerived();
    Status AddMissingColumns();
    bool OnlyIndexesDiffer();
    Status MakeIndexesAnew();

    // Numbers
    Status RecordsWith(const TableInfo& table, const std::string& condition, const NumberQuestion& question,
                       std::vector<PtObjectId>& out);
    Status SetFree(PtObject& record, const Column& column, const std::string& elements,
                   const NumberQuestion& question);

    // Transactions and levels
    Status BeginTransaction();
    Status WriteVersions();
    // For a unit whose commit must not fail any more: what it wrote reaches the file.
    Status PrepareCommit();
    Status EndTransaction();
    void Rollback();
    void EndWriting();
    Status Enter(Join join);
    void OpenLevel(Join join, Status begun);
    Status Leave();
    Status AbortLevel();
    void Undo(Level level);
    Status Blocked();
    Status NoteFailure(Status failure);

    // Writing
    Status Store(PtObject& record);
    template<class F> Status Transact(bool severalSteps, F write);
    Status Write(PtObject& record);
    Status WriteRow(PtObject& record, bool isNew);
    void MarkWritten();
    void ForgetWritten();
    Status Delete(PtObject& record);
    void RowDeleted(const TableInfo& table, std::int32_t id);
    void MarkDeleted(PtObject& record);

    // Unsaved changes
    static bool HasChangedLists(PtObject& record);
    static bool HasParts(PtObject& record);
    static bool IsUnsaved(PtObject& record);
    void DropUnsaved(PtObject& record);
    void RememberUnsaved(Level& level, PtObject& record);
    static Unsaved CopyUnsaved(PtObject& record);
    static Parts CopyParts(PtObject& record);
    static void GiveBackParts(PtObject& record, Parts& parts);
    void GiveBack(Unsaved& copy);
    void Reload(PtObject& record, Level& level);
    void BecomeNew(PtObject& record, Level& level);
    void CopyFields(PtObject& from, PtObject& to);
    Ref<PtObject> CopyOf(PtObject& record);
    void Touch(PtObject& record);
    void Changed(PtObject& record);
    void Changed(const TableInfo& table) {
        ++m_changes[table.number];
        ++m_allChanges;
    }
    void MembersChanged(const TableInfo& table) {
        Changed(table);
        ++m_deletions[table.number];
        ++m_memberChanges[table.number];
    }

    // Locks and other processes
    Status Refresh(PtObject& record);
    Status Lock(PtObject& record, LockMode mode);
    Status UnLock(PtObject& record, LockMode mode);
    Status LockToEdit(PtObject& record);
    Status UnLockToEdit(PtObject& record);
    bool IsHeld(PtObject& record) const { return record.m_locks || m_waived.contains(&record); }
    Status NoticeForeignWrites();
    Status RereadLoaded(const std::vector<bool>& tables);
    void ForgetRead();

    // Loading. The columns of a row are those of RowColumns.
    PtObject* FindLoaded(std::int32_t id) const { return m_records.Find(id); }
    Status Load(std::int32_t id, const ClassInfo* expected, Ref<PtObject>& out);
    SqlStatement RowOf(std::int32_t id, const TableInfo& table);
    // Null for a row that none of our programs has written.
    Ref<PtObject> Materialise(const SqlStatement& row, const TableInfo& table);
    void ReadRow(PtObject& record, const SqlStatement& row);
    void MergeRow(PtObject& record, const SqlStatement& row);
    static std::string RowColumns(const TableInfo& table);
    static int RowWidth(const TableInfo& table);
    static void SetKey(PtObject& record, const std::string& name, const SqlValue& value);
    void ChainNew(PtObject& record);
    void UnchainNew(PtObject& record);
    void Unload(PtObject& record);

    std::uint64_t ChangesOf(const TableInfo& table) const { return m_changes[table.number]; }
    static const TableInfo* FindTable(std::string_view name);
    static PtBase* ByNumber(std::int32_t number);
    std::int32_t FolderNumber() const;

    Path m_file;
    std::int32_t m_number = 0;
    std::uint32_t m_mandant = 0;
    std::uint32_t m_uses = 1;
    std::unique_ptr<ReadCopy> m_copy; // what is open in place of a file that can only be read
    SqlConnection m_sql;
    std::unique_ptr<LockFile> m_locks;

    LoadedRecords m_records;
    PtObject* m_firstNew = nullptr;
    std::unordered_set<PtObject*> m_locked;
    std::unordered_map<PtObject*, std::uint32_t>
        m_waived; // locks that are only counted, under the project's own
    bool m_loading = false;

    std::vector<Level> m_levels;
    bool m_doomed = false;
    bool m_begun = false; // a transaction
    bool m_prepared = false;
    std::vector<Written> m_written;

    std::int32_t m_nextId = 1;
    std::uint32_t m_lastVersion = 0;
    std::vector<std::uint64_t> m_changes; // by table, in this process
    std::uint64_t m_allChanges = 0;
    std::vector<std::uint64_t> m_deletions;     // by table, and whatever others did to it
    std::vector<std::uint64_t> m_memberChanges; // the same with new records
    std::vector<std::int64_t> m_tableVersions;  // by table, as the file counts
    std::vector<bool> m_tablesWritten;          // since the transaction began
    std::int64_t m_dataVersion = -1;
};

// Leaving the scope without Commit aborts. A unit that could not begin writes nothing: Store, Delete and
// Commit in its scope answer why.
class PLATFORM_API UnitOfWork {
public:
    explicit UnitOfWork(PtBase& base, Join join = Join::Level);
    ~UnitOfWork();
    UnitOfWork(const UnitOfWork&) = delete;
    UnitOfWork& operator=(const UnitOfWork&) = delete;

    Status Begun() const { return m_begun; }
    Status Commit();

private:
    PtBase& m_base;
    Status m_begun;
    bool m_open = true;
};

} // namespace zerna
