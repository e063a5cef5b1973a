// The fiscal years of a unit: found, opened, locked month by month, and what each keeps for itself.
#include "kosthost.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/periode.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "project/kostwj.h"
#include "values/wertecontent.h"

#include <gmock/gmock.h>

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Each test gets a new object of this class from the framework, and with it a new host. The
// helpers ask the host again on every call and keep no references, so they also work after
// host.Restart().
class Jahre : public testing::Test {
protected:
    TKostKreis& Unit(std::int32_t kreis = 0) { return host.Kreis(kreis); }
    KostKreis& Record() { return *Unit().GetRecord(); }

    // Gives units 0 and 1 the same year and joins both results, so a comparison with 0 covers the
    // two. Tests that look at unit 1 or at GetOtherWJ depend on this.
    Status Create(PtDate beginn, PtDate ende, bool geschlossen = false, bool vorn = false) {
        Status created;
        for (const std::int32_t kreis : {0, 1})
            created |= Unit(kreis).CreateWJ(beginn, ende, geschlossen, vorn);
        return created;
    }
    Status Create(std::int32_t jahr, bool geschlossen = false, bool vorn = false) {
        return Create({jahr, 1, 1}, {jahr, 12, 31}, geschlossen, vorn);
    }
    // By number, 0 for none.
    std::int32_t Find(PtDate datum) {
        // The status is dropped, so the caller tells a miss only by the 0 that stands here from
        // the start.
        std::int32_t nummer = 0;
        (void)Unit().CreateWJID(datum, nummer);
        return nummer;
    }
    // Numbers start at 1 and are positions in the list, so a year opened in front shifts those
    // behind it. Number 0 becomes a huge index, for which at() throws.
    TKostWJ& Wj(std::int32_t nummer, std::int32_t kreis = 0) {
        return *Unit(kreis).AlleWJ().at(static_cast<std::size_t>(nummer - 1));
    }
    std::vector<std::int32_t> Begonnen() {
        std::vector<std::int32_t> jahre;
        for (const Ref<TKostWJ>& wj : Unit().AlleWJ()) jahre.push_back(wj->GetBeginn().m_sJahr);
        return jahre;
    }
    static TPeriode Periode(PtDate datum) {
        TPeriode periode;
        periode.SetPeriode(datum, datum);
        return periode;
    }

    KostHost host;
};

} // namespace

// Day 0 means the month as a whole. Months 13 to 15 still find a year and 16 doesn't. The expected
// numbers fit a match with the calendar year in which a fiscal year ends, the first one winning:
// 2023-13 gives year 1, which ends in June 2023, and 2022-13 gives none.
TEST_F(Jahre, AreFoundByAnyDateInThem) {
    ASSERT_EQ(Create({2022, 7, 1}, {2023, 6, 30}), 0);
    ASSERT_EQ(Create({2023, 7, 1}, {2023, 12, 31}), 0);
    ASSERT_EQ(Create(2024), 0);
    const std::pair<PtDate, std::int32_t> faelle[] = {
        {{2022, 6, 30}, 0}, {{2022, 7, 1}, 1},  {{2023, 6, 0}, 1},  {{2023, 7, 0}, 2},  {{2023, 12, 31}, 2},
        {{2024, 3, 15}, 3}, {{2025, 1, 1}, 0},  {{2024, 13, 0}, 3}, {{2024, 15, 0}, 3}, {{2024, 16, 0}, 0},
        {{2022, 13, 0}, 0}, {{2023, 13, 0}, 1}, {PtDate(0), 0},
    };
    // The plus promotes the month to int, so that a byte-sized one prints as digits and not as a
    // character.
    for (const auto& [datum, nummer] : faelle)
        EXPECT_EQ(Find(datum), nummer) << datum.m_sJahr << "-" << +datum.m_bMonat;
    EXPECT_EQ(Wj(1).GetAnzahlPerioden(), 12);
    EXPECT_EQ(Wj(2).GetAnzahlPerioden(), 6);
}

