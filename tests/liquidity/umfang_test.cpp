// Which months, cost centres and clients the preview is about.
#include "planning/finanzplan.h"
#include "planning/infoplan.h"
#include "rows/zeilenverwaltung.h"
#include "vorschau.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Adds to the shared fixture a way to read off the span of a preview and a way to plan a loan in
// whichever fiscal year, unit or client a test needs. The tests then widen or narrow what belongs
// to a preview and compare the sums that come out.
class Umfang : public Vorschau {
protected:
    using Vorschau::Vorschau;

    // First month and number of months.
    std::pair<TMonatJahr, std::int32_t> Monate(const Liquiditaetsoptionen& optionen) {
        // Every call calculates a preview of its own, so nothing is left over from other options.
        // A failure is noted with EXPECT because ASSERT can't be used in a function that returns a
        // value.
        Liquiditaet vorschau(host.Kreis(), optionen);
        EXPECT_EQ(vorschau.Rechne(), 0);
        return {vorschau.Beginn(), vorschau.Monate()};
    }
    // Plans a loan that is taken up in March 2024, the month in which the fixture's preview
    // begins, so the whole amount appears there as Darlehensaufnahme. The item number is fixed at
    // 1; the tests therefore give each call its own row and cost centre within a year. An ASSERT
    // that fails in here ends the helper but not the test that called it.
    static void NimmAuf(TKostWJ& wj, std::uint32_t zeile, std::uint32_t kst, double betrag) {
        Ref<TKostDetailPlan> plan;
        ASSERT_EQ(TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), Detailplanart::Finanzierung, wj,
                                                        {zeile, kst, 0}),
                  0);
        const auto item = plan->CreateAbstract(1).As<TKostDetailFinanz>();
        item->SetBezeichnung("Hausbank");
        item->SetDarlehen(
            {.art = Darlehen::Faelligkeit, .betrag = betrag, .aufnahme = {2024, 3}, .ende = {2026, 3}});
        ASSERT_EQ(plan->DeInit(), 0);
    }
};

// One fiscal year of ten months, March to December 2024. The base class puts the forecast date on
// 29 February 2024, the day before it starts, so its loop finds no year with that February and
// enters no opening figures.
class ErstesJahr : public Umfang {
protected:
    ErstesJahr()
        : Umfang({{{2024, 3, 1}, {2024, 12, 31}}}) {}
};

} // namespace

TEST_F(Umfang, EndsWithTheLastFiscalYear) {
    // The fiscal years reach to December 2025, so twelve months from March 2024 fit in full.
    EXPECT_EQ(Monate({.monate = 12}), std::pair(TMonatJahr(2024, 3), 12));
    // Of the 24 months asked for, 10 lie in 2024 and 12 in 2025, which leaves 22.
    EXPECT_EQ(Monate({.monate = 24}), std::pair(TMonatJahr(2024, 3), 22));
    // Starting with the fiscal year moves the beginning back to January and keeps the number of
    // months.
    EXPECT_EQ(Monate({.monate = 12, .abJahresbeginn = true}), std::pair(TMonatJahr(2024, 1), 12));

    Liquiditaet vorschau(host.Kreis(), {.monate = 24});
    ASSERT_EQ(vorschau.Rechne(), 0);
    ASSERT_EQ(host.Project().CreateWj({2026, 1, 1}, {2026, 12, 31}, nullptr, 0, 0, false), 0);
    // Calculating again with the same object must take notice of the new year: with 2026 there are
    // 34 months from March 2024, enough for the 24.
    ASSERT_EQ(vorschau.Rechne(), 0);
    EXPECT_EQ(vorschau.Monate(), 24);

    // The preview would now have to begin in January 2027, after the last fiscal year.
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2026, 12, 31}), 0);
    EXPECT_EQ(vorschau.Rechne(), Status::Failed);
    // The lines of the successful calculation before must be gone, so that nobody takes them for
    // the result of the failed one.
    EXPECT_THAT(vorschau.Zeilen(), IsEmpty());
    EXPECT_EQ(host.log.Texts().back(), "Für die Monate nach dem Prognosedatum gibt es kein Wirtschaftsjahr. "
                                       "Legen Sie zuerst das nächste an.");
}

// The forecast date lies before it.
TEST_F(ErstesJahr, IsSeenFromItsFirstMonth) {
    Kostenart(6010, {});
    Setze(6010, {2024, 3}, {2024, 3}, 100);
    // March is both the first month after the forecast date and the first of the fiscal year, so
    // both ways of beginning give the same ten months.
    for (const bool rueckschau : {false, true}) {
        Liquiditaet vorschau(host.Kreis(), {.monate = 12, .abJahresbeginn = rueckschau});
        ASSERT_EQ(vorschau.Rechne(), 0);
        EXPECT_EQ(vorschau.Monate(), 10);
        EXPECT_EQ(vorschau.Wert(Art::Ausgabe, {2024, 3}), 100);
    }
}

