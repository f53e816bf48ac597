/*
 * Looks up the purchasing service anew for each message, so callers can log without holding a
 * pointer to it.
 */
#include "services/purchasing/APurchaseListener.h"

#include "framework/core/game/AGame.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

void LogPurchase(Engine::LogLevel level, const std::string& message) {
    if (auto* purchasing = Core::AGame::Service<IPurchasingManager>()) purchasing->Log(level, message);
}

}  // namespace Orvo::Purchasing
