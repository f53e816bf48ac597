/*
 * Turns the state of a multi-view into visible changes of objects. AMultiViewStateComponent
 * reduces a state to visible or not, and its subclasses activate the object or run a tween towards
 * the matching end value. MultiViewPresetTweenComponent skips this step and picks an animation for
 * the state itself. In all of them, a change first kills what the previous one left running, so
 * that two never work on the same object.
 */
#include "framework/ui/widgets/multiviews/MultiViewComponents.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"

namespace Orvo::CustomUI {

void AMultiViewStateComponent::OnSetViewState(MultiViewStateID* state, bool immediately) {
    // A null state hides the object, as does an empty list of states.
    bool visible = state && Engine::Holds(_viewStates, state);
    OnSetVisible(visible, immediately);
    // Must be set after OnSetVisible, because AMultiViewTweenComponent compares the new value with
    // the old one there and would otherwise skip each animated change.
    _visibleState = visible;
}

void MultiViewActivateComponent::OnSetVisible(bool visible, bool immediately) {
    // A pending call would deactivate an object that has been shown again. Since this also runs
    // when the object stays hidden, another hidden state restarts the delay: with a delay of 2 and
    // a second state after 1, the object disappears at 3.
    if (_hiding) _hiding->Kill();
    if (visible || immediately) return GetObject().SetActive(visible);
    _hiding = &Engine::DelayedCall(_hideDelay, {&GetObject(), [&object = GetObject()] { object.SetActive(false); }});
}

void AMultiViewTweenComponent::OnSetVisible(bool visible, bool immediately) {
    // Lets a running tween continue if the visibility stays the same. Immediate changes always
    // pass, because _visibleState starts as false, whatever the object looks like at first.
    if (visible == VisibleState() && !immediately) return;
    // Must come before the new change, because an OnKill callback of the old tween still applies
    // the old direction.
    if (_tween) _tween->Kill();
    if (immediately) return ShowAtOnce(visible);
    const TweenData& data = visible ? _showTweenData : _hideTweenData;
    Engine::EaseFunction ease = data.Ease.Function();
    _tween = &CreateTween(visible, data.Duration).SetDelay(data.Delay).SetEase(std::move(ease));
}

void MultiViewAnchoredPositionComponent::ShowAtOnce(bool visible) { Engine::RectTransform::Of(GetObject()).SetAnchoredPosition(Position(visible)); }

Engine::Tween& MultiViewAnchoredPositionComponent::CreateTween(bool visible, float duration) {
    // Only the target is given, and the getter supplies the start, so an interrupted move
    // continues from where the rectangle is.
    return Engine::Animate(Engine::RectTransform::Of(GetObject()), &Engine::RectTransform::AnchoredPosition,
                           &Engine::RectTransform::SetAnchoredPosition, Position(visible), duration);
}

void MultiViewCanvasGroupAlphaComponent::ShowAtOnce(bool visible) {
    // The bool becomes an alpha of 1 or 0.
    GetObject().GetOrAddComponent<Engine::CanvasGroup>().SetAlpha(visible);
    SetCanvasInteractabilityState(visible);
}

Engine::Tween& MultiViewCanvasGroupAlphaComponent::CreateTween(bool visible, float duration) {
    auto& group = GetObject().GetOrAddComponent<Engine::CanvasGroup>();
    Engine::Tween& fade = Engine::Animate(group, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, visible, duration);
    // With the default timings, the object can be touched as soon as it starts to appear, and
    // until it has completely disappeared.
    if ((visible ? _fadeInTiming : _fadeOutTiming) == InteractibilityStateTiming::OnFadeStart) {
        SetCanvasInteractabilityState(visible);
    } else {
        // Attached to the kill, so it also runs if another change cuts the fade short. The
        // direction is captured by value and stays that of this fade.
        fade.OnKill({this, [this, visible] { SetCanvasInteractabilityState(visible); }});
    }
    return fade;
}

void MultiViewCanvasGroupAlphaComponent::SetCanvasInteractabilityState(bool visible) {
    auto& group = GetObject().GetOrAddComponent<Engine::CanvasGroup>();
    group.SetInteractable(visible && _interactableWhenActive);
    group.SetBlocksRaycasts(visible && _blocksRaycastsWhenActive);
    // Also reactivates the object when it is shown. This works because the component stays
    // subscribed to the controller while its object is inactive.
    if (_disableStageObjectWhenHidden) GetObject().SetActive(visible);
}

void MultiViewPresetTweenComponent::OnSetViewState(MultiViewStateID* state, bool immediately) {
    Tweening::TweenAnimationField& animation = AnimationFor(state);
    // Compares addresses, so states that share a preset, or that all have none, don't restart the
    // animation when they follow each other.
    if (_currentAnimation == &animation && !immediately) return;
    if (_currentAnimation) _currentAnimation->Kill();
    // The pointer stays valid if _presets grows, because each preset is allocated separately.
    _currentAnimation = &animation;
    animation.Play();
    // Started and ended in the same call, so that the state is reached without a visible
    // animation.
    if (immediately) animation.Kill(true);
}

// The first matching preset wins: a state listed in presets 0 and 2 plays that of 0. Empty presets
// are skipped, and a null state gets the animation for states without a preset.
Tweening::TweenAnimationField& MultiViewPresetTweenComponent::AnimationFor(MultiViewStateID* state) {
    for (const auto& preset : _presets) {
        if (preset && state && Engine::Holds(preset->ViewStates, state)) return preset->TweenAnimation;
    }
    return _disabledTweenAnimation;
}

void AMultiViewStateComponent::Describe(Engine::TypeBuilder<AMultiViewStateComponent>& type) {
    type.Base<AMultiViewComponent>();
    type.Field("states", &AMultiViewStateComponent::_viewStates).FormerName("viewStates");
}

void MultiViewActivateComponent::Describe(Engine::TypeBuilder<MultiViewActivateComponent>& type) {
    type.Base<AMultiViewStateComponent>();
    type.Field<&MultiViewActivateComponent::_hideDelay>();
}

void AMultiViewTweenComponent::TweenData::Describe(Engine::TypeBuilder<TweenData>& type) {
    type.Fields<&TweenData::Delay, &TweenData::Duration, &TweenData::Ease>();
}
void AMultiViewTweenComponent::Describe(Engine::TypeBuilder<AMultiViewTweenComponent>& type) {
    type.Base<AMultiViewStateComponent>();
    type.Field("show", &AMultiViewTweenComponent::_showTweenData).FormerName("showTweenData");
    type.Field("hide", &AMultiViewTweenComponent::_hideTweenData).FormerName("hideTweenData");
}

void MultiViewAnchoredPositionComponent::Describe(Engine::TypeBuilder<MultiViewAnchoredPositionComponent>& type) {
    type.Base<AMultiViewTweenComponent>();
    type.Fields<&MultiViewAnchoredPositionComponent::_activePosition, &MultiViewAnchoredPositionComponent::_disabledPosition>();
}

void MultiViewCanvasGroupAlphaComponent::Describe(Engine::TypeBuilder<MultiViewCanvasGroupAlphaComponent>& type) {
    using Self = MultiViewCanvasGroupAlphaComponent;
    type.Base<AMultiViewTweenComponent>();
    type.Fields<&Self::_interactableWhenActive, &Self::_blocksRaycastsWhenActive, &Self::_disableStageObjectWhenHidden>();
    type.Field<&Self::_fadeInTiming>().FormerName("fadeInInteractibilityStateTiming");
    type.Field<&Self::_fadeOutTiming>().FormerName("fadeOutInteractibilityStateTiming");
}

void MultiViewPresetTweenComponent::MultiViewTweenPreset::Describe(Engine::TypeBuilder<MultiViewTweenPreset>& type) {
    type.Field("states", &MultiViewTweenPreset::ViewStates).FormerName("viewStates");
    type.Field("animation", &MultiViewTweenPreset::TweenAnimation).FormerName("tweenAnimation");
}
void MultiViewPresetTweenComponent::Describe(Engine::TypeBuilder<MultiViewPresetTweenComponent>& type) {
    type.Base<AMultiViewComponent>();
    // The order of this list matters, because AnimationFor searches it from the start.
    type.Field<&MultiViewPresetTweenComponent::_presets>();
    type.Field("otherwise", &MultiViewPresetTweenComponent::_disabledTweenAnimation).FormerName("disabledTweenAnimation");
}

}  // namespace Orvo::CustomUI
