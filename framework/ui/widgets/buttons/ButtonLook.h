#pragma once

#include "engine/ui/SelectionLook.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Engine {
class Sprite;
class Text;
}  // namespace Engine

namespace Orvo::CustomUI {

// Gives all buttons that are of no use now the same look, whatever they look like otherwise.
class ButtonLook : public Engine::Component, public Engine::ISelectionLook {
public:
    static void Describe(Engine::TypeBuilder<ButtonLook>& type);

    void ShowSelection(Engine::SelectionState state) override;
    // One that is of no use may still answer, to say what it lacks.
    void SetUseful(bool isUseful);
    bool LooksUseful() const { return !_looksIdle; }

private:
    struct Words {
        Engine::Ref<Engine::Text> text;
        Engine::Color color;
    };

    void Show();

    Engine::Ref<Engine::Sprite> _idle;
    Engine::Color _idleWords;
    bool _isUsable = true;
    bool _isUseful = true;
    bool _looksIdle = false;
    std::vector<Words> _words;  // as they were
};

// On while these buttons are of use.
class ToggleButtonLook : public StateControls::AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleButtonLook>& type);
    void UpdateState(bool immediate) override;

private:
    std::vector<Engine::Ref<ButtonLook>> _buttons;
};

}  // namespace Orvo::CustomUI
