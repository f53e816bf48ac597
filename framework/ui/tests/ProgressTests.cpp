/*
 * Checks how progress values reach the displays, directly or through animated controllers. Plain
 * displays are given a value and compared with the image, sprite or transform they drive. The
 * animated bars need a game and a global sequencer, which their fixture sets up before a bar is
 * made, and time moves only when a test calls Pass. A controller keeps the progress it was given
 * apart from the progress it displays, and most checks on the bars concern the time when the two
 * differ.
 */
#include "engine/draw/SpriteRenderer.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/progress/ProgressBarDecorators.h"
#include "framework/ui/widgets/progress/ProgressBarDisplays.h"
#include "framework/ui/widgets/progress/ProgressDisplays.h"

namespace Orvo::CustomUI {
namespace {

using Engine::Image;
using Engine::StageObject;
using Engine::Vector2;

class ProgressTest : public TemplateTest {};

TEST_F(ProgressTest, TransformsChangeOnlyTheDisplayedValue) {
    struct Case {
        std::string_view transforms;
        float given, shown;
    };
    // The halved transform treats both sides of the middle alike, so 0.25 and 0.75 both show 0.5.
    // In the last case 0.1 is mirrored to 0.9 and limited to 0.8.
    for (const Case& testCase : {
             Case{R"([{"$type": "HalvedMirroredProgressTransform"}])", 0.75f, 0.5f},
             Case{R"([{"$type": "HalvedMirroredProgressTransform"}])", 0.25f, 0.5f},
             Case{R"([{"$type": "MirroredProgressTransform"}, {"$type": "ClampProgressTransform", "min": 0.2, "max": 0.8}])", 0.1f, 0.8f},
         }) {
        auto& made = Make(fmt::format(R"({{"components": ["Image", {{"$type": "BasicProgressBarDisplay", "image": "#made", "transforms": {}}}]}})",
                                      testCase.transforms));
        auto& display = Get<AProgressDisplay>(made);
        display.SetProgress(testCase.given);
        EXPECT_FLOAT_EQ(Get<Image>(made).FillAmount(), testCase.shown) << testCase.transforms;
        // The transforms apply to what is drawn, so the display still reports the value it was
        // given.
        EXPECT_EQ(display.Progress(), testCase.given);
    }
}

TEST_F(ProgressTest, ControllerUpdatesAllItsDisplays) {
    content.Write("data/fill.json", R"({"$type": "Material", "shader": "Custom/LinearFill"})");
    auto& made =
        Make(R"({"components": [{"$type": "BasicProgressController", "progress": 0.4, "displays": ["#made/Needle", "#made/Marks", "#made/Health"]}],
        "children": [
            {"name": "Needle", "components": [{"$type": "IndicatorTransformProgressDisplay",
                "translations": [{"target": "#made/Needle", "max": [10, 0, 0]}, {}],
                "rotations": [{"target": "#made/Needle", "max": [0, 0, 90]}]}]},
            {"name": "Marks", "components": ["RectTransform", "RawImage", {"$type": "TiledProgressBarDisplay", "fill": "#made/Marks", "foreground": "#made/Marks"}]},
            {"name": "Health", "components": [{"$type": "SpriteRenderer", "material": "data/fill"}, {"$type": "SpriteLinearFillProgressDisplay", "fillMode": "HorizontalFromRight"}]}]})");
    // A frame without any time is enough for the controller to pass its initial progress on to the
    // displays.
    application.Frame(0);
    auto& needle = made.FindChild("Needle")->GetTransform();
    // A progress of 0.4 moves the needle to 0.4 * 10 = 4 and turns it by 0.4 * 90 = 36 degrees.
    EXPECT_FLOAT_EQ(needle.LocalPosition().x, 4);
    EXPECT_NEAR(glm::degrees(glm::angle(needle.LocalRotation())), 36, 1);
    EXPECT_FLOAT_EQ(made.FindChild("Marks")->GetTransform().LocalScale().x, 0.4f);
    // Filled from the right, the visible part starts at 1 - 0.4 = 0.6.
    EXPECT_FLOAT_EQ(Get<Engine::SpriteRenderer>(made, "Health").OwnValues.GetFloat("_StartX"), 0.6f);
    EXPECT_EQ(Get<Engine::SpriteRenderer>(made, "Health").OwnValues.GetVector("_SpriteData"), Engine::Vector4(0, 0, 1, 1));

