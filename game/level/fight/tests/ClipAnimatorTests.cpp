/*
 * Checks that an animation player reports the end of each animation exactly once, whether the clip
 * runs out, another animation replaces it or the animations are reset. Each callback appends its
 * own letter to one string, so the string shows both the order and the number of calls.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "game/level/fight/units/presentation/EngineClipAnimator.h"

namespace Entities::Level {
namespace {

TEST(ClipAnimator, CallsBackOnceWhenAnAnimationEnds) {
    Engine::ContentFolder content;
    Engine::Application application;
    content.Write("wave.json", R"({"$type": "AnimationClip", "length": 0.3})");
    content.Write("unit.json", R"({"$type": "AnimatorController", "states": [{"name": "Idle"}, {"name": "Wave", "clip": "wave"}]})");
    // Two keys differ only in their case, and one preset has no state. Playing "SPAWN" must ignore
    // the case and take the later of the two, which leads to Wave.
    content.Write("made.json",
                  R"({"components": [{"$type": "Animator", "controller": "unit"}, {"$type": "EngineClipAnimator", "crossfadeDuration": 0.1,
        "animationPresets": [{"key": "Spawn", "stateName": "Idle"}, {"key": "spawn", "stateName": "Wave"}, {"key": "broken"}]}]})");
    Engine::StageObject& object = Engine::Instantiate(Engine::Assets::GetTemplate("made"));
    auto& animator = *object.GetComponent<EngineClipAnimator>();
    auto& states = *object.GetComponent<Engine::Animator>();
    std::string received;
    auto say = [&](std::string what) { return Engine::Action<>([&received, what] { received += what; }); };

    // An unknown key and a preset without a state both return false. Their callback must not run,
    // so no "x" may turn up in the string later.
    EXPECT_FALSE(animator.PlayAnimation("nothing", say("x")));
    EXPECT_FALSE(animator.PlayAnimation("broken", say("x")));
    EXPECT_TRUE(animator.PlayAnimation("SPAWN", say("a")));
    // After three frames of 0.1 seconds the callback is still due. It has to come within the next
    // three.
    for (int i = 0; i < 3; ++i) application.Frame(0.1);
    EXPECT_EQ(states.CurrentState(), "Wave");
    EXPECT_EQ(received, "");
    for (int i = 0; i < 3; ++i) application.Frame(0.1);
    EXPECT_EQ(received, "a");

    animator.PlayAnimation("spawn", say("b"));
    application.Frame(0.1);
    animator.PlayAnimation("spawn", say("c"), true);
    EXPECT_EQ(received, "ab") << "A new animation ends the previous one";
    application.Frame(0.1);
    animator.ResetAnimations();
    EXPECT_EQ(received, "abc");
    EXPECT_EQ(states.CurrentState(), "Idle");
    // Runs well past the clip's 0.3 seconds, so a callback left over from an ended animation would
    // add another letter.
    for (int i = 0; i < 6; ++i) application.Frame(0.1);
    EXPECT_EQ(received, "abc");
}

}  // namespace
}  // namespace Entities::Level
