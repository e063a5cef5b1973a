/*
 * Fills lists, a map by number and chart data and reads them back. The plain list holds addresses
 * that the test owns and is walked forwards, backwards and by index, since its links must agree in
 * both directions. The sorted list owns its items and deletes them, which a counter of living
 * items proves. Positions are handles that GetNext and GetPrev move on until they are null.
 */
#include "utilbox/graphlist.h"
#include "utilbox/maplong.h"
#include "utilbox/ptrlist.h"

#include <gmock/gmock.h>

#include <array>
#include <vector>

using testing::ElementsAre;

namespace {

class Lists : public testing::Test {
protected:
    std::array<int, 6> konten{0, 1, 2, 3, 4, 5};
    TPtrList list;

    // The list as it reads forwards, checked against all other ways to walk it.
    std::vector<int> Walked() const {
        std::vector<int> forwards;
        for (const int* konto : list.As<int>()) forwards.push_back(*konto);

        std::vector<int> backwards;
        for (auto position = list.GetTailPosition(); position;)
            backwards.insert(backwards.begin(), *static_cast<int*>(list.GetPrev(position)));
        EXPECT_EQ(backwards, forwards);

        std::vector<int> numbered;
        // FindIndex answers null one past the last entry, which ends the loop.
        for (std::int32_t i = 0; auto position = list.FindIndex(i); ++i)
            numbered.push_back(*static_cast<int*>(list.GetAt(position)));
        EXPECT_EQ(numbered, forwards);
        EXPECT_EQ(list.GetCount(), static_cast<std::int32_t>(forwards.size()));
        return forwards;
    }
};

TEST_F(Lists, EntriesAreFoundByEveryWayAfterEachChange) {
    EXPECT_THAT(Walked(), ElementsAre());
    EXPECT_EQ(list.RemoveHead(), nullptr);

    // This position is used again below after inserts around it and removals elsewhere, so it must
    // stay valid.
    const auto two = list.AddTail(&konten[2]);
    list.AddTail(&konten[4]);
    EXPECT_THAT(Walked(), ElementsAre(2, 4));
    list.AddHead(&konten[0]);
    list.AddTail(&konten[5]);
    EXPECT_THAT(Walked(), ElementsAre(0, 2, 4, 5));
    list.InsertAfter(two, &konten[3]);
    list.InsertBefore(two, &konten[1]);
    EXPECT_THAT(Walked(), ElementsAre(0, 1, 2, 3, 4, 5));

    list.RemoveAt(list.Find(&konten[3]));
    EXPECT_THAT(Walked(), ElementsAre(0, 1, 2, 4, 5));
    EXPECT_EQ(list.RemoveHead(), &konten[0]);
    EXPECT_EQ(list.RemoveTail(), &konten[5]);
    EXPECT_THAT(Walked(), ElementsAre(1, 2, 4));
    // Replaces the entry at its place: 1, 2, 4 becomes 1, 3, 4, and konten[2] is no longer found.
    list.SetAt(two, &konten[3]);
    EXPECT_THAT(Walked(), ElementsAre(1, 3, 4));
    EXPECT_EQ(list.Find(&konten[2]), nullptr);

    list.RemoveAll();
    EXPECT_THAT(Walked(), ElementsAre());
}

TEST_F(Lists, NumbersTravelAsEntriesInFullWidth) {
    for (std::uint32_t number : {0u, 4711u, 0xFFFFFFFFu}) list.AddNumber(number);
    std::vector<std::uint32_t> numbers;
    // The loop ends on the position, not on the entry: the number 0 is an entry too.
    for (auto position = list.GetHeadPosition(); position; list.GetNext(position))
        numbers.push_back(list.NumberAt(position));
    EXPECT_THAT(numbers, ElementsAre(0u, 4711u, 0xFFFFFFFFu));
}

// Stands behind another base, so that a careless cast shows.
struct Named {
    virtual ~Named() = default;
    int arrival = 0;
};
// TSortableItem is the second base, so its part does not start at the address of the whole object.
struct Kommentar : Named, TSortableItem {
    Kommentar(int arrived, int key1, int key30, int& living)
        : period(key1)
        , row(key30)
        , m_living(living) {
        arrival = arrived;
        ++m_living;
    }
    ~Kommentar() override { --m_living; }
    // Key 30 compares rows, another key periods. The difference of two comparisons yields -1, 0 or
    // 1 without the overflow a subtraction could cause. An item of another type counts as equal.
    int Compare(const TSortableItem* other, std::int32_t key) const override {
        const auto* that = dynamic_cast<const Kommentar*>(other);
        if (!that) return 0;
        return key == 30 ? (row > that->row) - (row < that->row)
                         : (period > that->period) - (period < that->period);
    }

