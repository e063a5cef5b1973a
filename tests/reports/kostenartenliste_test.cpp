/*
 * Checks the list that gives each row a block of its own, with a head and a line for each cost
 * centre. The tests build a definition from rows, cost centres and columns, make a report of March
 * 2024 from it and call Init, which must succeed before lines can be compared. Aufbau then reduces
 * the lines to short marks, so that a whole page layout fits into one expected list. Further tests
 * follow sorting, column widths, charts, the remembered choice and the rights of a user. The last
 * one sets this list beside its counterpart by cost centre.
 */
#include "reports/kostenartenliste.h"

#include "betrieb.h"
#include "fwcore/xmltree.h"
#include "reports/kostenstellenliste.h"
#include "utilbox/graphlist.h"

using testing::ElementsAre;
using testing::IsEmpty;

class Kostenarten : public Betrieb {
protected:
    using Texte = std::vector<PtString>;

    Ref<TKoAReportDescr> Bericht(const Ref<TKostAuswertung>& auswertung) {
        return MakeRef<TKoAReportDescr>(host.Kreis(), auswertung.Get(), PtDate{2024, 3, 31}, 0);
    }
    Ref<TKoAReportDescr> Bericht(const char* zeilen, const char* stellen) {
        return Bericht(Auswertung(zeilen, stellen, Spalten({Spalte(ArtWert, Wertart::Ist)})));
    }
    Ref<TKostZeile> FindZeile(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        return zeile;
    }
    // Heads of rows as "100:", cost centres with what is bold (F) or in charts (+), the gap behind an area
    // (~) and the end of a page (=).
    static Texte Aufbau(TKostFlexReportDescr& bericht) {
        // Lines with number 0 are told apart by what they do. The page break is tested before
        // hiding, and a line that is neither becomes "?", which no expected list contains.
        Texte zeilen;
        for (const auto& zeile : bericht.Zeilen()) {
            const bool grafik = zeile->format & TKostLayoutSchema::Grafik;
            if (zeile->nummer)
                zeilen.push_back(PtString(zeile->nummer) + (zeile->IsGruppenkopf() ? ":" : "") +
                                 (zeile->IsBold() ? "F" : "") + (grafik ? "+" : ""));
            else
                zeilen.push_back(zeile->IsChangePage() ? "=" : zeile->IsHide() ? "~" : "?");
        }
        return zeilen;
    }
    static PtString ZweiterTitel(TKostFlexReportDescr& bericht) {
        PtString titel;
        EXPECT_EQ(bericht.GetUeberschrift1(titel), 0);
        return titel;
    }
};

TEST_F(Kostenarten, HaveABlockOfCostCentresEach) {
    Zeile(150, TKostZeile::Kostenart); // without values
    Zeile(160, TKostZeile::Text);
    // Row 160 is a text row and gets no block, although the range 100-200 covers it. Leaving out
    // what is empty works on two levels: row 150 goes with its head and page break, and row 200
    // only loses cost centre 20. An area is drawn in charts only where its members are not listed,
    // or they would count twice.
    const struct {
        const char *was, *zeilen, *stellen;
        bool ohneLeere;
        Texte aufbau;
    } faelle[] = {
        {"all",
         "100-200",
         "10,20,90",
         false,
         {"100:", "10+", "20+", "90F", "~", "=", "150:", "10+", "20+", "90F", "~", "=", "200:", "10+", "20+",
          "90F", "~"}},
        {"with values",
         "100-200",
         "10,20,90",
         true,
         {"100:", "10+", "20+", "90F", "~", "=", "200:", "10+", "90F", "~"}},
        {"areas only", "100", "90", false, {"100:", "90+", "~"}},
        {"none", "150", "10,20,90", true, {}},
        {"cost centres that there are not", "100", "77", false, {}},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.was);
        const auto bericht = Bericht(fall.zeilen, fall.stellen);
        bericht->SetNoEmptyLines(fall.ohneLeere);
        ASSERT_EQ(bericht->Init(), 0);
        EXPECT_EQ(Aufbau(*bericht), fall.aufbau);
        // The title names the row of the first block, so a report without lines has none.
        EXPECT_EQ(ZweiterTitel(*bericht), fall.aufbau.empty() ? "" : "100 Umsatz");
    }

    const auto bericht = Bericht("100-200", "10,20,90");
    bericht->SetZeile(FindZeile(150).Get());
    bericht->SetNoEmptyLines(true);
    ASSERT_EQ(bericht->Init(), 0);
    // A row chosen by itself keeps its head even when all its cost centres are left out, unlike
    // the same row in the case "none" above.
    EXPECT_THAT(Aufbau(*bericht), ElementsAre("150:")); // which was asked for
}

TEST_F(Kostenarten, AreSortedEachByItself) {
    // Now the two rows differ in their order: 1200 for 10 and 70 for 20 in row 100, but 600 and
    // 900 in row 200. The larger value comes first, and heads and page break stay in place.
    Setze(20, 200, {0, 0, 900});
    const auto bericht = Bericht("100,200", "10,20");
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_EQ(bericht->SortPerCol(0, 1), 0);
    EXPECT_THAT(Aufbau(*bericht), ElementsAre("100:", "10+", "20+", "=", "200:", "20+", "10+"));
    // The definition has a single value column, with index 0, so there is nothing to sort by at
    // index 1.
    EXPECT_EQ(bericht->SortPerCol(1, 1), -2);
}

