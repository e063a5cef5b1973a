// The calendar that both units share: a year comes, ends earlier, opens and closes in both of them or in
// none.
#include "values/jahr.h"

#include "fwcore/waehrung.h"
#include "ledgerstore/kostbuchungsstapel.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Both texts are compared word for word with the log in KeepsMonthsAndYearsWithPostings. This one
// belongs to shortening a year whose successor has postings, the next one to postings in the
// months that would be cut off.
constexpr const char* bebuchtesFolgejahr = "Im Folgejahr liegen Buchungen vor, diese müssen gelöscht werden.";
constexpr const char* bebuchteMonate =
    "Eine Einschränkung des Wirtschaftsjahres ist nicht möglich! Löschen Sie zunächst alle Buchungen aus den "
    "überzähligen Monaten.";

// The tests start with 2023 and 2024 in both units, as the checks on their ends show. Years are
// addressed by position from 0, so 2024 is 1, and a year put in front shifts the others.
class Kalender : public Jahr {
protected:
    TKostProjectImp& Project() { return host.Project(); }
    // Goes through the project and not through one unit, so the result speaks for both. With vorn
    // the year is put before the first one instead of after the last.
    Status Create(std::int32_t jahr, bool geschlossen = false, bool vorn = false) {
        return Project().CreateWj({jahr, 1, 1}, {jahr, 12, 31}, nullptr, 0, geschlossen, vorn);
    }
    // The ends of the years in a unit.
    std::vector<PtDate> Enden(std::int32_t kreis) {
        // Reads one unit directly, so comparing Enden(0) with Enden(1) shows whether they are
        // still in step.
        std::vector<PtDate> enden;
        for (const Ref<TKostWJ>& wj : host.Kreis(kreis).AlleWJ()) enden.push_back(wj->GetEnde());
        return enden;
    }
    bool IsGeschlossen(std::int32_t jahr, std::int32_t kreis) { return Wj(jahr, kreis)->IsGeschlossen(); }

    // The year must exist in that unit, because Wj is dereferenced at once. Keep the returned
    // batch if the test has to delete it again.
    Ref<KostBuchungsStapel> Buche(PtDate monat, std::int32_t kreis, std::int32_t status = 1) {
        const auto stapel = MakeRef<KostBuchungsStapel>(host.Base());
        stapel->m_TopfIDWJ = Wj(monat.m_sJahr, kreis)->TopfId();
        stapel->m_Buchungsdatum = monat;
        stapel->m_Buchungsstatus = status;
        const auto beleg = MakeRef<KostBeleg>(host.Base());
        stapel->m_setKostBelege.Append(*beleg);
        EXPECT_EQ(stapel->Store(), 0);
        return stapel;
    }
};

} // namespace

TEST_F(Kalender, GetsAYearInBothUnits) {
    EXPECT_EQ(Project().GetWJAnzahl(), 2);
    EXPECT_EQ(Project().GetAktWJ(), 1);
    EXPECT_EQ(Create(2025), 0);
    EXPECT_EQ(Project().GetAktWJ(), 2);
    // A closed year doesn't become the current one: 2026 lands on position 3, but the current
    // position stays at 2.
    EXPECT_EQ(Create(2026, true), 0);
    EXPECT_EQ(Project().GetAktWJ(), 2) << "a year without postings is the current one";
    // 2022 takes position 0, so the current year 2025 moves from 2 to 3. The stored position has
    // to follow, or it would point to 2024 after the restart.
    EXPECT_EQ(Create(2022, false, true), 0);
    host.Restart();
    EXPECT_EQ(Project().GetRecord()->m_lAktWJ, 3);
    EXPECT_EQ(Project().GetWJAnzahl(), 5);
    EXPECT_EQ(Enden(0), Enden(1));
    EXPECT_EQ(Project().GetAktWJ(), 3);

    PtDate beginn{0}, ende{0};
    // Joining the results with a bitwise or gives 0 only if both calls return 0.
    EXPECT_EQ(Project().GetBeginDateFirstWJ(beginn) | Project().GetEndDateLastWJ(ende), 0);
    EXPECT_EQ(beginn, PtDate(2022, 1, 1));
    EXPECT_EQ(ende, PtDate(2026, 12, 31));
    // 4711 is a marker: GetCurrentWJ fills in the dates but leaves the id alone.
    std::int32_t id = 4711, zustand = 0;
    EXPECT_EQ(Project().GetCurrentWJ(id, beginn, ende, zustand), 0);
    EXPECT_EQ(beginn, PtDate(2025, 1, 1)) << "the posting month had gone along";
    EXPECT_EQ(id, 4711);
    // The last argument is an offset in years: May 2025 lies in 2025, and 1 leads on to 2026.
    EXPECT_EQ(Project().GetWJAt({2025, 5, 1}, beginn, ende, zustand, 1), 0);
    EXPECT_EQ(beginn, PtDate(2026, 1, 1));
    EXPECT_EQ(zustand, 3);
    // Five years have positions 0 to 4, so 5 is the first one that fails.
    EXPECT_EQ(Project().GetWJ(5, beginn, ende, zustand), Status::Failed);
    // 2023 has position 1 by now but gets id 2, so an id must not be used as a position.
    EXPECT_EQ(Project().CreateWJID({2023, 2, 1}, id), 0);
    EXPECT_EQ(id, 2);
}

