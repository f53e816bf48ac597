#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/ui/Selectable.h"

namespace Engine {

class Button : public Selectable, public IPointerClickHandler {
public:
    static void Describe(TypeBuilder<Button>& type);

    Signal<> Clicked;

    // Acts as if the player had tapped the button. Has no effect if the button is disabled.
    void Click();

    void OnPointerClick(PointerEvent& event) override;
};

}  // namespace Engine
