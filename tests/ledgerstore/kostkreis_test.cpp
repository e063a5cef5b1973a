/*
 * Checks how a unit in the client's database finds its model in the firm's: its m_ulModell has to
 * equal the m_ulIsModell of a stored record.
 */
#include "database.h"

#include "ledgerstore/kostkreis.h"

using Models = Database;

TEST_F(Models, AreFoundInTheFirmsDatabaseByTheNumberThatAUnitNames) {
    Ref<PtBase> firm;
    ASSERT_EQ(PtBase::Open(Folder() + "/firm.db", firm), 0);
    const auto model = MakeRef<KostKreis>(*firm);
    model->m_ulIsModell = 5;
    ASSERT_EQ(model->Store(), 0);
    EXPECT_EQ(MakeRef<KostKreis>(*firm)->Store(), 0);
    EXPECT_EQ(MakeRef<KostKreis>(*firm)->Store(), 0); // any number of units are no models

    const auto unit = MakeRef<KostKreis>(*m_base);
    Ref<KostKreis> found;
    EXPECT_EQ(LedgerstoreStDbTools::Getm_odModell(*firm, *unit, found), Status::NotFound);
    unit->m_ulModell = 5;
    EXPECT_EQ(LedgerstoreStDbTools::Getm_odModell(*firm, *unit, found), 0);
    EXPECT_EQ(found.Get(), model.Get());
    unit->m_ulModell = 6;
    EXPECT_EQ(LedgerstoreStDbTools::Getm_odModell(*firm, *unit, found), Status::NotFound);
    // The reference still held model 5 from the call before; a search without a result has to
    // empty it.
    EXPECT_FALSE(found);
}
