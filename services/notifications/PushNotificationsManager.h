#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"

namespace Orvo::Notifications {

// A push message from the game's makers.
struct PushMessage {
    bool NotificationOpened = false;  // whether the player tapped it
    std::map<std::string, std::string> Data;
};

// Receives push messages. On a phone, the program that runs the game implements it.
class APushMessaging : public Engine::Component {
public:
    Utils::SafeSignal<const std::string&> TokenReceived;
    Utils::SafeSignal<const PushMessage&> MessageReceived;
    virtual Engine::Task<> RequestPermission() = 0;
    virtual Engine::Task<std::string> GetToken() = 0;
};

// Requests the token by which this device receives push messages, and stores all messages since the start.
class PushNotificationsManager : public Loader::ALoadableServiceManager<PushNotificationsManager> {
public:
    static void Describe(Engine::TypeBuilder<PushNotificationsManager>& type);

    const std::string& PushToken() const { return _pushToken; }  // empty until it is received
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
