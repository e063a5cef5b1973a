// Who pays when: rows by their payment terms, VAT, and what was open at the beginning.
#include "vorschau.h"

#include <random>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Calculates with the host as it is at that moment and hands the tests one line as plain numbers,
// so a test can change terms or dates and simply ask again.
class Zahlungen : public Vorschau {
protected:
    using Vorschau::Vorschau;

    // Checks on the way that the sources of every line add up, whichever line the test asks for. A
    // line that doesn't exist comes back empty.
    Monate Rechne(Art art, std::int32_t monate, std::uint32_t nummer = 0) {
        Liquiditaet vorschau(host.Kreis(), {.monate = monate});
        EXPECT_EQ(vorschau.Rechne(), 0);
        PruefeQuellen(vorschau);
        return Werte(vorschau, art, nummer);
    }
    // Sets whether the office grants the permanent extension and whether tax is declared by
    // quarter. The payment in advance belongs to February 2025.
    void Steuern(bool dauerfrist, bool quartal, double vorauszahlung = 0) {
        (void)host.Project().SetUStRechnung(dauerfrist, quartal, vorauszahlung, {2025, 2, 1});
    }
};

// The preview begins with a fiscal year of just six months, March to August 2024. Whole years from
// September follow, so the preview can run for 30 months, to August 2026.
class KurzesJahr : public Zahlungen {
protected:
    KurzesJahr()
        : Zahlungen({{{2023, 3, 1}, {2024, 2, 29}},
                     {{2024, 3, 1}, {2024, 8, 31}},
                     GanzesJahr({2024, 9, 1}),
                     GanzesJahr({2025, 9, 1})}) {}
};

} // namespace

TEST_F(Zahlungen, AreNotRounded) {
    // Half of 100.01 is 50.005, which must stay as it is in both months.
    Kostenart(5100, {.sofort = 50, .monate = {50}});
    Setze(5100, {2024, 3}, {2024, 3}, 100.01);
    EXPECT_THAT(Rechne(Art::Ausgabe, 3), Reihe(Monate{50.005, 50.005, 0}));
}

// Rows without reversal hold revenue above 0.
TEST_F(Zahlungen, OfRevenueAreReceiptsWhateverItsSign) {
    Kostenart(4400, {.satz = 10, .erloes = true, .umkehr = true});
    Kostenart(4401, {.satz = 10, .erloes = true});
    Setze(4400, {2024, 3}, {2024, 3}, -100);
    Setze(4401, {2024, 3}, {2024, 3}, 100);
    // Both rows mean revenue of 100 plus 10 of VAT: 4400 stores it below 0 because of the
    // reversal, 4401 above. Together 220 are received.
    EXPECT_THAT(Rechne(Art::SummeEinnahmen, 2), Reihe(Monate{220, 0}));
    // The VAT of both, 20, is paid a month later and therefore negative.
    EXPECT_THAT(Rechne(Art::Umsatzsteuer, 2), Reihe(Monate{0, -20}));
}

TEST_F(Zahlungen, OfTaxComeWhenTheOfficeWantsThem) {
    Kostenart(5100, {.satz = 10});
    // January and February lie before the preview and are entered as actual values. Their VAT of
    // 10 and 20 may still be due within it.
    for (const auto& [monat, betrag] : {std::pair(1, 100), std::pair(2, 200)})
        Setze(5100, {2024, monat}, {2024, monat}, betrag, 1, Wertindex::Ist);
    for (std::int32_t monat = 3; monat <= 8; ++monat) Setze(5100, {2024, monat}, {2024, monat}, monat * 100);
    // The VAT on costs is 10, 20, 30 and so on up to 80 from January to August, and it comes back,
    // hence the positive sums. By month, February's 20 arrive in March; the extension delays that,
    // so March has January's 10. By quarter, 10 + 20 + 30 arrive in April and 40 + 50 + 60 in
    // July, or with the extension in May and August.
    const struct {
        bool dauerfrist, quartal;
        Monate steuer;
    } faelle[] = {
        {false, false, {20, 30, 40, 50, 60, 70}},
        {true, false, {10, 20, 30, 40, 50, 60}},
        {false, true, {0, 60, 0, 0, 150, 0}},
        {true, true, {0, 0, 60, 0, 0, 150}},
    };
    for (const auto& fall : faelle) {
        Steuern(fall.dauerfrist, fall.quartal);
        EXPECT_THAT(Rechne(Art::Umsatzsteuer, 6), Reihe(fall.steuer)) << fall.dauerfrist << fall.quartal;
    }
}

