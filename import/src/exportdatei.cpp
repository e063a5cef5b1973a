/*
 * Writes export records as lines of a text file. Open must come first: it creates the file and its
 * head lines. Schreibe then builds one line for each record in m_text, where Spalte appends the
 * column's text through Nummer, Betrag, Datum and their like, and the separators come from
 * Schreibe. m_umkehren is set there for the whole record and read by Betrag. The flags for
 * warnings live as long as the object, so that these are given once. Commit follows the last
 * record.
 */
#include "exportdatei.h"

#include "costcentres/kostenstelle.h"
#include "import/buchungexport.h"
#include "project/tkostprojectimp.h"
#include "rows/kostzeile.h"
#include "utilbox/csvfield.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <algorithm>
#include <cmath>

inline namespace zerna {

using namespace imports;

namespace {

// The semicolon is also spelled out in Open and Textspalte, so a change concerns all three.
constexpr char trenner = ';';

// As many as a cent needs, by the number that amounts are divided by.
std::int32_t Dezimalen(double skalierung) {
    // For larger divisors: a cent divided by 1000 is 0.00001, which six decimals still hold.
    constexpr std::int32_t inTausend = 6;
    const double teiler = std::abs(skalierung);
    if (teiler == 0 || IsGleich(teiler, 1)) return 2;
    // Divided by 0.1 a cent becomes 0.1, with one decimal; by 0.01 it becomes 1 and needs none.
    if (IsGleich(teiler, 0.1)) return 1;
    return teiler < 0.1 ? 0 : inTausend;
}

} // namespace

Exportdatei::Exportdatei(const Buchungsformat& format, TKostKreis& kreis)
    : m_format(format)
    , m_kreis(kreis)
    , m_anderer(kreis.GetProject()->GetKostKreis(kreis.GetKostKreisNr() == 0 ? 1 : 0))
    , m_nutzer(Sichtbeschraenkung(*kreis.GetMandantBase()))
    , m_dezimalen(Dezimalen(format.skalierung)) {
    (void)kreis.GetProject()->GetWaehrung(m_waehrungen.Out());
    // Without currencies the name stays empty, and Fremdwaehrung takes every amount for home
    // currency.
    if (m_waehrungen) m_hauswaehrung = m_waehrungen->GetISOCode(m_waehrungen->GetHauswaehrung());
}

Status Exportdatei::Open(const Path& datei) {
    const bool hatOrdner = datei.Folder().IsEmpty() || TFileSystemTool::MakePath(datei.Folder()).Ok();
    if (!hatOrdner || !m_datei.Open(datei, m_format.oem ? TextCode::Oem : TextCode::Erkannt).Ok()) {
        GetMessageQueue().Error() << "Die Datei " << datei.Text() << " kann nicht geschrieben werden.";
        return TKostBuchungExport::NichtSchreibbar;
    }
    if (!m_format.waehrung.IsEmpty() && m_format.waehrung != m_hauswaehrung &&
        m_format.Enthaelt(Importfeld::Betrag) && !m_format.Enthaelt(Importfeld::Waehrung))
        GetMessageQueue().Warn() << "Die Beträge sind in " << m_hauswaehrung
                                 << ". Ein Import mit demselben Format hält sie für " << m_format.waehrung
                                 << ", weil es keine Spalte \"Waehrung\" hat.";
    // With three head lines, two stay empty and the third names the columns.
    for (std::int32_t leere = 1; leere < m_format.kopfzeilen; ++leere) m_datei.Line({});
    if (m_format.kopfzeilen < 1) return Status::Done;
    PtString namen;
    // By reference, since the first column is told by its address; a copy would not match.
    for (const Importfeld& feld : m_format.spalten)
        namen +=
            (&feld == m_format.spalten.data() ? "" : ";") + GetDataEntry(static_cast<std::int32_t>(feld));
    m_datei.Line(namen);
    return Status::Done;
}

void Exportdatei::Schreibe(const Exportsatz& satz) {
    if (m_format.salden && !Zeilennummer(satz.koa)) return;
    if (!DarfSehen(satz)) {
        if (!std::exchange(m_hatVerborgene, true))
            GetMessageQueue().Warn() << "Es fehlen Kostenstellen, die Sie nicht sehen dürfen.";
        return;
    }
    Ref<TKostZeile> zeile;
    // Where the row can't be read, the amounts keep their sign.
    m_umkehren = m_format.vorzeichenumkehr && satz.isEigener &&
                 m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(satz.koa)).Ok() &&
                 zeile->GetVorzUmkehr();
    m_text.clear();
    for (const Importfeld feld : m_format.spalten) {
        Spalte(feld, satz);
        m_text += trenner;
    }
    // Each column ended in a separator, which is one too many. A record of "a" and an empty column
    // is "a;;" here and "a;" after, still two columns.
    if (!m_text.empty()) m_text.pop_back();
    m_zeile.Assign(m_text);
    m_datei.Line(m_zeile);
    ++m_anzahl;
}

