/*
 * Measures one weighted pick among 1000 entries. The floor does a binary search in sums calculated
 * beforehand.
 */
#include <benchmark/benchmark.h>

#include "framework/core/random/EngineRandom.h"
#include "framework/core/random/WeightedRandomBag.h"

namespace Orvo::Utils {
namespace {

constexpr int EntryCount = 1000;

// Gives weights from 1 to 7: item 6 has 7, and item 7 has 1 again.
float Weight(int item) { return static_cast<float>(item % 7 + 1); }

void WeightedBagPick(benchmark::State& state) {
    WeightedRandomBag<int> bag(std::views::iota(0, EntryCount), Weight);
    for (auto _ : state) benchmark::DoNotOptimize(bag.GetRandom());
}
BENCHMARK(WeightedBagPick);

void WeightedBagPick_Floor(benchmark::State& state) {
    EngineRandom random;
    std::vector<float> sums;
    for (int i = 0; i < EntryCount; ++i) sums.push_back((sums.empty() ? 0 : sums.back()) + Weight(i));
    // The first sums are 1, 3 and 6, so a value of 2 finds index 1, whose weight is 2.
    for (auto _ : state) benchmark::DoNotOptimize(std::ranges::lower_bound(sums, random.Next() * sums.back()));
}
BENCHMARK(WeightedBagPick_Floor);

}  // namespace
}  // namespace Orvo::Utils
