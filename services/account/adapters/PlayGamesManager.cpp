#include "services/account/adapters/PlayGamesManager.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"

namespace Orvo::EngineGameServices {

using Core::AGame;
using Engine::Task;

static IPlayGames* Platform() { return AGame::Service<IPlayGames>(); }

// The service

void PlayGamesManager::OnStart() {
    AServiceManager::OnStart();
    if (_initializeOnStart) Initialize();
}

PlayGamesManager::LoginStatus PlayGamesManager::Status() const {
    if (_isLoggingIn) return LoginStatus::LoggingIn;
    return _signInStatus ? static_cast<LoginStatus>(static_cast<int>(*_signInStatus) + 2) : LoginStatus::Undefined;
}

void PlayGamesManager::Initialize() {
    if (!_signInStatus && !_isLoggingIn && Platform()) Authenticate(true);
}

void PlayGamesManager::ManuallyAuthenticate() {
    if (_isLoggingIn || !Platform()) return;
    if (!_signInStatus) Debug::LogWarning("[PlayGamesManager].ManuallyAuthenticate() Initialize was newer called, this should not happen!", this);
    Authenticate(!_signInStatus);
}

Task<> PlayGamesManager::Authenticate(bool automatic) {
    _signInStatus = std::nullopt;
    {
        Engine::Busy loggingIn(_isLoggingIn);
        OnStatusChange.Dispatch(Status());
        IPlayGames::Status status = IPlayGames::Status::InternalError;
        try {
            status = co_await Platform()->Authenticate(automatic);
        } catch (const std::exception& error) {
            Debug::LogException(error, this);
        }
        _signInStatus = status;
    }
    OnStatusChange.Dispatch(Status());
    if (IsLoggedIn()) OnLoggedIn.Dispatch();
}

Task<std::string> PlayGamesManager::GetServerSideAccessCode() {
    if (!IsLoggedIn() || !Platform()) throw std::runtime_error("User is not logged in");
    co_return co_await Platform()->RequestServerSideAccess(false);
}

std::string PlayGamesManager::GetUserID() const { return IsLoggedIn() && Platform() ? Platform()->UserId() : ""; }
std::string PlayGamesManager::GetUserDisplayName() const { return IsLoggedIn() && Platform() ? Platform()->UserDisplayName() : ""; }

void PlayGamesSignInButton::OnCreate() {
    Component::OnCreate();
    if (_statePresetBehaviour) _statePresetBehaviour->ApplyState(StatePresets::Disabled);
}

// The adapter

bool GooglePlayGamesAuthAdapter::IsSupported() const { return Platform() != nullptr; }
bool GooglePlayGamesAuthAdapter::IsAuthenticated() const {
    return AAuthAdapterBase::IsAuthenticated() || (Platform() && Platform()->IsAuthenticated());
}

std::optional<std::string> GooglePlayGamesAuthAdapter::Identity() const {
    auto* client = AGame::Service<ABackend>();
    return client ? client->LastPlayerInfo().FindIdentity(Provider) : std::nullopt;
}

Task<GooglePlayGamesAuthAdapter::AuthData> GooglePlayGamesAuthAdapter::Authenticate(bool automatic) {
    auto notSignedIn = std::make_shared<GooglePlayGamesAuthData>("", false);
    if (IsCurrentlyAuthenticating || !Platform()) co_return notSignedIn;
    Engine::Busy authenticating(IsCurrentlyAuthenticating);
    const char* step = "Login";
    try {
        if (!IsAuthenticated() && co_await Platform()->Authenticate(automatic) != IPlayGames::Status::Success) {
            Debug::LogWarning("[GooglePlayGamesAuthAdapter] Login result was not successful", this);
            co_return notSignedIn;
        }
        step = "Token request";
        co_return std::make_shared<GooglePlayGamesAuthData>(co_await Platform()->RequestServerSideAccess(true), true);
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("[GooglePlayGamesAuthAdapter] {} failed, read exception bellow!", step), this);
        Debug::LogException(error, this);
    }
    co_return notSignedIn;
}

static PlatformProof Proof(const GooglePlayGamesAuthData& data) {
    return {GooglePlayGamesAuthAdapter::Provider, Platform()->UserId(), data.ServerAuthCode};
}

Task<> GooglePlayGamesAuthAdapter::SignInWithPlatform(AuthData authData, SignInOptions signInOptions) {
    return AGame::The<ABackend>().SignInWithPlatform(Proof(*authData), signInOptions);
}
Task<> GooglePlayGamesAuthAdapter::LinkAccount(AuthData authData, LinkOptions linkOptions) {
    return AGame::The<ABackend>().LinkWithPlatform(Proof(*authData), linkOptions);
}
Task<> GooglePlayGamesAuthAdapter::UnlinkFromPlatform(std::string password) {
    return AGame::The<ABackend>().UnlinkPlatform(Provider, std::move(password));
}

Task<CloudSave::CloudSaveItems> GooglePlayGamesAuthAdapter::LoadOwnersItems(CloudSave::CloudSaveKeys keys) {
    AuthData authData = co_await Authenticate(true);  // each proof works only once
    if (!authData->IsAuthenticated()) co_return CloudSave::CloudSaveItems();
    co_return co_await AGame::The<ABackend>().LoadItemsOf(Proof(*authData), std::move(keys));
}

void PlayGamesManager::Describe(Engine::TypeBuilder<PlayGamesManager>& type) {
    type.Base<Core::ABaseServiceManager>();
    type.Field<&PlayGamesManager::_initializeOnStart>();
}
void PlayGamesSignInButton::Describe(Engine::TypeBuilder<PlayGamesSignInButton>& type) {
    type.Fields<&PlayGamesSignInButton::_statePresetBehaviour, &PlayGamesSignInButton::_button>();
}
static const Engine::Described<GooglePlayGamesAuthAdapter> described;

}  // namespace Orvo::EngineGameServices
