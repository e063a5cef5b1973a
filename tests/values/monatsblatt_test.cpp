// Figures of fiscal years of any length, beginning in any month, compared with those of a sheet of paper
// while people go on posting and planning, and years and cost centres come and go.

#include "monatsblatt.h"

#include "jahr.h"

#include <numeric>
#include <random>

namespace {

struct Kalender {
    PtDate beginn;
    std::vector<int> monate; // of each fiscal year
};

// The same data is kept twice, by the program behind host and on the sheet m_blatt. Each step
// changes both, and Vergleiche then puts one question to both. A step that reached only one side
// would make later comparisons fail in places that have nothing to do with it.
class Blattzufall : public Jahr, public testing::WithParamInterface<Kalender> {
protected:
    static constexpr std::uint32_t Kosten = 4, Mengen = 3; // rows 1 to 4 and 5 to 7
    static constexpr std::uint32_t ErsteKennzahl = 11, Kennzahlen = 9;
    static constexpr std::uint32_t Stellen = 4, Bereich = 10;

    Blattzufall()
        : Jahr(JahreVon(GetParam())) {
        // Years are noted by the index of their first month on the sheet, counted from 0. exchange
        // hands out the old sum and stores the new one, so lengths of 12, 8, 12 and 12 give
        // beginnings at 0, 12, 20 and 32.
        for (int beginn = 0; const int monate : GetParam().monate)
            m_blatt.jahre.push_back({std::exchange(beginn, beginn + monate), monate});
        m_blatt.ersteMengenzeile = Kosten + 1;
        m_blatt.letzteMengenzeile = Kosten + Mengen;
        Kostenarten({1, 2, 3, 4});
        // Rows 5, 6 and 7 get the types 1, 2 and 3, which Vergleiche reads as bits: 1 for rows
        // that don't add up over cost centres, 2 for those that don't add up over months, 3 for
        // both.
        for (std::int32_t i = 1; i <= std::int32_t{Mengen}; ++i)
            Aendere(Zeile(Kosten + i, TKostZeile::Statistik), [&](TKostArt& art) { art.SetKumType(i); });
        m_blatt.prozentVon = {{4, 1}};
        Ref<TKostZeile> anteil;
        EXPECT_EQ(host.Kreis().GetZeile(anteil.Out(), 4), 0);
        Aendere(anteil.As<TKostArt>(), [&](TKostArt& art) {
            EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 1, &host.Kreis()), 0);
        });
        for (const std::int32_t kst : {1, 2, 3, 4}) Stelle(kst);
        Stelle(Bereich, {1, 2, 3});
        SetzeVorgaben();
        m_blatt.bereiche = {{Bereich, {1, 2, 3}}, {Gesamt, {1, 2, 3, 4}}};
        for (std::uint32_t i = 0; i < Kennzahlen; ++i) NeueKennzahl(ErsteKennzahl + i);
        while (m_fragen.size() < 1500) m_fragen.push_back(NeueFrage());
    }

    // What rows and cost centres are preset to.
    void SetzeVorgaben() {
        using W = Wertart;
        m_blatt.vorgabeZeile = {{1, W::ProzentTrend}, {2, W::NegativePrognose}};
        for (const auto& [nummer, wertart] : m_blatt.vorgabeZeile) {
            Ref<TKostZeile> zeile;
            EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)), 0);
            Aendere(zeile.As<TKostArt>(), [&](TKostArt& art) { art.SetDefaultPrognose(wertart); });
        }
        m_blatt.vorgabeStelle = {{{1, W::Standardprognose}, W::ProzentTrend},
                                 {{2, W::Standardprognose}, W::FlexiblePrognose},
                                 {{Bereich, W::Standardprognose + 1}, W::PositivePrognose}};
        for (const auto& [wo, wertart] : m_blatt.vorgabeStelle) {
            Ref<TKostStelle> stelle;
            EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), static_cast<std::int32_t>(wo.first)), 0);
            Aendere(stelle, [&](TKostStelle& eine) {
                eine.SetDefaultPrognose(wertart, wo.second - W::Standardprognose);
            });
        }
    }

    // Static because it is called for the base class, before the members of this class exist. Nine
    // months from 1 April 2023 end on 31 December, and the next year begins on 1 January 2024.
    static Wirtschaftsjahre JahreVon(const Kalender& kalender) {
        Wirtschaftsjahre jahre;
        PtDate beginn = kalender.beginn;
        for (const int monate : kalender.monate) {
            jahre.emplace_back(beginn, TMonatJahr::LetzterTag(TMonatJahr::Verschoben(beginn, monate - 1)));
            beginn = TMonatJahr::Verschoben(beginn, monate);
        }
        return jahre;
    }

    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    template<class C> const auto& Eines(const C& viele) { return viele[Bis(std::size(viele))]; }

    // Two parts, the first of them amounts: rows of a kind, of any cost centre, or a constant.
    void NeueKennzahl(std::uint32_t nummer) {
        std::vector<Monatsblatt::Glied>& glieder = m_blatt.kennzahlen[nummer];
        std::string text;
        for (const bool isErstes : {true, false}) {
            Monatsblatt::Glied glied;
            if (!isErstes && Bis(3) == 0) {
                glied.konstante = 500;
                text += ",K5";
            } else {
                const std::pair<std::uint32_t, std::uint32_t> arten[] = {
                    {1, Kosten}, {Kosten + 1, Kosten + Mengen}, {ErsteKennzahl, nummer - 1}};
                // The third range ends at nummer - 1. For the first key figure it would run from
                // 11 to 10, a length of 0 that Bis can't divide by, so only the first two ranges
                // are drawn from. Since a key figure refers only to lower ones, there are no
                // circles.
                const auto& [erste, letzte] = arten[isErstes ? 0 : Bis(nummer > ErsteKennzahl ? 3 : 2)];
                glied.von = erste + Bis(letzte - erste + 1);
                glied.bis = glied.von + Bis(letzte - glied.von + 1);
                glied.kst = Bis(2) ? 0 : Bis(5) ? 1 + Bis(Stellen) : Bereich;
                const std::string von = "Z" + std::to_string(glied.von) +
                                        (glied.kst ? "@" + std::to_string(glied.kst) : std::string());
                text +=
                    (isErstes ? "" : ",") +
                    (glied.bis == glied.von ? von : "Summe(" + von + ",Z" + std::to_string(glied.bis) + ")");
            }
            glieder.push_back(glied);
        }
        if (Bis(2)) glieder.back().mal = -1;
        Kennzahl(static_cast<std::int32_t>(nummer),
                 (glieder.back().mal < 0 ? "Subtraktion(" : "Addition(") + text + ")");
    }

    // --- steps

    void Aendere() {
        const std::size_t jahr = Bis(m_blatt.jahre.size());
        const auto [beginn, monate] = m_blatt.jahre[jahr];
        const std::uint32_t kst = 1 + Bis(Stellen), zeile = 1 + Bis(Kosten + Mengen);
        const std::int32_t wertart = Bis(2) ? Wertart::Plan : Wertart::Ist;
        const std::size_t art = zeile > Kosten ? 2 : Eines(std::array{0u, 1u, 1u, 1u, 2u});
        if (Bis(6) == 0) return Loesche(kst, jahr);
        Monate betraege;
        for (const std::int64_t wert : Monatswerte(static_cast<std::size_t>(monate))) {
            // betraege also counts the months: its size is the index of the month at hand as long
            // as the sheet is written before push_back. In a year that begins at 12, the third
            // month goes to 14.
            m_blatt.Stelle(kst, zeile, wertart)[static_cast<std::size_t>(beginn) + betraege.size()][art] =
                wert;
            betraege.push_back(static_cast<double>(wert) / 100);
        }
        // 2023 plus the position of the year, not a calendar year: a calendar that begins in July
        // 2022 also has its first year under 2023. Once the first year is deleted, the next one
        // moves up to 2023.
        Setze(kst, zeile, betraege, wertart == Wertart::Ist ? Wertindex::Ist : Wertindex::Plan,
              2023 + static_cast<std::int32_t>(jahr), static_cast<std::int32_t>(art));
    }
    // Never nothing, but often amounts that cancel out over the year, in cents that no double has.
    std::vector<std::int64_t> Monatswerte(std::size_t monate) {
        std::vector<std::int64_t> werte(monate);
        for (std::int64_t& wert : werte) wert = Bis(4) ? 1 + Bis(20000) : 0;
        // Keeps the year from being all zeros even when each month was drawn as 0. This has to
        // happen before the sum is taken below.
        werte.front() += 1;
        if (Bis(3) == 0 && monate > 1) {
            // Taking the whole sum off the last month brings the total to 0: 301, 0 and 200 add up
            // to 501, so the last becomes -301. A single month would turn into 0 itself, hence the
            // condition on monate.
            werte.back() -= std::accumulate(werte.begin(), werte.end(), std::int64_t{0});
            std::ranges::shuffle(werte, m_zufall);
        }
        return werte;
    }
    void Loesche(std::uint32_t kst, std::size_t jahr) {
        (void)Werte(2023 + static_cast<std::int32_t>(jahr)).DeleteQZWerteKSt(kst); // may be there
        const auto [beginn, monate] = m_blatt.jahre[jahr];
        for (std::uint32_t zeile = 1; zeile <= Kosten + Mengen; ++zeile)
            for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan})
                std::fill_n(m_blatt.Stelle(kst, zeile, wertart).begin() + beginn, monate,
                            Monatsblatt::Werte{});
    }
    using Jahr::Aendere;

    // The last day before a month of the sheet.
    PtDate Vor(int monat) const {
        // Month 0 gives the day before the sheet begins, and the length of the sheet gives the
        // last day of its last year. With a beginning on 1 January 2023, 12 gives 31 December
        // 2023.
        return TMonatJahr::LetzterTag(TMonatJahr::Verschoben(m_beginn, monat - 1));
    }
    void SetzePrognose() {
        m_blatt.vergangen = static_cast<int>(Bis(static_cast<std::size_t>(m_blatt.Laenge()) + 2));
        ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, Vor(m_blatt.vergangen)), 0);
    }

    void NeuesJahr() {
        const int ende = m_blatt.Laenge(), monate = Bis(3) ? 12 : 1 + static_cast<int>(Bis(12));
        const PtDate beginn = TMonatJahr::Verschoben(m_beginn, ende);
        ASSERT_EQ(host.Project().CreateWj(beginn, Vor(ende + monate), nullptr, 0, 0, false), 0);
        m_blatt.jahre.push_back({ende, monate});
    }
    void ErstesJahrGeht() {
        ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
        ASSERT_EQ(host.Project().DeleteWJ(0), 0);
        // The months of the sheet are counted from m_beginn, so it has to move on by the length of
        // the year that goes. That length must be read before StreicheErstesJahr takes the year
        // off the sheet.
        m_beginn = TMonatJahr::Verschoben(m_beginn, m_blatt.jahre.front().monate);
        m_blatt.StreicheErstesJahr();
    }
    // The last one is deleted, or one gets another end. Both are refused where actual values would go.
    void LetzteMonateGehen() {
        const std::size_t anzahl = m_blatt.jahre.size();
        const bool loescht = anzahl > 1 && Bis(2);
        // The year that will be the last one if the step succeeds: the one before the deleted
        // year, which keeps its length, or a year that gets a new length of 1 to 12 months.
        const std::size_t letztes = loescht ? anzahl - 2 : Bis(anzahl);
        const auto [beginn, bisher] = m_blatt.jahre[letztes];
        const int monate = loescht ? bisher : 1 + static_cast<int>(Bis(12));
        if (!loescht && monate == bisher) return;
        // Actual values behind the shorter of the two ends stand in the way. A year that begins at
        // 12 and goes from 12 months to 8 is checked from month 20 on. One that gets longer is
        // checked from its old end, so values in later years prevent that too.
        const bool geht = !m_blatt.HatIstwerteAb(beginn + std::min(monate, bisher));
        const Status changed = loescht ? host.Project().DeleteWJ(static_cast<std::int32_t>(anzahl) - 1)
                                       : host.Project().ChangeWJ(static_cast<std::int32_t>(letztes),
                                                                 PtDate(0), Vor(beginn + monate));
        ASSERT_EQ(changed.Ok(), geht);
        if (geht) m_blatt.EndeMit(letztes, monate);
    }
    // Another one gets its number and nothing else. One that a key figure names stays.
    void StelleGeht() {
        const std::uint32_t kst = 1 + Bis(Stellen);
        const auto nennt = [&](const auto& kennzahl) {
            return std::ranges::count(kennzahl.second, kst, &Monatsblatt::Glied::kst) > 0;
        };
        const bool geht = std::ranges::none_of(m_blatt.kennzahlen, nennt);
        Ref<TKostStelle> stelle;
        ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)), 0);
        ASSERT_EQ(host.Kreis().DeleteStelle(stelle.Get()).Ok(), geht);
        if (!geht) return;
        Stelle(static_cast<std::int32_t>(kst));
        m_blatt.StreicheStelle(kst);
        // The new centre counts in Gesamt but not in Bereich, even if the old one with this number
        // did.
        m_blatt.bereiche[Gesamt].push_back(kst);
    }
    void KommtOderGeht() {
        // Two in five steps add a year. Where a single year is left, it is not deleted, so there
        // is still one for Bis to draw from.
        switch (Bis(5)) {
        case 0:
        case 1:
            return NeuesJahr();
        case 2:
            return m_blatt.jahre.size() > 1 ? ErstesJahrGeht() : NeuesJahr();
        case 3:
            return LetzteMonateGehen();
        default:
            return StelleGeht();
        }
    }

    // --- questions

    struct Gefragt {
        Monatsblatt::Frage frage;
        PeriodeWert sicht;
        int versatz; // months before the first that is shown
        std::size_t jahr = 0;

        friend void PrintTo(const Gefragt& gefragt, std::ostream* out) {
            const Monatsblatt::Frage& frage = gefragt.frage;
            *out << "row " << frage.zeile << " of " << frage.kst << ", kind " << frage.wertart
                 << (frage.eigeneReihe ? " of its own" : "")
                 << (frage.eigeneReiheKennzahl ? " of key figures" : "") << ", view " << int(gefragt.sicht)
                 << ", with " << frage.vormonate << " months before, in year " << gefragt.jahr
                 << " behind month " << gefragt.versatz;
        }
    };
    Gefragt NeueFrage() {
        using W = Wertart;
        static constexpr std::int32_t wertarten[] = {W::Ist,
                                                     W::Plan,
                                                     W::NegativePrognose,
                                                     W::PositivePrognose,
                                                     W::LinearerTrend,
                                                     W::Fortschreibung,
                                                     W::ProzentTrend,
                                                     W::Durchschnitt,
                                                     W::FlexiblePrognose,
                                                     W::Standardprognose,
                                                     W::Standardprognose + 1,
                                                     W::RollierendeFortschreibung,
                                                     W::RollierendNegativ,
                                                     W::RollierenderTrend,
                                                     W::JahressummeIst,
                                                     W::JahressummePlan};
        static constexpr std::array sichten{PeriodeWert::Monat, PeriodeWert::Monat, PeriodeWert::Jahr,
                                            PeriodeWert::Quartal, PeriodeWert::Rest};
        Monatsblatt::Frage frage{Bis(2) ? 1 + Bis(Kosten + Mengen) : ErsteKennzahl + Bis(Kennzahlen),
                                 Eines(std::array{1u, 2u, 3u, 4u, Bereich, Gesamt}), Eines(wertarten)};
        // The sheet can't tell a key figure that comes to nothing from one without values, which has no
        // trend.
        const bool isTrendOfKennzahl = frage.wertart == W::LinearerTrend && frage.zeile >= ErsteKennzahl;
        frage.vormonate = isTrendOfKennzahl ? 0 : Eines(std::array{0, 0, 2, 5});
        frage.eigeneReihe = frage.wertart > W::Soll && Bis(3) == 0;
        frage.eigeneReiheKennzahl = frage.wertart > W::Soll && Bis(3) == 0;
        const int versatz = Wertart::IsUeberJahre(frage.wertart) ? 0 : Eines(std::array{0, 0, 0, 3});
        return {frage, Eines(sichten), versatz};
    }

    // Turns months into what a view shows. With 1 in each of twelve months, Jahr gives running
    // totals from 1 to 12, Rest goes from 12 down to 1, and Quartal has 3 in the first four places
    // and 0 behind them. The old months are moved out first, because the result is added up in the
    // same row.
    static void Zeige(Monatsblatt::Reihe& reihe, PeriodeWert sicht) {
        const Monatsblatt::Reihe monate = std::exchange(reihe, Monatsblatt::Reihe(reihe.size()));
        for (std::size_t i = 0; i < monate.size(); ++i) {
            for (std::size_t j = 0; j < monate.size(); ++j) {
                const bool zaehlt = sicht == PeriodeWert::Jahr      ? j <= i
                                    : sicht == PeriodeWert::Rest    ? j >= i
                                    : sicht == PeriodeWert::Quartal ? j / 3 == i
                                                                    : j == i;
                for (std::size_t art = 0; zaehlt && art < 3; ++art) reihe[i][art] += monate[j][art];
            }
        }
    }

    void Vergleiche(const Gefragt& gefragt) {
        const Monatsblatt::Frage& frage = gefragt.frage;
        Monatsblatt::Reihe erwartet = m_blatt.Antworte(frage, m_blatt.jahre[gefragt.jahr]);
        // The shift and the length of twelve months come before the view, because running totals
        // and rests begin and end with the months that are shown. The months a short year lacks
        // are filled with 0.
        erwartet.erase(erwartet.begin(), erwartet.begin() + gefragt.versatz);
        erwartet.resize(12);
        Zeige(erwartet, gefragt.sicht);
        Ref<TKostErgebnis> ergebnis;
        const std::int32_t code =
            Werte(2023 + static_cast<std::int32_t>(gefragt.jahr))
                .GetErgebnisWerte(ergebnis.Out(), frage.zeile, frage.kst,
                                  {.sicht = gefragt.sicht,
                                   .wertart = frage.wertart | (frage.eigeneReihe ? Wertart::EigeneReihe : 0) |
                                              (frage.eigeneReiheKennzahl ? Wertart::EigeneReiheKennzahl : 0),
                                   .versatz = gefragt.versatz,
                                   .vormonate = frage.vormonate});
        const bool hasWerte = ergebnis && ergebnis->HasWerte();
        bool isLeer = true;
        for (std::size_t monat = 0; monat < 12; ++monat) {
            for (std::size_t art = 0; art < 3; ++art) {
                const double wert = hasWerte ? (*ergebnis->Werte())[art][monat] : 0;
                isLeer &= erwartet[monat][art] == 0;
                // Allows a cent of difference for rounding, and a little more for what doubles
                // can't hold exactly.
                ASSERT_NEAR(wert, static_cast<double>(erwartet[monat][art]) / 100, 0.011)
                    << "month " << monat << ", part " << art;
            }
        }
        // Employees of several cost centres, or of several months.
        const std::uint32_t kumType =
            frage.zeile > Kosten && frage.zeile < ErsteKennzahl ? frage.zeile - Kosten : 0;
        // Row 5 can't be summed at Bereich, row 6 can't in views other than Monat, and row 7 has
        // both limits. The answer is then -2, though the values have been compared above all the
        // same. The code isn't looked at where all expected values are 0, nor for key figures.
        const bool isNichtSummierbar =
            (kumType & 1 && frage.kst >= Bereich) || (kumType & 2 && gefragt.sicht != PeriodeWert::Monat);
        if (!isLeer && frage.zeile < ErsteKennzahl) {
            ASSERT_EQ(code, isNichtSummierbar ? -2 : 0);
        }
    }

    // The seed is fixed and each calendar gets a new object, so all of them begin with the same
    // key figures and questions. A draw that is added or left out changes what is drawn after it.
    std::mt19937 m_zufall{20240315};
    PtDate m_beginn = GetParam().beginn; // of the sheet
    Monatsblatt m_blatt;
    // Asked again and again while the data changes: a full run draws 80 times 300 from these 1500,
    // about 16 times each. An answer kept from before a change would therefore show.
    std::vector<Gefragt> m_fragen;
};

