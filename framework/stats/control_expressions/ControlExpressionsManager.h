#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/stats/control_expressions/AControlExpressionsHandler.h"

namespace Orvo::ControlExpressions {

// Executes short commands from data, such as those of the buttons in news messages.
class ControlExpressionsManager : public Core::AServiceManager<ControlExpressionsManager> {
public:
    static void Describe(Engine::TypeBuilder<ControlExpressionsManager>& type);

    // Returns the first handler that supports the expression, or null.
    const AControlExpressionsHandler* FindHandler(std::string_view expression) const;
    bool CanHandleExpression(std::string_view expression) const { return FindHandler(expression); }
    // Returns the action that the expression describes. Returns null if no handler supports the expression.
    std::unique_ptr<AControlExpressionAction> TryGetExpressionAction(std::string_view expression) const;
    // Executes the expression and logs whether it succeeded.
    void TestExpressionValidity(std::string_view expression) const;

private:
    std::vector<Engine::Ref<AControlExpressionsHandler>> _expressionHandlers;
};

}  // namespace Orvo::ControlExpressions
