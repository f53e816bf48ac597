#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/stats/control_expressions/AControlExpressionsHandler.h"

namespace Orvo::ControlExpressions {

// Turns a short text, such as a button of the news brings along, into something that the game does.
class ControlExpressionsManager : public Core::AServiceManager<ControlExpressionsManager> {
public:
    static void Describe(Engine::TypeBuilder<ControlExpressionsManager>& type);

    // The first that understands it, or none.
    const AControlExpressionsHandler* FindHandler(std::string_view expression) const;
    bool CanHandleExpression(std::string_view expression) const { return FindHandler(expression); }
    // None when nobody understands it.
    std::unique_ptr<AControlExpressionAction> TryGetExpressionAction(std::string_view expression) const;
    // Carries it out and says in the log how that went.
    void TestExpressionValidity(std::string_view expression) const;

private:
    std::vector<Engine::Ref<AControlExpressionsHandler>> _expressionHandlers;
};

}  // namespace Orvo::ControlExpressions
