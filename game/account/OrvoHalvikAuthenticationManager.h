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

// Holds the boot until the player is signed in, and sees to it that nobody plays on with another's save: a save says whose it is, and goes when
// somebody else signs in.
class OrvoHalvikAuthenticationManager : public Orvo::EngineGameServices::AuthenticationManager {
public:
    static constexpr const char* PLATFORM_LINK_POPUP_CD_ID = "PlatformLinkPopupCD";
    static void Describe(Engine::TypeBuilder<OrvoHalvikAuthenticationManager>& type);

    AAuthAdapter* PreferredSupportedAdapter() const override;
    // Invites the player to link his account, now and then. False when it isn't the time.
    bool TryToShowAccountLinkPopup(Engine::Action<> onCompleted = {});
    // The account, and all that this device knows of the player. False when the backend refuses, as with a wrong password; then both are kept.
    Engine::Task<bool> DeleteAccountWithData(std::string password = "");
    // Plays on as whom the platform knows. False when that is nobody else.
    Engine::Task<bool> LoadPlatformPlayer();

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    Engine::Task<bool> SaveBeforeLeaving() override;
    void HandleSignInToNewAccount() override;
    Engine::Task<> TellWhyNot(EGSResponse<> response) override;

private:
    using LocalizedString = Orvo::Localization::EngineLocalizedString;
    // What stands before the ID of a save's owner...
    static constexpr const char* Forgotten = "forgotten ";  // ... when his session leads nowhere any more
    static constexpr const char* Leaving = "leaving ";      // ... when he has asked to be deleted

    Engine::Task<EGSResponse<>> TryToSignIn();
    Platforms KnownPlatforms() const;
    // What the player does about it: IntDialogResult of the windows.
    enum class Return { SignIn, BeginAnew, Undo };
    Orvo::View::DialogSetup* QuestionFor(int refusal) const;  // null if the player may still sign in here
    Engine::Task<Return> AskHowToReturn(int refusal);
    // Returns true if the account has everything that was played and bought here, or if the player does without the rest.
    Engine::Task<bool> GivesUpUnsent();
    void BeginAnew();
    Engine::Task<> ShowProblem(EGSResponse<> response);
    std::string WordsFor(int error) const;
    Engine::Task<EGSResponse<>> ClaimSaves();
    void SetSaveOwner(std::string owner);
    void DeleteSaves();
    Engine::Task<> OpenLinkPopup(Engine::Action<> onCompleted);
    void OnPlatformAccountLinkedHandler(AAuthAdapter&) { DisplayMessageTerm(_accountLinked); }
    void OnPlatformAccountUnlinkedHandler(AAuthAdapter&) { DisplayMessageTerm(_accountUnlinked); }
    void OnLinkResponse(const EGSResponse<>& response) { TellWhyNot(response); }
    void DisplayMessageTerm(const LocalizedString& messageTerm) const;
    void OnGameLoaded() { ShowNotifications(); }

    Engine::Ref<Orvo::Saving::PersistentStringVariable> _saveOwner;
    Engine::Ref<Orvo::DataStructures::DevicePrefsIntVariable> _accountLinkWindowShownCount;
    std::shared_ptr<Orvo::Conditions::ICondition> _accountLinkShowPopupCondition;
    int _maxAccountLinkPopupCount = 4;
    Orvo::DataStructures::UTimeSpan _platformLinkAccountCD = std::chrono::hours(72);
    Engine::Ref<Orvo::CloudSave::NewGrantsVariable> _newGrants;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Orvo::View::WindowDefinition> _errorWindow, _questionWindow, _confirmationWindow;
    Engine::Ref<Orvo::View::ConfirmationWindowSetup> _unsent;
    Engine::Ref<Orvo::View::DialogSetup> _forgotten, _signedOut, _changedElsewhere, _endedBySupport, _accountDeleted;
    LocalizedString _accountLinked, _accountUnlinked, _notSaved, _notLinked, _tooManyTries;
    LocalizedString _signInErrorTitle, _signInError, _noNetwork, _serverTrouble, _crowded, _refused, _deviceFull, _deviceFullTitle;
};

}  // namespace Entities::Authentication
