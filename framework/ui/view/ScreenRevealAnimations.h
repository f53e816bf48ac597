#pragma once

#include "framework/core/game/IService.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/view/AViewBehaviour.h"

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

// Found by whoever reveals the first screen.
class PlayScreenRevealAnimationController : public ScreenRevealAnimationControllerBase, public Orvo::Core::IService {
public:
    static void Describe(Engine::TypeBuilder<PlayScreenRevealAnimationController>& type);

protected:
    void OnCreate() override;
    void OnDestroy() override;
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
