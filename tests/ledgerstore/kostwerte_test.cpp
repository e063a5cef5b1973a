/*
 * Exercises the stored values and comments of a cost centre against a real database file. Records
 * are filled in memory, stored, and mostly read back after Reopen(), so that the result comes from
 * the file and not from objects still loaded. The first fixture covers amounts by row, kind and
 * period with their change stamps, the second covers comments by row, period and simulation.
 */
#include "database.h"

#include "ledgerstore/kostwerte.h"
#include "utilbox/clock.h"

#include <cstdio>
#include <numeric>

constexpr std::uint32_t Wj = 7, Loehne = 4100, Miete = 4200;
// Kinds come in groups: variable follows fixed by 1 and quantity by 2, so PlanMenge is 16 + 2.
// Periods 0 to 11 are the months and 12 is the carry-forward, which makes 13 invalid.
constexpr std::uint16_t IstFix = 0, IstVariabel = 1, PlanFix = 16, PlanMenge = 18, Vortrag = 12;

class Werte : public Database {
protected:
    // Exists in memory until the test calls Store(). Year and cost centre have to be set before
    // that, since Stored() searches by both.
    Ref<KostWerteKSt> NewWerte(std::uint32_t kst) {
        auto werte = MakeRef<KostWerteKSt>(*m_base);
        werte->m_ulTopfWj = Wj;
        werte->m_ulKSt = kst;
        return werte;
    }
    Ref<KostWerteKSt> Stored(std::uint32_t kst) { return Find<KostWerteKSt>("KostWerteKStIndex", Wj, kst); }
    // GetNextKoA takes the current row and writes the next one into the same variable; the walk
    // ends with the first status that is not Ok. Each row appears once, however many kinds it has.
    static std::vector<std::uint32_t> Rows(const KostWerteKSt& werte) {
        std::vector<std::uint32_t> rows;
        std::uint32_t row = 0;
        for (Status found = werte.GetFirstKoA(row); found.Ok(); found = werte.GetNextKoA(row, row))
            rows.push_back(row);
        return rows;
    }
};

TEST_F(Werte, AreReadAsTheyWereWritten) {
    const double plan[] = {10, 20, 30};
    {
        const auto werte = NewWerte(100);
        werte->SetValue(Loehne, IstFix, 0, 100.25, false, "meier", 0);
        // The flag true adds to what is there, 100.25 + 50 = 150.25, whereas false replaces it.
        werte->SetValue(Loehne, IstFix, 0, 50, true, "meier", 0);
        werte->SetValue(Loehne, IstFix, Vortrag, 7, true, "meier", 0);
        werte->SetValueRange(Miete, PlanFix, plan, 3, "meier", 0);
        // Ranges replace instead of adding: 10, 20, 30 becomes 20, 20, 30, because one value is
        // written from the second element on.
        werte->SetValueRange(Miete, PlanFix, plan + 1, 1, "meier", 0);
        werte->SetValue(Miete, PlanFix + 16, 4, 0.002, false, "meier", 0); // an entered zero stays one
        ASSERT_EQ(werte->Store(), 0);
    }
    Reopen();
    const auto werte = Stored(100);
    // Status 0 with value 0 means that the kind exists but this period is empty, status 1 that the
    // row has no such kind. An invalid period gives Failed.
    const struct {
        std::uint32_t zeile;
        std::uint16_t art, periode;
        std::int32_t status;
        double wert;
    } cases[] = {
        {Loehne, IstFix, 0, 0, 150.25},
        {Loehne, IstFix, 1, 0, 0},
        {Loehne, IstFix, Vortrag, 0, 7},
        {Loehne, IstVariabel, 0, 1, 0},
        {Miete, PlanFix, 0, 0, 20},
        {Miete, PlanFix, 2, 0, 30},
        {Miete, PlanFix + 16, 4, 0, 0.002},
        {Miete, IstFix, 0, 1, 0},
        {Miete, PlanFix, 13, Status::Failed, 0},
    };
    for (const auto& c : cases) {
        // Starts at -1 to show that the value is set to 0 even where the status is not 0.
        double wert = -1;
        EXPECT_EQ(werte->GetValue(wert, c.zeile, c.art, c.periode), c.status) << c.zeile << " " << c.art;
        EXPECT_EQ(wert, c.wert) << c.zeile << " " << c.art << " " << c.periode;
    }
    // Filled with ones, so that a range left untouched would not add up to 0.
    KostZeileWert::Werte range = {1, 1, 1};
    EXPECT_EQ(werte->GetValueRange(range, Miete, IstFix), 1);
    EXPECT_EQ(std::accumulate(std::begin(range), std::end(range), 0.0), 0);
    EXPECT_EQ(werte->GetValueRange(range, Miete, PlanFix), 0);
    EXPECT_EQ(std::accumulate(std::begin(range), std::end(range), 0.0), 70);
}

