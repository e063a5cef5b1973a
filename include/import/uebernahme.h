// Takes a client over from another accounting program: its cost-accounting units with their cost centres,
// rows and postings of all fiscal years. What it reads comes from SqlSource, and the steps from the host.
#pragma once

#include "fwcore/uebernahme.h"
#include "project/tkostprojectimp.h"

#include <vector>

inline namespace zerna {

// A unit of the other program.
struct ControlUebernahmeKK {
    enum Modell : std::int32_t { Standard = 0, Leer = 2 };
    static constexpr std::int32_t Nirgends = -1;

    std::int32_t quelle = 0; // its number there
    PtString name;
    std::int32_t ziel = Nirgends; // 0 "KOST 1", 1 "KOST 2"
    // Where its rows come from: the standard model of its chart of accounts, or for the empty model the
    // evaluations of the other program.
    std::int32_t modell = Standard;
};

class ZERNA_API TControlUebernahme : public TObject {
public:
    enum Ergebnis : std::int32_t {
        Unvollstaendig = -2, // all but the cost centres and postings that the log names
        KreisFehlt = -3,     // one that was chosen is there no more
    };

    TControlUebernahme(TKostProjectImp& project, TUebSourceMandant* mandant)
        : m_project(Ref<TKostProjectImp>::Hold(&project))
        , m_mandant(Ref<TUebSourceMandant>::Hold(mandant)) {}

    // All of it or, with a message, nothing. An option other than 0 only looks whether the choices fit
    // together.
    Status DoUebernahme(TUebParam& param, std::int32_t option);

    // All units, with what the user chose for them. Before he did, the first two have a place.
    Status GetKostkreise(std::vector<ControlUebernahmeKK>& kreise);
    Status SafeUebernahmeOpts(const std::vector<ControlUebernahmeKK>& kreise);
    // Of the last fiscal year: 3 or 4, and 0 with a failure.
    Status Kontenrahmen(std::uint32_t& art);
    // Adds the rows of the other program's evaluations, and a scheme of them, to the items of a model's file.
    Status UebernahmeZeilen(QZXMLItem& zeilenstamm, QZXMLItem& auswertungsstamm,
                            const ControlUebernahmeKK& kreis);

private:
    Status Uebernimm(const std::vector<ControlUebernahmeKK>& kreise, bool& vollstaendig);
    // Tells the user where there is none.
    Status HatQuelle() const;
    TUebCFGReader Auswahl() const;

    Ref<TKostProjectImp> m_project;
    Ref<TUebSourceMandant> m_mandant;
};

} // namespace zerna
