// The matrix of rows and cost centres with the accounts behind each row.
#include "reports/kontenuebersicht.h"

#include "fwcore/xmltree.h"
#include "reports/berichte.h"
#include "salden.h"
#include "utilbox/graphlist.h"
#include "values/belegliste.h"
#include "values/kommentare.h"

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;

// Works on the cost centres of Salden, where area 90 adds up 10 and 20 and the year begins in
// July. Bericht builds a report as of the end of February 2025 from a row scheme made for the
// test. The tests then change period, rows, cost centre or user and call Init again before they
// look at lines or widths, since Init computes both.
class Kontenuebersicht : public Salden {
protected:
    // The year runs from July to June. A report of February 2025 therefore covers juli, dezember
    // and februar, while vorjahr lies in the year before and must not be counted.
    static constexpr PtDate vorjahr{2024, 2, 1}, juli{2024, 7, 1}, dezember{2024, 12, 1}, februar{2025, 2, 1};

    Ref<TKostStelle> Kostenstelle(std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), nummer), 0);
        return stelle;
    }
    Ref<TKtoLAReportDescr> Bericht(std::int32_t kst, const char* zeilen = "1000-9999") {
        const auto schema = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
        schema->FillIntervalleByString(zeilen);
        return MakeRef<TKtoLAReportDescr>(host.Kreis(), schema.Get(), Kostenstelle(kst).Get(),
                                          PtDate(2025, 2, 28), 0);
    }
};

