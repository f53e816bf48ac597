/*
 * Checks how components on a child object react when a master controller changes its state. The
 * fixture builds a screen that starts in "build", and the tests switch it between "build" and
 * "fight" while running frames of chosen lengths. They cover delayed hiding, fading, moving and
 * preset animations, above all what happens when a change comes before the last one has finished,
 * and what an immediate change skips.
 */
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/widgets/multiviews/MultiView.h"

namespace Orvo::CustomUI {
namespace {

class MultiViews : public TemplateTest {
protected:
    // Creates a level screen in the state "building". Its only child has the given component.
    Engine::StageObject& MakeChild(std::string_view component) {
        for (std::string_view state : {"build", "fight"}) content.Write(fmt::format("data/{}.json", state), R"({"$type": "MultiViewStateID"})");
        // The component argument is spliced in after the controller reference, so it must be bare
        // JSON members. The child's RectTransform has the id "rect" so that animations can name it
        // as their target.
        screen = &Make(fmt::format(R"({{"components": ["ParentViewBehaviour", {{"$type": "MultiViewMasterController", "defaultState": "data/build"}}],
            "children": [{{"name": "Child", "components": [{{"$type": "RectTransform", "$id": "rect"}}, "CanvasGroup", {{"controller": "#made", {}}}]}}]}})",
                                   component));
        // A frame of zero length lets the objects start up without advancing any delay or
        // animation.
        application.Frame(0);
        return *screen->FindChild("Child");
    }
    void Show(std::string_view state, bool immediately = false) {
        Get<MultiViewMasterController>(*screen).SetState(Engine::Assets::Load<MultiViewStateID>(fmt::format("data/{}", state)), immediately);
    }

    // Set by MakeChild, which therefore has to be called before Show.
    Engine::StageObject* screen = nullptr;
};

TEST_F(MultiViews, ObjectStaysActiveIfShownAgainWithinTheHideDelay) {
    auto& child = MakeChild(R"("$type": "MultiViewActivateComponent", "states": ["data/build"], "hideDelay": 1)");
    EXPECT_TRUE(child.IsActive());
    Show("fight");
    application.Frame(0.6);
    Show("build");
    // Together the two frames last 1.2 seconds, longer than the delay of 1. A hide still pending
    // from the first change would have switched the child off by now.
    application.Frame(0.6);
    EXPECT_TRUE(child.IsActive());
    Show("fight");
    application.Frame(1.1);
    EXPECT_FALSE(child.IsActive());
    // Going back shows the child at once, without a frame in between; the delay applies to hiding
    // only.
    Get<MultiViewMasterController>(*screen).SetPreviousState();
    EXPECT_TRUE(child.IsActive());
    Show("fight", true);
    EXPECT_FALSE(child.IsActive());
}

TEST_F(MultiViews, FadingGroupIsInteractableUntilItIsHidden) {
    auto& group = Get<Engine::CanvasGroup>(MakeChild(R"("$type": "MultiViewCanvasGroupAlphaComponent", "states": ["data/build"])"));
    Show("fight");
    // Half a second takes the alpha halfway, and the group must still accept input at that point.
    application.Frame(0.5);
    EXPECT_TRUE(group.IsInteractable());
    EXPECT_FLOAT_EQ(group.Alpha(), 0.5f);
    Show("build");
    EXPECT_TRUE(group.IsInteractable()) << "The end of the fade out comes before the start of the fade in";
    Show("fight");
    application.Frame(1);
    EXPECT_FALSE(group.IsInteractable());
    EXPECT_EQ(group.Alpha(), 0);
}

TEST_F(MultiViews, AnchoredPositionIsAnimatedOrSetImmediately) {
    auto& rect =
        Engine::RectTransform::Of(MakeChild(R"("$type": "MultiViewAnchoredPositionComponent", "states": ["data/build"], "activePosition": [0, 10],
        "hide": {"duration": 2, "ease": {"ease": "Linear"}})"));
    EXPECT_EQ(rect.AnchoredPosition().y, 10);
    Show("fight");
    // One of the two seconds has passed, so the linear ease is halfway from 10 to 0.
    application.Frame(1);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 5);
    // The immediate change comes in the middle of the animation and must go straight to its end
    // value.
    Show("fight", true);
    EXPECT_EQ(rect.AnchoredPosition().y, 0);
}

TEST_F(MultiViews, EachStateCanHaveItsOwnAnimation) {
    auto& child = MakeChild(R"("$type": "MultiViewPresetTweenComponent",
        "presets": [{"states": ["data/fight"], "animation": {"segments": [
            {"$type": "ObjectTweenSegment", "target": "#rect", "action": {"$type": "ScaleTweenAction", "to": [2, 2, 2]}}]}}],
        "otherwise": {"segments": [
            {"$type": "ObjectTweenSegment", "target": "#rect", "action": {"$type": "ScaleTweenAction", "to": [1, 1, 1]}}]})");
    Show("fight", true);
    EXPECT_EQ(child.GetTransform().LocalScale().x, 2);
    // No preset lists "build", so the animation under "otherwise" runs and brings the scale back
    // from 2 to 1.
    Show("build");
    application.Frame(0.5);
    // Starting anew from here would leave the scale short of 1 after the remaining half second.
    Show("build");
    application.Frame(0.5);
    EXPECT_EQ(child.GetTransform().LocalScale().x, 1) << "The same animation isn't begun again";
}

}  // namespace
}  // namespace Orvo::CustomUI
