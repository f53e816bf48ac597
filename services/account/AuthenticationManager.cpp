/*
 * Manages the player's account: it signs in and out, links and unlinks platforms, and moves the
 * player to another account. LoadRoutine must run first, because it fetches the backend and
 * subscribes to the events that keep the player's ID and name up to date. Requests for a platform
 * go through its adapter, whose response is logged on failure and then passed on to listeners or
 * the caller. If a platform account already belongs to someone else, LinkPlatform hands over to
 * ProcessAccountAlreadyLinkedState, which either links again by force or calls SwitchPlayer, and a
 * completed switch ends with a restart of the game.
 */
#include "services/account/AuthenticationManager.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/PlatformUtils.h"
#include "framework/core/text/Debug.h"
#include "services/account/adapters/NameAndPasswordAuthAdapter.h"

namespace Orvo::EngineGameServices {

using ActionProgressOverlay::ActionProgress;
using Core::AGame;
using Engine::Task;

std::string AuthenticationManager::LogHeader() const { return "[" + Core::TypeExtensions::GetTypeName(this) + "]"; }

// Gives the other methods a backend that is never null. Before LoadRoutine has found one, the call
// throws instead.
ABackend& AuthenticationManager::Client() const {
    if (!_client) throw RequestFailedError(BackendError::Unavailable, "There is no backend");
    return *_client;
}

// Returns what is already held, while GetPlayerInfo asks the backend. An empty Id in the result
// means that the details, including the linked platforms, aren't known yet.
const PlayerInfo& AuthenticationManager::LastPlayerInfo() const { return Client().LastPlayerInfo(); }
Task<PlayerInfo> AuthenticationManager::GetPlayerInfo() { return Client().GetPlayerInfo(); }

// Skips empty entries and keeps the order of _adapters. PreferredSupportedAdapter relies on this
// order: with an unsupported first adapter and two supported ones after it, the second entry is
// preferred.
std::vector<AAuthAdapter*> AuthenticationManager::SupportedAdapters() const {
    std::vector<AAuthAdapter*> supported;
    for (const auto& adapter : _adapters) {
        if (adapter && adapter->IsSupported()) supported.push_back(adapter.Get());
    }
    return supported;
}

AAuthAdapter* AuthenticationManager::PreferredSupportedAdapter() const {
    std::vector<AAuthAdapter*> supported = SupportedAdapters();
    return supported.empty() ? nullptr : supported.front();
}

// Start

Task<> AuthenticationManager::LoadRoutine(Loader::ProgressCallback) {
    _client = AGame::Service<ABackend>();
    // The handlers below use _client without a test, so they may only be added once it is known to
    // exist.
    if (!_client) throw std::runtime_error("There is no backend to sign in to");
    _client->SignedIn.AddListener({this, &AuthenticationManager::OnClientSignedIn});
    _client->SignedOut.AddListener({this, &AuthenticationManager::OnClientSignedOut});
    _client->SignInFailed.AddListener({this, &AuthenticationManager::OnClientSignInFailed});
    _client->SessionExpired.AddListener({this, &AuthenticationManager::OnClientExpired});
    _client->PlayerNameChanged.AddListener({this, &AuthenticationManager::OnClientNameChanged});
    co_return;
}

void AuthenticationManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<Accounts::IPlayerAccount>();
}

// Undoes RegisterService in reverse order, so the extra interface goes before the service itself.
void AuthenticationManager::UnregisterService() {
    UnregisterAs<Accounts::IPlayerAccount>();
    ALoadableServiceManager::UnregisterService();
}

void AuthenticationManager::OnClientSignedIn() {
    SetPlayerID(_client->PlayerId());
    SetPlayerName(_client->PlayerName());
}

void AuthenticationManager::OnClientSignedOut() {
    _notificationsQueue.clear();  // they belong to the player who has signed out
    // Sent before the ID and name are cleared, while the variables still hold the values of the
    // player who is leaving.
    OnSignedOut.Dispatch();
    SetPlayerID("");
    SetPlayerName("");
}

void AuthenticationManager::OnClientSignInFailed(const RequestFailedError& error) {
    Debug::LogError(fmt::format("{} Sign in failed with error code: {}", LogHeader(), error.ErrorCode), this);
}

void AuthenticationManager::SetPlayerID(const std::string& playerId) {
    // The variable is set before the event goes out, so a listener that reads it finds the new ID.
    // The variable is optional, but the event is sent in either case. An empty ID means that
    // nobody is signed in.
    if (_playerIdVariable) _playerIdVariable->SetValue(playerId);
    _playerIdChanged.Dispatch(playerId);
}

