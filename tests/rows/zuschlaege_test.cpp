// Surcharges of cost types at some cost centres.
#include "kosthost.h"
#include "rows/kostart.h"
#include "rows/kostkstzuschlaege.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Zuschlaege : public testing::Test {
protected:
    // Cost type, first and last cost centre, percent.
    using Zuschlag = std::tuple<std::uint32_t, std::uint32_t, std::uint32_t, double>;

    Ref<TKostKStZuschlag> Neu(std::uint32_t zeile, std::uint32_t von, std::uint32_t bis, double prozent) {
        Ref<TKostKStZuschlag> zuschlag;
        EXPECT_EQ(zuschlaege.CreateKStZuschlag(zeile, von, bis, prozent, zuschlag.Out()), 0) << von;
        return zuschlag;
    }
    static std::vector<Zuschlag> Alle(TKostKStZuschlaege& menge) {
        std::vector<Zuschlag> alle;
        for (const Ref<TKostKStZuschlag>& each : Walk<TKostKStZuschlag>(menge))
            alle.emplace_back(each->GetKoANr(), each->GetKStVon(), each->GetKStBis(), each->GetZuschlag());
        return alle;
    }

    KostHost host;
    // Takes its Kreis from host, so it must stay declared below it: members are built in this
    // order and destroyed in reverse.
    TKostKStZuschlaege zuschlaege{host.Kreis()};
};

} // namespace

TEST_F(Zuschlaege, GoBeforeThatOfTheCostType) {
    EXPECT_FALSE(zuschlaege.EntriesAvailable());
    Ref<TKostZeile> zeile;
    ASSERT_EQ(host.Kreis().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 4711, TKostZeile::Kostenart), 0);
    const auto art = zeile.As<TKostArt>();
    ASSERT_EQ(art->LockObject(), 0);
    art->SetUeberZuschlag(3);
    ASSERT_EQ(art->SaveDBObj(), 0);
    Neu(4711, 100, 199, 5);
    Neu(4711, 300, 399, 7);
    Neu(4711, 500, 500, 0);
    Neu(4712, 150, 250, 9);

    struct Fall {
        std::uint32_t kst;
        double zuschlag, gesamt;
    };
    // 150 lies in 100 - 199, so its 5 replaces the 3 of the cost type. 250 lies in an interval of
    // 4712 but in none of 4711, so the 9 must not show. 399 proves that the upper bound belongs to
    // the interval. The entry for 500 holds 0 and counts like none: the 3 applies again.
    for (const Fall& fall :
         {Fall{150, 5, 5}, Fall{250, 0, 3}, Fall{399, 7, 7}, Fall{500, 0, 3}, Fall{0, 0, 3}}) {
        EXPECT_EQ(zuschlaege.GetZuschlag(4711, fall.kst), fall.zuschlag) << fall.kst;
        EXPECT_EQ(art->GetUeberZuschlag(fall.kst, &zuschlaege), fall.gesamt) << fall.kst;
    }
    EXPECT_EQ(art->GetUeberZuschlag(150, nullptr), 3);

    std::vector<Ref<TKostKStZuschlag>> liste;
    EXPECT_EQ(zuschlaege.GetListByNumber(4712, liste), 0);
    EXPECT_EQ(liste.size(), 1u);
    EXPECT_EQ(zuschlaege.GetZuschlag(4711, 150), 5) << "those that are not in the list are still there";
    // The answer is a cost type, not a yes or no: 220 lies in 150 - 250 of 4712 and in no interval
    // of 4711.
    EXPECT_EQ(zuschlaege.IsFreeFirst(220), 4712u);
}

