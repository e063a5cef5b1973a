/*
 * Checks three reports that pick their cost centres by category, here by region, instead of by the
 * layout in their definition. The fixture sets up regions, cost centres and values; a test then
 * builds a report, chooses regions in the report's own definition and calls Init again before it
 * reads the result. Besides the text, the tests cover what must stay untouched in a stored
 * definition, what a request can select, and what a user with limited rights gets to see.
 */
#include "reports/kategorienberichte.h"

#include "betrieb.h"
#include "costcentres/kostcategories.h"
#include "fwcore/xmltree.h"
#include "reports/berichte.h"
#include "values/belegliste.h"

using testing::ElementsAre;
using testing::SizeIs;

// Two cost centres in the north and one in the south. The fiscal year begins in July.
class Kategorien : public Berichtstest {
protected:
    static constexpr std::int32_t Region = 2;
    static constexpr PtDate august{2024, 8, 31};

    Kategorien()
        : Berichtstest(7) {
        Benenne(Zeile(100, TKostZeile::Kostenart), "Umsatz");
        Benenne(Zeile(200, TKostZeile::Kostenart), "Material");
        Benenne(Zeile(300, TKostZeile::Statistik), "Mitarbeiter");
        TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
        kategorien.SetVisible(Region, true);
        kategorien.SetTitle(Region, "Region");
        // Receives each new category in turn; the tests don't need the objects. The regions are
        // numbered in the order they are added: Nord 1, Süd 2, West 3. Choices and cost centres
        // refer to these numbers.
        Ref<TKostCategory> wert;
        for (const char* const name : {"Nord", "Süd", "West"})
            EXPECT_EQ(kategorien.GetKostCategories(Region)->AddNew(wert.Out(), name), 0);
        const struct {
            std::int32_t nummer;
            const char* name;
            std::uint32_t region;
        } stellen[] = {{10, "Fertigung", 1}, {20, "Vertrieb", 2}, {30, "Lager", 1}};
        for (const auto& eine : stellen)
            Aendere(Stelle(eine.nummer), [&](TKostStelle& stelle) {
                stelle.SetBezeichnung(eine.name);
                stelle.SetKostCategory(Region, eine.region);
            });
        // The area has no region. It serves as the definition's own selection, which the reports
        // have to replace.
        Benenne(Stelle(90, {10, 20}), "Werk");

        // September's 9000 lies after the report date and must not show up. August has 1100, and
        // the year to date 1000 + 1100 = 2100.
        Setze(10, 100, {1000, 1100, 9000});
        Setze(20, 100, {50, 60});
        Setze(30, 200, {400, 500});
        Setze(10, 300, {7, 8}, Wertindex::Ist, 2024, 2);
    }

    // August and the year to date; the definition's own cost centre is the area.
    Ref<TKostAuswertung> Definition() {
        return Auswertung(
            "100-300", "90",
            Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr)}));
    }
    Ref<TKostFlexReportDescr> Bericht(std::int32_t art, const Ref<TKostAuswertung>& auswertung) {
        Ref<TKostFlexReportDescr> bericht;
        EXPECT_EQ(CreateBericht(host.Kreis(), art, auswertung.Get(), august, 0, bericht.Out()), 0);
        return bericht;
    }
    // As the host lets its user choose: "1;3" are the north and the west.
    static void Waehle(const TKostFlexReportDescr& bericht, const PtString& regionen) {
        // The choice goes to the definition that the report hands out, not to the one it was
        // created with. It takes effect with the next Init.
        Ref<TKostAuswertung> eigene;
        ASSERT_EQ(bericht.GetAuswertung(eigene.Out()), 0);
        eigene->Stellen()->SetKostCategoriesSelection(PtString(Region) + ":" + regionen);
    }
    // Reads the cost centres from the layout after Init. The total counts as an entry of its own.
    static std::vector<std::uint32_t> Stellen(TKostFlexReportDescr& bericht) {
        Ref<TKostLayoutSchema> stellen;
        EXPECT_EQ(bericht.GetKStLayout(stellen.Out()), 0);
        std::vector<std::uint32_t> nummern;
        for (const auto& stelle : stellen->GetListIncl()) nummern.push_back(stelle.nummer);
        return nummern;
    }
};

