#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/localization/LocalizedString.h"

namespace Orvo::View {
struct BaseErrorWindowContext;
}

namespace Orvo::EngineGameServices {

class ABackend;

// Brings up the backend, without which nobody signs in. What goes wrong is shown, and tried again.
class EngineGameServicesManager : public Loader::ALoadableServiceManager<EngineGameServicesManager> {
public:
    enum class State { Uninitialized = 0, Initialized = 1, FailedToInitialize = 2 };
    static void Describe(Engine::TypeBuilder<EngineGameServicesManager>& type);

    // The server that this run plays against; the device's own backend where there is none. Or a file in which that keeps its world.
    static inline std::string Server;

    static constexpr const char* EnvironmentName = "production";
    State InitializeState() const { return _state; }
    // Settled once, with how the start ended.
    Engine::Promise<State>& InitializeResultPromise();

    // Returns when the player has closed the window; at once where there is none.
    Engine::Task<> DisplayError(View::BaseErrorWindowContext error);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    ABackend& ChooseBackend();
    Engine::Task<bool> TryToInitialize(ABackend& backend);

    Localization::EngineLocalizedString _noNetwork, _serverTrouble;  // what the player reads of it
    bool _doNotContinueUntilInitialized = true;
    Engine::Ref<ABackend> _backend;
    State _state = State::Uninitialized;
    Engine::Promise<State> _result;
};

}  // namespace Orvo::EngineGameServices