TEST_F(Werte, TakeOthersBesideThoseThatNobodyHasReadYet) {
    {
        const auto werte = NewWerte(100);
        werte->SetValue(Miete, IstFix, 0, 700, false, "meier", 0);
        ASSERT_EQ(werte->Store(), 0);
    }
    // One row sorts before the stored one and one after it. Each is added to a freshly opened
    // record whose other rows have not been asked for, and storing must not lose those.
    for (const std::uint32_t zeile : {Loehne, Miete + 1}) {
        Reopen();
        const auto werte = Stored(100);
        werte->SetValue(zeile, IstFix, 0, zeile, false, "meier", 0);
        ASSERT_EQ(werte->Store(), 0);
    }
    Reopen();
    EXPECT_EQ(Rows(*Stored(100)), (std::vector{Loehne, Miete, Miete + 1}));
}

TEST_F(Werte, TellWhoWroteThemLast) {
    const auto werte = NewWerte(100);
    // The call without a date takes its change date from this clock.
    const FixedClock today({2024, 5, 6});
    werte->SetValue(Loehne, PlanFix, 0, 1, false, "meier", 4, {2024, 1, 2});
    werte->SetValue(Loehne, PlanMenge, 0, 3, false, "schulz", 2);
    werte->SetValue(Loehne, PlanFix, 1, 2, false, "meier", 0, {2024, 2, 3});

    KostZeileWert::Werte fix, variabel, menge;
    KostZeileWert stempel;
    ASSERT_EQ(werte->GetExtValueRange(fix, variabel, menge, Loehne, PlanFix, &stempel), 0);
    EXPECT_EQ(fix[1], 2);
    EXPECT_EQ(variabel[0], 0);
    EXPECT_EQ(menge[0], 3);
    EXPECT_EQ(stempel.m_strChangeUser, "schulz");
    EXPECT_EQ(stempel.m_sAenderungsart, 2);
    // The stamp is the latest among the kinds of the row: the quantity was changed on 6 May, the
    // fixed amount on 3 February.
    EXPECT_EQ(stempel.m_dateChangeDate, PtDate(2024, 5, 6));
    // A second write keeps the creation date, but replaces the change date and the kind of change,
    // here 4 by 0.
    EXPECT_EQ(werte->m_setZeileWert[0].m_dateCreateDate, PtDate(2024, 1, 2));
    EXPECT_EQ(werte->m_setZeileWert[0].m_dateChangeDate, PtDate(2024, 2, 3));
    EXPECT_EQ(werte->m_setZeileWert[0].m_sAenderungsart, 0);

    // With no entry for the row the amounts become 0, and the stamp, which still held "schulz", is
    // emptied too.
    EXPECT_EQ(werte->GetExtValueRange(fix, variabel, menge, Miete, PlanFix, &stempel), 1);
    EXPECT_EQ(fix[1] + menge[0], 0);
    EXPECT_TRUE(stempel.m_strChangeUser.IsEmpty());
}