TEST_F(Jahre, LeadToTheirNeighbours) {
    Ref<TKostWJ> wj, nachbar;
    EXPECT_EQ(Unit().GetFirstWJ(wj.Out()), Status::Failed);
    EXPECT_EQ(Unit().GetKostWJAktuell(wj.Out()), Status::Failed);
    ASSERT_EQ(Create(2023) | Create(2024), 0);

    ASSERT_EQ(Unit().GetFirstWJ(wj.Out()), 0);
    EXPECT_EQ(Unit().GetPrevWJ(wj.Get(), nachbar.Out()), Status::Failed);
    ASSERT_EQ(Unit().GetNextWJ(wj.Get(), nachbar.Out()), 0);
    EXPECT_EQ(nachbar.Get(), &Wj(2));
    // Behind the last year the call fails and also empties wj, which held the first year until
    // now.
    EXPECT_EQ(Unit().GetNextWJ(nachbar.Get(), wj.Out()), Status::Failed);
    EXPECT_FALSE(wj);
    ASSERT_EQ(Unit().GetPrevWJ(nachbar.Get(), wj.Out()), 0);
    EXPECT_EQ(wj.Get(), &Wj(1));

    EXPECT_EQ(Unit().GetviaDB(nachbar->GetRecord(), wj.Out()), 0);
    EXPECT_EQ(wj, nachbar);
    // Two years exist, so 3 is the first number without one.
    EXPECT_EQ(Unit().GetWJviaID(3, wj.Out()), Status::Failed);
    // A year of unit 1 must not lead to neighbours in unit 0, and null must be refused rather than
    // followed. The cast gives both elements of the list the same type, without which the loop
    // wouldn't compile.
    for (TKostWJ* const fremd : {&Wj(1, 1), static_cast<TKostWJ*>(nullptr)}) {
        EXPECT_EQ(Unit().GetNextWJ(fremd, wj.Out()), Status::Failed);
        EXPECT_EQ(Unit().GetPrevWJ(fremd, wj.Out()), Status::Failed);
    }
    EXPECT_EQ(Wj(2).GetOtherWJ(), &Wj(2, 1));
    EXPECT_EQ(Wj(1, 1).GetOtherWJ(), &Wj(1));

    PtDate beginn{0}, ende{0};
    std::int32_t zustand = 1;
    // With true as last argument the answer is the year behind the one that holds the date: May
    // 2023 gives 2024, and 2024 itself fails as the last. The outputs start with other values, so
    // the test sees them written.
    EXPECT_EQ(Unit().GetWJAt({2023, 5, 1}, beginn, ende, zustand, true), 0);
    EXPECT_EQ(beginn, PtDate(2024, 1, 1));
    EXPECT_EQ(ende, PtDate(2024, 12, 31));
    EXPECT_EQ(zustand, 0);
    EXPECT_EQ(Unit().GetWJAt({2024, 5, 1}, beginn, ende, zustand, true), Status::Failed);
}

TEST_F(Jahre, AreOpenedBeforeAndBehindTheOthers) {
    ASSERT_EQ(Create(2023), 0);
    // Holds the object and not its position. Once 2022 is opened in front, the same year 2023
    // reports number 2 instead of 1.
    const Ref<TKostWJ> held = Ref<TKostWJ>::Hold(&Wj(1));
    ASSERT_EQ(Create(2024), 0);
    // An open year at the end moves the posting month to its beginning. Neither the closed 2025
    // nor 2022 in front may move it afterwards.
    EXPECT_EQ(Record().m_dateBuchungsmonat, PtDate(2024, 1, 1));
    ASSERT_EQ(Create(2025, true), 0); // to plan in
    ASSERT_EQ(Create(2022, false, true), 0);
    EXPECT_EQ(Record().m_dateBuchungsmonat, PtDate(2024, 1, 1));
    EXPECT_THAT(Begonnen(), ElementsAre(2022, 2023, 2024, 2025));
    EXPECT_EQ(held->GetNummer(), 2);
    // This index starts at 0 while GetNummer starts at 1, so 2 here and 3 below both mean 2024.
    EXPECT_EQ(host.Project().GetAktWJ(), 2);
    Ref<TKostWJ> aktuell;
    ASSERT_EQ(Unit().GetKostWJAktuell(aktuell.Out()), 0);
    EXPECT_EQ(aktuell->GetNummer(), 3);

    // From here on the answers come from what was stored, not from the objects built above.
    host.Restart();
    EXPECT_THAT(Begonnen(), ElementsAre(2022, 2023, 2024, 2025));
    EXPECT_EQ(host.Project().GetAktWJ(), 2);
    EXPECT_TRUE(Wj(4).IsGeschlossen());
    EXPECT_NE(Wj(1).TopfId(), Wj(2).TopfId());
    EXPECT_THAT(host.log.Entries(), IsEmpty());
}

