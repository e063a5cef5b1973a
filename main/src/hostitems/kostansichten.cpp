/*
 * Offers the views of cost accounting as a tree with a title, two sources and the views of each,
 * and loads the one chosen. Under a source the built-in views take the first numbers and the
 * stored ones follow. LoadAnsicht gets its name through GetSubLevel, so that listing and loading
 * always count alike.
 */
#include "hostitems/kostansichten.h"

#include "fwcore/tmandant.h"
#include "fwcore/wuerfelansicht.h"
#include "project/rechte.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"

#include <array>
#include <span>

inline namespace zerna {

namespace {

// The name is what the tree shows, while geladen is what gets loaded: "Kostenstelleninfo" loads
// "KStInfo".
struct Ansicht {
    const char* name;
    std::int32_t merkmal;
    const char* geladen;     // as the data interface knows it
    bool einzelneKst = true; // it shows one cost centre, which stands in its title
};
// Used as name and as key, and compared in LoadAnsicht. data() works as a C string here because
// the view covers a whole literal.
constexpr std::string_view liquiditaet = "Liquiditätsvorschau";

// The position in the table is the number of the view, so inserting or moving a row changes which
// view a number means.
constexpr Ansicht vonKost1[] = {
    {"Planung", 1, "Planung"},           {"Istwerte", 1, "Istwerte"},
    {"Prognose", 0, "Prognose"},         {liquiditaet.data(), 0, liquiditaet.data(), false},
    {"Kostenstelleninfo", 1, "KStInfo"}, {"KSt-Übersicht", 0, "KStUebersicht", false},
};
constexpr Ansicht vonKost2[] = {
    {"Planung", 1, "Planung"},
    {"Istwerte", 1, "Istwerte"},
    {"Prognose", 0, "Prognose"},
    {"Kostenträgerinfo", 1, "KStInfo", false},
    {"KTr-Übersicht", 0, "KStUebersicht", false},
};
// The index is the source, 0 or 1; callers must have passed IsQuelle before they use it.
constexpr std::array<std::span<const Ansicht>, 2> eingebaute{vonKost1, vonKost2};

bool IsQuelle(std::int32_t quelle) {
    return quelle == 0 || quelle == 1;
}
PtString QuelleOf(std::int32_t quelle) {
    return PtString("Kost ") + (quelle + 1);
}
// Null for a view that a user stored.
const Ansicht* Eingebaute(std::int32_t quelle, std::int32_t nummer) {
    const auto& alle = eingebaute[static_cast<std::size_t>(quelle)];
    return nummer >= 0 && nummer < std::ssize(alle) ? &alle[static_cast<std::size_t>(nummer)] : nullptr;
}

} // namespace

TKostAnsichten::TKostAnsichten(TKostProjectImp& project)
    : TAnsichten(project) {}

Status TKostAnsichten::GetDescription(PtString& text) {
    text = "Controlling";
    return Status::Done;
}

Status TKostAnsichten::GetSubItem(std::int32_t quelle, PtString& text) {
    if (!IsQuelle(quelle)) return Status::Failed;
    text = QuelleOf(quelle);
    return Status::Done;
}

Status TKostAnsichten::GetSubLevel(std::int32_t quelle, std::int32_t ansicht, PtString& text,
                                   std::int32_t& merkmal) {
    // Set first, so that a failure leaves a defined value too.
    merkmal = 0;
    if (!IsQuelle(quelle)) return Status::Failed;
    if (const Ansicht* eigene = Eingebaute(quelle, ansicht)) {
        text = eigene->name;
        merkmal = eigene->merkmal;
        return Status::Done;
    }
    // Number 7 is stored view 1 under "Kost 1", which has six built-in ones, and stored view 2
    // under "Kost 2" with its five.
    const auto davor = static_cast<std::int32_t>(eingebaute[static_cast<std::size_t>(quelle)].size());
    return GetAt(QuelleOf(quelle), ansicht - davor, text, merkmal);
}

Status TKostAnsichten::LoadAnsicht(std::int32_t quelle, std::int32_t nummer, TWuerfelAnsicht& ansicht) {
    PtString name;
    std::int32_t merkmal = 0;
    if (const Status found = GetSubLevel(quelle, nummer, name, merkmal); !found.Ok()) return found;
    const Ansicht* const eigene = Eingebaute(quelle, nummer);
    ansicht.SetReportName(name);
    ansicht.SetReportDesc(eigene && eigene->einzelneKst ? "{KSt:Nr} {KSt:Bez}" : "");
    // The string_view makes this a comparison of text, not of pointers. Lacking the right only
    // queues the message; loading goes on, and its status is what the caller gets.
    if (eigene && eigene->geladen == liquiditaet &&
        !QrvGetProjektRight(m_project.GetMandant()->GetBase(), recht::Fibu))
        GetMessageQueue().Error()
            << "Um diese Auswertung anzuzeigen, die auf Fibu-Kennzahlen zugreift, müssen Sie im QRV für das "
               "Fibu-Projekt berechtigt werden. Gleichzeitig können alle Einzelberechtigungen (Attribute) "
               "der "
               "Fibu ausgeschaltet werden.";
    // A stored view has no separate key and is loaded by its name.
    return ansicht.LoadAnsicht(QuelleOf(quelle), eigene ? PtString(eigene->geladen) : name);
}

} // namespace zerna
