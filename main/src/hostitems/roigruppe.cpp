/*
 * Answers a report file's requests for the figures of a return-on-investment tree. Init has to
 * come first, once with the folder and then with an item: it drops the old tree and reads from
 * "content.xml" the kind of value and the simulation. The next request for a figure builds the
 * tree from these two, and later ones read from the same tree.
 */
#include "roigruppe.h"

#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

using namespace hostitems;

namespace {

constexpr const char* fehler = " - FEHLER - ";

// From 0; -1 for a request without group.
std::int32_t KnotenOf(const Dokumentfrage& frage) {
    const std::optional<PtString> nummer = frage.Hinter("Gruppe");
    const std::int32_t knoten = nummer ? nummer->Mid(1, 2).ToInt() - 1 : -1;
    return knoten < ROIKnoten::Anzahl ? knoten : -1;
}

std::int32_t SpalteOf(const PtString& text) {
    return text.Contains("Ist")    ? TROIBaum::Ist
           : text.Contains("Plan") ? TROIBaum::Plan
           : text.Contains("Abw")  ? TROIBaum::Abweichung
                                   : -1;
}

// Empty where nothing is good or bad: for capital, and without figure.
PtString Farbe(const TROIBaum& baum, std::int32_t knoten) {
    const ROIWert abweichung = baum.GetKennzahl(knoten, TROIBaum::Abweichung);
    if (!abweichung || knoten == ROIKnoten::Gesamtkapital || knoten >= ROIKnoten::Anlagevermoegen) return {};
    // More cost is bad, so the sign turns for cost nodes: a deviation of 500 is "clr2" for
    // Fixkosten, but "clr1" for a node that isn't about costs. Rounding comes before the
    // comparison, so that a deviation that rounds to zero counts as good.
    const bool istKosten = knoten == ROIKnoten::Fixkosten || knoten == ROIKnoten::VariableKosten;
    const double besser = Gerundet(istKosten ? -*abweichung : *abweichung);
    return besser < 0 ? "clr2" : "clr1";
}

} // namespace

Status ROIGruppe::Antworte(const Dokumentfrage& frage, StrmFmt& antwort) {
    if (frage.text.Contains("Init")) return Init(frage, antwort);
    const std::int32_t knoten = KnotenOf(frage);
    if (knoten < 0) return Status::Failed;
    if (knoten == ROIKnoten::Kapitalumschlag && frage.text.Contains("Text"))
        antwort = m_wertart && m_wertart->hochgerechnet
                      ? frage.project.GetTranslation("Gesamtkapital ist anteilig enthalten: GK * Monate / 12",
                                                     frage.sprache)
                      : " ";
    else
        antwort = Wert(frage, knoten);
    return Status::Done;
}

Status ROIGruppe::Init(const Dokumentfrage& frage, StrmFmt& antwort) {
    antwort = "";
    // Without this, GetROIBaum would go on with a tree of the former item's settings.
    m_baum.Clear();
    if (const auto ordner = frage.Hinter("-Path=")) {
        m_ordner = *ordner;
        return Status::Done;
    }
    // The former kind of value stays in force here; the next figure builds a new tree with it.
    if (m_ordner.IsEmpty() || frage.PropID().IsEmpty()) return Status::Done;
    ReadWertart(frage.PropID());
    const char* const name = !m_wertart                 ? fehler
                             : m_wertart->hochgerechnet ? "Jahr (hochger.)"
                                                        : m_wertart->name;
    antwort = frage.project.GetTranslation(name, frage.sprache);
    return m_wertart ? Status::Done : Status::Failed;
}

// An item that says nothing, or what nobody knows, is about the year up to now.
void ROIGruppe::ReadWertart(const PtString& propID) {
    // Stays null where the file can't be read. Wert then answers the error text and never gets to
    // GetROIBaum, which dereferences this pointer.
    m_wertart = nullptr;
    QZXMLTree datei;
    const Path name = m_ordner / "content.xml";
    if (const Status gelesen = datei.ReadFile(name); !gelesen.Ok()) {
        GetMessageQueue().Error()
            << "Fehler beim Aktualisieren des Controlling-Berichtes \"Return on Investment\":\nDie Datei \""
            << name.Text()
            << (gelesen == Status::NotFound ? "\" wurde nicht gefunden." : "\" ist keine gültige XML-Datei.");
        return;
    }
    const QZXMLItem* const wunsch = Berichtsdokument(&datei).Eigenschaften(propID);
    const PtString wertart = wunsch ? wunsch->Get("wertart") : PtString();
    const auto* const gefunden =
        std::ranges::find_if(roiWertarten, [&](const ROIWertart& each) { return wertart == each.name; });
    m_wertart = gefunden == std::end(roiWertarten) ? roiWertarten : gefunden;
    m_alternative = wunsch ? wunsch->GetInt("simulation", 0) : 0;
}

TROIBaum& ROIGruppe::GetROIBaum(TKostProjectImp& project) {
    // Built on the first figure after Init or after the last node, since the calculation serves
    // all nodes and columns at once. Needs a non-null m_wertart.
    if (!m_baum) {
        PtDate prognose(0);
        (void)project.GetPrognoseDatum(prognose);
        m_baum = MakeRef<TROIBaum>(project, prognose, m_alternative);
        m_baum->CalcKennzahlen(m_wertart->art, m_wertart->hochgerechnet);
    }
    return *m_baum;
}

StrmFmt ROIGruppe::Wert(const Dokumentfrage& frage, std::int32_t knoten) {
    const std::int32_t spalte = SpalteOf(frage.text);
    if (!m_wertart || spalte < 0) return fehler;
    const TROIBaum& baum = GetROIBaum(frage.project);
    PtString text = baum.GetKennzahlString(knoten, spalte, frage.Zahlenform());
    if (spalte == TROIBaum::Abweichung) text = Farbe(baum, knoten) + text;
    // The text is complete by now; baum refers into the tree and must not be used after this. A
    // later request would build the tree again.
    if (knoten == ROIKnoten::Anzahl - 1 && spalte == TROIBaum::Ist) m_baum.Clear();
    return text;
}

} // namespace zerna
