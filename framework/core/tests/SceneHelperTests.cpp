/*
 * Exercises helpers that turn signals and callbacks into tasks, summarize event bindings, query
 * layer masks and translate between screen and world positions. Tests that need engine objects
 * create an Application first and keep it as a local until they end. The content root is shared
 * beyond a single test, so the test that changes it also puts it back.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/core/events/AwaitkitUtils.h"
#include "framework/core/events/EngineEventExtensions.h"
#include "framework/core/scene/CameraPositionTranslator.h"
#include "framework/core/scene/CanvasPositionTranslator.h"
#include "framework/core/scene/GlobalLayerMask.h"
#include "framework/core/scene/LayerExtensions.h"

namespace Orvo::Utils {
namespace {

using Engine::StageObject;
using Engine::Vector3;

TEST(AwaitkitUtils, AwaitsTheNextDispatchOfASignal) {
    Engine::Signal<int, std::string> signal;
    auto task = AwaitkitUtils::Await(signal);
    EXPECT_FALSE(task.IsDone());
    signal.Dispatch(1, "first");
    // The first dispatch both completes the task and removes its listener, so the second one can't
    // change the result.
    EXPECT_FALSE(signal.HasListeners());
    signal.Dispatch(2, "second");
    EXPECT_EQ(task.Result(), std::tuple(1, "first"));

    Engine::Task<> abandoned;
    {
        // The signal dies at the end of this block while still awaited. The task must then end as
        // cancelled instead of waiting forever.
        Engine::Signal<> plain;
        abandoned = AwaitkitUtils::Await(plain);
    }
    EXPECT_EQ(abandoned.Status(), Engine::TaskStatus::Cancelled);
}

TEST(AwaitkitUtils, WaitForCallbackKeepsTheFirstResult) {
    auto task = AwaitkitUtils::WaitForCallback<int>([](auto done) {
        done(1);
        done(2);
    });
    EXPECT_EQ(task.Result(), 1);
    // An exception from the starting function reaches the caller directly, not through the task.
    EXPECT_THROW(AwaitkitUtils::WaitForCallback<>([](auto) { throw std::runtime_error("failed"); }), std::runtime_error);
}

class Gong : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Gong>& type) { type.Field("onStruck", &Gong::Struck); }
    Engine::EngineEvent<> Struck;
};
// Registers the type, so that the template below can name it in "$type".
const Engine::Described<Gong> gong;

TEST(EngineEventExtensions, SummarizesTheBoundActions) {
    Engine::ContentFolder content;
    Engine::Application application;
    content.Write("templates/hall.json", R"({"name": "Hall", "children": [{"name": "Lamp"}, {"name": "Door"}], "components": [{"$type": "Gong",
        "onStruck": [{"target": "#Hall/Lamp", "action": "SetActive", "value": true}, {"target": "#Hall/Door", "action": "SetActive", "value": true}]}]})");
    auto& event = Engine::Instantiate(Engine::Assets::GetTemplate("templates/hall")).GetComponent<Gong>()->Struck;
    // Entry 1 targets Door. Its action stays in the list after the object is gone, and the summary
    // shows "no target" in place of the name.
    Engine::DestroyNow(event.Actions().All()[1].target.Get());
    EXPECT_EQ(EngineEventExtensions::GetSummary(event.Actions()), " Lamp: SetActive,  no target: SetActive");
}

TEST(LayerMasks, ContainTheirLayers) {
    Engine::Application application;
    auto& mask = Engine::DataSheet::Create<GlobalLayerMask>("ground");
    // An empty mask has no single layer, and its lowest index is reported as -1.
    EXPECT_EQ(mask.TryGetLayerIndex(), std::nullopt);
    EXPECT_EQ(mask.GetLowestLayerIndex(), -1);
    mask.SetMask(1u << 5);
    EXPECT_EQ(mask.TryGetLayerIndex(), 5);
    mask.SetMask(1u << 8 | 1u << 3);
    // With bits 3 and 8 set there is no single layer to return, but the lowest is still 3.
    EXPECT_EQ(mask.TryGetLayerIndex(), std::nullopt);
    EXPECT_EQ(mask.GetLowestLayerIndex(), 3);

    StageObject& object = StageObject::Create("object");
    object.SetLayer(8);
    EXPECT_TRUE(LayerExtensions::IsInLayerMask(object, mask));
    EXPECT_FALSE(LayerExtensions::ContainsLayer(mask, 4));
    // Layer numbers wrap at 32: 35 - 32 = 3, and bit 3 is set.
    EXPECT_TRUE(LayerExtensions::ContainsLayer(mask, 35));
    EXPECT_EQ(LayerExtensions::AggregateLayerMask(std::vector<std::uint32_t>{0b0101, 0b0011}), 0b0111u);
    EXPECT_EQ(LayerExtensions::AggregateLayerMask(std::vector<Engine::Ref<GlobalLayerMask>>{&mask}), mask.Mask());
}

TEST(LayerMasks, ListTheNamesOfTheirLayers) {
    std::filesystem::path before = Engine::Content::Root();
    std::filesystem::path folder = testing::TempDir() + "layer-test";
    Engine::WriteFile(folder / "settings.json", R"({"layers":["Default","","","","Water"]})");
    Engine::Content::Open(folder);
    // Bits 0, 4 and 9 are set. Layer 9 lies past the five configured names and is left out without
    // an empty entry.
    EXPECT_EQ(LayerExtensions::GetCommaSeparatedLayers(1 | 1 << 4 | 1 << 9), "Default,Water");
    // The old root is restored before the folder goes, so that later tests don't read from a
    // deleted path.
    Engine::Content::Open(before);
    std::filesystem::remove_all(folder);
}

TEST(PositionTranslators, CanvasTranslatorProjectsPointsOntoTheCanvasPlane) {
    Engine::Application application;
    auto& canvas = StageObject::Create("canvas").AddComponent<Engine::Canvas>();
    auto& translator = canvas.GetObject().AddComponent<CanvasPositionTranslator>();
    EXPECT_EQ(translator.ScreenToWorld({540, 960, 0}), Vector3(0)) << "No camera";

    auto& camera = StageObject::Create("camera").AddComponent<Engine::Camera>();
    camera.GetTransform().SetPosition({0, 0, -20});
    canvas.SetRenderMode(Engine::RenderMode::ScreenCamera);
    canvas.SetCamera(&camera);
    // By default the point lands on the canvas plane and its z of 3 is ignored. With false, z is
    // the distance from the camera: -20 + 3 = -17.
    EXPECT_NEAR(translator.ScreenToWorld({540, 960, 3}).z, canvas.GetTransform().Position().z, 0.01f);
    EXPECT_NEAR(translator.ScreenToWorld({540, 960, 3}, false).z, -17, 0.01f);

    auto& seen = camera.GetObject().AddComponent<CameraPositionTranslator>();
    EXPECT_FALSE(seen.CameraNotAssigned());
    // The origin lies straight ahead of the camera, so it appears at the middle of the screen's
    // width.
    EXPECT_NEAR(seen.WorldToScreen({0, 0, 0}).x, 540, 0.01f);
}

}  // namespace
}  // namespace Orvo::Utils
