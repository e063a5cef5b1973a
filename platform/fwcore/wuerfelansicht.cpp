/*
 * Works out the cells and texts of a view whose rows and columns are set one by one or filled in
 * by LoadAnsicht. A cell without formula becomes a question to the data interface, in which the
 * row's definition goes before the column's and the view's cost centre fills the gap. A cell with
 * a formula calls back through Operand, which may lead to GetWert for another cell. GetZeile takes
 * the plain columns of a row in one question and sends the rest through GetWert. Without a
 * successful LoadAnsicht there is no source, and values are Failed.
 */
#include "fwcore/wuerfelansicht.h"

#include "fwcore/ansichten.h"
#include "fwcore/wuerfel.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {

Status TWuerfelAnsicht::LoadAnsicht(const PtString& quelle, const PtString& name) {
    SetColCount(0);
    SetRowCount(0);
    m_grafiken.clear();
    // Rows and columns are gone before the source is asked for, so a failure leaves an empty view
    // and not the old layout over a new source. Emptying the columns also clears m_einfache, which
    // makes GetZeile hand its definitions to the new interface.
    if (const Status found = m_wuerfel.GetDataInterface(m_bereich, quelle, m_quelle.Out()); !found.Ok())
        return found;
    m_quelle->inAnsicht = true;
    if (Ansichtenablage* ablage = Ansichtenablage::Current()) {
        const Status geladen = ablage->Lade(quelle, name, *this);
        // Only NotFound leads on to the predefined layout. A stored view that fails in another way
        // is reported and not replaced silently.
        if (geladen != Status::NotFound) return geladen;
    }
    const Status spalten = m_quelle->LoadDefaultSpaltenDefinition(name, *this);
    return spalten.Ok() ? m_quelle->LoadDefaultZeilenDefinition(name, *this) : spalten;
}

void TWuerfelAnsicht::SetColumnFormat(std::int32_t spalte, const ColumnDef& definition) {
    // Called even when the column exists already, because SetColCount also clears m_einfache.
    // Otherwise GetZeile would go on with the old definition of this column. The maximum keeps the
    // columns to the right.
    SetColCount(std::max(GetColCount(), spalte + 1));
    m_spalten[static_cast<std::size_t>(spalte)] = {definition, Ansichtsformel(definition.formel)};
}

void TWuerfelAnsicht::SetRowFormat(std::int32_t zeile, RowDef definition) {
    SetRowCount(std::max(GetRowCount(), zeile + 1));
    // A text with ":=" in it names cells to compare with and computes nothing, so the row gets an
    // empty formula and its cells are asked for directly. VergleichOf reads that text later.
    const bool istFormel = !definition.formel.IsEmpty() && definition.formel.Find(":=") < 0;
    const Ansichtsformel formel(istFormel ? definition.formel : PtString());
    const bool eigene = definition.definition != WerteDefinition();
    // The formula and the flag are taken before the definition is moved away. The empty list at
    // the end drops comparison cells that were parsed for the former row.
    m_zeilen[static_cast<std::size_t>(zeile)] = {std::move(definition), formel, eigene, {}};
}

// --- texts

PtString TWuerfelAnsicht::TextOf(const TIdentifikation& zelle,
                                 TDataInterface::TextSpaltenDefinition welcher) const {
    PtString text;
    // The status is dropped: texts have no way to report a failure, and without a source the
    // result is empty.
    if (m_quelle) (void)m_quelle->GetTextValue(zelle, text, welcher);
    return text;
}

PtString TWuerfelAnsicht::GetReportDesc() const {
    // The kind of cell follows from the cost accounting unit: 1 asks with kind 5, 2 with kind 6.
    const TIdentifikation stelle{.art = 4 + m_kreis, .kst = m_kst};
    PtString text = m_beschreibung;
    text.Replace("{KSt:Nr}", TextOf(stelle, TDataInterface::TextSpaltenDefinition::Nummer));
    text.Replace("{KSt:Bez}", TextOf(stelle, TDataInterface::TextSpaltenDefinition::Bezeichnung));
    const auto erste =
        std::ranges::find(m_spalten, ColumnDef::Wert, [](const Spalte& each) { return each.definition.art; });
    // Without a column of values there is no month to put in, and the time placeholders stay in
    // the text. Trimming comes last, as a cost centre without a name can leave blanks at the ends.
    return (erste == m_spalten.end() ? text : MitZeit(text, erste->definition.definition)).Trim();
}

PtString TWuerfelAnsicht::GetBezeichnung(std::int32_t zeile) const {
    const RowDef& definition = GetRowFormat(zeile);
    // The name is fetched first as it serves twice: alone when the row has no text of its own, and
    // in place of "{orig}" when it has.
    const PtString name = TextOf(definition.zelle, TDataInterface::TextSpaltenDefinition::Bezeichnung);
    if (definition.bezeichnung.IsEmpty()) return name;
    PtString text = definition.bezeichnung;
    text.Replace("{orig}", name);
    return text;
}

