/*
 * Fills the labels and the icon of a toast with the values that its caller passes. Each reference
 * that is not set is skipped, so a toast may lack any of these elements.
 */
#include "framework/ui/widgets/toasts/InGameNotificationView.h"

#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/ImageExtensionMethods.h"

namespace Orvo::CustomUI::InGameNotifications {

void InGameNotificationView::OnCreate() {
    for (Engine::Image* image : {_icon.Get(), _iconBackground.Get()}) {
        if (image) image->SetAlpha(0);
    }
}

void InGameNotificationView::SetTexts(const Line& title, const Line& description, const Line& info) {
    auto set = [](Engine::Text* label, const Line& line) {
        if (!label) return;
        // An empty string still counts as a line, so its label stays active; only nullopt
        // deactivates it. In that case the text is cleared too, so nothing from an earlier call
        // remains.
        label->GetObject().SetActive(line.has_value());
        label->SetText(line.value_or(""));
    };
    set(_titleText.Get(), title);
    set(_descriptionText.Get(), description);
    set(_infoText.Get(), info);
}

void InGameNotificationView::SetTitleColor(const Engine::Color& color) {
    if (_titleText) _titleText->SetColor(color);
}

void InGameNotificationView::SetIcon(Engine::Sprite* icon) {
    if (_icon) Core::ImageExtensionMethods::SetSprite(*_icon, icon);
}

void InGameNotificationView::Describe(Engine::TypeBuilder<InGameNotificationView>& type) {
    using Self = InGameNotificationView;
    type.Field<&Self::_icon>();
    type.Field<&Self::_iconBackground>().FormerName("iconBkg");
    type.Fields<&Self::_titleText, &Self::_descriptionText, &Self::_infoText>();
}

}  // namespace Orvo::CustomUI::InGameNotifications
