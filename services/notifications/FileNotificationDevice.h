#pragma once

#include <set>

#include <nlohmann/json.hpp>

#include "engine/json/Json.h"
#include "services/notifications/ANotificationDevice.h"

namespace Orvo::Notifications {

// Simulates a phone's notifications in the file notifications.json in the folder of the saves. While the game is in the background, due notifications
// are shown on the desktop.
class FileNotificationDevice : public ANotificationDevice {
public:
    static void Describe(Engine::TypeBuilder<FileNotificationDevice>& type);
    static std::filesystem::path FilePath();
    // Simulates a tap by the player. If the game isn't running, its next start handles the tap.
    static void Tap(int id);

    void RegisterChannel(const DeviceChannel& channel) override;
    void Send(const DeviceNotification& notification) override;
    void Cancel(int id) override;
    void CancelAll() override;
    std::optional<ReceivedNotificationInfo> TakeTapped() override;
    bool IsPermitted() const override { return _permission == NotificationPermissionStatus::Granted; }
    Engine::Task<NotificationPermissionStatus> RequestPermission() override;
    void OpenSettings() override {}

protected:
    void OnPause(bool paused) override;

private:
    Engine::Task<> ShowDue();
    static Engine::Task<> Show(Engine::Json notification);
    static void PlanNext(const std::string& id, const DateTime& shownAt);

    Engine::Task<> _watch;         // runs while the game is in the background
    std::set<std::string> _shown;  // ID and time of each shown notification; the time is included, because repeated notifications keep their ID
    NotificationPermissionStatus _permission = NotificationPermissionStatus::Granted;
    NotificationPermissionStatus _answer = NotificationPermissionStatus::Granted;  // the answer to the next request
};

}  // namespace Orvo::Notifications
