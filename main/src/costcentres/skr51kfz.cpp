/*
 * Splits eight-digit cost centre numbers into brand, location and three characteristics and turns
 * these into a name, into category values or into sample numbers. Brands, makers' keys and
 * locations come from a text setting of the Kostkreis, which LiesStamm and SchreibeStamm
 * translate; characteristics come from CSV files, first the standard ones, then those of each
 * brand's maker. Initialize loads both, and the methods that answer from loaded data call Bereit
 * first, which loads again when the setting has changed. TexteOf and WertOf rely on that and on a
 * known brand, which Zerlege checks.
 */
#include "costcentres/skr51kfz.h"

#include "cfgsvc/destinations.h"
#include "project/kostkreis.h"
#include "utilbox/failedread.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/textfile.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <limits>
#include <unordered_set>

inline namespace zerna {

namespace {

// What a part of a number weighs in it, and how many values it has.
constexpr std::uint32_t gewicht[] = {10'000'000, 1'000'000, 10'000, 100, 1};
// Each weight is the product of all ranges behind it, so the parts fill the digits without gaps:
// 1, 1, 2, 2 and 2 places.
constexpr std::uint32_t umfang[] = {10, 10, 100, 100, 100};
// The category's value for location 0, because 0 is no value. No location has this number.
constexpr std::uint32_t standortNull = 10;

constexpr const char* merkmalkopf = "KRM-ID;KRM-Typ;Teil-KSt;Teil-Bez";
constexpr const char* stammkopf = "KRM-ID;KRM-Typ;Teil-KSt;Teil-Bez;Herstellerschlüssel";
// Behind the first column this is stammkopf's layout, which lets GetDataToConvert cut that column
// off and keep the rest as a setting text.
constexpr const char* konvertierungskopf = "Mandant;KRM-ID;KRM-Typ;Teil-KSt;Teil-Bez;Herstellerschlüssel";
// Belongs to brand 0 and is no real key for IsSchluessel; Vierstellig also cuts its leading zeros
// from here.
constexpr const char* ohneSchluessel = "0000";

constexpr std::int32_t mandantendaten = 19, installation = 21; // destinations

Path Ordner(std::int32_t ziel) {
    return CDestinationManager::Get(ziel) / "import/kost/skr51-kfz-branche";
}

PtString TextOf(const TKostSKR51Kfz::Texte& texte, std::int32_t nummer) {
    const auto text = texte.find(nummer);
    return text == texte.end() ? PtString() : text->second;
}

// --- lines

// Those behind the header, up to an empty one.
std::vector<PtString> Datenzeilen(std::vector<PtString> zeilen, const char* kopf) {
    // An empty first line leaves nothing. A first line other than the header is kept as data, as
    // settings are stored without one.
    zeilen.erase(std::ranges::find(zeilen, PtString()), zeilen.end());
    if (!zeilen.empty() && zeilen.front() == kopf) zeilen.erase(zeilen.begin());
    return zeilen;
}

// zeilen must come in empty, since the header is looked for at the very front. Lines read before a
// failure stay in it.
Status LiesDatei(const Path& datei, const char* kopf, std::vector<PtString>& zeilen) {
    TextReader text;
    Status gelesen = text.Open(datei);
    for (PtString zeile; gelesen.Ok() && text.ReadLine(zeile);) zeilen.push_back(zeile);
    zeilen = Datenzeilen(std::move(zeilen), kopf);
    return gelesen |= FailedRead::Answer();
}

struct Eintrag {
    std::int32_t teil; // Teile for a word that says nothing to us
    std::int32_t nummer;
    PtString text;
    PtString schluessel;
};

// None where the number can't be one: of a characteristic the last two digits count, brands and locations
// have one.
std::optional<Eintrag> LiesEintrag(const PtString& zeile, bool merkmal) {
    // Column 0 is never read. A missing column counts as empty, so short lines pass as long as
    // they have a number.
    enum Spalte : std::size_t { Typ = 1, Nummer, Text, Schluessel };
    const std::vector<PtString> felder = zeile.Split(';');
    const auto feld = [&](Spalte spalte) { return spalte < felder.size() ? felder[spalte] : PtString(); };
    // A characteristic's '1234' counts as 34; a brand or location 12 is refused, because it has
    // one digit in the number.
    const std::optional<std::uint32_t> nummer = ParseNumber32(merkmal ? feld(Nummer).Right(2) : feld(Nummer));
    if (!nummer || (!merkmal && *nummer > 9)) return std::nullopt;
    std::int32_t teil = 0;
    while (teil < TKostSKR51Kfz::Teile && !(feld(Typ) == TKostSKR51Kfz::NameOf(teil))) ++teil;
    return Eintrag{teil, static_cast<std::int32_t>(*nummer), feld(Text), feld(Schluessel)};
}

Status FalschesFormat(const PtString& was, const char* kopf) {
    GetMessageQueue().Error() << was << " fehlerhaft.\nDas Format lautet: '" << kopf << "'";
    return TKostSKR51Kfz::FalschesFormat;
}

// Adds the characteristics in a file. One that is there already gets the file's text.
Status LiesMerkmale(const Path& datei, std::array<TKostSKR51Kfz::Texte, TKostSKR51Kfz::Teile>& out) {
    const PtString name = "Die Datei '" + datei.Text() + "'";
    std::vector<PtString> zeilen;
    if (!LiesDatei(datei, merkmalkopf, zeilen).Ok()) {
        GetMessageQueue().Error() << name << " konnte nicht geöffnet werden.";
        return TKostSKR51Kfz::NichtLesbar;
    }
    for (const PtString& zeile : zeilen) {
        const auto eintrag = LiesEintrag(zeile, true);
        if (!eintrag) return FalschesFormat(name + " hat das falsche Format oder ist", merkmalkopf);
        // Brands and locations in such a file are passed over, as they come from the setting. An
        // empty text is taken too and makes the characteristic void, see IsGueltig. After a bad
        // line, those before it stay in out.
        if (eintrag->teil >= TKostSKR51Kfz::Herkunft && eintrag->teil < TKostSKR51Kfz::Teile)
            out[static_cast<std::size_t>(eintrag->teil)][eintrag->nummer] = eintrag->text;
    }
    if (!zeilen.empty()) return Status::Done;
    GetMessageQueue().Error() << name << " hat keinen Inhalt.";
    return TKostSKR51Kfz::NichtLesbar;
}

// --- makers' keys

PtString Vierstellig(const PtString& schluessel) {
    // '12' becomes '0012', and an empty key '0000'.
    return PtString(ohneSchluessel).Mid(schluessel.Length()) + schluessel;
}

bool IsSchluessel(const PtString& vierstellig) {
    return vierstellig.Length() == 4 && ParseNumber32(vierstellig).value_or(0) > 0;
}

// --- what the user enters

Status LiesStamm(const PtString& text, TKostSKR51Kfz::Stamm& out) {
    out = {};
    const std::vector<PtString> zeilen = Datenzeilen(text.Split('\n'), stammkopf);
    for (const PtString& zeile : zeilen) {
        const auto eintrag = LiesEintrag(zeile, false);
        if (!eintrag)
            return FalschesFormat("Die gespeicherten Daten haben das falsche Format oder sind", stammkopf);
        if (eintrag->text.IsEmpty()) continue;
        if (eintrag->teil == TKostSKR51Kfz::Standort) out.standorte[eintrag->nummer] = eintrag->text;
        if (eintrag->teil != TKostSKR51Kfz::Marke) continue;
        out.marken[eintrag->nummer] = eintrag->text;
        out.schluessel[eintrag->nummer] = Vierstellig(eintrag->schluessel);
    }
    if (zeilen.empty()) return Status::Done;
    // Brand 0 stands for the standard characteristics and is added here, not stored; Bereinigt
    // takes it out again. WertOf compares the other brands with it. Without any lines it is
    // missing too, which tells Initialize that there is nothing to load.
    out.marken[0] = "Kfz-Standardmerkmale";
    out.schluessel[0] = ohneSchluessel;
    return Status::Done;
}

// Writes what LiesStamm reads, so the order of fields must match stammkopf. PruefeStamm keeps
// semicolons and line breaks out of the names, which would shift the fields.
PtString SchreibeStamm(const TKostSKR51Kfz::Stamm& stamm) {
    PtString text;
    for (const auto& [marke, name] : stamm.marken)
        AddPart(text, "1;Marke;" + PtString(marke) + ";" + name + ";" + TextOf(stamm.schluessel, marke),
                "\n");
    for (const auto& [standort, name] : stamm.standorte)
        AddPart(text, "2;Standort;" + PtString(standort) + ";" + name, "\n");
    return text;
}

// Without what says nothing, so that all that is left can be compared and stored.
TKostSKR51Kfz::Stamm Bereinigt(TKostSKR51Kfz::Stamm stamm) {
    // Empty entries must go before the padding, which would turn an empty key into '0000'.
    // Location 0 stays, as it is a real one, while brand 0 is LiesStamm's own addition.
    for (TKostSKR51Kfz::Texte* const texte : {&stamm.marken, &stamm.schluessel, &stamm.standorte})
        std::erase_if(*texte, [](const auto& eintrag) { return eintrag.second.IsEmpty(); });
    for (auto& [marke, schluessel] : stamm.schluessel) schluessel = Vierstellig(schluessel);
    stamm.marken.erase(0);
    stamm.schluessel.erase(0);
    return stamm;
}

// Tells what keeps a list from being stored.
Status PruefeStamm(const TKostSKR51Kfz::Stamm& stamm) {
    // Expects a list from Bereinigt. Messages are gathered for all obstacles, except that an empty
    // part ends the check at once.
    Status result;
    const auto melde = [&](const PtString& hindernis) {
        GetMessageQueue().Error() << hindernis;
        result = TKostSKR51Kfz::NichtDefiniert;
    };
    const auto fehlt = [](const auto& hier, const auto& dort) {
        return std::ranges::any_of(hier, [&](const auto& eintrag) { return !dort.contains(eintrag.first); });
    };
    if (stamm.marken.empty() || stamm.schluessel.empty() || stamm.standorte.empty()) {
        melde("Sie müssen mindestens eine Markenkurzbezeichnung, einen Herstellerschlüssel und einen "
              "Standort definieren.");
        return result;
    }
    if (fehlt(stamm.marken, stamm.schluessel))
        melde("Sie müssen für jede eingegebene Markenkurzbezeichnung auch einen dazugehörigen "
              "Herstellerschlüssel definieren.");
    if (fehlt(stamm.schluessel, stamm.marken))
        melde("Sie müssen für jeden eingegebenen Herstellerschlüssel auch eine dazugehörige "
              "Markenkurzbezeichnung definieren.");
    for (const auto& [marke, schluessel] : stamm.schluessel)
        if (!IsSchluessel(schluessel))
            melde("Der Herstellerschlüssel '" + schluessel + "' ist keine vierstellige Nummer.");
    for (const auto* const texte : {&stamm.marken, &stamm.standorte})
        for (const auto& [nummer, name] : *texte) {
            if (nummer < 0 || nummer > 9)
                melde("'" + name + "' hat die Nummer " + PtString(nummer) +
                      ". In den Kostenstellen ist nur Platz für eine Ziffer.");
            if (name.Utf8().find_first_of(";\r\n") != std::string::npos)
                melde("'" + name + "' darf weder Semikolon noch Zeilenumbruch enthalten.");
        }
    return result;
}

// As SetStandardMap answers. Only numbers that the user named count.
std::int32_t Aenderung(const TKostSKR51Kfz::Texte& genannte, const TKostSKR51Kfz::Texte& neue,
                       const TKostSKR51Kfz::Texte& bisherige) {
    std::int32_t aenderung = 0;
    for (const auto& [nummer, eingabe] : genannte) {
        const PtString bisher = TextOf(bisherige, nummer);
        // 1 for a new entry, 2 for one that was changed or emptied; the highest wins. With '1: A'
        // stored, adding '2: B' gives 1, while adding it and renaming 1 gives 2.
        if (!(TextOf(neue, nummer) == bisher)) aenderung = std::max(aenderung, bisher.IsEmpty() ? 1 : 2);
    }
    return aenderung;
}

// --- characteristics

// Some only keep a number free.
bool IsGueltig(std::int32_t nummer, const PtString& text) {
    return nummer > 0 && !text.IsEmpty() && text != PtString("#RES#") && !text.StartsWith("Modell ");
}

} // namespace

const char* TKostSKR51Kfz::NameOf(std::int32_t teil) {
    // In the order of the part numbers, which index this list. LiesEintrag compares the files'
    // second column with the same words, so they can't be changed freely.
    static constexpr const char* namen[] = {"Marke", "Standort", "Herkunft", "Absatzkanal", "Kostenträger"};
    return namen[teil];
}

PtString TKostSKR51Kfz::GetEinstellung() const {
    PtString text;
    (void)m_kreis.GetKostKreisProperty(Einstellung, text);
    return text;
}

// --- brands and locations

Status TKostSKR51Kfz::GetStandardMap(Stamm& out) const {
    Stamm stamm;
    const Status read = LiesStamm(GetEinstellung(), stamm);
    if (read.Ok()) out = std::move(stamm);
    return read;
}

bool TKostSKR51Kfz::IsEmpty_BasicSettings() const {
    Stamm stamm;
    // Settings that can't be read don't count as empty. Bereinigt is needed because LiesStamm's
    // brand 0 would make marken look filled.
    if (!GetStandardMap(stamm).Ok()) return false;
    stamm = Bereinigt(std::move(stamm));
    return stamm.marken.empty() || stamm.schluessel.empty() || stamm.standorte.empty();
}

std::int32_t TKostSKR51Kfz::SetStandardMap(const Stamm& neuer) {
    const Stamm stamm = Bereinigt(neuer);
    if (const Status fits = PruefeStamm(stamm); !fits.Ok()) return fits;
    // The lock covers both reading the old list and storing, so that the comparison fits what is
    // replaced.
    const RecordLock lock(m_kreis.GetRecord());
    if (!lock.Result().Ok()) return lock.Result();
    Stamm bisher;
    (void)GetStandardMap(bisher); // what can't be read is replaced
    bisher = Bereinigt(std::move(bisher));
    // neuer is passed beside stamm because Bereinigt drops emptied entries, and these must still
    // count as named: emptying a stored name gives 2.
    const std::int32_t aenderung = std::max({Aenderung(neuer.marken, stamm.marken, bisher.marken),
                                             Aenderung(neuer.schluessel, stamm.schluessel, bisher.schluessel),
                                             Aenderung(neuer.standorte, stamm.standorte, bisher.standorte)});
    const Status stored = m_kreis.SetKostKreisProperty(Einstellung, SchreibeStamm(stamm));
    return stored.Ok() ? aenderung : std::int32_t{stored};
}

std::int32_t TKostSKR51Kfz::GetDataToConvert(std::map<std::uint32_t, PtString>& out) {
    const Path datei = Ordner(mandantendaten) / "Kfz-Marke-Standort.csv";
    std::vector<PtString> zeilen;
    if (!LiesDatei(datei, konvertierungskopf, zeilen).Ok()) return Status::Failed;
    for (const PtString& zeile : zeilen) {
        const PtString mandant = zeile.Split(';').front();
        // '7;1;Marke;3;Alpha;12' adds '1;Marke;3;Alpha;12' to Mandant 7. A line without a valid
        // number is reported and skipped. out isn't cleared here, so the result counts earlier
        // entries too.
        if (const auto nummer = ParseNumber32(mandant))
            AddPart(out[*nummer], zeile.Mid(mandant.Length() + 1), "\n");
        else
            GetMessageQueue().Error() << "'" << mandant << "' in " << datei.Text()
                                      << " ist keine Mandantennummer. Die Zeile wird nicht übernommen.";
    }
    return static_cast<std::int32_t>(out.size());
}

// --- characteristics

Status TKostSKR51Kfz::Initialize() {
    // Reset first and set last, so that a failed attempt isn't taken for loaded and Bereit tries
    // again.
    m_gelesen.reset();
    m_merkmale.clear();
    const PtString text = GetEinstellung();
    if (const Status read = LiesStamm(text, m_stamm); !read.Ok()) return read;
    Merkmale standard;
    if (!m_stamm.marken.empty()) {
        const Status read = LiesMerkmale(Ordner(installation) / "Kfz-Standardmerkmale.csv", standard);
        if (!read.Ok()) return read;
    }
    for (const auto& [marke, name] : m_stamm.marken) {
        // Each brand starts with a copy of the standard, over which its maker's files are laid.
        // Brand 0 keeps the plain standard.
        Merkmale& merkmale = m_merkmale[marke] = standard;
        if (marke != 0) LiesHersteller(marke, merkmale);
    }
    m_gelesen = text;
    return Status::Done;
}

// What the maker says holds as far as it can be read.
void TKostSKR51Kfz::LiesHersteller(std::int32_t marke, Merkmale& merkmale) const {
    const PtString schluessel = TextOf(m_stamm.schluessel, marke);
    if (!IsSchluessel(schluessel)) {
        GetMessageQueue().Error()
            << "Für diesen Kostkreis ist der Herstellerschlüssel für die Markenkurzbezeichnung '"
            << TextOf(m_stamm.marken, marke)
            << "' nicht definiert.\n\nBitte ergänzen Sie den Herstellerschlüssel im Controlling-Firmenstamm "
               "auf dem Register 'Sonstiges' über die Schaltfläche 'Assistent'.";
        return;
    }
    // The order decides: texts from the custom folder replace those of the installation. Only the
    // first match for, say, '0012_*.csv' is read in each folder, and a failure leaves the brand
    // with what it has so far.
    for (const Path& ordner : {Ordner(installation), Ordner(mandantendaten) / "custom"}) {
        const std::vector<PtString> dateien = TFileSystemTool::Files(ordner, schluessel + "_*.csv");
        if (!dateien.empty()) (void)LiesMerkmale(ordner / dateien.front(), merkmale);
    }
}

Status TKostSKR51Kfz::Bereit() {
    // Compares only the setting text, so changed CSV files are noticed only after the next
    // Initialize.
    return m_gelesen == GetEinstellung() ? Status(Status::Done) : Initialize();
}

// --- numbers

const TKostSKR51Kfz::Texte& TKostSKR51Kfz::TexteOf(std::int32_t marke, std::int32_t teil) const {
    // at() throws for an unknown brand. m_merkmale has the same brands as m_stamm.marken, so a
    // check against that is enough. For brands and locations marke plays no part.
    return teil == Marke      ? m_stamm.marken
           : teil == Standort ? m_stamm.standorte
                              : m_merkmale.at(marke)[static_cast<std::size_t>(teil)];
}

// 0 for what is no value of a category. All brands share those that mean the same for each of them.
std::uint32_t TKostSKR51Kfz::WertOf(std::int32_t marke, std::int32_t teil, std::int32_t nummer) const {
    const PtString text = TextOf(TexteOf(marke, teil), nummer);
    const auto wert = static_cast<std::uint32_t>(nummer);
    if (teil == Marke) return wert;
    if (teil == Standort) return text.IsEmpty() ? 0 : nummer == 0 ? standortNull : wert;
    if (!IsGueltig(nummer, text)) return 0;
    // Origin 34 of brand 1 gives 340000 if its text is the standard one and 10340000 if not, so
    // only what equals the standard is shared between brands.
    const bool wieAlle = text == TextOf(TexteOf(0, teil), nummer);
    return wert * gewicht[teil] + (wieAlle ? 0 : static_cast<std::uint32_t>(marke) * gewicht[Marke]);
}

Status TKostSKR51Kfz::Zerlege(std::uint32_t nummer, std::array<std::int32_t, Teile>& teile) {
    // Refused without a message, so that each caller can decide whether to tell the user.
    if (!IsNummer(nummer)) return KeineNummer;
    if (const Status ready = Bereit(); !ready.Ok()) return ready;
    // 12345678 gives 1, 2, 34, 56 and 78.
    for (std::size_t teil = 0; teil < Teile; ++teil)
        teile[teil] = static_cast<std::int32_t>(nummer / gewicht[teil] % umfang[teil]);
    if (m_stamm.marken.contains(teile[Marke])) return Status::Done;
    GetMessageQueue().Error() << "Für diesen Kostkreis ist die Marke '" << teile[Marke]
                              << "' nicht definiert.\n\nBitte ergänzen Sie die Marken im "
                                 "Controlling-Firmenstamm auf dem Register 'Sonstiges' über die "
                                 "Schaltfläche 'Assistent'.";
    return NichtDefiniert;
}

Status TKostSKR51Kfz::GetKStBezeichnung(std::uint32_t nummer, PtString& name) {
    name = {};
    std::array<std::int32_t, Teile> teile{};
    const Status found = Zerlege(nummer, teile);
    if (found == KeineNummer)
        GetMessageQueue().Error()
            << "Mit der Firmenstamm-Option 'Automatische KSt-Bezeichnung ... für Kfz-Branche' im Controlling "
               "sollten die Kostenstellen i.d.R. 8-stellig angelegt werden.";
    if (!found.Ok()) return found;
    for (std::int32_t teil = 0; teil < Teile; ++teil)
        AddPart(name, TextOf(TexteOf(teile[Marke], teil), teile[static_cast<std::size_t>(teil)]), ".");
    return Status::Done;
}

Status TKostSKR51Kfz::GetKStKostCategories(std::uint32_t nummer, std::vector<std::uint32_t>& werte) {
    werte.clear();
    std::array<std::int32_t, Teile> teile{};
    if (const Status found = Zerlege(nummer, teile); !found.Ok()) return found;
    // One value for each part in its fixed order; 0 holds the place of a part that is no category.
    for (std::int32_t teil = 0; teil < Teile; ++teil)
        werte.push_back(WertOf(teile[Marke], teil, teile[static_cast<std::size_t>(teil)]));
    return Status::Done;
}

bool TKostSKR51Kfz::SagtKategorien(const TBasisKostKreis& kreis, std::uint32_t nummer) {
    return kreis.IsSKR51Kfz() && kreis.IsCareProgramSkr51AlreadyExecuted() && IsNummer(nummer);
}

Status TKostSKR51Kfz::GetKostCategoriesBaseData(std::int32_t teil, Werte& out) {
    out.clear();
    if (const Status ready = Bereit(); !ready.Ok()) return ready;
    std::unordered_set<std::uint32_t> bekannte;
    // Values that brands share turn up once, with the text of the first brand. Brand 0 can be left
    // out, because the other brands start from its characteristics and bring them along.
    for (const auto& [marke, merkmale] : m_merkmale) {
        if (marke == 0) continue;
        for (const auto& [nummer, text] : TexteOf(marke, teil)) {
            const std::uint32_t wert = WertOf(marke, teil, nummer);
            if (wert && bekannte.insert(wert).second) out.emplace_back(static_cast<std::int32_t>(wert), text);
        }
    }
    if (teil == Kostentraeger) // those of a single brand come first
        std::ranges::stable_partition(
            out, [](const auto& wert) { return IsNummer(static_cast<std::uint32_t>(wert.first)); });
    return Status::Done;
}

Status TKostSKR51Kfz::GetBeispielnummern(std::size_t hoechstens, std::vector<std::uint32_t>& out) {
    out.clear();
    if (const Status ready = Bereit(); !ready.Ok()) return ready;
    // How many a brand, a location and an origin may have at most where there are others.
    constexpr std::size_t alle = std::numeric_limits<std::size_t>::max();
    // marken includes brand 0, so more than 2 entries means at least two real brands.
    const bool marken = m_stamm.marken.size() > 2, mehrere = marken || m_stamm.standorte.size() > 1;
    const std::size_t anteile[Teile] = {marken ? 500 : alle, mehrere ? 250 : alle, mehrere ? 125 : alle, alle,
                                        alle};
    // Goes down one part at each level and stores a number when all five are set. It gets itself
    // as weiter because a lambda can't name itself. bis is an end for out.size(), not an amount.
    const auto sammle = [&](const auto& weiter, std::int32_t marke, std::int32_t teil, std::uint32_t anfang,
                            std::size_t bis) -> void {
        if (teil == Teile) return out.push_back(anfang);
        for (const auto& [nummer, text] : TexteOf(marke, teil)) {
            if (out.size() >= bis) return;
            // Leaves out brand 0 and whatever has no category value. Location 0 has the value 10
            // and stays, but adds its number 0 below.
            if (!WertOf(marke, teil, nummer)) continue;
            // What one entry leaves unused goes to the next: with two brands and 1000 wanted, a
            // first brand that yields 300 lets the second run to 800. min also keeps an unlimited
            // share from overflowing in the addition.
            const std::size_t anteil = std::min(anteile[teil], bis - out.size());
            weiter(weiter, teil == Marke ? nummer : marke, teil + 1,
                   anfang + static_cast<std::uint32_t>(nummer) * gewicht[teil], out.size() + anteil);
        }
    };
    sammle(sammle, 0, Marke, 0, hoechstens);
    return Status::Done;
}

} // namespace zerna
