/*
 * Tests the analytics managers, event parameters, modules, the file back end and the engagement
 * time tracker in a simulated application. AnalyticsTest sets up a game with consent and a back
 * end that records what it receives. Logged events reach that back end during the next frame, so
 * tests log first and then call Received(), which runs a frame and empties the record.
 * EngagementTest loads its tracker from asset files instead and lets time pass in frames of half a
 * second.
 */
#include "engine/Application.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/analytics/IEngagementTimeTracker.h"
#include "services/analytics/tests/ReceivedAnalytics.h"

namespace Orvo::Analytics {
namespace {

using testing::ElementsAre;

struct WonEvent : Core::IEvent {
    int stars = 0;
};

// Listens in both ways open to a module: to a global event and to a signal of its own.
class WinsModule : public AAnalyticsModule {
public:
    Engine::Signal<int> lost;

protected:
    void RegisterListeners() override {
        On<WonEvent>([this](const WonEvent& event) {
            Analytics().LogEvent("won").Param("stars", event.stars);
            // Thrown after logging, so a test can check that the event still arrives and that
            // later ones are handled.
            if (event.stars > 3) throw std::runtime_error("There are only three");
        });
        On(lost, [this](int wave) { LogSystemEvent(Analytics(), "lost").Value(wave); });
    }
};

class AnalyticsTest : public testing::Test {
protected:
    AnalyticsTest() {
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        consent = &object.AddComponent<GivenConsent>();
        manager.SetImplementation(&backEnd);
        Load();
    }
    // Returns the events that arrive during the next frame.
    std::vector<std::string> Received() {
        application.Frame(0.1);
        return std::exchange(backEnd.received, {});
    }
    void Load() {
        manager.Load({});
        // Drops whatever loading itself has sent, so that tests see just their own events.
        backEnd.received.clear();
    }