// Gives each kind of posting its own amount, so that a wrong cell shows which one was lost or
// counted twice. The area column has to equal the sum of 10 and 20 in every line.
TEST_F(Kontenuebersicht, IsRightInEveryCell) {
    Kennzahl(4900, "Addition(Z4000,Z4100)");
    Ref<TKostZeile> kosten;
    ASSERT_EQ(host.Kreis().GetZeile(kosten.Out(), 4900), 0);
    Benenne(kosten.As<TKostKennZahl>(), "Kosten");
    Benenne(Zeile(5000, TKostZeile::Statistik), "Mitarbeiter");
    // Eight months from July to February: 7 * 3 + 4 = 25 for the year so far, and 4 for February
    // alone.
    Setze(10, 5000, {3, 3, 3, 3, 3, 3, 3, 4}, Wertindex::Ist, 2024, 2);
    // Revenue is posted with a minus and shown without it. This amount belongs to the year before:
    // the year so far of 10 is 900 + 1500 = 2400, not 3100.
    Buche({vorjahr, 10, 1000, -700, Fibu, "8400"});
    Buche({juli, 10, 1000, -900, Fibu, "8400"});
    Buche({februar, 10, 1000, -1500, Fibu, "8400"});
    // Without an account it goes to the line Kostbuchungen. The revenue row turns the sign, so 100
    // becomes -100 and the area shows 1500 - 100 = 1400.
    Buche({februar, 20, 1000, 100}); // by hand
    Buche({dezember, 10, 4000, 2000, Lohn, "200"});
    Buche({februar, 20, 4000, 500, Lohn, "200"});
    Buche({februar, 20, 4100, 800, Fibu, "4210"});
    // No line names this account. Its 90 stands under Zusammenfassung, so that the accounts still
    // add up to their row: 800 + 90 = 890.
    Buche({februar, 20, 4100, 90, Fibu, "123456789"});

    const auto bericht = Bericht(90);
    // With ZeitJahr each cost centre has a pair of columns, the month and the year so far.
    EXPECT_EQ(bericht->SetPeriode(ZeitJahr), 0);
    EXPECT_EQ(bericht->SetPeriode(ZeitJahr), -1); // nothing changed
    ASSERT_EQ(bericht->Init(), 0);
    // Account lines are blank where a cost centre has nothing, while the rows below them show 0.
    // The key figure 4900 adds rows, not accounts: 500 + 890 = 1390 for the month and 2500 + 890 =
    // 3390 for the year so far.
    EXPECT_THAT(Text(*bericht),
                ElementsAre("Kostenstellenübersicht mit Konten/LA", "", " ; ;'90; ;'10; ;'20; ",
                            " ; ;Betrieb; ;Werkstatt; ;Laden; ", " ; ;Ist;Ist;Ist;Ist;Ist;Ist",
                            " ; ;'02.2025;'-02.25;'02.2025;'-02.25;'02.2025;'-02.25",
                            " ;8400 Erlöse 19 %;1500;2400;1500;2400;;",        //
                            " ;Kostbuchungen;-100;-100;;;-100;-100",           //
                            "1000;Umsatz;1400;2300;1500;2400;-100;-100",       //
                            " ;200 Lohnart;500;2500;;2000;500;500",            //
                            "4000;Löhne;500;2500;0;2000;500;500",              //
                            " ;4210 Miete und Nebenkosten.;800;800;;;800;800", //
                            " ;Zusammenfassung;90;90;;;90;90",                 //
                            "4100;Miete;890;890;0;0;890;890",                  //
                            "4900;Kosten;1390;3390;0;2000;1390;1390",          //
                            "5000;Mitarbeiter;4;25;4;25;0;0"));
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 11, 11, 11, 11, 11, 11));
    EXPECT_EQ(bericht->GetUeberschriftGraphik(), "Ist Betrag mtl.   per 2.2025");

    // A comment on the whole year stands beside its sum so far.
    constexpr std::int32_t ganzesJahr = 12, istwerte = -1;
    ASSERT_EQ(TKostKommentare(host.Kreis(), 10, Wj().Get()).SetKommentar("Tarif", 4000, ganzesJahr, istwerte),
              0);
    bericht->SetWithComment(true);
    ASSERT_EQ(bericht->Init(), 0);
    std::vector<std::int32_t> marken;
    for (const auto& zelle : bericht->Zeilen()[4]->Zellen()) marken.push_back(zelle.kommentar);
    EXPECT_THAT(marken, ElementsAre(0, 0, 0, 1, 0, 0));
    bericht->SetWithComment(false);

    // With the year to date alone, which the title names.
    EXPECT_EQ(bericht->SetPeriode(ZeitLaufendesJahr), 0);
    EXPECT_EQ(bericht->SetNachkomma(2), 0);
    ASSERT_EQ(bericht->Init(), 0);
    // One column is left for each cost centre. The lines that told the two periods apart are no
    // longer needed, and the title names the span instead.
    EXPECT_THAT(Text(*bericht), AllOf(Contains("Ist 07.2024 - 02.2025"), Contains(" ; ;'90;'10;'20"),
                                      Contains(" ;200 Lohnart;2500,00;2000,00;500,00"),
                                      Contains("1000;Umsatz;2300,00;2400,00;-100,00")));
    EXPECT_EQ(bericht->GetUeberschriftGraphik(), "Ist Betrag lfd. Jahr   per 2.2025");

    // A plain cost centre is a column of its own.
    bericht->SetKostenstelle(Kostenstelle(20).Get());
    ASSERT_EQ(bericht->Init(), 0);
    // No area column stands before it, and of the 2500 on wage type 200 only its own 500 remain.
    EXPECT_THAT(Text(*bericht), AllOf(Contains(" ; ;'20"), Contains(" ;200 Lohnart;500,00")));
}

// What is posted in one month and taken back in the next, or moved to another account, adds up to nothing.
TEST_F(Kontenuebersicht, HidesCostCentresWithoutAnyValue) {
    Buche({februar, 20, 4100, 800, Fibu, "4210"});
    // The row adds up to 0, but each of the two account lines still has a value. That keeps cost
    // centre 20 in the report.
    Buche({februar, 20, 4100, -800, Fibu, "4220"});
    Benenne(Stelle(30), "Lager");
    Buche({juli, 30, 4100, 70, Fibu, "4210"});
    // Here both amounts are on the same account. For the year so far the account line is 0 as well
    // as the row, and 30 can be hidden.
    Buche({februar, 30, 4100, -70, Fibu, "4210"});
    Benenne(Stelle(91, {10, 20, 30}), "Alles");
    const auto bericht = Bericht(91);
    EXPECT_EQ(bericht->SetSpNoVal(true), 0);
    EXPECT_EQ(bericht->SetPeriode(ZeitLaufendesJahr), 0);
    ASSERT_EQ(bericht->Init(), 0);
    // Behind the two text columns come 91, 10, 20 and 30. Cost centre 10 has no postings at all,
    // and 30 has 70 - 70 = 0.
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 9, 0, 9, 0));
    EXPECT_EQ(bericht->SetPeriode(ZeitJahr), 0); // both columns of a cost centre, or none
    ASSERT_EQ(bericht->Init(), 0);
    // February alone has -70 for 30, so both of its columns are back, although the second one
    // still adds up to 0.
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 11, 11, 0, 0, 11, 11, 11, 11));
}

