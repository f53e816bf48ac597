#pragma once

#include <deque>

#include "engine/Application.h"
#include "services/analytics/AAnalyticsImplementation.h"
#include "services/remotedata/RemoteConfigField.h"

namespace Orvo::Analytics {

// Sends events in batches to the game's backend, if there is one. Unsent batches are kept for the next start. The events of one session
// share a random ID that doesn't identify the player.
class BackendAnalyticsImplementation : public AJsonAnalyticsImplementation {
public:
    static void Describe(Engine::TypeBuilder<BackendAnalyticsImplementation>& type);
    static std::filesystem::path FilePath();

    AvailabilityState Availability() const override { return _availability; }
    Engine::Task<> Initialize() override;
    void SetConsent(bool isGiven) override;

protected:
    void Add(Engine::Json entry) override;
    void OnPause(bool paused) override;
    void OnQuit() override { StoreUnsentEvents(); }

private:
    // A batch is sent again until the backend confirms it. The ID lets the backend ignore duplicates.
    struct Batch {
        std::string id;
        Engine::Json events;
        bool wasTried = false;  // set when the batch is sent; no events are added after that, because the backend may have stored it already
        int failures = 0;       // failed attempts while other batches succeeded
    };
    enum class Outcome { Done, Failed, Offline };
    Engine::Task<> SendRegularly();
    Engine::Task<> SendAll();
    Engine::Task<Outcome> Send(Batch batch);
    void MoveEventsToBatch();
    void StoreUnsentEvents();

    float _secondsBetweenBatches = 30;
    RemoteData::RemoteConfigField<float> _remoteSeconds{"analyticsSeconds", [this] { return _secondsBetweenBatches; }};
    AvailabilityState _availability = AvailabilityState::Uninitialized;
    std::string _sessionId;
    Engine::Json _events = Engine::Json::array();
    std::deque<Batch> _batches;
    std::unique_ptr<Engine::WorkBeforeExit> _sendingBeforeExit;  // set when the player leaves, until SendRegularly begins to send
};

}  // namespace Orvo::Analytics
