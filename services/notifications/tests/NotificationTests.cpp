/*
 * Tests reminders and push messages from their JSON data up to what a simulated device holds or
 * shows. A test writes its presets, calls Restart to build the services from the written files,
 * and then pauses or resumes the application or moves the clock. The results are read from the
 * device's file through Waiting and Told, or from the Desktop class, which records what would be
 * shown. Data must therefore be written before Restart, while timers are created after it, because
 * Restart also creates their service.
 */
#include "engine/content/Files.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/DesktopPlatform.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "services/notifications/FileNotificationDevice.h"
#include "services/notifications/FilePushMessaging.h"
#include "services/notifications/NotificationsManager.h"
#include "services/notifications/NotificationsSave.h"

namespace Orvo::Notifications {
namespace {

using namespace std::literals;

class NotificationsTest : public Currencies::EconomyTest {
protected:
    // Writes the data that the tests share. A test may overwrite any of these files before its
    // Restart, as some do with the settings or the services.
    NotificationsTest() {
        Write("data/save", R"({"$type": "NotificationsDataVariable", "saveID": "notifications", "dataContainerDefinition": "data/progress"})");
        Write("data/enabled", R"({"$type": "DevicePrefsBoolVariable", "uniqueSaveID": "Notifications", "initialValue": true})");
        Write("data/opened", R"({"$type": "PersistentIntVariable", "saveID": "opened", "dataContainerDefinition": "data/progress"})");
        Write("data/settings",
              R"({"$type": "NotificationSettings", "channels": [{"name": {"fallback": "All"}}, {"id": "Loud", "name": {"fallback": "Loud"}}],
            "firstRegistrationDelay": 1, "postRejectionCumulativeDelay": 2})");
        WriteServices("Granted");
    }
    // Uses the value both as the current permission and as the answer to a request, so with
    // "Denied" the device also refuses when asked. The doubled braces are literal ones for fmt.
    void WriteServices(const std::string& permission) {
        Write("templates/notifications", fmt::format(R"({{"name": "Device", "components": [{{"$type": "LocalTimerManager", "updateInterval": 1}},
            {{"$type": "FileNotificationDevice", "permission": "{0}", "answer": "{0}"}},
            {{"$type": "MobileNotifications", "device": "#Device", "settings": "data/settings", "isEnabledVariable": "data/enabled", "notificationsData": "data/save",
              "appOpenCountVariable": "data/opened"}},
            {{"$type": "NotificationsManager", "implementation": "#Device", "setupDefinition": "data/all"}}]}})",
                                                     permission));
    }
    // Writes presets of notifications. Each pair contains the fields of a preset, and further fields for its entry in the list of all presets.
    void WritePresets(const std::vector<std::pair<std::string, std::string>>& presets) {
        // Presets are numbered from 1, and the number is both the unique ID and part of the file
        // name. So "7:120" in an expected text refers to the seventh pair, whose file is
        // data/preset7.
        std::string all;
        for (std::size_t i = 0; i < presets.size(); ++i) {
            std::string fields = presets[i].first;
            // A preset gets a default title unless its fields mention one.
            if (fields.find("title") == std::string::npos) fields += R"(, "title": {"fallback": "Hi"})";
            Write(fmt::format("data/preset{}", i + 1), fmt::format(R"({{{}, "text": {{"fallback": "Come back"}}, "uniqueID": {}}})", fields, i + 1));
            // The second string follows the notification field directly, so it must be empty or
            // start with a comma.
            all += fmt::format(R"({}{{"notification": "data/preset{}"{}}})", i ? ", " : "", i + 1, presets[i].second);
        }
        // _night is inserted before the presets and must end with a comma if it is set. It has to
        // be set before this method is called.
        Write("data/all", R"({"$type": "NotificationSetupDefinition", )" + _night + R"("presets": [)" + all + "]}");
    }
    // Simulates a new start of the game. The services are built from the template as it is on disk
    // now, and each loadable one is loaded by hand.
    void Restart() override {
        EconomyTest::Restart();
        auto* services = Engine::Assets::Load<Engine::StageObject>("templates/notifications");
        for (auto* service : Engine::Instantiate(*services).GetComponents<Loader::ILoadable>()) service->Load({});
        _cameBack = Engine::Assets::Load<Saving::PersistentIntVariable>("data/opened");
    }
    static NotificationsManager& Manager() { return *Core::AGame::Service<NotificationsManager>(); }
    static Engine::Json Told() { return Engine::Json::parse(*Engine::ReadFile(FileNotificationDevice::FilePath())); }
    // Returns the IDs of scheduled notifications, each with the minutes until it is shown.
    std::string Waiting() const {
        std::string text;
        Engine::Json told = Told();
        for (const auto& [id, notification] : told["waiting"].items()) {
            // Rounding to whole minutes hides the small amounts of time that may pass between
            // scheduling and reading.
            TimeSpan remaining = *DateTime::Parse(notification["at"].get<std::string>()) - DateTime::Now();
            text += fmt::format("{}:{} ", id, std::chrono::round<std::chrono::minutes>(remaining).count());
        }
        return text;
    }
    // Closes the braces of scheduleSetup but not those of the preset, so that callers can append
    // further fields that start with a comma.
    static std::string After(const std::string& time) {
        return R"("$type": "LocalAutoNotificationPreset", "scheduleSetup": {"firstTriggerAfterTime": ")" + time + "\"}";
    }

    std::string _night;
    Engine::Ref<Saving::PersistentIntVariable> _cameBack;
};