TEST_F(Umfang, IsForWhoMaySeeTheTotal) {
    // Cost centre 9 is set up over 1 and 2 and then made the total of the unit. Permission for it
    // decides below whether the preview may be seen.
    Stelle(9, {1, 2});
    ASSERT_EQ(host.Kreis().SetKStGesamt(9), 0);
    Kostenart(6010, {});
    Setze(6010, {2024, 3}, {2024, 3}, 100, 1);
    Setze(6010, {2024, 3}, {2024, 3}, 20, 2);
    // Two loans of 500 on different rows but on the same cost centre 2, which Berta is never
    // allowed to see.
    for (const std::uint32_t zinsen : {7300u, 7310u}) {
        Aendere(Zeile(static_cast<std::int32_t>(zinsen), TKostZeile::Kostenart),
                [](TKostArt& art) { art.SetLiquid(false); });
        NimmAuf(*Wj(), zinsen, 2, 500);
    }
    const auto erlaube = [&](std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), nummer), 0);
        ASSERT_EQ(stelle->SetAllowedUsers({"Berta"}), 0);
    };
    erlaube(1);
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    Liquiditaet vorschau(host.Kreis(), {.monate = 1});
    // Berta may see cost centre 1 but not the total 9, and a preview of just the part she may see
    // would be misleading, so there is none.
    EXPECT_EQ(vorschau.Rechne(), Status::Failed);
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre(
            "Die Liquiditätsvorschau zeigt alle Kostenstellen zusammen. Sie dürfen sie nicht sehen."));
    const Planzelle darlehen{Liquizeile::Darlehensaufnahme, 0, 1, 2,
                             0}; // a line of its own, which users may enter
    // Entering a value in the preview's own line needs the same permission as seeing it. The same
    // call succeeds once cost centre 9 is allowed.
    EXPECT_EQ(TKostInfoPlan(host.Kreis()).SetPlanErfassWert(5, Planwert::Betrag, darlehen), Status::Failed);

    erlaube(9);
    EXPECT_EQ(TKostInfoPlan(host.Kreis()).SetPlanErfassWert(5, Planwert::Betrag, darlehen), 0);
    ASSERT_EQ(vorschau.Rechne(), 0);
    // 100 from cost centre 1 and 20 from cost centre 2: the sum includes what Berta may not see in
    // detail.
    EXPECT_EQ(vorschau.Wert(Art::Ausgabe, {2024, 3}), 120);
    // Gives cost centre and amount of each source. A source whose cost centre is hidden has number
    // 0 and must not give itself away by its name either.
    const auto namen = [&](Art art) {
        std::vector<std::pair<std::uint32_t, double>> quellen;
        for (const Liquiditaetsquelle& quelle : vorschau.Quellen(*vorschau.Find(art), {2024, 3})) {
            quellen.emplace_back(quelle.kst, quelle.zahlung);
            EXPECT_TRUE(quelle.kst || quelle.name.IsEmpty());
        }
        return quellen;
    };
    // The 20 of cost centre 2 stay in the list without their origin, so the sources still add up
    // to 120.
    EXPECT_THAT(namen(Art::Ausgabe), ElementsAre(std::pair(1, 100), std::pair(0, 20)));
    // Both loans belong to the hidden cost centre and are merged into one source of 1000, so not
    // even their number can be seen.
    EXPECT_THAT(namen(Art::Darlehensaufnahme), ElementsAre(std::pair(0, 1000)));
    EXPECT_EQ(vorschau.Einzelposten(Art::Darlehensaufnahme, {2024, 3}).size(), 1u);
}

TEST_F(Umfang, LeavesOutPlansWhoseCostCentreIsGone) {
    // The record is stored directly because it names cost centre 77, which the test never creates.
    const auto satz = MakeRef<KostDetailplanung>(host.Base());
    satz->m_TopfWj = host.Kreis().TopfId();
    satz->m_ulKoANummer = 7300;
    satz->m_ulKStNummer = 77;
    satz->m_ulType = static_cast<std::uint32_t>(Detailplanart::Finanzierung);
    ASSERT_EQ(satz->Store(), 0);
    Liquiditaet vorschau(host.Kreis(), {.monate = 1});
    // One plan that can't be read doesn't make the preview fail; it is left out and named in the
    // log.
    EXPECT_EQ(vorschau.Rechne(), 0);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Die Finanzierungsplanung KSt 77 Kostenart 7300 kann nicht gelesen werden."));
}

