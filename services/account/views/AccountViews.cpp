/*
 * Provides the buttons and windows through which the player links platforms, enters a login and
 * reads a notification. LinkAvailablePlatformButtonsController gives each LinkPlatformButton an
 * adapter; the button asks what to change and passes the request to AuthenticationManager, whose
 * linked and unlinked events refresh the toggles. LoginInfoWindow doesn't depend on these buttons:
 * it takes a NameAndPassword as its context and closes with another as its result. The buttons can
 * exist before the manager is registered, so they wait for it and check for it before use.
 */
#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "framework/ui/window/DialogWindow.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/account/AAuthAdapter.h"
#include "services/account/AuthenticationManager.h"
#include "services/account/adapters/NameAndPasswordAuthAdapter.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

using Core::AGame;

// Buttons

// Shows whether the player's account is linked to one platform, and links it, or unlinks it after a confirmation. It can also change a
// password.
class LinkPlatformButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LinkPlatformButton>& type) {
        using Self = LinkPlatformButton;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_authAdapter, &Self::_isSupportedToggle, &Self::_isLinkedToggle, &Self::_isUnlinkAvailableToggle,
                    &Self::_isInProgressToggle, &Self::_button, &Self::_visual, &Self::_questionWindow, &Self::_unlinkQuestion, &Self::_changeWindow,
                    &Self::_changeQuestion>();
    }

    AAuthAdapter* AuthAdapter() const { return _authAdapter.Get(); }
    void SetAuthAdapter(AAuthAdapter* authAdapter) {
        _authAdapter = authAdapter;
        // Needed at once, because the controller can give a button that is already visible a
        // different adapter.
        UpdateGraphics();
    }

    void UpdateGraphics() {
        // A hidden button skips the work. OnShow() calls this again, so a link that changed in the
        // meantime still shows up.
        if (!IsVisible()) return;
        bool isKnown = _authAdapter && _authManager;
        View::SetToggle(_isSupportedToggle, isKnown && _authAdapter->IsSupported());
        // What follows needs both the adapter and the manager. If one is missing, only the toggle
        // above is set, and it is set to off.
        if (!isKnown) return;
        _visual.ApplyPresets(&_authAdapter->VisualPreset());
        bool isLinked = _authManager->IsLinkedToPlatform(_authAdapter.Get());
        View::SetToggle(_isLinkedToggle, isLinked);
        View::SetToggle(_isUnlinkAvailableToggle, isLinked && _authAdapter->AllowUnlinking());
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &LinkPlatformButton::OnButtonClicked});
        AGame::WhenService<AuthenticationManager>().Then({this, &LinkPlatformButton::OnManagerAvailable});
        UpdateGraphics();
    }

    void OnShow() override {
        AViewBehaviour::OnShow();
        // Applies the kept state to the toggle again, so that a button shown in the middle of a
        // link still displays the progress.
        SetInProgress(_isInProgress);
        UpdateGraphics();
    }

private:
    void OnManagerAvailable(AuthenticationManager& manager) {
        _authManager = &manager;
        manager.OnPlatformAccountLinkedEvent.AddListener({this, &LinkPlatformButton::UpdateGraphics});
        manager.OnPlatformAccountUnlinkedEvent.AddListener({this, &LinkPlatformButton::UpdateGraphics});
    }
    void OnButtonClicked() {
        // The routine isn't awaited here. It runs on while the player answers and the manager
        // works, and _isBusy blocks further taps for that time.
        if (!_isBusy) TryLinkUnlinkRoutine();
    }

    Engine::Task<> TryLinkUnlinkRoutine() {
        if (!_authAdapter || !_authManager) co_return;
        Engine::Busy busy(_isBusy);
        Change change = co_await AskWhatToChange();
        if (change == Change::None) co_return;
        // Starts only after the player has chosen: while a question is open, taps are blocked but
        // nothing is in progress yet.
        SetInProgress(true);
        if (change == Change::Unlink) co_await _authManager->UnlinkPlatform(_authAdapter.Get());
        else co_await _authManager->LinkPlatform(_authAdapter.Get());
        SetInProgress(false);
    }

    // The order matters, because the number returned by the _changeQuestion dialog is cast to this
    // type: 0 is None, 1 is Link and 2 is Unlink.
    enum class Change { None, Link, Unlink };

    Engine::Task<Change> AskWhatToChange() {
        if (!_authManager->IsLinkedToPlatform(_authAdapter.Get())) co_return Change::Link;
        // Comes before the change window, so a linked platform that doesn't allow unlinking offers
        // no change of its login here either.
        if (!_authAdapter->AllowUnlinking()) co_return Change::None;
        if (_authAdapter->AsksPlayer() && _changeWindow) {
            View::WindowReturnData answer = co_await DisplayWindow(_changeWindow.Get(), _changeQuestion.Get());
            const int* change = answer.TryCastResult<int>();
            // The range check keeps the cast within the enum: 2 gives Unlink, while 3 or -1 gives
            // None. A window closed without a number gives None too.
            co_return change && *change >= 0 && *change <= 2 ? static_cast<Change>(*change) : Change::None;
        }
        // Without a question window, the unlinking goes ahead unasked. A window closed without an
        // answer counts as a no.
        bool isSure = !_questionWindow || (co_await View::AskPlayer(_questionWindow.Get(), _unlinkQuestion.Get())).value_or(false);
        co_return isSure ? Change::Unlink : Change::None;
    }

    void SetInProgress(bool isInProgress) {
        _isInProgress = isInProgress;
        View::SetToggle(_isInProgressToggle, isInProgress);
    }

    Engine::Ref<AAuthAdapter> _authAdapter;
    View::ToggleRef _isSupportedToggle, _isLinkedToggle, _isUnlinkAvailableToggle, _isInProgressToggle;
    Engine::Ref<Engine::Button> _button;
    VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<View::WindowDefinition> _questionWindow, _changeWindow;
    Engine::Ref<View::ConfirmationWindowSetup> _unlinkQuestion;
    // Asks whether to unlink the platform or to change the name and password; only used for platforms with a password.
    Engine::Ref<View::DialogSetup> _changeQuestion;
    // Null until OnManagerAvailable runs; UpdateGraphics and TryLinkUnlinkRoutine check it before
    // use.
    Engine::Ref<AuthenticationManager> _authManager;
    bool _isBusy = false;  // set from the first tap on, so that a second tap has no effect
    bool _isInProgress = false;
};

