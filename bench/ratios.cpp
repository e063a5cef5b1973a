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

// Of one side, in seconds.
struct BestTime {
    double iteration = 0;
    double items = 1;

    double Item() const { return iteration / items; }
};

class BestTimes : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            if (run.run_type != Run::RT_Iteration || run.error_occurred) continue;
            const double time = run.real_accumulated_time / static_cast<double>(run.iterations);
            BestTime& best = run.run_name.function_name == "ours" ? ours : other;
            if (best.iteration == 0 || time < best.iteration) best = {time, run.counters.at("items").value};
        }
    }

    BestTime ours, other;
};

void Register(const char* name, const std::function<Side()>& make) {
    benchmark::RegisterBenchmark(name,
                                 [make](benchmark::State& state) {
                                     const Side side = make();
                                     for (auto _ : state) {
                                         if (side.prepare) side.prepare();
                                         const auto start = std::chrono::steady_clock::now();
                                         side.run();
                                         const std::chrono::duration<double> time =
                                             std::chrono::steady_clock::now() - start;
                                         state.SetIterationTime(time.count());
                                     }
                                     state.counters["items"] = side.items;
                                 })
        ->UseManualTime()
        ->MinTime(0.2)
        ->Repetitions(5);
}

bool Holds(const Entry& entry) {
    benchmark::ClearRegisteredBenchmarks();
    Register("ours", entry.ours);
    if (entry.other) Register("other", entry.other);
    BestTimes times;
    benchmark::RunSpecifiedBenchmarks(&times);
    const double measured = times.ours.Item() / (entry.other ? times.other.Item() : 1e-9);
    const bool holds = measured > 0 && measured <= entry.limit;
    std::printf("%-64s %8.2f %8.2f %-5s %10.2f", entry.name.c_str(), measured, entry.limit,
                entry.other ? "times" : "ns", times.ours.iteration * 1e3);
    if (entry.other) std::printf(" %10.2f", times.other.iteration * 1e3);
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
    char interleave[] = "--benchmark_enable_random_interleaving=true";
    char* arguments[] = {argv[0], interleave, nullptr};
    int count = 2;
    benchmark::Initialize(&count, arguments);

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
