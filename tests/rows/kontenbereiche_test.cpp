// Which cost type an account belongs to, and how the ranges that say so are kept.
#include "rows/kontenbereiche.h"

#include "andererplatz.h"
#include "bwa.h"
#include "kosthost.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The member konten covers unit 0 without a fiscal year, and the helpers that take no set work on
// it. Most helpers check with EXPECT, so a failure inside them is reported and the test still runs
// on.
class Kontenplan : public testing::Test {
protected:
    // A range as it is stored: cost type, first and last account.
    using Bereich = std::tuple<std::uint32_t, double, double>;
    // The answer's code and the cost type.
    using Antwort = std::pair<std::int32_t, std::uint32_t>;
    // Zeile starts its number at 99, so a match with this value also shows that a failed search
    // sets the number to 0.
    static constexpr Antwort keine{Status::Failed, 0};
    static Antwort Gefunden(std::uint32_t zeile) { return {0, zeile}; }

    // Ranges can be made for cost types that have no row, as Neu does in most tests. Rows matter
    // where ranges are copied or compared with a model, because cost types without a row are left
    // out there.
    void Zeilen(std::initializer_list<std::int32_t> nummern, std::int32_t art = TKostZeile::Kostenart,
                std::int32_t kreis = 0) {
        for (const std::int32_t nummer : nummern) {
            Ref<TKostZeile> zeile;
            EXPECT_EQ(host.Kreis(kreis).GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer, art), 0);
        }
    }
    // The setting is changed under a lock and saved before the unlock. ASSERT_EQ only leaves this
    // helper, so the test itself would continue after a failure here.
    void SetFeinsteuerung(std::int32_t kreis = 0) {
        ASSERT_EQ(host.Kreis(kreis).LockObject(), 0);
        (void)host.Kreis(kreis).SetKontozuordnungFeinsteuerung(true);
        ASSERT_EQ(host.Kreis(kreis).SaveDBObj(), 0);
        ASSERT_EQ(host.Kreis(kreis).UnLockObject(), 0);
    }
    // Both ends belong to the range. A source of 0 is what the log texts call FIBU, and 1 stands
    // for wage types.
    Ref<TKontenbereich> Neu(std::uint32_t zeile, double von, double bis, std::int32_t quelle = 0) {
        Ref<TKontenbereich> bereich;
        EXPECT_EQ(konten.CreateKontenbereich(zeile, quelle, von, bis, bereich.Out()), 0) << von;
        return bereich;
    }
    // A range for some sub-accounts.
    Ref<TKontenbereich> NurUnterkonten(std::uint32_t zeile, double von, double bis, const PtString& liste) {
        // The range is first made without a restriction and only then narrowed, so creation must
        // already succeed for all sub-accounts. Where it overlaps another range, this needs fine
        // control. ValidateBereich comes last because it judges the finished list.
        const auto bereich = Neu(zeile, von, bis);
        bereich->SetMitUnterKonten(true);
        bereich->SetUnterKonten(liste);
        EXPECT_EQ(bereich->ValidateBereich(&konten), 0) << von;
        return bereich;
    }

    // A bis of 0 asks for the single account konto, and an arten of -1 is the default for tests
    // that don't care about the kind of posting.
    Antwort Zeile(double konto, double unterkonto = 0, std::int32_t arten = -1, double bis = 0,
                  std::int32_t quelle = 0) {
        std::uint32_t zeile = 99;
        const std::int32_t found = konten.GetZeilenNummer(zeile, konto, unterkonto, quelle, arten, bis);
        return {found, zeile};
    }
    // The order is that of the walk: FIBU ranges before wage types, and within a source by first
    // account. The ElementsAre checks rely on it.
    static std::vector<Bereich> Alle(TKontenbereiche& menge) {
        std::vector<Bereich> alle;
        for (const Ref<TKontenbereich>& bereich : Walk<TKontenbereich>(menge))
            alle.emplace_back(bereich->GetKlaNr(), bereich->GetVon(), bereich->GetBis());
        return alle;
    }
    std::vector<Bereich> Alle() { return Alle(konten); }

    // The host must be declared before konten, since members are built in this order and destroyed
    // in reverse, and konten is built from one of the host's units.
    KostHost host;
    TKontenbereiche konten{host.Kreis()};
};

} // namespace

