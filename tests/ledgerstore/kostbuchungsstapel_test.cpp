/*
 * Builds a batch whose vouchers refer to their counter vouchers in pairs, stores it, and checks
 * that deletion follows the same references in both directions.
 */
#include "database.h"

#include "ledgerstore/kostbuchungsstapel.h"

using Vouchers = Database;

TEST_F(Vouchers, ComeAndGoWithTheirBatchAndTheirCounterVouchers) {
    EXPECT_EQ(MakeRef<KostBuchungsStapel>(*m_base)->Store(), 0);
    const auto batch = [&] {
        Ref<KostBuchungsStapel> stapel;
        EXPECT_EQ(PtAllSet<KostBuchungsStapel>(*m_base).Get(stapel.Out(), 0, Seek::Start), 0);
        return stapel;
    };
    {
        const Ref<KostBuchungsStapel> stapel = batch();
        for (int i = 0; i < 3; ++i) {
            const auto beleg = MakeRef<KostBeleg>(*m_base), gegenbeleg = MakeRef<KostBeleg>(*m_base);
            beleg->m_Umbuchungsbeleg.SetReference(gegenbeleg.Get());
            gegenbeleg->m_Umbuchungsbeleg.SetReference(beleg.Get());
            stapel->m_setKostBelege.Append(*beleg);
        }
        ASSERT_EQ(stapel->Store(), 0);
    }
    EXPECT_TRUE(m_base->Loaded().empty()); // also those that lead to each other
    // Just three vouchers were appended to the batch; their counter vouchers were stored through
    // the references, 3 x 2 = 6.
    EXPECT_EQ(PtAllSet<KostBeleg>(*m_base).GetNum(), 6);

    const Ref<KostBuchungsStapel> stapel = batch();
    Ref<KostBeleg> beleg;
    ASSERT_EQ(stapel->m_setKostBelege.Get(beleg.Out(), 1), 0);
    ASSERT_EQ(beleg->Delete(), 0);
    // The counter voucher went along, 6 - 2 = 4; deleting the batch takes the remaining two pairs.
    EXPECT_EQ(PtAllSet<KostBeleg>(*m_base).GetNum(), 4);
    ASSERT_EQ(stapel->Delete(), 0);
    EXPECT_EQ(PtAllSet<KostBeleg>(*m_base).GetNum(), 0);
}
