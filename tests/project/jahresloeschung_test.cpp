// Fiscal years go with all that is stored for them, in both units or in none, and nothing else changes.
#include "planning/risikotest.h"
#include "process.h"
#include "waisen.h"

#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostdetailplanung.h"
#include "project/kostwjdelmngr.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// This is the whole log entry. One test compares it entire and another as a substring, so a
// changed blank at a seam of the literals breaks them.
constexpr const char* keineVortraege =
    "Die Vorträge im Controlling sind nicht aktuell. Diese sollten über das "
    "Pflegeprogramm neu berechnet werden.";
constexpr const char* abgeschlossen =
    "Monate, die wegfallen oder in die der Buchungsmonat zurückgehen müsste, sind abgeschlossen. Öffnen Sie "
    "diese zunächst.";

// Three years from 2023 on. Cost centre 1 carries row 10 forward.
class Jahresloeschung : public Risikotest {
protected:
    // The years take positions 0, 1 and 2, and these positions are what DeleteWJ, DeleteWJs and
    // ChangeWJ are given below: DeleteWJ(0) means 2023.
    Jahresloeschung()
        : Risikotest(Wirtschaftsjahre{GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1}),
                                      GanzesJahr({2025, 1, 1})}) {
        Kostenarten({10});
        Aendere(Stelle(1), [](TKostStelle& stelle) { stelle.SetVortrag(true); });
        for (const std::int32_t kreis : {0, 1}) host.Kreis(kreis).SetUsed();
    }

    TKostProjectImp& Project() { return host.Project(); }
    // Deletions that leave a later year need current carry-forwards, so tests call this first. A
    // failed ASSERT leaves only this helper and the calling test runs on.
    void BringeVor() { ASSERT_EQ(Project().UpdateVortrag(0, 0), 0); }
    // A year is listed by the calendar year of its first day, so one from October 2024 to
    // September 2025 counts as 2024.
    std::vector<std::int32_t> Jahre(std::int32_t kreis = 0) {
        std::vector<std::int32_t> jahre;
        for (const Ref<TKostWJ>& wj : host.Kreis(kreis).AlleWJ()) jahre.push_back(wj->GetBeginn().m_sJahr);
        return jahre;
    }
    // The query succeeds even when no year is left; the date is then empty.
    PtDate Buchungsmonat() {
        PtDate monat(0);
        EXPECT_EQ(Project().GetBuchungsmonat(monat), 0);
        return monat;
    }

    // Stores a record past the project's methods, so the filler must itself set the id that ties
    // it to a year. It runs before Store, so whatever it appends is there when the record is
    // written.
    template<class T, class F> void Lege(F fuelle) {
        const auto record = MakeRef<T>(host.Base());
        fuelle(*record);
        ASSERT_EQ(record->Store(), 0);
    }
    // The batch lies in March, and its voucher repeats the batch's year id. Each unit has its own
    // id for the same year, hence the second parameter.
    void Buche(std::int32_t jahr, std::int32_t kreis = 0) {
        Lege<KostBuchungsStapel>([&](KostBuchungsStapel& stapel) {
            stapel.m_TopfIDWJ = Wj(jahr, kreis)->TopfId();
            stapel.m_Buchungsdatum = {jahr, 3, 0};
            stapel.m_Buchungsstatus = 1;
            const auto beleg = MakeRef<KostBeleg>(host.Base());
            beleg->m_TopfIDWJ = stapel.m_TopfIDWJ;
            stapel.m_setKostBelege.Append(*beleg);
        });
    }
    // Something of each kind that a year may have.
    void Fuelle(std::int32_t jahr) {
        Setze(1, 10, {100}, Wertindex::Ist, jahr);
        Setze(1, 10, Monate(12, 50), Wertindex::Plan, jahr);
        // Batches, detail plans and account ranges are laid down for both units, each under that
        // unit's own year id; the rest of the method fills the first unit only.
        for (const std::int32_t kreis : {0, 1}) {
            const std::uint32_t topf = Wj(jahr, kreis)->TopfId();
            Buche(jahr, kreis);
            Lege<KostDetailplanung>([&](KostDetailplanung& neu) { neu.m_TopfWj = topf; });
            Lege<KostKontenbereich>([&](KostKontenbereich& neu) { neu.m_ulTopfKostKreis = topf; });
        }
        Lege<KostKommentare>([&](KostKommentare& neu) {
            neu.m_ulTopfWj = Wj(jahr)->TopfId();
            neu.m_ulKSt = 1;
            EXPECT_EQ(neu.SetKommentar("Umbau", 10, 1, 0), 0);
        });
        const auto risiko = Risiko(1, jahr);
        Add(risiko, {30});
        // Each filled year adds one element to the simulation. That is why the first test counts 2
        // after filling 2023 and 2024, and 1 after deleting 2023.
        EXPECT_EQ(Zaehle({})->SetSimulationsItem(*Wj(jahr), {1}), 0);
        Ref<TKostRisikoSchadensSkala> skala;
        EXPECT_EQ(Wj(jahr)->CreateRisikoSchadensSkala(skala.Out()), 0);
    }

    // Number and versions of the records in each partition but those of some years. The units' own change.
    std::map<std::string, std::string> Bestand(const std::vector<std::uint32_t>& ohne) {
        std::map<std::string, std::string> bestand;
        // A connection of its own reads what is stored in the file, whatever the objects in memory
        // hold.
        SqlConnection file;
        EXPECT_EQ(file.Open(host.Base().File().Native(), std::chrono::seconds(5)), 0);
        for (const auto& table : ClassInfo::Tables()) {
            const std::string partition = table->classes.front()->partition;
            // Tables without a partition can't be told apart by year, and KostKreis is left out
            // because a deletion may change the unit's own record.
            if (partition.empty() || table->name == "KostKreis") continue;
            // Each partition gives one text of count and version sum: three records at versions 1,
            // 1 and 2 give "3 4". The sum shows a record that was rewritten with a new version
            // although the count stayed the same.
            SqlStatement rows =
                file.Prepare("SELECT " + partition + ", count(*) || ' ' || sum(version) FROM " + table->name +
                             " GROUP BY 1");
            // Partitions named in the list are skipped, so a snapshot can be taken as if those
            // years had already gone.
            while (rows.Step())
                if (std::ranges::find(ohne, rows.Int(0)) == ohne.end())
                    bestand[table->name + " " + std::to_string(rows.Int(0))] = rows.Text(1);
        }
        return bestand;
    }
};

} // namespace

