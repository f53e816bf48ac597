#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/content/Assets.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"

namespace Engine {
namespace {

using testing::ElementsAre;

class Listener : public Component, public IAnimationListener {
public:
    void OnAnimationEvent(std::string_view name) override {
        received.emplace_back(name);
        if (then) then();
    }
    std::vector<std::string> received;
    std::function<void()> then;
};

class Animations : public testing::Test {
protected:
    Animations() {
        content.Write("idle.json", R"({"$type": "AnimationClip", "loops": true,
            "tracks": [{"property": "position.y", "keys": [[0, 0], [1, 1, "Linear"]]}]})");
        content.Write("Jump.json", R"({"$type": "AnimationClip", "tracks": [
            {"property": "position.x", "keys": [[0, 0], [1, 10, "Linear"]]},
            {"object": "Body/Arm", "property": "rotation", "keys": [[0, [0, 0, 350]], [1, [0, 0, 350]]]},
            {"object": "Body", "property": "active", "keys": [[0, true], [0.5, false, "Linear"]]}],
            "events": [{"time": 0, "name": "off"}, {"time": 0.5, "name": "top"}, {"time": 1, "name": "landed"}]})");
        content.Write("hero.json", R"({"$type": "AnimatorController",
            "parameters": {"jump": "trigger", "isDead": false, "speed": 2.0},
            "states": [
                {"name": "Idle", "clip": "idle", "transitions": [{"to": "Jump", "when": ["jump", "speed > 1"]}]},
                {"name": "Jump", "clip": "Jump", "speedParameter": "speed", "transitions": [{"to": "Idle", "fade": 0.5}]},
                {"name": "Dead"}],
            "fromAny": [{"to": "Dead", "when": ["isDead"]}]})");
        hero = &StageObject::Create("Hero");
        body = &StageObject::Create("Body", hero);
        arm = &StageObject::Create("Arm", body);
        listener = &hero->AddComponent<Listener>();
    }
    Animator& Steered() {
        auto& animator = hero->AddComponent<Animator>();
        animator.SetController(Assets::Load<AnimatorController>("hero"));
        return animator;
    }
    Vector3 Place() const { return hero->GetTransform().LocalPosition(); }

    ContentFolder content;
    Application application;
    StageObject *hero, *body, *arm;
    Listener* listener;
};

TEST_F(Animations, AnimatorChangesStatesByTriggersBoolsAndClipEnds) {
    Animator& animator = Steered();
    hero->GetTransform().SetLocalPosition({0, 0, 7});
    application.Frame(0.25);
    EXPECT_EQ(animator.CurrentState(), "Idle");
    EXPECT_EQ(Place(), Vector3(0, 0.25f, 7));  // properties that no clip animates keep their value

    animator.SetTrigger("jump");
    application.Frame(0.25);
    EXPECT_EQ(animator.CurrentState(), "Jump");
    EXPECT_EQ(Place(), Vector3(0, 0, 7));
    application.Frame(0.25);  // this clip plays at twice its normal speed
    EXPECT_EQ(Place(), Vector3(5, 0, 7));
    EXPECT_FALSE(body->IsActive());
    EXPECT_THAT(listener->received, ElementsAre("off", "top"));

    application.Frame(0.25);  // the clip is over, and fades out from its last pose
    EXPECT_THAT(listener->received, ElementsAre("off", "top", "landed"));
    EXPECT_EQ(animator.CurrentState(), "Idle");
    EXPECT_TRUE(animator.IsInTransition());
    EXPECT_FLOAT_EQ(Place().x, 5);
    application.Frame(0.25);
    EXPECT_FLOAT_EQ(Place().x, 2.5f);
    application.Frame(0.25);
    EXPECT_FALSE(animator.IsInTransition());
    EXPECT_FLOAT_EQ(Place().x, 0);
    EXPECT_TRUE(body->IsActive());

    animator.SetBool("isDead", true);
    application.Frame(0.25);
    application.Frame(0.25);
    EXPECT_EQ(animator.CurrentState(), "Dead");
    EXPECT_EQ(animator.NormalisedTime(), 0.25);  // the state wasn't restarted, although its condition is still true
    animator.Rebind();
    EXPECT_EQ(animator.CurrentState(), "Idle");
    EXPECT_FALSE(animator.GetBool("isDead"));
}

TEST_F(Animations, ControllerReportsUnknownNames) {
    std::string errors;
    int broken = 0;
    int key = Log::AddListener([&](const LogEntry& entry) { errors += entry.text; });
    for (const char* mistake :
         {R"("speedParameter": "typo")", R"("transitions": [{"to": "typo"}])", R"("transitions": [{"to": "Idle", "when": ["typo"]}])"}) {
        std::string name = fmt::format("broken{}", ++broken);
        content.Write(name + ".json", fmt::format(R"({{"$type": "AnimatorController", "states": [{{"name": "Idle", {}}}]}})", mistake));
        errors.clear();
        Assets::Load<AnimatorController>(name);
        EXPECT_THAT(errors, testing::HasSubstr("'typo'")) << mistake;
    }
    Log::RemoveListener(key);
}

