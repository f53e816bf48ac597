#pragma once

#include "engine/ui/Text.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::View {

// The content of the error window. An empty title or message keeps the current text. Empty details are hidden.
struct BaseErrorWindowContext {
    static void Describe(Engine::TypeBuilder<BaseErrorWindowContext>& type);

    std::string errorMessage;
    std::string errorDetails;
    std::string windowTitle;
};

// Shows an error. WindowManager::OpenErrorWindow opens it with a BaseErrorWindowContext or just a message.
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
