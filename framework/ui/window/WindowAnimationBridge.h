#pragma once

#include "engine/animation/Animator.h"
#include "framework/ui/window/WindowAnimationController.h"

namespace Orvo::View {

// Animates a part of a window with an animator. The animator needs a bool parameter for open and closed, the states "OpenIdle" and "ClosedIdle",
// and clips between them with the events "OnOpenAnimationFinished" and "OnCloseAnimationFinished".
class WindowAnimationBridge : public AWindowAnimationSegment, public Engine::IAnimationListener {
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationBridge>& type);

    void SetToClosedState() override { SetTo(false); }
    void SetToOpenedState() override { SetTo(true); }
    Engine::Task<bool> AnimateOpen() override { return Animate(true); }
    Engine::Task<bool> AnimateClose() override { return Animate(false); }
    void FinishAnimation() override;
    void OnAnimationEvent(std::string_view name) override;

private:
    void SetTo(bool open);
    Engine::Task<bool> Animate(bool open);
    bool CanAnimate() const;
    bool HasReachedIdleState(bool open) const;

    Engine::Ref<Engine::Animator> _animator;
    bool _skipAnimation = false;
    std::string _animatorOpenParam = "isOpen";
    std::string _animatorSkipParameter = "skipAnim";
};

}  // namespace Orvo::View