TEST_F(Animations, PlayJumpsToTheEndOrStartOfTheCurrentState) {
    Animator& animator = Steered();
    animator.Play("Jump");
    EXPECT_EQ(animator.CurrentState(), "Idle");  // the request is applied in the next frame
    application.Frame(0.25);
    EXPECT_EQ(animator.CurrentState(), "Jump");
    application.Frame(0.25);
    animator.Play("Jump");  // the state is already active, so it continues
    animator.Advance(0);
    EXPECT_EQ(animator.NormalisedTime(), 0.5);
    animator.Play(animator.CurrentState(), 1);
    animator.Advance(0);
    EXPECT_FLOAT_EQ(Place().x, 10);
    animator.Play(animator.CurrentState(), 0);
    animator.Advance(0);
    EXPECT_FLOAT_EQ(Place().x, 0);
}

TEST_F(Animations, HalfOfALargeCrowdIsUpdatedPerFrame) {
    content.Write("Hop.json", R"({"$type": "AnimationClip", "tracks": [{"property": "position.x", "keys": [[0, 0], [1, 10, "Linear"]]}]})");
    content.Write("hopper.json", R"({"$type": "AnimatorController", "states": [{"name": "Hop", "clip": "Hop"}]})");
    std::vector<Transform*> crowd;
    for (int i = 0; i < 1000; ++i) {
        auto& walker = StageObject::Create("One");
        walker.AddComponent<Animator>().SetController(Assets::Load<AnimatorController>("hopper"));
        crowd.push_back(&walker.GetTransform());
    }
    auto countAt = [&](float x) { return std::ranges::count(crowd, x, [](const Transform* transform) { return transform->LocalPosition().x; }); };
    application.Frame(0.25);
    application.Frame(0.25);
    EXPECT_EQ(countAt(5), 500);
    application.Frame(0.25);
    EXPECT_EQ(countAt(7.5f), 500);
    EXPECT_EQ(countAt(5), 500);
    for (int i = 0; i < 4; ++i) application.Frame(0.25);
    EXPECT_EQ(countAt(10), 1000);
}

TEST_F(Animations, ListenersMayDestroyOrControlTheAnimator) {
    Animator& animator = Steered();
    animator.Play("Jump");
    listener->then = [&] {
        if (listener->received.size() == 2) animator.Play("Dead");
        if (listener->received.size() == 1) animator.Rebind(), animator.Play("Jump");
    };
    for (int i = 0; i < 6; ++i) application.Frame(0.25);
    EXPECT_EQ(animator.CurrentState(), "Dead");
    animator.Play("Jump");
    Ref<StageObject> object = hero;
    listener->then = [&] { DestroyNow(hero); };
    for (int i = 0; i < 3; ++i) application.Frame(0.25);
    EXPECT_FALSE(object);
}

TEST_F(Animations, ClipsPlayByName) {
    auto& animation = hero->AddComponent<Animation>();
    AnimationClip& jump = *Assets::Load<AnimationClip>("Jump");
    EXPECT_EQ(jump.Name(), "Jump");
    EXPECT_EQ(jump.Length(), 1);
    animation.AddClip(jump, "a");
    animation.SetSpeed("a", 2);
    EXPECT_FALSE(animation.Play("b"));
    EXPECT_TRUE(animation.Play("a"));
    application.Frame(0.25);
    EXPECT_EQ(animation.NormalisedTime("a"), 0.5);
    EXPECT_FLOAT_EQ(Place().x, 5);
    application.Frame(0.5);
    EXPECT_FALSE(animation.IsPlaying());
    EXPECT_EQ(animation.NormalisedTime("a"), std::nullopt);
    EXPECT_FLOAT_EQ(Place().x, 10);  // the object stays where the clip has moved it
    EXPECT_THAT(listener->received, ElementsAre("off", "top", "landed"));
    animation.Sample("a", 0.3f);
    EXPECT_FLOAT_EQ(Place().x, 3);
    jump.Sample(*hero, 0.4f);
    EXPECT_FLOAT_EQ(Place().x, 4);

    animation.Wrap = WrapMode::Loop;
    listener->received.clear();
    animation.Play("a");
    for (int i = 0; i < 5; ++i) application.Frame(0.25);
    EXPECT_EQ(animation.NormalisedTime("a"), 2.5);
    EXPECT_THAT(listener->received, ElementsAre("off", "top", "off", "landed", "top", "off", "landed", "top"));
}

TEST_F(Animations, ClipsAreRepeatedIfTheirFileSaysSo) {
    auto& animation = hero->AddComponent<Animation>();
    animation.AddClip(*Assets::Load<AnimationClip>("idle"), "idle");
    animation.Play("idle");
    for (int i = 0; i < 9; ++i) application.Frame(0.25);
    EXPECT_FLOAT_EQ(Place().y, 0.25f);
    animation.Wrap = WrapMode::Once;
    animation.Play("idle");
    for (int i = 0; i < 9; ++i) application.Frame(0.25);
    EXPECT_FLOAT_EQ(Place().y, 1);
}

TEST_F(Animations, CurvesDoNotOvershootTheirKeys) {
    content.Write("curve.json", R"({"$type": "AnimationClip", "tracks": [{"property": "position.x", "keys": [[3, 4], [0, 0], [1, 1], [2, 4]]}]})");
    auto* clip = Assets::Load<AnimationClip>("curve");
    const AnimationTrack& track = clip->Tracks().front();
    float before = 0;
    for (float time = 0; time <= 3; time += 0.01f) {
        float value = track.Evaluate(time).x;
        EXPECT_GE(value, before - 1e-5f);
        EXPECT_LE(value, 4 + 1e-5f);
        before = value;
    }
    EXPECT_FLOAT_EQ(track.Evaluate(1).x, 1);
}

}  // namespace
}  // namespace Engine
