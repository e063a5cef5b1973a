// Who takes part in a consolidation, what is made for them, and what a run says about all that is missing.
#include "gruppe.h"
#include "process.h"

#include "values/belegliste.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::Property;

namespace {

constexpr PtDate Jahr{2024, 1, 1};
// Month ends are written with day 0. TellsWhatItWasAskedFor passes the days 5 and 31 instead, and
// the run still reports whole months, 01.2024 bis 03.2024.
constexpr Konsolidierungsauftrag GanzesJahr{.von = {2024, 1, 0}, .bis = {2024, 12, 0}};

// Holds as soon as one message contains the text, whatever else was logged. Tests that must rule
// out further messages use ElementsAre instead.
auto Sagt(const char* text) {
    return Contains(Property(&PtString::Utf8, HasSubstr(text)));
}

// Keeps a read position in the log per severity, so that a test can run the consolidation several
// times and look at the messages of the last run alone.
class Konsolidierungslauf : public Gruppe {
protected:
    // What the log tells since the last call.
    std::vector<PtString> Meldungen(Severity severity = Severity::Error) {
        // Texts returns the log from its start, so the part already read is skipped here. The
        // exchange stores the new length and yields the old one, which is 0 for a severity not
        // asked for before. With 3 texts read and 5 there now, the last 2 are returned. This needs
        // a log that does not get shorter during a test.
        const std::vector<PtString> alle = host.log.Texts(severity);
        return {alle.begin() + std::exchange(m_gelesen[severity], std::ssize(alle)), alle.end()};
    }
    // In spite of its name this reads the year that begins with Jahr and not its first month
    // alone. An expected Monate{100} therefore also says that nothing arrived in later months.
    Monate Januar(std::uint32_t kst = 100, std::uint32_t zeile = 400) const {
        return gruppe.Betraege(Jahr, kst, zeile);
    }

private:
    // Reading the errors leaves the position for Info and Warning where it was, so a test may ask
    // for them in either order.
    std::map<Severity, std::ptrdiff_t> m_gelesen;
};

} // namespace

// --- who takes part

TEST_F(Konsolidierungslauf, TakesFiscalYearsThatEndWithThoseOfTheGroup) {
    // The group's first year is a short one, July to December 2023. What counts below is the month
    // in which a member's year ends, not where it begins or how long it is.
    gruppe.Jahr({2023, 7, 1}, 6);
    gruppe.Jahr({2024, 1, 1});
    gruppe.Jahr({2025, 1, 1});
    const struct {
        const char* was;
        std::vector<std::pair<PtDate, std::int32_t>> jahre;
        std::vector<std::int32_t> passende; // of the group
    } faelle[] = {
        {"the same", {{{2023, 7, 1}, 6}, {{2024, 1, 1}, 12}, {{2025, 1, 1}, 12}}, {2023, 2024, 2025}},
        {"older than the group", {{{2022, 1, 1}, 12}, {{2023, 1, 1}, 12}, {{2024, 1, 1}, 12}}, {2023, 2024}},
        {"founded in May", {{{2024, 5, 1}, 8}, {{2025, 1, 1}, 12}}, {2024, 2025}},
        {"ends with June", {{{2023, 7, 1}, 12}, {{2024, 7, 1}, 12}}, {}},
        {"changed its calendar", {{{2024, 1, 1}, 12}, {{2025, 1, 1}, 6}, {{2025, 7, 1}, 12}}, {2024}},
    };
    std::uint32_t nummer = 5000;
    for (const auto& fall : faelle) {
        // Members of earlier cases stay in the group, so each case needs a number of its own, from
        // 5001 on, and the search below looks for that number instead of counting participants.
        const Firma firma{host, ++nummer};
        host.AddMandant(nummer, fall.was);
        for (const auto& [beginn, monate] : fall.jahre) firma.Jahr(beginn, monate);
        Nimm(firma);
        // 15 July lies inside a fiscal year of the group in each of the three years, also in the
        // short one that starts on 1 July 2023.
        for (const std::int32_t jahr : {2023, 2024, 2025}) {
            SCOPED_TRACE(std::string(fall.was) + " in " + std::to_string(jahr));
            std::vector<Ref<TKostKonsMandant>> teilnehmer;
            // A member whose year does not fit is no error of this call. It returns 0 and simply
            // leaves the member out of the list.
            EXPECT_EQ(TKostKonsolidierung(gruppe.Kreis())
                          .FillAktKonsolidMandant({jahr, 7, 15}, {jahr, 12, 31}, teilnehmer),
                      0);
            const bool nimmtTeil = std::ranges::any_of(
                teilnehmer, [&](const auto& each) { return each->GetNummer() == nummer; });
            // Checks both directions: who fits must be in the list, and who does not fit must not
            // be.
            EXPECT_EQ(nimmtTeil, std::ranges::count(fall.passende, jahr) == 1);
        }
    }
}

