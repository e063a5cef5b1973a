// The matrix of rows and cost centres: which columns it has, and what stands behind its cells.
#include "reports/kostenstellenuebersicht.h"

#include "betrieb.h"
#include "fwcore/xmltree.h"
#include "reports/berichte.h"
#include "utilbox/graphlist.h"
#include "values/belegliste.h"
#include "values/kommentare.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// Works on the plant of Betrieb, where 90 is the area over 10 and 20 and row 900 is revenue less
// material. Helpers build reports from a definition or from a plain list of cost centres, and
// others turn headings and cells into texts for comparison. Init decides which columns exist, so
// it runs again after changes to grouping or schemes.
class Matrix : public Betrieb {
protected:
    static constexpr PtDate maerz{2024, 3, 31};

    // Takes the way through CreateBericht, so the tests also cover that the number of this report
    // leads to the right type. An empty definition is allowed here; one of the tests below begins
    // with it.
    Ref<TBABReportDescr> Bericht(const Ref<TKostAuswertung>& auswertung) {
        Ref<TKostFlexReportDescr> bericht;
        EXPECT_EQ(
            CreateBericht(host.Kreis(), Kostenstellenuebersicht, auswertung.Get(), maerz, 0, bericht.Out()),
            0);
        return bericht.As<TBABReportDescr>();
    }
    // Of these cost centres, as their scheme lists them.
    Ref<TBABReportDescr> Bericht(std::initializer_list<TKostLayoutSchema::Eintrag> stellen) {
        // Starts without cost centres and then sets a scheme of its own, because only entries can
        // name one twice or carry flags such as Detailed.
        const auto auswertung = Auswertung("100-900", "", Spalten({Spalte(ArtWert, Wertart::Ist)}));
        const auto schema = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Stellen, host.Kreis());
        for (const auto& stelle : stellen) schema->AddTail(stelle);
        auswertung->SetSchemen(nullptr, schema.Get(), nullptr);
        return Bericht(auswertung);
    }
    // A stored scheme, which hides what shows nothing.
    Ref<TKostSpaltenSchema> Waechter(const std::vector<sSpalte>& spalten) {
        Ref<TKostSpaltenSchema> schema;
        EXPECT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateSpaltenSchema(7, schema.Out()), 0);
        Aendere(schema, [&](TKostSpaltenSchema& neu) {
            // Empties the new scheme first; the loop ends when there is no column left to remove.
            // Otherwise the wanted columns would stand behind others.
            while (neu.RemoveSpalte(0).Ok()) {
            }
            for (const sSpalte& spalte : spalten) neu.AddSpalte() = spalte;
            neu.SetWaechter(true);
        });
        return schema;
    }

    // One heading of all value columns, of the lines 0 to 3.
    static std::vector<PtString> Kopf(TKostFlexReportDescr& bericht, std::int32_t zeile) {
        std::vector<PtString> texte;
        // Value columns are counted from 0, headings from the first text column, so the number of
        // text columns has to be added.
        for (std::int32_t i = 0; i < bericht.AnzahlWertspalten(); ++i)
            EXPECT_EQ(bericht.GetHeadLine(zeile, bericht.GetAnzahlTextSpalten() + i, texte.emplace_back()),
                      0);
        return texte;
    }
    static std::vector<PtString> InGrafik(const TKostFlexReportDescr& bericht) {
        std::vector<PtString> namen;
        for (std::int32_t i = 0; i < bericht.AnzahlWertspalten(); ++i) {
            PtString name;
            // The 2 stands for the columns of number and name, so this fits only while numbers are
            // shown.
            if (bericht.GetGraphicCol(i + 2, name)) namen.push_back(name);
        }
        return namen;
    }
    // As a document shows it; nothing for a blank cell.
    static std::vector<std::string> Zellen(TKostFlexReportDescr& bericht, std::int32_t zeile) {
        std::vector<std::string> texte;
        for (const auto& zelle : bericht.Zeilen()[static_cast<std::size_t>(zeile)]->Zellen())
            texte.push_back(zelle.HasWert() ? PtString(zelle.wert).Utf8() : "");
        return texte;
    }
};