TEST_F(Jahre, AreRefusedWhereTheyDontFit) {
    ASSERT_EQ(Create(2023) | Create(2024), 0);
    // Counted before the attempts and compared at the end, so a refused year that leaves a Topf
    // behind is noticed.
    const std::int32_t toepfe = PtAllSet<Topf>(host.Base()).GetNum();
    // The cases without a remark have an end before the beginning, a month 0 or 13 at either end,
    // or no dates at all. A year for the front must end before 2023 and one for the back must
    // begin after 2024, which is why the flag alone can make good dates wrong.
    const struct {
        PtDate beginn, ende;
        bool vorn;
    } faelle[] = {
        {{2024, 12, 1}, {2025, 11, 30}, false},                                        // overlaps
        {{2022, 2, 1}, {2023, 1, 31}, true},    {{2022, 1, 1}, {2022, 12, 31}, false}, // on the wrong side
        {{2025, 1, 1}, {2025, 12, 31}, true},   {{2025, 1, 1}, {2026, 1, 31}, false},  // thirteen months
        {{2025, 6, 1}, {2025, 5, 31}, false},   {{2025, 0, 0}, {2025, 11, 0}, false},
        {{2025, 13, 0}, {2026, 11, 0}, false},  {{2025, 6, 0}, {2025, 13, 0}, false},
        {PtDate(0), PtDate(0), true},
    };
    for (const auto& [beginn, ende, vorn] : faelle)
        EXPECT_EQ(Unit().CreateWJ(beginn, ende, false, vorn), Status::Failed) << beginn.m_sJahr;
    {
        // These dates would fit, so only the write lock on the unit's record stands in the way.
        // The answer is then Locked and not Failed.
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(Record().Id().id, LockMode::Write), 0);
        EXPECT_EQ(Unit().CreateWJ({2025, 1, 1}, {2025, 12, 31}, false, false), Status::Locked);
    }
    EXPECT_THAT(Begonnen(), ElementsAre(2023, 2024));
    EXPECT_EQ(Record().m_dateBuchungsmonat, PtDate(2024, 1, 1));
    EXPECT_EQ(PtAllSet<Topf>(host.Base()).GetNum(), toepfe);
}

TEST_F(Jahre, GoWithTheUnitOfWorkThatMadeThem) {
    ASSERT_EQ(Create(2023), 0);
    {
        // Ends without a commit. Within the block 2024 is already the current year; afterwards the
        // list, the index and the posting month must all be back at 2023.
        UnitOfWork unit(host.Base());
        ASSERT_EQ(Create(2024), 0);
        EXPECT_EQ(host.Project().GetAktWJ(), 1);
    }
    EXPECT_THAT(Begonnen(), ElementsAre(2023));
    EXPECT_EQ(host.Project().GetAktWJ(), 0);
    EXPECT_EQ(Record().m_dateBuchungsmonat, PtDate(2023, 1, 1));
}

// The current year is the last open one as long as closed years stand behind; where they stand first, it
// still counts the open ones.
TEST_F(Jahre, CountTheOpenOnesForTheCurrentYear) {
    ASSERT_EQ(Create(2022, true), 0);
    EXPECT_EQ(host.Project().GetAktWJ(), 0); // as it was
    ASSERT_EQ(Create(2023) | Create(2024), 0);
    // Two open years give 2 - 1 = 1. In the list that is 2023, because the closed 2022 takes index
    // 0.
    EXPECT_EQ(host.Project().GetAktWJ(), 1);
}

