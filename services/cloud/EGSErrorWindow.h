#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::EngineGameServices {

// The text of an error of the backend for the player.
struct EGSError {
    std::string ErrorMessage;
};

// Shows the error until the player closes the window. The player can then retry the action.
class EGSErrorWindow : public View::WindowController<EGSError> {
public:
    static void Describe(Engine::TypeBuilder<EGSErrorWindow>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const EGSError& error) override { _errorMessageText->SetText(error.ErrorMessage); }

private:
    void OnTryAgain() { CloseWindow(); }
    Engine::Ref<Engine::Button> _tryAgainButton;
    Engine::Ref<Engine::Text> _errorMessageText;
};

}  // namespace Orvo::EngineGameServices
