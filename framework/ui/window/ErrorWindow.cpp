/*
 * Turns the context of an error window into visible texts. A full context is shown as it is, while
 * a plain message or an unknown context is first wrapped into one, so a single method does the
 * display.
 */
#include "framework/ui/window/ErrorWindow.h"

#include "engine/types/Type.h"

namespace Orvo::View {

void BaseErrorWindowContext::Describe(Engine::TypeBuilder<BaseErrorWindowContext>& type) {
    using Self = BaseErrorWindowContext;
    type.Fields<&Self::errorMessage, &Self::errorDetails, &Self::windowTitle>();
}

void BaseErrorWindowController::Describe(Engine::TypeBuilder<BaseErrorWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&BaseErrorWindowController::_windowTitleText>();
    type.Field<&BaseErrorWindowController::_errorMessageText>().Needed();
    type.Field<&BaseErrorWindowController::_errorDetailsText>();
}

void BaseErrorWindowController::PrepareToOpenWindow(const Core::Param& context) {
    if (auto* error = context.Get<BaseErrorWindowContext>()) Show(*error);
    else if (auto* message = context.Get<std::string>()) Show({.errorMessage = *message});
    else Show({.errorMessage = "Unknown error"});
}

void BaseErrorWindowController::Show(const BaseErrorWindowContext& context) {
    if (!context.windowTitle.empty()) _windowTitleText->SetText(context.windowTitle);
    if (!context.errorMessage.empty()) _errorMessageText->SetText(context.errorMessage);
    if (!_errorDetailsText) return;
    // Set even when empty, so that the details of an earlier error don't remain in the text.
    _errorDetailsText->SetText(context.errorDetails);
    _errorDetailsText->GetObject().SetActive(!context.errorDetails.empty());
}

}  // namespace Orvo::View
