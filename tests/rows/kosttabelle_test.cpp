// A list of rows as people see it.
#include "rows/kosttabelle.h"
#include "zeilenstamm.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Checks what a list of rows shows after filtering, sorting, searching and walking, and what it
// reports or changes for the whole unit. Rows are made through the unit first, then Tabelle builds
// a list over them and filters it. The list is a snapshot: several tests change rows or switches
// afterwards and check that it follows only with the next Filter or Sort. Reports, counts and the
// reset of payment data reach beyond the rows shown.
class Kosttabelle : public Zeilenstamm {
protected:
    // One row of each kind, 10 to 14, in the order of the kinds.
    void JeEineZeile() {
        // Kinds are numbered from 0 to Text without a gap. Neu is called with TKostZeile because
        // the rows differ in class and only the base fits them all.
        for (std::int32_t art = 0; art <= TKostZeile::Text; ++art) Neu<TKostZeile>(10 + art, "", art);
    }
    // Each call replaces the list in m_tabelle, so a reference from an earlier call must not be
    // used after it.
    TKostTabelle& Tabelle(std::int32_t filter = TKostTabelle::AlleArten,
                          std::int32_t erlaubt = TKostTabelle::AlleArten) {
        m_tabelle = MakeRef<TKostTabelle>(host.Kreis(), erlaubt);
        EXPECT_EQ(m_tabelle->Filter(filter), 0);
        return *m_tabelle;
    }

private:
    Ref<TKostTabelle> m_tabelle;
};

} // namespace

TEST_F(Kosttabelle, ShowsTheKindsOfRowsAskedFor) {
    JeEineZeile();
    EXPECT_THAT(TKostTabelle(host.Kreis(), 31).Nummern(), IsEmpty()) << "nothing was chosen yet";
    // One bit per kind, the lowest for row 10: 11 is 1 + 2 + 8 and shows rows 10, 11 and 13.
    const std::pair<std::int32_t, std::vector<std::uint32_t>> faelle[] = {{0, {}},
                                                                          {1, {10}},
                                                                          {2, {11}},
                                                                          {6, {11, 12}},
                                                                          {11, {10, 11, 13}},
                                                                          {24, {13, 14}},
                                                                          {31, {10, 11, 12, 13, 14}}};
    for (const auto& [filter, nummern] : faelle) EXPECT_EQ(Tabelle(filter).Nummern(), nummern) << filter;

    // The second number limits what can ever be shown: 15 lacks the 16 of text rows, so row 14
    // stays out even with filter 31.
    TKostTabelle& tabelle = Tabelle(31, 15);
    EXPECT_THAT(tabelle.Nummern(), ElementsAre(10, 11, 12, 13));
    EXPECT_EQ(tabelle.Filter(31, 11, 12), 0);
    EXPECT_THAT(tabelle.Nummern(), ElementsAre(11, 12));
    EXPECT_EQ(tabelle.Filter(1), 0);
    // ExtendFilter returns the filter that results. A kind that is not allowed or doesn't exist
    // leaves it at 1; adding allocations gives 1 + 4 = 5, and taking cost types away leaves 4.
    EXPECT_EQ(tabelle.ExtendFilter(TKostZeile::Text, true), 1) << "texts are never shown";
    EXPECT_EQ(tabelle.ExtendFilter(99, true), 1);
    EXPECT_EQ(tabelle.ExtendFilter(TKostZeile::Umlage, true), 5);
    EXPECT_THAT(tabelle.Nummern(), ElementsAre(10, 12));
    EXPECT_EQ(tabelle.ExtendFilter(TKostZeile::Kostenart, false), 4);
    EXPECT_EQ(tabelle.ExtendFilter(TKostZeile::Umlage, false), 15) << "without any kind all come back";
    EXPECT_EQ(tabelle.GetCount(), 4);

    Ref<TKostZeile> neu;
    EXPECT_FALSE(tabelle.IsFreeNr(14)) << "a text row has it";
    EXPECT_EQ(tabelle.CreateZeile(neu.Out(), 14, TKostZeile::Statistik), Status::Failed);
    EXPECT_EQ(tabelle.CreateZeile(neu.Out(), 15, TKostZeile::Statistik), 0);
    // The new row is stored but not yet in the list, which still has four rows. Sort builds it
    // anew and brings in row 15.
    EXPECT_EQ(tabelle.GetCount(), 4);
    EXPECT_EQ(tabelle.Sort(TKostTabelle::NachNummer), 0);
    EXPECT_THAT(tabelle.Nummern(), ElementsAre(10, 11, 12, 13, 15));

    // The first figure counts all six rows of the unit, the hidden text row included, while the
    // list shows five.
    std::int32_t anzahl[5] = {5};
    tabelle.GetStatistik(anzahl[0], anzahl[1], anzahl[2], anzahl[3], anzahl[4]);
    EXPECT_THAT(anzahl, ElementsAre(6, 1, 1, 2, 0));
}

