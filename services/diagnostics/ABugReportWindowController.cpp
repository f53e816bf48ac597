/*
 * Lets the player write a bug report and sends it to a Discord webhook. What the player types is
 * also kept in _draft and _emailDraft, from which the fields are filled when the window opens
 * again. A click on the button checks both fields, and SubmitBug then builds the report and sends
 * it, either in the background or behind a progress overlay. _isSending blocks further reports
 * while SubmitBug runs. When sending is awaited, the drafts are cleared only once the report has
 * arrived or is stored.
 */
#include "services/diagnostics/ABugReportWindowController.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Debugging::Diagnostics {

void ABugReportWindowController::OnCreate() {
    WindowController::OnCreate();
    _submitButton->Clicked.AddListener({this, &ABugReportWindowController::OnSubmitClicked});
    // The email field is optional, so each use of it is checked. The description field and the
    // button are used without a check and must be set.
    if (_emailInputField) {
        _emailInputField->TextChanged.AddListener([this](const std::string& text) {
            _emailDraft = text;
            CheckEmail();
        });
    }
    _descInputField->TextChanged.AddListener([this](const std::string& text) {
        _draft = text;
        CheckDesc();
    });
}

void ABugReportWindowController::PrepareToOpenWindow() {
    // Filled without notification, because the listeners would run the checks and could mark an
    // empty required field before the player has typed anything.
    if (_emailInputField) _emailInputField->SetTextWithoutNotify(_emailDraft);
    _descInputField->SetTextWithoutNotify(_draft);
    _submitButton->SetInteractable(true);
    if (_invalidEmailToggle) _invalidEmailToggle->SetState(false, true);
    if (_invalidDescToggle) _invalidDescToggle->SetState(false, true);
}

void ABugReportWindowController::CheckEmail() {
    // Looks only for an '@', and only if an address is required: "me@home" passes, "me" doesn't.
    _isEmailValid = !_requireEmail || (_emailInputField && _emailInputField->GetText().find('@') != std::string::npos);
    if (_invalidEmailToggle) _invalidEmailToggle->SetState(!_isEmailValid);
}

void ABugReportWindowController::CheckDesc() {
    _isDescValid = !_requireDescription || !_descInputField->GetText().empty();
    if (_invalidDescToggle) _invalidDescToggle->SetState(!_isDescValid);
}

void ABugReportWindowController::OnSubmitClicked() {
    // Checks again, because the listeners run only when a text changes. A field that the player
    // never touched hasn't been checked since the window opened.
    CheckEmail();
    CheckDesc();
    if (_isEmailValid && _isDescValid && !_isSending) SubmitBug();
}

void ABugReportWindowController::FinishSubmit() {
    if (_closeOnSubmit) return CloseWindow(true);
    // Without notification, CheckDesc doesn't run and mark the emptied field as invalid.
    _descInputField->SetTextWithoutNotify("");  // clears the field, so that the same report isn't sent again
}

Engine::Task<bool> ABugReportWindowController::Send(std::shared_ptr<DiscordBugReportBuilder> report,
                                                    Engine::Ref<DiscordBugReportBuilder::Channel> channel) {
    bool hasArrived = co_await report->SendToWebhook(channel);
    // Clears the drafts only if the description is still the one that was sent. If the player has
    // changed "crash at start" to "crash in battle" meanwhile, the new text stays.
    if ((hasArrived || report->IsStored()) && _draft == report->UserMessage) _draft = _emailDraft = "";
    co_return hasArrived;
}

Engine::Task<> ABugReportWindowController::SubmitBug() {
    // Sets the flag and disables the button for as long as SubmitBug runs. The destructor undoes
    // both on every way out, including exceptions. It tests the reference first, because the
    // window may be gone by the time sending ends.
    struct Sending {
        explicit Sending(ABugReportWindowController& owner) : window(&owner) { Set(true); }
        ~Sending() {
            if (window) Set(false);
        }
        void Set(bool isSending) {
            window->_isSending = isSending;
            if (window->_submitButton) window->_submitButton->SetInteractable(!isSending);
        }
        Engine::Ref<ABugReportWindowController> window;
    } sending(*this);

    auto report = std::make_shared<DiscordBugReportBuilder>();
    report->UserMessage = _descInputField->GetText();
    report->UserName = GetUserName();
    if (_emailInputField) report->UserEmail = _emailInputField->GetText();
    Engine::Guarded("Adding the game's details to a bug report", [&] { UpdateReport(*report); });
    if (!_waitForSendCompletion) {
        // Not awaited. The task shares ownership of the report, which therefore outlives this
        // method.
        Send(report, _webhookChannel);
        _draft = _emailDraft = "";
        FinishSubmit();
        co_return;
    }
    bool hasArrived = false;
    try {
        // The progress object ends with the try block, so it is gone before the code below opens
        // another window.
        ActionProgressOverlay::ActionProgress progress(_actionProgressOverlay.get(), "Submitting Bug Report", _sending.GetSafeLocalizedString(""));
        hasArrived = co_await Send(report, _webhookChannel);
    } catch (const std::exception& error) {  // for example, if the disk is full and the report can't be stored
        Debug::LogException(error, this);
    }
    // If Send threw, hasArrived is still false and IsStored decides alone. A stored report also
    // finishes the submission, but _reportSentWindow opens only for one that has arrived.
    if (hasArrived || report->IsStored()) {
        hasArrived ? OnReportSent() : OnReportStored();
        if (hasArrived && _reportSentWindow) co_await View::AnswerOf(_reportSentWindow->OpenWindow());
        FinishSubmit();
        co_return;
    }
    // Reached only if the report neither arrived nor was stored. The fields and drafts are left as
    // they are, so the player can submit the same text again.
    std::string errorMessage = GetErrorMessage();
    if (auto* windows = Core::AGame::Service<View::WindowManager>()) windows->OpenErrorWindow(errorMessage);
}

void ABugReportWindowController::Describe(Engine::TypeBuilder<ABugReportWindowController>& type) {
    using Self = ABugReportWindowController;
    type.Base<BaseWindowController>();
    type.Field<&Self::_descInputField>().Needed();
    type.Field<&Self::_submitButton>().Needed();
    type.Field<&Self::_emailInputField>();
    type.Field<&Self::_invalidEmailToggle>().FormerName("invalidTitleToggle");
    type.Field<&Self::_webhookChannel>().Needed("Discord webhook channel is null.");
    type.Fields<&Self::_invalidDescToggle, &Self::_reportSentWindow, &Self::_actionProgressOverlay, &Self::_sending, &Self::_requireEmail,
                &Self::_requireDescription, &Self::_waitForSendCompletion, &Self::_closeOnSubmit>();
}

}  // namespace Orvo::Debugging::Diagnostics