PtString TWuerfelAnsicht::GetTitel(std::int32_t spalte, std::int32_t linie) const {
    const ColumnDef& definition = GetColumnFormat(spalte);
    // The line is not checked here; callers keep it within 0 to 3, the size of the array.
    return MitZeit(definition.titel[static_cast<std::size_t>(linie)], definition.definition);
}

PtString TWuerfelAnsicht::MitZeit(PtString text, const WerteDefinition& definition) const {
    constexpr struct {
        const char* name;
        std::int32_t stil; // of StrmFmt
    } zeiten[] = {{"{Per:mm.jjjj}", 5}, {"{Per:mm.jj}", 6}, {"{Per:MM jjjj}", 9}};
    for (const auto& [name, stil] : zeiten)
        if (text.Contains(name)) text.Replace(name, Zeitname(definition, stil));
    return text;
}

// Fiscal years are those of the unit that the rows are of.
PtString TWuerfelAnsicht::Zeitname(const WerteDefinition& definition, std::int32_t stil) const {
    // Headings and empty lines have no main number and can't tell a fiscal year, so the first row
    // with one decides for the whole view.
    const auto reihe = std::ranges::find_if(
        m_zeilen, [](const Zeile& zeile) { return !zeile.definition.zelle.Hauptnummer().IsNone(); });
    const TPeriode periode = m_quelle && reihe != m_zeilen.end()
                                 ? m_quelle->GetPeriode(reihe->definition.zelle, definition)
                                 : TPeriode();
    if (periode.Nummer() == 0) return "*****"; // as reports say it
    constexpr std::int32_t quartal = 1, monate = 3;
    if (definition.periodenModus == quartal)
        return PtString(periode.Index() / monate + 1) + ".Q " + periode.Datum().m_sJahr;
    return StrmFmt(periode.Datum(), stil).Text();
}

// --- values

const TIdentifikation& TWuerfelAnsicht::VergleichOf(const Zeile& zeile, Bezug::Art art) {
    constexpr const char* namen[] = {"VglZ:=", "VglB:=", "DurchZ:="};
    // Parsed at the first request and kept. The list gets its full size even if the text names
    // nothing, so an empty list means "not parsed yet". The reference returned holds until the row
    // is set again.
    if (zeile.vergleiche.empty()) {
        zeile.vergleiche.resize(std::size(namen));
        for (const PtString& teil : zeile.definition.formel.Split(';')) {
            for (std::size_t i = 0; i < std::size(namen); ++i) {
                WerteDefinition ohne;
                TIdentifikation bis;
                if (teil.StartsWith(namen[i]))
                    (void)ScanFrom(teil.Mid(PtString(namen[i]).Length()), ohne, zeile.vergleiche[i], bis);
            }
        }
    }
    // The order of the names above has to match that of the kinds from Vergleichszeile on, since
    // the difference is the position. A comparison that the row lacks stays an empty cell with
    // kind 0, which Operand answers with NichtsDa.
    return zeile.vergleiche[static_cast<std::size_t>(art) - std::size_t{Bezug::Vergleichszeile}];
}

Status TWuerfelAnsicht::Frage(TIdentifikation zelle, const Zeile& zeile, const Spalte& spalte,
                              double& wert) const {
    WerteDefinition frage = spalte.definition.definition;
    // Overload comes after the copy of the column's definition, so what the row says wins. The
    // default cost centre is used only if neither the cell nor the merged definition names one.
    frage.Overload(zeile.definition.definition);
    if (zelle.kst.IsNone() && frage.kst.IsNone()) zelle.kst = m_kst;
    return m_quelle->GetWert(zelle, frage, wert);
}

Status TWuerfelAnsicht::Operand(Bezug bezug, std::int32_t zeile, std::int32_t spalte, double& wert) const {
    const Zeile& hier = m_zeilen[static_cast<std::size_t>(zeile)];
    const Spalte& oben = m_spalten[static_cast<std::size_t>(spalte)];
    wert = 0;
    switch (bezug.art) {
    case Bezug::Spalte: {
        // Computed columns rest on plain ones, so nothing rests on itself.
        const bool istEinfach = bezug.nummer >= 0 && bezug.nummer < GetColCount() &&
                                m_spalten[static_cast<std::size_t>(bezug.nummer)].formel.IsEmpty();
        return istEinfach ? GetWert(zeile, bezug.nummer, wert) : Status(Status::Failed);
    }
    case Bezug::Zeile:
        // Counts upwards from the current row: -1 in row 3 reads row 2. In row 0 it becomes row
        // -1, which GetWert refuses with Failed. Zero and forward references are refused here, as
        // they could lead back to this cell.
        return bezug.nummer < 0 ? GetWert(zeile + bezug.nummer, spalte, wert) : Status(Status::Failed);
    case Bezug::Tabelle:
        // The cell's own figure from the source, past all formulas, so a formula can build on it
        // without calling itself.
        return Frage(hier.definition.zelle, hier, oben, wert);
    default: {
        const TIdentifikation& vergleich = VergleichOf(hier, bezug.art);
        return vergleich.art ? Frage(vergleich, hier, oben, wert) : Status(TDataInterface::NichtsDa);
    }
    }
}

