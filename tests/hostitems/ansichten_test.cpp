/*
 * Checks that views of a data cube show the same cost figures as the reports on the same postings,
 * and that their headings, choices and rights follow. The fixture sets up rows and cost centres
 * for three business years, a test adds postings and a stored report definition, and Lade makes a
 * view of it that is read back as text. Stehe has to choose the month before Lade, which otherwise
 * takes June 2024. Views read through the cube when they are asked, so a later Stehe, posting or
 * login changes what a loaded view answers.
 */
#include "fwcore/ansichten.h"
#include "fwcore/gui.h"
#include "fwcore/wuerfel.h"
#include "fwcore/wuerfelansicht.h"
#include "reports/berichte.h"
#include "reports/betrieb.h"
#include "reports/liquiditaetsvorschau.h"

using testing::ElementsAre;
using testing::SizeIs;

namespace {

// A dash stands for a figure that can't be told, while NichtsDa and whatever rounds to 0 give an
// empty text. Tests can tell a refused value from a missing one, but not a missing one from a
// zero.
std::string Zahltext(Status gefragt, double wert) {
    EXPECT_TRUE(gefragt.Ok() || wert == 0) << wert; // whoever doesn't look at the answer shows nothing else
    if (!gefragt.Ok() && gefragt != TDataInterface::NichtsDa) return "-";
    return IsNull(Gerundet(wert)) ? "" : std::string(PtString(Gerundet(wert)).Utf8());
}

std::string ZelltextOf(const TWuerfelAnsicht& ansicht, std::int32_t zeile, std::int32_t spalte) {
    double wert = 0;
    // Asked in a statement of its own: as an argument next to wert, the call might come after wert
    // had been copied, since the order of arguments is unspecified.
    const Status gefragt = ansicht.GetWert(zeile, spalte, wert);
    return Zahltext(gefragt, wert);
}

// Two cost centres; revenues are kept as negative amounts and shown without sign.
class Ansichten : public Berichtstest {
protected:
    explicit Ansichten(const Wirtschaftsjahre& jahre = {GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1}),
                                                        GanzesJahr({2025, 1, 1})})
        : Berichtstest(jahre) {
        // Row 100 is shown with its sign turned and is the base of the percentages of 200, 300 is
        // a statistic, and 900 adds 100 and 200. Row 400 has none of this, so most tests with a
        // single row use it.
        Zeile(400, TKostZeile::Kostenart);
        Aendere(Zeile(100, TKostZeile::Kostenart), [](TKostArt& neu) { neu.SetVorzUmkehr(true); });
        Aendere(Zeile(200, TKostZeile::Kostenart), [](TKostArt& neu) { neu.SetVerglZeile(100); });
        Zeile(300, TKostZeile::Statistik);
        Kennzahl(900, "Addition(Z100,Z200)");
        for (const std::int32_t kst : {10, 20}) Benenne(Stelle(kst), "Werk");
        // Views of actual months answer with a dash behind this date, so tests that need later
        // months move it first.
        EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 6, 30}), 0);
    }

    // A stored report definition of these rows, cost centres and columns, as settings of a view.
    PtString Definition(std::initializer_list<std::uint32_t> zeilen,
                        std::initializer_list<std::uint32_t> stellen, const std::vector<sSpalte>& spalten,
                        std::uint32_t basisBereich = 0) {
        // Definitions are numbered 1, 2 and so on in the order of the calls. Tests choose them by
        // these numbers, and m_definitionen is that of the latest one, on which
        // VergleicheMitBericht relies.
        const auto auswertung = Speichere(++m_definitionen, zeilen, stellen, spalten);
        Aendere(Ref<TKostSpaltenSchema>::Hold(auswertung->Spalten()),
                [&](TKostSpaltenSchema& schema) { schema.SetBasisBereich(basisBereich); });
        return PtString("<auswahl>0</auswahl><auswertungsnummer>") + m_definitionen + "</auswertungsnummer>";
    }

    // Views that are already loaded move on to the new month too, without another Lade.
    void Stehe(const PtDate& datum) { bereich = wuerfel->LoadBereich(10010, datum, 1); }
    Ref<TWuerfelAnsicht> Lade(const PtString& name, const PtString& einstellungen = {}) {
        // A test for another month calls Stehe first; only a bereich that is still 0 gets this
        // one.
        if (!bereich) Stehe({2024, 6, 30});
        auto ansicht = MakeRef<TWuerfelAnsicht>(*wuerfel, bereich);
        EXPECT_EQ(ansicht->Einstellungen().ReadText("<ansicht>" + einstellungen + "</ansicht>"), 0);
        EXPECT_EQ(ansicht->LoadAnsicht("Kost 1", name), 0) << name;
        return ansicht;
    }
    // Its values, "-" for what can't be told and nothing for 0. Headings and ends of pages are left out.
    static std::vector<std::string> Werte(TWuerfelAnsicht& ansicht) {
        // Reads whole rows by GetZeile, whereas ZelltextOf asks for single cells by GetWert, so
        // both ways are covered. Column 0 is the text and left out. Empty values keep their bar:
        // 100, nothing, nothing, 100 gives 100|||100.
        std::vector<std::string> zeilen;
        std::vector<TDataInterface::Antwort> werte;
        for (std::int32_t zeile = 0; zeile < ansicht.GetRowCount(); ++zeile) {
            if (ansicht.GetRowFormat(zeile).zelle.zeile.IsNone()) continue;
            ansicht.GetZeile(zeile, werte);
            std::string& text = zeilen.emplace_back();
            for (std::size_t spalte = 1; spalte < werte.size(); ++spalte)
                text += (spalte > 1 ? "|" : "") + Zahltext(werte[spalte].status, werte[spalte].wert);
        }
        return zeilen;
    }
    // The cost-centre list has the same figures, by cost centre and row.
    void VergleicheMitBericht(const PtDate& datum);

    Ref<TWuerfel> wuerfel = MakeRef<TWuerfel>();
    std::uint32_t bereich = 0;

