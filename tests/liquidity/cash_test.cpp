/*
 * Exercises the cash planning objects as the host uses them: bank connections, weeks, key figures
 * and corrections. The fixture creates records through the managing objects and reads lists back
 * as plain numbers, so most checks compare short sequences. Tests restart the host where values
 * must survive it, and reach through GetDBObj or store a record directly where they need a state
 * that the host's interface does not produce. Locks of a second login and a failed unit of work
 * supply the error cases.
 */
#include "liquidity/cash.h"

#include "modell.h"
#include "project/verwendungen.h"
#include "values/jahr.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Cash : public Jahr {
protected:
    // Stops at the first status that is not Ok, whether that is the end of the list or an error,
    // so an empty result alone does not prove that reading worked. The forwarding reference lets
    // tests pass a temporary list.
    template<class L> static std::vector<std::uint32_t> Nummern(L&& liste) {
        std::vector<std::uint32_t> nummern;
        Ref<TObject> element;
        for (Status found = liste.GetFirst(element.Out()); found.Ok(); found = liste.GetNext(element.Out()))
            nummern.push_back(Nummer(element));
        return nummern;
    }
    static std::uint32_t Nummer(const Ref<TObject>& element) {
        if (const auto bank = element.As<TKostBankverbindung>()) return bank->GetNummer();
        if (const auto woche = element.As<TKostCashKW>()) return woche->GetNummer();
        // Whatever is neither a bank nor a week is taken for a key figure, so lists with other
        // elements must not be passed.
        return element.As<TKostCashKennzahl>()->GetNummer();
    }
    Ref<TKostBankverbindung> Bank(std::uint32_t nummer, const char* name = "Sparkasse") {
        Ref<TKostBankverbindung> bank;
        EXPECT_EQ(Banken().CreateBankverbindung(bank.Out(), nummer, name), 0);
        return bank;
    }
    Ref<TKostCashKW> Woche(std::uint32_t nummer, std::int32_t jahr = 2024) {
        Ref<TKostCashKW> woche;
        EXPECT_EQ(TKostCashKalenderwochen(*Wj(jahr)).CreateKw(woche.Out(), nummer), 0);
        return woche;
    }
    // Returns a new manager on each call. Tests can therefore ask again after a restart instead of
    // keeping an old one.
    TKostCashKontenVerwaltung Banken(std::int32_t kreis = 0) {
        return TKostCashKontenVerwaltung(host.Kreis(kreis));
    }
};

TEST_F(Cash, ABankConnectionKeepsItsAccountAndCreditLimit) {
    EXPECT_EQ(Bank(3)->GetKreditlimit(), 0);
    Aendere(Bank(7), [](TKostBankverbindung& neu) {
        neu.SetBezeichnung("Volksbank");
        neu.SetFibukonto("1810");
        neu.SetKreditlimit(12500.5);
        neu.SetPosition(2);
        neu.SetDefaultBank(true);
    });
    host.Restart();

    Ref<TKostBankverbindung> bank;
    EXPECT_EQ(Banken().Get(bank.Out(), 7), 0);
    EXPECT_EQ(bank->GetBezeichnung(), "Volksbank");
    EXPECT_EQ(bank->GetFibukonto(), "1810");
    EXPECT_DOUBLE_EQ(bank->GetKreditlimit(), 12500.5);
    EXPECT_EQ(bank->GetPosition(), 2u);
    EXPECT_TRUE(bank->IsDefaultBank());
    // Clearing the flag shows at once in the getter, without saving.
    bank->SetDefaultBank(false);
    EXPECT_FALSE(bank->IsDefaultBank());
}