TEST_F(Kalender, GetsAYearInNoneWhenOneRefusesIt) {
    EXPECT_EQ(Create(2024), Status::Failed);
    EXPECT_EQ(Create(2025, false, true), Status::Failed);
    // Gives 2025 to the second unit alone. The project must then refuse the year, and its count
    // stays at 2 because the first unit didn't get it.
    ASSERT_EQ(host.Kreis(1).CreateWJ({2025, 1, 1}, {2025, 12, 31}, false, false), 0);
    // ChangeWj chooses the current year, while ChangeWJ, spelled with a capital J, changes a
    // year's dates. Position 0 is set here so that a refused Create that moved it would be
    // noticed.
    ASSERT_EQ(Project().ChangeWj(0), 0);
    EXPECT_EQ(Create(2025), Status::Failed);
    EXPECT_EQ(Project().GetWJAnzahl(), 2);
    EXPECT_EQ(Project().GetAktWJ(), 0);

    const auto andere = host.OtherLogin();
    // Another login holds the project's record, which gives Locked instead of Failed. No year may
    // be left behind after the restart.
    ASSERT_EQ(andere->Lock(Project().GetRecord()->Id().id, LockMode::ReadNoDelete), 0);
    EXPECT_EQ(Create(2026), Status::Locked);
    host.Restart();
    EXPECT_EQ(Enden(0).size(), 2u);
}

TEST_F(Kalender, EndsEarlierWithoutThePlanBehind) {
    Kostenarten({10});
    Stelle(100);
    const Monate voll(12, 5.0), halb(6, 5.0), ist(6, 1.0);
    Alternativplan abhaengig;
    ASSERT_EQ(Project().CreateSimulation(abhaengig, 2), 0);
    Setze(100, 10, ist);
    Setze(100, 10, voll, Wertindex::Plan);
    // The alternative has values from July on only, so a cut at the end of June leaves it with
    // none.
    Setze(100, 10, {0, 0, 0, 0, 0, 0, 7, 7, 7, 7, 7, 7}, Wertindex::OfAlternative(2));

    const PtDate juni{2024, 6, 30};
    EXPECT_EQ(Project().ChangeWJ(1, PtDate(0), juni), 0);
    EXPECT_THAT(Enden(0), ElementsAre(PtDate(2023, 12, 31), juni));
    EXPECT_EQ(Enden(1), Enden(0));
    EXPECT_EQ(Frage(10, 100, Wertart::Plan), (Ergebnis{0, halb}));
    EXPECT_EQ(Frage(10, 100, Wertart::Plan, PeriodeWert::Monat, 2), (Ergebnis{0, {}}))
        << "zeros became those of the plan";
    EXPECT_EQ(Frage(10, 100), (Ergebnis{0, ist}));
    // Setting the same end again is no error, and the year can grow back to twelve months
    // afterwards.
    EXPECT_EQ(Project().ChangeWJ(1, PtDate(0), juni), 0);
    EXPECT_EQ(Project().ChangeWJ(1, PtDate(0), {2024, 12, 31}), 0);
    EXPECT_EQ(Frage(10, 100), (Ergebnis{0, ist})) << "only plan values were taken away";
    // January 2025 would make thirteen months and December 2023 none; the others are no valid ends
    // either. Each of the five is refused with the same message, and the year keeps its end.
    for (const PtDate ende :
         {PtDate(2025, 1, 31), PtDate(2023, 12, 31), PtDate(2024, 13, 0), PtDate(2024, 16, 1), PtDate(0)})
        EXPECT_EQ(Project().ChangeWJ(1, PtDate(0), ende), Status::Failed);
    EXPECT_EQ(host.log.Texts(), std::vector(5, PtString("Ein Wirtschaftsjahr hat einen bis zwölf "
                                                        "Kalendermonate.")));
    EXPECT_EQ(Enden(0).back(), PtDate(2024, 12, 31));
}

