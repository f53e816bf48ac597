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

// Handles "OpenWindow*offer", which opens the window with the ID "offer" above all others.
class OpenWindowControlExpressionsHandler : public AControlExpressionsHandler {
public:
    std::string_view ExpressionPrefix() const override { return "OpenWindow"; }
    bool CanHandleExpressions(std::string_view expression) const override { return ArgumentOf(expression).has_value(); }
    std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const override;
};

}  // namespace Orvo::ControlExpressions
