/*
 * Checks the statistics that turn the invoices of the accounting into twelve shares in percent, by
 * how many months customers or suppliers took to pay. The fixture adds invoices to the accounting
 * data of the host's client, and a selection says which key figure and which years count. Anteile
 * runs the calculation on whatever has been added so far, so a test can grow step by step and
 * compare after each one. Covered are rounding, the years looked at, the accounts named in a
 * formula, and groups.
 */
#include "liquidity/zahlungsstatistik.h"

#include "kosthost.h"
#include "ledgerstore/kostbuchungsstapel.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Zahlungsstatistik : public testing::Test {
protected:
    // Three whole years are known; a selection that asks for more years gets no further back than
    // 2022.
    Zahlungsstatistik() {
        stamm.jahre = {
            {{2022, 1, 1}, {2022, 12, 31}}, {{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 12, 31}}};
    }
    // An invoice that is paid so many days later.
    void Rechnung(double konto, double betrag, const PtDate& datum, std::optional<std::int32_t> tage) {
        // An invoice without a number of days is still open, which is written as the date 0.
        stamm.posten.push_back({konto, betrag, datum, tage ? Spaeter(datum, *tage) : PtDate(0)});
    }
    static PtDate Spaeter(const PtDate& datum, std::int32_t tage) {
        // Going through days since the epoch handles the ends of months and years: 10 May 2023 and
        // 75 days give 24 July.
        const std::chrono::year_month_day tag =
            std::chrono::sys_days(std::chrono::year(datum.m_sJahr) / datum.m_bMonat / datum.m_bTag) +
            std::chrono::days(tage);
        return {int(tag.year()), std::int32_t(unsigned(tag.month())), std::int32_t(unsigned(tag.day()))};
    }
    // Without the zeros at the end.
    std::vector<double> Anteile(const Zahlungsauswahl& auswahl) {
        std::array<double, 12> anteile;
        // A failed calculation looks the same as one without shares: both give an empty list.
        if (!BerechneZahlungsStatistik(anteile, host.Kreis(), auswahl).Ok()) return {};
        std::vector<double> gezeigte(anteile.begin(), anteile.end());
        while (!gezeigte.empty() && gezeigte.back() == 0) gezeigte.pop_back();
        return gezeigte;
    }

    KostHost host;
    // Refers into `host`, which must therefore be declared first. What Rechnung adds is seen by
    // the next calculation.
    Rechnungswesen::Stammdaten& stamm = host.fibu.stamm[host.Mandant().GetMandantNr()];
    Zahlungsauswahl forderungen{.bis = {2024, 3, 0}};
    Zahlungsauswahl verbindlichkeiten{3002, false, {2024, 3, 0}};
};

TEST_F(Zahlungsstatistik, SharesAddUpToAllThatWasPaid) {
    EXPECT_THAT(Anteile(forderungen), ElementsAre()) << "no invoices";
    // Open invoices don't count, so there is still nothing to divide.
    Rechnung(1400, 500, {2024, 3, 31}, {});
    EXPECT_THAT(Anteile(forderungen), ElementsAre()) << "nobody has paid yet";

    // The three delays fall into the first, second and third share.
    for (const std::int32_t tage : {0, 31, 75}) {
        Rechnung(1400, 1000, {2023, 5, 10}, tage);
        Rechnung(1600, -1000, {2023, 5, 10}, tage);
    }
    // Three equal thirds give 33 each in whole percent. The missing 1 goes to the last month for
    // receivables and to the first for payables.
    EXPECT_THAT(Anteile(forderungen), ElementsAre(33, 33, 34)) << "customers rather pay late";
    EXPECT_THAT(Anteile(verbindlichkeiten), ElementsAre(34, 33, 33)) << "suppliers are rather paid early";

    Rechnung(1400, 1000, {2022, 12, 31}, 20);
    EXPECT_THAT(Anteile(forderungen), ElementsAre(33, 33, 34)) << "too long ago";
    forderungen.weitereJahre = 1;
    // The invoice of 2022 now counts: 2000 of 4000 were paid in the first month.
    EXPECT_THAT(Anteile(forderungen), ElementsAre(50, 25, 25));
    forderungen.weitereJahre = 7;
    EXPECT_THAT(Anteile(forderungen), ElementsAre(50, 25, 25)) << "as far as there are years";

    Rechnung(1400, 4000, {2023, 1, 2}, 400);
    // Of 8000, 2000 make 25 percent and twice 1000 make 12.5, rounded up to 13. The 4000 paid
    // after 400 days belong to the last share, which takes the remaining 49.
    EXPECT_THAT(Anteile(forderungen), ElementsAre(25, 13, 13, 0, 0, 0, 0, 0, 0, 0, 0, 49)) << "or later";
}

