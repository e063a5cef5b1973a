// Which rows a formula uses, also through other key figures. A walk looks into each key figure once, so that
// it takes no longer where they share operands, and ends where one leads back to itself.

#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "project/verwendungen.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/rounding.h"
#include "values/formelstufen.h"
#include "values/kostumlage.h"
#include "values/rechentree.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <utility>

inline namespace zerna {

namespace {

using Node = TKostRechenNode;

// The rows of an operand: one, or those between the first and the last of a range.
struct Zeilen {
    const TKostOperand* von = nullptr; // null for a term that has none of its own
    std::uint32_t bis = 0;

    explicit Zeilen(const Node& node) {
        // A Summe names its range by two operands, so 10 to 20 gives von at row 10 and bis 20.
        // Apart from the last row, callers read everything from the first operand, its unit and
        // cost centre included.
        if (node.operation == Node::Summe && node.operanden.size() > 1) {
            von = &node.operanden[0].wert;
            bis = node.operanden[1].wert.zeile;
        } else if (node.wert.art == TKostOperand::Zeile) {
            von = &node.wert;
            bis = von->zeile;
        }
    }
    std::span<const Ref<TKostZeile>> In(TBasisKostKreis& kreis) const {
        return kreis.GetZeilenVerwaltung()->Bereich(von->zeile, bis);
    }
};

// Rows that a formula, or a plan, is computed from.
struct Bezug {
    TBasisKostKreis* kreis = nullptr;
    std::int32_t nummer = -1; // of the unit where it is another one
    std::uint32_t von = 0;
    std::uint32_t bis = 0;
    bool isBereich = false;
};

// Walks the terms depth first and turns each operand into a Bezug, a single row as a range from
// itself to itself. The result keeps the order of the formula and may hold the same row twice;
// sorting out repeats is left to the walks.
void SammleBezuege(const std::vector<Node>& terme, TBasisKostKreis& kreis, std::vector<Bezug>& bezuege) {
    for (const Node& term : terme) {
        const Zeilen zeilen(term);
        const bool isBereich = term.operation == Node::Summe;
        if (!zeilen.von) {
            // A Summe without bounds is left out here, while other terms without a row of their
            // own are followed into their operands.
            if (!isBereich) SammleBezuege(term.operanden, kreis, bezuege);
        } else if (TBasisKostKreis* const in = zeilen.von->KreisOf(kreis)) {
            // Operands whose unit KreisOf can't resolve are dropped without an error, so the walks
            // can dereference kreis untested. The unit number is kept just where it differs from
            // the formula's own, as paths show it.
            bezuege.push_back(
                {in, in == &kreis ? -1 : zeilen.von->kreis, zeilen.von->zeile, zeilen.bis, isBereich});
        }
    }
}

// Works on the formula alone and resolves no unit, so operands are noted even where SammleBezuege
// would drop them.
void SammleNennungen(const std::vector<Node>& terme, std::vector<Nennung>& nennungen) {
    for (const Node& term : terme) {
        const Zeilen zeilen(term);
        if (!zeilen.von) {
            SammleNennungen(term.operanden, nennungen);
            continue;
        }
        const std::int32_t kreis = zeilen.von->kreis;
        // A range counts as naming a row just where it starts and ends on the same one: 10 to 10
        // names row 10, 10 to 20 names none. The cost centre is noted in both cases, also when it
        // is 0.
        if (zeilen.von->zeile == zeilen.bis) nennungen.push_back({Nummernart::Zeile, zeilen.bis, kreis});
        nennungen.push_back({Nummernart::Stelle, zeilen.von->kst, kreis});
    }
}

std::vector<Bezug> BezuegeOf(const TKostRechenTree& formel, TBasisKostKreis& kreis) {
    std::vector<Bezug> bezuege;
    SammleBezuege(formel.terme, kreis, bezuege);
    return bezuege;
}

// What the values or the plan of a row are computed from.
std::vector<Bezug> BezuegeOf(const TKostZeile& zeile, TBasisKostKreis& kreis) {
    // An empty result means that the row isn't computed from others, and the walks below rely on
    // that to stop at it. A key figure yields what its readable formula uses; a cost type yields
    // one row, its base, and that only if it is planned in percent.
    if (const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile))
        return BezuegeOf(kennzahl->GetLesbareFormel(), kreis);
    const auto* const art = dynamic_cast<const TKostArt*>(&zeile);
    if (!art || !art->IsKostenart() || !art->IsProzPlanung()) return {};
    std::uint32_t basis = 0;
    std::int32_t planart = 0;
    (void)art->GetBaseLineDep(basis, planart);
    return {{&kreis, -1, basis, basis}};
}

// Looks for a way from a formula to the rows of a chain, or from a key figure back to itself.
class Rueckweg {
public:
    Rueckweg(const std::vector<std::uint32_t>& kette, TBasisKostKreis& kreis,
             std::vector<Zeilenbezug>* gefunden)
        : m_gefunden(gefunden) {
        // The chain is entered as known targets of the formula's unit, so that reaching one needs
        // no further walk. With an empty chain, only a row that leads back to itself can count as
        // a hit.
        for (const std::uint32_t zeile : kette) m_ziele[{&kreis, zeile}].fuehrtHin = true;
    }

    bool Of(const TKostRechenTree& formel, TBasisKostKreis& kreis) {
        return std::ranges::any_of(BezuegeOf(formel, kreis), [&](const Bezug& bezug) { return Of(bezug); });
    }
    // Looks into a row and remembers the finding in m_ziele, so that a second operand using the
    // same row gets the answer from the map. Rows that aren't computed return before they are
    // entered there.
    bool Of(const TKostZeile& zeile, TBasisKostKreis& kreis) {
        const std::vector<Bezug> bezuege = BezuegeOf(zeile, kreis);
        if (bezuege.empty()) return false;
        // The entry starts as leading there, although nothing is known yet. If the walk comes back
        // to this row while it is still being looked into, HasZiel finds that entry and the loop
        // counts as a hit; without it the recursion wouldn't end.
        const auto [eintrag, isNeu] = m_ziele.try_emplace({&kreis, zeile.GetNummer()}, Befund{true});
        // The reference stays valid while the recursion adds further rows, because a std::map
        // doesn't move its entries.
        Befund& befund = eintrag->second;
        if (isNeu) {
            // m_stufen is set aside so that the rows below collect their own maximum from 0. If
            // they reach 2, this row gets 3, and the level above then takes the larger of its old
            // value and 3. A hit ends any_of early, so the count is complete only for rows that
            // lead nowhere.
            const std::int32_t daneben = std::exchange(m_stufen, 0);
            befund.fuehrtHin = std::ranges::any_of(bezuege, [&](const Bezug& bezug) { return Of(bezug); });
            befund.stufen = m_stufen + 1;
            m_stufen = daneben;
        }
        m_stufen = std::max(m_stufen, befund.stufen);
        return befund.fuehrtHin;
    }
    // How many formulas build on each other in a row that leads nowhere, its own among them.
    std::int32_t StufenIn(const TKostZeile& zeile, TBasisKostKreis& kreis) {
        // Only the running maximum is reset. The findings in m_ziele stay, which is why one
        // Rueckweg can be asked about many rows without walking shared operands again.
        m_stufen = 0;
        (void)Of(zeile, kreis);
        return m_stufen;
    }

private:
    struct Befund {
        bool fuehrtHin = false;
        std::int32_t stufen = 0; // with its own
    };

    bool Of(const Bezug& bezug) {
        // Rows are put in front while the recursion unwinds, so the list ends up in the order from
        // the formula to the target. If the formula uses 20, 20 uses 10 and 10 is in the chain,
        // first 10 is noted, then 20 before it.
        const auto found = [&](std::uint32_t zeile) {
            if (m_gefunden) m_gefunden->insert(m_gefunden->begin(), {zeile, bezug.nummer});
            return true;
        };
        // The whole range is checked against known targets before any row is looked into. A direct
        // hit by a range notes no row, since the range itself names none; a single operand notes
        // its row.
        if (HasZiel(*bezug.kreis, bezug.von, bezug.bis)) return bezug.isBereich || found(bezug.bis);
        for (const Ref<TKostZeile>& zeile : bezug.kreis->GetZeilenVerwaltung()->Bereich(bezug.von, bezug.bis))
            if (Of(*zeile, *bezug.kreis)) return found(zeile->GetNummer());
        return false;
    }

    bool HasZiel(TBasisKostKreis& kreis, std::uint32_t von, std::uint32_t bis) const {
        // A range given backwards must stop here, because its lower bound could lie behind its
        // upper one and any_of would run past the end. Keys sort by unit first, so the rows of one
        // unit lie side by side.
        return von <= bis &&
               std::any_of(m_ziele.lower_bound({&kreis, von}), m_ziele.upper_bound({&kreis, bis}),
                           [](const auto& eintrag) { return eintrag.second.fuehrtHin; });
    }

    // The chain, and the key figures on the way from it; false for those that lead nowhere.
    std::map<std::pair<TBasisKostKreis*, std::uint32_t>, Befund> m_ziele;
    std::vector<Zeilenbezug>* m_gefunden;
    std::int32_t m_stufen = 0; // the most that a row has which was looked at on this level
};

// Looks for a row that leads back to itself, also over cost types that are planned in percent, or that nests
// too deep. Each row is entered once, and what a range holds of rows that were there already is passed over
// at a stroke.
class Zyklussuche {
public:
    // Searches depth first with m_weg as its own stack, so deep nesting doesn't use up the call
    // stack. Each round starts at the lowest row not yet entered and runs until the way is empty
    // again. Rows of another unit are entered just where a formula leads there.
    std::optional<Zyklus> In(TBasisKostKreis& kreis) {
        // The reference stays good while states of other units are added, since they are kept in a
        // std::map. Betritt takes rows out of this set, and that is what ends the loop.
        const std::set<std::uint32_t>& offen = StandOf(kreis).offen;
        while (!offen.empty()) {
            Betritt({&kreis, -1}, *offen.begin());
            while (!m_weg.empty()) {
                if (const auto zyklus = Weiter()) return zyklus;
            }
        }
        return {};
    }

private:
    // How many formulas build on each other in rows that are done. A tree of the most in each half, so that a
    // range is asked at once.
    struct Stufen {
        std::vector<std::uint32_t> zeilen;
        // With n rows the leaves lie at n to 2n - 1, in the order of zeilen, and each entry from 1
        // to n - 1 holds the larger of its two children.
        std::vector<std::int32_t> baum;

        explicit Stufen(const std::set<std::uint32_t>& berechnete)
            : zeilen(berechnete.begin(), berechnete.end())
            , baum(2 * zeilen.size()) {}
        void Setze(std::uint32_t zeile, std::int32_t stufen) {
            // The row has to be among the computed ones, otherwise the value would go to the leaf
            // of its neighbour. From the leaf the loop climbs to the root and raises each entry on
            // the way.
            auto ast = std::ranges::lower_bound(zeilen, zeile) - zeilen.begin() + zeilen.size();
            for (; ast > 0; ast /= 2) baum[ast] = std::max(baum[ast], stufen);
        }
        std::int32_t In(std::uint32_t von, std::uint32_t bis) const {
            std::int32_t meiste = 0;
            auto links = std::ranges::lower_bound(zeilen, von) - zeilen.begin() + zeilen.size();
            auto rechts = std::ranges::upper_bound(zeilen, bis) - zeilen.begin() + zeilen.size();
            // The end is exclusive, and both ends move up a level per turn. With rows 10, 20, 30
            // and 40, the range 20 to 30 starts as 5 to 7: leaves 5 and 6 are taken, both ends
            // then stand at 6, and the loop stops. Rows that aren't computed have no leaf, so a
            // range of such rows gives 0.
            for (; links < rechts; links /= 2, rechts /= 2) {
                if (links % 2) meiste = std::max(meiste, baum[links++]);
                if (rechts % 2) meiste = std::max(meiste, baum[--rechts]);
            }
            return meiste;
        }
    };
    struct Stand {
        std::set<std::uint32_t> offen; // rows that are computed from others and were not entered yet
        // Rows entered but not done, the same ones that stand in m_weg for this unit. A reference
        // to one of them closes a loop.
        std::set<std::uint32_t> unterwegs;
        Stufen stufen;
    };
    struct Schritt {
        TBasisKostKreis* kreis;
        Zeilenbezug zeile;
        bool isKostenart;
        std::vector<Bezug> bezuege;
        // Index of the reference in bezuege that is being worked on. It moves on only once none of
        // the rows in that reference is open any more.
        std::size_t naechster = 0;
        std::int32_t stufen = 0;
    };

    // The state of a unit is set up when the search first gets there. At that time all its
    // computed rows are open, and rows without references are left out altogether.
    Stand& StandOf(TBasisKostKreis& kreis) {
        const auto known = m_staende.find(&kreis);
        if (known != m_staende.end()) return known->second;
        std::set<std::uint32_t> berechnete;
        for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle())
            if (!BezuegeOf(*zeile, kreis).empty()) berechnete.insert(zeile->GetNummer());
        return m_staende.emplace(&kreis, Stand{berechnete, {}, Stufen(berechnete)}).first->second;
    }

    void Betritt(const Bezug& bezug, std::uint32_t nummer) {
        Stand& stand = StandOf(*bezug.kreis);
        // A row must be under way before its references are looked at, so that one which uses
        // itself is found too. The number is passed by value because this erase removes the set
        // element it may have been read from.
        stand.offen.erase(nummer);
        stand.unterwegs.insert(nummer);
        Ref<TKostZeile> zeile;
        (void)bezug.kreis->GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
        m_weg.push_back(
            {bezug.kreis, {nummer, bezug.nummer}, zeile->IsKostenart(), BezuegeOf(*zeile, *bezug.kreis)});
    }

    // One step on the way: into a row that is new, or back from one that is done.
    std::optional<Zyklus> Weiter() {
        Schritt& schritt = m_weg.back();
        if (schritt.naechster == schritt.bezuege.size()) return Verlasse(schritt);
        // Copied, because Betritt appends to m_weg and may move its steps; schritt must not be
        // used after that call either.
        const Bezug bezug = schritt.bezuege[schritt.naechster];
        const Stand& stand = StandOf(*bezug.kreis);
        // Rows under way are asked before open ones, so a loop is reported as soon as a range
        // touches it, even if the range holds rows that were not entered yet.
        if (const std::uint32_t zeile = Erste(stand.unterwegs, bezug)) return ZyklusBis(bezug, zeile);
        if (const std::uint32_t zeile = Erste(stand.offen, bezug)) {
            // naechster stays where it is, so the same reference is looked at again after the
            // entered row is done. A range is worked off in this way row by row, from the lowest
            // number up.
            Betritt(bezug, zeile);
        } else {
            // By now the computed rows of the range are done and their levels stand in the tree. A
            // formula on plain rows gets 0 + 1 = 1, one on a row with 2 levels gets 3, and the
            // largest over all references counts.
            schritt.stufen = std::max(schritt.stufen, stand.stufen.In(bezug.von, bezug.bis) + 1);
            ++schritt.naechster;
        }
        return {};
    }

    // Gives the lowest number of the set within the range, or 0 if there is none.
    static std::uint32_t Erste(const std::set<std::uint32_t>& zeilen, const Bezug& bezug) {
        const auto zeile = zeilen.lower_bound(bezug.von);
        return zeile != zeilen.end() && *zeile <= bezug.bis ? *zeile : 0;
    }

    std::optional<Zyklus> Verlasse(const Schritt& schritt) {
        // Nesting that is too deep is reported like a loop, but the path holds just the row at
        // which the limit was passed.
        if (schritt.stufen > TKostRechenTree::MaxStufen)
            return Zyklus{.pfad = {schritt.zeile}, .zuTief = true};
        Stand& stand = StandOf(*schritt.kreis);
        stand.unterwegs.erase(schritt.zeile.zeile);
        stand.stufen.Setze(schritt.zeile.zeile, schritt.stufen);
        // schritt refers to the last element of m_weg, so the step may be removed only after its
        // row and levels were written to the state.
        m_weg.pop_back();
        return {};
    }

    // The path starts where the search began and so may hold rows that lie before the loop. If 5
    // uses 10, 10 uses 20 and 20 uses 10, it reads 5, 10, 20, 10. The repeated row at the end
    // shows where the loop closes.
    Zyklus ZyklusBis(const Bezug& bezug, std::uint32_t zeile) const {
        Zyklus zyklus;
        bool isImKreis = false;
        for (const Schritt& schritt : m_weg) {
            zyklus.pfad.push_back(schritt.zeile);
            isImKreis |= schritt.kreis == bezug.kreis && schritt.zeile.zeile == zeile;
            // Only the first cost type within the loop itself is noted with its base; those on the
            // way to the loop are passed over.
            if (!isImKreis || !schritt.isKostenart || zyklus.kostenart) continue;
            zyklus.kostenart = schritt.zeile.zeile;
            zyklus.basis = schritt.bezuege.front().von;
        }
        zyklus.pfad.push_back({zeile, bezug.nummer});
        return zyklus;
    }

    std::map<TBasisKostKreis*, Stand> m_staende;
    std::vector<Schritt> m_weg;
};