private:
    std::uint32_t m_definitionen = 0;
};

using Zellen = std::map<std::pair<std::uint32_t, std::uint32_t>, std::vector<std::string>>;

// Keyed by cost centre and row, with values in the order of the columns. The overload for views
// gives the same shape, so the two compare without regard to headings or the order of lines.
Zellen ZellenOf(TKostFlexReportDescr& bericht) {
    Zellen zellen;
    for (const auto& zeile : bericht.Zeilen()) {
        if (!zeile->IsReihe()) continue;
        for (const auto& zelle : zeile->Zellen())
            zellen[{zeile->kst, zeile->zeile}].push_back(
                Zahltext(zelle.IsNichtBerechenbar() ? Status::Failed : Status::Done,
                         zelle.HasWert() ? zelle.wert : 0));
    }
    return zellen;
}

Zellen ZellenOf(const TWuerfelAnsicht& ansicht) {
    Zellen zellen;
    for (std::int32_t zeile = 0; zeile < ansicht.GetRowCount(); ++zeile) {
        const TIdentifikation& id = ansicht.GetRowFormat(zeile).zelle;
        if (id.zeile.IsNone()) continue;
        for (std::int32_t spalte = 1; spalte < ansicht.GetColCount(); ++spalte)
            zellen[{id.kst.ToUInt32(), id.zeile.ToUInt32()}].push_back(ZelltextOf(ansicht, zeile, spalte));
    }
    return zellen;
}

void Ansichten::VergleicheMitBericht(const PtDate& datum) {
    // Gives figures that differ but are the same in each run: 17 * 31 % 997 = 527, then 385, and
    // so on. 997 is prime, so the remainder never becomes 0, which would look like a missing
    // value. Row 100 gets ten times as much with a minus, as revenues are kept.
    std::int32_t muster = 17;
    for (std::int32_t jahr = 2023; jahr <= 2025; ++jahr) {
        for (const std::uint32_t kst : {10, 20}) {
            for (const std::uint32_t zeile : {100, 200, 300, 400}) {
                for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan}) {
                    Monate monate;
                    // The number of months comes from the year, as one of the fixtures has a year
                    // of eight.
                    for (std::int32_t i = 0; i < Wj(jahr)->GetAnzahlPerioden(); ++i)
                        monate.push_back((muster = muster * 31 % 997) * (zeile == 100 ? -10 : 1));
                    Setze(kst, zeile, monate, index, jahr, zeile == 300 ? 2 : 1);
                }
            }
        }
    }
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, datum), 0);

    std::vector<sSpalte> spalten;
    // Both operands get the same month, or the two sides of a comparing column would speak of
    // different months whenever monat isn't the default.
    const auto add = [&](std::uint16_t art, std::int32_t wertart, std::uint16_t zeitraum = ZeitMonat,
                         std::int16_t offset = 0, std::uint16_t monat = MonatAuswertung) {
        sSpalte& neu = spalten.emplace_back(Spalte(art, wertart, zeitraum, offset));
        neu.op[0].monat = neu.op[1].monat = monat;
        neu.nachkomma = 2;
    };
    for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan, Wertart::Soll}) {
        for (const std::uint16_t zeitraum :
             {ZeitMonat, ZeitLaufendesJahr, ZeitJahr, ZeitGesamt, ZeitQuartal, ZeitMittelwert})
            add(ArtWert, wertart, zeitraum);
    }
    add(ArtWert, Wertart::Ist, ZeitMonat, -2);
    add(ArtWert, Wertart::Ist, ZeitJahr, -12);
    add(ArtWert, Wertart::Ist, ZeitQuartal, -1);
    add(ArtWert, Wertart::Plan, ZeitQuartal, 1);
    add(ArtWert, Wertart::Plan, ZeitMonat, 1, MonatErster);
    add(ArtWert, Wertart::Plan, ZeitMonat, 0, MonatLetzter);
    add(ArtWert, Wertart::Plan, ZeitQuartal, 1, MonatErster);
    add(ArtWert, Wertart::Plan, ZeitQuartal, 0, MonatLetzter);
    add(ArtWert, Wertart::NegativePrognose, ZeitJahr);
    add(ArtWert, Wertart::PositivePrognose | Wertart::EigeneReiheKennzahl, ZeitMonat, 1);
    for (const std::int32_t wertart : {Wertart::Ist, Wertart::FlexiblePrognose})
        add(ArtIstAbweichung, wertart);
    add(ArtZeilenProzent, Wertart::Ist);
    add(ArtGesamtProzent, Wertart::Plan, ZeitLaufendesJahr);
    add(ArtSubtraktion, Wertart::Ist, ZeitLaufendesJahr);
    add(ArtAbweichung, Wertart::Ist, ZeitLaufendesJahr);
    // The last argument makes cost centre 20 the base of the total percentages, for report and
    // view alike, as both read this one stored definition.
    const PtString definition = Definition({100, 200, 300, 400, 900}, {10, 20}, spalten, 20);

    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).Get(m_definitionen, auswertung.Out()), 0);
    Ref<TKostFlexReportDescr> bericht;
    ASSERT_EQ(CreateBericht(host.Kreis(), Kostenstellenliste, auswertung.Get(), datum, 0, bericht.Out()), 0);
    ASSERT_EQ(bericht->Init(), 0);
    Stehe(datum);
    const Zellen erwartet = ZellenOf(*bericht), gezeigt = ZellenOf(*Lade("KStInfo", definition));
    // Five rows for each of two cost centres; without this check two empty results would agree.
    // Below, at() throws where the view lacks a row, and the size is asserted before cells are
    // read by index.
    ASSERT_THAT(erwartet, SizeIs(10));
    for (const auto& [ort, werte] : erwartet) {
        ASSERT_THAT(gezeigt.at(ort), SizeIs(werte.size()));
        for (std::size_t i = 0; i < werte.size(); ++i)
            EXPECT_EQ(gezeigt.at(ort)[i], werte[i]) << ort.first << " " << ort.second << " column " << i;
    }
}