TEST_F(Kategorien, ShowTheirCostCentresAndTheTotalOfThem) {
    // All three show the north, so Vertrieb is missing from the totals too: August's Umsatz is
    // 1100 and not 1160. The first report has the total before its cost centres and uses just the
    // month's column. The others have it at the end and show both columns, 1100 and 2100.
    const struct {
        std::int32_t art;
        std::vector<PtString> text;
        std::vector<std::string> marken;
    } berichte[] = {
        {KostenstellenuebersichtKategorien,
         {"Kategorien KSt-Übersicht nach Kategorien*", "Ist per 08.2024", " ; ; ;'10;'30",
          " ; ;GESAMT;Fertigu.;Lager", "100;Umsatz;1100;1100;0", "200;Material;500;0;500",
          "300;Mitarbeiter;8;8;0"},
         {"", "", ""}},
        {KostenartenlisteKategorien,
         {"Kategorien KoA-Info nach Kategorien*", "", ";; ; ;Ist;Ist", ";; ; ;'08.2024;'-08.24",
          "100;Umsatz;10;Fertigung;1100;2100", "100;Umsatz;30;Lager;0;0", "100;Umsatz; ;GESAMT;1100;2100",
          "200;Material;10;Fertigung;0;0", "200;Material;30;Lager;500;900", "200;Material; ;GESAMT;500;900",
          "300;Mitarbeiter;10;Fertigung;8;15", "300;Mitarbeiter;30;Lager;0;0",
          "300;Mitarbeiter; ;GESAMT;8;15"},
         {"G", "", "", "F", "K-", "=", "G", "", "", "F", "K-", "=", "G", "", "", "F", "K-"}},
        {KostenartenuebersichtKategorien,
         {"Kategorien KoA-Übersicht nach Kategorien*", "", " ; ;Ist; ; ;Ist; ; ",
          " ; ;'08.2024; ; ;'-08.24; ; ", " ; ;'100;'200;'300;'100;'200;'300",
          " ; ;Umsatz;Material;Mitarbe.;Umsatz;Material;Mitarbe.", "10;Fertigung;1100;0;8;2100;0;15",
          "30;Lager;0;500;0;0;900;0", " ;GESAMT;1100;500;8;2100;900;15"},
         {"", "", "F"}},
    };
    for (const auto& [art, text, marken] : berichte) {
        SCOPED_TRACE(ControlReportName(art));
        const auto bericht = Bericht(art, Definition());
        ASSERT_EQ(bericht->Init(), 0);
        // The three cost centres and their total, although the definition names the area 90.
        EXPECT_THAT(Stellen(*bericht), SizeIs(4)); // without choice all of them
        PtString titel, gewaehlt;
        EXPECT_EQ(bericht->GetUeberschrift(titel), 0);
        // The definition has no name here, so the title is that of the kind of report. A named one
        // gives its own name to the title instead.
        EXPECT_EQ(titel, ControlReportName(art));
        EXPECT_EQ(bericht->GetAdditionalInformation(gewaehlt), -1);

        Waehle(*bericht, "1");
        ASSERT_EQ(bericht->Init(), 0);
        EXPECT_EQ(Text(*bericht), text);
        EXPECT_EQ(Marken(*bericht), marken);
        // Drops the commands of the previous round, since the next check takes a command by its
        // index.
        host.excel.commands.clear();
        ASSERT_EQ(bericht->DoExcelExport(0, "bericht.xlsx"), 0);
        EXPECT_THAT(host.excel.commands.at(1).arguments, ElementsAre(text[0].Utf8(), text[1].Utf8(), ""));
        EXPECT_EQ(bericht->GetAdditionalInformation(gewaehlt), 0);
        EXPECT_EQ(gewaehlt, "* Region: Nord");
        EXPECT_EQ(bericht->HasActionHead(1, 0, 0, false) + bericht->HasActionHead(1, 1, 0, false), 0);

        Waehle(*bericht, "3"); // nobody is in the west
        ASSERT_EQ(bericht->Init(), 0);
        EXPECT_THAT(Stellen(*bericht), SizeIs(1)); // a total of nothing
    }
}

