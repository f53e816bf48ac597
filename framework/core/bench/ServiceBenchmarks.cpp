/*
 * Measures how fast AGame finds services by type. Both benchmarks share LookUpAll and differ in
 * the find function: one calls AGame::Service, the floor searches an unordered_map. One iteration
 * does 64 lookups, so the time must be divided by 64 to get that of a single one.
 */
#include <benchmark/benchmark.h>

#include <utility>

#include "engine/Application.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/DefaultGame.h"

namespace Orvo::Core {
namespace {

constexpr int ServiceCount = 64;  // about as many services as the game has

// Each number makes a separate type, so 64 services can be told apart by type without 64
// written-out classes.
template <int Number>
class NumberedService : public IService, public Engine::Tracked {};

template <int... Numbers>
std::tuple<NumberedService<Numbers>...> MakeServices(std::integer_sequence<int, Numbers...>);
using Services = decltype(MakeServices(std::make_integer_sequence<int, ServiceCount>()));

// Measures one lookup of each service.
template <class Find>
void LookUpAll(benchmark::State& state, const Services& services, Find find) {
    for (auto _ : state) {
        // find gets the service only for its type. Both functions ignore the value.
        std::apply([&](const auto&... service) { (benchmark::DoNotOptimize(find(service)), ...); }, services);
    }
}

void ServiceLookup(benchmark::State& state) {
    Engine::Application application;
    Engine::StageObject::Create("Game").AddComponent<DefaultGame>();
    Services services;
    std::apply([](auto&... service) { (AGame::RegisterService(&service), ...); }, services);
    LookUpAll(state, services, []<class T>(const T&) { return AGame::Service<T>(); });
}
BENCHMARK(ServiceLookup);

void ServiceLookup_Floor(benchmark::State& state) {
    Services services;
    // The key is the address of the type_info, so a lookup hashes one pointer and not a name.
    std::unordered_map<const std::type_info*, void*> byType;
    std::apply([&](auto&... service) { (byType.emplace(&typeid(service), &service), ...); }, services);
    LookUpAll(state, services, [&]<class T>(const T&) {
        auto found = byType.find(&typeid(T));
        return found != byType.end() ? found->second : nullptr;
    });
}
BENCHMARK(ServiceLookup_Floor);

}  // namespace
}  // namespace Orvo::Core
