/*
 * Connects the button to OnTryAgain, which only closes the window. Nothing is retried here, so
 * whoever opened the window has to repeat the action.
 */
#include "services/cloud/EGSErrorWindow.h"

#include "engine/types/Type.h"

namespace Orvo::EngineGameServices {

void EGSErrorWindow::OnCreate() {
    WindowController::OnCreate();
    if (_tryAgainButton) _tryAgainButton->Clicked.AddListener({this, &EGSErrorWindow::OnTryAgain});
}

void EGSErrorWindow::Describe(Engine::TypeBuilder<EGSErrorWindow>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&EGSErrorWindow::_tryAgainButton, &EGSErrorWindow::_errorMessageText>();
}

}  // namespace Orvo::EngineGameServices
