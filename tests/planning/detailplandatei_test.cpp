/*
 * Checks that detail plans survive the way through files, written by Export and read by Import,
 * and that they become plan values of the fiscal years where uebernehmen is set. The functions in
 * faelle fill one plan of each kind for the round trip. Most other tests build the text of a file
 * with Kosten or Darlehen and send it through Importiere, which writes it to disk first. Detail
 * then opens the stored plan, while Plan and Frage read the values that it left in a year.
 */
#include "erfassung.h"
#include "planning/artikelplan.h"
#include "planning/detailplandatei.h"
#include "planning/finanzplan.h"
#include "planning/investitionsplan.h"
#include "planning/personalplan.h"
#include "planning/planzeile.h"
#include "planning/projektplan.h"
#include "utilbox/edgetext.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/temporaryfolder.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// What a line of a file has no place for as it is.
constexpr const char* seltsame[] = {
    "Stuhl; \"Garten\"", "\"",   " mit Rand ",      "zwei\r\nZeilen\nund\rdrei",
    "&#13 &#38# &",      "=1+1", "Größe 5, (grün)", ""};

// A kind of plan whose items have columns for all that is put in.
struct Fall {
    Detailplanart art;
    std::uint32_t zeile;
    // The name that Export has to choose: row, kind, cost centre and, for kinds that are planned
    // by year, the year. Investments, loans and customer projects run over several years and go
    // without it.
    const char* datei;
    void (*fuelle)(TKostDetailPlan& detail);
};

void FuelleArtikel(TKostDetailPlan& detail) {
    std::uint32_t nummer = 99'999'999;
    for (const char* const text : seltsame) {
        const auto produkt = detail.CreateAbstract(nummer--).As<TKostDetailProdukt>();
        produkt->SetBezeichnung(text);
        produkt->SetKommentar(text);
        produkt->SetMenge(3, 7.25);
        // A third has no finite decimal form. The file has to cut it somewhere, and what is read
        // back must be written the same way again.
        produkt->SetPreis(3, 1.0 / 3);
        produkt->SetMenge(11, -12);
        produkt->SetPreis(11, 102880.6575);
    }
    const auto betrag = detail.CreateAbstract(1).As<TKostDetailProdukt>();
    betrag->SetUmsatz(0, 0.005);
    betrag->SetMenge(5, 3);
    betrag->SetPreis(5, 2);
}

// The last of some items that only have odd names.
template<class T> Ref<T> Benannte(TKostDetailPlan& detail) {
    std::uint32_t nummer = 0;
    for (const char* const text : seltsame) {
        const Ref<TKostDetailItem> item = detail.CreateAbstract(++nummer);
        item->SetBezeichnung(text);
        item->SetKommentar(text);
    }
    return detail.Items().back().As<T>();
}

void FuelleDarlehen(TKostDetailPlan& detail) {
    const auto darlehen = Benannte<TKostDetailFinanz>(detail);
    // With a second rate, a second instalment and an extra payment this is more than one line of
    // the file can hold. Further rates, for example, follow in lines such as "1;XZI1;;;1", which
    // repeat the number of the loan.
    darlehen->SetDarlehen({.betrag = 100'000,
                           .aufnahme = {2024, 3},
                           .disagio = 250.5,
                           .zahlweise = 11,
                           .zinssaetze = {{{}, 4.125}, {{2025, 1}, 3.5}},
                           .raten = {{{}, 5000}, {{2024, 9}, 6000}},
                           .sondertilgungen = {{{2024, 12}, 1000}}});
    darlehen->SetLiquid(false);
}

