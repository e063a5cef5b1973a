/*
 * Turns a cost type into a plan of its payments and of the base for its VAT. Of reads the payment
 * terms and tax rates; the amounts in werte and jahresplan are for the caller to fill before the
 * other two methods are used. Both of these walk the shares that Zahlungsweise::JeAnteil names.
 */
#include "zeilenplan.h"

inline namespace zerna {
namespace liquidity {

Zeilenplan Zeilenplan::Of(const TKostArt& art, std::int32_t alternative, const Zeitraum& zeitraum,
                          TMonatJahr beginn) {
    Zeilenplan plan;
    plan.nummer = art.GetNummer();
    plan.erloes = art.IsErloes();
    plan.vorzeichen = plan.erloes && art.GetVorzUmkehr() ? -1 : 1;
    std::int32_t feste = 0;
    (void)art.GetLiquidKey(plan.weise.sofort, plan.weise.spaeter.data(), feste, alternative, 0);
    plan.weise.festeMonate = feste != 0;
    plan.beginn = beginn;
    plan.werte = plan.steuersaetze = Monatsreihe(zeitraum);
    zeitraum.JeMonat([&](TMonatJahr monat) {
        double satz = 0;
        (void)art.GetSteuerPer(satz, monat.Datum()); // also tells a rate where it answers Failed
        plan.steuersaetze.Addiere(monat, satz);
    });
    return plan;
}

void Zeilenplan::NenneZahlungen(TMonatJahr monat, const Zeitraum& jahr,
                                const std::function<void(const Liquiditaetsquelle&)>& nimm) const {
    weise.JeAnteil(monat, jahr, [&](TMonatJahr von, double prozent) {
        // Without fixed months the shares reach back before the preview, and those amounts are
        // left out here. Fixed months take the whole fiscal year, earlier months included.
        if (!weise.festeMonate && von < beginn) return;
        const double betrag = (weise.festeMonate ? jahresplan : werte)[von];
        if (betrag == 0) return;
        const double satz = steuersaetze[weise.festeMonate ? monat : von];
        // The payment is gross: 50 percent of 1000 at a rate of 19 are 1000 * 50 / 100 * 1.19 =
        // 595.
        nimm({.art = Liquiditaetsquelle::Planmonat,
              .monat = von,
              .zeile = nummer,
              .betrag = betrag,
              .prozent = prozent,
              .steuersatz = satz,
              .zahlung = betrag * prozent / 100 * (1 + satz / 100)});
    });
}

double Zeilenplan::Steuerbasis(TMonatJahr monat, const Zeitraum& jahr) const {
    double netto = 0;
    // From the beginning of the preview, fixed months owe VAT on the net part they pay; otherwise
    // the month's own net value counts.
    if (weise.festeMonate && monat >= beginn)
        weise.JeAnteil(monat, jahr,
                       [&](TMonatJahr von, double prozent) { netto += jahresplan[von] * prozent / 100; });
    else
        netto = werte[monat];
    return erloes ? -netto : netto;
}

} // namespace liquidity
} // namespace zerna
