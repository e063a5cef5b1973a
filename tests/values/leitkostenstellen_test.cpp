// Cost centres that take their quantities from a lead cost centre.
#include "jahr.h"
#include "values/leitkopie.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Cost centres 2 and 3 follow 9, and 9 follows 1. Fiscal years begin in July, the second one ends in
// December.
class Leitkostenstellen : public Jahr {
protected:
    static constexpr std::int32_t Menge = TKostElementWerte::ZeileMenge;

    // Cost centre 1 leads 9, and 9 leads 2 and 3, so 9 has to be filled before its followers can
    // take anything from it. The numbers do not follow that order.
    Leitkostenstellen()
        : Jahr(Wirtschaftsjahre{GanzesJahr({2023, 7, 1}), {{2024, 7, 1}, {2024, 12, 31}}}) {
        for (const std::int32_t zeile : {50, 60}) Zeile(zeile, TKostZeile::Statistik);
        Kostenarten({10});
        Stelle(1);
        for (const auto& [kst, leitstelle] : {std::pair{2, 9}, {3, 9}, {9, 1}})
            Aendere(Stelle(kst), [&](TKostStelle& stelle) {
                stelle.SetBezeichnung("KSt " + PtString(kst));
                stelle.SetLeitKst(static_cast<std::uint32_t>(leitstelle));
            });
    }

    Status Kopiere(const PtDate& datum, bool ersetzen = false, std::int32_t jahr = 2023) {
        // Emptied first, so that a check sees the entries of the latest run alone.
        m_protokoll.clear();
        return Wj(jahr)->CopyLeitKSt(datum, ersetzen, m_protokoll);
    }
    // Months count from 0 at the start of the fiscal year, so 1 is August in 2023. A missing
    // result reads as 0, just like a stored 0.
    double Istmenge(std::uint32_t kst, std::int32_t monat, std::int32_t jahr = 2023) {
        Ref<TKostErgebnis> ergebnis;
        double menge = 0;
        (void)Werte(jahr).GetErgebnisWerte(ergebnis.Out(), 50, kst, {});
        if (ergebnis) (void)ergebnis->GetElementWert(menge, Menge, monat);
        return menge;
    }
    // "2 OK" and so on, for a lead cost centre and row.
    std::vector<std::string> Protokoll(std::uint32_t leitstelle, std::uint32_t zeile = 50) const {
        std::vector<std::string> alle;
        for (const Leitkopie& kopie : m_protokoll)
            for (const Leitkopie::Zeile& each : kopie.zeilen)
                for (const Leitkopie::Stelle& stelle : each.stellen)
                    if (kopie.nummer == leitstelle && each.nummer == zeile)
                        alle.push_back((PtString(stelle.nummer) + " " + stelle.status).Utf8());
        return alle;
    }

    std::vector<Leitkopie> m_protokoll;
};

} // namespace

TEST_F(Leitkostenstellen, ShareTheirQuantities) {
    // July, August and September. The copy is for August, so 5 is the quantity that has to arrive.
    Setze(1, 50, {4, 5, 6}, Wertindex::Ist, 2023, Menge);
    // Row 60 has nothing in August and must not appear in the protocol.
    Setze(1, 60, {1}, Wertindex::Ist, 2023, Menge);
    Setze(1, 10, {0, 100}, Wertindex::Ist, 2023);
    // An August quantity of its own, which stays without ersetzen and is reported as "Wert".
    Setze(3, 50, {0, 3}, Wertindex::Ist, 2023, Menge);
    ASSERT_EQ(Kopiere({2023, 8, 31}), 0);
    EXPECT_THAT(Protokoll(1), ElementsAre("9 OK"));
    EXPECT_THAT(Protokoll(9), ElementsAre("2 OK", "3 Wert")) << "9 has it from 1";
    EXPECT_THAT(Protokoll(1, 60), IsEmpty());
    EXPECT_EQ(m_protokoll[0].zeilen[0].menge, 5);
    EXPECT_EQ(m_protokoll[1].bezeichnung, "KSt 9");
    for (const auto& [kst, menge] : {std::pair{2u, 5}, {3u, 3}, {9u, 5}}) {
        EXPECT_EQ(Istmenge(kst, 1), menge) << kst;
        // The months next to August remain empty, as a copy moves one month and not the year so
        // far.
        EXPECT_EQ(Istmenge(kst, 0) + Istmenge(kst, 2), 0) << kst;
    }
    // Row 10 holds amounts, and these are not taken over from the lead cost centre.
    EXPECT_EQ(Frage(10, 2, Wertart::Ist, PeriodeWert::Monat, 0, 0, 1, 2023).monate, Monate());

    // With ersetzen the 3 of cost centre 3 gives way to 5. The restart shows that it has been
    // stored.
    ASSERT_EQ(Kopiere({2023, 8, 31}, true), 0);
    host.Restart();
    EXPECT_EQ(Istmenge(3, 1), 5);
}