TEST_F(Cash, AMissingBankConnectionReadsAsEmptyAndIsNeverStored) {
    Ref<TKostBankverbindung> bank;
    EXPECT_EQ(Banken().Get(bank.Out(), 7), Status::NotFound);
    // Despite NotFound the caller receives an object, unlike with a missing week, where the
    // reference stays empty.
    ASSERT_TRUE(bank);
    // With the project locked successfully, the failure of LockObject below comes from the missing
    // record.
    ASSERT_EQ(host.Project().LockProject(1), 0);
    EXPECT_LT(bank->LockObject(), 0);
    bank->SetBezeichnung("Volksbank");
    bank->SetKreditlimit(100);
    bank->SetDefaultBank(true);
    EXPECT_LT(bank->SaveDBObj(), 0);
    // The setters above had no effect: the getters still answer with zero, an empty text and
    // false.
    EXPECT_EQ(bank->GetNummer(), 0u);
    EXPECT_EQ(bank->GetBezeichnung(), "");
    EXPECT_EQ(bank->GetKreditlimit(), 0);
    EXPECT_FALSE(bank->IsDefaultBank());
    EXPECT_THAT(Nummern(Banken()), IsEmpty());
}

TEST_F(Cash, TheHostWalksByNumberFromEitherEnd) {
    // Created out of order, so that 10, 20, 30 can only come from sorting by number.
    for (const std::uint32_t nummer : {30u, 10u, 20u}) Bank(nummer);
    auto banken = Banken();
    EXPECT_THAT(Nummern(banken), ElementsAre(10, 20, 30));
    Ref<TObject> bank;
    EXPECT_EQ(banken.GetLast(bank.Out()), 0);
    EXPECT_EQ(Nummer(bank), 30u);
    EXPECT_EQ(banken.GetPrev(bank.Out()), 0);
    EXPECT_EQ(Nummer(bank), 20u);
    // Positions count from zero, and GetAt also moves the cursor: after position 0, which is bank
    // 10, GetNext gives bank 20.
    EXPECT_EQ(banken.GetAt(bank.Out(), 0), 0);
    EXPECT_EQ(banken.GetNext(bank.Out()), 0);
    EXPECT_EQ(Nummer(bank), 20u);
    // Three banks occupy positions 0 to 2, so 3 is past the end. The failed call also empties the
    // reference that held bank 20.
    EXPECT_LT(banken.GetAt(bank.Out(), 3), 0);
    EXPECT_FALSE(bank);
}

TEST_F(Cash, BelongsToAUnitThatSharesItsRows) {
    TKostCashKennzahlen kennzahlen(host.Kreis()), andere(host.Kreis(1));
    Ref<TKostCashKennzahl> kennzahl;
    Bank(1);
    EXPECT_EQ(kennzahlen.CreateKennzahl(kennzahl.Out(), 5), 0);

    const auto modell = NeuesModell(host);
    // Both units now follow the same model. Banks and key figures created before and after this
    // must still show up in unit 0 alone, not in unit 1 or the model.
    for (const std::int32_t kreis : {0, 1}) Folge(host.Kreis(kreis), *modell);
    Bank(2);
    EXPECT_EQ(kennzahlen.CreateKennzahl(kennzahl.Out(), 6), 0);
    EXPECT_THAT(Nummern(Banken()), ElementsAre(1, 2));
    EXPECT_THAT(Nummern(kennzahlen), ElementsAre(5, 6));
    EXPECT_THAT(Nummern(Banken(1)), IsEmpty());
    EXPECT_THAT(Nummern(andere), IsEmpty());
    EXPECT_THAT(Nummern(TKostCashKontenVerwaltung(*modell)), IsEmpty());
}

TEST_F(Cash, WhatSomebodyEditsIsNotDeleted) {
    const auto erste = Bank(1), zweite = Bank(2);
    auto banken = Banken();
    {
        const auto andere = host.OtherLogin();
        EXPECT_EQ(andere->Lock(erste->GetDBObj()->Id().id, LockMode::Write), 0);
        EXPECT_LT(banken.DeleteBankverbindung(*erste), 0);
        EXPECT_THAT(Nummern(banken), ElementsAre(1, 2));
        // DeleteAll does not stop at the locked bank or undo its work: bank 2 is deleted, bank 1
        // stays, and the status reports the failure.
        EXPECT_LT(banken.DeleteAll(), 0) << "one stays";
        EXPECT_THAT(Nummern(banken), ElementsAre(1));
    }
    // The other login ended with the block above, and its lock with it, so the same call now
    // succeeds.
    EXPECT_EQ(banken.DeleteBankverbindung(*erste), 0);
    EXPECT_THAT(Nummern(banken), IsEmpty());
    EXPECT_EQ(banken.DeleteAll(), 0);
}