// Collects the rows whose vouchers add up to a formula.
class Belegarten {
public:
    explicit Belegarten(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    const std::vector<std::uint32_t>& Gefunden() const { return m_gefunden; }

    // Follows each summand and stops at the first that fails, whose code becomes the result.
    // negativ says whether the summands count with reversed sign.
    Status Of(const std::vector<Node>& summanden, bool negativ = false) {
        Status result;
        for (const Node& summand : summanden) {
            if (result.Ok()) result = Of(summand, negativ);
        }
        return result;
    }

private:
    static constexpr std::int32_t nichtVerfolgbar = -2;
    static constexpr std::int32_t eigeneKst = -4;
    static constexpr std::int32_t planwerte = -5;

    Status Of(const Node& node, bool negativ) {
        if (node.wert.wertart == 1) return planwerte;
        const Zeilen zeilen(node);
        if (zeilen.von) return Of(zeilen, negativ);
        // A constant of 0 adds nothing and is accepted; any other amount has no voucher behind it.
        if (const auto konstante = node.AlsKonstante())
            return *konstante == 0 ? Status() : Status(nichtVerfolgbar);
        if (node.operation == Node::Addition) return Of(node.operanden, negativ);
        const auto produkt = node.operation == Node::Multiplikation ? node.AlsSkalierung() : std::nullopt;
        // Only a factor of 1 or -1 leaves the vouchers' amounts as they are. The factor -1 turns
        // the sign, so within a part that is already negative it counts as positive again.
        if (!produkt || !IsGleich(std::abs(produkt->mal), 1)) return nichtVerfolgbar;
        return Of(*produkt->was, negativ != (produkt->mal < 0));
    }

    Status Of(const Zeilen& zeilen, bool negativ) {
        if (zeilen.von->wertart == 1) return planwerte;
        if (zeilen.von->kst) return eigeneKst;
        if (zeilen.von->KreisOf(m_kreis) != &m_kreis) return nichtVerfolgbar;
        Status result;
        for (const Ref<TKostZeile>& zeile : zeilen.In(m_kreis)) {
            if (result.Ok()) result = Of(*zeile, negativ);
        }
        return result;
    }

    // A row that counts twice would have each voucher once.
    Status Of(const TKostZeile& zeile, bool negativ) {
        const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile);
        if (!kennzahl && !IsBebuchbar(zeile)) return Status::Done;
        // Key figures are noted here as well as cost types, so a formula that leads back to itself
        // ends with nichtVerfolgbar too.
        if (!m_gesehen.insert(zeile.GetNummer()).second) return nichtVerfolgbar;
        if (kennzahl) return Of(kennzahl->GetRechenTree().terme, negativ != kennzahl->IsVorzeichenumkehr());
        // The first row found sets the sign for the whole list and later ones must agree. So 10 +
        // 20 passes, as does -10 - 20, while 10 - 20 can't be shown as one list of vouchers.
        if (m_gefunden.empty()) m_negativ = negativ;
        m_gefunden.push_back(zeile.GetNummer());
        return negativ == m_negativ ? Status() : Status(nichtVerfolgbar);
    }