TEST_F(Matrix, HasAColumnForEachCostCentre) {
    Ref<TKostStelle> vertrieb;
    ASSERT_EQ(host.Kreis().GetStelle(vertrieb.Out(), 20), 0);
    Benenne(vertrieb, "Vertrieb Ausland");
    Benenne(Stelle(30), "Verwaltung und Leitung");
    Aendere(vertrieb, [](TKostStelle& stelle) { stelle.SetKurzBez("Vertr. Ausl."); });
    // Without groups the report takes one column of this scheme, the first that has a value. The
    // empty column in front is skipped, and the plan does not appear before grouping is switched
    // on.
    const auto spalten = Spalten(
        {Spalte(ArtLeer, 0), Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan, ZeitJahr)});
    // Names are cut to their column, but no month is.
    (void)spalten->ChangeSpalte(2, [](sSpalte& plan) { plan.vorkomma = 5; });
    const auto auswertung = Auswertung("100-900", "10-90", spalten);
    const auto bericht = Bericht(auswertung);
    ASSERT_EQ(bericht->Init(), 0);
    // Long names are cut to seven letters and a full stop, as in "Verwalt.", but a short name is
    // taken as it stands. The area adds up its members, 1200 + 70 + 0 = 1270, and 1270 - 600 = 670
    // is its gross profit.
    EXPECT_THAT(Text(*bericht), ElementsAre("Kostenstellenübersicht", "Ist per 03.2024",
                                            " ; ;'10;'20;'30;'90", " ; ;Fertigu.;Vertr. Ausl.;Verwalt.;Werk",
                                            "100;Umsatz;1200;70;0;1270", "200;Material;600;0;0;600",
                                            "300;Mitarbeiter;8;0;0;8", "900;Rohertrag;600;70;0;670"));

    // A unit that groups them shows all values of the column scheme, each by itself.
    ASSERT_EQ(host.Kreis().SetKStGrouping(true), 0);
    ASSERT_EQ(bericht->Init(), 0);
    // The plan covers the whole year, 3900 - 2000 = 1900. Since each column now names its own
    // value and month, the second title stays empty.
    EXPECT_THAT(Text(*bericht),
                ElementsAre("Kostenstellenübersicht", "", " ; ;'10; ;'20; ;'30; ;'90; ",
                            " ; ;Fertigu.; ;Vertr. Ausl.; ;Verwalt.; ;Werk; ",
                            " ; ;Ist;Plan;Ist;Plan;Ist;Plan;Ist;Plan",
                            " ; ;'03.2024;'-12.24;'03.2024;'-12.24;'03.2024;'-12.24;'03.2024;'-12.24",
                            "100;Umsatz;1200;3900;70;0;0;0;1270;3900",
                            "200;Material;600;2000;0;0;0;0;600;2000", "300;Mitarbeiter;8;0;0;0;0;0;8;0",
                            "900;Rohertrag;600;1900;70;0;0;0;670;1900"));
    for (std::int32_t i = 0; i < 6; ++i) spalten->AddSpalte();
    ASSERT_EQ(bericht->Init(), 0);
    // The six new columns do not all find room: a group ends at five, and there are four cost
    // centres.
    EXPECT_EQ(bericht->AnzahlWertspalten(), 4 * 5); // at most
}

