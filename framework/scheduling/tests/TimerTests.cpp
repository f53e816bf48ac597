/*
 * Exercises the timer service and the classes built on it on a wall clock that moves only when a
 * test moves it, except in one test that uses the real clock. Pass changes the time but notifies
 * nobody. Frames then lets the service, which updates every 10 frames, notice what is due, and a
 * lookup can notice it even earlier. Many tests depend on this gap: they change the clock, look
 * up, restart or delete timers before the service has had its update. Events and states are
 * collected as text, and taking them clears the record.
 */
#include "engine/content/Preferences.h"
#include "engine/types/EnumNames.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/scheduling/tests/TimerFixture.h"
#include "framework/scheduling/timers/BaseTimerController.h"
#include "framework/scheduling/timers/ConsumeTimersListeners.h"
#include "framework/scheduling/timers/MidnightTimer.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"

namespace Orvo::Timer {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

class TimerServiceTest : public TimerFixture {
protected:
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }
    void Listen() {
        // Events that concern no single timer come with a null pointer and are recorded by name
        // alone.
        timers->OnRefreshSignal.AddListener([this](TimerRefreshEvent event, ITimerInfo* timer) {
            std::string name(event == TimerRefreshEvent::GlobalRefresh ? "Refresh" : Engine::EnumText(event));
            events.push_back(timer ? name + " " + timer->ID : name);
        });
    }
    std::vector<std::string> events;
};

TEST_F(TimerServiceTest, ExpiresDueTimersInOrderAndOnlyOnce) {
    Listen();
    timers->CreateTimer("late", 3min);
    timers->CreateTimer("soon", 60);
    timers->CreateTimer("paused", 1min);
    timers->PauseRunningTimer("paused");
    // Drops the events of the setup above.
    TakeEvents();
    Frames();
    EXPECT_THAT(TakeEvents(), ElementsAre());
    Pass(5min);
    Frames();
    // Both timers are overdue in the same update. They expire in the order of their ends, 1 minute
    // before 3 minutes and not in the order of creation, and one refresh follows for both.
    EXPECT_THAT(TakeEvents(), ElementsAre("Expired soon", "Expired late", "Refresh"));
    Frames();
    EXPECT_THAT(TakeEvents(), ElementsAre());
    EXPECT_TRUE(timers->IsTimerPaused("paused"));
}

TEST_F(TimerServiceTest, ATimerThatRestartsWithZeroDurationDoesNotBlockTheFrame) {
    int expired = 0;
    timers->AddExpiredTimerListener("loop", [&](ITimerInfo& timer) {
        ++expired;
        timers->CreateTimer(timer.ID, 0);
    });
    timers->CreateTimer("loop", 0);
    Frames(30);
    // The listener restarts the timer with no time left. It must wait for the next update, or the
    // first one would never end: 30 frames are 3 updates, so it expires 3 times.
    EXPECT_EQ(expired, 3);
}

TEST_F(TimerServiceTest, NotifiesAllExpirationListenersEvenIfOthersThrow) {
    std::string told;
    TimerHandler energy("energy");
    energy.Enable();
    auto fail = [] { throw std::runtime_error("On purpose"); };
    timers->OnRefreshSignal.AddListener([=](TimerRefreshEvent, ITimerInfo*) { fail(); });
    timers->AddTimerListener("energy", ITimerManager::RefreshListener([=](TimerRefreshEvent, ITimerInfo*) { fail(); }));
    timers->AddExpiredTimerListener("energy", ITimerManager::ExpiredListener([=](ITimerInfo&) { fail(); }));
    timers->AddExpiredTimerListener("energy", ITimerManager::ExpiredListener([&](ITimerInfo&) { told += "expired "; }));
    energy.SignalOnTimerStateChange.AddListener([&](TimerState state) { told += state == TimerState::Expired ? "full " : ""; });
    timers->CreateTimer("energy", 60);
    Pass(61s);
    Frames();
    // Three listeners throw, of the signal, of the timer and of its expiration. The handler is
    // still told, and before the expiration listener that was added by name.
    EXPECT_EQ(told, "full expired ");
}

