// The money of companies made at random is counted a second time on paper: there each amount is carried
// forward into the months in which it is paid, while the preview asks each month what it pays.
#include "zufallsfirma.h"

#include <cmath>

namespace {

class Geldrechnung : public Zufallsfirma {
protected:
    double Wert(std::uint32_t zeile, std::uint32_t kst, TMonatJahr monat, std::int32_t wertart,
                std::int32_t alternative) {
        if (wertart == Wertart::Ist || (wertart == Wertart::Plan && alternative == 0))
            return Im(werte[{zeile, kst, wertart == Wertart::Plan}], monat);
        // What rolls on lies in the year of the forecast date.
        const bool rollt = wertart & Wertart::NaechsteMonate;
        if (rollt && monat - prognose > 12) return Wert(zeile, kst, monat, Wertart::Plan, alternative);
        const auto jahr = std::ranges::find_if(
            jahre, [&](const auto& j) { return (rollt ? prognose : monat) <= j.second; });
        const Ergebnis ergebnis = Frage(zeile, kst, wertart, PeriodeWert::Monat, alternative, 0, 1,
                                        static_cast<std::int32_t>(jahr - jahre.begin()) + 2023);
        const auto platz = static_cast<std::size_t>(monat - (rollt ? Nach(prognose, 1) : jahr->first));
        return platz < ergebnis.monate.size() ? ergebnis.monate[platz] : 0;
    }
    double Summe(std::uint32_t zeile, TMonatJahr monat, std::int32_t wertart, std::int32_t alternative) {
        double summe = 0;
        for (const std::uint32_t kst : stellen)
            if (wertart == Wertart::Ist || kst != 1 || zeile != zinsziel)
                summe += Wert(zeile, kst, monat, wertart, alternative);
        return summe;
    }
    TMonatJahr Steuertermin(TMonatJahr monat) const {
        TMonatJahr ende = monat;
        while (quartal && ImQuartal(ende) != 2) ende += 1;
        return Nach(ende, dauerfrist ? 2 : 1);
    }

    struct Papier {
        TMonatJahr beginn;
        std::int32_t monate = 0;
        std::map<std::pair<Art, std::uint32_t>, Konto> linien;
        Konto& operator()(Art art, std::uint32_t nummer = 0) { return linien[{art, nummer}]; }
    };

    void Zahle(Papier& papier, const Reihe& reihe, const Liquiditaetsoptionen& optionen) {
        const Zahlung& zahlung = reihe.zahlung;
        const double sofort = optionen.alternative ? reihe.alternativSofort : zahlung.sofort;
        const Anteile& anteile = optionen.alternative ? reihe.alternativ : zahlung.monate;
        const double vorzeichen = zahlung.erloes && zahlung.umkehr ? -1 : 1;
        const auto satz = [&](TMonatJahr monat) {
            return (monat < reihe.neuerSatz.first ? zahlung.satz : reihe.neuerSatz.second) / 100;
        };
        Konto& linie = papier(zahlung.erloes ? Art::Einnahme : Art::Ausgabe, reihe.nummer);
        Konto& steuer = papier(Art::Umsatzsteuer);
        const auto versteuere = [&](TMonatJahr monat, double netto) {
            steuer[Steuertermin(monat)] += (zahlung.erloes ? -1 : 1) * netto * satz(monat);
        };
        for (const auto& [von, bis] : jahre) {
            double jahresplan = 0, imJahr = 0, alle = 0;
            for (TMonatJahr monat = von; monat <= bis; monat += 1) {
                jahresplan += vorzeichen * Summe(reihe.nummer, monat, Wertart::Plan, optionen.alternative);
                imJahr += anteile[ImJahr(monat)];
            }
            for (const double anteil : anteile) alle += anteil;
            for (TMonatJahr monat = von; monat <= bis; monat += 1) {
                if (monat < papier.beginn) {
                    versteuere(monat, vorzeichen * Summe(reihe.nummer, monat, Wertart::Ist, 0));
                } else if (zahlung.feste) {
                    const double plan =
                        vorzeichen * Summe(reihe.nummer, monat, Wertart::Plan, optionen.alternative);
                    const double netto =
                        imJahr == 0
                            ? plan * (sofort + alle) / 100
                            : plan * sofort / 100 + jahresplan * alle / 100 * anteile[ImJahr(monat)] / imJahr;
                    linie[monat] += netto * (1 + satz(monat));
                    versteuere(monat, netto);
                } else {
                    const double netto =
                        vorzeichen * Summe(reihe.nummer, monat, optionen.wertart, optionen.alternative);
                    linie[monat] += netto * (1 + satz(monat)) * sofort / 100;
                    for (std::int32_t spaet = 0; spaet < 12; ++spaet)
                        linie[Nach(monat, spaet + 1)] +=
                            netto * (1 + satz(monat)) * anteile[static_cast<std::size_t>(spaet)] / 100;
                    versteuere(monat, netto);
                }
            }
        }
    }

