#include "analyses/saisonkurve.h"
#include "planning/infoplan.h"
#include "planning/planschluessel.h"
#include "values/jahr.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::int32_t umsatz = 4400, loehne = 6010;

// Sales of 100 in every month up to September 2024, when the budget for 2025 is made.
class Saison : public Jahr {
protected:
    Saison(const Wirtschaftsjahre& jahre = {GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1}),
                                            GanzesJahr({2025, 1, 1})})
        : Jahr(jahre) {
        Kostenarten({umsatz, loehne});
        for (const std::int32_t nummer : {10, 20}) Stelle(nummer);
        EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 9, 30}), 0);
    }
    void Verkaufe() {
        Setze(10, umsatz, Monate(12, 60), Wertindex::Ist, 2023);
        Setze(20, umsatz, Monate(12, 40), Wertindex::Ist, 2023);
        Setze(10, umsatz, Monate(9, 100), Wertindex::Ist, 2024);
    }

    static Monate Werte(const TKostSaisonkurve& kurve, std::int32_t reihe) {
        return Lies([&](double& wert, std::int32_t monat) { return kurve.GetdMonValue(wert, reihe, monat); });
    }
    static Monate Kurve(const TKostSaisonkurve& kurve) {
        return Lies([&](double& wert, std::int32_t monat) { return kurve.GetdMonSKProz(wert, monat); });
    }

private:
    template<class F> static Monate Lies(F lies) {
        Monate monate;
        double wert = 0;
        for (std::int32_t monat = 1; lies(wert, monat).Ok(); ++monat) monate.push_back(wert);
        return monate;
    }
};

} // namespace

TEST_F(Saison, EndsWithTheMonthsThatAreOver) {
    Verkaufe();
    TKostSaisonkurve kurve(*Wj(2025));
    EXPECT_EQ(kurve.ReadData(), Status::NotFound);
    EXPECT_NE(kurve.GetBasicValues(), 0) << "of no row";
    EXPECT_NE(kurve.SetulKoA(4711), 0);
    ASSERT_EQ(kurve.SetulKoA(umsatz), 0);
    ASSERT_EQ(kurve.GetBasicValues(), 0);
    EXPECT_EQ(Werte(kurve, 1), Monate(12, 100));
    EXPECT_EQ(Werte(kurve, 2), Monate(12, 0)) << "would begin in October 2022";
    Monate gleich(12, 8.33);
    gleich.back() = 8.37;
    EXPECT_EQ(Kurve(kurve), gleich);
}
