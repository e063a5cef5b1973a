// Runs every comparison that has a limit and prints a line for each: name, measured ratio, limit, and the
// milliseconds that an iteration of ours and of the other side took. Fails where a limit is missed. Arguments
// choose comparisons by a part of their name.

#include "comparison.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string_view>
#include <vector>

namespace {

struct Entry {
    std::string name;
    double limit;
    std::function<Side()> ours;
    std::function<Side()> other; // none: the limit is in nanoseconds
};

std::vector<Entry>& Entries() {
    static std::vector<Entry> entries;
    return entries;
}

struct BestTime {
    double seconds = 0; // of the quickest run
    double items = 1;

    double Item() const { return seconds / items; }
};

// Only the quickest run counts: whatever else the machine does makes others longer, and so do cold files and
// memory that is touched for the first time.
void Measure(const std::function<Side()>& make, BestTime& best) {
    constexpr double enough = 0.2;
    const Side side = make();
    for (double spent = 0; spent < enough;) {
        if (side.prepare) side.prepare();
        const auto start = std::chrono::steady_clock::now();
        side.run();
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        spent += time.count();
        if (best.seconds == 0 || time.count() < best.seconds) best = {time.count(), side.items};
    }
}

bool Holds(const Entry& entry) {
    constexpr int repetitions = 5;
    BestTime ours, other;
    for (int i = 0; i < repetitions; ++i) {
        Measure(entry.ours, ours);
        if (entry.other) Measure(entry.other, other);
    }
    const double measured = ours.Item() / (entry.other ? other.Item() : 1e-9);
    const bool holds = measured <= entry.limit;
    std::printf("%-64s %8.2f %8.2f %-5s %10.2f", entry.name.c_str(), measured, entry.limit,
                entry.other ? "times" : "ns", ours.seconds * 1e3);
    if (entry.other) std::printf(" %10.2f", other.seconds * 1e3);
    std::puts(holds ? "" : "   MISSED");
    std::fflush(stdout);
    return holds;
}

} // namespace

Comparison::Comparison(std::string name, double limit, std::function<Side()> ours,
                       std::function<Side()> other) {
    Entries().push_back({std::move(name), limit, std::move(ours), std::move(other)});
}

Limit::Limit(std::string name, double nanoseconds, std::function<Side()> ours) {
    Entries().push_back({std::move(name), nanoseconds, std::move(ours), nullptr});
}

int main(int argc, char** argv) {
    const std::vector<std::string_view> wanted(argv + 1, argv + argc);
    int missed = 0;
    std::printf("%-64s %8s %8s %5s %10s %10s\n", "comparison", "measured", "limit", "", "ours ms",
                "other ms");
    for (const Entry& entry : Entries()) {
        const bool isWanted =
            wanted.empty() || std::any_of(wanted.begin(), wanted.end(), [&](std::string_view part) {
                return entry.name.find(part) != std::string::npos;
            });
        if (isWanted && !Holds(entry)) ++missed;
    }
    return missed ? 1 : 0;
}
