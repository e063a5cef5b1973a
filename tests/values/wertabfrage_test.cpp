/*
 * Checks what the values engine answers for a row and a cost centre: the code it returns together
 * with the monthly figures. The tests make rows, cost centres, areas and key figures, write
 * amounts with Setze and then ask with Frage, often before and after a change, so that an answer
 * kept from earlier would show. Expected lists leave out trailing zeros, so {5} stands for 5 in
 * January and nothing after it. The cases lead from plain sums over views, formulas and their
 * failures to other units, percentage plans, currencies and the last month with actual amounts.
 */
#include "jahr.h"

#include "fwcore/waehrung.h"
#include "utilbox/strmfmt.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Abfrage = Jahr;

// Code of an answer without values, be the row or the cost centre unknown or just without amounts
// of that kind. Key figures differ: they answer 0 with an empty list when the rows beneath them
// have nothing.
constexpr std::int32_t nichts = 1;

} // namespace

TEST_F(Abfrage, AnswersForCostCentresAreasAndTheTotal) {
    Kostenarten({10, 20});
    for (const std::int32_t kst : {1, 2, 3}) Stelle(kst);
    Stelle(100, {1, 2});
    // Area 200 holds area 100 and through it cost centres 1 and 2, so its January is 1 + 10 + 100
    // = 111.
    Stelle(200, {100, 3});
    Setze(1, 10, {1, 2, 3});
    Setze(2, 10, {10, 20, 30});
    Setze(3, 10, {100});
    Setze(3, 20, {5}, Wertindex::Plan);
    EXPECT_EQ(Frage(10, 1), (Ergebnis{0, {1, 2, 3}}));
    EXPECT_EQ(Frage(10, 100), (Ergebnis{0, {11, 22, 33}}));
    EXPECT_EQ(Frage(10, 200), (Ergebnis{0, {111, 22, 33}}));
    // The total counts a cost centre once, however many areas it lies in. With the areas added it
    // would be far above 111.
    EXPECT_EQ(Frage(10, Gesamt), (Ergebnis{0, {111, 22, 33}}));
    EXPECT_EQ(Frage(10, 1, Wertart::Plan), (Ergebnis{nichts, {}}));
    EXPECT_EQ(Frage(20, Gesamt, Wertart::Plan), (Ergebnis{0, {5}}));
    EXPECT_EQ(Frage(20, 100, Wertart::Plan), (Ergebnis{nichts, {}}));
    EXPECT_EQ(Frage(99, 1), (Ergebnis{nichts, {}}));
    EXPECT_EQ(Frage(10, 99), (Ergebnis{nichts, {}}));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST_F(Abfrage, ShowsMonthsInEveryView) {
    Kostenarten({10});
    Stelle(1);
    Setze(1, 10, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 100});
    // One row in six views; its thirteenth value, 100, is the carry-forward and not a month. March
    // is 3 by itself, 1 + 2 + 3 = 6 since January, 106 with the carry-forward, 6 / 3 = 2 on
    // average and 78 - 3 = 75 as what the year still brings from March on. Quarters give four
    // values, the second being 4 + 5 + 6 = 15.
    const struct {
        PeriodeWert sicht;
        Monate monate;
    } faelle[] = {
        {PeriodeWert::Monat, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}},
        {PeriodeWert::Jahr, {1, 3, 6, 10, 15, 21, 28, 36, 45, 55, 66, 78}},
        {PeriodeWert::Gesamt, {101, 103, 106, 110, 115, 121, 128, 136, 145, 155, 166, 178}},
        {PeriodeWert::Quartal, {6, 15, 24, 33}},
        {PeriodeWert::Mittel, {1, 1.5, 2, 2.5, 3, 3.5, 4, 4.5, 5, 5.5, 6, 6.5}},
        {PeriodeWert::Rest, {78, 77, 75, 72, 68, 63, 57, 50, 42, 33, 23, 12}},
    };
    for (const auto& fall : faelle)
        EXPECT_EQ(Frage(10, 1, Wertart::Ist, fall.sicht), (Ergebnis{0, fall.monate})) << int(fall.sicht);
    // Shifted by 10, January shows November and February December. The shift by -10 goes the other
    // way: January's 1 moves to November and ten zeros come before it.
    EXPECT_EQ(Frage(10, 1, 0, PeriodeWert::Monat, 0, 10), (Ergebnis{0, {11, 12}}));
    EXPECT_EQ(Frage(10, 1, 0, PeriodeWert::Monat, 0, -10),
              (Ergebnis{0, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 2}}));
    EXPECT_EQ(Frage(10, 1, 0, PeriodeWert::Quartal, 0, 0, 0.5), (Ergebnis{0, {3, 7.5, 12, 16.5}}));
    // (78 + 100) * 0.5 = 89. With the factor on the months alone it would be 139.
    EXPECT_EQ(Frage(10, 1, 0, PeriodeWert::Gesamt, 0, 0, 0.5).monate.back(), 89) << "with the carry-forward";
}

