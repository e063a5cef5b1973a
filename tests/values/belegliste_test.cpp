/*
 * Checks how lists of vouchers are sorted, condensed, searched and explained. The first tests
 * build lists by hand. The later ones post vouchers in batches or set up postings in the financial
 * accounting, then ask the cost accounting for them by a question with period, cost centres, rows
 * and kind. A question yields either stored records or display lines, and a report cell is traced
 * to the lines behind it. Users' rights cut down both kinds of answer.
 */
#include "corestore/sharedrecords.h"
#include "jahr.h"
#include "kompakt.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "rows/kontenbereiche.h"
#include "values/belegliste.h"
#include "values/kostumlage.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

using Liste = TKostBelegContainer;

// --- lines without database

Ref<TKostBelegInfoExt> Zeile(Belegwerte werte) {
    return MakeRef<TKostBelegInfoExt>(std::move(werte));
}

// The text is used as the name of a line, so the order of a list can be compared as a string.
std::vector<std::string> Texte(Liste& liste) {
    std::vector<std::string> texte;
    for (const Ref<TAbstractBeleg>& beleg : liste.GetList()) {
        PtString text;
        (void)beleg->GetText(text);
        texte.push_back(text.Utf8());
    }
    return texte;
}

} // namespace

TEST(Belegsortierung, FollowsTheColumnThatTheUserChooses) {
    // The texts a to f name the lines and are also their original order, which shows whether equal
    // lines keep their places.
    const Belegwerte werte[] = {
        {.buchungsdatum{2024, 2, 0},
         .nummer = "12",
         .text = "a",
         .kst = 20,
         .kostenart = 5,
         .betrag = -500,
         .prozent = 9},
        {.buchungsdatum{2024, 1, 0},
         .nummer = "A7",
         .text = "b",
         .kst = 30,
         .kostenart = 4,
         .betrag = 300,
         .prozent = -10},
        {.buchungsdatum{2024, 2, 0}, .nummer = "3", .text = "c", .kst = 10, .kostenart = 7, .betrag = 800},
        {.buchungsdatum{2023, 12, 0}, .nummer = "7B", .text = "d", .kst = 20, .kostenart = 4, .betrag = 0.5},
        {.buchungsdatum{2024, 1, 0}, .nummer = "", .text = "e", .kst = 10, .kostenart = 8, .kstName = "Büro"},
        {.nummer = "99999999999999999999", .text = "f", .kst = 40, .kstName = "Bus"},
    };
    // Amounts and percentages sort by size without sign: 0, 0, 0.5, 300, -500, 800 gives "efdbac".
    // Equal lines keep their order in both directions, so descending is not simply the reverse: e
    // still stands before f in "cabdef". Voucher numbers go empty first, then pure digits by
    // value, then the rest as text, and 20 digits must not overflow. An unknown column changes
    // nothing.
    const struct {
        std::int32_t spalte;
        std::string aufsteigend, absteigend;
    } faelle[] = {
        {Liste::Betrag, "efdbac", "cabdef"},
        {Liste::Buchungstext, "abcdef", "fedcba"},
        {Liste::Belegnummer, "ecafdb", "bdface"},
        {Liste::Buchungsdatum, "fdbeac", "acbedf"},
        {Liste::BuchungsdatumKostenstelle, "fdebca", "acbedf"},
        {Liste::KostenstelleKostenart, "cedabf", "fbadec"},
        {Liste::Prozent, "cdefab", "bacdef"},
        {Liste::NameKostenstelle, "abcdef", "feabcd"},
        {Liste::Konto, "abcdef", "abcdef"}, // nobody has one
        {4711, "abcdef", "abcdef"},
    };
    for (const auto& fall : faelle) {
        for (const bool absteigend : {false, true}) {
            Liste liste;
            // A new list for each run, since sorting an already sorted one would hide how equal
            // lines are treated.
            for (const Belegwerte& each : werte) liste.GetList().push_back(Zeile(each));
            liste.SortBelege(absteigend, fall.spalte, true);
            std::string folge;
            for (const std::string& text : Texte(liste)) folge += text;
            EXPECT_EQ(folge, absteigend ? fall.absteigend : fall.aufsteigend) << fall.spalte;
        }
    }
}

