// The old notation is a list of terms. Each combines two operands and has a number, under which others use
// it; those that no other uses are added up.
//
//   E2=K4000/M1;K0;K70;01;MJ;12;15;28;0;
//
//   term    = "E" number "=" operand operator operand ";"
//             "K" cost centre ";" "K" cost centre ";"
//             unit unit any         "1" is the other unit
//             period period any     "J" a year, "G" a year with its carry-forward, others the month
//             values ";"            of the result; of the formula in the first term
//             values ";" values ";"
//             number ";"            0 in the first term: the formula is computed anew for an area
//   operand = "K" row | "E" number of a term | "W" constant | "M" factor of the months
//   values  = sum of 1 actual, 2 plan, 4 fixed, 8 variable, 16 quantity
#include "altformel.h"

#include "utilbox/numbers.h"

#include <algorithm>
#include <string_view>

inline namespace zerna {

using namespace rows;

namespace {

using Node = TKostRechenNode;
using Text = std::string_view;

constexpr Text arten = "KEWM";             // in the order of TKostOperand::Art
constexpr Text operatoren = "+-*/:%Z";     // in the order of TKostRechenNode::Operation
constexpr std::int32_t meisteTerme = 1000; // written out, which a circle exceeds

std::uint32_t Zahl(Text text) {
    return static_cast<std::uint32_t>(StringToInt64(text));
}

class Leser {
public:
    Leser(Text text, std::int32_t andererKreis)
        : m_text(text)
        , m_andererKreis(andererKreis) {}

    Status Read(TKostRechenTree& formel) {
        while (m_lesbar && !m_text.empty()) ReadTerm(formel);
        for (const Node& term : m_terme) {
            Node ganz = term;
            std::int32_t rest = meisteTerme;
            if (!m_lesbar || !SetzeEin(ganz, rest)) return Status::Failed;
            if (!IsBenutzt(term.wert.zeile)) formel.terme.push_back(std::move(ganz));
        }
        return m_lesbar ? Status::Done : Status::Failed;
    }

private:
    // Taking more than there is breaks the notation.
    Text Nimm(std::size_t anzahl) {
        m_lesbar = m_lesbar && anzahl <= m_text.size();
        const Text text = m_text.substr(0, anzahl);
        m_text.remove_prefix(text.size());
        return text;
    }
    Text NimmBis(char ende) {
        const Text text = Nimm(m_text.find(ende));
        (void)Nimm(1);
        return text;
    }
    void Erwarte(Text zeichen) {
        if (Nimm(1) != zeichen) m_lesbar = false;
    }

    // A term has its number where operands have their row, and so has an operand that stands for a term.
    void ReadTerm(TKostRechenTree& formel) {
        Node term;
        term.wert.art = TKostOperand::Term;
        term.operanden.resize(2);
        Erwarte("E");
        const Text nummer = NimmBis('=');
        m_lesbar = m_lesbar && !nummer.empty();
        term.wert.zeile = Zahl(nummer);

        // The operator is what stands in front of the second operand.
        const Text art = Nimm(1);
        ReadOperand(art, Nimm(m_text.find_first_of(arten) - 1), term.operanden[0].wert);
        const std::size_t operation = operatoren.find(Nimm(1));
        term.operation = operation == Text::npos ? Node::Addition : static_cast<Node::Operation>(operation);
        const Text zweiteArt = Nimm(1);
        ReadOperand(zweiteArt, NimmBis(';'), term.operanden[1].wert);

        for (Node& operand : term.operanden) {
            Erwarte("K");
            operand.wert.kst = Zahl(NimmBis(';'));
        }
        for (Node& operand : term.operanden) {
            if (Nimm(1) == "1") operand.wert.kreis = m_andererKreis;
        }
        (void)Nimm(1);
        for (Node& operand : term.operanden) {
            const Text periode = Nimm(1);
            if (periode == "J") operand.wert.sicht = PeriodeWert::Jahr;
            if (periode == "G") operand.wert.sicht = PeriodeWert::Gesamt;
        }
        (void)Nimm(1);

        constexpr std::uint32_t beide = TKostRechenTree::Ist | TKostRechenTree::Plan;
        const std::uint32_t ergebnis = Zahl(NimmBis(';'));
        for (Node& operand : term.operanden) {
            const std::uint32_t werte = Zahl(NimmBis(';'));
            operand.wert.zeilen = static_cast<std::uint16_t>(werte & AlleZeilen);
            if ((werte & beide) != beide) operand.wert.wertart = werte & TKostRechenTree::Ist ? 0 : 1;
        }
        const bool neurechnen = Zahl(NimmBis(';')) == 0;
        if (m_terme.empty()) {
            formel.neurechnen = neurechnen;
            formel.ergebnis = static_cast<std::uint16_t>((ergebnis & AlleZeilen) |
                                                         (ergebnis & beide ? ergebnis & beide : beide));
        }
        m_terme.push_back(std::move(term));
    }

    void ReadOperand(Text art, Text text, TKostOperand& operand) {
        const std::size_t found = arten.find(art);
        m_lesbar = m_lesbar && found != Text::npos;
        if (!m_lesbar) return;
        operand.art = static_cast<TKostOperand::Art>(found);
        if (operand.art == TKostOperand::Zeile || operand.art == TKostOperand::Term)
            operand.zeile = Zahl(text);
        else
            operand.konstante = AtofC(text);
    }

    bool IsBenutzt(std::uint32_t nummer) const {
        return std::ranges::any_of(m_terme, [&](const Node& term) {
            return std::ranges::any_of(term.operanden, [&](const Node& operand) {
                return operand.wert.art == TKostOperand::Term && operand.wert.zeile == nummer;
            });
        });
    }

    // Puts terms in the place of their numbers, and 0 where there is none. False when there is no end to it.
    bool SetzeEin(Node& node, std::int32_t& rest) const {
        for (Node& operand : node.operanden) {
            if (operand.wert.art != TKostOperand::Term) continue;
            const auto term = std::ranges::find(m_terme, operand.wert.zeile,
                                                [](const Node& each) { return each.wert.zeile; });
            if (term == m_terme.end()) {
                operand.wert.art = TKostOperand::Konstante;
                continue;
            }
            operand = *term;
            if (--rest < 0 || !SetzeEin(operand, rest)) return false;
        }
        return true;
    }

    Text m_text;
    std::int32_t m_andererKreis;
    bool m_lesbar = true;
    std::vector<Node> m_terme;
};

} // namespace

Status rows::ReadAltformel(const PtString& text, std::int32_t andererKreis, TKostRechenTree& formel) {
    formel = {};
    return Leser(text.Utf8(), andererKreis).Read(formel);
}

} // namespace zerna