// Covers the reasons for which an entry is left out, and the difference between the two schedule
// modes.
TEST_F(NotificationsTest, SchedulesNotificationsWhenTheGameIsPaused) {
    std::string timers =
        R"("$type": "TimerSyncedNotificationPreset", "minRemainingTimeThreshold": "00:10:00", "timerIDs": ["a", "b", "c", "d", "none"])";
    // Entry 2 is left out because it is 20 minutes from entry 1 and needs 60, while entry 3 needs
    // just those 20 and stays. Entry 6 is always skipped by chance, entry 8 names an unknown
    // profile, and the date of entry 9 is past.
    WritePresets(
        {{After("00:30:00"), ""},
         {After("00:50:00"), R"(, "minTimeFromOtherNotifications": "01:00:00")"},
         {After("00:50:00"), R"(, "minTimeFromOtherNotifications": "00:20:00")"},
         {timers, ""},
         {timers + R"(, "timeSelection": "Latest")", ""},
         {After("00:01:00"), R"(, "chanceToSkip": 1)"},
         {After("02:00:00") + R"(, "scheduleMode": "OnGameStart", "notificationProfile": "LOUD")", ""},
         {After("00:01:00") + R"(, "notificationProfile": "unknown")", ""},
         {R"("$type": "LocalAutoNotificationPreset", "scheduleSetup": {"type": "SingleByDateTime", "firstTrigger": "2020-01-01T00:00:00"})", ""}});
    Restart();
    // Only entry 7 has the mode OnGameStart, so nothing else is waiting before the first pause.
    EXPECT_EQ(Waiting(), "7:120 ");
    auto& clock = *Core::AGame::Service<Timer::ITimerManager>();
    clock.CreateTimer("a", 3h);
    clock.CreateTimer("b", 1min);
    clock.CreateTimer("c", 2h);
    clock.CreateTimer("d", 5h);
    Engine::Application::Pause(true);
    // Timer b with its 1 minute is under the threshold of 10, and "none" doesn't exist. Entry 4
    // therefore takes c, the earliest of the rest, after 120 minutes, and entry 5 takes d, the
    // latest, after 300. Entry 7 comes first because it was scheduled first.
    EXPECT_EQ(Waiting(), "7:120 1:30 3:50 4:120 5:300 ");
    EXPECT_EQ(Told()["waiting"]["7"]["channel"], "loud");
    Engine::Application::Pause(false);
    EXPECT_EQ(Waiting(), "7:120 ");

    Saving::AJsonDocDataStorage::WritesNothing = true;  // as after the deletion of the account
    Engine::Application::Pause(true);
    EXPECT_EQ(Waiting(), "");
    // The flag is static, so it would also affect the following tests if it stayed set.
    Saving::AJsonDocDataStorage::WritesNothing = false;
    Engine::Application::Pause(false);
}

// The night lasts from 21:30 to 09:00. Preset 1 is due 9 hours after the player leaves, and preset
// 2 always at 20:00, 4 hours before the timer ends at midnight.
TEST_F(NotificationsTest, SchedulesNoNotificationsAtNight) {
    _night = R"("nightBegins": "21:30:00", "nightEnds": "09:00:00", )";
    WritePresets(
        {{After("09:00:00"), ""},
         {R"("$type": "TimerSyncedNotificationPreset", "timerIDs": ["midnight"], "timeBeforeEnd": "04:00:00", "minRemainingTimeThreshold": "01:00:00")",
          ""}});
    struct {
        int leavesAt;
        std::string waiting;
    } days[]{{0, "1:540 2:1200 "}, {8, "1:540 2:720 "}, {13, "1:1200 2:420 "}, {19, "1:840 2:60 "}, {20, "1:780 "}, {23, "1:600 "}};
    for (const auto& day : days) {
        // Goes on to the next midnight before adding the hours, so the clock never runs backwards
        // between the rounds.
        wallClock = std::chrono::ceil<std::chrono::days>(wallClock) + std::chrono::hours(day.leavesAt);
        Restart();
        Core::AGame::Service<Timer::ITimerManager>()->CreateTimer("midnight", std::chrono::hours(24 - day.leavesAt));
        Engine::Application::Pause(true);
        EXPECT_EQ(Waiting(), day.waiting) << day.leavesAt;
        Engine::Application::Pause(false);
    }
}

