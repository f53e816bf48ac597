/*
 * Measures how long EventAggregator takes to deliver one event to ten objects. EventTrigger_Floor
 * does the same with a plain loop over std::function, so the difference is the cost of the
 * aggregator.
 */
#include <benchmark/benchmark.h>

#include "framework/core/events/EventAggregator.h"

namespace {

using namespace Orvo::Core;

struct EnemyDied : IEvent {
    int reward;
    std::array<int, 15> others;
};
struct Unrelated : IEvent {};

struct Quest : Engine::Tracked {
    // Without noinline, the compiler could merge the handler into its caller, and the two
    // benchmarks would no longer do comparable work.
    [[gnu::noinline]] void OnEnemyDied(const EnemyDied& event) { rewards += event.reward; }
    long rewards = 0;
};

void EventTrigger(benchmark::State& state) {
    std::array<Quest, 10> quests;
    EventAggregator aggregator;
    // Adds a second event type, so that the aggregator doesn't hold handlers of one type only.
    aggregator.Register<Unrelated>([](const Unrelated&) {});
    for (Quest& quest : quests) aggregator.Register<EnemyDied>({&quest, &Quest::OnEnemyDied});
    for (auto _ : state) aggregator.Trigger(EnemyDied{.reward = 1});
    benchmark::DoNotOptimize(quests);
}
BENCHMARK(EventTrigger);

void EventTrigger_Floor(benchmark::State& state) {
    std::array<Quest, 10> quests;
    std::vector<std::function<void(const EnemyDied&)>> functions;
    for (Quest& quest : quests) functions.emplace_back([&quest](const EnemyDied& event) { quest.OnEnemyDied(event); });
    for (auto _ : state) {
        EnemyDied event{.reward = 1};
        for (const auto& function : functions) function(event);
    }
    benchmark::DoNotOptimize(quests);
}
BENCHMARK(EventTrigger_Floor);

}  // namespace
