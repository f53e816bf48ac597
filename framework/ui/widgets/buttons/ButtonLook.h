#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/ui/SelectionLook.h"

namespace Orvo::CustomUI {

// Gives all unavailable buttons the same look, regardless of their normal look. Pressed buttons give way a little.
class ButtonLook : public Engine::Component, public Engine::ISelectionLook {
public:
    static void Describe(Engine::TypeBuilder<ButtonLook>& type);

    void ShowSelection(Engine::SelectionState state) override;
    // If false, the button looks unavailable but can still be clicked, for example to explain what is missing.
    void SetUseful(bool isUseful);
    bool LooksAvailable() const { return !_looksUnavailable; }
    // The colours of a text while the button looks available and while it looks unavailable.
    Engine::Color AvailableColorOf(const Engine::Graphic& text) const;
    const Engine::Color& UnavailableColor() const { return _idleWords; }
    Engine::Signal<> LookChanged;

protected:
    void OnCreate() override;

private:
    struct OriginalColor {
        Engine::Ref<Engine::Text> text;
        Engine::Color color;
    };

    void Show();
    void SetPressed(bool isPressed);

    Engine::Ref<Engine::Sprite> _idle;
    Engine::Color _idleWords;
    bool _isUsable = true;
    bool _isUseful = true;
    bool _looksUnavailable = false;
    std::vector<OriginalColor> _originalColors;

    Engine::Vector3 _scale{1};  // the scale while the button isn't pressed
    bool _isPressed = false;
    Engine::Ref<Engine::Tween> _movement;
};

}  // namespace Orvo::CustomUI