const Fall faelle[] = {
    {Detailplanart::Umsatz, 11, "11Umsatz1_2024.csv",
     [](TKostDetailPlan& detail) {
         FuelleArtikel(detail);
         detail.Items().back().As<TKostDetailProdukt>()->SetWE(11, 12.345);
         EXPECT_EQ(dynamic_cast<TKostDetailUmsatz&>(detail).SetZeileWE(10), 0);
     }},
    {Detailplanart::Kosten, 20, "20Kosten1_2024.csv",
     [](TKostDetailPlan& detail) {
         FuelleArtikel(detail);
         dynamic_cast<TKostDetailKosten&>(detail).SetPlanBezeichnung("a, \"b\"; (c): d");
     }},
    {Detailplanart::Personal, 20, "20Person1_2024.csv",
     [](TKostDetailPlan& detail) {
         const auto person = Benannte<TKostDetailPerson>(detail);
         person->SetGehalt(0, 3456.78);
         person->SetSonderZhlng(10, 1000);
         person->SetZuschlagPercent(0, 21.375);
     }},
    {Detailplanart::Investition, 20, "20Invest1.csv",
     [](TKostDetailPlan& detail) {
         const auto anlage = Benannte<TKostDetailInvest>(detail);
         anlage->SetAnlagegut({.anschaffung = {2024, 7},
                               .betrag = 12345.67,
                               .art = AfaArt::Degressiv,
                               .beginn = AfaBeginn::Halbjahr,
                               .nutzdauer = 60,
                               .degressivProz = 20,
                               .sonderabschreibungen = {{{2025, 1}, 500}}});
         anlage->SetVorsteuer(19);
         anlage->SetAusgabe(true);
         anlage->SetANLNummer(4711);
     }},
    {Detailplanart::Finanzierung, 20, "20Finanz1.csv", FuelleDarlehen},
    {Detailplanart::Darlehen, 20, "20Darlehen1.csv", FuelleDarlehen},
    {Detailplanart::Kundenprojekt, 11, "11Kundenprojekt1.csv",
     [](TKostDetailPlan& detail) {
         const auto projekt = Benannte<TKostDetailProjekt>(detail);
         projekt->AddZahlungsvorgang({"Anzahlung; 1", {2024, 2}, Zahlungsvorgang::Zahlung, 400});
         projekt->AddZahlungsvorgang({"Übergabe", {2024, 3}, Zahlungsvorgang::Umsatz, 1000.5});
         dynamic_cast<TKostDetailProjektPlng&>(detail).SetInLiquiditaet(true);
     }},
};

class Detailplandateien : public Planerfassung {
protected:
    using Titel = std::vector<std::pair<std::string, std::string>>;
    static Titel TitelOf(const TKostDetailPlan& detail) {
        std::vector<Titelangabe> angaben;
        detail.SchreibeTitel(angaben);
        Titel titel;
        for (const auto& [name, text] : angaben) titel.emplace_back(name.Utf8(), text.Utf8());
        return titel;
    }
    Ref<TKostDetailPlan> Detail(Detailplanart art, const TKostDetailPlan::Ort& ort,
                                std::int32_t jahr = 2024) {
        Ref<TKostDetailPlan> detail;
        EXPECT_EQ(TKostDetailPlanMngr::CreateDetailPlan(detail.Out(), art, *Wj(jahr), ort, true), 0);
        return detail;
    }
    // Bytes as another program wrote them.
    Status Importiere(const std::string& bytes, const Detailplanimport& wie = {}) {
        const Path datei = folder.Folder() / "neu.csv";
        EXPECT_EQ(TFileSystemTool::WriteBytes(datei, PtBlob(bytes.data(), bytes.size())), 0);
        Ref<TKostDetailPlan> detail;
        return Detailplandatei::Import(detail, datei, wie.wj ? *wie.wj : *Wj(), wie);
    }
    // Of row 20, with these lines, whose last fields are empty.
    static std::string Kosten(const std::string& titel, const std::string& zeilen) {
        std::string text = "Kostendetailplanung (" + titel + ");;;\n" +
                           MerkmaleOf(Detailplanart::Kosten).spalten.Utf8() + ";;";
        for (const PtString& zeile : PtString(zeilen).Split('\n')) {
            // 28 fields need 27 separators: "1;Öl;1" has 2, so 25 are added. Empty lines and those
            // that have enough stay as they are. A test for a wrong number of fields therefore
            // appends its line to the result.
            const auto fehlende = 27 - std::ranges::count(zeile.Utf8(), ';');
            text += "\n" + zeile.Utf8();
            if (!zeile.IsEmpty() && fehlende > 0)
                text += std::string(static_cast<std::size_t>(fehlende), ';');
        }
        return text;
    }

    // Plans say no longer which fiscal years they have planned.
    void VergissJahre() {
        for (const Ref<KostDetailplanung>& satz : PtAllSet<KostDetailplanung>(host.Base())) {
            // Records with another number than 0 are left alone. Afterwards an import has to tell
            // from the stored values which years the plan was taken over into.
            if (satz->m_ulNummer != 0) continue;
            satz->m_setDetailwert.clear();
            EXPECT_EQ(satz->Store(), 0);
        }
    }

