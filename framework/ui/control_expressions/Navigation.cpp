/*
 * Turns text expressions into actions that open a screen or a window. A handler cuts the ID out of
 * the expression and wraps it in an action; the ID is looked up only when the action is invoked.
 * An unknown ID therefore still yields an action, but its InvokeAction returns false.
 */
#include "framework/ui/control_expressions/Navigation.h"

#include "engine/types/Type.h"
#include "framework/ui/screen/ScreenDefinitionsTranslator.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::ControlExpressions {

using Core::AGame;

static View::ScreenDefinition* FindScreen(std::string_view id) {
    auto* screens = View::ScreenDefinitionsTranslator::Instance();
    // Calls the function of the base class, because the one of the translator creates a placeholder for each unknown ID.
    return screens ? screens->DefinitionsProviderOf::GetDefinition(id) : nullptr;
}

class OpenScreenControlExpressionAction : public AControlExpressionAction {
public:
    // Copies the ID, because the view passed in points into the expression, which may be gone by
    // the time the action is invoked.
    explicit OpenScreenControlExpressionAction(std::string_view screenId) : _screenId(screenId) {}
    bool InvokeAction() override {
        View::ScreenDefinition* screen = FindScreen(_screenId);
        auto* screens = AGame::Service<View::ScreenManager>();
        auto* windows = AGame::Service<View::WindowManager>();
        // Everything is checked before the first change, so a failed call leaves the open windows
        // as they are.
        if (!screen || !screens || !windows) return false;
        // Windows are closed before the screen changes, and only once the target screen is known
        // to exist.
        windows->CloseAllWindows();
        screens->ChangeScreen(*screen);
        return true;
    }
    bool ShouldCloseWindowOnInvoke() const override { return true; }

private:
    std::string _screenId;
};

class OpenWindowControlExpressionAction : public AControlExpressionAction {
public:
    explicit OpenWindowControlExpressionAction(std::string_view windowDefinitionID) : _windowDefinitionID(windowDefinitionID) {}
    bool InvokeAction() override {
        auto* windows = AGame::Service<View::WindowManager>();
        View::WindowDefinition* window = View::WindowManager::GetWindowDefinitionFromID(_windowDefinitionID);
        if (!windows || !window) return false;
        // Unlike the screen action, this leaves the other windows to the WindowManager and closes
        // none itself.
        windows->OpenWindowOnRoot(window);
        return true;
    }
    bool ShouldCloseWindowOnInvoke() const override { return true; }

private:
    std::string _windowDefinitionID;
};

std::unique_ptr<AControlExpressionAction> OpenScreenControlExpressionsHandler::GetAction(std::string_view expression) const {
    std::optional<std::string_view> id = ArgumentOf(expression);
    // Null means that the expression has no argument for this handler, the same test that
    // CanHandleExpressions makes. "OpenScreen*shop" gives an action with the ID "shop".
    return id ? std::make_unique<OpenScreenControlExpressionAction>(*id) : nullptr;
}

// The reverse of GetAction: a screen with the ID "shop" becomes "OpenScreen*shop". It uses the
// same prefix and separator, so the handler can read its own result.
std::string OpenScreenControlExpressionsHandler::CreateExpression(const View::ScreenDefinition& screen) const {
    return fmt::format("{}{}{}", ExpressionPrefix(), ExpressionSeparator, screen.UniqueID());
}

std::unique_ptr<AControlExpressionAction> OpenWindowControlExpressionsHandler::GetAction(std::string_view expression) const {
    std::optional<std::string_view> id = ArgumentOf(expression);
    return id ? std::make_unique<OpenWindowControlExpressionAction>(*id) : nullptr;
}

static const Engine::Described<OpenScreenControlExpressionsHandler, OpenWindowControlExpressionsHandler> described;

}  // namespace Orvo::ControlExpressions