// Rows and accounts, with F for a bold line, H for a gray one, and K for the head of the accounts before it.
TEST_F(Kontenuebersicht, FoldsTheAccountsOfEachRow) {
    Kennzahl(4900, "Addition(Z4000,Z4100)");
    Benenne(Zeile(6000, TKostZeile::Text), "Zur Kenntnis");
    Buche({februar, 10, 1000, -700, Fibu, "8400"});
    Buche({februar, 10, 4100, 90, Fibu, "4210"});
    const auto schema = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
    // The rows ask for more than the report grants: in the marks below no line is italic, and only
    // the key figure 4900 has extra spacing.
    constexpr std::uint32_t format =
        TKostLayoutSchema::Kursiv | TKostLayoutSchema::Abstand | TKostLayoutSchema::Grafikgruppe1;
    for (const std::uint32_t zeile : {1000u, 4000u, 4100u, 4900u, 6000u})
        schema->AddTail(
            {zeile, format | (zeile == 4000 ? std::uint32_t{TKostLayoutSchema::Seitenvorschub} : 0)});
    const auto bericht = Bericht(10);
    bericht->SetZeilenSchema(schema.Get());
    ASSERT_EQ(bericht->Init(), 0);
    std::vector<PtString> marken;
    for (const auto& zeile : bericht->Zeilen())
        marken.push_back(
            PtString(zeile->nummer) + (zeile->IsBold() ? "F" : "") + (zeile->IsGray() ? "H" : "") +
            (zeile->IsItalic() ? "I" : "") + (zeile->IsExtra() ? "A" : "") +
            (zeile->format & TKostFlexReportLine::Kopf ? "K" : "") + (zeile->IsChangePage() ? "-" : ""));
    // Row 4000 has no postings and so no accounts to head, which is why it lacks the K. Its page
    // break follows it.
    EXPECT_THAT(marken, ElementsAre("1600008400", "1000FK", "4000F", "0-", "1600004210", "4100FK", "4900FHA",
                                    "6000F"));
    // Folding at every line in turn hides just the two account lines. The key figure does not fold
    // 4000 and 4100 here, although it adds them up.
    for (std::int32_t i = 0; i < bericht->GetRowCount(); ++i) bericht->SetHideRange(-i);
    (void)bericht->SetPrintMod(vxPrintMod::Print);
    std::vector<std::uint32_t> gedruckt;
    for (const auto& zeile : bericht->Zeilen())
        if (!zeile->IsHide()) gedruckt.push_back(zeile->nummer);
    EXPECT_THAT(gedruckt, ElementsAre(1000, 4000, 0, 4100, 4900, 6000));
    TGraphList grafik;
    bericht->RefreshGraphicList(grafik, GraphTypeInfo::AsReport);
    EXPECT_EQ(grafik.GetPointCount(), 1);
    EXPECT_EQ(bericht->SortPerCol(0, 1), -2); // the accounts would stay behind
}

// Who sees an area sees its total, but none of the accounts and vouchers of a cost centre that he may not
// see.
TEST_F(Kontenuebersicht, ShowsNoAccountsOfHiddenCostCentres) {
    Buche({februar, 10, 4100, 700, Fibu, "8400"});
    Buche({februar, 20, 4100, 90, Fibu, "4210"});
    LogInBerta({20, 90});
    const auto bericht = Bericht(90, "4100");
    ASSERT_EQ(bericht->Init(), 0);
    // The area counts 700 + 90 = 790. The 700 come from cost centre 10, which Berta may not see,
    // so their account 8400 is not named and they stand under Zusammenfassung. The column of 10 is
    // missing.
    EXPECT_THAT(Text(*bericht),
                ElementsAre("Kostenstellenübersicht mit Konten/LA", "Ist per 02.2025", " ; ;'90;'20",
                            " ; ;Betrieb;Laden", " ;4210 Miete und Nebenkosten.;90;90",
                            " ;Zusammenfassung;700;", "4100;Miete;790;90"));
    TKostBelegContainer belege;
    // The result is 1 and not 0, while the balance is still that of the whole cell, with the 700
    // of the hidden cost centre.
    EXPECT_EQ(bericht->GetBelege(*bericht->Zeilen().back(), 0, belege), 1);
    EXPECT_EQ(belege.saldo, 790);
    EXPECT_EQ(bericht->GetBelege(*bericht->Zeilen().front(), 0, belege), -1); // an account

    bericht->SetKostenstelle(Kostenstelle(10).Get());
    // Asked for by itself, a hidden cost centre makes Init fail, and no value columns are left
    // over from the run before.
    EXPECT_EQ(bericht->Init(), -1);
    EXPECT_EQ(bericht->AnzahlWertspalten(), 0);
}

