#pragma once

#include <set>

#include <nlohmann/json.hpp>

#include "engine/json/Json.h"
#include "services/notifications/ANotificationDevice.h"

namespace Orvo::Notifications {

// Stands in for a phone: whatever that would be told is in the file notifications.json beside the saves. While the game goes on behind other
// windows, the desktop shows what is due.
class FileNotificationDevice : public ANotificationDevice {
public:
    static void Describe(Engine::TypeBuilder<FileNotificationDevice>& type);
    static std::filesystem::path FilePath();
    // As a player does. If the game is closed then, its next start finds out.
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
    Engine::Task<> ShowWhatIsDue();
    static Engine::Task<> Show(Engine::Json notification);
    static void PlanNext(const std::string& id, const DateTime& shown);

    Engine::Task<> _watch;  // while the player is elsewhere
    std::set<std::string> _shown;  // each with its time
    NotificationPermissionStatus _permission = NotificationPermissionStatus::Granted;
    NotificationPermissionStatus _answer = NotificationPermissionStatus::Granted;  // to the next request
};

}  // namespace Orvo::Notifications