TEST(Belegverdichtung, AddsUpWhatLinesHaveInCommon) {
    Liste liste;
    liste.GetList() = {
        Zeile({.buchungsdatum{2024, 1, 0},
               .kst = 10,
               .kostenart = 4,
               .kstName = "Büro",
               .betrag = 1,
               .prozent = 60}),
        Zeile({.buchungsdatum{2024, 2, 0}, .kst = 20, .kostenart = 4, .betrag = 2, .prozent = 30}),
        Zeile({.buchungsdatum{2024, 1, 0}, .kst = 10, .kostenart = 5, .betrag = 4, .prozent = 10}),
    };
    // What the line shares, and its amount; -1 for what it does not tell.
    const auto verdichtet = [&](std::int32_t spalte) {
        Liste summen;
        liste.KomprimiereListBelege(summen, spalte);
        std::vector<std::vector<double>> zeilen;
        for (const Ref<TAbstractBeleg>& summe : summen.GetList()) {
            // Starts at -1 because 0 is a possible answer, so a getter that leaves its argument
            // alone can be told from one that writes 0.
            KontoNummer kst = -1, art = -1;
            PtDate datum{0};
            double betrag = 0, prozent = 0;
            (void)summe->GetKostenstelle(kst);
            (void)summe->GetKostenart(art);
            (void)summe->GetProzent(prozent);
            EXPECT_EQ(summe->GetBetrag(betrag), 0);
            zeilen.push_back({kst.ToDouble(), art.ToDouble(), betrag, prozent,
                              summe->GetBuchungsDatum(datum).Ok() ? datum.m_bMonat : -1.0});
        }
        return zeilen;
    };
    using Z = std::vector<double>;
    // Cost centre 10 adds 1 and 4 but keeps 60 percent, not 70. It shows January because both its
    // lines lie there.
    EXPECT_THAT(verdichtet(Liste::Kostenstelle), ElementsAre(Z{10, 0, 5, 60, 1}, Z{20, 0, 2, 30, 2}));
    // Row 4 has lines from January and February, so the sum tells no month, while row 5 has one
    // line and keeps its own. Percentages are given up unless the sum is by cost centre.
    EXPECT_THAT(verdichtet(Liste::Kostenart), ElementsAre(Z{-1, 4, 3, 0, -1}, Z{-1, 5, 4, 0, 1}));
    EXPECT_THAT(verdichtet(Liste::Buchungsdatum), ElementsAre(Z{-1, 0, 5, 0, 1}, Z{-1, 0, 2, 0, 2}));
    EXPECT_EQ(verdichtet(Liste::Konto).size(), 1u) << "none has an account";
    // No line has a voucher date either, yet here the three stay apart instead of falling into one
    // sum.
    EXPECT_EQ(verdichtet(Liste::Belegdatum).size(), 3u);

    Liste summen; // a second list joins the lines of the first
    liste.KomprimiereListBelege(summen, Liste::Kostenstelle);
    liste.KomprimiereListBelege(summen, Liste::Kostenstelle);
    summen.RechneSaldo();
    // Both passes add 7 to the same two cost centres, so the count stays 2 and the balance doubles
    // to 14.
    EXPECT_EQ(std::pair(summen.GetCount(), summen.saldo), std::pair(2, 14.0));
}

namespace {

// --- posted vouchers

class Belege : public Jahr {
protected:
    Belege() {
        for (const std::int32_t kst : {1, 2, 3}) Stelle(kst);
        Kostenarten({10, 11});
    }

    // Posted with its cost centre's other vouchers of the month; `change` sets what is special.
    Ref<KostBeleg> Buche(PtDate monat, std::uint32_t kst, std::uint32_t zeile, double betrag,
                         const std::function<void(KostBeleg&)>& change = {}) {
        const std::uint32_t jahr = Wj(monat.m_sJahr)->TopfId();
        // Batch and voucher carry the same year and month, and storing the batch stores the
        // voucher with it.
        const auto stapel = MakeRef<KostBuchungsStapel>(host.Base());
        stapel->m_TopfIDWJ = jahr;
        stapel->m_Buchungsdatum = monat;
        const auto beleg = MakeRef<KostBeleg>(host.Base());
        beleg->m_TopfIDWJ = jahr;
        beleg->m_Buchungsdatum = monat;
        beleg->m_KostenStelle = kst;
        beleg->m_KostenArt = zeile;
        beleg->m_Betrag = betrag;
        // 1 marks an amount. Tests set 4 for a quantity, which then stands in the same amount
        // field.
        beleg->m_WerteArt = 1;
        // Vouchers with 0 here are not found by the questions below.
        beleg->m_Aktualisiert = 1;
        // Runs after the defaults so that it can replace any of them, and before the voucher joins
        // the batch and is stored.
        if (change) change(*beleg);
        stapel->m_setKostBelege.Append(*beleg);
        EXPECT_EQ(stapel->Store(), 0);
        return beleg;
    }