    TBasisKostKreis& m_kreis;
    std::vector<std::uint32_t> m_gefunden;
    bool m_negativ = false; // as all of them count
    std::set<std::uint32_t> m_gesehen;
};

} // namespace

TBasisKostKreis* TKostOperand::KreisOf(TBasisKostKreis& formelkreis) const {
    // -1 stands for the unit of the formula itself. A model resolves nothing else, and other units
    // need a project through which they can be reached; where that fails the result is null.
    if (kreis == -1) return &formelkreis;
    if (formelkreis.IsModell()) return nullptr;
    if (kreis == formelkreis.GetKostKreisNr()) return &formelkreis;
    const auto* const eigener = dynamic_cast<const TKostKreis*>(&formelkreis);
    return eigener && eigener->GetProject() ? eigener->GetProject()->GetKostKreis(kreis) : nullptr;
}

std::optional<Zyklus> Zyklus::Find(TBasisKostKreis& kreis) {
    return Zyklussuche().In(kreis);
}

bool TKostRechenTree::CheckForZeile(const std::vector<std::uint32_t>& kette, TBasisKostKreis& kreis,
                                    std::vector<Zeilenbezug>* gefunden) const {
    return Rueckweg(kette, kreis, gefunden).Of(*this, kreis);
}

// Walks anew at each call, so the count follows the formulas as they are now.
std::int32_t Formelstufen::Of(const TKostZeile& zeile) const {
    return Rueckweg({}, m_kreis, nullptr).StufenIn(zeile, m_kreis);
}

