#pragma once

#include "engine/objects/Component.h"

namespace Engine {
class Sprite;
}

namespace Orvo::CustomUI {

class ButtonLook;

// Where several buttons may be wanted at once, only the first that is of use now looks like what most want.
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
