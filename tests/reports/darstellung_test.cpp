// How reports look and how their host reads them: lines, names, headings, formats and charts.
#include "betrieb.h"
#include "reports/adhocauswertung.h"
#include "reports/berichte.h"
#include "reports/kostenartenliste.h"
#include "reports/kostenartenuebersicht.h"
#include "reports/kostenstellenliste.h"
#include "reports/kostenstellenuebersicht.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/graphlist.h"

using testing::ElementsAre;

// Builds small reports on the company of the base class and checks what a host gets from them: the
// order of lines, titles, column widths, folding, exports and chart data. The tests share the date
// maerz and mostly follow one path: define an analysis with rows, cost centres and columns, make a
// report from it, call Init, then ask for lines or texts. Settings changed after that take effect
// in some cases at once and in others with another Init, and the order of calls in the tests shows
// which.
class Darstellung : public Betrieb {
protected:
    using Texte = std::vector<PtString>;

    // Heading lines are numbered so that the last one is always 3: a report with two has 2 and 3,
    // one with four has 0 to 3. The size of the result therefore tells the number of heading lines
    // too.
    static Texte Kopf(TKostFlexReportDescr& bericht, std::int32_t col) {
        Texte texte;
        for (std::int32_t zeile = 4 - bericht.GetHeadLineCount(); zeile < 4; ++zeile)
            EXPECT_EQ(bericht.GetHeadLine(zeile, col, texte.emplace_back()), 0);
        return texte;
    }
    // One column of actual values is enough where a test is about lines or names and not about
    // amounts.
    Ref<TKostAuswertung> Istwerte(const char* zeilen = "100", const char* stellen = "10,20,90") {
        return Auswertung(zeilen, stellen, Spalten({Spalte(ArtWert, Wertart::Ist)}));
    }

    static constexpr PtDate maerz{2024, 3, 31};
};

TEST_F(Darstellung, LinesAreReadBothWays) {
    TKoAUebersichtReportDescr bericht(host.Kreis(), Istwerte().Get(), maerz, 0);
    ASSERT_EQ(bericht.Init(), 0);
    using Schritt = Status (TFlexReportDescr::*)(TFlexReportLine*&);
    // Pointers to the four methods let the table below spell out a walk, with 0 for a step that
    // must find no line.
    constexpr Schritt erste = &TFlexReportDescr::GetFirst, letzte = &TFlexReportDescr::GetLast,
                      vor = &TFlexReportDescr::GetNext, zurueck = &TFlexReportDescr::GetPrev;
    // The walk turns round at both ends. Behind the last line, going back yields 90 twice, as it
    // does after GetLast, and only then 20. After reading back to 10, a step forward fails, and
    // the next one back starts at 90 again.
    const std::pair<Schritt, std::uint32_t> schritte[] = {
        {vor, 0},     {erste, 10},   {vor, 20},     {vor, 90},     {vor, 0}, {zurueck, 90}, {zurueck, 90},
        {letzte, 90}, {zurueck, 90}, {zurueck, 20}, {zurueck, 10}, {vor, 0}, {zurueck, 90}, {erste, 10},
    };
    for (const auto& [schritt, nummer] : schritte) {
        // A new reference for each step, so that a failed one can't pass with the line of the step
        // before.
        Ref<TFlexReportLine> zeile;
        EXPECT_EQ((bericht.*schritt)(zeile.Out()), nummer ? 0 : -1);
        EXPECT_EQ(zeile ? zeile.As<TKostFlexReportLine>()->nummer : 0, nummer);
    }
}

