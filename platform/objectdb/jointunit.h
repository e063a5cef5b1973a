// One unit of work over a client's database and one that others write, too: all of it is written or nothing,
// as far as two files allow. A unit of work around it should be a joint one as well.
//
//     JointUnitOfWork unit(client, firm, First::Shared);
//
// The shared database is begun with the first change there, so nobody waits for who changes nothing. What can
// be refused is refused before either is committed. Only a process that ends between the two commits leaves
// one without the other: `First` names that one, whose changes must do no harm alone.
#pragma once

#include "objectdb/ptbase.h"

#include <optional>

inline namespace zerna {

enum class First { Own, Shared };

class PLATFORM_API JointUnitOfWork {
public:
    // Both may be the same.
    JointUnitOfWork(PtBase& own, PtBase& shared, First first)
        : m_ownBase(own)
        , m_sharedBase(shared)
        , m_first(first)
        , m_own(std::in_place, own)
        , m_shared(std::in_place, shared, Join::Deferred) {}

    Status Begun() const { return m_own ? m_own->Begun() : Status(Status::Failed); }
    // After a failure nothing is left but, where only the second commit failed, what the first one wrote.
    Status Commit();

private:
    Status Prepare();

    PtBase& m_ownBase;
    PtBase& m_sharedBase;
    First m_first;
    std::optional<UnitOfWork> m_own;
    std::optional<UnitOfWork> m_shared; // ends before it
};

} // namespace zerna
