/*
 * Measures two costs of the object tree: updating world matrices after the root has moved, and
 * destroying many children of one parent. MoveTree has a floor that does the same matrix work on a
 * flat array. FreeSiblings runs with two sizes instead, whose times per object can be compared.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/objects/Scene.h"

namespace Engine {
namespace {

constexpr int Width = 10, Rows = 500;

// Moves a root object and then reads the positions of its 5,000 descendants.
void MoveTree(benchmark::State& state) {
    Application application;
    StageObject& root = StageObject::Create("Root");
    std::vector<Transform*> all;
    for (int row = 0; row < Rows; ++row) {
        StageObject* parent = &root;
        for (int i = 0; i < Width; ++i) {
            // Links 0, 3, 6 and 9 of a row hang on the root and the others on the link before
            // them. So a row has the chains 0-1-2, 3-4-5 and 6-7-8 and the single link 9.
            parent = &StageObject::Create("Link", i % 3 == 0 ? &root : parent);
            parent->GetTransform().SetLocalPosition({1, 0, 0});
            all.push_back(&parent->GetTransform());
        }
    }
    float x = 0;
    for (auto _ : state) {
        // The position differs in every round, so that the move can't be skipped as unchanged.
        root.GetTransform().SetLocalPosition({++x, 0, 0});
        for (Transform* transform : all) benchmark::DoNotOptimize(transform->LocalToWorld());
    }
}
BENCHMARK(MoveTree);

void MoveTree_Floor(benchmark::State& state) {
    struct Link {
        int parent;
        Vector3 position{1, 0, 0};
        Quaternion rotation{1, 0, 0, 0};
        Vector3 scale{1, 1, 1};
        Matrix4 world{1};
    };
    // The root has index 0 and the parent -1. Every other link is added after its parent, so one
    // pass from front to back finds each parent's world matrix already updated.
    std::vector<Link> all{{-1}};
    for (int row = 0; row < Rows; ++row) {
        int parent = 0;
        for (int i = 0; i < Width; ++i) {
            all.push_back({i % 3 == 0 ? 0 : parent});
            parent = static_cast<int>(all.size()) - 1;
        }
    }
    float x = 0;
    for (auto _ : state) {
        all[0].position.x = ++x;
        for (Link& link : all) {
            Matrix4 matrix = glm::mat4_cast(link.rotation);
            // Scaling the first three columns of the rotation matrix equals multiplying it by a
            // scale matrix from the right, so a link is scaled first, then rotated, then moved.
            for (int i = 0; i < 3; ++i) matrix[i] *= link.scale[i];
            matrix[3] = Vector4(link.position, 1);
            link.world = link.parent < 0 ? matrix : all[link.parent].world * matrix;
            benchmark::DoNotOptimize(link.world);
        }
    }
}
BENCHMARK(MoveTree_Floor);

// Measures the cost of destroying one object, which should not depend on the number of its siblings.
void FreeSiblings(benchmark::State& state) {
    Application application;
    StageObject& root = StageObject::Create("Root");
    for (auto _ : state) {
        // Keeps the creation of the children out of the measured time.
        state.PauseTiming();
        std::vector<StageObject*> siblings;
        for (int i = 0; i < state.range(0); ++i) siblings.push_back(&StageObject::Create("Child", &root));
        state.ResumeTiming();
        for (StageObject* sibling : siblings) Destroy(sibling);
        application.Frame(0.01);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(FreeSiblings)->Arg(1000)->Arg(10000);

}  // namespace
}  // namespace Engine
