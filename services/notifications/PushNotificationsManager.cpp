/*
 * Connects the game to push messaging and follows the links of tapped messages. Tokens arrive
 * either as the answer to the request or through a signal, and both ways end in OnToken. Messages
 * are stored as well as signalled, so an adapter that starts late can catch up on them.
 */
#include "services/notifications/PushNotificationsManager.h"

#include "framework/core/text/Debug.h"
#include "services/deeplinks/ADeepLinkAdapter.h"

namespace Orvo::Notifications {

// Starts to connect in the background. The boot doesn't wait for the player's permission or the network.
Engine::Task<> PushNotificationsManager::LoadRoutine(Loader::ProgressCallback) {
    // Both listeners are attached before Register, so nothing that arrives during the request is
    // missed.
    _messaging->MessageReceived.AddListener({this, &PushNotificationsManager::OnMessage});
    _messaging->TokenReceived.AddListener({this, &PushNotificationsManager::OnToken});
    Register();
    co_return;
}

// Nobody awaits this task, so errors are caught and logged here. If the permission request throws,
// no token is fetched.
Engine::Task<> PushNotificationsManager::Register() {
    try {
        co_await _messaging->RequestPermission();
        OnToken(co_await _messaging->GetToken());
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("[PushNotifications] Token fetch failed: {}", error.what()));
    }
}

void PushNotificationsManager::OnToken(const std::string& token) {
    _pushToken = token;
    PushTokenReceived.Dispatch(_pushToken);
}

void PushNotificationsManager::OnMessage(const PushMessage& message) {
    // Stored first, so listeners already find the message in ReceivedMessages.
    _receivedMessages.push_back(message);
    MessageReceived.Dispatch(PushMessage(message));
}

// Follows the link in the data of a tapped push message.
class PushNotificationsDeepLinkAdapter : public DeepLinking::AServiceDeepLinkAdapter<PushNotificationsManager> {
public:
    std::string_view DisplayName() const override { return "Push Notification Parameters"; }

protected:
    void Initialize(PushNotificationsManager& service) override {
        // Loops over a copy, because following a link could bring in another message, and growing
        // the original vector would invalidate the loop's iterators.
        for (const PushMessage& message : std::vector(service.ReceivedMessages())) OnMessage(message);
        _subscriptions.Listen(service.MessageReceived, {this, &PushNotificationsDeepLinkAdapter::OnMessage});
    }

private:
    void OnMessage(const PushMessage& message) {
        if (message.NotificationOpened) DeepLinkReceived.Dispatch(DeepLinking::LinkData(message.Data.begin(), message.Data.end()));
    }
};

void PushNotificationsManager::Describe(Engine::TypeBuilder<PushNotificationsManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&PushNotificationsManager::_messaging>().Needed();
}
static const Engine::Described<PushNotificationsDeepLinkAdapter> described;

}  // namespace Orvo::Notifications
