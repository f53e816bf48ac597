/*
 * Turns toggle changes and pointer drags into signals for the cheat panel. A selectable element
 * updates its check mark first, then tells its listeners, then its subclass. Both number controls
 * add up the drag distance over several events and keep the remainder after each step, so slow
 * drags count as much as fast ones.
 */
#include "devtools/cheats/CheatWidgets.h"

#include <cmath>

#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"

namespace Orvo::Debugging::Cheats {

void CheatsBaseToggle::OnCreate() {
    if (!_selectionModeToggle) return;
    _selectionModeToggle->GetObject().SetActive(_selectionModeEnabled);
    _selectionModeToggle->ValueChanged.AddListener({this, &CheatsBaseToggle::OnToggled});
    // The initial reset doesn't notify, so the graphic must be refreshed explicitly afterwards.
    _selectionModeToggle->SetOnWithoutNotify(false);
    RefreshGraphic();
}

void CheatsBaseToggle::OnToggled(bool value) {
    RefreshGraphic();
    OnToggleChangeEvent.Dispatch(*this);
    HandleSelectionChange(value);
}

void CheatsBaseToggle::SetSelectionModeEnabled(bool enabled) {
    // Without a toggle the mode stays off. std::exchange stores the new mode and returns the old
    // one, so an unchanged mode ends here.
    if (!_selectionModeToggle || std::exchange(_selectionModeEnabled, enabled) == enabled) return;
    _selectionModeToggle->GetObject().SetActive(enabled);
    HandleSelectionModeChange(enabled);
    RefreshGraphic();
}

void CheatsBaseToggle::SetSelected(bool selected) {
    _selectionModeToggle->SetOn(selected);
    OnToggled(_selectionModeToggle->IsOn());
}

void CheatsBaseToggle::RefreshGraphic() const {
    if (Engine::Graphic* mark = _selectionModeToggle->CheckMark())
        mark->SetAlpha(!_selectionModeToggle->IsOn() ? 0 : _selectionModeEnabled ? 1 : 0.2f);
}

void SimpleDragHandler::OnDrag(Engine::PointerEvent& event) {
    Engine::Canvas* canvas = Engine::Canvas::Of(GetObject());
    // The pointer moves in screen pixels, so the distance is divided by the canvas scale: 30
    // pixels at scale 2 move the object by 15.
    _moveTransform->SetAnchoredPosition(_moveTransform->AnchoredPosition() + event.delta / (canvas ? canvas->ScaleFactor() : 1));
}

void Spinner::OnDrag(Engine::PointerEvent& event) {
    if (!IsInteractable()) return;
    _dragged += event.delta.x;
    if (std::abs(_dragged) <= _dragThreshold) return;
    Engine::Signal<>& step = _dragged > 0 ? OnSpinIncrement : OnSpinDecrement;
    // With a threshold of 20, a drag of 50 gives 2 steps and leaves 10; -50 gives -2 and leaves
    // -10.
    float steps = std::trunc(_dragged / _dragThreshold);
    _dragged -= steps * _dragThreshold;
    // The reference to itself is tested before each step, because a listener can destroy the
    // spinner.
    for (Engine::Ref self = this; self && steps != 0; steps -= std::copysign(1.0f, steps)) step.Dispatch();
}

void NumberSpinnerInputField::OnDrag(Engine::PointerEvent& event) {
    if (!IsInteractable()) return;
    _steps += event.delta.x * _dragSensitivity;
    // The cast rounds towards zero in both directions: 250 pixels at 0.01 give 2.5, so 2 steps are
    // sent and 0.5 is kept, even for the next drag.
    int wholeSteps = static_cast<int>(_steps);
    _steps -= static_cast<float>(wholeSteps);
    if (wholeSteps) Spun.Dispatch(wholeSteps);
}

void CheatsBaseToggle::Describe(Engine::TypeBuilder<CheatsBaseToggle>& type) { type.Field<&CheatsBaseToggle::_selectionModeToggle>(); }
void SimpleDragHandler::Describe(Engine::TypeBuilder<SimpleDragHandler>& type) {
    type.Field<&SimpleDragHandler::_moveTransform>().Needed();
    type.Field<&SimpleDragHandler::_dragGraphic>().Needed();
}
void Spinner::Describe(Engine::TypeBuilder<Spinner>& type) {
    // The threshold is a divisor in OnDrag, so it must not be 0.
    type.Base<Selectable>().Field("dragThreshold", &Spinner::_dragThreshold).AtLeast(1);
    type.Fields<&Spinner::OnSpinIncrement, &Spinner::OnSpinDecrement>();
}
void NumberSpinnerInputField::Describe(Engine::TypeBuilder<NumberSpinnerInputField>& type) {
    type.Base<InputField>().Field("dragSensitivity", &NumberSpinnerInputField::_dragSensitivity);
}

}  // namespace Orvo::Debugging::Cheats
