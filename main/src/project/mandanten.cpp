/*
 * Opens clients and their projects by number, names clients only to users who may know them, and
 * runs a function over all clients. Without a current QZManager the opening functions fail and no
 * client counts as known. FuerAlleMandanten goes on after a client that cannot be read, so one
 * call reports all of them.
 */
#include "project/mandanten.h"

#include "fwcore/qzmanager.h"
#include "objectdb/ptallset.h"
#include "objectdb/readfailure.h"
#include "project/rechte.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

Status OeffneProjekt(std::uint32_t nummer, Ref<TMandant>& mandant, Ref<TKostProjectImp>& projekt) {
    constexpr std::int32_t kostenrechnung = 18;
    QZManager* const manager = GetCurrentQZManager();
    const Status found = manager ? manager->GetMandant(nummer, mandant.Out()) : Status(Status::Failed);
    return found.Ok() ? mandant->GetProject(kostenrechnung, projekt.Out()) : found;
}

bool KenntMandant(std::uint32_t nummer) {
    const QZManager* const manager = GetCurrentQZManager();
    return manager && QrvGetMandantRight(manager->Base(), nummer, recht::Controlling);
}

// Without the right the number itself stays hidden: the user reads sonst instead of, say, "Mandant
// 12".
PtString NenneMandant(const char* als, std::uint32_t nummer, const char* sonst) {
    return KenntMandant(nummer) ? als + PtString(nummer) : PtString(sonst);
}

Status FuerAlleMandanten(const char* bedenken, const std::function<Status(TMandant&)>& f) {
    QZManager* const manager = GetCurrentQZManager();
    if (!manager) return Status::Failed;
    // The numbers are gathered first, so that the list is read to its end and checked before a
    // client is opened.
    std::vector<std::uint32_t> nummern;
    for (const Ref<Mandant>& record : PtAllSet<Mandant>(manager->Base()))
        nummern.push_back(record->m_ulNummer);
    Status result = AnswerFailedReadOf(manager->Base()); // a list of clients that broke off is none
    if (!result.Ok()) return result;
    for (const std::uint32_t nummer : nummern) {
        const MandantVisit mandant(*manager, nummer);
        Status read = mandant.Result();
        // The client may only be dereferenced after a successful visit; otherwise the manager's
        // base is asked for the failed read.
        const PtBase& base = read.Ok() ? (*mandant).GetBase() : manager->Base();
        if (read.Ok()) read = f(*mandant);
        read |= AnswerFailedReadOf(base); // a list that ended early
        if (!read.Ok())
            GetMessageQueue().Error() << NenneMandant("Mandant ", nummer, "Ein anderer Mandant")
                                      << " kann nicht gelesen werden. " << bedenken;
        result |= read;
    }
    return result;
}

} // namespace zerna