    // The second translation of the needle has no target and has to be skipped without a message.
    EXPECT_EQ(log, "");

    auto& controller = Get<AProgressController>(made);
    // Progress is limited to 1, so the needle stops at 10 instead of 15.
    controller.SetProgress(1.5f);
    EXPECT_EQ(controller.Progress(), 1);
    EXPECT_EQ(needle.LocalPosition().x, 10);
}

TEST_F(ProgressTest, SpriteFillShowsProgressFromBeforeItsCreation) {
    content.Write("data/fill.json", R"({"$type": "Material", "shader": "Custom/LinearFill"})");
    auto& made = Make(R"({"children": [{"name": "Health", "active": false, "components": [{"$type": "SpriteRenderer", "material": "data/fill"},
        {"$type": "SpriteLinearFillProgressDisplay", "fillMode": "HorizontalFromLeft"}]}]})");
    // The object has never been active here, so the display has to keep the value and apply it
    // when the object is activated.
    Get<AProgressDisplay>(made, "Health").SetProgress(0.25f);
    made.FindChild("Health")->SetActive(true);
    EXPECT_FLOAT_EQ(Get<Engine::SpriteRenderer>(made, "Health").OwnValues.GetFloat("_EndX"), 0.25f);
}

TEST_F(ProgressTest, AnchoredFillStaysInsideItsPadding) {
    auto& made = Make(R"({"components": [{"$type": "AnchoredProgressBarFill", "direction": "RightToLeft",
        "paddingLeft": 4, "paddingTop": 4, "paddingRight": 4, "paddingBottom": 4}]})");
    Get<AProgressDisplay>(made).SetProgress(0.25f);
    auto& rect = Engine::RectTransform::Of(made);
    // Filling from the right puts the left anchor at 1 - 0.25 = 0.75. The padding takes 4 + 4 = 8
    // off each axis and, being equal on opposite sides, doesn't shift the centre.
    EXPECT_EQ(rect.AnchorMin(), Vector2(0.75f, 0));
    EXPECT_EQ(rect.AnchorMax(), Vector2(1, 1));
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 0));
    EXPECT_EQ(rect.SizeDelta(), Vector2(-8, -8));
}

class ProgressBarTest : public ProgressTest {
protected:
    // The sequencer member is constructed before this body runs, and the members of derived
    // fixtures only after it, so a bar made there finds both the game and the service.
    ProgressBarTest() {
        StageObject::Create("game").AddComponent<Core::DefaultGame>();
        Core::AGame::RegisterService<SequenceActions::IGlobalSequencer>(&sequencer);
    }
    void Pass(double seconds) {
        // Subtracting 0.05 repeatedly leaves a rounding error. The limit of 0.001 keeps that rest
        // from adding a frame, so 0.1 seconds are exactly two.
        for (; seconds > 0.001; seconds -= 0.05) application.Frame(0.05);
    }

    SequenceActions::GlobalSequencer sequencer;
};

class AnimatedBar : public ProgressBarTest {
protected:
    // Members are initialized in the order of their declaration, so the object has to stay above
    // the references into it.
    StageObject& made = Make(R"({"components": ["Image", {"$type": "BasicProgressBarDisplay", "image": "#made"},
        {"$type": "AnimatedProgressBarController", "progress": 0.2, "display": "#made", "animation": {"delay": 0.2, "ease": "Linear"}}]})");
    AnimatedProgressBarController& bar = Get<AnimatedProgressBarController>(made);
    Image& image = Get<Image>(made);
};