TEST_F(NotificationsTest, CodeCanChangeTheTimersOfANotificationOrScheduleOneWithoutADataSheet) {
    WritePresets({{R"("$type": "TimerSyncedNotificationPreset", "timerIDs": ["a"])", ""}});
    Restart();
    auto& preset = *Engine::Assets::Load<TimerSyncedNotificationPreset>("data/preset1");
    for (auto [id, time] : {std::pair{"a", 1h}, {"b", 2h}}) Core::AGame::Service<Timer::ITimerManager>()->CreateTimer(id, time);
    preset.AddTimerID("b");
    // Added twice on purpose: the single removal below must still leave the preset without timers.
    preset.AddTimerID("b");
    preset.RemoveTimerID("a");
    // ID 70 belongs to no preset, so the manager doesn't cancel it when the player returns, and it
    // is still waiting at the end.
    Manager().Implementation()->ScheduleNotification(70, "The bell", "It rings", ScheduleSetup(3h), "loud", {{"act", "bell"}});
    Engine::Application::Pause(true);
    EXPECT_EQ(Waiting(), "70:180 1:120 ");
    EXPECT_EQ(Told()["waiting"]["70"]["channel"], "loud");
    preset.RemoveTimerID("b");
    Engine::Application::Pause(false);
    Engine::Application::Pause(true);
    EXPECT_EQ(Waiting(), "70:180 ");
}

// Checks a tap that brings the player back to the running game, and then one that starts the game
// anew.
TEST_F(NotificationsTest, ReturnsTheDataOfATappedNotification) {
    WritePresets({{After("00:30:00") + R"(, "customData": {"act": "a&b", "id": "7"})", ""}});
    Restart();
    EXPECT_FALSE(Manager().ClickedNotification());
    Engine::Application::Pause(true);
    FileNotificationDevice::Tap(1);
    Engine::Application::Pause(false);
    ASSERT_TRUE(Manager().ClickedNotification());
    // The & inside the value is encoded as %26, so that it can't be mistaken for the one that
    // separates the two parameters.
    EXPECT_EQ(Manager().ClickedNotification()->UserData, "act=a%26b&id=7");

    Engine::Application::Pause(true);
    FileNotificationDevice::Tap(1);
    // This time no return follows the tap. The new manager has to find it while it loads.
    Restart();
    ASSERT_TRUE(Manager().ClickedNotification());
    EXPECT_EQ(Manager().TryGetNotificationPreset(*Manager().ClickedNotification()), Engine::Assets::Load<LocalNotificationPreset>("data/preset1"));
    Restart();
    EXPECT_FALSE(Manager().ClickedNotification()) << "A tap is reported once";
}

// Simulates a desktop on which every notification is tapped.
class Desktop : public Utils::DesktopPlatform {
public:
    // Makes this object the current platform for as long as it lives, so a test creates it before
    // the services that should use it.
    Desktop() { SetCurrent(this); }
    ~Desktop() override { SetCurrent(nullptr); }
    // The result true stands for a tap. It comes one frame later, as a real answer would not be
    // there at once either.
    Engine::Task<bool> ShowNotification(std::string title, std::string) override {
        Shown += title + " ";
        co_await Engine::NextFrame();
        co_return true;
    }
    bool ShowMessage(std::string_view message, bool) override {
        Said = message;
        return true;
    }
    std::string Shown, Said;
};

TEST_F(NotificationsTest, DesktopShowsDueNotificationsWhileTheGameIsInTheBackground) {
    Desktop desktop;
    WritePresets({{After("00:01:00") + R"(, "title": {"fallback": "Soon"}, "customData": {"act": "base"})", ""},
                  {After("02:00:00") + R"(, "title": {"fallback": "Later"})", ""}});
    Restart();
    // Schedules, cancels and schedules again. "Soon" must nevertheless be shown only once below.
    for (bool isAway : {true, false, true}) Engine::Application::Pause(isAway);
    auto wait = [&] {
        for (int i = 0; i < 200; ++i) Frame();
    };
    wait();
    EXPECT_EQ(desktop.Shown, "");
    // Two minutes are enough for the first reminder, due after 1 minute, but not for the second,
    // due after 2 hours.
    wallClock += std::chrono::minutes(2);
    wait();
    EXPECT_EQ(desktop.Shown, "Soon ");
    // The game is still paused here, so the tap can't have been fetched by the return. It came
    // through the platform's request to reopen the game.
    ASSERT_TRUE(Manager().ClickedNotification());
    EXPECT_EQ(Manager().ClickedNotification()->UserData, "act=base");
    Engine::Application::Pause(false);
}

