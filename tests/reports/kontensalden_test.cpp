// The accounts behind the rows of the cost-centre list.
#include "reports/kostenstellenliste.h"
#include "salden.h"

#include <random>

using testing::ElementsAre;

// Lists rows together with the accounts they consist of. An account line has no row number and
// comes before the row it belongs to.
class Kontenliste : public Salden {
protected:
    // Returns the list before Init, so that a test can still change its settings. The report month
    // is February 2025, in a fiscal year that begins in July 2024.
    Ref<TKoLiReportDescr> Liste(const char* stellen, const std::vector<sSpalte>& spalten) {
        const auto auswertung = Auswertung("1000-4100", stellen, Spalten(spalten));
        auto liste = MakeRef<TKoLiReportDescr>(host.Kreis(), auswertung.Get(), PtDate(2025, 2, 28), 0);
        liste->SetWithAccounts(true);
        return liste;
    }
};

TEST_F(Kontenliste, StandBeforeTheirRowAndAddUpToIt) {
    constexpr PtDate vorjahr{2024, 2, 1}, juli{2024, 7, 1}, dezember{2024, 12, 1}, februar{2025, 2, 1};
    // A year before the report month. It shows in the last column as 700 and must stay out of the
    // year to date.
    Buche({vorjahr, 10, 1000, -700, Fibu, "8400"});
    Buche({juli, 10, 1000, -900, Fibu, "8400"});
    Buche({februar, 10, 1000, -1500, Fibu, "8400"});
    Buche({februar, 10, 1000, -300, Fibu, "8400"});
    // Has no account, so it gets the line "Kostbuchungen". Income is posted as negative and shown
    // as positive: 1500 + 300 make 1800, this one counts as -100, and the row comes to 1700.
    Buche({februar, 10, 1000, 100}); // by hand
    Buche({dezember, 10, 4000, 2000, Lohn, "200"});
    Buche({februar, 10, 4000, 3000, Lohn, "200"});
    Buche({februar, 20, 4000, 1000, Lohn, "200"});
    Buche({februar, 20, 4000, 500, Lohn, "310"});
    Buche({februar, 20, 4100, 800, Fibu, "4210"});
    // This account and the next share the line "Zusammenfassung" with 90 + 10 = 100, so the row
    // still adds up to 900.
    Buche({februar, 20, 4100, 90, Fibu, "123456789"});
    Buche({februar, 20, 4100, 10, Fibu, "987654321"});
    // The first column shows the fixed part, 40 percent for row 4000: 3000 gives 1200. The second
    // shows the year to date in thousands with one decimal: July's 900 and February's 1700 are
    // 2600, or 2,6.
    sSpalte fix = Spalte(ArtWert, Wertart::Ist), tausend = Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr);
    fix.op[0].betrag = BetragFix;
    tausend.potenz = 3;
    tausend.nachkomma = 1;
    // The second column is planned values, which have no accounts. Account lines leave it blank
    // while their row shows 0.
    const auto liste = Liste("10,20,90", {Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan),
                                          tausend, fix, Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12)});
    EXPECT_THAT(Zeilen(*liste),
                ElementsAre("10;Werkstatt; ;8400 Erlöse 19 %;1800;;2,7;;700",      //
                            "10;Werkstatt; ;Kostbuchungen;-100;;-0,1;;",           //
                            "10;Werkstatt;1000;Umsatz;1700;0;2,6;0;700",           //
                            "10;Werkstatt; ;200 Lohnart;3000;;5,0;1200;",          //
                            "10;Werkstatt;4000;Löhne;3000;0;5,0;1200;0",           //
                            "10;Werkstatt;4100;Miete;0;0;0,0;0;0",                 //
                            "20;Laden;1000;Umsatz;0;0;0,0;0;0",                    //
                            "20;Laden; ;200 Lohnart;1000;;1,0;400;",               //
                            "20;Laden; ;310 Lohnart;500;;0,5;200;",                //
                            "20;Laden;4000;Löhne;1500;0;1,5;600;0",                //
                            "20;Laden; ;4210 Miete und Nebenkosten.;800;;0,8;;",   //
                            "20;Laden; ;Zusammenfassung;100;;0,1;;",               //
                            "20;Laden;4100;Miete;900;0;0,9;0;0",                   //
                            "90;Betrieb; ;8400 Erlöse 19 %;1800;;2,7;;700",        //
                            "90;Betrieb; ;Kostbuchungen;-100;;-0,1;;",             //
                            "90;Betrieb;1000;Umsatz;1700;0;2,6;0;700",             //
                            "90;Betrieb; ;200 Lohnart;4000;;6,0;1600;",            //
                            "90;Betrieb; ;310 Lohnart;500;;0,5;200;",              //
                            "90;Betrieb;4000;Löhne;4500;0;6,5;1800;0",             //
                            "90;Betrieb; ;4210 Miete und Nebenkosten.;800;;0,8;;", //
                            "90;Betrieb; ;Zusammenfassung;100;;0,1;;",             //
                            "90;Betrieb;4100;Miete;900;0;0,9;0;0"));
    ASSERT_EQ(host.Project().SetKommune(true), 0); // names stay whole there
    EXPECT_THAT(Zeilen(*liste),
                testing::Contains("20;Laden; ;4210 Miete und Nebenkosten Gebäude;800;;0,8;;"));
    // Sorted rows would leave their accounts behind.
    EXPECT_EQ(liste->SortPerCol(0, 1), -2);
    const auto& reihe = liste->Zeilen()[3];
    EXPECT_EQ(reihe->nummer, 1000);
    EXPECT_TRUE(reihe->IsBold());
}

