// A stored record. A class of records is a plain struct over PtObject that names its members once (see
// storedclass.h); the record itself knows how to store, delete, refresh and lock.
#pragma once

#include "objectdb/columntype.h"
#include "objectdb/lockfile.h"
#include "objectdb/ptobjectid.h"
#include "utilbox/export.h"
#include "utilbox/ref.h"
#include "utilbox/status.h"

#include <cstdint>
#include <string>
#include <typeinfo>
#include <vector>

inline namespace zerna {

class ClassInfo;
class PtBase;

class PLATFORM_API PtObject {
public:
    // A new record with default fields, which leaves no trace unless it is stored.
    explicit PtObject(PtBase& base);
    virtual ~PtObject();
    PtObject(const PtObject&) = delete;
    PtObject& operator=(const PtObject&) = delete;

    // Writes what changed since the record was read or stored, with its lists and the children that it owns.
    Status Store();
    // Takes along what the record owns. The object stays usable until nobody holds it any more.
    Status Delete();
    // Takes back unsaved changes and shows what other processes wrote. A record that is new, locked by this
    // login or stored in the open unit of work keeps its fields.
    Status Refresh();

    Status Lock(LockMode mode);
    Status UnLock(LockMode mode);
    // This login holds a lock of the record.
    bool IsLocked() const { return m_locks > 0; }
    // A `Write` lock that is only counted, and never refused, while this login writes the whole project.
    Status LockToEdit();
    Status UnLockToEdit();
    bool IsLockedToEdit() const;
    // The locks of every login, for the log.
    std::vector<LockInfo> Locks() const;

    PtBase& Base() const { return *m_base; }
    const ClassInfo& Class() const;
    // 0 before the record is stored.
    PtObjectId Id() const;
    bool IsStored() const { return m_state == State::Stored; }
    bool IsNew() const { return m_state == State::New; }
    // It holds what was not stored yet.
    bool IsUnsaved() const;
    // The record that it is stored with as a part of it; null for one that stands by itself.
    Ref<PtObject> Owner() const;
    // Counts a change that others are to see before it is stored.
    void CountChange();
    // Fills a record of the same class with the fields that the file has of this one, which must be stored.
    void CopyStoredFields(PtObject& to) const;
    // Another number after every change of the record, and never an earlier one.
    std::uint32_t Version() const { return m_version; }

    // The record with this identity, in whichever open database.
    template<class T> static Status Find(PtObjectId id, T*& out);

    // Called by Ref only.
    void Remember() { ++m_uses; }
    void Forget();

private:
    friend class PtBase;
    friend class LoadedRecords;
    friend class StoredList;
    friend class QueryText;
    friend class ReferenceList;
    friend class ClassInfo;
    friend PLATFORM_API void CopyFields(const PtObject& from, PtObject& to);

    enum class State : std::uint8_t { New, Stored, Deleted };

    PtBase* m_base;
    mutable const ClassInfo* m_class = nullptr;
    std::int32_t m_id = 0;
    std::int32_t m_owner = 0; // of an owned child, with its place in the owner's list
    double m_position = 0;
    std::uint32_t m_uses = 1;
    std::uint32_t m_version = 0;
    std::int64_t m_rowVersion = 0; // the row's own count of changes
    std::uint32_t m_locks = 0;
    State m_state = State::New;
    bool m_touched = false;          // by an open unit of work
    bool m_writing = false;          // a Store of it is under way
    bool m_moving = false;           // was put into an owner's list that is not stored yet
    std::string m_image;             // the fields as the database holds them
    PtObject* m_newBefore = nullptr; // chain of the records that are not stored yet
    PtObject* m_newBehind = nullptr;
    PtObject* m_nextLoaded = nullptr; // in its chain of LoadedRecords
};

// A reference to a record, which need not be loaded, nor stored yet.
class PLATFORM_API PtReference {
public:
    PtReference() = default;
    explicit PtReference(const PtObject* record);
    explicit PtReference(PtObjectId id)
        : m_id(id) {}

    bool IsSet() const { return m_new || m_id.id != 0; }
    void Clear() { *this = PtReference(); }
    // 0 for a record that is not stored yet.
    PtObjectId Id() const;
    // NotFound without reference, Gone when the record does not exist any more.
    Status Load(Ref<PtObject>& out, const ClassInfo* expected = nullptr) const;
    // The record while it is not stored.
    const Ref<PtObject>& New() const {
        (void)Id();
        return m_new;
    }

    bool operator==(const PtReference& other) const { return Id() == other.Id() && m_new == other.m_new; }
    bool operator<(const PtReference& other) const { return Id() < other.Id(); }

private:
    mutable Ref<PtObject> m_new;
    mutable PtObjectId m_id;
};

// The object as T, null when it is none.
template<class T> T* RecordAs(PtObject* record) {
    if (!record || typeid(*record) == typeid(T)) return static_cast<T*>(record);
    return dynamic_cast<T*>(record);
}

// Hands a loaded record out as T; one of another class counts as gone.
template<class T> Status HandOut(Status found, Ref<PtObject>& record, T*& out) {
    out = nullptr;
    if (!found.Ok()) return found;
    out = RecordAs<T>(record.Get());
    if (!out) return Status::Gone;
    record.Release();
    return Status::Done;
}

// Every field, with what the record owns as new records, also from another database. `to` keeps its identity,
// the members of its unique indexes and its stamps.
PLATFORM_API void CopyFields(const PtObject& from, PtObject& to);

template<class T> class PtOnDemand : public PtReference {
public:
    using PtReference::PtReference;

    Status Get(T*& out) const {
        Ref<PtObject> record;
        const Status found = Load(record);
        return HandOut(found, record, out);
    }
    void SetReference(const T* record) { static_cast<PtReference&>(*this) = PtReference(record); }
    void SetReference(const PtReference& other) { static_cast<PtReference&>(*this) = other; }
    // Deletes the record with what it owns; Gone when there is none.
    Status Delete() {
        Ref<PtObject> record;
        if (!Load(record).Ok()) return Status::Gone;
        return record->Delete();
    }
};

template<class T> Status PtObject::Find(PtObjectId id, T*& out) {
    Ref<PtObject> record;
    Status found = PtReference(id).Load(record);
    if (found.IsEnd()) found = Status::Gone;
    return HandOut(found, record, out);
}

template<class T> struct ColumnType<PtOnDemand<T>> {
    static constexpr const char* Sql = "INTEGER";
    static void Write(auto&& to, const PtReference& reference) { to.PutReference(reference.Id()); }
    static void Read(const auto& from, PtOnDemand<T>& reference) {
        reference.SetReference(PtReference(from.Reference()));
    }
};

} // namespace zerna
