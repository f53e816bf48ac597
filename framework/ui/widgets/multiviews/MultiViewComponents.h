#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/widgets/multiviews/MultiView.h"

namespace Orvo::CustomUI {

// Is visible in some of the states.
class AMultiViewStateComponent : public AMultiViewComponent {
public:
    static void Describe(Engine::TypeBuilder<AMultiViewStateComponent>& type);
    bool VisibleState() const { return _visibleState; }

protected:
    void OnSetViewState(MultiViewStateID* state, bool immediately) final;
    // With every change of the state, whether or not that changes anything here. VisibleState is still the one before.
    virtual void OnSetVisible(bool visible, bool immediately) = 0;

private:
    std::vector<Engine::Ref<MultiViewStateID>> _viewStates;
    bool _visibleState = false;
};

// Has its object active.
class MultiViewActivateComponent : public AMultiViewStateComponent {
public:
    static void Describe(Engine::TypeBuilder<MultiViewActivateComponent>& type);

protected:
    void OnSetVisible(bool visible, bool immediately) override;

private:
    float _hideDelay = 0;
    Engine::Ref<Engine::Tween> _hiding;
};

// Gets there in a tween, one for each direction.
class AMultiViewTweenComponent : public AMultiViewStateComponent {
public:
    struct TweenData {
        float Delay = 0;
        float Duration = 1;
        Tweening::EaseBundle Ease = Engine::Ease::InOutQuad;

        static void Describe(Engine::TypeBuilder<TweenData>& type);
    };
    static void Describe(Engine::TypeBuilder<AMultiViewTweenComponent>& type);

protected:
    void OnSetVisible(bool visible, bool immediately) override;
    virtual void ShowAtOnce(bool visible) = 0;
    virtual Engine::Tween& CreateTween(bool visible, float duration) = 0;

private:
    TweenData _showTweenData;
    TweenData _hideTweenData;
    Engine::Ref<Engine::Tween> _tween;
};

// Moves its rectangle between two places.
class MultiViewAnchoredPositionComponent : public AMultiViewTweenComponent {
public:
    static void Describe(Engine::TypeBuilder<MultiViewAnchoredPositionComponent>& type);

protected:
    void ShowAtOnce(bool visible) override;
    Engine::Tween& CreateTween(bool visible, float duration) override;

private:
    const Engine::Vector2& Position(bool visible) const { return visible ? _activePosition : _disabledPosition; }

    Engine::Vector2 _activePosition{0, 0};
    Engine::Vector2 _disabledPosition{0, 0};
};

// Fades everything below its object.
class MultiViewCanvasGroupAlphaComponent : public AMultiViewTweenComponent {
public:
    // When what is fading can be touched, or no longer.
    enum class InteractibilityStateTiming { OnFadeStart = 0, OnFadeEnd = 1 };

    static void Describe(Engine::TypeBuilder<MultiViewCanvasGroupAlphaComponent>& type);

protected:
    void ShowAtOnce(bool visible) override;
    Engine::Tween& CreateTween(bool visible, float duration) override;

private:
    void SetCanvasInteractabilityState(bool visible);

    bool _interactableWhenActive = true;
    bool _blocksRaycastsWhenActive = true;
    bool _disableStageObjectWhenHidden = false;
    InteractibilityStateTiming _fadeInTiming = InteractibilityStateTiming::OnFadeStart;
    InteractibilityStateTiming _fadeOutTiming = InteractibilityStateTiming::OnFadeEnd;
};

// Plays an animation of the designers' for each state.
class MultiViewPresetTweenComponent : public AMultiViewComponent {
public:
    struct MultiViewTweenPreset {
        std::vector<Engine::Ref<MultiViewStateID>> ViewStates;
        Tweening::TweenAnimationField TweenAnimation;

        static void Describe(Engine::TypeBuilder<MultiViewTweenPreset>& type);
    };
    static void Describe(Engine::TypeBuilder<MultiViewPresetTweenComponent>& type);

protected:
    void OnSetViewState(MultiViewStateID* state, bool immediately) override;

private:
    Tweening::TweenAnimationField& AnimationFor(MultiViewStateID* state);

    std::vector<std::unique_ptr<MultiViewTweenPreset>> _presets;
    Tweening::TweenAnimationField _disabledTweenAnimation;  // in all other states
    Tweening::TweenAnimationField* _currentAnimation = nullptr;
};

}  // namespace Orvo::CustomUI
