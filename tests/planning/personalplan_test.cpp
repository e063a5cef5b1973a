/*
 * Checks personnel plans: monthly salaries, special payments and a percentage on top of both,
 * their sum in the plan row, and how persons pass into the next year or through a file. Neu or
 * CreateDummy fills a plan in memory; DeInit stores it, and a newly made plan reads it back with
 * Init. Month indices count from the start of the fiscal year, so in a short year they differ from
 * the calendar months.
 */
#include "erfassung.h"
#include "planning/personalplan.h"
#include "planning/planzeile.h"

using testing::Each;
using testing::ElementsAre;

namespace {

// Serves as the index of the whole year and, being 12, also as the end of loops over the months 0
// to 11.
constexpr std::int32_t jahr = TKostDetailPerson::Jahr;

class Personalplan : public Planerfassung {
protected:
    Ref<TKostDetailPersPlng> Personal(std::int32_t wj = 2024) {
        const auto personal = MakeRef<TKostDetailPersPlng>(*Wj(wj), TKostDetailPlan::Ort{10, 1, 0});
        EXPECT_EQ(personal->Init(), 0);
        return personal;
    }
    // With the same salary from a month to another, counted from 1.
    static Ref<TKostDetailPerson> Neu(TKostDetailPlan& personal, std::uint32_t nummer, double gehalt = 0,
                                      std::int32_t von = 1, std::int32_t bis = jahr) {
        const auto person = personal.CreateAbstract(nummer).As<TKostDetailPerson>();
        // von and bis both belong to the span: 7 to 12 sets the indices 6 to 11. The other months
        // are left as they are.
        for (std::int32_t monat = von - 1; monat < bis; ++monat) person->SetGehalt(monat, gehalt);
        return person;
    }
};

} // namespace

TEST_F(Personalplan, SocialCostsAreOnAllThatIsPaid) {
    const auto personal = Personal();
    const auto meister = Neu(*personal, 1, 3000), aushilfe = Neu(*personal, 2);
    meister->SetZuschlagPercent(jahr, 20);
    EXPECT_EQ(meister->GetZuschlag(0), 600);
    EXPECT_EQ(meister->GetAufwand(jahr), 43200);
    for (std::int32_t monat = 6; monat < jahr; ++monat) meister->SetZuschlagPercent(monat, 21);
    // The year's percentage is weighted by pay: 6 * 600 + 6 * 630 = 7380 on 36000 makes 20.5.
    EXPECT_EQ(meister->GetZuschlagPercent(jahr), 20.5);
    // Setting the value already shown must leave the months alone; otherwise each would become
    // 20.5 and the first would lose its 20.
    meister->SetZuschlagPercent(jahr, 20.5); // as it shows already
    EXPECT_EQ(meister->GetZuschlagPercent(0), 20);

    // Without pay there is nothing to weigh by, yet the year's percentage still reaches the
    // months: 0 clears the 30, and the 30 set again is kept until a payment comes.
    aushilfe->SetZuschlagPercent(jahr, 30);
    aushilfe->SetZuschlagPercent(jahr, 0);
    EXPECT_EQ(aushilfe->GetZuschlagPercent(0), 0);
    aushilfe->SetZuschlagPercent(jahr, 30);
    EXPECT_EQ(aushilfe->GetAufwand(jahr), 0);
    aushilfe->SetSonderZhlng(11, 1000);
    EXPECT_EQ(aushilfe->GetZuschlagPercent(jahr), 30);
    EXPECT_EQ(aushilfe->GetAufwand(jahr), 1300);

    ASSERT_EQ(personal->DeInit(), 0);
    ASSERT_EQ(Personal()->Uebernimm(), 0);
    // Six months at 3000 + 600 and six at 3000 + 630; the last has 1300 more from the second
    // person's special payment.
    EXPECT_EQ(Plan(10), (Monate{3600, 3600, 3600, 3600, 3600, 3600, 3630, 3630, 3630, 3630, 3630, 4930}));
}

