#pragma once

#include "framework/core/game/IService.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Utils {

// Plays the animations that reveal a screen.
class ScreenRevealAnimationControllerBase : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ScreenRevealAnimationControllerBase>& type);

    void PlayAllTweens();
    // Completes when all animations have ended.
    Engine::Task<> PlayShowAnimation(std::stop_token cancellation = {});

    std::vector<Engine::Ref<Orvo::Tweening::TweenAnimationController>> ShowAnimations;
};

// Plays the animations whenever the player opens the screen that contains this object.
class ScreenRevealAnimationController : public ScreenRevealAnimationControllerBase {
protected:
    void OnCreate() override;

private:
    void OnNewScreenShown(Orvo::View::IScreenDetail& screen);
};

// Holds the animations that PlayScreenRevealAnimationTask plays. The task finds it as a service.
class PlayScreenRevealAnimationController : public ScreenRevealAnimationControllerBase, public Orvo::Core::IService {
protected:
    void OnCreate() override;
    void OnDestroy() override;
};

// Covers the whole screen with an invisible overlay that blocks touches, while at least one caller requests it. Implemented by the game's menu.
class IMenuLoadingOverlay {
public:
    virtual ~IMenuLoadingOverlay() = default;
    virtual void ShowInvisibleLoadingOverlay() = 0;
    virtual void HideInvisibleLoadingOverlay() = 0;
};

// Blocks touches while it exists. Does nothing if there is no menu.
class MenuCover {
public:
    MenuCover();
    ~MenuCover();
    MenuCover(const MenuCover&) = delete;

private:
    Engine::Ref<IMenuLoadingOverlay> _overlay;
};

// Reveals the first screen after the start of the program. Does nothing when it runs again.
class PlayScreenRevealAnimationTask : public Orvo::TaskQueue::AQueueableTask {
public:
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    static inline bool _played = false;
};

// Plays an animation whenever the view is shown. With ViewStates::OnHide, also plays it when the view is hidden.
class PlayTweenAnimatorOnView : public Orvo::View::AViewBehaviour {
public:
    enum class ViewStates { OnShow = 0, OnHide = 1 };

    static void Describe(Engine::TypeBuilder<PlayTweenAnimatorOnView>& type);

    ViewStates TriggerStates = ViewStates::OnShow;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> AnimationController;

protected:
    void OnShow() override { Play(); }
    void OnHide() override;

private:
    void Play();
};

}  // namespace Entities::Utils