// The snapshot is taken before the deletion without the two ids of 2023, one for each unit.
// Afterwards a full snapshot has to equal it, which proves at once that 2023 left nothing and that
// nothing else was touched.
TEST_F(Jahresloeschung, TakesAllThatIsStoredForTheYearAndNothingElse) {
    for (const std::int32_t jahr : {2023, 2024}) Fuelle(jahr);
    // The first date is the posting month, the second the last closed month. December 2023 lies in
    // the year that goes, so the deletion has to move it on to January 2024.
    ASSERT_EQ(Project().SetBuMonate({2023, 12, 0}, {2023, 6, 0}), 0);
    BringeVor();
    const std::vector<std::uint32_t> toepfe{Wj(2023, 0)->TopfId(), Wj(2023, 1)->TopfId()};
    const auto bestand = Bestand(toepfe);
    // The object is held across the deletion, so its count below shows that the simulation in
    // memory is brought up to date, too.
    const Ref<TKostRisikoSimulation> simulation = Zaehle({});
    ASSERT_EQ(simulation->GetElementeCount(), 2);
    // 2022 has a report but no fiscal year. It must stay, so exactly one report, that of 2023, may
    // be deleted.
    for (const std::int32_t jahr : {2022, 2023, 2024})
        host.berichte.Add("Bert", 10010, {"", "Controllingbericht", PtString(jahr), {jahr, 12, 31}});

    ASSERT_EQ(Project().DeleteWJ(0, 0), 0);
    EXPECT_THAT(Jahre(0), ElementsAre(2024, 2025));
    EXPECT_EQ(Jahre(1), Jahre(0));
    // Positions shift when the first year goes: of 2024 and 2025, position 1 is 2025.
    EXPECT_EQ(Project().GetAktWJ(), 1);
    EXPECT_EQ(simulation->GetElementeCount(), 1);
    EXPECT_EQ(Buchungsmonat(), PtDate(2024, 1, 1));
    ASSERT_EQ(host.berichte.Geloescht().size(), 1u);
    EXPECT_EQ(host.berichte.Geloescht()[0].ordner, "2023");
    // From here on everything is loaded from the file again.
    host.Restart();
    EXPECT_EQ(Project().GetRecord()->m_lAktWJ, 1);
    EXPECT_TRUE(host.Kreis().AlleWJ()[0]->IsVortragPerKSt(1)) << "it goes on with what the year closed with";
    // Nothing is left out this time. A leftover of 2023 would add an entry, and a rewritten record
    // of another year would change its sum.
    EXPECT_EQ(Bestand({}), bestand);
    EXPECT_THAT(Waisen(host), IsEmpty());

    // Whoever has closed all months posts in the next year, which isn't there yet.
    ASSERT_EQ(Project().SetBuMonate({2026, 1, 0}, {2025, 12, 0}), 0);
    ASSERT_EQ(Project().DeleteWJ(0), 0);
    // Day 0 shows that the month is still the one set above; where the deletion moves it, as
    // before, it comes back with day 1.
    EXPECT_EQ(Buchungsmonat(), PtDate(2026, 1, 0));
}

