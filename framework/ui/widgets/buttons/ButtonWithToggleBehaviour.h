#pragma once

#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::CustomUI {

// Changes a toggle when it is pressed and when it is released. By default the toggle is on while the button is held.
class ButtonWithToggleBehaviour : public Engine::Button {
public:
    enum class ActionType { None = 0, Toggle = 1, True = 2, False = 3 };

    static void Describe(Engine::TypeBuilder<ButtonWithToggleBehaviour>& type);

    Engine::Ref<StateControls::AToggleableBehaviour> ToggleableBehaviour;
    Engine::Signal<bool> OnToggled;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;

private:
    void Apply(ActionType action);

    ActionType _actionOnPress = ActionType::True;
    ActionType _actionOnRelease = ActionType::False;
};

}  // namespace Orvo::CustomUI
