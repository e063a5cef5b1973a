// Charts and tables that add-on components of the host make beside a report file:
//
//     ControlDataInit      "ABCPortfolio-PropID=17" has the component made, and the list of what it exports;
//                          "Kuvestra-PropID=17" also begins with the file's scorecard, and answers its name
//     ControlDataImport    the same request exports the next one, and answers its file; no answer behind the
//                          last one. "Translation-wort=Umsatz" answers the word in the file's language
//
// Kinds are KPITrends, KeyBusinessDrivers, ABCPortfolio, Review, Risikomanagement and Kuvestra.
#pragma once

#include "zusatzexporte.h"

inline namespace zerna {

namespace hostitems {

class Kuvestragruppe;

class Zusatzgruppe : public Analysegruppe {
public:
    explicit Zusatzgruppe(Kuvestragruppe& kuvestra)
        : m_kuvestra(kuvestra) {}

    Status Antworte(const Dokumentfrage& frage, StrmFmt& antwort) override;
    Status Zeichne(TGUI&, const Dokumentfrage&, const Path&) override { return Status::NotFound; }

private:
    void Beginne(const Exportart& art, const Dokumentfrage& frage);

    Kuvestragruppe& m_kuvestra;
    const Exportart* m_art = nullptr; // that the component was made for, or was to be made
    PtString m_propID;
    std::unique_ptr<Zusatzkomponente> m_komponente; // null where the host has none
    Export m_export;
};

} // namespace hostitems

} // namespace zerna
