#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/window/ConfirmationWindow.h"

namespace Orvo::Networking {

// Checks whether the network is available. If the game requires it, the boot waits for a connection, and so does the game after a pause. A
// window informs the player and offers to try again.
class NetworkConnectivityManager : public Loader::ALoadableServiceManager<NetworkConnectivityManager>, public Core::IApplicationPauseHandler {
public:
    static constexpr int MAX_AUTOMATIC_CHECK_ATTEMPTS = 3;
    static void Describe(Engine::TypeBuilder<NetworkConnectivityManager>& type);

    // If set, the game only starts when this address answers, even if the settings require no connection. After the start, only the settings decide
    // whether a lost connection stops the game.
    static inline std::string RequiredAddress;

    // Returns the result of the last check. If it failed, further checks follow in the background.
    bool IsConnected() const { return _isConnected == true; }
    Utils::SafeSignal<bool> ConnectionChangedSignal;
    // Ends as soon as there is a connection. Calls at the same time share one check.
    Engine::Task<> RequireConnection();
    // Starts a check. Called when a request fails.
    void ReportConnectionProblem();
    void OnApplicationPause(bool paused) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    std::vector<std::string> Addresses() const;
    Engine::Task<> AskUntilConnected();
    Engine::Task<> WatchConnection();
    Engine::Task<bool> CheckConnection();
    Engine::Task<bool> IsAnyAddressReachable();
    Engine::Task<bool> SendCheckConnectionRequest(std::string url);

    bool _requireConnection = false;
    std::vector<std::string> _urlsToCheckConnectionTo;  // the most reliable address first
    Engine::Ref<View::WindowDefinition> _errorWindow;
    Engine::Ref<View::ConfirmationWindowSetup> _trouble;

    std::optional<bool> _isConnected;  // nullopt before the first check
    Engine::Task<> _waitForConnection;
    Engine::Task<> _watchTask;
};

}  // namespace Orvo::Networking
