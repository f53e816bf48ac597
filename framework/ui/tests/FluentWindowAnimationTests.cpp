/*
 * Checks that window animations play forward on opening and backward on closing, and that they can
 * be finished early. The fixture combines a fade and a scaling with different time spans, builds a
 * window with a panel and describes the panel as a text of opacity and scale. Time advances
 * through After, so the expected texts are points on a timeline that begins at AnimateOpen or
 * AnimateClose.
 */
#include "engine/math/Angles.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/ui/tests/WindowTest.h"
#include "framework/ui/window/AWindowAnimationController.h"

namespace Orvo::View {
namespace {

class FluentWindowAnimations : public WindowTest {
protected:
    FluentWindowAnimations() {
        content.Write(
            "data/fade.json",
            R"({"$type": "FluentCanvasGroupAnimation", "duration": {"Min": 0.2, "Max": 0.6}, "reverseDelay": 0.3, "ease": {"ease": "Linear"}})");
        content.Write(
            "data/grow.json",
            R"({"$type": "FluentScaleAnimation", "startState": [2, 2, 2], "endState": [4, 4, 4], "duration": {"Min": 0, "Max": 0.6}, "ease": {"ease": "Linear"}})");
        content.Write("data/preset.json", R"({"$type": "FluentWindowAnimationPreset", "content": ["data/fade", "data/grow"]})");
    }
    // Advances the time by `seconds`. Returns the opacity and the scale of the window's panel.
    std::string After(double seconds) {
        application.Frame(seconds);
        Engine::StageObject& panel = *animation->GetObject().FindChild("Panel");
        return fmt::format("{:.2f} {:.2f}", panel.GetComponent<Engine::CanvasGroup>()->Alpha(), panel.GetTransform().LocalScale().x);
    }
    // The components are inserted as raw JSON, so the text can hold several of them, separated by
    // commas. They may refer to the panel as #Window/Panel. The field animation points at the
    // newest window.
    void Make(const std::string& components) {
        content.Write("templates/animated.json", fmt::format(R"({{"name": "Window", "components": [{}],
            "children": [{{"name": "Panel", "components": ["RectTransform", "CanvasGroup"]}}]}})",
                                                             components));
        animation = Engine::Instantiate(Engine::Assets::GetTemplate("templates/animated")).GetComponent<AWindowAnimationController>();
    }

    AWindowAnimationController* animation = nullptr;
};

TEST_F(FluentWindowAnimations, CloseAWindowInReverse) {
    for (const char* components :
         {R"({"$type": "WindowAnimationPresetsController", "content": "#Window/Panel", "openAnimationPreset": "data/preset"})",
          R"({"$type": "WindowAnimationController", "openAnimationFramesDelay": 0, "animationSegments": ["#Window:WindowFluentSegments"]},
                                      {"$type": "WindowFluentSegments", "animationTarget": "#Window/Panel", "fluentAnimations": ["data/fade", "data/grow"]})"}) {
        // Both rounds write the same template path. Without this the second round could get the
        // template of the first from memory.
        Engine::Assets::Forget();
        Make(components);
        auto opened = animation->AnimateOpen();
        EXPECT_EQ(After(0), "0.00 2.00");
        // The fade runs from 0.2 to 0.6, so at 0.3 it is at 0.1 / 0.4 = 0.25. The scale runs from
        // 0 to 0.6 and is halfway between 2 and 4.
        EXPECT_EQ(After(0.3), "0.25 3.00");
        EXPECT_FALSE(opened.IsDone());
        EXPECT_EQ(After(0.4), "1.00 4.00");
        EXPECT_TRUE(opened.IsDone());

        auto closed = animation->AnimateClose();
        EXPECT_EQ(After(0), "1.00 4.00");
        EXPECT_EQ(After(0.3), "1.00 4.00") << "It waits before it goes back";
        // 0.6 seconds have passed, of which 0.3 were the reverseDelay. That delay is set on the
        // fade but holds back the scale too. The remaining 0.3 lead back from 0.6 to 0.3 on the
        // timeline, where opening showed the same values.
        EXPECT_EQ(After(0.3), "0.25 3.00");
        EXPECT_TRUE(animation->IsAnimating());
        EXPECT_EQ(After(0.4), "0.00 2.00");
        EXPECT_TRUE(closed.IsDone());

        opened = animation->AnimateOpen();
        After(0.3);
        // Finishing halfway completes the task at once and moves the panel to the end state, as if
        // the whole time had passed.
        animation->FinishAnimation();
        EXPECT_TRUE(opened.IsDone());
        EXPECT_EQ(After(0), "1.00 4.00");
        closed = animation->AnimateClose();
        After(0.4);
        animation->FinishAnimation();
        EXPECT_TRUE(closed.IsDone());
        EXPECT_EQ(After(0), "0.00 2.00") << "A finished animation is at its end";
    }
}

TEST_F(FluentWindowAnimations, TurnFromTheirStartToTheirEnd) {
    content.Write("data/turn.json",
                  R"({"$type": "FluentRotateAnimation", "startState": [0, 0, 90], "endState": [0, 0, 450], "rotateMode": "FastBeyond360",
        "duration": {"Min": 0, "Max": 1}, "ease": {"ease": "Linear"}})");
    Make(R"({"$type": "WindowAnimationController", "openAnimationFramesDelay": 0, "animationSegments": ["#Window:WindowFluentSegment"]},
        {"$type": "WindowFluentSegment", "animationTarget": "#Window/Panel", "fluentAnimation": "data/turn"})");
    animation->AnimateOpen();
    // The turn covers 360 degrees in one second, so each quarter adds 90: 180, 270, 360 (the same
    // as 0) and 450 (the same as 90). Start and end are the same orientation, so an animation that
    // took the shortest way wouldn't move at all.
    for (float angle : {180.f, 270.f, 0.f, 90.f}) {
        After(0.25);
        Engine::Quaternion shown = animation->GetObject().FindChild("Panel")->GetTransform().LocalRotation();
        // A quaternion and its negative are the same rotation, hence the absolute value: it is 1
        // when both match.
        EXPECT_NEAR(std::abs(glm::dot(shown, Engine::FromEuler({0, 0, angle}))), 1, 0.001) << angle;
    }
}

}  // namespace
}  // namespace Orvo::View
