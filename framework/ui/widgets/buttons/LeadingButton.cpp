#include "framework/ui/widgets/buttons/LeadingButton.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/ui/widgets/buttons/ButtonLook.h"

namespace Orvo::CustomUI {

using namespace Engine;

void LeadingButton::OnLateFrame() {
    bool hasFirst = false;
    for (const auto& button : _buttons) {
        if (!button || !button->GetObject().IsActiveInHierarchy() || !button->LooksUsable()) continue;
        auto* image = button->GetComponent<Image>();
        Sprite* sprite = std::exchange(hasFirst, true) ? _others.Get() : _first.Get();
        if (image && image->GetSprite() != sprite) image->SetSprite(sprite);
    }
}

void LeadingButton::Describe(TypeBuilder<LeadingButton>& type) {
    type.Fields<&LeadingButton::_buttons, &LeadingButton::_first, &LeadingButton::_others>();
}

}  // namespace Orvo::CustomUI
