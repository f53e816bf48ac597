#include "services/notifications/NotificationSettingsViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "services/notifications/NotificationsManager.h"

namespace Orvo::Notifications {

using Core::AGame;

void NotificationsToggleButton::OnCreate() {
    AViewBehaviour::OnCreate();
    _button->Clicked.AddListener({this, &NotificationsToggleButton::OnPressed});
}

void NotificationsToggleButton::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* notifications = AGame::Service<NotificationsManager>()) {
        ListenWhileShown(notifications->Implementation().OnNotificationEnabledChanged, {this, &NotificationsToggleButton::Refresh});
    }
    Refresh();
}

void NotificationsToggleButton::Refresh() {
    using enum NotificationsToggleState;
    auto* notifications = AGame::Service<NotificationsManager>();
    _toggle->ApplyState(!notifications ? Unavailable : notifications->Implementation().IsNotificationsEnabled() ? Enabled : Disabled);
}

void NotificationsToggleButton::OnPressed() {
    auto* notifications = AGame::Service<NotificationsManager>();
    if (notifications) notifications->Implementation().TrySetEnabled(!notifications->Implementation().IsNotificationsEnabled());
}

void OpenNotificationSettingsButton::OnCreate() { _button->Clicked.AddListener({this, &OpenNotificationSettingsButton::OnPressed}); }

void OpenNotificationSettingsButton::OnPressed() {
    if (auto* notifications = AGame::Service<NotificationsManager>()) notifications->Implementation().OpenNotificationSettings();
}

void NotificationsToggleButton::Describe(Engine::TypeBuilder<NotificationsToggleButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&NotificationsToggleButton::_button>().Needed();
    type.Field<&NotificationsToggleButton::_toggle>().Needed();
}
void OpenNotificationSettingsButton::Describe(Engine::TypeBuilder<OpenNotificationSettingsButton>& type) {
    type.Field<&OpenNotificationSettingsButton::_button>().Needed();
}

}  // namespace Orvo::Notifications
