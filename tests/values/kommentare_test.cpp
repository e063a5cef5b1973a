#include "values/kommentare.h"

#include "jahr.h"

#include "objectdb/ptallset.h"

using testing::ElementsAre;

TEST_F(Jahr, KeepsCommentsOnValues) {
    Stelle(1);
    TKostKommentare kommentare(host.Kreis(), 1, Wj().Get());
    const auto text = [&](std::int32_t periode, std::int32_t simulation) {
        PtString gelesen;
        const Status found = kommentare.GetKommentar(gelesen, 10, periode, simulation);
        return found.Ok() ? gelesen : PtString(std::int32_t{found});
    };
    EXPECT_EQ(text(0, -1), "1");
    EXPECT_EQ(kommentare.SetKommentar("", 10, 0, -1), 1);
    EXPECT_EQ(PtAllSet<KostKommentare>(host.Base()).GetNum(), 0);
    EXPECT_EQ(kommentare.SetKommentar("Streik", 10, 2, -1), 0);
    EXPECT_EQ(kommentare.SetKommentar("Neue Maschine", 10, 12, 0), 0);
    EXPECT_EQ(kommentare.SetKommentar("Miete steigt", 10, 0, 3), 0);
    EXPECT_EQ(kommentare.SetKommentar("Miete steigt", 10, 0, 3), 1);
    EXPECT_EQ(text(2, -1), "Streik");
    EXPECT_EQ(text(13, -1), "-1");
    EXPECT_EQ(text(0, -2), "-1");
    EXPECT_EQ(kommentare.SetKommentar("x", 10, -1, 0), Status::Failed);

    std::vector<KommentarKoAPeriode> alle;
    ASSERT_EQ(kommentare.GetAllKommentare(alle, 3, false, false, false), 0);
    EXPECT_THAT(alle, ElementsAre(KommentarKoAPeriode{10, {2024, 1, 1}, 0, 3},
                                  KommentarKoAPeriode{10, {2024, 3, 1}, 2, -1}));
    ASSERT_EQ(kommentare.GetAllKommentare(alle, 3, true, true, false), 0);
    EXPECT_THAT(alle, ElementsAre(KommentarKoAPeriode{10, {2024, 1, 1}, 0, 3},
                                  KommentarKoAPeriode{10, {2024, 13, 1}, 12, 0}));
    host.users.LogIn("Bert");
    ASSERT_EQ(kommentare.GetAllKommentare(alle, 3, false, false, false), 0);
    EXPECT_EQ(alle.size(), 1u);

    ASSERT_EQ(kommentare.DeleteSimulation(3), 0);
    EXPECT_EQ(text(0, 3), "1");
    EXPECT_EQ(text(2, -1), "Streik");
    ASSERT_EQ(kommentare.DeleteKoA(10), 0);
    EXPECT_EQ(PtAllSet<KostKommentare>(host.Base()).GetNum(), 0);
}

// Two people look at the same cost centre.
TEST_F(Jahr, ForgetsCommentsThatOthersDeleted) {
    Stelle(1);
    TKostKommentare offen(host.Kreis(), 1, Wj().Get()), andere(host.Kreis(), 1, Wj().Get());
    ASSERT_EQ(offen.SetKommentar("Streik", 10, 2, -1), 0);
    ASSERT_EQ(andere.DeleteKSt(1, Wj()->TopfId()), 0);
    PtString text;
    EXPECT_EQ(offen.GetKommentar(text, 10, 2, -1), 1);
    EXPECT_EQ(text, "");
    ASSERT_EQ(offen.SetKommentar("Messe", 10, 2, -1), 0);
    EXPECT_EQ(andere.GetKommentar(text, 10, 2, -1), 0);
    EXPECT_EQ(text, "Messe");
}

TEST_F(Jahr, KnowsWhoChangedAPlan) {
    Stelle(1);
    TKostKommentare kommentare(host.Kreis(), 1, Wj().Get());
    const struct {
        std::int32_t modus;
        bool verteilt;
        PtDate datum;
        const char* user;
    } faelle[] = {{1, false, {2024, 3, 15}, "Anna"},
                  {1, true, {2024, 3, 15}, "*Anna"},
                  {2, false, PtDate(0), ""},
                  {3, false, {2024, 3, 15}, ""}};
    for (const auto& fall : faelle) {
        EXPECT_EQ(kommentare.SetAenderungsdaten(10, 2, fall.modus, nullptr, fall.verteilt), 0);
        PtDate datum(0);
        PtString user;
        EXPECT_EQ(kommentare.GetAenderungsdaten(datum, user, 10, 2), 0);
        EXPECT_EQ(datum, fall.datum);
        EXPECT_EQ(user, fall.user);
    }
    EXPECT_EQ(kommentare.SetAenderungsdaten(10, -1, 1), Status::Failed);
    EXPECT_EQ(kommentare.SetAenderungsdaten(10, 0, 0), Status::Failed);
}
