#include "services/notifications/NotificationSettingsViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "services/notifications/NotificationsManager.h"

namespace Orvo::Notifications {

void NotificationsToggleButton::OnCreate() {
    AViewBehaviour::OnCreate();
    _button->Clicked.AddListener({this, &NotificationsToggleButton::OnPressed});
}

void NotificationsToggleButton::OnShow() {
    AViewBehaviour::OnShow();
    auto* notifications = NotificationsManager::Implementation();
    if (notifications) ListenWhileShown(notifications->OnNotificationEnabledChanged, {this, &NotificationsToggleButton::Refresh});
    Refresh();
}

void NotificationsToggleButton::Refresh() {
    using enum NotificationsToggleState;
    auto* notifications = NotificationsManager::Implementation();
    _toggle->ApplyState(!notifications ? Unavailable : notifications->IsNotificationsEnabled() ? Enabled : Disabled);
}

void NotificationsToggleButton::OnPressed() {
    auto* notifications = NotificationsManager::Implementation();
    if (notifications) notifications->TrySetEnabled(!notifications->IsNotificationsEnabled());
}

void OpenNotificationSettingsButton::OnCreate() { _button->Clicked.AddListener({this, &OpenNotificationSettingsButton::OnPressed}); }

void OpenNotificationSettingsButton::OnPressed() {
    if (auto* notifications = NotificationsManager::Implementation()) notifications->OpenNotificationSettings();
}

void NotificationsToggleButton::Describe(Engine::TypeBuilder<NotificationsToggleButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&NotificationsToggleButton::_button>().Needed();
    type.Field<&NotificationsToggleButton::_toggle>().Needed().Shows<NotificationsToggleState>();
}
void OpenNotificationSettingsButton::Describe(Engine::TypeBuilder<OpenNotificationSettingsButton>& type) {
    type.Field<&OpenNotificationSettingsButton::_button>().Needed();
}

}  // namespace Orvo::Notifications
