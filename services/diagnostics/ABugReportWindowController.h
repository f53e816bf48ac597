#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/widgets/overlay/IActionProgressOverlay.h"
#include "framework/ui/window/WindowController.h"
#include "services/diagnostics/DiscordBugReportBuilder.h"

namespace Orvo::Debugging::Diagnostics {

// Lets the player report a problem. The window stays open until the report is sent or stored. If that fails, an error is shown.
class ABugReportWindowController : public View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<ABugReportWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow() override;

    virtual std::string GetUserName() const = 0;
    virtual void OnReportSent() {}
    virtual void OnReportStored() {}  // called if the report is stored on the device until it can be sent
    virtual std::string GetErrorMessage() const { return "An error occurred while submitting the bug report."; }
    // Adds information from the game.
    virtual void UpdateReport(DiscordBugReportBuilder& report) const = 0;

private:
    void CheckEmail();
    void CheckDesc();
    void OnSubmitClicked();
    Engine::Task<> SubmitBug();
    // Sends the report, and clears the draft if it has arrived or is stored. Static, because it continues if the player closes the window.
    static Engine::Task<bool> Send(std::shared_ptr<DiscordBugReportBuilder> report, Engine::Ref<DiscordBugReportBuilder::Channel> channel);
    void FinishSubmit();

    Engine::Ref<Engine::InputField> _emailInputField;
    Engine::Ref<Engine::InputField> _descInputField;
    Engine::Ref<Engine::Button> _submitButton;
    Engine::Ref<StateControls::AToggleableBehaviour> _invalidEmailToggle;
    Engine::Ref<StateControls::AToggleableBehaviour> _invalidDescToggle;
    Engine::Ref<DiscordBugReportBuilder::Channel> _webhookChannel;
    Engine::Ref<View::WindowDefinition> _reportSentWindow;
    std::shared_ptr<ActionProgressOverlay::AActionProgressOverlayMediator> _actionProgressOverlay;
    Localization::EngineLocalizedString _sending;  // the text of the progress overlay
    bool _requireEmail = false;
    bool _requireDescription = true;
    bool _waitForSendCompletion = true;  // otherwise the report is sent in the background and the player isn't told how that ends
    bool _closeOnSubmit = true;
    // The address and the description that the player has typed but not sent. Kept if the window is closed.
    static inline std::string _emailDraft, _draft;
    bool _isEmailValid = true;
    bool _isDescValid = true;
    bool _isSending = false;
};

}  // namespace Orvo::Debugging::Diagnostics