// Users see the cost centres of an area and may list one of them by itself, too.
TEST_F(Matrix, ShowsCostCentresBesideTheirArea) {
    const auto bericht = Bericht({{10}, {90, 0, TKostLayoutSchema::Detailed}});
    for (const vxPrintMod modus : {vxPrintMod::Screen, vxPrintMod::ReportFile}) {
        (void)bericht->SetPrintMod(modus);
        ASSERT_EQ(bericht->Init(), 0);
        // Detailed puts the members before their area. Cost centre 10 stands there a second time,
        // but the area counts it once: 1200 + 70 = 1270.
        EXPECT_THAT(Kopf(*bericht, 2), ElementsAre("10", "10", "20", "90"));
        EXPECT_THAT(Zellen(*bericht, 0), ElementsAre("1200", "1200", "70", "1270"));
    }
    // A chart with the area would show everything twice.
    EXPECT_THAT(InGrafik(*bericht), ElementsAre("10\nFertigung", "10\nFertigung", "20\nVertrieb"));
    const auto bereiche = Bericht({{90}});
    ASSERT_EQ(bereiche->Init(), 0);
    EXPECT_THAT(InGrafik(*bereiche), ElementsAre("90\nWerk"));
}

TEST_F(Matrix, HidesCostCentresWithoutAnyValue) {
    Benenne(Stelle(30), "Lager");
    Benenne(Stelle(40), "Labor");
    // A plan and no actual value: whether cost centre 40 is empty depends on which columns are
    // shown.
    Setze(40, 200, {0, 0, 25}, Wertindex::Plan);
    const auto istUndPlan = Waechter({Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan)});
    const auto bericht = Bericht(Auswertung("100,200", "10-40", istUndPlan));
    ASSERT_EQ(bericht->Init(), 0);
    // Only actual values are shown, so 40 is as empty as 30. Hidden columns keep their place with
    // width 0 but are left out of the charts.
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 9, 9, 0, 0));
    EXPECT_THAT(InGrafik(*bericht), SizeIs(2));
    TGraphList grafik;
    bericht->RefreshGraphicList(grafik, GraphTypeInfo::AsReport);
    EXPECT_EQ(grafik.GetPointCount(), 2);

    // The laboratory has a plan only: a group goes as a whole or not at all.
    ASSERT_EQ(host.Kreis().SetKStGrouping(true), 0);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 9, 9, 9, 9, 0, 0, 9, 9));

    // It comes back with its first value.
    Setze(30, 200, {0, 0, 5});
    Ref<TKostFlexReportLine> zeile;
    // Computing this one line again is enough to bring the column back; Init does not run in
    // between.
    ASSERT_EQ(bericht->GetLineAt(zeile.Out(), 1, true), 0);
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 9, 9, 9, 9, 9, 9, 9, 9));

    // Costs that nobody planned have no deviation in percent, but they are there.
    (void)istUndPlan->ChangeSpalte(0, [](sSpalte& spalte) { spalte.art = ArtIstAbweichung; });
    ASSERT_EQ(host.Kreis().SetKStGrouping(false), 0);
    Setze(30, 200, {0, 0, 0});
    ASSERT_EQ(bericht->Init(), 0);
    // Cost centre 20 has revenue of 70 and no plan, so its percentage cannot be computed, yet its
    // column stays. Cost centre 30 was set back to 0 and is hidden again.
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 10, 10, 0, 10));
}

TEST_F(Matrix, ShowsNoColumnThatWasNotComputed) {
    const auto bericht = Bericht(Auswertung("100,200", "20", Waechter({Spalte(ArtWert, Wertart::Ist)})));
    host.progress.StopAt(50);
    EXPECT_EQ(bericht->Init(), Status::Stopped);
    // Width 0 would say that the column had been found empty, which takes a full run.
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 9)); // nobody knows yet whether it is empty
}

