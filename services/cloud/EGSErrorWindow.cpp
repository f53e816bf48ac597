#include "services/cloud/EGSErrorWindow.h"

#include "engine/types/Type.h"

namespace Orvo::EngineGameServices {

void EGSErrorWindow::OnCreate() {
    WindowController::OnCreate();
    if (_tryAgainButton) _tryAgainButton->Clicked.AddListener({this, &EGSErrorWindow::OnTryAgain});
}

void EGSErrorWindow::Describe(Engine::TypeBuilder<EGSErrorWindow>& type) {
    type.Base<BaseWindowController>();
    type.Field("tryAgainButton", &EGSErrorWindow::_tryAgainButton);
    type.Field("errorMessageText", &EGSErrorWindow::_errorMessageText);
}
static const Engine::Described<EGSErrorWindow> described;

}  // namespace Orvo::EngineGameServices