// Each year is judged by itself, and who has nothing in it is not missed.
TEST_F(Konsolidierungslauf, LeavesOutAYearThatDoesNotFitAndNoOther) {
    BeginneAlle();
    gruppe.Jahr({2025, 1, 1});
    a.Jahr({2025, 1, 1});
    // Ends in June 2025 while the group's year ends in December, so 4712 fits in 2024 and not in
    // 2025.
    b.Jahr({2025, 1, 1}, 6);
    const Konsolidierungsauftrag beide{.von = {2024, 1, 0}, .bis = {2025, 12, 0}};
    for (const PtDate& monat : {PtDate(2024, 2, 1), PtDate(2025, 2, 1)}) a.Buche(monat, 100, 400, 100);
    b.Buche({2024, 2, 1}, 100, 400, 20);
    // 4712 has posted nothing in 2025 yet, so leaving it out there loses no value and the run
    // succeeds. The voucher in the next line turns the same situation into a failure.
    EXPECT_EQ(Konsolidiere(beide), 0);
    b.Buche({2025, 2, 1}, 100, 400, 20);
    EXPECT_EQ(Konsolidiere(beide), -1);
    EXPECT_THAT(Meldungen(),
                Sagt("Der Tochtermandant 4712 wird nicht mit konsolidiert. Es wurden abweichende "
                     "Wirtschaftsjahrdaten gefunden. Das betrifft das Wirtschaftsjahr 01.2025"));
    // The run returned -1 and has written both years nevertheless: 100 + 20 in 2024, and the 100
    // of 4711 alone in 2025.
    EXPECT_EQ(gruppe.Betraege({2024, 1, 1}, 100, 400), (Monate{0, 120}));
    EXPECT_EQ(gruppe.Betraege({2025, 1, 1}, 100, 400), (Monate{0, 100}));
}

TEST_F(Konsolidierungslauf, LeavesOutWhoCountsInAnotherCurrency) {
    BeginneAlle();
    a.Buche({2024, 1, 1}, 100, 400, 100);
    // The currency key belongs to the member's unit and is changed inside EditObject, whose status
    // tells whether the change went through.
    EXPECT_EQ(EditObject(b.Kreis(), [&] { (void)b.Kreis().SetWaehrungsSL(2); }), 0);
    const auto meldung =
        ElementsAre("Der Tochtermandant 4712 hat eine abweichende Hauswährung und kann deshalb "
                    "nicht konsolidiert werden.");
    EXPECT_EQ(Konsolidiere(), 0); // he has nothing
    EXPECT_THAT(Meldungen(), meldung);
    b.Buche({2024, 1, 1}, 100, 400, 20);
    // The message is the same as before. Just the return value tells that values are missing now.
    EXPECT_EQ(Konsolidiere(), -1);
    EXPECT_THAT(Meldungen(), meldung);
    // The 20 of 4712 must not be added to amounts in another currency. The 100 of 4711 still
    // arrives.
    EXPECT_EQ(Januar(), (Monate{100}));
}

TEST_F(Konsolidierungslauf, ChangesNothingWhereAMemberCanNotBeRead) {
    BeginneAlle();
    a.Buche({2024, 1, 1}, 100, 400, 100);
    ASSERT_EQ(Konsolidiere(), 0);
    // Makes the group out of date on purpose. A run that wrote anything in spite of its error
    // would show 101 instead of 100.
    a.Buche({2024, 1, 1}, 100, 400, 1);
    // Runs once and expects a failure with the given reason and an untouched group. Older messages
    // are dropped first, so that a reason from the case before can't satisfy the check.
    const auto bleibt = [&](const char* grund) {
        (void)Meldungen();
        EXPECT_LT(Konsolidiere(), 0);
        EXPECT_THAT(Meldungen(), Sagt(grund));
        EXPECT_EQ(Januar(), (Monate{100}));
    };
    // Petra may see all cost centres everywhere, but has Controlling at the group and at 4711
    // alone. What she lacks is access to 4712 as a whole.
    for (const char* const darf : {"Petra", "Petra/10010", "Petra/4711"}) {
        host.users.Grant(darf, "KOST/Berechtigung für alle Kostenstellen");
        // The comparison goes through PtString so that it compares the text and not two pointers.
        if (darf != PtString("Petra")) host.users.Grant(darf, "Controlling");
    }
    host.users.LogIn("Petra");
    bleibt("Ein anderer Mandant kann nicht konsolidiert werden, weil Sie ihn nicht sehen dürfen.");
    // The reverse of Petra: Jens has Controlling everywhere, and the right to all cost centres at
    // 10010 and 4711 alone. He gets into 4712 but would see just a part of it, and a sum of a part
    // would be wrong.
    host.users.Grant("Jens", "Controlling");
    for (const char* const darf : {"Jens/10010", "Jens/4711"})
        host.users.Grant(darf, "KOST/Berechtigung für alle Kostenstellen");
    host.users.LogIn("Jens");
    bleibt(
        "Die Konsolidierung von Mandant 4712 betrifft alle Kostenstellen, und Sie dürfen nicht alle sehen.");
    host.users.LogIn("Anna");
    // Unlike the clients of the first test, 4713 gets no AddMandant. It is a member that the
    // settings know and the database does not.
    Nimm(Firma{host, 4713});
    bleibt("Der Mandant 4713 wurde nicht in der Datenbank gefunden.");
}

