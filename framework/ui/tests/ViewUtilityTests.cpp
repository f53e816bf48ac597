/*
 * Tests helpers that views share: canvas groups that follow show and hide requests, a pause that
 * stops time, a counted loading overlay, view identifiers, and components that adapt to the shape
 * and safe area of the screen. A test builds its objects from JSON through Make, or adds
 * components to the fixture's object, then calls them or changes the screen and reads the
 * resulting state. Fades and safe areas need a call of application.Frame before the result can be
 * read, whereas a new screen size takes effect at once. Screen size and safe area are global, so
 * they are put back after use.
 */
#include <gmock/gmock.h>

#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/draw/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "framework/ui/screen/ScreenUtils.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/view/ComponentViews.h"
#include "framework/ui/view/LoadingOverlayController.h"
#include "framework/ui/view/ResponsiveBehaviours.h"
#include "framework/ui/view/SafeAreaController.h"
#include "framework/ui/view/ViewIdentifier.h"

namespace Orvo::View {
namespace {

using Engine::StageObject;

// The screen size outlives a single test, so it is set before and after each one. The notch
// heights and the reference shape of the cameras below depend on 1080 x 1920.
class ViewUtilities : public TemplateTest {
protected:
    ViewUtilities() { Engine::Screen::SetSize(1080, 1920); }
    ~ViewUtilities() override { Engine::Screen::SetSize(1080, 1920); }

    StageObject& object = StageObject::Create("object");
};

TEST_F(ViewUtilities, CanvasGroupFollowsRequestsOfAForceHiddenView) {
    auto& group = object.AddComponent<Engine::CanvasGroup>();
    auto& view = object.AddComponent<ViewCanvasGroupBehaviour>();
    view.SetForceHidden(true);
    view.OnHideView(nullptr);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_FALSE(group.BlocksRaycasts());
    view.OnShowView(nullptr);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_TRUE(group.IsInteractable());
    // Force hiding changes what the view reports, not what the group does: after OnShowView the
    // alpha is 1 and input is accepted, while IsVisible stays false.
    EXPECT_FALSE(view.IsVisible());
}

TEST_F(ViewUtilities, TimeContinuesWhenThePauseManagerIsDeactivated) {
    StageObject& pause = Make(R"({"components": ["RectTransform", "Canvas", "PauseManager"]})");
    // One frame lets the manager start, after which its canvas is off until Pause turns it on.
    application.Frame(0.02);
    EXPECT_FALSE(Get<Engine::Canvas>(pause).IsEnabled());
    Get<PauseManager>(pause).Pause();
    EXPECT_EQ(Engine::Time::Scale(), 0);
    EXPECT_TRUE(Get<Engine::Canvas>(pause).IsEnabled());
    // Nobody resumes the game here. Without a reset on deactivation the scale would stay at 0,
    // with no active manager left to raise it.
    pause.SetActive(false);
    EXPECT_EQ(Engine::Time::Scale(), 1);
}

TEST_F(ViewUtilities, LoadingOverlayStaysUntilAllRequestsEnd) {
    StageObject& made = Make(R"({"components": [
        {"$type": "LoadingOverlayController", "overlay": "#made/Cover", "canvasGroup": "#made/Cover", "fadeDuration": 1}],
        "children": [{"name": "Cover", "components": ["CanvasGroup"]}]})");
    auto& overlay = Get<LoadingOverlayController>(made);
    auto& cover = *made.FindChild("Cover");
    auto& group = Get<Engine::CanvasGroup>(cover);
    EXPECT_FALSE(cover.IsActive());

    // The count goes 1, 2 and later 1, 0. Thus the first hide leaves the alpha at 1 and the second
    // one starts the fade.
    overlay.ShowLoadingOverlay();
    overlay.ShowLoadingOverlay();
    EXPECT_EQ(group.Alpha(), 0);
    application.Frame(1);
    EXPECT_EQ(group.Alpha(), 1);
    overlay.HideLoadingOverlay();
    application.Frame(1);
    EXPECT_EQ(group.Alpha(), 1);
    overlay.HideLoadingOverlay();
    // Nine tenths of the fade of 1 second: the cover is still active but no longer takes input.
    application.Frame(0.9);
    EXPECT_TRUE(cover.IsActive());
    EXPECT_FALSE(group.IsInteractable());

    // The old fade out has 0.1 seconds left, so the 0.5 seconds below would complete it and
    // deactivate the cover if it were still running.
    overlay.ShowLoadingOverlay();
    application.Frame(0.5);
    EXPECT_TRUE(cover.IsActive()) << "The fade out before it must not end it";
    application.Frame(0.5);
    overlay.HideLoadingOverlay();
    application.Frame(1);
    EXPECT_FALSE(cover.IsActive());