TEST_F(Jahresloeschung, IsRefusedWhereSomethingWouldBeLostForTheRest) {
    BringeVor();
    // Each refusal must give its reason in the last log entry and leave the years as they were, so
    // the cases can follow each other on the same data.
    const auto refuse = [&](std::int32_t von, std::int32_t bis, const std::string& grund) {
        SCOPED_TRACE(grund);
        EXPECT_EQ(Project().DeleteWJs(von, bis), Status::Failed);
        EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr(grund));
        EXPECT_THAT(Jahre(), ElementsAre(2023, 2024, 2025));
    };
    // The end of the range is exclusive: 1 to 2 is 2024 alone, whose loss would tear a gap between
    // 2023 and 2025.
    refuse(1, 2, "Nur die ersten oder die letzten Wirtschaftsjahre");
    // A late posting marks its own year only.
    ASSERT_EQ(Wj(2023, 1)->SetAndStoreVortragUpToDate(false), 0);
    refuse(0, 2, keineVortraege);
    BringeVor();
    // This makes 2025 a pure planning year, so without 2023 and 2024 there would be none left to
    // post in.
    ASSERT_EQ(Project().OpenPlanWJ(2, 1), 0);
    refuse(0, 2, "Es bliebe kein Wirtschaftsjahr, in dem gebucht werden kann.");
    ASSERT_EQ(Project().OpenPlanWJ(2, 0), 0);
    Setze(1, 10, {0, 7}, Wertindex::Ist, 2025, 2); // quantities have no vouchers
    refuse(2, 3, "Im letzten Wirtschaftsjahr liegen Istwerte ohne Buchungen vor");
    // The quantity from above is still there, yet the vouchers are now what is reported: they are
    // looked for first, and in the second unit as well.
    Buche(2025, 1);
    refuse(2, 3, "Im letzten Wirtschaftsjahr liegen Buchungen vor");
    host.users.LogIn("Berta");
    refuse(0, 1, "betrifft alle Kostenstellen, und Sie dürfen nicht alle sehen.");
    host.users.LogIn("Anna");
    BringeVor();
    const auto andere = host.OtherLogin();
    // Another session that merely reads the project is enough to stop the deletion. The result is
    // Locked instead of Failed.
    ASSERT_EQ(andere->Lock(Project().GetRecord()->Id().id, LockMode::ReadNoDelete), 0);
    EXPECT_EQ(Project().DeleteWJ(0), Status::Locked);
    EXPECT_EQ(Jahre().size(), 3u);
}

// The amounts are those of the financial accounting, which keeps them.
TEST_F(Jahresloeschung, LeavesQuantitiesOfACompactProject) {
    ASSERT_EQ(Project().SetCompactModus(true), 0);
    BringeVor();
    // Amounts go into February here and quantities, chosen by the last argument 2, in the next
    // line. Only the quantities stand in the way.
    Setze(1, 10, {0, 100}, Wertindex::Ist, 2025);
    Setze(1, 10, {0, 7}, Wertindex::Ist, 2025, 2);
    EXPECT_EQ(Project().DeleteWJ(2), Status::Failed);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("liegen Istwerte ohne Buchungen vor"));
    // With the quantity back at 0 the year may go, although the amount of 100 is still there.
    Setze(1, 10, {0, 0}, Wertindex::Ist, 2025, 2);
    EXPECT_EQ(Project().DeleteWJ(2), 0);
}

