/*
 * Works out how far the stored actual values of a cost centre and row differ from the sum of their
 * posted vouchers, month by month. The result for a year is kept in m_reihen, so one object
 * doesn't notice values or vouchers that change after the first question.
 */
#include "wertvergleich.h"

#include "objectdb/ptallset.h"
#include "project/kostwj.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"

inline namespace zerna {

using namespace reconciliation;

Wertvergleich::Werte Wertvergleich::Of(std::int32_t wertart, double betrag, double menge) {
    // Fixed and variable parts are added up, so how a voucher is split between them makes no
    // difference to the comparison.
    const Buchungswert wert{.wertart = wertart, .betrag = betrag, .menge = menge, .fix = {}};
    const Buchungswert::Werte werte = wert.Auf({});
    return {werte[TKostElementWerte::ZeileFix] + werte[TKostElementWerte::ZeileVariabel],
            werte[TKostElementWerte::ZeileMenge]};
}

Wertvergleich::Werte Wertvergleich::Ueberschuss(const Beleg& beleg, const Ort& ort) {
    TKostWJ* const wj = m_jahre.Mit(ort);
    if (!wj) return {};
    // The new entry is all zeros until Rechne has filled it; later vouchers of the same year, cost
    // centre and row find it ready.
    const auto [found, neu] = m_reihen.try_emplace({ort.topf, beleg.kst, beleg.zeile});
    if (neu) found->second = Rechne(*wj, beleg.kst, beleg.zeile);
    return found->second[static_cast<std::size_t>(MonatIn(*wj, ort))];
}

// Only what the voucher has: a wrong quantity says nothing about an amount.
bool Wertvergleich::IsWieBelege(const Beleg& beleg, const Ort& ort) {
    const Werte eigene = Of(beleg), ueberschuss = Ueberschuss(beleg, ort);
    // A voucher of 100 without a quantity passes if the amounts agree, even where the month has 5
    // too many in quantity.
    for (const Art art : {Betrag, Menge})
        if (eigene[art] != 0 && !IsGleich(ueberschuss[art], 0)) return false;
    return true;
}

// What can't be read is known as a failed read when the check ends.
Wertvergleich::Reihe Wertvergleich::Rechne(TKostWJ& wj, std::uint32_t kst, std::uint32_t zeile) const {
    Reihe reihe{};
    PtBase& base = wj.GetRecord()->Base();
    KostZeileWert::Werte fix{}, variabel{}, menge{};
    Ref<KostWerteKSt> record;
    if (wj.GetWerteContent()->Werte().Records(base).Search(record.Out(), wj.TopfId(), kst).Ok())
        (void)record->GetExtValueRange(fix, variabel, menge, zeile, Wertindex::Art(Wertindex::Ist, 0));
    for (std::size_t monat = 0; monat < reihe.size(); ++monat)
        reihe[monat] = {fix[monat] + variabel[monat], menge[monat]};
    // Stored 500 with vouchers of 300 and 150 leaves a surplus of 50.
    const auto ziehAb = [&](const KostBeleg& beleg) {
        const std::int32_t monat = MonatIn(wj, {wj.TopfId(), beleg.m_Buchungsdatum});
        // A voucher dated outside this year has no month to be taken from.
        if (monat < 0) return;
        const Werte werte = Of(beleg.m_WerteArt, beleg.m_Betrag, beleg.m_Menge);
        for (const Art art : {Betrag, Menge}) reihe[static_cast<std::size_t>(monat)][art] -= werte[art];
    };
    (void)wj.GetWerteContent()
        ->GebuchteBelege(kst, zeile)
        .Scan(base, ziehAb, &KostBeleg::m_Buchungsdatum, &KostBeleg::m_WerteArt, &KostBeleg::m_Betrag,
              &KostBeleg::m_Menge);
    return reihe;
}

} // namespace zerna
