// A report as a text file. Every line of it has the same fields, so that a spreadsheet finds each value in
// its column.
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/flexreport.h"
#include "utilbox/csvfield.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textfile.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Zeile = TKostFlexReportLine;

// Fields are also joined with a literal ";", both in Felder and in the group prefix of WriteFile.
// Whoever changes the separator has to change those too, or CsvField would quote for another
// character than the one between the fields.
constexpr char trenner = ';';

// Line breaks are made uniform first. NoFormula runs before CsvField, so that the quoting covers
// the text as it is finally written.
PtString Textfeld(PtString text) {
    text.Replace("\r\n", "\n");
    return CsvField(NoFormula(text), trenner);
}

// An empty cell is a blank.
PtString Textzelle(const PtString& text) {
    return text.IsEmpty() ? " " : Textfeld(text);
}

// Headings of digits would become numbers and dates.
PtString Kopfzelle(const PtString& text) {
    // Only the first character decides: "2024" becomes "'2024", and "1. Quartal" gets the
    // apostrophe as well.
    const bool wieZahl = !text.IsEmpty() && text.Utf8()[0] >= '0' && text.Utf8()[0] <= '9';
    return wieZahl ? CsvField("'" + text, trenner) : Textzelle(text);
}

// Writes the fields of a report's lines.
class Felder {
public:
    using Wertspalte = TKostFlexReportDescr::Wertspalte;

    // With `kommentare` each value has a field for the comment on it.
    Felder(TKostFlexReportDescr& bericht, const std::vector<Wertspalte>& spalten,
           Berichtskommentare* kommentare)
        : m_bericht(bericht)
        , m_spalten(spalten)
        , m_kommentare(kommentare)
        , m_form(bericht.GetExportform()) {}

    PtString Kopf(std::int32_t zeile) const {
        PtString felder, text;
        const std::int32_t texte = m_bericht.GetAnzahlTextSpalten(), erste = 4 - m_bericht.GetHeadLineCount();
        for (std::int32_t col = 0; col < m_bericht.GetAnzahlSpalten(); ++col) {
            (void)m_bericht.GetHeadLine(zeile, col, text);
            felder += (col ? ";" : "") + Kopfzelle(text);
            if (!m_kommentare || col < texte) continue;
            // Value columns are counted without the text columns: with two text columns, col 2 is
            // entry 0 of m_spalten. Only the first heading line names the comment field. The other
            // lines, and columns that take no comments, still get an empty field, or all later
            // headings would shift to the left.
            const auto& spalte = m_spalten[static_cast<std::size_t>(col - texte)].bereit->spalte;
            felder += zeile == erste && m_kommentare->IsKommentierbar(spalte) ? ";Notiz" : ";";
        }
        return felder;
    }

    // Text cells are read until GetWert fails, which has to happen at the first value column,
    // because col counts on from there as the column number for GetExportwert.
    PtString Daten(Zeile& zeile) const {
        PtString felder, text;
        std::int32_t col = 0;
        for (; zeile.GetWert(col, text).Ok(); ++col) felder += (col ? ";" : "") + Textzelle(text);
        const std::span<const Zeile::Zelle> zellen = zeile.Zellen();
        for (std::size_t i = 0; i < zellen.size(); ++i) {
            felder += ";" + m_bericht.GetExportwert(zeile, col++, m_form) +
                      (zellen[i].status & Zeile::Zelle::Prozent ? "%" : "");
            // The field is written even if there is no comment, to match the one from Kopf.
            if (m_kommentare) felder += ";" + Textfeld(m_kommentare->Text(m_bericht.AdresseOf(zeile, i)));
        }
        return felder;
    }

private:
    // The report and its columns are held by reference and must outlive this object.
    TKostFlexReportDescr& m_bericht;
    const std::vector<Wertspalte>& m_spalten;
    // Null means that neither headings nor lines have fields for comments.
    Berichtskommentare* m_kommentare;
    NumberForm m_form;
};

} // namespace

NumberForm TKostFlexReportDescr::GetExportform() const {
    bool fremdsprachig = false;
    m_kreis.GetProject()->GetSprachProps(0, fremdsprachig);
    return fremdsprachig && m_sprache == 0 ? NumberForm::English : NumberForm::File;
}

// A cell that has no value gives "***" if it can't be computed, otherwise an empty text, as does a
// column without a value cell.
PtString TKostFlexReportDescr::GetExportwert(const Zeile& zeile, std::int32_t col, NumberForm form) {
    const Zeile::Zelle* const zelle = zeile.Wertzelle(col);
    if (!zelle || !zelle->HasWert()) return zelle && zelle->IsNichtBerechenbar() ? "***" : "";
    std::int32_t breite = 0, dezimalen = 2, stil = 0;
    // The English form keeps two decimals for all columns, other forms take the number of decimals
    // from the column. Width and style are not used here.
    if (form != NumberForm::English) GetSpaltenFormatEx(zeile, col, breite, dezimalen, stil);
    return StrmFmt(zelle->wert, form, dezimalen).Text();
}

// All lines are built before the file is opened, so a report that can't be built never touches it.
// Commit comes last, and only if reading went well up to then.
Status TKostFlexReportDescr::WriteFile(const Path& datei) {
    if (const Status built = BaueAlle(); !built.Ok()) return built;
    TextWriter ausgabe;
    if (const Status opened = ausgabe.Open(datei); !opened.Ok()) return opened;
    SetShowNumbers(true);
    PtString titel = GetDateititel(), alternative;
    if (InSimulation(alternative)) titel += " (" + alternative + ")";
    ausgabe.Line(Textfeld(titel));
    const Berichtsmerkmale& merkmale = MerkmaleOf(m_nTyp);
    // The line is written even when it is empty, so that the headings begin at the same line in
    // all reports.
    ausgabe.Line(merkmale.uebersicht ? Textfeld(m_zweiterTitel) : PtString());

    const bool mitKommentaren = m_mitKommentaren && merkmale.notizen;
    const Felder felder(*this, m_spalten, mitKommentaren ? &m_kommentare : nullptr);
    // Lines of a group begin with its number and name.
    PtString gruppe =
        std::ranges::any_of(m_zeilen, [](const auto& zeile) { return zeile->IsGruppenkopf(); }) ? ";;" : "";
    // At this point the prefix is two empty fields if the report has groups. They stand above the
    // number and name that the data lines begin with.
    for (std::int32_t zeile = 4 - GetHeadLineCount(); zeile < 4; ++zeile)
        ausgabe.Line(gruppe + felder.Kopf(zeile));
    for (const Ref<Zeile>& zeile : m_zeilen) {
        if (zeile->IsGruppenkopf()) {
            const std::uint32_t nummer = zeile->GetNummer();
            // A group head gets no line of its own. It sets the prefix that all following lines
            // carry until the next head; number 0 becomes a blank.
            gruppe = (nummer ? PtString(nummer) : " ") + ";" + Textzelle(zeile->GetBezeichnung()) + ";";
        } else if (zeile->IsExportiert()) {
            ausgabe.Line(gruppe + felder.Daten(*zeile));
        }
    }
    return IsGelesen() ? ausgabe.Commit() : m_lesefehler; // comments were read just now
}

} // namespace zerna
