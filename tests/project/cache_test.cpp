#include "project/cache.h"

#include <gmock/gmock.h>

#include <map>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Counts how many of them live.
struct Zeile : TObject {
    static inline int living = 0;
    Zeile() { ++living; }
    ~Zeile() override { --living; }
};

bool Holds(TCache& cache, std::int32_t key) {
    Ref<TObject> object;
    return cache.GetObj(key, object.Out());
}

} // namespace

TEST(Cache, HandsOutWhatItKeeps) {
    TCache cache;
    const auto first = MakeRef<Zeile>(), second = MakeRef<Zeile>();
    cache.CacheObj(100, first.Get());
    cache.CacheObj(100, second.Get());
    Ref<Zeile> found;
    EXPECT_TRUE(cache.GetObj(100, found.OutObject()));
    EXPECT_EQ(found, first);

    TObject* out = second.Get();
    EXPECT_FALSE(cache.GetObj(101, out));
    EXPECT_EQ(out, second.Get()) << "a miss touched it";
}

TEST(Cache, HoldsItsObjectsUntilItIsToldToGiveThemUp) {
    TCache cache;
    for (std::int32_t key = 1; key <= 1000; ++key) cache.CacheObj(key, MakeRef<Zeile>().Get());
    EXPECT_EQ(Zeile::living, 1000) << "without limit nothing goes";
    cache.DelObj(7);
    cache.DelObj(7);
    EXPECT_FALSE(Holds(cache, 7));
    EXPECT_EQ(Zeile::living, 999);
    cache.Clear();
    EXPECT_EQ(Zeile::living, 0);
    cache.CacheObj(7, MakeRef<Zeile>().Get());
    EXPECT_TRUE(Holds(cache, 7));
}

// The hits of the oldest objects decide; the others have none.
TEST(Cache, AFullOneGivesUpTheLeastWantedOfItsOlderQuarter) {
    struct Case {
        std::int32_t capacity;
        std::vector<int> hits;
        std::int32_t gone;
    };
    const Case cases[] = {
        {4, {}, 1},           // nobody asked for any
        {8, {3, 1, 1, 0}, 2}, // the fourth lies outside the quarter
        {8, {3, 0}, 2},
        {12, {2, 2, 2}, 1}, // among equals the oldest
        {16, {3, 2, 0, 0}, 3},
        {3, {5, 5, 5}, 1}, // too few for a quarter
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(testing::PrintToString(each.hits));
        TCache cache(each.capacity);
        const auto add = [&](std::int32_t key) { cache.CacheObj(key, MakeRef<Zeile>().Get()); };
        // A hit makes an object the latest, so all are touched in their order after the last one was.
        for (std::int32_t key = 1; key <= each.capacity; ++key) {
            add(key);
            if (key > std::ssize(each.hits)) continue;
            for (int hit = 0; hit < each.hits[static_cast<std::size_t>(key - 1)]; ++hit) add(key);
        }
        add(100);
        EXPECT_EQ(Zeile::living, each.capacity);
        EXPECT_FALSE(Holds(cache, each.gone));
        EXPECT_TRUE(Holds(cache, 100));
    }
}

TEST(Cache, WhatWasAskedForLastIsNotTheOldest) {
    TCache cache(3);
    for (const std::int32_t key : {1, 2, 3}) cache.CacheObj(key, MakeRef<Zeile>().Get());
    EXPECT_TRUE(Holds(cache, 1));
    cache.CacheObj(4, MakeRef<Zeile>().Get());
    EXPECT_TRUE(Holds(cache, 1));
    EXPECT_FALSE(Holds(cache, 2));
}
