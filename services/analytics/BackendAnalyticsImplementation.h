#pragma once

#include <deque>

#include "services/analytics/AAnalyticsImplementation.h"
#include "services/remotedata/RemoteConfigField.h"

namespace Orvo::Analytics {

// Brings the events to the server behind the game, where there is one, in batches. What can't be sent now waits, also for the next
// start. Each start has a number of its own, by which its events are found together; nothing says whose they are.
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
    void OnQuit() override { Keep(); }

private:
    // Sent until an answer says that it has arrived, which is why it has a name.
    struct Batch {
        std::string id;
        Engine::Json events;
        int failures = 0;  // while others arrived
    };
    enum class Outcome { Done, Failed, Offline };
    Engine::Task<> SendRegularly();
    Engine::Task<> SendAll();
    Engine::Task<Outcome> Send(Batch batch);
    void Pack();
    void Keep();

    float _secondsBetweenBatches = 30;
    RemoteData::RemoteConfigField<float> _remoteSeconds{"analyticsSeconds", [this] { return _secondsBetweenBatches; }};
    AvailabilityState _availability = AvailabilityState::Uninitialized;
    std::string _start;
    Engine::Json _events = Engine::Json::array();
    std::deque<Batch> _batches;
};

}  // namespace Orvo::Analytics
