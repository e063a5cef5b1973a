// What a fiscal year of the group has of its members without vouchers: quantities, openings and plans. These
// are sums, so the year remembers who has a part in them, and a run can name who leaves.
#pragma once

#include "postings/herkunftstext.h"
#include "project/kostwj.h"
#include "values/elementwerte.h"

#include <bitset>
#include <map>

inline namespace zerna {
namespace consolidation {

using Perioden = std::bitset<TKostElementWerte::Perioden>;
// By the unit of the member and the index of its values, see Wertindex.
using Beitraege = std::map<std::pair<postings::Tochterkreis, std::int32_t>, Perioden>;

Beitraege LiesBeitraege(const TKostWJ& wj);
Status MerkeBeitraege(const TKostWJ& wj, const Beitraege& beitraege);

} // namespace consolidation
} // namespace zerna
