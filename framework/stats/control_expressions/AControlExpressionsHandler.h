#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/objects/DataSheet.h"

namespace Orvo::ControlExpressions {

class AControlExpressionAction {
public:
    virtual ~AControlExpressionAction() = default;
    virtual bool InvokeAction() = 0;  // returns whether the action succeeded
    // Returns whether the window that triggered the action should close afterwards.
    virtual bool ShouldCloseWindowOnInvoke() const = 0;
};

// Handles one type of control expression. An expression has a prefix and usually an argument, such as "OpenScreen*shop".
class AControlExpressionsHandler : public Engine::DataSheet {
public:
    static constexpr char ExpressionSeparator = '*';

    virtual std::string_view ExpressionPrefix() const = 0;
    virtual bool CanHandleExpressions(std::string_view expression) const = 0;
    // Returns the action that the expression describes. Returns null if this handler doesn't support the expression.
    virtual std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const = 0;

protected:
    // Splits the expression at its separators. Empty parts are kept.
    static std::vector<std::string_view> DivideExpression(std::string_view expression);
    // Returns the part after the prefix. Returns nullopt if there is no argument or the prefix belongs to another handler. Further parts are ignored.
    std::optional<std::string_view> ArgumentOf(std::string_view expression) const;
};

}  // namespace Orvo::ControlExpressions