    // The amounts, in the order of the answer.
    Monate Gefunden(const Belegfrage& frage) {
        PtOnDemandSet<KostBeleg> belege;
        EXPECT_EQ(host.Kreis().GetBelege(frage, belege), 0);
        Monate betraege;
        for (const Ref<KostBeleg>& beleg : belege) betraege.push_back(beleg->m_Betrag);
        return betraege;
    }
    static Monate Betraege(Liste& liste) {
        Monate betraege;
        // Each line adds one entry, which stays 0 if the getter writes nothing, so amounts and
        // lines keep the same positions.
        for (const Ref<TAbstractBeleg>& beleg : liste.GetList())
            (void)beleg->GetBetrag(betraege.emplace_back());
        return betraege;
    }
    // Of a report's cell.
    Monate Zelle(std::uint32_t kst, std::uint32_t zeile, const PtDate& von = {2024, 1, 0},
                 const PtDate& bis = {2024, 12, 0}) {
        Liste liste;
        // Success is expected even for a cell with no vouchers. Tests that expect a refusal must
        // call GetAllBelege themselves.
        EXPECT_EQ(host.Kreis().GetAllBelege(kst, zeile, {.von = von, .bis = bis}, liste), 0);
        return Betraege(liste);
    }
};

} // namespace

TEST_F(Belege, ShowTheirOwnCurrencyAndAddUpInHomeCurrency) {
    const auto buchung = MakeRef<FibuBuchung>(host.Base());
    buchung->m_dKonto = 70001;
    ASSERT_EQ(buchung->Store(), 0);
    // 100 in foreign currency is worth 90 at home. The two values differ so that a mix-up in the
    // list or in its balance shows.
    Buche({2024, 1, 0}, 1, 10, 90, [&](KostBeleg& beleg) {
        beleg.m_WaehrungsBetrag = 100;
        beleg.m_dKonto = 4200;
        beleg.m_Link = "beleg://7";
        beleg.m_Quelle.SetReference(buchung.Get());
    });
    Buche({2024, 1, 0}, 1, 11, 12, [](KostBeleg& beleg) { beleg.m_WerteArt = 4; });
    Buche({2024, 1, 0}, 1, 11, 10, [](KostBeleg& beleg) { beleg.m_dKonto = 4200; });

    Liste liste;
    ASSERT_EQ(host.Kreis().GetBelege({.bis{2024, 1, 0}, .art = Belegfrage::Alle}, liste), 0);
    // The foreign 100 is shown, not the 90, and the quantity has no amount. It comes last although
    // it was posted second.
    EXPECT_THAT(Betraege(liste), ElementsAre(100, 10, 0));
    liste.RechneSaldo();
    // 90 + 10 in home currency. That it equals the foreign amount of the first line is chance;
    // adding the shown amounts would give 110.
    EXPECT_EQ(liste.saldo, 100);
    EXPECT_TRUE(liste.HasBelegLink());

    KontoNummer konto = 1;
    double menge = -1;
    // The opposite account comes from the posting that the voucher names as its source. The line
    // at index 1 has no source and so answers Failed further down.
    EXPECT_EQ(liste.GetList()[0]->GetGegenKonto(konto), 0);
    EXPECT_EQ(konto.ToDouble(), 70001);
    // An amount has no quantity, while the line posted with kind 4 gives its 12 here.
    EXPECT_EQ(liste.GetList()[0]->GetMenge(menge), Status::Failed);
    EXPECT_EQ(liste.GetList()[2]->GetMenge(menge), 0);
    EXPECT_EQ(menge, 12);
    EXPECT_EQ(liste.GetList()[1]->GetGegenKonto(konto), Status::Failed);

    std::map<Liste::Saldenschluessel, double> salden;
    EXPECT_EQ(liste.GetKStKTrSaldo(salden), 0);
    using Schluessel = Liste::Saldenschluessel;
    // Balances are kept by month, account, row and cost centre, again in home currency. The
    // quantity has an entry of its own under account 0, with a balance of 0.
    EXPECT_THAT(salden, ElementsAre(Pair(Schluessel{{2024, 1, 0}, 0, 11, 1, 0}, 0), // the quantity
                                    Pair(Schluessel{{2024, 1, 0}, 4200, 10, 1, 0}, 90),
                                    Pair(Schluessel{{2024, 1, 0}, 4200, 11, 1, 0}, 10)));
    // A list without lines is reported as a failure, not as an empty set of balances.
    EXPECT_EQ(Liste().GetKStKTrSaldo(salden), Status::Failed);
}