INSTANTIATE_TEST_SUITE_P(Kalender, Blattzufall,
                         testing::Values(Kalender{{2023, 1, 1}, {12, 12, 12}},
                                         Kalender{{2022, 7, 1}, {12, 12, 12}},
                                         Kalender{{2023, 1, 1}, {12, 8, 12, 12}},
                                         Kalender{{2023, 4, 1}, {9, 12, 3, 2, 12}},
                                         Kalender{{2023, 1, 1}, {12, 12, 4}}));

} // namespace

TEST_P(Blattzufall, AgreesWithTheEngine) {
    // ASSERT leaves only the helper it stands in, so both loops ask HasFailure. They stop at the
    // first failure, after which the two sides may no longer hold the same data.
    for (int runde = 0; runde < 80 && !HasFailure(); ++runde) {
        // Round 0 sets the forecast month on both sides before the first question. Years and
        // centres change in odd rounds. Values change in each round and after the years, so they
        // can also land in a year that has just been added.
        if (runde % 4 == 0) SetzePrognose();
        if (runde % 2) KommtOderGeht();
        Aendere();
        for (int i = 0; i < 300 && !HasFailure(); ++i) {
            Gefragt gefragt = Eines(m_fragen);
            gefragt.jahr = Bis(m_blatt.jahre.size());
            SCOPED_TRACE(testing::PrintToString(gefragt));
            SCOPED_TRACE(testing::Message()
                         << "round " << runde << ", forecast from month " << m_blatt.vergangen);
            Vergleiche(gefragt);
        }
    }
}
