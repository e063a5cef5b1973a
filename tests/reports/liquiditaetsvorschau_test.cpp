/*
 * Tests the liquidity report from its figures to the rows, headings, chart and detail lists it
 * shows. The fixture plans income and expenses, then each test adjusts settings and calls Init,
 * which builds the preview that the rows are read from. Setters are checked on the built report
 * and, where it matters, again after another Init, so that shown and stored values agree. Rows are
 * looked up by the start of their text, because their positions shift with the print mode and with
 * folded or empty rows.
 */
#include "reports/liquiditaetsvorschau.h"

#include "liquidity/vorschau.h"
#include "planning/investitionsplan.h"
#include "utilbox/graphlist.h"

using testing::ElementsAre;

namespace {

// Sells for 1,000 a month and pays 1,200 in March and 800 afterwards, from an account with 100.
class Liquiditaetsbericht : public Vorschau {
protected:
    Liquiditaetsbericht() {
        // Nothing is received at once and 100 percent a month later, so the sales of March reach
        // the account in April. The expenses have no such delay and are paid in their own month.
        Benenne(Kostenart(4400, {.sofort = 0, .monate = {100}, .erloes = true}), "Erlöse");
        Benenne(Kostenart(5100, {}), "Material");
        Benenne(Kostenart(5200, {}), "Waren");
        Setze(4400, {2024, 3}, {2024, 12}, 1000);
        Setze(5100, {2024, 3}, {2024, 3}, 1200);
        Setze(5100, {2024, 4}, {2024, 12}, 800);
        Fibu(3000, 100);
        Kreditlimit(500);
        // Months 0 to 2 are March to May 2024. Entries for month 3 are refused, as it has no
        // column.
        bericht.SetAnzahlWertSpalten(3);
    }
    void Benenne(const Ref<TKostArt>& art, const PtString& name) {
        Aendere(art, [&](TKostArt& neu) { neu.SetBezeichnung(name); });
    }

    // "5100 Material 1200 800 800" of the lines that a host counts.
    static std::vector<PtString> Zeilen(TKostFlexReportDescr& gezeigter) {
        std::vector<PtString> texte;
        for (std::int32_t i = 0; i < gezeigter.GetRowCount(); ++i) {
            Ref<TKostFlexReportLine> zeile;
            EXPECT_EQ(gezeigter.GetLineAt(zeile.Out(), i, true), 0);
            // Sums and other rows without a number give 0 and get no prefix, so their text starts
            // with the name.
            const std::uint32_t nummer = zeile->GetNummer();
            PtString& text = texte.emplace_back(nummer ? PtString(nummer) + " " : PtString());
            text += zeile->GetBezeichnung();
            // A cell without a value becomes a dot, which keeps it apart from an amount of 0.
            for (const auto& zelle : zeile->Zellen())
                text += " " + (zelle.HasWert() ? PtString(zelle.wert) : PtString("."));
        }
        return texte;
    }
    // Takes the first row whose text starts with the name, or -1 if there is none.
    // "Liquiditätsergebnis I" also fits the rows II to IV, so the order of rows decides. The
    // result is a position among the visible rows and is out of date once rows are added, moved or
    // hidden.
    std::int32_t Find(const PtString& name) {
        const std::vector<PtString> zeilen = Zeilen(bericht);
        const auto zeile =
            std::ranges::find_if(zeilen, [&](const PtString& text) { return text.StartsWith(name); });
        return zeile == zeilen.end() ? -1 : static_cast<std::int32_t>(zeile - zeilen.begin());
    }
    double Wert(const PtString& zeile, std::int32_t monat) {
        double wert = 0;
        std::int32_t status = 0;
        // The number and the name take up columns 0 and 1, so month 0 is column 2.
        EXPECT_EQ(bericht.GetWert(Find(zeile), 2 + monat, wert, status), 0) << zeile;
        return wert;
    }
    static PtString Kopf(TKostFlexReportDescr& gezeigter, std::int32_t zeile, std::int32_t monat) {
        PtString text;
        EXPECT_EQ(gezeigter.GetHeadLine(zeile, gezeigter.GetAnzahlTextSpalten() + monat, text), 0);
        return text;
    }

    // Initialised after the base class, which provides host, and before the constructor body that
    // plans the figures. They are picked up when a test calls Init.
    TKostLiquidReportDescr bericht{host.Kreis(), 0};
};

} // namespace

