/*
 * Measures what it costs the CPU to collect the visible bodies and particles of a busy scene and
 * to upload them. Field builds the scene and moves its figures; both benchmarks call Walk in each
 * iteration. DrawField collects everything again each time, while DrawField_Floor collects once
 * and then just copies and uploads, so the difference between them is mainly the cost of
 * collecting.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/gpu/Target.h"
#include "engine/draw/world/Bodies.h"
#include "engine/draw/world/ParticleSystem.h"

namespace Engine {
namespace {

// A field of hexagons with 60 towers, 300 walking figures and 2,000 particles.
class Field {
public:
    Field() {
        Screen::SetSize(540, 960);
        auto& camera = StageObject::Create("Camera").AddComponent<Camera>();
        camera.SetFieldOfView(32);
        camera.GetTransform().SetWorldPose({0, 21, -17.5f}, Quaternion(glm::radians(Vector3(54, 0, 0))), Vector3(1));
        for (int i = 0; i < 360; ++i) Add(Form(SolidPart::Form::Prism, i % 2), PlaceOf(i, 18));
        // Every sixth cell gets a tower, which makes three in each row of 18 and 60 in the 20
        // rows.
        for (int i = 0; i < 60; ++i) {
            MeshRenderer& foot = Add(Form(SolidPart::Form::Cylinder, i % 4), PlaceOf(i * 6, 18));
            // The position is relative to the foot, so the cone is placed one unit above the
            // foot's origin.
            Add(Form(SolidPart::Form::Cone, i % 4), {0, 1, 0}, &foot.GetObject());
            auto& particles = foot.GetObject().AddComponent<ParticleSystem>();
            // 60 towers with 34 particles each make 2,040.
            particles.MaxParticles = 34;
            particles.Colors = {Color::White, Color::Clear};
            particles.StartLifetime = {1000, 1000};
            particles.Emit(34);
        }
        for (int i = 0; i < 300; ++i) walkers.push_back(&Add(Form(SolidPart::Form::Ball, i % 4), PlaceOf(i, 15)).GetTransform());
        // The view holds references to the camera and the target and can't be built without them,
        // so it is an optional that is filled at the end.
        view.emplace(View{camera, Gpu::Target::Window(), {{0, 0}, Screen::Size()}, camera.View(), camera.Projection(), ~0u, true});
    }
    ~Field() { Screen::SetSize(1080, 1920); }

    void Walk() {
        ++step;
        // The offset grows from 0 to 0.99 and then starts again, so the figures stay near their
        // cells however long the benchmark runs: step 250 gives 0.5.
        for (std::size_t i = 0; i < walkers.size(); ++i)
            walkers[i]->SetLocalPosition(PlaceOf(static_cast<int>(i), 15) + Vector3(0, 0, step % 100) * 0.01f);
    }

    // Must stay the first member: it then exists before the constructor's body creates objects,
    // and is destroyed after the other members.
    Application application;
    std::optional<View> view;
    std::vector<Transform*> walkers;
    int step = 0;

private:
    static Vector3 PlaceOf(int i, int columns) {
        // Both the remainder and the quotient are taken as integers, which gives whole cells: i =
        // 20 with 18 columns is column 2 of row 1, at x = 2 - 9 = -7 and z = 1 - 10 = -9.
        return {static_cast<float>(i % columns) - static_cast<float>(columns) / 2, 0, static_cast<float>(i / columns) - 10};
    }
    static Solid Form(SolidPart::Form form, int kind) {
        SolidPart part;
        part.form = form;
        part.size = Vector3(0.5f + 0.1f * static_cast<float>(kind));
        return Solid({part});
    }
    static MeshRenderer& Add(const Solid& shape, const Vector3& position, StageObject* parent = nullptr) {
        StageObject& object = StageObject::Create("Body", parent);
        object.GetTransform().SetLocalPosition(position);
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetShape(shape);
        return renderer;
    }
};

// Measures the CPU's work to draw a frame, including the upload to the GPU's memory.
void DrawField(benchmark::State& state) {
    Gpu::Device::Open();
    Field field;
    Bodies::Seen bodies;
    Sparks::Seen sparks;
    Gpu::Buffer bodyBuffer, sparkBuffer;
    for (auto _ : state) {
        field.Walk();
        Bodies::Collect(*field.view, {0.5f, -0.7f, 0.1f}, bodies);
        Sparks::Collect(*field.view, sparks);
        // The count, not the size of the array, tells how many instances belong to this frame.
        bodyBuffer.Write(bodies.instances.data(), bodies.count * sizeof(BodyInstance), true);
        sparkBuffer.Write(sparks.sparks.data(), sparks.count * sizeof(Spark), true);
    }
    // These are the counts of the last iteration.
    state.counters["bodies"] = static_cast<double>(bodies.count);
    state.counters["sparks"] = static_cast<double>(sparks.count);
}
BENCHMARK(DrawField)->Unit(benchmark::kMicrosecond);

// Uploads the same amount of data from prepared arrays, for comparison.
void DrawField_Floor(benchmark::State& state) {
    Gpu::Device::Open();
    Field field;
    Bodies::Seen bodies;
    Sparks::Seen sparks;
    Bodies::Collect(*field.view, {0.5f, -0.7f, 0.1f}, bodies);
    Sparks::Collect(*field.view, sparks);
    // Sized once outside the loop, so that no iteration has to allocate these arrays.
    std::vector<BodyInstance> instances(bodies.count);
    std::vector<Spark> dots(sparks.count);
    Gpu::Buffer bodyBuffer, sparkBuffer;
    for (auto _ : state) {
        field.Walk();
        for (std::size_t i = 0; i < instances.size(); ++i) instances[i] = bodies.instances[i];
        for (std::size_t i = 0; i < dots.size(); ++i) dots[i] = sparks.sparks[i];
        bodyBuffer.Write(instances, true);
        sparkBuffer.Write(dots, true);
    }
}
BENCHMARK(DrawField_Floor)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
