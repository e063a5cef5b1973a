// The steps of a take-over. Master data and postings go through files in a folder, where people can look at
// them: one step writes them, another one reads what was written.
#pragma once

#include "fwcore/xmltree.h"
#include "import/uebernahme.h"
#include "uebernahmequelle.h"

#include <vector>

inline namespace zerna {

namespace imports {

class Uebernahmelauf {
public:
    // `kreise` are those that have a place.
    Uebernahmelauf(TControlUebernahme& uebernahme, TKostProjectImp& project, const Uebernahmequelle& quelle,
                   const Path& ordner, const std::vector<ControlUebernahmeKK>& kreise)
        : m_uebernahme(uebernahme)
        , m_project(project)
        , m_quelle(quelle)
        , m_ordner(ordner)
        , m_kreise(kreise) {}

    // One that other modules know does nothing.
    Status Fuehre(const PtString& schritt);
    // All that the other program has; else the log names what was left out.
    bool IsVollstaendig() const { return m_vollstaendig; }

private:
    struct Datei {
        Path datei;
        std::int32_t kreis;
    };

    Status SchreibeStammdaten();
    Status SchreibeStammdaten(const ControlUebernahmeKK& kreis);
    Status LiesModell(const ControlUebernahmeKK& kreis, QZXMLTree& modell);
    Status ErgaenzeStellen(const ControlUebernahmeKK& kreis, QZXMLItem& stellenstamm);
    Status LiesStammdaten();
    Status LegeJahreAn();
    Status SchreibeBuchungen();
    Status SchreibeBuchungen(const ControlUebernahmeKK& kreis, const Uebernahmequelle::Jahr& jahr);
    Status LiesBuchungen();
    Status LiesBuchungen(const Datei& datei);

    TControlUebernahme& m_uebernahme;
    TKostProjectImp& m_project;
    const Uebernahmequelle& m_quelle;
    Path m_ordner;
    const std::vector<ControlUebernahmeKK>& m_kreise;
    bool m_vollstaendig = true;
    std::vector<Datei> m_stammdaten, m_buchungen; // that this run wrote
};

} // namespace imports

} // namespace zerna