TEST_F(Kalender, KeepsMonthsAndYearsWithPostings) {
    // The July batch lies in the second unit alone, yet it stops the cut for both. June stays
    // inside the shortened year, and the recurring August batch doesn't count: once July is
    // deleted, the cut succeeds with August still there.
    const auto juli = Buche({2024, 7, 1}, 1);
    Buche({2024, 6, 1}, 0);
    Buche({2024, 8, 1}, 0, 100); // recurring
    EXPECT_EQ(Project().ChangeWJ(1, PtDate(0), {2024, 6, 30}), Status::Failed);
    EXPECT_EQ(Project().ChangeWJ(0, PtDate(0), {2023, 6, 30}), Status::Failed);
    EXPECT_THAT(host.log.Texts(), ElementsAre(bebuchteMonate, bebuchtesFolgejahr));
    EXPECT_THAT(Enden(1), ElementsAre(PtDate(2023, 12, 31), PtDate(2024, 12, 31)));
    ASSERT_EQ(juli->Delete(), 0);
    EXPECT_EQ(Project().ChangeWJ(1, PtDate(0), {2024, 6, 30}), 0);
}

TEST_F(Kalender, OpensAndClosesAYearInBothUnits) {
    ASSERT_EQ(Create(2025, true), 0);
    ASSERT_EQ(Project().UpdateVortrag(0, 0), 0);
    EXPECT_TRUE(Wj(2024)->IsVortragUpToDate());
    // The second argument is 0 to open and 1 to close. Opening 2025 makes it current, moves the
    // posting month to its January and makes the carry-forward of 2024 out of date.
    EXPECT_EQ(Project().OpenPlanWJ(2, 0), 0);
    EXPECT_EQ(Project().GetAktWJ(), 2);
    EXPECT_FALSE(IsGeschlossen(2025, 0) || IsGeschlossen(2025, 1));
    EXPECT_FALSE(Wj(2024)->IsVortragUpToDate());
    PtDate monat{0};
    EXPECT_EQ(Project().GetBuchungsmonat(monat), 0);
    EXPECT_EQ(monat, PtDate(2025, 1, 1));

    // With this posting the second unit refuses to close, so the first must be open as well
    // afterwards. The log counts units from 1, so index 1 is "Kostkreis 2".
    const auto januar = Buche({2025, 1, 1}, 1);
    EXPECT_EQ(Project().OpenPlanWJ(2, 1), Status::Failed);
    EXPECT_FALSE(IsGeschlossen(2025, 0)) << "only one unit was closed";
    EXPECT_THAT(host.log.Texts(), ElementsAre("Umstellung in Kostkreis 2 fehlgeschlagen.",
                                              "Vermutlich liegen bereits Buchungen vor."));
    EXPECT_EQ(Project().GetAktWJ(), 2);
    ASSERT_EQ(januar->Delete(), 0);

    EXPECT_EQ(Project().OpenPlanWJ(2, 1), 0);
    EXPECT_TRUE(IsGeschlossen(2025, 0) && IsGeschlossen(2025, 1));
    EXPECT_EQ(Project().GetAktWJ(), 1);
    // The three years end at position 2, so 3 fails. Opening 2024, which is open already, returns
    // 0 and just leaves a message.
    EXPECT_EQ(Project().OpenPlanWJ(3, 0), Status::Failed);
    EXPECT_EQ(Project().OpenPlanWJ(1, 0), 0);
    EXPECT_EQ(host.log.Texts().back(), "Das Wirtschaftsjahr in Kostkreis 2 war schon geöffnet.");
}