    // Unlike the titles for Kosten this one names no fiscal year, since a loan runs over many.
    // Lines aren't filled up here, so they have to come with all their fields.
    static std::string Darlehen(const std::string& zeilen) {
        return "Finanzierungsplanung (Kostenstelle: 1, Zinszeile: 20)\n" +
               MerkmaleOf(Detailplanart::Finanzierung).spalten.Utf8() + "\n" + zeilen;
    }

    const TemporaryFolder folder;
    // Ends in a slash, for a folder in which each export gets a name of its own; a path with a
    // file name has room for one plan only. It is initialised from folder and has to stay declared
    // after it.
    const Path ordner = folder.Folder().Text() + "/";
};

} // namespace

TEST_F(Detailplandateien, BringEachKindBackAsItWas) {
    for (const Fall& fall : faelle) {
        SCOPED_TRACE(fall.datei);
        const Ref<TKostDetailPlan> detail = Detail(fall.art, {fall.zeile, 1, 0});
        fall.fuelle(*detail);
        ASSERT_EQ(Detailplandatei::Export(*detail, ordner), 0);
        const auto zeilen = detail->Dateizeilen();
        const Titel titel = TitelOf(*detail);
        ASSERT_EQ(TKostDetailPlanMngr(*Wj()).CheckAndReorg(false), 0); // nothing of it is stored

        Ref<TKostDetailPlan> neuer;
        ASSERT_EQ(Detailplandatei::Import(neuer, ordner / fall.datei, *Wj(), {}), 0);
        const Ref<TKostDetailPlan> gespeichert = Detail(fall.art, {fall.zeile, 1, 0});
        EXPECT_EQ(gespeichert->Dateizeilen(), zeilen);
        EXPECT_EQ(TitelOf(*gespeichert), titel);
        ASSERT_EQ(gespeichert->Items().size(), detail->Items().size());
        for (std::size_t i = 0; i < detail->Items().size(); ++i) {
            // Equal lines wouldn't show a text that is changed in the same way each time it is
            // written, so names and comments are compared directly, too.
            EXPECT_EQ(gespeichert->Items()[i]->GetBezeichnung(), detail->Items()[i]->GetBezeichnung());
            EXPECT_EQ(gespeichert->Items()[i]->GetKommentar(), detail->Items()[i]->GetKommentar());
        }
        // Five of the kinds use row 20 of centre 1. Emptied and closed, this plan makes room there
        // for the next kind.
        gespeichert->Clear();
        ASSERT_EQ(gespeichert->DeInit(), 0);
    }
}

// In another code, with the empty cells of a spreadsheet, and without an end of the last line.
TEST_F(Detailplandateien, MayComeFromOtherPrograms) {
    const PtString lang(std::string(5000, 'x'));
    // Three fields, twelve quantities, twelve amounts and the comment make 28, so 1.234,50 is the
    // first amount and belongs to January. The point in it separates thousands.
    const std::string text =
        Kosten("WJ-Ende: M12.2023, Alternative: 0, Kostenstelle: 1, Kostenart: 20, individuelle "
               "Planbezeichnung: Büro (alt)",
               "2;Möbel;0;1,00;;;;;;;;;;;;1.234,50;;;;;;;;;;;;" + lang.Utf8() + "\r\n;;;\r\n7;Öl");
    ASSERT_EQ(Importiere(ToFile(text)), 0);
    const auto detail = Detail(Detailplanart::Kosten, {20, 1, 0}, 2023);
    EXPECT_EQ(TitelOf(*detail), (Titel{{"individuelle Planbezeichnung", "Büro (alt)"}}));
    ASSERT_EQ(detail->Items().size(), 2u);
    EXPECT_EQ(detail->Items()[0].As<TKostDetailProdukt>()->GetUmsatz(0), 1234.5);
    EXPECT_EQ(detail->Items()[0]->GetKommentar(), lang);
    EXPECT_EQ(detail->Items()[1]->GetBezeichnung(), "Öl");
}

TEST_F(Detailplandateien, TakeMonthsAsPeopleWriteThem) {
    const PtDate dezember(2025, 12, 0);
    for (const char* text : {"M12.2025", "12.2025", "01.12.2025", "2025-12-01"})
        EXPECT_EQ(Planzeile::AusMonat(text), dezember) << text;
    // Anything but a month with its year or a full date gives an empty date: "2025-12" is refused
    // although "2025-12-01" is taken. The day is dropped, so all accepted forms give the same date
    // with day 0.
    for (const char* text : {"M13.2025", "M00.2025", "12/2025", "2025-12", "2025", "Dez 2025", "M"})
        EXPECT_FALSE(Planzeile::AusMonat(text)) << text;
}