TEST_F(Zahlungsstatistik, NoShareFallsBelowZero) {
    // Ten shares of 95 in 955 round up to 10 each and already make 100. For the eleventh, smaller
    // one nothing is left, and it must end at 0.
    for (const std::int32_t monat : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10})
        Rechnung(1400, monat == 10 ? 5 : 95, {2023, 1, 2}, monat * 30 + 15); // 9.5 % ten times, 0.5 %
    EXPECT_THAT(Anteile(forderungen), ElementsAre(10, 10, 10, 10, 10, 10, 10, 10, 10, 10));
}

TEST_F(Zahlungsstatistik, IsAboutTheAccountsOfTheKeyFigure) {
    Rechnung(1400, 100, {2023, 5, 10}, 10);
    Rechnung(1410, 100, {2023, 5, 10}, 40);
    Rechnung(1500, 200, {2023, 5, 10}, 70);
    TIdentifikation kennzahl;
    kennzahl.SetKennzahl(3, 3001);
    // A reference to the stored formula, so each text assigned in the loop is what the next
    // calculation reads.
    PtString& formel = stamm.formeln[kennzahl];
    // Accounts are picked by number or range, in capitals or not: 1400 and 1500 give 100 and 200
    // of 300. Without an account in the formula, as in bil[20], all three invoices count. An
    // account without invoices gives no shares.
    for (const auto& [text, anteile] : std::initializer_list<std::pair<const char*, std::vector<double>>>{
             {"", {25, 25, 50}},
             {"bil[20]", {25, 25, 50}},
             {"KTO[1400] + kto[1500]", {33, 0, 67}},
             {"kto[1400-1499]{wertart=0} - kto[1600]", {50, 50}},
             {"kto[1700]", {}},
         }) {
        formel = text;
        EXPECT_EQ(Anteile(forderungen), anteile) << text;
    }
}

// A holding sends no invoices itself.
TEST_F(Zahlungsstatistik, OfAGroupIsThatOfItsSubsidiaries) {
    TKostKreis& kreis = host.Kreis();
    const std::uint32_t toechter[] = {20, 30};
    for (const std::uint32_t nummer : toechter) {
        host.AddMandant(nummer, "Tochter GmbH");
        auto& ihre = host.fibu.stamm[nummer];
        ihre.jahre = stamm.jahre;
        // One subsidiary is paid after 10 days, the other after 40, so each fills a share of its
        // own.
        ihre.posten.push_back({1400, 1000, {2023, 5, 10}, Spaeter({2023, 5, 10}, nummer == 20 ? 10 : 40)});
    }
    for (const std::uint32_t nummer : {20u, 30u, host.Mandant().GetMandantNr()}) { // his other unit
        const auto tochter = MakeRef<KostKonsMandant>(*kreis.GetMandantBase());
        tochter->m_TopfKK = kreis.TopfId();
        tochter->m_ulNummer = nummer;
        ASSERT_EQ(tochter->Store(), 0);
    }
    // Having members isn't enough; the unit must also be marked as consolidated.
    EXPECT_THAT(Anteile(forderungen), ElementsAre()) << "it is none yet";
    ASSERT_EQ(kreis.SetKonsolidiert(true), 0);
    EXPECT_THAT(Anteile(forderungen), ElementsAre(50, 50));
    Rechnung(1400, 2000, {2023, 5, 10}, 70);
    // The client's own 2000 join the 2000 of the subsidiaries. He is also listed as a member, but
    // his invoices count once; twice would raise the last share to two thirds.
    EXPECT_THAT(Anteile(forderungen), ElementsAre(25, 25, 50));
}

} // namespace