TEST_F(Umfang, IncludesTheOtherUnitOfTheClientOnce) {
    Ref<TKostWJ> wj;
    ASSERT_EQ(host.Kreis(1).GetKostWJAt({2024, 3, 1}, wj.Out()), 0);
    // Both units get row 7300 and cost centre 5, with 500 in the first and 70 in the second, so
    // the sum tells which of them were counted.
    for (const std::int32_t nr : {0, 1}) {
        TKostKreis& kreis = host.Kreis(nr);
        Ref<TKostZeile> zeile;
        Ref<TKostStelle> stelle;
        ASSERT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 7300, TKostZeile::Kostenart), 0);
        (void)kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 5);
        NimmAuf(nr ? *wj : *Wj(), 7300, 5, nr ? 70 : 500);
    }
    const auto mitglied = MakeRef<KostKonsMandant>(host.Base());
    mitglied->m_TopfKK = host.Kreis().TopfId();
    // The member is the client himself; the entry names his unit 1 and its cost centres 1 to 9,
    // which include 5.
    mitglied->m_ulNummer = mandant;
    mitglied->m_setEntries = {{.Kreis = 1, .VonKSt = 1, .BisKSt = 9}};
    ASSERT_EQ(mitglied->Store(), 0);
    ASSERT_EQ(host.Kreis().SetKonsolidiert(true), 0);
    Liquiditaet vorschau(host.Kreis(), {.monate = 1});
    ASSERT_EQ(vorschau.Rechne(), 0);
    // 500 + 70. Counting the first unit again as part of the member would give 1070.
    EXPECT_EQ(vorschau.Wert(Art::Darlehensaufnahme, {2024, 3}), 570);
}

// Its preview is that of its only member, which has no accounting itself.
TEST_F(Umfang, IncludesTheSubsidiariesOfSubsidiaries) {
    // Makes a client a member of the group and marks the group as consolidated. The record goes
    // into the database of the group's own client, since the groups here belong to different
    // clients.
    const auto nimm = [](TKostKreis& gruppe, std::uint32_t nummer) {
        const auto mitglied = MakeRef<KostKonsMandant>(*gruppe.GetMandantBase());
        mitglied->m_TopfKK = gruppe.TopfId();
        mitglied->m_ulNummer = nummer;
        mitglied->m_setEntries = {{.VonKSt = 1, .BisKSt = 9}};
        ASSERT_EQ(mitglied->Store(), 0);
        ASSERT_EQ(EditObject(gruppe, [&] { (void)gruppe.SetKonsolidiert(true); }), 0);
    };
    const Ref<TMandant> teilkonzern = host.AddMandant(20, "Teilkonzern GmbH"),
                        tochter = host.AddMandant(30, "Tochter GmbH");
    Ref<TKostProjectImp> projekt;
    ASSERT_EQ(teilkonzern->GetProject(18, projekt.Out()), 0);
    // Client 30 gets a copy of the accounting, client 20 none. The copy brings along the fixture's
    // rows, which the loop below needs to have something to set.
    host.fibu.stamm[30] = host.fibu.stamm[mandant];
    host.fibu.jahre[{30, {2024, 1, 1}}] = host.fibu.jahre[{mandant, {2024, 1, 1}}];
    Fibu(3000, 1000);
    // Index 2 is February 2024, counted from 1 as in Fibu, so this is the balance just before the
    // preview.
    for (auto& reihe : host.fibu.jahre[{30, {2024, 1, 1}}].reihen) reihe.werte[2] = 30;

    nimm(host.Kreis(), 20);
    Liquiditaet vorschau(host.Kreis(), {.monate = 1});
    ASSERT_EQ(vorschau.Rechne(), 0);
    // Client 20 adds nothing yet, having neither accounting nor members.
    EXPECT_EQ(vorschau.Anfangsbestand(), 1000);
    nimm(*projekt->GetKostKreis(0), 30);
    nimm(*projekt->GetKostKreis(0), mandant); // who can't bring himself
    Liquiditaet jetzt(host.Kreis(), {.monate = 1});
    ASSERT_EQ(jetzt.Rechne(), 0);
    // 1000 of the client himself and 30 of client 30, reached through client 20. If the way back
    // to the first client were followed, his 1000 would be counted twice.
    EXPECT_EQ(jetzt.Anfangsbestand(), 1030);
}

