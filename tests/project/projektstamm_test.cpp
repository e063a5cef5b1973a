// What the host's other programs ask the project for: rows, cost centres and accounts of both units.
#include "autohaus.h"

#include "costcentres/kostcategories.h"
#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "postings/verteilung.h"
#include "project/kostwj.h"
#include "reportdefs/auswertung.h"
#include "rows/kontenbereiche.h"
#include "rows/kosttabelle.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// "KOST 1" is in use and has a fiscal year, "KOST 2" is new.
class Projektstamm : public testing::Test {
protected:
    // Changes to a unit are made under its lock and saved before it is released. The checks are
    // EXPECT because ASSERT returns from the function, which a constructor doesn't allow. The
    // second unit is left untouched, so that tests can see how the project answers for a new unit.
    Projektstamm() {
        EXPECT_EQ(host.Kreis().LockObject(), 0);
        host.Kreis().SetUsed();
        EXPECT_EQ(host.Kreis().SaveDBObj(), 0);
        EXPECT_EQ(host.Kreis().UnLockObject(), 0);
        EXPECT_EQ(host.Kreis().CreateWJ({2024, 1, 1}, {2024, 12, 31}, false, false), 0);
    }

    TKostProjectImp& Project() { return host.Project(); }

    // The last two arguments come back as IsFixPercent and GetFix, which the first test checks
    // with 25.
    Status NeueKostArt(std::int32_t kreis, std::int32_t nummer, PtString name = "Löhne") {
        return Project().AddKostArt(kreis, nummer, name, 1, 25);
    }
    Status NeueStelle(std::int32_t kreis, KontoNummer nummer, PtString name = "Lager") {
        PtString person = "Petra";
        return Project().AddKostenStelle(kreis, nummer, name, person, 1);
    }
    // Goes to the first unit's row management directly, because AddKostArt makes cost types and
    // the tests need rows of other kinds too.
    void Zeile(std::int32_t nummer, std::int32_t art) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer, art), 0);
    }
    // Ask only for numbers that exist: a failed lookup is reported with its number but doesn't
    // stop the test, and callers dereference the result at once.
    Ref<TKostStelle> Stelle(std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), nummer), 0) << nummer;
        return stelle;
    }
    // An area starts as an ordinary cost centre and is turned into one under its lock. This is
    // saved before members are added, and the members must exist already. A member can be an area
    // itself, as 900 is in 901.
    Ref<TKostStelle> Bereich(std::int32_t nummer, std::initializer_list<std::uint32_t> mitglieder) {
        EXPECT_EQ(NeueStelle(0, nummer), 0);
        const Ref<TKostStelle> bereich = Stelle(nummer);
        EXPECT_EQ(bereich->LockObject(), 0);
        bereich->SetBereich(true);
        EXPECT_EQ(bereich->SaveDBObj(), 0);
        EXPECT_EQ(bereich->UnLockObject(), 0);
        TKostStellen menge(host.Kreis(), TKostStellen::AlleArten, PtDate(0));
        for (const std::uint32_t mitglied : mitglieder)
            EXPECT_EQ(menge.ExtendBereich(bereich.Get(), mitglied), 0);
        return bereich;
    }

    KostHost host;
};

} // namespace