TEST_F(Darstellung, ReportsAreCalledAfterTheirDefinition) {
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(5, auswertung.Out()), 0);
    // This report is never initialised: its names are read from the definition when asked for, so
    // the change of name below shows without Init.
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), maerz, 0, Planungsdokument);
    const auto namen = [&] {
        PtString titel;
        EXPECT_EQ(bericht.GetUeberschrift(titel), 0);
        return titel + "|" + bericht.GetBezeichnung();
    };
    EXPECT_EQ(namen(), "AuswertungNr. 5|Planung: Nr. 5");
    Aendere(auswertung, [](TKostAuswertung& neu) { neu.SetBezeichnung("Monat"); });
    EXPECT_EQ(namen(), "Monat|Planung: Monat");
    // A name given to the report itself goes before that of its definition.
    bericht.SetIndividuelleBezeichnung("Für die Bank");
    EXPECT_EQ(namen(), "Für die Bank|Planung: Für die Bank");
    for (const auto& [art, titel] : {std::pair(Planungsdokument, "Planung"),
                                     {Istwertedokument, "Istwerte"},
                                     {Kostenstellenliste, "Kostenstellenliste"}}) {
        // The analysis has no name here, so the first line of the text falls back to the title of
        // the kind of report.
        TKoLiReportDescr ohneNamen(host.Kreis(), Istwerte().Get(), maerz, 0, art);
        ASSERT_EQ(ohneNamen.Init(), 0);
        EXPECT_EQ(Text(ohneNamen)[0], titel);
    }
    TKoAUebersichtReportDescr ohne(host.Kreis(), nullptr, maerz, 0);
    // Without a definition there is nothing to compute and Init fails, but the report can still
    // say what kind it is.
    EXPECT_EQ(ohne.Init(), -1);
    EXPECT_EQ(ohne.GetBezeichnung(), "Kostenartenübersicht");
}

TEST_F(Darstellung, CostCentresHaveAPageOrAHead) {
    Ref<TKostStelle> fertigung;
    ASSERT_EQ(host.Kreis().GetStelle(fertigung.Out(), 10), 0);
    Aendere(fertigung, [](TKostStelle& stelle) {
        stelle.SetVerantwortlicher("Frau Osterloh");
        EXPECT_EQ(stelle.SetKommentar("Halle 2"), 0);
    });
    // The comment of a cost centre becomes a line only with this setting; it moves the rows behind
    // it down by one.
    ASSERT_EQ(host.Kreis().SetPrintKStMemo(true), 0);
    TKoLiReportDescr bericht(host.Kreis(), Istwerte().Get(), maerz, 0);
    PtString text;
    const auto zweiterTitel = [&] {
        EXPECT_EQ(bericht.GetUeberschrift1(text), 0);
        return text;
    };
    ASSERT_EQ(bericht.Init(), 0);
    // While each cost centre has a page, its name stands in the second title and its head line is
    // hidden, or it would appear twice.
    EXPECT_EQ(zweiterTitel(), "10 Fertigung (Frau Osterloh)");
    EXPECT_TRUE(bericht.Zeilen()[0]->IsHide());
    EXPECT_EQ(bericht.Zeilen()[1]->GetWert(0, text), 0);
    EXPECT_EQ(text, "Halle 2");
    EXPECT_TRUE(bericht.Zeilen()[3]->IsChangePage());
    Ref<TFlexReportLine> zeile;
    // Reading is what moves the second title on: once the last line was read, it names the last
    // cost centre.
    for (Status read = bericht.GetFirst(zeile.Out()); read.Ok(); read = bericht.GetNext(zeile.Out())) {
    }
    EXPECT_EQ(zweiterTitel(), "90 Werk");

    ASSERT_EQ(host.Kreis().SetChPgAusw(true), 0);
    // Lines are built by Init, so the new setting needs another one. Now the head lines carry the
    // names, in bold, and the second title is empty.
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(zweiterTitel(), "");
    EXPECT_FALSE(bericht.Zeilen()[0]->IsHide());
    EXPECT_TRUE(bericht.Zeilen()[0]->IsBold());
    EXPECT_FALSE(bericht.Zeilen()[3]->IsChangePage());
}

// They neither end a page nor head cost centres.
TEST_F(Darstellung, EmptyLinesOfASchemePartItsRows) {
    const auto zeilen = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
    // The number 0 stands for an empty line between the two rows.
    for (const std::uint32_t nummer : {100, 0, 200}) zeilen->AddTail({nummer, 0, 0});
    const auto auswertung = Istwerte("100", "10");
    auswertung->SetSchemen(zeilen.Get(), nullptr, nullptr);
    TKoLiReportDescr jeStelle(host.Kreis(), auswertung.Get(), maerz, 0);
    ASSERT_EQ(jeStelle.Init(), 0);
    // The head of the cost centre, row 100, the empty line and row 200: the empty one counts as a
    // line but gets no mark.
    EXPECT_THAT(Marken(jeStelle), ElementsAre("G", "", "", ""));
    TKoAReportDescr jeZeile(host.Kreis(), auswertung.Get(), maerz, 0);
    ASSERT_EQ(jeZeile.Init(), 0);
    // Two rows, each with a head and one cost centre, and a line between them make five. There is
    // no third G, so the number 0 doesn't start a group of its own.
    EXPECT_THAT(Marken(jeZeile), ElementsAre("G", "", "=", "G", ""));
}

