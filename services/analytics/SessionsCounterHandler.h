#pragma once

#include "services/analytics/AAnalyticsModule.h"

namespace Orvo::Analytics {

struct EventSessionCounterChanged : Core::IEvent {
    int CurrentSessionNumber = 0;
};

// Counts the player's sessions on this device. Returning within half an hour continues the session. A visit of less than ten seconds
// doesn't start a new one.
class SessionsCounterHandler : public AAnalyticsModule {
public:
    static int SessionsCounter();

protected:
    void RegisterListeners() override { CheckForNewSession(); }
    void OnPause(bool paused) override;
    void OnQuit() override;

private:
    void CheckForNewSession();
    Engine::Task<> StartSessionAfterMinDuration();
    void StartNewSession();

    bool _isListening = false;
    bool _isSessionActive = false;
    int _pauseEventCount = 0;
};

}  // namespace Orvo::Analytics
