// A company made at random, with short fiscal years and a forecast date anywhere, and the sheet of paper that
// has all of its figures, see Monatsblatt.
#pragma once

#include "reports/betrieb.h"
#include "values/monatsblatt.h"

#include <random>

// Builds a company whose bookings exist twice, in the host's accounts and on the sheet m_blatt, so
// that a report's figure can be compared with one worked out independently. The test parameter
// settles the fiscal years, the alternative and the seed, so a number always produces the same
// company. The constructor first notes the years, then sets up rows, cost centres and figures, and
// last draws the forecast date and picks the year it falls in. Summe then answers from the sheet,
// with the sign and unit of a report.
class Blattfirma : public Berichtstest, public testing::WithParamInterface<int> {
protected:
    static constexpr std::uint32_t Umgekehrt = 3, Menge = 4, Ergebnis = 900, Bereich = 90;

    Blattfirma()
        : Berichtstest(JahreVon(GetParam()))
        , m_zufall(static_cast<std::uint32_t>(GetParam())) {
        // Each year starts on the sheet where the one before it ended: lengths of 12, 8, 12 and 12
        // months give the starts 0, 12, 20 and 32.
        for (int beginn = 0; const Ref<TKostWJ>& wj : host.Kreis().AlleWJ()) {
            const int monate = wj->GetAnzahlPerioden();
            m_blatt.jahre.push_back({std::exchange(beginn, beginn + monate), monate});
        }
        if (m_alternative) {
            EXPECT_EQ(host.Project().CreateSimulation({}, m_alternative), 0);
        }
        Kostenarten({1, 2, 3});
        Zeile(Menge, TKostZeile::Statistik);
        m_blatt.ersteMengenzeile = m_blatt.letzteMengenzeile = Menge;
        Ref<TKostZeile> umgekehrt;
        EXPECT_EQ(host.Kreis().GetZeile(umgekehrt.Out(), Umgekehrt), 0);
        Aendere(umgekehrt.As<TKostArt>(), [](TKostArt& art) {
            art.SetVorzUmkehr(true);
            art.SetDefaultPrognose(Wertart::NegativePrognose);
        });
        m_blatt.vorgabeZeile = {{Umgekehrt, Wertart::NegativePrognose}};
        Kennzahl(Ergebnis, "Subtraktion(Z1,Z2)");
        m_blatt.kennzahlen = {{Ergebnis, {{.von = 1, .bis = 1}, {.mal = -1, .von = 2, .bis = 2}}}};
        for (const std::uint32_t kst : {1u, 2u}) {
            Stelle(static_cast<std::int32_t>(kst));
            for (const std::uint32_t zeile : {1u, 2u, 3u, 4u})
                for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan}) Fuelle(kst, zeile, wertart);
        }
        Stelle(Bereich, {1, 2});
        m_blatt.bereiche = {{Bereich, {1, 2}}};

        // At least one month has passed and at most all of them: with 36 months the draw is 0 to
        // 35, the result 1 to 36.
        m_blatt.vergangen = 1 + Wuerfle(m_blatt.jahre.back().beginn + m_blatt.jahre.back().monate - 1);
        // The first month counts as passed, hence the 1 taken off: 14 months from January 2023 end
        // on 29 February 2024.
        m_datum = TMonatJahr::LetzterTag(
            TMonatJahr::Verschoben(host.Kreis().AlleWJ().front()->GetBeginn(), m_blatt.vergangen - 1));
        EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, m_datum), 0);
        NimmJahr(m_blatt.vergangen);
    }

    // That of so many months behind the first one.
    void NimmJahr(int vergangen) {
        // The last year that begins before the given month count wins. With starts 0, 12, 20 and
        // 32, a count of 20 still belongs to the year from 12, with 8 actual months; 21 is the
        // first month of the next.
        for (const Monatsblatt::Jahr& jahr : m_blatt.jahre)
            if (jahr.beginn < vergangen) m_jahr = jahr;
        m_istmonate = vergangen - m_jahr.beginn;
    }

    // Has to be static, as the constructor calls it for the base class before any member exists.
    static Wirtschaftsjahre JahreVon(int nummer) {
        // The month in which the first year begins, and how many each has.
        static const std::vector<std::pair<int, std::vector<int>>> kalender{{1, {12, 12, 12}},
                                                                            {7, {12, 12, 12}},
                                                                            {1, {12, 8, 12, 12}},
                                                                            {4, {9, 12, 3, 12}},
                                                                            {10, {3, 12, 12}}};
        // There are five calendars and the alternative depends on odd or even, so ten consecutive
        // parameters meet each calendar with and without one.
        const auto& [ersterMonat, laengen] = kalender[static_cast<std::size_t>(nummer) % kalender.size()];
        Wirtschaftsjahre jahre;
        PtDate beginn(2023, ersterMonat, 1);
        for (const int monate : laengen) {
            jahre.emplace_back(beginn, TMonatJahr::LetzterTag(TMonatJahr::Verschoben(beginn, monate - 1)));
            beginn = TMonatJahr::Verschoben(beginn, monate);
        }
        return jahre;
    }
    // Both ends are included. Each call moves the generator on, so another order of calls changes
    // all later figures of the company.
    int Wuerfle(int bis) { return std::uniform_int_distribution<int>(0, bis)(m_zufall); }
    void Fuelle(std::uint32_t kst, std::uint32_t zeile, std::int32_t wertart) {
        const int art = zeile == Menge ? 2 : 1;
        for (std::size_t jahr = 0; jahr < m_blatt.jahre.size(); ++jahr) {
            Monate monate;
            for (int monat = 0; monat < m_blatt.jahre[jahr].monate; ++monat) {
                const int wert = (1000 + Wuerfle(90'000)) * (zeile == Umgekehrt ? -1 : 1);
                const auto platz = static_cast<std::size_t>(m_blatt.jahre[jahr].beginn + monat);
                // The sheet counts in hundredths, the accounts in whole units; Summe divides by
                // 100 again.
                m_blatt.Stelle(kst, zeile, wertart)[platz][static_cast<std::size_t>(art)] = wert * 100;
                monate.push_back(wert);
            }
            const auto schreibe = [&](std::int32_t index) {
                // Years are numbered by their position from 2023, whatever their length.
                Setze(kst, zeile, monate, index, 2023 + static_cast<std::int32_t>(jahr), art);
            };
            if (wertart == Wertart::Ist) {
                schreibe(Wertindex::Ist);
            } else {
                schreibe(Wertindex::OfAlternative(m_alternative));
                // The ordinary plan gets seven times the figures, so a report that reads it in
                // place of the alternative can't match the sheet.
                for (double& wert : monate) wert *= 7;
                if (m_alternative) schreibe(Wertindex::Plan); // which is another one
            }
        }
    }

    // --- on paper

    // The months from one to another, as reports show them.
    double Summe(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart, int von, int bis) {
        Monatsblatt::Frage frage{zeile, kst, wertart};
        // These settings reach only the kinds of value above Soll; for the others the three
        // members change nothing.
        if (wertart > Wertart::Soll) {
            frage.eigeneReihe = m_isoliert && m_auchBereiche;
            frage.eigeneReiheKennzahl = m_isoliert;
            frage.vormonate = m_vormonate;
        }
        const Monatsblatt::Reihe monate = m_blatt.Antworte(frage, m_jahr);
        double summe = 0;
        for (int monat = von; monat <= bis; ++monat) {
            const Monatsblatt::Werte& werte = monate[static_cast<std::size_t>(monat)];
            summe += static_cast<double>(zeile == Menge ? werte[2] : werte[0] + werte[1]);
        }
        // Fuelle books row 3 as negative, so 5000 stands on the sheet as -500000 and comes back as
        // 5000.
        return (zeile == Umgekehrt ? -summe : summe) / 100;
    }

    const std::int32_t m_alternative = GetParam() % 2; // that the reports are about
    std::mt19937 m_zufall;
    Monatsblatt m_blatt;
    Monatsblatt::Jahr m_jahr{};
    int m_istmonate = 0;
    PtDate m_datum{0};
    bool m_isoliert = true, m_auchBereiche = true;
    int m_vormonate = 0;
};
