#include "game/account/OrvoHalvikAuthenticationManager.h"

#include "engine/Application.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/ErrorWindow.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Messages.h"
#include "game/meta/profile/PublicProfileManager.h"
#include "services/account/adapters/NameAndPasswordAuthAdapter.h"
#include "services/cloud/EGSErrorWindow.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/diagnostics/DiscordWebhookChannel.h"

namespace Entities::Authentication {

using namespace Orvo::EngineGameServices;
using Engine::Task;
using Orvo::Core::AGame;
using Orvo::Saving::SavingManager;

Task<> OrvoHalvikAuthenticationManager::LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) {
    co_await AuthenticationManager::LoadRoutine(progressCallback);
    for (;;) {
        EGSResponse<> response = co_await TryToSignIn();
        if (IsSignedIn()) response = co_await ToResponse(ClaimSaves());
        if (IsSignedIn() && response.Sucessfull) break;
        if (response.Sucessfull) continue;  // the player didn't want to lose the save on this device, and is asked again how to sign in
        Debug::LogWarning(fmt::format("{} The player couldn't be signed in: {}", LogHeader(), response.FailureReason), this);
        // Gives up if no player is there to answer the error window, for example in a simulation, because retrying would never end.
        if (!Engine::Application::HasPlayer) throw std::runtime_error("The player couldn't be signed in: " + response.FailureReason);
        co_await ShowProblem(std::move(response));
    }
    co_await ToResponse(Client().GetPlayerInfo());
    OnPlatformAccountLinkedEvent.AddListener({this, &OrvoHalvikAuthenticationManager::OnPlatformAccountLinkedHandler});
    OnPlatformAccountUnlinkedEvent.AddListener({this, &OrvoHalvikAuthenticationManager::OnPlatformAccountUnlinkedHandler});
    OnPlatformAccountLinkResponse.AddListener({this, &OrvoHalvikAuthenticationManager::ShowReason});
    AGame::WhenLoadedPromise().Then({this, [this] { ShowNotifications(); }});
}

static bool IsTemporary(const EGSResponse<>& error) {
    return error.ErrorCode == BackendError::NoConnection || error.ErrorCode == BackendError::Unavailable;
}

Task<EGSResponse<>> OrvoHalvikAuthenticationManager::TryToSignIn() {
    if (SessionTokenExists() || !PlayerId().empty() || Client().IsLinked()) {
        EGSResponse<> response = co_await AnonymousSignIn({.CreateAccount = false});
        if (response.ErrorCode == BackendError::NoActiveSession && Client().IsLinked()) response = co_await SignInAsSaveOwner(std::move(response));
        // Creates a new player only in two cases: the backend doesn't know the previous player, or the previous player can't sign in on this device
        // any more and the user chooses to start again. After any other error, the next attempt may succeed.
        bool isUnknown = response.ErrorCode == BackendError::InvalidSessionToken || response.ErrorCode == BackendError::NoActiveSession;
        bool isRefused = QuestionFor(response.ErrorCode) != nullptr;
        if (response.Sucessfull || (!isUnknown && !isRefused)) co_return response;
        for (Return choice; isRefused && (choice = co_await AskHowToReturn(response.ErrorCode)) != Return::StartOver;) {
            // The new player isn't stored yet, so that the player can still go back if the save on this device would be lost.
            EGSResponse<> answer = co_await (
                choice == Return::Undo ? UndoChange() : SignInToExistingAccount(KnownPlatforms(), {.CreateAccount = false, .IsKept = false}));
            if (answer.Sucessfull && IsSignedIn()) co_return answer;
            co_await ShowReason(std::move(answer));
        }
        // Waiting bug reports contain the player's mail address, so they are deleted with the account.
        if (response.ErrorCode == BackendError::AccountDeleted) Orvo::Utils::Discord::DiscordWebhookChannel::DeleteStoredMessages();
        if (isRefused && !isUnknown) StartOver();
    }
    // The previous player can't sign in any more or has chosen to start again, so the save is marked as Forgotten. A new player may then take it
    // over.
    std::string owner = _saveOwner->GetValue();
    if (!owner.empty() && !owner.starts_with(Leaving) && !owner.starts_with(Forgotten)) SetSaveOwner(Forgotten + owner);
    if (AAuthAdapter* adapter = PreferredSupportedAdapter()) {
        co_await PreparePlatformAdapter(adapter);
        EGSResponse<> response = co_await SignInPlatform(adapter, {.CreateAccount = true});
        // Creates no new player after a temporary error, because the platform account may already be linked to a player.
        if (IsTemporary(response) || (response.Sucessfull && IsSignedIn())) co_return response;
    }
    co_return co_await AnonymousSignIn({.CreateAccount = true});
}