TEST_F(Liquiditaetsbericht, ShowsTheLinesOfThePreview) {
    ASSERT_EQ(bericht.Init(), 0);
    // March has no receipts: 100 - 1200 = -1100, which exceeds the limit of 500 by 600. From April
    // on 1000 - 800 adds 200 a month, so the gap shrinks to 400 and then 200.
    EXPECT_THAT(
        Zeilen(bericht),
        ElementsAre(
            "4400 Erlöse 0 1000 1000", "Summe Planeinnahmen 0 1000 1000", "5100 Material 1200 800 800",
            "5200 Waren 0 0 0", "Summe Planausgaben 1200 800 800", "Einzahl. v. Forderungen 0 0 0",
            "Auszahl. v. Verbindlichk. 0 0 0", "USt-Zahllast 0 0 0", "Liquiditätsergebnis I -1200 200 200",
            "Summe Bilanzbeweg. 0 0 0", "Liquiditätsergebnis II -1200 200 200", "Investitionsausgaben 0 0 0",
            "Darlehensaufnahme 0 0 0", "Tilgung 0 0 0", "Überziehungszins 0 0 0",
            "Summe Invest./Finanz. 0 0 0", "Liquiditätsergebnis III -1200 200 200", "Summe Sonstige 0 0 0",
            "Liquiditätsergebnis IV -1200 200 200", "Liquiditätssaldo -1100 -900 -700",
            "Kreditlimit 500 500 500", "Finanzierungslücke 600 400 200", "Darlehenssaldo 0 0 0"));
    // On screen the month and the year are in two heading rows. The report file has one heading
    // row, where row index 3 gives both in one text.
    EXPECT_EQ(Kopf(bericht, 2, 0) + " " + Kopf(bericht, 3, 0), "März 2024");
    PtString titel;
    ASSERT_EQ(bericht.GetUeberschrift1(titel), 0);
    EXPECT_EQ(titel, "Startsaldo: 100,00");

    // A document shows the sums, unless it asks for more. Amounts of nothing stay blank there.
    (void)bericht.SetPrintMod(vxPrintMod::ReportFile);
    bericht.SetNoEmptyLines(true);
    bericht.SetPrognose(Wertart::LinearerTrend, false);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(bericht.GetHeadLineCount(), 1);
    EXPECT_EQ(Kopf(bericht, 3, 2), "Mai 2024");
    ASSERT_EQ(bericht.GetUeberschrift1(titel), 0);
    EXPECT_EQ(titel, "Startsaldo: 100,00 (Trend)");
    // The groups are folded here, so the sum of the income is the first row and 4400 has none of
    // its own.
    EXPECT_EQ(Find("Summe Planeinnahmen"), 0);
    EXPECT_EQ(Find("Darlehenssaldo"), -1);
    bericht.SetPrognose(Wertart::Plan, false);
    ASSERT_EQ(bericht.Init(), 0);
    // Unfolds the expenses but not the income, and takes effect without another Init. Row 0
    // remains the sum of the income, and 5100 follows it.
    bericht.SetJKOptions(false, true, true, false, true);
    EXPECT_EQ(Zeilen(bericht)[1], "5100 Material 1200 800 800");
    EXPECT_EQ(Zeilen(bericht)[2], "Summe Planausgaben 1200 800 800") << "nothing is planned for the others";
    EXPECT_EQ(Find("Tilgung"), -1);
}

