/*
 * Damages the stored client file with SQL, lets the reconciliation correct it and checks that the
 * file is again what it was, or differs only where people have to decide. Most tests take the same
 * path: Lies dumps the rows, Beschaedige applies the SQL, Stimme(true) corrects, and a second dump
 * goes through Unterschiede, which should find nothing or the rows named in Uebriges. A further
 * run without correction then shows whether anything is left to report. The fixture keeps the
 * current batch in stapel, so a batch has to be begun before vouchers are entered into it. The
 * last tests deal with what surrounds a run: its messages, rights, locks held by others, and being
 * stopped or killed halfway.
 */
#include "postings/verteilung.h"
#include "postings/verteilungslauf.h"
#include "process.h"
#include "schaeden.h"

#include <algorithm>
#include <random>
#include <sstream>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

// Compared as a whole line of the log, so a change in the wording of the program breaks
// TellsWhatItDid.
constexpr const char* korrigiert = "Dieser Fehler wurde korrigiert.";

// One line for each row of the client's file, without what tells when and by whom it was written.
using Inhalt = std::vector<std::string>;

// Adds the comparison of whole files to the fixture of the checks. The inherited constructor lets
// AbJuli pass fiscal years of its own.
class Behebung : public Abstimmung {
protected:
    using Abstimmung::Abstimmung;

    // Returns each row as its table's name followed by a JSON array, such as KostBeleg[...]. The
    // bracket after the name tells a table from the tables of its lists: KostBuchungsStapel[ is a
    // batch, KostBuchungsStapel_m_setKostBelege[ an entry in its list.
    Inhalt Lies() {
        host.Restart(); // who opens a client brings forward what has changed
        (void)host.Kreis();
        // A connection of its own reads what is really stored, not what objects of the host hold
        // in memory.
        SqlConnection file;
        EXPECT_EQ(file.Open(host.Base().File().Native(), std::chrono::seconds(5)), 0);
        const auto ask = [&](const std::string& sql) {
            Inhalt answers;
            SqlStatement rows = file.Prepare(sql);
            while (rows.Step()) answers.emplace_back(rows.Text(0));
            // Asked after the loop, so that a query that broke off is not taken for one with few
            // rows.
            EXPECT_EQ(rows.Result(), 0) << sql;
            return answers;
        };
        Inhalt inhalt;
        // The pattern also finds the tables of lists, so a lost or moved list entry shows up as a
        // difference of its own.
        for (const std::string& table :
             ask("SELECT name FROM sqlite_master WHERE type = 'table' AND name LIKE 'Kost%'")) {
            // The columns are read from the schema, so a new column takes part in the comparison
            // by itself. Those left out change with every write and would make a row that was
            // damaged and mended look different.
            const std::string spalten = ask("SELECT group_concat(name) FROM pragma_table_info('" + table +
                                            "') WHERE name NOT IN ('version', 'm_dateCreateDate', "
                                            "'m_dateChangeDate', 'm_strChangeUser', 'm_sAenderungsart')")
                                            .front();
            std::ranges::move(ask("SELECT '" + table + "' || json_array(" + spalten + ") FROM " + table),
                              std::back_inserter(inhalt));
        }
        // Unterschiede searches by bisection and needs this order. It also fixes the order of the
        // differences, on which the lists in Uebriges rely.
        std::ranges::sort(inhalt);
        return inhalt;
    }

    // "-" for rows that are gone, "+" for new ones.
    static Inhalt Unterschiede(const Inhalt& vorher, const Inhalt& nachher) {
        // Both arguments must be sorted as Lies leaves them. A changed row gives two lines, one
        // with "-" for its old content and one with "+" for its new. Only presence counts: a row
        // that is there twice on one side and once on the other gives none.
        Inhalt unterschiede;
        // The lines with "-" all come before those with "+", each group in the order of the dump.
        for (const auto& [vorzeichen, diese, andere] :
             {std::tuple("-", &vorher, &nachher), std::tuple("+", &nachher, &vorher)})
            for (const std::string& zeile : *diese)
                if (!std::ranges::binary_search(*andere, zeile)) unterschiede.push_back(vorzeichen + zeile);
        return unterschiede;
    }
    // A batch of any fiscal year for what is entered next.
    void Beginne(std::int32_t jahr, std::int32_t monat, std::int32_t liste) {
        // Replaces the batch in stapel. The name is put together from month and list, so within
        // one fiscal year a pair of both can be used once if names are to stay distinct.
        const Ref<TKostWJ> wj = Wj(jahr);
        EXPECT_EQ(TKostBuchungsstapelWJ(*wj, liste)
                      .AddBuchungsstapel(stapel.Out(), "S" + PtString(monat) + "/" + liste,
                                         TPeriode(monat, wj->GetBeginn(), wj->GetEnde()), Kostenrechnung),
                  0);
    }
    // Takes the last closed month. For March 2024 the project gets April as the first month and
    // March as the second, and GetDateGesperrt then answers March.
    void Schliesse(const PtDate& monat) {
        EXPECT_EQ(host.Project().SetBuMonate(TMonatJahr::Verschoben(monat, 1), monat), 0);
    }
};