TEST_F(Matrix, KeepsQuantitiesWhenALineIsComputedAgain) {
    const auto bericht = Bericht({{10}, {20}, {90}});
    ASSERT_EQ(bericht->InitStructure(), 0);
    EXPECT_THAT(Zellen(*bericht, 2), ElementsAre("8", "0", "8")); // a structure has values here
    Setze(10, 300, {7, 7, 9}, Wertindex::Ist, 2024, 2);
    // Runs twice to show that a line is replaced and not added to: the second run must give 9
    // again and not 18, both for cost centre 10 and for the area above it.
    for (std::int32_t i = 0; i < 2; ++i) {
        Ref<TKostFlexReportLine> zeile;
        ASSERT_EQ(bericht->GetLineAt(zeile.Out(), 2, true), 0);
        EXPECT_THAT(Zellen(*bericht, 2), ElementsAre("9", "0", "9"));
    }
}

TEST_F(Matrix, LeavesZerosOfDocumentsBlankButInTheLastResult) {
    Kennzahl(950, "Subtraktion(Z100,Z200)");
    // Puts key figure 950 before row 100, so that the last result is not the last line.
    const auto auswertung = Auswertung("200,900,950,100", "10,20", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    const auto bericht = Bericht(auswertung);
    Setze(20, 100, {0, 0, 0});
    (void)bericht->SetPrintMod(vxPrintMod::ReportFile);
    ASSERT_EQ(bericht->Init(), 0);
    for (std::int32_t zeile = 0; zeile < 4; ++zeile)
        EXPECT_EQ(Zellen(*bericht, zeile)[1], zeile == 2 ? "0" : "") << zeile;
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 8, 8));
    bericht->SetShowNumbers(false);
    EXPECT_THAT(Breiten(*bericht), ElementsAre(19, 8, 8));
}