TEST_F(Jahre, AreLockedMonthByMonth) {
    ASSERT_EQ(Create(2024), 0);
    TKostWJ& wj = Wj(1);
    // 0 means that no month of the year is locked, 1 that some are, and 2 that the lock reaches
    // its last month or beyond.
    const std::pair<PtDate, std::int32_t> zustaende[] = {
        {PtDate(0), 0},     {{2023, 12, 0}, 0}, {{2024, 1, 0}, 1},
        {{2024, 11, 0}, 1}, {{2024, 12, 0}, 2}, {{2025, 6, 0}, 2},
    };
    for (const auto& [geschlossenBis, zustand] : zustaende) {
        // The posting month lies behind all the locks tried here, since a lock that isn't before
        // it would be refused.
        ASSERT_EQ(Unit().SetBuMonate({2026, 1, 0}, geschlossenBis), 0);
        EXPECT_EQ(wj.ClosedState(), zustand) << geschlossenBis.m_sJahr << "-" << +geschlossenBis.m_bMonat;
        EXPECT_EQ(Wj(1, 1).ClosedState(), zustand); // they are closed for both units
    }

    ASSERT_EQ(Unit().SetBuMonate({2024, 4, 0}, {2024, 3, 0}), 0);
    EXPECT_TRUE(wj.IsErlaubteBuchungsPeriode(Periode({2024, 4, 1}), true));
    EXPECT_TRUE(wj.IsErlaubtePlanungsPeriode(Periode({2024, 12, 31}), true));
    // With false the refusal is silent, which the empty log below confirms. The refusals further
    // down pass true and log one message each, in the order of the calls.
    EXPECT_FALSE(wj.IsErlaubtePlanungsPeriode(Periode({2024, 3, 31}), false));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_FALSE(wj.IsErlaubteBuchungsPeriode(Periode({2024, 3, 31}), true));
    EXPECT_FALSE(wj.IsErlaubtePlanungsPeriode(Periode({2025, 1, 1}), true));
    EXPECT_FALSE(wj.IsErlaubtePlanungsPeriode(Periode({2024, 13, 0}), true));
    // Takes the lock away, so that the date in 2023 is refused for lying before the year and for
    // nothing else.
    ASSERT_EQ(Unit().SetBuMonate({2024, 4, 0}, PtDate(0)), 0);
    EXPECT_FALSE(wj.IsErlaubtePlanungsPeriode(Periode({2023, 12, 31}), true));
    EXPECT_THAT(host.log.Texts(), ElementsAre("Buchungsdatum liegt in gesperrter Periode.",
                                              "Buchungsdatum > Ende Wirtschaftsjahr",
                                              "Buchungsdatum Monat > Ende Wirtschaftsjahr",
                                              "Buchungsdatum < Beginn Wirtschaftsjahr"));

    // The flag 0x4 closes the year as a whole: state 3, no postings, but planning goes on. This
    // refusal adds no message even with true, so the log stays at four.
    wj.GetRecord()->m_ulFlags |= 0x4;
    EXPECT_EQ(wj.ClosedState(), 3);
    EXPECT_FALSE(wj.IsErlaubteBuchungsPeriode(Periode({2024, 6, 1}), true));
    EXPECT_TRUE(wj.IsErlaubtePlanungsPeriode(Periode({2024, 6, 1}), true));
    EXPECT_EQ(host.log.Texts().size(), 4u);
}

// Whole months are compared, together with their year. May 1 doesn't go with a posting month of
// May 1, April 1 goes with May 31, and April 2025 is later than May 2024 despite its smaller
// month. The refused third call leaves the dates of the second in place.
TEST_F(Jahre, AreClosedOnlyBeforeThePostingMonth) {
    EXPECT_EQ(Unit().SetBuMonate({2024, 5, 1}, {2024, 5, 1}), Status::Failed);
    EXPECT_EQ(Unit().SetBuMonate({2024, 5, 31}, {2024, 4, 1}), 0);
    EXPECT_EQ(Unit().SetBuMonate({2024, 5, 1}, {2025, 4, 1}), Status::Failed);
    host.Restart();
    EXPECT_EQ(Record().m_dateBuchungsmonat, PtDate(2024, 5, 31));
    EXPECT_EQ(Record().m_dateGesperrt, PtDate(2024, 4, 1));
}