// Used if this device has lost the player. If a platform identifies the owner of the save automatically, signs in. Otherwise returns `refusal`, so that the
// player is asked.
Task<EGSResponse<>> OrvoHalvikAuthenticationManager::SignInAsSaveOwner(EGSResponse<> refusal) {
    AAuthAdapter* adapter = PreferredSupportedAdapter();
    if (!adapter) co_return refusal;
    co_await PreparePlatformAdapter(adapter);
    EGSResponse<> response = co_await SignInPlatform(adapter, {.CreateAccount = false, .IsKept = false});
    if (IsTemporary(response) || (IsSignedIn() && PlayerId() == _saveOwner->GetValue())) co_return response;
    Client().SignOut();
    Client().ReadPlayer();
    co_return refusal;
}

Orvo::View::DialogSetup* OrvoHalvikAuthenticationManager::QuestionFor(int refusal) const {
    switch (refusal) {
        // After the backend was restored from a backup, it doesn't know sessions that are newer than the backup. If the account is linked, the player
        // can still sign in, for example with a name and a password.
        case BackendError::NoActiveSession:
        case BackendError::InvalidSessionToken: return Client().IsLinked() ? _forgotten.Get() : nullptr;
        case BackendError::SignedOut: return _signedOut.Get();
        case BackendError::SignedOutCanUndo: return _changedElsewhere.Get();
        case BackendError::EndedBySupport: return _endedBySupport.Get();
        case BackendError::AccountDeleted: return _accountDeleted.Get();
        default: return nullptr;
    }
}

Task<OrvoHalvikAuthenticationManager::Return> OrvoHalvikAuthenticationManager::AskHowToReturn(int refusal) {
    constexpr double pause = 5;
    for (;;) {
        Orvo::View::WindowReturnData answerOfWindow = co_await DisplayWindow(_questionWindow.Get(), QuestionFor(refusal));
        const int* answer = answerOfWindow.TryCastResult<int>();
        bool losesSave = answer && *answer == static_cast<int>(Return::StartOver) && QuestionFor(refusal) != _forgotten.Get();
        // If the account was deleted, nothing can save the progress any more, so the player isn't asked.
        if (losesSave && refusal != BackendError::AccountDeleted && !co_await MayLoseUnsentProgress(_unsent.Get())) continue;
        if (answer && *answer >= 0 && *answer <= 2) co_return static_cast<Return>(*answer);
        // If the account was deleted and the player closes the window without an answer, starts with a new player, because no sign-in is possible.
        if (answerOfWindow.windowDefinition && refusal == BackendError::AccountDeleted) co_return Return::StartOver;
        co_await Engine::UnscaledSeconds(pause);
    }
}

// Restores an account whose name or password somebody else has changed. If the chosen name is taken, asks for another one.
Task<EGSResponse<>> OrvoHalvikAuthenticationManager::UndoChange() {
    auto* byName = TryGetAdapter<NameAndPasswordAuthAdapter>();
    if (!byName) co_return EGSResponse<>::GetInvalidResponse("Platform adapter unavailable");
    for (;;) {
        EGSResponse<> answer = co_await byName->UndoChange();
        if (answer.ErrorCode != BackendError::AccountAlreadyLinked) co_return answer;
        co_await DisplayWindow(_errorWindow.Get(), EGSError{_nameInUse});
    }
}

Task<bool> OrvoHalvikAuthenticationManager::MayLoseUnsentProgress(Orvo::View::ConfirmationWindowSetup* question) {
    bool hasNewGrants = _newGrants && !_newGrants->GetValue()->List.empty();
    std::optional<Orvo::DateTime> unsentSince = Orvo::CloudSave::MirroredSave::UnsentSince(hasNewGrants);
    if (!unsentSince) co_return true;
    auto unsentDuration =
        std::max<Orvo::TimeSpan>(std::chrono::floor<std::chrono::minutes>(Client().ServerTime() - *unsentSince), std::chrono::minutes(1));
    question->MainTextTerm().SetParameterValue("TIME", _timeFormatter->Format(unsentDuration));
    Orvo::View::WindowReturnData answer = co_await DisplayWindow(_confirmationWindow.Get(), question);
    const bool* isConfirmed = answer.TryCastResult<bool>();
    co_return isConfirmed && *isConfirmed;
}