void AuthenticationManager::SetPlayerName(const std::string& playerName) {
    if (_playerNameVariable) _playerNameVariable->SetValue(playerName);
}

// Signing in

namespace {

enum class Operation { SignIn, Link, Unlink };

std::string DetailOf(Operation operation, const EGSResponse<>& response) {
    // Indexed by the value of Operation, so both lists must keep the same order.
    static constexpr const char* names[] = {"(SignIn)", "(Link)", "(Unlink)"};
    std::string name = names[static_cast<int>(operation)];
    const char* end = operation == Operation::SignIn ? "" : ".";
    const RequestFailedError* error = response.RequestError();
    // The failure didn't come with a backend error, so there is no code to explain.
    if (!error) return name + " API call failed due to unexpected error";
    switch (error->ErrorCode) {
        case BackendError::InvalidParameters: return name + " Parameter is empty or invalid" + end;
        case BackendError::InvalidUserState: return name + " Player is not authorized to perform this operation.";
        case BackendError::NoConnection: return name + " API call failed due to network error";
        case BackendError::InvalidAccessToken: return name + " Access token is invalid/expired";
        case BackendError::AccountLinkLimitExceeded:
            // Only linking and unlinking have a text for this limit. For a sign-in, the same code
            // falls through to the general text, which includes the code and the message.
            if (operation != Operation::SignIn) return name + " Player has already reached the limit of links for this provider type.";
            [[fallthrough]];
        default: return fmt::format("{} API call failed due to unexpected error code {}, Message: {}", name, error->ErrorCode, error->what());
    }
}

}  // namespace

// The exception only decides whether the last line is filled: with one, the failure reason is
// printed twice, and without one, the text after "Exception:" stays empty.
void AuthenticationManager::LogAdapter(const AAuthAdapter& authAdapter, const EGSResponse<>& response, const std::string& errorDetail) const {
    Debug::LogError(fmt::format("{} ({}) {} details:\nReason:{}\nException:{}", LogHeader(), Core::TypeExtensions::GetTypeName(&authAdapter),
                                errorDetail, response.FailureReason, response.Exception ? response.FailureReason : ""),
                    this);
}

Task<EGSResponse<>> AuthenticationManager::AnonymousSignIn(SignInOptions signInOptions) {
    EGSResponse<> response;
    // If a player is already signed in, no request is made and the response keeps its default
    // state. Notifications are still handled below.
    if (!IsSignedIn()) response = co_await ToResponse(Client().SignInAnonymously(signInOptions));
    if (!response.Sucessfull) Debug::LogException(response.Exception, this);
    co_await AppendNotifications(response);
    co_return response;
}

Task<> AuthenticationManager::PreparePlatformAdapter(AAuthAdapter* authAdapter) {
    if (authAdapter) co_await authAdapter->Prepare();
}

Task<EGSResponse<>> AuthenticationManager::SignInPlatform(AAuthAdapter* authAdapter, SignInOptions options) {
    if (!authAdapter) {
        Debug::LogError(LogHeader() + " Adapter is null", this);
        co_return EGSResponse<>::GetInvalidResponse("Platform adapter unavailable");
    }
    // The adapter returns its errors in the response, so a failed sign-in also reaches
    // AppendNotifications. A null adapter has already returned above and doesn't.
    EGSResponse<> response = co_await authAdapter->SignIn(options);
    if (!response.Sucessfull) LogAdapter(*authAdapter, response, DetailOf(Operation::SignIn, response));
    co_await AppendNotifications(response);
    co_return response;
}

void AuthenticationManager::AnonymousSignOut() { Client().SignOut(); }

void AuthenticationManager::SwitchProfile(const std::string& profileName) {
    // Client() is called inside the lambda, so its exception for a missing backend also arises
    // within the guard.
    Engine::Guarded(LogHeader() + " Switching the profile", [&] { Client().SwitchProfile(profileName); });
}

Task<> AuthenticationManager::SignInAgain() {
    // If a recovery is already running, this returns at once without waiting for it. Callers must
    // therefore check IsSignedIn() afterwards, as SwitchPlayer does.
    if (!_recoveringSession) co_await RecoverSession();
}

// Platforms

bool AuthenticationManager::IsLinkedToAnyPlatform() const {
    // Without a client this is false, which also keeps the next line from using a null pointer. If
    // the client reports no link, the adapters are still asked.
    bool isUnknown = _client && _client->LastPlayerInfo().Id.empty();
    if (isUnknown && _client->IsLinked()) return true;  // the state at the last answer of the backend
    return std::ranges::any_of(_adapters, [this](const auto& adapter) { return IsLinkedToPlatform(adapter.Get()); });
}

