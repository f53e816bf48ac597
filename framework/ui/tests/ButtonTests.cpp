/*
 * Drives the button widgets with simulated touches or direct pointer events, and checks their
 * clicks, toggle states and scale. The fixture places one button of 400 x 400 on a canvas and
 * fixes the screen size, so that touch positions can be given in pixels. Touches sent through
 * Engine::Input are followed by frames in which they are handled. Where the pointer handlers are
 * called directly, frames just let time pass.
 */
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/buttons/ButtonLook.h"
#include "framework/ui/widgets/buttons/ButtonWithToggleBehaviour.h"
#include "framework/ui/widgets/buttons/EnhancedSelectables.h"
#include "framework/ui/widgets/buttons/HoldButton.h"
#include "framework/ui/widgets/buttons/RectButton.h"
#include "framework/ui/widgets/buttons/ToggleObserverButton.h"

namespace Orvo::CustomUI {
namespace {

class Buttons : public TemplateTest {
protected:
    // With this size, the centred button reaches from 340 to 740 in x and from 760 to 1160 in y.
    // The touch positions in the tests depend on it.
    Buttons() { Engine::Screen::SetSize(1080, 1920); }
    Engine::StageObject& MakeButton(std::string_view components) {
        // The doubled braces are escapes for fmt. The single pair takes the caller's components,
        // which must therefore be a comma-separated JSON list without brackets around it.
        return *Make(fmt::format(R"({{"components": ["Canvas"], "children": [{{"name": "Button", "components": [
            {{"$type": "RectTransform", "$id": "rect", "size": [400, 400]}}, {}]}}]}})",
                                 components))
                    .FindChild("Button");
    }
};