TEST_F(AnimatedBar, RestartsItsDelayWithEachChange) {
    EXPECT_FLOAT_EQ(image.FillAmount(), 0.2f);
    for (int i = 0; i < 10; ++i) {
        // Each change comes after 0.1 seconds, half the delay of 0.2, so the bar never starts to
        // move. The last target is 0.9.
        bar.SetProgress(i % 2 ? 0.9f : 0.7f);
        Pass(0.1);
    }
    EXPECT_FLOAT_EQ(image.FillAmount(), 0.2f) << "Changes come faster than its delay";
    // Half of the last delay is already over, so the bar gets about 0.6 seconds to move and is
    // still on its way from 0.2 to 0.9.
    Pass(0.7);
    EXPECT_NEAR(image.FillAmount(), 0.6f, 0.1f);
    bar.SetProgress(0);
    Pass(2);
    EXPECT_EQ(image.FillAmount(), 0);
}

TEST_F(AnimatedBar, ListenersCanStartAnotherChangeWhenItIsFull) {
    int levels = 0;
    bar.OnChangeEvent.AddListener([&](AProgressController&) {
        // Changes made inside the listener can call it again. After the jump to 0 the displayed
        // progress is below 1, so such a call returns here; the count of 3 ends the chain.
        if (bar.DisplayedProgress() < 1 || levels == 3) return;
        ++levels;
        bar.JumpToProgress(0);
        bar.SetProgress(levels == 3 ? 0.5f : 1);
    });
    bar.SetProgress(1);
    Pass(8);
    EXPECT_EQ(levels, 3);
    EXPECT_FLOAT_EQ(bar.DisplayedProgress(), 0.5f);
}

TEST_F(AnimatedBar, ShowsNaNAsEmpty) {
    // NaN fails every comparison, so a simple limit to the range from 0 to 1 could let it through.
    // Both setters have to end with an empty bar.
    for (auto set : {&AProgressController::SetProgress, &AProgressController::SetDisplayedProgress}) {
        (bar.*set)(std::numeric_limits<float>::quiet_NaN());
        Pass(2);
        EXPECT_EQ(image.FillAmount(), 0);
    }
}

TEST_F(AnimatedBar, DoesNotMoveIfAChangeIsReverted) {
    bar.SetProgress(0.9f);
    bar.SetProgress(0.2f);
    Pass(2);
    EXPECT_FLOAT_EQ(image.FillAmount(), 0.2f);
}

TEST_F(AnimatedBar, JumpCancelsTheRunningAnimation) {
    // The first jump comes during the delay of 0.2 seconds, the second after the bar has begun to
    // move. Neither may let the old target of 0.8 win later.
    for (double moved : {0.1, 0.5}) {
        bar.SetProgress(0.8f);
        Pass(moved);
        bar.JumpToProgress(0.1f);  // the bar shows a different object from now on
        Pass(2);
        EXPECT_FLOAT_EQ(image.FillAmount(), 0.1f) << moved;
    }
}

TEST_F(AnimatedBar, CanBeDestroyedDuringItsAnimation) {
    bar.SetProgress(0.8f);
    Pass(0.1);
    Engine::Destroy(&made);
    // The sequencer outlives the bar and keeps running, so an animation left behind would reach
    // for a destroyed object.
    Pass(2);
    EXPECT_EQ(log, "");
}

class DeltaBar : public ProgressBarTest {
protected:
    // Gives the fill of the main bar and then that of the delta bar, rounded to two digits.
    std::string Fills() { return fmt::format("{:.2f} {:.2f}", Get<Image>(made, "Main").FillAmount(), Get<Image>(made, "Delta").FillAmount()); }

    StageObject& made = Make(R"({"components": ["Text", {"$type": "DeltaProgressBarView", "main": "#made/Main", "delta": "#made/Delta"},
        {"$type": "DeltaProgressBarController", "progress": 0.8, "view": "#made"}, "DeltaProgressBarColorController",
        {"$type": "ProgressBarPercentageDisplay", "bar": "#made", "text": "#made"}],
        "children": [
            {"name": "Main", "components": ["Image", {"$type": "BasicProgressBarDisplay", "image": "#made/Main"}]},
            {"name": "Delta", "components": ["Image", {"$type": "BasicProgressBarDisplay", "image": "#made/Delta"}]}]})");
    DeltaProgressBarController& bar = Get<DeltaProgressBarController>(made);
};

