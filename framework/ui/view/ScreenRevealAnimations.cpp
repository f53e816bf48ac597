/*
 * Plays sets of animations when a screen or view appears. The base class either starts them all at
 * once or returns a task that waits for them. ScreenRevealAnimationController reacts to the signal
 * of the screen manager, while PlayScreenRevealAnimationTask finds its controller as a service and
 * blocks input with a MenuCover until the animations end.
 */
#include "framework/ui/view/ScreenRevealAnimations.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/screen/ScreenManager.h"

namespace Entities::Utils {

using Orvo::Core::AGame;
using Orvo::View::AViewBehaviour;

void ScreenRevealAnimationControllerBase::Describe(Engine::TypeBuilder<ScreenRevealAnimationControllerBase>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ScreenRevealAnimationControllerBase::ShowAnimations>();
    type.Action("PlayAll", &ScreenRevealAnimationControllerBase::PlayAllTweens);
}

void ScreenRevealAnimationControllerBase::PlayAllTweens() {
    for (const auto& animation : ShowAnimations) {
        if (animation) animation->Play();
    }
}

// Finishes when all animations have finished, unlike PlayAllTweens, which doesn't wait. Each
// animation gets the same cancellation token, and empty entries are skipped.
Engine::Task<> ScreenRevealAnimationControllerBase::PlayShowAnimation(std::stop_token cancellation) {
    std::vector<Engine::Task<>> animations;
    for (const auto& animation : ShowAnimations) {
        if (animation) animations.push_back(animation->PlayAsync(cancellation));
    }
    co_await Engine::WhenAll(std::move(animations));
}

// Plays the animations whenever the player opens the screen that contains this object.
class ScreenRevealAnimationController : public ScreenRevealAnimationControllerBase {
protected:
    void OnCreate() override {
        ScreenRevealAnimationControllerBase::OnCreate();
        if (auto* screens = AGame::Service<Orvo::View::ScreenManager>())
            screens->OnNewScreenShownSignal.AddListener({this, &ScreenRevealAnimationController::OnNewScreenShown});
    }

private:
    void OnNewScreenShown(Orvo::View::IScreenDetail& screen) {
        // The signal also arrives for other screens, so the scenes are compared to react only to
        // the one that contains this object.
        if (screen.LoadedScene() == GetObject().GetScene()) PlayAllTweens();
    }
};

// Holds one request for the invisible overlay during its lifetime. The destructor uses the stored
// overlay, so that Show and Hide reach the same one. Without an overlay service, it does nothing.
MenuCover::MenuCover() {
    auto overlays = AGame::ServicesOfType<IMenuLoadingOverlay>();
    if (!overlays.empty()) _overlay = overlays.front().second;
    if (_overlay) _overlay->ShowInvisibleLoadingOverlay();
}
MenuCover::~MenuCover() {
    if (_overlay) _overlay->HideInvisibleLoadingOverlay();
}

Engine::Task<> PlayScreenRevealAnimationTask::Execute(std::stop_token cancellation) {
    auto* controller = AGame::Service<PlayScreenRevealAnimationController>();
    if (_played || !controller) co_return;
    // Set before the wait, so that a second Execute during the animation returns at once. If there
    // was no controller, it stays false and a later call can still play.
    _played = true;
    // Lives until the coroutine ends, so the overlay is also released if the animation throws.
    MenuCover cover;
    co_await controller->PlayShowAnimation(cancellation);
}

void PlayScreenRevealAnimationController::OnCreate() {
    ScreenRevealAnimationControllerBase::OnCreate();
    AGame::RegisterService<PlayScreenRevealAnimationController>(this);
}

void PlayScreenRevealAnimationController::OnDestroy() {
    ScreenRevealAnimationControllerBase::OnDestroy();
    // Ends the registration from OnCreate, so that Execute doesn't get a destroyed controller.
    AGame::UnregisterService<PlayScreenRevealAnimationController>(this);
}

// Plays an animation whenever the view is shown. With ViewStates::OnHide, also plays it when the view is hidden.
class PlayTweenAnimatorOnView : public Orvo::View::AViewBehaviour {
public:
    enum class ViewStates { OnShow = 0, OnHide = 1 };

    static void Describe(Engine::TypeBuilder<PlayTweenAnimatorOnView>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&PlayTweenAnimatorOnView::TriggerStates>();
        type.Field<&PlayTweenAnimatorOnView::AnimationController>().Needed();
    }

    ViewStates TriggerStates = ViewStates::OnShow;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> AnimationController;

protected:
    void OnShow() override { Play(); }
    // OnShow doesn't check TriggerStates, so the value OnHide means both occasions, not just
    // hiding.
    void OnHide() override {
        if (TriggerStates == ViewStates::OnHide) Play();
    }

private:
    void Play() {
        if (IsEnabled() && AnimationController) AnimationController->Play();
    }
};

static const Engine::Described<ScreenRevealAnimationController, PlayScreenRevealAnimationTask, PlayScreenRevealAnimationController> described;

}  // namespace Entities::Utils
