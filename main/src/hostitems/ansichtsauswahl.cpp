// What users choose for a predefined view of the data cube, in dialogs of the host.
#include "fwcore/gui.h"
#include "fwcore/wuerfelansicht.h"
#include "hostitems/controlinterface.h"
#include "project/kostkreis.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/berichtsarten.h"

inline namespace zerna {

namespace {

using Auswahl = TGUI::Auswahl;

constexpr std::int32_t zeilen = 0, spaltenOderStellen = 1;

// A single row where the view has no scheme to choose.
Auswahl AuswahlFuer(std::int32_t bericht, std::int32_t was) {
    // Both lists offer a scheme for rows and one for the other axis, the planning and actual
    // documents one for rows only. Asking for the second axis of a planning document thus ends at
    // a single row.
    const bool ganzeListe = bericht == Kostenstellenliste || bericht == Kostenstellenuebersicht;
    if (was == zeilen && (ganzeListe || bericht == Planungsdokument || bericht == Istwertedokument))
        return Auswahl::Zeilenschema;
    if (was != spaltenOderStellen || !ganzeListe) return Auswahl::Zeile;
    return bericht == Kostenstellenliste ? Auswahl::Spaltenschema : Auswahl::Stellenschema;
}

// Overwrites an item that is there, so that choosing again leaves one entry of the name and not
// two.
void Setze(QZXMLItem& einstellungen, const char* name, std::uint32_t wert) {
    if (QZXMLItem* const bisherige = einstellungen.SearchSubItem(name))
        bisherige->SetText(wert);
    else
        einstellungen.AddItem(name, wert);
}

// As TKostAuswertungen::GetAndConfigFromXML reads them.
void Setze(QZXMLItem& einstellungen, Auswahl auswahl, std::uint32_t nummer) {
    constexpr std::uint32_t nachSchema = 0, einzeln = 1, nachSchemen = 1;
    // Written for a single row as well: there it is "koamodus" that tells the row, 1, from a
    // scheme, 0.
    Setze(einstellungen, "auswahl", nachSchemen);
    switch (auswahl) {
    case Auswahl::Zeilenschema:
        Setze(einstellungen, "koamodus", nachSchema);
        return Setze(einstellungen, "koaschema", nummer);
    case Auswahl::Stellenschema:
        Setze(einstellungen, "kstmodus", nachSchema);
        return Setze(einstellungen, "kstschema", nummer);
    case Auswahl::Spaltenschema:
        return Setze(einstellungen, "spaltenschema", nummer);
    case Auswahl::Zeile:
        Setze(einstellungen, "koamodus", einzeln);
        return Setze(einstellungen, "koa", nummer);
    }
}

} // namespace

bool TControlInterface::HasPrjProp(const PtString& ansicht, std::int32_t was) {
    // For rows and the second axis this is true just where AuswahlFuer finds a scheme, so the two
    // have to change together.
    const std::int32_t bericht = ControlReportConst(ansicht);
    return bericht == Kostenstellenliste || bericht == Kostenstellenuebersicht ||
           ((bericht == Planungsdokument || bericht == Istwertedokument) && was == zeilen);
}

Status TControlInterface::ManipulatePrjProp(const PtString& ansicht, std::int32_t was, TWuerfelAnsicht& ziel,
                                            void* fenster) {
    TGUI* const gui = TGUI::Current();
    if (!gui) return Status::Failed;
    const std::int32_t bericht = ControlReportConst(ansicht);
    const Auswahl auswahl = AuswahlFuer(bericht, was);
    std::uint32_t nummer = 0;
    const Status gewaehlt = gui->Waehle(auswahl, Quelle(), fenster, nummer);
    // Leaves before the settings are touched, so a choice that did not come about changes nothing
    // in the view.
    if (!gewaehlt.Ok()) return gewaehlt;
    // The next line needs a root to refer to, so settings without one are replaced by a new tree
    // first.
    if (!ziel.Einstellungen().GetRootItem()) ziel.Einstellungen() = QZXMLTree();
    QZXMLItem& einstellungen = *ziel.Einstellungen().GetRootItem();
    Setze(einstellungen, auswahl, nummer);
    // All else stays that of the definition that the view showed so far.
    Ref<TKostAuswertung> bisherige;
    // A definition that is already named stays. If there is no default either, the choice is kept
    // without a number and the call still reports Done.
    if (!einstellungen.SearchSubItem("auswertungsnummer") &&
        TKostAuswertungen(m_kreis).GetDefault(bisherige.Out(), bericht).Ok())
        Setze(einstellungen, "auswertungsnummer", bisherige->GetNummer());
    return Status::Done;
}

} // namespace zerna
