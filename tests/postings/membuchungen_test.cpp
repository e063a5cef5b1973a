// The grid of a batch.
#include "buchungen.h"
#include "postings/membuchungen.h"

using testing::ElementsAre;
using testing::IsEmpty;

class Buchungsraster : public Buchungen {
protected:
    // Hides the inherited Buche, because these tests need voucher numbers and texts of their own.
    Ref<TKostBelegI> Buche(const char* nummer, const Posten& posten, const char* text = "") {
        KostEingabePuffer eingabe = Eingabe(posten);
        eingabe.BelegNr.Aendere(nummer);
        eingabe.Text.Aendere(text);
        const Ref<TKostBelegI> beleg = Neu(eingabe);
        EXPECT_EQ(beleg->BucheUndAktualisiere(), 0);
        return beleg;
    }
    // Call this after booking and again after stapel changes, since raster is built from the batch
    // that stapel names at that moment.
    void Zeige() { raster = MakeRef<TKostMemBuchungen>(*MakeRef<TKostBuchBelege>(*stapel)); }
    std::vector<PtString> Nummern() {
        std::vector<PtString> nummern;
        for (const Ref<TKostBelegI>& beleg : Walk<TKostBelegI>(*raster))
            nummern.push_back(beleg->GetRecord().m_BelegNr);
        return nummern;
    }
    std::vector<PtString> Filter(std::int32_t sortierung, const TKostMemBuchungen::Auswahl& auswahl = {}) {
        EXPECT_EQ(raster->Filter(sortierung, auswahl), 0);
        return Nummern();
    }

    Ref<TKostMemBuchungen> raster;
};

TEST_F(Buchungsraster, OrdersVouchersAsTheUserWants) {
    Buche("10", {410, 10, 5}, "20");
    Buche("9", {400, 20, -7}, "Öl");
    Buche("A7", {410, 10, 3}, "obst");
    Buche("123456789012345678902", {400, 10, 1}, "9");
    Buche("123456789012345678901", {400, 10, 2}, "Zoll");
    Buche("", {410, 20, 4}, "");
    Zeige();
    EXPECT_EQ(Nummern(), Filter(TKostMemBuchungen::NachBuchungsNr));
    // Digits compare as numbers, so 9 comes before 10. The two numbers of 21 digits differ only in
    // the last one, which neither a 64-bit integer nor a double could keep apart. Empty values
    // come first, and A7 follows the numbers. Texts ignore case and sort Ö like o: obst, Öl, Zoll.
    // Amounts keep their sign, so -7 leads.
    const struct {
        std::int32_t sortierung;
        std::vector<PtString> folge;
    } faelle[] = {
        {TKostMemBuchungen::NachBelegNr,
         {"", "9", "10", "123456789012345678901", "123456789012345678902", "A7"}},
        {TKostMemBuchungen::NachText,
         {"", "123456789012345678902", "10", "A7", "9", "123456789012345678901"}},
        {TKostMemBuchungen::NachBetrag,
         {"9", "123456789012345678902", "123456789012345678901", "A7", "", "10"}},
    };
    for (const auto& [sortierung, folge] : faelle) {
        // The raster keeps its mode between calls, so each case first has to leave the reversed
        // order of the one before.
        raster->SetSortMode(0);
        EXPECT_EQ(Filter(sortierung), folge) << sortierung;
        raster->SetSortMode(1);
        raster->SetSortMode(2); // is none
        EXPECT_EQ(Filter(sortierung), std::vector(folge.rbegin(), folge.rend())) << sortierung;
    }
}

TEST_F(Buchungsraster, ShowsWhatTheUserLooksFor) {
    Buche("12", {410, 10, 100});
    Buche("312", {410, 20, 100.01});
    const Ref<TKostBelegI> letzter = Buche("r12-4", {400, 20, 99.99});
    Buche("1", {400, 10, 100});
    Zeige();
    constexpr std::int32_t nachNummer = TKostMemBuchungen::NachBuchungsNr;
    // A voucher number matches in any place and in either case, an amount or cost type only as a
    // whole: 100 misses 100.01 and 99.99, and 41 does not find 410. Several criteria must all
    // hold.
    EXPECT_THAT(Filter(nachNummer, {.belegNr = "R12"}), ElementsAre("r12-4"));
    EXPECT_THAT(Filter(nachNummer, {.belegNr = "12"}), ElementsAre("12", "312", "r12-4"));
    EXPECT_THAT(Filter(nachNummer, {.betrag = 100}), ElementsAre("12", "1"));
    EXPECT_THAT(Filter(nachNummer, {.belegNr = "12", .kostenart = 410, .kostenstelle = 20}),
                ElementsAre("312"));
    EXPECT_THAT(Filter(nachNummer, {.kostenart = 41}), IsEmpty());

    ASSERT_EQ(raster->Filter(nachNummer, {.kostenstelle = 20}), 0);
    ASSERT_EQ(letzter->Loesche(), 0); // elsewhere
    // The row of the deleted voucher stays until the next Filter, with an empty number.
    EXPECT_THAT(Nummern(), ElementsAre("312", ""));
    EXPECT_THAT(Filter(nachNummer, {.kostenstelle = 20}), ElementsAre("312"));
}

TEST_F(Buchungsraster, FindsTransfersByEitherSide) {
    for (const std::int32_t liste : {TKostBuchungsstapelWJ::Buchbare, TKostBuchungsstapelWJ::Umgekehrte}) {
        stapel = Stapel(liste == TKostBuchungsstapelWJ::Buchbare ? "A" : "B", liste);
        KostEingabePuffer eingabe = Umbuchung({400, 10, 50}, 20);
        eingabe.BelegNr.Aendere("2");
        ASSERT_EQ(Neu(eingabe)->BucheUndAktualisiere(), 0);
        Buche("1", {400, 20, 1});
        Zeige();
        // The transfer names cost centres 10 and 20. Filtered by 20, it is left out of a Buchbare
        // batch and shown in an Umgekehrte one.
        const auto gezeigt = Filter(TKostMemBuchungen::NachBelegNr, {.kostenstelle = 20});
        if (liste == TKostBuchungsstapelWJ::Buchbare)
            EXPECT_THAT(gezeigt, ElementsAre("1"));
        else
            EXPECT_THAT(gezeigt, ElementsAre("1", "2"));
    }
}