// Deletes the save and the session, so that the next sign-in creates a new player.
void OrvoHalvikAuthenticationManager::StartOver() {
    AuthenticationManager::HandleSignInToNewAccount();
    DeleteSaves();
    SetSaveOwner("");
    Client().SignOut(true);
}

// Returns the first sign-in method that needs no input from the player, or null. The player can link the account to the other platforms later.
AAuthAdapter* OrvoHalvikAuthenticationManager::PreferredSupportedAdapter() const {
    std::vector<AAuthAdapter*> supported = SupportedAdapters();
    auto preferred = std::ranges::find_if(supported, [](const AAuthAdapter* adapter) { return !adapter->AsksPlayer(); });
    return preferred == supported.end() ? nullptr : *preferred;
}

Task<> OrvoHalvikAuthenticationManager::ShowProblem(EGSResponse<> response) {
    constexpr double pause = 5;
    if (HasNotifications()) {
        co_await ShowNotifications();
        co_return co_await Engine::UnscaledSeconds(1);
    }
    Orvo::View::BaseErrorWindowContext errorTexts{_signInError.GetSafeLocalizedString("Failed to sign in."), ErrorText(response.ErrorCode),
                                                  _signInErrorTitle.GetSafeLocalizedString("Authentication Error")};
    if (response.ErrorCode == BackendError::DeviceFull) errorTexts = {_deviceFull.ToString(), "", _deviceFullTitle.ToString()};
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    Orvo::View::WindowDetail* window = windows ? windows->OpenErrorWindow(std::move(errorTexts)) : nullptr;
    if (!(co_await Orvo::View::AnswerOf(window)).windowDefinition) co_await Engine::UnscaledSeconds(pause);
}

// Returns the message for an error. Errors that the player can solve in different ways have different messages.
std::string OrvoHalvikAuthenticationManager::ErrorText(int error) const {
    switch (error) {
        case BackendError::NoConnection: return _noNetwork.ToString();
        case BackendError::TooManyRequests: return _crowded.ToString();
        case BackendError::Unknown:
        case BackendError::Unavailable: return _serverTrouble.ToString();
        default: return _refused.ToString();
    }
}

void OrvoHalvikAuthenticationManager::SetSaveOwner(std::string owner) { _saveOwner->SetValue(std::move(owner), Orvo::Saving::DirtyFlag::Immediate); }

void OrvoHalvikAuthenticationManager::DeleteSaves() { SavingManager::Instance().DeleteSaves(&_saveOwner->ContainerDefinition()->Storage()); }

// Returns whether the signed-in player may continue the save of this owner. If the owner can't sign in here any more, the player gets the save, unless
// the account has one in the cloud.
Task<bool> OrvoHalvikAuthenticationManager::MayContinueSaveOf(std::string owner) {
    // A save marked with the player's own ID remains if the deletion of the account has failed, or if a platform has recognized the player again.
    if (owner.empty() || owner == PlayerId() || owner == Leaving + PlayerId() || owner == Forgotten + PlayerId()) co_return true;
    if (!owner.starts_with(Forgotten)) co_return false;
    std::set<std::string> keys = {Orvo::CloudSave::CloudCopy::Key};
    co_return (co_await Client().LoadItems(PlayerArea::Private, PlayerId(), std::move(keys))).empty();
}

// Makes the signed-in player the owner of the save on this device. Deletes the save first if it belongs to another player. If this would lose progress
// because the player has just signed in with another account, asks first, and signs out if the player wants to keep it.
Task<> OrvoHalvikAuthenticationManager::ClaimSaves() {
    std::string owner = _saveOwner->GetValue();
    bool isFree = co_await MayContinueSaveOf(owner);
    if (!isFree && !Client().IsKept() && !co_await MayLoseUnsentProgress(_unsentElsewhere.Get())) {
        Client().SignOut();
        co_return Client().ReadPlayer();
    }
    Client().KeepPlayer();
    if (!isFree) {
        Debug::LogWarning(LogHeader() + " Deleting the save on this device, because it belongs to another player", this);
        DeleteSaves();
    }
    if (owner != PlayerId()) SetSaveOwner(PlayerId());
}