std::int32_t Formelstufen::Vor(const TKostZeile& zeile) {
    // The levels above have to be counted while the old formula still stands, because SindZuViele
    // later builds on them.
    if (m_darueber.empty()) ZaehleAlle();
    return Of(zeile);
}

// Tells whether the row's new formula nests too deep together with those that build on it. Vor
// supplies the count from before the change. A row that gained no levels can't lengthen a way
// through it, so it passes without a look at what lies above.
bool Formelstufen::SindZuViele(const TKostZeile& zeile, std::int32_t vorher) {
    const std::int32_t jetzt = Of(zeile);
    const auto sindZuViele = [&] {
        return jetzt + Ueber(m_kreis, zeile.GetNummer()) > TKostRechenTree::MaxStufen;
    };
    if (jetzt > TKostRechenTree::MaxStufen) return true;
    if (m_darueber.empty()) ZaehleAlle();
    // Hebe only raises counts, so after formulas were shortened m_darueber may be too high. Too
    // low a sum is therefore no concern, but a sum over the limit is believed only after a fresh
    // count.
    if (jetzt > vorher && sindZuViele()) {
        ZaehleAlle();
        const bool result = sindZuViele();
        m_darueber.clear(); // the formula before may come back, and was not counted
        return result;
    }
    Zaehle(zeile, m_kreis, true);
    return false;
}

