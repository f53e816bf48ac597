#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/ui/widgets/buttons/ButtonLook.h"

namespace Orvo::CustomUI {

using namespace Engine;

// Highlights the first available button of a list with a different sprite. All other available buttons get the normal sprite.
class LeadingButton : public Engine::Component {
public:
    static void Describe(TypeBuilder<LeadingButton>& type) {
        type.Fields<&LeadingButton::_buttons, &LeadingButton::_first, &LeadingButton::_others>();
    }

protected:
    void OnLateFrame() override {
        bool hasFirst = false;
        for (const auto& button : _buttons) {
            if (!button || !button->GetObject().IsActiveInHierarchy() || !button->LooksAvailable()) continue;
            auto* image = button->GetComponent<Image>();
            Sprite* sprite = std::exchange(hasFirst, true) ? _others.Get() : _first.Get();
            if (image && image->GetSprite() != sprite) image->SetSprite(sprite);
        }
    }

private:
    std::vector<Engine::Ref<ButtonLook>> _buttons;
    Engine::Ref<Engine::Sprite> _first;
    Engine::Ref<Engine::Sprite> _others;
};

}  // namespace Orvo::CustomUI
