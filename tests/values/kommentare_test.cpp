/*
 * Checks how comments on the values of a cost centre are stored, read, listed, copied and deleted,
 * and how the last change of a plan is noted. A TKostKommentare is bound to one cost centre and
 * one fiscal year; within it a comment is found by cost type, period and simulation. Calls answer
 * 0 when done, 1 when there was nothing to find or to change, and a failure for arguments out of
 * range. The copies between simulations and years go through the TKostKreis instead, and their
 * results are read back through new TKostKommentare objects.
 */
#include "values/kommentare.h"

#include "jahr.h"

#include "objectdb/ptallset.h"

using testing::ElementsAre;

TEST_F(Jahr, KeepsCommentsOnValues) {
    Stelle(1);
    TKostKommentare kommentare(host.Kreis(), 1, Wj().Get());
    // Gives the comment or, without one, the status as text, so that one comparison covers both:
    // "1" is no comment there, "-1" a refused question.
    const auto text = [&](std::int32_t periode, std::int32_t simulation) {
        PtString gelesen;
        const Status found = kommentare.GetKommentar(gelesen, 10, periode, simulation);
        return found.Ok() ? gelesen : PtString(std::int32_t{found});
    };
    EXPECT_EQ(text(0, -1), "1");
    // An empty text where there is no comment must not leave an empty object in the store.
    EXPECT_EQ(kommentare.SetKommentar("", 10, 0, -1), 1);
    EXPECT_EQ(PtAllSet<KostKommentare>(host.Base()).GetNum(), 0);
    EXPECT_EQ(kommentare.SetKommentar("Streik", 10, 2, -1), 0);
    EXPECT_EQ(kommentare.SetKommentar("Neue Maschine", 10, 12, 0), 0);
    EXPECT_EQ(kommentare.SetKommentar("Miete steigt", 10, 0, 3), 0);
    // The same text again changes nothing and is answered with 1.
    EXPECT_EQ(kommentare.SetKommentar("Miete steigt", 10, 0, 3), 1);
    EXPECT_EQ(text(2, -1), "Streik");
    // Periods run from 0 to 12 and simulations start at -1, so 13 and -2 lie just outside.
    EXPECT_EQ(text(13, -1), "-1");
    EXPECT_EQ(text(0, -2), "-1");
    EXPECT_EQ(kommentare.SetKommentar("x", 10, -1, 0), Status::Failed);

    std::vector<KommentarKoAPeriode> alle;
    // Without the first two flags the list has simulation 3 and the actual values (-1), but not
    // the comment on simulation 0.
    ASSERT_EQ(kommentare.GetAllKommentare(alle, 3, false, false, false), 0);
    EXPECT_THAT(alle, ElementsAre(KommentarKoAPeriode{10, {2024, 1, 1}, 0, 3},
                                  KommentarKoAPeriode{10, {2024, 3, 1}, 2, -1}));
    // Now simulation 0 is in and -1 is out. Period 12 is dated as month 13 of the year.
    ASSERT_EQ(kommentare.GetAllKommentare(alle, 3, true, true, false), 0);
    EXPECT_THAT(alle, ElementsAre(KommentarKoAPeriode{10, {2024, 1, 1}, 0, 3},
                                  KommentarKoAPeriode{10, {2024, 13, 1}, 12, 0}));
    host.users.LogIn("Bert");
    ASSERT_EQ(kommentare.GetAllKommentare(alle, 3, false, false, false), 0);
    EXPECT_EQ(alle.size(), 1u);

    // Takes the comments of simulation 3 alone; the one on actual values stays until DeleteKoA
    // removes what is left of row 10.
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
    // Deletes the stored comments behind the back of the first object, which has just written one
    // and must notice that on its next access.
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
    // The cases change the same entry one after the other, so mode 2 has something to clear. A
    // distributed plan puts an asterisk before the user, and mode 3 keeps the date without a user.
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
        // Fresh for each case, so that nothing is left over from the one before.
        PtDate datum(0);
        PtString user;
        EXPECT_EQ(kommentare.GetAenderungsdaten(datum, user, 10, 2), 0);
        EXPECT_EQ(datum, fall.datum);
        EXPECT_EQ(user, fall.user);
    }
    EXPECT_EQ(kommentare.SetAenderungsdaten(10, -1, 1), Status::Failed);
    EXPECT_EQ(kommentare.SetAenderungsdaten(10, 0, 0), Status::Failed);
}

class Kommentarkopie : public Jahr {
protected:
    using Stelle = KommentarKoAPeriode;

