/*
 * Default answers for questions a report does not override: out parameters are reset to null,
 * empty or 0 even on failure, so the host finds no leftovers of an earlier call in them.
 */
#include "fwcore/flexreport.h"

inline namespace zerna {

Status TFlexReportDescr::NoLine(TFlexReportLine*& out) {
    out = nullptr;
    return Status::EndOfSet;
}

Status TFlexReportDescr::NoText(PtString& text) {
    text = {};
    return Status::Failed;
}

void TFlexReportDescr::GetSpaltenFormat(std::int32_t, std::int32_t& breite, std::int32_t& dezimalen,
                                        std::int32_t& stil) {
    breite = dezimalen = stil = 0;
}

Status TFlexReportDescr::GetHeadLine(std::int32_t, std::int32_t, PtString& text) {
    return NoText(text);
}

Status TFlexReportDescr::GetMandant(TMandant*& out) {
    out = nullptr;
    return Status::Failed;
}

} // namespace zerna