Task<bool> OrvoHalvikAuthenticationManager::SaveBeforeLeaving() {
    auto* cloud = Engine::As<Orvo::CloudSave::SyncCloudSaveManager>(AGame::Service<Orvo::CloudSave::ICloudSaveData>());
    co_return !cloud || (co_await cloud->SyncDataWithServer()).Sucessfull || co_await MayLoseUnsentProgress(_unsentHere.Get());
}

void OrvoHalvikAuthenticationManager::HandleSignInToNewAccount() {
    AuthenticationManager::HandleSignInToNewAccount();
    if (auto* profile = AGame::Service<Profile::PublicProfileManager>()) profile->SendAllAgain();
    DeleteSaves();
    Orvo::Saving::AJsonDocDataStorage::WritesNothing = true;
}

Task<bool> OrvoHalvikAuthenticationManager::DeleteAccountWithData(std::string password) {
    SetSaveOwner(Leaving + PlayerId());  // the mark is saved before the request, because the game may end before the backend answers
    EGSResponse<> answer = co_await ToResponse(Client().DeleteAccount(std::move(password)));
    if (!answer.Sucessfull) {
        Debug::LogWarning(fmt::format("{} The account wasn't deleted: {}", LogHeader(), Engine::Log::Describe(answer.Exception)), this);
        // The backend may have deleted the account although its answer was lost. Signs in to check whether the account still exists, so that a
        // deleted player doesn't return with the old save.
        answer = co_await ToResponse(Client().SignInAnonymously({.CreateAccount = false}));
        if (answer.Sucessfull) {  // without a network, the next start of the game checks whether the account exists
            SetSaveOwner(PlayerId());
            co_await ToResponse(Client().GetPlayerInfo());
        }
        if (answer.ErrorCode != BackendError::InvalidSessionToken && answer.ErrorCode != BackendError::AccountDeleted) co_return false;
    }
    Orvo::Utils::Discord::DiscordWebhookChannel::DeleteStoredMessages();  // they contain the player's mail address
    Client().SignOut(true);
    HandleSignInToNewAccount();
    co_return true;
}

// Shows both accounts side by side. If the other one has no save, or it can't be loaded, asks without showing them.
Task<AccountChoice> OrvoHalvikAuthenticationManager::AskWhichPlayer(AAuthAdapter& authAdapter) {
    EGSResponse<Orvo::CloudSave::CloudSaveItems> savesOfAccount;
    {
        Orvo::ActionProgressOverlay::ActionProgress progress(ActionProgressOverlay(), "LoadOther", AccountProgressText("Authenticating"));
        savesOfAccount = co_await ToResponse(authAdapter.LoadOwnersItems({Orvo::CloudSave::CloudCopy::Key}));
    }
    auto* cloud = Engine::As<Orvo::CloudSave::SyncCloudSaveManager>(AGame::Service<Orvo::CloudSave::ICloudSaveData>());
    if (!cloud || !_accountsWindow || savesOfAccount.Value.empty()) co_return co_await authAdapter.SelectLinkAccountOption();
    auto otherSave = Orvo::CloudSave::CloudCopy::Read(savesOfAccount.Value);
    otherSave.Devices.clear();  // the window would show the name of the last device instead of the account
    std::optional<bool> keepsThisSave = co_await Orvo::View::AskPlayer(_accountsWindow.Get(), cloud->PairWithOwnSave(std::move(otherSave)));
    co_return !keepsThisSave ? AccountChoice::None : *keepsThisSave ? AccountChoice::TakeOver : AccountChoice::SwitchPlayer;
}

Task<bool> OrvoHalvikAuthenticationManager::LoadPlatformPlayer() { return SwitchPlayer(KnownPlatforms()); }

// Returns the platforms on which the game searches for an existing account, in the order of the search. The list ends with the first platform that
// asks the player to type something, because the player chooses the account there.
AuthenticationManager::Platforms OrvoHalvikAuthenticationManager::KnownPlatforms() const {
    Platforms platforms;
    for (AAuthAdapter* adapter : SupportedAdapters()) {
        platforms.emplace_back(adapter);
        if (adapter->AsksPlayer()) break;
    }
    return platforms;
}