TEST_F(Personalplan, AYearsSalaryIsSharedAsItsMonthsAre) {
    const auto personal = Personal();
    ASSERT_EQ(personal->CreateDummy(1, "Saisonkraft", {0, 0, 0, 0, 500, 1000, -20}), 0);
    const auto person = personal->Items()[0].As<TKostDetailPerson>();
    // Shared as 500 to 1000, 4000.20 would be 1333.40 and 2666.80. The first share is rounded to
    // 1333 and the last paid month takes the rest, so the sum stays exact. The month with -20
    // counts as unpaid.
    person->SetGehalt(jahr, 4000.20);
    EXPECT_THAT(person->GetWerte(TKostDetailPersPlng::Gehalt),
                ElementsAre(0, 0, 0, 0, 1333, 2667.20, 0, 0, 0, 0, 0, 0));
}

TEST_F(Personalplan, OlderPersonsHaveOnePercentage) {
    const auto personal = Personal();
    Neu(*personal, 1, 1000);
    ASSERT_EQ(personal->DeInit(), 0);
    PtAllSet<KostDetailplanung> saetze(host.Base());
    for (const Ref<KostDetailplanung>& satz : saetze)
        if (satz->m_ulNummer) {
            // Leaves a percentage in the first month alone, which on reading has to count for all
            // twelve.
            EXPECT_EQ(ChangeRecord(satz.Get(), [&] { satz->m_dWerte[2][0] = 18; }), 0);
        }
    const auto wieder = Personal();
    EXPECT_THAT(wieder->GetWerte(TKostDetailPersPlng::ZuschlagPercent, *Wj()), Each(18));
    // A change of the name has the person stored again, and the percentage must still hold in each
    // month: 18 % of 1000 is 180.
    wieder->Get(1)->SetBezeichnung("Meister");
    ASSERT_EQ(wieder->DeInit(), 0);
    EXPECT_THAT(Personal()->GetWerte(TKostDetailPersPlng::Zuschlag, *Wj()), Each(180));
}

TEST_F(Personalplan, GoesOnFromTheYearBefore) {
    const auto vorjahr = Personal(2023);
    Neu(*vorjahr, 1, 2000)->SetSonderZhlng(10, 500);
    Neu(*vorjahr, 2, 3000, 7);
    Neu(*vorjahr, 3, 4000, 1, 9)->SetSonderZhlng(5, 700);
    Neu(*vorjahr, 4, 1000, 6, 8);
    for (const auto& person : vorjahr->Alle<TKostDetailPerson>()) person->SetZuschlagPercent(jahr, 20);
    struct Fall {
        bool vomLetztenMonat;
        std::uint32_t nummer;
        std::array<double, 3> gehalt; // of the months 1, 7 and 12
        double sonderzahlungen, prozent;
    };
    // Salaries rise by the 3 % of mengen, special payments by the 10 % of preise: 2000 becomes
    // 2060, 500 becomes 550. With abLetztemMonat, person 2 is paid from the first month because
    // the last one was paid; person 4, who came and went within the year, keeps the same months;
    // person 3, paid until September, gets nothing. Without it salaries are taken month by month,
    // but person 3 still comes without special payment and percentage.
    for (const Fall& fall :
         {Fall{true, 1, {2060, 2060, 2060}, 550, 20}, Fall{true, 2, {3090, 3090, 3090}, 0, 20},
          Fall{true, 3, {0, 0, 0}, 0, 0}, Fall{true, 4, {0, 1030, 0}, 0, 20},
          Fall{false, 2, {0, 3090, 3090}, 0, 20}, Fall{false, 3, {4120, 4120, 0}, 0, 0}}) {
        SCOPED_TRACE(fall.nummer);
        // A new plan for each case, so that none copies onto the persons of the case before.
        const auto personal = Personal();
        personal->CopyFromVorjahr(
            *vorjahr,
            {.mengen = {.prozent = 3}, .preise = {.prozent = 10}, .abLetztemMonat = fall.vomLetztenMonat});
        const auto person = Ref<TKostDetailItem>::Hold(personal->Get(fall.nummer)).As<TKostDetailPerson>();
        ASSERT_TRUE(person);
        EXPECT_EQ((std::array{person->GetGehalt(0), person->GetGehalt(6), person->GetGehalt(11)}),
                  fall.gehalt);
        EXPECT_EQ(person->GetSonderZhlng(jahr), fall.sonderzahlungen);
        EXPECT_EQ(person->GetZuschlagPercent(0), fall.prozent);
    }
}

