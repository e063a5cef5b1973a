// The catalogue of functions, in the order in which the host shows them.
#include "project/workitems.h"

#include <algorithm>
#include <array>

// Registers the controlling functions with the host and tells it how each one is started. One
// constant table holds the fixed data of the items. LoadItems walks it from top to bottom and adds
// each item with a link that LinkOf derives from the number; GetSpecialFunction looks up the same
// table by number and returns the way of starting. The two calls share nothing but that table, so
// neither has to come first.
inline namespace zerna {

namespace {

using Typ = TWorkItem::Typ;

// Group names go to the host as plain text. The entries refer to these constants instead of
// repeating the words, so a new spelling here reaches the whole group, and a typing slip can't
// split one.
constexpr const char* infos = "Infos / Auswertungen";
constexpr const char* werkzeuge = "Controlling-Werkzeuge";
constexpr const char* premium = "Premium-Auswertungen";
constexpr const char* planung = "Planung";
constexpr const char* istdaten = "Istdaten";
constexpr const char* verarbeitung = "Verarbeitung";
constexpr const char* stammdaten = "Stammdaten";

// How the host starts an item, see GetSpecialFunction.
constexpr TWorkItemDictionaryItem::SpectialFunction nachLink = 0, eigene = 2;

// One entry of the catalogue. The table fills it by position, so a member inserted in the middle
// shifts the values of all entries, while one added at the end is zero where an entry leaves it
// out. titel, gruppe and beschreibung share a type, so the compiler would not notice two of them
// swapped. The pointers refer to string literals, which live as long as the program; nobody owns
// or frees them.
struct Eintrag {
    // Must be unique: GetSpecialFunction stops at the first match, so a second entry with the same
    // number would be added, but its start would never be found.
    std::int32_t id;
    // Titles and descriptions contain umlauts in plain char literals, so the bytes that reach
    // AddItem depend on the encoding in which this source is saved and compiled.
    const char* titel;
    Typ typ;
    // A label only; the entries of a group need not stand together. The group of 1003 is
    // interrupted by 1089 and resumes with 1004.
    const char* gruppe;
    // Independent of the link: entries marked eigene are given one too, such as 1018, for which
    // LinkOf returns the ordinary one.
    TWorkItemDictionaryItem::SpectialFunction start;
    const char* beschreibung;
};

// The order of the entries is the order of the AddItem calls, so sorting them by number or group
// would rearrange what the host receives. The numbers follow no sequence: 1017 is followed by 1023
// and then by 1003. For a new function an entry here is enough if it is offered and uses the
// ordinary link; otherwise LoadItems or LinkOf has to know its number as well.
constexpr Eintrag katalog[] = {
    {1013, "Info", Typ::Auswertung, infos, eigene,
     "In den Dialogauswertungen kann die Auswertungsstruktur per rechtem Mausklick auf einer Spalten- oder "
     "Zeilenbezeichnung direkt angepasst werden."},
    {1014, "KSt-Übersicht", Typ::Auswertung, infos, eigene,
     "Zeigt eine Zeile für mehrere Kostenstellen nebeneinander."},
    {1015, "KSt-Übersicht mit Konten", Typ::Auswertung, infos, nachLink,
     "Zeigt die Kostenstellen mit den Konten, aus denen ihre Werte stammen."},
    {1016, "Kostenarteninfo", Typ::Auswertung, infos, eigene,
     "Zeigt die Werte einer Kostenart über die Monate eines Wirtschaftsjahres."},
    {1017, "KoA-Übersicht", Typ::Auswertung, infos, eigene,
     "Vergleicht die Kostenarten mehrerer Kostenstellen."},
    {1023, "Datenaktualisierung", Typ::Funktion, "", nachLink,
     "Leeren des Zwischenspeichers, um das Auslesen der aktuellen Daten aus der Datenbank zu erzwingen. "
     "Geöffnete Auswertungen sind danach mit F5 zu aktualisieren."},
    {1003, "Abweichungsanalyse", Typ::Auswertung, werkzeuge, eigene,
     "Zeigt, wo die Istwerte vom Plan oder vom Vorjahr abweichen."},
    {1018, "Break-Even", Typ::Auswertung, werkzeuge, eigene,
     "Ermittelt den Umsatz, ab dem ein Gewinn entsteht."},
    {1019, "Ad-hoc", Typ::Auswertung, werkzeuge, nachLink,
     "Stellt Zeilen und Spalten für eine einzelne Fragestellung frei zusammen."},
    {1089, "Kategorien KSt-Übersicht", Typ::Auswertung, infos, eigene,
     "Zeigt die Kostenstellen, zusammengefasst nach ihren Kategorien."},
    {1090, "Kategorien KoA-Info", Typ::Auswertung, infos, eigene,
     "Zeigt die Werte einer Kostenart je Kategorie."},
    {1091, "Kategorien KoA-Übersicht", Typ::Auswertung, infos, eigene,
     "Vergleicht die Kostenarten mehrerer Kategorien."},
    {1056, "Portfolio", Typ::Auswertung, premium, eigene,
     "Ordnet Kostenstellen nach zwei Kennzahlen in einem Portfolio an."},
    {1060, "ABC-Portfolio", Typ::Auswertung, premium, eigene,
     "Teilt Kostenstellen oder Kostenarten nach ihrem Gewicht in die Klassen A, B und C ein."},
    {1063, "KPI-Trends", Typ::Auswertung, premium, eigene,
     "Zeigt, wie sich die wichtigsten Kennzahlen entwickeln."},
    {1065, "Key Business Drivers", Typ::Auswertung, premium, nachLink,
     "Zeigt, welche Größen das Ergebnis am stärksten beeinflussen."},
    {1083, "Risikoerfassung", Typ::Auswertung, premium, nachLink,
     "Risiken mit Schadenshöhe und Eintrittswahrscheinlichkeit erfassen."},
    {1084, "Risikoanalyse", Typ::Auswertung, premium, nachLink,
     "Risiken nach Höhe und Wahrscheinlichkeit auswerten."},
    {1085, "Risikosimulation", Typ::Auswertung, premium, eigene,
     "Die Wirkung der Risiken auf den Plan simulieren."},
    {1087, "Risikoüberwachung", Typ::Auswertung, premium, nachLink, "Risiken überwachen."},
    {1004, "Prognose", Typ::Auswertung, werkzeuge, eigene,
     "Rechnet das Ergebnis des Wirtschaftsjahres aus Ist- und Planwerten hoch."},
    {1059, "Prognosevergleich", Typ::Auswertung, werkzeuge, eigene,
     "Vergleicht Prognosen verschiedener Stände."},
    {1058, "Rolling Forecast", Typ::Auswertung, werkzeuge, eigene,
     "Die Prognose reicht immer gleich weit voraus, auch über das Jahresende hinweg."},
    {1054, "Zielerreichung", Typ::Auswertung, premium, eigene,
     "Zeigt, wie weit die Ziele des Wirtschaftsjahres erreicht sind."},
    {1061, "Flexible Prognose", Typ::Auswertung, premium, eigene,
     "Prognose, deren Verfahren für jede Zeile gewählt werden kann."},
    {1064, "Rollierender Rückblick", Typ::Auswertung, premium, eigene,
     "Die vergangenen 23 Monate zeigen als 12 * 12 Monatsperioden einen Trend."},
    {1005, "Liquiditätsvorschau", Typ::Auswertung, werkzeuge, eigene,
     "Zeigt aus Planwerten und Zahlungsweisen, wie sich die flüssigen Mittel entwickeln."},
    {1092, "Kurzfristiges Cash Management", Typ::Auswertung, werkzeuge, nachLink,
     "Zeigt Ein- und Auszahlungen der nächsten Wochen."},
    {1001, "Balanced Scorecard", Typ::Auswertung, werkzeuge, nachLink,
     "Bewertet Kennzahlen in vier Gruppen und verfolgt die Maßnahmen dazu."},
    {1002, "Return on Investment", Typ::Auswertung, werkzeuge, nachLink,
     "Zerlegt die Rendite des eingesetzten Kapitals in ihre Bestandteile."},
    {1006, "Kalmeroth Berichte", Typ::Auswertung, werkzeuge, nachLink,
     "Berichte von Kalmeroth mit den Daten des Mandanten öffnen."},
    {1051, "Bericht definieren", Typ::Auswertung, werkzeuge, eigene,
     "Zeilen, Spalten und Aufbau eigener Berichte festlegen."},
    {1020, "Jobdialog", Typ::Auswertung, infos, eigene,
     "Mehrere Auswertungen auswählen und in einem Lauf ausgeben."},
    {1022, "Export", Typ::Funktion, infos, eigene, "Auswertungen in Dateien für andere Programme ausgeben."},
    {1021, "Auswertungsstamm", Typ::Erfassung, infos, nachLink, "Einstellungen der Auswertungen verwalten."},
    {1007, "Planerfassung", Typ::Erfassung, planung, eigene,
     "Planwerte je Kostenstelle und Kostenart erfassen."},
    {1011, "Planhochrechnung / Jahreswechsel", Typ::Funktion, planung, eigene,
     "Aus den Werten eines Wirtschaftsjahres den Plan des nächsten errechnen."},
    {1012, "Saisonkurve", Typ::Erfassung, planung, nachLink,
     "Festlegen, wie sich Jahreswerte auf die Monate verteilen."},
    {1088, "Übernahme Daten Tresovia", Typ::Funktion, planung, nachLink,
     "Verträge und Darlehen aus Tresovia in den Plan übernehmen."},
    {1008, "Detailpläne", Typ::Erfassung, planung, nachLink,
     "Planwerte aus Personal, Artikeln, Investitionen und anderen Einzelheiten ermitteln."},
    {1009, "Alternativpläne", Typ::Funktion, planung, nachLink,
     "Neben dem Originalplan können bis zu 30 Alternativpläne angelegt werden."},
    {1010, "Planumlagen", Typ::Funktion, planung, eigene, "Umlagen im Plan durchführen."},
    {1049, "Planung für Bereich", Typ::Erfassung, planung, nachLink,
     "Planwerte für einen Bereich erfassen und auf seine Kostenstellen verteilen."},
    {1082, "Plan-Schnellerfassung", Typ::Erfassung, planung, nachLink,
     "Planwerte vieler Kostenstellen in einer Tabelle erfassen."},
    {1031, "Statistikwerte", Typ::Erfassung, istdaten, eigene,
     "Mengen und andere Statistikwerte je Kostenstelle erfassen."},
    {1086, "Statistikwerte-Schnellerfassung", Typ::Erfassung, istdaten, nachLink,
     "Statistikwerte vieler Kostenstellen in einer Tabelle erfassen."},
    {1024, "Buchen", Typ::Funktion, istdaten, nachLink, "Belege auf Kostenstellen und Kostenarten buchen."},
    {1025, "Umbuchen", Typ::Funktion, istdaten, nachLink,
     "Beträge von einer Kostenstelle auf eine andere umbuchen."},
    {1026, "Manuelle Umlage", Typ::Funktion, istdaten, nachLink,
     "Einen Betrag von Hand auf mehrere Kostenstellen umlegen."},
    {1027, "Dauerbuchungen", Typ::Funktion, istdaten, nachLink,
     "Buchungen verwalten, die sich regelmäßig wiederholen."},
    {1028, "Systembuchungen", Typ::Funktion, istdaten, nachLink,
     "Buchungen ansehen, die das System erzeugt hat."},
    {1053, "Ist-Schnellerfassung", Typ::Erfassung, istdaten, nachLink,
     "Istwerte vieler Kostenstellen in einer Tabelle erfassen."},
    {1029, "Erfassungsjournal", Typ::Auswertung, istdaten, nachLink,
     "Listet die Belege, die noch nicht gebucht sind."},
    {1030, "Buchungsjournal", Typ::Auswertung, istdaten, nachLink, "Listet die gebuchten Belege."},
    {1032, "Jobkette", Typ::Erfassung, verarbeitung, eigene, "Mehrere Funktionen hintereinander ausführen."},
    {1033, "Monatswechsel", Typ::Funktion, verarbeitung, nachLink,
     "Einen Monat abschließen und zum nächsten wechseln."},
    {1034, "LeitKSt kopieren", Typ::Funktion, verarbeitung, nachLink,
     "Einstellungen und Planwerte der Leitkostenstelle auf andere kopieren."},
    {1035, "Verteilung", Typ::Funktion, verarbeitung, nachLink,
     "Beträge nach den Schlüsseln des Verteilungsstamms verteilen."},
    {1036, "AfA buchen", Typ::Funktion, verarbeitung, nachLink,
     "Abschreibungen der Anlagen auf die Kostenstellen buchen."},
    {1037, "Umlagen", Typ::Funktion, verarbeitung, nachLink, "Die Umlagen eines Monats durchführen."},
    {1038, "Export Buchungen / Salden", Typ::Funktion, verarbeitung, nachLink,
     "Buchungen oder Salden für andere Programme ausgeben."},
    {1039, "Import", Typ::Funktion, verarbeitung, eigene,
     "Buchungen, Planwerte oder Stammdaten aus Dateien einlesen."},
    {1040, "Konsolidierung", Typ::Funktion, verarbeitung, nachLink,
     "Die Werte mehrerer Mandanten zusammenführen."},
    {1041, "KSt / Bereiche", Typ::Erfassung, stammdaten, nachLink,
     "Kostenstellen und Bereiche anlegen und ändern."},
    {1042, "Modelldaten", Typ::Funktion, stammdaten, nachLink,
     "Stammdaten mit einem Modell der Kanzlei abgleichen."},
    {1043, "Firmenstamm", Typ::Funktion, stammdaten, eigene,
     "Einstellungen des Mandanten und seiner Kostenkreise ändern."},
    {1044, "Zeilenstamm", Typ::Erfassung, stammdaten, eigene,
     "Kostenarten, Ergebnis-, Umlage- und Statistikzeilen anlegen und ändern."},
    {1045, "Verteilungsstamm", Typ::Erfassung, stammdaten, nachLink,
     "Schlüssel anlegen, nach denen Beträge auf Kostenstellen verteilt werden."},
    {1046, "Stammdatenlisten", Typ::Funktion, stammdaten, nachLink, "Stammdaten als Listen ausgeben."},
    {1050, "Wirtschaftsjahre verwalten", Typ::Funktion, stammdaten, eigene,
     "Wirtschaftsjahre anlegen, ändern und löschen."},
    {1047, "Pflegeprogramme", Typ::Funktion, stammdaten, nachLink, "Daten prüfen und bereinigen."},
    {1048, "Konsolidierungsstamm", Typ::Erfassung, stammdaten, nachLink,
     "Festlegen, welche Mandanten zusammengeführt werden."},
    {1128, "Kanzleistempelzuordnung", Typ::Funktion, stammdaten, nachLink, "Kanzleistempelverwaltung"},
    {1069, "Fremdsprachenverwaltung", Typ::Erfassung, stammdaten, nachLink,
     "Verwaltung der englischen Übersetzungen."},
};

// Must agree with the numbers in the table, which the compiler doesn't check. If one is changed
// there and not here, the item silently gets the treatment of an ordinary one.
constexpr std::int32_t datenaktualisierung = 1023, risikoueberwachung = 1087, kanzleistempel = 1128;

// Goes by the number alone and doesn't consult the table, so it answers for unknown numbers too.
// The result is a string literal that the caller must not free. The parts in $( ) are passed on as
// they stand; nothing here fills them in.
const char* LinkOf(std::int32_t id) {
    // The host knows these by a name with a blank.
    constexpr std::array mitLeerzeichen{datenaktualisierung, 1083, 1084, 1085, 1069};
    // Decided first, because this link has another target and more placeholders than the pair
    // below.
    if (id == kanzleistempel)
        return "velmora-net://Tarnlink/App/Global/Kanzleistempelzuordnung?$(MANDANT)?$(Benutzer)?$(PW)"
               "#Initialize";
    // The count is 0 or 1 and serves as yes or no. 1084 is in the list and gets the text with the
    // blank before the question mark; 1087, though also a risk item, is not and gets the other.
    // The texts differ in nothing else, so the blank is easily lost when tidying up.
    return std::ranges::count(mitLeerzeichen, id) ? "velmora://Controlling ?mandant=$(MANDANT)"
                                                  : "velmora://Controlling?mandant=$(MANDANT)";
}

} // namespace

// Each call adds the whole table and doesn't check for items added earlier.
Status TWorkItemDictionaryItem18::LoadItems() {
    for (const Eintrag& item : katalog) {
        // False for 1023 and 1087, true for the rest, such as 1013. The two are still handed over,
        // and GetSpecialFunction finds them like the others.
        const bool angeboten = item.id != datenaktualisierung && item.id != risikoueberwachung;
        // start is not among the arguments; it is available through GetSpecialFunction only.
        AddItem(item.id, item.titel, LinkOf(item.id), item.beschreibung, item.typ, angeboten, item.gruppe);
    }
    return Status::Done;
}

// out is set on every path, and the status is Done even for an unknown number, so a caller can't
// tell that case from an item started by its link. 1018 gives eigene, 1019 gives nachLink, and so
// does a number like 9999.
Status TWorkItemDictionaryItem18::GetSpecialFunction(std::int32_t id, SpectialFunction& out) {
    // A linear search by the member id, so the table needs no sorting. The pointer leads into
    // static data and stays valid.
    const auto* const item = std::ranges::find(katalog, id, &Eintrag::id);
    // Without a match the pointer stands behind the last entry and must not be followed, hence the
    // test first.
    out = item == std::end(katalog) ? nachLink : item->start;
    return Status::Done;
}

} // namespace zerna