TEST_F(Konsolidierungslauf, RefusesWhoContainsTheGroup) {
    BeginneAlle();
    // Has the client number of the group but is another unit. The check for loops must therefore
    // compare the unit as well as the client.
    const Firma zweite{host, 10010, 1};
    for (const std::int32_t zeile : {400, 410}) zweite.Zeile(zeile);
    zweite.Stelle(100);
    Nimm(zweite); // the other unit is fine
    a.Buche({2024, 1, 1}, 100, 400, 100);
    // Together with the 100 of 4711 this gives the 107 that has to survive the refused runs below.
    zweite.Buche({2024, 1, 1}, 100, 400, 7);
    ASSERT_EQ(Konsolidiere(), 0);

    // Others may have let it in: an older program, or one that changed a member at the same time.
    const auto trageEin = [](const Firma& wer, const Firma& wen) {
        // Writes the membership straight into the table. The usual way through Save2DB refuses
        // such a loop, as TakesNoMemberThatIsOrContainsTheGroup shows, so the run's own check
        // could not be reached by it.
        const Stammort ort = wer.Kreis().GetStammort(StammKostenstellen);
        PtAllSet<KostKonsMandant> alle(*ort.base);
        // A failing ASSERT leaves just this lambda. The test itself goes on with the next line
        // after the call.
        ASSERT_EQ(alle.SortByIndex("KostKonsMandantIdx"), 0);
        Ref<KostKonsMandant> mitglied;
        // A client has one record with several entries. For the group's own client the record
        // exists already because of zweite, so the entry is appended to it and does not replace
        // the other.
        ASSERT_EQ(alle.SearchOrCreate(mitglied.Out(), ort.topf, wen.Nummer()), 0);
        mitglied->m_setEntries.push_back({wen.KreisNr(), 1, 999, 0});
        ASSERT_EQ(mitglied->Store(), 0);
    };
    trageEin(gruppe, gruppe);
    const auto verweigert = [&](const char* wen) {
        (void)Meldungen();
        // One refused member stops the run as a whole: ElementsAre allows no second message, and
        // the callers check that January keeps its 107.
        EXPECT_EQ(Konsolidiere(), -1);
        EXPECT_THAT(Meldungen(), ElementsAre(PtString(wen) + " wird nicht mit konsolidiert, weil dort dieser "
                                                             "Kostkreis enthalten ist."));
    };
    verweigert("KOST 1 von Mandant 10010");
    EXPECT_EQ(Januar(), (Monate{107}));
    TKostKonsolidierung einstellungen(gruppe.Kreis());
    Ref<TKostKonsMandant> selbst;
    ASSERT_EQ(einstellungen.GetMandant(selbst.Out(), 10010), 0);
    // The record of client 10010 holds two entries, zweite's and the one that trageEin appended.
    // The index 1 takes out the second, so that the next case has one loop alone to find.
    ASSERT_EQ(selbst->RemoveEntry(1), 0);
    ASSERT_EQ(einstellungen.Save2DB(false), 0);

    // Through another one: 4712 adds up 4711's second unit, which adds up the group.
    const Firma dritte{host, 4711, 1};
    trageEin(b, dritte);
    trageEin(dritte, gruppe);
    // The loop closes two levels down, in the second unit of 4711. The message names 4712, the
    // direct member, because that is the entry to be removed from this group.
    verweigert("KOST 1 von Mandant 4712");
    EXPECT_EQ(Januar(), (Monate{107}));
}

TEST_F(Konsolidierungslauf, TakesNoMemberThatIsOrContainsTheGroup) {
    BeginneAlle();
    // Adds a member as a user would, through the settings. The steps up to SetVonKSt must succeed,
    // so that the returned status of Save2DB is the one place where a loop can be refused.
    const auto nimm = [&](const Firma& wer, const Firma& wen) {
        (void)Meldungen();
        TKostKonsolidierung einstellungen(wer.Kreis());
        Ref<TKostKonsMandant> mandant;
        EXPECT_GE(einstellungen.AddMandant(mandant.Out(), wen.Nummer()), 0);
        KostKonEntry* eintrag = nullptr;
        EXPECT_GE(mandant->AddEntry(eintrag), 1);
        EXPECT_EQ(eintrag->SetVonKSt(1), 0);
        return einstellungen.Save2DB(false);
    };
    // First the group in itself, then the group in its own member 4711. Both would make a sum that
    // contains itself.
    for (const Firma* const wer : {&gruppe, &a}) {
        EXPECT_EQ(nimm(*wer, gruppe), -1);
        EXPECT_THAT(Meldungen(), ElementsAre("KOST 1 von Mandant 10010 kann nicht konsolidiert werden, weil "
                                             "dort dieser Kostkreis enthalten ist."));
    }
    // A refused save leaves the stored lists as they were: 4711 and 4712 in the group, nobody in
    // 4711.
    EXPECT_EQ(TKostKonsolidierung(gruppe.Kreis()).Alle().size(), 2u);
    EXPECT_EQ(TKostKonsolidierung(a.Kreis()).Alle().size(), 0u);
    // 4712 now reaches the group directly and through 4711. That is no loop and may be wanted, so
    // it is saved, and the run succeeds with a warning instead of an error.
    EXPECT_EQ(nimm(a, b), 0) << "both add it up";
    EXPECT_EQ(Konsolidiere(), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("KOST 1 von Mandant 4712 ist auch in Mandant 4711 enthalten. Was beide "
                            "bringen, zählt doppelt."));
}

TEST_F(Konsolidierungslauf, WantsAllBatchesPosted) {
    BeginneAlle();
    a.Buche({2024, 1, 1}, 100, 400, 100);
    // The open batch is numbered 3. A run up to February doesn't meet it, a run up to December
    // does.
    host.fibu.stamm[4712].jahre = {{.beginn = {2024, 1, 1}, .ende = {2024, 12, 31}, .offeneStapel = {3}}};
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 2, 0}}), 0);
    EXPECT_THAT(Meldungen(), IsEmpty());
    EXPECT_EQ(Konsolidiere(), -1);
    EXPECT_THAT(Meldungen(),
                ElementsAre("Im Rechnungswesen des Tochtermandanten 4712 liegen nicht aktualisierte "
                            "Buchungsstapel vor. Die Aktualisierung der Buchungsstapel ist "
                            "durchzuführen. Danach ist die Konsolidierung nochmals zu starten."));
    // This 100 was written by the first run, up to February. The refused one has not taken it
    // away.
    EXPECT_EQ(Januar(), (Monate{100}));
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 12, 0}, .ist = false, .plan = true}), 0);
    EXPECT_THAT(Meldungen(), IsEmpty()) << "the plan doesn't wait for them";
}