TEST_F(Kontenplan, FindsTheCostTypeOfAnAccount) {
    EXPECT_EQ(Zeile(4000), keine);
    // The ranges are made out of account order on purpose, as the search must not depend on the
    // order of creation.
    Neu(20, 4500, 4599);
    Neu(10, 4000, 4199);
    Neu(10, 4300, 4399);
    Neu(30, 4000, 4999, 1);

    for (const double konto : {4000, 4100, 4199, 4300}) EXPECT_EQ(Zeile(konto), Gefunden(10)) << konto;
    for (const double konto : {3999, 4200, 4400, 5000}) EXPECT_EQ(Zeile(konto), keine) << konto;
    EXPECT_EQ(Zeile(4200, 0, -1, 0, 1), Gefunden(30)) << "wage types have ranges of their own";

    struct Fall {
        double von, bis;
        Antwort zeile;
    };
    // Without fine control a span need not be covered completely. 3000 to 4000 finds 10 through
    // account 4000 alone, and 4150 to 4350 finds 10 across the gap at 4200. 4350 to 4500 meets
    // both 10 and 20, which gives code 1 and number 0, while 4200 to 4299 lies wholly in the gap
    // and fails.
    for (const Fall& fall : {Fall{3000, 4000, Gefunden(10)}, Fall{4150, 4350, Gefunden(10)},
                             Fall{4350, 4500, {1, 0}}, Fall{4200, 4299, keine}, Fall{3000, 9000, {1, 0}}})
        EXPECT_EQ(Zeile(fall.von, 0, -1, fall.bis), fall.zeile) << fall.von;

    TKontenbereiche andere(host.Kreis(1));
    EXPECT_THAT(Alle(andere), IsEmpty());
}

TEST_F(Kontenplan, RefusesAccountsThatHaveACostType) {
    Neu(10, 4000, 4199);
    Ref<TKontenbereich> bereich;
    // The first two pairs share just one account with 4000 to 4199, at its last and its first
    // account. The next two lie inside it and around it, and the last runs backwards.
    for (const auto& [von, bis] :
         {std::pair{4199., 4300.}, {3000., 4000.}, {4050., 4060.}, {3000., 5000.}, {4300., 4200.}})
        EXPECT_EQ(konten.CreateKontenbereich(20, 0, von, bis, bereich.Out()), Status::Failed) << von;
    // Cost type 0 can't own accounts, even where they are free.
    EXPECT_EQ(konten.CreateKontenbereich(0, 0, 1, 2, bereich.Out()), Status::Failed);
    EXPECT_FALSE(bereich);
    // Six attempts were refused but only four texts written, one for each overlap. The backward
    // range and cost type 0 are turned down silently.
    EXPECT_EQ(host.log.Texts().size(), 4u);
    EXPECT_EQ(host.log.Texts().front(),
              "Die Kostenartenzuordnung für Kostenart 20 Kontenbereich: FIBU 4199 - 4300 wurde nicht"
              " angelegt. Eine Überschneidung mit Kostenart 10 verhinderte die Anlage.");
    EXPECT_THAT(Alle(), ElementsAre(Bereich{10, 4000, 4199}));
}

