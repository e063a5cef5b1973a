/*
 * Exercises cost centres, the areas that group them, the filtered lists of them and their
 * categories against a KostHost. The fixture creates a cost centre, then changes it between lock
 * and unlock, and areas get their members through a TKostStellen set. An area either names its
 * members or selects them by a function, by intervals or by a filter, and Unter resolves both
 * kinds down to the simple cost centres. Tests that restart the host check what was stored rather
 * than what is in memory. The last test lets a second workplace write to the same database.
 */
#include "andererplatz.h"
#include "costcentres/kostcategories.h"
#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "kosthost.h"
#include "utilbox/strmfmt.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A unit with cost centres made by a few lines.
class Stellen : public testing::Test {
protected:
    TKostStellenVerwaltung& Verwaltung() { return *host.Kreis().GetStellenVerwaltung(); }

    // Creates the cost centre first and sets the names in a second step through Save, so what
    // comes back is stored and unlocked.
    Ref<TKostStelle> Neu(std::int32_t nummer, const PtString& name = {},
                         const PtString& verantwortlich = {}) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(Verwaltung().CreateKostStelle(stelle.Out(), nummer), 0);
        return Save(stelle, [&](TKostStelle& neu) {
            neu.SetBezeichnung(name);
            neu.SetVerantwortlicher(verantwortlich);
        });
    }
    // The area flag is saved before the first member is added. Each member goes in through a new
    // set, as Menge() builds one on every call.
    Ref<TKostStelle> Bereich(std::int32_t nummer, std::initializer_list<std::uint32_t> mitglieder) {
        const auto bereich = Save(Neu(nummer), [](TKostStelle& neu) { neu.SetBereich(true); });
        for (const std::uint32_t mitglied : mitglieder)
            EXPECT_EQ(Menge().ExtendBereich(bereich.Get(), mitglied), 0);
        return bereich;
    }
    // The change has to run after LockObject, which brings back the stored state and would discard
    // anything set earlier. EXPECT is used throughout because ASSERT needs a function that returns
    // void.
    template<class F> Ref<TKostStelle> Save(Ref<TKostStelle> stelle, F change) {
        EXPECT_EQ(stelle->LockObject(), 0);
        change(*stelle);
        EXPECT_EQ(stelle->SaveDBObj(), 0);
        EXPECT_EQ(stelle->UnLockObject(), 0);
        return stelle;
    }
    // Replaces the set that the fixture holds, so a reference from an earlier call must not be
    // used after the next one. Without arguments it covers all kinds and no particular month.
    TKostStellen& Menge(std::int32_t filter = TKostStellen::AlleArten, PtDate datum = PtDate(0)) {
        m_menge = MakeRef<TKostStellen>(host.Kreis(), 3, datum);
        EXPECT_EQ(m_menge->Filter(filter), 0);
        return *m_menge;
    }
    std::vector<std::uint32_t> Unter(const Ref<TKostStelle>& bereich, PtDate von = PtDate(0),
                                     PtDate bis = PtDate(0)) {
        return bereich->GetUnterKStListNr(host.Kreis(), von, bis);
    }
    // The items of a full list, which it takes out: "210 Halle seit 02.2024".
    template<class Item> static std::vector<PtString> Nimm(TPtrList& liste) {
        std::vector<PtString> texte;
        while (!liste.IsEmpty()) {
            // RemoveHead hands the item over and the unique_ptr deletes it. The cast is unchecked,
            // so Item must be the type that the list was filled with.
            const std::unique_ptr<Item> stelle(static_cast<Item*>(liste.RemoveHead()));
            texte.push_back(PtString(stelle->m_ulNummer) + " " + stelle->m_strBezeichnung);
            if (stelle->m_bAbgerechnet)
                texte.back() += " seit " + StrmFmt(stelle->m_dateAbgerechnet, 5).Text();
        }
        return texte;
    }

    // Declared before m_menge and therefore destroyed after it, so the set never outlives the unit
    // it was made for.
    KostHost host;

private:
    Ref<TKostStellen> m_menge;
};

} // namespace