// --- rows and cost centres

TEST_F(Konsolidierungslauf, NamesMissingRowsAndMissesThoseWithValues) {
    BeginneAlle();
    // Twelve rows that the group lacks. The message gives the full count but lists nine numbers,
    // so 512, which matters below, is counted and not named.
    for (std::int32_t zeile = 501; zeile <= 512; ++zeile) a.Zeile(zeile);
    const auto meldung =
        ElementsAre("Es fehlen 12 Zeilen (501;502;503;504;505;506;507;508;509;...) aus KOST 1 "
                    "von Mandant 4711 (automatische Anlage inaktiv).");
    EXPECT_EQ(Konsolidiere(), 0);
    EXPECT_THAT(Meldungen(), meldung);
    // A value in May makes the missing row 512 an error for the whole year, and not for January to
    // April. The message is the same in both cases, the return value differs.
    a.Buche({2024, 5, 1}, 100, 512, 3);
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 4, 0}}), 0);
    EXPECT_THAT(Meldungen(), meldung);
    EXPECT_EQ(Konsolidiere(), -1);
    EXPECT_THAT(Meldungen(), meldung);
    // A plan value in February for another missing row. With the plan asked for, January to April
    // fails now too, although the voucher of May is still outside.
    a.Setze(Jahr, 100, 511, {0, 5});
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 4, 0}, .plan = true}), -1);
}

TEST_F(Konsolidierungslauf, MakesWhatTheGroupLacks) {
    BeginneAlle();
    // A row that is made takes over its kind, its name and its fixed share. The last two are
    // compared with the group's new row further down.
    a.Zeile(500, TKostZeile::Kostenart, [](TKostArt& zeile) {
        zeile.SetBezeichnung("Löhne");
        zeile.SetFix(30);
    });
    a.Zeile(510, TKostZeile::Umlage);
    a.Zeile(900, TKostZeile::Statistik);
    // Name and carry-forward are taken over, the leading cost centre and the person responsible
    // are not: the group's 300 ends up with 0 and an empty name there.
    a.Stelle(300, [](TKostStelle& stelle) {
        stelle.SetBezeichnung("Werk");
        stelle.SetVortrag(true);
        stelle.SetLeitKst(100);
        stelle.SetVerantwortlicher("Jens"); // who may see it there, and not what others add to it
    });
    for (const std::int32_t monat : {1, 12}) // settled in the year before, and in this one
        a.Stelle(static_cast<std::uint32_t>(300 + monat), [&](TKostStelle& stelle) {
            stelle.SetAbgerechnet(true, {monat == 12 ? 2023 : 2024, monat, 0});
        });
    a.Buche({2024, 1, 1}, 300, 500, 100);
    Konsolidierungsauftrag auftrag = GanzesJahr;
    // Rows and cost centres are made on request only, and by separate switches. Row 500 and cost
    // centre 300 are both new here, so the 100 needs both.
    auftrag.anlageKoA = auftrag.anlageKSt = true;
    ASSERT_EQ(Konsolidiere(auftrag), 0);
    EXPECT_THAT(Meldungen(), ElementsAre("1 Kostenstellen (312;) aus KOST 1 von Mandant 4711 wurden nicht "
                                         "automatisch angelegt, da sie bereits im Vorjahr gesperrt sind."));
    const std::vector<PtString> angelegte = Meldungen(Severity::Info);
    for (const char* const text :
         {"Die Zeile 500 aus KOST 1 von Mandant 4711 wurde automatisch angelegt.", "Die Zeile 510 aus KOST 1",
          "Die Zeile 900 aus KOST 1",
          "Die Kostenstelle 300 wurde automatisch angelegt. - Ursprung: Mandant 4711 "
          "Kost 1 KSt 300",
          "Die Kostenstelle 301 wurde"})
        EXPECT_THAT(angelegte, Sagt(text));
    EXPECT_EQ(Januar(300, 500), (Monate{100}));
    Ref<TKostZeile> zeile;
    ASSERT_EQ(gruppe.Kreis().GetZeile(zeile.Out(), 500), 0);
    EXPECT_EQ(zeile->GetBezeichnung(-1), "Löhne");
    EXPECT_EQ(zeile.As<TKostArt>()->GetFix(), 30);
    // The group does not allocate again what the member has allocated. The Umlage row therefore
    // becomes an ordinary cost row, and one that is not liquid.
    ASSERT_EQ(gruppe.Kreis().GetZeile(zeile.Out(), 510), 0);
    EXPECT_TRUE(zeile->IsKostenart()); // which takes what the member allocated
    EXPECT_FALSE(zeile.As<TKostArt>()->IsLiquid());
    Ref<TKostStelle> stelle;
    ASSERT_EQ(gruppe.Kreis().GetStelle(stelle.Out(), 300), 0);
    EXPECT_EQ(stelle->GetBezeichnung(-1), "Werk");
    EXPECT_TRUE(stelle->IsVortrag());
    EXPECT_EQ(stelle->GetLeitKst(), 0);
    EXPECT_EQ(stelle->GetVerantwortlicher(), "");

    // All that can be made exists by now. A second run must find it and not make it again.
    EXPECT_EQ(Konsolidiere(auftrag), 0);
    EXPECT_THAT(Meldungen(Severity::Info), Not(Sagt("angelegt.")));
}

