#include "engine/ui/Button.h"

#include "engine/types/Type.h"

namespace Engine {

void Button::Click() {
    if (CanAct()) Clicked.Dispatch();
}

void Button::OnPointerClick(PointerEvent& event) {
    if (event.button == PointerButton::Left) Click();
}

void Button::Describe(TypeBuilder<Button>& type) {
    type.Base<Selectable>();
}
static const Described<Button> described;

}  // namespace Engine