TEST_F(Abfrage, ComputesKeyFigures) {
    Kostenarten({10, 20, 30});
    Stelle(1);
    Stelle(2);
    Stelle(100, {1, 2});
    Setze(1, 10, {10, 20});
    Setze(1, 20, {4, 0});
    Setze(2, 10, {30, 40});
    Setze(2, 20, {2, 5});
    Kennzahl(50, "Addition(Z10,Z20)");
    Kennzahl(51, "Subtraktion(Z10,Z20)");
    Kennzahl(52, "Multiplikation(Z10,K2)");
    Kennzahl(53, "Division(Z10,Z20)");
    Kennzahl(54, "Division(Z10,Z20)", "<neurechnen>true</neurechnen>");
    Kennzahl(55, "Prozent(Z20,Z10)");
    Kennzahl(56, "Zuschlag(Z10,K50)");
    Kennzahl(57, "Summe(Z10,Z30)");
    Kennzahl(58, "Wenn(kleiner(Z20,K3),Dann(Z10),Sonst(Z50))");
    Kennzahl(59, "Division(Z50,M)");
    // Row 53 has no February at cost centre 1, since 20 / 0 counts as zero. For area 100 it adds
    // up the quotients, 2.5 + 15 = 17.5, while row 54 divides the sums, 40 / 6 = 6.67. Row 57
    // takes the whole range from 10 to 30 and so row 20 as well: 10 + 4 = 14. Row 58 decides month
    // by month: January's 4 is not below 3 and leads to row 50, February's 0 leads to row 10.
    const struct {
        std::uint32_t zeile, kst;
        Monate monate;
    } faelle[] = {
        {50, 1, {14, 20}},     {51, 1, {6, 20}},  {52, 1, {20, 40}}, {53, 1, {2.5}},
        {53, 100, {17.5, 8}},  // added up
        {54, 100, {6.67, 12}}, // of the totals
        {55, 1, {40}},         {56, 1, {5, 10}},  {57, 1, {14, 20}}, {57, 100, {46, 65}},
        {58, 1, {14, 20}},     {58, 2, {30, 45}}, {59, 1, {14, 20}},
    };
    for (const auto& fall : faelle)
        EXPECT_EQ(Frage(fall.zeile, fall.kst), (Ergebnis{0, fall.monate})) << fall.zeile << " " << fall.kst;
    // The months are added up, 14 + 20 = 34, and the divisor does not halve them.
    EXPECT_EQ(Frage(59, 1, Wertart::Ist, PeriodeWert::Jahr).monate[1], 34);
    EXPECT_EQ(Frage(50, 1, Wertart::Plan), (Ergebnis{0, {}}));
}

