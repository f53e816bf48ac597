#pragma once

#include "engine/json/Json.h"
#include "services/notifications/PushNotificationsManager.h"

namespace Orvo::Notifications {

// Simulates push messages. To send one, write a file into "push" in the folder of the saves:
//
//     {"title": "Come back", "text": "The merchant is here", "data": {"act": "shop"}}
class FilePushMessaging : public APushMessaging {
public:
    static std::filesystem::path Folder();

    Engine::Task<> RequestPermission() override { co_return; }
    Engine::Task<std::string> GetToken() override;

protected:
    void OnStart() override { Listen(); }
    void OnPause(bool paused) override { _isAway = paused; }

private:
    Engine::Task<> Listen();
    Engine::Task<> Receive(Engine::Json message);

    bool _isAway = false;
};

}  // namespace Orvo::Notifications
