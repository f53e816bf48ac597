/*
 * Lets expressions in other game data follow links through the same manager that serves the
 * adapters. The handler checks that the expression has an argument and creates an action from it.
 * The action decodes the link once, when it is constructed, and passes the same parameters on at
 * each invocation.
 */
#include "framework/core/game/AGame.h"
#include "framework/stats/control_expressions/AControlExpressionsHandler.h"
#include "services/deeplinks/BaseDeepLinkManager.h"

namespace Orvo::DeepLinking {

using namespace ControlExpressions;

class FollowLinkExpressionAction : public AControlExpressionAction {
public:
    explicit FollowLinkExpressionAction(std::string_view link) : _data(Core::UriUtils::DecodeParameters(link)) {}
    bool InvokeAction() override {
        auto* manager = Core::AGame::Service<BaseDeepLinkManager>();
        if (manager) manager->OnDeepLinkReceived(_data);
        // True means that a manager took the link, not that a target was opened, because the
        // manager doesn't report unknown IDs or locked targets back.
        return manager;
    }
    bool ShouldCloseWindowOnInvoke() const override { return true; }

private:
    LinkData _data;
};

// Follows a link in other data, such as a letter: "FollowLink*act=shop&section=coins".
class FollowLinkExpressionsHandler : public AControlExpressionsHandler {
public:
    std::string_view ExpressionPrefix() const override { return "FollowLink"; }
    bool CanHandleExpressions(std::string_view expression) const override { return ArgumentOf(expression).has_value(); }
    std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const override {
        std::optional<std::string_view> link = ArgumentOf(expression);
        return link ? std::make_unique<FollowLinkExpressionAction>(*link) : nullptr;
    }
};
static const Engine::Described<FollowLinkExpressionsHandler> described;

}  // namespace Orvo::DeepLinking
