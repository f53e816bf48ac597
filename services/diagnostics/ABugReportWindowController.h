#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/widgets/overlay/IActionProgressOverlay.h"
#include "framework/ui/window/WindowController.h"
#include "services/diagnostics/DiscordBugReportBuilder.h"

namespace Engine {
class Button;
class InputField;
}  // namespace Engine
namespace Orvo::View {
class WindowDefinition;
}

namespace Orvo::Debugging::Diagnostics {

// Where a player says what went wrong. It stays open until the report has arrived or is kept, or says that it isn't.
class ABugReportWindowController : public View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<ABugReportWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow() override;

    virtual std::string GetUserName() const = 0;
    virtual void OnReportSent() {}
    virtual void OnReportKept() {}  // on this device, until it can be sent
    virtual std::string GetErrorMessage() const { return "An error occurred while submitting the bug report."; }
    // What else the game knows.
    virtual void UpdateReport(DiscordBugReportBuilder& report) const = 0;

private:
    void CheckEmail();
    void CheckDesc();
    void OnSubmitClicked();
    Engine::Task<> SubmitBug();

    Engine::Ref<Engine::InputField> _emailInputField;
    Engine::Ref<Engine::InputField> _descInputField;
    Engine::Ref<Engine::Button> _submitButton;
    Engine::Ref<StateControls::AToggleableBehaviour> _invalidEmailToggle;
    Engine::Ref<StateControls::AToggleableBehaviour> _invalidDescToggle;
    Engine::Ref<DiscordBugReportBuilder::Channel> _webhookChannel;
    Engine::Ref<View::WindowDefinition> _reportSentWindow;
    std::shared_ptr<ActionProgressOverlay::AActionProgressOverlayMediator> _actionProgressOverlay;
    Localization::EngineLocalizedString _sending;  // what that shows meanwhile
    bool _requireEmail = false;
    bool _requireDescription = true;
    bool _isEmailValid = true;
    bool _isDescValid = true;
    bool _isSending = false;
};

}  // namespace Orvo::Debugging::Diagnostics
