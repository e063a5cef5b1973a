/*
 * Carries scorecards between their in-memory groups and an XML tree. Reading goes from ReadGruppen
 * down through ReadGruppe to ReadZeile, and writing takes the same levels from WriteKarte down to
 * WriteZelle. In memory the figure of a line is one definition text, in the file a source name
 * with two codes: Encode builds the text, WriteZelle takes it apart. Both rely on the table of
 * sources, so a change there affects what can be read as well as what is written.
 */
#include "kartenxml.h"

#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <algorithm>

inline namespace zerna {
namespace analyses {

namespace {

using Karte = TKostBalancedScoreCard;

constexpr const char* wurzel = "BalancedScoreCardItem";
constexpr std::int32_t datumLaenge = 10; // a time follows

struct Quelle {
    std::int32_t art;
    const char* name;
};
// What files call the kinds of cells. Accounts have four codes, and the first one stands for all.
constexpr Quelle quellen[] = {
    {2, "Finanzbuchhaltung"}, {1, "Bilanz"}, {6, "Kennzahlen"}, {4, "Kost 1"}, {5, "Kost 2"}};

// Every other text, an empty one among them, counts as false.
bool IsTrue(const PtString& text) {
    return text == "true";
}
PtString Wahr(bool value) {
    return value ? "true" : "false";
}

Karte::sBSCLine ReadZeile(const QZXMLItem& item) {
    Karte::sBSCLine zeile;
    zeile.name = item.Get("Name");
    zeile.individuell = IsTrue(item.Get("Individual"));
    // A line without a type keeps its default definition, whatever the two codes say.
    if (const PtString art = item.Get("Type"); !art.IsEmpty()) {
        zeile.definition = Karte::Encode(art, item.Get("Code1"), item.Get("Code2"));
        zeile.aktuellerMandant = IsTrue(item.Get("ActualClient"));
    }
    zeile.kleinerIstBesser = item.Get("Target") == "1";
    zeile.grenze1 = item.Get("Limit1").ToDouble();
    zeile.grenze2 = item.Get("Limit2").ToDouble();
    zeile.geringfuegig = item.Get("SmallAmountLimit").ToDouble();
    zeile.plan = item.Get("BSCPlan").ToDouble();
    zeile.mitVorjahr = IsTrue(item.Get("NoPlan"));
    // Older programs knew only limits of the line's own.
    const QZXMLItem* const eigene = item.SearchSubItem("SuppressDWLimits");
    // An element that is there decides alone, even against the limits. HasGrenzen is asked of the
    // line as filled so far, so the limits have to be read before it.
    zeile.eigeneGrenzen = eigene ? IsTrue(eigene->Text()) : zeile.HasGrenzen();
    return zeile;
}

// A definition that can't be scanned adds none of the four elements; the rest of the line is still
// written.
void WriteZelle(const PtString& definition, bool aktuellerMandant, QZXMLItem& item) {
    WerteDefinition werte;
    TIdentifikation zelle, bis;
    if (!ScanFrom(definition, werte, zelle, bis).Ok()) return;
    const bool isKennzahl = zelle.art == 6;
    item.AddItem("Type", QuelleOf(zelle));
    item.AddItem("ActualClient", Wahr(aktuellerMandant));
    // Must mirror Encode: figure 3460 of schema 3 is written as Code1 3460 and Code2 3, and Encode
    // hands them to SetKennzahl in the opposite order. Only cost cells have a real second code
    // besides.
    item.AddItem("Code1", isKennzahl ? PtString(zelle.kennzahl) : zelle.Hauptnummer().Text());
    item.AddItem("Code2", isKennzahl ? PtString(zelle.schema) : zelle.IsKost() ? zelle.kst.Text() : "0");
}

void WriteZeile(const Karte::Einstellung& zeile, QZXMLItem& codes) {
    QZXMLItem& item = codes.AddItem("BalancedScoreCardCodeItem");
    item.AddItem("Name", zeile.name);
    item.AddItem("Individual", Wahr(zeile.individuell));
    WriteZelle(zeile.definition, zeile.aktuellerMandant, item);
    item.AddItem("Target", zeile.kleinerIstBesser ? "1" : "0");
    item.AddItem("Limit1", zeile.grenze1);
    item.AddItem("Limit2", zeile.grenze2);
    item.AddItem("SmallAmountLimit", zeile.geringfuegig);
    item.AddItem("BSCPlan", zeile.plan);
    item.AddItem("NoPlan", Wahr(zeile.mitVorjahr));
    item.AddItem("SuppressDWLimits", Wahr(zeile.eigeneGrenzen));
}

// Open measures come before finished ones. Among the open ones the latest due date leads, among
// the finished ones the earliest: due in March and May, open ones stand May, March and finished
// ones March, May. The description decides between equal dates.
bool IsVor(const Karte::sBSCMeasure& a, const Karte::sBSCMeasure& b) {
    if (a.erledigt != b.erledigt) return b.erledigt;
    if (a.faellig != b.faellig) return a.erledigt ? a.faellig < b.faellig : a.faellig > b.faellig;
    return a.beschreibung.Compare(b.beschreibung) < 0;
}

// A group without "Codes" or "Measures" is valid and just has an empty list there.
Karte::sBSCGroup ReadGruppe(const QZXMLItem& item) {
    Karte::sBSCGroup gruppe{item.Get("Name"), item.Get("FileName"), {}, {}};
    if (const QZXMLItem* const codes = item.SearchSubItem("Codes"))
        for (const auto& code : codes->Items()) gruppe.zeilen.push_back(ReadZeile(*code));
    if (const QZXMLItem* const massnahmen = item.SearchSubItem("Measures"))
        for (const auto& massnahme : massnahmen->Items())
            gruppe.massnahmen.push_back({massnahme->Get("Description"),
                                         ReadDate(massnahme->Get("DueDate").Left(datumLaenge)),
                                         IsTrue(massnahme->Get("Finished"))});
    // The order in the file is not kept; WriteGruppe later writes the measures as they are sorted
    // here.
    std::ranges::sort(gruppe.massnahmen, IsVor);
    return gruppe;
}

void WriteGruppe(const Karte::sBSCGroup& gruppe, QZXMLItem& liste) {
    QZXMLItem& item = liste.AddItem("BalancedScoreCardGroupItem");
    item.AddItem("Name", gruppe.name);
    item.AddItem("FileName", gruppe.bild);
    QZXMLItem& codes = item.AddItem("Codes");
    for (const Karte::sBSCLine& zeile : gruppe.zeilen) WriteZeile(zeile, codes);
    QZXMLItem& massnahmen = item.AddItem("Measures");
    for (const Karte::sBSCMeasure& massnahme : gruppe.massnahmen) {
        QZXMLItem& eintrag = massnahmen.AddItem("BalancedScoreCardMeasureItem");
        eintrag.AddItem("Description", massnahme.beschreibung);
        // ReadGruppe keeps the first ten characters, so the date has to come out ten wide for the
        // fixed time to drop off again.
        eintrag.AddItem("DueDate", StrmFmt(massnahme.faellig, 40).Text() + "T00:00:00");
        eintrag.AddItem("Finished", Wahr(massnahme.erledigt));
    }
}

} // namespace

// A tree without a root is no scorecard either.
bool IsKarte(const QZXMLTree& xml) {
    return xml.GetRootItem() && xml.GetRootItem()->Name() == wurzel;
}

// Accounts are looked up by the code of the table's first entry, so that entry has to stay in
// front. A kind that is not in the table gives an empty text.
PtString QuelleOf(const TIdentifikation& zelle) {
    const auto* const found =
        std::ranges::find(quellen, zelle.IsKonto() ? quellen[0].art : zelle.art, &Quelle::art);
    return found == std::end(quellen) ? PtString() : found->name;
}

// Groups are filled in the order of the file. Surplus ones are ignored, as the array has a fixed
// size, and places that the file doesn't fill keep their defaults.
Kartengruppen ReadGruppen(const QZXMLItem& karte) {
    Kartengruppen gruppen;
    auto gruppe = gruppen.begin();
    // Whatever the items are called.
    for (const auto& liste : karte.Items())
        for (const auto& item : liste->Items())
            if (gruppe != gruppen.end()) *gruppe++ = ReadGruppe(*item);
    return gruppen;
}

QZXMLTree WriteKarte(const Kartengruppen& gruppen, std::int32_t version) {
    QZXMLTree xml(wurzel);
    if (version > 0) xml.GetRootItem()->AddItem("Version", version);
    QZXMLItem& liste = xml.GetRootItem()->AddItem("Groups");
    // Unused groups are written too, so that the ones behind them keep their place when read
    // again.
    for (const Karte::sBSCGroup& gruppe : gruppen) WriteGruppe(gruppe, liste);
    return xml;
}

} // namespace analyses

// Builds the definition for a source name and its codes; an unknown name gives an empty one. What
// the codes mean depends on the kind: for a cost cell they are row and cost centre, for an account
// only the first one counts.
PtString TKostBalancedScoreCard::Encode(const PtString& art, const PtString& code1, const PtString& code2) {
    const auto* const quelle = std::ranges::find_if(
        analyses::quellen, [&](const analyses::Quelle& each) { return art == each.name; });
    if (quelle == std::end(analyses::quellen)) return {};
    TIdentifikation zelle{quelle->art};
    const double nummer = AtofC(code1.Utf8());
    if (zelle.art == 6) {
        zelle.SetKennzahl(code2.ToInt(), code1.ToInt());
    } else if (zelle.IsKost()) {
        zelle.zeile = nummer;
        zelle.kst = AtofC(code2.Utf8());
    } else {
        zelle.konto = nummer;
    }
    // A definition is a range, so a single cell is both its start and its end.
    return PrintTo({}, zelle, zelle);
}

} // namespace zerna
