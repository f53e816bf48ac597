/*
 * Connects the designers' channel settings, the player's own switch and the device's permission
 * with the device that shows notifications. Channels are registered and notifications are sent
 * under the same normalized channel ID, so the two match however designers write it. Requests for
 * permission at the start of the game are spaced out by a stored count of starts, and they share
 * one path with requests made when the player switches notifications on. Scheduling looks up the
 * channel, takes icons and color from it and hands the finished notification to the device.
 */
#include "services/notifications/MobileNotifications.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/UriUtils.h"
#include "framework/saving/variables/DevicePrefsVariables.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowManager.h"
#include "services/notifications/NotificationsSave.h"

namespace Orvo::Notifications {

using Status = NotificationPermissionStatus;

// Gives the form in which channel IDs are compared and passed to the device: "Events" becomes
// "events", and an empty ID becomes "default". So a channel without an ID and one called "Default"
// are the same channel.
static std::string ChannelIDOf(std::string_view id) {
    std::string lower(id.empty() ? NotificationSettings::DefaultChannel : id);
    // The letter is taken as unsigned char, because std::tolower is undefined for negative values,
    // which bytes outside ASCII can have.
    std::ranges::transform(lower, lower.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return lower;
}

const NotificationChannelPreset* NotificationSettings::TryGetPresetByChannelId(std::string_view channelID) const {
    // If several channels have the same normalized ID, the first one wins. The returned pointer
    // refers to an element of Channels, so it is valid only until that list changes.
    auto found = std::ranges::find(Channels, ChannelIDOf(channelID), [](const auto& channel) { return ChannelIDOf(channel.ID); });
    return found == Channels.end() ? nullptr : &*found;
}

static std::string TextOr(const std::string& fallback, const Localization::EngineLocalizedString& text) {
    // An empty text that has a fallback of its own still goes through ToString. The fallback given
    // here is used only if both are missing.
    return text.IsEmpty() && !text.Fallback() ? fallback : text.ToString();
}

void MobileNotifications::RegisterChannels() {
    for (const auto& channel : _settings->Channels) {
        _device->RegisterChannel({ChannelIDOf(channel.ID), TextOr(channel.ID.empty() ? "Default" : channel.ID, channel.Name),
                                  TextOr("General gameplay notifications", channel.Description), channel.Importance, _settings->PresentationOptions});
    }
}

Engine::Task<> MobileNotifications::RequestPermissionOnStart() {
    if (!_settings->RequestPermissionOnStart || _device->IsPermitted()) co_return;
    if (_notificationsData && _appOpenCountVariable) {
        NotificationsSO& data = *_notificationsData->GetValue();
        int opened = _appOpenCountVariable->GetValue();
        // If NextRequestAt returns 3, the game doesn't ask while the count is 1 or 2, and asks at
        // 3.
        if (opened < data.NextRequestAt(AppOpenRequest, _settings->FirstRegistrationDelay, _settings->PostRejectionCumulativeDelay)) co_return;
        // Recorded before the player is asked, so the request counts whatever the answer is, even
        // if the game is closed before there is one.
        data.RecordPermissionRequest(AppOpenRequest, opened);
    }
    co_await RequestNotificationPermission();
}

Engine::Task<> MobileNotifications::ShowRationale() const {
    auto* windows = Core::AGame::Service<View::WindowManager>();
    // A missing window or service is only logged. The request for permission follows anyway, just
    // without an explanation.
    if (!_settings->PermissionRationaleWindow) {
        Debug::LogError("[MobileNotifications] PermissionRationaleWindowDefinition is not set while Rationale window is requested");
    } else if (!windows) {
        Debug::LogError("[MobileNotifications] WindowManager service not found, cannot show notification permission request window.");
    } else {
        // Waits for the player's answer so that the device's own request doesn't appear over the
        // window. The answer itself isn't used.
        co_await View::AnswerOf(windows->OpenWindowOnRoot(_settings->PermissionRationaleWindow.Get()));
    }
}

Engine::Task<Status> MobileNotifications::RequestNotificationPermission() {
    // Returns without a message, since the player hasn't just decided anything. A request that
    // ends as NotDetermined shows none either.
    if (_device->IsPermitted()) co_return Status::Granted;
    if (_device->ShouldShowRationale()) co_await ShowRationale();
    Status status = co_await _device->RequestPermission();
    auto& platform = Utils::IPlatform::Current();
    if (status == Status::Granted) platform.ShowMessage(_settings->GrantedText.GetSafeLocalizedString("Notification permission granted."), false);
    if (status == Status::Denied) platform.ShowMessage(_settings->DeniedText.GetSafeLocalizedString("Notification permission denied."), false);
    co_return status;
}

bool MobileNotifications::IsNotificationsEnabled() const { return _isEnabledVariable->GetValue() && _device->IsPermitted(); }

Engine::Task<bool> MobileNotifications::TrySetEnabled(bool enabled) {
    // Switching off skips the request, because enabled is tested first. If permission isn't
    // granted, the stored setting stays as it was and no signal is dispatched.
    if (enabled && co_await RequestNotificationPermission() != Status::Granted) {
        Debug::LogWarning("[MobileNotifications] Notification permission not granted, cannot enable notifications.");
        co_return false;
    }
    // Stored before the signal, so that handlers that read the setting or schedule notifications
    // already work with the new value.
    _isEnabledVariable->SetValue(enabled);
    if (!enabled) CancelAllNotifications();
    OnNotificationEnabledChanged.Dispatch();
    co_return enabled;
}

void MobileNotifications::ScheduleNotification(const LocalNotificationPreset& preset, const ScheduleSetup& schedule,
                                               const LocalNotificationPreset::CustomData& customData) {
    // The preset's UniqueID becomes the ID on the device, so two presets with the same ID would
    // replace each other's notification.
    ScheduleNotification(preset.UniqueID(), preset.Title(), preset.Text(), schedule, preset.NotificationProfile(), customData);
}

void MobileNotifications::ScheduleNotification(int id, std::string title, std::string text, const ScheduleSetup& schedule, std::string_view channelID,
                                               const LocalNotificationPreset::CustomData& customData) {
    // Tests the player's setting alone; the device's permission isn't consulted here.
    if (!_isEnabledVariable->GetValue()) return;
    const auto* channel = _settings->TryGetPresetByChannelId(channelID);
    if (!channel) {
        return Debug::LogError(
            fmt::format("Failed to find preset for notification channel '{}'. Notification with id {} will not be scheduled.", channelID, id));
    }
    // FireTime is worked out now, so a delay counts from this call and not from when the schedule
    // was made. A negative repeat interval is raised to zero, which means that the notification is
    // shown once.
    _device->Send({.ID = id,
                   .ChannelID = ChannelIDOf(channel->ID),
                   .Title = std::move(title),
                   .Text = std::move(text),
                   .FireTime = schedule.FireTime(),
                   .RepeatInterval = std::max<TimeSpan>(schedule.RepeatInterval, TimeSpan::zero()),
                   .UserData = Core::UriUtils::Encode({customData.begin(), customData.end()}),
                   .SmallIcon = channel->SmallIcon,
                   .LargeIcon = channel->LargeIcon,
                   .Color = channel->Color});
}

void NotificationChannelPreset::Describe(Engine::TypeBuilder<NotificationChannelPreset>& type) {
    using Self = NotificationChannelPreset;
    // Not marked as needed, because an empty ID is valid and stands for the default channel.
    type.Field("id", &Self::ID);
    type.Field<&Self::Name>().Needed("Players see the name in the settings of their phone. Set one, such as Reminders/Title.");
    type.Fields<&Self::Description, &Self::Importance, &Self::SmallIcon, &Self::LargeIcon, &Self::Color>();
}
void NotificationSettings::Describe(Engine::TypeBuilder<NotificationSettings>& type) {
    using Self = NotificationSettings;
    type.Fields<&Self::Channels, &Self::PresentationOptions, &Self::RequestPermissionOnStart, &Self::FirstRegistrationDelay,
                &Self::PostRejectionCumulativeDelay, &Self::PermissionRationaleWindow, &Self::GrantedText, &Self::DeniedText>();
}
void MobileNotifications::Describe(Engine::TypeBuilder<MobileNotifications>& type) {
    using Self = MobileNotifications;
    // The three needed references are used without a null check. The two optional ones are tested
    // together in RequestPermissionOnStart.
    type.Field<&Self::_device>().Needed();
    type.Field<&Self::_settings>().Needed();
    type.Field<&Self::_isEnabledVariable>().Needed();
    type.Fields<&Self::_notificationsData, &Self::_appOpenCountVariable>();
}

}  // namespace Orvo::Notifications
