#pragma once

#include "framework/stats/control_expressions/AControlExpressionsHandler.h"
#include "framework/ui/Fwd.h"

namespace Orvo::ControlExpressions {

// Handles "OpenScreen*shop", which closes all windows and opens the screen with the ID "shop".
class OpenScreenControlExpressionsHandler : public AControlExpressionsHandler {
public:
    std::string_view ExpressionPrefix() const override { return "OpenScreen"; }
    bool CanHandleExpressions(std::string_view expression) const override { return ArgumentOf(expression).has_value(); }
    std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const override;
    std::string CreateExpression(const View::ScreenDefinition& screen) const;
};

class OpenScreenControlExpressionAction : public AControlExpressionAction {
public:
    explicit OpenScreenControlExpressionAction(std::string_view screenId) : _screenId(screenId) {}
    bool InvokeAction() override;
    bool ShouldCloseWindowOnInvoke() const override { return true; }

private:
    std::string _screenId;
};

// Handles "OpenWindow*offer", which opens the window with the ID "offer" above all others.
class OpenWindowControlExpressionsHandler : public AControlExpressionsHandler {
public:
    std::string_view ExpressionPrefix() const override { return "OpenWindow"; }
    bool CanHandleExpressions(std::string_view expression) const override { return ArgumentOf(expression).has_value(); }
    std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const override;
};

class OpenWindowControlExpressionAction : public AControlExpressionAction {
public:
    explicit OpenWindowControlExpressionAction(std::string_view windowDefinitionID) : _windowDefinitionID(windowDefinitionID) {}
    bool InvokeAction() override;
    bool ShouldCloseWindowOnInvoke() const override { return true; }

private:
    std::string _windowDefinitionID;
};

}  // namespace Orvo::ControlExpressions
