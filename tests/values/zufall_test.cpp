// Results must not depend on what was asked before, nor on what the engine keeps: thousands of them are
// compared with those of an engine that has just begun and keeps nothing.

#include "auflage.h"
#include "jahr.h"
#include "values/wertelauf.h"

#include <numeric>
#include <random>

namespace {

// Builds a random but repeatable world: rows 1 to 8 hold amounts, rows 9 to 16 formulas, and four
// areas lie over cost centres 1 to 5. Its helpers change amounts, draw questions and collect
// answers, which the tests then compare with those got in another way.
class Zufall : public Jahr {
protected:
    static constexpr std::uint32_t Arten = 8, Kennzahlen = 8, Stellen = 5;
    // Areas: two that name their members, and those of what is settled in the report's period, or is not.
    static constexpr std::uint32_t Offene = 12, Abgerechnete = 13;

    // A number from 0 to grenze - 1; grenze must not be 0. The remainder is the same with every
    // standard library, which the distributions of <random> do not promise.
    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    template<class C> const auto& Eines(const C& viele) { return viele[Bis(std::size(viele))]; }
    // An operand of a key figure, now and then a constant or one that leads back to it.
    std::string Operand(std::uint32_t kennzahl) {
        if (Bis(10) == 0) return "K1.5";
        const std::string stelle = Bis(6) ? "" : "@" + std::to_string(Bis(2) ? Offene : 1 + Bis(Stellen));
        // Usually an earlier row, which by itself makes no circle. In one draw of twenty it is any
        // of the 16 rows, this one and later ones included.
        return "Z" + std::to_string(1 + Bis(Bis(20) ? kennzahl - 1 : Arten + Kennzahlen)) + stelle;
    }