// What is not as it was before the damage, by its name: master data and plans that are gone, differences that
// are none, and vouchers in another batch. What only people can put right is compared with the damaged file.
const std::map<std::string, std::vector<const char*>>& Uebriges() {
    // The bracket belongs to the pattern: without it the text would also match rows of the batch's
    // list.
    static const char* const alterStapel = "-KostBuchungsStapel["; // its control sum
    static const char* const neuerStapel = "+KostBuchungsStapel[";
    // A voucher that moves to a new batch: its own row and its list entry change, and one batch
    // row is replaced by two, the old batch with another control sum and the new one.
    static const std::vector<const char*> umgehaengt = {
        "-KostBeleg[", alterStapel, "-KostBuchungsStapel_m_setKostBelege[", "+KostBeleg[",
        neuerStapel,   neuerStapel, "+KostBuchungsStapel_m_setKostBelege["};
    // Each text must occur in the difference at the same place, and there must be as many texts as
    // differences. "[" sorts before "_", so a batch row stands before the rows of its list. A case
    // that is not named here has to leave no difference at all. Some texts omit the sign, and
    // their place in the list tells whether an old or a new row is meant.
    static const std::map<std::string, std::vector<const char*>> alle = {
        {"KeineZahlImVortrag", {",410,17,5.0,", ",410,65,1.0e+20,"}},
        {"KeineZahlEinerFremdenArt", {",430,17,5.0,", ",430,21,0.0,"}},
        {"OhneKostenart", {",430,17,5.0,"}},
        {"StelleOhneBelege", {"-KostWerteKSt[", ",410,17,5.0,", "-Kostenstelle["}},
        {"ZeileOhneBelege", {",430,17,5.0,", "-KostZeile["}},
        {"OhneBelege", {",410,1,300.0,", ",410,1,300.0,0.0,-60.0,0.0,0.0,9.0e-06,"}},
        {"Betrag", {"560.0,", "560.0009,"}},
        {"KeineWerte", {",420,17,5.0,"}},
        {"InJournalisiertemStapel", {"-KostBuchungsStapel_m_setKostBelege["}},
        // The voucher is what counts.
        {"AndereZeile",
         {"-KostBeleg[", ",315.0,", ",735.0,", ",-60.0,", "+KostBeleg[", ",15.0,", ",35.0,", ",300.0,",
          ",640.0,"}},
        {"GegenbuchungWeg", {",315.0,", ",735.0,", ",300.0,", ",700.0,"}},
        {"GegenbelegWeg", {",560.0,", ",500.0,"}},
        {"BelegWeg",
         {"-KostBeleg[", alterStapel, "-KostBuchungsStapel_m_setKostBelege[", ",315.0,", ",735.0,",
          neuerStapel, ",15.0,", ",35.0,"}},
        {"OhneStapel",
         {alterStapel, "-KostBuchungsStapel_m_setKostBelege[", neuerStapel, neuerStapel,
          "+KostBuchungsStapel_m_setKostBelege["}},
        {"OffenerOhneStapel",
         {alterStapel, "-KostBuchungsStapel_m_setKostBelege[", neuerStapel, neuerStapel,
          "+KostBuchungsStapel_m_setKostBelege["}},
        {"PaarOhneStapel",
         {"-KostBeleg[", "-KostBeleg[", alterStapel, "-KostBuchungsStapel_m_setKostBelege[", "+KostBeleg[",
          "+KostBeleg[", neuerStapel, neuerStapel, "+KostBuchungsStapel_m_setKostBelege[",
          "+KostBuchungsStapel_m_setKostBelege["}},
        {"FalscherStapel", umgehaengt},
        {"MengeImFalschenStapel", umgehaengt},
        {"PaarImFalschenStapel", umgehaengt},
        {"UmlageImFalschenStapel",
         {alterStapel, "-KostBuchungsStapel_m_setKostBelege[", neuerStapel, neuerStapel,
          "+KostBuchungsStapel_m_setKostBelege["}},
        {"NurFalscheImStapel",
         {"-KostBeleg[", "-KostBeleg[", alterStapel, alterStapel, "-KostBuchungsStapel_m_setKostBelege[",
          "-KostBuchungsStapel_m_setKostBelege[", "-KostBuchungsStapel_m_setKostBelege[", "+KostBeleg[",
          "+KostBeleg[", neuerStapel, neuerStapel, neuerStapel, "+KostBuchungsStapel_m_setKostBelege[",
          "+KostBuchungsStapel_m_setKostBelege[", "+KostBuchungsStapel_m_setKostBelege["}},
    };
    return alle;
}

// Runs once for each damage in Schaeden().
class Behebungsfall : public Behebung, public testing::WithParamInterface<Schaden> {};

// Also in closed months.
TEST_P(Behebungsfall, LeavesOnlyWhatPeopleHaveToPutRight) {
    // The name is both the key into Uebriges and the name of the test, so renaming a damage means
    // renaming its key as well.
    const auto& [name, sql, meldungen, gefunden] = GetParam();
    // Closed before anything is damaged and asked for again at the end: the correction has to get
    // its changes into a closed month and still leave it closed.
    Schliesse({2024, 3, 1});
    const Inhalt heil = Lies();
    Beschaedige(sql);
    const bool behebbar = gefunden == KostAbstimm::Behebbar;
    // Where the damage can be mended, the measure is the file before it. Otherwise the second dump
    // is taken here, after the damage and before the correction, so that the damage itself does
    // not count as a difference.
    const Inhalt vorher = behebbar ? heil : Lies();
    EXPECT_EQ(Stimme(true).code, behebbar ? 0 : KostAbstimm::NichtBehebbar);
    const Inhalt nachher = Lies();
    std::vector<testing::Matcher<std::string>> uebrige;
    // Without an entry the list stays empty, and ElementsAreArray then accepts no difference.
    if (const auto found = Uebriges().find(name); found != Uebriges().end())
        for (const char* const each : found->second) uebrige.push_back(HasSubstr(each));
    EXPECT_THAT(Unterschiede(vorher, nachher), testing::ElementsAreArray(uebrige));

    const Antwort danach = Stimme();
    // A run that only checks has to come to the same verdict as the one that corrected: silence
    // where all was mended, the same code and some lines where not.
    EXPECT_EQ(danach.code, behebbar ? 0 : KostAbstimm::NichtBehebbar);
    EXPECT_EQ(danach.zeilen.empty(), behebbar);
    // A second correction may repeat what it cannot mend, but must neither report more nor write
    // anything.
    EXPECT_EQ(Stimme(true).zeilen, danach.zeilen) << "nothing is mended twice";
    EXPECT_THAT(Unterschiede(nachher, Lies()), IsEmpty());
    PtDate geschlossen{0};
    EXPECT_EQ(host.Project().GetDateGesperrt(geschlossen), 0);
    EXPECT_TRUE(geschlossen.SameMonth({2024, 3, 1}));
}

// GoogleTest takes only letters, digits and underscores in such names, so a damage cannot be named
// with blanks or hyphens.
INSTANTIATE_TEST_SUITE_P(Alle, Behebungsfall, testing::ValuesIn(Schaeden()),
                         [](const auto& schaden) { return std::string(schaden.param.name); });

// --- several faults in one place

