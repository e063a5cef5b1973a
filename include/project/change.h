// How a business object changes, saves and deletes the record behind it. Each answers Failed where the record
// is missing or was not locked before, Locked where somebody else has it, and otherwise the first failure of
// the database.
#pragma once

#include "fwcore/tobject.h"
#include "ledgerstore/stempel.h"
#include "objectdb/ptlist.h"
#include "project/export.h"

#include <type_traits>
#include <vector>

inline namespace zerna {

// For setters that store at once: locks the record where this login does not hold it yet, lets `change` alter
// it, which may answer a status, and writes it as one unit of work.
template<class F> Status ChangeRecord(PtObject* record, F change) {
    if (!record) return Status::Failed;
    const RecordLock lock(record);
    if (!lock.Result().Ok()) return lock.Result();
    UnitOfWork unit(record->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    Status result;
    if constexpr (std::is_void_v<decltype(change())>)
        change();
    else
        result = change();
    if (result.Ok()) result = record->Store();
    return result.Ok() ? unit.Commit() : result;
}

// Locks a business object, lets `change` alter it and saves it. The lock is given back in any case.
template<class T, class F> Status EditObject(T& object, F change) {
    if (const Status locked = object.LockObject(); !locked.Ok()) return locked;
    struct Unlock {
        T& object;
        ~Unlock() { (void)object.UnLockObject(); }
    } const unlock{object};
    change();
    return object.SaveDBObj();
}

// For settings that are kept beside their record: a value that was set since it was read or saved stays, any
// other follows what the file holds now.
template<class T> void TakeOver(T& value, T& stored, const T& now) {
    if (value == stored) value = now;
    stored = now;
}

// Dates and signs a change.
ZERNA_API void Stamp(Stempel& stamp, const PtBase& base);

// For objects that are edited and then saved: the record must be locked. With a `stamp` the change is dated
// and signed.
ZERNA_API Status SaveRecord(PtObject* record, Stempel* stamp = nullptr);
ZERNA_API Status DeleteRecord(PtObject* record);

// Writes a list in place of the one that a record owns.
template<class E, class V, class F>
void SetzeElemente(PtObject& owner, PtOwnedSet<E>& stored, const std::vector<V>& neue, F schreibe) {
    for (std::size_t i = 0; i < neue.size(); ++i) {
        Ref<E> element;
        if (!stored.Get(element.Out(), static_cast<std::int32_t>(i)).Ok()) {
            element = MakeRef<E>(owner.Base());
            stored.Append(*element);
        }
        schreibe(*element, neue[i]);
    }
    while (stored.Count() > std::ssize(neue)) stored.RemoveAt(stored.Count() - 1);
}

} // namespace zerna