TEST_F(Belege, AreFoundByTimeCostCentreRowAndKind) {
    // Cost centre 4 carries its values forward from year to year, which matters for questions
    // without a start.
    Aendere(Stelle(4), [](TKostStelle& stelle) { stelle.SetVortrag(true); });
    // Each amount is a different power of two, so it names its voucher in the expected answers.
    Buche({2023, 10, 0}, 1, 10, 1);
    Buche({2023, 11, 0}, 1, 10, 2);
    Buche({2023, 12, 0}, 4, 11, 4);
    Buche({2024, 1, 0}, 1, 11, 8);
    Buche({2024, 2, 0}, 2, 10, 16, [](KostBeleg& beleg) { beleg.m_dKonto = 4200; });
    Buche({2024, 2, 0}, 3, 10, 32, [](KostBeleg& beleg) { beleg.m_WerteArt = 4; });
    Buche({2024, 3, 0}, 1, 10, 64);
    // Lies in February at a cost centre and row that are asked for, but is not marked as updated,
    // so 128 must not turn up in any answer.
    Buche({2024, 2, 0}, 1, 10, 128, [](KostBeleg& beleg) { beleg.m_Aktualisiert = 0; });

    using N = std::vector<std::uint32_t>;
    // Days within a month do not matter: a question from 5 November still finds the voucher posted
    // for November as a whole.
    const PtDate nov{2023, 11, 5}, feb{2024, 2, 28}, leer{0};
    // Answers are ordered by cost centre and row, hence 2, 8, 16, 4, unless the order by origin is
    // asked for. Without a start, the year of the end counts, so 1 and 2 from 2023 are left out
    // while the 4 at cost centre 4 comes along. An empty list of cost centres means none, a list
    // not given means no limit.
    const struct {
        const char* what;
        Belegfrage frage;
        Monate betraege;
    } faelle[] = {
        {"over the turn of the year", {.von = nov, .bis = feb}, {2, 8, 16, 4}},
        {"one month", {.von = feb, .bis = feb}, {16}},
        {"only values carried forward go back behind the year", {.bis = feb}, {8, 16, 4}},
        {"quantities", {.von = nov, .bis = feb, .art = Belegfrage::NurMengen}, {32}},
        {"all kinds", {.von = feb, .bis = feb, .art = Belegfrage::Alle}, {16, 32}},
        {"one account", {.von = nov, .bis = feb, .konto = 4200}, {16}},
        {"some cost centres and rows",
         {.stellen = N{1, 2}, .zeilen = N{10}, .von = nov, .bis = feb},
         {2, 16}},
        {"none of the cost centres", {.stellen = N{}, .von = nov, .bis = feb}, {}},
        {"by origin, year by year",
         {.von = nov, .bis = feb, .folge = Belegfrage::NachHerkunft},
         {2, 4, 8, 16}},
    };
    for (const auto& fall : faelle) EXPECT_EQ(Gefunden(fall.frage), fall.betraege) << fall.what;

    PtOnDemandSet<KostBeleg> belege;
    // Nothing was set up for 2025, and that is a failure rather than an empty answer. The set must
    // still be left empty.
    EXPECT_EQ(host.Kreis().GetBelege({.bis{2025, 1, 0}}, belege), Status::Failed);
    EXPECT_TRUE(belege.IsEmpty());
}

