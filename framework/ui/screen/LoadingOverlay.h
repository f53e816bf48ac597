#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/view/ParentViewBehaviour.h"

namespace Orvo::View {

// Covers the whole screen while something happens below it.
class ILoadingOverlay {
public:
    virtual ~ILoadingOverlay() = default;
    virtual bool CurrentState() const = 0;  // whether it is wanted
    virtual bool IsVisible() const = 0;
    virtual bool IsFading() const = 0;
    virtual Engine::Task<> WaitForEndOfFade() = 0;
    // Done when it has faded and what it shows is loaded. Forced, it fades again to a state that it has already.
    virtual Engine::Task<> SetStateAsync(bool newState, bool immediate = false, bool force = false) = 0;
    void SetState(bool newState, bool immediate = false, bool force = false) { SetStateAsync(newState, immediate, force); }
};

// A canvas group on its object takes the touches while it is wanted.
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
    int _animationToken = 0;  // tells a fade that another has taken over
};

// An overlay that fades in and out and is a service of its own type:
//
//     class NetworkOverlay : public ATweenLoadingOverlay<NetworkOverlay> { ... };
template <class TSelf>
class ATweenLoadingOverlay : public Core::ServiceAs<ABaseTweenLoadingOverlay, TSelf> {};

// The game's own, over everything else.
class LoadingOverlay : public ATweenLoadingOverlay<LoadingOverlay> {};

}  // namespace Orvo::View
