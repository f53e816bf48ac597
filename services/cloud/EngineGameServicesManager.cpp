/*
 * Chooses the backend, makes it available as a service and connects to it. LoadRoutine repeats
 * TryToInitialize until it succeeds, or stops after the first attempt if the game may continue
 * without a connection. The outcome is kept in the state, and InitializeResultPromise passes it on
 * to those who wait for it.
 */
#include "services/cloud/EngineGameServicesManager.h"

#include "engine/Application.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/ErrorWindow.h"
#include "services/cloud/backend/DeviceBackend.h"
#include "services/cloud/backend/ParseBackend.h"
#include "services/web/Http.h"

namespace Orvo::EngineGameServices {

using Core::AGame;
using Engine::Task;

Engine::Promise<EngineGameServicesManager::State>& EngineGameServicesManager::InitializeResultPromise() {
    // The state alone doesn't resolve the promise; this call does, once a result exists. The check
    // for Pending prevents a second dispatch.
    if (_state != State::Uninitialized && _result.State() == Engine::PromiseState::Pending) _result.Dispatch(_state);
    return _result;
}

Task<> EngineGameServicesManager::DisplayError(View::BaseErrorWindowContext error) {
    auto* windows = AGame::Service<View::WindowManager>();
    if (windows) co_await View::AnswerOf(windows->OpenErrorWindow(std::move(error)));
}

ABackend& EngineGameServicesManager::ChooseBackend() {
    // A web address selects the server. Anything else that isn't empty is taken as the file name
    // for the backend on this device.
    if (Utils::IsWebAddress(Server)) {
        auto& server = GetObject().AddComponent<ParseBackend>();
        server.SetUrl(Server);
        return server;
    }
    auto* device = GetObject().GetComponent<DeviceBackend>();
    // Reuses a component that is already on the object and adds one only if there is none.
    if (!device) device = &GetObject().AddComponent<DeviceBackend>();
    if (!Server.empty()) device->SetFile(Server);
    return *device;
}

Task<bool> EngineGameServicesManager::TryToInitialize(ABackend& backend) {
    EGSResponse<> response = co_await ToResponse(backend.Initialize(EnvironmentName));
    _state = response.Sucessfull ? State::Initialized : State::FailedToInitialize;
    if (response.Sucessfull) co_return true;
    // Only errors of the backend get their code in front, for example "(503) busy". Other failures
    // show just their message.
    std::string reason = response.RequestError() ? fmt::format("({}) {}", response.ErrorCode, response.FailureReason) : response.FailureReason;
    // Without a player, nobody could answer the error window.
    if (!Engine::Application::HasPlayer && _doNotContinueUntilInitialized) throw std::runtime_error(reason);
    Debug::LogError("[EGS] EGS error: " + reason, this);
    // Waits until the player has closed the window, so the pause before the next attempt starts
    // only then.
    co_await DisplayError(
        {.errorMessage = (response.ErrorCode == BackendError::NoConnection ? _noNetwork : _serverTrouble).GetSafeLocalizedString(reason)});
    co_return false;
}

Task<> EngineGameServicesManager::LoadRoutine(Loader::ProgressCallback) {
    // Seconds between two attempts, in unscaled time, so that they also pass while the game's time
    // is stopped.
    constexpr double pause = 5;
    if (!_backend) _backend = &ChooseBackend();
    _backend->ReadPlayer();
    // Registered before it is initialized, so other code can already find it during the attempts.
    // That is why users such as EngineGameServicesHttp check IsInitialized first.
    AGame::RegisterService<ABackend>(_backend.Get());
    while (!co_await TryToInitialize(*_backend) && _doNotContinueUntilInitialized) co_await Engine::UnscaledSeconds(pause);
    // Resolves the promise for those who asked for it before there was a result.
    InitializeResultPromise();
}

void EngineGameServicesManager::OnDestroy() {
    // Is null if the object is destroyed before LoadRoutine has chosen a backend; then there is
    // nothing to unregister.
    if (_backend) AGame::UnregisterService<ABackend>(_backend.Get());
    ALoadableServiceManager::OnDestroy();
}

void EngineGameServicesManager::Describe(Engine::TypeBuilder<EngineGameServicesManager>& type) {
    type.Base<Core::ABaseServiceManager>();
    type.Fields<&EngineGameServicesManager::_noNetwork, &EngineGameServicesManager::_serverTrouble,
                &EngineGameServicesManager::_doNotContinueUntilInitialized>();
}

}  // namespace Orvo::EngineGameServices