// Simulates a broken disk. If the game continued without its timers, it would overwrite them.
TEST_F(TimerServiceTest, FailsTheBootIfItsFileIsUnreadable) {
    Restart();
    std::filesystem::path file = Saving::AJsonDocDataStorage::GetFilePath("casy");
    std::filesystem::remove(file);
    // A directory in place of the file makes reading fail, although something exists at the path.
    std::filesystem::create_directories(file);
    auto& broken = Engine::StageObject::Create("Timers").AddComponent<LocalTimerManager>();
    EXPECT_ANY_THROW(broken.Load({}).Result());
    std::filesystem::remove(file);
    // The same component can load again once the obstacle is gone, and only then does the game
    // have a timer service.
    EXPECT_NO_THROW(broken.Load({}).Result());
    EXPECT_TRUE(Core::AGame::Service<ITimerManager>());
}

TEST_F(TimerServiceTest, RestoresTimersAfterARestart) {
    timers->CreateTimer("running", 10min, "what for");
    timers->CreateTimer("paused", 10min);
    timers->CreateTimer("expired", 10min);
    timers->CreateTimer("overdue", -10min);
    timers->ExpireRunningTimer("expired", true);
    Pass(4min);
    timers->PauseRunningTimer("paused");
    Pass(1h);
    RestartGame();
    // 10 minutes less the 4 minutes and the hour that have passed. The remaining time goes below
    // zero instead of stopping there.
    EXPECT_EQ(timers->GetRemainingTimeSpan("running"), -54min);
    EXPECT_EQ(timers->GetTimerInfo("running")->Param, "what for");
    EXPECT_TRUE(timers->IsTimerExpired("running"));
    EXPECT_TRUE(timers->IsTimerExpired("expired"));
    EXPECT_TRUE(timers->IsTimerExpired("overdue"));
    EXPECT_EQ(timers->GetTimerInfo("overdue")->Duration, 0) << "A save with a negative duration causes an error when it is loaded";
    // Paused after 4 of its 10 minutes, so neither the following hour nor the restart takes
    // anything from the other 6.
    EXPECT_EQ(timers->GetRemainingTimeSpan("paused"), 6min);
    EXPECT_TRUE(timers->UnpauseTimer("paused"));
    EXPECT_TRUE(timers->IsTimerRunning("paused"));
    EXPECT_EQ(timers->GetRemainingTimeSpan("paused"), 6min);
}

TEST_F(TimerServiceTest, ChangesTheDurationOfRunningAndPausedTimers) {
    for (bool paused : {false, true}) {
        timers->CreateTimer("t", 10min);
        if (paused) timers->PauseRunningTimer("t");
        // The hour passes only for the paused timer, which must not lose any time by it.
        Pass(paused ? 1h : 0h);
        timers->IncreaseActiveTimer("t", 5min);
        timers->DecreaseActiveTimer("t", 60);
        // 10 + 5 - 1 minutes. The duration changes together with the remaining time.
        EXPECT_EQ(timers->GetRemainingTimeSpan("t"), 14min);
        EXPECT_EQ(timers->GetTimerInfo("t")->Duration, 14 * 60);
        timers->ChangeActiveTimerDuration("t", 2min);
        EXPECT_EQ(timers->GetRemainingTimeSpan("t"), 2min);
        // Has an effect in the second round only, where the timer is paused. Its new duration must
        // survive the change.
        timers->UnpauseTimer("t");
        EXPECT_EQ(timers->GetRemainingTimeSpan("t"), 2min);
    }
    EXPECT_FALSE(timers->IncreaseActiveTimer("unknown", 5min));
}