// From July to December 2023.
class Rumpfjahr : public Jahr {
protected:
    // The second year is a full one, so index 0 means July in the first and January in the second.
    Rumpfjahr()
        : Jahr(Wirtschaftsjahre{{{2023, 7, 1}, {2023, 12, 31}}, GanzesJahr({2024, 1, 1})}) {}
};

TEST_F(Rumpfjahr, GoesOnInTheSameCalendarMonths) {
    const TKostDetailPlan::Ort ort{10, 1, 0};
    const auto vorjahr = MakeRef<TKostDetailPersPlng>(*Wj(2023), ort),
               personal = MakeRef<TKostDetailPersPlng>(*Wj(), ort);
    ASSERT_EQ(vorjahr->CreateDummy(1, "Meister", {3000, 3000, 3000, 3000, 3000, 3100}), 0);
    vorjahr->Alle<TKostDetailPerson>()[0]->SetSonderZhlng(4, 500); // in November
    personal->CopyFromVorjahr(*vorjahr, {.abLetztemMonat = true});
    const auto person = personal->Alle<TKostDetailPerson>()[0];
    EXPECT_THAT(person->GetWerte(TKostDetailPersPlng::Gehalt), Each(3100));
    // Index 4 of the short year and index 10 of the full one are both November.
    EXPECT_THAT(person->GetWerte(TKostDetailPersPlng::SonderZhlng),
                ElementsAre(0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 500, 0));
    personal->CopyFromVorjahr(*vorjahr, {}); // who is there at its end is paid on
    // July to December come from the same calendar months; January to June have none to copy from
    // and take the last salary, 3100. The copy goes into the person already there, so the
    // reference from before shows the new values.
    EXPECT_THAT(person->GetWerte(TKostDetailPersPlng::Gehalt),
                ElementsAre(3100, 3100, 3100, 3100, 3100, 3100, 3000, 3000, 3000, 3000, 3000, 3100));
}

TEST_F(Personalplan, IsTheSameFromAFile) {
    // Both plans stand for the same row and year, but nothing is stored here, so the person
    // reaches the copy through the line alone.
    const auto personal = Personal(), kopie = Personal();
    const auto meister = Neu(*personal, 7, 3210.55);
    meister->SetBezeichnung("Groß; Anna");
    meister->SetKommentar("Teilzeit");
    meister->SetSonderZhlng(11, 1500);
    // The third decimal has to survive in the line, or the costs compared below could differ.
    meister->SetZuschlagPercent(jahr, 20.125);
    const auto zeilen = personal->Dateizeilen();
    ASSERT_EQ(zeilen.size(), 1u);
    const Planzeile zeile(Detailplanart::Personal, zeilen[0], "Zeile 3");
    ASSERT_EQ(kopie->LiesZeile(zeile), 0);
    EXPECT_EQ(kopie->Dateizeilen(), zeilen);
    EXPECT_EQ(kopie->GetWerte(TKostDetailPersPlng::Aufwand, *Wj()),
              personal->GetWerte(TKostDetailPersPlng::Aufwand, *Wj()));
    EXPECT_NE(kopie->LiesZeile(zeile), 0); // its number is taken
}
