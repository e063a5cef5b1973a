/*
 * Chooses the columns of an overview report and words its titles. The columns come from the
 * schema, or from a single column of the user's own that takes their place. SetSpalte keeps that
 * column in step with the caller, and the titles are derived from the operand of the column shown.
 */
#include "reports/uebersicht.h"

#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {

namespace {

using sSpalte = TKostSpaltenSchema::sSpalte;
using Operand = TKostSpaltenSchema::Operand;

bool ZeigtDasselbe(const Operand& a, const Operand& b) {
    return a.wertart == b.wertart && a.betrag == b.betrag && a.zeitraum == b.zeitraum;
}
// Copies just the three fields that ZeigtDasselbe compares; the rest of the target stays as it is.
void Uebernimm(Operand& ziel, const Operand& quelle) {
    ziel.wertart = quelle.wertart;
    ziel.betrag = quelle.betrag;
    ziel.zeitraum = quelle.zeitraum;
}

} // namespace

// --- columns

std::vector<sSpalte> TUebersichtReportDescr::Ansichten() const {
    std::vector<sSpalte> ansichten = m_spaltenschema->Spalten();
    // Empty columns go first, so that they neither use up the limit below nor lend their number
    // format to the user's own column.
    std::erase_if(ansichten, [](const sSpalte& spalte) { return spalte.art == ArtLeer; });
    if (ZeigtEigeneSpalte()) {
        sSpalte eigene = *m_eigeneSpalte;
        if (!ansichten.empty()) {
            eigene.vorkomma = ansichten[0].vorkomma;
            eigene.nachkomma = ansichten[0].nachkomma;
            eigene.potenz = ansichten[0].potenz;
        }
        return {eigene};
    }
    ansichten.resize(std::min(ansichten.size(), MeisteAnsichten()));
    return ansichten;
}

// Done means that the user's column has changed. Failed also stands for "nothing new": the column
// was the same, or the values went the other way, from the stored column into spalte.
Status TUebersichtReportDescr::SetSpalte(sSpalte& spalte, bool neuLesen) {
    if (!m_eigeneSpalte || neuLesen) {
        if (!m_eigeneSpalte) m_eigeneSpalte.emplace();
        const TKostSpaltenSchema* const schema = Spaltenquelle();
        // Without a column in the source, the stored operand keeps what it had.
        if (schema && !schema->Spalten().empty())
            Uebernimm(m_eigeneSpalte->op[0], schema->Spalten()[0].op[0]);
        Uebernimm(spalte.op[0], m_eigeneSpalte->op[0]);
        return Status::Failed;
    }
    if (ZeigtDasselbe(m_eigeneSpalte->op[0], spalte.op[0])) return Status::Failed;
    Uebernimm(m_eigeneSpalte->op[0], spalte.op[0]);
    return Status::Done;
}

// --- texts

void TUebersichtReportDescr::SetZweitenTitel(const std::vector<sSpalte>& ansichten) {
    // With several columns no single text fits, so the title is left alone.
    if (ansichten.size() != 1) return;
    const auto [anzahl, zeilen] = m_calc.CalcSpUeb(ansichten[0], m_sprache);
    m_zweiterTitel = zeilen[0];
    if (m_zweiterTitel.IsEmpty()) return;
    const Operand& op = ansichten[0].op[0];
    // Years are named by their first and last month. If that range can't be calculated, the title
    // goes without it.
    if (op.zeitraum == ZeitLaufendesJahr || op.zeitraum == ZeitJahr) {
        PtDate von(0), bis(0);
        const auto monat = [](const PtDate& datum) { return StrmFmt(datum, 5).Text(); };
        if (m_calc.CalcAuswZeitraum(op, von, bis, false).Ok())
            m_zweiterTitel += " " + monat(von) + " - " + monat(bis);
    } else if (!zeilen[1].IsEmpty()) {
        m_zweiterTitel += (op.zeitraum == ZeitGesamt ? " " : " per ") + zeilen[1];
    }
}

PtString TUebersichtReportDescr::Grafiktitel(const PtString& vorJedemWort) const {
    constexpr const char* betraege[] = {"Betrag", "fix", "var", "Menge"};
    constexpr const char* zeiten[] = {"mtl.", "lfd. Jahr", "Jahr", "alle Jahre"};
    PtString text;
    if (const Operand* const op = Grafikwert()) {
        const auto wort = [&](const char* deutsch) {
            return " " + m_kreis.GetProject()->GetTranslation(vorJedemWort + deutsch, m_sprache);
        };
        if (op->wertart <= Wertart::Soll) text += Uebersetzt(WorteOf(op->wertart).name);
        // The enum value is the index into the words, so their order has to follow the enum.
        // Values beyond the table add no word.
        if (op->betrag < std::ssize(betraege)) text += wort(betraege[op->betrag]);
        if (op->zeitraum < std::ssize(zeiten)) text += wort(zeiten[op->zeitraum]);
    }
    return MitMonat(text + "  ");
}

} // namespace zerna