TEST_F(Kalender, LosesYearsAtItsEndsOnly) {
    // Asks from one position before the first year to one behind the last, so the outer two
    // answers must be false. For two years that makes four answers, for positions -1 to 2.
    const auto erasable = [&] {
        std::vector<bool> jahre;
        for (std::int32_t position = -1; position <= Project().GetWJAnzahl(); ++position)
            jahre.push_back(Project().IsWjErasable(position));
        return jahre;
    };
    EXPECT_THAT(erasable(), ElementsAre(false, true, false, false));
    ASSERT_EQ(Create(2025, true), 0);
    EXPECT_THAT(erasable(), ElementsAre(false, true, false, true, false));
    // Closing 2024 makes 2023 unerasable, while the closed 2025 at the other end can still go.
    ASSERT_EQ(Project().OpenPlanWJ(1, 1), 0);
    EXPECT_THAT(erasable(), ElementsAre(false, false, false, true, false));
}

TEST_F(Kalender, BringsCarryForwardsUpToDateOnce) {
    Kostenarten({10});
    const auto stelle = Stelle(100);
    Aendere(stelle, [](TKostStelle& neu) { neu.SetVortrag(true); });
    host.Kreis().SetUsed();
    // The values are looked at only if they could be fetched, since the reference is dereferenced
    // right after.
    const auto vortrag = [&] {
        Ref<TKostWerteKSt> werte;
        return Werte().GetQZWerteKSt(100, werte.Out(), false).Ok() && werte->HasVortrag();
    };
    Project().UpdateVortragIfNeed(false);
    EXPECT_TRUE(Project().GetRecord()->m_ulFlags & 0x400);
    // A value in 2023 ought to be carried into 2024. Passing false again doesn't bring it over,
    // passing true does.
    Setze(100, 10, {100}, Wertindex::Ist, 2023);
    Project().UpdateVortragIfNeed(false);
    EXPECT_FALSE(vortrag());
    Project().UpdateVortragIfNeed(true);
    EXPECT_TRUE(vortrag());
}

TEST_F(Kalender, IsSteeredByTheFirstUnit) {
    // The month closed last must lie before the posting month: April before May is accepted, May
    // with May is refused, and the first pair stays in force.
    EXPECT_EQ(Project().SetBuMonate({2024, 5, 0}, {2024, 4, 0}), 0);
    EXPECT_EQ(Project().SetBuMonate({2024, 5, 0}, {2024, 5, 0}), Status::Failed);
    PtDate monat{0}, geschlossenBis{0}, prognose{0};
    EXPECT_EQ(Project().GetBuchungsmonat(monat) | Project().GetDateGesperrt(geschlossenBis), 0);
    EXPECT_EQ(monat, PtDate(2024, 5, 0));
    EXPECT_EQ(geschlossenBis, PtDate(2024, 4, 0));
    EXPECT_EQ(Project().SetPrognoseDatum(2, {2024, 8, 1}), 0);
    // The result is the kind that was set, 2, and not a status. The date comes back as the end of
    // its month, 31 August for 1 August.
    EXPECT_EQ(Project().GetDatumPrognose(prognose, 0), 2);
    EXPECT_EQ(prognose, PtDate(2024, 8, 31));

    Ref<TWaehrung> waehrung;
    EXPECT_EQ(Project().GetWaehrung(waehrung.Out()), 0);
    ASSERT_TRUE(waehrung);
    EXPECT_EQ(waehrung->GetHauswaehrung(), host.Kreis().GetRecord()->m_Waehrung);
    // For an unknown currency key GetWaehrung still returns 0 but empties the reference, so
    // callers must test the reference and not just the status.
    ASSERT_EQ(host.Kreis().SetWaehrungsSL(4711), 0);
    EXPECT_EQ(Project().GetWaehrung(waehrung.Out()), 0);
    EXPECT_FALSE(waehrung);
}
