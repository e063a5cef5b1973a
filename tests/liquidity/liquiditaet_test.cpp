/*
 * Computes one preview of five months, March to July 2024, and compares it line by line with
 * figures worked out by hand. The test first sets up cost rows with their terms of payment, actual
 * values of February, opening balances, interest rates and three detail plans, and only then
 * calculates. It runs once for each calendar of fiscal years, and the expected figures are the
 * same for all of them, because payments depend on months and not on where a year begins.
 */
#include "planning/finanzplan.h"
#include "planning/investitionsplan.h"
#include "planning/projektplan.h"
#include "vorschau.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Whatever its fiscal years are.
struct Kalender {
    const char* name;
    std::vector<std::pair<PtDate, PtDate>> jahre;

    // GoogleTest finds this by argument-dependent lookup and prints the name of a failing calendar
    // instead of its bytes.
    friend void PrintTo(const Kalender& kalender, std::ostream* out) { *out << kalender.name; }
};
class Beispiel : public Vorschau, public testing::WithParamInterface<Kalender> {
protected:
    Beispiel()
        : Vorschau(GetParam().jahre) {}
};
// The preview lies within one year in the first calendar, crosses from June into the next year in
// the second, and starts with the first month of a new year in the third, where February's actual
// values belong to the short year before.
const Kalender kalender[] = {
    {"FromJanuary", {{{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 12, 31}}}},
    {"FromJuly",
     {{{2022, 7, 1}, {2023, 6, 30}}, {{2023, 7, 1}, {2024, 6, 30}}, {{2024, 7, 1}, {2025, 6, 30}}}},
    {"BehindAShortOne", {{{2023, 9, 1}, {2024, 2, 29}}, {{2024, 3, 1}, {2025, 2, 28}}}},
};
// GoogleTest accepts only letters, digits and underscores in these names, and each must be unique.
INSTANTIATE_TEST_SUITE_P(Kalender, Beispiel, testing::ValuesIn(kalender),
                         [](const auto& fall) { return std::string(fall.param.name); });

} // namespace