bool Exportdatei::DarfSehen(const Exportsatz& satz) const {
    if (!m_nutzer || !satz.kst || !satz.isEigener) return true;
    Ref<TKostStelle> stelle;
    // A cost centre that can't be read counts as hidden.
    return m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(satz.kst)).Ok() &&
           stelle->HasUserRight(*m_nutzer);
}

void Exportdatei::Spalte(Importfeld feld, const Exportsatz& satz) {
    switch (feld) {
    case Importfeld::Kost:
        // Counted from 0 inside, from 1 in the file.
        return Nummer(m_kreis.GetKostKreisNr() + 1);
    case Importfeld::Kostenart:
        if (satz.koa) m_text += Zeilennummer(satz.koa).value_or(PtString()).Utf8();
        return;
    case Importfeld::Integration:
        m_text += "KOST"; // so the cost type holds, whatever the account feeds today
        return;
    case Importfeld::FremdktoKA:
        if (!satz.konto.IsNone()) m_text += satz.konto.Text().Utf8();
        return;
    case Importfeld::Kostenstelle:
        return Nummer(satz.kst);
    case Importfeld::KStAndererKostKreis:
        return Nummer(satz.nachbar);
    case Importfeld::Art:
        return Nummer(satz.wertart);
    case Importfeld::Betrag:
        // The same test as for the column Waehrung, so that amount and currency belong together.
        return Betrag(Fremdwaehrung(satz).IsEmpty() ? satz.betrag : satz.fremdbetrag);
    case Importfeld::Waehrung: {
        const PtString fremde = Fremdwaehrung(satz);
        if (!fremde.IsEmpty() && !m_format.Enthaelt(Importfeld::DatumBeleg) &&
            !std::exchange(m_ohneTag, true))
            GetMessageQueue().Warn()
                << "Fremdwährungsbeträge stehen ohne DatumBeleg in der Datei. Ein Import "
                   "rechnet sie mit dem Kurs vom Ersten des Monats um.";
        return Text(fremde.IsEmpty() ? m_hauswaehrung : fremde);
    }
    case Importfeld::PlanBetrag:
        return Betrag(satz.planbetrag);
    case Importfeld::Betrag2:
        return Betrag(satz.betrag2);
    case Importfeld::Menge:
        return Menge(satz.menge);
    case Importfeld::Prozent1:
        return Prozent(satz.prozent);
    case Importfeld::Prozent2:
        return Prozent(satz.prozent2);
    case Importfeld::DatumBuch:
        // Datum adds nothing for an empty date, so the word stands alone.
        if (satz.buchungsdatum.IsEmpty() && !satz.isSumme) m_text += "diverse";
        return Datum(satz.buchungsdatum);
    case Importfeld::DatumBeleg:
        return Datum(satz.belegdatum);
    case Importfeld::Buchungsmonat:
        return Nummer(satz.buchungsdatum.m_bMonat);
    case Importfeld::Buchungsjahr:
        return Nummer(satz.buchungsdatum.m_sJahr);
    case Importfeld::BelegNummer:
        return Text(satz.belegNr);
    case Importfeld::Text:
        return Text(satz.text);
    case Importfeld::KoABez:
        if (satz.isSumme) return Text("S U M M E");
        return satz.isEigener ? Text(m_kreis.GetZeilenBezeichnung(satz.koa, false, -1)) : void();
    case Importfeld::KStBez:
        return satz.isEigener ? Text(m_kreis.GetStellenBezeichnung(satz.kst, false, -1)) : void();
    case Importfeld::KStAndererKostKreisBez:
        return m_anderer ? Text(m_anderer->GetStellenBezeichnung(satz.nachbar, false, -1)) : void();
    case Importfeld::IniWert0:
    case Importfeld::IniWert1:
    case Importfeld::IniWert2:
        // The three follow each other in Importfeld, so the difference is the index: 0 for
        // IniWert0, 2 for IniWert2.
        return Text(m_format.iniWerte[static_cast<std::int32_t>(feld) -
                                      static_cast<std::int32_t>(Importfeld::IniWert0)]);
    // Stays empty but keeps its separator, so that the columns behind it don't shift.
    default:
        return;
    }
}