// Posts 300 random amounts and checks that in every column the account lines add up to their row,
// whatever the period, the part of the amount, the scale or the currency.
TEST_F(Kontenliste, AddUpWhateverTheColumnShows) {
    std::mt19937 zufall(4711); // NOLINT: the same each time
    // Yields 0 to grenze - 1. The remainder is taken directly because the standard fixes the
    // engine's numbers but not those of its distributions.
    const auto bis = [&](std::uint32_t grenze) { return static_cast<std::int32_t>(zufall() % grenze); };
    // A limit can't be applied to each account alone. Two accounts of 200 in a month have 250
    // fixed together, not 400, so the row's fixed part has to be divided among them.
    Aendere(Art(4100), [](TKostArt& art) { // fixed up to a limit
        art.SetFixPercent(false);
        art.SetFix(250);
    });
    Ref<TKostStelle> laden;
    ASSERT_EQ(host.Kreis().GetStelle(laden.Out(), 20), 0);
    // Gives one of the two cost centres a carry-forward, so that columns reaching back are tested
    // with and without it.
    Aendere(laden, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
    constexpr std::array<const char*, 4> konten{"", "200", "4210", "123456789"};
    constexpr std::array herkunft{std::int32_t{Kostenrechnung}, std::int32_t{Lohn}, std::int32_t{Fibu}};
    for (int i = 0; i < 300; ++i) {
        const std::uint32_t zeile = std::array{1000u, 4000u, 4100u}[static_cast<std::size_t>(bis(3))];
        // Drawn beforehand because it decides two fields: source 0 has no account, and the other
        // two take one of the last three.
        const auto quelle = static_cast<std::size_t>(bis(3));
        // Spreads the postings over July 2023 to June 2025, so some lie after the report month.
        // Amounts run from 0.01 to 999.99, and about one in four is negative.
        Buche({TMonatJahr::Verschoben({2023, 7, 1}, bis(24)), bis(2) ? 10u : 20u, zeile,
               (bis(4) ? 1 : -1) * (1 + bis(99'999)) / 100.0, herkunft[quelle],
               quelle ? konten[static_cast<std::size_t>(1 + bis(3))] : "",
               zeile == 4100 ? std::int32_t{Belegwert::Gesamt} : 1 + bis(4)});
    }
    // Has to follow the last posting, or the carry-forward would lack some of them.
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);

    std::vector<sSpalte> spalten;
    for (const std::uint16_t zeitraum : {ZeitMonat, ZeitLaufendesJahr, ZeitJahr, ZeitGesamt, ZeitQuartal}) {
        for (const std::uint16_t betrag : {BetragGesamt, BetragFix, BetragVariabel, BetragMenge}) {
            for (const std::int16_t offset : {0, -1, -8}) {
                // The reference holds until the next emplace_back, which may move the elements. It
                // is used in this round alone.
                sSpalte& spalte = spalten.emplace_back(Spalte(ArtWert, Wertart::Ist, zeitraum, offset));
                spalte.op[0].betrag = betrag;
                spalte.potenz = offset ? 3 : 0;
                // Six decimals, since amounts in thousands would otherwise be rounded by more than
                // the tolerance below allows.
                spalte.nachkomma = 6;
            }
        }
    }
    const auto liste = Liste("10,20,90", spalten);
    for (const double kurs : {1.0, 1.0837}) {
        liste->SetWaehrung(Key(2), kurs);
        // Builds the rows anew for each exchange rate.
        ASSERT_EQ(liste->Init(), 0);
        const double rundung = kurs == 1 ? 1e-5 : 0.5; // of each month and account, to the cent
        // One running sum per column. Accounts come first, so a sum is complete when its row is
        // reached.
        std::vector<double> summen(spalten.size());
        int salden = 0;
        for (const auto& zeile : liste->Zeilen()) {
            for (std::size_t i = 0; i < summen.size(); ++i) {
                const auto& zelle = zeile->Zellen()[i];
                if (zeile->IsReihe()) {
                    EXPECT_NEAR(summen[i], zelle.wert, rundung) << zeile->nummer << " in column " << i;
                    // The next row begins with its own accounts. A row without accounts is
                    // compared with 0.
                    summen[i] = 0;
                } else if (zelle.HasWert()) {
                    summen[i] += zelle.wert;
                    ++salden;
                }
            }
        }
        // Without enough account cells, the comparisons above would pass on zeros and prove
        // nothing.
        EXPECT_GT(salden, 500);
    }
}

// A total of 0 is no empty line when there are accounts before it.
TEST_F(Kontenliste, KeepTheRowThatTheyCancelOutIn) {
    Buche({{2025, 2, 1}, 10, 4000, 500, Lohn, "200"});
    Buche({{2025, 2, 1}, 10, 4000, -500, Lohn, "310"});
    Buche({{2025, 2, 1}, 10, 4100, 800, Fibu, "4210"});
    const auto liste = Liste("10", {Spalte(ArtWert, Wertart::Ist)});
    // Row 1000 has no postings and disappears. Row 4000 has 500 - 500 = 0 as well but must stay,
    // or its two accounts would stand before row 4100.
    liste->SetNoEmptyLines(true);
    EXPECT_THAT(Zeilen(*liste),
                ElementsAre("10;Werkstatt; ;200 Lohnart;500", "10;Werkstatt; ;310 Lohnart;-500",
                            "10;Werkstatt;4000;Löhne;0", "10;Werkstatt; ;4210 Miete und Nebenkosten.;800",
                            "10;Werkstatt;4100;Miete;800"));
}

// A year that goes on as planned is more than was posted.
TEST_F(Kontenliste, AreThoseOfActualValuesOnly) {
    // Actual values count up to June 2024 and the plan after that. Last year's column is therefore
    // the posted 30 and has an account line; this year's is the plan of 12 times 10 = 120, without
    // February's 40.
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 6, 30}), 0);
    Buche({{2024, 6, 1}, 10, 4100, 30, Fibu, "4210"});
    Buche({{2025, 2, 1}, 10, 4100, 40, Fibu, "4210"});
    Setze(10, 4100, Monate(12, 10), Wertindex::Plan);
    // The mean is 40 over the eight months from July to February, which is 5, and the difference
    // is 40 - 120 = -80. Neither is a sum of postings, so the account line leaves them blank.
    const auto liste =
        Liste("10", {Spalte(ArtWert, Wertart::Fortschreibung, ZeitJahr, -12),
                     Spalte(ArtWert, Wertart::Fortschreibung, ZeitJahr),
                     Spalte(ArtWert, Wertart::Plan, ZeitJahr), Spalte(ArtWert, Wertart::Ist, ZeitMittelwert),
                     Spalte(ArtSubtraktion, Wertart::Ist, ZeitJahr)});
    EXPECT_THAT(Zeilen(*liste), testing::IsSupersetOf({"10;Werkstatt; ;4210 Miete und Nebenkosten.;30;;;;",
                                                       "10;Werkstatt;4100;Miete;30;120;120;5;-80"}));
}