TEST_F(Jahre, AreForecastFromTheEndOfAMonth) {
    ASSERT_EQ(Create(2023) | Create(2024), 0);
    ASSERT_EQ(Unit().SetDefaultNrPrognose(1, 2, 1, 1), 0); // shares the word with the mode
    // Mode 0 takes the end of the posting month, mode 1 the end of the month before it, and mode 2
    // the end of the month of the given date. So 2024-02 gives February 29 in mode 0, and 2024-01
    // gives 2023-12-31 in mode 1. A forecast date outside all years makes the evaluation date the
    // beginning of the first year.
    const struct {
        PtDate buchungsmonat;
        std::int32_t modus;
        PtDate datum, prognose, auswertung;
    } faelle[] = {
        {{2024, 2, 0}, 0, {2024, 6, 10}, {2024, 2, 29}, {2024, 2, 29}},
        {{2024, 1, 1}, 1, {2024, 6, 10}, {2023, 12, 31}, {2023, 12, 31}},
        {{2024, 1, 1}, 2, {2024, 6, 10}, {2024, 6, 30}, {2024, 6, 30}},
        {{2024, 1, 1}, 2, {2025, 12, 1}, {2025, 12, 31}, {2023, 1, 1}}, // in no year
        {PtDate(0), 1, PtDate(0), PtDate(0), {2023, 1, 1}},
    };
    for (const auto& [buchungsmonat, modus, datum, prognose, auswertung] : faelle) {
        ASSERT_EQ(Unit().SetPrognoseDatum(modus, datum), 0);
        // Written straight into the record, past the checks and the storing of SetBuMonate.
        Record().m_dateBuchungsmonat = buchungsmonat;
        PtDate out{0};
        EXPECT_EQ(Unit().GetPrognoseDatum(out), modus);
        EXPECT_EQ(out, prognose) << +out.m_bMonat;
        // The mode was set at unit 0 and the date is asked of unit 1, so the setting has to reach
        // both.
        EXPECT_EQ(Unit(1).GetAuswertungsdatum(out), 0);
        EXPECT_EQ(out, auswertung) << +out.m_bMonat;
    }
    EXPECT_EQ(Unit().SetPrognoseDatum(-1, PtDate(0)), Status::Failed);
    std::uint32_t kst = 0, zeile = 0;
    std::int32_t trend = 0, zweiter = 0;
    Unit().GetDefaultNrPrognose(kst, zeile, trend, zweiter);
    // The numbers set at the top must have survived all the changes of mode.
    EXPECT_TRUE(trend && zweiter);
}

