#pragma once

#include "engine/objects/Component.h"

namespace Orvo::CustomUI {

class ButtonLook;

// Highlights the first available button of a list with a different sprite. All other available buttons get the normal sprite.
class LeadingButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LeadingButton>& type);

protected:
    void OnLateFrame() override;

private:
    std::vector<Engine::Ref<ButtonLook>> _buttons;
    Engine::Ref<Engine::Sprite> _first;
    Engine::Ref<Engine::Sprite> _others;
};

}  // namespace Orvo::CustomUI
