#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "framework/ui/window/DialogWindow.h"
#include "framework/ui/window/WindowController.h"
#include "services/account/AAuthAdapter.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

class AuthenticationManager;

// Shows whether the player's account is linked to one platform, and links it, or unlinks it after a confirmation. It can also change a
// password.
class LinkPlatformButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LinkPlatformButton>& type);
    AAuthAdapter* AuthAdapter() const { return _authAdapter.Get(); }
    void SetAuthAdapter(AAuthAdapter* authAdapter);
    void UpdateGraphics();

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void OnManagerAvailable(AuthenticationManager& manager);
    void OnButtonClicked();
    Engine::Task<> TryLinkUnlinkRoutine();
    enum class Change { None, Link, Unlink };
    Engine::Task<Change> AskWhatToChange();
    void SetInProgress(bool isInProgress);

    using ToggleRef = Engine::Ref<StateControls::AToggleableBehaviour>;
    Engine::Ref<AAuthAdapter> _authAdapter;
    ToggleRef _isSupportedToggle, _isLinkedToggle, _isUnlinkAvailableToggle, _isInProgressToggle;
    Engine::Ref<Engine::Button> _button;
    VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<View::WindowDefinition> _questionWindow, _changeWindow;
    Engine::Ref<View::ConfirmationWindowSetup> _unlinkQuestion;
    // Asks whether to unlink the platform or to change the name and password; only used for platforms with a password.
    Engine::Ref<View::DialogSetup> _changeQuestion;
    Engine::Ref<AuthenticationManager> _authManager;
    bool _isBusy = false;  // set from the first tap on, so that a second tap has no effect
    bool _isInProgress = false;
};

// Shows a LinkPlatformButton for each supported platform.
class LinkAvailablePlatformButtonsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LinkAvailablePlatformButtonsController>& type);

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    void OnManagerAvailable(AuthenticationManager& manager);
    void UpdateToggle();

    CustomUI::DynamicStageObjectList<LinkPlatformButton> _linkButtons;
    Engine::Ref<StateControls::AToggleableBehaviour> _isAnyLinkedToggle;
};

// A window with a login button. Subclasses implement OnLoginButtonClicked.
class PlatformSignUpWindowController : public View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<PlatformSignUpWindowController>& type);

protected:
    void OnCreate() override;
    void OnWindowOpening() override;
    virtual void ShowError(const std::string& error) {}
    virtual void OnLoginButtonClicked() {}
    void ClearError() { ShowError(""); }
    // Returns whether the login button is enabled.
    virtual bool CanLogIn() const;
    void RefreshState() {
        if (_loginButton) _loginButton->SetInteractable(CanLogIn());
    }

private:
    Engine::Ref<Engine::Button> _loginButton;
};

// Asks for a name, a new password and the current password, depending on the fields in its template, and returns them as its result.
class LoginInfoWindow : public PlatformSignUpWindowController {
public:
    static void Describe(Engine::TypeBuilder<LoginInfoWindow>& type);

protected:
    void OnWindowOpening() override;
    void ShowError(const std::string& error) override;
    void OnLoginButtonClicked() override;
    bool CanLogIn() const override { return true; }  // always enabled, because this window can open before AuthenticationManager is registered

private:
    static constexpr std::size_t LeastPasswordLength = 8;
    Engine::Ref<Engine::InputField> _name, _password, _current;
    Engine::Ref<Engine::StageObject> _error;
};

// Shows a notification from the game's makers to this player.
class AuthenticationNotificationWindowController : public View::WindowController<BackendNotification> {
public:
    static void Describe(Engine::TypeBuilder<AuthenticationNotificationWindowController>& type);

protected:
    void PrepareToOpenWindow(const BackendNotification& notification) override;

private:
    Engine::Ref<Engine::Text> _messageText, _caseIdText, _playerIdText;
};

}  // namespace Orvo::EngineGameServices
