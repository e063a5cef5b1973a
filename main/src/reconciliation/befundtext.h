// What the lines of the reconciliation have in common: where something was found, and how amounts and months
// are written.
#pragma once

#include "ledgerstore/kostbuchungsstapel.h"

inline namespace zerna {

class TKostWJ;

namespace reconciliation {

// "KOST 1 / 2024", which every line begins with.
PtString Jahrestext(const TKostWJ& wj);
PtString Stapeltext(const TKostWJ& wj, const PtString& stapel);
PtString Saldentext(const TKostWJ& wj, std::uint32_t kst);
// A month of a row, 0 the first of the year.
PtString Saldentext(const TKostWJ& wj, std::uint32_t kst, std::uint32_t zeile, std::int32_t monat);
// "R 12 (Text: Miete, Betrag: 100,00", which goes on in the bracket.
PtString Belegtext(const KostBeleg& beleg);
// ... with its month, cost centre and cost type.
PtString Ganzertext(const KostBeleg& beleg);
// "Mrz 2024", and for what a voucher or a batch says "Das Buchungsdatum 03.2024".
PtString Monatstext(const PtDate& datum);
PtString Buchungsdatum(const PtDate& datum);
PtString Betragstext(double betrag);
// For the display: "Buchungsstapel in Wirtschaftsjahr 2024 werden geprüft".
PtString Pruefungstext(const char* was, const TKostWJ& wj);

} // namespace reconciliation
} // namespace zerna
