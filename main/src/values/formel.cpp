#include "formel.h"

#include "costcentres/kostenstelle.h"
#include "project/kostkreis.h"
#include "rows/kostkennzahl.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "wertabfrage.h"

#include <algorithm>

using namespace values;

namespace {

using Block = TKostElementWerte::Block;
using Node = TKostRechenNode;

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

} // namespace

// What is asked for, and who answers.
struct Formel::Lauf {
    Wertabfrage& abfrage;
    std::uint32_t kst;
    const Wertfrage& frage;

    Wertfrage For(const TKostOperand& operand) const {
        Wertfrage eigene = frage;
        if (operand.sicht != PeriodeWert::Monat) eigene.sicht = operand.sicht;
        if (operand.wertart != -1) eigene.wertart = operand.wertart;
        return eigene;
    }
    // Numbers behind that of the total are the engine's own and name nothing in a formula.
    std::uint32_t KstOf(const TKostOperand& operand) const {
        if (operand.kst > TKostStelleExt::Gesamt) return 0;
        return operand.kst ? operand.kst : kst;
    }
    Wertabfrage* Quelle(const TKostOperand& operand) const {
        Wertabfrage* const quelle = operand.kreis == -1 ? &abfrage : abfrage.InKreis(operand.kreis);
        if (!quelle) GetMessageQueue().Error() << "Wirtschaftsjahr im Parallelkreis nicht gefunden.";
        return quelle;
    }
};

Formel::Formel(const TKostKennZahl& kennzahl, Wertabfrage& abfrage) {
    const TKostRechenTree& tree = kennzahl.GetRechenTree();
    m_ergebnis = tree.ergebnis;
    m_neurechnen = tree.neurechnen;
    m_punktrechnung = !tree.IsOnlySimpleOperation();
    m_vorzeichenUmkehr = kennzahl.IsVorzeichenumkehr();
    m_unlesbar = tree.unlesbar;
    for (const Node& term : tree.terme) Uebersetze(term, PeriodeWert::Monat, abfrage);
    Schritt summe{Node::Addition, {}};
    summe.operanden = tree.terme.size();
    m_schritte.push_back(summe);
}

// `sicht` is what a term around the node asks for.
void Formel::Uebersetze(const Node& node, PeriodeWert sicht, Wertabfrage& abfrage) {
    if (node.wert.sicht != PeriodeWert::Monat) sicht = node.wert.sicht;
    Schritt schritt{node.operation, node.wert};
    if (node.operation == Node::Summe) {
        if (!node.operanden.empty()) schritt.operand = node.operanden[0].wert;
        if (node.operanden.size() > 1) schritt.bis = node.operanden[1].wert.zeile;
        if (schritt.operand.sicht == PeriodeWert::Monat) schritt.operand.sicht = sicht;
    } else if (node.wert.art == TKostOperand::Term) {
        for (const Node& operand : node.operanden) Uebersetze(operand, sicht, abfrage);
        schritt.operanden = node.operanden.size();
        schritt.jahreswerte = node.wert.sicht == PeriodeWert::Jahr;
        for (std::size_t i = 0; node.IsVergleich() && i < 2 && i < node.operanden.size(); ++i)
            schritt.seiten[i] = SeiteOf(node.operanden[i], abfrage);
    } else {
        schritt.operation = Node::Wert;
        schritt.operand.sicht = sicht;
    }
    m_schritte.push_back(schritt);
}

Formel::Seite Formel::SeiteOf(const Node& node, Wertabfrage& abfrage) const {
    Seite seite;
    seite.isKonstante = node.wert.art == TKostOperand::Konstante;
    seite.konstante = node.wert.konstante;
    if (node.wert.art != TKostOperand::Zeile) return seite;
    Wertabfrage* const quelle = node.wert.kreis == -1 ? &abfrage : abfrage.InKreis(node.wert.kreis);
    Ref<TKostZeile> zeile;
    seite.umgekehrt =
        quelle && quelle->Kreis().GetZeile(zeile.Out(), static_cast<std::int32_t>(node.wert.zeile)).Ok() &&
        zeile->IsKostenart() && zeile->GetVorzUmkehr();
    return seite;
}

