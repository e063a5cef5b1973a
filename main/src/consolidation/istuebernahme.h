// The actual values of members as vouchers of the group: a batch for each unit and month. A check compares
// what would be posted with the vouchers that are there.
#pragma once

#include "mitglied.h"
#include "postings/buchungslauf.h"
#include "postings/buchungsstapel.h"

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <set>

inline namespace zerna {

class TKostBuchBelege;

namespace consolidation {

// Those of a fiscal year, in the months that the run is for.
class Istuebernahme {
public:
    // Both outlive it.
    Istuebernahme(TKostWJ& wj, const Konsolidierungsauftrag& auftrag)
        : m_wj(wj)
        , m_auftrag(auftrag)
        , m_monate(auftrag, wj) {
        m_gesamtkosten.fill(auftrag.gesamtkosten);
    }

    // The months that have vouchers of earlier runs, by the unit that they came from.
    std::map<Tochterkreis, std::set<std::int32_t>> FruehereMonate() const;
    // The batches of earlier runs, with their values. Names one that has to stay.
    Status LoescheFruehere();
    // Fails where the year has to stay as it was.
    Status Uebernimm(Buchungslauf& lauf, const Mitglied& mitglied, const Jahrespaar& jahre);
    // The same without writing. Names each difference, and answers Failed where there is one.
    Status Pruefe(const Mitglied& mitglied, const Jahrespaar& jahre);
    // Behind all members: the batches of those that take part no more, save for units that were named before.
    Status PruefeUebrige(const std::set<Tochterkreis>& genannte) const;

private:
    // A row of a cost centre of the group, and the text of the vouchers that one of the member has there.
    struct Ziel {
        std::uint32_t koa, kst;
        const PtString& text;
    };
    struct Posten {
        const Ziel& ziel;
        std::int32_t monat;
        std::int32_t wertart;
        double betrag;
    };

    // All that is to be posted, up to the first failure.
    Status Jeden(const Mitglied& mitglied, const Jahrespaar& jahre,
                 const std::function<Status(const Posten& posten)>& each) const;
    Status Jeden(const TKostElementWerte::Block& werte, const Ziel& ziel,
                 const std::function<Status(const Posten& posten)>& each) const;
    static Status Buche(Buchungslauf& lauf, TKostBuchBelege& belege, const Posten& posten);
    std::vector<Ref<TKostBuchungsstapel>> Fruehere() const;
    PtString Stapelname(const Mitglied& mitglied, std::int32_t monat) const;
    Status LegeStapelAn(Ref<TKostBuchBelege>& out, const PtString& name, std::int32_t monat) const;
    Status FindeZuPruefende();

    TKostWJ& m_wj;
    const Konsolidierungsauftrag& m_auftrag;
    Monatsspanne m_monate;
    // What a check compares with, read once for all members: the batches of earlier runs by month and name.
    using Stapelort = std::pair<std::int32_t, PtString>;
    std::optional<std::multimap<Stapelort, Ref<TKostBuchungsstapel>>> m_zuPruefen;
    std::set<PtString> m_verglichene; // names of batches that it has found
    // Which months have fixed and variable amounts together. A check takes it from the vouchers.
    std::array<bool, TKostElementWerte::Monate> m_gesamtkosten{};
};

} // namespace consolidation
} // namespace zerna
