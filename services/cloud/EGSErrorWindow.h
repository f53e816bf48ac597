#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::EngineGameServices {

// What went wrong between the game and its backend, in words for the player.
struct EGSError {
    std::string ErrorMessage;
};

// Says it. Its button closes it, and then he can try again what he did.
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