TEST_F(Kontenuebersicht, AddsUpAllOfAnAreaThatHasMoreCostCentresThanColumns) {
    // 1001 to 9191 are 8191 cost centres. With the area that makes 8192 pairs or 16384 columns,
    // two more than there is room for, so the pair of 9191 is dropped.
    constexpr std::int32_t erste = 1001, letzte = 9191, spalten = 16382;
    UnitOfWork unit(host.Base());
    for (std::int32_t nummer = erste; nummer <= letzte; ++nummer) Stelle(nummer);
    TKostStelle::Intervall hindernis;
    ASSERT_EQ(TKostStellen(host.Kreis(), TKostStellen::AlleArten, PtDate(0))
                  .SetMitglieder(*Stelle(10'000, {erste}), {{erste, letzte}}, hindernis),
              0);
    ASSERT_EQ(unit.Commit(), 0);
    Buche({februar, erste, 4100, 90, Fibu, "4210"});
    Buche({februar, letzte, 4100, 700, Fibu, "4210"});
    const auto bericht = Bericht(10'000, "4100");
    EXPECT_EQ(bericht->SetPeriode(ZeitJahr), 0);
    ASSERT_EQ(bericht->Init(), 0);
    ASSERT_EQ(bericht->AnzahlWertspalten(), spalten);
    ASSERT_EQ(bericht->GetRowCount(), 2);
    for (const auto& zeile : bericht->Zeilen()) {
        // The area still includes 9191, whose own columns are cut off: 90 + 700 = 790. Cell 2 is
        // the month of the first member, behind the pair of the area.
        EXPECT_EQ(zeile->Zellen()[0].wert, 790);
        EXPECT_EQ(zeile->Zellen()[2].wert, 90);
    }
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("Die Auswertung zeigt nur die ersten 16382 von 16384 Spalten."));
}

// Checks where a report takes its rows and cost centre from when nobody has chosen them. Each
// answer comes back as a pair of numbers, which makes the order of precedence easy to compare.
class Kontenwahl : public Kontenuebersicht {
protected:
    Ref<TKtoLAReportDescr> Neu() {
        Ref<TKostFlexReportDescr> bericht;
        EXPECT_EQ(CreateBericht(host.Kreis(), KostenstellenuebersichtMitKonten, nullptr, PtDate(2025, 2, 28),
                                0, bericht.Out()),
                  0);
        return bericht.As<TKtoLAReportDescr>();
    }
    // The numbers of its row scheme and its cost centre, 0 for none.
    using Wahl = std::pair<std::uint32_t, std::uint32_t>;
    static Wahl Of(const Ref<TKtoLAReportDescr>& bericht) {
        Ref<TKostStelle> stelle;
        Ref<TKostLayoutSchema> zeilen;
        (void)bericht->GetKostenstelle(stelle.Out());
        (void)bericht->GetZeilenSchema(zeilen.Out());
        return {zeilen ? zeilen->GetNummer() : 0, stelle ? stelle->GetNummer() : 0};
    }
    // Reads into a new report each time, so that only what is stored counts and nothing that an
    // earlier step has set.
    Wahl Gemerkt() {
        const auto bericht = Neu();
        (void)bericht->ReadXMLData();
        return Of(bericht);
    }
    Ref<TKostLayoutSchema> Schema(std::uint32_t nummer) {
        Ref<TKostLayoutSchema> schema;
        EXPECT_EQ(TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Zeilen)
                      .CreateLayoutSchema(nummer, schema.Out()),
                  0);
        return schema;
    }
};

TEST_F(Kontenwahl, BeginsWithWhatTheUnitRemembers) {
    EXPECT_EQ(Gemerkt(), Wahl(0, 10)); // there is no total and no scheme
    // A report that has neither been given rows nor read any cannot be computed.
    EXPECT_EQ(Neu()->Init(), -1);
    const auto erstes = Schema(3), zweites = Schema(5);
    // As long as there is no definition, the first row scheme is taken.
    EXPECT_EQ(Gemerkt(), Wahl(3, 10));
    for (const std::uint32_t nummer : {1u, 2u}) {
        Ref<TKostAuswertung> auswertung;
        ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(nummer, auswertung.Out()), 0);
        Aendere(auswertung, [&](TKostAuswertung& neu) {
            neu.SetSchemen((nummer == 2 ? zweites : erstes).Get(), nullptr, nullptr);
            // Both definitions get the first flag but only number 2 the second, and its scheme 5
            // then wins over scheme 3.
            neu.SetRelevantListen(true, nummer == 2);
        });
    }
    EXPECT_EQ(Gemerkt(), Wahl(5, 10)); // as the cost-centre overview does

    const auto bericht = Neu();
    bericht->SetZeilenSchema(erstes.Get());
    bericht->SetKostenstelle(Kostenstelle(90).Get());
    ASSERT_EQ(bericht->WriteXMLData(), 0);
    // What was written outranks the definition, which would give scheme 5.
    EXPECT_EQ(Gemerkt(), Wahl(3, 90));

    // ... but only where nothing was chosen.
    const auto mitZeilen = Neu(), mitStelle = Neu();
    mitZeilen->SetZeilenSchema(zweites.Get());
    (void)mitZeilen->FillReportByXML(nullptr);
    // The chosen scheme 5 stays and only the missing cost centre is filled in; below it is the
    // other way round.
    EXPECT_EQ(Of(mitZeilen), Wahl(5, 90));
    mitStelle->SetKostenstelle(Kostenstelle(20).Get());
    (void)mitStelle->FillReportByXML(nullptr);
    EXPECT_EQ(Of(mitStelle), Wahl(3, 20));
    LogInBerta({20});
    EXPECT_EQ(Gemerkt(), Wahl(3, 20)); // the first that she may see
}