TEST_F(Liquiditaetsbericht, StoresNothingWhenItIsRead) {
    PtBase& base = *host.Kreis().GetMandantBase();
    ASSERT_EQ(host.Kreis().SetKontokorrentZins(12, 12, false), 0);
    ASSERT_EQ(host.Project().SetUebernahmeZins(1, 1, 5200), 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Counted after the first Init, so that only the later ones are measured. The second report
    // also goes out of scope before the comparison, which covers its destructor too.
    const auto vorher = base.Changes();
    {
        TKostLiquidReportDescr zweiter(host.Kreis(), 0);
        ASSERT_EQ(zweiter.Init(), 0);
        ASSERT_EQ(bericht.Init(), 0);
    }
    EXPECT_EQ(base.Changes(), vorher);
    // 12 percent a year is 1 percent a month. On an overdraft of 1100 that makes 11, which widens
    // the gap from 600 to 611.
    EXPECT_NEAR(Wert("Finanzierungslücke", 0), 611, 1e-6) << "with interest";
}

// In print, where folded groups are no lines, and rows without values neither.
TEST_F(Liquiditaetsbericht, TakesEntriesOfTheLineThatIsSeen) {
    Ref<TKostLiqBilBew> bewegung;
    Ref<TKostLiqSonst> spende, steuer;
    ASSERT_EQ(bericht.CreateBilBew(7, bewegung.Out()), 0);
    Aendere(bewegung, [](TKostLiqBilBew& neue) { neue.SetBezeichnungExtra(true, "Vorräte"); });
    ASSERT_EQ(bericht.CreateLiqZeile("Spende", spende.Out(), TKostLiqSonst::Zahlung), 0);
    ASSERT_EQ(bericht.CreateLiqZeile("Nachzahlung", steuer.Out(), TKostLiqSonst::Zahlung), 0);
    (void)bericht.SetPrintMod(vxPrintMod::Print);
    bericht.SetNoEmptyLines(true);
    ASSERT_EQ(bericht.Init(), 0);

    const std::int32_t vorraete = Find("7 Vorräte"), erste = Find("Spende");
    EXPECT_EQ(vorraete, bericht.GetRowStartBilBew() + 1);
    // The row below the last entry of a group is the one for inserting. Spende and Nachzahlung
    // take up two rows, hence erste + 2 in the next check.
    EXPECT_TRUE(bericht.IsRowBilanzBew(vorraete) && bericht.IsRowInsertBilanzBew(vorraete + 1));
    EXPECT_TRUE(bericht.IsRowSonstige(erste) && bericht.IsRowInsertSonstige(erste + 2));
    EXPECT_TRUE(bericht.IsRowZeile(0) && !bericht.IsRowZeile(vorraete) && !bericht.IsRowZeile(-1));
    // The same amount entered again returns 1 instead of 0, because nothing changes.
    EXPECT_EQ(bericht.SetBilanzBew(vorraete, 1, 300, false), 0);
    EXPECT_EQ(bericht.SetBilanzBew(vorraete, 1, 300, false), 1);
    // With true as the last argument the amount also goes into the months that follow, so -50
    // stands in April and May. The 300 above has false and stays in April alone.
    EXPECT_EQ(bericht.SetBilanzBew(erste, 1, -50, true), 0);
    // The heading row of a group takes no amounts, and neither does a row number beyond the end.
    EXPECT_EQ(bericht.SetBilanzBew(bericht.GetRowStartBilBew(), 1, 300, false), Status::Failed);
    EXPECT_EQ(bericht.SetBilanzBew(99, 1, 300, false), Status::Failed);
    EXPECT_EQ(bericht.SetBilanzBew(vorraete, 3, 300, false), Status::Failed) << "not shown";
    EXPECT_EQ(bericht.SetKreditlimit(2, 800), 0);
    EXPECT_EQ(bericht.SetKontoKorrent(200), 0);
    // The first pass reads what the setters left in the report, the second what Init reads back
    // from storage.
    for (const bool gelesen : {false, true}) {
        if (gelesen) {
            ASSERT_EQ(bericht.Init(), 0);
        }
        EXPECT_EQ(Wert("7 Vorräte", 1), 300);
        EXPECT_EQ(Wert("Summe Sonstige", 2), -50);
        // From the new opening balance: 200 - 1200 = -1000 in March, + 200 + 300 - 50 = -550 in
        // April, + 200 - 50 = -400 in May.
        EXPECT_EQ(Wert("Liquiditätssaldo", 2), -400);
        EXPECT_EQ(Wert("Kreditlimit", 2), 800);
    }

    TFlexReportLine* ersteBewegung = nullptr;
    ASSERT_EQ(bericht.GetFirstBilBew(ersteBewegung), 0);
    PtString name;
    // GetFirstBilBew hands out a raw pointer, and Take puts it into a Ref that releases it at the
    // end of the statement. Column 1 is the name.
    EXPECT_EQ(Ref<TFlexReportLine>::Take(ersteBewegung)->GetWert(1, name), 0);
    EXPECT_EQ(name, "Vorräte");
    // The first row of its group cannot move further up. Moving it down swaps it with Nachzahlung.
    EXPECT_EQ(bericht.MoveSonstige(erste, true), Status::Failed);
    EXPECT_EQ(bericht.MoveSonstige(erste, false), 0);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(Find("Nachzahlung"), erste);
    Ref<TKostLiqSonst> zweite;
    ASSERT_EQ(bericht.GetLiqZeileAt(erste + 1, zweite.Out()), 0);
    EXPECT_EQ(zweite->GetNummerOrig(), spende->GetNummerOrig());
    EXPECT_EQ(bericht.DeleteLiqWerte(*zweite), 0);
    EXPECT_EQ(bericht.DeleteLiqZeile(*steuer), 0);
    EXPECT_EQ(bericht.DeleteBilBew(*bewegung), 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Spende had moved to erste + 1. Two rows above it are gone, which leaves erste - 1. It keeps
    // its row without any values, although empty rows are left out.
    EXPECT_EQ(Find("Spende 0 0 0"), erste - 1);
    // Find gives -1 at the lowest, so -2 means that both rows are gone.
    EXPECT_EQ(Find("Nachzahlung") + Find("7 Vorräte"), -2);
}

TEST_F(Liquiditaetsbericht, HasTheMonthsOfItsFigures) {
    ASSERT_EQ(host.Kreis().SetDefaultLiqMonate(24), 0);
    TKostLiquidReportDescr neuer(host.Kreis(), 0);
    ASSERT_EQ(neuer.Init(), 0);
    // 24 months are asked for, but from March 2024 to December 2025 there are only 22.
    EXPECT_EQ(neuer.AnzahlWertspalten(), 22);
    ASSERT_EQ(neuer.FillReportByXML(nullptr), 0); // documents have a year
    ASSERT_EQ(neuer.Init(), 0);
    EXPECT_EQ(neuer.AnzahlWertspalten(), 12);

    bericht.SetAnzahlWertSpalten(24);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(bericht.AnzahlWertspalten(), 22);
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2024, 3, 31}), 0);
    // Also picks up the new forecast date without a call of Init: the preview now begins in April
    // and has one month less.
    EXPECT_EQ(bericht.SetUebernahmeZins(true, 1, 5200), 0);
    EXPECT_EQ(bericht.AnzahlWertspalten(), 21);
    EXPECT_EQ(Kopf(bericht, 2, 0), "April");
    EXPECT_EQ(Wert("Summe Planausgaben", 0), 800);
}

