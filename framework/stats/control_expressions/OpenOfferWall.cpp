/*
 * Turns the expression for the offer wall into an action that shows it through the ads service.
 * The action looks up the service only when it is invoked, so it can be created before there is
 * one. Problems are shown to the player as short messages.
 */
#include "framework/stats/control_expressions/OpenOfferWall.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/NativeShare.h"
#include "framework/core/text/Debug.h"

namespace Orvo::ControlExpressions {

namespace AndroidToast = Utils::AndroidToast;

std::unique_ptr<AControlExpressionAction> OpenOfferWallControlExpressionsHandler::GetAction(std::string_view expression) const {
    // The whole expression must match, so one with an added argument gives null.
    return CanHandleExpressions(expression) ? std::make_unique<OpenOfferWallControlExpressionAction>() : nullptr;
}

bool OpenOfferWallControlExpressionAction::InvokeAction() {
    auto* ads = Core::AGame::Service<IOfferWall>();
    // The comma operator shows the message first and then yields false as the result.
    if (!ads) return AndroidToast::ShowMessage("Currently unavailable"), false;

    if (!ads->IsOfferWallReady()) AndroidToast::ShowMessage("Currently unavailable");
    else if (ads->IsOfferWallTurnedOff()) AndroidToast::ShowMessage("Disabled");
    if (ads->ShowOfferWallIfReady("ControlExpression")) return false;

    // Reached only if the service refused to show the offer wall.
    Debug::LogError("[Offer wall button] Failed to show on Click");
    // The service is asked again, because its state can differ from the one before the attempt.
    if (!ads->IsOfferWallReady()) AndroidToast::ShowMessage("Currently unavailable");
    else AndroidToast::ShowMessage(ads->IsOfferWallTurnedOff() ? "Unavailable" : "Disabled");
    return false;
}

static const Engine::Described<OpenOfferWallControlExpressionsHandler> described;

}  // namespace Orvo::ControlExpressions
