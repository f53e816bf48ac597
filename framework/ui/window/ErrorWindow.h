#pragma once

#include "engine/ui/Text.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::View {

// What the error window says; a part that is empty stays as it was.
struct BaseErrorWindowContext {
    std::string errorMessage;
    std::string errorDetails;
    std::string windowTitle;
};

// Opened by WindowManager::OpenErrorWindow, with such a context or just a message.
class BaseErrorWindowController : public BaseWindowController {
public:
    static void Describe(Engine::TypeBuilder<BaseErrorWindowController>& type);

protected:
    void PrepareToOpenWindow(const Core::Param& context) override;

private:
    void Show(const BaseErrorWindowContext& context);

    Engine::Ref<Engine::Text> _windowTitleText, _errorMessageText, _errorDetailsText;
};

}  // namespace Orvo::View