TEST_F(Konsolidierungslauf, MakesNothingWhereTheYearStaysAsItWas) {
    BeginneAlle();
    a.Zeile(500);
    a.Stelle(300);
    a.Buche({2024, 1, 1}, 300, 500, 100);
    // Closes the months up to January. 4711 has 100 there that the group has not, so the year
    // can't be written.
    ASSERT_EQ(gruppe.Kreis().SetBuMonate({2024, 3, 0}, {2024, 1, 0}), 0);
    Konsolidierungsauftrag auftrag = GanzesJahr;
    auftrag.anlageKoA = auftrag.anlageKSt = true;
    EXPECT_LT(Konsolidiere(auftrag), 0);
    EXPECT_THAT(Meldungen(), Sagt("Das Wirtschaftsjahr 01.2024 bis 12.2024 bleibt, wie es war."));
    EXPECT_THAT(Meldungen(Severity::Info), Not(Sagt("angelegt.")));
    // Row and cost centre would have been made for this year. As the year is refused, the numbers
    // must still be free, or the group would keep empty master data.
    EXPECT_TRUE(gruppe.Kreis().GetZeilenVerwaltung()->IsFreeNr(500));
    EXPECT_TRUE(gruppe.Kreis().GetStellenVerwaltung()->IsFreeNr(300));
}

TEST_F(Konsolidierungslauf, GivesCostCentresTheNamesOfTheMembers) {
    BeginneAlle();
    for (const Firma* const firma : {&a, &b}) {
        Ref<TKostStelle> stelle;
        ASSERT_EQ(firma->Kreis().GetStelle(stelle.Out(), 100), 0);
        // The members disagree on the name. 4711 comes first and wins, so the group's cost centre
        // becomes Werk in both rounds, and 4712 is not reported.
        ASSERT_EQ(EditObject(*stelle, [&] { stelle->SetBezeichnung(firma == &a ? "Werk" : "Laden"); }), 0);
    }
    Konsolidierungsauftrag auftrag = GanzesJahr;
    auftrag.abgleichBez = true;
    const char* const meldung =
        "Es wurden die Bezeichnungen von 1 Kostenstellen (100;) aus KOST 1 von Mandant 4711 abgeglichen.";
    // The first round changes the name and says so once. The second finds the name in place and
    // must stay silent.
    for (const bool erstmals : {true, false}) {
        auftrag.pruefen = !auftrag.pruefen; // a check writes nothing
        (void)Konsolidiere(auftrag);
        EXPECT_THAT(Meldungen(Severity::Info), Not(Sagt("abgeglichen")));
        auftrag.pruefen = !auftrag.pruefen;
        ASSERT_EQ(Konsolidiere(auftrag), 0);
        const std::vector<PtString> texte = Meldungen(Severity::Info);
        EXPECT_EQ(std::ranges::count(texte, PtString(meldung)), erstmals ? 1 : 0);
        EXPECT_EQ(gruppe.Kreis().GetStellenBezeichnung(100, false, -1), "Werk");
    }
}