TEST_F(Abfrage, AnswersAfterEveryChangeAndAfterItWasTakenBack) {
    Kostenarten({10});
    Stelle(1);
    Stelle(2);
    Stelle(100, {1, 2});
    Kennzahl(50, "Multiplikation(Z10,K2)");
    Setze(1, 10, {1});
    Setze(2, 10, {10});
    EXPECT_EQ(Frage(50, 100), (Ergebnis{0, {22}}));
    Setze(1, 10, {2});
    EXPECT_EQ(Frage(50, 100), (Ergebnis{0, {24}}));
    EXPECT_EQ(Frage(50, 2), (Ergebnis{0, {20}}));
    {
        // Ends without a commit. Inside it the new amount counts, 2 * 2 + 100 * 2 = 204;
        // afterwards neither the amount nor an answer built on it may remain.
        UnitOfWork unit(host.Base());
        Setze(2, 10, {100});
        EXPECT_EQ(Frage(50, 100), (Ergebnis{0, {204}}));
    }
    EXPECT_EQ(Frage(50, 100), (Ergebnis{0, {24}}));
    Stelle(3);
    Setze(3, 10, {7});
    EXPECT_EQ(Frage(10, Gesamt), (Ergebnis{0, {19}}));
    ASSERT_EQ(Werte().DeleteQZWerteKSt(3), 0);
    EXPECT_EQ(Frage(10, Gesamt), (Ergebnis{0, {12}}));
    ASSERT_EQ(Werte().DeleteAllKoAWerte(10), 0);
    EXPECT_EQ(Frage(10, Gesamt), (Ergebnis{nichts, {}}));
}

TEST_F(Abfrage, FailsOnlyForRowsThatLeadBackToThemselves) {
    Kostenarten({10, 11});
    Stelle(1);
    Setze(1, 10, {5});
    Setze(1, 11, {10}, Wertindex::Plan);
    // Rows 50 and 51 name each other. Row 52 sums the rows from 10 to 60 and so meets both of them
    // and itself. Row 61 is in no circle but rests on one.
    Kennzahl(50, "Addition(Z51,Z10)");
    Kennzahl(51, "Addition(Z50,K1)");
    Kennzahl(52, "Summe(Z10,Z60)");
    Kennzahl(61, "Addition(Z51,K1)");
    Kennzahl(62, "Addition(Z10,K1)");
    Kennzahl(63, "Addition(Z11,K1)"); // 11 is planned as a percentage of it
    // Closes a circle in the plan: row 11 becomes a percentage of row 63, which itself adds 1 to
    // row 11.
    Aendere(host.Kreis().GetZeilenVerwaltung()->Alle()[1].As<TKostArt>(),
            [](TKostArt& art) { (void)art.SetPlanInfo(TKostArt::Prozentual, 63, -1, 0); });
    for (const std::uint32_t zeile : {50, 51, 52, 61})
        EXPECT_EQ(Frage(zeile, 1).code, Status::Failed) << zeile;
    // The constant counts in every month, also where row 10 has nothing: 5 + 1 in January, 0 + 1
    // afterwards.
    EXPECT_EQ(Frage(62, 1), (Ergebnis{0, {6, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1}}));
    EXPECT_EQ(Frage(11, 1, Wertart::Plan).code, Status::Failed);
    EXPECT_EQ(Frage(63, 1, Wertart::Plan).code, Status::Failed);
    EXPECT_EQ(Frage(10, 1), (Ergebnis{0, {5}}));
}

TEST_F(Abfrage, FailsForADamagedFormula) {
    Kostenarten({10});
    Stelle(1);
    Setze(1, 10, {5});
    Kennzahl(50, "Addition(Z10,K1)");
    Kennzahl(51, "Addition(Z50,K1)");
    auto& record = static_cast<KostKennziffer&>(*host.Kreis().GetZeilenVerwaltung()->Alle()[1]->GetRecord());
    record.m_strFormelXML = "<Formeldef";
    ASSERT_EQ(record.Store(), 0);
    // The formula of row 51 is readable, but it rests on row 50. It has to report the storage
    // failure too, and not the Failed that circles give.
    for (const std::uint32_t zeile : {50u, 51u}) {
        EXPECT_EQ(Frage(zeile, 1).code, Status::Storage) << zeile;
        EXPECT_EQ(PtBase::AnswerFailedRead(), Status::Storage);
    }
    EXPECT_EQ(Frage(10, 1), (Ergebnis{0, {5}}));

    // A part that somebody has begun and not finished has no values.
    Aendere(Zeile<TKostKennZahl>(52, TKostZeile::Ergebnis), [](TKostKennZahl& kennzahl) {
        // The second operand has an empty definition. It is accepted when the formula is set and
        // then counts as nothing, so 5 - 0 = 5 remains.
        EXPECT_EQ(
            kennzahl.SetXmlFormelBlob(PtBlob::FromText(
                "<Formeldefinition><Formel><Term><Operation>Subtraktion</Operation><Operanden>"
                "<Term><Operation>Wert</Operation><Definition><Typ>Zeile</Typ><Zeile>10</Zeile></Definition>"
                "</Term><Term><Operation>Wert</Operation><Definition/></Term>"
                "</Operanden></Term></Formel></Formeldefinition>")),
            0);
    });
    EXPECT_EQ(Frage(52, 1), (Ergebnis{0, {5}}));
}

