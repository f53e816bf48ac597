/*
 * Polls a folder about once a second and turns each JSON file in it into a push message for the
 * listeners of MessageReceived. While the game is in the background, the message is also shown on
 * the desktop, and a tap there reports it again as opened.
 */
#include "services/notifications/FilePushMessaging.h"

#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"

namespace Orvo::Notifications {

using Engine::Json;

std::filesystem::path FilePushMessaging::Folder() { return Engine::Paths::PersistentData() / "push"; }

Engine::Task<std::string> FilePushMessaging::GetToken() {
    std::string token = Engine::Preferences::GetString("PushToken", "");
    // The assignment inside the call stores the new token and keeps it for the return, so later
    // calls find the same one.
    if (token.empty()) Engine::Preferences::SetString("PushToken", token = Utils::StringHelper::GetGloballyUniqueID(22));
    co_return token;
}

Engine::Task<> FilePushMessaging::Listen() {
    for (;; co_await Engine::UnscaledSeconds(1)) {
        // With an error code, a missing folder yields an empty list instead of an exception.
        std::error_code ignored;
        // The paths are collected first, because it is unspecified whether a running directory
        // iterator notices removed files.
        std::vector<std::filesystem::path> files;
        for (const auto& file : std::filesystem::directory_iterator(Folder(), ignored)) files.push_back(file.path());
        for (const auto& file : files) {
            Json message = Json::parse(Engine::ReadFile(file).value_or(""), nullptr, false);
            // Removed even if it can't be parsed, or the next round would report it again.
            std::filesystem::remove(file, ignored);
            if (message.is_object()) Receive(std::move(message));
            else Debug::LogError("[PushNotifications] No message: " + file.string());
        }
    }
}

// Shows the message on the desktop, but only while the game is in the background.
Engine::Task<> FilePushMessaging::Receive(Json message) {
    PushMessage received{.NotificationOpened = message.value("opened", false)};
    Json data = message.value("data", Json::object());
    // Values that aren't strings are passed on as JSON text: 5 becomes "5".
    for (const auto& [name, value] : data.items()) received.Data[name] = value.is_string() ? value.get<std::string>() : value.dump();
    MessageReceived.Dispatch(received);
    if (!_isAway || received.NotificationOpened) co_return;
    received.NotificationOpened = co_await Utils::IPlatform::Current().ShowNotification(message.value("title", ""), message.value("text", ""));
    if (!received.NotificationOpened) co_return;
    Utils::IPlatform::ReopenRequested().Dispatch();
    // Listeners get a tapped message twice, first with NotificationOpened false, then true.
    MessageReceived.Dispatch(received);
}

static const Engine::Described<FilePushMessaging> described;

}  // namespace Orvo::Notifications