std::int32_t Formel::Rechne(Wertabfrage& abfrage, std::uint32_t kst, const Wertfrage& frage,
                            TKostElementWerte& ergebnis) const {
    if (m_unlesbar) return Status::Failed;
    const Lauf lauf{abfrage, kst, frage};
    Stapel& stapel = abfrage.Rechenstapel();
    const std::size_t unten = stapel.size();
    std::int32_t code = 0;
    for (const Schritt& schritt : m_schritte) {
        TKostElementWerte werte;
        std::int32_t einzeln = 0;
        if (schritt.operation == Node::Summe)
            einzeln = Summe(schritt, lauf, werte);
        else if (schritt.operation != Node::Wert)
            Verknuepfe(schritt, stapel);
        else if (schritt.operand.art == TKostOperand::Zeile)
            einzeln = Zeile(schritt, lauf, werte);
        else if (schritt.operand.art == TKostOperand::Konstante)
            Konstante(schritt, werte);
        else if (schritt.operand.art == TKostOperand::AnzahlMonate)
            Monate(schritt, lauf, werte);
        if (einzeln < 0 && einzeln != Antwort::NichtSummierbar) {
            stapel.resize(unten);
            return Status::Failed;
        }
        if (einzeln < 0) code = einzeln;
        if (schritt.operation == Node::Summe || schritt.operation == Node::Wert) stapel.push_back(werte);
    }
    ergebnis = stapel.back();
    stapel.resize(unten);
    if (m_vorzeichenUmkehr) ergebnis.Skaliere(-1);
    ergebnis.RundeWerte();
    return code;
}

