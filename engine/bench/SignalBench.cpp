/*
 * Compares Signal::Dispatch to a loop over std::function objects, with ten listeners each.
 */
#include <benchmark/benchmark.h>

#include "engine/callbacks/Signal.h"

namespace {

struct Counter : Engine::Tracked {
    // Must not be inlined, or the compiler could merge the additions and no real calls would be
    // measured.
    [[gnu::noinline]] void OnChanged(int value) { sum += value; }
    long sum = 0;
};

void SignalDispatch(benchmark::State& state) {
    std::array<Counter, 10> counters;
    Engine::Signal<int> signal;
    for (Counter& counter : counters) signal.AddListener({&counter, &Counter::OnChanged});
    for (auto _ : state) signal.Dispatch(1);
    // Makes the sums count as used, so that the additions can't be removed.
    benchmark::DoNotOptimize(counters);
}
BENCHMARK(SignalDispatch);

void SignalDispatch_Floor(benchmark::State& state) {
    std::array<Counter, 10> counters;
    std::vector<std::function<void(int)>> functions;
    for (Counter& counter : counters) functions.emplace_back([&counter](int value) { counter.OnChanged(value); });
    for (auto _ : state) {
        for (const auto& function : functions) function(1);
    }
    benchmark::DoNotOptimize(counters);
}
BENCHMARK(SignalDispatch_Floor);

}  // namespace