// Shows a LinkPlatformButton for each supported platform.
class LinkAvailablePlatformButtonsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LinkAvailablePlatformButtonsController>& type) {
        type.Fields<&LinkAvailablePlatformButtonsController::_linkButtons, &LinkAvailablePlatformButtonsController::_isAnyLinkedToggle>();
        type.Check([](const LinkAvailablePlatformButtonsController& controller) {
            return controller._linkButtons.Parent() ? "" : "Parent container is not set for LinkAvailablePlatformButtonsController.";
        });
    }

protected:
    void OnCreate() override {
        Component::OnCreate();
        AGame::WhenService<AuthenticationManager>().Then({this, &LinkAvailablePlatformButtonsController::OnManagerAvailable});
    }

    void OnEnable() override {
        Component::OnEnable();
        auto* manager = AGame::Service<AuthenticationManager>();
        // The list is filled each time this component is enabled. If the manager is missing then,
        // the buttons stay as they are until the next time.
        if (!manager) return;
        std::vector<AAuthAdapter*> adapters = manager->SupportedAdapters();
        // Must come before the loop, which expects a button for each index: with three adapters,
        // it fills buttons 0 to 2.
        _linkButtons.UpdateActiveStates(static_cast<int>(adapters.size()));
        for (int i = 0; AAuthAdapter * adapter : adapters) _linkButtons[i++].SetAuthAdapter(adapter);
        UpdateToggle();
    }

private:
    void OnManagerAvailable(AuthenticationManager& manager) {
        manager.OnPlatformAccountLinkedEvent.AddListener({this, &LinkAvailablePlatformButtonsController::UpdateToggle});
        manager.OnPlatformAccountUnlinkedEvent.AddListener({this, &LinkAvailablePlatformButtonsController::UpdateToggle});
    }
    void UpdateToggle() {
        auto* manager = AGame::Service<AuthenticationManager>();
        // A missing manager counts as no link, so this can run before the service is registered.
        View::SetToggle(_isAnyLinkedToggle, manager && manager->IsLinkedToAnyPlatform());
    }

    CustomUI::DynamicStageObjectList<LinkPlatformButton> _linkButtons;
    View::ToggleRef _isAnyLinkedToggle;
};

// Windows

// A window with a login button. Subclasses implement OnLoginButtonClicked.
class PlatformSignUpWindowController : public View::WindowController<NameAndPassword> {
public:
    static void Describe(Engine::TypeBuilder<PlatformSignUpWindowController>& type) {
        type.Base<View::BaseWindowController>();
        type.Field<&PlatformSignUpWindowController::_loginButton>();
    }

protected:
    // Used if the window opens without a context. Its password is empty, which LoginInfoWindow
    // reads as a sign that no login was refused.
    Core::Param DefaultContext() const override { return NameAndPassword(); }
    void OnCreate() override {
        WindowController::OnCreate();
        // The method is virtual, so the click reaches the subclass's override, and subclasses
        // needn't listen to the button themselves.
        if (_loginButton) _loginButton->Clicked.AddListener({this, &PlatformSignUpWindowController::OnLoginButtonClicked});
    }
    void OnWindowOpening() override {
        WindowController::OnWindowOpening();
        // Goes through the virtual ShowError, so that a subclass also hides its own messages at
        // each opening.
        ClearError();
        RefreshState();
    }
    virtual void ShowError(const std::string& error) {}
    virtual void OnLoginButtonClicked() {}
    void ClearError() { ShowError(""); }
    // Returns whether the login button is enabled.
    virtual bool CanLogIn() const { return AGame::IsServiceRegistered<AuthenticationManager>(); }
    void RefreshState() {
        if (_loginButton) _loginButton->SetInteractable(CanLogIn());
    }

private:
    Engine::Ref<Engine::Button> _loginButton;
};