TEST_F(Projektstamm, GetsNewRowsAndTellsTheirNames) {
    EXPECT_EQ(NeueKostArt(0, 10), 0);
    EXPECT_EQ(NeueKostArt(0, 10), Status::Failed);
    EXPECT_EQ(NeueKostArt(1, 10), -2) << "the unit is new";
    // Makes rows 11 to 14 with the kinds 1 to 4, so the last digit of the number tells the kind.
    for (const std::int32_t art : {1, 2, 3, 4}) Zeile(10 + art, art);
    const struct {
        // Rows that are no cost types answer with a code of their own per kind, from -4 for kind 1
        // to -7 for kind 4. Number 0 gives -1 and a missing row -2. The new unit answers 0 with an
        // empty name, so 0 alone doesn't prove that the row exists.
        std::int32_t kreis, nummer, code;
        const char* name = "";
    } faelle[] = {{0, 10, 0, "Löhne"}, {0, 0, -1},  {0, 99, -2}, {0, 11, -4},
                  {0, 12, -5},         {0, 13, -6}, {0, 14, -7}, {1, 10, 0}};
    for (const auto& fall : faelle) {
        std::int32_t nummer = fall.nummer;
        // Starts with a text that no case expects, so it shows that GetKostArt empties the name
        // when it finds nothing.
        PtString name = "alt";
        EXPECT_EQ(Project().GetKostArt(fall.kreis, nummer, name), fall.code) << fall.nummer;
        EXPECT_EQ(name, fall.name) << fall.nummer;
    }
    Ref<TKostZeile> zeile;
    ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), 10), 0);
    EXPECT_TRUE(zeile.As<TKostArt>()->IsFixPercent());
    EXPECT_EQ(zeile.As<TKostArt>()->GetFix(), 25);
}

TEST_F(Projektstamm, KeepsTheNamesOfNewCostCentresInTheCarTrade) {
    WirdAutohaus(host);
    // The name passed in is "Lager", but in the car trade the parts of the number make the name. A
    // number that can't be read that way, such as 100, keeps the name passed in. 21050207 differs
    // from this one in its first digit alone and is refused.
    EXPECT_EQ(NeueStelle(0, 11050207), 0);
    EXPECT_EQ(Stelle(11050207)->GetBezeichnung(-1), "Beta.Nordstadt.Neuwagen.Privatkunden.Verkauf");
    EXPECT_EQ(NeueStelle(0, 100), 0);
    EXPECT_EQ(Stelle(100)->GetBezeichnung(-1), "Lager") << "the number says nothing";
    EXPECT_EQ(NeueStelle(0, 21050207), Status::Failed) << "of a brand that the dealer hasn't got";
}

TEST_F(Projektstamm, GetsNewCostCentresUnlessItRefuses) {
    EXPECT_FALSE(Project().AreRequiredDataAvailable("Kostenstellen", -1, PtDate(0)));
    EXPECT_EQ(NeueStelle(0, 100), 0);
    EXPECT_EQ(NeueStelle(0, 100), Status::Failed);
    EXPECT_EQ(NeueStelle(1, 100), -2);
    EXPECT_TRUE(Stelle(100)->IsVortrag());
    EXPECT_EQ(Stelle(100)->GetVerantwortlicher(), "Petra");
    Bereich(900, {100});
    // Each line fetches the cost centre anew. Lock, change and save fit together only because
    // GetStelle hands out the same object each time.
    EXPECT_EQ(Stelle(100)->LockObject(), 0);
    Stelle(100)->SetAbgerechnet(true, {2024, 3, 1});
    EXPECT_EQ(Stelle(100)->SaveDBObj(), 0);
    EXPECT_EQ(Stelle(100)->UnLockObject(), 0);

    const struct {
        // Cost centre 100 is settled from 1 March 2024, so asking for that day gives 1 and asking
        // for 1 February gives 0. Area 900 is refused with -3 if areas are excluded and found
        // otherwise. Number 0 gives -1, an unknown one -2.
        double nummer;
        std::int32_t ohneBereiche;
        PtDate datum;
        std::int32_t code;
        const char* name = "";
        std::int32_t abgerechnet = 0;
    } faelle[] = {{100, 1, {2024, 3, 1}, 0, "Lager", 1},
                  {100, 1, {2024, 2, 1}, 0, "Lager"},
                  {0, 0, {2024, 3, 1}, -1},
                  {99, 0, {2024, 3, 1}, -2},
                  {900, 1, {2024, 3, 1}, -3},
                  {900, 0, {2024, 3, 1}, 0, "Lager"}};
    for (const auto& fall : faelle) {
        KontoNummer nummer = fall.nummer;
        PtString name = "alt";
        // 7 is no expected value, so it shows that the flag is reset even when the call fails.
        std::int32_t abgerechnet = 7;
        EXPECT_EQ(Project().GetKostenStelle(0, nummer, name, abgerechnet, fall.ohneBereiche, fall.datum),
                  fall.code)
            << fall.nummer;
        EXPECT_EQ(std::pair(name, abgerechnet), std::pair(PtString(fall.name), fall.abgerechnet))
            << fall.nummer;
    }
    // Unit -1 asks whether some unit has the data. Here the first one has, the second is empty and
    // index 2 doesn't exist. The lower-case name shows that case doesn't matter.
    for (const auto& [kreis, da] : {std::pair{-1, true}, {0, true}, {1, false}, {2, false}})
        EXPECT_EQ(Project().AreRequiredDataAvailable("kostenstellen", kreis, PtDate(0)), da) << kreis;
    EXPECT_FALSE(Project().AreRequiredDataAvailable("Kostenarten", -1, PtDate(0)));

    EXPECT_EQ(Project().SetKStNichtAnlegenProjekt(true), 0);
    // The refusals so far left no message but just a code. The ban on new cost centres is the
    // first that has to be explained in the log.
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_EQ(NeueStelle(0, 101), Status::Failed);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Die Kostenstellen-Anlage durch andere Projekte ist nicht gestattet."));
}

