#pragma once

#include "framework/stats/control_expressions/AControlExpressionsHandler.h"

namespace Orvo::ControlExpressions {

// Handles "OpenWebLink*https://example.com/news", which opens a page in the browser. Because expressions can come from outside the game, only web
// pages are allowed, and schemes that designers add, such as that of a store.
class OpenWebLinkControlExpressionsHandler : public AControlExpressionsHandler {
public:
    static void Describe(Engine::TypeBuilder<OpenWebLinkControlExpressionsHandler>& type);

    std::string_view ExpressionPrefix() const override { return "OpenWebLink"; }
    bool CanHandleExpressions(std::string_view expression) const override { return LinkIn(expression).has_value(); }
    std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const override;

private:
    std::optional<std::string_view> LinkIn(std::string_view expression) const;
    bool IsAllowed(std::string_view scheme, std::string_view location) const;

    std::vector<std::string> _furtherSchemes;
};

class OpenWebLinkControlExpressionAction : public AControlExpressionAction {
public:
    explicit OpenWebLinkControlExpressionAction(std::string_view webLink) : _webLink(webLink) {}
    bool InvokeAction() override;
    bool ShouldCloseWindowOnInvoke() const override { return false; }

private:
    std::string _webLink;
};

}  // namespace Orvo::ControlExpressions
