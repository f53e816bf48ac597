#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"

namespace Orvo::Notifications {

// What the game's makers send to the devices of players.
struct PushMessage {
    bool NotificationOpened = false;  // the player has tapped it
    std::map<std::string, std::string> Data;
};

// Brings such messages. A phone's host has its own.
class APushMessaging : public Engine::Component {
public:
    Utils::SafeSignal<const std::string&> TokenReceived;
    Utils::SafeSignal<const PushMessage&> MessageReceived;
    virtual Engine::Task<> RequestPermission() = 0;
    virtual Engine::Task<std::string> GetToken() = 0;
};

// Knows under which token this device is reached, and keeps what has come since the start.
class PushNotificationsManager : public Loader::ALoadableServiceManager<PushNotificationsManager> {
public:
    static void Describe(Engine::TypeBuilder<PushNotificationsManager>& type);

    const std::string& PushToken() const { return _pushToken; }  // empty until there is one
    const std::vector<PushMessage>& ReceivedMessages() const { return _receivedMessages; }
    Utils::SafeSignal<const std::string&> PushTokenReceived;
    Utils::SafeSignal<const PushMessage&> MessageReceived;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    Engine::Task<> Register();
    void OnToken(const std::string& token);
    void OnMessage(const PushMessage& message);

    Engine::Ref<APushMessaging> _messaging;
    std::string _pushToken;
    std::vector<PushMessage> _receivedMessages;
};

}  // namespace Orvo::Notifications
