/*
 * Connects the game to the phone's game service in two ways, both through the registered
 * IPlayGames. PlayGamesManager logs in at the start, keeps the outcome and announces it through
 * signals. GooglePlayGamesAuthAdapter requests codes that work once and passes them to the backend
 * as proofs for signing in, linking and loading an owner's items. The two keep separate busy flags
 * and don't call each other. Without a registered service, the manager starts no login and the
 * adapter reports that it isn't supported.
 */
#include "services/account/adapters/PlayGamesManager.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/Debug.h"

namespace Orvo::EngineGameServices {

using Core::AGame;
using Engine::Task;

// Looked up again at each call, so a service that is registered later is found. The result is null
// on devices without one and has to be checked before use.
static IPlayGames* Platform() { return AGame::Service<IPlayGames>(); }

// The service

void PlayGamesManager::OnStart() {
    AServiceManager::OnStart();
    if (_initializeOnStart) Initialize();
}

PlayGamesManager::LoginStatus PlayGamesManager::Status() const {
    if (_isLoggingIn) return LoginStatus::LoggingIn;
    // Relies on LoginStatus listing the outcomes in the same order as IPlayGames::Status, two
    // places later: Success 0 becomes LoggedIn 2, InternalError 1 becomes Error 3 and Canceled 2
    // becomes Canceled 4. A new value in either enum must keep this offset.
    return _signInStatus ? static_cast<LoginStatus>(static_cast<int>(*_signInStatus) + 2) : LoginStatus::Undefined;
}

void PlayGamesManager::Initialize() {
    // The login isn't awaited; its outcome arrives through OnStatusChange. A finished attempt
    // leaves _signInStatus set even if it failed, so calling this again doesn't repeat it.
    // ManuallyAuthenticate does.
    if (!_signInStatus && !_isLoggingIn && Platform()) Authenticate(true);
}

void PlayGamesManager::ManuallyAuthenticate() {
    if (_isLoggingIn || !Platform()) return;
    if (!_signInStatus) Debug::LogWarning("[PlayGamesManager].ManuallyAuthenticate() Initialize was newer called, this should not happen!", this);
    // After a finished attempt the argument is false, so the service may show the player a window.
    // If none has finished yet, the attempt is an automatic one.
    Authenticate(!_signInStatus);
}

Task<> PlayGamesManager::Authenticate(bool automatic) {
    // Drops the previous outcome, so that IsTryingToLogin() holds during the attempt and
    // IsLoggedIn() doesn't.
    _signInStatus = std::nullopt;
    {
        // The inner block makes the flag end before the last OnStatusChange. Status() returns
        // LoggingIn as long as the flag is set, so listeners would otherwise not see the outcome.
        Engine::Busy loggingIn(_isLoggingIn);
        OnStatusChange.Dispatch(Status());
        // Keeps this value if the call throws, so that an exception ends as LoginStatus::Error and
        // the status doesn't stay undefined.
        IPlayGames::Status status = IPlayGames::Status::InternalError;
        try {
            status = co_await Platform()->Authenticate(automatic);
        } catch (const std::exception& error) {
            Debug::LogException(error, this);
        }
        _signInStatus = status;
    }
    OnStatusChange.Dispatch(Status());
    // Comes after OnStatusChange, so listeners of OnLoggedIn run when the new status has already
    // been announced.
    if (IsLoggedIn()) OnLoggedIn.Dispatch();
}

Task<std::string> PlayGamesManager::GetServerSideAccessCode() {
    if (!IsLoggedIn() || !Platform()) throw std::runtime_error("User is not logged in");
    co_return co_await Platform()->RequestServerSideAccess(false);
}

// Empty unless the manager's own login succeeded. A login made through the adapter alone doesn't
// set _signInStatus and so doesn't count here.
std::string PlayGamesManager::GetUserID() const { return IsLoggedIn() && Platform() ? Platform()->UserId() : ""; }
std::string PlayGamesManager::GetUserDisplayName() const { return IsLoggedIn() && Platform() ? Platform()->UserDisplayName() : ""; }

class PlayGamesSignInButton : public Engine::Component {
public:
    enum class StatePresets { LoggedOut = 0, LoggingIn = 1, LoggedIn = 2, Disabled = 3 };
    static void Describe(Engine::TypeBuilder<PlayGamesSignInButton>& type) {
        type.Fields<&PlayGamesSignInButton::_statePresetBehaviour, &PlayGamesSignInButton::_button>();
    }

protected:
    void OnCreate() override {
        Component::OnCreate();
        if (_statePresetBehaviour) _statePresetBehaviour->ApplyState(StatePresets::Disabled);
    }

private:
    Engine::Ref<StateControls::AMultiStateBehaviour> _statePresetBehaviour;
    Engine::Ref<Engine::Button> _button;
};

// The adapter

class GooglePlayGamesAuthData : public AAuthData {
public:
    GooglePlayGamesAuthData(std::string serverAuthCode, bool isAuthenticated)
        : AAuthData(isAuthenticated), ServerAuthCode(std::move(serverAuthCode)) {}
    std::string ServerAuthCode;
};

class GooglePlayGamesAuthAdapter : public AAuthAdapterBaseOf<GooglePlayGamesAuthData> {
public:
    static constexpr const char* Provider = "gpgames";

