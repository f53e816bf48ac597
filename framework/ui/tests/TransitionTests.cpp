/*
 * Plays screen transitions frame by frame and checks what covers or moves the screens on the way.
 * Most tests start a change from screen a to screen b, leave it unfinished and step the
 * application until the moment they want to examine. Fades and screenshots are watched through
 * images in the bottom UI, and swipes through the viewports of the two cameras. The last test
 * drives the loading overlay with requests that overlap.
 */
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/draw/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/screen/transitions/SwipeTransitions.h"
#include "framework/ui/tests/ScreenTest.h"
#include "framework/ui/window/CachedRenderTextures.h"

namespace Orvo::View {
namespace {

class Transitions : public ScreenTest {
protected:
    // Opens screen a and begins the change to b with the given transition. The change is kept in a
    // member and not waited for, so that a test can look at it between frames.
    void StartWith(const std::string& transition) {
        std::string swipe = R"(, {"$type": "CameraSwipeTransitionController", "camera": "#Camera:Camera"})";
        for (const char* id : {"a", "b"}) AddScreen(id, "", swipe, R"(, {"name": "Camera", "components": ["Camera"]})");
        // This name gets no screen, so a change to it fails, which the tests use to check the
        // clean-up.
        Name("lost");
        content.Write("data/transition.json", transition);
        content.Write("templates/transitions.json", R"({"components": [{"$type": "TransitionManager", "useDefaultTransition": true,
            "defaultTransition": {"transition": "data/transition"}}]})");
        StartScreens();
        Engine::Instantiate(Engine::Assets::GetTemplate("templates/transitions"));
        Go("a");
        change = screens->ChangeScreenAsync(Screen("b"));
    }
    // Returns null if the bottom UI has no such object or the object lacks the component.
    template <class T>
    T* Overlay(std::string_view name) {
        Engine::StageObject* object = windows->BottomUI()->GetObject().FindChild(name);
        return object ? object->GetComponent<T>() : nullptr;
    }
    static Engine::Rect Viewport(std::string_view scene) { return Engine::Scene::Find(scene)->FindComponent<Engine::Camera>()->Viewport(); }
    Engine::Task<bool> change;
};

