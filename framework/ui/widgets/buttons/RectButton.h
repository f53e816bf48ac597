#pragma once

#include "engine/input/Pointer.h"
#include "engine/types/EngineEvent.h"
#include "engine/ui/Graphic.h"

namespace Orvo::CustomUI {

// An invisible area that can be clicked.
class RectButton : public Engine::Graphic, public Engine::IPointerClickHandler {
public:
    static void Describe(Engine::TypeBuilder<RectButton>& type);
    Engine::EngineEvent<> OnClick;
    void Press();
    void OnPointerClick(Engine::PointerEvent& event) override;
};

}  // namespace Orvo::CustomUI
