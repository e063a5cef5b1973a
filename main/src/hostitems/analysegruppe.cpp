/*
 * Looks up which analysis answers a data item or draws a picture of a report file, and reads
 * markers and number format out of a question. The constructor fills one table of names, picture
 * word and owned group; the lookups walk it in order and hand out plain pointers that live as long
 * as the table's owner.
 */
#include "analysegruppe.h"

#include "breakevengruppe.h"
#include "kuvestragruppe.h"
#include "project/tkostprojectimp.h"
#include "roigruppe.h"
#include "saisonkurvengruppe.h"
#include "zusatzgruppe.h"

#include <algorithm>

inline namespace zerna {

using namespace hostitems;

std::optional<PtString> Dokumentfrage::Hinter(const PtString& marke) const {
    const std::int32_t position = text.Find(marke);
    // A marker at the very end gives an empty string, which is not the same as none.
    return position < 0 ? std::nullopt : std::optional(text.Mid(position + marke.Length()));
}

NumberForm Dokumentfrage::Zahlenform() const {
    bool englisch = false;
    // Only language 0 asks the project; -1 stays with the screen format.
    if (sprache == 0) project.GetSprachProps(0, englisch);
    return englisch ? NumberForm::English : NumberForm::Screen;
}

Analysegruppen::Analysegruppen() {
    m_gruppen.push_back({{"ROI"}, "", std::make_unique<ROIGruppe>()});
    m_gruppen.push_back({{"BreakEven"}, "BreakEven", std::make_unique<BreakEvenGruppe>()});
    m_gruppen.push_back({{"Saisonkurve"}, "Saisonkurve", std::make_unique<Saisonkurvengruppe>()});
    // Made ahead of its own entry because the add-on group takes a reference to it. The later move
    // hands over the pointer only, so the object stays where it is.
    auto kuvestra = std::make_unique<Kuvestragruppe>();
    m_gruppen.push_back(
        {{"ControlDataInit", "ControlDataImport"}, "", std::make_unique<Zusatzgruppe>(*kuvestra)});
    m_gruppen.push_back({{"Kuvestra", "BSCInit"}, "BSC", std::move(kuvestra)});
}

Analysegruppen::~Analysegruppen() = default;

std::vector<PtString> Analysegruppen::Namen() const {
    std::vector<PtString> alle;
    for (const Eintrag& eintrag : m_gruppen)
        alle.insert(alle.end(), eintrag.namen.begin(), eintrag.namen.end());
    return alle;
}

Analysegruppe* Analysegruppen::Find(const PtString& name) const {
    for (const Eintrag& eintrag : m_gruppen)
        if (std::ranges::find(eintrag.namen, name) != eintrag.namen.end()) return eintrag.gruppe.get();
    return nullptr;
}

Analysegruppe* Analysegruppen::FindBild(const PtString& bericht) const {
    // Entries without a picture word are passed over, so an empty name finds nothing.
    for (const Eintrag& eintrag : m_gruppen)
        if (!eintrag.bild.IsEmpty() && eintrag.bild == bericht) return eintrag.gruppe.get();
    return nullptr;
}

} // namespace zerna
