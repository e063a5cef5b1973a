/*
 * Ties the record of an open client to its own database and the firm's, and makes its projects
 * when they are first asked for. FindProject keeps one project of each kind, which all callers
 * share until EndProjects. MakeProject builds the financial accounting directly and any other kind
 * through the manager, from the client's project row. Projects point back to the client without
 * holding it, so they have to end before it does.
 */
#include "fwcore/tmandant.h"

#include "fwcore/berichtsablage.h"
#include "fwcore/fibuproject.h"
#include "fwcore/qzmanager.h"
#include "objectdb/ptquery.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

TMandant::TMandant(Ref<Mandant> record, Ref<PtBase> base, Ref<PtBase> kanzlei)
    : m_record(std::move(record))
    , m_base(std::move(base))
    , m_kanzlei(std::move(kanzlei)) {
    // Record and database are used here already, so neither may be null.
    m_base->SetMandant(m_record->m_ulNummer);
}

// Runs before the members are destroyed, so Deinit still finds the record and the databases.
TMandant::~TMandant() {
    EndProjects();
}

Status TMandant::RefreshLoaded() const {
    Status read;
    // A failure doesn't stop the round: the remaining databases are still refreshed.
    for (PtBase* const base : {&m_record->Base(), m_kanzlei.Get(), m_base.Get()})
        read |= base->RefreshLoaded();
    return read;
}

void TMandant::EndProjects() {
    // Every project is told before the first one is released. The map is empty afterwards, so the
    // destructor's call does nothing after an earlier one.
    for (const auto& [art, project] : m_projects) (void)project->Deinit();
    m_projects.clear();
}

Status TMandant::FindProject(std::int32_t art, TProject*& out) {
    auto known = m_projects.find(art);
    if (known == m_projects.end()) {
        Ref<TProject> project;
        // A failure is not kept, so the next request tries again.
        if (const Status made = MakeProject(art, project); !made.Ok()) return made;
        known = m_projects.emplace(art, std::move(project)).first;
    }
    out = known->second.Get();
    return Status::Done;
}

Status TMandant::MakeProject(std::int32_t art, Ref<TProject>& out) {
    // Comes before the look for a manager, because this kind needs none.
    if (art == TFibuProject::Art) return MakeFibuProject(out);
    const QZManager* manager = GetCurrentQZManager();
    if (!manager) return Status::Failed;
    PtOnDemandSet<MandantenProjekt> projekte;
    const auto kind = PtQuery<MandantenProjekt>().Set(&MandantenProjekt::m_wProjNr, art).First(1);
    if (const Status asked = kind.Run(*m_base, projekte); !asked.Ok()) return asked;
    Ref<MandantenProjekt> projekt;
    // No row means that the client has no such project; a query that failed has already returned
    // its own status.
    if (!projekte.Get(projekt.Out(), 0).Ok()) return Status::NotFound;

    PtOnDemandSet<MandantenProjektVj> jahre;
    const auto oldest = PtQuery<MandantenProjektVj>().SortBy(&MandantenProjektVj::m_Vj).First(1);
    if (const Status asked = projekt->m_setVj.Query(oldest, jahre); !asked.Ok()) return asked;
    MandantenProjektIndex index{projekt->m_wProjNr, {}};
    // Without any year the reference stays unset, and the project is made all the same.
    if (!jahre.IsEmpty()) index.m_odProjektVj.SetReference(jahre.At(0));
    return manager->MakeProject(*this, index, out);
}

// The financial accounting keeps its data itself.
Status TMandant::MakeFibuProject(Ref<TProject>& out) {
    if (!Rechnungswesen::Current().GetStammdaten(GetMandantNr())) return Status::NotFound;
    out = MakeRef<TFibuProject>(this);
    return Status::Done;
}

// A set of bits: 5 means circles 1 and 3. Without master data it is 0, which is no circle.
std::uint32_t TMandant::Kreise() const {
    const auto fibu = Rechnungswesen::Current().GetStammdaten(GetMandantNr());
    return fibu ? fibu->kreise : 0;
}

std::uint32_t TMandant::KostKreise() const {
    const auto fibu = Rechnungswesen::Current().GetStammdaten(GetMandantNr());
    return fibu ? fibu->kostKreise : 0;
}

void TMandant::StarteBerichteLoeschen(const PtString& art, PtDate von, PtDate bis) {
    Berichtsablage& ablage = Berichtsablage::Current();
    // Both ends count as whole months: from 15 March to 2 May includes a report of 31 May. One
    // without a date never matches.
    const auto isDavon = [&](const Bericht& bericht) {
        const PtDate monat = bericht.datum.Monat();
        return bericht.bereich == art && !monat.IsEmpty() && von.Monat() <= monat && monat <= bis.Monat();
    };
    for (const PtString& user : ablage.Benutzer()) {
        std::vector<Bericht> berichte;
        const Status listed = ablage.Berichte(user, GetMandantNr(), berichte);
        // An end is no failure here and gives no warning.
        if (!listed.Ok() && !listed.IsEnd())
            GetMessageQueue().Warn() << "Die abgelegten Berichte von " << user
                                     << " konnten nicht gelesen werden. Sie bleiben.";
        for (const Bericht& bericht : berichte)
            if (isDavon(bericht) && !ablage.Loeschen(bericht).Ok())
                GetMessageQueue().Warn()
                    << "Der abgelegte Bericht " << bericht.ordner << " konnte nicht gelöscht werden.";
    }
}

} // namespace zerna
