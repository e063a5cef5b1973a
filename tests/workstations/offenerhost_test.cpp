/*
 * Checks that a host which stays open picks up what other processes write meanwhile. Each fixture
 * hands Beginne a function that does the writing, and Bitte sends it a text as its order. The
 * tests look first, then ask, then look again, so that a value kept from the first look makes them
 * fail.
 */
#include "arbeitstag.h"
#include "liquidity/liquiditaet.h"

namespace {

class OffenerHost : public Arbeitstag {
protected:
    OffenerHost() {
        Beginne([this](const std::string& auftrag) {
            const std::int32_t nummer = std::stoi(auftrag);
            const PtString name = "Neues " + PtString(nummer);
            for (const std::uint32_t zeile : {Umsatz, Lohn}) {
                // The number goes into the amounts so that one order differs from the next: order
                // 3 writes 303 as the third actual value and 703 as the plan.
                Setze(Werk, zeile, {100, 200, 300.0 + nummer}, Wertindex::Ist);
                Setze(Werk, zeile, Monate(12, 700 + nummer), Wertindex::Plan);
            }
            EXPECT_EQ(Buche({.betrag = 1.0 * nummer}), 0);
            Benenne(Stelle(20 + nummer), name.Utf8().c_str());
            Benenne(Zeile(100 + nummer, TKostZeile::Kostenart), name.Utf8().c_str());
            const Ref<TKostDetailKosten> leim = Leimplan();
            EXPECT_EQ(leim->CreateDummy(static_cast<std::uint32_t>(nummer), name, {40, 40}), 0);
            EXPECT_EQ(leim->Uebernimm(), 0);
            PlaneKredit(3.0 + nummer);
        });
    }
};

class OffeneGruppe : public Arbeitstag {
protected:
    OffeneGruppe()
        : Arbeitstag(Konsolidierend) {
        Beginne([this](const std::string&) {
            const auto plan = MakeRef<TKostDetailFinanzPlng>(
                Detailplanart::Finanzierung, *tochter.Wj({2024, 1, 1}), TKostDetailPlan::Ort{Lohn, Werk, 0});
            plan->CreateAbstract(1).As<TKostDetailFinanz>()->SetDarlehen(
                {.art = Darlehen::Faelligkeit, .betrag = 5000, .aufnahme = {2024, 5}, .ende = {2030, 1}});
            EXPECT_EQ(plan->DeInit(), 0);
        });
    }
};

} // namespace

// Each window by itself: nothing else has taken it over before.
TEST_F(OffenerHost, ShowsWhatOthersHaveWrittenMeanwhile) {
    std::int32_t nummer = 0;
    for (const auto& [name, zeige] : OffeneFenster()) {
        const std::string bisher = zeige();
        // With the same number again, a later window would have nothing new to show.
        Bitte(std::to_string(++nummer));
        EXPECT_TRUE(zeige() != bisher) << name;
    }
    // Having changed is not enough: in the end all must match what a new host shows.
    Vergleiche(Blicke(), BlickeEinesNeuen());
}

TEST_F(OffeneGruppe, PreviewsWhatItsMembersBorrowMeanwhile) {
    Liquiditaet vorschau(host.Kreis(), {.monate = 6});
    const auto aufgenommen = [&] {
        EXPECT_EQ(vorschau.Rechne(), 0);
        return vorschau.Wert(Liquiditaetsart::Darlehensaufnahme, {2024, 5});
    };
    // Looks once before the loan exists, so that the second look has an earlier result to replace.
    EXPECT_EQ(aufgenommen(), 0);
    Bitte("Kredit");
    EXPECT_EQ(aufgenommen(), 5000);
}