    void Aufbau() {
        Alternativplan abhaengig;
        ASSERT_EQ(host.Project().CreateSimulation(abhaengig, 1), 0);
        ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 4, 30}), 0);
        for (std::uint32_t i = 1; i <= Arten; ++i) {
            const auto art =
                Zeile(static_cast<std::int32_t>(i), i % 4 ? TKostZeile::Kostenart : TKostZeile::Statistik);
            Aendere(art, [&](TKostArt& neu) {
                neu.SetKumType(static_cast<std::int32_t>(i / 4));
                // The base of row 6 may be any row, even itself or a key figure that rests on it.
                // A failure that follows is an answer like others and has to be equal too.
                if (i == 6) (void)neu.SetPlanInfo(TKostArt::Prozentual, 1 + Bis(Arten + Kennzahlen), -1, 0);
            });
        }
        static constexpr const char* operationen[] = {"Addition", "Subtraktion", "Multiplikation",
                                                      "Division", "Summe",       "Prozent"};
        // Rows 9, 12 and 15 are computed from the totals of an area; the others add up the results
        // of its members.
        for (std::uint32_t i = Arten + 1; i <= Arten + Kennzahlen; ++i)
            Kennzahl(static_cast<std::int32_t>(i),
                     std::string(operationen[Bis(6)]) + "(" + Operand(i) + "," + Operand(i) + ")",
                     i % 3 ? "" : "<neurechnen>true</neurechnen>");
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            // Cost centres 1, 3 and 5 are settled on 15 January, March and May 2024, while 2 and 4
            // stay open. What the last two areas take in therefore changes with the period of a
            // question.
            Aendere(Stelle(static_cast<std::int32_t>(kst)), [&](TKostStelle& stelle) {
                if (kst % 2) stelle.SetAbgerechnet(true, {2024, static_cast<int>(kst), 15});
            });
        }
        Stelle(10, {1, 2, 3});
        // Cost centre 3 is reached twice, through area 10 and by its own number.
        Stelle(11, {10, 3, 4});
        for (const std::uint32_t bereich : {Offene, Abgerechnete}) {
            Aendere(Stelle(static_cast<std::int32_t>(bereich)), [&](TKostStelle& stelle) {
                stelle.SetBereich(true);
                stelle.SetTraegerFkt(bereich == Offene ? 6 : 7);
            });
        }
        UnitOfWork unit(host.Base());
        for (int i = 0; i < 150; ++i) Aendern();
        ASSERT_EQ(unit.Commit(), 0);
    }

    void Aendern() {
        const std::uint32_t kst = 1 + Bis(Stellen), zeile = 1 + Bis(Arten);
        const std::int32_t jahr = Bis(3) ? 2024 : 2023;
        if (Bis(40) == 0) {
            (void)Werte(jahr).DeleteQZWerteKSt(kst);
            return;
        }
        Monate monate;
        // Twelve months and the carry-forward, about a quarter of them zero, so that gaps and
        // divisions by zero occur.
        for (int i = 0; i < 13; ++i) monate.push_back(Bis(4) ? Bis(1000) / 10.0 : 0);
        Setze(kst, zeile, monate, static_cast<std::int32_t>(Bis(3)), jahr, static_cast<std::int32_t>(Bis(3)));
    }

    // --- questions, as reports with previous months and of different periods ask them

    struct Einzelne {
        std::uint32_t zeile, kst;
        Wertfrage frage;

        // GoogleTest finds this through argument-dependent lookup and names the question with it
        // when a comparison fails.
        friend void PrintTo(const Einzelne& einzelne, std::ostream* out) {
            const Wertfrage& frage = einzelne.frage;
            *out << "row " << einzelne.zeile << " of " << einzelne.kst << ", kind " << frage.wertart
                 << ", view " << int(frage.sicht) << ", with " << frage.vormonate << " months before, from "
                 << int(frage.von.m_bMonat) << " to " << int(frage.bis.m_bMonat) << ", times "
                 << frage.faktor;
        }
    };
    Einzelne NeueFrage() {
        using W = Wertart;
        static constexpr std::int32_t wertarten[] = {W::Ist,
                                                     W::Plan,
                                                     W::Soll,
                                                     W::Ist,
                                                     W::Plan,
                                                     W::NegativePrognose,
                                                     W::LinearerTrend,
                                                     W::Fortschreibung,
                                                     W::Standardprognose + 1,
                                                     W::ProzentTrend,
                                                     W::JahressummeIst,
                                                     W::RollierendNegativ,
                                                     0x1000 | W::LinearerTrend,
                                                     0x3000 | W::NegativePrognose};
        static constexpr std::array sichten{PeriodeWert::Monat, PeriodeWert::Monat, PeriodeWert::Gesamt,
                                            PeriodeWert::Mittel};
        static constexpr std::array stellen{1u, 2u, 3u, 4u, 5u, 10u, 11u, Offene, Abgerechnete, Gesamt};
        Wertfrage frage{1, Eines(sichten), Eines(wertarten)};
        frage.vormonate = Eines(std::array{0, 0, 2, 5});
        // Starts in January or March and ends in March or June, so the period is never reversed
        // and is March alone at its shortest.
        frage.von = {2024, Eines(std::array{1, 1, 3}), 0};
        frage.bis = {2024, Eines(std::array{3, 6}), 0};
        if (Bis(10) == 0) frage.faktor = 2;
        return {1 + Bis(Arten + Kennzahlen), Eines(stellen), frage};
    }
    std::vector<Einzelne> Fragen(std::size_t anzahl) {
        std::vector<Einzelne> fragen;
        while (fragen.size() < anzahl) fragen.push_back(NeueFrage());
        return fragen;
    }

    // The code and the amounts of all kinds in one list. They are compared exactly, so a kept
    // answer may not differ from a computed one even in the last bit.
    struct Antwort {
        std::int32_t code = 0;
        std::vector<double> werte;
        bool operator==(const Antwort&) const = default;
        friend void PrintTo(const Antwort& antwort, std::ostream* out) {
            *out << antwort.code << ": " << testing::PrintToString(antwort.werte);
        }
    };
    static Antwort Beantworte(TKostWerteContent& werte, const Einzelne& einzelne) {
        Ref<TKostErgebnis> ergebnis;
        Antwort antwort{werte.GetErgebnisWerte(ergebnis.Out(), einzelne.zeile, einzelne.kst, einzelne.frage),
                        {}};
        if (ergebnis && ergebnis->HasWerte()) {
            for (const auto& reihe : *ergebnis->Werte())
                antwort.werte.insert(antwort.werte.end(), reihe.begin(), reihe.end());
        }
        EXPECT_TRUE(antwort.code != -2 || !antwort.werte.empty()) << "nothing can always be added up";
        return antwort;
    }
    std::vector<Antwort> Beantworte(const std::vector<Einzelne>& fragen) {
        std::vector<Antwort> antworten;
        for (const Einzelne& einzelne : fragen) antworten.push_back(Beantworte(Werte(), einzelne));
        return antworten;
    }
    void Vergleiche(const std::vector<Einzelne>& fragen, const std::vector<Antwort>& erwartet) {
        // The second pass repeats the questions when answers from the first may have been kept.
        for (int mal = 0; mal < 2; ++mal) {
            const std::vector<Antwort> antworten = Beantworte(fragen);
            for (std::size_t i = 0; i < fragen.size(); ++i)
                ASSERT_EQ(antworten[i], erwartet[i]) << testing::PrintToString(fragen[i]);
        }
    }

    // --- amounts that lie over the stored ones

    void Auflegen(Auflage& auflage) {
        for (int i = 0; i < 5; ++i)
            auflage.Setze(1 + Bis(Stellen), 1 + Bis(Arten), Bis(12), (1 + Bis(1000)) / 10.0, Bis(2),
                          Bis(2) ? Wertindex::Ist : Wertindex::Plan);
    }
    // As an allocation does at its end.
    void Schreibe(const Auflage& auflage) {
        // Reads the rows that the overlay has set, with its amounts in them, and stores the result
        // as plain values.
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            for (const std::uint32_t zeile : auflage.EigeneZeilen(kst)) {
                for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan}) {
                    const auto werte = auflage.Read(kst, zeile, index);
                    if (!werte) continue;
                    const auto& reihe = (*werte)[TKostElementWerte::ZeileVariabel];
                    Setze(kst, zeile, {reihe.begin(), reihe.end()}, index);
                }
            }
        }
    }

