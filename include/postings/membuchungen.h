// The vouchers of a batch as a grid shows them: those that fit what its user looks for, in the order that he
// chose.
#pragma once

#include "corestore/kontonummer.h"
#include "postings/belege.h"

inline namespace zerna {

class ZERNA_API TKostMemBuchungen : public TBuchungsliste {
public:
    enum Sortierung : std::int32_t {
        NachBuchungsNr = 0,
        NachBelegDatum = 1,
        NachBelegNr = 2, // numbers by their value, before others
        NachKostenart = 3,
        NachKostenstelle = 4,
        NachBetrag = 5,
        NachText = 6, // as the voucher numbers
    };
    // What the user looks for; 0 and the empty text stand for all.
    struct Auswahl {
        PtString belegNr = {}; // a piece of it
        double betrag = 0;
        KontoNummer kostenart = 0;
        KontoNummer kostenstelle = 0;
    };

    // All in the order of the batch.
    explicit TKostMemBuchungen(TKostBuchBelege& belege);

    // In batches whose vouchers move amounts a counter-posting that fits shows its voucher, too, behind the
    // others.
    Status Filter(std::int32_t sortierung, const Auswahl& auswahl);
    // 0 ascending, 1 descending, from the next filter on. Others change nothing.
    void SetSortMode(std::int32_t richtung);

    // A voucher that was deleted meanwhile stands there empty, so that the others keep their places.
    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return m_gezeigte.Count(); }

private:
    Status SortiereNach(PtString KostBeleg::*text);

    Ref<TKostBuchBelege> m_belege;
    PtOnDemandSet<KostBeleg> m_gezeigte;
    Order m_richtung = Order::Ascending;
};

} // namespace zerna
