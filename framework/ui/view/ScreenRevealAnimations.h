#pragma once

#include "framework/core/game/IService.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {
class IScreenDetail;
}

namespace Entities::Utils {

// The animations with which a screen comes up.
class ScreenRevealAnimationControllerBase : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ScreenRevealAnimationControllerBase>& type);

    void PlayAllTweens();
    // Done when all have ended.
    Engine::Task<> PlayShowAnimation(std::stop_token cancellation = {});

    std::vector<Engine::Ref<Orvo::Tweening::TweenAnimationController>> ShowAnimations;
};

// Plays them each time that the player comes to the screen around it.
class ScreenRevealAnimationController : public ScreenRevealAnimationControllerBase {
protected:
    void OnCreate() override;

private:
    void OnNewScreenShown(Orvo::View::IScreenDetail& screen);
};

// Found by whoever reveals the first screen.
class PlayScreenRevealAnimationController : public ScreenRevealAnimationControllerBase, public Orvo::Core::IService {
protected:
    void OnCreate() override;
    void OnDestroy() override;
};

// Covers the whole screen for as long as anybody asks for it. The menu's shell implements it.
class IMenuLoadingOverlay {
public:
    virtual ~IMenuLoadingOverlay() = default;
    virtual void ShowLoadingOverlay() = 0;
    virtual void HideLoadingOverlay() = 0;
};

// Covers the screen while it exists. Does nothing if no menu is there.
class MenuCover {
public:
    MenuCover();
    ~MenuCover();
    MenuCover(const MenuCover&) = delete;

private:
    Engine::Ref<IMenuLoadingOverlay> _overlay;
};

// Reveals the first screen, once in the life of the program.
class PlayScreenRevealAnimationTask : public Orvo::TaskQueue::AQueueableTask {
public:
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    static inline bool _played = false;
};

// Plays an animation each time the view is shown, and also when it is hidden if designers want that.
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
