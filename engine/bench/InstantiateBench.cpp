/*
 * Compares copying an enemy with Instantiate to building the same enemy by hand. Both benchmarks
 * pass their way of making one to RunLives, which owns the application and the timed loop, so they
 * differ only in that step.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"

namespace Engine {
namespace {

class Part : public Component {
public:
    static void Describe(TypeBuilder<Part>& type) {
        type.Field<&Part::speed>().FormerName("velocity");
        type.Fields<&Part::health, &Part::title, &Part::other, &Part::steps>();
    }
    float speed = 1;
    int health = 2;
    std::string title = "part";
    Ref<Part> other;
    std::vector<int> steps{1, 2, 3};
};
const Described<Part> part;

// Creates an object with three children and five components that refer to each other.
StageObject& MakeEnemy() {
    StageObject& enemy = StageObject::Create("Enemy");
    Part& body = enemy.AddComponent<Part>();
    body.other = &enemy.AddComponent<Part>();
    for (const char* name : {"Head", "Weapon", "Shadow"}) StageObject::Create(name, &enemy).AddComponent<Part>().other = &body;
    return enemy;
}

// Measures the creation, the first frame and the destruction of a hundred enemies.
template <class Make>
void RunLives(benchmark::State& state, Make make) {
    Application application;
    // The floor ignores this enemy, but it is created there too, so that both benchmarks run their
    // frames with the same scene around the hundred new objects.
    StageObject& enemy = MakeEnemy();
    for (auto _ : state) {
        for (int i = 0; i < 100; ++i) Destroy(&make(enemy));
        application.Frame(0.01);
    }
    // Counts enemies instead of rounds, so that the reported rate is enemies per second.
    state.SetItemsProcessed(state.iterations() * 100);
}

void InstantiateEnemy(benchmark::State& state) {
    RunLives(state, [](const StageObject& enemy) -> StageObject& { return Instantiate(enemy); });
}
BENCHMARK(InstantiateEnemy);

void InstantiateEnemy_Floor(benchmark::State& state) {
    RunLives(state, [](const StageObject&) -> StageObject& { return MakeEnemy(); });
}
BENCHMARK(InstantiateEnemy_Floor);

}  // namespace
}  // namespace Engine