// Totals of selected cost centres have numbers that are given anew in each process.
TEST_F(Abfrage, KnowsNoSelectionsInFormulas) {
    Kostenarten({10});
    Stelle(1);
    Stelle(2);
    Setze(1, 10, {5});
    const Ref<TKostStelle> auswahl = host.Kreis().GetStellenVerwaltung()->GetGesamt({1});
    const PtString nummer = auswahl->GetNummer();
    // The formula names the selection's number as its cost centre and must find nothing there,
    // although the same number answers a direct question.
    Aendere(Zeile<TKostKennZahl>(50, TKostZeile::Ergebnis), [&](TKostKennZahl& kennzahl) {
        EXPECT_EQ(kennzahl.SetXmlFormelBlob(PtBlob::FromText(
                      "<Formeldefinition><Formel><Term><Operation>Wert</Operation><Definition>"
                      "<Typ>Zeile</Typ><Zeile>10</Zeile><KSt>" +
                      nummer + "</KSt></Definition></Term></Formel></Formeldefinition>")),
                  0);
    });
    EXPECT_EQ(Frage(50, 2), (Ergebnis{0, {}}));
    // Asked directly in between, so that an answer for the selection may be kept. The formula
    // asked again must not pick it up.
    EXPECT_EQ(Frage(10, auswahl->GetNummer()), (Ergebnis{0, {5}}));
    EXPECT_EQ(Frage(50, 2), (Ergebnis{0, {}}));
}

// A report adds its months to all questions, but few answers depend on them.
TEST_F(Abfrage, GivesReportsOfAllMonthsTheSameAnswers) {
    Kostenarten({10});
    Stelle(1);
    Stelle(100, {1});
    Kennzahl(50, "Multiplikation(Z10,K2)");
    Setze(1, 10, {5});
    for (const std::uint32_t zeile : {10, 50}) {
        for (const std::uint32_t kst : {1, 100}) {
            Wertfrage frage;
            Ref<TKostErgebnis> ergebnis, anderes;
            EXPECT_EQ(Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, frage), 0);
            frage.von = frage.bis = {2024, 6, 0};
            frage.vormonate = 3; // which count in forecasts only
            EXPECT_EQ(Werte().GetErgebnisWerte(anderes.Out(), zeile, kst, frage), 0);
            EXPECT_EQ(anderes, ergebnis);
        }
    }
}

TEST_F(Abfrage, AddsUpWhoWasOpenThen) {
    Kostenarten({10});
    // Settled on 1 May 2024: still open in a report on March, no longer in one on June.
    Aendere(Stelle(1), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 5, 1}); });
    Setze(1, 10, {70});
    Aendere(Stelle(100), [](TKostStelle& offene) {
        offene.SetBereich(true);
        offene.SetTraegerFkt(6);
    });
    Stelle(200, {100});
    // March comes again after June, so an answer kept for one period and given for the other would
    // show.
    for (const std::uint8_t monat : {3, 6, 3}) {
        Wertfrage frage;
        frage.von = frage.bis = {2024, monat, 0};
        for (const std::uint32_t bereich : {100, 200})
            EXPECT_EQ(Frage(10, bereich, frage), (monat == 3 ? Ergebnis{0, {70}} : Ergebnis{nichts, {}}))
                << bereich << " " << int(monat);
    }
}

