// Plans are entered, changed, cleared and copied at random while months are closed and opened, and all
// figures are compared with those on paper after each step.

#include "erfassung.h"

#include "project/change.h"

#include <map>
#include <numeric>
#include <random>

namespace {

using Jahresplan = std::array<double, 12>;

// The fixture holds on paper, in m_plaene, what each row and cost centre should show per
// alternative. The parameter sets three things at once: the seed, the start of the year (July if
// odd, January if even) and, by its remainder of 8, the unit to which parts are rounded.
class PlanZufall : public Planerfassung, public testing::WithParamInterface<int> {
protected:
    static constexpr std::int32_t Abhaengige = 1, Eigenstaendige = 2;
    // Row 11 is reported with reversed sign, row 30 is planned in percent of row 10, and row 40 is
    // entered in dollars. Row 20 holds amounts, which StelleUm converts to percentages and back.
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
        // The code takes three bits from bit 11 on. They are only added with OR, so this relies on
        // their being clear before.
        EXPECT_EQ(ChangeRecord(
                      kreis, [&] { kreis->m_ulFlags2 |= static_cast<std::uint32_t>(GetParam() % 8) << 11; }),
                  0);
    }

    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    // One draw in five is zero, as clearing a plan is a case of its own; the others run from
    // -500.00 to 1499.99.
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
            // Entering what is shown already gives the alternative no values of its own, so it
            // keeps following the plan. Going back to the plan's values restores this: with a plan
            // of 100, an alternative set to 120 and then to 100 shows 90 once the plan becomes 90.
            if (werte == Zeige(alternative)) return;
            if (alternative == Abhaengige && werte == Zeige(0))
                eigene.erase(alternative);
            else
                eigene[alternative] = werte;
        }
    };

    void SchliesseMonate() {
        m_geschlossen = static_cast<std::int32_t>(Bis(7));
        // Closing takes the last closed month. With 0 this is the month before the year, so the
        // whole year is open; with 3 and a start in July it is September.
        Schliesse(TMonatJahr::Verschoben(Wj()->GetBeginn().Monat(), m_geschlossen - 1));
    }
    // Closed months take nothing, and a year not less than they have.
    bool IsAbgelehnt(const Planzelle& zelle, Status entered) const {
        const bool isZu = zelle.IsMonat() && zelle.periode < m_geschlossen;
        // A year that is too small may be refused only while months are closed. Any other outcome
        // than the expected one fails here; after a refusal the caller must not note anything.
        const bool isZuKlein = !zelle.IsMonat() && m_geschlossen && entered == TKostInfoPlan::ZuKlein;
        EXPECT_EQ(entered, isZu ? Status(Status::Failed) : isZuKlein ? entered : Status());
        return !entered.Ok();
    }
    // Those that may have changed come from the mask; the others are what they were.
    void Notiere(const Planzelle& zelle) {
        Stand& stand = m_plaene[{zelle.zeile, zelle.kst}];
        // How a year is spread over its months is read back from the mask and not predicted.
        // Closed months keep the noted values, so a change to them shows up in Vergleiche.
        Jahresplan werte = stand.Zeige(zelle.alternative);
        const std::int32_t von = zelle.IsMonat() ? zelle.periode : m_geschlossen,
                           bis = zelle.IsMonat() ? von + 1 : 12;
        for (std::int32_t monat = von; monat < bis; ++monat)
            werte[static_cast<std::size_t>(monat)] = Lies(zelle.In(monat));
        stand.Setze(zelle.alternative, werte);
    }
    // None moves further than the year does, but for what rounding takes.
    void PruefeSpruenge(const Jahresplan& vorher, const Jahresplan& nachher) const {
        constexpr std::array einheiten{1.0, 10.0, 100.0, 1000.0};
        const auto code = static_cast<std::size_t>(GetParam() % 8);
        // Codes 4 to 7 mean cents. With code 1 the unit is 10: if the year goes from 1200 to 1300,
        // a month may move by 100 + 60 at most.
        const double einheit = code < einheiten.size() ? einheiten[code] : 0.01;
        const auto summe = [](const Jahresplan& werte) {
            return std::accumulate(werte.begin(), werte.end(), 0.0);
        };
        for (std::size_t monat = 0; monat < vorher.size(); ++monat)
            EXPECT_LE(std::abs(nachher[monat] - vorher[monat]),
                      std::abs(summe(nachher) - summe(vorher)) + 6 * einheit)
                << monat;
    }

    void Schritt() {
        Planzelle zelle = Zelle(Zeilen[Bis(Zeilen.size())], static_cast<std::int32_t>(Bis(13)), 1 + Bis(2));
        zelle.alternative = static_cast<std::int32_t>(Bis(3));
        // The reference stays valid while the map grows and shows the new state after Notiere. The
        // old months are needed as a copy for the comparison at the end.
        const Stand& stand = m_plaene[{zelle.zeile, zelle.kst}];
        const Jahresplan vorher = stand.Zeige(zelle.alternative);
        const bool inProzent = zelle.zeile == 30;
        const double wert = inProzent ? Bis(50) : Betrag();
        const Status entered = Plane(zelle, wert);
        SCOPED_TRACE(testing::Message() << "row " << zelle.zeile << " of " << zelle.kst << " in "
                                        << zelle.periode << " of plan " << zelle.alternative << ": " << wert);
        if (IsAbgelehnt(zelle, entered)) return;
        // A percentage for the whole year need not read back as entered once months are closed,
        // since those keep their own.
        if (zelle.IsMonat() || !inProzent || !m_geschlossen) {
            EXPECT_NEAR(Lies(zelle), wert, 1e-6);
        }
        Notiere(zelle);
        if (!zelle.IsMonat() && !inProzent) PruefeSpruenge(vorher, stand.Zeige(zelle.alternative));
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
        // Until SaveCurrentPlan has divided it, the entry for the area stays in the cache. Both
        // ways out switch the mode off again, or later steps would not be stored.
        ASSERT_EQ(plan.SetCacheOnly(true), 0);
        if (IsAbgelehnt(zelle, Plane(zelle, wert))) {
            ASSERT_EQ(plan.SetCacheOnly(false), 0);
            return;
        }
        Jahresplan gesamt;
        for (std::int32_t monat = 0; monat < 12; ++monat)
            gesamt[static_cast<std::size_t>(monat)] = Lies(zelle.In(monat));
        const double jahr = Lies(zelle.In(Planzelle::Jahr));
        TKostInfoPlan::Stellenliste stellen;
        const auto summen = plan.GetBerSumPosNegAndFillKStVal(stellen, zelle, static_cast<Planbezug>(Bis(5)));
        // Where the chosen reference adds up to zero there is nothing to divide by, so the list is
        // filled again with equal shares.
        if (IsNull(summen.positive + summen.negative))
            (void)plan.GetBerSumPosNegAndFillKStVal(stellen, zelle, Planbezug::Gleich);
        bool ersatzweise = false;
        ASSERT_EQ(
            plan.SaveCurrentPlan(zelle, stellen, monate, static_cast<std::int32_t>(Bis(5)), ersatzweise), 0);
        ASSERT_EQ(plan.SetCacheOnly(false), 0);

        // The year of the area must survive the division in any case, its single months only where
        // they are spread as in the area.
        EXPECT_NEAR(Lies(zelle.In(Planzelle::Jahr)), jahr, 0.001);
        for (std::int32_t monat = 0; monat < 12 && monate == Monatsanteil::WieBereich; ++monat)
            EXPECT_NEAR(Lies(zelle.In(monat)), gesamt[static_cast<std::size_t>(monat)], 0.001) << monat;
        // The loop overwrites the cost centre of the cell, so it comes after the checks on the
        // area.
        for (zelle.kst = 1; zelle.kst <= 2; ++zelle.kst) Notiere(zelle);
    }

    // The plan becomes what an alternative shows.
    void UebernimmAlternative() {
        const auto von = static_cast<std::int32_t>(1 + Bis(2));
        ASSERT_EQ(host.Project().Simulation2Original(von, 1, false), 0);
        for (auto& [platz, stand] : m_plaene) {
            Jahresplan werte = stand.Zeige(von);
            const Jahresplan bisher = stand.Zeige(0);
            // Closed months of the plan stay: with three closed, months 0 to 2 keep the old plan
            // and the rest comes from the alternative.
            std::copy_n(bisher.begin(), m_geschlossen, werte.begin());
            stand.Setze(0, werte);
        }
    }

    // Row 20 becomes a percentage of row 10, and an amount again. Months without base lose theirs, unless
    // they are closed: then nothing changes.
    void StelleUm() {
        const auto stelleUm = [&](Planumstellung art) {
            return host.Kreis().KonvertiereProzentplandaten(20, 10, art);
        };
        const Status umgestellt = stelleUm(Planumstellung::InProzent);
        if (m_geschlossen && umgestellt == Status::Failed) return;
        ASSERT_EQ(umgestellt, 0);
        ASSERT_EQ(stelleUm(Planumstellung::InBetraege), 0);
        for (const std::uint32_t kst : {1, 2}) {
            // The old state is taken out and rebuilt, starting with the plan, because Setze
            // compares the dependent alternative with the plan that is already there.
            const Stand vorher = std::exchange(m_plaene[{20, kst}], {});
            for (const std::int32_t alternative : {0, 1, 2}) {
                Jahresplan werte = vorher.Zeige(alternative);
                const Jahresplan basis = m_plaene[{10, kst}].Zeige(alternative);
                for (std::size_t monat = 0; monat < werte.size(); ++monat)
                    if (basis[monat] == 0) werte[monat] = 0;
                Stand& stand = m_plaene[{20, kst}];
                // Zeros of its own must stay its own. If the plan became zero as well, Setze would
                // see no difference and let the alternative follow the plan again.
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
                    // Amounts are rounded per cost centre and month before they are added, so the
                    // area is the sum of rounded figures. Row 40 shows 100 for 125 dollars.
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
            // A row without a result counts as zero. Otherwise the first two series are added, as
            // the paper knows only whole amounts.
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
    std::int32_t m_geschlossen = 0; // months
    std::map<std::pair<std::uint32_t, std::uint32_t>, Stand> m_plaene;
};

} // namespace

TEST_P(PlanZufall, AllFiguresAreThoseThatWereEntered) {
    for (int i = 0; i < 250 && !HasFailure(); ++i) {
        // Of 22 draws, one each converts, closes and takes over, three plan the area, and 16 enter
        // a single cell.
        const std::uint32_t was = Bis(22);
        ASSERT_NO_FATAL_FAILURE(was == 0   ? StelleUm()
                                : was == 1 ? SchliesseMonate()
                                : was == 2 ? UebernimmAlternative()
                                : was < 6  ? PlaneBereich()
                                           : Schritt())
            << i;
        ASSERT_NO_FATAL_FAILURE(Vergleiche()) << i;
    }
}

// The first four run with tens, hundreds, thousands and cents, in years that start in July,
// January, July and January. 36 repeats the setup of 4 with another sequence.
INSTANTIATE_TEST_SUITE_P(Versuche, PlanZufall, testing::Values(1, 2, 3, 4, 36));