TEST_F(Zahlungen, AheadForThePermanentExtensionAreDueInTheNextFebruary) {
    Steuern(true, false, 1500);
    const Monate steuer = Rechne(Art::Umsatzsteuer, 22);
    ASSERT_EQ(steuer.size(), 22u);
    // Index 11 from March 2024 is February 2025.
    EXPECT_EQ(steuer[11], -1500);
    EXPECT_EQ(std::ranges::count(steuer, 0), 21);
    // It is the same February when the review begins with the year.
    Liquiditaet rueckschau(host.Kreis(), {.monate = 24, .abJahresbeginn = true});
    ASSERT_EQ(rueckschau.Rechne(), 0);
    // February 2024 is now part of the preview but must not get the payment as well.
    EXPECT_EQ(rueckschau.Wert(Art::Umsatzsteuer, {2024, 2}), 0);
    EXPECT_EQ(rueckschau.Wert(Art::Umsatzsteuer, {2025, 2}), -1500);
}

// It is neither lost at the turn of the year nor due again a year later.
TEST_F(Zahlungen, AheadForThePermanentExtensionStayWhereTheyAreWhenTimeGoesOn) {
    Steuern(true, false, 1500);
    const struct {
        PtDate prognose;
        double faellig;
    } faelle[] = {
        {{2024, 11, 30}, -1500}, {{2024, 12, 31}, -1500}, {{2025, 1, 31}, -1500}, {{2025, 2, 28}, 0}};
    for (const auto& [prognose, faellig] : faelle) {
        ASSERT_EQ(host.Project().SetPrognoseDatum(2, prognose), 0);
        const Monate steuer = Rechne(Art::Umsatzsteuer, 10);
        // Comparing the sum finds a payment that is missing as well as one that comes twice, which
        // would make -3000.
        EXPECT_EQ(std::accumulate(steuer.begin(), steuer.end(), 0.0), faellig) << prognose.m_bMonat;
    }
}

// The rate changes in May.
TEST_F(Zahlungen, HaveTheTaxRateOfTheirMonth) {
    // Both cost types are planned in March and paid in May: 5100 two months later, 5200 because
    // May is its fixed month.
    for (const auto& [nummer, feste] : {std::pair(5100, false), std::pair(5200, true)})
        Aendere(Kostenart(nummer, {.sofort = 0,
                                   .monate = {0, feste ? 0.0 : 100.0, 0, 0, feste ? 100.0 : 0.0},
                                   .feste = feste}),
                [](TKostArt& art) {
                    // The first entry has no real date and so holds from the start; its 10 percent
                    // end with April.
                    art.SetSteuersaetze({{PtDate(0), 10}, {PtDate(2024, 5, 1), 20}});
                });
    Setze(5100, {2024, 3}, {2024, 3}, 100);
    Setze(5200, {2024, 3}, {2024, 3}, 100);
    // Terms counted from the planned month use the rate of that month, 10 percent in March.
    EXPECT_THAT(Rechne(Art::Ausgabe, 4, 5100), Reihe(Monate{0, 0, 110, 0}));
    // With fixed months the rate is that of the month of payment, 20 percent in May.
    EXPECT_THAT(Rechne(Art::Ausgabe, 4, 5200), Reihe(Monate{0, 0, 120, 0}));
    // The tax follows the same rule: March's 10 come back in April and May's 20 in June.
    EXPECT_THAT(Rechne(Art::Umsatzsteuer, 4), Reihe(Monate{0, 10, 0, 20}));
}

TEST_F(KurzesJahr, PaysInFixedMonthsAllThatItHas) {
    // The fixed months are January and April, with equal shares. The short year has just April,
    // which then has to take both.
    Kostenart(6400, {.sofort = 10, .monate = {45, 0, 0, 45}, .feste = true});
    // The one fixed month is November, which the year from March to August doesn't contain.
    Kostenart(6500, {.sofort = 0, .monate = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 100}, .feste = true});
    Setze(6400, {2024, 3}, {2025, 8}, 100);
    Setze(6500, {2024, 3}, {2024, 8}, 100);
    const Monate monate = Rechne(Art::Ausgabe, 18, 6400);
    // Each month pays 10 at once. The other 90 of all six months, 540, come in April, which makes
    // 550.
    EXPECT_THAT(Monate(monate.begin(), monate.begin() + 6), Reihe(Monate{10, 550, 10, 10, 10, 10}));
    // Index 10 is January 2025. The year from September leaves 12 times 90, or 1080, to be split
    // between January and April: 540 plus the 10 paid at once.
    EXPECT_NEAR(monate[10], 550, 1e-9);
    // None of its months is one to pay in.
    EXPECT_THAT(Rechne(Art::Ausgabe, 7, 6500), Reihe(Monate{100, 100, 100, 100, 100, 100, 0}));
}

