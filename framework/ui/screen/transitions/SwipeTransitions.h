#pragma once

#include "framework/ui/screen/transitions/AScreenTransition.h"
#include "framework/ui/screen/transitions/TransitionOverlay.h"

namespace Engine {
class Canvas;
class GraphicRaycaster;
}  // namespace Engine

namespace Orvo::View {

enum class SwipeDirection { Left = 0, Right = 1, Down = 2, Up = 3 };  // in which the picture moves
enum class SwipeMode { Arriving = 0, Leaving = 1 };

// Moves all that a screen shows, out of view or into it.
class ISwipeTransitionController {
public:
    virtual ~ISwipeTransitionController() = default;
    virtual void PrepareAnimation() = 0;
    // By parts of the screen, from its place.
    virtual void Move(const Engine::Vector2& offset) = 0;
    virtual void CleanUpAfterAnimation() = 0;

    static Engine::Vector2 OffsetAt(float progress, SwipeDirection direction, SwipeMode mode);
};

// Stands beside the screen controller of a screen that can be swiped. It moves the pictures of these cameras, with the canvases
// before them.
class CameraSwipeTransitionController : public Engine::Component, public ISwipeTransitionController {
public:
    static void Describe(Engine::TypeBuilder<CameraSwipeTransitionController>& type);
    void PrepareAnimation() override;
    void Move(const Engine::Vector2& offset) override;
    void CleanUpAfterAnimation() override;

private:
    Engine::Ref<Engine::Camera> _camera;
    Engine::Ref<Engine::Canvas> _rootCanvas;
    Engine::Ref<Engine::GraphicRaycaster> _lockedRaycaster;
};

// The same for a screen that is one canvas and needs no camera.
class CanvasSwipeTransitionController : public Engine::Component, public ISwipeTransitionController {
public:
    void PrepareAnimation() override {}
    void Move(const Engine::Vector2& offset) override;
    void CleanUpAfterAnimation() override;
};

// Moves a picture of what the screen shows when it is prepared.
class ImageSwipeTransitionController : public Engine::Tracked, public ISwipeTransitionController {
public:
    static void Describe(Engine::TypeBuilder<ImageSwipeTransitionController>& type);
    void PrepareAnimation() override { _picture.Show(); }
    void Move(const Engine::Vector2& offset) override;
    void CleanUpAfterAnimation() override { _picture.Release(); }

private:
    ScreenPicture _picture;
};

// The old screen moves out while the new one moves in behind it.
class SwipeTransition : public AScreenTransition {
public:
    static void Describe(Engine::TypeBuilder<SwipeTransition>& type);
    Engine::Task<> OnOldScreenClosing(IScreenDetail* oldScreen) override;
    void OnNewScreenLoaded(IScreenDetail& newScreen) override;
    bool DisposeOldScreenBeforeAnimation() const override { return false; }
    Engine::Task<> Animate() override;
    void Cleanup() override;

protected:
    void Leave(ISwipeTransitionController* oldScreen);

private:
    bool CanMove() const { return _oldScreen && _newScreen; }
    void Show(float progress);

    SwipeDirection _direction = SwipeDirection::Left;
    Engine::Ease _ease = Engine::Ease::InOutQuad;
    float _duration = 0.5f;
    Engine::Ref<ISwipeTransitionController> _oldScreen;
    Engine::Ref<ISwipeTransitionController> _newScreen;
};

// The same with a picture of the old screen, which itself is out of the way meanwhile.
class ScreenshotSwipeTransition : public SwipeTransition {
public:
    static void Describe(Engine::TypeBuilder<ScreenshotSwipeTransition>& type);
    Engine::Task<> OnOldScreenClosing(IScreenDetail* oldScreen) override;
    void Cleanup() override;

private:
    ImageSwipeTransitionController _screenshotController;
    Engine::Ref<ISwipeTransitionController> _hidden;
};

}  // namespace Orvo::View
