#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/window/ConfirmationWindow.h"

namespace Orvo::Networking {

// Finds out whether the network answers. Where the game needs it, the boot waits until it does, and so does whoever comes back to
// the game; a window says so and lets the player try again.
class NetworkConnectivityManager : public Loader::ALoadableServiceManager<NetworkConnectivityManager>, public Core::IApplicationPauseHandler {
public:
    static constexpr int MAX_AUTOMATIC_CHECK_ATTEMPTS = 3;
    static void Describe(Engine::TypeBuilder<NetworkConnectivityManager>& type);

    // An address without which this run can't begin, whatever designers say. Once it has, the player may go on without.
    static inline std::string NeededAddress;

    // What the last attempt said. After a no it goes on asking now and then.
    bool IsConnected() const { return _isConnected; }
    Utils::SafeSignal<bool> ConnectionChangedSignal;
    // Done as soon as somebody answers. All who ask meanwhile wait for the same.
    Engine::Task<> RequireConnection();
    // For whoever notices that a request got lost.
    void ReportConnectionProblem();
    void OnApplicationPause(bool paused) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    std::vector<std::string> Addresses() const;
    Engine::Task<> AskUntilConnected();
    Engine::Task<> NoticeConnection();
    Engine::Task<bool> CheckConnection();
    Engine::Task<bool> FindAnswer();
    Engine::Task<bool> SendCheckConnectionRequest(std::string url);

    bool _requireConnection = false;
    std::vector<std::string> _urlsToCheckConnectionTo;  // the most reliable first
    Engine::Ref<View::WindowDefinition> _errorWindow;
    Engine::Ref<View::ConfirmationWindowSetup> _trouble;

    bool _isConnected = false;
    Engine::Task<> _untilConnected;
    Engine::Task<> _noticing;
};

}  // namespace Orvo::Networking