// Such a line is kept as it is, and its amount would be missing in the plan without a word.
TEST_F(Detailplandateien, NameLinesThatPlanNothing) {
    const struct {
        Detailplanart art;
        std::uint32_t zeile;
        const char* felder;
        const char* fehlt; // the column
    } faelle[] = {
        {Detailplanart::Finanzierung, 10, "1;Tilgungsdarlehen;Auto;;12000,00;;0;0;M12.2024;0;1;", "AufnDat"},
        {Detailplanart::Investition, 20, "1;400;1;Säge;;12000,00;19;linear;60;0;;;1;", "AnschaffDat"},
        {Detailplanart::Investition, 20, "2;400;2;Bohrer;M01.2024;12000,00;19;linear;;0;;;1;", "NutzMon"},
        {Detailplanart::Kundenprojekt, 11, "1;Hotel;;1000,00;;", "Datum"},
    };
    for (const auto& fall : faelle) {
        const LogRecorder log;
        const auto detail = Detail(fall.art, {fall.zeile, 1, 0});
        // The fields go straight to LiesZeile, and "Datei" stands where the message names its
        // origin. The status stays 0: a missing column is worth a warning but doesn't stop the
        // import.
        EXPECT_EQ(detail->LiesZeile({fall.art, PtString(fall.felder).Split(';'), "Datei"}), 0);
        EXPECT_THAT(log.Texts(Severity::Warning),
                    ElementsAre(PtString("Datei: Ohne ") + fall.fehlt + " wird davon nichts geplant."));
    }
    const LogRecorder log;
    EXPECT_EQ(Detail(Detailplanart::Umsatz, {11, 1, 0})->LiesTitel({{"WEinsatzzeile", "4711"}}), 0);
    EXPECT_THAT(log.Texts(Severity::Warning),
                ElementsAre("Die WEinsatzzeile 4711 gibt es nicht. Der Wareneinsatz wird nicht geplant."));
}

TEST_F(Detailplandateien, BecomeThePlanOfAYearAndAnAlternative) {
    // Alternative 7 has to exist before a file may name it; one that doesn't exist is refused, as
    // 3 is in ThatStopChangeNothing.
    ASSERT_EQ(host.Project().CreateSimulation({}, 7), 0);
    const std::string kosten = Kosten("WJ-Ende: M12.2023, Alternative: 07, Kostenstelle: 1, Kostenart: 20",
                                      "1;Öl;1;;;;;;;;;;;;;100,00;400,00");
    Schliesse({2024, 1, 0});
    // The year and the alternative given here win over 2023 and 07 in the title. January 2024 is
    // closed, so its 100 are left out and just the 400 of February become plan values.
    ASSERT_EQ(Importiere(kosten, {.wj = Wj().Get(), .alternative = 0, .uebernehmen = true}), 0);
    EXPECT_EQ(Plan(20), (Monate{0, 400}));
    EXPECT_EQ(Fix(20), (Monate{0, 300}));
    EXPECT_FALSE(Detail(Detailplanart::Kosten, {20, 1, 0})->IsOffen());
    // Now the title decides: the item lands in 2023 under alternative 7, "07" being read as a
    // number, and alternative 0 of that year stays empty.
    ASSERT_EQ(Importiere(kosten), 0);
    EXPECT_EQ(Detail(Detailplanart::Kosten, {20, 1, 7}, 2023)->Items().size(), 1u);
    EXPECT_TRUE(Detail(Detailplanart::Kosten, {20, 1, 0}, 2023)->Items().empty());

    // Whoever may not plan alternatives can't do so by naming one in the file.
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST/Berechtigung für alle Kostenstellen");
    // ersetzen is set so that the plan already stored there can't be what stops the import. What
    // is left is the right that Berta lacks, and the message names it.
    EXPECT_LT(Importiere(kosten, {.ersetzen = true}), 0);
    EXPECT_THAT(host.log.Texts()[0].Utf8(), HasSubstr("Sie dürfen keine Alternativpläne sehen."));
}

