#include "services/account/views/AccountViews.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/account/AuthenticationManager.h"
#include "services/account/adapters/NameAndPasswordAuthAdapter.h"

namespace Orvo::EngineGameServices {

using Core::AGame;

// Buttons

void LinkPlatformButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &LinkPlatformButton::OnButtonClicked});
    AGame::WhenService<AuthenticationManager>().Then({this, &LinkPlatformButton::OnManagerAvailable});
    UpdateGraphics();
}

void LinkPlatformButton::OnManagerAvailable(AuthenticationManager& manager) {
    _authManager = &manager;
    manager.OnPlatformAccountLinkedEvent.AddListener({this, &LinkPlatformButton::UpdateGraphics});
    manager.OnPlatformAccountUnlinkedEvent.AddListener({this, &LinkPlatformButton::UpdateGraphics});
}

void LinkPlatformButton::OnShow() {
    AViewBehaviour::OnShow();
    SetInProgress(_isInProgress);
    UpdateGraphics();
}

void LinkPlatformButton::SetAuthAdapter(AAuthAdapter* authAdapter) {
    _authAdapter = authAdapter;
    UpdateGraphics();
}

void LinkPlatformButton::UpdateGraphics() {
    if (!IsVisible()) return;
    bool isKnown = _authAdapter && _authManager;
    if (_isSupportedToggle) _isSupportedToggle->SetState(isKnown && _authAdapter->IsSupported());
    if (!isKnown) return;
    _visual.ApplyPresets(&_authAdapter->VisualPreset());
    bool isLinked = _authManager->IsLinkedToPlatform(_authAdapter.Get());
    if (_isLinkedToggle) _isLinkedToggle->SetState(isLinked);
    if (_isUnlinkAvailableToggle) _isUnlinkAvailableToggle->SetState(isLinked && _authAdapter->AllowUnlinking());
}

void LinkPlatformButton::SetInProgress(bool isInProgress) {
    _isInProgress = isInProgress;
    if (_isInProgressToggle) _isInProgressToggle->SetState(isInProgress);
}

void LinkPlatformButton::OnButtonClicked() {
    if (!_isBusy) TryLinkUnlinkRoutine();
}

Engine::Task<> LinkPlatformButton::TryLinkUnlinkRoutine() {
    if (!_authAdapter || !_authManager) co_return;
    Engine::Busy busy(_isBusy);
    Change change = co_await AskWhatToChange();
    if (change == Change::None) co_return;
    SetInProgress(true);
    if (change == Change::Unlink) co_await _authManager->UnlinkPlatform(_authAdapter.Get());
    else co_await _authManager->LinkPlatform(_authAdapter.Get());
    SetInProgress(false);
}

Engine::Task<LinkPlatformButton::Change> LinkPlatformButton::AskWhatToChange() {
    if (!_authManager->IsLinkedToPlatform(_authAdapter.Get())) co_return Change::Link;
    if (!_authAdapter->AllowUnlinking()) co_return Change::None;
    if (_authAdapter->AsksPlayer() && _changeWindow) {
        View::WindowReturnData answer = co_await DisplayWindow(_changeWindow.Get(), _changeQuestion.Get());
        const int* change = answer.TryCastResult<int>();
        co_return change && *change >= 0 && *change <= 2 ? static_cast<Change>(*change) : Change::None;
    }
    bool isSure = !_questionWindow || (co_await View::AskPlayer(_questionWindow.Get(), _unlinkQuestion.Get())).value_or(false);
    co_return isSure ? Change::Unlink : Change::None;
}

void LinkAvailablePlatformButtonsController::OnCreate() {
    Component::OnCreate();
    AGame::WhenService<AuthenticationManager>().Then({this, &LinkAvailablePlatformButtonsController::OnManagerAvailable});
}

void LinkAvailablePlatformButtonsController::OnManagerAvailable(AuthenticationManager& manager) {
    manager.OnPlatformAccountLinkedEvent.AddListener({this, &LinkAvailablePlatformButtonsController::UpdateToggle});
    manager.OnPlatformAccountUnlinkedEvent.AddListener({this, &LinkAvailablePlatformButtonsController::UpdateToggle});
}

void LinkAvailablePlatformButtonsController::UpdateToggle() {
    auto* manager = AGame::Service<AuthenticationManager>();
    if (_isAnyLinkedToggle) _isAnyLinkedToggle->SetState(manager && manager->IsLinkedToAnyPlatform());
}

