/*
 * Reduces an element's own setting, sleeps, canvas groups, pointer and selection to one state and
 * shows it on a graphic. Event handlers and setters change flags and then call Refresh, which
 * computes the state, compares it with the last one shown and, if it differs, hands it to
 * DoStateTransition and to an ISelectionLook on the same object. Code that changes how a state
 * looks, and not the state itself, must clear _shown first, or Refresh returns early.
 */
#include "engine/ui/Selectable.h"

#include "engine/draw/Sprite.h"
#include "engine/input/EventSystem.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/SelectionLook.h"

namespace Engine {

const Color& StateColors::Of(SelectionState state) const {
    switch (state) {
        case SelectionState::Highlighted: return highlighted;
        case SelectionState::Pressed: return pressed;
        case SelectionState::Selected: return selected;
        case SelectionState::Disabled: return disabled;
        default: return normal;
    }
}

Sprite* StateSprites::Of(SelectionState state) const {
    switch (state) {
        case SelectionState::Highlighted: return highlighted.Get();
        case SelectionState::Pressed: return pressed.Get();
        case SelectionState::Selected: return selected.Get();
        case SelectionState::Disabled: return disabled.Get();
        default: return nullptr;
    }
}

SelectableSleep::SelectableSleep(Selectable* sleeper) : _sleeper(sleeper) {
    if (!sleeper) return;
    // A counter instead of a flag lets sleeps overlap: with two of them _sleeps is 2, and the
    // element stays disabled until both have ended.
    ++sleeper->_sleeps;
    sleeper->Refresh();
}

SelectableSleep::~SelectableSleep() {
    if (!_sleeper) return;
    --_sleeper->_sleeps;
    _sleeper->Refresh();
}

void Selectable::SetInteractable(bool interactable) {
    if (_interactable == interactable) return;
    _interactable = interactable;
    Refresh();
}

bool Selectable::IsInteractable() const { return _interactable && _sleeps == 0 && CanvasGroup::On(GetObject()).interactable; }

Graphic* Selectable::TargetGraphic() const { return _targetGraphic ? _targetGraphic.Get() : GetComponent<Graphic>(); }

void Selectable::SetColors(const StateColors& colors) {
    _colors = colors;
    _shown.reset();
    Refresh(true);
}

// The order of the checks is the priority, so an element that is both pressed and selected is
// Pressed. A canvas group that blocks input but still looks interactable gives Normal: the element
// doesn't react, yet isn't shown as disabled.
SelectionState Selectable::State() const {
    auto groups = CanvasGroup::On(GetObject());
    if (!_interactable || _sleeps > 0 || !groups.looksInteractable) return SelectionState::Disabled;
    if (!groups.interactable) return SelectionState::Normal;
    if (_pointerDown) return SelectionState::Pressed;
    if (_selected) return SelectionState::Selected;
    return _pointerInside ? SelectionState::Highlighted : SelectionState::Normal;
}

void Selectable::Refresh(bool instant) {
    if (!IsActiveAndEnabled()) return;
    SelectionState state = State();
    // An empty _shown differs from each state, so the first Refresh after a reset always gets past
    // this check.
    if (_shown == state) return;
    _shown = state;
    DoStateTransition(state, instant);
    if (auto* look = GetComponent<ISelectionLook>()) look->ShowSelection(state);
}

void Selectable::DoStateTransition(SelectionState state, bool instant) {
    Graphic* graphic = TargetGraphic();
    if (!graphic) return;
    if (_transition == SelectableTransition::SpriteSwap) {
        // Normal has no sprite of its own in StateSprites, so returning to it passes null and
        // removes the override.
        if (auto* image = As<Image>(graphic)) image->SetOverrideSprite(_sprites.Of(state));
    }
    if (_transition != SelectableTransition::ColorTint) return;
    // A fade that is still running would keep writing the tint and spoil the colour set below.
    if (_fade) _fade->Kill();
    if (instant || _colors.fadeDuration <= 0) {
        graphic->SetTint(_colors.Of(state));
        return;
    }
    _fade = &Animate(*graphic, &Graphic::Tint, &Graphic::SetTint, _colors.Of(state), _colors.fadeDuration).SetUnscaled();
}

void Selectable::OnEnable() {
    _shown.reset();
    Refresh(true);
}

// Without this, an element disabled while pressed would still count as pressed when enabled again.
// No Refresh is needed, because OnEnable shows the state afresh.
void Selectable::OnDisable() { _pointerInside = _pointerDown = _selected = false; }

void Selectable::OnPointerDown(PointerEvent& event) {
    if (event.button != PointerButton::Left) return;
    // Set before Select, so that State returns Pressed and not Selected when OnSelect arrives.
    _pointerDown = true;
    if (IsInteractable()) Select();
    Refresh();
}

void Selectable::OnPointerUp(PointerEvent& event) {
    if (event.button != PointerButton::Left) return;
    _pointerDown = false;
    Refresh();
}

void Selectable::OnPointerEnter(PointerEvent&) {
    _pointerInside = true;
    Refresh();
}

void Selectable::OnPointerExit(PointerEvent&) {
    _pointerInside = false;
    Refresh();
}

void Selectable::OnSelect(PointerEvent*) {
    _selected = true;
    Refresh();
}

void Selectable::OnDeselect(PointerEvent*) {
    _selected = false;
    Refresh();
}

void Selectable::Select() { EventSystem::Select(&GetObject()); }

void StateColors::Describe(TypeBuilder<StateColors>& type) {
    using Self = StateColors;
    type.Fields<&Self::normal, &Self::highlighted, &Self::pressed, &Self::selected, &Self::disabled, &Self::fadeDuration>();
}

void StateSprites::Describe(TypeBuilder<StateSprites>& type) {
    type.Fields<&StateSprites::highlighted, &StateSprites::pressed, &StateSprites::selected, &StateSprites::disabled>();
}

void Selectable::Describe(TypeBuilder<Selectable>& type) {
    using Self = Selectable;
    type.Fields<&Self::_interactable, &Self::_transition, &Self::_targetGraphic, &Self::_colors, &Self::_sprites>();
    type.Action<&Self::SetInteractable>();
}

}  // namespace Engine
