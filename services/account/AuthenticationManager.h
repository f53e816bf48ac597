#pragma once

#include <deque>

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/ui/window/WindowManager.h"
#include "services/account/AAuthAdapter.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/EngineGameServicesManager.h"

namespace Orvo::EngineGameServices {

// Manages the player's account: signs in, links platforms and restores an expired session. The game decides when to sign in. Requests
// return their errors in the response and never throw.
class AuthenticationManager : public Loader::ALoadableServiceManager<AuthenticationManager, View::WindowManager, EngineGameServicesManager>,
                              public Accounts::IPlayerAccount {
public:
    static void Describe(Engine::TypeBuilder<AuthenticationManager>& type);

    bool IsSignedIn() const { return _client && _client->IsSignedIn(); }
    std::string PlayerId() const override { return _client ? _client->PlayerId() : ""; }
    const std::vector<Engine::Ref<AAuthAdapter>>& Adapters() const { return _adapters; }
    std::vector<AAuthAdapter*> SupportedAdapters() const;
    virtual AAuthAdapter* PreferredSupportedAdapter() const;
    template <class T>
    T* TryGetAdapter() const {
        for (const auto& adapter : _adapters) {
            if (auto* found = Engine::As<T>(adapter.Get())) return found;
        }
        return nullptr;
    }
    ActionProgressOverlay::AActionProgressOverlayMediator* ActionProgressOverlay() const { return _actionProgressOverlay.get(); }

    // Functions that sign the player in and out on this device.
    Engine::Task<EGSResponse<>> AnonymousSignIn(SignInOptions signInOptions);
    static Engine::Task<> PreparePlatformAdapter(AAuthAdapter* authAdapter);  // must be called before the adapter is used for the first time
    Engine::Task<EGSResponse<>> SignInPlatform(AAuthAdapter* authAdapter, SignInOptions options);
    void AnonymousSignOut();  // keeps the session token, so that the player can sign in again
    bool SessionTokenExists() const { return _client && _client->SessionTokenExists(); }
    void ClearSessionToken() { Client().ClearSessionToken(); }
    void SwitchProfile(const std::string& profileName);
    Engine::Task<PlayerInfo> GetPlayerInfo();  // throws if the backend fails
    const EngineGameServices::PlayerInfo& LastPlayerInfo() const;

    // Functions that link the account to external platforms. If the account on the platform already belongs to another player, a window asks which of
    // the two players to continue with. If linkOptions contains no password, LinkPlatform asks for it.
    Engine::Task<EGSResponse<>> LinkPlatform(AAuthAdapter* authAdapter, LinkOptions linkOptions = {});
    Engine::Task<EGSResponse<>> UnlinkPlatform(AAuthAdapter* authAdapter);
    bool IsLinkedToAnyPlatform() const override;
    bool IsLinkedToPlatform(const AAuthAdapter* authAdapter) const { return authAdapter && authAdapter->HasIdentity(); }
    Engine::Task<View::WindowReturnData> DisplayPlatformSign() { return DisplayWindow(_platformSignInWindow.Get()); }
    Engine::Task<View::WindowReturnData> DisplayAccountResolutionWindow() { return DisplayWindow(_accountResolutionWindow.Get()); }

    // Asks for the current password, which is required to change an account with a name. Returns an empty string if the account has no
    // password, and null if the player cancels.
    Engine::Task<std::optional<std::string>> AskPassword();

    // Functions for the player's name. The full name ends in a suffix that begins with "#".
    static std::pair<std::string, std::string> SplitNameAndSuffix(const std::string& fullUserName);
    bool HasChangedName() const override { return _client && !_client->PlayerName().empty(); }
    std::string FallBackUserName() const override { return "Player_" + (PlayerId().empty() ? "Undefined" : PlayerId().substr(0, 6)); }
    std::string PlayerFullName() const override { return HasChangedName() ? _client->PlayerName() : FallBackUserName(); }
    std::string PlayerName() const override { return SplitNameAndSuffix(PlayerFullName()).first; }
    std::string PlayerNameSuffix() const { return SplitNameAndSuffix(PlayerFullName()).second; }
    Engine::Task<EGSResponse<std::string>> TryChangePlayerName(std::string username);
    Engine::Task<bool> ChangePlayerName(std::string name) override;

    Engine::Signal<const std::string&>& NameChangedSignal() override { return _nameChanged; }
    bool IsLeaving() const override { return _isLeaving; }
    Engine::Signal<const std::string&>& PlayerIdChanged() override { return _playerIdChanged; }
    Utils::SafeSignal<> OnSignedOut;
    Utils::SafeSignal<> OnSessionRecoveryFailed;
    Utils::SafeSignal<AAuthAdapter&> OnPlatformAccountLinkedEvent;
    Utils::SafeSignal<AAuthAdapter&> OnPlatformAccountUnlinkedEvent;
    Utils::SafeSignal<const EGSResponse<>&> OnPlatformAccountLinkResponse;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;

    virtual void SetPlayerID(const std::string& playerId);
    virtual void SetPlayerName(const std::string& playerName);
    // Called before another player signs in. Override it to upload the current player's progress. If it returns false, the player isn't switched,
    // because progress would be lost.
    virtual Engine::Task<bool> SaveBeforeLeaving() { co_return true; }
    // Tells the player why a change of the account was refused. Shows nothing if the player cancelled it.
    virtual Engine::Task<> ShowReason(EGSResponse<>) { co_return; }
    // Asks the player which account to continue with, if the adapter's platform account already belongs to another player.
    virtual Engine::Task<AccountChoice> AskWhichPlayer(AAuthAdapter& authAdapter) { return authAdapter.SelectLinkAccountOption(); }
    // Called after another player has signed in, and before the game restarts.
    virtual void HandleSignInToNewAccount();
    // Returns whether messages from the game's makers wait to be shown. New ones are loaded after each successful sign-in. If a sign-in is refused,
    // they arrive with the answer.
    bool HasNotifications() const { return !_notificationsQueue.empty(); }
    Engine::Task<> ShowNotifications();
    // Restarts the game. Opens _restartGameWindow first if it is set.
    Engine::Task<> RestartApplication();
    using Platforms = std::vector<Engine::Ref<AAuthAdapter>>;
    // Signs in with each platform in turn, until one leads to an account other than that of excludedPlayerId. options.CreateAccount must be false.
    Engine::Task<EGSResponse<>> SignInToExistingAccount(Platforms platforms, SignInOptions options, std::string excludedPlayerId = "");
    // Signs out, signs in with SignInToExistingAccount and restarts the game. Returns false if the player keeps the current account.
    Engine::Task<bool> SwitchPlayer(Platforms platforms);
    // Restores the session of the previous player after an error. Retries until the backend answers.
    Engine::Task<> SignInAgain();

    ABackend& Client() const;
    std::string LogHeader() const;

private:
    void OnClientSignedIn();
    void OnClientSignedOut();
    void OnClientSignInFailed(const RequestFailedError& error);
    void OnClientExpired();
    void OnClientNameChanged(const std::string& name) { SetPlayerName(name); }

    void LogAdapter(const AAuthAdapter& authAdapter, const EGSResponse<>& response, const std::string& errorDetail) const;
    Engine::Task<> ProcessAccountAlreadyLinkedState(Engine::Ref<AAuthAdapter> authAdapter, std::string password);

    // Functions that restore a session if the backend has ended it while the game runs.
    enum class SessionRecoveryOutcome { Restored = 0, Failed = 1, WrongPlayer = 2, Refused = 3 };
    Engine::Task<> RecoverSession();
    Engine::Task<SessionRecoveryOutcome> TryRestoreSession(std::string playerID);
    // Calls TryRestoreSession until it succeeds or the backend refuses the player. Waits between the attempts, and fails after several of them.
    Engine::Task<SessionRecoveryOutcome> RestoreSessionWithRetries(std::string playerID);
    Engine::Task<bool> ShowSessionLost(std::string message);

    // Functions for messages from the game's makers to this player.
    Engine::Task<> AppendNotifications(EGSResponse<> response);
    Engine::Task<> ShowNotification(BackendNotification notification);

    Engine::Ref<View::WindowDefinition> _accountResolutionWindow, _restartGameWindow, _platformSignInWindow, _notificationWindow, _passwordWindow;
    Localization::EngineLocalizedString _sessionLostErrorMessage, _sessionRefusedMessage, _nameTaken;
    Engine::Ref<DataStructures::AVariable<std::string>> _playerIdVariable, _playerNameVariable;
    std::shared_ptr<ActionProgressOverlay::AActionProgressOverlayMediator> _actionProgressOverlay;
    std::vector<Engine::Ref<AAuthAdapter>> _adapters;  // the supported platforms; those that are tried first are listed first

    Engine::Ref<ABackend> _client;
    std::deque<BackendNotification> _notificationsQueue;
    bool _recoveringSession = false;
    bool _isLeaving = false;
    Utils::SafeSignal<const std::string&> _nameChanged, _playerIdChanged;
};

}  // namespace Orvo::EngineGameServices