TEST_F(Behebung, GivesAMonthWhatItsVouchersGiveWhateverElseIsWrongThere) {
    // The place is cost centre 20, cost type 410, in March. It holds 560, of which 500 come from
    // R2, so m_dWerte_2 = 60 is what the values would say had R2 never been posted. In a year from
    // January the month is the index plus one: 2 is March, 4 is May. 9e999 is beyond the range of
    // a double and is stored as infinity.
    const Inhalt vorher = Lies();
    const std::string nichtGebucht = Beleg("R2", "m_Aktualisiert = 0"),
                      ausDenWerten = Wertsatz(20, 410, 1, "m_dWerte_2 = 60"),
                      keineZahl = Wertsatz(20, 410, 1, "m_dWerte_2 = 9e999"),
                      falscherMonat = Beleg("R2", "m_Buchungsdatum = '2024-05-00'"),
                      umlageImMai = Beleg("P3", "m_Buchungsdatum = '2024-05-00'"),
                      ersterNichtInWerten = "UPDATE KostWerteKSt_m_setZeileWert SET m_dWerte_2 = 0 WHERE "
                                            "m_ulZeile = 400 AND m_wArt < 2";
    // Each case takes away one or more of the witnesses of where a voucher belongs: its own
    // record, the batch, and the values. In the case of the allocation, both vouchers say May and
    // May gets the amounts too, while March keeps them; the batch, which still says March, has to
    // decide.
    const std::vector<std::string> faelle[] = {
        {nichtGebucht},
        {nichtGebucht, ausDenWerten},
        {nichtGebucht, keineZahl},
        {keineZahl},
        {falscherMonat, nichtGebucht, keineZahl},
        {Doppelt("R2"), nichtGebucht, ausDenWerten},
        {falscherMonat, Stapelsatz("März", "m_TopfIDWJ = 77777")},
        {falscherMonat, Stapelsatz("März", "m_Buchungsdatum = '2024-04-00'")},
        {Stapelsatz("März", "m_Buchungsdatum = '2019-05-00'"), ersterNichtInWerten},
        {umlageImMai, Gegenbeleg("P3", "m_Buchungsdatum = '2024-05-00'"),
         Wertsatz(10, 200, 1, "m_dWerte_4 = 60"), Wertsatz(10, 200, 2, "m_dWerte_4 = 5"),
         Wertsatz(20, 200, 1, "m_dWerte_4 = -60"), Wertsatz(20, 200, 2, "m_dWerte_4 = -5")},
        {Stapelsatz("März", "m_TopfIDWJ = (SELECT min(m_odTopf) FROM "
                            "KostWj)"),
         ersterNichtInWerten}};
    // The cases run on one file without a reset. Each has to restore it fully, or the next would
    // start from the wrong state.
    for (const auto& fall : faelle) {
        SCOPED_TRACE(testing::PrintToString(fall));
        Beschaedige(fall);
        EXPECT_EQ(Stimme(true).code, 0);
        EXPECT_THAT(Unterschiede(vorher, Lies()), IsEmpty());
    }
}

// Two fiscal years from July to June, so the index of a month in the values is no longer that of
// the calendar.
struct AbJuli : Behebung {
    AbJuli()
        : Behebung(Wirtschaftsjahre{GanzesJahr({2022, 7, 1}), GanzesJahr({2023, 7, 1})}) {}
};

// Here index 0 is July, 8 is March and 11 is June. The voucher L1 of June gives 30 percent of its
// 200 to the first figure and 140 to the second. The damage empties June and puts wrong numbers
// into March and July, while R2 claims to be of July 2023; a count from January would mend the
// wrong months.
TEST_F(AbJuli, CountsTheMonthsOfTheFiscalYear) {
    stapel = Stapel("Juni", TKostBuchungsstapelWJ::Buchbare, {2024, 6, 1});
    Erfasse("L1", Eingabe({400, 10, 200}));
    const Inhalt vorher = Lies();
    Beschaedige({Wertsatz(10, 400, 1, "m_dWerte_11 = 0, m_dWerte_8 = 1, m_dWerte_0 = 7"),
                 Beleg("R2", "m_Buchungsdatum = '2023-07-00'"), Beleg("L1", "m_Aktualisiert = 0")});
    EXPECT_EQ(Stimme(true).code, 0);
    EXPECT_THAT(Unterschiede(vorher, Lies()), IsEmpty());
}

// The batch is right where the values have its vouchers in its month, whatever all of them say.
TEST_F(Behebung, LeavesABatchInTheMonthThatHasItsAmounts) {
    // Both vouchers of the February batch claim May, so the records alone would outvote it. The
    // values still have the amounts in February, and that keeps the batch where it is.
    stapel = Stapel("Kasse", TKostBuchungsstapelWJ::Buchbare, {2024, 2, 1});
    for (const char* const nummer : {"K1", "K2"}) Erfasse(nummer, Eingabe({400, 10, 200}));
    const Inhalt vorher = Lies();
    Beschaedige(
        {Beleg("K1", "m_Buchungsdatum = '2024-05-00'"), Beleg("K2", "m_Buchungsdatum = '2024-05-00'")});
    EXPECT_EQ(Stimme(true).code, 0);
    EXPECT_THAT(Unterschiede(vorher, Lies()), IsEmpty());
}

// The vouchers of both units lie in one file.
TEST_F(Behebung, LeavesABatchInItsUnit) {
    // The second unit has to be in use and stored, or it could not be checked at all: Stimme
    // refuses a new unit.
    host.Project().GetKostKreis(1)->SetUsed();
    ASSERT_EQ(host.Project().GetKostKreis(1)->GetRecord()->Store(), 0);
    const Inhalt vorher = Lies();
    for (const char* const nummer : {"R1", "P2"}) { // one of several, and the only one
        // The voucher now names a fiscal year of the second unit, while its batch stays in the
        // first. The second unit is corrected first and must neither report nor take the voucher;
        // the run of the first then brings it back.
        Beschaedige({Beleg(nummer, "m_TopfIDWJ = (SELECT max(m_odTopf) FROM KostWj)")});
        EXPECT_THAT(::Stimme(host, *host.Project().GetKostKreis(1), true).zeilen, IsEmpty());
        EXPECT_EQ(Stimme(true).code, 0);
        EXPECT_THAT(Unterschiede(vorher, Lies()), IsEmpty());
    }
}

// Its vouchers stay where they are, whether or not the unit that it names is used.
TEST_F(Behebung, BringsABatchBackToItsUnit) {
    const std::string schaden = Stapelsatz("März", "m_TopfIDWJ = (SELECT max(m_odTopf) FROM KostWj)");
    // False comes first, because the unit stays in use once that has been stored.
    for (const bool benutzt : {false, true}) {
        SCOPED_TRACE(benutzt);
        if (benutzt) {
            host.Project().GetKostKreis(1)->SetUsed();
            ASSERT_EQ(host.Project().GetKostKreis(1)->GetRecord()->Store(), 0);
        }
        // Read anew in each round, after the unit was stored, so that this change is not taken for
        // a difference.
        const Inhalt vorher = Lies();
        Beschaedige({schaden});
        if (benutzt) {
            // Once it is used, the unit named by the batch is corrected first and reports two
            // lines. The batch must still be whole after its own unit has run.
            EXPECT_THAT(::Stimme(host, *host.Project().GetKostKreis(1), true).zeilen, SizeIs(2));
        }
        EXPECT_EQ(Stimme(true).code, 0);
        EXPECT_THAT(Unterschiede(vorher, Lies()), IsEmpty());
    }
}