Status TWuerfelAnsicht::GetWert(std::int32_t zeile, std::int32_t spalte, double& wert) const {
    wert = 0;
    if (!m_quelle || zeile < 0 || zeile >= GetRowCount() || spalte < 0 || spalte >= GetColCount())
        return Status::Failed;
    const Zeile& hier = m_zeilen[static_cast<std::size_t>(zeile)];
    const Spalte& oben = m_spalten[static_cast<std::size_t>(spalte)];
    // Headings and columns of text answer NichtsDa and not Failed, so a formula that refers to
    // such a row counts it as 0.
    if (hier.definition.zelle.Hauptnummer().IsNone() || oben.definition.art != ColumnDef::Wert)
        return TDataInterface::NichtsDa;
    // Where both have a formula the row's counts, and the column's is not looked at.
    const Ansichtsformel& formel = hier.formel.IsEmpty() ? oben.formel : hier.formel;
    if (formel.IsEmpty()) return Frage(hier.definition.zelle, hier, oben, wert);

    // Nothing posted counts as 0, but there is no share of nothing.
    Status sonst = TDataInterface::Unmoeglich;
    // Example: in a difference of two columns with 100 and nothing posted, the second operand
    // becomes 0. If a comparison cell has nothing, the calculation stops and the answer is
    // NichtsDa. After other failures it stays Unmoeglich.
    const auto operand = [&](Bezug bezug) -> std::optional<double> {
        double zahl = 0;
        const Status gefragt = Operand(bezug, zeile, spalte, zahl);
        if (gefragt.Ok()) return zahl;
        if (gefragt != TDataInterface::NichtsDa) return std::nullopt;
        if (bezug.art < Bezug::Vergleichszeile) return 0;
        sonst = TDataInterface::NichtsDa;
        return std::nullopt;
    };
    const std::optional<double> gerechnet = formel.Rechne(operand);
    if (!gerechnet) return sonst;
    // A result of zero is reported like a cell without postings: 100 less 100 gives NichtsDa.
    if (IsNull(*gerechnet)) return TDataInterface::NichtsDa;
    wert = *gerechnet;
    return Status::Done;
}

void TWuerfelAnsicht::GetZeile(std::int32_t zeile, std::vector<TDataInterface::Antwort>& werte) {
    werte.resize(m_spalten.size());
    const Zeile* const hier =
        zeile >= 0 && zeile < GetRowCount() ? &m_zeilen[static_cast<std::size_t>(zeile)] : nullptr;
    // The definitions given to the interface are those of the columns alone. A row with its own
    // definition or formula would get wrong figures from them and takes the way through GetWert.
    const bool einfach = m_quelle && hier && !hier->eigene && hier->formel.IsEmpty() &&
                         !hier->definition.zelle.Hauptnummer().IsNone();
    if (einfach && m_einfache.empty()) TeileSpaltenMit();
    if (einfach) {
        m_quelle->GetWerte(hier->definition.zelle, m_antworten);
        // Answers come in the order of m_einfache. With columns value, formula, value it holds 0
        // and 2, and the second answer goes to column 2.
        for (std::size_t i = 0; i < m_einfache.size(); ++i)
            werte[static_cast<std::size_t>(m_einfache[i])] = m_antworten[i];
    }
    // Also serves headings and rows out of range, where each column gets its status from GetWert.
    // So no entry keeps what the caller's vector held before.
    for (std::int32_t spalte = 0; spalte < GetColCount(); ++spalte) {
        if (einfach && IsEinfach(m_spalten[static_cast<std::size_t>(spalte)])) continue;
        TDataInterface::Antwort& antwort = werte[static_cast<std::size_t>(spalte)];
        antwort.status = GetWert(zeile, spalte, antwort.wert);
    }
}

void TWuerfelAnsicht::TeileSpaltenMit() {
    std::vector<WerteDefinition> definitionen;
    for (std::int32_t spalte = 0; spalte < GetColCount(); ++spalte) {
        const Spalte& jede = m_spalten[static_cast<std::size_t>(spalte)];
        if (!IsEinfach(jede)) continue;
        // Both lists grow together, so that answer i belongs to column m_einfache[i]. The answers
        // get the same length before GetZeile asks.
        m_einfache.push_back(spalte);
        definitionen.push_back(jede.definition.definition);
        // What neither row nor column names.
        if (definitionen.back().kst.IsNone()) definitionen.back().kst = m_kst;
    }
    m_antworten.resize(definitionen.size());
    m_quelle->SetDefinitionen(std::move(definitionen));
}

} // namespace zerna
