// Cost types: their settings, what their plan follows, how they are paid and taxed, and what all rows share.
#include "zeilenstamm.h"

#include "fwcore/xmltree.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Checks cost type rows through their getters and setters, and in places through the stored record
// behind them. Rows come from Neu and are changed through Aendere, which locks, saves and unlocks;
// where a setter is called directly, the result is read from the same object. Fetching the row
// with Zeile after host.Restart() proves that a value was stored. The static helpers turn output
// parameters into values that one expectation can compare. Payment keys belong to an alternative,
// and alternative 0 is the plan that the others fall back to.
class Kostenarten : public Zeilenstamm {
protected:
    // The plan info as it is stored.
    static PtString Planinfo(const Ref<TKostArt>& art) { return art->GetRecord()->m_mapPropDataExt.Text(1); }
    // The rate starts at -1, which no test expects back, so a rate that was left unset shows. Both
    // results are returned because both count: -1 with 7.0 means that no dated rate applies but a
    // default one is there.
    static std::pair<std::int32_t, double> Steuer(const Ref<TKostArt>& art, const PtDate& datum) {
        double satz = -1;
        const std::int32_t found = art->GetSteuerPer(satz, datum);
        return {found, satz};
    }
    struct Zahlung {
        double sofort = 0;
        // The parentheses matter: they make twelve zeros, whereas {12} would hold the single
        // number 12. Gezahlt hands out monate.data(), which needs all twelve places.
        std::vector<double> monate = std::vector<double>(12);
        bool operator==(const Zahlung&) const = default;
    };
    static Zahlung Gezahlt(const Ref<TKostArt>& art, std::int32_t alternative, std::int32_t start = 0) {
        Zahlung zahlung;
        std::int32_t feste = 0;
        EXPECT_EQ(art->GetLiquidKey(zahlung.sofort, zahlung.monate.data(), feste, alternative, start), 0);
        return zahlung;
    }
};

