/*
 * Checks how the key figures of a client at the end of a month are read from its accounting. Each
 * test books series of monthly values with Buche, reads one month with Lies into the shared
 * `gelesen`, and then compares the values, the names and the warnings logged. Reading returns 0
 * when nothing needed is missing and 1 when there is a gap; what could be found is delivered in
 * both cases.
 */
#include "liquidity/kennzahlen.h"

#include "kosthost.h"
#include "ledgerstore/kostbuchungsstapel.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Kennzahlen : public testing::Test {
protected:
    // Of a year from January: what a key figure is at the end of these months, 13 with closing entries.
    void Buche(std::uint32_t wer, std::int32_t nummer, std::map<std::int32_t, double> werte,
               const char* name = "") {
        auto& stamm = host.fibu.stamm[wer];
        // Each call sets the same single fiscal year again but appends a series, so a client has
        // as many series as there were calls for it.
        stamm.jahre = {{{2024, 1, 1}, {2024, 12, 31}}};
        TIdentifikation zelle;
        zelle.SetKennzahl(3, nummer);
        if (*name) stamm.namen[zelle] = name;
        host.fibu.jahre[{wer, {2024, 1, 1}}].reihen.push_back({zelle, AddWertart::Ist, std::move(werte)});
    }
    Status Lies(const PtDate& monat) {
        // Each reading gets a new cube, so nothing that an earlier one loaded can carry over
        // through it.
        return SetKennzahlen(gelesen, host.Kreis(), monat, *MakeRef<TWuerfel>());
    }
    std::vector<double> Werte() {
        std::vector<double> werte;
        // An account with the balance 0 is kept here, while one without a value in the month is
        // left out.
        for (const Liquiditaetskennzahl* kennzahl : gelesen.Alle())
            if (kennzahl->vorhanden) werte.push_back(kennzahl->wert);
        return werte;
    }
    // What the log tells since it was asked last.
    std::vector<PtString> Fehlendes() {
        const std::vector<PtString> texte = host.log.Texts(Severity::Warning);
        // The old count is where the new texts begin: after three warnings and then two more, the
        // second call returns the last two. This needs a log that only grows.
        return {texte.begin() + std::exchange(m_gefragt, std::ssize(texte)), texte.end()};
    }

    KostHost host;
    const std::uint32_t mandant = host.Mandant().GetMandantNr();
    Liquiditaetskennzahlen gelesen;

private:
    std::ptrdiff_t m_gefragt = 0;
};

TEST_F(Kennzahlen, AreThoseOfTheEndOfTheMonth) {
    Buche(mandant, 3000, {{2, 900}, {3, 0}, {12, 1200}, {13, 1300}});
    Buche(mandant, 3001, {{3, 5000}, {12, 6000}});
    Buche(mandant, 3002, {{3, -4000}, {12, -4500}});
    Buche(mandant, 3006, {{3, 250}}, "Anzahlungen");
    EXPECT_EQ(Lies({2024, 3, 31}), 0);
    EXPECT_THAT(Werte(), ElementsAre(0, 5000, -4000, 250)) << "an empty account is there, too";
    EXPECT_EQ(gelesen.bestaende[3].name, "Anzahlungen");
    EXPECT_EQ(gelesen.bestaende[2].name, "Kennzahl 3005");
    // December takes month 13 where a series has one (1300 instead of 1200) and month 12
    // otherwise. 3006 has no value then: it drops out without a warning, and its 250 of March does
    // not linger.
    EXPECT_EQ(Lies({2024, 12, 0}), 0);
    EXPECT_THAT(Werte(), ElementsAre(1300, 6000, -4500)) << "with the closing entries";
    EXPECT_THAT(Fehlendes(), IsEmpty());
}

TEST_F(Kennzahlen, WhatIsMissingIsNamedAndTheRestIsThere) {
    EXPECT_EQ(Lies({2024, 3, 31}), 1) << "without accounting";
    EXPECT_THAT(Fehlendes(),
                ElementsAre("Es gibt keine Daten des Rechnungswesens des Mandanten 10010 für 03.2024."));
    EXPECT_THAT(Werte(), IsEmpty());

    Buche(mandant, 3000, {{3, 900}});
    // A value of February does not stand in for March, so 3001 counts as missing although it has a
    // series.
    Buche(mandant, 3001, {{2, 5000}});
    EXPECT_EQ(Lies({2024, 3, 31}), 1);
    EXPECT_THAT(Werte(), ElementsAre(900));
    EXPECT_THAT(Fehlendes(), ElementsAre("Es fehlt die Kennzahl 3001 des Mandanten 10010 für 03.2024.",
                                         "Es fehlt die Kennzahl 3002 des Mandanten 10010 für 03.2024."));
    EXPECT_FALSE(gelesen.SindAngelegt());

    Buche(mandant, 3002, {{2, -4000}});
    EXPECT_EQ(Lies({2024, 3, 31}), 1);
    EXPECT_TRUE(gelesen.SindAngelegt()) << "only the month is missing";
}

TEST_F(Kennzahlen, AConsolidationHasThoseOfItsSubsidiaries) {
    for (const std::uint32_t nummer : {mandant, 20u, 30u}) {
        // The sums below follow from these: 900 + 20 + 30 = 950, three times 5000 and three times
        // -4000. The 7 of 3009 comes from client 30 alone.
        Buche(nummer, 3000, {{3, nummer == mandant ? 900 : nummer}});
        Buche(nummer, 3001, {{3, 5000}});
        Buche(nummer, 3002, {{3, -4000}});
    }
    Buche(30, 3009, {{3, 7}});
    TKostKreis& kreis = host.Kreis();
    // Client 40 has no accounting and causes the one warning; number 0 adds neither a value nor a
    // warning.
    for (const std::uint32_t nummer : {0u, 40u, 30u, 20u, mandant}) { // his other unit
        const auto tochter = MakeRef<KostKonsMandant>(*kreis.GetMandantBase());
        tochter->m_TopfKK = kreis.TopfId();
        tochter->m_ulNummer = nummer;
        ASSERT_EQ(tochter->Store(), 0);
    }
    EXPECT_EQ(Lies({2024, 3, 31}), 0);
    EXPECT_THAT(Werte(), ElementsAre(900, 5000, -4000)) << "it is none yet";

    ASSERT_EQ(kreis.SetKonsolidiert(true), 0);
    EXPECT_EQ(Lies({2024, 3, 31}), 1);
    EXPECT_THAT(Werte(), ElementsAre(950, 15000, -12000, 7));
    EXPECT_THAT(Fehlendes(),
                ElementsAre("Es gibt keine Daten des Rechnungswesens des Mandanten 40 für 03.2024."));
}

} // namespace