// Whatever is planned and however it is paid: it is paid once, and so is its VAT.
TEST_F(KurzesJahr, LosesNoMoney) {
    // The fixed seed repeats the same plans in each run with the same library, so a failure can be
    // looked into.
    std::mt19937 zufall(4711);
    const auto wuerfle = [&](std::int32_t bis) {
        return std::uniform_int_distribution<std::int32_t>(0, bis)(zufall);
    };
    constexpr std::int32_t zeilen = 40;
    double netto = 0, steuer = 0;
    std::map<std::uint32_t, double> brutto;
    for (std::int32_t nummer = 5000; nummer < 5000 + zeilen; ++nummer) {
        Zahlung zahlung{.satz = wuerfle(2) * 7.0, .feste = wuerfle(2) == 0, .erloes = wuerfle(1) == 0};
        // The reversal is tried with revenue only.
        zahlung.umkehr = zahlung.erloes && wuerfle(1) == 0;
        // Up to five times, part of what is paid at once moves to a month. No more is taken than
        // is left, so the shares stay at 100 percent in total and none is negative.
        for (std::int32_t i = wuerfle(5); i > 0; --i) {
            const double anteil = wuerfle(static_cast<std::int32_t>(zahlung.sofort));
            zahlung.sofort -= anteil;
            zahlung.monate[static_cast<std::size_t>(wuerfle(11))] += anteil;
        }
        Kostenart(nummer, zahlung);
        for (TMonatJahr monat(2024, 3); monat <= TMonatJahr(2025, 8); monat += 1) {
            if (wuerfle(2)) continue;
            const double betrag = wuerfle(100'000) / 100.0;
            // The sign is turned for rows with reversal, while the expected sums below keep the
            // amount as it was meant.
            Setze(static_cast<std::uint32_t>(nummer), monat, monat, zahlung.umkehr ? -betrag : betrag,
                  1 + static_cast<std::uint32_t>(wuerfle(1)));
            // Expected payments include VAT: 100 at 7 percent add 107.
            brutto[static_cast<std::uint32_t>(nummer)] += betrag * (1 + zahlung.satz / 100);
            // The balance is expected without VAT, since what customers pay goes to the office and
            // what suppliers are paid comes back.
            netto += zahlung.erloes ? betrag : -betrag;
            steuer += (zahlung.erloes ? -betrag : betrag) * zahlung.satz / 100;
        }
    }
    for (const auto& [dauerfrist, quartal] :
         {std::pair(false, false), {true, false}, {false, true}, {true, true}}) {
        Steuern(dauerfrist, quartal);
        // Plans end in August 2025 and payments come at most twelve months later, so 30 months up
        // to August 2026 hold every one of them, whatever the tax rhythm.
        Liquiditaet vorschau(host.Kreis(), {.monate = 30});
        ASSERT_EQ(vorschau.Rechne(), 0);
        PruefeQuellen(vorschau);
        for (const Liquiditaetszeile& zeile : vorschau.Zeilen()) {
            const double summe = std::accumulate(zeile.monate.begin(), zeile.monate.end(), 0.0);
            // Lines that belong to no planned row, such as VAT and balance, are not found here.
            if (const auto geplant = brutto.find(zeile.nummer); geplant != brutto.end()) {
                EXPECT_NEAR(summe, geplant->second, 1e-6) << zeile.nummer;
            }
            if (zeile.art == Art::Umsatzsteuer) {
                EXPECT_NEAR(summe, steuer, 1e-6);
            }
        }
        // The fixture's opening figures are 0, so the last balance is what was earned less what
        // was spent.
        EXPECT_NEAR(vorschau.Wert(Art::Saldo, {2026, 8}), netto, 1e-5);
    }
}

// --- what was open

TEST_F(Zahlungen, OfOpenBalancesFollowTheStoredDistribution) {
    Fibu(3001, 1000);
    Fibu(3002, 500);
    Fibu(3005, 300);
    // Without a stored distribution the line exists but stays at 0, and each of the three balances
    // is reported in a warning.
    EXPECT_THAT(Rechne(Art::Forderungen, 3), Reihe(Monate(3)));
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                testing::Each(testing::Property(&PtString::Utf8, HasSubstr("keine Zahlungsverteilung"))));
    EXPECT_EQ(host.log.Texts(Severity::Warning).size(), 3u);

    // With `ueberlagert` the balance is taken to come from several months of invoices, each partly
    // paid. For 50 and 50, the first month gets 50 of the newest and the last 50 of those before,
    // the second gets 50: 100 to 50, in whole percent 67 and 33. For 40, 30, 20 and 10, what is
    // still open is 100, 60, 30 and 10, or 50, 30, 15 and 5 percent.
    const struct {
        Anteile anteile;
        bool ueberlagert;
        Monate forderungen, verbindlichkeiten;
    } faelle[] = {
        {{40, 30, 20}, false, {400, 300, 200, 0}, {-200, -150, -100, 0}}, // 10 percent are never paid
        {{50, 50}, true, {670, 330, 0, 0}, {-335, -165, 0, 0}},
        {{25, 25, 25, 25}, true, {400, 300, 200, 100}, {-200, -150, -100, -50}},
        {{40, 30, 20, 10}, true, {500, 300, 150, 50}, {-250, -150, -75, -25}},
    };
    for (const auto& fall : faelle) {
        // Receivables have distribution 1, payables 0. Both get the same shares so that one table
        // serves for both.
        for (const std::int32_t art : {0, 1})
            (void)host.Project().StoreIstVerteilung(art, fall.anteile.data(), art == 1, fall.ueberlagert, 0);
        EXPECT_THAT(Rechne(Art::Forderungen, 4), Reihe(fall.forderungen));
        EXPECT_THAT(Rechne(Art::Verbindlichkeiten, 4), Reihe(fall.verbindlichkeiten));
    }
    // Other balances have distribution 2. Its second share is the second month of the preview, so
    // the 300 come in April.
    ASSERT_EQ(host.Project().StoreIstVerteilung(2, Anteile{0, 100}.data(), true, false, 0), 0);
    EXPECT_THAT(Rechne(Art::AndereBestaende, 3, 400'003'005), Reihe(Monate{0, 300, 0}));
    Liquiditaet vorschau(host.Kreis(), {.monate = 3});
    ASSERT_EQ(vorschau.Rechne(), 0);
    EXPECT_EQ(vorschau.Quellen(*vorschau.Find(Art::AndereBestaende), {2024, 4}).at(0).name, "Kennzahl 3005");
}