TEST_F(Abfrage, LooksIntoTheOtherUnit) {
    Kostenarten({10});
    Stelle(1);
    Setze(1, 10, {5});
    // The other unit has a row 10 and a cost centre 1 as well. The amounts differ, 5 here and 70
    // there, which tells the unit that was read.
    Zeile(10, TKostZeile::Kostenart, 1);
    Ref<TKostStelle> andere;
    ASSERT_EQ(host.Kreis(1).GetStellenVerwaltung()->CreateKostStelle(andere.Out(), 1), 0);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte(2024, 1).LockQZWerteKSt(1, werte.Out(), false), 0);
    ASSERT_EQ(werte->SetVal(10, 0, 0, 70, false, DestBuchung), 0);
    ASSERT_EQ(Werte(2024, 1).SaveQZWerteKSt(1), 0);
    const auto dort = [&](std::int32_t nummer, const std::string& stelle) {
        Aendere(Zeile<TKostKennZahl>(nummer, TKostZeile::Ergebnis), [&](TKostKennZahl& neu) {
            EXPECT_EQ(neu.SetXmlFormelBlob(PtBlob::FromText(
                          "<Formeldefinition><Formel><Term><Operation>Wert</Operation><Definition>"
                          "<Typ>Zeile</Typ><Herkunft>Kost 2</Herkunft><Zeile>10</Zeile>" +
                          stelle + "</Definition></Term></Formel></Formeldefinition>")),
                      0);
        });
    };
    dort(50, "");
    EXPECT_EQ(Frage(50, 1), (Ergebnis{0, {70}}));
    // The true makes SetVal add, 70 + 1 = 71, where false replaced. Nothing is saved after it, and
    // the answer must show the change all the same.
    ASSERT_EQ(werte->SetVal(10, 0, 0, 1, true, DestBuchung), 0);
    EXPECT_EQ(Frage(50, 1), (Ergebnis{0, {71}}));

    // What is not settled yet there depends on the months that a report covers.
    Aendere(andere, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 5, 1}); });
    ASSERT_EQ(host.Kreis(1).GetStellenVerwaltung()->CreateKostStelle(andere.Out(), 90), 0);
    Aendere(andere, [](TKostStelle& bereich) {
        bereich.SetBereich(true);
        bereich.SetTraegerFkt(6);
    });
    dort(51, "<KSt>90</KSt>");
    for (const std::uint8_t monat : {3, 6, 3}) {
        Wertfrage frage;
        frage.von = frage.bis = {2024, monat, 0};
        EXPECT_EQ(Frage(51, 1, frage), (Ergebnis{0, monat == 3 ? Monate{71} : Monate{}})) << int(monat);
    }
}

TEST_F(Abfrage, PlansInPercentOfAnotherRow) {
    Kostenarten({10, 20});
    Stelle(1);
    // Amounts of two kinds, told apart by the last argument. The percentage is taken of both:
    // (1000 + 500) * 10 / 100 = 150.
    Setze(1, 10, {1000}, Wertindex::Plan, 2024, 0);
    Setze(1, 10, {500}, Wertindex::Plan);
    Setze(1, 20, {10}, Wertindex::Plan);
    const auto anteil = host.Kreis().GetZeilenVerwaltung()->Alle()[1].As<TKostArt>();
    const auto basis = host.Kreis().GetZeilenVerwaltung()->Alle()[0].As<TKostArt>();
    Aendere(anteil, [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
    });
    EXPECT_EQ(Frage(20, 1, Wertart::Plan), (Ergebnis{0, {150}}));
    EXPECT_EQ(Frage(20, 1, Wertart::Plan, PeriodeWert::Monat, 0, 0, 2), (Ergebnis{0, {300}})); // not 600
    EXPECT_EQ(Frage(20, 1, Wertart::Plan, PeriodeWert::Monat, 0, -2), (Ergebnis{0, {0, 0, 150}}));
    Aendere(basis, [](TKostArt& art) { art.SetVorzUmkehr(true); });
    EXPECT_EQ(Frage(20, 1, Wertart::Plan), (Ergebnis{0, {-150}}));
    Ref<TKostErgebnis> eingegeben;
    // Gives the percentage as it was entered, untouched by the base and its reversed sign.
    EXPECT_EQ(Werte().GetProzentPlanErgebnis(eingegeben.Out(), 20, 1, 0), 0);
    EXPECT_THAT(Betraege(eingegeben, {1}), ElementsAre(10));
}