// m_darueber holds steps, not single rows: an entry applies from its row up to the next entry of
// the same unit. With entries 10 at 2 and 21 at 0, row 15 has 2 and row 25 has 0. Before the first
// entry nothing builds on a row.
std::int32_t Formelstufen::Ueber(TBasisKostKreis& kreis, std::uint32_t zeile) const {
    const auto naechste = m_darueber.upper_bound({&kreis, zeile});
    if (naechste == m_darueber.begin() || std::prev(naechste)->first.first != &kreis) return 0;
    return std::prev(naechste)->second;
}

// Whether there were fewer on any of them.
bool Formelstufen::Hebe(TBasisKostKreis& kreis, std::uint32_t von, std::uint32_t bis, std::int32_t auf) {
    bis = std::min<std::uint32_t>(bis, TKostZeilenVerwaltung::LetzteNummer);
    if (von > bis) return false;
    // Cuts the steps at a row without changing any value, as the new entry takes over what applied
    // there. Both ends of the range are cut before the loop raises anything, so rows behind bis
    // keep their count.
    const auto ab = [&](std::uint32_t zeile) {
        return m_darueber.try_emplace({&kreis, zeile}, Ueber(kreis, zeile)).first;
    };
    bool waren = false;
    const auto dahinter = ab(bis + 1);
    for (auto stufen = ab(von); stufen != dahinter; ++stufen) {
        waren |= stufen->second < auf;
        stufen->second = std::max(stufen->second, auf);
    }
    return waren;
}