TEST_F(Projektstamm, GivesAccountsToCostTypes) {
    const PtDate heute{2024, 3, 15};
    const TIdentifikation konto{2, 4100};
    for (const std::int32_t nummer : {10, 20}) EXPECT_EQ(NeueKostArt(0, nummer), 0);
    Zeile(30, TKostZeile::Text);
    Ref<TKontenbereich> bereich;
    // Row 10 gets the accounts 4000 to 4199 as one range, which the changes below split up.
    ASSERT_EQ(Project().GetKontenbereiche(0, heute)->CreateKontenbereich(10, 0, 4000, 4199, bereich.Out()),
              0);
    host.fibu.stamm[10010].jahre = {{{2024, 1, 1}, {2024, 12, 31}}};
    // Accounts 4000 and 4150 lie in the range of row 10 and 4200 outside it. 4100 has no name
    // here, so it is missing from the list below although its row is found.
    host.fibu.stamm[10010].namen = {{{2, 4000}, "Löhne"}, {{2, 4150}, "Prämien"}, {{2, 4200}, "Miete"}};
    host.fibu.jahre[{10010, {2024, 1, 1}}].buchungen = {{1, 4150, 100}};

    TIdentifikation zeile;
    TPtrList konten;
    ASSERT_EQ(Project().GetKontoZuordnung(konto, zeile, &konten, heute, 0), 0);
    EXPECT_EQ(std::pair(zeile.art, zeile.zeile.ToUInt32()), std::pair(4, 10u));
    std::vector<double> nummern;
    // The list holds plain pointers that belong to the caller, so each has to be deleted once its
    // number is taken.
    for (const TIdentifikation* each : konten.As<TIdentifikation>()) {
        nummern.push_back(each->konto.ToDouble());
        delete each;
    }
    EXPECT_THAT(nummern, ElementsAre(4000, 4150));

    // Returns the status together with the row number after the call, so that a change made to the
    // row on the way would be seen. The kind in zeile stays as GetKontoZuordnung filled it in.
    const auto setze = [&](std::uint32_t auf) {
        zeile.zeile = auf;
        const Status changed = Project().SetKontoZuordnung(konto, zeile, heute, 0);
        return std::pair<std::int32_t, std::uint32_t>(changed, zeile.zeile.ToUInt32());
    };
    // The status is dropped on purpose: found stays 0 if no range has the account, and 0 is what
    // the checks expect then.
    const auto wessen = [&](double nummer) {
        std::uint32_t found = 0;
        (void)Project().GetKontenbereiche(0, heute)->GetZeilenNummer(found, nummer, 0, 0, -1, 0);
        return found;
    };
    EXPECT_EQ(setze(10), std::pair(-1, 10u)) << "it has that row";
    EXPECT_EQ(setze(20), std::pair(0, 20u));
    // Giving 4100 to row 20 cuts one account out of the range: 4099 and 4101 on either side stay
    // with row 10.
    EXPECT_THAT((std::array{wessen(4099), wessen(4100), wessen(4101)}), ElementsAre(10, 20, 10));
    // Row 0 takes the account away from its row. A second time there is nothing to take away,
    // which gives -1 like giving it the row it has.
    EXPECT_EQ(setze(0), std::pair(0, 0u));
    EXPECT_EQ(wessen(4100), 0u);
    EXPECT_EQ(setze(0), std::pair(-1, 0u));

    // A call that would change nothing returns -1 without a message. The three refusals that
    // follow return -1 too, so the log alone tells them apart: a text row, a missing row and a
    // user without the right.
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_EQ(setze(30).first, -1);
    EXPECT_EQ(setze(99).first, -1);
    host.users.LogIn("Uwe");
    EXPECT_EQ(setze(10).first, -1);
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre("Die eingegebene Zeile ist keine Kostenart!", "Die eingegebene Zeile existiert nicht!",
                    "Es liegt keine Benutzerberechtigung für den Zeilenstamm in Zade/Zozuroduduv vor."));
    // An account of kind 1 is refused for reading and for writing, and so is unit 2, as the
    // project has units 0 and 1. The row must stay empty through all of it.
    zeile = {};
    EXPECT_EQ(Project().GetKontoZuordnung({1, 4000}, zeile, nullptr, heute, 0), Status::Failed);
    EXPECT_EQ(Project().SetKontoZuordnung({1, 4000}, zeile, heute, 0), Status::Failed);
    EXPECT_EQ(Project().SetKontoZuordnung(konto, zeile, heute, 2), Status::Failed);
    EXPECT_EQ(zeile.art, 0);
}