TEST_F(Kostenarten, ShowWhoIsResponsible) {
    Ref<TKostStelle> fertigung;
    ASSERT_EQ(host.Kreis().GetStelle(fertigung.Out(), 10), 0);
    Aendere(fertigung, [](TKostStelle& stelle) { stelle.SetVerantwortlicher("Frau Osterloh"); });
    const auto bericht = Bericht("100", "10,20");
    ASSERT_EQ(bericht->Init(), 0);
    // Init has run once, before the loop: the switches for names, numbers and print mode act on
    // the lines that exist. Without numbers the name column takes 25 instead of 24, and in a
    // report file the text columns have 17 each.
    const struct {
        bool verantwortliche, nummern;
        vxPrintMod modus;
        std::vector<std::int32_t> breiten;
        Texte texte;
    } faelle[] = {
        {false, true, vxPrintMod::Screen, {9, 24, 9}, {"10", "Fertigung"}},
        {true, true, vxPrintMod::Screen, {9, 24, 25, 9}, {"10", "Fertigung", "Frau Osterloh"}},
        {true, false, vxPrintMod::Screen, {25, 25, 9}, {"Fertigung", "Frau Osterloh"}},
        {true, false, vxPrintMod::ReportFile, {17, 17, 9}, {"Fertigung", "Frau Osterloh"}},
        {false, false, vxPrintMod::ReportFile, {17, 9}, {"Fertigung"}},
    };
    for (const auto& fall : faelle) {
        bericht->SetShowKStVerantwortlicher(fall.verantwortliche);
        bericht->SetShowNumbers(fall.nummern);
        bericht->SetPrintMod(fall.modus);
        std::vector<std::int32_t> breiten;
        for (std::int32_t col = 0; col < bericht->GetAnzahlSpalten(); ++col) {
            std::int32_t dezimalen = 0, stil = 0;
            bericht->GetSpaltenFormat(col, breiten.emplace_back(), dezimalen, stil);
        }
        EXPECT_EQ(breiten, fall.breiten);
        const Ref<TKostFlexReportLine>& zeile = bericht->Zeilen()[1];
        Texte texte;
        // Reads texts until a column has none. The number of texts is then the index of the first
        // value column, which is read as a number below and has to be 1200 whatever text columns
        // stand before it.
        for (PtString text; zeile->GetWert(static_cast<std::int32_t>(texte.size()), text).Ok();)
            texte.push_back(text);
        EXPECT_EQ(texte, fall.texte);
        double wert = 0;
        std::int32_t status = 0;
        EXPECT_EQ(zeile->GetWert(static_cast<std::int32_t>(texte.size()), wert, status), 0);
        EXPECT_EQ(wert, 1200);
    }
}

TEST_F(Kostenarten, AreDrawnWithTheirCostCentres) {
    sSpalte ist = Spalte(ArtWert, Wertart::Ist);
    ist.grafik = 1;
    const auto bericht = Bericht(Auswertung("100,200", "10,20,90", Spalten({ist})));
    // Narrows the report to one of the two rows of its definition, which is why the title of the
    // chart can name the row.
    bericht->SetZeile(FindZeile(200).Get());
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_EQ(bericht->GetUeberschriftGraphik(), "Material per 3.2024");
    TGraphList liste;
    bericht->RefreshGraphicList(liste, GraphTypeInfo::AsReport);
    EXPECT_EQ(liste.GetPointCount(), 2); // neither the row nor the area that adds them up
    double wert = 0;
    PtString name;
    ASSERT_EQ(liste.GetValue(0, 0, wert, name), 0);
    EXPECT_EQ(name, "10 Fertigung");
    EXPECT_EQ(wert, 600);

    const auto mehrere = Bericht(Auswertung("100,200", "10", Spalten({ist})));
    ASSERT_EQ(mehrere->Init(), 0);
    TGraphList beide;
    mehrere->RefreshGraphicList(beide, GraphTypeInfo::AsReport);
    ASSERT_EQ(beide.GetValue(1, 0, wert, name), 0);
    // With two rows the name of a cost centre would appear twice, so the row is put before it.
    // Cost centre 10 is the only one here, and point 1 belongs to the second row.
    EXPECT_EQ(name, "200 Material: 10 Fertigung");
}