// On what a formula uses builds one more than on its own row.
void Formelstufen::Zaehle(const TKostZeile& zeile, TBasisKostKreis& kreis, bool auchDarunter) {
    // The cap also ends the recursion: a row is entered again only if some count rose, and none
    // can rise above MaxStufen. If 30 uses 20 and 20 uses 10, row 20 gets 1 and row 10 gets 2.
    const std::int32_t stufen = std::min(Ueber(kreis, zeile.GetNummer()) + 1, TKostRechenTree::MaxStufen);
    for (const Bezug& bezug : BezuegeOf(zeile, kreis)) {
        if (!Hebe(*bezug.kreis, bezug.von, bezug.bis, stufen) || !auchDarunter) continue;
        for (const Ref<TKostZeile>& untere :
             bezug.kreis->GetZeilenVerwaltung()->Bereich(bezug.von, bezug.bis))
            Zaehle(*untere, *bezug.kreis, true);
    }
}

// A row comes behind all that build on it, because these have more levels.
void Formelstufen::ZaehleAlle() {
    struct Formel {
        std::int32_t stufen;
        TBasisKostKreis* kreis;
        Ref<TKostZeile> zeile;
    };
    std::vector<Formel> formeln;
    std::vector<TBasisKostKreis*> kreise{&m_kreis};
    const auto* const eigener = dynamic_cast<const TKostKreis*>(&m_kreis);
    // A formula can reach into the other unit of the project, so its rows are counted as well.
    if (eigener && eigener->GetProject())
        if (TKostKreis* const anderer = eigener->GetProject()->GetKostKreis(1 - m_kreis.GetKostKreisNr()))
            kreise.push_back(anderer);
    Rueckweg weg({}, m_kreis, nullptr);
    for (TBasisKostKreis* const kreis : kreise)
        for (const Ref<TKostZeile>& zeile : kreis->GetZeilenVerwaltung()->Alle())
            if (const std::int32_t stufen = weg.StufenIn(*zeile, *kreis))
                formeln.push_back({stufen, kreis, zeile});
    // Sorted by falling levels, each row already has its final count when its turn comes, and one
    // pass without recursion is enough.
    std::ranges::sort(formeln, std::greater(), &Formel::stufen);
    m_darueber.clear();
    for (const auto& [stufen, kreis, zeile] : formeln) Zaehle(*zeile, *kreis, false);
}