private:
    // The seed is fixed, so a failure can be repeated. Each test has a fixture of its own and
    // draws the same series from the start, whatever ran before it.
    std::mt19937 m_zufall{20240315};
};

} // namespace

TEST_F(Zufall, DecidesNothing) {
    Aufbau();
    std::size_t mitWerten = 0;
    for (int runde = 0; runde < 16; ++runde) {
        // Every fourth round makes a change that is taken back and asks questions while it is in
        // force. Answers that rest on it must not outlast the unit of work.
        if (runde % 4 == 3) {
            UnitOfWork unit(host.Base());
            Aendern();
            (void)Beantworte(Fragen(400));
        } else {
            for (int i = 0; i < 3; ++i) Aendern();
        }
        const std::vector<Einzelne> fragen = Fragen(400);
        std::vector<Antwort> erwartet;
        host.settings.Set("todebug.ini", "Controlling", "cacheErg", "0");
        TKostWerteContent neue(*Wj());
        for (const Einzelne& einzelne : fragen) {
            // The engine of the year before is not made anew as neue is, so what it keeps is
            // dropped before each question.
            Werte(2023).ClearCacheMap();
            erwartet.push_back(Beantworte(neue, einzelne));
            mitWerten += !erwartet.back().werte.empty();
        }
        Vergleiche(fragen, erwartet);
    }
    // Out of 16 * 400 = 6400 answers. Without this the test would also pass if nearly all of them
    // were empty.
    EXPECT_GT(mitWerten, 3000u);
}

TEST_F(Zufall, ShowsWhatIsWrittenLater) {
    Aufbau();
    for (int runde = 0; runde < 8; ++runde) {
        const std::vector<Einzelne> fragen = Fragen(400);
        (void)Beantworte(fragen);
        std::vector<Antwort> erwartet;
        {
            Auflage auflage(Werte());
            // Five more amounts each time, with questions in between: answers from a half-finished
            // overlay must not survive. Those of the last pass are the expected ones.
            for (int i = 0; i < 3; ++i) {
                Auflegen(auflage);
                erwartet = Beantworte(fragen);
            }
            // Has to happen while the overlay exists, since the amounts are read from it. The
            // comparison waits for its end, because an added amount would otherwise lie on a
            // stored one that already contains it.
            Schreibe(auflage);
        }
        Vergleiche(fragen, erwartet);
    }
}

// --- plans