TEST_F(Belege, AreFoundByWhatSomebodyRemembers) {
    const auto buche = [&](const PtDate& tag, std::uint32_t kst, double betrag, const char* text) {
        // Posted for the month, while the exact day is kept as the voucher date, by which a search
        // sorts its finds.
        Buche(tag.Monat(), kst, 10, betrag, [&](KostBeleg& beleg) {
            beleg.m_BelegDatum = tag;
            beleg.m_BuchungsText = text;
        });
    };
    buche({2024, 2, 9}, 1, 1, "Stahlblech");
    buche({2024, 2, 5}, 2, 2, "EDELSTAHL");
    // Cost centre 0 stands for a voucher not yet assigned. A search must find it too.
    buche({2024, 1, 7}, 0, 4, "Stahl, noch zu verteilen");
    buche({2024, 1, 8}, 1, 8, "Holz");
    const Belegfrage stahl{.von{2024, 1, 0}, .bis{2024, 12, 0}, .suche = "stahl"};
    // The search ignores case and looks inside words, so "EDELSTAHL" is found. By voucher date the
    // order is 7 January, 5 February, 9 February.
    EXPECT_EQ(Gefunden(stahl), (Monate{4, 2, 1}));
    Belegfrage erste = stahl, anStelle = stahl;
    // The limit takes the first finds in that order, so 4 and 2 remain.
    erste.hoechstens = 2;
    EXPECT_EQ(Gefunden(erste), (Monate{4, 2}));
    // Naming a cost centre also shuts out the voucher that is not yet assigned.
    anStelle.stellen = {1};
    EXPECT_EQ(Gefunden(anStelle), Monate{1});

    Ref<TKostStelle> sichtbar;
    ASSERT_EQ(host.Kreis().GetStelle(sichtbar.Out(), 2), 0);
    // Cost centre 2 is the only one opened to Berta, so the unassigned voucher is hidden from her
    // as well.
    ASSERT_EQ(sichtbar->SetAllowedUsers({"Berta"}), 0);
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    const LogRecorder log;
    EXPECT_EQ(Gefunden(stahl), Monate{2});
    EXPECT_THAT(log.Texts(Severity::Warning), IsEmpty()) << "whether others have it is nobody's business";
}

TEST_F(Belege, AreAskedForRangesOfCostCentresAndRows) {
    TKostKreis& kreis = host.Kreis();
    // A group of cost centres, which takes no vouchers itself and so is missing from the answers
    // below.
    Stelle(5, {1, 2});
    // 6 is settled from January on, 7 from March on. The choices below differ in how they treat
    // these two at the given month.
    Aendere(Stelle(6), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 1, 0}); });
    Aendere(Stelle(7), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 3, 0}); });
    // Among the allocations only one entered by hand can take vouchers. That is why 20 appears
    // below but neither 21 nor the statistical row 22.
    Aendere(Zeile<TKostUmlage>(20, TKostZeile::Umlage),
            [](TKostUmlage& umlage) { umlage.SetUmlVerfahren(TKostUmlage::Manuell); });
    Zeile<TKostUmlage>(21, TKostZeile::Umlage);
    Zeile(22, TKostZeile::Statistik);

    EXPECT_THAT(kreis.Belegzeilen(""), ElementsAre(10, 11, 20));
    EXPECT_THAT(kreis.Belegzeilen("11-30"), ElementsAre(11, 20));
    // The answer is sorted and names 2 only once. What follows the 0 is ignored, so neither 0-7
    // nor 6 adds anything.
    EXPECT_THAT(kreis.Belegstellen("3;1-2;2;0-7;6"), ElementsAre(1, 2, 3)) << "0 ends the text";
    // A text that cannot be read selects nothing. It must not be treated like an empty one, which
    // selects everything suitable.
    EXPECT_THAT(kreis.Belegstellen("x"), IsEmpty());
    const PtDate maerz{2024, 3, 31};
    // The number chooses by settlement at the given month: 0 takes settled and open ones, 1 the
    // open, 2 the settled, 3 those whose settlement begins in that very month. So 7 is still open
    // in February, and 6, settled since January, is missing from the last answer.
    EXPECT_THAT(kreis.Belegstellen("", 0, maerz), ElementsAre(1, 2, 3, 6, 7));
    EXPECT_THAT(kreis.Belegstellen("", 1, maerz), ElementsAre(1, 2, 3));
    EXPECT_THAT(kreis.Belegstellen("", 1, {2024, 2, 0}), ElementsAre(1, 2, 3, 7));
    EXPECT_THAT(kreis.Belegstellen("", 2, maerz), ElementsAre(6, 7));
    EXPECT_THAT(kreis.Belegstellen("", 3, maerz), ElementsAre(7));
}

