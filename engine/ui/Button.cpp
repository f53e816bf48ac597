#include "engine/ui/Button.h"

namespace Engine {

void Button::Click() {
    if (CanAct()) Clicked.Dispatch();
}

void Button::OnPointerClick(PointerEvent& event) {
    if (event.button == PointerButton::Left) Click();
}

}  // namespace Engine