// Sets the first operand only. A column that compares two alternatives needs the second one set by
// itself.
TKostSpaltenSchema::sSpalte Mit(TKostSpaltenSchema::sSpalte spalte, std::int32_t alternative) {
    spalte.op[0].alternative = alternative;
    return spalte;
}

// The second year ends in August.
class AnsichtenImKurzenJahr : public Ansichten {
protected:
    // A year of eight months is followed at once by one from September, so offsets of twelve
    // months or of a quarter cross a year of another length.
    AnsichtenImKurzenJahr()
        : Ansichten({GanzesJahr({2023, 1, 1}), {{2024, 1, 1}, {2024, 8, 31}}, GanzesJahr({2024, 9, 1})}) {}
};

class AnsichtenAbJuli : public Ansichten {
protected:
    // Months of the year and of the calendar differ here: November is the fifth month, in the
    // second quarter.
    AnsichtenAbJuli()
        : Ansichten({GanzesJahr({2023, 7, 1}), GanzesJahr({2024, 7, 1}), GanzesJahr({2025, 7, 1})}) {}
};

} // namespace

TEST_F(Ansichten, ShowTheFiguresOfReports) {
    VergleicheMitBericht({2024, 5, 31});
}
TEST_F(AnsichtenImKurzenJahr, ShowTheFiguresOfReports) {
    VergleicheMitBericht({2024, 7, 31});
}
TEST_F(AnsichtenAbJuli, ShowTheFiguresOfReports) {
    VergleicheMitBericht({2024, 11, 30});
}

TEST_F(Ansichten, AreOfferedForBothUnits) {
    // The object is handed to nobody; that it exists is enough for the catalogue to list its
    // entry. It answers for Kost 2 only, and the three columns that it sets show later that its
    // Lade was called.
    struct Gespeicherte : Ansichtenablage {
        std::vector<Eintrag> Ansichten(const PtString& quelle) override {
            return quelle == "Kost 2" ? std::vector<Eintrag>{{"Meine", 7}} : std::vector<Eintrag>();
        }
        Status Lade(const PtString&, const PtString& name, TWuerfelAnsicht& ansicht) override {
            if (name != "Meine") return Status::NotFound;
            ansicht.SetColCount(3);
            return Status::Done;
        }
    } gespeicherte;
    Ref<TAnsichten> katalog;
    ASSERT_EQ(host.Project().GetInterface({0, 0, 38}, katalog.OutObject()), 0);

    std::vector<PtString> namen;
    // There are two sources, and the third round must add nothing, which shows that the list ends
    // there. The figure behind a view's name is the merkmal that GetSubLevel gives with it.
    for (std::int32_t quelle = 0; quelle < 3; ++quelle) {
        PtString name;
        std::int32_t merkmal = 0;
        if (katalog->GetSubItem(quelle, name).Ok()) namen.push_back(name);
        for (std::int32_t nummer = 0; katalog->GetSubLevel(quelle, nummer, name, merkmal).Ok(); ++nummer)
            namen.push_back(name + " " + merkmal);
    }
    EXPECT_THAT(namen,
                ElementsAre("Kost 1", "Planung 1", "Istwerte 1", "Prognose 0", "Liquiditätsvorschau 0",
                            "Kostenstelleninfo 1", "KSt-Übersicht 0", "Kost 2", "Planung 1", "Istwerte 1",
                            "Prognose 0", "Kostenträgerinfo 1", "KTr-Übersicht 0", "Meine 7"));

    (void)Definition({400}, {10}, {});
    Stehe({2024, 6, 30});
    const auto ansicht = MakeRef<TWuerfelAnsicht>(*wuerfel, bereich);
    // Numbers count from 0 within a source, so 0, 1 is Istwerte of Kost 1, while 1, 5 is Meine,
    // behind the five views that Kost 2 has by itself.
    EXPECT_EQ(katalog->LoadAnsicht(0, 1, *ansicht), 0);
    EXPECT_EQ(ansicht->GetReportDesc(), "10 Werk");
    EXPECT_EQ(ansicht->GetColCount(), 14); // a text, twelve months and their sum
    EXPECT_EQ(katalog->LoadAnsicht(1, 5, *ansicht), 0);
    EXPECT_EQ(ansicht->GetReportName(), "Meine");
    EXPECT_EQ(ansicht->GetColCount(), 3);
    // These are one past the last view, a source that isn't there, and a negative number. A
    // refusal must leave the loaded view alone, so its name is still Meine afterwards.
    for (const auto& [quelle, nummer] : {std::pair(0, 6), {1, 6}, {2, 0}, {0, -1}})
        EXPECT_EQ(katalog->LoadAnsicht(quelle, nummer, *ansicht), -1) << quelle << " " << nummer;
    EXPECT_EQ(ansicht->GetReportName(), "Meine");
}

