// A company made at random: what it plans, sells, owes and is owed, with the same on a sheet of paper.
#pragma once

#include "liquidity/liquiditaetszeilen.h"
#include "planning/finanzplan.h"
#include "planning/infoplan.h"
#include "planning/investitionsplan.h"
#include "planning/projektplan.h"
#include "vorschau.h"

#include <random>

inline const std::vector<std::pair<PtDate, PtDate>> kalender[] = {
    {{{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 12, 31}}, {{2025, 1, 1}, {2025, 12, 31}}},
    {{{2022, 7, 1}, {2023, 6, 30}},
     {{2023, 7, 1}, {2024, 6, 30}},
     {{2024, 7, 1}, {2025, 6, 30}},
     {{2025, 7, 1}, {2026, 6, 30}}},
    {{{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 6, 30}}, {{2024, 7, 1}, {2025, 6, 30}}},
    {{{2023, 3, 1}, {2024, 2, 29}}, {{2024, 3, 1}, {2024, 4, 30}}, {{2024, 5, 1}, {2025, 4, 30}}},
    {{{2023, 10, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 12, 31}}, {{2025, 1, 1}, {2025, 8, 31}}},
};

inline TMonatJahr Nach(TMonatJahr monat, std::int32_t monate) {
    return monat += monate;
}
inline std::int32_t ImQuartal(TMonatJahr monat) { // 0 to 2
    return (monat.Datum().m_bMonat - 1) % 3;
}
inline std::size_t ImJahr(TMonatJahr monat) {
    return static_cast<std::size_t>(monat.Datum().m_bMonat - 1);
}

using Konto = std::map<TMonatJahr, double>;
inline double Im(const Konto& konto, TMonatJahr monat) {
    const auto wert = konto.find(monat);
    return wert == konto.end() ? 0 : wert->second;
}

class Zufallsfirma : public Vorschau, public testing::WithParamInterface<std::int32_t> {
protected:
    struct Reihe {
        std::uint32_t nummer;
        Zahlung zahlung = {};
        Anteile alternativ{}; // the payment terms of the alternative
        double alternativSofort = 100;
        std::pair<TMonatJahr, double> neuerSatz = {}; // VAT from a month on
    };
    struct Posten {
        Art art;
        std::uint32_t nummer;
        double vorzeichen;
        std::uint32_t bezug;
    };

    Zufallsfirma()
        : Vorschau(kalender[static_cast<std::size_t>(GetParam()) % std::size(kalender)])
        , zufall(static_cast<std::uint32_t>(GetParam())) {
        for (const Ref<TKostWJ>& wj : host.Kreis().AlleWJ())
            jahre.emplace_back(TMonatJahr(wj->GetBeginn()), TMonatJahr(wj->GetEnde()));
        prognose = Nach(jahre.front().first, Wuerfle(jahre.back().second - jahre.front().first - 1));
        EXPECT_EQ(host.Project().SetPrognoseDatum(2, TMonatJahr::LetzterTag(prognose.Datum())), 0);
        EXPECT_EQ(host.Project().CreateSimulation({}, 1), 0);
        if (Wuerfle(2) == 0) {
            stellen = {1};
            Stelle(9, {1});
        }
        Plane();
        PlaneEinzelnes();
        Richte();
        if (stellen.size() == 1) {
            TKostKreis& kreis = host.Kreis();
            EXPECT_EQ(kreis.LockObject(), 0);
            EXPECT_EQ(kreis.SetKStGesamt(9), 0);
            EXPECT_EQ(kreis.SaveDBObj(), 0);
            EXPECT_EQ(kreis.UnLockObject(), 0);
        }
    }

