#include <benchmark/benchmark.h>

#include <utility>

#include "engine/Application.h"
#include "engine/StageObject.h"
#include "framework/core/DefaultGame.h"

namespace Orvo::Core {
namespace {

constexpr int ServiceCount = 64;  // about as many as the game has

template <int Number>
class NumberedService : public IService, public Engine::Tracked {};

using AllNumbers = std::make_integer_sequence<int, ServiceCount>;

template <int... Numbers>
auto MakeServices(std::integer_sequence<int, Numbers...>) {
    return std::tuple<NumberedService<Numbers>...>();
}

void ServiceLookup(benchmark::State& state) {
    Engine::Application application;
    Engine::StageObject::Create("Game").AddComponent<DefaultGame>();
    auto services = MakeServices(AllNumbers());
    std::apply([](auto&... service) { (AGame::RegisterService(&service), ...); }, services);
    for (auto _ : state) {
        benchmark::DoNotOptimize(AGame::Service<NumberedService<3>>());
        benchmark::DoNotOptimize(AGame::Service<NumberedService<40>>());
    }
}
BENCHMARK(ServiceLookup);

void ServiceLookup_Floor(benchmark::State& state) {
    auto services = MakeServices(AllNumbers());
    std::unordered_map<const std::type_info*, void*> byType;
    std::apply([&](auto&... service) { (byType.emplace(&typeid(service), &service), ...); }, services);
    auto find = [&](const std::type_info& type) {
        auto found = byType.find(&type);
        return found != byType.end() ? found->second : nullptr;
    };
    for (auto _ : state) {
        benchmark::DoNotOptimize(find(typeid(NumberedService<3>)));
        benchmark::DoNotOptimize(find(typeid(NumberedService<40>)));
    }
}
BENCHMARK(ServiceLookup_Floor);

}  // namespace
}  // namespace Orvo::Core