TEST_F(Ansichten, NeedTheRightOnWhatTheyShow) {
    Ref<TAnsichten> katalog;
    ASSERT_EQ(host.Project().GetInterface({0, 0, 38}, katalog.OutObject()), 0);
    host.users.LogIn("Berta");
    for (const char* recht : {"KOST", "KOST/Berechtigung für alle Kostenstellen", "Controlling",
                              "Controlling/Kuvestra", "Controlling/Berechtigung für alle Kostenstellen"})
        host.users.Grant("Berta", recht);
    Stehe({2024, 6, 30});
    const auto ansicht = MakeRef<TWuerfelAnsicht>(*wuerfel, bereich);
    // Number 2 is the Prognose, for which the rights above do. Number 3, the Liquiditätsvorschau,
    // asks for FIBU as well; its refusal stands in the log once, and granting that right is enough
    // for the next attempt.
    EXPECT_EQ(katalog->LoadAnsicht(0, 2, *ansicht), 0);
    EXPECT_THAT(host.log.Texts(), SizeIs(0));
    EXPECT_NE(katalog->LoadAnsicht(0, 3, *ansicht), 0);
    ASSERT_THAT(host.log.Texts(), SizeIs(1));
    EXPECT_TRUE(host.log.Texts().front().Contains("müssen Sie im QRV für das Fibu-Projekt"));
    host.users.Grant("Berta", "FIBU");
    EXPECT_EQ(katalog->LoadAnsicht(0, 3, *ansicht), 0);
    EXPECT_EQ(ansicht->GetColCount(), 13);
}

TEST_F(Ansichten, HideAlternativesFromTheNextUser) {
    Alternativplan vorsicht;
    ASSERT_EQ(host.Project().CreateSimulation(vorsicht, 3), 0);
    Setze(10, 400, {50}, Wertindex::OfAlternative(3));
    const auto ansicht = Lade("Planung", Definition({400}, {10}, {}) + "<simulation>3</simulation>");
    EXPECT_THAT(Werte(*ansicht), ElementsAre("50||||||||||||50"));
    // The view stays loaded while the user changes. Rights are asked when values are read, not
    // only at loading, so the twelve months and their sum turn into dashes.
    host.users.LogIn("Berta");
    EXPECT_THAT(Werte(*ansicht), ElementsAre("-|-|-|-|-|-|-|-|-|-|-|-|-"));
}

TEST_F(Ansichten, OfOneUnitMayShowTheOther) {
    // Units count from 0 here: the row belongs to the second one, and kostkreisnr 1 asks for it in
    // a view that is loaded under Kost 1.
    Zeile(700, TKostZeile::Kostenart, 1);
    const auto ansicht = Lade("Prognose", "<kostkreisnr>1</kostkreisnr>");
    EXPECT_EQ(ansicht->GetRowFormat(0).zelle.art, 5);
    EXPECT_EQ(ansicht->GetRowFormat(0).zelle.zeile, 700);
}

TEST_F(Ansichten, WithoutCostCentresShowTheOneThatIsChosen) {
    Setze(10, 400, {7}, Wertindex::Plan);
    // The row keeps 0 as its cost centre, which stands for the chosen one and is resolved when a
    // value is read. Nobody has chosen here, and the 7 of cost centre 10 is expected.
    const auto ansicht = Lade("Planung", Definition({400}, {}, {}));
    ASSERT_EQ(ansicht->GetRowCount(), 1);
    EXPECT_EQ(ansicht->GetRowFormat(0).zelle.kst, 0);
    EXPECT_EQ(ZelltextOf(*ansicht, 0, 1), "7");
}

// The first definition is shown until somebody chooses other rows, and then other columns.
TEST_F(Ansichten, ShowWhatUsersChoose) {
    // Creating a Dialog makes it the one that is asked, which is why the call before it fails. It
    // records each question, then answers with gewaehlt and antwort as the test has set them.
    struct Dialog : PictureRecorder {
        Status Waehle(Auswahl auswahl, const PtString& einheit, void*, std::uint32_t& nummer) override {
            gefragt.emplace_back(auswahl, einheit);
            nummer = gewaehlt;
            return antwort;
        }
        std::vector<std::pair<Auswahl, PtString>> gefragt;
        std::uint32_t gewaehlt = 2;
        Status antwort;
    };
    (void)Definition({400}, {10}, {Spalte(ArtWert, Wertart::Ist)});
    (void)Definition({100, 200}, {20}, {Spalte(ArtWert, Wertart::Plan), Spalte(ArtWert, Wertart::Ist)});
    const auto ansicht = Lade("KStInfo");
    Ref<TDataInterface> kost;
    ASSERT_EQ(wuerfel->GetDataInterface(bereich, "Kost 1", kost.Out()), 0);
    // Loads the view again, since a choice takes effect on loading, and gives its number of rows
    // and of columns without the text.
    const auto umfang = [&] {
        EXPECT_EQ(ansicht->LoadAnsicht("Kost 1", "KStInfo"), 0);
        return std::pair(Werte(*ansicht).size(), ansicht->GetColCount() - 1);
    };
    EXPECT_EQ(umfang(), std::pair(std::size_t{1}, 1));
    EXPECT_EQ(kost->ManipulatePrjProp("KStInfo", 0, *ansicht, nullptr), Status::Failed) << "nobody asks";

    Dialog dialog;
    // Property 0 asks for the rows and 1 for the columns, each by itself: after this choice there
    // are two rows, but still one column.
    ASSERT_EQ(kost->ManipulatePrjProp("KStInfo", 0, *ansicht, nullptr), 0);
    EXPECT_EQ(umfang(), std::pair(std::size_t{2}, 1));
    dialog.gewaehlt = 12;
    ASSERT_EQ(kost->ManipulatePrjProp("KStInfo", 1, *ansicht, nullptr), 0);
    EXPECT_EQ(umfang(), std::pair(std::size_t{2}, 2));
    // A number is filled in, yet the dialog is stopped, so the choice before it has to stay.
    dialog.antwort = Status::Stopped;
    dialog.gewaehlt = 1;
    EXPECT_EQ(kost->ManipulatePrjProp("KStInfo", 0, *ansicht, nullptr), Status::Stopped);
    EXPECT_EQ(umfang(), std::pair(std::size_t{2}, 2));
    EXPECT_THAT(dialog.gefragt, ElementsAre(std::pair(TGUI::Auswahl::Zeilenschema, PtString("Kost 1")),
                                            std::pair(TGUI::Auswahl::Spaltenschema, PtString("Kost 1")),
                                            std::pair(TGUI::Auswahl::Zeilenschema, PtString("Kost 1"))));
    EXPECT_TRUE(kost->HasPrjProp("KStUebersicht", 1));
    EXPECT_TRUE(kost->HasPrjProp("Planung", 0));
    EXPECT_FALSE(kost->HasPrjProp("Planung", 1));
    EXPECT_FALSE(kost->HasPrjProp("Prognose", 0));
}

