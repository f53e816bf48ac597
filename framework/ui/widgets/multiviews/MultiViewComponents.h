#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/widgets/multiviews/MultiView.h"

namespace Orvo::CustomUI {

// The base of components that show their object only in the states that designers have selected.
class AMultiViewStateComponent : public AMultiViewComponent {
public:
    static void Describe(Engine::TypeBuilder<AMultiViewStateComponent>& type);
    bool VisibleState() const { return _visibleState; }

protected:
    void OnSetViewState(MultiViewStateID* state, bool immediately) final;
    // Called for each change of state, even if the visibility doesn't change. VisibleState still returns the previous value.
    virtual void OnSetVisible(bool visible, bool immediately) = 0;

private:
    std::vector<Engine::Ref<MultiViewStateID>> _viewStates;
    bool _visibleState = false;
};

// Activates its object in the selected states and deactivates it in all others.
class MultiViewActivateComponent : public AMultiViewStateComponent {
public:
    static void Describe(Engine::TypeBuilder<MultiViewActivateComponent>& type);

protected:
    void OnSetVisible(bool visible, bool immediately) override;

private:
    float _hideDelay = 0;
    Engine::Ref<Engine::Tween> _hiding;
};

// The base of components that animate the change, with separate settings for showing and hiding.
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

// Moves its rectangle between two positions.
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

// Fades everything below its object in and out.
class MultiViewCanvasGroupAlphaComponent : public AMultiViewTweenComponent {
public:
    // Defines when the object becomes touchable or stops being touchable: at the start or at the end of the fade.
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

// Plays a separate animation for each state, as defined by designers.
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
    Tweening::TweenAnimationField _disabledTweenAnimation;  // played in all states that have no preset
    Tweening::TweenAnimationField* _currentAnimation = nullptr;
};

}  // namespace Orvo::CustomUI