Task<EGSResponse<>> AuthenticationManager::LinkPlatform(AAuthAdapter* authAdapter, LinkOptions linkOptions) {
    if (!authAdapter) {
        Debug::LogError(LogHeader() + " No platform adapter available", this);
        EGSResponse<> invalidResponse = EGSResponse<>::GetInvalidResponse("No platform adapter available");
        OnPlatformAccountLinkResponse.Dispatch(invalidResponse);
        co_return invalidResponse;
    }
    std::optional<ActionProgress> progress;  // not shown at first for platforms that ask the player, because they open a window
    if (!authAdapter->AsksPlayer()) {
        // A forced link that follows a conflict brings the password typed the first time, so the
        // player isn't asked again. The question comes before the progress entry is created.
        if (linkOptions.Password.empty()) {
            auto password = co_await AskPassword();
            if (!password) co_return EGSResponse<>::GetInvalidResponse("Player Auth Failed");
            linkOptions.Password = std::move(*password);
        }
        progress.emplace(_actionProgressOverlay.get(), "Link_" + authAdapter->AdapterName(), AccountProgressText("Linking"));
    }
    EGSResponse<> response = co_await authAdapter->LinkAccount(linkOptions);
    if (response.Sucessfull) {
        progress.emplace(_actionProgressOverlay.get(), "UpdatePlayerInfo", AccountProgressText("Updating"));
        // The refresh comes before the event, so that listeners find the new platform in the
        // player info. ToResponse keeps a failed refresh from turning a successful link into an
        // error.
        co_await ToResponse(Client().GetPlayerInfo());
        OnPlatformAccountLinkedEvent.Dispatch(*authAdapter);
    } else if (response.ErrorCode == BackendError::AccountAlreadyLinked) {
        Debug::LogWarning(LogHeader() + " (Link) This user is already linked with another account. Opening Resolution Window", this);
        // Not awaited: the caller gets the AccountAlreadyLinked response without waiting for the
        // player's decision. The password can be moved because it isn't used here again.
        ProcessAccountAlreadyLinkedState(authAdapter, std::move(linkOptions.Password));
    } else {
        LogAdapter(*authAdapter, response, DetailOf(Operation::Link, response));
    }
    // Ends the progress entry before listeners hear of the result.
    progress.reset();
    OnPlatformAccountLinkResponse.Dispatch(response);
    co_return response;
}

// Takes its parameters by value because it outlives the LinkPlatform call that starts it. With no
// choice made, it only terminates the adapter.
Task<> AuthenticationManager::ProcessAccountAlreadyLinkedState(Engine::Ref<AAuthAdapter> authAdapter, std::string password) {
    AccountChoice choice = co_await AskWhichPlayer(*authAdapter);
    if (choice == AccountChoice::TakeOver) co_await LinkPlatform(authAdapter.Get(), {.ForceLink = true, .Password = std::move(password)});
    if (choice == AccountChoice::SwitchPlayer) co_await SwitchPlayer({authAdapter});
    // Comes last because both choices still need the adapter. After a switch,
    // SignInToExistingAccount may have terminated it already, so Terminate() has to tolerate a
    // second call.
    authAdapter->Terminate();
}

// Tries the platforms in order until one leads to a player other than the excluded one. If "p1" is
// excluded, a first platform that signs in "p1" is passed over, and a second that signs in "p2"
// ends the loop. The response is that of the last platform tried, so it can be a success for the
// excluded player, which the caller must check. An empty list gives the initial failure.
Task<EGSResponse<>> AuthenticationManager::SignInToExistingAccount(Platforms platforms, SignInOptions options, std::string excludedPlayerId) {
    EGSResponse<> response = EGSResponse<>::GetInvalidResponse("Platform adapter unavailable");
    for (const auto& platform : platforms) {
        response = co_await SignInPlatform(platform.Get(), options);
        platform->Terminate();
        if (response.Sucessfull && IsSignedIn() && PlayerId() != excludedPlayerId) break;
    }
    co_return response;
}

// Wraps a backend error instead of plain text, so that listeners can recognise the case by its
// error code.
static EGSResponse<> AlreadySignedIn() {
    return EGSResponse<>::GetInvalidResponse(
        std::make_exception_ptr(RequestFailedError(BackendError::InvalidUserState, "The player already uses this account")));
}

