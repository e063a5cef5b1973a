/*
 * Checks the upkeep of cost centres through TKostStellenVerwaltung: creation with a callback, a
 * change of the responsible person for a list of numbers, the export line for backups and the
 * conversion of older data. Neu creates a cost centre and fetches it again by its number. The
 * conversion tests put old forms straight into the records behind the objects, convert them, and
 * convert again to see that nothing more changes.
 */
#include "costcentres/kostcategories.h"
#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "kosthost.h"
#include "modell.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Stellenpflege : public testing::Test {
protected:
    TKostStellenVerwaltung& Verwaltung() { return *host.Kreis().GetStellenVerwaltung(); }
    template<class F> Ref<TKostStelle> Neu(std::uint32_t nummer, F fuelle) {
        EXPECT_EQ(Verwaltung().CreateKostStelle(nummer,
                                                [&](TKostStelle& neue) {
                                                    fuelle(neue);
                                                    return Status();
                                                }),
                  0);
        Ref<TKostStelle> stelle;
        EXPECT_EQ(Verwaltung().Get(stelle.Out(), static_cast<std::int32_t>(nummer)), 0);
        return stelle;
    }
    Ref<TKostStelle> Neu(std::uint32_t nummer) {
        return Neu(nummer, [](TKostStelle&) {});
    }

    KostHost host;
};

} // namespace

TEST_F(Stellenpflege, MakesNothingOfACostCentreThatCannotBeDescribed) {
    const auto scheitert = [](TKostStelle&) { return Status(Status::Failed); };
    // The failure of the callback is passed on and leaves no trace, so the number can be used
    // again right away.
    EXPECT_EQ(Verwaltung().CreateKostStelle(100u, scheitert), Status::Failed);
    EXPECT_TRUE(Verwaltung().IsFreeNr(100));
    EXPECT_FALSE(Neu(100)->IsNew());
}

TEST_F(Stellenpflege, ReplacesWhoIsResponsible) {
    for (const std::uint32_t nummer : {100, 102, 110})
        Neu(nummer, [](TKostStelle& neue) { neue.SetVerantwortlicher("Anna"); });
    const auto fremde = host.OtherLogin();
    Ref<TKostStelle> gesperrt = Neu(101);
    ASSERT_EQ(fremde->Lock(gesperrt->GetKostenstelle()->Id().id, LockMode::Write), 0);
    // The list names four numbers but only two change: 101 is locked by the other login, and 4711
    // does not exist.
    EXPECT_EQ(Verwaltung().ReplaceKStVerantw("100-102; 4711", "Berta"), 2);

    // Nobody lets himself see what he may not.
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    // With the right KOST Berta reaches only what she is responsible for: 100 became hers above,
    // while 110 belongs to Anna and stays as it is.
    EXPECT_EQ(Verwaltung().ReplaceKStVerantw("100;110", "Karin"), 1);
    host.Restart();
    const auto person = [&](std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(Verwaltung().Get(stelle.Out(), nummer), 0);
        return stelle->GetVerantwortlicher();
    };
    EXPECT_EQ(person(100), "Karin");
    EXPECT_EQ(person(101), "");
    EXPECT_EQ(person(102), "Berta");
    EXPECT_EQ(person(110), "Anna");
}

TEST_F(Stellenpflege, WritesALineForABackup) {
    TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
    ASSERT_EQ(kategorien.GetKostCategories(9)->AddKostCategories({{1, "Nord; Süd"}}), 0);
    EXPECT_EQ(
        Neu(4711, [](TKostStelle& neue) { neue.SetBezeichnung("Vertrieb"); })->GetExportLine(host.Kreis()),
        "4711;Vertrieb;K;;;;;;;;;;;;;;;;;;");
    // A text with a semicolon or a quote is put in quotes, and its own quotes are doubled. The
    // comment is treated differently: its semicolons are dropped, so ;a;b;c becomes abc.
    EXPECT_EQ(Neu(100,
                  [](TKostStelle& neue) {
                      neue.SetBezeichnung("Lager \"A\"");
                      neue.SetVerantwortlicher("Beck; Roth");
                      neue.SetKurzBez("Lg");
                      neue.SetLeitKst(4711);
                      neue.SetStartDate({2020, 1, 15});
                      // Day 0 is written as the first of the month, 01.03.2021.
                      neue.SetAbgerechnet(true, {2021, 3, 0});
                      neue.SetVortrag(true);
                      (void)neue.SetKommentar(";a;b;c");
                      neue.SetKostCategory(9, 1);
                  })
                  ->GetExportLine(host.Kreis()),
              "100;\"Lager \"\"A\"\"\";K;\"Beck; Roth\";Lg;4711;15.01.2020;abgerechnet;01.03.2021;"
              "Vorjahresvortrag;abc;;;;;;;;;;\"Nord; Süd\"");
    const auto bereich = [&](std::uint32_t nummer, std::int32_t auswahl) {
        const PtString zeile = Neu(nummer, [&](TKostStelle& neue) {
                                   neue.SetBereich(true);
                                   // Function 1 alone does not make an area automatic: with index
                                   // 0 the third field is still B, and with index 2 it is A.
                                   neue.SetTraegerFkt(auswahl < 0 ? 0 : 1);
                                   neue.SetBereichAutoFilterIndex(auswahl);
                               })->GetExportLine(host.Kreis());
        return zeile.Split(';')[2];
    };
    EXPECT_EQ(bereich(900, -1), "B");
    EXPECT_EQ(bereich(910, 0), "B");
    EXPECT_EQ(bereich(920, 2), "A");
}