TEST_F(NotificationsTest, CanBeScheduledRepeatedly) {
    Desktop desktop;
    WritePresets({{R"("$type": "LocalAutoNotificationPreset", "title": {"fallback": "Hello"},
                      "scheduleSetup": {"firstTriggerAfterTime": "01:00:00", "repeatInterval": "1.00:00:00"})",
                   ""}});
    Restart();
    Engine::Application::Pause(true);
    for (const char* shown : {"Hello ", "Hello Hello "}) {
        // The reminder is due after 1 hour and then every 24. The clock stands at 24 hours in the
        // first round and at 48 in the second, so each round passes one due time: 1 and 25 hours.
        wallClock += std::chrono::hours(24);
        for (int i = 0; i < 200; ++i) Frame();
        EXPECT_EQ(desktop.Shown, shown);
    }
    // Two were delivered, but the manager keeps only the last.
    ASSERT_EQ(Manager().ReceivedNotifications().size(), 1u);
    EXPECT_EQ(Manager().ReceivedNotifications().front().Title, "Hello");
    Engine::Application::Pause(false);
}

// The first trigger lies years back, so the next repetition counts. At 18:00, 19:00 is 60 minutes
// away; at 20:00, it is 23 hours or 1380 minutes until 19:00 on the next day.
TEST_F(NotificationsTest, AreRepeatedAfterAFixedDate) {
    WritePresets({{R"("$type": "LocalAutoNotificationPreset",
                      "scheduleSetup": {"type": "SingleByDateTime", "firstTrigger": "2020-01-01T19:00:00", "repeatInterval": "1.00:00:00"})",
                   ""}});
    for (auto [hour, waiting] : {std::pair(18, "1:60 "), {20, "1:1380 "}}) {
        wallClock = std::chrono::ceil<std::chrono::days>(wallClock) + std::chrono::hours(hour);
        Restart();
        Engine::Application::Pause(true);
        EXPECT_EQ(Waiting(), waiting);
        Engine::Application::Pause(false);
    }
}

