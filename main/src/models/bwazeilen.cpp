/*
 * Creates the rows of a unit from a reporting scheme, or compares existing rows with it. Both ways
 * first turn the scheme into a list of Vorlage, which drops rows without a usable number and
 * settles type and name. Copying then lets later sums refer to earlier ones, creates the rows in
 * the order of the scheme and finally marks quotients for recomputation. Comparing leaves formulas
 * alone: it looks at type, name and sign, and adds missing cost types.
 */
#include "models/bwazeilen.h"

#include "elemente.h"
#include "project/change.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "zeilenlauf.h"

#include <algorithm>

inline namespace zerna {

using namespace models;

namespace {

using Node = TKostRechenNode;

// The assignments are asked for by index, which is the number found so far; the first that fails
// ends the list.
std::vector<VonBis> ZuordnungenOf(TAbstractBWAZeile& zeile) {
    std::vector<VonBis> alle;
    for (VonBis eine; zeile.GetZuordnung(static_cast<std::int32_t>(alle.size()), eine).Ok();)
        alle.push_back(eine);
    return alle;
}

// A row of the scheme as the unit would have it.
struct Vorlage {
    // Kept because the operation and the full name are asked of the scheme's row again later.
    Ref<TAbstractBWAZeile> zeile;
    std::uint32_t nummer = 0;
    TKostZeile::Type art = TKostZeile::Text;
    PtString name;
    bool umkehr = false;
    std::uint32_t vergleich = 0;
    // RechneEin takes out of these what another result covers, so afterwards they hold only what
    // FormelOf must still name itself.
    std::vector<VonBis> bereiche;
    // Other results that it adds or subtracts in place of their rows.
    std::vector<std::uint32_t> plus = {}, minus = {};

    bool IsSumme() const { return art == TKostZeile::Ergebnis && zeile->GetRechenOp() == bwaRechenOp::Summe; }
};

// A cost type or a result without assignments becomes mere text, as it would have nothing to show.
// Statistics stay what they are even without any.
TKostZeile::Type ArtOf(TAbstractBWAZeile& zeile, bool hatZuordnung) {
    const bwaRechenOp op = zeile.GetRechenOp();
    if (zeile.IsKostenart()) return hatZuordnung ? TKostZeile::Kostenart : TKostZeile::Text;
    if (op == bwaRechenOp::Statistik || op == bwaRechenOp::Statistik2) return TKostZeile::Statistik;
    return hatZuordnung && op != bwaRechenOp::Text ? TKostZeile::Ergebnis : TKostZeile::Text;
}

// As far as there is room for it.
PtString Gekuerzt(const PtString& name, TBasisKostKreis& kreis) {
    // A name of 30 characters in 26 places keeps its first 25 and gets a full stop, which makes
    // 26.
    const std::int32_t platz = kreis.IsKommune() ? 51 : 26;
    return name.Length() > platz ? name.Left(platz - 1) + "." : name;
}

std::vector<Vorlage> VorlagenOf(TAbstractBWA& schema, TBasisKostKreis& kreis) {
    std::vector<Vorlage> alle;
    for (const Ref<TAbstractBWAZeile>& zeile : Walk<TAbstractBWAZeile>(schema)) {
        if (!zeile->IsKostenart() && zeile->GetBezeichnung() == "Schemasteuerung") continue;
        const std::uint32_t nummer = zeile->GetNummer().ToUInt32();
        // Of rows with the same number the first one stays. Numbers must be unique here, as
        // formulas and GetZeile find a row by nothing else.
        if (nummer == 0 || std::ranges::find(alle, nummer, &Vorlage::nummer) != alle.end()) {
            GetMessageQueue().Error() << "Die Zeile " << nummer << ", " << zeile->GetBezeichnung()
                                      << " hat keine eigene Nummer und bleibt außer Acht.";
            continue;
        }
        std::int32_t vergleich = 0, zweite = 0;
        (void)zeile->GetVerglZeilen(vergleich, zweite);
        const std::vector<VonBis> bereiche = ZuordnungenOf(*zeile);
        // A negative comparison row becomes 0 before the cast, which would otherwise make -1 a
        // huge number.
        alle.push_back({zeile, nummer, ArtOf(*zeile, !bereiche.empty()),
                        Gekuerzt(zeile->GetBezeichnung(), kreis), zeile->GetVorzUmkehr(),
                        static_cast<std::uint32_t>(std::max(vergleich, 0)), bereiche});
    }
    return alle;
}

// --- sums that contain others

bool DieselbenZeilen(const VonBis& a, const VonBis& b) {
    // Only equal bounds count as the same rows: 10 to 20 is not found in 10 to 30, although it
    // lies within it.
    return IsGleich(a.von, b.von) && IsGleich(a.bis, b.bis);
}

template<class E, class G>
bool IstEnthalten(const std::vector<E>& teil, const std::vector<E>& ganzes, G gleich) {
    // An empty part is contained in everything, so a sum without plus or minus is judged by its
    // ranges alone.
    return std::ranges::all_of(teil, [&](const E& each) {
        return std::ranges::any_of(ganzes, [&](const E& other) { return gleich(each, other); });
    });
}
template<class E, class G> void NimmHeraus(const std::vector<E>& teil, std::vector<E>& ganzes, G gleich) {
    std::erase_if(ganzes, [&](const E& each) {
        return std::ranges::any_of(teil, [&](const E& other) { return gleich(each, other); });
    });
}

// Counts the result of one sum in another that has the same rows.
void RechneEin(const Vorlage& summe, Vorlage& groessere) {
    auto& plus = summe.umkehr ? groessere.minus : groessere.plus;
    auto& minus = summe.umkehr ? groessere.plus : groessere.minus;
    constexpr std::equal_to<> dieselbe;
    // Everything is checked before anything is changed, so the larger sum is either left whole or
    // rewritten completely. Without reversed signs: if 100 sums 10 to 20, and 200 sums 10 to 20
    // and 30 to 40, then 200 becomes 30 to 40 plus the result of 100.
    if (summe.umkehr != groessere.umkehr ||
        !IstEnthalten(summe.bereiche, groessere.bereiche, DieselbenZeilen) ||
        !IstEnthalten(summe.plus, plus, dieselbe) || !IstEnthalten(summe.minus, minus, dieselbe))
        return;
    NimmHeraus(summe.bereiche, groessere.bereiche, DieselbenZeilen);
    NimmHeraus(summe.plus, plus, dieselbe);
    NimmHeraus(summe.minus, minus, dieselbe);
    plus.push_back(summe.nummer);
    GetMessageQueue().Error() << "Die Ergebniszeile " << summe.nummer << ", " << summe.name
                              << " wird in die Ergebniszeile " << groessere.nummer << ", " << groessere.name
                              << " eingerechnet.";
}

void RechneEin(std::vector<Vorlage>& vorlagen) {
    // Only later rows take in earlier ones, so no two sums can refer to each other, and a row
    // exists before the one that uses it is created. The order also builds chains: with 100 = A,
    // 200 = A + B and 300 = A + B + C, 200 becomes B + 100; 300 first becomes B + C + 100 and then
    // C + 200, as 200 by then consists of B and 100.
    for (auto summe = vorlagen.begin(); summe != vorlagen.end(); ++summe) {
        if (!summe->IsSumme()) continue;
        for (auto groessere = summe + 1; groessere != vorlagen.end(); ++groessere)
            if (groessere->IsSumme()) RechneEin(*summe, *groessere);
    }
}

// --- formulas

Node Operand(std::uint32_t zeile, std::uint16_t welche) {
    Node node;
    // Row number 0 makes a constant; FormelOf uses that as the left side when it subtracts a row.
    node.wert.art = zeile ? TKostOperand::Zeile : TKostOperand::Konstante;
    node.wert.zeile = zeile;
    node.wert.zeilen = welche;
    return node;
}

Node Term(Node::Operation operation, std::uint32_t erste, std::uint32_t zweite, std::uint16_t welche) {
    Node node;
    node.operation = operation;
    node.operanden = {Operand(erste, welche), Operand(zweite, welche)};
    return node;
}
// The bounds are taken as the two operands, and the operation decides what they mean: 10 to 20 is
// all rows between them for a sum, but row 10 divided by row 20 for a quotient.
Node Term(Node::Operation operation, const VonBis& zeilen, std::uint16_t welche) {
    return Term(operation, KontoNummer(zeilen.von).ToUInt32(), KontoNummer(zeilen.bis).ToUInt32(), welche);
}

// Without terms where the scheme says too little.
TKostRechenTree FormelOf(const Vorlage& vorlage) {
    TKostRechenTree formel;
    const auto rechne = [&](std::uint16_t ergebnis) {
        formel.ergebnis = ergebnis | TKostRechenTree::Ist | TKostRechenTree::Plan;
    };
    const auto ausZweien = [&](Node::Operation operation) {
        rechne(Variabel);
        // These operations need exactly one pair. With none or several the terms stay empty, and
        // Fuelle asks the user to complete the row.
        if (vorlage.bereiche.size() == 1)
            formel.terme = {Term(operation, vorlage.bereiche.front(), ::Betrag)};
        return formel;
    };
    switch (vorlage.zeile->GetRechenOp()) {
    case bwaRechenOp::Produkt:
        return ausZweien(Node::Multiplikation);
    case bwaRechenOp::Quotient:
        return ausZweien(Node::Division);
    case bwaRechenOp::Prozent:
        return ausZweien(Node::Prozent);
    case bwaRechenOp::Differenz:
        // Each assignment is a difference of its own: 10 to 20 gives row 10 less row 20.
        for (const VonBis& zeilen : vorlage.bereiche)
            formel.terme.push_back(Term(Node::Subtraktion, zeilen, AlleZeilen));
        return formel;
    case bwaRechenOp::Summe:
        break;
    default:
        return formel;
    }
    // One choice serves the result and all terms alike, so a single subtracted result narrows the
    // entire formula to ::Betrag.
    const std::uint16_t welche = vorlage.minus.empty() ? AlleZeilen : ::Betrag;
    rechne(welche);
    for (const VonBis& zeilen : vorlage.bereiche)
        formel.terme.push_back(IsGleich(zeilen.von, zeilen.bis)
                                   ? Operand(KontoNummer(zeilen.von).ToUInt32(), welche)
                                   : Term(Node::Summe, zeilen, welche));
    for (const std::uint32_t zeile : vorlage.plus) formel.terme.push_back(Operand(zeile, welche));
    for (const std::uint32_t zeile : vorlage.minus)
        formel.terme.push_back(Term(Node::Subtraktion, 0, zeile, welche));
    return formel;
}

Status SetzeFormel(TKostKennZahl& kennzahl, const TKostRechenTree& formel) {
    QZXMLTree xml("Formeldefinition");
    // A formula that can't be written as XML never reaches the row, which keeps the one it has.
    const Status written = formel.ToXml(*xml.GetRootItem());
    return written.Ok() ? kennzahl.SetXmlFormel(xml) : written;
}

// A quotient can't be added up: areas compute it on their totals, and with it all that rests on it, which is
// why all rows have to be there.
Status RechneQuotientenNeu(TBasisKostKreis& kreis, const std::vector<Vorlage>& vorlagen) {
    for (const Vorlage& vorlage : vorlagen) {
        // The operation is asked of the scheme, since the created row keeps only its formula. Rows
        // that can't be found are passed over.
        const bwaRechenOp op = vorlage.zeile->GetRechenOp();
        Ref<TKostZeile> zeile;
        if (vorlage.art != TKostZeile::Ergebnis ||
            (op != bwaRechenOp::Quotient && op != bwaRechenOp::Prozent) ||
            !kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(vorlage.nummer)).Ok())
            continue;
        const auto kennzahl = zeile.As<TKostKennZahl>();
        // The formula is read back from the row, changed in one flag and set again, so its terms
        // stay as they were created.
        TKostRechenTree formel = kennzahl->GetRechenTree();
        formel.neurechnen = true;
        Status set;
        const Status saved = EditObject(*kennzahl, [&] { set = SetzeFormel(*kennzahl, formel); });
        // The result of saving comes first; that of the formula counts only if saving went well.
        if (!saved.Ok() || !set.Ok()) return saved.Ok() ? set : saved;
    }
    return Status::Done;
}

// --- rows

Status Fuelle(const Vorlage& vorlage, TKostZeile& neue) {
    neue.SetBezeichnung(vorlage.name);
    if (auto* const kennzahl = dynamic_cast<TKostKennZahl*>(&neue)) {
        kennzahl->SetVerglZeile(vorlage.vergleich);
        (void)kennzahl->SetVorzeichenumkehr(vorlage.umkehr);
        const TKostRechenTree formel = FormelOf(vorlage);
        // A row without operands is still created, since later rows may refer to its number; the
        // message leaves the formula to the user.
        if (!formel.terme.empty()) return SetzeFormel(*kennzahl, formel);
        GetMessageQueue().Error()
            << "Die Ergebniszeile " << vorlage.nummer << ", " << vorlage.name
            << " wurde ohne Operanden angelegt. Bitte ergänzen Sie die Rechenoperationen.";
    } else if (neue.IsKostenart()) {
        auto& art = static_cast<TKostArt&>(neue);
        art.SetVerglZeile(vorlage.vergleich);
        art.SetFixPercent(true);
        // The scheme has one sign for both. Zeilenplan::Of turns the values of a row around only
        // where it is revenue and reversed too.
        art.SetVorzUmkehr(vorlage.umkehr);
        art.SetErloes(vorlage.umkehr);
    }
    return Status::Done;
}

Status LegeAn(TBasisKostKreis& kreis, const Vorlage& vorlage) {
    // The row is filled in the callback, and the Status of Fuelle goes back through CreateZeile.
    return kreis.GetZeilenVerwaltung()->CreateZeile(vorlage.nummer, vorlage.art,
                                                    [&](TKostZeile& neue) { return Fuelle(vorlage, neue); });
}

} // namespace

