#include <benchmark/benchmark.h>

#include "engine/tween/Animate.h"

namespace Engine {
namespace {

struct Target : Tracked {};

// Building a sequence and killing the tweens of one target should cost the same for any number of running tweens.
void SequenceAmongMany(benchmark::State& state) {
    Target target;
    float value = 0;
    auto play = [&](const Tracked& key) {
        NewSequence()
            .Append(Animate(0, 1, 1, [&](float now) { value = now; }))
            .Append(Animate(1, 0, 1, [&](float now) { value = now; }))
            .SetTarget(&key);
    };
    std::vector<Target> others(static_cast<std::size_t>(state.range(0)));
    for (const Target& other : others) play(other);
    for (auto _ : state) {
        state.PauseTiming();
        Tweens::Update(0, 0);
        state.ResumeTiming();
        for (int i = 0; i < 100; ++i) {
            play(target);
            Tweens::KillTarget(&target);
        }
    }
    state.SetItemsProcessed(state.iterations() * 100);
    Tweens::Clear();
}
BENCHMARK(SequenceAmongMany)->Arg(10)->Arg(10'000);

}  // namespace
}  // namespace Engine
