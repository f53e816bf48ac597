/*
 * Finds the handler for an expression and lets it create the action. Creating an action doesn't
 * execute it, which is left to the caller, except in TestExpressionValidity.
 */
#include "framework/stats/control_expressions/ControlExpressionsManager.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::ControlExpressions {

const AControlExpressionsHandler* ControlExpressionsManager::FindHandler(std::string_view expression) const {
    for (const auto& handler : _expressionHandlers) {
        // The order of the list decides if several handlers support the same expression. Empty
        // entries are skipped.
        if (handler && handler->CanHandleExpressions(expression)) return handler.Get();
    }
    return nullptr;
}

std::unique_ptr<AControlExpressionAction> ControlExpressionsManager::TryGetExpressionAction(std::string_view expression) const {
    const AControlExpressionsHandler* handler = FindHandler(expression);
    // The handler can still return null, so callers must check the action even after
    // CanHandleExpression returned true.
    return handler ? handler->GetAction(expression) : nullptr;
}

void ControlExpressionsManager::TestExpressionValidity(std::string_view expression) const {
    auto action = TryGetExpressionAction(expression);
    // This really invokes the action, with all its effects. An action that returns false is logged
    // like an unsupported expression.
    Debug::LogError(action && action->InvokeAction() ? "Valid expression!" : "Invalid or unsupported expression!");
}

void ControlExpressionsManager::Describe(Engine::TypeBuilder<ControlExpressionsManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("handlers", &ControlExpressionsManager::_expressionHandlers).FormerName("expressionHandlers");
}

}  // namespace Orvo::ControlExpressions
