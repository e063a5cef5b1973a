/*
 * Sends distribution keys, which assign accounts to the cost centres that receive, between two
 * units as files, as copies and by comparison with a model. Keys are made with Schluessel, and
 * Alle turns those of a unit into short texts, so that a test can compare the whole set at once.
 * Quelle is here the class of a key and not the source unit, which is host.Kreis(). Since keys of
 * one source must not overlap, the tests look closely at which key gives way and at what the log
 * says about those left out.
 */
#include "costcentres/stellenverwaltung.h"
#include "postings/verteilung.h"
#include "rows/zeilenstamm.h"
#include "stammdatei.h"

using models::verteilungsstamm;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Quelle = TKostVerteilung;

class Verteilungen : public Zeilenstamm {
protected:
    Verteilungen() {
        // Both units need row 900, since a row that the reading unit does not know is logged and
        // left out of the rule.
        for (const std::int32_t kreis : {0, 1}) Neu(900, "Stunden", TKostZeile::Statistik, kreis);
        for (const std::int32_t nummer : {10, 20}) {
            Ref<TKostStelle> stelle;
            EXPECT_EQ(Ziel().GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), nummer), 0);
        }
    }

    TKostKreis& Ziel() { return host.Kreis(1); }
    // The receivers are set for PtDate(0), the validity that reaches back to the beginning, so a
    // key without further dates has them throughout.
    void Schluessel(const Verteilkonten& konten, const std::vector<Empfaenger>& empfaenger = {{10}},
                    std::int32_t kreis = 0) {
        EXPECT_EQ(TKostVerteilungen(host.Kreis(kreis))
                      .CreateKostVerteilung(konten,
                                            [&](Quelle& neue) {
                                                neue.SetKstBezuege(empfaenger, PtDate(0));
                                                return Status();
                                            }),
                  0);
    }
    static Ref<Quelle> Finde(TBasisKostKreis& kreis, std::int32_t quelle, double konto,
                             double unterkonto = 0) {
        Ref<Quelle> schluessel;
        (void)TKostVerteilungen(kreis).DefinitionGet(schluessel.Out(), quelle, konto, unterkonto);
        return schluessel;
    }
    // Each with the first one that receives.
    static std::vector<PtString> Alle(TBasisKostKreis& kreis) {
        std::vector<PtString> texte;
        TKostVerteilungen alle(kreis);
        // Filtering by one source after another groups the texts as FIBU, LOHN and Unterkonto,
        // whatever the order in which the keys were made.
        for (const std::int32_t quelle : {Quelle::Fibukonto, Quelle::Lohnart, Quelle::MitUnterkonto}) {
            alle.Filter(quelle);
            for (const Ref<Quelle>& schluessel : Walk<Quelle>(alle)) {
                const std::vector<Empfaenger> empfaenger = schluessel->GetKstBezuege(PtDate(0));
                // 0 stands for a key without receivers, so "LOHN 50: 0" is a key that exists but
                // has none.
                texte.push_back(schluessel->GetKonten().GetText() + ": " +
                                (empfaenger.empty() ? 0 : empfaenger.front().kst));
            }
        }
        return texte;
    }
    void Alles();
};

// Keys of each kind with all that they can say.
void Verteilungen::Alles() {
    // The weights are a fraction that binary numbers hold exactly and a negative number, so both
    // must come back unchanged from their text.
    Schluessel({Quelle::Fibukonto, 4100, 4199, 0}, {{10, 0, 0.125}, {20, 0, -3}});
    Aendere(Finde(host.Kreis(), Quelle::Fibukonto, 4100), [](Quelle& key) {
        key.SetStufe(3);
        key.SetVerteilProps(PtDate(0), {900, 1, 2, 1});
        // A validity has to be created before its rule is set. The three rules differ, so mixing
        // up their dates would show.
        key.CreateNewValidityPerDate({2024, 7, 0});
        key.SetVerteilProps({2024, 7, 0}, {900, 2, 3, 3});
        key.CreateNewValidityPerDate({2025, 1, 0});
        key.SetVerteilProps({2025, 1, 0}, {0, 3, 1, 2, false, true});
        key.GetRecord().m_ulZeile = 900;
    });
    // A key may have no receivers at all, and has to arrive like that.
    Schluessel({Quelle::Fibukonto, 4200, 4200, 0}, {});
    Schluessel({Quelle::Lohnart, 50, 50, 0});
    // These two differ by their sub-account alone, and 4100 is also in the first key's range. They
    // do not collide, because sub-accounts and sources are kept apart.
    Schluessel({Quelle::MitUnterkonto, 4100, 4100, 5});
    Schluessel({Quelle::MitUnterkonto, 4100, 4100, 6});
}

} // namespace