TEST_F(Projektstamm, KnowsWhichMasterDataThereAre) {
    // Asks for all nine bits. Each kind of master data sets a bit of its own, so the expected sums
    // grow step by step as data are added. Bit 8 is asked for but doesn't turn up in this test.
    constexpr std::int32_t alle = 0x1FF;
    const auto vorhanden = [&](std::int32_t kreis, std::int32_t zeilen = TKostTabelle::AlleArten,
                               std::int32_t stellen = TKostStellen::AlleArten) {
        return Project().IsMasterDataPresent(kreis, alle, zeilen, stellen, false);
    };
    EXPECT_EQ(vorhanden(0), 0);
    Zeile(10, TKostZeile::Text);
    EXPECT_EQ(vorhanden(0), 1);
    // The row filter is a mask with one bit per kind. The only row is a text, so asking for cost
    // types alone finds nothing.
    EXPECT_EQ(vorhanden(0, 1 << TKostZeile::Kostenart), 0);
    EXPECT_EQ(NeueStelle(0, 100), 0);
    EXPECT_EQ(vorhanden(0), 3);
    // Cost centre 100 is no area, so its bit 2 drops out and the 1 for the rows is left.
    EXPECT_EQ(vorhanden(0, TKostTabelle::AlleArten, TKostStellen::Bereiche), 1);
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(TKontenbereiche(host.Kreis()).CreateKontenbereich(10, 0, 1, 2, bereich.Out()), 0);
    EXPECT_EQ(vorhanden(0), 64 + 3);
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(1, auswertung.Out()), 0);
    Ref<TKostLayoutSchema> schema;
    ASSERT_EQ(
        TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Stellen).CreateLayoutSchema(1, schema.Out()), 0);
    // The report and the layout schema were added without a check in between, so 16 and 4 appear
    // together. The sum doesn't show which bit belongs to which.
    EXPECT_EQ(vorhanden(0), 64 + 16 + 4 + 3);
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateStandardSchemen(), 0);
    EXPECT_EQ(vorhanden(0), 64 + 32 + 16 + 4 + 3);
    Ref<TKostVerteilung> verteilung;
    ASSERT_EQ(TKostVerteilungen(host.Kreis())
                  .CreateKostVerteilung(verteilung.Out(), 4100, TKostVerteilung::Fibukonto),
              0);
    EXPECT_EQ(vorhanden(0), 128 + 64 + 32 + 16 + 4 + 3);
    // Everything so far went into the first unit, and the answer for the second must not be mixed
    // with it.
    EXPECT_EQ(vorhanden(1), 0);

    TKostCategoriesMgmt& kategorien = *host.Kreis(1).GetKostCategoriesMgmt();
    kategorien.SetVisible(0, true);
    std::uint32_t nummer = 0;
    ASSERT_EQ(kategorien.GetKostCategoryNumber(0, "Nord", nummer, true), 0);
    EXPECT_EQ(vorhanden(1), 0x100);
    std::int32_t kreis = 0;
    // With true as the last argument the search goes on past the unit passed in, and the unit that
    // has the data is written back: 0 goes in, 1 comes out.
    EXPECT_EQ(Project().IsMasterDataPresent(kreis, 0x100, 0, 0, true), 0x100);
    EXPECT_EQ(kreis, 1);
}

