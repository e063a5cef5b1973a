// The files of the risk management. Its answer names them one after another, each with a ";" behind it, and
// beside them texts of the component.
#include "zusatzexporte.h"

inline namespace zerna {

using namespace hostitems;

namespace {

// Calls the component and gathers the names for the answer in the order of the calls. It only
// refers to component and order, so both have to outlive it.
class Risikodateien {
public:
    Risikodateien(Zusatzkomponente& komponente, const Exportauftrag& auftrag)
        : m_komponente(komponente)
        , m_auftrag(auftrag) {}

    // What is not named is -1.
    std::vector<PtString> Werte(std::initializer_list<const char*> namen) const {
        // The values keep the order of the names, because the component gets them by position.
        std::vector<PtString> werte;
        for (const char* const name : namen) werte.push_back(m_auftrag.Wert(name, "-1"));
        return werte;
    }
    // The ending follows only where there is a text: "5" with ".wj;" becomes "5.wj;". With an
    // empty ending the text goes in unchanged, so it has to bring its own separators.
    void Text(const char* funktion, std::vector<PtString> argumente, const char* ende) {
        const auto text = m_komponente.Rufe(funktion, std::move(argumente));
        if (text && !text->IsEmpty()) m_antwort += *text + ende;
    }
    // The component expects the target file as first argument, ahead of the others. The file is
    // named in the answer only if the call gave a result.
    void Datei(const char* funktion, const char* name, std::vector<PtString> weitere = {}) {
        const PtString datei = m_auftrag.Datei(name);
        weitere.insert(weitere.begin(), datei);
        if (m_komponente.Rufe(funktion, std::move(weitere))) m_antwort += datei + ";";
    }
    const PtString& Antwort() const { return m_antwort; }

private:
    Zusatzkomponente& m_komponente;
    const Exportauftrag& m_auftrag;
    PtString m_antwort;
};

} // namespace

Status hostitems::ExportiereRisiken(Zusatzkomponente& komponente, const Exportauftrag& auftrag,
                                    StrmFmt& antwort) {
    Risikodateien dateien(komponente, auftrag);
    // Without "grenzwert" no limits are set and this is true at once. If they are wanted but can't
    // be set, nothing is exported, as the files would show more than was asked for.
    const bool begrenzt =
        !auftrag.Ist("grenzwert", false) ||
        komponente.Rufe("SetGrenzwert",
                        dateien.Werte({"risikoklassevon", "risikoklassebis", "schadensklassevon",
                                       "schadensklassebis", "prozentvon", "prozentbis"}));
    const PtString modus = auftrag.Wert("anzeigemodus", "0");
    const std::vector<PtString> simulation = dateien.Werte({"risikosimulation"});
    const bool zeitstrahl = auftrag.Ist("zeitstrahl", false);
    const bool protokoll = auftrag.Ist("protokoll", false);
    // InitData has to succeed before any export. After that each export stands for itself: one
    // that fails is missing from the answer, and the others still run.
    if (begrenzt && komponente.Rufe("InitData", {auftrag.Mandant(), auftrag.Wert("items", "-1"), modus,
                                                 auftrag.Wert("wj")})) {
        dateien.Text("ExportWJ", {}, ".wj;");
        // Modes "0" and "3" write the ".xml" file and all others the ".tree" file, through the
        // same function.
        if (auftrag.Ist("grunddaten", true))
            dateien.Datei("ExportGrundDaten",
                          modus == "0" || modus == "3" ? "risiko_GrundDaten.xml" : "risiko_GrundDaten.tree");
        if (auftrag.Ist("details", false)) dateien.Text("ExportDetail", {auftrag.Ordner()}, "");
        if (auftrag.Ist("riskmap", true)) dateien.Datei("ExportRiskmap", "risiko_riskmap.jpg");
        // Timeline and protocol share one simulation, so its name is asked for once, even if both
        // are wanted.
        if (zeitstrahl || protokoll) dateien.Text("ExportSimulationName", simulation, ".sim;");
        if (zeitstrahl) {
            dateien.Datei("ExportZeitstrahl", "risiko_zeitstrahl.zjpg", simulation);
            // front() is there in any case, since Werte returns one value for each name, "-1" if
            // the order has none.
            dateien.Text("ExportZeitstrahlTabellen", {auftrag.Ordner(), simulation.front()}, "");
        }
        if (protokoll) dateien.Datei("ExportProtokoll", "risiko_protokoll.prot", simulation);
    }
    (void)komponente.Rufe("Reset");
    // By now the component has been reset, on the failed path too, so the next export doesn't
    // start with these limits or data. An empty answer counts as failure and leaves antwort
    // untouched.
    if (dateien.Antwort().IsEmpty()) return Status::Failed;
    antwort = dateien.Antwort();
    return Status::Done;
}

} // namespace zerna
