#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/window/WindowManager.h"
#include "services/network/NetworkConnectivityManager.h"

namespace Orvo::EngineGameServices {

class ABackend;

// Connects to the backend, which is required to sign in. Errors are shown, and the connection is retried.
class EngineGameServicesManager
    : public Loader::ALoadableServiceManager<EngineGameServicesManager, Networking::NetworkConnectivityManager, View::WindowManager> {
public:
    enum class State { Uninitialized = 0, Initialized = 1, FailedToInitialize = 2 };
    static void Describe(Engine::TypeBuilder<EngineGameServicesManager>& type);

    // The server's URL, or the file in which DeviceBackend stores its data. If empty, DeviceBackend uses its default file.
    static inline std::string Server;

    static constexpr const char* EnvironmentName = "production";
    State InitializeState() const { return _state; }
    // Resolves once, with Initialized or FailedToInitialize, when the result of connecting to the backend is known.
    Engine::Promise<State>& InitializeResultPromise();

    // Shows the error in a window. Returns when the player has closed the window, or immediately if it can't be opened.
    Engine::Task<> DisplayError(View::BaseErrorWindowContext error);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override;
    void OnDestroy() override;

private:
    ABackend& ChooseBackend();
    Engine::Task<bool> TryToInitialize(ABackend& backend);

    Localization::EngineLocalizedString _noNetwork, _serverTrouble;  // error messages for the player
    bool _doNotContinueUntilInitialized = true;
    Engine::Ref<ABackend> _backend;
    State _state = State::Uninitialized;
    Engine::Promise<State> _result;
};

}  // namespace Orvo::EngineGameServices
