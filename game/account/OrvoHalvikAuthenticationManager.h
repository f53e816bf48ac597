#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/saving/variables/DevicePrefsVariables.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "services/account/AuthenticationManager.h"
#include "services/cloud/GrantLedger.h"

namespace Entities::Authentication {

using Orvo::EngineGameServices::AAuthAdapter;
using Orvo::EngineGameServices::EGSResponse;

// Delays the boot until the player is signed in. Each save stores the ID of its owner. If another player signs in, the save is deleted, so that
// nobody continues with another player's save. Only a save whose owner can't sign in here any more may be kept (see ClaimSaves).
class OrvoHalvikAuthenticationManager : public Orvo::EngineGameServices::AuthenticationManager {
public:
    static constexpr const char* PLATFORM_LINK_POPUP_CD_ID = "PlatformLinkPopupCD";
    static void Describe(Engine::TypeBuilder<OrvoHalvikAuthenticationManager>& type);

    AAuthAdapter* PreferredSupportedAdapter() const override;
    // Invites the player to link the account. Returns false if the account is already linked, if _accountLinkShowPopupCondition isn't met, or if the
    // invitation was shown too often or too recently.
    bool TryToShowAccountLinkPopup(Engine::Action<> onCompleted = {});
    // Deletes the account and all data of the player on this device. Returns false and keeps both if the backend refuses, for example because of a
    // wrong password.
    Engine::Task<bool> DeleteAccountWithData(std::string password = "");
    // Returns true if the account has received all progress and purchases of this device, or if the player agrees to lose the rest. In the text of the
    // question, {TIME} is the age of the oldest progress that would be lost.
    Engine::Task<bool> MayLoseUnsentProgress(Orvo::View::ConfirmationWindowSetup* question);
    // Switches to the account that is linked to a platform on this device. Returns false if the player keeps the current account.
    Engine::Task<bool> LoadPlatformPlayer();

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    Engine::Task<bool> SaveBeforeLeaving() override;
    Engine::Task<Orvo::EngineGameServices::AccountChoice> AskWhichPlayer(AAuthAdapter& authAdapter) override;
    void HandleSignInToNewAccount() override;
    Engine::Task<> ShowReason(EGSResponse<> response) override;

private:
    using LocalizedString = Orvo::Localization::EngineLocalizedString;
    // Prefixes of the owner's ID in a save:
    static constexpr const char* Forgotten = "forgotten ";  // the owner can't sign in here any more
    static constexpr const char* Leaving = "leaving ";      // the owner has requested the deletion of the account

    Engine::Task<EGSResponse<>> TryToSignIn();
    Engine::Task<EGSResponse<>> SignInAsSaveOwner(EGSResponse<> refusal);
    Platforms KnownPlatforms() const;
    // The player's answer if the backend refuses the session. The values match the button numbers in IntDialogResult.
    enum class Return { SignIn, StartOver, Undo };
    Orvo::View::DialogSetup* QuestionFor(int refusal) const;  // null if the player isn't asked, for example after a temporary error
    Engine::Task<Return> AskHowToReturn(int refusal);
    void StartOver();
    Engine::Task<> ShowProblem(EGSResponse<> response);
    std::string ErrorText(int error) const;
    Engine::Task<EGSResponse<>> UndoChange();
    Engine::Task<bool> MayContinueSaveOf(std::string owner);
    Engine::Task<> ClaimSaves();
    void SetSaveOwner(std::string owner);
    void DeleteSaves();
    Engine::Task<> OpenLinkPopup(Engine::Action<> onCompleted);
    void OnPlatformAccountLinkedHandler(AAuthAdapter&) { DisplayMessageTerm(_accountLinked); }
    void OnPlatformAccountUnlinkedHandler(AAuthAdapter&) { DisplayMessageTerm(_accountUnlinked); }
    void DisplayMessageTerm(const LocalizedString& messageTerm) const;

    Engine::Ref<Orvo::Saving::PersistentStringVariable> _saveOwner;
    Engine::Ref<Orvo::DataStructures::DevicePrefsIntVariable> _accountLinkWindowShownCount;
    std::shared_ptr<Orvo::Conditions::ICondition> _accountLinkShowPopupCondition;
    int _maxAccountLinkPopupCount = 4;
    Orvo::DataStructures::UTimeSpan _platformLinkAccountCD = std::chrono::hours(72);
    Engine::Ref<Orvo::CloudSave::NewGrantsVariable> _newGrants;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Orvo::View::WindowDefinition> _errorWindow, _questionWindow, _confirmationWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _accountsWindow;  // shows two accounts side by side
    // Asked before progress on this device is lost that the account hasn't received.
    Engine::Ref<Orvo::View::ConfirmationWindowSetup> _unsent, _unsentElsewhere, _unsentHere;
    Engine::Ref<Orvo::View::DialogSetup> _forgotten, _signedOut, _changedElsewhere, _endedBySupport, _accountDeleted;
    LocalizedString _accountLinked, _accountUnlinked, _notLinked, _tooManyTries, _sameAccount, _nameInUse;
    LocalizedString _signInErrorTitle, _signInError, _noNetwork, _serverTrouble, _crowded, _refused, _deviceFull, _deviceFullTitle;
};

}  // namespace Entities::Authentication