TEST_F(Jahre, TellWhichCarryForwardIsOutOfDate) {
    EXPECT_EQ(Unit().ClearCacheMap() + Unit().EmptyCacheIfNeeded(), 0);
    ASSERT_EQ(Create(2023) | Create(2024) | Create(2025, true), 0);
    // Replaces the whole flag word: 0x2 says that the carry forward is up to date, and 0x4 keeps
    // the third year closed. Other flags of the record are lost.
    const auto mark = [&](bool erstes, bool zweites, bool drittes) {
        const bool aktuell[] = {erstes, zweites, drittes};
        for (std::int32_t i = 0; i < 3; ++i)
            Wj(i + 1).GetRecord()->m_ulFlags = (aktuell[i] ? 0x2 : 0) | (i == 2 ? 0x4 : 0);
    };
    mark(true, true, true);
    EXPECT_EQ(Unit().ClearCacheMap(), 0);
    mark(true, false, false);
    // The answer is the number of the first year that is out of date, here 2 although year 3 is
    // too.
    EXPECT_EQ(Unit().ClearCacheMap(), 2);
    EXPECT_EQ(Unit().EmptyCacheIfNeeded(), 2);
    mark(true, true, false);
    EXPECT_EQ(Unit().ClearCacheMap(), 3);
    EXPECT_EQ(Unit().EmptyCacheIfNeeded(), 0); // nothing follows the last year
    // With 0x8 at the project the last year counts as well, so the same marks now give 3 instead
    // of 0.
    host.Project().GetRecord()->m_ulFlags |= 0x8;
    EXPECT_EQ(Unit().EmptyCacheIfNeeded(), 3);

    // Postings only care where an open year follows, which may change at any time.
    Wj(1).SetVortragUpToDateForIst(false);
    Wj(2).SetVortragUpToDateForIst(false);
    // Only year 1 has an open year behind it, so only its call takes effect. Year 2 is followed by
    // the closed third and keeps its true; year 3 has none behind it and keeps its false.
    Wj(3).SetVortragUpToDateForIst(true);
    EXPECT_FALSE(Wj(1).IsVortragUpToDate());
    EXPECT_TRUE(Wj(2).IsVortragUpToDate());
    EXPECT_FALSE(Wj(3).IsVortragUpToDate());
    // Opens year 3, and the same call that year 2 ignored before now marks it as out of date.
    Wj(3).GetRecord()->m_ulFlags = 0;
    Wj(2).SetVortragUpToDateForIst(false);
    EXPECT_FALSE(Wj(2).IsVortragUpToDate());

    // A return of 0 is no proof of a change: year 1 still counts as out of date after this true.
    EXPECT_EQ(Wj(1).SetAndStoreVortragUpToDate(true), 0);
    EXPECT_FALSE(Wj(1).IsVortragUpToDate());
}

TEST_F(Jahre, KeepTheirLiquidity) {
    ASSERT_EQ(Create(2024), 0);
    Liquiditaetswerte werte;
    werte.kreditlimit[0] = 5000;
    werte.kontokorrent[11] = -250.5;
    {
        // The other login lives only in this block, and once it is gone the same call succeeds.
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(Wj(1).GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_EQ(Wj(1).SetLiquiditaet(werte), Status::Locked);
    }
    EXPECT_EQ(Wj(1).SetLiquiditaet(werte), 0);
    host.Restart();
    EXPECT_EQ(Wj(1).GetLiquiditaet(), werte);
    werte.kreditlimit[0] = 0;
    EXPECT_EQ(Wj(1).SetLiquiditaet(werte), 0);
    // kontokorrent[11] is written as M12 and kreditlimit[0] as M0. A limit set back to 0 stays in
    // the text as 0.00, while values that were never set don't appear.
    EXPECT_THAT(Wj(1).GetRecord()->m_mapPropDataExt, ElementsAre(testing::Pair(2, "M12=-250.50;M0=0.00")));
}

TEST_F(Jahre, KeepSharesAndSeasonalCurves) {
    ASSERT_EQ(Create(2024), 0);
    const double anteile[12] = {10, 20, 0, 0, 0, 0, 0, 0, 0, 0, 0, 70};
    ASSERT_EQ(Wj(1).SetVerteilungsSchluessel(anteile, 0), 0);
    ASSERT_EQ(Wj(1).SetVerteilungsSchluessel(anteile, 205), 0);
    ASSERT_EQ(Wj(1).SaveSaisonkurveWJ(anteile, 4711, 204), 0);
    {
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(Wj(1).GetRecord()->Id().id, LockMode::Write), 0);
        // Null would change the shares under 205, but the lock stops it. The 70 read after the
        // restart shows that the old shares are still there.
        EXPECT_NE(Wj(1).SetVerteilungsSchluessel(nullptr, 205), 0);
        EXPECT_THAT(host.log.Texts(), ElementsAre("Kann Wirtschaftsjahr nicht sperren!"));
        EXPECT_EQ(Wj(1).SaveSaisonkurveWJ(anteile, 1, 204), Status::Locked);
    }
    host.Restart();
    for (const std::int32_t code : {0, 205}) {
        // Starts at 1, so that both the 70 and the 0 must have been written. Index 11 is the last
        // month, and 12 behind it gives 0 instead of a read past the end.
        double anteil = 1;
        Wj(1).GetVerteilungsSchluessel(anteil, 11, code);
        EXPECT_EQ(anteil, 70);
        Wj(1).GetVerteilungsSchluessel(anteil, 12, code);
        EXPECT_EQ(anteil, 0);
    }
    double werte[12] = {}, rest = 0;
    EXPECT_EQ(Wj(1).LoadSaisonkurveWJ(werte, rest, 204), 0);
    EXPECT_EQ(werte[1], 20);
    EXPECT_EQ(rest, 4711);
    EXPECT_NE(Wj(1).LoadSaisonkurveWJ(werte, rest, 304), 0);
}

