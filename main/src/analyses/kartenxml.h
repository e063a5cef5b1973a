// The text of a scorecard, as its record and the templates hold it:
//     <BalancedScoreCardItem>
//       <Version>2
//       <Groups> <BalancedScoreCardGroupItem> Name, FileName (its picture)
//         <Codes> <BalancedScoreCardCodeItem> a line; "Type", "Code1" and "Code2" name its figure
//         <Measures> <BalancedScoreCardMeasureItem> Description, DueDate, Finished
#pragma once

#include "analyses/balancedscorecard.h"
#include "fwcore/xmltree.h"

inline namespace zerna {
namespace analyses {

using Kartengruppen = std::array<TKostBalancedScoreCard::sBSCGroup, TKostBalancedScoreCard::Gruppen>;
using Massnahmen = std::vector<TKostBalancedScoreCard::sBSCMeasure>;

inline constexpr const char* kartenwurzel = "BalancedScoreCardItem";

Kartengruppen ReadGruppen(const QZXMLItem& karte);
// In the order in which they are shown.
Massnahmen ReadMassnahmen(const QZXMLItem& karte, std::int32_t gruppe);
// With the tasks of `bisher`. Without `version` it is the text of an older program.
std::unique_ptr<QZXMLItem> WriteKarte(const Kartengruppen& gruppen, std::int32_t version,
                                      const QZXMLItem& bisher);
// The source of the data cube that answers for a cell; empty for none.
PtString QuelleOf(const TIdentifikation& zelle);

} // namespace analyses
} // namespace zerna
