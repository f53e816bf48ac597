#pragma once

#include "services/analytics/AAnalyticsModule.h"

namespace Orvo::Analytics {

struct EventSessionCounterChanged : Core::IEvent {
    int CurrentSessionNumber = 0;
};

// Counts how often the player has come to play on this device. Who is back within half an hour goes on with the same session, and
// who leaves again within ten seconds hasn't begun one.
class SessionsCounterHandler : public AAnalyticsModule {
public:
    static int SessionsCounter();

protected:
    void RegisterListeners() override { CheckForNewSession(); }
    void OnPause(bool paused) override;
    void OnQuit() override;

private:
    void CheckForNewSession();
    Engine::Task<> StartSessionIfHeStays();
    void StartNewSession();

    bool _isListening = false;
    bool _isSessionActive = false;
    int _visit = 0;
};

}  // namespace Orvo::Analytics