// What comes back unchanged leaves the years alone that were planned before.
TEST_F(Detailplandateien, PlanTheYearsThatTheyWereTakenOverInto) {
    // 1200 at 1 percent are 12 a year, so 1 a month in row 20. The second line belongs to loan 1
    // as well and gives its rate of interest.
    const std::string zeilen = "1;Fälligkeitsdarlehen;Halle;M01.2023;1200;0;0;1;M12.2030;0;1;\n"
                               "1;XZI1;;;1;;;;;;;";
    ASSERT_EQ(Importiere(Darlehen(zeilen), {.wj = Wj().Get(), .uebernehmen = true}), 0);
    const Monate zinsen = Plan(20);
    ASSERT_EQ(zinsen.size(), 12u);
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 0, 0, false), 0);
    Setze(1, 20, {70}, Wertindex::Plan, 2025);
    const TKostDetailPlanMngr manager(*Wj(2023));
    ASSERT_EQ(manager.Export(ordner, manager.GetPlaene(), 0), 0);
    std::vector<Ref<TKostDetailPlan>> neue;
    // Without a year the import plans those years that the plan had been taken over into. The loan
    // runs from 2023 to 2030, but the takeover began in 2024, so 2023 stays empty, and the 70 that
    // were set for 2025 stay, too.
    const Detailplanimport wieder{.uebernehmen = true, .ersetzen = true};
    ASSERT_EQ(manager.Import(ordner, wieder, neue), 0);
    EXPECT_EQ(Plan(20), zinsen);
    EXPECT_EQ(Frage(20, 1, {.wertart = Wertart::Plan}, 2023).monate, Monate());
    EXPECT_EQ(Frage(20, 1, {.wertart = Wertart::Plan}, 2025).monate, Monate{70});

    ASSERT_EQ(manager.Import(ordner, {.wj = Wj(2023).Get(), .uebernehmen = true, .ersetzen = true}, neue), 0);
    EXPECT_EQ(Frage(20, 1, {.wertart = Wertart::Plan}, 2023).monate, zinsen) << "as somebody wants it";
}

// Older programs didn't store which years these are.
TEST_F(Detailplandateien, OfOlderProgramsLeaveTheYearBeforeAlone) {
    const std::string zeilen = "1;Fälligkeitsdarlehen;Halle;M01.2023;1200;0;0;1;M12.2030;0;1;\n"
                               "1;XZI1;;;1;;;;;;;";
    ASSERT_EQ(Importiere(Darlehen(zeilen), {.wj = Wj().Get(), .uebernehmen = true}), 0);
    const Monate zinsen = Plan(20);
    // The loan would give 1 a month in 2023, not 70 in January. Once the years are forgotten, this
    // difference has to tell that the plan of 2023 came from elsewhere.
    Setze(1, 20, {70}, Wertindex::Plan, 2023);
    VergissJahre();
    const TKostDetailPlanMngr manager(*Wj(2023));
    ASSERT_EQ(manager.Export(ordner, manager.GetPlaene(), 0), 0);
    std::vector<Ref<TKostDetailPlan>> neue;
    ASSERT_EQ(manager.Import(ordner, {.uebernehmen = true, .ersetzen = true}, neue), 0);
    EXPECT_EQ(Plan(20), zinsen);
    EXPECT_EQ(Frage(20, 1, {.wertart = Wertart::Plan}, 2023).monate, Monate{70});
}

// It was planned from the first year on, where there was nothing to pay yet.
TEST_F(Detailplandateien, OfOlderProgramsPlanALoanThatBeginsEarlierNow) {
    const auto darlehen = [](const std::string& ab) {
        return Darlehen("1;Fälligkeitsdarlehen;Halle;" + ab + ";1200;0;0;1;M12.2030;0;1;\n1;XZI1;;;1;;;;;;;");
    };
    // The takeover begins in 2023 and the loan in 2024, so 2023 was planned with nothing. Unlike
    // the 70 in the test before, this agrees with what the loan gave there. The year still counts
    // as planned and gets the interest from July on.
    ASSERT_EQ(Importiere(darlehen("M01.2024"), {.wj = Wj(2023).Get(), .uebernehmen = true}), 0);
    VergissJahre();
    ASSERT_EQ(Importiere(darlehen("M07.2023"), {.uebernehmen = true, .ersetzen = true}), 0);
    EXPECT_EQ(Frage(20, 1, {.wertart = Wertart::Plan}, 2023).monate,
              (Monate{0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1}));
}

