#pragma once

#include <deque>

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/variables/AVariable.h"
#include "services/account/AAuthAdapter.h"
#include "services/account/IPlayerAccount.h"

namespace Orvo::EngineGameServices {

// Knows who plays. It signs him in, links his account to platforms, and finds him again when his session has expired; when, the game decides.
// Requests answer with how they ended, and throw nothing.
class AuthenticationManager : public Loader::ALoadableServiceManager<AuthenticationManager>, public Accounts::IPlayerAccount {
public:
    static void Describe(Engine::TypeBuilder<AuthenticationManager>& type);

    bool IsSignedIn() const;
    std::string PlayerId() const override;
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

    // Signing in
    Engine::Task<EGSResponse<>> AnonymousSignIn(SignInOptions signInOptions);
    static Engine::Task<> PreparePlatformAdapter(AAuthAdapter* authAdapter);  // before it is asked for the first time
    Engine::Task<EGSResponse<>> SignInPlatform(AAuthAdapter* authAdapter, SignInOptions options);
    void AnonymousSignOut();  // he may sign in again
    bool SessionTokenExists() const;
    void ClearSessionToken();
    void SwitchProfile(const std::string& profileName);
    Engine::Task<PlayerInfo> GetPlayerInfo();  // throws when the backend does
    const EngineGameServices::PlayerInfo& LastPlayerInfo() const;

    // Platforms. Where the account there belongs to another player already, he is asked which of the two he wants to be.
    Engine::Task<EGSResponse<>> LinkPlatform(AAuthAdapter* authAdapter, LinkOptions linkOptions = {});
    Engine::Task<EGSResponse<>> UnlinkPlatform(AAuthAdapter* authAdapter);
    bool IsLinkedToAnyPlatform() const override;
    bool IsLinkedToPlatform(const AAuthAdapter* authAdapter) const { return authAdapter && authAdapter->HasIdentity(); }
    Engine::Task<View::WindowReturnData> DisplayPlatformSign() { return DisplayWindow(_platformSignInWindow.Get()); }
    Engine::Task<View::WindowReturnData> DisplayAccountResolutionWindow() { return DisplayWindow(_accountResolutionWindow.Get()); }

    // Asks for the current password, without which nobody changes an account that has a name. Empty if it has none; null if the player thinks better of it.
    Engine::Task<std::optional<std::string>> AskPassword();

    // Names. A full name ends in a suffix that begins with "#".
    static std::pair<std::string, std::string> SplitNameAndSuffix(const std::string& fullUserName);
    bool HasChangedName() const override;
    std::string FallBackUserName() const override;
    std::string PlayerFullName() const override;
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
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void RegisterService() override;
    void UnregisterService() override;

    virtual void SetPlayerID(const std::string& playerId);
    virtual void SetPlayerName(const std::string& playerName);
    // Before another player signs in. False when something would be lost, and then he stays.
    virtual Engine::Task<bool> SaveBeforeLeaving() { co_return true; }
    // Tells the player why a change of the account was refused. Not if the player has thought better of it.
    virtual Engine::Task<> TellWhyNot(EGSResponse<>) { co_return; }
    // The player has become another one, and the game is about to start anew.
    virtual void HandleSignInToNewAccount();
    // One after the other, those that came with the last sign-ins, also with one that was refused.
    bool HasNotifications() const { return !_notificationsQueue.empty(); }
    Engine::Task<> ShowNotifications();
    // The game starts anew, after a word to the player where there is a window for it.
    Engine::Task<> RestartApplication();
    using Platforms = std::vector<Engine::Ref<AAuthAdapter>>;
    // As whom the first of them knows, unless that is the one who is left out.
    Engine::Task<EGSResponse<>> SignInAsKnown(Platforms platforms, std::string leftOut = "");
    // The same, after which the game starts anew. False when he stays who he is.
    Engine::Task<bool> SwitchPlayer(Platforms platforms);
    // Back to the player who was here before something went wrong, as soon as the backend answers.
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
    Engine::Task<> ProcessAccountAlreadyLinkedState(Engine::Ref<AAuthAdapter> authAdapter);

    // Session recovery
    enum class SessionRecoveryOutcome { Restored = 0, Failed = 1, WrongPlayer = 2, Refused = 3 };
    Engine::Task<> RecoverSession();
    Engine::Task<SessionRecoveryOutcome> TryRestoreSession(std::string playerID);
    // Several attempts, with pauses.
    Engine::Task<SessionRecoveryOutcome> TryToRestoreSession(std::string playerID);
    Engine::Task<bool> ShowSessionLost(std::string message);

    // Notifications
    Engine::Task<> AppendNotifications(EGSResponse<> response);
    Engine::Task<> ShowNotification(BackendNotification notification);

    Engine::Ref<View::WindowDefinition> _accountResolutionWindow, _restartGameWindow, _platformSignInWindow, _notificationWindow, _passwordWindow;
    Localization::EngineLocalizedString _sessionLostErrorMessage, _sessionRefusedMessage, _nameTaken;
    Engine::Ref<DataStructures::AVariable<std::string>> _playerIdVariable, _playerNameVariable;
    std::shared_ptr<ActionProgressOverlay::AActionProgressOverlayMediator> _actionProgressOverlay;
    std::vector<Engine::Ref<AAuthAdapter>> _adapters;  // the preferred one first

    Engine::Ref<ABackend> _client;
    std::deque<BackendNotification> _notificationsQueue;
    bool _recoveringSession = false;
    bool _isLeaving = false;
    Utils::SafeSignal<const std::string&> _nameChanged, _playerIdChanged;
};

}  // namespace Orvo::EngineGameServices