TEST_F(Projektstamm, ListsChangesOfAllKindsTogether) {
    EXPECT_EQ(NeueKostArt(0, 100), 0);
    host.clock.Set({2024, 4, 2});
    EXPECT_EQ(NeueStelle(0, 20), 0);
    host.users.LogIn("Petra");
    EXPECT_EQ(NeueKostArt(0, 9), 0);
    const auto liste = [&](std::int32_t sortierung) {
        // Rows, cost centres and the unit each list their own changes. They are put into one
        // vector first, since sorting has to run across all three.
        std::vector<StammAenderung> alle =
            TKostTabelle(host.Kreis(), TKostTabelle::AlleArten).GetDataChanges(PtDate(0), 0);
        std::ranges::move(
            TKostStellen(host.Kreis(), TKostStellen::AlleArten, PtDate(0)).GetDataChanges(PtDate(0), 0),
            std::back_inserter(alle));
        host.Kreis().GetDataChanges(alle, PtDate(0));
        Sortiere(alle, sortierung);
        std::vector<PtString> zeilen;
        for (const StammAenderung& each : alle) zeilen.push_back(each.objekt + " " + each.nummer);
        return zeilen;
    };
    // Sorted by number as a number, not as text: empty, 9, 20, 100. As text, 100 would come before
    // 9.
    EXPECT_THAT(liste(0), ElementsAre("Koststamm ", "KoA 9", "KSt 20", "KoA 100"));
    // The latest day comes first and the user decides within a day: both changes of 2 April stand
    // before the older two.
    EXPECT_THAT(liste(1), ElementsAre("KSt 20", "KoA 9", "Koststamm ", "KoA 100")) << "Anna, then Petra";
    // The user comes first and then the latest day, so Petra's KoA 9 goes last although it is from
    // the later day.
    EXPECT_THAT(liste(2), ElementsAre("KSt 20", "Koststamm ", "KoA 100", "KoA 9"));
}

TEST_F(Projektstamm, NamesTheBookingCirclesThatFeedIt) {
    // Starts at 99 to show that a failing call sets the result to 0.
    std::uint32_t kreise = 99;
    EXPECT_EQ(Project().CheckFibuBuKreisKost(), 1);
    EXPECT_EQ(Project().GetFibuBuKreisKost(kreise), -2);
    EXPECT_EQ(kreise, 0u);
    host.fibu.stamm[10010].kreise = 7;
    host.fibu.stamm[10010].kostKreise = 5;
    // The check gives 0 while the cost circles, 5, differ from all circles, 7. It gives 1 when
    // both are 7, and also at the start, before either was set.
    EXPECT_EQ(Project().CheckFibuBuKreisKost(), 0);
    EXPECT_EQ(Project().GetFibuBuKreisKost(kreise), 0);
    EXPECT_EQ(kreise, 5u);
    host.fibu.stamm[10010].kostKreise = 7;
    EXPECT_EQ(Project().CheckFibuBuKreisKost(), 1);
}