std::int32_t Formel::Zeile(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const {
    const TKostOperand& operand = schritt.operand;
    Wertabfrage* const quelle = lauf.Quelle(operand);
    if (!quelle) return Status::Failed;
    const Antwort& antwort =
        lauf.abfrage.FindBei(*quelle, operand.zeile, lauf.KstOf(operand), lauf.For(operand));
    if (antwort.ergebnis) werte = antwort.ergebnis->Kopie();
    werte.OperationPrepare(operand.zeilen, m_ergebnis);
    return antwort.code;
}

// The rows between two, in ascending order.
std::int32_t Formel::Summe(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const {
    const TKostOperand& von = schritt.operand;
    Wertabfrage* const quelle = lauf.Quelle(von);
    if (!quelle) return Status::Failed;
    const std::uint32_t kst = lauf.KstOf(von);
    const Wertfrage frage = lauf.For(von);
    std::int32_t code = 0;
    for (const std::uint32_t zeile : quelle->Zeilen(von.zeile, schritt.bis, kst, frage.wertart)) {
        const Antwort& antwort = lauf.abfrage.FindBei(*quelle, zeile, kst, frage);
        if (antwort.IsFehler()) return Status::Failed;
        if (antwort.code < 0) code = antwort.code;
        if (!antwort.ergebnis) continue;
        TKostElementWerte einzeln = antwort.ergebnis->Kopie();
        einzeln.OperationPrepare(von.zeilen, m_ergebnis);
        werte.Addiere(einzeln, m_ergebnis);
    }
    return code;
}

void Formel::Konstante(const Schritt& schritt, TKostElementWerte& werte) const {
    if (IsGleich(schritt.operand.konstante, 0)) return;
    Block& block = werte.Anlegen();
    if (m_ergebnis & Fix) block[TKostElementWerte::ZeileFix].fill(schritt.operand.konstante);
    if (m_ergebnis & Variabel) block[TKostElementWerte::ZeileVariabel].fill(schritt.operand.konstante);
    if (m_ergebnis & Menge) block[TKostElementWerte::ZeileMenge].fill(schritt.operand.konstante);
}

void Formel::Monate(const Schritt& schritt, const Lauf& lauf, TKostElementWerte& werte) const {
    const double konstante = schritt.operand.konstante;
    const PeriodeWert sicht = lauf.For(schritt.operand).sicht;
    const std::int32_t monate = lauf.abfrage.AnzahlMonate();
    for (std::int32_t monat = 0; monat < TKostElementWerte::Monate; ++monat) {
        if (sicht == PeriodeWert::Monat || sicht == PeriodeWert::Mittel)
            (void)werte.SetElementWert(konstante, TKostElementWerte::ZeileMenge, monat);
        else if (sicht == PeriodeWert::Jahr)
            (void)werte.SetElementWert(std::min(monat + 1, monate) * konstante, TKostElementWerte::ZeileMenge,
                                       monat);
        else if (sicht == PeriodeWert::Quartal && monat < 4)
            (void)werte.SetElementWert(std::clamp(monate - 3 * monat, 0, 3) * konstante,
                                       TKostElementWerte::ZeileMenge, monat);
    }
    werte.OperationPrepare(Menge, m_ergebnis);
}

// Puts the result in the place of the operands. One that lacks an operand has no values.
void Formel::Verknuepfe(const Schritt& schritt, Stapel& stapel) const {
    const std::size_t unten = stapel.size() - schritt.operanden;
    if (schritt.operanden == 0) {
        stapel.emplace_back();
        return;
    }
    TKostElementWerte* const operanden = &stapel[unten];
    TKostElementWerte& erster = operanden[0];
    const std::size_t noetig = schritt.operation == Node::Wenn ? 3 : 2;
    if (schritt.operation == Node::Addition) {
        for (std::size_t i = 1; i < schritt.operanden; ++i) erster.Addiere(operanden[i], m_ergebnis);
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
        static constexpr void (Werte::*rechnen[])(const Werte&, std::uint16_t) = {
            &Werte::Addiere, &Werte::Subtrahiere, &Werte::Multipliziere, &Werte::Dividiere,
            &Werte::Addiere, // of a range, which is no step of this kind
            &Werte::Prozent, &Werte::Zuschlag};
        if (schritt.operation <= Node::Zuschlag)
            (erster.*rechnen[schritt.operation])(operanden[1], m_ergebnis);
    }
    stapel.resize(unten + 1);
}

// Condition, then, else: for each period the one or the other. A comparison writes 1 or -1 into the variable
// row.
void Formel::Waehle(TKostElementWerte* operanden) {
    const TKostElementWerte bedingung = operanden[0];
    operanden[0] = operanden[1];
    if (!bedingung.HasWerte()) return;
    Block& werte = operanden[0].Anlegen();
    const Block sonst = operanden[2].HasWerte() ? operanden[2].Werte() : Block{};
    for (std::size_t i = 0; i < TKostElementWerte::Perioden; ++i) {
        if (!IsKleiner(bedingung.Werte()[TKostElementWerte::ZeileVariabel][i], 0)) continue;
        for (std::size_t zeile = 0; zeile < TKostElementWerte::Zeilen; ++zeile)
            werte[zeile][i] = sonst[zeile][i];
    }
}

void Formel::Vergleiche(const Schritt& schritt, TKostElementWerte* operanden) {
    const auto wert = [&](std::size_t seite, std::size_t periode) {
        const Seite& info = schritt.seiten[seite];
        if (info.isKonstante) return info.konstante;
        if (!operanden[seite].HasWerte()) return 0.0;
        if (schritt.jahreswerte) periode = TKostElementWerte::Monate - 1;
        const Block& werte = operanden[seite].Werte();
        const double betrag =
            werte[TKostElementWerte::ZeileFix][periode] + werte[TKostElementWerte::ZeileVariabel][periode];
        return info.umgekehrt ? -betrag : betrag;
    };
    TKostElementWerte ergebnis;
    auto& antwort = ergebnis.Anlegen()[TKostElementWerte::ZeileVariabel];
    for (std::size_t i = 0; i < antwort.size(); ++i)
        antwort[i] = Gilt(schritt.operation, wert(0, i) - wert(1, i)) ? 1 : -1;
    operanden[0] = ergebnis;
}
