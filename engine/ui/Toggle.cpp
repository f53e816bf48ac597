/*
 * Flips a boolean on a left click and enables or disables the check mark to match. Listeners are
 * notified last, when value and mark already agree.
 */
#include "engine/ui/Toggle.h"

#include "engine/types/Type.h"

namespace Engine {

void Toggle::SetOn(bool on) {
    if (_isOn == on) return;
    SetOnWithoutNotify(on);
    ValueChanged.Dispatch(on);
}

void Toggle::SetOnWithoutNotify(bool on) {
    _isOn = on;
    ShowCheckMark();
}

void Toggle::ShowCheckMark() const {
    if (_checkMark) _checkMark->SetEnabled(_isOn);
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    ShowCheckMark();
}

void Toggle::OnPointerClick(PointerEvent& event) {
    // CanAct is checked because clicks may also arrive while the toggle is asleep or blocked.
    if (event.button == PointerButton::Left && CanAct()) SetOn(!_isOn);
}

void Toggle::Describe(TypeBuilder<Toggle>& type) {
    type.Base<Selectable>();
    type.Fields<&Toggle::_isOn, &Toggle::_checkMark>();
}

}  // namespace Engine
