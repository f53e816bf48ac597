/*
 * Splits control expressions into a prefix and arguments for the handlers.
 */
#include "framework/stats/control_expressions/AControlExpressionsHandler.h"

namespace Orvo::ControlExpressions {

// The parts are views into the given text, which must outlive them. "a*b*" gives "a", "b" and an
// empty part, while an empty text gives no parts.
std::vector<std::string_view> AControlExpressionsHandler::DivideExpression(std::string_view expression) {
    std::vector<std::string_view> parts;
    if (expression.empty()) return parts;
    for (std::size_t end; (end = expression.find(ExpressionSeparator)) != expression.npos; expression.remove_prefix(end + 1)) {
        parts.push_back(expression.substr(0, end));
    }
    parts.push_back(expression);
    return parts;
}

std::optional<std::string_view> AControlExpressionsHandler::ArgumentOf(std::string_view expression) const {
    std::vector<std::string_view> parts = DivideExpression(expression);
    // "OpenScreen" alone has no argument, but "OpenScreen*" has an empty one.
    if (parts.size() < 2 || parts[0] != ExpressionPrefix()) return std::nullopt;
    return parts[1];
}

}  // namespace Orvo::ControlExpressions