Status models::KopiereZeilen(Stammlauf& lauf, TAbstractBWA& schema) {
    if (const Status ready = BereitFuerKopie(lauf); !ready.Ok()) return ready;
    const LogGroup zusammen;
    std::vector<Vorlage> vorlagen = VorlagenOf(schema, lauf.kreis);
    // Has to come before the rows are created, because Fuelle builds the formulas from the ranges
    // and results as they are left here.
    RechneEin(vorlagen);
    Status created;
    for (const Vorlage& vorlage : vorlagen)
        if (created.Ok()) created = LegeAn(lauf.kreis, vorlage);
    return created.Ok() ? RechneQuotientenNeu(lauf.kreis, vorlagen) : created;
}

namespace {

// The sign says whether it is revenue.
Status GleicheAb(TKostZeile& zeile, const Vorlage& vorlage, std::uint32_t flags) {
    const PtString nummer = vorlage.nummer, name = zeile.GetBezeichnung(-1);
    // With another type the row is told and left: neither name nor sign is compared, and no flag
    // corrects it.
    if (zeile.GetType() != vorlage.art) {
        GetMessageQueue().Error() << "Die Zeile " << nummer << ", " << name
                                  << " des Kostkreises hat einen anderen Typ.";
        return Status::Done;
    }
    // Gathers the corrections of this row; nothing is stored before Speichere at the end.
    Korrektur korrektur(zeile, flags);
    // Compared with the shortened name, so that a row whose name was cut when it was created
    // doesn't count as different. The message shows the full name of the scheme.
    if (name != vorlage.name) {
        GetMessageQueue().Error() << "Die Bezeichnung von Zeile " << nummer << " im Kostkreis: " << name
                                  << " unterscheidet sich von der des Modells: "
                                  << vorlage.zeile->GetBezeichnung() << ".";
        korrektur.Korrigiere(Abgleich::Zeilennamen, [&] { zeile.SetBezeichnung(vorlage.name); });
    }
    if (zeile.IsKostenart() && zeile.GetVorzUmkehr() != vorlage.umkehr) {
        GetMessageQueue().Error() << "Das Erlöskennzeichen in Zeile " << nummer << ", "
                                  << zeile.GetBezeichnung(-1) << " ist unterschiedlich gesteuert.";
        korrektur.Korrigiere(Abgleich::Liquiditaet,
                             [&] { static_cast<TKostArt&>(zeile).SetVorzUmkehr(vorlage.umkehr); });
    }
    return korrektur.Speichere();
}

} // namespace

Status models::GleicheZeilenAb(Stammlauf& lauf, TAbstractBWA& schema, std::uint32_t flags, bool nurPruefen) {
    Status result = BereitFuerAbgleich(lauf, nurPruefen);
    // Without flags the same comparison runs and tells all differences, but names nothing to
    // correct.
    if (nurPruefen) flags = 0;
    const LogGroup zusammen;
    for (const Vorlage& vorlage : VorlagenOf(schema, lauf.kreis)) {
        // Also ends the run before its first row if the unit wasn't ready.
        if (!result.Ok()) break;
        Ref<TKostZeile> zeile;
        if (lauf.kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(vorlage.nummer)).Ok())
            result = GleicheAb(*zeile, vorlage, flags);
        else if (vorlage.art == TKostZeile::Kostenart)
            result = ErgaenzeZeile(vorlage.nummer, vorlage.zeile->GetBezeichnung(), flags,
                                   [&] { return LegeAn(lauf.kreis, vorlage); });
    }
    return result;
}

} // namespace zerna
