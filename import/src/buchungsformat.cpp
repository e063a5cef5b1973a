/*
 * Turns one section of a settings file into a Buchungsformat and answers what such a section may
 * say. ReadFormatDescription first reads which field stands in which column, then cuts the list to
 * the format's column count, and only then reads the ends of fixed columns, since these go by the
 * final list. Fields that lose their column are kept in ohneSpalte, so that Ungenutzte can name
 * them. The table of field names joins it all: its order gives the numbers of Importfeld, and its
 * words are the keys in the settings.
 */
#include "import/buchungsformat.h"

#include "cfgsvc/settings.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <string_view>

inline namespace zerna {

namespace {

// In the order of their numbers, from 1.
constexpr const char* feldnamen[] = {
    "Kost",           "Kostenart",
    "Integration",    "FremdktoKA",
    "Kostenstelle",   "Betrag",
    "Text",           "Art",
    "Menge",          "DatumBuch",
    "DatumBeleg",     "BelegNummer",
    "Waehrung",       "BedCol0",
    "BedCol1",        "BedCol2",
    "GegenKSt",       "GegenKoA",
    "KoABez",         "KStBez",
    "Verantwortlich", "KStKurzBez",
    "KoAKurzBez",     "UnterKonto",
    "TypeSoHaAB",     "Kommentar",
    "Mandant",        "KStAndererKostKreis",
    "PlanBetrag",     "IniWert0",
    "IniWert1",       "IniWert2",
    "Prozent1",       "Prozent2",
    "Betrag2",        "Buchungsmonat",
    "Buchungsjahr",   "LeitKSt",
    "Startdatum",     "Abgerechnet",
    "Sperrdatum",     "Vorjahresvortrag",
    "KStNotiz",       "Kategorie1",
    "Kategorie2",     "Kategorie3",
    "Kategorie4",     "Kategorie5",
    "Kategorie6",     "Kategorie7",
    "Kategorie8",     "Kategorie9",
    "Kategorie10",    "KStAndererKostKreisBez",
    "KStType",
};
// A name too many or too few stops the build here. Two names in the wrong order do not: each field
// would then read the other's column.
static_assert(std::size(feldnamen) == static_cast<std::size_t>(Importfeld::KStType));

// What a section may say besides its columns, in small letters. "EndPos" has a column's number behind it.
constexpr std::string_view zahlen =
    " maxpos ignorerows kostkreis artallgem kstnull systembuchungen scalebetrag ";
// These take YES or NO. In all three lists each word has a space on both sides, also at the ends
// and where two literals meet, because Nennt looks for a name between spaces.
constexpr std::string_view schalter = " fixedsize anlagekst anlagekoa bezeichnungaktualisieren "
                                      "kategorienaktualisieren converttoansi ist vorzeichenumkehr ";
constexpr std::string_view weitere =
    " separator dezimal waehrungallgem fremdsystem sonderformat datumformat "
    "zeileformat ausgleichsbuchungen betrag12 kommentar12 salden ini0 ini1 ini2 ";

// Matches whole words: "AnlageKSt" is found as " anlagekst ", but "KSt" is not found inside it. An
// empty name becomes two spaces, which no list has.
bool Nennt(std::string_view einstellungen, const PtString& name) {
    return einstellungen.find(" " + name.ToLower().Utf8() + " ") != std::string_view::npos;
}

bool IsSpaltenangabe(const PtString& name) {
    return name.ToLower().StartsWith("endpos") || std::ranges::any_of(feldnamen, [&](const char* feld) {
               return name.ToLower() == PtString(feld).ToLower();
           });
}

constexpr std::int32_t meisteSpalten = 50;

// A section of the settings.
class Abschnitt {
public:
    // Keeps references to both arguments, so they must outlive it.
    Abschnitt(const Path& datei, const PtString& name)
        : m_datei(datei)
        , m_name(name) {}

    std::int32_t Zahl(const char* key) const { return GetIniWert(m_name, key, 0, m_datei); }
    PtString Text(const char* key, std::int32_t longest = 499) const { return Text(key, {}, longest); }
    // In any letter case.
    bool IsJa(const char* key) const { return Text(key).ToUpper() == "YES"; }

    // These fall back to the section "Default".
    PtString TextOderDefault(const char* key) const {
        // Default is looked up first and handed on as the fallback, so NO in the section itself
        // beats YES in Default.
        return Text(key, GetIniEinstellung("Default", key, {}, m_datei, 499), 499);
    }
    bool IsYes(const char* key) const { return TextOderDefault(key) == "YES"; }
    std::int32_t ZahlOderDefault(const char* key) const { return TextOderDefault(key).ToInt(); }

private:
    PtString Text(const char* key, const PtString& fallback, std::int32_t longest) const {
        return GetIniEinstellung(m_name, key, fallback, m_datei, longest);
    }

    const Path& m_datei;
    const PtString& m_name;
};

// The settings give a column to each field, the format needs a field for each column. "Betrag"
// with 3 thus becomes spalten[2] = Betrag.
void ReadSpalten(const Abschnitt& abschnitt, Buchungsformat& out) {
    out.spalten.assign(meisteSpalten, Importfeld::Keines);
    out.ohneSpalte.clear();
    std::int32_t feld = 0;
    for (const char* const name : feldnamen) {
        ++feld;
        const std::int32_t spalte = abschnitt.Zahl(name);
        if (spalte <= 0) continue;
        // Starts as the field itself, and so goes to ohneSpalte if its column is beyond the list.
        // Otherwise the swap leaves here what stood in the column before, Keines if it was free.
        // With Kostenart and Betrag both at 2, Betrag comes later, takes spalten[1] and drives out
        // Kostenart.
        auto verdraengt = static_cast<Importfeld>(feld);
        if (spalte < meisteSpalten) std::swap(out.spalten[static_cast<std::size_t>(spalte - 1)], verdraengt);
        if (verdraengt != Importfeld::Keines) out.ohneSpalte.push_back(verdraengt);
    }
}

// Needs the list at its full length, as ReadSpalten leaves it, for the clamp keeps the end inside
// just that length. A negative count gives no columns, one above the limit all of them.
void BegrenzeSpalten(std::int32_t anzahl, Buchungsformat& out) {
    const auto ende = out.spalten.begin() + std::clamp(anzahl, 0, meisteSpalten);
    // Before the erase, while the fields are still there: with five columns, a Text in column 7
    // moves to ohneSpalte.
    std::copy_if(ende, out.spalten.end(), std::back_inserter(out.ohneSpalte),
                 [](Importfeld feld) { return feld != Importfeld::Keines; });
    out.spalten.erase(ende, out.spalten.end());
}

// One end for each column left, in the same order, so enden[0] belongs to spalten[0]. Without
// fixed width the list stays empty.
void ReadEnden(const Abschnitt& abschnitt, Buchungsformat& out) {
    out.enden.clear();
    for (std::size_t spalte = 1; out.festeBreite && spalte <= out.spalten.size(); ++spalte)
        out.enden.push_back(abschnitt.Text(("EndPos" + PtString(spalte)).Utf8().c_str(), 9).ToInt());
}

void ReadZahlenformat(const Abschnitt& abschnitt, Buchungsformat& out) {
    out.dezimalzeichen = abschnitt.TextOderDefault("Dezimal").StartsWith(".") ? "." : ",";
    out.tausenderzeichen = out.dezimalzeichen == "," ? "." : ",";
    out.skalierung = ConvertATOF(abschnitt.TextOderDefault("ScaleBetrag"));
}

bool IsGenutzt(Importfeld feld, const Buchungsformat& format) {
    const bool stellen = format.legeKostenstellenAn || format.aktualisiereNamen;
    const bool werte = format.HatWerte(), buchungen = werte && !format.IsPlan();
    switch (feld) {
    case Importfeld::Kostenart:
        return werte || format.legeKostenartenAn;
    case Importfeld::Kostenstelle:
        return werte || stellen;
    case Importfeld::FremdktoKA:
    case Importfeld::Integration:
    case Importfeld::Betrag:
    case Importfeld::Art:
    case Importfeld::Waehrung:
        return werte;
    case Importfeld::UnterKonto:
    case Importfeld::TypeSoHaAB:
        return werte && format.Enthaelt(Importfeld::FremdktoKA);
    // The posting date comes either from one column or from month and year, so a format with both
    // always has one group unused.
    case Importfeld::DatumBuch:
        return werte && !format.BuchungsdatumGesplittet();
    case Importfeld::Buchungsmonat:
    case Importfeld::Buchungsjahr:
        return werte && format.BuchungsdatumGesplittet();
    case Importfeld::Kommentar:
        return werte && format.IsPlan();
    case Importfeld::Text:
    case Importfeld::Menge:
    case Importfeld::DatumBeleg:
    case Importfeld::BelegNummer:
    case Importfeld::GegenKSt:
    case Importfeld::GegenKoA:
        return buchungen;
    case Importfeld::KoABez:
    case Importfeld::KoAKurzBez:
        return format.legeKostenartenAn;
    case Importfeld::KStType:
        return format.legeKostenstellenAn;
    case Importfeld::Abgerechnet:
    case Importfeld::Sperrdatum:
    case Importfeld::Vorjahresvortrag:
        return format.aktualisiereNamen;
    case Importfeld::KStBez:
    case Importfeld::KStKurzBez:
    case Importfeld::Verantwortlich:
    case Importfeld::LeitKSt:
    case Importfeld::Startdatum:
    case Importfeld::KStNotiz:
        return stellen;
    // Keines has to be true: Ungenutzte asks about empty columns too, and would list them
    // otherwise.
    case Importfeld::Keines:
    case Importfeld::Kost:
    case Importfeld::Mandant:
    case Importfeld::BedCol0:
    case Importfeld::BedCol1:
    case Importfeld::BedCol2:
        return true;
    default: // the rest is for exports, and categories belong to cost centres
        return stellen && feld >= Importfeld::Kategorie1 && feld <= Importfeld::Kategorie10;
    }
}

} // namespace

Status ReadFormatDescription(const Path& datei, const PtString& name, Buchungsformat& out, bool mitMenge) {
    const Abschnitt abschnitt(datei, name);
    ReadSpalten(abschnitt, out);
    // Asked before the cut: a quantity in column 12 of a format with MaxPos 10 is not missing, but
    // shows up in Ungenutzte.
    const bool fehlt = mitMenge && !out.Enthaelt(Importfeld::Menge);
    BegrenzeSpalten(abschnitt.ZahlOderDefault("MaxPos"), out);

    const PtString trenner = abschnitt.TextOderDefault("Separator");
    // Any text other than TAB and a comma, and none too, means a semicolon.
    out.trenner = trenner == "TAB" ? '\t' : trenner == "," ? ',' : ';';
    out.festeBreite = abschnitt.IsYes("Fixedsize");
    ReadEnden(abschnitt, out);
    ReadZahlenformat(abschnitt, out);
    out.kopfzeilen = abschnitt.ZahlOderDefault("Ignorerows");
    out.kreis = abschnitt.ZahlOderDefault("Kostkreis");
    out.art = abschnitt.ZahlOderDefault("ArtAllgem");
    out.waehrung = abschnitt.TextOderDefault("WaehrungAllgem");
    out.fremdsystem = abschnitt.TextOderDefault("Fremdsystem");
    out.legeKostenstellenAn = abschnitt.IsYes("AnlageKSt");
    out.legeKostenartenAn = abschnitt.IsYes("AnlageKoA");
    out.aktualisiereNamen = abschnitt.IsYes("BezeichnungAktualisieren");
    out.aktualisiereKategorien = abschnitt.IsYes("KategorienAktualisieren");
    out.oem = abschnitt.IsYes("ConvertToAnsi");
    out.istwerte = abschnitt.IsYes("Ist");
    out.vorzeichenumkehr = abschnitt.IsYes("Vorzeichenumkehr");

    out.sonderformat = abschnitt.Text("Sonderformat", 9);
    out.datumformat = abschnitt.Text("Datumformat", 19);
    out.zeilenmaske = abschnitt.Text("ZeileFormat");
    out.ohneKostenstelle = abschnitt.Zahl("KStNull");
    out.ausgleichsbuchungen =
        abschnitt.Zahl("Ausgleichsbuchungen") != 0 || abschnitt.Text("Ausgleichsbuchungen") == "YES";
    // Or-ed, as are the next two: the section can switch them on, but not off when the caller has
    // set them.
    out.zwoelfBetraege = out.zwoelfBetraege || abschnitt.IsJa("Betrag12");
    out.zwoelfKommentare = out.zwoelfKommentare || abschnitt.IsJa("Kommentar12");
    out.salden = out.salden || abschnitt.IsJa("Salden");
    out.iniVerweise[0] = abschnitt.Text("Ini0");
    out.iniVerweise[1] = abschnitt.Text("Ini1");
    out.iniVerweise[2] = abschnitt.Text("Ini2");
    return fehlt ? MengeFehlt : Status::Done;
}

bool Buchungsformat::Enthaelt(Importfeld feld) const {
    return std::ranges::find(spalten, feld) != spalten.end();
}

// First the fields without a column, then those whose column the switches make useless. No name
// comes twice, because reading puts each field in one of the two lists only.
std::vector<PtString> Buchungsformat::Ungenutzte() const {
    std::vector<Importfeld> felder = ohneSpalte;
    std::ranges::copy_if(spalten, std::back_inserter(felder),
                         [&](Importfeld feld) { return !IsGenutzt(feld, *this); });
    std::vector<PtString> namen;
    for (const Importfeld feld : felder) namen.push_back(GetDataEntry(static_cast<std::int32_t>(feld)));
    return namen;
}

bool FormatContains(const Buchungsformat* format, std::int32_t feld) {
    return format && format->Enthaelt(static_cast<Importfeld>(feld));
}

bool IsFormatangabe(const PtString& name) {
    return IsSpaltenangabe(name) || Nennt(zahlen, name) || Nennt(schalter, name) || Nennt(weitere, name);
}

bool IsFormatwert(const PtString& name, const PtString& wert) {
    if (wert.IsEmpty()) return true;
    if (Nennt(schalter, name)) return wert == "YES" || wert == "NO";
    if (!IsSpaltenangabe(name) && !Nennt(zahlen, name)) return true;
    // The first digit must stand at the very start, or right behind a minus: "12" gives 0 and
    // "-12" gives 1, while "x1" gives 1 without a minus and is refused. The rest is left open, so
    // "0,01" passes for ScaleBetrag.
    return wert.Utf8().find_first_of("0123456789") == (wert.StartsWith("-") ? 1 : 0);
}

PtString GetDataEntry(std::int32_t feld) {
    return feld >= 1 && feld <= std::ssize(feldnamen) ? feldnamen[feld - 1] : PtString();
}

} // namespace zerna