TEST_F(TimerServiceTest, ExpiresOnDemandNowOrInTheNextFrame) {
    Listen();
    timers->CreateTimer("now", 1h);
    timers->CreateTimer("next", 1h);
    timers->CreateTimer("held", 1h);
    timers->PauseRunningTimer("held");
    TakeEvents();
    // The last argument reports the expiration within the call. Without it, as for "next", the
    // event waits for the next frame, which doesn't have to be a regular update.
    EXPECT_TRUE(timers->ExpireActiveTimer("now", false, true));
    EXPECT_TRUE(timers->ExpireActiveTimer("next", false));
    EXPECT_THAT(TakeEvents(), ElementsAre("Expired now"));
    Frames(1);
    EXPECT_THAT(TakeEvents(), ElementsAre("Expired next", "Refresh"));
    EXPECT_FALSE(timers->ExpireActiveTimer("next", true));

    // With false as the second argument, a paused timer loses its remaining time but stays paused.
    // With true it expires as well.
    EXPECT_TRUE(timers->ExpireActiveTimer("held", false));
    EXPECT_EQ(timers->GetRemainingTimeSpan("held"), 0s);
    EXPECT_TRUE(timers->IsTimerPaused("held"));
    EXPECT_TRUE(timers->ExpireActiveTimer("held", true, true));
    EXPECT_THAT(TakeEvents(), ElementsAre("Updated held", "Updated held", "Expired held"));
}

TEST_F(TimerServiceTest, RestartingATimerReusesItsRecord) {
    timers->CreateTimer("t", 1min);
    Pass(1min);
    Engine::Ref<ITimerInfo> held = timers->GetTimerInfo("t");
    // No frame has run since the minute passed, so the lookup itself must have noticed that the
    // timer is due.
    EXPECT_TRUE(held->IsExpired);
    Listen();
    timers->CreateTimer("t", 1min);
    EXPECT_EQ(timers->GetTimerInfo("t"), held.Get());
    EXPECT_FALSE(held->IsExpired);
    EXPECT_TRUE(timers->RemoveTimer("t"));
    EXPECT_FALSE(timers->RemoveTimer("t"));
    // The reference doesn't keep the removed record alive; it becomes null.
    EXPECT_FALSE(held);
    EXPECT_THAT(TakeEvents(), ElementsAre("Added t", "Disposed t"));
    EXPECT_FALSE(timers->CreateTimer("", 1min));
}

TEST_F(TimerServiceTest, UpdatesHandlersIfACloudSaveReplacesTheTimers) {
    auto& storage = *Saving::SavingManager::Instance().DataStorages().back();
    timers->CreateTimer("cloud", 1h);
    timers->CreateTimer("both", 1h);
    // The copy holds "cloud" and "both" with one hour. What is created after Clear is missing from
    // it or differs, so each handler below sees another kind of change: removed, changed and
    // added.
    std::string copy = storage.ExternalSaveData(true);
    timers->Clear();
    timers->CreateTimer("local", 1h);
    timers->CreateTimer("both", 2h);
    TimerHandler local("local"), both("both"), cloud("cloud");
    for (TimerHandler* timer : {&local, &both, &cloud}) timer->Enable();

    storage.ReplaceData(copy);
    EXPECT_FALSE(timers->IsTimerDefined("local"));
    EXPECT_EQ(timers->GetRemainingTimeSpan("both"), 1h);
    // The timers are replaced at once, but the handlers learn of it in the next frame.
    Frames(1);
    EXPECT_EQ(local.State(), TimerState::NotRunning);
    EXPECT_EQ(both.GetRemainingTimeSpan(), 1h);
    EXPECT_TRUE(cloud.IsRunning());
}

TEST_F(TimerServiceTest, LoadsAFileWithUnsortedAndDuplicateTimers) {
    auto& storage = *Saving::SavingManager::Instance().DataStorages().back();
    storage.ExternalLoadData(R"({"RunningTimers": [{"ID": "b", "ExpireTicks": 2}, null, {"ID": "a", "ExpireTicks": 1}, {"ID": "b", "ExpireTicks": 3}],
                                 "PausedTimers": null, "ExpiredTimers": [{"ID": "a"}, {"ID": "c", "IsExpired": true}]})",
                             true);
    Listen();
    timers->RefreshAll();
    EXPECT_THAT(TakeEvents(), ElementsAre("Expired a", "Expired b", "Refresh"));
    // "a" is listed as running and as expired, and "b" twice as running, but each is kept once.
    // "a" comes after "c" because its running entry counts, and that one expires only with the
    // refresh.
    EXPECT_THAT(timers->GetAllExpiredTimerIDs(), ElementsAre("c", "a", "b"));
}

