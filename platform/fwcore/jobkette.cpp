/*
 * Keeps chains of jobs as stored records: a Jobkette for a project and name, which owns its
 * JobkettenAuftrag entries. TJobkette finds or makes the record when constructed and works on it
 * from then on. Get copies an entry into a new TAuswertProp; Insert copies a job into a new entry
 * and stores the chain. TAuswertVerw makes such jobs and proposes their position, and JK_Auftraege
 * deletes a project's chains.
 */
#include "fwcore/jobkette.h"

#include "fwcore/tmandant.h"

inline namespace zerna {

// A job as its chain keeps it.
struct JobkettenAuftrag : PtObject {
    using PtObject::PtObject;

    std::int32_t m_nArt = 0;
    PtString m_strName;
    PtOnDemand<PtObject> m_odBericht;

    template<class V> static void Fields(V& v) {
        v.Field("m_nArt", &JobkettenAuftrag::m_nArt);
        v.Field("m_strName", &JobkettenAuftrag::m_strName);
        v.Field("m_odBericht", &JobkettenAuftrag::m_odBericht);
    }
};

struct Jobkette : PtObject {
    using PtObject::PtObject;

    std::int32_t m_nProjekt = 0;
    PtString m_strName;
    PtOwnedSet<JobkettenAuftrag> m_setAuftraege{*this};

    template<class V> static void Fields(V& v) {
        v.Field("m_nProjekt", &Jobkette::m_nProjekt);
        v.Field("m_strName", &Jobkette::m_strName);
        v.Owns("m_setAuftraege", &Jobkette::m_setAuftraege);
        // Project and name are unique together, so the constructor's search has at most one chain
        // to find.
        v.Index("JobketteIndex", Unique::Yes, &Jobkette::m_nProjekt, &Jobkette::m_strName);
    }
};

namespace {

const StoredClass<JobkettenAuftrag> jobkettenAuftrag("JobkettenAuftrag");
const StoredClass<Jobkette> jobkette("Jobkette");

Status FindKetten(TMandant& mandant, std::int32_t projekt, PtOnDemandSet<Jobkette>& out) {
    return PtQuery<Jobkette>()
        .Set(&Jobkette::m_nProjekt, projekt)
        .SortBy(&Jobkette::m_strName)
        .Run(mandant.GetBase(), out);
}

// Failures other than Gone answer false, so a report that merely could not be read does not cost
// the chain its job.
bool IsGone(const JobkettenAuftrag& auftrag) {
    Ref<PtObject> bericht;
    return auftrag.m_odBericht.Get(bericht.Out()).IsGone();
}

} // namespace

std::vector<PtString> TJobkette::EnumJobketten(TMandant& mandant, std::int32_t projekt) {
    PtOnDemandSet<Jobkette> ketten;
    (void)FindKetten(mandant, projekt, ketten);
    std::vector<PtString> names;
    for (const Ref<Jobkette>& kette : ketten) names.push_back(kette->m_strName);
    return names;
}

TJobkette::TJobkette(TMandant& mandant, const PtString& name, std::int32_t projekt) {
    PtAllSet<Jobkette> ketten(mandant.GetBase());
    // The search values follow the order of the index's fields, project before name.
    if (ketten.SortByIndex("JobketteIndex").Ok()) (void)ketten.Search(m_record.Out(), projekt, name);
    // A new chain is only filled in here; Insert stores it along with its first job.
    if (!m_record) {
        m_record = MakeRef<Jobkette>(mandant.GetBase());
        m_record->m_nProjekt = projekt;
        m_record->m_strName = name;
        return;
    }
    auto& auftraege = m_record->m_setAuftraege;
    // Counting down keeps a removal from shifting entries not yet looked at: when index 1 of three
    // goes, index 2 moves into its place, but that one was already checked.
    for (std::int32_t i = auftraege.Count(); i > 0; --i) {
        Ref<JobkettenAuftrag> auftrag;
        if (auftraege.Get(auftrag.Out(), i - 1).Ok() && IsGone(*auftrag)) auftraege.RemoveAt(i - 1);
    }
    (void)m_record->Store();
}

TJobkette::~TJobkette() = default;

std::int32_t TJobkette::GetNum() const {
    return m_record->m_setAuftraege.Count();
}

Status TJobkette::Get(TAuswertProp*& job, std::int32_t position) const {
    job = nullptr;
    Ref<JobkettenAuftrag> auftrag;
    // The set counts from 0. Where it has no such entry, job stays null.
    if (const Status found = m_record->m_setAuftraege.Get(auftrag.Out(), position - 1); !found.Ok())
        return found;
    auto found = MakeRef<TAuswertProp>();
    found->jobArt = auftrag->m_nArt;
    found->name = auftrag->m_strName;
    found->typ.bericht = auftrag->m_odBericht;
    // The caller takes over the reference that Release gives up.
    job = found.Release();
    return Status::Done;
}

Status TJobkette::Insert(const TAuswertProp& job, std::int32_t position) {
    // With two jobs, positions 1 to 3 are accepted; 3 becomes index 2, behind the last job.
    if (position < 1 || position > GetNum() + 1) return Status::EndOfSet;
    const auto auftrag = MakeRef<JobkettenAuftrag>(m_record->Base());
    auftrag->m_nArt = job.jobArt;
    auftrag->m_strName = job.name;
    auftrag->m_odBericht.SetReference(job.typ.bericht);
    m_record->m_setAuftraege.InsertBefore(position - 1, *auftrag);
    return m_record->Store();
}

Status TAuswertVerw::Create(TMandant*, std::int32_t, std::uint16_t, TAuswertType* typ, std::int32_t art,
                            const PtString& name, TAuswertProp*& out) {
    auto job = MakeRef<TAuswertProp>();
    job->jobArt = art;
    job->name = name;
    if (typ) job->typ = *typ;
    out = job.Release();
    return Status::Done;
}

Status TAuswertVerw::CanInsert(TJobkette* kette, const TAuswertProp*, std::int32_t& position) {
    // The end of the chain, which is the highest position that Insert accepts.
    position = kette->GetNum() + 1;
    return Status::Done;
}

Status JK_Auftraege::DeleteAuftraege(TMandant& mandant, std::int32_t projekt) {
    PtOnDemandSet<Jobkette> ketten;
    if (const Status found = FindKetten(mandant, projekt, ketten); !found.Ok()) return found;
    if (ketten.IsEmpty()) return Status::Gone;
    UnitOfWork unit(mandant.GetBase());
    for (const Ref<Jobkette>& kette : ketten) {
        // The first failure returns before Commit, which is reached only when each chain was
        // deleted.
        if (const Status deleted = kette->Delete(); !deleted.Ok()) return deleted;
    }
    return unit.Commit();
}

} // namespace zerna
