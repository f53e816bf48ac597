#include "framework/ui/view/ScreenRevealAnimations.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Entities::Utils {

using Orvo::Core::AGame;
using Orvo::View::AViewBehaviour;

void ScreenRevealAnimationControllerBase::Describe(Engine::TypeBuilder<ScreenRevealAnimationControllerBase>& type) {
    type.Base<AViewBehaviour>();
    type.Field("showAnimations", &ScreenRevealAnimationControllerBase::ShowAnimations);
}

void ScreenRevealAnimationControllerBase::PlayAllTweens() {
    for (const auto& animation : ShowAnimations) {
        if (animation) animation->Play();
    }
}

Engine::Task<> ScreenRevealAnimationControllerBase::PlayShowAnimation(std::stop_token cancellation) {
    std::vector<Engine::Task<>> animations;
    for (const auto& animation : ShowAnimations) {
        if (animation) animations.push_back(animation->PlayAsync(cancellation));
    }
    co_await Engine::WhenAll(std::move(animations));
}

void PlayScreenRevealAnimationController::Describe(Engine::TypeBuilder<PlayScreenRevealAnimationController>& type) {
    type.Base<ScreenRevealAnimationControllerBase>();
}
static const Engine::Described<PlayScreenRevealAnimationController> describedReveal;

void PlayScreenRevealAnimationController::OnCreate() {
    ScreenRevealAnimationControllerBase::OnCreate();
    AGame::RegisterService<PlayScreenRevealAnimationController>(this);
}

void PlayScreenRevealAnimationController::OnDestroy() {
    ScreenRevealAnimationControllerBase::OnDestroy();
    AGame::UnregisterService<PlayScreenRevealAnimationController>(this);
}

void PlayTweenAnimatorOnView::Describe(Engine::TypeBuilder<PlayTweenAnimatorOnView>& type) {
    type.Base<AViewBehaviour>();
    type.Field("triggerStates", &PlayTweenAnimatorOnView::TriggerStates);
    type.Field("animationController", &PlayTweenAnimatorOnView::AnimationController);
}
static const Engine::Described<PlayTweenAnimatorOnView> describedOnView;

void PlayTweenAnimatorOnView::OnHide() {
    if (TriggerStates == ViewStates::OnHide) Play();
}

void PlayTweenAnimatorOnView::Play() {
    if (IsEnabled() && AnimationController) AnimationController->Play();
}

}  // namespace Entities::Utils