TEST_F(Jahresloeschung, OfAllYearsLeavesNoPostingMonth) {
    ASSERT_EQ(Project().SetBuMonate({2024, 5, 0}, {2024, 4, 0}), 0);
    // Position 7 doesn't exist; that counts as success and deletes nothing.
    EXPECT_EQ(Project().DeleteWJ(7), 0);
    // The carry-forwards were never computed in this test. That matters only if a later year
    // remains to open with them.
    EXPECT_EQ(Project().DeleteWJs(0, 3), 0) << "nothing opens with what they close with";
    EXPECT_THAT(Jahre(), IsEmpty());
    EXPECT_TRUE(Buchungsmonat().IsEmpty());
    ASSERT_EQ(Project().CreateWj({2024, 1, 1}, {2024, 12, 31}, nullptr, 0, 0, false), 0);
    EXPECT_EQ(Project().GetAktWJ(), 0);
    EXPECT_EQ(Buchungsmonat(), PtDate(2024, 1, 1));
    // April 2024 was closed before the deletion. The new 2024 covers the same months and must not
    // inherit that.
    EXPECT_EQ(host.Kreis().AlleWJ()[0]->ClosedState(), 0) << "a new year begins open";
    EXPECT_THAT(Waisen(host), IsEmpty());
}

// They are files, and can't go in its unit of work.
TEST_F(Jahresloeschung, TakesItsReportsAlongAlsoWhenTheProcessDies) {
    // Dies at the first report that is to be removed. The years have to be gone from the file by
    // then, as the check after reopening shows.
    struct Sterbend : BerichtsListe {
        Status Loeschen(const Bericht&) override {
            // SIGKILL can't be caught and runs no destructors, so nothing gets tidied up on the
            // way out. The return only satisfies the signature.
            raise(SIGKILL);
            return Status::Failed;
        }
    };
    const auto lege = [](BerichtsListe& ablage) {
        for (const std::int32_t jahr : {2023, 2024})
            ablage.Add("Bert", 10010, {"", "Controllingbericht", PtString(jahr), {jahr, 12, 31}});
    };
    BringeVor();
    // The file is closed before the other process opens it, and opened here again only after that
    // process has ended.
    host.Close();
    Process anderer([&] {
        host.Reopen();
        Sterbend ablage;
        lege(ablage);
        (void)Project().DeleteWJ(0);
    });
    EXPECT_EQ(anderer.Wait(), -1);
    // The list of the dead process went with it, so the same reports are laid down here. This must
    // come before Reopen, which catches up on the removal.
    lege(host.berichte);
    host.Reopen();
    EXPECT_THAT(Jahre(), ElementsAre(2024, 2025));
    ASSERT_EQ(host.berichte.Geloescht().size(), 1u);
    EXPECT_EQ(host.berichte.Geloescht()[0].ordner, "2023");
}

// A year that ends otherwise than planned takes those behind it along.
TEST_F(Jahresloeschung, MakesRoomForAnotherEnd) {
    Setze(1, 10, {100}, Wertindex::Ist, 2024);
    Setze(1, 10, Monate(12, 50), Wertindex::Plan, 2025);
    BringeVor();
    ASSERT_EQ(Project().SetBuMonate({2025, 1, 0}, {2024, 6, 0}), 0);
    // The empty first date leaves the beginning of the year alone; only the end changes.
    const auto change = [&](const PtDate& ende) { return Project().ChangeWJ(1, PtDate(0), ende); };
    // The months to June 2024 are closed. With an end in June the posting month would have to go
    // back from January 2025 into a closed one.
    EXPECT_EQ(change({2024, 6, 30}), Status::Failed) << "the posting month would be closed";
    ASSERT_EQ(Project().SetBuMonate({2025, 2, 0}, {2025, 1, 0}), 0);
    // January 2025 is closed now, and it would disappear together with the year 2025.
    EXPECT_EQ(change({2024, 9, 30}), Status::Failed) << "a closed month would go";
    EXPECT_THAT(host.log.Texts(), ElementsAre(abgeschlossen, abgeschlossen));
    EXPECT_EQ(Jahre().size(), 3u);

    // With nothing closed after June 2024, the posting month can go back to September, the last
    // month of the shortened year.
    ASSERT_EQ(Project().SetBuMonate({2025, 2, 0}, {2024, 6, 0}), 0);
    ASSERT_EQ(change({2024, 9, 30}), 0);
    // 2025 went too, since it no longer follows on the year before. Its planned values didn't
    // prevent that.
    EXPECT_THAT(Jahre(0), ElementsAre(2023, 2024));
    EXPECT_EQ(Jahre(1), Jahre(0));
    EXPECT_EQ(Buchungsmonat().Monat(), PtDate(2024, 9, 0));
    EXPECT_THAT(Waisen(host), IsEmpty());

    // A year that is made again opens with what the one before closed with.
    for (const char* const mal : {"first", "again"}) {
        // The second round makes the same year once more, so anything the first deletion left
        // behind would show.
        ASSERT_EQ(Project().CreateWj({2024, 10, 1}, {2025, 9, 30}, nullptr, 0, 0, false), 0);
        BringeVor();
        EXPECT_TRUE(Wj(2025)->IsVortragPerKSt(1)) << mal;
        ASSERT_EQ(Project().DeleteWJ(2), 0);
    }
}

