#include <benchmark/benchmark.h>

#include "engine/Instantiate.h"
#include "engine/Application.h"
#include "engine/World.h"

namespace Engine {
namespace {
struct Part : Component { int a = 1; float b = 2; std::string text = "hello"; };

void InstantiateEnemy(benchmark::State& state) {
    Application application;
    for (auto _ : state) {
        for (int i = 0; i < 100; ++i) {
            auto root = std::make_unique<StageObject>("Enemy(Clone)");
            root->AddComponent<Part>();
            root->AddComponent<Part>();
            for (int c = 0; c < 3; ++c) {
                auto child = std::make_unique<StageObject>("Child");
                child->AddComponent<Part>();
                root->AddChild(std::move(child));
            }
            StageObject& object = Scene::Active().Add(std::move(root));
            Destroy(&object);
        }
        application.Frame(0.01);
    }
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(InstantiateEnemy);
}
}