// What has no place in the group is missed where it has values.
TEST_F(Konsolidierungslauf, NamesAllThatFindsNoPlace) {
    Beginne(gruppe);
    Beginne(a);
    gruppe.Stelle(900, [](TKostStelle& stelle) { stelle.SetBereich(true); });
    // The two ranges leave a gap from 200 to 899. 700 and 710 fall into it and are taken by
    // nobody, 900 and 910 are taken but find no proper place in the group.
    Nimm(a, 1, 199);
    Nimm(a, 900, 999);
    for (const std::uint32_t kst : {700u, 710u, 900u, 910u}) a.Stelle(kst);
    const struct {
        // The kind of the row at the member, then its kind in the group.
        std::int32_t zeile;
        std::int32_t hier, dort;
    } zeilen[] = {{500, TKostZeile::Kostenart, TKostZeile::Umlage},
                  {510, TKostZeile::Statistik, TKostZeile::Kostenart},
                  {520, TKostZeile::Kostenart, TKostZeile::Text}};
    for (const auto& [zeile, hier, dort] : zeilen) {
        a.Zeile(zeile, hier);
        gruppe.Zeile(zeile, dort);
    }
    // These three are told even without values, and the run still returns 0. Rows 500 and 510 and
    // cost centre 700 are mentioned just when they have values.
    const auto immer = std::vector<PtString>{
        "Die Zeile 520 aus KOST 1 von Mandant 4711 hat im Konsolidierungskreis eine abweichende Zeilenart "
        "und "
        "kann deshalb nicht konsolidiert werden. Bitte passen Sie gegebenenfalls den Zeilenstamm an und "
        "wiederholen Sie danach die Konsolidierung.",
        "Die Kostenstelle 900 ist im Konsolidierungskreis ein Bereich und kann deshalb nicht konsolidiert "
        "werden. - Ursprung: Mandant 4711 Kost 1 KSt 900 (automatische Anlage inaktiv).",
        "Die Kostenstelle 910 fehlt - Ursprung: Mandant 4711 Kost 1 KSt 910 (automatische Anlage inaktiv)."};
    EXPECT_EQ(Konsolidiere(), 0);
    // Compares the whole list, so neither the order nor the number of messages may change.
    EXPECT_EQ(Meldungen(), immer);

    const struct {
        std::uint32_t kst, zeile;
        const char* meldung;
    } faelle[] = {
        {100, 500, "Es fehlen die Werte von 1 Zeilen (500;) aus KOST 1"},
        {100, 510, "Es fehlen die Werte von 1 Zeilen (510;) aus KOST 1"},
        {100, 520, "Die Zeile 520 aus KOST 1"},
        {700, 400, "Es fehlen die Werte von 1 Kostenstellen (700;) aus KOST 1 von Mandant 4711"},
        {900, 400, "Die Kostenstelle 900 ist"},
        {910, 400, "Die Kostenstelle 910 fehlt"},
    };
    for (const auto& [kst, zeile, meldung] : faelle) {
        SCOPED_TRACE(meldung);
        // Row 510 is a statistics row at the member, and its quantities are set as kind 2, as
        // elsewhere in these tests. The others are amounts of kind 1.
        const std::uint16_t art = zeile == 510 ? 2 : 1;
        a.Setze(Jahr, kst, zeile, {0, 50'000}, Wertindex::Ist, art);
        EXPECT_EQ(Konsolidiere(), -1);
        EXPECT_THAT(Meldungen(), Sagt(meldung));
        // Takes the value back, and the run must succeed again. Without this the next case would
        // fail because of the one before.
        a.Setze(Jahr, kst, zeile, {0, 0}, Wertindex::Ist, art);
        EXPECT_EQ(Konsolidiere(), 0);
        (void)Meldungen();
    }
}

TEST_F(Konsolidierungslauf, ChecksCostCentresThatItTakesOnly) {
    Beginne(gruppe);
    Beginne(a);
    Nimm(a, 1, 199);
    for (const std::uint32_t kst : {100u, 200u}) a.Buche({2024, 1, 1}, kst, 400, 8);
    // 200 is outside the range, so its 8 is missed and the run returns -1. The 8 of cost centre
    // 100 is written all the same, which the check below relies on.
    EXPECT_EQ(Konsolidiere(), -1);
    (void)Meldungen();
    Konsolidierungsauftrag pruefung = GanzesJahr;
    pruefung.pruefen = true;
    // The check compares what the group takes. Cost centre 100 agrees with 8 on both sides, and
    // 200 is reported without making the check fail.
    EXPECT_EQ(Konsolidiere(pruefung), 0);
    EXPECT_THAT(Meldungen(), Sagt("Es fehlen die Werte von 1 Kostenstellen (200;) aus KOST 1"));
    // 4711 now has 9 against the group's 8, in a cost centre that is taken. That is a real
    // difference, and the check fails.
    a.Buche({2024, 1, 1}, 100, 400, 1);
    EXPECT_EQ(Konsolidiere(pruefung), -1);
}

TEST_F(Konsolidierungslauf, TakesNoPlanThatWouldNotAddUp) {
    host.kurse.tabelle = {{{Key(4), "$", "USD"}}, {{Key(4), KursArt::Plan, {2024, 1, 1}, 2}}};
    BeginneAlle();
    for (const Firma* const firma : {&gruppe, &a}) {
        firma->Zeile(500, TKostZeile::Kostenart, [&](TKostArt& zeile) {
            // 4711 plans row 500 in dollars and the group doesn't, although both name USD. Adding
            // the member's plan would mix two units.
            zeile.SetPlaneingabeWaehrung(firma == &a);
            zeile.SetWaehrungISO("USD");
        });
        firma->Zeile(510, TKostZeile::Kostenart, [&](TKostArt& zeile) {
            if (firma == &gruppe) {
                // In the group row 510 holds a percentage of row 400. An amount of 100 put there
                // would be read as 100 percent.
                EXPECT_EQ(zeile.SetBaseLineDep(TKostArt::Prozentual, 400, &gruppe.Kreis()), 0);
            }
        });
    }
    for (const std::uint32_t zeile : {500u, 510u}) a.Buche({2024, 1, 1}, 100, zeile, 8);
    // Both obstacles concern the plan. Actual values of the same rows are consolidated without a
    // word.
    EXPECT_EQ(Konsolidiere(), 0);
    EXPECT_THAT(Meldungen(), IsEmpty());
    Konsolidierungsauftrag auftrag = GanzesJahr;
    auftrag.plan = true;
    EXPECT_EQ(Konsolidiere(auftrag), 0);
    EXPECT_THAT(Meldungen(), IsEmpty()) << "nobody plans there";
    const std::pair<std::uint32_t, const char*> faelle[] = {
        {500, "Die Planwerte der Zeile 500 aus KOST 1 von Mandant 4711 werden nicht übernommen. Die "
              "Währungseinstellungen sind nicht übereinstimmend."},
        {510, "Die Planwerte der Zeile 510 aus KOST 1 von Mandant 4711 werden nicht übernommen. Im "
              "Konsolidierungskreis wird sie in Prozent einer anderen Zeile geplant."}};
    for (const auto& [zeile, meldung] : faelle) {
        a.Setze(Jahr, 100, zeile, {100});
        EXPECT_EQ(Konsolidiere(auftrag), -1);
        EXPECT_THAT(Meldungen(), ElementsAre(meldung));
        // The plan is left out and the run fails, but the actual 8 of the same row is still there.
        // One part of a row doesn't block the other.
        EXPECT_EQ(gruppe.Plan(Jahr, 100, zeile), (Monate{}));
        EXPECT_EQ(Januar(100, zeile), (Monate{8}));
        // Empties the plan again so that the next case logs its own message alone.
        a.Setze(Jahr, 100, zeile, {0});
    }
}

TEST_F(Konsolidierungslauf, AddsUpNoQuantitiesThatAMemberForbidsToAddUp) {
    BeginneAlle();
    for (const std::int32_t zeile : {900, 910})
        for (const Firma* const firma : {&gruppe, &a, &b})
            firma->Zeile(zeile, TKostZeile::Statistik, [&](TKostArt& art) {
                // Of the three companies and two rows just 4712 forbids it, for row 910. That is
                // enough to keep the row out of the group, even for the quantities of 4711.
                art.SetKumulierungsverbotBereich(zeile == 910 && firma == &b);
            });
    const auto meldung = ElementsAre("Die Statistikzeile 910 wird nicht konsolidiert, da ein Verbot für die "
                                     "Bereichssummenbildung vorliegt.");
    a.Setze(Jahr, 100, 900, {12}, Wertindex::Ist, 2);
    EXPECT_EQ(Konsolidiere(), 0);
    EXPECT_THAT(Meldungen(), meldung);
    a.Setze(Jahr, 100, 910, {12}, Wertindex::Ist, 2);
    EXPECT_EQ(Konsolidiere(), -1) << "the group lacks them";
    EXPECT_THAT(Meldungen(), meldung);
    EXPECT_EQ(gruppe.Mengen(Jahr, 100, 900), (Monate{12}));
    EXPECT_EQ(gruppe.Mengen(Jahr, 100, 910), (Monate{}));
    // The group still lacks the 12 of row 910. The check passes over the row because it is not
    // consolidated at all.
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 12, 0}, .pruefen = true}), 0);
}