TEST_F(Umfang, IncludesSubsidiariesThatCanBeRead) {
    ASSERT_EQ(host.Kreis().SetKonsolidiert(true), 0);
    const Ref<TMandant> tochter = host.AddMandant(20, "Tochter GmbH");
    Ref<TKostProjectImp> projekt;
    ASSERT_EQ(tochter->GetProject(18, projekt.Out()), 0);
    ASSERT_EQ(projekt->CreateWj({2024, 1, 1}, {2024, 12, 31}, nullptr, 0, 0, false), 0);
    TKostKreis& kreis = *projekt->GetKostKreis(0);
    Ref<TKostZeile> zeile;
    Ref<TKostStelle> stelle;
    ASSERT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 7300, TKostZeile::Kostenart), 0);
    for (const std::int32_t kst : {5, 6, 50})
        ASSERT_EQ(kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), kst), 0);
    Ref<TKostWJ> wj;
    ASSERT_EQ(kreis.GetKostWJ(0, wj.Out()), 0);
    NimmAuf(*wj, 7300, 5, 700);
    NimmAuf(*wj, 7300, 50, 9000); // which the unit doesn't take over
    // Client 21 is never created, so one of the two members can't be read.
    for (const std::uint32_t nummer : {20u, 21u}) {
        const auto mitglied = MakeRef<KostKonsMandant>(host.Base());
        mitglied->m_TopfKK = host.Kreis().TopfId();
        mitglied->m_ulNummer = nummer;
        mitglied->m_setEntries = {{.VonKSt = 1, .BisKSt = 9}};
        ASSERT_EQ(mitglied->Store(), 0);
    }
    host.fibu.stamm[20] = host.fibu.stamm[mandant];
    host.fibu.jahre[{20, {2024, 1, 1}}] = host.fibu.jahre[{mandant, {2024, 1, 1}}];
    Fibu(3000, 1000);
    for (auto& reihe : host.fibu.jahre[{20, {2024, 1, 1}}].reihen) reihe.werte[2] = 30;

    Liquiditaet vorschau(host.Kreis(), {.monate = 1});
    ASSERT_EQ(vorschau.Rechne(), 0);
    EXPECT_EQ(vorschau.Anfangsbestand(), 1030);
    // The loan of cost centre 5 counts; the 9000 of cost centre 50 lie outside the range 1 to 9 of
    // the member's entry.
    EXPECT_EQ(vorschau.Wert(Art::Darlehensaufnahme, {2024, 3}), 700);
    const auto quellen = vorschau.Quellen(*vorschau.Find(Art::Darlehensaufnahme), {2024, 3});
    ASSERT_EQ(quellen.size(), 1u);
    EXPECT_EQ(quellen[0].mandant, 20u);
    EXPECT_EQ(quellen[0].name, "Hausbank");
    host.users.Grant("Petra", "KOST/Berechtigung für alle Kostenstellen"); // but nothing about client 20
    host.users.LogIn("Petra");
    // Rights in the client of the group don't extend to the subsidiary: Petra gets its amount, but
    // the name of the loan is empty.
    Liquiditaet ohneNamen(host.Kreis(), {.monate = 1});
    ASSERT_EQ(ohneNamen.Rechne(), 0);
    const auto verborgene = ohneNamen.Quellen(*ohneNamen.Find(Art::Darlehensaufnahme), {2024, 3});
    ASSERT_EQ(verborgene.size(), 1u);
    EXPECT_EQ(verborgene[0].name, "");
    EXPECT_EQ(verborgene[0].zahlung, 700);
    // The loan below is planned by Anna again and not by Petra, who has no rights in client 20.
    host.users.LogIn("Anna");
    EXPECT_THAT(
        host.log.Texts(),
        testing::Contains("Der Mandant 21 kann nicht gelesen werden. Er fehlt in der Liquiditätsvorschau."));

    NimmAuf(*wj, 7300, 6, 50);
    ASSERT_EQ(vorschau.Rechne(), 0);
    // The new loan of 50 lies on cost centre 6, within the range. The first preview object finds
    // it when it calculates again.
    EXPECT_EQ(vorschau.Wert(Art::Darlehensaufnahme, {2024, 3}), 750) << "the subsidiary goes on planning";

    ASSERT_EQ(kreis.SetWaehrungsSL(2), 0); // such members are not consolidated
    Liquiditaet ohne(host.Kreis(), {.monate = 1});
    ASSERT_EQ(ohne.Rechne(), 0);
    // Both the subsidiary's opening balance of 30 and its loans drop out together.
    EXPECT_EQ(ohne.Anfangsbestand(), 1000);
    EXPECT_EQ(ohne.Wert(Art::Darlehensaufnahme, {2024, 3}), 0);
}
