// Companies with fiscal years of their own post and plan at random, and their group consolidates them. After
// each run it shows the sum of what they show, month by month and since the beginning.
#include "gruppe.h"
#include "utilbox/strmfmt.h"

#include <random>

namespace {

using Cent = std::int64_t;

// The licences are planned in dollars.
constexpr std::uint32_t Erloes = 400, Kosten = 410, Provision = 420, Lizenzen = 430, Koepfe = 900;
// Arbeite draws its row from here and the comparisons walk the same list, so a row added here is
// both filled and checked. RichteStamm has to create it first.
constexpr std::array Zeilen{Erloes, Kosten, Provision, Lizenzen, Koepfe};
// Projects carry their values forward. The holding is the group's own.
constexpr std::uint32_t Abteilung = 100, Filiale = 200, Projekt = 700, Holding = 990;
// Holding is left out, so neither the random work nor the comparisons touch the group's own
// figures; the test looks at those separately.
constexpr std::array Stellen{Abteilung, Filiale, Projekt};
constexpr std::int32_t Alternative = 2;

// The parameter seeds the generator, so a failing case can be repeated under its number. The
// constructor sets up the group and three members with calendars and row settings drawn at random,
// Arbeite fills the members, and Vergleiche holds what Zeigt reads from the group against what
// Summe adds up from the members.
class Gruppenzufall : public Gruppe, public testing::WithParamInterface<unsigned> {
protected:
    // A unit, and where its branch goes.
    struct Tochter {
        Firma firma;
        std::uint32_t filiale = Filiale;
        // Once this is false, Summe passes over the unit.
        bool istMitglied = true;
    };

    // All years end with the same month. Each company begins when it likes.
    Gruppenzufall()
        : m_zufall(GetParam()) {
        // The dollar rate dates from January 2020. The earliest year that can be drawn begins in
        // February 2021, so the rate precedes whatever is planned.
        host.kurse.tabelle = {{{Key(7), "USD", "USD"}}, {{Key(7), KursArt::Plan, {2020, 1, 1}, 0.5}}};
        const PtDate schluss = TMonatJahr::Verschoben({2023, 1, 0}, Bis(12));
        // Zero to eleven months earlier, so the group's first year has one to twelve months, and a
        // full one follows.
        const PtDate beginn = TMonatJahr::Verschoben(schluss, -Bis(12));
        Richte(gruppe, beginn, schluss);
        gruppe.Stelle(Holding);
        Ergaenze(gruppe);
        // KOST 2 of the group has its calendar.
        RichteStamm(m_toechter[2].firma);
        for (const std::size_t i : {0, 1}) {
            const Firma& firma = m_toechter[i].firma;
            // The beginning lies between 23 months before the common end and 10 months after it.
            // That gives a company one to three years, none longer than twelve months, and it may
            // begin before the group or after it.
            Richte(firma, TMonatJahr::Verschoben(schluss, 10 - Bis(34)), schluss);
            if (Bis(2)) Ergaenze(firma);
        }
        Nimm(m_toechter[0].firma);
        // The two ranges send this member's 100 and 200 to 100, and its 700 to 700. The branch
        // given in m_toechter must name the same target, or Summe expects the amounts in the wrong
        // place.
        Nimm(m_toechter[1].firma, 1, 499, Abteilung, KStZuordnung::Fest);
        Nimm(m_toechter[1].firma, 500, 999, Projekt, KStZuordnung::Fest);
        Nimm(m_toechter[2].firma);
    }

    // Yields 0 to ende - 1; ende must be positive, as it is the divisor. Each call uses up one
    // number, so adding or removing a call changes what a seed does from there on.
    std::int32_t Bis(std::int32_t ende) {
        return static_cast<std::int32_t>(m_zufall() % static_cast<unsigned>(ende));
    }
    // Returns a copy. The container must not be empty, since Bis would then divide by zero.
    template<class T> auto Eines(const T& alle) {
        return alle[static_cast<std::size_t>(Bis(static_cast<std::int32_t>(std::size(alle))))];
    }
    // Whole cents from -10000.00 to 10000.00: a draw of 1234567 becomes 2345.67.
    double Betrag() { return (Bis(2'000'001) - 1'000'000) / 100.0; }

