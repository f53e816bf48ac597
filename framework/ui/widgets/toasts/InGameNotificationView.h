#pragma once

#include "engine/math/Color.h"
#include "engine/objects/Component.h"

namespace Orvo::CustomUI::InGameNotifications {

// The texts and the icon of a toast.
class InGameNotificationView : public Engine::Component {
public:
    using Line = std::optional<std::string>;  // a line without a value takes up no space
    static void Describe(Engine::TypeBuilder<InGameNotificationView>& type);

    void SetTexts(const Line& title, const Line& description, const Line& info);
    void SetTitleColor(const Engine::Color& color);
    void SetIcon(Engine::Sprite* icon);

protected:
    void OnCreate() override;  // hides the icon, because the animation of the toast fades it in

private:
    Engine::Ref<Engine::Image> _icon, _iconBackground;
    Engine::Ref<Engine::Text> _titleText, _descriptionText, _infoText;
};

}  // namespace Orvo::CustomUI::InGameNotifications