PtString Exportdatei::Fremdwaehrung(const Exportsatz& satz) const {
    const bool isFremd = m_waehrungen && !IsGleich(satz.fremdbetrag, 0);
    return isFremd && m_format.Enthaelt(Importfeld::Waehrung) ? m_waehrungen->GetISOCode(satz.waehrung)
                                                              : PtString();
}

std::optional<PtString> Exportdatei::Zeilennummer(std::uint32_t zeile) const {
    const PtString nummer = zeile;
    if (!m_format.salden || m_format.zeilenmaske.IsEmpty()) return nummer;
    std::string text = m_format.zeilenmaske.Utf8();
    // The mask "KA####" turns row 4711 into "KA4711". Row 815 has three digits for four signs and
    // gets no number, and Schreibe leaves it out.
    if (std::ranges::count(text, '#') != std::ssize(nummer.Utf8())) return std::nullopt;
    // Each digit replaces the first sign left, from left to right. With equal counts find can't
    // fail.
    for (const char ziffer : nummer.Utf8()) text[text.find('#')] = ziffer;
    return text;
}

void Exportdatei::Nummer(std::int64_t nummer) {
    // 0 stands for no number and leaves the column empty.
    if (nummer) m_text += std::to_string(nummer);
}

void Exportdatei::Betrag(const std::optional<double>& betrag) {
    // The column for quantities goes to Menge directly, so these are scaled but keep their sign.
    if (betrag) Menge(m_umkehren ? -*betrag : *betrag);
}

void Exportdatei::Menge(const std::optional<double>& menge) {
    if (!menge) return;
    // 0 means unscaled. With 0.01, an amount of 12.34 becomes 1234.
    const double wert = m_format.skalierung == 0 ? *menge : *menge / m_format.skalierung;
    m_text += StrmFmt(wert, NumberForm::File, m_dezimalen).Text().Utf8();
}

void Exportdatei::Prozent(const std::optional<double>& prozent) {
    if (prozent) m_text += StrmFmt(*prozent, NumberForm::File, 2).Text().Utf8() + "%";
}

// The posting date of a month is its first day.
void Exportdatei::Datum(PtDate datum) {
    if (datum.IsEmpty()) return;
    if (datum.m_bTag == 0) datum.m_bTag = 1;
    m_text += ConvertDateToString(datum, m_format.datumformat).Utf8();
}

// A semicolon or line break in a text would end the column or the line, so "A;B" is written as
// "A,B". A text that begins with an apostrophe gets a second one, so that one is left after the
// import; the others go through NoFormula.
PtString imports::Textspalte(PtString text) {
    if (text.Utf8().find_first_of(";\r\n") != std::string::npos) {
        text.Replace(";", ",");
        text.Replace("\r", " ");
        text.Replace("\n", " ");
    }
    // An import takes one apostrophe away.
    return CsvField(text.Utf8().starts_with('\'') ? "'" + text : NoFormula(text), trenner);
}

} // namespace zerna