// A franc was worth nearly as much as a euro, which is still money.
TEST_F(Abfrage, ConvertsAlsoNearParity) {
    Kostenarten({10});
    Stelle(1);
    Setze(1, 10, {1'000'000});
    EXPECT_EQ(Frage(10, 1, Wertart::Ist, PeriodeWert::Monat, 0, 0, 0.9995), (Ergebnis{0, {999'500}}));
}

TEST_F(Abfrage, ConvertsPlansInForeignCurrencyMonthByMonth) {
    host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}, {Key(8), "CHF", "CHF"}};
    // A rate holds from its date until the next one: January and February are divided by 2, March
    // by 4, which gives 50, 50 and 25. CHF is a known currency without a rate.
    host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2024, 1, 1}, 2},
                                {Key(7), KursArt::Plan, {2024, 3, 1}, 4}};
    Ref<TWaehrung> waehrung;
    ASSERT_EQ(host.Manager().GetWaehrung(Key(1), waehrung.Out()), 0);
    ASSERT_EQ(Werte().SetWaehrung(waehrung.Get()), 0);
    Kostenarten({10, 20});
    Stelle(1);
    for (const auto& [nummer, iso] : {std::pair(0, "USD"), std::pair(1, "CHF")}) {
        Aendere(host.Kreis().GetZeilenVerwaltung()->Alle()[static_cast<std::size_t>(nummer)].As<TKostArt>(),
                [&](TKostArt& art) {
                    art.SetPlaneingabeWaehrung(true);
                    art.SetWaehrungISO(iso);
                });
    }
    Setze(1, 10, {100, 100, 100}, Wertindex::Plan);
    EXPECT_EQ(Frage(10, 1, Wertart::Plan), (Ergebnis{0, {50, 50, 25}}));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    // Without a rate nothing is guessed, and it is told once.
    Setze(1, 20, {100, 100}, Wertindex::Plan);
    // Code 0 but no amounts: the 100 is not passed on unconverted. Two months lack a rate, yet one
    // warning is written.
    EXPECT_EQ(Frage(20, 1, Wertart::Plan), (Ergebnis{0, {}}));
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("Für die Währung CHF der Zeile 20 fehlt ein Plankurs."));

    // Nor is an unknown currency that of the unit.
    Aendere(host.Kreis().GetZeilenVerwaltung()->Alle()[0].As<TKostArt>(),
            [](TKostArt& art) { art.SetWaehrungISO("GBP"); });
    EXPECT_EQ(Frage(10, 1, Wertart::Plan), (Ergebnis{0, {}}));
}

TEST_F(Abfrage, TellsTheLastMonthWithActualAmounts) {
    Kostenarten({10});
    Stelle(1);
    const auto letzter = [&] {
        PtDate monat{0};
        return host.Kreis().GetLetztenIstmonat(monat).Ok() ? StrmFmt(monat, 5).Text() : "";
    };
    Setze(1, 10, {1, 1, 1, 1}, Wertindex::Plan);
    EXPECT_EQ(letzter(), "");
    Setze(1, 10, {5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5}, Wertindex::Ist, 2024, 2);
    EXPECT_EQ(letzter(), "12.2024");
    // Amounts of an earlier year go before quantities of a later one, which had given December
    // 2024. The zero in February does not hide March.
    Setze(1, 10, {100, 0, 100}, Wertindex::Ist, 2023);
    EXPECT_EQ(letzter(), "03.2023"); // quantities were entered ahead
    Setze(1, 10, {0, 100}, Wertindex::Ist, 2024, 0);
    EXPECT_EQ(letzter(), "02.2024");
}