    int period;
    int row;

private:
    int& m_living;
};

TEST(SortList, ItemsStandByTheKeyOfTheListAndThenByArrival) {
    // By key 1 the periods 7, 3, 7, 1, 3 put arrival 3 first, then 1 and 4, then 0 and 2. By key
    // 30 the rows 20, 20, 10, 20, 30 put 2 first, then 0, 1 and 3, then 4.
    struct {
        std::int32_t key;
        std::vector<int> arrivals;
    } const cases[] = {{1, {3, 1, 4, 0, 2}}, {30, {2, 0, 1, 3, 4}}};
    for (const auto& [key, arrivals] : cases) {
        int living = 0;
        {
            TPtrSortList list(key);
            list.AddSorted(new Kommentar(0, 7, 20, living));
            list.AddSorted(new Kommentar(1, 3, 20, living));
            list.AddSorted(new Kommentar(2, 7, 10, living));
            list.AddSorted(new Kommentar(3, 1, 20, living));
            list.AddSorted(new Kommentar(4, 3, 30, living));
            std::vector<int> found;
            for (const Kommentar* item : list.As<Kommentar>()) found.push_back(item->arrival);
            EXPECT_EQ(found, arrivals) << "key " << key;
            auto last = list.GetTailPosition();
            EXPECT_EQ(dynamic_cast<Kommentar*>(list.GetPrev(last))->arrival, arrivals.back());
            EXPECT_EQ(living, 5);
        }
        EXPECT_EQ(living, 0) << "the list owns its items";
    }
}

TEST(MapLong, HoldsPointersByNumber) {
    int wert = 0;
    TMapLong map;
    map.Set(0xFFFFFFFF, &wert);
    map.Set(7, nullptr);
    // Replaces the null stored for 7, so two keys are counted, not three.
    map.Set(7, &wert);
    EXPECT_EQ(map.GetCount(), 2);
    EXPECT_EQ(map.Find(7), &wert);
    EXPECT_TRUE(map.Remove(7));
    EXPECT_FALSE(map.Remove(7));
    EXPECT_EQ(map.Find(7), nullptr);
    for (auto [key, value] : map) EXPECT_EQ(key, 0xFFFFFFFF);
}

TEST(GraphList, AnswersOnlyWhatWasSet) {
    TGraphList chart;
    // Sets point 2 of series 1. Counts are the highest index plus one: point 2 gives 3 points, and
    // the legend of series 3 gives 4 series.
    chart.SetValue(2, 12.5, "Mrz 2024", 1);
    chart.SetLegend(3, "Ist");
    EXPECT_EQ(chart.GetPointCount(), 3);
    EXPECT_EQ(chart.GetSeriesCount(), 4);
    EXPECT_EQ(chart.GetLegend(3), "Ist");
    EXPECT_EQ(chart.GetLegend(1), "");

    double value = 0;
    PtString label;
    EXPECT_EQ(chart.GetValue(2, 1, value, label), Status::Done);
    EXPECT_EQ(value, 12.5);
    EXPECT_EQ(label, "Mrz 2024");
    // Point 1 lies within the count but was not set.
    EXPECT_EQ(chart.GetValue(1, 1, value, label), Status::Failed);
}

} // namespace