TEST_F(Transitions, FadeCoversTheLoadingAndEndsEvenIfItFails) {
    StartWith(R"({"$type": "FadeOutTransition", "color": "#00000080", "hideDuration": 0.1, "showDuration": 0.1})");
    auto* cover = Overlay<Engine::Image>("ScreenTransitionImage");
    ASSERT_NE(cover, nullptr);
    float seenWhenLoaded = 0;
    // Records how opaque the cover is at the very moment the new screen is shown. It must be 1, or
    // the player would see the screens being swapped.
    screens->OnNewScreenShownSignal.AddListener([&](IScreenDetail&) { seenWhenLoaded = cover->Alpha(); });
    application.Frame(3);  // a slow frame must not skip the animation
    EXPECT_LT(cover->Alpha(), 1);
    EXPECT_GT(cover->Alpha(), 0);
    while (!change.IsDone()) application.Frame(0.02);
    EXPECT_EQ(seenWhenLoaded, 1);
    EXPECT_FALSE(cover->IsEnabled());

    // A failed change must not leave the cover over the screen that is still open.
    EXPECT_FALSE(Go("lost"));
    EXPECT_FALSE(cover->IsEnabled());
}

TEST_F(Transitions, ScreenshotFadeShowsAndReleasesItsScreenshot) {
    StartWith(R"({"$type": "ScreenshotFadeOut", "showDuration": 0.1})");
    auto* picture = Overlay<Engine::RawImage>("ScreenTransitionRawImage");
    EXPECT_NE(picture->GetTexture(), nullptr);
    while (!change.IsDone()) application.Frame(0.02);
    EXPECT_FALSE(picture->IsEnabled());
    // The screenshot uses a cached render texture, which has to be given back when the fade ends.
    EXPECT_EQ(CachedRenderTextures::ActiveCount(), 0);
}

TEST_F(Transitions, SwipeMovesBothScreens) {
    StartWith(R"({"$type": "SwipeTransition", "direction": "Left", "ease": "Linear", "duration": 0.4})");
    while (!IsOpen("b") || Viewport("b").min.x == 0 || Viewport("b").min.x > 0.5f) application.Frame(0.02);
    // The screens stay exactly one width apart: with b at 0.45, a is at -0.55.
    EXPECT_NEAR(Viewport("b").min.x - Viewport("a").min.x, 1, 1e-4);
    EXPECT_LT(Viewport("a").min.x, -0.4f);
    while (!change.IsDone()) application.Frame(0.02);
    EXPECT_EQ(Viewport("b").min, Engine::Vector2(0, 0));

    // After a quarter of the swipe, the leaving screen has moved 0.25 in the direction, and the
    // arriving one is a full screen behind it. For Left that is -0.25 and -0.25 + 1 = 0.75.
    struct {
        SwipeDirection direction;
        Engine::Vector2 leaving, arriving;
    } cases[] = {{SwipeDirection::Left, {-0.25f, 0}, {0.75f, 0}},
                 {SwipeDirection::Right, {0.25f, 0}, {-0.75f, 0}},
                 {SwipeDirection::Down, {0, -0.25f}, {0, 0.75f}},
                 {SwipeDirection::Up, {0, 0.25f}, {0, -0.75f}}};
    for (const auto& testCase : cases) {
        EXPECT_EQ(ISwipeTransitionController::OffsetAt(0.25f, testCase.direction, SwipeMode::Leaving), testCase.leaving);
        EXPECT_EQ(ISwipeTransitionController::OffsetAt(0.25f, testCase.direction, SwipeMode::Arriving), testCase.arriving);
    }
}

TEST_F(Transitions, ScreenshotSwipeMovesTheOldScreenOutOfView) {
    StartWith(R"({"$type": "ScreenshotSwipeTransition", "direction": "Left", "ease": "Linear", "duration": 0.4})");
    while (!IsOpen("b") || Viewport("b").min.x == 0 || Viewport("b").min.x > 0.5f) application.Frame(0.02);
    auto* picture = Overlay<Engine::RawImage>("ScreenTransitionRawImage");
    // The picture takes the place of the old screen, so it is the picture that stays one width
    // away from b.
    EXPECT_NEAR(Viewport("b").min.x - picture->GetRectTransform().AnchorMin().x, 1, 0.01);
    // The camera of a is moved out of view, from 1 onwards, so that it does not show beside its
    // own picture.
    EXPECT_GE(Viewport("a").min.x, 1);
    while (!change.IsDone()) application.Frame(0.02);
    EXPECT_FALSE(picture->IsEnabled());
    EXPECT_FALSE(Go("lost"));
    // The failed change must leave b where it was, not shifted aside.
    EXPECT_EQ(Viewport("b").min, Engine::Vector2(0, 0));
}

TEST_F(Transitions, LoadingOverlayAppliesTheLatestRequest) {
    Start();
    content.Write(
        "templates/overlay.json",
        R"({"name": "O", "components": ["CanvasGroup", "ParentViewBehaviour", {"$type": "LoadingOverlay", "parentView": "#O:ParentViewBehaviour",
        "showAnimation": {"segments": [{"$type": "ObjectTweenSegment", "target": "#O:CanvasGroup", "action": {"$type": "CanvasGroupFadeTweenAction", "to": 1, "duration": 1}}]},
        "hideAnimation": {"segments": [{"$type": "ObjectTweenSegment", "target": "#O:CanvasGroup", "action": {"$type": "CanvasGroupFadeTweenAction", "to": 0, "duration": 1}}]}}]})");
    auto& object = Engine::Instantiate(Engine::Assets::GetTemplate("templates/overlay"));
    // From here on this name hides the fixture's content folder, so files have to be written
    // before it.
    auto& content = *object.GetComponent<ParentViewBehaviour>();
    auto& overlay = *Core::AGame::Service<LoadingOverlay>();
    EXPECT_FALSE(overlay.IsVisible());
    Engine::Task<> first = overlay.SetStateAsync(true);
    application.Frame(0.5);
    // Asking again for the state that is already on its way is done at once and does not stop the
    // running fade.
    EXPECT_TRUE(overlay.SetStateAsync(true).IsDone());
    EXPECT_TRUE(overlay.IsFading());
    Engine::Task<> second = overlay.SetStateAsync(false);
    application.Frame(0.5);
    EXPECT_TRUE(first.IsDone());
    // The content already counts as hidden while the fade, which takes a second, is only half
    // over.
    EXPECT_FALSE(second.IsDone() || content.IsVisible());
    // The second argument skips the fade, so the task is done on return.
    Engine::Task<> third = overlay.SetStateAsync(true, true);
    EXPECT_TRUE(third.IsDone() && content.IsVisible());
    EXPECT_FALSE(overlay.IsFading());
    // The hiding that was replaced must not take effect in a later frame.
    application.Frame(0.1);
    EXPECT_TRUE(overlay.CurrentState() && content.IsVisible());
}

}  // namespace
}  // namespace Orvo::View