TEST_F(Darstellung, LinesHaveTheShortNamesOfTheirUnit) {
    Ref<TKostStelle> fertigung;
    Ref<TKostZeile> umsatz;
    ASSERT_EQ(host.Kreis().GetStelle(fertigung.Out(), 10), 0);
    ASSERT_EQ(host.Kreis().GetZeile(umsatz.Out(), 100), 0);
    Aendere(fertigung, [](TKostStelle& stelle) {
        stelle.SetKurzBez("Fert.");
        stelle.SetVerantwortlicher("Frau Osterloh");
        EXPECT_EQ(stelle.SetKommentar("Halle 2"), 0);
    });
    Aendere(umsatz, [](TKostZeile& zeile) { zeile.SetKurzBez("Ums."); });
    ASSERT_EQ(host.Kreis().SetPrintKStMemo(true), 0);
    TKoLiReportDescr bericht(host.Kreis(), Istwerte("100,200", "10").Get(), maerz, 0);
    ASSERT_EQ(bericht.Init(), 0);
    Texte texte;
    // The three parts are joined with bars so that an empty one stays visible. The comment has
    // neither short name nor person, and a row without a short name stays empty instead of
    // repeating its long one.
    for (const auto& zeile : bericht.Zeilen())
        texte.push_back(zeile->GetBezeichnung() + "|" + zeile->GetKurzBez() + "|" + zeile->GetKStVerantw());
    EXPECT_THAT(texte,
                ElementsAre("Fertigung|Fert.|Frau Osterloh", "Halle 2||", "Umsatz|Ums.|", "Material||"));
}

// The host has a column of its own beside some reports.
TEST_F(Darstellung, TheWidthOfTheHostsColumnIsKeptWhereThereIsOne) {
    const struct {
        std::int32_t art, anfangs, danach;
    } faelle[] = {{Kostenstellenliste, 0, 0}, {Abweichungsanalyse, 0, 30}, {SchnellerfassungKStPlan, 69, 30}};
    for (const auto& fall : faelle) {
        TKoLiReportDescr bericht(host.Kreis(), Istwerte().Get(), maerz, 0, fall.art);
        EXPECT_EQ(bericht.GetColWidth(), fall.anfangs);
        // SetColWidth returns the width that holds afterwards, so a host learns from the result
        // whether its wish was taken: 30 where there is a column, 0 where there is none.
        EXPECT_EQ(bericht.SetColWidth(30), fall.danach);
        EXPECT_EQ(bericht.GetColWidth(), fall.danach);
    }
}

