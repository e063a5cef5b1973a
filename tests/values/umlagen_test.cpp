// Allocation rows and their run: who gives what to whom.
#include "project/kostkreis.h"
#include "utilbox/rounding.h"
#include "values/jahr.h"
#include "values/kostumlagen.h"

#include <map>

namespace {

using Eintrag = KUmlProtoEintr;

class Umlagen : public Jahr {
protected:
    // Rows 10 to 30 are costs, 90 are hours; cost centres 1 to 5.
    Umlagen() {
        Kostenarten({10, 20, 30});
        Zeile(90, TKostZeile::Statistik);
        for (std::int32_t kst = 1; kst <= 5; ++kst) Stelle(kst);
    }

    struct Umlage {
        std::int32_t nummer;
        std::int32_t verfahren;
        std::uint32_t stufe, quelle, quellzeile;
        std::vector<Empfaenger> empfaenger{};
        Verteilregel regel{};
    };
    Ref<TKostUmlage> Lege(const Umlage& umlage) {
        const auto zeile = Zeile<TKostUmlage>(umlage.nummer, TKostZeile::Umlage);
        Aendere(zeile, [&](TKostUmlage& neu) {
            neu.SetUmlVerfahren(umlage.verfahren);
            neu.SetStufe(umlage.stufe);
            EXPECT_EQ(neu.SetQuelleKstNr(umlage.quelle), 0);
            neu.SetQuelleZeileNr(umlage.quellzeile);
            neu.SetUmlageProps(PtDate(0), umlage.regel);
            neu.SetKstBezuege(umlage.empfaenger, PtDate(0));
        });
        return zeile;
    }
    static Verteilregel Nach(std::uint32_t zeile, std::int32_t basis = Verteilregel::Mengen) {
        Verteilregel regel;
        regel.bezugszeile = zeile;
        regel.basis = basis;
        return regel;
    }

    Status Fuehre(const PtDate& datum = {2024, 1, 31}, std::int32_t index = Wertindex::Ist) {
        protokoll.clear();
        return TKostUmlagen(host.Kreis()).Do(protokoll, datum, index, periodenSumme);
    }
    // What an allocation row has for each cost centre in a month.
    std::vector<double> Verteilt(std::uint32_t zeile, std::size_t monat = 0,
                                 std::int32_t wertart = Wertart::Ist) {
        std::vector<double> werte;
        for (std::uint32_t kst = 1; kst <= 5; ++kst) {
            Monate monate = Frage(zeile, kst, wertart).monate;
            monate.resize(12);
            werte.push_back(Gerundet(monate[monat]));
        }
        return werte;
    }

    std::vector<Eintrag> protokoll;
    bool periodenSumme = false;
};

using testing::ElementsAre;

TEST_F(Umlagen, SpreadByReferenceValuesAndPercentages) {
    Setze(1, 10, {1000, 500});
    Setze(1, 20, {100}, Wertindex::Ist, 2024, 0);
    Setze(2, 90, {30}, Wertindex::Ist, 2024, 2);
    Setze(3, 90, {10}, Wertindex::Ist, 2024, 2);
    Lege({200, TKostUmlage::NachBezugswerten, 0, 1, 10, {}, Nach(90)});
    Lege({201, TKostUmlage::NachProzent, 0, 1, 20, {{2, 0, 60}, {4, 0, 30}}});
    ASSERT_EQ(Fuehre(), 0);
    EXPECT_THAT(Verteilt(200), ElementsAre(-1000, 750, 250, 0, 0));
    EXPECT_THAT(Verteilt(201), ElementsAre(-90, 60, 0, 30, 0));
    EXPECT_THAT(Verteilt(200, 1), ElementsAre(0, 0, 0, 0, 0));

    ASSERT_EQ(protokoll.size(), 8);
    EXPECT_EQ(protokoll[0].wer.nummer, 200);
    EXPECT_EQ(protokoll[0].betrag.variabel, 1000);
    EXPECT_EQ(protokoll[1].anteil, 75);
    EXPECT_EQ(protokoll[3].betrag.Gesamt(), 1000);
}

// Each gives all it has to the other and to a third one.
TEST_F(Umlagen, PassOnMutuallyUntilNothingIsLeft) {
    Setze(1, 10, {1000});
    Setze(2, 10, {500});
    Lege({200, TKostUmlage::Simultan, 1, 1, 10, {{2, 0, 50}, {3, 0, 50}}});
    Lege({201, TKostUmlage::Simultan, 1, 2, 10, {{1, 0, 20}, {4, 0, 80}}});
    ASSERT_EQ(Fuehre(), 0);
    // x = 1000 + 0.2 y, y = 500 + 0.5 x
    const double x = 1100 / 0.9, y = 500 + x / 2;
    const std::vector<double> erste = Verteilt(200), zweite = Verteilt(201);
    EXPECT_NEAR(erste[2], x / 2, 0.02);
    EXPECT_NEAR(zweite[3], y * 0.8, 0.02);
    EXPECT_NEAR(erste[2] + zweite[3], 1500, 0.001);
    EXPECT_NEAR(1000 + erste[0] + zweite[0], 0, 0.001);
}

} // namespace
