#pragma once

#include "framework/core/game/IService.h"
#include "framework/stats/control_expressions/AControlExpressionsHandler.h"

namespace Orvo::ControlExpressions {

// The part of an ads service that shows an offer wall. A service with ads must also register under this interface.
class IOfferWall : public Core::IService {
public:
    virtual bool IsOfferWallReady() const = 0;
    virtual bool IsOfferWallTurnedOff() const = 0;
    virtual bool ShowOfferWallIfReady(std::string_view placementID) = 0;
};

// Handles "OpenOfferWall", which has no argument.
class OpenOfferWallControlExpressionsHandler : public AControlExpressionsHandler {
public:
    std::string_view ExpressionPrefix() const override { return "OpenOfferWall"; }
    bool CanHandleExpressions(std::string_view expression) const override { return expression == ExpressionPrefix(); }
    std::unique_ptr<AControlExpressionAction> GetAction(std::string_view expression) const override;
};

// InvokeAction always returns false. Otherwise a news message with this action would be marked as completed, and the player couldn't open the offer
// wall again.
class OpenOfferWallControlExpressionAction : public AControlExpressionAction {
public:
    bool InvokeAction() override;
    bool ShouldCloseWindowOnInvoke() const override { return true; }
};

}  // namespace Orvo::ControlExpressions
