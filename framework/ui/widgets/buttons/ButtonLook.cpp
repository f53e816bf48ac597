/*
 * Switches a button between its normal look and a common unavailable look, and shrinks it while it
 * is pressed. The selection state and SetUseful each control one flag, and Show combines them and
 * acts only when the result changes. The original text colours are saved when the button becomes
 * unavailable and restored when it becomes available again. The press movement is independent of
 * this.
 */
#include "framework/ui/widgets/buttons/ButtonLook.h"

#include "engine/draw/Sprite.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::CustomUI {

using namespace Engine;

void ButtonLook::OnCreate() {
    Component::OnCreate();
    // Read once as the scale to return to. Reading it at each press could catch a running
    // movement, and the button would shrink further and further.
    _scale = GetTransform().LocalScale();
}

void ButtonLook::ShowSelection(SelectionState state) {
    _isUsable = state != SelectionState::Disabled;
    SetPressed(state == SelectionState::Pressed);
    Show();
}

void ButtonLook::SetPressed(bool isPressed) {
    if (isPressed == _isPressed) return;
    _isPressed = isPressed;
    // Otherwise the old and the new movement would both change the scale.
    if (_movement) _movement->Kill();
    // A scale of 2 becomes 1.86 when pressed and returns to 2 on release. The return is slower and
    // overshoots slightly because of OutBack.
    Tween& movement = Scale(GetTransform(), isPressed ? _scale * 0.93f : _scale, isPressed ? 0.06f : 0.2f);
    _movement = &movement.SetEase(isPressed ? Ease::OutQuad : Ease::OutBack).SetUnscaled().SetTarget(this);
}

void ButtonLook::SetUseful(bool isUseful) {
    _isUseful = isUseful;
    Show();
}

void ButtonLook::Show() {
    bool looksUnavailable = !_isUsable || !_isUseful;
    // Also protects the saved colours: a second pass while unavailable would save _idleWords as
    // the original colour.
    if (looksUnavailable == _looksUnavailable) return;
    _looksUnavailable = looksUnavailable;
    if (auto* image = GetComponent<Image>()) image->SetOverrideSprite(looksUnavailable ? _idle.Get() : nullptr);
    if (looksUnavailable) {
        GetObject().ForEachInChildren<Text>(true, [&](Text& text) {
            _originalColors.push_back({&text, text.GetColor()});
            text.SetColor(_idleWords);
        });
    } else {
        for (const OriginalColor& original : std::exchange(_originalColors, {})) {
            // A text that got another colour in the meantime keeps it.
            if (original.text && original.text->GetColor() == _idleWords) original.text->SetColor(original.color);
        }
    }
    LookChanged.Dispatch();
}

Color ButtonLook::AvailableColorOf(const Graphic& text) const {
    auto found = std::ranges::find_if(_originalColors, [&](const OriginalColor& original) { return original.text.Get() == &text; });
    // A text that isn't in the list, which is empty while the button looks available, has its
    // normal colour now.
    return found == _originalColors.end() ? text.GetColor() : found->color;
}

void ButtonLook::Describe(TypeBuilder<ButtonLook>& type) { type.Fields<&ButtonLook::_idle, &ButtonLook::_idleWords>(); }

// Makes its buttons look available while it is on.
class ToggleButtonLook : public StateControls::AToggleableBehaviour {
public:
    static void Describe(TypeBuilder<ToggleButtonLook>& type) { type.Base<AToggleableBehaviour>().Field<&ToggleButtonLook::_buttons>(); }
    void UpdateState(bool) override {
        for (const auto& button : _buttons) {
            if (button) button->SetUseful(State());
        }
    }

private:
    std::vector<Engine::Ref<ButtonLook>> _buttons;
};

}  // namespace Orvo::CustomUI
