/*
 * Keeps a fixed number of names for standard forecasts, read from a property of the kreis and
 * written back as XML. Both directions use Schluessel, so a name returns to its index.
 */
#include "reports/standardprognosen.h"

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "reportdefs/berichtsarten.h"

inline namespace zerna {

namespace {

// Serves as the default name and as the source of the keys, so changing it would lose the names
// already stored.
constexpr const char* ueblich = "kostenstellenspezifisch";

// Stored settings have the word without its first letters, one more for each.
PtString Schluessel(std::int32_t index) {
    return PtString(ueblich).Mid(index + 1);
}

} // namespace

Standardprognosen::Standardprognosen(const TKostKreis& kreis) {
    PtString text;
    QZXMLTree einstellungen;
    // Unreadable settings are replaced by an empty tree, and the loop still fills each name.
    if (!kreis.GetKostKreisProperty(Zielerreichung, text).Ok() || !einstellungen.ReadText(text).Ok())
        einstellungen = QZXMLTree();
    for (std::int32_t i = 0; i < Anzahl; ++i) (void)Set(einstellungen.Get(Schluessel(i)), i);
}

Status Standardprognosen::Get(PtString& name, std::int32_t index) const {
    if (index < 0 || index >= Anzahl) return Status::Failed;
    name = m_namen[static_cast<std::size_t>(index)];
    return Status::Done;
}

Status Standardprognosen::Set(const PtString& name, std::int32_t index) {
    if (index < 0 || index >= Anzahl) return Status::Failed;
    // An empty name at index 0 becomes "kostenstellenspezifisch 1".
    m_namen[static_cast<std::size_t>(index)] =
        name.IsEmpty() ? PtString(ueblich) + " " + PtString(index + 1) : name;
    return Status::Done;
}

void Standardprognosen::Schreibe(QZXMLItem& einstellungen) const {
    for (std::int32_t i = 0; i < Anzahl; ++i)
        einstellungen.AddItem(Schluessel(i), m_namen[static_cast<std::size_t>(i)]);
}

} // namespace zerna
