/*
 * Gives every cost accounting operation a neutral answer, so that a derived project overrides just
 * what it supports. Operations with a Status answer Done without touching their plain reference
 * arguments, while pointers handed out are set to null. Questions are answered with 0 or false. No
 * method here keeps state or calls another, so the order of calls doesn't matter.
 */
#include "fwcore/tkostproject.h"

inline namespace zerna {

// Done does not mean that the arguments were filled: id, dates and state keep what the caller put
// in, so set them before the call.
Status TKostProject::GetCurrentWJ(std::int32_t&, PtDate&, PtDate&, std::int32_t&) {
    return Status::Done;
}
Status TKostProject::GetWJ(std::int32_t, PtDate&, PtDate&, std::int32_t&) {
    return Status::Done;
}
Status TKostProject::GetWJAt(PtDate, PtDate&, PtDate&, std::int32_t&, std::int32_t) {
    return Status::Done;
}
Status TKostProject::CreateWJID(PtDate, std::int32_t&) {
    return Status::Done;
}
// Callers have to test the pointer as well as the status, since Done comes with null here.
Status TKostProject::GetProjectWJDeletionManager(TProjectWJDeletionManagerAbstract*& out) {
    out = nullptr;
    return Status::Done;
}

// 0 is one of the modes, not the -1 that stands for no date, and the date stays as it was.
std::int32_t TKostProject::GetDatumPrognose(PtDate&, std::int32_t) {
    return 0;
}
Status TKostProject::GetWaehrung(TWaehrung*& out) {
    out = nullptr;
    return Status::Done;
}

Status TKostProject::AddKostenStelle(std::int32_t, KontoNummer&, PtString&, PtString&, std::int16_t) {
    return Status::Done;
}
Status TKostProject::GetKostenStelle(std::int32_t, KontoNummer&, PtString&, std::int32_t&, std::int32_t,
                                     const PtDate&) {
    return Status::Done;
}
Status TKostProject::AddKostArt(std::int32_t, std::int32_t&, PtString&, std::int32_t, double) {
    return Status::Done;
}
Status TKostProject::GetKostArt(std::int32_t, std::int32_t&, PtString&) {
    return Status::Done;
}
bool TKostProject::AreRequiredDataAvailable(const PtString&, std::int32_t, const PtDate&) {
    return false;
}

// Neither the row nor the list of accounts is changed, so a list that was empty before the call is
// empty after it.
Status TKostProject::GetKontoZuordnung(const TIdentifikation&, TIdentifikation&, TPtrList*, const PtDate&,
                                       std::int32_t) {
    return Status::Done;
}
// Stores nothing and still answers Done.
Status TKostProject::SetKontoZuordnung(const TIdentifikation&, TIdentifikation&, const PtDate&,
                                       std::int32_t) {
    return Status::Done;
}

Status TKostProject::GetKostDirektstapel(const VxGUID&, std::int32_t, const PtDate&, const PtString&,
                                         TKostDirektStapel*& out) {
    out = nullptr;
    return Status::Done;
}

std::int32_t TKostProject::GetKostKreisNr(TObject*) {
    return 0;
}
std::int32_t TKostProject::IsTraegerRng(std::int32_t) {
    return 0;
}
std::int32_t TKostProject::IsUsable(std::int32_t) {
    return 0;
}
std::int32_t TKostProject::IsSKR51Kfz(std::int32_t) {
    return 0;
}
bool TKostProject::IsCompact() {
    return false;
}
bool TKostProject::IsTresoVia() {
    return false;
}
std::int32_t TKostProject::HasQRVRight(std::uint32_t, const char*) {
    return 0;
}

} // namespace zerna
