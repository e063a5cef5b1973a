// What follows from the rows of a formula: which of their values count, what it computes, and whether an area
// adds up the results of its cost centres or computes it on its totals.
#include "formelregeln.h"

#include "fwcore/xmltree.h"
#include "project/basiskostkreis.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "values/formelstufen.h"

#include <algorithm>

inline namespace zerna {

using namespace rows;

namespace {

using Node = TKostRechenNode;

bool IsKonstant(const Node& node) {
    return node.AlsKonstante().has_value();
}

// Of rows, so that totals have to be divided again. Products, as of hours and their price, add up.
bool HasQuotient(const Node& node) {
    const std::vector<Node>& operanden = node.operanden;
    const bool isQuotient = node.operation == Node::Division || node.operation == Node::Prozent;
    return (isQuotient && !IsKonstant(operanden[1])) || std::ranges::any_of(operanden, HasQuotient);
}

// It adds and subtracts amounts of rows, perhaps scaled, and nothing else.
bool IsBetragssumme(const Node& node) {
    const std::vector<Node>& operanden = node.operanden;
    if (node.wert.art == TKostOperand::Zeile) return node.wert.zeilen != Menge;
    switch (node.operation) {
    case Node::Summe:
        return IsBetragssumme(operanden[0]);
    case Node::Addition:
    case Node::Subtraktion:
        return std::ranges::all_of(operanden, IsBetragssumme);
    default:
        break;
    }
    const auto skalierung = node.AlsSkalierung();
    return skalierung && IsBetragssumme(*skalierung->was);
}

class Zeilenwahl {
public:
    explicit Zeilenwahl(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    // What has quantities only counts with them, others with `betraege`. False where there is no such row: it
    // would count as zero.
    bool Waehle(Node& node, std::uint16_t betraege) {
        const bool isSumme = node.operation == Node::Summe;
        if (!isSumme && node.wert.art != TKostOperand::Zeile)
            return std::ranges::all_of(node.operanden,
                                       [&](Node& operand) { return Waehle(operand, betraege); });
        TKostOperand& erste = (isSumme ? node.operanden[0] : node).wert;
        m_zeilen = {erste.zeile, isSumme ? node.operanden[1].wert.zeile : erste.zeile};
        TKostZeilenVerwaltung& verwaltung = *m_kreis.GetZeilenVerwaltung();
        const auto zeilen = verwaltung.Bereich(m_zeilen.von, m_zeilen.bis);
        const bool nurMengen = verwaltung.GetWertzeilen(m_zeilen.von, m_zeilen.bis) == Menge;
        erste.zeilen = nurMengen ? std::uint16_t{Menge} : betraege;
        m_mitQuotient |= std::ranges::any_of(zeilen, [](const auto& zeile) {
            const auto kennzahl = zeile.template As<TKostKennZahl>();
            return kennzahl && kennzahl->IsNeuBerechnen();
        });
        return !zeilen.empty();
    }

    // Those that were looked at last.
    const Zeilenbereich& Zeilen() const { return m_zeilen; }
    // A row rests on a quotient, so that it can't be added up either.
    bool MitQuotient() const { return m_mitQuotient; }

private:
    TBasisKostKreis& m_kreis;
    Zeilenbereich m_zeilen;
    bool m_mitQuotient = false;
};

// For a term whose rows have been chosen.
TKostRechenTree Vervollstaendigt(Node term, Zeilenwahl& wahl) {
    TKostRechenTree formel;
    formel.neurechnen = HasQuotient(term) || wahl.MitQuotient();
    // Sums have fixed and variable amounts and quantities, each computed by itself. All else is one figure: a
    // quotient of the fixed amounts and one of the variable ones come to nothing together.
    if (!IsBetragssumme(term)) {
        formel.ergebnis = Variabel | TKostRechenTree::Ist | TKostRechenTree::Plan;
        (void)wahl.Waehle(term, Betrag);
    }
    formel.terme = {std::move(term)};
    return formel;
}

} // namespace

Status rows::SchreibeFormel(const TKostRechenTree& formel, PtString& out) {
    QZXMLTree xml("Formeldefinition");
    Status written = formel.ToXml(*xml.GetRootItem());
    if (written.Ok()) written = xml.WriteText(out);
    return written;
}

bool rows::IsWiederAddierbar(TKostRechenTree formel, TBasisKostKreis& kreis) {
    Zeilenwahl wahl(kreis);
    if (!formel.neurechnen || formel.terme.size() != 1) return false;
    Node term = formel.terme.front();
    if (!wahl.Waehle(term, AlleZeilen)) return false;
    const TKostRechenTree jetzt = Vervollstaendigt(std::move(term), wahl);
    formel.neurechnen = false;
    PtString bisher, neu;
    return !jetzt.neurechnen && SchreibeFormel(formel, bisher).Ok() && SchreibeFormel(jetzt, neu).Ok() &&
           bisher == neu;
}

Status TKostKennZahl::SetFormel(TKostRechenNode term, TBasisKostKreis& kreis, Zeilenbereich& fehlende,
                                Formelstufen* stufen) {
    fehlende = {};
    Zeilenwahl wahl(kreis);
    if (!wahl.Waehle(term, AlleZeilen)) {
        fehlende = wahl.Zeilen();
        return ZeileFehlt;
    }
    PtString text;
    Status set = SchreibeFormel(Vervollstaendigt(std::move(term), wahl), text);
    if (!set.Ok()) return set;
    Formelstufen eigene(kreis);
    if (!stufen) stufen = &eigene;
    const PtString bisher = Read(&KostKennziffer::m_strFormelXML);
    const std::int32_t bisherige = bisher.IsEmpty() ? 0 : stufen->Vor(*this);
    Change(&KostKennziffer::m_strFormelXML, text);
    if (!CheckErgZlnForProzPlan({}, kreis).Ok())
        set = FuehrtZurueck;
    else if (stufen->SindZuViele(*this, bisherige))
        set = ZuTief;
    if (!set.Ok()) Change(&KostKennziffer::m_strFormelXML, bisher);
    return set;
}

} // namespace zerna