std::vector<Nennung> TKostRechenTree::GetNennungen() const {
    std::vector<Nennung> nennungen;
    SammleNennungen(terme, nennungen);
    return nennungen;
}

Status TKostRechenTree::KostenartenlisteFuerBelege(TBasisKostKreis& kreis,
                                                   std::vector<std::uint32_t>& arten) const {
    Belegarten belegarten(kreis);
    const Status followed = belegarten.Of(terme);
    // The list is extended only if the whole formula could be followed, so arten stays as it was
    // on failure.
    if (followed.Ok()) arten.insert(arten.end(), belegarten.Gefunden().begin(), belegarten.Gefunden().end());
    return followed;
}

// Follows result rows down to the rows they rest on, within this unit only. The result is sorted
// and free of repeats; a row that is no result row yields itself. Rows seen before aren't queued
// again, so the search ends on loops too.
std::vector<std::uint32_t> Grundzeilen(const TKostZeile& zeile, TBasisKostKreis& kreis) {
    std::set<std::uint32_t> gesehen{zeile.GetNummer()}, grundzeilen;
    std::vector<const TKostZeile*> offen{&zeile};
    while (!offen.empty()) {
        const TKostZeile& naechste = *offen.back();
        offen.pop_back();
        if (!naechste.IsErgebniszeile()) {
            grundzeilen.insert(naechste.GetNummer());
            continue;
        }
        for (const Bezug& bezug : BezuegeOf(naechste, kreis)) {
            if (bezug.kreis != &kreis) continue;
            for (const Ref<TKostZeile>& teil : kreis.GetZeilenVerwaltung()->Bereich(bezug.von, bezug.bis))
                if (gesehen.insert(teil->GetNummer()).second) offen.push_back(teil.Get());
        }
    }
    return {grundzeilen.begin(), grundzeilen.end()};
}

} // namespace zerna
