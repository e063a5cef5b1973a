// The scorecard of a report file. "BSCInit" says which card it is and on which plan alternative, as the item
// of the file has it ("variante", "simulation"). Then "Kuvestra" answers
//
//     Bezeichnung          the name of the card
//     Grafik               its picture, a temporary file that belongs to who asked: "bmp/tmp/x1.bmp"
//     Gruppe 2 Name        ... and Gruppe 2 BMP, its picture
//     Gruppe 2 Wert 3 Bez  the name of a figure
//     Gruppe 2 Wert 3 Ist  ... its value, Plan what it is compared with, Abw how far it differs in percent;
//     "clr1"
//                          before it says that it is beyond the first limit, "clr2" beyond the second
//     Gruppe 2 Wert 3 Image  the picture that the add-on component has made of it
//
// The last deviation of the fourth group ends a pass: the next question reads the card anew.
#pragma once

#include "analysegruppe.h"
#include "analyses/balancedscorecard.h"

inline namespace zerna {

namespace hostitems {

class Kuvestragruppe : public Analysegruppe {
public:
    // The component for scorecards is asked for: begins anew, and answers the card's name.
    void Beginne(const Dokumentfrage& frage, StrmFmt& antwort);
    Status Antworte(const Dokumentfrage& frage, StrmFmt& antwort) override;
    Status Zeichne(TGUI& gui, const Dokumentfrage& frage, const Path& datei) override;

private:
    struct Wahl {
        std::int32_t karte = 0;
        std::int32_t alternative = 0;

        bool operator==(const Wahl&) const = default;
    };

    static Wahl WahlOf(const QZXMLItem* item, const Wahl& sonst);
    // Lent; null for a card that there is not.
    TKostBalancedScoreCard* GetKarte(TKostProjectImp& project, const Wahl& wahl);
    StrmFmt Bild(const Dokumentfrage& frage, TGUI& gui);
    Status Gruppentext(const Dokumentfrage& frage, StrmFmt& antwort);
    StrmFmt Wert(const Dokumentfrage& frage, std::int32_t gruppe, std::int32_t wert);

    Wahl m_wahl;
    Ref<TKostBalancedScoreCard> m_karte;
    Wahl m_gelesen; // of that card
};

} // namespace hostitems

} // namespace zerna
