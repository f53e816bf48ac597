/*
 * Measures one TakeOut and Recycle of a pooled object. The floor does only the bookkeeping, by
 * moving a pointer out of a vector and back.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "framework/core/pools/PooledObjects.h"

namespace Orvo::Utils {
namespace {

void PoolTakeReturn(benchmark::State& state) {
    Engine::Application application;
    Engine::StageObject chunk("chunk");
    PooledObjects pool;
    pool.Initialize("chunk", chunk, 10, true);
    Engine::StageObject& first = pool.TakeOut();
    application.Frame(0.1);  // runs one frame first, so that the work of the object's first frame isn't measured
    pool.Recycle(first);
    for (auto _ : state) {
        Engine::StageObject& object = pool.TakeOut();
        benchmark::DoNotOptimize(object);
        pool.Recycle(object);
    }
}
BENCHMARK(PoolTakeReturn);

void PoolTakeReturn_Floor(benchmark::State& state) {
    // The ten pointers are null, because only moving them matters. pop_back keeps the capacity, so
    // push_back doesn't allocate.
    std::vector<Engine::StageObject*> idle(10);
    for (auto _ : state) {
        Engine::StageObject* object = idle.back();
        idle.pop_back();
        benchmark::DoNotOptimize(object);
        // Makes the compiler treat the shortened vector as used. Otherwise it could drop the pop
        // and the push as a pair.
        benchmark::DoNotOptimize(idle);
        idle.push_back(object);
        benchmark::DoNotOptimize(idle);
    }
}
BENCHMARK(PoolTakeReturn_Floor);

}  // namespace
}  // namespace Orvo::Utils