namespace {

using Block = TKostElementWerte::Block;
using Reihe = TKostElementWerte::Reihe;
constexpr std::size_t Monatsende = TKostElementWerte::Monate; // and the place of the carry-forward

struct Ort {
    std::int32_t jahr;
    std::uint32_t kst, zeile;
    auto operator<=>(const Ort&) const = default;
};

// Plan alternatives as somebody keeps them on paper: the figures of each, and whether its amounts and its
// quantities are those of the plan, so that they are changed with it.
class Papier {
public:
    struct Zeile {
        Block werte{};
        // One flag for each kind: the first two are amounts, the third quantities. A row newly
        // made holds zeros and counts as like the plan.
        std::array<bool, TKostElementWerte::Zeilen> wiePlan{true, true, true};
    };
    struct Plan {
        bool abhaengig = true;
        std::map<Ort, Zeile> zeilen;
    };
    // Plan 0 is the original. It is there from the start and no step deletes it.
    std::map<std::int32_t, Plan> plaene{{0, {}}};

    static bool HasGleicheMonate(const Reihe& a, const Reihe& b) {
        return std::equal(a.begin(), a.begin() + Monatsende, b.begin());
    }
    static std::array<double, 3> Vortrag(const Block& werte) {
        return {werte[0][Monatsende], werte[1][Monatsende], werte[2][Monatsende]};
    }

    // Writes a row and works out what follows the plan from now on. Kinds 0 and 1 are judged
    // together, kind 2 alone. A group whose months change gets its flags from a comparison with
    // the plan; an unchanged one keeps them unless this is a copy. Say both plans hold 100: once
    // the alternative is set to 120, it stays there when the plan goes to 130, and entering 130
    // makes it follow again.
    void Schreibe(std::int32_t id, const Ort& ort, const Block& werte, bool kopie = false) {
        Plan& plan = plaene[id];
        Zeile& zeile = plan.zeilen[ort];
        const Block bisher = std::exchange(zeile.werte, werte);
        const Block& original = plaene[0].zeilen[ort].werte;
        for (const std::vector<std::size_t>& gruppe : {std::vector<std::size_t>{0, 1}, {2}}) {
            const auto istGleich = [&](const Block& andere) {
                return std::ranges::all_of(
                    gruppe, [&](std::size_t art) { return HasGleicheMonate(werte[art], andere[art]); });
            };
            if (!kopie && istGleich(bisher)) continue;
            for (const std::size_t art : gruppe) zeile.wiePlan[art] = istGleich(original);
        }
        // Changes pass from the original to dependent alternatives, never back or from one
        // alternative to another.
        if (id != 0) return;
        for (auto& [andere, folger] : plaene) {
            if (andere == 0 || !folger.abhaengig) continue;
            Zeile& seine = folger.zeilen[ort];
            // The carry-forward has no flag. It follows if all three kinds still equal what the
            // plan had until now, which must be settled before the loop overwrites them.
            const bool mitVortrag = Vortrag(seine.werte) == Vortrag(bisher);
            for (std::size_t art = 0; art < werte.size(); ++art) {
                if (seine.wiePlan[art]) std::copy_n(werte[art].begin(), Monatsende, seine.werte[art].begin());
                if (mitVortrag) seine.werte[art][Monatsende] = werte[art][Monatsende];
            }
        }
    }
    void Kopiere(std::int32_t von, std::int32_t nach, std::int32_t jahr) {
        // A copy, because von and nach may be the same plan and Schreibe changes rows meanwhile. A
        // year of -1 takes all years.
        const auto quelle = plaene[von].zeilen;
        for (const auto& [ort, zeile] : quelle)
            if (jahr == -1 || ort.jahr == jahr) Schreibe(nach, ort, zeile.werte, true);
    }
};

// Cost centre 1 carries its values forward, cost centre 2 doesn't.
class Planzufall : public Jahr, public testing::WithParamInterface<std::uint32_t> {
protected:
    Planzufall()
        : m_zufall(GetParam()) {
        Kostenarten({10, 20});
        Aendere(Stelle(1), [](TKostStelle& stelle) { stelle.SetVortrag(true); });
        Stelle(2);
        for (const std::int32_t jahr : {2023, 2024}) {
            for (const std::uint32_t kst : {1u, 2u}) {
                Setze(kst, 10, {0}, Wertindex::Plan, jahr); // makes its record
                for (const std::uint32_t zeile : {10u, 20u}) m_papier.plaene[0].zeilen[{jahr, kst, zeile}];
            }
        }
    }

    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    template<class C> auto& Eines(C& viele) { return *std::next(viele.begin(), Bis(viele.size())); }
    // Often what stands at another place, too.
    double Betrag() { return Bis(3) ? Bis(3) * 100 : 1 + Bis(9999); }

