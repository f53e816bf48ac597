/*
 * Tests the components that drive animations, with real clips and an animator controller. The
 * fixture writes a clip and a small state machine for a window to the test content, the tests
 * refer to them by name in JSON objects, and time advances frame by frame. The tests cover the
 * window bridge, which waits for events in the clip, the views that play animator states by name,
 * and the simple animator, which plays clips without a state machine and reports by callbacks.
 */
#include <gmock/gmock.h>

#include "engine/animation/Animator.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/FrameRateSetter.h"
#include "framework/core/presentation/ASimpleAnimator.h"
#include "framework/core/presentation/StatePreset.h"
#include "framework/ui/settings/SettingToggleButtons.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/view/ComponentViews.h"
#include "framework/ui/window/WindowAnimationBridge.h"

namespace Orvo::View {
namespace {

using Engine::Animator;

class Animators : public TemplateTest {
protected:
    Animators() {
        // The clip takes one second but sends both events at 0.5, so the bridge is done halfway
        // through. It carries both because the states Open and Close share it.
        content.Write("move.json", R"({"$type": "AnimationClip", "tracks": [{"property": "position.x", "keys": [[0, 0], [1, 1, "Linear"]]}],
            "events": [{"time": 0.5, "name": "OnOpenAnimationFinished"}, {"time": 0.5, "name": "OnCloseAnimationFinished"}]})");
        // The window starts open. In ClosedIdle, the transition with skipAnim stands before the
        // plain one, because both conditions hold when the animation is skipped. It leads past the
        // state Open, whose clip has the event.
        content.Write("window.json", R"({"$type": "AnimatorController", "parameters": {"isOpen": true, "skipAnim": false}, "states": [
            {"name": "OpenIdle", "transitions": [{"to": "Close", "when": ["!isOpen"]}]},
            {"name": "Close", "clip": "move", "transitions": [{"to": "ClosedIdle"}]},
            {"name": "ClosedIdle", "transitions": [{"to": "OpenIdle", "when": ["isOpen", "skipAnim"]}, {"to": "Open", "when": ["isOpen"]}]},
            {"name": "Open", "clip": "move", "transitions": [{"to": "OpenIdle"}]}]})");
    }
    // The extra text is inserted behind a property, so it must begin with a comma.
    WindowAnimationBridge& Bridge(std::string_view more = "") {
        return Get<WindowAnimationBridge>(Make(fmt::format(R"({{"components": [{{"$type": "Animator", "controller": "window"}},
            {{"$type": "WindowAnimationBridge", "animator": "#made"{}}}]}})",
                                                           more)));
    }
    // Counts frames of 0.1 seconds; a task that is already done gives 0. The limit of 100 keeps a
    // task that never ends from blocking the test.
    int FramesUntilDone(const Engine::Task<bool>& task) {
        int frames = 0;
        for (; !task.IsDone() && frames < 100; ++frames) application.Frame(0.1);
        return frames;
    }
};

TEST_F(Animators, WindowBridgeOpensAndClosesByAnimatorStates) {
    WindowAnimationBridge& bridge = Bridge();
    // The controller starts in the open state, so opening is refused with false and a message in
    // the log.
    EXPECT_FALSE(bridge.AnimateOpen().Result());
    EXPECT_THAT(log, testing::HasSubstr("In BeginOpenAnimation(): Window is already open!"));
    auto closing = bridge.AnimateClose();
    EXPECT_TRUE(bridge.IsAnimating());
    // Opening is also refused while the window closes, and the closing must go on undisturbed.
    EXPECT_FALSE(bridge.AnimateOpen().Result());
    // The event lies five frames into the clip. The rest allows for the changes of state around
    // it.
    EXPECT_NEAR(FramesUntilDone(closing), 7, 1);
    EXPECT_EQ(bridge.AnimationState(), WindowAnimationState::Closed);

    bridge.SetToClosedState();
    auto opening = bridge.AnimateOpen();
    application.Frame(0.1);
    // Cuts the opening short after one frame of the clip. The animator must then be in OpenIdle,
    // not left in Open.
    bridge.FinishAnimation();
    EXPECT_LE(FramesUntilDone(opening), 1);
    EXPECT_EQ(bridge.AnimationState(), WindowAnimationState::Opened);
    EXPECT_EQ(bridge.GetComponent<Animator>()->CurrentState(), "OpenIdle");
}

TEST_F(Animators, WindowBridgeFinishesIfItsAnimatorEventIsMissing) {
    WindowAnimationBridge& skipping = Bridge(R"(, "skipAnimation": true)");
    skipping.SetToClosedState();
    // The clip with the event isn't played here, so the bridge has to notice by itself that the
    // window is open.
    EXPECT_LE(FramesUntilDone(skipping.AnimateOpen()), 3);

    WindowAnimationBridge& broken = Bridge();
    auto closing = broken.AnimateClose();
    application.Frame(0.1);
    // Takes away the source of the event while the task waits for it. The task must end with the
    // next frame, and later calls must return finished tasks.
    Engine::DestroyNow(broken.GetComponent<Animator>());
    EXPECT_EQ(FramesUntilDone(closing), 1);
    EXPECT_TRUE(broken.AnimateOpen().IsDone());

    // The controller has no parameter of this name, so closing can't start an animation. It must
    // still report success instead of waiting.
    WindowAnimationBridge& other = Bridge(R"(, "animatorOpenParam": "isShown")");
    EXPECT_TRUE(other.AnimateClose().Result());
}

