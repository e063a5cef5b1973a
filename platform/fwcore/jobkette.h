// Evaluations of a client that run one after another, in chains that users name.
#pragma once

#include "fwcore/auswertprop.h"

#include <vector>

inline namespace zerna {

struct Jobkette;

class PLATFORM_API TJobkette {
public:
    // The names of a client's chains, sorted.
    static std::vector<PtString> EnumJobketten(TMandant& mandant, std::int32_t projekt);

    // Opens a chain, or begins a new one. Jobs whose report was deleted leave it.
    TJobkette(TMandant& mandant, const PtString& name, std::int32_t projekt);
    ~TJobkette();
    TJobkette(const TJobkette&) = delete;
    TJobkette& operator=(const TJobkette&) = delete;

    std::int32_t GetNum() const;
    // Positions count from 1.
    Status Get(TAuswertProp*& job, std::int32_t position) const;
    Status Insert(const TAuswertProp& job, std::int32_t position);

private:
    Ref<Jobkette> m_record;
};

// A module's say in its jobs.
class PLATFORM_API TAuswertVerw : public TObject {
public:
    virtual Status Create(TMandant* mandant, std::int32_t, std::uint16_t projekt, TAuswertType* typ,
                          std::int32_t art, const PtString& name, TAuswertProp*& out);
    // Where a job goes; another answer than 0 when the chain may not take it.
    virtual Status CanInsert(TJobkette* kette, const TAuswertProp* job, std::int32_t& position);
};

class PLATFORM_API JK_Auftraege {
public:
    // Deletes the jobs of a client's project with their chains; Gone when there are none.
    static Status DeleteAuftraege(TMandant& mandant, std::int32_t projekt);
};

// Properties of a list in the host. The module that shows the list defines them.
class PLATFORM_API KostListeProp {
public:
    bool UseSelektion(std::int32_t) const;
};

} // namespace zerna
