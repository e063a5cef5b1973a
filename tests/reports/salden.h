// A company whose rows have accounts behind them: posted ones, or those of the financial accounting. The
// fiscal year runs from July to June.
#pragma once

#include "betrieb.h"
#include "postings/belege.h"
#include "rows/kontenbereiche.h"

// Derived tests post amounts with Buche, set up a report and read its lines with Zeilen. The
// financial accounting starts with two fiscal years and the names of two accounts but without
// bookings, so the figures are those that a test adds itself.
class Salden : public Berichtstest {
protected:
    Salden()
        : Berichtstest(7) {
        Benenne(Zeile(1000, TKostZeile::Kostenart), "Umsatz");
        Benenne(Zeile(4000, TKostZeile::Kostenart), "Löhne");
        Benenne(Zeile(4100, TKostZeile::Kostenart), "Miete");
        Aendere(Art(1000), [](TKostArt& art) { art.SetVorzUmkehr(true); }); // posted with a minus
        Aendere(Art(4000), [](TKostArt& art) { art.SetFix(40); });
        Benenne(Stelle(10), "Werkstatt");
        Benenne(Stelle(20), "Laden");
        Benenne(Stelle(90, {10, 20}), "Betrieb");
        auto& stamm = host.fibu.stamm[host.Mandant().GetMandantNr()];
        stamm.jahre = {{{2023, 7, 1}, {2024, 6, 30}}, {{2024, 7, 1}, {2025, 6, 30}}};
        stamm.namen = {{{2, 8400}, "Erlöse 19 %"}, {{2, 4210}, "Miete und Nebenkosten Gebäude"}};
        // Indexing alone creates the entry: both years exist, with nothing booked in them.
        for (const auto& jahr : stamm.jahre) host.fibu.jahre[{host.Mandant().GetMandantNr(), jahr.beginn}];
    }

    // The number has to belong to a row created as Kostenart, since the result is used as a
    // TKostArt.
    Ref<TKostArt> Art(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        return zeile.As<TKostArt>();
    }

    struct Posten {
        PtDate monat;
        std::uint32_t kst, zeile;
        double betrag;
        std::int32_t herkunft = Kostenrechnung;
        // Empty means that no account is entered. It must not be null, as Buche looks at its first
        // character.
        const char* konto = "";
        std::int32_t wertart = Belegwert::Gesamt;
    };
    // Finds the fiscal year of the month, opens a batch there if needed and posts one document in
    // it. A failing ASSERT_EQ leaves only this method, so the calling test goes on with the
    // failure recorded.
    void Buche(const Posten& posten) {
        Ref<TKostWJ> wj;
        ASSERT_EQ(host.Kreis().GetKostWJAt(posten.monat, wj.Out()), 0);
        // A reference into the map, so a batch created below is kept and used again for the next
        // posting with the same date.
        Ref<TKostBuchungsstapel>& stapel = m_stapel[posten.monat];
        if (!stapel) {
            // The lookup above has already added the entry, so the size is 1 for the first batch,
            // 2 for the second, and no two batches share it.
            ASSERT_EQ(TKostBuchungsstapelWJ(*wj).AddBuchungsstapel(stapel.Out(), PtString(m_stapel.size()),
                                                                   wj->PeriodeOf(posten.monat),
                                                                   Kostenrechnung),
                      0);
        }
        KostEingabePuffer eingabe;
        eingabe.BelegDatum.Aendere({posten.monat.m_sJahr, posten.monat.m_bMonat, 5});
        eingabe.KostenArt.Aendere(posten.zeile);
        eingabe.KostenStelle.Aendere(posten.kst);
        eingabe.Wertart.Aendere(posten.wertart);
        // The origin goes with the single document; the batch itself is opened with Kostenrechnung
        // in each case.
        eingabe.Herkunft = posten.herkunft;
        if (*posten.konto) eingabe.Konto.Aendere(posten.konto);
        eingabe.SetBetrag(posten.betrag);
        Ref<TKostBelegI> beleg;
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()), 0);
        // The input has to be in the new document before it is posted in the next step.
        ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
        ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    }

    // Without titles and headings.
    static std::vector<PtString> Zeilen(TKostFlexReportDescr& bericht) {
        // Init is part of this helper, so callers only need to set up the report. It comes first
        // because the lines are built there.
        EXPECT_EQ(bericht.Init(), 0);
        std::vector<PtString> text = Text(bericht);
        // Two lines for the title and the blank one after it, then as many headings as the report
        // says it has.
        text.erase(text.begin(), text.begin() + 2 + bericht.GetHeadLineCount());
        return text;
    }

