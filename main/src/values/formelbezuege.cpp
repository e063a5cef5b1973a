// Which rows a formula uses, also through other key figures. A walk looks into each key figure once, so that
// it takes no longer where they share operands, and ends where one leads back to itself.

#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/rounding.h"
#include "values/rechentree.h"

#include <algorithm>
#include <map>

namespace {

using Node = TKostRechenNode;

// The unit that an operand names; null where there is none. A model does not know whose it will be.
TBasisKostKreis* KreisOf(const TKostOperand& operand, TBasisKostKreis& kreis) {
    if (operand.kreis == -1) return &kreis;
    if (kreis.IsModell()) return nullptr;
    if (operand.kreis == kreis.GetKostKreisNr()) return &kreis;
    const auto* const eigener = dynamic_cast<const TKostKreis*>(&kreis);
    return eigener && eigener->GetProject() ? eigener->GetProject()->GetKostKreis(operand.kreis) : nullptr;
}

// The rows of an operand: one, or those between the first and the last of a range.
struct Zeilen {
    const TKostOperand* von = nullptr; // null for a term that has none of its own
    std::uint32_t bis = 0;

    explicit Zeilen(const Node& node) {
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

// Looks for a way from a formula to the rows of a chain, or from a key figure back to itself.
class Rueckweg {
public:
    Rueckweg(const std::vector<std::uint32_t>& kette, TBasisKostKreis& kreis,
             std::vector<Zeilenbezug>* gefunden)
        : m_gefunden(gefunden) {
        for (const std::uint32_t zeile : kette) m_ziele[{&kreis, zeile}] = true;
    }

    bool Of(const TKostRechenTree& formel, TBasisKostKreis& kreis) {
        return std::ranges::any_of(formel.terme, [&](const Node& term) { return Of(term, kreis); });
    }

private:
    bool Of(const Node& node, TBasisKostKreis& kreis) {
        const Zeilen zeilen(node);
        if (!zeilen.von)
            return node.operation != Node::Summe &&
                   std::ranges::any_of(node.operanden, [&](const Node& each) { return Of(each, kreis); });
        TBasisKostKreis* const in = KreisOf(*zeilen.von, kreis);
        if (!in) return false;
        const auto found = [&](std::uint32_t zeile) {
            if (m_gefunden)
                m_gefunden->insert(m_gefunden->begin(), {zeile, in == &kreis ? -1 : zeilen.von->kreis});
            return true;
        };
        if (HasZiel(*in, zeilen.von->zeile, zeilen.bis))
            return node.operation == Node::Summe || found(zeilen.bis);
        for (const Ref<TKostZeile>& zeile : zeilen.In(*in)) {
            if (Of(*zeile, *in)) return found(zeile->GetNummer());
        }
        return false;
    }

    bool Of(const TKostZeile& zeile, TBasisKostKreis& kreis) {
        const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile);
        if (!kennzahl) return false;
        const auto [eintrag, isNeu] = m_ziele.try_emplace({&kreis, zeile.GetNummer()}, true);
        if (isNeu) eintrag->second = Of(kennzahl->GetRechenTree(), kreis);
        return eintrag->second;
    }

    bool HasZiel(TBasisKostKreis& kreis, std::uint32_t von, std::uint32_t bis) const {
        return von <= bis &&
               std::any_of(m_ziele.lower_bound({&kreis, von}), m_ziele.upper_bound({&kreis, bis}),
                           [](const auto& eintrag) { return eintrag.second; });
    }

    // The chain, and the key figures on the way from it; false for those that lead nowhere.
    std::map<std::pair<TBasisKostKreis*, std::uint32_t>, bool> m_ziele;
    std::vector<Zeilenbezug>* m_gefunden;
};

// Collects the cost types whose vouchers add up to a formula.
class Belegarten {
public:
    Belegarten(TBasisKostKreis& kreis, std::vector<std::uint32_t>& arten)
        : m_kreis(kreis)
        , m_arten(arten) {}

    Status Of(const std::vector<Node>& summanden) {
        Status result;
        for (const Node& summand : summanden) {
            if (result.Ok()) result = Of(summand);
        }
        return result;
    }

private:
    static constexpr std::int32_t nichtVerfolgbar = -2;
    static constexpr std::int32_t eigeneKst = -4;
    static constexpr std::int32_t planwerte = -5;

    Status Of(const Node& node) {
        if (node.wert.wertart == 1) return planwerte;
        const Zeilen zeilen(node);
        if (zeilen.von) return Of(zeilen);
        switch (node.operation) {
        case Node::Addition:
            return Of(node.operanden);
        case Node::Multiplikation:
            return IsVorzeichen(node) ? Of(node.operanden) : Status(nichtVerfolgbar);
        case Node::Subtraktion:
        case Node::Division:
        case Node::Prozent:
        case Node::Zuschlag:
            return nichtVerfolgbar;
        default:
            return Status::Done;
        }
    }

    // A product with 1 or -1.
    static bool IsVorzeichen(const Node& produkt) {
        return produkt.operanden.size() == 2 && std::ranges::all_of(produkt.operanden, [](const Node& each) {
                   return each.wert.art != TKostOperand::Konstante ||
                          IsGleich(std::abs(each.wert.konstante), 1);
               });
    }

    Status Of(const Zeilen& zeilen) {
        if (zeilen.von->wertart == 1) return planwerte;
        if (zeilen.von->kst) return eigeneKst;
        if (KreisOf(*zeilen.von, m_kreis) != &m_kreis) return nichtVerfolgbar;
        Status result;
        for (const Ref<TKostZeile>& zeile : zeilen.In(m_kreis)) {
            if (result.Ok()) result = Of(*zeile);
        }
        return result;
    }

    Status Of(const TKostZeile& zeile) {
        const auto [eintrag, isNeu] = m_offen.try_emplace(zeile.GetNummer(), true);
        if (!isNeu) return eintrag->second ? nichtVerfolgbar : Status::Done;
        Status result;
        if (zeile.IsKostenart()) m_arten.push_back(zeile.GetNummer());
        if (const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile))
            result = Of(kennzahl->GetRechenTree().terme);
        eintrag->second = false;
        return result;
    }

    TBasisKostKreis& m_kreis;
    std::vector<std::uint32_t>& m_arten;
    std::map<std::uint32_t, bool> m_offen; // the rows seen, and whether the walk is inside of them
};

} // namespace

bool TKostRechenTree::CheckForZeile(const std::vector<std::uint32_t>& kette, TBasisKostKreis& kreis,
                                    std::vector<Zeilenbezug>* gefunden) const {
    return Rueckweg(kette, kreis, gefunden).Of(*this, kreis);
}

Status TKostRechenTree::KostenartenlisteFuerBelege(TBasisKostKreis& kreis,
                                                   std::vector<std::uint32_t>& arten) const {
    return Belegarten(kreis, arten).Of(terme);
}