TEST_F(Ansichten, CompareColumnsOfTheSameCostCentre) {
    // Grouping puts the cost centres side by side, three columns each in one row. A difference
    // takes the plan of its own group: 1200 - 1000 = 200 for 10, and 100 - 1000 = -900 for 20.
    ASSERT_EQ(host.Kreis().SetKStGrouping(true), 0);
    Setze(10, 400, {0, 0, 0, 0, 0, 1000}, Wertindex::Plan);
    Setze(10, 400, {0, 0, 0, 0, 0, 1200});
    Setze(20, 400, {0, 0, 0, 0, 0, 1000}, Wertindex::Plan);
    Setze(20, 400, {0, 0, 0, 0, 0, 100});
    const sSpalte plan = Spalte(ArtWert, Wertart::Plan), ist = Spalte(ArtWert, Wertart::Ist),
                  mehr = Spalte(ArtSubtraktion, Wertart::Ist);
    EXPECT_THAT(Werte(*Lade("KStUebersicht", Definition({400}, {10, 20}, {plan, ist, mehr}))),
                ElementsAre("1000|1200|200|1000|100|-900"));
    // The sixth column of a cost centre is not shown, so the first one has nothing to compare with.
    const auto ohnePlan = Lade("KStUebersicht", Definition({400}, {20}, {mehr, ist, ist, ist, ist, plan}));
    EXPECT_THAT(Werte(*ohnePlan), ElementsAre("|100|100|100|100"));
    EXPECT_EQ(ohnePlan->GetColumnFormat(1).art, TWuerfelAnsicht::ColumnDef::Leer);
}

TEST_F(Ansichten, HaveNoValueWhereNothingIsThere) {
    // One in a million rounds to 0, so the quotient is as blank as a value that isn't there.
    Setze(10, 400, {0, 0, 0, 0, 0, 1'000'000}, Wertindex::Plan);
    Setze(10, 400, {0, 0, 0, 0, 0, 1});
    const sSpalte plan = Spalte(ArtWert, Wertart::Plan), ist = Spalte(ArtWert, Wertart::Ist),
                  quotient = Spalte(ArtDivision, Wertart::Ist);
    EXPECT_THAT(Werte(*Lade("KStInfo", Definition({400}, {10}, {plan, ist, quotient}))),
                ElementsAre("1000000|1|"));
}

// A year that there is not has nothing, as in reports; what the cube has no word for is no figure at all.
TEST_F(Ansichten, ComputeWithWhatIsThereOnly) {
    Setze(10, 400, Monate(12, 100), Wertindex::Ist, 2023);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2023, 6, 30}), 0);
    Stehe({2023, 6, 30});
    const sSpalte ist = Spalte(ArtWert, Wertart::Ist), vorjahr = Spalte(ArtWert, Wertart::Ist, ZeitJahr, -12),
                  rest = Spalte(ArtWert, Wertart::Ist, ZeitRestjahr);
    // Makes the difference of two columns by copying the first operand of mit into the second one
    // of spalte, which is a copy, so the column passed in stays as it was.
    const auto weniger = [](sSpalte spalte, const sSpalte& mit) {
        spalte.art = ArtSubtraktion;
        spalte.op[1] = mit.op[0];
        return spalte;
    };
    // There is no year before 2023, so vorjahr counts as 0: 100 - 0 = 100, and 0 - 100 = -100. The
    // rest of the year is not taken as 0 and leaves its difference blank, where 100 would be
    // wrong.
    EXPECT_THAT(Werte(*Lade("KStInfo", Definition({400}, {10},
                                                  {ist, vorjahr, rest, weniger(ist, vorjahr),
                                                   weniger(vorjahr, ist), weniger(ist, rest)}))),
                ElementsAre("100|||100|-100|"));
}

TEST_F(Ansichten, ComparePlanAlternatives) {
    for (const std::int32_t nummer : {1, 2}) {
        Alternativplan plan;
        plan.name = PtString("Plan ") + nummer;
        ASSERT_EQ(host.Project().CreateSimulation(plan, nummer), 0);
    }
    Setze(10, 400, {0, 0, 0, 0, 0, 1300}, Wertindex::OfAlternative(1));
    Setze(10, 400, {0, 0, 0, 0, 0, 1000}, Wertindex::OfAlternative(2));
    sSpalte differenz = Mit(Spalte(ArtSubtraktion, Wertart::Plan), 1);
    differenz.op[1].alternative = 2;
    const sSpalte plan = Spalte(ArtWert, Wertart::Plan);
    const auto ansicht = Lade("KStInfo", Definition({400}, {10}, {Mit(plan, 1), Mit(plan, 2), differenz}));
    EXPECT_THAT(Werte(*ansicht), ElementsAre("1300|1000|300"));
    KontoNummer kst;
    std::int32_t kreis = 1;
    ansicht->GetDefaultKSt(kst, kreis);
    EXPECT_EQ(std::pair(kst.ToUInt32(), kreis), std::pair(10u, 0)) << "its title names cost centre 10";
    host.users.LogIn("Berta");
    EXPECT_THAT(Werte(*ansicht), ElementsAre("-|-|-")) << "who has no right on alternatives";
}

