#include "rownotation.h"

#include "paymentnotation.h"

#include "rows/kostkennzahl.h"
#include "utilbox/numbers.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <string_view>

namespace {

using Node = TKostRechenNode;

// Each may lie inside the one before, and files are not read to any depth.
constexpr int mostOperations = 300;

Node Leaf(TKostOperand::Art art) {
    Node node;
    node.wert.art = art;
    return node;
}

Node Row(std::uint32_t number) {
    Node row = Leaf(TKostOperand::Zeile);
    row.wert.zeile = number;
    return row;
}

// Descends by precedence: sums, products, operands.
class Reader {
public:
    explicit Reader(std::string_view text)
        : m_rest(text) {}

    Node Read() {
        Node formula = Sum();
        if (!m_rest.empty())
            throw Refused{"in the formula, \"" + PtString(m_rest) + "\" does not belong there" +
                          (m_rest.starts_with('.') ? "; constants have a comma" : "")};
        return formula;
    }

private:
    void CountOperation() {
        if (++m_operations > mostOperations)
            throw Refused{"the formula is too long; divide it among several"};
    }

    Node Term(Node::Operation operation, Node left, Node right) {
        if (operation == Node::Addition && left.operation == operation) { // one term, however many it adds
            left.operanden.push_back(std::move(right));
            return left;
        }
        CountOperation();
        Node term;
        term.operation = operation;
        term.operanden = {std::move(left), std::move(right)};
        return term;
    }

    Node Sum() {
        Node sum = Product();
        while (true) {
            if (Take('+'))
                sum = Term(Node::Addition, std::move(sum), Product());
            else if (Take('-'))
                sum = Term(Node::Subtraktion, std::move(sum), Product());
            else
                return sum;
        }
    }

    Node Product() {
        Node product = Operand();
        while (true) {
            if (Take('*'))
                product = Term(Node::Multiplikation, std::move(product), Operand());
            else if (Take('/'))
                product = Term(Node::Division, std::move(product), Operand());
            else
                return product;
        }
    }

    Node Operand() {
        if (!Take('(')) return Number();
        CountOperation();
        Node inner = Sum();
        if (!Take(')')) throw Refused{"in the formula, a parenthesis is not closed"};
        return inner;
    }

    Node Number() {
        const std::string_view first = TakeDigits();
        if (m_rest.starts_with(',')) {
            m_rest.remove_prefix(1);
            Node constant = Leaf(TKostOperand::Konstante);
            constant.wert.konstante = AtofC(std::string(first) + "." + std::string(TakeDigits()));
            return constant;
        }
        const bool isRange = m_rest.size() > 1 && m_rest[0] == '-' && IsDigit(m_rest[1]);
        if (!isRange) return Row(RowNumber(first));
        m_rest.remove_prefix(1);
        return Term(Node::Summe, Row(RowNumber(first)), Row(RowNumber(TakeDigits())));
    }

    std::string_view TakeDigits() {
        SkipBlanks();
        std::size_t length = 0;
        while (length < m_rest.size() && IsDigit(m_rest[length])) ++length;
        if (length == 0)
            throw Refused{"in the formula, a number is missing before \"" + PtString(m_rest) + "\""};
        const std::string_view digits = m_rest.substr(0, length);
        m_rest.remove_prefix(length);
        return digits;
    }

    static std::uint32_t RowNumber(std::string_view digits) {
        const auto number = ParseNumber32(digits);
        if (!number) throw Refused{PtString(digits) + " is too long for the number of a row"};
        return *number;
    }

    bool Take(char expected) {
        SkipBlanks();
        if (!m_rest.starts_with(expected)) return false;
        m_rest.remove_prefix(1);
        SkipBlanks();
        return true;
    }
    void SkipBlanks() {
        while (m_rest.starts_with(' ')) m_rest.remove_prefix(1);
    }
    static bool IsDigit(char c) { return c >= '0' && c <= '9'; }

    std::string_view m_rest;
    int m_operations = 0;
};

// --- writing

// How strongly a term holds together.
int Strength(const Node& node) {
    switch (node.operation) {
    case Node::Addition:
    case Node::Subtraktion:
        return 1;
    case Node::Multiplikation:
    case Node::Division:
        return 2;
    default:
        return 3;
    }
}

PtString Constant(double value) {
    PtString text = ConvertFTOA(value);
    text.Replace(".", ",");
    return text.Contains(",") ? text : text + ",0";
}

// Whether the notation can say it.
bool IsPlain(const Node& node) {
    const TKostOperand& leaf = node.wert;
    if (leaf.art == TKostOperand::Term)
        return node.operation <= Node::Summe && std::ranges::all_of(node.operanden, IsPlain);
    const bool isPart = leaf.zeilen == Fix || leaf.zeilen == Variabel;
    return leaf.art != TKostOperand::AnzahlMonate && leaf.kreis == -1 && leaf.kst == 0 &&
           leaf.sicht == PeriodeWert::Monat && leaf.wertart == -1 && !isPart;
}

PtString Written(const Node& node) {
    static constexpr const char* signs[] = {" + ", " - ", " * ", " / ", "-"}; // by operation
    if (node.wert.art == TKostOperand::Konstante) return Constant(node.wert.konstante);
    if (node.wert.art == TKostOperand::Zeile) return node.wert.zeile;
    PtString text;
    for (const Node& operand : node.operanden) {
        const bool isFirst = &operand == &node.operanden.front();
        const bool apart = Strength(operand) < Strength(node) + !isFirst;
        if (!isFirst) text += signs[node.operation];
        text += apart && node.operation != Node::Summe ? "(" + Written(operand) + ")" : Written(operand);
    }
    return text;
}

} // namespace

TKostRechenNode ReadFormula(const PtString& text) {
    return Reader(text.Utf8()).Read();
}

PtString FormulaText(const TKostRechenTree& formula) {
    const bool isPlain = formula.terme.size() == 1 && IsPlain(formula.terme.front());
    return isPlain ? Written(formula.terme.front()) : formula.ToString();
}

PtString SettingsText(const TKostZeile& row) {
    PtString text;
    const auto add = [&](const char* column, const PtString& value) {
        AddPart(text, PtString(column) + " " + value, ", ");
    };
    const auto* const figure = dynamic_cast<const TKostKennZahl*>(&row);
    const auto* const type = dynamic_cast<const TKostArt*>(&row);
    if (figure ? figure->IsVorzeichenumkehr() : row.GetVorzUmkehr()) add("Vorzeichen", RowSigns[1]);
    if (figure && figure->GetWarnState()) add("Warnung", RowWarnings[figure->GetWarnState() > 0 ? 1 : 2]);
    if (type && row.IsStatistik() && type->GetKumType())
        add("Summe über", RowsSummedOver[static_cast<std::size_t>(std::min(type->GetKumType(), 3))]);
    if (row.GetVerglZeileNr()) add("Vergleichszeile", row.GetVerglZeileNr());
    std::uint32_t base = 0;
    std::int32_t kind = 0;
    if (type && type->IsProzPlanung() && type->GetBaseLineDep(base, kind).Ok()) add("Prozent von", base);
    if (type && row.IsKostenart()) TellPayment(*type, add);
    return text;
}
