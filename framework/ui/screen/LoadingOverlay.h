#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/view/ParentViewBehaviour.h"

namespace Orvo::View {

// Covers the whole screen during an operation.
class ILoadingOverlay {
public:
    virtual ~ILoadingOverlay() = default;
    virtual bool CurrentState() const = 0;  // true if the overlay should be shown, even before its fade has ended
    virtual bool IsVisible() const = 0;
    virtual bool IsFading() const = 0;
    virtual Engine::Task<> WaitForEndOfFade() = 0;
    // Shows or hides the overlay. Completes when the fade has ended and the content of the overlay is loaded. If force is true, fades again even if
    // the overlay already has the state newState.
    virtual Engine::Task<> SetStateAsync(bool newState, bool immediate = false, bool force = false) = 0;
    void SetState(bool newState, bool immediate = false, bool force = false) { SetStateAsync(newState, immediate, force); }
};

// An overlay that fades in and out. While it should be shown, a canvas group on its object blocks all touches.
class ABaseTweenLoadingOverlay : public Core::ABaseServiceManager, public ILoadingOverlay {
public:
    static void Describe(Engine::TypeBuilder<ABaseTweenLoadingOverlay>& type);

    bool CurrentState() const override { return _currentState; }
    bool IsVisible() const override { return _currentState || IsFading(); }
    bool IsFading() const override { return _showAnimation.IsPlaying() || _hideAnimation.IsPlaying(); }
    Engine::Task<> WaitForEndOfFade() override;
    Engine::Task<> SetStateAsync(bool newState, bool immediate = false, bool force = false) override;

protected:
    void OnCreate() override;

private:
    Tweening::TweenAnimationField& CurrentAnimation() { return _currentState ? _showAnimation : _hideAnimation; }
    Engine::Task<> ShowContent();

    Tweening::TweenAnimationField _showAnimation;
    Tweening::TweenAnimationField _hideAnimation;
    Engine::Ref<ParentViewBehaviour> _parentView;
    bool _currentState = false;
    int _animationToken = 0;  // lets a fade detect that a newer one has replaced it
};

// A fading overlay that is registered as a service of its own type:
//
//     class NetworkOverlay : public ATweenLoadingOverlay<NetworkOverlay> { ... };
template <class TSelf>
class ATweenLoadingOverlay : public Core::ServiceAs<ABaseTweenLoadingOverlay, TSelf> {};

// The game's main loading overlay, above everything else. While it should be shown, the back key does nothing.
class LoadingOverlay : public ATweenLoadingOverlay<LoadingOverlay> {};

}  // namespace Orvo::View