TEST_F(Buttons, RectButtonCanBeClickedWithoutAnImage) {
    auto& rect =
        Get<RectButton>(MakeButton(R"({"$type": "RectButton", "onClick": [{"target": "#made/Button", "action": "SetActive", "value": false}]})"));
    int clicks = 0;
    rect.OnClick.AddListener([&] { ++clicks; });
    Engine::Input::Tap({540, 960});
    application.Frame(0.1);
    application.Frame(0.1);
    EXPECT_EQ(clicks, 1);
    EXPECT_FALSE(rect.GetObject().IsActive()) << "Designers bound this to the click";
    // The first click has deactivated the object, so a direct press must not count either.
    rect.Press();
    EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, GiveWayWhilePressedAndStillCountTouchesAtTheirEdge) {
    auto& button = Get<Engine::Button>(MakeButton(R"("Image", "Button", "ButtonLook")"));
    int clicks = 0;
    button.Clicked.AddListener([&] { ++clicks; });
    auto width = [&] { return button.GetTransform().LocalScale().x; };
    // This is two pixels inside the right edge at 740. At a scale of 0.95 the edge is drawn at 540
    // + 190 = 730, so the finger is then outside of what is visible, and its release must still
    // count as a click.
    Engine::Input::TouchDown(0, {738, 960});
    for (int i = 0; i < 4; ++i) application.Frame(0.05);
    EXPECT_LT(width(), 0.95f);
    Engine::Input::TouchMove(0, {739, 960});
    Engine::Input::TouchUp(0);
    for (int i = 0; i < 8; ++i) application.Frame(0.05);
    EXPECT_EQ(clicks, 1);
    EXPECT_FLOAT_EQ(width(), 1);
}

TEST_F(Buttons, HoldButtonDistinguishesHoldsFromQuickClicks) {
    auto presses = [&](std::string_view fields, std::vector<float> seconds, float pause = 0) {
        // The fields are inserted right after the type, so text that isn't empty has to begin with
        // a comma.
        auto& button = Get<HoldButton>(MakeButton(fmt::format(R"({{"$type": "HoldButton"{}}})", fields)));
        std::string clicks;
        button.Clicked.AddListener([&] { clicks += 'L'; });
        button.QuickClicked.AddListener([&] { clicks += 'q'; });
        Engine::PointerEvent finger;
        for (float held : seconds) {
            button.OnPointerDown(finger);
            // The 0.01 absorbs rounding errors of the summed time. For 0.3 seconds the loop runs
            // at 0 to 0.25, which is six frames. Without the margin, a sum slightly below 0.3
            // could add a seventh.
            for (float time = 0; time < held - 0.01f; time += 0.05f) application.Frame(0.05);
            button.OnPointerUp(finger);
            // The click follows the release after long holds as well, so the button itself has to
            // know that such a click isn't a quick one.
            button.OnPointerClick(finger);
            for (float time = 0; time < pause - 0.01f; time += 0.05f) application.Frame(0.05);
        }
        return clicks;
    };
    EXPECT_EQ(presses("", {1.5f, 0.3f}), "Lq");
    // The sum is 0.8 after two presses, which isn't enough, and 1.2 after the third, which
    // completes the hold. The fourth is quick again, so a completed hold clears the sum.
    EXPECT_EQ(presses("", {0.4f, 0.4f, 0.4f, 0.4f}), "qqLq") << "The hold time of earlier presses is added";
    // The presses are as long as above, but half a second passes after each. Here the third one
    // doesn't complete a hold.
    EXPECT_EQ(presses(R"(, "retainHoldTime": true)", {0.4f, 0.4f, 0.4f}, 0.5f), "qqq");
}

TEST_F(Buttons, HoldButtonIsCancelledIfTheFingerLeavesIt) {
    auto& button = Get<HoldButton>(MakeButton(R"("Image", {"$type": "HoldButton", "requiredHoldTime": 0.8})"));
    int clicks = 0;
    button.Clicked.AddListener([&] { ++clicks; });
    application.Frame(0.1);
    // Keeps the finger down for two seconds, far more than the required 0.8, so that the position
    // alone decides. The result is the running total of clicks, not those of this hold.
    auto hold = [&](const Engine::Vector2& to) {
        Engine::Input::TouchDown(0, {540, 960});
        application.Frame(0.1);
        Engine::Input::TouchMove(0, to);
        for (int i = 0; i < 20; ++i) application.Frame(0.1);
        Engine::Input::TouchUp(0);
        application.Frame(0.1);
        return clicks;
    };
    // 1400 is above the button's upper edge at 1160. The second hold moves by five pixels within
    // the button, which must not cancel it.
    EXPECT_EQ(hold({540, 1400}), 0);
    EXPECT_EQ(hold({545, 965}), 1);
}

TEST_F(Buttons, HoldButtonClicksOncePerHoldAndNotWhileDisabled) {
    auto& button = Get<HoldButton>(MakeButton(R"("Image", {"$type": "HoldButton", "requiredHoldTime": 0.8})"));
    int clicks = 0;
    button.Clicked.AddListener([&] { ++clicks; });
    // Lets a second pass, which is longer than the required 0.8, and returns the total so far. An
    // unchanged total means that no click was added.
    auto hold = [&] {
        for (int i = 0; i < 10; ++i) application.Frame(0.1);
        return clicks;
    };
    application.Frame(0.1);
    Engine::Input::TouchDown(0, {540, 960});
    // The finger is still down here, so the click comes from the elapsed time and not from the
    // release.
    EXPECT_EQ(hold(), 1);
    Engine::Input::TouchDown(1, {560, 960});
    application.Frame(0.1);
    Engine::Input::TouchUp(1);
    EXPECT_EQ(hold(), 1) << "A second finger is no second decision";
    Engine::Input::TouchUp(0);
    application.Frame(0.1);

    Engine::Input::TouchDown(0, {540, 960});
    application.Frame(0.1);
    // The button is disabled after about 0.1 of the 0.8 seconds. The finger stays down for another
    // second, yet the total remains 1.
    button.SetInteractable(false);
    EXPECT_EQ(hold(), 1);
}

TEST_F(Buttons, ToggleButtonAppliesItsPressAndReleaseActions) {
    struct Case {
        std::string_view actions, states;
    };
    for (Case testCase :
         {Case{"", "1010"}, {R"(, "onPress": "Toggle", "onRelease": "None")", "10"}, {R"(, "onPress": "None", "onRelease": "True")", "11"}}) {
        auto& button = Get<ButtonWithToggleBehaviour>(MakeButton(
            fmt::format(R"("ToggleStageObject", {{"$type": "ButtonWithToggleBehaviour", "toggle": "#made/Button"{}}})", testCase.actions)));
        std::string states;
        button.OnToggled.AddListener([&](bool state) { states += state ? '1' : '0'; });
        Engine::PointerEvent finger;
        for (int i = 0; i < 2; ++i) {
            button.OnPointerDown(finger);
            button.OnPointerUp(finger);
        }
        EXPECT_EQ(states, testCase.states) << testCase.actions;
    }
}

TEST_F(Buttons, ToggleObserverButtonInvertsTheObservedValue) {
    auto& made =
        MakeButton(R"("Button", "ToggleStageObject", {"$type": "ToggleObserverButton", "button": "#made/Button", "toggle": "#made/Button"})");
    auto& toggle = Get<StateControls::AToggleableBehaviour>(made);
    application.Frame(0);
    Get<Engine::Button>(made).Click();
    EXPECT_FALSE(toggle.State());
    DataStructures::OBool isMuted;
    // Until now the click inverted the toggle's own state. From here on it inverts isMuted, and
    // the toggle takes over that value.
    Get<ToggleObserverButton>(made).Observe(&isMuted);
    Get<Engine::Button>(made).Click();
    EXPECT_TRUE(isMuted.Value());
    EXPECT_TRUE(toggle.State());
}

TEST_F(Buttons, AnimateTheirStatesEvenIfTheGameIsPaused) {
    content.Write("data/body.json", R"({"$type": "TweenObjectReference"})");
    // The preset names data/body instead of an object, and the button's references bind that name
    // to its own rectangle. There is an animation for normal and pressed, but none for disabled,
    // which the last step relies on.
    content.Write("data/squeeze.json", R"({"$type": "TweenSelectableTransitionPreset",
        "normal": [{"$type": "ObjectTweenSegment", "reference": "data/body", "action": {"$type": "ScaleTweenAction", "to": [1, 1, 1]}}],
        "pressed": [{"$type": "ObjectTweenSegment", "reference": "data/body", "action": {"$type": "ScaleTweenAction", "to": [0.5, 1, 1], "ease": {"ease": "Linear"}}}]})");
    auto& made = MakeButton(R"({"$type": "EnhancedButton", "customTransition":
        {"$type": "TweenSelectableTransition", "preset": "data/squeeze", "references": [{"reference": "data/body", "object": "#rect"}]}})");
    auto& button = Get<EnhancedButton>(made);
    auto width = [&] { return made.GetTransform().LocalScale().x; };
    Engine::Time::SetScale(0);
    Engine::PointerEvent finger;
    button.OnPointerDown(finger);
    application.Frame(0.5);
    // The linear tween from 1 to 0.5 is halfway after half a second: 1 - 0.5 * 0.5 = 0.75. It gets
    // there with a time scale of 0, so it doesn't use the scaled time.
    EXPECT_FLOAT_EQ(width(), 0.75f);
    button.SetInteractable(false);
    // This would be enough time to reach 0.5. That the width stays at 0.75 shows that the tween
    // was stopped, neither completed nor undone.
    application.Frame(1);
    EXPECT_FLOAT_EQ(width(), 0.75f) << "A state without an animation ends the last one";
    // The scale is set through a static function and not on an object of this fixture, so it is
    // put back for later tests.
    Engine::Time::SetScale(1);
}

}  // namespace
}  // namespace Orvo::CustomUI