TEST_F(Cash, AFailedUnitOfWorkAnswersSo) {
    const auto bank = Bank(1);
    auto banken = Banken();
    EXPECT_EQ(bank->LockObject(), 0);
    {
        UnitOfWork unit(host.Base());
        {
            // The inner unit ends without being completed, which makes the outer one fail too.
            // Creating bank 2 still answers 0, because the failure comes only when the inner block
            // is left.
            const UnitOfWork gescheiterte(host.Base());
            Bank(2);
        }
        EXPECT_LT(bank->SaveDBObj(), 0);
        // Unlocking still works in a failed unit, while saving, deleting and creating do not.
        EXPECT_EQ(bank->UnLockObject(), 0);
        EXPECT_LT(banken.DeleteBankverbindung(*bank), 0);
        EXPECT_LT(banken.DeleteAll(), 0);
        Ref<TKostCashKorrektur> korrekturen;
        EXPECT_LT(TKostCashExtended(host.Kreis()).Create(korrekturen.Out()), 0);
        EXPECT_FALSE(korrekturen);
    }
    // Bank 2 was undone along with the unit, and the refused deletions left bank 1 in place.
    EXPECT_THAT(Nummern(banken), ElementsAre(1));
}

TEST_F(Cash, AWeekKeepsItsTransactions) {
    const auto woche = Woche(14);
    EXPECT_EQ(woche->LockObject(), 0);
    // Amounts are kept to the cent: 1500.456 becomes 1500.46, while 0.004 rounds to nothing and
    // its transaction is missing from the result. The huge amount checks that formatting copes
    // with more than a hundred digits.
    EXPECT_EQ(woche->SetTransaktionen({{3, 12, 1500.456}, {4, -1, -1e120}, {5, 1, 0.004}}), 0);
    EXPECT_EQ(woche->SaveDbObj(), 0);
    EXPECT_EQ(woche->UnLockObject(), 0);
    EXPECT_EQ(woche->GetDBObj()->m_setTransaktionen.front().m_strText, "Target:12;Value:1500.46");

    // The entry already in the vector must survive, since GetTransaktionen appends.
    std::vector<BankTransaktion> transaktionen{{1, 1, 1}};
    EXPECT_EQ(woche->GetTransaktionen(transaktionen), 0);
    EXPECT_THAT(transaktionen, ElementsAre(BankTransaktion{1, 1, 1}, BankTransaktion{3, 12, 1500.46},
                                           BankTransaktion{4, -1, -1e120}));

    // Texts are set directly to cover incomplete ones. Without a target it reads as 0, without a
    // value the transaction is left out, and the order of the two parts does not matter.
    woche->GetDBObj()->m_setTransaktionen = {{1, "Value:7.5"}, {2, "Target:4"}, {3, "Value:2;Target:9"}};
    transaktionen.clear();
    EXPECT_EQ(woche->GetTransaktionen(transaktionen), 0);
    EXPECT_THAT(transaktionen, ElementsAre(BankTransaktion{1, 0, 7.5}, BankTransaktion{3, 9, 2}));
}

TEST_F(Cash, AFiscalYearMayHaveAWeekTwice) {
    const auto januar = Woche(1);
    Woche(52);
    Woche(1);
    Woche(7, 2023);
    TKostCashKalenderwochen wochen(*Wj());
    EXPECT_THAT(Nummern(wochen), ElementsAre(1, 1, 52));
    Ref<TKostCashKW> woche;
    EXPECT_EQ(wochen.Get(woche.Out(), 1), 0);
    // Of the two weeks numbered 1, Get returns the one created first.
    EXPECT_EQ(woche->GetDBObj(), januar->GetDBObj());
    // Week 7 exists only in 2023, and a list covers a single fiscal year.
    EXPECT_EQ(wochen.Get(woche.Out(), 7), Status::NotFound);
    EXPECT_FALSE(woche);
    EXPECT_EQ(wochen.DeleteAll(), 0);
    EXPECT_THAT(Nummern(TKostCashKalenderwochen(*Wj(2023))), ElementsAre(7));
}

