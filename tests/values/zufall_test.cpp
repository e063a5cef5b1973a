// Results must not depend on what was asked before, nor on what the engine keeps: thousands of them are
// compared with those of an engine that has just begun and keeps nothing.

#include "jahr.h"

#include <random>

namespace {

class Zufall : public Jahr {
protected:
    static constexpr std::uint32_t Arten = 8, Kennzahlen = 8, Stellen = 5;

    std::uint32_t Bis(std::uint32_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    std::string Zeilennummer() { return "Z" + std::to_string(1 + Bis(Arten + Kennzahlen)); }

    void Aufbau() {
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
                     std::string(operationen[Bis(6)]) + "(" + Zeilennummer() + "," + Zeilennummer() + ")",
                     i % 3 ? "" : "<neurechnen>true</neurechnen>");
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) Stelle(static_cast<std::int32_t>(kst));
        Stelle(10, {1, 2, 3});
        Stelle(11, {10, 3, 4});
        for (int i = 0; i < 20; ++i) Aendern();
    }

    void Aendern() {
        const std::uint32_t kst = 1 + Bis(Stellen), zeile = 1 + Bis(Arten);
        if (Bis(10) == 0) {
            (void)Werte().DeleteQZWerteKSt(kst);
            return;
        }
        Monate monate;
        for (int i = 0; i < 13; ++i) monate.push_back(Bis(4) ? Bis(1000) / 10.0 : 0);
        Setze(kst, zeile, monate, static_cast<std::int32_t>(Bis(3)), 2024, static_cast<std::int32_t>(Bis(3)));
    }

    struct Einzelne {
        std::uint32_t zeile, kst;
        std::int32_t wertart;
        PeriodeWert sicht;
        std::int32_t code;
        std::vector<double> werte;

        bool operator==(const Einzelne&) const = default;
        friend void PrintTo(const Einzelne& antwort, std::ostream* out) {
            *out << "row " << antwort.zeile << " of " << antwort.kst << ", kind " << antwort.wertart
                 << ", view " << int(antwort.sicht) << ", " << antwort.code << ": "
                 << testing::PrintToString(antwort.werte);
        }
    };
    // The answers to all questions.
    std::vector<Einzelne> Alles(TKostWerteContent& werte) {
        std::vector<Einzelne> alles;
        for (std::uint32_t zeile = 1; zeile <= Arten + Kennzahlen; ++zeile) {
            for (const std::uint32_t kst : {1u, 2u, 3u, 4u, 5u, 10u, 11u, Gesamt}) {
                for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan, Wertart::Soll}) {
                    for (const PeriodeWert sicht : {PeriodeWert::Monat, PeriodeWert::Gesamt}) {
                        Ref<TKostErgebnis> ergebnis;
                        const Status code =
                            werte.GetErgebnisWerte(ergebnis.Out(), zeile, kst, {1, sicht, wertart});
                        Einzelne antwort{zeile, kst, wertart, sicht, code, {}};
                        if (ergebnis && ergebnis->HasWerte()) {
                            for (const auto& reihe : *ergebnis->Werte())
                                antwort.werte.insert(antwort.werte.end(), reihe.begin(), reihe.end());
                        }
                        alles.push_back(std::move(antwort));
                    }
                }
            }
        }
        return alles;
    }

private:
    std::mt19937 m_zufall{20240315};
};

} // namespace

TEST_F(Zufall, DecidesNothing) {
    Alternativplan abhaengig;
    ASSERT_EQ(host.Project().CreateSimulation(abhaengig, 1), 0);
    Aufbau();
    std::size_t antworten = 0;
    for (int runde = 0; runde < 12; ++runde) {
        if (runde % 4 == 3) {
            UnitOfWork unit(host.Base());
            Aendern();
            (void)Alles(Werte());
        } else {
            for (int i = 0; i < 3; ++i) Aendern();
        }
        host.settings.Set("todebug.ini", "Controlling", "cacheErg", "0");
        TKostWerteContent neue(*Wj());
        const std::vector<Einzelne> erwartet = Alles(neue);
        for (int mal = 0; mal < 2; ++mal) {
            const std::vector<Einzelne> alle = Alles(Werte());
            for (std::size_t i = 0; i < alle.size(); ++i) ASSERT_EQ(alle[i], erwartet[i]) << runde;
        }
        antworten += erwartet.size();
    }
    EXPECT_GT(antworten, 9000u);
}