    // --- steps

    void Gib() {
        const std::int32_t id = Eines(m_papier.plaene).first, index = Wertindex::OfAlternative(id);
        const Ort ort = Eines(m_papier.plaene[0].zeilen).first;
        Block werte = m_papier.plaene[id].zeilen[ort].werte;
        // In one draw of five, 13 values are written and reach the carry-forward; otherwise it is
        // 1 to 12 months.
        const std::uint32_t art = Bis(3), anzahl = Bis(5) ? 1 + Bis(12) : 13, wie = Bis(3);
        Wertelauf lauf(*Wj(ort.jahr));
        TKostWerteKSt& kst = *lauf.Werte(ort.kst);
        if (wie == 0) {
            const std::uint32_t monat = Bis(12);
            const double betrag = Betrag();
            werte[art][monat] += betrag;
            ASSERT_EQ(kst.SetVal(ort.zeile, Wertindex::Art(index, static_cast<std::int32_t>(art)),
                                 static_cast<std::uint16_t>(monat), betrag, true, DestBuchung),
                      0);
        } else if (wie == 1) {
            for (std::size_t i = 0; i < anzahl; ++i) werte[art][i] = Betrag();
            ASSERT_EQ(kst.SetValRange(ort.zeile, static_cast<std::uint16_t>(art), index, werte[art].data(),
                                      static_cast<std::int32_t>(anzahl), DestBuchung),
                      0);
        } else {
            for (Reihe& reihe : werte) std::fill_n(reihe.begin(), anzahl, Betrag());
            ASSERT_EQ(kst.Aendere(ort.zeile, index, DestBuchung, [&](Block& neue) { neue = werte; }), 0);
        }
        // lauf ends here without a commit and the paper stays as it is, so the entry must leave no
        // trace in the engine.
        if (Bis(8) == 0) return; // given up
        ASSERT_EQ(lauf.Commit(), 0);
        m_papier.Schreibe(id, ort, werte);
    }

    void NeueAlternative() {
        const std::int32_t id = static_cast<std::int32_t>(1 + Bis(4));
        if (m_papier.plaene.contains(id)) return;
        Planvorlage vorlage;
        if (Bis(3)) vorlage.von = Eines(m_papier.plaene).first;
        Alternativplan plan;
        plan.abhaengig = Bis(2);
        ASSERT_EQ(host.Project().CreateSimulation(plan, id, vorlage), 0);
        Papier::Plan& neu = m_papier.plaene[id];
        neu.abhaengig = plan.abhaengig;
        // A dependent alternative begins with the plan's figures, an independent one with zeros. A
        // template is then copied over either, which compares the groups with the plan anew.
        for (const auto& [ort, zeile] : m_papier.plaene[0].zeilen)
            neu.zeilen[ort].werte = plan.abhaengig ? zeile.werte : Block{};
        if (vorlage.von != Planvorlage::Keine) m_papier.Kopiere(vorlage.von, id, -1);
    }

    void Uebernimm() {
        const std::int32_t von = Eines(m_papier.plaene).first, nach = Eines(m_papier.plaene).first;
        // -1 means both years; 0 and 1 count from 2023, which the paper has to translate.
        const std::int32_t jahr = static_cast<std::int32_t>(Bis(3)) - 1;
        if (von == nach) return;
        ASSERT_EQ(host.Project().Simulation2Original(von, jahr, false, nach), 0);
        m_papier.Kopiere(von, nach, jahr == -1 ? -1 : 2023 + jahr);
    }

    void AendereAlternative() {
        const std::int32_t id = Eines(m_papier.plaene).first;
        if (id == 0) return;
        if (Bis(3) == 0) {
            ASSERT_EQ(host.Project().DeleteSimulation(id), 0);
            m_papier.plaene.erase(id);
            return;
        }
        Alternativplan plan;
        ASSERT_EQ(host.Project().GetSimulationProp(plan, id), id);
        plan.abhaengig = !plan.abhaengig;
        ASSERT_EQ(host.Project().SetSimulationProp(plan, id), 0);
        m_papier.plaene[id].abhaengig = plan.abhaengig;
        // Copying a plan onto itself changes no figure but compares each group with the original
        // again. Where they are equal, a dependent alternative follows from now on.
        m_papier.Kopiere(id, id, -1);
    }

