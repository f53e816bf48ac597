/*
 * Turns the text data of a tapped reminder into link parameters and passes them on to the deep
 * link system. Reminders without such data are ignored.
 */
#include "engine/types/Type.h"
#include "services/deeplinks/ADeepLinkAdapter.h"
#include "services/notifications/NotificationsManager.h"

namespace Orvo::Notifications {

// Follows the link in the custom data of a tapped reminder.
class NotificationsDeepLinkAdapter : public DeepLinking::AServiceDeepLinkAdapter<NotificationsManager> {
public:
    std::string_view DisplayName() const override { return "Notification User Data"; }

protected:
    void Initialize(NotificationsManager& service) override {
        // The tap that started the game may have been dispatched before this adapter listened, so
        // the stored one is handled first.
        if (service.ClickedNotification()) OnClicked(*service.ClickedNotification());
        _subscriptions.Listen(service.NotificationClickedSignal, {this, &NotificationsDeepLinkAdapter::OnClicked});
    }

private:
    void OnClicked(const ReceivedNotificationInfo& notification) {
        auto data = Core::UriUtils::DecodeParameters(notification.UserData);
        if (!data.empty()) DeepLinkReceived.Dispatch(data);
    }
};
static const Engine::Described<NotificationsDeepLinkAdapter> described;

}  // namespace Orvo::Notifications