TEST_F(Animators, ShowStates) {
    // The four IDs name states of the window controller, so CurrentState tells which of them the
    // toggle has played.
    Engine::StageObject& object = Make(R"({"components": ["Button", {"$type": "Animator", "controller": "window"}, "ViewAnimatorBehaviour",
        {"$type": "FrameRateAnimatedToggleDisplay", "button": "#made", "animator": "#made", "toggleAnimation1ID": "Open",
         "toggleAnimation1EndID": "OpenIdle", "toggleAnimation2ID": "Close", "toggleAnimation2EndID": "ClosedIdle"}]})");
    auto& animator = Get<Animator>(object);
    // A frame of length zero lets the animator take up the change but doesn't advance the clip, so
    // the state can't move on to the idle one.
    auto stateAfter = [&](auto&& change) {
        change();
        application.Frame(0);
        return animator.CurrentState();
    };
    // Starts at 60, so showing the view gives the end state for on. The first click then leads to
    // 30 and the second back to 60.
    Utils::FrameRateSetter::SetTargetFps(60);
    auto& display = Get<Utils::FrameRateAnimatedToggleDisplay>(object);
    EXPECT_EQ(stateAfter([&] { display.OnShowView(nullptr); }), "OpenIdle");
    EXPECT_EQ(stateAfter([&] { Get<Engine::Button>(object).Click(); }), "Close");
    EXPECT_EQ(stateAfter([&] { Get<Engine::Button>(object).Click(); }), "Open");
    StateControls::StateAction action{
        .Behaviour = StateControls::StateBehaviour::AnimateState, .TargetAnimator = &animator, .AnimationState = "Close"};
    EXPECT_EQ(stateAfter([&] { action.Apply(); }), "Close");

    Get<ViewAnimatorBehaviour>(object).OnHideView(nullptr);
    EXPECT_FALSE(animator.IsEnabled());
}

// Records the calls of the simple animator in one string: "+" for a started clip, "-" for a
// stopped one, and the given name when the callback of Play runs. The string thus shows their
// order too.
class Figure : public Animations::ASimpleAnimator<Animations::AnimationClipDefinition> {
public:
    static void Describe(Engine::TypeBuilder<Figure>& type) {
        type.Base<SimpleAnimatorCore>();
        type.Field<&Figure::clips>();
    }
    void Say(std::string what) { received += what + " "; }
    void Play(int clip, std::string_view name) {
        // The callback keeps its own copy of the name, because it runs frames later, when the
        // viewed text may be gone.
        PlayAnimation(clips[clip], [this, name = std::string(name)] { Say(name); });
    }
    using ASimpleAnimator::PlayAnimationLooped;
    std::vector<Animations::AnimationClipDefinition> clips;
    std::string received;

protected:
    void OnCreate() override { RegisterAnimations(clips); }
    void OnAnimClipStartedPlaying(const Animations::AnimationClipDefinition& clip) override { Say("+" + clip.Name()); }
    void OnAnimClipStopPlaying(const Animations::AnimationClipDefinition& clip) override { Say("-" + clip.Name()); }
};
// Makes the type known by its name, so that the JSON below can create it.
const Engine::Described<Figure> figure;

TEST_F(Animators, SimpleAnimatorReportsWhenAClipHasFinished) {
    content.Write("wave.json", R"({"$type": "AnimationClip", "length": 1})");
    // The clip wave lasts one second and is due at half of it, after 0.5 seconds. The clip move
    // runs at five times its speed, so it takes 0.2 seconds.
    auto& figure = Get<Figure>(Make(R"({"components": ["Animation", {"$type": "Figure", "animationComponent": "#made",
        "clips": [{"clip": "wave", "normalizedExitTime": 0.5}, {"clip": "move", "speed": 5}]}]})"));
    figure.Play(0, "never");
    application.Frame(0.1);
    // Starting the clip again drops the first callback, so "never" must not appear in the record.
    figure.Play(0, "waved");
    for (int i = 0; i < 5; ++i) application.Frame(0);  // the game is paused
    // These five frames only reach the exit time; the callback follows in the next frame.
    for (int i = 0; i < 5; ++i) application.Frame(0.1);
    EXPECT_EQ(figure.received, "+wave -wave +wave ");
    application.Frame(0.1);
    // The exchange empties the record, so the next check sees only what comes after it.
    EXPECT_EQ(std::exchange(figure.received, ""), "+wave -wave +wave waved ");
    figure.Play(1, "moved");
    for (int i = 0; i < 4; ++i) application.Frame(0.1);
    // The clip wave stops only now, as move replaces it. Reaching its exit time ran the callback
    // but didn't stop it.
    EXPECT_EQ(std::exchange(figure.received, ""), "-wave +move moved ");
    figure.PlayAnimationLooped(figure.clips[0]);
    // Two seconds are twice the length of the clip, yet a loop must record only its start, with no
    // stop in between.
    for (int i = 0; i < 20; ++i) application.Frame(0.1);
    EXPECT_EQ(figure.received, "-move +wave ");
}

}  // namespace
}  // namespace Orvo::View