// The balance where there is money, else how much of the credit line is used and what is missing beyond it.
TEST_F(Liquiditaetsbericht, DrawsTheGapBelowTheCreditLine) {
    Setze(4400, {2024, 4}, {2024, 4}, 3000);
    // The -70 is the balance at the end of January and is not added to the opening balance, which
    // stays at 100.
    Fibu(3000, -70, {2024, 1});
    ASSERT_EQ(bericht.Init(), 0);
    ASSERT_EQ(bericht.SetKreditlimit(1, 1000), 0);
    TGraphList grafik;
    bericht.RefreshGraphicList(grafik, GraphTypeInfo::AsReport);
    // One row for each month, with the balance, the credit used and the gap. March needs 1100 with
    // a limit of 500, so 500 are used and 600 missing. April needs 900 of the new limit of 1000.
    // In May the 3000 arrive: -900 + 3000 - 800 = 1300.
    const double erwartete[3][3] = {{0, -500, -600}, {0, -900, 0}, {1300, 0, 0}};
    for (std::int32_t monat = 0; monat < 3; ++monat)
        for (std::int32_t serie = 0; serie < 3; ++serie) {
            double wert = 0;
            PtString name;
            ASSERT_EQ(grafik.GetValue(monat, serie, wert, name), 0);
            EXPECT_EQ(wert, erwartete[monat][serie]) << monat << " " << serie;
        }
    EXPECT_EQ(grafik.GetLegend(2), "Finanzierungslücke");
    // These getters count months from 1, whereas SetKreditlimit counts from 0. Its month 1 is
    // April, which is month 2 here.
    EXPECT_EQ(bericht.GetFinanzLuecke(1), -600);
    EXPECT_EQ(bericht.GetKreditLimit(2), 1000);
    EXPECT_EQ(bericht.GetLiqSaldo(3), 1300);
    EXPECT_EQ(bericht.GetKontoKorrentVormonat(), -70);
}

