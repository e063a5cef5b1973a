/*
 * Supplies the plain answers of a data source that has nothing to tell: lists come back empty,
 * values 0, and the status reports the failure. Only two methods do more. GetWerte fills a whole
 * row of answers through GetWert, and the destructor signs the object off from its cube.
 */
#include "fwcore/datainterface.h"

#include "fwcore/wuerfel.h"

#include <algorithm>

inline namespace zerna {

// The cube is told while the members still exist; without a cube there is nobody to tell.
TDataInterface::~TDataInterface() {
    if (wuerfel) wuerfel->Vergiss(*this);
}

Status TDataInterface::GetFirst(TIdentifikation&) {
    return Status::Failed;
}
Status TDataInterface::GetNext(TIdentifikation&) {
    return Status::Failed;
}
Status TDataInterface::GetPrev(TIdentifikation&) {
    return Status::Failed;
}

// Emptied despite the failure, so a list used before doesn't keep identifications from an earlier
// call.
Status TDataInterface::GetIdentList(const TIdentifikation&, std::vector<TIdentifikation>& out) {
    out.clear();
    return Status::Failed;
}

Status TDataInterface::GetIdentListFromTo(const TIdentifikation&, const TIdentifikation&,
                                          std::vector<TIdentifikation>& out) {
    out.clear();
    return Status::Failed;
}

Status TDataInterface::GetWert(const TIdentifikation&, const WerteDefinition&, double& wert) {
    wert = 0;
    return Status::Failed;
}

// Answer i belongs to definition i. With five answers and three definitions only the first three
// are filled, and the other two keep their former status and value.
void TDataInterface::GetWerte(const TIdentifikation& zelle, std::span<Antwort> werte) {
    for (std::size_t i = 0; i < std::min(werte.size(), m_definitionen.size()); ++i)
        werte[i].status = GetWert(zelle, m_definitionen[i], werte[i].wert);
}

TPeriode TDataInterface::GetPeriode(const TIdentifikation&, const WerteDefinition&) {
    return {};
}

// Answers NotFound rather than Failed, and clears the text.
Status TDataInterface::GetTextValue(const TIdentifikation&, PtString& text, TextSpaltenDefinition) {
    text = {};
    return Status::NotFound;
}

Status TDataInterface::GetBelegDaten(const TIdentifikation&, const TIdentifikation&, const WerteDefinition&,
                                     PtDate, TPtrList*) {
    return Status::Failed;
}

Status TDataInterface::LoadDefaultSpaltenDefinition(const PtString&, TWuerfelAnsicht&) {
    return Status::Failed;
}

Status TDataInterface::LoadDefaultZeilenDefinition(const PtString&, TWuerfelAnsicht&) {
    return Status::Failed;
}
bool TDataInterface::HasPrjProp(const PtString&, std::int32_t) {
    return false;
}
Status TDataInterface::ManipulatePrjProp(const PtString&, std::int32_t, TWuerfelAnsicht&, void*) {
    return Status::Failed;
}

} // namespace zerna
