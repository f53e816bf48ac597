/*
 * Checks that a tap shows a particle object at its position, that a dragged finger shows none, and
 * that the object disappears and is reused. Frames of 0.05 seconds drive the input and the timing.
 */
#include "game/common/TapParticles.h"

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/input/Input.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"

namespace Entities::Global {
namespace {

TEST(TapParticles, AppearForTapsButNotForDrags) {
    Engine::ContentFolder content;
    Engine::Application application;
    content.Write("tap.json", R"({"components": ["RectTransform"]})");
    content.Write(
        "taps.json",
        R"({"name": "Taps", "components": ["RectTransform", "Canvas", {"$type": "TapParticleController", "tapParticlePrefab": "tap", "parent": "#Taps"}]})");
    Engine::StageObject& taps = Engine::Instantiate(Engine::Assets::GetTemplate("taps"));
    auto shown = [&] { return std::ranges::count_if(taps.Children(), [](const auto& tap) { return tap->IsActive(); }); };
    auto run = [&](int frames) {
        while (frames-- > 0) application.Frame(0.05);
    };
    run(2);
    Engine::Input::Tap({200, 300});
    // This finger goes down together with the tap but then moves by 300, which makes it a drag.
    Engine::Input::TouchDown(1, {600, 600});
    run(2);
    Engine::Input::TouchMove(1, {600, 900});
    // Only 0.1 seconds have passed; the particle comes within the next 0.15.
    EXPECT_EQ(shown(), 0);
    run(3);
    ASSERT_EQ(shown(), 1);
    EXPECT_EQ(taps.Children().front()->GetTransform().Position(), Engine::Vector3(200, 300, 0));
    Engine::Input::TouchUp(1);
    // 41 frames are 2.05 seconds, enough for the particle to end.
    run(41);
    EXPECT_EQ(shown(), 0);
    Engine::Input::Tap({200, 300});
    run(6);
    EXPECT_EQ(shown(), 1);
    EXPECT_EQ(taps.Children().size(), 1u) << "The particle object is reused";
}

}  // namespace
}  // namespace Entities::Global