    // This takes the count from 0 to -1. The next show merely brings it back to 0, so the cover
    // stays off, and the one after that reaches 1 and turns it on.
    overlay.HideLoadingOverlay();
    EXPECT_THAT(log, testing::HasSubstr("Loading overlay count is negative!"));
    overlay.ShowLoadingOverlay();
    EXPECT_FALSE(cover.IsActive());
    overlay.ShowLoadingOverlay();
    EXPECT_TRUE(cover.IsActive());
}

TEST_F(ViewUtilities, ExtraHideDoesNotBreakTheInvisibleOverlay) {
    Engine::StageObject& made = Make(R"({"components": [{"$type": "LoadingOverlayController", "invisibleOverlay": "#made/Cover"}],
        "children": [{"name": "Cover"}]})");
    auto& overlay = Get<LoadingOverlayController>(made);
    // Unlike the fading overlay, this one keeps no debt: after a surplus hide a single show is
    // enough to activate the cover.
    overlay.HideInvisibleLoadingOverlay();
    overlay.ShowInvisibleLoadingOverlay();
    EXPECT_TRUE(made.FindChild("Cover")->IsActive());
    overlay.HideInvisibleLoadingOverlay();
    EXPECT_FALSE(made.FindChild("Cover")->IsActive());
}

TEST_F(ViewUtilities, IdentifierReportsTheStateOfItsView) {
    content.Write("data/shop.json", R"({"$type": "ViewIdentifier"})");
    auto& notifier = Get<ViewStateNotifier>(Make(R"({"components": [{"$type": "ViewStateNotifier", "identifier": "data/shop"}]})"));
    ViewIdentifier& shop = *notifier.Identifier();
    notifier.OnHideView(nullptr);  // simulates a preloaded window, which is hidden before it is shown for the first time
    notifier.OnShowView(nullptr);
    EXPECT_TRUE(shop.IsFirstTimeVisible());
    notifier.OnHideView(nullptr);
    EXPECT_FALSE(shop.IsVisible());
    notifier.OnShowView(nullptr);
    EXPECT_TRUE(shop.IsVisible());
    // The flag was still true after the first show, although a hide came before it. It is the
    // second show that ends it.
    EXPECT_FALSE(shop.IsFirstTimeVisible());
}

// A screen size with the answer that IsWide must give for it.
struct Shape {
    int width, height;
    bool isWide;
};
TEST_F(ViewUtilities, OnlyScreensBeyondTheThresholdAreWide) {
    // Counts the calls, which tells a change of state from a mere change of size.
    class Layout : public AWidescreenResponsiveBehaviour {
    public:
        int changes = 0;

    private:
        void OnWidescreenStateChange(bool) override { ++changes; }
    };
    Engine::Screen::SetSize(1080, 1920);
    auto& layout = object.AddComponent<Layout>();
    EXPECT_EQ(layout.changes, 1) << "Told at once";
    // Width divided by height gives about 1.78, 1.48, 0.75 and 0.56, so the threshold lies
    // somewhere between 0.75 and 1.48.
    for (Shape shape : {Shape{1920, 1080, true}, {1600, 1080, true}, {1536, 2048, false}, {1080, 1920, false}}) {
        Engine::Screen::SetSize(shape.width, shape.height);
        EXPECT_EQ(layout.IsWide(), shape.isWide) << shape.width;
    }
    // One call came when the component was added, one on turning wide at 1920 x 1080 and one on
    // turning back at 1536 x 2048. Sizes that keep the state add none.
    EXPECT_EQ(layout.changes, 3);
}

TEST_F(ViewUtilities, CameraKeepsItsVisibleWidthOnNarrowScreens) {
    auto& camera = Get<Engine::Camera>(Make(R"({"components": [
        {"$type": "Camera", "fieldOfView": 40}, {"$type": "CameraKeepWidth", "fieldOfViewAcross": 30}]})"));
    // The camera stands at the origin, so x at depth 10 is half the visible width there. With 30
    // degrees across it is 10 * tan(15°), about 2.68, whatever the height of the screen.
    auto edge = [&] { return camera.ViewportToWorld({1, 0.5f, 10}).x; };
    for (auto [width, height] : {std::pair{1080, 1920}, {1080, 2400}}) {
        Engine::Screen::SetSize(width, height);
        EXPECT_NEAR(edge(), 10 * std::tan(glm::radians(15.0f)), 1e-4f);
    }
    Engine::Screen::SetSize(1920, 1080);
    EXPECT_EQ(camera.FieldOfView(), 40);
    Engine::Screen::SetSize(1080, 1920);
}

