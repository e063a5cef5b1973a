// The base of every business object, and how such an object locks and saves the record behind it.
#pragma once

#include "objectdb/ptbase.h"
#include "utilbox/export.h"
#include "utilbox/ref.h"
#include "utilbox/status.h"

#include <cstdint>

inline namespace zerna {

// What an object is asked for. `typ` is the program that answers, as 18 for cost accounting, and `id` tells
// which of its objects is wanted. `art` is 0.
struct TInterface {
    std::int32_t typ = 0;
    std::int32_t art = 0;
    std::int32_t id = 0;

    bool operator==(const TInterface&) const = default;
};

class PLATFORM_API TObject {
public:
    TObject() = default;
    virtual ~TObject() = default;
    TObject(const TObject&) = delete;
    TObject& operator=(const TObject&) = delete;

    // Called by Ref only.
    void Remember() { ++m_uses; }
    void Forget() {
        if (--m_uses == 0) delete this;
    }

    // A class over a record answers LockOnce and UnLockOnce, a container ProjectLocked.
    virtual Status LockObject() { return Status::Done; }
    virtual Status UnLockObject() { return Status::Done; }

    // An object answers its own key with itself. Whatever `out` gets is handed out: Ref::OutObject takes it.
    virtual Status GetInterface(const TInterface& key, TObject*& out);
    virtual TInterface GetInterfaceId() const { return {}; }

    // Locks a record for editing: counted, and never refused while this login writes the whole project.
    static Status Lock(PtObject* record);
    static Status UnLock(PtObject* record);
    // The condition for saving, never for locking.
    static bool IsLocked(const PtObject* record) { return record && record->IsLockedToEdit(); }

    // As Lock and UnLock, but a record that this login holds already is refused.
    static Status LockOnce(PtObject* record);
    static Status UnLockOnce(PtObject* record) { return UnLock(record); }
    // Locks nothing: a success while this login writes the whole project; for models, some client's.
    static Status ProjectLocked(const PtBase& base);

    // The object's part in a unit of work; code of ours takes UnitOfWork.
    Status BeginUnit(PtBase* base, TransKontext* kontext = nullptr);
    Status CommitUnit();
    Status AbortUnit();
    static Status Store(PtObject* record) { return record ? record->Store() : Status(Status::Failed); }
    static Status Delete(PtObject* record) { return record ? record->Delete() : Status(Status::Failed); }
    bool InUnit() const { return m_unit != nullptr; }
    // The object's open unit, null when none.
    TransKontext* Kontext() const { return m_kontext; }

private:
    Status EndUnit(Status (PtBase::*end)());

    std::uint32_t m_uses = 1;
    std::int32_t m_unitDepth = 0;
    PtBase* m_unit = nullptr;
    TransKontext* m_kontext = nullptr;
};

// Holds a record locked for its scope: locks where this login does not hold it yet, gives back only what it
// took.
class PLATFORM_API RecordLock {
public:
    explicit RecordLock(PtObject* record);
    ~RecordLock();
    RecordLock(const RecordLock&) = delete;
    RecordLock& operator=(const RecordLock&) = delete;

    Status Result() const { return m_result; }

private:
    Ref<PtObject> m_taken;
    Status m_result;
};

} // namespace zerna
