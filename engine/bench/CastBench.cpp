/*
 * Times the cast from a component to one of its interfaces with Engine::As and, as a yardstick, a
 * virtual call through pointers that already have the interface type.
 */
#include <benchmark/benchmark.h>

#include "engine/objects/Cast.h"
#include "engine/objects/Component.h"

namespace {

struct IFoo {
    virtual ~IFoo() = default;
    virtual int Foo() = 0;
};

template <int Kind>
struct Thing : Engine::Component, IFoo {
    int Foo() override { return Kind; }
};

// Eight objects of four classes, in an order that the CPU can't predict.
struct Things {
    Thing<0> a, b;
    Thing<1> c, d, e;
    Thing<2> f;
    Thing<3> g, h;
    std::array<Engine::Component*, 8> components{&c, &a, &g, &d, &f, &b, &e, &h};
    // Must keep the order of `components`, so that both benchmarks visit the same objects in the
    // same sequence of classes.
    std::array<IFoo*, 8> foos{&c, &a, &g, &d, &f, &b, &e, &h};
};

void CastToInterface(benchmark::State& state) {
    Things things;
    for (auto _ : state) {
        for (Engine::Component* component : things.components) benchmark::DoNotOptimize(Engine::As<IFoo>(component));
    }
}
BENCHMARK(CastToInterface);

void CastToInterface_Floor(benchmark::State& state) {
    Things things;
    for (auto _ : state) {
        for (IFoo* foo : things.foos) benchmark::DoNotOptimize(foo->Foo());
    }
}
BENCHMARK(CastToInterface_Floor);

}  // namespace