TEST_F(Ansichten, ShowSharesAsReportsDo) {
    // Row 200 is compared with row 100: 100 / 1000 = 10 %. Row 100 has no row to compare with and
    // stays blank there. Of the totals, cost centre 10 has all of row 100, but only 100 of 400 in
    // row 200, which is 25 %.
    Setze(10, 100, {0, 0, 0, 0, 0, -1000});
    Setze(10, 200, {0, 0, 0, 0, 0, 100});
    Setze(20, 200, {0, 0, 0, 0, 0, 300});
    const std::vector<sSpalte> spalten = {Spalte(ArtWert, Wertart::Ist),
                                          Spalte(ArtZeilenProzent, Wertart::Ist),
                                          Spalte(ArtGesamtProzent, Wertart::Ist)};
    // Of all cost centres, as there is none that is named as their total.
    EXPECT_THAT(Werte(*Lade("KStInfo", Definition({100, 200}, {10}, spalten))),
                ElementsAre("1000||100", "100|10|25"));
}

TEST_F(Ansichten, KeepTheirMonthsWhenTheCubeMovesOn) {
    // Each month has a figure of its own, so a wrong month shows: 5 is May 2023, and 105 is May
    // 2024.
    Monate vorjahr, jahr;
    for (std::int32_t monat = 1; monat <= 12; ++monat) {
        vorjahr.push_back(monat);
        jahr.push_back(100 + monat);
    }
    Setze(10, 400, vorjahr, Wertindex::Ist, 2023);
    Setze(10, 400, jahr, Wertindex::Plan);
    Setze(10, 400, jahr);
    Setze(10, 400, {901, 902, 903}, Wertindex::Plan, 2025);
    const std::vector<sSpalte> spalten = {
        Spalte(ArtWert, Wertart::Ist),
        Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12),
        Spalte(ArtWert, Wertart::Plan, ZeitMonat, 3),
        Spalte(ArtWert, Wertart::Ist, ZeitQuartal, -1),
        Spalte(ArtWert, Wertart::Ist, ZeitMittelwert),
    };
    Stehe({2024, 5, 31});
    const auto jahre = Lade("KStInfo", Definition({400}, {10},
                                                  {Spalte(ArtWert, Wertart::Ist, ZeitJahr, -12),
                                                   Spalte(ArtWert, Wertart::Ist, ZeitJahr, -3)}));
    EXPECT_THAT(Werte(*jahre), ElementsAre("78|")); // in February that would be another year
    // In May, the plan three months on is that of August, 108; the quarter before is 101 + 102 +
    // 103 = 306, and the average 515 / 5 = 103.
    const auto ansicht = Lade("KStInfo", Definition({400}, {10}, spalten));
    EXPECT_THAT(Werte(*ansicht), ElementsAre("105|5|108|306|103")); // January to March, not April
    Stehe({2024, 6, 30});
    EXPECT_THAT(Werte(*ansicht), ElementsAre("106|6|109|306|103.5"));
    // Setze replaces the whole year, so January to May are 0 now: the quarter before is blank, and
    // the average is 706 / 6 = 117.67. The plan keeps its 109.
    Setze(10, 400, {0, 0, 0, 0, 0, 706});
    EXPECT_THAT(Werte(*ansicht), ElementsAre("706|6|109||117.67")); // as it is posted now
    Setze(10, 400, jahr);
    // November lies behind the forecast date of June, so that has to move first. The plan three
    // months on is then that of February 2025, 902, the quarter before is 107 + 108 + 109 = 324,
    // and the average 1166 / 11 = 106.
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 12, 31}), 0);
    Stehe({2024, 11, 30});
    EXPECT_THAT(Werte(*ansicht), ElementsAre("111|11|902|324|106"));
}

TEST_F(AnsichtenAbJuli, SayWhatTheyShow) {
    Benenne(Zeile(500, TKostZeile::Kostenart), "Miete");
    Stehe({2024, 11, 30});
    const auto ansicht = Lade(
        "KStInfo",
        Definition({0, 500}, {20},
                   {Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Ist, ZeitMonat, -5),
                    Spalte(ArtWert, Wertart::Plan, ZeitQuartal),
                    Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr),
                    Spalte(ArtWert, Wertart::Plan, ZeitJahr), Spalte(ArtWert, Wertart::Ist, ZeitJahr, -36)}));
    const auto titel = [](const TWuerfelAnsicht& gezeigte, std::int32_t linie) {
        std::vector<PtString> texte;
        for (std::int32_t spalte = 1; spalte < gezeigte.GetColCount(); ++spalte)
            texte.push_back(gezeigte.GetTitel(spalte, linie));
        return texte;
    };
    // Five months before November is June, which still belongs to the year before. October to
    // December are the second quarter of a year from July, and the year ends with 06.25. Stars
    // stand for a year that isn't there, as 36 months back lies before the first one.
    EXPECT_THAT(titel(*ansicht, 0), ElementsAre("Ist", "Ist", "Plan", "Ist", "Plan", "Ist"));
    EXPECT_THAT(titel(*ansicht, 1),
                ElementsAre("11.2024", "06.2024", "2.Q 2024", "- 11.24", "- 06.25", "- *****"));
    std::vector<PtString> zeilen;
    for (std::int32_t zeile = 0; zeile < ansicht->GetRowCount(); ++zeile)
        zeilen.push_back(ansicht->GetBezeichnung(zeile));
    EXPECT_THAT(zeilen, ElementsAre("Werk", "", "Miete"));

    // The view is not loaded again: headings follow the month, while the end of the year remains
    // June.
    Stehe({2025, 2, 28});
    EXPECT_THAT(titel(*ansicht, 1),
                ElementsAre("02.2025", "09.2024", "3.Q 2025", "- 02.25", "- 06.25", "- *****"));

    // Columns for cost centres have their name, so it stands above the view what they show.
    const auto uebersicht =
        Lade("KStUebersicht", Definition({500}, {10, 20}, {Spalte(ArtWert, Wertart::Plan)}));
    EXPECT_EQ(uebersicht->GetReportDesc(), "Plan 02.2025");
    Stehe({2025, 3, 31});
    EXPECT_EQ(uebersicht->GetReportDesc(), "Plan 03.2025");
    Stehe({2025, 2, 28});

    const auto prognose = Lade("Prognose", Definition({500}, {10}, {}));
    EXPECT_EQ(prognose->GetTitel(1, 0), "Jul 2024");
    EXPECT_EQ(prognose->GetTitel(12, 0), "Jun 2025");
    EXPECT_EQ(prognose->GetBezeichnung(1), "Miete : Ist");
    EXPECT_EQ(prognose->GetBezeichnung(2), "     Plan");
}

