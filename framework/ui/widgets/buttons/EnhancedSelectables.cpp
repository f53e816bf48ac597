/*
 * Plays the animation that a preset holds for the new selection state of a button or toggle. Each
 * change first kills the animation of the previous one, so a transition doesn't run two at once.
 * Without a preset nothing is animated.
 */
#include "framework/ui/widgets/buttons/EnhancedSelectables.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

const Tweening::TweenSequence& TweenSelectableTransitionPreset::GetTweenSequenceByState(Engine::SelectionState state) const {
    switch (state) {
        case Engine::SelectionState::Highlighted: return _highlighted;
        case Engine::SelectionState::Pressed: return _pressed;
        case Engine::SelectionState::Selected: return _selected;
        case Engine::SelectionState::Disabled: return _disabled;
        // Covers the normal state and any value without a case of its own.
        default: return _normal;
    }
}

void TweenSelectableTransition::DoStateTransition(Engine::SelectionState state, bool instant) {
    if (!_preset) return;
    if (_playing) _playing->Kill();
    const Tweening::TweenSequence& animation = _preset->GetTweenSequenceByState(state);
    // The sequence is created inside this call so that this object's references are assigned while
    // the preset builds it. The next line relies on _playing being set here.
    _references.WhileAssigned([&] { _playing = &animation.CreateSequence().SetUnscaled().SetTarget(this); });
    _playing->Play();
    // An instant change still starts the animation, but ends it in the same call.
    if (instant) _playing->Kill(true);
}

void TweenSelectableTransitionPreset::Describe(Engine::TypeBuilder<TweenSelectableTransitionPreset>& type) {
    using Self = TweenSelectableTransitionPreset;
    type.Field<&Self::_normal>().FormerName("normalAnimation");
    type.Field<&Self::_highlighted>().FormerName("highlightedAnimation");
    type.Field<&Self::_pressed>().FormerName("pressedAnimation");
    type.Field<&Self::_selected>().FormerName("selectedAnimation");
    type.Field<&Self::_disabled>().FormerName("disabledAnimation");
}

void TweenSelectableTransition::Describe(Engine::TypeBuilder<TweenSelectableTransition>& type) {
    type.Fields<&TweenSelectableTransition::_preset, &TweenSelectableTransition::_references>();
}
static const Engine::Described<EnhancedButton, EnhancedToggle> described;

}  // namespace Orvo::CustomUI