// --- the run

TEST_F(Konsolidierungslauf, TellsWhatItWasAskedFor) {
    BeginneAlle();
    Alternativplan plan;
    plan.name = "Vorsichtig";
    // 4711 gets no alternative plan, so the run takes its original plan and says so in the list of
    // participants.
    for (const Firma* const firma : {&gruppe, &b}) ASSERT_EQ(firma->Projekt().CreateSimulation(plan, 2), 0);
    (void)Meldungen(Severity::Info);
    // The actual values are taken although they are not mentioned here, so they are on by default.
    // The -1 among the alternatives leaves no trace in the messages.
    ASSERT_EQ(
        Konsolidiere({.von = {2024, 1, 5}, .bis = {2024, 3, 31}, .plan = true, .alternativen = {2, -1}}), 0);
    EXPECT_THAT(Meldungen(Severity::Info),
                ElementsAre("Konsolidierung für KOST 1 für 01.2024 bis 03.2024", "mit Istdatenübernahme",
                            "mit Plandatenübernahme",
                            "Es wird der Alternativplan: Vorsichtig(Index 2) konsolidiert.", "Beteiligt sind",
                            "Mandant 4711: Originalplan", "Mandant 4712: Vorsichtig"));
    // Progress is given in percent of the members: 0 for the first of two, 50 for the second.
    // Other entries may stand between them.
    EXPECT_THAT(host.progress.Entries(),
                testing::IsSupersetOf({ProgressRecorder::Entry{"Konsolidierung: Mandant 4711", 0},
                                       ProgressRecorder::Entry{"Konsolidierung: Mandant 4712", 50}}));
    // A last empty text clears the display after the run.
    EXPECT_EQ(host.progress.Entries().back().text, "");
}

TEST_F(Konsolidierungslauf, LeavesItsOptionsForTheNext) {
    BeginneAlle();
    Konsolidierungsauftrag auftrag = GanzesJahr;
    auftrag.plan = auftrag.anlageKSt = auftrag.gesamtkosten = true;
    {
        // The object must be gone before the host restarts below. It holds the group's unit as it
        // was before.
        TKostKonsolidierung konsolidierung(gruppe.Kreis());
        ASSERT_EQ(konsolidierung.Konsolidiere(auftrag), 0);
        EXPECT_TRUE(konsolidierung.GetAuftrag().plan);
        ASSERT_EQ(konsolidierung.Save2DB(true), 0);
    }
    host.Restart();
    TKostKonsolidierung naechste(gruppe.Kreis());
    EXPECT_EQ(naechste.Alle().size(), 2u);
    EXPECT_TRUE(naechste.GetAuftrag().anlageKSt);
    EXPECT_TRUE(naechste.GetAuftrag().gesamtkosten);
    // Was not switched on in the first run, so it must not come back switched on.
    EXPECT_FALSE(naechste.GetAuftrag().anlageKoA);
    auftrag.ist = false;
    auftrag.pruefen = true; // which is about actual values, and makes nothing
    ASSERT_EQ(naechste.Konsolidiere(auftrag), 0);
    // GetAuftrag gives the order as the run understood it, not as it was passed: a check turns the
    // actual values on, and the plan and the making of cost centres off.
    EXPECT_TRUE(naechste.GetAuftrag().ist);
    EXPECT_FALSE(naechste.GetAuftrag().plan);
    EXPECT_FALSE(naechste.GetAuftrag().anlageKSt);
}

TEST_F(Konsolidierungslauf, RefusesWhatItCanNotDo) {
    BeginneAlle();
    const struct {
        Konsolidierungsauftrag auftrag;
        const char* grund;
    } faelle[] = {
        {{.von = {2025, 1, 0}, .bis = {2025, 2, 0}}, "Kein Wirtschaftsjahr!"},
        {{.von = {2024, 5, 0}, .bis = {2024, 2, 0}}, "Kein Wirtschaftsjahr!"},
        {{.von = {2024, 13, 0}, .bis = {2024, 13, 0}}, "Kein Wirtschaftsjahr!"},
        {{.von = {2024, 1, 0}, .bis = {2024, 2, 0}, .plan = true, .alternativen = {3}},
         "Den Alternativplan 3 gibt es nicht."},
    };
    for (const auto& [auftrag, grund] : faelle) {
        EXPECT_EQ(Konsolidiere(auftrag), -1);
        EXPECT_THAT(Meldungen(), ElementsAre(grund));
    }
}