    // Declared first, so it exists before the stage objects below are created and outlives the
    // references to them.
    Engine::Application application;
    Engine::StageObject& object = Engine::StageObject::Create("Analytics");
    ListeningAnalytics& backEnd = object.AddComponent<ListeningAnalytics>();
    BaseAnalyticsManager& manager = object.AddComponent<BaseAnalyticsManager>();
    GivenConsent* consent = nullptr;
};

TEST_F(AnalyticsTest, RegistersTheServiceWhenItsBackEndIsReady) {
    // The fixture has already loaded the manager, so its registration is undone before the second
    // load.
    Core::AGame::UnregisterService<IAnalytics>(&manager);
    backEnd.state = AvailabilityState::Uninitialized;
    Load();
    EXPECT_FALSE(Core::AGame::Service<IAnalytics>());
    backEnd.AvailabilityStateChangeSignal.Dispatch(AvailabilityState::Failed);
    EXPECT_FALSE(Core::AGame::Service<IAnalytics>());
    // The signal comes twice to show that a repetition does no harm.
    for (int i = 0; i < 2; ++i) backEnd.AvailabilityStateChangeSignal.Dispatch(AvailabilityState::Initialized);
    EXPECT_EQ(Core::AGame::Service<IAnalytics>(), &manager);
}

TEST_F(AnalyticsTest, SendsTheEventsOfAFrameInOrder) {
    manager.LogEvent("first").Param("a", 1);
    // The claim method is cast from a bare number and is expected to be written as "free".
    AnalyticsEvent& second = LogEconomyEarn(manager, "chest", static_cast<ClaimMethod>(9)).SourceId("gold").Tier(2).AsEvent();
    // Logs another event while the frame's events are being sent. It is expected in the same
    // frame, after the others.
    second.AddCallbackOnLog([&](const AnalyticsEvent&) { manager.LogEvent("answer"); });
    EXPECT_THAT(backEnd.received, ElementsAre());
    EXPECT_THAT(Received(),
                ElementsAre(R"(first {"a":1})", R"(economy_earn {"source":"chest","claim_method":"free","source_id":"gold","tier":2})", "answer {}"));
    // Equal events must not be merged.
    for (int i = 0; i < 3; ++i) manager.LogEvent("plain");
    EXPECT_THAT(Received(), ElementsAre("plain {}", "plain {}", "plain {}"));
}

TEST_F(AnalyticsTest, SendsNothingWithoutConsent) {
    int conversions = 0;
    manager.OnConversionEvent().AddListener(Engine::Action<const AnalyticsEvent&>([&](const AnalyticsEvent&) { ++conversions; }));
    consent->Change(false);
    manager.LogConversionEvent("won");
    manager.SetUserProperty("rich", "no");
    manager.SetCurrentScreen("home", "Menu");
    EXPECT_THAT(Received(), ElementsAre());
    EXPECT_EQ(conversions, 0);
    consent->Change(true);
    manager.LogEvent("lost");
    // The property and the screen were set without consent and are expected once it is given.
    // IsSupersetOf ignores the order and permits further entries.
    EXPECT_THAT(Received(), testing::IsSupersetOf({"rich=no", "home/Menu", "lost {}"}));
}

TEST_F(AnalyticsTest, SendsTheNextEventsIfAnEventFails) {
    manager.LogConversionEvent("broken");
    manager.LogEvent("next");
    int conversions = 0;
    // Added after the conversion was logged and still called once: listeners are notified when the
    // event is sent, even though the back end fails on it.
    manager.OnConversionEvent().AddListener(Engine::Action<const AnalyticsEvent&>([&](const AnalyticsEvent&) { ++conversions; }));
    EXPECT_THAT(Received(), ElementsAre("next {}"));
    EXPECT_EQ(conversions, 1);
}

TEST_F(AnalyticsTest, ConversionsHaveTheValueOneByDefault) {
    std::vector<std::string> conversions;
    manager.OnConversionEvent().AddListener(
        Engine::Action<const AnalyticsEvent&>([&](const AnalyticsEvent& event) { conversions.push_back(event.ToString()); }));
    manager.LogConversionEvent("session").Param("a", 2);
    // An explicit value replaces the default of 1. The suppressed event reaches the conversion
    // listeners but not the back end.
    manager.LogConversionEvent("bought").Param("value", 0.5).SuppressLoggingIntoPrimaryAnalyticsService();
    manager.LogEvent("else");
    EXPECT_THAT(Received(), ElementsAre(R"(session {"a":2,"value":1})", "else {}"));
    EXPECT_THAT(conversions, ElementsAre(R"(session {"a":2,"value":1})", R"(bought {"value":0.5})"));
}

TEST_F(AnalyticsTest, SplitsLongStringsIntoSeveralParameters) {
    // Each case has the length of a text and the names and sizes of the expected pieces. A piece
    // holds up to 100 characters, so 250 become 100, 100 and 50. An empty text still gives one
    // parameter, and the last of 501 characters is dropped after five pieces.
    struct {
        int length;
        std::vector<std::pair<std::string, int>> pieces;
    } cases[] = {{0, {{"n", 0}}},
                 {100, {{"n", 100}}},
                 {101, {{"n", 100}, {"n_ext", 1}}},
                 {250, {{"n", 100}, {"n_ext", 100}, {"n_ext2", 50}}},
                 {501, {{"n", 100}, {"n_ext", 100}, {"n_ext2", 100}, {"n_ext3", 100}, {"n_ext4", 100}}}};
    for (const auto& [length, pieces] : cases) {
        std::vector<std::pair<std::string, int>> found;
        AnalyticsEvent event;
        event.Param("n", std::string(length, 'x'));
        for (const auto& [name, value] : event.Parameters()) {
            found.emplace_back(name, std::get<std::string>(value).size());
        }
        EXPECT_EQ(found, pieces) << length;
    }
}

TEST_F(AnalyticsTest, ReportsAScreenOnlyIfItChanges) {
    // The screen name stays the same, so the change from "Menu" to "Shop" has to be noticed by the
    // class. The repeated "Menu" isn't reported.
    for (const char* screenClass : {"Menu", "Menu", "Shop"}) manager.SetCurrentScreen("home", screenClass);
    // Read without running a frame: screens are passed on at once, unlike events.
    EXPECT_THAT(backEnd.received, ElementsAre("home/Menu", "home/Shop"));
    EXPECT_EQ(manager.LastScreenClass(), "Shop");
}

TEST_F(AnalyticsTest, ModuleListensOnlyWhileTheManagerIsLoaded) {
    // The service is removed before the module is added, so the first win happens while the module
    // isn't listening, and it is missing from the expected events.
    Core::AGame::UnregisterService<IAnalytics>(&manager);
    auto& module = object.AddComponent<WinsModule>();
    Core::AGame::GlobalEventAggregator().Trigger(WonEvent{.stars = 1});
    Load();
    // The handler throws at 4 stars, yet the win with 3 stars must still be logged.
    for (int stars : {2, 4, 3}) Core::AGame::GlobalEventAggregator().Trigger(WonEvent{.stars = stars});
    module.lost.Dispatch(7);
    EXPECT_THAT(Received(),
                ElementsAre(R"(won {"stars":2})", R"(won {"stars":4})", R"(won {"stars":3})", R"(system_event {"type":"lost","value":7.0})"));
    Engine::Destroy(&manager);
    // A frame passes so that the next win happens after the manager is gone.
    application.Frame(0.1);
    Core::AGame::GlobalEventAggregator().Trigger(WonEvent{.stars = 1});
    EXPECT_THAT(Received(), ElementsAre());
}

TEST_F(AnalyticsTest, IsReadyWhenAnyOfSeveralBackEndsIsReady) {
    auto& other = object.AddComponent<ListeningAnalytics>();
    other.state = AvailabilityState::Failed;
    backEnd.state = AvailabilityState::Uninitialized;
    auto& all = Engine::StageObject::Create("All").AddComponent<MultiAnalyticsManager>();
    // Without implementations the manager counts as failed.
    EXPECT_EQ(all.Availability(), AvailabilityState::Failed);
    all.Implementations = {&other, &backEnd, nullptr};
    // One back end that may still become ready outweighs a failed one. The null entry must be
    // tolerated.
    EXPECT_EQ(all.Availability(), AvailabilityState::Uninitialized);
    backEnd.state = AvailabilityState::Initialized;
    EXPECT_EQ(all.Availability(), AvailabilityState::Initialized);
    // The failing event must not keep "a" from either back end. Even `other`, whose state is
    // Failed, receives it.
    all.LogEvent("broken", {});
    all.LogEvent("a", {});
    EXPECT_THAT(other.received, ElementsAre("a {}"));
    EXPECT_THAT(backEnd.received, ElementsAre("a {}"));
}

TEST_F(AnalyticsTest, FileContainsOnlyEventsSinceTheStart) {
    Engine::Paths::SetPersistentData(testing::TempDir() + "analytics-tests");
    auto& file = object.AddComponent<FileAnalyticsImplementation>();
    // Both rounds write the same event, but one line is expected in the end, because Initialize
    // starts the file afresh.
    for (int i = 0; i < 2; ++i) {
        file.Initialize();
        file.SetUserId("somebody");
        AnalyticsEvent event;
        // The members of the group are expected at the top level, where the later "b" replaces the
        // one from the group.
        event.Param({"", AnalyticsParameter::Group{{"a", 1}, {"b", "x"}}}).Param("b", "y");
        file.LogEvent("won", event.Parameters());
    }
    EXPECT_EQ(Engine::ReadFile(FileAnalyticsImplementation::FilePath()), "{\"event\":\"won\",\"params\":{\"a\":1,\"b\":\"y\"}}\n");
    // The path applies to the whole process, so it is reset for the tests that follow.
    Engine::Paths::SetPersistentData({});
}

class EngagementTest : public Currencies::EconomyTest {
protected:
    // The files must be written before Restart, which creates the tracker from the template.
    EngagementTest() {
        Write("data/seconds", R"({"$type": "PersistentLongVariable", "saveID": "seconds", "dataContainerDefinition": "data/progress"})");
        Write("templates/time", R"({"components": [{"$type": "EngagementTimeTracker", "seconds": "data/seconds"}]})");
        Restart();
    }
    void Restart() override {
        EconomyTest::Restart();
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/time")).GetComponent<Loader::ILoadable>()->Load({});
    }
    void Play(int seconds) {
        // Two frames make a second: Play(40) runs 80 frames.
        for (int i = 0; i < seconds * 2; ++i) application->Frame(0.5);
    }
    // Requires a registered tracker that has a total, so it can't be used while the player isn't
    // eligible.
    static std::int64_t Total() { return *Core::AGame::Service<IEngagementTimeTracker>()->TotalUserEngagement(); }
};

TEST_F(EngagementTest, LeavesOutPlayersWhoAreNotEligible) {
    Write("data/measured", R"({"$type": "BoolVariable", "initialValue": true})");
    Write("templates/time",
          R"({"components": [{"$type": "EngagementTimeTracker", "seconds": "data/seconds", "eligibility": {"$type": "BoolVariableCondition",
        "variable": "data/measured", "activationRule": "EqualsTo", "activationValue": true}}]})");
    // The tracker created by the fixture came from the old template, so the game restarts to use
    // the new one.
    Restart();
    auto& isMeasured = *Engine::Assets::Load<DataStructures::AVariable<bool>>("data/measured");
    // The 40 and 5 seconds of the eligible player count and the 100 between them don't, which
    // gives 45.
    for (auto [eligible, seconds] : {std::pair{true, 40}, {false, 100}, {true, 5}}) {
        isMeasured.SetValue(eligible);
        Play(seconds);
        // A player who isn't eligible has no total at all, rather than 0.
        EXPECT_EQ(Core::AGame::Service<IEngagementTimeTracker>()->TotalUserEngagement().has_value(), eligible);
        application->Pause(true);
        application->Pause(false);
    }
    EXPECT_EQ(Total(), 45);
}

TEST_F(EngagementTest, CountsOnlyTheTimeInTheForeground) {
    Play(40);
    application->Pause(true);
    Play(100);
    application->Pause(false);
    Play(5);
    EXPECT_EQ(Total(), 45);
    application->Pause(true);
    Restart();
    // The tracker is a new one, so this total must have been saved before the restart.
    EXPECT_EQ(Total(), 45);
    Play(1200);
    // The full total would be 1245. The variable may lag behind by 30 seconds, so at least 1215 is
    // expected.
    EXPECT_GE(Engine::Assets::Load<Saving::PersistentLongVariable>("data/seconds")->GetValue(), 45 + 1170)
        << "At most half a minute is lost if the game is killed";
}

}  // namespace
}  // namespace Orvo::Analytics