    std::int32_t Wuerfle(std::int32_t bis) {
        return std::uniform_int_distribution<std::int32_t>(0, bis)(zufall);
    }
    double Betrag() {
        return Wuerfle(3) ? Wuerfle(1'000'000) / 100.0 : Wuerfle(2) ? 0 : -Wuerfle(50'000) / 100.0;
    }
    Anteile Verteile(double& rest) {
        Anteile anteile{};
        for (std::int32_t i = Wuerfle(5); i > 0; --i) {
            const double anteil = Wuerfle(static_cast<std::int32_t>(rest));
            rest -= anteil;
            anteile[static_cast<std::size_t>(Wuerfle(11))] += anteil;
        }
        return anteile;
    }
    template<class F> void JeMonat(F tue) const {
        for (TMonatJahr monat = jahre.front().first; monat <= jahre.back().second; monat += 1) tue(monat);
    }
    bool HatJahr(TMonatJahr monat) const {
        return jahre.front().first <= monat && monat <= jahre.back().second;
    }

    void Schreibe(std::uint32_t zeile, double vorzeichen) {
        for (const std::uint32_t kst : {1u, 2u})
            for (const std::int32_t index : {Wertindex::Plan, Wertindex::Ist})
                for (std::size_t jahr = 0; jahr < jahre.size(); ++jahr) {
                    Monate monate;
                    for (TMonatJahr monat = jahre[jahr].first; monat <= jahre[jahr].second; monat += 1) {
                        const double betrag = Betrag();
                        monate.push_back(betrag * vorzeichen);
                        werte[{zeile, kst, index == Wertindex::Plan}][monat] = betrag * vorzeichen;
                    }
                    Jahr::Setze(kst, zeile, monate, index, static_cast<std::int32_t>(jahr) + 2023);
                }
    }
    void Plane() {
        for (std::uint32_t nummer = 5000; nummer < 5008; ++nummer) {
            Reihe reihe{.nummer = nummer};
            Zahlung& zahlung = reihe.zahlung;
            zahlung = {.satz = Wuerfle(2) * 7.0, .feste = Wuerfle(2) == 0, .erloes = Wuerfle(1) == 0};
            zahlung.umkehr = Wuerfle(1) == 0;
            zahlung.monate = Verteile(zahlung.sofort);
            const Ref<TKostArt> art = Kostenart(static_cast<std::int32_t>(nummer), zahlung);
            reihe.alternativ = zahlung.monate;
            reihe.alternativSofort = zahlung.sofort;
            if (Wuerfle(1)) {
                reihe.alternativSofort = 100;
                reihe.alternativ = Verteile(reihe.alternativSofort);
            }
            reihe.neuerSatz = {Nach(prognose, Wuerfle(8) - 2), Wuerfle(2) * 8.0};
            Aendere(art, [&](TKostArt& neu) {
                neu.SetLiquidKey(reihe.alternativSofort, reihe.alternativ.data(), zahlung.feste, 1);
                neu.SetSteuersaetze(
                    {{PtDate(0), zahlung.satz}, {reihe.neuerSatz.first.Datum(), reihe.neuerSatz.second}});
            });
            Schreibe(nummer, zahlung.erloes && zahlung.umkehr ? -1 : 1);
            zeilen.push_back(reihe);
        }
        Aendere(Zeile(7600, TKostZeile::Kostenart), [](TKostArt& art) { art.SetLiquid(false); });
        Schreibe(7600, 1);
        steuerart = std::array{0, 1, 3}[static_cast<std::size_t>(Wuerfle(2))];
        (void)host.Project().SetZeileSteuer(7600, steuerart);

        TKostInfoPlan plan(host.Kreis());
        for (std::int32_t i = 0; i < 20; ++i)
            EXPECT_GE(
                plan.SetPlanErfassWert(Wuerfle(1000), Planwert::Betrag,
                                       {5000 + static_cast<std::uint32_t>(Wuerfle(7)),
                                        1 + static_cast<std::uint32_t>(Wuerfle(1)),
                                        Wuerfle(static_cast<std::int32_t>(jahre.size()) - 1), Wuerfle(1), 1}),
                0);
    }

    // Assets, loans, projects and the lines of the user.
    void PlaneEinzelnes() {
        for (const std::int32_t nummer : {7000, 7300, 7301, 4500})
            Aendere(Zeile(nummer, TKostZeile::Kostenart), [](TKostArt& art) { art.SetLiquid(false); });
        for (std::int32_t i = 0; i < 4; ++i) {
            const TMonatJahr monat = Nach(prognose, Wuerfle(14) - 4);
            const double netto = 100.0 * Wuerfle(900), satz = Wuerfle(2) * 10.0;
            const bool zahlt = Wuerfle(3) != 0;
            Detailplan<TKostDetailInvestPlng, TKostDetailInvest>(
                Detailplanart::Investition, 7000, [&](auto&, TKostDetailInvest& anlage) {
                    anlage.SetAnlagegut({.anschaffung = monat, .betrag = netto, .nutzdauer = 60});
                    anlage.SetVorsteuer(satz);
                    anlage.SetAusgabe(zahlt);
                });
            if (!zahlt) continue;
            anlagen[monat] += netto * (1 + satz / 100);
            vorsteuer[monat] += netto * satz / 100;
        }
        for (std::int32_t i = 0; i < 5; ++i) {
            const bool gewaehrt = Wuerfle(2) == 0, zahlt = Wuerfle(2) != 0, raten = Wuerfle(1) != 0;
            const TMonatJahr monat = Nach(prognose, Wuerfle(14) - 4);
            const std::int32_t laufzeit = 2 + Wuerfle(20);
            const double rate = 100.0 * (1 + Wuerfle(99)), betrag = rate * laufzeit;
            Detailplan<TKostDetailFinanzPlng, TKostDetailFinanz>(
                gewaehrt ? Detailplanart::Darlehen : Detailplanart::Finanzierung, gewaehrt ? 7301 : 7300,
                [&](auto&, TKostDetailFinanz& darlehen) {
                    darlehen.SetDarlehen({.art = raten ? Darlehen::Tilgung : Darlehen::Faelligkeit,
                                          .betrag = betrag,
                                          .aufnahme = monat,
                                          .ende = Nach(monat, laufzeit - 1),
                                          .zinssaetze = {{{}, 6}}});
                    darlehen.SetLiquid(zahlt);
                });
            if (zahlt) aufnahmen[gewaehrt][monat] += betrag;
            for (std::int32_t spaet = 0; spaet < laufzeit; ++spaet) {
                const double bezahlt = raten ? rate : spaet + 1 == laufzeit ? betrag : 0;
                tilgungen[gewaehrt][Nach(monat, spaet)] += bezahlt;
                const double rest = raten ? betrag - rate * (spaet + 1) : betrag - bezahlt;
                restschuld[Nach(monat, spaet)] += gewaehrt ? -rest : rest;
            }
        }
        for (std::int32_t i = 0; i < 3; ++i) {
            const bool zahlt = i > 0;
            Detailplan<TKostDetailProjektPlng, TKostDetailProjekt>(
                Detailplanart::Kundenprojekt, 4500,
                [&](TKostDetailProjektPlng& plan, TKostDetailProjekt& projekt) {
                    plan.SetInLiquiditaet(zahlt);
                    for (std::int32_t anzahlung = 0; anzahlung < 3; ++anzahlung) {
                        const TMonatJahr monat = Nach(prognose, Wuerfle(10));
                        const double betrag = 10.0 * Wuerfle(2000);
                        projekt.AddZahlungsvorgang({"Anzahlung", monat, Zahlungsvorgang::Zahlung, betrag});
                        if (zahlt) anzahlungen[monat] += betrag;
                    }
                },
                zahlt ? 1 : 2);
        }

        Ref<TObject> bewegung;
        EXPECT_EQ(TKostLiqBilBewCont(host.Kreis()).CreateBilBew(bewegung.Out(), 7), 0);
        eigene.push_back({Art::Bilanzbewegung, 200'000'007, 1, 0});
        for (const auto& [art, posten] : {std::pair(Art::Finanzposten, TKostLiqSonst::Finanzposten),
                                          std::pair(Art::Sonstiges, TKostLiqSonst::Zahlung),
                                          std::pair(Art::Kreditposten, TKostLiqSonst::Kreditposten)})
            for (const bool umkehr : {false, true}) {
                Ref<TKostLiqSonst> zeile;
                const std::uint32_t bezug = Wuerfle(3) ? 0 : 5000;
                EXPECT_EQ(TKostLiqZeilen(host.Kreis(), posten).CreateLiqZeile(zeile.OutObject(), "Zeile"), 0);
                Aendere(zeile, [&](TKostLiqSonst& neue) {
                    neue.SetVorzUmkehr(umkehr);
                    neue.SetRefZeile(bezug != 0, bezug, 0);
                });
                eigene.push_back({art, zeile->GetNummerOrig(), umkehr ? -1.0 : 1.0, bezug});
            }
        TKostInfoPlan plan(host.Kreis());
        for (const Posten& posten : eigene)
            for (std::int32_t i = 0; i < 6 && !posten.bezug; ++i) {
                const TMonatJahr monat = Nach(prognose, Wuerfle(8) - 1);
                if (!HatJahr(monat)) continue;
                const auto jahr =
                    std::ranges::find_if(jahre, [&](const auto& j) { return monat <= j.second; });
                const double betrag = Wuerfle(5000);
                EXPECT_GE(
                    plan.SetPlanErfassWert(betrag, Planwert::Betrag,
                                           {posten.nummer, 0, static_cast<std::int32_t>(jahr - jahre.begin()),
                                            monat - jahr->first, 0}),
                    0);
                werte[{posten.nummer, 0, true}][monat] = betrag;
            }
    }

    // Settings and what the accounting has.
    void Richte() {
        dauerfrist = Wuerfle(1);
        quartal = Wuerfle(1);
        vorauszahlung = dauerfrist ? Wuerfle(5000) : 0;
        (void)host.Project().SetUStRechnung(dauerfrist, quartal, vorauszahlung,
                                            Liquiditaet::Vorauszahlungsmonat(host.Kreis()).Datum());
        zins = Wuerfle(12);
        darueber = zins + Wuerfle(6);
        zinsImQuartal = Wuerfle(1);
        EXPECT_GE(host.Kreis().SetKontokorrentZins(zins, darueber, zinsImQuartal), 0);
        Liquiditaetsreihe reihe(host.Kreis());
        double limit = Wuerfle(20'000) - 2000;
        JeMonat([&](TMonatJahr monat) {
            if (Wuerfle(5) == 0) limit = Wuerfle(20'000) - 2000;
            EXPECT_EQ(reihe.Set(Liquiditaetsreihe::Kreditlimit, monat, limits[monat] = limit), 0);
            for (const std::int32_t kennzahl : {3000, 3001, 3002, 3005, 3007})
                Fibu(kennzahl, bestaende[kennzahl][monat] = Wuerfle(60'000) - (kennzahl == 3000 ? 50'000 : 0),
                     monat);
        });
        EXPECT_EQ(reihe.Speichere(), 0);
        saison = Wuerfle(1);
        (void)host.Project().SetUseSaisonKurve(saison);
        for (const std::int32_t art : {0, 1, 2, 4}) {
            double rest = 100;
            Verteilung& verteilung = verteilungen[art];
            verteilung = {Verteile(rest), art < 2 ? art == 1 : Wuerfle(1) != 0, Wuerfle(1) != 0};
            if (Wuerfle(1)) verteilung.anteile[0] += rest; // else this is never paid
            (void)host.Project().StoreIstVerteilung(art, verteilung.anteile.data(), verteilung.forderung,
                                                    verteilung.ueberlagert, 0);
        }
        if (Wuerfle(1)) zinsziel = 5001 + static_cast<std::uint32_t>(Wuerfle(6));
        if (zinsziel) {
            EXPECT_EQ(host.Project().SetUebernahmeZins(1, 1, zinsziel), 0);
        }
    }

    struct Verteilung {
        Anteile anteile{};
        bool forderung = false;
        bool ueberlagert = false;
    };

    std::mt19937 zufall;
    std::vector<std::pair<TMonatJahr, TMonatJahr>> jahre;
    std::vector<std::uint32_t> stellen{1, 2};
    TMonatJahr prognose;
    std::vector<Reihe> zeilen;
    std::vector<Posten> eigene;
    std::map<std::tuple<std::uint32_t, std::uint32_t, bool>, Konto> werte; // by row, cost centre and is plan
    Konto anlagen, vorsteuer, anzahlungen, restschuld, limits;
    std::array<Konto, 2> aufnahmen, tilgungen; // taken up and granted
    std::map<std::int32_t, Konto> bestaende;
    std::map<std::int32_t, Verteilung> verteilungen;
    std::int32_t steuerart = 0;
    std::uint32_t zinsziel = 0;
    std::optional<double> eingegeben; // in place of the opening balance
    double zins = 0, darueber = 0, vorauszahlung = 0;
    bool dauerfrist = false, quartal = false, zinsImQuartal = false, saison = false;
};
