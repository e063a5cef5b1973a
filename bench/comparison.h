// A comparison measures our way against another one to the same result, in one run, because machines are
// noisy and only their ratio tells. Each file here enters its own.
#pragma once

#include <benchmark/benchmark.h>

#include <functional>
#include <string>

// What one side does. `items` in one iteration; both sides are compared by the time for one.
struct Side {
    std::function<void()> run;
    double items = 1;
    // What must be done again before each iteration, unmeasured.
    std::function<void()> prepare = {};
};

// Ours may take `limit` times as long as the other side. The sides are made when their turn comes.
struct Comparison {
    Comparison(std::string name, double limit, std::function<Side()> ours, std::function<Side()> other);
};

// Ours may take `nanoseconds`.
struct Limit {
    Limit(std::string name, double nanoseconds, std::function<Side()> ours);
};
