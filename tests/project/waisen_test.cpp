// The search for records without owner finds what a careless deletion leaves behind.
#include "waisen.h"

#include "modell.h"
#include "postings/buchungen.h"

namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class Waisenhaus : public Buchungen {};

} // namespace

TEST_F(Waisenhaus, IsEmptyUntilSomebodyDeletesByHalves) {
    Buche({410, 10});
    Stelle(90, {10, 20});
    NeuesModell(host);
    // Bookings, a range and a model in good order must not raise a false alarm before anything is
    // deleted.
    EXPECT_THAT(Waisen(host), IsEmpty());

    (void)host.Sql("DELETE FROM KostZeile WHERE m_ulNummer = 410");
    // The row is deleted past the program, so its booking and the values made from it stay behind.
    EXPECT_THAT(Waisen(host),
                UnorderedElementsAre("KOST 1 has no row 410: Buchungen", "KOST 1 has no row 410: Werte"));
    (void)host.Sql("UPDATE KostWerteKSt SET m_ulTopfWj = 77777");
    // With an unknown partition the values no longer count for KOST 1. They are told by table,
    // with the number of records in brackets.
    EXPECT_THAT(Waisen(host), UnorderedElementsAre("KostWerteKSt: in partition 77777 (1)",
                                                   "KOST 1 has no row 410: Buchungen"));
    (void)host.Sql("DELETE FROM KostBuchungsStapel_m_setKostBelege");
    // Deleting the links may cause other messages as well, so one match is enough.
    EXPECT_THAT(Waisen(host), testing::Contains(HasSubstr("KostBeleg: part of nothing")));
}
