/*
 * Measures a physics step with 1000 moving balls and 60 resting trigger zones, then the same
 * search in plain arrays as a lower bound. Both benchmarks take their places from PlaceOf and move
 * the balls by 0.02 per step and axis, so their times can be compared.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/objects/Scene.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Rigidbody.h"

namespace Engine {
namespace {

constexpr int Movers = 1000, Zones = 60;
// A zone reaches movers whose centre is within 4.5 + 0.4 = 4.9, an area of about 75, and 1000
// movers on 40 x 60 are about 0.42 per square unit.
constexpr float WorldWidth = 40, Depth = 60;  // so that each zone contains about 30 movers

class Counter : public Component, public IContactListener {
public:
    void OnTriggerEnter(Collider&, Collider&) override { ++Inside; }
    void OnTriggerExit(Collider&, Collider&) override { --Inside; }
    int Inside = 0;
};

// Scatters the places without a random generator, so each run measures the same scene. For
// example, 1 gives (3.7, 0, 7.3). The pairs only repeat after 1200 numbers, so no two movers start
// at the same place.
Vector3 PlaceOf(int i) { return {static_cast<float>(i * 37 % 400) / 400 * WorldWidth, 0, static_cast<float>(i * 73 % 600) / 600 * Depth}; }

void PhysicsStep(benchmark::State& state) {
    Application application;
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < Movers; ++i) {
        StageObject& object = StageObject::Create("Mover");
        object.GetTransform().SetLocalPosition(PlaceOf(i));
        bodies.push_back(&object.AddComponent<Rigidbody>());
        object.AddComponent<SphereCollider>().SetRadius(0.4f);
    }
    for (int i = 0; i < Zones; ++i) {
        StageObject& object = StageObject::Create("Zone");
        object.GetTransform().SetLocalPosition(PlaceOf(i * 16));
        auto& zone = object.AddComponent<SphereCollider>();
        zone.SetRadius(4.5f);
        zone.SetTrigger(true);
        object.AddComponent<Counter>();
    }
    int step = 0;
    for (auto _ : state) {
        // Turns around every 50 steps, so the movers cross the borders of zones but stay within
        // about one unit of their start.
        float speed = ++step % 100 < 50 ? 1 : -1;
        for (Rigidbody* body : bodies) body->Velocity = {speed, 0, speed};
        Contacts::Current().Step(0.02f);
    }
}
BENCHMARK(PhysicsStep);

// Does the same work for the same spheres in plain arrays, for comparison.
void PhysicsStep_Floor(benchmark::State& state) {
    constexpr float Cell = 2;
    constexpr int Columns = static_cast<int>(WorldWidth / Cell) + 2, Rows = static_cast<int>(Depth / Cell) + 2;
    std::vector<Vector3> places(Movers), sorted(Movers);
    std::vector<int> cellOf(Movers), order(Movers), starts(Columns * Rows + 1);
    for (int i = 0; i < Movers; ++i) places[i] = PlaceOf(i);
    std::vector<std::vector<int>> inside(Zones);
    auto along = [](float at, int count) { return std::clamp(static_cast<int>(at / Cell), 0, count - 1); };
    int step = 0;
    for (auto _ : state) {
        float speed = ++step % 100 < 50 ? 0.02f : -0.02f;
        std::ranges::fill(starts, 0);
        for (int i = 0; i < Movers; ++i) {
            places[i] += Vector3(speed, 0, speed);
            cellOf[i] = along(places[i].z, Rows) * Columns + along(places[i].x, Columns);
            // Counts one place further on, so that the sums below turn starts[c] into the index of
            // the first mover in cell c. Cells with 2, 0 and 3 movers give 0, 2, 2, 5.
            ++starts[cellOf[i] + 1];
        }
        for (std::size_t i = 1; i < starts.size(); ++i) starts[i] += starts[i - 1];
        for (int i = 0; i < Movers; ++i) {
            order[starts[cellOf[i]]] = i;
            sorted[starts[cellOf[i]]++] = places[i];
        }
        // Filling has advanced each start to the end of its cell, here to 2, 2, 5, 5. Shifting by
        // one restores 0, 2, 2, 5.
        for (std::size_t i = starts.size() - 1; i > 0; --i) starts[i] = starts[i - 1];
        starts[0] = 0;
        for (int zone = 0; zone < Zones; ++zone) {
            Vector3 centre = PlaceOf(zone * 16);
            inside[zone].clear();
            for (int z = along(centre.z - 5.5f, Rows); z <= along(centre.z + 5.5f, Rows); ++z) {
                // The cells of a row follow each other in the sorted array, so one range covers
                // all columns near the zone.
                int from = starts[z * Columns + along(centre.x - 5.5f, Columns)], to = starts[z * Columns + along(centre.x + 5.5f, Columns) + 1];
                for (int i = from; i < to; ++i) {
                    Vector3 gap = sorted[i] - centre;
                    if (glm::dot(gap, gap) <= 4.9f * 4.9f) inside[zone].push_back(order[i]);
                }
            }
        }
        benchmark::DoNotOptimize(inside.data());
    }
}
BENCHMARK(PhysicsStep_Floor);

}  // namespace
}  // namespace Engine
