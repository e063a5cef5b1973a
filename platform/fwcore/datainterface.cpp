#include "fwcore/datainterface.h"

inline namespace zerna {

Status TDataInterface::GetIdentListFromTo(const TIdentifikation&, const TIdentifikation&,
                                          std::vector<TIdentifikation>& out) {
    out.clear();
    return Status::Failed;
}

Status TDataInterface::GetWert(const TIdentifikation&, const WerteDefinition&, double& wert) {
    wert = 0;
    return Status::Failed;
}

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

} // namespace zerna