// How an older program stored the ways to select: flags, mode and a value of a category.
TEST_F(Stellenpflege, ConvertsTheSelectionsOfAreasOnce) {
    struct Fall {
        std::uint32_t flags;
        std::int32_t modus;
        std::int32_t neuer;
        const char* auswahl; // of categories 0 to 2
    };
    // Old modes 2 and 4 select by category 0 and 2, the mode minus 2, and become mode 3 with the
    // value as text, 7 or 9. The flags count too: mode 0 becomes 2 with 0x18 but 1 with 0x10, and
    // mode 3 with 0x110 ends at 0 without a selection.
    const Fall faelle[] = {{0x110, 3, 0, ";;"}, {0x18, 0, 2, ";;"},  {0x10, 0, 1, ";;"},
                           {0x10, 1, 2, ";;"},  {0x20, 2, 3, "7;;"}, {0x10, 4, 3, ";;9"}};
    std::uint32_t nummer = 900;
    for (const Fall& fall : faelle) {
        const auto record = Ref<Kostenstelle>::Hold(Neu(++nummer)->GetKostenstelle());
        record->m_ulType = 1;
        record->m_ulFlags = fall.flags;
        record->BereichAutoFilterIndex = fall.modus;
        // Three different values, so that the expected text shows from which category the
        // selection was taken.
        const std::uint32_t werte[] = {7, 8, 9};
        std::ranges::copy(werte, record->m_ulKostCategory);
        ASSERT_EQ(record->Store(), 0);
    }
    // Already in today's form. Taken for an old one, its 1 could turn into 2 as in the fourth
    // case.
    const auto heutiger = Neu(800, [](TKostStelle& neue) {
        neue.SetBereich(true);
        neue.SetTraegerFkt(1);
        neue.SetBereichAutoFilterIndex(1);
    });
    // The second round, after a restart, must find the same. Converting twice would show, since a
    // new 2 read as an old mode 2 would become 3.
    for (std::int32_t lauf = 0; lauf < 2; ++lauf) {
        ASSERT_EQ(Verwaltung().ConvertAutoRangeProperties(), 0);
        nummer = 900;
        for (const Fall& fall : faelle) {
            Ref<TKostStelle> bereich;
            ASSERT_EQ(Verwaltung().Get(bereich.Out(), static_cast<std::int32_t>(++nummer)), 0);
            EXPECT_EQ(bereich->GetBereichAutoFilterIndex(), fall.neuer) << nummer;
            TKostStelle::Mehrfachauswahl auswahl;
            EXPECT_EQ(bereich->GetAutoRangeMultipleSelection(auswahl), 0);
            EXPECT_EQ(auswahl.kategorien[0] + ";" + auswahl.kategorien[1] + ";" + auswahl.kategorien[2],
                      fall.auswahl)
                << nummer;
            // Where a value moved into the selection, the area's own category is cleared;
            // otherwise the 7 remains.
            EXPECT_EQ(bereich->GetKostCategory(0), fall.neuer == 3 ? 0u : 7u) << nummer;
        }
        EXPECT_EQ(heutiger->GetBereichAutoFilterIndex(), 1);
        host.Restart();
    }
}

// An older program took members over from the model as they were.
TEST_F(Stellenpflege, GivesAreasTheirOwnMembers) {
    const auto eigene = Neu(100);
    Neu(110);
    const auto bereich = Neu(900, [](TKostStelle& neue) { neue.SetBereich(true); });
    for (const std::int32_t nummer : {110, 120}) {
        Ref<TKostStelle> fremde;
        ASSERT_EQ(host.Kreis(1).GetStellenVerwaltung()->CreateKostStelle(fremde.Out(), nummer), 0);
        bereich->GetKostenstelle()->m_setChildKST.Append(*fremde->GetKostenstelle());
    }
    bereich->GetKostenstelle()->m_setChildKST.Append(*eigene->GetKostenstelle());
    ASSERT_EQ(bereich->GetKostenstelle()->Store(), 0);
    ASSERT_EQ(Verwaltung().ConvertChildKST(), 0);
    host.Restart();
    Ref<TKostStelle> danach;
    ASSERT_EQ(Verwaltung().Get(danach.Out(), 900), 0);
    std::vector<std::pair<std::uint32_t, std::uint32_t>> mitglieder;
    for (const Ref<Kostenstelle>& mitglied : danach->GetKostenstelle()->m_setChildKST)
        mitglieder.emplace_back(mitglied->m_ulNummer, mitglied->m_ulTopfKostKreis);
    const std::uint32_t topf = host.Kreis().GetStammTopfId(StammKostenstellen);
    // The foreign 110 is replaced in its place by the unit's own 110, the foreign 120 is dropped
    // because the unit has no such number, and 100 stays.
    EXPECT_THAT(mitglieder, ElementsAre(std::pair(110u, topf), std::pair(100u, topf)));
    const std::uint32_t version = danach->GetKostenstelle()->Version();
    EXPECT_EQ(Verwaltung().ConvertChildKST(), 0);
    // An unchanged version shows that the second run stored nothing.
    EXPECT_EQ(danach->GetKostenstelle()->Version(), version);

    EXPECT_FALSE(host.Kreis().IsKStLangCodeConv());
    EXPECT_EQ(Verwaltung().SetLangCode(), 0);
    EXPECT_TRUE(host.Kreis().IsKStLangCodeConv());
}