TEST_F(KompakteSalden, ComeFromTheFinancialAccounting) {
    // The months run from July, so 1200 belongs to December and 375 to June.
    EXPECT_THAT(Frage(4000, 1).monate, ElementsAre(0, 0, 0, 0, 0, 1200, 0, 0, 0, 0, 0, 375));
    Stelle(2);
    Stelle(90, {1, 2});
    EXPECT_EQ(Frage(4000, 90), Frage(4000, 1)) << "once, however many cost centres the area has";

    SetFix(false, 300);
    // Asks for the values anew at each call, so a changed rule for the fixed part has to show. A
    // limit of 300 cuts both 1200 and 375 to 300; 10 percent gives 120 and 37.5.
    const auto fix = [&] {
        Ref<TKostErgebnis> ergebnis;
        EXPECT_EQ(Werte().GetErgebnisWerte(ergebnis.Out(), 4000, 1, {}), 0);
        return Betraege(ergebnis, {TKostElementWerte::ZeileFix});
    };
    EXPECT_THAT(fix(), ElementsAre(0, 0, 0, 0, 0, 300, 0, 0, 0, 0, 0, 300));
    SetFix(true, 10);
    EXPECT_THAT(fix(), ElementsAre(0, 0, 0, 0, 0, 120, 0, 0, 0, 0, 0, 37.5));

    // With 10 percent fixed, 90 percent of the year to date remain: 1200 + 375 = 1575 gives
    // 1417.50. Account 4100 has 1325 of it and shows 1192.50, account 4190 has 250 and shows 225.
    sSpalte variabel = Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr);
    variabel.op[0].betrag = BetragVariabel;
    const auto auswertung = Auswertung(
        "1000-9000", "1",
        Spalten({Spalte(ArtWert, Wertart::Ist), variabel, Spalte(ArtWert, Wertart::Ist, ZeitMonat, -6),
                 Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12)}));
    const auto liste = MakeRef<TKoLiReportDescr>(host.Kreis(), auswertung.Get(), PtDate(2025, 6, 30), 0);
    liste->SetWithAccounts(true);
    ASSERT_EQ(liste->Init(), 0);
    std::vector<PtString> text = Text(*liste);
    // Takes off the four lines above the first row, which are not the subject here.
    text.erase(text.begin(), text.begin() + 4);
    EXPECT_THAT(text, ElementsAre("1;Firma; ;8400 Erlöse;;5000;5000;",      //
                                  "1;Firma;1000;Umsatz;0;5000;5000;0",      //
                                  "1;Firma; ;4100 Löhne;325;1193;1000;70",  // 1192,50
                                  "1;Firma; ;4190 Aushilfen;50;225;200;",   //
                                  "1;Firma;4000;Personal;375;1418;1200;70", // 1417,50
                                  "1;Firma;9000; ;375;-3583;-3800;70"));
    PtDate letzter(0);
    EXPECT_EQ(host.Kreis().GetLetztenIstmonat(letzter), 0);
    EXPECT_EQ(letzter.Monat(), PtDate(2025, 6, 0));

    // Assigning account 4200 to the row as well adds 7 to June, and the next question already
    // returns 382.
    Zuordnen(4000, 4200, 4200); // seen at once
    EXPECT_EQ(Frage(4000, 1).monate.back(), 382);
}