TEST_F(TimerServiceTest, ExpiresTimersWithDamagedNumbers) {
    auto& storage = *Saving::SavingManager::Instance().DataStorages().back();
    // The lowest 64-bit number overflows as soon as anything is subtracted from it, and the offset
    // is just as far out of range. The other two timers contradict themselves: one is running but
    // has a pause time, the other is paused without one. None may stay stuck.
    storage.ExternalLoadData(R"({"UtcOffset": 1000000000000,
                                 "RunningTimers": [{"ID": "first", "ExpireTicks": -9223372036854775808}, {"ID": "held", "ExpireTicks": 1, "PauseTicks": 9}],
                                 "PausedTimers": [{"ID": "paused", "ExpireTicks": 9}]})",
                             true);
    timers->UnpauseTimer("paused");
    timers->RefreshAll();
    EXPECT_THAT(timers->GetAllExpiredTimerIDs(), ElementsAre("first", "held", "paused"));
}

TEST_F(TimerServiceTest, DoesNotExtendTimersIfTheClockIsSetBack) {
    timers->CreateTimer("day", 24h);
    Pass(1h);
    timers->CreateTimer("hour", 1h);
    Frames();
    Pass(-30min);
    Frames();
    // The timer would end at 14:00, and at 12:30 that is an hour and a half away. The remaining
    // time is cut to the duration of 1 hour.
    EXPECT_EQ(timers->GetRemainingTimeSpan("hour"), 1h);
    // From 12:30 until noon of the next day. This is less than the full 24 hours, so nothing is
    // cut.
    EXPECT_EQ(timers->GetRemainingTimeSpan("day"), 23h + 30min);
    Pass(-24h * 3650);
    RestartGame();
    // After a jump of ten years both timers are cut to their full duration, here while loading.
    EXPECT_EQ(timers->GetRemainingTimeSpan("hour"), 1h);
    EXPECT_EQ(timers->GetRemainingTimeSpan("day"), 24h);
    Pass(1h);
    Frames();
    EXPECT_TRUE(timers->IsTimerExpired("hour"));
}

TEST_F(TimerServiceTest, KeepsRemainingTimesIfTheTimeZoneChanges) {
    auto fly = [](const char* zone) {
        zone ? setenv("TZ", zone, true) : unsetenv("TZ");
        tzset();
    };
    fly("BERLIN-1");
    timers->CreateTimer("building", 12h);
    timers->CreateTimer("paused", 12h);
    timers->PauseRunningTimer("paused");
    auto left = 12h;
    for (const char* zone : {"NEWYORK5", "TOKYO-9", "BERLIN-2", "BERLIN-1"}) {  // the last step is the end of summer time
        Pass(2h);
        // The zone changes while the application is paused, as on a device that sleeps during a
        // flight.
        Engine::Application::Pause(true);
        fly(zone);
        Engine::Application::Pause(false);
        left -= 2h;
        EXPECT_FALSE(timers->GetTimerInfo("building")->IsExpired) << zone;
        for (bool isRestarted : {false, true}) {
            // Checks the remaining time first in the running game and then again after loading.
            // Both must hold without time passing in between.
            isRestarted ? RestartGame() : Frames();
            EXPECT_EQ(timers->GetRemainingTimeSpan("building"), left) << zone;
            EXPECT_EQ(timers->GetRemainingTimeSpan("paused"), 12h) << zone;
        }
    }
    int midnights = 0;
    MidnightTimer midnight(DateTimeKind::Local, Engine::Action<>([&] { ++midnights; }));
    fly("TOKYO-9");  // 5:00 local time
    Frames(20);
    // The flight leads from 21:00 to 5:00 of the next day. Whether this already counts as a
    // midnight doesn't matter here.
    midnights = 0;
    // From 5:00 it takes 19 hours to midnight in Tokyo. In Berlin, where the timer began, midnight
    // would come after 3 hours, so a timer that kept its old end would call too early.
    for (int hour = 0; hour < 19; ++hour) {
        EXPECT_EQ(midnights, 0);
        Pass(1h);
        Frames(20);
    }
    EXPECT_EQ(midnights, 1) << "The day ends at local midnight";
    fly(nullptr);
}

