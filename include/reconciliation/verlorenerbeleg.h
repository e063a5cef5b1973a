// A voucher that no batch lists and that says no month of a fiscal year. Nobody can correct it, reports don't
// count it, and the check leaves differences that it may explain until it is deleted.
#pragma once

#include "project/export.h"
#include "utilbox/status.h"

inline namespace zerna {

class TKostKreis;
struct KostBeleg;

// Not for one that belongs to the other unit.
ZERNA_API bool IsVerloren(TKostKreis& kreis, const KostBeleg& beleg);
// With its counter voucher. Fails for any other one.
ZERNA_API Status LoescheVerlorenen(TKostKreis& kreis, KostBeleg& beleg);

} // namespace zerna