// A settled cost centre gets nothing from the day of its settlement on.
TEST_F(Leitkostenstellen, LeaveOutWhoIsSettledOrAtWork) {
    Setze(9, 50, {4, 5, 6}, Wertindex::Ist, 2023, Menge);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 2), 0);
    // Settled from August 1 on, so the copy for July still reaches it and the one for August does
    // not.
    Aendere(stelle, [](TKostStelle& neu) { neu.SetAbgerechnet(true, {2023, 8, 1}); });
    ASSERT_EQ(Kopiere({2023, 7, 31}), 0);
    EXPECT_THAT(Protokoll(9), ElementsAre("2 OK", "3 OK"));
    {
        // The second login lives until the end of this block and holds the write lock on the
        // values of cost centre 3 during the copy.
        Ref<TKostWerteKSt> werte;
        ASSERT_EQ(Werte(2023).GetQZWerteKSt(3, werte.Out(), false), 0);
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_EQ(Kopiere({2023, 8, 31}), Status::Locked);
    }
    // Cost centre 3 is not in the protocol, as its failure goes to the log; the settled 2 is
    // listed all the same.
    EXPECT_THAT(Protokoll(9), ElementsAre("2 abger."));
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre("Konnte die Werte für Kostenstelle: 3 nicht übernehmen. Objekt ist vermutlich durch "
                    "einen anderen Arbeitsplatz gesperrt."));
    // Neither got its August quantity, while July from the first run is still there.
    EXPECT_EQ(Istmenge(2, 1) + Istmenge(3, 1), 0);
    EXPECT_EQ(Istmenge(3, 0), 4);
}

TEST_F(Leitkostenstellen, EndWithTheLastMonthOfAShortYear) {
    Setze(9, 50, {1, 2, 3, 4, 5, 6}, Wertindex::Ist, 2024, Menge);
    // Month 13 lies behind the end of the year and is taken as its last month, December, which has
    // place 5 and quantity 6.
    ASSERT_EQ(Kopiere({2024, 13, 0}, false, 2024), 0); // a closing period
    EXPECT_EQ(Istmenge(2, 5, 2024), 6);
    EXPECT_EQ(Kopiere({2024, 6, 1}, false, 2024), Status::Failed) << "before the year";
}

TEST_F(Leitkostenstellen, AreForgottenWhenTheyAreGone) {
    Setze(9, 50, {4}, Wertindex::Ist, 2023, Menge);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 2), 0);
    // A lead cost centre that does not exist. The copy goes on with 3, logs a message and sets the
    // lead of 2 back to 0.
    Aendere(stelle, [](TKostStelle& neu) { neu.SetLeitKst(777); });
    ASSERT_EQ(Kopiere({2023, 7, 1}), 0);
    EXPECT_THAT(Protokoll(9), ElementsAre("3 OK"));
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Kostenstelle: 777 existiert nicht. Es wird versucht diese als LeitKSt aus "
                            "Kostenstelle 2 zu entfernen. Bitte prüfen Sie den Kostenstellenstamm."));
    host.Restart();
    // Read anew after the restart, to see the stored state and not the object from before.
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 2), 0);
    EXPECT_EQ(stelle->GetLeitKst(), 0u);

    // Cost centre 2 has lost its lead already, so after these two none is left and the copy has
    // nothing to do.
    for (const std::int32_t kst : {3, 9}) {
        ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), kst), 0);
        Aendere(stelle, [](TKostStelle& neu) { neu.SetLeitKst(0); });
    }
    EXPECT_EQ(Kopiere({2023, 7, 1}), Status::Failed);
    EXPECT_EQ(host.log.Texts().back(), "Keine Kostenstellen mit Leitkostenstelle gefunden.");
}
