// The figures of a scorecard: what its lines show, and how that is judged.
#include "analyses/balancedscorecard.h"

inline namespace zerna {

Status TKostBalancedScoreCard::GetMinMax(bool&, bool&, double&, double&, double&, const Zeile&) const {
    return Status::Failed;
}
Status TKostBalancedScoreCard::SetMinMax(bool, bool, double, double, double, const Zeile&) {
    return Status::Failed;
}
Status TKostBalancedScoreCard::GetLimitsDW(bool&, double&, double&, double&, const Zeile&) const {
    return Status::Failed;
}
Status TKostBalancedScoreCard::GetComparsionValue(bool&, double&, const Zeile&) const {
    return Status::Failed;
}
Status TKostBalancedScoreCard::SetComparsionValue(bool, double, const Zeile&) {
    return Status::Failed;
}
bool TKostBalancedScoreCard::HasValidPlan(const Zeile&) const {
    return false;
}
void TKostBalancedScoreCard::Aktualisiere(bool) {}
Status TKostBalancedScoreCard::SetDefinition(const PtString&, const Zeile&, std::int32_t) {
    return Status::Failed;
}
Status TKostBalancedScoreCard::RechneMinMax(const Zeile&, std::int32_t) {
    return Status::Failed;
}
Status TKostBalancedScoreCard::GetWert(double&, std::int32_t&, bool&, const Zeile&, std::int32_t,
                                       std::int32_t) const {
    return Status::Failed;
}
std::int32_t TKostBalancedScoreCard::CalculateStatus(double, bool) {
    return 0;
}
bool TKostBalancedScoreCard::TestForKennzahl() const {
    return false;
}

} // namespace zerna
