// What each kind of add-on component exports for an item of a report file.
#pragma once

#include "analysegruppe.h"
#include "zusatzkomponente.h"

#include <functional>

inline namespace zerna {

class TKostKreis;

namespace hostitems {

// A request together with what the file says about its item.
class Exportauftrag {
public:
    Exportauftrag(const Dokumentfrage& frage, const PtString& propID);

    TKostProjectImp& Project() const { return m_frage.project; }
    // That of the item; null for one that there is not.
    TKostKreis* Kreis() const;
    const QZXMLItem& Wunsch() const { return *m_wunsch; }
    PtString Wert(const PtString& name, const PtString& sonst = {}) const {
        return m_wunsch->Get(name, sonst);
    }
    bool Ist(const PtString& name, bool sonst) const { return Wert(name, sonst ? "1" : "0") == "1"; }
    PtString Mandant() const;
    PtString Sprache() const { return m_frage.sprache; }
    // Beside the report file.
    PtString Ordner() const { return m_frage.dokument.Ordner().Text() + "/"; }
    PtString Datei(const PtString& name) const { return (m_frage.dokument.Ordner() / name).Text(); }

private:
    const Dokumentfrage& m_frage;
    QZXMLItem m_leer;
    const QZXMLItem* m_wunsch;
};

// Answers the next request. Lists are exported one by one; behind the last one it is Failed.
using Export = std::function<Status(Zusatzkomponente&, const Exportauftrag&, StrmFmt& antwort)>;

struct Exportart {
    const char* wort; // in requests
    const char* paket;
    const char* klasse;
    bool mitMandant; // it wants to know the client first
    // Which cost centres the user has to see for it: that of "kstvon", or all. Lists have only those that he
    // sees.
    enum { Keine, Genannte, Alle } stellen;
    Export (*beginne)(const Exportauftrag&);
};

// Null for a request that names none.
const Exportart* ExportartOf(const PtString& anfrage);

Status ExportiereRisiken(Zusatzkomponente& komponente, const Exportauftrag& auftrag, StrmFmt& antwort);

} // namespace hostitems

} // namespace zerna