TEST_F(Stellen, AreFoundByNumber) {
    const Ref<TKostStelle> lager = Neu(100, "Lager");
    Ref<TKostStelle> found;
    EXPECT_EQ(host.Kreis().GetStelle(found.Out(), 100), 0);
    EXPECT_EQ(found, lager);
    // A failed search also clears the reference, which still held cost centre 100 from the call
    // before.
    EXPECT_EQ(host.Kreis().GetStelle(found.Out(), 101), Status::Failed);
    EXPECT_FALSE(found);
    // The total is there without having been created; its number is one above the highest that a
    // cost centre can get here.
    EXPECT_EQ(host.Kreis().GetStelle(found.Out(), 1'000'000'000), 0);
    EXPECT_EQ(found->GetBezeichnung(-1), "GESAMT");

    // Refused are zero, a negative number, one that is taken and the number of the total.
    for (const std::int32_t nummer : {0, -1, 100, 1'000'000'000}) {
        EXPECT_EQ(Verwaltung().CreateKostStelle(found.Out(), nummer), Status::Failed) << nummer;
    }
    Neu(999'999'999);

    // The second argument goes in as well as out: -1 fails for 100, the lowest number, and 0
    // brings the next higher one, 999'999'999.
    std::int32_t neighbour = -1;
    EXPECT_EQ(Verwaltung().GetPrevNextNr(100, neighbour), Status::Failed);
    neighbour = 0;
    EXPECT_EQ(Verwaltung().GetPrevNextNr(100, neighbour), 0);
    EXPECT_EQ(neighbour, 999'999'999);

    ASSERT_EQ(lager->LockObject(), 0);
    ASSERT_EQ(lager->DeleteDBObj(), 0);
    ASSERT_EQ(lager->UnLockObject(), 0);
    EXPECT_EQ(host.Kreis().GetStelle(found.Out(), 100), Status::Failed);
    host.Restart();
    EXPECT_EQ(host.Kreis().GetStelle(found.Out(), 999'999'999), 0);
}

TEST_F(Stellen, AreSavedOnlyWhileTheyAreLocked) {
    const Ref<TKostStelle> stelle = Neu(100, "alt");
    // Set without a lock, so it can't be saved, and the lock below replaces it with the stored
    // "alt".
    stelle->SetBezeichnung("neu");
    EXPECT_EQ(stelle->SaveDBObj(), Status::Failed);
    ASSERT_EQ(stelle->LockObject(), 0);
    EXPECT_EQ(stelle->GetBezeichnung(-1), "alt") << "the lock shows what is stored";
    // A lock isn't counted: a second one fails even on the object that already holds it.
    EXPECT_EQ(stelle->LockObject(), Status::Failed);
    ASSERT_EQ(stelle->UnLockObject(), 0);
}

// The month decides, not the day: settled on 15 March 2020 holds from 1 March and not yet on 29
// February. With a number of months, two from February reach March and count as settled, while one
// ends in February and doesn't.
TEST_F(Stellen, AreSettledFromAMonthOn) {
    const Ref<TKostStelle> stelle = Save(Neu(100), [](TKostStelle& neu) {
        neu.SetAbgerechnet(true, {2020, 3, 15});
    });
    EXPECT_TRUE(stelle->IsAbgerechnetPer({2020, 3, 1}));
    EXPECT_FALSE(stelle->IsAbgerechnetPer({2020, 2, 29}));
    EXPECT_TRUE(stelle->IsAbgerechnetAuswMon({2020, 3, 31}, 0));
    EXPECT_TRUE(stelle->IsAbgerechnetAuswMon({2020, 2, 1}, 2));
    EXPECT_FALSE(stelle->IsAbgerechnetAuswMon({2020, 2, 1}, 1));
}

TEST_F(Stellen, OfAnAreaCountOnceHoweverItIsNested) {
    for (const std::int32_t nummer : {30, 10, 20}) Neu(nummer);
    Bereich(200, {10, 20});
    const Ref<TKostStelle> gesamt = Bereich(300, {200, 30, 10});
    // Direct members come first in order of number, 10 and 30, then what the inner area adds. Cost
    // centre 10 is in both and appears once, so 200 contributes just 20.
    EXPECT_THAT(Unter(gesamt), ElementsAre(10, 30, 20));
    EXPECT_THAT(gesamt->GetSubBereiche(), ElementsAre(200));
    // The entry names the cost centre and the two areas that hold it: 10 is a direct member of 300
    // and also in 200.
    EXPECT_THAT(Menge().ValidateBereich(*gesamt), ElementsAre(TKostStellen::Doppelt{10, 300, 200}));

    Ref<TKostStelle> total;
    ASSERT_EQ(host.Kreis().GetStelle(total.Out(), 1'000'000'000), 0);
    // The total lists the simple cost centres by number, without the areas 200 and 300.
    EXPECT_THAT(Unter(total), ElementsAre(10, 20, 30));
}

// A builder with two sites, one of which is finished.
TEST_F(Stellen, OfNestedAreasAreListedInFull) {
    Neu(100, "Büro");
    Save(Neu(210, "Halle", "Jens Roth"), [](TKostStelle& neu) { neu.SetAbgerechnet(true, {2024, 2, 1}); });
    Neu(220, "Schule", "Anna Beck");
    Bereich(200, {220, 210});
    // An area without named members whose function selects them. Function 3 takes the settled
    // ones, function 6 those not yet settled in the period asked for.
    const auto automatisch = [&](std::int32_t nummer, std::int32_t funktion) {
        return Save(Bereich(nummer, {}), [&](TKostStelle& neu) { neu.SetTraegerFkt(funktion); });
    };
    const auto fertige = automatisch(300, 3), laufende = automatisch(400, 6);
    // The two differ in how they reach 210: betrieb through area 200, which names it, alles
    // through area 300, which selects it.
    const auto betrieb = Bereich(900, {200, 100}), alles = Bereich(990, {300, 100});

    TPtrList liste;
    ASSERT_EQ(betrieb->GetFullKstList(liste, host.Kreis()), 0);
    EXPECT_THAT(Nimm<TKostStellenItem>(liste),
                ElementsAre("100 Büro", "210 Halle seit 02.2024", "220 Schule"));

    // The list can be shared by all calls because Nimm empties it each time.
    const auto nach = [&](const Ref<TKostStelle>& bereich, bool abgerechnet) {
        EXPECT_EQ(bereich->GetFullKStListExt(liste, host.Kreis(), abgerechnet), 0);
        return Nimm<TKostStellenItemExt>(liste);
    };
    // Where members are named, asking for the unsettled ones drops 210, which is settled since
    // February 2024.
    EXPECT_THAT(nach(betrieb, false), ElementsAre("100 Büro", "220 Schule"));
    EXPECT_THAT(nach(betrieb, true), IsEmpty()) << "it names its members";
    EXPECT_THAT(nach(fertige, false), IsEmpty());
    EXPECT_THAT(nach(fertige, true), ElementsAre("210 Halle seit 02.2024"));
    // Here 210 stays although unsettled ones are asked for, because the automatic area 300 inside
    // selects settled ones itself.
    EXPECT_THAT(nach(alles, false), ElementsAre("100 Büro", "210 Halle seit 02.2024"));

    // Takes one month as both ends of the period; the dates below carry day 0, since just the
    // month matters.
    const auto per = [&](const PtDate& monat) {
        TPtrSortList stellen(0);
        EXPECT_EQ(laufende->GetFullKStListExtSorted(stellen, host.Kreis(), monat, monat), 0);
        std::vector<std::uint32_t> nummern;
        for (const TKostStellenItemExt* stelle : stellen.As<TKostStellenItemExt>())
            nummern.push_back(stelle->m_ulNummer);
        return nummern;
    };
    EXPECT_THAT(per({2024, 1, 0}), ElementsAre(100, 210, 220));
    // February is the month of settlement itself, and 210 is already gone; in January it still
    // counted.
    EXPECT_THAT(per({2024, 2, 0}), ElementsAre(100, 220));
}

TEST_F(Stellen, AreInTwoAreasAlsoThroughAnInterval) {
    for (const std::int32_t nummer : {1, 2, 3}) Neu(nummer);
    Bereich(200, {1, 2});
    // Runs with an interval area numbered below 200 and one above it. The result names 200 first
    // both times, so it doesn't follow the order of the numbers.
    for (const std::uint32_t intervall : {100, 300}) {
        Save(Neu(static_cast<std::int32_t>(intervall)), [](TKostStelle& neu) {
            neu.SetBereich(true);
            neu.SetTraegerFkt(1);
            neu.SetIntervall(true);
            neu.SetIntervalle({{2, 3}});
        });
        const auto oben = Bereich(static_cast<std::int32_t>(intervall) + 1, {200, intervall});
        // Area 200 names 2, and the interval 2-3 covers it as well; 1 and 3 are each in one area
        // and are not reported.
        EXPECT_THAT(Menge().ValidateBereich(*oben), ElementsAre(TKostStellen::Doppelt{2, 200, intervall}));
    }
}

TEST_F(Stellen, CannotContainThemselves) {
    const Ref<TKostStelle> unten = Bereich(1, {});
    Ref<TKostStelle> oben = unten;
    // Builds a chain in which each area contains the one before it: 2 holds 1, 3 holds 2, up to
    // 40.
    for (std::int32_t nummer = 2; nummer <= 40; ++nummer) {
        const auto mitglied = static_cast<std::uint32_t>(nummer - 1);
        oben = Bereich(nummer, {mitglied});
    }
    EXPECT_EQ(Menge().ExtendBereich(unten.Get(), 1), Status::Failed);
    // Would close a circle over the whole chain, so the check has to follow all levels and not
    // just the direct members.
    EXPECT_EQ(Menge().ExtendBereich(unten.Get(), 40), Status::Failed);
    // One that is automatic for a while comes back with its members.
    Save(oben, [](TKostStelle& neu) { neu.SetTraegerFkt(2); });
    // The members that 40 names don't count while it is automatic, but the circle is refused all
    // the same, as it would close once the function is back to 0.
    EXPECT_EQ(Menge().ExtendBereich(unten.Get(), 40), Status::Failed);
    Save(oben, [](TKostStelle& neu) { neu.SetTraegerFkt(0); });
    // Data of an earlier version may hold a circle all the same.
    unten->GetKostenstelle()->m_setChildKST.Append(*oben->GetKostenstelle());
    // Written straight into the record, because ExtendBereich refuses such a member.
    ASSERT_EQ(unten->GetKostenstelle()->Store(), 0);
    // Both calls must come to an end in spite of the circle. There is no simple cost centre among
    // the 40 areas, and the other 39 are each met once, without oben itself.
    EXPECT_THAT(Unter(oben), IsEmpty());
    EXPECT_EQ(oben->GetSubBereiche().size(), 39u);
}

TEST_F(Stellen, AreSelectedByAnAutomaticArea) {
    Neu(10, "Nord", "Petra Klein");
    Neu(20, "Süd", "petraklein");
    Save(Neu(30, "Ost", "Petra Klein"), [](TKostStelle& neu) { neu.SetAbgerechnet(true, {2021, 2, 1}); });
    Save(Neu(40, "West", "Uwe"), [](TKostStelle& neu) { neu.SetKostCategory(0, 7); });
    const Ref<TKostStelle> bereich = Save(Neu(100, "", "Petra Klein"), [](TKostStelle& neu) {
        neu.SetBereich(true);
        neu.SetTraegerFkt(1);
    });
    // Function 1 without a filter takes all four, settled or not, whoever is responsible.
    EXPECT_THAT(Unter(bereich), ElementsAre(10, 20, 30, 40));
    const Ref<TKostStelle> darueber = Bereich(101, {100});

    struct Fall {
        std::int32_t funktion;
        PtDate von, bis;
        std::vector<std::uint32_t> nummern;
    };
    // Cost centre 30 is settled from February 2021. Function 6 keeps it for 2020 and drops it for
    // 2021; function 7 takes it when the period begins in March, but not when it begins in
    // January. For the whole of 2021 neither function has it.
    for (const Fall& fall :
         {Fall{2, PtDate(0), PtDate(0), {10, 20, 40}}, Fall{3, PtDate(0), PtDate(0), {30}},
          Fall{6, {2020, 1, 1}, {2020, 12, 31}, {10, 20, 30, 40}},
          Fall{6, {2021, 1, 1}, {2021, 12, 31}, {10, 20, 40}}, Fall{7, {2021, 1, 1}, {2021, 12, 31}, {}},
          Fall{7, {2021, 3, 1}, {2021, 12, 31}, {30}}}) {
        Save(bereich, [&](TKostStelle& area) { area.SetTraegerFkt(fall.funktion); });
        EXPECT_EQ(Unter(bereich, fall.von, fall.bis), fall.nummern) << fall.funktion;
        // The area around it gives the same answer, so function and period also work one level
        // further down.
        EXPECT_EQ(Unter(darueber, fall.von, fall.bis), fall.nummern) << fall.funktion;
    }

    Save(bereich, [](TKostStelle& area) {
        area.SetTraegerFkt(1);
        // Filter 2 compares the person responsible with that of the area and ignores case and
        // spaces: "petraklein" matches "Petra Klein", "Uwe" doesn't.
        area.SetBereichAutoFilterIndex(2);
    });
    EXPECT_THAT(Unter(bereich), ElementsAre(10, 20, 30));

    // A selection says something or selects nobody, and is saved without having been read before.
    Save(bereich, [](TKostStelle& area) { area.SetBereichAutoFilterIndex(3); });
    EXPECT_THAT(Unter(bereich), IsEmpty());
    for (const char* const nummern : {"3;7", "7"}) {
        // After the restart the area is loaded anew, so the selection is saved before anything has
        // read the old one.
        host.Restart();
        Ref<TKostStelle> again;
        ASSERT_EQ(host.Kreis().GetStelle(again.Out(), 100), 0);
        Save(again, [&](TKostStelle& area) { area.SetAutoRangeMultipleSelection({{nummern}, false}); });
        EXPECT_THAT(Unter(again), ElementsAre(40));
    }
}

TEST_F(Stellen, OfAnIntervalAreaLieInItsIntervals) {
    for (const std::int32_t nummer : {5, 9, 15}) Neu(nummer);
    const Ref<TKostStelle> bereich = Save(Neu(100), [](TKostStelle& neu) {
        neu.SetBereich(true);
        neu.SetTraegerFkt(1);
        neu.SetIntervall(true);
    });
    EXPECT_THAT(Unter(bereich), IsEmpty());
    ASSERT_EQ(bereich->LockObject(), 0);
    // Added in the wrong order on purpose: the property text below has them sorted. There is no
    // SaveDBObj between lock and unlock, and the intervals are kept nevertheless.
    EXPECT_EQ(bereich->AddIntervall({10, 20}), 0);
    EXPECT_EQ(bereich->AddIntervall({5, 8}), 0);
    ASSERT_EQ(bereich->UnLockObject(), 0);
    EXPECT_EQ(bereich->GetKostenstelle()->m_mapPropDataExt.Text(1), "5-8;10-20");
    // 9 lies in the gap between 8 and 10 and is left out.
    EXPECT_THAT(Unter(bereich), ElementsAre(5, 15));
    // Bounds belong to the interval, so 20-30 meets 10-20 at 20 and the answer is its index, 1.
    // The last argument exempts one index, which lets an interval be compared with all but itself;
    // -1 then means no overlap.
    EXPECT_EQ(bereich->CheckIntervallForOverlap(20, 30, -1), 1);
    EXPECT_EQ(bereich->CheckIntervallForOverlap(20, 30, 1), -1);
    EXPECT_EQ(bereich->GetIntervallSortedIndex(10, 20), 1);
    EXPECT_EQ(bereich->RemoveIntervall(5), 1);
}

TEST_F(Stellen, InAListFollowItsFilterSearchAndOrder) {
    Neu(100, "Werkstatt", "Uwe");
    Neu(200, "Übersee", "Petra");
    Save(Neu(300, "Altlager", "Anna"), [](TKostStelle& neu) { neu.SetAbgerechnet(true, {2024, 1, 1}); });
    Bereich(900, {100});
    using S = TKostStellen;
    EXPECT_THAT(Menge(S::Einfache).KostStellenNrList(), ElementsAre(100, 200, 300));
    EXPECT_THAT(Menge(S::Bereiche).KostStellenNrList(), ElementsAre(900));
    EXPECT_THAT(Menge(S::Abgerechnete, {2024, 3, 1}).KostStellenNrList(), ElementsAre(300));
    // The date decides: in March 2023 cost centre 300, settled from January 2024, still counts as
    // unsettled.
    EXPECT_THAT(Menge(S::NichtAbgerechnete, {2023, 3, 1}).KostStellenNrList(), ElementsAre(100, 200, 300));

    S& menge = Menge(S::Einfache);
    ASSERT_EQ(menge.Sort(S::NachName), 0);
    // Altlager, Übersee, Werkstatt: the umlaut sorts with U. By character code it would come after
    // W.
    EXPECT_THAT(menge.KostStellenNrList(), ElementsAre(300, 200, 100));
    // With false the order is descending: Uwe, Petra, Anna.
    ASSERT_EQ(menge.Sort(S::NachVerantwortlichem, false), 0);
    EXPECT_THAT(menge.KostStellenNrList(), ElementsAre(100, 200, 300));
    ASSERT_EQ(menge.Sort(S::NachNummer), 0);
    struct Suche {
        const char* text;
        bool imNamen;
        std::vector<std::uint32_t> nummern;
    };
    // Case is ignored, * and ? are wildcards, and "la?er" is found in the middle of Altlager. The
    // number 200 also brings 300, so it works as a starting point rather than as an exact match.
    // With false the person responsible is searched, and a blank finds all.
    for (const Suche& suche :
         {Suche{"werk", true, {100}}, Suche{"*see", true, {200}}, Suche{"la?er", true, {300}},
          Suche{"200", true, {200, 300}}, Suche{"pet", false, {200}}, Suche{" ", true, {100, 200, 300}}}) {
        EXPECT_EQ(menge.SetSuchString(suche.text, suche.imNamen), 0);
        EXPECT_EQ(menge.KostStellenNrList(), suche.nummern) << suche.text;
    }
    EXPECT_EQ(menge.SetSuchString("", true), 1);

    // One that left the set since it was built is passed over.
    Ref<TKostStelle> stelle;
    // The last search left 100, 200 and 300 in the set. Cost centre 200 now becomes an area, which
    // this filter leaves out.
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 200), 0);
    Save(stelle, [](TKostStelle& area) { area.SetBereich(true); });
    std::vector<std::uint32_t> seen;
    for (const Ref<TKostStelle>& each : Walk<TKostStelle>(menge)) seen.push_back(each->GetNummer());
    EXPECT_THAT(seen, ElementsAre(100, 300));
}

TEST_F(Stellen, AreSeenByThoseTheyName) {
    Neu(100, "", "Petra");
    EXPECT_EQ(Neu(200)->SetAllowedUsers({"", "uwe", "Petra"}), 0);
    Neu(300, "", "Uwe");
    const Ref<TKostStelle> bereich = Bereich(900, {100, 200, 300});
    const auto seen = [&] {
        TKostStellen& menge = Menge(TKostStellen::Einfache);
        EXPECT_EQ(menge.SetCurrentUserRestriction(), 0);
        return menge.KostStellenNrList();
    };
    EXPECT_THAT(seen(), ElementsAre(100, 200, 300)) << "Anna may see all";
    host.users.LogIn("Petra");
    // Petra is responsible for 100 and allowed for 200. For UWE below it is 300 and 200, found
    // although the case differs in both places.
    EXPECT_THAT(seen(), ElementsAre(100, 200));
    host.users.LogIn("UWE");
    EXPECT_THAT(seen(), ElementsAre(200, 300));
    EXPECT_THAT(Unter(bereich), ElementsAre(100, 200, 300)) << "what an area adds up is the same for all";
    host.users.LogIn("");
    EXPECT_THAT(seen(), IsEmpty());
}

TEST_F(Stellen, LeaveAllAreasBeforeTheyAreDeleted) {
    const Ref<TKostStelle> stelle = Neu(10);
    Neu(20);
    const Ref<TKostStelle> first = Bereich(100, {10, 20}), second = Bereich(200, {10});
    // Takes 10 out of both areas at once, but doesn't delete the cost centre itself.
    ASSERT_EQ(Verwaltung().DeleteFromBereichen(stelle.Get()), 0);
    EXPECT_THAT(Unter(first), ElementsAre(20));
    EXPECT_THAT(Unter(second), IsEmpty());
    // 10 has already left this area, and removing something that isn't a member is an error rather
    // than a silent success.
    EXPECT_EQ(Menge().KontractBereich(first.Get(), 10), Status::Failed);
    EXPECT_EQ(Menge().KontractBereich(first.Get(), 20), 0);
    EXPECT_THAT(Unter(first), IsEmpty());
}

TEST_F(Stellen, AreOfferedToAreasThatLackThem) {
    for (const std::int32_t nummer : {10, 20, 30, 500'000'000}) Neu(nummer);
    const Ref<TKostStelle> bereich = Bereich(100, {20}), leer = Bereich(200, {});
    Save(Neu(300), [](TKostStelle& neu) {
        neu.SetBereich(true);
        neu.SetTraegerFkt(1);
    });
    const auto angebot = [&](const Ref<TKostStelle>& fuer) {
        std::vector<TKostStellenItem> stellen;
        EXPECT_EQ(Menge().GetExFromBereich(fuer.Get(), stellen), 0);
        std::vector<std::uint32_t> nummern;
        for (const TKostStellenItem& stelle : stellen) nummern.push_back(stelle.m_ulNummer);
        return nummern;
    };
    // Left out are the area itself, its member 20 and the automatic area 300. Area 200 is on
    // offer, since taking it in would close no circle.
    EXPECT_THAT(angebot(bereich), ElementsAre(10, 30, 200, 500'000'000));
    EXPECT_THAT(angebot(leer), ElementsAre(10, 20, 30, 100, 500'000'000));
}

TEST_F(Stellen, OfAnAreaAreThoseThatAListNames) {
    for (const std::int32_t nummer : {10, 20, 30, 40}) Neu(nummer);
    const auto inneres = Bereich(25, {10}), aeusseres = Bereich(50, {25, 40});
    TKostStelle::Intervall hindernis;
    // On failure hindernis receives the entry of the list that stood in the way.
    const auto setze = [&](const Ref<TKostStelle>& bereich, std::vector<TKostStelle::Intervall> liste) {
        return Menge().SetMitglieder(*bereich, liste, hindernis);
    };
    // An interval leaves out the area 25, a number names it.
    EXPECT_EQ(setze(aeusseres, {{20, 39}, {10, 10}}), 0);
    EXPECT_THAT(Unter(aeusseres), ElementsAre(10, 20, 30));
    EXPECT_EQ(setze(aeusseres, {{25, 25}, {30, 30}}), 0);
    EXPECT_THAT(aeusseres->GetSubBereiche(), ElementsAre(25));

    // Nothing lies between 60 and 69, and an interval that finds nobody rejects the whole list.
    EXPECT_EQ(setze(aeusseres, {{10, 10}, {60, 69}}), TKostStellen::StelleFehlt);
    EXPECT_EQ(hindernis, (TKostStelle::Intervall{60, 69}));
    // Area 50 contains area 25, so taking it into 25 would close a circle. The valid entry 20
    // before it isn't kept either, as the check after these calls shows.
    EXPECT_EQ(setze(inneres, {{20, 20}, {50, 50}}), TKostStellen::EnthaeltBereich);
    EXPECT_EQ(hindernis, (TKostStelle::Intervall{50, 50}));
    EXPECT_EQ(setze(Neu(60), {{10, 10}}), Status::Failed);
    EXPECT_THAT(Unter(inneres), ElementsAre(10)) << "as before";

    // Intervals stay intervals, unless the list names an area.
    EXPECT_EQ(setze(inneres, {{10, 10}, {30, 39}}), 0);
    // The list names area 25, so its interval is resolved at once into the cost centres there are:
    // 25 and 30. The new 35 then joins the inner area, which kept its interval, but not this one,
    // which stays at two members.
    EXPECT_EQ(setze(aeusseres, {{25, 25}, {30, 39}}), 0);
    Neu(35);
    EXPECT_THAT(Unter(inneres), ElementsAre(10, 30, 35));
    EXPECT_THAT(aeusseres->GetKStChilds(host.Kreis()).size(), 2);
    // A list replaces what was there, intervals included, so 35 leaves again.
    EXPECT_EQ(setze(inneres, {{30, 30}}), 0);
    EXPECT_THAT(Unter(inneres), ElementsAre(30));
}

TEST_F(Stellen, AreClassifiedByCategories) {
    TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
    EXPECT_FALSE(kategorien.IsRelevant());
    kategorien.SetTitle(2, "Region");
    kategorien.SetVisible(2, true);
    kategorien.SetVisible(5, true);
    ASSERT_EQ(kategorien.WriteXmlSettings(), 0);
    std::uint32_t nord = 0, sued = 0;
    EXPECT_EQ(kategorien.GetKostCategoryNumber(2, "Nord", nord, true), 0);
    EXPECT_EQ(kategorien.GetKostCategoryNumber(2, "Süd", sued, true), 0);
    EXPECT_EQ(kategorien.GetKostCategoryNumber(3, "Nord", nord, true), Status::Failed) << "a hidden type";
    nord = 1;

    host.Restart();
    TKostCategoriesMgmt& again = *host.Kreis().GetKostCategoriesMgmt();
    EXPECT_EQ(again.GetTitlePerVisibleIndex(0), "Region");
    // Visible index 1 is type 5, which has no title of its own; the default counts from 1 and
    // gives 6.
    EXPECT_EQ(again.GetTitlePerVisibleIndex(1), "Kategorie 6");
    EXPECT_EQ(again.GetTypePerVisibleIndex(2), -1);
    EXPECT_EQ(again.GetVisibleIndex(4), 0);
    // Unknown numbers such as 9 are dropped and the order is kept. In the other direction blanks
    // around a name are trimmed and the unknown "Mitte" is dropped.
    EXPECT_EQ(again.ConvertStoreStringToGuiString(2, "2;9;1"), "Süd; Nord");
    EXPECT_EQ(again.ConvertGuiStringToStoreString(2, " Nord ;Mitte;Süd"), "1;2");
    EXPECT_EQ(again.ConvertStoreStringToGuiString(1, "1"), "");
    ASSERT_EQ(again.GetKostCategories(2)->AddKostCategories({{3, "Nord; Süd"}}), 0);
    // A name may contain the separator, so at each place the longest name that fits wins: "Süd" is
    // 2, then "Nord; Süd" is 3, and "Nord" is left as 1.
    EXPECT_EQ(again.ConvertGuiStringToStoreString(2, "Süd; Nord; Süd; Nord"), "2;3;1") << "the longest name";

    // The number of a deleted value stays away from new ones while cost centres carry it.
    Save(Neu(100), [&](TKostStelle& neu) { neu.SetKostCategory(2, sued); });
    // Moves the first value one place down, which puts "Süd" on top; from there a move up fails.
    ASSERT_EQ(again.GetKostCategories(2)->SyncSequence(0, 1), 0);
    EXPECT_EQ(again.GetKostCategories(2)->Werte()[0]->GetBezeichnung(), "Süd");
    EXPECT_EQ(again.GetKostCategories(2)->SyncSequence(0, -1), Status::Failed);
    ASSERT_EQ(again.GetKostCategories(2)->DeleteKostCategories(), 0);
    std::uint32_t ost = 0;
    EXPECT_EQ(again.GetKostCategoryNumber(2, "Ost", ost, true), 0);
    // Values 1, 2 and 3 are deleted, but cost centre 100 still carries 2. The next number is
    // therefore 3, which nobody uses.
    EXPECT_EQ(ost, sued + 1);

    bool cut = false;
    again.SetTitle(2, "Vertriebsgebiet");
    // The three dots count towards the length: 7 letters and 3 dots make 10.
    EXPECT_EQ(again.GetCaption(2, 10, cut), "Vertrie...");
    EXPECT_TRUE(cut);
}

TEST_F(Stellen, NewCategoriesAnswerTheFirstThatCouldNotBeStored) {
    TKostCategories meine(host.Kreis(), 3), andere(host.Kreis(), 3);
    // Reads the values while there are none, so meine knows an empty list when andere adds to the
    // same type.
    EXPECT_EQ(meine.GetNum(), 0);
    ASSERT_EQ(andere.AddKostCategories({{1, "Nord"}}), 0);
    EXPECT_EQ(meine.AddKostCategories({{1, "Ost"}, {2, "West"}}), 0);
    EXPECT_EQ(andere.FindName("West"), andere.Werte()[1].Get());
    EXPECT_EQ(andere.AddKostCategories({{1, "Nord"}}), Status::Failed);

    UnitOfWork verdorben(host.Base());
    {
        // Ends without a commit inside the outer unit of work, which is doomed from then on: the
        // next addition answers Doomed instead of storing.
        const UnitOfWork aufgegeben(host.Base());
        ASSERT_EQ(meine.AddKostCategories({{3, "Süd"}}), 0);
    }
    EXPECT_EQ(meine.AddKostCategories({{4, "Mitte"}}), Status::Doomed);
}

TEST(KategorienAnZweiPlaetzen, KeepWhatTheOtherOneMade) {
    // The function is the work of the second workplace and runs when Arbeitet is called below. It
    // makes type 2 visible, gives type 3 a title and creates "Nord" and "West" as 1 and 2.
    AndererPlatz anderer([](TBasisKostKreis& kreis) {
        TKostCategoriesMgmt& kategorien = *kreis.GetKostCategoriesMgmt();
        kategorien.SetVisible(2, true);
        kategorien.SetTitle(3, "Sparte");
        std::uint32_t nummer = 0;
        Status made = kategorien.WriteXmlSettings();
        for (const char* const name : {"Nord", "West"})
            if (made.Ok()) made = kategorien.GetKostCategoryNumber(2, name, nummer, true);
        return made;
    });
    KostHost host;
    TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
    // Makes this side read the categories before the other one writes, so what it holds is out of
    // date afterwards.
    EXPECT_EQ(kategorien.GetKostCategories(2)->GetNum(), 0);
    kategorien.SetTitle(2, "Region");
    ASSERT_TRUE(anderer.Arbeitet(host.Base()));

    // Writes the title set here without losing the other side's work: type 2 is visible now, which
    // only the other side had set.
    ASSERT_EQ(kategorien.WriteXmlSettings(), 0);
    EXPECT_EQ(kategorien.GetTitlePerVisibleIndex(0), "Region");
    std::uint32_t sued = 0, west = 0;
    EXPECT_EQ(kategorien.GetKostCategoryNumber(2, "Süd", sued, true), 0);
    EXPECT_EQ(kategorien.GetKostCategoryNumber(2, "West", west, true), 0);
    // "Nord" and "West" already have 1 and 2, so "Süd" gets 3, and "West" is found rather than
    // made a second time.
    EXPECT_EQ(sued, 3u);
    EXPECT_EQ(west, 2u);
    // Reads the settings again, which shows that the title of type 3 survived the write from this
    // side.
    kategorien.Initialize();
    bool gekuerzt = false;
    EXPECT_EQ(kategorien.GetCaption(3, 20, gekuerzt), "Sparte");
}