// What the year began with belongs to no month.
TEST_F(Ansichten, ShowMonthlyAveragesOfTheYear) {
    // Cost centre 10 carries its balance forward, so 2024 begins with the 12000 of 2023. They
    // count in ZeitGesamt, 12000 + 12000 = 24000, but not in the average, 12000 / 12 = 1000.
    // UpdateVortrag2 has to come after the postings that it carries over.
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 10), 0);
    Aendere(stelle, [](TKostStelle& neu) { neu.SetVortrag(true); });
    Setze(10, 400, Monate(12, 1000), Wertindex::Ist, 2023);
    Setze(10, 400, Monate(12, 1000));
    Setze(10, 300, Monate(12, 133), Wertindex::Ist, 2024, 2);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 12, 31}), 0);
    Stehe({2024, 12, 31});
    EXPECT_THAT(Werte(*Lade("KStInfo", Definition({400, 300}, {10},
                                                  {Spalte(ArtWert, Wertart::Ist, ZeitMittelwert),
                                                   Spalte(ArtWert, Wertart::Ist, ZeitGesamt)}))),
                ElementsAre("1000|24000", "133|1596"));
}

TEST_F(AnsichtenImKurzenJahr, EndWithTheYear) {
    Setze(10, 400, Monate(8, 1000));
    // These follow right behind August, and must show up neither as a ninth month nor in the sum
    // of 8000.
    Setze(10, 400, Monate(12, 7), Wertindex::Ist, 2025);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2025, 8, 31}), 0);
    Stehe({2024, 3, 31});
    const auto istwerte = Lade("Istwerte", Definition({400}, {10}, {}));
    EXPECT_EQ(istwerte->GetColCount(), 10); // a text, eight months and their sum
    EXPECT_THAT(Werte(*istwerte), ElementsAre("1000|1000|1000|1000|1000|1000|1000|1000|8000"));
    EXPECT_THAT(Werte(*Lade("KStInfo", Definition({400}, {10}, {Spalte(ArtWert, Wertart::Ist, ZeitJahr)}))),
                ElementsAre("8000"));
}

// Side by side, each as its settings say, and only for users who may see the financial accounting.
TEST_F(Ansichten, OfTheLiquidityShowItsPreviews) {
    Setze(10, 400, Monate(12, 100), Wertindex::Plan);
    Setze(10, 400, Monate(12, 300), Wertindex::Plan, 2025);
    Setze(10, 400, Monate(6, 150));
    std::vector<std::vector<std::string>> gezeigte;
    std::vector<Ref<TWuerfelAnsicht>> ansichten;
    const PtString wertarten[] = {"", "neg. Prognose", "Rolling Forecast"};
    for (const PtString& wertart : wertarten)
        ansichten.push_back(
            Lade("Liquiditätsvorschau",
                 "<sumplanaus>1</sumplanaus><auswertungsmonate>9</auswertungsmonate><wertart>" + wertart +
                     "</wertart>"));
    for (std::size_t i = 0; i < ansichten.size(); ++i) {
        QZXMLTree wunsch;
        ASSERT_EQ(wunsch.ReadText("<a><auswertungsmonate>9</auswertungsmonate><wertart>" + wertarten[i] +
                                  "</wertart></a>"),
                  0);
        TKostLiquidReportDescr vorschau(host.Kreis(), 0);
        ASSERT_EQ(vorschau.FillReportByXML(wunsch.GetRootItem()), 0);
        (void)vorschau.SetPrintMod(vxPrintMod::ReportFile);
        vorschau.SetJKOptions(false, true, false, false, false);
        ASSERT_EQ(vorschau.Init(), 0);
        std::vector<std::string> erwartet;
        for (const auto& zeile : vorschau.Zeilen()) {
            // The colon marks that a cell has been added. Without it, a row that begins with an
            // empty value would still be empty at the second cell and lose a bar. The rows of the
            // view get the same colon below.
            std::string& text = erwartet.emplace_back();
            for (const auto& zelle : zeile->Zellen())
                text += (text.empty() ? ":" : "|") + Zahltext(Status::Done, zelle.wert);
        }
        std::vector<std::string> gezeigt = Werte(*ansichten[i]);
        for (std::string& text : gezeigt) text.insert(0, ":");
        EXPECT_EQ(gezeigt, erwartet) << wertarten[i];
        // The preview begins in the month after the forecast date of June 2024, and its nine
        // months end in March 2025.
        EXPECT_EQ(ansichten[i]->GetTitel(1, 0), "Jul 2024");
        EXPECT_EQ(ansichten[i]->GetTitel(9, 0), "Mrz 2025");
        gezeigte.push_back(gezeigt);
    }
    // If both sides ignored the wertart, the comparisons above would still pass.
    EXPECT_NE(gezeigte[0], gezeigte[1]);
    EXPECT_NE(gezeigte[0], gezeigte[2]);

    // Headings follow the figures, which begin behind another month now.
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 9, 30}), 0);
    EXPECT_EQ(ansichten[0]->GetTitel(1, 0), "Okt 2024");
}