TEST_F(Konsolidierungslauf, MissesMonthsBehindTheLastFiscalYear) {
    BeginneAlle();
    a.Buche({2024, 12, 1}, 100, 400, 100);
    // December is consolidated, and January 2025 has no fiscal year to go to. The run does what it
    // can and returns -1 because of the rest.
    EXPECT_EQ(Konsolidiere({.von = {2024, 12, 0}, .bis = {2025, 1, 0}}), -1);
    EXPECT_THAT(Meldungen(), ElementsAre("Die Konsolidierung hat noch kein Wirtschaftsjahr ab 01.2025. "
                                         "Spätere Monate fehlen."));
    EXPECT_EQ(gruppe.Betraege(Jahr, 100, 400).back(), 100);
}

// Stops the run when it comes to the second member for the n-th time, or ends its process.
class Unterbrechung : public ProgressDisplay {
public:
    enum Art { Benutzer, Stromausfall };

    Unterbrechung(Art art, int mal)
        : m_art(art)
        , m_mal(mal) {}
    void Show(const PtString& text, std::int32_t) override {
        // Counts down at the second member, so 4711 has already been worked on when the run is
        // interrupted. The second member comes up once per fiscal year, which makes m_mal the
        // number of the year.
        if (text == "Konsolidierung: Mandant 4712") --m_mal;
        // SIGKILL can't be caught and no destructor runs, so nothing gets the chance to roll back
        // or to close the database in order.
        if (m_mal == 0 && m_art == Stromausfall) raise(SIGKILL);
    }
    bool IsStopWanted() const override { return m_mal == 0; }

private:
    Art m_art;
    int m_mal;
};

TEST_F(Konsolidierungslauf, KeepsTheYearsBeforeWhereItIsStopped) {
    BeginneAlle();
    for (const Firma* const firma : {&gruppe, &a, &b}) firma->Jahr({2025, 1, 1});
    const auto buche = [&](double betrag) {
        for (const std::int32_t jahr : {2024, 2025}) b.Buche({jahr, 1, 1}, 100, 400, betrag);
    };
    const Konsolidierungsauftrag beide{.von = {2024, 1, 0}, .bis = {2025, 12, 0}};
    buche(100);
    ASSERT_EQ(Konsolidiere(beide), 0);
    buche(1);
    // It is not passed to the run, so it has to be alive while the run goes on. With 2 it lets
    // 2024 finish and stops in 2025.
    const Unterbrechung imZweitenJahr(Unterbrechung::Benutzer, 2);
    EXPECT_EQ(Konsolidiere(beide), Status::Stopped);
    // 2024 was complete before the stop and keeps its 101. 2025 goes back to 100, so no year is
    // left half written.
    EXPECT_EQ(gruppe.Betraege({2024, 1, 1}, 100, 400), (Monate{101}));
    EXPECT_EQ(gruppe.Betraege({2025, 1, 1}, 100, 400), (Monate{100}));
}

TEST_F(Konsolidierungslauf, LeavesTheYearAsItWasWhenItIsKilled) {
    BeginneAlle();
    a.Buche({2024, 1, 1}, 100, 400, 100);
    b.Buche({2024, 1, 1}, 100, 400, 20);
    ASSERT_EQ(Konsolidiere(), 0);
    a.Buche({2024, 1, 1}, 100, 400, 1);
    // The database is closed here and opened by the other process, so that the two don't share a
    // connection when one of them is killed.
    host.Close();
    Process anderer([&] {
        host.Reopen();
        const Unterbrechung ausfall(Unterbrechung::Stromausfall, 1);
        (void)Konsolidiere();
    });
    // The process was killed and did not end by itself, which Wait gives as -1. Any other result
    // would mean that the interruption was not reached.
    EXPECT_EQ(anderer.Wait(), -1);
    host.Reopen();
    // 100 + 20 from the first run, without the 1 that 4711 has posted since. The next run has to
    // work on what the killed one left and gets to 121.
    EXPECT_EQ(Januar(), (Monate{120}));
    ASSERT_EQ(Konsolidiere(), 0);
    EXPECT_EQ(Januar(), (Monate{121}));
}

TEST_F(Konsolidierungslauf, LeadsBackToTheVouchersOfTheMembers) {
    BeginneAlle();
    const Firma zweite{host, 4712, 1};
    zweite.Zeile(400);
    zweite.Stelle(300);
    // Cost centre 300 of the member arrives at 100 in the group, so the way back has to undo this
    // assignment to find the voucher of 7.
    Nimm(zweite, 300, 300, 100, KStZuordnung::Fest); // fixed for both units of the client
    for (const double betrag : {30.0, 12.5}) a.Buche({2024, 2, 1}, 100, 400, betrag);
    zweite.Buche({2024, 2, 1}, 300, 400, 7);
    (void)Konsolidiere();
    TKostBelegContainer belege, dahinter;
    ASSERT_EQ(gruppe.Kreis().GetBelege({.von = {2024, 1, 0}, .bis = {2024, 12, 0}}, belege), 0);
    // The group's list holds what the run has posted. ExtendListBelege puts the members' own
    // vouchers behind it into the second list.
    ASSERT_EQ(gruppe.Kreis().ExtendListBelege(belege, dahinter), 0);
    std::vector<std::pair<std::int32_t, double>> gefundene;
    for (const Ref<TAbstractBeleg>& beleg : dahinter.GetList()) {
        double betrag = 0;
        EXPECT_EQ(beleg->GetBetrag(betrag), 0);
        gefundene.emplace_back(beleg.As<TKostBelegInfo>()->mandant, betrag);
    }
    // 30 and 12.5 come back as two vouchers and not as a sum of 42.5, each with the client it
    // belongs to. Their order is left open.
    EXPECT_THAT(gefundene, testing::UnorderedElementsAre(std::pair(4711, 30.0), std::pair(4711, 12.5),
                                                         std::pair(4712, 7.0)));
}
