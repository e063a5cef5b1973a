/*
 * Keeps formulas as trees, converts them between XML and display text, and answers questions about
 * their structure. A TKostRechenTree holds the settings of the result and a list of terms that are
 * added up. Each TKostRechenNode has an operation with operands, and a TKostOperand whose kind
 * tells a leaf from a term. Reading, writing and display share the word tables below, so a changed
 * word affects stored formulas too. Reading hands the result's settings down the tree and goes on
 * after unreadable parts, keeping what it understood.
 */
#include "values/rechentree.h"

#include "fwcore/xmltree.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"

#include <algorithm>
#include <iterator>
#include <optional>

inline namespace zerna {

namespace {

// By operation, as formulas are stored and shown.
constexpr struct {
    const char* wort;
    const char* zeichen;
} operationen[] = {
    {"Addition", " + "},
    {"Subtraktion", " - "},
    {"Multiplikation", " x "},
    {"Division", " / "},
    {"Summe", " .. "},
    {"Prozent", " % "},
    {"Zuschlag", " & "},
    {"Wert", ""},
    {"Wenn", ""},
    {"Dann", ""},
    {"Sonst", ""},
    {"kleiner", " < "},
    {"kleiner-gleich", " <= "},
    {"gleich", " == "},
    {"ungleich", " != "},
    {"größer-gleich", " >= "},
    {"größer", " > "},
};

// The word is what XML stores, the short form what the display appends; an empty short form marks
// a value that is shown without a suffix.
template<class V> struct Begriff {
    const char* wort;
    V wert;
    const char* kurz;
};
constexpr Begriff<PeriodeWert> sichten[] = {
    {"Monat", PeriodeWert::Monat, ""},
    {"Jahr", PeriodeWert::Jahr, ".Jahreswert"},
    {"gesamt", PeriodeWert::Gesamt, ".Gesamtwert"},
    {"Quartal", PeriodeWert::Quartal, ".Quartal"},
    {"Mittel", PeriodeWert::Mittel, ".Mittelwert"},
};
// Lines are looked up by exact match, so a combination of bits that isn't listed is neither
// written nor shown.
constexpr Begriff<std::uint16_t> wertzeilen[] = {
    {"fix", Fix, ".fix"},       {"variabel", Variabel, ".var"}, {"Betrag", Betrag, ".fv"},
    {"Menge", Menge, ".Menge"}, {"FVM", AlleZeilen, ""},
};
constexpr Begriff<std::int32_t> wertarten[] = {{"Ist", 0, ".Ist"}, {"Plan", 1, ".Plan"}};

template<class V, std::size_t N>
const Begriff<V>* OfWort(const Begriff<V> (&begriffe)[N], const PtString& wort) {
    const auto* found = std::ranges::find_if(begriffe, [&](const auto& each) { return wort == each.wort; });
    return found == std::end(begriffe) ? nullptr : found;
}
template<class V, std::size_t N> const Begriff<V>* OfWert(const Begriff<V> (&begriffe)[N], V wert) {
    const auto* found = std::ranges::find(begriffe, wert, &Begriff<V>::wert);
    return found == std::end(begriffe) ? nullptr : found;
}
template<class V, std::size_t N> PtString Kurz(const Begriff<V> (&begriffe)[N], V wert) {
    const auto* begriff = OfWert(begriffe, wert);
    return begriff ? begriff->kurz : "";
}

constexpr std::uint16_t zeilenMaske = AlleZeilen;

// With as many decimals as the number has, but at least two.
PtString Genau(double konstante) {
    // The longer text wins: 0.5 has fewer characters than 0.50 and is written as 0.50, while 0.125
    // is longer than its two-decimal form and keeps its third digit.
    const PtString kurz = ConvertFTOA(konstante), fest = Fest(konstante, 2);
    return kurz.Length() < fest.Length() ? fest : kurz;
}

double Rechne(TKostRechenNode::Operation operation, double a, double b) {
    switch (operation) {
    case TKostRechenNode::Addition:
        return a + b;
    case TKostRechenNode::Subtraktion:
        return a - b;
    case TKostRechenNode::Multiplikation:
        return a * b;
    // A surcharge yields only the added part: 200 & 15 gives 30, not 230.
    case TKostRechenNode::Zuschlag:
        return a * b / 100;
    default:
        // Division and percent come here: 30 % 120 gives 25. A zero divisor gives 0 instead of
        // infinity, and AlsSkalierung follows the same rule.
        return b == 0 ? 0 : a / b * (operation == TKostRechenNode::Prozent ? 100 : 1);
    }
}

// A term in brackets, a leaf without.
PtString Geklammert(const TKostRechenNode& node) {
    return node.wert.art == TKostOperand::Term ? "( " + node.ToString() + " )" : node.ToString();
}

} // namespace

// --- operands

Status TKostOperand::ToXml(QZXMLItem& parent) const {
    QZXMLItem& typ = parent.AddItem("Typ");
    if (art == Term) return Status::Failed;
    if (art != Zeile) {
        typ.SetText(art == Konstante ? "Konstante" : "Anzahl Monate");
        parent.AddItem("Konstante", Genau(konstante));
        return Status::Done;
    }
    typ.SetText("Zeile");
    // Units count from 0 in memory and from 1 in XML, so unit 0 is written as "Kost 1". With -1
    // the operand names no unit and the item is left out.
    if (kreis != -1) parent.AddItem("Herkunft", "Kost " + PtString(kreis + 1));
    if (zeile) parent.AddItem("Zeile", zeile);
    if (kst) parent.AddItem("KSt", kst);
    if (const auto* begriff = OfWert(sichten, sicht); begriff && sicht != PeriodeWert::Monat)
        parent.AddItem("Periode", begriff->wort);
    if (const auto* begriff = OfWert(wertarten, wertart)) parent.AddItem("IstPlan", begriff->wort);
    if (const auto* begriff = OfWert(wertzeilen, zeilen); begriff && zeilen != AlleZeilen)
        parent.AddItem("FixVarMenge", begriff->wort);
    return Status::Done;
}

Status TKostOperand::FromXml(const QZXMLItem& item) {
    // Becomes false at the first unreadable item but doesn't end the loop, so the remaining items
    // are still taken over. Empty texts don't count as unreadable.
    bool lesbar = true;
    const auto liesNummer = [&](const PtString& text) {
        lesbar &= text.IsEmpty() || ParseNumber32(text.Trim()).has_value();
        return static_cast<std::uint32_t>(text.ToInt64());
    };
    const auto setze = [&](auto& wert, const auto& begriffe, const PtString& wort) {
        // An unknown word leaves the value as it was and makes the operand unreadable.
        const auto* const begriff = OfWort(begriffe, wort);
        if (begriff) wert = begriff->wert;
        lesbar &= wort.IsEmpty() || begriff;
    };
    for (const auto& child : item.Items()) {
        const PtString& name = child->Name();
        const PtString& text = child->Text();
        if (name == "Typ") {
            if (text == "Zeile") art = Zeile;
            if (text == "Konstante") art = Konstante;
            if (text == "Anzahl Monate") {
                // The kind has to be known before the constant is read, because only then is a
                // zero factor for the number of months replaced by 1. ToXml writes the items in
                // this order.
                art = AnzahlMonate;
                konstante = 1;
            }
            lesbar &= text.IsEmpty() || art != Term;
        } else if (name == "Konstante") {
            const std::optional<double> zahl = ParseUngrouped(text);
            // A number that the strict parser refuses is still converted as far as possible,
            // though the operand then counts as unreadable.
            konstante = zahl ? *zahl : AtofC(text.Utf8());
            lesbar &= text.IsEmpty() || zahl;
            if (art == AnzahlMonate && IsGleich(konstante, 0)) konstante = 1;
        } else if (name == "Herkunft" && text.Length() == 6 && text.StartsWith("Kost ")) {
            const std::int32_t nummer = text.Right(1).ToInt();
            // Reverses ToXml for the first two units: "Kost 2" becomes 1.
            kreis = nummer == 1 || nummer == 2 ? nummer - 1 : nummer;
        } else if (name == "Zeile") {
            zeile = liesNummer(text);
        } else if (name == "KSt") {
            kst = liesNummer(text);
        } else if (name == "Periode") {
            setze(sicht, sichten, text);
        } else if (name == "FixVarMenge") {
            setze(zeilen, wertzeilen, text);
        } else if (name == "IstPlan") {
            setze(wertart, wertarten, text);
        }
    }
    return lesbar ? Status::Done : Status::Failed;
}

PtString TKostOperand::ToString() const {
    if (art == Konstante) return StrmFmt(konstante, NumberForm::Screen, 2).Text();
    if (art == AnzahlMonate) return "Monate()";
    // Unit 0, row 40, cost centre 7, year, plan and quantity read as
    // "Kost[1].Z[40].KSt[7].Jahreswert.Plan.Menge". Row 0 appears as an asterisk.
    PtString text;
    if (kreis != -1) text += "Kost[" + PtString(kreis + 1) + "].";
    text += "Z[" + (zeile ? PtString(zeile) : PtString("*")) + "]";
    if (kst) text += ".KSt[" + PtString(kst) + "]";
    return text + Kurz(sichten, sicht) + Kurz(wertarten, wertart) + Kurz(wertzeilen, zeilen);
}

// --- terms

// <Term><Operation>Division</Operation><Operanden><Term>...</Term></Operanden></Term>
Status TKostRechenNode::ToXml(QZXMLItem& parent) const {
    QZXMLItem& term = parent.AddItem("Term");
    term.AddItem("Operation", operationen[operation].wort);
    if (operation == Wert) return wert.ToXml(term.AddItem("Definition"));
    // Whether a comparison looks at totals of the year.
    if (IsVergleich() && wert.sicht != PeriodeWert::Monat)
        term.AddItem("Definition").AddItem("Periode", OfWert(sichten, wert.sicht)->wort);
    QZXMLItem& liste = term.AddItem("Operanden");
    Status written;
    // An operand that can't be written shows in the status but doesn't keep the others from being
    // written.
    for (const TKostRechenNode& operand : operanden) written |= operand.ToXml(liste);
    return written;
}

Status TKostRechenNode::FromXml(const QZXMLItem& item, std::uint16_t ergebnis) {
    const QZXMLItem* const wort = item.SearchSubItem("Operation");
    if (item.Name() != "Term" || !wort) return Status::Failed;
    const auto* const found =
        std::ranges::find_if(operationen, [&](const auto& each) { return wort->Text() == each.wort; });
    if (found != std::end(operationen)) operation = static_cast<Operation>(found - operationen);
    const QZXMLItem* const definition = item.SearchSubItem("Definition");
    Status read;
    if (definition && (operation == Wert || IsVergleich())) read = wert.FromXml(*definition);
    if (operation == Wert) return definition ? read : Status::Failed;
    // Set after the definition was read, because a comparison may have one too, and a kind given
    // there must not turn the term into a leaf.
    wert.art = TKostOperand::Term;
    // The mask drops the bits for actual and plan, so a term carries only the lines of the result.
    wert.zeilen = ergebnis & zeilenMaske;
    const QZXMLItem* const liste = item.SearchSubItem("Operanden");
    if (!liste) return Status::Failed;
    // The new operand fills its own list while it is read, so the reference from emplace_back
    // stays valid through the recursion.
    for (const auto& child : liste->Items()) read |= operanden.emplace_back().FromXml(*child, ergebnis);
    return read;
}

PtString TKostRechenNode::ToString() const {
    if (wert.art != TKostOperand::Term) return wert.ToString();
    PtString text;
    if (operation == Wenn) {
        static constexpr const char* worte[][2] = {{"( ", " )"}, {" dann ", ""}, {" sonst ", ""}};
        text = "wenn ";
        // Condition, result and alternative are taken by position and the condition is put in
        // brackets. Missing operands are left out, and those beyond the third aren't shown.
        for (std::size_t i = 0; i < std::min(operanden.size(), std::size(worte)); ++i)
            text += worte[i][0] + operanden[i].ToString() + worte[i][1];
        return text + " ";
    }
    for (const TKostRechenNode& operand : operanden)
        text += (text.IsEmpty() ? "" : operationen[operation].zeichen) + Geklammert(operand);
    return text;
}

std::optional<double> TKostRechenNode::AlsKonstante() const {
    if (wert.art == TKostOperand::Konstante) return wert.konstante;
    // An addition uses all its operands, the other operations the first two. So ( 2 x 3 ) + 4 + 1
    // gives 11, and the first operand that isn't constant ends the calculation without a result.
    const std::size_t anzahl = operation == Addition ? operanden.size() : 2;
    if (operation == Summe || operation > Zuschlag || operanden.empty() || operanden.size() < anzahl)
        return {};
    std::optional<double> ergebnis = operanden[0].AlsKonstante();
    for (std::size_t i = 1; ergebnis && i < anzahl; ++i) {
        const std::optional<double> naechste = operanden[i].AlsKonstante();
        ergebnis = naechste ? std::optional(Rechne(operation, *ergebnis, *naechste)) : std::nullopt;
    }
    return ergebnis;
}

// Describes the node as an operand times the second number divided by the third: x % 80 gives 100
// and 80, x & 15 gives 15 and 100. The pointer leads into this node's operands and holds only as
// long as they aren't changed.
std::optional<TKostRechenNode::Skalierung> TKostRechenNode::AlsSkalierung() const {
    const bool isProdukt = operation == Multiplikation || operation == Zuschlag;
    const bool isQuotient = operation == Division || operation == Prozent;
    if (operanden.size() < 2 || (!isProdukt && !isQuotient)) return {};
    const double prozent = operation == Prozent ? 100 : 1, hundertstel = operation == Zuschlag ? 100 : 1;
    if (const auto zweite = operanden[1].AlsKonstante()) {
        if (isProdukt) return Skalierung{&operanden[0], *zweite, hundertstel};
        // Multiplying by 0 yields what Rechne gives for a zero divisor.
        if (*zweite == 0) return Skalierung{&operanden[0], 0, 1};
        return Skalierung{&operanden[0], prozent, *zweite};
    }
    // A constant in front can be swapped behind in a product, but 3 / x isn't a multiple of x.
    if (!isProdukt) return {};
    const auto erste = operanden[0].AlsKonstante();
    return erste ? std::optional(Skalierung{&operanden[1], *erste, hundertstel}) : std::nullopt;
}

// Asks whether the result grows in proportion to the rows. Rows times 3 do, but a constant alone
// doesn't, so a row plus 5 isn't linear either. A row taken from a named cost centre or unit is
// excluded.
bool TKostRechenNode::IsLinear() const {
    if (wert.art == TKostOperand::Zeile) return wert.kst == 0 && wert.kreis == -1;
    if (operation == Summe) return !operanden.empty() && operanden[0].IsLinear();
    if (operation == Addition || operation == Subtraktion)
        return std::ranges::all_of(operanden, &TKostRechenNode::IsLinear);
    const auto skalierung = AlsSkalierung();
    return skalierung && skalierung->was->IsLinear();
}

bool TKostRechenNode::IsPunktrechnung() const {
    const auto isKonstante = [](const TKostRechenNode& node) {
        return node.wert.art == TKostOperand::Konstante;
    };
    if (wert.art != TKostOperand::Term || operation == Summe || operation > Zuschlag) return false;
    const bool isStrich = operation == Addition || operation == Subtraktion;
    // Looks for a product or quotient with more than one operand that isn't a plain constant, at
    // this node or below. The number of months isn't a constant here, so a row divided by it
    // counts.
    return (!isStrich && std::ranges::count_if(operanden, std::not_fn(isKonstante)) > 1) ||
           std::ranges::any_of(operanden, &TKostRechenNode::IsPunktrechnung);
}

bool TKostRechenNode::NenntKostenstelle() const {
    if (wert.art == TKostOperand::Zeile) return wert.kst != 0;
    if (wert.art != TKostOperand::Term || operation > Zuschlag) return false;
    // A sum is judged by its first operand alone, and conditions and comparisons have already been
    // answered with no.
    if (operation == Summe) return !operanden.empty() && operanden.front().wert.kst != 0;
    return std::ranges::any_of(operanden, &TKostRechenNode::NenntKostenstelle);
}

// --- the whole formula

Status TKostRechenTree::FromXml(const QZXMLItem* root) {
    *this = TKostRechenTree();
    // Only a missing or wrongly named root makes the whole formula unreadable. Terms with
    // unreadable parts stay in the list with what could be read, and the method still reports
    // success.
    unlesbar = !root || root->Name() != "Formeldefinition";
    if (unlesbar) return Status::Failed;
    if (const QZXMLItem* const result = root->SearchSubItem("Ergebnis")) {
        neurechnen = result->Get("neurechnen").ToLower() == "true";
        const PtString istPlan = result->Get("IstPlan");
        std::uint16_t gueltig = Ist | Plan;
        if (istPlan == "Ist") gueltig = Ist;
        if (istPlan == "Plan") gueltig = Plan;
        const auto* const zeilen = OfWort(wertzeilen, result->Get("FixVarMenge"));
        // Without a known word for the lines all of them apply. This must be set before the terms
        // are read, since they receive it.
        ergebnis = gueltig | (zeilen ? zeilen->wert : std::uint16_t{AlleZeilen});
    }
    if (const QZXMLItem* const formel = root->SearchSubItem("Formel")) {
        for (const auto& term : formel->Items()) (void)terme.emplace_back().FromXml(*term, ergebnis);
    }
    return Status::Done;
}

Status TKostRechenTree::ToXml(QZXMLItem& root) const {
    if (root.Name() != "Formeldefinition") return Status::Failed;
    QZXMLItem& result = root.AddItem("Ergebnis");
    if (neurechnen) result.AddItem("neurechnen", "True");
    // Only a restriction to one kind is written, because FromXml takes a missing item as both.
    if ((ergebnis & (Ist | Plan)) != (Ist | Plan))
        result.AddItem("IstPlan", ergebnis & Plan ? "Plan" : "Ist");
    const auto* const zeilen = OfWert(wertzeilen, static_cast<std::uint16_t>(ergebnis & zeilenMaske));
    if (zeilen && zeilen->wert != AlleZeilen) result.AddItem("FixVarMenge", zeilen->wort);
    QZXMLItem& formel = root.AddItem("Formel");
    for (const TKostRechenNode& term : terme) (void)term.ToXml(formel);
    return Status::Done;
}

PtString TKostRechenTree::ToString() const {
    // A single term needs no brackets. Several are shown as the sum they stand for, such as "( a x
    // b ) + c".
    if (terme.size() == 1) return terme.front().ToString();
    PtString text;
    for (const TKostRechenNode& term : terme) text += (text.IsEmpty() ? "" : " + ") + Geklammert(term);
    return text;
}

namespace {

bool NenntKreisIn(const std::vector<TKostRechenNode>& terme, std::int32_t nr) {
    return std::ranges::any_of(terme, [&](const TKostRechenNode& term) {
        return term.wert.kreis == nr || NenntKreisIn(term.operanden, nr);
    });
}

void TauscheKreiseIn(std::vector<TKostRechenNode>& terme) {
    for (TKostRechenNode& term : terme) {
        // Units 0 and 1 change places and others stay, so a second call restores the formula.
        if (term.wert.kreis == 0 || term.wert.kreis == 1) term.wert.kreis = 1 - term.wert.kreis;
        TauscheKreiseIn(term.operanden);
    }
}

} // namespace

bool TKostRechenTree::NenntKreis(std::int32_t nr) const {
    return NenntKreisIn(terme, nr);
}

void TKostRechenTree::TauscheKreise() {
    TauscheKreiseIn(terme);
}

bool TKostRechenTree::IsOnlySimpleOperation() const {
    // A formula without terms also counts as simple.
    return std::ranges::all_of(terme, &TKostRechenNode::IsOnlySimpleOperation);
}

} // namespace zerna