TEST_F(Kategorien, LeaveTheDefinitionAsItIs) {
    // A stored definition with a layout of its own, so that both can be compared after the report
    // has worked with them.
    Ref<TKostAuswertung> gespeicherte;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(5, gespeicherte.Out()), 0);
    const auto vorlage = Definition();
    Ref<TKostLayoutSchema> werk;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Stellen).CreateLayoutSchema(4, werk.Out()),
              0);
    Aendere(gespeicherte, [&](TKostAuswertung& neu) {
        neu.SetBezeichnung("Monat");
        neu.SetSchemen(vorlage->Zeilen(), werk.Get(), vorlage->Spalten());
    });
    const auto bericht = Bericht(KostenstellenuebersichtKategorien, gespeicherte);
    // Must land in the report's copy. Were the stored layout changed, each report that uses it
    // would be restricted to these regions.
    Waehle(*bericht, "1;2");
    PtString titel;
    EXPECT_EQ(bericht->GetUeberschrift(titel), 0);
    EXPECT_EQ(titel, "Monat nach Kategorien*");
    EXPECT_EQ(bericht->GetNrAW(), 5u);
    EXPECT_EQ(gespeicherte->Stellen(), werk.Get());
    EXPECT_EQ(werk->GetKostCategoriesSelection(), "");

    // Users may also rename it from here.
    Ref<TKostAuswertung> eigene;
    ASSERT_EQ(bericht->GetAuswertung(eigene.Out()), 0);
    // Stands in for the stored layout 4 and places the total first.
    EXPECT_EQ(eigene->Stellen()->GetNummer(), TKostLayoutSchema::GesamtZuerst);
    // The copy saves under the stored number 5, so the new name arrives there. Its temporary
    // layout must not: the stored definition still has to name layout 4 afterwards.
    Benenne(eigene, "Monatsbericht");
    Ref<TKostAuswertung> gelesene;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).Get(5, gelesene.Out()), 0);
    EXPECT_EQ(gelesene->GetBezeichnung(), "Monatsbericht");
    EXPECT_EQ(gelesene->Stellen()->GetNummer(), 4u);
    const auto alle = MakeRef<TKostLayoutSchema>(1000u, TKostLayoutSchema::Stellen, host.Kreis());
    // A layout other than the temporary one is a real choice and is stored.
    Aendere(eigene, [&](TKostAuswertung& neu) { neu.SetSchemen(nullptr, alle.Get(), nullptr); });
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).Get(5, gelesene.Out()), 0);
    EXPECT_EQ(gelesene->Stellen()->GetNummer(), 1000u); // the user chose others

    // Another definition is made its own as well, with what a request selects.
    QZXMLItem wunsch("item");
    wunsch.AddItem("auswahl", "0");
    wunsch.AddItem("auswertungsnummer", "5");
    wunsch.AddItem("kostcategoriesC", "2");
    for (const std::int32_t art : {KostenartenlisteKategorien, KostenartenuebersichtKategorien}) {
        const auto anderer = Bericht(art, {});
        EXPECT_EQ(anderer->FillReportByXML(&wunsch), 0);
        EXPECT_EQ(anderer->GetNrAW(), 5u);
        ASSERT_EQ(anderer->GetAuswertung(eigene.Out()), 0);
        // These two kinds put the total last, unlike the overview above.
        EXPECT_EQ(eigene->Stellen()->GetNummer(), TKostLayoutSchema::GesamtZuletzt);
        EXPECT_EQ(eigene->Stellen()->GetKostCategoriesSelection(), "* Region: Süd");
    }
}

// A total would tell what the others have.
TEST_F(Kategorien, ShowNoCostCentreThatTheirUserMayNotSee) {
    const auto bericht = Bericht(KostenstellenuebersichtKategorien, Definition());
    Waehle(*bericht, "1");
    ASSERT_EQ(bericht->Init(), 0);
    TKostBelegContainer belege;
    // Row 0 is Umsatz and column 0 the total of the north, so the balance is the 1100 of cost
    // centre 10.
    EXPECT_EQ(bericht->GetBelege(*bericht->Zeilen()[0], 0, belege), 0); // entered without vouchers
    EXPECT_EQ(belege.saldo, 1100);

    // She may see 20 and 30 but not 10. The reports are created after the login, so they work with
    // her rights.
    LogInBerta({20, 30});
    for (const std::int32_t art :
         {KostenstellenuebersichtKategorien, KostenartenlisteKategorien, KostenartenuebersichtKategorien}) {
        const auto ihrer = Bericht(art, Definition());
        ASSERT_EQ(ihrer->Init(), 0);
        // No entry for the total, unlike the four that a user with all rights gets.
        EXPECT_THAT(Stellen(*ihrer), ElementsAre(20, 30));
        Waehle(*ihrer, "1");
        ASSERT_EQ(ihrer->Init(), 0);
        // The north has 10 and 30. Choosing it narrows what she may see and never brings 10 back.
        EXPECT_THAT(Stellen(*ihrer), ElementsAre(30));
    }
}
