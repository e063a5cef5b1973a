// What most business objects are: a view of one stored record, which is locked, changed in memory and saved,
// in this order: the first lock takes back what was set without.
#pragma once

#include "project/change.h"

inline namespace zerna {

// R is the record.
template<class R> class TDatensatz : public TObject {
public:
    explicit TDatensatz(R& record)
        : TDatensatz(&record) {}

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    R* GetDBObj() const { return m_record.Get(); }

    // Failed without lock, as deleting.
    Status SaveDBObj(TransKontext* = nullptr) { return SaveRecord(m_record.Get()); }
    virtual Status DeleteDBObj(TransKontext* = nullptr) { return DeleteRecord(m_record.Get()); }

protected:
    // Null for a class that can do without.
    explicit TDatensatz(R* record)
        : m_record(Ref<R>::Hold(record)) {}

    Ref<R> m_record;
};

} // namespace zerna
