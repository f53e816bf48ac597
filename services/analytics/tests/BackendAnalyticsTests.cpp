/*
 * Tests that events reach the server once each despite errors, lost answers, pauses and restarts.
 * Listener plays the server: it records the events of each batch and can fail, lose its answer or
 * answer late. The fixture runs a whole game in frames of one second and can leave, kill or
 * restart it. Each start creates a new Listener, so Arrived() shows what came since then, while
 * unsent events have to survive in the file of the implementation.
 */
#include "engine/Application.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/DefaultGame.h"
#include "services/analytics/BackendAnalyticsImplementation.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/backend/DeviceBackend.h"

namespace Orvo::Analytics {
namespace {

using namespace EngineGameServices;
using testing::ElementsAre;

// Records the events that arrive, or fails with `trouble`.
class Listener : public DeviceBackend {
public:
    // 0 means no trouble. With 999 the events are recorded but the answer is lost. Other numbers
    // are thrown as the error code before anything is recorded.
    int trouble = 0;
    int secondsToAnswer = 0;
    std::map<std::string, std::vector<std::string>> batches;

protected:
    Engine::Task<std::string> RequestCall(std::string function, Engine::Json arguments) override {
        EXPECT_EQ(function, "learn");
        if (trouble && trouble != 999) throw RequestFailedError(trouble, "no");
        if (arguments["events"][0]["event"] == "indigestible") throw RequestFailedError(BackendError::Unavailable, "The server stumbles");
        std::vector<std::string>& events = batches[arguments["batch"]];
        // A repeated batch replaces its first delivery, as on a server that recognizes the id.
        // Events sent again under a new id would show up twice.
        events.clear();
        for (const Engine::Json& event : arguments["events"]) events.push_back(event.value("event", ""));
        // The sender can't tell this from a request that never arrived, so it has to send the same
        // batch again.
        if (trouble) throw RequestFailedError(BackendError::NoConnection, "The answer got lost");
        if (secondsToAnswer > 0) co_await Engine::UnscaledSeconds(secondsToAnswer);
        co_return "null";
    }
};

class BackendAnalytics : public testing::Test {
protected:
    BackendAnalytics() {
        Engine::Paths::SetPersistentData(testing::TempDir() + "backend-analytics");
        // Events stored by an earlier test would otherwise be sent in this one.
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        EngineGameServicesManager::Server = "http://127.0.0.1:1/";
        Start();
    }
    ~BackendAnalytics() override {
        // The game ends before the path is reset, so whatever it writes while ending still goes to
        // the test folder.
        application.reset();
        EngineGameServicesManager::Server.clear();
        Engine::Paths::SetPersistentData({});
    }
    // The old application must be gone before the new one is created. The backend is registered
    // and signed in before the analytics start, with a frame after each step for asynchronous
    // work.
    void Start() {
        application.reset();
        application.emplace();
        Engine::StageObject& game = Engine::StageObject::Create("Game");
        game.AddComponent<Core::DefaultGame>();
        backend = &game.AddComponent<Listener>();
        Core::AGame::RegisterService<ABackend>(backend);
        backend->Initialize("");
        Frames(1);
        backend->SignInAnonymously({});
        Frames(1);
        analytics = &game.AddComponent<BackendAnalyticsImplementation>();
        analytics->Initialize();
    }
    void Frames(int seconds) {
        for (; seconds > 0; --seconds) application->Frame(1);
    }
    // Ends the game without a notification, and starts it again.
    void Kill() {
        // Ending the application may write the file, which a killed game couldn't do. The content
        // is therefore read first and put back afterwards, or an empty list if there was no file.
        std::string stored = Engine::ReadFile(BackendAnalyticsImplementation::FilePath()).value_or("[]");
        application.reset();
        Engine::WriteFile(BackendAnalyticsImplementation::FilePath(), stored);
        Start();
    }
    // The player leaves the game. The device lets it finish its work for five seconds.
    void Leave() {
        application->Pause(true);
        for (int i = 0; i < 5 && Engine::WorkBeforeExit::IsAnyLeft(); ++i) Frames(1);
    }
    void Log(const std::string& event) { analytics->LogEvent(event, {}); }
    std::vector<std::string> Arrived() {
        std::vector<std::string> all;
        for (const auto& [id, events] : backend->batches) all.insert(all.end(), events.begin(), events.end());
        // The map is ordered by batch id, which needn't match the order of logging, so sorting
        // makes the result predictable.
        std::ranges::sort(all);
        return all;
    }