TEST_F(Darstellung, NothingIsExportedWhenTheUserStops) {
    TKoLiReportDescr bericht(host.Kreis(), Istwerte().Get(), maerz, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // The progress display breaks off halfway. The export must report this as Stopped, not as an
    // error, and leave no incomplete file behind.
    host.progress.StopAt(50);
    const TemporaryFolder ordner;
    EXPECT_EQ(bericht.WriteFile(ordner.Folder() / "bericht.csv"), Status::Stopped);
    EXPECT_FALSE(TFileSystemTool::ExistFile(ordner.Folder() / "bericht.csv"));
}

TEST_F(Darstellung, ColumnsHaveRoomForWhatTheyShow) {
    sSpalte leer = Spalte(ArtLeer, 0);
    // A blank column has no amounts to derive a width from, so it is as wide as its digits before
    // the point, here 4.
    leer.vorkomma = 4;
    const auto auswertung =
        Auswertung("100", "10", Spalten({Spalte(ArtWert, 0), Spalte(ArtIstAbweichung, 0), leer}));
    TKoLiReportDescr liste(host.Kreis(), auswertung.Get(), maerz, 0);
    TKoAUebersichtReportDescr uebersicht(host.Kreis(), auswertung.Get(), maerz, 0);
    ASSERT_EQ(liste.Init(), 0);
    ASSERT_EQ(uebersicht.Init(), 0);
    EXPECT_THAT(Breiten(liste), ElementsAre(8, 25, 9, 10, 4));
    // Only four widths: the overview leaves out the blank column that the list shows as its fifth.
    EXPECT_THAT(Breiten(uebersicht), ElementsAre(9, 24, 9, 10));
    for (TKostFlexReportDescr* const bericht :
         {static_cast<TKostFlexReportDescr*>(&liste), static_cast<TKostFlexReportDescr*>(&uebersicht)}) {
        // Widths are worked out when asked for, so both settings count without another Init. The
        // column of numbers goes, the names get 18 instead of 8 and 25 in the list, and its
        // amounts shrink by one, while those of the overview keep their width.
        bericht->SetPrintMod(vxPrintMod::ReportFile);
        bericht->SetShowNumbers(false);
    }
    EXPECT_THAT(Breiten(liste), ElementsAre(18, 8, 9, 4));
    EXPECT_THAT(Breiten(uebersicht), ElementsAre(17, 9, 10));
}

TEST_F(Darstellung, ColumnsTellTheirMonth) {
    // Month 13 stands for a year as a whole, also for the year to date. Quarter and total carry
    // the month of the report.
    const std::pair<std::uint16_t, PtDate> faelle[] = {{ZeitMonat, {2024, 3, 1}},
                                                       {ZeitLaufendesJahr, {2024, 13, 1}},
                                                       {ZeitJahr, {2024, 13, 1}},
                                                       {ZeitQuartal, {2024, 3, 1}},
                                                       {ZeitGesamt, {2024, 3, 1}}};
    std::vector<sSpalte> spalten;
    // Columns are added in the order of the cases, so that index i below means the same in both.
    for (const auto& fall : faelle) spalten.push_back(Spalte(ArtWert, Wertart::Ist, fall.first));
    const auto schema = Spalten(spalten);
    TKoLiReportDescr bericht(host.Kreis(), Auswertung("100", "10", schema).Get(), maerz, 0);
    ASSERT_EQ(bericht.Init(), 0);
    for (std::int32_t i = 0; i < std::ssize(faelle); ++i) {
        TKostFlexReportDescr::Spalteneigenschaften spalte;
        EXPECT_EQ(bericht.GetSpalteProps(i, spalte), 0);
        EXPECT_EQ(spalte.datum, faelle[i].second) << i;
    }

    // From a comment on a year to the columns that show it.
    std::int32_t position = 0;
    EXPECT_EQ(schema->GetColIdxPerProp(ZeitMonat, 0, position), 2);
    EXPECT_EQ(position, 0);
    // The search begins behind the given column, so -1 means from the start. Year to date counts
    // as a year too: the first hit is column 1, the next, from there, column 2, and behind that
    // nothing is left and the result is 0.
    EXPECT_EQ(schema->GetColIdxPerProp(ZeitJahr, -1, position), 1);
    EXPECT_EQ(position, 1);
    EXPECT_EQ(schema->GetColIdxPerProp(ZeitJahr, 1, position), 1);
    EXPECT_EQ(position, 2);
    EXPECT_EQ(schema->GetColIdxPerProp(ZeitJahr, 2, position), 0);
}

TEST_F(Darstellung, ReportsSpeakEnglish) {
    const Path ordner = host.folders.Folder(33) / "import/kost/modelle";
    // The folder must exist before the file of translations can be written into it.
    ASSERT_EQ(TFileSystemTool::MakePath(ordner), 0);
    std::string xml = "<daten>";
    for (const auto& [deutsch, englisch] : {std::pair("ist", "actual"), std::pair("ist-abw", "deviation"),
                                            std::pair("kostenstellenliste", "cost centre list")})
        xml += std::string("<titel name=\"") + deutsch + "\"><sprache id=\"0\">" + englisch +
               "</sprache></titel>";
    xml += "</daten>";
    ASSERT_EQ(TFileSystemTool::WriteBytes(ordner / "Language.xml", {xml.data(), xml.size()}), 0);
    // The language is switched on for the project once the file is there; the report is told
    // separately, by SetSprache.
    ASSERT_EQ(host.Project().SetSprachProps(0, true), 0);
    sSpalte differenz = Spalte(ArtSubtraktion, Wertart::Ist);
    differenz.titel[0] = "Diff.";
    // A title of one's own isn't in the file of translations, so the column brings its own one for
    // language 0.
    differenz.fremdtitel1.Set(0, "Delta");
    const auto auswertung = Auswertung(
        "100", "10", Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtIstAbweichung, 0), differenz}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), maerz, 0);
    bericht.SetSprache(0);
    ASSERT_EQ(bericht.Init(), 0);
    // Titles and number formats change, while the names of rows and cost centres stay as they were
    // entered. 1,200.00 is 200.00 above 1,000, and that makes the 20.00%.
    EXPECT_THAT(Text(bericht),
                ElementsAre("Cost centre list", "", ";; ; ;Actual;Deviation;Delta",
                            ";; ; ;'03.2024;'03.2024; ", "10;Fertigung;100;Umsatz;1,200.00;20.00%;200.00"));
}