    // Whole percentages of what is open, by the age of its parts.
    Anteile Abfluss(std::int32_t art, TMonatJahr beginn, bool mitSaison = true) {
        const Verteilung& verteilung = verteilungen[art];
        if (!verteilung.ueberlagert) return verteilung.anteile;
        Anteile gewichte{1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
        if (mitSaison && art == 1 && saison && HatJahr(Nach(beginn, -12))) {
            for (std::int32_t alter = 0; alter < 12; ++alter) {
                double erloese = 0;
                for (const Reihe& reihe : zeilen)
                    if (reihe.zahlung.erloes)
                        erloese += (reihe.zahlung.umkehr ? -1 : 1) *
                                   Summe(reihe.nummer, Nach(beginn, -1 - alter), Wertart::Ist, 0);
                gewichte[static_cast<std::size_t>(alter)] = std::max(erloese, 0.0);
            }
        }
        Anteile offen{};
        double gezahlt = 0, summe = 0;
        for (std::size_t spaet = 0; spaet < 12; ++spaet) {
            gezahlt += verteilung.anteile[spaet];
            for (std::size_t alter = 0; alter <= spaet; ++alter)
                offen[spaet - alter] += verteilung.anteile[spaet] * gewichte[alter];
        }
        for (const double teil : offen) summe += teil;
        if (summe == 0) return mitSaison ? Abfluss(art, beginn, false) : offen;
        double fehlt = gezahlt;
        for (double& teil : offen) fehlt -= teil = std::round(teil * gezahlt / summe);
        // Receipts are rather late, payments early.
        while (std::abs(fehlt) > 0.5) {
            const bool hinten = verteilung.forderung == (fehlt > 0);
            std::size_t platz = 12;
            for (std::size_t i = 0; i < 12; ++i)
                if (offen[i] > 0 && (hinten || platz == 12)) platz = i;
            offen[platz] += fehlt > 0 ? 1 : -1;
            fehlt -= fehlt > 0 ? 1 : -1;
        }
        return offen;
    }

    double Limit(TMonatJahr monat, TMonatJahr beginn, std::int32_t alternative) {
        double limit = Im(limits, HatJahr(monat) ? monat : beginn);
        for (const Posten& posten : eigene)
            if (posten.art == Art::Kreditposten)
                limit += posten.vorzeichen * Eigener(posten, monat, alternative);
        return limit;
    }
    double Eigener(const Posten& posten, TMonatJahr monat, std::int32_t alternative) {
        if (!HatJahr(monat)) return 0;
        if (!posten.bezug) return Wert(posten.nummer, 0, monat, Wertart::Plan, alternative);
        double summe = 0;
        for (const std::uint32_t kst : stellen)
            summe += Wert(posten.bezug, kst, monat, Wertart::Plan, alternative);
        return summe;
    }
    double Zins(double saldo, double limit) const {
        if (saldo >= 0) return 0;
        limit = std::max(limit, 0.0);
        return -saldo <= limit ? -saldo * zins / 1200
                               : limit * zins / 1200 + (-saldo - limit) * darueber / 1200;
    }

    Papier Rechne(const Liquiditaetsoptionen& optionen) {
        Papier papier;
        papier.beginn = Nach(prognose, 1);
        if (optionen.abJahresbeginn)
            for (const auto& [von, bis] : jahre)
                if (von <= prognose && prognose <= bis) papier.beginn = von;
        const TMonatJahr beginn = papier.beginn;
        papier.monate = std::min(optionen.monate, jahre.back().second - beginn + 1);
        const auto je = [&](auto tue) {
            for (std::int32_t i = 0; i < papier.monate; ++i) tue(Nach(beginn, i));
        };
        for (const Reihe& reihe : zeilen) Zahle(papier, reihe, optionen);
        for (const auto& [monat, steuer] : vorsteuer)
            papier(Art::Umsatzsteuer)[Steuertermin(monat)] += steuer;
        TMonatJahr februar = Nach(prognose, 1);
        while (februar.Datum().m_bMonat != 2) februar += 1;
        papier(Art::Umsatzsteuer)[februar] -= vorauszahlung;
        papier(Art::Anzahlungen) = anzahlungen;
        papier(Art::Investitionen) = anlagen;
        papier(Art::Darlehensaufnahme) = aufnahmen[0];
        papier(Art::GewaehrteDarlehen) = aufnahmen[1];
        papier(Art::Tilgung) = tilgungen[0];
        papier(Art::ErhalteneTilgung) = tilgungen[1];
        papier(Art::Darlehenssaldo) = restschuld;
        for (const auto& [art, kennzahl, linie] : {std::tuple(1, 3001, Art::Forderungen),
                                                   {0, 3002, Art::Verbindlichkeiten},
                                                   {2, 3005, Art::AndereBestaende},
                                                   {4, 3007, Art::AndereBestaende}}) {
            const Anteile anteile = Abfluss(art, beginn);
            const double offen = Im(bestaende[kennzahl], Nach(beginn, -1));
            for (std::int32_t i = 0; i < 12; ++i)
                papier(linie, linie == Art::AndereBestaende
                                  ? 400'000'000u + static_cast<std::uint32_t>(kennzahl)
                                  : 0)[Nach(beginn, i)] = (verteilungen[art].forderung ? 1 : -1) * offen *
                                                          anteile[static_cast<std::size_t>(i)] / 100;
        }
        JeMonat([&](TMonatJahr monat) {
            TMonatJahr termin = monat;
            if (steuerart == 3)
                while (ImQuartal(termin) != 2) termin += 1;
            if (steuerart) termin += 1;
            double betrag = 0;
            for (const std::uint32_t kst : stellen)
                betrag += Wert(7600, kst, monat, monat < beginn ? Wertart::Ist : optionen.wertart,
                               monat < beginn ? 0 : optionen.alternative);
            papier(Art::Steuern, 7600)[termin] -= betrag;
        });
        for (const Posten& posten : eigene)
            je([&](TMonatJahr monat) {
                papier(posten.art, posten.nummer)[monat] = Eigener(posten, monat, optionen.alternative);
            });

        const auto stand = [&](TMonatJahr monat) {
            return eingegeben && monat == Nach(beginn, -1) ? *eingegeben : Im(bestaende[3000], monat);
        };
        double saldo = stand(Nach(beginn, -1)), aufgelaufen = 0;
        for (std::int32_t davor = zinsImQuartal ? ImQuartal(beginn) : 0; davor > 0; --davor)
            aufgelaufen +=
                Zins(stand(Nach(beginn, -davor)), Limit(Nach(beginn, -davor), beginn, optionen.alternative));
        const auto summe = [&](std::initializer_list<Art> arten, TMonatJahr monat) {
            double betrag = 0;
            for (const auto& [linie, konto] : papier.linien)
                if (std::ranges::count(arten, linie.first)) {
                    const auto posten = std::ranges::find(eigene, linie.second, &Posten::nummer);
                    betrag += (posten == eigene.end() ? 1 : posten->vorzeichen) * Im(konto, monat);
                }
            return betrag;
        };
        je([&](TMonatJahr monat) {
            const double ein = summe({Art::Einnahme, Art::Anzahlungen}, monat),
                         aus = summe({Art::Ausgabe}, monat);
            const double eins =
                ein - aus +
                summe({Art::Forderungen, Art::Verbindlichkeiten, Art::AndereBestaende, Art::Umsatzsteuer},
                      monat);
            const double bilanz = summe({Art::Bilanzbewegung}, monat);
            const double sonst = summe({Art::Steuern, Art::Sonstiges}, monat);
            double finanz = summe({Art::Finanzposten, Art::Darlehensaufnahme, Art::ErhalteneTilgung}, monat) -
                            summe({Art::Investitionen, Art::Tilgung, Art::GewaehrteDarlehen}, monat);
            const double limit = Limit(monat, beginn, optionen.alternative);
            saldo += eins + bilanz + finanz + sonst;
            aufgelaufen += Zins(saldo, limit);
            if (!zinsImQuartal || ImQuartal(monat) == 2) {
                papier(Art::Zinsen)[monat] = aufgelaufen;
                finanz -= aufgelaufen;
                saldo -= std::exchange(aufgelaufen, 0);
            }
            papier(Art::SummeEinnahmen)[monat] = ein;
            papier(Art::SummeAusgaben)[monat] = aus;
            papier(Art::Ergebnis1)[monat] = eins;
            papier(Art::SummeBilanzbewegungen)[monat] = bilanz;
            papier(Art::Ergebnis2)[monat] = eins + bilanz;
            papier(Art::SummeFinanzierung)[monat] = finanz;
            papier(Art::Ergebnis3)[monat] = eins + bilanz + finanz;
            papier(Art::SummeSonstiges)[monat] = sonst;
            papier(Art::Ergebnis4)[monat] = eins + bilanz + finanz + sonst;
            papier(Art::Saldo)[monat] = saldo;
            papier(Art::Kreditlimit)[monat] = Im(limits, monat);
            papier(Art::Finanzierungsluecke)[monat] = std::max(-saldo - limit, 0.0);
        });
        return papier;
    }

    void Vergleiche(const Liquiditaet& vorschau) {
        const Liquiditaetsoptionen& optionen = vorschau.Optionen();
        SCOPED_TRACE(testing::Message() << "months " << optionen.monate << " kind " << optionen.wertart
                                        << " alternative " << optionen.alternative << " rate "
                                        << optionen.kurs << " whole year " << optionen.abJahresbeginn);
        Papier papier = Rechne(optionen);
        ASSERT_EQ(vorschau.Beginn(), papier.beginn);
        ASSERT_EQ(vorschau.Monate(), papier.monate);
        for (const Liquiditaetszeile& zeile : vorschau.Zeilen()) {
            const bool mehrere = papier.linien.contains({zeile.art, zeile.nummer});
            const Konto& konto = papier(zeile.art, mehrere ? zeile.nummer : 0);
            for (std::int32_t i = 0; i < papier.monate; ++i) {
                const TMonatJahr monat = Nach(papier.beginn, i);
                const double wert = zeile.monate[static_cast<std::size_t>(i)];
                EXPECT_NEAR(wert, Im(konto, monat) * optionen.kurs, 1e-5)
                    << "line " << zeile.nummer << " in " << monat.Datum().m_sJahr << "-"
                    << static_cast<int>(monat.Datum().m_bMonat);
                if (std::ranges::count(ohneQuellen, zeile.art)) continue;
                double summe = 0;
                for (const Liquiditaetsquelle& quelle : vorschau.Quellen(zeile, monat))
                    summe += quelle.zahlung;
                EXPECT_NEAR(wert, summe, 1e-5) << "sources of line " << zeile.nummer;
            }
        }
    }

    static constexpr Art ohneQuellen[] = {Art::SummeEinnahmen,
                                          Art::SummeAusgaben,
                                          Art::Ergebnis1,
                                          Art::SummeBilanzbewegungen,
                                          Art::Ergebnis2,
                                          Art::Zinsen,
                                          Art::SummeFinanzierung,
                                          Art::Ergebnis3,
                                          Art::SummeSonstiges,
                                          Art::Ergebnis4,
                                          Art::Saldo,
                                          Art::Kreditlimit,
                                          Art::Darlehenssaldo,
                                          Art::Finanzierungsluecke};
};

INSTANTIATE_TEST_SUITE_P(Firma, Geldrechnung, testing::Range(0, 15));

} // namespace

TEST_P(Geldrechnung, HasTheMoneyThatPaperSays) {
    Liquiditaet vorschau(host.Kreis());
    for (const Liquiditaetsoptionen& optionen :
         {Liquiditaetsoptionen{.monate = 12},
          {.monate = 30},
          {.monate = 7, .abJahresbeginn = true},
          {.monate = 24, .alternative = 1},
          {.monate = 12, .kurs = 2},
          {.monate = 18, .wertart = Wertart::LinearerTrend},
          {.monate = 18, .wertart = Wertart::RollierendNegativ},
          {.monate = 18, .wertart = Wertart::PositivePrognose, .alternative = 1},
          {.monate = 12, .wertart = Wertart::Fortschreibung, .abJahresbeginn = true}}) {
        ASSERT_EQ(vorschau.Rechne(optionen), 0);
        Vergleiche(vorschau);
    }
}

TEST_P(Geldrechnung, KeepsWhatItsUserEnters) {
    Liquiditaet vorschau(host.Kreis(), {.monate = 18});
    ASSERT_EQ(vorschau.Rechne(), 0);
    const TMonatJahr beginn = vorschau.Beginn();
    for (std::int32_t i = 0; i < 10; ++i) {
        const TMonatJahr monat = Nach(beginn, Wuerfle(vorschau.Monate() - 1));
        const double wert = Wuerfle(2'000'000) / 100.0;
        const std::int32_t was = Wuerfle(4);
        SCOPED_TRACE(testing::Message() << "entry " << i << " of kind " << was);
        if (was == 0) {
            EXPECT_GE(vorschau.SetAnfangsbestand(wert - 15'000), 0);
            eingegeben = wert - 15'000;
        } else if (was == 1) {
            EXPECT_GE(vorschau.SetKreditlimit(monat, wert), 0);
            for (auto& [ab, limit] : limits)
                if (ab >= monat) limit = wert;
        } else if (was == 2) {
            zins = Wuerfle(12);
            darueber = zins + Wuerfle(6);
            zinsImQuartal = Wuerfle(1);
            EXPECT_GE(vorschau.SetZinsen(zins, darueber, zinsImQuartal), 0);
        } else if (was == 3) {
            const Posten& posten =
                eigene[static_cast<std::size_t>(Wuerfle(static_cast<std::int32_t>(eigene.size()) - 1))];
            const bool bisEnde = Wuerfle(1);
            if (posten.bezug) continue;
            EXPECT_GE(vorschau.SetWert(*vorschau.Find(posten.art, posten.nummer), monat, wert, bisEnde), 0);
            const TMonatJahr ende = bisEnde ? Nach(beginn, vorschau.Monate() - 1) : monat;
            for (TMonatJahr jeder = monat; jeder <= ende; jeder += 1)
                werte[{posten.nummer, 0, true}][jeder] = wert;
        } else if (!zinsziel) {
            zinsziel = 5001 + static_cast<std::uint32_t>(Wuerfle(6));
            EXPECT_EQ(vorschau.SetUebernahmeZins(true, 1, zinsziel), 0);
        }
        Vergleiche(vorschau);
    }
    Liquiditaet andere(host.Kreis(), {.monate = 18});
    ASSERT_EQ(andere.Rechne(), 0);
    eingegeben.reset(); // the accounting knows it
    Vergleiche(andere);
}