TEST_F(Detailplandateien, OfOlderProgramsTakeAllAlongThatTheyPlanned) {
    const std::string darlehen =
        "1;Fälligkeitsdarlehen;Halle;M01.2023;1200;0;0;1;M12.2030;0;1;\n1;XZI1;;;1;;;;;;;";
    ASSERT_EQ(Importiere(Darlehen(darlehen), {.wj = Wj(2023).Get(), .uebernehmen = true}), 0);
    VergissJahre();
    // Taking over from 2024 on has to keep in mind that 2023 was planned as well. Otherwise the
    // empty file below would clear 2024 and leave the interest of 2023 behind without a loan.
    const Ref<TKostDetailPlan> maske = Detail(Detailplanart::Finanzierung, {20, 1, 0}); // of 2024
    maske->Items().front()->SetBezeichnung("Lager");
    ASSERT_EQ(maske->Uebernimm(), 0);
    ASSERT_EQ(Importiere(Darlehen(""), {.uebernehmen = true, .ersetzen = true}), 0);
    EXPECT_EQ(Frage(20, 1, {.wertart = Wertart::Plan}, 2023).monate, Monate());
}

// A loan that has other terms from a later year on keeps the plan of those before, until it is gone.
TEST_F(Detailplandateien, RememberAllYearsThatTheyPlanned) {
    // Stops just before the rate so that each call can add its own: 1, 2 or 3 percent of 1200 give
    // 1, 2 or 3 a month.
    const std::string mitZins = "1;Fälligkeitsdarlehen;Halle;M01.2023;1200;0;0;1;M12.2030;0;1;\n1;XZI1;;;";
    const auto importiere = [&](const std::string& zeilen, std::optional<std::int32_t> ab = {}) {
        ASSERT_EQ(Importiere(Darlehen(zeilen),
                             {.wj = ab ? Wj(*ab).Get() : nullptr, .uebernehmen = true, .ersetzen = true}),
                  0);
    };
    const auto zinsenIn = [&](std::int32_t jahr) {
        return Frage(20, 1, {.wertart = Wertart::Plan}, jahr).monate;
    };
    using Fall = std::pair<std::optional<std::int32_t>, bool>;
    for (const auto& [ab, isAlter] : {Fall(2024, false), Fall({}, false), Fall({}, true)}) {
        importiere(mitZins + "1;;;;;;;", 2023);
        if (isAlter) VergissJahre(); // then the values tell them
        importiere(mitZins + "2;;;;;;;", 2024);
        // Without a year the 3 percent go to where the last takeover began, 2024, and 2023 keeps
        // its 1 percent. An empty plan without a year clears 2023 as well, but one that is
        // imported from 2024 on leaves it.
        importiere(mitZins + "3;;;;;;;");
        EXPECT_EQ(zinsenIn(2023), Monate(12, 1));
        EXPECT_EQ(zinsenIn(2024), Monate(12, 3));
        importiere("", ab);
        EXPECT_EQ(zinsenIn(2023), ab ? Monate(12, 1) : Monate());
        EXPECT_EQ(zinsenIn(2024), Monate());
    }
}

// As when a client was made with the wrong fiscal year.
TEST_F(Detailplandateien, GoOnWhereAllFiscalYearsAreMadeAnew) {
    const std::string zeilen = "1;Fälligkeitsdarlehen;Halle;M01.2023;1200;0;0;1;M12.2030;0;1;\n"
                               "1;XZI1;;;1;;;;;;;";
    ASSERT_EQ(Importiere(Darlehen(zeilen), {.uebernehmen = true}), 0);
    // The years go, but the loan stays stored. Making a new year fills in its interest without
    // another import: 1 a month from July 2023 to June 2024.
    ASSERT_EQ(host.Project().DeleteWJs(0, host.Project().GetWJAnzahl()), 0);
    ASSERT_EQ(host.Project().CreateWj({2023, 7, 1}, {2024, 6, 30}, nullptr, 1, 0, false), 0);
    EXPECT_EQ(Frage(20, 1, {.wertart = Wertart::Plan}, 2023).monate, Monate(12, 1));
}

