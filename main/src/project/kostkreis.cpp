/*
 * Links a unit to its project and client: it picks the database for master data, passes project
 * switches on, names rows and cost centres, and tests whether the unit fits a compact project.
 * Without a project the answers are null, false, -1 or a failure instead of a crash. The account
 * ranges, the Skr51 object and the model record are fetched on first use and then kept in members.
 */
#include "project/kostkreis.h"

#include "costcentres/skr51kfz.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/tmandant.h"
#include "planning/planschluessel.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kontenbereiche.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

namespace {

// A null element gives an empty name, which lets both callers ignore the status of their lookup.
template<class T> PtString NameOf(const Ref<T>& element, bool kurz, std::int32_t sprache) {
    if (!element) return {};
    if (!kurz) return element->GetBezeichnung(sprache);
    PtString name;
    element->GetKurzBez(name, sprache);
    return name;
}

} // namespace

TKostKreis::TKostKreis(TKostProjectImp* project, KostKreis* record)
    : TBasisKostKreis(record)
    , m_project(project) {
    InitWJs();
}
TKostKreis::~TKostKreis() = default;

Status TKostKreis::Deinit() {
    // The unit lets go of its account ranges, years and plan keys first; the base class winds down
    // last.
    m_konten.Clear();
    m_jahre.clear();
    m_standJahre.reset();
    m_planschluessel.clear();
    return TBasisKostKreis::Deinit();
}

PtBase* TKostKreis::GetMandantBase() const {
    TMandant* mandant = m_project ? m_project->GetMandant() : nullptr;
    return mandant ? &mandant->GetBase() : nullptr;
}

PtBase* TKostKreis::GetStammBase(std::uint32_t stammdaten) const {
    TMandant* mandant = m_project ? m_project->GetMandant() : nullptr;
    if (!mandant || !m_record) return nullptr;
    // Each bit of m_ulGlobalStamm sends one kind of master data to GetKanzleiBase. With the value
    // 6, asking for 2 gives that base, while asking for 1 gives the client's own.
    return m_record->m_ulGlobalStamm & stammdaten ? &mandant->GetKanzleiBase() : &mandant->GetBase();
}

std::uint32_t TKostKreis::GetStammTopfId(std::uint32_t stammdaten) const {
    // Local master data lies under the unit's own id, global data under that of its model; 0 means
    // that no model was found.
    if (!IsGlobalStamm(stammdaten)) return TopfId();
    const KostKreis* const modell = FindModell();
    return modell ? static_cast<std::uint32_t>(modell->m_odTopf.Id().id) : 0;
}

// Rows and cost centres ask for it again and again.
KostKreis* TKostKreis::FindModell() const {
    TMandant* const mandant = m_project ? m_project->GetMandant() : nullptr;
    if (!mandant || !m_record) return nullptr;
    // The kept model counts only while it is stored and still carries the number the unit's record
    // refers to. A changed reference therefore leads to a new lookup.
    const bool isKnown = m_modell && m_modell->IsStored() && m_modell->m_ulIsModell == m_record->m_ulModell;
    if (!isKnown) (void)LedgerstoreStDbTools::Getm_odModell(mandant->GetKanzleiBase(), *m_record, m_modell);
    return m_modell.Get();
}

std::int32_t TKostKreis::GetKostKreisNr() {
    return m_project ? m_project->GetKostKreisNr(this) : -1;
}

bool TKostKreis::IsKommune() const {
    // A compact project does not count as Kommune, whatever its own setting says.
    return m_project && !m_project->IsCompact() && m_project->IsKommune();
}
Status TKostKreis::SetKommune(bool an) {
    return m_project ? m_project->SetKommune(an) : Status(Status::Failed);
}
bool TKostKreis::IsLiquidVorschau() {
    return m_project && m_project->IsLiquidVorschau(this);
}
bool TKostKreis::IsUpdateInPlace() {
    return (m_project && m_project->IsCompact()) || TBasisKostKreis::IsUpdateInPlace();
}

Status TKostKreis::Get_SKR51Kfz(TKostSKR51Kfz*& out) {
    if (!m_skr51) m_skr51 = MakeRef<TKostSKR51Kfz>(*this);
    // A copy is released, not the member, so m_skr51 still holds the object for the next call.
    out = Ref(m_skr51).Release();
    return Status::Done;
}

TKontenbereiche* TKostKreis::GetKontenbereiche(const PtDate& datum) {
    // One object serves all dates and is filtered anew on each call. A pointer from an earlier
    // call therefore shows the date of the latest one, and it stays owned by the unit.
    if (!m_konten) m_konten = MakeRef<TKontenbereiche>(*this);
    (void)m_konten->FilterForDate(datum);
    return m_konten.Get();
}

PtString TKostKreis::GetZeilenBezeichnung(std::uint32_t nummer, bool kurz, std::int32_t sprache) {
    Ref<TKostZeile> zeile;
    (void)GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    return NameOf(zeile, kurz, sprache);
}

PtString TKostKreis::GetStellenBezeichnung(std::uint32_t nummer, bool kurz, std::int32_t sprache) {
    Ref<TKostStelle> stelle;
    (void)GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer));
    return NameOf(stelle, kurz, sprache);
}

Status TKostKreis::SetBereicheChanged() {
    // The flag is stored only where rights are copied and it is not set yet, so further changes
    // write nothing.
    if (!m_project || !m_project->IsCopyKStUserRights() || m_project->IsKStUserRightsChanged())
        return Status::Done;
    return m_project->SetKStUserRightsChanged(true);
}

bool TKostKreis::IsCompactAllowed() {
    if (IsNew()) return true;
    bool erlaubt = true;
    // A finding only clears the result and the tests go on, so one call reports what is wrong in
    // years and cost centres alike.
    const auto melde = [&](const PtString& befund) {
        GetMessageQueue().Error() << "In Kostkreis " << GetKostKreisNr() + 1 << befund;
        erlaubt = false;
    };
    for (const Ref<TKostWJ>& wj : AlleWJ()) {
        if (wj->IsBebucht())
            melde(" wurden im Wirtschaftsjahr " + StrmFmt(wj->GetBeginn(), 2).Text() + " - " +
                  StrmFmt(wj->GetEnde(), 2).Text() + " Buchungen gefunden.");
    }
    // No cost centre at all is accepted; a single one needs number 1 and must not be a Bereich.
    // The number is tested first, so a Bereich with number 2 gets only the message about its
    // number.
    const auto& stellen = GetStellenVerwaltung()->Alle();
    if (stellen.size() > 1) melde(" wurden mehr als eine Kostenstelle gefunden.");
    if (stellen.size() == 1 && stellen.front()->GetNummer() != 1)
        melde(" hat die Kostenstelle nicht die Nummer 1.");
    else if (stellen.size() == 1 && stellen.front()->IsBereich())
        melde(" ist die Kostenstelle mit Nummer 1 ein Bereich.");
    return erlaubt;
}

} // namespace zerna
