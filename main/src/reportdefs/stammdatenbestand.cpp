// Which master data a unit has, from its rows to its report definitions.
#include "costcentres/kostenstellen.h"
#include "postings/verteilung.h"
#include "project/basiskostkreis.h"
#include "reportdefs/auswertung.h"
#include "rows/kontenbereiche.h"
#include "rows/kosttabelle.h"

inline namespace zerna {

// Both the question and the answer are sets of bits, and the answer holds only bits that were
// asked for. With was = 5, rows and reports are looked up, and the result is 0, 1, 4 or 5. The
// other two parameters narrow the rows and cost centres that count.
std::int32_t TBasisKostKreis::IsMasterDataPresent(std::int32_t was, std::int32_t zeilen,
                                                  std::int32_t stellen) {
    // Callers pass and receive these numbers, so an existing value must keep its meaning.
    enum {
        Zeilen = 1,
        Stellen = 2,
        Auswertungen = 4,
        Zeilenschemen = 8,
        Stellenschemen = 16,
        Spaltenschemen = 32,
        Konten = 64,
        Verteilungen = 128
    };
    std::int32_t vorhanden = 0;
    if (was & Zeilen) {
        TKostTabelle tabelle(*this, zeilen);
        (void)tabelle.Filter(zeilen);
        // Counted after the filter, so rows outside the selection don't make the bit appear.
        if (tabelle.GetCount()) vorhanden |= Zeilen;
    }
    if (was & Stellen) {
        TKostStellen menge(*this, TKostStellen::AlleArten, PtDate(0));
        (void)menge.Filter(stellen);
        if (menge.GetCount()) vorhanden |= Stellen;
    }
    // The bit is tested first, so a list that nobody asked for is not even created.
    if (was & Auswertungen && !TKostAuswertungen(*this).Alle().empty()) vorhanden |= Auswertungen;
    if (was & Zeilenschemen && !TKostLayoutSchemen(*this, TKostLayoutSchema::Zeilen).Alle().empty())
        vorhanden |= Zeilenschemen;
    if (was & Stellenschemen && !TKostLayoutSchemen(*this, TKostLayoutSchema::Stellen).Alle().empty())
        vorhanden |= Stellenschemen;
    if (was & Spaltenschemen && !TKostSpaltenSchemen(*this).Alle().empty()) vorhanden |= Spaltenschemen;
    if (was & Konten && TKontenbereiche(*this).GetNum()) vorhanden |= Konten;
    if (was & Verteilungen && !TKostVerteilungen(*this).IsEmpty()) vorhanden |= Verteilungen;
    return vorhanden;
}

} // namespace zerna