class TimerHandlerTest : public TimerServiceTest {
protected:
    ~TimerHandlerTest() override { application.reset(); }  // ends the game first, because it still changes `states` while it ends
    std::string TakeStates() { return std::exchange(states, ""); }
    void ListenTo(Engine::Signal<TimerState>& signal) {
        signal.AddListener([this](TimerState state) { states += Engine::EnumText(state) + " "; });
    }
    std::string states;
};

TEST_F(TimerHandlerTest, ReportsAndControlsItsTimer) {
    TimerHandler timer("t"), other("t");
    ListenTo(timer.SignalOnTimerStateChange);
    timer.StartTimer(1min);
    // A handler that isn't enabled yet doesn't start its timer.
    EXPECT_FALSE(timers->IsTimerDefined("t"));
    timer.Enable();
    other.Enable();
    EXPECT_EQ(TakeStates(), "NotRunning ");
    other.StartTimer(1min, "param");
    EXPECT_EQ(timer.TimerParam(), "param");
    // Is reported as "Running" once more, because listeners have to learn of the new end even if
    // the state stays the same.
    timer.AddTime(60);
    EXPECT_TRUE(timer.TogglePauseTimer());
    EXPECT_FALSE(timer.TogglePauseTimer());
    EXPECT_EQ(TakeStates(), "Running Running Paused Running ");
    // The minute and the 60 added seconds are exactly over.
    Pass(2min);
    Frames();
    timer.StartTimer(1min);
    timer.RemoveTimer();
    timer.Disable();
    EXPECT_EQ(TakeStates(), "Expired Running NotRunning Undefined ");
    EXPECT_EQ(other.State(), TimerState::NotRunning);
}

TEST_F(TimerHandlerTest, ReportsTheNewTimerIfItsIdChangesDuringAnEvent) {
    TimerHandler first("a"), second("a");
    for (TimerHandler* timer : {&first, &second}) timer->Enable();
    ListenTo(second.SignalOnTimerStateChange);
    // Changes the ID of the second handler while the event for "a" is still on its way to it. The
    // second must then report "b", which doesn't run yet, and not the new "a".
    first.SignalOnTimerStateChange.AddListener([&](TimerState) { second.SetTimerID("b"); });
    timers->CreateTimer("a", 1min);
    EXPECT_EQ(TakeStates(), "NotRunning ");
    timers->CreateTimer("b", 1min);
    // The removal notifies the first handler, whose listener sets "b" again. This gives the second
    // "Running", after the one for the creation of "b".
    timers->RemoveTimer("a");
    EXPECT_EQ(TakeStates(), "Running Running ") << "b once more under the same name";
}

TEST_F(TimerHandlerTest, ReportsAnOverdueTimerAsExpired) {
    timers->CreateTimer("t", 1min);
    Pass(1h);
    TimerHandler other("t"), timer("t");
    ListenTo(timer.SignalOnTimerStateChange);
    timer.Enable();
    EXPECT_EQ(TakeStates(), "Expired ");
    timer.Dispose();
    timers->CreateTimer("t", 1min);
    EXPECT_EQ(TakeStates(), "");
}

TEST_F(TimerHandlerTest, FindsATimerThatIsRestartedWhenItExpires) {
    TimerHandler interval("t"), view("other");
    for (TimerHandler* timer : {&interval, &view}) timer->Enable();
    interval.SignalOnTimerStateChange.AddListener([&](TimerState state) {
        if (state == TimerState::Expired) interval.StartTimer(1min);
    });
    interval.StartTimer(1min);
    Pass(2min);
    // The lookup notices that the old timer is due. It expires, the listener above starts it anew,
    // and the view has to find the new timer instead of the expired one.
    view.SetTimerID("t");
    EXPECT_EQ(view.State(), TimerState::Running);
    EXPECT_EQ(view.GetRemainingTimeSpan(), 1min);
}