// What a year brings along must not make everybody forget who planned.
TEST_F(Werte, TellWhoPlannedWhateverIsCarriedForward) {
    const auto werte = NewWerte(100);
    werte->SetValue(Loehne, PlanFix, 0, 1, false, "meier", 4, {2024, 1, 2});
    EXPECT_FALSE(werte->HasValue(Vortrag));
    werte->SetVortrag(Loehne, PlanFix, 500);
    werte->SetVortrag(Miete, PlanFix, 300);
    EXPECT_TRUE(werte->HasValue(Vortrag));
    // SetVortrag leaves an existing stamp alone; an entry that it has to create gets no user at
    // all.
    EXPECT_EQ(werte->m_setZeileWert[0].m_strChangeUser, "meier");
    EXPECT_EQ(werte->m_setZeileWert[0].m_dateChangeDate, PtDate(2024, 1, 2));
    EXPECT_TRUE(werte->m_setZeileWert[1].m_strChangeUser.IsEmpty());
}

TEST_F(Werte, LeaveOneByOne) {
    {
        const auto werte = NewWerte(100);
        // The rows are entered out of order and include the largest 32-bit number, so the walk in
        // Rows() must neither depend on the order of entry nor compute the next row as row + 1.
        for (const std::uint32_t zeile : {Miete, Loehne, 5000u, 0xFFFFFFFFu}) {
            for (const std::uint16_t art : {IstFix, PlanFix}) werte->SetValue(zeile, art, 0, 1, false, "", 0);
        }
        ASSERT_EQ(werte->Store(), 0);
        EXPECT_EQ(Rows(*werte), (std::vector<std::uint32_t>{Loehne, Miete, 5000, 0xFFFFFFFF}));
        // A row disappears with its last kind. PlanMenge was never entered, and deleting it
        // changes nothing.
        for (const std::uint16_t art : {IstFix, PlanFix, PlanMenge}) werte->DeleteEntry(Miete, art);
        // IstFix of the same row stays, so the row does as well.
        werte->DeleteEntry(Loehne, PlanFix);
        ASSERT_EQ(werte->Store(), 0);
    }
    Reopen();
    const auto werte = Stored(100);
    EXPECT_EQ(Rows(*werte), (std::vector<std::uint32_t>{Loehne, 5000, 0xFFFFFFFF}));
    EXPECT_TRUE(werte->HasData(Loehne, IstFix));
    EXPECT_FALSE(werte->HasData(Loehne, PlanFix));
    EXPECT_FALSE(werte->HasData(Miete, IstFix));
    EXPECT_TRUE(Rows(*NewWerte(1)).empty());
}

TEST_F(Werte, CanBeSummedByAnyProgramThatReadsTheFile) {
    for (const std::uint32_t kst : {100u, 200u}) {
        const auto werte = NewWerte(kst);
        werte->SetValue(Loehne, IstFix, 0, kst, false, "meier", 0);
        werte->SetValue(Miete, IstFix, 0, 0.5, false, "meier", 0);
        werte->SetValue(Miete, PlanFix, 0, 1000, false, "meier", 0);
        ASSERT_EQ(werte->Store(), 0);
    }
    // Needs the sqlite3 program on the machine. m_wArt = 0 is IstFix, which keeps the planned 1000
    // out: 100 + 200 = 300 and 0.5 + 0.5 = 1.
    const std::string command = "sqlite3 '" + File() +
                                "' \"SELECT m_ulZeile, sum(m_dWerte_0) FROM KostWerteKSt"
                                " JOIN KostWerteKSt_m_setZeileWert ON owner = id"
                                " WHERE m_ulTopfWj = 7 AND m_wArt = 0 GROUP BY m_ulZeile\"";
    std::FILE* const answer = popen(command.c_str(), "r");
    ASSERT_TRUE(answer);
    char text[200];
    // One byte is held back for the terminating zero that the comparison needs.
    text[std::fread(text, 1, sizeof text - 1, answer)] = 0;
    EXPECT_EQ(pclose(answer), 0);
    EXPECT_STREQ(text, "4100|300.0\n4200|1.0\n");
}

class Kommentare : public Database {
protected:
    static constexpr std::int32_t Changed = 0, Unchanged = 1, NothingLeft = 2;

    Kommentare() {
        m_record = MakeRef<KostKommentare>(*m_base);
        m_record->m_ulTopfWj = Wj;
        m_record->m_ulKSt = 100;
    }
    ~Kommentare() override { m_record.Clear(); }