TEST_F(DeltaBar, ShowsTheDifferenceUntilTheAnimationEnds) {
    Get<ProgressBarPercentageDisplay>(made).OnShowView(nullptr);
    auto& text = Get<Engine::Text>(made);
    EXPECT_EQ(text.GetText(), "80%");
    bar.SetProgress(0.5f);
    // The main bar shows the lower of the two values and the delta bar the higher, whichever way
    // the progress goes. Here that is a loss from 0.8 to 0.5, in red; the rise from 0.1 to 0.9
    // below is green.
    EXPECT_EQ(Fills(), "0.50 0.80");
    EXPECT_EQ(Get<Image>(made, "Delta").GetColor(), (Engine::Color{1, 0, 0, 1}));
    Pass(0.15);
    EXPECT_EQ(Fills(), "0.50 0.80");
    // The percentage already counts down while both bars stand still, so it follows the displayed
    // progress and not the fills.
    EXPECT_NE(text.GetText(), "80%");
    EXPECT_NE(text.GetText(), "50%");
    Pass(2);
    EXPECT_EQ(Fills(), "0.50 0.50");
    EXPECT_EQ(text.GetText(), "50%");

    bar.SetProgressFromTo(0.1f, 0.9f);
    EXPECT_EQ(Fills(), "0.10 0.90");
    EXPECT_EQ(Get<Image>(made, "Delta").GetColor(), (Engine::Color{0, 1, 0, 1}));
    Pass(0.5);
    bar.JumpToProgress(0.3f);
    Pass(2);
    EXPECT_EQ(Fills(), "0.30 0.30");
}

TEST_F(DeltaBar, AppliesSmallChangesImmediatelyUnlessItIsAnimating) {
    // A change of 0.005 isn't worth an animation and is shown at once.
    bar.SetProgress(0.805f);
    EXPECT_EQ(bar.DisplayedProgress(), 0.805f);
    bar.SetProgress(0.4f);
    Pass(0.5);
    // This step is just as small, but the bar is still moving down from 0.805. It only changes the
    // target, and the displayed value stays above 0.4 for now.
    bar.SetProgress(0.395f);
    EXPECT_GT(bar.DisplayedProgress(), 0.4f);
    Pass(2);
    EXPECT_FLOAT_EQ(bar.DisplayedProgress(), 0.395f);
}

TEST_F(DeltaBar, DoesNotMoveWhileStatic) {
    bar.SetProgress(0.2f);
    Pass(0.5);
    float shown = bar.DisplayedProgress();
    Get<ProgressBarPercentageDisplay>(made).OnShowView(nullptr);
    // A static value stops the running animation where it is. The text shows the 90% regardless,
    // so the two differ until the jump.
    bar.SetStaticProgress(0.9f);
    Pass(2);
    EXPECT_EQ(bar.DisplayedProgress(), shown);
    EXPECT_EQ(Get<Engine::Text>(made).GetText(), "90%");
    bar.JumpToProgress(shown);
    Pass(2);
    EXPECT_EQ(Get<Engine::Text>(made).GetText(), fmt::format("{}%", std::lround(shown * 100))) << "Although the bar itself hasn't moved";
    // Setting a progress normally ends the static state, and the bar moves again.
    bar.SetProgress(0.3f);
    Pass(2);
    EXPECT_EQ(Fills(), "0.30 0.30");
}

TEST_F(ProgressTest, ReusesSegments) {
    content.Write("templates/segment.json", R"({"name": "Segment"})");
    auto& made =
        Make(R"({"components": [{"$type": "ProgressBarSegmentsController", "segments": {"template": "templates/segment"}}], "children": [{}]})");
    auto& segments = Get<ProgressBarSegmentsController>(made);
    segments.SetSegmentCount(5);
    segments.SetSegmentCount(3);
    // The child that was there from the start counts as a segment, so four are added to make five.
    // The two that are not needed afterwards are deactivated and kept for later.
    ASSERT_EQ(made.Children().size(), 5);
    EXPECT_TRUE(made.Children()[2]->IsActive());
    EXPECT_FALSE(made.Children()[3]->IsActive());
}

}  // namespace
}  // namespace Orvo::CustomUI
