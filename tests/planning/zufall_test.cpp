// Plans are entered, changed and cleared at random, and all figures are compared with those on paper after
// each step.

#include "erfassung.h"

#include "project/change.h"

#include <map>
#include <random>

namespace {

using Jahresplan = std::array<double, 12>;

class PlanZufall : public Planerfassung, public testing::WithParamInterface<int> {
protected:
    static constexpr std::int32_t Abhaengige = 1, Eigenstaendige = 2;
    static constexpr std::array<std::uint32_t, 5> Zeilen{10, 11, 20, 30, 40};

    PlanZufall()
        : Planerfassung(GetParam() % 2 ? 7 : 1)
        , m_zufall(static_cast<unsigned>(GetParam())) {
        Alternativplan alternative;
        EXPECT_EQ(host.Project().CreateSimulation(alternative, Abhaengige), 0);
        alternative.abhaengig = false;
        EXPECT_EQ(host.Project().CreateSimulation(alternative, Eigenstaendige), 0);
        host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}};
        host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2023, 1, 1}, 1.25}};
        Art(40, [](TKostArt& art) {
            art.SetPlaneingabeWaehrung(true);
            art.SetWaehrungISO("USD");
        });
        for (const std::int32_t zeile : {10, 40}) // whose fixed part takes no cent from the rest
            Art(zeile, [](TKostArt& art) {
                art.SetFixPercent(true);
                art.SetFix(35);
            });
        Werte().ClearCacheMap();
        // Parts in tens, hundreds, thousands or cents.
        KostKreis* const kreis = host.Kreis().GetRecord();
        EXPECT_EQ(ChangeRecord(
                      kreis, [&] { kreis->m_ulFlags2 |= static_cast<std::uint32_t>(GetParam() % 8) << 11; }),
                  0);
    }

    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    double Betrag() { return Bis(5) ? Gerundet(static_cast<double>(Bis(200'000)) / 100 - 500) : 0; }

    // What the months of a row show. The alternative follows the plan until it gets values of its own.
    struct Stand {
        std::map<std::int32_t, Jahresplan> eigene;

        Jahresplan Zeige(std::int32_t alternative) const {
            const auto eigener = eigene.find(alternative);
            if (eigener != eigene.end()) return eigener->second;
            return alternative == Abhaengige ? Zeige(0) : Jahresplan{};
        }
        void Setze(std::int32_t alternative, const Jahresplan& werte) {
            if (werte == Zeige(alternative)) return;
            if (alternative == Abhaengige && werte == Zeige(0))
                eigene.erase(alternative);
            else
                eigene[alternative] = werte;
        }
    };

    void Schritt() {
        Planzelle zelle = Zelle(Zeilen[Bis(Zeilen.size())], static_cast<std::int32_t>(Bis(13)), 1 + Bis(2));
        zelle.alternative = static_cast<std::int32_t>(Bis(3));
        Stand& stand = m_plaene[{zelle.zeile, zelle.kst}];
        Jahresplan werte = stand.Zeige(zelle.alternative);
        const double wert = zelle.zeile == 30 ? Bis(50) : Betrag();
        const Status entered = Plane(zelle, wert);
        SCOPED_TRACE(testing::Message() << "row " << zelle.zeile << " of " << zelle.kst << " in "
                                        << zelle.periode << " of plan " << zelle.alternative << ": " << wert);
        ASSERT_EQ(entered, 0);
        EXPECT_DOUBLE_EQ(Lies(zelle), wert);
        if (zelle.IsMonat())
            werte[static_cast<std::size_t>(zelle.periode)] = wert;
        else
            for (std::int32_t monat = 0; monat < 12; ++monat)
                werte[static_cast<std::size_t>(monat)] = Lies(zelle.In(monat));
        stand.Setze(zelle.alternative, werte);
    }

    // The plan of both cost centres together, which they share by whatever there is to go by.
    void PlaneBereich() {
        Planzelle zelle = Zelle(Zeilen[Bis(3)], static_cast<std::int32_t>(Bis(13)), 9);
        zelle.alternative = static_cast<std::int32_t>(Bis(3));
        const double wert = Betrag();
        const auto monate = static_cast<Monatsanteil>(Bis(7));
        SCOPED_TRACE(testing::Message()
                     << "row " << zelle.zeile << " of the area in " << zelle.periode << " of plan "
                     << zelle.alternative << ": " << wert << " by " << static_cast<int>(monate));
        ASSERT_EQ(plan.SetCacheOnly(true), 0);
        ASSERT_EQ(Plane(zelle, wert), 0);
        Jahresplan gesamt;
        for (std::int32_t monat = 0; monat < 12; ++monat)
            gesamt[static_cast<std::size_t>(monat)] = Lies(zelle.In(monat));
        const double jahr = Lies(zelle.In(Planzelle::Jahr));
        TKostInfoPlan::Stellenliste stellen;
        const auto summen = plan.GetBerSumPosNegAndFillKStVal(stellen, zelle, static_cast<Planbezug>(Bis(5)));
        if (IsNull(summen.positive + summen.negative))
            (void)plan.GetBerSumPosNegAndFillKStVal(stellen, zelle, Planbezug::Gleich);
        bool ersatzweise = false;
        ASSERT_EQ(
            plan.SaveCurrentPlan(zelle, stellen, monate, static_cast<std::int32_t>(Bis(5)), ersatzweise), 0);
        ASSERT_EQ(plan.SetCacheOnly(false), 0);

        EXPECT_NEAR(Lies(zelle.In(Planzelle::Jahr)), jahr, 0.001);
        for (std::int32_t monat = 0; monat < 12 && monate == Monatsanteil::WieBereich; ++monat)
            EXPECT_NEAR(Lies(zelle.In(monat)), gesamt[static_cast<std::size_t>(monat)], 0.001) << monat;
        for (zelle.kst = 1; zelle.kst <= 2; ++zelle.kst) {
            Jahresplan werte;
            for (std::int32_t monat = 0; monat < 12; ++monat)
                werte[static_cast<std::size_t>(monat)] = Lies(zelle.In(monat));
            m_plaene[{zelle.zeile, zelle.kst}].Setze(zelle.alternative, werte);
        }
    }

    // Row 20 becomes a percentage of row 10, and an amount again. Months without base lose theirs.
    void StelleUm() {
        for (const Planumstellung art : {Planumstellung::InProzent, Planumstellung::InBetraege})
            ASSERT_EQ(host.Kreis().KonvertiereProzentplandaten(20, 10, art), 0);
        for (const std::uint32_t kst : {1, 2}) {
            const Stand vorher = std::exchange(m_plaene[{20, kst}], {});
            for (const std::int32_t alternative : {0, 1, 2}) {
                Jahresplan werte = vorher.Zeige(alternative);
                const Jahresplan basis = m_plaene[{10, kst}].Zeige(alternative);
                for (std::size_t monat = 0; monat < werte.size(); ++monat)
                    if (basis[monat] == 0) werte[monat] = 0;
                Stand& stand = m_plaene[{20, kst}];
                const auto eigene = vorher.eigene.find(alternative);
                if (eigene != vorher.eigene.end() && eigene->second == Jahresplan{})
                    stand.eigene.insert(*eigene); // entered zeros stay
                else
                    stand.Setze(alternative, werte);
            }
        }
    }

    // In Euro, as reports have it.
    double Betrag(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative, std::size_t monat) {
        const double wert = m_plaene[{zeile, kst}].Zeige(alternative)[monat];
        if (zeile == 11) return -wert;
        if (zeile == 30) return Gerundet(wert / 100 * Betrag(10, kst, alternative, monat));
        return zeile == 40 ? Gerundet(wert / 1.25) : wert;
    }
    void Vergleiche() {
        for (const std::uint32_t zeile : Zeilen)
            for (const std::int32_t alternative : {0, 1, 2}) {
                Monate gesamt(12);
                for (const std::uint32_t kst : {1, 2}) {
                    Monate monate(12);
                    for (std::size_t monat = 0; monat < 12; ++monat)
                        gesamt[monat] += monate[monat] = Betrag(zeile, kst, alternative, monat);
                    Pruefe(zeile, kst, alternative, monate);
                }
                Pruefe(zeile, 9, alternative, gesamt);
            }
    }
    void Pruefe(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative, const Monate& erwartet) {
        Ref<TKostErgebnis> monate, quartale;
        (void)Werte().GetErgebnisWerte(monate.Out(), zeile, kst,
                                       {alternative, PeriodeWert::Monat, Wertart::Plan});
        (void)Werte().GetErgebnisWerte(quartale.Out(), zeile, kst,
                                       {alternative, PeriodeWert::Quartal, Wertart::Plan});
        const auto betrag = [](const Ref<TKostErgebnis>& ergebnis, std::size_t periode) {
            if (!ergebnis || !ergebnis->HasWerte()) return 0.0;
            return (*ergebnis->Werte())[0][periode] + (*ergebnis->Werte())[1][periode];
        };
        double quartal = 0;
        for (std::size_t monat = 0; monat < 12; ++monat) {
            ASSERT_NEAR(betrag(monate, monat), erwartet[monat], 0.001)
                << "row " << zeile << " of " << kst << " in " << monat << " of plan " << alternative;
            quartal += erwartet[monat];
            if (monat % 3 != 2) continue;
            ASSERT_NEAR(betrag(quartale, monat / 3), quartal, 0.001);
            quartal = 0;
        }
    }

    std::mt19937 m_zufall;
    std::map<std::pair<std::uint32_t, std::uint32_t>, Stand> m_plaene;
};

} // namespace

TEST_P(PlanZufall, AllFiguresAreThoseThatWereEntered) {
    for (int i = 0; i < 250 && !HasFailure(); ++i) {
        const std::uint32_t was = Bis(20);
        ASSERT_NO_FATAL_FAILURE(was == 0 ? StelleUm() : was < 4 ? PlaneBereich() : Schritt()) << i;
        ASSERT_NO_FATAL_FAILURE(Vergleiche()) << i;
    }
}

INSTANTIATE_TEST_SUITE_P(Versuche, PlanZufall, testing::Values(1, 2, 3, 4, 36));