void LinkAvailablePlatformButtonsController::OnEnable() {
    Component::OnEnable();
    auto* manager = AGame::Service<AuthenticationManager>();
    if (!manager) return;
    std::vector<AAuthAdapter*> adapters = manager->SupportedAdapters();
    _linkButtons.UpdateActiveStates(static_cast<int>(adapters.size()));
    for (int i = 0; AAuthAdapter * adapter : adapters) _linkButtons[i++].SetAuthAdapter(adapter);
    UpdateToggle();
}

// Windows

void PlatformSignUpWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_loginButton) _loginButton->Clicked.AddListener({this, &PlatformSignUpWindowController::OnLoginButtonClicked});
}

void PlatformSignUpWindowController::OnWindowOpening() {
    WindowController::OnWindowOpening();
    ClearError();
    RefreshState();
}

bool PlatformSignUpWindowController::CanLogIn() const { return AGame::IsServiceRegistered<AuthenticationManager>(); }

void LoginInfoWindow::OnWindowOpening() {
    PlatformSignUpWindowController::OnWindowOpening();
    auto* backend = AGame::Service<ABackend>();
    std::optional<std::string> name = backend ? backend->LastPlayerInfo().FindIdentity(PlatformProof::NameAndPassword) : std::nullopt;
    if (name) _name->SetText(*name);
    for (const auto& password : {_password, _current}) password->SetText("");
}

void LoginInfoWindow::ShowError(const std::string& error) { _error->SetActive(!error.empty()); }

void LoginInfoWindow::OnLoginButtonClicked() {
    auto isTooShort = [](const auto& field, std::size_t least) { return field->GetObject().IsActive() && field->GetText().size() < least; };
    if (isTooShort(_name, 1) || isTooShort(_password, LeastPasswordLength) || isTooShort(_current, 1)) return ShowError("too short");
    CloseWindow(NameAndPassword{_name->GetText(), _password->GetText(), _current->GetText()});
}

void AuthenticationNotificationWindowController::PrepareToOpenWindow(const BackendNotification& notification) {
    _messageText->SetText(notification.Message);
    _caseIdText->SetText(notification.CaseId);
    _playerIdText->SetText(notification.PlayerId);
}

void LinkPlatformButton::Describe(Engine::TypeBuilder<LinkPlatformButton>& type) {
    using Self = LinkPlatformButton;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_authAdapter, &Self::_isSupportedToggle, &Self::_isLinkedToggle, &Self::_isUnlinkAvailableToggle, &Self::_isInProgressToggle,
                &Self::_button, &Self::_visual, &Self::_questionWindow, &Self::_unlinkQuestion, &Self::_changeWindow, &Self::_changeQuestion>();
}
void LinkAvailablePlatformButtonsController::Describe(Engine::TypeBuilder<LinkAvailablePlatformButtonsController>& type) {
    type.Fields<&LinkAvailablePlatformButtonsController::_linkButtons, &LinkAvailablePlatformButtonsController::_isAnyLinkedToggle>();
    type.Check([](const LinkAvailablePlatformButtonsController& controller) {
        return controller._linkButtons.Parent() ? "" : "Parent container is not set for LinkAvailablePlatformButtonsController.";
    });
}
void PlatformSignUpWindowController::Describe(Engine::TypeBuilder<PlatformSignUpWindowController>& type) {
    type.Base<View::WindowController<>>();
    type.Field<&PlatformSignUpWindowController::_loginButton>();
}
void LoginInfoWindow::Describe(Engine::TypeBuilder<LoginInfoWindow>& type) {
    type.Base<PlatformSignUpWindowController>();
    type.Field<&LoginInfoWindow::_name>().Needed();
    type.Field<&LoginInfoWindow::_password>().Needed();
    type.Field<&LoginInfoWindow::_current>().Needed();
    type.Field<&LoginInfoWindow::_error>().Needed();
}
void AuthenticationNotificationWindowController::Describe(Engine::TypeBuilder<AuthenticationNotificationWindowController>& type) {
    type.Base<View::BaseWindowController>();
    type.Field<&AuthenticationNotificationWindowController::_messageText>().Needed();
    type.Field<&AuthenticationNotificationWindowController::_caseIdText>().Needed();
    type.Field<&AuthenticationNotificationWindowController::_playerIdText>().Needed();
}

}  // namespace Orvo::EngineGameServices