    bool IsSupported() const override { return Platform() != nullptr; }
    std::optional<std::string> Identity() const override { return LinkedIdentity(Provider); }
    std::string AdapterName() const override { return "Google Play Games"; }
    // Also true if the service itself is signed in, for example after PlayGamesManager has logged
    // in at the start. Authenticate then skips the login and requests a code at once.
    bool IsAuthenticated() const override { return AAuthAdapterBase::IsAuthenticated() || (Platform() && Platform()->IsAuthenticated()); }
    Engine::Task<CloudSave::CloudSaveItems> LoadOwnersItems(CloudSave::CloudSaveKeys keys) override {
        AuthData authData = co_await Authenticate(true);  // each proof works only once
        if (!authData->IsAuthenticated()) co_return CloudSave::CloudSaveItems();
        co_return co_await AGame::The<ABackend>().LoadItemsOf(Proof(*authData), std::move(keys));
    }

protected:
    using AuthData = std::shared_ptr<GooglePlayGamesAuthData>;

    Engine::Task<AuthData> Authenticate(bool automatic) override {
        // Failures return this object and not null, so LoadOwnersItems can test IsAuthenticated()
        // without a null check.
        auto notSignedIn = std::make_shared<GooglePlayGamesAuthData>("", false);
        // A call during another one doesn't wait for it but fails at once.
        if (IsCurrentlyAuthenticating || !Platform()) co_return notSignedIn;
        Engine::Busy authenticating(IsCurrentlyAuthenticating);
        // Tells the log which stage failed, because one catch block covers both the login and the
        // token request.
        const char* step = "Login";
        try {
            if (!IsAuthenticated() && co_await Platform()->Authenticate(automatic) != IPlayGames::Status::Success) {
                Debug::LogWarning("[GooglePlayGamesAuthAdapter] Login result was not successful", this);
                co_return notSignedIn;
            }
            step = "Token request";
            // Asks for a refreshed code, because one that has already been used in a proof can't
            // be used again.
            co_return std::make_shared<GooglePlayGamesAuthData>(co_await Platform()->RequestServerSideAccess(true), true);
        } catch (const std::exception& error) {
            Debug::LogError(fmt::format("[GooglePlayGamesAuthAdapter] {} failed, read exception bellow!", step), this);
            Debug::LogException(error, this);
        }
        co_return notSignedIn;
    }

    Engine::Task<> SignInWithPlatform(AuthData authData, SignInOptions signInOptions) override {
        return AGame::The<ABackend>().SignInWithPlatform(Proof(*authData), signInOptions);
    }
    using AAuthAdapterBaseOf::LinkAccount;
    Engine::Task<> LinkAccount(AuthData authData, LinkOptions linkOptions) override {
        return AGame::The<ABackend>().LinkWithPlatform(Proof(*authData), linkOptions);
    }
    Engine::Task<> UnlinkFromPlatform(std::string password) override { return AGame::The<ABackend>().UnlinkPlatform(Provider, std::move(password)); }

private:
    // Needs a registered service: the user ID is read from it when the proof is built, not when
    // the code was requested.
    static PlatformProof Proof(const GooglePlayGamesAuthData& data) { return {Provider, Platform()->UserId(), data.ServerAuthCode}; }
};

void PlayGamesManager::Describe(Engine::TypeBuilder<PlayGamesManager>& type) {
    type.Base<Core::ABaseServiceManager>();
    type.Field<&PlayGamesManager::_initializeOnStart>();
}

// The adapter's class is visible only in this source, so its type has to be described from here.
static const Engine::Described<GooglePlayGamesAuthAdapter> described;

}  // namespace Orvo::EngineGameServices