TEST_P(Beispiel, IsWhatAnAccountantComputesByHand) {
    // 40 percent are paid at once and the rest a month later; insurances in April for the whole year.
    Kostenart(4400, {.satz = 19, .sofort = 40, .monate = {60}, .erloes = true, .umkehr = true});
    Kostenart(5100, {.satz = 19, .sofort = 70, .monate = {30}});
    Kostenart(6010, {});
    // The shares are those of fixed calendar months here: the fourth is April, when twelve times
    // 100 are paid.
    Kostenart(6400, {.sofort = 0, .monate = {0, 0, 0, 100}, .feste = true});
    Setze(4400, {2023, 1}, {2025, 12}, -10'000);
    Setze(5100, {2023, 1}, {2025, 12}, 3000);
    Setze(5100, {2023, 1}, {2025, 12}, 1000, 2);
    Setze(6010, {2023, 1}, {2025, 12}, 3000);
    Setze(6400, {2023, 1}, {2025, 12}, 100);
    // The unpaid 60 percent of this do not show up in March, which has only 40 percent of 11,900 =
    // 4760; older receivables come in through key figure 3001. Its tax does count: 1520 less 570
    // on the purchases is the 950 paid in March.
    Setze(4400, {2024, 2}, {2024, 2}, -8000, 1, Wertindex::Ist);
    Setze(5100, {2024, 2}, {2024, 2}, 3000, 1, Wertindex::Ist);
    // Half of the receivables comes in each of the next months, payables are paid at once.
    Fibu(3000, 22);
    Fibu(3001, 5000);
    Fibu(3002, 1000);
    ASSERT_EQ(host.Project().StoreIstVerteilung(1, Anteile{50, 50}.data(), true, false, 0), 0);
    ASSERT_EQ(host.Project().StoreIstVerteilung(0, Anteile{100}.data(), false, false, 0), 0);
    ASSERT_EQ(host.Kreis().SetKontokorrentZins(12, 18, 0), 0);
    Kreditlimit(600);
    // A saw that is paid by a loan, and a customer who pays ahead.
    Aendere(Zeile(7000, TKostZeile::Kostenart), [](TKostArt& art) { art.SetLiquid(false); });
    Aendere(Zeile(7300, TKostZeile::Kostenart), [](TKostArt& art) { art.SetLiquid(false); });
    Aendere(Zeile(4500, TKostZeile::Kostenart), [](TKostArt& art) { art.SetLiquid(false); });
    Detailplan<TKostDetailInvestPlng, TKostDetailInvest>(
        Detailplanart::Investition, 7000, [](auto&, TKostDetailInvest& anlage) {
            anlage.SetAnlagegut({.anschaffung = {2024, 5}, .betrag = 10'000, .nutzdauer = 60});
            anlage.SetVorsteuer(19);
            anlage.SetAusgabe(true);
        });
    Detailplan<TKostDetailFinanzPlng, TKostDetailFinanz>(Detailplanart::Finanzierung, 7300,
                                                         [](auto&, TKostDetailFinanz& darlehen) {
                                                             darlehen.SetDarlehen({.art = Darlehen::Tilgung,
                                                                                   .betrag = 12'000,
                                                                                   .aufnahme = {2024, 4},
                                                                                   .ende = {2025, 4},
                                                                                   .zinssaetze = {{{}, 6}},
                                                                                   .raten = {{{}, 1000}}});
                                                         });
    Detailplan<TKostDetailProjektPlng, TKostDetailProjekt>(
        Detailplanart::Kundenprojekt, 4500, [](TKostDetailProjektPlng& plan, TKostDetailProjekt& projekt) {
            plan.SetInLiquiditaet(true);
            projekt.AddZahlungsvorgang({"Anzahlung", {2024, 6}, Zahlungsvorgang::Zahlung, 2000});
        });

    Liquiditaet vorschau(host.Kreis(), {.monate = 5});
    ASSERT_EQ(vorschau.Rechne(), 0);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_EQ(vorschau.Beginn(), TMonatJahr(2024, 3));
    // March: 4760 - 6332 + 2500 - 1000 - 950 = -1022, which turns the opening 22 into -1000.
    // Interest is 6 on the 600 within the limit and 6 on the other 400, so the balance is -1012
    // and 412 remain uncovered. April: -1012 + 4300 + 12,000 - 1000 = 14,288. The tax of a month
    // is paid in the next one: 1900 - 760 = 1140, and the saw of May, with 1900 of input tax,
    // makes that a refund of 760 in June.
    const struct {
        Art art;
        Monate monate;
        std::uint32_t nummer = 0;
    } zeilen[] = {
        {Art::Einnahme, {4760, 11'900, 11'900, 11'900, 11'900}},
        {Art::Anzahlungen, {0, 0, 0, 2000, 0}},
        {Art::Ausgabe, {3332, 4760, 4760, 4760, 4760}, 5100},
        {Art::Ausgabe, {0, 1200, 0, 0, 0}, 6400},
        {Art::SummeAusgaben, {6332, 8960, 7760, 7760, 7760}},
        {Art::Forderungen, {2500, 2500, 0, 0, 0}},
        {Art::Verbindlichkeiten, {-1000, 0, 0, 0, 0}},
        {Art::Umsatzsteuer, {-950, -1140, -1140, 760, -1140}}, // in June with that of the saw
        {Art::Ergebnis1, {-1022, 4300, 3000, 6900, 3000}},
        {Art::Investitionen, {0, 0, 11'900, 0, 0}},
        {Art::Darlehensaufnahme, {0, 12'000, 0, 0, 0}},
        {Art::Tilgung, {0, 1000, 1000, 1000, 1000}},
        {Art::GewaehrteDarlehen, {}},
        {Art::Zinsen, {12, 0, 0, 0, 0}}, // 1 percent on 600, and 1.5 on the rest,
        {Art::Saldo, {-1012, 14'288, 4388, 10'288, 12'288}},
        {Art::Finanzierungsluecke, {412, 0, 0, 0, 0}},
        {Art::Darlehenssaldo, {0, 11'000, 10'000, 9000, 8000}},
    };
    for (const auto& zeile : zeilen)
        EXPECT_THAT(Werte(vorschau, zeile.art, zeile.nummer), Reihe(zeile.monate))
            << static_cast<int>(zeile.art);
    PruefeQuellen(vorschau);
}