    std::optional<Engine::Application> application;
    Listener* backend = nullptr;
    BackendAnalyticsImplementation* analytics = nullptr;
};

TEST_F(BackendAnalytics, SendsEachEventOnceDespiteErrorsAndRestarts) {
    backend->trouble = BackendError::NoConnection;
    // The byte isn't valid UTF-8, so the text can't be written as JSON.
    EXPECT_ANY_THROW(Log("\xff")) << "Only the invalid event is lost";
    Log("a");
    Frames(40);
    Log("b");
    backend->trouble = 999;
    Frames(30);
    // The batch with "a" is recorded although its answer is lost. "b" must wait for a later batch,
    // because changing a batch that may have arrived would break the repetition.
    EXPECT_THAT(Arrived(), ElementsAre("a"));
    backend->trouble = 0;
    Frames(30);
    EXPECT_THAT(Arrived(), ElementsAre("a", "b"));
    Log("c");
    // An orderly end, unlike Kill(), so "c" must be stored on the way out. The new Listener no
    // longer knows "a" and "b".
    Start();
    Log("d");
    Frames(31);
    EXPECT_THAT(Arrived(), ElementsAre("c", "d")) << "also after a restart";
}

TEST_F(BackendAnalytics, SendsEachEventOnceIfThePlayerLeaves) {
    // An answer after two seconds still fits into the five seconds that Leave() grants.
    for (int secondsToAnswer : {0, 2}) {
        backend->secondsToAnswer = secondsToAnswer;
        Log("a");
        Leave();
        EXPECT_THAT(Arrived(), ElementsAre("a")) << "also if the player never returns";
        application->Pause(false);
        Log("b");
        Frames(30);
        EXPECT_THAT(Arrived(), ElementsAre("a", "b")) << "The server may not have answered yet";
        Log("c");
        Leave();
        EXPECT_THAT(Arrived(), ElementsAre("a", "b", "c"));
        Kill();
        Frames(31);
        // Whatever the server confirmed before the kill must not be sent again.
        EXPECT_THAT(Arrived(), ElementsAre());
    }
}

TEST_F(BackendAnalytics, SendsEventsAtTheNextStartIfTheGameIsKilledBeforeTheyArrive) {
    for (bool isKilledAtOnce : {false, true}) {
        backend->trouble = BackendError::NoConnection;
        Log("a");
        // The event must be in the file as soon as the pause is over, not just after the remaining
        // work.
        if (isKilledAtOnce) application->Pause(true);
        else Leave();
        Kill();
        Frames(31);
        EXPECT_THAT(Arrived(), ElementsAre("a"));
    }
}

TEST_F(BackendAnalytics, SendsEachEventOnceIfThePlayerLeavesOften) {
    for (int trouble : {0, int{BackendError::NoConnection}}) {
        backend->trouble = trouble;
        backend->secondsToAnswer = 2;
        for (int i = 0; i < 50; ++i) {
            Log("a");
            application->Pause(true);
            application->Pause(false);
            // Frames pass in half of the rounds, and an answer takes two seconds, so new pauses
            // come while earlier requests are still open.
            if (i % 2 == 0) Frames(1);
        }
        backend->trouble = 0;
        // Everything left over from the 50 rounds has to arrive within these five seconds.
        Leave();
        EXPECT_EQ(Arrived().size(), 50u);
        EXPECT_FALSE(Engine::WorkBeforeExit::IsAnyLeft());
        Kill();
    }
}

TEST_F(BackendAnalytics, KeepsTheEventsOfAnHourWithoutAConnection) {
    backend->trouble = BackendError::NoConnection;
    // 120 rounds of 30 seconds make an hour. A pause follows every tenth round, twelve in total.
    for (int i = 0; i < 120; ++i) {
        Log("a");
        Frames(30);
        if (i % 10 == 0) application->Pause(true), application->Pause(false);
    }
    backend->trouble = 0;
    Frames(31);
    EXPECT_EQ(Arrived().size(), 120u);
}

TEST_F(BackendAnalytics, SendsLaterEventsIfAnEventIsRefused) {
    backend->trouble = BackendError::TooMuch;
    Log("a");
    Frames(31);
    backend->trouble = 0;
    Log("b");
    Frames(31);
    // The refused event is given up: it doesn't return when the trouble ends, and it doesn't block
    // "b".
    EXPECT_THAT(Arrived(), ElementsAre("b"));
}

TEST_F(BackendAnalytics, DiscardsAnEventThatTheServerCannotProcess) {
    // Listener answers this event with Unavailable each time, as if the server were down. The
    // batch must be given up nevertheless, or "a" would never get through.
    Log("indigestible");
    Frames(31);
    Log("a");
    Frames(30);
    EXPECT_THAT(Arrived(), ElementsAre("a"));
    backend->trouble = BackendError::Unavailable;  // all requests fail, as while the server restarts, so the batch isn't considered faulty
    Log("b");
    // "b" must outlast 150 seconds of the same error, because here no other request succeeds
    // either.
    Frames(150);
    backend->trouble = 0;
    for (const char* event : {"c", "d"}) {
        Log(event);
        Frames(30);
    }
    EXPECT_THAT(Arrived(), ElementsAre("a", "b", "c", "d"));
    application->Pause(true);
    // An empty list shows that no delivered or discarded event is kept for the next start.
    EXPECT_EQ(Engine::ReadFile(BackendAnalyticsImplementation::FilePath()), "[]");
}

TEST_F(BackendAnalytics, DeletesStoredEventsIfConsentIsWithdrawn) {
    backend->trouble = BackendError::NoConnection;
    Log("a");
    Leave();
    EXPECT_TRUE(std::filesystem::exists(BackendAnalyticsImplementation::FilePath()));
    // The file must disappear at once, not at the next pause.
    analytics->SetConsent(false);
    EXPECT_FALSE(std::filesystem::exists(BackendAnalyticsImplementation::FilePath()));
    backend->trouble = 0;
    application->Pause(false);
    Frames(31);
    // The copy in memory must be gone as well, or it would be sent now that the connection is
    // back.
    EXPECT_THAT(Arrived(), ElementsAre());
    Log("b");
    application->Pause(true);
    analytics->SetConsent(false);  // before anything is sent
    Frames(5);
    EXPECT_THAT(Arrived(), ElementsAre());
    // Work that is left open would keep the device waiting for a batch that is no longer sent.
    EXPECT_FALSE(Engine::WorkBeforeExit::IsAnyLeft());
}

}  // namespace
}  // namespace Orvo::Analytics
