/*
 * Turns the columns of one import record into an Importsatz and reports records to the user.
 * ReadSatz sends each column through ReadFeld, which finds its target in one of the tables or in a
 * switch, and then settles what depends on several columns: split dates, debit and credit,
 * defaults. Conversions return an empty optional for unreadable text; their callers refuse the
 * record with a reason but go on, so that further columns can add theirs. MeldeSatz prints the
 * values as read together with these reasons.
 */
#include "importsatz.h"

#include "corestore/kontonummer.h"
#include "fwcore/monatjahr.h"
#include "utilbox/characters.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <algorithm>
#include <optional>

inline namespace zerna {

using namespace imports;

namespace {

// Also keeps the conversions exact: nine digits fit into 32 bits even with a sign, and a double
// holds each whole number of 15 digits exactly.
constexpr std::int32_t stellenZeile = 8, stellenKostenstelle = 9, stellenKonto = 15;
constexpr std::size_t kuerzestesDatum = 3; // of a posting; in place of shorter texts counts that of the run

// The tables serve both ReadFeld and Anzeige, so a text field entered here is read and also shown
// in reports. A field needs an entry in a table or a case in the switch, or its column is ignored.
constexpr struct {
    Importfeld feld;
    PtString Importsatz::*wert;
} textfelder[] = {
    {Importfeld::Text, &Importsatz::text},
    {Importfeld::BelegNummer, &Importsatz::belegNr},
    {Importfeld::Waehrung, &Importsatz::waehrung},
    {Importfeld::Integration, &Importsatz::integration},
    {Importfeld::KoABez, &Importsatz::koaBez},
    {Importfeld::KoAKurzBez, &Importsatz::koaKurzBez},
    {Importfeld::KStBez, &Importsatz::kstBez},
    {Importfeld::KStKurzBez, &Importsatz::kstKurzBez},
    {Importfeld::Verantwortlich, &Importsatz::verantwortlich},
    {Importfeld::Abgerechnet, &Importsatz::abgerechnet},
    {Importfeld::Vorjahresvortrag, &Importsatz::vortrag},
    {Importfeld::KStNotiz, &Importsatz::notiz},
    {Importfeld::KStType, &Importsatz::kstType},
};

// What they say holds with this word, and doesn't without any.
constexpr struct {
    // The word is compared with the text in lower case, so it must be written in lower case here.
    // The other completes the message of VerwirfFeld behind "statt".
    Importfeld feld;
    const char *wort, *statt;
} schalterfelder[] = {
    {Importfeld::Abgerechnet, "abgerechnet", "\"abgerechnet\" oder nichts"},
    {Importfeld::Vorjahresvortrag, "vorjahresvortrag", "\"Vorjahresvortrag\" oder nichts"},
};

constexpr struct {
    Importfeld feld;
    std::int32_t Importsatz::*wert;
    // Whether Anzeige shows the number in a report; it is read in either case.
    bool gezeigt;
} zahlfelder[] = {
    {Importfeld::Kost, &Importsatz::kreis, true},
    {Importfeld::Art, &Importsatz::wertart, true},
    {Importfeld::GegenKSt, &Importsatz::gegenKst, true},
    {Importfeld::GegenKoA, &Importsatz::gegenKoa, true},
    {Importfeld::TypeSoHaAB, &Importsatz::buchungsarten, false},
    {Importfeld::Mandant, &Importsatz::mandant, false},
    {Importfeld::Buchungsmonat, &Importsatz::monat, false},
    {Importfeld::Buchungsjahr, &Importsatz::jahr, false},
};

constexpr struct {
    Importfeld feld;
    PtDate Importsatz::*wert;
} datumfelder[] = {
    {Importfeld::DatumBuch, &Importsatz::buchungsdatum},
    {Importfeld::DatumBeleg, &Importsatz::belegdatum},
    {Importfeld::Startdatum, &Importsatz::startdatum},
    {Importfeld::Sperrdatum, &Importsatz::sperrdatum},
};

template<class Felder> const auto* Find(const Felder& felder, Importfeld feld) {
    const auto* const found =
        std::ranges::find_if(felder, [&](const auto& each) { return each.feld == feld; });
    return found == std::end(felder) ? nullptr : found;
}

// None for a field that holds something else.
std::optional<std::size_t> Kategorie(Importfeld feld) {
    // Needs the ten categories to follow each other in the enumeration, since their distance from
    // the first is the index into kategorien: Kategorie3 gives 2.
    if (feld < Importfeld::Kategorie1 || feld > Importfeld::Kategorie10) return std::nullopt;
    return static_cast<std::size_t>(feld) - static_cast<std::size_t>(Importfeld::Kategorie1);
}

// --- conversions

// Files put an apostrophe before what a spreadsheet must take as text.
PtString OhneApostroph(std::string_view text) {
    if (text.starts_with('\'')) text.remove_prefix(1);
    return text;
}

// An empty text passes, but a sign, a blank or a point doesn't.
bool IsNummer(std::string_view text, std::int32_t stellen) {
    return std::ssize(text) <= stellen && text.find_first_not_of("0123456789") == std::string_view::npos;
}

std::size_t EndeDerZahl(std::string_view text) {
    // One behind the last digit or minus, so a trailing minus as in "12,50-" belongs to the
    // number. Where neither occurs, npos + 1 wraps round to 0 and the number is empty.
    return text.find_last_of("0123456789-") + 1;
}

// Spreadsheets write "1.234,56 €", and "-   €" for 0. None for what is written in another form.
std::optional<double> ReadZahl(std::string_view text, const PtString& dezimal, const PtString& tausender) {
    const PtString zahl = PtString(text.substr(0, EndeDerZahl(text))).Trim();
    // A lone minus and a blank text are 0, not an error. That is why a blank amount column doesn't
    // refuse its record.
    if (zahl == "-" || PtString(text).Trim().IsEmpty()) return 0;
    // An empty separator becomes the null character; of a longer one just the first byte counts.
    const auto zeichen = [](const PtString& trenner) { return trenner.IsEmpty() ? '\0' : trenner.Utf8()[0]; };
    return ParseAmount(zahl.Utf8(), zeichen(dezimal), zeichen(tausender));
}

// None for what is no date. Day 0 stands for the whole month, and to some programs each month has 31 days.
std::optional<PtDate> ReadDatum(std::string_view text, const Buchungsformat& format) {
    PtDate datum(0);
    if (!ConvertStringToDate(text, format.datumformat, datum).Ok()) return std::nullopt;
    // An empty date is a valid result here, unlike nullopt; ReadDatum with a target treats the two
    // differently.
    if (datum.m_bMonat == 0 && datum.m_bTag == 0) return PtDate(0); // "00.00.0000"
    if (datum.m_sJahr < 1 || datum.m_bMonat < 1 || datum.m_bMonat > 12 || datum.m_bTag > 31)
        return std::nullopt;
    // 31.04. becomes 30.04., and 31.02. the 28th or 29th. Day 0 is below each limit and stays 0.
    datum.m_bTag = std::min(datum.m_bTag, TMonatJahr::LetzterTag(datum).m_bTag);
    return datum;
}

// 0 for what refuses the record.
double Pruefe(std::optional<double> wert, const char* was, std::string_view text,
              const Buchungsformat& format, Importsatz& satz) {
    // The message builds its example from the separators of the format, for instance 1.234,56. The
    // limit is tested on the scaled value, but the value returned is the unscaled one.
    if (!wert)
        satz.Verwirf("\"" + PtString(text) + "\" ist " + was + " der Form 1" + format.tausenderzeichen +
                     "234" + format.dezimalzeichen + "56.");
    else if (IsZuGross(format.Skaliert(*wert)))
        satz.Verwirf("Der Wert ist zu groß.");
    return wert.value_or(0);
}

// Only a currency may stand behind an amount. A mark for debit or credit, for instance, would change it.
bool IsWaehrung(const PtString& text) {
    // Only the length is tested: "EUR" passes, while the S in "12,50 S" makes ReadBetrag refuse
    // the amount.
    constexpr std::int32_t isoLaenge = 3;
    return text.IsEmpty() || text.Length() == isoLaenge;
}

void ReadBetrag(std::string_view text, const Buchungsformat& format, Importsatz& satz) {
    // Amounts beyond the last place are passed over without a message.
    if (satz.betraege.size() >= Importsatz::Betraege) return;
    auto betrag = ReadZahl(text, format.dezimalzeichen, format.tausenderzeichen);
    const PtString dahinter = PtString(text.substr(EndeDerZahl(text))).Trim();
    const PtString waehrung = dahinter == "€" ? PtString("EUR") : dahinter.ToUpper();
    if (!IsWaehrung(waehrung)) betrag.reset();
    if (!waehrung.IsEmpty()) satz.betragswaehrung = waehrung;
    // A refused amount is still added, as 0, so that later ones keep their place. BegrenzeAuf
    // takes the position for the month.
    satz.betraege.push_back(Pruefe(betrag, "kein Betrag", text, format, satz));
}

// Programs that write amounts with a comma often write quantities with a point.
void ReadMenge(std::string_view text, const Buchungsformat& format, Importsatz& satz) {
    auto menge = ReadZahl(text, format.dezimalzeichen, format.tausenderzeichen);
    // The separators are swapped only after the format's own have failed. A text that can be read
    // both ways, such as 1.234, is thus taken as the format says.
    if (!menge) menge = ReadZahl(text, format.tausenderzeichen, format.dezimalzeichen);
    satz.menge = Pruefe(menge, "keine Menge", text, format, satz);
}

void ReadDatum(std::string_view text, const Buchungsformat& format, Importfeld feld, PtDate& datum,
               Importsatz& satz) {
    const bool isBuchung = feld == Importfeld::DatumBuch || feld == Importfeld::DatumBeleg;
    // Returns without touching the date, so what it held before stays. For the start and lock
    // dates only an empty text is skipped; a single "-" there is tested as a date.
    if (text.empty() || (isBuchung && text.size() < kuerzestesDatum)) return;
    const std::optional<PtDate> gelesen = ReadDatum(text, format);
    datum = gelesen.value_or(PtDate(0));
    // A posting date must be a real one, so "00.00.0000" is refused here as well. In the other
    // date columns it gives an empty date without complaint.
    if (feld == Importfeld::DatumBuch && datum.IsEmpty())
        satz.VerwirfDatum();
    else if (!gelesen)
        satz.Verwirf("\"" + PtString(text) + "\" ist kein Datum der Form " + format.datumformat + ".");
}

void ReadNummer(std::string_view text, std::int32_t stellen, const char* was, std::uint32_t& nummer,
                Importsatz& satz) {
    if (IsNummer(text, stellen)) {
        nummer = static_cast<std::uint32_t>(ToInt(text));
        return;
    }
    // The word passed in is the first part of a compound to which "nummer" and "nummern" are
    // added, as in "Zeilennummer".
    satz.Verwirf(PtString(text) + " ist keine gültige " + was + "nummer. " + was + "nummern dürfen maximal " +
                 PtString(stellen) + "-stellig und ausschließlich numerisch sein.");
}

void VerwirfFeld(Importfeld feld, std::string_view text, const char* statt, Importsatz& satz) {
    satz.Verwirf("In der Spalte " + GetDataEntry(static_cast<std::int32_t>(feld)) + " steht \"" + text +
                 "\" statt " + statt + ".");
}

// An empty field says nothing: then counts what does without the column.
template<class T> void ReadGanzzahl(Importfeld feld, std::string_view text, T& zahl, Importsatz& satz) {
    if (text.empty()) return;
    const std::optional<std::uint32_t> gelesen = ParseNumber32(text);
    // The number is parsed without a sign and then tested against the type of its target:
    // 3000000000 fits 32 bits, but is refused for a signed field.
    if (gelesen && std::in_range<T>(*gelesen))
        zahl = static_cast<T>(*gelesen);
    else
        VerwirfFeld(feld, text, "einer ganzen Zahl", satz);
}

void ReadKontonummer(Importfeld feld, std::string_view text, double& nummer, Importsatz& satz) {
    if (!IsNummer(text, stellenKonto))
        VerwirfFeld(feld, text, "einer Kontonummer", satz);
    else if (!text.empty())
        nummer = AtofC(text);
}

// Behind a point stands the sub-account.
void ReadKonto(std::string_view text, Importsatz& satz) {
    // "4400.12" gives account 4400 and sub-account 12. Without a point, substr takes the whole
    // text as the account.
    const std::size_t punkt = text.find('.');
    ReadKontonummer(Importfeld::FremdktoKA, text.substr(0, punkt), satz.konto, satz);
    if (punkt != std::string_view::npos)
        ReadKontonummer(Importfeld::FremdktoKA, text.substr(punkt + 1), satz.unterkonto, satz);
}

void ReadFeld(Importfeld feld, std::string_view text, const Buchungsformat& format, Importsatz& satz) {
    if (const auto* const textfeld = Find(textfelder, feld)) {
        // Text fields are stored before the trimming below, so they keep their blanks. The
        // reference is to the member of the record, whose new value is then tested.
        PtString& wert = satz.*textfeld->wert = OhneApostroph(text);
        // The fixed words are demanded only where the format updates names; otherwise any text is
        // accepted in these columns.
        const auto* const schalter = format.aktualisiereNamen ? Find(schalterfelder, feld) : nullptr;
        if (schalter && !wert.IsEmpty() && !(wert.ToLower() == schalter->wort))
            VerwirfFeld(feld, text, schalter->statt, satz);
        return;
    }
    text = Trimmed(text);
    if (const auto* const zahlfeld = Find(zahlfelder, feld))
        return ReadGanzzahl(feld, text, satz.*zahlfeld->wert, satz);
    if (const auto* const datumfeld = Find(datumfelder, feld))
        return ReadDatum(text, format, feld, satz.*datumfeld->wert, satz);
    if (const auto kategorie = Kategorie(feld)) {
        satz.kategorien[*kategorie] = OhneApostroph(text);
        return;
    }
    switch (feld) {
    case Importfeld::Kostenart:
        return ReadNummer(text, stellenZeile, "Zeilen", satz.koa, satz);
    case Importfeld::Kostenstelle:
        return ReadNummer(text, stellenKostenstelle, "Kostenstellen", satz.kst, satz);
    case Importfeld::FremdktoKA:
        return ReadKonto(text, satz);
    case Importfeld::UnterKonto:
        return ReadKontonummer(feld, text, satz.unterkonto, satz);
    case Importfeld::LeitKSt:
        return ReadGanzzahl(feld, text, satz.leitKst, satz);
    case Importfeld::Betrag:
        return ReadBetrag(text, format, satz);
    case Importfeld::Menge:
        return ReadMenge(text, format, satz);
    case Importfeld::Kommentar:
        // Empty comments are added too, because the position of a comment stands for its month, as
        // with the amounts.
        if (satz.kommentare.size() < Importsatz::Betraege) satz.kommentare.push_back(PtString(text).Trim());
        return;
    // Text that can't be read as a number excludes the record as well, since an empty optional
    // differs from 0.0. Blank text and a lone "-" count as 0 and don't.
    case Importfeld::BedCol0:
    case Importfeld::BedCol1:
    case Importfeld::BedCol2:
        // A ledger may write "0,00" into the column for debit or credit that a line doesn't have.
        satz.ausgeschlossen = ReadZahl(text, format.dezimalzeichen, format.tausenderzeichen) != 0.0;
        return;
    default:
        return;
    }
}

// Years of two digits as everywhere.
PtDate AusMonatUndJahr(std::int32_t monat, std::int32_t jahr) {
    // 70 becomes 2070 and 71 becomes 1971. A year such as 100 is left as it is and fails the range
    // below.
    if (jahr >= 0 && jahr < 100) jahr += jahr <= 70 ? 2000 : 1900;
    const bool moeglich = monat >= 1 && monat <= 12 && jahr >= 1901 && jahr <= 2099;
    // The empty date makes ReadSatz refuse the record.
    return moeglich ? PtDate(jahr, monat, 1) : PtDate(0);
}

// --- report

// How a field is shown; none for those that say nothing about a record.
std::optional<PtString> Anzeige(const Importsatz& satz, Importfeld feld) {
    // Looks fields up in the same order as ReadFeld, but shows the converted value. A text that
    // was refused appears only in the reasons.
    if (const auto* const textfeld = Find(textfelder, feld)) return satz.*textfeld->wert;
    if (const auto* const zahlfeld = Find(zahlfelder, feld); zahlfeld && zahlfeld->gezeigt)
        return PtString(satz.*zahlfeld->wert);
    if (const auto kategorie = Kategorie(feld)) return satz.kategorien[*kategorie];
    switch (feld) {
    case Importfeld::Kostenart:
        return satz.koa;
    case Importfeld::Kostenstelle:
        return satz.kst;
    case Importfeld::FremdktoKA:
        return KontoNummer(satz.konto).Text();
    case Importfeld::Betrag:
        return satz.Betrag();
    case Importfeld::Menge:
        return satz.menge;
    case Importfeld::DatumBuch:
        return StrmFmt(satz.buchungsdatum, 7).Text();
    case Importfeld::Sperrdatum:
        return StrmFmt(satz.sperrdatum, 7).Text();
    case Importfeld::DatumBeleg:
        return StrmFmt(satz.belegdatum, 2).Text();
    case Importfeld::Startdatum:
        return StrmFmt(satz.startdatum, 2).Text();
    // Includes fields that are read but not shown, such as the comments, the sub-account and the
    // condition columns.
    default:
        return std::nullopt;
    }
}

} // namespace

void imports::ReadSatz(const std::vector<std::string_view>& spalten, const Buchungsformat& format,
                       Importsatz& satz) {
    // Both lists share one index, so the caller must not pass more columns than the format has.
    for (std::size_t i = 0; i < spalten.size(); ++i) ReadFeld(format.spalten[i], spalten[i], format, satz);
    // Only after the loop, since month and year may stand in any order among the columns.
    if (format.BuchungsdatumGesplittet()) {
        satz.buchungsdatum = AusMonatUndJahr(satz.monat, satz.jahr);
        if (satz.buchungsdatum.IsEmpty()) satz.VerwirfDatum();
    }
    if (format.skalierung < 0 && format.HatBedingung() && !satz.betraege.empty()) { // the credits of a ledger
        const bool ohneBetrag = std::ranges::all_of(satz.betraege, IsNull);
        // With 100 in the condition column and an amount of 50 the record has both sides. With 100
        // and 0 it is merely excluded, with 0 and 50 neither, and with 0 and 0 excluded for want
        // of an amount. This line must come before the next one, which changes ausgeschlossen.
        satz.sollUndHaben = satz.ausgeschlossen && !ohneBetrag;
        // Of a quantity without an amount debit and credit would both be posted, and nothing would be left.
        satz.ausgeschlossen |= ohneBetrag;
    }
    // The defaults come last, so that they fill only what no column has set.
    if (satz.wertart == 0) satz.wertart = Belegwert::Gesamt;
    if (satz.kst == 0 && format.ohneKostenstelle > 0)
        satz.kst = static_cast<std::uint32_t>(format.ohneKostenstelle);
}

void Importsatz::BegrenzeAuf(std::int32_t monate) {
    bool weitere = false;
    // Begins at the first month that the year doesn't have: with 9 months at index 9. The last
    // place, Betraege - 1, is spared whatever the number of months.
    for (auto i = static_cast<std::size_t>(monate); i + 1 < Betraege; ++i) {
        // The exchange empties the place and returns what stood there. As |= evaluates its right
        // side each time, later places are emptied even after a first find.
        if (i < betraege.size()) weitere |= !IsNull(std::exchange(betraege[i], 0));
        if (i < kommentare.size()) weitere |= !std::exchange(kommentare[i], {}).IsEmpty();
    }
    // One complaint for the record, however many places were emptied; zeros and empty comments
    // cause none.
    if (weitere)
        Beanstande("Das Wirtschaftsjahr hat nur " + PtString(monate) +
                   " Monate. Was für weitere angegeben ist, wurde nicht importiert.");
}

void imports::MeldeSatz(const Importsatz& satz, const Buchungsformat& format, const char* ausgang) {
    PtString felder;
    for (auto feld = format.spalten.begin(); feld != format.spalten.end(); ++feld) {
        const std::optional<PtString> wert = Anzeige(satz, *feld);
        // A format may name a field several times, as with amounts by month. Only its first column
        // is shown, as the value comes from the whole record and would be repeated.
        if (!wert || std::find(format.spalten.begin(), feld, *feld) != feld) continue;
        felder += (felder.IsEmpty() ? PtString() : PtString(", ")) +
                  GetDataEntry(static_cast<std::int32_t>(*feld)) + ": " + *wert;
    }
    // The outcome passed in completes this sentence. The reasons follow as messages of their own,
    // in the order in which they were collected.
    GetMessageQueue().Error() << "In Zeile " << satz.zeile << " wurde der Datensatz (" << felder << ") "
                              << ausgang;
    for (const PtString& grund : satz.gruende) GetMessageQueue().Error() << grund;
}

} // namespace zerna