// Asks for a name, a new password and the current password, depending on the fields in its template, and returns them as its result.
class LoginInfoWindow : public PlatformSignUpWindowController {
public:
    static void Describe(Engine::TypeBuilder<LoginInfoWindow>& type) {
        type.Base<PlatformSignUpWindowController>();
        // The class uses these references without null checks, so a template has to assign all
        // five, even fields that it keeps inactive.
        type.Field<&LoginInfoWindow::_name>().Needed();
        type.Field<&LoginInfoWindow::_password>().Needed();
        type.Field<&LoginInfoWindow::_current>().Needed();
        type.Field<&LoginInfoWindow::_error>().Needed();
        type.Field<&LoginInfoWindow::_tooCommon>().Needed();
    }

protected:
    void OnWindowOpening() override {
        // Has to run first: it calls ShowError with an empty text, which also hides _tooCommon.
        // Called at the end, it would hide the hint that has just been switched on.
        PlatformSignUpWindowController::OnWindowOpening();
        auto* backend = AGame::Service<ABackend>();
        std::optional<std::string> name = backend ? backend->LastPlayerInfo().FindIdentity(PlatformProof::NameAndPassword) : std::nullopt;
        // Fills in the name of the linked login. Without a backend or such a login, the field
        // keeps its text.
        if (name) _name->SetText(*name);
        // Passwords are emptied at each opening, so that nothing typed earlier remains in the
        // fields.
        for (const auto& password : {_password, _current}) password->SetText("");
        const NameAndPassword& refused = CurrentContext();
        // An empty password marks a normal opening. After a refusal, the name and the current
        // password are filled in again, and the player has to type only a new password.
        if (refused.Password.empty()) return;
        _name->SetText(refused.Name);
        _current->SetText(refused.CurrentPassword);
        _tooCommon->SetActive(true);
    }

    void ShowError(const std::string& error) override {
        // Only whether the text is empty matters: the error object is switched on or off as a
        // whole, and the text itself isn't displayed.
        _error->SetActive(!error.empty());
        // The hint belongs to the previous attempt, so any call hides it, whether it sets an error
        // or clears one.
        _tooCommon->SetActive(false);
    }
    void OnLoginButtonClicked() override {
        auto isTooShort = [](const auto& field, std::size_t minLength) {
            // Fields that the template keeps inactive are skipped, as the player couldn't fill
            // them in. With a minimum of 8, a text of size 7 is refused and one of size 8 passes.
            return field->GetObject().IsActive() && field->GetText().size() < minLength;
        };
        // The name and the current password only have to be filled in, since the backend judges
        // whether they are right. The minimum length applies to the new password.
        if (isTooShort(_name, 1) || isTooShort(_password, MinPasswordLength) || isTooShort(_current, 1)) return ShowError("too short");
        // Only hands over what was typed. The adapter that opened the window sends it to the
        // backend, and opens the window again if the password is refused as too common.
        CloseWindow(NameAndPassword{_name->GetText(), _password->GetText(), _current->GetText()});
    }
    bool CanLogIn() const override { return true; }  // always enabled, because this window can open before AuthenticationManager is registered

private:
    static constexpr std::size_t MinPasswordLength = 8;
    Engine::Ref<Engine::InputField> _name, _password, _current;
    Engine::Ref<Engine::StageObject> _error, _tooCommon;
};

// Shows a notification from the game's makers to this player.
class AuthenticationNotificationWindowController : public View::WindowController<BackendNotification> {
public:
    static void Describe(Engine::TypeBuilder<AuthenticationNotificationWindowController>& type) {
        type.Base<View::BaseWindowController>();
        type.Field<&AuthenticationNotificationWindowController::_messageText>().Needed();
        type.Field<&AuthenticationNotificationWindowController::_caseIdText>().Needed();
        type.Field<&AuthenticationNotificationWindowController::_playerIdText>().Needed();
    }

protected:
    // The notification is the window's context. Its three texts are used without null checks,
    // which is why Describe marks each of them as needed.
    void PrepareToOpenWindow(const BackendNotification& notification) override {
        _messageText->SetText(notification.Message);
        _caseIdText->SetText(notification.CaseId);
        _playerIdText->SetText(notification.PlayerId);
    }

private:
    Engine::Ref<Engine::Text> _messageText, _caseIdText, _playerIdText;
};

}  // namespace Orvo::EngineGameServices