TEST_F(ViewUtilities, CameraKeepsItsLowerEdgeOnTallScreens) {
    auto& camera = Get<Engine::Camera>(Make(R"({"position": [0, 20, -16], "rotation": [54, 0, 0], "components": [
        {"$type": "Camera", "fieldOfView": 37}, {"$type": "CameraKeepWidth", "fieldOfViewAcross": 21, "movesAhead": 1}]})"));
    // Follows the ray through the bottom middle of the screen to the plane y = 0. It gets there
    // after t = -origin.y / direction.y, and z is then origin.z + t * direction.z.
    auto lowerEdge = [&] {
        Engine::Ray ray = camera.ScreenToRay({Engine::Screen::Size().x / 2, 0});
        return ray.origin.z - ray.direction.z * ray.origin.y / ray.direction.y;
    };
    // Measured at the 1080 x 1920 of the fixture. The loop ends with that size again, which would
    // reveal an error that adds up from change to change.
    float designed = lowerEdge();
    for (auto [width, height] : {std::pair{1080, 2400}, {1536, 2048}, {1080, 1920}}) {
        Engine::Screen::SetSize(width, height);
        EXPECT_NEAR(lowerEdge(), designed, 1e-3f) << width << "x" << height;
    }
}

TEST_F(ViewUtilities, OrthographicCameraKeepsItsWidthAndLowerEdge) {
    auto& camera = Get<Engine::Camera>(Make(R"({"components": [
        {"$type": "Camera", "orthographic": true},
        {"$type": "OrthographicCameraKeepWidth", "widescreenMultiplier": 1.2, "lockYOffset": true, "yOffset": 2}]})"));
    Engine::Screen::SetSize(1000, 2000);
    EXPECT_FLOAT_EQ(camera.OrthographicSize(), 5);
    EXPECT_FLOAT_EQ(camera.ViewportToWorld({0.5f, 0, 10}).y, 2);
    // At 1000 x 2000 half the width is 5 * 0.5 = 2.5. The multiplier for wide screens makes it 2.5
    // * 1.2 = 3, while the lower edge stays at the yOffset of 2.
    Engine::Screen::SetSize(1600, 900);
    EXPECT_FLOAT_EQ(camera.ViewportToWorld({1, 0.5f, 10}).x, 3);
    EXPECT_FLOAT_EQ(camera.ViewportToWorld({0.5f, 0, 10}).y, 2);
    Engine::Screen::SetSize(1080, 1920);
}

TEST_F(ViewUtilities, ContentAvoidsNotches) {
    auto& rect = Engine::RectTransform::Of(object);
    object.AddComponent<SafeAreaController>();
    EXPECT_EQ(rect.AnchorMax(), Engine::Vector2(1, 1));
    // The area leaves out 96 of 1920 at either end, so the anchors become 96 / 1920 = 0.05 and (96
    // + 1728) / 1920 = 0.95.
    Engine::Screen::SetSafeArea({{0, 96}, {1080, 1728}});
    application.Frame(0);
    EXPECT_FLOAT_EQ(rect.AnchorMin().y, 0.05f);
    EXPECT_FLOAT_EQ(rect.AnchorMax().y, 0.95f);
    EXPECT_FLOAT_EQ(rect.AnchorMax().x, 1);
    // The destructor of the fixture sets the size alone, so the full area is put back here for the
    // tests that follow.
    Engine::Screen::SetSafeArea({{0, 0}, Engine::Screen::Size()});
}

TEST_F(ViewUtilities, ElementsAnchoredToAnEdgeAvoidNotches) {
    Engine::StageObject& screen =
        Make(R"({"name": "Screen", "components": ["Canvas", {"$type": "SafeAreaLayout", "backgrounds": ["#Screen/Sky"]}], "children": [
        {"name": "Fills", "components": [{"$type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}]},
        {"name": "Sky", "components": [{"$type": "RectTransform", "anchorMin": [0, 1], "anchorMax": [1, 1]}]},
        {"name": "Title", "components": [{"$type": "RectTransform", "anchorMin": [0.5, 1], "anchorMax": [0.5, 1]}]}]})");
    auto top = [&](const char* name) { return Engine::RectTransform::Of(*screen.FindChild(name)).AnchorMax().y; };
    // Title hangs on the upper edge and moves to 1 - 192 / 1920 = 0.9. Fills spans the whole
    // height and Sky is listed as a background, so both stay at 1. The pass without a notch shows
    // that the shift is taken back.
    for (float notch : {192.f, 0.f}) {
        Engine::Screen::SetSafeArea({{0, 0}, {1080, 1920 - notch}});
        application.Frame(0);
        EXPECT_FLOAT_EQ(top("Title"), 1 - notch / 1920);
        EXPECT_EQ(top("Fills"), 1);
        EXPECT_EQ(top("Sky"), 1);
    }
}

}  // namespace
}  // namespace Orvo::View