TEST_F(Kontenplan, MovesARangeOnlyWhereThereIsRoom) {
    const auto bereich = Neu(10, 4000, 4199);
    Neu(20, 4300, 4399);
    // 4300 is the first account of cost type 20, so this overlaps by one account. The next call
    // would put the start at 4200, behind the end at 4199, and fails without a log text.
    EXPECT_EQ(bereich->SetBis(4300, &konten), Status::Failed);
    EXPECT_EQ(bereich->SetVon(4200, &konten), Status::Failed);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Intervallüberschneidung mit Kostenart: 20"));
    // A refused change leaves the old bound in the object too, not just in the store.
    EXPECT_EQ(bereich->GetBis(), 4199);
    // 4299 is the last free account before 4300, so a range may grow until it touches its
    // neighbour.
    EXPECT_EQ(bereich->SetBis(4299, &konten), 0);
    EXPECT_EQ(bereich->SetVon(4100, &konten), 0);
    EXPECT_EQ(Zeile(4299), Gefunden(10));
    EXPECT_EQ(Zeile(4099), keine);

    const auto login = host.OtherLogin();
    // With one record locked by another login, DeleteAll must fail as a whole. The check below
    // finds both ranges, including the one that nobody had locked.
    ASSERT_EQ(login->Lock(bereich->GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_EQ(bereich->SetBis(4250, &konten), Status::Locked);
    EXPECT_NE(konten.DeleteAll(), 0);
    EXPECT_THAT(Alle(), ElementsAre(Bereich{10, 4100, 4299}, Bereich{20, 4300, 4399}));
}

TEST_F(Kontenplan, UnderFineControlLooksAtThePosting) {
    SetFeinsteuerung();
    // The list mixes semicolon, blank, comma and line break as separators and has blanks around a
    // hyphen. All of these must be understood.
    NurUnterkonten(20, 4100, 4199, "100; 200 210,220 - 230\n300;");
    Neu(10, 4000, 4999);
    const auto haben = Neu(30, 4200, 4200);
    // The limits on kinds of posting are set directly on the object, so it has to be locked, saved
    // and unlocked by hand.
    ASSERT_EQ(haben->LockObject(), 0);
    haben->SetSoll(false);
    haben->SetAnfangsBestand(false);
    ASSERT_EQ(haben->SaveDBObj(), 0);
    ASSERT_EQ(haben->UnLockObject(), 0);

    struct Fall {
        double konto, unterkonto;
        std::int32_t arten;
        std::uint32_t zeile;
    };
    using F = Feinsteuerung;
    // Sub-account 225 lies within 220 to 230 and goes to 20, while 205 is not in the list and
    // falls to the wider range of 10. Sub-account 300 needs a kind of posting: with none (0) it
    // goes to 10. A search without a sub-account passes over restricted ranges, so 4200 with Haben
    // gives 30 for sub-account 5 but 10 for 0.
    const std::vector<Fall> faelle{{4150, 0, -1, 10},      {4150, 100, -1, 20},      {4150, 101, -1, 10},
                                   {4150, 200, -1, 20},    {4150, 205, -1, 10},      {4150, 225, -1, 20},
                                   {4150, 300, 0, 10},     {4150, 300, F::Soll, 20}, {4200, 5, F::Haben, 30},
                                   {4200, 5, F::Soll, 10}, {4200, 0, F::Haben, 10}};
    for (const Fall& fall : faelle)
        EXPECT_EQ(Zeile(fall.konto, fall.unterkonto, fall.arten), Gefunden(fall.zeile))
            << fall.konto << " " << fall.unterkonto << " " << fall.arten;
    EXPECT_EQ(Zeile(5000, 100), keine);
    // Cost type 10 ends at 4999, so account 5000 alone spoils the span. Without fine control one
    // shared account would have been enough.
    EXPECT_EQ(Zeile(4150, 0, -1, 5000), keine) << "one range must take all accounts that are asked for";

    host.Restart();
    // A new set after the restart has to read the ranges back, which shows what was really stored.
    TKontenbereiche wieder(host.Kreis());
    std::vector<Ref<TKontenbereich>> liste;
    ASSERT_EQ(wieder.GetListByNumber(20, liste), 0);
    ASSERT_EQ(liste.size(), 1u);
    // The list is kept in one uniform spelling, whatever separators were typed: each entry ends
    // with a semicolon and a blank, and spans lose their inner blanks.
    EXPECT_EQ(liste[0]->GetUnterKonten(), "100; 200; 210; 220-230; 300; ");
    ASSERT_EQ(wieder.GetListByNumber(10, liste), 0);
    EXPECT_EQ(liste[0]->GetRecord()->m_Extra, "") << "an unrestricted range says nothing";
}

TEST_F(Kontenplan, UnderFineControlTakesAccountsFromALongerRange) {
    SetFeinsteuerung();
    Neu(10, 4000, 4999);
    // Under fine control this may lie inside 4000 to 4999. The shorter range wins for its
    // accounts, and 4100 still goes to 10.
    const auto neu = Neu(20, 4000, 4099);
    Neu(30, 4500, 4500);
    for (const double unterkonto : {0, 7}) {
        EXPECT_EQ(Zeile(4050, unterkonto), Gefunden(20));
        EXPECT_EQ(Zeile(4100, unterkonto), Gefunden(10));
        EXPECT_EQ(Zeile(4500, unterkonto), Gefunden(30));
    }
    Ref<TKontenbereich> bereich;
    // The last argument forbids the overlap that fine control would otherwise allow. Account 4600
    // is taken only by the long range of 10, just as 4500 was when cost type 30 got it.
    EXPECT_EQ(konten.CreateKontenbereich(40, 0, 4600, 4600, bereich.Out(), true), Status::Failed);

    std::uint32_t zeile = 0;
    // Of the two ranges that hold 4500 the one in effect is removed, not the long one beneath it,
    // and its cost type is handed back.
    EXPECT_EQ(konten.DeleteBereichPerKonto(0, 4500, zeile), 0);
    EXPECT_EQ(zeile, 30u);
    EXPECT_EQ(Zeile(4500), Gefunden(10)) << "the longer range has it back";

    // Once it is changed it may not compete for the same postings.
    EXPECT_EQ(neu->SetBis(4199, &konten), Status::Failed);
    // Narrowed to sub-accounts 1 to 9, the range no longer claims the same postings as cost type
    // 10, so the change that was just refused now goes through. The restriction must come before
    // SetBis.
    neu->SetMitUnterKonten(true);
    neu->SetUnterKonten("1-9");
    EXPECT_EQ(neu->SetBis(4199, &konten), 0);
    EXPECT_EQ(Zeile(4150, 7), Gefunden(20));
    EXPECT_EQ(Zeile(4150, 0), Gefunden(10));
}

TEST_F(Kontenplan, ComparesSubAccounts) {
    SetFeinsteuerung();
    const auto bereich = NurUnterkonten(10, 4000, 4000, "10-12;13;15");
    // Neighbouring entries are joined: 10-12 and 13 become 10-13, while 15 stays apart because 14
    // is missing.
    EXPECT_EQ(bereich->GetUnterKonten(), "10-13; 15; ");
    // The answer is 1 if the lists share a sub-account and 0 if they don't. It is -1 if the given
    // list names none, and a lone 0 counts as none.
    for (const auto& [liste, ergebnis] :
         {std::pair{"13", 1}, {"1-100", 1}, {"14;16-20", 0}, {"", -1}, {"0", -1}})
        EXPECT_EQ(bereich->CompareUnterKonten(liste), ergebnis) << liste;
    const auto zweiter = Neu(20, 4000, 4000);
    zweiter->SetMitUnterKonten(true);
    // The setter takes a list that collides with the first range, and only ValidateBereich refuses
    // it. 14 fits because it falls into the gap of the other list.
    zweiter->SetUnterKonten("15");
    EXPECT_EQ(zweiter->ValidateBereich(&konten), Status::Failed);
    zweiter->SetUnterKonten("14");
    EXPECT_EQ(zweiter->ValidateBereich(&konten), 0);
}

TEST_F(Kontenplan, ListsTheAccountsThatAreFree) {
    std::vector<Ref<TKontenbereich>> frei;
    // Asking for cost type 0 yields the gaps between ranges. With no ranges at all the answer is
    // an empty list, not one gap over everything.
    ASSERT_EQ(konten.GetListByNumber(0, frei), 0);
    EXPECT_THAT(frei, IsEmpty());
    Neu(10, 1, 999);
    Neu(10, 2000, 2999);
    // This fills the gap from 1000 to 1999 only for wage types, so it must still be reported as
    // free for FIBU.
    Neu(10, 1000, 1999, 1);
    ASSERT_EQ(konten.GetListByNumber(0, frei), 0);
    ASSERT_EQ(frei.size(), 2u);
    EXPECT_EQ(std::pair(frei[0]->GetVon(), frei[0]->GetBis()), std::pair(1000., 1999.));
    // The last gap runs up to the largest account number of 15 digits.
    EXPECT_EQ(std::pair(frei[1]->GetVon(), frei[1]->GetBis()), std::pair(3000., 999'999'999'999'999.));
    ASSERT_EQ(frei[0]->LockObject(), 0);
    EXPECT_EQ(frei[0]->SaveDBObj(), Status::Failed) << "they belong to nobody";
    ASSERT_EQ(frei[0]->UnLockObject(), 0);
    // Despite its name the method returns the cost type that holds the account, and 0 if it is
    // free.
    EXPECT_EQ(konten.IsFreeFirst(0, 500), 10u);
    EXPECT_EQ(konten.IsFreeFirst(0, 1500), 0u);
}

TEST_F(Kontenplan, GivesOneAccountUp) {
    SetFeinsteuerung();
    NurUnterkonten(10, 100, 199, "7");
    std::uint32_t zeile = 99;
    EXPECT_EQ(konten.DeleteBereichPerKonto(0, 200, zeile), Status::Failed);
    // Unlike GetZeilenNummer, this method leaves the number alone when it finds nothing.
    EXPECT_EQ(zeile, 99u);
    // Account 150 splits the range into 100 to 149 and 151 to 199. Then 100 is cut off the start
    // and 149 off the end of the first part, leaving 101 to 148, and 151 off the start of the
    // second, leaving 152 to 199.
    for (const double konto : {150, 100, 149, 151}) {
        EXPECT_EQ(konten.DeleteBereichPerKonto(0, konto, zeile), 0);
        EXPECT_EQ(zeile, 10u);
        EXPECT_EQ(Zeile(konto, 7), keine);
    }
    EXPECT_THAT(Alle(), ElementsAre(Bereich{10, 101, 148}, Bereich{10, 152, 199}));
    EXPECT_EQ(Zeile(199, 7), Gefunden(10)) << "the rest keeps its sub-accounts";
    EXPECT_EQ(Zeile(199, 8), keine);
    Neu(20, 300, 300);
    // A range of a single account has no rest to keep and disappears entirely.
    EXPECT_EQ(konten.DeleteBereichPerKonto(0, 300, zeile), 0);
    EXPECT_EQ(Zeile(300), keine);
    ASSERT_EQ(konten.DeleteBereichePerNummer(10), 0);
    EXPECT_THAT(Alle(), IsEmpty());
}

TEST_F(Kontenplan, JoinsRangesThatFollowEachOther) {
    for (const auto& [zeile, von, bis] :
         {Bereich{10, 100, 199}, Bereich{10, 200, 299}, Bereich{10, 300, 399}, Bereich{10, 401, 499},
          Bereich{20, 500, 599}, Bereich{30, 600, 699}})
        Neu(zeile, von, bis);
    // Ranges are joined only if they have the same cost type and no account lies between them. 399
    // and 401 stay apart because 400 is missing, and 499 and 500 because the cost type changes.
    ASSERT_EQ(konten.Verdichte(), 0);
    EXPECT_THAT(Alle(), ElementsAre(Bereich{10, 100, 399}, Bereich{10, 401, 499}, Bereich{20, 500, 599},
                                    Bereich{30, 600, 699}));

    SetFeinsteuerung();
    ASSERT_EQ(konten.DeleteAll(), 0);
    Neu(10, 100, 199);
    Neu(10, 200, 299);
    // These two share the list "1" and follow each other, so they become 150 to 249. The next one
    // also follows directly but has the list "2" and must stay separate.
    NurUnterkonten(20, 150, 199, "1");
    NurUnterkonten(20, 200, 249, "1");
    NurUnterkonten(20, 250, 260, "2");
    // Restricted to sub-accounts but with an empty list, this range can't match a posting, and
    // Verdichte removes it.
    NurUnterkonten(30, 270, 280, "");
    ASSERT_EQ(konten.Verdichte(), 0);
    EXPECT_THAT(Alle(), ElementsAre(Bereich{10, 100, 299}, Bereich{20, 150, 249}, Bereich{20, 250, 260}))
        << "past others that lie between, and without those that take nothing";
}

TEST_F(Kontenplan, WidensAccountNumbersOnce) {
    // The start is multiplied by 10 and the end too, plus 9, so 4 becomes 40 to 49. That is where
    // the second range stood, yet neither may be widened twice or refused. 1e14 already has 15
    // digits and has no room for another.
    for (const auto& [von, bis] : {std::pair{4., 4.}, {40., 49.}, {4000., 4999.}, {1e14, 1e14 + 9}})
        Neu(10, von, bis);
    Neu(10, 100, 199, 1);
    // The failure doesn't undo the rest: ranges with room are widened, the one without stays as it
    // was. The wage type range is left alone by this call.
    EXPECT_EQ(konten.ConvertBereiche(10, true), Status::Failed) << "one has no room";
    EXPECT_THAT(Alle(), ElementsAre(Bereich{10, 40, 49}, Bereich{10, 400, 499}, Bereich{10, 40000, 49999},
                                    Bereich{10, 1e14, 1e14 + 9}, Bereich{10, 100, 199}));
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Kontenbereich FIBU 4 - 4 geändert auf 40 - 49.",
                            "Kontenbereich FIBU 40 - 49 geändert auf 400 - 499.",
                            "Kontenbereich FIBU 4000 - 4999 geändert auf 40000 - 49999.",
                            "Kontenbereich FIBU 100000000000000 - 100000000000009 konnte nicht geändert"
                            " werden, um nicht die maximale Anzahl der Stellen zu überschreiten."));
    ASSERT_EQ(konten.DeleteAll(), 0);
    EXPECT_EQ(konten.ConvertBereiche(10, false), Status::Failed);
    EXPECT_EQ(host.log.Texts().back(), "Keine Kontenbereiche vorhanden.");
}