TEST_F(Kosttabelle, SortsAndSearches) {
    Neu(10, "apfel");
    Neu(30, "Birne", TKostZeile::Statistik);
    Neu(20, "anton");
    Neu(4711, "Äpfel", TKostZeile::Text);
    TKostTabelle& tabelle = Tabelle();
    const auto sorted = [&](std::int32_t schluessel, bool aufsteigend) {
        EXPECT_EQ(tabelle.Sort(schluessel, aufsteigend), 0);
        return tabelle.Nummern();
    };
    // Case doesn't matter, and Ä is sorted beside A: anton, apfel, Äpfel, Birne. The search below
    // is stricter, as A* doesn't find Äpfel.
    EXPECT_THAT(sorted(TKostTabelle::NachName, true), ElementsAre(20, 10, 4711, 30));
    EXPECT_THAT(sorted(TKostTabelle::NachArt, false), ElementsAre(4711, 30, 20, 10));
    EXPECT_THAT(sorted(TKostTabelle::NachNummer, true), ElementsAre(10, 20, 30, 4711));

    struct Suche {
        const char* text;
        const char* gezeigt;
        std::vector<std::uint32_t> nummern;
    };
    // Blanks in front are cut off, and a text without a wildcard gets a * at its end. A number
    // finds the rows from it upwards, so 30 gives 30 and 4711. Nine digits are more than a row
    // number can have and are searched as a name. Each search starts from the whole list, not from
    // the last result.
    for (const Suche& suche :
         {Suche{" A", "A*", {10, 20}}, Suche{"?pfel", "?pfel", {10, 4711}}, Suche{"*n*", "*n*", {20, 30}},
          Suche{"pfel*", "pfel*", {}}, Suche{"30", "30", {30, 4711}}, Suche{"123456789", "123456789*", {}}}) {
        EXPECT_EQ(tabelle.SetSuchString(suche.text), 0);
        EXPECT_EQ(tabelle.SetSuchString(suche.text), 1) << "it is the same";
        EXPECT_EQ(tabelle.GetSuchString(), suche.gezeigt);
        EXPECT_EQ(tabelle.Nummern(), suche.nummern) << suche.text;
    }
    EXPECT_EQ(tabelle.Filter(TKostTabelle::Kostenarten), 0);
    EXPECT_EQ(tabelle.GetSuchString(), "");
    EXPECT_THAT(tabelle.Nummern(), ElementsAre(10, 20));
}

TEST_F(Kosttabelle, LeavesOutRowsWithAPlanThatNobodyEnters) {
    for (const std::int32_t nummer : {10, 20, 30}) Neu(nummer);
    Aendere(Zeile(20), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
    });
    Aendere(Zeile(30), [](TKostArt& art) { art.SetWaehrungISO("CHF"); });
    TKostTabelle& tabelle = Tabelle();
    // The switch takes effect with the next Filter, so all three rows are still there. Row 20 is a
    // percentage of row 10, and row 30 is planned in francs.
    tabelle.SetNoProzPlng(true);
    EXPECT_EQ(tabelle.GetCount(), 3) << "from the next list on";
    EXPECT_EQ(tabelle.Filter(31), 0);
    EXPECT_THAT(tabelle.Nummern(), ElementsAre(10, 30));
    tabelle.SetNoWaehrPlng(true);
    EXPECT_EQ(tabelle.Filter(31), 0);
    EXPECT_THAT(tabelle.Nummern(), ElementsAre(10));
}

