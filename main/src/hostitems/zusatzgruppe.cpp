/*
 * Runs the add-on exports of a report file, one request at a time. The component, its export and
 * the item they were begun for are kept between requests, so that repeated requests walk through a
 * list. A request for another kind or item begins anew. Before each export the user's rights and
 * the folder of the report are checked.
 */
#include "zusatzgruppe.h"

#include "costcentres/kostenstelle.h"
#include "kuvestragruppe.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace hostitems;

namespace {

// Components ask for figures by themselves.
bool DarfSehen(const Exportart& art, const Exportauftrag& auftrag) {
    TKostKreis* const kreis = auftrag.Kreis();
    if (!kreis || !kreis->PruefeSimulation(auftrag.Wunsch().GetInt("simulation", 0)).Ok()) return false;
    const PtBase& base = *kreis->GetMandantBase();
    Ref<TKostStelle> stelle;
    // Where "kstvon" names no cost centre that exists, the check below asks for the sight of all
    // instead.
    if (art.stellen == Exportart::Genannte &&
        kreis->GetStelle(stelle.Out(), auftrag.Wunsch().GetInt("kstvon", 0)).Ok())
        return PruefeSicht(base, *stelle).Ok();
    return art.stellen == Exportart::Keine ||
           PruefeGesamtsicht(base, PtString("\"") + art.wort + "\" zeigt").Ok();
}

} // namespace

void Zusatzgruppe::Beginne(const Exportart& art, const Dokumentfrage& frage) {
    // Noted before anything can fail: further requests for the same item then find no component
    // and end, rather than try again and repeat the message.
    m_art = &art;
    m_propID = frage.PropID();
    m_komponente.reset();
    const Exportauftrag auftrag(frage, m_propID);
    auto komponente = std::make_unique<Zusatzkomponente>(art.paket, art.klasse);
    if (!komponente->Exists()) {
        GetMessageQueue().Error() << "Für \"" << art.wort << "\" ist keine Zusatzkomponente installiert.";
        return;
    }
    const PtString mandant = auftrag.Mandant();
    // On failure the new component goes with this scope, and m_komponente stays null.
    if (art.mitMandant && !mandant.IsEmpty() && !komponente->Rufe("Init", {mandant})) return;
    m_export = art.beginne(auftrag);
    m_komponente = std::move(komponente);
}

Status Zusatzgruppe::Antworte(const Dokumentfrage& frage, StrmFmt& antwort) {
    const bool init = frage.name == "ControlDataInit";
    if (!init && frage.text.Contains("Translation")) {
        const auto wort = frage.Hinter("wort=");
        if (wort) antwort = frage.project.GetTranslation(*wort, frage.sprache);
        return wort ? Status::Done : Status::Failed;
    }
    const Exportart* const art = ExportartOf(frage.text);
    if (!art) return Status::Failed;
    if (init && frage.text.Contains("Kuvestra")) m_kuvestra.Beginne(frage, antwort);
    const PtString propID = frage.PropID(); // without one the item is that of the request before
    // After "PropID=17", another request with 17 or without a number goes on in the list; one with
    // 18 starts a new one.
    if (init || art != m_art || (!propID.IsEmpty() && propID != m_propID)) Beginne(*art, frage);
    if (init || !m_komponente) return Status::Failed;
    // Takes the kept number, as the request itself may have none.
    const Exportauftrag auftrag(frage, m_propID);
    // Checked before m_export is called, so a refused request does not use up an entry of the
    // list.
    if (!DarfSehen(*art, auftrag)) return Status::Failed;
    if (frage.dokument.Ordner().IsEmpty()) {
        GetMessageQueue().Error() << "Der Bericht ist noch nicht gespeichert. \"" << art->wort
                                  << "\" braucht seinen Ordner.";
        return Status::Failed;
    }
    return m_export(*m_komponente, auftrag, antwort);
}

} // namespace zerna
