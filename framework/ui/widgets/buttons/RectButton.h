#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"
#include "engine/ui/Graphic.h"

namespace Orvo::CustomUI {

// An invisible area that can be clicked.
class RectButton : public Engine::Graphic, public Engine::IPointerClickHandler {
public:
    Engine::Signal<> OnClick;
    void Press();
    void OnPointerClick(Engine::PointerEvent& event) override;
};

}  // namespace Orvo::CustomUI