TEST_F(Jahresloeschung, LosesNothingThatWasEnteredWhenAYearEndsOtherwise) {
    // 2025 is cut to January to June, and a year from July 2025 to June 2026 follows at position
    // 3. Lengthening position 2 later has to take that one away.
    ASSERT_EQ(Project().ChangeWJ(2, PtDate(0), {2025, 6, 30}), 0);
    ASSERT_EQ(Project().CreateWj({2025, 7, 1}, {2026, 6, 30}, nullptr, 0, 0, false), 0);
    const auto change = [&](const PtDate& ende) { return Project().ChangeWJ(2, PtDate(0), ende); };
    EXPECT_EQ(change({2025, 6, 0}), 0) << "the same month";
    ASSERT_EQ(Project().SetBuMonate({2025, 9, 0}, {2025, 8, 0}), 0);
    // July and August are closed and belong to the following year, which would go if this one ran
    // to December.
    EXPECT_EQ(change({2025, 12, 31}), Status::Failed) << "the plan of closed months would go";
    EXPECT_EQ(host.log.Texts().back(), abgeschlossen);
    EXPECT_EQ(Jahre().size(), 4u);
    ASSERT_EQ(Project().SetBuMonate({2025, 9, 0}, {2025, 6, 0}), 0);
    ASSERT_EQ(change({2025, 12, 31}), 0);
    // September lies within the lengthened year, so the posting month stays as it was set, day 0
    // included.
    EXPECT_EQ(Buchungsmonat(), PtDate(2025, 9, 0));

    // The eighth value is that of August. An end in July would cut it off and is refused; an end
    // in August keeps it.
    Setze(1, 10, {0, 0, 0, 0, 0, 0, 0, 7}, Wertindex::Ist, 2025, 2); // quantities have no vouchers
    EXPECT_EQ(change({2025, 7, 31}), Status::Failed);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("liegen Istwerte ohne Buchungen vor"));
    EXPECT_EQ(change({2025, 8, 31}), 0);
}

