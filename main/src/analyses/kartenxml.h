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

// Other files have another root.
bool IsKarte(const QZXMLTree& xml);
Kartengruppen ReadGruppen(const QZXMLItem& karte);
// Without `version` it is the text of an older program.
QZXMLTree WriteKarte(const Kartengruppen& gruppen, std::int32_t version);
// The source of the data cube that answers for a cell; empty for none.
PtString QuelleOf(const TIdentifikation& zelle);

} // namespace analyses
} // namespace zerna