TEST_F(TimerHandlerTest, AControllerReportsItsStateAfterItsFirstFrame) {
    timers->CreateTimer("t", 1min);
    auto& controller = Engine::StageObject::Create("Controller").AddComponent<BaseTimerController>();
    ListenTo(controller.SignalOnTimerStateChange);
    // Without a timer the remaining time is the largest number and not 0, which would look like a
    // timer that has run out.
    EXPECT_EQ(controller.GetRemainingTime(), std::numeric_limits<double>::max());
    controller.SetTimerID("t");
    EXPECT_TRUE(controller.IsRunning());
    // The state can already be queried, but the signal waits for the first frame, so that
    // listeners have time to register.
    EXPECT_EQ(TakeStates(), "");
    Frames(1);
    EXPECT_EQ(TakeStates(), "Running ");
    controller.GetObject().SetActive(false);
    // An inactive controller still changes its timer, but doesn't report the change: no second
    // "Running" comes before "Undefined".
    controller.AddTime(60);
    EXPECT_EQ(timers->GetRemainingTimeSpan("t"), 2min);
    controller.GetObject().SetActive(true);
    EXPECT_EQ(TakeStates(), "Undefined Running ");
}

int consumed;
template <class Base>
class Consumer : public Base {
    // Removes the timer during the notification. Other consumers of the same timer must be told
    // nevertheless.
    void OnConsume(ITimerInfo& timer) override {
        ++consumed;
        Core::AGame::Service<ITimerManager>()->RemoveTimer(timer.ID);
    }
};

TEST_F(TimerHandlerTest, ConsumesEachExpiredTimerOnce) {
    auto& consumers = Engine::StageObject::Create("Consumers");
    auto expireBoth = [&] {
        consumed = 0;
        for (const char* id : {"a", "b"}) timers->CreateTimer(id, 0);
        Frames();
        return consumed;
    };
    expireBoth();
    consumers.AddComponent<Consumer<AConsumeSpecificTimerListener>>().SetTimerID("a");
    // The consumer also gets a timer that had expired before the consumer was added.
    EXPECT_EQ(consumed, 1);
    EXPECT_EQ(expireBoth(), 1);
    consumers.AddComponent<Consumer<AConsumeTimersListener>>();
    Frames(1);
    // "b" was left over from the previous call, since nobody consumed it. The count goes on from
    // 1, because only expireBoth resets it.
    EXPECT_EQ(consumed, 2);
    EXPECT_EQ(expireBoth(), 3);  // "a" is reported to both consumers, and "b" to one of them
}

class LoginDaysTest : public TimerFixture {
protected:
    int Days() { return UniqueLoginDaysHandler::LoginDaysCounter(); }
    // The preferences outlive a game, so the count of an earlier test would go on here.
    void SetUp() override { Engine::Preferences::DeleteAll(); }
};

TEST_F(LoginDaysTest, CountsEachDayOnWhichTheGameRuns) {
    int told = 0;
    Core::AGame::GlobalEventAggregator().Register<EventUniqueLoginDaysCounterChanged>([&](const EventUniqueLoginDaysCounterChanged& event) {
        told = event.CurrentUniqueLoginDaysCount;
        if (told == 1) throw std::runtime_error("The first day means trouble");  // must not affect the following days
    });
    EXPECT_EQ(Days(), 0);
    Core::AGame::SetIsLoaded(true);
    EXPECT_EQ(Days(), 1);
    EXPECT_EQ(told, 1);
    for (int day = 2; day < 5; ++day) {
        Pass(24h);
        Frames(20);
        EXPECT_EQ(Days(), day);
        EXPECT_TRUE(timers->IsTimerRunning("MidnightLocal"));
    }
    Pass(-48h);
    UniqueLoginDaysHandler::CheckForLogin();
    // The clock shows a day that was already counted, so the count stays.
    EXPECT_EQ(Days(), 4);
    Pass(30 * 24h);
    RestartGame();
    Core::AGame::SetIsLoaded(true);
    // Being away for weeks adds one day, the day of the return.
    EXPECT_EQ(Days(), 5);
    EXPECT_TRUE(timers->IsTimerRunning("MidnightLocal"));

    // Simulates a player who continues on another device.
    Frames();
    Engine::Preferences::DeleteAll();
    RestartGame();
    Core::AGame::SetIsLoaded(true);
    // The preferences are gone, but the save still holds the count and the last day, so today
    // isn't counted twice.
    EXPECT_EQ(Days(), 5);

    // Simulates a device whose clock is set years ahead and corrected soon afterwards.
    for (auto turned : {3000 * 24h, -3000 * 24h, 0 * 24h}) {
        Pass(turned);
        UniqueLoginDaysHandler::CheckForLogin();
    }
    // The jump ahead is a new day and makes 6. After a jump back this large the true date counts
    // again and makes 7, or the player would wait for years. The last check finds the same day.
    EXPECT_EQ(Days(), 7);
}

