// Results must not depend on what was asked before, nor on what the engine keeps: thousands of them are
// compared with those of an engine that has just begun and keeps nothing.

#include "auflage.h"
#include "jahr.h"

#include <random>

namespace {

class Zufall : public Jahr {
protected:
    static constexpr std::uint32_t Arten = 8, Kennzahlen = 8, Stellen = 5;
    // Areas: two that name their members, and those of what is settled in the report's period, or is not.
    static constexpr std::uint32_t Offene = 12, Abgerechnete = 13;

    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    template<class C> const auto& Eines(const C& viele) { return viele[Bis(std::size(viele))]; }
    // An operand of a key figure, now and then one that leads back to it.
    std::string Operand(std::uint32_t kennzahl) {
        const std::string stelle = Bis(6) ? "" : "@" + std::to_string(Bis(2) ? Offene : 1 + Bis(Stellen));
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
                if (i == 6) (void)neu.SetPlanInfo(TKostArt::Prozentual, 1 + Bis(Arten + Kennzahlen), -1, 0);
            });
        }
        static constexpr const char* operationen[] = {"Addition", "Subtraktion", "Multiplikation",
                                                      "Division", "Summe",       "Prozent"};
        for (std::uint32_t i = Arten + 1; i <= Arten + Kennzahlen; ++i)
            Kennzahl(static_cast<std::int32_t>(i),
                     std::string(operationen[Bis(6)]) + "(" + Operand(i) + "," + Operand(i) + ")",
                     i % 3 ? "" : "<neurechnen>true</neurechnen>");
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            Aendere(Stelle(static_cast<std::int32_t>(kst)), [&](TKostStelle& stelle) {
                if (kst % 2) stelle.SetAbgerechnet(true, {2024, static_cast<int>(kst), 15});
            });
        }
        Stelle(10, {1, 2, 3});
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
        for (int i = 0; i < 13; ++i) monate.push_back(Bis(4) ? Bis(1000) / 10.0 : 0);
        Setze(kst, zeile, monate, static_cast<std::int32_t>(Bis(3)), jahr, static_cast<std::int32_t>(Bis(3)));
    }

    // --- questions, as reports with previous months and of different periods ask them

    struct Einzelne {
        std::uint32_t zeile, kst;
        Wertfrage frage;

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
        return antwort;
    }
    std::vector<Antwort> Beantworte(const std::vector<Einzelne>& fragen) {
        std::vector<Antwort> antworten;
        for (const Einzelne& einzelne : fragen) antworten.push_back(Beantworte(Werte(), einzelne));
        return antworten;
    }
    void Vergleiche(const std::vector<Einzelne>& fragen, const std::vector<Antwort>& erwartet) {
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
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            for (const std::uint32_t zeile : auflage.EigeneZeilen(kst)) {
                for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan}) {
                    const auto werte = auflage.Lies(kst, zeile, index);
                    if (!werte) continue;
                    const auto& reihe = (*werte)[TKostElementWerte::ZeileVariabel];
                    Setze(kst, zeile, {reihe.begin(), reihe.end()}, index);
                }
            }
        }
    }

private:
    std::mt19937 m_zufall{20240315};
};

} // namespace

TEST_F(Zufall, DecidesNothing) {
    Aufbau();
    std::size_t mitWerten = 0;
    for (int runde = 0; runde < 16; ++runde) {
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
            Werte(2023).ClearCacheMap();
            erwartet.push_back(Beantworte(neue, einzelne));
            mitWerten += !erwartet.back().werte.empty();
        }
        Vergleiche(fragen, erwartet);
    }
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
            for (int i = 0; i < 3; ++i) {
                Auflegen(auflage);
                erwartet = Beantworte(fragen);
            }
            Schreibe(auflage);
        }
        Vergleiche(fragen, erwartet);
    }
}
