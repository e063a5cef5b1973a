/*
 * Goes from a client number to its project, then to a unit and a fiscal year, each lookup working
 * on what the one before returned. Failure reaches the caller as a status or a null, so callers
 * test that and add no message for the project, unit or year.
 */
#include "projektsuche.h"

#include "fwcore/qzmanager.h"
#include "postings/eingabepuffer.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

Status imports::FindProjekt(std::uint32_t& mandant, Ref<TKostProjectImp>& project) {
    QZManager* const manager = GetCurrentQZManager();
    if (!manager) {
        GetMessageQueue().Error() << "QZ-Manager nicht gefunden!";
        return Status::Failed;
    }
    Ref<TMandant> found;
    const Status asked =
        mandant ? manager->GetMandant(mandant, found.Out()) : manager->GetCurrentMandant(found.Out());
    if (!asked.Ok()) return asked;
    // Set before the project is looked up, so a caller that passed 0 gets the number even when the
    // project is missing.
    mandant = found->GetMandantNr();
    if (found->GetProject(Kostenrechnung, project.Out()).Ok()) return Status::Done;
    GetMessageQueue().Error() << "Kostprojekt nicht gefunden!";
    return Status::Failed;
}

TKostKreis* imports::FindKreis(TKostProjectImp& project, std::int32_t nummer) {
    TKostKreis* const kreis = project.GetKostKreis(nummer);
    if (!kreis) GetMessageQueue().Error() << "Kostkreis nicht gefunden!";
    return kreis;
}

Ref<TKostWJ> imports::FindJahr(TKostKreis& kreis, const PtDate& datum, TKostWJ* wj) {
    // A date outranks `wj`: with both given, `wj` is not even a fallback when no year has that
    // date.
    Ref<TKostWJ> jahr = Ref<TKostWJ>::Hold(datum.IsEmpty() ? wj : nullptr);
    if (!datum.IsEmpty())
        (void)kreis.GetKostWJAt(datum, jahr.Out());
    else if (!jahr)
        (void)kreis.GetKostWJAktuell(jahr.Out());
    if (!jahr) GetMessageQueue().Error() << "Kein Wirtschaftsjahr gefunden.";
    return jahr;
}

} // namespace zerna