TEST_F(Jahre, GiveTheirOwnAccountRangesUp) {
    ASSERT_EQ(Create(2023) | Create(2024), 0);
    ASSERT_EQ(Wj(2).SetKontoZuordnung(true), 0);
    // One range each for year 1, year 2 and the unit, so the counts below show whose were removed.
    for (const std::uint32_t topf : {Wj(1).TopfId(), Wj(2).TopfId(), Unit().TopfId()}) {
        const auto bereich = MakeRef<KostKontenbereich>(host.Base());
        bereich->m_ulTopfKostKreis = topf;
        ASSERT_EQ(bereich->Store(), 0);
    }
    // Asking for what already holds must leave all three ranges alone. Giving the assignment up
    // removes only the one of year 2: 3 - 1 = 2.
    EXPECT_EQ(Wj(2).SetKontoZuordnung(true), 0);
    EXPECT_EQ(PtAllSet<KostKontenbereich>(host.Base()).GetNum(), 3);
    EXPECT_EQ(Wj(2).SetKontoZuordnung(false), 0);
    host.Restart();
    EXPECT_FALSE(Wj(2).HasKontoZuordnung());
    EXPECT_EQ(PtAllSet<KostKontenbereich>(host.Base()).GetNum(), 2);
}

TEST_F(Jahre, CountValuesAndVouchers) {
    ASSERT_EQ(Create(2023) | Create(2024, true), 0);
    for (const std::int32_t kst : {1, 2}) {
        Ref<TKostStelle> stelle;
        ASSERT_EQ(Unit().GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), kst), 0);
        Ref<TKostWerteKSt> werte;
        ASSERT_EQ(
            Wj(1).GetWerteContent()->LockQZWerteKSt(static_cast<std::uint32_t>(kst), werte.Out(), false), 0);
        // Both cost centres get values, but only the second a carry forward. That is what tells
        // them apart in IsVortragPerKSt below; cost centre 3 was never created and answers false
        // too.
        if (kst == 2) {
            ASSERT_EQ(werte->SetVortrag(10, Wertindex::Ist, {99}), 0);
        }
        ASSERT_EQ(werte->Speichere(), 0);
        ASSERT_EQ(werte->UnLockObject(), 0);
    }
    // Two batches go to year 1 and one to year 2, with two vouchers in each. The statistics of
    // year 1 must therefore count 2 * 2 = 4 and leave out the other two.
    for (const std::int32_t nummer : {1, 1, 2}) {
        const auto stapel = MakeRef<KostBuchungsStapel>(host.Base());
        stapel->m_TopfIDWJ = Wj(nummer).TopfId();
        for (int i = 0; i < 2; ++i) {
            const auto beleg = MakeRef<KostBeleg>(host.Base());
            ASSERT_EQ(beleg->Store(), 0);
            stapel->m_setKostBelege.Append(*beleg);
        }
        ASSERT_EQ(stapel->Store(), 0);
    }
    std::int32_t werte = 0, zustand = 0, belege = 0;
    EXPECT_EQ(Wj(1).GetStatistik(1, werte, zustand, belege), 0);
    EXPECT_EQ(werte, 2);
    EXPECT_EQ(zustand, 3);
    EXPECT_EQ(belege, 4);
    EXPECT_FALSE(Wj(1).IsVortragPerKSt(1));
    EXPECT_TRUE(Wj(1).IsVortragPerKSt(2));
    EXPECT_FALSE(Wj(1).IsVortragPerKSt(3));
}