// --- entries in wrong lists

// Only people could put it right among transfers.
TEST_F(Behebung, LeavesAVoucherInTheBatchWhereItLacksNoOther) {
    // N1 stands in its own batch and also in the one named Umbuchungen. Removing either entry
    // would end the duplicate, but only the file with N1 in its own batch is accepted.
    stapel = Stapel("Neuer");
    Erfasse("N1", Eingabe({410, 10, 5}));
    const Inhalt heil = Lies();
    Beschaedige({Doppelt("N1", Stapelnummer("Umbuchungen"))});
    EXPECT_EQ(Stimme(true).code, 0);
    EXPECT_THAT(Unterschiede(heil, Lies()), IsEmpty());
}

// Its record and the values agree on another month than the batch.
TEST_F(Behebung, LeavesAVoucherInTheMonthThatHasItsAmount) {
    // Two witnesses against one: the record of R2 says May, and the values have moved its 500 from
    // March, where 60 remain, to May. Only the batch still says March, so R2 has to go into a new
    // batch of May and the values stay.
    const std::vector<std::string> verschoben = {Beleg("R2", "m_Buchungsdatum = '2024-05-00'"),
                                                 Wertsatz(20, 410, 1, "m_dWerte_2 = 60, m_dWerte_4 = 500")};
    const char* const stapelname = "Abstimmprg. 05.2024/15.03.2024 12:00";
    // The second round starts with R2 listed twice in the batch of March. The batch made in the
    // first round gets another name, so the one found by this name afterwards must be newly made.
    for (int mal = 0; mal < 2; ++mal) {
        SCOPED_TRACE(mal);
        Beschaedige(verschoben);
        EXPECT_EQ(Stimme(true).code, 0);
        EXPECT_EQ(Frage(410, 20).monate, (Monate{0, 0, 60, 0, 500}));
        EXPECT_THAT(Stimme().zeilen, IsEmpty());
        Ref<TKostBuchungsstapel> neuer;
        ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(neuer.Out(), stapelname), 0);
        EXPECT_EQ(neuer->GetCountBelege(), 1);
        neuer.Clear();
        // Back to its batch, which lists it twice.
        Beschaedige(
            {Verirrt("R2", "März"), Doppelt("R2"), Stapelsatz(stapelname, "m_ObjektBezeichnung = 'Mai'")});
    }
}

// The batch says one year, its pair another, and both have the amounts: they count once.
TEST_F(Behebung, GivesBackWhatAnotherYearHasOfAVoucher) {
    // Tried in both directions, so that the result does not depend on which fiscal year is
    // corrected first.
    for (const auto& [jahr, anderes] : {std::pair(2023, 2024), std::pair(2024, 2023)}) {
        SCOPED_TRACE(jahr);
        Beginne(jahr, 5, TKostBuchungsstapelWJ::Umlagen);
        Erfasse("U1", Umlagezeile());
        Beginne(anderes, 7, TKostBuchungsstapelWJ::Umlagen);
        Erfasse("U2", Umlagezeile());
        // Kept before the batch is let go, since the SQL below needs it to find the batch to
        // delete.
        const PtString zweiter = stapel->GetRecord().m_ObjektBezeichnung;
        stapel.Clear();
        const std::string wo =
            "m_Buchungsdatum = '" + std::to_string(anderes) +
            "-07-00', m_TopfIDWJ = (SELECT m_TopfIDWJ FROM KostBeleg WHERE m_BelegNr = 'U2')";
        // U1 and its pair are made to look like U2 in July of the other year, then U2 and its
        // batch are deleted while the values keep its amounts. The statements that move U1 read
        // the fiscal year from U2 and have to stand before its deletion. The last one renames U1,
        // so that the next round can use the number again.
        Beschaedige({Beleg("U1", wo), Gegenbeleg("U1", wo), "DELETE FROM KostBeleg WHERE m_BelegNr = 'U2'",
                     "DELETE FROM KostBuchungsStapel WHERE id = " + Stapelnummer(zweiter.Utf8().c_str()),
                     "UPDATE KostBeleg SET m_BelegNr = 'U' WHERE m_BelegNr = 'U1'"});
        EXPECT_EQ(Stimme(true).code, 0);
        const auto umlagen = [&](std::int32_t welches) {
            return Frage(200, 20, Wertart::Ist, PeriodeWert::Monat, 0, 0, 1, welches).monate;
        };
        // Index 4 is May, where the batch of U1 is, and keeps -60. Index 6 is July of the other
        // year and has to give back what U2 left there.
        EXPECT_EQ(umlagen(jahr)[4], -60);
        EXPECT_EQ(umlagen(anderes)[6], 0);
        EXPECT_THAT(Stimme().zeilen, IsEmpty());
    }
}

// The parameter is the seed, so a failing case can be repeated by its number.
class Verirrte : public Behebung, public testing::WithParamInterface<std::uint32_t> {
protected:
    // Batches of two fiscal years with postings, transfers and allocations at few places.
    Verirrte()
        : m_zufall(GetParam()) {
        // Two years with three months each, and in each month four postings or transfers and two
        // allocations: 36 entries in 12 batches. Few places make many vouchers share a value, so a
        // mistake with one shows in the sum.
        for (const std::int32_t jahr : {2023, 2024}) {
            for (const std::int32_t monat : {1, 3, 7}) {
                Beginne(jahr, monat, TKostBuchungsstapelWJ::Buchbare);
                for (int i = 0; i < 4; ++i) Erfasse(Nummer(), Irgendeine());
                Beginne(jahr, monat, TKostBuchungsstapelWJ::Umlagen);
                for (int i = 0; i < 2; ++i) Erfasse(Nummer(), Umlagezeile());
            }
        }
        stapel.Clear();
    }