TEST_F(Projektstamm, LetsUsersOfAnAreaSeeItsCostCentres) {
    for (const std::uint32_t kst : {1, 2, 3}) EXPECT_EQ(NeueStelle(0, kst), 0);
    EXPECT_EQ(Project().SetAllowedUsersFromRangeToKSt(), Status::Failed) << "nobody wants that";
    EXPECT_FALSE(Project().IsKStUserRightsChanged());
    // Copying rights has to be switched on first. After that the answer is -2 as long as nothing
    // has changed, and new areas count as a change.
    ASSERT_EQ(Project().SetCopyKStUserRights(true), 0);
    EXPECT_EQ(Project().SetAllowedUsersFromRangeToKSt(), -2);

    // The areas are nested: 901 holds 900, which holds 1 and 2. The declarators are evaluated from
    // left to right, so 900 exists when 901 takes it in.
    const Ref<TKostStelle> nord = Bereich(900, {1, 2}), alles = Bereich(901, {900});
    EXPECT_TRUE(Project().IsKStUserRightsChanged());
    EXPECT_EQ(Project().SetAllowedUsersFromRangeToKSt(), -3) << "Anna sees all";
    for (const char* const user : {"Uwe", "Petra"}) host.users.Grant(user, "KOST");
    EXPECT_EQ(nord->SetAllowedUsers({"Uwe"}), 0);
    EXPECT_EQ(alles->SetAllowedUsers({"Petra"}), 0);
    // Cost centre 3 lies in no area. The copy replaces what was set by hand, so Uwe is gone from
    // it afterwards.
    EXPECT_EQ(Stelle(3)->SetAllowedUsers({"Uwe"}), 0);
    // The set sorts the names, which is why the checks below can expect Petra before Uwe whatever
    // the order of the areas.
    const auto berechtigte = [&](std::int32_t kst) {
        std::set<PtString> users;
        EXPECT_EQ(Stelle(kst)->GetAllowedUsers(users), 0);
        return users;
    };
    {
        const auto other = host.OtherLogin(); // edits a cost centre
        ASSERT_EQ(other->Lock(Stelle(2)->GetKostenstelle()->Id().id, LockMode::Write), 0);
        // One locked cost centre stops the whole run: 1 is free but must not have got its users
        // either. The lock ends with the block, where the other login goes out of scope.
        EXPECT_EQ(Project().SetAllowedUsersFromRangeToKSt(), -5);
        EXPECT_THAT(berechtigte(1), IsEmpty());
    }
    ASSERT_EQ(Project().LockProject(1), 0);
    EXPECT_EQ(Project().SetAllowedUsersFromRangeToKSt(), -4);
    ASSERT_EQ(Project().UnLockProject(1), 0);
    // Counted before the run that succeeds, so these two entries come from the steps above.
    ASSERT_EQ(host.changes.Entries().size(), 2u);
    EXPECT_EQ(host.changes.Entries()[0], host.changes.Entries()[1]);
    EXPECT_EQ(host.changes.Entries()[0].code, 3);

    ASSERT_EQ(Project().SetAllowedUsersFromRangeToKSt(), 0);
    // Uwe comes from 900 and Petra from 901 through 900, so rights pass down through nested areas.
    EXPECT_THAT(berechtigte(1), ElementsAre("Petra", "Uwe"));
    EXPECT_THAT(berechtigte(2), ElementsAre("Petra", "Uwe"));
    EXPECT_THAT(berechtigte(3), IsEmpty());
    // A successful run clears the mark for changed rights, so the next one has nothing to do.
    EXPECT_EQ(Project().SetAllowedUsersFromRangeToKSt(), -2);

    // Whoever leaves the area is no longer seen through it.
    TKostStellen menge(host.Kreis(), TKostStellen::AlleArten, PtDate(0));
    // Taking 2 out of area 900 marks the rights as changed again. It was in 901 through 900 alone,
    // so the next run takes both users away from it.
    ASSERT_EQ(menge.KontractBereich(nord.Get(), 2), 0);
    ASSERT_EQ(Project().SetAllowedUsersFromRangeToKSt(), 0);
    EXPECT_THAT(berechtigte(2), IsEmpty());
}