TEST_F(Zahlungen, OfReceivablesFollowTheSeason) {
    (void)host.Project().SetUseSaisonKurve(true);
    Fibu(3001, 1000);
    // Nothing is paid in the first month, half in the second and half in the third. A balance then
    // holds invoices of three months.
    ASSERT_EQ(host.Project().StoreIstVerteilung(1, Anteile{0, 50, 50}.data(), true, true, 0), 0);
    Kostenart(4400, {.erloes = true, .umkehr = true});
    const auto verkaufe = [&](double januar, double februar) {
        Setze(4400, {2024, 1}, {2024, 1}, -januar, 1, Wertindex::Ist);
        Setze(4400, {2024, 2}, {2024, 2}, -februar, 1, Wertindex::Ist);
    };
    // March gets half of January's 300, which is 150. April gets the other 150 and half of
    // February's 100, and May the last 50: 150, 200 and 50 of 400.
    verkaufe(300, 100);
    // 37.5, 50 and 12.5 percent: receipts are rather late.
    EXPECT_THAT(Rechne(Art::Forderungen, 3), Reihe(Monate{370, 500, 130}));
    // A month with negative sales counts as 0, leaving just January's two halves.
    verkaufe(300, -100); // a credit note
    EXPECT_THAT(Rechne(Art::Forderungen, 3), Reihe(Monate{500, 500, 0}));
    // Without sales there is nothing to weigh by, so the months count equally: 100, 100 and 50 of
    // 250.
    verkaufe(0, 0);
    EXPECT_THAT(Rechne(Art::Forderungen, 3), Reihe(Monate{400, 400, 200}));
    EXPECT_THAT(host.log.Texts(), IsEmpty());

    // In the first fiscal year there is none before. What is paid within a month doesn't need it.
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2023, 2, 28}), 0);
    for (const std::int32_t kennzahl : {3000, 3001, 3002}) Fibu(kennzahl, 1000, {2023, 2});
    // The three shares reach back to December 2022, before the first fiscal year. The months count
    // equally again, and this time the log says so.
    EXPECT_THAT(Rechne(Art::Forderungen, 3), Reihe(Monate{400, 400, 200}));
    EXPECT_THAT(host.log.Texts(), ElementsAre(testing::Property(&PtString::Utf8, HasSubstr("Saisonkurve"))));
    ASSERT_EQ(host.Project().StoreIstVerteilung(1, Anteile{100}.data(), true, true, 0), 0);
    EXPECT_THAT(Rechne(Art::Forderungen, 3), Reihe(Monate{1000, 0, 0}));
    // Still the one message from before: the new distribution has a single share and needs no
    // earlier month.
    EXPECT_EQ(host.log.Texts().size(), 1u);
}
