/*
 * Answers questions about a balanced scorecard and draws it. Beginne or "BSCInit" puts the choice
 * of card and plan alternative into m_wahl, and the questions after it get their card from
 * GetKarte. That keeps one card with the choice it was read for, so the many questions of a pass
 * cost one read. Zeichne may ask for another choice, which replaces the kept card but not m_wahl,
 * so the next question reads its own card again.
 */
#include "kuvestragruppe.h"

#include "analyses/balancedscorecards.h"
#include "berichtsanfrage.h"
#include "fwcore/gui.h"
#include "project/tkostprojectimp.h"
#include "utilbox/filesystemtool.h"

#include <cmath>

inline namespace zerna {

using namespace hostitems;

namespace {

using Karte = TKostBalancedScoreCard;

// The digit behind a word and one character, from 0 on; none where it is not among the first ones.
std::optional<std::int32_t> Index(const Dokumentfrage& frage, const char* wort, std::int32_t anzahl) {
    // "Gruppe 2" gives 1, and "Gruppe 6" gives none where five are allowed. Just one character is
    // read, so anzahl can't go beyond 9.
    const std::int32_t nummer = frage.Hinter(wort).value_or("").At(1).ToInt();
    return nummer >= 1 && nummer <= anzahl ? std::optional(nummer - 1) : std::nullopt;
}

} // namespace

// Without an item the whole previous choice stays. With one, a missing "variante" means card 0 and
// not the previous card; only the alternative is carried over.
Kuvestragruppe::Wahl Kuvestragruppe::WahlOf(const QZXMLItem* item, const Wahl& sonst) {
    if (!item) return sonst;
    return {item->GetInt("variante", 0), item->GetInt("simulation", sonst.alternative)};
}

TKostBalancedScoreCard* Kuvestragruppe::GetKarte(TKostProjectImp& project, const Wahl& wahl) {
    if (m_gelesen == wahl) return m_karte.Get();
    // Noted before reading, so a failure is remembered too: the same choice gives null without
    // another attempt until m_gelesen is reset.
    m_gelesen = wahl;
    m_karte.Clear();
    if (wahl.karte < 0) return nullptr;
    TKostBalancedScoreCards karten(&project);
    Status found = karten.Find(static_cast<std::uint32_t>(wahl.karte), m_karte.Out());
    // Only card 0 has a substitute, and only if it wasn't found; other errors stay errors.
    if (found == Status::NotFound && wahl.karte == 0)
        found = karten.CreateStandardBalancedScoreCard(m_karte.Out());
    if (found.Ok() && m_karte) {
        // The alternative has to be set before the update, which works out the figures for it.
        m_karte->SetSimulation(wahl.alternative);
        found = m_karte->Aktualisiere(false);
    }
    // A card that could not be updated is dropped, so nobody gets to see its old or partial
    // figures.
    if (!found.Ok()) m_karte.Clear();
    return m_karte.Get();
}

void Kuvestragruppe::Beginne(const Dokumentfrage& frage, StrmFmt& antwort) {
    m_gelesen.reset();
    // The empty choice keeps an alternative from an earlier request from carrying over, while
    // "BSCInit" below hands in m_wahl for just that.
    m_wahl = WahlOf(frage.dokument.Eigenschaften(frage.PropID()), {});
    if (const Karte* const karte = GetKarte(frage.project, m_wahl)) antwort = karte->GetBezeichnung();
}

Status Kuvestragruppe::Antworte(const Dokumentfrage& frage, StrmFmt& antwort) {
    if (frage.name == "BSCInit") {
        m_gelesen.reset();
        m_wahl = WahlOf(frage.dokument.Eigenschaften(frage.PropID()), m_wahl);
        return Status::Failed;
    }
    antwort = "";
    TGUI* const gui = TGUI::Current();
    // Without a GUI the question goes on to Gruppentext, finds no group there and ends as Failed.
    if (frage.text == "Grafik" && gui) {
        antwort = Bild(frage, *gui);
        return Status::Done;
    }
    if (frage.text != "Bezeichnung") return Gruppentext(frage, antwort);
    const Karte* const karte = GetKarte(frage.project, m_wahl);
    antwort = karte ? karte->GetBezeichnung()
                    : "Die BSC kann nicht aktualisiert werden, da sie nicht vorhanden ist.\n"
                      "Bitte überprüfen Sie die Einstellungen über die Abschnittsverwaltung.";
    return Status::Done;
}

StrmFmt Kuvestragruppe::Bild(const Dokumentfrage& frage, TGUI& gui) {
    Karte* const karte = GetKarte(frage.project, m_wahl);
    // The temporary file is made only if there is a card. It is deleted again if drawing fails;
    // otherwise it is left to the asker.
    const Path datei = karte ? TFileSystemTool::GetTempFileName("*.bmp") : Path();
    if (datei.IsEmpty()) return "";
    if (gui.SaveBSCGrafik(frage.project.GetMandant(), *karte, datei).Ok()) return "bmp" + datei.Text();
    (void)TFileSystemTool::DeleteFile(datei);
    return "";
}

// Tests for "Name" and "BMP" come first, as these belong to the group and need no figure. "Gruppe
// 2 Wert 3 Bez" asks the card for {1, 2}. Without a card the names stay empty, but the status is
// Done.
Status Kuvestragruppe::Gruppentext(const Dokumentfrage& frage, StrmFmt& antwort) {
    constexpr std::int32_t gruppen = 5, werte = 7; // that report files have room for
    const PtString& text = frage.text;
    const auto gruppe = Index(frage, "Gruppe", gruppen);
    if (!gruppe) return Status::Failed;
    const Karte* const karte = GetKarte(frage.project, m_wahl);
    PtString name;
    if (text.Contains("Name")) {
        if (karte) (void)karte->GetGroupName(name, *gruppe);
    } else if (text.Contains("BMP")) {
        if (karte) (void)karte->GetGroupBMP(name, *gruppe);
        if (!name.IsEmpty()) name = "bmp" + name;
    } else if (const auto wert = Index(frage, "Wert", werte); !wert) {
        return Status::Failed;
    } else if (text.Contains("Bez")) {
        if (karte) (void)karte->GetName(name, {*gruppe, *wert});
    } else if (text.Contains("Image")) {
        // Only the name is put together, without a look at the card or the disk. The numbers count
        // from 0: "Gruppe 2 Wert 3 Image" gives "bitmap_1_2.png".
        name = (frage.dokument.Ordner() / ("bitmap_" + PtString(*gruppe) + "_" + *wert + ".png")).Text();
    } else {
        // Unlike names, a value goes back with Failed although the answer is filled.
        antwort = Wert(frage, *gruppe, *wert);
        return Status::Failed;
    }
    antwort = name;
    return Status::Done;
}

StrmFmt Kuvestragruppe::Wert(const Dokumentfrage& frage, std::int32_t gruppe, std::int32_t wert) {
    const PtString& text = frage.text;
    // The first word that matches decides, and a question with none of them gets the value itself.
    const auto was = text.Contains("Ist")    ? Karte::Wert
                     : text.Contains("Plan") ? Karte::Vergleich
                     : text.Contains("Abw")  ? Karte::Abweichung
                                             : Karte::Wert;
    const Karte* const karte = GetKarte(frage.project, m_wahl);
    double zahl = 0;
    std::int32_t zustand = 0;
    bool geringfuegig = false;
    const Status gelesen =
        karte ? karte->GetWert(zahl, zustand, geringfuegig, {gruppe, wert}, was, 0) : Status(Status::Failed);
    // This is "Gruppe 4 Wert 4 Abw". Only the mark is reset; m_karte still holds the card, so
    // karte stays valid to the end of the method.
    if (was == Karte::Abweichung && gruppe == 3 && wert == 3) m_gelesen.reset();
    // Prozentwert is not Ok but still a result: it says that the number needs a percent sign.
    if (!gelesen.Ok() && gelesen != Karte::Prozentwert) return "";
    const char* const farbe = zustand == Karte::Ergebnis::Gelb  ? "clr1"
                              : zustand == Karte::Ergebnis::Rot ? "clr2"
                                                                : "";
    // The sign doesn't count for the limit: -999 is formatted with 2 and -1000 with 0.
    return farbe + StrmFmt(zahl, frage.Zahlenform(), std::abs(zahl) < 1000 ? 2 : 0).Text() +
           (gelesen == Karte::Prozentwert ? "%" : "");
}

// An item without "grafik" wants no picture. The choice comes from the item itself and takes just
// a missing alternative from m_wahl.
Status Kuvestragruppe::Zeichne(TGUI& gui, const Dokumentfrage& frage, const Path& datei) {
    const QZXMLItem* const item = frage.dokument.Eigenschaften(Berichtsanfrage::Read(frage.text).propID);
    if (!item || item->Get("grafik").IsEmpty()) return Status::Failed;
    Karte* const karte = GetKarte(frage.project, WahlOf(item, m_wahl));
    return karte ? gui.SaveBSCGrafik(frage.project.GetMandant(), *karte, datei) : Status(Status::Failed);
}

} // namespace zerna