    void Kuerze() {
        const std::int32_t jahr = static_cast<std::int32_t>(2023 + Bis(2));
        const std::uint32_t ab = Bis(13);
        ASSERT_EQ(Wj(jahr)->ResetPlanwerte(static_cast<std::int32_t>(ab)), 0);
        for (const auto& [id, plan] : m_papier.plaene) {
            // A copy, since Schreibe changes the rows being walked through. Plan 0 comes first in
            // the map and has passed its zeros on before the alternatives have their turn.
            for (const auto& [ort, zeile] : std::map(plan.zeilen)) {
                Block werte = zeile.werte;
                for (Reihe& reihe : werte) std::fill(reihe.begin() + ab, reihe.begin() + Monatsende, 0.0);
                if (ort.jahr == jahr) m_papier.Schreibe(id, ort, werte);
            }
        }
    }

    // A year opens with what the year before closed with.
    void BringeVor() {
        ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
        for (const auto& [id, plan] : m_papier.plaene) {
            // Cost centre 1 alone, as 2 carries nothing forward. The sum includes the old
            // carry-forward: 100 brought in and 10 in each month open the next year with 220.
            for (const std::uint32_t zeile : {10u, 20u}) {
                const Block vorjahr = m_papier.plaene[id].zeilen[{2023, 1, zeile}].werte;
                Block werte = m_papier.plaene[id].zeilen[{2024, 1, zeile}].werte;
                for (std::size_t art = 0; art < werte.size(); ++art)
                    werte[art][Monatsende] = std::accumulate(vorjahr[art].begin(), vorjahr[art].end(), 0.0);
                m_papier.Schreibe(id, {2024, 1, zeile}, werte);
            }
        }
    }

    void Schritt() {
        // Ten draws in sixteen are entries, two bring values forward, and the other four steps
        // have one each.
        const std::uint32_t was = Bis(16);
        if (was == 0) return NeueAlternative();
        if (was == 1) return Uebernimm();
        if (was == 2) return AendereAlternative();
        if (was == 3) return Kuerze();
        if (was < 6) return BringeVor();
        Gib();
    }
    // Several steps in a unit of work that may be given up.
    void Einheit() {
        // Needed if the unit is given up: the engine then loses the steps when unit ends without a
        // commit, and the paper has to go back with it.
        const Papier vorher = m_papier;
        UnitOfWork unit(host.Base());
        // Up to four steps. A failed assertion leaves just the step it stands in, hence the look
        // at HasFailure.
        for (std::uint32_t i = Bis(5); i-- > 0 && !HasFailure();) Schritt();
        if (Bis(2)) {
            ASSERT_EQ(unit.Commit(), 0);
        } else {
            m_papier = vorher;
        }
    }

    void Vergleiche() {
        for (const auto& [id, plan] : m_papier.plaene) {
            for (const auto& [ort, zeile] : plan.zeilen) {
                Ref<TKostErgebnis> ergebnis;
                (void)Werte(ort.jahr).GetErgebnisWerte(ergebnis.Out(), ort.zeile, ort.kst,
                                                       {.alternative = id, .wertart = Wertart::Plan});
                // A place without a result counts as zeros, as on the paper, so a missing record
                // and an empty one are equal here.
                const Block gezeigt = ergebnis && ergebnis->HasWerte() ? *ergebnis->Werte() : Block{};
                ASSERT_EQ(gezeigt, zeile.werte)
                    << "alternative " << id << ", " << ort.jahr << " " << ort.kst << "/" << ort.zeile;
            }
        }
    }

    Papier m_papier;

private:
    std::mt19937 m_zufall;
};

// Five runs with the seeds 1 to 5; the end of the range is not part of it.
INSTANTIATE_TEST_SUITE_P(Laeufe, Planzufall, testing::Range(1u, 6u));

} // namespace

TEST_P(Planzufall, ShowsInEveryAlternativeWhatWasPlanned) {
    for (int schritt = 0; schritt < 400 && !HasFailure(); ++schritt) {
        SCOPED_TRACE(schritt);
        Bis(10) ? Schritt() : Einheit();
        // After steps 149 and 299 the engine begins anew and must show the same figures from what
        // was stored.
        if (schritt % 150 == 149) {
            host.Restart();
            BringeVor(); // as the project does when it is opened
        }
        Vergleiche();
    }
}