TEST_F(Kontenwahl, ShowsWhatADocumentAsksFor) {
    Buche({februar, 20, 4100, 90, Fibu, "4210"});
    QZXMLItem wunsch("item");
    // The first element spells out std::pair because the type of the list is deduced from it; the
    // others in braces are converted to that type.
    for (const auto& [name, wert] : {std::pair("auswahl", "1"), {"kst", "20"}, {"koa", "4100"}})
        wunsch.AddItem(name, wert);
    const auto bericht = Neu();
    ASSERT_EQ(bericht->FillReportByXML(&wunsch), 0);
    EXPECT_THAT(Zeilen(*bericht), ElementsAre(" ;4210 Miete und Nebenkosten.;90", "4100;Miete;90"));
}

// The year ends in June, to which the closing periods belong.
TEST_F(KompakteSalden, StandInTheOverviewWithTheirClosingPeriods) {
    const auto zeilen = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
    zeilen->FillIntervalleByString("1000-9000");
    Ref<TKostStelle> firma;
    ASSERT_EQ(host.Kreis().GetStelle(firma.Out(), 1), 0);
    TKtoLAReportDescr bericht(host.Kreis(), zeilen.Get(), firma.Get(), {2025, 6, 30}, 0);
    EXPECT_EQ(bericht.SetPeriode(ZeitJahr), 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Costs count plus and revenue minus in row 9000: 1575 - 5000 = -3425 for the year. June has
    // no revenue, which leaves 375 = 325 + 50.
    EXPECT_THAT(Text(bericht), ElementsAre("Kostenstellenübersicht mit Konten/LA", "", " ; ;'1; ",
                                           " ; ;Firma; ", " ; ;Ist;Ist", " ; ;'06.2025;'-06.25",
                                           " ;8400 Erlöse;;5000",     //
                                           "1000;Umsatz;0;5000",      //
                                           " ;4100 Löhne;325;1325",   //
                                           " ;4190 Aushilfen;50;250", //
                                           "4000;Personal;375;1575",  //
                                           "9000; ;375;-3425"));
}
