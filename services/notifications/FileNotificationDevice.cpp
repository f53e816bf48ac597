/*
 * Keeps simulated notifications in one JSON file with up to three parts: the registered channels,
 * the waiting notifications by ID, and the last one tapped. Each change reads the whole file,
 * alters it in memory and writes it back, so the file and not this object holds the current state.
 * While the game is paused, a task compares the waiting times with the clock about once a second,
 * plans repeats and shows what is due. A tap, real or simulated, stays in the file until the game
 * takes it.
 */
#include "services/notifications/FileNotificationDevice.h"

#include "engine/Log.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/platform/IPlatform.h"

namespace Orvo::Notifications {

using Engine::Json;

std::filesystem::path FileNotificationDevice::FilePath() { return Engine::Paths::PersistentData() / "notifications.json"; }

// Reads the file with the notifications. Returns an empty object if the file is missing or damaged.
static Json Read() {
    Engine::JsonDocument file(Engine::ReadFile(FileNotificationDevice::FilePath()).value_or(""));
    return file.Error().empty() && file.Root().is_object() ? file.Root() : Json::object();
}

// Reads and writes the file for each change, because tests and developers may edit it in between.
static void Change(Engine::FunctionRef<void(Json&)> change) {
    Json file = Read();
    // Both parts must be objects before the callbacks look up or erase by key. On a new file, the
    // erase in Cancel would otherwise throw, because JSON null has no keys.
    for (const char* part : {"channels", "waiting"}) {
        if (!file[part].is_object()) file[part] = Json::object();
    }
    change(file);
    Engine::Guarded("Storing the reminders", [&] { Engine::WriteFile(FileNotificationDevice::FilePath(), file.dump(2) + "\n"); });
}

void FileNotificationDevice::Tap(int id) {
    Change([&](Json& file) {
        Json& waiting = file["waiting"];
        auto found = waiting.find(std::to_string(id));
        if (found == waiting.end()) return;
        // Copied first, because erasing the entry invalidates the iterator. The ID is added
        // because in "waiting" it exists only as the key.
        Json tappedNotification = *found;
        tappedNotification["id"] = id;
        waiting.erase(found);
        file["tapped"] = std::move(tappedNotification);
    });
}

void FileNotificationDevice::RegisterChannel(const DeviceChannel& channel) {
    Change([&](Json& file) {
        file["channels"][channel.ID] = {{"name", channel.Name}, {"description", channel.Description}, {"presentation", channel.Presentation}};
    });
}

void FileNotificationDevice::Send(const DeviceNotification& notification) {
    Change([&](Json& file) {
        // Assigning to the key replaces a waiting notification with the same ID. The interval is
        // rounded down to whole seconds: 90.5 seconds become 90, and anything from zero to below
        // one second becomes 0, which PlanNext treats as not repeated.
        file["waiting"][std::to_string(notification.ID)] = {{"at", notification.FireTime.ToShortText()},
                                                            {"channel", notification.ChannelID},
                                                            {"title", notification.Title},
                                                            {"text", notification.Text},
                                                            {"data", notification.UserData},
                                                            {"every", std::chrono::floor<std::chrono::seconds>(notification.RepeatInterval).count()}};
    });
}

void FileNotificationDevice::Cancel(int id) {
    Change([&](Json& file) { file["waiting"].erase(std::to_string(id)); });
}

void FileNotificationDevice::CancelAll() {
    Change([](Json& file) { file["waiting"] = Json::object(); });
}

static ReceivedNotificationInfo InfoOf(const Json& notification) {
    auto text = [&](const char* name) { return notification.value(name, std::string()); };
    return {notification.value("id", 0), text("title"), text("text"), text("channel"), text("data")};
}

// The file has room for one tap, so a later tap replaces one that wasn't taken yet.
std::optional<ReceivedNotificationInfo> FileNotificationDevice::TakeTapped() {
    std::optional<ReceivedNotificationInfo> info;
    Change([&](Json& file) {
        auto tappedNotification = file.find("tapped");
        if (tappedNotification == file.end()) return;
        info = InfoOf(*tappedNotification);
        file.erase(tappedNotification);
    });
    return info;
}

void FileNotificationDevice::OnPause(bool paused) {
    // Cancelled in both cases, so that two pauses in a row don't leave two watches running.
    _watch.Cancel();
    if (paused) _watch = ShowDue();
}

Engine::Task<> FileNotificationDevice::ShowDue() {
    for (;;) {
        co_await Engine::UnscaledSeconds(1);
        // Read again in each round to pick up edits. The loop runs over this copy, so PlanNext can
        // rewrite the file meanwhile.
        Json file = Read();
        for (auto& [id, notification] : file["waiting"].items()) {
            auto time = DateTime::Parse(notification.value("at", ""));
            // The insertion must come last: it marks the occurrence as shown, which may happen
            // only once its time has come. If ID and time are already in the set, it returns false
            // and the entry is skipped.
            if (!time || *time > DateTime::Now() || !_shown.insert(id + notification.value("at", "")).second) continue;
            notification["id"] = std::stoi(id);
            // Planned before Delivered is dispatched, so that a handler that sends the same ID
            // with a new time isn't overwritten.
            PlanNext(id, *time);
            Delivered.Dispatch(InfoOf(notification));
            Show(notification);
        }
    }
}

// Schedules the next occurrence of a repeated notification.
void FileNotificationDevice::PlanNext(const std::string& id, const DateTime& shownAt) {
    Change([&](Json& file) {
        auto found = file["waiting"].find(id);
        std::int64_t every = found == file["waiting"].end() ? 0 : found->value("every", std::int64_t{0});
        // Counts from the planned time, not from the current one, so delays don't add up: with
        // 3600 seconds, a notification planned for 10:00 but noticed later is next due at 11:00.
        if (every > 0) (*found)["at"] = (shownAt + std::chrono::seconds(every)).ToShortText();
    });
}

// Shows the notification on the desktop. The player may return to the game before the desktop reports the tap. So IPlatform::ReopenRequested is dispatched,
// which makes the game check for a tapped notification again.
Engine::Task<> FileNotificationDevice::Show(Json notification) {
    // ShowDue doesn't await this task, so a notification that waits for its tap doesn't hold up
    // others. The parameter is passed by value because it must outlive the caller's copy of the
    // file.
    bool wasTapped = co_await Utils::IPlatform::Current().ShowNotification(notification.value("title", ""), notification.value("text", ""));
    if (!wasTapped) co_return;
    Change([&](Json& file) { file["tapped"] = notification; });
    Utils::IPlatform::ReopenRequested().Dispatch();
}

// Answers at once without asking anybody. _answer has no effect on IsPermitted until this has run.
Engine::Task<NotificationPermissionStatus> FileNotificationDevice::RequestPermission() { co_return _permission = _answer; }

void FileNotificationDevice::Describe(Engine::TypeBuilder<FileNotificationDevice>& type) {
    type.Fields<&FileNotificationDevice::_permission, &FileNotificationDevice::_answer>();
}

}  // namespace Orvo::Notifications
