/*
 * Tests how play time becomes sessions and how elapsed time becomes retention days, across breaks,
 * restarts and clock changes. The tests move wallClock by hand: Play advances it together with
 * frames, and GoAway makes it jump while the game is paused. Start builds the game again with a
 * new recorder. Results are read from the two counters and from the events that reached the
 * recorder.
 */
#include "engine/content/Preferences.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/analytics/RetentionManager.h"
#include "services/analytics/SessionsCounterHandler.h"
#include "services/analytics/tests/ReceivedAnalytics.h"
#include "services/cloud/backend/DeviceBackend.h"

namespace Orvo::Analytics {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

class UsageTest : public Currencies::EconomyTest {
protected:
    UsageTest() {
        // Preferences outlast the application, so values left by an earlier test would change the
        // counts.
        Engine::Preferences::DeleteAll();
        Write("data/days", R"({"$type": "PersistentIntVariable", "saveID": "days", "dataContainerDefinition": "data/progress"})");
        Write("templates/retention", R"({"components": [{"$type": "RetentionManager", "reportedRetention": "data/days"}]})");
        Start();
    }
    ~UsageTest() override { application.reset(); }  // ends the game first, because it uses the clock of this test
    void Start() {
        Restart();
        // Each start gets a new back end with an empty list, so events from before a restart can't
        // be read here.
        backEnd = &ListenToAnalytics();
        backEnd->GetObject().AddComponent<SessionsCounterHandler>();
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/retention")).GetComponent<Loader::ILoadable>()->Load({});
    }
    void Play(std::chrono::seconds time) {
        for (auto remaining = time; remaining > 0s; remaining -= 1s) {
            // The clock moves before the frame, so each frame sees a full second passed. Play(12s)
            // runs 12 frames.
            wallClock += 1s;
            application->Frame(1);
        }
    }
    void GoAway(std::chrono::seconds time) {
        application->Pause(true);
        // No frame runs during the absence, so the game finds the whole jump at once when it
        // resumes.
        wallClock += time;
        application->Pause(false);
    }
    static int Sessions() { return SessionsCounterHandler::SessionsCounter(); }
    static int Days() { return Core::AGame::Service<RetentionTracking::RetentionManager>()->LastReportedRetention(); }

    ListeningAnalytics* backEnd = nullptr;
};

TEST_F(UsageTest, CountsASessionOnlyIfThePlayerStays) {
    Play(9s);
    EXPECT_EQ(Sessions(), 0);
    GoAway(5s);
    // The 9 seconds before the break don't count towards this visit. It becomes a session only
    // after 9 + 3 = 12 seconds without a break.
    Play(9s);
    EXPECT_EQ(Sessions(), 0) << "A short visit isn't a session";
    Play(3s);
    EXPECT_EQ(Sessions(), 1);
    Play(2h);
    // A break of 29 minutes continues the session, while the 31 minutes used further down start a
    // new one.
    GoAway(29min);
    Play(20s);
    EXPECT_EQ(Sessions(), 1);
    application.reset();  // the player quits the game and returns soon
    wallClock += 20min;
    Start();
    Play(20s);
    EXPECT_EQ(Sessions(), 1);
    backEnd->received.clear();
    // Counts up to session 7, though events are expected only for 2 to 5. Sessions 6 and 7 show
    // that the counter goes on without such events.
    for (int session = 2; session < 8; ++session) {
        GoAway(31min);
        Play(12s);
        EXPECT_EQ(Sessions(), session);
    }
    std::erase_if(backEnd->received, [](const std::string& event) { return !event.starts_with("user_session"); });
    EXPECT_THAT(backEnd->received, ElementsAre(R"(user_session_2 {"value":1})", R"(user_session_3 {"value":1})", R"(user_session_4 {"value":1})",
                                               R"(user_session_5 {"value":1})"));
}

TEST_F(UsageTest, RetentionDaysNeverDecrease) {
    std::vector<int> received;
    Core::AGame::GlobalEventAggregator().Register<RetentionTracking::EventRetentionCounterChanged>(
        [&](const RetentionTracking::EventRetentionCounterChanged& event) { received.push_back(event.CurrentRetention); });
    struct {
        std::chrono::hours away;
        int days;
    } cases[] = {{3h, 0}, {22h, 1}, {24h, 2}, {24h, 3}, {-24h * 365 * 20, 3}, {24h * 365 * 20, 3}, {24h * 4, 7}};
    for (const auto& [away, days] : cases) {
        GoAway(away);
        EXPECT_EQ(Days(), days);
        Play(1s);
    }
    // The jump from 3 to 7 is reported as one change, without the days between.
    EXPECT_THAT(received, ElementsAre(1, 2, 3, 7));
    std::erase_if(backEnd->received, [](const std::string& event) { return !event.starts_with("user_retention"); });
    EXPECT_THAT(backEnd->received,
                ElementsAre(R"(user_retention_d1 {"value":1})", R"(user_retention_d3 {"value":1})", R"(user_retention_d7 {"value":1})"));
}

TEST_F(UsageTest, CountsDaysOnTheDeviceIfTheSaveHasNoVariable) {
    // Replaces the template of the constructor, so that the manager of the next start has no
    // variable to report to.
    Write("templates/retention", R"({"components": ["RetentionManager"]})");
    Start();
    EXPECT_EQ(Days(), 0);
    GoAway(24h * 2);
    application.reset();
    Start();
    EXPECT_EQ(Days(), 2);
}

TEST_F(UsageTest, RestoresTheFirstDayFromTheAccount) {
    auto& backend = Engine::StageObject::Create("Backend").AddComponent<EngineGameServices::DeviceBackend>();
    std::filesystem::remove(folder / "world.json");
    backend.SetFile(folder / "world.json");
    backend.Initialize("");
    Play(1s);
    backend.SignInAnonymously({});
    Play(1s);
    ASSERT_TRUE(backend.IsAuthorized());
    wallClock += 24h * 3;
    // The backend becomes a service only after this, so the 3 days can come only from the account
    // that was created before the clock moved.
    Engine::Preferences::Delete("RegistrationDate");  // simulates a new device
    Core::AGame::RegisterService<EngineGameServices::ABackend>(&backend);
    GoAway(1h);
    Play(2s);
    EXPECT_EQ(Days(), 3);
}

}  // namespace
}  // namespace Orvo::Analytics