    // A number from 0 to ende - 1; ende must not be 0. The generator gives the same sequence on
    // every platform and the remainder keeps it so, which the distributions of the standard
    // library do not promise. One draw more or less anywhere changes all that follow.
    std::uint32_t Bis(std::size_t ende) { return static_cast<std::uint32_t>(m_zufall() % ende); }
    // The pointer leads into m_nummer and is good until the next call.
    const char* Nummer() {
        m_nummer = "Z" + std::to_string(++m_anzahl);
        return m_nummer.c_str();
    }
    KostEingabePuffer Irgendeine() {
        // Amounts run from 10 to 1009. Braces evaluate their parts from left to right, so the
        // order of the draws is fixed.
        const Posten posten{Bis(2) ? 400u : 410u, 10, 10.0 + Bis(1000)};
        // One entry in three is a transfer to cost centre 20. Of the others, about one in four is
        // a quantity instead of an amount.
        if (Bis(3) == 0) return Umbuchung(posten, 20);
        return Eingabe(
            {posten.koa, Bis(2) ? 10u : 20u, posten.betrag, Bis(4) ? Belegwert::Gesamt : Belegwert::Menge});
    }

    // An entry is lost, or gets into the list of another month. Allocations have batches of their own.
    std::string Schaden() {
        // Lists the batches to which an entry could stray: those with the same m_sArt but another
        // fiscal year or month, as the pairs differ when either part does. The name owner is not
        // bound here; it comes from the statement into which this text is put.
        const std::string gleicheArt =
            "(SELECT group_concat(andere.id) FROM KostBuchungsStapel AS andere, KostBuchungsStapel AS seiner "
            "WHERE seiner.id = owner AND andere.m_sArt = seiner.m_sArt AND andere.m_Buchungsstatus = 1 AND "
            "(andere.m_TopfIDWJ, andere.m_Buchungsdatum) <> (seiner.m_TopfIDWJ, seiner.m_Buchungsdatum))";
        const std::string beleg =
            Eine("SELECT group_concat(member) FROM KostBuchungsStapel_m_setKostBelege "
                 "JOIN KostBuchungsStapel ON id = owner WHERE m_Buchungsstatus = 1 AND m_sArt <> 1");
        const std::string welche = " FROM KostBuchungsStapel_m_setKostBelege WHERE member = " + beleg;
        // One damage in four loses the entry, one in four lists it a second time, and half of them
        // move it: a third of the remaining three quarters is again a quarter.
        if (Bis(4) == 0) return "DELETE" + welche;
        const std::string ziel = Eine("SELECT " + gleicheArt + welche);
        // A draw of 137 and an old position of 3 give 0.137 + 0.0003 = 0.1373. The share of the
        // old position keeps entries of one voucher apart when they move together.
        const std::string platz = std::to_string(Bis(1000)) + " / 1000.0 + position / 10000.0";
        // An earlier damage may already have listed the voucher twice; the limit keeps this to one
        // new entry.
        if (Bis(3) == 0)
            return "INSERT INTO KostBuchungsStapel_m_setKostBelege SELECT " + ziel + ", " + platz +
                   ", member" + welche + " LIMIT 1";
        return "UPDATE KostBuchungsStapel_m_setKostBelege SET owner = " + ziel + ", position = " + platz +
               " WHERE member = " + beleg;
    }
    // Of a list of numbers.
    std::string Eine(const std::string& sql) {
        // Splits the answer at its commas and draws one part. The list must not be empty, as Bis
        // would then divide by zero.
        std::vector<std::string> alle;
        std::istringstream liste(host.Sql(sql).Utf8());
        for (std::string eine; std::getline(liste, eine, ',');) alle.push_back(eine);
        return alle.at(Bis(alle.size()));
    }

private:
    std::mt19937 m_zufall;
    std::string m_nummer;
    int m_anzahl = 0;
};

// Whatever happens to lists of vouchers, all figures stay, and nothing is left to find.
TEST_P(Verirrte, ChangeNoFigure) {
    // Only the rows of values are compared. Batches and vouchers may well change here, since the
    // correction can hang a voucher into a new batch.
    const auto werte = [&] {
        Inhalt inhalt = Lies();
        std::erase_if(inhalt, [](const std::string& zeile) { return !zeile.starts_with("KostWerteKSt"); });
        return inhalt;
    };
    const Inhalt vorher = werte();
    // Four rounds on one file, so later damage also meets the batches that earlier corrections
    // made.
    for (int runde = 0; runde < 4; ++runde) {
        std::vector<std::string> schaeden;
        // The limit is drawn anew before each pass: the first always runs, the second in five
        // cases of six, and a seventh cannot, since 6 is more than the highest draw of 5. That
        // gives one to six damages, mostly few.
        for (std::uint32_t i = 0; i <= Bis(6); ++i) {
            schaeden.push_back(Schaden());
            // Applied at once, because the next Schaden chooses from the lists as they are in the
            // file by then.
            Beschaedige({schaeden.back()});
        }
        SCOPED_TRACE(testing::PrintToString(schaeden));
        const Antwort antwort = Stimme(true);
        EXPECT_EQ(antwort.code, 0) << testing::PrintToString(antwort.zeilen);
        // Ends the test at the first wrong figure; later rounds would only repeat the difference.
        ASSERT_THAT(Unterschiede(vorher, werte()), IsEmpty()) << testing::PrintToString(antwort.zeilen);
        ASSERT_THAT(Stimme().zeilen, IsEmpty());
    }
}

// The end is not included: seeds 1 to 6.
INSTANTIATE_TEST_SUITE_P(Zufall, Verirrte, testing::Range(1u, 7u));

// --- vouchers that no batch lists

TEST_F(Behebung, HangsLostVouchersIntoABatchOfTheirMonth) {
    // Vouchers of three months, of which W1 in April is not posted yet. Each month needs a batch
    // of its own, and that of April must not count as posted.
    Beschaedige({"DELETE" + Eintrag("R1"), "DELETE" + Eintrag("P1"), "DELETE" + Eintrag("J1"),
                 "DELETE" + Eintrag("W1")});
    const Antwort antwort = Stimme(true);
    EXPECT_EQ(antwort.code, 0);
    const std::string maerz = "Abstimmprg. 03.2024/15.03.2024 12:00",
                      januar = "Abstimmprg. 01.2024/15.03.2024 12:00",
                      april = "Abstimmprg. 04.2024/15.03.2024 12:00";
    for (const std::string& name : {maerz, januar, april})
        EXPECT_THAT(antwort.zeilen,
                    Contains("Der Beleg wurde in den Buchungsstapel \"" + name + "\" gehängt."));
    // The transfer comes with both of its vouchers, -60 and 60, next to the 1000 of R1. The last
    // field says whether the batch is posted.
    const struct {
        std::string name;
        std::vector<double> betraege;
        bool aktuell;
    } erwartete[] = {{maerz, {1000, -60, 60}, true}, {januar, {300}, true}, {april, {70}, false}};
    for (const auto& [name, betraege, aktuell] : erwartete) {
        Ref<TKostBuchungsstapel> neuer;
        ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(neuer.Out(), name.c_str()), 0);
        EXPECT_EQ(neuer->IsAktuell(), aktuell);
        std::vector<double> gefundene;
        std::uint32_t nummer = 0;
        for (const Ref<KostBeleg>& beleg : neuer->GetRecord().m_setKostBelege) {
            gefundene.push_back(beleg->m_Betrag);
            // The vouchers are numbered from 1 without gaps in their new batch.
            EXPECT_EQ(beleg->m_BuchungsNr, ++nummer);
        }
        EXPECT_EQ(gefundene, betraege);
    }
    // They can be worked on as any other.
    Ref<TKostBuchungsstapel> wartender;
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(wartender.Out(), april.c_str()), 0);
    // Posting the batch of April adds its 70. Deleting that of March then takes the -60 of the
    // transfer out again, so the new batches carry their vouchers into the values and back like
    // those that people made.
    EXPECT_EQ(wartender->AktualisiereStapel(), 0);
    EXPECT_EQ(Frage(410, 10).monate, (Monate{300, 0, -60, 70}));
    Ref<TKostBuchungsstapel> gebuchter;
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(gebuchter.Out(), maerz.c_str()), 0);
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).DeleteBuchungsstapel(*gebuchter), 0);
    EXPECT_EQ(Frage(410, 10).monate, (Monate{300, 0, 0, 70}));
    EXPECT_EQ(Stimme().code, 0);
}

