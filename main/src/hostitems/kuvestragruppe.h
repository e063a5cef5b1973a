// The scorecard of a report file. "BSCInit" says which card it is and on which plan alternative, as the item
// of the file has it ("variante", "simulation"). Then "Kuvestra" answers
//
//     Bezeichnung             the name of the card
//     Grafik                  its picture, a temporary file for whoever asked: "bmp/tmp/x1.bmp"
//     Gruppe 2 Name           and BMP, the picture of a group
//     Gruppe 2 Wert 3 Bez     the name of a figure
//     Gruppe 2 Wert 3 Image   its picture, which the add-on component makes
//     Gruppe 2 Wert 3 Ist     its value; Plan what that is compared with, Abw how far it differs in percent.
//                             It begins with "clr1" beyond the first limit, and with "clr2" beyond the second
//
// The last deviation of the fourth group ends a pass: the next question reads the card anew.
#pragma once

#include "analysegruppe.h"
#include "analyses/balancedscorecard.h"

#include <optional>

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

    // One that names no card means the standard card, and no alternative that of the request before.
    static Wahl WahlOf(const QZXMLItem* item, const Wahl& sonst);
    // Lent; null for a card that there is not. The one that was read last stays until the next pass.
    TKostBalancedScoreCard* GetKarte(TKostProjectImp& project, const Wahl& wahl);
    StrmFmt Bild(const Dokumentfrage& frage, TGUI& gui);
    Status Gruppentext(const Dokumentfrage& frage, StrmFmt& antwort);
    StrmFmt Wert(const Dokumentfrage& frage, std::int32_t gruppe, std::int32_t wert);

    Wahl m_wahl;
    Ref<TKostBalancedScoreCard> m_karte;
    std::optional<Wahl> m_gelesen; // what that was read for
};

} // namespace hostitems

} // namespace zerna
