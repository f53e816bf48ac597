#pragma once

#include "framework/ui/screen/transitions/AScreenTransition.h"
#include "framework/ui/screen/transitions/TransitionOverlay.h"

namespace Orvo::View {

enum class SwipeDirection { Left = 0, Right = 1, Down = 2, Up = 3 };  // the direction of the movement
enum class SwipeMode { Arriving = 0, Leaving = 1 };

// Moves the whole content of a screen out of view or into it.
class ISwipeTransitionController {
public:
    virtual ~ISwipeTransitionController() = default;
    virtual void PrepareAnimation() = 0;
    // Moves the screen. offset is relative to the normal position, as a fraction of the screen size.
    virtual void Move(const Engine::Vector2& offset) = 0;
    virtual void CleanUpAfterAnimation() = 0;

    static Engine::Vector2 OffsetAt(float progress, SwipeDirection direction, SwipeMode mode);
};

// Moves the image of a screen's camera, together with the canvases that it draws. Place it next to the screen controller.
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

// Moves a screenshot, which is taken in PrepareAnimation.
class ImageSwipeTransitionController : public Engine::Tracked, public ISwipeTransitionController {
public:
    static void Describe(Engine::TypeBuilder<ImageSwipeTransitionController>& type);
    void PrepareAnimation() override { _picture.Show(); }
    void Move(const Engine::Vector2& offset) override;
    void CleanUpAfterAnimation() override { _picture.Release(); }

private:
    ScreenPicture _picture;
};

// Moves the old screen out while the new one follows it into view.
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

// Moves a screenshot of the old screen. The old screen itself is moved out of view meanwhile.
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
