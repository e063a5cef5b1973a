// A posting as one line of text, for messages.
#include "fwcore/qzmanager.h"
#include "postings/belege.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

namespace {

struct Seite {
    PtString kst, kstName, koa, koaName;
};

// 0 is the giving cost centre, 1 the counter side, other values the own side, which also serves
// for 1 if there is no extension. For 0 just the cost centre is replaced; the cost type stays that
// of the posting.
Seite SeiteVon(const KostEingabePuffer& eingabe, std::int32_t welche) {
    Seite seite{eingabe.KostenStelle.wert, eingabe.KostenStelleBez, eingabe.KostenArt.wert,
                eingabe.KostenArtBez};
    if (welche == 0) {
        seite.kst = eingabe.UmlageKSt.wert;
        seite.kstName = eingabe.UmlageKStBez;
    } else if (welche == 1 && eingabe.pErweiterung) {
        const KostEingabeErweiterung& gegen = *eingabe.pErweiterung;
        seite = {gegen.GegenKostenStelle.wert, gegen.GegenKostenStelleBez, gegen.GegenKostenArt.wert,
                 gegen.GegenKostenArtBez};
    }
    return seite;
}

PtString Wertartname(std::int32_t wertart) {
    // The order has to follow the numbers in Belegwert from Gesamt on, which is index 0.
    // IsKostenart() guards the index, so other kinds give an empty text.
    static constexpr const char* namen[] = {"Betrag", "fix", "variabel", "Menge"};
    return Belegwert::IsKostenart(wertart) ? namen[wertart - Belegwert::Gesamt] : "";
}

// Empty for those that a user does not know.
PtString Herkunftsname(std::int32_t herkunft) {
    return herkunft == Kanzlei          ? PtString("KANZLEI")
           : herkunft == Lohn           ? PtString("LOHN")
           : herkunft == Kostenrechnung ? QZManager::Programmname(Kostenrechnung)
                                        : PtString();
}

// "0" counts as no number, like an empty text.
bool IsNummer(const PtString& text) {
    return !text.IsEmpty() && !(text == "0");
}

PtString MitName(const PtString& nummer, const PtString& name) {
    return name.IsEmpty() ? nummer : nummer + " " + name;
}

} // namespace

PtString TKostBelegI::GetBuchungsInfoText(const KostEingabePuffer& eingabe, std::int32_t welche) {
    const Seite seite = SeiteVon(eingabe, welche);
    // For this origin the cost centre number is the whole text.
    if (eingabe.Herkunft == Fibu) return seite.kst;

    PtString text;
    // Parts are set apart by two spaces; the first one gets none.
    const auto add = [&](const char* was, const PtString& wert, bool gezeigt) {
        if (gezeigt) text += (text.IsEmpty() ? "" : "  ") + (was + wert);
    };
    if (!eingabe.BelegDatum.wert.IsEmpty()) text = " Bel.Dat. " + StrmFmt(eingabe.BelegDatum.wert, 2).Text();
    add("Bel.Nr. ", eingabe.BelegNr.wert, IsNummer(eingabe.BelegNr.wert));
    // Tested for empty alone, so a cost centre "0" is shown, whereas a cost type "0" is left out.
    add("KSt/KTr ", MitName(seite.kst, seite.kstName), !seite.kst.IsEmpty());
    add("KoA ", MitName(seite.koa, seite.koaName), IsNummer(seite.koa));
    add("Betr. ", StrmFmt(eingabe.WaehrungsBetrag.wert, NumberForm::Screen, 2).Text(),
        !IsNull(eingabe.WaehrungsBetrag.wert));
    add("Text: ", eingabe.Text.wert, !eingabe.Text.wert.IsEmpty());
    const PtString wertart = Wertartname(eingabe.Wertart.wert), herkunft = Herkunftsname(eingabe.Herkunft);
    add("Wertart: ", wertart, !wertart.IsEmpty());
    add("Herkunft: ", herkunft, !herkunft.IsEmpty());
    // The account is named after its origin: as client with its name for Kanzlei, as plain account
    // for Lohn, and not at all for the others.
    const bool mitKonto = IsNummer(eingabe.Konto.wert);
    add("Mandant: ", MitName(eingabe.Konto.wert, eingabe.KontoBez), mitKonto && eingabe.Herkunft == Kanzlei);
    add("Konto: ", eingabe.Konto.wert, mitKonto && eingabe.Herkunft == Lohn);
    return text;
}

} // namespace zerna
