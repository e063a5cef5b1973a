#include "kartenxml.h"

#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <algorithm>
#include <tuple>

inline namespace zerna {
namespace analyses {

namespace {

using Karte = TKostBalancedScoreCard;

struct Quelle {
    std::int32_t art;
    const char* name;
};
// What files call the kinds of cells. Accounts have four codes, and the first one stands for all.
constexpr Quelle quellen[] = {
    {2, "Finanzbuchhaltung"}, {1, "Bilanz"}, {6, "Kennzahlen"}, {4, "Kost 1"}, {5, "Kost 2"}};

bool IsTrue(const PtString& text) {
    return text == "true";
}
PtString Wahr(bool value) {
    return value ? "true" : "false";
}

// The groups of a card, whatever their items are called.
std::vector<const QZXMLItem*> Gruppen(const QZXMLItem& karte) {
    std::vector<const QZXMLItem*> gruppen;
    for (const auto& liste : karte.Items())
        for (const auto& gruppe : liste->Items())
            if (std::ssize(gruppen) < Karte::Gruppen) gruppen.push_back(gruppe.get());
    return gruppen;
}

Karte::sBSCLine ReadZeile(const QZXMLItem& item) {
    Karte::sBSCLine zeile;
    zeile.name = item.Get("Name");
    zeile.individuell = IsTrue(item.Get("Individual"));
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
    zeile.eigeneGrenzen = eigene ? IsTrue(eigene->Text()) : zeile.HasGrenzen();
    return zeile;
}

void WriteZelle(const PtString& definition, bool aktuellerMandant, QZXMLItem& item) {
    WerteDefinition werte;
    TIdentifikation zelle, bis;
    if (!ScanFrom(definition, werte, zelle, bis).Ok()) return;
    const bool inKost = zelle.art == 4 || zelle.art == 5, isKennzahl = zelle.art == 6;
    item.AddItem("Type", QuelleOf(zelle));
    item.AddItem("ActualClient", Wahr(aktuellerMandant));
    item.AddItem("Code1", isKennzahl ? PtString(zelle.kennzahl) : zelle.Hauptnummer().Text());
    item.AddItem("Code2", isKennzahl ? PtString(zelle.schema) : inKost ? zelle.kst.Text() : "0");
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

bool IsVor(const Karte::sBSCMeasure& a, const Karte::sBSCMeasure& b) {
    if (a.erledigt != b.erledigt) return b.erledigt;
    if (a.faellig != b.faellig) return a.erledigt ? a.faellig < b.faellig : a.faellig > b.faellig;
    return a.beschreibung.Compare(b.beschreibung) < 0;
}

} // namespace

PtString QuelleOf(const TIdentifikation& zelle) {
    const auto* const found =
        std::ranges::find(quellen, zelle.IsKonto() ? quellen[0].art : zelle.art, &Quelle::art);
    return found == std::end(quellen) ? PtString() : found->name;
}

Kartengruppen ReadGruppen(const QZXMLItem& karte) {
    Kartengruppen gruppen;
    auto gruppe = gruppen.begin();
    for (const QZXMLItem* const item : Gruppen(karte)) {
        gruppe->name = item->Get("Name");
        gruppe->bild = item->Get("FileName");
        if (const QZXMLItem* const codes = item->SearchSubItem("Codes"))
            for (const auto& code : codes->Items()) gruppe->zeilen.push_back(ReadZeile(*code));
        ++gruppe;
    }
    return gruppen;
}

Massnahmen ReadMassnahmen(const QZXMLItem& karte, std::int32_t gruppe) {
    Massnahmen massnahmen;
    const std::vector<const QZXMLItem*> gruppen = Gruppen(karte);
    const QZXMLItem* const liste = gruppe >= 0 && gruppe < std::ssize(gruppen)
                                       ? gruppen[static_cast<std::size_t>(gruppe)]->SearchSubItem("Measures")
                                       : nullptr;
    if (!liste) return massnahmen;
    constexpr std::int32_t datumLaenge = 10; // a time follows
    for (const auto& item : liste->Items())
        massnahmen.push_back({item->Get("Description"), ReadDate(item->Get("DueDate").Left(datumLaenge)),
                              IsTrue(item->Get("Finished"))});
    std::ranges::sort(massnahmen, IsVor);
    return massnahmen;
}

std::unique_ptr<QZXMLItem> WriteKarte(const Kartengruppen& gruppen, std::int32_t version,
                                      const QZXMLItem& bisher) {
    auto karte = std::make_unique<QZXMLItem>(kartenwurzel);
    if (version > 0) karte->AddItem("Version", version);
    QZXMLItem& liste = karte->AddItem("Groups");
    const std::vector<const QZXMLItem*> bisherige = Gruppen(bisher);
    for (std::size_t i = 0; i < gruppen.size(); ++i) {
        QZXMLItem& item = liste.AddItem("BalancedScoreCardGroupItem");
        item.AddItem("Name", gruppen[i].name);
        item.AddItem("FileName", gruppen[i].bild);
        QZXMLItem& codes = item.AddItem("Codes");
        for (const Karte::sBSCLine& zeile : gruppen[i].zeilen) WriteZeile(zeile, codes);
        const QZXMLItem* const massnahmen =
            i < bisherige.size() ? bisherige[i]->SearchSubItem("Measures") : nullptr;
        if (massnahmen) item.AddItem(massnahmen->Clone());
    }
    return karte;
}

} // namespace analyses

PtString TKostBalancedScoreCard::Encode(const PtString& art, const PtString& code1, const PtString& code2) {
    const auto* const quelle = std::ranges::find_if(
        analyses::quellen, [&](const analyses::Quelle& each) { return art == each.name; });
    if (quelle == std::end(analyses::quellen)) return {};
    TIdentifikation zelle{quelle->art};
    const double nummer = AtofC(code1.Utf8());
    if (zelle.art == 6) {
        zelle.SetKennzahl(code2.ToInt(), code1.ToInt());
    } else if (zelle.art == 4 || zelle.art == 5) {
        zelle.zeile = nummer;
        zelle.kst = AtofC(code2.Utf8());
    } else {
        zelle.konto = nummer;
    }
    return PrintTo({}, zelle, zelle);
}

} // namespace zerna
