/*
 * Turns the term tree of a key figure into a flat list of steps and runs that list on a stack of
 * value blocks. The constructor has Uebersetze write operands before the operation that takes
 * them, so Rechne needs no recursion over the tree: Lies pushes a value and Verknuepfe replaces
 * operands by their result. The role that Uebersetze hands down decides whether a value is laid
 * out as a summand or as a factor when it is read. All calculations through one Wertabfrage share
 * its stack, and each must leave it at the height it found.
 */
#include "formel.h"

#include "costcentres/kostenstelle.h"
#include "project/kostkreis.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "wertabfrage.h"

#include <algorithm>

inline namespace zerna {

using namespace values;

namespace {

using Block = TKostElementWerte::Block;
using Node = TKostRechenNode;

// Differences within 0.001 count as equality for the ordered comparisons: 100.0005 against 100 is
// KleinerGleich but not greater. The default branch is the strict greater-than.
bool Gilt(Node::Operation vergleich, double differenz) {
    switch (vergleich) {
    case Node::Kleiner:
        return differenz < -0.001;
    case Node::KleinerGleich:
        return differenz <= 0.001;
    case Node::Gleich:
        return IsGleich(differenz, 0);
    case Node::Ungleich:
        return !IsGleich(differenz, 0);
    case Node::GroesserGleich:
        return differenz > -0.001;
    default:
        return differenz > 0.001;
    }
}

// The values of its rows that an operand stands for. What has quantities only is counted by them, whatever
// the formula says.
std::uint16_t ZeilenOf(const TKostOperand& operand, std::uint32_t bis, TKostKreis& formelkreis) {
    TBasisKostKreis* const kreis = operand.KreisOf(formelkreis);
    const std::uint16_t vorhanden =
        kreis ? kreis->GetZeilenVerwaltung()->GetWertzeilen(operand.zeile, bis) : std::uint16_t{AlleZeilen};
    if (vorhanden == Menge) return Menge;
    // Rows that the operand doesn't have are dropped, unless that would leave none; then the
    // formula's own choice stands.
    const std::uint16_t gemeint = operand.zeilen & vorhanden;
    return gemeint ? gemeint : operand.zeilen;
}
std::uint16_t ZeilenOf(const Node& node, TKostKreis& kreis) {
    if (node.operation != Node::Summe) return ZeilenOf(node.wert, node.wert.zeile, kreis);
    if (node.operanden.empty()) return AlleZeilen;
    // A range without a second operand is looked up with 0 as its last row, just as `bis` stays 0
    // in the step.
    return ZeilenOf(node.operanden[0].wert, node.operanden.size() > 1 ? node.operanden[1].wert.zeile : 0,
                    kreis);
}

// It is made of constants and quantities.
bool IsZahl(const Node& node, TKostKreis& kreis) {
    if (node.wert.art == TKostOperand::Zeile || node.operation == Node::Summe)
        return ZeilenOf(node, kreis) == Menge;
    // A constant has no operands, for which all_of is true, so the recursion ends there with a
    // yes.
    return std::ranges::all_of(node.operanden, [&](const Node& operand) { return IsZahl(operand, kreis); });
}

// The values are stored with the opposite sign.
bool IsUmgekehrt(const Node& node, TKostKreis& formelkreis) {
    TBasisKostKreis* const kreis = node.wert.KreisOf(formelkreis);
    Ref<TKostZeile> zeile;
    // The order matters: the row can be fetched only once `kreis` is known to exist, and `zeile`
    // is filled only if that succeeds.
    return node.wert.art == TKostOperand::Zeile && node.wert.zeilen != Menge && kreis &&
           kreis->GetZeile(zeile.Out(), static_cast<std::int32_t>(node.wert.zeile)).Ok() &&
           zeile->IsKostenart() && zeile->GetVorzUmkehr();
}

} // namespace

// What is asked for, and who answers.
struct Formel::Lauf {
    Wertabfrage& abfrage;
    std::uint32_t kst;
    const Wertfrage& frage;

    Wertfrage For(const Schritt& schritt) const {
        Wertfrage eigene = frage;
        // Monat stands for "no view of its own" and leaves the view of the question in force, as
        // -1 does for the value type.
        if (schritt.rolle.sicht != PeriodeWert::Monat) eigene.sicht = schritt.rolle.sicht;
        if (schritt.operand.wertart != -1) eigene.wertart = schritt.operand.wertart;
        return eigene;
    }
    // Numbers behind that of the total are the engine's own and name nothing in a formula.
    std::uint32_t KstOf(const TKostOperand& operand) const {
        if (operand.kst > TKostStelleExt::Gesamt) return 0;
        return operand.kst ? operand.kst : kst;
    }
    Wertabfrage* Quelle(const TKostOperand& operand) const {
        Wertabfrage* const quelle = operand.kreis == -1 ? &abfrage : abfrage.InKreis(operand.kreis);
        // Callers get a null pointer after this message and must turn it into a failure.
        if (!quelle) GetMessageQueue().Error() << "Wirtschaftsjahr im Parallelkreis nicht gefunden.";
        return quelle;
    }
};

Formel::Formel(const TKostKennZahl& kennzahl, Wertabfrage& abfrage) {
    const TKostRechenTree& tree = kennzahl.GetRechenTree();
    TKostKreis& kreis = abfrage.Kreis();
    m_ergebnis = tree.ergebnis;
    m_neurechnen = tree.neurechnen;
    m_punktrechnung = !tree.IsOnlySimpleOperation();
    m_quotient = std::ranges::any_of(tree.terme, &Node::IsPunktrechnung);
    m_linear = std::ranges::all_of(tree.terme, &Node::IsLinear);
    // Has to be known before the terms are translated, because Uebersetze chooses the row of
    // constants by it.
    m_nurZahlen = std::ranges::all_of(tree.terme, [&](const Node& term) { return IsZahl(term, kreis); });
    m_vorzeichenUmkehr = kennzahl.IsVorzeichenumkehr();
    m_unlesbar = tree.unlesbar;
    const Rolle rolle{PeriodeWert::Monat, static_cast<std::uint16_t>(m_ergebnis & AlleZeilen), false};
    for (const Node& term : tree.terme) Uebersetze(term, rolle, kreis);
    Schritt summe{Node::Addition, {}, rolle};
    // The closing step adds up all top-level terms. It is there even for a formula without terms,
    // so that Rechne finds a result on the stack.
    summe.operanden = tree.terme.size();
    m_schritte.push_back(summe);
}

bool Formel::GiltFuerZeitraeume() const {
    // A step with a view of its own, such as a cumulated one, would give something else for a sum
    // of months than the sum of its monthly results.
    return m_linear && KannIst() && KannPlan() && std::ranges::all_of(m_schritte, [](const Schritt& schritt) {
               return schritt.rolle.sicht == PeriodeWert::Monat;
           });
}

void Formel::Uebersetze(const Node& node, Rolle rolle, TKostKreis& kreis) {
    // `rolle` is a copy, so this view holds for the node and all below it but not for its
    // neighbours.
    if (node.wert.sicht != PeriodeWert::Monat) rolle.sicht = node.wert.sicht;
    const std::uint16_t zahl = m_nurZahlen ? Menge : Variabel; // adds nothing to the quantities of rows
    if (const auto konstante = node.AlsKonstante()) {
        TKostOperand operand;
        operand.art = TKostOperand::Konstante;
        operand.konstante = *konstante;
        operand.zeilen = zahl;
        m_schritte.push_back({Node::Wert, operand, rolle});
        return;
    }
    if (const auto skalierung = node.AlsSkalierung()) {
        Uebersetze(*skalierung->was, rolle, kreis);
        // The step written last is the one that yields the result of the scaled term, so the
        // factor is attached to it instead of taking a step of its own. Nested scalings multiply
        // up: times 2 inside divided by 4 gives mal 2 and durch 4.
        m_schritte.back().mal *= skalierung->mal;
        m_schritte.back().durch *= skalierung->durch;
        return;
    }
    Schritt schritt{node.operation, node.wert, rolle};
    if (node.operation == Node::Summe) {
        // The two ends of a range are folded into this one step and not translated themselves, so
        // the view of the first end has to be taken over here.
        if (!node.operanden.empty()) schritt.operand = node.operanden[0].wert;
        if (node.operanden.size() > 1) schritt.bis = node.operanden[1].wert.zeile;
        if (schritt.operand.sicht != PeriodeWert::Monat) schritt.rolle.sicht = schritt.operand.sicht;
        schritt.operand.zeilen = ZeilenOf(node, kreis);
    } else if (node.wert.art == TKostOperand::Term) {
        // Operands come first in the list, since Verknuepfe expects them on the stack.
        UebersetzeOperanden(node, rolle, kreis);
        schritt.operanden = node.operanden.size();
        schritt.jahreswerte = node.wert.sicht == PeriodeWert::Jahr;
    } else {
        schritt.operation = Node::Wert;
        schritt.operand.zeilen = node.wert.art == TKostOperand::Zeile ? ZeilenOf(node, kreis) : zahl;
    }
    m_schritte.push_back(schritt);
}

void Formel::UebersetzeOperanden(const Node& node, const Rolle& rolle, TKostKreis& kreis) {
    const bool isProdukt = node.operation == Node::Multiplikation || node.operation == Node::Zuschlag;
    const bool isPunktrechnung =
        isProdukt || node.operation == Node::Division || node.operation == Node::Prozent;
    std::vector<const Node*> operanden;
    for (const Node& operand : node.operanden) operanden.push_back(&operand);
    // Amounts keep their parts when a number is multiplied with them.
    if (isProdukt && operanden.size() > 1 && IsZahl(*operanden[0], kreis))
        std::swap(operanden[0], operanden[1]);
    for (std::size_t i = 0; i < operanden.size(); ++i) {
        Rolle eigene = rolle;
        // Once set, the flag is handed down, so everything inside a divisor is treated as a factor
        // too.
        eigene.isFaktor |= isPunktrechnung && i == 1;
        // Whole amounts are compared, whatever the formula computes.
        if (node.IsVergleich() || (node.operation == Node::Wenn && i == 0))
            eigene = {rolle.sicht, Variabel, true};
        Uebersetze(*operanden[i], eigene, kreis);
        // Flips the operand's sign through the step just written for it, before the next operand
        // is translated.
        if (node.IsVergleich() && IsUmgekehrt(*operanden[i], kreis)) m_schritte.back().mal *= -1;
    }
}

std::int32_t Formel::Rechne(Wertabfrage& abfrage, std::uint32_t kst, const Wertfrage& frage,
                            TKostElementWerte& ergebnis) const {
    if (m_unlesbar) return Status::Failed;
    const Lauf lauf{abfrage, kst, frage};
    Stapel& stapel = abfrage.Rechenstapel();
    // Whatever lies below this height belongs to a calculation already under way. Both the failing
    // and the normal exit cut the stack back to it.
    const std::size_t unten = stapel.size();
    std::int32_t code = 0;
    for (const Schritt& schritt : m_schritte) {
        if (schritt.operation == Node::Summe || schritt.operation == Node::Wert) {
            // Read into a local and pushed afterwards, so no reference into the stack is held
            // while Lies asks for other values.
            TKostElementWerte werte;
            const std::int32_t gelesen = Lies(schritt, lauf, werte);
            if (Antwort::IsFehler(gelesen)) {
                stapel.resize(unten);
                return Status::Failed;
            }
            // A negative code that is no error doesn't stop the calculation but is passed on with
            // the result.
            if (gelesen < 0) code = gelesen;
            stapel.push_back(werte);
        } else {
            Verknuepfe(schritt, stapel);
        }
        // Equal factors cancel out, so the usual 1 and 1 cost nothing.
        if (schritt.mal != schritt.durch) stapel.back().Multipliziere(schritt.mal, schritt.durch);
    }
    ergebnis = stapel.back();
    stapel.resize(unten);
    // Turns the amounts only; quantities keep their sign.
    if (m_vorzeichenUmkehr) ergebnis.Skaliere(-1);
    ergebnis.RundeWerte();
    return code;
}

std::int32_t Formel::Lies(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const {
    std::int32_t code = 0;
    if (schritt.operation == Node::Summe)
        code = Summe(schritt, lauf, werte);
    else if (schritt.operand.art == TKostOperand::Zeile)
        code = Zeile(schritt, lauf, werte);
    else if (schritt.operand.art != TKostOperand::Term)
        Zahl(schritt, lauf, werte);
    // Both layouts leave empty values empty, so a row without an answer stays without values
    // whichever role it has.
    if (schritt.rolle.isFaktor)
        werte.AlsFaktor(schritt.operand.zeilen);
    else
        werte.AlsSummand(schritt.operand.zeilen, schritt.rolle.ergebnis);
    return code;
}

std::int32_t Formel::Zeile(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) {
    const TKostOperand& operand = schritt.operand;
    Wertabfrage* const quelle = lauf.Quelle(operand);
    if (!quelle) return Status::Failed;
    const Antwort& antwort =
        lauf.abfrage.FindBei(*quelle, operand.zeile, lauf.KstOf(operand), lauf.For(schritt));
    // An answer without values leaves `werte` empty, and its code is still returned.
    if (antwort.Werte()) werte = TKostElementWerte(*antwort.Werte());
    return antwort.code;
}

// The rows between two, in ascending order. A number of employees is no part of an amount: where it can't be
// added up, the costs around it still can.
std::int32_t Formel::Summe(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) {
    const TKostOperand& von = schritt.operand;
    Wertabfrage* const quelle = lauf.Quelle(von);
    if (!quelle) return Status::Failed;
    const std::uint32_t kst = lauf.KstOf(von);
    const Wertfrage frage = lauf.For(schritt);
    const bool sindBetraege = von.zeilen & Betrag && schritt.rolle.ergebnis & Betrag;
    std::int32_t code = 0;
    for (const std::uint32_t zeile : quelle->Zeilen(von.zeile, schritt.bis, kst, frage)) {
        const Antwort& antwort = lauf.abfrage.FindBei(*quelle, zeile, kst, frage);
        if (antwort.IsFehler()) return Status::Failed;
        if (antwort.code < 0) {
            // Skips the row altogether, so neither its code nor its values reach the sum. Other
            // rows with such a code still add their values and pass the code on.
            if (sindBetraege && quelle->Kreis().GetZeilenVerwaltung()->GetWertzeilen(zeile, zeile) == Menge)
                continue;
            code = antwort.code;
        }
        if (antwort.Werte()) werte.Addiere(*antwort.Werte());
    }
    return code;
}

// A constant that is added counts for each month that there is, in a quotient once, and never in what was
// carried forward. A factor works on all.
void Formel::Zahl(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const {
    const double konstante = schritt.operand.konstante;
    const bool isAnzahl = schritt.operand.art == TKostOperand::AnzahlMonate;
    // A zero stays without values: as a summand it adds nothing, and as a factor or divisor it
    // leaves the result empty.
    if (konstante == 0) return;
    TKostElementWerte::Reihe reihe;
    reihe.fill(1);
    if (isAnzahl || !schritt.rolle.isFaktor) reihe = lauf.abfrage.Monatszahl(lauf.For(schritt));
    const bool isJeMonat = isAnzahl || (!m_neurechnen && !m_quotient);
    // With 3 months in a period, a constant of 5 counts as 15 where it applies per month,
    // otherwise as 5. Periods without months get 0.
    for (double& wert : reihe) wert = (isJeMonat ? wert : wert > 0) * konstante;
    Block& block = werte.Anlegen();
    // Written to both rows because the operand's `zeilen` may be Variabel or Menge; Lies then
    // keeps the one that is meant.
    block[TKostElementWerte::ZeileVariabel] = block[TKostElementWerte::ZeileMenge] = reihe;
}

// Puts the result in the place of the operands. One that lacks an operand has no values.
void Formel::Verknuepfe(const Schritt& schritt, Stapel& stapel) {
    const std::size_t unten = stapel.size() - schritt.operanden;
    if (schritt.operanden == 0) {
        // Every step must leave exactly one value behind, even without operands.
        stapel.emplace_back();
        return;
    }
    const std::uint16_t zeilen = schritt.rolle.ergebnis;
    // This pointer and the reference hold because the stack doesn't grow before the final resize.
    TKostElementWerte* const operanden = &stapel[unten];
    TKostElementWerte& erster = operanden[0];
    const std::size_t noetig = schritt.operation == Node::Wenn ? 3 : 2;
    if (schritt.operation == Node::Addition) {
        for (std::size_t i = 1; i < schritt.operanden; ++i) erster.Addiere(operanden[i], zeilen);
    } else if (schritt.operation == Node::Dann || schritt.operation == Node::Sonst) {
        // The branch is its operand.
    } else if (schritt.operanden < noetig) {
        erster.Reset();
    } else if (schritt.operation == Node::Wenn) {
        Waehle(operanden);
    } else if (schritt.operation >= Node::Kleiner) {
        Vergleiche(schritt, operanden);
    } else {
        using Werte = TKostElementWerte;
        // Indexed by the operation itself, so the entries must stay in the order of
        // Node::Operation up to Zuschlag.
        static constexpr void (Werte::*rechnen[])(const Werte&, std::uint16_t) = {
            &Werte::Addiere, &Werte::Subtrahiere, &Werte::Multipliziere, &Werte::Dividiere,
            &Werte::Addiere, // of a range, which is no step of this kind
            &Werte::Prozent, &Werte::Zuschlag};
        if (schritt.operation <= Node::Zuschlag) (erster.*rechnen[schritt.operation])(operanden[1], zeilen);
    }
    stapel.resize(unten + 1);
}

// Condition, then, else: for each period the one or the other. A comparison writes 1 or -1 into the variable
// row.
void Formel::Waehle(TKostElementWerte* operanden) {
    // A copy, as the next line puts the "then" values in the place of the condition. They are kept
    // for all periods if the condition has no values.
    const TKostElementWerte bedingung = operanden[0];
    operanden[0] = operanden[1];
    if (!bedingung.HasWerte()) return;
    // An empty "then" becomes zeros here, so that single periods can be taken from "else"; an
    // empty "else" counts as zeros likewise.
    Block& werte = operanden[0].Anlegen();
    const Block sonst = operanden[2].HasWerte() ? operanden[2].Werte() : Block{};
    for (std::size_t i = 0; i < TKostElementWerte::Perioden; ++i) {
        // Only a negative condition selects "else", so -1 does and 1 or 0 keeps "then".
        if (!IsKleiner(bedingung.Werte()[TKostElementWerte::ZeileVariabel][i], 0)) continue;
        for (std::size_t zeile = 0; zeile < TKostElementWerte::Zeilen; ++zeile)
            werte[zeile][i] = sonst[zeile][i];
    }
}

void Formel::Vergleiche(const Schritt& schritt, TKostElementWerte* operanden) {
    const auto wert = [&](const TKostElementWerte& seite, std::size_t periode) {
        // In a comparison of totals, all periods look at the last month, where a cumulated row
        // holds the sum of the year, and so get the same answer.
        if (schritt.jahreswerte) periode = TKostElementWerte::Monate - 1;
        // A side without values is compared as 0, and the result always has values.
        return seite.HasWerte() ? seite.Werte()[TKostElementWerte::ZeileVariabel][periode] : 0;
    };
    TKostElementWerte ergebnis;
    auto& antwort = ergebnis.Anlegen()[TKostElementWerte::ZeileVariabel];
    for (std::size_t i = 0; i < antwort.size(); ++i)
        antwort[i] = Gilt(schritt.operation, wert(operanden[0], i) - wert(operanden[1], i)) ? 1 : -1;
    operanden[0] = ergebnis;
}

} // namespace zerna