TEST_F(Kontenplan, CompletesAccountsThatOnlyTakeSubAccounts) {
    // There is neither fine control nor a range yet. The variant that returns a list passes the
    // error code on as text.
    EXPECT_EQ(konten.AutoComplete(), -2);
    EXPECT_EQ(konten.AutoCompleteRetList(), "-2");
    SetFeinsteuerung();
    NurUnterkonten(10, 4000, 4009, "1");
    // The end lies beyond a signed 32-bit integer, and the span is far too long to go through
    // account by account.
    NurUnterkonten(20, 4005, 4'000'000'000, "2");
    Neu(30, 4003, 4003);
    // The gaps left by restricted ranges are filled with unrestricted ones. 4003 already belongs
    // to 30, so 10 gets 4000 to 4002 and 4004 to 4009. Where both overlap from 4005 on, 10 comes
    // first, and 20 starts at 4010.
    EXPECT_EQ(konten.AutoCompleteRetList(), "KOST 1, Kostenart: 10, Konto: FIBU 4000 - 4002\n"
                                            "KOST 1, Kostenart: 10, Konto: FIBU 4004 - 4009\n"
                                            "KOST 1, Kostenart: 20, Konto: FIBU 4010 - 4000000000\n");
    EXPECT_EQ(Zeile(4002), Gefunden(10));
    EXPECT_EQ(Zeile(4003), Gefunden(30));
    EXPECT_EQ(Zeile(4007, 2), Gefunden(20));
    EXPECT_EQ(konten.AutoComplete(), 0) << "nothing is left to do";
}

TEST_F(Kontenplan, TellsOfRestrictedRanges) {
    SetFeinsteuerung();
    Neu(10, 4000, 4999);
    EXPECT_FALSE(konten.CheckForFeinsteuerung(false));
    NurUnterkonten(20, 4000, 4000, "1");
    // The argument suppresses the log text, the answer is the same either way.
    EXPECT_TRUE(konten.CheckForFeinsteuerung(true));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_TRUE(konten.CheckForFeinsteuerung(false));
    EXPECT_THAT(host.log.Texts(), ElementsAre("Die Zuordnung für Kostenart: 20, Integration:FIBU, Bereich:"
                                              " 4000-4000 wurde jahresübergreifend eingeschränkt."));
}

TEST_F(Kontenplan, BelongsToAFiscalYearThatHasItsOwn) {
    for (const std::int32_t jahr : {2023, 2024})
        ASSERT_EQ(host.Kreis().CreateWJ({jahr, 1, 1}, {jahr, 12, 31}, false, false), 0);
    Zeilen({10, 20});
    Neu(10, 4000, 4999);
    // Cost type 77 has no row in the unit. It can still own a range, but the copy into the year
    // will leave it out.
    Neu(77, 5000, 5999);
    Ref<TKostWJ> wj;
    ASSERT_EQ(host.Kreis().GetKostWJ(1, wj.Out()), 0);
    TKontenbereiche eigene(host.Kreis(), wj.Get());
    // As long as the year has no assignment of its own, its set shows the ranges of the unit.
    // Switching it on starts with an empty set, which CreateCopy then fills.
    EXPECT_THAT(Alle(eigene), ElementsAre(Bereich{10, 4000, 4999}, Bereich{77, 5000, 5999}));
    ASSERT_EQ(wj->SetKontoZuordnung(true), 0);
    EXPECT_THAT(Alle(eigene), IsEmpty());
    ASSERT_EQ(eigene.CreateCopy(&konten), 0);
    EXPECT_THAT(Alle(eigene), ElementsAre(Bereich{10, 4000, 4999})) << "the unit has no cost type 77";
    std::uint32_t zeile = 0;
    // Taking 4999 from the year alone makes the two sets differ, so the searches below can tell
    // which one answered.
    ASSERT_EQ(eigene.DeleteBereichPerKonto(0, 4999, zeile), 0);

    // 2023 has a fiscal year without its own ranges and 2030 has no fiscal year at all. Both fall
    // back to the unit, and neither counts as an error.
    for (const auto& [datum, antwort] : {std::pair{PtDate{2023, 5, 1}, Gefunden(10)},
                                         {PtDate{2024, 5, 1}, keine},
                                         {PtDate{2030, 1, 1}, Gefunden(10)}}) {
        EXPECT_EQ(konten.FilterForDate(datum), 0);
        EXPECT_EQ(Zeile(4999), antwort) << datum.m_sJahr;
    }
    konten.SetWjIndex(1);
    EXPECT_EQ(konten.GetWjIndex(), 1);
    EXPECT_EQ(Zeile(4999), keine);
    // Year 0 has no ranges of its own, so the index goes back to -1, which stands for the unit.
    konten.SetWjIndex(0);
    EXPECT_EQ(konten.GetWjIndex(), -1);
    ASSERT_EQ(wj->SetKontoZuordnung(false), 0);
    EXPECT_THAT(Alle(eigene), ElementsAre(Bereich{10, 4000, 4999}, Bereich{77, 5000, 5999}));
}

TEST_F(Kontenplan, GoesFromAYearToTheUnitAndFromUnitToUnit) {
    ASSERT_EQ(host.Kreis().CreateWJ({2024, 1, 1}, {2024, 12, 31}, false, false), 0);
    Zeilen({10, 20});
    Zeilen({20}, TKostZeile::Kostenart, 1);
    Neu(10, 4000, 4999);
    Ref<TKostWJ> wj;
    ASSERT_EQ(host.Kreis().GetKostWJ(0, wj.Out()), 0);
    EXPECT_EQ(wj->CopyKtoZuordnung(&konten), Status::Failed) << "the year has none of its own";
    ASSERT_EQ(wj->SetKontoZuordnung(true), 0);
    ASSERT_EQ(wj->CopyKtoZuordnung(&konten), 0);
    TKontenbereiche eigene(host.Kreis(), wj.Get()), andere(host.Kreis(1));
    // Source and target are the same set here. Emptying the target before reading the source would
    // lose everything.
    EXPECT_EQ(wj->CopyKtoZuordnung(&eigene), 0);
    EXPECT_THAT(Alle(eigene), ElementsAre(Bereich{10, 4000, 4999}));

    Ref<TKontenbereich> neu;
    ASSERT_EQ(andere.CreateKontenbereich(20, 0, 6000, 6999, neu.Out()), 0);
    // Copying replaces the year's ranges and doesn't add to them, so 4000 to 4999 is gone.
    ASSERT_EQ(wj->CopyKtoZuordnung(&andere), 0);
    EXPECT_THAT(Alle(eigene), ElementsAre(Bereich{20, 6000, 6999}));
    // Without a source the copy runs the other way, from the year to its unit.
    ASSERT_EQ(wj->CopyKtoZuordnung(nullptr), 0);
    EXPECT_THAT(Alle(konten), ElementsAre(Bereich{20, 6000, 6999}));

    // What can't be copied leaves everything as it was.
    SetFeinsteuerung(1);
    // Only unit 1 is under fine control now. The refusal has to come before the target is emptied.
    EXPECT_EQ(wj->CopyKtoZuordnung(&andere), Status::Failed);
    EXPECT_THAT(Alle(eigene), ElementsAre(Bereich{20, 6000, 6999}));
}

TEST_F(Kontenplan, IsCopiedBetweenUnitsOfTheSameControl) {
    Zeilen({10}, TKostZeile::Kostenart, 1);
    Neu(10, 4000, 4999);
    TKontenbereiche andere(host.Kreis(1));
    SetFeinsteuerung();
    // Only the source is under fine control at this point, and both units must agree.
    EXPECT_EQ(andere.CreateCopy(&konten), Status::Failed);
    SetFeinsteuerung(1);
    NurUnterkonten(10, 5000, 5000, "1");
    EXPECT_EQ(andere.CreateCopy(&konten), 0);
    std::uint32_t zeile = 0;
    // The restriction is copied along with the accounts: sub-account 1 is found, 2 is not.
    EXPECT_EQ(andere.GetZeilenNummer(zeile, 5000, 1, 0, -1, 0), 0);
    EXPECT_EQ(andere.GetZeilenNummer(zeile, 5000, 2, 0, -1, 0), Status::Failed);
}

// He who has accounts of his own goes on to get their postings.
TEST_F(Kontenplan, FollowsAModelOnlyForItsCostTypes) {
    Zeilen({10, 20, 4985});
    Zeilen({10, 20, 30}, TKostZeile::Kostenart, 1);
    Neu(10, 4000, 4499);
    Neu(20, 4500, 4984);
    // Cost type 4985 has no row in the model's unit, so the model can't take its accounts away.
    Neu(4985, 4985, 4989);
    Neu(20, 7000, 7999);
    Neu(10, 8000, 8999);
    TKontenbereiche modell(host.Kreis(1));
    for (const auto& [zeile, von, bis] :
         {Bereich{10, 4000, 4999}, Bereich{10, 8000, 8999}, Bereich{30, 1, 9}}) {
        Ref<TKontenbereich> neu;
        ASSERT_EQ(modell.CreateKontenbereich(zeile, 0, von, bis, neu.Out()), 0);
    }
    // The model gives 4000 to 4999 to 10, which takes 4500 to 4984 from 20 but has to leave out
    // 4985 to 4989. 7000 to 7999 goes because the model doesn't assign it, and 30 is skipped
    // because this unit has no such row.
    const std::vector<Bereich> danach{
        {10, 4000, 4984}, {4985, 4985, 4989}, {10, 4990, 4999}, {10, 8000, 8999}};
    // The second round starts from the result of the first and must not change it.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(konten.GleicheAb(modell), 0);
        EXPECT_EQ(Alle(), danach);
        EXPECT_EQ(host.log.Texts().back(),
                  "Die Konten FIBU 4985 - 4989 bleiben bei Kostenart 4985. Im Modell "
                  "gehören sie zu Kostenart 10.");
    }
    SetFeinsteuerung();
    EXPECT_EQ(konten.GleicheAb(modell), Status::Failed);
    EXPECT_EQ(Alle(), danach);
}