TEST_F(Darstellung, LongNamesOfRowsAreCutOrBroken) {
    Benenne(Zeile(110, TKostZeile::Kostenart), "Abfallgebühren und Straßenreinig");
    Benenne(Zeile(120, TKostZeile::Kostenart), "Umsatz-Steuer 19");
    sSpalte breite10 = Spalte(ArtWert, Wertart::Ist);
    breite10.nachkomma = 1;
    TKoAUebersichtReportDescr bericht(host.Kreis(), Auswertung("110,120", "10", Spalten({breite10})).Get(),
                                      maerz, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Columns 0 and 1 belong to the cost centre, so the rows begin at 2. The name is cut to the
    // width of its column, with a full stop for what is missing.
    EXPECT_THAT(Kopf(bericht, 2), ElementsAre("110", "Abfallge."));
    bericht.SetPrintMod(vxPrintMod::PrintFullHeadings);
    // With full headings the same column keeps all 16 characters of the name.
    EXPECT_THAT(Kopf(bericht, 3), ElementsAre("120", "Umsatz-Steuer 19"));

    ASSERT_EQ(host.Project().SetKommune(true), 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Now there are four heading lines, all for the name, and the number is gone. The name breaks
    // at blanks, and a word that is still too long is cut after ten letters.
    EXPECT_THAT(Kopf(bericht, 2), ElementsAre("Abfallgebü.", " und", "Straßenrei.", ""));
    // A hyphen is a place to break as well and stays at the end of its line.
    EXPECT_THAT(Kopf(bericht, 3), ElementsAre("Umsatz-", "Steuer 19", "", ""));
}

TEST_F(Darstellung, AreasFoldTheirMembers) {
    Stelle(30); // stands behind the area
    // Each set of flags builds on the one before or beside it: offen is zu and Expanded, and the
    // last two add to offen where the area stands or that it is left out.
    constexpr std::uint32_t zu = TKostLayoutSchema::Detailed, offen = zu | TKostLayoutSchema::Expanded,
                            davor = offen | TKostLayoutSchema::AddParentBefore,
                            ohne = offen | TKostLayoutSchema::WithoutRange;
    using Marken = std::vector<std::pair<std::uint32_t, std::uint32_t>>;
    // The first case shows the difference between host and document: the host gets all four lines,
    // with marks for folding, while the document keeps only two of them. An area that stands
    // before its members or is left out has no marks at all.
    const struct {
        std::uint32_t flags;
        Marken marken;
        std::size_t imDokument;
    } faelle[] = {{zu, {{10, 0xA0}, {20, 0xA0}, {90, 0x40}, {30, 0}}, 2},
                  {offen, {{10, 0x60}, {20, 0x60}, {90, 0x80}, {30, 0}}, 4},
                  {davor, {{90, 0}, {10, 0}, {20, 0}, {30, 0}}, 4},
                  {ohne, {{10, 0}, {20, 0}, {30, 0}}, 3}};
    for (const std::int32_t art : {Kostenartenuebersicht, Kostenartenliste}) {
        for (const auto& fall : faelle) {
            // A new analysis for each case, as its scheme of cost centres differs.
            const auto auswertung = Istwerte();
            const auto stellen = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Stellen, host.Kreis());
            stellen->AddTail({90, 0, fall.flags});
            stellen->AddTail({30});
            auswertung->SetSchemen(nullptr, stellen.Get(), nullptr);
            Ref<TKostFlexReportDescr> bericht;
            ASSERT_EQ(CreateBericht(host.Kreis(), art, auswertung.Get(), maerz, 0, bericht.Out()), 0);
            // Calls Init itself, so that the second use below sees the lines built for the
            // document and not those of the first.
            const auto marken = [&] {
                EXPECT_EQ(bericht->Init(), 0);
                Marken gesetzt;
                // The list also has lines that aren't cost centres, such as heads; leaving these
                // out lets both kinds of report share the expected marks. Only the low twelve bits
                // of the format are compared.
                for (const auto& zeile : bericht->Zeilen())
                    if (zeile->IsStelle()) gesetzt.emplace_back(zeile->nummer, zeile->format & 0xFFF);
                return gesetzt;
            };
            EXPECT_EQ(marken(), fall.marken);
            EXPECT_EQ(bericht->IsColSortable(0), false); // that would tear them apart
            bericht->SetPrintMod(vxPrintMod::ReportFile);
            EXPECT_EQ(marken().size(), fall.imDokument);
        }
    }
}

TEST_F(Darstellung, KeyFiguresFoldTheirRowsAcrossPages) {
    const auto auswertung = Istwerte();
    const auto zeilen = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
    zeilen->AddTail({100, TKostLayoutSchema::Seitenvorschub});
    zeilen->AddTail({200});
    zeilen->AddTail({900});
    auswertung->SetSchemen(zeilen.Get(), nullptr, nullptr);
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), maerz, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // The page break behind row 100 takes a line of its own, so the key figure is at 4 and not at
    // 3. The calls below rely on that index.
    ASSERT_EQ(bericht.Zeilen()[4]->nummer, 900u);
    bericht.SetHideRange(-4);
    EXPECT_EQ(bericht.Zeilen()[1]->IsHide(), 0);
    bericht.SetPrintMod(vxPrintMod::Print);
    // Folding shows only in print, and there it reaches back over the page break to row 100. The
    // key figure itself stays.
    EXPECT_EQ(bericht.Zeilen()[1]->IsHide(), 1);
    EXPECT_EQ(bericht.Zeilen()[4]->IsHide(), 0);
}

