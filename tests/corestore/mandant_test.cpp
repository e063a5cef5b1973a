/*
 * Checks that partitions have distinct identities other than 0 once they are made, and which
 * client partition they belong to.
 */
#include "database.h"

#include "corestore/mandant.h"

using Partitions = Database;

TEST_F(Partitions, AreKnownByTheirIdentityAsSoonAsTheyAreMade) {
    TopfManager manager(*m_base);
    const auto mandant = MakeRef<Mandant>(*m_base);
    Ref<Topf> client, unit, model;
    ASSERT_EQ(manager.CreateTopf(*mandant, client), 0);
    // Set between the two calls, so unit refers to client while client itself keeps 0.
    mandant->m_ulTopfMandant = client->Id();
    ASSERT_EQ(manager.CreateTopf(*mandant, unit), 0);
    ASSERT_EQ(manager.CreateKanzleiTopf(model), 0);

    EXPECT_NE(client->Id(), 0u);
    EXPECT_NE(unit->Id(), client->Id());
    EXPECT_EQ(client->m_ulTopfMandant, 0u);
    EXPECT_EQ(unit->m_ulTopfMandant, client->Id());
    EXPECT_EQ(model->m_ulTopfMandant, 0u);
}