TEST_F(Belege, ExplainEachCellOfAReport) {
    Stelle(5, {2, 3});
    Kennzahl(30, "Addition(Z10,Z11)");
    Kennzahl(31, "Division(Z10,Z11)");
    Buche({2024, 1, 0}, 1, 10, 1);
    Buche({2024, 1, 0}, 2, 10, 2);
    Buche({2024, 2, 0}, 2, 11, 4);
    Buche({2024, 2, 0}, 3, 11, 8);
    EXPECT_THAT(Zelle(2, 10), ElementsAre(2));
    EXPECT_THAT(Zelle(5, 11), ElementsAre(4, 8));
    // Cost centre 5 stands for 2 and 3, and row 30 for 10 and 11, so the cell opens into the
    // vouchers of four cells, one of them empty.
    EXPECT_THAT(Zelle(5, 30), ElementsAre(2, 4, 8));
    EXPECT_THAT(Zelle(Gesamt, 30, {2024, 1, 0}, {2024, 1, 0}), ElementsAre(1, 2));
    // 0 for the cost centre and the row sets no limit.
    EXPECT_THAT(Zelle(0, 0), ElementsAre(1, 2, 4, 8));
    // An unknown cost centre gives an empty list, not an error.
    EXPECT_THAT(Zelle(9, 10), IsEmpty());

    Liste liste;
    // Vouchers can explain a sum but not a quotient, so this cell is refused and the list stays
    // empty.
    EXPECT_NE(host.Kreis().GetAllBelege(1, 31, {.bis{2024, 1, 0}}, liste), 0);
    EXPECT_EQ(liste.GetCount(), 0);
}

TEST_F(Belege, OfHiddenCostCentresAreHiddenToo) {
    const auto bereich = Stelle(5, {1, 2});
    Aendere(Zeile<TKostUmlage>(20, TKostZeile::Umlage),
            [](TKostUmlage& umlage) { EXPECT_EQ(umlage.SetQuelleKstNr(1), 0); });
    Buche({2024, 1, 0}, 1, 10, 1);
    Buche({2024, 1, 0}, 2, 10, 2);
    Setze(1, 20, {-100});
    Setze(2, 20, {100});
    Ref<TKostStelle> sichtbar;
    ASSERT_EQ(host.Kreis().GetStelle(sichtbar.Out(), 2), 0);
    // Berta may see the group 5 and its member 2 but not member 1, so a cell of 5 belongs to her
    // only in part.
    for (const auto& stelle : {sichtbar, bereich}) ASSERT_EQ(stelle->SetAllowedUsers({"Berta"}), 0);
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");

    // A cell that she may see in full must not raise a warning, otherwise the warnings counted
    // below would mean nothing.
    EXPECT_THAT(Zelle(2, 10), ElementsAre(2));
    EXPECT_THAT(host.log.Texts(Severity::Warning), IsEmpty()) << "nothing is missing";
    // Each of these cells loses something to the missing rights. In the last one she sees the 100
    // her cost centre received, but not the line for what cost centre 1 gave away.
    const struct {
        std::uint32_t kst, zeile;
        Monate betraege;
    } zellen[] = {{1, 10, {}}, {5, 10, {2}}, {0, 0, {2}}, {2, 20, {100}}};
    std::size_t gesagt = 0;
    for (const auto& [kst, zeile, betraege] : zellen) {
        EXPECT_EQ(Zelle(kst, zeile), betraege) << kst << " " << zeile;
        // Exactly one warning more per cell, however many vouchers were held back.
        EXPECT_EQ(host.log.Texts(Severity::Warning).size(), ++gesagt) << kst << " " << zeile;
    }
    EXPECT_EQ(Gefunden({.bis{2024, 1, 0}}), Monate{2});
    Liste liste;
    // The source of the allocation is hidden from her, so its cost types are refused altogether.
    EXPECT_EQ(host.Kreis().FillListSubUmlagen(1, 20, {2024, 1, 0}, {2024, 1, 0}, liste), Status::Failed);
    EXPECT_EQ(liste.GetCount(), 0);
}