TEST_F(Detailplandateien, NameAmountsForMonthsThatAShortYearLacks) {
    ASSERT_EQ(host.Project().ChangeWJ(1, {2024, 1, 1}, {2024, 6, 30}), 0);
    const auto mitBetragIn = [](std::size_t monat) {
        return Kosten("WJ-Ende: M12.2023, Kostenstelle: 1, Kostenart: 20",
                      "1;Öl;1" + std::string(12 + monat, ';') + "100,00");
    };
    const Detailplanimport wie{.wj = Wj().Get(), .uebernehmen = true};
    EXPECT_LT(Importiere(mitBetragIn(7), wie), 0);
    EXPECT_THAT(host.log.Texts()[0].Utf8(), HasSubstr("hat nur 6 Monate, und Umsatz hat Werte für weitere."));
    ASSERT_EQ(Importiere(mitBetragIn(6), wie), 0);
    EXPECT_EQ(Plan(20), (Monate{0, 0, 0, 0, 0, 100}));
}

TEST_F(Detailplandateien, ThatStopChangeNothing) {
    const std::string hier = "WJ-Ende: M12.2024, Alternative: 0, Kostenstelle: 1, Kostenart: 20";
    // The only plan that exists beforehand. The count of 1 at the end shows that none of the
    // imports that stopped has left a plan behind.
    const auto umsatz = Detail(Detailplanart::Umsatz, {11, 1, 0}).As<TKostDetailArtikelplan>();
    ASSERT_EQ(umsatz->CreateDummy(1, "Stuhl", {5}), 0);
    ASSERT_EQ(umsatz->DeInit(), 0);
    struct Fehler {
        std::string text;
        const char* meldung;
    };
    for (const auto& [text, meldung] : std::initializer_list<Fehler>{
             {"Kosten (" + hier + ")\nNr;Bez\n1;Öl", ": Detailplan-Typ nicht gefunden"},
             {Kosten("WJ-Ende: M12.2024, Kostenstelle: 3, Kostenart: 20", ""),
              ": Kostenstelle 3 konnte nicht"},
             {Kosten("WJ-Ende: M12.2024, Kostenstelle: 9, Kostenart: 20", ""),
              ": Bereiche sind nicht zugelassen. (Nr. 9)"},
             {Kosten("WJ-Ende: M12.2024, Kostenstelle: 1, Kostenart: 21", ""), ": Kostenart 21 konnte nicht"},
             {Kosten("WJ-Ende: M12.2029, Kostenstelle: 1, Kostenart: 20", ""),
              ": Wirtschaftsjahr zu Datum M12.2029"},
             {Kosten("WJ-Ende: M06.2024, Kostenstelle: 1, Kostenart: 20", ""),
              ": Das Wirtschaftsjahr 01.2024 - 12.2024 beginnt mit einem anderen Monat"},
             {Kosten("Kostenstelle: 1, Kostenart: 20", ""),
              ": Bitte wählen Sie ein Wirtschaftsjahr aus. In der ersten Zeile fehlt \"WJ-Ende: \"."},
             {Kosten("WJ-Ende: M12.2024, Kostenart: 20", ""), "fehlt \"Kostenstelle: \"."},
             {Kosten("WJ-Ende: M12.2024, Kostenstelle: 1, Erlöszeile: 20", ""), "fehlt \"Kostenart: \"."},
             {Kosten("WJ-Ende: M12.2024, Alternative: 7a, Kostenstelle: 1, Kostenart: 20", ""),
              ": 7a ist keine gültige"},
             {Kosten("WJ-Ende: M12.2024, Alternative: 3, Kostenstelle: 1, Kostenart: 20", ""),
              ": 3 ist keine gültige"},
             {Kosten("WJ-Ende: M12.2024, Kostenstelle: 2, Kostenart: 11", "1;Öl"),
              "eines anderen Detailplan-Typs"},
             {Kosten(hier, "1;Öl;1\n2;Holz;0;12.50"), ", Zeile 4: \"12.50\" ist in Menge01 kein Betrag."},
             {Kosten(hier, "1;Öl;1\n1;Holz"), ", Zeile 4: Die Nummer 1 ist vergeben"},
             {Kosten(hier, "1;Öl;1\n2;\"Holz"), ", Zeile 4: Ein Anführungszeichen ist nicht geschlossen."},
             {Kosten(hier, "") + "1;Öl;1" + std::string(24, ';'),
              ", Zeile 3: Die Zeile hat 27 statt 28 Felder."},
             {Kosten(hier, "") + "1;Öl;1" + std::string(26, ';'),
              ", Zeile 3: Die Zeile hat 29 statt 28 Felder."},
             {Kosten(hier, "1;Öl;1;1000000000000"), ", Zeile 3: Der Wert in Menge01 ist zu groß."},
             {Darlehen("1;Annuitätendarlehen;Halle;M01.2024;1000;0;9;2;M12.2030;0;1;"),
              ", Zeile 3: Tilgung 9 mit Zinszahlg 2 gibt es nicht."},
             {Darlehen("1;Annuitätendarlehen;Halle;M01.2024;1000;0;0;0;;0;1;\n1;XZI1;;;4,5;;;;;;;"),
              "Das Darlehen 1 Halle hat weder eine Laufzeit noch eine Rate."},
             {Darlehen("1;Fälligkeitsdarlehen;Halle;M01.2024;1000;0;0;0;;0;1;"),
              "Das Darlehen 1 Halle hat weder eine Laufzeit noch eine Rate."},
         }) {
        SCOPED_TRACE(text);
        // The log grows over all cases, so the old size is the index of the first message of this
        // one. More may follow it.
        const std::size_t vorher = host.log.Texts().size();
        EXPECT_LT(Importiere(text), 0);
        ASSERT_GT(host.log.Texts().size(), vorher);
        EXPECT_THAT(host.log.Texts()[vorher].Utf8(), HasSubstr(meldung));
    }
    EXPECT_EQ(TKostDetailPlanMngr(*Wj()).GetPlaene().size(), 1u);
}