TEST_F(Kosttabelle, GoesOnPastRowsThatWereDeletedMeanwhile) {
    JeEineZeile();
    TKostTabelle& tabelle = Tabelle();
    const auto zeile = Zeile<TKostZeile>(11);
    ASSERT_EQ(zeile->LockObject(), 0);
    ASSERT_EQ(zeile->DeleteDBObj(), 0);
    ASSERT_EQ(zeile->UnLockObject(), 0);
    std::vector<std::uint32_t> seen;
    Ref<TKostZeile> each;
    // GetNum still counts the deleted row 11, so there are five steps for four rows. GetNext
    // passes over the gap, whereas GetAt fails on its place.
    for (std::int32_t i = 0; i < tabelle.GetNum(); ++i) {
        EXPECT_EQ(tabelle.GetNext(each.OutObject()), 0);
        seen.push_back(each->GetNummer());
    }
    EXPECT_THAT(seen, ElementsAre(10, 12, 13, 14, 14)) << "at its end the last one comes again";
    EXPECT_EQ(tabelle.GetAt(each.OutObject(), 1), Status::Failed);

    // It goes on behind a row that somebody chose.
    EXPECT_EQ(tabelle.Get(each.Out(), 12, true, true), 0);
    EXPECT_EQ(tabelle.GetNext(each.OutObject()), 0);
    EXPECT_EQ(each->GetNummer(), 13u);
    EXPECT_EQ(tabelle.Filter(TKostTabelle::Kostenarten), 0);
    // The last argument decides whether the filter counts: with true the row is refused, with
    // false it is found.
    EXPECT_EQ(tabelle.Get(each.Out(), 12, false, true), Status::Failed) << "an allocation row";
    EXPECT_EQ(tabelle.Get(each.Out(), 12, false, false), 0);
}

TEST_F(Kosttabelle, ReportsWhoChangedWhichRow) {
    Neu(10, "Löhne");
    Ref<TKostZeile> neu;
    ASSERT_EQ(Verwaltung().CreateZeile(neu.Out(), 20, TKostZeile::Statistik), 0);
    host.clock.Set({2024, 4, 2});
    host.users.LogIn("Petra");
    Neu(30, "Miete");
    Aendere(Zeile(10), [](TKostArt& art) { art.SetBezeichnung("Gehälter"); });

    const auto report = [&](PtDate seit, std::int32_t sortierung) {
        std::vector<std::string> lines;
        // Filter 0 shows no rows at all, yet the report covers the whole unit.
        for (const StammAenderung& each : Tabelle(0).GetDataChanges(seit, sortierung))
            lines.push_back((each.objekt + "|" + each.user + "|" + each.angelegt + "|" + each.geaendert +
                             "|" + each.nummer + "|" + each.name)
                                .Utf8());
        return lines;
    };
    EXPECT_THAT(report(PtDate(0), 0),
                ElementsAre("KoA|Petra|15.03.2024|02.04.2024|10|Gehälter", "Stat|Anna|15.03.2024||20|",
                            "KoA|Petra|02.04.2024||30|Miete"));
    // Row 10 counts by its change and row 30 by its creation on that day. Row 20 was only made
    // earlier and drops out.
    EXPECT_THAT(report({2024, 4, 2}, 1),
                ElementsAre("KoA|Petra|15.03.2024|02.04.2024|10|Gehälter", "KoA|Petra|02.04.2024||30|Miete"));
    EXPECT_EQ(report(PtDate(0), 2).front(), "Stat|Anna|15.03.2024||20|");
}

TEST_F(Kosttabelle, TakesBankAndPaymentKeyFromAllCostTypes) {
    for (const std::int32_t nummer : {10, 20, 30}) {
        Aendere(Neu(nummer, "", nummer == 30 ? TKostZeile::Statistik : TKostZeile::Kostenart),
                [](TKostArt& art) { EXPECT_EQ(art.SetBankId(3) | art.SetZahlschluessel("Ü"), 0); });
    }
    const auto anderer = host.OtherLogin();
    const std::int32_t besetzt = Zeile(20)->GetRecord()->Id().id;
    ASSERT_EQ(anderer->Lock(besetzt, LockMode::Write), 0);
    TKostTabelle& tabelle = Tabelle(TKostTabelle::Kennzahlen);
    // A locked row doesn't stop the others: row 10 is cleared, row 20 keeps both values, and the
    // result still tells of the lock. Afterwards the list holds all three rows, although it was
    // filtered to key figures.
    EXPECT_EQ(tabelle.ResetCashProps(), Status::Locked) << "one of them keeps both";
    EXPECT_EQ(tabelle.GetCount(), 3);
    ASSERT_EQ(anderer->UnLock(besetzt, LockMode::Write), 0);
    host.Restart();
    EXPECT_EQ(Zeile(10)->GetBankId(), 0u);
    EXPECT_EQ(Zeile(10)->GetZahlschluessel(), "");
    EXPECT_EQ(Zeile(20)->GetBankId(), 3u);
    EXPECT_EQ(Zeile(30)->GetZahlschluessel(), "Ü") << "no cost type";
    EXPECT_EQ(Tabelle().ResetCashProps(), 0);
    EXPECT_EQ(Zeile(20)->GetBankId(), 0u);
}
