#pragma once

#include "framework/core/game/IService.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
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

}  // namespace Entities::Utils