    // One line per comment, "row/period/simulation text". The three numbers are also the position
    // from which GetNext continues, so the loop must not change them.
    std::string All() const {
        PtString text;
        std::uint32_t koa, periode, simulation;
        std::string all;
        for (Status found = m_record->GetFirst(text, koa, periode, simulation); found.Ok();
             found = m_record->GetNext(text, koa, periode, simulation))
            all += std::to_string(koa) + "/" + std::to_string(periode) + "/" + std::to_string(simulation) +
                   " " + text.Utf8() + "\n";
        return all;
    }

    Ref<KostKommentare> m_record;
};

TEST_F(Kommentare, AreKeptByRowPeriodAndSimulation) {
    EXPECT_EQ(m_record->SetKommentar("Umzug", Miete, 3, 0), Changed);
    EXPECT_EQ(m_record->SetKommentar("Streik", Loehne, 13, 1), Changed);
    EXPECT_EQ(m_record->SetKommentar("Umzug", Miete, 3, 0), Unchanged);
    // An empty text deletes; where there was no comment, nothing changes.
    EXPECT_EQ(m_record->SetKommentar("", Miete, 4, 0), Unchanged);
    EXPECT_EQ(m_record->SetKommentar("größer", Miete, 3, 1), Changed);
    ASSERT_EQ(m_record->Store(), 0);
    // The record belongs to the database that Reopen() closes, so it is released first.
    m_record.Clear();
    Reopen();
    m_record = Find<KostKommentare>("KostKommentareIndex", Wj, 100u);
    ASSERT_TRUE(m_record);
    // The order is by row, then period, then simulation, not by time of entry.
    EXPECT_EQ(All(), "4100/13/1 Streik\n4200/3/0 Umzug\n4200/3/1 größer\n");

    PtString text;
    EXPECT_EQ(m_record->GetKommentar(text, Miete, 3, 1), 0);
    EXPECT_EQ(text, "größer");
    // A missing comment gives 1 and empties the text, which still held "größer".
    EXPECT_EQ(m_record->GetKommentar(text, Miete, 3, 2), 1);
    EXPECT_TRUE(text.IsEmpty());
}

TEST_F(Kommentare, SayWhenNothingIsLeft) {
    // An empty record answers NothingLeft even though this call removed nothing.
    EXPECT_EQ(m_record->SetKommentar("", Miete, 3, 0), NothingLeft);
    EXPECT_EQ(m_record->SetKommentar("Plan", Miete, 3, 1), Changed);
    EXPECT_EQ(m_record->SetKommentar("Variante", Loehne, 3, 2), Changed);
    EXPECT_EQ(m_record->SetAenderungsdaten({2004, 1, 2}, "*meier", Miete, 1), Changed);
    EXPECT_EQ(m_record->SetAenderungsdaten({2004, 1, 2}, "*meier", Miete, 1), Unchanged);

    PtDate datum{0};
    PtString user;
    EXPECT_EQ(m_record->GetAenderungsdaten(datum, user, Miete, 1), 0);
    EXPECT_EQ(datum, PtDate(2004, 1, 2));
    EXPECT_EQ(user, "*meier");

    EXPECT_EQ(m_record->DeleteEntriesSimulation(3), Unchanged);
    // Simulation numbers are one higher than alternatives, so 2 removes the comment of simulation
    // 2 and the change data stored under alternative 1. The comment of simulation 1 stays.
    EXPECT_EQ(m_record->DeleteEntriesSimulation(2), Changed); // alternative 1, with its change data
    EXPECT_EQ(m_record->GetAenderungsdaten(datum, user, Miete, 1), 1);
    EXPECT_EQ(All(), "4200/3/1 Plan\n");
    // The only comment of this row went with simulation 2, so there is nothing more to delete; the
    // next call removes the last comment of all.
    EXPECT_EQ(m_record->DeleteEntriesKoA(Loehne), Unchanged);
    EXPECT_EQ(m_record->DeleteEntriesKoA(Miete), NothingLeft);
}