TEST_F(Detailplandateien, OfAFolderStayAndDontStopEachOther) {
    for (const std::uint32_t kst : {1, 2}) {
        const auto kosten = Detail(Detailplanart::Kosten, {20, kst, 0}).As<TKostDetailArtikelplan>();
        ASSERT_EQ(kosten->CreateDummy(1, "Öl", {5}), 0);
        ASSERT_EQ(kosten->DeInit(), 0);
    }
    const TKostDetailPlanMngr manager(*Wj());
    ASSERT_EQ(manager.Export(ordner, manager.GetPlaene(), 0), 0);
    EXPECT_THAT(TFileSystemTool::Files(ordner, "*"), ElementsAre("20Kosten1_2024.csv", "20Kosten2_2024.csv"));
    // Files that exist aren't overwritten: the same names again give SchonDa.
    EXPECT_EQ(manager.Export(ordner, manager.GetPlaene(), 0), Detailplandatei::SchonDa);

    ASSERT_EQ(manager.DeletePerKSt(2), 0);
    std::vector<Ref<TKostDetailPlan>> neue;
    // The plan of centre 1 still exists and ersetzen isn't set, so its file is refused. The import
    // goes on with the other one all the same: the status is an error, while neue holds the plan
    // of centre 2.
    EXPECT_LT(manager.Import(ordner, {}, neue), 0);
    ASSERT_EQ(neue.size(), 1u);
    EXPECT_EQ(neue[0]->GetOrt().kst, 2u);
    EXPECT_THAT(host.log.Texts()[2].Utf8(),
                HasSubstr(": Detailplan 20/1 Kostenplanung 2024 existiert bereits."));
    // Each would take the place of the last one.
    EXPECT_LT(manager.Export(ordner / "alle.csv", manager.GetPlaene(), 0), 0);
    EXPECT_FALSE(TFileSystemTool::ExistFile(ordner / "alle.csv"));
}

// As when the fiscal year begins in another month from now on.
TEST_F(Detailplandateien, TellYearsApartThatEndInTheSameOne) {
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 6, 30}, nullptr, 0, 0, false), 0);
    ASSERT_EQ(host.Project().CreateWj({2025, 7, 1}, {2025, 12, 31}, nullptr, 0, 0, false), 0);
    // 2025 and 2026 stand for the first and the second of the two new years here, although both of
    // them end in 2025.
    for (const std::int32_t jahr : {2025, 2026}) {
        const auto kosten = Detail(Detailplanart::Kosten, {20, 1, 0}, jahr).As<TKostDetailArtikelplan>();
        ASSERT_EQ(kosten->CreateDummy(1, "Öl", {5}), 0);
        ASSERT_EQ(kosten->DeInit(), 0);
    }
    const TKostDetailPlanMngr manager(*Wj());
    EXPECT_EQ(manager.Export(ordner, manager.GetPlaene(), 0), 0);
    // The year that ends in June has the plain 2025 in its name. The one that ends in December
    // adds its month, or it would meet the file of the other and stop with SchonDa.
    EXPECT_THAT(TFileSystemTool::Files(ordner, "*"),
                ElementsAre("20Kosten1_12.2025.csv", "20Kosten1_2025.csv"));
}
