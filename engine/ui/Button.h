#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/ui/Selectable.h"

namespace Engine {

class Button : public Selectable, public IPointerClickHandler {
public:
    static void Describe(TypeBuilder<Button>& type);

    Signal<> Clicked;

    // As if a finger had tapped it: does nothing while it can't be used.
    void Click();

    void OnPointerClick(PointerEvent& event) override;
};

}  // namespace Engine
