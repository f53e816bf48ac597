/*
 * Slides two screens side by side, the old one out and the new one in. SwipeTransition gets a
 * controller for each screen, prepares both, and moves them together from the progress that Play
 * reports. How a screen moves depends on its controller: by the viewport of a camera, by the
 * position of a canvas, or by the anchors of a screenshot. If a controller is missing, nothing
 * moves, but Cleanup still restores the one that was prepared.
 */
#include "framework/ui/screen/transitions/SwipeTransitions.h"

#include "engine/Screen.h"
#include "engine/content/AssetReview.h"
#include "engine/draw/Camera.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/BaseScreenController.h"

namespace Orvo::View {

using Engine::Task;
using Engine::Vector2;

// The array follows the order of the SwipeDirection values. For Left at progress 0.25, the leaving
// screen is at {-0.25, 0} and the arriving one at {0.75, 0}, so they stay exactly one screen
// apart. At progress 1 the arriving screen is at its normal position.
Vector2 ISwipeTransitionController::OffsetAt(float progress, SwipeDirection direction, SwipeMode mode) {
    static constexpr std::array<Vector2, 4> directions{Vector2{-1, 0}, Vector2{1, 0}, Vector2{0, -1}, Vector2{0, 1}};
    return directions.at(static_cast<std::size_t>(direction)) * (mode == SwipeMode::Leaving ? progress : progress - 1);
}

void CameraSwipeTransitionController::PrepareAnimation() {
    auto* raycaster = _rootCanvas ? _rootCanvas->GetComponent<Engine::GraphicRaycaster>() : nullptr;
    if (!raycaster || !raycaster->IsEnabled()) return;
    // Remembered only if it was enabled, so that the cleanup doesn't enable a raycaster that was
    // already off before the animation.
    _lockedRaycaster = raycaster;
    raycaster->SetEnabled(false);
}

void CameraSwipeTransitionController::Move(const Vector2& offset) {
    // The viewport keeps its full size and only its corner moves, so {0, 0} is the normal picture.
    if (_camera) _camera->SetViewport({offset, {1, 1}});
}

void CameraSwipeTransitionController::CleanUpAfterAnimation() {
    Move({0, 0});
    if (_lockedRaycaster) _lockedRaycaster->SetEnabled(true);
    // Forgotten after use, so a second cleanup doesn't enable it again.
    _lockedRaycaster = nullptr;
}

// Moves a screen that consists of a single canvas without a camera.
class CanvasSwipeTransitionController : public Engine::Component, public ISwipeTransitionController {
public:
    void PrepareAnimation() override {}
    void Move(const Vector2& offset) override {
        auto* canvas = GetComponent<Engine::Canvas>();
        if (!canvas) return;
        // The offset below is added to the current position, so this relies on Fit to return the
        // canvas to its normal place first. Otherwise the offsets of successive frames would add
        // up.
        canvas->Fit();
        Vector2 wholePixels = glm::round(offset * Engine::Screen::Size());
        GetTransform().SetPosition(GetTransform().Position() + Engine::Vector3(wholePixels, 0));
    }
    void CleanUpAfterAnimation() override { Move({0, 0}); }
};

// Returns null without logging, for callers that can do without a controller. Expect is the
// variant that reports it.
static ISwipeTransitionController* FindOn(const IScreenDetail* screen) {
    BaseScreenController* controller = screen ? screen->ScreenController() : nullptr;
    return controller ? controller->GetComponent<ISwipeTransitionController>() : nullptr;
}

static ISwipeTransitionController* Expect(const IScreenDetail* screen, const AScreenTransition& transition, std::string_view screenRole) {
    ISwipeTransitionController* swipe = FindOn(screen);
    if (!swipe)
        Debug::LogError(
            fmt::format("{} Animate() - ISwipeTransitionController not found on {} screen!", Engine::ShortName(typeid(transition)), screenRole));
    return swipe;
}

void ImageSwipeTransitionController::Move(const Vector2& offset) {
    // Rounds to whole pixels, because otherwise the edges of the screenshot are blurred.
    Vector2 wholePixels = glm::round(offset * Engine::Screen::Size()) / Engine::Screen::Size();
    // The anchors stay one full screen apart, so the picture moves without changing its size. An
    // offset of {-0.25, 0} on a screen 1000 pixels wide gives anchors from {-0.25, 0} to {0.75,
    // 1}.
    if (Engine::RectTransform* place = _picture.Place()) place->SetAnchors(wholePixels, wholePixels + 1.f);
}

Task<> SwipeTransition::OnOldScreenClosing(IScreenDetail* oldScreen) {
    Leave(Expect(oldScreen, *this, "old"));
    co_return;
}

Task<> ScreenshotSwipeTransition::OnOldScreenClosing(IScreenDetail* oldScreen) {
    // Takes the screenshot, so it must come before the old screen is moved away below.
    Leave(&_screenshotController);
    _hidden = FindOn(oldScreen);
    if (!_hidden) co_return;
    _hidden->PrepareAnimation();
    // One full screen width to the right, so that only the screenshot is seen moving.
    _hidden->Move({1, 0});
}

void ScreenshotSwipeTransition::Cleanup() {
    SwipeTransition::Cleanup();
    // If the change has failed, the old screen is still in use, and this brings it back into view.
    if (_hidden) _hidden->CleanUpAfterAnimation();
}

void SwipeTransition::Leave(ISwipeTransitionController* oldScreen) {
    _oldScreen = oldScreen;
    if (_oldScreen) _oldScreen->PrepareAnimation();
}

void SwipeTransition::OnNewScreenLoaded(IScreenDetail& newScreen) {
    _newScreen = Expect(&newScreen, *this, "new");
    if (_newScreen) _newScreen->PrepareAnimation();
    // Puts the new screen at its starting place at once, because frames can pass before Animate is
    // called. For Left that is {1, 0}, just beyond the right edge.
    Show(0);
}

Task<> SwipeTransition::Animate() {
    // If either controller is missing, the task completes at once and the screens change without
    // movement.
    if (CanMove()) co_await Play(_duration, _ease, [this](float progress) { Show(progress); });
}

void SwipeTransition::Show(float progress) {
    // Needed here too, because OnNewScreenLoaded calls this without checking both controllers.
    if (!CanMove()) return;
    _oldScreen->Move(ISwipeTransitionController::OffsetAt(progress, _direction, SwipeMode::Leaving));
    _newScreen->Move(ISwipeTransitionController::OffsetAt(progress, _direction, SwipeMode::Arriving));
}

// Treats each side on its own, because _newScreen is still null if loading has failed.
void SwipeTransition::Cleanup() {
    if (_oldScreen) _oldScreen->CleanUpAfterAnimation();
    if (_newScreen) _newScreen->CleanUpAfterAnimation();
}

void CameraSwipeTransitionController::Describe(Engine::TypeBuilder<CameraSwipeTransitionController>& type) {
    type.Field<&CameraSwipeTransitionController::_camera>().Needed();
    type.Field<&CameraSwipeTransitionController::_rootCanvas>();
}
void ImageSwipeTransitionController::Describe(Engine::TypeBuilder<ImageSwipeTransitionController>& type) {
    type.Field<&ImageSwipeTransitionController::_picture>();
}
void SwipeTransition::Describe(Engine::TypeBuilder<SwipeTransition>& type) {
    type.Base<AScreenTransition>();
    type.Fields<&SwipeTransition::_direction, &SwipeTransition::_ease, &SwipeTransition::_duration>();
}
void ScreenshotSwipeTransition::Describe(Engine::TypeBuilder<ScreenshotSwipeTransition>& type) {
    type.Base<SwipeTransition>();
    type.Field<&ScreenshotSwipeTransition::_screenshotController>();
}
static const Engine::Described<CanvasSwipeTransitionController> described;
// Move does nothing without a canvas on the same object.
static const Engine::NeedsComponent<CanvasSwipeTransitionController, Engine::Canvas> swipeNeedsCanvas;

}  // namespace Orvo::View