TEST_F(Ansichten, ForecastDeviationsEndWithTheForecastDate) {
    Setze(10, 400, Monate(12, -200), Wertindex::Plan);
    Setze(10, 400, Monate(6, -100));
    const auto ansicht = Lade("Prognose", Definition({400}, {10}, {}));
    ASSERT_EQ(ansicht->GetRowCount(), 15); // with the cost centre's name, and a gap before the sums
    // Takes June, the last month with actual figures, then July and December, for which a
    // deviation can't be told yet.
    const auto zeile = [&](std::int32_t nummer) {
        return ZelltextOf(*ansicht, nummer, 6) + "|" + ZelltextOf(*ansicht, nummer, 7) + "|" +
               ZelltextOf(*ansicht, nummer, 12);
    };
    EXPECT_EQ(zeile(5), "100|-|-"); // half of a planned loss is better than the plan
    EXPECT_EQ(zeile(6), "50|-|-");
    // From here on the rows are sums up to the month: -600 against a plan of -1200 is 600 better,
    // or 50 %.
    EXPECT_EQ(zeile(8).substr(0, 5), "-600|");
    EXPECT_EQ(zeile(13), "600|-|-");
    EXPECT_EQ(zeile(14), "50|-|-");
}

// As reports do, also where no report definition is stored.
TEST_F(Ansichten, ForecastsFollowTheirSettings) {
    const auto ansicht = Lade("Prognose", "<trend>1</trend><prognoseisoliert>1</prognoseisoliert>");
    ASSERT_EQ(ansicht->GetRowCount(), 16); // 7 of the month, a gap, 8 up to it
    EXPECT_EQ(ansicht->GetRowFormat(2).definition.wertArt,
              static_cast<std::int32_t>(AddWertart::NegativePrognoseIsoliert));
    EXPECT_EQ(ansicht->GetRowFormat(4).bezeichnung, "     Trend");
}

TEST_F(Ansichten, ForecastsShowARowWithValues) {
    // This row has the lowest number but no values, so the Prognose has to pass it over and begin
    // with 100.
    Zeile(50, TKostZeile::Text);
    const auto gezeigte = [this](const PtString& einstellungen = {}) {
        return Lade("Prognose", einstellungen)->GetRowFormat(1).zelle.zeile.ToUInt32();
    };
    EXPECT_EQ(gezeigte(), 100u);
    EXPECT_EQ(gezeigte(Definition({50, 400}, {10}, {})), 400u);
    // A stored choice counts if its row has values: 200 does, while 50 is a text and 777 doesn't
    // exist, so both fall back to 100.
    for (const auto& [gewaehlt, gezeigt] : {std::pair(200u, 200u), {50u, 100u}, {777u, 100u}}) {
        ASSERT_EQ(host.Kreis().SetDefaultNrPrognose(10, gewaehlt, 0, 0), 0);
        EXPECT_EQ(gezeigte(), gezeigt) << gewaehlt;
    }
}

// Or they wouldn't add up to the year.
TEST_F(Ansichten, HaveTheSameCostCentresInEachMonth) {
    // Cost centre 30 is settled from April on. Seen from June it is left out of all months, also
    // of those before April: 100 and not 150. Seen from March it counts in all of them, April
    // included, which makes 4 * 150 = 600.
    Aendere(Stelle(30), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 4, 1}); });
    Aendere(Stelle(40), [](TKostStelle& offene) {
        offene.SetBereich(true);
        offene.SetTraegerFkt(6);
    });
    Setze(10, 400, {100, 100, 100, 100});
    Setze(30, 400, {50, 50, 50, 50});
    const auto istwerte = [&](const PtDate& datum) {
        Stehe(datum);
        const auto ansicht = Lade("Istwerte", Definition({400}, {}, {}));
        // The definition names no cost centre, so the row shows the one that is chosen here.
        ansicht->SetDefaultKSt(40, 0);
        return Werte(*ansicht).at(0);
    };
    EXPECT_EQ(istwerte({2024, 6, 30}), "100|100|100|100|||-|-|-|-|-|-|400");
    EXPECT_EQ(istwerte({2024, 3, 31}), "150|150|150|150|||-|-|-|-|-|-|600");
}

TEST_F(Ansichten, CountYearsFromThatOfTheCube) {
    Setze(10, 400, {1}, Wertindex::Plan, 2023);
    Setze(10, 400, {2}, Wertindex::Plan, 2024);
    Setze(10, 400, {4}, Wertindex::Plan, 2025);
    const PtString danach = Definition({400}, {10}, {}) + "<anzahlplanjahr>1</anzahlplanjahr>";
    const auto summen = [&](const PtString& einstellungen) {
        std::vector<std::string> jahre;
        const auto ansicht = Lade("Planung", einstellungen);
        // Each year takes twelve months and a sum, so the sums stand in columns 13, 26 and 39. Row
        // 0 is the heading.
        for (std::int32_t spalte = 13; spalte < ansicht->GetColCount(); spalte += 13)
            jahre.push_back(ZelltextOf(*ansicht, 1, spalte));
        return jahre;
    };
    Stehe({2023, 6, 30});
    EXPECT_THAT(summen(danach), ElementsAre("1", "2"));
    EXPECT_THAT(summen(danach + "<ohneaktjahr>1</ohneaktjahr>"), ElementsAre("2"));
    // No year follows 2025, so the one planned year after it is left out, and of the five years
    // asked for before it only 2023 and 2024 are there.
    Stehe({2025, 6, 30});
    EXPECT_THAT(summen(danach + "<anzahlvorjahr>5</anzahlvorjahr>"), ElementsAre("1", "2", "4"));
}