bool OrvoHalvikAuthenticationManager::TryToShowAccountLinkPopup(Engine::Action<> onCompleted) {
    auto* timers = AGame::Service<Orvo::Timer::ITimerManager>();
    if (IsLinkedToAnyPlatform() || !Orvo::Conditions::ConditionExtensions::TryEvaluate(_accountLinkShowPopupCondition)) return false;
    int shownCount = _accountLinkWindowShownCount ? _accountLinkWindowShownCount->GetValue() : 0;
    if (shownCount >= _maxAccountLinkPopupCount || !timers) return false;
    if (shownCount >= 0 && timers->IsTimerRunning(PLATFORM_LINK_POPUP_CD_ID)) return false;
    OpenLinkPopup(std::move(onCompleted));
    if (_accountLinkWindowShownCount) _accountLinkWindowShownCount->SetValue(shownCount + 1);
    timers->CreateTimer(PLATFORM_LINK_POPUP_CD_ID, _platformLinkAccountCD);
    return true;
}

Task<> OrvoHalvikAuthenticationManager::OpenLinkPopup(Engine::Action<> onCompleted) {
    co_await DisplayPlatformSign();
    onCompleted();
}

// Shows that linking failed. Shows nothing if the backend didn't refuse the request, for example because the player closed the login window. Also
// shows nothing if the platform is already linked to another account, because the player is then asked which account to use.
Task<> OrvoHalvikAuthenticationManager::ShowReason(EGSResponse<> response) {
    if (!response.RequestError() || response.ErrorCode == BackendError::AccountAlreadyLinked) co_return;
    bool isTooOften = response.ErrorCode == BackendError::TooManyRequests, isSameAccount = response.ErrorCode == BackendError::InvalidUserState;
    co_await DisplayWindow(_errorWindow.Get(), EGSError{isTooOften ? _tooManyTries : isSameAccount ? _sameAccount : _notLinked});
}

void OrvoHalvikAuthenticationManager::DisplayMessageTerm(const LocalizedString& messageTerm) const {
    auto* messages = AGame::Service<Global::MessagesManager>();
    if (!messages || messageTerm.IsEmpty()) return;
    messages->SpawnHintPopupMessage({.Title = messageTerm, .Icon = messages->CheckmarkIcon(), .Size = 0.65f},
                                    messages->GetObject());  // in the middle of the screen
}

void OrvoHalvikAuthenticationManager::Describe(Engine::TypeBuilder<OrvoHalvikAuthenticationManager>& type) {
    using Self = OrvoHalvikAuthenticationManager;
    type.Base<AuthenticationManager>();
    type.Field<&Self::_saveOwner>().Needed();
    type.Field<&Self::_errorWindow>().Needed();
    type.Field<&Self::_questionWindow>().Needed();
    type.Field<&Self::_confirmationWindow>().Needed();
    type.Field<&Self::_timeFormatter>().Needed();
    type.Field<&Self::_unsent>().Needed().Placeholders({"TIME"});
    type.Field<&Self::_unsentHere>().Needed().Placeholders({"TIME"});
    type.Field<&Self::_unsentElsewhere>().Needed().Placeholders({"TIME"});
    type.Field<&Self::_forgotten>().Needed();
    type.Field<&Self::_signedOut>().Needed();
    type.Field<&Self::_changedElsewhere>().Needed();
    type.Field<&Self::_endedBySupport>().Needed();
    type.Field<&Self::_accountDeleted>().Needed();
    type.Fields<&Self::_accountLinkWindowShownCount, &Self::_accountLinkShowPopupCondition, &Self::_maxAccountLinkPopupCount,
                &Self::_platformLinkAccountCD, &Self::_accountLinked, &Self::_accountUnlinked, &Self::_signInErrorTitle, &Self::_signInError,
                &Self::_noNetwork, &Self::_serverTrouble, &Self::_crowded, &Self::_refused, &Self::_accountsWindow, &Self::_newGrants,
                &Self::_notLinked, &Self::_tooManyTries, &Self::_sameAccount, &Self::_nameInUse, &Self::_deviceFull, &Self::_deviceFullTitle>();
}

}  // namespace Entities::Authentication