// It said no month, either, so nobody could tell whose it was before people deleted it.
TEST_F(Behebung, GivesABatchTheControlSumOfTheVouchersThatItHas) {
    const std::string summe =
        "SELECT m_Kontrollsumme FROM KostBuchungsStapel WHERE id = " + Stapelnummer("März");
    const double vorher = AtofC(host.Sql(summe).Utf8());
    // R2 is in no list and names a fiscal year that does not exist, so the run leaves it to
    // people. Only after its record is deleted does the run succeed, and the control sum is then
    // lower by its 500.
    Beschaedige({"DELETE" + Eintrag("R2"), Beleg("R2", "m_TopfIDWJ = 99")});
    EXPECT_EQ(Stimme(true).code, KostAbstimm::NichtBehebbar);
    Beschaedige({"DELETE FROM KostBeleg WHERE id = " + Belegnummer("R2")});
    EXPECT_EQ(Stimme(true).code, 0);
    EXPECT_EQ(AtofC(host.Sql(summe).Utf8()), vorher - 500);
}

// One that the accounting posted without a cost centre, and what was distributed of it.
TEST_F(Behebung, LostPostingsAreDistributedOnce) {
    // Distributes the postings of March and answers the code alone; the protocol and the batches
    // that it made are dropped.
    const auto verteile = [&] {
        std::vector<sProtoVerteilEntry> protokoll;
        std::vector<Ref<TKostBuchungsstapel>> journal;
        Ref<TKostBuchungsstapel> neuer;
        return TKostBuchungsstapelWJ(*Wj()).MakeVerteilung(protokoll, {2024, 3, 1}, neuer.Out(), journal);
    };
    {
        Ref<TKostVerteilung> schluessel;
        ASSERT_EQ(TKostVerteilungen(host.Kreis())
                      .CreateKostVerteilung(schluessel.Out(), 4100, TKostVerteilung::Fibukonto),
                  0);
        Jahr::Aendere(schluessel, [](TKostVerteilung& each) { each.SetKstBezuege({{10}}, PtDate(0)); });
    }
    ASSERT_EQ(
        TKostBuchungsstapelWJ(*Wj()).AddBuchungsstapel(stapel.Out(), "Fibu", Periode({2024, 3, 1}), Fibu), 0);
    // The cost centre is emptied, so the posting waits for the distribution. Account 4100 leads to
    // the key made above, which gives all of it to cost centre 10.
    KostEingabePuffer eingabe = Eingabe({410, 0, 90});
    eingabe.KostenStelle.Aendere({});
    eingabe.Herkunft = Fibu;
    eingabe.Konto.Aendere("4100");
    Erfasse("F1", eingabe);
    stapel.Clear();
    ASSERT_EQ(verteile(), 0);
    // The second figure was -60 from a transfer and gets the 90: 30.
    EXPECT_EQ(Maerz(410, 10), (std::vector<double>{0, 30, 8}));

    // Nothing is distributed from the batches of what people post.
    for (const std::string& schaden : {"DELETE" + Eintrag("F1"),
                                       std::string("DELETE FROM KostBuchungsStapel_m_setKostBelege WHERE "
                                                   "member = (SELECT max(id) FROM KostBeleg)"),
                                       Verirrt("F1", "Januar")}) {
        SCOPED_TRACE(schaden);
        Beschaedige({schaden});
        EXPECT_EQ(Stimme(true).code, 0);
        EXPECT_EQ(Stimme().code, 0);
        // Were F1 taken for a posting not yet distributed, its 90 would come a second time and the
        // figure would be 120 instead of 30.
        EXPECT_EQ(verteile(), 0);
        EXPECT_EQ(Maerz(410, 10), (std::vector<double>{0, 30, 8}));
    }
}

// --- what people put right

TEST_F(Behebung, WaitsForTheVoucherThatMayExplainADifference) {
    // Each of these makes R1 unusable as evidence, by its cost type, cost centre, amount or kind
    // of value. The wrong 7 in cost type 420 could then belong to R1, so the run must not touch
    // the values yet.
    const Inhalt heil = Lies();
    for (const char* const falsch :
         {"m_KostenArt = 9999", "m_KostenArt = 9000", "m_KostenArt = 700", "m_KostenStelle = 9999",
          "m_KostenStelle = 90", "m_KostenStelle = 0", "m_Betrag = 9e999", "m_WerteArt = 9"}) {
        SCOPED_TRACE(falsch);
        Beschaedige({Beleg("R1", falsch), Wertsatz(10, 420, 1, "m_dWerte_2 = 7")});
        EXPECT_EQ(Stimme(true).code, KostAbstimm::NichtBehebbar);
        // Nothing has moved: 400 keeps the shares of R1, 300 and 700 besides 15 and 35, and 420
        // keeps the 7.
        EXPECT_EQ(Maerz(400, 10), (std::vector<double>{315, 735, 0}));
        EXPECT_EQ(Maerz(420, 10), (std::vector<double>{500, 7, 0}));

        Ref<TKostBuchungsstapel> maerz;
        Ref<TObject> erster;
        ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(maerz.Out(), "März"), 0);
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*maerz)->GetAt(erster.Out(), 0), 0);
        // Does what a person would do and enters R1 as it was. The next run can then mend 420 as
        // well, and the whole file is as before.
        EXPECT_EQ(Aendere(*erster.As<TKostBelegI>(), {400, 10, 1000}), 0);
        erster.Clear();
        EXPECT_EQ(Stimme(true).code, 0);
        EXPECT_THAT(Unterschiede(heil, Lies()), IsEmpty());
    }
}