    // Full years up to that which ends twelve months later; the first one may be short.
    void Richte(const Firma& firma, PtDate beginn, const PtDate& schluss) {
        // With an end in June 2023 and a beginning in April 2023, the first two rounds are
        // skipped, the third opens April to June with 3 months, and the fourth July 2023 to June
        // 2024 with 12.
        for (std::int32_t jahr = -2; jahr < 2; ++jahr) {
            const std::int32_t monate =
                TMonatJahr(TMonatJahr::Verschoben(schluss, 12 * jahr)) - TMonatJahr(beginn) + 1;
            if (monate < 1) continue;
            firma.Jahr({beginn.m_sJahr, beginn.m_bMonat, 1}, monate);
            beginn = TMonatJahr::Verschoben(beginn, monate);
        }
        RichteStamm(firma);
    }
    void RichteStamm(const Firma& firma) {
        // The sign is drawn for each unit, so a member and the group may disagree on it; Zeigt
        // undoes the reversal before anything is added. Units of the group's own client, the group
        // and its KOST 2, never get the percentage.
        const bool umgekehrt = Bis(2), inProzent = Bis(2) && firma.Nummer() != gruppe.Nummer();
        firma.Zeile(Erloes, TKostZeile::Kostenart, [&](TKostArt& art) { art.SetVorzUmkehr(umgekehrt); });
        firma.Zeile(Kosten, TKostZeile::Kostenart, [&](TKostArt& art) { art.SetFix(10 * Bis(11)); });
        firma.Zeile(Provision, TKostZeile::Kostenart, [&](TKostArt& art) {
            if (inProzent) {
                EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, Erloes, &firma.Kreis()), 0);
            }
        });
        firma.Zeile(Lizenzen, TKostZeile::Kostenart, [](TKostArt& art) {
            art.SetPlaneingabeWaehrung(true);
            art.SetWaehrungISO("USD");
        });
        firma.Zeile(Koepfe, TKostZeile::Statistik);
        for (const std::uint32_t kst : Stellen)
            firma.Stelle(kst, [&](TKostStelle& stelle) { stelle.SetVortrag(kst == Projekt); });
    }
    // ASSERT_EQ needs a function that returns void, so it could not stand in the constructor
    // itself. It leaves only this function; the constructor goes on.
    static void Ergaenze(const Firma& firma) {
        Alternativplan plan;
        plan.name = "Vorsichtig";
        ASSERT_EQ(firma.Projekt().CreateSimulation(plan, Alternative), 0);
    }

    // --- at work

    void Arbeite(const Firma& firma, std::uint32_t kst) {
        const std::vector<Ref<TKostWJ>>& jahre = firma.Kreis().AlleWJ();
        // The year may end before the group's first one begins. On a project its amounts must
        // still reach the group, through what is carried forward.
        const Ref<TKostWJ> wj = Eines(jahre);
        const std::int32_t monat = Bis(wj->GetAnzahlPerioden());
        const PtDate datum = TMonatJahr::Verschoben(wj->GetBeginn(), monat);
        const std::uint32_t zeile = Eines(Zeilen);
        // Head counts are never posted; they are set as values below.
        if (zeile != Koepfe && Bis(2)) return firma.Buche(datum, kst, zeile, Betrag(), 1 + Bis(4));
        // One value for each month of the year up to the drawn one: a monat of 4 makes five
        // values, about a third of them zero.
        Monate werte(static_cast<std::size_t>(monat) + 1);
        for (double& wert : werte) wert = Bis(3) ? Betrag() : 0;
        const bool isMenge = zeile == Koepfe || !Bis(4);
        // Actual values are set directly for head counts alone; on the other rows they come from
        // Buche. The alternative is chosen only where the company has it.
        const std::int32_t index = zeile == Koepfe && Bis(2) ? Wertindex::Ist
                                   : Bis(2) && firma.Projekt().HasAlternative(Alternative)
                                       ? Wertindex::OfAlternative(Alternative)
                                       : Wertindex::Plan;
        // The last argument follows the order of Werte: 0 and 1 are amounts, 2 is the quantity.
        firma.Setze(datum, kst, zeile, werte, index, isMenge ? 2 : static_cast<std::uint16_t>(Bis(2)));
    }

    // A few months, or a plan: whatever was brought before, the whole is right.
    void KonsolidiereEinzelnes(const PtDate& beginn, std::int32_t monate) {
        // The range is never empty and never passes the last month: of 20 months, a first of 15
        // leaves Bis(5), so the last is one of 15 to 19.
        const std::int32_t erster = Bis(monate);
        EXPECT_EQ(Konsolidiere({.von = TMonatJahr::Verschoben(beginn, erster),
                                .bis = TMonatJahr::Verschoben(beginn, erster + Bis(monate - erster)),
                                .ist = Bis(2) != 0,
                                .plan = true,
                                .alternativen = {Bis(2) * Alternative}}),
                  0);
    }

    // --- what is shown: fixed and variable amounts and quantities

    using Werte = std::array<Cent, 3>;
    // Reads one cell of a member or of the group in whole cents, with any sign reversal undone.
    // This makes units with different row settings addable, and integers can be compared exactly.
    static Werte Zeigt(const Firma& firma, const PtDate& monat, std::uint32_t kst, std::uint32_t zeile,
                       const Wertfrage& frage) {
        Ref<TKostWJ> wj;
        Ref<TKostZeile> reihe;
        Ref<TKostErgebnis> ergebnis;
        Werte werte{};
        // A month in which the company has no year counts as zero, as does a cell without values
        // below.
        if (!firma.Kreis().GetKostWJAt(monat, wj.Out()).Ok()) return werte;
        EXPECT_EQ(firma.Kreis().GetZeile(reihe.Out(), static_cast<std::int32_t>(zeile)), 0);
        (void)wj->GetWerteContent()->GetErgebnisWerte(ergebnis.Out(), zeile, kst, frage);
        if (!ergebnis || !ergebnis->HasWerte()) return werte;
        const auto periode = static_cast<std::size_t>(wj->MonateBis(monat) - 1);
        for (std::size_t art = 0; art < werte.size(); ++art) {
            // Quantities keep their sign: on a reversed row 12.34 becomes -1234 as an amount, but
            // 1234 as a quantity.
            const bool umgekehrt = reihe->GetVorzUmkehr() && art != TKostElementWerte::ZeileMenge;
            werte[art] = std::llround((*ergebnis->Werte())[art][periode] * (umgekehrt ? -100 : 100));
        }
        return werte;
    }

    // The expected figures: the same question put to each present member, for those of its cost
    // centres that end up in kst.
    Werte Summe(const PtDate& monat, std::uint32_t kst, std::uint32_t zeile, const Wertfrage& frage) const {
        Werte summe{};
        for (const Tochter& tochter : m_toechter) {
            if (!tochter.istMitglied) continue;
            Wertfrage ihre = frage;
            Alternativplan plan;
            // A member without the alternative takes part with its ordinary plan, number 0.
            if (tochter.firma.Projekt().GetSimulationProp(plan, frage.alternative) < 0) ihre.alternative = 0;
            for (const std::uint32_t von : Stellen) {
                // For the member whose branch goes to Abteilung, 100 collects both its 100 and its
                // 200, while 200 gets nothing from it.
                if ((von == Filiale ? tochter.filiale : von) != kst) continue;
                const Werte werte = Zeigt(tochter.firma, monat, von, zeile, ihre);
                std::ranges::transform(summe, werte, summe.begin(), std::plus());
            }
        }
        return summe;
    }

    // All that the group shows.
    std::vector<Werte> Alles() const {
        // The order of the loops is fixed, so two results can be compared with == as long as the
        // group's years stay the same.
        std::vector<Werte> alles;
        for (const Ref<TKostWJ>& wj : gruppe.Kreis().AlleWJ())
            for (std::int32_t i = 0; i < wj->GetAnzahlPerioden(); ++i)
                for (const std::uint32_t kst : Stellen)
                    for (const std::uint32_t zeile : Zeilen)
                        for (const Wertfrage& art : fragen)
                            alles.push_back(Zeigt(gruppe, TMonatJahr::Verschoben(wj->GetBeginn(), i), kst,
                                                  zeile, art.In(PeriodeWert::Gesamt)));
        return alles;
    }

    void Vergleiche(bool gesamtkosten) {
        for (const Ref<TKostWJ>& wj : gruppe.Kreis().AlleWJ()) {
            for (std::int32_t i = 0; i < wj->GetAnzahlPerioden(); ++i) {
                const PtDate monat = TMonatJahr::Verschoben(wj->GetBeginn(), i);
                for (const std::uint32_t kst : Stellen)
                    for (const std::uint32_t zeile : Zeilen) Vergleiche(monat, kst, zeile, gesamtkosten);
            }
        }
    }
    // A failed ASSERT_EQ ends this cell only; the walk above continues with the next one.
    void Vergleiche(const PtDate& monat, std::uint32_t kst, std::uint32_t zeile, bool gesamtkosten) {
        for (const Wertfrage& art : fragen) {
            for (const PeriodeWert sicht : {PeriodeWert::Monat, PeriodeWert::Gesamt}) {
                // The others carry nothing forward, so their totals depend on where each company's
                // year begins and need not add up.
                if (sicht == PeriodeWert::Gesamt && kst != Projekt) continue;
                Werte zeigt = Zeigt(gruppe, monat, kst, zeile, art.In(sicht)),
                      summe = Summe(monat, kst, zeile, art.In(sicht));
                // With total costs the split is not compared: {30, 12, 5} becomes {42, 0, 5} on
                // both sides.
                for (Werte* const werte : {&zeigt, &summe})
                    if (gesamtkosten) (*werte)[0] += std::exchange((*werte)[1], 0);
                ASSERT_EQ(zeigt, summe)
                    << "row " << zeile << " of " << kst << " in " << StrmFmt(monat, 5).Text().Utf8()
                    << ", kind " << art.wertart << ", alternative " << art.alternative << ", view "
                    << static_cast<int>(sicht);
            }
        }
    }

    const std::array<Wertfrage, 3> fragen{
        {{}, {.wertart = Wertart::Plan}, {.alternative = Alternative, .wertart = Wertart::Plan}}};
    std::array<Tochter, 3> m_toechter{{{a}, {b, Abteilung}, {Firma{host, 10010, 1}}}};