// What a document shows before somebody opens it.
TEST_F(Darstellung, TheStructureHasAllLinesWithoutValues) {
    Benenne(Stelle(30), "Lager");
    Ref<TKostSpaltenSchema> spalten;
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateSpaltenSchema(3, spalten.Out()), 0);
    spalten->AddSpalte() = Spalte(ArtWert, Wertart::Ist);
    spalten->SetWaechter(true); // leaves out cost centres that show nothing
    TKoLiReportDescr bericht(host.Kreis(), Auswertung("100", "10-30", spalten).Get(), maerz, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Cost centre 30 has no values and is left out. The other two have a head and a row each, with
    // a line between them: 5. The structure has all three, so 3 heads, 3 rows and 2 lines between:
    // 8.
    EXPECT_EQ(bericht.GetRowCount(), 5);
    ASSERT_EQ(bericht.InitStructure(), 0);
    ASSERT_EQ(bericht.GetRowCount(), 8);
    for (const auto& zeile : bericht.Zeilen()) EXPECT_FALSE(zeile->Zellen()[0].HasWert());
    Ref<TKostFlexReportLine> zeile;
    ASSERT_EQ(bericht.GetLineAt(zeile.Out(), 4, true), 0);
    EXPECT_EQ(zeile->Zellen()[0].wert, 70);
}

// Nobody planned what cost centre 30 spent, so how far it is from the plan can't be computed. That is not
// nothing, while a blank column says nothing about anybody.
TEST_F(Darstellung, OnlyWhatShowsNothingIsLeftOut) {
    Stelle(30);
    // Only the third month has an amount, which is the one the report is about.
    Setze(30, 200, {0, 0, 700});
    Ref<TKostSpaltenSchema> spalten;
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateSpaltenSchema(3, spalten.Out()), 0);
    for (const std::uint16_t art : {ArtLeer, ArtIstAbweichung}) spalten->AddSpalte() = Spalte(art, 0);
    spalten->SetWaechter(true);
    TKoLiReportDescr bericht(host.Kreis(), Auswertung("200", "10-30", spalten).Get(), maerz, 0);
    bericht.SetNoEmptyLines(true);
    ASSERT_EQ(bericht.Init(), 0);
    std::vector<std::uint32_t> stellen;
    // Heads and hidden lines don't count. With a single row, a cost centre that is shown appears
    // once.
    for (const auto& zeile : bericht.Zeilen())
        if (zeile->HatAdresse() && !zeile->IsHide()) stellen.push_back(zeile->kst);
    // Cost centre 30 stays although its deviation has no result, and 20 goes although the blank
    // column is there for it too.
    EXPECT_THAT(stellen, ElementsAre(10, 30));
}

