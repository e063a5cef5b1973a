/*
 * Commits two units of work as one: asks both databases first whether they can, then commits in
 * the order that `First` chose and stops at the first failure.
 */
#include "objectdb/jointunit.h"

#include "objectdb/readfailure.h"

inline namespace zerna {

// Whether both can be committed.
Status JointUnitOfWork::Prepare() {
    Status ready = m_ownBase.Blocked();
    ready |= m_sharedBase.Blocked();
    if (!ready.Ok() || !m_sharedBase.m_begun) return ready;
    ready = m_sharedBase.PrepareCommit();
    return ready.Ok() ? m_ownBase.PrepareCommit() : ready;
}

Status JointUnitOfWork::Commit() {
    if (!m_own) return Status::Failed;
    Status result = Prepare();
    // With one database for both, the shared unit began second, so it lies inside the own one and
    // has to end first.
    const bool isSharedFirst = m_first == First::Shared || &m_ownBase == &m_sharedBase;
    for (std::optional<UnitOfWork>* const unit :
         {isSharedFirst ? &m_shared : &m_own, isSharedFirst ? &m_own : &m_shared})
        if (result.Ok()) result = (*unit)->Commit();
    // What was not committed is taken back at once.
    m_shared.reset();
    m_own.reset();
    if (!result.Ok() && !m_ownBase.InUnit()) (void)AnswerFailedReadOf(m_ownBase);
    return result;
}

} // namespace zerna
