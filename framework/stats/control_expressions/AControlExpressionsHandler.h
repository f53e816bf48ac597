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
    virtual bool InvokeAction() = 0;  // whether it was carried out
    // Whether the window from which it came has done its work then.
    virtual bool ShouldCloseWindowOnInvoke() const = 0;
};

// Understands one kind of control expression: a prefix, and mostly an argument, as in "OpenScreen*shop".
class AControlExpressionsHandler : public Engine::DataSheet {
public:
    static constexpr char ExpressionSeparator = '*';

    virtual std::string_view ExpressionPrefix() const = 0;
    virtual bool CanHandleExpressions(std::string_view expression) const = 0;
    // None for what it can't handle.
    virtual std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const = 0;

protected:
    // Everything between the separators, empty parts too.
    static std::vector<std::string_view> DivideExpression(std::string_view expression);
    // What follows the prefix, which must be this handler's; further parts don't count.
    std::optional<std::string_view> ArgumentOf(std::string_view expression) const;
};

}  // namespace Orvo::ControlExpressions