TEST_F(Matrix, HasTheRowsOfTheirScheme) {
    const auto auswertung = Auswertung("", "10", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    const auto zeilen = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
    for (const std::uint32_t nummer : {100u, 0u, 200u, 900u})
        zeilen->AddTail({nummer, nummer == 200 ? std::uint32_t{TKostLayoutSchema::Seitenvorschub} : 0});
    auswertung->SetSchemen(zeilen.Get(), nullptr, nullptr);
    const auto bericht = Bericht(auswertung);
    ASSERT_EQ(bericht->Init(), 0);
    // Four entries give five lines: 100, the empty line, 200, its page break and 900. The break is
    // a line behind the row that asks for it, and this moves 900 to index 4.
    ASSERT_EQ(bericht->GetRowCount(), 5);
    EXPECT_THAT(Zellen(*bericht, 1), ElementsAre("")); // an empty line
    EXPECT_FALSE(bericht->Zeilen()[2]->IsChangePage());
    EXPECT_TRUE(bericht->Zeilen()[3]->IsChangePage());
    bericht->SetHideRange(-4); // the key figure folds the rows that it sums up
    (void)bericht->SetPrintMod(vxPrintMod::Print);
    EXPECT_TRUE(bericht->Zeilen()[0]->IsHide());
}

TEST_F(Matrix, HasNoColumnThatItsUserMayNotSee) {
    Ref<TKostStelle> fertigung, vertrieb;
    ASSERT_EQ(host.Kreis().GetStelle(fertigung.Out(), 10), 0);
    ASSERT_EQ(host.Kreis().GetStelle(vertrieb.Out(), 20), 0);
    LogInBerta({20});
    // Opens the area down to its members, which must not reveal more than the user may see.
    constexpr std::uint32_t offen = TKostLayoutSchema::Detailed | TKostLayoutSchema::Expanded;
    const auto gesamt = Bericht(Auswertung("100", "", Spalten({Spalte(ArtWert, Wertart::Ist)})));
    const auto alle = MakeRef<TKostLayoutSchema>(std::uint32_t{TKostLayoutSchema::GesamtZuerst},
                                                 TKostLayoutSchema::Stellen, host.Kreis());
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(gesamt->GetAuswertung(auswertung.Out()), 0);
    // The definition is the one that the report holds, so its columns are now all cost centres
    // with a total in front.
    auswertung->SetSchemen(nullptr, alle.Get(), nullptr);
    for (const auto& bericht : {Bericht({{10}, {20}, {90}}), Bericht({{90, 0, offen}}), gesamt}) {
        ASSERT_EQ(bericht->Init(), 0);
        // The three ways to ask, by number, through the area and with a total, end with the same
        // single column. A total of 1270 beside her own 70 would give away the 1200 of cost centre
        // 10.
        EXPECT_THAT(Kopf(*bericht, 2), ElementsAre("20"));
        EXPECT_THAT(Zellen(*bericht, 0), ElementsAre("70"));
    }
    gesamt->SetKostenstelle(vertrieb.Get());
    EXPECT_EQ(gesamt->Init(), 0);
    gesamt->SetKostenstelle(fertigung.Get());
    EXPECT_EQ(gesamt->Init(), -1);
    // The failed run also takes away the column of 20 from the run before.
    EXPECT_EQ(gesamt->AnzahlWertspalten(), 0);

    host.users.Grant("Berta", "KOST/Berechtigung für alle Kostenstellen");
    // A new report, since the other one is still set to cost centre 10.
    const auto mitGesamt = Bericht(auswertung);
    ASSERT_EQ(mitGesamt->Init(), 0);
    EXPECT_THAT(Kopf(*mitGesamt, 2), ElementsAre("", "10", "20")); // the total has no number
}

TEST_F(Matrix, LeadsFromACellToItsCommentsAndVouchers) {
    const Ref<TKostWJ> wj = Wj();
    // Months count from 0, so 2 is March, as the date in the expected comment shows.
    constexpr std::int32_t istwerte = -1, monat = 2;
    TKostKommentare kommentare(host.Kreis(), 20, wj.Get());
    ASSERT_EQ(kommentare.SetKommentar("Messe", 100, monat, istwerte), 0);
    ASSERT_EQ(host.Kreis().SetKStGrouping(true), 0);
    const auto spalten = Spalten({Spalte(ArtWert, Wertart::Plan), Spalte(ArtWert, Wertart::Ist)});
    const auto bericht = Bericht(Auswertung("100,200", "10,20", spalten));
    bericht->SetWithComment(true);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(bericht->GetReportCommentList(),
                ElementsAre(TKostFlexReportDescr::Zellkommentar{20, {100, {2024, 3, 1}, monat, istwerte}}));
    // Each cost centre has plan and actual value in this order, so index 3 is the actual value of
    // 20, where the comment belongs.
    EXPECT_TRUE(bericht->Zeilen()[0]->Zellen()[3].kommentar);
    ASSERT_EQ(kommentare.SetKommentar("", 100, monat, istwerte), 0);
    // Brings the marks up to date for one cost centre, without another Init.
    bericht->KommentareGeaendert(20);
    EXPECT_THAT(bericht->GetReportCommentList(), IsEmpty());

    TKostBelegContainer belege;
    EXPECT_EQ(bericht->GetBelege(*bericht->Zeilen()[0], 3, belege), 0); // entered without vouchers
    EXPECT_EQ(belege.saldo, 70);
    EXPECT_EQ(bericht->GetBelege(*bericht->Zeilen()[1], 1, belege), 0);
    EXPECT_EQ(belege.saldo, 600);
    EXPECT_EQ(belege.bezugswert, 500);
    // Index 2 is the plan of 20. Vouchers exist for actual values only, so the call fails and does
    // not answer with an empty list.
    EXPECT_EQ(bericht->GetBelege(*bericht->Zeilen()[0], 2, belege), -1); // the plan has none
}

TEST_F(Matrix, ShowsAValueOfTheUsersChoice) {
    const auto bericht = Bericht({{10}, {20}});
    sSpalte eigene = Spalte(ArtWert, Wertart::Plan, ZeitJahr);
    // The first call changes nothing in the report but overwrites its argument with the column
    // shown at present. That is why eigene is filled again before the second call, which takes it
    // over.
    EXPECT_EQ(bericht->SetSpalte(eigene), -1); // tells what it shows
    EXPECT_EQ(eigene.op[0].wertart, Wertart::Ist);
    eigene = Spalte(ArtWert, Wertart::Plan, ZeitJahr);
    EXPECT_EQ(bericht->SetSpalte(eigene), 0);
    bericht->SetShowNumbers(false);
    ASSERT_EQ(bericht->Init(), 0);
    // 3900 is the plan of the whole year, no longer the 1200 of March.
    EXPECT_THAT(Zellen(*bericht, 0), ElementsAre("3900", "0"));
    EXPECT_THAT(Breiten(*bericht), ElementsAre(25, 9, 9)); // the user decides on numbers, too
    EXPECT_EQ(bericht->GetUeberschriftGraphik(), "Plan Betrag Jahr   per 3.2024");
    PtString titel;
    EXPECT_EQ(bericht->GetUeberschrift1(titel), 0);
    EXPECT_EQ(titel, "Plan 01.2024 - 12.2024");

    // Groups show the column scheme.
    ASSERT_EQ(host.Kreis().SetKStGrouping(true), 0);
    ASSERT_EQ(bericht->Init(), 0);
    // The column of the user's choice is set aside while groups are on, and so is the wish to hide
    // numbers: the column of width 8 is back.
    EXPECT_THAT(Zellen(*bericht, 0), ElementsAre("1200", "70"));
    EXPECT_THAT(Breiten(*bericht), ElementsAre(8, 25, 9, 9));
    EXPECT_EQ(bericht->GetUeberschriftGraphik(), "   per 3.2024");

    // With true the choice is dropped, and the argument tells that actual values are shown again.
    EXPECT_EQ(bericht->SetSpalte(eigene, true), -1); // begins anew
    EXPECT_EQ(eigene.op[0].wertart, Wertart::Ist);
}

TEST_F(Matrix, BeginsWithTheDefinitionThatIsOfferedForIt) {
    const auto ohne = Bericht(Ref<TKostAuswertung>());
    EXPECT_EQ(ohne->ReadXMLData(), -1); // the unit has none
    for (const std::uint32_t nummer : {1u, 2u}) {
        Ref<TKostAuswertung> auswertung;
        ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(nummer, auswertung.Out()), 0);
        // Both definitions get the first flag and only number 2 the second, which puts it before
        // number 1.
        Aendere(auswertung, [&](TKostAuswertung& neu) { neu.SetRelevantListen(true, nummer == 2); });
    }
    EXPECT_EQ(ohne->ReadXMLData(), 0);
    EXPECT_EQ(ohne->GetNrAW(), 2u);
    // A report that has a definition keeps it; reading again is refused and replaces nothing.
    EXPECT_EQ(ohne->ReadXMLData(), -1); // it has one
    EXPECT_EQ(Bericht(Ref<TKostAuswertung>())->FillReportByXML(nullptr), 0);
    EXPECT_EQ(ohne->WriteXMLData(), -1); // there is nothing to remember
}

TEST_F(Matrix, SaysWhenItHasNoRoomForAllCostCentres) {
    const auto bericht = Bericht({{10}});
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(bericht->GetAuswertung(auswertung.Out()), 0);
    constexpr std::int32_t platz = 16382;
    // The entry for 10 and 16382 more make 16383, one too many. Repeated entries have a column
    // each, so one cost centre is enough to fill the report.
    for (std::int32_t i = 0; i < platz; ++i) auswertung->Stellen()->AddTail({20});
    ASSERT_EQ(bericht->Init(), 0);
    // The report is cut to the room it has and still succeeds; only the warning tells that the
    // last column is missing.
    EXPECT_EQ(bericht->AnzahlWertspalten(), platz);
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("Die Auswertung zeigt nur die ersten 16382 von 16383 Spalten."));
}