// --- files

TEST_F(Verteilungen, SurviveTheWayIntoAFileAndBack) {
    Alles();
    const PtString datei = Geschrieben(verteilungsstamm, host.Kreis());
    ASSERT_EQ(Gelesen(verteilungsstamm, Ziel(), datei), 0);
    // Comparing the texts covers rules, dates and receivers together, including the order in which
    // the keys are written.
    EXPECT_EQ(Geschrieben(verteilungsstamm, Ziel()), datei);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

// In all the ways that older programs and people write them.
TEST_F(Verteilungen, AreReadFromFilesOfOthers) {
    ASSERT_EQ(Gelesen(verteilungsstamm, Ziel(), R"(<Verteilungsstamm>
        <Verteilung><Typ>Fibu</Typ><KontoLohnart>4100</KontoLohnart><Unterkonto>5</Unterkonto>
            <Bezugszeile>900</Bezugszeile><BetragMenge>Betrag</BetragMenge><Periode>Monat</Periode>
            <Wertebereich>Alles</Wertebereich><Unbekanntes><Nr>7</Nr></Unbekanntes>
            <empfKostenstellen>
                <Kostenstelle><Nr>20</Nr><Gewichtung>0,5</Gewichtung></Kostenstelle>
                <Stelle><Nr>10</Nr><Gewichtung/></Stelle>
            </empfKostenstellen></Verteilung>
        <Verteilung><Typ>Lohn</Typ><KontoLohnart>50</KontoLohnart>
            <Gültigkeitsbereich><Datum>Start</Datum><Bezugszeile>4711</Bezugszeile></Gültigkeitsbereich>
            <Gültigkeitsbereich><Datum>1.7.2024</Datum><AutoAufteilung>1</AutoAufteilung></Gültigkeitsbereich>
            </Verteilung>
        <Verteilung><Typ>Unterkonto</Typ><KontoLohnart>4100</KontoLohnart><Unterkonto>5</Unterkonto></Verteilung>
        </Verteilungsstamm>)"),
              0);
    // The first key is found without a sub-account, though the file gives it 5: the type Fibu does
    // not use one.
    const auto fibu = Finde(Ziel(), Quelle::Fibukonto, 4100), lohn = Finde(Ziel(), Quelle::Lohnart, 50);
    // The words Betrag, Monat and Alles become the numbers 2, 3 and 3.
    EXPECT_EQ(fibu->GetVerteilProps(PtDate(0)), (Verteilregel{900, 2, 3, 3}));
    // The receivers come back by number although the file has 20 first. "0,5" is read with its
    // decimal comma, and the empty weight gives 0. Both Kostenstelle and Stelle are accepted as
    // element names.
    EXPECT_THAT(fibu->GetKstBezuege(PtDate(0)), ElementsAre(Empfaenger{10, 0, 0}, Empfaenger{20, 0, 0.5}));
    // The second validity begins on 1 July, so the day before still follows the first rule.
    EXPECT_FALSE(lohn->GetVerteilProps({2024, 6, 30}).automatisch);
    EXPECT_TRUE(lohn->GetVerteilProps({2024, 7, 1}).automatisch);
    EXPECT_THAT(Alle(Ziel()), ElementsAre("FIBU 4100: 10", "LOHN 50: 0", "Unterkonto 4100/5: 0"));
    // The unknown row costs just that one entry: the key for wage type 50 is kept, as the list
    // above shows.
    EXPECT_EQ(host.log.Entries().size(), 1u);
    EXPECT_EQ(host.log.Entries().front().text,
              "Verteilung Lohn 50: \"4711\" ist als Bezugszeile nicht bekannt und bleibt außer Acht.");
}

// An account with two keys would have none, and stop the whole distribution.
TEST_F(Verteilungen, OfAnAccountThatHasOneAreNamedAndLeftOut) {
    // Receiver 1 marks the key that was there before, so "FIBU 6000: 1" proves that it was not
    // replaced by the file's key without receivers.
    Schluessel({Quelle::Fibukonto, 6000, 6000, 0}, {{1}}, 1);
    // The first entry gets in, and the next two overlap it, the third only at its end, 4600. 6000
    // is taken in the unit, while LOHN 4500 has another source and fits. Then come a sub-account
    // key without sub-account, a type in small letters, though "Fibu" is accepted elsewhere, an
    // empty account and a range that runs backwards.
    const std::pair<const char*, const char*> konten[] = {
        {"FIBU", "<KontoLohnart>4500</KontoLohnart><KontoLohnartBis>4600</KontoLohnartBis>"},
        {"FIBU", "<KontoLohnart>4000</KontoLohnart><KontoLohnartBis>4999</KontoLohnartBis>"},
        {"FIBU", "<KontoLohnart>4600</KontoLohnart>"},
        {"FIBU", "<KontoLohnart>6000</KontoLohnart>"},
        {"LOHN", "<KontoLohnart>4500</KontoLohnart>"},
        {"Unterkonto", "<KontoLohnart>4500</KontoLohnart>"},
        {"fibu", "<KontoLohnart>7000</KontoLohnart>"},
        {"FIBU", "<KontoLohnart/>"},
        {"FIBU", "<KontoLohnart>7500</KontoLohnart><KontoLohnartBis>7000</KontoLohnartBis>"},
    };
    PtString datei;
    for (const auto& [typ, elemente] : konten)
        datei += PtString("<Verteilung><Typ>") + typ + "</Typ>" + elemente + "</Verteilung>";
    // Reading succeeds although seven of the nine keys are left out. They share one file, so an
    // earlier key wins over a later one.
    ASSERT_EQ(Gelesen(verteilungsstamm, Ziel(), "<Verteilungsstamm>" + datei + "</Verteilungsstamm>"), 0);
    EXPECT_THAT(Alle(Ziel()), ElementsAre("FIBU 4500 - 4600: 0", "FIBU 6000: 1", "LOHN 4500: 0"));
    EXPECT_THAT(host.log.Texts(),
                ElementsAre(Mit("Verteilung FIBU 4000: Eine Verteilung konnte nicht importiert werden."),
                            Mit("FIBU 4600"), Mit("FIBU 6000"), Mit("Unterkonto 4500"), Mit("fibu 7000"),
                            Mit("Verteilung FIBU : "), Mit("FIBU 7500")));
}

TEST_F(Verteilungen, AreAllRefusedWhereSomethingCannotBeRead) {
    // One account has a letter O among its digits. A receiver without the element Gewichtung is
    // refused, whereas an empty one is read as 0.
    const std::pair<const char*, const char*> faelle[] = {
        {"<Stufe>zwei</Stufe>", "\"zwei\" ist als Stufe"},
        {"<KontoLohnartBis>41O0</KontoLohnartBis>", "41O0"},
        {"<Gültigkeitsbereich><Datum>Juli</Datum></Gültigkeitsbereich>", "Juli"},
        {"<empfKostenstellen><Kostenstelle><Gewichtung>1</Gewichtung></Kostenstelle></empfKostenstellen>",
         "Nr fehlt"},
        {"<empfKostenstellen><Kostenstelle><Nr>1</Nr></Kostenstelle></empfKostenstellen>",
         "Gewichtung fehlt"},
    };
    for (const auto& [elemente, grund] : faelle) {
        const auto verteilung = [](const char* konto, const char* weitere) {
            return PtString("<Verteilung><Typ>FIBU</Typ><KontoLohnart>") + konto + "</KontoLohnart>" +
                   weitere + "</Verteilung>";
        };
        // The key for 1000 is good and stands first, so an empty unit afterwards shows that it is
        // taken back with the bad one.
        EXPECT_NE(Gelesen(verteilungsstamm, Ziel(),
                          "<Verteilungsstamm>" + verteilung("1000", "") + verteilung("2000", elemente) +
                              "</Verteilungsstamm>"),
                  0);
        EXPECT_THAT(host.log.Texts().back(), Mit(grund));
        EXPECT_THAT(Alle(Ziel()), IsEmpty()) << elemente;
    }
}

// --- models

TEST_F(Verteilungen, AreCopiedAsAWhole) {
    Alles();
    for (int i = 0; i < 2; ++i) { // the second time all are there
        // Keys may replace equal ones, so unlike cost centres they can be copied into a unit that
        // already has them.
        ASSERT_EQ(Kopiert(verteilungsstamm, Ziel(), host.Kreis()), 0);
        EXPECT_EQ(Geschrieben(verteilungsstamm, Ziel()), Geschrieben(verteilungsstamm, host.Kreis()));
        EXPECT_THAT(host.log.Texts(), IsEmpty());
    }
}

// A key of the model replaces the unit's keys that the model covers completely, even if it takes
// two: 4000 to 4499 and 4500 to 4999 together replace 4000 to 4999. Where an own key reaches
// further, the model's key stays away as a whole. 4000 to 4999 meets 4900 to 5100, so even the
// single 4000, which it would cover, keeps its key.
TEST_F(Verteilungen, ReplaceThoseOfTheSameAccounts) {
    const struct {
        const char* wie;
        std::vector<Verteilkonten> eigene, modell;
        // The unit's keys have receiver 2 and the model's receiver 1, so the number after the
        // colon tells whose key is left.
        std::vector<PtString> danach;
        // The number of the model's keys that stay away, each of which is logged.
        std::size_t genannte = 0;
    } faelle[] = {
        {"the unit's own accounts keep their key",
         {{0, 4000, 4000}, {0, 4985, 4989}},
         {{0, 4000, 4000}, {0, 4100, 4100}},
         {"FIBU 4000: 1", "FIBU 4100: 1", "FIBU 4985 - 4989: 2"}},
        {"a range for single accounts",
         {{0, 4000, 4000}, {0, 4200, 4200}},
         {{0, 4000, 4999}},
         {"FIBU 4000 - 4999: 1"}},
        {"two ranges for one",
         {{0, 4000, 4999}},
         {{0, 4000, 4499}, {0, 4500, 4999}},
         {"FIBU 4000 - 4499: 1", "FIBU 4500 - 4999: 1"}},
        {"a single account for a part of a range",
         {{0, 4000, 4999}},
         {{0, 4100, 4100}},
         {"FIBU 4000 - 4999: 2"},
         1},
        {"one that stays away replaces nothing",
         {{0, 4000, 4000}, {0, 4900, 5100}},
         {{0, 4000, 4999}},
         {"FIBU 4000: 2", "FIBU 4900 - 5100: 2"},
         1},
        {"sources and sub-accounts are apart",
         {{1, 4000, 4000}, {2, 4000, 4000, 5}, {2, 4000, 4000, 6}},
         {{0, 4000, 4000}, {2, 4000, 4000, 6}},
         {"FIBU 4000: 1", "LOHN 4000: 2", "Unterkonto 4000/5: 2", "Unterkonto 4000/6: 1"}},
    };
    for (const auto& [wie, eigene, modell, danach, genannte] : faelle) {
        SCOPED_TRACE(wie);
        // The cases share one host, so keys of the case before would collide with the new ones.
        for (const std::int32_t kreis : {0, 1})
            ASSERT_EQ(TKostVerteilungen(host.Kreis(kreis)).DeleteAll(), 0);
        for (const Verteilkonten& konten : eigene) Schluessel(konten, {{2}}, 1);
        for (const Verteilkonten& konten : modell) Schluessel(konten, {{1}});
        const std::vector<PtString> vorher = Alle(Ziel());
        // The flag Konten changes no key. The log is counted only after this run, so that its
        // texts do not mix with those of the next.
        ASSERT_EQ(Abgeglichen(verteilungsstamm, Ziel(), host.Kreis(), models::Abgleich::Konten), 0);
        EXPECT_EQ(Alle(Ziel()), vorher);
        const std::size_t zeilen = host.log.Texts().size();
        ASSERT_EQ(Abgeglichen(verteilungsstamm, Ziel(), host.Kreis(), models::Abgleich::Verteilungen), 0);
        EXPECT_EQ(Alle(Ziel()), danach);
        // Besides the keys that stay away, a run adds exactly one more text in each of these
        // cases, however many keys it replaces.
        EXPECT_EQ(host.log.Texts().size() - zeilen, genannte + 1);
    }
}
