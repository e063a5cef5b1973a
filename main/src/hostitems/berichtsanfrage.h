// What a report file writes into its requests.
#pragma once

#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <optional>
#include <utility>

inline namespace zerna {

class QZXMLItem;

namespace hostitems {

// Which report: "Kost 2-KSt-Übersicht-PropID=17". Names may hold hyphens, ids end at one.
struct Berichtsanfrage {
    PtString kreis;
    PtString bericht;
    PtString propID;
    PtString auswahl;      // in place of an id: "kst=100-199;koa=4000"
    bool fuerHost = false; // who shows every kind of report; files get the cost-centre list for some

    static Berichtsanfrage Read(const PtString& text);
    static Berichtsanfrage ReadDirekt(const PtString& text);

    std::int32_t KreisNr() const { return kreis.Compare("kost 2", -1, TextMode::IgnoreCase) == 0; }
};

// Which cell: "line-column".
std::optional<std::pair<std::int32_t, std::int32_t>> ReadZellort(const PtString& text);

// Writes a selection as the properties of a document item. Failed for an empty one. The liquidity preview
// shows only its sums.
Status BuildAuswahlXML(std::int32_t art, const PtString& auswahl, QZXMLItem& eigenschaften);

} // namespace hostitems

} // namespace zerna