TEST_F(Behebung, DoesNotNeedABatchThatNobodyWantsAnyMore) {
    // When the batch is deleted, R1 names cost centre 9999 and R2 cost type 9000, though their
    // amounts were posted elsewhere. The run has to take those out: 315 - 300 = 15 and 735 - 700 =
    // 35 remain in cost type 400.
    Beschaedige({Beleg("R1", "m_KostenStelle = 9999"), Beleg("R2", "m_KostenArt = 9000")});
    Ref<TKostBuchungsstapel> maerz;
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(maerz.Out(), "März"), 0);
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).DeleteBuchungsstapel(*maerz), 0);
    EXPECT_EQ(Stimme(true).code, 0);
    EXPECT_EQ(Maerz(400, 10), (std::vector<double>{15, 35, 0}));
    EXPECT_EQ(Maerz(410, 20), (std::vector<double>(3)));
}

// --- what a run answers and tells

TEST_F(Behebung, TellsWhatItDid) {
    // A run with nothing to mend comes first, as it too leaves an entry in the change log, one
    // without text.
    EXPECT_EQ(Stimme(true).code, 0);
    Beschaedige({"DELETE FROM Kostenstelle WHERE m_ulNummer = 30", Beleg("R2", "m_Aktualisiert = 0"),
                 Wertsatz(10, 410, 1, "m_dWerte_2 = 9e999"), Wertsatz(10, 430, 17, "m_ulZeile = 0"),
                 "DELETE" + Eintrag("R1"), "DELETE" + Eintrag("D1")});
    host.users.LogIn("Anna");
    const Antwort antwort = Stimme(true);
    EXPECT_EQ(antwort.code, KostAbstimm::NichtBehebbar);
    // The order is part of the expectation: vouchers first, then the cost centre, then the values.
    // D1 and the batch of R1 have no line that says corrected.
    EXPECT_THAT(
        antwort.zeilen,
        ElementsAre(HasSubstr("R2"), korrigiert, HasSubstr("R1"), HasSubstr("Abstimmprg. 03.2024"),
                    HasSubstr("D1"), HasSubstr("Kostenstelle 30 existiert kein"), korrigiert,
                    HasSubstr(" aus ungültigem Zahlenbereich (variabel) gefunden und entfernt."),
                    HasSubstr(" -> Werte für ungültige Kostenart gefunden und entfernt."),
                    HasSubstr(" -> Es wurden 1 Werte für ungültige Kostenarten gefunden und entfernt.")));
    // Read from the log itself, since Stimme leaves out the line that ends a run.
    EXPECT_EQ(host.log.Texts().back(),
              "Beim Abstimmprogramm sind Fehler aufgetreten, die nicht automatisch korrigiert werden können. "
              "Bitte senden Sie dieses Protokoll an Ihren zuständigen Systembetreuer.");
    std::vector<ChangeLogEntry> eintraege = host.changes.Entries();
    // One entry for each correcting run, however many faults it mended.
    ASSERT_THAT(eintraege, SizeIs(2));
    ChangeLogEntry erwartet;
    erwartet.mandant = 10010;
    erwartet.objektart = "Abstimmprogramm";
    erwartet.objekt = "KOST 1";
    EXPECT_EQ(eintraege.front(), erwartet) << "nothing to mend";
    erwartet.text = "!!! nicht zu behebender Fehler !!!\nKundenberater informieren\n\nungültige Werte "
                    "entfernt\nWertebelege nach Buchungsstapel\nBuchungsstapelbelege nach Werte";
    EXPECT_EQ(eintraege.back(), erwartet);
}

TEST_F(Behebung, ChangesTheYearsThatItIsAskedFor) {
    Setze(10, 400, {7}, Wertindex::Ist, 2023);
    Setze(10, 430, {7});
    // Takes the place of the fiscal year in the list, not its number: 0 is 2023, 1 is 2024, and 2
    // lies behind the last and changes nothing.
    const auto mende = [&](std::int32_t jahr) { return KostAbstimm(host.Kreis(), true).DoWJs(true, jahr); };
    EXPECT_EQ(mende(2), 0);
    EXPECT_THAT(Stimme().zeilen, SizeIs(2));
    EXPECT_EQ(mende(1), 0);
    // After 2024 was corrected, only the fault of 2023 is still reported.
    EXPECT_THAT(Stimme().zeilen, ElementsAre(HasSubstr("KOST 1 / 2023 ")));
    EXPECT_EQ(mende(0), 0);
    EXPECT_EQ(Stimme().code, 0);
}