// The order is OpenDeletionProcess, AreWJsDeletable, StartDeletion, CloseDeletionProcess. The test
// leaves steps out or repeats them to pin down what each one answers then.
TEST_F(Jahresloeschung, FollowsTheHostStepByStep) {
    Ref<TProjectWJDeletionManagerAbstract> manager;
    ASSERT_EQ(Project().GetProjectWJDeletionManager(manager.Out()), 0);
    EXPECT_EQ(manager->CloseDeletionProcess(), Status::Failed);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("nur bei erfolgreichem OpenDeletionProcess"));
    ASSERT_EQ(manager->OpenDeletionProcess({2022, 12, 31}), 0);
    EXPECT_TRUE(manager->AreWJsDeletable());
    EXPECT_EQ(manager->StartDeletion(false), 0) << "there is no such year";

    // The date needn't be the end of a year: 29 February 2024 takes all of 2024 along, and 2023
    // before it.
    ASSERT_EQ(manager->OpenDeletionProcess({2024, 2, 29}), 0);
    EXPECT_EQ(manager->StartDeletion(false), 0) << "nobody asked which years go";
    EXPECT_FALSE(manager->AreWJsDeletable());
    EXPECT_TRUE(manager->ExistWjDeletionWarnings());
    EXPECT_EQ(manager->StartDeletion(true), Status::Failed) << "a warning is no permission";
    EXPECT_EQ(host.log.Texts().back(), keineVortraege);
    EXPECT_EQ(Jahre().size(), 3u);

    // AreWJsDeletable checks anew on each call, so the warning is gone once the carry-forwards are
    // current.
    BringeVor();
    EXPECT_TRUE(manager->AreWJsDeletable());
    EXPECT_FALSE(manager->ExistWjDeletionWarnings());
    // Earlier entries are counted so that only those of the deletion itself are compared.
    const std::size_t bisher = host.log.Texts().size();
    EXPECT_EQ(manager->StartDeletion(false), 0);
    EXPECT_EQ(manager->StartDeletion(false), 0) << "only once";
    EXPECT_THAT(Jahre(), ElementsAre(2025));
    const auto texte = host.log.Texts();
    EXPECT_THAT(std::vector(texte.begin() + static_cast<std::ptrdiff_t>(bisher), texte.end()),
                ElementsAre("Folgende WJ werden gelöscht:", " ",
                            "Die Wirtschaftsjahre des Controlling wurden erfolgreich gelöscht.", " "));
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("  WJ: 01.01.2023-31.12.2023", "  WJ: 01.01.2024-31.12.2024"));
    const auto andere = host.OtherLogin();
    const std::int32_t project = Project().GetRecord()->Id().id;
    // The project stays locked after the deletion has run, until CloseDeletionProcess.
    EXPECT_EQ(andere->Lock(project, LockMode::ReadNoDelete), Status::Locked);
    EXPECT_EQ(manager->CloseDeletionProcess(), 0);
    EXPECT_EQ(andere->Lock(project, LockMode::ReadNoDelete), 0);
    // The other session still holds its read lock from the line before, and so a new process can't
    // be opened.
    EXPECT_EQ(manager->OpenDeletionProcess({2025, 1, 1}), Status::Locked);
}

namespace {

// Kills the process when it shows so many steps.
class Absturz : public ProgressDisplay {
public:
    explicit Absturz(int schritte)
        : m_schritte(schritte) {}
    void Show(const PtString&, std::int32_t) override {
        // With 1 it dies at the first step. If fewer steps are shown than the number given, the
        // count never reaches 0 and the work runs to its end.
        if (--m_schritte == 0) raise(SIGKILL);
    }
    bool IsStopWanted() const override { return false; }

private:
    int m_schritte;
};

} // namespace

// Each round kills the process one step later than the last, until a round gets through. After
// each kill both units must still have three years and an unchanged snapshot; the final round must
// leave 2025 alone.
TEST_F(Jahresloeschung, IsDoneOrNotWheneverItIsKilled) {
    for (const std::int32_t jahr : {2023, 2024}) Fuelle(jahr);
    BringeVor();
    const auto bestand = Bestand({});
    int schritte = 0;
    for (int code = -1; code != 0;) {
        // The limit keeps a deletion that never finishes from looping forever.
        ASSERT_LT(++schritte, 20);
        host.Close();
        Process anderer([&] {
            host.Reopen();
            TKostProjectImp& project = Project();
            // It has a name so that it lives until the deletion is over; a temporary would be gone
            // at the end of its line.
            const Absturz absturz(schritte);
            // _exit ends the child without running the destructors and exit handlers it shares
            // with the test program. 0 means done and 1 refused, while a killed process yields -1.
            _exit(project.GetKostKreis(0) && project.DeleteWJs(0, 2).Ok() ? 0 : 1);
        });
        code = anderer.Wait();
        host.Reopen();
        ASSERT_NE(code, 1);
        ASSERT_EQ(Jahre().size(), code == 0 ? 1u : 3u);
        ASSERT_EQ(Jahre(1), Jahre(0));
        if (code != 0) {
            ASSERT_EQ(Bestand({}), bestand);
        }
    }
    // The last round needs one more than the number of steps shown, so a value above 4 means at
    // least four steps, one for each year in each unit.
    EXPECT_GT(schritte, 4) << "two years in two units";
    EXPECT_THAT(Waisen(host), IsEmpty());
}
