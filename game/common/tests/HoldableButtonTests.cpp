/*
 * Checks how many clicks a HoldableButton reports for a tap, a long hold and a finger that slides
 * off. Each case plays one touch in frames of 0.05 seconds on the same button, and counts the
 * clicks up to the frame after the finger is lifted.
 */
#include "game/common/HoldableButton.h"

#include "engine/input/Input.h"
#include "framework/ui/tests/TemplateTest.h"

namespace Entities::Global {
namespace {

using HeldButtons = Orvo::TemplateTest;

TEST_F(HeldButtons, ClickOnceForATapAndRepeatedlyWhileHeld) {
    auto& button =
        *Make(
             R"({"components": ["Canvas"], "children": [{"name": "Button", "components": [{"$type": "RectTransform", "size": [400, 400]}, "Image", "HoldableButton"]}]})")
             .FindChild("Button")
             ->GetComponent<HoldableButton>();
    int clicks = 0;
    button.Clicked.AddListener([&] { ++clicks; });
    application.Frame(0.05);
    struct Case {
        const char* what;
        int framesBefore, framesAway, framesBack, clicks;
    };
    for (const Case& testCase : {Case{"a tap", 2, 0, 0, 1},
                                 {"held for 0.95 seconds", 19, 0, 0, 2},
                                 {"touched, then slid off", 2, 40, 0, 0},
                                 {"held, slid off and back", 12, 10, 10, 1}}) {
        clicks = 0;
        Engine::Input::TouchDown(0, {540, 960});
        auto stay = [&](int frames, const Engine::Vector2& position) {
            // Without this check, a case with no frames back would still move the finger onto the
            // button before lifting it.
            if (frames > 0) Engine::Input::TouchMove(0, position);
            while (frames-- > 0) application.Frame(0.05);
        };
        stay(testCase.framesBefore, {540, 960});
        stay(testCase.framesAway, {540, 1400});
        stay(testCase.framesBack, {540, 960});
        Engine::Input::TouchUp(0);
        application.Frame(0.05);
        EXPECT_EQ(clicks, testCase.clicks) << testCase.what;
    }
}

}  // namespace
}  // namespace Entities::Global