// One message is reported twice: first when it arrives, and again with NotificationOpened set
// after the tap.
TEST_F(NotificationsTest, ReportsATappedPushMessageWithItsData) {
    Desktop desktop;
    Write("templates/push", R"({"name": "Push", "components": ["FilePushMessaging", {"$type": "PushNotificationsManager", "messaging": "#Push"}]})");
    auto& push = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/push")).GetComponent<PushNotificationsManager>();
    push.Load({});
    Engine::WriteFile(FilePushMessaging::Folder() / "1", R"({"title": "Come", "data": {"act": "shop", "n": 5}})");
    // A file that isn't valid JSON must not keep the other message from arriving.
    Engine::WriteFile(FilePushMessaging::Folder() / "2", "no message");
    // A listener that throws when the game is reopened must not stop the tapped message from being
    // reported.
    Utils::IPlatform::ReopenRequested().AddOnce([] { throw std::runtime_error("who brings him back"); });
    Engine::Application::Pause(true);
    for (int i = 0; i < 200; ++i) Frame();
    EXPECT_FALSE(push.PushToken().empty());
    EXPECT_EQ(desktop.Shown, "Come ");
    ASSERT_EQ(push.ReceivedMessages().size(), 2u);
    EXPECT_FALSE(push.ReceivedMessages()[0].NotificationOpened);
    EXPECT_TRUE(push.ReceivedMessages()[1].NotificationOpened);
    // The number 5 in the file arrives as text, because Data holds only strings.
    EXPECT_EQ(push.ReceivedMessages()[1].Data, (std::map<std::string, std::string>{{"act", "shop"}, {"n", "5"}}));
    Engine::Application::Pause(false);
}

TEST_F(NotificationsTest, CancelsANotificationIfItsPresetIsDeactivated) {
    WritePresets({{After("02:00:00") + R"(, "scheduleMode": "OnGameStart")", ""}});
    Restart();
    auto& preset = *Engine::Assets::Load<LocalNotificationPreset>("data/preset1");
    // The reminder is already waiting after Restart, so the first round checks that it is
    // cancelled and the second that it comes back.
    for (bool isActive : {false, true}) {
        preset.SetActive(isActive);
        Manager().OnPresetsSwitched();
        EXPECT_EQ(Waiting(), isActive ? "1:120 " : "");
    }
}

// One preset is used for each mode, so both ways of scheduling are checked. The setting must also
// outlast a restart.
TEST_F(NotificationsTest, SchedulesNothingIfNotificationsAreDisabled) {
    WritePresets({{After("00:30:00"), ""}, {After("02:00:00") + R"(, "scheduleMode": "OnGameStart")", ""}});
    Restart();
    auto& notifications = *Manager().Implementation();
    EXPECT_TRUE(notifications.IsNotificationsEnabled());
    notifications.TrySetEnabled(false);
    EXPECT_EQ(Waiting(), "");
    Engine::Application::Pause(true);
    EXPECT_EQ(Waiting(), "");
    Restart();
    EXPECT_FALSE(Manager().Implementation()->IsNotificationsEnabled());
    EXPECT_EQ(Waiting(), "");
    Manager().Implementation()->TrySetEnabled(true);  // restores the setting, because the device stores it for the following tests
}

// Without an implementation the list of presets counts as empty, so pausing, returning and
// switching presets all do nothing.
TEST_F(NotificationsTest, GameStartsWithoutAnImplementation) {
    WritePresets({{After("00:30:00"), ""}});
    Write("templates/notifications", R"({"components": [{"$type": "NotificationsManager", "setupDefinition": "data/all"}]})");
    Restart();
    for (bool isAway : {true, false}) Engine::Application::Pause(isAway);
    Manager().OnPresetsSwitched();
    EXPECT_FALSE(Manager().Implementation());
}

// The services here have neither notificationsData nor appOpenCountVariable, so there is no count
// that could delay a request.
TEST_F(NotificationsTest, AsksAtEachStartIfRequestsAreNotCounted) {
    Desktop desktop;
    WritePresets({});
    Write("data/settings", R"({"$type": "NotificationSettings", "channels": [{"id": ""}, {"id": "Loud"}], "presentationOptions": "Alert, Vibrate"})");
    Write("templates/notifications",
          R"({"name": "Device", "components": [{"$type": "FileNotificationDevice", "permission": "Denied", "answer": "Denied"},
        {"$type": "MobileNotifications", "device": "#Device", "settings": "data/settings", "isEnabledVariable": "data/enabled"},
        {"$type": "NotificationsManager", "implementation": "#Device", "setupDefinition": "data/all"}]})");
    Restart();
    Manager().Implementation()->RequestPermissionOnStart();
    EXPECT_EQ(desktop.Said, "Notification permission denied.");
    Engine::Json channels = Told()["channels"];
    // A channel with an empty ID is registered as "default" with a default name and description.
    // The other one has no name in the settings and takes its ID instead.
    EXPECT_EQ(channels["default"], (Engine::Json{{"name", "Default"}, {"description", "General gameplay notifications"}, {"presentation", 9}}));
    EXPECT_EQ(channels["loud"]["name"], "Loud");
}

TEST_F(NotificationsTest, AsksForPermissionLessOftenAfterEachRefusal) {
    Desktop desktop;
    WritePresets({});
    WriteServices("Denied");
    Restart();
    auto& save = *Engine::Assets::Load<NotificationsDataVariable>("data/save");
    std::string asked;
    for (int start = 0; start < 20; ++start) {
        // Sets the count of starts by hand instead of restarting the game 20 times.
        _cameBack->SetValue(start);
        int before = save.GetValue()->GetNumOfTimesRequestedPermission(MobileNotifications::AppOpenRequest);
        Manager().Implementation()->RequestPermissionOnStart();
        // A higher count in the save shows that this start led to a request.
        if (save.GetValue()->GetNumOfTimesRequestedPermission(MobileNotifications::AppOpenRequest) > before) asked += std::to_string(start) + " ";
    }
    // Each refusal adds 2 to the wait: 1, then 1 + 1 + 2 = 4, 4 + 1 + 4 = 9 and 9 + 1 + 6 = 16.
    // The next would be 25, after the loop's end.
    EXPECT_EQ(asked, "1 4 9 16 ");
    EXPECT_EQ(desktop.Said, "Notification permission denied.");
    auto answer = Manager().Implementation()->TrySetEnabled(true);
    // Switching reminders on fails as well while the device refuses permission.
    EXPECT_FALSE(answer.Result());
}

}  // namespace
}  // namespace Orvo::Notifications
