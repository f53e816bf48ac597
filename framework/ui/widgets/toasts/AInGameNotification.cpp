/*
 * Copies the content of a toast into its view, and lets code request a toast by announcing an
 * event instead of calling a manager.
 */
#include "framework/ui/widgets/toasts/AInGameNotification.h"

#include "engine/draw/Sprite.h"
#include "framework/core/events/Announce.h"
#include "framework/ui/widgets/toasts/InGameNotificationView.h"

namespace Orvo::CustomUI::InGameNotifications {

void InGameInfoNotification::Apply(InGameNotificationView& view) const {
    // The unused texts are passed as empty, because the view may still hold the title and
    // description of an earlier toast.
    view.SetTexts({}, {}, _infoText.Value());
    view.SetIcon(_icon.Get());
}

void InGameNotification::Apply(InGameNotificationView& view) const {
    view.SetTexts(_titleText.Value(), _descriptionText.Value(), {});
    view.SetTitleColor(_titleColor);
    view.SetIcon(_icon.Get());
}

void ShowToast(const Localization::EngineLocalizedString& words) {
    CustomUniversalNotificationEvent toast;
    toast.Translation = words;
    Core::Announce("A toast is shown", toast);
}

}  // namespace Orvo::CustomUI::InGameNotifications