TEST_F(Kontenplan, IsTakenFromAnEvaluationScheme) {
    Zeilen({10, 20});
    // Row 30 exists but is a text row, so accounts 4400 to 4499 get no cost type.
    Zeilen({30}, TKostZeile::Text);
    Bwa bwa;
    bwa.Konten(10, "Erlöse", {{4000, 4099, {}}, {4200, 4299, {}}});
    bwa.Ergebnis(15, "Summe", bwaRechenOp::Summe, {{10, 20, {}}});
    bwa.Konten(20, "Provisionen", {{4050, 4060, {}}, {4300, 4399, {}}});
    bwa.Konten(30, "Überschrift", {{4400, 4499, {}}});
    bwa.Konten(40, "Skonti", {{4500, 4599, {}}});
    Ref<TKontenbereich> lohnarten;
    // The scheme replaces only FIBU ranges, so this one survives while 3000 to 3999 is dropped.
    ASSERT_EQ(konten.CreateKontenbereich(10, 1, 1, 99, lohnarten.Out()), 0);
    Neu(10, 3000, 3999);
    EXPECT_EQ(konten.CreateCopy(bwa), 0);
    EXPECT_THAT(Alle(), ElementsAre(Bereich{10, 4000, 4099}, Bereich{10, 4200, 4299}, Bereich{20, 4300, 4399},
                                    Bereich{10, 1, 99}));
    ASSERT_EQ(host.log.Texts().size(), 3u);
    EXPECT_THAT(
        host.log.Texts(),
        Contains(
            "Die Konten FIBU 4050 - 4060 bleiben bei Kostenart 10. Im Modell gehören sie zu Kostenart 20."));
    EXPECT_THAT(host.log.Texts(), Contains("Für die BWA-Zeile 40 Skonti gibt es keine Kost-Zeile. Es wurden"
                                           " keine Kostenartenzuordnungen angelegt."));
}

