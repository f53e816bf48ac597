/*
 * Measures what a currency change costs through Wallet and its signal, and sets it against similar
 * work done with a plain hash map and a vector of callbacks.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "framework/economy/currencies/Wallet.h"

namespace {

using namespace Orvo::Currencies;

struct Bar : Engine::Tracked {
    // Without noinline, the compiler could merge the handler into its caller, and the cost of the
    // call would vanish from the result.
    [[gnu::noinline]] void OnChanged(CurrencyPocket&, const CurrencyChange& change) { shown += change.ChangeDelta; }
    double shown = 0;
};

// Measures the time to add 1 experience to a wallet and to notify one listener. The game does both for each defeated enemy.
void AddCurrencyOfTheRun(benchmark::State& state) {
    Engine::Application application;
    auto& experience = Engine::DataSheet::Create<CurrencyDefinitionInt>("experience");
    Wallet wallet("run");
    Bar bar;
    wallet.GetCurrencyPocket(&experience)->SignalOnCurrencyChange.AddListener({&bar, &Bar::OnChanged});
    for (auto _ : state) wallet.AddCurrency({&experience, 1}, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    benchmark::DoNotOptimize(bar);
}
BENCHMARK(AddCurrencyOfTheRun);

// The lower bound for AddCurrencyOfTheRun: one lookup, one addition and one call through
// std::function, without currencies or saving.
void AddCurrencyOfTheRun_Floor(benchmark::State& state) {
    std::unordered_map<int, int> wallet{{1, 0}};
    Bar bar;
    std::vector<std::function<void(int)>> listeners{[&](int change) { bar.shown += change; }};
    for (auto _ : state) {
        wallet[1] += 1;
        for (const auto& listener : listeners) listener(1);
    }
    benchmark::DoNotOptimize(bar);
}
BENCHMARK(AddCurrencyOfTheRun_Floor);

}  // namespace