private:
    // The class that TEST_P derives cannot reach this and draws through Bis and Eines.
    std::mt19937 m_zufall;
};

// The end of the range is excluded, so the seeds are 1 to 8.
INSTANTIATE_TEST_SUITE_P(Laeufe, Gruppenzufall, testing::Range(1u, 9u));

} // namespace

TEST_P(Gruppenzufall, IsTheSumOfItsMembers) {
    const PtDate von = gruppe.Kreis().AlleWJ().front()->GetBeginn(),
                 bis = gruppe.Kreis().AlleWJ().back()->GetEnde();
    // The group's own posting and plan value. They have to survive each consolidation unchanged.
    gruppe.Buche(bis, Holding, Kosten, 77);
    gruppe.Setze(bis, Holding, Kosten, {88});
    // The work piles up: each run adds 25 steps to what earlier runs have already consolidated, so
    // changed figures must replace the old ones.
    for (int lauf = 0; lauf < 4 && !HasFailure(); ++lauf) {
        SCOPED_TRACE(lauf);
        for (int schritt = 0; schritt < 25; ++schritt) Arbeite(Eines(m_toechter).firma, Eines(Stellen));
        KonsolidiereEinzelnes(von, TMonatJahr(bis) - TMonatJahr(von) + 1);
        // Drawn anew for each run, so the group may have to change between split and total costs.
        const bool gesamtkosten = Bis(2);
        // The second time nothing has changed, and the result must not be doubled.
        for (int mal = 0; mal < 2; ++mal) {
            ASSERT_EQ(Konsolidiere({.von = von,
                                    .bis = bis,
                                    .plan = true,
                                    .alternativen = {0, Alternative},
                                    .gesamtkosten = gesamtkosten}),
                      0)
                << testing::PrintToString(host.log.Texts());
            Vergleiche(gesamtkosten);
        }
        EXPECT_EQ(Konsolidiere({.von = von, .bis = bis, .gesamtkosten = gesamtkosten, .pruefen = true}), 0);
        EXPECT_EQ(gruppe.Plan(bis, Holding, Kosten), (Monate{88}));
        EXPECT_EQ(gruppe.Betraege(bis, Holding, Kosten).back(), 77);
    }

    // Who leaves takes along what he brought, and nobody has to look for it.
    Tochter& ehemalige = m_toechter[static_cast<std::size_t>(Bis(3))];
    ehemalige.istMitglied = false;
    Entferne(ehemalige.firma);
    for (const bool plan : {false, true}) {
        const auto vorher = Alles();
        const Status done =
            Konsolidiere({.von = von, .bis = bis, .plan = plan, .alternativen = {0, Alternative}});
        // The run has to report the departure exactly when it changes a figure: an Ok status with
        // altered figures fails, and so does a complaint with unaltered ones.
        EXPECT_EQ(done.Ok(), Alles() == vorher) << testing::PrintToString(host.log.Texts());
    }
    // By now both actual and planned figures were run without the former member, so each kind must
    // match the sum of the remaining two.
    Vergleiche(false);
}