TEST_F(Kostenarten, RememberRowAndDefinition) {
    for (const std::uint32_t nummer : {1u, 2u}) {
        Ref<TKostAuswertung> auswertung;
        ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(nummer, auswertung.Out()), 0);
    }
    Ref<TKostAuswertung> zweite;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).Get(2, zweite.Out()), 0);
    Zeile(50, TKostZeile::Text);
    const auto alt = Zeile(250, TKostZeile::Kostenart);
    const auto bericht = Bericht(zweite);
    bericht->SetZeile(alt.Get());
    ASSERT_EQ(bericht->WriteXMLData(), 0);

    // Starts without a definition, so both the row and the definition have to come from what was
    // stored.
    const auto gemerkt = [&] {
        const auto neuer = Bericht(Ref<TKostAuswertung>());
        EXPECT_EQ(neuer->ReadXMLData(), 0);
        Ref<TKostZeile> zeile;
        EXPECT_EQ(neuer->GetZeile(zeile.Out()), 0);
        return std::pair(zeile->GetNummer(), neuer->GetNrAW());
    };
    EXPECT_EQ(gemerkt(), std::pair(250u, 2u));
    ASSERT_EQ(alt->LockObject(), 0);
    ASSERT_EQ(alt->DeleteDBObj(), 0);
    // The remembered row no longer exists. Row 50 has the lowest number but is a text row and is
    // passed over; the definition stays remembered.
    EXPECT_EQ(gemerkt(), std::pair(100u, 2u)); // the first that has values

    // A document says which rows it shows.
    QZXMLItem wunsch("item");
    wunsch.AddItem("auswahl", "1");
    wunsch.AddItem("koa", "200");
    wunsch.AddItem("kst", "20");
    const auto imDokument = Bericht(Ref<TKostAuswertung>());
    EXPECT_EQ(imDokument->FillReportByXML(&wunsch), 0);
    Ref<TKostZeile> zeile;
    // The rows wanted by the document are not a single chosen row, so there is none to return.
    EXPECT_EQ(imDokument->GetZeile(zeile.Out()), -1);
    // One that says nothing shows the unit's first definition, which has no rows here.
    const auto ohneWunsch = Bericht(Ref<TKostAuswertung>());
    EXPECT_EQ(ohneWunsch->FillReportByXML(nullptr), 0);
    EXPECT_EQ(ohneWunsch->GetNrAW(), 1u);
    EXPECT_EQ(ohneWunsch->GetZeile(zeile.Out()), 0);

    // All rows of the definition.
    ASSERT_EQ(Bericht(zweite)->WriteXMLData(), 0);
    bericht->SetZeile(FindZeile(200).Get());
    EXPECT_EQ(bericht->ReadXMLData(), 0);
    // The row was written as not chosen, and reading that back clears the 200 set just before
    // instead of keeping it.
    EXPECT_EQ(bericht->GetZeile(zeile.Out()), -1);
}

TEST_F(Kostenarten, ShowNoCostCentreThatTheirUserMayNotSee) {
    Ref<TKostStelle> fertigung;
    ASSERT_EQ(host.Kreis().GetStelle(fertigung.Out(), 10), 0);
    LogInBerta({20});

    const auto bericht = Bericht("100", "10,20,90");
    ASSERT_EQ(bericht->Init(), 0);
    // Area 90 is missing along with 10, as Berta was given cost centre 20 only.
    EXPECT_THAT(Aufbau(*bericht), ElementsAre("100:", "20+"));
    // A total of all would tell her what the others have.
    const auto mitGesamt = MakeRef<TKostLayoutSchema>(std::uint32_t{TKostLayoutSchema::GesamtZuletzt},
                                                      TKostLayoutSchema::Stellen, host.Kreis());
    const auto auswertung = Auswertung("100", "10", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    // Replaces the scheme of cost centres alone; the head expected below shows that row 100 is
    // still there.
    auswertung->SetSchemen(nullptr, mitGesamt.Get(), nullptr);
    bericht->SetAuswertung(auswertung.Get());
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Aufbau(*bericht), ElementsAre("100:", "20+"));

    QZXMLItem wunsch("item");
    wunsch.AddItem("auswahl", "1");
    wunsch.AddItem("kst", "10");
    ASSERT_EQ(bericht->FillReportByXML(&wunsch), 0);
    ASSERT_EQ(bericht->Init(), 0);
    // A document that names a hidden cost centre gets an empty report and no error. Choosing the
    // same one directly makes Init fail.
    EXPECT_THAT(Aufbau(*bericht), IsEmpty());
    bericht->SetKostenstelle(fertigung.Get());
    EXPECT_EQ(bericht->Init(), -1);
}

// Its only cost centre needs no title, a row does.
using KompakterBetrieb = Berichtstest;
// Starts from the plain Berichtstest and not from Betrieb, so that cost centre 1 is the only one
// when the project is made compact. Both lists use the same definition and differ in their title
// alone.
TEST_F(KompakterBetrieb, TitlesThePagesOfRows) {
    Benenne(Zeile(100, TKostZeile::Kostenart), "Umsatz");
    Stelle(1);
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);
    const auto auswertung = Auswertung("100", "1", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    const auto titel = [](TKostFlexReportDescr& bericht) {
        PtString text;
        EXPECT_EQ(bericht.Init(), 0);
        EXPECT_EQ(bericht.GetUeberschrift1(text), 0);
        return text;
    };
    TKoAReportDescr kostenarten(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    TKoLiReportDescr kostenstellen(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    EXPECT_EQ(titel(kostenarten), "100 Umsatz");
    EXPECT_EQ(titel(kostenstellen), "");
}