TEST_F(Darstellung, ChartsShowWhatWasRead) {
    sSpalte ist = Spalte(ArtWert, Wertart::Ist), plan = Spalte(ArtWert, Wertart::Plan);
    // Only columns marked like this are drawn; the subtraction isn't, so the chart has two series
    // for three columns.
    ist.grafik = plan.grafik = 1;
    const auto auswertung = Auswertung("100,200", "10", Spalten({ist, plan, Spalte(ArtSubtraktion, 0)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), maerz, 0);
    ASSERT_EQ(bericht.Init(), 0);
    PtString name;
    // Counted are the columns of the report, with number and name in front: 2 is the first amount,
    // 0 the number and 4 the subtraction, which has no chart.
    EXPECT_EQ(bericht.GetGraphicCol(2, name), 1);
    EXPECT_EQ(name, "Ist 03.2024");
    EXPECT_EQ(bericht.GetGraphicCol(0, name), 0);
    EXPECT_EQ(bericht.GetGraphicCol(4, name), 0);

    double wert = 0;
    const auto grafik = [&](GraphTypeInfo art) {
        TGraphList liste;
        bericht.RefreshGraphicList(liste, art);
        return liste;
    };
    const TGraphList alle = grafik(GraphTypeInfo::AsReport); // nobody has read a line
    EXPECT_EQ(alle.GetSeriesCount(), 2);
    ASSERT_EQ(alle.GetValue(1, 0, wert, name), 0);
    EXPECT_EQ(wert, 600);
    EXPECT_EQ(name, "Material");

    Ref<TFlexReportLine> zeile;
    ASSERT_EQ(bericht.GetFirst(zeile.Out()), 0);
    // The first line read is the head of the cost centre, which is no point in a chart; the second
    // is row 100.
    ASSERT_EQ(bericht.GetNext(zeile.Out()), 0);
    EXPECT_EQ(grafik(GraphTypeInfo::AsReport).GetPointCount(), 1);
    // A refresh uses up what was read, so a second one without reading in between finds nothing.
    EXPECT_EQ(grafik(GraphTypeInfo::AsReport).GetPointCount(), 0);
    ASSERT_EQ(bericht.GetNext(zeile.Out()), 0);
    // With a legend per line, the row becomes a series and gives it its name, where before it was
    // a point in the series of a column.
    const TGraphList rest = grafik(GraphTypeInfo::LegendPerLine);
    EXPECT_EQ(rest.GetSeriesCount(), 1);
    EXPECT_EQ(rest.GetLegend(0), "Material");
    ASSERT_EQ(rest.GetValue(0, 0, wert, name), 0);
    EXPECT_EQ(wert, 600);
}

// A share of no row, and the employees of several months, who don't add up.
TEST_F(Darstellung, ChartsShowNothingWhereTheReportHasNoAmount) {
    // The ban on adding up makes the year to date of this row have no amount: 7, 7 and 8 employees
    // are not 22.
    Aendere(Zeile(310, TKostZeile::Statistik),
            [](TKostArt& zeile) { zeile.SetKumulierungsverbotJahr(true); });
    Setze(10, 310, {7, 7, 8}, Wertindex::Ist, 2024, 2);
    const std::pair<const char*, sSpalte> faelle[] = {
        {"100", Spalte(ArtZeilenProzent, Wertart::Ist)},
        {"310", Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr)},
    };
    // Taken as a copy, because the column is marked for the chart below and the table is constant.
    for (auto [zeile, spalte] : faelle) {
        spalte.grafik = 1;
        TKoLiReportDescr bericht(host.Kreis(), Auswertung(zeile, "10", Spalten({spalte})).Get(), maerz, 0);
        ASSERT_EQ(bericht.Init(), 0);
        TGraphList liste;
        bericht.RefreshGraphicList(liste, GraphTypeInfo::AsReport);
        // Starts at -1, so that the 0 expected below must come from the chart.
        double wert = -1;
        PtString name;
        EXPECT_EQ(liste.GetValue(0, 0, wert, name), 0);
        EXPECT_EQ(wert, 0) << zeile;
    }
}