// Each list adds up to its cell.
TEST_F(Liquiditaetsbericht, ListsWhatAnAmountIsMadeOf) {
    Kostenart(5300, {.satz = 19, .sofort = 40, .monate = {60}});
    Setze(5300, {2024, 3}, {2024, 4}, 100);
    Setze(5300, {2024, 4}, {2024, 4}, 50, 2);
    Detailplan<TKostDetailInvestPlng, TKostDetailInvest>(
        Detailplanart::Investition, 5200, [](TKostDetailInvestPlng&, TKostDetailInvest& anlage) {
            anlage.SetAnlagegut({.anschaffung = {2024, 4}, .betrag = 1000, .nutzdauer = 10});
            anlage.SetVorsteuer(19);
            anlage.SetAusgabe(true);
        });
    ASSERT_EQ(bericht.Init(), 0);
    std::vector<TKostLiquiPlanAnteil> anteile;
    ASSERT_EQ(bericht.GetPlanAnteilItems(anteile, {2024, 4, 1}, 5300), 0);
    double brutto = 0, netto = 0;
    for (const TKostLiquiPlanAnteil& anteil : anteile) {
        brutto += anteil.brutto;
        netto += anteil.anteil;
    }
    // April pays 60 of the 100 from March, 40 of its own 100 and 20 of the 50: three shares with
    // 120 net, or 142.80 with 19 percent tax.
    EXPECT_EQ(anteile.size(), 3u);
    EXPECT_NEAR(netto, 120, 1e-6);
    EXPECT_NEAR(brutto, Wert("5300", 1), 1e-6);

    std::vector<TKostDetailItemInfo> anlagen;
    ASSERT_EQ(bericht.GetEinzelDetailItems(anlagen, {2024, 4, 1}, Liquizeile::Investitionen), 0);
    ASSERT_EQ(anlagen.size(), 1u);
    EXPECT_EQ(anlagen[0].betrag, Wert("Investitionsausgaben", 1));
    EXPECT_EQ(anlagen[0].betrag, 1190);
    EXPECT_EQ(bericht.GetEinzelDetailItems(anlagen, {2024, 4, 1}, 5300), Status::Failed);

    std::vector<Liquiditaetsquelle> steuern;
    ASSERT_EQ(bericht.GetUStAnteile(steuern, {2024, 5, 1}), 0);
    double steuer = 0;
    for (const Liquiditaetsquelle& quelle : steuern) steuer += quelle.zahlung;
    // The tax of April is settled in May: 19 percent of 1000 for the asset and of 100 + 50 for row
    // 5300. It counts the full amounts, even where part of them is paid later.
    EXPECT_NEAR(steuer, 190 + 28.5, 1e-6);
    EXPECT_NEAR(steuer, Wert("USt-Zahllast", 2), 1e-6);
}

TEST_F(Liquiditaetsbericht, KeepsTheSettingsOfTheClient) {
    EXPECT_EQ(bericht.SetUStRechnung(true, false, 700), 0);
    // Both flags start with the opposite of what is expected, so an output that is not written
    // would fail the test.
    bool dauerfrist = false, quartal = true;
    double vorauszahlung = 0;
    bericht.GetUStRechnung(dauerfrist, quartal, vorauszahlung);
    EXPECT_TRUE(dauerfrist && !quartal && vorauszahlung == 700);
    EXPECT_EQ(bericht.SetKontoKorrentZins(8, 5, false), Status::Failed) << "before there is a preview";

    Fibu(3001, 1000);
    EXPECT_EQ(bericht.StoreIstVerteilung(0, {50, 50}, true, false, 0), 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Half of the 1000 is due in the first month and half in the second.
    EXPECT_EQ(Wert("Einzahl. v. Forderungen", 1), 500);
    EXPECT_EQ(bericht.GetForderungen(), 1000);
    EXPECT_EQ(bericht.GetVerbindlichkeiten(), 0);
    TKostLiquidReportDescr::Anteile anteile{};
    EXPECT_EQ(bericht.GetIstVerteilung(2, anteile, 0), 1) << "the accounting has no others";

    EXPECT_EQ(bericht.SetKontoKorrentZins(8, 5, false), 0);
    double zins = 0, darueber = 0;
    EXPECT_EQ(bericht.GetKontoKorrentZins(zins, darueber, quartal), 0);
    // The rate beyond the limit is never below the one within it, so the 5 is raised to 8.
    EXPECT_TRUE(zins == 8 && darueber == 8);
    EXPECT_EQ(bericht.SetZeileSteuer(5200, 1), 0);
    // An unknown row is accepted here without an error. Reading it back gives no row and resets
    // art to 0.
    EXPECT_EQ(bericht.SetZeileSteuer(77, 1), 0);
    Ref<TKostZeile> zeile;
    std::int32_t art = 1;
    bericht.GetZeileSteuer(zeile.Out(), art);
    EXPECT_TRUE(!zeile && art == 0) << "there is no row 77";

    Fibu(3005, 300);
    TKostLiquidReportDescr mitAnderen(host.Kreis(), 0);
    ASSERT_EQ(mitAnderen.Init(), 0);
    EXPECT_EQ(mitAnderen.GetVerbindlichkeiten(), 300);
    // The other accounts, group 2, can count as receivables: 1000 + 300 = 1300. Group 1 cannot.
    EXPECT_EQ(mitAnderen.SetForderung(2, true), 0);
    EXPECT_EQ(mitAnderen.GetForderungen(), 1300);
    EXPECT_EQ(mitAnderen.SetForderung(1, true), Status::Failed);
    EXPECT_EQ(mitAnderen.SetUeberlagerung(0, true), 0);
    EXPECT_TRUE(mitAnderen.IsUeberlagerung(0) && mitAnderen.IsForderung(0));
}
