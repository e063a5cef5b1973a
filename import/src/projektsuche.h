// The unit and the fiscal year that an import or an export works on. The user is told what is missing.
#pragma once

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"

inline namespace zerna {

namespace imports {

// The project of a client, and the number of the current one for 0.
Status FindProjekt(std::uint32_t& mandant, Ref<TKostProjectImp>& project);
// Null without.
TKostKreis* FindKreis(TKostProjectImp& project, std::int32_t kreis);
// With that date; without one `wj`, or the current one for null.
Ref<TKostWJ> FindJahr(TKostKreis& kreis, const PtDate& datum, TKostWJ* wj = nullptr);

} // namespace imports

} // namespace zerna