Task<bool> AuthenticationManager::SwitchPlayer(Platforms platforms) {
    Engine::Busy leaving(_isLeaving);
    // Nothing has changed at this point, so a failed save leaves the player signed in to the
    // current account.
    if (!co_await SaveBeforeLeaving()) co_return false;
    // Must be read before signing out, because it later tells whether the player has really
    // changed.
    std::string before = PlayerId();
    Client().SignOut();
    EGSResponse<> response = co_await SignInToExistingAccount(std::move(platforms), {.CreateAccount = false}, before);
    // Signing in to the same account again counts as a failure, so that listeners can tell the
    // player why nothing has changed.
    if (response.Sucessfull && PlayerId() == before) response = AlreadySignedIn();
    if (!response.Sucessfull) OnPlatformAccountLinkResponse.Dispatch(response);
    // If no platform led to an account, this tries to bring back a session, so that the player
    // isn't left signed out.
    if (!IsSignedIn()) co_await SignInAgain();
    if (!IsSignedIn() || PlayerId() == before) {
        co_await ToResponse(Client().GetPlayerInfo());  // the linked platforms are unknown after each sign-in
        co_return false;
    }
    HandleSignInToNewAccount();
    Client().SignOut();  // the game still holds the first player's data, which must not reach the new account
    co_await RestartApplication();
    co_return true;
}

Task<EGSResponse<>> AuthenticationManager::UnlinkPlatform(AAuthAdapter* authAdapter) {
    if (!authAdapter) {
        Debug::LogError(LogHeader() + " No platform adapter available", this);
        co_return EGSResponse<>::GetInvalidResponse("No platform adapter available");
    }
    if (!authAdapter->HasIdentity()) {
        Debug::LogError(fmt::format("{} ({}) No identity to unlink", LogHeader(), Core::TypeExtensions::GetTypeName(authAdapter)), this);
        co_return EGSResponse<>::GetInvalidResponse("No identity to unlink");
    }
    // The identity is checked first, so a player with nothing to unlink never sees the password
    // window.
    auto password = co_await AskPassword();
    if (!password) co_return EGSResponse<>::GetInvalidResponse("Player Auth Failed");
    std::optional<ActionProgress> progress(std::in_place, _actionProgressOverlay.get(), "Unlink_" + authAdapter->AdapterName(),
                                           AccountProgressText("Unlinking"));
    EGSResponse<> response = co_await authAdapter->UnlinkAccount(std::move(*password));
    if (response.Sucessfull) co_await ToResponse(Client().GetPlayerInfo());
    else LogAdapter(*authAdapter, response, DetailOf(Operation::Unlink, response));
    progress.reset();
    // The progress entry is gone and the player info refreshed by now, so listeners see the state
    // without this platform.
    if (response.Sucessfull) OnPlatformAccountUnlinkedEvent.Dispatch(*authAdapter);
    else co_await ShowReason(response);
    co_return response;
}

// Has three outcomes: an empty text if the account has no name and password, the typed password,
// or nullopt if the window returned none. Callers stop on nullopt but go on with an empty text.
Task<std::optional<std::string>> AuthenticationManager::AskPassword() {
    // The identities are unknown while the Id is empty, and an existing password would then go
    // unnoticed.
    if (LastPlayerInfo().Id.empty()) co_await ToResponse(Client().GetPlayerInfo());
    if (!LastPlayerInfo().FindIdentity(PlatformProof::NameAndPassword)) co_return "";
    View::WindowReturnData answer = co_await DisplayWindow(_passwordWindow.Get());
    const auto* typed = answer.TryCastResult<NameAndPassword>();
    co_return typed ? std::optional(typed->CurrentPassword) : std::nullopt;
}

Task<> AuthenticationManager::RestartApplication() {
    // The window only delays the restart: its answer isn't read, and the restart follows whatever
    // the player chose.
    if (_restartGameWindow && AGame::Service<View::WindowManager>()) co_await DisplayWindow(_restartGameWindow.Get());
    else Debug::LogWarning(LogHeader() + " Restart window is not set or WindowManager service not found, restarting application immediately.", this);
    Utils::PlatformUtils::QuitAndTryRestartApplication();
}

void AuthenticationManager::Describe(Engine::TypeBuilder<AuthenticationManager>& type) {
    using Self = AuthenticationManager;
    type.Base<Core::ABaseServiceManager>();
    type.Fields<&Self::_accountResolutionWindow, &Self::_restartGameWindow, &Self::_sessionLostErrorMessage, &Self::_sessionRefusedMessage,
                &Self::_platformSignInWindow, &Self::_notificationWindow, &Self::_passwordWindow, &Self::_nameTaken, &Self::_playerIdVariable,
                &Self::_playerNameVariable, &Self::_actionProgressOverlay, &Self::_adapters>();
}

}  // namespace Orvo::EngineGameServices
