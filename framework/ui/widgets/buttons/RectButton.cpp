/*
 * Sends OnClick for a left click or when other code calls Press, but only while the component is
 * active and enabled.
 */
#include "framework/ui/widgets/buttons/RectButton.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

void RectButton::Press() {
    if (IsActiveAndEnabled()) OnClick.Dispatch();
}

void RectButton::OnPointerClick(Engine::PointerEvent& event) {
    if (event.button == Engine::PointerButton::Left) Press();
}

void RectButton::Describe(Engine::TypeBuilder<RectButton>& type) { type.Base<Graphic>().Field("onClick", &RectButton::OnClick); }

}  // namespace Orvo::CustomUI