TEST_F(Behebung, FindsNothingInAUnitThatNobodyUsesYet) {
    TKostKreis& neuer = *host.Project().GetKostKreis(1);
    ASSERT_TRUE(neuer.IsNew());
    for (const bool korrigieren : {false, true}) {
        // Called directly, because Stimme does not accept a new unit. The correcting run alone
        // writes to the change log, so the count is 0 after the first pass and 1 after the second.
        EXPECT_EQ(KostAbstimm(neuer, korrigieren).DoWJs(true, KostAbstimm::AlleJahre), 0);
        EXPECT_EQ(host.changes.Entries().size(), korrigieren);
    }
    EXPECT_EQ(host.changes.Entries().back().objekt, "KOST 2");
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST_F(Behebung, IsForWhoSeesAllCostCentres) {
    Beschaedige({Wertsatz(10, 410, 1, "m_dWerte_2 = 9")});
    const Inhalt vorher = Lies();
    host.users.Grant("Jens", "Controlling");
    host.users.LogIn("Jens");
    // The refusal is the only line, even though there is a fault to report, and neither the file
    // nor the change log is touched.
    for (const bool korrigieren : {false, true})
        EXPECT_THAT(Stimme(korrigieren).zeilen, ElementsAre("Das Abstimmprogramm zeigt alle Kostenstellen, "
                                                            "und Sie dürfen nicht alle sehen."));
    EXPECT_THAT(Unterschiede(vorher, Lies()), IsEmpty());
    EXPECT_THAT(host.changes.Entries(), IsEmpty());
}

// --- what follows from it

TEST_F(Behebung, LetsTheNextYearOpenAnew) {
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 10), 0);
    Aendere(stelle, [](TKostStelle& neu) { neu.SetVortrag(true); });
    // The 7 of 2023 is carried into 2024 and stands there in m_dWerte_12, behind the twelve
    // months.
    Setze(10, 400, {7}, Wertindex::Ist, 2023);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    const auto eroeffnet = [&] {
        Ref<TKostWerteKSt> werte;
        // Starts at 0 and the answer of GetValue is not checked, because the damage may have
        // deleted the row.
        double wert = 0;
        EXPECT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), true), 0);
        (void)werte->GetRecord()->GetValue(wert, 400, 1, TKostElementWerte::Vortrag);
        return wert;
    };
    EXPECT_EQ(eroeffnet(), 7);
    for (const char* const schaden :
         {"UPDATE KostWerteKSt_m_setZeileWert SET m_dWerte_12 = 9e999 WHERE m_dWerte_12 = 7",
          "DELETE FROM KostWerteKSt_m_setZeileWert WHERE m_dWerte_12 = 7"}) {
        SCOPED_TRACE(schaden);
        Beschaedige({schaden});
        // Only 2024 is corrected. A run over all years would also take away the 7 of 2023, which
        // no voucher explains, and then nothing could be carried forward again.
        EXPECT_EQ(KostAbstimm(host.Kreis(), true).DoWJs(true, 1), 0);
        // The run removes the broken figure but does not put the 7 back; that is left to the next
        // UpdateVortrag2, which must not believe that it has nothing to do.
        EXPECT_EQ(eroeffnet(), 0);
        ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
        EXPECT_EQ(eroeffnet(), 7);
    }
    EXPECT_EQ(Stimme(true).code, 0); // nothing stands behind these 7
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(eroeffnet(), 0);
}

// --- others, and what goes wrong

TEST_F(Behebung, LeavesAYearAsItWasWhileSomebodyWorksOnIt) {
    // Faults in the batch, a voucher and the values of 2024, and one in 2023, where nobody holds a
    // lock.
    Beschaedige({"DELETE FROM KostBeleg WHERE m_BelegNr = 'R1'", Beleg("R2", "m_Aktualisiert = 0"),
                 Wertsatz(10, 420, 1, "m_dWerte_2 = 7")});
    Setze(10, 400, {7}, Wertindex::Ist, 2023);
    const Inhalt vorher = Lies();
    Ref<TKostBuchungsstapel> maerz;
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(maerz.Out(), "März"), 0);
    ASSERT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
    // The batch, its second voucher and a record of values: each lock alone has to keep the whole
    // year from being changed. Only the ids are kept, and the objects are let go before the other
    // login locks.
    const std::int32_t gesperrte[] = {maerz->GetRecord().Id().id,
                                      maerz->GetRecord().m_setKostBelege.At(1).Id().id,
                                      werte->GetRecord()->Id().id};
    maerz.Clear();
    werte.Clear();
    for (const std::int32_t gesperrt : gesperrte) {
        // Lives for one round, so its lock is gone before the next and before the run at the end,
        // which has to succeed.
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(gesperrt, LockMode::Write), 0);
        const Antwort antwort = Stimme(true);
        EXPECT_LT(antwort.code, 0);
        EXPECT_EQ(antwort.zeilen.back(), "Das Wirtschaftsjahr 2024 blieb, wie es war.");
        const Inhalt nachher = Lies();
        // The first round already mends 2023. Later rounds show the same difference, as vorher was
        // read before the loop.
        EXPECT_THAT(Unterschiede(vorher, nachher), Each(HasSubstr("KostWerteKSt_m_setZeileWert")))
            << "only 2023 is mended";
        EXPECT_EQ(Stimme().zeilen.size(), 4u);
    }
    EXPECT_EQ(Stimme(true).code, 0);
}

// Ends the process, or asks to stop, when the display of a fiscal year moves for the n-th time.
class Unterbrechung : public ProgressDisplay {
public:
    // With stromausfall the process is killed, without it the run is asked to stop, in both cases
    // at the mal-th matching display, counted from 1.
    Unterbrechung(bool stromausfall, int mal)
        : m_stromausfall(stromausfall)
        , m_mal(mal) {}
    void Show(const PtString& text, std::int32_t) override {
        // Other texts do not count. SIGKILL cannot be caught, so no destructor runs and nothing is
        // rolled back in an orderly way; what is then in the file is what the database kept.
        if (text.Find("Wirtschaftsjahr 2024") >= 0) --m_mal;
        if (m_mal == 0 && m_stromausfall) raise(SIGKILL);
    }
    // Once the count is used up, the wish to stop remains, however often it is asked for.
    bool IsStopWanted() const override { return m_mal <= 0; }

private:
    bool m_stromausfall;
    int m_mal;
};

// Interrupts the same correction one display later in each pass, by a stop and then by a kill,
// until a run gets through. After each interruption the file has to be exactly the damaged one,
// with no fault mended alone.
TEST_F(Behebung, IsWholeOrNothingWhereItIsStoppedOrKilled) {
    const Inhalt heil = Lies();
    Beschaedige({"DELETE" + Eintrag("R1"), Beleg("R2", "m_Aktualisiert = 0"), Doppelt("R3"),
                 Wertsatz(10, 420, 1, "m_dWerte_2 = 7"), Wertsatz(20, 410, 1, "m_dWerte_2 = 9e999")});
    const Inhalt beschaedigt = Lies();
    bool fertig = false;
    int mal = 1;
    for (; !fertig; ++mal) {
        {
            const Unterbrechung benutzer(false, mal);
            // Any code but Stopped ends the loop: the run then had fewer than mal displays, so
            // each possible place has been tried.
            fertig = Stimme(true).code != Status::Stopped;
        }
        if (fertig) break;
        EXPECT_THAT(Unterschiede(beschaedigt, Lies()), IsEmpty()) << mal;
        // Closed here and opened anew on each side, since an open SQLite connection must not be
        // carried into a forked process.
        host.Close();
        Process anderer([&] {
            host.Reopen();
            const Unterbrechung ausfall(true, mal);
            (void)Stimme(true);
        });
        // The child must have been killed. Had it come to its end, it would have corrected the
        // file.
        EXPECT_EQ(anderer.Wait(), -1);
        host.Reopen();
        EXPECT_THAT(Unterschiede(beschaedigt, Lies()), IsEmpty()) << mal;
    }
    // At least ten places were interrupted; with fewer, the test could pass without having tried
    // much.
    EXPECT_GT(mal, 10);
    EXPECT_EQ(Stimme().code, 0);
}

} // namespace
