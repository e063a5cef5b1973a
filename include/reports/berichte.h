// The one place that knows which class makes which report.
#pragma once

#include "project/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/status.h"

#include <cstdint>

inline namespace zerna {

class TKostAuswertung;
class TKostFlexReportDescr;
class TKostKreis;

// A report of a kind (a Berichtsart) about a unit. Without definition it is configured by its settings or by
// a document; alternative 0 is the plan itself. NotFound for a kind that there is not.
ZERNA_API Status CreateBericht(TKostKreis& kreis, std::int32_t art, TKostAuswertung* auswertung,
                               const PtDate& datum, std::int32_t alternative, TKostFlexReportDescr*& out);

} // namespace zerna