// Quantities are the cost accounting's own.
TEST_F(KompakteSalden, ReplaceAmountsFromBeforeEvenWithoutAnyAccount) {
    // Amounts can be entered for the cost types while the mode is off. The 77 in July must then
    // give way once it is on: 4000 shows its accounts, and 4300, which has none, shows 0 instead
    // of the old amount.
    ASSERT_EQ(host.Project().SetCompactModus(false), 0);
    Zeile(4300, TKostZeile::Kostenart);
    Benenne(Zeile(5000, TKostZeile::Statistik), "Mitarbeiter");
    for (const std::uint32_t zeile : {4000u, 4300u, 5000u}) Setze(1, zeile, {77}, Wertindex::Ist, 2024);
    EXPECT_EQ(Frage(4300, 1).monate.front(), 77);
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);
    EXPECT_THAT(Frage(4000, 1).monate, ElementsAre(0, 0, 0, 0, 0, 1200, 0, 0, 0, 0, 0, 375));
    EXPECT_THAT(Frage(4300, 1).monate, testing::Each(0));
    // The statistics row keeps its 77, since no account could replace it.
    EXPECT_EQ(Frage(5000, 1).monate.front(), 77);
}

TEST_F(KompakteSalden, BecomeThePlanThatTheyAreCopiedTo) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 2), 0);
    // Copies the first six months of actual values, so December's 1200 arrives in plan 2 and
    // June's 375 does not.
    const PlanKopie kopie{.von = 0, .nach = 2, .istMonate = 6};
    ASSERT_EQ(host.Kreis().CopySimulation(kopie, false), 0);
    EXPECT_THAT(Frage(4000, 1, Wertart::Plan, PeriodeWert::Monat, 2).monate,
                ElementsAre(0, 0, 0, 0, 0, 1200));
    // The plan asked for by default must stay empty, as the copy went to number 2. The actual
    // values below are unchanged too.
    EXPECT_THAT(Frage(4000, 1, Wertart::Plan).monate, testing::IsEmpty());
    EXPECT_THAT(Frage(4000, 1).monate, ElementsAre(0, 0, 0, 0, 0, 1200, 0, 0, 0, 0, 0, 375));
}