TEST_F(Kontenplan, KnowsWhatAnAbortTookBack) {
    Neu(10, 4000, 4999);
    {
        UnitOfWork unit(host.Base());
        Neu(20, 5000, 5999);
        // The search makes the set know the new range before the unit of work ends without a
        // commit. Afterwards it must forget that range and keep the older one.
        EXPECT_EQ(Zeile(5000), Gefunden(20));
    }
    EXPECT_EQ(Zeile(5000), keine);
    EXPECT_EQ(Zeile(4000), Gefunden(10));
}

TEST(KontenplanAnZweiPlaetzen, KnowsWhatTheOtherOneHasJustMade) {
    AndererPlatz anderer([](TBasisKostKreis& kreis) {
        // The record is stored directly, past TKontenbereiche, so the set in the test isn't told
        // of it.
        const auto bereich = MakeRef<KostKontenbereich>(kreis.GetRecord()->Base());
        bereich->m_ulTopfKostKreis = kreis.TopfId();
        bereich->m_ulNummer = 20;
        bereich->m_dKontoVon = 5000;
        bereich->m_dKontoBis = 5999;
        return bereich->Store();
    });

    KostHost host;
    TKontenbereiche konten(host.Kreis());
    Ref<TKontenbereich> bereich;
    // The set is used before the other place writes, so it already holds a state that the new
    // record makes stale.
    ASSERT_EQ(konten.CreateKontenbereich(10, 0, 4000, 4999, bereich.Out()), 0);
    ASSERT_TRUE(anderer.Arbeitet(host.Base()));

    // Account 5500 is free in what this set last knew. The refusal shows that it looks at the
    // current records before creating a range.
    EXPECT_EQ(konten.CreateKontenbereich(10, 0, 5500, 5500, bereich.Out()), Status::Failed);
    std::uint32_t zeile = 0;
    EXPECT_EQ(konten.GetZeilenNummer(zeile, 5500, 0, 0, -1, 0), 0);
    EXPECT_EQ(zeile, 20u);
}
