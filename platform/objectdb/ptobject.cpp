/*
 * Ties records to their base and resolves references between them. Storing, locking and loading
 * are passed on to PtBase, while a use count governs how long a record lives. A PtReference holds
 * a new record itself and changes to its number once it is stored.
 */
#include "objectdb/ptobject.h"

#include "objectdb/ptbase.h"

inline namespace zerna {

PtObject::PtObject(PtBase& base)
    : m_base(&base) {
    base.Remember();
    // A record made while the base is loading is already stored, so it must not join the new ones.
    if (!base.m_loading) base.ChainNew(*this);
}

PtObject::~PtObject() {
    m_base->Unload(*this);
    m_base->Forget();
}

Status PtObject::Store() {
    return m_base->Store(*this);
}
Status PtObject::Delete() {
    return m_base->Delete(*this);
}
Status PtObject::Refresh() {
    return m_base->Refresh(*this);
}
Status PtObject::Lock(LockMode mode) {
    return m_base->Lock(*this, mode);
}
Status PtObject::UnLock(LockMode mode) {
    return m_base->UnLock(*this, mode);
}
Status PtObject::LockToEdit() {
    return m_base->LockToEdit(*this);
}
Status PtObject::UnLockToEdit() {
    return m_base->UnLockToEdit(*this);
}
bool PtObject::IsLockedToEdit() const {
    return m_locks > 0 || m_base->IsExclusive();
}
std::vector<LockInfo> PtObject::Locks() const {
    return m_base->m_locks->Holders(m_id);
}

const ClassInfo& PtObject::Class() const {
    // Must not run in a constructor: typeid would give the class under construction, and m_class
    // would keep it.
    if (!m_class) m_class = &ClassInfo::Of(typeid(*this));
    return *m_class;
}

PtObjectId PtObject::Id() const {
    return m_id ? PtObjectId{m_id, m_base->Number()} : PtObjectId();
}

Ref<PtObject> PtObject::Owner() const {
    Ref<PtObject> owner;
    if (m_owner) (void)m_base->Load(m_owner, nullptr, owner);
    return owner;
}

void PtObject::Forget() {
    // The record may be deleted here, so nothing may touch it afterwards.
    if (--m_uses == 0) delete this;
}

PtReference::PtReference(const PtObject* record) {
    if (!record) return;
    if (record->IsNew())
        m_new = Ref<PtObject>::Hold(const_cast<PtObject*>(record));
    else
        m_id = record->Id();
}

PtObjectId PtReference::Id() const {
    if (!m_new) return m_id;
    // Once stored, the number is enough, and letting go of the record allows it to be unloaded.
    if (!m_new->IsNew()) {
        m_id = m_new->Id();
        m_new.Clear();
        return m_id;
    }
    return m_new->Id(); // while it is being written, it has a number already
}

Status PtReference::Load(Ref<PtObject>& out, const ClassInfo* expected) const {
    // A new record has no row to load, so the held object itself is handed out.
    if (New()) {
        out = m_new;
        return Status::Done;
    }
    const PtObjectId id = Id();
    if (id.id == 0) return Status::NotFound;
    PtBase* base = PtBase::ByNumber(id.base);
    return base ? base->Load(id.id, expected, out) : Status(Status::Gone);
}

void CopyFields(const PtObject& from, PtObject& to) {
    to.m_base->CopyFields(const_cast<PtObject&>(from), to);
}

} // namespace zerna