TEST_F(LoginDaysTest, StartsANewCountAfterTheSaveIsDeleted) {
    for (bool isRestarted : {true, false}) {
        Core::AGame::SetIsLoaded(true);
        for (int day = 0; day < 3; ++day) {
            Pass(24h);
            Frames(20);
        }
        // The first login and three midnights. The second round gives the same number, since it
        // continues from the 1 at the end of the first.
        EXPECT_EQ(Days(), 4);
        Saving::SavingManager::Instance().DeleteSaves();
        if (isRestarted) RestartGame();
        else Frames(1);
        Core::AGame::SetIsLoaded(true);
        EXPECT_EQ(Days(), 1);
    }
}

TEST_F(TimerServiceTest, NotifiesAtMidnightAfterTheClockIsSetBack) {
    for (std::string next : {"restart", "pause", "nothing"}) {
        int days = 0;
        std::optional<MidnightTimer> midnight;
        auto begin = [&] { midnight.emplace(DateTimeKind::Local, Engine::Action<>([&] { ++days; })); };
        begin();
        // Lets the service see the time before the clock is set back.
        Frames(20);
        Pass(-13h);  // from 12:00 to 23:00 of the previous day
        if (next == "restart") {
            midnight.reset();
            RestartGame();
            begin();
        } else if (next == "pause") {
            Engine::Application::Pause(true);
            Engine::Application::Pause(false);
        }
        Frames(20);
        // Drops calls caused by the change of the clock. What matters is the midnight one hour
        // later.
        days = 0;
        Pass(1h);
        Frames(20);
        EXPECT_EQ(days, 1) << next;
        // Back to noon, so that the next round starts at the same time of day.
        Pass(12h);
    }
}

TEST_F(TimerServiceTest, EveryListenerIsNotifiedOfEveryMidnight) {
    for (bool isAsleep : {true, false}) {
        std::array<int, 3> days{};
        std::array<std::optional<MidnightTimer>, 3> midnights;
        // A std::function, because the lambda has to call itself by name.
        std::function<void(std::size_t)> begin = [&](std::size_t i) {
            midnights[i].emplace(DateTimeKind::Local, Engine::Action<>([&, i] {
                                     ++days[i];
                                     // Replacing the timer destroys the one whose callback is
                                     // running. The others must still get this midnight, although
                                     // the new timer already waits for the next.
                                     if (i == 0) begin(i);  // starts the next timer from the listener, as a quest does that restarts each day
                                     if (i == 1) throw std::runtime_error("The listener fails");
                                 }));
        };
        for (std::size_t i = 0; i < midnights.size(); ++i) begin(i);
        for (int day = 1; day <= 4; ++day) {
            // Midnight passes either while the application is paused or in the running game, and
            // both ways must count it exactly once.
            if (isAsleep) Engine::Application::Pause(true);
            Pass(24h);
            if (isAsleep) Engine::Application::Pause(false);
            Frames(20);
            EXPECT_THAT(days, testing::Each(day)) << isAsleep;
            EXPECT_TRUE(timers->IsTimerRunning("MidnightLocal"));
        }
    }
}

// The second timer begins before the timer service has noticed that the first one has expired.
TEST_F(TimerServiceTest, EveryListenerIsNotifiedIfAnotherOneBeginsAtMidnight) {
    int days = 0;
    MidnightTimer first(DateTimeKind::Local, Engine::Action<>([&] { ++days; }));
    Pass(24h);
    // Must not move the end on to the next midnight before the first timer has been told of this
    // one.
    MidnightTimer second(DateTimeKind::Local, Engine::Action<>([] {}));
    Frames(20);
    EXPECT_EQ(days, 1);
}