// Cost centre 1 gives 100 in January: 60 to 2 and 40 to 3.
TEST_F(Belege, FollowAnAllocationToTheCostTypesOfItsSource) {
    const auto umlage = Zeile<TKostUmlage>(20, TKostZeile::Umlage);
    Aendere(umlage, [](TKostUmlage& neu) { EXPECT_EQ(neu.SetQuelleKstNr(1), 0); });
    Setze(1, 10, {75});
    // Row 11 gets its 25 in two parts, 20 here and 5 in the next call, so the expected lines also
    // show that both parts are counted.
    Setze(1, 11, {20}, Wertindex::Ist, 2024, 0);
    // The 0.0005 in February, here and at cost centre 2, is too small to be an amount and must not
    // bring a line or change a sum.
    Setze(1, 11, {5, 0.0005});
    Setze(1, 20, {-100});
    Setze(2, 20, {60, 0.0005});
    Setze(3, 20, {40});

    Liste liste;
    ASSERT_EQ(host.Kreis().GetAllBelege(2, 20, {.von{2024, 1, 0}, .bis{2024, 6, 0}}, liste), 0);
    // The sum given away comes first, then the share of each receiver, although only the cell of
    // cost centre 2 was asked for.
    EXPECT_THAT(Betraege(liste), ElementsAre(-100, 60, 40));
    EXPECT_EQ(Texte(liste)[0], "Summe abgegebener Werte");
    double prozent = 0;
    // 60 of the 100 given away.
    EXPECT_EQ(liste.GetList()[1]->GetProzent2(prozent), 0);
    EXPECT_EQ(prozent, 60);

    Liste anteile;
    // The second step needs both figures from the first: what the source gave away in total, and
    // how much of it went to the receiver in question.
    anteile.abgegeben = liste.abgegeben;
    anteile.verteilt = 60;
    ASSERT_EQ(host.Kreis().FillListSubUmlagen(1, 20, {2024, 1, 0}, {2024, 2, 0}, anteile), 0);
    std::vector<std::vector<double>> zeilen;
    for (const Ref<TAbstractBeleg>& beleg : anteile.GetList()) {
        const Belegwerte& werte = beleg.As<TKostBelegInfoExt>()->werte;
        zeilen.push_back(
            {werte.kostenart.ToDouble(), werte.betrag, werte.prozent, werte.betrag2, werte.prozent2});
    }
    using Z = std::vector<double>;
    // Each row holds cost type, amount at the source, the receiver's percentage, the receiver's
    // part and the share in the whole. Row 10 has 75 of 100, and 60 percent of 75 is 45; row 11
    // gives 15. The closing line adds up to the 60 and carries 1,000,000,000 plus the allocation's
    // row as its number.
    EXPECT_THAT(zeilen, ElementsAre(Z{10, 75, 60, 45, 75}, Z{11, 25, 60, 15, 25},
                                    Z{1'000'000'020, 100, 60, 60, 100}));

    Liste halbe; // 75 % and 25 % of 33.30 are 24.975 and 8.325
    halbe.abgegeben = liste.abgegeben;
    halbe.verteilt = 33.3;
    ASSERT_EQ(host.Kreis().FillListSubUmlagen(1, 20, {2024, 1, 0}, {2024, 1, 0}, halbe), 0);
    std::vector<double> cents;
    for (const Ref<TAbstractBeleg>& beleg : halbe.GetList())
        cents.push_back(beleg.As<TKostBelegInfoExt>()->werte.betrag2);
    // Rounded singly, the parts would be 24.98 and 8.33, together one cent too many. The second
    // gives it up so that the lines add up to the total.
    EXPECT_THAT(cents, ElementsAre(24.98, 8.32, 33.3));

    Liste falsch; // nobody knows what was given away
    falsch.verteilt = 60;
    // The code differs from the plain failure below, and the list still holds a line with the -100
    // of the source.
    EXPECT_EQ(host.Kreis().FillListSubUmlagen(1, 20, {2024, 1, 0}, {2024, 1, 0}, falsch), -2);
    EXPECT_EQ(falsch.GetList().back().As<TKostBelegInfoExt>()->werte.betrag, -100);
    EXPECT_EQ(host.Kreis().FillListSubUmlagen(9, 20, {2024, 1, 0}, {2024, 1, 0}, falsch), Status::Failed);
}

// The financial accounting keeps the postings, so there is one cost centre only.
class KompakteBelege : public Jahr {
protected:
    KompakteBelege() {
        Kostenarten({10});
        Ref<TKontenbereich> bereich;
        // Accounts 4200 to 4299 belong to row 10. Account 4300 in the test data lies outside and
        // belongs to no row.
        EXPECT_EQ(TKontenbereiche(host.Kreis()).CreateKontenbereich(10, 0, 4200, 4299, bereich.Out()), 0);
    }

    using Buchungen = std::vector<Rechnungswesen::Buchung>;
    // The start of the year is the key that ties the two entries together, so both must get the
    // same date. A posting is period, account and amount, where period 1 is the first month of
    // that year, whatever its name.
    void Fibujahr(const PtDate& beginn, const PtDate& ende, const Buchungen& buchungen) {
        host.fibu.stamm[mandant].jahre.push_back({beginn, ende});
        host.fibu.jahre[{mandant, beginn}].buchungen = buchungen;
    }
    double Summe(std::uint32_t row, const Belegfrage& frage) {
        Liste liste;
        EXPECT_EQ(host.Kreis().GetAllBelege(1, row, frage, liste), 0);
        liste.RechneSaldo();
        return liste.saldo;
    }

    const std::uint32_t mandant = host.Mandant().GetMandantNr();
};

TEST_F(KompakteBelege, ComeFromTheFinancialAccounting) {
    Fibujahr({2023, 1, 1}, {2023, 12, 31}, {{12, 4200, 1}, {13, 4200, 2}, {11, 4200, 4}});
    Fibujahr({2024, 1, 1}, {2024, 12, 31}, {{1, 4200, 8}, {2, 4210, 16}, {2, 4300, 32}, {3, 4200, 64}});
    WirdKompakt(host);
    // Of the two February postings only the 16 is on an account of row 10. The 32 on 4300 is left
    // out.
    EXPECT_EQ(Summe(10, {.von{2024, 2, 0}, .bis{2024, 2, 0}}), 16);
    // Period 13 of 2023 counts with December, so its 2 comes along, while the 4 from November lies
    // before the start.
    EXPECT_EQ(Summe(10, {.von{2023, 12, 0}, .bis{2024, 2, 0}}), 1 + 2 + 8 + 16) << "with closing entries";
    // Row 0 sets no limit by row, so an account that belongs to none can still be asked for.
    EXPECT_EQ(Summe(0, {.bis{2024, 2, 0}, .konto = 4300}), 32);
    EXPECT_EQ(Summe(11, {.bis{2024, 2, 0}}), 0);
}

// It has begun in July 2023, and October 2024 is still to come there.
TEST_F(KompakteBelege, StandInTheirMonthsWhereTheAccountingHasOtherYears) {
    // A short year of three months: period 1 is July and period 3 is September.
    Fibujahr({2023, 7, 1}, {2023, 9, 30}, {{1, 4200, 1}, {3, 4200, 2}});
    // Period 1 is October 2023 and period 4 January 2024. Period 12 is September 2024, and the
    // closing periods 13 and 14 join it: 16 + 32 + 64 = 112.
    Fibujahr({2023, 10, 1}, {2024, 9, 30},
             {{1, 4200, 4}, {4, 4200, 8}, {12, 4200, 16}, {13, 4200, 32}, {14, 4210, 64}});
    WirdKompakt(host);
    // Months are counted from January of the calendar year, so 2023 takes July and September from
    // the short year and October from the one after it.
    EXPECT_EQ(Frage(10, 1, Wertfrage{}, 2023).monate, (Monate{0, 0, 0, 0, 0, 0, 1, 0, 2, 4}));
    EXPECT_EQ(Frage(10, 1).monate, (Monate{8, 0, 0, 0, 0, 0, 0, 0, 112}));
    // The vouchers must agree with the monthly values above. Months that the accounting does not
    // cover give 0 and no error.
    const std::pair<PtDate, double> monate[] = {{{2023, 1, 0}, 0}, {{2023, 7, 0}, 1},   {{2023, 10, 0}, 4},
                                                {{2024, 1, 0}, 8}, {{2024, 9, 0}, 112}, {{2024, 12, 0}, 0}};
    for (const auto& [monat, betrag] : monate)
        EXPECT_EQ(Summe(10, {.von = monat, .bis = monat}), betrag) << monat.m_sJahr << "/" << monat.m_bMonat;
}

TEST_F(Belege, TellHowFarALongListHasCome) {
    for (const double betrag : {1, 2, 3}) Buche({2024, 1, 0}, 1, 10, betrag);
    const auto sortiert = [&](int zeilen, bool anzeigen) {
        Liste liste;
        // The leading :: is needed because the fixture has a Zeile of its own, which would hide
        // the function that builds a line without database.
        for (int i = 0; i < zeilen; ++i) liste.GetList().push_back(::Zeile({}));
        // The entries so far are counted first, because only what the sorting itself reports is of
        // interest.
        const std::size_t bisher = host.progress.Entries().size();
        liste.SortBelege(true, Liste::Betrag, anzeigen);
        const auto& gezeigt = host.progress.Entries();
        return gezeigt.size() == bisher ? PtString() : gezeigt[bisher].text;
    };
    // Progress is shown from 1001 lines on and only if the caller asks for it. 1000 lines still
    // sort silently.
    EXPECT_EQ(sortiert(1001, true), "Sortieren von 1.001 ...");
    EXPECT_EQ(sortiert(1001, false), "");
    EXPECT_EQ(sortiert(1000, true), "");

    host.progress.StopAt(50);
    Liste liste;
    // A stop on the way must not leave part of the vouchers in the list, where they could pass for
    // the full answer.
    EXPECT_EQ(host.Kreis().GetBelege({.bis{2024, 1, 0}}, liste), Status::Stopped);
    EXPECT_EQ(liste.GetCount(), 0);
}
