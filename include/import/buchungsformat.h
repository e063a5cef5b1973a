// How a text file of postings, plan values or master data is laid out: which column holds what, how dates and
// amounts are written, and what an import may change. Each section of a settings file describes one format;
// its section "Default" holds what they have in common.
#pragma once

#include "project/export.h"
#include "utilbox/path.h"
#include "utilbox/status.h"

#include <cstdint>
#include <vector>

inline namespace zerna {

// What a column holds, by the names that the settings use.
enum class Importfeld : std::int32_t {
    Keines = 0,
    Kost = 1,
    Kostenart,
    Integration,
    FremdktoKA,
    Kostenstelle,
    Betrag,
    Text,
    Art,
    Menge,
    DatumBuch,
    DatumBeleg,
    BelegNummer,
    Waehrung,
    BedCol0,
    BedCol1,
    BedCol2,
    GegenKSt,
    GegenKoA,
    KoABez,
    KStBez,
    Verantwortlich,
    KStKurzBez,
    KoAKurzBez,
    UnterKonto,
    TypeSoHaAB,
    Kommentar,
    Mandant,
    KStAndererKostKreis,
    PlanBetrag,
    IniWert0,
    IniWert1,
    IniWert2,
    Prozent1,
    Prozent2,
    Betrag2,
    Buchungsmonat,
    Buchungsjahr,
    LeitKSt,
    Startdatum,
    Abgerechnet,
    Sperrdatum,
    Vorjahresvortrag,
    KStNotiz,
    Kategorie1,
    Kategorie10 = Kategorie1 + 9,
    KStAndererKostKreisBez,
    KStType,
};

struct ZERNA_API Buchungsformat {
    PtString sonderformat; // of formats that this system does not read
    bool festeBreite = false;
    PtString datumformat;
    char trenner = ';';
    std::int32_t art = 0; // of lines without a column for it, as are currency and unit
    PtString waehrung;
    std::int32_t kreis = 0; // 1 or 2, 0 any
    double skalierung = 0;  // 0 where the settings name none
    std::int32_t kopfzeilen = 0;
    std::vector<Importfeld> spalten;
    // Whose column lies behind the last one, or holds something else, too.
    std::vector<Importfeld> ohneSpalte;
    std::vector<std::int32_t> enden; // of columns with fixed width, in characters
    bool zwoelfBetraege = false;     // the amount column stands for twelve, one for each month
    bool zwoelfKommentare = false;
    bool istwerte = false; // the twelve are actual values, not planned ones
    bool legeKostenartenAn = false;
    bool legeKostenstellenAn = false;
    bool aktualisiereNamen = false;
    bool aktualisiereKategorien = false;
    std::int32_t ohneKostenstelle = 0; // where lines without cost centre go; 0 nowhere else, -1 refuses them
    PtString fremdsystem;              // where postings come from: FIBU, LOHN, KANZLEI, EXTERN
    bool ausgleichsbuchungen = false;  // amounts are balances: what is missing is posted
    PtString dezimalzeichen = ",";
    PtString tausenderzeichen = ".";
    bool oem = false;
    bool vorzeichenumkehr = false; // of rows that are shown with the opposite sign
    PtString iniVerweise[3];       // settings whose values an export writes
    PtString iniWerte[3];          // these values, which the export looks up
    bool salden = false;           // an export writes balances
    PtString zeilenmaske;

    bool Enthaelt(Importfeld feld) const;
    // Its amounts are planned; else they are posted.
    bool IsPlan() const { return zwoelfBetraege && !istwerte; }
    // Else it is for master data only.
    bool HatWerte() const {
        return Enthaelt(Importfeld::Betrag) || (Enthaelt(Importfeld::Menge) && !IsPlan());
    }
    // It leaves lines to other formats of the same file.
    bool HatBedingung() const {
        return Enthaelt(Importfeld::BedCol0) || Enthaelt(Importfeld::BedCol1) ||
               Enthaelt(Importfeld::BedCol2);
    }
    // The names of what an import does not look at, whatever the columns hold.
    std::vector<PtString> Ungenutzte() const;
    double Skaliert(double wert) const { return skalierung == 0 ? wert : wert * skalierung; }
    // An export tells the cost centre on the other side of a posting.
    bool NenntNachbarn() const {
        return Enthaelt(Importfeld::KStAndererKostKreis) || Enthaelt(Importfeld::KStAndererKostKreisBez);
    }
    // The posting date comes as month and year.
    bool BuchungsdatumGesplittet() const {
        return Enthaelt(Importfeld::Buchungsmonat) && Enthaelt(Importfeld::Buchungsjahr);
    }
};

// The answer for a format that lacks the quantities that its user needs. All else is read all the same.
inline constexpr std::int32_t MengeFehlt = -7;
ZERNA_API Status ReadFormatDescription(const Path& datei, const PtString& abschnitt, Buchungsformat& out,
                                       bool mitMenge);
ZERNA_API bool FormatContains(const Buchungsformat* format, std::int32_t feld);
// A section may name it: a column or a setting, in any letter case.
ZERNA_API bool IsFormatangabe(const PtString& name);
// Else it would count as 0 or as "NO".
ZERNA_API bool IsFormatwert(const PtString& name, const PtString& wert);
// The name of a field; empty for a number that none has.
ZERNA_API PtString GetDataEntry(std::int32_t feld);

} // namespace zerna