TEST_F(Darstellung, TheOverviewShowsOneValueOfEveryRow) {
    TKoAUebersichtReportDescr bericht(host.Kreis(), Istwerte().Get(), maerz, 0);
    // Before a column is set, the heading has only the date.
    EXPECT_EQ(bericht.GetUeberschriftGraphik(), "   per 3.2024");
    sSpalte spalte = Spalte(ArtWert, Wertart::Plan, ZeitJahr);
    // The refused call overwrites its argument with the column in use, so the planned year passed
    // in comes back as the actual month.
    EXPECT_EQ(bericht.SetSpalte(spalte), -1); // tells what it would show
    EXPECT_EQ(spalte.op[0].wertart, Wertart::Ist);
    EXPECT_EQ(spalte.op[0].zeitraum, ZeitMonat);
    spalte.op[0].zeitraum = ZeitLaufendesJahr;
    EXPECT_EQ(bericht.SetSpalte(spalte), 0);
    // The same column again changes nothing and is refused, so a host can tell whether it has to
    // redraw.
    EXPECT_EQ(bericht.SetSpalte(spalte), -1);
    EXPECT_EQ(bericht.GetUeberschriftGraphik(), "Ist  Betrag  lfd. Jahr   per 3.2024");
}

TEST_F(Darstellung, TheHeadOffersActions) {
    // No analysis and no Init are needed: what the head offers depends on the kind of report and
    // on the arguments.
    TKoLiReportDescr liste(host.Kreis(), nullptr, maerz, 0);
    TKoAUebersichtReportDescr uebersicht(host.Kreis(), nullptr, maerz, 0);
    TKoAReportDescr kostenarten(host.Kreis(), nullptr, maerz, 0);
    TKostAdHocReportDescr adHoc(host.Kreis(), maerz, 0);
    TBABReportDescr matrix(host.Kreis(), nullptr, maerz, 0);
    // Four arguments, then the answer of each of the five reports. Action 3, for example, is
    // offered by the list, the ad hoc report and the matrix, but by none of the five once gesperrt
    // is set.
    const struct {
        std::int32_t aktion, bereich, art;
        bool gesperrt;
        std::int32_t liste, uebersicht, kostenarten, adHoc, matrix;
    } faelle[] = {
        {0, 0, 0, true, 1, 0, 0, 0, 1},  {1, 0, 0, false, 0, 1, 1, 0, 0}, {3, 0, 0, false, 1, 0, 0, 1, 1},
        {3, 0, 0, true, 0, 0, 0, 0, 0},  {5, 0, 2, false, 1, 0, 1, 1, 0}, {5, 0, 3, false, 0, 0, 1, 0, 0},
        {6, 0, 3, false, 1, 0, 1, 1, 0}, {6, 0, 1, false, 0, 0, 1, 0, 0}, {2, 1, 0, true, 1, 0, 1, 0, 0},
        {3, 1, 0, false, 0, 1, 0, 0, 0}, {4, 0, 0, true, 0, 1, 1, 0, 0},  {4, 1, 0, true, 0, 0, 0, 0, 1},
    };
    for (const auto& fall : faelle) {
        EXPECT_EQ(liste.HasActionHead(fall.aktion, fall.bereich, fall.art, fall.gesperrt), fall.liste);
        EXPECT_EQ(uebersicht.HasActionHead(fall.aktion, fall.bereich, fall.art, fall.gesperrt),
                  fall.uebersicht);
        EXPECT_EQ(kostenarten.HasActionHead(fall.aktion, fall.bereich, fall.art, fall.gesperrt),
                  fall.kostenarten);
        EXPECT_EQ(adHoc.HasActionHead(fall.aktion, fall.bereich, fall.art, fall.gesperrt), fall.adHoc);
        EXPECT_EQ(matrix.HasActionHead(fall.aktion, fall.bereich, fall.art, fall.gesperrt), fall.matrix);
    }
}