TEST_F(Cash, ARowWithASharePerBankIsInUse) {
    Kostenarten({4400});
    const auto woche = Woche(14);
    Aendere(woche, [](TKostCashKW& neu) {
        EXPECT_EQ(neu.SetBankAnteile({{4400, 3, 0.25}, {4400, 7, 0.75}}), 0);
    });
    // One entry is there beforehand and the shares are appended, so two shares make three and the
    // one for bank 7 is at index 2.
    std::vector<BankZeileAnteil> anteile(1);
    EXPECT_EQ(woche->GetBankAnteile(anteile), 0);
    ASSERT_EQ(anteile.size(), 3u);
    EXPECT_EQ(anteile[2].m_ulBank, 7u);

    std::vector<Verwendung> verwendungen;
    EXPECT_EQ(GetVerwendungen(host.Kreis(), Nummernart::Zeile, 4400, verwendungen), 0);
    // Two shares of the same row count as one use.
    ASSERT_EQ(verwendungen.size(), 1u);
    EXPECT_EQ(verwendungen[0].name, "Bankaufteilung");
}

TEST_F(Cash, AKeyFigureKeepsTheOrderOfItsDetails) {
    Ref<TKostCashKennzahl> kennzahl;
    EXPECT_EQ(TKostCashKennzahlen(host.Kreis()).CreateKennzahl(kennzahl.Out(), 5), 0);
    Aendere(kennzahl, [](TKostCashKennzahl& neu) {
        EXPECT_EQ(neu.SetDetails({{9, "Miete"}, {2, "Löhne"}}), 0);
        // The second call replaces the first list. Its numbers 8 and 1 are not ascending, so
        // sorting by them would show in the order checked below.
        EXPECT_EQ(neu.SetDetails({{8, "Steuern"}, {1, "Zinsen; Tilgung"}}), 0);
    });
    host.Restart();
    EXPECT_EQ(TKostCashKennzahlen(host.Kreis()).Get(kennzahl.Out(), 5), 0);
    std::vector<AufteilungDetail> details;
    EXPECT_EQ(kennzahl->GetDetails(details), 0);
    ASSERT_EQ(details.size(), 2u);
    EXPECT_EQ(details[0].m_strText, "Steuern");
    EXPECT_EQ(details[1].m_strText, "Zinsen; Tilgung");
}

TEST_F(Cash, AUnitHasItsCorrectionsOnce) {
    TKostCashExtended cash(host.Kreis()), andere(host.Kreis(1));
    Ref<TKostCashKorrektur> korrekturen, dieselben;
    EXPECT_LT(cash.Get(korrekturen.Out()), 0);
    EXPECT_EQ(andere.Create(korrekturen.Out()), 0);
    EXPECT_EQ(cash.Create(korrekturen.Out()), 0);
    Aendere(korrekturen, [](TKostCashKorrektur& neu) {
        EXPECT_EQ(neu.SetKorrekturen({{{2024, 4, 2}, "Gutschrift", 300}, {{2024, 3, 28}, "Kasse", -20.5}}),
                  0);
    });
    // A second Create hands out the existing corrections instead of making new ones, so the two
    // values set above can be read through it.
    EXPECT_EQ(cash.Create(dieselben.Out()), 0);
    std::vector<KostCashKorrekturWert> werte;
    EXPECT_EQ(dieselben->GetKorrekturen(werte), 0);
    ASSERT_EQ(werte.size(), 2u);
    EXPECT_EQ(werte[1].m_dateDatum, PtDate(2024, 3, 28));
    EXPECT_DOUBLE_EQ(werte[1].m_dBetrag, -20.5);

    // Stored past the manager, because Create would not make a second record for the same unit.
    // With two of them Get and Create both refuse to choose.
    const auto zweite = MakeRef<KostCashExtended>(host.Base());
    zweite->m_ulTopf = host.Kreis().TopfId();
    ASSERT_EQ(zweite->Store(), 0);
    EXPECT_LT(cash.Get(dieselben.Out()), 0);
    EXPECT_LT(cash.Create(dieselben.Out()), 0);
    // Deleting does not need a unique record: both go, while the corrections of the other unit
    // remain.
    EXPECT_EQ(cash.DeleteAll(), 0);
    EXPECT_EQ(cash.GetNum(), 0);
    EXPECT_EQ(andere.Get(korrekturen.Out()), 0);
}

} // namespace
