#pragma once

#include "framework/core/game/IService.h"
#include "framework/stats/control_expressions/AControlExpressionsHandler.h"

namespace Orvo::ControlExpressions {

// The part of the ads service that shows offers. Whoever brings ads registers under this too.
class IOfferWall : public Core::IService {
public:
    virtual bool IsOfferWallReady() const = 0;
    virtual bool IsOfferWallTurnedOff() const = 0;
    virtual bool ShowOfferWallIfReady(std::string_view placementID) = 0;
};

// "OpenOfferWall", without an argument.
class OpenOfferWallControlExpressionsHandler : public AControlExpressionsHandler {
public:
    std::string_view ExpressionPrefix() const override { return "OpenOfferWall"; }
    bool CanHandleExpressions(std::string_view expression) const override { return expression == ExpressionPrefix(); }
    std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const override;
};

// Never counts as carried out, so whoever triggered it offers it again.
class OpenOfferWallControlExpressionAction : public AControlExpressionAction {
public:
    bool InvokeAction() override;
    bool ShouldCloseWindowOnInvoke() const override { return true; }
};

}  // namespace Orvo::ControlExpressions