    // The alias above hides the method of the same name in Jahr, so the call has to be qualified.
    Kommentarkopie() { Jahr::Stelle(1); }

    void Schreibe(const char* text, std::int32_t periode, std::int32_t simulation, std::int32_t jahr = 2024) {
        // Expects 0, so the text must differ from the one already there; the same one would give
        // 1.
        EXPECT_EQ(
            TKostKommentare(host.Kreis(), 1, Wj(jahr).Get()).SetKommentar(text, 10, periode, simulation), 0);
    }
    // Those on an alternative, as "month text".
    std::vector<PtString> Texte(std::int32_t simulation, std::int32_t jahr = 2024) {
        TKostKommentare kommentare(host.Kreis(), 1, Wj(jahr).Get());
        std::vector<PtString> texte;
        for (std::int32_t periode = 0; periode <= 12; ++periode) {
            PtString text;
            if (kommentare.GetKommentar(text, 10, periode, simulation).Ok())
                texte.push_back(PtString(periode + 1) + " " + text);
        }
        return texte;
    }
};

TEST_F(Kommentarkopie, GoesFromOneAlternativeToAnother) {
    TKostKreis& kreis = host.Kreis();
    Schreibe("Streik", 0, -1);
    // Simulation -1 has a comment, but it belongs to actual values and does not count for
    // alternatives.
    EXPECT_FALSE(kreis.AreCommentsAvailable(nullptr, true, 3)) << "about actual values only";
    Schreibe("Plan", 0, 0);
    Schreibe("Plan", 1, 0);
    EXPECT_TRUE(kreis.AreCommentsAvailable(nullptr, true, 3));
    EXPECT_FALSE(kreis.AreCommentsAvailable(nullptr, false, 3));
    Schreibe("Werk", 1, 3);
    Schreibe("Werk", 2, 3);
    EXPECT_TRUE(kreis.AreCommentsAvailable(Wj().Get(), false, 3));
    EXPECT_FALSE(kreis.AreCommentsAvailable(Wj(2023).Get(), false, 3));
    Schreibe("Eigener", 2, 4);

    // Without replacing, period 2 keeps "Eigener" and period 1 is filled, as it was empty.
    ASSERT_EQ(kreis.CopyComments(nullptr, 3, 4, false, false), 0);
    EXPECT_THAT(Texte(4), ElementsAre("2 Werk", "3 Eigener"));
    // With the plan included, simulation 0 gives what 3 lacks: period 0 becomes "Plan", while in
    // period 1 the "Werk" of 3 wins over "Plan".
    ASSERT_EQ(kreis.CopyComments(Wj().Get(), 3, 4, true, true), 0);
    EXPECT_THAT(Texte(4), ElementsAre("1 Plan", "2 Werk", "3 Werk"));
    EXPECT_THAT(Texte(3), ElementsAre("2 Werk", "3 Werk"));
    EXPECT_EQ(kreis.CopyComments(nullptr, 3, -1, true, true), Status::Failed);
    EXPECT_THAT(Texte(-1), ElementsAre("1 Streik"));

    host.users.LogIn("Bert");
    EXPECT_EQ(kreis.CopyComments(nullptr, 3, 0, false, true), Status::Failed);
    EXPECT_FALSE(kreis.AreCommentsAvailable(nullptr, false, 3));
    EXPECT_THAT(Texte(0), ElementsAre("1 Plan", "2 Plan"));
}

TEST_F(Kommentarkopie, GoesIntoTheNextYear) {
    Schreibe("Streik", 0, -1, 2023);
    Schreibe("Messe", 4, 0, 2023);
    Schreibe("Umbau", 12, 3, 2023);
    Schreibe("Neue Messe", 4, 0);
    // The order matters: the first round must find "Neue Messe" still in place, the second one
    // replaces it. Comments on actual values stay behind in both.
    for (const bool ersetzen : {false, true}) {
        ASSERT_EQ(host.Kreis().CopyComments(Wj(2023).Get(), -1, -1, false, ersetzen), 0);
        EXPECT_THAT(Texte(0), ElementsAre(ersetzen ? "5 Messe" : "5 Neue Messe"));
        EXPECT_THAT(Texte(3), ElementsAre("13 Umbau"));
        EXPECT_THAT(Texte(-1), testing::IsEmpty());
    }
    EXPECT_EQ(host.Kreis().CopyComments(Wj().Get(), -1, -1, false, false), Status::Failed) << "the last year";
}