TEST_F(Zuschlaege, OfACostTypeDoNotOverlap) {
    const auto erster = Neu(4711, 100, 199, 5);
    Neu(4711, 300, 399, 7);
    Ref<TKostKStZuschlag> neu;
    EXPECT_EQ(zuschlaege.CreateKStZuschlag(4711, 150, 250, 1, neu.Out()), Status::Failed);
    EXPECT_EQ(zuschlaege.CreateKStZuschlag(nullptr, 150, 250, 1, neu.Out()), Status::Failed);
    // Bounds are inclusive, so 100 - 300 meets 300 - 399 in the one cost centre 300. Three calls
    // are refused but two texts are logged: the one without a cost type leaves none.
    EXPECT_EQ(erster->SetKStBis(300, &zuschlaege), Status::Failed);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Der KSt-Zuschlag 150 - 250 kann nicht in Kostenart 4711 angelegt werden, da eine"
                            " Intervallüberschneidung mit Kostenart 4711, Intervall: 100 - 199, vorliegt.",
                            "Intervallüberschneidung mit Kostenart: 4711"));
    // Nothing of what was refused is stored with the next change.
    EXPECT_EQ(erster->SetZuschlag(6, &zuschlaege), 0);
    EXPECT_EQ(erster->SetKStVon(50, &zuschlaege), 0);
    EXPECT_THAT(Alle(zuschlaege), ElementsAre(Zuschlag{4711, 50, 199, 6}, Zuschlag{4711, 300, 399, 7}));
}

TEST_F(Zuschlaege, AreJoinedWidenedCopiedAndDeleted) {
    for (const auto& [zeile, von, bis, prozent] :
         {Zuschlag{1, 100, 199, 5}, Zuschlag{1, 200, 299, 5}, Zuschlag{1, 300, 399, 6},
          Zuschlag{2, 100, 199, 5}, Zuschlag{2, 200, 299, 5}})
        Neu(zeile, von, bis, prozent);
    // 100 - 199 and 200 - 299 adjoin and both carry 5, so they become 100 - 299; 300 - 399 adjoins
    // too but carries 6. The equal pair of cost type 2 stays apart, as joining works on one cost
    // type.
    EXPECT_EQ(zuschlaege.Verdichte(1), 0);
    EXPECT_EQ(zuschlaege.Verdichte(1), Status::Failed) << "nothing is left to join";
    EXPECT_EQ(zuschlaege.Verdichte(3), 0);
    EXPECT_THAT(Alle(zuschlaege), ElementsAre(Zuschlag{1, 100, 299, 5}, Zuschlag{1, 300, 399, 6},
                                              Zuschlag{2, 100, 199, 5}, Zuschlag{2, 200, 299, 5}));

    // The lower bound is multiplied and the upper one also filled up: 100 becomes 1000, 299
    // becomes 2999. With a plain 2990, cost centres 2991 to 2999 would fall into a gap before
    // 3000.
    EXPECT_EQ(zuschlaege.ConvertKStZuschlaege(10, false), 0);
    EXPECT_EQ(zuschlaege.DeleteZuschlaegePerNummer(2), 0);
    EXPECT_THAT(Alle(zuschlaege), ElementsAre(Zuschlag{1, 1000, 2999, 5}, Zuschlag{1, 3000, 3999, 6}));
    // 1000 times 1'000'000 has ten digits. The copy below still finds 1000 - 2999, so the refusal
    // left the bounds as they were.
    EXPECT_EQ(zuschlaege.ConvertKStZuschlaege(1'000'000, false), Status::Failed);
    EXPECT_EQ(host.log.Texts().front(), "KSt-Zuschlag 1000 - 2999 konnte nicht geändert werden, um nicht die"
                                        " maximale Anzahl der Stellen zu überschreiten.");

    TKostKStZuschlaege andere(host.Kreis(1));
    Ref<TKostKStZuschlag> neu;
    ASSERT_EQ(andere.CreateKStZuschlag(1, 3500, 3500, 1, neu.Out()), 0);
    // 1000 - 2999 is copied although 3000 - 3999 meets 3500, and it stays: a failed copy is not
    // undone.
    EXPECT_EQ(andere.CreateCopy(&zuschlaege), Status::Failed) << "one is in the way";
    EXPECT_THAT(Alle(andere), ElementsAre(Zuschlag{1, 1000, 2999, 5}, Zuschlag{1, 3500, 3500, 1}));
    EXPECT_EQ(andere.DeleteAll(), 0);
    EXPECT_THAT(Alle(andere), IsEmpty());
    EXPECT_TRUE(zuschlaege.EntriesAvailable());
}