TEST_F(TimerServiceTest, NotifiesAtMidnightAfterTheSavesAreDeleted) {
    int days = 0;
    MidnightTimer midnight(DateTimeKind::Local, Engine::Action<>([&] { ++days; }));
    Saving::SavingManager::Instance().DeleteSaves();
    Frames(20);
    // Losing the saved timer isn't a midnight. The timer has to be set up again without a call.
    EXPECT_EQ(days, 0);
    Pass(24h);
    Frames(20);
    EXPECT_EQ(days, 1);
    Pass(24h);
    Saving::SavingManager::Instance().DeleteSaves();  // before the timer service has noticed midnight
    Frames(20);
    // The deletion takes away a timer that was already due, but its midnight is still reported.
    EXPECT_EQ(days, 2);
    EXPECT_TRUE(timers->IsTimerRunning("MidnightLocal"));
}

TEST_F(TimerServiceTest, AMomentTimerContinuesIfItsCallbackThrows) {
    int passed = 0;
    std::unique_ptr<MomentTimer> timer;
    Engine::Action<> onPassed([&] {
        // Destroys the timer from within its own callback and then throws. The two remaining
        // rounds must not call again, so the count stays at 3.
        if (++passed == 3) timer.reset();
        throw std::runtime_error("The owner fails");
    });
    timer = std::make_unique<MomentTimer>("moments", [] { return std::optional(TimerUtils::Now() + 1min); }, onPassed);
    for (int i = 0; i < 5; ++i) {
        Pass(61s);
        Frames();
    }
    EXPECT_EQ(passed, 3);
}

TEST_F(TimerServiceTest, AMomentTimerCallsOnceIfTheNextMomentHasPassed) {
    int passed = 0;
    // Returns the same moment each time, so after the call there is no later one to wait for.
    MomentTimer timer("end", [end = TimerUtils::Now() + 1min] { return std::optional(end); }, Engine::Action<>([&] { ++passed; }));
    Pass(2min);
    Frames(20);
    EXPECT_EQ(passed, 1);
}

TEST_F(TimerServiceTest, AMomentTimerDoesNotRepeatIfTheNextMomentIsNow) {
    Engine::Time::SetWallClock([] { return std::chrono::system_clock::now(); });  // a clock that advances between two calls
    int passed = 0;
    // The clock moves on between this call and any later comparison, so the moment is already over
    // when the timer looks at it. In 500 frames, which are 50 updates, it must not call at all.
    MomentTimer timer("now", [] { return std::optional(TimerUtils::Now()); }, Engine::Action<>([&] { ++passed; }));
    Frames(500);
    EXPECT_EQ(passed, 0);
}

TEST_F(TimerServiceTest, AHandlerCanBeDestroyedByItsListener) {
    std::unique_ptr<TimerHandler> handle;
    for (auto call : {+[](TimerHandler& timer) { timer.Enable(); }, +[](TimerHandler& timer) { timer.Enable("other"); },
                      +[](TimerHandler& timer) { timer.ExpireTimer(true, true); }, +[](TimerHandler& timer) { timer.UnpauseTimer(); },
                      +[](TimerHandler& timer) { timer.Dispose(); }}) {
        // The long name is stored outside the string object. Code that still reads the ID after
        // the handler is destroyed would touch freed memory.
        handle = std::make_unique<TimerHandler>("a timer with a name that is too long to stand in the string itself");
        timers->CreateTimer(handle->TimerID(), 1min);
        handle->Enable();
        // Paused, so that the calls to unpause and to expire find something to change. The
        // listener is added only afterwards, or this event would already destroy the handler.
        timers->PauseRunningTimer(handle->TimerID());
        handle->SignalOnTimerStateChange.AddListener([&](TimerState) { handle.reset(); });
        call(*handle);
    }
}

}  // namespace
}  // namespace Orvo::Timer