private:
    std::map<PtDate, Ref<TKostBuchungsstapel>> m_stapel;
};

// The financial accounting has the figures, of one cost centre.
class KompakteSalden : public Berichtstest {
protected:
    KompakteSalden()
        : Berichtstest(7) {
        const std::uint32_t mandant = host.Mandant().GetMandantNr();
        auto& stamm = host.fibu.stamm[mandant];
        stamm.jahre = {{{2023, 7, 1}, {2024, 6, 30}}, {{2024, 7, 1}, {2025, 6, 30}}};
        stamm.namen = {{{2, 4100}, "Löhne"}, {{2, 4190}, "Aushilfen"}, {{2, 8400}, "Erlöse"}};
        // Period, account and amount. This single booking in June of the earlier year gives that
        // year a figure different from those of the next.
        host.fibu.jahre[{mandant, {2023, 7, 1}}].buchungen = {{12, 4100, 70}};
        // Period 6 is December, 12 is June.
        host.fibu.jahre[{mandant, {2024, 7, 1}}].buchungen = {
            {6, 4100, 1000}, {6, 4190, 200}, {6, 8400, -5000}, {12, 4100, 300}, {12, 4190, 50},
            {13, 4100, 20},  {14, 4100, 5},  {15, 4100, 999},  {12, 4200, 7}};

        Benenne(Zeile(1000, TKostZeile::Kostenart), "Umsatz");
        Benenne(Zeile(4000, TKostZeile::Kostenart), "Personal");
        // Adds up revenue and personnel costs, so a figure calculated from rows is there besides
        // those read from accounts.
        Kennzahl(9000, "Addition(Z1000,Z4000)");
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), 1000), 0);
        Aendere(zeile.As<TKostArt>(), [](TKostArt& art) { art.SetVorzUmkehr(true); });
        Zuordnen(1000, 8400, 8499);
        // Covers 4100 and 4190, so December has 1000 + 200 = 1200 in this row. Account 4200 lies
        // outside both ranges and its 7 belongs to neither row.
        Zuordnen(4000, 4100, 4199);
        Benenne(Stelle(1), "Firma");
        Ref<TKostStelle> andere;
        // The same number in another Kreis, so a cost centre 1 exists in both.
        EXPECT_EQ(host.Kreis(1).GetStellenVerwaltung()->CreateKostStelle(andere.Out(), 1), 0);
        EXPECT_EQ(host.Project().SetCompactModus(true), 0);
    }

    void Zuordnen(std::uint32_t zeile, double von, double bis) {
        Ref<TKontenbereich> bereich;
        EXPECT_EQ(TKontenbereiche(host.Kreis()).CreateKontenbereich(zeile, 0, von, bis, bereich.Out()), 0);
    }
    // Changes row 4000 only. The flag and the share are set in one change, as the flag decides how
    // the share is to be read.
    void SetFix(bool prozent, double anteil) {
        Ref<TKostZeile> zeile;
        ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), 4000), 0);
        Aendere(zeile.As<TKostArt>(), [&](TKostArt& art) {
            art.SetFixPercent(prozent);
            art.SetFix(anteil);
        });
    }
};