// A setting with the values that it can have, the first one that of a new row.
struct Einstellung {
    const char* name;
    std::int32_t (*get)(const TKostArt&);
    void (*set)(TKostArt&, std::int32_t);
    // The first value must be that of a new row, since untouched settings are compared with it.
    // The last must differ from it, or the check after the restart would prove nothing.
    std::vector<std::int32_t> werte;
};
// Gives name, getter and setter but not the braces around them, so that the table can add the
// values: {EINSTELLUNG(UeberIst), {0, 1}} becomes one Einstellung. The lambdas capture nothing,
// which lets them turn into plain function pointers.
#define EINSTELLUNG(name)                                                                                    \
#name,                                                                                                   \
        [](const TKostArt&                                                                                   \
               art) { return static_cast<std::int32_t>(art.Get##name()); },                                  \
                                                                         [](TKostArt & art,                  \
                                                                            std::int32_t                     \
                                                                                wert) { art.Set##name(wert); }
#define SCHALTER(name)                                                                                       \
#name, [](const TKostArt & art) { return static_cast<std::int32_t>(art.Is##name()); },                   \
        [](TKostArt & art, std::int32_t wert) { art.Set##name(wert != 0); }
const Einstellung einstellungen[] = {
    {SCHALTER(FixPercent), {1, 0}},
    {SCHALTER(Erloes), {0, 1}},
    {EINSTELLUNG(Uebernahme), {0, 1, 2, 3, 4}},
    {EINSTELLUNG(KumType), {0, 1, 2, 3, 4, 7}},
    {EINSTELLUNG(UeberVerteilung), {0, 1, 2}},
    {EINSTELLUNG(UeberIst), {0, 1}},
    {EINSTELLUNG(VorzUmkehr), {0, 1}},
    {EINSTELLUNG(PlaneingabeWaehrung), {0, 1}},
    {EINSTELLUNG(StatZeileSaison), {0, 4711}},
    {EINSTELLUNG(DefaultPrognose), {6, 7, 1}},
};
#undef EINSTELLUNG
#undef SCHALTER

} // namespace

// Each alone, so that one that hits another's bits shows.
TEST_F(Kostenarten, KeepEverySettingByItself) {
    const Ref<TKostArt> art = Neu(100, "Löhne");
    for (const Einstellung& each : einstellungen) {
        EXPECT_EQ(each.get(*art), each.werte[0]) << each.name;
        for (const std::int32_t wert : each.werte) {
            Aendere(art, [&](TKostArt& neu) { each.set(neu, wert); });
            EXPECT_EQ(each.get(*art), wert) << each.name;
            for (const Einstellung& other : einstellungen) {
                if (&other == &each) continue;
                EXPECT_EQ(other.get(*art), other.werte[0]) << each.name << " " << wert;
            }
        }
        // Back to the first value, because the next round expects all other settings at theirs.
        Aendere(art, [&](TKostArt& neu) { each.set(neu, each.werte[0]); });
    }
    // Now all settings together with their last values, UeberVerteilung with 2. The 3 that follows
    // is ignored and doesn't reset it, so 2 is still there after the restart.
    Aendere(art, [](TKostArt& neu) {
        for (const Einstellung& each : einstellungen) each.set(neu, each.werte.back());
        neu.SetUeberVerteilung(3); // nothing that there is
    });
    host.Restart();
    for (const Einstellung& each : einstellungen)
        EXPECT_EQ(each.get(*Zeile(100)), each.werte.back()) << each.name;
}

TEST_F(Kostenarten, AddUpOverMonthsAndYearUnlessForbidden) {
    const Ref<TKostArt> art = Neu(100);
    // The type, then whether adding up is forbidden over a range and over the year. Bit 1 forbids
    // the range, bit 2 the year, and 4 forbids both without either bit.
    const std::tuple<std::int32_t, bool, bool> faelle[] = {
        {0, false, false}, {1, true, false}, {2, false, true}, {3, true, true}, {4, true, true}};
    for (const auto& [typ, bereich, jahr] : faelle) {
        art->SetKumType(typ);
        EXPECT_EQ(art->GetKumulierungsverbotBereich(), bereich) << typ;
        EXPECT_EQ(art->GetKumulierungsverbotJahr(), jahr) << typ;
    }
    // The loop ended with type 4, so bit 1 is added to it: 4 + 1 = 5. Lifting the ban for the year
    // clears bit 2, which 5 doesn't have, and the type stays 5.
    art->SetKumulierungsverbotBereich(true);
    EXPECT_EQ(art->GetKumType(), 5);
    art->SetKumulierungsverbotJahr(false);
    EXPECT_EQ(art->GetKumType(), 5);
    art->SetKumType(-1);
    EXPECT_EQ(art->GetKumType(), 0);
}

TEST_F(Kostenarten, PresetAForecastByItsName) {
    const Ref<TKostArt> art = Neu(100);
    art->SetDefaultPrognose("Trend%");
    EXPECT_EQ(art->GetDefaultPrognose(), 7);
    // An unknown name isn't ignored: it replaces the 7 set before with 6, the value of a new row.
    art->SetDefaultPrognose("Kaffeesatz");
    EXPECT_EQ(art->GetDefaultPrognose(), 6);
}

TEST_F(Kostenarten, AreSignedByWhoChangedThem) {
    Ref<TKostZeile> neu;
    ASSERT_EQ(Verwaltung().CreateZeile(neu.Out(), 100, TKostZeile::Kostenart), 0);
    EXPECT_TRUE(neu->IsNew());
    EXPECT_EQ(neu->SaveDBObj(), Status::Failed) << "it is not locked";
    const Ref<TKostArt> art = Aendere(neu.As<TKostArt>(), [](TKostArt&) {});
    EXPECT_FALSE(art->IsNew());
    const auto geaendert = [&] {
        PtString text;
        std::int32_t nurAngelegt = 0;
        art->GetChangeDate(text, nurAngelegt);
        return std::pair(text, nurAngelegt);
    };
    // Saving without a change leaves no date, and the text for undated rows comes back. The next
    // save, with a name, notes the day on the host's clock.
    EXPECT_EQ(geaendert(), std::pair(PtString("vor Stand 3/2005"), 0));
    Aendere(art, [](TKostArt& each) { each.SetBezeichnung("Löhne"); });
    EXPECT_EQ(geaendert(), std::pair(PtString("15.03.2024"), 1));

    host.clock.Set({2024, 4, 2});
    host.users.LogIn("Petra");
    Aendere(art, [](TKostArt& each) { each.SetBezeichnung("Löhne"); });
    // Somebody thinks better of it, and what they changed is not signed by the next one.
    ASSERT_EQ(art->LockObject(), 0);
    art->SetBezeichnung("Gehälter");
    ASSERT_EQ(art->UnLockObject(), 0);
    EXPECT_EQ(art->GetBezeichnung(-1), "Löhne");
    // Bank and payment key change without a signature, unlike the comparison row below. Joined
    // with |, the two results give 0 only if both are 0.
    Aendere(art, [](TKostArt& each) { EXPECT_EQ(each.SetBankId(3) | each.SetZahlschluessel("Ü"), 0); });
    EXPECT_EQ(geaendert(), std::pair(PtString("15.03.2024"), 1));

    Aendere(art, [](TKostArt& each) { each.SetVerglZeile(200); });
    EXPECT_EQ(geaendert(), std::pair(PtString("02.04.2024"), 0));
    PtString user;
    art->GetChangeUser(user);
    EXPECT_EQ(user, "Petra");
}

TEST_F(Kostenarten, HaveNamesInOtherLanguages) {
    const Ref<TKostArt> art = Neu(100, "Löhne");
    art->SetKurzBez("Lö");
    art->SetFremdspracheBez(1, "Wages");
    EXPECT_EQ(art->GetBezeichnung(1), "Wages");
    EXPECT_EQ(art->GetBezeichnung(2), "Löhne");
    PtString kurz = "wie zuvor";
    art->GetKurzBez(kurz, 1);
    EXPECT_EQ(kurz, "") << "short names don't fall back";
    art->GetKurzBez(kurz, -1);
    EXPECT_EQ(kurz, "Lö");
}

// --- planning

TEST_F(Kostenarten, NoteWhatTheirPlanFollows) {
    const Ref<TKostArt> art = Neu(100);
    struct Fall {
        std::int32_t planart;
        std::uint32_t basis;
        std::int32_t detail;
        std::uint32_t abhaengige;
        const char* text;
    };
    // What is absent isn't written: basis 0, dependent row 0 and detail -1 leave out their parts,
    // whereas detail 0 is a value and gives Detail:0. Reading must turn the gaps back into the
    // same numbers.
    for (const Fall& fall :
         {Fall{2, 4711, -1, 0, "Plan:2;BaseKoA:4711"},
          Fall{1, 10, 6, 12, "Plan:1;BaseKoA:10;Detail:6;DepKoA:12"}, Fall{3, 0, 0, 0, "Plan:3;Detail:0"}}) {
        EXPECT_EQ(art->SetPlanInfo(fall.planart, fall.basis, fall.detail, fall.abhaengige), 0);
        EXPECT_EQ(Planinfo(art), fall.text);
        Fall read{};
        EXPECT_EQ(art->GetPlanInfo(read.planart, read.basis, read.detail, read.abhaengige, 0), 0);
        EXPECT_EQ(std::tie(read.planart, read.basis, read.detail, read.abhaengige),
                  std::tie(fall.planart, fall.basis, fall.detail, fall.abhaengige));
    }
    EXPECT_EQ(art->SetPlanInfo(0, 4711, 6, 0), 0);
    EXPECT_EQ(Planinfo(art), "");

    const auto read = [&](const char* text) {
        art->GetRecord()->m_mapPropDataExt.Set(1, text);
        std::int32_t planart = 9, detail = 9;
        std::uint32_t basis = 9, abhaengige = 9;
        const std::int32_t found = art->GetPlanInfo(planart, basis, detail, abhaengige, 0);
        return std::tuple(found, planart, basis, detail);
    };
    EXPECT_EQ(read("Detail:6"), std::tuple(0, 0, 0u, 6));
    // A basis without a plan type gives -1, though the basis 5 is still handed out. The missing
    // detail reads as -1.
    EXPECT_EQ(read("BaseKoA:5"), std::tuple(-1, 0, 5u, -1));
    EXPECT_EQ(read("Plan:2;BaseKoA:100"), std::tuple(0, 2, 0u, -1)) << "the row itself";
}

TEST_F(Kostenarten, ArePlannedInPercentOfARowThatStandsByItself) {
    Neu(10);
    const Ref<TKostArt> provision = Neu(20), bonus = Neu(30);
    Neu(40, "", TKostZeile::Statistik);
    Doppeltes(50, 10);
    Doppeltes(60, 20);
    const auto follow = [&](const Ref<TKostArt>& art, std::uint32_t basis, std::int32_t planart = 2) {
        return static_cast<std::int32_t>(art->SetBaseLineDep(planart, basis, &host.Kreis()));
    };
    EXPECT_EQ(follow(provision, 10), 0);
    EXPECT_TRUE(provision->IsProzPlanung());
    const PtString zuvor = Planinfo(provision);
    // Planned itself, no cost type, leading back, missing, none, itself, and what only detail planning sets.
    EXPECT_EQ(follow(bonus, 20), Status::Failed);
    // Seen from row 20: 40 is statistical, 60 is calculated from row 20, 99 was not made and 0
    // names no row. Plan type 3 is refused even for row 50, which type 2 accepts below.
    for (const std::uint32_t basis : {40u, 60u, 99u, 0u, 20u})
        EXPECT_EQ(follow(provision, basis), -1) << basis;
    EXPECT_EQ(follow(provision, 50, 3), Status::Failed);
    EXPECT_EQ(Planinfo(provision), zuvor);
    EXPECT_EQ(follow(provision, 50), 0);

    ASSERT_EQ(bonus->LockObject(), 0);
    EXPECT_EQ(bonus->SetPlanInfo(1, 10, 6, 12), 0);
    // Plan type 1 replaces just the basis, 10 by 50. Type 0 then removes the whole plan, although
    // a basis is given.
    EXPECT_EQ(follow(bonus, 50, 1), 0);
    EXPECT_EQ(Planinfo(bonus), "Plan:1;BaseKoA:50;Detail:6;DepKoA:12") << "the detail plan stays";
    EXPECT_EQ(follow(bonus, 50, 0), 0);
    EXPECT_EQ(Planinfo(bonus), "");
}

// --- payment and VAT

TEST(Zahlungsweise, IsStoredAsText) {
    struct Fall {
        double rest;
        std::vector<std::pair<int, double>> monate;
        const char* text;
    };
    // Months come in rising order, those without a share are left out, and M0, the share paid at
    // once, ends the text even when it is 0. Amounts get two decimals, with 0.125 rounded up to
    // 0.13.
    for (const Fall& fall : {Fall{-100, {{1, 40}, {3, 60}}, "M1=40.00;M3=60.00;M0=-100.00"},
                             Fall{0, {}, "M0=0.00"}, Fall{1.5, {{12, 0.125}}, "M12=0.13;M0=1.50"}}) {
        double monate[12] = {};
        for (const auto& [monat, anteil] : fall.monate) monate[monat - 1] = anteil;
        PtString text = "wie zuvor";
        EXPECT_EQ(LiquidKeyToString(text, fall.rest, monate), 0);
        EXPECT_EQ(text, fall.text);
    }
    LogRecorder log;
    // The nines show that reading clears the months that the text doesn't name. Month 13 and the
    // key X are skipped, the parts after them are still read, and the call returns 0 with a single
    // message in the log.
    double rest = 9, monate[12] = {9, 9, 9};
    EXPECT_EQ(LiquidKeyFromString("M13=5;X=7;M2=40.50;M0=1.5", rest, monate), 0);
    EXPECT_EQ(rest, 1.5);
    EXPECT_THAT(monate, ElementsAre(0, 40.5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
    EXPECT_THAT(log.Texts(), ElementsAre("DB Fehler: Liquiditätswirksamkeit"));
}

TEST_F(Kostenarten, ArePaidAtOnceOrOverTheYear) {
    const Ref<TKostArt> art = Neu(100);
    EXPECT_EQ(Gezahlt(art, 0), Zahlung{100});
    Zahlung plan{40, {60, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
        anders{10, {0, 90, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}};
    // Alternative 3 has no key of its own yet, so it answers with the plan's 40 and 60. Once it
    // gets one, the two are independent.
    art->SetLiquidKey(plan.sofort, plan.monate.data(), 0, 0);
    EXPECT_EQ(Gezahlt(art, 3), plan) << "as in the plan";
    art->SetLiquidKey(anders.sofort, anders.monate.data(), 0, 3);
    EXPECT_EQ(Gezahlt(art, 3), anders);
    EXPECT_EQ(Gezahlt(art, 0), plan);
    art->SetLiquidKey(plan.sofort, plan.monate.data(), 0, 3);
    EXPECT_THAT(art->GetRecord()->m_mapPropDataExt, IsEmpty()) << "what equals the plan is not kept";

    // Calendar months count from the month in which one starts.
    art->SetLiquidKey(plan.sofort, plan.monate.data(), 1, 0);
    EXPECT_EQ(Gezahlt(art, 0), plan);
    // One month later the 60 of the first calendar month is reached last: index (0 - 1 + 12) % 12
    // = 11. A start of 12 is a full turn and gives the plan again.
    EXPECT_EQ(Gezahlt(art, 0, 1).monate[11], 60);
    EXPECT_EQ(Gezahlt(art, 0, 12), plan);
}

TEST_F(Kostenarten, KnowTheVatOfEveryMonth) {
    const Ref<TKostArt> art = Neu(100);
    EXPECT_EQ(Steuer(art, {2020, 1, 1}), std::pair(-1, 0.0));
    Aendere(art, [](TKostArt& neu) {
        // The list is out of order, yet lookup goes by date. The 5 for July 2020 follows a 16 for
        // the same month and is dropped, as is the 1 for a date without a year. PtDate(0) marks
        // the default rate, so two dated ones remain.
        neu.SetSteuersaetze(
            {{PtDate(0), 7}, {{2020, 7, 0}, 16}, {{2019, 1, 0}, 19}, {{2020, 7, 1}, 5}, {{0, 3, 0}, 1}});
    });
    host.Restart();
    const Ref<TKostArt> again = Zeile(100);
    // A rate holds from the first day of its month until the next one begins: 19 through 30 June
    // 2020, then 16 with no end. Before the first date the default 7 applies.
    const std::pair<PtDate, double> faelle[] = {
        {{2018, 12, 31}, 7}, {{2019, 1, 1}, 19}, {{2020, 6, 30}, 19}, {{2020, 7, 1}, 16}, {{2021, 1, 1}, 16}};
    for (const auto& [datum, satz] : faelle)
        EXPECT_EQ(Steuer(again, datum), std::pair(0, satz)) << datum.m_sJahr << "/" << +datum.m_bMonat;
    EXPECT_EQ(again->CountSteuerBindung(), 2);
    double satz = 0;
    PtDate ab(0);
    EXPECT_EQ(again->GetSteuerBindung(satz, ab, 2), 0);
    EXPECT_EQ(ab, PtDate(2020, 7, 0));
    // With two dated rates number 3 fails, and the rate handed out is then the default 7, not the
    // 16 read before.
    EXPECT_EQ(again->GetSteuerBindung(satz, ab, 3), Status::Failed);
    EXPECT_EQ(satz, 7);

    again->SetSteuersaetze({});
    EXPECT_EQ(Steuer(again, {2021, 1, 1}), std::pair(-1, 7.0)) << "without dates the default rate stays";
}

TEST_F(Kostenarten, ThatDontCountForLiquidityLoseTheirPaymentSettings) {
    const double monate[12] = {30};
    const Ref<TKostArt> art = Aendere(Neu(100), [&](TKostArt& neu) {
        neu.SetErloes(true);
        neu.SetLiquidKey(70, monate, 1, 0);
        neu.SetSteuersaetze({{PtDate(0), 7}, {{2019, 1, 0}, 19}});
    });
    // Switching liquidity off also clears the revenue mark, the VAT rates and the payment key,
    // which is 100 at once again instead of 70 and 30. Switching it on later brings back neither
    // the mark nor the rates.
    Aendere(art, [](TKostArt& neu) { neu.SetLiquid(false); });
    EXPECT_FALSE(art->IsLiquid() || art->IsErloes());
    EXPECT_EQ(Steuer(art, {2020, 1, 1}), std::pair(-1, 0.0));
    EXPECT_EQ(Gezahlt(art, 0), Zahlung{100});
    art->SetLiquid(true);
    EXPECT_FALSE(art->IsErloes());
    EXPECT_EQ(Steuer(art, {2020, 1, 1}), std::pair(-1, 0.0));
}

TEST_F(Kostenarten, ArePlannedByNoRowThatLeadsBackToThem) {
    const Ref<TKostArt> a = Neu(10), b = Neu(20);
    Doppeltes(100, 10);
    const auto plane = [&](const Ref<TKostArt>& art, std::uint32_t basis) {
        return art->SetBaseLineDep(TKostArt::Prozentual, basis, &host.Kreis());
    };
    EXPECT_EQ(plane(a, 100), Status::Failed);
    // Now row 10 follows row 20 and is saved. The next check has to go through both kinds of
    // links: from 100 by its formula to 10, and from there by the percentage to 20.
    Aendere(a, [&](TKostArt&) { EXPECT_EQ(plane(a, 20), 0); });
    EXPECT_EQ(plane(b, 100), Status::Failed) << "100 is twice row 10, which is a percentage of row 20";

    const auto kennzahl = Doppeltes(200, 30);
    // The same loop closed from the other side: row 40 already follows 200, so a formula for 200
    // that uses row 40 is refused.
    Aendere(Neu(40), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 200, &host.Kreis()), 0);
    });
    Zeilenbereich fehlende;
    EXPECT_EQ(kennzahl->SetFormel(Z(40), host.Kreis(), fehlende), TKostKennZahl::FuehrtZurueck);
}

TEST(KostartWithoutRecord, AnswersAllTheSame) {
    KostHost host;
    // Without a record the setters have no effect, whatever needs the record returns
    // Status::Failed, and the getters give empty values. IsFixPercent is false here, though a new
    // row with a record starts with it on.
    TKostArt art(nullptr);
    art.SetBezeichnung("Löhne");
    art.SetKumType(3);
    art.SetLiquid(false);
    art.SetSteuersaetze({{PtDate(0), 7}});
    EXPECT_EQ(art.SetBankId(3), Status::Failed);
    EXPECT_EQ(art.LockObject(), Status::Failed);
    EXPECT_EQ(art.SaveDBObj(), Status::Failed);
    EXPECT_EQ(art.DeleteDBObj(), Status::Failed);
    EXPECT_EQ(art.GetNummer(), 0u);
    EXPECT_EQ(art.GetBezeichnung(1), "");
    EXPECT_TRUE(art.IsNew());
    EXPECT_FALSE(art.IsKostenart() || art.IsLiquid() || art.IsFixPercent() || art.IsProzPlanung());
    PtString text;
    art.GetCreateDate(text);
    EXPECT_EQ(text, "vor Stand 3/2005");
}
